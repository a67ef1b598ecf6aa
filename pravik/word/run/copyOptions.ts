import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** What copies of paragraph content take along. */
export interface CopyOptions {
  /** All comes along, with its tracked changes. Without it, what they have removed stays behind, and the rest counts as accepted. */
  CopyReviewPr?: boolean;
  /** What tracked changes have removed comes along as text like any other. */
  WithRemoved?: boolean;
  /** Items of lists know their numbers, which they have only among the others. */
  WithNumbers?: boolean;
  /** The paragraph that the copy goes to. */
  Paragraph?: Paragraph | null;
  SkipFootnoteReference?: boolean;
  SkipComments?: boolean;
  SkipAnchors?: boolean;
  SkipBookmarks?: boolean;
  SkipPageBreak?: boolean;
  SkipColumnBreak?: boolean;
  /** What a field shows is copied, without the field. */
  SkipComplexFields?: boolean;
  SkipFldSimple?: boolean;
  bSaveCustomReferenceMarks?: boolean;
  /** The formatting that the copy of a run starts from. */
  TextPr?: CTextPr;
}

/** Whether copies go without what tracked changes have removed. */
export const leavesRemoved = (options?: CopyOptions): boolean => !options?.CopyReviewPr && !options?.WithRemoved;
