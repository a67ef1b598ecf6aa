import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { CNum } from '../numbering/CNum.ts';
import { levelCount } from '../numbering/LevelEditor.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { FormerPlace } from './FormerPlace.ts';

const numbered = (target: Paragraph, { NumPr }: Paragraph['Pr']): NumPr | null =>
  NumPr?.IsValid() && target.getNumberingLevel(NumPr)?.IsNumbered() ? NumPr : null;

/** The list with which items count that come into one of its own; null for a text with lists of its own, which keeps their numbers. */
function listToJoin(target: Paragraph, blocks: readonly BlockElement[]): string | null {
  const list = numbered(target, target.Pr)?.NumId;
  const items = blocks.map((block) => (block.IsParagraph() ? (block as Paragraph) : null));
  // Behind whole lines comes an empty one that only ends the last of them.
  if (items.length > 1 && items.at(-1)?.IsEmpty()) items.pop();
  const lists = new Set(items.map((item) => item && numbered(target, item.Pr)?.NumId));
  return list && lists.size === 1 && lists.values().next().value && !lists.has(list) ? list : null;
}

const listOf = (paragraph: Paragraph): CNum | null => {
  const id = paragraph.GetNumPr()?.NumId;
  return (id && (paragraph.LogicDocument as CDocument).Numbering.GetNum(id)) || null;
};

/**
 * Whether items that are added at a place give others below it new numbers, and are not among those of their list: it would
 * begin with them, or another list count on from them. Headings are counted as they come, and so are items that were moved,
 * unless their list began anew: it would do so there, and what is left of it go on with the others.
 */
function renumbersOthers(list: CNum, target: Paragraph, areCopies: boolean): boolean {
  const text = (target.LogicDocument as CDocument).getListTexts().find((one) => one.includes(target)) ?? [];
  const isCounted = (one: Paragraph): boolean => listOf(one)?.AbstractNumId === list.AbstractNumId;
  const at = text.indexOf(target);
  const next = text.slice(at).find(isCounted);
  if (!next || text.some((one) => isCounted(one) && one.GetOutlineLvl() !== undefined)) return false;
  const begun = new Set(text.slice(0, at + 1).map(listOf));
  const following = listOf(next)!;
  if (!areCopies && (following === list || !list.BeginsAnew())) return false;
  // In an empty line right above their list, items are its new first ones.
  if (following === list) return !begun.has(list) && !(target.IsEmpty() && target.Next === next);
  return !begun.has(list) || begun.has(following) || !following.BeginsAnew();
}

/** The list for items that would renumber others: one of their own, which further ones go on with. */
function listApart(list: CNum, target: Paragraph, areCopies: boolean): string | null {
  if (!renumbersOthers(list, target, areCopies)) return null;
  const levels = Array.from({ length: levelCount }, (_, index) => index);
  const above = !listOf(target) && target.Prev?.IsParagraph() ? listOf(target.Prev as Paragraph) : null;
  const isAlike = above && levels.every((index) => above.GetLvl(index)!.IsSimilar(list.GetLvl(index)!));
  if (isAlike && !renumbersOthers(above, target, areCopies)) return above.Id;
  const own = list.Copy();
  // Styles stay with the list that numbers them.
  for (const index of levels) if (own?.GetLvl(index)?.GetPStyle()) own.SetLvlPStyle(index, null);
  return own?.Id ?? null;
}

/**
 * The list that ends right above items of a list that is new in the document, where the two look the same: people see one
 * list, which they go on with. Headings are counted by themselves, and who begins with another number means that.
 */
function listToContinue(target: Paragraph, blocks: readonly BlockElement[]): string | null {
  const [first] = blocks;
  const isBehind = !target.GetNumPr()?.IsValid() && (target.IsEmpty() || target.IsCursorAtBegin());
  if (!isBehind || !target.Prev?.IsParagraph() || !first?.IsParagraph()) return null;
  const above = numbered(target, (target.Prev as Paragraph).Pr) && listOf(target.Prev as Paragraph);
  const items = blocks.flatMap((block) =>
    block.IsParagraph() ? (numbered(target, (block as Paragraph).Pr) ?? []) : [],
  );
  const { Numbering: numbering } = target.LogicDocument as CDocument;
  const list = numbered(target, (first as Paragraph).Pr) && numbering.GetNum(items[0]!.NumId!);
  if (!above || !list || items.some(({ NumId }) => NumId !== list.Id)) return null;
  const isHeading = (block: BlockElement): boolean =>
    block.IsParagraph() && (block as Paragraph).GetOutlineLvl() !== undefined;
  if ([target.Prev as BlockElement, ...blocks].some(isHeading)) return null;
  const isAlike = items.every(({ Lvl = 0 }) => {
    const [level, other] = [above.GetLvl(Lvl)!, list.GetLvl(Lvl)!];
    const start = list.GetStartOverride(Lvl);
    return level.IsSimilar(other) && level.Start === (start < 0 ? other.Start : start);
  });
  const isKnown = (one: Paragraph): boolean => listOf(one)?.AbstractNumId === list.AbstractNumId;
  return isAlike && !(target.LogicDocument as CDocument).getListTexts().flat().some(isKnown) ? above.Id : null;
}

/** Whether items stand before a list and not in it: they go on with the one above, or come back to where they were. */
function isBeforeList(target: Paragraph, blocks: readonly BlockElement[], former: FormerPlace | null): boolean {
  if (target.IsEmpty() || !target.IsCursorAtBegin()) return false;
  const above = target.Prev?.IsParagraph() ? (target.Prev as Paragraph).Pr.NumPr?.NumId : undefined;
  const goesOn = above !== undefined && blocks.some((block) => (block as Paragraph).Pr.NumPr?.NumId === above);
  return goesOn || former?.isRightBefore(target) === true;
}

/**
 * Items that come among those of another list count with them, and else leave those below them their numbers. Gives the new
 * lists by the old ones.
 */
export function takeLists(
  target: Paragraph,
  blocks: readonly BlockElement[],
  areCopies: boolean,
  former: FormerPlace | null,
): ReadonlyMap<string, string> {
  const lists = new Map<string, string>();
  if (!target.bFromDocument) return lists;
  const isBefore = isBeforeList(target, blocks, former);
  const joined = isBefore ? null : (listToJoin(target, blocks) ?? (areCopies ? listToContinue(target, blocks) : null));
  const items = blocks.flatMap((block) => block.GetAllParagraphs({ All: true, Shapes: false }) as Paragraph[]);
  for (const id of new Set(items.map((item) => numbered(target, item.Pr)?.NumId))) {
    const num = id ? (target.LogicDocument as CDocument).Numbering.GetNum(id) : null;
    const list = num && (joined ?? (isBefore ? null : listApart(num, target, areCopies)));
    if (list) lists.set(num.Id, list);
  }
  for (const item of items) {
    const { NumId, Lvl } = item.Pr.NumPr ?? {};
    const list = lists.get(NumId ?? '');
    if (list) item.SetNumPr(list, Lvl);
  }
  return lists;
}
