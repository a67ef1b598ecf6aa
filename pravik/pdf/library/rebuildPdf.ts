import { endOf, readEntries, referenceIn, skipBlanks, streamOfPlaces, writeEntries } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';
import { unpack } from './unpack.ts';

// A download that broke off lacks the end of the file, where it says where its objects are, and often what its pages hang on.
// The objects that came are found one by one here, and get a new list and a new tree of pages.

type Entries = ReadonlyMap<string, string>;

interface FoundObject {
  /** What it is written as. */
  readonly text: string;
  readonly generation: string;
  /** Its place in the file, or in the stream of objects with this number. */
  readonly at: number;
  readonly holder?: number;
}

const dictionary = (text: string | undefined): Entries => (text?.startsWith('<<') ? readEntries(text) : new Map());

/** Where the content of a stream ends that begins at a place. */
function endOfStream(text: string, start: number, length: string | undefined): number {
  const told = start + Number(length);
  if (told <= text.length && text.startsWith('endstream', skipBlanks(text, told))) return told;
  const end = text.indexOf('endstream', start);
  return end < 0 ? text.length : end;
}

class BrokenFile {
  private readonly objects = new Map<number, FoundObject>();
  private readonly text: string;
  /** The file broke off within a stream. */
  private isInStream = false;

  constructor(private readonly bytes: Uint8Array) {
    this.text = readBytes(bytes);
    this.findObjects();
  }

  private findObjects(): void {
    const { text, objects } = this;
    const head = /(?<!\d)(\d{1,10})\s+(\d{1,5})\s+obj\b/g;
    for (let found = head.exec(text); found; found = head.exec(text)) {
      const start = skipBlanks(text, head.lastIndex);
      const end = endOf(text, start);
      const isWhole = end < text.length;
      const object = text.slice(start, end);
      head.lastIndex = end;
      // A newer one takes the place of what was before.
      if (isWhole) objects.set(Number(found[1]), { text: object, generation: found[2]!, at: found.index });
      const stream = /\s*stream\r?\n/y;
      stream.lastIndex = end;
      if (!isWhole || !stream.test(text)) continue;
      const entries = dictionary(object);
      const streamEnd = endOfStream(text, stream.lastIndex, entries.get('Length'));
      this.isInStream = streamEnd === text.length;
      head.lastIndex = streamEnd;
      if (entries.get('Type') === '/ObjStm')
        this.findPacked(Number(found[1]), entries, this.bytes.subarray(stream.lastIndex, streamEnd));
    }
  }

  private findPacked(holder: number, entries: Entries, bytes: Uint8Array): void {
    const text = readBytes(entries.has('Filter') ? unpack(bytes) : bytes);
    const first = Number(entries.get('First'));
    const numbers = text.slice(0, first).trim().split(/\s+/).map(Number);
    for (let index = 0; 2 * index + 1 < numbers.length; index++) {
      const start = skipBlanks(text, first + numbers[2 * index + 1]!);
      const end = endOf(text, start);
      if (start < text.length && (end < text.length || !this.isInStream))
        this.objects.set(numbers[2 * index]!, { text: text.slice(start, end), generation: '0', at: index, holder });
    }
  }

  private entriesOf(reference: string | undefined): Entries {
    return dictionary(this.objects.get(referenceIn(reference) ?? -1)?.text);
  }

  /** What a list refers to, which may stand elsewhere itself. */
  private referencesIn(list: string | undefined): readonly string[] {
    const own = this.objects.get(referenceIn(list) ?? -1)?.text;
    return (own?.startsWith('[') ? own : list)?.match(/\d+\s+\d+\s+R/g) ?? [];
  }

  /** The pages below a part of the tree, in their order. */
  private *pagesBelow(reference: string, above: readonly string[] = []): Generator<string> {
    const entries = this.entriesOf(reference);
    if (entries.get('Type') === '/Page') yield reference;
    // A damaged tree may lead back to its start.
    if (above.includes(reference)) return;
    for (const kid of this.referencesIn(entries.get('Kids'))) yield* this.pagesBelow(kid, [...above, reference]);
  }

  /** Whether what a page shows has come, or a part of it. */
  private isShown(page: string): boolean {
    const content = this.referencesIn(this.entriesOf(page).get('Contents'));
    return !content.length || content.some((reference) => this.objects.has(referenceIn(reference)!));
  }

  /** A page as it is without the tree that it hung on. */
  private standalone(reference: string, parent: string): string {
    const page = new Map(this.entriesOf(reference));
    let above = page.get('Parent');
    for (let depth = 0; above && depth < 50; depth++) {
      const entries = this.entriesOf(above);
      for (const key of ['Resources', 'MediaBox', 'CropBox', 'Rotate'])
        if (!page.has(key) && entries.has(key)) page.set(key, entries.get(key)!);
      above = entries.get('Parent');
    }
    return writeEntries(page.set('Parent', parent));
  }

  /** The file with all its pages that came; null where none has, or nobody can read them. */
  rebuild(): Uint8Array<ArrayBuffer> | null {
    const { objects, bytes } = this;
    const all = Array.from(objects, ([number, object]) => ({ number, ...object, entries: dictionary(object.text) }));
    const named = (type: string) => all.filter(({ entries }) => entries.get('Type') === type);
    // What opens an encrypted file was at its end.
    if (all.some(({ entries }) => entries.get('Filter') === '/Standard')) return null;
    const catalogue = named('/Catalog').at(-1)?.entries;
    const found = new Set(this.pagesBelow(catalogue?.get('Pages') ?? ''));
    // Others are left over from earlier versions of the file, unless what they hang on is missing.
    for (const { number, generation, entries } of named('/Page'))
      if (!this.entriesOf(entries.get('Parent')).size || !catalogue) found.add(`${number} ${generation} R`);
    const pages = [...found].filter((page) => this.isShown(page));
    if (!pages.length) return null;
    const next = Math.max(...objects.keys()) + 1;
    const [root, tree, list] = [next, next + 1, next + 2];
    const added = new Map([
      [root, writeEntries(new Map([['Type', '/Catalog'], ...(catalogue ?? []), ['Pages', `${tree} 0 R`]]))],
      [tree, `<</Type /Pages /Count ${pages.length} /Kids [${pages.join(' ')}]>>`],
      ...pages.map((page): [number, string] => [referenceIn(page)!, this.standalone(page, `${tree} 0 R`)]),
    ]);
    let end = this.isInStream ? '\nendstream\nendobj\n' : '\n';
    const rows = new Map(all.map(({ number, at, holder }) => [number, holder ? [2, holder, at] : [1, at, 0]]));
    const add = (number: number, object: string): void => {
      rows.set(number, [1, bytes.length + end.length, 0]);
      end += `${number} 0 obj\n${object}\nendobj\n`;
    };
    for (const [number, object] of added) add(number, object);
    const start = bytes.length + end.length;
    rows.set(list, [1, start, 0]);
    const entries = new Map([
      ['Size', String(next + 3)],
      ['Root', `${root} 0 R`],
    ]);
    end += `${list} 0 obj\n${streamOfPlaces(rows, entries)}\nendobj\nstartxref\n${start}\n%%EOF\n`;
    const result = new Uint8Array(bytes.length + end.length);
    result.set(bytes);
    for (let at = 0; at < end.length; at++) result[bytes.length + at] = end.charCodeAt(at);
    return result;
  }
}

/** A file that broke off, with all its pages that came; null where none has. */
export const rebuildPdf = (bytes: Uint8Array): Uint8Array<ArrayBuffer> | null => new BrokenFile(bytes).rebuild();
