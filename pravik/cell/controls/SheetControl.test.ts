import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { setHistory } from '../../common/base/globals.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { openXlsx, savedPart } from '../testingFiles.ts';
import { changeControl, controlsOf } from './SheetControl.ts';

const anchor =
  '<anchor moveWithCells="1"><from><xdr:col>2</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></from><to><xdr:col>4</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>2</xdr:row><xdr:rowOff>0</xdr:rowOff></to></anchor>';
const kinds = [
  'objectType="CheckBox" checked="Checked" fmlaLink="$A$1" noThreeD="1"',
  'objectType="Spin" min="2" max="9" val="4" fmlaLink="$A$2"',
  'objectType="List" fmlaRange="$B$1:$B$3" seltype="multi" multiSel="1, 3"',
];

it('shows what its cell says, else what the file has, and changes nothing of the others', () => {
  setHistory(null);
  const workbook = openXlsx({
    sheet: `<sheetData><row r="1"><c r="A1" t="b"><v>0</v></c><c r="B1"><v>5</v></c></row><row r="3"><c r="B3"><v>7</v></c></row></sheetData><controls>${kinds.map((_, index) => `<control shapeId="${1025 + index}" r:id="c${index}" name="c${index}"><controlPr macro="own">${anchor}</controlPr></control>`).join('')}</controls>`,
    sheetLinks: kinds.map((_, index) => [`c${index}`, 'ctrlProp', `../ctrlProps/c${index}.xml`]),
    parts: Object.fromEntries(
      kinds.map((values, index) => [`xl/ctrlProps/c${index}.xml`, `<x14:formControlPr ${values}/>`]),
    ),
  });
  const ws = workbook.getWorksheet(0)!;
  const history = new SpreadsheetHistory(workbook);
  setHistory(history);
  const [check, spin, list] = controlsOf(ws);
  expect([check!.checked, spin!.value, spin!.stepped(9), spin!.stepped(-9)]).toEqual([0, 4, 9, 2]);
  expect([list!.entries, list!.chosen]).toEqual([
    ['5', '', '7'],
    [0, 2],
  ]);
  history.Create_NewPoint();
  changeControl(spin!, { val: 7 });
  expect(controlsOf(ws).map((one) => one === check || one === list)).toEqual([true, false, true]);
  expect(savedPart(workbook, 'xl/ctrlProps/ctrlProp2.xml')).toContain('val="7"');
  expect(savedPart(workbook, 'xl/ctrlProps/ctrlProp1.xml')).toContain('noThreeD="1"');
  expect(savedPart(workbook, 'xl/worksheets/sheet1.xml')).toContain('macro="own"');
  history.Undo();
  expect(controlsOf(ws)[1]!.value).toBe(4);
});
