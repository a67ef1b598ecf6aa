import type { CAxis, Limit } from '../model/extendedSeries.ts';
import { ChartAxis } from './ChartAxis.ts';
import type { Range } from './valueScaling.ts';

const limitOf = (limit: Limit | null | undefined): number | null => (typeof limit === 'number' ? limit : null);
const percent = 100;

/** An axis of an extended chart: it is told its range, or the names along it. */
export class ExtendedAxis extends ChartAxis {
  private readonly data: Range | readonly string[];

  constructor(axis: CAxis, isHorizontal: boolean, data: Range | readonly string[]) {
    super(axis, [], isHorizontal, !Array.isArray(data));
    this.data = data;
  }

  protected override userLimit(name: 'min' | 'max'): number | null {
    return limitOf((this.axis as CAxis).valScaling?.[name]);
  }
  protected override get majorUnit(): number | null {
    return limitOf((this.axis as CAxis).valScaling?.majorUnit);
  }
  protected override dataRange(): Range {
    return this.data as Range;
  }
  protected override listCategories(): void {
    const names = this.data as readonly string[];
    this.count = names.length;
    this.marks = names.map((text, value) => ({ value, text }));
    this.range = { min: -0.5, max: Math.max(0.5, this.count - 0.5) };
  }

  override get isLabelled(): boolean {
    return !this.axis.bDelete && (this.axis as CAxis).tickLabels === true;
  }

  override get isLabelledLow(): boolean {
    return !this.isValues;
  }

  /** The width of a column: the gap is given in parts of it. */
  get columnWidth(): number {
    const gap = limitOf((this.axis as CAxis).catScaling?.gapWidth) ?? 0.5;
    return this.slot / (1 + Math.max(0, gap > 5 ? gap / percent : gap));
  }
}

/** The axis of the line that adds up the columns: from nothing to the whole. */
export class ShareAxis extends ExtendedAxis {
  constructor(axis: CAxis) {
    super(axis, false, { min: 0, max: percent });
  }
  protected override get isPercent(): boolean {
    return true;
  }
  protected override userLimit(name: 'min' | 'max'): number | null {
    const limit = super.userLimit(name);
    return limit === null ? null : limit * percent;
  }
  override get crossAx(): null {
    return null;
  }
}
