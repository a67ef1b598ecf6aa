/*
 * Works with charts through menus and dialogs, then saves the file and checks the XML inside. The
 * first test inserts a chart into a text, edits its numbers in a second editor, sets axis and
 * error bars, and looks for the result in both the chart and its embedded workbook, since the
 * numbers are kept in both. The second one switches rows and columns of a sheet's chart twice and
 * compares the formulas of the series after each step.
 */
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { pickFile, pickText, saveByKey, textIn } from './pickedFile.ts';

const browser = useBrowser();

test('a chart comes into a text, its numbers are edited, and the file has them with their workbook', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickText(page);
  await frame.getByText('Insert', { exact: true }).click();
  await frame.getByRole('button', { name: 'Chart', exact: true }).first().click();
  await frame.getByText('Stacked column', { exact: true }).click();
  // The same name stands on two buttons by now: `first()` was right before a kind was chosen,
  // `last()` is right after it.
  await frame.getByRole('button', { name: 'Chart', exact: true }).last().click();
  await page.keyboard.press('Shift+F10');
  await frame.getByRole('menuitem', { name: 'Edit data…' }).click();
  // Until the numbers are there, keys mean nothing: least of all the chart.
  for (const key of ['x', 'Delete']) await page.keyboard.press(key);
  // The numbers have an editor of their own, so `data` is another frame than `frame`. Keys go to
  // whichever has the focus.
  const data = await shownEditor(page, '#chart-data');
  const cell = data.getByRole('textbox', { name: 'Cell', exact: true });
  await cell.fill('B2');
  await cell.press('Enter');
  // No Enter follows, so the button below has to take over an entry that is still being typed.
  await page.keyboard.type('77');
  // A converter that breaks off just then, or is taken for stuck on a busy device, loses nothing of that.
  await page.evaluate(() => {
    const { postMessage } = Worker.prototype;
    // Swallows the first message of type convert, puts the real method back and reports an error
    // on that worker. A second attempt then gets through, and messages of other types pass all the
    // while.
    Worker.prototype.postMessage = function (this: Worker, message: { type?: string }, options?: object) {
      if (message.type !== 'convert') return postMessage.call(this, message, options);
      Worker.prototype.postMessage = postMessage;
      // Put off, so that `postMessage` has returned before the error arrives, as with a real
      // worker.
      setTimeout(() => this.dispatchEvent(new ErrorEvent('error')));
    };
  });
  await page.getByRole('button', { name: 'Done' }).click();
  await page.locator('#chart-data').waitFor({ state: 'detached' });

  // What is no number isn't taken for an automatic one.
  await frame.getByText('Advanced settings…').filter({ visible: true }).click();
  await frame.getByRole('tab', { name: 'Vertical axis' }).click();
  const greatest = frame.getByRole('textbox', { name: 'Greatest value' });
  // A refused entry keeps the dialog open with a mark at the field. The next one, 1,200, has a
  // separator for thousands and must be saved as 1200.
  await greatest.fill('many');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  await frame.getByRole('img', { name: 'Type a number, or nothing' }).waitFor();
  await greatest.fill('1,200');
  await frame.getByRole('combobox', { name: 'Lines across the chart' }).filter({ visible: true }).click();
  await frame.getByText('At the marks and between', { exact: true }).filter({ visible: true }).click();
  // Measured values may be small.
  await frame.getByRole('tab', { name: 'Series' }).click();
  const [errorBars, amount] = [
    frame.getByRole('combobox', { name: 'Error bars' }),
    frame.getByRole('spinbutton', { name: 'Amount' }),
  ];
  // A change of kind brings its own usual amount. The loop ends with the fixed value, which is the
  // kind that the amount below belongs to.
  for (const [kind, usual] of [
    ['Percentage', '10'],
    ['Standard deviation', '1'],
    ['Fixed value', '1'],
  ] as const) {
    await errorBars.click();
    await frame.getByText(kind, { exact: true }).click();
    expect(await amount.inputValue()).toBe(usual);
  }
  // 2.5E-4 has to be saved as 0.00025.
  await amount.fill('2.5E-4');
  await frame.getByRole('button', { name: 'OK', exact: true }).click();
  await greatest.waitFor({ state: 'detached' });

  const saved = await saveByKey(page);
  // The s flag lets the dots cross line breaks. The pieces must come in this order: grouping,
  // error bars, values, greatest value, then the two kinds of lines.
  expect(textIn(saved, 'word/charts/chart1.xml')).toMatch(
    /grouping val="stacked".*<c:val val="0.00025".*<c:v>77<.*<c:max val="1200".*<c:majorGridlines>.*<c:minorGridlines>/s,
  );
  // The workbook is a ZIP archive within the saved one, so it's opened a second time.
  const workbook = ZipArchive.open(saved.getFile('word/embeddings/Microsoft_Excel_Sheet1.xlsx')!)!;
  expect(textIn(workbook, 'xl/worksheets/sheet1.xml')).toContain('<v>77</v>');
  expect(errors).toEqual([]);
});

test('the rows and columns of a chart are switched, and switched back', async () => {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  // A cell of type str holds its text itself, so the sheet needs no table of shared strings.
  const text = (name: string, value: string): string => `<c r="${name}" t="str"><v>${value}</v></c>`;
  const rows = `<row r="1">${text('B1', 'Sum')}</row><row r="2">${text('A2', 'a')}<c r="B2"><v>1</v></c></row><row r="3">${text('A3', 'b')}<c r="B3"><v>2</v></c></row>`;
  const frame = await pickFile(page, 'Sums.xlsx', makeXlsx({ sheet: `<sheetData>${rows}</sheetData>` }));
  await frame.evaluate(() => (window as unknown as { editor: kwe_spreadsheet_api }).editor.kwe_insertChart(0));
  await frame.locator('#right-menu').getByRole('button', { name: 'Chart', exact: true }).click();
  // Saves the file at each call and gives one formula for each series of the chart.
  const series = async (): Promise<string[]> =>
    Array.from(
      textIn(await saveByKey(page), 'xl/charts/chart1.xml').matchAll(/<c:val><c:numRef><c:f>([^<]*)/g),
      ([, formula = '']) => formula,
    );
  const shown = [await series()];
  for (let time = 0; time < 2; time++) {
    await frame.getByRole('button', { name: 'Switch rows and columns' }).filter({ visible: true }).click();
    shown.push(await series());
  }
  // First one series runs down B2:B3, then each of the two cells is a series of its own, and the
  // second switch restores the start.
  expect(shown).toEqual([['Data!$B$2:$B$3'], ['Data!$B$2', 'Data!$B$3'], ['Data!$B$2:$B$3']]);
  expect(errors).toEqual([]);
});
