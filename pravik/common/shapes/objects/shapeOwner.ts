import type {
  ContentFrame,
  LogicDocument,
  PagePoint,
  StyleSource,
  TopContent,
} from '../../../word/document/documentServices.ts';
import type { DocumentPosition } from '../../../word/sections/CompareDocumentPositions.ts';
import { nVertTTeaVert, nVertTTmongolianVert } from '../../base/codes/binary/presentationBinary.ts';
import { editor, History } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { getParaDrawing, isInDocument } from '../../format/shape/getParaDrawing.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CDocumentColor } from '../../formatting/CDocumentColor.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CShape } from './CShape.ts';

/** What the text in a shape asks of it. */
export const shapeOwner = methodsOf<CShape>()({
  GetLogicDocument(): LogicDocument | null {
    const holder = getParaDrawing(this);
    if (holder?.LogicDocument) return holder.LogicDocument;
    return this.bWordShape ? ((editor?.WordControl?.m_oLogicDocument ?? null) as LogicDocument | null) : null;
  },

  /** The text stands on the page of the shape, or on those of the boxes that it runs through. */
  GetAbsolutePage(page: number): number {
    const shape = this.linked?.boxOf(page - (this.textBoxContent?.StartPage ?? 0)) ?? this;
    return getParaDrawing(shape)?.PageNum ?? shape.pageIndex;
  },

  /** The frame of a page in another box. */
  Get_PageContentFrame(page: number): ContentFrame {
    const { X, Y, XLimit, YLimit } = this.getDocContent()!;
    return this.linked?.frameOf(page) ?? { X, Y, XLimit, YLimit };
  },

  GetTopDocumentContent(): TopContent | null {
    return getParaDrawing(this)?.GetDocumentContent()?.GetTopDocumentContent() ?? this.getDocContent();
  },

  GetDocumentPositionFromObject(): DocumentPosition {
    return getParaDrawing(this)?.GetDocumentPositionFromObject() ?? [];
  },

  Get_Theme(): CTheme | null {
    return this.getParentObjects().theme;
  },

  Get_ColorMap(): ClrMap | null {
    const { colorMap, slide, layout, master } = this.getParentObjects();
    return colorMap ?? slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? null;
  },

  /** From the text to the page. Boxes of one text may be turned differently: the place tells which one is meant. */
  Get_ParentTextTransform(place: PagePoint | number = 0): CMatrix {
    const { linked, transformText } = this;
    // Drawings in the text may ask before their boxes are laid out.
    if (!linked?.boxOf(0)) return transformText;
    return linked.transformOf(typeof place === 'number' ? place : linked.pageAt(place));
  },

  /** The style gives the text its colour. */
  Get_ShapeStyleForPara(): CShapeStyle | null {
    return this.getCompiledStyle();
  },

  /** Automatic text is light on a dark shape. */
  Get_TextBackGroundColor(): CDocumentColor | undefined {
    return this.brush?.Get_TextBackGroundColor() as CDocumentColor | undefined;
  },

  IsShape(): boolean {
    return true;
  },

  /** Its lines are vertical, and the letters of East Asia stand upright in them. */
  hasUprightLetters(): boolean {
    const { vert } = this.getBodyPr();
    return vert === nVertTTeaVert || vert === nVertTTmongolianVert;
  },

  IsHdrFtr(): boolean {
    return getParaDrawing(this)?.GetDocumentContent()?.IsHdrFtr() ?? false;
  },

  IsInFixedForm(): boolean {
    return this.isForm();
  },

  IsUseInDocument(): boolean {
    return isInDocument(this);
  },

  /** A change inside the text. */
  Refresh_RecalcData2(_index = 0, page = 0): void {
    this.recalcText();
    // Where nothing can be done again, the change is a new one.
    const isNew = !History.Can_Redo?.() && History.IsTakenBack?.(this.changedSince);
    if (!this.bCheckAutoFitFlag || isNew) this.changedSince = History.GetStep?.() ?? null;
    this.bCheckAutoFitFlag = true;
    if (this.checkAutofit()) {
      this.recalcTransform();
      this.recalcGeometry();
    }
    this.addToRecalculate();
    this.getKeeper()?.handleMemberText(this);
    getParaDrawing(this)?.refreshText(page);
    this.parent?.addToRecalculate?.();
  },

  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null {
    return this.bWordShape ? null : this.compileTextStyles(level ?? 0);
  },
});
