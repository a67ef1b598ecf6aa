/*
 * Opens documents from strings of markup and checks the finished layout in numbers: where
 * paragraphs, drawings, tables, frames and list labels stand, how lines are filled, and what
 * formatting comes out. The first group reads places through placesOf, while the tests after it
 * look into lines, ranges and cells themselves. Layout measures in millimetres and markup in
 * twentieths of a point, so results are turned into points or twentieths before they are compared.
 * Some tests edit the document or lay it out again, to see that the result follows the change or
 * stays as it was. Others draw a page on a canvas whose methods only record what they are called
 * with.
 */
import { beforeAll, describe, expect, it, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument as open, p, run, section, table, ten } from '../../../../tests/openedDocument.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);

/** The page of each paragraph, and how far its first line lies below the top of the text, in points. */
const placesOf = (document: CDocument): string =>
  document.Content.filter((element) => element.IsParagraph())
    .map((element) => {
      // Tables were filtered out before, so the result names paragraphs of the main text only.
      const { Pages, Lines } = element as Paragraph;
      // A paragraph that was pushed on whole keeps an empty entry for the page it left, with an
      // EndLine below its StartLine. The first entry with lines is where it really begins.
      const own = Pages.findIndex(({ StartLine, EndLine }) => EndLine >= StartLine);
      const line = Lines[0]!;
      // The Y of a line is its baseline, counted from the top of the paragraph on that page.
      // Taking off the ascent gives the top of the line.
      const top = Pages[own]!.Y + line.Y - line.Metrics.Ascent;
      return `${element.GetAbsolutePage(own)}:${Math.round((top * 72) / 25.4) - 20}`;
    })
    .join(' ');

/**
 * The line is exactly 10 points high. The 99 twentieths, about 5 points, must give way to
 * automatic space: paragraphs 24 points apart have 14 between them, once and not once for each
 * neighbour.
 */
const auto =
  '<w:spacing w:before="99" w:beforeAutospacing="1" w:after="99" w:afterAutospacing="1" w:line="200" w:lineRule="exact"/>';
const broken = `<w:p><w:pPr>${ten}</w:pPr>${run('a')}<w:r><w:br w:type="page"/></w:r></w:p>`;
/** 30 points high, where its paragraph would begin; text goes on below it. */
const anchored =
  '<w:r><w:pict><v:rect style="position:absolute;margin-left:0;margin-top:0;width:100pt;height:30pt"><w10:wrap type="topAndBottom"/></v:rect></w:pict></w:r>';
/** Too high for what is left of a page. */
const high = anchored.replace('height:30pt', 'height:60pt');
/** All that is left of a page below its first line. */
const below = anchored.replace('width:100pt;height:30pt', 'width:400pt;height:145pt').replace('top:0', 'top:10pt');
/**
 * Each break adds one line with an `x` to the paragraph, so further(4) behind a first line makes
 * five lines.
 */
const further = (breaks: number): string => '<w:r><w:br/><w:t>x</w:t></w:r>'.repeat(breaks);
/**
 * The table hangs on the text around it, a twentieth of a point below its anchor, so it stands
 * practically where the anchor does.
 */
const floating = '<w:tblpPr w:horzAnchor="margin" w:vertAnchor="text" w:tblpX="0" w:tblpY="1"/>';

