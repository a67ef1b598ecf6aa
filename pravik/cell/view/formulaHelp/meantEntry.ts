import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { withMinutes } from '../../../common/numbers/typedDates.ts';
import { toKeptReferences } from '../../base/referenceStyle.ts';
import { withPlainSigns } from '../../calculation/plainSigns.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { isMeantInThousands } from '../lostEntries.ts';
import { continuesPercentages, continuesRace } from '../showLikeAbove.ts';

/** A sign before what may become a formula: it has no two words side by side. */
export const signed = /^[+-](?!.*[\p{L}\d)]\s+[\p{L}\d(])/u;
/** What stands behind the sign of a formula: a cell or a function, or numbers that are reckoned with. */
const signedFormula =
  /^.(?:\$?[A-Z]{1,3}\$?\d+(?!\w)|[A-Z][A-Z\d.]*\(|[\d.,]+%?(?:[-+*/^](?:[\d.,]+%?|\$?[A-Z]{1,3}\$?\d+))+$)/i;
/** The sign before formulas, as the input methods of China and Japan write it. */
export const wideEquals = '＝';
/** A number to call, with the one of its country. */
const telephone = /^\+[1-9]\d{0,2}[-/]\d[-/\d]{5,}$/;

/** Who types "7" into a cell of percentages, or into the next row of a list below them, means 7%. */
function isMeantInPercent(sheet: Worksheet, typed: string, row: number, col: number): boolean {
  return sheet.getRange3(row, col, row, col).ofFirstCell((cell) => {
    const number = cell.readTyped(typed);
    if (!number || number.bPercent || number.bDateTime || number.bCurrency) return false;
    const format = oNumFormatCache.get(cell.getNumFormatStr());
    if (!format.isPercentFormat()) {
      // Below a list, 0.05 may be 5% as well: it stays what was typed.
      const isClear = format.isGeneralFormat() && Math.abs(number.value) >= 1;
      if (!isClear || !continuesPercentages(sheet, row, col)) return false;
    }
    return cell.readTyped(`${typed}%`)?.bPercent === true;
  });
}

/** Who types "59.87" or "1:30" below times such as 01:02.45 means no number, and no hours. */
const isMeantAsRaceTime = (sheet: Worksheet, typed: string, row: number, col: number): boolean =>
  /^\s*\d{1,3}(?::\d\d|[.,]\d\d?)\s*$/.test(typed) &&
  sheet.getCell3(row, col).ofFirstCell((cell) => cell.getNumFormatStr() === 'General') &&
  continuesRace(sheet, row, col);

/** The formula that a text without "=" is meant as, if it is: "+B2*3", and no list item or phone number. */
function meantFormula(typed: string): string | null {
  // As input methods write it.
  if (typed.startsWith(wideEquals)) return signedFormula.test(withPlainSigns(typed)) ? `=${typed.slice(1)}` : null;
  if (!signed.test(typed) || !signedFormula.test(typed) || telephone.test(typed)) return null;
  // Some languages write numbers or days so.
  return g_oFormatParser.parse(typed) ? null : `=${typed}`;
}

/** What somebody has typed, as its cell takes it. */
export function meantEntry(sheet: Worksheet, typed: string, row: number, col: number): string {
  const formula = meantFormula(typed);
  const isRead = (text: string): boolean =>
    sheet.getRange3(row, col, row, col).ofFirstCell((cell) => {
      const read = cell.readFormula(text);
      // It is no text for that: people hear how to write it.
      return typeof read === 'string' || read === c_oKweError.ID.FrmlThousands;
    });
  const entry = formula !== null && isRead(formula) ? formula : typed;
  if (entry.startsWith('=')) return toKeptReferences(entry, { row, col });
  if (isMeantAsRaceTime(sheet, typed, row, col)) return withMinutes(typed);
  if (isMeantInThousands(sheet, row, col, typed)) return typed.replace(',', '');
  return isMeantInPercent(sheet, typed, row, col) ? `${typed}%` : typed;
}
