/*
 * Checks what a script gives for a chart, turns it into series that carry both cell references and
 * cached values, and hands them to `newChart`. A wrong type or wrong values are logged and give
 * null before anything is built. Bad categories, names, formats or styles are passed over instead,
 * and the chart is made without them.
 */
import { c_oKweChartTypeSettings } from '../base/codes/chartTypes.ts';
import { columnName } from '../base/columnNames.ts';
import type { CChartSpace } from '../charts/model/CChartSpace.ts';
import type { SourceCells } from '../charts/model/data.ts';
import { newChart } from '../charts/presets/newChart.ts';
import { logError } from './run.ts';

/** Short names beside those of all kinds. */
const kinds: Readonly<Record<string, number>> = {
  ...c_oKweChartTypeSettings,
  bar: c_oKweChartTypeSettings.barNormal,
  barStackedPercent: c_oKweChartTypeSettings.barStackedPer,
  bar3D: c_oKweChartTypeSettings.barNormal3d,
  horizontalBar: c_oKweChartTypeSettings.hBarNormal,
  line: c_oKweChartTypeSettings.lineNormal,
  area: c_oKweChartTypeSettings.areaNormal,
};

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);
/**
 * NaN and infinite numbers are no cells, so among categories they become empty text.
 */
const isCell = (value: unknown): value is string | number => typeof value === 'string' || Number.isFinite(value);

/** A chart of the numbers that a script gives, in millimetres; null where they make none. Its workbook has them in columns. */
export function builder_CreateChart(
  width: number,
  height: number,
  type: string,
  categories: unknown,
  names: unknown,
  values: unknown,
  style?: number,
  formats?: unknown,
): CChartSpace | null {
  // The own-property check keeps inherited names such as "constructor" from passing as a chart
  // type.
  const kind = Object.hasOwn(kinds, type) ? kinds[type]! : c_oKweChartTypeSettings.unknown;
  if (kind === c_oKweChartTypeSettings.unknown) {
    const names = Object.keys(kinds).filter((name) => kinds[name] !== c_oKweChartTypeSettings.unknown);
    logError(`There is no chart "${type}". There are ${names.join(', ')}.`);
    return null;
  }
  // One empty row, or one entry that is no finite number, refuses the whole chart, not just its
  // series.
  const isRow = (row: unknown): boolean => isList(row) && row.length > 0 && row.every((one) => Number.isFinite(one));
  if (!isList(values) || !values.length || !values.every(isRow)) {
    logError('A chart needs a list of series, each a list of numbers.');
    return null;
  }
  // Row 1 is left for the series' name, so values begin at row 2 and three of them end at row 4.
  const cells = (column: number, list: readonly unknown[], format = 'General'): SourceCells => ({
    Formula: `Sheet1!$${columnName(column)}$2:$${columnName(column)}$${list.length + 1}`,
    NumCache: list.map((val) => ({ val: isCell(val) ? val : '', numFormatStr: format })),
  });
  // Categories take column 0, which is why series number 0 goes into column 1.
  const Cat = isList(categories) && categories.length ? cells(0, categories) : null;
  const series = (values as readonly (readonly unknown[])[]).map((row, index) => {
    const format = isList(formats) && typeof formats[index] === 'string' ? formats[index] : undefined;
    const name = isList(names) ? names[index] : undefined;
    const place = `Sheet1!$${columnName(index + 1)}$1`;
    return {
      Val: cells(index + 1, row, format),
      Cat,
      TxCache: isCell(name) ? { Formula: place, NumCache: [{ val: name }] } : null,
      ...(format && { FormatCode: format }),
    };
  });
  const chart = newChart(kind, { x: 0, y: 0, width, height }, series);
  // Styles outside 1 to 48 are ignored, and the chart stays as `newChart` made it.
  if (chart && style && style >= 1 && style <= 48) chart.setStyle(style);
  return chart;
}
