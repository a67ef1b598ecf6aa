import {
  DRAWING_ARRAY_TYPE_BEFORE,
  DRAWING_ARRAY_TYPE_BEHIND,
  DRAWING_ARRAY_TYPE_INLINE,
  drawing_Inline,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { historyitem_type_ImageShape, historyitem_type_Shape } from '../../common/base/codes/objectTypes.ts';
import { document_compatibility_mode_Word15 } from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ParagraphOptions } from '../document/documentServices.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RevisionSearch } from '../review/reviewServices.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

const watermarkName = 'PowerPlusWaterMarkObject';

/** A cell, as the way out of its table leads through it. */
interface OwningCell {
  readonly Row?: { readonly Table?: { readonly Parent?: CDocumentContentBase | null } };
}

/** What can tell the way to it from the top of the document. */
interface Positioned {
  GetDocumentPositionFromObject(): DocumentPosition;
}

/** The content outside of all table cells. */
function outOfCells(content: CDocumentContentBase | null): CDocumentContentBase | null {
  let at = content;
  while (at?.IsTableCellContent()) {
    const cell = (at as CDocumentContent).Parent as OwningCell | null;
    at = cell?.Row?.Table?.Parent ?? null;
  }
  return at;
}

const shapeOf = (content: CDocumentContentBase | null): CShape | null =>
  content?.IsDrawingShape() ? ((content as CDocumentContent).Parent as unknown as CShape) : null;

