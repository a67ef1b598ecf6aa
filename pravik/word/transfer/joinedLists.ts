import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** The list with which items count that come into one of its own; null for a text with lists of its own, which keeps their numbers. */
export function listToJoin(target: Paragraph, blocks: readonly BlockElement[]): string | null {
  const numbered = ({ NumPr }: Paragraph['Pr']): NumPr | null =>
    NumPr?.IsValid() && target.getNumberingLevel(NumPr)?.IsNumbered() ? NumPr : null;
  const list = numbered(target.Pr)?.NumId;
  const items = blocks.map((block) => (block.IsParagraph() ? (block as Paragraph) : null));
  // Behind whole lines comes an empty one that only ends the last of them.
  if (items.length > 1 && items.at(-1)?.IsEmpty()) items.pop();
  const lists = new Set(items.map((item) => item && numbered(item.Pr)?.NumId));
  return list && lists.size === 1 && lists.values().next().value && !lists.has(list) ? list : null;
}

/** Items that come among those of another list count with them. */
export function joinList(target: Paragraph, blocks: readonly BlockElement[]): void {
  const list = listToJoin(target, blocks);
  if (!list) return;
  for (const block of blocks) {
    const { Pr } = block as Paragraph;
    if (Pr.NumPr) (block as Paragraph).SetNumPr(list, Pr.NumPr.Lvl);
  }
}
