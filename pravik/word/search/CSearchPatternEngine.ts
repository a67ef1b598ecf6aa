import {
  break_Column,
  break_Line,
  break_Page,
  para_NewLine,
  para_Space,
  para_Tab,
  para_Text,
} from '../../common/base/codes/paraItems.ts';
import { greekCapitals } from '../../common/base/greekAccents.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { soughtLetters } from '../../common/text/dottedLetters.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { CRunTab } from '../run/elements/CRunTab.ts';
import { noBreakHyphen } from '../run/elements/CRunText.ts';
import { createTextElement } from '../run/runContent.ts';

/** Things that are no letters, by the letter that stands for them behind a "^". Numbers below 0 are no code points. */
const specials: Readonly<Record<string, number | undefined>> = { t: -1, l: -2, m: -3, n: -4 };
/** Signs that no keyboard has, by what stands for them behind a "^". */
const signs: Readonly<Record<string, number | undefined>> = {
  '^': '^'.codePointAt(0)!,
  '~': noBreakHyphen,
  '-': 0xad,
  '=': 0x2013,
  '+': 0x2014,
  s: 0xa0,
};
/** Before a digit, "^-" is the minus of a power, as in "10^-3": no word is parted there. */
const signNamed = (name: string, next = ''): number | undefined =>
  name === '-' && /^\p{Nd}/u.test(next) ? undefined : signs[name];
const breakCodes: Readonly<Record<number, number | undefined>> = {
  [break_Line]: specials['l'],
  [break_Page]: specials['m'],
  [break_Column]: specials['n'],
};

/** What an element of a run is to a search; undefined for what no search finds. */
export function searchCode(element: CRunElementBase): number | undefined {
  switch (element.Type) {
    case para_Text:
    case para_Space:
      return (element as CRunElementBase & { Value: number }).Value;
    case para_Tab:
      return specials['t'];
    case para_NewLine:
      return breakCodes[(element as CRunBreak).BreakType];
    default:
      return undefined;
  }
}

/** A sigma at the end of a word is one like others. */
const foldCase = (letter: string): number => (letter === 'ς' ? 'σ' : letter.toLowerCase()).codePointAt(0)!;

/** A letter of a pattern, or something that is none. */
export class SearchPatternElement {
  constructor(
    readonly code: number,
    /** As it stands in a word of capitals, where that is another letter. */
    readonly capital = code,
  ) {}

  IsMatch(other: SearchPatternElement): boolean {
    return this.code === other.code;
  }
}

/** A text that is searched for, with the signs that it asks for by name. */
export const withNamedSigns = (text: string): string =>
  text.replace(/\^(.)/gu, (all, name: string, at: number) => {
    const sign = name === '^' ? undefined : signNamed(name, text.slice(at + all.length));
    return sign ? String.fromCodePoint(sign) : all;
  });

/**
 * The text that is searched for, or put in its place. "^t" is a tab, "^l" a line break, "^s" a blank that holds words
 * together, "^=" and "^+" are dashes, "^^" is the caret itself.
 */
export class CSearchPatternEngine {
  private elements: SearchPatternElement[] = [];
  private isMatchingCase = false;
  private letters = soughtLetters('');
  /** A text has few different letters. */
  private readonly known = new Map<number, number>();

  Set(text: string, isMatchingCase = true): void {
    this.isMatchingCase = isMatchingCase;
    this.letters = soughtLetters(text);
    this.known.clear();
    const codes: number[] = [];
    const letters = [...text];
    for (let index = 0; index < letters.length; index++) {
      const next = letters[index] === '^' ? letters[index + 1] : undefined;
      const special = signNamed(next ?? '', letters[index + 2]) ?? specials[next ?? ''];
      if (special !== undefined) index++;
      codes.push(special ?? letters[index]!.codePointAt(0)!);
    }
    const written = codes.map((code) => (code < 0 ? '\0' : String.fromCodePoint(code))).join('');
    const capitals = Array.from(isMatchingCase ? '' : greekCapitals(written), (letter) => letter.codePointAt(0)!);
    this.elements = codes.map((code, at) => new SearchPatternElement(this.counted(code), capitals[at]));
  }
  /** What a letter counts as. */
  private counted(code: number): number {
    if (this.isMatchingCase || code < 0) return code;
    let counted = this.known.get(code);
    if (counted === undefined) this.known.set(code, (counted = foldCase(this.letters(String.fromCodePoint(code)))));
    return counted;
  }

  GetLength(): number {
    return this.elements.length;
  }
  Get(index: number): SearchPatternElement {
    return this.elements[index]!;
  }
  Check(index: number, code: number): boolean {
    const sought = this.elements[index]!;
    return sought.code === this.counted(code) || sought.capital === code;
  }

  /** The pattern as elements of a run. */
  toElements(): CRunElementBase[] {
    return this.elements.flatMap(({ code }) => {
      if (code === specials['t']) return [new CRunTab()];
      const kind = Object.keys(breakCodes).find((type) => breakCodes[Number(type)] === code);
      if (kind !== undefined) return [new CRunBreak(Number(kind))];
      return createTextElement(code) ?? [];
    });
  }
}
