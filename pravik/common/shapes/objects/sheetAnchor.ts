/*
 * Ties drawings to the cells of a sheet and records each change of that tie in the history. The
 * setters share one order: they take the old values, add a change with old and new, write into the
 * anchor in place and then tell the drawing. Undo and redo come in through the property handlers
 * registered here, which write the same fields but add no history. A changed frame goes through
 * the anchor's own conversion to cells and ends in the setter for all coordinates. The worksheet
 * is recorded by its id and handed down to nested drawings.
 */
import {
  historyitem_AutoShapes_SetDrawingBaseCoors,
  historyitem_AutoShapes_SetDrawingBaseExt,
  historyitem_AutoShapes_SetDrawingBasePos,
  historyitem_AutoShapes_SetWorksheet,
} from '../../base/codes/historyItems.ts';
import { g_oTableId, History } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { KweCommonExcel } from '../../base/namespaces.ts';
import { double, long } from '../../base/records/kinds.ts';
import { setFieldsFromObject } from '../../base/records/record.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import { checkNormalRotate } from '../../format/shape/rotation.ts';
import {
  CChangesDrawingsObjectNoId,
  CChangesDrawingsString,
  drawingProperty,
} from '../../history/changes/drawings/propertyChanges.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/** A cell, and a place in it in millimetres. */
export interface AnchorCell {
  col: number;
  colOff: number;
  row: number;
  rowOff: number;
}

/** What ties a drawing to a sheet. */
export interface SheetAnchor {
  from: AnchorCell;
  to: AnchorCell;
  /**
   * May be missing: the setters then leave it so and never create it. The same goes for the size
   * below.
   */
  Pos?: { X: number; Y: number } | null;
  ext?: { cx: number; cy: number } | null;
  /** The drawing is something to press, with a look that is always the same. */
  readonly isControl?: boolean;
  /** The sheet is this drawing: it stays where it is. */
  readonly isWholeSheet?: boolean;
  /** What happens to the drawing with its cells: a `c_oKweCellAnchorType`. */
  getDrawingBaseType?(): number;
  setDrawingBaseType?(type: number): void;
  /** The place and the size that the cells come to. */
  getGraphicObjectMetrics?(): { x: number; y: number; extX: number; extY: number };
  /** The cells that a frame of the sheet reaches over. */
  getCellsOfFrame?(x: number, y: number, extX: number, extY: number): { from: AnchorCell; to: AnchorCell };
  /** Takes its cells from what the sheet keeps. */
  readCells?(): void;
}

/** What the history of a sheet knows of moving cells. */
interface SheetChanges {
  /**
   * The function answers whether the range has moved and leaves the moved range in `tmpRange`,
   * which has to be read before another call overwrites it.
   */
  g_oUndoRedoWorksheet: {
    CommuteRelatedRange2(r1: number, c1: number, r2: number, c2: number, action: object): boolean;
    tmpRange: { r1: number; c1: number; r2: number; c2: number };
  };
}

/** The anchor of a drawing as its changes carry it. */
export class CDrawingBasePosWritable extends formatRecord({
  fromCol: long,
  fromColOff: double,
  fromRow: long,
  fromRowOff: double,
  toCol: long,
  toColOff: double,
  toRow: long,
  toRowOff: double,
  posX: double,
  posY: double,
  cx: double,
  cy: double,
}) {
  /**
   * Without a source the fields stay unset, ready to be filled from a change that is being read.
   */
  constructor(from?: object | null) {
    super();
    if (from) setFieldsFromObject(this.code, this, from);
  }

  /** Follows the cells that a co-author's action has moved; false where it has not. */
  CommuteRelated(_oActionToUndo: object, oActionOther: object): boolean {
    const changes = (KweCommonExcel as unknown as SheetChanges).g_oUndoRedoWorksheet;
    // Only whole cells follow the other action: the offsets within them, the position and the size
    // stay as recorded. An unset cell index counts as 0.
    const { fromRow, fromCol, toRow, toCol } = this;
    if (!changes.CommuteRelatedRange2(fromRow ?? 0, fromCol ?? 0, toRow ?? 0, toCol ?? 0, oActionOther)) return false;
    const { r1, c1, r2, c2 } = changes.tmpRange;
    Object.assign(this, { fromRow: r1, fromCol: c1, toRow: r2, toCol: c2 });
    return true;
  }
}

