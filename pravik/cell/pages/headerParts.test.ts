import { expect, it } from 'vitest';
import { headerFontOf, headerPartsOf, joinHeader, shownHeader, storedHeader, withHeaderFont } from './headerParts.ts';

const names = { P: 'page', N: 'pages', D: 'date', T: 'time', F: 'file', A: 'sheet', G: 'picture' };

it('shows headers without their codes, and writes them back in the font that they had', () => {
  const parts = headerPartsOf('&L&"Arial,Bold"&12R&&D &A&C&P / &N&Rx');
  expect(parts).toEqual({ L: '&"Arial,Bold"&12R&&D &A', C: '&P / &N', R: 'x' });
  expect(joinHeader(parts)).toBe('&L&"Arial,Bold"&12R&&D &A&C&P / &N&Rx');
  expect([shownHeader(parts.L, names), shownHeader(parts.C, names)]).toEqual(['R&D [sheet]', '[page] / [pages]']);
  expect(storedHeader('R&D [sheet]', names, parts.L)).toBe(parts.L);
  expect(storedHeader('2024 [file] A&B', names, parts.L)).toBe('&"Arial,Bold"&12 2024 &F A&&B');
  expect(storedHeader('', names, parts.L)).toBe('');
});

it('keeps fonts within a part that somebody goes on to write, and changes that of the whole', () => {
  const part = 'Draft &Bof &D&B, secret';
  expect(storedHeader('Draft of [date], top secret', names, part)).toBe('Draft &Bof &D&B, top secret');
  expect(storedHeader('Draft 2 of [date]', names, part)).toBe('Draft &B2 of &D&B');
  const bold = withHeaderFont('&K00FF002024', { isBold: true, size: 14 });
  expect(bold).toBe('&14&"-,Bold"&K00FF002024');
  expect(headerFontOf(bold)).toEqual({ name: '', isBold: true, isItalic: false, isUnderlined: false, size: 14 });
});
