import { ExternalReferenceBase } from '../../base/ExternalReferenceBase.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CChartSpace } from '../model/CChartSpace.ts';

/** A workbook elsewhere with the data of charts in a text or on slides. */
export class ChartLink extends ExternalReferenceBase {
  constructor(readonly charts: readonly CChartSpace[]) {
    super();
    const [first] = charts;
    this.Id = first?.externalReference?.path ?? null;
    this.referenceData = first?.externalReference?.referenceData ?? null;
  }
}

interface Group extends CGraphicObjectBase {
  readonly spTree?: readonly CGraphicObjectBase[];
}

/** The charts among drawings, also those in groups. */
export const chartsIn = (drawings: readonly Group[]): CChartSpace[] =>
  drawings.flatMap((drawing) => (drawing instanceof CChartSpace ? drawing : chartsIn(drawing.spTree ?? [])));

/** The workbooks that charts are linked to, each once. */
export function linksOfCharts(charts: readonly CChartSpace[]): ChartLink[] {
  const byPath = new Map<string, CChartSpace[]>();
  for (const chart of charts) {
    const path = chart.externalReference?.path;
    if (!path) continue;
    const known = byPath.get(path);
    if (known) known.push(chart);
    else byPath.set(path, [chart]);
  }
  return [...byPath.values()].map((own) => new ChartLink(own));
}
