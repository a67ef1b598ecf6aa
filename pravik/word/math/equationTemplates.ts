// Equations to begin with. Each is written as people type it, and "⬚" is a place that is left to fill.

/** An equation without anything in it: every other number is that of a template. */
export const c_oKweMathType = { Default_Text: 0 } as const;

/** Function names stand upright before an argument: between them is the sign of application. */
const functions = (...names: string[]): string[] => names.map((name) => `${name}\u2061⬚`);
const letters = (text: string): string[] => [...text];

const templates = {
  formula: [
    'A=πr^2',
    'a^2+b^2=c^2',
    'x=(-b±√(b^2-4ac))/2a',
    '(x+a)^n=∑_(k=0)^n▒〖(n¦k)x^k a^(n-k)〗',
    '(1+x)^n=1+nx/1!+(n(n-1) x^2)/2!+⋯',
    'e^x=1+x/1!+x^2/2!+x^3/3!+⋯',
    'f(x)=a_0+∑_(n=1)^∞▒〖(a_n cos\u2061〖nπx/L〗+b_n sin\u2061〖nπx/L〗)〗',
    'sin\u2061α±sin\u2061β=2 sin\u2061〖1/2 (α±β)〗 cos\u2061〖1/2 (α∓β)〗',
  ],
  fraction: ['⬚/⬚', '⬚⁄⬚', '⬚∕⬚', '⬚¦⬚', 'dy/dx', 'Δy/Δx', '∂y/∂x', 'π/2'],
  script: ['⬚^⬚', '⬚_⬚', '⬚_⬚^⬚', '(_⬚^⬚)⬚', 'x^2', 'x_(y^2)', 'e^(-iωt)'],
  radical: ['√⬚', '√(⬚&⬚)', '√(2&⬚)', '√(3&⬚)', '√(a^2+b^2)'],
  integral: ['∫▒⬚', '∫_⬚^⬚▒⬚', '∬▒⬚', '∬_⬚^⬚▒⬚', '∭▒⬚', '∭_⬚^⬚▒⬚', '∮▒⬚', '∮_⬚^⬚▒⬚', '∯▒⬚', '∰▒⬚'],
  operator: [
    ...['∑▒⬚', '∑_⬚▒⬚', '∑_⬚^⬚▒⬚', '∏▒⬚', '∏_⬚▒⬚', '∏_⬚^⬚▒⬚', '∐_⬚^⬚▒⬚'],
    ...['⋃_⬚^⬚▒⬚', '⋂_⬚^⬚▒⬚', '⋁_⬚^⬚▒⬚', '⋀_⬚^⬚▒⬚'],
  ],
  bracket: [
    ...['(⬚)', '[⬚]', '{⬚}', '⟨⬚⟩', '⌊⬚⌋', '⌈⬚⌉', '|⬚|', '‖⬚‖', '(⬚∣⬚)', '{⬚∣⬚}', '⟨⬚∣⬚⟩'],
    ...['{█(⬚@⬚)┤', '{█(⬚@⬚@⬚)┤', '(⬚¦⬚)', 'f(x)={█(-x, &x<0@x, &x≥0)┤'],
  ],
  function: [
    ...functions('sin', 'cos', 'tan', 'csc', 'sec', 'cot', 'sinh', 'cosh', 'tanh', 'coth'),
    ...functions('sin^(-1)', 'cos^(-1)', 'tan^(-1)', 'cot^(-1)'),
  ],
  accent: [
    ...['⬚\u0307', '⬚\u0308', '⬚\u0302', '⬚\u0303', '⬚\u0301', '⬚\u0300', '⬚\u0306', '⬚\u030c'],
    ...['⬚\u20d7', '⬚\u20d6', '¯⬚', '▁⬚', '⏞⬚', '⏟⬚', '▭⬚'],
  ],
  limit: [...functions('log', 'log_⬚', 'ln', 'lim┬⬚', 'min┬⬚', 'max┬⬚'), 'lim┬(n→∞)\u2061〖(1+1/n)^n〗'],
  matrix: [
    ...['■(⬚&⬚)', '■(⬚@⬚)', '■(⬚&⬚@⬚&⬚)', '■(⬚&⬚&⬚@⬚&⬚&⬚)', '■(⬚&⬚&⬚@⬚&⬚&⬚@⬚&⬚&⬚)'],
    ...['(■(⬚&⬚@⬚&⬚))', '[■(⬚&⬚@⬚&⬚)]', '|■(⬚&⬚@⬚&⬚)|', '(■(1&0@0&1))', '(■(⬚&⋯&⬚@⋮&⋱&⋮@⬚&⋯&⬚))'],
  ],
  symbol: letters('±∓×÷∙∝∞≠≈≅≡≤≥≪≫∀∃∈∋∉⊂⊆∪∩∅¬∧∨∂∇∆∴←→↔⇐⇒⇔↑↓⋯⋮⋱°'),
  greek: letters('αβγδεϵζηθϑικλμνξοπϖρϱσςτυφϕχψωΓΔΘΛΞΠΣΥΦΨΩ'),
} as const satisfies Readonly<Record<string, readonly string[]>>;

export type MathGroup = keyof typeof templates;

/** Templates of a kind, by their numbers. */
export interface MathTypes {
  readonly group: MathGroup;
  readonly types: readonly number[];
}

const names = Object.keys(templates) as MathGroup[];
const groupSize = 100;

/** What there is to choose from. */
export const mathTypes = (): MathTypes[] =>
  names.map((group, place) => ({ group, types: templates[group].map((_text, at) => place * groupSize + at + 1) }));

/** A template as it is typed; nothing for an empty equation. */
export function mathTemplate(type: number): string | undefined {
  const name = names[Math.floor((type - 1) / groupSize)];
  return name && templates[name][(type - 1) % groupSize];
}
