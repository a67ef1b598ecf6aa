/*
 * Drives the editor in a browser with scripts, typed into the macro window or handed to the
 * editor's own runScript. A test builds a small document, has the viewer host open it and then
 * acts in two places: keys and mouse go through the page, while calls into the editor are
 * evaluated inside the frame that openFile returns. Functions given to evaluate run in that frame,
 * so they see nothing of the test's variables and exchange plain values only. The last check of
 * each test is that the page collected no errors.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { useBrowser } from './browser.ts';
import { presentation } from './packages.ts';
import { openFile, useHost } from './viewer-host.ts';

// What people do is written down as a script, and scripts run at a click.

const browser = useBrowser();
/**
 * One host serves the whole file, so the tests share it and each opens its own document in it.
 */
const host = useHost();

/**
 * The host page has to be there before a file can be opened in it. Callers keep the page beside
 * the returned frame, because Playwright has keyboard and mouse on the page alone.
 */
async function open(page: Page, name: string, file: Uint8Array): Promise<Frame> {
  await host.open(page);
  return openFile(page, name, file);
}

test('a person records steps, and runs them again at the cursor', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const editor = await open(page, 'Letter.docx', makeDocx({ body: '<w:p/><w:p/>' }));
  await editor.getByRole('tab', { name: 'View', exact: true }).click();
  await editor.getByRole('button', { name: 'Record Macro' }).click();
  // This button shows that recording has begun; keys typed before it appears could be missing from
  // the macro.
  await editor.getByRole('button', { name: 'Stop Recording' }).waitFor();
  await page.keyboard.type('a');
  await page.keyboard.press('Control+b');
  await page.keyboard.type('b');
  // The table is put in by a call instead of a button, and the recorder has to notice it all the
  // same: two columns and one row become AddTable(2, 1).
  await editor.evaluate(() => (window as unknown as Scripted).editor.put_Table(2, 1));
  await editor.getByRole('button', { name: 'Stop Recording' }).click();
  // The shortcut toggles bold, but the step names the state that came of it, so a later run sets
  // bold whatever the text was before. The change also splits the typing into two steps.
  const steps = ['cursor.EnterText("a")', 'cursor.SetBold(true)', 'cursor.EnterText("b")', 'cursor.AddTable(2, 1)'];
  for (const step of steps) await editor.locator('.macros-code').getByText(step).waitFor();
  await editor.getByRole('button', { name: 'Run', exact: true }).click();
  await editor.locator('.macros-output').getByText('Done.').waitFor();
  // Who runs a macro hears which of its calls did nothing.
  await editor.locator('.macros-code').getByText(steps[0]!).click();
  // The click above has put the focus into the code, so this selects the macro and the next line
  // replaces it whole.
  await page.keyboard.press('Control+a');
  await page.keyboard.insertText('console.log("quiet"); Api.GetCursor().SetBold("yes")');
  await editor.getByRole('button', { name: 'Run', exact: true }).click();
  const refusal = 'SetBold: argument 1 needs to be boolean, not "yes"; nothing is done';
  // The whole output is compared: neither the logged word nor the "Done." of the run before may be
  // left in it.
  await expect.poll(() => editor.locator('.macros-output').innerText()).toBe(`${refusal}\nDone.`);
  const text = () =>
    editor.evaluate(async () => {
      const { value } = await (window as unknown as Scripted).editor.runScript('Api.GetDocument().GetText()');
      // One match comes from the typing and one from the recorded macro. The refused macro adds
      // none, and capitals count too.
      return value.match(/ab/gi)?.length;
    });
  await expect.poll(text).toBe(2);
  // It runs where somebody has asked for it, who may have gone on by then.
  const begun = await editor.evaluate(async () => {
    const { editor } = window as unknown as Scripted;
    editor.logicDocument.MoveCursorToStartPos(false);
    // The script is begun with the cursor at the start and awaited only after the cursor has gone
    // to the end. Had it looked for the cursor later, "first" would stand at the end of the text.
    const running = editor.runScript('Api.GetCursor().EnterText("first")');
    editor.logicDocument.MoveCursorToEndPos(false);
    await running;
    return (await editor.runScript('Api.GetDocument().GetText()')).value;
  });
  expect(begun).toMatch(/^first/);
  // One that fails leaves nobody under another name.
  const author = await editor.evaluate(async () => {
    const { editor } = window as unknown as Scripted;
    // The call to an unknown function throws after the name has been set. The promise must resolve
    // even so, as a rejection would fail the test here.
    await editor.runScript("Api.GetDocument().SetAssistantTrackRevisions(true, 'Helper'); nobody()");
    return (await editor.runScript("Api.GetDocument().AddComment('note').GetAuthorName()")).value;
  });
  expect(author).not.toBe('Helper');
  expect(errors).toEqual([]);
});

/**
 * One corner of the anchor, with the same number for column and row. They count from zero, so 1
 * and 4 span B2 to D4.
 */
