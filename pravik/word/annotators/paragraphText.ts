/*
 * Turns a paragraph into plain text for plug-ins and translates between places in that text and
 * places in its runs. Reading goes from runs to a count of characters and looks up where existing
 * marks fall; marking goes the other way, from a stretch of characters to a run and an index in
 * its content. Both use the same walk over the runs and the same test of what is a letter, so a
 * place got from one fits the other.
 */
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { CRunTab } from '../run/elements/CRunTab.ts';
import { CRunText } from '../run/elements/CRunText.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { type CustomMark, CustomMarkEnd, CustomMarkStart } from './CustomMark.ts';
import type { CustomMarks } from './CustomMarks.ts';

/** The text of a paragraph as plug-ins get it; places in it count its characters. */
interface Character {
  readonly run: ParaRun;
  readonly index: number;
}

/** Nothing for what is no character: drawings, fields, marks of notes. */
function letterOf(element: CRunElementBase): string {
  // Gives one character or nothing, so callers can count elements instead of measuring text. A
  // non-breaking space comes out as a plain one.
  if (element.IsSpace() || element.IsNBSP()) return ' ';
  if (element instanceof CRunText) return String.fromCodePoint(element.Value);
  if (element instanceof CRunTab) return '\t';
  return element instanceof CRunBreak ? '\n' : '';
}

function runsOf(paragraph: Paragraph): ParaRun[] {
  const runs = new Set<ParaRun>();
  paragraph.CheckRunContent((run) => {
    // The set keeps the order in which runs first turn up and holds a run only once.
    runs.add(run);
    return false;
  });
  return [...runs];
}

export interface MarkedStretch {
  readonly rangeId: string;
  readonly start: number;
  readonly length: number;
}

export interface ParagraphText {
  readonly text: string;
  readonly ranges: Map<string, Map<string, { start?: number; end?: number }>>;
}

export function readParagraph(paragraph: Paragraph, marks: CustomMarks): ParagraphText {
  // Where each element of a run begins, in characters of the paragraph.
  const places = new Map<ParaRun, number[]>();
  let text = '';
  // Counts code points, not the UTF-16 units of text.length: a letter above U+FFFF adds 1 here and
  // 2 there.
  let count = 0;
  for (const run of runsOf(paragraph)) {
    // Gets one entry more than the run has elements; the last is the run's end. A run that begins
    // at 5 with a letter, a drawing and a letter gives [5, 6, 6, 7].
    const own = [count];
    for (const element of run.Content) {
      const letter = letterOf(element);
      text += letter;
      if (letter) count++;
      own.push(count);
    }
    places.set(run, own);
  }
  const placeOf = (mark: CustomMark | null): number | undefined => {
    const own = mark ? places.get(mark.getRun()) : undefined;
    // A position behind the last element counts as the end of the run. No mark, or one in a run
    // that was not walked, gives undefined.
    return own?.[Math.min(mark!.getPos(), own.length - 1)];
  };
  const ranges: ParagraphText['ranges'] = new Map();
  for (const [handlerId, given] of marks.getHandlers(paragraph.GetId()) ?? []) {
    const own = new Map<string, { start?: number; end?: number }>();
    for (const [rangeId, range] of given) {
      const [start, end] = [placeOf(range.start), placeOf(range.end)];
      // An end without a place is left out as a key; comparing with undefined keeps a place of 0.
      own.set(rangeId, { ...(start !== undefined && { start }), ...(end !== undefined && { end }) });
    }
    ranges.set(handlerId, own);
  }
  return { text, ranges };
}

/** Puts the ends of stretches before their first letters and behind their last ones. */
export function markParagraph(
  paragraph: Paragraph,
  marks: CustomMarks,
  handlerId: string,
  stretches: readonly MarkedStretch[],
): void {
  // The index in this list is the place of a character, because elements without a letter are left
  // out, just as they add nothing to the count in readParagraph.
  const letters = runsOf(paragraph).flatMap((run) =>
    run.Content.flatMap((element, index): Character[] => (letterOf(element) ? [{ run, index }] : [])),
  );
  const before = (at: number): Character | undefined => {
    const last = letters.at(-1);
    // The place right behind the text is valid too. Without any letters there is no place at all,
    // and the stretch is skipped.
    return letters[at] ?? (at === letters.length && last ? { run: last.run, index: last.index + 1 } : undefined);
  };
  for (const { rangeId, start, length } of stretches) {
    const from = Math.max(0, start);
    const first = before(from);
    if (!first) continue;
    marks.add(new CustomMarkStart(first.run, first.index, paragraph, handlerId, rangeId));
    const end = start + length;
    const last = letters[end - 1];
    // The end stays in the run of the last letter: with runs "ab" and "cd", start 0 and length 2
    // end at index 2 of the first run, not at 0 of the second. An empty stretch has both ends in
    // one place. The end counts from the start as given, so -2 with length 5 covers characters 0
    // to 2.
    const place = end <= from ? first : last && { run: last.run, index: last.index + 1 };
    if (place) marks.add(new CustomMarkEnd(place.run, place.index, paragraph, handlerId, rangeId));
  }
}
