import { para_InstrText } from '../../../common/base/codes/paraItems.ts';
import { joinAt } from '../../../common/base/joinAt.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import type { RecalcData } from '../../../common/history/layout/RecalcData.ts';
import { drawingOfText } from '../../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import { type FlowEnd, isParagraph } from '../../content/flowLayout.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import { KeptLines } from '../../paragraph/layout/keptLines.ts';
import {
  recalcresult_CurPage,
  recalcresult_NextElement,
  recalcresult_NextPage,
  recalcresult_NextSection,
  recalcresult_PrevPage,
} from '../../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import { KeptTable } from '../../table/KeptTable.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import type { BlockContainer } from '../documentServices.ts';
import { areLocalChanges, findTypedParagraph } from '../localChanges.ts';
import type { DocumentPage, DocumentPageColumn, DocumentPageSection } from './DocumentPage.ts';

/** Places that differ by less are the same, in millimetres. */
const near = 1e-4;
const isNear = (first: number, second: number): boolean => Math.abs(first - second) < near;

/** How often a paragraph may want one of its pages anew. */
const mostTries = 8;

/** So many pages of a long paragraph are laid out while a key waits. */
const mostPagesAlone = 3;

/** Something on the way from the document down to a paragraph. */
interface Holder {
  IsParagraph?(): boolean;
  IsTableCellContent?(): boolean;
  IsDrawingShape?(): boolean;
  readonly Parent?: object | null;
}

/** Whether it is the text of a cell. Paragraphs on the way to a text box know of their cell, too. */
const isCellText = (holder: Holder): boolean => holder.IsTableCellContent?.() === true && 'IsDocument' in holder;

/** Whether a holder stays as it is while a paragraph in it does. Drawings fit themselves to their text. */
function staysAround(holder: Holder): boolean {
  if (holder.IsParagraph?.()) return false;
  const cell = isCellText(holder) ? (holder.Parent as CTableCell) : null;
  if (!cell) return true;
  const isPlain = !cell.IsVerticalText() && !cell.isWithoutMark() && !cell.fitsText();
  return isPlain && cell.GetTable()?.keepsColumns(cell) === true;
}

/** What is in a cell that was merged into another one isn't laid out any more. */
const isMerged = (holder: Holder): boolean => isCellText(holder) && (holder.Parent as CTableCell).IsMergedCell();

/** The pages as they were when the layout began, with what stands on them beside the text. */
export interface KeptLayout {
  pages: DocumentPage[];
  /** The last page that is of no use: another layout was broken off there. -1 for none. */
  brokenPage: number;
  notes: CDocument['Footnotes']['Pages'];
  endnotes: CDocument['Endnotes']['Pages'];
  endnoteSections: CDocument['Endnotes']['Sections'];
  floats: object[];
  /** The last elements that have changed, or that a broken-off layout has reached. */
  changed: CDocumentContentElementBase[];
  changes: readonly CChangesBase[];
  /** Tables that the layout has come to; null where it must go on to their end. */
  tables: Map<CDocumentContentElementBase, KeptTable | null>;
  /** Numbers of lists may have changed anywhere in a table. */
  isListRefreshed: boolean;
}

/**
 * A letter costs a letter. Nearly every one leaves its paragraph as high as it was: then that paragraph is laid out alone.
 * Otherwise the layout goes on until an element behind all changes comes to stand where it stood before: from there on,
 * everything is as it was.
 */
