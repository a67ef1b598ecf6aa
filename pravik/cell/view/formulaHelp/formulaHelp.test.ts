/*
 * Checks the helpers behind typing a formula and the notices that follow an entry. The first tests
 * give short texts or small workbooks to the helpers and compare what these answer. The later ones
 * mostly type through WorkbookView on a view that viewOf puts together, with vi.fn callbacks on
 * its listener that record what a person would be told. Many cases stand in tables that pair cell
 * contents and typed text with the expected range, formula or list of cells. The current culture
 * and the stubbed globals are shared between tests, so they are put back after each one; tests
 * that compute call startCalculation before they make their workbook.
 */
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { setCurrentCultureInfo } from '../../../common/numbers/culture.ts';
import { Range } from '../../base/Range.ts';
import { getSqRefString } from '../../base/rangeCache.ts';
import { readConditionalFormats } from '../../binary/ruleItems.ts';
import { startCalculation } from '../../calculation/Calculation.ts';
import { functionTexts as russian } from '../../calculation/functions/help.ru.ts';
import { functionTexts } from '../../calculation/functions/help.ts';
import { functionNames, functionOf } from '../../calculation/functionTable.ts';
import { changeNames } from '../../names/definedNames.ts';
import { CSheetProtection } from '../../protection/CSheetProtection.ts';
import { addRule } from '../../rules/editRules.ts';
import { ruleOfRequest } from '../../rules/ruleRequest.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { addTable } from '../../tables/tableCommands.ts';
import { openXlsx } from '../../testing/files.ts';
import { makeList, makeWorkbook, reopen } from '../../testing/workbooks.ts';
import { EntryNotices } from '../EntryNotices.ts';
import { WorkbookView } from '../WorkbookView.ts';
import { cellsToSum, shownAbove, startOfSum, sumsFor } from './autoSum.ts';
import { callAt, columnAt, isReferencePlace, partsOf, placeOfFunction, wordAt } from './formulaParts.ts';
import { argumentsUpTo, loadFunctionHelp } from './functionHelp.ts';
import { changeBeforeTotals } from './growTotal.ts';
import { meantEntry } from './meantEntry.ts';

afterEach(() => {
  // The culture belongs to the whole module and not to a workbook. Tests here switch it to 1031 or
  // 1030, and without this line a later one would read commas, points and argument separators in
  // another way than its table expects.
  setCurrentCultureInfo(1033);
  // Takes away the document that the test of loadFunctionHelp puts in place, so that later tests
  // run without it.
  vi.unstubAllGlobals();
});

/** The place of "|" in a typed text, and the text without it. */
const at = (text: string): [parts: ReturnType<typeof partsOf>, caret: number] => [
  partsOf(text.replace('|', '')),
  text.indexOf('|'),
];

it('knows the references of a formula that is typed', () => {
  // The text mixes references with things that only resemble them: LOG10 is a function because a
  // bracket follows, "D4" stands in quotes, [A1] is a column of a table, and A1B goes on after the
  // row number. The doubled quotes belong to the name of the sheet and don't end it.
  const text = `=SUM(A1:$B$2,'My ''own'' sheet'!C3)*LOG10(B:B)&"D4"+5:5-Sales[[#This Row],[A1]]+A1B`;
  const found = partsOf(text).filter(({ kind }) => kind === 'reference');
  expect(found.map((part) => part.text)).toEqual(['A1:$B$2', "'My ''own'' sheet'!C3", 'B:B', '5:5']);
  // Each part carries its place in the typed text, counted with the leading "=" and with an end
  // that is exclusive. Cutting the text there must give the part again, or whatever marks or
  // replaces a reference would hit the wrong characters.
  expect(found.every(({ start, end, text: own }) => text.slice(start, end) === own)).toBe(true);
});

// The columns are the text with its caret, the function around the caret, the argument counted
// from 0, whether a reference may go there, and the word being typed. In the IF case the comma
// within AND( ) and the one within quotes belong to inner parts, so two commas are left and the
// argument is 2. A plain bracket as in SUM((A1+ opens no call, and the commas of {1,2} separate no
// arguments.
it.each([
  ['=SUM(|', 'SUM', 0, true, undefined],
  ['=sum(A1,|', 'SUM', 1, true, undefined],
  ['=IF(AND(A1,B1),"a,b",2|)', 'IF', 2, false, undefined],
  ['=SUM((A1+|', 'SUM', 0, true, undefined],
  ['=SUM(A1)|', undefined, undefined, false, undefined],
  ['=AVERAGE({1,2},AV|', 'AVERAGE', 1, false, 'AV'],
  ['=LOG1|', undefined, undefined, false, 'LOG1'],
  ['="a+|', undefined, undefined, false, undefined],
  ['=|', undefined, undefined, true, undefined],
  ['=A1×|', undefined, undefined, true, undefined],
])('sees where %s is', (text, name, argument, canRefer, word) => {
  const [parts, caret] = at(text);
  // Outside a call there is no name and no argument to compare, so both sides become an empty
  // object, whether callAt answers null or undefined.
  expect(callAt(parts, caret) ?? {}).toEqual(name ? { name, argument } : {});
  expect(isReferencePlace(parts, caret)).toBe(canRefer);
  expect(wordAt(parts, caret)?.text).toBe(word);
});

it('sees which column of a table is typed', () => {
  const text = '=SUM(Sales[@Am';
  // Counted from 0, the bracket is at 10 and the @ at 11, so the name of the column starts at 12.
  // The @ is not part of the text that is to be completed.
  expect(columnAt(text, text.length)).toEqual({ table: 'Sales', start: 12, text: 'Am' });
  // With the closing bracket the column is finished, and there is nothing left to complete.
  expect(columnAt(`${text}]`, text.length + 1)).toBeNull();
});

it('separates arguments as the culture does', () => {
  setCurrentCultureInfo(1031);
  // In this culture 1,5 is one number and the semicolon ends the argument, so the caret is in the
  // second one, whose index is 1.
  expect(callAt(...at('=SUM(1,5;|'))).toEqual({ name: 'SUM', argument: 1 });
});

// The columns are the text with its caret, what stays before and behind the new function, and the
// call that it takes in, if there is one. A text without "=" is dropped for a new formula. Behind
// a finished operand a "+" is added, so =A1*2 becomes =A1*2+. Where a call ends at the caret, that
// call is lifted out with its arguments: =1+SUM(A1, "x,y")/2 leaves =1+ and /2, and the comma in
// quotes splits nothing.
it.each([
  ['|', '=', '', null],
  ['text|', '=', '', null],
  ['=A1*2|', '=A1*2+', '', null],
  ['=A1*|2', '=A1*', '2', null],
  ['=1+SUM(A1, "x,y")|/2', '=1+', '/2', 'SUM A1 "x,y"'],
  ['=IF(A1>1,SUM(B1,C1)|', '=IF(A1>1,', '', 'SUM B1 C1'],
  ['=IF(A1>1,|', '=IF(A1>1,', '', null],
])('puts a function into %s', (text, before, after, call) => {
  const caret = text.indexOf('|');
  const place = placeOfFunction(text.replace('|', ''), caret, caret);
  // A call is flattened to its name and arguments with spaces between them. Without one, the null
  // of place.call passes through && and is compared as it is.
  expect([place.before, place.after, place.call && [place.call.name, ...place.call.args].join(' ')]).toEqual([
    before,
    after,
    call,
  ]);
});

