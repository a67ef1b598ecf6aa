/*
 * Writes a workbook into one growing memory as a sequence of tables, each framed with its length.
 * The work is a generator that pauses while sheets are written, so a caller can spread it out or
 * run it through in one go. Styles and strings are collected while columns and cells are written
 * and become tables only after the last sheet. Tables kept from reading are added behind them.
 */
import { c_oSer_OtherType, SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { beginBinary, endBinary } from '../../common/base/memory/binaryEnvelope.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { pptx_content_writer } from '../../common/shapes/binary/pptx_content_writer.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import type { ItemOutput } from '../../word/binary/ItemList.ts';
import { peopleToSave } from '../comments/CellComment.ts';
import { numberFormatsOfPivots } from '../pivots/pivotsOf.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { StylesForWrite } from './StylesForWrite.ts';
import { numbersOfDxfs, writeStyles } from './StyleTable.ts';
import { StringsForWrite, writeSharedStrings } from './sharedStringsTable.ts';
import { sheetItems, writeCols, writeSheetProp } from './sheetItems.ts';
import { workbookItems } from './workbookItems.ts';
import { SheetDataWriter } from './writeSheetData.ts';

const signature = 'XLSY';
const firstSize = 1_048_576;

/** Writes a workbook as the binary that becomes a file. */
export class BinaryFileWriter {
  private readonly workbook: Workbook;
  private readonly memory = new CMemory(true);
  private readonly out: ItemOutput = { memory: this.memory, params: new DocSaveParams() };
  private readonly styles: StylesForWrite;
  private readonly strings: StringsForWrite;

  /** Formulas have their results for everybody, or those that are seen here. */
  constructor(
    workbook: Workbook,
    private readonly isAsSeen = false,
  ) {
    this.workbook = workbook;
    // Both collectors start out before any cell is written and are shared by all sheets, so the
    // numbers that cells store fit one common table.
    this.strings = new StringsForWrite(workbook);
    this.styles = new StylesForWrite(
      workbook.fileStyles.numbers,
      numbersOfDxfs(workbook),
      numberFormatsOfPivots(workbook),
    );
  }

  Write(): Uint8Array {
    return finish(this.steps());
  }

  /** The same by and by. What stands around the cells is written with the first step. */
  *steps(): Steps<Uint8Array> {
    // Null when the results seen here are wanted; then the steps run without a wrapper.
    const results = this.isAsSeen ? null : this.workbook.dependencyFormulas.resultsForAll();
    const writing = this.writeAll();
    for (;;) {
      // Only the step itself runs within the results for everybody. The yield stands outside, so
      // whoever works between two steps is not inside that call.
      const step = results ? results.within(() => writing.next()) : writing.next();
      if (step.done) return step.value;
      yield;
    }
  }

  private *writeAll(): Steps<Uint8Array> {
    const { memory, out, workbook } = this;
    memory.Init(firstSize);
    beginBinary(signature, memory);
    // Four bytes are held free for the length of all tables. It is known only at the end, where
    // closing with start + 4, the first byte behind them, fills it in.
    const start = memory.GetCurPosition();
    memory.WriteLong(0);
    this.writeTable(SpreadsheetTable.Workbook, () => workbookItems.write(out, workbook));
    const sheets = items.open(memory, SpreadsheetTable.Worksheets);
    yield* this.writeSheets();
    closeItem(memory, sheets);
    // What cells name is known once they are written.
    this.writeTable(SpreadsheetTable.Styles, () => writeStyles(out, workbook, this.styles));
    this.writeTable(SpreadsheetTable.SharedStrings, () => writeSharedStrings(out, this.strings));
    for (const [table, bytes] of workbook.keptTables) {
      // These two tables are made anew from the kept bytes and the present workbook; other kept
      // tables go out unchanged.
      const contentOf: Readonly<Record<number, () => Uint8Array>> = {
        [SpreadsheetTable.PackageParts]: () => workbook.customXml.writeParts(bytes),
        [SpreadsheetTable.Persons]: () => peopleToSave(workbook, bytes),
      };
      const content = contentOf[table]?.() ?? bytes;
      // A table without content is left out. The kept theme table is left out too once the theme
      // has changed, as it would bring back the old one.
      if (content.length && (table !== SpreadsheetTable.Other || !workbook.themeChanges))
        this.writeTable(table, () => memory.WriteBuffer(content));
    }
    workbook.information.write(SpreadsheetTable, (table, bytes) =>
      this.writeTable(table, () => memory.WriteBuffer(bytes)),
    );
    const { theme } = workbook;
    // The opposite condition of the one above, so the theme table is never written twice: either
    // the kept bytes or the present theme.
    const isThemeKept = workbook.keptTables.has(SpreadsheetTable.Other) && !workbook.themeChanges;
    if (theme && !isThemeKept) {
      this.writeTable(SpreadsheetTable.Other, () => {
        const mark = items.open(memory, c_oSer_OtherType.Theme);
        pptx_content_writer.WriteTheme(memory, theme);
        closeItem(memory, mark);
      });
    }
    closeItem(memory, start + 4);
    endBinary(signature, memory);
    return memory.GetDataUint8();
  }

  private writeTable(table: number, write: () => void): void {
    // The mark remembers where the item began, so that closing can put its length there once the
    // content is written.
    const mark = items.open(this.memory, table);
    write();
    closeItem(this.memory, mark);
  }

  private *writeSheets(): Steps {
    for (const ws of this.workbook.aWorksheets) {
      const sheet = items.open(this.memory, SheetItem.Worksheet);
      // The sheet's item stays open across pauses, so nothing else may write to this memory until
      // the steps are finished.
      yield* this.writeSheet(ws);
      closeItem(this.memory, sheet);
    }
  }

  private *writeSheet(ws: Worksheet): Steps {
    const { memory, out, styles } = this;
    writeSheetProp(out, ws);
    // Formats of columns go into the same collector as those of cells, which is another reason why
    // styles follow the sheets.
    writeCols(out, ws, (xfs) => styles.add(xfs));
    sheetItems.write(out, ws);
    const data = items.open(memory, SheetItem.SheetData);
    const place = items.open(memory, SheetItem.XlsbPos);
    // The records follow at once.
    memory.WriteULong(memory.GetCurPosition() + 4);
    yield* new SheetDataWriter(memory, ws, styles, this.strings).write();
    closeItem(memory, place);
    closeItem(memory, data);
  }
}
