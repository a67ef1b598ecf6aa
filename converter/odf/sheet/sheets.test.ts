/*
 * Builds small OpenDocument spreadsheets out of XML strings, turns them into XLSX packages and
 * looks for pieces of XML in the parts that come out. Small builders for cells, rows and tables
 * make the markup, `open` wraps it into a document, converts it and hands back a reader for the
 * parts, and the expectations match what that reader returns. One group of cases skips the package
 * and calls `formulaToA1` directly. The tests share no changing state, so each one can run alone.
 * Many patterns rely on the order in which attributes and elements are written, so a harmless
 * reordering in the output can fail them too.
 */
import { expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { makeOdf, odfPart } from '../testing/makeOdf.ts';
import { formulaToA1 } from './formulas.ts';
import { odsToPackage } from './index.ts';

/**
 * Sharing one decoder is fine here: `decode` without the stream option keeps nothing from one call
 * to the next.
 */
const utf8 = new TextDecoder();

/**
 * Converts at once, so the returned function only reads parts of a package that is already made.
 * `body` stands within the spreadsheet element and `automatic` before it in content.xml, while
 * `common` goes to styles.xml. All three are inserted as raw markup: a `>` or `<` in an attribute
 * has to come as an entity. Names are relative to `xl/`, and the ending is `xml` unless another
 * one is given, as for the `vml` drawing of comments. What the conversion logs is dropped.
 */
function open(body: string, automatic = '', common = ''): (name: string, ending?: string) => string {
  const content = `<office:automatic-styles>${automatic}</office:automatic-styles><office:body><office:spreadsheet>${body}</office:spreadsheet></office:body>`;
  const parts = { 'content.xml': odfPart(content), 'styles.xml': odfPart(`<office:styles>${common}</office:styles>`) };
  const pack = ZipArchive.open(odsToPackage(makeOdf(parts), () => {}))!;
  return (name, ending = 'xml') => utf8.decode(pack.getFile(`xl/${name}.${ending}`)!);
}
/**
 * The value is not escaped, and tests make use of that: `a</text:p><text:p>b` closes the paragraph
 * and opens a second one. The first blank of the result stands right after the element name, which
 * is where tests put further attributes by replacing that blank.
 */
const text = (value: string): string =>
  `<table:table-cell office:value-type="string"><text:p>${value}</text:p></table:table-cell>`;
/**
 * As with `text`, the first blank follows the element name, so replacing it adds an attribute to
 * the cell.
 */
const number = (value: number): string => `<table:table-cell office:value-type="float" office:value="${value}"/>`;
const row = (...cells: readonly string[]): string => `<table:table-row>${cells.join('')}</table:table-row>`;
/**
 * The rows may be any markup that belongs into a table, such as columns before them or named
 * expressions after them. The name is the only attribute, so the first `>` of the result ends the
 * start tag.
 */
const table = (name: string, ...rows: readonly string[]): string =>
  `<table:table table:name="${name}">${rows.join('')}</table:table>`;

// Both A1 and B1 have the style `a`, with 10pt for western letters and 16pt for Asian ones. Only
// the cell with Chinese characters may take the 16pt, so A1 is expected without an `s` attribute
// and B1 with `s="1"`. The third cell has two paragraphs, which show as two lines only where the
// text wraps.
it('gives cells the size of their letters, and room for several lines', () => {
  const look = '<style:text-properties fo:font-size="10pt" style:font-size-asian="16pt"/>';
  // Only the first blank is replaced, since `replace` with a string stops after one match; the
  // rest of the cell stays as `text` made it.
  const cell = (value: string): string => text(value).replace(' ', ' table:style-name="a" ');
  const part = open(
    table('S', row(cell('ab'), cell('漢字'), text('a</text:p><text:p>b'))),
    `<style:style style:name="a" style:family="table-cell">${look}</style:style>`,
  );
  expect(part('worksheets/sheet1')).toMatch(/<c r="A1" t=.*<c r="B1" s="1"/);
  expect(part('styles')).toContain('<sz val="16"/>');
  expect(part('styles')).toContain('<alignment wrapText="1"/>');
});

// The first cell has no paragraph, so its text can come from the attribute alone. The second has a
// paragraph with blanks around the same word, and the pattern wants `Tea` right between the tags:
// what the attribute says wins over what is shown.
it('shows texts that are only said as values', () => {
  const tea = '<table:table-cell office:value-type="string" office:string-value="Tea"';
  const part = open(table('S', row(`${tea}/>`, `${tea}><text:p><text:s/>Tea </text:p></table:table-cell>`)));
  expect(part('worksheets/sheet1').match(/<is><t [^>]*>Tea</g)).toHaveLength(2);
});

// XLSX has no date in the cell itself, only a count of days and a format. 2026-01-01 is day 46023,
// and December 25 comes 358 days later, which makes 46381. Format 14 is the built-in short date;
// without it people would see the bare number.
it('shows a date as one where no format says so', () => {
  const part = open(table('S', row('<table:table-cell office:value-type="date" office:date-value="2026-12-25"/>')));
  expect(part('worksheets/sheet1')).toContain('<c r="A1" s="1"><v>46381</v>');
  expect(part('styles')).toMatch(/<cellXfs[^>]*><xf numFmtId="0".*<xf numFmtId="14"/);
});

// Cells of an XLSX file are locked and not hidden unless a style says otherwise. So `none` has to
// write `locked="0"`, `hidden-and-protected` needs just `hidden="1"`, and `protected` writes
// nothing. The comparison takes the whole list, which means that an extra element for the third
// style would fail.
it('keeps cells open that people may change on a protected sheet', () => {
  const style = (name: string, kind: string): string =>
    `<style:style style:name="${name}" style:family="table-cell"><style:table-cell-properties style:cell-protect="${kind}"/></style:style>`;
  const cells = ['a', 'b', 'c'].map((name) => `<table:table-cell table:style-name="${name}"/>`);
  const part = open(
    table('S', row(...cells)),
    style('a', 'none') + style('b', 'hidden-and-protected') + style('c', 'protected'),
  );
  expect(part('styles').match(/<protection [^>]*>/g)).toEqual(['<protection locked="0"/>', '<protection hidden="1"/>']);
});

// A column style in XLSX reaches down to the last row, so it fits only where the rows of the table
// go on to there with cells that have no look of their own. In the first case the table ends after
// one row, and in the third its further cells name `Default`; both times the column stays plain
// and the empty A1 carries the style. In the second case the column has it, and A1 need not be
// written.
it.each<[what: string, rest: string, column: string, cells: string]>([
  ['ends with its rows', '', '', '<c r="A1" s="1"/><c r="B1"><v>1</v></c>'],
  ['goes on', '<table:table-cell/>', ' style="1"', '<c r="B1"><v>1</v></c>'],
  [
    'goes on without it',
    '<table:table-cell table:style-name="Default"/>',
    '',
    '<c r="A1" s="1"/><c r="B1"><v>1</v></c>',
  ],
])('gives a column its look where the table has rows: one that %s', (_what, rest, column, cells) => {
  const columns = '<table:table-column table:default-cell-style-name="a"/><table:table-column/>';
  // One row before and 1048575 repeated ones make 1048576, the number of rows in an XLSX sheet.
  // With an empty `rest` the expression is empty as well, and the table ends after its first row.
  const filling = rest && `<table:table-row table:number-rows-repeated="1048575">${rest}</table:table-row>`;
  const sheet = open(
    table('S', columns, row('<table:table-cell/>', number(1)), filling),
    '<style:style style:name="a" style:family="table-cell"><style:text-properties fo:font-weight="bold"/></style:style>',
  )('worksheets/sheet1');
  // The group is undefined where the column has no style, and the empty string stands for that in
  // the table of cases.
  expect(/<col min="1" max="1" width="[\d.]+"( style="1")?/.exec(sheet)?.[1] ?? '').toBe(column);
  expect(/<row[^>]*>(.*?)<\/row>/.exec(sheet)?.[1]).toBe(cells);
});

// The source is 3 + 1021 = 1024 columns wide, but XLSX has 16384. The hidden ones must reach to
// that last column, or the columns from 1025 on would show again. For the rows, 1 + 1048574 + 1
// fill the sheet, and `zeroHeight` hides those that have no entry of their own, so `sheetData`
// holds the first row alone.
it('hides the rest of a sheet, however wide that was', () => {
  const rest = (kind: string, count: number): string =>
    `<table:table-${kind} table:number-${kind}s-repeated="${count}" table:visibility="collapse"/>`;
  const columns = `<table:table-column table:number-columns-repeated="3"/>${rest('column', 1021)}`;
  const part = open(table('S', columns, row(number(1)), rest('row', 1_048_574), rest('row', 1)));
  expect(part('worksheets/sheet1')).toMatch(
    /zeroHeight="1".*<col min="4" max="16384"[^>]* hidden="1"[^>]*>.*<sheetData><row r="1"[^>]*><c r="A1"><v>1<\/v><\/c><\/row><\/sheetData>/,
  );
});

// Values are numbered in the order in which the source has them: `b` is 0 and `a` is 1. The items
// of the row field are sorted, so `a` with `x="1"` comes first, and the hidden `b` follows with
// `h="1"`. Fields count from 0 too, hence `fld="2"` for the third column. The first record, `b`,
// `x` and 1, points to the shared values by index and holds the number itself.
it('makes a table that sums up another one, and not its cells alone', () => {
  const source = table(
    'Data',
    row(text('Who'), text('What'), text('Sum')),
    row(text('b'), text('x'), number(1)),
    row(text('a'), text('x'), number(2)),
  );
  const field = (name: string, orientation: string, member = ''): string =>
    `<table:data-pilot-field table:source-field-name="${name}" table:orientation="${orientation}" table:function="sum"><table:data-pilot-level>${member}</table:data-pilot-level></table:data-pilot-field>`;
  // Names `b` alone; `a` is in no list of members and still has to appear among the items.
  const hidden =
    '<table:data-pilot-members><table:data-pilot-member table:name="b" table:display="false"/></table:data-pilot-members>';
  const pilot = `<table:data-pilot-tables><table:data-pilot-table table:name="P" table:target-range-address="Out.A1:Out.C5" table:show-filter-button="false"><table:source-cell-range table:cell-range-address="Data.A1:Data.C3"/>${field('Who', 'row', hidden)}${field('What', 'column')}${field('Sum', 'data')}</table:data-pilot-table></table:data-pilot-tables>`;
  const part = open(source + table('Out', row(text('x'))) + pilot);
  expect(part('pivotTables/pivotTable1')).toMatch(
    /<location ref="A1:C5" firstHeaderRow="1" firstDataRow="2" firstDataCol="1"\/>.*axis="axisRow".*<item x="1"\/><item h="1" x="0"\/><\/items>.*<dataField name="Sum - Sum" fld="2"\/>/,
  );
  // The file has the right cells.
  expect(part('pivotCache/pivotCacheDefinition1')).not.toContain('refreshOnLoad');
  // The address loses its sheet, which XLSX keeps in an attribute of its own.
  expect(part('pivotCache/pivotCacheDefinition1')).toContain('<worksheetSource ref="A1:C3" sheet="Data"/>');
  expect(part('pivotCache/pivotCacheRecords1')).toContain('<r><x v="0"/><x v="0"/><n v="1"/></r>');
  // Dates have no hundredths, as races do.
  const timed = (seconds: string): string =>
    open(
      source.replace(/<table:table-cell[^>]*office:value="1"[^>]*>/, (cell) =>
        cell
          .replace(/office:value-type="\w+"/, 'office:value-type="time"')
          .replace('office:value="1"', `office:time-value="PT00H01M${seconds}S"`),
      ) +
        table('Out', row(text('x'))) +
        pilot,
    )('pivotCache/pivotCacheRecords1');
  // 1 minute and 26.4 seconds are 86.4 seconds, and 86.4 / 86400 = 0.001 of a day, kept as a plain
  // number because of the fraction of a second.
  expect(timed('26.4')).toContain('<n v="0.001"/>');
  // 90 seconds are about 0.00104 of a day. Without a fraction of a second this must not end up as
  // such a number in the records.
  expect(timed('30')).not.toContain('<n v="0.00');
});

// Who has members set by hand, two kinds of subtotals, a limit to two members and an outline
// layout; What is sorted by the sums and has one automatic subtotal. The two row fields differ in
// nearly each setting, so one that leaks from the first to the second shows up.
it('sums up, sorts and lays out as the pivot table of the file does', () => {
  // An empty `more` leaves the level with its subtotals only. Whatever the list of kinds holds
  // keeps its order, and the items for subtotals are expected in that order at the end of the
  // field.
  const level = (kinds: readonly string[], more: string): string =>
    `<table:data-pilot-level table:show-empty="false" calcext:repeat-item-labels="true"><table:data-pilot-subtotals>${kinds.map((kind) => `<table:data-pilot-subtotal table:function="${kind}"/>`).join('')}</table:data-pilot-subtotals>${more}</table:data-pilot-level>`;
  // `b` is left out on purpose: a member that the order by hand doesn't name still needs an item,
  // and it comes after the named ones.
  const members = ['c', 'a'].map((name) => `<table:data-pilot-member table:name="${name}"/>`).join('');
  const byHand = `<table:data-pilot-members>${members}</table:data-pilot-members><table:data-pilot-sort-info table:sort-mode="manual"/>`;
  const outline =
    '<table:data-pilot-display-info table:enabled="true" table:data-field="Sum" table:member-count="2" table:display-member-mode="from-top"/><table:data-pilot-layout-info table:layout-mode="outline-subtotals-top"/>';
  const bySum = '<table:data-pilot-sort-info table:sort-mode="data" table:data-field="Sum" table:order="descending"/>';
  const field = (name: string, attributes: string, content: string): string =>
    `<table:data-pilot-field table:source-field-name="${name}" ${attributes}>${content}</table:data-pilot-field>`;
  const share = '<table:data-pilot-field-reference table:field-name="Who" table:type="column-percentage"/>';
  const fields = [
    field('Who', 'table:orientation="row"', level(['count', 'sum'], byHand + outline)),
    field('What', 'table:orientation="row"', level(['auto'], bySum)),
    field('Sum', 'table:orientation="data" table:function="sum"', share),
  ];
  // The index gives the sums, so `a`, `b` and `c` have 0, 1 and 2, and they get the same numbers
  // as shared values.
  const source = table(
    'Data',
    row(text('Who'), text('What'), text('Sum')),
    ...['a', 'b', 'c'].map((who, at) => row(text(who), text('x'), number(at))),
  );
  // The cells of the finished report matter here, as captions are taken from them: `Alles` in the
  // last row becomes the caption of the grand total, and `x y` becomes `? y`, where the question
  // mark stands for the item `x`.
  const report = table('Out', row(text('Who')), row(text('c')), row(text('x y')), row(text('Alles')));
  const pilot = `<table:data-pilot-tables><table:data-pilot-table table:name="P" table:target-range-address="Out.A1:Out.C4" table:show-filter-button="false"><table:source-cell-range table:cell-range-address="Data.A1:Data.C4"/>${fields.join('')}</table:data-pilot-table></table:data-pilot-tables>`;
  const made = open(source + report + pilot)('pivotTables/pivotTable1');
  expect(made).toContain('grandTotalCaption="Alles"');
  // Pivot fields stand in the order of the source columns, which puts Who first and What second.
  const [who, what] = made.match(/<pivotField .*?<\/pivotField>/g)!;
  // Automatic subtotals are on by default in XLSX, so a field with chosen kinds has to switch them
  // off and name its own.
  expect(who).toMatch(/defaultSubtotal="0" countASubtotal="1" sumSubtotal="1"/);
  // An outline layout and an order by hand are what XLSX assumes when nothing is said, so neither
  // attribute is expected. What has no layout of its own and needs `outline="0"` instead.
  expect(who).not.toMatch(/outline|sortType/);
  // The order by hand is `c`, `a`, with `b` added behind: shared values 2, 0 and 1. Items for the
  // two subtotals follow the members.
  expect(who).toMatch(
    /<item x="2"\/><item x="0"\/><item x="1"\/><item t="countA"\/><item t="sum"\/>.*fillDownLabels="1"/,
  );
  expect(what).toMatch(/outline="0".* subtotalCaption="\? y".* sortType="descending".*<x v="0"\/>.*<\/autoSortScope>/);
  expect(made).toContain('showDataAs="percentOfCol"');
  // The two members from the top become a filter on field 0, measured by the first data field,
  // with 2 as the count.
  expect(made).toMatch(/<filter fld="0" type="count" iMeasureFld="0" .*<top10 val="2" filterVal="2"\/>/);
});

// XLSX counts from 1900 as if that year had a February 29. So 1900-02-28, which is 60 days after
// 1899-12-30, must become 59, while later dates agree with the plain difference. With 1904-01-01
// as the first day, 2020-01-01 is 43831 - 1462 = 42369. Noon adds 0.5. A date before the first day
// can't be a number and stays as text.
it.each([
  ['2020-01-01', '1904-01-01', 42369],
  ['1900-02-28', '1899-12-30', 59],
  ['2020-01-01T12:00:00', '1899-12-30', 43831.5],
  ['1899-12-30T12:00:00', '1899-12-30', 0.5],
  ['1789-07-14', '1899-12-30', '14.07.1789'],
  ['1689-07-14', '1899-12-30', '1689-07-14'],
])('counts the days to %s where the first one is %s, and keeps those before as text', (date, first, expected) => {
  const settings = `<table:calculation-settings><table:null-date table:date-value="${first}"/></table:calculation-settings>`;
  // Each case shows the same text. It is kept for 1789, which it names, but for 1689 it would tell
  // another year, and the date as written in the attribute is expected instead.
  const cell = `<table:table-cell office:value-type="date" office:date-value="${date}"><text:p>14.07.1789</text:p></table:table-cell>`;
  expect(open(settings + table('S', row(cell)))('worksheets/sheet1')).toContain(`<v>${expected}</v>`);
});

// The conditions come with field 2 before field 0, and the columns are expected in ascending
// order. Both formats count fields from 0 at the start of the range. A value to be equal to
// becomes an entry in a list of values, whereas a comparison needs a custom filter.
it('tells what a filter lets through', () => {
  const condition = (field: number, operator: string, value: string): string =>
    `<table:filter-condition table:field-number="${field}" table:operator="${operator}" table:value="${value}"/>`;
  const range = `<table:database-ranges><table:database-range table:name="__x" table:target-range-address="S.A1:S.C3" table:display-filter-buttons="true"><table:filter><table:filter-and>${condition(2, '&gt;', '5')}${condition(0, '=', 'a')}</table:filter-and></table:filter></table:database-range></table:database-ranges>`;
  expect(open(table('S', row(text('a'))) + range)('worksheets/sheet1')).toContain(
    '<autoFilter ref="A1:C3"><filterColumn colId="0"><filters><filter val="a"/></filters></filterColumn><filterColumn colId="2"><customFilters><customFilter operator="greaterThan" val="5"/></customFilters></filterColumn></autoFilter>',
  );
});

// The name has vowel signs and a joining mark, which Unicode classes as marks and not as letters;
// a pattern for letters alone would reject it. The range is written with absolute addresses, even
// though it starts and ends at the same cell.
it('formulas find a range by its name in any script', () => {
  const range =
    '<table:database-ranges><table:database-range table:name="मूल्य" table:target-range-address="S.A1:S.A1"/></table:database-ranges>';
  expect(open(table('S', row(text('a'))) + range)('workbook')).toContain('<definedName name="मूल्य">S!$A$1:$A$1<');
});

// The pattern has `</c>` directly after the formula, so neither an empty `<v>` nor a made-up 0 may
// stand there. An empty paragraph counts as no value either, whether or not the cell says that it
// is a string.
it.each([
  ['', '<text:p/>'],
  ['office:value-type="float"', ''],
  ['office:value-type="boolean"', ''],
  ['office:value-type="string"', '<text:p/>'],
])('a formula without a value has none there either: %s', (type, shown) => {
  const cell = `<table:table-cell table:formula="of:=1+1" ${type}>${shown}</table:table-cell>`;
  expect(open(table('S', row(cell)))('worksheets/sheet1')).toMatch(/<c r="A1"[^>]*><f>1\+1<\/f><\/c>/);
});

// Each cell says `float` with the value 1, so the formula alone can tell that a truth value is
// meant. A comparison counts even within brackets and next to a sum. `IF` gives 1 or 0 as numbers
// although it has a comparison inside, and `ISPMT` is a sum of interest despite its first two
// letters.
it.each([
  ['TRUE()', ' t="b"'],
  ['([.B1]+1)&gt;2', ' t="b"'],
  ['IF([.B1]&gt;2;1;0)', ''],
  ['ISPMT(1;1;1;0)', ''],
])('a number that says whether something is true is no number there: %s', (formula, type) => {
  const cell = `<table:table-cell table:formula="of:=${formula}" office:value-type="float" office:value="1"/>`;
  expect(open(table('S', row(cell)))('worksheets/sheet1')).toMatch(
    new RegExp(`<c r="A1"${type}><f>.*</f><v>1</v></c>`),
  );
});

// Runs of blanks stay as long as they are, also across the border of a span. A line break with the
// indentation after it shrinks to a single blank between words and to nothing at the start of the
// text.
it('keeps the blanks of a text, but not how the file is broken into lines', () => {
  const part = open(table('S', row(text('   a  b<text:span>  c</text:span>'), text('\n    d\n    e'))));
  // The look-behind finds the text after the opening tag whatever attributes that has, and leaves
  // the tag out of the match.
  expect(part('worksheets/sheet1').match(/(?<=<t [^>]*>)[^<]*/g)).toEqual(['   a  b  c', 'd e']);
});

// The link hangs on the style of the cell and not on its text, which a number doesn't have. A
// target with a sheet and a cell changes its dot to an exclamation mark, and one that is the name
// of a sheet in the document leads to the first cell there.
it.each([
  ["#'Notes'.A1", 'Notes!A1'],
  // A name, which gets a line beside the cells of larger sheets.
  ['#tax2010', '_tax2010'],
  ['#S', 'S!A1'],
])('finds the link of a number in its look: %s', (address, location) => {
  const link = `<style:hyperlink xlink:href="${address}"/>`;
  const look = `<style:style style:name="a" style:family="table-cell"><style:table-cell-properties>${link}</style:table-cell-properties></style:style>`;
  const part = open(table('S', row(number(5).replace(' ', ' table:style-name="a" '))), look);
  expect(part('worksheets/sheet1')).toContain(`<hyperlink ref="A1" location="${location}"/>`);
});

// The condition compares with the largest number that a double can hold, so it lets all finite
// numbers through and says nothing. What remains is one section for numbers and one for texts; a
// condition in the code would only repeat that limit.
it('a format for numbers and texts names no largest number', () => {
  const styles =
    '<number:number-style style:name="N0"><number:number number:min-integer-digits="2"/></number:number-style>' +
    '<number:text-style style:name="N"><number:text-content/><style:map style:condition="value()&lt;=1.7976931348623157E+308" style:apply-style-name="N0"/></number:text-style>' +
    '<style:style style:name="c" style:family="table-cell" style:data-style-name="N"/>';
  const cell = number(1).replace(' ', ' table:style-name="c" ');
  expect(open(table('S', row(cell)), styles)('styles')).toContain('formatCode="00;@"');
});

// The name says A1:B2 and the attribute of the table A1:C3. A workbook may have just one print
// area for a sheet, so only the one from the attribute is expected, tied to the sheet by its index
// 0.
it('says once what of a sheet is printed', () => {
  const name =
    '<table:named-expressions><table:named-range table:name="_xlnm.Print_Area" table:cell-range-address="$S.$A$1:.$B$2"/></table:named-expressions>';
  // Replaces the first `>`, which ends the start tag of the table, and so adds the attribute
  // there.
  const part = open(table('S', row(number(5)), name).replace('>', ' table:print-ranges="S.A1:S.C3">'));
  expect(part('workbook').match(/<definedName .*?<\/definedName>/g)).toEqual([
    '<definedName name="_xlnm.Print_Area" localSheetId="0">S!$A$1:$C$3</definedName>',
  ]);
});

// One other file is named three times and has the index 1 in each place. A name of the whole
// workbook follows `[1]!`, one of a sheet has the sheet within the quotes, and both must be listed
// in the part for the external link.
it('follows names into other workbooks', () => {
  const names =
    '<table:named-expressions><table:named-range table:name="there" table:cell-range-address="\'file:///a.ods\'#$S.$A$1:.$A$3"/></table:named-expressions>';
  // `$$wages` stays as it is in the template, since only a dollar sign with a brace after it
  // starts a placeholder.
  const cell = `<table:table-cell table:formula="of:=SUM('file:///a.ods'#$$wages)+'file:///a.ods'#'S'.$$pay" office:value-type="float" office:value="8"/>`;
  const part = open(table('S', row(cell)) + names);
  expect(part('worksheets/sheet1')).toContain(`<f>SUM([1]!wages)+'[1]S'!pay</f><v>8</v>`);
  expect(part('workbook')).toContain('>[1]S!$A$1:$A$3<');
  expect(part('externalLinks/externalLink1')).toMatch(/<definedName name="wages"\/>.*<definedName name="pay"/);
});

const wholeNumber = '<number:number number:min-integer-digits="1" number:decimal-places="0"/>';
/**
 * Swaps the end of the element, from the value of the decimal places on, so that it has two places
 * and room for more attributes.
 */
const twoPlaces = (more: string): string => wholeNumber.replace('"0"/>', `"2" ${more}/>`);
// Each case has the parts of a format, the expected code and, where it matters, the kind of style
// and its attributes. A position of 3 counts digits from the right, so five digits become
// `00-000`. A bare percent sign would multiply the number by 100, so it is quoted unless the style
// is for percentages. Hours that may go beyond a day need `[h]`, as `h` starts again at 24. In
// `[$€-407]`, 407 is the hexadecimal code for German in Germany.
it.each([
  [
    '<number:number number:min-integer-digits="5"><number:embedded-text number:position="3">-</number:embedded-text></number:number>',
    '00-000',
  ],
  [
    '<number:fill-character> </number:fill-character><number:number number:min-integer-digits="1" number:decimal-places="1"/>',
    '* 0.0',
  ],
  [twoPlaces('number:decimal-replacement=""'), '0.##'],
  [twoPlaces('loext:min-decimal-places="1"'), '0.0#'],
  [twoPlaces('number:min-decimal-places="0" number:decimal-replacement="--"'), '0.00'],
  [`${wholeNumber}<number:text>%</number:text>`, '0&quot;%&quot;'],
  [`${wholeNumber}<number:text>% of all</number:text>`, '0%&quot; of all&quot;', 'percentage'],
  [`${wholeNumber}<number:text>,- €</number:text>`, '0&quot;,- €&quot;', 'currency'],
  [`<number:currency-symbol/>${wholeNumber}`, '£0', 'currency', 'number:language="en" number:country="GB"'],
  [`<number:currency-symbol number:language="de" number:country="DE"/>${wholeNumber}`, '[$€-407]0', 'currency'],
  [
    '<number:text>Uhr </number:text><number:hours/><number:text>:</number:text><number:minutes number:style="long"/>',
    '&quot;Uhr &quot;[h]:mm',
    'time',
    'number:truncate-on-overflow="false"',
  ],
  ['<number:month/><number:text>/</number:text><number:day/>', 'm&quot;/&quot;d', 'date'],
])('a number written as %s', (parts, code, kind = 'number', more = '') => {
  const styles = `<number:${kind}-style style:name="N" ${more}>${parts}</number:${kind}-style><style:style style:name="c" style:family="table-cell" style:data-style-name="N"/>`;
  const cell = '<table:table-cell table:style-name="c" office:value-type="float" office:value="1"/>';
  // Backslashes are removed first, so it makes no difference whether a character is escaped;
  // quotes are compared as entities because the code stands in an attribute.
  expect(open(table('S', row(cell)), styles)('styles').replaceAll('\\', '')).toContain(`formatCode="${code}"`);
});

// With two places, 34.789 gets a format of its own, and 164 is the first number free for those. 12
// and 0.5 need no rounding and stay with the general format 0. 0.001 would show as 0.00, so it
// stays general as well. Eight places are more than these numbers have, and -1 or an empty value
// sets no limit that could be used.
it('rounds numbers without a format as the document does, but never to nothing', () => {
  const usual = (places: string): string =>
    `<style:default-style style:family="table-cell"><style:table-cell-properties style:decimal-places="${places}"/></style:default-style>`;
  const cells = row([34.789, 12, 0.5, 0.001].map(number).join(''));
  const formatsWith = (places: string): string[] => {
    // Style numbers in cells are positions in the `cellXfs` list, so the test looks up which
    // number format each cell really gets. Splitting at that element skips the similar entries for
    // named styles before it.
    const part = open(table('S', cells), usual(places));
    const formats = [
      ...part('styles')
        .split('<cellXfs')[1]!
        .matchAll(/<xf numFmtId="(\d+)"/g),
    ].map(([, id]) => id!);
    // A cell without an `s` attribute uses the first entry, hence the default of 0 for the missing
    // group.
    return [...part('worksheets/sheet1').matchAll(/<c r="\w+"(?: s="(\d+)")?/g)].map(
      ([, at = 0]) => formats[Number(at)]!,
    );
  };
  expect(formatsWith('2')).toEqual(['164', '0', '0', '0']);
  for (const places of ['8', '-1', '']) expect(formatsWith(places)).toEqual(['0', '0', '0', '0']);
});

// The box and its drawing are two elements that belong together by the id `c`: the form has the
// label, state and linked cell, the shape has place and size. Sparklines are an extension in XLSX,
// which is why they are looked for under the `x14` prefix, with the data and the target cell as
// separate formulas.
it('keeps what people tick, and charts within cells', () => {
  const form = 'xmlns:form="urn:oasis:names:tc:opendocument:xmlns:form:1.0"';
  const calc = 'xmlns:calcext="urn:org:documentfoundation:names:experimental:calc:xmlns:calcext:1.0"';
  const controls = `<office:forms ${form}><form:form><form:checkbox form:id="c" form:label="Yes" form:current-state="checked" form:linked-cell="S.B1"/></form:form></office:forms>`;
  const shown = `<table:shapes><draw:control draw:control="c" svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"/></table:shapes>`;
  const lines = `<calcext:sparkline-groups ${calc}><calcext:sparkline-group calcext:type="column"><calcext:sparklines><calcext:sparkline calcext:cell-address="S.C1" calcext:data-range="S.A1:S.A3"/></calcext:sparklines></calcext:sparkline-group></calcext:sparkline-groups>`;
  const part = open(`<table:table table:name="S">${controls}${shown}${row(number(1))}${lines}</table:table>`);
  expect(part('ctrlProps/ctrlProp1')).toMatch(/objectType="CheckBox" checked="Checked" fmlaLink="S!B1"/);
  const sheet = part('worksheets/sheet1');
  expect(sheet).toMatch(/<control shapeId="\d+" r:id="\w+"/);
  expect(sheet).toMatch(/<x14:sparklineGroup type="column"[^>]*>.*<xm:f>S!A1:A3<\/xm:f><xm:sqref>C1</);
});

// Sizes in drawings are hundredths of a point, so 13pt becomes 1300. The style says nothing of
// weight, and `b="0"` is expected all the same. A regression curve without a style of its own is a
// straight line.
it('writes the titles of charts as large as they are, and the lines that values follow', () => {
  const chart = `<office:document xmlns:xlink="http://www.w3.org/1999/xlink"><office:automatic-styles><style:style style:name="t" style:family="chart"><style:text-properties fo:font-size="13pt"/></style:style></office:automatic-styles><office:body><office:chart><chart:chart chart:class="chart:line"><chart:title chart:style-name="t"><text:p>T</text:p></chart:title><chart:plot-area><chart:series chart:values-cell-range-address="S.A1:S.A2"><chart:regression-curve/></chart:series></chart:plot-area></chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  const part = open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`);
  expect(part('charts/chart1')).toMatch(/<a:rPr sz="1300" b="0"\/><a:t>T<.*<c:trendlineType val="linear"\/>/);
});

