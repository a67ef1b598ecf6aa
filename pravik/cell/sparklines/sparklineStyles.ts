import { c_oKweSparklineType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { aSparklinesStyles } from '../../common/format/presets/sparklineStyles.ts';
import { paintPage } from '../../word/view/PagePictures.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import { drawSparkline, limitsOf } from './drawSparkline.ts';
import type { sparklineGroup } from './sparklineGroup.ts';

const samples: Readonly<Record<number, readonly number[]>> = {
  [c_oKweSparklineType.Line]: [4, -58, 51, -124, 124, 60],
  [c_oKweSparklineType.Column]: [88, 56, 144, 64, -56, -104, -40, -24, -56, 104, 56, 80, -56, 88],
  [c_oKweSparklineType.Stacked]: [1, -1, -1, -2, 1, 1, -1, 1, 1, 1, 1, 2, -1, 1],
};
const size = 50;

/** Pictures of a group in all looks that are offered, and the place of its own one; -1 where it has another. */
export function stylesOf(group: sparklineGroup): { pictures: string[]; own: number } {
  const values = samples[group.type ?? c_oKweSparklineType.Line] ?? [];
  const points = values.map((value, index) => ({ value, place: index / (values.length - 1) }));
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = size * devicePixelRatio;
  const length = size * mmPerPixel;
  let own = -1;
  const pictures = aSparklinesStyles.map((_, index) => {
    const styled = group.clone(true);
    styled.kwe_setStyle(index);
    if (own < 0 && styled._isEqualStyle(group)) own = index;
    paintPage(canvas, { Width: length, Height: length }, (graphics) =>
      drawSparkline(graphics, { x: 0, y: 0, w: length, h: length }, styled, points, () => limitsOf(points)),
    );
    return canvas.toDataURL();
  });
  return { pictures, own };
}
