import { methodsOf } from '../../common/base/methods.ts';
import type { CFootEndnote } from './CFootEndnote.ts';
import type { NotesController, PlacedColumn } from './NotesController.ts';

/** Farther than any place on a page. */
const MEASUREMENT_MAX_MM_VALUE = 1000;

/** A note in a column of a page. */
export interface NotePlace {
  Note: CFootEndnote;
  /** The page of the note's own text that the column shows. */
  PageIndex: number;
  Page: number;
  Section: number;
  Column: number;
  Index: number;
}

const order = ['Page', 'Section', 'Column', 'Index'] as const;

/** Below 0 when the first place comes before the second. */
export function comparePlaces(first: NotePlace, second: NotePlace): number {
  const part = order.find((name) => first[name] !== second[name]);
  return part ? first[part] - second[part] : 0;
}

/** Which note stands at a point. */
export const notePlaces = methodsOf<NotesController>()({
  /** The column of notes that a point belongs to: the gap between two of them belongs to the nearer one. */
  columnAtPoint(x: number, y: number, page: number): PlacedColumn | null {
    const columns = this.columnsOf(page).filter(({ record }) => record.Elements.length > 0);
    const sections = [...new Set(columns.map(({ section }) => section))];
    // The notes of several sections stand below each other.
    const topOf = (section: number): number =>
      Math.min(...columns.filter((one) => one.section === section).map(({ record }) => record.Y));
    const section = sections.findLast((one) => topOf(one) <= y) ?? sections[0];
    const own = columns.filter((one) => one.section === section);
    const found = own.find(({ record }, index) => {
      const next = own[index + 1]?.record;
      return !next || x < (record.XLimit + next.X) / 2;
    });
    return found ?? null;
  },

  /** The note of a page that a point belongs to; from beyond the corners of the page, the first or the last one. */
  findOnPage(x: number, y: number, page: number): NotePlace | null {
    const found = this.columnAtPoint(x, y, page);
    if (!found) return null;
    const { section: Section, column: Column, record } = found;
    const pageOf = (note: CFootEndnote): number => note.GetElementPageIndex(page, Column);
    const below = record.Elements.findLastIndex((note) => note.Get_PageBounds(pageOf(note)).Top <= y);
    const Index = Math.max(0, below);
    const Note = record.Elements[Index]!;
    return { Note, PageIndex: pageOf(Note), Page: page, Section, Column, Index };
  },

  /** The note at a point; where the page has none, the last one before it, or the first one behind it. */
  findNote(x: number, y: number, page: number): NotePlace | null {
    const here = this.findOnPage(x, y, page);
    if (here) return here;
    for (let index = page - 1; index >= 0; index--) {
      const found = this.findOnPage(MEASUREMENT_MAX_MM_VALUE, MEASUREMENT_MAX_MM_VALUE, index);
      if (found) return found;
    }
    for (let index = page + 1; index < this.LogicDocument.Pages.length; index++) {
      const found = this.findOnPage(-MEASUREMENT_MAX_MM_VALUE, -MEASUREMENT_MAX_MM_VALUE, index);
      if (found) return found;
    }
    return null;
  },

  /** A point at or below the top of a note. */
  isHit(x: number, y: number, page: number): boolean {
    const found = this.columnAtPoint(x, y, page);
    return (
      found?.record.Elements.some(
        (note) => note.Get_PageBounds(note.GetElementPageIndex(page, found.column)).Top <= y,
      ) ?? false
    );
  },
});
