/*
 * Checks text that is held and painted as shapes, from the bending of its letters to the parts
 * that an animation plays. Most tests open a document, build a shape with text, recalculate it,
 * and then read the recorded structure or paint it into a stand-alone graphics object. That object
 * either gathers bounds or is a small subclass that notes the calls it gets. The history is shared
 * by the whole module, so a document has to be opened before its shapes are built, and the history
 * is cleared after each test.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument as openText, p } from '../../../../tests/openedDocument.ts';
import { shape } from '../../../../tests/wordDrawings.ts';
import { drawScaled } from '../../../word/run/letterScale.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { nTWTNone } from '../../base/codes/binary/presentationBinary.ts';
import { setHistory } from '../../base/globals.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CGradFill } from '../../format/fills/fillKinds.ts';
import { CDocumentColor } from '../../formatting/CDocumentColor.ts';
import { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import {
  CLineStructure_DrawType_Content,
  DRAW_COMMAND_CONTENT,
  DRAW_COMMAND_LINE,
  DRAW_COMMAND_PARAGRAPH,
  ITERATEDATA_TYPE_ALL,
  ITERATEDATA_TYPE_LETTER,
  ITERATEDATA_TYPE_WORD,
  RendererType,
} from '../../graphics/constants.ts';
import { openDocument } from '../../history/testing/boxes.ts';
import { CreatePrstTxWarpGeometry } from '../geometry/presets.ts';
import type { CShape } from '../objects/CShape.ts';
import { CTextDrawer } from './CTextDrawer.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

/**
 * The sizes leave a round room for the text: 105.08 by 42.54 less insets of 5.08 and 2.54 is 100
 * by 40, the numbers that the expectations use. The warp has to be set before `recalculate`, which
 * computes the bent structure.
 */
function art(warp: string, text: string, height = 42.54): CShape {
  openDocument();
  const result = shape('rect', 105.08, height, {}, text);
  const bodyPr = result.bodyPr!.createDuplicate();
  bodyPr.prstTxWarp = CreatePrstTxWarpGeometry(warp);
  bodyPr.anchorCtr = true;
  result.setBodyPr(bodyPr);
  result.recalculate();
  return result;
}

/** Where the letters of a bent text are, in the room of the text. */
function boundsOf({ txWarpStruct }: CShape): number[] {
  const checker = new CSlideBoundsChecker();
  // No matrix is passed, so the bounds stay in the coordinates of the room, not of the page.
  txWarpStruct!.structure.draw(checker);
  const { min_x, min_y, max_x, max_y } = checker.Bounds;
  return [min_x, min_y, max_x, max_y];
}
/**
 * Adding 0 turns -0 into 0. Rounding -0.3 gives -0, which `toEqual` tells apart from 0.
 */
const inkOf = (drawing: CShape): number[] => boundsOf(drawing).map((value) => Math.round(value) + 0);

// Each row holds left, top, right and bottom, with y growing downwards. On the arch the ink ends
// at 0, the top of the room, and rises to -2; on the bowl it starts at 40 and hangs to 42. Both
// are centred on 50.
test.each([
  // Between two guides text fills its room, whatever its size; along one it keeps it, and stands outside of the curve.
  ['textPlain', [0, 0, 100, 40]],
  ['textSlantUp', [0, 0, 100, 40]],
  ['textArchUp', [42, -2, 58, 0]],
  ['textArchDown', [42, 40, 58, 42]],
])('%s bends text to its room', (warp, ink) => {
  expect(inkOf(art(warp, 'HxxxxxxH'))).toEqual(ink);
});

test('bent letters fill their shape, though their lines are not broken', () => {
  const drawing = art('textPlain', 'Hi');
  const bodyPr = drawing.bodyPr!.createDuplicate();
  const isAsLargeAsText = (warp: string): boolean => {
    drawing.setBodyPr(Object.assign(bodyPr, { wrap: nTWTNone, prstTxWarp: CreatePrstTxWarpGeometry(warp) }));
    return drawing.checkAutofit();
  };
  // Both calls change the same copy, so the cases differ in the warp alone. `textNoShape` is the
  // counterpart: without a bend, the unbroken line does set the size.
  expect(['textPlain', 'textNoShape'].map(isAsLargeAsText)).toEqual([false, true]);
});

test('a long text leaves out the ends of a flat arch, where its letters would be torn apart', () => {
  const [left = 0, , right = 0] = boundsOf(art('textArchUp', 'H'.repeat(45), 8));
  // Letters on the steep ends would lean out sideways past 0 or 100; one unit of play is left on
  // each side.
  expect([left > -1, right < 101]).toEqual([true, true]);
});

test('straight edges of letters follow the curve, and the layout that is edited stays', () => {
  const drawing = art('textWave1', 'I');
  const [letter] = drawing.txWarpStruct!.structure.m_aByLines[0]![0]!.getText();
  expect(letter!.geometry.pathLst[0]!.getArrPathCommandObjects().length).toBeGreaterThan(40);
  expect(drawing.laidWidth).toBeCloseTo(100);
  // A press on the lower half of the large letter goes into the text, whose line is small.
  expect([drawing.contentHeight < 10, drawing.hitInTextRect(50, 35)]).toEqual([true, true]);
});

