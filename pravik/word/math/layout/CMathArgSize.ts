const smallest = -2;
const largest = 2;

/** Font sizes by the steps from the smallest to the largest. */
const factors = [0.55, 0.72, 1, 1.26, 1.58] as const;

/** By what the font size of an argument of a level differs from that of the equation. */
export const MatGetKoeffArgSize = (_fontSize: number, level: number): number =>
  factors[Math.max(smallest, Math.min(level, largest)) - smallest]!;

/** The size of an argument, in steps from that of the equation: negative ones are smaller. */
export class CMathArgSize {
  value = 0;

  constructor(value = 0) {
    this.SetValue(value);
  }

  SetValue(value: number): void {
    this.value = Math.max(smallest, Math.min(value, largest));
  }

  GetValue(): number {
    return this.value;
  }

  Copy(): CMathArgSize {
    return new CMathArgSize(this.value);
  }

  /** Takes the size of what holds the argument into account. */
  Merge(outer: CMathArgSize): void {
    this.SetValue(this.value + outer.value);
  }

  Increase(): void {
    this.SetValue(this.value + 1);
  }

  Decrease(): void {
    this.SetValue(this.value - 1);
  }

  Can_Increase(): boolean {
    return this.value < largest;
  }

  Can_SimpleIncrease(): boolean {
    return this.value < largest;
  }

  Can_Decrease(): boolean {
    return this.value > smallest;
  }
}
