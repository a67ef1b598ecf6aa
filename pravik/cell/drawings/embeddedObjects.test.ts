/*
 * Opens small workbooks that hold embedded objects or controls, changes their list of drawings,
 * and looks at the XML written from them or at the workbook read back from it. The history is
 * global state that the tests share: it is taken away before a workbook is read, and a new one is
 * set once that workbook exists. Drawings made here get an object, a frame and an anchor before
 * they are put on the sheet.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { DrawingBase } from './DrawingBase.ts';
import { setDrawings } from './sheetDrawings.ts';

/**
 * Column and row get the same number, so 2 and 4 as ends span two columns and two rows.
 */
const end = (name: string, at: number): string =>
  `<${name}><xdr:col>${at}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${at}</xdr:row><xdr:rowOff>0</xdr:rowOff></${name}>`;

const withObject = (): Workbook => {
  setHistory(null);
  // The attribute "own" is no part of the format; it shows whether what was read comes back
  // unchanged on saving.
  const workbook = openXlsx({
    sheet: `<sheetData/><oleObjects><oleObject progId="Doc" shapeId="1026" r:id="o" own="7"><objectPr r:id="i"><anchor moveWithCells="1">${end('from', 2)}${end('to', 4)}</anchor></objectPr></oleObject></oleObjects>`,
    sheetLinks: [
      ['o', 'oleObject', '../embeddings/o.bin'],
      ['i', 'image', '../media/i.png'],
    ],
    files: { 'xl/embeddings/o.bin': Uint8Array.of(1, 0, 3), 'xl/media/i.png': Uint8Array.of(1) },
  });
  setHistory(new SpreadsheetHistory(workbook));
  return workbook;
};

/** Puts a drawing onto the sheet. */
function put(ws: Worksheet, object: CGraphicObjectBase): DrawingBase {
  // The object and its frame have to be set before takeFrame, which is given nothing but the
  // metrics.
  const drawing = new DrawingBase(ws);
  drawing.graphicObject = object;
  object.setTransformParams(10, 10, 20, 20, 0, false, false);
  drawing.takeFrame(new SheetMetrics(ws));
  return drawing;
}

it('shows objects of other programs as drawings, keeps what they are, and gives a copy all that a file needs', () => {
  const workbook = withObject();
  const ws = workbook.getWorksheet(0)!;
  const [own] = ws.Drawings;
  expect(own!.graphicObject).toBeInstanceOf(COleObject);
  ws.insertRowsBefore(0, 3);
  setDrawings(ws, [...ws.Drawings, put(ws, own!.graphicObject!.copy())]);
  const saved = savedPart(workbook);
  // The lookahead takes only elements that are directly followed by their settings with the
  // anchor.
  const objects = [...saved.matchAll(/<oleObject [^>]*>(?=<objectPr)/g)].map(([text]) => text);
  // The first keeps its foreign attribute; the copy needs the program's name and a shape number of
  // its own to be written.
  expect(objects).toEqual([expect.stringContaining('own="7"'), expect.stringMatching(/progId="Doc".*shapeId="\d+"/)]);
  // Three rows came in above, so the anchor of the first object goes from rows 2 and 4 to 5 and 7.
  expect([...saved.matchAll(/<xdr:row>(\d+)/g)].map(([, row]) => row).slice(0, 2)).toEqual(['5', '7']);
});

it('keeps objects of other programs in groups', () => {
  const workbook = withObject();
  const ws = workbook.getWorksheet(0)!;
  const group = new CGroupShape();
  group.checkEmptySpPrAndXfrm();
  // The object itself goes into the group, not a copy, and the group then replaces it in the list
  // of the sheet.
  group.addToSpTree(0, ws.Drawings[0]!.graphicObject!);
  setDrawings(ws, [put(ws, group)]);
  let after = workbook;
  // The second round reads what the first has written, so a loss that shows only in files saved
  // here is found too.
  for (const _time of ['once', 'twice']) after = savedAndOpened(after);
  const [member] = (after.getWorksheet(0)!.Drawings[0]!.graphicObject as CGroupShape).spTree;
  expect(member).toMatchObject({ m_sApplicationId: 'Doc', m_aBinaryData: Uint8Array.of(1, 0, 3) });
});

