import { historyitem_type_FootEndNote } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ContentOwner } from '../content/contentOwner.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { recalcresult2_End } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { CRunSpace } from '../run/elements/CRunSpace.ts';
import { CRunEndnoteRef, CRunFootnoteRef, type CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';

const near = 0.01;

/** A column of a page that shows a part of a note, and the room that it has there. */
interface NotePart {
  page: number;
  column: number;
  frame: ContentFrame;
}

/** What came of the attempt to lay out a part of a note. */
interface LaidPart {
  /** At least its first line has room. */
  isFitting: boolean;
  /** Nothing of the note is left. */
  isEnd: boolean;
  bottom: number;
}

/** The text of a footnote or of an endnote. It goes on from column to column; each of them is a page of the text. */
export class CFootEndnote extends CDocumentContent {
  Number = 1;
  /** The section in which the reference was last laid out. */
  SectPr: SectPr | null = null;
  /** A sign of its own stands in place of the number. */
  CurtomMarkFollows = false;
  NeedUpdateHint = true;
  Hint = '';
  SectionIndex = -1;
  /** What refers to the note in the text. */
  Ref: CRunFootnoteReference | null = null;
  /** Whether its reference stands where nobody sees it, such as in the code of a field. */
  isInHiddenField = false;
  PositionInfo = { Paragraph: null as Paragraph | null, Run: null as ParaRun | null, Line: 0, Range: 0, X: 0, W: 0 };
  private parts: NotePart[] = [];

  constructor(parent: ContentOwner | null = null) {
    super(parent, 0, 0, 0, 0, true, false, false);
  }

  protected override get objectType(): number {
    return historyitem_type_FootEndNote;
  }

  override Copy(parent: ContentOwner | null, options?: CopyOptions): CFootEndnote {
    const copy = new CFootEndnote(parent);
    copy.fillWithCopies(this.Content, options);
    copy.CheckRunContent((run) => {
      for (const element of run.Content) if (element instanceof CRunFootnoteRef) element.UpdateNoteNumber(copy);
      return false;
    });
    copy.Number = this.Number;
    copy.CurtomMarkFollows = this.CurtomMarkFollows;
    return copy;
  }

  // Its reference

  SetRef(reference: CRunFootnoteReference): void {
    this.Ref = reference;
  }
  GetRef(): CRunFootnoteReference | null {
    return this.Ref;
  }
  SetNumber(number: number, sectPr: SectPr | null, isCustomMark: boolean): void {
    this.Number = number;
    this.SectPr = sectPr;
    this.CurtomMarkFollows = isCustomMark;
  }
  GetNumber(): number {
    return this.Number;
  }
  GetReferenceSectPr(): SectPr | null {
    return this.SectPr;
  }
  override Get_SectPr(): SectPr | null {
    return this.SectPr;
  }
  IsCustomMarkFollows(): boolean {
    return this.CurtomMarkFollows;
  }
  GetPositionInfo(): typeof this.PositionInfo {
    return this.PositionInfo;
  }

  /** The reference leaves the text: the note has no place there any more. */
  override PreDelete(): void {
    this.PositionInfo.Paragraph = null;
    this.PositionInfo.Run = null;
  }

  CreateDocumentFontMap(fonts: object): void {
    this.Document_CreateFontMap(fonts as Record<string, unknown>);
  }
  GetAllFontNames(names: object): void {
    this.Document_Get_AllFontNames(names as Record<string, unknown>);
  }

  // Its text

  AddDefaultFootnoteContent(text?: string | null): void {
    const styles = this.LogicDocument?.GetStyles();
    const mark = text ? null : new CRunFootnoteRef(this);
    this.fill(styles?.GetDefaultFootnoteText?.(), styles?.GetDefaultFootnoteReference?.(), mark, text);
  }

  AddDefaultEndnoteContent(text?: string | null): void {
    const styles = this.LogicDocument?.GetStyles();
    const mark = text ? null : new CRunEndnoteRef(this);
    this.fill(styles?.GetDefaultEndnoteText?.(), styles?.GetDefaultEndnoteReference?.(), mark, text);
  }

  private fill(
    style: string | null | undefined,
    markStyle: string | null | undefined,
    mark: CRunFootnoteRef | null,
    text?: string | null,
  ): void {
    const paragraph = this.GetFirstParagraph()!;
    if (style) paragraph.SetPStyle(style);
    // It has never looked otherwise.
    paragraph.RemovePrChange();
    const reference = paragraph.createRun();
    if (markStyle) reference.SetRStyle(markStyle);
    if (mark) reference.AddToContent(0, mark);
    else reference.AddText(text!);
    paragraph.AddToContent(0, reference);
    const space = paragraph.createRun();
    space.AddToContent(0, new CRunSpace());
    paragraph.AddToContent(1, space);
  }

  /** Becomes a footnote, or an endnote. */
  ConvertFootnoteType(isToFootnote: boolean): void {
    const styles = this.LogicDocument?.GetStyles();
    if (!styles) return;
    const [foot, end] = [styles.GetDefaultFootnoteText?.(), styles.GetDefaultEndnoteText?.()];
    const [from, to] = isToFootnote ? [end, foot] : [foot, end];
    for (const paragraph of this.GetAllParagraphs({ All: true, Shapes: false })) {
      if (from && paragraph.Pr.PStyle === from) paragraph.Style_Add(to, true);
      paragraph.CheckRunContent((run) => {
        run.ConvertFootnoteType(isToFootnote, styles, this);
        return false;
      });
    }
  }

  // Its places on pages

  override GetAbsolutePage(page: number): number {
    return this.parts[page]?.page ?? this.parts.at(-1)?.page ?? 0;
  }
  override GetAbsoluteColumn(page: number): number {
    return this.parts[page]?.column ?? this.parts.at(-1)?.column ?? 0;
  }
  override GetColumnContentFrame(page: number): ContentFrame {
    const { X, Y, XLimit, YLimit } = this;
    return this.parts[page]?.frame ?? { X, Y, XLimit, YLimit };
  }

  override Refresh_RecalcData2(index: number, page: number): void {
    this.Parent?.Refresh_RecalcData2?.(index, this.GetAbsolutePage(Math.max(0, page)));
  }

  override getPageOn(absolutePage: number): number {
    return Math.max(
      0,
      this.parts.findLastIndex(({ page }) => page <= absolutePage),
    );
  }

  /** The part of the note that a column shows; -1 for none. */
  GetElementPageIndex(page: number, column: number): number {
    return this.parts.findIndex((part) => part.page === page && part.column === column);
  }

  /** Forgets a column, and those behind it. */
  leaveColumn(page: number, column: number): void {
    const part = this.parts.findIndex((one) => one.page > page || (one.page === page && one.column >= column));
    if (part !== -1) this.parts.length = part;
  }

  /** The layout that is loaded stands in a column. */
  standIn(page: number, column: number): void {
    const { X, Y, XLimit, YLimit } = this;
    this.parts = [{ page, column, frame: { X, Y, XLimit, YLimit } }];
  }

  /** Lays out what fits into a column of what is not in others before. Its first line stays there in any case. */
  layPart(page: number, column: number, frame: ContentFrame, isBegun: boolean): LaidPart {
    if (isBegun) this.leaveColumn(page, column);
    else this.parts = [];
    const part = this.parts.push({ page, column, frame }) - 1;
    if (part === 0) this.Reset(frame.X, frame.Y, frame.XLimit, frame.YLimit);
    const isEnd = this.Recalculate_Page(part, true) === recalcresult2_End;
    const isFitting = this.firstLineBottom(part) <= frame.YLimit + near;
    return { isFitting, isEnd, bottom: this.Get_PageBounds(part).Bottom };
  }

  private firstLineBottom(part: number): number {
    const page = this.Pages[part]!;
    const first = this.Content[page.Pos]!;
    const own = this.private_GetElementPageIndex(page.Pos, part);
    if (!first.IsParagraph()) return first.Get_PageBounds(own).Bottom;
    const { Pages, Lines } = first as Paragraph;
    const { Y, StartLine, EndLine } = Pages[own]!;
    const line = EndLine >= StartLine ? Lines[StartLine] : undefined;
    return line ? Y + line.Y + line.Metrics.Descent : Y;
  }
}
registerObjectClass(historyitem_type_FootEndNote, () => new CFootEndnote());
