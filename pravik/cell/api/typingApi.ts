import { methodsOf } from '../../common/base/methods.ts';
import { getShortDateFormat } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { dateToSerial } from '../../common/numbers/serialDates.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What is typed into cells for the person. */
export const typingApi = methodsOf<kwe_spreadsheet_api>()({
  /** Begins the active cell with today's date or with the time, as somebody of the culture writes them. */
  kwe_typeNow(isTime: boolean): void {
    if (!this.canEdit()) return;
    const now = new Date();
    const value = isTime
      ? (now.getHours() * 60 + now.getMinutes()) / 1440
      : dateToSerial(now.getFullYear(), now.getMonth(), now.getDate())!;
    this.view.editor.open(oNumFormatCache.get(isTime ? 'h:mm' : getShortDateFormat())._formatToText(value));
  },
  /** Puts a symbol into what is typed, or behind what the active cell has. */
  kwe_insertSymbol(symbol: string): void {
    if (this.canEdit()) this.view.editor.insert(symbol);
  },
});
