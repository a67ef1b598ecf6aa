/*
 * Drives the page's pointer handlers and checks which presses take hold of a note that is a
 * figure, how it moves, and what is left after saving and undoing. Each test builds a small PDF,
 * opens it, makes it the editor's document and sends down, move and up to the controller of the
 * first page. Results are read from the open annotations and again from the saved bytes. Files
 * count y from the bottom of a page 842 points high, while pointer places and expected points
 * count from the top.
 */
import { expect, test, vi } from 'vitest';
import { setEditor } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm as mm } from '../../common/base/units.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf, readPdf, savePdf } from '../testing/openedPdf.ts';

/**
 * The rectangle is the same for each kind: 600 to 700 from the bottom is 142 to 242 from the top.
 * So y 142 lies on the upper edge, 192 in the middle and 242 on the lower edge.
 */
const figure = (kind: string, more = ''): string =>
  `<< /Type /Annot /Subtype /${kind} /Rect [100 600 200 700] /C [1 0 0] ${more} >>`;

test('figures of notes are taken by their line and move together, as one step to undo', async () => {
  const corners = figure('Polygon', '/Vertices [300 600 400 600 350 700]');
  const bytes = madeDocument([{ annotations: [figure('Circle'), corners] }]);
  const document = await openPdf(bytes);
  setEditor({ pdf: document, logicDocument: document, sendEvent() {} } as never);
  const [circle, polygon] = document.annots;
  const controller = document.pdfPages[0]!.graphicObjects;
  // Takes points and hands over millimetres, which the controller expects. With dx left at 0 it is
  // a plain click, and keys adds modifiers such as Ctrl.
  const drag = (x: number, y: number, dx = 0, keys = {}): void => {
    const event = { IsLocked: true, ClickCount: 1, ...keys } as CMouseEventHandler;
    controller.onMouseDown(event, x * mm, y * mm, 0);
    controller.onMouseMove(event, (x + dx) * mm, y * mm, 0);
    controller.onMouseUp(event, (x + dx) * mm, y * mm, 0);
  };
  // One x for each figure, the left edge of the circle and the first corner of the polygon, is
  // enough to see whether both moved.
  const places = () => [circle!.GetRect()[0], polygon!.GetVertices()[0]].map((place) => Math.round(place!));
  // Within a figure, people select the text.
  drag(150, 192, 20);
  expect(places()).toEqual([100, 300]);
  // A click on the upper edge of the circle selects it, and Ctrl with a click on the lower edge of
  // the polygon adds that one. The same drag from the middle of the circle that moved nothing
  // before now moves both by 20.
  drag(150, 142);
  drag(350, 242, 0, { CtrlKey: true });
  drag(150, 192, 20);
  expect(places()).toEqual([120, 320]);
  const { notes } = (await readPdf(await savePdf(document, bytes))).getNotes(0);
  expect([notes[0]!.rect[0], notes[1]!.vertices[0]].map((place) => Math.round(place!))).toEqual([120, 320]);
  // A single step has to bring back both figures, so the move of a selection must not be recorded
  // note by note.
  document.Document_Undo();
  expect(places()).toEqual([100, 300]);
});

