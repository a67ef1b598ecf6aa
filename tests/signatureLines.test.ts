/*
 * Signature lines go through opening, editing and saving, once in a text document and once in a
 * workbook. Both tests build a small file in memory from the same `shape` markup and make their
 * edits inside the callback of `throughDocument` or `throughWorkbook`. The model is checked while
 * the file is open, and the VML of the saved archive afterwards.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CBlipFill } from '#pravik/common/format/fills/CBlipFill.ts';
import { fCreateSignatureShape } from '#pravik/common/shapes/create/createSignatureShape.ts';
import { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { ParaDrawing } from '#pravik/word/drawing/ParaDrawing.ts';
import { useFontPack } from './fontPack.ts';
import { throughDocument, throughWorkbook } from './lossless/roads.ts';
import { textOf } from './savedDocument.ts';

beforeAll(useFontPack);

const picture = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a);
const id = '{11111111-2222-3333-4444-555555555555}';
/**
 * The picture link is `r:id` in the text document and `o:relid` in the sheet's drawing, so the
 * caller names the attribute. `more` becomes the last child of the shape.
 */
const shape = (relation: string, more = ''): string =>
  `<v:shape id="s" type="#_x0000_t75" alt="Sign" style="width:192pt;height:96pt"><v:imagedata ${relation}="p"/><o:signatureline v:ext="edit" id="${id}" provid="{00000000-0000-0000-0000-000000000000}" o:suggestedsigner="Ann" o:suggestedsigner2="Judge" issignatureline="t" allowcomments="t"/>${more}</v:shape>`;

test('a line for a signature in a text is changed, and a new one is added', () => {
  const file = makeDocx({
    body: `<w:p><w:r><w:pict>${shape('r:id')}</w:pict></w:r></w:p><w:p/>`,
    files: { 'word/media/p.png': picture },
    links: { p: ['image', 'media/p.png'] },
  });
  const saved = throughDocument(file, (document) => {
    const [drawing] = document.GetAllDrawingObjects([]);
    const line = drawing!.signedShape()!;
    expect(line.signatureLine).toMatchObject({ id, signer: 'Ann', signer2: 'Judge' });
    // The picture's id is read from the fill and handed back, so the line still has an image. No
    // second signer is given, so `Judge` must be gone from the saved text, while `allowcomments`
    // is not given either and must stay.
    const { RasterImageId } = line.spPr!.Fill!.fill as CBlipFill;
    line.setSignaturePr({ signer: 'Bob', instructions: 'Read & sign', showDate: false }, RasterImageId!);
    const added = fCreateSignatureShape({ signer: 'Eve' }, true, 60, 30);
    const place = new ParaDrawing(60, 30, null, document.DrawingDocument, document);
    added.setParent(place);
    place.Set_GraphicObject(added);
    // The new line goes in at the end, so it is the second match in the saved text below.
    document.MoveCursorToEndPos();
    document.AddSignatureLine(place);
  });
  const text = textOf(ZipArchive.open(saved)!, 'word/document.xml');
  // The lazy `.*?` ends each match at its own closing tag; a greedy one would join both pictures.
  const [changed, added] = text.match(/<w:pict>.*?<\/w:pict>/g)!;
  expect(changed).toMatch(/<v:imagedata r:id="\w+" o:title=""\/>/);
  expect(changed).toMatch(
    /<o:signatureline [^>]*id="\{1{8}-.*issignatureline="t".*showsigndate="f" signinginstructions="Read &amp; sign".*o:suggestedsigner="Bob"/,
  );
  expect(changed).toContain('signinginstructionsset="t"');
  expect(changed).not.toContain('Judge');
  expect(changed).toContain('allowcomments="t"');
  // Millimetres come out as points: 60 / 25.4 * 72 is 170.08, written 170.1, and 30 gives 85.04,
  // written 85.
  expect(added).toMatch(/style="width:170\.1pt;height:85pt".*o:suggestedsigner="Eve"/);
});

test('a line for a signature is a drawing of the sheet, and an older shape in the file', () => {
  const data =
    '<x:ClientData ObjectType="Pict"><x:SizeWithCells/><x:Anchor>1, 2, 3, 4, 5, 6, 7, 8</x:Anchor></x:ClientData>';
  const file = makeXlsx({
    sheet: '<sheetData/><legacyDrawing r:id="v"/>',
    sheetLinks: [['v', 'vmlDrawing', '../drawings/v.vml']],
    parts: { 'xl/drawings/v.vml': `<xml>${shape('o:relid', data)}</xml>` },
    links: { 'xl/drawings/v.vml': [['p', 'image', '../media/p.png']] },
    files: { 'xl/media/p.png': picture },
  });
  const saved = throughWorkbook(file, (workbook) => {
    const lineOn = (sheet: Worksheet): CShape => sheet.Drawings[0]!.graphicObject as CShape;
    const [sheet] = workbook.aWorksheets;
    expect(lineOn(sheet!)).toBeInstanceOf(CShape);
    expect(lineOn(sheet!).signatureLine).toMatchObject({ id, signer: 'Ann' });
    // A copy asks for a signature of its own, the same one with everybody who makes it.
    const copy = workbook.copyWorksheet(0)!;
    const idOfCopy = lineOn(copy).signatureLine!.id;
    const ids = new Set([id, idOfCopy, lineOn(workbook.copyWorksheet(0)!).signatureLine!.id]);
    expect(ids.size).toBe(3);
    // The copy goes before a new sheet takes over its id. Filled from the original, that sheet
    // must give its line the id the removed copy's line had, so the id can't be random.
    workbook.removeWorksheet(copy.getIndex());
    const again = workbook.createWorksheet(1, 'Again', copy.getId());
    workbook.fillCopy(sheet!, again);
    expect(lineOn(again).signatureLine).toMatchObject({ id: idOfCopy, signer: 'Ann' });
  });
  const archive = ZipArchive.open(saved)!;
  const older = textOf(archive, 'xl/drawings/vmlDrawing1.vml');
  expect(older).toMatch(
    /<v:imagedata o:relid="\w+"\/>.*o:suggestedsigner="Ann".*<x:SizeWithCells\/><x:Anchor>1, 2, 3, 4, 5, 6, 7, 8</,
  );
  // Three sheets are left: the original, the second copy and the refilled one. The space before
  // `id` and the brace after the quote pass over `provid` and the shape's own `id="s"`.
  const ids = [1, 2, 3].map((number) =>
    / id="(\{[^"]+)"/.exec(textOf(archive, `xl/drawings/vmlDrawing${number}.vml`))?.at(1),
  );
  expect([ids.includes(id), new Set(ids).size]).toEqual([true, 3]);
});