// The label is given as a range from B1 to B1, which is still one cell. Its text is in the table
// within the chart, and the description next to `Budget` names the same address. One point in the
// cache shows that the range is not taken for several labels.
it('names series by the one cell that a label is, however its address is written', () => {
  const address = 'S.B1:S.B1';
  const cell = (text: string, more = ''): string =>
    `<table:table-cell><text:p>${text}</text:p>${more}</table:table-cell>`;
  const lines = [
    cell('') + cell('Budget', `<draw:g><svg:desc>${address}</svg:desc></draw:g>`),
    cell('Fees') + number(5),
  ];
  const own = `<table:table>${lines.map((line) => `<table:table-row>${line}</table:table-row>`).join('')}</table:table>`;
  const chart = `<office:document><office:body><office:chart><chart:chart chart:class="chart:bar"><chart:plot-area><chart:series chart:values-cell-range-address="S.B2:S.B2" chart:label-cell-address="${address}"/></chart:plot-area>${own}</chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  expect(open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1')).toContain(
    '<c:strCache><c:ptCount val="1"/><c:pt idx="0"><c:v>Budget</c:v></c:pt></c:strCache></c:strRef></c:tx>',
  );
});

// Axis and series share the style `a`, which has no stroke but a fill. With depth, the line of the
// series is a band, so its colour must come from the fill. The axis has to stay without a line;
// taking the fill there as well would make it visible.
it('draws lines with depth in the colour of their bands, and no axes that are not seen', () => {
  const style = (name: string, properties: string): string =>
    `<style:style style:name="${name}" style:family="chart">${properties}</style:style>`;
  const look = '<style:graphic-properties draw:stroke="none" draw:fill-color="#156082"/>';
  const deep = '<style:chart-properties chart:three-dimensional="true"/>';
  const chart = `<office:document><office:automatic-styles>${style('a', look)}${style('d', deep)}</office:automatic-styles><office:body><office:chart><chart:chart chart:class="chart:line"><chart:plot-area chart:style-name="d"><chart:axis chart:dimension="x" chart:style-name="a"/><chart:series chart:style-name="a" chart:values-cell-range-address="S.A1:S.A2"/></chart:plot-area></chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  const written = open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1');
  expect(written).toMatch(
    /<c:ser>.*<a:ln><a:solidFill><a:srgbClr val="156082".*<\/c:ser>.*<c:catAx>.*<a:ln><a:noFill\/>/,
  );
});