it('objects of other programs lie among the drawings where people have put them', () => {
  const workbook = withObject();
  const ws = workbook.getWorksheet(0)!;
  const [object] = ws.Drawings;
  // Each group gets a copy, as the object itself also stands on the sheet by itself.
  const groupOf = (): DrawingBase => {
    const group = new CGroupShape();
    group.checkEmptySpPrAndXfrm();
    group.addToSpTree(0, object!.graphicObject!.copy());
    return put(ws, group);
  };
  // Two objects between two groups: if objects were read before or after the other drawings, the
  // order of kinds would differ.
  setDrawings(ws, [groupOf(), object!, put(ws, object!.graphicObject!.copy()), groupOf()]);
  const kindsIn = (one: Workbook): boolean[] =>
    one.getWorksheet(0)!.Drawings.map(({ graphicObject }) => graphicObject instanceof COleObject);
  const once = savedAndOpened(workbook);
  expect([kindsIn(once), kindsIn(savedAndOpened(once))]).toEqual(
    Array.from({ length: 2 }, () => [false, true, true, false]),
  );
});

it('shows the controls of other programs by their pictures, and keeps what they are; a copy is a picture', () => {
  setHistory(null);
  // The anchor lists column, offset, row, offset for both corners: here column 1, row 2 to column
  // 3, row 4.
  const shape = (id: number, style: string, data = ''): string =>
    `<v:shape id="Box${id}" o:spid="_x0000_s${id}" style="${style}"><v:imagedata o:relid="i"/><x:ClientData ObjectType="Pict"><x:Anchor>1, 0, 2, 0, 3, 0, 4, 0</x:Anchor>${data}</x:ClientData></v:shape>`;
  const shapes = [
    shape(1025, ''),
    shape(1026, '', '<x:PrintObject>False</x:PrintObject>'),
    shape(1027, 'visibility:hidden'),
  ];
  const names = ['newer', 'older', 'hidden'];
  const settings = `<controlPr r:id="i"><anchor moveWithCells="1">${end('from', 2)}${end('to', 4)}</anchor></controlPr>`;
  // Only the first control has settings with an anchor. The other two have just their VML shape,
  // found by number: shapeId 1026 belongs to _x0000_s1026.
  const controls = names.map(
    (name, index) =>
      `<control shapeId="${1025 + index}" r:id="${name}" name="${name}">${index ? '' : settings}</control>`,
  );
  const workbook = openXlsx({
    sheet: `<sheetData/><legacyDrawing r:id="v"/><controls>${controls.join('')}</controls>`,
    sheetLinks: [
      ['v', 'vmlDrawing', '../drawings/v.vml'],
      ['i', 'image', '../media/i.png'],
      ...names.map((name): [string, string, string] => [name, 'control', `../activeX/${name}.xml`]),
    ],
    parts: {
      ...Object.fromEntries(names.map((name) => [`xl/activeX/${name}.xml`, `<ax:ocx ax:classid="${name}"/>`])),
      'xl/drawings/v.vml': `<xml>${shapes.join('')}</xml>`,
    },
    links: { 'xl/drawings/v.vml': [['i', 'image', '../media/i.png']] },
    files: { 'xl/media/i.png': Uint8Array.of(1) },
  });
  setHistory(new SpreadsheetHistory(workbook));
  const ws = workbook.getWorksheet(0)!;
  ws.insertRowsBefore(0, 3);
  // The copy is made from the first control, the one with settings.
  setDrawings(ws, [...ws.Drawings, put(ws, ws.Drawings[0]!.graphicObject!.copy())]);
  for (const one of [workbook, savedAndOpened(workbook)]) {
    const drawings = one.getWorksheet(0)!.Drawings;
    // Three drawings, as the hidden control gives none. The one with PrintObject False stays off
    // paper; the first control and the copy are printed. Sorting leaves the order out of the
    // check.
    expect(drawings.map(({ isPrinted }) => isPrinted).sort()).toEqual([false, true, true]);
    const saved = savedPart(one);
    // Takes the name of a control with settings and the first row after it. The older one now has
    // settings as well, and both went from row 2 to 5. The copy isn't found, being no control any
    // more.
    const found = [...saved.matchAll(/<control [^>]* name="(\w+)"><controlPr.*?<xdr:row>(\d+)/g)];
    expect(found.map(([, ...about]) => about)).toEqual([
      ['newer', '5'],
      ['older', '5'],
    ]);
    // The hidden control is kept, but without settings.
    expect(saved).toMatch(/<control [^>]*name="hidden"\/>/);
  }
  // Others would show the picture of one that is gone.
  setDrawings(ws, ws.Drawings.slice(1));
  // Box1025 went with its drawing. Box1027 has to stay although no drawing shows it, as its
  // control is still in the sheet.
  const shapesLeft = savedPart(workbook, 'xl/drawings/vmlDrawing1.vml').match(/(?<=id=")Box\d+/g);
  expect(shapesLeft).toEqual(['Box1026', 'Box1027']);
});
