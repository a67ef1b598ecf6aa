/*
 * Opens small documents and checks on which pages and columns their paragraphs begin and end after
 * layout. Each case gives the markup of a body and the text that `pagesOf` should make of it; a
 * fourth value replaces the plain last section, here with two columns or other margins. The fonts
 * must be loaded first, as line breaks depend on the widths of letters.
 */
import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, section, table, ten } from '../../../tests/openedDocument.ts';
import type { CDocument } from './CDocument.ts';

beforeAll(useFontPack);

/** The paragraphs with the pages, and columns, on which they begin and end: `text@0 3 more@0.1-1`. Pages have 16 lines. */
function pagesOf(document: CDocument): string {
  // Column 0 is left out, so `1` can also mean the first of two columns; the second one is `1.1`.
  const placeOf = (page: number, column: number): string => (column ? `${page}.${column}` : String(page));
  const places: { place: string; count: number }[] = [];
  for (const paragraph of document.GetAllParagraphs({ All: true, Shapes: false })) {
    // `flatMap` drops the empty arrays, so a paragraph pushed whole to the next page counts from
    // where its text is.
    const shown = paragraph.Pages.flatMap((_, index) =>
      paragraph.IsEmptyPage(index) ? [] : placeOf(paragraph.GetAbsolutePage(index), paragraph.GetAbsoluteColumn(index)),
    );
    const text = paragraph.GetText().replaceAll(/\s/g, '').slice(0, 5);
    // The set folds equal ends: 0 and 0 give `a@0`, 0 and 1 give `ab@0-1`.
    const place = `${text}@${[...new Set([shown[0], shown.at(-1)])].join('-')}`;
    // Only neighbours are counted together: 15 paragraphs in a row become `15 x@0`.
    if (places.at(-1)?.place === place) places.at(-1)!.count++;
    else places.push({ place, count: 1 });
  }
  return places.map(({ place, count }) => (count > 1 ? `${count} ${place}` : place)).join(' ');
}

const pageBreak = '<w:r><w:br w:type="page"/></w:r>';
const broken = `<w:p><w:pPr>${ten}</w:pPr>${run('a')}${pageBreak}</w:p>`;
/**
 * Moves `w:cols` behind the page size and margins, the order that the schema of `w:sectPr` asks
 * for.
 */
const columns = section('<w:cols w:num="2" w:space="200"/>').replace(
  /(<w:sectPr>)(<w:cols[^>]*>)(.*)(<\/w:sectPr>)/,
  '$1$3$2$4',
);
const control = (content: string): string => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const keepNext = `<w:keepNext/>${ten}`;
const lines = (count: number): string => p('x').repeat(count);
/**
 * Without a space there is no place between words to break the line.
 */
const long = 'm'.repeat(300);

it.each([
  ['a page break, then a table', broken + table(p('b')) + p('c'), 'a@0 b@1 c@1'],
  ['a page break within columns', broken + p('b'), 'a@0 b@1', columns],
  ['a page break within columns, in a control', control(broken + p('b')) + p('c'), 'a@0 b@1 c@1', columns],
  ['a page break within columns, then a table', broken + table(p('b')) + p('c'), 'a@0 b@1 c@1', columns],
  [
    'a page break in the text of a paragraph, within columns',
    `<w:p><w:pPr>${ten}</w:pPr>${run('a')}${pageBreak}${run('b')}</w:p>${p('c')}`,
    'ab@0-1 c@1',
    columns,
  ],
  [
    'a long word in a link of several runs',
    `<w:p><w:pPr>${ten}</w:pPr><w:hyperlink w:anchor="a">${run('a ')}${run(long)}${run(long)}</w:hyperlink></w:p>${p('b')}`,
    '?',
  ],
  [
    'a heading that keeps with its text, first in a control at the foot of a page',
    lines(15) + control(p('a', keepNext) + p('b')) + p('c'),
    '?',
  ],
  [
    'a heading alone on its page, its table on the next',
    p('a', keepNext) + table(p('b', keepNext)).replace(/<w:tr>.*<\/w:tr>/, (row) => row.repeat(20)),
    '?',
  ],
  ['margins wider than the page', p(long), '?', section().replaceAll('="500"', '="4000"')],
  [
    'a table row with a note that no page can hold',
    table(`<w:p><w:pPr>${ten}</w:pPr>${run('a')}<w:r><w:footnoteReference w:id="1"/></w:r></w:p>`) + p('b'),
    '?',
  ],
])('%s', (_name, body, expected, last = section()) => {
  // Forty lines of note are more than the 16 of a page.
  const footnotes = `<w:footnote w:id="1">${lines(40)}</w:footnote>`;
  expect(pagesOf(openDocument(body, '', last, { footnotes }))).toBe(expected);
});
