import { expect, test } from 'vitest';
import { Font } from '../styles/Font.ts';
import { CMultiTextElem } from './CMultiTextElem.ts';
import { formatPieces, replaceInPieces, retypePieces } from './editedPieces.ts';

const raised = Object.assign(new Font(), { va: 1 });
const area = [new CMultiTextElem('m'), new CMultiTextElem('2', raised), new CMultiTextElem('/s')];
const shown = (pieces: readonly CMultiTextElem[]): string =>
  pieces.map(({ text, format }) => (format?.va ? `^${text}^` : text)).join('');

test.each([
  ['m2/h', 'm^2^/h'],
  ['m23/s', 'm^23^/s'],
  ['A m2/s', 'A m^2^/s'],
  ['m/s', 'm/s'],
  ['', ''],
  ['kg', 'kg'],
])('what stays of a text keeps its looks when it becomes %s', (text, expected) => {
  expect(shown(retypePieces(area, text))).toBe(expected);
});

test('some letters get another look', () => {
  const change = (font: Font): void => font.setVerticalAlign(1);
  expect(shown(formatPieces([new CMultiTextElem('mg L-1')], 4, 6, new Font(), change))).toBe('mg L^-1^');
  expect(shown(formatPieces(area, 0, 2, new Font(), (font) => font.setVerticalAlign(null)))).toBe('m2/s');
});

test.each([
  [/2/g, '3', 'm^3^/s'],
  [/m|s/g, 'km', 'km^2^/km'],
  [/2\//g, '', 'ms'],
  [/m2/g, 'km3', 'km^3^/s'],
  [/2.s/g, '3/s', 'm^3^/s'],
  [/^.*/gs, 'kg', 'kg'],
])('what stands beside %s keeps its look when that is replaced', (pattern, replacement, expected) => {
  expect(shown(replaceInPieces(area, pattern, () => replacement))).toBe(expected);
});
