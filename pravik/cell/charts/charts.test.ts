/*
 * Builds charts over small workbooks made in memory, changes the cells or the chart, and compares
 * what the chart then shows with fixed texts. The usual path is that makeWorkbook gives a sheet,
 * seriesOfRange or seriesOfBlocks turns ranges into sources, createChart or newChart makes a chart
 * of these, and refreshChart or refreshCharts brings its caches up to the cells. Assertions mostly
 * read the caches, so a change of cells shows up after a refresh and not before. Later tests take
 * the path of a chart in another document: readChartData, GuestChart, edits of its sheet, then
 * writeChartData. The formula engine is shared by the tests, set up once before them and taken
 * away after the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { readChartData, unlinkChart, writeChartData } from '../../common/charts/commands/chartData.ts';
import { ChartDetails } from '../../common/charts/commands/chartDetails.ts';
import { changeChart, readChart } from '../../common/charts/commands/chartSettings.ts';
import { seriesInOrder, setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import type { CValAx } from '../../common/charts/model/axes.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { ERR_VAL_TYPE_CUST } from '../../common/charts/model/constants.ts';
import { CMinusPlus, CNumRef, CStrRef } from '../../common/charts/model/data.ts';
import { CChartData, CData, CFormula, CStringDimension } from '../../common/charts/model/extendedData.ts';
import { CErrBars } from '../../common/charts/model/formats.ts';
import type { CScatterSeries, SourceSeries } from '../../common/charts/model/series.ts';
import { textOfSource } from '../../common/charts/model/sourceTexts.ts';
import { canCreateChart, createChart } from '../../common/charts/presets/createChart.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { executeInR1C1Mode } from '../base/referenceStyle.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import { setDrawings } from '../drawings/sheetDrawings.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { cellsOfCharts } from './cellsOfCharts.ts';
import { type BlockName, blocksOf, seriesOfBlocks, turnedSeries, withBlock } from './chartBlocks.ts';
import { blockNamed, cellsNamed, cellsOf, formulaOf } from './chartCells.ts';
import { chartRange, isInColumns } from './chartRange.ts';
import { keepForeignData } from './foreignChart.ts';
import { GuestChart } from './GuestChart.ts';
import { showLinkedData } from './linkedChart.ts';
import { dropHiddenSeries, refreshChart, refreshCharts, replaceNames } from './refreshCharts.ts';
import { blockOf, regionAround, seriesOfRange } from './seriesOfRange.ts';

// The engine is state outside the single workbooks, so tests with formulas such as =B1*2 depend on
// this having run. Setting it to null at the end keeps it from outliving the tests.
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/** The formulas of each series: name, categories, values. */
const sources = (cells: Readonly<Record<string, string>>, type: number = Kind.barNormal): string[] => {
  const { ws } = makeWorkbook(cells);
  // The region grows from the first cell listed in the record, so the order of its keys counts.
  // With B1 first and A2 to C4 filled, the region still takes in column A, as the expected
  // categories A2:A4 show.
  const region = regionAround(ws, ws.getRange2(Object.keys(cells)[0]!)!.bbox);
  // Drops the sheet name and the dollar signs, so that Sheet1!$A$2:$A$4 reads A2:A4. A missing
  // name or missing categories become a dash, which keeps the three places of the text in order.
  return seriesOfRange(ws, region, type).map(({ TxCache, Cat, Val }) =>
    [TxCache, Cat, Val].map((source) => source?.Formula.replace(/^.*!/, '').replaceAll('$', '') ?? '–').join(' '),
  );
};

test('people name one block of cells, and nothing that only reckons with some', () => {
  const { ws } = makeWorkbook({ A1: '1' });
  // A leading equals sign, blanks around the text and a sheet name are accepted. Two areas, a sum
  // over cells, a cell plus one and an empty text all give null, since none of them is a single
  // block.
  const found = ['=$A$1:B2', ' Sheet1!C3 ', 'A1,B2', 'SUM(A1:B2)', 'ZZZZ1:B2', 'A1+1', ''].map(
    (text) => blockNamed(text, ws)?.range.getName() ?? null,
  );
  expect(found).toEqual(['A1:B2', 'C3', null, null, null, null, null]);
});

test.each([
  ['A1:A3 C1:C3', ['$C$1 $A$2:$A$3 $C$2:$C$3']],
  // The names of months above, and of some rows beside; the corner between them may be missing.
  ['A1 C1:E1 A3 C3:E3', ['$A$3 $C$1:$E$1 $C$3:$E$3']],
  ['C1:E1 A3 C3:E3', ['$A$3 $C$1:$E$1 $C$3:$E$3']],
  ['C1:E1 C3:E3', ['– $C$1:$E$1 $C$3:$E$3']],
  ['A1:A3 C2:E2', ['– – $C$2:$E$2']],
])('series of cells that stand apart leave out what is between them: %s', (selected, expected) => {
  // Column B and row 2 hold values of their own, so a series that took in the cells between the
  // selected ranges would show them in its formulas.
  const texts = { A1: 'x', B1: 'y', C1: 'Jan', D1: 'Feb', E1: 'Mar', A2: 'a', B2: '1', A3: 'b', B3: '3' };
  const { ws } = makeWorkbook({ ...texts, C2: '2', C3: '4', D2: '5', D3: '6', E2: '7', E3: '8' });
  const ranges = selected.split(' ').map((range) => ws.getRange2(range)!.bbox);
  // Ranges that line up are joined as a grid without its gaps: A1:A3 with C1:C3 gives the name C1,
  // categories A2:A3 and values C2:C3. A1:A3 with C2:E2 doesn't line up, and then just the range
  // given as the second argument becomes a series.
  const series = seriesOfRange(ws, blockOf(ranges, ranges.at(-1)!), Kind.barNormal);
  const shown = series.map(({ TxCache, Cat, Val }) =>
    [TxCache, Cat, Val].map((source) => source?.Formula.replace('Sheet1!', '') ?? '–').join(' '),
  );
  expect(shown).toEqual(expected);
});

// The shape decides the direction: two rows of three numbers give two series of three points.
// Prices are an exception, as two rows of four numbers still give four series, one for each
// column. Years without a title become a series of their own, while the title in A1 turns the same
// kind of numbers into categories. An empty cell at the end, as C4 in the first case, doesn't
// shorten its series.
test.each<[string, Readonly<Record<string, string>>, string[], number?]>([
  [
    'names above and beside',
    { B1: 'x', C1: 'y', A2: 'a', B2: '1', C2: '2', A3: 'b', B3: '3', C3: '4', A4: 'c', B4: '5' },
    ['B1 A2:A4 B2:B4', 'C1 A2:A4 C2:C4'],
  ],
  ['fewer series than points', { A1: '1', B1: '2', C1: '3', A2: '4', B2: '5', C2: '6' }, ['– – A1:C1', '– – A2:C2']],
  ['years are numbers, dates are names', { A1: '2020', A2: '2021', B1: '5', B2: '6' }, ['– – A1:A2', '– – B1:B2']],
  [
    'years that have a title are names, too',
    { A1: 'Year', B1: 'x', A2: '2020', B2: '1', A3: '2021', B3: '3', A4: '2022', B4: '5' },
    ['B1 A2:A4 B2:B4'],
  ],
  [
    'the first numbers of a scatter chart tell places',
    { A1: 'x', B1: 'y', A2: '1', B2: '2', A3: '3', B3: '4', A4: '5', B4: '6' },
    ['B1 A2:A4 B2:B4'],
    Kind.scatter,
  ],
  [
    'four lines are prices',
    { A1: '1', B1: '2', C1: '3', D1: '4', A2: '5', B2: '6', C2: '7', D2: '8' },
    ['– – A1:A2', '– – B1:B2', '– – C1:C2', '– – D1:D2'],
    Kind.stock,
  ],
])('series of cells: %s', (_name, cells, expected, type) => expect(sources(cells, type)).toEqual(expected));

