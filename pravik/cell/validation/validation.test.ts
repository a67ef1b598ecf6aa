/*
 * Checks what a typed entry becomes and whether a rule refuses it. Most cases fill a sheet with
 * makeWorkbook, put rules on ranges with setValidation, then ask entryFor for the text to type and
 * refusingValidation for the rule that objects, or null. Both take rows and columns from zero, so
 * 2, 2 is C3, and an apostrophe in front of a result means text. The formula engine and the
 * culture are shared by all cases, so those that switch the culture set 1033 again. Some cases go
 * through a view or an api built on the bare prototype, with just the fields they need.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import {
  EDataValidationOperator as Op,
  EDataValidationType as Type,
  c_oSer_DataValidation as V,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { kwe_spreadsheet_api } from '../api/kwe_spreadsheet_api.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { WorkbookView } from '../view/WorkbookView.ts';
import { entryFor, listFor, refusingValidation } from './checkEntry.ts';
import { CDataValidation, setValidation, validationAt, validationsOf } from './DataValidation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/**
 * Gives a list even for a single name, so callers that need one range take its first element.
 */
const cells = (names: string) => g_oRangeCache.getRangesFromSqRef(names);
/**
 * The parts come last, so a case can still switch showErrorMessage off.
 */
const make = (parts: Partial<CDataValidation>): CDataValidation =>
  Object.assign(new CDataValidation(), { showErrorMessage: true }, parts);

// Each row has a rule, entries it must allow and entries it must refuse. Limits may be formulas:
// A1 holds 3, so A1*2 is 6, and 6.5 passes while 6 does not. Typed formulas count by their result:
// =2+2 fits between 1 and 5, =9 does not. The apostrophe is no part of the length, so '0012 has
// four characters. Lists in quotes tell yes from Yes, but a list from cells takes RED for red.
it.each<[Partial<CDataValidation>, right: string[], wrong: string[]]>([
  [{ type: Type.Whole, formula1: '1', formula2: '5' }, ['1', '5', '=2+2', ''], ['0', '2.5', 'x', '=9']],
  [{ type: Type.Decimal, operator: Op.GreaterThan, formula1: 'A1*2' }, ['6.5'], ['6']],
  [{ type: Type.Date, operator: Op.LessThan, formula1: '45000' }, ['1/1/2020'], ['1/1/2030', 'soon']],
  [{ type: Type.TextLength, operator: Op.LessThanOrEqual, formula1: '3', allowBlank: false }, ['abc'], ['abcd', '']],
  [{ type: Type.TextLength, operator: Op.Equal, formula1: '4' }, ["'0012"], ["'012"]],
  [{ type: Type.Custom, formula1: 'ISTEXT(C3)' }, ["'5"], ['5']],
  [{ type: Type.List, formula1: '"Yes, No"' }, ['Yes'], ['yes', 'Maybe']],
  [{ type: Type.List, formula1: '$A$1:$A$2' }, ['3', 'RED'], ['blue']],
  [{ type: Type.Custom, formula1: 'COUNTIF($C$3:$C$9,C3)=1' }, ['other'], ['there']],
])('allows by %j what it says', (parts, right, wrong) => {
  // C5 is outside the cells with the rule but inside $C$3:$C$9, so typing "there" into C3 makes
  // COUNTIF give 2.
  const { ws, history } = makeWorkbook({ A1: '3', A2: 'red', C5: 'there' });
  setValidation(ws, cells('C3:C4'), make(parts));
  const refused = (text: string): boolean => refusingValidation(ws, 2, 2, text) !== null;
  // Collects the texts that came out wrong on either side, so a failure names them.
  expect([right.filter(refused), wrong.filter((text) => !refused(text))]).toEqual([[], []]);
  // ISTEXT(C3) and COUNTIF have to see the entry as if it were in C3 already; afterwards the cell
  // must be as empty as before.
  expect(ws.getRange2('C3')!.getValue()).toBe('');
  // One step back must remove the rule, so trying entries may not add steps of their own to the
  // history.
  history.Undo();
  expect(validationsOf(ws)).toEqual([]);
});

