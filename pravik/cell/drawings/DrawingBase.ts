import { c_oKweCellAnchorType } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { shapingGeneration } from '../../common/fonts/shapedWords.ts';
import { IsHiddenObj } from '../../common/format/shape/nonVisual.ts';
import { checkNormalRotate } from '../../common/format/shape/rotation.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { SheetAnchor } from '../../common/shapes/objects/sheetAnchor.ts';
import type { DrawingContainer, ParentObjects } from '../../common/shapes/objects/types.ts';
import { Range } from '../base/Range.ts';
import { type AnchorRecord, readAnchor, readObject, writeAnchor, writeObject } from '../binary/drawingItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { isFilteredOut } from '../tables/filterRows.ts';
import type { Box, SheetMetrics } from '../view/SheetMetrics.ts';
import { boxOfAnchor, cellAt } from './anchorFrames.ts';
import { CCellObjectInfo } from './CCellObjectInfo.ts';

const { cellanchorAbsolute, cellanchorOneCell, cellanchorTwoCell } = c_oKweCellAnchorType;
/** In millimetres. Rows and columns end at whole pixels, and files count in small units: frames differ by less than that. */
const sameFrame = 0.3;

/** A page that lies, without its margins. */
const wholeSheet: Box = { x: 0, y: 0, w: 260, h: 170 };

/** What drawings take their colours from. */
class SheetGround implements DrawingContainer {
  constructor(private readonly sheet: Worksheet) {}

  getParentObjects(): ParentObjects {
    return { theme: this.sheet.workbook.theme, slide: null, layout: null, master: null };
  }
}
const grounds = new WeakMap<Worksheet, SheetGround>();
export function groundOf(sheet: Worksheet): SheetGround {
  const known = grounds.get(sheet);
  if (known) return known;
  const ground = new SheetGround(sheet);
  grounds.set(sheet, ground);
  return ground;
}

/** A drawing of a sheet, and the cells that it is tied to. Its record says the same: that is what is kept, copied and saved. */
export class DrawingBase implements SheetAnchor {
  Type: number = cellanchorTwoCell;
  editAs: number = cellanchorTwoCell;
  from = new CCellObjectInfo();
  to = new CCellObjectInfo();
  Pos = { X: 0, Y: 0 };
  ext = { cx: 0, cy: 0 };
  boundsFromTo = { from: new CCellObjectInfo(), to: new CCellObjectInfo() };
  clientData: AnchorRecord['clientData'] = null;
  /** The pictures that it shows. */
  readonly pictures: Record<string, boolean> = {};
  /** What the sheet keeps of it, and the list in which it does; null until the drawing is put there. */
  record: Uint8Array | null = null;
  list: Uint8Array | null = null;
  /** The sizes of the rows and columns by which the drawing has its place. */
  private metrics: SheetMetrics | null = null;
  /** It has had its place on the sheet, maybe among rows and columns of other sizes. */
  private isPlaced = false;
  /** The fonts and the theme in which it was laid out. */
  private fontsThen = shapingGeneration;
  private themeThen: number;
  private drawing: CGraphicObjectBase | null = null;
  private isRead = true;

  constructor(readonly worksheet: Worksheet) {
    this.themeThen = worksheet.workbook.themeChanges;
  }

  /** Takes what a record says. The drawing itself is read when somebody asks for it. */
  load(record: Uint8Array): void {
    const isFirst = this.record === null;
    this.record = record;
    this.metrics = null;
    const { from, to, ext, pos, editAs, clientData } = readAnchor(record);
    this.from = Object.assign(new CCellObjectInfo(), from);
    this.to = Object.assign(new CCellObjectInfo(), to);
    this.from.initAfterSerialize();
    this.to.initAfterSerialize();
    this.Pos = pos ?? { X: 0, Y: 0 };
    this.ext = ext ?? { cx: 0, cy: 0 };
    this.clientData = clientData;
    this.Type = cellanchorTwoCell;
    this.editAs = cellanchorTwoCell;
    if (from && to) this.editAs = editAs ?? cellanchorTwoCell;
    else if (from && ext) this.Type = cellanchorOneCell;
    else if (pos && ext) this.Type = cellanchorAbsolute;
    if (isFirst && !this.drawing) this.isRead = false;
  }

