/*
 * Lays out one page of text with drawings in it and paints it on a given surface. A picture is
 * painted on a canvas and loaded first; then the shapes are prepared, and doc and p build a
 * document whose paragraphs get their drawings through the functions passed to justified. Page
 * margins, layout and painting follow in that order, since the later steps use the results of the
 * earlier ones. Sizes of shapes and paper are in millimetres, while the surface is opened in
 * pixels.
 */
import {
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '#pravik/common/base/codes/binary/documentDrawings.ts';
import {
  nVertTTvert,
  text_fit_Auto,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { align_Justify } from '#pravik/common/base/codes/textFormatting.ts';
import { g_fontManager, setImageLoader } from '#pravik/common/base/globals.ts';
import { CreateUniColorRGB } from '#pravik/common/format/colors/CUniColor.ts';
import { COuterShdw } from '#pravik/common/format/effects/effects.ts';
import { CSrcRect } from '#pravik/common/format/fills/CSrcRect.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { CGlobalImageLoader } from '#pravik/common/images/CGlobalImageLoader.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { doc, p } from '../wordDocument.ts';
import { anchored, group, inline, picture, put, shape } from '../wordDrawings.ts';
import { useFonts } from './fonts.ts';

const lorem =
  'Text flows around what floats on the page, and keeps a little distance from it. Pictures that stand in a line make it as high as they are, and the words go on beside them. ';
const blue = [91, 155, 213] as const;
const green = [112, 173, 71] as const;
const orange = [237, 125, 49] as const;
const pale = [221, 235, 247] as const;

/** A small landscape. */
async function landscape(): Promise<string> {
  const canvas = document.createElement('canvas');
  canvas.width = 160;
  canvas.height = 100;
  const context = canvas.getContext('2d')!;
  // Fills a polygon. On an empty path the first lineTo only sets the start, and fill closes the
  // outline by itself. Later calls paint over earlier ones, so the sky comes first and the ground
  // last.
  const paint = (color: string, ...points: [number, number][]): void => {
    context.fillStyle = color;
    context.beginPath();
    for (const [x, y] of points) context.lineTo(x, y);
    context.fill();
  };
  paint('#bdd7ee', [0, 0], [160, 0], [160, 100], [0, 100]);
  paint('#7f7f7f', [10, 80], [60, 20], [110, 80]);
  paint('#a6a6a6', [70, 80], [115, 35], [155, 80]);
  paint('#548235', [0, 75], [160, 80], [160, 100], [0, 100]);
  const address = canvas.toDataURL();
  const loader = new CGlobalImageLoader(null);
  // The loader is made the shared one before loading, and the promise waits for its callback, so
  // the picture is ready by the time the page is painted.
  setImageLoader(loader);
  await new Promise<void>((loaded) => loader.LoadImagesWithCallback([address], () => loaded()));
  return address;
}

/**
 * Takes the changes now and returns a function that p runs on its paragraph: it sets the alignment
 * and the spacing, then applies the changes in the order given.
 */
const justified =
  (...change: ((paragraph: Paragraph) => void)[]) =>
  (paragraph: Paragraph): void => {
    paragraph.Pr.Jc = align_Justify;
    paragraph.Pr.Spacing.After = 3;
    for (const one of change) one(paragraph);
  };

function shadowed(object: CShape): CShape {
  const shadow = new COuterShdw();
  // At 36,000 units to the millimetre the shadow lies 1.5 mm away with a blur of 1 mm; at 60,000
  // units to the degree its direction is 45°, down and to the right.
  Object.assign(shadow, { color: CreateUniColorRGB(90, 90, 90), dist: 54_000, dir: 2_700_000, blurRad: 36_000 });
  object.spPr!.changeShadow(shadow);
  return object;
}

/** Drawings in lines, and floating ones that text flows around. */
export async function drawingsBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Times New Roman', 'Calibri'], lorem);
  const address = await landscape();
  // At 96 pixels to the inch this is about 210 by 265 mm, the paper size given to doc below; the
  // two have to change together.
  const graphics = page(794, 1000);
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);

  const cropped = picture(address, 16, 20);
  // Keeps the picture from 20 to 70 per cent of its width: 80 of 160 pixels by the full 100, the
  // same proportion as 16 by 20 mm, so nothing is distorted.
  cropped.blipFill!.srcRect = new CSrcRect(20, 0, 70, 100);
  const textBox = shape(
    'roundRect',
    46,
    8,
    { fill: pale, line: 0.35 },
    'This box is as high as its text needs, on however many lines that stands.',
  );
  // The height of 8 is only a start: with this setting the box takes its height from the text.
  textBox.setTextFitType(text_fit_Auto);
  const upright = shape('rect', 12, 40, { fill: orange, line: 0.35 }, 'Downwards');
  upright.setVert(nVertTTvert);
  const top = shape('wedgeRoundRectCallout', 40, 22, { fill: pale, line: 0.35, flipH: true }, 'Flipped, but legible');
  top.setVerticalAlign(VERTICAL_ANCHOR_TYPE_TOP);
  const members = group(
    [40, 40],
    50,
    25,
    shape('ellipse', 20, 20, { fill: green, line: 0.5 }),
    shape('rect', 20, 20, { fill: blue, line: 0.5, x: 20, y: 20, rot: 15 }),
    shape('line', 40, 40, { line: 1, lineColor: orange }),
  );

  // From here on the name means the word-processing document and hides the browser's own within
  // this function; landscape, which needs a canvas, stands outside it.
  const document = doc(
    [210, 265],
    p(
      lorem + lorem,
      justified((one) => put(one, inline(picture(address, 24, 15)), 42)),
    ),
    p(
      lorem.repeat(4),
      justified(
        (one) => put(one, anchored(shadowed(shape('rect', 45, 24, { fill: blue, line: 0.5 }, 'Square wrap')), 60, 4)),
        (one) => put(one, anchored(cropped, 0, 8)),
      ),
    ),
    p(
      lorem.repeat(4),
      justified((one) => put(one, anchored(shape('ellipse', 50, 34, { fill: green }), 65, 2, WRAPPING_TYPE_TIGHT))),
    ),
    p(
      lorem,
      justified((one) => put(one, anchored(members, 60, 6, WRAPPING_TYPE_TOP_AND_BOTTOM))),
    ),
    p(
      lorem.repeat(5),
      justified(
        (one) => put(one, anchored(textBox, 0, 4)),
        (one) => put(one, anchored(upright, 158, 0)),
        (one) => put(one, anchored(top, 70, 14)),
      ),
    ),
    p(
      lorem.repeat(2),
      justified((one) => {
        const behind = anchored(shape('cloud', 60, 20, { fill: pale }), 50, -2, WRAPPING_TYPE_NONE);
        // The cloud has no wrapping and lies behind the text, so the words run across it, while
        // the star next to it pushes them aside.
        behind.Set_BehindDoc(true);
        put(one, behind);
        put(one, anchored(shape('star5', 14, 14, { fill: orange, rot: 20 }), 150, 0, WRAPPING_TYPE_SQUARE));
      }),
    ),
  );
  document.SectPr.SetPageMargins(20, 12, 20, 10);
  document.RecalculateAllAtOnce(true);
  // Only the first page is painted, so text that runs over to a second one wouldn't be seen.
  document.DrawPage(0, graphics);
}
