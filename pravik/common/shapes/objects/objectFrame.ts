import { c_oKweSizeRelFromH, c_oKweSizeRelFromV } from '../../base/codes/binary/documentDrawings.ts';
import { nTWTNone, nTWTSquare, text_fit_Auto, text_fit_No } from '../../base/codes/binary/presentationBinary.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CShape } from './CShape.ts';

/** A frame in the space of what holds the drawing. */
export interface DrawingFrame {
  x: number;
  y: number;
  extX: number;
  extY: number;
  rot: number;
  flipH: boolean;
  flipV: boolean;
}

/** A share of a part of the page. */
export interface RelativeSize {
  RelativeFrom: number;
  Percent: number;
}

/** What the user sets in a panel. */
interface SizeProperties {
  Width?: number | null;
  Height?: number | null;
  SizeRelH?: RelativeSize | null;
  SizeRelV?: RelativeSize | null;
}

/** The size of what says none. */
const unknownSize = 5;

/** From a frame, before it is turned and flipped, to the space that it lies in. */
export function frameMatrix({ x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): CMatrix {
  const matrix = new CMatrix();
  global_MatrixTransformer.TranslateAppend(matrix, -extX / 2, -extY / 2);
  if (flipH || flipV) global_MatrixTransformer.ScaleAppend(matrix, flipH ? -1 : 1, flipV ? -1 : 1);
  global_MatrixTransformer.RotateRadAppend(matrix, -rot);
  global_MatrixTransformer.TranslateAppend(matrix, x + extX / 2, y + extY / 2);
  return matrix;
}

/** Where a drawing stands, how large it is and how it is turned. */
export const objectFrame = methodsOf<CGraphicObjectBase>()({
  // What must be computed again

  recalcAll(): void {
    this.setRecalculateInfo();
    this.addToRecalculate();
  },

  /** The drawing takes other colours or fonts from its theme. */
  handleUpdateTheme(): void {
    this.recalcAll();
  },

  recalcTransform(): void {
    this.recalcInfo.recalculateTransform = true;
    this.recalcInfo.recalculateTransformText = true;
    this.recalcInfo.recalculateScaleCoefficients = true;
    this.recalcBounds();
  },

  recalcBounds(): void {
    this.recalcInfo.recalculateBounds = true;
    this.recalcInfo.recalculateWrapPolygon = true;
    this.group?.recalcBounds();
  },

  recalcWrapPolygon(): void {
    this.recalcInfo.recalculateWrapPolygon = true;
  },

  recalcGeometry(): void {
    this.recalcInfo.recalculateGeometry = true;
    this.recalcBounds();
  },

  recalcContent(): void {
    this.recalcInfo.recalculateContent = true;
  },

  recalcContent2(): void {
    this.recalcInfo.recalculateContent2 = true;
  },

  recalcTransformText(): void {
    this.recalcInfo.recalculateTransformText = true;
  },

  recalcText(): void {
    this.recalcContent();
    this.recalcContent2();
    this.recalcTransformText();
  },

  recalcFill(): void {
    this.recalcInfo.recalculateFill = true;
    this.recalcInfo.recalculateTransparent = true;
    this.recalcBrush();
  },

  recalcBrush(): void {
    this.recalcInfo.recalculateBrush = true;
  },

  recalcLine(): void {
    this.recalcInfo.recalculateLine = true;
    this.recalcInfo.recalculatePen = true;
    this.recalcBounds();
  },

  // What frames and shape properties tell of their changes

  handleUpdatePosition(): void {
    this.recalcTransform();
    this.addToRecalculate();
  },

  handleUpdateExtents(): void {
    this.recalcTransform();
    this.recalcGeometry();
    this.recalcText();
    this.addToRecalculate();
  },

  handleUpdateRot(): void {
    this.handleUpdatePosition();
    // Turned, it takes another room among the text around it.
    getParaDrawing(this)?.refreshRoom();
  },

  handleUpdateFlip(): void {
    this.handleUpdateRot();
  },

  handleUpdateChildOffset(): void {
    this.handleUpdatePosition();
  },

  handleUpdateChildExtents(): void {
    this.handleUpdateExtents();
  },

  handleUpdateGeometry(): void {
    this.recalcGeometry();
    this.recalcText();
    this.getKeeper()?.handleMemberLook(this, 'geometry');
    this.addToRecalculate();
    getParaDrawing(this)?.refreshRoom();
  },

  handleUpdateFill(): void {
    this.recalcFill();
    this.getKeeper()?.handleMemberLook(this, 'Fill');
    this.addToRecalculate();
  },

  handleUpdateLn(): void {
    this.recalcLine();
    this.recalcText();
    this.getKeeper()?.handleMemberLook(this, 'ln');
    this.addToRecalculate();
  },

  // The frame

  /** The frame that the drawing has itself, or else the nearest placeholder. */
  getOwnXfrm(): CXfrm | null {
    const own = this.spPr?.xfrm;
    if (own?.isNotNull()) return own;
    return this.getHierarchy().find((holder) => holder?.spPr?.xfrm?.isNotNull())?.spPr?.xfrm ?? own ?? null;
  },

  /** The frame with the scales of groups and texts, and with a size that follows the page. */
  getFrame(): DrawingFrame {
    const xfrm = this.getOwnXfrm();
    const frame: DrawingFrame = {
      x: xfrm?.offX ?? 0,
      y: xfrm?.offY ?? 0,
      extX: xfrm?.extX ?? unknownSize,
      extY: xfrm?.extY ?? unknownSize,
      rot: xfrm?.rot ?? 0,
      flipH: xfrm?.flipH === true,
      flipV: xfrm?.flipV === true,
    };
    const { group } = this;
    if (group) {
      const { cx, cy } = group.getResultScaleCoefficients();
      frame.x = (frame.x - (group.spPr?.xfrm?.chOffX ?? 0)) * cx;
      frame.y = (frame.y - (group.spPr?.xfrm?.chOffY ?? 0)) * cy;
      frame.extX *= cx;
      frame.extY *= cy;
      return frame;
    }
    const holder = getParaDrawing(this);
    if (!holder) return frame;
    // The text says where the drawing stands.
    frame.x = 0;
    frame.y = 0;
    const { cx, cy } = holder.getFrameScale();
    const { W, H } = holder.getRelativeExtent();
    frame.extX = (W ?? frame.extX) * cx;
    frame.extY = (H ?? frame.extY) * cy;
    return frame;
  },

  recalculateTransform(): void {
    const frame = this.getFrame();
    if (frame.extX !== this.extX || frame.extY !== this.extY) this.recalcInfo.recalculateGeometry = true;
    Object.assign(this, frame);
    this.localTransform = frameMatrix(frame);
    // A member may be asked for its frame before its group is laid out anew.
    this.group?.settleTransform();
    if (this.group) global_MatrixTransformer.MultiplyAppend(this.localTransform, this.group.localTransform);
    this.putOnPage();
  },

  /** Finds the transform to the page, after the frame or the place on the page has changed. */
  putOnPage(): void {
    this.transform = this.localTransform.CreateDublicate();
    if (isRealNumber(this.posX) && isRealNumber(this.posY))
      global_MatrixTransformer.TranslateAppend(this.transform, this.posX, this.posY);
    // A drawing in the text of another one is turned with that.
    const outer = getParaDrawing(this)?.Get_ParentTextTransform();
    if (outer) global_MatrixTransformer.MultiplyAppend(this.transform, outer);
    const { sx, sy, shx, shy } = this.transform;
    this.invertTransform = sx * sy === shx * shy ? null : global_MatrixTransformer.Invert(this.transform);
    this.snapArrayX = [];
    this.snapArrayY = [];
    this.calculateSnapArrays(this.snapArrayX, this.snapArrayY);
  },

  /** Gives the drawing its place on a page of the text. */
  updatePosition(x: number, y: number): void {
    this.posX = x;
    this.posY = y;
    this.putOnPage();
  },

  updatePosition3(page: number, x: number, y: number): void {
    this.pageIndex = page;
    this.selectStartPage = page;
    this.updatePosition(x, y);
  },

  getTransformMatrix(): CMatrix {
    return this.transform;
  },

  getInvertTransform(): CMatrix | null {
    return this.invertTransform;
  },

  /** The size for which outlines are computed. */
  getTransform(): DrawingFrame {
    const { x, y, extX, extY, rot, flipH, flipV } = this;
    return { x, y, extX, extY, rot, flipH, flipV };
  },

  /** What a layout that may be taken back keeps of the drawing. */
  getRecalcObject(): DrawingFrame & { pageIndex: number } {
    return { ...this.getTransform(), pageIndex: this.pageIndex };
  },

  getFullRotate(): number {
    const { rot, group } = this;
    if (!group) return rot;
    // What a mirrored group holds turns the other way.
    const isMirrored = group.getFullFlipH() !== group.getFullFlipV();
    return group.getFullRotate() + (isMirrored ? -rot : rot);
  },

  getFullFlipH(): boolean {
    return this.flipH !== (this.group?.getFullFlipH() ?? false);
  },

  getFullFlipV(): boolean {
    return this.flipV !== (this.group?.getFullFlipV() ?? false);
  },

  /** The shape properties and the frame, made where they are missing. */
  needXfrm(): CXfrm {
    if (!this.spPr) this.setSpPr(new CSpPr());
    if (!this.spPr!.xfrm) this.spPr!.setXfrm(new CXfrm());
    return this.spPr!.xfrm!;
  },

  setTransformParams(
    x: number,
    y: number,
    extX: number,
    extY: number,
    rot: number,
    flipH: boolean,
    flipV: boolean,
  ): void {
    const xfrm = this.needXfrm();
    xfrm.setOffX(x);
    xfrm.setOffY(y);
    xfrm.setExtX(extX);
    xfrm.setExtY(extY);
    xfrm.setRot(rot);
    xfrm.setFlipH(flipH);
    xfrm.setFlipV(flipV);
  },

  /** Gives the drawing a frame, an empty one where none is given. A group also gets the space of its members. */
  checkEmptySpPrAndXfrm(given?: CXfrm | null): void {
    if (!this.spPr) this.setSpPr(new CSpPr());
    this.bEmptyTransform = !this.spPr!.xfrm;
    const xfrm = given ?? new CXfrm();
    if (!given) for (const name of ['OffX', 'OffY', 'ExtX', 'ExtY'] as const) xfrm[`set${name}`](0);
    if (this.isGroup() || this.isSmartArtObject()) {
      if (xfrm.chOffX === null) xfrm.setChOffX(0);
      if (xfrm.chOffY === null) xfrm.setChOffY(0);
      if (xfrm.chExtX === null) xfrm.setChExtX(xfrm.extX);
      if (xfrm.chExtY === null) xfrm.setChExtY(xfrm.extY);
    }
    this.spPr!.setXfrm(xfrm);
  },

  /** Scales the frame, as the group does with its members. */
  changeSize(kw: number, kh: number): void {
    const xfrm = this.spPr?.xfrm;
    if (!xfrm?.isNotNull()) return;
    scaleFrame(xfrm, kw, kh);
    this.recalcTransform();
  },

  applyDrawingSize(props: SizeProperties): void {
    const xfrm = this.frameForSize();
    const { extX, extY } = xfrm;
    const holder = getParaDrawing(this);
    let [kw, kh] = [1, 1];
    if (!props.SizeRelH && isRealNumber(props.Width)) {
      if (extX) kw = props.Width / extX;
      xfrm.setExtX(props.Width);
      holder?.SetSizeRelH({ RelativeFrom: c_oKweSizeRelFromH.sizerelfromhPage, Percent: 0 });
    }
    if (!props.SizeRelV && isRealNumber(props.Height)) {
      if (extY) kh = props.Height / extY;
      xfrm.setExtY(props.Height);
      holder?.SetSizeRelV({ RelativeFrom: c_oKweSizeRelFromV.sizerelfromvPage, Percent: 0 });
    }
    if (holder?.SizeRelH && !holder.SizeRelV)
      holder.SetSizeRelV({ RelativeFrom: c_oKweSizeRelFromV.sizerelfromvPage, Percent: 0 });
    if (holder?.SizeRelV && !holder.SizeRelH)
      holder.SetSizeRelH({ RelativeFrom: c_oKweSizeRelFromH.sizerelfromhPage, Percent: 0 });
    this.ResetParametersWithResize(true);
    if (this.isGroup()) {
      xfrm.setExtX(extX);
      xfrm.setExtY(extY);
      this.changeSize(kw, kh);
    }
    this.checkDrawingBaseCoords();
  },

  /** A frame with a size: that which the drawing is shown with, where it has none itself. */
  frameForSize(): CXfrm {
    const xfrm = this.needXfrm();
    if (xfrm.isNotNull()) return xfrm;
    const isHeld = !this.group && getParaDrawing(this) !== null;
    xfrm.setOffX(isHeld ? 0 : this.x);
    xfrm.setOffY(isHeld ? 0 : this.y);
    xfrm.setExtX(this.extX);
    xfrm.setExtY(this.extY);
    return xfrm;
  },

  /** The user has sized the drawing by hand: it follows neither the page nor its text any more. */
  ResetParametersWithResize(isKeepingRelativeSize = false): void {
    const holder = getParaDrawing(this);
    if (holder && !isKeepingRelativeSize) {
      if (holder.SizeRelH) holder.SetSizeRelH(null);
      if (holder.SizeRelV) holder.SetSizeRelV(null);
    }
    if (!('txBody' in this)) return;
    const shape = this as unknown as CShape;
    const own = shape.bWordShape ? shape.textBoxContent && { bodyPr: shape.bodyPr } : shape.txBody;
    if (!own) return;
    const bodyPr = own.bodyPr?.createDuplicate() ?? new CBodyPr();
    const compiled = shape.getBodyPr();
    if (shape.bWordShape && compiled.textFit?.type === text_fit_Auto) {
      bodyPr.textFit ??= new CTextFit();
      bodyPr.textFit.type = text_fit_No;
    }
    if (compiled.wrap === nTWTNone) bodyPr.wrap = nTWTSquare;
    if (shape.bWordShape) {
      shape.setBodyPr(bodyPr);
      return;
    }
    shape.txBody!.setBodyPr(bodyPr);
    shape.checkExtentsByDocContent(true, true);
  },
});

export function scaleFrame(xfrm: CXfrm, kw: number, kh: number): void {
  xfrm.setOffX(xfrm.offX! * kw);
  xfrm.setOffY(xfrm.offY! * kh);
  xfrm.setExtX(xfrm.extX! * kw);
  xfrm.setExtY(xfrm.extY! * kh);
}
