import { g_oIdCounter } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { contentAnnotations } from '../annotations/contentAnnotations.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type {
  BlockContainer,
  ContentFrame,
  FloatLayer,
  LogicDocument,
  StyleSource,
  TopContent,
} from '../document/documentServices.ts';
import { docpostype_Content, selectionflag_Common } from '../document/elementTypes.ts';
import type { TextPage } from '../document/layout/DocumentPage.ts';
import { contentFields } from '../fields/contentFields.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { BlockChangeClass } from './blockChanges.ts';
import { contentCursor } from './contentCursor.ts';
import { contentDrawings } from './contentDrawings.ts';
import { contentEditing } from './contentEditing.ts';
import { contentElements } from './contentElements.ts';
import { contentFormatting } from './contentFormatting.ts';
import { contentInfo } from './contentInfo.ts';
import { contentLabels } from './contentLabels.ts';
import { contentLinks } from './contentLinks.ts';
import { contentQueries } from './contentQueries.ts';
import { contentReview } from './contentReview.ts';
import { contentSelection } from './contentSelection.ts';
import { contentTables } from './contentTables.ts';
import { contentTransfer } from './contentTransfer.ts';
import { sectionMarkLayout } from './sectionMarkLayout.ts';

const groups = [
  contentElements,
  contentQueries,
  contentCursor,
  contentSelection,
  contentLabels,
  contentEditing,
  contentFormatting,
  contentReview,
  contentLinks,
  contentTransfer,
  contentInfo,
  contentDrawings,
  contentTables,
  contentAnnotations,
  contentFields,
  sectionMarkLayout,
] as const;

export interface CDocumentContentBase extends MethodsIn<typeof groups> {
  Refresh_RecalcData2(index: number, page: number): void;
  GetAbsoluteColumn(page: number): number;
  GetAbsolutePage(page: number): number;
  /** The way from the topmost content down to this one. */
  GetDocumentPositionFromObject(): DocumentPosition;
  CheckRange(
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
  ): WrapObstacle[];
  /** Where the text stands on a page of the content. */
  Get_PageFields(page: number, isHdrFtr?: boolean, sectPr?: SectPr | null): ContentFrame;
  /** The page itself, or the cell, with its margins. */
  Get_PageLimits(page: number): ContentFrame;
  /** The objects that float in the text of the document. */
  getFloatLayer(): FloatLayer | null;
}

/** A flow of paragraphs, tables and content controls: the document itself, or the text of a cell, a header, a note, a shape. */
export abstract class CDocumentContentBase implements BlockContainer {
  Id: string = g_oIdCounter.Get_NewId();
  Content: CDocumentContentElementBase[] = [];
  Pages: TextPage[] = [];
  LogicDocument: LogicDocument | null = null;
  /** The content belongs to slides, charts or sheets. */
  bPresentation = false;
  CurPos = { X: 0, Y: 0, ContentPos: 0, RealX: 0, RealY: 0, Type: docpostype_Content, TableMove: -1 };
  Selection = {
    Start: false,
    Use: false,
    StartPos: 0,
    EndPos: 0,
    Flag: selectionflag_Common,
    Data: null as object | null,
  };
  ApplyToAll = false;
  Recalculated = false;

  /** The records of what is added to this kind of content and removed from it. */
  abstract readonly AddChange: BlockChangeClass;
  abstract readonly RemoveChange: BlockChangeClass;

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.LogicDocument;
  }
  IsRecalculated(): boolean {
    return this.Recalculated;
  }
  SetIsRecalculated(isRecalculated: boolean): void {
    this.Recalculated = isRecalculated;
  }

  /** The text of the document itself, with that of the content controls in it. */
  isDocumentFlow(): boolean {
    return this.IsDocument() || this.GetParent()?.isInDocumentFlow?.() === true;
  }

  /** Whether the flow may end with an element: behind a table, the cursor needs a paragraph. */
  abstract canEndWith(element: CDocumentContentElementBase): boolean;

  abstract GetTopDocumentContent(): TopContent | null;
  abstract Get_Theme(): CTheme | null;
  abstract Get_ColorMap(): ClrMap | null;
  abstract Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null;
  abstract Get_TableStyleForPara(): { TextPr?: CTextPr } | null;
  abstract Get_ShapeStyleForPara(): unknown;
  abstract Get_TextBackGroundColor(): CDocumentColor | undefined;
  abstract IsTableCellContent(): boolean;
  abstract IsLastTableCellInRow(isSelection: boolean): boolean;
  abstract IsHdrFtr(): boolean;
  abstract IsDocument(): boolean;
  abstract IsDrawingShape(): boolean;
  abstract IsBlockLevelSdtContent(): boolean;
}
addMethods(CDocumentContentBase, groups);
