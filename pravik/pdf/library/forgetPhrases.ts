import { BlackTexts, PageWords } from './BlackTexts.ts';
import { describesBlack, saysBlack, unpackStream } from './hiddenStreams.ts';
import {
  endOf,
  readEntries,
  readItems,
  readName,
  readText,
  referenceIn,
  skipBlanks,
  writeLike,
} from './objectTexts.ts';
import { noteFlags, PdfFile } from './PdfFile.ts';
import { type Entries, PlacedObjects } from './PlacedObjects.ts';
import type { Pointer } from './pdfium.ts';
import { dropUnseen } from './unseenThings.ts';

// A document can say elsewhere what was blacked out on its pages: in its title, in the list of its headings, in what is read
// aloud, in attachments, in names and scripts, and in whatever programs keep there for themselves. All objects of the file are
// gone through here but those that the pages show.

/** What belongs to a thing that is seen, and is not seen itself. */
const unseenKeys = new Set([
  ...['AF', 'LastModified', 'Measure', 'Metadata', 'OC', 'OPI', 'Parent', 'PieceInfo', 'Properties', 'PtData'],
]);
/** Texts that are no words. */
const codedKeys = new Set(['DA', 'DS', 'ID', 'Lang']);
/** What a field shows, and offers to whoever opens it. */
const shownOfFields = new Set(['V', 'RV', 'Opt', 'CA', 'RC', 'AC']);
/** What a note says that is written onto its page. */
const shownOfNotes = new Set(['Contents', 'RC']);
/** What people say in a note. */
const saidInNotes = new Set(['Contents', 'RC', 'Subj', 'T']);
/** Places are called by their names there, and states of boxes. */
const placeKeys = new Set(['D', 'Dest']);
const stateKeys = new Set(['AS', 'V', 'DV']);
const looksOfStates = new Set(['AP N', 'AP D', 'AP R']);
/** Shorter ones say yes and no. */
const shortestState = 5;

