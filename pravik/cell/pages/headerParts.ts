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

/** A part that somebody has typed, in the font that it began with. */
export function storedHeader(typed: string, names: HeaderNames, before: string): string {
  if (typed === shownHeader(before, names)) return before;
  if (!typed) return '';
  const font = /^(?:&(?:"[^"]*"|K(?:[\dA-F]{6}|\d\d[+-]\d{3})|\d{1,3}|[BIUSEXY]))*/i.exec(before)![0];
  const text = Object.entries(names).reduce(
    (rest, [letter, name]) => rest.replaceAll(`[${name}]`, `&${letter}`),
    typed.replaceAll('&', '&&'),
  );
  // A size would go on with the digits behind it.
  return /\d$/.test(font) && /^\d/.test(text) ? `${font} ${text}` : font + text;
}
