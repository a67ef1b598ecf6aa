/*
 * Paints one named board at a time, on the page's canvas or, when the query is `?print`, into a
 * print stream. `show` takes the name from the hash, runs that entry of `boards`, and then leaves
 * the printed bytes and the name on the body for a reader to find. Boards written here build fills
 * and lines with the small helpers and draw shapes through `draw` or a painter of their own; the
 * imported ones get a function that opens a page and do the rest themselves. Sizes in CSS pixels
 * become millimetres through `mm`.
 */
import { encodeBase64 } from '#pravik/common/base/codecs/Base64.ts';
import { LineEndSize, LineEndType, LineJoinType, patternNames } from '#pravik/common/base/codes/drawing.ts';
import { setImageLoader } from '#pravik/common/base/globals.ts';
import type { CUniColor } from '#pravik/common/format/colors/CUniColor.ts';
import { CBlipFill, CBlipFillTile } from '#pravik/common/format/fills/CBlipFill.ts';
import { CSrcRect } from '#pravik/common/format/fills/CSrcRect.ts';
import { CUniFill } from '#pravik/common/format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '#pravik/common/format/fills/createFill.ts';
import { CGradFill, CGs, CPattFill, GradLin, GradPath } from '#pravik/common/format/fills/fillKinds.ts';
import { CLn } from '#pravik/common/format/lines/CLn.ts';
import { EndArrow, LineJoin } from '#pravik/common/format/lines/lineParts.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import { CGlobalImageLoader } from '#pravik/common/images/CGlobalImageLoader.ts';
import { shapePresets } from '#pravik/common/shapes/geometry/presetData.ts';
import { CreateGeometry } from '#pravik/common/shapes/geometry/presets.ts';
import { CShapeDrawer, type PaintedObject } from '#pravik/common/shapes/painter/CShapeDrawer.ts';
import { chartKindsBoard } from './chartKindsBoard.ts';
import { chartsBoard } from './chartsBoard.ts';
import { drawingsBoard } from './drawingsBoard.ts';
import { effectsBoard } from './effectsBoard.ts';
import { equationsBoard } from './equationsBoard.ts';
import { notesBoard } from './notesBoard.ts';
import { paragraphsBoard } from './paragraphsBoard.ts';
import { stylesBoard } from './styles.ts';
import { tablesBoard } from './tablesBoard.ts';
import { repaint, textBoard } from './textBoard.ts';

// Draws one of several boards, named after the "#" of the address: what a person looks at, and what the browser tests
// compare.

const isPrinted = location.search === '?print';
const ratio = devicePixelRatio;
/**
 * Millimetres in a CSS pixel, at 96 pixels to the inch: 960 pixels make 254 mm.
 */
const mm = 25.4 / 96;

function page(widthPix: number, heightPix: number): CGraphics {
  const canvas = document.querySelector('canvas')!;
  // Setting the size also empties a canvas and resets its context, so a board starts without
  // traces of the one before. The canvas holds device pixels while the style keeps CSS pixels: at
  // a ratio of 2, a board 960 wide gets 1920 dots across.
  canvas.width = widthPix * ratio;
  canvas.height = heightPix * ratio;
  canvas.style.width = `${widthPix}px`;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  const graphics = new CGraphics();
  graphics.init(context, canvas.width, canvas.height, widthPix * mm, heightPix * mm);
  return graphics;
}

/** Takes the board when the address asks to print. */
let printer: CDocumentRenderer;

/** The board's canvas, or a page of the print stream. */
function canvasOrPage(widthPix: number, heightPix: number): CGraphicsBase {
  // When printing, `printer` must exist already: `show` creates it before it runs a board. Both
  // branches take pixels and hand on millimetres.
  if (!isPrinted) return page(widthPix, heightPix);
  printer.BeginPage(widthPix * mm, heightPix * mm);
  return printer;
}

/**
 * Draws one shape in a box whose place and size are in millimetres. Saving and restoring the
 * graphics state keeps the transform and the grid setting from reaching the next shape. A null
 * preset leaves the painter without a geometry.
 */
