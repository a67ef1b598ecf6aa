import type { SheetMetrics } from './SheetMetrics.ts';

const arrows: Readonly<Record<string, readonly [rows: number, onScreen: number] | undefined>> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

/** The rows and columns that a key leads on; nothing where it is no arrow. Arrows lead to where they point. */
export function arrowStep(
  key: string,
  metrics: Pick<SheetMetrics, 'isRightToLeft'> | null | undefined,
): readonly [rows: number, columns: number] | undefined {
  const arrow = arrows[key];
  return arrow?.[1] && metrics?.isRightToLeft ? [arrow[0], -arrow[1]] : arrow;
}