test('a chart follows its cells, and stays what people made of it when its kind changes', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '=B1*2' });
  // Creating the chart also fills its caches, so the first assertion holds without a refresh.
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
  // Reads the caches of the first series and not the cells, so it tells whether a refresh has
  // really written something.
  const shown = (): string => {
    const [series] = chart.getAllSeries();
    return `${series!.getCategories()!.getValues().join(' ')}: ${series!.getValLit()!.getValues().join(' ')}`;
  };
  expect(shown()).toBe('Jan Feb: 1 2');
  // The result tells whether anything differed, and here the caches already match the cells.
  expect(refreshChart(chart, ws)).toBe(false);
  // B2 is twice B1, so one changed cell must move two points: 4 gives 4 and 8.
  ws.getRange2('B1')!._foreach((cell) => cell.setValue('4'));
  expect([refreshChart(chart, ws), shown()]).toEqual([true, 'Jan Feb: 4 8']);
  // Other programs show the axis as the whole series, not as its points.
  const format = (): string | null => chart.getAllSeries()[0]!.getValLit()!.formatCode;
  expect(format()).toBe('General');
  ws.getRange2('B1:B2')!.setNumFormat('0.0%');
  // The numbers are the same as before. A new number format alone must count as a change.
  expect(refreshChart(chart, ws)).toBe(true);
  ws.getRange2('B1')!._foreach((cell) => cell.setValue('0.5'));
  refreshChart(chart, ws);
  // Values come out as their format shows them: 0.5 reads 50.0%, and B2, which is then 1, reads
  // 100.0%.
  expect([format(), shown()]).toEqual(['0.0%', 'Jan Feb: 50.0% 100.0%']);
  // Puts back the plain format and the 4, since the loop below compares with the text for 4 and 8.
  ws.getRange2('B1:B2')!.setNumFormat('General');
  ws.getRange2('B1')!._foreach((cell) => cell.setValue('4'));
  refreshChart(chart, ws);
  changeChart(chart, { title: 'Sales', legend: 0, hasLabels: true });
  // One chart goes through the kinds in turn and isn't made anew. What is lost in a change to one
  // kind would therefore be missing in those that follow, and the failing assertion names the
  // kind.
  for (const type of Object.values(Kind).filter(canCreateChart)) {
    changeChart(chart, { type });
    expect([type, shown()]).toEqual([type, 'Jan Feb: 4 8']);
    expect(readChart(chart)).toMatchObject({ title: 'Sales', legend: 0 });
  }
});

test('a chart leaves out what is not available, while other errors and texts count as nothing', () => {
  const { ws } = makeWorkbook({ A1: '4', A2: '=NA()', A3: '=1/0', A4: 'x', A5: '5' });
  const values = { ws, range: ws.getRange2('A1:A5')!.bbox };
  // NA() gives null, which is a gap, whereas the division by zero and the text x give 0. The list
  // keeps its length of five, so later points don't move up.
  expect(cellsOf([values], true).map((cell) => cell?.val ?? null)).toEqual([4, null, 0, 0, 5]);
});

test('several columns of texts name the points of a new chart in levels', () => {
  const { ws } = makeWorkbook({
    A1: 'Region',
    B1: 'Item',
    C1: 'Sum',
    A2: 'East',
    B2: 'Tea',
    C2: '3',
    B3: 'Milk',
    C3: '5',
  });
  const { bbox } = ws.getRange2('A1:C3')!;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, bbox, Kind.barNormal), true)!;
  // Columns A and B hold texts and become names, which leaves C as the sole series.
  const [sum, ...others] = chart.getAllSeries();
  const levels = sum!.getCategories()!.getLevels()!;
  expect([levels.f, others.length]).toEqual(['Sheet1!$A$2:$B$3', 0]);
  // The level next to the values comes first, so Tea and Milk precede East. A3 is empty and lies
  // at the end, so the outer level lists one value and no blank after it.
  expect(levels.multiLvlStrCache!.lvl.map((level) => level.getValues())).toEqual([['Tea', 'Milk'], ['East']]);
  // The last argument says whether series run down columns. With false, rows 2 and 3 are the
  // series, and their names take both text columns: A2:B2 and A3:B3.
  const turned = seriesOfRange(ws, bbox, Kind.barNormal, false);
  expect(turned.map(({ TxCache }) => TxCache?.Formula)).toEqual(['Sheet1!$A$2:$B$2', 'Sheet1!$A$3:$B$3']);
});

test('a chart of cells that stand apart names these, and turns without what is between them', () => {
  // The cells with 7 lie in column B and row 3, between the chosen ranges. They must not turn up
  // in a formula.
  const { ws } = makeWorkbook({ A1: 'x', B1: '7', C1: 'Jan', D1: 'Feb', A2: 'a', B2: '7', C2: '1', D2: '2', B3: '7' });
  for (const [cell, text] of Object.entries({ A4: 'b', C4: '3', D4: '4' })) ws.getRange2(cell)!.setValue(text);
  const ranges = ['A1:A2', 'C1:D2', 'A4', 'C4:D4'].map((range) => ws.getRange2(range)!.bbox);
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ranges, Kind.barNormal), true)!;
  // The list of blocks is written as text and read back below. Both ways must agree, down to the
  // order of the ranges, or a chart would come back with other cells than it had.
  const named = chartRange(chart, ws).map(formulaOf).join(',');
  expect(named).toBe('Sheet1!$A$1:$A$2,Sheet1!$C$1:$D$2,Sheet1!$A$4,Sheet1!$C$4:$D$4');
  const cells = cellsNamed(named, ws).map(({ range }) => range);
  expect(cells).toEqual(ranges);
  // Asks for the direction that the chart doesn't have. The expected series are the columns C and
  // D, so the chart was made with rows 2 and 4 as its series. Cells of one source that stand apart
  // are joined in brackets: A2 and A4 without A3.
  const turned = seriesOfRange(ws, cells, Kind.barNormal, !isInColumns(chart, ws));
  expect(turned.map(({ TxCache, Cat, Val }) => [TxCache, Cat, Val].map((source) => source?.Formula))).toEqual(
    ['C', 'D'].map((column) => [
      `Sheet1!$${column}$1`,
      '(Sheet1!$A$2,Sheet1!$A$4)',
      `(Sheet1!$${column}$2,Sheet1!$${column}$4)`,
    ]),
  );
});