describe('the help on functions', () => {
  // Reads one function from each line of the form NAME(arguments) description. An empty pair of
  // brackets needs its own branch, because splitting an empty string gives one empty text, and PI
  // would then seem to take an argument.
  const rows = (texts: string): [string, string[]][] =>
    Array.from(texts.matchAll(/^([\w.]+)\((.*?)\) .+$/gm), ([, name, args]) => [name!, args ? args.split(', ') : []]);
  const all = Object.values(functionTexts).flatMap(rows);

  it('has all functions: the others are not offered to those who type', () => {
    startCalculation();
    // People write two of them as signs: @A1 and A1#.
    const known = new Set(['SINGLE', 'ANCHORARRAY', ...all.map(([name]) => name)]);
    // Comparing a list with an empty one, and not a count with 0, makes a failing run print the
    // names that have no help.
    expect(functionNames().filter((name) => !known.has(name))).toEqual([]);
  });

  it('names as many arguments as the functions take, in each language', () => {
    startCalculation();
    // These take one value, too, which is of no use to anybody.
    const lenient = ['IMSUB', 'IMDIV'];
    // An argument in square brackets may be left out, and a final "…" means that the last ones
    // repeat. So NAME(a, [b]) must need 1 and take at most 2, while NAME(a, [b], …) must need 1
    // and take at least 255. The "…" itself is cut off before counting. A help text for a function
    // that functionOf doesn't know fails here, too, as there is nothing to destructure.
    const wrong = all.filter(([name, args]) => {
      const { least, most } = functionOf(name)!;
      const isRepeated = args.at(-1) === '…';
      const named = isRepeated ? args.slice(0, -1) : args;
      const needed = named.filter((one) => !one.startsWith('[')).length;
      return !lenient.includes(name) && (needed !== least || (isRepeated ? most < 255 : most !== named.length));
    });
    expect(wrong).toEqual([]);
    // Names of arguments differ between languages, so they are reduced to whether they start with
    // a bracket. Two helps are equal if they have the same functions with required, optional and
    // repeated arguments in the same places: (a, [b], …) becomes "false,true,…".
    const shape = (list: [string, string[]][]) =>
      new Map(list.map(([name, args]) => [name, args.map((one) => (one === '…' ? '…' : one[0] === '[')).join()]));
    expect(shape(rows(russian))).toEqual(shape(all));
  });

  it('goes on with arguments that can follow', async () => {
    // The expected names below are English, so the language of the page is set before the help is
    // loaded.
    vi.stubGlobal('document', { documentElement: { lang: 'en' } });
    const helps = await loadFunctionHelp();
    const names = (name: string, argument: number): string => argumentsUpTo(helps.get(name)!, argument).join(' ');
    expect(names('SUM', 3)).toBe('number1 [number2] [number3] [number4] …');
    // The first argument is called "sum range", so index 5 is [range3]. Its [criteria3] comes
    // along because the two repeat as a pair; a range without its criterion would show a call that
    // can't be finished.
    expect(names('SUMIFS', 5)).toBe('sum range range1 criteria1 [range2] [criteria2] [range3] [criteria3] …');
    expect(names('PI', 0)).toBe('');
  });
});

