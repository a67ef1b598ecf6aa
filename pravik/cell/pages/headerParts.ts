// Headers and footers are texts with codes: "&L", "&C" and "&R" begin the left part, the middle and the right one, others
// stand for the number of the page or change the font.

export type HeaderSide = 'L' | 'C' | 'R';
export const headerSides: readonly HeaderSide[] = ['L', 'C', 'R'];

/**
 * "&" and what follows it: a font in quotes, a colour, a colour of the theme with how much lighter or darker it is in
 * percent, a size, a page number with a number added, or one letter.
 */
export const headerCodes = /&(?:"[^"]*"|K(?:[\dA-F]{6}|\d\d[+-]\d{3})|\d{1,3}|P[+-]\d+|[\s\S])/gi;

/** The parts of a header or footer, with their codes. What stands before any of them is in the middle. */
export function headerPartsOf(source: string): Record<HeaderSide, string> {
  const parts: Record<HeaderSide, string> = { L: '', C: '', R: '' };
  let side: HeaderSide = 'C';
  let end = 0;
  for (const match of source.matchAll(headerCodes)) {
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