test('points stand where the numbers of their cells say, though a file calls these texts', () => {
  const { ws } = makeWorkbook({ A1: '10', A2: 'n/a', B1: '1', B2: '5' });
  const chart = createChart(Kind.scatter, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.scatter), true)!;
  const source = chart.getAllSeries()[0]!.getCategories()!;
  // Swaps the reference to numbers for one to texts with the same formula, which is the state a
  // file can leave. The numbers are set to null first, so the source doesn't hold both kinds.
  const reference = new CStrRef();
  reference.setF(source.getFormula());
  source.setNumRef(null);
  source.setStrRef(reference);
  refreshChart(chart, ws);
  // One cell still holds n/a, so the refresh must leave the source as texts.
  expect(source.getNumbers()).toBeNull();
  ws.getRange2('A2')!._foreach((cell) => cell.setValue('70'));
  // The order within the array matters: the first refresh turns the texts into numbers, then the
  // values are read, and the second refresh finds nothing left to do. Were the kind switched back
  // and forth, the last entry would be true.
  expect([refreshChart(chart, ws), source.getNumbers()?.getValues(), refreshChart(chart, ws)]).toEqual([
    true,
    ['10', '70'],
    false,
  ]);
});

test('names stay names where a file calls them numbers, also in copies', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '5' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
  const [series] = chart.getAllSeries();
  const source = series!.getCategories()!;
  // The new reference has a formula but no cache yet, so the names can be shown only after the
  // refresh has read the cells.
  const reference = new CNumRef();
  reference.setF(source.getFormula());
  source.setStrRef(null);
  source.setNumRef(reference);
  const shown = (): string => source.getValues().join(' ');
  // The cells hold texts, so the names must appear although the reference is one for numbers. The
  // second refresh gives false, so reading names this way settles and doesn't report a change each
  // time.
  expect([refreshChart(chart, ws), shown(), refreshChart(chart, ws)]).toEqual([true, 'Jan Feb', false]);
  // The duplicate isn't refreshed, so it has to take the names over from the chart that it was
  // copied from.
  expect((chart.createDuplicate() as CChartSpace).getAllSeries()[0]!.getCategories()!.getValues()).toEqual([
    'Jan',
    'Feb',
  ]);
  // Once the cells hold numbers, the same source must give them as numbers: the point's value is
  // 7, next to the shown text 7.
  ws.getRange2('A1:A2')!._foreach((cell) => cell.setValue('7'));
  expect([refreshChart(chart, ws), shown(), source.getNumbers()?.getPtByIndex(0)?.val]).toEqual([true, '7 7', 7]);
});

test('a chart from elsewhere follows the cells that it names where they hold what it shows, else it keeps that', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '5' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
  const [series] = chart.getAllSeries();
  const shown = (): (string | undefined)[] => [
    series!.getNumbers()?.getFormula(),
    series!.getValLit()?.getValues().join(' '),
    series!.getCategories()?.getValues().join(' '),
  ];
  const before = shown();
  // The cells still hold what the caches show, so the formulas stay and the chart goes on
  // following its cells.
  keepForeignData(chart, ws);
  expect(shown()).toEqual(before);
  // No refresh comes between this change and the check, so the cache holds 1 while the cell holds
  // 9.
  ws.getRange2('B1')!.setValue('9');
  keepForeignData(chart, ws);
  // The values have lost their formula by now. The refresh must leave 1 and 5 alone instead of
  // fetching the 9 or emptying the series. The categories keep their names.
  refreshChart(chart, ws);
  expect(shown()).toEqual(['', '1 5', 'Jan Feb']);
});

// The three cases write the name with the sheet before it, with [0] and with the book's name in
// quotes. COUNTA finds three filled cells in column A, so both reckoned names come to A1:A3, while
// the first is fixed at A1:A2.
test.each([
  ['own', 'Prices!$A$1:$A$2', 'Prices!own', '1 2'],
  ['filled', 'OFFSET(Prices!$A$1,0,0,COUNTA(Prices!$A:$A),1)', '[0]!filled', '1 2 3'],
  ['upToLast', 'Prices!$A$1:INDEX(Prices!$A:$A,COUNTA(Prices!$A:$A))', "'My book.xlsx'!upToLast", '1 2 3'],
])('a chart shows the cells that a name comes to: %s', (name, cells, formula, expected) => {
  const { workbook, ws } = makeWorkbook();
  const prices = workbook.createWorksheet(null, 'Prices');
  for (const [row, text] of ['1', '2', '3'].entries()) prices._getCell(row, 0, (cell) => cell.setValue(text));
  // Only the name own is tied to a sheet, by the number given here. The other two get null and
  // hold for the whole workbook.
  workbook.dependencyFormulas.addDefNameOpen(name, cells, name === 'own' ? 1 : null, null, 0);
  // The chart starts with the single cell A1. Its formula is then replaced by the name, so values
  // beyond the first can come only through that name.
  const chart = createChart(Kind.barNormal, seriesOfRange(prices, new Range(0, 0, 0, 0), Kind.barNormal), true)!;
  const [series] = chart.getAllSeries();
  series!.getNumbers()!.numRef!.setF(formula);
  refreshChart(chart, ws);
  expect(series!.getValLit()!.getValues().join(' ')).toBe(expected);
  // The name gives way to the cells that it comes to at this moment, so the formula no longer
  // depends on it.
  replaceNames(chart, ws);
  // Cells hold the number of their own row, so the last digit of the expected values is also the
  // last row: 1 2 3 ends in row 3.
  expect(series!.getNumbers()!.getFormula()).toBe(`Prices!$A$1:$A$${expected.at(-1)}`);
});

/** A chart of the newer kind, which names its cells in its own way. */
function newerChart(...formulas: string[]): CChartSpace {
  // Puts the formulas as separate dimensions into one block of data. They carry no cached values,
  // so whoever wants the cells has to go by the formula text.
  const [chart, data, block] = [new CChartSpace(), new CChartData(), new CData()];
  for (const formula of formulas) {
    const [dimension, cells] = [new CStringDimension(), new CFormula()];
    cells.setContent(formula);
    dimension.setF(cells);
    block.addDimension(dimension);
  }
  data.addData(block);
  chart.setChartData(data);
  return chart;
}

