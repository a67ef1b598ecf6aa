import { CDocumentContent } from '../../../../word/content/CDocumentContent.ts';
import { nHOTClip, nVOTClip, VERTICAL_ANCHOR_TYPE_CENTER } from '../../../base/codes/binary/presentationBinary.ts';
import {
  phType_body,
  phType_chart,
  phType_ctrTitle,
  phType_dgm,
  phType_dt,
  phType_ftr,
  phType_hdr,
  phType_media,
  phType_pic,
  phType_sldImg,
  phType_sldNum,
  phType_subTitle,
  phType_tbl,
  phType_title,
} from '../../../base/codes/placeholders.ts';
import { align_Center, reviewtype_Common } from '../../../base/codes/textFormatting.ts';
import { g_image_loader } from '../../../base/globals.ts';
import { methodsOf } from '../../../base/methods.ts';
import { isRealNumber } from '../../../format/base/comparison.ts';
import { CBlipFill } from '../../../format/fills/CBlipFill.ts';
import type { CUniFill } from '../../../format/fills/CUniFill.ts';
import { CreateBlipFillUniFillFromUrl } from '../../../format/fills/createFill.ts';
import { getParaDrawing } from '../../../format/shape/getParaDrawing.ts';
import { CBodyPr } from '../../../format/text/CBodyPr.ts';
import { CTextFit } from '../../../format/text/CTextFit.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import type { CShape } from '../CShape.ts';
import type { CSignatureLine, SignatureRequest } from '../CSignatureLine.ts';
import { CTextBody } from './CTextBody.ts';
import { endlessHeight } from './shapeTextLayout.ts';
import { type DrawingTextStyles, dropCompiledPr, textStylesOf } from './textStyles.ts';

/** The room that a form leaves beside its text, in millimetres. */
export const formPadding = 0.7;

/** The distances of a text from the edges of its shape. */
export interface ShapePaddings {
  Left: number;
  Top: number;
  Right: number;
  Bottom: number;
}

const written = [
  phType_title,
  phType_ctrTitle,
  phType_body,
  phType_subTitle,
  phType_dt,
  phType_ftr,
  phType_hdr,
  phType_sldNum,
  phType_dgm,
  phType_sldImg,
  phType_pic,
  phType_tbl,
] as const;

