/*
 * Carries numbers, categories, names and titles over from the newer kinds of charts to the others.
 * extendedSources gives a function for each series it takes, in their order in the plot, and the
 * data is read only when that function is called with the series to fill. Titles are converted in
 * place by convertTitle, apart from the series.
 */
import type { CAxisBase } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { SERIES_LAYOUT_PARETO_LINE } from '../model/constants.ts';
import {
  CCat,
  CMultiLvlStrRef,
  type CNumLit,
  type CStrCache,
  CStrRef,
  CTx,
  type SourceCell,
  type SourceCells,
} from '../model/data.ts';
import { type CDimension, CNumericDimension, CStringDimension } from '../model/extendedData.ts';
import type { CSeries } from '../model/extendedSeries.ts';
import type { CSeriesBase } from '../model/series.ts';
import { CreateTextBodyFromString } from '../model/textBodies.ts';
import { CChartText } from '../model/texts.ts';

// What the newer kinds of charts show, for charts of the others.

const formulaOf = ({ f }: CDimension): string => f?.content?.replace(/^=/, '') ?? '';

/**
 * Each index below the count gets an entry: a count of 3 with points at 0 and 2 gives a cell, null
 * and a cell. Leaving the gap out would move later values to the wrong point.
 */
const cellsOf = (level: CNumLit | CStrCache): (SourceCell | null)[] =>
  Array.from({ length: level.getPtCount() }, (_, index) => {
    const val = level.getPtByIndex(index)?.val ?? null;
    return val === null ? null : { val, numFormatStr: 'formatCode' in level ? level.formatCode : null };
  });

/** The cell that a text comes from. */
function cellOf({ txData }: CChartText): CStrRef | null {
  // `=Sheet1!$A$1` becomes `Sheet1!$A$1`. Without a formula there is no cell, and the callers
  // write the plain text instead.
  const Formula = txData?.f?.content?.replace(/^=/, '');
  if (!Formula) return null;
  const cell = new CStrRef();
  cell.fillFromKwe({ Formula, NumCache: [{ val: txData!.v ?? '' }] }, true);
  return cell;
}

/** Gives a title its text as those of the other kinds have it. */
export function convertTitle({ title }: CChart | CAxisBase): void {
  const { tx } = title ?? {};
  if (!tx?.txData) return;
  const text = new CChartText();
  const cell = cellOf(tx);
  if (cell) text.setStrRef(cell);
  else text.setRich(CreateTextBodyFromString(tx.txData.v ?? '', null, text));
  title!.setTx(text);
}

function fillFrom(old: CSeries, series: CSeriesBase): void {
  const dimensions = old.getData()?.dimension ?? [];
  const numbers = dimensions.find((one) => one instanceof CNumericDimension);
  const names = dimensions.find((one) => one instanceof CStringDimension);
  const source = (dimension: CDimension, level: CNumLit | CStrCache | undefined): SourceCells => ({
    Formula: formulaOf(dimension),
    NumCache: level ? cellsOf(level) : [],
  });
  // A series without numbers gets neither categories nor a name.
  if (!numbers) return;
  series.fillFromKweSeries(
    { Val: source(numbers, numbers.levelData[0]), Cat: names && source(names, names.levelData[0]) },
    true,
  );
  const { text } = old;
  if (text) {
    const name = new CTx();
    const cell = cellOf(text);
    if (cell) name.setStrRef(cell);
    else name.setVal(old.getSeriesName());
    series.setTx(name);
  }
  // One level of names has been filled in above. Two or more replace it as a whole, in reverse
  // order, so that `levelData[0]` comes last.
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
