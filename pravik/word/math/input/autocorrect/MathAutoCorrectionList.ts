import { MathLiterals } from '../literals/MathLiterals.ts';
import { getMathFontChars, styledSymbols } from '../literals/mathFonts.ts';

/** A text that is replaced while typing, with the code points that replace it. */
export type ReplacementRule = [name: string, codes: number[]];

const codesOf = (text: string): number[] => Array.from(text, (symbol) => symbol.codePointAt(0)!);

/** Two signs that make another. Not "!=" and "<-": "5!=120" and "x<-2" mean what they say. */
const signPairs: readonly (readonly [string, string])[] = [
  ['+-', '±'],
  ['-+', '∓'],
  ['<=', '≤'],
  ['>=', '≥'],
  ['/=', '≠'],
  ['~=', '≅'],
  ['->', '→'],
  ['=>', '⇒'],
  ['<<', '≪'],
  ['>>', '≫'],
  [':=', '≔'],
  ['::', '∷'],
];

let rules: ReplacementRule[] | undefined;
let special: Record<string, number[]> = {};

/** The built-in replacements of equations, from the vocabulary. They are made when somebody first asks for them. */
export const MathAutoCorrectionList = {
  get arrRuleList(): ReplacementRule[] {
    if (!rules) this.GenerateTokens();
    return rules!;
  },
  /** The rules whose names begin with no backslash. */
  get oSpecialList(): Record<string, number[]> {
    if (!rules) this.GenerateTokens();
    return special;
  },

  GenerateTokens(): void {
    rules = [];
    special = {};
    this.GenerateAutoCorrectionList();
    this.GenerateTokensByFont();
    this.GenerateSpecialRules();
    this.GenerateCustomRules();
    this.arrRuleList.sort(([one], [two]) => (one < two ? -1 : one > two ? 1 : 0));
  },

  AddData(name: string, codes: number[]): void {
    this.arrRuleList.push([name, codes]);
    if (!name.startsWith('\\')) this.oSpecialList[name] = codes;
  },

  GenerateAutoCorrectionList(): void {
    for (const { LaTeX } of Object.values(MathLiterals)) {
      for (const [word, value] of Object.entries(LaTeX)) {
        if (typeof value === 'string') this.AddData(word, codesOf(value));
      }
    }
  },

  /** A command for a font with the letter behind it. */
  GenerateTokensByFont(): void {
    for (const [command, index] of Object.entries(MathLiterals.font.GetTypes())) {
      for (const symbol of styledSymbols) {
        const variant = getMathFontChars()[symbol]![index];
        if (variant) this.AddData(command + symbol, codesOf(variant));
      }
    }
  },

  GenerateSpecialRules(): void {
    for (const [pair, sign] of signPairs) this.AddData(pair, codesOf(sign));
  },

  /** Commands of a whole formula. */
  GenerateCustomRules(): void {
    this.AddData('\\quadratic', codesOf('x=(-b±√(b^2-4ac))/2a'));
  },
};