it('keeps sizes and codes of a list as it offers them, and reads its numbers and days', () => {
  const { ws } = makeWorkbook({});
  setValidation(ws, cells('C1:C2'), make({ type: Type.List, formula1: '"1-2,3-4,３－４,007,5,1/5/2026,10:30"' }));
  const chosen = ['3-4', '３－４', '007', '5', '1/5/2026', '10:30'].map((value) => entryFor(ws, 0, 2, value));
  // Without the apostrophe 3-4 would be read as a day and 007 as the number 7. The plain number,
  // the full date and the time stay what they are.
  expect(chosen).toEqual(["'3-4", "'３－４", "'007", '5', '1/5/2026', '10:30']);
  // Whatever entryFor makes of an offered value, the rule that offers it has to accept.
  expect(chosen.filter((entry) => refusingValidation(ws, 0, 2, entry))).toEqual([]);
  // A cell with a format for days is meant to hold one, so there 3-4 goes in without the
  // apostrophe.
  ws.getRange2('C2')!.setNumFormat('d-mmm');
  expect(entryFor(ws, 1, 2, '3-4')).toBe('3-4');
});

it('offers the list of each cell, stays with the file, and leaves the cells that get another one', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'a', A2: 'b', A3: 'c', A4: 'd' });
  setValidation(ws, cells('C1:C4'), make({ type: Type.List, formula1: 'A1:A2', prompt: 'Choose' }));
  // C1 leaves the first rule, which keeps C2:C4. Its relative A1:A2 must then be told from C2 as
  // A2:A3, and C3, one row further, is offered A3:A4, which is c and d.
  setValidation(ws, cells('C1'), make({ type: Type.Whole, formula1: '1', formula2: '2' }));
  const copy = reopen(workbook).getWorksheet(0)!;
  const second = validationAt(copy, 1, 2)!;
  expect([second.formula1, second.prompt, listFor(copy, 2, 2, second)]).toEqual(['A2:A3', 'Choose', ['c', 'd']]);
  setValidation(copy, cells('C2:C4'), null);
  expect(validationsOf(copy).map(({ type }) => type)).toEqual([Type.Whole]);
});

it('types codes from cells of texts as texts, and numbers as numbers', () => {
  // A1 and A4 are texts, A2 is a number. So 007 and =Plus are typed as texts and 7 as a number,
  // while =A2 matches no item and remains a formula.
  const { ws } = makeWorkbook({ A1: "'007", A2: '7', A3: 'x', A4: "'=Plus" });
  setValidation(ws, cells('C1:C2'), make({ type: Type.List, formula1: '$A$1:$A$4' }));
  // A cell in text format keeps 007 by itself and needs no apostrophe.
  ws.getRange2('C2')!.setNumFormat('@');
  const entries = ['007', '7', 'x', '=Plus', '=A2'].map((value) => entryFor(ws, 0, 2, value));
  expect([...entries, entryFor(ws, 1, 2, '007')]).toEqual(["'007", '7', 'x', "'=Plus", '=A2', '007']);
  expect(["'007", '7.0'].filter((value) => refusingValidation(ws, 0, 2, value))).toEqual([]);
  // Now only the text 007 resembles a 7, and a number must not pass for it.
  ws.getRange2('A2')!.setValue('x');
  expect(refusingValidation(ws, 0, 2, '7')).not.toBeNull();
  ws.getRange2('A2')!.setValue('7');
  // So they are for who types them.
  const typeIntoCells = vi.fn();
  const listener = {
    makeWaitingChanges: () => {},
    typeIntoCells,
    // Goes on at once, so the typing is done before the mock is looked at.
    withFontsFor: (_text: string, then: () => void) => then(),
  };
  // The constructor does not run. These properties hide whatever the prototype has under the same
  // names, and they can't be assigned later.
  const view = Object.create(WorkbookView.prototype, {
    sheet: { value: ws },
    listener: { value: listener },
    mayType: { value: () => true },
    entryNotices: { value: { tellLost: () => {} } },
  }) as WorkbookView;
  view.typeIntoAll(cells('C1')[0]!, '007');
  expect(typeIntoCells.mock.lastCall?.[3]).toBe("'007");
});

