/*
 * Opens small slides and text documents in memory, runs the arranging, grouping and layering
 * commands on their drawings, and compares where these lie before and after. Places are read
 * through the page transforms of the innermost drawings, so a drawing gives the same numbers alone
 * and inside a group. The tests lean on the shared history, made anew before each one: the number
 * of undos they take is itself a check of how many steps the commands recorded.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p as slideText } from '../../../../tests/openedSlide.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { anchored, inline, put, shape } from '../../../../tests/wordDrawings.ts';
import { History } from '../../base/globals.ts';
import { mmPerPoint } from '../../base/units.ts';
import type { CHistory } from '../../history/CHistory.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { CSignatureLine } from '../../shapes/objects/CSignatureLine.ts';
import { leavesOf } from './drawingTraits.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const point = mmPerPoint;
/** Where drawings lie on their page, and how they are turned: the members of groups, too. In points and degrees. */
const placesOf = (drawings: readonly CGraphicObjectBase[]) =>
  leavesOf(drawings).map((drawing) => {
    const { transform, extX, extY } = drawing;
    // The middle of the frame is compared, as turning or mirroring a drawing around it leaves it
    // in place.
    const [x, y] = [transform.TransformPointX(extX / 2, extY / 2), transform.TransformPointY(extX / 2, extY / 2)];
    const turned = (Math.atan2(transform.shy, transform.sx) * 180) / Math.PI;
    // Adding 0 makes -0 a plain 0, which toEqual would otherwise tell apart.
    return [x / point, y / point, turned].map((value) => Math.round(value) + 0);
  });

function slideOf(...places: (readonly [number, number, number, number])[]) {
  // Each place is left, top, width and height in points, so [10, 10, 20, 20] has its middle at 20,
  // 20.
  const presentation = openSlide(places.map((place, index) => box(slideText(`${index}`), { place })).join(''));
  const slide = presentation.Slides[0]!;
  const read = () => {
    // Transforms follow a changed frame only once the drawing is calculated again, so every
    // reading starts with that.
    for (const drawing of slide.cSld.spTree) drawing.recalculate();
    return placesOf(slide.cSld.spTree);
  };
  read();
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  return { presentation, slide, controller, read };
}

// Expected are middles, in points. To the left, all start at 10, so each middle is 10 plus half a
// width. The lowest end is 90 + 10 = 100, which puts middles at 90, 90 and 95. For equal room, the
// span from 10 to 260 less widths of 120 leaves 130, or 65 per gap: the second starts at 30 + 65 =
// 95 and has its middle at 115.
test.each<[string, (controller: ReturnType<typeof slideOf>['controller']) => unknown, number[][]]>([
  [
    'left',
    (controller) => controller.alignLeft(true),
    [
      [10 + 10, 20],
      [10 + 20, 50],
      [10 + 30, 95],
    ],
  ],
  [
    'bottom',
    (controller) => controller.alignBottom(true),
    [
      [20, 90],
      [120, 90],
      [230, 95],
    ],
  ],
  [
    'down the middle of the slide',
    (controller) => controller.alignCenter(),
    [
      [360, 20],
      [360, 50],
      [360, 95],
    ],
  ],
  [
    'with the same room between them',
    (controller) => controller.distributeDrawings(true),
    [
      [20, 20],
      [115, 50],
      [230, 95],
    ],
  ],
])('drawings are brought into line: %s', (_name, arrange, expected) => {
  const { presentation, controller, read } = slideOf([10, 10, 20, 20], [100, 40, 40, 20], [200, 90, 60, 10]);
  const before = read();
  arrange(controller);
  expect(read().map((place) => place.slice(0, 2))).toEqual(expected);
  // One undo has to bring all three back, since a command moves them in a single step.
  presentation.Document_Undo();
  expect(read()).toEqual(before);
});

test('a group leaves its members where they are, and so does taking it apart, when it was turned, mirrored and sized', () => {
  const { presentation, slide, controller, read } = slideOf([10, 10, 20, 20], [100, 40, 40, 20], [200, 90, 60, 10]);
  const before = read();
  const group = controller.createGroup()!;
  // The tree holds one group now, yet the reading still lists three members, in their old order.
  expect([slide.cSld.spTree, controller.getSelectedArray(), read()]).toEqual([[group], [group], before]);
  controller.flipDrawings(true);
  controller.turnDrawings(Math.PI / 6);
  const turned = read();
  // Without this, the comparison after ungrouping would also pass if mirroring and turning did
  // nothing.
  expect(turned).not.toEqual(before);
  controller.unGroup();
  expect([slide.cSld.spTree.length, controller.getSelectedArray().length, read()]).toEqual([3, 3, turned]);
  // Four steps: grouping, mirroring, turning and ungrouping.
  for (let step = 0; step < 4; step++) presentation.Document_Undo();
  expect([slide.cSld.spTree.length, read()]).toEqual([3, before]);
});

