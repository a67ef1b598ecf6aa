/*
 * Takes header codes apart and puts them together again: a source is split into its sides, a side
 * is read into runs that share one look, and runs are written back as codes. Colour codes, and the
 * date and time on a printed page, are checked on their own.
 */
import { expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { g_oColorManager, RgbColor } from '../styles/colors.ts';
import { readHeader } from '../view/printing/pageHeaders.ts';
import { headerColorCode, headerColorOf } from './headerColors.ts';
import { headerPartsOf, joinHeader } from './headerParts.ts';
import { plainLook, readHeaderRuns, replaceRuns, writeHeaderRuns } from './headerRuns.ts';

it('parts headers, and reads the pieces of a part with their looks', () => {
  const source = '&L&"Arial,Bold"&12R&&D &A&C&P+3 / &N&Rx';
  const parts = headerPartsOf(source);
  expect(parts).toEqual({ L: '&"Arial,Bold"&12R&&D &A', C: '&P+3 / &N', R: 'x' });
  expect(joinHeader(parts)).toBe(source);
  const look = { ...plainLook, name: 'Arial', isBold: true, size: 12 };
  expect(readHeaderRuns(parts.L)).toEqual([
    { text: 'R&D ', look },
    { text: '', code: 'A', look },
  ]);
  expect(readHeaderRuns(parts.C).map(({ text, code }) => code ?? text)).toEqual(['P+3', ' / ', 'N']);
});

it.each([
  'Draft &"-,Bold"of &D&"-,Regular", secret',
  'a&U&Kff0000b&U&E&K04-025c&E&Xd&X&Ye&S&Y&K01+000f&Sg',
  '&14&"-,Regular"2024',
  '&P&"-,Regular"-1',
  '&Z&F&G&O',
  'one\ntwo && three',
])('writes what it reads: %s', (part) => {
  // Codes are read in capitals, so ff0000 comes back as FF0000 and case must not count. The font
  // code before 2024 has to stay, or the size 14 would swallow digits of the text.
  const again = writeHeaderRuns(readHeaderRuns(part));
  expect(readHeaderRuns(again)).toEqual(readHeaderRuns(part));
  expect(again.toUpperCase()).toBe(part.toUpperCase());
});

it('changes some letters of a part, for which a field is one', () => {
  // Places count a, b, the page number, c and d as 0 to 4, so 1 to 4 covers b, the field and c.
  const bold = replaceRuns(readHeaderRuns('ab&Pcd'), 1, 4, (runs) =>
    runs.map((run) => ({ ...run, look: { ...run.look, isBold: true } })),
  );
  expect(writeHeaderRuns(bold)).toBe('a&"-,Bold"b&Pc&"-,Regular"d');
});

it('writes colours as codes', () => {
  const colors = [
    g_oColorManager.getThemeColor(4, 0.5),
    g_oColorManager.getThemeColor(3, -0.25),
    new RgbColor(0xff0010),
  ];
  expect([...colors, null].map(headerColorCode)).toEqual(['04+050', '03-025', 'ff0010', '01+000']);
  expect(headerColorOf('03-025')).toBe(colors[1]);
});

it.each([
  [1033, '1/2/2027 03:04 PM'],
  [1031, '02.01.2027 15:04'],
])('prints today and the time as people of culture %i write them', (culture, expected) => {
  vi.useFakeTimers({ now: new Date(2027, 0, 2, 15, 4) });
  setCurrentCultureInfo(culture);
  const { L } = readHeader('&L&D &T', { page: 1, pages: 1, sheet: '', file: '' });
  // Culture and clock are put back before the check, so that a mismatch leaves neither changed for
  // later tests.
  setCurrentCultureInfo(1033);
  vi.useRealTimers();
  const shown = L.map(({ text }) => text).join('');
  expect(shown.replace(/\s/g, ' ')).toBe(expected);
});