test('a PDF gets the letters as shapes, and the words unseen, also while the cursor is in them', () => {
  const drawn: string[] = [];
  class Recorder extends CGraphicsBase {
    constructor() {
      super(RendererType.PDF, true);
    }
    /**
     * Keeps the alpha, so that each letter can be noted with the value in force when it is drawn.
     */
    override put_GlobalAlpha = (_isOn: boolean, alpha: number): void => void (this.globalAlpha = alpha);
    override df(): void {
      drawn.push('shape');
    }
    override tg(): void {
      drawn.push(`letter ${this.globalAlpha}`);
    }
  }
  const drawing = art('textWave1', 'Hi');
  drawing.isTextEdited = () => true;
  drawing.drawText(new Recorder());
  // Two letters leave four entries: both shapes first, then both letters at alpha 0.
  expect(drawn).toEqual(['shape', 'shape', 'letter 0', 'letter 0']);
});

test('letters with a line or several colours are painted as shapes, until another colour is chosen', () => {
  openDocument();
  const box = shape('rect', 100, 40, {}, 'Hi');
  const run = box.textBoxContent!.GetFirstParagraph()!.Content[0] as ParaRun;
  const gradient = new CUniFill();
  gradient.fill = new CGradFill();
  run.Set_TextFill(gradient);
  box.recalculate();
  expect(box.txWarpStructNoTransform!.structure.m_aByLines[0]![0]!.getText()[0]!.brush?.type).toBe(gradient.type);
  const clips: number[] = [];
  class Clips extends CGraphicsBase {
    override AddClipRect(_x: number, _y: number, w: number, h: number): void {
      clips.push(w, h);
    }
  }
  box.drawText(new Clips());
  // Equality of the whole list also proves that the clip is set just once.
  expect(clips).toEqual([box.clipRect!.w, box.clipRect!.h]);
  run.Apply_Pr({ Color: new CDocumentColor(255, 0, 0) });
  box.recalcText();
  box.recalculate();
  // Null means that the plain colour has replaced the gradient and no shapes are kept for the
  // letters.
  expect(box.txWarpStructNoTransform).toBeNull();
});

test('shapes of letters stay in their turned cell, wherever the text box lies on the page', () => {
  const turned = '<w:tcPr><w:textDirection w:val="btLr"/></w:tcPr>';
  const row = `<w:tr><w:trPr><w:trHeight w:val="1000"/></w:trPr><w:tc>${turned}${p('HHH')}</w:tc></w:tr>`;
  const table = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="1000"/></w:tblGrid>${row}</w:tbl>`;
  const place = 'position:absolute;margin-left:150pt;margin-top:100pt;width:100pt;height:100pt';
  const document = openText(
    `<w:p><w:r><w:pict><v:rect style="${place}"><v:textbox><w:txbxContent>${table}${p('')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>`,
  );
  const box = document.GetAllDrawingObjects()[0]!.GraphicObj as CShape;
  const gradient = new CUniFill();
  gradient.fill = new CGradFill();
  box.getDocContent()!.CheckRunContent((run: ParaRun) => {
    run.Set_TextFill(gradient);
    return false;
  });
  box.recalcText();
  box.recalculate();
  const checker = new CSlideBoundsChecker();
  box.txWarpStructNoTransform!.structure.draw(checker);
  const { min_x, min_y, max_x, max_y } = checker.Bounds;
  const [width, height] = [max_x - min_x, max_y - min_y];
  // The cell measures 1000 twentieths of a point, about 17.6 mm, so 20 bounds it. The box starts
  // about 53 mm across and 35 mm down the page, so an offset of the page that slipped in would
  // break the limits. Three letters in a row are taller than wide only if they are turned.
  expect([min_x > 0, min_y > 0, max_x < 20, max_y < 20, height > 2 * width]).toEqual([true, true, true, true, true]);
});

test('letters that are widened in their line are so as shapes', () => {
  const drawer = new CTextDrawer(100, 40, null);
  const commands = [DRAW_COMMAND_CONTENT, DRAW_COMMAND_PARAGRAPH, DRAW_COMMAND_LINE];
  // A line can only be recorded inside a paragraph, and that inside the content, so the commands
  // open in this order and are closed as many times.
  for (const command of commands) drawer.Start_Command(command, {}, 0, CLineStructure_DrawType_Content);
  drawScaled(drawer, 2, 10, () => drawer.TableRect(10, 1, 5, 6));
  for (const _ of commands) drawer.End_Command();
  const checker = new CSlideBoundsChecker();
  drawer.m_oDocContentStructure!.draw(checker);
  const { min_x, min_y, max_x, max_y } = checker.Bounds;
  // Widening by 2 from x = 10 takes the right edge from 15 to 10 + 2 * 5 = 20, while the height
  // stays 1 to 7.
  expect([min_x, min_y, max_x, max_y].map(Math.round)).toEqual([10, 1, 20, 7]);
});

// Each pair counts letters and pieces of underline. "One wo d" has words of 3, 2 and 1 letters,
// and spaces count as none. The undivided text has a single underline, so the 1 in every other
// pair shows that it was cut where the next part begins.
test.each([
  [ITERATEDATA_TYPE_ALL, [[6, 1]]],
  [
    ITERATEDATA_TYPE_WORD,
    [
      [3, 1],
      [2, 1],
      [1, 1],
    ],
  ],
  [
    ITERATEDATA_TYPE_LETTER,
    [
      [1, 1],
      [1, 1],
      [1, 1],
      [1, 1],
      [1, 1],
      [1, 1],
    ],
  ],
])('an animation of kind %i gets its parts of a text, each with its underline', (kind, parts) => {
  openDocument();
  const box = shape('rect', 100, 40, {}, 'One wo d');
  (box.textBoxContent!.GetFirstParagraph()!.Content[0] as ParaRun).SetUnderline(true);
  box.recalculate();
  const [paragraph] = box.getDocStructure({ 0: kind })!.m_aContent;
  expect(
    paragraph!.m_aWrapperElementsCache.map(({ pieces, foreground }) => [pieces.length, foreground.length]),
  ).toEqual(parts);
});
