import { methodsOf } from '../base/methods.ts';
import type { CellFormat } from '../numbers/CellFormat.ts';
import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { c_oKweNumFormatType, type kwe_CFormatCellsInfo, oNumFormatCache } from '../numbers/index.ts';
import { getFormatCells } from '../numbers/standardFormats.ts';
import { readEntry } from '../textImport/readEntry.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** What people see a format with: an amount below 0, a date of the year 2006, and a day and a half. */
export const formatSamples = { number: -1234.123_456_789_012_4, date: 38822, time: 1.534 } as const;

export const sampleOf = (type: c_oKweNumFormatType): number =>
  type === c_oKweNumFormatType.Date || type === c_oKweNumFormatType.LongDate
    ? formatSamples.date
    : type === c_oKweNumFormatType.Time
      ? formatSamples.time
      : formatSamples.number;

/** The formats of numbers, as the interface offers them. */
export const numberFormatApi = methodsOf<EditorApiBase>()({
  /** The codes that a request asks for, the usual one first. */
  kwe_getFormatCells(request: kwe_CFormatCellsInfo): string[] {
    return getFormatCells(request);
  },

  /** How a value looks with a code; without a value, one that suits the code or that the person is at. */
  kwe_getLocaleExample(code: string, value?: number): string {
    const format = oNumFormatCache.get(code);
    return format._formatToText(value ?? this.getFormatSample(format));
  },

  getFormatSample(format: CellFormat): number {
    return sampleOf(format.getType());
  },

  /** A number as people type it, with the signs of their culture; null for other texts. */
  kwe_readNumber(text: string): number | null {
    return readEntry(text, 'number')?.value ?? null;
  },

  /** A number as people of the culture write it. */
  kwe_writeNumber(value: number): string {
    return String(Number(value.toPrecision(15))).replace('.', g_oDefaultCultureInfo.NumberDecimalSeparator);
  },
});
