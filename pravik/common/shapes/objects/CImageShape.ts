/*
 * Draws a picture in its frame, records changes to it, copies it, and answers questions about it
 * for the watermark panel, the media player and code that wants its image data. The picture itself
 * is a blip fill, set through a recorded setter, and many other methods read its raster id.
 * Setting the fill marks it for recalculation; drawing then wraps it in a fresh brush and paints
 * it through the frame's geometry. A picture with media attached also hands itself to a media data
 * object, which calls back here for the file name.
 */
import {
  historyitem_AutoShapes_AddToDrawingObjects,
  historyitem_ImageShapeSetBlipFill,
  historyitem_ImageShapeSetNvPicPr,
  historyitem_ImageShapeSetStyle,
  historyitem_ShapeSetBDeleted,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_ImageShape } from '../../base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import { editor, History } from '../../base/globals.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { KwePDF } from '../../base/namespaces.ts';
import { emuPerMM } from '../../base/units.ts';
import { fApproxEqual } from '../../format/base/comparison.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CKweWatermarkProperties, c_oKweWatermarkType } from '../../format/interface/CKweWatermarkProperties.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { AUDIO_FILE, type UniNvPr, VIDEO_FILE } from '../../format/shape/nonVisual.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { CChangesDrawingsObjectNoId, drawingProperty } from '../../history/changes/drawings/propertyChanges.ts';
import {
  BINARY_PART_HISTORY_LIMIT,
  CChangesDrawingsImageRasterImageIdPart,
  CChangesImageIdEnd,
  CChangesImageIdStart,
  cutIntoParts,
} from '../../history/changes/drawings/valueInParts.ts';
import { getNaturalSize } from '../../images/getNaturalSize.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';
import { drawPlayButton } from '../media/playButton.ts';
import { CShapeDrawer } from '../painter/CShapeDrawer.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { CMediaData } from './CMediaData.ts';
import type { CCopyObjectProperties, DrawingRenderer } from './types.ts';

/**
 * The blip fill is missing from this table because its id needs a record of its own. Whatever the
 * table does for its fields, such as copying and refreshing, has to be written out by hand for the
 * fill.
 */
const table = {
  nvPicPr: recorded(historyitem_ImageShapeSetNvPicPr, ownedObject<UniNvPr>()),
  style: recorded(historyitem_ImageShapeSetStyle, ownedObject<CShapeStyle>(), 'recalcAll'),
};
const fields = new RecordedFields(table);

// Applies a recorded fill when a change is replayed. The setter records no fill as undefined,
// which becomes null again here. The recorded fill carries no raster id; that travels in the part
// changes beside it.
drawingProperty(
  historyitem_ImageShapeSetBlipFill,
  CChangesDrawingsObjectNoId,
  (picture: CImageShape, fill) => {
    picture.blipFill = (fill as CBlipFill | undefined) ?? null;
  },
  () => CBlipFill,
);

/** The names of files that are opaque, and smaller with losses. */
const photo = /^data:image\/jpeg|\.jpe?g$/i;
/**
 * The opacity reported when the fill states no transparency.
 */
const opaque = 255;

/**
 * Merges with the class below so that the table's members are typed on it; the setters themselves
 * are put on the prototype at the end.
 */
export interface CImageShape extends RecordedMembers<typeof table> {}

/** A picture in its frame; a film or a sound shows one as well. */
export class CImageShape extends CGraphicObjectBase {
  blipFill: CBlipFill | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  override getObjectType(): number {
    return historyitem_type_ImageShape;
  }

  getUniNvProps(): UniNvPr | null {
    return this.nvPicPr;
  }

  getTypeName(): string {
    return 'Picture';
  }

  override getBlipFill(): CBlipFill | null {
    return this.blipFill;
  }

