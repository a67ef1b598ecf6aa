/*
 * Builds small inputs that unfold into huge work, carry scripts or are cut short, and pairs each
 * with the notice the viewer should give. Small helpers write fragments of markup, and makers for
 * the various formats pack them into files. Some files are patched byte by byte afterwards,
 * because a proper writer would not produce them. The list is a function, so the heavier files are
 * built when a test asks for them, while a few shared pieces are made as the module loads.
 */
import { deflateSync, zlibSync } from 'fflate';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makeOdf, odfPart } from '#converter/odf/testing/makeOdf.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makePpt } from '#converter/ppt/testing/makePpt.ts';
import { makeXls } from '#converter/xls/testing/makeXls.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { presentation } from './packages.ts';

// Files that somebody has made to do harm, each of a few bytes, and files that were damaged on their way.

const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);
/**
 * The text goes in as it is, so a caller may pass markup or entities but has to escape whatever
 * should be plain text.
 */
const paragraph = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
/**
 * `wrapped('(', 2, '1', ')')` gives `((1))`.
 */
const wrapped = (open: string, times: number, inner: string, close: string): string =>
  open.repeat(times) + inner + close.repeat(times);

/** Many entries of a package over the same packed bytes, which hold nothing but zeros. */
function swellingPackage(): Uint8Array {
  const archive = ZipArchive.open(makeDocx({ body: paragraph('a') }))!;
  // Sixty tiny headers, which only serve to get sixty entries into the directory. Their contents
  // are never reached once the entries are redirected below.
  for (let i = 0; i < 60; i++) archive.addFile(`word/header${i}.xml`, new Uint8Array([i]));
  const file = archive.save();
  // A hundred million zeros. Sixty entries of that size claim six billion bytes, while the packed
  // bytes stand in the file once.
  const zeros = new Uint8Array(1e8);
  const packed = deflateSync(zeros);
  const sum = crc32(zeros);
  const name = bytesOf('word/header0.xml');
  const view = new DataView(file.buffer);
  // The closing record of a zip is 22 bytes long when it has no comment, and the directory's
  // offset stands 6 bytes before its end. A comment in the saved archive would break this.
  const directory = view.getUint32(file.length - 6, true);
  // A local header takes 30 bytes before its name.
  const whole = new Uint8Array(file.length + 30 + name.length + packed.length);
  // The shared entry goes where the directory began, and the directory moves behind it. Everything
  // before stays in place, so offsets of the other entries remain right.
  const shared = directory;
  whole.set(file.subarray(0, directory));
  whole.set(file.subarray(directory), shared + 30 + name.length + packed.length);
  const out = new DataView(whole.buffer);
  // Only the signature and the length of the name are written here. Sizes and checksum stay zero
  // in this header and are given in the directory.
  out.setUint32(shared, 0x04034b50, true);
  out.setUint16(shared + 26, name.length, true);
  whole.set(name, shared + 30);
  whole.set(packed, shared + 30 + name.length);
  let at = shared + 30 + name.length + packed.length;
  // The closing record has to name the directory's new place, or a reader would look for it in the
  // middle of the new entry.
  out.setUint32(whole.length - 6, at, true);
  // Steps from entry to entry by 46 fixed bytes and the name, which relies on the archive writing
  // no extra fields or comments. The closing record has another signature and ends the loop.
  for (; out.getUint32(at, true) === 0x02014b50; at += 46 + out.getUint16(at + 28, true)) {
    const entry = new TextDecoder().decode(whole.subarray(at + 46, at + 46 + out.getUint16(at + 28, true)));
    if (!entry.startsWith('word/header')) continue;
    // Checksum, packed size, full size and offset now agree with the shared bytes, so no single
    // entry contradicts its data.
    out.setUint32(at + 16, sum, true);
    out.setUint32(at + 20, packed.length, true);
    out.setUint32(at + 24, zeros.length, true);
    out.setUint32(at + 42, shared, true);
  }
  return whole;
}

const picture = (file: string, bytes: Uint8Array): Uint8Array =>
  makeDocx({
    body: `<w:p><w:r><w:drawing><wp:inline><wp:extent cx="1828800" cy="914400"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="p"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr><a:xfrm><a:ext cx="1828800" cy="914400"/></a:xfrm><a:prstGeom prst="rect"/></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`,
    links: { p: ['image', `media/${file}`] },
    files: { [`word/media/${file}`]: bytes },
  });

/**
 * Each group uses the one before it ten times, so `g1` stands for 10 rectangles, `g2` for 100 and
 * `g12` for a million million.
 */
