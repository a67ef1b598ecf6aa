/*
 * Runs the sheet's controller on real shapes, without a sheet around it. One test sends cell
 * commands to two shapes and counts the steps to undo; the other follows typing, adding a picture
 * and grouping in one go, so each part builds on the drawings and selection left by the one
 * before.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { openGround } from '../../../../tests/drawingGround.ts';
import { runsOf, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { shape } from '../../../../tests/wordDrawings.ts';
import { kwe_CParagraphProperty } from '../../../word/interface/paragraphRecords.ts';
import { nVertTTvert270, VERTICAL_ANCHOR_TYPE_CENTER } from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweVAlign } from '../../base/codes/cellFormatting.ts';
import { align_Center } from '../../base/codes/textFormatting.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { SheetDrawingsController } from './SheetDrawingsController.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const open = (...drawings: CGraphicObjectBase[]) => openGround(SheetDrawingsController, drawings);

test('the commands of cells format the selected drawings and all that they say; what has no sense for them does nothing', () => {
  const boxes = [shape('rect', 40, 20, {}, 'One'), shape('rect', 40, 20, { x: 60 }, 'Two')];
  const { controller, steps } = open(...boxes);
  controller.selectAll();
  // 45 is not among the known directions, so the command answers false before a step is opened.
  expect([controller.setCellAngle(45), steps.length]).toEqual([false, 0]);
  controller.setCellAngle(90);
  // Shapes have no justified anchor: `Just` is stored as the centre, which is why `Center` is read
  // back below.
  controller.setCellVertAlign(c_oKweVAlign.Just);
  expect(boxes.map((one) => [one.getBodyPr().vert, one.getBodyPr().anchor])).toEqual([
    [nVertTTvert270, VERTICAL_ANCHOR_TYPE_CENTER],
    [nVertTTvert270, VERTICAL_ANCHOR_TYPE_CENTER],
  ]);
  expect(controller.getCellVertAlign()).toBe(c_oKweVAlign.Center);
  const record = new kwe_CParagraphProperty();
  Object.assign(record, { Jc: align_Center, SmallCaps: true });
  controller.applyParagraphProps(record);
  const textPr = controller.getParagraphTextPr();
  // `Caps` is false and not undefined, because setting small capitals also switches off all
  // capitals. The three steps are the angle, the alignment and the paragraph record, one for each
  // command although two shapes change.
  expect([
    boxes[1]!.getDocContent()!.GetFirstParagraph()!.Pr.Jc,
    textPr?.SmallCaps,
    textPr?.Caps,
    steps.length,
  ]).toEqual([align_Center, true, false, 3]);
});

test('typing goes on in the text of the selected shape; pictures come above the others; drawings become a group', () => {
  const box = shape('rect', 40, 20, {}, 'One');
  const { controller, drawings } = open(box);
  controller.selectAll();
  // No text has the cursor yet, so typing starts in the only selected shape. The codes are a space
  // and one code point above 16 bits, which must arrive as a single character.
  expect(controller.enterText([32, 0x1f600])).toBe(true);
  expect(runsOf(box.getDocContent()!.GetFirstParagraph()!)).toBe('One 😀');
  controller.drawingObjects.enterText(null, 0);
  // `addImageFromParams` opens no step of its own, so the call is wrapped in one.
  controller.changeDrawings(0, () => controller.addImageFromParams('picture.png', 50, 10, 20, 20));
  expect(controller.getSelectedArray()).toEqual([drawings[1]]);
  controller.selectAll();
  const group = controller.createGroup()!;
  // The shape spans 0 to 40 and the picture 50 to 70, so the group is 70 wide.
  expect([drawings.length, group.spTree.length, group.extX]).toEqual([1, 2, 70]);
});
