/*
 * Passes cursor, selection and hit-test calls from a cell to its Content, and ties the cell to the
 * current position of its table. Pointer coordinates go through mapPoint first, because vertical
 * text is laid out as if horizontal and Content knows only that layout. Set_CurrentElement writes
 * the table's selection and current cell before it tells the document, and IsThisElementCurrent
 * checks the same state upwards through the parents. CopyParaPrAndTextPr stands apart and gives
 * the paragraphs the look of another cell's text.
 */
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CMatrix } from '../../../common/graphics/CMatrix.ts';
import type { PointerEvent } from '../../document/elementCursor.ts';
import { docpostype_Content } from '../../document/elementTypes.ts';
import type { CDocumentBounds } from '../../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { NearestPos, NearPosition } from '../../paragraph/caret/nearPosition.ts';
import type { CTable } from '../CTable.ts';
import { table_Selection_Text } from '../tableSelection.ts';
import type { CTableCell } from './CTableCell.ts';

interface Point {
  x: number;
  y: number;
}

/** The cursor in the text of a cell. Points of the page are led into vertical text. */
export const cellCursor = methodsOf<CTableCell>()({
  // Applies the inverse of the matrix that turns the text for drawing. Only this cell's own turn
  // is undone, not that of a cell around its table. Horizontal text has no matrix, and the point
  // comes back unchanged.
  mapPoint(x: number, y: number): Point {
    const transform: CMatrix | null = this.private_GetTextDirectionTransform()?.Invert() ?? null;
    return transform ? { x: transform.TransformPointX(x, y), y: transform.TransformPointY(x, y) } : { x, y };
  },

  Content_MoveCursorToXY(x: number, y: number, isLine: boolean, isKeepingRealPos: boolean, page: number): void {
    const point = this.mapPoint(x, y);
    this.Content.MoveCursorToXY(point.x, point.y, isLine, isKeepingRealPos, page);
  },

  Content_Get_NearestPos(
    page: number,
    x: number,
    y: number,
    isAnchor?: boolean,
    drawing?: ParaDrawing | null,
  ): NearestPos | null {
    const point = this.mapPoint(x, y);
    return this.Content.Get_NearestPos(page, point.x, point.y, isAnchor, drawing);
  },

  Content_Selection_SetStart(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const point = this.mapPoint(x, y);
    this.Content.Selection_SetStart(point.x, point.y, page, event);
  },

  Content_Selection_SetEnd(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const point = this.mapPoint(x, y);
    this.Content.Selection_SetEnd(point.x, point.y, page, event);
  },

  Content_CheckPosInSelection(x: number, y: number, page: number, nearPos?: NearPosition | null): boolean {
    // When a near position is given, the point is handed on together with it and is not mapped.
    const point = nearPos ? { x, y } : this.mapPoint(x, y);
    return this.Content.CheckPosInSelection(point.x, point.y, page, nearPos);
  },

  Content_Is_TableBorder(x: number, y: number, page: number): CTable | null {
    const point = this.mapPoint(x, y);
    return this.Content.IsTableBorder(point.x, point.y, page);
  },

  Content_Get_PageBounds(page: number): CDocumentBounds {
    return this.Content.Get_PageBounds(page);
  },
  Content_MoveCursorToStartPos(): void {
    this.Content.MoveCursorToStartPos(false);
  },
  Content_MoveCursorToEndPos(): void {
    this.Content.MoveCursorToEndPos(false);
  },
  Content_MoveCursorUpToLastRow(x: number, y: number, isExtending: boolean): void {
    this.Content.MoveCursorUpToLastRow(x, y, isExtending);
  },
  Content_MoveCursorDownToFirstRow(x: number, y: number, isExtending: boolean): void {
    this.Content.MoveCursorDownToFirstRow(x, y, isExtending);
  },
  Content_SetCurPosXY(x: number, y: number): void {
    // Writes only the two remembered coordinates; the other fields of CurPos stay and the cursor
    // does not move.
    Object.assign(this.Content.CurPos, { RealX: x, RealY: y });
  },

  // The current cell

  Set_CurrentElement(isUpdateStates = false): void {
    const table = this.GetTable();
    // A cell outside a table or row has no place to record, so nothing changes.
    if (!table || !this.Row) return;
    const { Selection, Markup } = table;
    const place = { Row: this.Row.Index, Cell: this.Index };
    Selection.Start = false;
    Selection.Type = table_Selection_Text;
    // The table counts as selected only if the text of this cell has a selection; otherwise there
    // is just a cursor in it.
    Selection.Use = this.Content.IsSelectionUse();
    // Start and end get separate copies, so moving one later does not move the other.
    Selection.StartPos.Pos = { ...place };
    Selection.EndPos.Pos = { ...place };
    Selection.CurRow = place.Row;
    Markup.Internal = { RowIndex: 0, CellIndex: 0, PageNum: 0 };
    table.CurCell = this;
    // Comes last, so that whatever runs from here finds the table already pointing to this cell.
    table.Document_SetThisElementCurrent(isUpdateStates);
  },

  IsThisElementCurrent(): boolean {
    const table = this.GetTable();
    // Any selection in the table gives false, even one inside the text of this very cell.
    if (!table || table.Selection.Use || table.CurCell !== this) return false;
    const parent = table.Parent as CurrentHolder | null;
    if (!parent) return false;
    // A parent without a cursor position decides by itself, and one that cannot answer counts as
    // not current.
    if (!parent.CurPos) return parent.IsThisElementCurrent?.() ?? false;
    const isHere =
      parent.GetDocPosType?.() === docpostype_Content &&
      !parent.IsSelectionUse?.() &&
      parent.CurPos.ContentPos === table.Index;
    // Here a missing answer counts as true: a parent with a cursor position but nothing further to
    // ask is the top of the chain.
    return isHere && (parent.IsThisElementCurrent?.() ?? true);
  },

  /**
   * Gives all paragraphs the direct formatting of the first line of another cell. One whose end is marked as removed goes on in
   * the next, and looks like that. A frame or drop cap stays there.
   */
  CopyParaPrAndTextPr(other: CTableCell): void {
    const { Content: text } = other;
    // If every paragraph is marked as removed, the first one serves as the model.
    const model = text.FindParagraph((one) => one.GetReviewType() !== reviewtype_Remove) ?? text.GetFirstParagraph();
    if (!model) return;
    for (const paragraph of this.Content.GetAllParagraphs({ All: true })) {
      // Each paragraph gets its own copy, so a later change to one does not reach the others or
      // the model.
      const pr = model.Pr.Copy();
      pr.FramePr = undefined;
      paragraph.SetDirectParaPr(pr);
      paragraph.SetDirectTextPr(model.getFirstWordsPr());
    }
  },
});

/** What a table lies in: a content, which has a cursor, or the frame of a slide. */
interface CurrentHolder {
  /**
   * Its absence is what sends IsThisElementCurrent straight to the parent's own answer.
   */
  readonly CurPos?: { ContentPos: number };
  GetDocPosType?(): number;
  IsSelectionUse?(): boolean;
  IsThisElementCurrent?(): boolean;
}
