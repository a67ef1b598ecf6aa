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
  'pptx, letter': [
    'notesSlide: a:p/a:pPr/a:lnSpc/a:spcPct@val',
    'notesSlide: a:r/a:rPr/a:hlinkMouseOver@r:id',
    'notesSlide: a:r/a:rPr/a:latin@charset',
    'notesSlide: a:r/a:rPr/a:latin@panose',
    'notesSlide: a:r/a:rPr/a:latin@pitchFamily',
    'notesSlide: a:r/a:rPr@u',
    'notesSlide: part slide',
    'slide: a:p/a:pPr/a:lnSpc/a:spcPct@val',
    'slide: a:r/a:rPr/a:hlinkMouseOver@r:id',
    'slide: a:r/a:rPr/a:latin@charset',
    'slide: a:r/a:rPr/a:latin@panose',
    'slide: a:r/a:rPr/a:latin@pitchFamily',
    'slide: a:r/a:rPr@u',
    'slide: p:sp',
    'slide: part slide',
  ],
  'xlsx, letter': [
    'worksheet: c/is/phoneticPr',
    'worksheet: c/is/r/rPr/family',
    'worksheet: font/color@indexed',
    'worksheet: row@thickBot',
  ],
  'docx, bold': ['document: w:r/w:rPr/w:lang'],
  'pptx, paste': ['slide: p:sp/p:nvSpPr/p:cNvPr@id'],
  'docx, row': ['document: w:tr/w:trPr'],
};
