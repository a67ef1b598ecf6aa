import {
  historyitem_GeometryAddCnx,
  historyitem_GeometryAddGuide,
  historyitem_GeometryAddPath,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_Geometry } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { emuPerMM } from '../../base/units.ts';
import { CBaseFormatObject } from '../../format/base/CBaseObject.ts';
import { readString, writeString } from '../../format/base/historyValues.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import {
  CalculateAhPolarList,
  CalculateAhXYList,
  CalculateCnxLst,
  CalculateGuideValue,
  type ConnectionSite,
  FORMULA_TYPE_VALUE,
  type GuideTable,
  guideOrNumber,
  oGdLst,
  type PolarHandle,
  setBuiltInGuides,
  type XYHandle,
} from './formulas.ts';
import {
  CChangesGeometryAddAdj,
  CChangesGeometryAddHandlePolar,
  CChangesGeometryAddHandleXY,
  CChangesGeometryAddItem,
  CChangesGeometryPreset,
  CChangesGeometryRect,
  polarNames,
  readGuide,
  readTexts,
  rectNames,
  siteNames,
  writeGuide,
  writeTexts,
  xyNames,
} from './geometryChanges.ts';
import type { HitCanvas } from './hit.ts';
import { Path } from './Path.ts';
import type { PathPainter, PathTracer } from './painter.ts';

type Text = string | null | undefined;

export interface GuideInfo {
  name: string;
  formula: number;
  x: Text;
  y: Text;
  z: Text;
}

export interface TextRect<Value> {
  l: Value;
  t: Value;
  r: Value;
  b: Value;
}

export interface HandleHit {
  hit: boolean;
  adjPolarFlag: boolean | null;
  adjNum: number | null;
}

/** What draws the handles of the selected drawing. */
export interface AdjustmentDrawer {
  DrawAdjustment(transform: CMatrix, x: number, y: number, isTextWarp: boolean): void;
}

/** What draws connection sites: an overlay, or the painter on it. */
export interface ConnectorOverlay {
  Graphics?: { globalAlpha?: number; put_GlobalAlpha?(isOn: boolean, alpha: number): void };
  globalAlpha?: number;
  put_GlobalAlpha?(isOn: boolean, alpha: number): void;
  DrawEditWrapPointsPolygon?(points: readonly { x: number; y: number }[], transform: CMatrix): void;
}

type SixTexts = [string, string, string, string, string, string];

/** The geometry's own numbering of path commands; 0 begins a path. */
const pathCommands: Record<number, ((path: Path, ...operands: SixTexts) => void) | undefined> = {
  1: (path, x, y) => path.moveTo(x, y),
  2: (path, x, y) => path.lnTo(x, y),
  3: (path, wR, hR, stAng, swAng) => path.arcTo(wR, hR, stAng, swAng),
  4: (path, x0, y0, x1, y1) => path.quadBezTo(x0, y0, x1, y1),
  5: (path, ...points) => path.cubicBezTo(...points),
  6: (path) => path.close(),
  7: (path, ...operands) => path.ellipticalArcTo(...operands),
};

const EPSILON_TEXT_AUTOFIT = 0.001;
const MAX_ITER_COUNT = 50;

/**
 * The outline of a drawing: its definition by names and formulas, as a preset or a file gives it, and what that comes to
 * for one size of the object. Lengths are millimetres from the object's top left corner, angles 60000ths of a degree.
 */
export class Geometry extends CBaseFormatObject {
  /** The name of the preset; null for a geometry of its own. */
  preset: string | null = null;
  isLine = false;
  avLst: Record<string, boolean | undefined> = {};
  gdLstInfo: GuideInfo[] = [];
  cnxLstInfo: ConnectionSite<Text>[] = [];
  ahXYLstInfo: XYHandle<Text>[] = [];
  ahPolarLstInfo: PolarHandle<Text>[] = [];
  pathLst: Path[] = [];
  rectS: TextRect<Text> | undefined = undefined;

  gdLst: GuideTable = {};
  cnxLst: ConnectionSite<number>[] = [];
  ahXYLst: XYHandle<number>[] = [];
  ahPolarLst: PolarHandle<number>[] = [];
  rect: TextRect<number> = { l: 0, t: 0, r: 0, b: 0 };
  /** Lines are snapped to the pixel grid. */
  bDrawSmart = false;

  override getObjectType(): number {
    return historyitem_type_Geometry;
  }

