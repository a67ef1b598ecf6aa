import { lazy } from '../../../../common/base/lazy.ts';
import { functionNames, limitFunctions } from '../literals/functionNames.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { MathAutoCorrectionList } from './MathAutoCorrectionList.ts';

/** A text to replace and what replaces it: a code point, or several. */
export type MathSymbolEntry = [text: string, replacement: number | number[]];

const builtIn = (): MathSymbolEntry[] =>
  MathAutoCorrectionList.arrRuleList.map(([name, codes]) => [name, codes.length === 1 ? codes[0]! : [...codes]]);

/** The built-in replacements. */
export const getDefaultMathSymbols: () => readonly MathSymbolEntry[] = lazy(builtIn);

/** The built-in names of functions. */
export const g_DefaultAutoCorrectMathFuncs: readonly string[] = [...functionNames, ...limitFunctions].sort();

let symbols: MathSymbolEntry[] | undefined;

/** The lists in use: the user edits them. */
export const g_AutoCorrectMathsList = {
  get AutoCorrectMathSymbols(): MathSymbolEntry[] {
    symbols ??= builtIn();
    return symbols;
  },
  set AutoCorrectMathSymbols(list) {
    symbols = list;
  },
  AutoCorrectMathFuncs: [...g_DefaultAutoCorrectMathFuncs],
};

/** Whether words and pairs of signs are replaced while typing. */
export let b_DoAutoCorrectMathSymbols = true;
export function setDoAutoCorrectMathSymbols(isOn: boolean): void {
  b_DoAutoCorrectMathSymbols = isOn;
}

let isConverting = true;
/** Whether text is built up into elements while typing. */
export const GetAutoConvertation = (): boolean => isConverting;
export function SetAutoConvertation(isOn: boolean): void {
  isConverting = isOn;
}

const textOf = (replacement: number | number[]): string => String.fromCodePoint(...[replacement].flat());

let replacements: Record<string, string> | undefined;

/** The replacements in use, by the text that they replace. */
export function getAutoCorrection(): Readonly<Record<string, string>> {
  if (!replacements) {
    replacements = Object.create(null) as Record<string, string>;
    for (const [text, value] of g_AutoCorrectMathsList.AutoCorrectMathSymbols) replacements[text] = textOf(value);
  }
  return replacements;
}

/** The replacement of two signs. */
export const replacementOfPair = (pair: string): string | undefined => getAutoCorrection()[pair];

/** Takes over the list in use; whoever changes it calls this. */
export function UpdateAutoCorrection(): void {
  replacements = undefined;
}

/** What a word is replaced by: in LaTeX its symbol, in Unicode text what the list in use says. */
export function ConvertWord(word: string, isLaTeX: boolean): string | undefined {
  if (!isLaTeX) return getAutoCorrection()[word];
  for (const literal of Object.values(MathLiterals)) {
    const symbol = literal.symbolOf(word);
    if (symbol !== undefined) return symbol;
  }
  return undefined;
}
