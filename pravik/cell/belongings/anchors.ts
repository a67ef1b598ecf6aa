import {
  c_oSer_DrawingFromToType as AnchorPoint,
  c_oKweCellAnchorType,
  c_oSer_DrawingType as Drawing,
  c_oSer_DrawingExtType as Size,
} from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSer_RowColBreaks as Breaks } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import type { AnchorCell } from '../../common/shapes/objects/sheetAnchor.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { boxOfAnchor, cellAt } from '../drawings/anchorFrames.ts';
import { type Box, mmPerPixel, type SheetMetrics } from '../view/SheetMetrics.ts';
import type { PlaceChange, ShiftedCells, SortedLines } from './cellChange.ts';
import type { Follow } from './follow.ts';
import { changeItems, changeText, type ItemChange, readDouble, readLong, writeDouble, writeLong } from './itemBytes.ts';

/** Page breaks go with the row or column behind them, and reach over a span of the others. */
export const breaks =
  (isByRow: boolean): Follow =>
  (value, { shift }) => {
    if (!shift) return value;
    const line = (first: number, last: number, isRow: boolean): Range =>
      isRow ? new Range(0, first, gc_nMaxCol0, last) : new Range(first, 0, last, gc_nMaxRow0);
    const startOf = (range: Range, isRow: boolean): number => (isRow ? range.r1 : range.c1);
    let [count, manual] = [0, 0];
    const changed = changeItems(value, items, (item, one) => {
      if (item !== Breaks.Break) return one;
      const numbers = new Map<number, number>();
      changeItems(one, items, (part, number) => {
        numbers.set(part, part === Breaks.Man ? number[0]! : readLong(number));
        return number;
      });
      const place = line(numbers.get(Breaks.Id) ?? 0, numbers.get(Breaks.Id) ?? 0, isByRow);
      const span = line(numbers.get(Breaks.Min) ?? 0, numbers.get(Breaks.Max) ?? 0, !isByRow);
      if (!shift.move(place) || !shift.move(span)) return null;
      count++;
      if (numbers.get(Breaks.Man)) manual++;
      const next = new Map([
        [Breaks.Id, startOf(place, isByRow)],
        [Breaks.Min, startOf(span, !isByRow)],
        [Breaks.Max, isByRow ? span.c2 : span.r2],
      ]);
      return changeItems(one, items, (part, number) => {
        const wanted = next.get(part);
        return wanted === undefined || wanted === numbers.get(part) ? number : writeLong(wanted);
      });
    });
    if (count === 0) return null;
    const counts = new Map([
      [Breaks.Count, count],
      [Breaks.ManualBreakCount, manual],
    ]);
    return changeItems(changed, items, (item, number) => {
      const wanted = counts.get(item);
      return wanted === undefined || wanted === readLong(number) ? number : writeLong(wanted);
    });
  };

// Drawings stand between two places in cells, or begin at one

interface Point {
  row: number;
  col: number;
  isAtRow: boolean;
  isAtCol: boolean;
}
type ExactPoint = Point & AnchorCell;

function readPoint(value: Uint8Array): ExactPoint {
  const point = { row: 0, col: 0, rowOff: 0, colOff: 0, isAtRow: true, isAtCol: true };
  changeItems(value, properties, (item, part) => {
    if (item === AnchorPoint.Row) point.row = readLong(part);
    else if (item === AnchorPoint.Col) point.col = readLong(part);
    else if (item === AnchorPoint.RowOff) point.rowOff = readDouble(part);
    else if (item === AnchorPoint.ColOff) point.colOff = readDouble(part);
    return part;
  });
  point.isAtRow = point.rowOff === 0;
  point.isAtCol = point.colOff === 0;
  return point;
}

const zero = new Uint8Array(8);
const writePoint = (value: Uint8Array, before: Point, { row, col, isAtRow, isAtCol }: Point): Uint8Array =>
  changeItems(value, properties, (item, part) => {
    if (item === AnchorPoint.Row && row !== before.row) return writeLong(row);
    if (item === AnchorPoint.Col && col !== before.col) return writeLong(col);
    if (item === AnchorPoint.RowOff && isAtRow && !before.isAtRow) return zero;
    return item === AnchorPoint.ColOff && isAtCol && !before.isAtCol ? zero : part;
  });

