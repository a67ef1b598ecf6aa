import { methodsOf } from '../../common/base/methods.ts';
import { docpostype_DrawingObjects } from '../document/elementTypes.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CFootEndnote } from './CFootEndnote.ts';
import type { NotesController } from './NotesController.ts';

interface NotePositions {
  Pos?: DocumentPosition;
  StartPos?: DocumentPosition;
  EndPos?: DocumentPosition;
}

/** Where the cursor or the selection was before the changes of others; each kind of notes has its names. */
export type NotesCursor = NotePositions & Record<string, unknown>;

const positionsOf = (note: CFootEndnote): Required<NotePositions> => ({
  Pos: note.GetContentPosition(false, false),
  StartPos: note.GetContentPosition(true, true),
  EndPos: note.GetContentPosition(true, false),
});

/** Brings the cursor in the notes over the changes of others. */
export const notesCursorState = methodsOf<NotesController>()({
  SaveDocumentStateBeforeLoadChanges(state: NotesCursor): void {
    const { kind, current } = this;
    const { Direction, Use } = this.checkSelection();
    state[`${kind}sSelectDirection`] = Direction;
    state[`${kind}sSelectionUse`] = Use;
    if (Direction !== 0) {
      const notes = this.getSelectedNotes();
      state[`${kind}sList`] = notes;
      state[`${kind}sStart`] = positionsOf(notes[0]!);
      state[`${kind}sEnd`] = positionsOf(notes.at(-1)!);
    } else if (current) {
      state[`Cur${kind}`] = current;
      state[`Cur${kind}Selection`] = current.IsSelectionUse();
      state[`Cur${kind}DocPosType`] = current.GetDocPosType();
      if (current.GetDocPosType() !== docpostype_DrawingObjects) Object.assign(state, positionsOf(current));
    }
  },

  /** A selection over several notes is made again from those that are left; without any, the cursor leaves the notes. */
  RestoreDocumentStateAfterLoadChanges(state: NotesCursor): void {
    const { kind } = this;
    // An undo may have taken some of them away, and nothing has been laid out since.
    this.LogicDocument.ClearListsCache();
    const known = (state[`${kind}sList`] ?? [state[`Cur${kind}`]]) as (CFootEndnote | undefined)[];
    const notes = known.filter((note) => note !== undefined && this.IsUseInDocument(note.Get_Id())) as CFootEndnote[];
    const [first, last] = [notes[0], notes.at(-1)];
    if (!first || !last) {
      this.moveToEdge(false, true);
      return;
    }
    if (first !== last) {
      for (const note of notes) note.SelectAll();
      const isBackward = (state[`${kind}sSelectDirection`] as number) < 0;
      if (isBackward) this.selectOver(last, first, -1);
      else this.selectOver(first, last, 1);
      return;
    }
    const { Pos, StartPos, EndPos } = state;
    if (state[`Cur${kind}Selection`] && StartPos && EndPos) first.SetSelectionByContentPositions(StartPos, EndPos);
    else {
      first.RemoveSelection();
      if (Pos) first.SetContentPosition(Pos, 0, 0);
      this.LogicDocument.NeedUpdateTarget = true;
    }
    this.selectInOne(first, first.IsSelectionUse());
    this.enterNote(first);
  },
});