  /** A change of the drawing was made once more, with the cells that it had then: others may have moved these since. */
  readCells(): void {
    if (this.record) this.load(this.record);
  }

  get graphicObject(): CGraphicObjectBase | null {
    if (this.isRead) return this.drawing;
    this.isRead = true;
    const object = this.record && readAnchor(this.record).object;
    // The drawing is known by its id from now on: whoever changes it records that.
    const read = (): CGraphicObjectBase | null => object && readObject(object, this.pictures);
    this.graphicObject = ExecuteNoHistory(read, this, [], true);
    return this.drawing;
  }
  set graphicObject(drawing: CGraphicObjectBase | null) {
    this.isRead = true;
    this.drawing = drawing;
    this.hold();
  }

  /** Its drawing may have had another anchor meanwhile, until a step was undone: true where this one has it back. */
  hold(): boolean {
    const { drawing } = this;
    if (!drawing || drawing.drawingBase === this) return false;
    drawing.parent = groundOf(this.worksheet);
    drawing.drawingBase = this;
    drawing.worksheet = this.worksheet;
    drawing.bDeleted = false;
    return true;
  }

  get isWholeSheet(): boolean {
    return this.worksheet.isChart;
  }
  isChart(): boolean {
    return this.graphicObject instanceof CChartSpace;
  }
  /** The chart that it is, once somebody has asked for it. */
  get chart(): CChartSpace | null {
    return this.drawing instanceof CChartSpace ? this.drawing : null;
  }
  isGroup(): boolean {
    return this.graphicObject?.isGroup() ?? false;
  }
  isUseInDocument(): boolean {
    return this.worksheet.Drawings.includes(this);
  }

  /** Whether people see it: hidden drawings, and those that nobody here can draw, are only kept. */
  get isShown(): boolean {
    return this.graphicObject !== null && !IsHiddenObj(this.graphicObject);
  }
  get isPrinted(): boolean {
    return this.isShown && this.clientData?.fPrintsWithSheet !== false;
  }

  /** What happens to the drawing with its cells. */
  getDrawingBaseType(): number {
    return this.Type === cellanchorTwoCell ? this.editAs : this.Type;
  }
  /** Its cells tell both of its ends, whatever happens with them. */
  setDrawingBaseType(type: number): void {
    this.Type = cellanchorTwoCell;
    this.editAs = type;
  }

  /** Goes with its cells as another one does, and is locked and printed like it. */
  tieLike(other: DrawingBase): void {
    const type = other.getDrawingBaseType();
    if (type !== this.getDrawingBaseType()) this.setDrawingBaseType(type);
    // What may be changed on a protected sheet may not be added there.
    if (!this.worksheet.getSheetProtection()) this.clientData = other.clientData;
  }

  // Where it stands

  private get ends(): Parameters<typeof boxOfAnchor>[0] {
    const { Type, from, to, ext, Pos } = this;
    return {
      from: Type === cellanchorAbsolute ? null : from,
      to: Type === cellanchorTwoCell ? to : null,
      ext: Type === cellanchorTwoCell ? null : ext,
      pos: Pos,
    };
  }

  /** The box that the cells come to, as far as drawings count: on the other side where the sheet begins at the right. */
  boxIn(metrics: SheetMetrics): Box {
    const box = boxOfAnchor(this.ends, metrics);
    // Some programs leave it to the reader how large a chart is that has a sheet for itself.
    return metrics.drawn(this.isWholeSheet && !(box.w > 0 && box.h > 0) ? wholeSheet : box);
  }

  /** Gives the drawing the frame that its anchor describes: after rows and columns, or the anchor, have changed. */
  place(metrics: SheetMetrics): void {
    const { graphicObject: drawing } = this;
    if (!drawing) return;
    this.renewLooks(drawing);
    if (this.metrics === metrics) return;
    this.metrics = metrics;
    this.isPlaced = true;
    this.setFrame(this.boxIn(metrics));
  }

  /** Stands where another one did, until it gets a place of its own. */
  standLike(other: DrawingBase): void {
    if (!other.isPlaced || !this.graphicObject) return;
    const { x, y, extX: w, extY: h } = other.getGraphicObjectMetrics();
    this.setFrame({ x, y, w, h });
    this.isPlaced = true;
  }

