/*
 * Works out the size and place of one tile of a picture fill from its scale, alignment and offset.
 */
import { c_oKweRectAlignType } from '../../base/codes/drawing.ts';
import { emuPerMM } from '../../base/units.ts';
import type { CBlipFillTile } from '../../format/fills/CBlipFill.ts';
import { alignPlaces } from './alignPlaces.ts';
import type { Box } from './gradients.ts';

/**
 * Pictures count as 96 pixels to the inch.
 */
const mmPerPixel = 25.4 / 96;

/** The tile from which a picture repeats over a box. */
export function tileBox({ tx, ty, sx, sy, algn }: CBlipFillTile, box: Box, widthPix: number, heightPix: number): Box {
  // 100 000 is full size: 96 pixels at 50 000 make 12.7 mm.
  const w = (widthPix * mmPerPixel * (sx ?? 100_000)) / 100_000;
  const h = (heightPix * mmPerPixel * (sy ?? 100_000)) / 100_000;
  // Shares of the room left beside the tile; an unknown alignment means the top left.
  const [right, down] = alignPlaces[algn ?? c_oKweRectAlignType.tl] ?? [0, 0];
  return {
    x: box.x + right * (box.w - w) + (tx ?? 0) / emuPerMM,
    y: box.y + down * (box.h - h) + (ty ?? 0) / emuPerMM,
    w,
    h,
  };
}
