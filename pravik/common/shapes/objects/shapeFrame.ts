import { nTWTNone, text_fit_Auto } from '../../base/codes/binary/presentationBinary.ts';
import { methodsOf } from '../../base/methods.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { TextRect } from '../geometry/Geometry.ts';
import { warpOf } from '../wordart/shapeWordArt.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CShape } from './CShape.ts';
import { type DrawingFrame, scaleFrame } from './objectFrame.ts';
import { titles } from './text/textStyles.ts';

const near = 0.001;

interface PageOfSection {
  GetContentFrameWidth(): number;
  GetContentFrameHeight(): number;
}

/** The frame of a shape, which can follow the text in it. */
export const shapeFrame = methodsOf<CShape>()({
  isTextBox(): boolean {
    return (
      this.isLocked('txBox') ||
      (this.spPr?.geometry?.preset === 'rect' && this.getCNvProps()?.name?.startsWith('Text Box') === true)
    );
  },

  isForm(): boolean {
    return getParaDrawing(this)?.IsForm() ?? false;
  },

  /** Whether the shape is as large as its text needs. */
  checkAutofit(): boolean {
    if (!this.bWordShape || !this.textBoxContent || this.linked?.goesOnBehind(this)) return false;
    const bodyPr = this.getBodyPr();
    if (bodyPr.textFit?.type === text_fit_Auto) return true;
    // Letters that are bent fill the shape, however large it is.
    return bodyPr.wrap === nTWTNone && !warpOf(bodyPr);
  },

  getFrame(): DrawingFrame {
    const frame = CGraphicObjectBase.prototype.getFrame.call(this);
    if (this.isPlaceholder() && !this.getOwnXfrm()?.isNotNull()) return { ...frame, ...this.usualPlace() };
    if (!this.checkAutofit()) return frame;
    // Lines that are not broken give the shape its size as long as there are any.
    const isEmpty = this.getBodyPr().textFit?.type !== text_fit_Auto && this.textBoxContent?.IsEmpty();
    return isEmpty ? frame : this.frameAroundText(frame);
  },

  /** Where the text of a placeholder is looked for when nothing says where it stands: a title above the rest. */
  usualPlace(): Partial<DrawingFrame> {
    const { presentation } = (this.parent ?? {}) as { presentation?: { Width: number; Height: number } | null };
    if (!presentation) return {};
    const { Width, Height } = presentation;
    const [top, height] = titles.includes(this.getPlaceholderType()) ? [0.05, 0.18] : [0.26, 0.64];
    return { x: 0.07 * Width, y: top * Height, extX: 0.86 * Width, extY: height * Height };
  },

  getFullFlip(): { flipH: boolean; flipV: boolean } {
    const { localTransform, extX, extY } = this;
    const turnBack = localTransform.CreateDublicate();
    global_MatrixTransformer.RotateRadAppend(turnBack, this.getFullRotate());
    return {
      flipH: turnBack.TransformPointX(0, 0) > turnBack.TransformPointX(extX, 0),
      flipV: turnBack.TransformPointY(extX, 0) > turnBack.TransformPointY(extX, extY),
    };
  },

  /** Where text may stand, in the frame. */
  getTextRect(): TextRect<number> {
    const { txXfrm, spPr } = this;
    const xfrm = spPr?.xfrm;
    if (txXfrm && xfrm) {
      const scale = this.getScaleCoefficient();
      const [w, h] = [txXfrm.extX!, txXfrm.extY!];
      // The place of the text is told beside that of the shape, which is turned and mirrored around its own middle.
      const dx = txXfrm.offX! + w / 2 - xfrm.offX! - xfrm.extX! / 2;
      const dy = txXfrm.offY! + h / 2 - xfrm.offY! - xfrm.extY! / 2;
      const [sin, cos] = [Math.sin(xfrm.rot ?? 0), Math.cos(xfrm.rot ?? 0)];
      const x = (xfrm.flipH ? -1 : 1) * (dx * cos + dy * sin) + xfrm.extX! / 2;
      const y = (xfrm.flipV ? -1 : 1) * (dy * cos - dx * sin) + xfrm.extY! / 2;
      return { l: (x - w / 2) * scale, t: (y - h / 2) * scale, r: (x + w / 2) * scale, b: (y + h / 2) * scale };
    }
    const geometry = this.getGeometry();
    return geometry ? { ...geometry.rect } : { l: 0, t: 0, r: this.extX, b: this.extY };
  },

  /** The frame of a form, in the space of its text. */
  getFormRelRect(isUsePaddings = false): { X: number; Y: number; W: number; H: number; Page: number } {
    const padding = isUsePaddings ? this.getFormHorPadding() : 0;
    const rect = {
      X: padding,
      Y: 0,
      W: this.extX - 2 * padding,
      H: this.extY,
      Page: getParaDrawing(this)?.PageNum ?? 0,
    };
    const { transform, invertTransformText } = this;
    if (!invertTransformText) return rect;
    const corners = [rect.X, rect.X + rect.W].flatMap((x) =>
      [rect.Y, rect.H].map((y) => [transform.TransformPointX(x, y), transform.TransformPointY(x, y)] as const),
    );
    rect.X = Math.min(...corners.map(([x, y]) => invertTransformText.TransformPointX(x, y)));
    rect.Y = Math.min(...corners.map(([x, y]) => invertTransformText.TransformPointY(x, y)));
    return rect;
  },

  changeSize(kw: number, kh: number): void {
    CGraphicObjectBase.prototype.changeSize.call(this, kw, kh);
    if (this.txXfrm?.isNotNull()) scaleFrame(this.txXfrm, kw, kh);
  },

  /** Whether the shape must be sized again for the page of a section. */
  CheckNeedRecalcAutoFit(section: PageOfSection | null): boolean {
    const holder = getParaDrawing(this);
    const isRelative = Boolean(holder?.SizeRelH || holder?.SizeRelV);
    if (!this.checkAutofit() && !isRelative) return false;
    const known = this.m_oSectPr;
    if (!section && !known) return false;
    const differs = (one: number, other: number): boolean => Math.abs(one - other) > near;
    const isSame =
      section !== null &&
      known !== null &&
      !differs(section.GetContentFrameWidth(), known.GetContentFrameWidth()) &&
      !differs(section.GetContentFrameHeight(), known.GetContentFrameHeight());
    if (isSame) return false;
    this.recalcBounds();
    this.recalcText();
    this.recalcGeometry();
    if (isRelative && section) this.recalcTransform();
    return true;
  },
});
