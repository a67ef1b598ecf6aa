import { c_oKweFill } from '../../base/codes/drawing.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { bare, bool, byte, given, long, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { getImageFromChanges } from '../../history/getImageFromChanges.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { readBool, writeBool } from '../base/historyValues.ts';
import { effectList } from '../effects/CBaseEffect.ts';
import { CSrcRect, srcRect } from './CSrcRect.ts';
import { type PictureData, pictureData } from './pictureData.ts';

/** A picture repeated over the shape: where the first tile lies, its scale, how tiles are mirrored and aligned. */
export class CBlipFillTile extends formatRecord({ tx: long, ty: long, sx: long, sy: long, flip: byte, algn: byte }) {}

/** A picture stretched over the shape, or over a part of it. */
export class CBlipFillStretch extends formatRecord({ fillRect: srcRect }) {}

/** The crop: an optional boolean that is true where a rectangle follows. */
const crop: FieldKind<CSrcRect | undefined> = {
  ...(srcRect as FieldKind<CSrcRect | undefined>),
  write(writer, rect) {
    writeBool(writer, rect !== undefined && rect !== null);
    rect?.Write_ToBinary(writer);
  },
  read(reader) {
    if (!readBool(reader)) return undefined;
    const rect = new CSrcRect();
    rect.Read_FromBinary(reader);
    return rect;
  },
};

/** The common part of two optional settings: what both are, or the defaults where both have some. */
function commonSetting<T extends CBlipFillTile | CBlipFillStretch>(own?: T, other?: T): T | undefined {
  if (!own || !other) return undefined;
  return (own as CBlipFillTile).IsIdentical(other as CBlipFillTile)
    ? (own.createDuplicate() as T)
    : new (own.constructor as new () => T)();
}

export class CBlipFill extends formatRecord({
  rotWithShape: bool,
  srcRect: bare(crop),
  tile: nested<CBlipFillTile>(() => CBlipFillTile),
  stretch: nested<CBlipFillStretch>(() => CBlipFillStretch),
  /** The picture: its address, or its id among the document's media. */
  RasterImageId: text,
  /** What happens to the picture before it is painted, in order. */
  Effects: given(bare(effectList), () => []),
}) {
  get type() {
    return c_oKweFill.FILL_TYPE_BLIP;
  }

  /** A copy that leaves out the picture's id, which can be as long as the picture itself. */
  createDuplicateNoRaster(): this {
    const copy = this.createDuplicate();
    copy.RasterImageId = undefined;
    return copy;
  }

  /** The picture as data. Where it cannot be had, its id, or nothing. */
  getBase64Data(isReduced = false, givesId = true): PictureData {
    return this.RasterImageId ? pictureData(this.RasterImageId, isReduced, givesId) : { img: null, w: null, h: null };
  }

  getBase64RasterImageId(isReduced = false, givesId = true): string | null {
    return this.getBase64Data(isReduced, givesId).img;
  }

  /** The crop and the effects play no part: no panel shows them. */
  override compare(other: this | null | undefined): this | undefined {
    if (!(other instanceof CBlipFill)) return undefined;
    const common = new CBlipFill();
    if (this.RasterImageId === other.RasterImageId) common.RasterImageId = this.RasterImageId;
    common.stretch = commonSetting(this.stretch, other.stretch);
    common.tile = commonSetting(this.tile, other.tile);
    if (this.rotWithShape === other.rotWithShape) common.rotWithShape = this.rotWithShape;
    return common as this;
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    super.Read_FromBinary(reader);
    if (this.RasterImageId) this.RasterImageId = getImageFromChanges(this.RasterImageId) || this.RasterImageId;
  }
}
