import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** Items that come among those of another list count with them. */
export function joinList(target: Paragraph, blocks: readonly BlockElement[]): void {
  const numbered = ({ NumPr }: Paragraph['Pr']): NumPr | null =>
    NumPr?.IsValid() && target.getNumberingLevel(NumPr)?.IsNumbered() ? NumPr : null;
  const list = numbered(target.Pr)?.NumId;
  const items = blocks.map((block) => (block.IsParagraph() ? (block as Paragraph) : null));
  const lists = new Set(items.map((item) => item && numbered(item.Pr)?.NumId));
  // A text with lists of its own keeps their numbers.
  if (!list || lists.size > 1 || !lists.values().next().value || lists.has(list)) return;
  for (const item of items) item!.SetNumPr(list, item!.Pr.NumPr!.Lvl);
}
