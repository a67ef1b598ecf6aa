/*
 * Checks that files embedded in a document live through opening and saving, and that an old
 * equation can be turned into one of the text. The tests build a .docx with objects, read it into
 * a CDocument through the binary form, and look at the saved package. There a relation id in the
 * body leads to a target, and the target to the file, so all three have to agree.
 */
import { beforeAll, expect, test } from 'vitest';
import { writeCompoundFile } from '#converter/compound/writeCompoundFile.ts';
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { COleObject } from '#pravik/common/shapes/objects/COleObject.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import { useFontPack } from './fontPack.ts';
import { nothing, store, textOf } from './savedDocument.ts';

beforeAll(useFontPack);

/** The equation "x" as the old program keeps it. */
function oldEquation(): Uint8Array {
  const records = [3, 1, 1, 3, 0, 1, 2, 131, 120, 0, 0, 0];
  const header = new Uint8Array(28);
  // The first byte is the length of the header itself, 28, and the ninth that of the records, 12.
  // One byte is enough for that up to 255; the rest stays zero.
  header.set([28, 0, 0, 0, 2, 0, 0, 0, records.length]);
  return writeCompoundFile({ 'Equation Native': new Uint8Array([...header, ...records]) });
}

/**
 * Both objects share the picture p, while the id names the embedded file. The size is 36 by 72
 * points until a test changes it.
 */
const object = (id: string, program: string): string =>
  `<w:p><w:r><w:object><v:shape id="s" style="width:36pt;height:72pt"><v:imagedata r:id="p"/></v:shape><o:OLEObject Type="Embed" ProgID="${program}" r:id="${id}"/></w:object></w:r></w:p>`;

/**
 * The equation comes first and the other object second; the tests take the drawings apart in that
 * order. The keys of the links are the ids used in the body.
 */
function openObjects(): CDocument {
  const file = makeDocx({
    body: object('e', 'Equation.3') + object('o', 'Other'),
    files: {
      'word/media/p.png': Uint8Array.of(0x89, 0x50, 0x4e, 0x47),
      'word/embeddings/e.bin': oldEquation(),
      'word/embeddings/o.bin': Uint8Array.of(1, 0, 2),
    },
    links: { p: ['image', 'media/p.png'], e: ['oleObject', 'embeddings/e.bin'], o: ['oleObject', 'embeddings/o.bin'] },
  });
  const document = new CDocument();
  new BinaryFileReader(document).Read(docxToBinary(file, store, nothing));
  return document;
}

/**
 * Any file that the writer asks for is answered with a single byte, as no test looks at the
 * picture itself.
 */
const save = (document: CDocument): ZipArchive =>
  ZipArchive.open(binaryToDocx(new BinaryFileWriter(document).GetResult(), () => Uint8Array.of(1), nothing))!;

test('an object takes its file along, also out of the document that it came in, and its new size', () => {
  const document = openObjects();
  const [, other] = document.GetAllDrawingObjects([]);
  expect((other!.GraphicObj as COleObject).m_aBinaryData).toEqual(Uint8Array.of(1, 0, 2));
  // The new size is in millimetres: 25.4 is one inch, or 72 points, so the width doubles from 36
  // and the height stays.
  other!.setExtent(25.4, 25.4);
  // A copy in another document has nothing else of the file.
  document.keptTables.clear();
  const file = save(document);
  expect(file.getFile('word/embeddings/o.bin')).toEqual(Uint8Array.of(1, 0, 2));
  const [first, second] = textOf(file, 'word/document.xml').match(/<w:object>.*?<\/w:object>/g)!;
  expect(first).toContain('style="width:36pt;height:72pt"');
  expect(second).toContain('style="width:72pt;height:72pt"');
  // Ids may be given anew on saving, so any will do here.
  expect(second).toMatch(/<v:imagedata r:id="\w+"\/>.*ProgID="Other" r:id="\w+"/);
});

test('an old equation becomes one of the text', () => {
  const document = openObjects();
  const [equation, other] = document.GetAllDrawingObjects([]);
  expect([equation!.IsMathEquation(), other!.IsMathEquation()]).toEqual([true, false]);
  document.ConvertOldEquations(null);
  // The equation is no longer a drawing, and the other object is left as it was.
  expect(document.GetAllDrawingObjects([])).toEqual([other]);
  expect(textOf(save(document), 'word/document.xml')).toMatch(/<m:oMath>.*<m:t>x<\/m:t>.*<\/m:oMath>/);
});

test.each(['Käse & Brot', '.Käse & Brot'])(
  'files in a folder "%s" stay, and who refers to them finds them',
  (folder) => {
    // The address needs both steps: encodeURI turns the space into %20 and the umlaut into %C3%A4
    // but leaves the ampersand, which XML does not allow bare in an attribute.
    const address = encodeURI(folder).replace('&', '&amp;');
    const file = makeDocx({
      body: `${object('o', 'Other')}<w:altChunk r:id="h"/>`,
      files: { [`word/${folder}/o.bin`]: Uint8Array.of(1, 0, 2), [`word/${folder}/h.html`]: Uint8Array.of(3) },
      links: { o: ['oleObject', `${address}/o.bin`], h: ['aFChunk', `${address}/h.html`] },
    });
    const document = new CDocument();
    new BinaryFileReader(document).Read(docxToBinary(file, store, nothing));
    const saved = save(document);
    const body = textOf(saved, 'word/document.xml');
    // Follows each reference as a reader would, from the id in the body to the target in the
    // relations and on to the file, so new names are fine as long as they agree.
    const found = [/OLEObject [^>]*r:id="(\w+)"/, /altChunk r:id="(\w+)"/].map((reference) => {
      const link = new RegExp(`Id="${reference.exec(body)![1]}"[^>]* Target="([^"]+)"`);
      const target = link.exec(textOf(saved, 'word/_rels/document.xml.rels'))![1]!.replace('&amp;', '&');
      return saved.getFile(`word/${target}`);
    });
    expect(found).toEqual([Uint8Array.of(1, 0, 2), Uint8Array.of(3)]);
  },
);
