import { para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** A place in a paragraph. */
export interface TextPlace {
  paragraph: Paragraph;
  path: CParagraphContentPos;
}

/** Where a mark stands; null for one that stands nowhere. */
export function placeOfItem(item: CParagraphContentBase | null | undefined): TextPlace | null {
  const paragraph = item?.GetParagraph();
  const path = paragraph?.Get_PosByElement(item);
  return paragraph && path ? { paragraph, path } : null;
}

/** The parts of runs between two places, with their paragraphs; nothing where the places belong to different texts. */
export function partsBetween(start: TextPlace, end: TextPlace): { paragraph: Paragraph; parts: RunPart[] }[] {
  const { paragraph: first } = start;
  const { paragraph: last } = end;
  if (first === last) return [{ paragraph: first, parts: first.partsBetween(start.path, end.path) }];
  const all = first.Parent?.GetTopDocumentContent()?.GetAllParagraphs?.({ All: true }) ?? [];
  const [from, to] = [all.indexOf(first), all.indexOf(last)];
  if (from < 0 || to < from) return [];
  return all.slice(from, to + 1).map((paragraph) => {
    const left = paragraph === first ? start.path : paragraph.Get_StartPos();
    const right = paragraph === last ? end.path : paragraph.Get_EndPos(false);
    return { paragraph, parts: paragraph.partsBetween(left, right) };
  });
}

/** An equation is told whole, in one line: its letters alone would make another one. */
export function textBetween(start: TextPlace, end: TextPlace, isWithRemoved = false): string {
  const told = new Set<CParagraphContentBase>();
  const textOf = (part: RunPart): string => {
    const { run, from, to } = part;
    const equation = equationAround(part);
    if (!equation) return run.textOfPart(from, to, isWithRemoved);
    if (told.has(equation) || (!isWithRemoved && run.GetReviewType() === reviewtype_Remove)) return '';
    told.add(equation);
    return equation.GetSelectedText(true) ?? '';
  };
  return partsBetween(start, end)
    .map(({ parts }) => parts.map(textOf).join(''))
    .join('\n');
}

type Marks = readonly [CParagraphContentBase, CParagraphContentBase];
function isMarkedAs(review: number, [start, end]: Marks): boolean {
  const [first, last] = [placeOfItem(start), placeOfItem(end)];
  const parts = first && last ? partsBetween(first, last).flatMap((one) => one.parts) : [];
  return parts.length > 0 && parts.every(({ run }) => run.GetReviewType() === review);
}
/** Whether all text between two marks is there only because changes are tracked. */
export const isMarkedRemoved = (marks: Marks): boolean => isMarkedAs(reviewtype_Remove, marks);
/** Whether it goes when the tracked changes are rejected. */
export const isMarkedAdded = (marks: Marks): boolean => isMarkedAs(reviewtype_Add, marks);

/** Whether something is left between two marks that people see: words, a picture, the number of a note. */
export function isFilled([start, end]: Marks): boolean {
  const [first, last] = [placeOfItem(start), placeOfItem(end)];
  const parts = first && last ? partsBetween(first, last).flatMap((one) => one.parts) : [];
  return parts.some(({ run, from, to }) => to > from && run.GetReviewType() !== reviewtype_Remove);
}

/** The equation that a run is a part of: outside of it, the run is nothing. */
export const equationAround = ({ run }: RunPart): ParaMath | undefined =>
  run.IsMathRun()
    ? (run
        .GetParagraph()
        ?.holdersOf(run)
        .find(({ Type }) => Type === para_Math) as ParaMath | undefined)
    : undefined;

/** Takes away what stands around a run and holds nothing any more, as links do. */
function removeEmptyAround(run: ParaRun): void {
  let item: CParagraphContentBase = run;
  while (item.Parent && item.Parent !== item.GetParagraph()) {
    item = item.Parent as unknown as CParagraphContentBase;
    if (!item.isDroppedWhenEmpty() || !item.IsEmpty()) return;
    item.Parent?.RemoveFromContent(item.GetPosInParent(), 1, true);
  }
}

/** Takes parts of runs away, and equations as a whole. The paragraphs stay, perhaps without text. */
export function removeParts(found: ReturnType<typeof partsBetween>): void {
  for (const { paragraph, parts } of found) {
    const equations = new Set(parts.flatMap((part) => equationAround(part) ?? []));
    for (const { run, from, to } of [...parts].reverse())
      if (!run.IsMathRun()) run.Remove_FromContent(from, to - from, true);
    for (const { run } of parts) if (!run.IsMathRun()) removeEmptyAround(run);
    for (const equation of equations) equation.Parent?.RemoveFromContent(equation.GetPosInParent(), 1, true);
    paragraph.OnContentChange();
  }
}
