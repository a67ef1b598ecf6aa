/*
 * Checks selecting text with a pointer and copying it, on small PDFs built in memory. The first
 * two tests go through the document's mouse handlers and its reading of pages; the last two call
 * start and grow on the selection itself, to pin down which letter a point means. Letters of a
 * page must be loaded before a point on it can be turned into a place in its text.
 */
import { expect, test } from 'vitest';
import { global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf } from '../testing/openedPdf.ts';

test('words, lines and pages are selected and can be copied, but not what is blacked out', async () => {
  const document = await openPdf(
    madeDocument([{ lines: ['Copy this word', 'and SecretName here'] }, { lines: ['Next page'] }]),
  );
  document.loadLetters({ file: 0, index: 0 });
  await expect.poll(() => document.lettersOf(0)).not.toBeNull();
  // The mouse handlers take millimetres, while places of letters are in points: x = 112 becomes
  // 112 * 25.4 / 72, about 39.5.
  const at = (x: number, y: number, page = 0): [number, number, number] => [(x * 25.4) / 72, (y * 25.4) / 72, page];
  const press = (clicks: number, x: number, y: number): void =>
    document.OnMouseDown(Object.assign(global_mouseEvent, { ClickCount: clicks }), ...at(x, y));
  const lines = (): number[] => [0, 1].flatMap((page) => document.rectsOfSelection(page).map(({ Page }) => Page));
  const selected = (): string => document.GetSelectedText(false)?.trim().replace(/\s+/g, ' ') ?? '';

  press(2, 112, 68);
  expect([selected(), lines().length]).toEqual(['this', 1]);
  // This hits the space between two words; selectWord tries the letter before it first, so "Copy"
  // wins over "this".
  press(2, 101.5, 68);
  expect(selected()).toBe('Copy');
  press(1, 103, 68);
  document.OnMouseMove(global_mouseEvent, ...at(95, 88));
  document.OnMouseUp(global_mouseEvent, ...at(95, 88));
  expect([selected(), lines().length]).toEqual(['this word and', 2]);
  // A single press puts anchor and focus at the same place, which counts as empty.
  press(1, 300, 500);
  expect([selected(), document.IsSelectionUse()]).toEqual(['', false]);

  document.loadLetters({ file: 0, index: 1 });
  await expect.poll(() => document.lettersOf(1)).not.toBeNull();
  // Dragged forward and backward: the parts are put in page order, so both give the same text.
  for (const [from, to] of [
    [at(97, 88), at(101, 68, 1)],
    [at(101, 68, 1), at(97, 88)],
  ] as const) {
    document.OnMouseDown(Object.assign(global_mouseEvent, { ClickCount: 1 }), ...from);
    document.OnMouseMove(global_mouseEvent, ...to);
    document.OnMouseUp(global_mouseEvent, ...to);
    expect([selected(), lines()]).toEqual(['SecretName here Next', [0, 1]]);
  }

  document.CurPage = 0;
  // In points, around "SecretName" on the second line.
  document.markAreas(0, [[98, 80, 162, 96]]);
  document.applyRedacts();
  document.SelectAll();
  expect(selected()).toBe('Copy this word and here Next page');
});

test('all pages are selected, also those that nobody has read; it stays so when somebody scrolls on', async () => {
  const pages = Array.from({ length: 60 }, (_, page) => ({ lines: [`Page ${page + 1}`] }));
  const document = await openPdf(madeDocument(pages));
  document.SelectAll();
  // Selecting everything needs no letters: it runs from index 0 of the first page to Infinity on
  // the last.
  expect(document.unreadPages(document.selection)).toHaveLength(60);
  document.GoToPage(30);
  expect(await document.readSelection(document.selection.clone())).toBe(pages.map(({ lines }) => lines[0]).join('\n'));
});

test('a drag beyond the end of a short line ends there, and one below the end of a column stays in it', async () => {
  const long = 'Words that reach far to the right';
  const content = 'BT /F1 12 Tf 400 770 Td (Other column) Tj ET';
  const document = await openPdf(madeDocument([{ lines: [long, 'Short.', long], content }]));
  await document.readLetters({ file: 0, index: 0 });
  // Points here, not millimetres, as no mouse handler is involved.
  const drag = (from: number, top: number, to: number, bottom: number): string => {
    document.selection.start(0, from, top);
    document.selection.grow(0, to, bottom);
    return document.selection.getText(() => null).trim();
  };
  // At x = 240 the long lines above and below have letters nearer than "Short." does. The last
  // drag ends level with "Short.", but only lines that overlap the column sideways are considered.
  expect([drag(60, 88, 240, 88), drag(240, 88, 60, 88), drag(395, 68, 500, 88)]).toEqual([
    'Short.',
    'Short.',
    'Other column',
  ]);
});

test('who points at a word of a slanted text means that, though the line above begins as high', async () => {
  // The second line starts 13.6 points lower, but climbs about 0.27 per point: by x = 121 it has
  // risen some 12, nearly to where the first begins.
  const content = 'BT /F1 12 Tf 0.97 0.26 -0.26 0.97 72 700 Tm (Closed on Monday) Tj 0 -14 Td (Open at weekends) Tj ET';
  const document = await openPdf(madeDocument([{ content }]));
  await document.readLetters({ file: 0, index: 0 });
  document.selection.start(0, 121, 142);
  document.selection.grow(0, 171, 129);
  expect(document.selection.getText(() => null).trim()).toBe('weekends');
});
