import { para_Bookmark, para_PermEnd, para_PermStart } from '../../common/base/codes/paraItems.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CompareDocumentPositions } from '../sections/CompareDocumentPositions.ts';
import type { CParagraphBookmark } from './CParagraphBookmark.ts';
import type { ParagraphPermBase } from './permissionMarks.ts';

/** An end of a bookmark, or of a stretch that some people may edit. */
interface Mark {
  readonly item: CParagraphContentBase;
  readonly key: string;
  readonly isStart: boolean;
}

function marksIn(items: readonly CParagraphContentBase[]): Mark[] {
  return [...allItems(items)].flatMap((item): Mark[] => {
    if (item.Type === para_Bookmark) {
      const mark = item as CParagraphBookmark;
      return [{ item, key: `bookmark ${mark.GetBookmarkId()}`, isStart: mark.IsStart() }];
    }
    if (item.Type === para_PermStart || item.Type === para_PermEnd) {
      const key = `permission ${(item as ParagraphPermBase).getRangeId()}`;
      return [{ item, key, isStart: item.Type === para_PermStart }];
    }
    return [];
  });
}

const isInDocument = ({ item }: Mark): boolean =>
  item.GetPosInParent() >= 0 && item.GetParagraph()?.IsUseInDocument() === true;

/**
 * Removes blocks, or parts of them. Of a bookmark that reaches beyond them, what is left stays marked: the end that has
 * gone along comes back where the text closes.
 */
export function keepTornMarks(
  blocks: readonly CDocumentContentElementBase[],
  remove: () => void,
  getCurrent: () => Paragraph | null,
): void {
  const marks = blocks
    .flatMap((block) => block.GetAllParagraphs({ All: true }) as Paragraph[])
    .flatMap((paragraph) => marksIn(paragraph.Content));
  remove();
  if (!marks.length) return;
  const otherEnd = ({ key, isStart }: Mark, among = marks): Mark | undefined =>
    among.find((mark) => mark.key === key && mark.isStart !== isStart);
  const isTorn = (mark: Mark): boolean => {
    const other = otherEnd(mark);
    return !isInDocument(mark) && (!other || isInDocument(other));
  };
  const torn = marks.filter(isTorn);
  const current = torn.length ? getCurrent() : null;
  if (!current) return;
  // The other end may have stood behind the blocks, where the cursor is now.
  const near = [...marks, ...marksIn(current.Content)];
  // What ends here comes before what begins here.
  for (const mark of torn.toSorted((one, other) => Number(one.isStart) - Number(other.isStart)))
    for (const copy of [mark.item.Copy() ?? []].flat()) putBack(current, copy, mark, otherEnd(mark, near)?.item);
}

/** At the cursor, unless the other end stands on the wrong side of that. */
function putBack(
  paragraph: Paragraph,
  copy: CParagraphContentBase,
  { isStart }: Mark,
  other: CParagraphContentBase | undefined,
): void {
  const owner = other?.GetParagraph();
  const place = owner === paragraph ? paragraph.Get_PosByElement(other!) : null;
  const order =
    place?.Compare(paragraph.Get_ParaContentPos()) ??
    CompareDocumentPositions(owner?.GetDocumentPositionFromObject() ?? [], paragraph.GetDocumentPositionFromObject());
  if (other && (isStart ? order <= 0 : order >= 0))
    other.GetParent()!.AddToContent(other.GetPosInParent() + (isStart ? 0 : 1), copy, true);
  else paragraph.addItemAtCursor(copy);
}
