/*
 * Keeps a selection that may span several notes and moves the cursor through them with pointer and
 * keys. The shared state is Selection together with current: while Direction is 0, the current
 * note owns its selection and checkSelection copies it into the record; with 1 or -1 the record
 * itself decides and lists each note in the range. Queries therefore go through checkSelection
 * first, and selectInOne, selectOver or SetSelectionState write the record as a whole. A pointer
 * selection begins with StartSelection, which sets the anchor that EndSelection compares with.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import type { CurrentParagraphOptions, PointerEvent } from '../document/elementCursor.ts';
import type { SelectionBounds } from '../paragraph/caret/paragraphSelection.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { CFootEndnote } from './CFootEndnote.ts';
import type { NotesController } from './NotesController.ts';
import { comparePlaces, type NotePlace } from './notePlaces.ts';

/** A selection that may run over several notes. */
export class NotesSelection {
  Use = false;
  /**
   * The note where the selection began, with End as the one it has reached; when Direction is -1,
   * Start comes after End in the document.
   */
  Start: CFootEndnote | null = null;
  End: CFootEndnote | null = null;
  /** Every note that has a part in it, by its id. */
  Notes: Record<string, CFootEndnote> = {};
  /** 0 inside one note, 1 forward and -1 backward over several. */
  Direction = 0;
  /** Where the pointer began. */
  anchor: NotePlace | null = null;
}

/** What the selection of the notes was, to be put back later. */
export interface NotesSelectionState {
  Notes: Record<string, { Note: CFootEndnote; State: object[] }>;
  Use: boolean;
  Start: CFootEndnote | null;
  End: CFootEndnote | null;
  Direction: number;
  Current: CFootEndnote | null;
}

const byId = (notes: readonly CFootEndnote[]): Record<string, CFootEndnote> =>
  Object.fromEntries(notes.map((note) => [note.Get_Id(), note]));