// A line break in the title splits it into two runs of text. A title that refers to a cell has no
// text here, and keeps the reference instead of being dropped.
it.each([
  ['<chart:title><text:p>One<text:line-break/>two</text:p></chart:title>', /<a:t>One<.*<a:t>two</],
  ['<chart:title table:cell-range="S.$A$1"/>', /<c:title><c:tx><c:strRef><c:f>S!\$A\$1</],
])('keeps all of the title of a chart: %j', (title, written) => {
  const chart = `<office:document><office:body><office:chart><chart:chart chart:class="chart:bar">${title}<chart:plot-area><chart:series chart:values-cell-range-address="S.A1:S.A2"/></chart:plot-area></chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  expect(open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1')).toMatch(written);
});

// The underscore is written as `_5f_` in the internal name, 5f being its hexadecimal code, while
// the condition says `Day_1`. Looking only at internal names would find no style, and the rule
// would lose its colour.
it('colors cells by conditions that name their style as people see it', () => {
  const style =
    '<style:style style:name="Day_5f_1" style:display-name="Day_1" style:family="table-cell"><style:table-cell-properties fo:background-color="#ffeb9c"/></style:style>';
  const calc = 'xmlns:calcext="urn:org:documentfoundation:names:experimental:calc:xmlns:calcext:1.0"';
  const rule = `<calcext:conditional-formats ${calc}><calcext:conditional-format calcext:target-range-address="S.A1:S.B2"><calcext:condition calcext:apply-style-name="Day_1" calcext:value="&gt;1" calcext:base-cell-address="S.A1"/></calcext:conditional-format></calcext:conditional-formats>`;
  const part = open(`<table:table table:name="S">${row(number(1))}${rule}</table:table>`, '', style);
  expect(part('styles')).toMatch(/<dxf>.*FFEB9C.*<\/dxf>/i);
});

// Column widths in XLSX count digits of the default font. 66pt / 11.84 is about 5.57pt for a digit
// of Calibri at 11pt. At 22pt digits are twice as wide, so the same column holds half as many,
// 5.92. The comparison with one decimal place allows a difference of less than 0.05.
it('counts the widths of columns in the digits of the usual font', () => {
  const styles = (size: number): string =>
    `<style:style style:name="Default" style:family="table-cell"><style:text-properties fo:font-family="Calibri" fo:font-size="${size}pt"/></style:style><style:style style:name="c" style:family="table-column"><style:table-column-properties style:column-width="66pt"/></style:style>`;
  const widthOf = (size: number): number => {
    const part = open(table('S', '<table:table-column table:style-name="c"/>', row(number(1))), styles(size));
    return Number(/<col [^>]*width="([^"]+)"/.exec(part('worksheets/sheet1'))![1]);
  };
  expect(widthOf(11)).toBeCloseTo(11.84, 1);
  expect(widthOf(22)).toBeCloseTo(5.92, 1);
});

// The same style is put on the chart in one case and on the plot area in the other, and both must
// give the same result. `$&` in the replacement repeats what was found, so the attribute is added
// right after it.
it.each(['chart:chart chart:class="chart:bar"', 'chart:plot-area'])('keeps what %s says of the plot', (holder) => {
  const styles =
    '<style:style style:name="p" style:family="chart"><style:chart-properties chart:vertical="true" chart:stacked="true" chart:treat-empty-cells="use-zero"/></style:style>';
  const elements =
    '<chart:chart chart:class="chart:bar"><chart:plot-area><chart:series chart:values-cell-range-address="S.A1:S.A2"/></chart:plot-area></chart:chart>';
  const chart = `<office:document><office:automatic-styles>${styles}</office:automatic-styles><office:body><office:chart>${elements.replace(holder, `$& chart:style-name="p"`)}</office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  expect(open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1')).toMatch(
    /<c:barDir val="bar"\/><c:grouping val="stacked"\/>.*<c:dispBlanksAs val="zero"\/>/,
  );
});

