import { KweWord } from '../../common/base/namespaces.ts';
import { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CInlineLevelSdt } from './CInlineLevelSdt.ts';
import type { ContentControl } from './ContentControl.ts';
import { nameOfPlaceholder } from './placeholderPictures.ts';

/** A picture of the document, by its name there, and its own size; without one it fills the frame. */
export interface NewPicture {
  readonly name: string;
  readonly size?: { readonly Width: number; readonly Height: number } | null;
}

/** Both sides of a frame that nobody has given a size, in millimetres. */
const usualSize = 50;

const pictureOf = (control: ContentControl): ParaDrawing | null =>
  control.GetAllDrawingObjects().find((drawing) => drawing.IsPicture()) ?? null;

/**
 * Puts a picture into a control, as large as fits into the frame of the one before. The frame of a real picture stays:
 * each that is chosen after it would be smaller otherwise.
 */
export function putPicture(control: ContentControl, { name, size }: NewPicture): void {
  const old = pictureOf(control);
  const isFirst = control.IsPlaceHolder();
  const { W, H } = old?.Extent ?? { W: usualSize, H: usualSize };
  const share = size ? Math.min(W / size.Width, H / size.Height) : 1;
  const [width, height] = size ? [size.Width * share, size.Height * share] : [W, H];
  control.SetShowingPlcHdr(false);
  if (!old) {
    addPicture(control, name, width, height);
    return;
  }
  const fill = old.GraphicObj!.getBlipFill()?.createDuplicate();
  if (!fill) return;
  fill.setRasterImageId(name);
  // Other programs would go on showing the drawing of lines that the one before may have come with.
  fill.kept = undefined;
  if (control.GetPictureFormPr()) {
    old.GraphicObj!.putBlipFill(fill);
    (control as CInlineLevelSdt).private_UpdatePictureFormLayout();
    return;
  }
  // Another picture is not cropped as the one before was; beside it, the frame is left free.
  const [aside, across] = [50 * (W / width - 1), 50 * (H / height - 1)];
  fill.srcRect = isFirst || aside + across < 1 ? undefined : new CSrcRect(-aside, -across, 100 + aside, 100 + across);
  old.GraphicObj!.putBlipFill(fill);
  if (!isFirst) return;
  old.GraphicObj!.spPr?.xfrm?.setExtX(width);
  old.GraphicObj!.spPr?.xfrm?.setExtY(height);
  old.setExtent(width, height);
}

function addPicture(control: ContentControl, name: string, width: number, height: number): void {
  const run = control.makeSingleRun();
  const drawing = new KweWord.ParaDrawing(
    width,
    height,
    null,
    control.GetLogicDocument()?.DrawingDocument ?? null,
    null,
  );
  const picture = createImage(name, 0, 0, width, height);
  picture.setParent(drawing);
  drawing.Set_GraphicObject(picture);
  run.AddToContent(0, drawing);
}

/** An emptied control asks for a picture, by one of the size that it had. */
export function showPlaceholderPicture(control: ContentControl, width?: number, height?: number): void {
  const { W, H } = pictureOf(control)?.Extent ?? { W: width ?? usualSize, H: height ?? usualSize };
  control.makeSingleRun();
  addPicture(
    control,
    nameOfPlaceholder(control.GetLogicDocument(), control.IsSignatureForm()),
    width ?? W,
    height ?? H,
  );
  control.SetShowingPlcHdr(true);
}
