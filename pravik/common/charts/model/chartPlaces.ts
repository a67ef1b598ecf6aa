import { methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CChartSpace } from './CChartSpace.ts';
import { LAYOUT_MODE_EDGE } from './constants.ts';

type Maybe<T> = T | null | undefined;

/** Places and sizes in a chart, as millimetres and as the shares of it that files hold. */
export const chartPlaces = methodsOf<CChartSpace>()({
  /**
   * Where an element of a size stands along one side of the chart: where it was put by hand, or at its own place. It never
   * leaves the chart.
   */
  calculatePosByLayout(
    place: number,
    mode: Maybe<number>,
    value: Maybe<number>,
    size: number,
    chartSize: number,
  ): number {
    if (!isRealNumber(value)) return place;
    const moved = mode === LAYOUT_MODE_EDGE ? chartSize * value : place + chartSize * value;
    return Math.max(0, Math.min(moved, chartSize - size));
  },

  /** The share that brings an element from its own place to another. */
  calculateLayoutByPos(own: number, mode: Maybe<number>, place: number, chartSize: number): number {
    return (mode === LAYOUT_MODE_EDGE ? place : place - own) / chartSize;
  },

  /** The size that a share gives an element: one that is told by its edge reaches up to that. */
  calculateSizeByLayout(place: number, chartSize: number, value: Maybe<number>, mode: Maybe<number>): number {
    if (!isRealNumber(value)) return -1;
    return mode === LAYOUT_MODE_EDGE ? chartSize * value - place : chartSize * value;
  },

  /** The share that gives an element a size. */
  calculateLayoutBySize(place: number, mode: Maybe<number>, chartSize: number, size: number): number {
    return (mode === LAYOUT_MODE_EDGE ? place + size : size) / chartSize;
  },

  /** Gives a legend whose size was set by hand the size that its names need now. */
  checkLegendLayoutSize(): void {
    const legend = this.chart?.legend;
    const layout = legend?.layout;
    if (!legend || !layout || (!isRealNumber(layout.w) && !isRealNumber(layout.h))) return;
    legend.setLayout(null);
    this.recalculate();
    const box = this.chartObj?.places.get(legend);
    if (box && isRealNumber(layout.w)) layout.setW(this.calculateLayoutBySize(box.x, layout.wMode, this.extX, box.w));
    if (box && isRealNumber(layout.h)) layout.setH(this.calculateLayoutBySize(box.y, layout.hMode, this.extY, box.h));
    legend.setLayout(layout);
    this.recalculate();
  },
});
