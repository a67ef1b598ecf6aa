/*
 * Writes a finished crop to its drawing: the constructor works out the new frame, and trackEnd
 * sets the visible part of the picture before the base class ends the track.
 */
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { Edges } from '../../shapes/objects/objectCrop.ts';
import { FrameTrack } from '../tracks/frameTracks.ts';
import { heightOf, type Sides, widthOf } from './cropSides.ts';

/** Gives a drawing the frame that a crop has left, and the part of the picture that shows through it. */
export class CropTrack extends FrameTrack {
  constructor(
    drawing: CGraphicObjectBase,
    sides: Sides,
    isMoved: boolean,
    private readonly edges: Edges,
  ) {
    super(drawing);
    if (!isMoved) {
      this.setFrame(this.before);
      return;
    }
    const [extX, extY] = [widthOf(sides), heightOf(sides)];
    // The position is derived from the center, as x and y belong to the unrotated frame: 80 by 40
    // around 90, 70 starts at 50, 50.
    const center = toFrame(drawing.transform, (sides.left + sides.right) / 2, (sides.top + sides.bottom) / 2);
    const [x, y] = this.toOuter(...center);
    this.setFrame({ ...this.before, x: x - extX / 2, y: y - extY / 2, extX, extY });
  }

  override trackEnd(): void {
    const { originalObject: drawing } = this;
    // Needs the whole picture's size and transform, which CropMarks.end sets before it commits.
    drawing.calculateSrcRect(this.transform, this.edges);
    super.trackEnd();
    if (!drawing.group) getParaDrawing(drawing)?.Check_WrapPolygon();
  }
}
