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

const listField = /^\s*LISTNUM\b\s*(?:"([^"]*)"|([^\\\s]\S*))?/i;
const levelOf = /\\l\s*(\d+)/i;
const startOf = /\\s\s*(\d+)/i;
const roman = (number: number): string => Numbering_Number_To_Roman(number, true);
const letter = (number: number): string => Numbering_Number_To_Alpha(number, true);
const plain: readonly ((number: number) => string)[] = [
  (number) => `${number})`,
  (number) => `${letter(number)})`,
  (number) => `${roman(number)})`,
  (number) => `(${number})`,
  (number) => `(${letter(number)})`,
  (number) => `(${roman(number)})`,
  (number) => `${number}.`,
  (number) => `${letter(number)}.`,
  (number) => `${roman(number)}.`,
];

/** A list of the document that fields call by its name. */
export interface NamedList {
  /** The numbers of the paragraph with the field, where that is in the list. */
  readonly own: readonly number[];
  firstOf(level: number): number;
  textOf(level: number, counts: readonly number[]): string;
}
export type FindNamedList = (name: string, paragraph: Paragraph) => NamedList | null;
type FindList = (name: string) => NamedList | null;

export const isAutoNumber = (code: string): boolean => field.test(code) || listField.test(code);

/** The numbers that fields give their paragraphs, one after the other: no file keeps them. */
export class AutoNumbers {
  private counts: number[] = [];
  /** Of the lists within paragraphs, by their names. */
  private readonly lists = new Map<string, number[]>();

  /**
   * What a field shows; nothing for one of another kind.
   * @param heading the level of the heading that it is in, or 0
   * @param listLevel the level of the list that its paragraph is in, or 0
   */
  next(code: string, heading: number, listLevel = 0, findList: FindList = () => null): string | undefined {
    const found = field.exec(code);
    if (!found) return this.nextOfList(code, listLevel, findList);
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

  /** A paragraph with a number of its own: what lies deeper begins anew. */
  beginItem(listLevel: number): void {
    for (const counts of this.lists.values()) counts.length = Math.min(counts.length, listLevel);
  }

  /** Lists within paragraphs go on one level below those that number the paragraphs. */
  private nextOfList(code: string, listLevel: number, findList: FindList): string | undefined {
    const found = listField.exec(code);
    if (!found) return undefined;
    const name = (found[1] ?? found[2] ?? 'NumberDefault').toLowerCase();
    const isBuiltIn = ['numberdefault', 'outlinedefault', 'legaldefault'].includes(name);
    const list = isBuiltIn ? null : findList(name);
    if (!isBuiltIn && !list) return undefined;
    const level = Math.min(plain.length, Math.max(1, Number(levelOf.exec(code)?.[1] ?? listLevel + 1)));
    const before = this.lists.get(name) ?? [];
    const known = before[level - 1];
    const count = Number(startOf.exec(code)?.[1] ?? (known ? known + 1 : (list?.firstOf(level - 1) ?? 1)));
    const above = (index: number): number => list?.own[index] ?? before[index] ?? 0;
    const counts = Array.from({ length: level }, (_, index) => (index === level - 1 ? count : above(index)));
    this.lists.set(name, counts);
    const shown = counts.map((one) => one || 1);
    if (list) return list.textOf(level - 1, shown);
    if (name === 'legaldefault') return `${shown.join('.')}.`;
    const signs = name === 'outlinedefault' ? outline : plain;
    return (signs[level - 1] ?? signs.at(-1)!)(count);
  }
}

/** The level of the list that a paragraph is in, or 0. */
function listLevelOf(paragraph: Paragraph): number {
  const numPr = paragraph.GetNumPr();
  return numPr?.IsValid() ? (numPr.Lvl ?? 0) + 1 : 0;
}

/** What the fields of a text show, each by the character that begins it. */
export function countAutoNumbers(
  paragraphs: readonly Paragraph[],
  findList: FindNamedList,
): [begin: ParaFieldChar, number: string][] {
  const numbers = new AutoNumbers();
  const found: [ParaFieldChar, string][] = [];
  for (const paragraph of paragraphs) {
    let begin: ParaFieldChar | null = null;
    let code = '';
    const listLevel = listLevelOf(paragraph);
    const findBeside: FindList = (name) => findList(name, paragraph);
    if (listLevel) numbers.beginItem(listLevel);
    paragraph.CheckRunContent((run) => {
      for (const element of run.elementsBesideText()) {
        if (begin && element.Type === para_InstrText) code += String.fromCodePoint(element.GetCodePoint());
        if (!element.IsFieldChar()) continue;
        const level = paragraph.GetOutlineLvl();
        const number = begin
          ? numbers.next(code, level === undefined ? 0 : level + 1, listLevel, findBeside)
          : undefined;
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
