/*
 * Takes out of a document's outline the headings whose target page is no longer in the page tree.
 * The file is written out and read as objects: one walk gathers page numbers, a second the named
 * places, then the outline is cleaned from its root downwards. The walks share one set of visited
 * numbers, so a loop of references ends. With nothing to remove, the given file itself comes back.
 */
import { lettersOf, readEntries, readItems, referenceIn, WrittenObjects } from './objectTexts.ts';
import { PdfFile } from './PdfFile.ts';

const referenceTo = (number: number): string => `${number} 0 R`;

/** The headings of pages that are gone would still tell what stood there: they leave the list of headings. */
export function dropDeadHeadings(file: PdfFile): PdfFile {
  const objects = new WrittenObjects(file.write());
  const read = (reference?: string): Map<string, string> => readEntries(objects.whole(reference) || '<<>>');
  const catalogue = read(referenceTo(objects.numberIn('Root')));
  const outlines = referenceIn(catalogue.get('Outlines'));
  if (outlines === null) return file;
  const pages = new Set<number>();
  const seen = new Set<number>();
  const addPages = (reference?: string): void => {
    const number = referenceIn(reference);
    if (number === null || seen.has(number)) return;
    seen.add(number);
    const kids = read(reference).get('Kids');
    // A node with Kids is a branch of the page tree; one without them is a page, and its number
    // goes into the set.
    if (kids) for (const kid of readItems(objects.whole(kids))) addPages(kid);
    else pages.add(number);
  };
  addPages(catalogue.get('Pages'));

  /** Places that headings may lead to by their names. */
  const named = new Map<string, string>();
  const addNames = (reference?: string): void => {
    const number = referenceIn(reference);
    if (number !== null && seen.has(number)) return;
    if (number !== null) seen.add(number);
    const node = read(reference);
    const names = readItems(objects.whole(node.get('Names')) || '[]');
    // Names and places alternate: of four items, 0 and 2 are names, 1 and 3 their places. A last
    // name without a place is left out.
    for (let at = 0; at + 1 < names.length; at += 2) named.set(lettersOf(objects.whole(names[at])), names[at + 1]!);
    for (const kid of readItems(objects.whole(node.get('Kids')) || '[]')) addNames(kid);
  };
  addNames(read(catalogue.get('Names')).get('Dests'));
  // The slash stays in these keys because placeOf looks up a name together with its slash.
  for (const [name, place] of read(catalogue.get('Dests'))) named.set(`/${name}`, place);
  const placeOf = (destination?: string): string => {
    const given = objects.whole(destination);
    if (given.startsWith('[')) return given;
    const known = objects.whole(named.get(given.startsWith('/') ? given : lettersOf(given)));
    return known.startsWith('<<') ? objects.whole(readEntries(known).get('D')) : known;
  };

  const isDead = (heading: Map<string, string>): boolean => {
    const place = placeOf(heading.get('Dest') ?? read(heading.get('A')).get('D'));
    const page = place.startsWith('[') ? referenceIn(readItems(place)[0]) : null;
    // A heading without a page reference to check, as when its place is unknown, counts as alive.
    return page !== null && !pages.has(page);
  };
  let isChanged = false;
  /** Takes dead headings from below another one. Answers how many are seen there when that is open. */
  const clean = (above: number): number => {
    const before: number[] = [];
    const entries = read(referenceTo(above));
    for (let next = referenceIn(entries.get('First')); next !== null && !seen.has(next); ) {
      seen.add(next);
      before.push(next);
      next = referenceIn(read(referenceTo(next)).get('Next'));
    }
    const counts = new Map(before.map((heading) => [heading, clean(heading)]));
    // The levels below were cleaned first, so a heading whose own page is gone still stays while
    // others remain under it.
    const left = before.filter((heading) => counts.get(heading)! > 0 || !isDead(read(referenceTo(heading))));
    const isOpen = (heading: number): boolean => !read(referenceTo(heading)).get('Count')?.startsWith('-');
    // An open heading with 3 visible below it and a closed one with 2 make 1 + 3 + 1 = 5.
    const count = left.reduce((sum, heading) => sum + 1 + (isOpen(heading) ? counts.get(heading)! : 0), 0);
    if (left.length === before.length) return count;
    isChanged = true;
    const changed = objects.entriesOf(above);
    const link = (from: Map<string, string>, key: string, to?: number): void => {
      if (to === undefined) from.delete(key);
      else from.set(key, referenceTo(to));
    };
    link(changed, 'First', left[0]);
    link(changed, 'Last', left.at(-1));
    changed.set('Count', `${isOpen(above) ? '' : '-'}${count}`);
    // When 8 goes from 7, 8, 9, then 7 gets 9 as Next and 9 gets 7 as Prev; the outer ends lose
    // theirs.
    for (const [at, heading] of left.entries()) {
      link(objects.entriesOf(heading), 'Prev', left[at - 1]);
      link(objects.entriesOf(heading), 'Next', left[at + 1]);
    }
    return count;
  };
  clean(outlines);
  return isChanged ? new PdfFile(file.pdfium, objects.write()) : file;
}
