import { canGetFormatByStandardId } from '../../common/numbers/standardFormats.ts';

/** The codes of the number formats that files name by their number alone. */
export const aStandartNumFormats: Readonly<Record<number, string | undefined>> = {
  0: 'General',
  1: '0',
  2: '0.00',
  3: '#,##0',
  4: '#,##0.00',
  9: '0%',
  10: '0.00%',
  11: '0.00E+00',
  12: '# ?/?',
  13: '# ??/??',
  14: 'm/d/yyyy',
  15: 'd-mmm-yy',
  16: 'd-mmm',
  17: 'mmm-yy',
  18: 'h:mm AM/PM',
  19: 'h:mm:ss AM/PM',
  20: 'h:mm',
  21: 'h:mm:ss',
  22: 'm/d/yyyy h:mm',
  37: '#,##0_);(#,##0)',
  38: '#,##0_);[Red](#,##0)',
  39: '#,##0.00_);(#,##0.00)',
  40: '#,##0.00_);[Red](#,##0.00)',
  45: 'mm:ss',
  46: '[h]:mm:ss',
  47: 'mm:ss.0',
  48: '##0.0E+0',
  49: '@',
};

/** The number of each of these codes. A code looks the same for everybody: numbers that follow the culture are not for it. */
export const aStandartNumFormatsId: Readonly<Record<string, number | undefined>> = Object.fromEntries(
  Object.entries(aStandartNumFormats).flatMap(([id, code]) =>
    canGetFormatByStandardId(Number(id)) ? [] : [[code, Number(id)]],
  ),
);