describe('the cells that a sum adds', () => {
  // Column B starts with a date, which is not added: B4 gets B2:B3. Free cells right above are
  // bridged, so B6 gets B2:B5, but B5 has a number directly to its left and takes A5 instead. The
  // text in C3 ends the range of C5, while the error in E2 stays within that of E4.
  const cells = { B1: '1/5/2024', B2: '3', B3: '4', A5: '7', C2: '1', C3: 'x', C4: '2', E1: '5', E2: '#N/A', E3: '2' };
  const otherCommas = { H1: '5', H2: '1,5', H3: '2' };
  // G3 is itself a sum and closes its group, so a sum in G5 adds what came after it, the -1 in G4.
  // Taking in G3 as well would count 8 and 3 once more.
  const discounted = { G1: '8', G2: '3', G3: '=SUM(G1:G2)', G4: '-1' };

  it.each([
    ['B4', 'B2:B3'],
    ['B6', 'B2:B5'],
    ['B5', 'A5'],
    ['C5', 'C4'],
    ['D3', undefined],
    ['E4', 'E1:E3'],
    ['F9', undefined],
    ['G5', 'G4'],
    ['H4', 'H1:H3'],
  ])('in %s', (name, expected) => {
    const { ws } = makeWorkbook({ ...cells, ...otherCommas, ...discounted });
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    // Where there is nothing to add, cellsToSum gives no range, and the optional call turns that
    // into the undefined of the table.
    expect(cellsToSum(ws, r1, c1)?.getName()).toBe(expected);
  });

  // The two cases for A6 differ in A5 alone. With the number 4 there, the sum in A3 closes the
  // group before it and A4:A5 is added. With a formula that reads A3, the sum is an amount of the
  // bill like the others, and the range starts with it.
  it.each([
    // The next group of a list, whatever its size.
    ['F1', { A1: '1', B1: '2', C1: '3', D1: '=SUM(A1:C1)', E1: '4' }, 'E1'],
    ['A6', { A1: '1', A2: '2', A3: '=SUM(A1:A2)', A4: '3', A5: '4' }, 'A4:A5'],
    // What is added to the sum of a bill.
    ['A6', { A1: '1', A2: '2', A3: '=SUM(A1:A2)', A4: '3', A5: '=(A3+A4)*19%' }, 'A3:A5'],
    // Beside totals, a column whose last row has no number gets its own; one without any adds them.
    ['C3', { A1: '1', A2: '2', A3: '=SUM(A1:A2)', B3: '=A3/9', C1: '4' }, 'C1:C2'],
    ['C3', { A1: '1', A2: '2', A3: '=SUM(A1:A2)', B3: '=SUM(B1:B2)', B1: '4' }, 'A3:B3'],
    ['C2', { A1: '1', B1: '2', C1: '=SUM(A1:B1)', A2: '4' }, 'A2:B2'],
    ['A2', { A1: '=SUM(B1:C1)', B1: '1', C1: '2', B2: '4' }, 'B2:C2'],
    // Below the sum of several groups: the last one, to which the others come.
    ['E2', { A1: '1', B1: '=SUM(A1)', D1: '=SUM(C1)', E1: '=SUM(B1,D1)', B2: '=SUM(A2)', D2: '=SUM(C2)' }, 'D2'],
  ])('of a group with its sum before %s', (name, content, expected) => {
    const { ws } = makeWorkbook(content);
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    expect(cellsToSum(ws, r1, c1)?.getName()).toBe(expected);
  });

  it.each([
    ['C4', 'SUM', 'C2:C3'],
    ['E4', 'SUM', 'E2:E3'],
    ['B5', 'AVERAGE', 'B2:B3'],
    ['F3', 'MAX', 'B3:D3'],
    ['G2', 'MIN', 'B2:D2'],
  ])('in %s for %s, behind other figures', (name, kind, expected) => {
    // Rows are separated by semicolons and cells by commas. B4 is a sum, so an average in B5 must
    // pass over it: 8 and 7 give 7.5, while the sum 15 among them would give 10. In the same way
    // MAX and MIN skip the figures in E and F at the end of the rows.
    const ws = makeList('Name,Mon,Tue,Wed,Sum;Ann,8,8,6,=SUM(B2:D2),=MAX(B2:D2);Ben,7,7,7,=SUM(B3:D3);All,=SUM(B2:B3)');
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    expect(cellsToSum(ws, r1, c1, kind)?.getName()).toBe(expected);
  });

  it('of an entry with free cells all around: its list tells where it begins', () => {
    const ws = makeList('Day,Ann,Ben,Max;Mon,8,,2;Tue,7;Wed,6;Thu,8,,3;Sum');
    // Row 5 and column 3 count from 0 and mean D6. Both D3:D4 above the last entry and C5 beside
    // it are free, so the neighbours of D5 alone would end the range there. The filled column A
    // shows that the list goes up to row 2.
    expect(cellsToSum(ws, 5, 3)?.getName()).toBe('D2:D5');
  });

  // The question in most cases is whether the first row holds headings or amounts. The numbers 1,
  // 2, 3, 4, 5 above shorter rows are left out, while 1, 2, 3, 4, 6 break the count and are added.
  // A year typed as a text ends the range, but a plain 2026 beside a name is an amount. Texts that
  // look like numbers don't interrupt a list that has real numbers, yet a column of such texts
  // alone gets no sum.
  it.each([
    ['weeks beside the name of a formula', 'Name,1,2,Sum;Ann,8,7,=B2+C2;Ben,6,8,=B3+C3', 'B2:B3'],
    ['months of people', 'Name,1,2,3,4,5;Ann,8,7;Ben,6,8', 'B2:B3'],
    ['a month without entries', 'Name,1,2,3,4,5;Ann,,7;Ben,,8', undefined],
    ['weeks without a name', ',27,28,29;Ann,8,7;Ben,6,8', 'B2:B3'],
    ['years after the first one', 'Begun,1,2,3;2023,8,7,6;2024,6,8', 'B2:B3'],
    ['entries that count on by chance', 'Ann,1,2,3;Ben,6,8,9', 'B1:B2'],
    ['rows that count on', ',1,2,3;Ann,2,3,4;Ben,3,4,5', 'B1:B3'],
    ['amounts', 'x,1,2,3,4,6;Ann,8,7;Ben,6,8', 'B1:B3'],
    ['a total above all that it adds', 'Name,Net;Sum,=SUM(B3:B4);fig,5;pear,6', 'B3:B4'],
    ['a number like a year', 'Rent,2026;fig,5;pear,6', 'B1:B3'],
    ['formulas that show nothing yet', 'Name,Net;fig,6;pear,=A9&""', 'B2:B3'],
    ['amounts of which some are texts', "Name,'12;fig,5;pear,'6;nut,'7.50-;oak,8;ash,'9", 'B2:B6'],
    ['texts alone', "Name,Size;fig,'38;pear,'40", undefined],
    ['a year that is a text', "fig,5;Name,'2026;pear,6", 'B3'],
    ['a year without entries', 'Name,2025,2026;fig,,5;pear,,6', undefined],
  ])('below %s', (_what, rows, expected) => {
    const ws = makeList(rows);
    // The number of rows is also the index, from 0, of the first row below the list. Column 1 is
    // B.
    expect(cellsToSum(ws, rows.split(';').length, 1)?.getName()).toBe(expected);
  });

  it('below weeks in bold letters', () => {
    const ws = makeList('Name,27,28,29;Ann,8,7;Ben,6,8');
    expect(cellsToSum(ws, 3, 1)?.getName()).toBe('B1:B3');
    // Only the letters change between the two checks, on the same sheet: 27, 28 and 29 count as
    // amounts until the first row is bold, and then the range starts one row later.
    ws.getRange2('A1:D1')!.setBold(true);
    expect(cellsToSum(ws, 3, 1)?.getName()).toBe('B2:B3');
  });

  it.each([
    // Years are headings, wherever they stand.
    ['B4', 'B2:B3'],
    ['H2', 'G2'],
    // The next row has its sum where the one above has it, but for the totals below them.
    ['D3', 'B3:C3'],
    ['D4', 'D2:D3'],
  ])('of a list by years in %s', (name, expected) => {
    // The totals in D3, B4 and C4 are added for the case D4 alone. The cases B4 and D3 ask about
    // these very cells, which have to be free then. Spreading false for the other names adds
    // nothing.
    const { ws } = makeWorkbook({
      ...{
        B1: '2024',
        C1: '2025',
        B2: '1',
        C2: '2',
        D2: '=SUM(B2:C2)',
        B3: '3',
        C3: '4',
        F2: '2024',
        F3: '2025',
        G2: '5',
      },
      ...(name === 'D4' && { D3: '=SUM(B3:C3)', B4: '=SUM(B2:B3)', C4: '=SUM(C2:C3)' }),
    });
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    expect(cellsToSum(ws, r1, c1)?.getName()).toBe(expected);
  });

  // Each case gives the selected cells, the content, and the sums as "place=ranges", with a
  // function other than the default at the end where one is meant. If the last row and column of
  // the selection are free, both are filled, the corner as well. If a row below is taken, the sums
  // move down but keep their ranges: with a text in A3, A4 adds A1:A2.
  it.each([
    ['A1:B3', { A1: '1', A2: '2', B1: '3', B2: '4' }, 'A3=A1:A2 B3=B1:B2'],
    ['A1:B2', { A1: '1', A2: '2', B1: '3', B2: '4', A3: 'x' }, 'A4=A1:A2 B4=B1:B2'],
    ['A1:C3', { A1: '1', A2: '2', B1: '3', B2: '4' }, 'A3=A1:A2 B3=B1:B2 C3=C1:C2 C1=A1:B1 C2=A2:B2'],
    ['A1:B1', { A1: '1', B1: '3' }, 'C1=A1:B1'],
    // Years that name columns get no sum.
    ['A1:C3', { A1: '2025', B1: '2026', A2: '1', B2: '3' }, 'A3=A2 B3=B2 C3=C1:C2 C2=A2:B2'],
    ['A1:D2', { B1: '2025', C1: '2026', A2: '1', C2: '3' }, 'D2=A2:C2'],
    [
      'A1:C4',
      { A1: '7', B1: 'Pay', A2: '1', B2: '=A2*2', A3: '3', B3: '=A3*2' },
      'A4=A2:A3 B4=B2:B3 C4=C2:C3 C2=A2:B2 C3=A3:B3',
    ],
    ['A1:B3', { A1: 'Name', A2: 'fig', A3: 'pear', B1: 'Kilos', B2: '3', B3: '4' }, 'B4=B2:B3'],
    ['A3:B3', { A1: '1', A2: '2', B1: '3', B2: '4' }, 'A3=A1:A2 B3=B1:B2'],
    ['A4:B4', { A1: '1', A2: '2', B1: '3', B2: '4' }, 'A4=A1:A3 B4=B1:B3'],
    // With totals, which count once.
    ['A1:B3', { A1: '1', A2: '2', A3: '=SUM(A1:A2)', B1: '4', B2: '5' }, 'B3=B1:B2'],
    ['A1:A3', { A1: '1', A2: '2', A3: '=SUM(A1:A2)' }, 'A4=A3'],
    ['A1:A3', { A1: '1', A2: '2', A3: '=SUM(A1:A2)' }, 'A4=A1:A2', 'MAX'],
    ['A1:A4', { A1: '1', A2: '=SUM(A1:A1)', A3: '2', A4: '=SUM(A3:A3)' }, 'A5=A2,A4'],
    ['A3:A4', { A1: '1', A2: '=SUM(A1:A1)', A3: '2', A4: '=SUM(A3:A3)' }, 'A5=A4'],
    ['A1:A4', { A1: '1', A2: '=SUM(A1:A1)', A3: '2', A4: '=SUM(A3:A3)' }, 'A5=A1,A3', 'MAX'],
    ['A1:A4', { A1: '9', A2: '1', A3: '2', A4: '=SUM(A2:A3)' }, 'A5=A1,A4'],
    ['A1:A4', { A1: '1', A2: '=SUM(A1:A1)', A3: '2', A4: '=SUM(A2:A3)' }, 'A5=A4'],
    ['A1:C1', { A1: '1', B1: '2', C1: '=SUM(A1:B1)' }, 'D1=C1'],
    ['A1:B2', { A1: '1', A2: '=SUM(A1:A1)', B1: '=SUM(A1:A1)', B2: '=SUM(A2:A2)' }, 'A3=A2 B3=B2'],
    // What isn't paid yet has no number.
    ['A4:B4', { A1: '1', A2: '2', A3: '3', B2: '4' }, 'A4=A1:A3 B4=B1:B3'],
    ['A4:B4', { A1: '1', A2: '2', A3: '3', B1: '4', B3: '5' }, 'A4=A1:A3 B4=B1:B3'],
    ['D1:D2', { A1: '1', B1: '2', C1: '3', A2: '4', C2: '5' }, 'D1=A1:C1 D2=A2:C2'],
    // Empty cells beside numbers, none of which counts another's sum.
    ['A3:A4', { A1: '1', A2: '2', D9: '1' }, 'A3=A1:A2 A4=A1:A2'],
    ['B1:C2', { A1: '1', A2: '2', D9: '1' }, 'B1=A1 C1=A1 B2=A2 C2=A2'],
    // Groups with sums of their own, below each other and side by side.
    [
      'A8:B8',
      { A1: '1', A2: '=SUM(A1:A1)', A4: 'South', A5: '2', A6: '3', A7: '=SUM(A5:A6)', B6: '4', B7: '5' },
      'A8=A2,A7 B8=B5:B7',
    ],
    ['F1:F2', { A1: '1', B1: '=SUM(A1:A1)', C1: '2', D1: '3', E1: '=SUM(C1:D1)', A2: '1' }, 'F1=B1,E1 F2=A2:E2'],
    ['A4:B4', { A1: '1', A2: '3', A3: '=SUM(A1:A2)', B1: '4', B2: '6', B3: '=SUM(B1:B2)' }, 'A4=A1:A2 B4=B1:B2', 'MAX'],
  ])('for the selection %s', (selected, content, expected, name?: string) => {
    // A selection may hold groups with totals. For groups of 1 and 2 with a sum each, adding A2
    // and A4 gives 3, while A1:A4 would give 6. MAX gets A1 and A3 instead, since a total is no
    // entry and could exceed the largest one.
    const { ws } = makeWorkbook(content);
    const sums = sumsFor(ws, ws.getRange2(selected)!.bbox, name);
    // Several ranges of one sum are joined by a comma, as in A5=A2,A4. The sums are compared as
    // one string, so their order counts, too.
    const shown = sums.map(
      ({ row, col, ranges }) =>
        `${ws.getCell3(row, col).bbox.getName()}=${ranges.map((range) => range.getName()).join()}`,
    );
    expect(shown.join(' ')).toBe(expected);
  });
});

