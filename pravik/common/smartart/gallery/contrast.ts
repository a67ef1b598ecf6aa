import { g_clr_accent1, g_clr_lt1 } from '../../base/codes/schemeColors.ts';
import { getGrayscaleValue } from '../../format/colors/applyModifiers.ts';
import { CSchemeColor } from '../../format/colors/colorKinds.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CNoFill, CSolidFill } from '../../format/fills/fillKinds.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';

/** What is darker than that becomes grey, what is lighter becomes white. */
const GRAYSCALE_TRESHHOLD = 180;
const white = 255;
const lineWidth = 3 * 12_700;

/** What the colours of a theme look like before somebody has chosen one. */
const usual: Readonly<Record<number, readonly [R: number, G: number, B: number]>> = {
  [g_clr_accent1]: [91, 155, 213],
  [g_clr_lt1]: [255, 255, 255],
};

const isSeen = (fill: CUniFill | null | undefined): boolean => !!fill?.fill && !(fill.fill instanceof CNoFill);

function lightnessOf({ fill }: CUniFill): number {
  const color = fill instanceof CSolidFill ? fill.color : null;
  const [R, G, B] = (color?.color instanceof CSchemeColor && usual[color.color.id ?? -1]) || [0, 0, 0];
  const shown = { R, G, B, A: 255 };
  color?.Mods?.Apply(shown);
  return getGrayscaleValue(shown);
}

/** Gives a shape the look that it has in galleries, where only its outline counts. */
export function showContrast(spPr: CSpPr): void {
  const { Fill, ln } = spPr;
  const isFilled = isSeen(Fill);
  if (isFilled) {
    // Arrows and signs between the shapes are light, and without a line only their grey tells them from the ground.
    const shade = lightnessOf(Fill!) < (ln ? GRAYSCALE_TRESHHOLD : white) ? 211 : white;
    spPr.setFill(CreateSolidFillRGB(shade, shade, shade));
  }
  if (!ln || !(isFilled || isSeen(ln.Fill))) return;
  const line = ln.createDuplicate();
  line.setFill(CreateSolidFillRGB(0, 0, 0));
  line.setW(lineWidth);
  spPr.setLn(line);
}