/** Where a drawing stands afterwards; null where all its cells are gone, and it with them. */
function movedAnchor(
  from: Point,
  to: Point | null,
  isSized: boolean,
  shift: ShiftedCells,
): [Point, Point | null] | null {
  const { bbox, offset } = shift;
  const first = new Range(from.col, from.row, from.col, from.row);
  const hasFirst = shift.move(first);
  if (!to || !isSized) {
    const start = hasFirst
      ? { ...from, row: first.r1, col: first.c1 }
      : {
          row: offset.row < 0 ? bbox.r1 : from.row,
          col: offset.col < 0 ? bbox.c1 : from.col,
          isAtRow: true,
          isAtCol: true,
        };
    const end = to && { ...to, row: to.row + start.row - from.row, col: to.col + start.col - from.col };
    return [start, end];
  }
  // A drawing that ends where a cell begins has nothing of that.
  const lastRow = Math.max(from.row, to.isAtRow ? to.row - 1 : to.row);
  const lastCol = Math.max(from.col, to.isAtCol ? to.col - 1 : to.col);
  const all = new Range(from.col, from.row, lastCol, lastRow);
  if (!shift.move(all)) return null;
  const last = new Range(lastCol, lastRow, lastCol, lastRow);
  const isRowGone = !shift.move(last) && offset.row < 0;
  const isColGone = !isRowGone && offset.col < 0 && !shift.move(new Range(lastCol, lastRow, lastCol, lastRow));
  return [
    {
      row: all.r1,
      col: all.c1,
      isAtRow: from.isAtRow || (!hasFirst && offset.row < 0),
      isAtCol: from.isAtCol || (!hasFirst && offset.col < 0),
    },
    {
      row: isRowGone ? all.r2 + 1 : all.r2 + to.row - lastRow,
      col: isColGone ? all.c2 + 1 : all.c2 + to.col - lastCol,
      isAtRow: to.isAtRow || isRowGone,
      isAtCol: to.isAtCol || isColGone,
    },
  ];
}

function readSize(value: Uint8Array): { cx: number; cy: number } {
  const size = { cx: 0, cy: 0 };
  changeItems(value, properties, (item, part) => {
    if (item === Size.Cx) size.cx = readDouble(part);
    else if (item === Size.Cy) size.cy = readDouble(part);
    return part;
  });
  return size;
}

const { cellanchorAbsolute, cellanchorTwoCell } = c_oKweCellAnchorType;

interface Anchor {
  from: ExactPoint;
  to: ExactPoint | null;
  /** The size of one that has no end in cells. */
  ext: { cx: number; cy: number } | null;
  isResized: boolean;
}

/** The cells that hold a drawing; null for one that stays where it is. */
function readAnchor(value: Uint8Array): Anchor | null {
  let from: ExactPoint | null = null;
  let to: ExactPoint | null = null;
  let ext: Anchor['ext'] = null;
  let kind: number = cellanchorTwoCell!;
  changeItems(value, items, (item, part) => {
    if (item === Drawing.From) from = readPoint(part);
    else if (item === Drawing.To) to = readPoint(part);
    else if (item === Drawing.Ext) ext = readSize(part);
    else if (item === Drawing.EditAs) kind = part[0]!;
    return part;
  });
  return from && kind !== cellanchorAbsolute ? { from, to, ext, isResized: kind === cellanchorTwoCell } : null;
}

export const anchor: Follow = (value, { shift }) => {
  const held = shift && readAnchor(value);
  if (!held) return value;
  const { from, to, isResized } = held;
  const moved = movedAnchor(from, to, isResized, shift);
  return (
    moved &&
    changeItems(value, items, (item, part) => {
      if (item === Drawing.From) return writePoint(part, from, moved[0]);
      return item === Drawing.To && moved[1] ? writePoint(part, to!, moved[1]) : part;
    })
  );
};

/** The cells that a drawing lies on. */
function cellsOf({ from, to }: Anchor): Range {
  const lastCol = to?.isAtCol ? to.col - 1 : (to ?? from).col;
  const lastRow = to?.isAtRow ? to.row - 1 : (to ?? from).row;
  return new Range(from.col, from.row, Math.max(from.col, lastCol), Math.max(from.row, lastRow));
}

/** The cells with which a drawing goes; null for one that stays without them. */
export function cellsNeededBy(value: Uint8Array): Range | null {
  const held = readAnchor(value);
  return held?.to && held.isResized ? cellsOf(held) : null;
}

/** A drawing that lies wholly on cells which are elsewhere, where these are; null for any other one. */
export function carriedAnchor(value: Uint8Array, place: PlaceChange): Uint8Array | null {
  const held = readAnchor(value);
  return held && carryAnchor(value, held, cellsOf(held), place);
}

/** A drawing where the sorted line is by now that most of it lies in: one that was put down by hand may reach into the next. */
export function sortedAnchor(value: Uint8Array, lines: SortedLines, metrics: SheetMetrics): Uint8Array | null {
  const held = readAnchor(value);
  const cell = held && mainCell(held, lines.isByRow, metrics);
  const carried = cell && carryAnchor(value, held, cell, lines);
  return carried && (held.isResized ? carried : sizedAs(held, carried, metrics));
}

