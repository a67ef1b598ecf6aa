import { named } from '#pravik/common/base/named.ts';
import type { ListLevel } from './lists.ts';
import { startState } from './state.ts';

const formats: Readonly<Record<string, number>> = named({
  pndec: 0,
  pncard: 0,
  pnucrm: 1,
  pnlcrm: 2,
  pnucltr: 3,
  pnlcltr: 4,
  pnord: 5,
  pnordt: 5,
  pnlvlblt: 23,
});
const bullet = 23;
/** How lists begin that count with letters and Roman numbers. */
const firstLabels: Readonly<Record<number, string>> = { 1: 'i', 2: 'i', 3: 'a', 4: 'a' };
/** The lists that the file numbers itself stay below. */
const firstNumber = 20_000;

/** How a paragraph is numbered where the file has no table of lists. */
export interface OwnNumbering {
  format: number;
  start: number;
  font: number | undefined;
  before: string;
  after: string;
}
export const newNumbering = (): OwnNumbering => ({ format: 0, start: 1, font: undefined, before: '', after: '' });

export function setNumbering(numbering: OwnNumbering, name: string, value: number): boolean {
  const format = formats[name];
  if (format !== undefined) numbering.format = format;
  else if (name === 'pnstart') numbering.start = value;
  else if (name === 'pnf') numbering.font = value;
  else return false;
  return true;
}

/** Makes lists of paragraphs that are numbered one by one. */
export class OlderLists {
  private readonly numbers = new Map<string, number>();
  private count = 0;

  constructor(
    private readonly lists: Map<number, ListLevel[]>,
    private readonly overrides: Map<number, number>,
  ) {}

  /**
   * The number of the list to which a paragraph belongs.
   * @param label what older programs show before the paragraph
   * @param font the name of the font of its bullet
   */
  numberOf(numbering: OwnNumbering, label: string, font: string): number {
    const { format, start, before, after } = numbering;
    const key = JSON.stringify(numbering);
    const known = this.numbers.get(key);
    const shown = label.replace(before, '').replace(after, '').trim().toLowerCase();
    const isFirst = format !== bullet && shown === (firstLabels[format] ?? String(start));
    if (known !== undefined && !isFirst) return known;
    const number = firstNumber + this.count++;
    // Symbol fonts have their signs in a place of their own.
    const isSymbol = /symbol|dingbats|webdings|wingdings/i.test(font);
    const sign = isSymbol
      ? before.replace(/[!-\xff]/g, (letter) => String.fromCharCode(0xf000 + letter.charCodeAt(0)))
      : before;
    const text = format === bullet ? `\x01${sign || '•'}` : `\x01${before}\0${after}`;
    const state = { ...startState(), text: { f: numbering.font ?? -1 } };
    this.lists.set(-number, [{ format, start, follow: 0, side: 0, text, state }]);
    this.overrides.set(number, -number);
    this.numbers.set(key, number);
    return number;
  }
}
