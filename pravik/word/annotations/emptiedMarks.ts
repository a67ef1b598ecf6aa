import { para_Comment } from '../../common/base/codes/paraItems.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { markKey } from '../paragraph/paragraphEditing.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParagraphBookmark } from './CParagraphBookmark.ts';

/** The marks of a comment or a bookmark. */
type Pair = readonly [start: CParagraphContentBase, end: CParagraphContentBase];

function pairsIn(elements: readonly CDocumentContentElementBase[], isFilled: boolean): Pair[] {
  const open = new Map<string, { mark: CParagraphContentBase; at: number }>();
  const pairs: Pair[] = [];
  let at = 0;
  for (const element of elements)
    for (const item of element.IsParagraph() ? allItems((element as Paragraph).Content) : []) {
      if (!item.IsEmpty() || (item.IsRun() && item.IsParaEndRun())) at++;
      const key = markKey(item);
      const start = key === null ? undefined : open.get(key);
      if (start && at > start.at === isFilled) pairs.push([start.mark, item]);
      else if (key !== null) open.set(key, { mark: item, at });
    }
  return pairs;
}

/** Comments and bookmarks that have text. */
export const filledPairs = (elements: readonly CDocumentContentElementBase[]): Pair[] => pairsIn(elements, true);

/**
 * Comments on a mere place in text that tracked changes have added or removed, on both sides. Gives, once changes were settled,
 * those whose text has gone: the place goes with it.
 */
export function pointsWithin(elements: readonly CDocumentContentElementBase[], review: number): () => Pair[] {
  const points = pairsIn(elements, false).flatMap((pair) => {
    const paragraph = pair[0].GetParagraph();
    if (pair[0].Type !== para_Comment || !paragraph || pair[1].GetParagraph() !== paragraph) return [];
    const items = [...allItems(paragraph.Content)];
    const isText = (item: CParagraphContentBase): item is ParaRun =>
      item.IsRun() && (!item.IsEmpty() || item.IsParaEndRun());
    const before = items.slice(0, items.indexOf(pair[0])).findLast(isText);
    const behind = items.slice(items.indexOf(pair[1])).find(isText);
    // A line that begins with the comment goes as a whole, or the place stays.
    const around = [before ?? paragraph.GetParaEndRun(), behind];
    return around.every((run) => run?.GetReviewType() === review) ? [{ pair, around }] : [];
  });
  const isGone = (run: ParaRun | null | undefined): boolean =>
    !run || run.GetPosInParent() < 0 || (!run.IsParaEndRun() && run.IsEmpty());
  return () =>
    points.flatMap(({ pair, around }) =>
      around.every((run) => isGone(run) || run!.IsParaEndRun()) && around.some(isGone) ? [pair] : [],
    );
}

/**
 * Takes out the bookmarks that programs have put around the text of a paragraph, as for references to it, once that has gone: they
 * would pass to that of its neighbour. Comments stay, and so do bookmarks with a name of their own: links lead to their places.
 */
export function dropLeftMarks(paragraph: Paragraph): void {
  for (const pair of pairsIn([paragraph], false))
    if (pair[0] instanceof CParagraphBookmark && pair[0].GetBookmarkName().startsWith('_')) dropEmptied(pair);
}

/** Takes out the marks of one whose text has gone. */
export function dropEmptied([start, end]: Pair): void {
  const paragraph = start.GetParagraph();
  const [from, to] = [paragraph?.Get_PosByElement(start), paragraph?.Get_PosByElement(end)];
  if (!paragraph || !from || !to || paragraph.partsBetween(from, to).length) return;
  // A comment goes with the one mark, and may take the other along.
  for (const mark of [end, start])
    if (mark.GetPosInParent() >= 0) mark.GetParent()?.RemoveFromContent(mark.GetPosInParent(), 1);
}
