import { drawing_Inline } from '../../common/base/codes/binary/documentDrawings.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { para_Comment, para_Math, para_PermEnd, para_PermStart } from '../../common/base/codes/paraItems.ts';
import { c_oSpecialPasteProps as options, type SpecialPasteOption } from '../../common/base/codes/specialPaste.ts';
import { editor } from '../../common/base/globals.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { ConvertElementsToPPTX } from '../../common/shapes/transfer/toSlides.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { textAround } from '../content/textAround.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockContainer, BlockElement, LogicDocument } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { settleCopies, withOrigins } from '../fields/formulas/copiedFormulas.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { pasteIntoForm, textFormAt } from '../forms/pasteIntoForm.ts';
import { isShownRun } from '../forms/trackedText.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { copyNotesOf } from '../notes/copyNotes.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { noteOf, takeNotes } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CellPos } from '../table/tableRecords.ts';
import { CSelectedElement } from './CSelectedElement.ts';
import type { FormerPlace } from './FormerPlace.ts';
import { gapAt, openGap } from './gapBefore.ts';
import { insertContent, markNew, ownMarks } from './insertContent.ts';
import { comeBetween, fillNewRows, fillRows, insertRows } from './insertRows.ts';
import { cellsUnder, overwriteCells, type WriteText, widestRow } from './overwriteCells.ts';
import { pastePlainText, plainControlAt } from './plainText.ts';
import { isShape, putInLine, writeShapesOut } from './shapesOut.ts';
import {
  asEquation,
  canBecomeEquation,
  cellAround,
  controlAround,
  controlsAround,
  enterPlaceholder,
  isInEquation,
  isInText,
  pictureControlAt,
  replacePicture,
} from './specialPlaces.ts';
import { dropHalfBookmarks, dropHalfFields, dropHalfPermissions } from './wholeMarks.ts';

const flagTable = 1;
const flagNotParagraph = 2;
const flagMath = 4;
const flagShape = 8;

/** Whether people may change the other cells around one, too. */
function isOpenAround(cell: CTableCell): boolean {
  const document = cell.GetLogicDocument() as CDocument | null;
  return !document?.IsDocumentEditor() || document.isTableOpen(cell.GetTable()!);
}

/** Whether a lock keeps the text of a cell, or a control in it. */
const isLocked = (cell: CTableCell): boolean =>
  cell.getControls().some((control) => control.isLookKept()) ||
  cell.Content.GetAllContentControls().some((control) => !control.CanBeDeleted() || control.isLookKept());

/** Whether a cell holds something, beside text that is marked as removed. */
const hasWords = ({ Content: text }: CTableCell): boolean =>
  text.Content.some((block) => !block.IsParagraph()) ||
  text.CheckRunContent((run) => isShownRun(run) && !run.IsEmpty({ SkipEnd: true }));

/** Whether rows over the cells from one on would take words away. Those that are all selected may go. */
function takesWords(cells: readonly CTableCell[], cell: CTableCell): boolean {
  const isSelected = cell.Content.Content.every((block) => block.IsSelectedAll());
  return cells.some((one) => hasWords(one) && !(one === cell && isSelected));
}

/** Marks what stands in a text to go, and puts other blocks there. */
function suggestText(text: CDocumentContentBase, blocks: readonly BlockElement[]): void {
  text.SetApplyToAll(true);
  text.Remove(1);
  text.SetApplyToAll(false);
  const selected = Object.assign(new CSelectedContent(), { IsNew: true, CopyComments: false, Select: false });
  for (const block of blocks) selected.Add(new CSelectedElement(block, block !== blocks.at(-1)));
  selected.EndCollect();
  const last = text.GetLastParagraph()!;
  insertContent(selected, { Paragraph: last, ContentPos: last.Get_EndPos(false) });
}

/** Whether a paragraph belongs to the text of a note or a shape, also in a table or a control there. */
function isBoxed(paragraph: Paragraph): boolean {
  const text: BlockContainer | null = textAround(paragraph);
  return text?.IsFootnote?.() === true || (text?.IsDrawingShape() === true && !text.IsInFixedForm?.());
}

