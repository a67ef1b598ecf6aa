/*
 * Converts small workbooks of plain XML to whole packages and compares the XML parts inside with
 * expected text. One helper wraps content in a workbook, converts it and returns a reader of
 * parts; another builds on it to get at the rows of a single sheet. The comparisons are on
 * strings, so the order of attributes and the form of numbers count as well as the meaning. The
 * tests go from single cells to whole sheets, then to rules and printing, and end with very long
 * malformed input.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { xmlBookToPackage } from './index.ts';

const book = (content: string): ((part: string) => string) => {
  // The default namespace and `ss` are the same, so elements can be written with or without that
  // prefix. Elements of the `x` namespace appear below with a default namespace of their own
  // instead.
  const text = `<?xml version="1.0"?><?mso-application progid="Excel.Sheet"?>
    <Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet" xmlns:x="urn:schemas-microsoft-com:office:excel"
      xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet" xmlns:html="http://www.w3.org/TR/REC-html40">${content}</Workbook>`;
  const pack = ZipArchive.open(xmlBookToPackage(new TextEncoder().encode(text), () => undefined))!;
  return (part) => new TextDecoder().decode(pack.getFile(`xl/${part}.xml`)!);
};
/**
 * The `s` flag lets the match run over line breaks. A sheet without a `sheetData` pair fails here
 * with an error, before any comparison.
 */
const sheet = (cells: string): string =>
  /<sheetData>(.*)<\/sheetData>/s.exec(
    book(`<Worksheet ss:Name="A"><Table>${cells}</Table></Worksheet>`)('worksheets/sheet1'),
  )![1]!;
/**
 * The text goes in unescaped, so a caller must escape markup characters itself.
 */
const data = (type: string, text: string): string => `<Data ss:Type="${type}">${text}</Data>`;

// Each case gives the cells of one row and the exact cells expected. Noon on 2 January 2026 is day
// 46024 and a half. Index 3 puts the formula in C1, so RC[-2]:RC[-1] reads as A1:B1 and R[1]C as
// C2, while R1C1 stays absolute as $A$1. The self-closing text has no closing tag to wait for, so
// the cell after it must still come out as B1. An index of 2.5 lands in column B, and a year too
// large for a date stays text.
test.each([
  ['a number', `<Cell>${data('Number', '1.5')}</Cell>`, '<c r="A1" s="0"><v>1.5</v></c>'],
  ['a day', `<Cell>${data('DateTime', '2026-01-02T12:00:00.000')}</Cell>`, '<c r="A1" s="0"><v>46024.5</v></c>'],
  ['a truth', `<Cell>${data('Boolean', '1')}</Cell>`, '<c r="A1" s="0" t="b"><v>1</v></c>'],
  [
    'a formula in its place',
    `<Cell ss:Index="3" ss:Formula="=SUM(RC[-2]:RC[-1],R1C1,Sheet2!R[1]C)">${data('Number', '3')}</Cell>`,
    '<c r="C1" s="0"><f>SUM(A1:B1,$A$1,Sheet2!C2)</f><v>3</v></c>',
  ],
  [
    'an array formula',
    `<Cell ss:ArrayRange="RC:R[1]C" ss:Formula="=RC[1]:R[1]C[1]">${data('Number', '3')}</Cell>`,
    '<c r="A1" s="0"><f t="array" ref="A1:A2">B1:B2</f><v>3</v></c>',
  ],
  [
    'a text with looks of its own',
    '<Cell><ss:Data ss:Type="String" xmlns="http://www.w3.org/TR/REC-html40"><B>Tea</B> &amp; milk</ss:Data></Cell><Cell/>',
    '<c r="A1" s="0" t="inlineStr"><is><r><rPr><b/><sz val="10"/><rFont val="Arial"/></rPr><t xml:space="preserve">Tea</t></r><r><rPr><sz val="10"/><rFont val="Arial"/></rPr><t xml:space="preserve"> &amp; milk</t></r></is></c><c r="B1" s="0"/>',
  ],
  [
    'an empty text of that kind, and what follows',
    `<Cell><ss:Data ss:Type="String" xmlns="http://www.w3.org/TR/REC-html40"/></Cell><Cell>${data('Number', '5')}</Cell>`,
    '<c r="A1" s="0"/><c r="B1" s="0"><v>5</v></c>',
  ],
  [
    'places and days that cannot be as texts, or not at all',
    `<Cell ss:Index="2.5">${data('DateTime', '9999999-01-01')}</Cell>`,
    '<c r="B1" s="0" t="inlineStr"><is><t xml:space="preserve">9999999-01-01</t></is></c>',
  ],
])('a workbook of plain XML has %s', (_what, cell, expected) => {
  expect(sheet(`<Row>${cell}</Row>`)).toBe(`<row r="1">${expected}</row>`);
});

