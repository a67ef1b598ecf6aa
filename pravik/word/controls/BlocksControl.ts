/*
 * Keeps a content control around neighbouring blocks that stay in the text they stand in, so no
 * content of its own holds them. Membership is written on the blocks, which list the ControlAround
 * in their controls. One known block leads to the owner, from there to the first member and then
 * to the whole stretch of members, worked out anew at each read. Edits go through the owner, and
 * emptying the control keeps the paragraphs that end sections. Methods that add or remove blocks
 * therefore read first and members before they change the text.
 */
import { historyitem_type_BlocksControl } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { runBesideRemoved } from '../forms/trackedText.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { writtenText } from '../paragraph/textRecords.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { ControlAround, type Surrounded, surround, withoutOwn } from './ControlAround.ts';
import { CSdtPr } from './CSdtPr.ts';
import { promptOf } from './placeholders.ts';
import { SurroundingControl, stretch } from './SurroundingControl.ts';

const endsSection = (block: CDocumentContentElementBase): boolean => block.GetAllSectPrParagraphs().length > 0;

/**
 * A control around blocks among which a section ends. Sections are laid out where the text of the document is: the blocks
 * stay there. Whatever takes the place of their text, the sections remain.
 */
export class BlocksControl extends SurroundingControl {
  /**
   * The known block may be any of the members, not just the first. The registry at the end makes
   * the control with null here, so knownMember has to be set before anything that reads the owner.
   */
  constructor(
    private known: CDocumentContentElementBase,
    around: ControlAround,
    settings: CSdtPr,
  ) {
    super(around, settings);
  }

  protected get objectType(): number {
    return historyitem_type_BlocksControl;
  }
  protected get knownMember(): CDocumentContentElementBase {
    return this.known;
  }
  protected set knownMember(block: CDocumentContentElementBase) {
    this.known = block;
  }

  /** The text that the blocks stand in. */
  private get owner(): CDocumentContentBase {
    return this.known.Parent as unknown as CDocumentContentBase;
  }
  private isInside(block: CDocumentContentElementBase | undefined): boolean {
    return block?.controls.includes(this.around) === true;
  }

  /** The first of the blocks. One that was known may be gone, and others may have come before it. */
  get first(): CDocumentContentElementBase {
    const { Content } = this.owner;
    // If another block now stands at the known index, the first block that lists this control
    // takes over. Without one the old block stays, and isPlaced then comes out false.
    if (Content[this.known.Index] !== this.known)
      this.known = Content.find((block) => this.isInside(block)) ?? this.known;
    // Blocks 4 to 6 with 5 known: 4 lists the control and becomes known, 3 does not and the walk
    // ends. Before index 0 there is undefined, which counts as outside.
    while (this.isInside(Content[this.known.Index - 1])) this.known = Content[this.known.Index - 1]!;
    return this.known;
  }
  private get isPlaced(): boolean {
    return this.known.Parent !== null && this.owner.Content[this.first.Index] === this.first;
  }
  get members(): CDocumentContentElementBase[] {
    return stretch(this.owner.Content, this.first.Index, this.around);
  }

  GetLogicDocument(): LogicDocument | null {
    return this.owner.GetLogicDocument();
  }
  Get_ParentTextTransform(): CMatrix | null {
    return (this.owner as Partial<CDocumentContent>).Get_ParentTextTransform?.() ?? null;
  }
  IsInDocument(): boolean {
    const { first } = this;
    return !this.isRemoved && this.isPlaced && this.isInside(first) && first.IsUseInDocument();
  }

  /** The first section that ends in it. */
  getEndedSection(): SectPr | null {
    return (this.members.find(endsSection) as Paragraph | undefined)?.Get_SectionPr() ?? null;
  }

  override isAroundAll(blocks: ReadonlySet<object>): boolean {
    // What was copied has no place yet, and is complete.
    return !this.isPlaced || this.members.every((block) => blocks.has(block));
  }
  override copyFor(first: Surrounded): ControlAround {
    const copy = new ControlAround(withoutOwn(this.around.kept) ?? []);
    const settings = this.Pr.copyWithContent();
    // The ControlAround and the new control share this one settings object, so a change made to it
    // through either shows in both.
    copy.changed = settings;
    copy.control = new BlocksControl(first as CDocumentContentElementBase, copy, settings);
    return copy;
  }

  // What it holds

