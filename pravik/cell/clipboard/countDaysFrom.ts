import { c_oKweNumFormatType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** From 0 January 1900 to 1 January 1904. */
const daysTo1904 = 1462;

function showsDay(code: string): boolean {
  const format = oNumFormatCache.get(code);
  return format.isDateTimeFormat() && format.getType() !== c_oKweNumFormatType.Time;
}

/** Lets a workbook that has just been read count days as another one does: its dates stay what they are. */
export function countDaysFrom(workbook: Workbook, sheet: Worksheet, is1904: boolean): void {
  const { workbookPr } = workbook;
  if (Boolean(workbookPr.Date1904) === is1904) return;
  const days = is1904 ? -daysTo1904 : daysTo1904;
  workbookPr.Date1904 = is1904;
  sheet.getWholeRange()._foreachNoEmpty((cell) => {
    if (cell.number !== null && showsDay(cell.getNumFormatStr())) cell.setValueNumberInternal(cell.number + days);
  });
}
