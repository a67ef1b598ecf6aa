import type { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { Range } from '../base/Range.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { AxisMap } from './AxisMap.ts';
import { drawSheet, inMillimetres, mmPerPixel } from './drawSheet.ts';
import { SheetDrawings } from './SheetDrawings.ts';
import { SheetMetrics } from './SheetMetrics.ts';

/** What sheets are printed on that say nothing of it: A4 with the usual margins, in millimetres. */
const paper = { width: 210, height: 297, side: 17.8, end: 19.1 };

/** Cuts rows or columns where the next one has no room on the page; one that is larger than a page has one to itself. */
function cut(axis: AxisMap, first: number, last: number, room: number): [first: number, last: number][] {
  const parts: [number, number][] = [];
  let start = first;
  for (let index = first; index <= last; index++) {
    const end = axis.startOf(index + 1) - axis.startOf(start);
    if (end * mmPerPixel <= room || index === start) continue;
    parts.push([start, index - 1]);
    start = index;
  }
  parts.push([start, last]);
  return parts.filter(([from, to]) => axis.startOf(to + 1) > axis.startOf(from));
}

/** The cells of a sheet that are seen in print, cut into pages: down first, then to the side. */
export function pagesOf(metrics: SheetMetrics): Range[] {
  const used = metrics.sheet.getMinimalRange();
  if (!used) return [];
  const range = new Range(0, 0, used.c2, used.r2);
  for (const { bbox } of metrics.sheet.mergeManager.get(range).all) range.union2(bbox);
  const columns = cut(metrics.columns, 0, range.c2, paper.width - 2 * paper.side);
  const rows = cut(metrics.rows, 0, range.r2, paper.height - 2 * paper.end);
  return columns.flatMap(([c1, c2]) => rows.map(([r1, r2]) => new Range(c1, r1, c2, r2)));
}

/** Records the pages of all sheets that are shown. */
export function printSheets(renderer: CDocumentRenderer, workbook: Workbook): void {
  let isEmpty = true;
  for (const sheet of workbook.aWorksheets) {
    if (sheet.getHidden()) continue;
    const metrics = new SheetMetrics(sheet);
    const drawings = new SheetDrawings(sheet);
    for (const page of pagesOf(metrics)) {
      isEmpty = false;
      const { x, y, w, h } = metrics.boxOf(page);
      renderer.BeginPage(paper.width, paper.height);
      renderer.SaveGrState();
      renderer.transform(1, 0, 0, 1, 0, 0);
      renderer.AddClipRect(paper.side - mmPerPixel, paper.end - mmPerPixel, (w + 2) * mmPerPixel, (h + 2) * mmPerPixel);
      renderer.transform(1, 0, 0, 1, paper.side - x * mmPerPixel, paper.end - y * mmPerPixel);
      drawSheet(renderer, metrics, page, { isGridShown: false });
      const [dx, dy] = [paper.side - x * mmPerPixel, paper.end - y * mmPerPixel];
      drawings.draw(renderer, metrics, inMillimetres({ x, y, w, h }), dx, dy);
      renderer.RestoreGrState();
    }
  }
  if (isEmpty) renderer.BeginPage(paper.width, paper.height);
}
