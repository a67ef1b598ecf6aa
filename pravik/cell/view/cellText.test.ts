/*
 * Lays the same underlined words into a narrow cell once for each alignment and checks which of
 * the wrapped lines reach its right edge. Nothing is painted: the graphics object only notes where
 * underlines end, and those ends stand for the widths of the lines.
 */
import { beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { EUnderline } from '../../common/base/codes/cellFormatting.ts';
import { align_Distributed, align_Justify, align_Left } from '../../common/base/codes/textFormatting.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../common/graphics/constants.ts';
import type { ShownText } from '../sheet/cellValues.ts';
import { Align } from '../styles/Align.ts';
import { Font } from '../styles/Font.ts';
import { layCellText, padding } from './cellText.ts';

beforeAll(useFontPack);

/** The words by their underlines: how far right each line of the text reaches. */
class Underlines extends CGraphicsBase {
  readonly ends = new Map<number, number>();

  constructor() {
    super(RendererType.Drawer, true);
  }
  override drawHorLine(_align: number, y: number, _x: number, right: number): void {
    // Pieces of one line share their y, so the piece drawn last sets its end; the map keeps the
    // lines in the order in which they were first drawn.
    this.ends.set(y, right);
  }
}

// One flag for each line, so the text must also wrap into exactly two. Justifying leaves the last
// line short; distributing stretches it too.
test.each([
  ['left', align_Left, [false, false]],
  ['justified', align_Justify, [true, false]],
  ['distributed', align_Distributed, [true, true]],
])('lines of a %s text fill their cell as its alignment says', (_name, hor, expected) => {
  const font = new Font();
  font.setUnderline(EUnderline.underlineSingle);
  const format = Object.assign(font, { getSkip: () => false, getRepeat: () => false });
  const runs = [{ text: 'Words of which some go on below', format }] as unknown as ShownText[];
  const width = 40;
  const graphics = new Underlines();
  layCellText(runs, new Align({ hor, wrap: true }), false, width).draw(graphics, { x: 0, y: 0, w: width, h: 20 });
  const blank = 1.5;
  // With a width of 40, an end of 41.5 or more fails as well.
  const filled = [...graphics.ends.values()].map((end) => end >= width - padding - 0.01 && end < width + blank);
  expect(filled).toEqual(expected);
});
