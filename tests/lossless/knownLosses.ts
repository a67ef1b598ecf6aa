/**
 * What the small files of the test still lose, by kind of file and edit. The list only grows shorter: the test tells when
 * something is no longer lost.
 */
export const knownLosses: Readonly<Record<string, readonly string[]>> = {
  'pptx, paste': ['slide: p:sp/p:nvSpPr/p:cNvPr@id'],
};
