/*
 * Defines the marks that bound moved text, in two forms: one stands among the items of a
 * paragraph, the other inside a run. Both carry the same four fields, written and read by one
 * shared pair of functions. A mark reports itself to the revisions manager of its document when it
 * gets a place and signs off when it loses it. The way back, from a mark to its record, goes
 * through the changes listed for its paragraph.
 */
import { historyitem_type_ParaRevisionMove } from '../../common/base/codes/objectTypes.ts';
import { para_RevisionMove } from '../../common/base/codes/paraItems.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { registerRunElement } from '../run/elements/readElement.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CRevisionsChange } from './CRevisionsChange.ts';
import type { MoveMark, RevisionsManager } from './reviewServices.ts';

// Text that was moved while changes are tracked stands in two places, each between two marks.

const managerOf = (paragraph: Paragraph | null | undefined): RevisionsManager | null =>
  paragraph?.LogicDocument?.GetTrackRevisionsManager?.() ?? null;

/** The record of a mark in the list of changes. */
function changeOf(mark: MoveMark): CRevisionsChange | null {
  // Records hold the mark itself as their value, so it is found by identity. Outside a paragraph,
  // without a manager or while no record lists the mark, the answer is null.
  const paragraph = mark.GetParagraph();
  const changes = paragraph ? managerOf(paragraph)?.GetElementChanges(paragraph.Id) : null;
  return changes?.find((change) => change.GetValue() === mark) ?? null;
}

/** A mark between the items of a paragraph. */
export class CParaRevisionMove extends CParagraphContentBase {
  readonly Type = para_RevisionMove;
  Start: boolean;
  /** On the side that the text has left. */
  From: boolean;
  /** The id of the move. */
  Name: string;
  ReviewInfo: ReviewInfo;

  constructor(isStart = false, isFrom = false, id = '', info?: ReviewInfo | null) {
    super();
    this.Start = isStart;
    this.From = isFrom;
    this.Name = id;
    this.ReviewInfo = info ?? ReviewInfo.now();
    this.register();
  }

  override SetParagraph(paragraph: Paragraph | null): void {
    // Signing off needs the former paragraph, which the base method replaces, so it comes first;
    // registering comes last, when the mark already stands in the new one.
    if (!paragraph) managerOf(this.Paragraph)?.UnregisterMoveMark(this);
    super.SetParagraph(paragraph);
    managerOf(paragraph)?.RegisterMoveMark(this);
  }

  override Copy(): CParaRevisionMove {
    return new CParaRevisionMove(this.Start, this.From, this.Name, this.ReviewInfo.Copy());
  }

  GetMarkId(): string {
    return this.Name;
  }
  IsFrom(): boolean {
    return this.From;
  }
  IsStart(): boolean {
    return this.Start;
  }
  GetReviewInfo(): ReviewInfo {
    return this.ReviewInfo;
  }
  IsUseInDocument(): boolean {
    return this.GetPosInParent() >= 0 && (this.Paragraph?.IsUseInDocument() ?? false);
  }
  GetReviewChange(): CRevisionsChange | null {
    return changeOf(this);
  }
  RemoveThisMarkFromDocument(): void {
    const index = this.GetPosInParent();
    if (index >= 0) this.Parent!.RemoveFromContent(index, 1, true);
  }

  Write_ToBinary2(writer: CMemory): void {
    // The code of the class comes first and Read_FromBinary2 does not read it: whoever picks the
    // class must have taken it from the stream already.
    writer.WriteLong(historyitem_type_ParaRevisionMove);
    writer.WriteString2(this.Id);
    writeMark(writer, this);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() }, readMark(reader));
  }
}
registerObjectClass(historyitem_type_ParaRevisionMove, () => new CParaRevisionMove());

type MarkFields = Pick<CParaRevisionMove, 'Start' | 'From' | 'Name' | 'ReviewInfo'>;

function writeMark(writer: CMemory, mark: MarkFields): void {
  writer.WriteBool(mark.Start);
  writer.WriteBool(mark.From);
  writer.WriteString2(mark.Name);
  mark.ReviewInfo.Write_ToBinary(writer);
}
/**
 * The fields of the literal are read from top to bottom, so their order must stay that of
 * writeMark.
 */
const readMark = (reader: FT_Stream2): MarkFields => ({
  Start: reader.GetBool(),
  From: reader.GetBool(),
  Name: reader.GetString2(),
  ReviewInfo: ReviewInfo.fromBinary(reader),
});

/** The end of a move that takes in a paragraph mark: it stands behind that mark. */
export class CRunRevisionMove extends CRunElementBase {
  Start: boolean;
  From: boolean;
  Name: string;
  ReviewInfo: ReviewInfo;
  private run: ParaRun | null = null;

  constructor(isStart = false, isFrom = false, id = '', info?: ReviewInfo | null) {
    super();
    this.Start = isStart;
    this.From = isFrom;
    this.Name = id;
    this.ReviewInfo = info ?? ReviewInfo.now();
  }

  get Type(): number {
    return para_RevisionMove;
  }

  override SetParent(run: ParaRun | null): void {
    // While run still holds the former one, the paragraph and its manager can be reached. After
    // the assignment of null they cannot, and the last line does nothing.
    if (!run) managerOf(this.GetParagraph())?.UnregisterMoveMark(this);
    this.run = run;
    managerOf(this.GetParagraph())?.RegisterMoveMark(this);
  }
  override GetRun(): ParaRun | null {
    return this.run;
  }
  GetParagraph(): Paragraph | null {
    return this.run?.GetParagraph() ?? null;
  }
  /** Without this mark the others of the move say nothing. */
  override PreDelete(): void {
    const document = this.GetParagraph()?.LogicDocument;
    // The comparison with false also rules out a missing manager, which gives undefined. Setting
    // the flag to true lets a mark go without the rest of its move.
    if (document?.GetTrackRevisionsManager?.()?.SkipPreDeleteMoveMarks === false)
      document.RemoveTrackMoveMarks?.(this.Name);
  }
  GetDocumentPositionFromObject(): DocumentPosition {
    const { run } = this;
    const position = this.GetInRunPos();
    if (!run || position < 0) return [];
    // A start mark is placed before itself, an end mark behind itself: at index 3 they give 3 and
    // 4, so a range between the two places takes in both marks.
    return [...run.GetDocumentPositionFromObject(), { Class: run, Position: this.Start ? position : position + 1 }];
  }
  GetReviewChange(): CRevisionsChange | null {
    return changeOf(this);
  }
  override Draw(): void {}
  override Copy(): CRunRevisionMove {
    return new CRunRevisionMove(this.Start, this.From, this.Name, this.ReviewInfo.Copy());
  }

  GetMarkId(): string {
    return this.Name;
  }
  IsFrom(): boolean {
    return this.From;
  }
  IsStart(): boolean {
    return this.Start;
  }
  GetReviewInfo(): ReviewInfo {
    return this.ReviewInfo;
  }
  IsUseInDocument(): boolean {
    return this.GetInRunPos() >= 0 && (this.run?.GetParagraph()?.IsUseInDocument() ?? false);
  }
  RemoveThisMarkFromDocument(): void {
    const position = this.GetInRunPos();
    if (position >= 0) this.run!.RemoveFromContent(position, 1, true);
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writeMark(writer, this);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    // Reading starts with the mark's own fields, so what the base class writes ahead of them must
    // have been consumed before.
    Object.assign(this, readMark(reader));
  }
}
registerRunElement(() => new CRunRevisionMove());