/** What a drawing in text tells of itself and of what it stands in. */
export const drawingQueries = methodsOf<ParaDrawing>()({
  Is_Inline(): boolean {
    if (editor?.isPdfEditor?.()) return this.DrawingType === drawing_Inline;
    if (this.Get_ParentTextTransform()) return true;
    return this.DrawingType === drawing_Inline || this.isInlineInWindow();
  },

  /** In the width of a window there is no place behind the text, and beside it only for small drawings. */
  isInlineInWindow(): boolean {
    if (!this.LogicDocument?.isReadMode?.()) return false;
    if (this.Form || this.wrappingType === WRAPPING_TYPE_NONE) return true;
    return this.wrappingType !== WRAPPING_TYPE_TOP_AND_BOTTOM && this.LogicDocument.hasRoomBeside?.(this) === false;
  },

  Get_DrawingType(): number {
    return this.DrawingType;
  },

  /** Text flows around the drawing. */
  Use_TextWrap(): boolean {
    return !this.Is_Inline() && this.wrappingType !== WRAPPING_TYPE_NONE;
  },

  /** The text around it has sent its anchor to another page, and it has stayed. */
  isApart(): boolean {
    const paragraph = this.Get_ParentParagraph();
    if (!paragraph?.Parent?.IsDocument()) return false;
    return paragraph.Pages.some(
      ({ Drawings }, page) => Drawings.includes(this) && paragraph.GetAbsolutePage(page) !== this.PageNum,
    );
  },

  Get_Distance(): { L: number; T: number; R: number; B: number } {
    return { ...this.Distance };
  },

  GetPageNum(): number {
    return this.PageNum;
  },
  /** Headers show their drawings on every page, and boxes take along what is in their text. */
  isSeenOn(page: number): boolean {
    const content = this.PageNum === page ? null : outOfCells(this.GetDocumentContent());
    return !content || content.IsHdrFtr() || content.IsDrawingShape();
  },

  GetParagraph(): Paragraph | null {
    return this.Parent;
  },
  Get_ParentParagraph(): Paragraph | null {
    return this.run?.Paragraph ?? this.Parent;
  },
  Get_Run(): ParaRun | null {
    return this.run;
  },
  GetDocumentContent(): CDocumentContentBase | null {
    return (this.Get_ParentParagraph()?.Parent as CDocumentContentBase | null | undefined) ?? null;
  },

  isTableCellChild(isReturningCell = false): object | boolean | null {
    const content = this.GetDocumentContent();
    const isInCell = content?.IsTableCellContent?.() === true;
    if (!isReturningCell) return isInCell;
    return isInCell ? (content as CDocumentContent).Parent : null;
  },

  /** Newer documents leave no drawing of a cell on the page around the table. */
  IsLayoutInCell(): boolean {
    return this.LayoutInCell || this.isOfNewDocument();
  },
  isOfNewDocument(): boolean {
    const newest = document_compatibility_mode_Word15;
    return (this.LogicDocument?.GetCompatibilityMode() ?? newest) >= newest;
  },
  IsForm(): boolean {
    return this.Form;
  },
  Get_ObjectType(): number | undefined {
    return this.GraphicObj?.getObjectType();
  },
  IsShape(): boolean {
    return this.Get_ObjectType() === historyitem_type_Shape;
  },
  IsPicture(): boolean {
    return this.Get_ObjectType() === historyitem_type_ImageShape;
  },
  IsMathEquation(): boolean {
    return this.ParaMath !== null;
  },
  IsUseInDocument(): boolean {
    const paragraph = this.Get_ParentParagraph();
    return paragraph !== null && this.run?.Content.includes(this) === true && paragraph.IsUseInDocument();
  },

  getXfrmExtX(): number {
    return this.GraphicObj?.spPr?.xfrm?.extX ?? this.GraphicObj?.extX ?? this.Extent.W;
  },
  getXfrmExtY(): number {
    return this.GraphicObj?.spPr?.xfrm?.extY ?? this.GraphicObj?.extY ?? this.Extent.H;
  },
  getXfrmRot(): number {
    return this.GraphicObj?.spPr?.xfrm?.rot ?? 0;
  },

  /** The object itself, or the members of a group. */
  getLeaves(): readonly CGraphicObjectBase[] {
    const { GraphicObj: object } = this;
    if (!object) return [];
    return object.isGroup() ? (object as CGroupShape).getArrGraphicObjects() : [object];
  },
  /** The texts inside the drawing. */
  GetAllDocContents(into: CDocumentContent[] = []): CDocumentContent[] {
    for (const leaf of this.getLeaves()) {
      const content = leaf.getDocContent();
      if (content) into.push(content);
    }
    return into;
  },

  CreateDocumentFontMap(fonts: Record<string, unknown>): void {
    for (const content of this.GetAllDocContents()) content.Document_CreateFontMap(fonts);
    (
      this.GraphicObj as { Document_CreateFontMap?(fonts: Record<string, unknown>): void } | null
    )?.Document_CreateFontMap?.(fonts);
  },
  GetAllFontNames(names: Record<string, unknown>): void {
    for (const content of this.GetAllDocContents()) content.Document_Get_AllFontNames(names);
    (this.GraphicObj as { getAllFonts?(names: Record<string, unknown>): void } | null)?.getAllFonts?.(names);
  },

  GetAllParagraphs(options: ParagraphOptions | undefined, into: Paragraph[] = []): Paragraph[] {
    for (const content of this.GetAllDocContents()) content.GetAllParagraphs(options, into);
    return into;
  },

  /** The next tracked change may lie in the drawing's text. */
  GetRevisionsChangeElement(search: RevisionSearch): void {
    const contents = this.GetAllDocContents();
    for (const content of search.GetDirection() > 0 ? contents : contents.reverse())
      content.GetRevisionsChangeElement(search);
  },

  // What the object asks

  getParentObjects(): ParentObjects {
    const paragraph = this.Get_ParentParagraph();
    const document = this.LogicDocument as {
      Get_Theme?(): ParentObjects['theme'];
      Get_ColorMap?(): ParentObjects['colorMap'];
    } | null;
    // The whole document has one of each. Asked from text to text, boxes in boxes would ask twice as often with each.
    const theme = document?.Get_Theme?.() ?? paragraph?.Get_Theme() ?? null;
    const colorMap = document?.Get_ColorMap?.() ?? paragraph?.Get_ColorMap() ?? null;
    return { theme, slide: null, layout: null, master: null, colorMap };
  },

  /** The text lies in another drawing or in a turned cell, and is turned with that. */
  Get_ParentTextTransform(): CMatrix | null {
    return this.Get_ParentParagraph()?.Get_ParentTextTransform() ?? null;
  },

  /** How much the layout of the document enlarges what stands in its lines. */
  GetScaleCoefficient(): number {
    return this.LogicDocument?.getDrawingScale?.(this) ?? 1;
  },

  /** The same for its frame: a box of text may be narrower and higher, while its letters stay as large. */
  getFrameScale(): { cx: number; cy: number } {
    const scale = this.GetScaleCoefficient();
    return this.LogicDocument?.getTextBoxScale?.(this) ?? { cx: scale, cy: scale };
  },

  /** A shape of its own that people write in. */
  isBoxOfText(): boolean {
    const object = this.GraphicObj;
    if (!object || object.isGroup() || object.spPr?.xfrm?.rot) return false;
    return object.getDocContent()?.IsEmpty() === false;
  },

  getDrawingArrayType(): number {
    if (this.Is_Inline()) return DRAWING_ARRAY_TYPE_INLINE;
    if (!this.behindDoc) return DRAWING_ARRAY_TYPE_BEFORE;
    const isBehind = this.wrappingType === WRAPPING_TYPE_NONE || !this.isOfNewDocument();
    return isBehind ? DRAWING_ARRAY_TYPE_BEHIND : DRAWING_ARRAY_TYPE_BEFORE;
  },

  /** A picture or a shape that stands behind the text of every page. */
  IsWatermark(): boolean {
    const type = this.Get_ObjectType();
    if ((type !== historyitem_type_Shape && type !== historyitem_type_ImageShape) || this.Is_Inline()) return false;
    const content = this.GetDocumentContent();
    if (!content || content.IsDrawingShape() || !outOfCells(content)?.IsHdrFtr() || !this.run) return false;
    if (this.run.GetParentContentControls().some((control) => control.IsBuiltInWatermark())) return true;
    return this.docPr.name?.includes(watermarkName) === true;
  },

  /** The shape in whose text an inline drawing stands. */
  isShapeChild(isReturningShape = false): CShape | boolean | null {
    const shape = this.Is_Inline() ? shapeOf(outOfCells(this.GetDocumentContent())) : null;
    return isReturningShape ? shape : shape !== null;
  },

  /** The paragraph of the document that anchors the shape in whose text the drawing stands, or else its own. */
  checkShapeChildAndGetTopParagraph(given?: Paragraph | null): Paragraph | null {
    const paragraph = given ?? this.Get_ParentParagraph();
    const shape = shapeOf(outOfCells((paragraph?.Parent as CDocumentContentBase | null | undefined) ?? null));
    if (!shape) return paragraph;
    const top: CGraphicObjectBase = shape.group?.getMainGroup() ?? shape;
    const holder = top.parent as ParaDrawing | null;
    return holder?.Get_ParentParagraph?.() ?? paragraph;
  },

  GetDocumentPositionFromObject(): DocumentPosition {
    const paragraph = this.Get_ParentParagraph();
    const place = this.LogicDocument ? paragraph?.GetPosByDrawing(this.Id) : null;
    const run = place ? this.runAt(paragraph!, place) : null;
    if (!run || !place) return [];
    const position = (run as Partial<Positioned>).GetDocumentPositionFromObject?.() ?? [];
    if (!position.length) return [];
    return [...position, { Class: run, Position: place.Get(place.GetDepth()) }];
  },

  /** The run in which a place of the paragraph lies. */
  runAt(paragraph: Paragraph, place: CParagraphContentPos): ParaRun | null {
    const item = paragraph.GetClassesByPos(place).at(-1);
    return item?.IsRun() ? (item as ParaRun) : null;
  },

  isPointInObject(x: number, y: number, page: number): boolean {
    const object = this.GraphicObj as (CGraphicObjectBase & { hitToTextRect?(x: number, y: number): boolean }) | null;
    if (this.pageIndex !== page || !object) return false;
    return object.hit(x, y) || object.hitToTextRect?.(x, y) === true;
  },
});