describe('where paragraphs of opened files stand', () => {
  // A row holds a name, a body, compatibility settings, the places expected and, if need be, the
  // last section. The text of a page is about 160 points high. A drawing of 60 points anchored at
  // 140 has no room there, so the heading at 130 goes with it: heading at 0, drawing from 10 to
  // 70, its text at 70, the next paragraph at 80. Anchored in the fifth line of a paragraph, it
  // takes that line to the next page: 60 for the drawing and four lines of ten put the next
  // paragraph at 100.
  it.each([
    ['automatic space is that of web pages', p('a', auto) + p('b', auto) + p('c'), '', '0:0 0:24 0:48'],
    [
      'older documents add fixed space',
      p('a', auto) + p('b', auto),
      '<w:doNotUseHTMLParagraphAutoSpacing/>',
      '0:0 0:20',
    ],
    ['the next paragraph follows a page break', broken + p('b') + p('c'), '', '0:0 1:0 1:10'],
    ['the mark may follow it first', broken + p('b') + p('c'), '<w:splitPgBreakAndParaMark/>', '0:0 1:10 1:20'],
    [
      'the end of a section takes no line',
      p('a') + p('', ten + section()) + p('b'),
      '',
      '0:0 0:0 0:10',
      section('<w:type w:val="continuous"/>'),
    ],
    [
      'what begins a page does so in a section that goes on below another one, too',
      p('a', ten + section()) + p('b', `<w:pageBreakBefore/>${ten}`),
      '',
      '0:0 1:0',
      section('<w:type w:val="continuous"/>'),
    ],
    ['nor does the paragraph that closes a cell', table(table(p('a')) + p('')) + p('b'), '', '0:10'],
    [
      'text goes below a drawing that stays where the text would begin',
      `${p('a')}<w:p><w:pPr>${ten}</w:pPr>${anchored}${run('b')}</w:p>${p('c')}`,
      '',
      '0:0 0:40 0:50',
    ],
    [
      'a drawing without room below its anchor goes on with it, and with the heading above it',
      `${p('a').repeat(13)}${p('b', `<w:keepNext/>${ten}`)}<w:p><w:pPr>${ten}</w:pPr>${high}${run('c')}</w:p>${p('d')}`,
      '',
      `${Array.from({ length: 13 }, (_, line) => `0:${10 * line} `).join('')}1:0 1:70 1:80`,
    ],
    [
      'from the middle of a paragraph, it takes only its own line along',
      `${p('a').repeat(9)}<w:p><w:pPr>${ten}</w:pPr>${run('b')}${further(4)}${high}${further(3)}</w:p>${p('c')}`,
      '',
      `${Array.from({ length: 10 }, (_, line) => `0:${10 * line} `).join('')}1:100`,
    ],
    [
      'a page break beside a drawing that reaches the end of the page leaves no page empty',
      `<w:p><w:pPr>${ten}</w:pPr>${high.replace('height:60pt', 'height:155pt').replace('topAndBottom', 'square')}${run('a')}</w:p><w:p><w:pPr>${ten}</w:pPr><w:r><w:br w:type="page"/></w:r>${run('b')}</w:p>${p('c')}`,
      '',
      '0:0 0:10 1:10',
    ],
    ...['square', 'topAndBottom'].flatMap((wrap) =>
      ['b', ''].map((behind): [string, string, string, string] => [
        `nor does one below a drawing of full width (${wrap}, ${behind || 'alone'})`,
        `<w:p><w:pPr>${ten}</w:pPr>${below.replace('topAndBottom', wrap)}${run('a')}</w:p><w:p><w:pPr>${ten}</w:pPr><w:r><w:br w:type="page"/></w:r>${behind && run(behind)}</w:p>${p('c')}`,
        '',
        behind ? '0:0 0:10 1:10' : '0:0 0:10 1:0',
      ]),
    ),
    [
      'of three high lines, two stay on the first page',
      `<w:p><w:pPr><w:widowControl/><w:spacing w:line="1500" w:lineRule="exact"/></w:pPr>${run('a')}${further(2)}</w:p>${p('b')}`,
      '',
      '0:0 1:75',
    ],
    [
      'a frame that begins a page stands there, and the text beside it',
      p('a', ten) +
        p('b', `<w:pageBreakBefore/><w:framePr w:w="2000" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/>${ten}`) +
        p('c', ten),
      '',
      '0:0 1:0 1:0',
    ],
    [
      'a section ends with a frame',
      p('a', `<w:framePr w:w="2000" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/>${ten}${section()}`) + p('b'),
      '',
      '0:0 1:0',
    ],
    [
      'a floating table behind a page break begins the next page',
      broken + table(p('a'), floating) + p('b'),
      '',
      '0:0 1:10',
    ],
    [
      'an empty paragraph has no place beside a table',
      table(p('a') + p('b'), floating) + p('') + p('c'),
      '',
      '0:20 0:30',
    ],
  ])('%s', (_name, body, older, expected, last = section()) => {
    // The places are compared as one string, so a single paragraph that moves shows the whole row
    // of places in the failure. In the case of the high lines, 1500 twentieths are 75 points: two
    // lines fit on the first page, and the third puts `b` at 75 on the second.
    expect(placesOf(open(body, older, last))).toBe(expected);
  });

  test.each([
    ['<w:compat/>', 1],
    [undefined, 2],
  ])('in older documents, a floating table that has its place in the margin is not torn', (settings, parts) => {
    // 2800 twentieths are 140 points below the anchor, so the two lines of the table do not both
    // fit above the bottom margin. The table is then either torn in two or left whole and allowed
    // into the margin.
    const low = table(p('b') + p('c'), floating.replace('Y="1"', 'Y="2800"'));
    const { Content } = open(p('a') + low + p('d'), '', section(), settings ? { settings } : {});
    expect((Content[1] as CTable).Pages).toHaveLength(parts);
  });

  test('a drawing at the bottom of a cell of exact height is in the cell', () => {
    const low =
      '<w:p><w:r><w:pict><v:rect style="position:absolute;width:9pt;height:10pt;mso-position-vertical:bottom;mso-position-vertical-relative:page"/></w:pict></w:r></w:p>';
    const row = '<w:tr><w:trPr><w:trHeight w:hRule="exact" w:val="1000"/></w:trPr>';
    const [drawing] = open(table(low).replace('<w:tr>', row) + p('a')).GetAllDrawingObjects() as ParaDrawing[];
    // The bottom is that of the cell, though the markup says page: 20 points of margin and 50 of
    // row height, less the 10 of the drawing, give 60.
    expect(Math.round((drawing!.Y * 72) / 25.4)).toBe(60);
  });

  test('lines take whole rows of the grid, but for paragraphs and cells that do not', () => {
    // The pitch of 400 twentieths makes rows of 20 points.
    const grid = section('').replace('</w:sectPr>', '<w:docGrid w:type="lines" w:linePitch="400"/></w:sectPr>');
    const free = '<w:spacing w:before="0" w:after="0"/>';
    // Letters of 20 points need a line higher than one row, so this paragraph takes two.
    const big = `<w:p><w:pPr>${free}</w:pPr>${run('b', '<w:sz w:val="40"/>')}</w:p>`;
    const body = p('a', free) + big + p('c', `<w:snapToGrid w:val="0"/>${ten}`) + p('d', free);
    const tops = (document: CDocument): number[] =>
      document.Content.map((element) => Math.round(((element as Paragraph).Pages[0]!.Y * 72) / 25.4) - 20);
    // One row for `a`, two for the large `b`, then ten points for `c`, which keeps off the grid:
    // 0, 20, 60, 70.
    expect(tops(open(body, '', grid))).toEqual([0, 20, 60, 70]);
    const picture = '<w:r><w:pict><v:rect style="width:10pt;height:50pt"/></w:pict></w:r>';
    const double = '<w:spacing w:before="0" w:after="0" w:line="480" w:lineRule="auto"/>';
    const pictured = `<w:p><w:pPr>${double}</w:pPr>${picture}</w:p>`;
    // Double spacing gives the line of text two rows, 40 points. The picture of 50 points takes
    // three, 60 points, and is not doubled.
    expect(tops(open(p('a', double) + pictured + p('b'), '', grid))).toEqual([0, 40, 100]);
    // Cells follow the grid only with this setting. With it the line in the cell is 20 points
    // high, and without it the next paragraph begins higher than 15.
    expect(tops(open(table(p('a', free)) + p('b'), '<w:adjustLineHeightInTable/>', grid))[1]).toBe(20);
    expect(tops(open(table(p('a', free)) + p('b'), '', grid))[1]).toBeLessThan(15);
  });
});

