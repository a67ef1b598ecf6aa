import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Footnotes } from '../document/elementTypes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunFootnoteRef, CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import { FootnotePr } from '../sections/FootnotePr.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CFootEndnote } from './CFootEndnote.ts';
import { isNumberedByPage, nextFootnoteNumber, numberOf } from './countNotes.ts';
import { NotesController, type PlacedColumn } from './NotesController.ts';
import { CFootEndnotePage, CFootEndnotePageColumn } from './notePages.ts';
import { columnOfReference } from './placeOfReference.ts';

/** What notes from the page before leave to the text, where there is some. */
const leastTextHeight = 15;

/** A page, and with what its columns began in each of its sections: a section may be laid out again. */
class FootnotePage extends CFootEndnotePage {
  starts: CFootEndnotePageColumn[][] = [];
  /** The section whose columns the notes stand in; null for the first one of the page. */
  section: number | null = null;
  isPlaced = false;
  /** What columns without text were before the complete page filled them with notes of earlier ones. */
  readonly filled = new Map<number, CFootEndnotePageColumn>();
  /** The notes whose references stand on the page, as they follow each other. */
  order: CFootEndnote[] = [];

  forget(notes: readonly CFootEndnote[]): void {
    if (notes.length) this.order = this.order.filter((note) => !notes.includes(note));
  }
}

/**
 * The footnotes of a document. While a column of text is laid out, each finished line brings its notes: they are laid out
 * from 0 on, and the text ends above the room that they need. When the page is complete, they are moved to its bottom, or
 * below the text. What does not fit goes on in the next column, before its own notes.
 */
export class CFootnotesController extends NotesController {
  readonly FootnotePr = new FootnotePr();
  Pages: FootnotePage[] = [];

  readonly kind = 'Footnote';

  constructor(document: CDocument) {
    super(document);
    this.FootnotePr.InitDefault();
  }

  get Footnote(): Record<string, CFootEndnote> {
    return this.notes;
  }

  Copy(document: CDocument): CFootnotesController {
    const copy = new CFootnotesController(document);
    this.copyNotesTo(copy);
    return copy;
  }

  CreateFootnote(): CFootEndnote {
    return this.createNote();
  }
  AddFootnote(note: CFootEndnote): void {
    this.addNote(note);
  }
  ResetSpecialFootnotes(): void {
    this.resetSpecialNotes();
  }
  IsSpecialFootnote(note: CFootEndnote | string): boolean {
    return this.isSpecial(note);
  }
  get CurFootnote(): CFootEndnote | null {
    return this.current;
  }
  GetCurFootnote(): CFootEndnote | null {
    return this.current;
  }
  GotoNextFootnote(): boolean {
    return this.goToNeighbour(1, false);
  }
  GotoPrevFootnote(): boolean {
    return this.goToNeighbour(-1, false);
  }
  AddFootnoteRef(): void {
    this.addMark(new CRunFootnoteRef(this.current), this.LogicDocument.GetStyles()?.GetDefaultFootnoteReference());
  }
  addOwnMark(): void {
    this.AddFootnoteRef();
  }
  newReference(mark?: string): CRunFootnoteReference {
    const note = this.CreateFootnote();
    note.AddDefaultFootnoteContent(mark);
    return new CRunFootnoteReference(note, mark);
  }
  get docPosType(): number {
    return docpostype_Footnotes;
  }
  getRange(first: CFootEndnote | null, last: CFootEndnote | null): readonly CFootEndnote[] {
    return this.LogicDocument.GetFootnotesList(first, last);
  }
  getList(): readonly CFootEndnote[] {
    return this.LogicDocument.GetFootnotesList(null, null);
  }

  // Pages and columns

  Reset(page: number, sectPr: SectPr): void {
    this.Pages.length = Math.min(this.Pages.length, page);
    this.Pages[page] = new FootnotePage();
    this.takeColumns(page, sectPr);
  }

  private takeColumns(page: number, sectPr: SectPr): void {
    const record = this.Pages[page]!;
    record.Reset();
    const { Left, Right } = sectPr.GetContentFrame(page);
    const { YLimit } = this.LogicDocument.GetPageContentFrame(page, sectPr);
    record.X = Left;
    record.XLimit = Right;
    let x = Left;
    const count = sectPr.GetColumnCount();
    for (let index = 0; index < count; index++) {
      const column = new CFootEndnotePageColumn();
      column.X = x;
      column.XLimit = index === count - 1 ? Right : x + sectPr.GetColumnWidth(index);
      column.YLimit = YLimit;
      record.AddColumn(column);
      x += sectPr.GetColumnWidth(index) + sectPr.GetColumnSpace(index);
    }
  }

