/*
 * Checks how empty placeholders offer insert buttons and how inserted drawings take their place.
 * Each test opens a one-slide presentation built from markup, acts on it through the presentation
 * or its graphic controller, then reads the drawing tree, the button list or the recorded
 * messages. Whether a placeholder was taken shows in two ways: the tree grows by nothing, and the
 * new drawing carries placeholder index 1. Sizes in the markup are points, while the model works
 * in millimetres.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import { PlaceholderButtonType as Type } from '../../common/base/codes/placeholderButtons.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { mmPerPoint } from '../../common/base/units.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import type { Placeholder } from '../../common/interaction/placeholders/Placeholder.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { createDiagram } from '../../common/smartart/presets/createDiagram.ts';
import type { CMouseMoveData } from '../../common/view/pointer/CMouseMoveData.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CTable } from '../../word/table/CTable.ts';
import type { CPresentation } from './CPresentation.ts';
import { emptyPlaceholders } from './placeholderButtons.ts';

beforeAll(useFontPack);

const mm = mmPerPoint;
/**
 * Left, top, width and height in points, so the middle is at 72 + 288 / 2 = 216 and 36 + 144 / 2 =
 * 108. It is twice as broad as high, which lets a square picture show whether its proportions are
 * kept.
 */
const place = [72, 36, 288, 144] as const;
const slideWith = (type: string, text = ''): CPresentation =>
  openSlide(box(text && p(text), { place, placeholder: `<p:ph idx="1"${type && ` type="${type}"`}/>` }));
const buttonsOf = (presentation: CPresentation): Placeholder[] =>
  emptyPlaceholders(presentation.Slides[0]!.getDrawingObjects());

// An undefined expectation means that no placeholder was found at all, since the optional access
// then yields undefined. That covers a kind without an entry in the table of buttons, such as
// body, and a placeholder that already has text.
test.each([
  ['', '', [Type.Table, Type.Chart, Type.SmartArt, Type.Image]],
  ['pic', '', [Type.Image]],
  ['body', '', undefined],
  ['', 'written', undefined],
])('a placeholder "%s" with the text "%s" offers %j', (type, text, expected) => {
  expect(buttonsOf(slideWith(type, text))[0]?.buttons).toEqual(expected);
});

test('buttons are found where they are, and shrink with their room', () => {
  const [placeholder] = buttonsOf(slideWith(''));
  const [x, y] = placeholder!.center;
  // The offsets are in pixels and scale is pixels per millimetre, so dividing turns them into the
  // millimetres that the centre is given in.
  const at = (scale: number, dx: number, dy: number): number =>
    placeholder!.isInside(x + dx / scale, y + dy / scale, scale);
  // Four buttons stand two by two around the centre, numbered by row. The centre itself falls into
  // the gap between them, and 60 pixels aside is past them: both give -1.
  expect([at(4, -20, -20), at(4, 20, -20), at(4, -20, 20), at(4, 20, 20), at(4, 0, 0), at(4, 60, 0)]).toEqual([
    0, 1, 2, 3, -1, -1,
  ]);
  // At a quarter of the scale, 10 pixels from the centre already reach the last button. The
  // precision of -1 accepts a size less than 5 away from 20.
  expect([at(1, 10, 10), placeholder!.buttonSize]).toEqual([3, expect.closeTo(20, -1)]);
});

test('the button under the pointer says once what it does', () => {
  const presentation = slideWith('');
  const told: unknown[] = [];
  const sync_MouseMoveCallback = ({ PlaceholderType }: CMouseMoveData): number => told.push(PlaceholderType);
  setEditor({ sync_MouseMoveCallback, sync_MouseMoveEndCallback: () => told.push('end') } as unknown as EditorApi);
  const [placeholder] = buttonsOf(presentation);
  const [x, y] = placeholder!.center;
  // Pixels per millimetre of this view, the inverse of what one pixel measures.
  const side = 1 / presentation.Slides[0]!.cSld.spTree[0]!.convertPixToMM(1);
  // The second point is two pixels from the first and still on the table button, so Table must be
  // told a single time. The last point is far from the buttons.
  for (const [dx, dy] of [
    [-20, -20],
    [-18, -20],
    [20, -20],
    [900, 900],
  ] as const)
    presentation.OnMouseMove(new CMouseEventHandler(), x + dx / side, y + dy / side, 0);
  setEditor(null);
  expect(told).toEqual([Type.Table, 'end', Type.Chart, 'end', 'end']);
});

