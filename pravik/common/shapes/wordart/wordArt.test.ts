import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { shape } from '../../../../tests/wordDrawings.ts';
import { setHistory } from '../../base/globals.ts';
import { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import { RendererType } from '../../graphics/constants.ts';
import { openDocument } from '../../history/testModel.ts';
import { CreatePrstTxWarpGeometry } from '../geometry/presets.ts';
import type { CShape } from '../objects/CShape.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

function art(warp: string, text: string): CShape {
  openDocument();
  const result = shape('rect', 105.08, 42.54, {}, text);
  const bodyPr = result.bodyPr!.createDuplicate();
  bodyPr.prstTxWarp = CreatePrstTxWarpGeometry(warp);
  bodyPr.anchorCtr = true;
  result.setBodyPr(bodyPr);
  result.recalculate();
  return result;
}

/** Where the letters of a bent text are, in the room of the text. */
function inkOf({ txWarpStruct }: CShape): number[] {
  const checker = new CSlideBoundsChecker();
  txWarpStruct!.structure.draw(checker);
  const { min_x, min_y, max_x, max_y } = checker.Bounds;
  return [min_x, min_y, max_x, max_y].map((value) => Math.round(value) + 0);
}

test.each([
  // Between two guides text fills its room, whatever its size; along one it keeps it, and stays within the curve.
  ['textPlain', [0, 0, 100, 40]],
  ['textSlantUp', [0, 0, 100, 40]],
  ['textArchUp', [42, 0, 58, 3]],
  ['textArchDown', [42, 37, 58, 40]],
])('%s bends text to its room', (warp, ink) => {
  expect(inkOf(art(warp, 'HxxxxxxH'))).toEqual(ink);
});

test('straight edges of letters follow the curve, and the layout that is edited stays', () => {
  const drawing = art('textWave1', 'I');
  const [letter] = drawing.txWarpStruct!.structure.m_aByLines[0]![0]!.getText();
  expect(letter!.geometry.pathLst[0]!.getArrPathCommandObjects().length).toBeGreaterThan(40);
  expect(drawing.laidWidth).toBeCloseTo(100);
});

test('a PDF gets the letters as shapes, and the words unseen', () => {
  const drawn: string[] = [];
  class Recorder extends CGraphicsBase {
    constructor() {
      super(RendererType.PDF, true);
    }
    override put_GlobalAlpha = (_isOn: boolean, alpha: number): void => void (this.globalAlpha = alpha);
    override df(): void {
      drawn.push('shape');
    }
    override tg(): void {
      drawn.push(`letter ${this.globalAlpha}`);
    }
  }
  art('textWave1', 'Hi').drawText(new Recorder());
  expect(drawn).toEqual(['shape', 'shape', 'letter 0', 'letter 0']);
});
