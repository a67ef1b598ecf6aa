// The formats that the converter reads or writes, by the number that stands for them in its parameters. The hundreds
// tell the kind of document.

export const FORMAT = {
  docx: 101,
  doc: 102,
  odt: 103,
  rtf: 104,
  txt: 105,
  html: 106,
  /** A web page that is called a text document. */
  docpage: 107,
  /** The binary in which the text-document editor opens a file. */
  docy: 190,
  xlsx: 201,
  xls: 202,
  ods: 203,
  csv: 204,
  /** A web page that is called a workbook: its tables are meant. */
  xlspage: 205,
  /** A workbook as one text of plain XML. */
  xmlbook: 206,
  /** The binary in which the spreadsheet editor opens a file. */
  xlsy: 290,
  pptx: 301,
  ppt: 302,
  odp: 303,
  /** The binary in which the presentation editor opens a file. */
  ppty: 390,
  pdf: 401,
} as const;

export type FormatCode = (typeof FORMAT)[keyof typeof FORMAT];

/** The editor for a kind of document. */
export type DocumentType = 'word' | 'cell' | 'slide';

const documentTypes: readonly (DocumentType | undefined)[] = [undefined, 'word', 'cell', 'slide'];

/** The extensions of files that may hold macros of other programs, and are else of the format behind. */
const macroFiles: Readonly<Record<string, FormatCode | undefined>> = {
  docm: FORMAT.docx,
  xlsm: FORMAT.xlsx,
  pptm: FORMAT.pptx,
};

/** Whether a file of this name or extension may hold macros of other programs. */
export const isMacroFile = (name: string): boolean => /(^|\.)(doc|xls|ppt)m$/i.test(name);

/** The format that a file extension (without its dot, in any case) names. */
export function formatOfExtension(extension: string): FormatCode | undefined {
  const key = extension.toLowerCase();
  return Object.hasOwn(FORMAT, key) ? FORMAT[key as keyof typeof FORMAT] : macroFiles[key];
}

/** The editor that opens a format; undefined for one that none opens. */
export function documentTypeOf(format: number): DocumentType | undefined {
  return documentTypes[Math.floor(format / 100)];
}

/** The binary in which each editor opens a document. */
export const editorFormats: Record<DocumentType, FormatCode> = {
  word: FORMAT.docy,
  cell: FORMAT.xlsy,
  slide: FORMAT.ppty,
};
