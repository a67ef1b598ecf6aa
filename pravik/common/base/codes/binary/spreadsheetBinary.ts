import { numbered } from './numbered.ts';

// The binary of a spreadsheet: its tables, and the cells of its sheets. What the tables hold has files of its own:
// `spreadsheetStyles.ts`, `spreadsheetWorkbook.ts`, `spreadsheetSheet.ts`, `spreadsheetFilters.ts`, `spreadsheetRules.ts`
// and `spreadsheetPivots.ts`.
//
// Framing is that of text documents (`documentBinary.ts`): an item is a type byte, a 32-bit length and the value; a
// property item is a type byte, a byte that tells the length (`c_oSerPropLenType`) and the value. Texts are UTF-16.
//
// The main table is a list whose items are the tables: a 32-bit length, then for each table its type, its length and its
// items. They stand there in any order: a reader notes where each begins, and reads them in the order that it needs (the
// theme, the persons, the shared strings, the styles, the workbook, the sheets).

export const SpreadsheetTable = numbered(
  'Other',
  'Persons',
  'SharedStrings',
  'Styles',
  'Workbook',
  'Worksheets',
  // May be missing: whoever calculates finds the order anew.
  'CalcChain',
  // Parts of the file that the editor keeps without reading them: items of `c_oSerPackagePart`, as in text documents.
  'PackageParts',
  // What the workbook says about itself: the records that presentations have in tables of the same names.
  'Core',
  'App',
  'CustomProperties',
);

/** Strings by their place. `RPr` is a font: properties of `c_oSerFontTypes`. */
export const c_oSerSharedStringTypes = numbered('Si', 'Run', 'RPr', 'Text');

/** The theme: a record of drawings of type 0. */
export const c_oSer_OtherType = numbered('Theme');

export const c_oSer_Person = numbered('person', 'id', 'userId', 'providerId', 'displayName');

/** `CalcChainItem` holds properties. */
export const c_oSer_CalcChainType = numbered(
  'CalcChainItem',
  'Array',
  'SheetId',
  'DependencyLevel',
  'Ref',
  'ChildChain',
  'NewThread',
);

/**
 * The records of a sheet's cells: a type and a size in groups of 7 bits, lowest first, then the body.
 *
 * The stream of a sheet is `rt_BEGIN_SHEET_DATA` (empty), then for each row its header and its cells, and
 * `rt_END_SHEET_DATA` (empty). It lies where `XlsbPos` of the sheet says: a place counted from the first byte of what the
 * binary's reader stands in, the envelope's header included where the bytes follow it as they are.
 *
 * A row header has 17 bytes: the row's index from 0 on (32 bits), the place of its format (32), its height in twentieths
 * of a point (16), 0 (8), flags (8: bits 0 to 2 the outline level, 8 collapsed, 16 hidden, 32 a height of its own, 64 a
 * format of its own), 0 (8) and 0 (32).
 *
 * A cell begins with its column from 0 on (32 bits) and the place of its format in `CellXfs` (32). Then comes the value:
 *
 * - `rt_CELL_BLANK`: nothing;
 * - `rt_CELL_REAL`, `rt_FMLA_NUM`: a double;
 * - `rt_CELL_BOOL`, `rt_FMLA_BOOL`: a byte;
 * - `rt_CELL_ERROR`, `rt_FMLA_ERROR`: a byte, of `CellError`;
 * - `rt_CELL_ISST`: the place of a shared string (32 bits);
 * - `rt_CELL_ST`, `rt_FMLA_STRING`: a text behind its 32-bit length in bytes.
 *
 * Cells with a formula go on with 16 bits of flags (2: calculated at every change) and two 32-bit zeros. What then follows
 * within the size of any record is an extension: 16 bits of `CellFlags`, and what they announce, in their order.
 */
export const XLSB = {
  rt_ROW_HDR: 0,
  rt_CELL_BLANK: 1,
  // A number in 30 bits. No writer here makes it.
  rt_CELL_RK: 2,
  rt_CELL_ERROR: 3,
  rt_CELL_BOOL: 4,
  rt_CELL_REAL: 5,
  rt_CELL_ST: 6,
  rt_CELL_ISST: 7,
  rt_FMLA_STRING: 8,
  rt_FMLA_NUM: 9,
  rt_FMLA_BOOL: 10,
  rt_FMLA_ERROR: 11,
  rt_BEGIN_SHEET_DATA: 145,
  rt_END_SHEET_DATA: 146,
} as const;

/** The kind of a formula: the lowest two bits of `CellFlags`. */
export const ECellFormulaType = {
  cellformulatypeNormal: 0,
  cellformulatypeArray: 1,
  cellformulatypeDataTable: 2,
  cellformulatypeShared: 3,
} as const;

/**
 * The extension of a cell record. Behind the flags stand, as far as they are set: the texts `Formula`, `R1`, `R2` and
 * `Ref`, each behind its 32-bit length in bytes, then 32 bits each for `Si`, `CellMetadata` and `ValueMetadata`.
 */
export const CellFlags = {
  Kind: 3,
  /** The formula's text, empty for the further cells of a shared formula. It stands there with every formula. */
  Formula: 4,
  Aca: 8,
  Bx: 16,
  Del1: 32,
  Del2: 64,
  Dt2D: 128,
  Dtr: 256,
  R1: 512,
  R2: 1024,
  Ref: 2048,
  /** The number of the shared formula in its sheet. */
  Si: 4096,
  /** Places, counted from 1 on, among the metadata of the workbook. Each is 0 where the cell has only the other. */
  Metadata: 8192,
  /** Nothing was calculated yet: the record's number is no value. */
  NoValue: 16_384,
} as const;

/** Errors in cells. The words are those of formulas and files. */
export const CellError: Readonly<Record<string, number>> = {
  '#NULL!': 0x00,
  '#DIV/0!': 0x07,
  '#VALUE!': 0x0f,
  '#REF!': 0x17,
  '#NAME?': 0x1d,
  '#NUM!': 0x24,
  '#N/A': 0x2a,
  '#GETTING_DATA': 0x2b,
  '#SPILL!': 0x2c,
  '#CONNECT!': 0x2d,
  '#BLOCKED!': 0x2e,
  '#UNKNOWN!': 0x2f,
  '#FIELD!': 0x30,
  '#CALC!': 0x31,
  '#BUSY!': 0x32,
  '#EXTERNAL!': 0x33,
  '#PYTHON!': 0x34,
  '#TIMEOUT!': 0x35,
  '#UNSUPPORTED_FUNCTION!': 0x36,
};

// Rows and cells as items: the other form, which readers take and no writer here makes.

/** Properties; `Cells` holds `Cell` items. */
export const c_oSerRowTypes = numbered(
  'Row',
  'Style',
  'Height',
  'Hidden',
  'Cells',
  'Cell',
  'CustomHeight',
  'OutLevel',
  'Collapsed',
);
/** The value is a double, the place of a shared string, a text, or a byte, as the type says. */
export const c_oSerCellTypes = numbered('Ref', 'Style', 'Type', 'Value', 'Formula', 'ValueText', 'CellMetadata');
export const ECellTypeType = numbered(
  'celltypeBool',
  'celltypeDate',
  'celltypeError',
  'celltypeInlineStr',
  'celltypeNumber',
  'celltypeSharedString',
  'celltypeStr',
);
export const c_oSerFormulaTypes = numbered(
  'Aca',
  'Bx',
  'Ca',
  'Del1',
  'Del2',
  'Dt2D',
  'Dtr',
  'R1',
  'R2',
  'Ref',
  'Si',
  'T',
  'Text',
);
