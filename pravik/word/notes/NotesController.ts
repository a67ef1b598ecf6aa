import { historyitem_recalctype_NotesEnd } from '../../common/base/codes/historyItems.ts';
import { linerule_Auto } from '../../common/base/codes/textFormatting.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { ContentOwner } from '../content/contentOwner.ts';
import type { SavedContentLayout } from '../content/contentSavedLayout.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParagraphOptions } from '../document/documentServices.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { RunCheck } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunContinuationSeparator, CRunSeparator } from '../run/elements/CRunSeparator.ts';
import type { CRunFootnoteRef, CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import { SectionPageMargins, SectionPageSize } from '../sections/pageRecords.ts';
import type { CTable } from '../table/CTable.ts';
import { CFootEndnote } from './CFootEndnote.ts';
import { countNotes, type NoteNumbers } from './countNotes.ts';
import type { CFootEndnotePageColumn } from './notePages.ts';
import { notePlaces } from './notePlaces.ts';
import { notesCursorState } from './notesCursorState.ts';
import { NotesSelection, notesSelection } from './notesSelection.ts';

/** A column of notes in its place. */
export interface PlacedColumn {
  /** The section whose endnotes they are; footnotes are those of the page. */
  section: number;
  column: number;
  record: CFootEndnotePageColumn;
}

const specialNotes = ['Separator', 'ContinuationSeparator', 'ContinuationNotice'] as const;
export type SpecialNote = (typeof specialNotes)[number];

/** A text of one element between the notes and what stands above them. */
function noteWith(owner: ContentOwner, element: CRunElementBase): CFootEndnote {
  const note = new CFootEndnote(owner);
  const paragraph = note.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddToContent(0, element);
  paragraph.AddToContent(0, run);
  const paraPr = paragraph.Pr.Copy(true);
  Object.assign(paraPr.Spacing, { After: 0, Line: 1, LineRule: linerule_Auto });
  paragraph.SetDirectParaPr(paraPr);
  return note;
}

const groups = [notePlaces, notesSelection, notesCursorState] as const;

/** Commands that are for everything selected; others are for the place of the cursor. */
const forAllSelected =
  /^(?:Remove$|SetParagraph|IncreaseDecrease|Increase_|ClearParagraph|PasteFormatting|AcceptRev|RejectRev|CollectSel)/;

/** Commands that put something in the place of what is selected. */
const writesOver = /^(?:EnterText|AddNewParagraph)$/;

export interface NotesController extends MethodsIn<typeof groups> {}

/** What the footnotes and the endnotes of a document have in common: both own texts that columns of pages show. */
export abstract class NotesController implements ContentOwner {
  readonly Id: string = g_oIdCounter.Get_NewId();
  readonly LogicDocument: CDocument;
  /** Every note that there is, also those whose references are gone. */
  readonly notes: Record<string, CFootEndnote> = {};
  /** Above the notes, above those that go on from an earlier column, and where some go on. */
  Separator: CFootEndnote | null = null;
  ContinuationSeparator: CFootEndnote | null = null;
  ContinuationNotice: CFootEndnote | null = null;

  /** What stands between the text and its notes. */
  getSeparators(): CFootEndnote[] {
    return specialNotes.flatMap((name) => this[name] ?? []);
  }

  constructor(document: CDocument) {
    this.LogicDocument = document;
    g_oTableId.Add(this, this.Id);
  }

  readonly Selection = new NotesSelection();
  /** The note with the cursor. */
  current: CFootEndnote | null = null;

  /** The position type of the cursor while it is in these notes. */
  abstract readonly docPosType: number;
  /** How the notes are called in records. */
  abstract readonly kind: 'Footnote' | 'Endnote';
  /** Puts the number of the note with the cursor at its start. */
  abstract addOwnMark(): void;
  /** What refers to a new note, which begins with its number, or with a sign of its own. */
  abstract newReference(mark?: string): CRunFootnoteReference;
  /** The columns with notes on a page. */
  abstract columnsOf(page: number): PlacedColumn[];
  /** The notes from one to another, both included; without one of them, from the first or to the last. */
  abstract getRange(first: CFootEndnote | null, last: CFootEndnote | null): readonly CFootEndnote[];
  /** The notes that the text refers to, in its order. */
  abstract getList(): readonly CFootEndnote[];

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }

  // Numbers

  private numbers: NoteNumbers | null = null;

  /** The text has changed: its notes are counted anew when the layout asks. */
  forgetNumbers(): void {
    this.numbers = null;
  }

  /**
   * The number that the place in the text gives to a reference; the next one where that has a mark of its own. The layout
   * may come to notes in another order: a cell goes on to the next page, and the one beside it has ended on this one.
   */
  protected numberInText(note: CFootEndnote | null): number | null {
    const reference = note?.GetRef();
    if (!reference) return null;
    this.numbers ??= countNotes(this.getList(), this.kind === 'Endnote');
    const counted = this.numbers.get(reference);
    return counted ? counted.number + (reference.IsCustomMarkFollows() ? 1 : 0) : null;
  }

  // What the notes ask

  GetLogicDocument(): CDocument {
    return this.LogicDocument;
  }
  GetAbsolutePage(page: number): number {
    return page;
  }
  IsFootnote(): boolean {
    return true;
  }
  Get_Theme(): CTheme {
    return this.LogicDocument.Get_Theme();
  }
  Get_ColorMap(): ClrMap | null {
    return this.LogicDocument.Get_ColorMap();
  }

  // The notes

  protected addNote(note: CFootEndnote): void {
    note.Parent = this;
    this.notes[note.Get_Id()] = note;
  }

  /** Whether there are any besides those that part notes from the text. */
  hasNotes(): boolean {
    return Object.values(this.notes).some((note) => !specialNotes.some((name) => this[name] === note));
  }

  protected createNote(): CFootEndnote {
    const note = new CFootEndnote(this);
    this.addNote(note);
    return note;
  }

  /** A co-author's note has arrived. */
  SetDocumentContent(content: object): void {
    if (content instanceof CFootEndnote) this.addNote(content);
  }

  protected copyNotesTo(other: NotesController): void {
    for (const note of Object.values(this.notes)) other.addNote(note.Copy(other, { CopyReviewPr: true }));
    for (const name of specialNotes) other[name] = this[name]?.Copy(other, { CopyReviewPr: true }) ?? null;
  }

  IsUseInDocument(id: string, list: readonly CFootEndnote[] = this.getList()): boolean {
    const note = this.notes[id];
    return (note !== undefined && list.includes(note)) || this.isSpecial(id);
  }

  protected resetSpecialNotes(): void {
    this.Separator = noteWith(this, new CRunSeparator());
    this.ContinuationSeparator = noteWith(this, new CRunContinuationSeparator());
    this.ContinuationNotice = null;
  }
  SetSeparator(note: CFootEndnote | null): void {
    this.Separator = note;
  }
  SetContinuationSeparator(note: CFootEndnote | null): void {
    this.ContinuationSeparator = note;
  }
  SetContinuationNotice(note: CFootEndnote | null): void {
    this.ContinuationNotice = note;
  }
  protected isSpecial(note: CFootEndnote | string): boolean {
    return specialNotes.some((name) => this[name] !== null && (this[name] === note || this[name].Get_Id() === note));
  }

  /** The text of a note has changed: the page must be laid out again, or only the notes behind the end of the text. */
  Refresh_RecalcData2(_index: number, page: number): void {
    const { LogicDocument } = this;
    const record = LogicDocument.Pages[page];
    if (!record) return;
    if (record.Pos >= LogicDocument.Content.length)
      History.RecalcData_Add({ Type: historyitem_recalctype_NotesEnd, PageNum: page });
    else {
      // Any line of the page may refer to the note: none of them is as it was.
      LogicDocument.Refresh_RecalcData2(record.Pos, page);
      LogicDocument.Refresh_RecalcData2(record.EndPos, page);
    }
  }

  // Layout and drawing

  /** Lays a separator out at the top of a column, and adds its height; the result is kept for the column. */
  protected laySeparator(
    note: CFootEndnote | null,
    record: CFootEndnotePageColumn,
    page: number,
    column: number,
  ): SavedContentLayout | null {
    if (!note) return null;
    // Its line is as long as the column allows, and no list of paragraphs tells it of changed styles.
    for (const paragraph of note.GetAllParagraphs({ All: true })) {
      paragraph.Recalc_CompiledPr();
      paragraph.Recalc_RunsCompiledPr();
    }
    const { X, XLimit, Y, Height } = record;
    const top = Y + Height;
    const { bottom } = note.layPart(page, column, { X, XLimit, Y: top, YLimit: top + 1000 }, false);
    record.Height += bottom - top;
    return note.SaveRecalculateObject();
  }

  protected drawSeparator(
    note: CFootEndnote | null,
    saved: SavedContentLayout | null,
    page: number,
    column: number,
    graphics: CGraphicsBase,
  ): void {
    if (!note || !saved) return;
    note.LoadRecalculateObject(saved);
    note.standIn(page, column);
    note.Draw(0, graphics);
  }

  protected drawNotes(
    { Elements }: CFootEndnotePageColumn,
    page: number,
    column: number,
    graphics: CGraphicsBase,
  ): void {
    for (const note of Elements) note.Draw(note.GetElementPageIndex(page, column) + note.StartPage, graphics);
  }

  GetAllTablesOnPage(page: number, tables: CTable[] = []): CTable[] {
    for (const { column, record } of this.columnsOf(page))
      for (const note of record.Elements) {
        const { Pos, EndPos } = note.Pages[note.GetElementPageIndex(page, column)]!;
        for (const element of note.Content.slice(Pos, EndPos + 1)) element.GetAllTables(undefined, tables);
      }
    return tables;
  }

  /** The text area of the default page. */
  GetColumnSize(): { W: number; H: number } {
    const { W, H } = new SectionPageSize();
    const { Left, Right, Top, Bottom } = new SectionPageMargins();
    return { W: W - Left - Right, H: H - Top - Bottom };
  }

  // Commands

  /** Carries out a command on the notes with the cursor or the selection. */
  command(name: string, args: unknown[]): unknown {
    const own = (notesSelection as unknown as Commands)[name];
    if (own) return own.apply(this, args);
    // A link stands in one paragraph.
    if (name.endsWith('Hyperlink') && !this.isOneSelected()) return null;
    if (writesOver.test(name)) this.removeFromSeveral();
    const isOverSeveral = this.checkSelection().Direction !== 0;
    let result: unknown;
    for (const note of forAllSelected.test(name) ? this.getSelectedNotes() : [this.current])
      result = (note as unknown as Commands | null)?.[name]?.apply(note, args);
    // Nothing is selected any more, and the next letter goes to one note alone.
    if (isOverSeveral && name === 'Remove') this.leaveSelection(-1);
    return result;
  }
  /** Makes room for what comes in the place of a selection over several notes. */
  removeFromSeveral(): void {
    if (this.checkSelection().Direction !== 0) this.command('Remove', [1, true, false, true]);
  }

  /** A note has the cursor now, with the selection that it has made. */
  Set_CurrentElement(isUpdateStates: boolean, _page: number, note: object): void {
    if (!(note instanceof CFootEndnote)) return;
    const { LogicDocument } = this;
    const isFromHeader = LogicDocument.GetDocPosType() === docpostype_HdrFtr;
    for (const other of Object.values(this.Selection.Notes)) if (other !== note) other.RemoveSelection();
    LogicDocument.enterContent(note, this.docPosType);
    this.selectInOne(note, note.IsSelectionUse());
    if (isFromHeader) LogicDocument.Redraw(-1, -1);
    if (!isUpdateStates) return;
    LogicDocument.UpdateInterface();
    LogicDocument.UpdateRulers();
    LogicDocument.UpdateSelection();
  }
  IsThisElementCurrent(note: object): boolean {
    return this.current === note && this.LogicDocument.getCurrentNotes() === this;
  }

  /** Puts the number of the current note at its start. */
  protected addMark(mark: CRunFootnoteRef, style: string | null | undefined): void {
    const paragraph = this.isOneSelected() ? this.current?.GetFirstParagraph() : null;
    if (!paragraph) return;
    const run = paragraph.createRun();
    run.AddToContent(0, mark);
    if (style) run.SetRStyle(style);
    paragraph.AddToContent(0, run);
  }

  // Walks over the notes of the document

  GetAllParagraphs(options?: ParagraphOptions, into: Paragraph[] = []): Paragraph[] {
    for (const note of this.getList()) note.GetAllParagraphs(options, into);
    return into;
  }
  GetAllTables(options?: object, into: CTable[] = []): CTable[] {
    for (const note of this.getList()) note.GetAllTables(options, into);
    return into;
  }
  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const note of this.getList()) note.GetAllDrawingObjects(into);
    return into;
  }
  CheckRunContent(check: RunCheck): boolean {
    return this.getList().some((note) => note.CheckRunContent(check));
  }
}
addMethods(NotesController, groups);

type Commands = Record<string, ((...args: unknown[]) => unknown) | undefined>;
