import { type AddedField, fieldsLeft, listFields, sharedEntries } from './adoptFields.ts';
import { readItems, referenceIn, WrittenObjects } from './objectTexts.ts';
import { PdfFile } from './PdfFile.ts';

const referenceTo = (number: number): string => `${number} 0 R`;

/** How a field looks is the same on all copies of its page. */
const looks = ['AP', 'AS'];

/** The library copies a page with fields of its own: the form gets the copies as more places of the fields that it has. */
export function joinCopies(file: PdfFile, copied: readonly AddedField[]): PdfFile {
  const found = fieldsLeft(file, copied);
  if (!found.length) return file;
  const objects = new WrittenObjects(file.write());
  let next = objects.numberIn('Size');
  const parents = new Map<string, string>();
  const itemsOf = (value?: string): string[] => readItems(objects.whole(value));

  /** A field with one place is that place, too: it becomes what stands above its places. */
  const part = (number: number): number => {
    const place = objects.entriesOf(number);
    const known = referenceIn(place.get('Parent'));
    if (known !== null && !place.has('T')) return known;
    const own = next++;
    const field = new Map([...place].filter(([key]) => key === 'Parent' || sharedEntries.includes(key)));
    objects.set(own, field.set('Kids', `[${referenceTo(number)}]`));
    leave(place);
    place.set('Parent', referenceTo(own));
    if (known === null) parents.set(referenceTo(number), referenceTo(own));
    else {
      const above = objects.entriesOf(known);
      const kids = itemsOf(above.get('Kids')).map((kid) => (referenceIn(kid) === number ? referenceTo(own) : kid));
      above.set('Kids', `[${kids.join(' ')}]`);
    }
    return own;
  };
  /** What pointers do at a place stays there. */
  const leave = (place: Map<string, string>): void => {
    for (const key of sharedEntries) if (key !== 'AA') place.delete(key);
  };

  for (const { number, origin } of found) {
    if (origin === undefined || !objects.whole(referenceTo(origin))) continue;
    const parent = part(origin);
    const field = objects.entriesOf(parent);
    const kids = itemsOf(field.get('Kids'));
    // Boxes have a word for each place.
    const words = field.get('FT') === '/Btn' ? itemsOf(field.get('Opt')) : [];
    const word = words[kids.findIndex((kid) => referenceIn(kid) === origin)];
    if (word && words.length === kids.length) field.set('Opt', `[${[...words, word].join(' ')}]`);
    field.set('Kids', `[${[...kids, referenceTo(number)].join(' ')}]`);
    const copy = objects.entriesOf(number);
    leave(copy);
    copy.set('Parent', referenceTo(parent));
    for (const key of looks) {
      const look = objects.entriesOf(origin).get(key);
      if (look) copy.set(key, look);
    }
  }
  const change = (named: readonly string[]): string[] =>
    named.map((field) => parents.get(referenceTo(referenceIn(field)!)) ?? field);
  for (const key of ['Fields', 'CO'] as const) listFields(objects, change, key);
  return new PdfFile(file.pdfium, objects.write([['Size', String(next)]]));
}
