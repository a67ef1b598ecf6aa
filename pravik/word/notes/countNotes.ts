import {
  section_footnote_RestartEachPage,
  section_footnote_RestartEachSect,
} from '../../common/base/codes/binary/documentProperties.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { cellAround } from '../transfer/specialPlaces.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

/** What a note is numbered, and in which section. */
export interface NoteNumber {
  readonly number: number;
  readonly sectPr: SectPr | null;
}
export type NoteNumbers = ReadonlyMap<CRunFootnoteReference, NoteNumber>;

export const numberOf = (note: CFootEndnote | null | undefined): NoteNumber | null =>
  note ? { number: note.GetNumber(), sectPr: note.GetReferenceSectPr() } : null;

/** The number of a footnote behind another one. */
export function nextFootnoteNumber(before: NoteNumber | null, sectPr: SectPr | null): number {
  const isRestarting =
    sectPr?.GetFootnoteNumRestart() === section_footnote_RestartEachSect && before?.sectPr !== sectPr;
  return before && !isRestarting ? before.number + 1 : (sectPr?.GetFootnoteNumStart() ?? 1);
}

/** The same for an endnote, with as many numbered ones before it as `count` says. */
function nextEndnoteNumber(before: NoteNumber | null, count: number, sectPr: SectPr | null): number {
  if (sectPr?.GetEndnoteNumRestart() !== section_footnote_RestartEachSect)
    return count + (sectPr?.GetEndnoteNumStart() ?? 1);
  return before && before.sectPr === sectPr ? before.number + 1 : 1;
}

/** Nobody can tell the number of such a footnote before the text has its pages. */
export const isNumberedByPage = (sectPr: SectPr | null | undefined): boolean =>
  sectPr?.GetFootnoteNumRestart() === section_footnote_RestartEachPage;

/** Whether the layout comes to a run with a reference: some are hidden, or in cells that were merged into others. */
function isShown(run: ParaRun): boolean {
  if (!run.Paragraph || run.isHidden()) return false;
  let cell = cellAround(run.Paragraph);
  while (cell && !cell.IsMergedCell()) cell = cellAround(cell.GetTable()!);
  return cell === null;
}

/**
 * The numbers that notes get from the text as it is now. Footnotes that begin anew on each page have the ones of the last
 * layout.
 */
export function countNotes(notes: readonly CFootEndnote[], isEndnotes: boolean): NoteNumbers {
  const numbers = new Map<CRunFootnoteReference, NoteNumber>();
  let before: NoteNumber | null = null;
  let count = 0;
  for (const note of notes) {
    const reference = note.GetRef();
    const run = reference?.GetRun();
    if (!reference || !run || note.isInHiddenField || !isShown(run)) continue;
    const sectPr = run.Paragraph!.Get_SectPr();
    // One with a mark of its own takes no number away from those behind it.
    const own = reference.IsCustomMarkFollows() ? 1 : 0;
    const next: number = isEndnotes ? nextEndnoteNumber(before, count, sectPr) : nextFootnoteNumber(before, sectPr);
    const isByPage = !isEndnotes && isNumberedByPage(sectPr);
    before = { number: isByPage ? note.GetNumber() : next - own, sectPr };
    count += 1 - own;
    numbers.set(reference, before);
  }
  return numbers;
}
