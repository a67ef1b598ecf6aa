import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { c_oKweFill, c_oKweFillGradType } from '../../common/base/codes/drawing.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import {
  CreateKweFill,
  type InterfaceFill,
  kwe_CFillGrad,
  kwe_CFillHatch,
  kwe_CFillSolid,
  kwe_CShapeFill,
} from '../../common/format/interface/fills.ts';
import { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { savedAndOpened, savedPart } from '../testing/files.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { brushOf, fillOfInterface } from './cellFills.ts';
import { Fill } from './Fill.ts';

const [blue, yellow] = [new kwe_CColor(0, 0, 255), new kwe_CColor(255, 255, 0)];
const twoColors = { Colors: [blue, yellow], Positions: [0, 75_000] };
const straight = { ...twoColors, GradType: c_oKweFillGradType.GRAD_LINEAR, LinearAngle: 45 * 60_000 };

it.each<[type: number, fill: InterfaceFill, xml: RegExp]>([
  [c_oKweFill.FILL_TYPE_SOLID, Object.assign(new kwe_CFillSolid(), { color: blue }), /"solid"><fgColor rgb="FF0000FF"/],
  [
    c_oKweFill.FILL_TYPE_PATT,
    Object.assign(new kwe_CFillHatch(), { PatternType: 10, fgClr: blue, bgClr: yellow }),
    /"darkUp"><fgColor rgb="FF0000FF"\/><bgColor rgb="FFFFFF00"/,
  ],
  [
    c_oKweFill.FILL_TYPE_GRAD,
    Object.assign(new kwe_CFillGrad(), straight),
    /<gradientFill degree="45"><stop position="0">.*<stop position="0.75">/,
  ],
])('fills cells as panels say it, and shows them so once the file is open again', (type, fill, xml) => {
  const { workbook, ws } = makeWorkbook({ A1: 'x' });
  const chosen = Object.assign(new kwe_CShapeFill(), { type, fill });
  const own = fillOfInterface(chosen, null)!;
  ws.getRange2('A1')!.setFill(own);
  const memory = new CMemory(true);
  memory.Init(1000);
  own.Write_ToBinary2(memory);
  const ofOthers = new Fill();
  ofOthers.Read_FromBinary2(new FT_Stream2(memory.GetDataUint8().slice()));
  expect(ofOthers.isEqual(own)).toBe(true);
  expect(savedPart(workbook, 'xl/styles.xml')).toMatch(xml);
  const shown = CreateKweFill(brushOf(savedAndOpened(workbook).getWorksheet(0)!.getCellFormat(0, 0)!.fill));
  const plain = (value: unknown): unknown =>
    JSON.parse(JSON.stringify(value, (key, part) => (part === null || key === 'source' ? undefined : part)));
  expect(plain(shown)).toMatchObject(plain(chosen) as object);
});

it('changes a part of a pattern or a gradient, and leaves the rest as it is', () => {
  const change = (type: number, whole: InterfaceFill, part: InterfaceFill): InterfaceFill => {
    const fillOf = (fill: InterfaceFill, old: Fill | null): Fill =>
      fillOfInterface(Object.assign(new kwe_CShapeFill(), { type, fill }), old)!;
    return CreateKweFill(brushOf(fillOf(part, fillOf(whole, null)))).fill!;
  };
  const pattern = Object.assign(new kwe_CFillHatch(), { PatternType: 10, fgClr: blue, bgClr: yellow });
  const yellowLines = change(
    c_oKweFill.FILL_TYPE_PATT,
    pattern,
    Object.assign(new kwe_CFillHatch(), { fgClr: yellow }),
  );
  expect(yellowLines).toMatchObject({ PatternType: 10, fgClr: { r: 255, b: 0 }, bgClr: { r: 255, b: 0 } });
  const gradient = Object.assign(new kwe_CFillGrad(), straight);
  const turn = Object.assign(new kwe_CFillGrad(), { GradType: straight.GradType, LinearAngle: 0 });
  const turned = change(c_oKweFill.FILL_TYPE_GRAD, gradient, turn) as kwe_CFillGrad;
  expect([turned.LinearAngle, turned.Positions]).toEqual([0, straight.Positions]);
});