/** A comment whose text was copied as a whole. */
export interface CopiedComment {
  Start: ParaComment;
  End: ParaComment;
  Comment: CComment;
}

/** Content on its way from one place in the text to another: by copy and paste, by dragging, by a command. */
export class CSelectedContent {
  Elements: CSelectedElement[] = [];
  Flags = 0;
  DrawingObjects: ParaDrawing[] = [];
  Comments: { Comment: ParaComment }[] = [];
  CommentsMarks: Record<string, CopiedComment> = {};
  Maths: CParagraphContentBase[] = [];
  PermRangeMarks: CParagraphContentBase[] = [];
  LogicDocument: LogicDocument | null = null;
  CopyComments = true;
  /** Copied items of lists know their numbers. */
  SaveNumberingValues = false;
  /** The content is a drawing that is being moved. */
  MoveDrawing = false;
  /** The text goes from where it is now. */
  IsMoved = false;
  /** The text was cut out where it was. */
  IsCut = false;
  /** The text is that of another document, whose bookmarks have names of their own. */
  IsForeign = false;
  /** Nobody else has the content: it goes in itself, where that is cheaper than a copy. */
  IsNew = false;
  /** All goes into the paragraph at the place. */
  ForceInline = false;
  CursorInLastRun = false;
  TrackRevisions = false;
  MoveTrackId: string | null = null;
  MoveTrackRuns: ParaRun[] = [];
  HaveMovedParts = false;
  LastSection: SectPr | null = null;
  FormerPlace: FormerPlace | null = null;
  /** The line at the place is there for the content alone. */
  isForGap = false;
  /** The lists that its items got where it was put, by those that they had. */
  newLists: ReadonlyMap<string, string> = new Map();
  /** Where whole controls were copied from. */
  readonly controls = new Map<BlockElement, CBlockLevelSdt>();
  /** Paragraphs whose marks tracked changes have removed. */
  readonly struckEnds = new Set<BlockElement>();
  /** The inserted content is selected. */
  Select = true;
  /** A table that goes into a cell: over the cells from there on, or into that one. */
  InsertOptions: { Table: SpecialPasteOption } = { Table: options.overwriteCells };
  /** The cells that were selected where it goes: those of a smaller table fill all of them. */
  SelectedCells: readonly CellPos[] = [];
  /** The rows that were copied, where all of their cells were. */
  rows: readonly CTableRow[] = [];
  /** The merged cells above that went on through the first of them. */
  highCells: readonly CTableCell[] = [];
  /** Writes the words of its cells into those that were selected, where only these are wanted. */
  writeWords: WriteText | null = null;
  /** Whole rows come in between others, and don't take away the words of these. */
  mayAddRows = true;

  Add(element: CSelectedElement): void {
    this.Elements.push(element);
  }

  // How it was taken

  SetMoveTrack(isTracked: boolean, moveId: string | null = null): void {
    this.TrackRevisions = isTracked;
    this.MoveTrackId = moveId;
  }
  /** How elements are copied as a whole. Under tracking text is taken as if its changes were accepted. */
  getCopyOptions(): CopyOptions {
    return { CopyReviewPr: !this.TrackRevisions, WithNumbers: this.SaveNumberingValues };
  }

  IsTrackRevisions(): boolean {
    return this.TrackRevisions;
  }
  IsMoveTrack(): boolean {
    return this.MoveTrackId !== null;
  }
  /** Whether the text also stays where it was. */
  areCopies(): boolean {
    return !(this.IsNew || this.IsMoved || this.IsCut || this.IsMoveTrack());
  }
  AddRunForMoveTrack(run: ParaRun): void {
    this.MoveTrackRuns.push(run);
  }
  SetMovedParts(isMoved: boolean): void {
    this.HaveMovedParts = isMoved;
  }
  SetSaveNumberingValues(isSaved: boolean): void {
    this.SaveNumberingValues = isSaved;
  }
  SetLastSection(sectPr: SectPr | null): void {
    this.LastSection = sectPr;
  }

