import type { kwe_CTextOptions } from './kwe_CTextOptions.ts';

type Separators = Pick<kwe_CTextOptions, 'delimiters' | 'qualifier' | 'isMerging'>;

/** Some programs say in a line of its own what ends their columns. */
const announcement = /^sep=(.)\r?\n/;

const lineFeed = 0x0a;
const carriageReturn = 0x0d;

/** The rows of a text with separated columns, one after the other: a long text takes no time until its end is asked for. */
export function* readRows(text: string, { delimiters, qualifier, isMerging }: Separators): Generator<string[]> {
  const ends = new Set(Array.from(delimiters, (sign) => sign.charCodeAt(0)));
  // Most signs of a text lie above all that end a field.
  const last = Math.max(carriageReturn, ...ends);
  const isEnd = (code: number): boolean =>
    code <= last && (code === lineFeed || code === carriageReturn || ends.has(code));
  const quote = qualifier ? qualifier.charCodeAt(0) : -1;
  const { length } = text;
  let at = text.startsWith('\ufeff') ? 1 : 0;
  const announced = announcement.exec(text.slice(at, at + 7));
  if (announced && delimiters === announced[1]) at += announced[0].length;
  /** Behind this place nothing ends a quoted text. */
  let lastQuote = quote < 0 ? -1 : text.lastIndexOf(qualifier);
  let row: string[] = [];

  /** The place of the quote that ends a text, or -1. */
  const endOfQuoted = (start: number): number => {
    let end = start <= lastQuote ? text.indexOf(qualifier, start) : -1;
    while (end >= 0 && text.charCodeAt(end + 1) === quote) end = text.indexOf(qualifier, end + 2);
    // Nothing closes this one: none behind it can be closed either.
    if (end < 0) lastQuote = -1;
    return end;
  };

  while (at < length) {
    let field = '';
    if (text.charCodeAt(at) === quote) {
      const end = endOfQuoted(at + 1);
      if (end >= 0) {
        field = text.slice(at + 1, end).replaceAll(qualifier + qualifier, qualifier);
        at = end + 1;
      }
    }
    let end = at;
    let code = text.charCodeAt(end);
    while (end < length && !isEnd(code)) code = text.charCodeAt(++end);
    if (end > at) field += text.slice(at, end);
    row.push(field);
    at = end + 1;
    const isColumn = end < length && ends.has(code);
    if (isColumn) {
      while (isMerging && at < length && ends.has(text.charCodeAt(at))) at++;
      // A delimiter at the very end has an empty column behind it.
      if (at < length) continue;
      row.push('');
    } else if (code === carriageReturn && text.charCodeAt(at) === lineFeed) at++;
    yield row;
    row = [];
  }
}

const usualDelimiters = [',', ';', '\t', '|'];
const examinedRows = 50;

/** The sign that most likely ends the columns of a text: the one by which its rows have the same number of them. */
export function guessDelimiter(text: string): string {
  const announced = announcement.exec(text.replace(/^\ufeff/, ''))?.[1];
  if (announced) return announced;
  let best = { delimiter: ',', score: 0 };
  for (const delimiter of usualDelimiters) {
    const widths = new Map<number, number>();
    let count = 0;
    for (const { length } of readRows(text, { delimiters: delimiter, qualifier: '"', isMerging: false })) {
      widths.set(length, (widths.get(length) ?? 0) + 1);
      if (++count === examinedRows) break;
    }
    const [width, rows] = [...widths].sort(([, one], [, other]) => other - one)[0] ?? [1, 0];
    const score = width > 1 ? rows / count + Math.min(width, 20) / 100 : 0;
    if (score > best.score) best = { delimiter, score };
  }
  return best.delimiter;
}