/** The text of a shape and how it stands. */
export const shapeText = methodsOf<CShape>()({
  getDocContent(): CDocumentContent | null {
    return this.txBody?.content ?? this.textBoxContent;
  },

  /** The text that is seen in the shape, which may be that of another one. */
  getShownText(): CDocumentContent | null {
    return this.linked?.text ?? this.getDocContent();
  },

  canEditText(): boolean {
    if (!this.canHoldText() || this.isLocked('noTextEdit') || getParaDrawing(this)?.isFrameOfClosedForm()) return false;
    return this.getKeeper()?.canEditTextOf(this) ?? true;
  },

  createTextBody(): CTextBody {
    const body = new CTextBody();
    body.setParent(this);
    const bodyPr = new CBodyPr();
    if (this.worksheet) Object.assign(bodyPr, { vertOverflow: nVOTClip, horzOverflow: nHOTClip });
    body.setBodyPr(bodyPr);
    this.setTxBody(body);
    return body;
  },

  createTextBodyOnEdit(): CTextBody {
    return this.createTextBody();
  },

  createTextBoxContent(): void {
    const bodyPr = new CBodyPr();
    bodyPr.anchor = VERTICAL_ANCHOR_TYPE_CENTER;
    this.setBodyPr(bodyPr);
    const content = new CDocumentContent(this, 0, 0, 0, endlessHeight, false, false);
    for (const paragraph of content.GetAllParagraphs()) {
      paragraph.Pr.Jc = align_Center;
      // The text begins with its last mark, which nobody has added.
      const mark = paragraph.GetParaEndRun();
      if (mark?.GetReviewType()) mark.SetReviewTypeWithInfo(reviewtype_Common);
    }
    this.setTextBoxContent(content);
  },

  /** Makes a text to work on, where the shape may have one. */
  needText(): void {
    if (this.getShownText() || !this.canEditText()) return;
    if (this.bWordShape) this.createTextBoxContent();
    else this.createTextBodyOnEdit();
  },

  /** How the text stands, with everything that is inherited: the caller's own record. */
  getBodyPr(): CBodyPr {
    return ExecuteNoHistory(
      () => {
        const compiled = new CBodyPr();
        compiled.setDefault();
        if (this.bWordShape) compiled.merge(this.bodyPr);
        else if (this.txBody) compiled.merge(this.txBody.getCompiledBodyPr());
        const scale = this.getScaleCoefficient();
        for (const inset of ['lIns', 'tIns', 'rIns', 'bIns'] as const) compiled[inset] = (compiled[inset] ?? 0) * scale;
        return compiled;
      },
      this,
      [],
    );
  },

  getPaddings(): ShapePaddings | null {
    const bodyPr = this.bWordShape ? this.textBoxContent && this.bodyPr : this.txBody?.getCompiledBodyPr();
    if (!bodyPr) return null;
    const { lIns, tIns, rIns, bIns } = bodyPr;
    return { Left: lIns ?? 2.54, Top: tIns ?? 1.27, Right: rIns ?? 2.54, Bottom: bIns ?? 1.27 };
  },

  /** Changes the body properties: all of them become the shape's own. */
  changeBodyPr(change: (bodyPr: CBodyPr) => void): void {
    const bodyPr = this.getBodyPr();
    const scale = this.getScaleCoefficient();
    // What is stored is not scaled.
    for (const inset of ['lIns', 'tIns', 'rIns', 'bIns'] as const) bodyPr[inset] = (bodyPr[inset] ?? 0) / scale;
    change(bodyPr);
    if (this.getKeeper()?.changeMemberBody(this, bodyPr)) return;
    if (this.bWordShape) this.setBodyPr(bodyPr);
    else this.txBody?.setBodyPr(bodyPr);
  },

  setVerticalAlign(align: number): void {
    this.needText();
    this.changeBodyPr((bodyPr) => {
      bodyPr.anchor = align;
    });
  },

  setVert(vert: number): void {
    this.needText();
    this.changeBodyPr((bodyPr) => {
      bodyPr.vert = vert;
    });
    this.checkExtentsByDocContent();
  },

  /** Diagrams find the sizes of their letters themselves. */
  setTextFitType(type: number): void {
    if (!isRealNumber(type) || this.getKeeper()?.isSmartArtObject()) return;
    this.changeBodyPr((bodyPr) => {
      bodyPr.textFit = new CTextFit(type);
    });
    this.checkExtentsByDocContent(true, true);
  },

  setPaddings(paddings?: Partial<ShapePaddings> | null): void {
    if (!paddings) return;
    const { Left, Top, Right, Bottom } = paddings;
    this.changeBodyPr((bodyPr) => {
      if (isRealNumber(Left)) bodyPr.lIns = Left;
      if (isRealNumber(Top)) bodyPr.tIns = Top;
      if (isRealNumber(Right)) bodyPr.rIns = Right;
      if (isRealNumber(Bottom)) bodyPr.bIns = Bottom;
    });
  },

  /** What is null stays as it is. Diagrams lay their texts out without columns. */
  setTextColumns(count: number | null, space: number | null): void {
    if (this.getKeeper()?.isSmartArtObject()) return;
    this.needText();
    this.changeBodyPr((bodyPr) => {
      if (count !== null) bodyPr.numCol = count;
      if (space !== null) bodyPr.spcCol = space;
    });
  },

  /** Text keeps away from the sides of its frame; cells, signs and pictures fill it. */
  getFormHorPadding(): number {
    const form = getParaDrawing(this)?.GetInnerForm();
    return form?.fillsFrame() ? 0 : formPadding;
  },

  setSignature(line: CSignatureLine | null): void {
    this.setSignatureLine(line);
  },

  /** Asks for the signature in other words, and shows that. */
  setSignaturePr(request: SignatureRequest, address: string): void {
    const line = this.signatureLine?.copy();
    if (!line) return;
    line.setProperties(request);
    this.setSignatureLine(line);
    this.spPr?.setFill(CreateBlipFillUniFillFromUrl(address));
  },

  /** Whether a point of the page lies in the selected part of the text. */
  selectionCheck(x: number, y: number, _page: number, nearPos?: object | null): boolean {
    const content = this.getDocContent() as
      | (CDocumentContent & {
          CheckPosInSelection?(x: number, y: number, page: number, nearPos?: object | null): boolean;
        })
      | null;
    if (!content?.CheckPosInSelection) return false;
    if (nearPos) return content.CheckPosInSelection(x, y, 0, nearPos);
    const { invertTransformText: inverse } = this;
    if (!inverse || !this.hitInTextRect(x, y)) return false;
    return content.CheckPosInSelection(inverse.TransformPointX(x, y), inverse.TransformPointY(x, y), 0, nearPos);
  },

  /** Shows the rulers the room of the text, upright around its middle. */
  documentUpdateRulersState(): void {
    const view = this.getDrawingDocument() as { Set_RulerState_Paragraph?(frame: object): void } | null;
    const { l, t, r, b } = this.getTextRectBoundsWithInsets();
    const { transform } = this;
    const middle = (at: 'TransformPointX' | 'TransformPointY'): number =>
      (transform[at](l, t) + transform[at](r, b)) / 2;
    const [x, y] = [middle('TransformPointX'), middle('TransformPointY')];
    const [w, h] = [(r - l) / 2, (b - t) / 2];
    view?.Set_RulerState_Paragraph?.({ L: x - w, T: y - h, R: x + w, B: y + h });
  },

  getFirstFontSize(): number | undefined {
    let size: number | undefined;
    this.txBody?.content.CheckRunContent((run) => {
      size = run.Get_CompiledPr(false).FontSize || undefined;
      return size !== undefined;
    });
    if (size !== undefined) return size;
    const paragraphs = this.txBody?.content.GetAllParagraphs({ All: true }) ?? [];
    return paragraphs.find(({ TextPr }) => TextPr.Value.FontSize)?.TextPr.Value.FontSize;
  },

  Recalc_AllParagraphs_CompiledPr(): void {
    dropCompiledPr(this.getDocContent());
  },

  // Styles of the text

  recalcTextStyles(): void {
    this.recalcInfo.recalculateTextStyles.fill(true);
  },

  compileTextStyles(level: number): DrawingTextStyles {
    return textStylesOf(this, level);
  },

  getStyles(level?: number): DrawingTextStyles {
    return this.compileTextStyles(level ?? 0);
  },

  // Placeholders

  /** Whether a placeholder still shows its prompt; undefined for kinds that have none. */
  isEmptyPlaceholder(): boolean | undefined {
    if (this.getKeeper()?.promptOf(this)) return this.txBody?.content.IsEmpty() ?? true;
    if (this.isActiveBlipFillPlaceholder()) return true;
    if (!this.isPlaceholder()) return false;
    const type = this.getPlaceholderType();
    if (type === phType_chart || type === phType_media) return true;
    if (type !== null && !(written as readonly number[]).includes(type)) return undefined;
    return this.txBody?.content.IsEmpty() ?? true;
  },

  /** Adds the addresses of the pictures that the shape shows. */
  getAllImages(images: Record<string, boolean>): void {
    const fill = this.spPr?.Fill?.fill;
    if (fill instanceof CBlipFill && typeof fill.RasterImageId === 'string')
      images[g_image_loader.getFullImageSrc2(fill.RasterImageId)] = true;
    for (const paragraph of this.getDocContent()?.GetAllParagraphs({ All: true }) ?? []) {
      const bullet = paragraph.Pr.Bullet as { bulletType?: { Blip?: { blip?: CUniFill } } } | undefined;
      const picture = bullet?.bulletType?.Blip?.blip?.checkRasterImageId();
      if (picture) images[g_image_loader.getFullImageSrc2(picture)] = true;
    }
  },
});
