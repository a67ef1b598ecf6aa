/**
 * What the small files of the test still lose, by kind of file and edit. The list only grows shorter: the test tells when
 * something is no longer lost.
 */
export const knownLosses: Readonly<Record<string, readonly string[]>> = {
  'xlsx, letter': [
    'worksheet: c/is/phoneticPr',
    'worksheet: c/is/r/rPr/family',
    'worksheet: font/color@indexed',
    'worksheet: row@thickBot',
  ],
  'pptx, paste': ['slide: p:sp/p:nvSpPr/p:cNvPr@id'],
};
