/*
 * Opens a small workbook whose drawing part mixes plain shapes with hidden ones that stand for
 * controls, and reads the common order of both back by name. The order is checked in the sheet in
 * memory and again after saving and opening, so that an order which only memory knows would fail.
 * Each further order is set within a step of the history and undone, which leaves the first order
 * in place for the next round.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { SheetControl } from '../controls/SheetControl.ts';
import { SpreadsheetHistory, sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedAndOpened } from '../testing/files.ts';
import { layersOf, setLayers } from './layersOf.ts';

const end = (name: string, at: number): string =>
  `<${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></${name}>`;
const ends = `${end('xdr:from', 1)}${end('xdr:to', 3)}`;

/** A drawing of a sheet; one with a number stands for a control. */
function drawing(name: string, control?: number): string {
  // The hidden shape holds the place of its control: 1026 is the second part below, so one drawing
  // lies beneath that control.
  const about =
    control === undefined
      ? `<xdr:cNvPr id="${name.length}" name="${name}"/>`
      : `<xdr:cNvPr id="${control}" name="${name}" hidden="1"><a:extLst><a:ext><a14:compatExt spid="_x0000_s${control}"/></a:ext></a:extLst></xdr:cNvPr>`;
  return `<xdr:twoCellAnchor>${ends}<xdr:sp><xdr:nvSpPr>${about}<xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"/></xdr:spPr></xdr:sp><xdr:clientData/></xdr:twoCellAnchor>`;
}
const control = (number: number): string =>
  `<control shapeId="${number}" r:id="c" name="${number}"><controlPr><anchor>${end('from', 1)}${end('to', 3)}</anchor></controlPr></control>`;

const namesOf = (ws: Worksheet): string[] =>
  layersOf(ws).map((one) => (one instanceof SheetControl ? one.values.name! : one.graphicObject!.getCNvProps()!.name!));

it('lays drawings and controls one above the other as the file has them, and keeps another order', () => {
  setHistory(null);
  // 1026 comes before 1025 here, while the sheet lists its controls the other way round, so the
  // order has to follow from the drawing part.
  const parts = [drawing('low'), drawing('tick', 1026), drawing('middle'), drawing('press', 1025), drawing('upper')];
  const workbook = openXlsx({
    sheet: `<sheetData/><drawing r:id="d"/><controls>${control(1025)}${control(1026)}</controls>`,
    sheetLinks: [
      ['d', 'drawing', '../drawings/drawing1.xml'],
      ['c', 'ctrlProp', '../ctrlProps/c.xml'],
    ],
    parts: {
      'xl/drawings/drawing1.xml': `<xdr:wsDr>${parts.join('')}</xdr:wsDr>`,
      'xl/ctrlProps/c.xml': '<x14:formControlPr objectType="CheckBox"/>',
    },
  });
  setHistory(new SpreadsheetHistory(workbook));
  const ws = workbook.getWorksheet(0)!;
  const first = ['low', '1026', 'middle', '1025', 'upper'];
  expect(namesOf(ws)).toEqual(first);
  expect(namesOf(savedAndOpened(workbook).getWorksheet(0)!)).toEqual(first);
  for (const names of [
    // One is gone, and another one came to the front.
    ['1026', 'middle', '1025', 'low'],
    ['1025', '1026', 'upper', 'low', 'middle'],
  ]) {
    // Taken in each round before anything changes: undo has brought the first order back, so a
    // place in first is the same place in this list.
    const layers = layersOf(ws);
    sheetHistory().Create_NewPoint();
    setLayers(
      ws,
      names.map((name) => layers[first.indexOf(name)]!),
      () => undefined,
    );
    expect(namesOf(ws)).toEqual(names);
    expect(namesOf(savedAndOpened(workbook).getWorksheet(0)!)).toEqual(names);
    sheetHistory().Undo();
    expect(namesOf(ws)).toEqual(first);
  }
});
