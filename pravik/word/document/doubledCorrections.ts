import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { typing } from '../../common/history/historyTyping.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CChangesRunContentReviewInfo, CChangesRunOnEndSplit, CChangesRunOnStartSplit } from '../run/runChanges.ts';
import { lettersIn } from './lettersInChanges.ts';

// Two people see the same wrong word, and both choose the same one in its place, or replace it everywhere. Each takes the old
// word away and puts a new one there: without this, it would be there twice. What somebody types letter by letter stays: he is
// in the middle of it.

/** What one step has put into a paragraph, and what it has taken away there. */
interface Correction {
  readonly added: CRunElementBase[][];
  readonly removed: CRunElementBase[];
}
interface Letter {
  readonly run: ParaRun;
  readonly element: CRunElementBase;
}

const isMarkedRemoved = (run: ParaRun): boolean => run.GetReviewType() === reviewtype_Remove;

function lettersOf(paragraph: Paragraph): Letter[] {
  const letters: Letter[] = [];
  paragraph.CheckRunContent((run) => {
    for (const element of run.Content) letters.push({ run, element });
    return false;
  });
  return letters;
}

const textOf = (letters: readonly Letter[]): string =>
  letters.map(({ element }) => `${element.Type} ${element.GetCodePoint()}`).join();

function correctionsIn(own: readonly CChangesBase[]): Map<Paragraph, Correction[]> {
  const found = new Map<Paragraph, Correction[]>();
  const unsent = new Set(own);
  for (const { Description, Items } of (History as CHistory).Points) {
    // A step was sent as a whole, or not at all.
    const first = typing.has(Description) ? null : Items.find(({ Data }) => Data)?.Data;
    if (!first || !unsent.has(first)) continue;
    const step = new Map<Paragraph, Correction>();
    let last: ParaRun | null = null;
    let isCut = false;
    for (const change of Items.flatMap(({ Data }) => Data ?? [])) {
      // What only goes to another run has not come or gone.
      if (change instanceof CChangesRunOnStartSplit) isCut = true;
      else if (change instanceof CChangesRunOnEndSplit) isCut = false;
      if (isCut) continue;
      const run = change.Class as ParaRun;
      const isMark = change instanceof CChangesRunContentReviewInfo;
      const isText = (isMark || change.IsContentChange()) && run.IsRun?.() && !run.IsMathRun();
      const paragraph = isText ? run.Paragraph : null;
      if (!paragraph) continue;
      const { Items: letters } = change as unknown as CChangesContentBase<ParaRun, CRunElementBase>;
      const correction = step.get(paragraph) ?? { added: [], removed: [] };
      step.set(paragraph, correction);
      if (isMark) correction.removed.push(...(isMarkedRemoved(run) ? run.Content : []));
      else if (!change.IsAdd()) correction.removed.push(...letters);
      else if (last === run) correction.added.at(-1)!.push(...letters);
      else correction.added.push([...letters]);
      if (!isMark) last = change.IsAdd() ? run : null;
    }
    for (const [paragraph, correction] of step)
      if (correction.added.length && correction.removed.length)
        found.set(paragraph, [...(found.get(paragraph) ?? []), correction]);
  }
  return found;
}

/** Takes letters away that stand beside the same ones of somebody else. */
function dropDoubled(paragraph: Paragraph, added: readonly CRunElementBase[], foreign: ReadonlySet<object>): void {
  const letters = lettersOf(paragraph);
  const start = letters.findIndex(({ element }) => element === added[0]);
  const { length } = added;
  const isThere = start >= 0 && added.every((element, index) => letters[start + index]?.element === element);
  if (!isThere) return;
  const isSame = (from: number): boolean => {
    const others = from < 0 ? [] : letters.slice(from, from + length);
    return (
      others.every(({ element }) => foreign.has(element)) &&
      textOf(others) === textOf(letters.slice(start, start + length))
    );
  };
  if (!isSame(start - length) && !isSame(start + length)) return;
  for (const { run, element } of letters.slice(start, start + length))
    run.RemoveFromContent(run.Content.indexOf(element), 1, true);
}

/** Takes the own changes; then those of others, while these stand alone; and at last drops what is there twice. */
export function holdCorrections(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void {
  const corrections = correctionsIn(own);
  return (changes) => {
    const foreign = new Set(
      corrections.size ? [...lettersIn(changes)].flatMap(({ items, cut }) => (cut ? [] : items)) : [],
    );
    const doubled = [...(foreign.size ? corrections : [])].flatMap(([paragraph, steps]) => {
      const left = new Set(lettersOf(paragraph).flatMap(({ run, element }) => (isMarkedRemoved(run) ? [] : element)));
      const isGone = ({ removed }: Correction): boolean => !removed.some((element) => left.has(element));
      return steps.filter(isGone).flatMap(({ added }) => added.map((stretch) => ({ paragraph, stretch })));
    });
    return () => {
      for (const { paragraph, stretch } of doubled) dropDoubled(paragraph, stretch, foreign);
    };
  };
}
