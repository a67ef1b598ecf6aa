/*
 * Turns a spreadsheet's binary into text that tests can compare. Nested shapes describe the lists:
 * an enum that names the items, their framing, the shapes of inner lists, and the names of items
 * that hold strings. dumpSpreadsheet hands the outermost shape to dumpTables. Cells are not lists
 * but a run of records, so dumpCells takes another path: it finds their offset through the lists
 * and then reads record after record.
 */
import * as B from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import * as F from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import * as W from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import * as S from '#pravik/common/base/codes/binary/spreadsheetStyles.ts';
import * as T from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { dumpTables, type Shape, shape } from '../../binary/testing/dumpItems.ts';

// The lists of a spreadsheet's binary, and the records of its cells.

const color = shape(S.c_oSer_ColorObjectType, properties);
const font = shape(S.c_oSerFontTypes, properties, { Color: color }, ['RFont']);
const side = shape(S.c_oSerBorderPropTypes, properties, { Color: color });
/**
 * Names in the enum are taken for sides unless they begin with Diagonal and go on. The dot in the
 * pattern matters: Diagonal itself is kept as a side with a colour, while a name such as
 * DiagonalUp is left out.
 */
const border = shape(
  S.c_oSerBorderTypes,
  items,
  Object.fromEntries(
    Object.keys(S.c_oSerBorderTypes).flatMap((name) => (/^Diagonal./.test(name) ? [] : [[name, side]])),
  ),
);
const fillColors = { PatternFgColor: color, PatternBgColor: color };
const fill = shape(S.c_oSerFillTypes, items, { Pattern: shape(S.c_oSerFillTypes, items, fillColors) });
/**
 * Keys of inner shapes have to match the enum's names letter for letter, Aligment included.
 */
const format = shape(S.c_oSerXfsTypes, properties, {
  Aligment: shape(S.c_oSerAligmentTypes, properties),
  Protection: shape(S.c_oSerProtectionTypes, properties),
});
const numberFormat = shape(S.c_oSerNumFmtTypes, properties, {}, ['FormatCode']);
const dxf = shape(S.c_oSer_Dxf, items, { Font: font, Fill: fill, Border: border, NumFmt: numberFormat });
/**
 * Holder and entry are numbered by the same enum, so one helper builds the holders: Fonts leads to
 * a list in which Font leads to the font's shape.
 */
const all = (name: string, entry: Shape): Shape => shape(S.c_oSerStylesTypes, items, { [name]: entry });
const styles = shape(S.c_oSerStylesTypes, items, {
  Borders: all('Border', border),
  Fills: all('Fill', fill),
  Fonts: all('Font', font),
  NumFmts: all('NumFmt', numberFormat),
  CellStyleXfs: all('Xfs', format),
  CellXfs: all('Xfs', format),
  CellStyles: all('CellStyle', shape(S.c_oSer_CellStyle, items, {}, ['Name'])),
  Dxfs: all('Dxf', dxf),
});

const names = shape(T.c_oSerDefinedNameTypes, items, {}, ['Name', 'Ref', 'Comment']);
const workbook = shape(T.c_oSerWorkbookTypes, items, {
  WorkbookPr: shape(T.c_oSerWorkbookPrTypes, properties, {}, ['CodeName']),
  WorkbookView: shape(T.c_oSerWorkbookViewTypes, properties),
  DefinedNames: shape(T.c_oSerWorkbookTypes, items, { DefinedName: names }),
});

/**
 * Two enums take turns with the depth: FilterColumns and FilterColumn are numbered by
 * c_oSer_AutoFilter, Filters and Filter by c_oSer_FilterColumn, and the value lies one level
 * deeper.
 */
const autoFilter: Shape = shape(
  F.c_oSer_AutoFilter,
  items,
  {
    FilterColumns: shape(F.c_oSer_AutoFilter, items, {
      FilterColumn: shape(F.c_oSer_FilterColumn, items, {
        Filters: shape(F.c_oSer_FilterColumn, items, { Filter: shape(F.c_oSer_Filter, properties, {}, ['Val']) }),
      }),
    }),
  },
  ['Ref'],
);
const pane = shape(W.c_oSer_Pane, items, {}, ['State', 'TopLeftCell']);
const selection = shape(W.c_oSer_Selection, items, {}, ['ActiveCell', 'Sqref']);
/**
 * SheetData gets no inner shapes: what it leads to are records, which dumpCells shows.
 */
