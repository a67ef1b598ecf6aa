import { named } from '#pravik/common/base/named.ts';

const pointsPerUnit: Readonly<Record<string, number>> = named({
  cm: 72 / 2.54,
  mm: 7.2 / 2.54,
  in: 72,
  pt: 1,
  pc: 12,
  px: 0.75,
});

/** No page is as long: what goes further is a mistake of the file. */
const longest = 50_000;

/** A length in points; nothing for what is no length, like a percentage. */
export function points(value: string | undefined): number | undefined {
  if (value === undefined) return undefined;
  const unit = pointsPerUnit[value.trim().slice(-2).toLowerCase()];
  const length = Number.parseFloat(value) * (unit ?? Number.NaN);
  return Number.isNaN(length) ? undefined : Math.min(Math.max(length, -longest), longest);
}

export const inTwips = (length: number): number => Math.round(length * 20);
export const inEmu = (length: number): number => Math.round(length * 12_700);

export function twips(value: string | undefined): number | undefined {
  const length = points(value);
  return length === undefined ? undefined : inTwips(length);
}

export function emu(value: string | undefined): number | undefined {
  const length = points(value);
  return length === undefined ? undefined : inEmu(length);
}

/** "50%" as 0.5. */
export function share(value: string | undefined): number | undefined {
  if (!value?.trim().endsWith('%')) return undefined;
  const number = Number.parseFloat(value);
  return Number.isNaN(number) ? undefined : number / 100;
}

/** The six digits of a colour; nothing for one that lets all through. */
export function hexColor(value: string | undefined): string | undefined {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(value?.trim() ?? '')?.[1];
  if (!digits) return undefined;
  return (digits.length === 3 ? [...digits].map((digit) => digit + digit).join('') : digits).toUpperCase();
}

export interface BorderLine {
  /** In points; no line has none. */
  width: number;
  /** "solid", "double", "dotted", … or "none". */
  style: string;
  color: string;
}

const widthNames: Readonly<Record<string, number>> = named({ thin: 0.75, medium: 1.5, thick: 3 });

/** A border like "0.5pt solid #000000"; nothing where none is given at all. */
export function borderLine(value: string | undefined): BorderLine | undefined {
  if (!value) return undefined;
  const line = { width: 0.75, style: 'none', color: '000000' };
  for (const word of value.trim().split(/\s+/)) {
    const width = widthNames[word] ?? points(word);
    if (width !== undefined) line.width = width;
    else if (word.startsWith('#')) line.color = hexColor(word) ?? line.color;
    else line.style = word === 'hidden' ? 'none' : word;
  }
  if (line.style === 'none' || line.width <= 0) return { ...line, width: 0, style: 'none' };
  return line;
}
