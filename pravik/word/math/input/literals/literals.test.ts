/*
 * Checks the word tables against the tokenizer: how many words each kind holds, which word is
 * written for a symbol, whether that word reads back as the same symbol, and where a text is cut
 * into tokens. Most token checks go through a helper that runs one tokenizer to the end of a text;
 * the escaped slash needs the style of each token, so its test drives a tokenizer itself.
 */
import { describe, expect, it } from 'vitest';
import { VJUST_BOT, VJUST_TOP } from '../../../../common/base/codes/equations.ts';
import { Tokenizer } from '../Tokenizer.ts';
import { UnicodeWordList } from './LexerLiterals.ts';
import { getSymbolsToLaTeX, MathLiterals } from './MathLiterals.ts';
import { getMathFontChars } from './mathFonts.ts';

const { operand, lBrackets, rBrackets, horizontal, nary, accent, matrix, space, hbrack, font, divide } = MathLiterals;

function tokensOf(text: string, isLaTeX: boolean): [unknown, string][] {
  const tokenizer = new Tokenizer(isLaTeX);
  tokenizer.Init(text);
  const tokens: [unknown, string][] = [];
  while (tokenizer.IsHasMoreTokens()) {
    // Peeking must leave the position alone: the next read has to give an equal token, or the peek
    // has swallowed one.
    const peeked = tokenizer.GetNextToken(true);
    const token = tokenizer.GetNextToken();
    expect(peeked).toEqual(token);
    tokens.push([token.class, token.data!]);
  }
  // Reading past the end gives a token without a class instead of throwing.
  expect(tokenizer.GetNextToken().class).toBeUndefined();
  return tokens;
}

describe('the vocabulary', () => {
  it('holds the words of each kind', () => {
    // Counts distinct words, so a change to a table that adds or drops one must change its number
    // here too.
    const sizes = [operand, lBrackets, rBrackets, horizontal, nary, accent, matrix, space, hbrack, font].map(
      ({ id, LaTeX }) => [id, Object.keys(LaTeX).length],
    );
    expect(sizes).toEqual([
      [3, 78],
      [4, 19],
      [5, 16],
      [8, 17],
      [15, 22],
      [19, 25],
      [21, 18],
      [23, 14],
      [28, 12],
      [31, 23],
    ]);
  });

  it('writes a symbol by its first word', () => {
    // Several words can share a symbol, and table order decides: \gets stands before \leftarrow,
    // so ← is written as \gets.
    expect([horizontal.Unicode['←'], operand.Unicode['Γ'], hbrack.Unicode['▁'], accent.Unicode['\u0302']]).toEqual([
      '\\gets',
      '\\Gamma',
      '\\underbar',
      '\\hat',
    ]);
    expect(lBrackets.SearchU('\\left')).toBe(false);
    expect('\\left' in UnicodeWordList).toBe(false);
    expect(['⎴', '\\overbracket', '▁', '('].map((text) => hbrack.GetPos(text))).toEqual([
      VJUST_TOP,
      VJUST_TOP,
      VJUST_BOT,
      undefined,
    ]);
  });

  it('has a LaTeX word for each symbol that reads back as it', () => {
    for (const [symbol, word] of Object.entries(getSymbolsToLaTeX())) {
      const [token, ...more] = tokensOf(word, true);
      const literal = Object.values(MathLiterals).find(({ id }) => id === token![0]);
      // The word must be one whole token, hence no further tokens. It is also passed as the
      // message, so a failure names it.
      expect([literal?.symbolOf(word), more.length], word).toEqual([symbol, 0]);
    }
  });

  it('has styled letters where Unicode has them', () => {
    const { '\\mathbb': double, '\\frak': fraktur, '\\mathfrak': same, '\\mathtt': typewriter } = font.GetTypes();
    expect(fraktur).toBe(same);
    // ℝ and ℭ come from the lists of exceptions, while 𝕩 is computed: 0x1d552 + 0x78 - 0x61 =
    // 0x1d569.
    expect([
      getMathFontChars()['R']![double!],
      getMathFontChars()['x']![double!],
      getMathFontChars()['C']![fraktur!],
    ]).toEqual(['ℝ', '𝕩', 'ℭ']);
    // Fraktur has no digits, so its entry stays undefined.
    expect([getMathFontChars()['9']![typewriter!], getMathFontChars()['9']![fraktur!]]).toEqual(['𝟿', undefined]);
  });
});

describe('the tokenizer', () => {
  it('takes the longest word', () => {
    const read = (text: string, isLaTeX = true) => tokensOf(text, isLaTeX).map(([, data]) => data);
    // No word goes on past \alpha here, so "bet" falls apart into letters, while \int wins over
    // the shorter \in.
    expect(read('\\alphabet\\in t\\int')).toEqual(['α', 'b', 'e', 't', '∈', ' ', 't', '∫']);
    expect(read('\\omega\\foo', false)).toEqual(['\\omega', '\\', 'f', 'o', 'o']);
    expect(tokensOf('\\begin{pmatrix}\\{', true)).toEqual([
      [matrix.id, '\\begin{pmatrix}'],
      [lBrackets.id, '\\{'],
    ]);
  });

  it('marks an escaped slash, and it alone', () => {
    const tokenizer = new Tokenizer();
    tokenizer.Init('a\\/b');
    const tokens = [1, 2, 3].map(() => tokenizer.GetNextToken());
    // The backslash gives no token of its own; its trace is the mark on the slash, which must not
    // carry over to b.
    expect(tokens.map(({ data, style }) => [data, style.metaData.getIsEscapedSlash()])).toEqual([
      ['a', false],
      ['/', true],
      ['b', false],
    ]);
    expect(tokens[1]!.class).toBe(divide.id);
  });
});
