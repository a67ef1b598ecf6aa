import { fieldtype_PAGE } from '../../common/base/codes/fieldTypes.ts';
import { para_FieldChar, para_PageCount, para_PageNum } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

export const showsPageCount = (element: CRunElementBase): boolean =>
  element.Type === para_PageCount || (element.IsFieldChar() && (element as ParaFieldChar).showsPageCount());

const followsPage = (element: CRunElementBase): boolean =>
  element.Type === para_PageNum || element.Type === para_PageCount || element.Type === para_FieldChar;

/** Whether a text in a header or footer differs from page to page. */
export const HdrFtrFieldChecker = {
  check: (content: Pick<CDocumentContent, 'CheckRunContent'>): boolean =>
    content.CheckRunContent((run) => run.Content.some(followsPage)),
};

/** Whether a layout holds for one page alone: for what it says, or for objects that have a place on the page. */
export const isPageDependent = (content: CDocumentContent): boolean =>
  content.Content.some((element) => !element.IsInline()) ||
  content.CheckRunContent((run) => run.Content.some((element) => followsPage(element) || element.IsDrawing()));

/** Whether a paragraph says the number of its page, and nothing else. */
export function isPageNumber(paragraph: Paragraph): boolean {
  const field = paragraph.GetAllFields().find((one) => one.GetInstruction()?.GetType() === fieldtype_PAGE);
  const isNumbered = field || paragraph.CheckRunContent((run) => run.Content.some(({ Type }) => Type === para_PageNum));
  if (!isNumbered || paragraph.GetAllDrawingObjects().length > 0) return false;
  // Some numbers are letters.
  const number = (field?.GetSeparateChar() ?? field?.GetEndChar())?.getShownText() ?? '';
  return /^[\s\d]*$/.test(paragraph.GetText({ ParaSeparator: '' }).replace(number, ''));
}
