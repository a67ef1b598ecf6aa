/*
 * Checks reading order, line breaks and search on short samples whose results can be read as text.
 * The cases of direction share one helper, which feeds letters to a flow and builds the line from
 * what its handler gets back. The other tests call the functions directly and share no state.
 */
import { expect, test } from 'vitest';
import { BidiFlow } from './BidiFlow.ts';
import type { Surroundings } from './bidiLevels.ts';
import { DIRECTION, getPairedBracket, getType, isPairedBracket, TYPE } from './KweBidi.ts';
import { canBreakBetween } from './lineBreaks.ts';
import { SoughtText } from './SoughtText.ts';

/** The text as it stands on its line, left to right; what runs right to left is in capitals. */
function laid(text: string, isRtl = false, around?: Surroundings): string {
  let line = '';
  const flow = new BidiFlow<string>({
    handleBidiFlow: (letter, direction) => {
      // Small letters came out left to right, so a wrong direction shows even where the place is
      // right. Letters that were small before show it by their place alone: the override turns
      // "abc" into "cba".
      line += direction === DIRECTION.R ? letter : letter.toLowerCase();
    },
  });
  flow.begin(isRtl, around && (() => around));
  for (const letter of text) {
    const code = letter.codePointAt(0)!;
    // Capitals are given the class of Hebrew in place of their own, and ² that of a note; other
    // signs keep their real class.
    flow.add(letter, /[A-Z]/.test(letter) ? TYPE.R : letter === '²' ? TYPE.NOTE : getType(code), code);
  }
  // The line is complete only now: from right to left, its leftmost letter may be the last one
  // added.
  flow.end();
  return line;
}

// Capitals stand for Hebrew, and ² for the sign of a note.
test.each([
  ['plain text', 'office 12', false, 'office 12'],
  ['a phrase in English', 'see SHALOM OLAM, ok', false, 'see MALO MOLAHS, ok'],
  ['a number after Hebrew', 'A 12.5 b', false, '12.5 A b'],
  ['English in Hebrew', 'SHALOM abc 3', true, 'abc 3 MOLAHS'],
  ['English with brackets in Hebrew', 'A abc (def) B', true, 'B abc (def) A'],
  ['English in brackets in Hebrew', 'A (abc 1): 5 B', true, 'B 5 :)abc 1( A'],
  ['Hebrew in brackets in English', 'a (B) 1 [c D]', false, 'a (B) 1 [c D]'],
  ['spaces at the end', 'AB  ', true, '  BA'],
  ['a note behind a number', 'A 10/34², b 5²', true, 'b 5² ,²10/34 A'],
  ['an override', '\u202eabc\u202c d', false, '\u202e\u202ccba d'],
  ['an isolate', 'a \u2067bC\u2069 1', false, 'a \u2067Cb\u2069 1'],
])('%s stands on its line as people read it', (_, text, isRtl, line) => {
  expect(laid(text, isRtl)).toBe(line);
});

// The pair gives the classes before and behind the line. Behind an L, "12, abc" is one run from
// left to right; behind an AL, the parts of "12-05" change places.
test.each<[text: string, around: Surroundings, line: string]>([
  ['A abc,', [0, TYPE.L], 'abc, A'],
  ['A abc,', [0, TYPE.EN], 'abc, A'],
  ['A abc,', [0, TYPE.R], ',abc A'],
  ['12, abc A', [TYPE.L, 0], 'A 12, abc'],
  ['12-05 A', [TYPE.AL, 0], 'A 05-12'],
  ['(A) B-C, ', [TYPE.L, TYPE.L], ' ,C-B )A('],
])('the line "%s" of a longer text goes on as that does', (text, around, line) => {
  expect(laid(text, true, around)).toBe(line);
});

test('characters know their class and their mirror', () => {
  expect([0x61, 0x5d0, 0x627, 0x661, 0x20, 0x1e900, 0x10ffff].map(getType)).toEqual([
    TYPE.L,
    TYPE.R,
    TYPE.AL,
    TYPE.AN,
    TYPE.WS,
    TYPE.R,
    TYPE.BN,
  ]);
  // The sign ≤ has a mirror, ≥, without being a bracket.
  expect([isPairedBracket(0x28), getPairedBracket(0x28), getPairedBracket(0x2264), isPairedBracket(0x61)]).toEqual([
    true,
    0x29,
    0x2265,
    false,
  ]);
});

