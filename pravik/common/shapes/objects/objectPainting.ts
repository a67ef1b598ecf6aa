import { historyitem_type_Notes, historyitem_type_NotesMaster } from '../../base/codes/objectTypes.ts';
import { CollaborativeEditing, editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { fApproxEqual, isRealNumber } from '../../format/base/comparison.ts';
import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { COuterShdw } from '../../format/effects/effects.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { addLink } from '../../graphics/print/addLink.ts';
import { type CLock, c_oKweLockTypes, type LockType } from '../../history/coediting/CLock.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { describeLook } from '../effects/describeLook.ts';
import { type DrawingParts, EffectPictures, leaveLighting, lightingFor } from '../effects/EffectPictures.ts';
import { thrownShadow } from '../effects/thrownTransform.ts';
import { CShapeDrawer } from '../painter/CShapeDrawer.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CGroupShape } from './CGroupShape.ts';
import { CShadowShape } from './CShadowShape.ts';
import { IsShapeToImageConverter, imageFrame, ShapeToImageConverter } from './ShapeToImageConverter.ts';
import type { DrawingRenderer } from './types.ts';

/** Whether the editor shows the mark of a lock: while all see each other's changes at once, one's own says nothing. */
function isMarkShown(type: LockType): boolean {
  if (!editor || type !== c_oKweLockTypes.kLockTypeMine) return true;
  switch (editor.getEditorId?.()) {
    case c_oEditorId.Word:
      return editor.isCoMarksDraw === true;
    case c_oEditorId.Presentation:
    case c_oEditorId.Spreadsheet:
      return CollaborativeEditing?.Is_Fast() !== true;
    default:
      return true;
  }
}

const saysSomething = (drawing: CGraphicObjectBase): boolean =>
  drawing.getContentText() !== '' || (drawing.isGroup() && (drawing as CGroupShape).spTree.some(saysSomething));

/** Painting, and what is painted beside the drawing itself. */
export const objectPainting = methodsOf<CGraphicObjectBase>()({
  /** Paints the outline with fill and line. */
  drawOutline(graphics: CGraphicsBase): void {
    const { brush, pen, extX, extY, transform } = this;
    const geometry = this.getGeometry();
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(transform);
    const painter = new CShapeDrawer();
    const look = { brush, pen, extX, extY, fillBox: this.getFillBox(), TransformMatrix: transform };
    painter.fromShape2(look, graphics, geometry);
    painter.draw(geometry);
    graphics.RestoreGrState();
  },

  /** Paints the drawing within the part of the page where it is seen. */
  drawInRoom(graphics: DrawingRenderer, paint: () => void): void {
    // While the drawing is cropped, its whole picture lies over the page.
    if (this.cropObject && !graphics.isBoundsChecker() && !graphics.IsThumbnail && !IsShapeToImageConverter) return;
    const clip = graphics.isBoundsChecker() ? null : this.getClipRect();
    if (clip) {
      graphics.SaveGrState();
      graphics.AddClipRect(clip.x, clip.y, clip.w, clip.h);
    }
    // Links in its text lie over its own.
    if (graphics.AddHyperlink) this.drawLink(graphics);
    this.drawDescribed(graphics, paint);
    this.drawLocks(this.transform, graphics);
    if (clip) graphics.RestoreGrState();
  },

  /** Readers of PDF files say what is seen to people who cannot see it. What a drawing says itself, they read. */
  drawDescribed(graphics: CGraphicsBase, paint: () => void): void {
    const words = graphics.StartDescription && !saysSomething(this) ? this.getDescription() || this.getTitle() : '';
    if (words) graphics.StartDescription?.(words);
    paint();
    if (words) graphics.EndDescription?.();
  },

  /** All of a drawing leads where it is linked to. */
  drawLink(graphics: CGraphicsBase): void {
    const link = this.getClickLink();
    const url = link?.id || link?.action;
    if (!url) return;
    graphics.SaveGrState();
    graphics.transform3(this.transform);
    const frame = [0, 0, this.extX, this.extY] as const;
    addLink(graphics, {
      url,
      tooltip: link.tooltip ?? '',
      frame,
      page: getParaDrawing(this)?.PageNum ?? this.pageIndex,
    });
    graphics.RestoreGrState();
  },

  /** The last step of each layout: the room that the drawing takes, and its shadow. */
  settleBounds(): void {
    if (!this.recalcInfo.recalculateBounds) return;
    this.recalculateBounds();
    this.recalculateShdw();
    this.recalcInfo.recalculateBounds = false;
  },

  /** Frames a drawing that somebody holds while several people edit; true when there is a mark. */
  drawLocks(transform: CMatrix, graphics: DrawingRenderer): boolean {
    if (IsShapeToImageConverter || this.group || this.isOnNotes()) return false;
    const holder = getParaDrawing(this) as { Lock?: CLock } | null;
    const type = (holder?.Lock ?? this.Lock).Get_Type();
    if (type === c_oKweLockTypes.kLockTypeNone || !isMarkShown(type) || !graphics.DrawLockObjectRect) return false;
    graphics.transform3(transform);
    graphics.DrawLockObjectRect(type, 0, 0, this.extX, this.extY);
    return true;
  },

  /** The effects in force. A drawing whose own list is empty has none, whatever its style says. */
  getEffects(): CEffectLst | null {
    const own = this.spPr?.effectProps;
    if (own) return own.EffectLst ?? null;
    const reference = this.getCompiledStyle()?.effectRef;
    const styled = reference ? this.getParentObjects().theme?.getEffects(reference.idx ?? 0, reference.Color) : null;
    if (styled) return styled;
    for (const holder of this.getHierarchy()) {
      const effects = holder?.getEffects();
      if (effects) return effects;
    }
    return null;
  },

  getOuterShdw(): COuterShdw | null {
    return this.getEffects()?.outerShdw ?? null;
  },

  /** Gives the drawing a shadow and a reflection, or takes them away, as its effects say. */
  recalculateShdw(): void {
    this.effects = this.getEffects();
    if (this.effectPictures) leaveLighting(this.effectPictures);
    this.effectPictures = null;
    const shadow = this.effects && thrownShadow(this.effects);
    const reflection = this.effects?.reflection;
    this.shdwSp = shadow ? new CShadowShape(this, shadow) : null;
    this.reflectionSp = reflection ? new CShadowShape(this, reflection) : null;
  },

  /** What the look of the drawing hangs on: all the same, and it looks the same. */
  getLookParts(): unknown[] {
    const { brush, pen, extX, extY, textVersion } = this;
    const picture = this.getBlipFill();
    const source = picture?.RasterImageId;
    const image = source ? loadedPicture(source) : null;
    return [brush, pen, picture, image, extX, extY, this.getGeometry(), textVersion];
  },

  /** The pictures that the effects need; null where there are none, or where lines and fills do. */
  getEffectPictures(page: CGraphicsBase, parts: DrawingParts): EffectPictures | null {
    const { effects } = this;
    if (!effects || typeof document === 'undefined') return null;
    const { glow, innerShdw, softEdge, reflection } = effects;
    const shadow = thrownShadow(effects);
    const isFilled = this.brush?.isVisible() === true || this.getBlipFill() !== null;
    const isSharp = !shadow || (isFilled && !shadow.blurRad);
    if (isSharp && !glow && !innerShdw && !softEdge && !reflection) return null;
    const look = this.getLookParts();
    const outline = (graphics: CGraphicsBase): void => {
      parts.body(graphics);
      if (!isFilled) parts.text?.(graphics);
    };
    // Letters look different on paper, and what a group holds or a picture that is not there yet can change without a word.
    const hasLetters = (!isFilled || Boolean(reflection)) && this.getDocContent() !== null;
    const picture = this.getBlipFill()?.RasterImageId;
    const isPlain = !hasLetters && !this.isGroup() && (!picture || loadedPicture(picture) !== null);
    this.effectPictures = lightingFor(
      page,
      this.effectPictures,
      look,
      () => new EffectPictures(page, this, effects, parts, outline),
      isPlain ? () => describeLook(this, effects, parts.body) : undefined,
    );
    return this.effectPictures?.pictures ?? null;
  },

  /** Paints the drawing with all that its effects add. */
  drawWithEffects(graphics: CGraphicsBase, parts: DrawingParts): void {
    const isMeasured = graphics.isBoundsChecker() && !IsShapeToImageConverter;
    const pictures = isMeasured ? null : this.getEffectPictures(graphics, parts);
    if (pictures) {
      pictures.draw(graphics, this, parts);
      return;
    }
    // A painting that is late comes again with all effects.
    if (!graphics.effectTime?.isLate) this.drawShdw(graphics);
    parts.body(graphics);
    parts.text?.(graphics);
  },

  drawShdw(graphics: CGraphicsBase): void {
    const { shdwSp } = this;
    if (!shdwSp || (graphics.isBoundsChecker() && !IsShapeToImageConverter)) return;
    shdwSp.recalculateBounds();
    shdwSp.draw(graphics);
  },

  /** The picture that the drawing shows as it is; null for what is more than a picture. */
  getPictureBase64Data(_isReduced?: boolean): { ImageUrl: string; width: number; height: number } | null {
    return null;
  },

  /** So many pixels of a picture's file lie on a millimetre, where the drawing shows any. */
  getPictureFineness(): number {
    return 0;
  },
  /** Whether it is nothing but a photo, upright or on its side. */
  isPhoto(): boolean {
    return false;
  },

  /** The drawing as a data address. A whole one is as fine as the files of its pictures. */
  getBase64Img(isAlwaysDrawn = false, format?: string, isWhole = false): string {
    const { x, y, extX, extY } = this;
    const isPlaced = [x, y, extX, extY].every(isRealNumber) && !(fApproxEqual(extX, 0) && fApproxEqual(extY, 0));
    const { copiedFrom: source } = this;
    if (!isPlaced && source) {
      const image = source.getBase64Img(isAlwaysDrawn, format, isWhole);
      this.cachedPixW = source.cachedPixW;
      this.cachedPixH = source.cachedPixH;
      return image;
    }
    const container = this.parent?.getObjectType?.();
    if (container === historyitem_type_Notes || container === historyitem_type_NotesMaster || !isPlaced) return '';
    const picture = isAlwaysDrawn ? null : this.getPictureBase64Data(format !== undefined);
    const image = picture ? null : ShapeToImageConverter(this, this.pageIndex, format, isWhole);
    const size = picture ? imageFrame(this) : image?.ImageNative;
    if (size) {
      this.cachedPixW = size.width || 50;
      this.cachedPixH = size.height || 50;
    }
    return picture?.ImageUrl ?? image?.ImageUrl ?? '';
  },
});