/** A place or a size. */
export class CDrawingBaseCoordsWritable extends formatRecord({ a: double, b: double }) {
  constructor(a?: number, b?: number) {
    super();
    this.a = a;
    this.b = b;
  }
}

/**
 * Takes a copy of the numbers, so that later writes into the anchor don't alter what the history
 * holds. Without a position or a size those fields are undefined.
 */
function valuesOf({ from, to, Pos, ext }: SheetAnchor): CDrawingBasePosWritable {
  return new CDrawingBasePosWritable({
    fromCol: from.col,
    fromColOff: from.colOff,
    fromRow: from.row,
    fromRowOff: from.rowOff,
    toCol: to.col,
    toColOff: to.colOff,
    toRow: to.row,
    toRowOff: to.rowOff,
    posX: Pos?.X,
    posY: Pos?.Y,
    cx: ext?.cx,
    cy: ext?.cy,
  });
}

/**
 * Writes into the objects that the anchor already has and doesn't replace them, so references to
 * `from` and `to` stay valid. Both the setter and the history handler end here.
 */
function setValues(anchor: SheetAnchor, values: CDrawingBasePosWritable): void {
  const { fromCol, fromColOff, fromRow, fromRowOff, toCol, toColOff, toRow, toRowOff, posX, posY, cx, cy } = values;
  Object.assign(anchor.from, { col: fromCol, colOff: fromColOff, row: fromRow, rowOff: fromRowOff });
  Object.assign(anchor.to, { col: toCol, colOff: toColOff, row: toRow, rowOff: toRowOff });
  if (anchor.Pos) Object.assign(anchor.Pos, { X: posX, Y: posY });
  if (anchor.ext) Object.assign(anchor.ext, { cx, cy });
}

// Applies a recorded position, also when it is undone. It must not call the setter, which would
// add a new change to the history. A drawing without an anchor or a position is left alone.
drawingProperty(
  historyitem_AutoShapes_SetDrawingBasePos,
  CChangesDrawingsObjectNoId,
  ({ drawingBase }: CGraphicObjectBase, value) => {
    const { a, b } = value as CDrawingBaseCoordsWritable;
    if (drawingBase?.Pos) Object.assign(drawingBase.Pos, { X: a, Y: b });
  },
  () => CDrawingBaseCoordsWritable,
);
drawingProperty(
  historyitem_AutoShapes_SetDrawingBaseExt,
  CChangesDrawingsObjectNoId,
  ({ drawingBase }: CGraphicObjectBase, value) => {
    const { a, b } = value as CDrawingBaseCoordsWritable;
    if (drawingBase?.ext) Object.assign(drawingBase.ext, { cx: a, cy: b });
  },
  () => CDrawingBaseCoordsWritable,
);
drawingProperty(
  historyitem_AutoShapes_SetDrawingBaseCoors,
  CChangesDrawingsObjectNoId,
  ({ drawingBase }: CGraphicObjectBase, value) => {
    if (drawingBase) setValues(drawingBase, value as CDrawingBasePosWritable);
  },
  () => CDrawingBasePosWritable,
);
// The change carries only the id of the sheet, so it is looked up in the table of objects; an
// empty id unties the drawing.
drawingProperty(historyitem_AutoShapes_SetWorksheet, CChangesDrawingsString, (drawing: CGraphicObjectBase, id) => {
  drawing.worksheet = id ? g_oTableId.Get_ById<NonNullable<CGraphicObjectBase['worksheet']>>(id) : null;
});