it.each([
  ['right below the list', 'A5', 'A2:A4'],
  ['below its total', 'B6', 'B3:B5'],
  ['below a free row', 'A6', 'A3:A5'],
  ['beside it', 'C6', null],
])('a total %s counts what a filter shows', (_name, place, expected) => {
  const row = (number: number, ...values: [name: string, value: number][]): string =>
    `<row r="${number}">${values.map(([name, value]) => `<c r="${name}${number}"><v>${value}</v></c>`).join('')}</row>`;
  const rows = [row(3, ['A', 1], ['B', 1]), row(4, ['A', 2], ['B', 2]), row(5, ['B', 3])].join('');
  // The filter covers A1:B4 with its headings in row 1 and lets through a 1 in column A, that is
  // row 3 but not row 4. B5 lies just below the filtered area.
  const filter =
    '<autoFilter ref="A1:B4"><filterColumn colId="0"><filters><filter val="1"/></filters></filterColumn></autoFilter>';
  const ws = openXlsx({ sheet: `<sheetData>${rows}</sheetData>${filter}` }).getWorksheet(0)!;
  const { r1, c1 } = ws.getRange2(place)!.bbox;
  expect(shownAbove(ws, r1, c1)?.getName() ?? null).toBe(expected);
  const start = (ranges: string): string => startOfSum(ws, 'SUM', 6, [ws.getRange2(ranges)!.bbox]);
  // A sum over filtered rows starts with SUBTOTAL(9, because this leaves out the rows that a
  // filter hides. A7:C7 lies below the list and gets a plain SUM.
  expect([start('A2:A5'), start('A7:C7')]).toEqual(['SUBTOTAL(9,', 'SUM(']);
  // Another total counts nothing twice.
  ws.getRange2('A6')!.setValue('=SUM(A2:A5)');
  // Row 7 counted from 0 is that of A8. The range ends in A5, before the total that has just been
  // written to A6.
  expect(shownAbove(ws, 7, 0)?.getName()).toBe('A2:A5');
});

