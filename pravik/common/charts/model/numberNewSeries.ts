import type { CSeriesBase } from './series.ts';

/** Gives a new series of a chart the first number that is free, and the last place. */
export function numberNewSeries(added: CSeriesBase, all: readonly CSeriesBase[]): void {
  const indexes = all.map(({ idx }) => idx ?? 0);
  let free = 0;
  if (indexes[0] === 0) {
    const gap = indexes.findIndex((index, at) => at + 1 < indexes.length && indexes[at + 1]! - index > 1);
    free = indexes[gap < 0 ? indexes.length - 1 : gap]! + 1;
  }
  added.setIdx(free);
  added.setOrder(Math.max(-1, ...all.map(({ order }) => order ?? 0)) + 1);
}
