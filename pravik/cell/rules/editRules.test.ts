import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook, reopen } from '../testing.ts';
import { conditionalFormatsOf } from './ConditionalFormats.ts';
import { addRule, clearRules, removeRule, setRuleRanges, setStop, swapRules } from './editRules.ts';
import { type RuleRequest, ruleOfRequest } from './ruleRequest.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

const cells = (names: string) => g_oRangeCache.getRangesFromSqRef(names);
const look = { fill: 0xffc7ce, font: 0x9c0006 };
const add = (ws: Worksheet, names: string, request: RuleRequest): void =>
  addRule(ws, cells(names), ruleOfRequest(ws.workbook, request, names.split(':')[0]!));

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
  history.Create_NewPoint();
  add(ws, `A1:A${values.length}`, request);
  const shown = (sheet: Worksheet): string[] => {
    conditionalFormatsOf(sheet);
    return values.filter((_, row) => sheet.getCompiledStyle(row, 0)?.fill?.bg()?.rgb === look.fill);
  };
  expect([shown(ws), shown(reopen(ws.workbook).getWorksheet(0)!)]).toEqual([marked, marked]);
  history.Undo();
  expect(shown(ws)).toEqual([]);
});

it('keeps the order of rules, and leaves the cells that lose them none', () => {
  const { ws } = makeWorkbook({ A1: '1' });
  add(ws, 'A1:A9', { ...look, kind: 'bar', color: 0x638ec6 });
  add(ws, 'B1:B9', { ...look, kind: 'scale', colors: [0xf8696b, 0xffeb84, 0x63be7b] });
  add(ws, 'C1:C9', { ...look, kind: 'icons', set: 'Arrows3', count: 3 });
  add(ws, 'D1:D9', { ...look, kind: 'formula', formula: '=E1>0' });
  const order = (): string[] =>
    readConditionalFormats(reopen(ws.workbook).getWorksheet(0)!).map(({ ranges }) => ranges[0]!.getName());
  expect(order()).toEqual(['D1:D9', 'C1:C9', 'B1:B9', 'A1:A9']);
  swapRules(ws, 1, 2);
  removeRule(ws, 3);
  setStop(ws, 2, true);
  expect([order(), readConditionalFormats(ws)[1]!.stopIfTrue]).toEqual([['C1:C9', 'D1:D9', 'A1:A9'], true]);
  clearRules(ws, cells('A1:D2'));
  const left = readConditionalFormats(ws);
  expect(left.map(({ ranges, formulas }) => [ranges[0]!.getName(), ...formulas])).toEqual([
    ['C3:C9'],
    ['D3:D9', 'E3>0'],
    ['A3:A9'],
  ]);
  expect(left[0]!.iconSet?.aCFVOs.map(({ Val }) => Val)).toEqual(['0', '33', '67']);
  setRuleRanges(ws, 2, cells('F5:F6'));
  const moved = readConditionalFormats(ws).find(({ priority }) => priority === 2)!;
  expect([moved.ranges[0]!.getName(), ...moved.formulas]).toEqual(['F5:F6', 'G5>0']);
});