test('a member of a turned and mirrored group turns and mirrors as it is seen', () => {
  const { slide, controller, read } = slideOf([10, 10, 20, 20], [100, 40, 40, 20]);
  // Taken before grouping, after which the tree of the slide holds only the group.
  const [member] = slide.cSld.spTree;
  controller.createGroup();
  controller.flipDrawings(true);
  controller.turnDrawings(Math.PI / 6);
  const angle = (): number => read()[0]![2]!;
  const before = angle();
  controller.selectMember(member!, 0);
  controller.turnDrawings(Math.PI / 4);
  // Inside a mirrored group the member's own rotation has to shrink for its seen angle to grow,
  // hence the sign from outerTurn.
  expect(angle()).toBe(before + 45);
  controller.flipDrawings(true);
  // Mirroring across takes an angle a to 180 - a: -105 becomes 285, which reads as -75.
  expect(Math.abs(angle())).toBe(180 - Math.abs(before + 45));
  controller.flipDrawings(false);
  // Mirrored both across and down, a drawing is half a turn from where it began, so only multiples
  // of 180 may remain.
  expect((angle() - before - 45) % 180).toBe(0);
});

test('a line for a signature stays out of groups', () => {
  const { controller, slide } = slideOf([10, 10, 20, 20], [100, 40, 40, 20], [200, 90, 60, 10]);
  (slide.cSld.spTree[1] as CShape).setSignature(new CSignatureLine());
  controller.createGroup();
  // The two others are enough for a group, which comes to lie above the line left out.
  expect(slide.cSld.spTree.map((drawing) => drawing.isGroup())).toEqual([false, true]);
});

test('what is selected goes up and down among the others, in a group among its members', () => {
  const { slide, controller } = slideOf([0, 0, 9, 9], [0, 0, 9, 9], [0, 0, 9, 9], [0, 0, 9, 9], [0, 0, 9, 9]);
  // A copy, so that the digits keep meaning the first order, from the bottom up, however the tree
  // changes.
  const drawings = [...slide.cSld.spTree];
  const order = (list: readonly CGraphicObjectBase[]): string =>
    list.map((drawing) => drawings.indexOf(drawing)).join('');
  controller.resetSelection();
  for (const index of [1, 3]) controller.selectObject(drawings[index]!, 0);
  const steps = ['bringForward', 'bringToFront', 'bringBackward', 'sendToBack'] as const;
  // Each step starts from the order the last one left. Going back from 02413, drawing 1 passes 4,
  // while 3 stays behind the other selected one.
  expect(steps.map((step) => controller[step]() && order(slide.cSld.spTree))).toEqual([
    '02143',
    '02413',
    '02143',
    '13024',
  ]);
  controller.selectAll();
  const group = controller.createGroup()!;
  controller.selectMember(drawings[0]!, 0);
  controller.bringToFront();
  // The group took its members over as 13024, so bringing 0 to the front moves it alone.
  expect(order(group.spTree)).toBe('13240');
});

test('floating drawings of a text become a group that hangs from it, and come apart again', () => {
  const boxes = [shape('rect', 20, 20, {}, 'One'), shape('rect', 30, 10, {}, 'Two')];
  const document = doc(
    [200, 200],
    p('around', (paragraph) => {
      for (const [at, one] of boxes.entries()) put(paragraph, anchored(one, 20 + 60 * at, 50));
    }),
  );
  (History as CHistory).Document = document;
  const read = () => {
    document.RecalculateAllAtOnce(true);
    return placesOf(document.GetAllDrawingObjects().map(({ GraphicObj }) => GraphicObj!));
  };
  const before = read();
  document.SelectDrawings(document.GetAllDrawingObjects());
  const controller = document.getGraphicController(0)!;
  controller.createGroup();
  // One holder is left in the text, and the members are still seen where they were.
  expect([document.GetAllDrawingObjects().length, read()]).toEqual([1, before]);
  expect(boxes.map((one) => one.getContentText())).toEqual(['One', 'Two']);
  controller.unGroup();
  expect([document.GetAllDrawingObjects().length, read()]).toEqual([2, before]);
  // Ungrouping left both members selected, so this acts on them and adds a third step to undo.
  controller.sendToBack();
  for (let step = 0; step < 3; step++) document.Document_Undo();
  expect([document.GetAllDrawingObjects().length, read()]).toEqual([2, before]);
});

test('a drawing in a line of text has no place that could be arranged', () => {
  const document = doc(
    [150, 200],
    p('text', (paragraph) => {
      put(paragraph, inline(shape('rect', 20, 10)));
      put(paragraph, anchored(shape('rect', 20, 10), 20, 50));
    }),
  );
  document.RecalculateAllAtOnce(true);
  const controller = document.getGraphicController(0)!;
  const canArrange = document.GetAllDrawingObjects().map((drawing) => {
    // Selected one at a time, because a single floating drawing among several is enough for
    // canArrange to agree.
    document.SelectDrawings([drawing]);
    return [drawing.Is_Inline(), controller.canArrange()];
  });
  expect(canArrange).toEqual([
    [false, true],
    [true, false],
  ]);
});

test('a group that says nothing of its frame is as large as its members', () => {
  const members =
    box(slideText('One'), { place: [20, 30, 40, 10] }) + box(slideText('Two'), { place: [100, 60, 20, 20] });
  const names = '<p:nvGrpSpPr><p:cNvPr id="9" name="g"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>';
  const { cSld } = openSlide(`<p:grpSp>${names}<p:grpSpPr/>${members}</p:grpSp>`).Slides[0]!;
  const { x, y, extX, extY } = cSld.spTree[0]!;
  // Lengths are in millimetres, turned into points here. The members reach from 20 to 120 across
  // and from 30 to 80 down, which makes 100 by 50.
  expect([x, y, extX, extY].map((length) => Math.round((length * 72) / 25.4))).toEqual([20, 30, 100, 50]);
});