  /** Draws it where it was placed. */
  draw(graphics: CGraphicsBase): void {
    this.graphicObject?.recalculate();
    this.graphicObject?.draw(graphics);
  }

  /** Rows have other heights on paper: on the screen, it stays where it is, and as large. */
  drawOnPaper(graphics: CGraphicsBase, metrics: SheetMetrics): void {
    const { metrics: before } = this;
    this.place(metrics);
    this.draw(graphics);
    if (before) this.place(before);
  }

  /** Fonts have come, or another theme. */
  private renewLooks(drawing: CGraphicObjectBase): void {
    const { themeChanges } = this.worksheet.workbook;
    if (this.fontsThen === shapingGeneration && this.themeThen === themeChanges) return;
    this.fontsThen = shapingGeneration;
    this.themeThen = themeChanges;
    drawing.handleUpdateTheme();
  }

  /** Puts the drawing elsewhere for once: the next one who asks for its place finds it anew. */
  placeApart(box: Box): void {
    this.setFrame(box);
    this.metrics = null;
  }

  private setFrame({ x, y, w, h }: Box): void {
    const drawing = this.graphicObject!;
    ExecuteNoHistory(
      () => {
        if (!drawing.spPr?.xfrm) drawing.checkEmptySpPrAndXfrm();
        const xfrm = drawing.spPr!.xfrm!;
        // Cells hold the box that is seen: of a drawing on its side, that is as wide as the drawing is high.
        const frame = checkNormalRotate(xfrm.rot ?? 0) ? [x, y, w, h] : [x + (w - h) / 2, y + (h - w) / 2, h, w];
        const [offX, offY, extX, extY] = frame as [number, number, number, number];
        const near = (one: number | null, other: number): boolean => one !== null && Math.abs(one - other) < 1e-6;
        if (!near(xfrm.offX, offX)) xfrm.setOffX(offX);
        if (!near(xfrm.offY, offY)) xfrm.setOffY(offY);
        if (!near(xfrm.extX, extX)) xfrm.setExtX(extX);
        if (!near(xfrm.extY, extY)) xfrm.setExtY(extY);
      },
      this,
      [],
    );
  }

  /** The drawing has another frame: its anchor follows, as a part of the step that is under way. */
  takeFrame(metrics: SheetMetrics): void {
    const { drawing } = this;
    if (!drawing) return;
    this.metrics = metrics;
    this.isPlaced = true;
    const { x, y, extX, extY } = this.getGraphicObjectMetrics();
    const before = this.boxIn(metrics);
    const isSame = [x - before.x, y - before.y, extX - before.w, extY - before.h].every(
      (difference) => Math.abs(difference) < 1e-6,
    );
    if (isSame && this.record) return;
    this.moveOntoSheet(metrics);
    drawing.checkDrawingBaseCoords();
    if (this.editAs === cellanchorTwoCell && this.isOverFiltered) this.editAs = cellanchorOneCell;
  }

  /** A filter hides rows within it: with these, it would be as long as the whole list again. */
  private get isOverFiltered(): boolean {
    const { worksheet, from, to } = this;
    for (let row = from.row; row < to.row; row++) if (isFilteredOut(worksheet, row)) return true;
    return false;
  }

  /** How far it reaches over the edges where the sheet begins. */
  private beyondSheet(metrics: SheetMetrics): { x: number; y: number } {
    const { x, y, extX: w, extY: h } = this.getGraphicObjectMetrics();
    return { x: Math.max(0, -metrics.drawn({ x, y, w, h }).x), y: Math.max(0, -y) };
  }
  isBeyondSheet(metrics: SheetMetrics): boolean {
    const { x, y } = this.beyondSheet(metrics);
    return x > 0 || y > 0;
  }
  /** Nothing lies beside the sheet, where nobody could reach it. */
  moveOntoSheet(metrics: SheetMetrics): void {
    const xfrm = this.drawing?.spPr?.xfrm;
    const { x, y } = this.beyondSheet(metrics);
    if (x && xfrm) xfrm.setOffX(xfrm.offX! + (metrics.isRightToLeft ? -x : x));
    if (y && xfrm) xfrm.setOffY(xfrm.offY! + y);
  }

