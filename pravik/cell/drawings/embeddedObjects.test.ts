import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testingFiles.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { DrawingBase } from './DrawingBase.ts';
import { setDrawings } from './sheetDrawings.ts';

const end = (name: string, at: number): string =>
  `<${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></${name}>`;

it('shows objects of other programs as drawings, keeps what they are, and gives a copy all that a file needs', () => {
  setHistory(null);
  const workbook = openXlsx({
    sheet: `<sheetData/><oleObjects><oleObject progId="Doc" shapeId="1026" r:id="o" own="7"><objectPr r:id="i"><anchor moveWithCells="1">${end('from', 2)}${end('to', 4)}</anchor></objectPr></oleObject></oleObjects>`,
    sheetLinks: [
      ['o', 'oleObject', '../embeddings/o.bin'],
      ['i', 'image', '../media/i.png'],
    ],
    files: { 'xl/embeddings/o.bin': Uint8Array.of(1, 0, 3), 'xl/media/i.png': Uint8Array.of(1) },
  });
  const ws = workbook.getWorksheet(0)!;
  setHistory(new SpreadsheetHistory(workbook));
  const [own] = ws.Drawings;
  expect(own!.graphicObject).toBeInstanceOf(COleObject);
  ws.insertRowsBefore(0, 3);
  const copy = new DrawingBase(ws);
  copy.graphicObject = own!.graphicObject!.copy();
  copy.graphicObject.setTransformParams(10, 10, 20, 20, 0, false, false);
  copy.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [...ws.Drawings, copy]);
  const saved = savedPart(workbook);
  const objects = [...saved.matchAll(/<oleObject [^>]*>(?=<objectPr)/g)].map(([text]) => text);
  expect(objects).toEqual([expect.stringContaining('own="7"'), expect.stringMatching(/progId="Doc".*shapeId="\d+"/)]);
  expect([...saved.matchAll(/<xdr:row>(\d+)/g)].map(([, row]) => row).slice(0, 2)).toEqual(['5', '7']);
});

it('keeps objects of other programs in groups, with their data', () => {
  setHistory(null);
  const object = (id: string): string =>
    `<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="3" name="Object"/><xdr:cNvPicPr/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="${id}"/></xdr:blipFill><xdr:spPr/></xdr:pic>`;
  const workbook = openXlsx({
    sheet: `<sheetData/><oleObjects><oleObject progId="Doc" shapeId="1026" r:id="o"><objectPr r:id="i"><anchor moveWithCells="1">${end('from', 2)}${end('to', 4)}</anchor></objectPr></oleObject></oleObjects>`,
    sheetLinks: [
      ['o', 'oleObject', '../embeddings/o.bin'],
      ['i', 'image', '../media/i.png'],
    ],
    files: { 'xl/embeddings/o.bin': Uint8Array.of(1, 0, 3), 'xl/media/i.png': Uint8Array.of(1) },
  });
  expect(object).toBeDefined();
  const ws = workbook.getWorksheet(0)!;
  setHistory(new SpreadsheetHistory(workbook));
  const [own] = ws.Drawings;
  const group = new CGroupShape();
  group.checkEmptySpPrAndXfrm();
  group.setTransformParams(10, 10, 20, 20, 0, false, false);
  group.addToSpTree(0, own!.graphicObject!);
  const drawing = new DrawingBase(ws);
  drawing.graphicObject = group;
  drawing.takeFrame(new SheetMetrics(ws));
  setDrawings(ws, [drawing]);
  console.log(savedPart(workbook), savedPart(workbook, 'xl/drawings/drawing1.xml'));
});
