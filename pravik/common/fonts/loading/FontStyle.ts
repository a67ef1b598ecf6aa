/** A style is the sum of 1 for bold and 2 for italic. */
export const FontStyle = {
  FontStyleRegular: 0,
  FontStyleBold: 1,
  FontStyleItalic: 2,
  FontStyleBoldItalic: 3,
} as const;