  columnsOf(page: number): PlacedColumn[] {
    return this.Pages[page]?.Columns.map((record, column) => ({ section: 0, column, record })) ?? [];
  }

  /** A section below another one may have more columns than the page began with: they share the last one. */
  private columnAt(page: number, column: number): CFootEndnotePageColumn | undefined {
    const columns = this.Pages[page]?.Columns;
    return columns?.[Math.min(column, columns.length - 1)];
  }

  private columnBefore(page: number, column: number): CFootEndnotePageColumn | undefined {
    if (column > 0) return this.columnAt(page, column - 1);
    // Pages that were left blank have no record.
    let before = page - 1;
    while (before >= 0 && !this.Pages[before]) before--;
    return this.Pages[before]?.Columns.at(-1);
  }

  IsEmptyPage(page: number): boolean {
    return this.columnsOf(page).every(({ record }) => record.Elements.length === 0);
  }

  GetHeight(page: number, column: number): number {
    return this.columnAt(page, column)?.Height ?? 0;
  }

  /** Whether the last section of a page has other columns than the notes: all of its columns keep clear of all of these. */
  areShared(page: number): boolean {
    return this.LogicDocument.Pages[page]?.Sections.at(-1)?.Columns.length !== this.Pages[page]?.Columns.length;
  }

  /** Where the text of a column must end above its notes. */
  GetTextLimit(page: number, column: number): number {
    const columns = this.Pages[page]?.Columns;
    let limit = Infinity;
    if (!columns) return limit;
    for (const { YLimit, Height } of this.areShared(page) ? columns : columns.slice(column, column + 1))
      if (Height > 0) limit = Math.min(limit, YLimit - Height);
    return limit;
  }

  // Layout

  /**
   * The text of a column is laid out, perhaps once more: nothing holds that this section has brought there and behind
   * it. Notes that go on from the column before come first, and leave some room to the text.
   */
  StartColumn(page: number, section: number, column: number, y: number): void {
    const record = this.Pages[page];
    if (!record) return;
    this.followSection(page, section);
    this.unplace(page);
    if (column >= record.Columns.length) return;
    record.starts.length = Math.min(record.starts.length, section + 1);
    record.starts[section] ??= [];
    const starts = record.starts[section];
    for (const [index, later] of record.Columns.entries()) {
      if (index < column || !starts[index]) continue;
      this.returnTo(starts[index], later, page, index);
      if (index > column) delete starts[index];
    }
    const own = record.Columns[column]!;
    starts[column] = own.SaveRecalculateObject();
    this.continueNotes(page, column, own.YLimit - y - leastTextHeight);
  }

  /** Notes stand below the columns of their text: of the first section of the page that has some. */
  private followSection(page: number, section: number): void {
    const record = this.Pages[page]!;
    const sections = this.LogicDocument.Pages[page]?.Sections ?? [];
    const current = record.section ?? sections[0]?.Index ?? section;
    const own = sections.find(({ Index }) => Index === section);
    const hasNotes = record.Columns.some(
      ({ Elements, ContinuesElements }) => Elements.length + ContinuesElements.length > 0,
    );
    const isBack = section < current;
    const isLaidAgain = record.starts[section] !== undefined;
    if (!own || section === current || (!isBack && (hasNotes || isLaidAgain))) return;
    for (const [column, { Elements }] of record.Columns.entries())
      for (const note of Elements) note.leaveColumn(page, column);
    Object.assign(record, { section, starts: [], order: [], isPlaced: false });
    record.filled.clear();
    this.takeColumns(page, own.SectPr);
  }

  private returnTo(start: CFootEndnotePageColumn, column: CFootEndnotePageColumn, page: number, index: number): void {
    const gone = column.Elements.filter((note) => !start.Elements.includes(note));
    for (const note of gone) note.leaveColumn(page, index);
    // What has begun in the column before belongs to the page all the same.
    const carried = this.columnBefore(page, index)?.ContinuesElements ?? [];
    const left = [...start.Elements, ...start.ContinuesElements, ...carried];
    this.Pages[page]!.forget([...gone, ...column.ContinuesElements].filter((note) => !left.includes(note)));
    column.LoadRecalculateObject(start);
  }