/** The cursor and the selection. Inside one note they are the note's own matter. */
export const notesSelection = methodsOf<NotesController>()({
  // Which notes

  /** Brings the record up to date with a selection that the current note has made itself. */
  checkSelection(): NotesSelection {
    const { Selection, current } = this;
    // With Direction 0 the note may have changed its selection without the controller, so the
    // record is rebuilt from it. Over several notes that would shrink the record to the current
    // one, so it stays as it is.
    if (Selection.Direction === 0) this.selectInOne(current, current?.IsSelectionUse() ?? false);
    return Selection;
  },

  selectInOne(note: CFootEndnote | null, isUse: boolean): void {
    // The values are written into the same object and the anchor isn't among them. It therefore
    // survives when the pointer comes back into the first note during a drag.
    Object.assign(this.Selection, {
      Use: isUse,
      Start: note,
      End: note,
      Direction: 0,
      Notes: byId(note ? [note] : []),
    });
    this.current = note;
  },

  /** Takes the cursor of the document into a note. */
  enterNote(note: CFootEndnote): void {
    this.current = note;
    this.LogicDocument.takeCursor(note, this.docPosType);
  },

  /** Selects from one note to another, as far as their own selections go. */
  selectOver(start: CFootEndnote, end: CFootEndnote, direction: number): void {
    // getRange wants the upper note first: from note 5 back to note 2, the direction is -1 and the
    // call is getRange(2, 5).
    const notes = direction > 0 ? this.getRange(start, end) : this.getRange(end, start);
    // Notes that the selection has left must be cleared before the record is replaced, as the new
    // record no longer leads to them.
    for (const note of Object.values(this.Selection.Notes)) if (!notes.includes(note)) note.RemoveSelection();
    // Only the notes in between are taken whole. How far the selection reaches into the first and
    // the last one is up to the caller.
    for (const note of notes) if (note !== start && note !== end) note.SelectAll();
    Object.assign(this.Selection, { Use: true, Start: start, End: end, Direction: direction, Notes: byId(notes) });
    // The note at the moving end becomes the current one.
    this.enterNote(end);
  },

  /** The notes that a command is for, in the order of the document. */
  getSelectedNotes(): CFootEndnote[] {
    const { Direction, Start, End } = this.checkSelection();
    // The current note counts even when nothing is selected in it, so that a command at a bare
    // cursor has a target. Without a current note the result is empty.
    if (Direction === 0) return this.current ? [this.current] : [];
    return [...(Direction > 0 ? this.getRange(Start, End) : this.getRange(End, Start))];
  },

  isOneSelected(): boolean {
    // Also true at a bare cursor, because selectInOne lists the current note whether or not text
    // is selected.
    return Object.keys(this.checkSelection().Notes).length === 1;
  },

  // With the pointer

  StartSelection(x: number, y: number, page: number, event?: PointerEvent | null): void {
    // The old selection is cleared while the record still lists its notes; only then does the new
    // anchor replace the former one.
    this.RemoveSelection();
    const place = this.findNote(x, y, page);
    this.Selection.anchor = place;
    // A press beside the notes leaves the current note in place, and the null anchor makes
    // EndSelection do nothing until the next start.
    if (!place) {
      this.Selection.Use = false;
      return;
    }
    this.selectInOne(place.Note, true);
    this.enterNote(place.Note);
    place.Note.Selection_SetStart(x, y, place.PageIndex, event);
  },

  EndSelection(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const { anchor } = this.Selection;
    const place = this.findNote(x, y, page);
    // While the pointer is over no note, the selection stays as it last was.
    if (!anchor || !place) return;
    const { Note: start } = anchor;
    const { Note: end } = place;
    if (start === end) {
      // The pointer may have come back from other notes, which lose their parts here. The first
      // note keeps its selection, since only its end is placed anew below.
      for (const note of Object.values(this.Selection.Notes)) if (note !== start) note.RemoveSelection();
      this.selectInOne(start, true);
      this.enterNote(start);
      start.Selection_SetEnd(x, y, place.PageIndex, event);
      return;
    }
    // A result above 0 means that the anchor lies after the pointer, so the selection runs
    // backward.
    const direction = comparePlaces(anchor, place) > 0 ? -1 : 1;
    this.selectOver(start, end, direction);
    // The first note is selected up to the edge that faces the other one. Going forward from note
    // 2 to note 4, note 2 is taken to its end, note 3 whole, and note 4 from its beginning to the
    // pointer.
    start.SetSelectionToBeginEnd(false, direction < 0);
    // Only the note under the anchor went through Selection_SetStart, so this one gets its flags
    // by hand before its end is placed.
    Object.assign(end.Selection, { Use: true, Start: true });
    end.SetSelectionToBeginEnd(true, direction > 0);
    end.Selection_SetEnd(x, y, place.PageIndex, event);
  },

  stopSelection(): void {
    if (this.Selection.Direction === 0) this.current?.stopSelection();
    else for (const note of Object.values(this.Selection.Notes)) note.Selection.Start = false;
    // If the single note ends up without a selection, Use is turned off in the record here.
    this.checkSelection();
  },

  // As a whole

  RemoveSelection(): void {
    for (const note of Object.values(this.checkSelection().Notes)) note.RemoveSelection();
    // Brings Direction back to 0, so that the current note decides again from now on.
    this.selectInOne(this.current, false);
  },

  /** Keeps the current note, without a selection of text. */
  RemoveTextSelection(): void {
    this.RemoveSelection();
  },

  IsSelectionUse(): boolean {
    return this.checkSelection().Use;
  },

  IsSelectionEmpty(isCheckingHidden?: boolean): boolean {
    const { Use, Notes } = this.checkSelection();
    const [note, ...others] = Object.values(Notes);
    // Several notes count as filled without being asked; a single one answers for itself.
    return !Use || !note || (others.length === 0 && note.IsSelectionEmpty(isCheckingHidden));
  },

  SelectAll(direction = 1): void {
    const notes = this.getList();
    const [first, last] = [notes[0], notes.at(-1)];
    if (!first || !last) return;
    // Includes the first and the last note, which selectOver leaves alone.
    for (const note of notes) note.SelectAll();
    if (first === last) {
      this.selectInOne(first, true);
      this.enterNote(first);
    } else if (direction < 0) this.selectOver(last, first, -1);
    else this.selectOver(first, last, 1);
  },

  GetSelectionBounds(): SelectionBounds | null {
    const { Use, Direction, Start, End } = this.checkSelection();
    if (!Use) return null;
    if (Direction === 0) return this.current?.GetSelectionBounds() ?? null;
    // Sorted by their order in the document, so that the bounds run from top to bottom even for a
    // backward selection.
    const [upper, lower] = Direction > 0 ? [Start, End] : [End, Start];
    // If one of the outer notes has no bounds, those of the other stand in for both; if neither
    // has any, the result is null.
    const first = upper?.GetSelectionBounds() ?? lower?.GetSelectionBounds();
    const last = lower?.GetSelectionBounds() ?? first;
    return first && last ? { Start: first.Start, End: last.End, Direction } : null;
  },

  /** The page is one of the document. */
  DrawSelectionOnPage(page: number): void {
    const { Use, Notes } = this.checkSelection();
    if (!Use) return;
    // A note may be listed in more than one column of the page, so it is drawn once for each, with
    // its own page index for that column.
    for (const { column, record } of this.columnsOf(page))
      for (const note of record.Elements)
        if (Notes[note.Get_Id()] === note) note.DrawSelectionOnPage(note.GetElementPageIndex(page, column));
  },

  GetSelectedText(isClearText = false, options?: TextOptions): string | null {
    const { Use, Direction } = this.checkSelection();
    // Clear text comes from a single note only; over several notes, or with nothing selected, it
    // is an empty text.
    if (isClearText) return Use && Direction === 0 ? (this.current?.GetSelectedText(true, options) ?? null) : '';
    const texts = this.getSelectedNotes().map((note) => note.GetSelectedText(false, options));
    // One note that answers null makes the whole result null instead of leaving a gap in the text.
    return texts.includes(null) ? null : texts.join('');
  },

  GetSelectedContent(selected: CSelectedContent): CSelectedContent {
    for (const note of this.getSelectedNotes()) note.GetSelectedContent(selected);
    return selected;
  },

  GetSelectedElementsInfo(info: CSelectedElementsInfo = new CSelectedElementsInfo()): CSelectedElementsInfo {
    const notes = this.getSelectedNotes();
    if (notes.length > 1) info.SetMixedSelection();
    // Details of several notes are gathered only when the caller wants the whole selection
    // checked; otherwise the mixed mark is all it gets.
    if (notes.length === 1 || info.IsCheckAllSelection()) for (const note of notes) note.GetSelectedElementsInfo(info);
    return info;
  },

  GetCurrentParagraph(
    isIgnoringSelection = false,
    into: Paragraph[] | null = null,
    options: CurrentParagraphOptions = {},
  ): Paragraph | null {
    const notes = this.getSelectedNotes();
    if (into) for (const note of notes) note.GetCurrentParagraph(false, into);
    // A given list is the result by itself, so null is returned with it. When the selection is
    // ignored, only the current note is asked.
    if (into || isIgnoringSelection) return into ? null : (this.current?.GetCurrentParagraph(true) ?? null);
    const { FirstInSelection, LastInSelection } = options;
    // FirstInSelection wins if both options are set, and with neither the current note answers.
    const note = FirstInSelection ? notes[0] : LastInSelection ? notes.at(-1) : this.current;
    return note?.GetCurrentParagraph(false, null, options) ?? null;
  },

  /** What all selected paragraphs have in common; indents that differ are those of the current note. */
  GetCalculatedParaPr(): CParaPr | null {
    const own = this.current?.GetCalculatedParaPr();
    if (!own) return null;
    // A copy, because the indents of own are read again after the comparing.
    let common = own.Copy();
    for (const note of this.getSelectedNotes()) {
      const other = note.GetCalculatedParaPr();
      if (other) common = common.Compare(other);
    }
    const { Left, Right, FirstLine } = own.Ind;
    // Fills in only what is missing: a common indent of 0 stays 0.
    common.Ind.Left ??= Left;
    common.Ind.Right ??= Right;
    common.Ind.FirstLine ??= FirstLine;
    return common;
  },

  // With the keys

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    return this.moveCursor(-1, isExtending, (note) => note.MoveCursorLeft(isExtending, isWord));
  },
  MoveCursorRight(isExtending = false, isWord = false): boolean {
    return this.moveCursor(1, isExtending, (note) => note.MoveCursorRight(isExtending, isWord));
  },
  MoveCursorUp(isExtending = false): boolean {
    return this.moveCursor(-1, isExtending, (note) => note.MoveCursorUp(isExtending));
  },
  MoveCursorDown(isExtending = false): boolean {
    return this.moveCursor(1, isExtending, (note) => note.MoveCursorDown(isExtending));
  },

  /** A selection over several notes ends at one of them; at the end of a note, the cursor goes on in the next one. */
  moveCursor(direction: number, isExtending: boolean, move: (note: CFootEndnote) => boolean): boolean {
    const isOverSeveral = this.checkSelection().Direction !== 0;
    // A plain move first narrows the selection to the note on the side it goes to, and then moves
    // within that note.
    if (isOverSeveral && !isExtending) this.leaveSelection(direction);
    const isMoved = this.current !== null && move(this.current);
    // Extending stops at the edge of the note and returns false there instead of going over to the
    // neighbour.
    if (isMoved || isExtending) return isMoved;
    // Going back enters the note before at its end; going forward enters the next one at its
    // start.
    return this.goToNeighbour(direction, direction < 0);
  },

  /** Keeps the selection of the note that comes first, or last. */
  leaveSelection(direction: number): void {
    const notes = this.getSelectedNotes();
    const kept = (direction < 0 ? notes[0] : notes.at(-1)) ?? null;
    for (const note of notes) if (note !== kept) note.RemoveSelection();
    if (!kept) return;
    // Sets Direction to 0, without which checkSelection would go on reporting several notes.
    this.selectInOne(kept, kept.IsSelectionUse());
    this.enterNote(kept);
  },

  goToNeighbour(direction: number, isToEnd: boolean): boolean {
    const notes = this.getList();
    // Before the first note and after the last one the index finds nothing, so the answer is false
    // and the cursor stays.
    const next = this.current && notes[notes.indexOf(this.current) + direction];
    if (!next) return false;
    // Has to run before current changes, as it clears the notes of the old record.
    this.RemoveSelection();
    if (isToEnd) next.MoveCursorToEndPos(false);
    else next.MoveCursorToStartPos(false);
    this.selectInOne(next, false);
    this.enterNote(next);
    return true;
  },

  MoveCursorToStartOfLine(isExtending = false): boolean {
    if (!isExtending && this.checkSelection().Direction !== 0) this.leaveSelection(-1);
    this.current?.MoveCursorToStartOfLine(isExtending);
    return true;
  },
  MoveCursorToEndOfLine(isExtending = false): boolean {
    if (!isExtending && this.checkSelection().Direction !== 0) this.leaveSelection(1);
    this.current?.MoveCursorToEndOfLine(isExtending);
    return true;
  },

  MoveCursorToStartPos(isExtending = false): void {
    this.moveToEdge(isExtending, true);
  },
  MoveCursorToEndPos(isExtending = false): void {
    this.moveToEdge(isExtending, false);
  },

  /** Without a selection the cursor leaves the notes, for the start or the end of the document's text. */
  moveToEdge(isExtending: boolean, isStart: boolean): void {
    const name = isStart ? 'MoveCursorToStartPos' : 'MoveCursorToEndPos';
    if (!isExtending) {
      this.RemoveSelection();
      this.LogicDocument.takeCursor(this.LogicDocument, 0);
      this.LogicDocument.mainText(name, false);
      return;
    }
    // An existing selection goes on from the note where it began, not from the one with the
    // cursor.
    const anchor = this.checkSelection().Use ? this.Selection.Start : this.current;
    // Null leaves that side of the range open: it reaches to the first note or to the last.
    const notes = isStart ? this.getRange(null, anchor) : this.getRange(anchor, null);
    const end = isStart ? notes[0] : notes.at(-1);
    if (!anchor || !end) return;
    // Fixes the cursor's place as the start of the selection before selectOver makes another note
    // the current one.
    if (!anchor.IsSelectionUse()) anchor.StartSelectionFromCurPos();
    if (end === anchor) this.selectInOne(anchor, true);
    else {
      // selectOver doesn't fill its two end notes, so the far one is selected whole here.
      end.SelectAll();
      this.selectOver(anchor, end, isStart ? -1 : 1);
    }
    // Last, the anchor's own selection is extended to its edge on the side of the other notes.
    anchor[name](true);
  },

  // Changes

  /** Formatting goes to all selected notes, anything else to the one with the cursor. A note has no pages to break. */
  AddToParagraph(item: Addable, isRecalculate = false): void {
    if ('IsPageBreak' in item && item.IsPageBreak()) return;
    // Formatting is told by its members: an item with both Value and CalcValue counts as such.
    const isFormatting = 'Value' in item && 'CalcValue' in item;
    if (!isFormatting) this.removeFromSeveral();
    // The current note is read after removeFromSeveral, so that the item goes to whichever note is
    // current by then.
    const notes = isFormatting ? this.getSelectedNotes() : [this.current];
    for (const note of notes) note?.AddToParagraph(item, isFormatting ? false : isRecalculate);
  },

  // To be put back later

  GetSelectionState(): object[] {
    const { Use, Start, End, Direction, Notes } = this.checkSelection();
    const states = Object.entries(Notes).map(([id, Note]) => [id, { Note, State: Note.GetSelectionState() }]);
    const state = { Notes: Object.fromEntries(states), Use, Start, End, Direction, Current: this.current };
    // Wrapped in an array because SetSelectionState takes a list of states and by default reads
    // the last one.
    return [state satisfies NotesSelectionState];
  },

  SetSelectionState(states: readonly object[], index = states.length - 1): void {
    const state = states[index] as NotesSelectionState | undefined;
    if (!state) return;
    const { Use, Start, End, Direction, Notes, Current } = state;
    const saved = Object.values(Notes);
    // The map is built anew from the saved notes. The anchor isn't part of the state and keeps its
    // value.
    Object.assign(this.Selection, { Use, Start, End, Direction, Notes: byId(saved.map(({ Note }) => Note)) });
    if (Current) this.enterNote(Current);
    for (const { Note, State } of saved) Note.SetSelectionState(State, State.length - 1);
  },
});
