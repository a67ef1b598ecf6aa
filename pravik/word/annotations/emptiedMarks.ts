import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { markKey } from '../paragraph/paragraphEditing.ts';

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
 * Takes out those of a paragraph whose text has gone before: they would pass to that of its neighbour. Where some people may
 * write, they still may.
 */
export function dropLeftMarks(paragraph: Paragraph): void {
  for (const pair of pairsIn([paragraph], false)) if (!('rangeId' in pair[0])) dropEmptied(pair);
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
