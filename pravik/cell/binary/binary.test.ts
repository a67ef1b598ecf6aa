/*
 * Opens workbooks from short pieces of XML, changes some of them, and compares the XML that is
 * saved again, or what the sheets then show, with what is expected. `openXlsx` builds a workbook
 * from a sheet, styles, strings and further parts; `savedPart` saves it and answers one part as
 * text, that of the sheet if no path is given. Several tests share the styles and strings below,
 * others bring their own. Style records are shared through a cache that outlives a workbook, so
 * expected numbers and counts may not depend on what ran before. The last two tests call the
 * binary reader and writer directly.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { align_Left } from '../../common/base/codes/textFormatting.ts';
import { sheetsApi } from '../api/sheetsApi.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook, reopen } from '../testing/workbooks.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { BinaryFileReader } from './BinaryFileReader.ts';
import { BinaryFileWriter } from './BinaryFileWriter.ts';

/**
 * Cells name the three formats by place: 0 is the usual one, 1 is bold on yellow with three
 * decimals, 2 is a date by the standard number 14. The yellow fill has to stand at place 2,
 * because the first two places belong to the fills that `StylesForWrite` puts there.
 */
const styles =
  '<numFmts count="1"><numFmt numFmtId="164" formatCode="0.000"/></numFmts><fonts count="2"><font><sz val="10"/><name val="Arial"/></font><font><b/><sz val="10"/><color theme="4"/><name val="Arial"/></font></fonts><fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="3"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/><xf numFmtId="164" fontId="1" fillId="2" borderId="0" xfId="0"/><xf numFmtId="14" fontId="0" fillId="0" borderId="0" xfId="0"/></cellXfs>';
/**
 * Place 0 is a plain text, place 1 has two runs of which the second is bold. Cells with t="s" name
 * them by these places.
 */
const strings = '<si><t>plain</t></si><si><r><t>two </t></r><r><rPr><b/></rPr><t>fonts</t></r></si>';

