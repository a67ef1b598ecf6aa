// Headers and footers are texts with codes: "&L", "&C" and "&R" begin the left part, the middle and the right one, others
// stand for the number of the page or change the font. People see names in brackets in their place.

export type HeaderSide = 'L' | 'C' | 'R';
export const headerSides: readonly HeaderSide[] = ['L', 'C', 'R'];

/** What codes stand for, as people read it. */
export type HeaderNames = Readonly<Record<'P' | 'N' | 'D' | 'T' | 'F' | 'A' | 'G', string>>;

const code = /&(?:"[^"]*"|K(?:[\dA-F]{6}|\d\d[+-]\d{3})|\d{1,3}|P[+-]\d+|[\s\S])/gi;

/** The parts of a header or footer, with their codes. What stands before any of them is in the middle. */
export function headerPartsOf(source: string): Record<HeaderSide, string> {
  const parts: Record<HeaderSide, string> = { L: '', C: '', R: '' };
  let side: HeaderSide = 'C';
  let end = 0;
  for (const match of source.matchAll(code)) {
    parts[side] += source.slice(end, match.index);
    end = match.index + match[0].length;
    const next = headerSides.find((one) => match[0].toUpperCase() === `&${one}`);
    if (next) side = next;
    else parts[side] += match[0];
  }
  parts[side] += source.slice(end);
  return parts;
}

export const joinHeader = (parts: Readonly<Record<HeaderSide, string>>): string =>
  headerSides.flatMap((side) => (parts[side] ? `&${side}${parts[side]}` : [])).join('');

/** A part as people read it. Changes of the font aren't seen. */
export const shownHeader = (part: string, names: HeaderNames): string =>
  part.replace(code, (found) => {
    if (found === '&&') return '&';
    const name = found.length === 2 ? names[found[1]!.toUpperCase() as keyof HeaderNames] : undefined;
    return name ? `[${name}]` : '';
  });

interface Token {
  readonly shown: string;
  readonly source: string;
}
/** A part letter by letter and code by code. Codes of the font show nothing. */
function tokensOf(part: string, names: HeaderNames): Token[] {
  const tokens: Token[] = [];
  const letters = (text: string): void => {
    for (const letter of text) tokens.push({ shown: letter, source: letter });
  };
  let end = 0;
  for (const { 0: source, index } of part.matchAll(code)) {
    letters(part.slice(end, index));
    tokens.push({ shown: shownHeader(source, names), source });
    end = index + source.length;
  }
  letters(part.slice(end));
  return tokens;
}

/** A part that somebody has typed. What is the same as before keeps its codes, and what is new gets the font around it. */
export function storedHeader(typed: string, names: HeaderNames, before: string): string {
  if (typed === shownHeader(before, names)) return before;
  if (!typed) return '';
  const tokens = tokensOf(before, names);
  let [first, start] = [0, 0];
  for (; first < tokens.length && typed.startsWith(tokens[first]!.shown, start); first++)
    start += tokens[first]!.shown.length;
  let [last, stop] = [tokens.length, typed.length];
  for (; last > first; last--) {
    const { shown } = tokens[last - 1]!;
    if (stop - shown.length < start || !typed.endsWith(shown, stop)) break;
    stop -= shown.length;
  }
  const added = Object.entries(names).reduce(
    (rest, [letter, name]) => rest.replaceAll(`[${name}]`, `&${letter}`),
    typed.slice(start, stop).replaceAll('&', '&&'),
  );
  // What stands behind keeps its font, too.
  const fonts = tokens.slice(first, last).filter(({ shown }) => !shown);
  const sources = [...tokens.slice(0, first), { source: added }, ...fonts, ...tokens.slice(last)].map(
    ({ source }) => source,
  );
  // A size would go on with the digits behind it.
  return sources
    .filter(Boolean)
    .reduce(
      (text, next, place, all) => text + (/^&\d+$/.test(all[place - 1] ?? '') && /^\d/.test(next) ? ' ' : '') + next,
      '',
    );
}

/** The font in which a part begins. */
export interface HeaderFont {
  /** Empty for that of the workbook. */
  readonly name: string;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  /** In points. */
  readonly size: number;
}
const usualSize = 10;
const fontCodes = /^(?:&(?:"[^"]*"|K(?:[\dA-F]{6}|\d\d[+-]\d{3})|\d{1,3}|[BIUSEXY]))*/i;

/** That font, and the codes that say more than it. */
function readFont(part: string): { font: HeaderFont; others: string } {
  let font: HeaderFont = { name: '', isBold: false, isItalic: false, isUnderlined: false, size: usualSize };
  let others = '';
  for (const [found] of fontCodes.exec(part)![0].matchAll(code)) {
    const said = found.slice(1).toUpperCase();
    if (found[1] === '"') {
      const [name = '', style = ''] = found.slice(2, -1).split(',');
      font = { ...font, name: name === '-' ? '' : name, isBold: /bold/i.test(style), isItalic: /italic/i.test(style) };
    } else if (/^\d/.test(said)) font = { ...font, size: Number(said) };
    else if (said === 'B') font = { ...font, isBold: !font.isBold };
    else if (said === 'I') font = { ...font, isItalic: !font.isItalic };
    else if (said === 'U') font = { ...font, isUnderlined: !font.isUnderlined };
    else others += found;
  }
  return { font, others };
}
export const headerFontOf = (part: string): HeaderFont => readFont(part).font;

/** The part in another font. The size comes first: no digits of the text may stand behind it. */
export function withHeaderFont(part: string, change: Partial<HeaderFont>): string {
  const { font, others } = readFont(part);
  const { name, isBold, isItalic, isUnderlined, size } = { ...font, ...change };
  const style = [isBold && 'Bold', isItalic && 'Italic'].filter(Boolean).join(' ') || 'Regular';
  const start = `&${size}&"${name || '-'},${style}"${isUnderlined ? '&U' : ''}${others}`;
  return start + part.slice(fontCodes.exec(part)![0].length);
}