// A case gives the place and text of the entry, further cells, and the formula that one total must
// have afterwards. If a formula reads the list several times, its ranges grow together: for 1, 2
// and 4, SUM over COUNT is 7/3, but would be 7/2 if COUNT stayed behind.
it.each([
  ['A3', '4', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A3)'],
  ['A3:B4', '4', { A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A4)'],
  ['A3', '=A2*2', { A4: '=SUBTOTAL(9,$A$1:A$2)' }, 'A4', '=SUBTOTAL(9,$A$1:A$3)'],
  ['C1:D1', '4', { E1: '=SUM(A1:B1)' }, 'E1', '=SUM(A1:D1)'],
  ['A3', '4', { A4: '=ROUND(SUM(A1:A2)/COUNT(A1:A2),2)' }, 'A4', '=ROUND(SUM(A1:A3)/COUNT(A1:A3),2)'],
  // The total of all groups adds the new cell, too, and so does the one of its group.
  ['A3', '4', { A4: '=SUBTOTAL(9,A1:A2)', A5: '=SUBTOTAL(9,A1:A4)' }, 'A4', '=SUBTOTAL(9,A1:A3)'],
  ['A3', '4', { A4: '=SUM(A1:A2)', A5: '=SUM(A1:A4)/2' }, 'A4', '=SUM(A1:A3)'],
  // What it reads may come later, or be mended.
  ['A3', '=B3*2', { A2: '=B2*2', B2: '1', B3: 'x', A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A3)'],
  ['A3', '=B3*2', { B3: 'x', A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  ['A3', '4', { A3: '4..', A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A3)'],
  ['A4', '4', { A3: 'x', A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A2)'],
  // Sizes are none, though one of them is a number.
  ['C1', '42', { C1: 'M', D1: '=SUM(A1:B1)', B2: '3', C2: 'L', D2: '=SUM(A2:B2)' }, 'D1', '=SUM(A1:B1)'],
  // In a row, several numbers may not be known yet.
  ['A3', '4', { A3: '?', A4: '=SUM(A1:A2)', B2: '4', B3: '?', B4: '=SUM(B1:B2)' }, 'A4', '=SUM(A1:A3)'],
  // Free cells may lie before the total, and another one that adds the same behind it.
  ['C1', '4', { E1: '=SUM(A1:B1)' }, 'E1', '=SUM(A1:C1)'],
  ['A3', '4', { A6: '=SUM(A1:A2)', A7: '=A6*2', A8: '=MAX(A1:A2)' }, 'A8', '=MAX(A1:A3)'],
  ['A2', '4', { A2: '', A4: '=SUM(A1)' }, 'A4', '=SUM(A1:A2)'],
  // Rows and columns between may have no number yet.
  ['D1', '4', { C2: 'x', E1: '=SUM(A1:B1)' }, 'E1', '=SUM(A1:D1)'],
  ['A5', '4', { B3: 'x', B4: 'y', A6: '=SUM(A1:A2)' }, 'A6', '=SUM(A1:A5)'],
  ['A4', '4', { B3: 'Paid', A5: '=SUM(A1:A2)-A3' }, 'A5', '=SUM(A1:A2)-A3'],
  // What a total reads by itself belongs to it, also behind a slip. A dash stands for a number that isn't there.
  ['A3', '4', { A3: '4..', A4: '5', A5: '=SUM(A1:A2)+A4' }, 'A5', '=SUM(A1:A3)+A4'],
  ['A3', '4', { A4: '5', A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A2)'],
  ['A4', '4', { A3: '- €', A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A4)'],
  // Who fills a column anew begins within the list.
  ['A2:A3', '4', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A3)'],
  ['B1:C1', '4', { D1: '=SUM(A1:B1)' }, 'D1', '=SUM(A1:C1)'],
  ['A2:A3', '4', { A3: '3', A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  // Who fills in whole rows brings what their total leaves out, too.
  ['A5:C6', '4', { D5: '=SUM(A5:B5)', D6: '=SUM(A6:B6)' }, 'D6', '=SUM(A6:B6)'],
  // Something else lies between, or the total is about others.
  ['A4', '4', { A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A2)'],
  ['A3', '4', { A4: 'x', A5: '=SUM(A1:A2)' }, 'A5', '=SUM(A1:A2)'],
  ['A3', '4', { A3: '3', A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  ['A3', '4', { A4: '=SUM(A1:A1)' }, 'A4', '=SUM(A1:A1)'],
  ['A3', '4', { A4: '=SUM(B1:B2)' }, 'A4', '=SUM(B1:B2)'],
  ['A3', '4', { B2: '5', A4: '=SUMPRODUCT(A1:A2,B1:B2)' }, 'A4', '=SUMPRODUCT(A1:A2,B1:B2)'],
  ['A3', '4', { A4: '=SUM(A1:A2)', D9: '=SUM(A1:A2)' }, 'D9', '=SUM(A1:A2)'],
  // Names go on with the numbers by which one of them is looked up; other rows don't.
  [
    'B3',
    '4',
    { B2: '4', B4: '=INDEX($A$1:$A$2,MATCH(MIN(B1:B2),B1:B2,0))' },
    'B4',
    '=INDEX($A$1:$A$3,MATCH(MIN(B1:B3),B1:B3,0))',
  ],
  [
    'C2',
    '4',
    { A2: '2', B2: '3', D2: '=INDEX($A$1:$B$1,MATCH(MIN(A2:B2),A2:B2,0))' },
    'D2',
    '=INDEX($A$1:$C$1,MATCH(MIN(A2:C2),A2:C2,0))',
  ],
  ['C2', '4', { A2: '2', B2: '3', D2: '=SUMPRODUCT($A$1:$B$1,A2:B2)' }, 'D2', '=SUMPRODUCT($A$1:$B$1,A2:B2)'],
  // What is said of the others, a text and a discount are no entries.
  ['A3', '=SUM(A1:A2)/2', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  ['A3', '=A4*0.19', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  ['A3', 'x', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  ['A3', '10%', { A4: '=SUM(A1:A2)' }, 'A4', '=SUM(A1:A2)'],
  // The new cell has its place in a formula already: a rate, what was paid, the next quarter.
  ['A3', '4', { A4: '=SUM(A1:A2)+A3' }, 'A4', '=SUM(A1:A2)+A3'],
  ['C1', '4', { D1: '=SUM(A1:B1)*C1' }, 'D1', '=SUM(A1:B1)*C1'],
  ['A3', '4', { A4: '=SUM(A1:A2)', A5: '=A4-A3' }, 'A4', '=SUM(A1:A2)'],
  ['A3', '4', { A9: '=SUM(A1:A2)', A10: '=SUM(A3:A4)' }, 'A9', '=SUM(A1:A2)'],
  // The total of the next row leaves its target out.
  ['C1', '4', { D1: '=SUM(A1:B1)', B2: '3', C2: '5', D2: '=SUM(A2:B2)' }, 'D1', '=SUM(A1:B1)'],
])('lets a total count what comes into %s as %s', (place, text, cells, total, expected) => {
  // The cells of a case come last, so they replace the usual 1, 2 and 3 or, with an empty text,
  // clear them.
  const { ws } = makeWorkbook({ A1: '1', A2: '2', B1: '3', ...cells });
  const range = ws.getRange2(place)!;
  // The entry is made inside the callback because the totals depend on what the cell held before.
  // The same 4 in A3 extends a total if the cell was free or had a slip such as "4..", but not if
  // it replaces a 3 that the total already left out.
  changeBeforeTotals(ws, [range.bbox], () => range.setValue(text));
  expect(ws.getRange2(total)!.getValueForEdit()).toBe(expected);
});

// The additional brackets make the list of places one argument; otherwise it.each would spread it
// over two. The result must be the same in whichever order the cells are given.
it.each([[['A3', 'A5']], [['A5', 'A3']]])('lets a total count all that comes into %s', (places) => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', B3: 'x', B4: 'y', B5: 'z', A7: '=SUM(A1:A2)' });
  const ranges = places.map((place) => ws.getRange2(place)!);
  const cells = ranges.map(({ bbox }) => bbox);
  changeBeforeTotals(ws, cells, () => {
    for (const range of ranges) range.setValue('4');
  });
  expect(ws.getRange2('A7')!.getValueForEdit()).toBe('=SUM(A1:A5)');
});

/** Where people type, without a screen. */
function viewOf(ws: Worksheet, change = (action: () => void): boolean => (action(), true)): WorkbookView {
  const listener = {
    corrections: { switches: { links: true, newRows: true } },
    // Calls back at once, so that typing is finished when view.type returns and the tests can look
    // at the sheet in the next statement.
    withFontsFor: (_text: string, then: () => void) => then(),
    makeWaitingChanges() {},
  };
  const grownMark = { mark: () => {} };
  const own = { sheet: ws, listener, change, grownMark, mayType: () => true, fitCells: () => {} };
  // The view gets the methods of WorkbookView without running its constructor. Defining the
  // members as own properties also covers accessors of the same name on the prototype, where a
  // plain assignment would call a setter or throw.
  const view = Object.create(WorkbookView.prototype, Object.getOwnPropertyDescriptors(own)) as WorkbookView;
  // Comes last because EntryNotices needs the view that it belongs to, which doesn't exist
  // earlier.
  return Object.assign(view, { entryNotices: new EntryNotices(view) });
}

// What counts is the range that is really added. SUMIF with three arguments adds the third, so
// texts in A1:A4 matter when it stands there and not when it is merely compared. SUBTOTAL with 109
// adds and is reported, while 103 counts filled cells, texts included, and loses nothing.
it.each([
  ['=SUM(A1:A4)', ['A3']],
  ['=AVERAGE(A:A)', ['A3']],
  ['=SUBTOTAL(109,A1:A4)', ['A3']],
  ['=SUBTOTAL(103,A1:A4)', undefined],
  ['=SUMIFS(A1:A4,C1:C4,"x",D1:D4,2)', ['A3']],
  ['=SUMIF(C1:C4,"a,b",A1:A4)', ['A3']],
  ['=SUMIF(A1:A4,2,C1:C4)', undefined],
  // The first one names its column, unless somebody adds it up.
  ['=SUM(E:E)', ['E3']],
  ['=SUM(E1:E3)', ['E1', 'E3']],
  // Other cultures write 12.50 and 1.5 so.
  ['=SUM(F1:F3)', ['F2', 'F3']],
  ['=SUM(G1:G3)', ['G2', 'G3']],
  ['=SUM(H1:H5)', ['H2', 'H3']],
  ['=SUM(I1:I3)', ['I2', 'I3']],
])('tells which numbers are texts that %s leaves out', (total, texts) => {
  startCalculation();
  const named = { H1: '1', H2: 'N85,000', H3: '#500.00', H4: 'N12', H5: 'v1.10', I1: '1', I2: '50rb', I3: '1.5 juta' };
  const others = { F1: '1', F2: '12,50', F3: '1,5', G1: '1', G2: '△1,200', G3: '3만', ...named };
  const { ws } = makeWorkbook({ A1: "'2026", A2: '1', A3: "'2", A4: 'x', E1: "'38", E2: '1', E3: "'2", ...others });
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onTextsInTotal: told });
  // The same total is typed into two cells, but the texts are expected in one call: the second
  // cell would tell nothing new.
  for (const place of ['B9', 'B10']) view.type(ws.getRange2(place)!.bbox, total);
  const names = told.mock.calls.map(([found]) => found.map(({ range }: { range: Range }) => range.getName()));
  expect(names, 'once').toEqual(texts ? [texts] : []);
});

it.each([
  ['=SUM(A1:A4)', '£, $'],
  ['=SUM(A1:A2)', undefined],
  ['=SUMIF(B1:B4,"x",A1:A4)', undefined],
  ['=COUNT(A1:A4)', undefined],
  ['=SUM(A4:A5)', undefined],
  ['=SUM(A4:A5)', '$, kr', 1030],
])('tells of the currencies that %s adds up: %s', (total, currencies, culture = 1033) => {
  startCalculation();
  setCurrentCultureInfo(culture);
  const { ws } = makeWorkbook({ A1: '3', A2: '4', A3: '5', A4: '6', A5: '7', B1: 'x' });
  // The first three formats write the same currency in different ways, so SUM(A1:A2) mixes nothing
  // and SUM(A1:A4) names just two. Row n of column A gets format n, and the amounts themselves
  // don't matter.
  const formats = ['[$£-809]#,##0.00', '"£"0.00', '[$GBP] 0.00', '[$$-409]0.00', '#,##0.00\\ [$kr.-406]'];
  for (const [row, format] of formats.entries()) ws.getRange3(row, 0, row, 0).setNumFormat(format);
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onRefusal: told });
  for (const place of ['C9', 'C10']) view.type(ws.getRange2(place)!.bbox, total);
  // COUNT adds no amounts, and the SUMIF matches B1 alone, so a single currency is left. Neither
  // leads to a notice, though their ranges hold several.
  expect(told.mock.calls, 'once').toEqual(currencies ? [[c_oKweError.ID.CurrenciesInTotal, currencies]] : []);
});

it.each([true, false])('lets totals count what is typed only if it may stand: %s', (isAllowed) => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A4: '=SUM(A1:A2)' });
  // Plays a change that is refused: the entry is made, then taken back, and the answer is false.
  // If the total grew without regard to this answer, it would keep A1:A3 for an entry that no
  // longer exists.
  const change = (action: () => void): boolean => {
    action();
    if (!isAllowed) ws.getRange2('A3')!.setValue('');
    return isAllowed;
  };
  viewOf(ws, change).type(ws.getRange2('A3')!.bbox, '3');
  expect(ws.getRange2('A4')!.getValueForEdit()).toBe(isAllowed ? '=SUM(A1:A3)' : '=SUM(A1:A2)');
});

it.each([
  [true, '3'],
  [false, '=SUM(A1:A2)'],
])('a cell for texts shows the result of a function that was asked for: %s', (isAsked, shown) => {
  startCalculation();
  const { ws } = makeWorkbook({ A1: '1', A2: '2' });
  // The format for texts comes after the numbers in A1 and A2, which therefore still add up to 3.
  // A3 is free at this point, and its later entry meets the format.
  ws.getRange2('A1:A3')!.setNumFormat('@');
  viewOf(ws).type(ws.getRange2('A3')!.bbox, '=SUM(A1:A2)', isAsked);
  // Both cases offer the same formula for editing. They differ in what the cell shows: the result
  // if the function was asked for, otherwise the typed characters.
  expect([ws.getRange2('A3')!.getValue(), ws.getRange2('A3')!.getValueForEdit()]).toEqual([shown, '=SUM(A1:A2)']);
});

// A formula is reported if its range ends right before the new number. That isn't so if the range
// already reaches further, if the entry is a percentage or a text, or if it replaces a number that
// was there. When D1 already lies outside the sum of its row, D2 repeats what is known and is not
// reported.
it.each([
  [{ A1: '=SUM(A2:A3)', A2: '1', A3: '2', A5: '=SUM(A6:A7)' }, 'A4', '3', ['A1']],
  [{ A1: '=SUM(A3:A4)', A2: 'Sum', A3: '1', A4: '2' }, 'A5', '3', ['A1']],
  [{ A1: '=SUM(B1:C1)', B1: '1', C1: '2' }, 'D1', '3', ['A1']],
  [{ A1: '=SUM(B1:C1)', B1: '1', C1: '2', D1: 'x', A2: '=SUM(B2:C2)', B2: '1', C2: '2' }, 'D2', '3', ['A2']],
  // The row above has told it.
  [{ A1: '=SUM(B1:C1)', B1: '1', C1: '2', D1: '3', A2: '=SUM(B2:C2)', B2: '1', C2: '2' }, 'D2', '3', []],
  [{ A1: '=SUM(A2:A3)', A2: '1', A3: '2' }, 'A4', '19%', []],
  [{ A1: '=SUM(A2:A3)', A2: '1', A3: '2' }, 'A4', 'x', []],
  [{ A1: '=SUM(A2:A3)', A2: '1', A3: '2', A4: '5' }, 'A4', '3', []],
  [{ A1: '=SUM(A2:A9)', A2: '1', A3: '2' }, 'A4', '3', []],
  [{ A1: '1', A2: '2', A5: '=SUM(A1:A2)' }, 'A3', '3', []],
  // A balance of its own row.
  [{ A1: '1', A2: '2', B2: '=SUM(A$1:A2)' }, 'A3', '3', []],
])('tells which formulas above or before a list end before a new number: %o', (cells, place, text, short) => {
  startCalculation();
  const { ws } = makeWorkbook(cells);
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onShortFormulas: told });
  view.type(ws.getRange2(place)!.bbox, text);
  expect(told.mock.calls.flatMap(([found]) => found.map(({ range }: { range: Range }) => range.getName()))).toEqual(
    short,
  );
});

it.each([
  [1031, 'A4 3.20,A4 3,20', '=SUM(A1:A4)'],
  [1031, 'A4 3:20,A4 3,20,A5 1', '=SUM(A1:A5)'],
  [1031, 'A4 3 Euro,A4 3', '=SUM(A1:A4)'],
  [1033, 'A4 3/20,A4 3.20', '=SUM(A1:A4)'],
  // A discount stays one.
  [1033, 'A4 5%,A4 6%', '=SUM(A1:A3)'],
  // What was typed behind the slip before somebody saw it.
  [1031, 'A4 3.20,A5 4,A6 5,A4 3,20', '=SUM(A1:A6)'],
  // A total never counts the day of another slip.
  [1031, 'A4 3.20,A5 4.10,A4 3,20', '=SUM(A1:A3)'],
  [1031, 'A4 3.20,A5 4.10,A4 3,20,A5 4,10', '=SUM(A1:A5)'],
])('lets a total count an amount in place of a slip: in culture %s, %s', (culture, entries, expected) => {
  // The function table is set up first, then the culture, and the workbook last, so that its cells
  // and the entries are read by the same rules. In 1031 the amount is 3,20, and 3.20 is a slip
  // that the total leaves out until it is replaced.
  startCalculation();
  setCurrentCultureInfo(culture);
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', A8: '=SUM(A1:A3)' });
  const view = viewOf(ws);
  Object.assign(view.listener, { onRefusal: () => {}, onShortFormulas: () => {} });
  // Entries are separated by a comma with a capital letter behind it. The comma within 3,20 is
  // followed by a digit and stays in the text, so "A4 3.20,A4 3,20" gives two entries for A4.
  for (const [, place, text] of entries.matchAll(/([A-Z]\d) (.*?)(?:,(?=[A-Z])|$)/g))
    view.type(ws.getRange2(place!)!.bbox, text!);
  expect(ws.getRange2('A8')!.getValueForEdit()).toBe(expected);
});

it.each([
  ['7', 'A1:A5 COUNTIF($A$1:$A$5,A1)>1'],
  ['=SUM(A1:A4)', 'A1:A4 COUNTIF($A$1:$A$4,A1)>1'],
  ['5%', 'A1:A4 COUNTIF($A$1:$A$4,A1)>1'],
])('has what is typed below a list under its rule, unless it is something else: %s', (text, expected) => {
  startCalculation();
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: '3', A4: '4' });
  const rule = { kind: 'formula', formula: '=COUNTIF($A$1:$A$4,A1)>1', fill: 1, font: null } as const;
  addRule(ws, [ws.getRange2('A1:A4')!.bbox], ruleOfRequest(ws.workbook, rule, 'A1'));
  viewOf(ws).type(ws.getRange2('A5')!.bbox, text);
  // The area of the rule and the fixed range in its formula have to grow together. If $A$1:$A$4
  // stayed, a second 4 in A5 would be found once in the list, and neither of the two would be
  // marked. The relative A1 belongs to the first cell and stays as it is.
  expect(readConditionalFormats(ws).map((one) => `${getSqRefString(one.ranges)} ${one.formulas}`)).toEqual([expected]);
});

it('tells once in a table that results become days or times, and in each column that codes lose their zeros', () => {
  const { ws } = makeWorkbook({ A1: 'Team', A2: 'x' });
  const view = viewOf(ws);
  const told: unknown[] = [];
  Object.assign(view.listener, { onRefusal: (_notice: number, typed: string) => told.push(typed) });
  // B2, C2 and D3 lie in one table, so 1-2 is reported and the next two are not. Codes are counted
  // by column: 00124 follows 00123 in E and is silent, but 00125 opens column F. K9 lies apart
  // from the table and is told anew.
  const entries = ['B2 1-2', 'C2 3-1', 'D3 2:1', 'E2 00123', 'E3 00124', 'F2 00125', 'K9 4-1'];
  for (const entry of entries) {
    const [place, text] = entry.split(' ');
    view.type(ws.getRange2(place!)!.bbox, text!);
  }
  expect(told).toEqual(['1-2', '00123', '00125', '4-1']);
});

/**
 * The list of the following table: names in A2:A4 and the amounts 1, 2 and 3 in B2:B4, with row 5
 * as the first free one. A case can add cells to it or replace some.
 */
const list = { A1: 'Item', B1: 'Net', A2: 'x', B2: '1', A3: 'y', B3: '2', A4: 'z', B4: '3' };
// Each case gives additional cells, the entries in the order of typing, and the cells of the
// formulas that are reported. With =SUM(B2:B4) in E1, a 4 in B5 leaves E1 at 6 although the list
// now adds up to 10. The same formula in B7, below the entry, grows by itself and needs no notice.
it.each([
  [{ E1: '=SUM(B2:B4)' }, 'B5 4', ['E1']],
  [{ E1: '=SUM(B2:B4)' }, 'B5 4,B6 5', ['E1']],
  [{ E1: '=SUM(B2:B4)', B7: '=SUM(B2:B4)' }, 'B5 4', ['E1']],
  [{ E4: '=SUM(B2:B4)' }, 'B5 4', ['E4']],
  // One message for each new row, though several columns are added up.
  [{ C1: 'Tax', C2: '1', C3: '2', C4: '3', E1: '=SUM(B2:B4)', E2: '=SUM(C2:C4)' }, 'B5 4,C5 4', ['E1', 'E2']],
  [{ D2: 'x', E2: '=SUMIF(A$2:A$4,D2,B$2:B$4)', D3: 'y', E3: '=SUMIF(A$2:A$4,D3,B$2:B$4)' }, 'B5 4', ['E2', 'E3']],
  // Totals below take in the entry, but for those that read the list by its name.
  [{ B7: '=MAX(Nets)', B8: '=MIN(B2:B4)', B9: '=SUM(Nets)+SUM(C2:C4)' }, 'B5 4', ['B7', 'B9']],
  // Those that read several lists, or that of another column, stay as they are.
  [{ B7: '=SUM(B2:B4)', B8: '=SUMIF(A2:A4,"x",B2:B4)', A9: '=SUM(B2:B4)' }, 'B5 4', ['B8', 'A9']],
  // Those that name their numbers one by one take none in.
  [{ B7: '=B2+B3+B4' }, 'B5 4', ['B7']],
  [{ B7: '=SUM(B2:B3)+B4' }, 'B5 4', ['B7']],
  [{ E1: '=B3+B4' }, 'B5 4', []],
  // Two numbers are no list, what stands before one is its name, and a place in another total is kept for the next group.
  [{ B7: '=B3+B4' }, 'B5 4', []],
  [{ C2: '1', D2: '2', E2: '=B2+C2+D2' }, 'A2 7', []],
  [{ B7: '=B2+B3+B4', B8: '=SUM(B2:B6)' }, 'B5 4', []],
  // The last amount isn't known yet.
  [{ B4: 'open', E1: '=SUM(B2:B4)' }, 'B5 4', ['E1']],
  // Another total has taken the entry in.
  [{ B7: '=SUM(B2:B4)', B8: '0.19', B9: '=SUM(B2:B4)*0.19' }, 'B5 4', ['B9']],
  // Shares of the whole list, and the sum of a quarter beside its last month.
  [{ C3: '=B3/SUM(B$2:B$4)', C4: '=B4/SUM(B$2:B$4)' }, 'B5 4', ['C3', 'C4']],
  [{ C4: '=SUM(B2:B4)', B7: '=SUM(B2:B4)' }, 'B5 4', []],
  // The last row was an expense.
  [{ B4: '', C4: '3', C7: '=SUM(B2:B4)-SUM(C2:C4)' }, 'B5 4', ['C7']],
  // Nor does anybody hear more of a row with each of its cells: of what the last one lacked, or of the closing balance.
  [
    { B4: '', C4: '3', F1: '=COUNTA(A2:A4)', F2: '=SUM(B2:B4)', F3: '=SUM(C2:C4)' },
    'A5 x,B5 4,C5 5',
    ['F1', 'F2', 'F3'],
  ],
  [{ C2: '=B2', C3: '=C2+B3', C4: '=C3+B4', E1: '=COUNTA(A2:A4)', E2: '=C4' }, 'A5 x,B5 4', ['E1', 'E2']],
  [{ C2: '=B2', C3: '=C2+B3', C4: '=C3+B4', C6: '=C4' }, 'C5 =C4+B5,B5 4', ['C6']],
  // Another formula reads the next cells, or those of a part.
  [{ E1: '=SUM(B2:B4)', E2: '=SUM(B5:B7)' }, 'B5 4', []],
  [{ E1: '=SUM(B2:B4)', E2: '=E1*B5' }, 'B5 4', []],
  [{ E1: '=SUM(B2:B4)-B5' }, 'B5 4', []],
  [{ E1: '=SUM(B3:B4)' }, 'B5 4', []],
  [{ E1: '=SUM(B2:B99)', E2: '=SUM(B:B)' }, 'B5 4', []],
  // The list has more rows, of which a part is meant.
  [{ A5: 'April', A6: 'May', E1: '=SUM(B2:B4)' }, 'B5 4', []],
  [{ E1: '=SUM(B2:B4)' }, 'B5 4%', []],
  [{ E1: '=SUM(B2:B4)' }, 'B6 4', []],
  // Words that the list has already, or in a row that goes on with its numbers; others may be remarks.
  [{ A4: 'x', A7: '=COUNTIF(A2:A4,"x")', E1: '=COUNTIF(A2:A4,"y")' }, 'A5 x', ['E1', 'A7']],
  [{ A6: 'Sum', B4: '', C4: '3', C6: '=SUM(C2:C4)', E1: '=COUNTIF(A2:A4,"x")' }, 'A5 x', ['E1']],
  [{ B7: '=SUM(B2:B4)', E1: '=COUNTA(A2:A4)' }, 'A5 new,B5 4', ['E1']],
  [{ E1: '=COUNTA(A2:A4)' }, 'B5 4,A5 new', ['E1']],
  // Ticks, which the last child lacks, and a remark among payments of which the last one is missing.
  [{ C2: '✓', C3: '✓', C7: '=COUNTA(C2:C4)' }, 'A5 new,C5 ✓', ['C7']],
  [{ B4: '', C4: '3', B7: '=SUM(B2:B4)', C7: '=SUM(C2:C4)' }, 'B5 cheque,C5 4', []],
  [{ C1: 'Paid', E1: '=SUM(C2:C4)' }, 'A5 new,C5 cheque', []],
  // Both days of a register at once, and counts that stand right below the new child.
  [
    { C2: '/', D2: '/', C3: '/', D3: '/', C4: '/', D4: '/', C6: '=COUNTIF(C2:C4,"/")', D6: '=COUNTIF(D2:D4,"/")' },
    'C5 /,D5 /',
    ['C6', 'D6'],
  ],
  [{ A6: 'Pears', B6: '=COUNTIF(A2:A4,"x")' }, 'A5 x', ['B6']],
  // How often somebody serves, in whatever column of a rota, and an address in a list; but not running totals.
  [{ C2: 'x', C3: 'y', C4: 'z', E1: '=COUNTIF(A2:C4,"x")' }, 'C5 x,A5 y', ['E1']],
  [{ E1: '=VLOOKUP("x",A2:B4,2,FALSE)' }, 'B5 4', ['E1']],
  [{ C2: '5', C3: '6', C4: '7', B7: '=SUM(B2:C4)' }, 'B5 4', ['B7']],
  [{ C2: '5', C3: '6', C4: '7', D3: '=SUM(B$2:C3)', D4: '=SUM(B$2:C4)' }, 'B5 4,C5 4', []],
  // The first guest in a new bed, which was not there the day before, below one that is free today; and a heading over free cells.
  [{ C2: 'Ann', C3: 'Bo', C4: 'Cy', D2: 'Ann', D3: 'Bo', D6: '=COUNTA(D2:D4)' }, 'B5 4,D5 Di', ['D6']],
  [{ C1: 'Paid', C6: '=COUNTA(C2:C4)' }, 'A5 new,B5 4,C5 cheque', []],
  // Days above the guests and the hours of each.
  [{ C1: '1/4/2027', C2: 'Ann', C3: 'Bo', C4: 'Cy', C6: '=COUNTA(C2:C4)' }, 'B5 4,C5 Di', ['C6']],
  [{ B1: '1/4/2027', E1: '=SUM(B2:B4)' }, 'B5 4', ['E1']],
  [{ E1: '=COUNTA(A2:A4)' }, 'A5 Checked', []],
  [{ A5: 'y', E1: '=COUNTA(A2:A4)' }, 'A6 x', []],
  // Between the list and its total, something may part them: a free row, a slip, or what isn't known yet.
  [{ B9: '=SUM(B2:B4)' }, 'B6 4', ['B9']],
  [{ B5: '3/20', B9: '=SUM(B2:B4)' }, 'B6 4,B7 5', ['B9']],
  [{ B5: '3 pounds', B9: '=SUM(B2:B4)' }, 'B6 4', ['B9']],
  [{ B5: 'unknown', B9: '=SUM(B2:B4)' }, 'B6 4', ['B9']],
  [{ B6: 'Rates', B9: '=SUM(B2:B4)' }, 'B7 4', []],
  [{ B9: '=SUM(B2:B4)+B6' }, 'B6 4', []],
  [{ B9: '=SUM(B2:B4)' }, 'B6 4%', []],
  // An amount in place of a slip is as new as one in a free cell.
  [{ E1: '=SUM(B2:B4)' }, 'B5 3/20,B5 3.20', ['E1']],
  // Running totals beside the list, and averages of the last days.
  [{ E3: '=SUM(B$2:B3)', E4: '=SUM(B$2:B4)' }, 'B5 4', []],
  [{ E4: '=AVERAGE(B2:B4)', E5: '=AVERAGE(B3:B5)' }, 'B5 4', []],
])('tells once which totals elsewhere leave out what comes below a list: %o, %s', (cells, entries, short) => {
  startCalculation();
  const { workbook, ws } = makeWorkbook({ ...list, ...cells });
  // The name refers to B2:B4 with fixed references. A total that reads the list through it has no
  // range of its own that could grow, so it is reported even below the list.
  changeNames(workbook, [{ Name: 'Nets', Ref: `${ws.getName()}!$B$2:$B$4`, LocalSheetId: null, Hidden: null }]);
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onShortFormulas: told });
  // Entries are split at commas and then at spaces, so a text in this table can contain neither.
  for (const entry of entries.split(',')) {
    const [place, text] = entry.split(' ');
    view.type(ws.getRange2(place!)!.bbox, text!);
  }
  const names = told.mock.calls.map(([found]) => found.map(({ range }: { range: Range }) => range.getName()));
  // However many entries a case has, one call with the whole list is expected. Its order is
  // compared, too.
  expect(names).toEqual(short.length ? [short] : []);
});

it('tells which totals below a list leave out a new number on a protected sheet', () => {
  startCalculation();
  const { ws } = makeWorkbook({ ...list, B7: '=SUM(B2:B4)' });
  ws.sheetProtection = Object.assign(new CSheetProtection(), { sheet: true });
  // Only the cell for the entry is unlocked. B7 keeps its lock, so the total can't take in the new
  // number as it would on an open sheet, and has to be reported instead.
  ws.getRange2('B5')!.setLocked(false);
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onShortFormulas: told });
  view.type(ws.getRange2('B5')!.bbox, '4');
  // Flattening twice passes through the calls and their arguments and leaves the reported formulas
  // in one list.
  expect(told.mock.calls.flat(2).map(({ range }: { range: Range }) => range.getName())).toEqual(['B7']);
});

