/*
 * Checks that formulas and charts which draw on another workbook take over its current values. The
 * built packages hold old values, 1 and 2, while the workbook that is handed in has 10 and 20, so
 * a result tells which of them was used. In one test a person picks that file in a chooser; in the
 * other two the surrounding page is asked by a `linkedFile` event and answers with a call that
 * carries the same request number. The results are read from the editor in the frame, and in the
 * first test from the saved package too.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { useBrowser } from './browser.ts';
import { fileOf, pickFile, saveByKey, textIn } from './pickedFile.ts';
import { openFile, useHost } from './viewer-host.ts';

// Formulas that read another workbook get its values anew, from a file that the person chooses or the host gives.

const browser = useBrowser();
const host = useHost();

/**
 * `[1]` in the formula means the first external reference. It leads by the id `e` to the link's
 * part, and from there by `b` to the path. That part keeps copies of the linked cells, 1 and 2, so
 * the stored sum is 3.
 */
const report = makeXlsx({
  sheet: '<row r="1"><c r="A1"><f>SUM([1]Data!A1:A2)</f><v>3</v></c></row>',
  workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
  workbookLinks: [['e', 'externalLink', 'externalLinks/externalLink1.xml']],
  parts: {
    'xl/externalLinks/externalLink1.xml':
      '<externalLink><externalBook r:id="b"><sheetNames><sheetName val="Data"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>1</v></cell></row><row r="2"><cell r="A2"><v>2</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>',
  },
  links: { 'xl/externalLinks/externalLink1.xml': [['b', 'externalLinkPath', 'new%20prices.xlsx', true]] },
});
/**
 * Other numbers in the same two cells: 10 + 20 makes 30, so 3 always means the old values and 30
 * the new ones.
 */
const prices = makeXlsx({ sheet: '<row r="1"><c r="A1"><v>10</v></c></row><row r="2"><c r="A2"><v>20</v></c></row>' });

/**
 * Describes only the few members of the editor that `sum` uses.
 */
interface Editor {
  editor: { view: { sheet: { getRange2(name: string): { getValue(): string } } } };
}
const sum = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as Editor).editor.view.sheet.getRange2('A1').getValue());

test('a person updates a link, saves it, and takes it away', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Report.xlsx', report);
  await frame.locator('#data').click();
  await frame.getByRole('button', { name: 'Links' }).click();
  await frame.locator('.link-actions .update button').click();
  // Listens for the chooser before the click opens it. If the click were awaited first, the event
  // could be over before anyone waits for it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), frame.getByText('Update all').click()]);
  // The chosen file has a different name from the one in the link, 'new prices.xlsx'. The person's
  // choice counts, not the name.
  await chooser.setFiles(fileOf('Prices.xlsx', prices));
  await frame.getByText('Up to date').waitFor();
  await expect.poll(() => sum(frame)).toBe('30');
  // The dialog has to be closed first, so that the keys for undo and redo reach the sheet. One
  // undo must take the whole update back, from 30 to 3.
  await frame.locator('.kwe-window .footer button').click();
  await page.keyboard.press('Control+z');
  await expect.poll(() => sum(frame)).toBe('3');
  await page.keyboard.press('Control+y');
  await expect.poll(() => sum(frame)).toBe('30');
  const saved = await saveByKey(page);
  // The copies within the link's part have to be renewed as well, not only the sum: 20 is the new
  // value of A2 and wasn't in the report before.
  expect(textIn(saved, 'xl/externalLinks/externalLink1.xml')).toContain('<v>20</v>');
  await frame.getByRole('button', { name: 'Links' }).click();
  await frame.locator('.link-actions .delete button').click();
  await frame.getByText('No formula reads another workbook.').waitFor();
  // Taking the link away leaves the last result in the cell, so the sum stays 30 though nothing is
  // read from outside any more.
  expect(await sum(frame)).toBe('30');
  expect(errors).toEqual([]);
});

/**
 * The chart also carries copies of its values, 1 and 2. Its `externalData` names the workbook by
 * the id `b`, which the relationships of the chart's part in `letter` resolve to 'prices.xlsx'.
 */
