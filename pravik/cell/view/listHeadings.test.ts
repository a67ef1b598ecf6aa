/*
 * Pins down how a list is told from what stands around it: titles and totals above, the names of
 * its columns, and its entries. Cases fill a small sheet, by address or as a text with semicolons
 * between rows and commas between cells. The block found around a cell, or a given range, is then
 * judged. Many cases differ from a neighbour in one detail only, so a rule that is loosened for
 * one may break the other. Those with formulas rely on the calculation that is started first.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { makeList, makeWorkbook } from '../testing/workbooks.ts';
import { regionAround } from './dataEdges.ts';
import { fromNames, hasHeader, headingRows, withoutTitle } from './listHeadings.ts';

// Names and totals may be formulas here: =B1+1 has to give 2026 before it can be seen as the year
// after 2025.
beforeAll(startCalculation);
// The engine is shared state of its module, so it is taken out again after the last case.
afterAll(() => setFormulaEngine(null));

// Only a text alone in the first column is a title here. With 2024 beside it, or above the second
// column instead, the row may name columns and stays.
it.each([
  [{ A1: 'Sales' }, 'A2:B4'],
  [{ A1: 'Sales', B1: '2024' }, 'A1:B4'],
  [{ B1: 'Sales' }, 'A1:B4'],
])('leaves the title above a list out (%o)', (title, area) => {
  const { ws } = makeWorkbook({ ...title, A2: 'Region', B2: 'Amount', A3: 'North', B3: '1', A4: 'South', B4: '2' });
  expect(withoutTitle(ws, regionAround(ws, 0, 0)).getName()).toBe(area);
});

// The search starts at A4, among the entries, and the block reaches up over all that hangs
// together with them. What is expected is the first row that belongs to the list: row 3 below a
// day, but row 1 where the texts above are names or entries themselves.
it.each<[string, Record<string, string>, string, boolean?]>([
  ['a day', { A1: 'Prices', A2: 'Valid from', B2: '1/1/2027' }, 'A3:C5'],
  ['names of two columns', { A1: 'Art', B1: 'Price', A2: 'a', B2: 'b', C2: 'c' }, 'A1:C5'],
  ['entries with gaps', { A1: 'nail', A2: 'saw', B2: 'new', A3: 'axe', B3: 'x', C3: 'y', D3: 'w', C4: 'z' }, 'A1:D5'],
  ['bold years', { A1: 'Sales', B3: '2026', C3: '2027' }, 'A3:C5', true],
])('leaves what tells about a list out: %s', (_what, above, area, isBold) => {
  // Cells of a case replace those of the common list. With a day, "Valid from" takes the place of
  // "Company", and both rows above "Article" have to go.
  const { ws } = makeWorkbook({
    ...{
      A2: 'Company',
      A3: 'Article',
      B3: 'Group',
      C3: 'Price',
      A4: 'pear',
      B4: '3',
      C4: '1',
      A5: 'fig',
      B5: '2',
      C5: '2',
    },
    ...above,
  });
  if (isBold) ws.getRange2('A3:C3')!.setBold(true);
  expect(withoutTitle(ws, regionAround(ws, 3, 0)).getName()).toBe(area);
});

// Numbers can be names as well, so the rows below decide. 2024 and 2025 name columns above 5 and
// 2000, though 2000 could be a year, too; with years in both rows, they are entries. Numbers that
// rise evenly, such as 18, 20, 22 or 0, 1, 2, 3, are no names by that alone. The current year is
// computed, as a fixed one would grow old.
it.each<[string, Record<string, string>, boolean]>([
  ['years above amounts', { A1: 'Fruit', B1: '2024', C1: '2025', A2: 'fig', B2: '5', C2: '2000' }, true],
  ['months above amounts', { A1: 'Fruit', B1: '1/1/2025', C1: '2/1/2025', A2: 'fig', B2: '5', C2: '6' }, true],
  ['a number that the first entry lacks', { A1: 'Name', B1: 'Age', A2: 'Ann', A3: 'Ben', B3: '7' }, true],
  ['years in all rows', { A1: 'Ann', B1: '2001', C1: '2002', A2: 'Ben', B2: '1999', C2: '2000' }, false],
  ['years by a formula', { A1: 'Name', B1: '2025', C1: '=B1+1', A2: 'Ann', B2: '8', C2: '9' }, true],
  ['house numbers', { A1: 'Ann', B1: '7a', C1: '30', A2: 'Ben', B2: '5', C2: '40', B3: '9b', C3: '1' }, false],
  ['texts above codes', { A1: 'Code', B1: 'Name', A2: "'0012", B2: 'nail', A3: "'0007", B3: 'saw' }, true],
  ['temperatures that rise by chance', { A1: 'Mon', B1: '18', C1: '20', D1: '22', A2: 'Tue', B2: '1', C2: '9' }, false],
  ['amounts alone', { A1: String(new Date().getFullYear()), A2: '50', A3: '7' }, false],
  ['measured numbers alone', { A1: '0', B1: '1', C1: '2', D1: '3', A2: '9', B2: '4', C2: '4', D2: '7' }, false],
  ['a list of things', { A1: 'milk', A2: '6 eggs', A3: '2 lemons' }, false],
  ['days in all rows', { A1: 'Ann', B1: '1/1/2025', C1: '2/1/2025', A2: 'Ben', B2: '1/1/2025', C2: '3/1/2025' }, false],
])('knows the names of columns by what stands below them: %s', (_what, entries, isNamed) => {
  const { ws } = makeWorkbook(entries);
  expect(hasHeader(ws, regionAround(ws, 0, 0))).toBe(isNamed);
});

// The area begins behind the names and behind a first row that is no entry. In "the most points",
// Ann's share is 40/50 and Ben's 30/50: both read B2, whose own row has no share, so the list
// begins at A3. In the index of years, the first row is divided by B2 like the others and remains
// an entry.
it.each<[string, string, string]>([
  ['telephone numbers of any kind', "Name,Phone;Ann,'0171 555;Ben,5554321;Cid,'0170", 'A2:B4'],
  ['the same without names', 'Ann,555-1234;Ben,5554321;Cid,555-9999', 'A1:B3'],
  ['postal codes without names', "'01067,Rome;80331,Oslo;'04109,Bonn", 'A1:B3'],
  ['the same below a text', "Ann,'01067,Rome;Ben,80331,Oslo;Cid,50667,Bonn", 'A1:C3'],
  ['amounts with units', 'eggs,3;flour,500 g;milk,250 ml', 'A1:B3'],
  ['an opening amount', 'Text,Amount;open,100;a,3;b,2;;Left,=B2-SUM(B3:B4)', 'A3:B4'],
  ['the most points', 'Name,Test,Share;Most,50,;Ann,40,=B3/B$2;Ben,30,=B4/B$2', 'A3:C4'],
  [
    'a first year that others are compared with',
    'Year,Net,Index;2020,5,=B2/B$2;2021,6,=B3/B$2;2022,7,=B4/B$2',
    'A2:C4',
  ],
  ['streets, only the first with a number', 'Ann,Weg 7;Ben,Main Street;Cid,Broadway', 'A1:B3'],
  ['weeks above hours with their sums', 'Name,1,2,Sum;Ann,8,7,=B2+C2;Ben,6,8,=B3+C3', 'A2:D3'],
  ['streets', 'Name,Street;Ann,Weg 5;Ben,Hof 7a', 'A2:B3'],
  ['a price that is missing first', 'Item,Price;nail,on request;saw,6;axe,7', 'A2:B4'],
  ['a sign for nothing in the first entry', 'nail,-,5;saw,3,6;axe,4,7', 'A1:C3'],
  ['a street without a number first', 'Ann,Main Street,5;Ben,Weg 7,6;Cid,Hof 3,7', 'A1:C3'],
  ['a text in the first entry', 'nail,4,on request;saw,6,5;axe,7,8', 'A1:C3'],
  ['streets, the first without a number', 'Name,Street;Ann,Main Street;Ben,Weg 7;Cid,Hof 3', 'A2:B4'],
  ['a text in the second entry', 'nail,5;saw,on request;axe,7', 'A1:B3'],
  ['this year above amounts', `Name,Town,${new Date().getFullYear()};Ann,Rome,40;Ben,Oslo,50`, 'A2:C3'],
  ['an amount like a year', 'rent,1950;food,450', 'A1:B2'],
  ['a column whose name is a blank', 'Name, ,Price;nail,new,5;saw,old,6', 'A2:C3'],
  ['nothing measured at first', 'Jan,Feb;-,-;4,5;7,8', 'A2:B4'],
  ['a column whose name counts them', '="Names "&COUNTA(A2:A4),Street;Ann,Main Street;Ben,Weg 7;Cid,Hof 3', 'A2:B4'],
  ['sums of columns elsewhere', 'Month,Sum,,Jan,Feb;Jan,=SUM(D3:D5),,a,b;Feb,=SUM(E3:E5);,,,1,2;,,,3,4', 'A2:B3'],
])('knows where the entries of a list begin: %s', (_what, rows, area) => {
  const ws = makeList(rows);
  // Row and column count from 0, so this is B2, a filled cell in each of these lists.
  const list = regionAround(ws, 1, 1);
  // The result is a number of rows, not a row: 0 leaves a list without names as it is, and 2 skips
  // the names and an opening amount.
  list.r1 += headingRows(ws, list);
  expect(list.getName()).toBe(area);
});

// Sums above the names go like a title, with or without a word before them. In the last case no
// names follow, so the row of the sums stays and is itself the one heading row.
it.each([
  ['Sum,=SUM(B3:B4);Name,Net;a,1;b,2', 'A2:B4'],
  [',=SUM(B3:B4);Name,Net;a,1;b,2', 'A2:B4'],
  ['Sum,=SUM(B3:B4),=SUM(C3:C4);Name,Net,Tax;a,1,3;b,2,4', 'A2:C4'],
  ['Sum,=SUM(B2:B3);a,1;b,2', 'A1:B3'],
])('leaves totals above the names of a list out: %s', (rows, area) => {
  const ws = makeList(rows);
  const list = withoutTitle(ws, regionAround(ws, 1, 1));
  // Both are compared at once: a row of sums that was left in could otherwise pass as the heading.
  expect([list.getName(), headingRows(ws, list)]).toEqual([area, 1]);
});

// Texts above a number aren't enough to be names. "Ann,Rome" and "Ben,Oslo" stand above the first
// amount, but are entries like those below, and the list keeps its first row. A year alone in the
// first column is cut off, while one above "Net" groups the names and stays.
it.each([
  ['two texts above', 'Team,Berlin,;Name,Town,Age;Ann,Rome,3;Ben,Oslo,4', 'A2:C4'],
  ['two texts above a name with a year', 'Team,Berlin,;Name,Town,Net 2025;Ann,Rome,3;Ben,Oslo,4', 'A2:C4'],
  ['names that are entries, too', 'Team,Berlin,,;Name,Town,Age,Net;Ann,Town,3,4;Ben,Oslo,4,5', 'A2:D4'],
  ['a column without a name, and an entry without a number', 'Item,;nail,on request;saw,6;axe,7', 'A1:B4'],
  ['entries without an amount', 'Ann,Rome,;Ben,Oslo,-;Cid,Bonn,5;Dan,Kiel,6', 'A1:C4'],
  ['entries with an amount in words', 'Ann,Rome,;Ben,Oslo,from 5;Cid,Bonn,5;Dan,Kiel,6', 'A1:C4'],
  ['entries with addresses', 'Ann,ann@a.example,;Ben,ben@b.example,none;Cid,cid@c.example,5;Dan,,6', 'A1:C4'],
  ['entries alone', 'nail,new,;saw,old,on request;axe,old,7;hat,old,6', 'A1:C4'],
  ['a title at the right', ',,Team;Name,Points,Town;Ann,5,a;Ben,7,b', 'A2:C4'],
  ['a year alone', '2025;Name,Points;Ann,5;Ben,7', 'A2:B4'],
  ['a column without a name', 'Team;,Name,Points;1,Ann,5;2,Ben,7', 'A2:C4'],
  ['an entry without a number', 'Item,,Price;nail,new,on request;saw,old,6;axe,old,7', 'A1:C4'],
  ['groups of names', ',,2025;Name,Town,Net;Ann,Rome,3;Ben,Oslo,4', 'A1:C4'],
])('begins a list at names above numbers: %s', (_what, rows, area) => {
  const ws = makeList(rows);
  expect(fromNames(ws, regionAround(ws, 1, 1)).getName()).toBe(area);
});

// "Friends" has 2024 beside it, which keeps such a row in the list elsewhere. Here the range of
// the filter, A2:B4, settles where the names are.
it('begins a list at the buttons of its filter', () => {
  const ws = makeList('Friends,2024;Name,Town;Ann,Rome;Ben,Oslo');
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 1, 1, 3) });
  expect(withoutTitle(ws, regionAround(ws, 2, 0)).getName()).toBe('A2:B4');
});

// "paint" stands alone in the first row as a title would, but only words follow, and nothing marks
// the second row as names.
it('takes a short list whole where its first entry has nothing beside it', () => {
  const ws = makeList('paint;clean,urgent;wash,soon');
  expect(withoutTitle(ws, regionAround(ws, 0, 0)).getName()).toBe('A1:B3');
});

// Selected are A2:B5 and then A4:B5. Both begin with a text above a number, "on request" above 6
// and "sold" above 7, just as names do, while the real names stand in row 1, outside the
// selection.
it('takes selected entries for such, also where the first one looks like names', () => {
  const ws = makeList('Item,Price;nail,on request;saw,6;hammer,sold;axe,7');
  for (const first of [1, 3]) expect(hasHeader(ws, new Range(0, first, 1, 4))).toBe(false);
});

// The counterpart: A2:A4 also has a text right above it, but that is a title, and "Amount" names
// the numbers.
it('takes selected names for such below a title', () => {
  expect(hasHeader(makeList('Expenses;Amount;5;3'), new Range(0, 1, 0, 3))).toBe(true);
});
