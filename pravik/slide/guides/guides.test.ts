/*
 * Checks guides and the grid from the pointer down to the saved file. Drags go through the
 * controller as a user's would, and the outcome is read from the presentation as short strings.
 * The steps of the first test build on each other, up to a file that is written and read into an
 * empty presentation. The second test covers which grid spacings are accepted.
 */
import { beforeAll, expect, test } from 'vitest';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { CPresentation } from '../model/CPresentation.ts';
import { GdPosToMm } from './ViewProperties.ts';

beforeAll(useFontPack);

/**
 * The button has to count as held, or the first move would end the drag before it has moved
 * anything.
 */
const event = { IsLocked: true, AltKey: false, ShiftKey: false, CtrlKey: false, ClickCount: 1 } as CMouseEventHandler;

function dragOn(presentation: CPresentation, from: readonly [number, number], to: readonly [number, number]): void {
  const controller = presentation.getGraphicController(0)!;
  const hit = controller.hitTest(...from, 0, event);
  controller.pressHit(hit, event, ...from, 0);
  controller.onMouseMove(event, ...to, 0);
  controller.onMouseUp(event, ...to, 0);
}
/**
 * Places are kept in whole steps of 25.4 / 576 mm, so they are rounded to millimetres here: 119.99
 * reads as 120.
 */
const guidesOf = (presentation: CPresentation): string[] =>
  presentation.getGuides().map((guide) => `${guide.isHorizontal() ? '-' : '|'}${Math.round(GdPosToMm(guide.pos))}`);

test('guides are added, moved and dragged off the slide, step by step, and are there in the saved file', () => {
  const presentation = openSlide(box(p('a')));
  presentation.addGuide(true);
  presentation.addGuide(false);
  expect(guidesOf(presentation)).toEqual(['-95', '|127']);

  dragOn(presentation, [40, 95.3], [60, 95.8]);
  expect(guidesOf(presentation), 'along itself, a guide does not move').toEqual(['-95', '|127']);
  dragOn(presentation, [40, 95.3], [60, 120]);
  expect(guidesOf(presentation)).toEqual(['-120', '|127']);
  // The guide ends at -4, left of the slide, and is dropped from the list. One undo brings it back
  // and leaves the earlier move of the other guide alone.
  dragOn(presentation, [127, 150], [-4, 150]);
  expect(guidesOf(presentation)).toEqual(['-120']);
  presentation.Document_Undo();
  expect(guidesOf(presentation)).toEqual(['-120', '|127']);

  presentation.setSnappingToGrid(true);
  presentation.setGridSpacing(5);
  // The presentation passes through its binary form into a pptx file and back, so a value lost in
  // either direction would show below.
  const file = binaryToPptx(
    new PresentationWriter(presentation).write(),
    () => undefined,
    () => undefined,
  );
  const again = new CPresentation();
  const store = { has: () => false, write: () => undefined };
  new PresentationReader(again).Read(pptxToBinary(file, store, () => undefined));
  expect([guidesOf(again), again.isShowingGuides(), again.isSnappingToGrid(), again.getGridSpacingMM()]).toEqual([
    ['-120', '|127'],
    true,
    true,
    5,
  ]);
});

// Spacings above 50.8 mm are divided by 1024 first, so 1024 gives 1. A million gives about 977,
// still too wide, and falls back to the usual 25.4 / 12, as 0 does.
test.each([
  ['as it stands', 5, 5],
  ['older files count finer', 1024, 1],
  ['without a spacing', 0, 25.4 / 12],
  ['beyond all measure', 1e6, 25.4 / 12],
])('the grid is one that drawings can be put on: %s', (_name, spacing, expected) => {
  const presentation = new CPresentation();
  presentation.setGridSpacing(spacing);
  expect(presentation.getGridSpacingMM()).toBeCloseTo(expected);
});