/** Sheets that are the same after they were opened and saved. */
it.each([
  [
    'cells and formulas of every kind',
    '<sheetViews><sheetView workbookViewId="0"><selection activeCell="A1" sqref="A1"/></sheetView></sheetViews><sheetData><row r="1" ht="15.75" customHeight="1"><c r="A1" s="1"><v>-0.5</v></c><c r="B1" t="s"><v>0</v></c><c r="C1" t="s"><v>1</v></c><c r="D1" t="e"><v>#DIV/0!</v></c><c r="E1" t="b"><v>1</v></c><c r="XFD1" s="2"/></row><row r="3" hidden="1"><c r="A3" t="str"><f>B3&amp;&quot;x&quot;</f><v>x</v></c><c r="C3"><f t="shared" ref="C3:C4" si="0">A1+1</f><v>2</v></c><c r="F3"><f ca="1">G3</f></c><c r="G3" cm="2" vm="1"><f t="array" ref="G3:G5">SEQUENCE(3)</f><v>1</v></c><c r="H3"><f t="dataTable" ref="H3:H4" dt2D="1" dtr="1" r1="A1" r2="B1"/><v>1e+21</v></c><c r="I3" vm="3"><v>1</v></c></row><row r="4"><c r="C4"><f t="shared" si="0"/><v>3</v></c></row></sheetData>',
  ],
  [
    'views of two windows, columns, merged cells, and what nobody here reads',
    '<sheetPr codeName="S1"><tabColor theme="5" tint="0.4"/><pageSetUpPr fitToPage="1"/></sheetPr><sheetViews><sheetView showGridLines="0" rightToLeft="1" zoomScale="85" workbookViewId="0"><pane xSplit="1" ySplit="2" topLeftCell="C9" activePane="bottomRight" state="frozen"/><selection pane="bottomRight" activeCell="C4" sqref="C4 D5:E6"/></sheetView><sheetView zoomScale="70" workbookViewId="1"><pane ySplit="2" topLeftCell="A3" activePane="bottomLeft" state="frozen"/><selection pane="bottomLeft" activeCell="A4" sqref="A4"/></sheetView></sheetViews><sheetFormatPr defaultColWidth="9.5" defaultRowHeight="15" outlineLevelCol="2"/><cols><col min="1" max="3" width="12.5" style="1" hidden="1" customWidth="1" outlineLevel="2"/></cols><sheetData><row r="1"><c r="A1" s="0"><v>1</v></c></row></sheetData><mergeCells count="2"><mergeCell ref="A1:B1"/><mergeCell ref="C3:D9"/></mergeCells><conditionalFormatting sqref="A1"><cfRule type="cellIs" priority="1" operator="equal"><formula>1</formula></cfRule></conditionalFormatting><printOptions gridLines="1"/><pageMargins left="0.7" right="0.7" top="0.75" bottom="1" header="0.3" footer="0.3"/>',
  ],
  [
    'what only other programs show: thick edges, how texts are read aloud, names that formulas fill',
    '<sheetViews><sheetView workbookViewId="0"><selection activeCell="A1" sqref="A1"/></sheetView></sheetViews><sheetFormatPr defaultRowHeight="15" thickTop="1" thickBottom="1"/><cols><col min="2" max="3" width="12.5" phonetic="1"/></cols><sheetData><row r="1" thickTop="1" thickBot="1" ph="1"><c r="A1" s="1" t="s" ph="1"><v>0</v></c><c r="B1"><f bx="1">A1</f><v>1</v></c></row></sheetData>',
  ],
  [
    'empty rows of a group that are as high as all others',
    '<sheetViews><sheetView workbookViewId="0"><selection activeCell="A1" sqref="A1"/></sheetView></sheetViews><sheetFormatPr defaultRowHeight="13" customHeight="1" outlineLevelRow="1"/><sheetData><row r="2" ht="13" customHeight="1" outlineLevel="1"></row><row r="3" ht="13" customHeight="1" outlineLevel="1"></row></sheetData>',
  ],
])('keeps %s', (_name, sheet) => {
  // The order of attributes means nothing, and neither do the counts of lists.
  const plain = (text: string): string =>
    text.replace(/(<\w+)((?: [\w:]+="[^"]*")+)/g, (_tag, start: string, attributes: string) =>
      [
        start,
        ...attributes
          .match(/[\w:]+="[^"]*"/g)!
          .filter((pair) => !pair.startsWith('count='))
          .sort(),
      ].join(' '),
    );
  // Both sides go through `plain`, so elements, their order and their texts still have to agree.
  // The s="…" numbers agree, too, because the usual format gets place 0 and the others get theirs
  // in the order in which they are first added: these sheets name 1 before 2.
  expect(plain(savedPart(openXlsx({ sheet, styles, strings })))).toBe(plain(sheet));
});

// The first font has no earlier one to lean on, so `readStyles` gives it `Font.defaultName` and
// `Font.defaultSize`. The second says only that it is bold and takes name and size from the first.
it('takes what a font leaves out from the usual one', () => {
  // Fills and borders are left out altogether, so `resolve` finds nothing at place 0 and sets null
  // for them. The empty format takes font 0 in the same way.
  const bare = '<fonts><font/><font><b/></font></fonts><cellXfs><xf/><xf fontId="1"/></cellXfs>';
  const sheet = '<sheetData><row r="1"><c r="A1" s="1"><v>1</v></c></row></sheetData>';
  const workbook = openXlsx({ sheet, styles: bare });
  const font = workbook.getWorksheet(0)!.getCompiledStyle(0, 0)!.font!;
  expect([workbook.getDefaultFont(), workbook.getDefaultSize()]).toEqual(['Calibri', 11]);
  expect([font.getName(), font.getSize(), font.getBold()]).toEqual(['Calibri', 11, true]);
});

it('keeps how Japanese texts are read aloud, but for texts that were changed', () => {
  const reading = (text: string): string =>
    `<rPh eb="2" sb="0"><t>${text}</t></rPh><phoneticPr fontId="0" type="noConversion"/>`;
  const texts = [
    `<si><t>東京</t>${reading('トウキョウ')}</si>`,
    `<si><r><t>大</t></r><r><rPr><b/></rPr><t>阪</t></r>${reading('オオサカ')}</si>`,
    `<si><t>京都</t>${reading('キョウト')}</si>`,
  ];
  const sheet =
    '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="B1" t="s"><v>1</v></c><c r="C1" t="s"><v>2</v></c></row></sheetData>';
  // The texts are opened with fontId="7", a place that the two fonts of `styles` don't have, yet
  // below they are expected with fontId="0" again. The pattern ends in ` t` so that it meets the
  // attribute before type= and leaves sb="0" alone.
  const workbook = openXlsx({ sheet, styles, strings: texts.join('').replaceAll('"0" t', '"7" t') });
  // Row 0, column 2 is C1, which shows the third text.
  workbook.getWorksheet(0)!.getRange3(0, 2, 0, 2).setValue('奈良');
  const saved = savedPart(workbook, 'xl/sharedStrings.xml');
  // Puts eb before sb, as `reading` writes them, so that the order in which they are saved doesn't
  // matter.
  const attributes = (text: string): string => text.replace(/ (sb="0") (eb="2")/g, ' $2 $1');
  for (const text of texts.slice(0, 2)) expect(attributes(saved)).toContain(text);
  // The tag closes right after the new text: the reading of the old one would be wrong for it.
  expect(saved).toContain('<si><t>奈良</t></si>');
});

// Places count from 0 here and from 1 in the file. Column 2 of the file is place 1, and 5 to 16384
// are the places from 4 on. With zeroHeight="1" a row is hidden unless the file names it, so rows
// 1 and 2 show, row 3 is hidden by its own attribute, and 999 stands for all that follow.
it('shows what a file leaves out among the columns, and the rows that it names, where all others are hidden', () => {
  const cols =
    '<cols><col min="2" max="2" width="9" hidden="1"/><col min="5" max="16384" width="9" hidden="1"/></cols>';
  const rows =
    '<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="2"></row><row r="3" hidden="1"></row></sheetData>';
  const workbook = openXlsx({ sheet: `<sheetFormatPr defaultRowHeight="15" zeroHeight="1"/>${cols}${rows}` });
  const ws = workbook.getWorksheet(0)!;
  // Writes the place of what is shown and a dash for what is hidden, columns first, then rows.
  const hidden = (): string => {
    const [columns, lines] = [ws.getColHidden.bind(ws), ws.getRowHidden.bind(ws)].map((isHidden) =>
      [0, 1, 2, 3, 4, 5, 999].map((place) => (isHidden(place) ? '-' : place)).join(''),
    );
    return `${columns} ${lines}`;
  };
  expect(hidden()).toBe('0-23--- 01-----');
  // Column 3 lies in the gap between the two entries of `cols`. Without an entry it still needs a
  // width in the view, not the hiding of its neighbours.
  expect(new SheetMetrics(ws).columns.sizeOf(3)).toBeGreaterThan(0);
  const saved = savedPart(workbook).replaceAll(' hidden="1" width="9"', ' width="9" hidden="1"');
  // The empty row 2 has to be written as well. Without its entry, zeroHeight would hide it the
  // next time.
  expect([saved.includes(cols), saved.includes(rows)]).toEqual([true, true]);
  ws.insertColsBefore(4, 1);
  ws.insertRowsBefore(0, 1);
  // The new column takes place 4 and is shown, while the hidden ones begin at 5 now. The new row 0
  // is shown and pushes the two named rows to 1 and 2, so the hidden ones begin at 3.
  expect(hidden()).toBe('0-234-- 012----');
});

it('takes no columns that no sheet has', () => {
  const cols = '<cols><col min="90000" max="90001" width="9"/><col min="5" max="16384" width="9" hidden="1"/></cols>';
  // The first entry lies beyond column 16384 and leaves no trace. The second begins at column 5,
  // and the length of 4 covers just the places 0 to 3 before it, so a range that runs to the last
  // column doesn't fill the array with thousands of entries.
  expect(openXlsx({ sheet: `${cols}<sheetData/>` }).getWorksheet(0)!.aCols).toHaveLength(4);
});

// The shared formula is written once, for A2. One row further down, B1 becomes B2 while $B$1
// stays. C1 lists its runs in brackets, with a star at the bold one.
it('shows cells as their formats say, and formulas of a shared block from their own place', () => {
  const sheet =
    '<row r="1"><c r="A1" s="1"><v>0.5</v></c><c r="B1" s="2"><v>45000</v></c><c r="C1" t="s"><v>1</v></c></row><row r="2"><c r="A2"><f t="shared" ref="A2:A3" si="0">$B$1+B1</f><v>1</v></c></row><row r="3"><c r="A3"><f t="shared" si="0"/><v>2</v></c></row>';
  expect(dumpSheet(openXlsx({ sheet, styles, strings }).getWorksheet(0)!)).toEqual([
    'A1 0.500 bold on ffff00 0.000',
    'B1 3/15/2023 m/d/yyyy',
    'C1 two fonts [two ][fonts*]',
    'A2 1 =$B$1+B1',
    'A3 2 =$B$1+B2',
  ]);
});

// Nothing in the sheet describes B2 and B3, so what they show comes from the table alone. A2 has
// format 1, whose yellow covers the stripe: #16776960 is FFFF00 as a decimal number.
it('lays the style of a table below the formats of its cells', () => {
  const table =
    '<table id="1" name="T" displayName="T" ref="A1:B4"><tableColumns count="2"><tableColumn id="1" name="a"/><tableColumn id="2" name="b"/></tableColumns><tableStyleInfo name="TableStyleMedium9" showRowStripes="1"/></table>';
  const cells =
    '<row r="1"><c r="A1" t="str"><v>a</v></c><c r="B1" t="str"><v>b</v></c></row><row r="2"><c r="A2" s="1"><v>1</v></c></row>';
  const workbook = openXlsx({
    sheet: `<sheetData>${cells}</sheetData><tableParts count="1"><tablePart r:id="t"/></tableParts>`,
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: { 'xl/tables/table1.xml': table },
    styles,
  });
  const ws = workbook.getWorksheet(0)!;
  const look = (row: number, col: number): string => {
    const { font, fill } = ws.getCompiledStyle(row, col) ?? {};
    return `${font?.b ? 'bold ' : ''}${fill?.bg()?.getHash() ?? ''}`;
  };
  // Tints are kept in whole steps of 1/32767, so 0.6 comes back as 19660/32767. Comparing with a
  // bare 0.6 would fail.
  const stripe = (tint: number): string => `4~${Math.trunc(tint * 32_767) / 32_767}`;
  expect([look(0, 0), look(1, 0), look(1, 1), look(2, 1)]).toEqual([
    'bold 4~',
    'bold #16776960',
    stripe(0.6),
    stripe(0.8),
  ]);
  // Both names are found although their case differs. The range of the column begins at row 2,
  // below the header.
  expect(workbook.getTableByName('t')!.getTableRangeColumnByName('B')!.getName()).toBe('B2:B4');
  expect(savedPart(workbook, 'xl/tables/table1.xml')).toContain('<tableColumn name="b" id="2"/>');
});

// `putStyle` takes a flag that the file leaves out as true. The two that are false therefore have
// to be written, or the style would override fill and number format after the next opening.
it('a named style leaves the same alone after the file was opened again', () => {
  const workbook = openXlsx({ sheet: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>' });
  workbook.getWorksheet(0)!.getRange2('A1')!.setCellStyle('Total');
  const total = savedAndOpened(workbook).CellStyles.CustomStyles.find(({ Name }) => Name === 'Total');
  expect(total).toMatchObject({ ApplyFont: true, ApplyBorder: true, ApplyFill: false, ApplyNumberFormat: false });
});

// The file's Good has no builtinId, so it can be recognised by its name alone. It must be found
// before an offered style of the same name is added.
it('cells get the style that the workbook has under the name of an offered one, and no second one joins it', () => {
  const styles =
    '<fonts><font/><font><b/></font></fonts><fills><fill/></fills><borders><border/></borders><cellStyleXfs><xf/><xf fontId="1"/></cellStyleXfs><cellXfs><xf/></cellXfs><cellStyles><cellStyle name="Normal" xfId="0" builtinId="0"/><cellStyle name="Good" xfId="1"/></cellStyles>';
  const workbook = openXlsx({ sheet: '<sheetData/>', styles });
  const ws = workbook.getWorksheet(0)!;
  ws.getRange2('A1')!.setCellStyle('Good');
  // 1 is the place of the bold format in cellStyleXfs, by which cells name their style.
  expect(ws.getCell3(0, 0).getXfs()!.XfId).toBe(1);
  expect(savedPart(workbook, 'xl/styles.xml').match(/name="Good"/g)).toHaveLength(1);
});

it('names the columns that a table has in the settings of what fills it, and those that somebody removed', () => {
  const field = (id: number): string => `<queryTableField id="${id}" name="f${id}" tableColumnId="${id}"/>`;
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1" t="str"><v>a</v></c><c r="B1" t="str"><v>b</v></c></row></sheetData><tableParts><tablePart r:id="t"/></tableParts>',
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: {
      'xl/tables/table1.xml':
        '<table id="1" name="T" displayName="T" ref="A1:B3" tableType="queryTable"><tableColumns count="2"><tableColumn id="1" name="a" queryTableFieldId="1"/><tableColumn id="2" name="b" queryTableFieldId="2"/></tableColumns></table>',
      'xl/queryTables/q.xml': `<queryTable name="q"><queryTableRefresh nextId="3"><queryTableFields>${field(1)}${field(2)}</queryTableFields></queryTableRefresh></queryTable>`,
    },
    links: { 'xl/tables/table1.xml': [['q', 'queryTable', '../queryTables/q.xml']] },
  });
  // Saves the workbook anew at each call, so every expectation sees the changes made up to then.
  // The part gets a name of its own, whatever it was called in the file.
  const settings = (): string => savedPart(workbook, 'xl/queryTables/queryTable1.xml');
  expect(settings()).toContain(`${field(1)}${field(2)}</queryTableFields></queryTableRefresh>`);
  workbook.getWorksheet(0)!.removeCols(0, 0);
  // Removing column A takes away field 1 and leaves its name among the deleted fields. Field 2
  // keeps its id, by which the table column refers to it.
  expect(settings()).toContain(
    `${field(2)}</queryTableFields><queryTableDeletedFields><deletedField name="f1"/></queryTableDeletedFields>`,
  );
  workbook.getTableByName('T')!.addTableLastColumn();
  // The new field gets id 3, the one that nextId announced, and dataBound="0" because no data of
  // the query belongs to it.
  expect(settings()).toContain(
    `${field(2)}<queryTableField id="3" dataBound="0" tableColumnId="3"/></queryTableFields>`,
  );
  expect(savedPart(workbook, 'xl/tables/table1.xml')).toMatch(/queryTableFieldId="3" uniqueName="3" id="3"/);
});

it('keeps what a file says of an alignment besides, and of a formula of a table', () => {
  const table =
    '<table id="1" name="T" displayName="T" ref="A1:A3"><tableColumns count="1"><tableColumn id="1" name="a"><calculatedColumnFormula array="1">SUM(B1:B2)</calculatedColumnFormula></tableColumn></tableColumns></table>';
  const workbook = openXlsx({
    sheet:
      '<sheetData><row r="1"><c r="A1" s="1" t="str"><v>a</v></c></row></sheetData><tableParts><tablePart r:id="t"/></tableParts>',
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: { 'xl/tables/table1.xml': table },
    styles:
      '<cellXfs><xf/><xf applyAlignment="1"><alignment horizontal="distributed" justifyLastLine="1"/></xf></cellXfs>',
  });
  expect(savedPart(workbook, 'xl/tables/table1.xml')).toContain('<calculatedColumnFormula array="1">');
  workbook.getWorksheet(0)!.getRange2('A1')!.setWrap(true);
  // Wrapping makes a new alignment for the cell. What the file said besides, like justifyLastLine,
  // has to be carried over into it.
  expect(savedPart(workbook, 'xl/styles.xml')).toContain('justifyLastLine="1"');
});

it('keeps alignments and hidden sheets that nobody here tells apart, until somebody sets others', () => {
  const alignments = ['distributed', 'fill', 'justify'];
  const formats = alignments.map((word) => `<xf applyAlignment="1"><alignment horizontal="${word}"/></xf>`);
  const workbook = openXlsx({
    styles: `<fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/>${formats.join('')}</cellXfs>`,
    sheet: `<row r="1">${alignments.map((_, place) => `<c r="${'ABC'[place]}1" s="${place + 1}"/>`).join('')}</row>`,
  });
  // Collects the words in the order in which the formats are written, which is that of the cells
  // A1 to C1 that name them.
  const saved = (): string[] =>
    [...savedPart(workbook, 'xl/styles.xml').matchAll(/horizontal="(\w+)"/g)].map(([, word]) => word!);
  const data = workbook.getWorksheet(0)!;
  data.getRange2('A1')!.setWrap(true);
  // Wrapping touches the alignment of A1 but not its horizontal part, so the word from the file
  // still holds. Setting that part itself, as below, replaces the word in A1 and leaves B1 and C1
  // alone.
  expect(saved()).toEqual(alignments);
  data.getRange2('A1')!.setAlignHorizontal(align_Left);
  expect(saved()).toEqual(['left', 'fill', 'justify']);

  workbook.createWorksheet();
  // Sets the fields directly, since `setHidden` makes a sheet hidden in the usual way. The second
  // sheet stays visible.
  Object.assign(data, { bHidden: true, isVeryHidden: true });
  const again = reopen(workbook);
  expect(savedPart(again, 'xl/workbook.xml')).toContain('state="veryHidden"');
  // People can show it all the same.
  expect(sheetsApi.kwe_getHiddenWorksheets.call({ workbook: again } as never)).toMatchObject([{ index: 0 }]);
  // Showing the sheet drops the stronger kind of hiding, so that hiding it again gives the usual
  // state.
  for (const isHidden of [false, true]) again.getWorksheet(0)!.setHidden(isHidden);
  expect(savedPart(again, 'xl/workbook.xml')).toContain('state="hidden"');
});

it.each([
  ['rows', 'topLeftCell="A3"', 'ySplit="2"', { row: 4, col: 0 }],
  ['columns', 'topLeftCell="A9"', 'xSplit="2"', { row: 0, col: 2 }],
])(
  'knows which %s stand still on a sheet that was scrolled when somebody froze them',
  (_what, first, split, frozen) => {
    // The pane's own topLeftCell tells where the scrolled part begins, and has no say in what is
    // frozen.
    const pane = `<pane ${split} topLeftCell="C10" state="frozen"/>`;
    const sheet = `<sheetViews><sheetView ${first} workbookViewId="0">${pane}</sheetView></sheetViews><sheetData/>`;
    const workbook = openXlsx({ sheet });
    // A split counts from the first cell of the view. From A3, two rows are the places 2 and 3, so
    // row 4 is the first that scrolls. In the second case two columns from A give column 2, and
    // the row stays 0 because nothing splits the rows, although the view begins at A9.
    expect(workbook.getWorksheet(0)!.getFrozen()).toEqual(frozen);
    // On saving, the way back has to be taken: the split is 2 again, not 4, next to the same first
    // cell.
    const saved = savedPart(workbook, 'xl/worksheets/sheet1.xml');
    expect([saved.includes(`<sheetView ${first} `), saved.includes(` ${split}`)]).toEqual([true, true]);
  },
);

it('says no more of a view once it is shown as usual again', () => {
  const workbook = openXlsx({ sheet: '' });
  const ws = workbook.getWorksheet(0)!;
  const before = savedPart(workbook);
  // The first round sets both unusual values and must change the text. The second sets them back
  // and must give the very same text, without attributes that merely spell out what is usual.
  for (const isUsual of [false, true]) {
    ws.setDisplayGridlines(isUsual);
    ws.setRightToLeft(!isUsual);
    expect(savedPart(workbook) === before).toBe(isUsual);
  }
});

// `PartList` tells parts apart by identity, not by content. Equal fonts get one place only if the
// cache answers the same record for them, also when an earlier workbook brought it in.
it('has no format twice, whatever was open before', () => {
  const saved = (): string =>
    savedPart(openXlsx({ styles, strings, sheet: '<row r="1"><c r="A1" s="1"><v>1</v></c></row>' }), 'xl/styles.xml');
  const first = saved();
  expect(first.match(/<font>/g)).toHaveLength(2);
  expect(saved()).toBe(first);
});

// 166 belongs to A1 and 165 to the differential format, so both are taken. B1 gets 164, the first
// free number; C1 would get 165, skips it and 166, and ends at 167.
it('lets number formats keep their numbers, and gives new ones none that others have', () => {
  const dxfs = '<dxfs><dxf><numFmt numFmtId="165" formatCode="0&quot;x&quot;"/></dxf></dxfs>';
  const workbook = openXlsx({
    styles: `${styles.replaceAll('"164"', '"166"')}${dxfs}`,
    sheet: '<row r="1"><c r="A1" s="1"><v>1</v></c></row>',
  });
  for (const [cell, format] of [
    ['B1', '0.0000'],
    ['C1', '0.00000'],
  ] as const)
    workbook.getWorksheet(0)!.getRange2(cell)!.setNumFormat(format);
  const saved = savedPart(workbook, 'xl/styles.xml');
  const numbers = [...saved.matchAll(/<numFmt [^>]*numFmtId="(\d+)"/g)].map(([, number]) => Number(number));
  // The differential format comes last because its list stands after the number formats in the
  // saved part.
  expect(numbers).toEqual([166, 164, 167, 165]);
});

// The first format is added in the constructor of `StylesForWrite`, before that of any cell. If it
// took a new number instead of its former 165, it could collide with one from the file.
it('the format of most cells keeps its number, too, which no other one gets', () => {
  const formats = '<numFmt numFmtId="165" formatCode="0.0"/><numFmt numFmtId="164" formatCode="yyyy"/>';
  const workbook = openXlsx({
    styles: `<numFmts>${formats}</numFmts><cellXfs><xf numFmtId="165"/><xf numFmtId="164"/></cellXfs>`,
    sheet: '<row r="1"><c r="A1" s="1"><v>1</v></c></row>',
  });
  const saved = savedPart(workbook, 'xl/styles.xml');
  // Takes the number and the code out of each tag. Sorting puts the code first, as a quotation
  // mark sorts before digits, so the order of attributes doesn't matter.
  expect(saved.match(/<numFmt .*?>/g)?.map((one) => one.match(/\d\d\d|"[0y].*?"/g)?.sort())).toEqual([
    ['"0.0"', '165'],
    ['"yyyy"', '164'],
  ]);
});

it('refuses other bytes', () => {
  // Bytes that aren't a workbook are answered with false, not with an exception.
  expect(new BinaryFileReader().Read(new Uint8Array([1, 2, 3]), new Workbook())).toBe(false);
});

it('a sheet can be changed while it is written step by step, whether somebody goes on or not', () => {
  const { workbook, ws } = makeWorkbook({ 'A1:A4000': 'word', 'B1:B4000': 'next' });
  // Runs the writer up to its first pause and then drops it. It isn't done yet, so the insertion
  // below falls into the middle of the writing.
  expect(new BinaryFileWriter(workbook).steps().next().done).toBe(false);
  ws.insertColsBefore(0, 1);
  const texts = new Set<string>();
  ws.getWholeRange()._foreachNoEmpty((cell, _row, col) => void texts.add(`${col} ${cell.getValue()}`));
  // The set folds 8000 cells into two entries. A cell left in its old column, or moved twice,
  // would add a third.
  expect([...texts]).toEqual(['1 word', '2 next']);
});