test.each([
  ['text', p('c').repeat(4), '00000011110'],
  [
    'a picture',
    `${p('', ten).replace('</w:p>', '<w:r><w:pict><v:rect style="width:20pt;height:60pt"/></w:pict></w:r></w:p>')}${p('c')}`,
    '000011110',
  ],
])('columns of the same height part no heading from %s', (_name, behind, expected) => {
  // The section that follows is continuous as well, so these columns are levelled and not filled
  // to the foot of the page.
  const two = section('<w:type w:val="continuous"/>').replace('</w:sectPr>', '<w:cols w:num="2"/></w:sectPr>');
  const heading = p('b', `<w:keepNext/>${ten}`);
  const document = open(
    p('a').repeat(4) + heading + behind + p('c', ten + two) + p('d'),
    '',
    section('<w:type w:val="continuous"/>'),
  );
  const columns = document.Content.map((element) => element.GetAbsoluteColumn(element.GetPagesCount() - 1));
  // One digit for each paragraph. Ten lines halved would leave the heading last in its column, so
  // one line of text stays with it: six and four. A picture of 60 points is too high to stay, so
  // the heading moves over to it instead.
  expect(columns.join('')).toBe(expected);
});

test('a drawing turned by a quarter reaches above its anchor, and goes to the next page with it', () => {
  // Turned by a quarter, 60 by 40 points become 40 by 60 about the same middle, so the drawing
  // reaches 10 points further up and down. Unturned it would just fit below twelve lines, from 120
  // to 160; turned it needs 110 to 170.
  const turned = anchored.replace('width:100pt;height:30pt', 'width:60pt;height:40pt;rotation:90');
  const document = open(`${p('a').repeat(12)}<w:p><w:pPr>${ten}</w:pPr>${turned}${run('b')}</w:p>`);
  const { Pages } = document.Content[12] as Paragraph;
  const page = Pages.findIndex(({ StartLine, EndLine }) => EndLine >= StartLine);
  expect([document.Content[12]!.GetAbsolutePage(page), document.GetAllDrawingObjects()[0]!.PageNum]).toEqual([1, 1]);
});