test.each([false, true])(
  'a copied chart takes along the cells that it shows, as values, and nothing else',
  (isNewer) => {
    // B2 needs C2, which the chart doesn't name. The copy must therefore hold 8 as a plain value
    // and have neither C2 nor D9.
    const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '=C2*2', C2: '4', D9: 'more' });
    ws.getRange2('B1:B2')!.setNumFormat('0.00');
    ws.setColWidth(20, 1, 1);
    // One formula of the newer chart starts with an equals sign and the other doesn't, and both
    // must be understood.
    const chart = isNewer
      ? newerChart(`${ws.getName()}!$A$1:$A$2`, `=${ws.getName()}!$B$1:$B$2`)
      : createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
    const copy = new Workbook();
    // What cellsOfCharts gives has the form of a whole workbook, so it can be read into an empty
    // one and compared cell by cell.
    new BinaryFileReader().Read(cellsOfCharts([chart], ws)!, copy);
    expect([copy.getWorksheet(0)!.getName(), ...dumpSheet(copy.getWorksheet(0)!)]).toEqual([
      ws.getName(),
      // Else large numbers would be "#" signs.
      ...['col 1: 20', 'A1 Jan', 'B1 1.00 0.00', 'A2 Feb', 'B2 8.00 0.00'],
    ]);
  },
);

test('a chart shows the cells to which its frames are dragged, and its names go along', () => {
  const { ws } = makeWorkbook({
    B1: 'x',
    C1: 'y',
    A2: 'a',
    B2: '1',
    C2: '2',
    A3: 'b',
    B3: '3',
    C3: '4',
    A4: 'c',
    D4: '5',
  });
  const range = (text: string): Range => ws.getRange2(text)!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, range('A1:C3'), Kind.barNormal), true)!;
  // Moves one frame and reports where the three then are. The calls build on each other, so their
  // order in the list below counts.
  const after = (name: BlockName, to: string): string => {
    setChartSeries(chart, seriesOfBlocks(withBlock(blocksOf(chart, ws)!, name, range(to))));
    const { values, names, categories } = blocksOf(chart, ws)!;
    return [values, names, categories].map((block) => block!.getName()).join(' ');
  };
  // Dragging the values to B2:D4 widens the names to B1:D1 and lengthens the categories to A2:A4.
  // Dragging the names to C1:D1 narrows the values to C2:D4, and categories at A3:A4 cut them to
  // C3:D4. Columns C and D remain, hence two series.
  expect([
    after('values', 'B2:D4'),
    after('names', 'C1:D1'),
    after('categories', 'A3:A4'),
    chart.getAllSeries().length,
  ]).toEqual(['B2:D4 B1:D1 A2:A4', 'C2:D4 C1:D1 A2:A4', 'C3:D4 C1:D1 A3:A4', 2]);
});

test.each([
  ['several series', 'B2:C3', ['x 101,102 1,3', 'y 101,102 2,4'], ['101 x,y 1,2', '102 x,y 3,4']],
  ['one point', 'B2:C2', ['x 101 1', 'y 101 2'], ['101 x,y 1,2']],
  ['one series', 'B2:B3', ['x 101,102 1,3'], ['101 x 1', '102 x 3']],
])('a chart of %s is turned and turned back, with numbers that are names', (_name, cells, before, after) => {
  const { ws } = makeWorkbook({ A1: 'ID', B1: 'x', C1: 'y', A2: '101', B2: '1', C2: '2', A3: '102', B3: '3', C3: '4' });
  const values = ws.getRange2(cells)!.bbox;
  // The names lie in the first row above the values and the categories in the first column beside
  // them. For B2:C2 this gives B1:C1 and A2. They are stated by hand because 101 and 102 are
  // numbers and could as well be read as values.
  const names = new Range(values.c1, 0, values.c2, 0);
  const categories = new Range(0, values.r1, 0, values.r2);
  const series = seriesOfBlocks({ ws, values, names, categories, isDown: true, arePlaces: false });
  const chart = createChart(Kind.barNormal, series, true)!;
  const shown = (): string[] =>
    seriesInOrder(chart).map((one) =>
      [one.getSeriesName(), one.getCategories()!.getValues(), one.getValLit()!.getValues()].join(' '),
    );
  expect([shown(), isInColumns(chart, ws)]).toEqual([before, true]);
  // Turning twice has to lead back to the start. In the cases with one row or one column of values
  // the shape alone doesn't tell the direction, yet isInColumns must answer rightly both times.
  for (const [now, isDown] of [
    [after, false],
    [before, true],
  ] as const) {
    setChartSeries(chart, turnedSeries(chart, ws)!);
    expect([shown(), isInColumns(chart, ws)]).toEqual([now, isDown]);
  }
});

test('names of several levels stay so when the cells of their chart are dragged', () => {
  const { ws } = makeWorkbook({ A1: 'Region', B1: 'Item', C1: 'Sum', A2: 'East', B2: 'Tea', C2: '3' });
  for (const [cell, text] of Object.entries({ B3: 'Milk', C3: '5', A4: 'West', B4: 'Tea', C4: '7' }))
    ws.getRange2(cell)!.setValue(text);
  const range = (text: string): Range => ws.getRange2(text)!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, range('A1:C3'), Kind.barNormal), true)!;
  // Moving the end of the values from row 3 to row 4 takes the categories along from A2:B3 to
  // A2:B4, with both of their columns.
  setChartSeries(chart, seriesOfBlocks(withBlock(blocksOf(chart, ws)!, 'values', range('C2:C4'))));
  const levels = chart.getAllSeries()[0]!.getCategories()!.getLevels()!.multiLvlStrCache!.lvl;
  // A3 is empty but lies between two filled cells, so its place stays: East, a blank, West.
  // Without the blank, West would name the second point.
  expect(levels.map((level) => level.getValues().join())).toEqual(['Tea,Milk,Tea', 'East,,West']);
});

test('series are added, told what they show, moved and removed by hand', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '2', C1: '3', C2: '4', D1: 'East' });
  const range = ws.getRange2('A1:B2')!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, range, Kind.barNormal), true)!;
  // The chart is in no drawing, and the formulas typed below name no sheet, so it is told here
  // which sheet they refer to.
  chart.worksheet = ws;
  const shown = (): string[] =>
    seriesInOrder(chart).map((one) => `${one.getSeriesName()} ${one.getValLit()!.getValues().join(' ')}`);
  const details = new ChartDetails(chart);
  // The details hold the edits until applyTo writes them to the chart. Formulas start with an
  // equals sign, while FY25 and the list 5, 6 are taken as they are typed.
  details.addSeries().texts = { name: '=Sheet1!$D$1', values: '=C1:C2', categories: '=A1:A2', errors: '' };
  details.addSeries().texts = { name: 'FY25', values: '5, 6', categories: '', errors: '' };
  // This series gets no texts. Four series are in the details when they are applied, but three are
  // expected in the chart, so one without values is left out.
  details.addSeries();
  details.series.reverse();
  details.applyTo(chart);
  expect(shown()).toEqual(['FY25 5 6', 'East 3 4', 'Series 1 1 2']);
  const less = new ChartDetails(chart);
  // Texts read back from the chart are complete: what was typed as =C1:C2 now has its sheet and
  // dollar signs. The index 1 is the place after the reversal.
  expect(less.series[1]!.texts).toEqual({
    name: '=Sheet1!$D$1',
    values: '=Sheet1!$C$1:$C$2',
    categories: '=Sheet1!$A$1:$A$2',
    errors: '',
  });
  less.series.splice(0, 1);
  less.applyTo(chart);
  expect(shown()).toEqual(['East 3 4', 'Series 1 1 2']);
  // In this mode formulas are both shown and read by row and column numbers, so reading and
  // applying must happen inside the same call. R1C2:R2C2 is B1:B2, which gives the values 1 and 2.
  executeInR1C1Mode(true, () => {
    const numbered = new ChartDetails(chart);
    const texts = numbered.series[0]!.texts!;
    expect(texts.values).toBe('=Sheet1!R1C3:R2C3');
    numbered.series[0]!.texts = { ...texts, values: '=Sheet1!R1C2:R2C2' };
    numbered.applyTo(chart);
  });
  expect(shown()).toEqual(['East 1 2', 'Series 1 1 2']);
  // Read outside that mode, the same source has its usual form, so the mode affects the texts and
  // not what is stored.
  expect(new ChartDetails(chart).series[0]!.texts?.values).toBe('=Sheet1!$B$1:$B$2');
});

