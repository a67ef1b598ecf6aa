/*
 * Sends touches to two floating boxes and reads back from the engine where they are and which are
 * selected. The steps of the test build on each other: the selection made by the tap and the long
 * press is what the drag then moves.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage } from './editors.ts';
import { floatingBox } from './packages.ts';
import { openOnPhone, wait } from './phone.ts';
import { useHost } from './viewer-host.ts';

// Drawings in a document, as fingers select, gather and move them.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

/**
 * The numbers are a box's number, left and top, as the first expectation shows.
 */
const document = makeDocx({
  body: `<w:p>${floatingBox(1, 30, 60)}${floatingBox(2, 100, 60)}<w:r><w:t>text</w:t></w:r></w:p>`,
});

/** The boxes with their places; those that are selected are marked. */
const boxes = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const { logicDocument } = (window as unknown as Editor).editor;
    // Holds the selected drawing objects themselves, so a box is marked if its own object is in
    // the array.
    const selected = logicDocument!.getGraphicController(0)!.getSelectedArray();
    return logicDocument!.GetAllDrawingObjects().map(({ docPr, GraphicObj, X, Y }) => {
      const mark = selected.includes(GraphicObj!) ? '*' : '';
      return `${docPr.name}${mark} ${Math.round(X)},${Math.round(Y)}`;
    });
  });

/** A finger that rests so long has pressed long; and so long nothing more comes of a tap. */
const long = 700;

test('a tap selects a box, a long press adds another, a drag moves both, and one beside them scrolls', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Boxes.docx', document);
  await fingers.tap(await placeOnPage(frame, 45, 70));
  await wait(long);
  expect(await boxes(frame)).toEqual(['Box 1* 30,60', 'Box 2 100,60']);
  // A long press is made by hand: finger down, rest, finger up.
  await fingers.send('touchStart', await placeOnPage(frame, 115, 70));
  await wait(long);
  await fingers.send('touchEnd');
  expect(await boxes(frame)).toEqual(['Box 1* 30,60', 'Box 2* 100,60']);
  // The finger goes from 45,70 to 55,100, which is 10 to the right and 30 down. Both boxes follow:
  // 30,60 becomes 40,90 and 100,60 becomes 110,90.
  await fingers.drag(await placeOnPage(frame, 45, 70), await placeOnPage(frame, 55, 100));
  await fingers.send('touchEnd');
  await wait(long);
  expect(await boxes(frame)).toEqual(['Box 1* 40,90', 'Box 2* 110,90']);
  // This drag starts below both boxes, so neither place nor selection may change.
  await fingers.drag(await placeOnPage(frame, 90, 150), await placeOnPage(frame, 90, 130));
  await fingers.send('touchEnd');
  expect(await boxes(frame)).toEqual(['Box 1* 40,90', 'Box 2* 110,90']);
  expect(errors).toEqual([]);
});
