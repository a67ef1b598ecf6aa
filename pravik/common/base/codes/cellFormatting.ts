// The numbers of cell formatting in files and change logs. A number once used keeps its meaning for good: append, never
// renumber.

/** Which theme font the name of a cell font follows. */
export const EFontScheme = { fontschemeNone: 0, fontschemeMinor: 1, fontschemeMajor: 2 } as const;

export const EUnderline = {
  underlineDouble: 0,
  underlineDoubleAccounting: 1,
  underlineNone: 2,
  underlineSingle: 3,
  underlineSingleAccounting: 4,
} as const;
