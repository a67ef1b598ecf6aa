import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import type { DocumentFile } from './DocumentFile.ts';
import { Table } from './FileInformation.ts';
import type { Note, TextRange } from './StoryWriter.ts';
import { readNames, readPlaces, readTime } from './tables.ts';

// What belongs to places of the text: bookmarks, comments, notes and anchors of drawings.

export interface Comment {
  readonly id: number;
  readonly author: string;
  readonly initials: string;
  readonly date: string | undefined;
  /** The comment that it answers. */
  readonly parent: number | undefined;
}

const commentSize = 30;
const datesSize = 18;
const anchorSize = 26;

/** Elements at places of the text; those of one place in their order. */
export class PlacedElements {
  readonly elements = new Map<number, XmlElement[]>();
  private readonly last: number;

  constructor(last: number) {
    this.last = last;
  }

  add(place: number, element: XmlElement): void {
    const at = Math.min(place, this.last);
    const found = this.elements.get(at);
    if (found) found.push(element);
    else this.elements.set(at, [element]);
  }
}

/** Starts and ends are kept apart; a start knows the number of its end. */
function eachStretch(
  file: DocumentFile,
  starts: number,
  ends: number,
  take: (index: number, from: number, to: number, start: Bytes) => void,
  [startSize, endSize] = [4, 0],
): void {
  const first = readPlaces(file.table(starts), startSize);
  const last = readPlaces(file.table(ends), endSize);
  for (let i = 0; i < first.count; i++) {
    const from = first.place(i);
    const start = first.record(i);
    take(i, from, Math.max(last.place(start.u16(0)), from), start);
  }
}

/** The pictures in the place of list numbers stand in the text, where nobody sees them. */
const pictureBullets = '_PictureBullets';

/** Puts the bookmarks into the text, and tells where the pictures of lists are. */
export function readBookmarks(file: DocumentFile, into: PlacedElements): TextRange {
  let bullets: TextRange = { from: 0, to: 0 };
  const names = readNames(file.table(Table.BookmarkNames));
  eachStretch(file, Table.BookmarkStarts, Table.BookmarkEnds, (index, from, to, start) => {
    const name = names[index]?.name;
    if (name === pictureBullets) bullets = { from, to };
    if (!name || name === pictureBullets) return;
    // In a table, some are of a few columns alone.
    const columns = start.u16(2);
    const [first, last] = columns & 0x8000 ? [columns & 127, ((columns >> 8) & 63) - 1] : [];
    const about = { 'w:id': index, 'w:colFirst': first, 'w:colLast': last, 'w:name': name };
    into.add(from, xml('w:bookmarkStart', about));
    into.add(to, xml('w:bookmarkEnd', { 'w:id': index }));
  });
  return bullets;
}

/** Who may change a part of a protected document, besides people who are named. */
const editors = new Map([
  [-1, 'everyone'],
  [-2, 'administrators'],
  [-3, 'contributors'],
  [-4, 'owners'],
  [-5, 'editors'],
  [-6, 'current'],
]);

/** Marks what people may change although the document is protected. */
export function readPermissions(file: DocumentFile, into: PlacedElements): void {
  const rights = readNames(file.table(Table.PermissionNames));
  const people = readNames(file.table(Table.PermittedPeople));
  // Some editions say more of each stretch than others.
  const sizes = [Table.PermissionStarts, Table.PermissionEnds].map(
    (table) => Math.floor((file.table(table).length - 4) / rights.length) - 4,
  );
  if (sizes.some((size, index) => !(size >= (index === 0 ? 4 : 0)))) return;
  eachStretch(
    file,
    Table.PermissionStarts,
    Table.PermissionEnds,
    (index, from, to) => {
      const who = rights[index]?.further.i16(0) ?? 0;
      const [group, person] = [editors.get(who), people[who - 1]?.name];
      if (!group && !person) return;
      into.add(from, xml('w:permStart', { 'w:id': index, 'w:edGrp': group, 'w:ed': group ? undefined : person }));
      into.add(to, xml('w:permEnd', { 'w:id': index }));
    },
    sizes as [number, number],
  );
}

function readAuthors(table: Bytes): string[] {
  const authors: string[] = [];
  for (let at = 0; at + 2 <= table.length; ) {
    const length = table.u16(at);
    authors.push(table.letters(at + 2, length));
    at += 2 + length * 2;
  }
  return authors;
}

/** The comments of a document in their order, with the places of their marks. */
export function readComments(
  file: DocumentFile,
  into: PlacedElements,
): { comments: Comment[]; places: Map<number, number> } {
  const authors = readAuthors(file.table(Table.CommentAuthors));
  const marks = readPlaces(file.table(Table.CommentMarks), commentSize);
  const dates = file.table(Table.CommentDates);
  const hasDates = dates.length === marks.count * datesSize;
  const places = new Map<number, number>();
  const byTag = new Map<number, number>();
  const comments = Array.from({ length: marks.count }, (_, id): Comment => {
    const record = marks.record(id);
    places.set(marks.place(id), id);
    byTag.set(record.i32(26), id);
    const about = hasDates ? dates.part(id * datesSize, datesSize) : undefined;
    // An answer tells how deep it lies, and how far before it the other stands.
    const parent = about?.i32(6) ? id + about.i32(10) : -1;
    return {
      id,
      author: authors[record.u16(20)] ?? '',
      initials: record.letters(2, Math.min(record.u16(0), 9)),
      date: about && readTime(about.u32(0)),
      parent: parent >= 0 && parent < id ? parent : undefined,
    };
  });
  const tags = readNames(file.table(Table.CommentRanges));
  eachStretch(file, Table.CommentStarts, Table.CommentEnds, (index, from, to) => {
    const id = byTag.get(tags[index]?.further.i32(2) ?? -1);
    if (id === undefined) return;
    into.add(from, xml('w:commentRangeStart', { 'w:id': id }));
    into.add(to, xml('w:commentRangeEnd', { 'w:id': id }));
  });
  return { comments, places };
}

export function readNotes(file: DocumentFile): Map<number, Note> {
  const notes = new Map<number, Note>();
  for (const [kind, table] of [
    ['footnote', Table.FootnoteMarks],
    ['endnote', Table.EndnoteMarks],
  ] as const) {
    const marks = readPlaces(file.table(table), 2);
    for (let i = 0; i < marks.count; i++) notes.set(marks.place(i), { kind, id: i + 1 });
  }
  return notes;
}

const lockedField = 0x10;

/** The places where fields begin that keep their results: their ends tell it. */
export function readLockedFields(file: DocumentFile, starts: readonly (readonly [number, number])[]): Set<number> {
  const locked = new Set<number>();
  for (const [table, start] of starts) {
    const marks = readPlaces(file.table(table), 2);
    const open: number[] = [];
    for (let i = 0; i < marks.count; i++) {
      const mark = marks.record(i);
      const letter = mark.u8(0) & 31;
      if (letter === 19) open.push(start + marks.place(i));
      const begin = letter === 21 ? open.pop() : undefined;
      if (begin !== undefined && mark.u8(1) & lockedField) locked.add(begin);
    }
  }
  return locked;
}

export function readAnchors(file: DocumentFile, headersStart: number): Map<number, Bytes> {
  const anchors = new Map<number, Bytes>();
  for (const [table, start] of [
    [Table.Anchors, 0],
    [Table.HeaderAnchors, headersStart],
  ] as const) {
    const places = readPlaces(file.table(table), anchorSize);
    for (let i = 0; i < places.count; i++) anchors.set(start + places.place(i), places.record(i));
  }
  return anchors;
}
