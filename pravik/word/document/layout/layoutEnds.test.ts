/*
 * Opens small documents built from strings of markup and checks on which pages and columns their
 * paragraphs land, above all where layout could go round in circles, take far too long or have no
 * room at all. The table of cases goes through pagesOf, which turns a laid-out document into one
 * line of text to compare. Three later tests start the layout again through ended, which drives it
 * step by step up to a limit, so that a layout which does not settle fails instead of hanging.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p, run, section, table, ten } from '../../../../tests/openedDocument.ts';
import { recalcresult_PrevPage } from '../../paragraph/layout/recalcResult.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);

/** The paragraphs with the pages, and columns, on which they begin and end: `text@0 3 more@0.1-1`. Pages have 16 lines. */
function pagesOf(document: CDocument): string {
  const placeOf = (page: number, column: number): string => (column ? `${page}.${column}` : String(page));
  const places: { place: string; count: number }[] = [];
  for (const paragraph of document.GetAllParagraphs({ All: true, Shapes: false })) {
    const shown = paragraph.Pages.flatMap((_, index) =>
      paragraph.IsEmptyPage(index) ? [] : placeOf(paragraph.GetAbsolutePage(index), paragraph.GetAbsoluteColumn(index)),
    );
    const text = paragraph.GetText().replaceAll(/\s/g, '').slice(0, 5);
    // The set folds the first and last place into one where they are equal. With nothing shown
    // both are undefined, which join writes as nothing, and `b@` is left.
    const place = `${text}@${[...new Set([shown[0], shown.at(-1)])].join('-')}`;
    // Only neighbours are counted together, so the order of the document stays readable: fifteen
    // lines and a heading on the next page give `15 x@0 a@1`.
    if (places.at(-1)?.place === place) places.at(-1)!.count++;
    else places.push({ place, count: 1 });
  }
  return places.map(({ place, count }) => (count > 1 ? `${count} ${place}` : place)).join(' ');
}

const pageBreak = '<w:r><w:br w:type="page"/></w:r>';
const broken = `<w:p><w:pPr>${ten}</w:pPr>${run('a')}${pageBreak}</w:p>`;
/**
 * The schema puts page size and margins before the columns, so the columns are moved from the
 * front of the section to its end.
 */
const columns = section('<w:cols w:num="2" w:space="200"/>').replace(
  /(<w:sectPr>)(<w:cols[^>]*>)(.*)(<\/w:sectPr>)/,
  '$1$3$2$4',
);
const control = (content: string): string => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const keepNext = `<w:keepNext/>${ten}`;
const lines = (count: number): string => p('x').repeat(count);
/**
 * Refers to the note of forty lines that each case of the table is opened with. A page of sixteen
 * lines cannot hold that note, so it has to be split.
 */
const noted = `<w:p><w:pPr>${ten}</w:pPr>${run('a')}<w:r><w:footnoteReference w:id="1"/></w:r></w:p>`;
/**
 * Higher than a page of sixteen lines of ten points, so going on to the next page does not give it
 * enough room either.
 */
const tall =
  '<w:r><w:pict><v:rect style="position:absolute;margin-left:0;margin-top:0;width:200pt;height:250pt"><w10:wrap type="topAndBottom"/></v:rect></w:pict></w:r>';
/** A table with a heading of so many lines that is repeated, and a row. */
const headed = (count: number, row: string): string =>
  table(row).replace(
    '<w:tr>',
    `<w:tr><w:trPr><w:tblHeader/></w:trPr><w:tc><w:tcPr/>${p('h').repeat(count)}</w:tc></w:tr><w:tr>`,
  );
/** Vertical text in vertical text, and so on: each level must not double the work. */
const turned = (levels: number): string =>
  levels === 0
    ? p('a')
    : table(turned(levels - 1) + p('')).replace('<w:tcPr/>', '<w:tcPr><w:textDirection w:val="btLr"/></w:tcPr>');
const long = 'm'.repeat(300);
const kept = (text: string, format = ''): string =>
  `<w:p><w:pPr>${format}${ten}</w:pPr><w:r><w:t xml:space="preserve">${text}</w:t></w:r></w:p>`;
/** A bar across the page, each one a little lower than the one before. */
const bar = (index: number): string =>
  `<w:r><w:pict><v:rect style="position:absolute;margin-left:-50pt;margin-top:${index}pt;width:800pt;height:10pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>`;
/**
 * Each bar is ten points high and lies one point below the last, so together they close 109 points
 * from side to side, and text that steps past one lands on the next.
 */
const bars = Array.from({ length: 100 }, (_, index) => bar(index)).join('');
const stops = Array.from({ length: 30_000 }, (_, index) => `<w:tab w:val="left" w:pos="${index + 1}"/>`).join('');

