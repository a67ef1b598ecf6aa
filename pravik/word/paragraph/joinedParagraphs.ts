import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { Paragraph } from './Paragraph.ts';

// A tracked change that removes the end of a paragraph joins its text to the next one, whose style and list hold for both.

/** Tracked changes have removed all of its rows. */
export const isTableToGo = (element: CDocumentContentElementBase | null): boolean =>
  element?.IsTable() === true && (element as CTable).Content.every((row) => row.GetReviewType() === reviewtype_Remove);

/** What stands in a row that tracked changes have removed goes with it, even if it has come there later. */
export const isInRowToGo = (element: Pick<Paragraph, 'GetDocumentPositionFromObject'>): boolean =>
  element
    .GetDocumentPositionFromObject()
    .some(({ Class }) => 'Table' in Class && (Class as CTableRow).GetReviewType() === reviewtype_Remove);

/** The paragraph above (-1) or below (1), with nothing between but tables that are to go. */
export function nextTo(paragraph: Paragraph, direction: number): Paragraph | null {
  let element: CDocumentContentElementBase | null = paragraph;
  do element = direction < 0 ? element.Prev : element.Next;
  while (element && isTableToGo(element));
  return element?.IsParagraph() ? (element as Paragraph) : null;
}

const hasOpenEnd = (paragraph: Paragraph): boolean => paragraph.GetReviewType() === reviewtype_Remove;

/** Whether text of it will stay, whichever paragraph that will be in. */
const hasText = (paragraph: Paragraph): boolean =>
  paragraph.CheckRunContent((run) => run.GetReviewType() !== reviewtype_Remove && run.Content.length > 0);

/** Tracked changes have removed all of a paragraph or table. */
export const isBlockToGo = (element: CDocumentContentElementBase): boolean =>
  element.IsParagraph() ? hasOpenEnd(element as Paragraph) && !hasText(element as Paragraph) : isTableToGo(element);

/** The paragraph that a text will be in; those without text before a table will be gone. */
export function endOfJoined(paragraph: Paragraph): Paragraph {
  let end = paragraph;
  for (let next: Paragraph | null = end; next && hasOpenEnd(next); ) {
    next = nextTo(next, 1);
    if (next && (!hasOpenEnd(next) || hasText(next))) end = next;
  }
  return end;
}

/** A paragraph, behind those that will be joined to it. */
export function withJoined(paragraph: Paragraph): Paragraph[] {
  const joined: Paragraph[] = [];
  let before: Paragraph | null = paragraph;
  do {
    joined.push(before);
    before = nextTo(before, -1);
  } while (before && hasOpenEnd(before));
  return joined.reverse();
}