const worksheet = shape(
  W.c_oSerWorksheetsTypes,
  items,
  {
    WorksheetProp: shape(W.c_oSerWorksheetPropTypes, properties, {}, ['Name', 'Ref']),
    Cols: shape(W.c_oSerWorksheetsTypes, items, { Col: shape(W.c_oSerWorksheetColTypes, properties) }),
    SheetViews: shape(W.c_oSerWorksheetsTypes, items, {
      SheetView: shape(W.c_oSer_SheetView, items, { Pane: pane, Selection: selection }, ['TopLeftCell']),
    }),
    MergeCells: shape(W.c_oSerWorksheetsTypes, items, {}, ['MergeCell']),
    Hyperlinks: shape(W.c_oSerWorksheetsTypes, items, {
      Hyperlink: shape(W.c_oSerHyperlinkTypes, items, {}, Object.keys(W.c_oSerHyperlinkTypes)),
    }),
    AutoFilter: autoFilter,
    SheetData: shape(W.c_oSerWorksheetsTypes, items),
  },
  ['Picture'],
);

/**
 * Runs are strings again, so the shape contains itself. The arrow function puts off the lookup;
 * naming the constant directly would throw, as it has no value yet at that point.
 */
const string = shape(B.c_oSerSharedStringTypes, items, { Run: () => string, RPr: font }, ['Text']);
const main = shape(B.SpreadsheetTable, items, {
  Styles: styles,
  Workbook: workbook,
  Worksheets: shape(W.c_oSerWorksheetsTypes, items, { Worksheet: worksheet }),
  SharedStrings: shape(B.c_oSerSharedStringTypes, items, { Si: string }),
});

export const dumpSpreadsheet = (bytes: Uint8Array, ...tables: readonly (keyof typeof B.SpreadsheetTable)[]): string =>
  dumpTables('XLSY', bytes, main, tables);

/** Where the records of the first sheet with cells begin. */
function findCells(stream: FT_Stream2): number {
  // Zero doubles as "not found yet", which the assignment below relies on.
  let place = 0;
  items.read(stream, stream.GetLong(), (table, length) => {
    // Returning early leaves the content unread, so the walk depends on items.read stepping to the
    // next item by the given length.
    if (table !== B.SpreadsheetTable.Worksheets) return;
    items.read(stream, length, (_sheet, sheetLength) =>
      items.read(stream, sheetLength, (item, size) => {
        if (item !== W.c_oSerWorksheetsTypes.SheetData) return;
        items.read(stream, size, () => {
          // The item holds an offset, not the records. With offsets 0, 4200 and 9000 the result is
          // 4200: zero does not count, and the last one is not even read.
          place ||= stream.GetULong();
        });
      }),
    );
  });
  return place;
}

/**
 * Cuts the prefix of three characters: rt_END_SHEET_DATA becomes END_SHEET_DATA.
 */
const recordNames = new Map(Object.entries(B.XLSB).map(([name, type]) => [type as number, name.slice(3)]));

/** The records of a sheet's cells, each as its name and its bytes in groups: 32 bits, then whatever follows. */
export function dumpCells(bytes: Uint8Array): string[] {
  // The bytes must be a spreadsheet's binary that unpack accepts; the assertion merely silences
  // the type checker.
  const stream = unpack('XLSY', bytes)!;
  stream.Seek2(findCells(stream));
  const lines: string[] = [];
  // Starting at -1 lets the loop begin. The closing record is still listed, as its type is tested
  // after its line is added; the stream's size ends the loop if that record never comes.
  for (let type = -1; type !== B.XLSB.rt_END_SHEET_DATA && stream.cur < stream.size; ) {
    type = stream.XlsbReadRecordType();
    const length = stream.XlsbReadRecordLength();
    // Padding keeps two digits to a byte: 5, 0 and 255 give 0500ff.
    const hex = Array.from(stream.GetBuffer(length), (byte) => byte.toString(16).padStart(2, '0')).join('');
    // A record without content would leave a space behind its name, which trim removes.
    lines.push(`${recordNames.get(type)} ${hex}`.trim());
  }
  return lines;
}
