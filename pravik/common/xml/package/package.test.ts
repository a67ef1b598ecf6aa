/*
 * Runs the package classes and the XML node class against small archives built in memory. The long
 * first test goes the whole way: it opens a package, adds sheets and a shared picture, saves the
 * archive and opens it again, so its last checks see what was written and not the objects that
 * wrote it. Shorter tests then cover how targets resolve, prefixed lists, broken relationships and
 * the round trip of unknown XML.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { ZipArchive } from '../../base/zip/ZipArchive.ts';
import { CT_XmlNode } from '../CT_XmlNode.ts';
import { StaxParser } from '../StaxParser.ts';
import { c_oEditorId, XmlWriterContext } from '../XmlWriterContext.ts';
import { OpenXmlPackage, OpenXmlRelationship, TargetMode } from './OpenXmlPackage.ts';
import { Types } from './partTypes.ts';

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);

/**
 * The smallest package that the tests can open: a list of content types, one root relationship and
 * a workbook. Neither entry of the content type list covers png, though a png file is in the
 * archive.
 */
function workbookPackage(): ZipArchive {
  const zip = new ZipArchive();
  zip.addFile(
    '[Content_Types].xml',
    bytes(
      '<Types xmlns="x"><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="main+xml"/></Types>',
    ),
  );
  zip.addFile(
    '_rels/.rels',
    bytes('<Relationships><Relationship Id="rId12" Type="t" Target="xl/workbook.xml"/></Relationships>'),
  );
  zip.addFile('xl/workbook.xml', bytes('<workbook/>'));
  zip.addFile('xl/media/image1.png', bytes('old'));
  return zip;
}

test('a package is opened, gets parts, images and relationships, and is read again', () => {
  const zip = workbookPackage();
  const pkg = new OpenXmlPackage(zip);
  const workbook = pkg.getRootPart().getPartById('rId12')!;
  expect([workbook.uri, workbook.contentType, workbook.getDocumentContent()]).toEqual([
    '/xl/workbook.xml',
    'main+xml',
    '<workbook/>',
  ]);
  // The next id follows the greatest number in use, 12, and not the count of relationships, which
  // is 1.
  expect(pkg.getRootPart().addRelationship('t', 'a b.xml')).toBe('rId13');

  const first = workbook.addPart(Types.worksheet);
  first.part.setData(bytes('<sheet/>'));
  const second = workbook.addPart(Types.worksheet);
  second.part.setData(bytes('<sheet/>'));
  expect([first.part.uri, second.part.uri]).toEqual(['/xl/worksheets/sheet1.xml', '/xl/worksheets/sheet2.xml']);

  const context = new XmlWriterContext(c_oEditorId.Spreadsheet);
  // Without a current part there is nothing that could hold the relationship, so the id is empty.
  expect(context.getImageRId('photo.png')).toBe('');
  context.part = first.part;
  expect(context.getImageRId('photo.png')).toBe('rId1');
  expect(context.getImageRId('photo.png')).toBe('rId1');
  context.imageMap['photo.png']!.part.setData(bytes('photo'));
  context.part = second.part;
  // Relationship ids belong to one part, so the map of ids is emptied with the change of part. The
  // map of images stays, which is why both sheets end up pointing to the same image2.png, each
  // under its own rId1.
  context.currentPartImageMap = {};
  expect(context.getImageRId('photo.png')).toBe('rId1');

  const again = new OpenXmlPackage(ZipArchive.open(zip.save())!);
  const sheets = again.getPart('/xl/workbook.xml')!.getRelationshipsByType(Types.worksheet.relationType);
  const images = sheets.map((sheet) => again.getPart(sheet.targetFullName)!.getPartById('rId1')!);
  // The number 1 is taken by a picture that the package came with.
  expect(images.map((image) => [image.uri, image.contentType])).toEqual([
    ['/xl/media/image2.png', 'image/png'],
    ['/xl/media/image2.png', 'image/png'],
  ]);
  expect(again.getPart('/xl/worksheets/sheet1.xml')?.contentType).toBe(Types.worksheet.contentType);
});

test.each([
  ['/xl/worksheets/sheet1.xml', '../drawings/drawing1.xml', undefined, '/xl/drawings/drawing1.xml'],
  ['/', 'xl/workbook.xml', undefined, '/xl/workbook.xml'],
  ['/a/b.xml', '/c.xml', undefined, '/c.xml'],
  ['/a/b.xml', '../../../x', TargetMode.external, '../../../x'],
])('from %s the target %s leads to %s', (from, target, mode, full) => {
  const pkg = new OpenXmlPackage(new ZipArchive());
  // A null source stands for the package itself, whose targets start at the root.
  const part = from === '/' ? null : pkg.addPartWithoutRels(from, 'x+xml');
  expect(new OpenXmlRelationship(pkg, part, 'rId1', 't', target, mode).targetFullName).toBe(full);
});

test('the lists of a package may have a prefix before their names', () => {
  const zip = workbookPackage();
  // The pattern puts "p:" behind each "<" or "</", so "<Types" becomes "<p:Types" and "</Types"
  // becomes "</p:Types"; attributes keep their names.
  for (const name of ['[Content_Types].xml', '_rels/.rels'])
    zip.addFile(name, bytes(new TextDecoder().decode(zip.getFile(name)!).replace(/<\/?/g, '$&p:')));
  const workbook = new OpenXmlPackage(zip).getRootPart().getPartById('rId12');
  expect([workbook?.uri, workbook?.contentType]).toEqual(['/xl/workbook.xml', 'main+xml']);
});

test('a relationship that climbs out of the package fails, and is passed over in a file', () => {
  const zip = workbookPackage();
  // From /xl/workbook.xml the first target climbs one folder above the root, the second entry has
  // neither id nor target, and only the third resolves, to /xl/y.
  zip.addFile(
    'xl/_rels/workbook.xml.rels',
    bytes(
      '<Relationships><Relationship Id="rId1" Target="../../x"/><Relationship/><Relationship Id="rIdX" Target="y"/></Relationships>',
    ),
  );
  const pkg = new OpenXmlPackage(zip);
  const workbook = pkg.getPart('/xl/workbook.xml')!;
  expect(() => new OpenXmlRelationship(pkg, workbook, 'a', 't', '../../x')).toThrow(
    'internal error when processing relationships',
  );
  expect(workbook.getRels().rels.map((relationship) => relationship.targetFullName)).toEqual(['/xl/y']);
  // The entry with rId1 was dropped and "rIdX" carries no number, so counting starts at 1.
  expect(workbook.getRels().nextRId).toBe(1);
});

test('unknown XML is written back as it was, however deep', () => {
  const roundTrip = (text: string, name: string): string => {
    const reader = new StaxParser(text);
    reader.ReadNextNode();
    const node = new CT_XmlNode();
    node.fromXml(reader);
    const memory = new CMemory();
    node.toXml(memory, name);
    return new TextDecoder().decode(memory.GetData());
  };
  const text = '<x:a q:t="&lt;&#10;é"><x:b>1</x:b><x:b>2</x:b><y:b k="v"></y:b></x:a>';
  expect(roundTrip(text, 'x:a')).toBe(text);
  // One call per level would overflow the stack at this depth, so reading and writing have to do
  // without recursion.
  const deep = '<a>'.repeat(100_000) + '</a>'.repeat(100_000);
  expect(roundTrip(deep, 'a')).toBe(deep);
});