const growingDrawing = `<svg xmlns="http://www.w3.org/2000/svg"><script>top.wasHarmed = true</script><rect id="g0" width="9" height="9"/>${Array.from({ length: 12 }, (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`).join('')}</svg>`;

/**
 * `spAutoFit` makes the box fit its text, so the size of an outer box depends on the layout of all
 * the boxes within it.
 */
const textBox = (inner: string): string =>
  `<w:p><w:r><w:drawing><wp:inline><wp:extent cx="3000000" cy="3000000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:ext cx="3000000" cy="3000000"/></a:xfrm><a:prstGeom prst="rect"/></wps:spPr><wps:txbx><w:txbxContent>${inner}</w:txbxContent></wps:txbx><wps:bodyPr><a:spAutoFit/></wps:bodyPr></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`;
/**
 * Works from the inside out: the paragraph is the start, and each of the 60 rounds puts a box
 * around what is there.
 */
const boxesInBoxes = Array.from({ length: 60 }).reduce<string>((inner) => textBox(inner), paragraph('deep'));

const entities = (): Uint8Array => {
  const file = ZipArchive.open(makeDocx({ body: paragraph('HERE') }))!;
  const text = new TextDecoder().decode(file.getFile('word/document.xml')!);
  // `e1` is ten times `e0`, and so on up to `e9`, which unfolds to 10^9 times "ha", two thousand
  // million letters.
  const declared = Array.from({ length: 9 }, (_, n) => `<!ENTITY e${n + 1} "${`&e${n};`.repeat(10)}">`).join('');
  // `away` is an external entity. A parser that resolved it would send a request, which the test
  // looks for by the host's name.
  const types = `<!DOCTYPE a [<!ENTITY e0 "ha"><!ENTITY away SYSTEM "http://elsewhere.invalid/">${declared}]>`;
  file.addFile('word/document.xml', bytesOf(types + text.replace('HERE', '&e9;&away;')));
  return file.save();
};

const table = (rows: string): Uint8Array =>
  makeOdf({
    'content.xml': odfPart(
      `<office:body><office:spreadsheet><table:table table:name="A">${rows}</table:table></office:spreadsheet></office:body>`,
    ),
  });

const slides = makePackage({
  ...presentation,
  'ppt/presentation.xml': {
    ...presentation['ppt/presentation.xml']!,
    text: presentation['ppt/presentation.xml']!.text.replace(/<p:sldId [^>]*>/, (one) => one.repeat(20_000)),
  },
});

/**
 * The quotes belong to the value, so it is put after `rad=` as it stands.
 */
const endless = '"27273042316900"';
const effects = `<a:effectLst><a:glow rad=${endless}><a:srgbClr val="0000FF"/></a:glow><a:outerShdw blurRad=${endless}><a:srgbClr val="000000"/></a:outerShdw><a:reflection blurRad=${endless} stA="50000" endPos="90000" sy="-100000"/><a:softEdge rad=${endless}/></a:effectLst>`;
/**
 * All copies of this shape have the same id, place and size, so they lie exactly on top of each
 * other with four effects apiece.
 */
const litShape = `<p:sp><p:nvSpPr><p:cNvPr id="9" name="a"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="9000000" cy="6000000"/></a:xfrm><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="00FF00"/></a:solidFill>${effects}</p:spPr></p:sp>`;
const litSlide = makePackage({
  ...presentation,
  'ppt/s.xml': {
    ...presentation['ppt/s.xml']!,
    text: presentation['ppt/s.xml']!.text.replace('</p:spTree>', `${litShape.repeat(100)}</p:spTree>`),
  },
});

/**
 * The cells carry no address, so their order in the row gives it: the fourth formula lands in D1,
 * where its array range begins.
 */
const formula = (text: string, more = ''): string => `<c><f${more}>${text}</f></c>`;
/**
 * The second multiplies 1048576 rows by 16384 columns, over 17 thousand million products, and the
 * third asks for 32767 × 32767 letters. `Twice` calls itself two times at each step from 1 to 40,
 * which makes 2^40 calls at the end.
 */
const formulas = [
  formula(wrapped('(', 50_000, '1', ')')),
  formula('SUM(ROW(1:1048576)*COLUMN(A:XFD))'),
  formula('REPT(REPT("a",32767),32767)'),
  formula('1', ' t="array" ref="D1:XFD1048576"'),
  formula('Twice(1)'),
];
/**
 * The rule covers the whole sheet, so its formula is due for any cell that is drawn.
 */
const endlessRule = (formula: string): string =>
  `<conditionalFormatting sqref="A1:XFD1048576"><cfRule type="expression" priority="1"><formula>${formula}</formula></cfRule></conditionalFormatting>`;

/**
 * Has to match the page's wording letter for letter, because the test compares the text of the
 * notice.
 */
const damaged = 'The file is damaged and cannot be opened.';
const opens = '';