test('the lines of an equation stand beside what floats there, and below it in the middle', () => {
  const beside = anchored.replace('topAndBottom', 'square');
  const sum = Array.from({ length: 20 }, (_, at) => `abc${at}`).join('+');
  const equation = `<w:p><m:oMathPara><m:oMath><m:r><m:t>${sum}</m:t></m:r></m:oMath></m:oMathPara></w:p>`;
  const document = open(`<w:p><w:pPr>${ten}</w:pPr>${beside}${run('a')}</w:p>${equation}`);
  // A line beside the drawing is cut into ranges, and the last of them is the one to its right.
  const ranges = (document.Content[1] as Paragraph).Lines.map(({ Ranges }) => Ranges.at(-1)!);
  // Two starts are expected: one beside the drawing and one at the margin for the lines below it.
  expect(new Set(ranges.map(({ X }) => Math.round(X))).size).toBe(2);
  // Lines set in the middle may begin further in than their range, but not before it.
  for (const { X, XVisible } of ranges) expect(XVisible).toBeGreaterThanOrEqual(X);
});

test('a frame with something wider than the text stands in the middle of the page', () => {
  const frame = '<w:framePr w:wrap="none" w:vAnchor="page" w:hAnchor="page" w:xAlign="center" w:y="600"/>';
  const wide = '<w:r><w:pict><v:rect style="width:280pt;height:10pt"/></w:pict></w:r>';
  const document = open(`<w:p><w:pPr>${frame}</w:pPr>${wide}</w:p>${p('a')}`);
  const { L, W } = (document.Content[0] as Paragraph).CalculatedFrame!;
  // The page is 300 points wide, so 280 points in its middle leave 10 on the left. The frame has
  // no width of its own and takes that of its content.
  expect([L, W].map((value) => Math.round((value * 72) / 25.4))).toEqual([10, 280]);
});

