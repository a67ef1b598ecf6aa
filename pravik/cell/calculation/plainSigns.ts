import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { withLatinFigures } from '../../common/numbers/latinDigits.ts';
import { narrowLetters } from '../../common/text/letterWidth.ts';

/** Texts, names in quotes, columns of tables, words with the bracket or mark behind them, and single signs. */
const pieces =
  /"(?:[^"]|"")*"|[“”„＂]([^“”＂"]*)[“”＂"]|'(?:[^']|'')*'|[‘’‚＇]([^‘’＇']*)[‘’＇'](?=[!！])|\[(?:'.|[^\][']|\[(?:'.|[^\]['])*\])*\]|([$＄\p{L}\p{M}\p{N}_.．]+)([(（!！]?)|[\s\S]/gu;
const foreign = /[“”„‘’‚\u3000\uff01-\uff5e–—−×÷٪٫،؛]|[^\P{Nd}\d]/u;
/**
 * What the keyboards of phones offer or make of the signs for taking away, times and divided by, and the signs that Arabic
 * keyboards have.
 */
const typed: Readonly<Record<string, string | undefined>> = {
  '–': '-',
  '−': '-',
  '—': '--',
  '×': '*',
  '÷': '/',
  '٪': '%',
  '،': ',',
  '؛': ';',
};
const wideSign = /^[\u3000\uff01-\uff5e]$/;
/** A number, a cell, or the name of a function: any other word may have wide letters of its own. */
const plainWord = /^(?:[\d.]+(?:E\d+)?|\$?[A-Z]{1,3}\$?[1-9]\d{0,6}|[A-Z_][\w.]*\(|TRUE|FALSE)$/i;

/**
 * A typed formula with the signs that formulas know. The input methods of China and Japan write brackets, commas, quotes and
 * figures in signs of their own, and many keyboards have other digits. Within texts, and in the names of columns and sheets,
 * those are meant.
 */
export function withPlainSigns(formula: string): string {
  if (!foreign.test(formula)) return formula;
  return formula.replace(pieces, (piece: string, text?: string, name?: string, word?: string, behind = '') => {
    if (text !== undefined) return `"${text}"`;
    if (name !== undefined) return `'${name}'`;
    if (piece === '٫') return g_oDefaultCultureInfo.NumberDecimalSeparator;
    if (word === undefined) return wideSign.test(piece) ? narrowLetters(piece) : (typed[piece] ?? piece);
    const sign = narrowLetters(behind);
    const narrow = withLatinFigures(narrowLetters(word));
    return (sign !== '!' && plainWord.test(narrow + sign) ? narrow : word) + sign;
  });
}
