/*
 * Checks conditional formatting rules from the request that somebody makes to the cells that end
 * up colored. Small workbooks get rules through the editing functions, and what is read back,
 * often from a saved and reopened copy, is compared with what was asked for. Some tests also look
 * at the saved sheet text, since order and grouping there matter to other programs. The formula
 * engine is shared by the tests: it starts before them and is taken away after the last.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { g_oFormatParser } from '../../common/numbers/FormatParser.ts';
import { kwe_spreadsheet_api } from '../api/kwe_spreadsheet_api.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { formulaEngine, setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { CDataValidation, setValidation, validationsOf } from '../validation/DataValidation.ts';
import { conditionalFormatsOf } from './ConditionalFormats.ts';
import { addRule, changeRule, clearRules, removeRule, setRuleRanges, setStop, swapRules } from './editRules.ts';
import { type RuleRequest, requestOfRule, ruleOfRequest } from './ruleRequest.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

const cells = (names: string) => g_oRangeCache.getRangesFromSqRef(names);
const look = { fill: 0xffc7ce, font: 0x9c0006 };
/**
 * The formula of a rule speaks of the first cell of its range, so 'A1:A9' hands on 'A1'.
 */
const add = (ws: Worksheet, names: string, request: RuleRequest): void =>
  addRule(ws, cells(names), ruleOfRequest(ws.workbook, request, names.split(':')[0]!));

// Values go down column A from A1. Both bounds of 'between' count, so 2 and 1+3=4 are marked. A
// typed 'true' means the logical value, not the text after an apostrophe, nor 1. Texts and
// duplicates ignore case. The average of 1, 2 and 9 is 4, which leaves only 9 above it.
it.each<[RuleRequest, values: string[], marked: string[]]>([
  [{ ...look, kind: 'compare', operator: 'between', values: ['2', '=1+3'] }, ['1', '2', '4', '5'], ['2', '4']],
  [{ ...look, kind: 'compare', operator: 'equal', values: ['true'] }, ['TRUE', "'TRUE", '1'], ['TRUE']],
  [{ ...look, kind: 'text', match: 'contains', text: 'AP' }, ['apple', 'fig', 'grape'], ['apple', 'grape']],
  [{ ...look, kind: 'duplicates', isUnique: false }, ['a', 'b', 'A'], ['a', 'A']],
  [{ ...look, kind: 'top', isBottom: true, isPercent: false, count: 2 }, ['4', '1', '3'], ['1', '3']],
  [{ ...look, kind: 'average', isBelow: false }, ['1', '2', '9'], ['9']],
  [{ ...look, kind: 'formula', formula: '=MOD(A1,2)=0' }, ['1', '2', '4'], ['2', '4']],
])('marks by %j', (request, values, marked) => {
  const { ws, history } = makeWorkbook(Object.fromEntries(values.map((text, row) => [`A${row + 1}`, text])));
  // The undo step begins after the cells are filled, so that undoing takes back the rule and
  // leaves the values.
  history.Create_NewPoint();
  add(ws, `A1:A${values.length}`, request);
  const shown = (sheet: Worksheet): string[] => {
    conditionalFormatsOf(sheet);
    return values.filter((_, row) => sheet.getCompiledStyle(row, 0)?.fill?.bg()?.rgb === look.fill);
  };
  // The reopened copy has to show the same cells as the live sheet: a rule that works only until
  // it is saved fails here.
  expect([shown(ws), shown(reopen(ws.workbook).getWorksheet(0)!)]).toEqual([marked, marked]);
  history.Undo();
  expect(shown(ws)).toEqual([]);
});

it('compares days with days, and amounts with amounts', () => {
  const { ws } = makeWorkbook({ A1: 'Day', A2: '2/1/2026', B1: 'Price', B2: '7.5', D1: 'Start', D2: '8:00' });
  // Column C has no entries at all, only a date format, which must be enough to have '5.3' read as
  // a day.
  ws.getRange2('C1')!.setNumFormat('m/d/yyyy');
  const compared = (column: string, value: string): string =>
    kwe_spreadsheet_api.prototype.ruleFor(ws, cells(`${column}1:${column}9`), {
      ...look,
      kind: 'compare',
      operator: 'greaterThan',
      values: [value],
    }).formulas[0]!;
  // 46086 is the serial number of 5 March 2026: the dotted text is read with its day first,
  // although this culture writes 3/5/2026.
  expect(compared('A', '5.3.2026')).toBe('46086');
  setCurrentCultureInfo(1031);
  // A day without a year has no fixed serial number, so the expected one is asked of the parser
  // under the same German culture.
  const day = String(g_oFormatParser.parse('5.3')!.value);
  // The same typing gives a day beside dates and an amount beside prices. 7.30 beside times is
  // half past seven, which is 7.5/24 = 0.3125 of a day.
  const found = [...['A', 'B', 'C'].map((column) => compared(column, '5.3')), compared('D', '7.30')];
  // The culture is global. It is set back before the comparison, so that a mismatch doesn't leave
  // later tests with German entries.
  setCurrentCultureInfo(1033);
  expect(found).toEqual([day, '5.3', day, '0.3125']);
  const rule = ruleOfRequest(ws.workbook, { ...look, kind: 'compare', operator: 'lessThan', values: ['46086'] }, 'A1');
  expect(requestOfRule(rule, undefined, 'date')).toMatchObject({ values: ['3/5/2026'] });
});

