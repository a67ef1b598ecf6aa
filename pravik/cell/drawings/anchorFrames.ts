import type { AnchorCell } from '../../common/shapes/objects/sheetAnchor.ts';
import { type Box, mmPerPixel, type SheetMetrics } from '../view/SheetMetrics.ts';
import { CCellObjectInfo } from './CCellObjectInfo.ts';

// From cells to places of the sheet, and back. Places are millimetres from the corner where the sheet begins; on a sheet that
// goes from right to left, those of drawings lie on the other side of it.

const place = (info: AnchorCell, { rows, columns, sheet }: SheetMetrics): [x: number, y: number] => [
  columns.startOf(info.col) * mmPerPixel +
    Math.min(info.colOff * sheet.workbook.digitStretch, columns.sizeOf(info.col) * mmPerPixel),
  rows.startOf(info.row) * mmPerPixel + Math.min(info.rowOff, rows.sizeOf(info.row) * mmPerPixel),
];

/** What ties a drawing to its sheet, as far as it decides where that stands. */
interface Ends {
  readonly from: AnchorCell | null;
  readonly to: AnchorCell | null;
  readonly ext: { readonly cx: number; readonly cy: number } | null;
  readonly pos: { readonly X: number; readonly Y: number } | null;
}

/** The box that an anchor describes. */
export function boxOfAnchor({ from, to, ext, pos }: Ends, metrics: SheetMetrics): Box {
  const [x, y] = from ? place(from, metrics) : [pos?.X ?? 0, pos?.Y ?? 0];
  if (!to || !from) return { x, y, w: ext?.cx ?? 0, h: ext?.cy ?? 0 };
  const [right, bottom] = place(to, metrics);
  return { x, y, w: Math.max(0, right - x), h: Math.max(0, bottom - y) };
}

/** So near to the next cell, a place is that where it begins: files count in small units. In pixels. */
const sliver = 0.01;

/** The cell at a place. */
export function cellAt(x: number, y: number, { rows, columns, sheet }: SheetMetrics): CCellObjectInfo {
  const info = new CCellObjectInfo();
  const [across, down] = [Math.max(0, x) / mmPerPixel, Math.max(0, y) / mmPerPixel];
  info.col = columns.indexAt(across + sliver);
  info.row = rows.indexAt(down + sliver);
  info.colOff = (Math.max(0, across - columns.startOf(info.col)) * mmPerPixel) / sheet.workbook.digitStretch;
  info.rowOff = Math.max(0, down - rows.startOf(info.row)) * mmPerPixel;
  return info;
}
