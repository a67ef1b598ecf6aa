import { unpackStream } from './hiddenStreams.ts';
import { endOf, readEntries, readName, referenceIn, skipBlanks } from './objectTexts.ts';
import { PdfFile } from './PdfFile.ts';
import { PlacedObjects } from './PlacedObjects.ts';
import { readBytes } from './readBytes.ts';

// Many programs give all pages one list of pictures, forms and patterns, by their names. A picture that was blacked out, or went
// with its page, would stay in the file as the others' lists have it, though nobody sees it there.

/** What can be shown by its name. */
const shownKeys: readonly string[] = ['XObject', 'Pattern'];

class Lists extends PlacedObjects {
  /** The names that are used of each list, by its place; null for all. */
  private readonly used = new Map<number, Set<string> | null>();
  private readonly visited = new Set<string>();

  /** Where the value begins that stands at a place, or that a reference there leads to. */
  private placeOf(from: number): number {
    const number = referenceIn(this.valueAt(from));
    return number === null ? from : (this.places.get(number) ?? from);
  }
  private find(start: number | undefined, key: string): number | undefined {
    if (start === undefined) return undefined;
    for (const entry of this.entryPlaces(start)) if (entry.key === key) return this.placeOf(entry.from);
    return undefined;
  }
  private placesIn(start: number | undefined): number[] {
    return start === undefined ? [] : Array.from(this.entryPlaces(start), ({ from }) => this.placeOf(from));
  }

  /** Where the parts of a list begin; nothing where it is none. */
  private *partsOf(list: number | undefined): Generator<number> {
    const { text } = this;
    if (list === undefined || text[list] !== '[') return;
    for (
      let at = skipBlanks(text, list + 1);
      at < text.length && text[at] !== ']';
      at = skipBlanks(text, endOf(text, at))
    )
      yield this.placeOf(at);
  }

  /** The names in what is drawn; null where nobody here can read it. */
  private namesIn(streams: readonly number[]): Set<string> | null {
    const names = new Set<string>();
    for (const start of streams) {
      const end = endOf(this.text, start);
      const entries = readEntries(this.text.slice(start, end));
      const stream = this.streamOf(entries, end);
      const unpacked = stream && unpackStream(stream, this.whole(entries.get('Filter')) || undefined);
      if (stream && !unpacked) return null;
      for (const [name] of readBytes(unpacked ?? new Uint8Array()).matchAll(/\/[^\s/<>[\](){}%]+/g))
        names.add(readName(name));
    }
    return names;
  }

  /** Goes through what is drawn with a list of things, and through what these draw. */
  private see(streams: readonly number[], resources: number | undefined): void {
    const visit = `${streams.join()} ${resources}`;
    if (this.visited.has(visit)) return;
    this.visited.add(visit);
    const names = this.namesIn(streams);
    const isUsed = (key: string): boolean => names === null || names.has(readName(`/${key}`));
    for (const { key, from } of resources === undefined ? [] : this.entryPlaces(resources)) {
      const list = this.placeOf(from);
      if (shownKeys.includes(key)) {
        const known = this.used.get(list) ?? new Set();
        for (const name of names ?? []) known.add(name);
        this.used.set(list, names && this.used.get(list) !== null ? known : null);
        for (const entry of this.entryPlaces(list))
          if (isUsed(entry.key)) this.seeForm(this.placeOf(entry.from), resources);
      }
      // Masks are drawn, too, and so are the letters of some fonts.
      if (key === 'ExtGState')
        for (const state of this.placesIn(list)) this.seeForm(this.find(this.find(state, 'SMask'), 'G'), resources);
      if (key === 'Font')
        for (const font of this.placesIn(list))
          this.see(this.placesIn(this.find(font, 'CharProcs')), this.find(font, 'Resources') ?? resources);
    }
  }
  private seeForm(start: number | undefined, above?: number): void {
    if (start === undefined) return;
    const subtype = this.find(start, 'Subtype');
    if (subtype === undefined || this.valueAt(subtype) !== '/Image')
      this.see([start], this.find(start, 'Resources') ?? above);
  }

  /** A page has what it lacks from the parts of the tree above it. Those may have lists that no page uses any more. */
  private listsAbove(page: number | undefined): number[] {
    const parts = new Set<number>();
    for (let part = page; part !== undefined && !parts.has(part); part = this.find(part, 'Parent')) parts.add(part);
    return Array.from(parts).flatMap((part) => this.find(part, 'Resources') ?? []);
  }

  drop(pages: readonly number[]): void {
    for (const number of pages) {
      const page = this.places.get(number);
      const content = this.find(page, 'Contents');
      const isStream = content !== undefined && this.text.startsWith('<<', content);
      const [own, ...others] = this.listsAbove(page);
      this.see(isStream ? [content] : [...this.partsOf(content)], own);
      for (const other of others) this.see([], other);
      // A box has a look for each of its states.
      for (const note of this.partsOf(this.find(page, 'Annots')))
        for (const look of this.placesIn(this.find(note, 'AP')))
          for (const one of this.find(look, 'Length') === undefined ? this.placesIn(look) : [look]) this.seeForm(one);
    }
    for (const [list, names] of this.used)
      for (const { key, at, end } of names ? this.entryPlaces(list) : [])
        if (!names!.has(readName(`/${key}`))) this.put(at, end);
  }
}

/** Shows texts and pictures. */
const readable = /\b(?:T[jJ]|Do|BI)\b/;

class Patterns extends PlacedObjects {
  areReadable(): boolean {
    for (const start of this.places.values()) {
      const end = endOf(this.text, start);
      if (!this.text.startsWith('<<', start) || !this.text.slice(start, end).includes('/PatternType')) continue;
      const entries = readEntries(this.text.slice(start, end));
      const stream = this.streamOf(entries, end);
      const unpacked = stream && unpackStream(stream, this.whole(entries.get('Filter')) || undefined);
      if (stream && (!unpacked || readable.test(readBytes(unpacked)))) return true;
    }
    return false;
  }
}

/** Whether areas of the file can be filled with texts or pictures: the library takes nothing out of these. */
export const hasReadablePatterns = (file: PdfFile): boolean => new Patterns(file.write()).areReadable();

/** Takes all out of what the library has written of a file that its pages name and never show. */
export const dropUnseen = (file: PdfFile, bytes: Uint8Array<ArrayBuffer>): void =>
  new Lists(bytes).drop(Array.from({ length: file.pageCount }, (_, index) => file.numberOfPage(index)));

/** The same as a file of its own. */
export function withoutUnseen(file: PdfFile): PdfFile {
  const bytes = file.write();
  dropUnseen(file, bytes);
  return new PdfFile(file.pdfium, bytes);
}
