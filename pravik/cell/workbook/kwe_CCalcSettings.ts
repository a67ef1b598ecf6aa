import type { CCalcPr } from './CCalcPr.ts';
import type { Workbook } from './Workbook.ts';

export const mostIterations = 32_767;
const usual = { isIterative: false, maxIterations: 100, maxChange: 0.001 } as const;

/** What people choose for formulas that go round in circles. */
export class kwe_CCalcSettings {
  private isIterative: boolean = usual.isIterative;
  private maxIterations: number = usual.maxIterations;
  private maxChange: number = usual.maxChange;

  kwe_getIterativeCalc(): boolean {
    return this.isIterative;
  }
  kwe_setIterativeCalc(value: boolean): void {
    this.isIterative = value;
  }
  kwe_getMaxIterations(): number {
    return this.maxIterations;
  }
  kwe_setMaxIterations(value: number): void {
    this.maxIterations = value;
  }
  kwe_getMaxChange(): number {
    return this.maxChange;
  }
  kwe_setMaxChange(value: number): void {
    this.maxChange = value;
  }

  /** Takes over what the workbook says; the rest stays as it is. */
  kwe_initSettings({ calcPr }: Workbook): void {
    this.isIterative = calcPr.iterate ?? this.isIterative;
    this.maxIterations = Math.min(mostIterations, calcPr.iterateCount ?? this.maxIterations);
    this.maxChange = calcPr.iterateDelta ?? this.maxChange;
  }

  /** Whether a workbook says the same. One that says nothing has the usual settings. */
  kwe_isEqual({ iterate, iterateCount, iterateDelta }: CCalcPr): boolean {
    const { isIterative, maxIterations, maxChange } = this;
    const isAbsent = iterate === null && iterateCount === null && iterateDelta === null;
    const other = isAbsent ? usual : { isIterative: iterate, maxIterations: iterateCount, maxChange: iterateDelta };
    return isIterative === other.isIterative && maxIterations === other.maxIterations && maxChange === other.maxChange;
  }
}
