import { g_R1C1Mode } from '../../../common/base/globals.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { narrowLetters } from '../../../common/text/letterWidth.ts';
import { numberedCells } from '../../base/referenceStyle.ts';

// What somebody has typed of a formula so far. It may end anywhere, so that nothing can be expected of it.

type Kind = 'text' | 'reference' | 'call' | 'name' | 'open' | 'close' | 'separator' | 'sign' | 'other';

/** A piece of a formula. Its place is counted with the "=" before it. */
export interface FormulaPart {
  readonly kind: Kind;
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

const sheet = String.raw`(?:(?:'(?:[^']|'')+'|[\p{L}_][\p{L}\p{M}\p{N}_.]*)!)?`;
const cell = String.raw`\$?[A-Z]{1,3}\$?[1-9]\d{0,6}`;
const cells = String.raw`${cell}(?::${cell})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?[1-9]\d{0,6}:\$?[1-9]\d{0,6}`;
const word = String.raw`[\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*`;
const brackets = String.raw`\[(?:[^[\]']|'.|\[(?:[^[\]']|'.)*\])*\]`;
const kinds: Readonly<Record<Kind, string>> = {
  text: '"(?:[^"]|"")*"?|[“”„][^“”]*[“”]?',
  reference: String.raw`${sheet}(?:${cells})(?![\p{L}\p{M}\p{N}_.(![])`,
  call: String.raw`${word}(?=[(（])`,
  name: `${sheet}${word}(?:${brackets})?|${brackets}`,
  open: '[({（｛]',
  close: '[)}）｝]',
  separator: '[,;，；]',
  sign: '[-+*/^&=<>:－＋＊／＾＆＝＜＞：×÷–−—]',
  other: String.raw`[\d.]+(?:E[+-]?\d+)?|\S`,
};
const patternOf = (own: Partial<typeof kinds> = {}): RegExp =>
  new RegExp(
    Object.entries({ ...kinds, ...own })
      .map(([kind, source]) => `(?<${kind}>${source})`)
      .join('|'),
    'giu',
  );
const lettered = patternOf();
const numbered = patternOf({ reference: String.raw`${sheet}(?:${numberedCells})(?![\p{L}\p{M}\p{N}_.(![])` });

/** What stands between the arguments of a function: where numbers have a comma, it is a semicolon. */
export const argumentSeparator = (): string => (g_oDefaultCultureInfo.NumberDecimalSeparator === ',' ? ';' : ',');

export function partsOf(formula: string): FormulaPart[] {
  const hasDecimalCommas = argumentSeparator() === ';';
  return Array.from(formula.slice(1).matchAll(g_R1C1Mode ? numbered : lettered), ({ 0: text, index, groups }) => {
    const found = Object.keys(groups!).find((name) => groups![name] !== undefined) as Kind;
    const kind = found === 'separator' && hasDecimalCommas && narrowLetters(text) === ',' ? 'other' : found;
    return { kind, start: index + 1, end: index + 1 + text.length, text };
  });
}

/** Whether a reference can stand at a place. */
export function isReferencePlace(parts: readonly FormulaPart[], caret: number): boolean {
  if (caret < 1 || parts.some(({ start, end }) => start < caret && end > caret)) return false;
  const before = parts.findLast(({ end }) => end <= caret);
  if (before?.kind === 'text' && before.end === caret) return false;
  return !before || before.kind === 'open' || before.kind === 'separator' || before.kind === 'sign';
}

/** The function between whose brackets a place is, and which of its arguments it is in. */
export interface TypedCall {
  readonly name: string;
  /** Counted from 0 on. */
  readonly argument: number;
}

export function callAt(parts: readonly FormulaPart[], caret: number): TypedCall | null {
  const open: { name: string; argument: number }[] = [];
  let before: FormulaPart | null = null;
  for (const part of parts) {
    if (part.end > caret) break;
    if (part.kind === 'open')
      open.push({ name: before?.kind === 'call' ? before.text.toUpperCase() : '', argument: 0 });
    else if (part.kind === 'close') open.pop();
    else if (part.kind === 'separator' && open.length > 0) open.at(-1)!.argument++;
    before = part;
  }
  return open.findLast(({ name }) => name !== '') ?? null;
}

const plainWord = new RegExp(`^${word}$`, 'u');

/** The word that is typed at a place, which may become a function or a name. */
export function wordAt(parts: readonly FormulaPart[], caret: number): FormulaPart | null {
  const part = parts.find(({ end }) => end === caret);
  const isWord = part !== undefined && (part.kind === 'name' || part.kind === 'reference') && plainWord.test(part.text);
  return isWord ? part : null;
}

const longestName = 255;
const lastWord = /[\p{L}_\\][\p{L}\p{M}\p{N}_.\\]*$/u;

/** The column of a table that is typed behind the bracket after the table's name, which may be missing within the table. */
export function columnAt(text: string, caret: number): { table: string; start: number; text: string } | null {
  const bracket = text.lastIndexOf('[', caret - 1);
  const typed = text.slice(bracket + 1, caret);
  if (bracket < 0 || /[\]']/.test(typed)) return null;
  const table = lastWord.exec(text.slice(Math.max(0, bracket - longestName), bracket))?.[0] ?? '';
  const column = typed.replace(/^@/, '');
  return { table, start: caret - column.length, text: column };
}

/** A function with its arguments, as it is written. */
export interface WrittenCall {
  readonly name: string;
  readonly args: readonly string[];
}
interface CallSpan extends WrittenCall {
  readonly start: number;
  readonly end: number;
}

/** All functions of a formula, inner ones first. What has no bracket at its end reaches to that of the text. */
function callsIn(formula: string, parts: readonly FormulaPart[]): CallSpan[] {
  const found: CallSpan[] = [];
  const open: { call: FormulaPart | null; args: string[]; from: number }[] = [];
  const finish = (to: number, end: number): void => {
    const last = open.pop();
    if (!last?.call) return;
    const args = [...last.args, formula.slice(last.from, to).trim()];
    const isBare = args.length === 1 && args[0] === '';
    found.push({ name: last.call.text.toUpperCase(), args: isBare ? [] : args, start: last.call.start, end });
  };
  for (const [index, { kind, start, end }] of parts.entries()) {
    const before = parts[index - 1];
    if (kind === 'open') open.push({ call: before?.kind === 'call' ? before : null, args: [], from: end });
    else if (kind === 'close') finish(start, end);
    else if (kind === 'separator' && open.length > 0) {
      const last = open.at(-1)!;
      last.args.push(formula.slice(last.from, start).trim());
      last.from = end;
    }
  }
  while (open.length > 0) finish(formula.length, formula.length);
  return found;
}

/**
 * Where a function comes into a text that somebody wants to put one into: in the place of the selected part, or of the
 * function that is there.
 */
export function placeOfFunction(
  text: string,
  start: number,
  end: number,
): { before: string; after: string; call: WrittenCall | null } {
  if (!text.startsWith('=') || text.length < 2) return { before: '=', after: '', call: null };
  const parts = partsOf(text);
  const around = callsIn(text, parts).find((call) => call.start <= start && call.end >= end);
  if (around && !isReferencePlace(parts, start))
    return { before: text.slice(0, around.start), after: text.slice(around.end), call: around };
  const sign = isReferencePlace(parts, start) ? '' : '+';
  return { before: text.slice(0, Math.max(1, start)) + sign, after: text.slice(Math.max(1, end)), call: null };
}
