import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { Steps } from '../../common/base/steps.ts';
import { Fingerprint } from '../../common/history/coediting/Fingerprint.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Row } from '../sheet/lines/Row.ts';
import { RowIterator } from '../sheet/lines/RowIterator.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { StylesForWrite } from './StylesForWrite.ts';
import { writeStyles } from './StyleTable.ts';
import { commonItems, writeCols, writeSheetProp } from './sheetItems.ts';

/** Cells, after which others may have a turn. */
const cellsAStep = 200;

/**
 * What people have put into a workbook. Where somebody is in it is no part of that, nor is what each editor finds by itself:
 * the results of formulas, which may be those of another moment, and the heights of rows that follow from their letters.
 */
export function* fingerprintOfWorkbook(workbook: Workbook): Steps<string> {
  const fingerprint = new Fingerprint(new CMemory());
  const { memory } = fingerprint;
  const out = { memory, params: new DocSaveParams() };
  const styles = new StylesForWrite(new Map(), [], []);
  // What a name lacks comes back from others as null.
  const leaveOut = (_key: string, value: unknown): unknown => value ?? undefined;
  fingerprint.add(() => memory.WriteString2(JSON.stringify(workbook.dependencyFormulas.saveDefName(), leaveOut)));
  for (const ws of workbook.aWorksheets) {
    fingerprint.add(() => {
      writeSheetProp(out, ws);
      writeCols(out, ws, (xfs) => styles.add(xfs));
      commonItems.write(out, ws);
    });
    yield;
    const last = Math.min(Math.max(ws.cellsByColRowsCount - 1, ws.rowsData.getMaxIndex()), gc_nMaxRow0);
    for (let row = 0; row <= last; ) {
      fingerprint.add(() => {
        row = writeCells(memory, ws, styles, row, last);
      });
      yield;
    }
  }
  fingerprint.add(() => writeStyles(out, workbook, styles));
  return fingerprint.text;
}

/** Writes the rows of one step. Answers where the next ones begin. */
function writeCells(memory: CMemory, ws: Worksheet, styles: StylesForWrite, first: number, last: number): number {
  const row = new Row(ws);
  const iterator = new RowIterator();
  iterator.init(ws, first, 0, gc_nMaxCol0);
  let count = 0;
  try {
    for (let index = first; index <= last; index++) {
      iterator.setRow(index);
      if (row.loadContent(index)) {
        const [height, format] = [row.getCustomHeight() ? row.h : null, row.xfs ? styles.add(row.xfs) : 0];
        const isHidden = row.getHidden(false);
        if (height !== null || format || isHidden || row.outlineLevel)
          memory.WriteString2([index, height, format, isHidden, row.outlineLevel].join(' '));
      }
      for (let cell = iterator.next(); cell; cell = iterator.next()) {
        const text = cell.formulaParsed ? cell.getFormula() : cell.getValueWithoutFormat();
        const format = cell.xfs ? styles.add(cell.xfs) : 0;
        count++;
        // An empty cell is plain where its row or column isn't.
        if (!text && !format && !ws.getInheritedFormat(index, cell.nCol)) continue;
        memory.WriteULong(index);
        memory.WriteULong(cell.nCol);
        memory.WriteULong(format);
        memory.WriteString2(text);
      }
      if (++count >= cellsAStep) return index + 1;
    }
  } finally {
    iterator.release();
  }
  return last + 1;
}