  // How it goes in

  SetMoveDrawing(isMoved: boolean): void {
    this.MoveDrawing = isMoved;
  }
  IsMoveDrawing(): boolean {
    return this.MoveDrawing;
  }
  ForceInlineInsert(isForced = true): void {
    this.ForceInline = isForced;
  }
  PlaceCursorInLastInsertedRun(isPlaced = true): void {
    this.CursorInLastRun = isPlaced;
  }

  // What is in it

  HaveTable(): boolean {
    return (this.Flags & flagTable) !== 0;
  }
  HaveMath(): boolean {
    return (this.Flags & flagMath) !== 0;
  }
  HaveShape(): boolean {
    return (this.Flags & flagShape) !== 0;
  }

  GetText(options?: TextOptions): string {
    const [only, ...others] = this.Elements;
    const paragraph = only?.Element.IsParagraph() && others.length === 0 ? (only.Element as Paragraph) : null;
    const drawings = paragraph?.IsEmpty({ SkipDrawing: true }) ? paragraph.GetAllDrawingObjects() : [];
    const inner = drawings.length === 1 ? drawings[0]!.GetAllDocContents() : [];
    if (inner.length === 1) return inner[0]!.GetText(options);
    return this.Elements.map(({ Element }) => Element.GetText(options)).join('');
  }

  /** Everything has been added: finds out what there is. */
  EndCollect(document?: LogicDocument | null): void {
    this.LogicDocument = document ?? null;
    this.joinStruck();
    const blocks = this.Elements.map(({ Element }) => Element);
    for (const [index, block] of blocks.entries()) {
      block.Prev = blocks[index - 1] ?? null;
      block.Next = blocks[index + 1] ?? null;
      for (const paragraph of block.GetAllParagraphs({ All: true })) this.gather(paragraph);
      if (!block.IsParagraph()) this.Flags |= flagNotParagraph;
      else if (blocks.length > 1) (block as Paragraph).CorrectContent();
      if (block.IsTable()) this.Flags |= flagTable;
      block.MoveCursorToEndPos(false);
    }
    if (this.Maths.length) this.Flags |= flagMath;
    if (this.DrawingObjects.some(isShape)) this.Flags |= flagShape;
    this.completeComments();
    const paragraphs = blocks.flatMap((block) => block.GetAllParagraphs({ All: true })) as Paragraph[];
    if (!this.MoveDrawing) {
      dropHalfFields(paragraphs);
      dropHalfBookmarks(paragraphs);
    }
    if (this.PermRangeMarks.length) dropHalfPermissions(paragraphs);
  }

  /** What stands before a removed mark goes on in the next paragraph. */
  private joinStruck(): void {
    for (const { Element: upper } of this.Elements.filter(({ Element }) => this.struckEnds.has(Element))) {
      const at = this.Elements.findIndex(({ Element }) => Element === upper);
      const lower = this.Elements[at + 1]?.Element;
      const isJoined = lower?.IsParagraph() === true;
      if (!isJoined && (!(upper as Paragraph).IsEmpty() || this.Elements.length === 1)) continue;
      const items = isJoined ? (upper as Paragraph).Content.slice(0, -1) : [];
      for (const [index, item] of items.entries()) (lower as Paragraph).AddToContent(index, item);
      this.Elements.splice(at, 1);
    }
  }

  private gather(paragraph: Paragraph): void {
    this.DrawingObjects.push(...paragraph.GetAllDrawingObjects().filter((one) => !this.DrawingObjects.includes(one)));
    for (const item of allItems(paragraph.Content)) {
      if (item.Type === para_Comment) this.Comments.push({ Comment: item as ParaComment });
      else if (item.Type === para_Math) this.Maths.push(item);
      else if (item.Type === para_PermStart || item.Type === para_PermEnd) this.PermRangeMarks.push(item);
    }
  }

