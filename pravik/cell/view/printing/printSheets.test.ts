import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import type { XlsxParts } from '#converter/xlsx/testing/makeXlsx.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { PageRecorder } from '../../../common/api/PageRecorder.ts';
import type { PrintedPage } from '../../../common/api/printedPages.ts';
import { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { type PrintHandlers, readCommands } from '../../../common/graphics/print/commandStream.ts';
import { kwe_spreadsheet_api } from '../../api/kwe_spreadsheet_api.ts';
import { startCalculation } from '../../calculation/Calculation.ts';
import { setFormulaEngine } from '../../sheet/cells/formulaServices.ts';
import { Hyperlink } from '../../sheet/links/Hyperlink.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { openXlsx, savedPart } from '../../testing/files.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { fontsOfPaper, layOutSheets, pagesOf, printSheets } from './printSheets.ts';

beforeAll(useFontPack);
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

interface Printed {
  size: [width: number, height: number];
  /** The letters in their order, with their places on the page. */
  text: string;
  letters: { x: number; y: number; size: number }[];
  /** The ends of lines, in whole millimetres. */
  lines: string[];
  clips: number;
  fills: number;
  links: string[];
  /** The place that leads from the first page on: what stands in the outline. */
  outline?: string[];
}

/** What stands on the pages of a workbook. */
function print(workbook: Workbook): Printed[] {
  const renderer = new CDocumentRenderer();
  for (const _ of printSheets(renderer, workbook, 'Costs.xlsx'));
  const pages: Printed[] = [];
  let points: number[][] = [];
  let [matrix, size] = [[1, 0, 0, 1, 0, 0], 0];
  const placeOf = (x: number, y: number): [number, number] => {
    const [sx, shy, shx, sy, tx, ty] = matrix as [number, number, number, number, number, number];
    return [tx + x * sx + y * shx, ty + x * shy + y * sy];
  };
  const page = (): Printed => pages[pages.length - 1]!;
  const handlers: Partial<PrintHandlers> = {
    ctPageStart: () =>
      void pages.push({ size: [0, 0], text: '', letters: [], lines: [], clips: 0, fills: 0, links: [] }),
    ctPageWidth: (width) => void (page().size[0] = Math.round(width)),
    ctPageHeight: (height) => void (page().size[1] = Math.round(height)),
    ctSetTransform: (...values) => void (matrix = values),
    ctFontSize: (value) => void (size = value),
    ctDrawGlyph(_glyph, codes, x, y) {
      page().text += String.fromCodePoint(...codes);
      const [left, top] = placeOf(x, y);
      page().letters.push({ x: left, y: top, size: size * Math.hypot(matrix[0]!, matrix[1]!) });
    },
    ctPathCommandStart: () => void (points = []),
    ctPathCommandMoveTo: (x, y) => void points.push(placeOf(x, y)),
    ctPathCommandLineTo: (x, y) => void points.push(placeOf(x, y)),
    ctStrokePath: () => void page().lines.push(points.flat().map(Math.round).join(' ')),
    ctClipEnd: () => void page().clips++,
    ctHyperlink: (x, y, w, h, url) =>
      void page().links.push([url, ...placeOf(x, y).map(Math.round), Math.round(w), Math.round(h)].join(' ')),
    ctPageLink: (x, y, _w, _h, target, toX, toY) =>
      void page().links.push([`page ${target}`, ...[...placeOf(x, y), toX, toY].map(Math.round)].join(' ')),
    ctHeadings: (headings) => {
      pages[0]!.outline = headings.map(({ page: on, desc }) => `${desc} ${on}`);
    },
    ctFillRect: () => void page().fills++,
  } as Partial<PrintHandlers>;
  const all = new Proxy(handlers, { get: (known, name: keyof PrintHandlers) => known[name] ?? (() => {}) });
  readCommands(renderer.Memory.GetDataUint8(), all as PrintHandlers);
  return pages;
}

const row = (number: number, ...cells: string[]): string => `<row r="${number}">${cells.join('')}</row>`;
const cell = (name: string, value: string | number, style = 0): string =>
  typeof value === 'number'
    ? `<c r="${name}" s="${style}"><v>${value}</v></c>`
    : `<c r="${name}" s="${style}" t="str"><v>${value}</v></c>`;
const blank = (name: string, style: number): string => `<c r="${name}" s="${style}"/>`;

const line = (color: string, ...sides: string[]): string =>
  `<border>${['left', 'right', 'top', 'bottom'].map((side) => (sides.includes(side) ? `<${side} style="thin"><color rgb="${color}"/></${side}>` : `<${side}/>`)).join('')}</border>`;
const borders = [
  line('FF000000'),
  line('FF000000', 'top'),
  line('FF000000', 'left', 'top'),
  line('FF000000', 'right', 'bottom'),
  line('FFFFFFFF', 'left', 'top'),
];
const styles = `<fonts><font><sz val="11"/><name val="Carlito"/></font></fonts><fills><fill/></fills><borders>${borders.join('')}</borders><cellXfs>${borders.map((_, id) => `<xf fontId="0" fillId="0" borderId="${id}"/>`).join('')}</cellXfs>`;
const open = (sheet: string, parts: XlsxParts = {}): Workbook => openXlsx({ styles, sheet, ...parts });
const places = (sheet: string, parts?: XlsxParts): string[] =>
  pagesOf(open(sheet, parts).getWorksheet(0)!).map((page) => page.getName());

const linedRows = (count: number): string[] =>
  Array.from({ length: count }, (_, index) => row(index + 2, blank(`A${index + 2}`, 3)));

// A page has room for 10 columns and for 48 rows.
test.each([
  [
    'a long and a short column',
    [row(1, cell('A1', 1), cell('L1', 2)), row(120, cell('A120', 3))],
    'A1:J48 A97:J120 K1:L48',
  ],
  ['a text that runs into the next page', [row(1, cell('I1', 'a text that has no room in its cell'))], 'A1:J1 K1:L1'],
  ['a text over many pages', [row(1, cell('A1', 'a text '.repeat(60)))], 'A1:J1 K1:T1 U1:AD1 AE1:AI1'],
  ['the same text, stopped by another', [row(1, cell('I1', 'a text that has no room'), cell('J1', 1))], 'A1:J1'],
  ['an upper border of the row below', [row(48, cell('A48', 1)), row(49, blank('A49', 1))], 'A1:A48'],
  ['a cell far out', [row(1, cell('A1', 1)), row(1_048_576, cell('XFD1048576', 1))], 'A1:J48 XFA1048561:XFD1048576'],
  ['a blank', [row(1, cell('A1', 1)), row(70, cell('A70', ' '))], 'A1'],
  ['lines that nobody sees', [row(1, cell('A1', 1)), row(70, blank('A70', 4))], 'A1'],
  [
    'a hidden helper column',
    [
      '<cols><col min="14" max="14" width="9" hidden="1"/></cols><sheetData>',
      row(1, cell('A1', 1), cell('N1', 2)),
      '</sheetData>',
    ],
    'A1',
  ],
  [
    'a merged text that begins in a hidden column',
    [
      '<cols><col min="1" max="1" width="9" hidden="1"/></cols><sheetData>',
      row(1, cell('B1', 1)),
      row(60, cell('A60', 'Signed')),
      '</sheetData><mergeCells count="1"><mergeCell ref="A60:D60"/></mergeCells>',
    ],
    'A1:D48 A49:D60',
  ],
  ['nothing but lines', [row(1, blank('A1', 3)), ...linedRows(999)], 'A1:A48'],
  ['rows to fill in by hand', [row(1, cell('A1', 1)), ...linedRows(59)], 'A1:A48 A49:A60'],
  ['a column with lines to its end', [row(1, cell('A1', 1)), ...linedRows(999)], 'A1:A48'],
  [
    'a text below such rows',
    [...linedRows(299), row(301, cell('A301', 1))],
    'A1:A48 A49:A96 A97:A144 A145:A192 A193:A240 A241:A288 A289:A301',
  ],
])('pages with nothing on them are left out: %s', (_name, rows, expected) => {
  expect(places(rows.join('')).join(' ')).toBe(expected);
});

test.each([
  [13.9, 'A1:A52'],
  [14.6, 'A1:A50 A51:A52'],
])('rows of %i points are that high on paper, whatever pixels they have on the screen', (height, expected) => {
  const rows = Array.from({ length: 52 }, (_, index) => `<row r="${index + 1}" ht="${height}"><c><v>1</v></c></row>`);
  expect(places(rows.join('')).join(' ')).toBe(expected);
});

test.each([
  ['$1:$1048576', 'A1:J2 K1:L2'],
  ['$C:$XFD', 'C1:L2'],
  ['$1:$1', 'A1:J1 K1:L1'],
  ['$K$1:$L$1048576', 'K1:L2'],
  ['$M:$P', ''],
  ['$A$1:$A$60', 'A1:A48 A49:A60'],
])('rows and columns that go on to the end of the sheet are printed as far as they are used: %s', (area, expected) => {
  const sheet = row(1, cell('A1', 1)) + row(2, cell('L2', 2));
  const named = `<definedName name="_xlnm.Print_Area" localSheetId="0">Data!${area}</definedName>`;
  expect(places(sheet, { workbook: `<definedNames>${named}</definedNames>` }).join(' ')).toBe(expected);
});

test.each([
  ['as it is', '', 'A1:J3 A4:J9 K1:L3 K4:L9'],
  ['fitted to the width', 'fitToHeight="0"', 'A1:L3 A4:L9'],
  ['fitted to one page', 'fitToHeight="1"', 'A1:L9'],
])('pages begin where people want it, unless their number is given: a sheet %s', (_name, fit, expected) => {
  const rows = `<sheetData>${row(1, cell('A1', 1), cell('L1', 2))}${row(9, cell('A9', 3), cell('L9', 4))}</sheetData>`;
  const breaks = '<rowBreaks count="1" manualBreakCount="1"><brk id="3" max="16383" man="1"/></rowBreaks>';
  const sheet = `<sheetPr><pageSetUpPr fitToPage="${fit ? 1 : 0}"/></sheetPr>${rows}<pageSetup paperSize="9" ${fit}/>${breaks}`;
  expect(places(sheet).join(' ')).toBe(expected);
});

test.each([
  ['', [210, 297]],
  ['<pageSetup orientation="portrait"/>', [216, 279]],
  ['<pageSetup orientation="landscape" paperSize="9"/>', [297, 210]],
  ['<pageSetup paperSize="70"/>', [105, 148]],
])('the paper of %s', (setup, size) => {
  expect(print(open(`<sheetData>${row(1, cell('A1', 1))}</sheetData>${setup}`))[0]!.size).toEqual(size);
});

test('paper that is turned for once has room for more columns', () => {
  const workbook = open(`<sheetData>${row(1, cell('A1', 1), cell('L1', 2))}</sheetData>`);
  const sizes = (isLandscape: boolean | null): number[][] => {
    const pages: PrintedPage[] = [];
    Array.from(layOutSheets(workbook, '', null, pages, isLandscape));
    return pages.map(({ Width, Height }) => [Width, Height]);
  };
  expect([sizes(null), sizes(true)]).toEqual([
    [
      [210, 297],
      [210, 297],
    ],
    [[297, 210]],
  ]);
});

test('a column fitted to a number shows it, and texts are cut only where they leave their room', () => {
  const sheet = (width: number): Workbook =>
    open(
      `<cols><col min="1" max="1" width="${width}" customWidth="1"/></cols><sheetData>${row(1, cell('A1', 123_456_789), cell('B1', 'x'))}</sheetData>`,
    );
  // Nine digits, and five pixels between them and the lines.
  expect(print(sheet(9 + 5 / 7))[0]).toMatchObject({ text: '123456789x', clips: 1 });
  expect(print(sheet(5))[0]!.text).toMatch(/^#+x$/);
});

test('beside a page, only texts that run into it are laid out', () => {
  const truth = '<c r="A2" t="b"><v>1</v></c>';
  const rows = [
    row(1, cell('A1', 'runs on'), cell('C1', 'x')),
    row(2, truth, cell('C2', 'y')),
    row(3, cell('A3', 'i')),
  ];
  const columns = '<cols><col min="1" max="1" width="2" customWidth="1"/></cols>';
  const breaks = '<colBreaks count="1" manualBreakCount="1"><brk id="1" max="1048575" man="1"/></colBreaks>';
  const pages = print(open(`${columns}<sheetData>${rows.join('')}</sheetData>${breaks}`));
  expect(pages.map(({ text }) => text)).toEqual(['runs onTRUEi', 'runs onxTRUEy']);
});

test.each([
  ['its indent', '<alignment horizontal="left" indent="3"/>', 'abc', 'abcend'],
  ['words of its format', '', 'x', 'Delivered to: xend'],
])('a text that runs into the next page by %s is seen there', (_name, alignment, text, expected) => {
  const formats = '<numFmts><numFmt numFmtId="170" formatCode="&quot;Delivered to: &quot;@"/></numFmts>';
  const xf = `<xf fontId="0" numFmtId="${alignment ? 0 : 170}">${alignment}</xf>`;
  const look = `${formats}<fonts><font><sz val="11"/><name val="Carlito"/></font></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf fontId="0"/>${xf}</cellXfs>`;
  const columns = '<cols><col min="1" max="1" width="6" customWidth="1"/></cols>';
  const breaks = '<colBreaks count="1" manualBreakCount="1"><brk id="1" max="1048575" man="1"/></colBreaks>';
  const rows = row(1, cell('A1', text, 1)) + row(2, cell('C2', 'end'));
  expect(print(open(`${columns}<sheetData>${rows}</sheetData>${breaks}`, { styles: look }))[1]!.text).toBe(expected);
});

test('cells with addresses are links on paper, merged ones as a whole', () => {
  const sheet = `<sheetData>${row(1, cell('A1', 'a'))}</sheetData><mergeCells><mergeCell ref="A1:B1"/></mergeCells><hyperlinks><hyperlink ref="A1" r:id="rId1"/></hyperlinks>`;
  const sheetLinks = [['rId1', 'hyperlink', 'https://x.y/', true]] as const;
  expect(print(open(sheet, { sheetLinks }))[0]!.links).toEqual(['https://x.y/ 18 19 34 5']);
});

test('links within a workbook lead to the page and place of their cell, and an outline to each sheet', () => {
  const workbook = open(
    `<sheetData>${row(1, cell('A1', 'a'), cell('B1', 'b'))}${row(60, cell('B60', 'c'))}</sheetData>`,
  );
  const [first] = workbook.aWorksheets;
  const second = workbook.createWorksheet(null, 'Second one');
  second.getRange2('A1')!.setValue('x');
  const link = (sheet: Worksheet, from: string, Location: string): void =>
    sheet.getRange2(from)!.setHyperlink(Object.assign(new Hyperlink(), { Location }), true);
  link(first!, 'A1', "'Second one'!A1");
  link(first!, 'B1', 'Gone!A1');
  link(second, 'A1', `${first!.getName()}!B60`);
  const [start, , last] = print(workbook);
  expect(start!.links).toEqual(['page 2 18 19 18 19']);
  expect(last!.links).toEqual(['page 1 18 19 35 77']);
  expect(start!.outline).toEqual([`${first!.getName()} 0`, 'Second one 2']);
});

test('turned texts stand in their cells', () => {
  const turned = styles.replace('</cellXfs>', '<xf><alignment textRotation="90" vertical="top"/></xf></cellXfs>');
  const sheet = `<sheetData>${row(1, cell('A1', 'a'), cell('B1', 'turned', borders.length))}</sheetData>`;
  const [first, ...letters] = print(open(sheet, { styles: turned }))[0]!.letters;
  // The second column begins 17 mm further on.
  for (const { x, y } of letters) {
    expect(Math.abs(x - first!.x - 25)).toBeLessThan(10);
    expect(Math.abs(y - first!.y)).toBeLessThan(15);
  }
});

test('a text stands across the empty cells that say so, without lines between them', () => {
  const across = '<alignment horizontal="centerContinuous"/>';
  const own = styles.replace(
    '<xf fontId="0" fillId="0" borderId="2"/>',
    `<xf fontId="0" fillId="0" borderId="2">${across}</xf>`,
  );
  const sheet = `<sheetData>${row(1, cell('A1', 'x', 2), blank('B1', 2), blank('C1', 2), cell('D1', 'y', 2))}</sheetData>`;
  const [page] = print(open(sheet, { styles: own }));
  const [x, y] = page!.letters.map((letter) => Math.round(letter.x));
  const upright = page!.lines.map((ends) => ends.split(' ')).filter(([x0, , x1]) => x0 === x1);
  expect([x, y, upright.map(([at]) => at)]).toEqual([42, 76, ['18', '69']]);
});

test('merged cells have their right and lower border from the last one', () => {
  const sheet = `<sheetData>${row(1, cell('A1', 'a', 2), blank('B1', 0))}${row(2, blank('A2', 0), blank('B2', 3))}</sheetData><mergeCells><mergeCell ref="A1:B2"/></mergeCells>`;
  expect(print(open(sheet))[0]!.lines).toEqual(['18 19 18 30', '52 19 52 30', '18 19 52 19', '18 30 52 30']);
});

test('a text that fills its cell is there as often as it has room, also in empty cells beside it that say the same', () => {
  const own = styles.replace('</cellXfs>', '<xf><alignment horizontal="fill" wrapText="1"/></xf></cellXfs>');
  const style = borders.length;
  const printed = (...beside: string[]): Printed =>
    print(open(`<sheetData>${row(1, cell('A1', 'ab', style), ...beside)}</sheetData>`, { styles: own }))[0]!;
  const alone = printed(cell('B1', 'x')).text;
  const joined = printed(blank('B1', style), cell('C1', 'x'));
  expect(alone).toMatch(/^(ab){3,}x$/);
  expect(joined.text).toMatch(/^(ab)+x$/);
  expect(joined.text.length).toBeGreaterThanOrEqual(2 * alone.length - 1);
  expect(joined.letters.at(-2)!.x).toBeLessThan(joined.letters.at(-1)!.x);
});

test('a sheet whose file gives its size as 0 is printed as large as it is', () => {
  const sheet = `<sheetData>${row(1, cell('A1', 'x'))}</sheetData><pageSetup scale="0"/>`;
  expect(print(open(sheet))[0]!.letters[0]!.size).toBe(11);
});

test.each([
  ['', 5],
  ['scaleWithDoc="0"', 10],
])('headers are as small as the sheet unless it says otherwise: %s', (attributes, size) => {
  const sheet = `<sheetData>${row(1, cell('A1', 'x'))}</sheetData><pageSetup scale="50"/><headerFooter ${attributes}><oddHeader>&amp;L&amp;F</oddHeader></headerFooter>`;
  const [{ text, letters }] = print(open(sheet)) as [Printed];
  expect([text, letters[0]!.size, Math.round(letters[0]!.x)]).toEqual(['Costs.xlsxx', size, 18]);
});

test('a sheet that is a chart fills a page that lies, and stays what it is', () => {
  const shape =
    '<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="2" name="a"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9000000" cy="6000000"/></a:xfrm><a:prstGeom prst="rect"/><a:ln w="9525"><a:solidFill><a:srgbClr val="000000"/></a:solidFill></a:ln></xdr:spPr></xdr:sp>';
  const workbook = open(row(1, cell('A1', 1)), {
    workbookLinks: [['chart', 'chartsheet', 'chartsheets/sheet1.xml']],
    otherSheets: '<sheet name="Chart" sheetId="9" r:id="chart"/>',
    parts: {
      'xl/chartsheets/sheet1.xml':
        '<chartsheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetViews><sheetView zoomToFit="1" workbookViewId="0"/></sheetViews><drawing r:id="d"/></chartsheet>',
      'xl/drawings/drawing1.xml': `<xdr:wsDr><xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext cx="9000000" cy="6000000"/>${shape}<xdr:clientData/></xdr:absoluteAnchor></xdr:wsDr>`,
    },
    links: { 'xl/chartsheets/sheet1.xml': [['d', 'drawing', '../drawings/drawing1.xml']] },
  });
  const page = print(workbook)[1]!;
  expect([page.size, page.lines]).toEqual([[297, 210], ['18 19 279 19 279 191 18 191']]);
  expect(savedPart(workbook, 'xl/chartsheets/sheet1.xml')).toMatch(
    /^<sheetViews><sheetView [^>]*\/><\/sheetViews><drawing [^>]*\/>$/,
  );
});

test('the pictures of sheets that nobody has looked at are there before anything is printed', async () => {
  const picture =
    '<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="a"/><xdr:cNvPicPr/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="p"/></xdr:blipFill><xdr:spPr><a:prstGeom prst="rect"/></xdr:spPr></xdr:pic>';
  const anchor = `<xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext cx="900000" cy="600000"/>${picture}<xdr:clientData/></xdr:absoluteAnchor>`;
  const workbook = open(row(1, cell('A1', 1)), {
    workbookLinks: [['other', 'worksheet', 'worksheets/sheet2.xml']],
    otherSheets: '<sheet name="Other" sheetId="9" r:id="other"/>',
    parts: {
      'xl/worksheets/sheet2.xml': '<worksheet><sheetData/><drawing r:id="d"/></worksheet>',
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${anchor}</xdr:wsDr>`,
    },
    links: {
      'xl/worksheets/sheet2.xml': [['d', 'drawing', '../drawings/drawing1.xml']],
      'xl/drawings/drawing1.xml': [['p', 'image', '../media/dot.png']],
    },
    files: { 'xl/media/dot.png': Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a) },
  });
  const steps: string[] = [];
  await new Promise<void>((resolve) => {
    const printPdf = (): void => {
      steps.push('printed');
      resolve();
    };
    vi.stubGlobal('window', { parent: { APP: { printPdf } } });
    const editor = Object.assign(Object.create(kwe_spreadsheet_api.prototype) as kwe_spreadsheet_api, {
      workbook,
      document: { url: '' },
      recorder: new PageRecorder(),
      kwe_finishTyping() {},
      sendEvent() {},
      async loadPictures(names: string[]) {
        await Promise.resolve();
        steps.push(...names);
      },
    });
    editor.kwe_Print();
  });
  vi.unstubAllGlobals();
  expect(steps).toEqual([expect.stringMatching(/\.png$/), 'printed']);
});

test.each([
  ['<headerFooter><oddHeader>&amp;A</oddHeader></headerFooter>', ['Calibri']],
  [
    '<headerFooter><oddFooter>&amp;"Georgia,Bold"&amp;P&amp;"-,Italic"x</oddFooter></headerFooter>',
    ['Calibri', 'Georgia'],
  ],
  ['', []],
])('the fonts of headers are known before anything is printed: %s', (headers, expected) => {
  expect(fontsOfPaper(open(`<sheetData/>${headers}`))).toEqual(expected);
});

test('prints errors and colors as the page setup says', () => {
  const styles = `<fonts><font/></fonts><fills><fill/><fill/><fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills><borders><border/></borders><cellXfs><xf/><xf fillId="2" applyFill="1"/></cellXfs>`;
  const sheet = (setup: string): string =>
    `<sheetData>${row(1, cell('A1', 'x', 1), '<c r="B1" t="e"><v>#N/A</v></c>')}</sheetData><pageSetup ${setup}/>`;
  const printed = (setup: string): [string, number] => {
    const [{ text, fills }] = print(openXlsx({ sheet: sheet(setup), styles })) as [Printed];
    return [text, fills];
  };
  expect(printed('')).toEqual(['x#N/A', 1]);
  expect(printed('errors="dash" blackAndWhite="1"')).toEqual(['x--', 0]);
  expect(printed('errors="blank"')).toEqual(['x', 1]);
});

test('prints comments behind the sheet, where its page setup says so', () => {
  const comment = (ref: string, words: string): string =>
    `<comment ref="${ref}" authorId="0"><text><t>${words}</t></text></comment>`;
  const workbook = openXlsx({
    sheet: `<sheetData>${row(1, cell('A1', 'x'))}</sheetData><pageSetup cellComments="atEnd"/><headerFooter><oddFooter>&amp;P/&amp;N</oddFooter></headerFooter>`,
    sheetLinks: [['c', 'comments', '../comments1.xml']],
    parts: {
      'xl/comments1.xml': `<comments><authors><author>Ann</author></authors><commentList>${comment('B2', 'later')}${comment('A1', 'first')}</commentList></comments>`,
    },
  });
  expect(print(workbook).map(({ text }) => text)).toEqual(['1/2x', '2/2A1Ann: firstB2Ann: later']);
});