it('looks at an entry once pasted cells are there that were still on their way', () => {
  const { ws } = makeWorkbook({ A1: 'fig' });
  const [cell] = cells('A1');
  const refusing = make({ type: Type.List, formula1: '"fig,pear"' });
  setValidation(ws, [cell!], refusing);
  const onInvalidEntry = vi.fn();
  const listener = {
    // The rule refuses 12 until this runs. The entry is accepted only if type makes the waiting
    // changes first and checks afterwards.
    makeWaitingChanges: () => setValidation(ws, [cell!], null),
    onInvalidEntry,
    corrections: { switches: {} },
    // Never calls back, so nothing that waits for fonts runs here.
    withFontsFor: () => {},
  };
  const view = Object.create(WorkbookView.prototype, {
    sheet: { value: ws },
    listener: { value: listener },
  }) as WorkbookView;
  expect([view.type(cell!, '12'), onInvalidEntry.mock.calls]).toEqual([true, []]);
  // The other way round: the rule comes back with the waiting changes and must already count for
  // this entry. The view holds the same listener object, so replacing its method is enough.
  listener.makeWaitingChanges = () => setValidation(ws, [cell!], refusing);
  expect(view.type(cell!, '12')).toBe(false);
});

it('takes the circle or the cross that the cells around have: formulas count only this one', () => {
  setCurrentCultureInfo(1041);
  // The entries go into B3. B4 below it has ○ and C3 to its right has ×, which replace 〇 and ✕. ●
  // looks like neither, and 〇月 is more than a single mark.
  const { ws } = makeWorkbook({ B1: '○', B2: '△', B4: '○', C3: '×' });
  const typed = (['〇', '✕', '○', '●', '〇月'] as const).map((mark) => entryFor(ws, 2, 1, mark));
  expect(typed).toEqual(['○', '×', '○', '●', '〇月']);
  // Who writes one over another means it.
  expect(entryFor(ws, 3, 1, '◯')).toBe('◯');
  setCurrentCultureInfo(1033);
  expect(entryFor(ws, 2, 1, '✕')).toBe('✕');
});

it('takes no blanks at the end of a text that stands around it or in its list without them: formulas count only that', () => {
  const { ws } = makeWorkbook({ A1: 'No', B2: 'Yes' });
  // In A3, "No " becomes the No of A1. "Sum: " has no equal around it, and a lone blank would
  // leave nothing, so both stay.
  const typed = (...texts: string[]): string[] => texts.map((text) => entryFor(ws, 2, 0, text));
  expect(typed('No ', 'Sum: ', ' ')).toEqual(['No', 'Sum: ', ' ']);
  // With a list on the cell the list decides: "No " keeps its blank although A1 still says No.
  setValidation(ws, cells('A3'), make({ type: Type.List, formula1: '"Paid,Owing"' }));
  expect(typed('Paid ', 'No ')).toEqual(['Paid', 'No ']);
});

