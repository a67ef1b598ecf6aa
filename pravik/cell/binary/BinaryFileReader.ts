/*
 * Turns the binary of a spreadsheet into a filled workbook. It first notes where each table lies
 * and then reads the tables in the order in which they depend on each other: theme, kept tables,
 * strings, styles, workbook properties, sheets. Names and calculation come last, when the sheets
 * exist. Cells are read at once or handed to the caller as steps, and all readers share one stream
 * whose position they move.
 */
import { c_oSer_OtherType, SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { History, setDate1904 } from '../../common/base/globals.ts';
import { unpack } from '../../common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import type { ItemInput } from '../../word/binary/ItemList.ts';
import { lastWrite } from '../memory/SheetMemory.ts';
import { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { makeDefaultCellStyles } from '../styles/defaultCellStyles.ts';
import { resetDefaultFormat } from '../styles/defaultFormat.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { c_oKweCalculateType } from '../workbook/workbookProperties.ts';
import { type SheetDataContext, SheetDataReader } from './readSheetData.ts';
import { readStyles } from './StyleTable.ts';
import { readSharedStrings } from './sharedStringsTable.ts';
import { readCols, readSheetProp, sheetItems } from './sheetItems.ts';
import { workbookItems } from './workbookItems.ts';

const signature = 'XLSY';

/** Tables that nobody here reads. The order of calculation is found anew: after a change it would be wrong. */
const keptTables: readonly number[] = [SpreadsheetTable.Persons, SpreadsheetTable.PackageParts];

/** Reads the binary of a spreadsheet into a workbook. */
export class BinaryFileReader {
  private stream!: FT_Stream2;
  private input!: ItemInput;

  /** With a list, cells are left for later: it gets the steps that read them. */
  constructor(private readonly later: Steps[] | null = null) {}

  /** False for bytes that are no such binary. */
  Read(data: Uint8Array, workbook: Workbook): boolean {
    // Nothing global has been touched yet when this fails, so the caller can go on with the
    // workbook as it was.
    const stream = unpack(signature, data);
    if (!stream) return false;
    this.stream = stream;
    this.input = { stream, result: new DocReadResult() };
    pptx_content_loader.Clear();
    // Reading fills the model through its usual objects, which must not be recorded as edits. The
    // finally block turns history on again even when a table throws.
    History.TurnOff();
    try {
      this.ReadMainTable(workbook);
    } finally {
      History.TurnOn();
      pptx_content_loader.Clear(true);
    }
    return true;
  }

  private ReadMainTable(workbook: Workbook): void {
    const { stream, input } = this;
    // The first pass only collects positions. Should a table occur twice, the later one replaces
    // the earlier in this map.
    const places = new Map<number, readonly [place: number, length: number]>();
    items.read(stream, stream.GetLong(), (table, length) => {
      places.set(table, [stream.cur, length]);
    });
    // Jumps to a table wherever it is stored. For an absent table the action is not called, so
    // what was set before stays as the default.
    const read = (table: number, action: (length: number) => void): void => {
      const place = places.get(table);
      if (!place) return;
      stream.Seek2(place[0]);
      action(place[1]);
    };
    // The theme comes first because the default format and the default cell styles below are made
    // from it.
    read(SpreadsheetTable.Other, (length) => this.readTheme(length, workbook));
    workbook.theme ??= GenerateDefaultTheme();
    resetDefaultFormat(workbook.theme);
    // The slice copies the bytes, so the workbook does not hold on to the whole input through
    // them.
    for (const table of keptTables)
      read(table, (length) => workbook.keptTables.set(table, stream.data.slice(stream.cur, stream.cur + length)));
    workbook.customXml.readParts(workbook.keptTables.get(SpreadsheetTable.PackageParts));
    for (const [table, [place]] of places) {
      stream.Seek2(place);
      workbook.information.read(SpreadsheetTable, table, stream);
    }
    // The string list and the cell formats are filled here and go to each sheet as context, so
    // both tables have to be read before the sheets.
    const strings: number[] = [];
    read(SpreadsheetTable.SharedStrings, (length) => readSharedStrings(input, length, workbook, strings));
    let cellXfs: CellXfs[] = [];
    read(SpreadsheetTable.Styles, (length) => {
      cellXfs = readStyles(input, length, workbook);
    });
    workbook.CellStyles.init(makeDefaultCellStyles(workbook.theme));
    read(SpreadsheetTable.Workbook, (length) => workbookItems.read(input, length, workbook));
    // A workbook that says nothing counts from 1900, whatever was open before.
    setDate1904(workbook.workbookPr.Date1904 === true);
    // Taken before sheets are placed and set again afterwards, limited to sheets that exist. With
    // 3 sheets, 5 becomes 2 and -1 becomes 0; with no sheets the result is 0.
    const active = workbook.getActive();
    read(SpreadsheetTable.Worksheets, (length) =>
      items.read(stream, length, (item, size) => {
        if (item === SheetItem.Worksheet) this.readSheet(workbook, size, { cellXfs, strings });
      }),
    );
    workbook.lastRead = lastWrite();
    workbook.nActive = Math.min(Math.max(active, 0), Math.max(workbook.getWorksheetCount() - 1, 0));
    // Formulas whose values the file lacks wait for the names that they use.
    workbook.dependencyFormulas.lockRecal();
    workbook.checkCorrectTables();
    // Entries without a name or a reference are passed over.
    for (const { Name, Ref, LocalSheetId, Hidden, Comment, kept } of workbook.defNames) {
      if (Name && Ref) workbook.dependencyFormulas.addDefNameOpen(Name, Ref, LocalSheetId, Hidden, 0, Comment, kept);
    }
    workbook.noteLinkedCells();
    workbook.dependencyFormulas.unlockRecal();
    // Either flag asks for a calculation of everything; otherwise the dependencies are only
    // sorted.
    const { fullCalcOnLoad, forceFullCalc } = workbook.calcPr;
    if (fullCalcOnLoad || forceFullCalc) workbook.recalculate(c_oKweCalculateType.All, null);
    else workbook.sortDependency();
  }

  private readTheme(length: number, workbook: Workbook): void {
    const { stream } = this;
    // The source bytes are copied as well as read, so that a theme nobody changes can be written
    // back as it came.
    const start = stream.cur;
    const source = stream.data.slice(start, start + length);
    items.read(stream, length, (item) => {
      if (item === c_oSer_OtherType.Theme) workbook.theme = pptx_content_loader.ReadTheme(null, stream);
    });
    workbook.keptTables.set(SpreadsheetTable.Other, source);
  }

  private readSheet(workbook: Workbook, length: number, context: SheetDataContext): void {
    const { stream, input } = this;
    const ws = new Worksheet(workbook, workbook.getWorksheetCount());
    const start = stream.cur;
    let id = 0;
    // The sheet is read twice from the same start. This pass fills in the general items; the one
    // below takes properties, columns and cells, which need the identifier, the formats or the
    // strings.
    sheetItems.read(input, length, ws);
    stream.Seek2(start);
    items.read(stream, length, (item, size) => {
      if (item === SheetItem.WorksheetProp) id = readSheetProp(input, ws, size);
      else if (item === SheetItem.Cols) readCols(input, ws, size, (place) => context.cellXfs[place] ?? null);
      else if (item === SheetItem.SheetData) {
        // The item holds no cells but a position counted in the whole stream, and the cell records
        // are read from there.
        items.read(stream, size, (data) => {
          if (data !== SheetItem.XlsbPos) return;
          stream.Seek2(stream.GetULongLE());
          const cells = new SheetDataReader(stream, ws, context).read();
          // With a list the cells are still unread when Read returns, and the caller has to run
          // these steps.
          if (this.later) this.later.push(cells);
          else finish(cells);
        });
      }
    });
    // Stays 0 for a sheet without a property record.
    ws.fileId = id;
    workbook.placeWorksheet(null, ws);
    ws.initPostOpen(workbook.wsHandlers);
  }
}