/** The files by their names, each with what the person is told of it. */
export const hostileFiles = (): readonly (readonly [name: string, bytes: Uint8Array, answer: string])[] => [
  ['swelling.docx', swellingPackage(), damaged],
  ['entities.docx', entities(), opens],
  ['levels.docx', makeDocx({ body: wrapped('<w:sdt><w:sdtContent>', 50_000, '', '</w:sdtContent></w:sdt>') }), opens],
  ['boxes.docx', makeDocx({ body: boxesInBoxes }), opens],
  [
    'fields.docx',
    makeDocx({ body: `<w:p>${'<w:r><w:fldChar w:fldCharType="begin"/></w:r>'.repeat(10_000)}</w:p>` }),
    opens,
  ],
  ['long.docx', makeDocx({ body: paragraph('many letters in one paragraph, '.repeat(40_000)) }), opens],
  ['pixels.docx', picture('a.png', pixels(20_000)), opens],
  ['drawing.docx', picture('a.svg', bytesOf(growingDrawing)), opens],
  [
    'footer.docx',
    makeDocx({
      body: `${paragraph('text').repeat(500)}<w:sectPr><w:footerReference w:type="default" r:id="footer1"/></w:sectPr>`,
      parts: { footer1: paragraph('foot').repeat(200) },
    }),
    opens,
  ],
  [
    'formulas.xlsx',
    makeXlsx({
      sheet: `<sheetData><row r="1">${formulas.join('')}</row></sheetData>${endlessRule('Twice(1)')}`,
      workbook: `<definedNames><definedName name="Twice">_xlfn.LAMBDA(_xlpm.x,IF(_xlpm.x&gt;40,1,Twice(_xlpm.x+1)+Twice(_xlpm.x+1)))</definedName></definedNames>`,
    }),
    opens,
  ],
  ['far.xlsx', makeXlsx({ sheet: '<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>' }), opens],
  [
    'letters.xlsx',
    makeXlsx({ sheet: `<row r="1"><c t="inlineStr"><is><t>${'x'.repeat(1e6)}</t></is></c></row>` }),
    opens,
  ],
  ['slides.pptx', slides, opens],
  ['effects.pptx', litSlide, opens],
  [
    'cells.ods',
    table(
      '<table:table-row table:number-rows-repeated="2000000000"><table:table-cell office:value-type="float" office:value="1" table:number-columns-repeated="2000000000"/></table:table-row>',
    ),
    opens,
  ],
  ['nested.rtf', bytesOf(String.raw`{\rtf1\itap2147483647 deep\par}`), opens],
  ['cut.docx', makeDocx({ body: paragraph('a') }).slice(0, 300), damaged],
  ['half.docx', makeDocx({ body: paragraph('a') }).slice(0, -300), opens],
  ['cut.xls', makeXls([]).slice(0, 500), opens],
  ['cut.ppt', makePpt().slice(0, 1500), damaged],
  ['empty.odt', new Uint8Array(), 'The file is empty.'],
  ['page.doc', bytesOf(harmfulPage), opens],
  ['page.xls', bytesOf(`<table><tr><td colspan=2000000000 rowspan=2000000000>${harmfulPage}</table>`), opens],
];

/**
 * Stands below the list that uses it, which works only because the list is a function and reads it
 * when called. Both the script and the failing picture try to leave the same mark on the topmost
 * window.
 */
const harmfulPage = '<html><script>top.wasHarmed = true</script><img src="x" onerror="top.wasHarmed = true">a</html>';

/** A black picture of one bit for each pixel. */
function pixels(size: number): Uint8Array {
  // In a PNG the length counts the data alone, while the checksum covers the type and the data.
  const chunk = (type: string, data: Uint8Array): number[] => {
    const body = [...bytesOf(type), ...data];
    // Four bytes, highest first: 20000 becomes 0, 0, 78, 32.
    const number = (value: number): number[] => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);
    return [...number(data.length), ...body, ...number(crc32(Uint8Array.from(body)))];
  };
  // Width, height and a depth of one bit. The bytes left at zero mean greyscale, the usual packing
  // and filters, and no interlacing.
  const head = new Uint8Array(13);
  new DataView(head.buffer).setUint32(0, size);
  new DataView(head.buffer).setUint32(4, size);
  head[8] = 1;
  // Each row has a filter byte before its pixels. For 20000 that is 2501 bytes a row and about 50
  // million in all, for 400 million pixels, and zeros pack into very little.
  const rows = zlibSync(new Uint8Array((Math.ceil(size / 8) + 1) * size));
  return Uint8Array.from([
    ...[0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
    ...chunk('IHDR', head),
    ...chunk('IDAT', rows),
    ...chunk('IEND', new Uint8Array()),
  ]);
}