  /** Of a comment whose text was cut apart no mark is left in the copy. */
  private completeComments(): void {
    const comments = this.LogicDocument?.GetCommentsManager?.();
    if (!comments) return;
    const marks = this.Comments.map(({ Comment }) => Comment);
    for (const id of new Set(marks.map((mark) => mark.GetCommentId()))) {
      const own = marks.filter((mark) => mark.GetCommentId() === id);
      const Start = own.find((mark) => mark.IsCommentStart());
      const End = own.find((mark) => !mark.IsCommentStart());
      const Comment = comments.GetById(id) as CComment | null;
      if (Start && End && Comment) this.CommentsMarks[id] = { Start, End, Comment };
      else if (!Start !== !End) for (const mark of own) mark.GetParagraph()?.RemoveCommentMarks(id);
    }
  }

  // Other forms of it

  /** One paragraph with the text of all. */
  ConvertToText(): void {
    const separators = { ParaSeparator: '', TableCellSeparator: ' ', TableRowSeparator: ' ' };
    const text = this.GetText({ ...separators, SkipHidden: true });
    const paragraph = new Paragraph();
    const run = paragraph.createRun();
    run.AddText(text);
    paragraph.AddToContent(0, run);
    this.Elements = [new CSelectedElement(paragraph, false)];
  }

  /** One paragraph with everything that the others hold. */
  ConvertToInline(): void {
    const paragraph = new Paragraph();
    for (const one of this.paragraphs()) paragraph.ConcatContent(one.Content);
    this.Elements = [new CSelectedElement(paragraph, false)];
  }

  private paragraphs(): Paragraph[] {
    return this.Elements.flatMap(({ Element }) => (Element.IsParagraph() ? [Element as Paragraph] : []));
  }

  /** Paragraphs as the texts of charts and diagrams have them, without what only the text of a document can hold. */
  ConvertToPresentation(): void {
    const convert = ({ Element, SelectedAll }: CSelectedElement): CSelectedElement[] => {
      const paragraphs: Paragraph[] = [];
      ConvertElementsToPPTX(paragraphs, [Element], null, true);
      return paragraphs.map((paragraph) => new CSelectedElement(paragraph, SelectedAll || !Element.IsParagraph()));
    };
    this.Elements = ExecuteNoHistory(() => this.Elements.flatMap(convert), null, []);
    this.IsNew = false;
  }

  CanConvertToMath(): boolean {
    return canBecomeEquation(this);
  }
  /** One equation of the text and the equations; null for content with anything else. */
  ConvertToMath(): ParaMath | null {
    return this.CanConvertToMath() ? asEquation(this) : null;
  }

  // Insertion

  /** The same content for one more place: what a place changes of it, the next one does not see. */
  again(): CSelectedContent {
    return Object.assign(new CSelectedContent(), this, { InsertOptions: { ...this.InsertOptions } });
  }

  /** It is other content in another form, which comes from the same place. */
  takeOriginOf({ IsCut, FormerPlace }: CSelectedContent): this {
    return Object.assign(this, { IsCut, FormerPlace });
  }

  /** Before the elements themselves are changed: what was copied may be pasted once more. */
  ownElements(): void {
    const copy = ({ Element, SelectedAll }: CSelectedElement): CSelectedElement =>
      new CSelectedElement(Element.Copy(Element.Parent, { CopyReviewPr: true }), SelectedAll);
    this.Elements = ExecuteNoHistory(() => this.Elements.map(copy), null, []);
  }

  /**
   * Whether the content may go to a place, if need be with the text of its shapes in place of them: notes and other shapes have
   * none. An equation takes the text of anything.
   */
  fitInto(place: NearPosition): boolean {
    if (this.CanInsert(place)) {
      const isFloating = ({ DrawingType }: ParaDrawing): boolean => DrawingType !== drawing_Inline;
      if (this.DrawingObjects.some(isFloating) && isBoxed(place.Paragraph)) {
        this.ownElements();
        ExecuteNoHistory(() => putInLine(this.Elements.map(({ Element }) => Element)), null, []);
      }
      return true;
    }
    if (isInEquation(place)) {
      if (this.GetText().trim()) this.ConvertToText();
      return this.CanInsert(place);
    }
    if (!this.HaveShape()) return false;
    this.leaveShapesOut();
    return this.fitInto(place);
  }

