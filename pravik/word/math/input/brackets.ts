import { MathLiterals } from './literals/MathLiterals.ts';

const codes: ReadonlyMap<string, number> = new Map([
  ['.', -1],
  ['\\{', 123],
  ['\\}', 125],
  ['\\|', 124],
  ['|', 124],
  ['〖', -1],
  ['〗', -1],
  ['⟨', 10216],
  ['⟩', 10217],
  ['├', -1],
  ['┤', -1],
]);

/** The character of one side of a bracket; −1 for none. Between several sections the grouping brackets are shown. */
export function GetBracketCode(token: string | undefined, count = 1): number | undefined {
  if (token === undefined) return undefined;
  if (count > 1 && (token === '〖' || token === '〗')) return token.charCodeAt(0);
  const code = codes.get(token);
  if (code !== undefined) return code;
  const { rBrackets, lrBrackets, lBrackets } = MathLiterals;
  const symbol = rBrackets.symbolOf(token) ?? lrBrackets.symbolOf(token) ?? lBrackets.symbolOf(token) ?? token;
  return symbol.charCodeAt(0);
}