/** The texts and the comments of a script: what opens them, what they say, and what ends them. */
const spoken = /(["'])((?:\\[\s\S]|(?!\1)[^\\])*)\1|(\/\/)(.*)|(\/\*)([\s\S]*?)\*\//g;

class Sweep extends PlacedObjects {
  private readonly pages: ReadonlySet<number>;
  /** What the pages show. */
  private readonly seen = new Set<number>();
  /** The annotations of pages, hidden ones too. */
  private readonly notes = new Set<number>();
  /** What goes with all that leads to it. */
  private readonly gone = new Set<number>();
  /** Objects whose entries have names of places and states, by the keys that lead to them. */
  private readonly named = new Map<number, string>();
  private readonly fieldNames = new Map<string, string>();
  private readonly usedNames = new Set<string>();

  constructor(
    private readonly file: PdfFile,
    bytes: Uint8Array<ArrayBuffer>,
    private readonly black: BlackTexts,
    private readonly blackPages: ReadonlySet<number>,
    private readonly placeNames: ReadonlyMap<string, string>,
  ) {
    super(bytes);
    this.pages = new Set(Array.from({ length: file.pageCount }, (_, index) => file.numberOfPage(index)));
  }

  /** Finds what belongs to the look of a page: only people change that. */
  private see(value: string | undefined): void {
    const waiting = [value ?? ''];
    for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
      const number = referenceIn(next);
      if (number !== null && this.seen.has(number)) continue;
      if (number !== null) this.seen.add(number);
      const text = this.whole(next);
      if (text.startsWith('<<'))
        for (const [key, entry] of readEntries(text)) if (!unseenKeys.has(key)) waiting.push(entry);
      if (text.startsWith('[')) waiting.push(...readItems(text).filter((item) => /^[[<\d]/.test(item)));
    }
  }

  private seePages(): void {
    const parents = new Set<string>();
    for (const page of this.pages) {
      const entries = this.object(page);
      this.see(entries.get('Contents'));
      this.see(entries.get('Resources'));
      // Pages take over what the parts of their tree have.
      let above = entries.get('Parent');
      while (above && !parents.has(above)) {
        parents.add(above);
        const holder = this.entries(above);
        this.see(holder.get('Resources'));
        above = holder.get('Parent');
      }
      for (const item of this.items(entries.get('Annots'))) {
        const number = referenceIn(item);
        if (number !== null) this.notes.add(number);
        const note = this.entries(item);
        this.nameLooks(note.get('AP'));
        if (!(Number(note.get('F') ?? 0) & noteFlags.hidden)) this.see(note.get('AP'));
      }
    }
    const [, root] = /\/Root\s+(\d+ \d+ R)/.exec(this.text.slice(this.text.lastIndexOf('trailer'))) ?? [];
    const catalogue = this.entries(root);
    this.see(this.entries(catalogue.get('AcroForm')).get('DR'));
    // Older files have a dictionary for the names of places.
    const places = referenceIn(catalogue.get('Dests'));
    if (places !== null) this.named.set(places, 'Dests');
  }

  /** A box has a look for each of its states. */
  private nameLooks(looks: string | undefined): void {
    const all = referenceIn(looks);
    if (all !== null) this.named.set(all, 'AP');
    for (const [key, look] of this.entries(looks)) {
      const number = referenceIn(look);
      if (number !== null && !this.object(number).has('Length')) this.named.set(number, `AP ${key}`);
    }
  }

  // What goes

  private isGoneStream(entries: Entries, stream: Uint8Array): boolean {
    if (entries.get('Subtype') === '/Image') return false;
    const unpacked = unpackStream(stream, this.whole(entries.get('Filter')) || undefined);
    // What can't be read here may say anything.
    if (!unpacked) return true;
    const isDescription = entries.get('Type') === '/Metadata';
    return saysBlack(this.file.pdfium, this.black, unpacked) || (isDescription && describesBlack(this.black, unpacked));
  }

  private findGone(): void {
    const { text, places, gone, notes } = this;
    const files: [number, Entries][] = [];
    const fields: number[] = [];
    for (const [number, start] of places) {
      if (this.seen.has(number) || !text.startsWith('<<', start)) continue;
      const end = endOf(text, start);
      const entries = readEntries(text.slice(start, end));
      const stream = this.streamOf(entries, end);
      if (stream && this.isGoneStream(entries, stream)) gone.add(number);
      if (entries.has('EF')) files.push([number, entries]);
      // The form keeps fields whose places are gone, and what is read aloud has notes.
      const isNote = entries.has('Rect') && entries.has('Subtype') && entries.get('Subtype') !== '/Popup';
      if (isNote && !notes.has(number)) fields.push(number);
    }
    for (const [number, entries] of files) {
      const own = [...this.entries(entries.get('EF')).values()];
      if (own.length && own.every((stream) => gone.has(referenceIn(stream)!))) gone.add(number);
    }
    for (const number of notes) {
      const file = referenceIn(this.object(number).get('FS'));
      if (file !== null && gone.has(file)) gone.add(number);
    }
    for (let field = fields.pop(); field !== undefined; field = fields.pop()) {
      gone.add(field);
      const parent = referenceIn(this.object(field).get('Parent'));
      const kids = parent === null || gone.has(parent) ? [] : this.items(this.object(parent).get('Kids'));
      if (kids.length && kids.every((kid) => gone.has(referenceIn(kid)!))) fields.push(parent!);
    }
  }

  // Changing

  private isCut(key: string, value: string, owner: number): boolean {
    const isPage = this.pages.has(owner);
    if (key === 'PieceInfo' || key === 'Thumb') return !isPage || this.blackPages.has(owner);
    // It has all of the form once more, as it was.
    if (key === 'XFA') return true;
    const number = referenceIn(value);
    return number !== null && this.gone.has(number);
  }

  /** Fields keep names that differ. */
  private fieldName(name: string): string {
    const known = this.fieldNames.get(name);
    if (known !== undefined) return known;
    const left = this.black.without(name);
    let own = left;
    for (let count = 2; left !== name && this.usedNames.has(own); count++) own = `${left}${count}`;
    this.fieldNames.set(name, own);
    this.usedNames.add(own);
    return own;
  }

  private newText(text: string, key: string, entries: Entries, owner: number): string {
    const { black, notes } = this;
    const isField = entries.has('FT') || (key === 'T' && entries.has('Kids')) || entries.get('Subtype') === '/Widget';
    if (isField && key === 'T') return this.fieldName(text);
    if (isField && shownOfFields.has(key)) return text;
    if (entries.get('Subtype') === '/FreeText' && notes.has(owner) && shownOfNotes.has(key)) return text;
    if (placeKeys.has(key) && this.placeNames.has(text)) return this.placeNames.get(text)!;
    if (key === 'JS')
      return text.replace(spoken, (part, quote, said, _line, ofLine, _block, ofBlock) => {
        const inner: string = said ?? ofLine ?? ofBlock;
        const start = quote ? 1 : 2;
        return part.slice(0, start) + black.without(inner) + part.slice(start + inner.length);
      });
    return black.without(text, notes.has(owner) && saidInNotes.has(key));
  }

  private changeText(start: number, end: number, key: string, entries: Entries, owner: number): void {
    const value = this.text.slice(start, end);
    const text = codedKeys.has(key) ? '' : readText(value);
    const changed = text && this.newText(text, key, entries, owner);
    if (changed === text) return;
    const written = writeLike(value, changed);
    this.put(start, end, written.length <= end - start ? written : '()');
  }

  private changeName(start: number, end: number, isState: boolean): void {
    const name = readName(this.text.slice(start, end));
    const own = isState && !this.placeNames.has(name) ? this.stateName(name) : this.placeNames.get(name);
    if (own) this.put(start, end, `/${own}`);
  }
  private readonly states = new Map<string, string>();
  private stateName(name: string): string | undefined {
    if (name.length < shortestState || this.black.without(name) === name) return undefined;
    const known = this.states.get(name) ?? `s${this.states.size}`;
    this.states.set(name, known);
    return known;
  }

  /** Goes through what begins at a place, and answers where it ends. */
  private visit(start: number, key: string, entries: Entries, owner: number): number {
    const { text } = this;
    if (text.startsWith('<<', start)) {
      // What is written on a button belongs to it.
      const own = key === 'MK' ? entries : readEntries(this.valueAt(start));
      let at = skipBlanks(text, start + 2);
      while (at < text.length && !text.startsWith('>>', at)) {
        const keyEnd = endOf(text, at);
        const name = text.slice(at + 1, keyEnd);
        const from = skipBlanks(text, keyEnd);
        const end = this.visit(from, key === 'AP' ? `AP ${name}` : name, own, owner);
        if (this.isCut(name, text.slice(from, end), owner)) this.put(at, end);
        else if (text[from] === '/' && (placeKeys.has(name) || stateKeys.has(name)))
          this.changeName(from, end, stateKeys.has(name));
        if (looksOfStates.has(key) || key === 'Dests') this.changeName(at, keyEnd, key !== 'Dests');
        at = skipBlanks(text, end);
      }
      return Math.min(at + 2, text.length);
    }
    if (text[start] === '[') {
      let at = skipBlanks(text, start + 1);
      let before = at;
      while (at < text.length && text[at] !== ']') {
        const end = this.visit(at, key, entries, owner);
        const number = referenceIn(text.slice(at, end));
        // A name stands before what it is for.
        if (number !== null && this.gone.has(number)) this.put(key === 'Names' ? before : at, end);
        before = at;
        at = skipBlanks(text, end);
      }
      return Math.min(at + 1, text.length);
    }
    const end = endOf(text, start);
    if (/[(<]/.test(text[start]!)) this.changeText(start, end, key, entries, owner);
    return end;
  }

  run(): void {
    this.seePages();
    this.findGone();
    for (const [number, start] of this.places) {
      const key = this.named.get(number);
      // Of what is seen, only what belongs to it changes.
      if (key === undefined && this.seen.has(number)) this.cutUnseen(start, number);
      else if (!this.gone.has(number)) this.visit(start, key ?? '', new Map(), number);
    }
  }

  private cutUnseen(start: number, owner: number): void {
    for (const { key, at, from, end } of this.entryPlaces(start))
      if (!unseenKeys.has(key)) this.cutUnseen(from, owner);
      else if (this.isCut(key, this.text.slice(from, end), owner)) this.put(at, end);
      else this.visit(from, key, new Map(), owner);
  }
}

/** The library's number for a place that is given by its distances. */
const atPoint = 1;

/** Another place in the document that is the same. */
function copyPlace(file: PdfFile, place: Pointer): Pointer {
  const { pdfium, document } = file;
  const { api } = pdfium;
  const index = api.FPDFDest_GetDestPageIndex(document, place);
  const page = index >= 0 ? file.page(index) : null;
  if (!page) return 0;
  return pdfium.using((memory) => {
    const [known, values] = [memory.take(12), memory.take(16)];
    const view = api.FPDFDest_GetView(place, known, values);
    if (view !== atPoint) return api.EPDFDest_CreateView(page, view, values, pdfium.heap.HEAP32[known / 4]!);
    api.FPDFDest_GetLocationInPage(place, known, known + 4, known + 8, values, values + 4, values + 8);
    const [hasX, hasY, hasZoom] = pdfium.heap.HEAP32.subarray(known / 4, known / 4 + 3);
    const [x = 0, y = 0, zoom = 0] = pdfium.heap.HEAPF32.subarray(values / 4, values / 4 + 3);
    return api.EPDFDest_CreateXYZ(page, hasX === 1, x, hasY === 1, y, hasZoom === 1, zoom);
  });
}

/** Gives places in the document that are called by a phrase other names, which lead there as well. */
function renamePlaces(file: PdfFile, black: BlackTexts): Map<string, string> {
  const { pdfium, document } = file;
  const { api } = pdfium;
  const names = Array.from({ length: api.FPDF_CountNamedDests(document) }, (_, index) =>
    pdfium.using((memory) => {
      const size = memory.take(4);
      api.FPDF_GetNamedDest(document, index, 0, size);
      const length = pdfium.heap.HEAP32[size / 4]!;
      if (length <= 2) return '';
      const buffer = memory.take(length);
      api.FPDF_GetNamedDest(document, index, buffer, size);
      return new TextDecoder('utf-16le').decode(pdfium.copyOut(buffer, length - 2));
    }),
  );
  const taken = new Set(names);
  const renamed = new Map<string, string>();
  for (const name of names) {
    if (!name || black.without(name) === name) continue;
    let own = 'p0';
    for (let count = 1; taken.has(own); count++) own = `p${count}`;
    const copy = copyPlace(file, api.FPDF_GetNamedDestByName(document, name));
    if (!copy || !api.EPDFNamedDest_SetDest(document, own, copy)) continue;
    api.EPDFNamedDest_Remove(document, name);
    taken.add(own);
    renamed.set(name, own);
  }
  return renamed;
}

/**
 * Answers the file without what was blacked out on pages, by their places, in a place of its own: neither the phrases nor what
 * leads back to them.
 */
export function forgetPhrases(file: PdfFile, phrases: readonly string[], pages: Iterable<number>): PdfFile {
  const { pdfium } = file;
  const black = new BlackTexts(phrases, new PageWords(file.pageCount, (page) => file.getText(page)));
  const placeNames = renamePlaces(file, black);
  const numbers = Array.from(pages, (page) => file.numberOfPage(page));
  const bytes = file.write();
  dropUnseen(file, bytes);
  new Sweep(file, bytes, black, new Set(numbers), placeNames).run();
  // Read again, nothing is known of what has come and gone meanwhile.
  return new PdfFile(pdfium, bytes);
}