/** On a sheet a drawing is tied to cells. */
export const sheetAnchor = methodsOf<CGraphicObjectBase>()({
  setDrawingBasePos(fPosX: number, fPosY: number): void {
    const Pos = this.drawingBase?.Pos;
    if (!Pos) return;
    // Both records are made before the anchor is written to, as the old numbers are gone
    // afterwards.
    const [Old, New] = [new CDrawingBaseCoordsWritable(Pos.X, Pos.Y), new CDrawingBaseCoordsWritable(fPosX, fPosY)];
    History.Add(new CChangesDrawingsObjectNoId(this, historyitem_AutoShapes_SetDrawingBasePos, Old, New));
    Pos.X = fPosX;
    Pos.Y = fPosY;
    this.handleUpdatePosition();
  },

  setDrawingBaseExt(fExtX: number, fExtY: number): void {
    const ext = this.drawingBase?.ext;
    if (!ext) return;
    const [Old, New] = [new CDrawingBaseCoordsWritable(ext.cx, ext.cy), new CDrawingBaseCoordsWritable(fExtX, fExtY)];
    History.Add(new CChangesDrawingsObjectNoId(this, historyitem_AutoShapes_SetDrawingBaseExt, Old, New));
    ext.cx = fExtX;
    ext.cy = fExtY;
    this.handleUpdateExtents();
  },

  setDrawingBaseCoords(
    fromCol: number,
    fromColOff: number,
    fromRow: number,
    fromRowOff: number,
    toCol: number,
    toColOff: number,
    toRow: number,
    toRowOff: number,
    posX: number,
    posY: number,
    extX: number,
    extY: number,
  ): void {
    const anchor = this.drawingBase;
    if (!anchor) return;
    const cells = { fromCol, fromColOff, fromRow, fromRowOff, toCol, toColOff, toRow, toRowOff };
    const New = new CDrawingBasePosWritable({ ...cells, posX, posY, cx: extX, cy: extY });
    // `valuesOf` has to run before `setValues`, or the old state would equal the new one.
    History.Add(
      new CChangesDrawingsObjectNoId(this, historyitem_AutoShapes_SetDrawingBaseCoors, valuesOf(anchor), New),
    );
    setValues(anchor, New);
    // Position and size may both have changed, yet one notice is given, the one for extents.
    this.handleUpdateExtents();
  },

  /** The frame has changed: the drawing reaches over other cells now. */
  checkDrawingBaseCoords(): void {
    const xfrm = this.spPr?.xfrm;
    const anchor = this.drawingBase;
    // Members of a group are skipped, as are frames that are not complete and anchors that cannot
    // turn a frame into cells.
    if (!anchor?.getCellsOfFrame || !xfrm?.isNotNull() || this.group) return;
    // When the rotation puts the drawing on its side, width and height trade places around the
    // same middle. A frame at 10, 10 of 40 by 20 becomes one at 20, 0 of 20 by 40, and its middle
    // stays at 30, 20. The traded values also become the position and size of the anchor, while
    // `xfrm` itself is not touched.
    let [x, y, w, h] = [xfrm.offX!, xfrm.offY!, xfrm.extX!, xfrm.extY!];
    // Cells hold the box that is seen.
    if (!checkNormalRotate(xfrm.rot ?? 0)) [x, y, w, h] = [x + (w - h) / 2, y + (h - w) / 2, h, w];
    const { from, to } = anchor.getCellsOfFrame(x, y, w, h);
    this.setDrawingBaseCoords(
      from.col,
      from.colOff,
      from.row,
      from.rowOff,
      to.col,
      to.colOff,
      to.row,
      to.rowOff,
      x,
      y,
      w,
      h,
    );
  },

  setWorksheet(worksheet: CGraphicObjectBase['worksheet']): void {
    // Copes with sheets that have either way of giving their id; no sheet at all gives null, which
    // the change takes as undefined.
    const idOf = (sheet: CGraphicObjectBase['worksheet']): string | null => sheet?.getId?.() ?? sheet?.Get_Id() ?? null;
    const [Old, New] = [idOf(this.worksheet), idOf(worksheet)];
    History.Add(
      new CChangesDrawingsString(this, historyitem_AutoShapes_SetWorksheet, Old ?? undefined, New ?? undefined),
    );
    this.worksheet = worksheet;
    // Only some drawings have these lists. Each nested drawing goes through this same method, so
    // it records a change of its own and passes the sheet further down.
    const { spTree, userShapes } = this as {
      spTree?: readonly CGraphicObjectBase[];
      userShapes?: readonly { object?: CGraphicObjectBase | null }[];
    };
    for (const member of spTree ?? []) member.setWorksheet(worksheet);
    for (const { object } of userShapes ?? []) object?.setWorksheet(worksheet);
  },
});
