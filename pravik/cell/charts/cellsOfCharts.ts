import { finish, type Steps } from '../../common/base/steps.ts';
import { readChartData } from '../../common/charts/commands/chartData.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { rangesOf, usedPart } from './chartCells.ts';

/** Nobody edits more of them beside a text. */
const mostCells = 200_000;

/** All that the formulas of a chart name. */
function formulasOf(chart: CChartSpace): string[] {
  if (chart.isChartEx()) {
    const names = chart.chart?.plotArea?.plotAreaRegion?.series.map(({ text }) => text?.txData?.f) ?? [];
    const data = chart.chartData?.data.flatMap(({ dimension }) => dimension.map(({ f }) => f)) ?? [];
    return [...names, ...data].flatMap((formula) => formula?.content?.replace(/^=/, '') ?? []);
  }
  const { series = [], beside = [] } = readChartData(chart) ?? {};
  const ofSeries = series.flatMap(({ name, categories, values, sizes }) => [name, categories, values, sizes]);
  return [...ofSeries, ...beside.map(({ formula }) => formula)].filter((formula) => formula !== null);
}

/** Cells that go along with a chart. */
interface Taken extends Reading {
  /** The chart shows hidden ones, too. */
  readonly isWithHidden: boolean;
}

function* copyCells(readings: readonly Taken[], whole: Workbook, copy: Workbook): Steps {
  const sheets = whole.aWorksheets.filter((sheet) => readings.some(({ ws }) => ws === sheet));
  const copies = new Map(sheets.map((sheet) => [sheet, copy.createWorksheet(null, sheet.getName())]));
  for (const reading of readings) {
    const { r1, c1, r2, c2 } = usedPart(reading);
    const to = copies.get(reading.ws);
    for (let col = c1; col <= c2; col++) {
      const width = reading.ws.getColWidth(col);
      if (width !== null) to?.setColWidth(width, col, col);
      if (reading.ws.getColHidden(col)) to?.setColHidden(true, col, col);
    }
    for (let row = r1; row <= r2; row++) if (reading.ws.getRowHidden(row)) to?.setRowHidden(true, row, row);
    reading.ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, col) => {
      // What a person may not see, or has hidden from the chart, doesn't leave either.
      if (!reading.ws.isUserProtectedRangesCanView(row, col)) return;
      if (!reading.isWithHidden && (reading.ws.getRowHidden(row) || reading.ws.getColHidden(col))) return;
      cell._checkDirty();
      to?._getCell(row, col, (own) => {
        own._setValueData(new CCellValue(cell));
        own.setStyleInternal(cell.xfs);
      });
    });
  }
}

/**
 * The cells that charts of a sheet show, at their places in a small workbook that goes along with them. They are values there:
 * what formulas name is missing. Null where there are none, or too many.
 */
export function cellsOfCharts(charts: Iterable<CChartSpace>, ws: Worksheet): Uint8Array | null {
  const { workbook: whole } = ws;
  const formulas = new Map<string, boolean>();
  for (const chart of charts)
    for (const formula of formulasOf(chart))
      formulas.set(formula, formulas.get(formula) || chart.chart?.plotVisOnly === false);
  const readings = [...formulas]
    .flatMap(([formula, isWithHidden]) => rangesOf(formula, ws).map((one) => ({ ...one, isWithHidden })))
    .filter((one) => one.ws.workbook === whole);
  const count = readings.map(usedPart).reduce((sum, range) => sum + range.getWidth() * range.getHeight(), 0);
  if (count === 0 || count > mostCells) return null;
  const copy = new Workbook();
  copy.isPassing = true;
  copy.dependencyFormulas.lockRecal();
  copy.workbookPr.Date1904 = whole.workbookPr.Date1904;
  finish(withoutHistory(copyCells(readings, whole, copy)));
  return new BinaryFileWriter(copy).Write();
}
