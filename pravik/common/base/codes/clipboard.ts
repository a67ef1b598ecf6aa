/** What the clipboard holds, as bits that can be asked for together. */
export const c_oKweClipboardDataFormat = {
  Text: 1,
  Html: 2,
  /** The editors' own data. */
  Internal: 4,
  /** The parsed body of HTML that is being pasted. */
  HtmlElement: 8,
  /** A picture in PNG form. */
  Image: 16,
} as const;

/** The application that wrote pasted HTML. */
export const c_oClipboardPastedFrom = { Word: 0, Excel: 1, PowerPoint: 2 } as const;
export type PastedFrom = (typeof c_oClipboardPastedFrom)[keyof typeof c_oClipboardPastedFrom];

export { c_oSpecialPasteProps, type SpecialPasteOption } from './specialPaste.ts';

/** The type under which copy events carry the editors' own data, and the sign that it is theirs. */
export const internalType = 'text/x-custom';
export const internalPrefix = 'kwe_internalData2;';

/** What the editors' own data begins with, by the editor that wrote it. */
export const markers = {
  presentation: 'pptData;',
  word: 'docData;',
  excel: 'xslData;',
  pdf: 'pdfData;',
} as const;