const frame = { x: 0, y: 0, width: 50, height: 50 };
// The picture is square and grows to the height of 144 points; centred in the breadth of 288 it
// starts at 72 + (288 - 144) / 2 = 144. Chart and diagram fill the whole place, whatever frame
// they were made with.
test.each<[string, () => CGraphicObjectBase | null, number[]]>([
  ['a picture, which keeps its shape', () => createImage('a.png', 0, 0, 50, 50), [144, 36, 144, 144]],
  ['a chart', () => newChart(c_oKweChartTypeSettings.barNormal, frame), [...place]],
  ['a diagram', () => createDiagram('Basic_Process', frame), [...place]],
])('the selected placeholder gives its place to %s', (_name, make, expected) => {
  const presentation = slideWith('');
  const slide = presentation.Slides[0]!;
  slide.graphicObjects.selectObject(slide.cSld.spTree[0]!, 0);
  presentation.addToSlide(() => [make()!]);
  const [added, ...others] = slide.cSld.spTree;
  const { offX, offY, extX, extY } = added!.spPr!.xfrm!;
  // Nothing else may remain: the new drawing replaces the placeholder instead of joining it.
  expect(others).toEqual([]);
  expect([offX, offY, extX, extY].map((length) => Math.round(length! / mm))).toEqual(expected);
  expect([added!.isPlaceholder(), added!.getPlaceholderIndex()]).toEqual([true, '1']);
});

// Counts after two insertions. A free placeholder is used up by the first, so the tree stays at 1
// and then grows to 2. With a cover it starts at 2, and both insertions add a drawing.
test.each([
  ['takes a free placeholder', false, [1, 2]],
  ['leaves a covered one', true, [3, 4]],
])('what is inserted %s', (_name, isCovered, expected) => {
  const more = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>';
  const cover = isCovered ? box('', { place, more }) : '';
  const presentation = openSlide(box('', { place, placeholder: '<p:ph idx="1"/>' }) + cover);
  const insert = (): number => {
    presentation.AddNewDrawing(() => newChart(c_oKweChartTypeSettings.barNormal, frame), 50, 50);
    return presentation.Slides[0]!.cSld.spTree.length;
  };
  expect([insert(), insert()]).toEqual(expected);
});

test('a table from elsewhere takes the free placeholder, as broad as it was', () => {
  const presentation = openSlide(box('', { place, placeholder: '<p:ph idx="1"/>' }));
  presentation.addTogether([], [new CTable(presentation.DrawingDocument, null, true, 1, 2, [20, 30], true)]);
  const [added, ...others] = presentation.Slides[0]!.cSld.spTree;
  // The breadth is the sum of the columns, 20 + 30 = 50 millimetres, and not the 288 points of the
  // placeholder.
  expect([others, added!.getPlaceholderIndex(), added!.getFrame().extX]).toEqual([[], '1', 50]);
});

test('a pasted group keeps its frame: its members would not fill the place of the selected placeholder', () => {
  const at = (x: number) => box('', { place: [x, 200, 40, 40] });
  const placeholder = box('', { place, placeholder: '<p:ph idx="1"/>' });
  const presentation = openSlide(placeholder + at(100) + at(200));
  const slide = presentation.Slides[0]!;
  const { graphicObjects, cSld } = slide;
  const [first, ...shapes] = cSld.spTree;
  for (const shape of shapes) graphicObjects.selectObject(shape, 0);
  const group = graphicObjects.createGroup()!;
  const { extX, extY } = group.spPr!.xfrm!;
  // The group must leave the selection, so that the placeholder alone is selected when the copy is
  // added.
  graphicObjects.resetSelection();
  graphicObjects.selectObject(first!, 0);
  presentation.addToSlide(() => [group.copy()]);
  // The placeholder, the group and its copy: the placeholder was not used up.
  expect(cSld.spTree).toHaveLength(3);
  expect(cSld.spTree.at(-1)!.spPr!.xfrm).toMatchObject({ extX, extY });
});
