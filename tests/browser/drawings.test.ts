import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { useHost } from './viewer-host.ts';

// Drawings in a document, as fingers select, gather and move them.

const browser = useBrowser();
const host = useHost();

type Editor = { editor: kwe_docs_api };

const emuPerMM = 36_000;
const shape = (id: number, x: number, y: number): string => `<w:r><w:drawing>
  <wp:anchor distT="0" distB="0" distL="0" distR="0" simplePos="0" relativeHeight="${id}" behindDoc="0" locked="0"
    layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>
    <wp:positionH relativeFrom="page"><wp:posOffset>${x * emuPerMM}</wp:posOffset></wp:positionH>
    <wp:positionV relativeFrom="page"><wp:posOffset>${y * emuPerMM}</wp:posOffset></wp:positionV>
    <wp:extent cx="${30 * emuPerMM}" cy="${20 * emuPerMM}"/><wp:wrapNone/><wp:docPr id="${id}" name="Box ${id}"/>
    <a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">
      <wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/>
        <a:ext cx="${30 * emuPerMM}" cy="${20 * emuPerMM}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>
        <a:solidFill><a:srgbClr val="4472C4"/></a:solidFill></wps:spPr><wps:bodyPr/></wps:wsp>
    </a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
const document = makePackage({
  'word/document.xml': {
    text: `<w:document><w:body><w:p>${shape(1, 30, 60)}${shape(2, 100, 60)}<w:r><w:t>text</w:t></w:r></w:p></w:body></w:document>`,
  },
});

const onScreen = (frame: Frame, x: number, y: number): Promise<Point> =>
  frame.evaluate(
    ([left, top]) => {
      const { X, Y } = (window as unknown as Editor).editor.WordControl.toWindow(left, top, 0);
      return [X, Y] as const;
    },
    [x, y] as const,
  );
/** The boxes with their places; those that are selected are marked. */
const boxes = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const { logicDocument } = (window as unknown as Editor).editor;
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
  await fingers.tap(await onScreen(frame, 45, 70));
  await wait(long);
  expect(await boxes(frame)).toEqual(['Box 1* 30,60', 'Box 2 100,60']);
  await fingers.send('touchStart', await onScreen(frame, 115, 70));
  await wait(long);
  await fingers.send('touchEnd');
  expect(await boxes(frame)).toEqual(['Box 1* 30,60', 'Box 2* 100,60']);
  await fingers.drag(await onScreen(frame, 45, 70), await onScreen(frame, 55, 100));
  await fingers.send('touchEnd');
  await wait(long);
  expect(await boxes(frame)).toEqual(['Box 1* 40,90', 'Box 2* 110,90']);
  await fingers.drag(await onScreen(frame, 90, 150), await onScreen(frame, 90, 130));
  await fingers.send('touchEnd');
  expect(await boxes(frame)).toEqual(['Box 1* 40,90', 'Box 2* 110,90']);
  expect(errors).toEqual([]);
});
