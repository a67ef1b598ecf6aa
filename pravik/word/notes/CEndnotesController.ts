import { c_oKweEndnotePos } from '../../common/base/codes/binary/documentProperties.ts';
import { historyitem_recalctype_NotesEnd } from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { joinAt } from '../../common/base/joinAt.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { docpostype_Endnotes } from '../document/elementTypes.ts';
import { CRunEndnoteRef, CRunEndnoteReference } from '../run/elements/noteReferences.ts';
import { FootnotePr } from '../sections/FootnotePr.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CFootEndnote } from './CFootEndnote.ts';
import { CEndnotePage, CEndnoteSection } from './endnotePages.ts';
import { NotesController, type PlacedColumn } from './NotesController.ts';
import { CFootEndnotePage, CFootEndnotePageColumn } from './notePages.ts';
import { columnOfReference } from './placeOfReference.ts';

/**
 * The endnotes of a document. The layout of the text tells on which pages their references stand; behind the text of a
 * section, or of the document, the notes are laid out as if they were text.
 */
export class CEndnotesController extends NotesController {
  /** Only the position counts: the sections say the rest. */
  readonly EndnotePr = new FootnotePr();
  Pages: CEndnotePage[] = [];
  Sections: CEndnoteSection[] = [];

  readonly kind = 'Endnote';

  constructor(document: CDocument) {
    super(document);
    this.EndnotePr.InitDefaultEndnotePr();
  }

  get Endnote(): Record<string, CFootEndnote> {
    return this.notes;
  }

  Copy(document: CDocument): CEndnotesController {
    const copy = new CEndnotesController(document);
    this.copyNotesTo(copy);
    copy.EndnotePr.Pos = this.EndnotePr.Pos;
    return copy;
  }

  IsEndnote(): boolean {
    return true;
  }
  CreateEndnote(): CFootEndnote {
    return this.createNote();
  }
  AddEndnote(note: CFootEndnote): void {
    this.addNote(note);
  }
  ResetSpecialEndnotes(): void {
    this.resetSpecialNotes();
  }
  IsSpecialEndnote(note: CFootEndnote | string): boolean {
    return this.isSpecial(note);
  }
  get CurEndnote(): CFootEndnote | null {
    return this.current;
  }
  GetCurEndnote(): CFootEndnote | null {
    return this.current;
  }
  GotoNextEndnote(): boolean {
    return this.goToNeighbour(1, false);
  }
  GotoPrevEndnote(): boolean {
    return this.goToNeighbour(-1, false);
  }
  AddEndnoteRef(): void {
    this.addMark(new CRunEndnoteRef(this.current), this.LogicDocument.GetStyles()?.GetDefaultEndnoteReference());
  }
  addOwnMark(): void {
    this.AddEndnoteRef();
  }
  newReference(mark?: string): CRunEndnoteReference {
    const note = this.CreateEndnote();
    note.AddDefaultEndnoteContent(mark);
    return new CRunEndnoteReference(note, mark);
  }
  get docPosType(): number {
    return docpostype_Endnotes;
  }
  getRange(first: CFootEndnote | null, last: CFootEndnote | null): readonly CFootEndnote[] {
    return this.LogicDocument.GetEndnotesList(first, last);
  }
  getList(): readonly CFootEndnote[] {
    return this.LogicDocument.GetEndnotesList(null, null);
  }
  GetEndnotePrPos(): number {
    return this.EndnotePr.Pos!;
  }
  SetEndnotePrPos(position: number): void {
    this.EndnotePr.Pos = position;
  }

  // Where the references stand

  private pageAt(page: number): CEndnotePage {
    this.Pages[page] ??= new CEndnotePage();
    return this.Pages[page];
  }

  /** The layout has come to a page: what stood behind it will come anew. */
  StartPage(page: number): void {
    this.Pages.length = Math.min(this.Pages.length, page);
    this.Pages[page] = new CEndnotePage();
  }

  StartColumn(page: number, section: number, column: number): void {
    this.pageAt(page).ResetColumn(section, column);
  }

  /** A row of a table that did not fit has taken its notes along from the page before. */
  RegisterEndnotes(page: number, notes: readonly CFootEndnote[]): void {
    if (notes.length) this.Pages[page - 1]?.filter((note) => !notes.includes(note));
    this.pageAt(page).AddEndnotes(notes);
  }

  /** Lines that went on to the next column take their notes along. */
  EndColumn(page: number, section: number, column: number): void {
    this.pageAt(page).filter(
      (note, { Section, Column }) =>
        Section !== section || Column !== column || columnOfReference(note, page) === column,
    );
  }

  /** Whether the text down to an element of a page refers to the notes that it referred to, and to no other. */
  countsOn(page: number, start: number, kept: readonly (CEndnotePage | undefined)[]): boolean {
    const notesOf = (pages: typeof kept): CFootEndnote[] => pages.flatMap((one) => one?.Endnotes ?? []);
    const before = notesOf(kept);
    const now = notesOf(this.Pages.slice(0, page + 1));
    if (now.some((note, index) => note !== before[index])) return false;
    const next = before[now.length];
    return !next || (next.Ref?.GetRun()?.Paragraph?.GetDocumentPositionFromObject()[0]?.Position ?? -1) >= start;
  }