test.each([
  [Kind.scatter, 'A1:A2 B1:B2'],
  [Kind.bubble, 'A1:A2 B1:B2'],
  [Kind.lineNormal, 'B1:B2 B1:B2'],
])('series of points have places of their own along the axis (%i)', (type, expected) => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', B1: '3', B2: '4', C1: '5', C2: '6' });
  const chart = createChart(type, seriesOfRange(ws, ws.getRange2('A1:C2')!.bbox, type), true)!;
  chart.worksheet = ws;
  const details = new ChartDetails(chart);
  details.addSeries().texts = { name: '', values: '=C1:C2', categories: '=A1:A2', errors: '' };
  // Gives the series the same categories first, so that the single change to the last one shows
  // whether the others follow.
  for (const one of details.series) details.setCategories(one, '=A1:A2');
  details.setCategories(details.series.at(-1)!, '=B1:B2');
  details.applyTo(chart);
  const { series } = new ChartDetails(chart);
  // Compares the first series with the last. In scatter and bubble charts the first keeps A1:A2,
  // while a line chart has one set of categories, so that B1:B2 reaches its first series too.
  const places = [series[0]!, series.at(-1)!].map(({ texts }) => texts!.categories.replace(/=Sheet1!|\$/g, ''));
  expect(places.join(' ')).toBe(expected);
});

test('error bars reach as far as cells say', () => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', B1: '0.25', B2: '0.5' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:A2')!.bbox, Kind.barNormal), true)!;
  chart.worksheet = ws;
  const details = new ChartDetails(chart);
  const [series] = details.series;
  // The kind of error bar and the formula are set together. The other texts are copied, because
  // replacing them would drop the values of the series.
  Object.assign(series!, { errorBars: ERR_VAL_TYPE_CUST, texts: { ...series!.texts!, errors: '=B1:B2' } });
  details.applyTo(chart);
  const { plus, minus } = chart.getAllSeries()[0]!.errBars[0]!;
  // One formula feeds both directions. Index 1 is the second point, which takes 0.5 from B2.
  expect([plus, minus].map((one) => one!.getLit()!.getPtByIndex(1)!.val)).toEqual([0.5, 0.5]);
  expect(new ChartDetails(chart).series[0]!.texts!.errors).toBe('=Sheet1!$B$1:$B$2');
});

const { DataRangeError, ErrorInFormula, InvalidReference, No, NoSingleRowCol, NoValues } = c_oKweError.ID;
test('what a series can’t show is refused, and nothing changes', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '2' });
  const range = ws.getRange2('A1:B2')!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, range, Kind.barNormal), true)!;
  chart.worksheet = ws;
  const [series] = chart.getAllSeries();
  const shown = (): unknown => [series!.getSeriesName(), series!.getCatName(1), series!.getValLit()!.getValues()];
  const before = shown();
  const texts = ['', 'nonsense', 'Missing!A1', '=A1:B2', '=1+'];
  // No is the code for success. The fourth text, a block of two columns, is accepted and really
  // becomes the values, which is why they are set back to B1:B2 right after.
  expect(texts.map((text) => series!.kwe_setValues(text))).toEqual([
    NoValues,
    DataRangeError,
    InvalidReference,
    No,
    DataRangeError,
  ]);
  series!.kwe_setValues('=B1:B2');
  // The same texts fare differently as a name: nonsense and Missing!A1 have no equals sign and
  // pass, a block of two rows and two columns is refused, and =1+ is an unfinished formula.
  expect(texts.map((text) => series!.kwe_IsValidName(text))).toEqual([
    DataRangeError,
    No,
    No,
    NoSingleRowCol,
    ErrorInFormula,
  ]);
  // Cells that hold nothing name no points.
  expect(['A1,A2', 'Q1,Q2'].map((text) => series!.kwe_IsValidXValues(text))).toEqual([No, DataRangeError]);
  // The checks only answer and change nothing, and the refused values have left no trace.
  expect(shown()).toEqual(before);
  expect(chart.SetCatFormula('=A1:B2')).toBe(true);
  expect(textOfSource(series!.getCategories())).toBe('=Sheet1!$A$1:$B$2');
  ws.getRange2('B2')!._foreach((cell) => cell.setValue('7'));
  expect(refreshChart(chart, ws)).toBe(true);
  // Two columns become two levels, with column B, the right one, first. Its numbers serve as names
  // here, and the 7 that was typed afterwards shows that the levels follow their cells.
  expect(series!.getCategories()!.multiLvlStrRef!.multiLvlStrCache!.lvl.map((one) => one.getValues())).toEqual([
    ['1', '7'],
    ['Jan', 'Feb'],
  ]);
});

test('a chart of a text shows what the workbook holds that it is linked to, until the link goes', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '2' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
  const [series] = chart.getAllSeries();
  const [names, values] = [series!.getCategories()!.strRef!, series!.getNumbers()!.numRef!];
  // Puts a file name before both formulas, so that they point into another workbook and no longer
  // at this sheet.
  for (const one of [names, values]) one.setF(`[Sales.xlsx]${one.f!.replaceAll("'", '')}`);
  // The chart still shows 2 for this cell. The bytes are written after the change, so the 7 can
  // reach the chart only through them.
  ws.getRange2('B2')!._foreach((cell) => cell.setValue('7'));
  const binary = new BinaryFileWriter(workbook).Write();
  expect(showLinkedData([chart], binary)).toBe(true);
  expect(series!.getValLit()!.getValues()).toEqual(['1', '7']);
  // There are three answers: true when something changed, null when the chart already shows the
  // data, and false when the bytes can't be used, as with nine zeros.
  expect([showLinkedData([chart], binary), showLinkedData([chart], new Uint8Array(9))]).toEqual([null, false]);
  // A linked chart gives no data of its own to edit. Once the link is removed, the formulas lose
  // the file name and the data can be read.
  expect(readChartData(chart)).toBe(null);
  unlinkChart(chart);
  expect(readChartData(chart)!.series[0]!.values).toBe('Sheet1!$B$1:$B$2');
});