test('a label that is larger than its text has room above it', () => {
  const level = (look: string): string =>
    `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/><w:rPr>${look}</w:rPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const heightOf = (look: string): number => {
    const listed = p('a', '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>');
    const document = open(listed, '', section(), { numbering: level(look) });
    return (document.Content[0] as Paragraph).Lines[0]!.Metrics.Ascent;
  };
  const usual = heightOf('');
  // 80 half-points are 40 points, and the line must grow with the label. Another font at the same
  // size, as in the next check, must leave the height exactly as it was.
  expect(heightOf('<w:sz w:val="80"/>')).toBeGreaterThan(3.5 * usual);
  expect(heightOf('<w:rFonts w:ascii="Symbol" w:hAnsi="Symbol"/>')).toBe(usual);
});

test.each([
  ['left', 0],
  ['center', 0.5],
  ['right', 1],
])('the colour behind a label that stands %s begins where the label does', (side, share) => {
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="888"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/><w:lvlJc w:val="${side}"/><w:pPr><w:ind w:left="1000"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  // This formatting belongs to the paragraph mark, from which the label takes its look.
  const look = '<w:rPr><w:highlight w:val="yellow"/></w:rPr>';
  const listed = p('a', `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>${look}`);
  const document = open(listed, '', section(), { numbering });
  const canvas = new CGraphicsBase(RendererType.PDF, true);
  const starts: number[] = [];
  // Only the left edges of filled areas are kept, and the smallest of them is where the colour
  // begins.
  canvas.rect = (x) => void starts.push(x);
  document.DrawPage(0, canvas);
  const { Lines, Numbering } = document.Content[0] as Paragraph;
  // The label is aligned at the point where the line visibly begins: it starts there, reaches back
  // by half its width, or ends there. The colour has to move back by the same share of the width.
  expect(Lines[0]!.Ranges[0]!.XVisible - Math.min(...starts)).toBeCloseTo(share * Numbering.WidthNum);
});

test.each([
  ['', 0],
  ['<w:r><w:br w:type="page"/></w:r>', 1],
  ['<w:r><w:br w:type="page"/><w:br w:type="page"/></w:r>', 2],
  [`${run('x')}<w:r><w:br w:type="page"/></w:r>`, 0],
])('the label of a list stands with the first text, behind %j', (start, line) => {
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/><w:pPr><w:ind w:left="1000" w:hanging="500"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  // The outline level makes the paragraph an entry of the document outline, which is asked for its
  // target further down.
  const listed = `<w:p><w:pPr><w:outlineLvl w:val="0"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>${start}${run('a')}</w:p>`;
  const document = open(listed, '', section(), { numbering });
  const { Lines, Numbering } = document.Content[0] as Paragraph;
  expect(Numbering.Line).toBe(line);
  document.DocumentOutline.SetUse(true);
  // Each break ends a page as well as a line, so the number of the line is also that of the page.
  expect(document.DocumentOutline.GetDestinationXY(0)!.PageNum).toBe(line);
  expect(Lines[line]!.Ranges[0]!.X).toBeCloseTo(Lines[0]!.Ranges[0]!.X);
});

test('neighbours with the borders of their style stand in one box', () => {
  const line = (side: string): string => `<w:${side} w:val="single" w:sz="4" w:space="1" w:color="auto"/>`;
  const borders = `<w:pBdr>${['top', 'left', 'bottom', 'right'].map(line).join('')}</w:pBdr>`;
  const styles = `<w:style w:type="paragraph" w:styleId="Box"><w:name w:val="Box"/><w:pPr>${borders}</w:pPr></w:style>`;
  const boxed = '<w:pStyle w:val="Box"/>';
  const document = open(p('a', boxed) + p('b', boxed) + p('c', `${boxed}<w:ind w:left="709"/>`), '', section(), {
    styles,
  });
  const edges = (): string =>
    document.Content.map((element) => {
      const { First, Last } = (element as Paragraph).Get_CompiledPr2(false).ParaPr.Brd;
      // A paragraph in the middle of a box would give an empty string, and one that is a box of
      // its own gives both words.
      return [First && 'first', Last && 'last'].filter(Boolean).join('+');
    }).join();
  // All three have the same borders, but the indent of `c` differs, which parts it from the box of
  // `a` and `b`.
  expect(edges()).toBe('first,last,first+last');
  // Files have indents in whole twips.
  document.edit(0, () => (document.Content[1] as Paragraph).IncreaseDecreaseIndent(true));
  // One step of indent makes `b` equal to `c`, so the box of the first two opens up and a new one
  // closes around the last two.
  expect(edges()).toBe('first+last,first,last');
});

test('a drawing that its paragraph takes to the next page leaves the lines before it where they were', () => {
  const text = (count: number): string => run('word '.repeat(count)).replace('<w:t>', '<w:t xml:space="preserve">');
  const box = anchored.replace('height:30pt', 'height:60pt');
  const split = `<w:p><w:pPr>${ten}</w:pPr>${text(80)}${box}${text(80)}</w:p>`;
  const document = open(p('above').repeat(8) + split + p('below'));
  const [first, second] = (document.Content[8] as Paragraph).Pages;
  // EndLine counts from 0. Seven lines stay on the first page although the drawing behind them has
  // gone to the second.
  expect([first!.EndLine + 1, second!.Drawings.length]).toEqual([7, 1]);
});

test('text of a cell flows around drawings on each of its pages', () => {
  const box = anchored.replace('height:30pt', 'height:10pt').replace('topAndBottom', 'square');
  const drawn = (text: string): string => `<w:p><w:pPr>${ten}</w:pPr>${box}${run(text)}</w:p>`;
  const document = open(table(drawn('a') + p('b').repeat(20) + drawn('c')) + p(''));
  const cell = (document.Content[0] as CTable).Content[0]!.Content[0]!;
  const starts = cell.Content.GetAllParagraphs({ All: true, Shapes: false }).map(
    ({ Lines }) => Lines[0]!.Ranges.length,
  );
  // Two ranges mean that a drawing cuts the line, one that nothing stands beside it. With twenty
  // lines between them, the first and last paragraphs are on different pages of the same cell.
  expect([starts[0], starts[3], starts.at(-1)]).toEqual([2, 1, 2]);
});

test('text that runs right to left has its left indent at the right', () => {
  const format = `<w:bidi/>${ten}<w:ind w:left="1000" w:right="200" w:hanging="400"/>`;
  const [paragraph] = open(p('א ב ג ד ה ו ז ח ט י '.repeat(12), format)).Content as Paragraph[];
  const edges = paragraph!.Lines.slice(0, 2).map(({ Ranges }) =>
    [Ranges[0]!.X, Ranges[0]!.XEnd].map((edge) => Math.round((edge * 1440) / 25.4)),
  );
  // The text lies between 500 and 5500. The right indent of 200 counts from the left edge, giving
  // 700, and the left indent of 1000 from the right one, giving 4500. The hanging 400 lengthen the
  // first line to 4900.
  expect(edges).toEqual([
    [700, 4900],
    [700, 4500],
  ]);
});

test('links look like other text in a table of contents', () => {
  const styles =
    '<w:style w:type="character" w:styleId="Link"><w:name w:val="Hyperlink"/><w:rPr><w:u w:val="single"/></w:rPr></w:style>';
  const character = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const link = `<w:hyperlink w:anchor="a">${run('a', '<w:rStyle w:val="Link"/>')}</w:hyperlink>`;
  const code = `${character('begin')}<w:r><w:instrText>TOC \\h</w:instrText></w:r>${character('separate')}`;
  // The field begins in the first paragraph and ends in the second, behind its link, so two links
  // are inside it and the third is not.
  const body = `<w:p>${code}${link}</w:p><w:p>${link}${character('end')}</w:p><w:p>${link}</w:p>`;
  const document = open(body, '', section(), { styles });
  const underlined = document.Content.map((element) => {
    let result: boolean | undefined;
    (element as Paragraph).CheckRunContent((text) => {
      if (text.IsInHyperlink()) result = text.Get_CompiledPr(false).Underline;
      return false;
    });
    return result;
  });
  expect(underlined).toEqual([false, false, true]);
});

test('the label of a list takes its room each time, in shapes as well', () => {
  const level =
    '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:pPr><w:ind w:left="1000" w:hanging="1000"/></w:pPr></w:lvl>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const listed = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
  const box = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${p('b', listed)}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const document = open(`${p('mmmmmmm mmmmmmm mmmmmmm mmmmmmm', listed)}<w:p>${box}</w:p>`, '', section(), {
    numbering,
  });
  const [paragraph] = document.Content as Paragraph[];
  expect(paragraph!.Lines).toHaveLength(2);
  document.RecalculateAllAtOnce(true);
  // Laying out a second time must again leave room for the label. Without that room the text would
  // take fewer lines.
  expect(paragraph!.Lines).toHaveLength(2);
  const labels = document
    .GetAllParagraphs({ All: true })
    .map((one) => document.GetNumberingLabel(one)?.list?.counters[0]);
  // The list counts anew within the shape, so its item is 1 like the one in the main text. The
  // paragraph that holds the shape has no label.
  expect(labels).toEqual([1, 1, undefined]);
});

test('an equation alone in an item of a list stands behind its number', () => {
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const listed = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>';
  const equation = '<m:oMath><m:r><m:t>a</m:t></m:r></m:oMath>';
  const document = open(`<w:p>${listed}${equation}</w:p>`, '', section(), { numbering });
  expect(document.GetAllParagraphs({ All: true })[0]!.HaveNumbering()).toBe(true);
});

test('an indent that is counted in letters goes with the formatting', () => {
  const [paragraph] = open(p('one', '<w:ind w:leftChars="600" w:left="1200"/>')).GetAllParagraphs({ All: true });
  // The indent is given twice, as six letters and as 1200 twentieths. Both must go, or the one
  // counted in letters would still move the text.
  paragraph!.Clear_Formatting();
  expect(paragraph!.Get_CompiledPr2(false).ParaPr.Ind.Left).toBe(0);
});

test('a table in a shape has the margins of its style', () => {
  const styles =
    '<w:style w:type="table" w:styleId="wide"><w:name w:val="Wide"/><w:tblPr><w:tblCellMar><w:left w:w="567" w:type="dxa"/></w:tblCellMar></w:tblPr></w:style>';
  const inside = table(p('b'), '<w:tblStyle w:val="wide"/>');
  const box = `<w:r><w:pict><v:rect style="width:400pt;height:30pt"><v:textbox inset="0,0,0,0"><w:txbxContent>${inside}${p('')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const document = open(`<w:p>${box}</w:p>`, '', section(), { styles });
  const cell = document.GetAllParagraphs({ All: true }).find((one) => one.Parent!.IsTableCellContent())!;
  // 567 twentieths are 10 mm. The shape has no inset, so the margin of the cell is all that moves
  // the text in.
  expect(cell.Pages[0]!.X).toBeCloseTo(10, 1);
});

test('a hidden paragraph counts in its list as soon as something in it is seen', () => {
  const level = '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const listed = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
  // Both the paragraph mark and the text are hidden. If either were seen, the paragraph would
  // count in its list.
  const hidden = p('', `${listed}<w:rPr><w:vanish/></w:rPr>`).replace('</w:p>', `${run('a', '<w:vanish/>')}</w:p>`);
  const document = open(hidden + p('b', listed) + p('c'), '', section(), { numbering });
  const [first] = document.Content as Paragraph[];
  const labels = (): unknown[] =>
    (document.Content as Paragraph[]).map((one) => document.GetNumberingLabel(one)?.list?.counters[0]);
  expect(labels()).toEqual([undefined, 1, undefined]);
  setHistory(new CHistory(document));
  // Shows the text again while the mark stays hidden, which is enough to give the paragraph its
  // number and make `b` the second.
  document.edit(0, () => (first!.Content[0] as ParaRun).Set_Pr(new CTextPr()));
  // The edit may leave layout to be done in steps, and the labels are read only after the last of
  // them.
  while (document.FullRecalc.Continue) document.step();
  expect(labels()).toEqual([1, 2, undefined]);
});

test('the columns of a table may run from right to left', () => {
  const cell = (text: string): string => `<w:tc><w:tcPr><w:tcW w:w="1000" w:type="dxa"/></w:tcPr>${p(text)}</w:tc>`;
  const format = '<w:bidiVisual/><w:tblW w:w="2000" w:type="dxa"/><w:tblLayout w:type="fixed"/>';
  const body = `<w:tbl><w:tblPr>${format}</w:tblPr><w:tblGrid><w:gridCol w:w="1000"/><w:gridCol w:w="1000"/></w:tblGrid><w:tr>${cell('a')}${cell('b')}</w:tr></w:tbl>`;
  const document = open(body + p(''));
  const [first, second] = (document.Content[0] as CTable).Content[0]!.Content;
  // The first cell begins where the second one ends, so it stands to its right.
  expect(first!.Metrics.X_grid_start).toBeCloseTo(second!.Metrics.X_grid_end);
  // It stands at the right end of the text.
  expect((document.Content[0] as CTable).Pages[0]!.Bounds.Left).toBeGreaterThan(50);
});

const squares = (count: number): string => '中'.repeat(count);

test.each([
  ['between all of them', squares(40), 27, 250],
  ['up to the mark that hangs over the edge', `${squares(27)}。${squares(9)}`, 28, 259],
])('a justified line of ideographs is stretched %s', (_, text, count, full) => {
  const [paragraph] = open(`<w:p><w:pPr><w:jc w:val="both"/>${ten}</w:pPr>${run(text, '<w:sz w:val="18"/>')}</w:p>`)
    .Content as Paragraph[];
  // The position leads first to the run and then into its content, so its second number counts the
  // letters on the first line.
  const end = paragraph!.Get_EndRangePos2(0, 0).Get(1);
  const letters = (paragraph!.Content[0] as ParaRun).Content.slice(0, end);
  expect(letters).toHaveLength(count);
  const width = letters.reduce((sum, letter) => sum + letter.GetWidthVisible(), 0);
  expect((width * 72) / 25.4).toBeCloseTo(full, 0);
});

test('ideographs: punctuation hangs over the edge, and space parts them from letters and digits', () => {
  const half = '<w:sz w:val="20"/>';
  const text = (content: string, format = ''): string =>
    `<w:p><w:pPr>${format}${ten}</w:pPr>${run(content, half)}</w:p>`;
  const full = `${'中'.repeat(25)}。中`;
  const [hanging, kept, plain, parted] = open(
    text(full) +
      text(full, '<w:overflowPunct w:val="0"/>') +
      text('中a中1', '<w:autoSpaceDE w:val="0"/><w:autoSpaceDN w:val="0"/>') +
      text('中a中1'),
  ).Content as Paragraph[];
  // 25 letters of ten points fill the 250 points. The full stop hangs over as the 26th. Where it
  // may not, it cannot begin a line either, so it takes the letter before it along and 24 are
  // left.
  expect([hanging!, kept!].map((one) => one.Get_EndRangePos2(0, 0).Get(1))).toEqual([26, 24]);
  const space = parted!.GetContentWidthInRange() - plain!.GetContentWidthInRange();
  // Three borders between ideographs and a letter or digit each add a quarter of ten points.
  expect((space * 72) / 25.4).toBeCloseTo(3 * 2.5, 1);
});

// One more letter needs ten points. Four marks give 2.5 each and shrink to 7.5, while three could
// give only 7.5 in all and so stay as they are. With the bracket there are five marks to share the
// ten points, 2 each, which leaves 8.
test.each([
  ['four marks give a quarter each for one more letter', 'compressPunctuation', 4, squares(40), 26, 7.5],
  ['three do not have enough to give', 'compressPunctuation', 3, squares(40), 25, 10],
  ['they give nothing for one that hangs over the edge', 'compressPunctuation', 4, `${squares(17)}，中`, 26, 10],
  ['but for one that may not, behind a bracket', 'compressPunctuation', 4, `${squares(16)}）。中`, 26, 8],
  ['they keep their widths where the document says so', 'doNotCompress', 4, squares(40), 25, 10],
])('lines of ideographs: %s', (_, rule, marks, more, count, width) => {
  const text = '中，'.repeat(marks) + more;
  const settings = `<w:characterSpacingControl w:val="${rule}"/>`;
  const [paragraph] = open(`<w:p><w:pPr>${ten}</w:pPr>${run(text, '<w:sz w:val="20"/>')}</w:p>`, '', section(), {
    settings,
  }).Content as Paragraph[];
  expect(paragraph!.Get_EndRangePos2(0, 0).Get(1)).toBe(count);
  // The first letter is an ideograph, which keeps its ten points, and the second is a comma, whose
  // width shows how much it gave.
  const widths = (paragraph!.Content[0] as ParaRun).Content.slice(0, 2).map((letter) => letter.GetWidthVisible());
  expect(widths.map((one) => (one * 72) / 25.4)).toEqual([expect.closeTo(10, 1), expect.closeTo(width, 1)]);
});

test('a box of several paragraphs is closed on each of its pages', () => {
  const line = (side: string): string => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="auto"/>`;
  const boxed = p('a', `<w:pBdr>${line('top')}${line('bottom')}</w:pBdr>${ten}`);
  const document = open(boxed.repeat(20) + p('b'));
  const canvas = new CGraphicsBase(RendererType.PDF, true);
  let lines = 0;
  canvas.drawHorLine = () => void lines++;
  const counts = document.Pages.map((_, page) => {
    lines = 0;
    document.DrawPage(page, canvas);
    return lines;
  });
  // Paragraphs with the same borders share one box, so no lines are drawn between them. Each page
  // has one line at the top of its part and one at the bottom.
  expect(counts).toEqual([2, 2]);
});
