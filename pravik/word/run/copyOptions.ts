import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTextPr } from '../properties/text/CTextPr.ts';

/** What copies of paragraph content take along. */
export interface CopyOptions {
  /** Tracked changes come too. */
  CopyReviewPr?: boolean;
  /** What tracked changes have removed stays behind. */
  SkipRemoved?: boolean;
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