test.each([
  ['Square', '', [150, 142], []],
  ['Line', '/L [100 600 200 700]', [150, 192], [120, 242, 220, 142]],
  ['PolyLine', '/Vertices [100 600 200 600 200 700]', [150, 242], [120, 242, 220, 242, 220, 142]],
  ['Ink', '/InkList [[100 600 150 650] [160 690 200 700]]', [125, 217], [120, 242, 170, 192, 180, 152, 220, 142]],
  // The text stands in the upper half, and the line leads down from it.
  [
    'FreeText',
    '/DA (/Helv 9 Tf 0 g) /Contents (See) /RD [0 50 0 0] /CL [100 600 150 620 150 650]',
    [180, 160],
    [120, 242, 170, 222, 170, 192],
  ],
] as const)(
  'a note that is a %s is taken and moves with its points and its look',
  async (kind, more, [x, y], points) => {
    // The look is a black square from x 140 to 160 and, counted from the top, y 182 to 202. It is
    // unlike any of the figures, so its pixels tell whether the old look was carried along or
    // something was drawn anew.
    const look = {
      dictionary: '/Type /XObject /Subtype /Form /BBox [100 600 200 700]',
      stream: '0 g 140 640 20 20 re f',
    };
    const bytes = madeDocument([{ annotations: [figure(kind, `/F 4 /AP << /N 4 0 R >> ${more}`)] }], [look]);
    const document = await openPdf(bytes);
    setEditor({ pdf: document, logicDocument: document, sendEvent() {} } as never);
    const controller = document.pdfPages[0]!.graphicObjects;
    const event = { IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
    // Here one gesture both takes the note and moves it: the press lands on the drawn line, or on
    // the text of the FreeText, without a click before it.
    controller.onMouseDown(event, x * mm, y * mm, 0);
    controller.onMouseMove(event, (x + 20) * mm, y * mm, 0);
    controller.onMouseUp(event, (x + 20) * mm, y * mm, 0);
    const saved = await readPdf(await savePdf(document, bytes));
    const [note] = saved.getNotes(0).notes;
    // Each x has grown by 20 and each y is as before. The Square has no points, so its left edge
    // alone is compared.
    expect([note!.rect[0], ...note!.vertices].map(Math.round)).toEqual([120, ...points]);
    const pixels = saved.render(0, 595, 842)!;
    // Four bytes make a pixel and 595 pixels a row, so this reads the red of row 192. The square
    // now spans x 160 to 180: 145 has become white and 175 is black.
    expect([145, 175].map((left) => pixels[4 * (595 * 192 + left)])).toEqual([255, 0]);
  },
);

test('the ends of the line that leads from a text are dragged by themselves, and the text keeps its look', async () => {
  // Its letters are none that the library could write: only the old look has them.
  const text = '/DA (/Helv 9 Tf 0 g) /Contents <FEFF4F60597D> /RD [0 50 0 0] /CL [100 600 150 620 150 650]';
  // The square stands for the text, between y 162 and 182 from the top, and the stroke is the old
  // leading line. Having both in one look shows whether the line can be replaced while the text
  // stays.
  const look = {
    dictionary: '/Type /XObject /Subtype /Form /BBox [100 600 200 700]',
    stream: '0 g 140 660 20 20 re f 100 600 m 150 620 l 150 650 l S',
  };
  const bytes = madeDocument(
    [{ annotations: [figure('FreeText', `/F 4 /CA 0.5 /AP << /N 4 0 R >> ${text}`)] }],
    [look],
  );
  const document = await openPdf(bytes);
  setEditor({ pdf: document, logicDocument: document, sendEvent() {} } as never);
  const [note] = document.annots;
  const controller = document.pdfPages[0]!.graphicObjects;
  // Goes from the first point to the second and gives back the rounded points of the line, as x
  // and y in turn: far end, knee, and the place where it leaves the text.
  const drag = (...[[x, y], [toX, toY]]: [number, number][]): number[] => {
    const event = { IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
    controller.onMouseDown(event, x! * mm, y! * mm, 0);
    controller.onMouseMove(event, toX! * mm, toY! * mm, 0);
    controller.onMouseUp(event, toX! * mm, toY! * mm, 0);
    return note!.GetVertices().map(Math.round);
  };
  // A click on the text selects the note, so that the next presses can take hold of the ends of
  // its line. The spy is set afterwards and thus counts the drag alone.
  drag([180, 160], [180, 160]);
  const ask = vi.spyOn(document.library!, 'ask');
  expect(drag([100, 242], [60, 300])).toEqual([60, 300, 150, 222, 150, 192]);
  // Halfway, the text would lose its look.
  await Promise.resolve();
  // Down, move and up together may send the note to the library once, not at each movement.
  expect(ask.mock.calls.filter(([method]) => method === 'setNote')).toHaveLength(1);
  // The knee stays below the place where the line leaves the text.
  expect(drag([150, 222], [190, 240])).toEqual([60, 300, 150, 240, 150, 192]);
  const saved = await readPdf(await savePdf(document, bytes));
  const [{ rect, difference, vertices } = { rect: [], difference: [], vertices: [] }] = saved.getNotes(0).notes;
  expect(vertices.map(Math.round)).toEqual([60, 300, 150, 240, 150, 192]);
  // The rectangle has grown to hold the longer line, and the differences have grown with it.
  // Taking them off again must give the old place of the text: left 100, top 142, bottom 192.
  expect([rect[0]! + difference[0]!, rect[1]! + difference[1]!, rect[3]! - difference[3]!].map(Math.round)).toEqual([
    100, 142, 192,
  ]);
  const pixels = saved.render(0, 595, 842)!;
  // Looks at five rows around a point and takes the lowest green value, so that a thin slanted
  // line is found even if it is a pixel or two off. Green is 0 in black and in pure red, and 255
  // in white.
  const darkest = (x: number, y: number): number =>
    Math.min(...[-2, -1, 0, 1, 2].map((away) => pixels[4 * (595 * (y + away) + x) + 1]!));
  // The text, the new line, which is half transparent as before, and the old one.
  expect([darkest(150, 170), darkest(105, 270), darkest(125, 232)]).toEqual([0, expect.closeTo(128, -1.5), 255]);
  // Within the text, the end of the line would be lost.
  expect(drag([60, 300], [120, 180])[1]).toBe(Math.round(192 + 10 / mm));
  // Each drag is a step of its own: this takes back the last one and leaves the two before it.
  document.Document_Undo();
  expect(note!.GetVertices().map(Math.round)).toEqual([60, 300, 150, 240, 150, 192]);
});
