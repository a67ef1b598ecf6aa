/*
 * Puts a small handmade workbook into a chart, sets values and names through the chart, and
 * compares the parts of the workbook afterwards. Each test gives only the rows of the sheet; the
 * other parts are the same for all. The chart commands are imported just for their effects.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { ZipArchive } from '../../base/zip/ZipArchive.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { newChart } from '../presets/newChart.ts';
import './chartCommands.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Each target is a type and a path with "|" between them. Ids count from r0 in the order given, so
 * the sheet has to come first to match the `r:id` in the workbook.
 */
const relations = (...targets: string[]): string =>
  `<Relationships>${targets.map((one, index) => `<Relationship Id="r${index}" Type="x/${one.split('|')[0]}" Target="${one.split('|')[1]}"/>`).join('')}</Relationships>`;
const files = {
  '[Content_Types].xml': '<Types><Override PartName="/xl/calcChain.xml" ContentType="x"/></Types>',
  '_rels/.rels': relations('officeDocument|xl/workbook.xml'),
  'xl/workbook.xml':
    '<workbook><sheets><sheet name="Sheet1" sheetId="1" r:id="r0"/></sheets><definedNames><definedName name="Costs">Sheet1!$F$2:$F$5</definedName></definedNames></workbook>',
  'xl/_rels/workbook.xml.rels': relations('worksheet|sheet.xml', 'calcChain|calcChain.xml'),
  'xl/calcChain.xml': '<calcChain><c r="C3"/></calcChain>',
  'xl/_rels/sheet.xml.rels': relations('table|table.xml'),
  'xl/table.xml': '<table ref="A1:C5"><tableColumn name="a"/><tableColumn name="b"/><tableColumn name="c"/></table>',
};
/**
 * Row 2 is missing, so a value for C2 needs a new row between the others. C3 has a formula and a
 * style, and F1 is a neighbour that must stay.
 */
const rows =
  '<row r="1"><c r="C1" t="s"><v>0</v></c><c r="F1"><v>7</v></c></row><row r="3" ht="9"><c r="C3" s="4"><f>1+1</f><v>2</v></c></row>';

function chartWith(cells: string): CChartSpace {
  const file = new ZipArchive();
  const all = { ...files, 'xl/sheet.xml': `<worksheet><sheetData>${cells}</sheetData><drawing/></worksheet>` };
  for (const [name, text] of Object.entries(all)) file.addFile(name, new TextEncoder().encode(text));
  const space = newChart(Kind.barNormal, { x: 0, y: 0, width: 150, height: 90 })!;
  space.setXLSX(file.save());
  return space;
}
const partsOf = ({ XLSX }: CChartSpace): Record<string, string> => {
  const file = ZipArchive.open(XLSX!)!;
  return Object.fromEntries(file.files.map((name) => [name, new TextDecoder().decode(file.getFile(name)!)]));
};

test('values that are set stand in the workbook of the chart, beside all else that it holds', () => {
  const space = chartWith(rows);
  // The 1 is the second series, whose name is in C1 and whose values start at C2.
  const parts = edit(
    () => space.SetValuesToDataPoints([1.5, 20], 1) && space.SetSeriaName('A & "B"', 1),
    () => partsOf(space),
  );
  // C3 loses its formula but keeps its style, and its row keeps its height.
  expect(parts['xl/sheet.xml']).toBe(
    '<worksheet><sheetData><row r="1"><c r="C1" t="inlineStr"><is><t xml:space="preserve">A &amp; &quot;B&quot;</t></is></c><c r="F1"><v>7</v></c></row><row r="2"><c r="C2"><v>1.5</v></c></row><row r="3" ht="9"><c r="C3" s="4"><v>20</v></c></row></sheetData><drawing/></worksheet>',
  );
  expect(parts['xl/table.xml']).toContain('<tableColumn name="A &amp; &quot;B&quot;"/>');
  // Names and texts of the parts are joined, so neither the part itself nor a mention of it may be
  // left.
  expect(Object.entries(parts).flat().join()).not.toContain('calcChain');
});

test('cells that went by the formula of one that is set have their own', () => {
  // C2 holds the text of the shared formula and D9 only its number, so overwriting C2 alone would
  // leave D9 with nothing to go by.
  const space = chartWith(
    '<row r="2"><c r="C2"><f t="shared" ref="C2:C9" si="0">$A2&amp;"A2"*SUM(Other!B1:B$3)</f></c></row><row r="9"><c r="D9"><f t="shared" si="0"/></c></row>',
  );
  space.SetValuesToDataPoints([1], 1);
  // D9 is 7 rows and 1 column from C2: $A2 becomes $A9, B1 becomes C8 and B$3 becomes C$3, while
  // the quoted "A2" stays.
  expect(partsOf(space)['xl/sheet.xml']).toContain(
    '<row r="2"><c r="C2"><v>1</v></c></row><row r="9"><c r="D9"><f>$A9&amp;&quot;A2&quot;*SUM(Other!C8:C$3)</f></c></row>',
  );
});

test.each([
  ['a name', 'Sheet1!Costs', ''],
  ['hidden rows', 'Sheet1!$F$2:$F$6', '<row r="3" hidden="1"/>'],
])('values that a chart has by %s find their cells', (_name, formula, cells) => {
  // The name covers F2:F5, so two values go to F2 and F3. With row 3 hidden, the second goes to
  // F4.
  const space = chartWith(cells);
  space.getAllSeries()[1]!.getNumbers()!.numRef!.setF(formula);
  space.SetValuesToDataPoints([1, 2], 1);
  expect(partsOf(space)['xl/sheet.xml']).toMatch(cells ? /"F2"><v>1<.*"F4"><v>2</ : /"F2"><v>1<.*"F3"><v>2</);
});

test('a damaged workbook stays as it is', () => {
  const space = chartWith(rows);
  // A ZIP file has its directory at the end, so without the last 40 bytes it can't be opened.
  const before = space.XLSX!.slice(0, space.XLSX!.length - 40);
  space.setXLSX(before);
  // The chart still takes the values, though its workbook can't.
  expect(space.SetValuesToDataPoints([1], 1)).toBe(true);
  expect(space.XLSX === before).toBe(true);
});
