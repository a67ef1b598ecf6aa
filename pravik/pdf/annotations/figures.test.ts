import { expect, test } from 'vitest';
import { setEditor } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm as mm } from '../../common/base/units.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { madeDocument } from '../madePdf.ts';
import { openPdf, readPdf, savePdf } from '../openedPdf.ts';

const figure = (kind: string, more = ''): string =>
  `<< /Type /Annot /Subtype /${kind} /Rect [100 600 200 700] /C [1 0 0] ${more} >>`;

test('figures of notes are taken by their line and move together, as one step to undo', async () => {
  const corners = figure('Polygon', '/Vertices [300 600 400 600 350 700]');
  const bytes = madeDocument([{ annotations: [figure('Circle'), corners] }]);
  const document = await openPdf(bytes);
  setEditor({ pdf: document, logicDocument: document, sendEvent() {} } as never);
  const [circle, polygon] = document.annots;
  const controller = document.pdfPages[0]!.graphicObjects;
  const drag = (x: number, y: number, dx = 0, keys = {}): void => {
    const event = { IsLocked: true, ClickCount: 1, ...keys } as CMouseEventHandler;
    controller.onMouseDown(event, x * mm, y * mm, 0);
    controller.onMouseMove(event, (x + dx) * mm, y * mm, 0);
    controller.onMouseUp(event, (x + dx) * mm, y * mm, 0);
  };
  const places = () => [circle!.GetRect()[0], polygon!.GetVertices()[0]].map((place) => Math.round(place!));
  // Within a figure, people select the text.
  drag(150, 192, 20);
  expect(places()).toEqual([100, 300]);
  drag(150, 142);
  drag(350, 242, 0, { CtrlKey: true });
  drag(150, 192, 20);
  expect(places()).toEqual([120, 320]);
  const { notes } = (await readPdf(await savePdf(document, bytes))).getNotes(0);
  expect([notes[0]!.rect[0], notes[1]!.vertices[0]].map((place) => Math.round(place!))).toEqual([120, 320]);
  document.Document_Undo();
  expect(places()).toEqual([100, 300]);
});
