import type { SavedContentLayout } from '../content/contentSavedLayout.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

/** The notes in one column of a page. */
export class CFootEndnotePageColumn {
  X = 0;
  XLimit = 0;
  /** Where the notes begin. While the column is laid out they stand at 0; their height decides where they go. */
  Y = 0;
  YLimit = 0;
  /** The end of the text that the notes must leave room for. */
  ReferenceY = 0;
  Height = 0;
  Elements: CFootEndnote[] = [];
  /** Those that go on in the next column; one that is not among the elements begins there. */
  ContinuesElements: CFootEndnote[] = [];
  SeparatorRecalculateObject: SavedContentLayout | null = null;
  ContinuationSeparatorRecalculateObject: SavedContentLayout | null = null;
  ContinuationNoticeRecalculateObject: SavedContentLayout | null = null;
  /** Endnotes begin here, or go on from an earlier column. */
  Separator = true;

  SaveRecalculateObject(): CFootEndnotePageColumn {
    const saved = new CFootEndnotePageColumn();
    saved.LoadRecalculateObject(this);
    return saved;
  }

  LoadRecalculateObject(saved: CFootEndnotePageColumn): void {
    this.X = saved.X;
    this.Y = saved.Y;
    this.XLimit = saved.XLimit;
    this.YLimit = saved.YLimit;
    this.ReferenceY = saved.ReferenceY;
    this.Height = saved.Height;
    this.Elements = [...saved.Elements];
    this.ContinuesElements = saved.ContinuesElements;
    this.SeparatorRecalculateObject = saved.SeparatorRecalculateObject;
    this.ContinuationSeparatorRecalculateObject = saved.ContinuationSeparatorRecalculateObject;
    this.ContinuationNoticeRecalculateObject = saved.ContinuationNoticeRecalculateObject;
  }

  /**
   * Lays notes below those that the column has, down to a limit. Gives those that must go on in the next column: the
   * first of them may have begun here. What is forced begins here though not even its first line fits.
   */
  place(
    notes: readonly CFootEndnote[],
    page: number,
    column: number,
    yLimit: number,
    { isForced = false, isBegun = false }: { isForced?: boolean; isBegun?: boolean },
  ): CFootEndnote[] {
    for (const [index, note] of notes.entries()) {
      const top = this.Y + this.Height;
      const frame = { X: this.X, Y: top, XLimit: this.XLimit, YLimit: yLimit };
      const { isFitting, isEnd, bottom } = note.layPart(page, column, frame, isBegun && index === 0);
      if (!isFitting && !(isForced && index === 0)) {
        note.leaveColumn(page, column);
        return notes.slice(index);
      }
      this.Elements.push(note);
      // The spacing behind the last line may hang over the edge.
      this.Height = (isFitting ? Math.min(bottom, yLimit) : bottom) - this.Y;
      if (!isEnd) return notes.slice(index);
    }
    return [];
  }
}

/** The notes of a page. */
export class CFootEndnotePage {
  X = 0;
  XLimit = 0;
  Columns: CFootEndnotePageColumn[] = [];

  Reset(): void {
    this.X = 0;
    this.XLimit = 0;
    this.Columns = [];
  }

  AddColumn(column: CFootEndnotePageColumn): void {
    this.Columns.push(column);
  }
}
