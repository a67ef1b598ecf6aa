import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CDataLabelsRange, CNumRef, CStrRef } from '../model/data.ts';

/** What a chart reads of cells beside its series: titles, how far error bars reach, and labels of its own. */
export function referencesBeside(space: CChartSpace): (CNumRef | CStrRef | CDataLabelsRange)[] {
  const { title, plotArea } = space.chart ?? {};
  const titles = [title, ...(plotArea?.axId.map((axis) => axis.title) ?? [])].map((one) => one?.tx?.strRef);
  const all = plotArea?.charts.flatMap(({ series, filteredSeries }) => [...series, ...filteredSeries]) ?? [];
  const ofSeries = all.flatMap(({ errBars, dLbls, datalabelsRange }) => [
    datalabelsRange,
    ...errBars.flatMap(({ plus, minus }) => [plus?.numRef, minus?.numRef]),
    ...(dLbls?.dLbl.map(({ tx }) => tx?.strRef) ?? []),
  ]);
  return [...titles, ...ofSeries].filter((one) => one !== null && one !== undefined);
}