  private leaveShapesOut(): void {
    this.ownElements();
    let isLeft = false;
    const write = (): CSelectedElement[] => writeShapesOut(this.Elements, () => (isLeft = true));
    this.Elements = ExecuteNoHistory(write, null, []);
    this.DrawingObjects = this.DrawingObjects.filter((drawing) => !isShape(drawing));
    this.Flags &= ~flagShape;
    if (isLeft) editor?.sendEvent('kwe_onError', c_oKweError.ID.ShapesLeft, c_oKweError.Level.NoCritical);
  }

  CanInsert(place: NearPosition): boolean {
    const { Paragraph: paragraph, ContentPos } = place;
    const content = paragraph.Parent;
    if (this.Elements.length === 0 || !content) return false;
    if (this.HaveShape() && isBoxed(paragraph)) return false;
    if (!paragraph.bFromDocument && (this.DrawingObjects.length > 0 || this.HaveTable())) return false;
    if (!paragraph.GetClassByPos(ContentPos)?.IsRun()) return false;
    return !isInEquation(place) || (!this.MoveDrawing && this.CanConvertToMath());
  }

  /** Gives what goes to another place of its document notes of its own: the old ones belong to the text that was there. */
  copyNotes(document: CDocument): void {
    for (const { Element } of this.Elements)
      Element.CheckRunContent(({ Content }) => {
        copyNotesOf(Content, document, this.getCopyOptions());
        return false;
      });
  }

  /** Notes belong to the text of the pages alone. Anywhere else, what they say stands where they were referred to. */
  private writeNotesOut(): void {
    const write = (run: ParaRun): boolean => {
      for (const [index, element] of [...run.Content.entries()].reverse()) {
        const note = noteOf(element);
        if (!note) continue;
        const texts = note.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' }).trim());
        run.RemoveFromContent(index, 1, true);
        run.AddText(` [${texts.join(' ')}]`, index);
        // It is no mark any more.
        run.Set_RStyle(undefined);
        run.Set_VertAlign(undefined);
      }
      return false;
    };
    const hasNotes = this.Elements.some(({ Element }) =>
      Element.CheckRunContent(({ Content }) => Content.some((element) => noteOf(element) !== null)),
    );
    if (!hasNotes) return;
    this.ownElements();
    for (const { Element } of this.Elements) Element.CheckRunContent(write);
  }

  private hasWholeLines(): boolean {
    const last = this.Elements.at(-1);
    return (
      last !== undefined && (last.SelectedAll || !last.Element.IsParagraph() || (last.Element as Paragraph).IsEmpty())
    );
  }

  /** Whether lines come back before the table or control in which the cursor stands. */
  returnsBefore(cursor: NearPosition): boolean {
    return this.IsCut && this.hasWholeLines() && gapAt(cursor) !== null;
  }

