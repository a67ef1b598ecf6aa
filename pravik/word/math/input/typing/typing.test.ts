/*
 * Checks how math typed as plain text turns into built elements, and probes single decisions of
 * the pass that does it. In the first two tables, typed() feeds a string into one root argument
 * symbol by symbol, runs the correction after each, and compares what the root shows at the end.
 * The last group hands a whole text to a new ProceedTokens and asks one question of it, so no
 * typing order is involved. Expected strings write an element as its name with its arguments in
 * square brackets, parted by "|".
 */
import { beforeAll, describe, expect, it, onTestFinished, test } from 'vitest';
import { setCurrentCultureInfo } from '../../../../common/numbers/index.ts';
import { TestArgument, TestElement, TestRun, useTestModel } from '../testing/model.ts';
import { ConvertBracket } from './ConvertBracket.ts';
import { ProceedTokens } from './ProceedTokens.ts';
import { StartAutoCorrectionMath } from './StartAutoCorrectionMath.ts';

beforeAll(useTestModel);

/** The argument that a conversion left to be filled. */
function selectedIn(argument: TestArgument): TestArgument | undefined {
  // Searches depth first and in order, so the first selected argument wins, however deep it lies.
  for (const item of argument.Content) {
    if (!(item instanceof TestElement)) continue;
    for (const inner of item.Content) {
      const found = inner.isSelected ? inner : selectedIn(inner);
      if (found) return found;
    }
  }
  return undefined;
}

function typed(text: string): string {
  const root = new TestArgument('');
  let content = root;
  // Iterating a string walks code points, so "x̂ " is typed as the letter, then the combining mark
  // U+0302, then the space.
  for (const symbol of text) {
    const selected = selectedIn(root);
    if (selected) {
      // Unless the flag is cleared, this argument would be found first again when a later
      // conversion selects another one.
      selected.isSelected = false;
      content = selected;
    }
    content.Correct_Content();
    // The cursor may stand on a built element, which takes no text; the item behind it is then
    // taken to be a run.
    if (!(content.Content[content.CurPos] instanceof TestRun)) content.CurPos++;
    const run = content.Content[content.CurPos] as TestRun;
    run.AddText(symbol, run.State.ContentPos);
    StartAutoCorrectionMath(content);
  }
  // By now content may be an argument deep inside the root, so the root is what gets compared.
  return root.shown();
}

describe('typing', () => {
  // In "a+1/2+b" the slash only waits, and the second plus builds the fraction from 1 and 2,
  // leaving "a+" outside it.
  it.each([
    ['a+1/2+b', 'a+frac/[1|2]+b'],
    ['1/2 x', 'frac/[1|2]x'],
    ['a / b ', 'a / b '],
    ['a/b/c ', 'frac/[a|frac/[b|c]]'],
    ['f(x)/g(x)+1', 'frac/[f⟮()⟯[x]|g⟮()⟯[x]]+1'],
    ['(a+b)/c ', 'frac/[a+b|c]'],
    ['〖a+b〗/c ', 'frac/[a+b|c]'],
    ['[a]/b ', 'frac/[⟮[]⟯[a]|b]'],
    ['x_1^2 +x^-1 ', '_^[x|1|2]+^[x|-1]'],
    ['x^(1/2) ', '^[x|frac/[1|2]]'],
    ['(_1^2)X ', 'pre[X|1|2]'],
    ['_1^2 Y ', 'pre[Y|1|2]'],
    ['E=mc^2, x', 'E=m^[c|2], x'],
    ['√(a/b) +√x+c', '√[|frac/[a|b]]+√[|x]+c'],
    ['∑_(i=1)^n x', '∑[x|i=1|n]'],
    ['∑_(i=1)^n▒x ', '∑[x|i=1|n]'],
    ['sin x', 'func[sin|x]'],
    ['basin x ', 'basin x '],
    ['x_max ', '_[x|max]'],
    ['v_"max"^2 +m_"air"=1', '_^[v|max|2]+_[m|air]=1'],
    ['x^2√2 +1/n∑_i x', '^[x|2]√[|2]+frac/[1|n]∑[x|i|]'],
    ['6CO_2 +6H_2 O->C_6 H_12 O_6+6O_2+x', '6C_[O|2]+6_[H|2]O→_[C|6]_[H|12]_[O|6]+6_[O|2]+x'],
    ['lim┬(x→0) f', 'func[┬[lim|x→0]|f]'],
    ['(a+b) |x| ├[x┤) ', '⟮()⟯[a+b]⟮||⟯[x]⟮[)⟯[x]'],
    ['{x/y┤ ', '⟮{.⟯[frac/[x|y]]'],
    ['{\\eqarray(x\\le 1@y)┤ ', '⟮{.⟯[EqArray[x≤1|y]]'],
    ['((a/b ', '((frac/[a|b]'],
    ['■(1&2@3&4) ', 'matrix2[1|2|3|4]'],
    ['x̂ ', 'acc302[x]'],
    ['[∑_a^x▒y] ', '⟮[]⟯[∑[y|a|x]]'],
    ['■(∑_a^x▒y&b@c&d) ', 'matrix2[∑[y|a|x]|b|c|d]'],
    ['"a/b" +"a', 'a/b+"a'],
    ['1/2 3/4 ', 'frac/[1|2]frac/[3|4]'],
    ['3.14/2 +1/√2 ', 'frac/[3.14|2]+frac/[1|√[|2]]'],
    ['\\alpha\\beta +\\phantom(a) ', 'αβ+Phantom[a]'],
    ["sin(x)+log_2(x)+f'' ", 'func[sin|⟮()⟯[x]]+func[_[log|2]|⟮()⟯[x]]+^[f|′′]'],
    ['a->b+-c', 'a→b±c'],
    ['\\alpha+\\beta x\\foo ', 'α+βx\\foo '],
    ['((\\alpha ', '((α'],
    ['√((\\partial f/\\partial x)^2 \\Delta x) ', '√[|^[⟮()⟯[frac/[∂f|∂x]]|2]Δx]'],
    ['((1/\\sqrt 2 ) ) ', '⟮()⟯[⟮()⟯[frac/[1|√[|2]]]]'],
    ['((\\sum _i x_i )/n) ', '⟮()⟯[frac/[∑[_[x|i]|i|]|n]]'],
    ['\\sqrt(x) ', '√[|x]'],
    ['(\\matrix(a&b@c&d) ) ', '⟮()⟯[matrix2[a|b|c|d]]'],
    ['a+\\foo(x) ', 'a+\\foo⟮()⟯[x]'],
    ['E=mc^2#(1)', 'E=m^[c|2]#(1)'],
    // What stands together is built together.
    ['(a/b)c=2sin(x)cos(x) ', '⟮()⟯[frac/[a|b]]c=2func[sin|⟮()⟯[x]]func[cos|⟮()⟯[x]]'],
    ["(f/g)'=f'g(x)+a/b' ", '^[⟮()⟯[frac/[f|g]]|′]=^[f|′]g⟮()⟯[x]+frac/[a|^[b|′]]'],
    ['√(2)√3=2(a/b)√x+√(b^2 /4+c) ', '√[|2]√[|3]=2⟮()⟯[frac/[a|b]]√[|x]+√[|frac/[^[b|2]|4]+c]'],
    ["v_1'=e^-x^2 +2^-(x+1) +Na^+ ", '_^[v|1|′]=^[e|-^[x|2]]+^[2|-⟮()⟯[x+1]]+N^[a|+]'],
    ['_92^235 U+5!=(1/2 /3) ', 'pre[U|92|235]+5!=⟮()⟯[frac/[frac/[1|2]|3]]'],
    ['|a/b|c=|■(a&b@c&d)| ', '⟮||⟯[frac/[a|b]]c=⟮||⟯[matrix2[a|b|c|d]]'],
    [`"don't (a/b)"x=1`, "don't (a/b)x=1"],
    ['2\\times3\\alpha_1+x', '2×3_[α|1]+x'],
    ["\\theta'=x^2\\cdot y'+e^-(t/2) ", '^[θ|′]=^[x|2]⋅^[y|′]+^[e|-frac/[t|2]]'],
  ])('%s gives %s', (text, shown) => {
    expect(typed(text)).toBe(shown);
  });
});

