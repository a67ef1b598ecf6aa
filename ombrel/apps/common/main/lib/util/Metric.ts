import { mmPerPoint } from '#pravik/common/base/units.ts';
import { texts } from './Locale.ts';

const t = texts('Common.Utils.Metric', { txtCm: 'cm', txtPt: 'pt', txtInch: '"' });

/** The units in which lengths are shown and typed. Everything else holds millimetres. */
const c_MetricUnits = { cm: 0, pt: 1, inch: 2 } as const;
export type MetricUnit = (typeof c_MetricUnits)[keyof typeof c_MetricUnits];

const mmPerUnit: Record<MetricUnit, number> = {
  [c_MetricUnits.cm]: 10,
  [c_MetricUnits.pt]: mmPerPoint,
  [c_MetricUnits.inch]: 25.4,
};
const decimals: Record<MetricUnit, number> = { [c_MetricUnits.cm]: 4, [c_MetricUnits.pt]: 3, [c_MetricUnits.inch]: 3 };
/** Texts hold whole twips: a length in centimetres is off by half of one at most. Points and inches show none of it. */
const halfTwip = 25.4 / 1440 / 2;
/** People type such steps of a centimetre. */
const stepsPerCm = 200;

/** The length that was typed, for one that was stored. */
function typedLength(centimetres: number): number {
  const typed = Math.round(centimetres * stepsPerCm) / stepsPerCm;
  return Math.abs(typed - centimetres) * mmPerUnit[c_MetricUnits.cm] <= halfTwip ? typed : centimetres;
}

export const Metric = {
  c_MetricUnits,
  /** How the units are written behind a number. */
  get txtCm(): string {
    return t.txtCm;
  },
  get txtPt(): string {
    return t.txtPt;
  },
  get txtInch(): string {
    return t.txtInch;
  },
  currentMetric: c_MetricUnits.pt as MetricUnit,
  defaultMetric: c_MetricUnits.cm as MetricUnit,

  setCurrentMetric(unit: MetricUnit): void {
    this.currentMetric = unit;
  },

  getCurrentMetric(): MetricUnit {
    return this.currentMetric;
  },

  setDefaultMetric(unit: MetricUnit): void {
    this.defaultMetric = unit;
  },

  getDefaultMetric(): MetricUnit {
    return this.defaultMetric;
  },

  getCurrentMetricName(): string {
    return this.getMetricName(this.currentMetric);
  },

  getMetricName(unit: MetricUnit = c_MetricUnits.cm): string {
    return [this.txtCm, this.txtPt, this.txtInch][unit]!;
  },

  /** An unset length stays unset. */
  fnRecalcToMM<T extends number | null | undefined>(value: T): T {
    return typeof value === 'number' ? ((value * mmPerUnit[this.currentMetric]) as T) : value;
  },

  fnRecalcFromMM(millimetres: number): number {
    const length = millimetres / mmPerUnit[this.currentMetric];
    const shown = this.currentMetric === c_MetricUnits.cm ? typedLength(length) : length;
    return Number(shown.toFixed(decimals[this.currentMetric]));
  },
};
