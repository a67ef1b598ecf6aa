/*
 * Checks which cells the text of a link leads to, and that the underline of a linked cell comes
 * and goes with the link.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { EUnderline } from '../../common/base/codes/cellFormatting.ts';
import { referenceType } from '../base/Range.ts';
import { makeWorkbook } from '../testing.ts';
import { Hyperlink } from './Hyperlink.ts';
import { findPlace, locationOf } from './linkPlace.ts';

// Names and sheets are found whatever their case. "R2C3" gives the row first, so it is C2. An
// unknown sheet or name answers null.
it.each([
  ['B2', 'Sheet1!B2'],
  ["'Sheet1'!$C$3:$D$4", 'Sheet1!C3:D4'],
  ['#sheet1!A1', 'Sheet1!A1'],
  ['Sheet1!R2C3', 'Sheet1!C2'],
  ['rate', 'Sheet1!A5'],
  ['Nobody!A1', null],
  ['nothing here', null],
])('finds the place %s', (text, expected) => {
  const { ws } = makeWorkbook({});
  ws.workbook.dependencyFormulas.addDefNameOpen('Rate', 'Sheet1!$A$5', null, null, 0);
  const place = findPlace(ws, text);
  expect(place && `${place.sheet.getName()}!${place.range.getName(referenceType.R)}`).toBe(expected);
});

it('keeps places with their sheet, and takes the look of a link away with it', () => {
  const { ws, history } = makeWorkbook({ A1: 'there' });
  // Cells get their sheet and lose the dollar signs; a text that is no range stays as it is.
  expect([locationOf(ws, '$B$2'), locationOf(ws, 'Rate')]).toEqual(['Sheet1!B2', 'Rate']);
  const cell = ws.getRange2('A1')!;
  cell.setHyperlink(Object.assign(new Hyperlink(), { Location: 'Sheet1!B2' }));
  const isUnderlined = () => ws.getRange2('A1')!.getFont().getUnderline() !== EUnderline.underlineNone;
  const before = isUnderlined();
  cell.removeHyperlink(null, true);
  expect([before, isUnderlined(), ws.hyperlinkManager.getAll().length]).toEqual([true, false, 0]);
  // One undo must bring back both the link and its underline.
  history.Undo();
  expect([isUnderlined(), ws.hyperlinkManager.getAll().length]).toEqual([true, 1]);
});
