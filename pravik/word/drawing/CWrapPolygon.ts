import {
  DISTANCE_TO_TEXT_LEFTRIGHT,
  WRAP_TEXT_SIDE_BOTH_SIDES,
  WRAP_TEXT_SIDE_LARGEST,
  WRAP_TEXT_SIDE_LEFT,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../common/base/codes/binary/documentDrawings.ts';
import {
  historyitem_WrapPolygon_Edited,
  historyitem_WrapPolygon_RelPoints,
  historyitem_WrapPolygon_WrapSide,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_WrapPolygon } from '../../common/base/codes/objectTypes.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bool, byte, list } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import { type CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { Geometry } from '../../common/shapes/geometry/Geometry.ts';
import { boxOf, outlineOf, type Span, spansOf } from './outline.ts';
import { addBand, type WrapBand } from './wrapBands.ts';

/** The width and the height of a drawing in the units of its outline. */
const outlineUnits = 21_600;

/** What only touches a line doesn't lie in its way. Places are rounded when they are saved, and must mean the same then. */
const touching = TwipsToMM(1);

/** A place; of an outline, in the units that the list tells. */
export class CPolygonPoint {
  constructor(
    public x = 0,
    public y = 0,
  ) {}
}

export type ArrayWrapPoint = { x: number; y: number }[];

/** The object that a drawing in text shows, as its outline needs it. */
export interface OutlinedObject {
  readonly extX: number;
  readonly extY: number;
  /** From the frame of the object, before it is turned, to places relative to the drawing. */
  readonly localTransform: CMatrix;
  readonly calcGeometry?: Pick<Geometry, 'check_bounds'> | null;
  recalcWrapPolygon?(): void;
  addToRecalculate?(): void;
}

/** The drawing that text flows around. */
export interface WrappedDrawing {
  readonly GraphicObj?: OutlinedObject | null;
  readonly wrappingType: number;
  readonly X: number;
  readonly Y: number;
  /** The room that it takes on the page, its distances from text included. */
  Get_Bounds(): { Left: number; Top: number; Right: number; Bottom: number };
  Get_Distance(): { L?: number | null; T?: number | null; R?: number | null; B?: number | null };
  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void;
}

const point: FieldKind<{ x: number; y: number }> = {
  copy: ({ x, y }) => ({ x, y }),
  isEqual: (first, second) => first.x === second.x && first.y === second.y,
  write(writer, { x, y }) {
    writer.WriteLong(x);
    writer.WriteLong(y);
  },
  read: (reader) => ({ x: reader.GetLong(), y: reader.GetLong() }),
};

/** The outline of a drawing that text follows. */
export class CWrapPolygon {
  Id = g_oIdCounter.Get_NewId();
  wordGraphicObject: WrappedDrawing | null;
  edited = false;
  /** The sides of the drawing on which text may stand. */
  wrapSide = WRAP_TEXT_SIDE_BOTH_SIDES;
  /** As files have it: in 21600ths of the object, before it is turned. */
  relativeArrPoints: ArrayWrapPoint = [];
  /** In millimetres from the place of the drawing. */
  arrPoints: ArrayWrapPoint = [];
  /** On the page. */
  calculatedPoints: CPolygonPoint[] = [];
  posX: number | null = null;
  posY: number | null = null;
  // The room that the drawing takes from text, from its place and on the page.
  localLeft: number | null = null;
  localTop: number | null = null;
  localRight: number | null = null;
  localBottom: number | null = null;
  left: number | null = null;
  top: number | null = null;
  right: number | null = null;
  bottom: number | null = null;

  constructor(wordGraphicObject: WrappedDrawing | null = null) {
    this.wordGraphicObject = wordGraphicObject;
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  setEdited(isEdited: boolean): void {
    History.Add(new CChangesWrapPolygonEdited(this, this.edited, isEdited));
    this.edited = isEdited;
  }

  setWrapSide(side: number): void {
    History.Add(new CChangesWrapPolygonWrapSide(this, this.wrapSide, side));
    this.wrapSide = side;
  }

  setArrRelPoints(points: ArrayWrapPoint): void {
    History.Add(new CChangesWrapPolygonRelPoints(this, this.relativeArrPoints, points));
    this.relativeArrPoints = points;
  }

  /** Takes over the outline of another drawing. */
  fromOther(other: CWrapPolygon | null | undefined): void {
    if (!other) return;
    if (this.edited !== other.edited) this.setEdited(other.edited);
    this.setArrRelPoints(other.relativeArrPoints.map(point.copy));
    if (this.wrapSide !== other.wrapSide) this.setWrapSide(other.wrapSide);
  }

  calculateAbsToRel(drawing: OutlinedObject, points: ArrayWrapPoint): ArrayWrapPoint {
    const inverse = global_MatrixTransformer.Invert(drawing.localTransform);
    return points.map(({ x, y }) => ({
      x: ((inverse.TransformPointX(x, y) * outlineUnits) / drawing.extX) | 0,
      y: ((inverse.TransformPointY(x, y) * outlineUnits) / drawing.extY) | 0,
    }));
  }

  /** The outline as files have it, which can't do without: one that nobody has given is that of the shape. */
  getWrittenPoints(): ArrayWrapPoint {
    const { relativeArrPoints: given, arrPoints: found, wordGraphicObject: drawing } = this;
    if (given.length) return given;
    const corners = [0, outlineUnits].flatMap((x) => [x, outlineUnits - x].map((y) => ({ x, y })));
    const points = found.length && drawing?.GraphicObj ? this.calculateAbsToRel(drawing.GraphicObj, found) : corners;
    return [...points, points[0]!];
  }

  /**
   * Finds the outline of an object and the room that it takes, for its present size and turn. Where no outline is
   * given, it is that of the shape, or else the frame.
   */
  calculate(object: OutlinedObject): void {
    const { extX, extY, localTransform, calcGeometry } = object;
    const place = ({ x, y }: { x: number; y: number }): CPolygonPoint =>
      new CPolygonPoint(localTransform.TransformPointX(x, y), localTransform.TransformPointY(x, y));
    const corners = [
      { x: 0, y: 0 },
      { x: extX, y: 0 },
      { x: extX, y: extY },
      { x: 0, y: extY },
    ];
    const given = this.relativeArrPoints.map(({ x, y }) => ({
      x: (x * extX) / outlineUnits,
      y: (y * extY) / outlineUnits,
    }));
    const outline = given.length ? given : calcGeometry ? outlineOf(calcGeometry) : [];
    this.arrPoints = (outline.length ? outline : corners).map(place);

    const drawing = this.wordGraphicObject;
    const type = drawing?.wrappingType;
    const isOutline = type === WRAPPING_TYPE_TIGHT || type === WRAPPING_TYPE_THROUGH;
    const box = boxOf(isOutline ? this.arrPoints : corners.map(place));
    const { L, T, R, B } = drawing?.Get_Distance() ?? {};
    this.localLeft = box.left - (L ?? DISTANCE_TO_TEXT_LEFTRIGHT);
    this.localRight = box.right + (R ?? DISTANCE_TO_TEXT_LEFTRIGHT);
    this.localTop = isOutline ? box.top : box.top - (T ?? 0);
    this.localBottom = isOutline ? box.bottom : box.bottom + (B ?? 0);
    if (drawing && !isOutline) {
      // Shadows and other effects take room as well.
      const bounds = drawing.Get_Bounds();
      this.localLeft = Math.min(this.localLeft, bounds.Left - drawing.X);
      this.localTop = Math.min(this.localTop, bounds.Top - drawing.Y);
      this.localRight = Math.max(this.localRight, bounds.Right - drawing.X);
      this.localBottom = Math.max(this.localBottom, bounds.Bottom - drawing.Y);
    }
    if (this.posX !== null && this.posY !== null) this.updatePosition(this.posX, this.posY);
  }

  /** The drawing has another place on its page. */
  updatePosition(x: number, y: number): void {
    this.posX = x;
    this.posY = y;
    this.calculatedPoints = this.arrPoints.map((one) => new CPolygonPoint(one.x + x, one.y + y));
    this.left = (this.localLeft ?? 0) + x;
    this.top = (this.localTop ?? 0) + y;
    this.right = (this.localRight ?? 0) + x;
    this.bottom = (this.localBottom ?? 0) + y;
  }

  /** Adds the parts of a line that the drawing takes. */
  getArrayWrapIntervals(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    LeftField: number,
    RightField: number,
    ret: WrapBand[],
    bMathWrap?: boolean,
  ): WrapBand[] {
    const { left, top, right, bottom, wrapSide } = this;
    const own = this.wordGraphicObject?.wrappingType ?? WRAPPING_TYPE_NONE;
    const type = bMathWrap ? WRAPPING_TYPE_SQUARE : own;
    if (left === null || top === null || right === null || bottom === null) return ret;
    const isBeside = y1 >= top + touching && y0 <= bottom - touching;
    if (type === WRAPPING_TYPE_NONE || !isBeside || right < LeftField || left > RightField) return ret;
    if (type === WRAPPING_TYPE_TOP_AND_BOTTOM) {
      ret.push({ X0: x0, X1: x1, Y1: bottom, typeLeft: own, typeRight: own, bFlowObject: false });
      return ret;
    }
    const spans = type === WRAPPING_TYPE_SQUARE ? [{ from: left, to: right }] : this.outlineSpans(y0, y1);
    if (!spans.length) return ret;
    // Text goes into the open parts of an outline only where it may go through.
    const whole = { from: spans[0]!.from, to: spans.at(-1)!.to };
    const taken = type === WRAPPING_TYPE_THROUGH && wrapSide === WRAP_TEXT_SIDE_BOTH_SIDES ? spans : [whole];
    if (wrapSide !== WRAP_TEXT_SIDE_BOTH_SIDES) {
      const isLeftLarger = whole.from - LeftField >= RightField - whole.to;
      if (wrapSide === WRAP_TEXT_SIDE_LEFT || (wrapSide === WRAP_TEXT_SIDE_LARGEST && isLeftLarger)) whole.to = x1;
      else whole.from = x0;
    }
    for (const { from, to } of taken) addBand(ret, from, to, bottom, own, false, x0, x1, LeftField, RightField);
    return ret;
  }

  private outlineSpans(y0: number, y1: number): Span[] {
    const { L, R } = this.wordGraphicObject?.Get_Distance() ?? {};
    return spansOf(this.calculatedPoints, y0, y1).map(({ from, to }) => ({
      from: from - (L ?? DISTANCE_TO_TEXT_LEFTRIGHT),
      to: to + (R ?? DISTANCE_TO_TEXT_LEFTRIGHT),
    }));
  }

  /** What a change of the outline brings along. */
  refresh(): void {
    const object = this.wordGraphicObject?.GraphicObj;
    if (!object?.recalcWrapPolygon) return;
    object.recalcWrapPolygon();
    object.addToRecalculate?.();
  }

  /** The text beside the drawing is laid out anew. */
  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    this.wordGraphicObject?.Refresh_RecalcData(change);
  }

  // Everything but the id travels as changes.
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_WrapPolygon);
    writer.WriteString2(this.Id);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
  }
}
registerObjectClass(historyitem_type_WrapPolygon, () => new CWrapPolygon());

export const CChangesWrapPolygonEdited = propertyChange(
  historyitem_WrapPolygon_Edited,
  bool,
  (polygon: CWrapPolygon, isEdited) => {
    polygon.edited = isEdited === true;
  },
);
export const CChangesWrapPolygonWrapSide = propertyChange(
  historyitem_WrapPolygon_WrapSide,
  byte,
  (polygon: CWrapPolygon, side) => {
    polygon.wrapSide = side ?? WRAP_TEXT_SIDE_BOTH_SIDES;
  },
);
export const CChangesWrapPolygonRelPoints = propertyChange(
  historyitem_WrapPolygon_RelPoints,
  list(point),
  (polygon: CWrapPolygon, points) => {
    polygon.relativeArrPoints = [...(points ?? [])];
    polygon.refresh();
  },
);
