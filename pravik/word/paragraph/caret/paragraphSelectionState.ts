/*
 * Takes snapshots of a paragraph's cursor and selection and puts them back. Two forms serve undo
 * and lookup by id and share the same record of selected places; a third, a class, holds raw
 * copies for short detours of the cursor. Restoring clears the old selection first, then places
 * the cursor, then selects again. Edits that move text between items go through a separate path,
 * which remembers distances in the text instead of positions.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphContentPos } from './CParagraphContentPos.ts';
import type { ParagraphCurPos, ParagraphSelection } from './cursorRecords.ts';

/** Cursor and selection as an undo point keeps them. */
export interface ParagraphUndoState {
  CurPos: Omit<ParagraphCurPos, 'ContentPos'> & { ContentPos: CParagraphContentPos };
  Selection: SelectedPlaces;
}

interface SelectedPlaces {
  Start: boolean;
  Use: boolean;
  Flag: number;
  /**
   * Both ends are 0 when nothing was selected, which makes the restore skip them.
   */
  StartPos: CParagraphContentPos | 0;
  EndPos: CParagraphContentPos | 0;
  areWords: boolean;
}

/** The same, found again by the paragraph's id. */
export interface ParagraphFoundState {
  Id: string;
  CurPos: Omit<ParagraphUndoState['CurPos'], 'Range'>;
  Selection: SelectedPlaces;
}

/** Cursor and selection while the cursor looks for something elsewhere in the paragraph. */
export class CParagraphSelectionState {
  readonly CurPos: ParagraphCurPos;
  readonly Selection: ParagraphSelection;
  readonly ContentPos: CParagraphContentPos;
  readonly StartPos: CParagraphContentPos;
  readonly EndPos: CParagraphContentPos;

  constructor(paragraph: Paragraph) {
    // The copies are one level deep, so later assignments to the paragraph's own fields leave them
    // unchanged.
    this.CurPos = { ...paragraph.CurPos };
    this.Selection = { ...paragraph.Selection };
    this.ContentPos = paragraph.Get_ParaContentPos();
    this.StartPos = paragraph.Get_ParaContentPos(true, true);
    this.EndPos = paragraph.Get_ParaContentPos(true, false);
  }
}

export const paragraphSelectionState = methodsOf<Paragraph>()({
  GetSelectionState(): ParagraphUndoState[] {
    return [{ CurPos: { ...this.CurPos, ContentPos: this.Get_ParaContentPos() }, Selection: this.getSelectedPlaces() }];
  },

  getSelectedPlaces(): SelectedPlaces {
    const { Start, Use, Flag } = this.Selection;
    const place = (isStart: boolean): CParagraphContentPos | 0 => (Use ? this.Get_ParaContentPos(true, isStart) : 0);
    return { Start, Use, Flag, StartPos: place(true), EndPos: place(false), areWords: this.areWordsChosen() };
  },

  restoreSelection({ Start, Use, Flag, StartPos, EndPos, areWords }: SelectedPlaces): void {
    // `Use` has to be set first, because `Set_SelectionContentPos` keeps whatever value it finds
    // there.
    Object.assign(this.Selection, { Start, Use, Flag });
    if (Use && StartPos && EndPos) this.Set_SelectionContentPos(StartPos, EndPos);
    // Selecting has just reset `EndOfWords` to null, so the distance is measured again from the
    // restored end.
    if (areWords) this.keepWordsChosen();
  },

  // Without an index the last state counts; an empty list gives index -1, finds no state and
  // changes nothing.
  SetSelectionState(states: readonly ParagraphUndoState[], index = states.length - 1): void {
    const state = states[index];
    if (!state) return;
    const { ContentPos, ...fields } = state.CurPos;
    this.RemoveSelection();
    this.Set_ParaContentPos(ContentPos, false, -1, -1, false);
    // Comes after the cursor is placed, so the saved line, range and coordinates win over those
    // that placing it left.
    Object.assign(this.CurPos, fields);
    this.restoreSelection(state.Selection);
  },

  Get_SelectionState2(): ParagraphFoundState {
    const { Range: _range, ...fields } = this.CurPos;
    return {
      Id: this.Id,
      CurPos: { ...fields, ContentPos: this.Get_ParaContentPos() },
      Selection: this.getSelectedPlaces(),
    };
  },

  Set_SelectionState2({ CurPos, Selection }: ParagraphFoundState): void {
    const { ContentPos, ...fields } = CurPos;
    Object.assign(this.CurPos, fields);
    this.RemoveSelection();
    this.Set_ParaContentPos(ContentPos);
    this.restoreSelection(Selection);
  },

  SaveSelectionState(): CParagraphSelectionState {
    return new CParagraphSelectionState(this);
  },

  /** Puts back what `SaveSelectionState` gave, when nothing was edited since. */
  LoadSelectionState({ CurPos, Selection, ContentPos, StartPos, EndPos }: CParagraphSelectionState): void {
    this.RemoveSelection();
    this.Set_ParaContentPos(ContentPos, false, -1, -1, false);
    if (Selection.Use) {
      this.Selection.Use = true;
      this.SetSelectionContentPos(StartPos, EndPos, false);
    }
    // Selecting by position resets the lines to -1 and `EndOfWords` to null; the raw copy brings
    // them back, along with the flags.
    Object.assign(this.Selection, Selection);
    Object.assign(this.CurPos, CurPos);
  },

  /** Runs an edit that adds no text, between the ends of the selection: it, or the cursor, stays on the same text. */
  keepSelectionOver(edit: (start: CParagraphContentPos, end: CParagraphContentPos) => void): void {
    const { Use: isSelected, EndOfWords } = this.Selection;
    const isForward = this.GetSelectDirection() > 0;
    const cursor = this.Get_ParaContentPos();
    const [start, end] = isSelected ? this.getSelectedRange() : [cursor, cursor];
    const limit = this.Get_EndPos(false);
    const isMarkSelected = end.Compare(limit) > 0;
    // Measured before the edit, since it may split or join items and so invalidate positions; with
    // no text added, the distances still hold.
    const [from, to] = [this.distanceOf(start), this.distanceOf(end)];
    // Nothing stands behind the paragraph's mark, also where that alone is selected.
    edit(start.Compare(limit) > 0 ? limit : start, isMarkSelected ? limit : end);
    const first = this.placeAtDistance(from, true);
    if (!isSelected) {
      this.Set_ParaContentPos(first);
      return;
    }
    // If the old end had depth 1 and this place has depth 2, it went inside an item, so the other
    // place at that distance is taken.
    const atText = this.placeAtDistance(to);
    // The selection may go beyond what holds its last letter.
    const behind = atText.GetDepth() > end.GetDepth() ? this.placeAtDistance(to, true) : atText;
    const last = isMarkSelected ? this.Get_EndPos(true) : behind;
    // A backward selection gets its ends swapped, so the moving end stays in front.
    if (isForward) this.selectRange(first, last);
    else this.selectRange(last, first);
    // `selectRange` cleared this; with the old distance back, `areWordsChosen` still holds if the
    // end is, say, at 6 before and after.
    this.Selection.EndOfWords = EndOfWords;
  },
});
