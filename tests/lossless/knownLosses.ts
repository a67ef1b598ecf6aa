/**
 * What the small files of the test still lose, by kind of file and edit. The list only grows shorter: the test tells when
 * something is no longer lost.
 */
export const knownLosses: Readonly<Record<string, readonly string[]>> = {
  'docx, letter': [
    'document: w:abstractNum/w:tmpl',
    'document: w:p/w:hyperlink@w:history',
    'document: w:r/w:br@w:clear',
    'document: w:r/w:br@w:type',
    'document: w:r/w:ptab',
    'document: w:r/w:rPr/w:lang',
    'document: w:sdt',
    'styles: w:styles/w:latentStyles',
  ],
  'pptx, letter': ['slide: p:sp'],
  'xlsx, letter': [
    'worksheet: c/is/phoneticPr',
    'worksheet: c/is/r/rPr/family',
    'worksheet: font/color@indexed',
    'worksheet: row@thickBot',
  ],
  'pptx, paste': ['slide: p:sp/p:nvSpPr/p:cNvPr@id'],
  'docx, row': ['document: w:tr/w:trPr'],
};