// The entry goes to B2, between the heading and the first amount in B3. With 1 and 2 in the list,
// =SUM(B3:B4) stays at 3 where 7 would be right with a new 4, so it is reported. If another
// formula already uses B2, as an opening balance or a weight, the number has its own role and
// nothing is told.
it.each([
  [{ B5: '=SUBTOTAL(9,B3:B4)', B6: '=SUBTOTAL(9,B3:B5)', D9: '=SUMIF(A3:A4,"x",B3:B4)' }, '4', ['B5', 'B6', 'D9']],
  [{ B1: '=SUM(A1:A1)', B5: '=SUM(B3:B4)', C2: '=B2*2', C3: '=B3*2' }, '4', ['B5']],
  // A number that names others, another kind of number, and what has its place in a formula.
  [{ B1: '', B5: '=SUM(B3:B4)' }, '4', []],
  [{ B5: '=SUM(B3:B4)' }, '4%', []],
  [{ C2: '2025', B5: '=SUM(B3:B4)' }, '2024', []],
  [{ B5: '=SUM(B3:B4)', B6: '=B5+B2' }, '4', []],
  // An opening balance, weights of marks, and the most that each test gives.
  [{ B5: '=SUM(B3:B4)', C2: '=B2', C3: '=C2+B3' }, '4', []],
  [{ B5: '=SUM(B3:B4)', C3: '=SUMPRODUCT(A$2:B$2,A3:B3)' }, '4', []],
  [{ B5: '=SUM(B3:B4)', A1: 'x', A2: '4', A3: '5', A4: '6', A5: '=SUM(A3:A4)' }, '4', []],
  [{ B5: '=SUM(B2:B4)', C3: '=SUM(B$3:B3)', C4: '=SUM(B$3:B4)' }, '4', []],
])('tells which totals leave out a new first entry: %o, %s', (cells, text, short) => {
  startCalculation();
  const { ws } = makeWorkbook({ B1: 'Net', B3: '1', B4: '2', ...cells });
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onShortFormulas: told });
  view.type(ws.getRange2('B2')!.bbox, text);
  const names = told.mock.calls.flatMap(([found]) => found.map(({ range }: { range: Range }) => range.getName()));
  // The order of the reported formulas doesn't matter here: the names are sorted, and so are the
  // lists in the table.
  expect(names.sort()).toEqual(short);
});