  setPreset(preset: string | null): void {
    History.Add(new CChangesGeometryPreset(this, this.preset, preset));
    this.preset = preset;
  }

  /** Sets an adjust value: a whole number, or the name of a fixed angle. */
  AddAdj(name: string, _formula: number, x: string): void {
    const previous = this.gdLst[name];
    if (History.CanAddChanges()) {
      const before = previous === undefined ? null : String(previous);
      History.Add(new CChangesGeometryAddAdj(this, name, before, x, this.avLst[name]));
    }
    this.setAdjustNumber(name, x);
  }

  setAdjValue(name: string, value: string): void {
    this.AddAdj(name, FORMULA_TYPE_VALUE, value);
  }

  /** Takes the value without recording it. */
  setAdjustNumber(name: string, x: string): void {
    const number = Number.parseInt(x, 10);
    this.gdLst[name] = Number.isNaN(number) ? (oGdLst[x] ?? 0) : number;
    this.avLst[name] = true;
  }

  AddGuide(name: string, formula: number, x?: Text, y?: Text, z?: Text): void {
    this.addItem(historyitem_GeometryAddGuide, 'gdLstInfo', { name, formula, x, y, z });
  }

  AddCnx(ang: Text, x: Text, y: Text): void {
    this.addItem(historyitem_GeometryAddCnx, 'cnxLstInfo', { ang, x, y });
  }

  AddHandleXY(
    gdRefX: Text,
    minX: Text,
    maxX: Text,
    gdRefY: Text,
    minY: Text,
    maxY: Text,
    posX: Text,
    posY: Text,
  ): void {
    const handle = { gdRefX, minX, maxX, gdRefY, minY, maxY, posX, posY };
    if (History.CanAddChanges()) History.Add(new CChangesGeometryAddHandleXY(this, handle));
    this.ahXYLstInfo.push(handle);
  }

  AddHandlePolar(
    gdRefAng: Text,
    minAng: Text,
    maxAng: Text,
    gdRefR: Text,
    minR: Text,
    maxR: Text,
    posX: Text,
    posY: Text,
  ): void {
    const handle = { gdRefAng, minAng, maxAng, gdRefR, minR, maxR, posX, posY };
    if (History.CanAddChanges()) History.Add(new CChangesGeometryAddHandlePolar(this, handle));
    this.ahPolarLstInfo.push(handle);
  }

  AddPath(path: Path): void {
    this.addItem(historyitem_GeometryAddPath, 'pathLst', path);
  }

  private addItem<List extends 'gdLstInfo' | 'cnxLstInfo' | 'pathLst'>(
    type: number,
    list: List,
    item: Geometry[List][number],
  ): void {
    if (History.CanAddChanges()) History.Add(new CChangesGeometryAddItem[type]!(this, this[list].length, [item]));
    (this[list] as (typeof item)[]).push(item);
  }

  AddRect(l: Text, t: Text, r: Text, b: Text): void {
    const rect = { l, t, r, b };
    History.Add(new CChangesGeometryRect(this, this.rectS, rect));
    this.rectS = rect;
  }

  /** Builds paths command by command, as binary documents hold them. */
  AddPathCommand(
    command: number,
    x1?: Text,
    y1?: Text,
    x2?: Text | boolean,
    y2?: Text | number,
    x3?: Text | number,
    y3?: Text,
  ): void {
    if (command === 0) {
      const path = new Path();
      path.setExtrusionOk(Boolean(x1));
      path.setFill(y1 || 'norm');
      path.setStroke(x2 === undefined || x2 === null ? true : Boolean(x2));
      path.setPathW(y2 === undefined || y2 === null ? undefined : Number(y2));
      path.setPathH(x3 === undefined || x3 === null ? undefined : Number(x3));
      this.AddPath(path);
      return;
    }
    const path = this.pathLst.at(-1);
    if (!path) return;
    const operands = [x1, y1, x2, y2, x3, y3].map(String) as SixTexts;
    pathCommands[command]?.(path, ...operands);
  }