  /** From an element of the text on, which lies in a section, a page and all behind it hold what they held. */
  PutBack(
    page: number,
    section: number,
    start: number,
    pages: readonly CEndnotePage[],
    sections: readonly CEndnoteSection[],
  ): void {
    const record = this.pageAt(page);
    const old = pages[page];
    for (const [index, note] of old?.Endnotes.entries() ?? []) {
      const place = note.Ref?.GetRun()?.Paragraph?.GetDocumentPositionFromObject()[0]?.Position ?? -1;
      const isKnown = [record, this.Pages[page - 1]].some((known) => known?.Endnotes.includes(note));
      if (place < start || isKnown) continue;
      record.Endnotes.push(note);
      record.EndnotesPos.push(old!.EndnotesPos[index]!);
    }
    record.Sections = [...record.Sections, ...(old?.Sections.filter((index) => index >= section) ?? [])];
    this.Pages = joinAt(page + 1, this.Pages, pages);
    this.Sections = joinAt(section, this.Sections, sections);
  }

  /** Endnotes stand behind text that stays as it was: the layout may not end there. */
  override Refresh_RecalcData2(index: number, page: number): void {
    super.Refresh_RecalcData2(index, page);
    History.RecalcData_Add({ Type: historyitem_recalctype_NotesEnd, PageNum: page });
  }

  // Numbers

  GetEndnoteNumberOnPage(
    _page: number,
    _column: number,
    _sectPr: SectPr | null,
    current: CFootEndnote | null = null,
  ): number {
    return this.numberInText(current) ?? 1;
  }

  // Behind the text

  /** Whether endnotes follow the text of a section. */
  HaveEndnotes(sectPr: SectPr, isLastSection: boolean): boolean {
    const position = this.GetEndnotePrPos();
    if (position === c_oKweEndnotePos.DocEnd) return isLastSection && this.Pages.some((page) => page?.Endnotes.length);
    const last = this.Pages.findLast((page) => page?.Endnotes.length)?.Endnotes.at(-1);
    return last?.GetReferenceSectPr() === sectPr;
  }

  private_UpdateSection(sectPr: SectPr, index: number, isLastSection: boolean, page: number): CEndnoteSection {
    const section = new CEndnoteSection();
    this.Sections.length = Math.min(this.Sections.length, index);
    this.Sections[index] = section;
    const isAtEnd = this.GetEndnotePrPos() === c_oKweEndnotePos.DocEnd;
    const laid = new Set(this.Pages.slice(0, page + 1).flatMap((record) => record?.Endnotes ?? []));
    section.Endnotes = this.getList().filter(
      (note) => laid.has(note) && (isAtEnd ? isLastSection : note.GetReferenceSectPr() === sectPr),
    );
    return section;
  }

  /**
   * Lays out endnotes of a section in a column, below the text or what else stands there. Gives where they end, and
   * whether none is left for the next column.
   */
  LayColumn(
    page: number,
    index: number,
    column: number,
    frame: ContentFrame,
    isBelowText: boolean,
  ): { isEnd: boolean; bottom: number } {
    const section = this.Sections[index]!;
    const before = Object.values(section.Pages)
      .flatMap(({ Columns }) => Columns)
      .at(-1);
    const waiting = before?.ContinuesElements ?? section.Endnotes;
    const record = Object.assign(new CFootEndnotePageColumn(), frame);
    record.Separator = !before?.Elements.length;
    const separator = record.Separator ? this.Separator : this.ContinuationSeparator;
    record.SeparatorRecalculateObject = this.laySeparator(separator, record, page, column);
    const isBegun = before?.Elements.includes(waiting[0]!) ?? false;
    record.ContinuesElements = record.place(waiting, page, column, frame.YLimit, { isForced: !isBelowText, isBegun });
    if (!record.Elements.length) record.Height = 0;
    section.Pages[page] ??= new CFootEndnotePage();
    section.Pages[page].Columns[column] = record;
    const { Sections } = this.pageAt(page);
    if (!Sections.includes(index)) Sections.push(index);
    return { isEnd: record.ContinuesElements.length === 0, bottom: frame.Y + record.Height };
  }

  // Pages

  /** A section that has become shorter, or isn't the last any more, may keep columns that no page shows. */
  private columnsOfSection(page: number, index: number): PlacedColumn[] {
    const isShown = this.Pages[page]?.Sections.includes(index);
    const columns = (isShown && this.Sections[index]?.Pages[page]?.Columns) || [];
    return columns.map((record, column) => ({ section: index, column, record })).filter(({ record }) => record);
  }

  columnsOf(page: number): PlacedColumn[] {
    return (this.Pages[page]?.Sections ?? []).flatMap((index) => this.columnsOfSection(page, index));
  }

  IsEmptyPage(page: number): boolean {
    return this.columnsOf(page).every(({ record }) => record.Elements.length === 0);
  }

  Draw(page: number, index: number, graphics: CGraphicsBase): void {
    for (const { column, record } of this.columnsOfSection(page, index)) {
      if (!record.Elements.length) continue;
      const separator = record.Separator ? this.Separator : this.ContinuationSeparator;
      this.drawSeparator(separator, record.SeparatorRecalculateObject, page, column, graphics);
      this.drawNotes(record, page, column, graphics);
    }
  }

  CheckHitInEndnote(x: number, y: number, page: number): boolean {
    return !this.IsEmptyPage(page) && this.isHit(x, y, page);
  }
}
