/*
 * Merges shapes on an opened slide and compares the outcome with what geometry and text should
 * give. The table of cases runs through `merge`, which selects everything on the slide, awaits the
 * operation and hands back a `read` that describes the slide whenever it is called, so the same
 * function serves before and after an undo. The other tests open slides of their own, because they
 * need groups, layouts or text. `mergeSelectedShapes` resolves to whether anything was merged, and
 * a refusal must leave the slide as it was.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../../tests/openedSlide.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { align_Center } from '../../base/codes/textFormatting.ts';
import { contoursOf } from '../../shapes/create/contours.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { getAbsoluteRectBoundsObject } from '../../shapes/objects/rectBounds.ts';

beforeAll(useFontPack);

/**
 * Points in a millimetre: `place` counts in points, while the cases and the measured results are
 * in millimetres.
 */
const mm = 72 / 25.4;
/**
 * The angle is in degrees and is written in 60,000ths of one, so 90 becomes 5400000. An empty
 * preset leaves the geometry out altogether, which gives a shape without an outline.
 */
const at = (x: number, y: number, preset = 'rect', rot = 0, width = 20, height = 10) =>
  box(p('a'), {
    place: [x * mm, y * mm, width * mm, height * mm],
    geometry: preset && `<a:prstGeom prst="${preset}"><a:avLst/></a:prstGeom>`,
  }).replace('<a:xfrm>', `<a:xfrm rot="${rot * 60_000}">`);

async function merge(operation: string, ...shapes: string[]) {
  const presentation = openSlide(shapes.join(''));
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  const isDone = await controller.mergeSelectedShapes(operation);
  // One line for each drawing: centre, width and height in millimetres to a tenth, then the points
  // of each contour and how many of them are bent. Two 20 by 10 boxes, the second moved by 10 and
  // 5, unite to "15 7.5 30 15: 8, 0 bent".
  const read = (): string[] =>
    presentation.Slides[0]!.cSld.spTree.map((drawing) => {
      drawing.recalculate();
      const { transform, extX, extY } = drawing;
      const contours = (drawing.getGeometry()?.pathLst ?? []).flatMap((path) => contoursOf(path));
      // The centre goes through the transform, so that a turned shape is compared by where it lies
      // on the page.
      const [x, y] = [transform.TransformPointX(extX / 2, extY / 2), transform.TransformPointY(extX / 2, extY / 2)];
      const curves = contours.flatMap(({ points }) => points.filter(({ before }) => before)).length;
      const points = contours.map((contour) => contour.points.length).join('+');
      return `${[x, y, extX, extY].map((value) => Math.round(value * 10) / 10).join(' ')}: ${points}, ${curves} bent`;
    });
  return { isDone, read, presentation };
}

// Expected numbers follow from the boxes: subtracting 10 to 30 from 0 to 20 leaves 0 to 10, with
// its centre at 5. Where boxes touch, the corners along the shared side must vanish, so four
// points remain.
test.each<[string, string, string[], string[]]>([
  ['two that overlap become one', 'unite', [at(0, 0), at(10, 5)], ['15 7.5 30 15: 8, 0 bent']],
  ['two that touch become one', 'unite', [at(0, 0), at(20, 0)], ['20 5 40 10: 4, 0 bent']],
  ['two that are equal stay one', 'intersect', [at(0, 0), at(0, 0)], ['10 5 20 10: 4, 0 bent']],
  ['a hole is left in the first', 'exclude', [at(0, 0), at(5, 2, 'ellipse', 0, 10, 6)], ['10 5 20 10: 4+4, 4 bent']],
  ['the first keeps what the second leaves', 'subtract', [at(0, 0), at(10, 0)], ['5 5 10 10: 4, 0 bent']],
  [
    'they cut each other into parts',
    'divide',
    [at(0, 0), at(10, 0)],
    ['5 5 10 10: 4, 0 bent', '15 5 10 10: 4, 0 bent', '25 5 10 10: 4, 0 bent'],
  ],
  ['one without an outline covers its frame', 'unite', [at(0, 0), at(10, 5, '')], ['15 7.5 30 15: 8, 0 bent']],
  ['a turned one stays turned', 'unite', [at(0, 0, 'rect', 90), at(5, -5)], ['15 5 20 20: 6, 0 bent']],
])('shapes are merged: %s', async (_name, operation, shapes, expected) => {
  const { read, presentation, isDone } = await merge(operation, ...shapes);
  expect([read(), isDone]).toEqual([expected, true]);
  presentation.Document_Undo();
  // Each case starts with two shapes, so a single undo must bring back two, even after a division
  // into three.
  expect(read()).toHaveLength(2);
});