// A comma between digits belongs to the number, so "1/0,5+" has the denominator 0,5. In "x^2,y"
// the letter behind the comma leaves it outside the script.
test.each([
  ['12,5/2,5 ', 'frac/[12,5|2,5]'],
  ['1/0,5+x_1,2 ', 'frac/[1|0,5]+_[x|1,2]'],
  ['10^-0,5 m', '^[10|-0,5]m'],
  ['E=mc^2, x', 'E=m^[c|2], x'],
  ['x^2,y', '^[x|2],y'],
  ['x_1,x_2 ', '_[x|1],_[x|2]'],
  ['(1/2, 3/4) ', '⟮()⟯[frac/[1|2], frac/[3|4]]'],
  ['(1/2;3/4) ', '⟮()⟯[frac/[1|2];frac/[3|4]]'],
])('where people write numbers with a comma, %s gives %s', (text, shown) => {
  setCurrentCultureInfo(1031);
  // The culture outlives a test, so it is put back even when the expectation fails; otherwise
  // later tests would read commas differently.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  expect(typed(text)).toBe(shown);
});

describe('a look at what was typed', () => {
  const look = (text: string): ProceedTokens => new ProceedTokens(new TestArgument(text));

  it('changes nothing where nothing can be built', () => {
    for (const text of ['a+b', '((a', 'x)']) {
      const pass = look(text);
      expect(pass.ConvertByOperator(), text).toBe(false);
      expect((pass.oCMathContent as TestArgument).shown()).toBe(text);
    }
  });

  it('knows brackets, blocks and scripts before their base', () => {
    const pass = look('√(a+b)c');
    // The last entry of Tokens.all is the root sign, though it comes first in the text. The block
    // behind it ends at ")", without "c".
    const [root] = pass.Tokens.all.slice(-1);
    const block = pass.GetContentBlockAfter(root!)!;
    expect([block.start.GetText(), block.end.GetText()]).toEqual(['(', ')']);
    const last = look('a+');
    expect(last.GetContentBlockAfter(last.Tokens.all[0]!)).toBeUndefined();
    // Pre-scripts need both scripts and a space behind the base: the second text has no upper
    // script, the third no space.
    const preScripts = ['(_1^2)X ', '(_1)X ', '(_1^2)X'].map((text) => {
      const typedText = look(text);
      return typedText.IsPreScript(typedText.GetAbsolutePreLast());
    });
    expect(preScripts).toEqual([true, false, false]);
  });

  it('converts a bracket when all of them close', () => {
    const results = ['a(b/c) ', '(a(b/c) ', '[b/c] '].map((text, i) => {
      const { Tokens, oCMathContent } = look(text);
      // Array items are evaluated left to right, so shown() reads the content after ConvertBracket
      // has worked on it.
      return [ConvertBracket(Tokens.brackets, oCMathContent, i === 2), (oCMathContent as TestArgument).shown()];
    });
    expect(results).toEqual([
      [true, 'a⟮()⟯[frac/[b|c]]'],
      [false, '(a(b/c) '],
      [true, '[frac/[b|c]]'],
    ]);
  });
});
