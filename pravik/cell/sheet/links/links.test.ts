/*
 * Follows links through their life: finding their place, setting and removing them, emptying,
 * merging and moving cells, renaming the sheet, and saving. One link element can cover several
 * cells, so many tests count or list the elements to see whether they were split or shortened
 * rightly. Undo is checked along with most changes to cells. The last tests open a workbook from
 * XML parts and read the saved relationships, because there the way a target is written matters.
 */
import { expect, it } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { EUnderline } from '../../../common/base/codes/cellFormatting.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { referenceType } from '../../base/Range.ts';
import { openXlsx, savedPart } from '../../testing/files.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { Hyperlink } from './Hyperlink.ts';
import { linkOfCell } from './linkOfCell.ts';
import { findPlace, locationOf } from './linkPlace.ts';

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
  // The case "rate" finds this name although it is written otherwise, and goes on to the cells
  // that the name refers to.
  ws.workbook.dependencyFormulas.addDefNameOpen('Rate', 'Sheet1!$A$5', null, null, 0);
  const place = findPlace(ws, text);
  expect(place && `${place.sheet.getName()}!${place.range.getName(referenceType.R)}`).toBe(expected);
});

it('keeps places with their sheet, and takes the look of a link away with it', () => {
  const { ws, history } = makeWorkbook({ A1: 'there' });
  // No name "Rate" is defined in this workbook. Its text is kept all the same, since only ranges
  // are rewritten.
  expect([locationOf(ws, '$B$2'), locationOf(ws, 'Rate')]).toEqual(['Sheet1!B2', 'Rate']);
  const cell = ws.getRange2('A1')!;
  cell.setHyperlink(Object.assign(new Hyperlink(), { Location: 'Sheet1!B2' }));
  const isUnderlined = () => ws.getRange2('A1')!.getFont().getUnderline() !== EUnderline.underlineNone;
  const before = isUnderlined();
  cell.removeHyperlink(null, true);
  expect([before, isUnderlined(), ws.hyperlinkManager.getAll().length]).toEqual([true, false, 0]);
  history.Undo();
  expect([isUnderlined(), ws.hyperlinkManager.getAll().length]).toEqual([true, 1]);
});

it('an emptied cell has no link any more, but others of the same link keep theirs', () => {
  const { ws, history } = makeWorkbook({ A1: 'one', A2: 'two' });
  // Both cells share one element, so the count stays 1 until the second of them is emptied.
  ws.getRange2('A1:A2')!.setHyperlink(Object.assign(new Hyperlink(), { Location: 'Sheet1!B2' }), true);
  const linksAfter = (emptied: string): number => {
    // Each emptying is a step of its own. The single undo below therefore brings back A2 alone,
    // and the count is 1, not 2.
    history.Create_NewPoint();
    ws.getRange2(emptied)!.cleanText();
    return ws.hyperlinkManager.getAll().length;
  };
  expect([linksAfter('A1'), linksAfter('A2')]).toEqual([1, 0]);
  history.Undo();
  expect([ws.getRange2('A2')!.getValue(), ws.hyperlinkManager.getAll().length]).toEqual(['two', 1]);
});

it('cells that became a link together have one each', () => {
  const { ws, history } = makeWorkbook({ A1: 'one', A2: 'two', A3: 'three', B1: 'plain' });
  const linkTo = (place: string): Hyperlink => Object.assign(new Hyperlink(), { Hyperlink: place });
  // Lists each element as its cells and address, sorted so that the order in which the manager
  // keeps them does not matter.
  const links = (): string => {
    const all = ws.hyperlinkManager.getAll().map(({ bbox, data }) => `${bbox.getName()} ${data.Hyperlink}`);
    return all.sort().join();
  };
  const move = (from: string, to: string, isCopy: boolean): unknown =>
    ws._moveRange(ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox, isCopy);
  ws.getRange2('A1:A3')!.setHyperlink(linkTo('a'), true);
  history.Create_NewPoint();
  // Each change starts from one link on A1:A3, which the undo at the end of the round restores. A
  // change in the middle splits the element in two, a copy leaves the source whole, and a move
  // shortens it. Copying B1, which has no link, takes away the link of A2.
  for (const [change, expected] of [
    [() => ws.getRange2('A2')!.setHyperlink(linkTo('b'), true), 'A1 a,A2 b,A3 a'],
    [() => ws.getRange2('A2')!.removeHyperlink(), 'A1 a,A3 a'],
    [() => move('A3', 'C3', true), 'A1:A3 a,C3 a'],
    [() => move('A3', 'C3', false), 'A1:A2 a,C3 a'],
    [() => move('B1', 'A2', true), 'A1 a,A3 a'],
  ] as const) {
    // The transaction makes all records of a change one step, so that one undo suffices.
    history.StartTransaction();
    change();
    history.EndTransaction();
    expect(links()).toBe(expected);
    history.Undo();
    expect(links()).toBe('A1:A3 a');
    history.Create_NewPoint();
  }
});