test('it has its sheets with their looks, what is joined, frozen, hidden and named', () => {
  // The merge covers A4:B4, so the second cell moves on to C4. One frozen row makes A2 the first
  // cell that scrolls, and a column width of 105 comes out as 20.000.
  const part = book(`
    <Styles><Style ss:ID="Default"><Font ss:FontName="Verdana"/></Style>
      <Style ss:ID="s1"><Font ss:FontName="Verdana" ss:Bold="1"/><Interior ss:Color="#FFFF00" ss:Pattern="Solid"/>
        <NumberFormat ss:Format="Short Date"/></Style></Styles>
    <Names><NamedRange ss:Name="All" ss:RefersTo="='A b'!R1C1:R2C2"/></Names>
    <Worksheet ss:Name="A b"><Table><Column ss:Index="2" ss:Width="105"/>
      <Row ss:Index="4"><Cell ss:StyleID="s1" ss:MergeAcross="1" ss:HRef="#A!A1">${data('String', 'x')}</Cell><Cell/></Row></Table>
      <WorksheetOptions xmlns="urn:schemas-microsoft-com:office:excel"><FreezePanes/><SplitHorizontal>1</SplitHorizontal></WorksheetOptions>
    </Worksheet>
    <Worksheet ss:Name="C"><Table/><WorksheetOptions xmlns="urn:schemas-microsoft-com:office:excel"><Visible>SheetHidden</Visible></WorksheetOptions></Worksheet>`);
  const first = part('worksheets/sheet1');
  // Each fragment is looked for by itself, so their order within the sheet is not checked here.
  for (const piece of [
    '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/>',
    '<col min="2" max="2" width="20.000" customWidth="1" style="0"/>',
    '<row r="4"><c r="A4" s="1" t="inlineStr">',
    '<c r="C4" s="0"/>',
    '<mergeCell ref="A4:B4"/>',
    '<hyperlink ref="A4" location="A!A1"/>',
  ])
    expect(first).toContain(piece);
  // This pattern does check order: the sheets come before the defined names. The quotes around the
  // sheet name must survive because it holds a space.
  expect(part('workbook')).toMatch(
    /name="C" sheetId="2" state="hidden".*<definedName name="All">'A b'!\$A\$1:\$B\$2</s,
  );
  // The fill colour gains a leading FF for opacity, and "Short Date" maps to the built-in number
  // format 14.
  expect(part('styles')).toMatch(/<b\/>.*"Verdana".*FFFFFF00.*numFmtId="14"/s);
});

test('it keeps what it says of many cells, and how it is printed', () => {
  // The validation starts at A2, so its Max of RC[1] is B2; the second condition starts at C2, so
  // RC[-1] is B2 as well. FitHeight is 0 and FitWidth is absent, which tells an open height from
  // the default of one page wide. Only the left margin is given, so the right one shows the usual
  // 0.75.
  const part = book(`
    <Worksheet ss:Name="A" ss:Protected="1"><Table ss:DefaultColumnWidth="105"/>
      <WorksheetOptions xmlns="urn:schemas-microsoft-com:office:excel"><FitToPage/>
        <PageSetup><Layout x:Orientation="Landscape"/><Header x:Data="&amp;LSums"/><PageMargins x:Left="0.2"/></PageSetup>
        <Print><FitHeight>0</FitHeight></Print></WorksheetOptions>
      <DataValidation xmlns="urn:schemas-microsoft-com:office:excel"><Range>R2C1:R5C1</Range><Type>Whole</Type><Min>1</Min><Max>RC[1]</Max></DataValidation>
      <ConditionalFormatting xmlns="urn:schemas-microsoft-com:office:excel"><Range>R2C3:R5C3,R9C3</Range><Condition><Value1>R1C1=5</Value1></Condition>
        <Condition><Qualifier>Less</Qualifier><Value1>RC[-1]</Value1><Format Style="color:red;font-weight:700"/></Condition></ConditionalFormatting>
    </Worksheet>`);
  const sheetPart = part('worksheets/sheet1');
  // The first condition has no qualifier and becomes an expression; the second compares with
  // lessThan. The validation has no qualifier either, yet comes out as "between".
  for (const piece of [
    '<pageSetUpPr fitToPage="1"/>',
    'defaultColWidth="20.000"',
    '<sheetProtection sheet="1"/>',
    '<conditionalFormatting sqref="C2:C5 C9"><cfRule type="expression" dxfId="0" priority="1" stopIfTrue="1"><formula>$A$1=5</formula></cfRule><cfRule type="cellIs" dxfId="1" priority="2" stopIfTrue="1" operator="lessThan"><formula>B2</formula>',
    'operator="between" allowBlank="1" showInputMessage="1" showErrorMessage="1" sqref="A2:A5"><formula1>1</formula1><formula2>B2</formula2>',
    '<pageMargins left="0.2" right="0.75"',
    '<pageSetup fitToWidth="1" fitToHeight="0" orientation="landscape"/><headerFooter><oddHeader>&amp;LSums</oddHeader>',
  ])
    expect(sheetPart).toContain(piece);
  // The CSS of the second condition becomes a differential style: red gains full opacity, and
  // weight 700 counts as bold.
  expect(part('styles')).toContain('<dxf><font><b val="1"/><color rgb="FFFF0000"/></font></dxf>');
});

test('a hostile workbook takes no longer than another', () => {
  const page = ' xmlns="http://www.w3.org/TR/REC-html40"';
  // The inputs are many openings that never close, one tag with a huge run of attributes and no
  // end, and many tags cut short. No time is measured here: work that grew with the square of the
  // length would run into the test runner's time limit. The row and cell are left open too, and an
  // empty A1 must still come out.
  for (const cells of [`<Data${page}>`.repeat(40_000), `<Data${page.repeat(40_000)}`, '<Data '.repeat(400_000)])
    expect(sheet(`<Row><Cell>${cells}`)).toBe('<row r="1"><c r="A1" s="0"/></row>');
});
