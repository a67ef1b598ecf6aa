/*
 * Measures a caret by moving the paragraph's own cursor to the place, calculating, and putting the
 * cursor back.
 */
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';

export const isRun = (object: object | null | undefined): object is ParaRun =>
  (object as Partial<ParaRun> | null | undefined)?.IsRun?.() === true;

/** Where the caret would stand at a place of the text. The cursor stays where it is. */
export function caretAt(position: DocumentPosition): CaretRecord | null {
  const { Class: run, Position = 0 } = position.at(-1) ?? {};
  const paragraph = isRun(run) ? run.GetParagraph() : null;
  // A paragraph that is not laid out has no usable coordinates, so the answer is null until it is.
  const path =
    paragraph?.IsUseInDocument() && paragraph.IsRecalculated() ? paragraph.Get_PosByElement(run as ParaRun) : null;
  if (!paragraph || !path) return null;
  path.Add(Math.min(Position, (run as ParaRun).Content.length));
  const { CurPos } = paragraph;
  // Both are taken before the move. Restoring the logical place alone could leave other fields of
  // CurPos changed, so they are copied back into the same object afterwards.
  const [before, place] = [{ ...CurPos }, paragraph.Get_ParaContentPos()];
  paragraph.Set_ParaContentPos(path, false, -1, -1, false);
  const caret = paragraph.Internal_Recalculate_CurPos(false, false);
  paragraph.Set_ParaContentPos(place, false, -1, -1, false);
  Object.assign(CurPos, before);
  return caret.Height > 0 ? caret : null;
}
