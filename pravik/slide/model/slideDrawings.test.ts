import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';

beforeAll(useFontPack);

test('the handle of bent text bends it; when that is undone, the shape is still selected', () => {
  const bent = '<a:prstTxWarp prst="textSlantUp"><a:avLst/></a:prstTxWarp>';
  const presentation = openSlide(box(p('Bent'), { place: [50, 50, 200, 100], body: `>${bent}` }));
  const controller = presentation.getGraphicController(0)!;
  const shape = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  const handleOf = (): [number, number] => {
    presentation.Slides[0]!.recalculate();
    const { geometry, matrix } = shape.getAdjustedOutlines().find(({ isWarp }) => isWarp)!;
    const { posX, posY } = geometry.ahXYLst[0]!;
    return toFrame(matrix, posX, posY);
  };
  controller.selectObject(shape, 0);
  const [x, y] = handleOf();
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  presentation.OnMouseDown(mouse, x, y, 0);
  presentation.OnMouseMove(mouse, x, y - 3, 0);
  presentation.OnMouseUp(mouse, x, y - 3, 0);
  expect(handleOf()[1]).toBeCloseTo(y - 3, 1);
  presentation.Document_Undo();
  expect([handleOf()[1].toFixed(2), controller.getSelectedArray().includes(shape)]).toEqual([y.toFixed(2), true]);
});
