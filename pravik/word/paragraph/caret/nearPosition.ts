import type { CMatrix } from '../../../common/graphics/CMatrix.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphContentPos } from './CParagraphContentPos.ts';
import type { CaretRecord } from './paragraphCaret.ts';

/** The place in the text that a point leads to. */
export interface NearPosition {
  readonly Paragraph: Paragraph;
  ContentPos: CParagraphContentPos;
}

export interface NearestPos extends NearPosition, CaretRecord {
  /** What the search found, before the place was corrected. */
  readonly SearchPos: CParagraphContentPos;
  readonly transform: CMatrix | null;
}