it('goes on with a column of codes, and with no other one', () => {
  const { ws } = makeWorkbook({
    ...{ A1: 'Phone', A2: "'0176 1234567", A3: "'+49 151 1", B1: 'Code', B2: "'01067", B3: "'10115" },
    ...{ C2: "'120", C3: "'90", D2: "'0151", D3: '5', E3: 'Zero', H3: "'٠١٠٢٣" },
  });
  // Rows count from one here, as in cell names, but columns from zero: 5, 0 is A5.
  const typed = (row: number, col: number, value: string): string => entryFor(ws, row - 1, col, value);
  // Somebody without a phone may stand between.
  const phones = ['01761234567', '+491761234', '176', '05/08/1990'].map((value) => typed(5, 0, value));
  // A leading zero or plus would be lost in a number, so these two become texts. 176 has neither,
  // and the last one is a date.
  expect(phones).toEqual(["'01761234567", "'+491761234", '176', '05/08/1990']);
  // 20095 has no leading zero, but 01067 above shows that the column holds codes. 1.5 can't be one
  // of them.
  expect([typed(4, 1, '20095'), typed(4, 1, '1.5')]).toEqual(["'20095", '1.5']);
  // As input methods type it, and below others in its own digits.
  expect([typed(4, 1, '０１０６９'), typed(4, 7, '٠١٠٢٤')]).toEqual(["'01069", "'٠١٠٢٤"]);
  // None of these has codes to go on with: C has texts without a leading zero, D3 is a number, E3
  // is a word, and F1 has nothing above it.
  expect([typed(4, 2, '60'), typed(4, 3, '07'), typed(4, 4, '07'), typed(1, 5, '07')]).toEqual([
    '60',
    '07',
    '07',
    '07',
  ]);
  // The first entry goes on with those below it.
  ws.getRange2('B2')!.setValue('');
  // With only 10115 below and the heading above, the leading zero makes 01069 a text, while 20095
  // stays a number.
  expect([typed(2, 1, '01069'), typed(2, 1, '20095')]).toEqual(["'01069", '20095']);
  // Versions, days and numbers that are texts are no telephone numbers.
  const below = (text: string, value: string): string => {
    ws.getRange2('G1')!.setValue(`'${text}`);
    return typed(2, 6, value);
  };
  expect(['1.2.3', '31.12.2024', '120'].map((text) => below(text, '+5'))).toEqual(['+5', '+5', '+5']);
  expect([below('1.2.3', '07'), below('+49', '+7'), below('555-123-4567', '+15551234567')]).toEqual([
    '07',
    "'+7",
    "'+15551234567",
  ]);
});

it('goes on with codes of goods that are texts, and types prices below one as numbers', () => {
  const { ws } = makeWorkbook({
    ...{
      A1: "'8471.30.00",
      A2: "'2204.10",
      B1: 'Code',
      B2: "'0901.21",
      C1: "'8471.30.00",
      D1: "'1250.50",
      D2: "'1300.50",
    },
    ...{ E1: "'8471.30.00", E2: "'2204.10" },
    ...{ F1: 'Code', F2: "'8471.30.00", F3: "'2204.10", F4: "'8528.72", F5: "'8471.40" },
    ...{ G1: "'8471.30.00", G3: "'8528.72.00" },
  });
  // A number format on the cell outweighs the codes above it.
  ws.getRange2('E3')!.setNumFormat('0.00');
  const typed = (cell: string, value: string): string => {
    const { r1, c1 } = ws.getRange2(cell)!.bbox;
    return entryFor(ws, r1, c1, value);
  };
  // As a number 2204.20 would lose its last zero and 0901.22 its first.
  expect([typed('A3', '2204.20'), typed('A2', '2204.20'), typed('B3', '0901.22')]).toEqual([
    "'2204.20",
    "'2204.20",
    "'0901.22",
  ]);
  expect([typed('F2', '8471.50'), typed('F6', '2204.10')], 'the first and the last one').toEqual([
    "'8471.50",
    "'2204.10",
  ]);
  expect(typed('A3', '12.50')).toBe('12.50');
  // 1250.50 is built like the code 2204.10, yet stays a number: C2 has a single longer code above,
  // D has only amounts, E3 has its format, and G2 stands between codes of three groups.
  expect(['C2', 'D3', 'E3', 'G2'].map((cell) => typed(cell, '1250.50'))).toEqual(Array(4).fill('1250.50'));
});

