import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import { pptToPackage } from './index.ts';
import { encryptedToken, makePpt, plainToken } from './testing/makePpt.ts';

const log = (): void => {};

function part(bytes: Uint8Array, name: string): string {
  const file = ZipArchive.open(pptToPackage(bytes, log))?.getFile(name);
  return new TextDecoder().decode(file ?? undefined);
}

test('texts of the outline, shapes and master styles become a slide', () => {
  const slide = part(makePpt(), 'ppt/slides/slide1.xml');
  expect(slide).toContain('<p:ph type="title"/>');
  expect(slide).toMatch(/<a:rPr lang="fr-FR" b="1"\/><a:t>Bold<\/a:t>.*<a:rPr\/><a:t>plain<\/a:t>/);
  expect(slide).toContain('<a:off x="0" y="914400"/><a:ext cx="1828800" cy="1828800"/>');
  expect(slide).toMatch(/prst="rightArrow".*name="adj1" fmla="val 25000".*<a:schemeClr val="accent1"\/>/);
  const master = part(makePpt(), 'ppt/slideMasters/slideMaster1.xml');
  expect(master).toMatch(/<p:titleStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="4400"><a:latin typeface="Georgia"\/>/);
  expect(part(makePpt(), 'ppt/theme/theme1.xml')).toContain('<a:accent1><a:srgbClr val="FF0000"/>');
});

test('slides come in and go as they did', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<\/p:clrMapOvr><p:transition spd="med" advTm="2000"><p:wipe dir="r"\/><\/p:transition>/,
  );
});

test('objects of other programs stay behind their pictures', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<p:graphicFrame>.*<p:oleObj name="Excel.Sheet.8" r:id="rId\d+"[^>]*progId="Excel.Sheet.8"><p:embed\/><p:pic>/,
  );
  const file = ZipArchive.open(pptToPackage(makePpt(), log))!.getFile('ppt/embeddings/oleObject1.bin')!;
  expect(new CompoundFile(file).read('Workbook')).toEqual(Uint8Array.of(1, 2, 3));
});

test('comments come along with their authors', () => {
  expect(part(makePpt(), 'ppt/comments/comment1.xml')).toContain(
    '<p:cm authorId="1" idx="1" dt="2004-05-06T07:08:09"><p:pos x="10" y="20"/><p:text>Why&#10;so?</p:text></p:cm>',
  );
  expect(part(makePpt(), 'ppt/commentAuthors.xml')).toContain('name="Ann Lee" initials="AL" lastIdx="1"');
});

test('an encrypted presentation is told from a damaged one, and edits that lead in circles end', () => {
  expect(() => pptToPackage(makePpt(encryptedToken), log)).toThrow(EncryptedFileError);
  expect(() => pptToPackage(writeCompoundFile({ Other: new Uint8Array(9) }), log)).toThrow(DamagedFileError);
  expect(part(makePpt(plainToken, 1), 'ppt/presentation.xml')).toContain('<p:sldSz cx="9144000" cy="6858000"/>');
});