export const fastLayout = methodsOf<CDocument>()({
  // One paragraph

  /** Lays out the paragraph that all changes are in; false when more than that is needed. */
  private_RecalculateFastParagraph(changes: readonly CChangesBase[]): boolean {
    const paragraph = changes.length ? findTypedParagraph(changes) : null;
    if (paragraph?.glyphParts) return this.layPartAlone(paragraph, changes);
    if (!paragraph || !this.canLayAlone(paragraph)) return false;
    const first = paragraph.Pages.findIndex(({ StartLine, EndLine }) => EndLine >= StartLine);
    const before = paragraph.Pages.map(({ X, Y, Bounds }) => ({ X, Y, bottom: Bounds.Bottom }));
    const lineCount = paragraph.Lines.length;
    const lay = (): boolean => this.layPagesAlone(paragraph, first, before);
    const { DrawingObjects: floats } = this;
    const hasFloats = first >= 0 && paragraph.Pages[first]!.Drawings.some((drawing) => !drawing.IsInline());
    const isSame =
      first >= 0 && (hasFloats && floats?.layBeside ? floats.layBeside(paragraph.GetAbsolutePage(first), lay) : lay());
    this.RecalcInfo.Reset();
    if (!isSame || (lineCount !== paragraph.Lines.length && paragraph.Get_SectPr()?.HaveLineNumbers())) return false;
    for (let page = first; page < before.length; page++) {
      const { Top: top, Bottom: bottom } = paragraph.Pages[page]!.Bounds;
      this.DrawingDocument?.OnRecalculatePage(paragraph.GetAbsolutePage(page), { top, bottom });
    }
    return true;
  },

  /** Lays out those pages of a long paragraph whose lines a few letters have moved. */
  layPartAlone(paragraph: Paragraph, changes: readonly CChangesBase[]): boolean {
    const changed = paragraph.findChangedText(changes);
    const isOwn = changes.every((change) => (change.GetClass() as Partial<ParaRun>).IsRun?.());
    if (!changed || !isOwn || !KeptLines.canKeep(paragraph)) return false;
    const first = paragraph.findChangedPage(changes);
    const last = paragraph.Pages.length - 1;
    const end = Math.min(first + mostPagesAlone, last + 1);
    if (first >= end || !this.canLayAlone(paragraph, first, end)) return false;
    const kept = new KeptLines(paragraph, first, end - first);
    for (let page = first; page < end; page++) {
      const { X, Y, Bounds } = kept.pages[page]!;
      const result = paragraph.Recalculate_Page(page);
      const record = paragraph.Pages[page]!;
      const isPlaced = isNear(record.X, X) && isNear(record.Y, Y) && isNear(record.Bounds.Bottom, Bounds.Bottom);
      // On the last page, the paragraph ends as low as it did, and in as many lines.
      const isEnd = page === last && record.EndLine === kept.pages[page]!.EndLine;
      if (!(result & (page === last ? recalcresult_NextElement : recalcresult_NextPage)) || !isPlaced) break;
      if (!isEnd && !kept.isPageAsBefore(page, changed.last)) continue;
      if (!isEnd) kept.putBackBehind(page);
      this.RecalcInfo.Reset();
      for (let own = first; own <= page; own++)
        this.DrawingDocument?.OnRecalculatePage(paragraph.GetAbsolutePage(own), kept.findChangedPart(own, changed));
      return true;
    }
    this.RecalcInfo.Reset();
    return false;
  },

  /** Whether the paragraph fills its pages as it did. */
  layPagesAlone(
    paragraph: Paragraph,
    first: number,
    before: readonly { X: number; Y: number; bottom: number }[],
  ): boolean {
    const { RecalcInfo: info } = this;
    const hasSettledNotes = before.length === 1;
    for (let page = first, tries = 0; tries < before.length + mostTries; tries++) {
      const result = paragraph.Recalculate_Page(page, false, hasSettledNotes);
      if (info.KeepNextParagraph) return false;
      if (result & recalcresult_CurPage) continue;
      if (result & recalcresult_PrevPage) {
        if (--page < first) return false;
        continue;
      }
      // Pages are moved once they are complete: notes to the foot of the page, text to the middle of its cell.
      const { X, Y, bottom } = before[page]!;
      const record = paragraph.Pages[page]!;
      if (!isNear(record.X, X) || !isNear(record.Y, Y)) paragraph.Shift(page, X - record.X, Y - record.Y);
      const isLast = page === before.length - 1;
      const isEnd = (result & (recalcresult_NextElement | recalcresult_NextSection)) !== 0;
      if (isEnd !== isLast || !isNear(record.Bounds.Bottom, bottom)) return false;
      if (isEnd) return true;
      if (!(result & recalcresult_NextPage)) return false;
      page++;
    }
    return false;
  },

  /** Nothing else hears of what happens in the paragraph, or on some pages of it, as long as it stays as high as it is. */
  canLayAlone(paragraph: Paragraph, first = 0, last = Number.POSITIVE_INFINITY): boolean {
    const { FullRecalc: full } = this;
    // An undo can concern text that others have removed.
    if (!paragraph.IsUseInDocument()) return false;
    const path = paragraph.GetDocumentPositionFromObject();
    const isReached = !full.Continue || (path[0]?.Position ?? 0) < full.StartIndex;
    if (path[0]?.Class !== this || !isReached || !paragraph.IsInline()) return false;
    // A page break may be gone that has held what follows on the next page.
    if (this.runningTitles.includes(paragraph) || paragraph.EndsPage()) return false;
    // The end of a section stands behind the text before it, as long as its paragraph is empty.
    const next = this.Content[path[0].Position + 1];
    if (paragraph.isBehindText || paragraph.runInAt !== null || (paragraph.Get_SectionPr() && paragraph.IsEmpty()))
      return false;
    if (isParagraph(next) && (next.isBehindText || paragraph.isMarkHidden())) return false;
    // Behind a table, the last paragraph of a cell takes no room while it is empty.
    if (path.length > 1 && !paragraph.Next && paragraph.Prev?.IsTable()) return false;
    // Notes stay at the foot of the page, whichever of its lines asks for them. Yet what begins a page may do so only
    // because the one before has no room for the note of a first line, and a last line may leave none for its own.
    const top = this.Content[path[0].Position]!;
    const beginsPage = top.IsTable()
      ? (top as CTable).Pages.some(({ FirstRow }) => FirstRow === path[1]?.Position)
      : top.isFirstOnPage(0);
    const limit = this.Footnotes.GetTextLimit(paragraph.GetAbsolutePage(0), paragraph.GetAbsoluteColumn(0));
    const isOverNotes = (paragraph.Pages[0]?.Bounds.Bottom ?? 0) > limit + near;
    const canMoveNotes = paragraph.Pages.length > 1 || beginsPage || isOverNotes;
    // What floats on the one page of a paragraph must come to stand where it stood.
    const canKeepFloats = paragraph.Pages.length === 1 && path.length === 1;
    const isHeard = (element: CRunElementBase): boolean =>
      (canMoveNotes && element.IsReference()) ||
      element.IsFieldChar() ||
      element.Type === para_InstrText ||
      element.IsPageBreak() ||
      element.IsColumnBreak() ||
      (element.IsDrawing() && !element.IsInline() && !canKeepFloats);
    const isBound = paragraph.CheckRunContent(
      (run, from, to) => {
        for (let at = from; at < to; at++) if (isHeard(run.Content[at]!)) return true;
        return false;
      },
      first > 0 ? paragraph.Get_StartRangePos2(paragraph.Pages[first]!.StartLine, 0) : null,
      last < paragraph.Pages.length ? paragraph.GetLineEndPos(paragraph.Pages[last]!.EndLine) : null,
    );
    // Lines of a cell know only of what floats in it beside those before them. Columns are tried out at several heights, and
    // beside what floats, or in another width, each try breaks the lines otherwise.
    const cell = path.findLast(({ Class }) => isCellText(Class as Holder))?.Class as BlockContainer | undefined;
    const position = path[0].Position;
    const isAround = ({ Columns }: DocumentPageSection): boolean =>
      Columns.length > 1 && Columns.some(({ Pos, EndPos }) => Pos <= position && position <= EndPos);
    const isClear = paragraph.Pages.every(({ Bounds }, own) => {
      if (own < first || own > last) return true;
      const page = paragraph.GetAbsolutePage(own);
      const columns = this.Pages[page]?.Sections.filter(isAround) ?? [];
      if (path.length === 1 && columns.length === 0)
        return this.DrawingObjects?.isFree?.(page, this, position + 1, Bounds.Bottom) !== false;
      const isEven = columns.every(({ SectPr }) => SectPr.IsEqualColumnWidth());
      const owner = columns.length === 0 && cell ? cell : this;
      return isEven && this.DrawingObjects?.isFree?.(page, owner) !== false;
    });
    return !isBound && isClear && path.toReversed().every(({ Class }) => staysAround(Class as Holder));
  },

  // The rest of the document

  /** Keeps the layout as it is, if changes concern but the places of what follows. */
  keepLayout(
    data: RecalcData | null,
    changes: readonly CChangesBase[] | null,
    renumbered: CDocumentContentElementBase | null,
  ): void {
    const { FullRecalc: full } = this;
    const isUnfinished = full.Continue;
    const older = full.Kept;
    full.Kept = null;
    const isLocal = data !== null && changes !== null && areLocalChanges(changes);
    const isTextOnly = isLocal && !data.HdrFtr.length && !data.NotesEnd && !data.Drawings.All && !data.ResetCache;
    if (!isTextOnly || (isUnfinished && !older)) return;
    const changed = this.Content[data.LastPos];
    if (!changed) return;
    const kept: KeptLayout = {
      pages: [...this.Pages],
      brokenPage: -1,
      notes: [...this.Footnotes.Pages],
      endnotes: this.Endnotes.Pages.map((page) => page?.Copy()),
      endnoteSections: [...this.Endnotes.Sections],
      floats: this.DrawingObjects?.keepPages?.() ?? [],
      changed: [changed, ...this.findLastAdded(changes!)],
      changes: changes!,
      tables: new Map(),
      isListRefreshed: data.IsListRefreshed,
    };
    if (isUnfinished) {
      const page = full.PageIndex;
      kept.pages = joinAt(page, kept.pages, older!.pages);
      kept.notes = joinAt(page, kept.notes, older!.notes);
      kept.endnotes = joinAt(page, kept.endnotes, older!.endnotes);
      const section = this.Pages[page]?.Sections[0]?.Index ?? 0;
      kept.endnoteSections = joinAt(section, kept.endnoteSections, older!.endnoteSections);
      kept.floats = joinAt(page, kept.floats, older!.floats);
      kept.brokenPage = Math.max(page, older!.brokenPage);
      kept.changed.push(...older!.changed);
      kept.changes = [...changes!, ...older!.changes];
      kept.isListRefreshed ||= older!.isListRefreshed;
      const reached = full.LastElement;
      if (reached) kept.changed.push(reached);
      for (const element of [...older!.tables.keys(), reached, this.Content[full.StartIndex]])
        if (element) kept.tables.set(element, null);
    }
    if (renumbered) {
      kept.changed.push(renumbered);
      kept.isListRefreshed = true;
    }
    if (!kept.changed.every((element) => this.Content[element.Index] === element)) return;
    full.Kept = kept;
    this.keepTable(this.Content[data.Inline.Pos]!);
  },

  /**
   * The last element of the text with a label that reads otherwise by now: bullets stay as they are. Boxes keep their lines
   * until they hear of such a label.
   */
  followNumbers(): CDocumentContentElementBase | null {
    let last: CDocumentContentElementBase | null = null;
    // What has come into a list just now is laid out anyway.
    if (!this.hasLists || !this.Pages.length) return null;
    for (const [paragraph, numbers] of this.countedLists().final) {
      if (!paragraph.Numbering.changesWith(numbers, this.Numbering)) continue;
      const path = paragraph.GetDocumentPositionFromObject();
      if (path.some(({ Class }) => isMerged(Class as Holder))) continue;
      for (const { Class } of path)
        if ((Class as Holder).IsDrawingShape?.()) drawingOfText(Class as CDocumentContentBase)?.recalcText();
      // Notes are laid out with the line that refers to them.
      const note = path[0]?.Class as Partial<CFootEndnote> | undefined;
      const [top] = note?.GetRef?.()?.GetRun()?.GetDocumentPositionFromObject() ?? path;
      const element = (top?.Class as object) === this ? this.Content[top!.Position!] : null;
      if (element && element.Index >= (last?.Index ?? 0)) last = element;
    }
    return last;
  },

  /** Elements that come back, or are moved, still know a place from before: nothing up to the last of them counts as kept. */
  findLastAdded(changes: readonly CChangesBase[]): CDocumentContentElementBase[] {
    let last: CDocumentContentElementBase | null = null;
    for (const change of changes) {
      if ((change.GetClass() as object) !== this) continue;
      for (const item of (change as { Items?: readonly CDocumentContentElementBase[] }).Items ?? [])
        if (this.Content[item.Index] === item && item.Index >= (last?.Index ?? 0)) last = item;
    }
    return last ? [last] : [];
  },

  /** Keeps what a table was before the layout came to it. */
  keepTable(element: CDocumentContentElementBase): void {
    const { Kept } = this.FullRecalc;
    if (!Kept || !element.IsTable() || !element.IsInline() || Kept.isListRefreshed || Kept.tables.has(element)) return;
    Kept.tables.set(element, element.GetPagesCount() > 1 ? new KeptTable(element as CTable, Kept.changes) : null);
  },

  getKeptTable(table: CTable): KeptTable | null {
    return this.FullRecalc.Kept?.tables.get(table) ?? null;
  },

  /** Whether all that follows a table is as it was if one of its rows is, which begins at this height. */
  isTableAsBefore({ Index }: CTable, y: number): boolean {
    const { Kept, LastElement } = this.FullRecalc;
    const isBehindChanges =
      !Kept?.changed.some((changed) => changed.Index > Index) && (LastElement?.Index ?? -1) <= Index;
    return isBehindChanges && this.isPageAsBefore(Index, y);
  },

  /** Whether an element comes to stand where it stood, with nothing behind it that could be otherwise. */
  isAsBefore(element: CDocumentContentElementBase, y: number, yLimit: number): boolean {
    this.keepTable(element);
    const { Kept, PageIndex, SectionIndex, ColumnIndex, LastElement } = this.FullRecalc;
    const { Index } = element;
    if (!Kept || (LastElement && LastElement.Index >= Index)) return false;
    const isPlaced =
      element.PageNum === PageIndex &&
      element.ColumnNum === ColumnIndex &&
      element.SectionNum === this.Pages[PageIndex]!.Sections[SectionIndex]!.Index &&
      isNear(element.Y, y) &&
      isNear(element.YLimit, yLimit);
    if (!isPlaced || !element.IsInline() || element.GetPagesCount() === 0 || element.IsEmptyPage(0)) return false;
    // Neighbours share the space and the borders between them.
    return !Kept.changed.some((changed) => changed.Index + 1 >= Index) && this.isPageAsBefore(Index, y);
  },

  /** Whether the page in hand is what it was, but for the text above a height. */
  isPageAsBefore(start: number, y: number): boolean {
    const { Kept, PageIndex, SectionIndex, ColumnIndex } = this.FullRecalc;
    const old = Kept?.pages[PageIndex];
    if (!Kept || !old || PageIndex <= Kept.brokenPage) return false;
    const page = this.Pages[PageIndex]!;
    const section = page.Sections[SectionIndex]!;
    const oldSection = old.Sections[SectionIndex];
    const top = ColumnIndex < section.Columns.length - 1 ? section.Y : y;
    return (
      oldSection?.Index === section.Index &&
      oldSection.Columns[ColumnIndex] !== undefined &&
      isNear(section.Y, oldSection.Y) &&
      old.Number === page.Number &&
      old.FirstNumber === page.FirstNumber &&
      old.SectPr === page.SectPr &&
      isNear(old.Y, page.Y) &&
      isNear(old.YLimit, page.YLimit) &&
      this.areFieldsBound(start) &&
      this.isFreeOfNotes(PageIndex, Kept) &&
      this.DrawingObjects?.isAsBefore?.(PageIndex, Kept.floats[PageIndex], this, start, y, top) !== false &&
      this.Footnotes.countsOn(PageIndex, start, Kept.notes) &&
      this.Endnotes.countsOn(PageIndex, start, Kept.endnotes)
    );
  },

  /** The text where a field begins has been laid out anew: until the layout has come to its end, the field has none. */
  areFieldsBound(start: number): boolean {
    const open = this.GetPrevElementEndInfo(this.Content[start]!)?.ComplexFields ?? [];
    return open.every(({ ComplexField: field }) => !field?.IsUse() || field.IsValid());
  },

  /** No note stands on the page so far, and none came from the page before, now or then. */
  isFreeOfNotes(page: number, { notes }: KeptLayout): boolean {
    const isEmpty = this.Footnotes.Pages[page]?.Columns.every(
      ({ Elements, ContinuesElements }) => !Elements.length && !ContinuesElements.length,
    );
    const before = notes[page - 1]?.Columns.at(-1);
    return isEmpty !== false && !before?.ContinuesElements.length && !this.Footnotes.HasWaitingNotes(page - 1);
  },

  /** From an element on, everything is as it was: only the places in the list of elements have moved. */
  takeOldLayout(section: DocumentPageSection, column: DocumentPageColumn, { position }: FlowEnd): void {
    const { FullRecalc: full } = this;
    const { pages, notes, endnotes, endnoteSections, floats } = full.Kept!;
    const { PageIndex: index, SectionIndex, ColumnIndex } = full;
    const page = this.Pages[index]!;
    const old = pages[index]!;
    const shift = (old.LastElement?.Index ?? old.EndPos) - old.EndPos;
    const oldSection = old.Sections[SectionIndex]!;
    const oldColumn = oldSection.Columns[ColumnIndex]!;
    column.EndPos = oldColumn.EndPos + shift;
    column.Bounds = oldColumn.Bounds;
    section.Columns.splice(ColumnIndex + 1, Infinity, ...oldSection.Columns.slice(ColumnIndex + 1));
    for (const later of section.Columns.slice(ColumnIndex + 1)) later.move(shift);
    page.Sections.push(...old.Sections.slice(SectionIndex + 1));
    for (const { Columns } of page.Sections.slice(SectionIndex + 1)) for (const later of Columns) later.move(shift);
    page.EndPos = old.EndPos + shift;
    page.RowsAhead.push(...old.RowsAhead);
    page.LastElement = old.LastElement;
    page.EndSectionParas = [
      ...page.EndSectionParas,
      ...old.EndSectionParas.filter((paragraph) => (paragraph as Paragraph).Index >= position),
    ];
    this.DrawingObjects?.putBack?.(index, floats[index], position);
    for (let later = index + 1; later < pages.length; later++) {
      const record = pages[later]!;
      record.move((record.LastElement?.Index ?? record.EndPos + shift) - record.EndPos);
      this.Pages[later] = record;
    }
    this.Footnotes.Pages = joinAt(index, this.Footnotes.Pages, notes);
    this.Endnotes.PutBack(index, section.Index, position, endnotes, endnoteSections);
    if (this.SectionsInfo.Elements.some(({ SectPr }) => SectPr.HaveLineNumbers())) this.countLines();
    this.DrawingDocument?.OnRecalculatePage(index);
    full.PageIndex = this.Pages.length - 1;
    this.finish();
  },
});
