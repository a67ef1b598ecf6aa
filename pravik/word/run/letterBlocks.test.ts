/*
 * Opens a document with one run of five letters and compares the block made of them, and the
 * widths the letters have after layout, with places worked out by hand in points.
 */
import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, ten } from '../../../tests/openedDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { letterBlockOf } from './letterBlocks.ts';
import type { ParaRun } from './ParaRun.ts';

beforeAll(useFontPack);

const points = (mm: number): number => Math.round((mm * 72) / 25.4);

// Brackets add 12 points on either side, so 18 becomes 42. Across the line, 60 points of letters
// are pressed into 20: the scale is a third, and each letter stands 4 points above the one before.
it.each([
  // Courier letters of 20 points are 12 wide. Of these, three are above two, half as large.
  ['w:combine="1"', 18, ['0,-9 x0.5', '6,-9 x0.5', '12,-9 x0.5', '3,1 x0.5', '9,1 x0.5']],
  ['w:combine="1" w:combineBrackets="round"', 42, ['12,-9 x0.5', '18,-9 x0.5', '24,-9 x0.5', '15,1 x0.5', '21,1 x0.5']],
  ['w:vert="1"', 20, ['17,3 up0.3', '17,-1 up0.3', '17,-5 up0.3', '17,-9 up0.3', '17,-13 up0.3']],
])('letters stand as one block: %s', (layout, width, places) => {
  const look = `<w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/><w:sz w:val="40"/><w:eastAsianLayout w:id="1" ${layout}/>`;
  const document = openDocument(`<w:p><w:pPr>${ten}</w:pPr>${run('abcde', look)}</w:p>`);
  const letters = (document.Content[0] as Paragraph).Content[0] as ParaRun;
  const block = letterBlockOf(letters.Content, letters.Get_CompiledPr(false))!;
  // Letters in rows have their scale in sx. Across the line sx is 0, and shy holds the scale with
  // a minus.
  const seen = [...block.places.values()].map(
    ({ sx, shy, tx, ty }) => `${points(tx)},${points(ty)} ${sx ? `x${sx}` : `up${(-shy).toFixed(1)}`}`,
  );
  expect([points(block.width), seen]).toEqual([width, places]);
  // Each letter has an equal share, 18 / 5 = 3.6 points in the first case, and the shares must add
  // up to the block again.
  expect(points(letters.Content.reduce((sum, letter) => sum + letter.GetWidth(), 0))).toBe(width);
});
