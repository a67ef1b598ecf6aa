/*
 * Draws three rows of five shapes straight onto a surface, without a document around them. The
 * same five effects are put on filled ellipses and then on boxes with letters, and the last row
 * bends a text along five preset curves. withEffects and bent change the shape they are given and
 * return it, so the list can be built in one expression before the loop lays out and paints its
 * members.
 */
import { RECT_ALIGN_BL } from '#pravik/common/base/codes/drawing.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import { CreateUniColorRGB } from '#pravik/common/format/colors/CUniColor.ts';
import { CEffectLst } from '#pravik/common/format/effects/CEffectLst.ts';
import { CEffectProperties } from '#pravik/common/format/effects/CEffectProperties.ts';
import { CGlow, CInnerShdw, COuterShdw, CReflection, CSoftEdge } from '#pravik/common/format/effects/effects.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { CreatePrstTxWarpGeometry } from '#pravik/common/shapes/geometry/presets.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { shape } from '../wordDrawings.ts';
import { useFonts } from './fonts.ts';

/**
 * Drawing units in a millimetre, so a blur of 3 becomes 108,000. The reflection's figures are
 * thousandths of a per cent: 60_000 is 60%.
 */
const emu = 36_000;
/**
 * In 60,000ths of a degree this is 45°, so the shadows fall down as well as to the right.
 */
const right = 2_700_000;
const dark = CreateUniColorRGB(60, 60, 60);

/** One kind of effect each, in millimetres. */
const effects: readonly Partial<CEffectLst>[] = [
  { outerShdw: Object.assign(new COuterShdw(), { color: dark, blurRad: 3 * emu, dist: 2 * emu, dir: right }) },
  { innerShdw: Object.assign(new CInnerShdw(), { color: dark, blurRad: 3 * emu, dist: 2 * emu, dir: right }) },
  { glow: Object.assign(new CGlow(), { color: CreateUniColorRGB(255, 192, 0), rad: 4 * emu }) },
  { softEdge: Object.assign(new CSoftEdge(), { rad: 3 * emu }) },
  {
    reflection: Object.assign(new CReflection(), {
      stA: 60_000,
      endA: 0,
      endPos: 60_000,
      algn: RECT_ALIGN_BL,
      sy: -100_000,
    }),
  },
];

const warps = ['textArchUp', 'textCirclePour', 'textWave1', 'textInflate', 'textPlain'];

function withEffects(drawing: CShape, own: Partial<CEffectLst>): CShape {
  const properties = new CEffectProperties();
  // The list is new for each shape, but the effects in it are the same objects for the ellipse and
  // the letters.
  properties.EffectLst = Object.assign(new CEffectLst(), own);
  drawing.spPr!.setEffectProps(properties);
  return drawing;
}

function bent(drawing: CShape, warp: string): CShape {
  // Works on a copy and hands it back through the setter, so the shape's own properties aren't
  // changed in place.
  const bodyPr = drawing.bodyPr!.createDuplicate();
  bodyPr.prstTxWarp = CreatePrstTxWarpGeometry(warp);
  bodyPr.anchorCtr = true;
  drawing.setBodyPr(bodyPr);
  return drawing;
}

/** Shapes and letters with effects, and texts that follow curves. */
export async function effectsBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Times New Roman', 'Calibri'], 'Curved letters');
  const graphics = page(794, 420);
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  const blue = [91, 155, 213] as const;
  const drawings = [
    ...effects.map((own, i) =>
      withEffects(shape('ellipse', 30, 20, { fill: blue, line: 0.5, x: 8 + 40 * i, y: 8 }), own),
    ),
    // Without a fill the letters throw the shadow.
    ...effects.map((own, i) => withEffects(shape('rect', 34, 12, { x: 6 + 40 * i, y: 46 }, 'Letters'), own)),
    ...warps.map((warp, i) => bent(shape('rect', 36, 34, { x: 5 + 40 * i, y: 70 }, 'Curved letters'), warp)),
  ];
  for (const drawing of drawings) {
    // No document lays these shapes out, so each is recalculated just before it is drawn.
    drawing.recalculate();
    drawing.draw(graphics);
  }
}
