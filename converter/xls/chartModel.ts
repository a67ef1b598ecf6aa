import type { ChartText } from './chartAxes.ts';
import type { Look } from './chartLooks.ts';

// What a chart consists of, besides its scales.

export type ChartKind =
  'bar' | 'line' | 'area' | 'pie' | 'ofPie' | 'doughnut' | 'scatter' | 'bubble' | 'radar' | 'surface';

/** Where values come from, and what they were last. */
export interface Source {
  formula?: string | undefined;
  format?: string | undefined;
  /** The format is that of the chart, and not that of the cells. */
  hasOwnFormat?: boolean;
  /** The cells hold numbers or dates, even where the chart has noted none. */
  areNumbers?: boolean;
  cache: Map<number, string | number>;
}
export interface Trend {
  kind: number;
  order: number;
  forward: number;
  backward: number;
  /** Where the line meets the scale of the values, if somebody chose that. */
  crossing: number | undefined;
  hasFormula: boolean;
  hasFit: boolean;
  name: string;
  look: Look;
}
export interface ErrorBars {
  isAcross: boolean;
  isDown: boolean;
  kind: number;
  hasEnds: boolean;
  amount: number;
  values: Source;
  look: Look;
}
/** What stands beside a point, or beside all of a series. */
export interface LabelText extends ChartText {
  place: number;
  shown: number;
  hasKey: boolean;
  /** The program made the words. */
  isAutomatic: boolean;
  isDeleted: boolean;
}
export interface Series {
  name: Source;
  values: Source;
  categories: Source;
  sizes: Source;
  /** How many values it has. */
  count: number;
  group: number;
  look: Look;
  points: Map<number, Look>;
  /** By their points; -1 for those of the whole series. */
  labels: Map<number, LabelText>;
  trends: Trend[];
  errors: ErrorBars[];
  /** Where the series only says more of another one: its number, from 1 on. */
  parent?: number;
}
export interface Group {
  kind: ChartKind;
  isSecondary: boolean;
  isLying?: boolean;
  isStacked?: boolean;
  isWhole?: boolean;
  isFilled?: boolean;
  isVaried?: boolean;
  gap?: number;
  overlap?: number;
  /** Where the first piece begins, and how large the hole is. */
  start?: number;
  hole?: number;
  /** How a smaller plot is split off. */
  split?: { isBars: boolean; kind: number | undefined; place: number; size: number; gap: number };
  bubbles?: { scale: number; isByWidth: boolean; hasNegative: boolean };
  /** What holds for series that say nothing of it. */
  look: Look;
  /** Lines from points to the scale, between the highest and the lowest, and between bars. */
  lines: Map<number, Look>;
  upAndDown?: { gap: number; looks: Look[] };
}
/** From where a chart with depth is seen. */
export interface Depth {
  turn: number;
  rise: number;
  perspective: number | undefined;
  height: number | undefined;
  depth: number;
  gap: number;
  standsInRows: boolean;
}
