import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';

/** Texts and what stands in brackets stay as they are; cells may have a sheet before them. */
const references =
  /"(?:[^"]|"")*"|\[[^\]]*\]|(?<![\p{L}\w.$])(?:('(?:[^']|'')+'|[\p{L}_][\p{L}\w.]*)!)?(\$?[A-Z]{1,3}\$?[1-9]\d{0,6}(?::\$?[A-Z]{1,3}\$?[1-9]\d{0,6})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?\d+:\$?\d+)(?![\p{L}\w.(!])/giu;
const sheets = /"(?:[^"]|"")*"|('(?:[^']|'')+'|[\p{L}_][\p{L}\w.]*)!/gu;
const plainName = /^[\p{L}_][\p{L}_.]*$/u;

const nameOf = (word: string): string => (word.startsWith("'") ? word.slice(1, -1).replaceAll("''", "'") : word);
const quoted = (name: string): string => (plainName.test(name) ? name : `'${name.replaceAll("'", "''")}'`);
const isSame = (first: string, second: string): boolean => first.toLowerCase() === second.toLowerCase();

/** Changes the references of a formula to one sheet; those of which nothing remains become errors. */
export function moveReferences(text: string, own: string, sheet: string, move: (range: Range) => boolean): string {
  return text.replace(references, (token: string, prefix?: string, place?: string) => {
    if (!place || !isSame(prefix === undefined ? own : nameOf(prefix), sheet)) return token;
    const range = g_oRangeCache.getKweRange(place)?.clone();
    if (!range) return token;
    const before = range.getName();
    const isLeft = move(range);
    if (isLeft && range.getName() === before) return token;
    return (prefix === undefined ? '' : `${prefix}!`) + (isLeft ? range.getName() : '#REF!');
  });
}

export const renameSheet = (text: string, from: string, to: string): string =>
  text.replace(sheets, (token: string, word?: string) =>
    word && isSame(nameOf(word), from) ? `${quoted(to)}!` : token,
  );
