import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { getTextDelta, isLetter, placeOfText, type TextChange } from '../../common/text/getTextDelta.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CRunWithPosition } from '../run/runRecords.ts';
import { writeAt } from './range.ts';
import { signOf } from './visitor.ts';

/** A letter of the selected text, with the places before and behind it. */
interface Letter {
  readonly sign: string;
  readonly start: CRunWithPosition;
  readonly end: CRunWithPosition;
  /** The equation or the guided text that it belongs to: that can't be changed by single letters. */
  readonly whole: object | null;
}

/** The places beside an equation, where other text may stand. */
function placesBeside(paragraph: Paragraph, equation: ParaMath): Pick<Letter, 'start' | 'end'> {
  const runs: ParaRun[] = [];
  paragraph.CheckRunContent((run) => {
    runs.push(run);
    return false;
  });
  const first = runs.findIndex(({ ParaMath }) => ParaMath === equation);
  const isOfText = ({ ParaMath }: ParaRun): boolean => !ParaMath;
  // The paragraph's mark is always behind it.
  const end = { Run: runs.slice(first).find(isOfText)!, Pos: 0 };
  const before = runs.slice(0, first).findLast(isOfText);
  return { start: before ? { Run: before, Pos: before.Content.length } : end, end };
}

/** The letters as scripts read them. */
function selectedLetters(paragraph: Paragraph): Letter[] {
  const letters: Letter[] = [];
  const add = (text: string, places: Pick<Letter, 'start' | 'end'>, whole: object | null): void => {
    for (const sign of text) letters.push({ sign, ...places, whole });
  };
  for (const { run, from, to } of paragraph.getSelectedParts()) {
    const { ParaMath: equation } = run;
    if (equation) {
      if (equation === letters.at(-1)?.whole || run.GetReviewType() === reviewtype_Remove) continue;
      add(equation.GetSelectedText(false) ?? '', placesBeside(paragraph, equation), equation);
      continue;
    }
    for (let at = from; at < to; at++) {
      const element = run.Content[at]!;
      if (element.IsParaEnd()) continue;
      const sign = signOf(run, element);
      const places = { start: { Run: run, Pos: at }, end: { Run: run, Pos: at + 1 } };
      add(sign, places, [...sign].length > 1 ? element : null);
    }
  }
  return letters;
}

/** Texts that have a blank between them and the word behind, or before, them. */
const apartFromNext = /[^\s\p{Ps}\p{Pi}]$/u;
const apartFromLast = /^[\p{L}\p{N}\p{Ps}\p{Pi}]/u;

/**
 * Changes that leave the letters of a whole as they are: what has come among them goes beside it. Where they alone were to
 * become something else, nothing changes.
 */
function besideWhole(
  letters: readonly Letter[],
  start: number,
  end: number,
  changes: readonly TextChange[],
): readonly TextChange[] {
  const isTouching = ({ at, count }: TextChange): boolean => at < end && (count ? at + count : at) > start;
  const first = changes.findIndex(isTouching);
  if (first < 0) return changes;
  const touching = changes.filter(isTouching);
  const textOf = (from: number, to: number): string =>
    letters
      .slice(from, to)
      .map(({ sign }) => sign)
      .join('');
  const from = Math.min(start, touching[0]!.at);
  let next = '';
  let place = from;
  for (const { at, count, added } of touching) {
    next += textOf(place, at) + added;
    place = at + count;
  }
  const to = Math.max(end, place);
  next += textOf(place, to);
  const own = textOf(start, end);
  const signAt = (at: number): string | undefined => letters[at]?.sign;
  const isPart = isLetter(signAt(start - 1)) || isLetter(signAt(end));
  const found = placeOfText(own, next, isPart);
  let [last, rest] = [start, end];
  let [before, behind] = [next.slice(0, found), next.slice(found + own.length)];
  if (found < 0) {
    if (from === start && to === end) return changes.toSpliced(first, touching.length);
    // One that the new text leaves out stays apart from the words beside it.
    [before, behind] = from < start ? [next, ''] : ['', next];
    if (from < start && !isLetter(signAt(start - 1)) && apartFromNext.test(before || (signAt(from - 1) ?? '')))
      if (signAt(start - 1) === ' ') last--;
      else before += ' ';
    if (to > end && !isLetter(signAt(end)) && apartFromLast.test(behind || (signAt(to) ?? '')))
      if (signAt(end) === ' ') rest++;
      else behind = ` ${behind}`;
  }
  const beside = [
    { at: from, count: last - from, added: before, isContinued: false },
    { at: rest, count: to - rest, added: behind, isContinued: false },
  ].filter(({ count, added }) => count || added);
  return changes.toSpliced(first, touching.length, ...beside);
}

function aroundWholes(letters: readonly Letter[], given: readonly TextChange[]): readonly TextChange[] {
  let changes = given;
  for (let start = 0, end = 0; start < letters.length; start = end) {
    const { whole } = letters[start]!;
    end = start + 1;
    while (whole && letters[end]?.whole === whole) end++;
    if (whole) changes = besideWhole(letters, start, end, changes);
  }
  return changes;
}

/** What comes looks like what it takes the place of, else like the text that it stands before. */
function changeLetters(letters: readonly Letter[], { at, count, added, isContinued }: TextChange): void {
  const before = isContinued || !letters[at] ? letters[at - 1] : undefined;
  let place = before && !count ? before.end : letters[at]!.start;
  // Letters that follow each other go in one: each removal may part their run.
  for (let last = at + count - 1; last >= at; last--) {
    const { Run: run, Pos: end } = letters[last]!.end;
    const isNext = ({ end: { Run, Pos } }: Letter): boolean => Run === run && Pos === letters[last]!.start.Pos;
    while (last > at && isNext(letters[last - 1]!)) last--;
    const start = letters[last]!.start.Pos;
    place = run.removeElements(start, end - start);
  }
  if (added) writeAt({ run: place.Run, index: place.Pos }, added);
}

/** Makes the selected text of a paragraph another one. Words that both have keep their look. */
export function correctText(paragraph: Paragraph, wanted: string): void {
  const letters = selectedLetters(paragraph);
  if (!letters.length) return;
  const changes = getTextDelta(letters.map(({ sign }) => sign).join(''), wanted);
  // From the end, so that the places before stay.
  for (const change of aroundWholes(letters, changes).toReversed()) changeLetters(letters, change);
}