it('keeps results apart from times and days where the one before is a text', () => {
  const { ws } = makeWorkbook({ A1: "'3:1", B1: "'2-1", C1: '3:01', D1: "'3:1", E1: '13/45' });
  ws.getRange2('D2')!.setNumFormat('h:mm');
  // Tries the cell of the first entry, the one below, and the third, which has an empty or unlike
  // cell directly above.
  const typed = (col: number, value: string): string[] => [0, 1, 2].map((row) => entryFor(ws, row, col, value));
  expect(typed(0, '10:12')).toEqual(["'10:12", "'10:12", '10:12']);
  expect(typed(0, '2-1')).toEqual(['2-1', '2-1', '2-1']);
  expect(typed(1, '1-4')).toEqual(["'1-4", "'1-4", '1-4']);
  expect(typed(2, '3:2')).toEqual(['3:2', '3:2', '3:2']);
  // D2 is formatted for times, so 3:2 is one there in spite of the text above.
  expect(typed(3, '3:2')).toEqual(["'3:2", '3:2', '3:2']);
  expect(typed(4, '12/45')).toEqual(['12/45', '12/45', '12/45']);
});

it('keeps catalogue numbers that look like days or large numbers below others that are texts', () => {
  const { ws } = makeWorkbook({ A1: "'3E5", B1: "'MARCH1", C1: 'Room1' });
  const typed = (col: number, value: string): string => entryFor(ws, 1, col, value);
  expect([typed(0, '3E6'), typed(1, 'SEP2')]).toEqual(["'3E6", "'SEP2"]);
  // The shape has to match as well: 36 has no letter, MAR2 is not built like 3E5 nor 3E6 like
  // MARCH1, and Room1 could never be read as a day.
  expect([typed(0, '36'), typed(0, 'MAR2'), typed(1, '3E6'), typed(2, 'MAR2')]).toEqual(['36', 'MAR2', '3E6', 'MAR2']);
});

it('reads times as such below those that another program has written as texts, but not among results', () => {
  const { ws } = makeWorkbook({ A1: "'08:30", A2: "'12:15", B1: "'11:9", B2: "'11:13" });
  const typed = (row: number, col: number, value: string): string => entryFor(ws, row, col, value);
  expect([typed(1, 0, '12:15'), typed(2, 0, '13:45')]).toEqual(['12:15', '13:45']);
  // 12:14 could be a time, but 11:9 in the same column has a single digit after the colon, as no
  // time in column A has.
  expect([typed(2, 1, '12:14'), typed(2, 1, '11:7'), typed(1, 1, '11:12')]).toEqual(["'12:14", "'11:7", "'11:12"]);
});

const apiFor = (sheet: Worksheet): kwe_spreadsheet_api =>
  Object.assign(Object.create(kwe_spreadsheet_api.prototype) as kwe_spreadsheet_api, {
    view: { sheet, activeCell: cells('C2')[0]! },
    changeSheet: (change: (sheet: Worksheet) => void) => change(sheet),
  });

it('shows days and times as limits with all that they say, and reads 7.30 as a time', () => {
  const { ws } = makeWorkbook({});
  const api = apiFor(ws);
  const limits = { type: Type.Date, formula1: '46145.5', formula2: '46146' };
  setValidation(ws, cells('C1:C4'), make(limits));
  const settings = api.kwe_getValidation();
  // 46145 is May 3, 2026, and the half is noon. A limit without a fraction shows no time.
  expect([settings.first, settings.second]).toEqual(['5/3/2026 12:00', '5/4/2026']);
  api.kwe_setValidation(settings, true);
  expect(validationAt(ws, 1, 2)).toMatchObject(limits);
  // Times are parts of a day: 7.5 / 24 is 0.3125 and 18 / 24 is 0.75.
  api.kwe_setValidation({ ...settings, type: Type.Time, first: '7.30', second: '18:00' }, true);
  expect(validationAt(ws, 1, 2)).toMatchObject({ formula1: '0.3125', formula2: '0.75' });
  // In such a cell 0:30 means half a minute, and the limits are shown with hundredths of a second.
  ws.getRange2('C2')!.setNumFormat('mm:ss');
  api.kwe_setValidation({ ...settings, type: Type.Time, first: '0:30', second: '5:00' }, true);
  expect([api.kwe_getValidation().first, api.kwe_getValidation().second]).toEqual(['0:30.00', '5:00.00']);
  expect(['1:30', '5:30'].map((typed) => refusingValidation(ws, 1, 2, typed) === null)).toEqual([true, false]);
});