it('tells which totals before their rows leave out a column that comes behind these at once', () => {
  startCalculation();
  const row = (at: number) => ({
    [`A${at}`]: `=SUM(B${at}:C${at})`,
    [`B${at}`]: '1',
    [`C${at}`]: '2',
    [`D${at}`]: '3',
  });
  const { ws } = makeWorkbook({ ...row(2), ...row(3), E2: '3', E3: '3' });
  const view = viewOf(ws);
  const told = vi.fn();
  Object.assign(view.listener, { onShortFormulas: told });
  // Both columns are in the sheet already, and the notice is asked for once with their whole area,
  // as nothing is typed cell by cell. The totals in A2 and A3 end in column C, so they come
  // together in one call.
  view.entryNotices.tellShortFormulas(ws, ws.getRange2('D2:E3')!.bbox);
  expect(told.mock.calls.map(([found]) => found.map(({ range }: { range: Range }) => range.getName()))).toEqual([
    ['A2', 'A3'],
  ]);
});

it('lets a total over many cells stay such when it grows', () => {
  startCalculation();
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A4: '=SUM(A1:A2*2)' });
  const range = ws.getRange2('A3')!;
  changeBeforeTotals(ws, [range.bbox], () => range.setValue('3'));
  const total = ws.getRange2('A4')!;
  // The formula multiplies each cell before it adds: 2 + 4 + 6 is 12. The value is checked with
  // the text because the longer formula could look right and yet no longer be computed over the
  // whole range.
  expect([total.getValueForEdit(), total.getValue()]).toEqual(['=SUM(A1:A3*2)', '12']);
});

