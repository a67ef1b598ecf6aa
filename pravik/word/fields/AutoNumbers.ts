import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import { Numbering_Number_To_Alpha, Numbering_Number_To_Roman } from '../numbering/formats/numerals.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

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

export const isAutoNumber = (code: string): boolean => field.test(code);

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

/** What the fields of a text show, each by the character that begins it. */
export function countAutoNumbers(paragraphs: readonly Paragraph[]): [begin: ParaFieldChar, number: string][] {
  const numbers = new AutoNumbers();
  const found: [ParaFieldChar, string][] = [];
  for (const paragraph of paragraphs) {
    let begin: ParaFieldChar | null = null;
    let code = '';
    paragraph.CheckRunContent((run) => {
      for (const element of run.Content) {
        if (begin && element.Type === para_InstrText) code += String.fromCodePoint(element.GetCodePoint());
        if (!element.IsFieldChar()) continue;
        const level = paragraph.GetOutlineLvl();
        const number = begin ? numbers.next(code, level === undefined ? 0 : level + 1) : undefined;
        if (begin && number !== undefined) found.push([begin, number]);
        const char = element as ParaFieldChar;
        begin = char.IsBegin() ? char : null;
        code = '';
      }
      return false;
    });
  }
  return found;
}
