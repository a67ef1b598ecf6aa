/*
 * Sets a list of formulas in one column of text and draws it on a page of 794 by 1000. Fonts come
 * first, since the layout measures the characters. Then each formula becomes a paragraph of one
 * text flow, the flow is laid out once, and its paragraphs are drawn in order. The last formula is
 * read from LaTeX, the others from Unicode text.
 */
import { c_oKweMathInputType } from '#pravik/common/base/codes/equations.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import '#pravik/word/math/index.ts';
import { ParaMath } from '#pravik/word/math/ParaMath.ts';
import { TextFlow } from '../textFlow.ts';
import { useFonts } from './fonts.ts';

/** Formulas as Unicode text. Those with a label stand in a line of text. */
const formulas: readonly (string | readonly [label: string, formula: string])[] = [
  'x=(-b±√(b^2-4ac))/(2a)',
  '(x+a)^n=∑_(k=0)^n▒〖(n¦k) x^k a^(n-k)〗',
  'f(x)=a_0+∑_(n=1)^∞▒(a_n  cos⁡((nπx)/L)+b_n  sin⁡((nπx)/L) )',
  '∫_0^∞▒〖e^(-x^2 ) dx〗=√π/2,   ∏_(i=1)^n▒x_i ,   ⋃_i▒A_i ,   ∬▒f',
  '├]a,b┤[  [■(1&0&-12@0&1&g@a&b&c)]   {█(x+y&=1@x-2y&=10)┤   |x/y|   ‖v‖   ⌊n/2⌋ ⌈m⌉   ⟨ψ│φ⟩',
  'lim┬(n→∞)⁡(1+1/n)^n=e,   max┬(x∈X)⁡f,   √(3&x^3+1)+√(n&a/b)',
  'x̂+x̃+a⃗+(AB)⃗+x\u0307+x\u0308+x̅+x̌+x̆+(abc)̂+(abc)̃+¯(a+b)+▁(c)',
  '⏞(a+b+c)+⏟(x_1+…+x_n)_n+▭(E=mc^2)+→┴f+a∕b+a⁄b',
  'α+β-γ·δ≤ε≠ζ∈R,  A_i^j+(_a^b)X+x_1^2+f^2+∂f/∂x+ℏ',
  '1/(1+1/(1+1/(1+x)))+((a+b)/(c+d))^2+(((a/b)/c)/d)',
  ['An equation in the text: ', 'a/b+∑_(i=1)^n▒i=x^2+√y'],
  'a_1+a_2+a_3+a_4+a_5+a_6+a_7+a_8+a_9+a_10+a_11+a_12=b_1+b_2+b_3+b_4+b_5+b_6+b_7+b_8+b_9+b_10+b_11+b_12+c_1+c_2+c_3',
];

function addFormula(flow: TextFlow, label: string, formula: string): void {
  flow.add(label, (paragraph) => {
    paragraph.Pr.Spacing.After = 2;
    paragraph.TextPr.Value.FontSize = 12;
    const equation = new ParaMath();
    equation.ConvertFromText(c_oKweMathInputType.Unicode, formula);
    // The places count on the label standing at 0: the equation follows at 1 and the closing run
    // at 2. Without a label the equation itself goes in at 0.
    paragraph.AddToContent(label ? 1 : 0, equation);
    if (!label) return;
    const run = paragraph.createRun();
    run.AddText(', and text behind it.');
    paragraph.AddToContent(2, run);
  });
}

/** Formulas with every kind of element. */
export async function equationsBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Cambria Math', 'Times New Roman'], formulas.flat().join(''));
  const graphics = page(794, 1000);
  // Read after `useFonts`, which sets a new global manager. A print renderer skips this step.
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);
  const flow = new TextFlow({ X: 15, Y: 8, XLimit: 195, YLimit: 1000 });
  for (const formula of formulas) {
    // A plain string gets an empty label, which `addFormula` takes as no text around the equation;
    // a pair spreads into label and formula.
    if (typeof formula === 'string') addFormula(flow, '', formula);
    else addFormula(flow, ...formula);
  }
  flow.add('', (paragraph) => paragraph.AddToContent(0, ParaMath.fromLatex('\\frac{d}{dx}\\int_a^x f(t)\\,dt = f(x)')));
  flow.layOut();
  for (const paragraph of flow.Content) paragraph.Draw(0, graphics);
}