const end = (name: string, place: number): string =>
  `<xdr:${name}><xdr:col>${place}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${place}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/**
 * The macro attribute holds the guid of a macro, not its name; "own" is matched with the guid in
 * the test below.
 */
const shape = (macro: string): string =>
  `<xdr:wsDr><xdr:twoCellAnchor>${end('from', 1)}${end('to', 4)}<xdr:sp macro="${macro}" textlink=""><xdr:nvSpPr><xdr:cNvPr id="2" name="Box"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="9BC2E6"/></a:solidFill></xdr:spPr></xdr:sp><xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>`;

test('a drawing of a sheet runs its macro once somebody has allowed it', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const file = makeXlsx({
    sheet: '<sheetData/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': shape('own') },
  });
  const editor = await open(page, 'Buttons.xlsx', file);
  // Adding a custom function leaves a trace outside the cells, by which the test can tell whether
  // the macro has run.
  const macro = { guid: 'own', name: 'Add', value: 'Api.AddCustomFunction(function twice(a) { return 2 * a; })' };
  await editor.evaluate(
    (text) => (window as unknown as Scripted).editor.pluginMethod_SetMacros(text),
    JSON.stringify({ macrosArray: [macro], current: 0 }),
  );
  // There is no list of custom functions at first, so this gives undefined; after one run it gives
  // 1.
  const knows = () =>
    editor.evaluate(() => (window as unknown as Scripted).editor.workbook.customFunctions?.helps.length);
  await editor.locator('#editor_sdk').click({ position: { x: 180, y: 90 } });
  await editor.getByText('This drawing runs the macro “Add”').waitFor();
  // This has to be asked while the question is still open: the click alone must not have run
  // anything.
  expect(await knows()).toBeUndefined();
  await editor.getByRole('button', { name: 'Run', exact: true }).click();
  await expect.poll(knows).toBe(1);
  expect(errors).toEqual([]);
});

test('a script knows whether slides or what stands on them are selected', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1000, height: 700 } });
  const editor = await open(page, 'Talk.pptx', makePackage(presentation));
  const type = () =>
    editor.evaluate(async () => {
      const { value } = await (window as unknown as Scripted).editor.runScript('Api.GetSelection().GetType()');
      return value;
    });
  await editor.locator('.slide-thumb').first().click();
  expect(await type()).toBe('slides');
  // The text lies in the upper part of the slide, which is as wide as the view as soon as it has been fitted into it.
  const clickText = async () => {
    const box = (await editor.locator('#id_viewer_overlay').boundingBox())!;
    // Both distances are taken from the width, since the height of a fitted slide follows its
    // width. A view 800 wide is clicked 160 to the right and 120 down.
    await page.mouse.click(box.x + box.width * 0.2, box.y + box.width * 0.15);
    return type();
  };
  await expect.poll(clickText).toBe('text');
  // Scripts go on where one has removed what the person was in.
  const remove = 'Api.GetPresentation().GetSlide(0).RemoveObject(0)';
  // The text cursor still stands in the object that goes, so the selection has to fall back to
  // none instead of pointing at something removed.
  const removed = await editor.evaluate((one) => (window as unknown as Scripted).editor.runScript(one), remove);
  expect([removed.value, await type()]).toEqual([true, 'none']);
  expect(errors).toEqual([]);
});

test('slides that a script takes out keep the look of their tables', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const usual = '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}';
  const main = presentation['ppt/presentation.xml']!;
  // The spread keeps the links that the presentation has already. The added part names a default
  // table style but holds no definition of it.
  const parts = {
    ...presentation,
    'ppt/presentation.xml': { ...main, links: { ...main.links, t: ['tableStyles', 'ppt/t.xml'] as const } },
    'ppt/t.xml': { text: `<a:tblStyleLst def="${usual}"/>` },
  };
  const editor = await open(page, 'Talk.pptx', makePackage(parts));
  const { value } = await editor.evaluate(() => {
    const { editor: api } = window as unknown as Scripted;
    api.put_Table(2, 2);
    return api.runScript('Api.GetPresentation().SlidesToJSON(0, 0, false, false, false, true)');
  });
  const { slides, tblStyleLst } = JSON.parse(value);
  // Exactly one style is exported, the one that the new table uses, and the table refers to it by
  // the same id.
  expect(Object.keys(tblStyleLst)).toEqual([usual]);
  expect(JSON.stringify(slides)).toContain(`"tblStyle":"${usual}"`);
  expect(errors).toEqual([]);
});

test('the letters of a watermark fit the page in a font that nothing has used before', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const editor = await open(page, 'Letter.docx', makeDocx({ body: '<w:p/>' }));
  // Each call inserts the watermark anew and gives the height it got.
  const height = () =>
    editor.evaluate(async () => {
      const { editor } = window as unknown as Scripted;
      await editor.runScript("Api.GetDocument().InsertWatermark('DRAFT', false)");
      return editor.logicDocument.GetWatermark().Extent.H;
    });
  const first = await height();
  // By the second call the font has been used. If the first had measured the letters before the
  // font was there, the two heights would differ.
  expect(await height()).toBeCloseTo(first, 3);
  expect(errors).toEqual([]);
});

/**
 * Just those members of the frame's window that the tests reach, by a cast within evaluate.
 */
interface Scripted {
  readonly editor: {
    readonly workbook: { readonly customFunctions: { readonly helps: readonly object[] } | null };
    readonly logicDocument: {
      GetWatermark(): { readonly Extent: { readonly H: number } };
      MoveCursorToStartPos(isExtending: boolean): void;
      MoveCursorToEndPos(isExtending: boolean): void;
    };
    put_Table(columns: number, rows: number): void;
    /**
     * At run time the value is whatever the script's last expression gives, such as true from
     * RemoveObject.
     */
    runScript(script: string): Promise<{ value: string }>;
    pluginMethod_SetMacros(text: string): void;
  };
}
