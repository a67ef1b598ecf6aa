import { expect, test } from 'vitest';
import { useBrowser } from './browser.ts';
import { pickText, saveByKey, textIn } from './pickedFile.ts';

const browser = useBrowser();

test('a diagram is chosen, written, grows, and is saved with its data and its shapes', async () => {
  const { page, errors } = await browser.open('about:blank');
  const frame = await pickText(page);
  await frame.getByText('Insert', { exact: true }).click();
  await frame.getByRole('button', { name: 'SmartArt', exact: true }).first().click();
  await frame.getByAltText('Vertical box list', { exact: true }).click();
  await frame.locator('.diagram-picker').waitFor({ state: 'detached' });
  await page.keyboard.type('First');
  await frame.getByRole('button', { name: 'SmartArt', exact: true }).last().click();
  await frame.getByRole('button', { name: 'Add item after' }).click();
  await page.keyboard.type('Second');

  const saved = await saveByKey(page);
  for (const part of ['data', 'drawing']) {
    const texts = textIn(saved, `word/diagrams/${part}1.xml`).match(/(?<=<a:t>)[^<]+/g);
    expect(
      texts?.filter((text) => text !== '[Text]'),
      part,
    ).toEqual(['First', 'Second']);
  }
  expect(errors).toEqual([]);
});