// A row holds a name, a body, the places expected and, where the default will not do, the last
// section. In the case of the control, fifteen lines leave room for `a` on page 0, but it keeps
// with `b`, so both go to page 1. The heading row of 31 lines is split into 15 and 16, and its
// three lines of text follow on page 2.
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
    'ammmm@0-1 b@1',
  ],
  [
    'a heading that keeps with its text, first in a control at the foot of a page',
    lines(15) + control(p('a', keepNext) + p('b')) + p('c'),
    '15 x@0 a@1 b@1 c@1',
  ],
  [
    'a heading that keeps with its text, first in a section that begins at the foot of a page',
    lines(14) + p('x', ten + section()) + p('a', keepNext) + p('b') + p('c'),
    '15 x@0 a@1 b@1 c@1',
    section('<w:type w:val="continuous"/>'),
  ],
  [
    'a heading alone on its page, its table on the next',
    p('a', keepNext) + table(p('b', keepNext)).replace(/<w:tr>.*<\/w:tr>/, (row) => row.repeat(20)),
    'a@0 14 b@0 6 b@1 @1',
  ],
  ['margins wider than the page', p(long), 'mmmmm@0-4', section().replaceAll('="500"', '="4000"')],
  [
    'a repeated heading that leaves no room for the note of a row',
    headed(1, table(noted.replace('<w:r>', `${tall}<w:r>`)) + p('')) + p('b'),
    'h@0 a@1 @1 b@2',
  ],
  [
    'a section that ends within a cell',
    table(`<w:p><w:pPr>${ten}${section()}</w:pPr>${run('a')}</w:p>${p('b')}`) + p('c'),
    'a@0 b@0 c@0',
  ],
  [
    'a note that takes most of the pages on which its row goes on',
    table(noted + p('b').repeat(30)) + p('c'),
    'a@0 14 b@0 4 b@1 4 b@2 7 b@3 b@4 c@4',
  ],
  ['a hundred bars that overlap', `<w:p><w:pPr>${ten}</w:pPr>${bars}${run('abcd')}</w:p>${p('b')}`, 'abcd@0 b@0'],
  ['more spaces than a line holds before a long word', kept(' '.repeat(500) + long) + p('b'), 'mmmmm@0 b@0'],
  [
    'the same where the indents leave no width',
    kept(' '.repeat(500) + 'm'.repeat(20), '<w:ind w:left="5000"/>') + p('b'),
    'mmmmm@0-1 b@1',
  ],
  ['thirty thousand tab stops', kept('a', `<w:tabs>${stops}</w:tabs>`) + p('b'), 'a@0 b@0'],
  [
    'a header and a footer that are longer than the page',
    lines(6),
    '2 x@0 2 x@1 2 x@2',
    section('<w:headerReference w:type="default" r:id="header1"/><w:footerReference w:type="default" r:id="footer1"/>'),
  ],
  ['eighteen vertical cells within each other', turned(18) + p('b'), 'a@0 18 @0 b@1'],
  ['a heading row that is longer than a page', headed(31, p('a').repeat(3)) + p('b'), '15 h@0 16 h@1 3 a@2 b@2'],
])('%s', (_name, body, expected, last = section()) => {
  const footnotes = `<w:footnote w:id="1">${lines(40)}</w:footnote>`;
  const parts = { footnotes, header1: lines(10), footer1: lines(40) };
  expect(pagesOf(openDocument(body, '', last, parts))).toBe(expected);
});

/**
 * Lays the document out anew from its start and tells whether that came to an end. After 300 steps
 * it gives up, so a layout that keeps sending itself back gives false.
 */
const ended = (document: CDocument): boolean => {
  document.RecalcInfo.Set_NeedRecalculateFromStart(true);
  document.private_Recalculate(null, true);
  for (let steps = 0; steps < 300 && document.FullRecalc.Continue; steps++) document.step();
  return !document.FullRecalc.Continue;
};

it('pictures that move between columns with their texts', () => {
  // Places each picture to the left of its anchor and at or above it: -150 and 0 for the first,
  // -187 and -83 for the second. There it can push text that was laid out before, which in turn
  // moves the picture.
  const square = (at: number): string =>
    `<w:r><w:pict><v:rect style="position:absolute;margin-left:${-150 - ((at * 37) % 100)}pt;margin-top:${-((at * 83) % 300)}pt;width:60pt;height:50pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>`;
  const words = 'some words that fill a line or two of the text '.repeat(6);
  const texts = Array.from({ length: 40 }, (_, at) => p(at + words).replace('</w:p>', `${square(at)}</w:p>`));
  const last =
    '<w:sectPr><w:pgSz w:w="11900" w:h="16800"/><w:pgMar w:top="1400" w:bottom="1400" w:left="1400" w:right="1400" w:header="0" w:footer="0"/><w:cols w:num="2" w:space="400"/></w:sectPr>';
  expect(ended(openDocument(texts.join(''), '', last))).toBe(true);
});

it('an element that wants the page before it anew, again and again, is not heard for ever', () => {
  const document = openDocument(lines(20) + p('a') + p('b'));
  const element = document.Content[20]!;
  const layOut = element.Recalculate_Page.bind(element);
  // Asks for the page before as long as the document still grants such a request, then lays itself
  // out in the usual way. The layout ends only because that permission runs out.
  element.Recalculate_Page = (page) => (document.RecalcInfo.Can_RecalcObject() ? recalcresult_PrevPage : layOut(page));
  expect([ended(document), pagesOf(document)]).toEqual([true, '16 x@0 4 x@1 a@1 b@1']);
});

it('a fault in one element costs its page, not the document', () => {
  const document = openDocument(p('a') + p('b') + p('c'));
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  document.Content[1]!.Recalculate_Page = () => {
    throw new Error('lost');
  };
  expect([ended(document), pagesOf(document)]).toEqual([true, 'a@0 b@ c@0']);
  expect(report).toHaveBeenCalledTimes(1);
  report.mockRestore();
});

it('shows the cursor within the page at the end of a section, though a page break fills the line before it', () => {
  const document = openDocument(`${broken}<w:p><w:pPr>${section()}</w:pPr></w:p>${p('b')}`);
  const [before, end] = document.GetAllParagraphs({ All: true });
  expect(end!.GetText().trim()).toBe('');
  // The line of the paragraph before is used up by the break. The empty one must still begin no
  // further right than the text may reach.
  expect(end!.Lines[0]!.Ranges[0]!.X).toBeLessThanOrEqual(before!.Pages[0]!.XLimit);
});
