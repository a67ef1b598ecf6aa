/*
 * Fits the picture of a form into its frame by cropping alone. The crop rectangle may reach beyond
 * the picture, so it can express empty space as well as parts cut off. The scale settings give the
 * drawn size first, then the shifts share out the space that remains.
 */
import { c_oKwePictureFormScaleFlag as Scale } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CSdtPictureFormPr } from './formRecords.ts';

interface Size {
  readonly W: number;
  readonly H: number;
}

/** How large a picture stands in a frame. */
function sizeWithin(frame: Size, natural: Size, { ScaleFlag, Proportions }: CSdtPictureFormPr): Size {
  const isLarger = natural.W > frame.W || natural.H > frame.H;
  // One side longer than the frame is enough for Bigger: 200 by 40 in a frame of 100 by 50 is
  // scaled under it, not under Small.
  const isScaled = ScaleFlag === Scale.Always || ScaleFlag === (isLarger ? Scale.Bigger : Scale.Small);
  if (!isScaled) return natural;
  if (!Proportions) return frame;
  // The smaller ratio keeps both sides inside: 200 by 200 in 100 by 50 gets 0.25 and becomes 50 by
  // 50.
  const share = Math.min(frame.W / natural.W, frame.H / natural.H);
  return { W: natural.W * share, H: natural.H * share };
}

/** The frame of a picture form stays as somebody has made it: its settings say how a picture stands in there. */
export const pictureForms = methodsOf<CInlineLevelSdt>()({
  UpdatePictureFormLayout(): void {
    this.private_UpdatePictureFormLayout();
  },

  private_UpdatePictureFormLayout(width?: number, height?: number): void {
    const settings = this.GetPictureFormPr();
    const drawing = this.GetAllDrawingObjects().find((one) => one.IsPicture());
    const { GraphicObj: object } = drawing ?? {};
    const fill = object?.getBlipFill()?.createDuplicate();
    if (!this.IsPictureForm() || !drawing || !object || !fill) return;
    const line = settings?.Borders ? (this.GetFormPr()?.Border?.GetWidth() ?? 0) : 0;
    const frame = { W: (width ?? drawing.Extent.W) - 2 * line, H: (height ?? drawing.Extent.H) - 2 * line };
    if (frame.W <= 0 || frame.H <= 0) return;
    if (width !== undefined) {
      object.spPr?.xfrm?.setExtX(frame.W);
      object.spPr?.xfrm?.setExtY(frame.H);
      drawing.setExtent(frame.W, frame.H);
    }
    const natural = settings && !this.IsPlaceHolder() ? getNaturalSize(fill.RasterImageId ?? '') : null;
    // A placeholder, or a picture of unknown size, keeps its crop, though a new frame size is set
    // by now.
    if (!natural) return;
    const { W, H } = sizeWithin(frame, { W: natural.Width, H: natural.Height }, settings!);
    // In percent of the drawn size: 50 in a frame 100 wide with ShiftX 0.5 gives left 50 and right
    // 150, so the rectangle runs from -50 to 150.
    const left = (100 * settings!.ShiftX * (frame.W - W)) / W;
    const top = (100 * settings!.ShiftY * (frame.H - H)) / H;
    const right = (100 * frame.W) / W - left;
    const bottom = (100 * frame.H) / H - top;
    // Less than half a percent off on every side counts as filling the frame, and no crop is
    // stored.
    const isWhole = Math.max(Math.abs(left), Math.abs(top), Math.abs(right - 100), Math.abs(bottom - 100)) < 0.5;
    fill.srcRect = isWhole ? undefined : new CSrcRect(-left, -top, right, bottom);
    object.putBlipFill(fill);
  },
});