  /** The id of a picture can be as long as the picture: it is recorded in parts. */
  setBlipFill(fill: CBlipFill | null): void {
    // Nothing is recorded while history refuses changes or the editor evaluates a command, but the
    // fill is still set.
    if (History.CanAddChanges() && !editor?.evalCommand) {
      const withoutId = (one: CBlipFill | null): CBlipFill | undefined => one?.createDuplicateNoRaster();
      // The order matters: the start mark, the fill without its id, the parts of the id, then the
      // end mark. The parts belong between the two marks.
      History.Add(new CChangesImageIdStart(this));
      History.Add(
        new CChangesDrawingsObjectNoId(
          this,
          historyitem_ImageShapeSetBlipFill,
          withoutId(this.blipFill),
          withoutId(fill),
        ),
      );
      // A missing fill or id is recorded as an empty string, so adding a first picture runs from
      // '' to its id and removing it runs back to ''.
      const ids = [this.blipFill, fill].map((one) => one?.RasterImageId ?? '') as [string, string];
      for (const part of createRasterImageHistoryChunks(this, ...ids)) History.Add(part);
      History.Add(new CChangesImageIdEnd(this));
    }
    // The fill is kept as given, not copied. A caller that takes it from another picture passes a
    // duplicate, as fillObject does.
    this.blipFill = fill;
    this.recalcFill();
    this.addToRecalculate();
  }

  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    super.Refresh_RecalcData(change);
    fields.refresh(this, change);
    switch (change.Type) {
      case historyitem_ImageShapeSetBlipFill:
        this.recalcFill();
        this.addToRecalculate();
        break;
      case historyitem_AutoShapes_AddToDrawingObjects:
        this.addToRecalculate();
        break;
      case historyitem_ShapeSetBDeleted:
        // By now the flag holds its new value, so this recalculates a picture that has been
        // brought back and skips one that has just been deleted.
        if (!this.bDeleted) this.addToRecalculate();
    }
  }

  /** Pages of notes have no placeholders for pictures. */
  override getHierarchy(isSingleBody?: boolean, info?: object): (CGraphicObjectBase | null)[] {
    return this.parent?.kind === TYPE_KIND.NOTES ? [] : super.getHierarchy(isSingleBody, info);
  }

  recalculate(): void {
    this.recalculateLook();
    this.settleBounds();
  }

  /** The fill of the shape properties lies behind the picture; the line is drawn over it. */
  draw(graphics: DrawingRenderer): void {
    // For older programs, ink leaves a picture that is nothing and stands nowhere.
    if (!this.blipFill?.RasterImageId && !this.getOwnXfrm()?.isNotNull()) return;
    this.drawInRoom(graphics, () => {
      this.drawWithEffects(graphics, { body: (target) => this.drawPicture(target) });
      // Nothing plays on paper, and in small pictures of slides.
      const isPlayedHere = graphics.IsDemonstrationMode || !(graphics.isPrintMode || graphics.IsThumbnail);
      // The button is drawn after the effects are done, so a shadow or the like does not apply to
      // it. Demonstration mode outweighs the print and thumbnail flags, but not a PDF target.
      if (isPlayedHere && !graphics.isPdf() && this.getMediaData()) drawPlayButton(graphics, this);
    });
  }

  private drawPicture(graphics: CGraphicsBase): void {
    // The background pass leaves the line out; otherwise the line would be painted twice, and the
    // picture would cover the first one.
    if (this.brush?.isVisible()) this.drawPart(graphics, this.brush, false);
    const picture = this.getPictureFill();
    // The brush is new on each call, so its colours must be worked out against the current theme
    // context before it is painted.
    picture.calculate(...this.getColorContext());
    this.drawPart(graphics, picture, true);
  }

  private getPictureFill(): CUniFill {
    const picture = new CUniFill();
    // The brush refers to the picture's own blip fill, not to a copy, so changing it through the
    // brush would alter the picture without a record.
    picture.fill = this.blipFill ?? undefined;
    picture.checkTransparent();
    return picture;
  }

  private drawPart(graphics: CGraphicsBase, brush: CUniFill, isWithLine: boolean): void {
    const { transform, extX, extY, calcGeometry, pen } = this;
    // The state is saved before the grid and transform change and restored at the end, so the next
    // pass starts from the caller's settings.
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(transform);
    const painter = new CShapeDrawer();
    const look = { brush, pen: isWithLine ? pen : null, extX, extY, TransformMatrix: transform, isPicture: true };
    painter.fromShape2(look, graphics, calcGeometry);
    painter.draw(calcGeometry);
    graphics.RestoreGrState();
  }

  copy(options?: CCopyObjectProperties): CImageShape {
    const copy = makeObject(historyitem_type_ImageShape, CImageShape);
    this.fillObject(copy, options);
    return copy;
  }

  fillObject(copy: CImageShape, options?: CCopyObjectProperties): void {
    fields.copy(this, copy);
    // Goes through the setter with a duplicate: the copy gets its own fill, and the change is
    // recorded on the copy.
    if (this.blipFill) copy.setBlipFill(this.blipFill.createDuplicate());
    this.copyCommon(copy, options);
  }

  /** A copy for the pages of a PDF file. */
  convertToPdf(): CImageShape {
    const picture: CImageShape = new KwePDF.CPdfImage();
    this.fillObject(picture);
    picture.setBDeleted(false);
    return picture;
  }

  /** What the panel shows of a picture that is the watermark of a text document. */
  getWatermarkProps(): CKweWatermarkProperties {
    const properties = new CKweWatermarkProperties();
    // Spreading a missing transform gives an empty object, so rotation and both sizes fall back to
    // 0.
    const { rot, extX = 0, extY = 0 } = { ...this.spPr?.xfrm } as { rot?: number; extX?: number; extY?: number };
    const id = this.blipFill?.RasterImageId;
    properties.put_Type(c_oKweWatermarkType.Image);
    properties.setXfrmRot(normalizeRotate(rot ?? 0));
    properties.put_ImageUrl2(id);
    properties.put_Scale(this.watermarkScale(id, extX, extY));
    properties.put_Opacity(Math.round(this.getPictureFill().transparent ?? opaque));
    // The frame is measured in millimetres, while the panel gets whole EMUs.
    properties.put_ImageSize(Math.round(extX * emuPerMM), Math.round(extY * emuPerMM));
    return properties;
  }

  /** The scale with two decimals; −1 for a picture as wide as the text, and where the size of the picture is unknown. */
  private watermarkScale(id: string | undefined, extX: number, extY: number): number {
    const size = id ? getNaturalSize(id) : null;
    if (!size) return -1;
    const section = getParaDrawing(this)?.Get_ParentParagraph()?.Get_SectPr();
    // Both must hold: the frame keeps the proportions of the image within 0.01, and its width
    // matches the text column within 1. Without a section the picture counts as scaled.
    const isAsWideAsText =
      fApproxEqual(extX / extY, size.Width / size.Height, 0.01) &&
      section !== null &&
      section !== undefined &&
      fApproxEqual(extX, section.GetContentFrameWidth(), 1);
    // An image 150 wide in a frame 50 wide gives 0.3333, times 100 rounded to 33, so 0.33.
    return isAsWideAsText ? -1 : Math.round((extX / size.Width) * 100) / 100;
  }

  /** What a player needs of the film or the sound behind the picture; null for a plain picture. */
  getMediaData(): CMediaData | null {
    // A member of a group asks the parent of the outermost group, since that is where the playback
    // settings are found. A parent without such settings leaves the defaults of CMediaData.
    const page = (this.group?.getMainGroup() ?? this).parent;
    const data = new CMediaData(this, page?.getMediaSettings?.(this));
    return data.isValid() ? data : null;
  }

  /** The name under which a player finds the film or the sound. */
  getMediaFileName(): string | null {
    const media = this.nvPicPr?.nvPr?.unimedia;
    const id = this.blipFill?.RasterImageId;
    if (!media?.media || (media.type !== VIDEO_FILE && media.type !== AUDIO_FILE) || typeof id !== 'string')
      return null;
    // Joins the picture's base name to the extension of the media: 'media/image1.png' with
    // 'clip.mp4' gives 'image1.mp4'. An id without a slash is used whole, because lastIndexOf
    // gives −1 and the slice starts at 0. Only the last extension is cut, so 'a.b.png' keeps
    // 'a.b'.
    const file = id.slice(id.lastIndexOf('/') + 1);
    const name = file.includes('.') ? file.slice(0, file.lastIndexOf('.')) : file;
    return `${name}.${media.media.slice(media.media.lastIndexOf('.') + 1)}`;
  }

  override getPictureFineness(): number {
    const { blipFill, extX, extY } = this;
    // A tiled picture, or one that is not loaded, has no single density and counts as 0, as does a
    // frame without a size.
    const image = blipFill?.RasterImageId && !blipFill.tile ? loadedPicture(blipFill.RasterImageId) : null;
    if (!image || !extX || !extY) return 0;
    const { l = 0, t = 0, r = 100, b = 100 } = blipFill!.srcRect ?? {};
    // Image pixels per millimetre of frame, the finer of the two directions. The crop is in
    // percent: 1000 pixels cropped from 10 to 60 in a frame 50 wide give 1000 × 50 / 50 / 100 =
    // 10.
    return Math.max((image.naturalWidth * (r - l)) / extX, (image.naturalHeight * (b - t)) / extY) / 100;
  }
  override isPhoto(): boolean {
    const { blipFill, calcGeometry } = this;
    const { RasterImageId: id = '', tile, Effects, srcRect } = blipFill ?? {};
    const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {};
    const hasEffects = Boolean(Effects?.length) || Object.values(this.getEffects() ?? {}).some(Boolean);
    // Cropping is allowed as long as it stays inside the image. A negative inset, such as l = −5,
    // would leave an empty strip in the frame, so that picture does not count.
    const isFull = !tile && !hasEffects && Math.min(l, t, 100 - r, 100 - b) >= 0;
    // The sine of twice the angle is zero at every quarter turn, so 0°, 90° and 180° pass, while
    // 45° gives 1 and fails.
    const isOnSide = fApproxEqual(Math.sin(2 * this.getFullRotate()), 0);
    return photo.test(id) && isFull && isOnSide && (!calcGeometry || calcGeometry.preset === 'rect');
  }

  override getPictureBase64Data(isReduced = false): { ImageUrl: string; width: number; height: number } | null {
    const { blipFill, calcGeometry, pen } = this;
    if (!blipFill?.RasterImageId || !editor) return null;
    // What was cropped is not for others to see.
    const isWhole = !blipFill.tile && !blipFill.Effects.length && blipFill.srcRect?.isFullRect() !== false;
    const isUpright = !this.getFullRotate() && !this.getFullFlipH() && !this.getFullFlipV();
    const isPlain = (!calcGeometry || calcGeometry.preset === 'rect') && !pen?.isVisible();
    // The raw image is handed out only when it looks the same as the drawn picture. Turning,
    // flipping, a visible line or another outline would be lost, so these give null.
    if (!isWhole || !isUpright || !isPlain) return null;
    const { img, w, h } = blipFill.getBase64Data(isReduced, false);
    return img && w !== null && h !== null ? { ImageUrl: img, width: w, height: h } : null;
  }
}
// Must run after the class exists, since it puts the setters of the table's fields on the
// prototype.
fields.addSetters(CImageShape.prototype);
registerObjectClass(historyitem_type_ImageShape, () => new CImageShape());

/** The change of a picture's id, in parts. */
export function createRasterImageHistoryChunks(
  picture: CImageShape,
  before: string,
  after: string,
  size = BINARY_PART_HISTORY_LIMIT,
): CChangesDrawingsImageRasterImageIdPart[] {
  // The pairs come as old then new, but the change takes the new part first; swapping them would
  // exchange undo and redo.
  return cutIntoParts(before, after, size).map(
    ([oldPart, newPart]) => new CChangesDrawingsImageRasterImageIdPart(picture, newPart, oldPart),
  );
}