  GetInnerText(): string {
    // Only a single line break at the very end is dropped; those between blocks stay.
    return this.members
      .map((block) => block.GetText(writtenText))
      .join('')
      .replace(/\n$/, '');
  }
  IsEmpty(): boolean {
    return this.members.every((block) => block.IsParagraph() && (block as Paragraph).IsEmpty());
  }
  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const block of this.members) block.GetAllDrawingObjects(into);
    return into;
  }
  GetFirstParagraph(): Paragraph | null {
    return this.first.GetFirstParagraph();
  }
  getFirstRun(): ParaRun | null {
    const { first } = this;
    const run = first.IsParagraph() ? (first as Paragraph).Content[0] : null;
    // The end run does not count: a paragraph with nothing else gives null, and so does one that
    // begins with something other than a run.
    return run?.IsRun() && !run.IsParaEndRun() ? run : null;
  }

  /** Puts a block among the others, or behind them. False for a place that there is not. */
  addBlock(block: CDocumentContentElementBase, position: number): boolean {
    const { owner, first, members } = this;
    if (position < 0 || position > members.length) return false;
    if (this.IsPlaceHolder()) this.private_ReplacePlaceHolderWithContent(true);
    // With controls outer, own, inner on the first block, the new one gets outer and own: what
    // surrounds this control surrounds it too, what begins inside does not. This comes before the
    // insertion, so the block counts as a member as soon as it stands in the text.
    surround(block, first.controls.slice(0, first.controls.indexOf(this.around) + 1));
    owner.AddToContent(first.Index + position, block, false);
    return true;
  }

  /** Leaves one paragraph, besides those that end sections: these are empty then. */
  private leaveParagraph(): Paragraph {
    const { owner, first, members } = this;
    owner.RemoveSelection();
    // A first block that is no paragraph cannot hold the text, so a new paragraph is put before
    // it. An existing one is returned with its old content; the callers empty it.
    const paragraph = first.IsParagraph() ? (first as Paragraph) : owner.createParagraph();
    if (paragraph !== first) {
      surround(paragraph, first.controls.slice(0, first.controls.indexOf(this.around) + 1));
      owner.AddToContent(first.Index, paragraph, false);
    }
    // From the end backwards, so that a removal does not move the blocks still to come. The list
    // was read before the insertion, so a new paragraph is not in it.
    for (const block of members.toReversed()) {
      if (block === paragraph) continue;
      if (endsSection(block)) (block as Paragraph).MakeSingleRunParagraph(true);
      else owner.RemoveFromContent(block.Index, 1, false);
    }
    return paragraph;
  }
  makeSingleRun(): ParaRun {
    return this.leaveParagraph().MakeSingleRunParagraph(true);
  }
  getBlocks(): readonly CDocumentContentElementBase[] {
    return this.members;
  }
  SetInnerText(text: string): void {
    const beside = runBesideRemoved(this);
    if (beside) {
      beside.AddText(text);
      return;
    }
    // The formatting is read and copied before the next two steps, which take away the placeholder
    // state and the runs it comes from.
    const textPr = (this.IsPlaceHolder() ? this.GetDefaultTextPr() : this.getFirstRun()?.Pr)?.Copy();
    this.SetShowingPlcHdr(false);
    const run = this.makeSingleRun();
    if (textPr) run.Set_Pr(textPr);
    run.AddText(text);
  }
  removeWithContent(): void {
    // Unlike leaveParagraph, this takes the blocks that end sections too.
    const { owner, first, members } = this;
    owner.RemoveSelection();
    owner.RemoveFromContent(first.Index, members.length);
  }

  private_FillPlaceholderContent(): void {
    const paragraph = this.leaveParagraph();
    const run = paragraph.MakeSingleRunParagraph(true);
    const items =
      promptOf(this)
        ?.GetFirstParagraph()
        ?.Content.flatMap((item) => item.Copy(false) ?? []) ?? [];
    // The position of the empty run is asked again for each item: with A and B, A goes to 0 and
    // pushes the run to 1, where B goes, so their order holds.
    for (const item of items.filter((one) => !one.IsEmpty())) paragraph.AddToContent(run.GetPosInParent(), item);
    paragraph.MoveCursorToStartPos(false);
  }
  private_ReplacePlaceHolderWithContent(isSkipTemporaryCheck = false): void {
    if (!this.IsPlaceHolder()) return;
    this.SetShowingPlcHdr(false);
    this.makeSingleRun().Set_Pr(this.GetDefaultTextPr().Copy());
    if (!isSkipTemporaryCheck) this.endTemporary();
  }
  private_ReplaceContentWithPlaceHolder(isSelect = true, isForceUpdate = false): void {
    if (this.IsPlaceHolder() && !isForceUpdate) return;
    this.SetShowingPlcHdr(true);
    this.private_FillPlaceholderContent();
    if (isSelect) this.SelectContentControl();
  }

  // The cursor

  SelectContentControl(): void {
    const { owner, first, members } = this;
    owner.selectElements(first.Index, first.Index + members.length - 1);
    owner.SetThisElementCurrent(true);
  }
  MoveCursorToContentControl(isBegin = false): void {
    const { owner } = this;
    const block = isBegin ? this.first : this.members.at(-1)!;
    owner.RemoveSelection();
    if (isBegin) block.MoveCursorToStartPos(false);
    else block.MoveCursorToEndPos(false);
    owner.Set_CurrentElement(block.Index, true);
  }

  // The pages

  GetAbsolutePage(page: number): number {
    return this.first.GetAbsolutePage(0) + page;
  }
  GetPagesCount(): number {
    const last = this.members.at(-1)!;
    // From the first page of the first block to the last page of the last one: pages 3 to 5 count
    // as 3.
    return Math.max(1, last.GetAbsolutePage(last.GetPagesCount() - 1) - this.GetAbsolutePage(0) + 1);
  }
  protected usualBounds(): CDocumentBounds {
    return this.first.GetContentBounds(0);
  }
  protected boundsOn(page: number): CDocumentBounds[] {
    const wanted = this.GetAbsolutePage(page);
    const found: CDocumentBounds[] = [];
    for (const block of this.members) {
      // The blocks stand in reading order, so none after this one can reach back to the wanted
      // page.
      if (block.GetAbsolutePage(0) > wanted) break;
      for (let own = 0; own < block.GetPagesCount(); own++)
        if (block.GetAbsolutePage(own) === wanted && !block.IsEmptyPage(own)) found.push(block.GetContentBounds(own));
    }
    return found;
  }
}
registerObjectClass(
  historyitem_type_BlocksControl,
  () => new BlocksControl(null!, new ControlAround([]), new CSdtPr()),
);