test('a chart whose cells move stays the same drawing, which names them where they are', () => {
  const { ws, history } = makeWorkbook({ A1: '1', A2: '2', A3: '3' });
  const drawing = new DrawingBase(ws);
  const series = seriesOfRange(ws, ws.getRange2('A1:A3')!.bbox, Kind.lineNormal);
  const chart = newChart(Kind.lineNormal, { x: 10, y: 10, width: 100, height: 60 }, series)!;
  drawing.graphicObject = chart;
  drawing.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [drawing]);
  // Runs the steps, with a new history point before each, so that one undo takes back one
  // insertion. The result is false when the drawing holds another chart object, so each formula
  // compared below also proves that the chart is the same.
  const shown = (...steps: (() => unknown)[]): unknown => {
    for (const step of steps) {
      history.Create_NewPoint();
      step();
    }
    return ws.Drawings[0]!.graphicObject === chart && chart.getAllSeries()[0]!.getNumbers()!.numRef!.f;
  };
  const [undo, redo] = [() => history.Undo(), () => history.Redo()];
  // Two rows at the top move A1:A3 to A3:A5, and a row inserted inside stretches that to A3:A6.
  // Two undos lead back to A1:A3, two redos to A3:A6 and one more undo to A3:A5.
  expect([
    shown(() => ws.insertRowsBefore(0, 2)),
    shown(() => ws.insertRowsBefore(4, 1)),
    shown(undo, undo),
    shown(redo, redo),
    shown(undo),
  ]).toEqual([3, 3, 1, 3, 3].map((row, at) => `Sheet1!$A$${row}:$A$${[5, 6, 3, 6, 5][at]}`));
});

test('a chart forgets a number in the last column of a sheet whose typing is taken back', () => {
  const { ws, history } = makeWorkbook({ A1: '1', B1: '2', C1: '4' });
  const drawing = new DrawingBase(ws);
  const series = seriesOfRange(ws, ws.getRange2('A1:C1')!.bbox, Kind.lineNormal);
  const chart = newChart(Kind.lineNormal, { x: 10, y: 10, width: 100, height: 60 }, series)!;
  drawing.graphicObject = chart;
  drawing.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [drawing]);
  const shown = (): string => {
    refreshCharts(ws);
    return chart.getAllSeries()[0]!.getValLit()!.getValues().join(' ');
  };
  // Empties the cell before the new history point is made, so the undo below takes back the typing
  // and not this.
  ws.getRange2('C1')!.cleanText();
  const before = shown();
  history.Create_NewPoint();
  ws.getRange2('C1')!.setValue('3');
  expect(shown()).toBe('1 2 3');
  history.Undo();
  // Compares with what was shown before the typing, so the test doesn't depend on how an empty
  // last cell is shown.
  expect(shown()).toBe(before);
});

test('a chart whose sheet of data is removed goes on to show what it did', () => {
  const { workbook, ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '5' });
  const other = workbook.createWorksheet(1, 'Other');
  const drawing = new DrawingBase(other);
  const series = seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal);
  drawing.graphicObject = newChart(Kind.barNormal, { x: 10, y: 10, width: 100, height: 60 }, series)!;
  drawing.takeFrame(new SheetMetrics(other));
  setDrawings(other, [drawing]);
  ws.getRange2('B1')!.setValue('9');
  // Brings the 9 into the cache while the sheet still exists. After the removal there are no cells
  // left to read it from.
  refreshCharts(ws);
  workbook.removeWorksheet(0);
  const [{ graphicObject } = { graphicObject: null }] = other.Drawings;
  const [left] = (graphicObject as CChartSpace).getAllSeries();
  // The formula turns into an error, but the cache must stay, or the chart would be empty.
  expect([left!.getNumbers()!.getFormula(), left!.getValLit()!.getValues().join(' ')]).toEqual(['#REF!', '9 5']);
});