  /** Computes everything for an object of that size. */
  Recalculate(w: number, h: number): void {
    const guides = this.gdLst;
    // Definitions of files may hold lengths as numbers: their guides are in the units of files.
    const unit = this.preset ? 1 : emuPerMM;
    setBuiltInGuides(guides, w * unit, h * unit);
    for (const { name, formula, x, y, z } of this.gdLstInfo) CalculateGuideValue(name, formula, x, y, z, guides);
    this.cnxLst.length = this.cnxLstInfo.length;
    this.ahXYLst.length = this.ahXYLstInfo.length;
    this.ahPolarLst.length = this.ahPolarLstInfo.length;
    CalculateCnxLst(this.cnxLstInfo, this.cnxLst, guides);
    CalculateAhXYList(this.ahXYLstInfo, this.ahXYLst, guides);
    CalculateAhPolarList(this.ahPolarLstInfo, this.ahPolarLst, guides);
    for (const site of this.cnxLst) Object.assign(site, { x: site.x / unit, y: site.y / unit });
    for (const handle of [...this.ahXYLst, ...this.ahPolarLst]) {
      Object.assign(handle, { posX: handle.posX / unit, posY: handle.posY / unit });
    }
    const { l, t, r, b } = this.rectS ?? { l: 'l', t: 't', r: 'r', b: 'b' };
    const edge = (text: Text): number => (guideOrNumber(text, guides) || 0) / unit;
    this.rect = { l: edge(l), t: edge(t), r: edge(r), b: edge(b) };
    for (const path of this.pathLst) path.recalculate(guides, unit);
    if (unit !== 1) setBuiltInGuides(guides, w, h);
  }

  draw(painter: PathPainter): void {
    for (const path of this.pathLst) path.draw(painter);
  }

  check_bounds(checker: PathTracer): void {
    for (const path of this.pathLst) path.check_bounds(checker);
  }

  hitInInnerArea(canvas: HitCanvas, x: number, y: number): boolean {
    return this.pathLst.some((path) => path.hitInInnerArea(canvas, x, y));
  }

  /** Whether a point touches the outline; the segment that it touches goes into the record, when one is given. */
  hitInPath(
    canvas: HitCanvas,
    x: number,
    y: number,
    segment?: { pathIndex?: number; commandIndex?: number } | null,
  ): boolean {
    return this.pathLst.some((path, pathIndex) => {
      const commandIndex = path.hitCommand(canvas, x, y);
      if (commandIndex >= 0 && segment) Object.assign(segment, { pathIndex, commandIndex });
      return commandIndex >= 0;
    });
  }

  isEmpty(): boolean {
    return this.pathLst.every((path) => path.ArrPathCommandInfo.length === 0 && path.ArrPathCommand.length === 0);
  }

  /** The handle within reach of a point in the object's own coordinates: the nearest one. */
  hitToAdj(x: number, y: number, distance: number): HandleHit {
    let found: HandleHit = { hit: false, adjPolarFlag: null, adjNum: null };
    let least = distance;
    for (const [adjPolarFlag, handles] of [
      [false, this.ahXYLst],
      [true, this.ahPolarLst],
    ] as const) {
      for (const [adjNum, { posX, posY }] of handles.entries()) {
        const away = Math.hypot(x - posX, y - posY);
        if (away >= least) continue;
        found = { hit: true, adjPolarFlag, adjNum };
        least = away;
      }
    }
    return found;
  }

  drawAdjustments(drawingDocument: AdjustmentDrawer, transform: CMatrix, isTextWarp: boolean): void {
    for (const { posX, posY } of [...this.ahXYLst, ...this.ahPolarLst]) {
      drawingDocument.DrawAdjustment(transform, posX, posY, isTextWarp);
    }
  }

  drawConnectors(overlay: ConnectorOverlay, transform: CMatrix): void {
    const painter = overlay.Graphics ?? overlay;
    const alpha = painter.put_GlobalAlpha ? painter.globalAlpha : undefined;
    if (typeof alpha === 'number') painter.put_GlobalAlpha?.(false, 1);
    for (const { x, y } of this.cnxLst) overlay.DrawEditWrapPointsPolygon?.([{ x, y }], transform);
    if (typeof alpha === 'number') painter.put_GlobalAlpha?.(true, alpha);
  }

  /** The size that the object must have for its text rectangle to have the given one. */
  getNewWHByTextRect(
    dTextWidth: number,
    dTextHeight: number,
    dGeometryWidth?: number | null,
    dGeometryHeight?: number | null,
  ): { W: number; H: number; bError: boolean } {
    const copy = ExecuteNoHistory(this.createDuplicate, this, []);
    const fixedW = typeof dGeometryWidth === 'number';
    const fixedH = !fixedW && typeof dGeometryHeight === 'number';
    let W = fixedW ? dGeometryWidth : dTextWidth;
    let H = fixedH ? dGeometryHeight : dTextHeight;
    let change = Number.POSITIVE_INFINITY;
    for (let round = 0; round < MAX_ITER_COUNT && change > EPSILON_TEXT_AUTOFIT; round++) {
      copy.Recalculate(W, H);
      const { l, t, r, b } = copy.rect;
      const nextW = fixedW ? W : dTextWidth - (r - l) + W;
      const nextH = fixedH ? H : dTextHeight - (b - t) + H;
      change = Math.max(Math.abs(nextW - W), Math.abs(nextH - H));
      W = nextW;
      H = nextH;
    }
    return { W, H, bError: change > EPSILON_TEXT_AUTOFIT };
  }

