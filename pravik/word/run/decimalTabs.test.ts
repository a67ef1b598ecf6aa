/*
 * Lays out small documents and checks where text lands at tab stops, by adding up the visible
 * widths of the elements before the point in question. The cases cover a decimal stop reached by a
 * tab, one in a table cell that needs no tab, and tabs that name a place of the line themselves.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, table } from '../../../tests/openedDocument.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { ParaRun } from './ParaRun.ts';

beforeAll(useFontPack);

// The second text is the part that must end at the stop: digits up to the decimal separator of the
// language, so "1.234,5" in German splits at the comma.
test.each([
  ['3.25', '3'],
  ['1,234.50 USD', '1,234'],
  ['(17)', '(17'],
  ['12 kg', '12'],
  ['none', 'none'],
  ['1.234,5', '1.234', 'de-DE'],
])('before a decimal stop stands, of "%s", "%s"', (text, before, language = 'en-US') => {
  const tabs = '<w:pPr><w:tabs><w:tab w:val="decimal" w:pos="3000"/></w:tabs></w:pPr>';
  const look = `<w:lang w:val="${language}"/>`;
  const document = openDocument(`<w:p>${tabs}<w:r><w:tab/></w:r>${run(text, look)}</w:p>`);
  const widths: number[] = [];
  (document.Content[0] as Paragraph).CheckRunContent(({ Content }) => {
    widths.push(...Content.map((element) => element.GetWidthVisible()));
    return false;
  });
  // The tab is element 0, hence the 1: for "3.25" the tab and "3" are added, and must reach 3000
  // twips.
  const place = widths.slice(0, 1 + before.length).reduce((sum, width) => sum + width, 0);
  expect(place).toBeCloseTo(TwipsToMM(3000), 2);
});

test('in cells, numbers go to a decimal stop by themselves', () => {
  const tabs = '<w:tabs><w:tab w:val="decimal" w:pos="2000"/></w:tabs>';
  const texts = ['3.25', '1,234.5', 'long'];
  const document = openDocument(table(texts.map((text) => p(text, tabs)).join('')) + p(''));
  const cell = (document.Content[0] as CTable).Content[0]!.Content[0]!.Content;
  const places = (cell.Content as Paragraph[]).map((paragraph) => {
    const letters = (paragraph.Content[0] as ParaRun).Content;
    const point = letters.findIndex((letter) => letter.GetCodePoint() === 0x2e);
    // A text without a point counts whole; passing -1 on to slice would drop its last letter.
    const before = letters.slice(0, point < 0 ? undefined : point);
    // No tab element carries the shift here, so it is read from where the line visibly starts.
    const start = paragraph.Lines[0]!.Ranges[0]!.XVisible - paragraph.X;
    return before.reduce((sum, letter) => sum + letter.GetWidthVisible(), start);
  });
  for (const place of places) expect(place).toBeCloseTo(TwipsToMM(2000), 2);
});

test('tabs that name a place of the line lead there, whatever stops there are', () => {
  const to = (alignment: string, relativeTo = 'margin'): string =>
    `<w:r><w:ptab w:relativeTo="${relativeTo}" w:alignment="${alignment}" w:leader="dot"/></w:r>`;
  const stops = '<w:pPr><w:tabs><w:tab w:val="left" w:pos="700"/></w:tabs><w:ind w:right="600"/></w:pPr>';
  const document = openDocument(
    `<w:p>${stops}${run('a')}${to('center')}${run('bb')}${to('right', 'indent')}${run('ccc')}</w:p>`,
  );
  const ends: number[] = [];
  let end = 0;
  (document.Content[0] as Paragraph).CheckRunContent(({ Content }) => {
    for (const element of Content) ends.push((end += element.GetWidthVisible()));
    return false;
  });
  // The lines are 5000 wide.
  const [, tab, , middle] = ends;
  // The elements are a, tab, b, b, tab, c, c, c, so entries 1 and 3 are the two edges of "bb".
  expect((tab! + middle!) / 2).toBeCloseTo(TwipsToMM(2500), 2);
  // Measured from the indent, the right edge is 5000 - 600 = 4400.
  expect(ends[7]).toBeCloseTo(TwipsToMM(4400), 2);
});