  /** Lays out what did not fit into the column before. */
  private continueNotes(page: number, column: number, height: number): void {
    const record = this.columnAt(page, column)!;
    const before = this.columnBefore(page, column);
    const waiting = before?.ContinuesElements.filter((note) => !record.Elements.includes(note)) ?? [];
    if (!waiting.length) return;
    const isBegun = before!.Elements.includes(waiting[0]!);
    this.addSeparator(record, page, column, isBegun);
    record.ContinuesElements = record.place(waiting, page, column, height, { isForced: true, isBegun });
  }

  private addSeparator(record: CFootEndnotePageColumn, page: number, column: number, isContinued: boolean): void {
    if (record.Elements.length) return;
    const { ContinuationSeparator, Separator } = this;
    if (isContinued)
      record.ContinuationSeparatorRecalculateObject = this.laySeparator(ContinuationSeparator, record, page, column);
    else record.SeparatorRecalculateObject = this.laySeparator(Separator, record, page, column);
  }

  /**
   * A line that ends at `y` has these notes. False when one of them could not even begin below it: the line must move to
   * the next column then. One that is forced stays.
   */
  RecalculateFootnotes(
    page: number,
    column: number,
    y: number,
    notes: readonly CFootEndnote[],
    isAlone = false,
  ): boolean {
    const record = this.columnAt(page, column);
    if (!record) return true;
    const known = [...record.Elements, ...record.ContinuesElements];
    const added = notes.filter((note) => !known.includes(note));
    if (!added.length) return true;
    const own = Math.min(column, this.Pages[page]!.Columns.length - 1);
    const before = record.SaveRecalculateObject();
    this.addSeparator(record, page, own, false);
    const isFull = record.ContinuesElements.length > 0;
    // Where half a page is not enough for the first line of a note, no other page will do.
    const isForced = isAlone || (!before.Elements.length && y < record.YLimit / 2);
    const left = isFull ? added : record.place(added, page, own, record.YLimit - y, { isForced });
    const isBegun = left.every((note) => record.Elements.includes(note));
    if (!isBegun && !isForced) {
      this.returnTo(before, record, page, own);
      return false;
    }
    record.ReferenceY = Math.max(record.ReferenceY, y);
    record.ContinuesElements = [...record.ContinuesElements, ...left];
    const { order } = this.Pages[page]!;
    order.push(...added.filter((note) => !order.includes(note)));
    return true;
  }

  /**
   * A line that its paragraph does not part from those above finds no room: the last note, if the paragraph refers to it
   * here, goes on in the next column sooner. False where it could not even begin then.
   */
  giveWay(page: number, column: number, y: number, paragraph: Paragraph): boolean {
    const record = this.columnAt(page, column);
    const note = record?.Elements.at(-1);
    if (!record || note?.Ref?.GetRun()?.Paragraph !== paragraph) return false;
    const own = Math.min(column, this.Pages[page]!.Columns.length - 1);
    if (this.columnBefore(page, own)?.ContinuesElements.includes(note)) return false;
    const others = record.ContinuesElements.filter((other) => other !== note);
    const { Top } = note.Get_PageBounds(note.GetElementPageIndex(page, own));
    const placeBelow = (end: number): boolean => {
      record.Height = Top - record.Y;
      record.Elements = record.Elements.filter((other) => other !== note);
      const left = record.place([note], page, own, record.YLimit - end, {});
      record.ContinuesElements = [...left, ...others];
      return record.Elements.includes(note);
    };
    if (!placeBelow(y)) {
      placeBelow(record.ReferenceY);
      return false;
    }
    record.ReferenceY = y;
    return true;
  }

  /** The text of a column has ended at `y`. Lines that went on to the next one take their notes along. */
  EndColumn(page: number, column: number, y: number): void {
    const record = this.columnAt(page, column);
    if (!record) return;
    const index = this.Pages[page]!.Columns.indexOf(record);
    const carried = this.columnBefore(page, index)?.ContinuesElements ?? [];
    const own = [...new Set([...record.Elements, ...record.ContinuesElements])].filter(
      (note) => !carried.includes(note),
    );
    // Those of all columns that share this one stand here, whichever section they belong to.
    const staying = own.filter((note) => {
      const place = columnOfReference(note, page);
      return place >= 0 && this.columnAt(page, place) === record;
    });
    if (staying.length === own.length) return;
    this.Pages[page]!.forget(own.filter((note) => !staying.includes(note)));
    for (const note of record.Elements) note.leaveColumn(page, index);
    const empty = new CFootEndnotePageColumn();
    Object.assign(empty, { X: record.X, XLimit: record.XLimit, YLimit: record.YLimit });
    record.LoadRecalculateObject(empty);
    this.continueNotes(page, index, record.YLimit - y);
    this.RecalculateFootnotes(page, index, y, staying, true);
  }