// A formula counts as meaningless when it names a function, name or sheet that the workbook lacks:
// MONAT, Limit and 'Pay (May)' here. Words inside quotes don't count, nor do the variables that
// LET declares itself, and a defined name may be called like a function.
it.each([
  ['MONTH($D2)=7', false],
  ['MONAT($D2)=7', true],
  ['$D2>Limit', true],
  ['$D2>Rate*LEN("MONAT(1)")', false],
  ["SUM('Pay (May)'!A1)>0", true],
  ['_xlfn.LET(_xlpm.x,$D2,_xlpm.x>1)', false],
  ['Twice(2)=4', false],
])('%s names what there isn’t: %s', (formula, expected) => {
  const { workbook } = makeWorkbook();
  for (const Name of ['Rate', 'Twice']) workbook.dependencyFormulas.addDefNameOpen(Name, '5', null, null, 0);
  // The check is optional on the engine. Without it the result would be undefined, which equals
  // neither expected value, so the test can't pass by accident.
  expect(formulaEngine.isMeaningless?.(formula, workbook)).toBe(expected);
});

// Requests must come back exactly as made, so these include what is easily lost on the way: a
// formula beside a number, a quote within a text, and the null colors of kinds that have no
// format.
it.each<RuleRequest>([
  { ...look, kind: 'compare', operator: 'between', values: ['1.5', '=B1+1'] },
  { ...look, kind: 'compare', operator: 'equal', values: ['late'] },
  { ...look, kind: 'text', match: 'notContains', text: 'a"b' },
  { ...look, kind: 'period', period: 'lastWeek' },
  { ...look, kind: 'duplicates', isUnique: true },
  { ...look, kind: 'top', isBottom: true, isPercent: true, count: 5 },
  { ...look, kind: 'average', isBelow: true },
  { ...look, kind: 'formula', formula: '=A1>B1' },
  { fill: null, font: null, kind: 'bar', color: 0x123456 },
  { fill: null, font: null, kind: 'scale', colors: [0xfcfcff, 0x63be7b] },
  { fill: null, font: null, kind: 'icons', set: 'Arrows5', count: 5 },
])('shows of a rule what somebody chose: %j', (request) => {
  const { ws } = makeWorkbook({});
  add(ws, 'A1:A9', request);
  expect(requestOfRule(readConditionalFormats(reopen(ws.workbook).getWorksheet(0)!)[0]!)).toEqual(request);
});

it('tells icons that older programs do not know where these pass them over', () => {
  const { ws } = makeWorkbook({});
  const request: RuleRequest = { fill: null, font: null, kind: 'icons', set: 'Boxes5', count: 5 };
  add(ws, 'A1:A9', request);
  // The lookahead refuses a plain iconSet element anywhere in the sheet. The prefixed one doesn't
  // trip it, as its name doesn't follow the bracket directly.
  expect(savedPart(ws.workbook)).toMatch(/^(?!.*<iconSet).*<x14:iconSet iconSet="5Boxes"/s);
  expect(requestOfRule(readConditionalFormats(savedAndOpened(ws.workbook).getWorksheet(0)!)[0]!)).toEqual(request);
});

it('changes a rule in its place, and nothing of it that nobody chose', () => {
  // Fixed limits, unlike the lowest and highest value that a new bar gets, so that a bar built
  // anew instead of changed would be noticed.
  const limits = '<cfvo type="num" val="0"/><cfvo type="num" val="100"/>';
  const workbook = openXlsx({
    sheet: `<sheetData/><conditionalFormatting sqref="B2:B9"><cfRule type="cellIs" dxfId="0" priority="1" stopIfTrue="1" operator="greaterThan"><formula>100</formula></cfRule><cfRule type="dataBar" priority="2"><dataBar showValue="0">${limits}<color rgb="FF638EC6"/></dataBar></cfRule></conditionalFormatting>`,
    styles: '<dxfs count="1"><dxf><font><b/><color rgb="FF9C0006"/></font></dxf></dxfs>',
  });
  const ws = workbook.getWorksheet(0)!;
  // The rule is read afresh for each change, because the change before has replaced the records.
  // It serves twice: for its priority and stop flag, and for the parts that a request can't
  // express.
  const change = (place: number, part: object): void => {
    const known = readConditionalFormats(ws)[place]!;
    const request = { ...requestOfRule(known)!, ...part } as RuleRequest;
    changeRule(ws, known, ruleOfRequest(workbook, request, 'B2', undefined, known));
  };
  change(0, { values: ['150'] });
  change(1, { color: 0xff555a });
  const [first, bar] = readConditionalFormats(ws);
  // Only the value was chosen, so the priority, the stop flag and the bold font must have
  // survived.
  expect([first!.priority, first!.stopIfTrue, first!.formulas, first!.dxf?.font?.b]).toEqual([1, true, ['150'], true]);
  const saved = savedPart(workbook);
  expect([saved.includes(limits), saved.includes('showValue="0"'), bar!.dataBar!.Color!.rgb]).toEqual([
    true,
    true,
    0xff555a,
  ]);
  // Both rules came in one record, and changing them must not split it.
  expect(saved.match(/<conditionalFormatting sqref="B2:B9"/g)).toHaveLength(1);
});

