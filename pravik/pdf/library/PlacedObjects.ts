import { endOf, placesIn, readEntries, readItems, referenceIn, skipBlanks } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';

export type Entries = ReadonlyMap<string, string>;

const blank = 32;

/** The objects of a file that the library has written, each in its place: what changes there takes no more room. */
export class PlacedObjects {
  protected readonly text: string;
  protected readonly places: ReadonlyMap<number, number>;

  constructor(private readonly bytes: Uint8Array<ArrayBuffer>) {
    this.text = readBytes(bytes);
    this.places = placesIn(this.text);
  }

  protected valueAt(start: number): string {
    return this.text.slice(start, endOf(this.text, start));
  }
  protected whole(value = ''): string {
    const number = referenceIn(value);
    const place = number === null ? undefined : this.places.get(number);
    return number === null ? value : place === undefined ? '' : this.valueAt(place);
  }
  protected entries(value?: string): Entries {
    const text = this.whole(value);
    return text.startsWith('<<') ? readEntries(text) : new Map();
  }
  protected items(value?: string): string[] {
    const text = this.whole(value);
    return text.startsWith('[') ? readItems(text) : [];
  }
  protected object(number: number): Entries {
    return this.entries(`${number} 0 R`);
  }

  /** What the stream of an object holds, whose dictionary ends at a place; null without one. */
  protected streamOf(entries: Entries, end: number): Uint8Array | null {
    const begin = /\s*stream\r?\n/y;
    begin.lastIndex = end;
    if (!begin.test(this.text)) return null;
    const length = Number(this.whole(entries.get('Length')));
    return this.bytes.subarray(begin.lastIndex, begin.lastIndex + length);
  }

  /** The entries of the dictionary that begins at a place, each from its key to the end of its value. */
  protected *entryPlaces(start: number): Generator<{ key: string; at: number; from: number; end: number }> {
    const { text } = this;
    if (!text.startsWith('<<', start)) return;
    for (let at = skipBlanks(text, start + 2); at < text.length && !text.startsWith('>>', at); ) {
      const keyEnd = endOf(text, at);
      const from = skipBlanks(text, keyEnd);
      const end = endOf(text, from);
      yield { key: text.slice(at + 1, keyEnd), at, from, end };
      at = skipBlanks(text, end);
    }
  }

  protected put(start: number, end: number, value = ''): void {
    this.bytes.fill(blank, start, end);
    for (let at = 0; at < value.length; at++) this.bytes[start + at] = value.charCodeAt(at);
  }
}