it('lets a total count the first entry in a file, before what it reads by itself', () => {
  const { workbook } = makeWorkbook({ A1: '1', A2: '2', A4: '10', A5: '=SUM(A1:A2)+A4' });
  // The entry has to go into the sheet that was read back, as the first workbook has its own
  // cells.
  const ws = reopen(workbook).aWorksheets[0]!;
  const entry = ws.getRange2('A3')!;
  changeBeforeTotals(ws, [entry.bbox], () => entry.setValue('4'));
  // A4 is read by itself, so the range stops before it: 1 + 2 + 4 + 10 is 17. Up to A4 the range
  // would count the 10 twice and give 27.
  expect(ws.getRange2('A5')!.getValueForEdit()).toBe('=SUM(A1:A3)+A4');
});

it.each([
  ['no total count rows that come with their own', '3', '=SUBTOTAL(9,A4:A5)', '=SUM(A1:A3)'],
  ['a total of groups count one more with its own', '=SUBTOTAL(9,A1:A2)', '=SUBTOTAL(9,A4:A5)', '=SUM(A1:A6)'],
  ['no total of groups count the average of one', '=SUBTOTAL(9,A1:A2)', '=AVERAGE(A1:A2)', '=SUM(A1:A3)'],
])('lets %s', (_, third, last, expected) => {
  const { ws } = makeWorkbook({ A1: '1', A2: '2', A3: third, A7: '=SUM(A1:A3)' });
  const rows = ws.getRange2('A4:A6')!;
  // The rows and their last line come in a single change, so they can be judged as a group. In the
  // first case A7 stays at 6, since A4:A6 hold 3, 4 and their sum 7; taking them in would add 14.
  // In the second case A3 is a subtotal like the one in A6, so the new group fits the pattern and
  // A7 extends to it.
  changeBeforeTotals(ws, [rows.bbox], () => {
    for (const [place, text] of [
      ['A4', '3'],
      ['A5', '4'],
      ['A6', last],
    ] as const)
      ws.getRange2(place)!.setValue(text);
  });
  expect(ws.getRange2('A7')!.getValueForEdit()).toBe(expected);
});

it.each([
  ['+B2*3', '=+B2*3'],
  ['-SUM(A1)', '=-SUM(A1)'],
  ['-5+5', '=-5+5'],
  ['＝B2', '=B2'],
  ['＝＝', '＝＝'],
  ['+49/30-123456', '+49/30-123456'],
  ['-1/2', '=-1/2'],
  ['-B2 milk', '-B2 milk'],
  ['7', '7', '7%'],
  ['x', 'x'],
])('takes %s as it is meant', (typed, entry, inPercent = entry) => {
  const { ws } = makeWorkbook({ A1: '1%' });
  ws.getRange2('A2')!.setNumFormat('0.0%;[Red]-0.0%');
  // The rows mean A5, which has no percent format, A1 with a typed 1%, and A2, which has just the
  // format. A bare 7 becomes 7% in the last two. For the other texts the third column is left out,
  // and its default expects the same entry everywhere.
  expect([4, 0, 1].map((row) => meantEntry(ws, typed, row, 0))).toEqual([entry, inPercent, inPercent]);
});

it('refuses what is meant as a formula and has points in its thousands, and takes it for no text', () => {
  startCalculation();
  const { ws } = makeWorkbook({});
  setCurrentCultureInfo(1031);
  // Runs even if the expectation below fails, so the other culture can't outlast this test.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  // The point in 1.250 is kept as typed. What matters is the "=" in front: the entry goes on as a
  // formula, where it can be refused, and doesn't quietly end up as a text.
  expect(meantEntry(ws, '+1.250+300', 0, 0)).toBe('=+1.250+300');
});

it.each([
  ['59.87', '0:59.87'],
  ['1:30', '1:30.0'],
  ['12', '12'],
  ['1:02.5', '1:02.5'],
])('takes %s below the times of a race for %s', (typed, entry) => {
  const { ws } = makeWorkbook({ A1: '1:23.45', A2: '1:02.5', A3: '59:59.99', B3: '1:23.45' });
  // Row 3 counted from 0 is the fourth. Column A has three times above it, column B just one,
  // which is not enough to change what is typed. Below the three, 1:30 gets a decimal place so
  // that it is read as minutes and seconds, not as hours and minutes, while a bare 12 stays a
  // number.
  expect([0, 1].map((col) => meantEntry(ws, typed, 3, col))).toEqual([entry, typed]);
});

it('takes a number below the percentages of a list or a table as one of them, and below those of a form as it is', () => {
  const { ws } = makeWorkbook({
    ...{ A1: 'Ann', B1: '500', C1: '4.25%', D1: '10%', E1: '=C1' },
    ...{ A2: 'Bob', B2: '600', C2: '4%', D2: '20%', E2: '=C2' },
    ...{ A3: 'Cid', B3: '700', C3: '3.5%', D3: 'none', E3: '=C3' },
    ...{ A6: 'Rate', B6: '4%', A7: 'Fee', B7: '1%', A8: 'Tax', B8: '25%' },
  });
  for (const name of ['E1', 'E2', 'E3']) ws.getRange2(name)!.setNumFormat('0%');
  const places = [2, 3, 4].map((col) => [3, col] as const);
  // In C the numbers above are typed percentages, so 5 becomes 5%. In D a text comes between, and
  // in E the percentages are results of formulas, so both keep the 5. B9 lies below a form whose
  // rows are unrelated rates.
  expect([...places, [8, 1] as const].map(([row, col]) => meantEntry(ws, '5', row, col))).toEqual([
    '5%',
    '5',
    '5',
    '5',
  ]);
  addTable(ws, new Range(0, 4, 1, 7), true, 'TableStyleMedium2');
  // The same cell B9 now follows a table that takes in the rates of the form, and their column
  // makes the 5 a percentage.
  expect(meantEntry(ws, '5', 8, 1)).toBe('5%');
});
