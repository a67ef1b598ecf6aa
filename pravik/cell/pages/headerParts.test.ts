import { expect, it } from 'vitest';
import { headerPartsOf, joinHeader, shownHeader, storedHeader } from './headerParts.ts';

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
