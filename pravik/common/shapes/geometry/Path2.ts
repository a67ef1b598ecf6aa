import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { fApproxEqual } from '../../format/base/comparison.ts';
import { ArcToCurvers } from './arcs.ts';
import { arcTo, bezier3, bezier4, close, lineTo, moveTo, operandCounts, type PathCommand } from './commands.ts';
import type { Point } from './curves.ts';
import { cToRad } from './formulas.ts';
import { type HitCanvas, isInPath } from './hit.ts';
import type { PathPainter, PathTracer } from './painter.ts';
import { type TextBounds, transformPointPolygon, type WarpPolygon } from './warp.ts';

/** Writers pass millimetres multiplied by this; the memory holds millimetres. */
const unitsPerMillimetre = 1e9;
const turn = 21_600_000;
const fills = ['norm', 'none', 'lighten', 'lightenLess', 'darken', 'darkenLess'];
/** The low bits of a header: the outline flag and the fill mode. The length stands above them. */
const headerSize = 16;

/**
 * The paths of one owner as plain numbers in one growing array. Charts and text outlines make thousands of short paths at
 * each layout: setting `curPos` to −1 frees them all at once, and the array is used again.
 */
export class CPathMemory {
  ArrPathCommand = new Float64Array(1024);
  /** Where the last number stands. */
  curPos = -1;

  /** A new, empty path behind the others. Its `startPos` is its id. */
  AllocPath(): Path2 {
    this.push(1);
    return new Path2(this, this.curPos);
  }

  /** The path of an id. */
  GetPath(id: number): Path2 {
    return new Path2(this, id);
  }

  push(value: number): void {
    if (++this.curPos >= this.ArrPathCommand.length) {
      const larger = new Float64Array(this.ArrPathCommand.length * 2);
      larger.set(this.ArrPathCommand);
      this.ArrPathCommand = larger;
    }
    this.ArrPathCommand[this.curPos] = value;
  }

  Write_ToBinary(writer: CMemory): void {
    writer.WriteLong(this.curPos + 1);
    for (let i = 0; i <= this.curPos; i++) writer.WriteDouble(this.ArrPathCommand[i]!);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    this.curPos = -1;
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) this.push(reader.GetDouble());
  }
}

/** Brings an angle into (−half turn, half turn]. */
function normalAngle(angle: number): number {
  const radians = angle * cToRad;
  return Math.atan2(Math.sin(radians), Math.cos(radians)) / cToRad;
}

/** A compiled path: written once, front to back, then drawn, tested and read back. */
export class Path2 {
  readonly memory: CPathMemory;
  readonly startPos: number;
  pathW = unitsPerMillimetre;
  pathH = unitsPerMillimetre;
  /** The current point, in millimetres. */
  lastX = 0;
  lastY = 0;

  constructor(memory: CPathMemory, startPos: number) {
    this.memory = memory;
    this.startPos = startPos;
  }

  private get header(): number {
    return this.memory.ArrPathCommand[this.startPos]!;
  }

  private set header(value: number) {
    this.memory.ArrPathCommand[this.startPos] = value;
  }

  get stroke(): boolean {
    return this.header % 2 === 1;
  }

  set stroke(stroke: boolean) {
    this.header += (stroke ? 1 : 0) - (this.header % 2);
  }

  get fill(): string {
    return fills[Math.floor((this.header % headerSize) / 2)]!;
  }

  set fill(fill: string) {
    this.header += 2 * (Math.max(0, fills.indexOf(fill)) - Math.floor((this.header % headerSize) / 2));
  }

  setStroke(stroke: boolean): void {
    this.stroke = stroke;
  }

  setFill(fill: string): void {
    this.fill = fill;
  }

  writeCommandType(type: number): void {
    this.writeNumber(type);
  }

  writeNumber(value: number): void {
    this.memory.push(value);
    this.header += headerSize;
  }

  private writePoints(type: number, ...coordinates: number[]): void {
    this.writeCommandType(type);
    for (const coordinate of coordinates) this.writeNumber(coordinate / unitsPerMillimetre);
    this.lastX = coordinates.at(-2)! / unitsPerMillimetre;
    this.lastY = coordinates.at(-1)! / unitsPerMillimetre;
  }

  moveTo(x: number, y: number): void {
    this.writePoints(moveTo, x, y);
  }

  lnTo(x: number, y: number): void {
    this.writePoints(lineTo, x, y);
  }

  quadBezTo(x0: number, y0: number, x1: number, y1: number): void {
    this.writePoints(bezier3, x0, y0, x1, y1);
  }

  cubicBezTo(x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
    this.writePoints(bezier4, x0, y0, x1, y1, x2, y2);
  }

