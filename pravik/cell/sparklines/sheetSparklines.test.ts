import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { c_oKweSparklineType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { pagesOf } from '../view/printing/printSheets.ts';
import { drawSparkline } from './drawSparkline.ts';
import { clearSparklines, fillSparklines, setSparklineGroups, sparklineGroupsOf } from './sheetSparklines.ts';
import { isValidDataRef, sparklineGroup } from './sparklineGroup.ts';

const rangeOf = (name: string) => g_oRangeCache.getKweRange(name)!;

it.each([
  ['B2:F4', 'H2:H4', ['B2:F2 H2', 'B3:F3 H3', 'B4:F4 H4']],
  ['B2:D6', 'H2:H4', ['B2:B6 H2', 'C2:C6 H3', 'D2:D6 H4']],
  ['B2:D4', 'H2:J2', ['B2:D2 H2', 'B3:D3 I2', 'B4:D4 J2']],
  ['B2:B9', 'H2', ['B2:B9 H2']],
  ['B2:D4', 'H2:I3', c_oKweError.ID.SingleColumnOrRowError],
  ['B2:F4', 'H2:K2', c_oKweError.ID.LocationOrDataRangeError],
])('shows %s in %s', (data, place, expected) => {
  const { ws } = makeWorkbook();
  const wrong = isValidDataRef(rangeOf(data), rangeOf(place));
  const group = new sparklineGroup();
  group.setSparklinesFromRange({ ws, range: rangeOf(data) }, rangeOf(place));
  const made = group.arrSparklines.map(({ f, sqRef }) => `${f!.split('!')[1]} ${sqRef!.getName()}`);
  expect(wrong ?? made).toEqual(expected);
});

it('goes on with the cells that are filled', () => {
  const { ws } = makeWorkbook();
  const group = new sparklineGroup();
  group.setSparklinesFromRange({ ws, range: rangeOf('B2:F3') }, rangeOf('H2:H3'));
  setSparklineGroups(ws, [group]);
  fillSparklines(ws, rangeOf('G2:H3'), rangeOf('G4:H6'));
  const made = sparklineGroupsOf(ws)[0]!.arrSparklines.map(({ f, sqRef }) => `${f!.split('!')[1]} ${sqRef!.getName()}`);
  expect(made.toSorted()).toEqual(['B2:F2 H2', 'B3:F3 H3', 'B4:F4 H4', 'B5:F5 H5', 'B6:F6 H6']);
});

it('changes a group and removes single sparklines without losing what it does not know, and undo brings the bytes back', () => {
  const one = (row: number): string =>
    `<x14:sparkline><xm:f>Sheet1!A${row}:C${row}</xm:f><xm:sqref>E${row}</xm:sqref></x14:sparkline>`;
  const groups = `<x14:sparklineGroup own="7" type="column"><x14:colorSeries theme="4" tint="-0.5"/><x14:sparklines>${one(1)}${one(2)}</x14:sparklines></x14:sparklineGroup>`;
  setHistory(null);
  const workbook = openXlsx({
    sheet: `<sheetData/><extLst><ext uri="{05C60535-1F16-4fd2-B633-F4F36F0B64E0}"><x14:sparklineGroups>${groups}</x14:sparklineGroups></ext></extLst>`,
  });
  const ws = workbook.getWorksheet(0)!;
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const saved = (): string => savedPart(workbook, 'xl/worksheets/sheet1.xml');
  const before = saved();
  expect(before).toContain('own="7"');
  history.Create_NewPoint();
  const changed = sparklineGroupsOf(ws)[0]!.clone();
  changed.high = true;
  setSparklineGroups(ws, [changed]);
  clearSparklines(ws, [rangeOf('D1:F1')]);
  const after = saved();
  for (const part of ['own="7"', 'type="column"', 'high="1"', 'theme="4"', 'E2']) expect(after).toContain(part);
  expect(after).not.toContain('E1<');
  history.Undo();
  expect(saved()).toBe(before);
});

it('is printed where it stands beside all other cells', () => {
  const { ws } = makeWorkbook({ A1: '1', B1: '2' });
  const group = new sparklineGroup();
  group.setSparklinesFromRange({ ws, range: rangeOf('A1:B1') }, rangeOf('D3'));
  setSparklineGroups(ws, [group]);
  expect(pagesOf(ws).map((page) => page.getName())).toEqual(['A1:D3']);
});

it('has bars within its cell, also where all values are the same', () => {
  const group = Object.assign(new sparklineGroup().default(), { type: c_oKweSparklineType.Column });
  const cell = { x: 10, y: 10, w: 20, h: 5 };
  const barsOf = (...values: number[]): number[][] => {
    const bars: number[][] = [];
    const graphics = new CGraphicsBase();
    graphics.rect = (_x, y, _w, h) => void bars.push([y, y + h]);
    const points = values.map((value, index) => ({ value, place: index }));
    drawSparkline(graphics, cell, group, points, () => ({ min: 0, max: 0 }));
    return bars;
  };
  for (const bar of [...barsOf(-3, -3), ...barsOf(4), ...barsOf(-1, -3), ...barsOf(-1, 2)]) {
    expect(bar[0]).toBeGreaterThanOrEqual(cell.y);
    expect(bar[1]).toBeLessThanOrEqual(cell.y + cell.h);
  }
});
