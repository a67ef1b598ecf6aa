import type { Filling } from '../results.ts';
import { errorOf, FormulaError, type Matrix, type Scalar } from '../values.ts';

// What the page and its helper tell each other about formulas that take long.

export interface FormulaTask {
  readonly id: number;
  /** The place of the sheet. */
  readonly sheet: number;
  readonly row: number;
  readonly col: number;
  readonly formula: string;
  readonly filling: Filling;
}

/** The workbook as it is now, and its formulas that are to be worked out. */
export interface FormulaTasks {
  readonly workbook: Uint8Array<ArrayBuffer>;
  readonly culture: readonly [LCID: number, decimalSeparator: string, groupSeparator: string, currency: string];
  readonly tasks: readonly FormulaTask[];
}

/** An error lies in an object of its own: classes don't go through messages. */
export type SentScalar = Exclude<Scalar, FormulaError> | { readonly error: string };

/** Null: nobody here can work the formula out. */
export interface FormulaAnswer {
  readonly id: number;
  readonly values: readonly (readonly SentScalar[])[] | null;
}

export const toSent = (values: Matrix): readonly (readonly SentScalar[])[] =>
  values.map((row) => row.map((value) => (value instanceof FormulaError ? { error: value.text } : value)));

export const fromSent = (values: readonly (readonly SentScalar[])[]): Matrix =>
  values.map((row) => row.map((value) => (typeof value === 'object' && value !== null ? errorOf(value.error) : value)));
