/*
 * Checks what drawBorder paints without a real canvas. A recorder takes the place of the graphics
 * object and notes pen colours, fill colours and how far outlines reach; draw paints one
 * horizontal border, 80 units long, on a fresh recorder, and the tests compare the notes.
 */
import { expect, test } from 'vitest';
import { artBorders } from '../../../common/base/codes/binary/artBorders.ts';
import { allBorderKinds } from '../../../common/base/codes/binary/documentProperties.ts';
import { border_Single } from '../../../common/base/codes/borders.ts';
import { artOf } from '../../../common/formatting/borderStrokes.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { ThemeOwner } from '../../../common/formatting/themeColors.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { drawBorder } from './drawBorder.ts';

/** Notes the colours of lines and of pictures, and how far these reach. */
class Recorder extends CGraphicsBase {
  readonly lines: number[] = [];
  readonly fills = new Set<string>();
  /**
   * Smallest and largest x at which an outline begins. Points after the first are not noted, which
   * is why the last test leaves some room around 0 and 80.
   */
  readonly reach = [Infinity, -Infinity];
  private pen = 0;

  override p_color(red: number): void {
    this.pen = red;
  }
  override b_color1(...color: number[]): void {
    this.fills.add(color.join());
  }
  override drawHorLine(): void {
    this.lines.push(this.pen);
  }
  override _m(x: number): void {
    this.reach[0] = Math.min(this.reach[0]!, x);
    this.reach[1] = Math.max(this.reach[1]!, x);
  }
}

function draw(kind: string, isFar = false): Recorder {
  const border = Object.assign(new CDocumentBorder(), {
    Value: border_Single,
    Kind: allBorderKinds.indexOf(kind),
    Size: 1,
    Color: new CDocumentColor(100, 100, 100),
  });
  const graphics = new Recorder();
  const owner = { Get_Theme: () => null, Get_ColorMap: () => null } as unknown as ThemeOwner;
  drawBorder(graphics, border, owner, { rule: 0, at: 0, from: 0, to: 80, isFar });
  return graphics;
}

// The numbers are red channels for a border of grey 100: light is 100 + 155 * 0.6 = 193, dark is
// 100 * 0.6 = 60. Gaps between strokes note nothing, so triple gives three entries.
test.each([
  ['threeDEmboss', [193, 100, 60], [193, 100, 60]],
  ['threeDEngrave', [60, 100, 193], [60, 100, 193]],
  ['outset', [193], [60]],
  ['inset', [60], [193]],
  ['triple', [100, 100, 100], [100, 100, 100]],
])('%s is light and dark as if a lamp stood above it on the left', (kind, near, far) => {
  expect([draw(kind).lines, draw(kind, true).lines]).toEqual([near, far]);
});

test('each border of pictures has one, in whole tiles from end to end', () => {
  const plain = draw('basicBlackSquares');
  expect([...plain.fills]).toEqual(['100,100,100,255']);
  for (const name of artBorders) {
    // Names for which artOf finds no picture are passed over.
    if (!artOf(allBorderKinds.indexOf(name))) continue;
    const { fills, reach } = draw(name);
    expect([name, fills.size > 0, reach[0]! > -1, reach[0]! < 8, reach[1]! > 71, reach[1]! < 84]).toEqual([
      name,
      ...Array(5).fill(true),
    ]);
  }
});
