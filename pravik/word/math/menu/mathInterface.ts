// The numbers by which the interface names what an equation's elements are, and what it wants of them.

export const c_oKweMathInterfaceType = {
  Common: 0,
  Fraction: 1,
  Script: 2,
  Radical: 3,
  LargeOperator: 4,
  Delimiter: 5,
  Function: 6,
  Accent: 7,
  BorderBox: 8,
  Bar: 9,
  Box: 10,
  Limit: 11,
  GroupChar: 12,
  Matrix: 13,
  EqArray: 14,
  Phantom: 15,
} as const;

/** What can be asked of an argument, as bits. */
export const c_oMathMenuAction = {
  None: 0,
  IncreaseArgumentSize: 1,
  DecreaseArgumentSize: 2,
  InsertForcedBreak: 4,
  DeleteForcedBreak: 8,
  // Of a matrix, or of rows of equations: behind the cell with the cursor, or with all cells beside it.
  InsertMatrixRow: 16,
  InsertMatrixColumn: 32,
  DeleteMatrixRow: 64,
  DeleteMatrixColumn: 128,
  /** Puts what stands inside brackets in their place. */
  RemoveBrackets: 256,
  // Of brackets: behind the argument with the cursor, or that one.
  InsertArgument: 512,
  DeleteArgument: 1024,
} as const;

export const c_oKweMathInterfaceFraction = { Bar: 0, Skewed: 1, Linear: 2, NoBar: 3 } as const;
export const c_oKweMathInterfaceScript = { None: 0, Sup: 1, Sub: 2, SubSup: 3, PreSubSup: 4 } as const;
export const c_oKweMathInterfaceNaryLimitLocation = { UndOvr: 0, SubSup: 1 } as const;
export const c_oKweMathInterfaceGroupCharPos = { None: 0, Top: 1, Bottom: 2 } as const;
export const c_oKweMathInterfaceBarPos = { Top: 0, Bottom: 1 } as const;
export const c_oKweMathInterfaceLimitPos = { None: 0, Top: 1, Bottom: 2 } as const;
export const c_oKweMathInterfaceMatrixMatrixAlign = { Top: 0, Center: 1, Bottom: 2 } as const;
export const c_oKweMathInterfaceMatrixColumnAlign = { Left: 0, Center: 1, Right: 2 } as const;
export const c_oKweMathInterfaceMatrixRowRule = {
  Single: 0,
  OneAndHalf: 1,
  Double: 2,
  Exactly: 3,
  Multiple: 4,
} as const;
export const c_oKweMathInterfaceMatrixColumnRule = c_oKweMathInterfaceMatrixRowRule;
export const c_oKweMathInterfaceEqArrayAlign = { Top: 0, Center: 1, Bottom: 2 } as const;
export const c_oKweMathInterfaceEqArrayLineRule = c_oKweMathInterfaceMatrixRowRule;
export const c_oKweMathInterfaceSettingsBrkBin = { BreakBefore: 0, BreakAfter: 1 } as const;
export const c_oKweMathInterfaceSettingsAlign = { Left: 0, Center: 1, Right: 2, Justify: 3 } as const;
