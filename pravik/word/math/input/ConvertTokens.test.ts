/*
 * Checks equation texts by building them into a test argument and comparing the short notation
 * that its `shown` gives. The largest test also writes each equation back in both formats and
 * reads the result again, so a change in a parser, the builder or the writer can fail it. The
 * others cover the cursor, upright runs, matrix brackets and bracket codes.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { GetBracketCode } from './brackets.ts';
import { ConvertTokens, GetConvertContent } from './ConvertTokens.ts';
import { latexInput, unicodeInput } from './inputKinds.ts';
import { TestArgument, type TestRun, useTestModel } from './testing/model.ts';

beforeAll(useTestModel);

/**
 * Corrects the content after building, so the expectations describe the argument as
 * `Correct_Content` leaves it.
 */
function built(inputKind: number, text: string): TestArgument {
  const content = new TestArgument();
  GetConvertContent(inputKind, text, content);
  content.Correct_Content(true);
  return content;
}

describe('equations from text', () => {
  it('writes what it reads, in both formats', () => {
    // Pairs of a text and its notation. In 'a b/c  x' the space before the fraction only keeps 'a'
    // apart and goes; of the two behind it, the first ends the fraction and the second stays as
    // text.
    const equations = [
      ['a b/c  x', 'afrac/[b|c] x'],
      ['X~N', 'X~N'],
      ['(a+b)/(c-d)!', 'frac/[a+b|⟮()⟯[c-d]!]'],
      ['((a+b))/2', 'frac/[⟮()⟯[a+b]|2]'],
      ['f(x)/g^2 x^-1', 'frac/[f⟮()⟯[x]|^[g|2]]^[x|-1]'],
      ['12 2^x mc^2', '12^[2|x]m^[c|2]'],
      ['(a+b)^2 〖ab〗_1^n', '^[⟮()⟯[a+b]|2]_^[ab|1|n]'],
      ['(_1^2)X Y', 'pre[X|1|2]Y'],
      ['√(n&x)√2y', '√[n|x]√[|2y]'],
      ['∑_(i=1)^n▒i+1', '∑[i+1|i=1|n]'],
      ['∑_i▒(i)+1', '∑[i|i|]+1'],
      ['sin^2 2x+lim┬(x→0)⁡〖f+1〗', 'func[^[sin|2]|2x]+func[┬[lim|x→0]|f+1]'],
      ['ab̂¯(2x) a', 'aacc302[b]Bar[2x]a'],
      ['⏞(a+b)^n→┬k', '┴[⏞↑[a+b]|n]→↑[k]'],
      ['■(a/b&c@&d)x', 'matrix2[frac/[a|b]|c||d]x'],
      ['├[0,1┤)├{x∣y┤}', '⟮[)⟯[0,1]⟮{}⟯[x|y]'],
      ['n⒞k □(a) ▭b', '⟮()⟯[frac¦[n|k]]Box[a]BorderBox[b]'],
    ] as const;
    for (const [text, model] of equations) {
      const equation = built(unicodeInput, text);
      expect(equation.shown(), text).toBe(model);
      for (const inputKind of [unicodeInput, latexInput]) {
        const written = equation.GetTextOfElement(inputKind === latexInput).GetText();
        // LaTeX knows no plain spaces.
        const expected = inputKind === latexInput ? model.replaceAll(' ', '') : model;
        expect(built(inputKind, written).shown(), written).toBe(expected);
      }
    }
  });

  it('builds at the cursor', () => {
    const content = new TestArgument('abcd');
    // With the cursor behind 'ab', the run has to be split, and 'cd' must end up behind the
    // fraction.
    (content.Content[0] as TestRun).State.ContentPos = 2;
    GetConvertContent(unicodeInput, '1/2', content);
    expect(content.shown()).toBe('abfrac/[1|2]cd');
    const plain = new TestArgument('a');
    // A bare string goes in without a parser, so no fraction comes of it.
    ConvertTokens('1/2', plain);
    expect(plain.shown()).toBe('a1/2');
  });

  it('makes names and quoted text upright, and nothing beside them', () => {
    const styles = built(latexInput, 'a\\mathrm{d}x\\text{if }y').Content.map((item) => {
      const run = item as TestRun;
      return [run.text, run.MathPrp?.nor ? 'ordinary' : run.mathStyle];
    });
    expect(styles).toEqual([
      ['a', undefined],
      ['d', 3],
      ['x', undefined],
      ['if ', 'ordinary'],
      ['y', undefined],
    ]);
  });

  it('wraps matrices in the brackets of their environment', () => {
    const rows = 'a&b\\\\c&d';
    const matrix = (name: string): string => built(latexInput, `\\begin{${name}}${rows}\\end{${name}}`).shown();
    // A dot in the notation is a side without a bracket, as on the right of cases.
    expect(['pmatrix', 'Vmatrix', 'cases', 'matrix'].map(matrix)).toEqual([
      '⟮()⟯[matrix2[a|b|c|d]]',
      '⟮‖‖⟯[matrix2[a|b|c|d]]',
      '⟮{.⟯[matrix2[a|b|c|d]]',
      'matrix2[a|b|c|d]',
    ]);
  });
});

it('knows the characters of brackets', () => {
  const codes = ['〖', '.', '\\{', '\\|', '⟨', '\\langle', '\\rfloor', '├', 'x', undefined].map((token) =>
    GetBracketCode(token, 1),
  );
  expect(codes).toEqual([-1, -1, 123, 124, 10216, 10216, 8971, -1, 120, undefined]);
  // Around two sections '〖' is no longer -1 but has its own character code, 0x3016 or 12310.
  expect([GetBracketCode('〖', 2), GetBracketCode('〗', 2)]).toEqual([12310, 12311]);
});
