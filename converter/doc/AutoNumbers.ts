import { Numbering_Number_To_Alpha, Numbering_Number_To_Roman } from '#pravik/word/numbering/formats/numerals.ts';

const field = /^\s*AUTONUM(LGL|OUT)?\b/i;
const separatorOf = /\\s\s*(?:"([^"]*)"|(\S))/i;
const withoutEnd = /\\e\b/i;
/** Below all headings. */
const bodyLevel = 10;

const outline: readonly ((number: number) => string)[] = [
  (number) => `${Numbering_Number_To_Roman(number, false)}.`,
  (number) => `${Numbering_Number_To_Alpha(number, false)}.`,
  (number) => `${number}.`,
  (number) => `${Numbering_Number_To_Alpha(number, true)})`,
  (number) => `(${number})`,
  (number) => `(${Numbering_Number_To_Alpha(number, true)})`,
  (number) => `(${Numbering_Number_To_Roman(number, true)})`,
];

/** The numbers that fields give their paragraphs, one after the other: no file keeps them. */
export class AutoNumbers {
  private counts: number[] = [];

  /**
   * What a field shows; nothing for one of another kind.
   * @param heading the level of the heading that it is in, or 0
   */
  next(code: string, heading: number): string | undefined {
    const found = field.exec(code);
    if (!found) return undefined;
    const level = heading || bodyLevel;
    const count = (this.counts[level - 1] ?? 0) + 1;
    // What lies deeper begins anew.
    this.counts = this.counts.slice(0, level - 1);
    this.counts[level - 1] = count;
    const kind = found[1]?.toUpperCase();
    if (kind === 'OUT') return (outline[level - 1] ?? outline.at(-1)!)(count);
    const [, quoted, plain] = separatorOf.exec(code) ?? [];
    const end = withoutEnd.test(code) ? '' : (quoted ?? plain ?? '.');
    return (kind === 'LGL' ? Object.values(this.counts).join('.') : String(count)) + end;
  }
}
