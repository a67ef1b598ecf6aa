import type { LogicDocument } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTextPr } from '../properties/CTextPr.ts';
import type { ParaRun } from './ParaRun.ts';

/** What copies of paragraph content take along. */
export interface CopyOptions {
  /** Tracked changes come too. */
  CopyReviewPr?: boolean;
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
  /** Hears of every run that is copied for a comparison of documents. */
  Comparison?: {
    checkCopyParaRun(copy: ParaRun, source: ParaRun): void;
    /** The style of the target that stands for one of the source. */
    copyStyleById?(styleId: string | null): string | null;
    checkReviewInfoOfCopiedElements?(copy: object, source: object): void;
    /** The document that the copies go to. */
    readonly originalDocument?: LogicDocument;
    /** The number that the copy of a mark gets in place of the mark's own. */
    readonly bookmarkManager?: { getId(mark: object): unknown; addToLink(copyId: string, bookmarkId: number): void };
  };
}
