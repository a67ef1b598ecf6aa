import { IntToNumberFormat, type NumberFormatOptions } from './IntToNumberFormat.ts';

const sampleCount = 20;

/** The characters that the first numbers of a format show, for the fonts that they need. */
export const GetNumberingSymbolsByFormat = (format: number, lang?: NumberFormatOptions['lang']): string =>
  Array.from({ length: sampleCount }, (_, i) => IntToNumberFormat(i + 1, format, { lang })).join('');
