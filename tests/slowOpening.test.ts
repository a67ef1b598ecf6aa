/*
 * Formulas are held back while a workbook opens and then let go, and the test records what A1
 * shows before that and at each refresh of the view.
 */
import { expect, it, vi } from 'vitest';
import { xlsxToBinary } from '#converter/xlsx/index.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { Turns } from '#pravik/cell/calculation/Turns.ts';
import { nextTurn } from './steps/hurry.ts';
import { openWorkbook } from './steps/sheetSteps.ts';

const start = (cells: string): Uint8Array =>
  xlsxToBinary(
    makeXlsx({ sheet: `<sheetData><row r="1">${cells}</row></sheetData>` }),
    { has: () => false, write() {} },
    () => undefined,
  );

it('shows what formulas come to that were still on their way when a workbook opened', async () => {
  const api = await openWorkbook(() => start(''));
  // Looks up `api.workbook` on each call, so it follows the second opening.
  const value = (): string => api.workbook!.getWorksheet(0)!.getRange2('A1')!.getValue();
  let isOpening = true;
  // The real method is kept before the spy replaces it on the prototype; otherwise the mock would
  // call itself.
  const { takeTurn } = Turns.prototype as unknown as { takeTurn(time: number): void };
  const turns = vi.spyOn(Turns.prototype as unknown as { takeTurn(time: number): void }, 'takeTurn');
  turns.mockImplementation(function (this: Turns, time) {
    if (!isOpening) takeTurn.call(this, time);
  });
  await openWorkbook(() => start('<c r="A1"><f>70+0.5</f></c>'));
  const shown = [value()];
  const refresh = vi.spyOn(api.view, 'refresh').mockImplementation(() => void shown.push(value()));
  isOpening = false;
  while (api.workbook!.dependencyFormulas.isCalculating) await nextTurn();
  // Empty while held back, then exactly one refresh, with the sum already worked out.
  expect(shown).toEqual(['', '70.5']);
  refresh.mockRestore();
  turns.mockRestore();
});