  /** Puts a copy of the content into the text. A drawing that is being moved goes in itself. */
  Insert(cursor: NearPosition, isMoved = false): void {
    const gap = this.returnsBefore(cursor) ? openGap(cursor) : null;
    this.isForGap = gap !== null;
    const given = gap ?? cursor;
    const form = textFormAt(given);
    if (form) {
      pasteIntoForm(form, given, this.GetText({ ParaSeparator: '\n', SkipHidden: true }));
      return;
    }
    // Rows come beside that of the cursor, whatever asks for a text there.
    const areRows = this.areRowsBeside(given.Paragraph);
    const plain = this.MoveDrawing || areRows ? null : plainControlAt(given, this);
    if (plain) {
      pastePlainText(plain, given, this.GetText({ ParaSeparator: '\n', TabSymbol: '\t', SkipHidden: true }));
      return;
    }
    const place = areRows ? given : enterPlaceholder(given, this);
    const { Paragraph: paragraph, ContentPos } = place;
    const { Parent: content } = paragraph;
    const controls = this.controlsAt(place);
    if (!areRows && controls.some((control) => control.IsComboBox() || control.IsDropDownList())) this.ConvertToText();
    const isDrawnText = (text: CDocumentContentElementBase): boolean =>
      text.IsParagraph() && !(text as Paragraph).bFromDocument;
    if (isDrawnText(paragraph) && !this.Elements.every(({ Element }) => isDrawnText(Element)))
      this.ConvertToPresentation();
    if (this.ForceInline) this.ConvertToInline();
    if (!isInText(paragraph)) this.writeNotesOut();
    if (isInEquation(place)) {
      const equation = this.ConvertToMath();
      paragraph.RemoveSelection();
      paragraph.Set_ParaContentPos(ContentPos, false, -1, -1, false);
      if (equation) paragraph.addItemAtCursor(equation);
      paragraph.Document_SetThisElementCurrent(false);
      return;
    }
    const picture = pictureControlAt(place);
    if (picture && replacePicture(picture, this)) return;
    // Copied cells go over those of the table around them, or stand in one of their own.
    const table = cellAround(paragraph)?.GetTable();
    const known = new Set(content?.Content);
    const [first] = this.Elements;
    // Those from another document know only each other.
    if (table && this.IsForeign && first?.Element.IsTable())
      withOrigins((first.Element as CTable).allCells(), true, () => this.insertAt(place));
    else this.insertAt(place);
    if (!this.hasFields()) return;
    const blocks = table ? [table] : [paragraph, ...(content?.Content.filter((block) => !known.has(block)) ?? [])];
    const lines = blocks.flatMap((one) => one.GetAllParagraphs({ All: true }));
    settleCopies(lines, isMoved, table);
  }

  private hasFields(isAsked: (sign: ParaFieldChar) => boolean = () => true): boolean {
    return this.Elements.some(({ Element }) =>
      Element.CheckRunContent((run) =>
        run.elementsBesideText().some((element) => element.IsFieldChar() && isAsked(element as ParaFieldChar)),
      ),
    );
  }

  /** Whether formulas come from where they are no more. Undo brings back what was cut: then these are copies. */
  hasMovedFormulas(): boolean {
    const isThere = ({ origin }: ParaFieldChar): boolean =>
      origin !== null && origin.field.isInText() && !origin.field.isMarkedRemoved();
    return this.IsCut && !this.hasFields(isThere);
  }

  private insertAt(place: NearPosition): void {
    const { Paragraph: paragraph } = place;
    const cell = this.cellFor(paragraph);
    if (cell) {
      const source = this.Elements[0]!.Element as CTable;
      const isTracked = paragraph.LogicDocument?.IsTrackRevisions() === true;
      const own = (copies: readonly BlockElement[]): void => ownMarks(this, copies, paragraph);
      const writeText = this.writeWords ?? (isTracked ? suggestText : null);
      const put = (first: CTableCell): void => overwriteCells(first, source, this.SelectedCells, own, writeText);
      const former = this.areCopies() ? [] : this.rows;
      const [areRows, isBetween] = [this.areRowsFor(cell, source), this.comesBetweenRows(paragraph)];
      if (!areRows && !isBetween) put(cell);
      else if (!areRows) fillNewRows(cell, source, put);
      else if (!isBetween) fillRows(cell, former, put);
      else {
        const ownRows = (copies: readonly BlockElement[]): void => {
          for (const block of copies) markNew(block, isTracked, this.IsMoveTrack());
          for (const block of copies) block.CheckRunContent(takeNotes);
          own(copies);
        };
        const { rows: origins, highCells, IsForeign: isForeign, Select: isSelected } = this;
        insertRows(cell, source, { origins, former, highCells, isForeign, isSelected, own: ownRows });
      }
      return;
    }
    this.leaveControls(paragraph);
    const control = controlAround(paragraph);
    if (control?.IsPlaceHolder()) {
      control.ReplacePlaceHolderWithContent(true);
      const first = control.Content.GetFirstParagraph();
      if (first) insertContent(this, { Paragraph: first, ContentPos: first.Get_StartPos() });
    } else insertContent(this, place);
    if (control?.IsContentControlTemporary()) control.RemoveContentControlWrapper();
  }

