import type { CChartSpace } from '../model/CChartSpace.ts';
import { SERIES_LAYOUT_PARETO_LINE } from '../model/constants.ts';
import {
  CCat,
  CMultiLvlStrRef,
  type CNumLit,
  type CStrCache,
  type SourceCell,
  type SourceCells,
} from '../model/data.ts';
import { type CDimension, CNumericDimension, CStringDimension } from '../model/extendedData.ts';
import type { CSeries } from '../model/extendedSeries.ts';
import type { CSeriesBase } from '../model/series.ts';

// What the newer kinds of charts show, for charts of the others.

const formulaOf = ({ f }: CDimension): string => f?.content?.replace(/^=/, '') ?? '';

const cellsOf = (level: CNumLit | CStrCache): (SourceCell | null)[] =>
  Array.from({ length: level.getPtCount() }, (_, index) => {
    const val = level.getPtByIndex(index)?.val ?? null;
    return val === null ? null : { val, numFormatStr: 'formatCode' in level ? level.formatCode : null };
  });

function fillFrom(old: CSeries, series: CSeriesBase): void {
  const dimensions = old.getData()?.dimension ?? [];
  const numbers = dimensions.find((one) => one instanceof CNumericDimension);
  const names = dimensions.find((one) => one instanceof CStringDimension);
  const source = (dimension: CDimension, level: CNumLit | CStrCache | undefined): SourceCells => ({
    Formula: formulaOf(dimension),
    NumCache: level ? cellsOf(level) : [],
  });
  if (!numbers) return;
  const name = old.text?.txData;
  series.fillFromKweSeries(
    {
      Val: source(numbers, numbers.levelData[0]),
      Cat: names && source(names, names.levelData[0]),
      TxCache: name?.f?.content ? { Formula: name.f.content, NumCache: [{ val: name.v ?? '' }] } : null,
    },
    true,
  );
  if (!names || names.levelData.length < 2) return;
  const levels = new CCat();
  levels.setMultiLvlStrRef(new CMultiLvlStrRef());
  levels.multiLvlStrRef!.fillLevels(formulaOf(names), names.levelData.map(cellsOf).reverse());
  series.setCategorySource(levels);
}

/** What fills the series of a chart of another kind, one after the other. */
export const extendedSources = ({ chart }: CChartSpace): ((series: CSeriesBase) => void)[] =>
  (chart?.plotArea?.plotAreaRegion?.series ?? [])
    .filter(({ layoutId }) => layoutId !== SERIES_LAYOUT_PARETO_LINE)
    .map((old) => (series) => fillFrom(old, series));
