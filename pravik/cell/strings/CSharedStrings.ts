import { IsCheckSymbols } from '../../common/base/globals.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { Font } from '../styles/Font.ts';
import { type CMultiTextElem, getStringFromMultiText, isEqualMultiText } from './CMultiTextElem.ts';

/** A text, or its pieces where these have fonts of their own. Nobody changes an entry. */
export type SharedString = string | readonly CMultiTextElem[];

const latin = /^[\0-\u024f]*$/;

/** The texts of a workbook. Cells name theirs by its place, counted from 1 on. */
export class CSharedStrings {
  all: SharedString[] = [];
  text = new Map<string, number>();
  multiTextMap = new Map<string, number[]>();
  /** How Japanese texts are read aloud, as the file says it. A text that is changed has another reading, or none. */
  readonly readings = new Map<string, string>();

  get(index: number): SharedString | undefined {
    return this.all[index - 1];
  }

  addText(text: string): number {
    const known = this.text.get(text);
    if (known !== undefined) return known;
    const index = this.all.push(text);
    this._addSharedStringCacheByIndex(text, index);
    return index;
  }

  addMultiText(pieces: readonly CMultiTextElem[]): number {
    for (const index of this.multiTextMap.get(getStringFromMultiText(pieces)) ?? []) {
      if (isEqualMultiText(this.all[index - 1] as readonly CMultiTextElem[], pieces)) return index;
    }
    const index = this.all.push(pieces);
    this._addSharedStringCacheByIndex(pieces, index);
    return index;
  }

  /** Fills the table; entries that it has already are used again. `indexMap` gets the place of each entry. */
  initWithSharedStrings(entries: readonly SharedString[], indexMap?: number[]): void {
    if (this.all.length === 0) {
      this.replaceSharedStrings(entries, indexMap);
      return;
    }
    for (const entry of entries) {
      const index = typeof entry === 'string' ? this.addText(entry) : this.addMultiText(entry);
      indexMap?.push(index);
    }
  }

  replaceSharedStrings(entries: readonly SharedString[], indexMap?: number[]): void {
    this.all = [...entries];
    this.text.clear();
    this.multiTextMap.clear();
    for (const [place, entry] of entries.entries()) {
      this._addSharedStringCacheByIndex(entry, place + 1);
      indexMap?.push(place + 1);
    }
  }

  _addSharedStringCacheByIndex(entry: SharedString, index: number): void {
    const text = typeof entry === 'string' ? entry : getStringFromMultiText(entry);
    if (IsCheckSymbols) FontPickerByCharacter.getFontsByString(text);
    if (typeof entry === 'string') {
      this.text.set(text, index);
      return;
    }
    const known = this.multiTextMap.get(text);
    if (known) known.push(index);
    else this.multiTextMap.set(text, [index]);
  }

  /** The letters that may need fonts of their own. Formulas come to some that nobody typed. */
  get letters(): string {
    const letters = new Set<string>();
    for (const entry of this.all) {
      const text = typeof entry === 'string' ? entry : getStringFromMultiText(entry);
      if (!latin.test(text)) for (const letter of text) letters.add(letter);
    }
    return [...letters].join('');
  }

  /** The fonts of single letters. */
  *fonts(): Generator<Font> {
    for (const indexes of this.multiTextMap.values())
      for (const index of indexes)
        for (const { format } of this.all[index - 1] as readonly CMultiTextElem[]) if (format) yield format;
  }

  generateFontMap(fontMap: Record<string, number>): void {
    for (const { fn } of this.fonts()) if (fn) fontMap[fn] = 1;
  }
}
