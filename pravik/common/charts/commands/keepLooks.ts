import { oNumFormatCache } from '../../numbers/formatCache.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { SourceCells } from '../model/data.ts';
import type { CSeriesBase, SourceSeries } from '../model/series.ts';
import type { CChartBase } from '../model/typedCharts.ts';

// Series and points have looks of their own: a colour, a label, an axis. After others came or went among the cells of a
// chart, they are known by their names, and keep their looks.

/** What cells hold as the chart shows it: days are numbers with a format. */
const textsOf = (cells: SourceCells | null | undefined): string[] =>
  (cells?.NumCache ?? []).map((cell) => {
    const { val = '', numFormatStr } = cell ?? {};
    return typeof val === 'number' && numFormatStr ? oNumFormatCache.get(numFormatStr).formatToChart(val) : String(val);
  });

const isOnceIn = (names: readonly string[], name: string): boolean => names.indexOf(name) === names.lastIndexOf(name);

/**
 * Where each name of a shorter list stands in a longer one. Those that are called otherwise stand behind the one before them.
 * Null where that is unclear.
 */
function placesIn(longer: readonly string[], shorter: readonly string[]): number[] | null {
  let last = -1;
  const places = shorter.map((name) => {
    const known = name && isOnceIn(shorter, name) && isOnceIn(longer, name) ? longer.indexOf(name) : -1;
    const place = known < 0 ? last + 1 : known;
    const isBehind = place > last && place < longer.length;
    last = isBehind ? place : longer.length;
    return place;
  });
  return last < longer.length ? places : null;
}

/** The same where all names are known, also in another order: people may have moved the series of a chart. */
function knownIn(longer: readonly string[], shorter: readonly string[]): number[] | null {
  const isClear = shorter.every((name) => name && isOnceIn(shorter, name) && isOnceIn(longer, name));
  const places = shorter.map((name) => longer.indexOf(name));
  return isClear && !places.includes(-1) ? places : null;
}

/** The series that shows each source so far, if any. Those that have gone from among others are taken away. */
export function seriesFor(
  space: CChartSpace,
  sources: readonly SourceSeries[],
  known: readonly CSeriesBase[],
): (CSeriesBase | undefined)[] {
  const before = known.map((one) => one.getSeriesName());
  const now = sources.map(({ TxCache }) => textsOf(TxCache).filter(Boolean).join(' '));
  const [longer, shorter] = now.length > before.length ? [now, before] : [before, now];
  const places = knownIn(longer, shorter) ?? (now.length === before.length ? null : placesIn(longer, shorter));
  if (!places || !sources.length) return [...known];
  if (longer === now) return now.map((_, at) => known[places.indexOf(at)]);
  for (const [at, one] of known.entries()) if (!places.includes(at)) space.chart!.plotArea!.removeSeries(one);
  return places.map((at) => known[at]!);
}

/** Lets series follow each other as given: new ones come last, and may belong between others. */
export function orderSeries(all: readonly CSeriesBase[]): void {
  const orders = all.map(({ order }) => order ?? 0).sort((first, second) => first - second);
  const moved = all.filter((one, at) => (one.order ?? 0) !== orders[at]);
  for (const one of moved) one.setOrder(orders[all.indexOf(one)]!);
  for (const one of moved) {
    const chart = one.parent as CChartBase;
    chart.removeSeries(chart.series.indexOf(one));
    chart.addSerInOrder(one);
  }
}

/** Moves what single points have for themselves along with their names. */
export function followPoints(series: CSeriesBase, { Cat }: SourceSeries): void {
  const categories = series.getCategories();
  const before = categories?.getValues() ?? [];
  const now = textsOf(Cat);
  if (categories?.getLevels() || Cat?.lines || before.length === now.length || !before.length || !now.length) return;
  const hasGrown = now.length > before.length;
  const places = hasGrown ? placesIn(now, before) : placesIn(before, now);
  if (!places) return;
  const placeOf = (idx: number | null): number => (hasGrown ? (places[idx ?? 0] ?? -1) : places.indexOf(idx ?? 0));
  const follow = (part: { idx: number | null; setIdx(idx: number): void }, remove: () => void): void => {
    const place = placeOf(part.idx);
    if (place < 0) remove();
    else if (place !== part.idx) part.setIdx(place);
  };
  // Where each point has its colour, a new one among them takes the next: the others would have one twice.
  if (!hasGrown || series.dPt.length < before.length)
    for (const point of [...series.dPt].reverse())
      follow(point, () => series.removePart('dPt', series.dPt.indexOf(point)));
  const labels = series.dLbls;
  for (const label of [...(labels?.dLbl ?? [])].reverse())
    follow(label, () => labels!.removePart('dLbl', labels!.dLbl.indexOf(label)));
}
