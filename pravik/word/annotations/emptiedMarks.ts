import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { markKey } from '../paragraph/paragraphEditing.ts';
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