  /** The cells say where both of its ends are, and yet it doesn't stretch with them. */
  get isFixed(): boolean {
    return this.Type === cellanchorTwoCell && this.editAs !== cellanchorTwoCell;
  }

  /**
   * Rows and columns have other sizes, or the drawing came from elsewhere with its cells: one that is fixed gets other ends.
   * Answers whether it has them now.
   */
  keepFrame(next: SheetMetrics, isNew = false): boolean {
    if (!this.isPlaced && !isNew) return false;
    const { x, y, extX, extY } = this.getGraphicObjectMetrics();
    const now = this.boxIn(next);
    if (isNew && !(extX > 0 && extY > 0)) return false;
    const isPlaceKept = !isNew && this.editAs === cellanchorAbsolute;
    const place = isPlaceKept ? { x, y } : now;
    const isSame = [place.x - now.x, place.y - now.y, extX - now.w, extY - now.h].every(
      (difference) => Math.abs(difference) < sameFrame,
    );
    if (isSame) return false;
    const { x: start } = next.drawn({ ...place, w: extX, h: extY });
    if (isPlaceKept) this.from = cellAt(start, place.y, next);
    this.to = cellAt(start + extX, place.y + extY, next);
    return true;
  }

  /** The place and the size that are seen, in millimetres. */
  getGraphicObjectMetrics(): { x: number; y: number; extX: number; extY: number } {
    const xfrm = this.drawing?.spPr?.xfrm;
    if (!xfrm?.isNotNull()) {
      const { x, y, w, h } = this.metrics ? this.boxIn(this.metrics) : { x: 0, y: 0, w: 0, h: 0 };
      return { x, y, extX: w, extY: h };
    }
    const [x, y, w, h] = [xfrm.offX!, xfrm.offY!, xfrm.extX!, xfrm.extY!];
    if (checkNormalRotate(xfrm.rot ?? 0)) return { x, y, extX: w, extY: h };
    return { x: x + (w - h) / 2, y: y + (h - w) / 2, extX: h, extY: w };
  }

  /** The cells that a frame of the sheet reaches over. */
  getCellsOfFrame(x: number, y: number, extX: number, extY: number): { from: CCellObjectInfo; to: CCellObjectInfo } {
    const { metrics } = this;
    if (!metrics) return { from: this.from, to: this.to };
    const { x: left } = metrics.drawn({ x, y, w: extX, h: extY });
    return { from: cellAt(left, y, metrics), to: cellAt(left + extX, y + extY, metrics) };
  }

  /** Finds the cells under what is seen of the drawing, which may be more than its frame. */
  checkBoundsFromTo(): void {
    const bounds = this.graphicObject?.bounds;
    if (bounds) this.boundsFromTo = this.getCellsOfFrame(bounds.x, bounds.y, bounds.w, bounds.h);
  }
  getBoundsFromTo(): DrawingBase['boundsFromTo'] {
    this.checkBoundsFromTo();
    return this.boundsFromTo;
  }
  /** The cells that it reaches over. */
  get cells(): Range {
    const { from, to } = this.getBoundsFromTo();
    return new Range(from.col, from.row, to.col, to.row);
  }

  // What is kept

  /** The record after a change of the drawing, or of its anchor alone. */
  written(isDrawingChanged: boolean): Uint8Array {
    const { record, Type, from, to, ext, Pos: pos, editAs, clientData, drawing } = this;
    const before = record && readAnchor(record);
    return writeAnchor(record, {
      from: Type === cellanchorAbsolute ? null : from,
      to: Type === cellanchorTwoCell ? to : null,
      ext: Type === cellanchorTwoCell ? (before?.ext ?? null) : ext,
      pos: Type === cellanchorAbsolute ? pos : (before?.pos ?? null),
      // What says the same as nothing stays unsaid.
      editAs:
        Type === cellanchorTwoCell && editAs !== (before?.editAs ?? cellanchorTwoCell)
          ? editAs
          : (before?.editAs ?? null),
      clientData,
      object: isDrawingChanged && drawing ? writeObject(drawing) : (before?.object ?? null),
    });
  }
}