  /** Notes that found no room in a column go on in those without text, and all of them get their places. */
  EndPage(page: number): void {
    const record = this.Pages[page];
    if (!record || record.isPlaced) return;
    const top = this.LogicDocument.Pages[page]!.Y;
    for (const [index, column] of record.Columns.entries()) {
      if (column.Elements.length) continue;
      record.filled.set(index, column.SaveRecalculateObject());
      this.continueNotes(page, index, column.YLimit - top);
    }
    record.isPlaced = true;
    this.LogicDocument.placeFootnotes(page);
  }

  private unplace(page: number): void {
    const record = this.Pages[page]!;
    if (!record.isPlaced) return;
    for (const [column, { Y }] of record.Columns.entries()) this.Shift(page, column, 0, -Y);
    for (const [index, before] of [...record.filled].reverse())
      this.returnTo(before, record.Columns[index]!, page, index);
    record.filled.clear();
    record.isPlaced = false;
  }

  /** Some notes do not end on the last page that has text. */
  HasWaitingNotes(page: number): boolean {
    return (this.Pages[page]?.Columns.at(-1)?.ContinuesElements.length ?? 0) > 0;
  }

  Shift(page: number, column: number, dx: number, dy: number): void {
    const record = this.Pages[page]?.Columns[column];
    if (!record) return;
    const shifted = (note: CFootEndnote | null, saved: CFootEndnotePageColumn['SeparatorRecalculateObject']) => {
      if (!note || !saved) return saved;
      note.LoadRecalculateObject(saved);
      note.standIn(page, column);
      note.Shift(0, dx, dy);
      return note.SaveRecalculateObject();
    };
    record.ContinuationSeparatorRecalculateObject = shifted(
      this.ContinuationSeparator,
      record.ContinuationSeparatorRecalculateObject,
    );
    record.SeparatorRecalculateObject = shifted(this.Separator, record.SeparatorRecalculateObject);
    for (const note of record.Elements) note.Shift(note.GetElementPageIndex(page, column), dx, dy);
    record.Y += dy;
  }

  Draw(page: number, graphics: CGraphicsBase): void {
    for (const { column, record } of this.columnsOf(page)) {
      if (!record.Elements.length) continue;
      const { ContinuationSeparatorRecalculateObject, SeparatorRecalculateObject } = record;
      this.drawSeparator(this.ContinuationSeparator, ContinuationSeparatorRecalculateObject, page, column, graphics);
      this.drawSeparator(this.Separator, SeparatorRecalculateObject, page, column, graphics);
      this.drawNotes(record, page, column, graphics);
    }
  }

  CheckHitInFootnote(x: number, y: number, page: number): boolean {
    return !this.IsEmptyPage(page) && this.isHit(x, y, page);
  }

  // Numbers

  /**
   * The number of a line's first reference, which may have been laid out there before. Where numbers begin anew on pages, these
   * tell what comes before it.
   */
  GetFootnoteNumberOnPage(
    page: number,
    _column: number,
    sectPr: SectPr | null,
    first: CFootEndnote | null = null,
  ): number {
    const isByPage = this.LogicDocument.SectionsInfo.Elements.some(({ SectPr }) => isNumberedByPage(SectPr));
    const counted = isByPage ? null : this.numberInText(first);
    return counted ?? nextFootnoteNumber(numberOf(this.noteBefore(page, first, isNumberedByPage(sectPr))), sectPr);
  }

  /**
   * Whether notes from an element of a page on, as pages were kept, still follow those before it: none of them belongs to
   * text above, and the first has the number that comes next.
   */
  countsOn(page: number, start: number, kept: readonly FootnotePage[]): boolean {
    for (let index = page; index < kept.length; index++) {
      const next = kept[index]?.order[0];
      if (!next) continue;
      const place = next.Ref?.GetRun()?.Paragraph?.GetDocumentPositionFromObject()[0]?.Position;
      if (place === undefined || place < start) return false;
      const number = this.GetFootnoteNumberOnPage(index, 0, next.GetReferenceSectPr(), next);
      return next.GetNumber() + (next.IsCustomMarkFollows() ? 1 : 0) === number;
    }
    return true;
  }

  private noteBefore(page: number, note: CFootEndnote | null, isOnPage: boolean): CFootEndnote | null {
    for (let index = page; index >= 0; index--) {
      const order = this.Pages[index]?.order ?? [];
      const known = note ? order.indexOf(note) : -1;
      const found = known === -1 ? order.at(-1) : order[known - 1];
      if (found || isOnPage) return found ?? null;
    }
    return null;
  }
}
