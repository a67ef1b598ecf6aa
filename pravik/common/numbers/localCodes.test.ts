/*
 * Checks that format codes survive the way into a culture's local writing and back, and that codes
 * typed by hand turn into the common form. Both tests first set the current culture, which the
 * converting functions read as shared state. The first compares codes after parsing them once
 * more, the second compares the bare strings.
 */
import { afterEach, expect, test } from 'vitest';
import { setCurrentCultureInfo } from './culture.ts';
import { fromLocalCode, oNumFormatCache, toLocalCode } from './index.ts';

// The culture outlives a test, so 1033 is put back before the next one.
afterEach(() => void setCurrentCultureInfo(1033));

const codes = [
  'General',
  '#,##0.00',
  'dd\\.mm\\.yyyy',
  'yyyy-mm-dd hh:mm:ss.000',
  '[h]:mm:ss',
  '# ?/?',
  '0.00E+00',
  '#,##0.00" kg";[Red]-#,##0.00',
  'h:mm AM/PM',
  '[$-419]d mmmm yyyy" г."',
  '_-* #,##0.00 [$₽-419]_-',
  '0,',
  '0.0,," M"',
  '# ##0',
  '[>=0.5]0.0;General',
];

// The last row keeps 1033 but passes a blank as the group, so that blanks between thousands are
// tried together with a decimal point.
test.each<[culture: number, group?: string]>([
  ...[1033, 0x419, 0x407, 0x40c, 0x40e, 0x41f, 0x40b, 0x807].map((culture) => [culture] as [number]),
  [1033, ' '],
])('codes come back from their local form (%i, %s)', (culture, group) => {
  setCurrentCultureInfo(culture, null, group);
  // The result is parsed and written out again, so another spelling that the parser takes for the
  // same code still passes. The first code that fails ends the loop of its row.
  for (const code of codes) expect(oNumFormatCache.get(fromLocalCode(toLocalCode(code))).toString()).toBe(code);
});

// Culture, typed text, expected code. The same text can give different codes: "0.000" becomes
// "0,000" for 0x407 and stays "0.000" for 0xc07.
test.each([
  [0x419, 'дд.мм.гггг', 'dd.mm.yyyy'],
  [0x419, 'dd.mm.yyyy', 'dd.mm.yyyy'],
  [0x419, '# ##0,00 "кг"', '#,##0.00 "кг"'],
  [0x419, '#,##0.00', '#,##0.00'],
  [0x40c, '# ##0,00;[Rouge]-# ##0,00', '#,##0.00;[Red]-#,##0.00'],
  [0x407, '#.##0,0', '#,##0.0'],
  [0xc07, '#.##0,0" kWh"', '#,##0.0" kWh"'],
  [0xc07, '0.000', '0.000'],
  [0xc07, '0,0 kWh', '0.0 "kWh"'],
  [0x407, '#.##0 €/m²', '#,##0 €"/m²"'],
  [0x407, '0,0 l/100 km', '0.0 "l/100" "km"'],
  [0x407, '0,00E+00', '0.00E+00'],
  [0xc07, 'mm:ss,00', 'mm:ss.00'],
  [1033, '#,##0 days', '#,##0 "days"'],
  [0x407, '0,0 Mio. €', '0.0 "Mio." €'],
  [0x407, '0,00 €/100 g', '0.00 €"/100" "g"'],
  [0x407, '0,0.." Mio."', '0.0,," Mio."'],
  [0x407, 'Standard kg', 'General "kg"'],
  [0x407, '0.00 €', '0.00 €'],
  [0x407, '0.0%', '0.0%'],
  [0x407, '#,##0', '#,##0'],
  [0x407, '#,##', '#.##'],
  [0x407, '0.0,, "M"', '0.0,, "M"'],
  [0x407, '0.0,00', '0,0.00'],
  [0x407, '0.000', '0,000'],
  [0x40c, '# ##0.00', '#,##0.00'],
  [0x40c, '00.00.00.00.00', '00"."00"."00"."00"."00'],
  [0x407, '000.00-00', '000"."00-00'],
  [0x40c, '#,##0 €', '#,##0 €'],
  [0xc07, 'Nr. 000', '"Nr." 000'],
  [0x40c, '(000) 000-0000', '(000) 000-0000'],
  [0x40c, '0\u00a0€', '0 €'],
  [0x807, "#'##0.0", '#,##0.0'],
  [1033, 'hh:00', 'hh:00'],
  [0x407, 'TT.MM.JJ', 'dd.mm.yy'],
  [0x406, '[t]:mm', '[h]:mm'],
  // Dates as neighbours write them.
  [0x807, 'jj.mm.aaaa hh:mm', 'dd.mm.yyyy hh:mm'],
  [0x807, 'mmmm aaaa', 'mmmm yyyy'],
  [0x100c, 'gg.mm.aaaa', 'dd.mm.yyyy'],
  [0x100c, 'TT.MM.JJJJ', 'dd.mm.yyyy'],
  [1033, 'TT.MM.JJJJ', 'dd.mm.yyyy'],
  [1033, 'MMMM JJJJ', 'mmmm yyyy'],
  [1033, 'd/m aaa', 'd/m aaa'],
  [0x100c, 'jjjj mmmm', 'dddd mmmm'],
  [1033, '#,##0.0;standard', '#,##0.0;"standard"'],
  [0x407, '[>=0,5]0,0;[Farbe10]0,00', '[>=0.5]0.0;[Color10]0.00'],
  [0x416, '[Vermelho]0,0', '[Red]0.0'],
  [0x411, '[赤]G/標準個', '[Red]General"個"'],
  [0x407, '0,0 [kg]', '0.0 "[kg]"'],
  [0x407, '0,0" kg', '0.0" kg"'],
  [0x816, '#.##0,0." mil"', '#,##0.0," mil"'],
  [0x416, '000.000.000-00', '000"."000"."000-00'],
  [0x40c, '000 000 000', '000 000 000'],
  [0x407, 'am TT.MM. um hh:mm Uhr', '"am" dd.mm. "um" hh:mm "Uhr"'],
  [0x416, 'd de mmmm de aaaa', 'd "de" mmmm "de" yyyy'],
  [1033, 'yyyy-mm-ddThh:mm AM/PM', 'yyyy-mm-ddThh:mm AM/PM'],
  [0x411, 'ggge年m月d日(aaa)', 'ggge年m月d日(aaa)'],
])('typed codes (%i) %s', (culture, typed, code) => {
  setCurrentCultureInfo(culture);
  // No parsing in between, so quotes and blanks count here: "0,0 kWh" has to gain the quotes
  // around its unit.
  expect(fromLocalCode(typed)).toBe(code);
});
