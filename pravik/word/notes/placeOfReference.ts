import type { CFootEndnote } from './CFootEndnote.ts';

/** Whether the line with the reference to a note lies in a column of a page: it may have moved on since it was laid out. */
export function isReferenceIn(note: CFootEndnote, page: number, column: number): boolean {
  const run = note.Ref?.GetRun();
  const paragraph = run?.Paragraph;
  const line = run?.Get_RangesByPos(run.Content.indexOf(note.Ref!)).at(-1)?.Line;
  if (!paragraph || line === undefined) return false;
  const own = paragraph.Pages.findIndex(({ StartLine, EndLine }) => line >= StartLine && line <= EndLine);
  return own !== -1 && paragraph.GetAbsolutePage(own) === page && paragraph.GetAbsoluteColumn(own) === column;
}