it('merged cells have the link of the text that they took over', () => {
  const { ws } = makeWorkbook({ B1: 'there' });
  ws.getRange2('B1')!.setHyperlink(Object.assign(new Hyperlink(), { Location: 'Sheet1!B2' }), true);
  // B1 holds the only text, which goes to A1 together with its link.
  ws.getRange2('A1:C1')!.merge();
  expect([ws.getRange2('A1')!.getValue(), linkOfCell(ws, 0, 0)?.Location]).toEqual(['there', 'Sheet1!B2']);
  ws.getRange2('A1:C1')!.cleanText();
  expect(linkOfCell(ws, 0, 0)).toBeNull();
});

it('links follow cells that move in their own workbook, however their place is written, and in no other file', () => {
  const { ws } = makeWorkbook({ A1: '1' });
  // The first two lead into this workbook and must follow. The last two have an address that does
  // not begin with "#", so their place belongs to something else and must stay.
  const links: readonly (readonly [address: string | null, place: string | null])[] = [
    [null, 'Sheet1!B5'],
    ['#Sheet1!B5', null],
    ['other.xlsx', 'Sheet1!B5'],
    ['https://a.example/page', 'B5'],
  ];
  links.forEach(([address, place], column) => {
    const link = Object.assign(new Hyperlink(), { Hyperlink: address, Location: place });
    ws.getRange3(0, column, 0, column).setHyperlink(link, true);
  });
  // The row goes in above B5, which becomes B6. The linked cells in row 0 do not move.
  ws.insertRowsBefore(2, 1);
  const written = (): unknown[] =>
    links.map((_, column) => {
      const { Hyperlink: address, Location } = ws.hyperlinkManager.getByCell(0, column)!.data;
      return [address, Location];
    });
  // The second link changes its form, too: once its place moves, the address becomes null and the
  // place goes into Location.
  expect(written()).toEqual([[null, 'Sheet1!B6'], [null, 'Sheet1!B6'], ...links.slice(2)]);
  ws.setName('Mine');
  expect(written()).toEqual([[null, 'Mine!B6'], [null, 'Mine!B6'], ...links.slice(2)]);
});

it('so do the links of drawings, also in groups', () => {
  setHistory(null);
  // Both corners of an anchor use the same cell, since the size of the drawings plays no part
  // here.
  const end = (name: string): string =>
    `<xdr:${name}><xdr:col>4</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>9</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
  const button = (id: string): string =>
    `<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="2" name="Go" descr="There"><a:hlinkClick r:id="${id}"/></xdr:cNvPr><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr/></xdr:sp>`;
  const anchored = (content: string): string =>
    `<xdr:twoCellAnchor>${end('from')}${end('to')}${content}<xdr:clientData/></xdr:twoCellAnchor>`;
  const link = (id: string, target: string): string =>
    `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink" Target="${target}"/>`;
  // The button within the group has its own relationship, "b", which is reached only by going into
  // the group.
  const group = `<xdr:grpSp><xdr:nvGrpSpPr><xdr:cNvPr id="9" name="Group"/><xdr:cNvGrpSpPr/></xdr:nvGrpSpPr><xdr:grpSpPr/>${button('b')}</xdr:grpSp>`;
  const workbook = openXlsx({
    sheet: '<sheetData/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${anchored(button('a'))}${anchored(group)}</xdr:wsDr>`,
      'xl/drawings/_rels/drawing1.xml.rels': `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${link('a', '#Data!B5')}${link('b', '#Data!C1')}</Relationships>`,
    },
  });
  const ws = workbook.getWorksheet(0)!;
  // B5 moves down to B6, while C1 lies above the new row and stays. The new sheet name reaches
  // both.
  ws.insertRowsBefore(2, 1);
  ws.setName('Mine');
  const saved = savedPart(workbook, 'xl/drawings/_rels/drawing1.xml.rels');
  expect([...saved.matchAll(/Target="([^"]*)"/g)].map(([, target]) => target)).toEqual(['#Mine!B6', '#Mine!C1']);
  // They lead to places in the file itself: others would look for one elsewhere.
  expect(saved).not.toContain('TargetMode');
});

it('a place that a cell has as an address stays an external one, which programs look for there', () => {
  // The last item of the sheet link, true, makes the relationship external. Nothing is changed
  // before saving, so the target must come out just as it went in.
  const workbook = openXlsx({
    sheet: '<sheetData/><hyperlinks><hyperlink ref="A1" r:id="a"/></hyperlinks>',
    sheetLinks: [['a', 'hyperlink', '#Data!B5', true]],
  });
  const saved = savedPart(workbook, 'xl/worksheets/_rels/sheet1.xml.rels');
  expect(saved).toContain('Target="#Data!B5" TargetMode="External"');
});
