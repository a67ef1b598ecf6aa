import { c_oKweRectAlignType } from '../../base/codes/drawing.ts';
import type { CBlipFillTile } from '../../format/fills/CBlipFill.ts';
import type { Box } from './gradients.ts';

const mmPerPixel = 25.4 / 96;
const emuPerMM = 36_000;

/** How far towards the right and the bottom each alignment puts the first tile. */
const places: Record<number, readonly [x: number, y: number]> = {
  [c_oKweRectAlignType.tl]: [0, 0],
  [c_oKweRectAlignType.t]: [0.5, 0],
  [c_oKweRectAlignType.tr]: [1, 0],
  [c_oKweRectAlignType.l]: [0, 0.5],
  [c_oKweRectAlignType.ctr]: [0.5, 0.5],
  [c_oKweRectAlignType.r]: [1, 0.5],
  [c_oKweRectAlignType.bl]: [0, 1],
  [c_oKweRectAlignType.b]: [0.5, 1],
  [c_oKweRectAlignType.br]: [1, 1],
};

/** The tile from which a picture repeats over a box. */
export function tileBox({ tx, ty, sx, sy, algn }: CBlipFillTile, box: Box, widthPix: number, heightPix: number): Box {
  const w = (widthPix * mmPerPixel * (sx ?? 100_000)) / 100_000;
  const h = (heightPix * mmPerPixel * (sy ?? 100_000)) / 100_000;
  const [right, down] = places[algn ?? c_oKweRectAlignType.tl] ?? [0, 0];
  return {
    x: box.x + right * (box.w - w) + (tx ?? 0) / emuPerMM,
    y: box.y + down * (box.h - h) + (ty ?? 0) / emuPerMM,
    w,
    h,
  };
}