it('keeps the order of rules, and leaves the cells that lose them none', () => {
  const { ws } = makeWorkbook({ A1: '1' });
  add(ws, 'A1:A9', { ...look, kind: 'bar', color: 0x638ec6 });
  add(ws, 'B1:B9', { ...look, kind: 'scale', colors: [0xf8696b, 0xffeb84, 0x63be7b] });
  add(ws, 'C1:C9', { ...look, kind: 'icons', set: 'Arrows3', count: 3 });
  add(ws, 'D1:D9', { ...look, kind: 'formula', formula: '=E1>0' });
  const order = (): string[] =>
    readConditionalFormats(reopen(ws.workbook).getWorksheet(0)!).map(({ ranges }) => ranges[0]!.getName());
  // Each new rule takes priority 1 and pushes the others back, so the last one added comes first.
  expect(order()).toEqual(['D1:D9', 'C1:C9', 'B1:B9', 'A1:A9']);
  // After the swap, C, D, B and A have priorities 1 to 4. Removing 3 takes B away and leaves a
  // gap, as A keeps 4. The stop then falls on D, at 2.
  swapRules(ws, 1, 2);
  removeRule(ws, 3);
  setStop(ws, 2, true);
  expect([order(), readConditionalFormats(ws)[1]!.stopIfTrue]).toEqual([['C1:C9', 'D1:D9', 'A1:A9'], true]);
  // Other programs go by the order of the file.
  expect(savedPart(ws.workbook).match(/(?<=<conditionalFormatting sqref=")\w+/g)).toEqual(['C1', 'D1', 'A1']);
  // The first two rows lose their rules, so ranges now begin in row 3. The formula of D moves
  // along with its first cell, from E1 to E3.
  clearRules(ws, cells('A1:D2'));
  const left = readConditionalFormats(ws);
  expect(left.map(({ ranges, formulas }) => [ranges[0]!.getName(), ...formulas])).toEqual([
    ['C3:C9'],
    ['D3:D9', 'E3>0'],
    ['A3:A9'],
  ]);
  // Three icons divide 100 percent into steps of 0, 33.3 and 66.7, rounded.
  expect(left[0]!.iconSet?.aCFVOs.map(({ Val }) => Val)).toEqual(['0', '33', '67']);
  // From D3 to F5 is two columns and two rows, so the formula that read E3 has to read G5.
  setRuleRanges(ws, 2, cells('F5:F6'));
  const moved = readConditionalFormats(ws).find(({ priority }) => priority === 2)!;
  expect([moved.ranges[0]!.getName(), ...moved.formulas]).toEqual(['F5:F6', 'G5>0']);
});

// Rows count from 0 here: 5 is sheet row 6, right below A2:C5. The list grows by a row inserted
// there or within it, one further below leaves it alone, and one above its first row only moves
// it. The formula grows in column E as well, outside the rule, since COUNTIFS needs ranges of
// equal size.
it.each([
  ['below its last one', 5, 'A2:C6 COUNTIFS($D$2:$D$6,$D2,$E$2:$E$6,1)=1'],
  ['within it', 3, 'A2:C6 COUNTIFS($D$2:$D$6,$D2,$E$2:$E$6,1)=1'],
  ['further below', 6, 'A2:C5 COUNTIFS($D$2:$D$5,$D2,$E$2:$E$5,1)=1'],
  ['above its first one', 1, 'A3:C6 COUNTIFS($D$3:$D$6,$D3,$E$3:$E$6,1)=1'],
])(
  'colors rows that are inserted into a list by its rules, and has them allow the same: %s',
  (_name, row, expected) => {
    const { ws, history } = makeWorkbook({ C2: 'no' });
    const formula1 = 'COUNTIFS($D$2:$D$5,$D2,$E$2:$E$5,1)=1';
    add(ws, 'A2:C5', { ...look, kind: 'formula', formula: `=${formula1}` });
    setValidation(ws, cells('A2:C5'), Object.assign(new CDataValidation(), { formula1 }));
    const rules = (): string[] => [
      ...readConditionalFormats(ws).map((rule) => `${getSqRefString(rule.ranges)} ${rule.formulas}`),
      ...validationsOf(ws).map((rule) => `${getSqRefString(rule.ranges)} ${rule.formula1}`),
    ];
    history.Create_NewPoint();
    ws.insertRowsBefore(row, 1);
    expect(rules()).toEqual([expected, expected]);
    history.Undo();
    // One undo must bring back ranges and formulas together, for the rule and the validation
    // alike.
    expect(rules()).toEqual([`A2:C5 ${formula1}`, `A2:C5 ${formula1}`]);
  },
);