test('charts follow cells of other sheets; what is hidden isn’t drawn', () => {
  const { workbook, ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3' });
  const other = workbook.createWorksheet(1, 'Other');
  const drawing = new DrawingBase(other);
  const series = seriesOfRange(ws, ws.getRange2('A1:A3')!.bbox, Kind.lineNormal);
  const chart = newChart(Kind.lineNormal, { x: 10, y: 10, width: 100, height: 60 }, series)!;
  drawing.graphicObject = chart;
  drawing.takeFrame(new SheetMetrics(other));
  setDrawings(other, [drawing]);
  // The refresh is asked for on the sheet with the cells, though the chart lies on the other one,
  // so it has to find charts across sheets.
  const shown = (change: () => void): string => {
    change();
    refreshCharts(ws);
    return chart.getAllSeries()[0]!.getValLit()!.getValues().join(' ');
  };
  // Rows count from zero, so 1 is the second row. Hiding it takes its point out of the values, and
  // showing it brings back the changed 7.
  expect([
    shown(() => {}),
    shown(() => ws.getRange2('A2')!._foreach((cell) => cell.setValue('7'))),
    shown(() => ws.setRowHidden(true, 1, 1)),
    shown(() => ws.setRowHidden(false, 1, 1)),
  ]).toEqual(['1 2 3', '1 7 3', '1 3', '1 7 3']);
  // As a redo does that brings the chart back.
  const { numRef } = chart.getAllSeries()[0]!.getNumbers()!;
  const { numCache } = numRef!;
  shown(() => ws.setRowHidden(true, 1, 1));
  // Puts back the cache from before the row was hidden. No cell has changed since the last
  // refresh, so a refresh that went by changed cells alone would leave the 7 in view.
  expect(shown(() => numRef!.setNumCache(numCache))).toBe('1 3');
  ws.setRowHidden(false, 1, 1);
  // Hides or shows the columns from the first to the given one. The values stand in the first
  // column, so the default of 0 is enough to hide the whole series.
  const isLeftOut = (isHidden: boolean, last = 0): boolean => {
    shown(() => ws.setColHidden(isHidden, 0, last));
    return chart.getAllSeries()[0]!.isHidden;
  };
  const allColumns = gc_nMaxCol0;
  expect([isLeftOut(true), isLeftOut(false), isLeftOut(true, allColumns), isLeftOut(false, allColumns)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  // Files have what is seen. The sheet has not changed for that, which others may have open, too.
  const { kept } = other;
  // Changes a cell of the first sheet, which makes the chart on the other one take a new value.
  // The check after it is by identity, so even an equal copy would fail.
  shown(() => ws.getRange2('A2')!._foreach((cell) => cell.setValue('8')));
  expect(other.kept).toBe(kept);
  const read = new Workbook();
  new BinaryFileReader().Read(new BinaryFileWriter(workbook).Write().slice(), read);
  const written = read.aWorksheets[1]!.Drawings[0]!.graphicObject as CChartSpace;
  expect(written.getAllSeries()[0]!.getValLit()!.getValues()).toEqual(['1', '8', '3']);
  // A chart that was copied may name a sheet that is gone, until another one has that name.
  numRef!.setF('Later!$A$1:$A$2');
  const before = shown(() => {});
  const later = workbook.createWorksheet(2, 'New');
  later.getRange2('A1:A2')!._foreach((cell) => cell.setValue('4'));
  // The entries are worked out in order. A name without a sheet leaves the cache at 1 8 3, a new
  // sheet under another name changes nothing, and its renaming makes the formula find the two
  // cells with 4.
  expect([before, shown(() => {}), shown(() => later.setName('Later'))]).toEqual(['1 8 3', '1 8 3', '4 4']);
});

test('a chart of another document shows what is filled behind its cells, and nothing that was emptied', () => {
  const { ws } = makeWorkbook({ B1: 'x', C1: 'y', A2: 'a', B2: '1', C2: '2', A3: 'b', B3: '3', C3: '4' });
  const series = ['B', 'C'].map((column) => ({
    name: `Sheet1!$${column}$1`,
    categories: 'Sheet1!$A$2:$A$3',
    values: `Sheet1!$${column}$2:$${column}$3`,
    sizes: null,
    arePlaces: false,
  }));
  const guest = new GuestChart(ws, series);
  // Gives the formulas that the series have after the cells were looked at again, so the edits
  // below need no separate refresh.
  const shown = (): string[] => guest.readSeries().map(({ Val }) => Val.Formula.replace(/^.*!/, ''));
  ws.getRange2('A4')!.setValue('c');
  ws.getRange2('B4')!.setValue('5');
  // Just A4 and B4 were filled, yet both series reach row 4, because they share their points.
  expect(shown()).toEqual(['$B$2:$B$4', '$C$2:$C$4']);
  // Empties the column with its name. The series is then dropped instead of staying as one without
  // values.
  ws.getRange2('C1:C4')!.cleanText();
  expect(shown()).toEqual(['$B$2:$B$4']);
});

test.each([false, true])(
  'a chart that leaves its workbook still has hidden rows aside, unless it shows them: %s',
  (isShown) => {
    const { ws: source } = makeWorkbook({ A1: 'a', B1: '1', A2: 'b', B2: '2', A3: 'c', B3: '3' });
    const cells = source.getRange2('A1:B3')!.bbox;
    const chart = createChart(Kind.barNormal, seriesOfRange(source, cells, Kind.barNormal), true)!;
    chart.chart!.setPlotVisOnly(!isShown);
    source.setRowHidden(true, 1, 1);
    const copy = new Workbook();
    new BinaryFileReader().Read(cellsOfCharts([chart], source)!, copy);
    const ws = copy.getWorksheet(0)!;
    // The value of a hidden row doesn't leave the workbook unless the chart shows hidden rows. The
    // row itself keeps its place, so B3 is still the third row in the copy.
    expect(ws.getRange2('B2')!.getValue()).toBe(isShown ? '2' : '');
    const { series, beside, isWithHidden } = readChartData(chart)!;
    // Whether hidden rows count is passed on, as the guest has to leave out the second row
    // entirely. An empty point between 1 and 5 would be wrong, and so would the name b.
    const guest = new GuestChart(ws, series, beside, isWithHidden);
    ws.getRange2('B3')!.setValue('5');
    const [{ Val, Cat }] = guest.readSeries() as [SourceSeries];
    expect([Val, Cat!].map(({ NumCache }) => NumCache.map((cell) => cell?.val).join(' '))).toEqual(
      isShown ? ['1 2 5', 'a b c'] : ['1 5', 'a c'],
    );
  },
);

test('an axis shows its numbers as the first cells that are seen', () => {
  const { ws } = makeWorkbook({ B1: 'cost', C1: 'price', A2: 'a', B2: '1', C2: '50%', A3: 'b', B3: '3', C3: '40%' });
  const source = seriesOfRange(ws, ws.getRange2('A1:C3')!.bbox, Kind.barNormal);
  const chart = createChart(Kind.barNormal, source, true)!;
  const formats = [false, true].map((isHidden) => {
    // Hides column B, whose numbers have the plain format. Column C is then the first one seen,
    // and its percentages decide the format of the axis.
    ws.setColHidden(isHidden, 1, 1);
    refreshChart(chart, ws);
    return (chart.chart!.plotArea!.getVerticalAxis() as CValAx).getFormatCode();
  });
  expect(formats).toEqual(['General', '0%']);
});

test('an axis is saved with the format of the first number, though there is none for the first name', () => {
  const { ws } = makeWorkbook({ A1: 'a', A2: 'b', A3: 'c', B2: '50%', B3: '40%' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B3')!.bbox, Kind.barNormal), true)!;
  // B1 is empty and beside the first name, so the format has to come from B2. It is read right
  // after creation, without a refresh.
  expect(chart.chart!.plotArea!.getVerticalAxis()!.numFmt!.formatCode).toBe('0%');
});

test('a chart that leaves its workbook takes no series along that is hidden there', () => {
  const { ws } = makeWorkbook({ B1: 'cost', C1: 'price', A2: 'a', B2: '1', C2: '2', A3: 'b', B3: '3', C3: '4' });
  const left = [false, true].map((isShown) => {
    const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:C3')!.bbox, Kind.barNormal), true)!;
    chart.chart!.setPlotVisOnly(!isShown);
    ws.setColHidden(true, 1, 1);
    dropHiddenSeries(chart, ws);
    // The column is shown again before the series are counted, so cost is missing because it was
    // removed and not because it is hidden. It also gives the second round the same start as the
    // first.
    ws.setColHidden(false, 1, 1);
    return chart.getAllSeries().map(({ tx }) => tx!.getText());
  });
  expect(left).toEqual([['price'], ['cost', 'price']]);
});

test('names of several levels and formats stay so after the data of a chart in another document were edited', () => {
  const { ws } = makeWorkbook({ C1: 'n', A2: 'a', B2: 'x', C2: '1', A3: 'b', B3: 'y', C3: '2' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:C3')!.bbox, Kind.barNormal), true)!;
  const { series } = readChartData(chart)!;
  // The guest is made before the edits. Its readSeries looks at the cells when it is called, so
  // the 5 and the new format are included.
  const guest = new GuestChart(ws, series);
  ws.getRange2('C2')!.setValue('5');
  ws.getRange2('C2:C3')!.setNumFormat('0.0');
  writeChartData(chart, { workbook: new Uint8Array(1), series: guest.readSeries(), beside: new Map() });
  const [shown] = chart.getAllSeries();
  const levels = shown!
    .getCategories()!
    .getLevels()!
    .multiLvlStrCache!.lvl.map((level) => level.getValues());
  // The values carry the new format, so 5 reads 5.0. The level from column B precedes the one from
  // column A, as before the edit.
  expect([shown!.getValLit()!.getValues(), ...levels]).toEqual([
    ['5.0', '2.0'],
    ['x', 'y'],
    ['a', 'b'],
  ]);
  expect(shown!.getValLit()!.formatCode).toBe('0.0');
  // The axis has to take over the format as well, or it would go on showing plain numbers beside
  // the formatted points.
  expect((chart.chart!.plotArea!.getVerticalAxis() as CValAx).numFmt!.formatCode).toBe('0.0');
});

test('days name the series of a chart in another document as people read them, and truths its points', () => {
  const { ws } = makeWorkbook({ A1: 'Paid', B1: '01/02/2025', A2: 'TRUE', B2: '1', A3: 'FALSE', B3: '2' });
  // The three ranges leave out A1, so Paid is in none of the sources.
  const [values, names, categories] = ['B2:B3', 'B1', 'A2:A3'].map((range) => ws.getRange2(range)!.bbox);
  const source = seriesOfBlocks({
    ws,
    values: values!,
    names: names!,
    categories: categories!,
    isDown: true,
    arePlaces: false,
  });
  const chart = createChart(Kind.barNormal, source, true)!;
  const { series } = readChartData(chart)!;
  writeChartData(chart, {
    workbook: new Uint8Array(1),
    series: new GuestChart(ws, series).readSeries(),
    beside: new Map(),
  });
  const [shown] = chart.getAllSeries();
  // The name is the day in readable form and not the number behind it, and the two truths are
  // shown as words.
  expect([shown!.getSeriesName(), shown!.getCategories()!.getValues()]).toEqual(['1/2/2025', ['TRUE', 'FALSE']]);
});

test('names that are written over days or places name the points of a chart in another document', () => {
  const { ws } = makeWorkbook({ A1: 'x', B1: 'y', A2: '5', B2: '1', A3: '7', B3: '2' });
  const chart = createChart(Kind.scatter, seriesOfRange(ws, ws.getRange2('A1:B3')!.bbox, Kind.scatter), true)!;
  // Works on the same chart in both calls. The data are read anew each time, so the second call
  // starts from the texts that the first one left and must get back to numbers.
  const after = (...texts: string[]): string[] => {
    const guest = new GuestChart(ws, readChartData(chart)!.series);
    // The points begin in the second row, so the first text goes to A2 and the second to A3.
    for (const [at, text] of texts.entries()) ws.getRange2(`A${at + 2}`)!.setValue(text);
    writeChartData(chart, { workbook: new Uint8Array(1), series: guest.readSeries(), beside: new Map() });
    const categories = chart.getAllSeries()[0]!.getCategories()!;
    return [categories.getNumbers() ? 'numbers' : 'texts', ...categories.getValues()];
  };
  expect([after('Jan', 'Feb'), after('5', '8')]).toEqual([
    ['texts', 'Jan', 'Feb'],
    ['numbers', '5', '8'],
  ]);
});

test('error bars of a chart in another document follow their cells, and reach to new points; a typed name stays', () => {
  const { ws: source } = makeWorkbook({ A1: 'a', B1: '1', C1: '0.1', A2: 'b', B2: '2', C2: '0.2' });
  const cells = source.getRange2('A1:B2')!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(source, cells, Kind.barNormal), true)!;
  const [shown] = chart.getAllSeries();
  // This name comes from no cell. Writing the edited data back must not replace it.
  shown!.setName('typed');
  const bars = new CErrBars();
  shown!.addErrBars(bars);
  const reach = new CMinusPlus();
  reach.setNumRef(new CNumRef());
  // Gives the bars a formula without cached numbers. The cells in column C belong to no series, so
  // they get into the copy only if the error bars are looked at as well.
  reach.numRef!.setF('Sheet1!$C$1:$C$2');
  bars.setPlus(reach);
  const copy = new Workbook();
  new BinaryFileReader().Read(cellsOfCharts([chart], source)!, copy);
  const ws = copy.getWorksheet(0)!;
  const { series, beside } = readChartData(chart)!;
  const guest = new GuestChart(ws, series, beside);
  for (const [name, value] of Object.entries({ C1: '0.5', A3: 'c', B3: '3', C3: '0.3' }))
    ws.getRange2(name)!.setValue(value);
  // Lengthens the values by the third row, as dragging their frame would. The error bars aren't
  // named here, but must grow along.
  const longer = withBlock(blocksOf(guest.space!, ws)!, 'values', ws.getRange2('B1:B3')!.bbox);
  setChartSeries(guest.space!, seriesOfBlocks(longer));
  const edited = { workbook: new Uint8Array(1), series: guest.readSeries(), beside: guest.readBeside() };
  writeChartData(chart, edited);
  // Three numbers are expected: 0.5 was edited, 0.2 came with the copied cells, and 0.3 belongs to
  // the new point.
  expect([reach.getFormula(), reach.getLit()!.getValues()]).toEqual(['Sheet1!$C$1:$C$3', ['0.5', '0.2', '0.3']]);
  expect(shown!.tx?.getText()).toBe('typed');
});

test('a hidden series of a chart in another document follows its cells, as long as it has some', () => {
  const { ws } = makeWorkbook({ B1: 'x', C1: 'y', A2: 'a', B2: '1', C2: '2', A3: 'b', B3: '3', C3: '4' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:C3')!.bbox, Kind.barNormal), true)!;
  const show = (isShown: boolean): void => {
    const details = new ChartDetails(chart);
    details.series[0]!.isShown = isShown;
    details.applyTo(chart);
  };
  // Hides the series, edits the cells through a guest, writes the data back and shows the series
  // again. Its values are read at the end, when it is visible.
  const after = (texts: Readonly<Record<string, string>>): string[] => {
    show(false);
    const { series, beside } = readChartData(chart)!;
    const guest = new GuestChart(ws, series, beside);
    for (const [cell, text] of Object.entries(texts)) ws.getRange2(cell)!.setValue(text);
    writeChartData(chart, {
      workbook: new Uint8Array(1),
      series: guest.readSeries(),
      beside: guest.readBeside(),
    });
    show(true);
    return chart.getAllSeries()[0]!.getValLit()!.getValues();
  };
  // The first call changes a value and adds a row, so 9, 3 and 5 appear. The second also changes
  // the name in B1, and then the series keeps these values and doesn't take the 7.
  expect([after({ B2: '9', A4: 'c', B4: '5', C4: '6' }), after({ B1: 'other', B2: '7' })]).toEqual([
    ['9', '3', '5'],
    ['9', '3', '5'],
  ]);
});

test('points of a new chart are marked as its style says', () => {
  const { ws } = makeWorkbook({ A1: '1', B1: '1', A2: '2', B2: '2' });
  const cells = ws.getRange2('A1:B2')!.bbox;
  const shown = [Kind.scatter, Kind.lineNormalMarker].map((type) => {
    const chart = createChart(type, seriesOfRange(ws, cells, type), true)!;
    const { marker } = chart.getAllSeries()[0] as CScatterSeries;
    // The expected mark comes from the chart's own style and not from fixed numbers, so the test
    // holds for whatever style a new chart gets.
    const { symbol, size } = chart.chartStyle!.markerLayout!;
    return marker!.symbol === symbol && marker!.size === size;
  });
  expect(shown).toEqual([true, true]);
});
