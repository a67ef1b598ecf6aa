/** How many significant digits a number shows and is compared by. */
export const gc_nMaxDigCount = 15;
/** How many places "General" takes in a wide cell and on a chart, the decimal point among them. */
export const gc_nMaxDigCountView = 11;
/** 10 to the power of `gc_nMaxDigCount`: the mantissa that rounding can reach. */
export const gc_nMaxMantissa = 1e15;

/** The separators as number format codes write them, whatever the culture shows. */
export const gc_sFormatDecimalPoint = '.';
export const gc_sFormatThousandSeparator = ',';

export const SignType = { Negative: -1, Null: 0, Positive: 1 } as const;
export type SignType = (typeof SignType)[keyof typeof SignType];

/** The kinds of a value that is formatted. */
export const CellValueType = { Number: 0, String: 1, Bool: 2, Error: 3 } as const;
export type CellValueType = (typeof CellValueType)[keyof typeof CellValueType];

/** The dialects of format codes. */
export const NumFormatType = { Excel: 1, WordFieldDate: 2, WordFieldNumeric: 3, PDFFormDate: 4 } as const;
export type NumFormatType = (typeof NumFormatType)[keyof typeof NumFormatType];

/** The categories of formats, as the interface lists them. */
export const c_oKweNumFormatType = {
  General: 0,
  Custom: 1,
  Text: 2,
  Number: 3,
  Percent: 4,
  Scientific: 5,
  Fraction: 6,
  Currency: 7,
  Accounting: 8,
  Date: 9,
  Time: 10,
  LongDate: 11,
} as const;
export type c_oKweNumFormatType = (typeof c_oKweNumFormatType)[keyof typeof c_oKweNumFormatType];
