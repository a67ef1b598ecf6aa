/*
 * Feeds small pieces of markup to the shared MathML reader and compares the equations it builds
 * with a compact text form, or looks at the properties set on single runs. The pieces are wrapped
 * in a math element first, except where the wrapper itself or the text properties are under test.
 * The test model has to be set up before anything is read, as the checks rely on its argument and
 * run classes.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import { type TestArgument, TestRun, useTestModel } from '../testing/model.ts';
import { MathML } from './MathML.ts';

beforeAll(useTestModel);

const read = (markup: string): TestArgument => MathML.toParaMath(`<math>${markup}</math>`).Root as TestArgument;
/**
 * Looks at the top level only: runs inside a fraction or another nested argument are not found,
 * and empty runs are dropped so that indexes count visible text.
 */
const runs = (markup: string): TestRun[] =>
  read(markup).Content.filter((item): item is TestRun => item instanceof TestRun && item.Content.length > 0);

/** Short names for the markup of the table below. */
const markup = (text: string): string =>
  text.replace(/(\w+)'([^ ']*)'/gu, (_, name: string, value: string) => `<m${name}>${value}</m${name}>`);

describe('MathML', () => {
  // Each row pairs markup with the expected shape, where brackets hold the arguments in order and
  // an empty one stays blank. An integral shows its operand first, then the lower and the upper
  // limit: ∫[f|D|] has no upper one. In the shorthand i'x' stands for an mi element around x.
  it.each([
    ["i'x' o'+' n'12'", 'x+12'],
    ["<mfrac>i'a' i'b'</mfrac>", 'frac/[a|b]'],
    [`<mfrac linethickness="0">i'n' i'k'</mfrac>`, 'frac¦[n|k]'],
    ["<msqrt>i'a' o'+' i'b'</msqrt>", '√[|a+b]'],
    ["<mroot>i'a' n'3'</mroot>", '√[3|a]'],
    ["<mroot>i'a' n'3' n'4'</mroot>", '√[|a34]'],
    ["<mfenced>i'a' i'b'</mfenced>", '⟮()⟯[a|b]'],
    [`<mfenced open="[" close="">i'a'</mfenced>`, '⟮[)⟯[a]'],
    ["i'f' o'(' i'x' o')' o'|' i'y' o'|'", 'f⟮()⟯[x]⟮||⟯[y]'],
    ["o'(' i'x'", '(x'],
    ["i'P' o'(' i'A' o'|' i'B' o')' text'&#xa0;if&#xa0;' i'A'", 'P⟮()⟯[A|B]\u00a0if\u00a0A'],
    ["o'{' <mtable><mtr>i'a'</mtr><mtr>i'b'</mtr></mtable>", '⟮{.⟯[matrix1[a|b]]'],
    [`i'ln' o'\u2061' <mo stretchy="false">(</mo> i'x' <mo stretchy="false">)</mo> i'y'`, 'func[ln|(x)]y'],
    ["<mover>i'x' o'ˉ'</mover>", 'acc305[x]'],
    ["<msup>i'x' n'2'</msup><msub>i'y' n'1'</msub>", '^[x|2]_[y|1]'],
    ["<msubsup>i'x' n'1' n'2'</msubsup>", '_^[x|1|2]'],
    ["<mmultiscripts>i'X' <none/> <none/> <mprescripts/> n'1' n'2'</mmultiscripts>", 'pre[_^[X||]|1|2]'],
    ["<munderover>o'∑' i'i' i'n'</munderover> i'i' o'=' n'1'", '∑[i|i|n]=1'],
    ["<msub>o'∫' i'D'</msub> i'f'", '∫[f|D|]'],
    ["<mover>i'x' o'̂'</mover><mover>i'v' o'→'</mover>", 'acc302[x]acc20d7[v]'],
    ["<mover>i'x' o'⏞'</mover><munder>i'x' o'⏟'</munder>", '⏞↑[x]⏟↓[x]'],
    ["<munder>i'lim' <mrow>i'x' o'→' n'0'</mrow></munder>", '┬[lim|x→0]'],
    ["<munderover>i'X' i'ab' i'cd'</munderover>", '┴[┬[X|ab]|cd]'],
    ["i'sin' o'\u2061' i'x' i'y'", 'func[sin|x]y'],
    ["i'sin' o'\u2061' <mrow>n'2' i'x'</mrow> i'y'", 'func[sin|2x]y'],
    ["<msub>o'∑' i'i'</msub> <mrow>o'−' i'a' o'+' i'b'</mrow> o'+' i'c'", '∑[−a+b|i|]+c'],
    [`<menclose notation="box">i'x'</menclose>`, 'BorderBox[x]'],
    ["<mphantom>i'x' o'+'</mphantom>i'y'", 'Phantom[x+]y'],
    ["<mtable><mtr><mtd>i'a'</mtd><mtd>i'b'</mtd></mtr><mtr>i'c'</mtr><mtr/></mtable>", 'matrix2[a|b|c|||]'],
    ["<mtable><mtr><mtr><mtd>i'a'</mtd></mtr><mtr><mtd>i'b'</mtd></mtr></mtr></mtable>", 'matrix1[a|b]'],
    ["<semantics>i'a' <annotation>text</annotation></semantics><BR/>i'b'", 'ab'],
    ["o'&sum;' i'&alpha;' o'&isin;' i'sin' o'&ApplyFunction;' i'x'", '∑α∈func[sin|x]'],
  ])('%s', (text, shown) => {
    // A shorthand value ends at a space, so the row with "if" has to spell its spaces as character
    // references. Elements written out in full pass through unchanged.
    expect(read(markup(text)).shown()).toBe(shown);
  });

  it('takes a prefix and refuses other markup', () => {
    expect((MathML.toParaMath('<m:math><m:mi>x</m:mi></m:math>').Root as TestArgument).shown()).toBe('x');
    // The first four fail the check for a math root; the last passes it but breaks off inside a
    // token. All must still give an empty equation and not throw.
    for (const text of [undefined, '', 'text', '<svg><mi>x</mi></svg>', '<math><mi>'] as const) {
      expect((MathML.toParaMath(text).Root as TestArgument).shown()).toBe('');
    }
  });

  it('reads colours, sizes and line breaks of tokens', () => {
    // Percentages are taken of 16, so 150% gives 24. A share of 0 counts as no size, and 2em is
    // neither a percentage nor a known name.
    const sizes = ['150%', '0%', '2em', 'big'].map((size) => runs(`<mi mathsize="${size}">x</mi>`)[0]!.set['size']);
    expect(sizes).toEqual([24, undefined, undefined, 20]);
    expect(runs('<mi mathcolor="red">x</mi>')[0]!.set['color']).toEqual([255, 0, 0]);
    const lines = '<mo id="a">=</mo><mo linebreak="newline" indenttarget="a">+</mo><mo linebreak="newline">−</mo>';
    // A newline takes effect only if its indenttarget is an id that has been read: the plus points
    // to "a", the minus names no target.
    expect(runs(lines).map((run) => run.set['break'])).toEqual([undefined, true, undefined]);
  });

  it('reads the letters of other alphabets', () => {
    const variants = ['double-struck', 'bold', ''].map((name) => runs(`<mi mathvariant="${name}">R</mi>`)[0]!);
    // Double-struck replaces the letter itself and needs no style, whereas bold keeps the plain R
    // and sets a style number.
    expect(variants.map((run) => [run.text, run.mathStyle])).toEqual([
      ['ℝ', undefined],
      ['R', 0],
      ['R', undefined],
    ]);
    // Without a mathvariant, a name such as sin still gets a style, unlike the single R with an
    // empty one above.
    expect(runs('<mi>sin</mi>')[0]!.mathStyle).toBe(3);
  });

  it('sets the font of equations on the properties that it is given', () => {
    const properties = new CTextPr();
    const equation = MathML.toParaMath('<math><mi>x</mi></math>', properties);
    expect(properties.RFonts!.Ascii!.Name).toBe('Cambria Math');
    // Identity matters here: the run holds the caller's own object, so later changes to it would
    // show in the equation as well.
    expect((equation.Root.Content[0] as TestRun).Pr).toBe(properties);
  });

  it('reads markup of any depth', () => {
    for (const name of ['mrow', 'msqrt', 'mtr', 'mtd', 'mtable']) {
      // At 20,000 levels, a reader that called itself for each nested element would risk
      // overflowing the call stack. The outer table gives rows and cells a table to stand in.
      const deep = `<mtable>${`<${name}>`.repeat(20_000)}<mi>x</mi>${`</${name}>`.repeat(20_000)}</mtable>`;
      expect(() => read(deep)).not.toThrow();
    }
  });
});