function draw(
  graphics: CGraphicsBase,
  object: PaintedObject,
  preset: string | null,
  x: number,
  y: number,
  w: number,
  h: number,
): void {
  const transform = new CMatrix();
  transform.tx = x;
  transform.ty = y;
  graphics.SaveGrState();
  graphics.SetIntegerGrid(false);
  graphics.transform3(transform);
  const geometry = preset ? CreateGeometry(preset) : null;
  // The geometry is worked out for this box before the painter gets it; the same `w` and `h` go in
  // as the shape's extents, so outline and fill agree.
  geometry?.Recalculate(w, h);
  const painter = new CShapeDrawer();
  painter.fromShape2({ ...object, extX: w, extY: h, TransformMatrix: transform }, graphics, geometry);
  painter.draw(geometry);
  graphics.RestoreGrState();
}

/**
 * Reads two hex digits at a time, without a leading "#": 'ffd966' gives 255, 217, 102.
 */
const color = (hex: string): [number, number, number] =>
  [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as [number, number, number];

/**
 * Wraps a fill and calculates it at once, so that it is ready when the painter takes it. The nulls
 * leave the calculation nothing to look colours up in, which suits the plain RGB colours used
 * here.
 */
function fillOf(fill: CUniFill['fill'], transparent?: number): CUniFill {
  const result = new CUniFill();
  result.fill = fill;
  result.transparent = transparent;
  result.calculate(null, null, null, null, null);
  return result;
}
const solid = (hex: string): CUniFill => {
  const fill = CreateSolidFillRGB(...color(hex));
  fill.calculate(null, null, null, null, null);
  return fill;
};
/**
 * Takes the colour out of a whole solid fill, because there it has been calculated already.
 */
const uniColor = (hex: string): CUniColor => (solid(hex).fill as { color: CUniColor }).color;

/**
 * `w` counts 36 000 units to the millimetre, so a width of 0.25 becomes 9000. What `more` holds is
 * assigned last and wins over the fill and width set here.
 */
function line(hex: string, width: number, more: Partial<CLn> = {}): CLn {
  const result = new CLn();
  result.Fill = solid(hex);
  result.w = width * 36_000;
  return Object.assign(result, more);
}

/**
 * A stop pairs a position with a hex colour. Positions run from 0 to 100 000, so 50 000 lies
 * halfway.
 */
function gradient(stops: [number, string][], more: Partial<CGradFill>): CUniFill {
  const fill = new CGradFill();
  fill.colors = stops.map(([pos, hex]) => Object.assign(new CGs(), { pos, color: uniColor(hex) }));
  return fillOf(Object.assign(fill, more));
}

/**
 * The key is the name in the address. `text`, `styles` and `page` draw on the canvas even when the
 * address asks to print; the others take whichever target `canvasOrPage` gives.
 */
const boards: Record<string, () => void | Promise<void>> = {
  text: () => textBoard(page),
  styles: () => stylesBoard(page),
  paragraphs: () => paragraphsBoard(canvasOrPage),
  equations: () => equationsBoard(canvasOrPage),
  tables: () => tablesBoard(canvasOrPage),
  drawings: () => drawingsBoard(canvasOrPage),
  effects: () => effectsBoard(canvasOrPage),
  charts: () => chartsBoard(canvasOrPage),
  chartKinds: () => chartKindsBoard(canvasOrPage, false),
  chartStyles: () => chartKindsBoard(canvasOrPage, true),
  notes: () => notesBoard(canvasOrPage),

  // Times repeated painting of many shapes and leaves the result on the body. Geometries, brush,
  // pen and transforms are made beforehand, so the timed function does little but set a transform
  // and paint.
  async page() {
    const graphics = page(794, 1123);
    const names = Object.keys(shapePresets);
    const geometries = names.map((name) => {
      const geometry = CreateGeometry(name);
      geometry.Recalculate(9, 7);
      return geometry;
    });
    const shape = { brush: solid('5b9bd5'), pen: line('1f4e79', 0.3), extX: 9, extY: 7 };
    // Rows of 18, in millimetres: index 20 is the third in the second row, at x = 10 + 2 × 10.5 =
    // 31 and y = 130 + 12 = 142.
    const transforms = Array.from({ length: 200 }, (_, index) =>
      Object.assign(new CMatrix(), { tx: 10 + (index % 18) * 10.5, ty: 130 + Math.floor(index / 18) * 12 }),
    );
    const painter = new CShapeDrawer();
    const time = await repaint(graphics, (index) => {
      const transform = transforms[index]!;
      // The presets start again from the first when the index passes their number. The transforms
      // don't, so the index must stay below 200.
      const geometry = geometries[index % geometries.length]!;
      graphics.transform3(transform);
      painter.fromShape2({ ...shape, TransformMatrix: transform }, graphics, geometry);
      painter.draw(geometry);
    });
    document.body.dataset['time'] = String(time);
  },

  shapes() {
    const names = Object.keys(shapePresets);
    const columns = 17;
    const cell = 64;
    // The height follows the number of presets: a last row that is only partly filled still counts
    // as a whole one.
    const graphics = canvasOrPage(columns * cell, Math.ceil(names.length / columns) * cell);
    names.forEach((name, index) => {
      // A shape of 44 by 38 pixels in a cell of 64 leaves 10 pixels at the left and right, 12
      // above and 14 below.
      const x = ((index % columns) * cell + 10) * mm;
      const y = (Math.floor(index / columns) * cell + 12) * mm;
      draw(graphics, { brush: solid('5b9bd5'), pen: line('1f4e79', 0.3) }, name, x, y, 44 * mm, 38 * mm);
    });
  },

  async fills() {
    const graphics = canvasOrPage(960, 640);
    const pen = line('333333', 0.25);
    // Angles are stored in units of 60 000 to the degree: 45 becomes 2 700 000.
    const lin = (angle: number, scale = false): GradLin =>
      Object.assign(new GradLin(), { angle: angle * 60_000, scale });
    const path = (kind: number, ...edges: number[]): GradPath =>
      Object.assign(new GradPath(), { path: kind, rect: new CSrcRect(...edges) });
    const stops: [number, string][] = [
      [0, 'ffd966'],
      [50_000, 'c55a11'],
      [100_000, '3b1f66'],
    ];
    // The picture is drawn here and used by its data address, so the board needs no image file.
    // Its triangle stands left of the middle, which makes a mirrored tile tell itself apart.
    const source = document.createElement('canvas');
    source.width = 40;
    source.height = 30;
    const context = source.getContext('2d')!;
    context.fillStyle = '#f4b183';
    context.fillRect(0, 0, 40, 30);
    context.fillStyle = '#385723';
    context.beginPath();
    context.moveTo(4, 26);
    context.lineTo(14, 4);
    context.lineTo(24, 26);
    context.fill();
    const address = source.toDataURL();
    const loader = new CGlobalImageLoader(null);
    setImageLoader(loader);
    // The drawing below runs straight through without waiting, so the picture has to be in the
    // loader before a fill names it.
    await new Promise<void>((loaded) => loader.LoadImagesWithCallback([address], () => loaded()));
    const picture = (more: Partial<CBlipFill>): CUniFill =>
      fillOf(Object.assign(new CBlipFill(), { RasterImageId: address }, more));
    const tile = (more: Partial<CBlipFillTile>): CBlipFillTile =>
      Object.assign(new CBlipFillTile(), { sx: 100_000, sy: 100_000 }, more);

    const fills = [
      solid('70ad47'),
      Object.assign(solid('70ad47'), { transparent: 100 }),
      gradient(stops, { lin: lin(0) }),
      gradient(stops, { lin: lin(45) }),
      gradient(stops, { lin: lin(45, true) }),
      gradient(stops, { lin: lin(90) }),
      gradient(stops, { path: path(0, 50, 50, 50, 50) }),
      gradient(stops, { path: path(1, 50, 50, 50, 50) }),
      gradient(stops, { path: path(1, 0, 0, 0, 0) }),
      picture({}),
      picture({ srcRect: new CSrcRect(25, 0, 75, 100) }),
      picture({ tile: tile({}) }),
      picture({ tile: tile({ flip: 3, sx: 60_000, sy: 60_000 }) }),
      picture({ tile: tile({ algn: 3 }) }),
    ];
    // Rows of seven, where the order of `fills` sets both place and shape. Index 9 is odd and
    // gives an ellipse in the third column of the second row, at 2 × 136 + 10 = 282 and 90 + 10 =
    // 100 pixels.
    fills.forEach((brush, index) => {
      draw(
        graphics,
        { brush, pen },
        index % 2 ? 'ellipse' : 'roundRect',
        ((index % 7) * 136 + 10) * mm,
        (Math.floor(index / 7) * 90 + 10) * mm,
        120 * mm,
        76 * mm,
      );
    });
    // The pattern's type is its index in `patternNames`, so the order of that list decides what
    // appears where. The rows begin at 200 pixels, below the fills, which end at 176.
    patternNames.forEach((_, index) => {
      const pattern = Object.assign(new CPattFill(), {
        ftype: index,
        fgClr: uniColor('203864'),
        bgClr: uniColor('ffffff'),
      });
      draw(
        graphics,
        { brush: fillOf(pattern), pen },
        'rect',
        ((index % 14) * 68 + 8) * mm,
        (Math.floor(index / 14) * 56 + 200) * mm,
        58 * mm,
        44 * mm,
      );
    });
    ['can', 'cube', 'bevel', 'foldedCorner', 'smileyFace', 'horizontalScroll', 'actionButtonHelp'].forEach(
      (name, index) => {
        const brush = index % 2 ? gradient(stops, { lin: lin(90) }) : solid('ed7d31');
        draw(graphics, { brush, pen }, name, (index * 136 + 20) * mm, 440 * mm, 100 * mm, 80 * mm);
      },
    );
  },

  lines() {
    const graphics = canvasOrPage(900, 620);
    const ends = Object.entries(LineEndType).filter(([name]) => name !== 'None');
    let y = 16;
    // One band for each width, with tops at 16, 76 and 136 pixels.
    for (const width of [0.25, 1, 2]) {
      ends.forEach(([, type], index) => {
        // The head's size changes with the place in the row, small, middle, large and small again,
        // while the tail stays large for comparison.
        const size = [LineEndSize.Small, LineEndSize.Mid, LineEndSize.Large][index % 3]!;
        const end = (w: number) => Object.assign(new EndArrow(), { type, len: w, w });
        const pen = line('c00000', width, { headEnd: end(size), tailEnd: end(LineEndSize.Large) });
        draw(graphics, { pen }, 'line', (index * 125 + 20) * mm, y * mm, 85 * mm, 20 * mm);
      });
      y += 60;
    }
    // One line for each dash code from 0 to 10, at 200 to 360 pixels. A box of height 0 makes the
    // line level.
    for (let dash = 0; dash < 11; dash++) {
      draw(
        graphics,
        { pen: line('2f5496', 0.75, { prstDash: dash }) },
        'line',
        20 * mm,
        (200 + dash * 16) * mm,
        380 * mm,
        0,
      );
    }
    [LineJoinType.Miter, LineJoinType.Round, LineJoinType.Bevel].forEach((type, index) => {
      const pen = line('548235', 3, { Join: new LineJoin(type) });
      draw(graphics, { pen }, 'triangle', (440 + index * 140) * mm, 210 * mm, 90 * mm, 80 * mm);
    });
    const arrow = Object.assign(new EndArrow(), {
      type: LineEndType.Triangle,
      len: LineEndSize.Mid,
      w: LineEndSize.Mid,
    });
    ['curvedConnector3', 'bentConnector3', 'arc'].forEach((name, index) => {
      const pen = line('7030a0', 1, { tailEnd: arrow, headEnd: arrow });
      draw(graphics, { pen }, name, (440 + index * 140) * mm, 330 * mm, 90 * mm, 60 * mm);
    });
    // These rules bypass `draw`, so they set the transform and colour themselves.
    for (const [index, width] of [0, 0.1, 0.25, 0.5, 1].entries()) {
      graphics.transform(1, 0, 0, 1, 0, 0);
      graphics.p_color(0, 0, 0, 255);
      // The rule's number goes to the graphics and also moves the line, so that the variants don't
      // cover each other: level lines span 20 to 100, 120 to 200 and 220 to 300 pixels.
      for (const rule of [0, 1, 2] as const) {
        graphics.drawHorLine(rule, (430 + index * 24) * mm, (20 + rule * 100) * mm, (100 + rule * 100) * mm, width);
        graphics.drawVerLine(rule, (340 + index * 40 + rule * 10) * mm, 430 * mm, 520 * mm, width);
      }
    }
  },
};

/**
 * `done` is removed first and set last, so it is absent while a board is at work and stays absent
 * if one fails. An unknown name draws nothing but still ends with `done`. The new printer keeps
 * pages of an earlier board out of `printed`.
 */
async function show(): Promise<void> {
  const board = location.hash.slice(1) || 'shapes';
  delete document.body.dataset['done'];
  printer = new CDocumentRenderer();
  await boards[board]?.();
  document.body.dataset['printed'] = encodeBase64(printer.Memory.GetData());
  document.body.dataset['done'] = board;
}

addEventListener('hashchange', show);
await show();
