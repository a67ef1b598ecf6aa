import { named } from '#pravik/common/base/named.ts';
import { isSymbolFont } from '../docx/symbolField.ts';
import type { ListLevel } from './lists.ts';
import { type State, startState } from './state.ts';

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
interface OwnNumbering {
  format: number;
  start: number;
  font: number | undefined;
  before: string;
  after: string;
}

/** The reader of the groups that tell such numbers. */
interface Groups {
  saysBehind(): (kind: 'text' | 'paragraph', word: string, value: number) => void;
  readonly state: State;
  startDestination(name: string, end: () => void): void;
  takeAside(take: (letters: string) => void): void;
}

/** Makes lists of paragraphs that are numbered one by one, as simple programs write them. */
export class OlderLists {
  private readonly numbers = new Map<string, number>();
  private count = 0;
  private open: OwnNumbering | null = null;
  /** What older programs show before the paragraph. */
  private label = '';

  constructor(
    private readonly groups: Groups,
    private readonly tables: {
      readonly fonts: ReadonlyMap<number, { readonly name: string }>;
      readonly lists: Map<number, ListLevel[]>;
      readonly overrides: Map<number, number>;
    },
  ) {}

  onWord(name: string, value: number): boolean {
    const { groups, open } = this;
    if (name === 'pntext')
      groups.takeAside((letters) => {
        this.label = letters;
      });
    else if (name === 'pn') {
      const own: OwnNumbering = { format: 0, start: 1, font: undefined, before: '', after: '' };
      this.open = own;
      const isInList = groups.state.paragraph['ls'] !== undefined;
      const say = groups.saysBehind();
      groups.startDestination('pn', () => {
        this.open = null;
        if (!isInList) say('paragraph', 'ls', this.numberOf(own));
      });
    } else if (!open) return false;
    else if (name === 'pntxtb' || name === 'pntxta')
      groups.takeAside((letters) => {
        open[name === 'pntxtb' ? 'before' : 'after'] = letters;
      });
    else if (formats[name] !== undefined) open.format = formats[name];
    else if (name === 'pnstart') open.start = value;
    else if (name === 'pnf') open.font = value;
    else return false;
    return true;
  }

  /** The number of the list to which a paragraph belongs. */
  private numberOf(numbering: OwnNumbering): number {
    const font = this.tables.fonts.get(numbering.font ?? -1)?.name ?? '';
    const { format, start, before, after } = numbering;
    const key = JSON.stringify(numbering);
    const known = this.numbers.get(key);
    const shown = this.label.replace(before, '').replace(after, '').trim().toLowerCase();
    const isFirst = format !== bullet && shown === (firstLabels[format] ?? String(start));
    if (known !== undefined && !isFirst) return known;
    const number = firstNumber + this.count++;
    // Symbol fonts have their signs in a place of their own.
    const sign = isSymbolFont(font)
      ? before.replace(/[!-\xff]/g, (letter) => String.fromCharCode(0xf000 + letter.charCodeAt(0)))
      : before;
    const text = format === bullet ? `\x01${sign || '•'}` : `\x01${before}\0${after}`;
    const state = { ...startState(), text: { f: numbering.font ?? -1 } };
    this.tables.lists.set(-number, [{ format, start, follow: 0, side: 0, text, state }]);
    this.tables.overrides.set(number, -number);
    this.numbers.set(key, number);
    return number;
  }
}