  override fillObject(copy: this): void {
    for (const { name, formula, x, y, z } of this.gdLstInfo) copy.AddGuide(name, formula, x, y, z);
    for (const name of Object.keys(this.avLst)) copy.AddAdj(name, FORMULA_TYPE_VALUE, String(this.gdLst[name]));
    copy.setPreset(this.preset);
    for (const { ang, x, y } of this.cnxLstInfo) copy.AddCnx(ang, x, y);
    for (const { gdRefX, minX, maxX, gdRefY, minY, maxY, posX, posY } of this.ahXYLstInfo) {
      copy.AddHandleXY(gdRefX, minX, maxX, gdRefY, minY, maxY, posX, posY);
    }
    for (const { gdRefAng, minAng, maxAng, gdRefR, minR, maxR, posX, posY } of this.ahPolarLstInfo) {
      copy.AddHandlePolar(gdRefAng, minAng, maxAng, gdRefR, minR, maxR, posX, posY);
    }
    for (const path of this.pathLst) copy.AddPath(path.createDuplicate());
    if (this.rectS) copy.AddRect(this.rectS.l, this.rectS.t, this.rectS.r, this.rectS.b);
    copy.isLine = this.isLine;
  }

  /** Whether one outline can turn into the other without changing its make. */
  isEqualForMorph(other: Geometry): boolean {
    if (this.preset !== other.preset) return false;
    if (this.preset) return true;
    return (
      this.pathLst.length === other.pathLst.length &&
      this.pathLst.every((path, index) => path.isEqual(other.pathLst[index]))
    );
  }

  /** The whole definition by value, for records that keep a geometry inside them. */
  Write_ToBinary(writer: CMemory): void {
    writeString(writer, this.preset);
    writer.WriteBool(this.isLine);
    const adjusts = Object.keys(this.avLst);
    writeList(writer, adjusts, (name) => {
      writer.WriteString2(name);
      writer.WriteDouble(this.gdLst[name] ?? 0);
    });
    writeList(writer, this.gdLstInfo, (guide) => writeGuide(writer, guide));
    writeList(writer, this.cnxLstInfo, (site) => writeTexts(writer, siteNames, site));
    writeList(writer, this.ahXYLstInfo, (handle) => writeTexts(writer, xyNames, handle));
    writeList(writer, this.ahPolarLstInfo, (handle) => writeTexts(writer, polarNames, handle));
    writeList(writer, this.rectS ? [this.rectS] : [], (rect) => writeTexts(writer, rectNames, rect));
    writeList(writer, this.pathLst, (path) => path.Write_ToBinary(writer));
  }

  Read_FromBinary(reader: FT_Stream2): void {
    this.preset = readString(reader) ?? null;
    this.isLine = reader.GetBool();
    this.avLst = {};
    readList(reader, () => this.setAdjustNumber(reader.GetString2(), String(reader.GetDouble())));
    this.gdLstInfo = readList(reader, () => readGuide(reader));
    this.cnxLstInfo = readList(reader, () => readTexts(reader, siteNames));
    this.ahXYLstInfo = readList(reader, () => readTexts(reader, xyNames));
    this.ahPolarLstInfo = readList(reader, () => readTexts(reader, polarNames));
    this.rectS = readList(reader, () => readTexts(reader, rectNames))[0];
    this.pathLst = readList(reader, () => {
      const path = new Path();
      path.Read_FromBinary(reader);
      return path;
    });
  }
}
registerObjectClass(historyitem_type_Geometry, () => new Geometry());

function writeList<Item>(writer: CMemory, items: readonly Item[], write: (item: Item) => void): void {
  writer.WriteLong(items.length);
  for (const item of items) write(item);
}

function readList<Item>(reader: FT_Stream2, read: () => Item): Item[] {
  const items: Item[] = [];
  for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) items.push(read());
  return items;
}