test('nothing is merged by an unknown name, with a line, or where nothing would be left', async () => {
  expect((await merge('union', at(0, 0), at(10, 5))).isDone).toBe(false);
  expect((await merge('unite', at(0, 0), at(10, 5, 'line'))).isDone).toBe(false);
  // The boxes end at 20 and begin at 50, so they share nothing, and both must stay.
  const { read, isDone } = await merge('intersect', at(0, 0), at(50, 50));
  expect([read().length, isDone]).toEqual([2, false]);
});

test('shapes whose words would go are told from those that say nothing', () => {
  const losesText = (...texts: string[]): boolean => {
    const presentation = openSlide(texts.map((text) => box(p(text))).join(''));
    const controller = presentation.getGraphicController(0)!;
    controller.selectAll();
    return controller.losesTextWhenMerged();
  };
  // Only words outside the first shape count as lost, since the first one's text survives.
  expect([losesText('a', ''), losesText('', 'b')]).toEqual([false, true]);
});

test('members of a group are merged in it, where it is turned and mirrored as well', async () => {
  // The third shape stays out of the merge and shows that the result takes a place before it.
  const presentation = openSlide(at(0, 0) + at(10, 5) + at(60, 40));
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  const group = controller.createGroup()!;
  controller.turnDrawings(Math.PI / 2);
  controller.flipDrawings(true);
  // Outer edges on the page of all members but the last: two shapes before the merge, one after
  // it.
  const edges = (): number[] => {
    group.recalculate();
    const all = group.spTree.slice(0, -1).map(getAbsoluteRectBoundsObject);
    const least = (side: 'minX' | 'minY'): number => Math.min(...all.map((bounds) => bounds[side]));
    const most = (side: 'maxX' | 'maxY'): number => Math.max(...all.map((bounds) => bounds[side]));
    return [least('minX'), least('minY'), most('maxX'), most('maxY')].map(Math.round);
  };
  const before = edges();
  const [first, second, third] = group.spTree;
  controller.selectMember(first!, 0);
  controller.selectMember(second!, 0);
  expect(await controller.mergeSelectedShapes('unite')).toBe(true);
  expect([group.spTree.length, group.spTree.at(-1), edges()]).toEqual([2, third, before]);
  presentation.Document_Undo();
  expect([group.spTree, edges()]).toEqual([[first, second, third], before]);
});

test('a placeholder becomes a shape that looks as it did', async () => {
  const title = '<p:ph type="title"/>';
  const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
  // Fill and centring come from the layout alone; the slide's own shape states neither.
  const presentation = openSlide(at(0, 0).replace('<p:nvPr></p:nvPr>', `<p:nvPr>${title}</p:nvPr>`) + at(10, 5), {
    layout: box(p('t'), { placeholder: title, more: red, list: '<a:lvl1pPr algn="ctr"/>' }),
  });
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  await controller.mergeSelectedShapes('unite');
  // Undoing and redoing first means that the shape checked is the one the history restores.
  presentation.Document_Undo();
  presentation.Document_Redo();
  const merged = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  merged.recalculate();
  // No longer a placeholder, it must carry the red and the centring itself.
  expect([merged.isPlaceholder(), merged.brush!.getRGBAColor()]).toMatchObject([false, { R: 255, G: 0, B: 0 }]);
  expect((merged.txBody!.content.Content[0] as Paragraph).Pr.Jc).toBe(align_Center);
});

// Three lines at 44 points need over 130 points of height, but the box has 78. The upper bound
// proves that the text shrinks, the lower one that it shrinks no further than needed.
test('the text of a merged title shrinks to fit, as it did before', async () => {
  const title = box(`<a:p>${Array(3).fill('<a:r><a:rPr/><a:t>words</a:t></a:r>').join('<a:br/>')}</a:p>`, {
    place: [0, 0, 600, 78],
    body: '><a:normAutofit fontScale="90000"/>',
    placeholder: '<p:ph type="title"/>',
  });
  const txStyles = '<p:titleStyle><a:lvl1pPr><a:defRPr sz="4400"/></a:lvl1pPr></p:titleStyle>';
  const presentation = openSlide(title + at(0, 0), { txStyles });
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  await controller.mergeSelectedShapes('unite');
  const merged = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  merged.recalculate();
  expect(merged.contentHeight).toBeLessThan(merged.extY);
  expect(merged.contentHeight).toBeGreaterThan(merged.extY * 0.8);
});