// Marks that are inside and not outside become `in`, an axis at the end crosses at `max`, and the
// label in the center becomes `ctr`. The pattern follows the order of the output, where series
// come before axes, and grid lines before tick marks and crossing.
it('keeps how axes and labels of charts look', () => {
  const look = (name: string, properties: string, more = ''): string =>
    `<style:style style:name="${name}" style:family="chart"><style:chart-properties ${properties}/>${more}</style:style>`;
  const styles = [
    look('y', 'chart:tick-marks-major-inner="true" chart:tick-marks-major-outer="false" chart:axis-position="end"'),
    look('g', '', '<style:graphic-properties svg:stroke-color="#b3b3b3"/>'),
    look('s', 'chart:data-label-number="value" chart:label-position="center"'),
  ];
  const axis = '<chart:axis chart:dimension="y" chart:style-name="y"><chart:grid chart:style-name="g"/></chart:axis>';
  const series = '<chart:series chart:style-name="s" chart:values-cell-range-address="S.A1:S.A2"/>';
  const chart = `<office:document><office:automatic-styles>${styles.join('')}</office:automatic-styles><office:body><office:chart><chart:chart chart:class="chart:bar"><chart:plot-area>${axis}${series}</chart:plot-area></chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  expect(open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1')).toMatch(
    /<c:dLblPos val="ctr"\/>.*<c:majorGridlines><c:spPr>.*B3B3B3.*<c:majorTickMark val="in"\/>.*<c:crosses val="max"\/>/,
  );
});

// Pies in OpenDocument run against the clock unless the direction is reversed, and in XLSX they
// run with it. The extra element is expected just where the file has the direction not reversed.
it.each([
  ['true', false],
  ['false', true],
])('has pies run as they do, clockwise or not: %s', (reverse, isAgainstClock) => {
  const style = `<style:style style:name="y" style:family="chart"><style:chart-properties chart:reverse-direction="${reverse}"/></style:style>`;
  const plot =
    '<chart:axis chart:dimension="y" chart:style-name="y"/><chart:series chart:values-cell-range-address="S.A1:S.A2"/>';
  const chart = `<office:document><office:automatic-styles>${style}</office:automatic-styles><office:body><office:chart><chart:chart chart:class="chart:circle"><chart:plot-area>${plot}</chart:plot-area></chart:chart></office:chart></office:body></office:document>`;
  const frame = `<table:shapes><draw:frame svg:x="0in" svg:y="0in" svg:width="1in" svg:height="1in"><draw:object>${chart}</draw:object></draw:frame></table:shapes>`;
  const written = open(`<table:table table:name="S">${frame}${row(number(1))}</table:table>`)('charts/chart1');
  expect(written.includes('<pv:againstClock val="1"/>')).toBe(isAgainstClock);
});

// The first four formulas put values from column A into A9, so they join to B2:C3 with one input
// cell. The last two replace D1 by a value from column A and D2 by one from row 4: that is a table
// in two directions, where `r1` is the input for the row, D2, and `r2` the one for the column, D1.
// The six cells must give two `<f>` elements.
it('makes one block of what a formula gives for other values', () => {
  const result = (formula: string): string => `<table:table-cell table:formula="of:=MULTIPLE.OPERATIONS(${formula})"/>`;
  const part = open(
    table(
      'S',
      row(number(1), number(2), number(3)),
      row(number(5), result('[.B$1];[.$A$9];[.$A2]'), result('[.C$1];[.$A$9];[.$A2]')),
      row(number(6), result('[.B$1];[.$A$9];[.$A3]'), result('[.C$1];[.$A$9];[.$A3]')),
      row(number(7), number(8), number(9)),
      row(number(2), result('[.$A$4];[.$D$1];[.$A5];[.$D$2];[.B$4]'), result('[.$A$4];[.$D$1];[.$A5];[.$D$2];[.C$4]')),
    ),
  );
  expect(part('worksheets/sheet1').match(/<f.*?>/g)).toEqual([
    '<f t="dataTable" ref="B2:C3" dt2D="0" dtr="0" r1="A9"/>',
    '<f t="dataTable" ref="B5:C5" dt2D="1" dtr="1" r1="D2" r2="D1"/>',
  ]);
});

// Arguments that may be left out in OpenDocument are filled in, as the 0 of `ROUND`. `tax2010`
// would be the cell in column TAX, so it gets an underscore, but the function `LOG10` keeps its
// name. Only text within `INDIRECT` is read as an address; the same `a.B2` behind it stays. The
// long week formula takes the fourth day of the week: for 2026-01-01 that is 2025-12-31, 364 days
// after 2025-01-01, and 364 / 7 + 1 = 53.
it.each([
  ['ROUND([.A1])', 'ROUND(A1,0)'],
  ['tax2010*LOG10([.A1])+$$tax2011', '_tax2010*LOG10(A1)+_tax2011'],
  ['CEILING(FLOOR([.A1];1;1))', 'CEILING(_xlfn.FLOOR.MATH(A1,1,1),1)'],
  ['CHISQDIST([.A1];2)', '_xlfn.CHISQ.DIST(A1,2,TRUE)'],
  [`INDIRECT("'"&[.A1]&"'.B2")&"a.B2"`, `INDIRECT("'"&A1&"'!B2")&"a.B2"`],
  ['ORG.OPENOFFICE.DAYSINMONTH([.A1])*2', 'DAY(EOMONTH(A1,0))*2'],
  ['ISOWEEKNUM([.A1])&ISOWEEKNUM([.A1];2)', '_xlfn.ISOWEEKNUM(A1)&_xlfn.ISOWEEKNUM(A1)'],
  ['ORG.LIBREOFFICE.WEEKNUM_OOO([.A1];1)', '(INT(((A1)-WEEKDAY(A1)+4-DATE(YEAR((A1)-WEEKDAY(A1)+4),1,1))/7)+1)'],
  ['ORG.OPENOFFICE.MONTHS([.A1];[.B1];0)', 'DATEDIF(A1,B1,"m")'],
])('%s means the same as %s', (written, expected) => {
  expect(formulaToA1(`of:=${written}`)).toBe(expected);
});

// The note stands before the first paragraph in the cell. Two links share one cell, and as a cell
// in XLSX has room for one, a single `<hyperlink` is counted. The visible state of a comment is in
// the older VML drawing, hence the other ending.
it('shows a comment all the time where it was, and gives a cell with several links the first', () => {
  const note = '<office:annotation office:display="true"><text:p>why</text:p></office:annotation>';
  const links = ['a', 'b'].map((name) => `<text:a xlink:href="https://${name}/">${name}</text:a>`).join(' ');
  const part = open(table('S', row(text(links).replace('<text:p>', `${note}<text:p>`))));
  expect(part('worksheets/sheet1').match(/<hyperlink /g)).toHaveLength(1);
  expect(part('drawings/vmlDrawing1', 'vml')).toContain('<x:Visible/>');
});

// Positions in the settings count from 0: column 2 without a row gives C1, and 20 rows above the
// visible ones give A21. The key names no digest, so `passwordOf` takes it for SHA-1 and passes it
// on unchanged. In XLSX a 1 forbids and a 0 allows, so `insert-rows` gives `insertRows="0"`.
// Selecting unprotected cells isn't mentioned beside the other permissions, and is therefore
// forbidden.
it('keeps how a sheet is protected and shown', () => {
  const settings = `<office:settings><config:config-item-set><config:config-item-map-named config:name="Tables"><config:config-item-map-entry config:name="S"><config:config-item config:name="CursorPositionX">2</config:config-item><config:config-item config:name="PositionBottom">20</config:config-item></config:config-item-map-entry></config:config-item-map-named></config:config-item-set></office:settings>`;
  const may = '<loext:table-protection loext:select-protected-cells="true" loext:insert-rows="true"/>';
  const sheet = `<table:table table:name="S" table:protected="true" table:protection-key="aGFzaA==">${may}${row(number(1))}</table:table>`;
  const content = odfPart(`<office:body><office:spreadsheet>${sheet}</office:spreadsheet></office:body>`);
  // Settings are a part of their own, which `open` doesn't take, so the package is made here
  // directly.
  const file = odsToPackage(makeOdf({ 'content.xml': content, 'settings.xml': odfPart(settings) }), () => {});
  const part = utf8.decode(ZipArchive.open(file)!.getFile('xl/worksheets/sheet1.xml')!);
  expect(part).toContain('<sheetView tabSelected="1" topLeftCell="A21" workbookViewId="0"><selection activeCell="C1"');
  expect(part).toContain(
    '<sheetProtection algorithmName="SHA-1" hashValue="aGFzaA==" saltValue="" spinCount="0" sheet="1" objects="1" scenarios="1" selectUnlockedCells="1" insertRows="0"/>',
  );
});

// Groups by hand and further groups of a date become fields behind those of the source. Day, City
// and Sum are 0, 1 and 2, so Years is 3 and City2 is 4, while the months stay with Day itself. `B`
// is in no group and becomes an item of its own beside `North`.
it('groups what a pivot table sums up', () => {
  const day = (date: string): string => `<table:table-cell office:value-type="date" office:date-value="${date}"/>`;
  const source = table(
    'Data',
    row(text('Day'), text('City'), text('Sum')),
    row(day('2019-01-15'), text('A'), number(1)),
    row(day('2020-02-15'), text('B'), number(2)),
  );
  const field = (name: string, orientation: string, groups = ''): string =>
    `<table:data-pilot-field table:source-field-name="${name}" table:orientation="${orientation}">${groups}</table:data-pilot-field>`;
  const by = (kind: string): string =>
    `<table:data-pilot-groups table:source-field-name="Day" table:date-start="auto" table:date-end="auto" table:grouped-by="${kind}"/>`;
  const byHand =
    '<table:data-pilot-groups table:source-field-name="City"><table:data-pilot-group table:name="North"><table:data-pilot-group-member table:name="A"/></table:data-pilot-group></table:data-pilot-groups>';
  const fields = [
    field('Years', 'row', by('years')),
    field('Day', 'row', by('months')),
    field('City2', 'column', byHand),
    field('Sum', 'data'),
  ];
  const pilot = `<table:data-pilot-tables><table:data-pilot-table table:target-range-address="Out.A1:Out.C5"><table:source-cell-range table:cell-range-address="Data.A1:Data.C3"/>${fields.join('')}</table:data-pilot-table></table:data-pilot-tables>`;
  const part = open(source + table('Out', row(text('x'))) + pilot);
  expect(part('pivotTables/pivotTable1')).toMatch(
    /<rowFields count="2"><field x="3"\/><field x="0"\/><\/rowFields><colFields count="1"><field x="4"\/>/,
  );
  expect(part('pivotCache/pivotCacheDefinition1')).toMatch(
    /groupBy="months".*name="Years".*groupBy="years".*<s v="2019"\/><s v="2020"\/>.*name="City2".*<groupItems count="2"><s v="North"\/><s v="B"\/>/,
  );
  // Groups of the same values twice are nothing that a workbook has: the cells stay.
  const twice = pilot.replace(field('Sum', 'data'), (last) => field('City3', 'row', byHand) + last);
  // `Out` is the second table and so the second sheet; its `x` must survive when no pivot table is
  // made.
  expect(open(source + table('Out', row(text('x'))) + twice)('worksheets/sheet2')).toContain('>x</t>');
});

// A cell in XLSX holds only text, so each paragraph, list item and table row becomes a line, with
// two blanks before a nested item and a tab between cells. The inner table must not add rows to
// the sheet: `next` is still in A2.
it('makes lines of what stands in cells as a list or a table', () => {
  // Content that starts with `<` is taken as markup, such as a list within the item; other strings
  // get a paragraph around them.
  const item = (...content: readonly string[]): string =>
    `<text:list-item>${content.map((one) => (one.startsWith('<') ? one : `<text:p>${one}</text:p>`)).join('')}</text:list-item>`;
  const list = `<text:list>${item('Tea', `<text:list>${item('green')}</text:list>`)}${item('Milk')}</text:list>`;
  const cell = `<table:table-cell office:value-type="string"><text:p>Buy</text:p>${list}${table('T', row(text('a'), text('b')))}</table:table-cell>`;
  const part = open(table('S', row(cell), row(text('next'))));
  expect(part('worksheets/sheet1')).toMatch(/>Buy&#10;• Tea&#10; {2}• green&#10;• Milk&#10;a&#9;b<.*<c r="A2".*>next</);
});

// If each level were read twice, 25 of them would make 2^25, over 33 million, readings of the
// innermost cell, and the test would run out of time.
it('reads tables within tables in cells once', () => {
  // The starting value makes `reduce` run for all 25 empty entries, each time wrapping the content
  // into one more cell with a table.
  const inner = Array.from({ length: 25 }).reduce<string>(
    (content) => `<table:table-cell office:value-type="string">${table('T', row(content))}</table:table-cell>`,
    text('deep'),
  );
  expect(open(table('S', row(inner)))('worksheets/sheet1')).toMatch(/>deep</);
});