const chart = `<c:chart><c:plotArea><c:barChart><c:barDir val="col"/><c:ser><c:idx val="0"/><c:order val="0"/><c:val><c:numRef><c:f>Data!$A$1:$A$2</c:f><c:numCache><c:ptCount val="2"/><c:pt idx="0"><c:v>1</c:v></c:pt><c:pt idx="1"><c:v>2</c:v></c:pt></c:numCache></c:numRef></c:val></c:ser><c:axId val="1"/><c:axId val="2"/></c:barChart><c:catAx><c:axId val="1"/><c:crossAx val="2"/></c:catAx><c:valAx><c:axId val="2"/><c:crossAx val="1"/></c:valAx></c:plotArea></c:chart><c:externalData r:id="b"/>`;
const text = new TextEncoder();
const letter = makeDocx({
  body: '<w:p><w:r><w:drawing><wp:inline><wp:extent cx="3000000" cy="2000000"/><wp:docPr id="1" name="Chart"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="chart"/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>',
  files: {
    'word/chart.xml': text.encode(
      `<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">${chart}</c:chartSpace>`,
    ),
    'word/_rels/chart.xml.rels': text.encode(
      '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="b" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/oleObject" Target="prices.xlsx" TargetMode="External"/></Relationships>',
    ),
  },
  links: { chart: ['chart', 'chart.xml'] },
});

test('a chart in a text shows what its workbook holds now, and that can be opened', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 390, height: 760 } });
  await host.open(page);
  const frame = await openFile(page, 'Letter.docx', letter, { linkedFiles: true, opensDocuments: true });
  await frame.getByRole('button', { name: 'Update', exact: true }).click();
  // Waits until the page has been asked for the file. An answer given earlier would belong to no
  // request.
  await page.evaluate(() => eventNamed('linkedFile'));
  // The bytes go over as a plain array, because arguments are serialised on their way into the
  // page, and become a `Uint8Array` again there.
  await page.evaluate(
    async (bytes) => call('linkedFile', { request: 1, name: 'prices.xlsx', data: new Uint8Array(bytes) }),
    [...prices],
  );
  const values = (): Promise<string> =>
    frame.evaluate(() => {
      const { editor } = window as unknown as {
        editor: { getAllCharts(): { getAllSeries(): { getValLit(): { getValues(): number[] } }[] }[] };
      };
      return editor.getAllCharts()[0]!.getAllSeries()[0]!.getValLit().getValues().join();
    });
  await expect.poll(values).toBe('10,20');
  const pages = frame.locator('#id_viewer_overlay');
  const command = frame.getByText('Linked data…');
  // The pages may still move while the question about the links leaves: then the press misses the chart.
  const openMenu = async (): Promise<boolean> => {
    // Escape closes whatever an earlier try has left open. The first click selects the chart and
    // the second opens its menu. A timeout becomes `false` instead of an error, so that the
    // polling can try again.
    await page.keyboard.press('Escape');
    await pages.click({ position: { x: 120, y: 100 } });
    await pages.click({ position: { x: 120, y: 100 }, button: 'right' });
    return command.waitFor({ timeout: 3000 }).then(
      () => true,
      () => false,
    );
  };
  await expect.poll(openMenu).toBe(true);
  await command.click();
  await frame.getByRole('button', { name: 'Open source' }).click();
  const { data } = await page.evaluate(() => eventNamed('openDocument'));
  expect(data).toMatchObject({ path: 'prices.xlsx', window: expect.stringMatching(/^wname-\d+$/) });
  expect(errors).toEqual([]);
});

test('a host is asked for the workbook only when the person wants it', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 390, height: 760 } });
  await host.open(page);
  const frame = await openFile(page, 'Report.xlsx', report, { linkedFiles: true });
  // The question must be on the screen before the events are looked at. Only then does the missing
  // `linkedFile` show that the host isn't asked ahead of the person's answer.
  await frame.getByText('Do you want to update their values?').waitFor();
  expect(await page.evaluate(() => events.some(({ event }) => event === 'linkedFile'))).toBe(false);
  await frame.getByRole('button', { name: 'Update', exact: true }).click();
  const { data } = await page.evaluate(() => eventNamed('linkedFile'));
  // The path arrives decoded: `%20` in the relationship has become a space.
  expect(data).toEqual({ request: 1, path: 'new prices.xlsx' });
  const answers = await page.evaluate(
    async (bytes) => {
      // Nobody has asked for request 7, so this answer is refused. It comes first to show that a
      // wrong number doesn't use up the open request: number 1 is still accepted afterwards, and
      // its values give 30.
      const late = await call('linkedFile', { request: 7, data: new Uint8Array(bytes) });
      return [late.ok, (await call('linkedFile', { request: 1, name: 'prices.xlsx', data: new Uint8Array(bytes) })).ok];
    },
    [...prices],
  );
  expect(answers).toEqual([false, true]);
  await expect.poll(() => sum(frame)).toBe('30');
  expect(errors).toEqual([]);
});
