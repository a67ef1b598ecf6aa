import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { openOnPhone, type Phone, type Point, wait } from './phone.ts';
import { useHost } from './viewer-host.ts';

// What fingers do with selected drawings by their menu.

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
    text: `<w:document><w:body><w:p>${shape(1, 30, 60)}${shape(2, 100, 80)}<w:r><w:t>text</w:t></w:r></w:p></w:body></w:document>`,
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
const drawings = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    const found = (window as unknown as Editor).editor.logicDocument!.GetAllDrawingObjects();
    return found.map(({ X, Y, Extent: { W, H } }) => [X, Y, W, H].map(Math.round).join());
  });

const long = 700;

async function tapOn({ frame, fingers }: Phone, text: string): Promise<void> {
  const item = await frame.locator(`text="${text}"`).filter({ visible: true }).first().boundingBox();
  await fingers.tap([item!.x + item!.width / 2, item!.y + item!.height / 2]);
  await wait(long);
}

test('the menu of two selected boxes brings them into line and makes a group of them', async () => {
  const phone = await openOnPhone(browser, host, 'Boxes.docx', document);
  const { frame, fingers, errors } = phone;
  const hold = async (x: number, y: number): Promise<void> => {
    await fingers.send('touchStart', await onScreen(frame, x, y));
    await wait(long);
    await fingers.send('touchEnd');
    await wait(long);
  };
  await fingers.tap(await onScreen(frame, 45, 70));
  await wait(long);
  await hold(115, 90);
  for (const way of [['Align', 'Top'], ['Group']]) {
    await hold(45, 70);
    for (const text of ['…', 'Arrange', ...way]) await tapOn(phone, text);
  }
  expect(await drawings(frame)).toEqual(['30,60,100,20']);
  expect(errors).toEqual([]);
});