it('keeps what the settings don’t ask for: how letters are typed, and that nobody hears of wrong entries', () => {
  const { ws } = makeWorkbook({});
  const own = make({ type: Type.Decimal, formula1: '1', formula2: '12.5', showErrorMessage: false });
  keepItem(own, V.ImeMode, new Uint8Array([3]));
  setValidation(ws, cells('C1:C4'), own);
  const api = apiFor(ws);
  // Where people write a comma, "12.5" is a day in May.
  setCurrentCultureInfo(1031);
  // The active cell is C2, but C1 is looked at next: with true, the change reaches the other cells
  // of the same rule. The limit 12.5 must survive being shown and read back.
  api.kwe_setValidation({ ...api.kwe_getValidation(), prompt: 'Whole' }, true);
  const changed = validationAt(ws, 0, 2)!;
  const lists = ['early;late', '7,5;8'].map((first) => {
    api.kwe_setValidation({ ...api.kwe_getValidation(), type: Type.List, first }, true);
    return validationAt(ws, 1, 2)!.formula1;
  });
  // Only 7,5;8 is unclear, as it has both signs. 7,8 has no semicolon, and in a formula the commas
  // belong to its numbers.
  const unclear = ['early;late', '7,5;8', '7,8', '=SUM(A1;7,5)'].filter((typed) => api.kwe_hasCommasInValues(typed));
  // Set back before the expectations, so that one that fails doesn't leave the next case with this
  // culture.
  setCurrentCultureInfo(1033);
  expect([lists, unclear]).toEqual([['"early,late"', '"7,5;8"'], ['7,5;8']]);
  expect([changed.prompt, changed.formula2, changed.showErrorMessage, keptOf(changed)]).toEqual([
    'Whole',
    '12.5',
    false,
    [{ item: V.ImeMode, bytes: new Uint8Array([3]) }],
  ]);
});

it('types amounts below a heading of digits, or apart from a list of codes, as numbers', () => {
  const { ws } = makeWorkbook({ B2: "'01", C2: "'0400", D1: 'Code', D2: "'01067", D3: "'10115" });
  expect([entryFor(ws, 2, 1, '250'), entryFor(ws, 2, 2, '1200')]).toEqual(['250', '1200']);
  // D4 directly follows the codes; D5 has an empty cell between, so the amount there is a number.
  expect([3, 4].map((row) => entryFor(ws, row, 3, '20095'))).toEqual(["'20095", '20095']);
  // Such headings may have others above them.
  const headings = { F1: 'Month', F2: "'01", G2: "'02", I1: '2025', I2: "'01" };
  for (const [place, text] of Object.entries(headings)) ws.getRange2(place)!.setValue(text);
  expect([5, 6, 8].map((col) => entryFor(ws, 2, col, '250'))).toEqual(['250', '250', '250']);
  // So are those below amounts that another program has written as texts.
  for (const [row, text] of ["'120", "'250"].entries()) ws.getCell3(row, 10).setValue(text);
  // Neither 120 nor 250 starts with a zero, so nothing marks column K as codes.
  expect(entryFor(ws, 2, 10, '300')).toBe('300');
});