// What cannot begin a line is asked first: 」 stays with 京 although ideographs part elsewhere, and
// で may then follow on a new line.
test.each([
  ['office', 'office'],
  ['well-known', 'well-|known'],
  ['2020-2024', '2020-|2024'],
  ['and/or', 'and/or'],
  ['a\u2014b', 'a\u2014|b'],
  ['a\u00a0b', 'a\u00a0b'],
  ['漢字「東京」です。', '漢|字|「東|京」|で|す。'],
  ['第3章', '第|3|章'],
  ['(a)b "c"', '(a)b "c"'],
  ['10%', '10%'],
])('a line of %s may end where a person expects it', (text, expected) => {
  const letters = Array.from(text);
  const marked = letters.map((letter, index) => {
    const next = letters[index + 1];
    return next && canBreakBetween(letter.codePointAt(0)!, next.codePointAt(0)!) ? `${letter}|` : letter;
  });
  expect(marked.join('')).toBe(expected);
});

test.each([
  ['שלום', 'שָׁלוֹם רב', true],
  ['שָׁלוֹם', 'שלום רב', false],
  ['محمد', 'مُحَمَّدٌ', true],
  ['ZOË', 'zoe\u0308 b', true],
  ['Dass es', 'Daſs es', true],
  ['Daſs', 'Dass', false],
  ['istanbul', 'İSTANBUL', true],
  ['ısparta', 'ISPARTA', true],
  ['IŞIK', 'ışık', true],
  ['kıl', 'kil', false],
  ['kil', 'kıl', false],
  ['ΟΔΟΣ', 'ΟΔΟΣΗΜΑΝΣΗ', true],
  ['μαι', 'Μαΐρη', true],
  ['ΑΘΗΝΑ', 'στην Αθήνα', true],
  ['Ρολόι', 'ΡΟΛΟΪ', true],
  ['αλλά', 'άλλα', false],
  ['που', 'πού', false],
])('a list is searched for "%s" as people write it: %s', (sought, text, isFound) => {
  expect(new SoughtText(sought).isIn(text)).toBe(isFound);
});

// The signs in which the found text differs from the sought one pass to the new text. From "250
// 000 €" come a narrow blank between figures and another before €, while "12 rue" keeps its plain
// one. A new text equal to the sought one stays as typed, or nobody could replace a curly
// apostrophe by a straight one.
test.each([
  ["author's", 'author’s', "writer's", 'writer’s'],
  ['12,500', '１２，５００', '1,000 kg^t', '１，０００ kg^t'],
  ['１２％', '12%', '１５％', '15%'],
  ['(株)A', '（株）Ａ', 'B', 'Ｂ'],
  ['（株）Ａ', '(株)A', '（有）Ｂ、１，０００人！', '(有)B、1,000人！'],
  ['Ａ', 'Ａ', 'A', 'A'],
  ['"old" km', '„old“\u00a0km', '"new" miles', '„new“\u00a0miles'],
  ['e-mail', 'e\u2011mail', 'e^-post-box', 'e^-post\u2011box'],
  ['Jo Ray', 'Jo\u00a0Ray', 'Jo Ann Ray', 'Jo Ann Ray'],
  ['250 000 €', '250\u202f000\u00a0€', '1 250 000 €, 12 rue', '1\u202f250\u202f000\u00a0€, 12 rue'],
  ['250 €', '250\u00a0€', '1 250 €', '1\u00a0250\u00a0€'],
  ['1 250 000 euros', '1\u202f250\u202f000\u00a0euros', '980 000 euros, 2 lots', '980\u202f000\u00a0euros, 2 lots'],
  ["author's", 'author’s', "Author's", 'Author’s'],
  ["author's", 'author’s', "author's", "author's"],
  ['author’s', "author's", 'author’s', 'author’s'],
  ['author’s', "author's", 'writer’s', "writer's"],
])('for %s, found as %s, %s is written as %s', (sought, found, text, expected) => {
  expect(new SoughtText(sought).withSignsOf(found, text)).toBe(expected);
});