  /** The cell from which those of a copied table go on; null for anything else. */
  private cellFor(paragraph: Paragraph): CTableCell | null {
    const [only, ...others] = this.Elements;
    const areCells = only?.Element.IsTable() && others.length === 0 && !this.MoveDrawing;
    const cell = areCells && this.InsertOptions.Table === options.overwriteCells ? cellAround(paragraph) : null;
    return cell && isOpenAround(cell) ? cell : null;
  }

  /** Whether it is whole rows of a text that come to a cursor as such. */
  private areRowsBeside(paragraph: Paragraph): boolean {
    const cell = this.rows.length ? this.cellFor(paragraph) : null;
    const source = this.Elements[0]?.Element as CTable;
    const isBroad = cell !== null && widestRow(source).Content.length > 1;
    return isBroad && this.areRowsFor(cell, source) && this.comesBetweenRows(paragraph);
  }

  /** Whether it comes to a cursor as new rows of the table there. */
  comesBetweenRows(paragraph: Paragraph): boolean {
    const cell = this.cellFor(paragraph);
    if (!cell || !this.mayAddRows || this.SelectedCells.length) return false;
    const source = this.Elements[0]!.Element as CTable;
    if (this.areRowsFor(cell, source)) return comeBetween(cell, source);
    const under = cellsUnder(cell, source);
    return under.some(isLocked) || ((this.rows.length > 0 || this.IsForeign) && takesWords(under, cell));
  }

  /**
   * Whether a copied table is whole rows for those at a cursor, too. Of one from elsewhere, its width alone tells; the rows of a narrower
   * one are cells for some of the columns, which get new rows where they have words.
   */
  areRowsFor(cell: CTableCell, source: CTable): boolean {
    const [first] = this.rows;
    if (this.SelectedCells.length || !(first || this.IsForeign)) return false;
    const { length: needed } = widestRow(cell.GetTable()!).Content;
    // Where the widest rows were cut, narrower ones are left.
    return [source, first?.Table].some((table) => table && widestRow(table).Content.length >= needed);
  }

  /** All the text of a control, put back into that, comes without another one around it. */
  private leaveControls(target: Paragraph): void {
    const around = controlsAround(target);
    const own = this.controls.get(this.Elements[0]!.Element);
    for (let level = own ? around.indexOf(own) : -1; level >= 0 && this.Elements.length === 1; level--) {
      const [{ Element: copy }] = this.Elements as [CSelectedElement];
      if (!copy.IsBlockLevelSdt()) return;
      const blocks = (copy as CBlockLevelSdt).Content.Content as readonly BlockElement[];
      this.Elements = blocks.map((block) => new CSelectedElement(block, true));
    }
  }

  private controlsAt({ Paragraph: paragraph, ContentPos }: NearPosition): ContentControl[] {
    const inline = paragraph.GetClassesByPos(ContentPos);
    return paragraph.GetAllContentControls().filter((control) => (inline as readonly object[]).includes(control));
  }

  /** Puts the content in place of all that a container holds. */
  ReplaceContent(container: CDocumentContentBase, isSelected = false): void {
    if (this.Elements.length === 0) return;
    container.ClearContent(false);
    const blocks: BlockElement[] = this.Elements.map(({ Element }) => Element);
    for (const [index, block] of blocks.entries()) container.AddToContent(index, block, false);
    if (isSelected) container.SelectAll();
    else {
      container.RemoveSelection();
      container.MoveCursorToEndPos(false);
    }
    container.SetThisElementCurrent(false);
  }
}
