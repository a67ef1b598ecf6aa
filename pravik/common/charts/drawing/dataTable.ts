import type { CDTable } from '../model/texts.ts';
import { CLineChart } from '../model/typedCharts.ts';
import type { AxisLabels } from './axisLabels.ts';
import type { ChartLooks } from './ChartLooks.ts';
import type { ChartPicture } from './ChartPicture.ts';

// The values of the series under the categories, a row for each, with its name at the side.

type Row = AxisLabels['groups'][number];

const gap = 1.2;
const keyWidth = 4;
const keyHeight = 1.8;

/** How far the name of a row reaches out of the plot, with the key before it. */
export const tableSide = (table: CDTable | null | undefined, { name }: Row): number =>
  name ? name.w + 2 * gap + (table?.showKeys === false ? 0 : keyWidth + gap) : 0;

/** Where the table stands: under a plot, whose categories have edges. */
export interface TablePlace {
  readonly x: number;
  readonly w: number;
  /** Where the names of the categories begin, and the first row under them. */
  readonly top: number;
  readonly firstRow: number;
  edge(category: number): number;
}

export function drawDataTable(
  picture: ChartPicture,
  looks: ChartLooks,
  table: CDTable,
  rows: readonly Row[],
  { x, w, top, firstRow, edge }: TablePlace,
): void {
  const pen = looks.axisLine(table.spPr);
  const left = x - Math.max(...rows.map((row) => tableSide(table, row)));
  let start = firstRow;
  for (const [row, { across, name, series, texts }] of rows.entries()) {
    const middle = start + across / 2;
    if (table.showHorzBorder !== false) picture.line(pen, left, start, x + w, start);
    if (name) picture.text(name.centre(x - gap - name.w / 2, middle));
    if (name && series && table.showKeys !== false) {
      const from = x - 2 * gap - name.w - keyWidth;
      if (series.parent instanceof CLineChart && !series.parent.b3D)
        picture.line(looks.seriesLine(series), from, middle, from + keyWidth, middle);
      else
        picture.path(looks.area(series, null), (path) =>
          path.rectangle(from, middle - keyHeight / 2, keyWidth, keyHeight),
        );
    }
    for (const { first, last, label } of texts) {
      const at = edge(first);
      picture.text(label.centre((at + edge(last + 1)) / 2, middle));
      if (table.showVertBorder !== false && first > 0)
        picture.line(pen, at, row === 0 ? top : start, at, start + across);
    }
    start += across;
  }
  if (table.showOutline === false) return;
  picture.line(pen, left, start, x + w, start);
  picture.line(pen, left, firstRow, left, start);
  for (const side of [x, x + w]) picture.line(pen, side, top, side, start);
}
