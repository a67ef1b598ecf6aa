import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { ContentFrame, LogicDocument, PagePoint, StyleSource, TopContent } from '../document/documentServices.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { SectPr } from '../sections/SectPr.ts';

/**
 * What a content asks of the cell, header, note, control or shape that owns it. An owner answers what it is: what it
 * leaves out is "no" or "nothing".
 */
export interface ContentOwner {
  Get_Id?(): string;
  GetLogicDocument?(): LogicDocument | null;
  GetDocumentPositionFromObject?(): DocumentPosition;
  GetAbsolutePage(page: number): number;
  GetAbsoluteColumn?(page: number): number;
  GetAbsoluteSection?(page: number): number;
  /** The content that the owner itself lies in; without one this content is the topmost. */
  GetTopDocumentContent?(): TopContent | null;
  Get_Theme?(): CTheme | null;
  Get_ColorMap?(): ClrMap | null;
  Get_Styles?(level?: number): { styles: StyleSource; lastId: string | null } | null;
  Get_TableStyleForPara?(): { TextPr?: CTextPr } | null;
  Get_ShapeStyleForPara?(): unknown;
  Get_TextBackGroundColor?(): CDocumentColor | undefined;
  Get_ParentTextTransform?(place?: PagePoint | number): CMatrix | null;
  /** The shape of a form. */
  isForm?(): boolean;
  IsCell?(): boolean;
  /** The margins of a cell. */
  GetMargins?(): Record<'Left' | 'Right' | 'Top' | 'Bottom', { W: number }>;
  endOfExactText?(): number;
  IsLastTableCellInRow?(isSelection: boolean): boolean;
  IsTableFirstRowOnNewPage?(): boolean;
  IsHdrFtr?(): boolean;
  getHdrFtrType?(): 'header' | 'footer' | null;
  /** A note, of either kind. */
  IsFootnote?(): boolean;
  IsEndnote?(): boolean;
  IsBlockLevelSdt?(): boolean;
  /** Whether nothing stands before it on a page of its own. */
  isFirstOnPage?(page: number): boolean;
  isInDocumentFlow?(): boolean;
  IsShape?(): boolean;
  IsInFixedForm?(): boolean;
  hasUprightLetters?(): boolean;
  IsUseInDocument?(id: string): boolean;
  /** The frame of a later page of the content. */
  Get_PageContentFrame?(page: number, sectPr?: SectPr | null): ContentFrame;
  CheckRange?(...line: LineQuestion): WrapObstacle[];
  GetPrevElementEndInfo?(): CParagraphWholeEndInfo | null;
  GetPrevParagraphForLineNumbers?(isBefore: boolean, isNewSection: boolean): Paragraph | null;
  /** The text must be laid out again from a page of it on. */
  Refresh_RecalcData2?(index: number, page: number): void;
  /** The content has the cursor now. */
  Set_CurrentElement?(isUpdateStates: boolean, absolutePage: number, content: object): void;
  IsThisElementCurrent?(content: object): boolean;
  /** Takes a content that was read for it. */
  SetDocumentContent?(content: object): void;
}

/** A line's band, the band with its spacing, the edges of the text, the page; then two flags. */
export type LineQuestion = [
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  lineY0: number,
  lineY1: number,
  xLeft: number,
  xRight: number,
  page: number,
  isInner: boolean,
  isMathWrap?: boolean,
];