/** The drawing may have come to a line of another size, and keeps its own. */
function sizedAs(before: Anchor, value: Uint8Array, metrics: SheetMetrics): Uint8Array {
  const boxOf = (anchor: Anchor): Box => boxOfAnchor({ ...anchor, pos: null }, metrics);
  const { w, h } = boxOf(before);
  const now = boxOf(readAnchor(value)!);
  if (Math.hypot(now.w - w, now.h - h) < mmPerPixel / 2) return value;
  const end = cellAt(now.x + w, now.y + h, metrics);
  const writeEnd: ItemChange = (point) =>
    changeItems(point, properties, (item, part) => {
      if (item === AnchorPoint.Row) return writeLong(end.row);
      if (item === AnchorPoint.Col) return writeLong(end.col);
      if (item === AnchorPoint.RowOff) return writeDouble(end.rowOff);
      return item === AnchorPoint.ColOff ? writeDouble(end.colOff) : part;
    });
  return changeItems(value, items, (item, part) => (item === Drawing.To ? writeEnd(part) : part));
}

/** What lies on two lines alike belongs to neither. */
const most = 0.51;

/** The cell in the middle of a drawing, if its line holds most of that. */
function mainCell(held: Anchor, isByRow: boolean, metrics: SheetMetrics): Range | null {
  const { row, col } = held.from;
  // What is hidden has no size, and isn't sorted.
  if (!(isByRow ? metrics.columns.sizeOf(col) : metrics.rows.sizeOf(row))) return null;
  const box = boxOfAnchor({ ...held, pos: null }, metrics);
  const middle = cellAt(box.x + box.w / 2, box.y + box.h / 2, metrics);
  const cell = new Range(middle.col, middle.row, middle.col, middle.row);
  const { x, y, w, h } = metrics.placeOf(cell);
  const [start, size, lineStart, lineSize] = isByRow ? [box.x, box.w, x, w] : [box.y, box.h, y, h];
  const end = Math.min(start + size, (lineStart + lineSize) * mmPerPixel);
  return end - Math.max(start, lineStart * mmPerPixel) >= size * most ? cell : null;
}

function carryAnchor(value: Uint8Array, { from, to }: Anchor, cells: Range, place: PlaceChange): Uint8Array | null {
  const [left, ...others] = place.partsLeft(cells);
  const [next] = place.placesOf(cells);
  if (!left?.isEqual(cells) || others.length || !next) return null;
  // What reached beyond its line has no place before the first one.
  const moved = (point: Point): Point => {
    const [row, col] = [point.row + next.r1 - cells.r1, point.col + next.c1 - cells.c1];
    const [isAtRow, isAtCol] = [point.isAtRow || row < 0, point.isAtCol || col < 0];
    return { row: Math.max(0, row), col: Math.max(0, col), isAtRow, isAtCol };
  };
  return changeItems(value, items, (item, part) => {
    if (item === Drawing.From) return writePoint(part, from, moved(from));
    return item === Drawing.To && to ? writePoint(part, to, moved(to)) : part;
  });
}

/** The boxes of comments and controls, in the older language of drawings. That of a comment goes with its cell. */
export const olderDrawings: Follow = (value, { place }) =>
  place
    ? changeText((text) =>
        text.replace(/<x:ClientData\b.*?<\/x:ClientData>/gs, (box) => movedBox(box, (range) => place.move(range))),
      )(value)
    : value;

function movedBox(box: string, move: (range: Range) => boolean): string {
  const numberIn = (name: string): number => Number(new RegExp(`<x:${name}>\\s*(\\d+)`).exec(box)?.[1] ?? -1);
  const [row, col] = [numberIn('Row'), numberIn('Column')];
  const isNote = row >= 0 && col >= 0;
  const cell = new Range(col, row, col, row);
  if (isNote && !move(cell)) return box;
  return box
    .replace(/(<x:Row>\s*)\d+/, `$1${cell.r1}`)
    .replace(/(<x:Column>\s*)\d+/, `$1${cell.c1}`)
    .replace(/(<x:Anchor>)([^<]*)/, (all, start: string, places: string) => {
      // Columns and rows stand in every other place, with how far into them the box reaches.
      const numbers = places
        .replace(/&#\w+;/g, '')
        .split(',')
        .map(Number);
      if (numbers.length !== 8 || numbers.some(Number.isNaN)) return all;
      const frame = new Range(numbers[0]!, numbers[2]!, numbers[4]!, numbers[6]!);
      if (isNote) frame.setOffset(new CellBase(cell.r1 - row, cell.c1 - col));
      else if (!move(frame)) return all;
      [numbers[0], numbers[2], numbers[4], numbers[6]] = [frame.c1, frame.r1, frame.c2, frame.r2];
      return start + numbers.join(', ');
    });
}