  /** An arc from the current point, which it does not move. Angles are 60000ths of a degree. */
  arcTo(wR: number, hR: number, stAng: number, swAng: number): void {
    // A full turn stays one unit short, so that the arc begins at the current point like any other.
    const sweep = fApproxEqual(Math.abs(swAng), turn) ? Math.sign(swAng) * (turn - 1) : swAng;
    const start = normalAngle(stAng);
    let difference = normalAngle(stAng + sweep) - start;
    if (difference > 0 && sweep < 0) difference -= turn;
    else if (difference < 0 && sweep > 0) difference += turn;
    else if (difference === 0 && sweep !== 0) difference = turn;
    this.writeCommandType(arcTo);
    this.writeNumber(this.lastX);
    this.writeNumber(this.lastY);
    this.writeNumber(wR / unitsPerMillimetre);
    this.writeNumber(hR / unitsPerMillimetre);
    this.writeNumber(start * cToRad);
    this.writeNumber(difference * cToRad);
  }

  close(): void {
    this.writeCommandType(close);
  }

  isEmpty(): boolean {
    return this.getMemoryLength() === 0;
  }

  getArrPathCommand(): Float64Array {
    return this.memory.ArrPathCommand;
  }

  getMemoryLength(): number {
    return Math.floor(this.header / headerSize);
  }

  /** Replays the commands; answers whether anything but closes was among them. */
  private trace(tracer: PathTracer): boolean {
    const values = this.memory.ArrPathCommand;
    const end = this.startPos + 1 + this.getMemoryLength();
    let draws = false;
    for (let i = this.startPos + 1; i < end; i += 1 + operandCounts[values[i] as 0]) {
      draws ||= values[i] !== close;
      switch (values[i]) {
        case moveTo:
          tracer._m(values[i + 1]!, values[i + 2]!);
          break;
        case lineTo:
          tracer._l(values[i + 1]!, values[i + 2]!);
          break;
        case bezier3:
          tracer._c2(values[i + 1]!, values[i + 2]!, values[i + 3]!, values[i + 4]!);
          break;
        case bezier4:
          tracer._c(values[i + 1]!, values[i + 2]!, values[i + 3]!, values[i + 4]!, values[i + 5]!, values[i + 6]!);
          break;
        case arcTo:
          ArcToCurvers(
            tracer,
            values[i + 1]!,
            values[i + 2]!,
            values[i + 3]!,
            values[i + 4]!,
            values[i + 5]!,
            values[i + 6]!,
          );
          break;
        case close:
          tracer._z();
          break;
      }
    }
    return draws;
  }

  draw(painter: PathPainter): void {
    if (this.isEmpty() || (painter.bIsCheckBounds && this.fill === 'none')) return;
    painter._s();
    if (this.trace(painter)) painter.drawFillStroke(true, 'normal', this.stroke && !painter.bIsNoStrokeAttack);
    painter._e();
  }

  check_bounds(checker: PathTracer): void {
    this.trace(checker);
  }

  hitInInnerArea(canvas: HitCanvas, x: number, y: number): boolean {
    return isInPath(canvas, x, y, (tracer) => this.trace(tracer));
  }

  /** Whether the path is one straight line, or nothing that would not be. */
  isSmartLine(): boolean {
    const values = this.memory.ArrPathCommand;
    const first = this.startPos + 1;
    const length = this.getMemoryLength();
    return (
      length === 0 || (values[first] === moveTo && (length === 3 || (length === 6 && values[first + 3] === lineTo)))
    );
  }

  private commandAt(at: number): PathCommand {
    const values = this.memory.ArrPathCommand;
    const value = (index: number): number => values[at + index]!;
    const id = values[at];
    if (id === moveTo || id === lineTo) return { id, X: value(1), Y: value(2) };
    if (id === bezier3) return { id, X0: value(1), Y0: value(2), X1: value(3), Y1: value(4) };
    if (id === bezier4) {
      return { id, X0: value(1), Y0: value(2), X1: value(3), Y1: value(4), X2: value(5), Y2: value(6) };
    }
    if (id === arcTo) {
      return { id, stX: value(1), stY: value(2), wR: value(3), hR: value(4), stAng: value(5), swAng: value(6) };
    }
    return { id: close };
  }

  private *positions(): Generator<number> {
    const values = this.memory.ArrPathCommand;
    const end = this.startPos + 1 + this.getMemoryLength();
    for (let i = this.startPos + 1; i < end; i += 1 + operandCounts[values[i] as 0]) yield i;
  }

  /** The record of a command by its number, or null behind the last. */
  getCommandByIndex(index: number): PathCommand | null {
    let number = 0;
    for (const at of this.positions()) if (number++ === index) return this.commandAt(at);
    return null;
  }

  getArrPathCommandObjects(): PathCommand[] {
    return Array.from(this.positions(), (at) => this.commandAt(at));
  }

  /** Maps a point of text that runs along a line. */
  transformPointPolygon(
    x: number,
    y: number,
    polygon: WarpPolygon,
    hangs: boolean,
    xLimit: number,
    contentHeight: number,
    factor: number,
    bounds?: TextBounds | null,
  ): Point {
    return transformPointPolygon(x, y, polygon, hangs, xLimit, contentHeight, factor, bounds);
  }
}
