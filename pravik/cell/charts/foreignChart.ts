import { seriesInOrder } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CCat, CYVal } from '../../common/charts/model/data.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { plainCopy } from '../../common/shapes/objects/objectTransfer.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rangesOf } from './chartCells.ts';
import { refreshChart } from './refreshCharts.ts';

const shownBy = (space: CChartSpace): string =>
  JSON.stringify(
    seriesInOrder(space).map((one) => [
      one.getSeriesName(),
      ...[one.getNumbers(), one.getSizes()].map((values) => values?.getLit()?.pts.map(({ idx, val }) => [idx, val])),
      one.getCategories()?.getValues(),
    ]),
  );

/** Whether the cells that a chart names are there, and hold what it shows. */
function isAtHome(space: CChartSpace, ws: Worksheet): boolean {
  const formulas = seriesInOrder(space).flatMap((one) => one.getNumbers()?.getFormula() || []);
  if (formulas.some((formula) => !rangesOf(formula, ws).length)) return false;
  const copy = space.copy(plainCopy()) as CChartSpace;
  refreshChart(copy, ws);
  return shownBy(copy) === shownBy(space);
}

function keepNumbers(values: CYVal | null): void {
  if (!values?.numRef) return;
  values.setNumLit(values.numRef.numCache?.createDuplicate() ?? null);
  values.setNumRef(null);
}

function keepNames(names: CCat | null): void {
  if (!names?.getFormula()) return;
  const [numbers, texts] = [names.getNumbers(), names.getLit()];
  names.calculatedRef = null;
  if (numbers) names.setNumLit(numbers.createDuplicate());
  else if (texts && !('formatCode' in texts)) names.setStrLit(texts.createDuplicate());
  names.setNumRef(null);
  names.setStrRef(null);
  names.setMultiLvlStrRef(null);
}

/**
 * A chart from elsewhere names cells of its own workbook. Sheets of the same name are in nearly every workbook, with other
 * numbers: there the chart has its data itself, and goes on to show what it did.
 */
export function keepForeignData(space: CChartSpace, ws: Worksheet): void {
  const keep = (): void => {
    if (space.isChartEx() || space.pivotSource || isAtHome(space, ws)) return;
    for (const one of seriesInOrder(space)) {
      if (one.tx?.strRef) {
        one.tx.setVal(one.tx.getText());
        one.tx.setStrRef(null);
      }
      keepNames(one.getCategories());
      for (const values of [one.getNumbers(), one.getSizes()]) keepNumbers(values);
    }
  };
  ExecuteNoHistory(keep, null, []);
}
