/*
 * Builds equation records byte by byte for both versions, passes them to equationOfRecords and
 * compares the resulting XML in a short notation. A part is a function of the version, so one
 * description of an equation yields the bytes of either format. Small builders for lines, letters
 * and templates nest into each other, and the equation builder puts a header before them. The last
 * test feeds cut and unknown records, for which no equation may come back.
 */
import { expect, test } from 'vitest';
import type { XmlElement } from '../xml/XmlElement.ts';
import { equationOfRecords } from './equationObject.ts';

/** An equation in short: `sSup(e:x sup:2)`. */
const short = ({ name, children, text, attributes }: XmlElement): string => {
  // Properties of a run become an empty string, so trimming removes the gap that they would leave
  // before the letters.
  const inner = children.map(short).join(' ').trim();
  const plain = name.slice(2);
  if (['r', 't', 'oMath'].includes(plain)) return inner || text;
  if (plain === 'rPr') return '';
  if (attributes.length) return `${plain}=${attributes[1]}`;
  return `${plain}(${inner})`;
};

type Bytes = readonly number[];
type Part = (version: 3 | 5) => Bytes;
const Style = { variable: 3, symbol: 6, number: 8, function: 2 } as const;

/**
 * A line is tag 1, its parts and a closing 0. Version 5 has a byte of options after the tag.
 */
const line =
  (...parts: readonly Part[]): Part =>
  (version) => [1, ...(version === 5 ? [0] : []), ...parts.flatMap((part) => part(version)), 0];
/**
 * A line marked as absent has option 1 and no closing 0. Version 3 packs the option into the upper
 * half of the tag, which gives 0x11.
 */
const nothing: Part = (version) => (version === 5 ? [1, 1] : [0x11]);
const letters =
  (text: string, style: number, marks: Bytes = []): Part =>
  (version) =>
    Array.from(text).flatMap((letter) => {
      const code = letter.charCodeAt(0);
      // A letter with marks has option 1 in version 5 and 2 in version 3, where the tag becomes 2
      // | (2 << 4) = 34. Its marks follow the code and end with a 0 of their own.
      const options = marks.length ? (version === 5 ? 1 : 2) : 0;
      const head = version === 5 ? [2, options] : [2 | (options << 4)];
      const own = marks.flatMap((mark) => (version === 5 ? [6, 0, mark] : [6, mark]));
      return [...head, style + 128, code & 255, code >> 8, ...(marks.length ? [...own, 0] : [])];
    });
const x = letters('x', Style.variable);
const n = letters('n', Style.variable);
const two = letters('2', Style.number);
const template =
  (
    selector: Readonly<Record<3 | 5, readonly [selector: number, variation: number]>>,
    ...parts: readonly Part[]
  ): Part =>
  (version) => {
    // The same template can have another number and variation in each version, so a case gives
    // both pairs.
    const [number, variation] = selector[version];
    const head = version === 5 ? [3, 0] : [3];
    return [...head, number, variation, 0, ...parts.flatMap((part) => part(version)), 0];
  };
const equation = (version: 3 | 5, ...parts: readonly Part[]): Uint8Array => {
  const start =
    version === 5 ? [5, 1, 0, 5, 0, 68, 83, 77, 84, 0, 0, 19, 65, 0, 17, 1, 66, 0, 8, 1, 0] : [3, 1, 1, 3, 0];
  return new Uint8Array([...start, 10, ...line(...parts)(version), 0]);
};
const superscript = template({ 3: [15, 0], 5: [28, 0] }, nothing, line(two));

const cases: readonly (readonly [what: string, parts: readonly Part[], expected: string])[] = [
  ['letters', [letters('2x', Style.variable), letters('+', Style.symbol)], '2x+'],
  ['a power of the letter before it', [letters('ax', Style.variable), superscript], 'a sSup(e(x) sup(2))'],
  ['a power of a whole number', [letters('10', Style.number), superscript], 'sSup(e(10) sup(2))'],
  [
    'scripts on both sides',
    [x, template({ 3: [15, 2], 5: [29, 0] }, line(n), line(two))],
    'sSubSup(e(x) sub(n) sup(2))',
  ],
  [
    'a script before its letter, without an empty place',
    [template({ 3: [44, 0], 5: [29, 1] }, nothing, line(two)), x],
    'sPre(sub(\u200b) sup(2) e(x))',
  ],
  ['a fraction', [template({ 3: [14, 0], 5: [11, 0] }, line(x), line(two))], 'f(num(x) den(2))'],
  ['a root', [template({ 3: [13, 0], 5: [10, 0] }, line(x), nothing)], 'rad(radPr(degHide=1) deg() e(x))'],
  ['brackets', [template({ 3: [1, 0], 5: [1, 3] }, line(x), letters('()', 22))], 'd(dPr(begChr=( endChr=)) e(x))'],
  [
    'a sum with its limits',
    [
      template(
        { 3: [29, 1], 5: [16, 0x70] },
        line(x),
        line(letters('i', Style.variable), letters('=', Style.symbol), letters('1', Style.number)),
        line(n),
        letters('∑', 22),
      ),
    ],
    'nary(naryPr(chr=∑ limLoc=undOvr) sub(i=1) sup(n) e(x))',
  ],
  ['a letter with a hat', [letters('x', Style.variable, [9])], 'acc(accPr(chr=\u0302) e(x))'],
  ['a letter that is derived', [letters('f', Style.variable, [5])], 'sSup(e(f) sup(′))'],
];

// Both versions must give the same text, so a case also checks that the two numberings of
// templates agree.
test.each(cases)('old equations: %s', (_what, parts, expected) => {
  for (const version of [3, 5] as const) expect(short(equationOfRecords(equation(version, ...parts))!)).toBe(expected);
});

test('the letters of the older version are those of its fonts', () => {
  expect(short(equationOfRecords(equation(3, letters('a', 4), letters('\u00a3', 6)))!)).toBe('α≤');
});

test('an equation that is not understood in full stays a picture', () => {
  const whole = equation(3, template({ 3: [14, 0], 5: [11, 0] }, line(x), line(two)));
  // Cuts the records at every length short of the whole, so even a missing last 0 must give no
  // equation.
  for (let end = 0; end < whole.length; end++) expect(equationOfRecords(whole.subarray(0, end))).toBeUndefined();
  // Thousands of lines opened inside each other must end as an equation that is not understood. An
  // overflow of the stack would be another kind of error, which equationOfRecords throws on.
  const deep = new Uint8Array([3, 1, 1, 3, 0, ...new Array<number>(5000).fill(1)]);
  const unknownTemplate = equation(3, template({ 3: [77, 0], 5: [77, 0] }, line(x)));
  const unknownVersion = new Uint8Array([9, ...whole.subarray(1)]);
  for (const bytes of [deep, unknownTemplate, unknownVersion]) expect(equationOfRecords(bytes)).toBeUndefined();
});
