import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { difference } from './difference.ts';
import { useGallery } from './gallery.ts';

const show = useGallery();
const folder = join(import.meta.dirname, 'references');

// A board that changed on purpose: look at it, then delete its reference, and the next run keeps the new one.
test.each([
  'shapes',
  'fills',
  'lines',
  'text',
  'paragraphs',
  'tables',
  'drawings',
  'effects',
  'styles',
  'notes',
  'equations',
  'charts',
])('the board of %s looks as it was approved', async (board) => {
  const page = await show(board);
  const picture = await page.locator('canvas').screenshot();
  const reference = join(folder, `${board}.png`);
  if (!existsSync(reference)) writeFileSync(reference, picture);
  expect((await difference(page, picture, readFileSync(reference))).inOnePlace).toBeLessThan(0.03);
});

test('a full page of 3,000 letters and 200 shapes repaints at once', async () => {
  const page = await show('page');
  const time = Number(await page.locator('body').getAttribute('data-time'));
  console.log(`one repaint: ${time.toFixed(1)} ms`);
  // A few milliseconds on a free machine; the limit leaves room for a busy one.
  expect(time).toBeLessThan(100);
});
