import { expect, test } from 'vitest';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { writeCompoundFile } from './compound/writeCompoundFile.ts';
import { makeDoc } from './doc/testing/makeDoc.ts';
import { makeDocx } from './docx/testing/makeDocx.ts';
import { createConverter, ExitCode } from './index.ts';
import { makeOdf, odfPart } from './odf/testing/makeOdf.ts';
import { TargetPackage } from './package/TargetPackage.ts';
import { makePackage } from './package/testing/makePackage.ts';
import { writeParameters } from './parameters.ts';
import { makePpt } from './ppt/testing/makePpt.ts';
import { makeXls, record } from './xls/testing/makeXls.ts';
import { makeXlsx } from './xlsx/testing/makeXlsx.ts';
import { namespaces } from './xml/namespaces.ts';

const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);

async function convert(extension: string, input: Uint8Array, to: number) {
  const converter = await createConverter({ print: () => undefined });
  const { FS } = converter;
  FS.makeFolder('/working');
  FS.write(`/working/in.${extension}`, input);
  const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
  const job = { input: `/working/in.${extension}`, output: '/working/out', formatTo: to, ...folders };
  FS.write('/working/params.xml', bytesOf(writeParameters(job)));
  const exitCode = await converter.main1('/working/params.xml');
  return { exitCode, losses: converter.losses, output: exitCode ? undefined : FS.read('/working/out') };
}

/** A package with some of its files replaced, changed on their way, or lost: these can no longer be unpacked. */
function damage(
  file: Uint8Array,
  changes: Readonly<Record<string, ((text: string) => string) | 'lost' | 'changed'>>,
): Uint8Array {
  const archive = ZipArchive.open(file)!;
  for (const [name, change] of Object.entries(changes)) {
    const text = new TextDecoder().decode(archive.getFile(name)!);
    archive.addFile(name, bytesOf(typeof change === 'string' ? text : change(text)));
  }
  const saved = archive.save();
  const view = new DataView(saved.buffer);
  // An unknown way of packing or another sum of the bytes, in the directory's entry of the file.
  for (let at = view.getUint32(saved.length - 6, true); view.getUint32(at, true) === 0x02014b50; ) {
    const length = view.getUint16(at + 28, true);
    const name = new TextDecoder().decode(saved.subarray(at + 46, at + 46 + length));
    if (changes[name] === 'lost') view.setUint16(at + 10, 99, true);
    if (changes[name] === 'changed') view.setUint32(at + 16, 1, true);
    at += 46 + length;
  }
  return saved;
}
function without(file: Uint8Array, ...names: readonly string[]): Uint8Array {
  const archive = ZipArchive.open(file)!;
  for (const name of names) archive.removeFile(name);
  return archive.save();
}
function hollowPresentation(): Uint8Array {
  const file = makePpt();
  const at = new TextDecoder('latin1').decode(file).indexOf('Bold\rplain');
  return file.fill(0, at, at + 5);
}
const cutAt =
  (mark: string) =>
  (text: string): string =>
    text.slice(0, text.indexOf(mark));

const paragraphs = '<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>';
const picture =
  '<w:p><w:r><w:drawing><wp:inline><wp:extent cx="1" cy="1"/><a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed="p"/></pic:blipFill><pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>';
const docx = makeDocx({
  body: paragraphs,
  parts: { styles: '<w:style w:styleId="a"/>', theme: '<a:themeElements/>', header1: '<w:p/>' },
});
const withTagTwice = damage(docx, { 'word/document.xml': (text) => text.replace('</w:p>', '</w:p></w:p>') });
const withHeader = makeDocx({
  body: '<w:p/><w:sectPr><w:headerReference r:id="header1"/></w:sectPr>',
  parts: { header1: '<w:p><w:r><w:t>top</w:t></w:r></w:p>' },
});
const xlsx = makeXlsx({ sheet: '<sheetData><row><c><v>1</v></c></row></sheetData>' });
const noted = (...titles: readonly string[]): string => titles.map((title) => `<vt:lpstr>${title}</vt:lpstr>`).join('');
const withNames = makeXlsx({
  sheet: '<sheetData><row><c><v>1</v></c></row></sheetData>',
  files: {
    'docProps/app.xml': bytesOf(
      `<Properties xmlns="http://schemas.openxmlformats.org/officeDocument/2006/extended-properties" xmlns:vt="http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes"><HeadingPairs><vt:vector><vt:variant><vt:lpstr>Worksheets</vt:lpstr></vt:variant><vt:variant><vt:i4>1</vt:i4></vt:variant><vt:variant><vt:lpstr>Named Ranges</vt:lpstr></vt:variant><vt:variant><vt:i4>2</vt:i4></vt:variant></vt:vector></HeadingPairs><TitlesOfParts><vt:vector>${noted('Data', 'Rate', 'Data!Print_Area')}</vt:vector></TitlesOfParts></Properties>`,
    ),
  },
});
const texts = makeXlsx({
  sheet: '<sheetData><row><c t="s"><v>0</v></c><c t="s"><v>1</v></c></row></sheetData>',
  strings: '<si><t>a</t></si><si><t>b</t></si>',
});
const slide = { text: '<p:sld><p:cSld><p:spTree/></p:cSld></p:sld>' };
const pptx = makePackage({
  'ppt/presentation.xml': {
    text: '<p:presentation><p:sldIdLst><p:sldId id="256" r:id="s1"/><p:sldId id="257" r:id="s2"/></p:sldIdLst></p:presentation>',
    links: { s1: ['slide', 'ppt/slides/slide1.xml'], s2: ['slide', 'ppt/slides/slide2.xml'] },
  },
  'ppt/slides/slide1.xml': slide,
  'ppt/slides/slide2.xml': { ...slide, links: { n: ['notesSlide', 'ppt/notesSlides/notesSlide1.xml'] } },
  // Notes lead back to their slide.
  'ppt/notesSlides/notesSlide1.xml': { text: '<p:notes/>', links: { s: ['slide', 'ppt/slides/slide2.xml'] } },
});
const odf = (content: string): Uint8Array =>
  makeOdf({ 'content.xml': odfPart(`<office:body>${content}</office:body>`) });
const odt = odf('<office:text><text:p>one</text:p><text:p>two</text:p></office:text>');
const rtf = String.raw`{\rtf1{\fonttbl{\f0 Arial;}}one\par two\par}`;

const theme = new ZipArchive();
theme.addFile('theme/theme/theme1.xml', bytesOf('<a:theme/>'));
const damagedTheme = damage(theme.save(), { 'theme/theme/theme1.xml': 'lost' });
const xls = makeXls([], record(0x896, ...new Array(16).fill(0), ...damagedTheme));

/** A picture of one pixel. */
const pixel =
  '89504e470d0a1a0a0000000d49484452000000010000000108060000001f15c4890000000d4944415478da63fccfc0500f000485018084a98c210000000049454e44ae426082';
const rtfWith = (picture: string): Uint8Array => bytesOf(String.raw`{\rtf1 a{\pict\pngblip ${picture}}\par}`);

const chartNames = `xmlns:c="${namespaces['c']}"`;
const points = '<c:ptCount val="4000000000"/><c:pt idx="4000000000"><c:v>1</c:v></c:pt>';
const chart = makeDocx({
  body: '<w:p><w:r><w:drawing><wp:inline><wp:extent cx="1" cy="1"/><a:graphic><a:graphicData><c:chart r:id="c"/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>',
  links: { c: ['chart', 'c.xml'] },
  files: {
    'word/c.xml': bytesOf(
      `<c:chartSpace ${chartNames}><c:chart><c:plotArea><c:barChart><c:ser><c:idx val="0"/><c:order val="0"/><c:val><c:numRef><c:f>A1</c:f><c:numCache>${points}</c:numCache></c:numRef></c:val></c:ser></c:barChart></c:plotArea></c:chart></c:chartSpace>`,
    ),
  },
});

const damaged = 'damaged';
test.each<[what: string, extension: string, file: Uint8Array, to: number, expected: string | readonly string[]]>([
  ['a whole document', 'docx', docx, FORMAT.docy, []],
  ['a text cut off', 'docx', damage(docx, { 'word/document.xml': cutAt('two') }), FORMAT.docy, ['the text ends early']],
  [
    'a text cut off before it begins',
    'docx',
    damage(docx, { 'word/document.xml': cutAt('<w:p>') }),
    FORMAT.docy,
    damaged,
  ],
  [
    'a text that has changed on its way',
    'docx',
    damage(docx, { 'word/document.xml': 'changed' }),
    FORMAT.docy,
    ['the text is damaged'],
  ],
  [
    'damaged lists of parts',
    'docx',
    damage(docx, { 'word/_rels/document.xml.rels': 'lost', '[Content_Types].xml': 'lost' }),
    FORMAT.docy,
    ['the list of parts is damaged and left out', 'the list of what belongs together is damaged and left out'],
  ],
  [
    'a damaged theme',
    'docx',
    damage(docx, { 'word/theme.xml': 'lost' }),
    FORMAT.docy,
    ['the theme is damaged and left out'],
  ],
  [
    'a text without its notes',
    'docx',
    makeDocx({ body: paragraphs, links: { n: ['footnotes', 'footnotes.xml'] } }),
    FORMAT.docy,
    ['the notes are lost'],
  ],
  [
    'a workbook without its only sheet',
    'xlsx',
    damage(xlsx, { 'xl/worksheets/sheet1.xml': 'lost' }),
    FORMAT.xlsy,
    damaged,
  ],
  [
    'a sheet cut off before its cells',
    'xlsx',
    damage(xlsx, { 'xl/worksheets/sheet1.xml': cutAt('<sheetData') }),
    FORMAT.xlsy,
    damaged,
  ],
  [
    'a sheet cut off',
    'xlsx',
    damage(xlsx, { 'xl/worksheets/sheet1.xml': cutAt('</row') }),
    FORMAT.xlsy,
    ['the sheet "Data" ends early'],
  ],
  [
    'slides that are all damaged',
    'pptx',
    damage(pptx, { 'ppt/slides/slide1.xml': 'lost', 'ppt/slides/slide2.xml': 'lost' }),
    FORMAT.ppty,
    damaged,
  ],
  [
    'one damaged slide',
    'pptx',
    damage(pptx, { 'ppt/slides/slide2.xml': 'lost' }),
    FORMAT.ppty,
    ['a slide is damaged and left out'],
  ],
  [
    'slides without their presentation',
    'pptx',
    damage(pptx, { 'ppt/presentation.xml': 'lost' }),
    FORMAT.ppty,
    ['the list of slides is damaged and left out'],
  ],
  [
    'slides that nothing leads to',
    'pptx',
    damage(pptx, { 'ppt/_rels/presentation.xml.rels': () => '' }),
    FORMAT.ppty,
    ['the list of what belongs together is damaged'],
  ],
  [
    'an open document cut off',
    'odt',
    damage(odt, { 'content.xml': cutAt('two') }),
    FORMAT.docx,
    ['the text ends early'],
  ],
  [
    'an open document with macros',
    'odt',
    makeOdf({
      'content.xml': odfPart('<office:body><office:text><text:p>one</text:p></office:text></office:body>'),
      'Basic/Standard/One.xml': '<m>Sub Hello\nBeep\nEnd Sub</m>',
    }),
    FORMAT.docx,
    ['its macros are left out'],
  ],
  ['rich text with a brace too few', 'rtf', bytesOf(rtf.slice(0, -1)), FORMAT.docx, ['the text ends early']],
  [
    'rich text whose fonts never end',
    'rtf',
    bytesOf(rtf.replace('}}', '}')),
    FORMAT.docx,
    ['a part of the formatting is lost', 'the text is damaged'],
  ],
  [
    'rich text that is passed over as a whole, though its braces add up',
    'rtf',
    bytesOf(rtf.replace('one', String.raw`{\*\unknown one`).replace(/}$/, '}}')),
    FORMAT.docx,
    damaged,
  ],
  ['a text with an end tag too many', 'docx', withTagTwice, FORMAT.docy, ['the text is damaged']],
  [
    'a text whose list of relationships is cut off',
    'docx',
    damage(withHeader, {
      'word/_rels/document.xml.rels': cutAt(
        '" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/header',
      ),
    }),
    FORMAT.docy,
    ['the list of what belongs together is damaged'],
  ],
  [
    'a header that nothing leads to, and that is not there',
    'docx',
    makeDocx({ body: '<w:p/><w:sectPr><w:headerReference r:id="h"/></w:sectPr>' }),
    FORMAT.docy,
    ['a header is lost'],
  ],
  [
    'notes and lists that the text names, and that are not there',
    'docx',
    makeDocx({
      body: '<w:p><w:pPr><w:numPr><w:numId w:val="3"/></w:numPr></w:pPr><w:r><w:footnoteReference w:id="2"/></w:r><w:r><w:commentReference w:id="0"/></w:r></w:p>',
      parts: { footnotes: '<w:footnote w:id="1"><w:p/></w:footnote>' },
    }),
    FORMAT.docy,
    ['a comment is lost', 'a footnote is lost', 'the numbers of some paragraphs are lost'],
  ],
  [
    'a cell with a format beyond their list',
    'xlsx',
    makeXlsx({
      sheet: '<sheetData><row><c s="2"><v>1</v></c></row></sheetData>',
      styles: '<cellXfs><xf/><xf/></cellXfs>',
    }),
    FORMAT.xlsy,
    ['the look of some cells is damaged'],
  ],
  [
    'a format whose numbers are written in a way that is not there',
    'xlsx',
    makeXlsx({
      sheet: '<sheetData><row><c s="1"><v>1</v></c></row></sheetData>',
      styles: '<cellXfs><xf/><xf numFmtId="170"/></cellXfs>',
    }),
    FORMAT.xlsy,
    ['the look of some cells is damaged'],
  ],
  [
    'an old cell with a format beyond their list',
    'xls',
    makeXls(record(0x203, 0, 0, 0, 0, 99, 0, ...new Array(8).fill(0))),
    FORMAT.xlsx,
    ['the look of some cells is damaged'],
  ],
  [
    'an open text with a style that is not there',
    'odt',
    odf('<office:text><text:p text:style-name="P7">one</text:p></office:text>'),
    FORMAT.docx,
    ['a part of the formatting is lost'],
  ],
  [
    'a row whose start is damaged',
    'xlsx',
    damage(xlsx, { 'xl/worksheets/sheet1.xml': (text) => text.replace('<row', '<xow') }),
    FORMAT.xlsy,
    ['the sheet "Data" is damaged'],
  ],
  [
    'a workbook without the list of its sheets and names',
    'xlsx',
    without(withNames, 'xl/workbook.xml'),
    FORMAT.xlsy,
    [
      'the list of sheets is lost',
      'the list of what belongs together is damaged',
      'the names of cells are lost: Rate, Data!Print_Area',
    ],
  ],
  [
    'cells whose texts are gone',
    'xlsx',
    makeXlsx({ sheet: '<sheetData><row><c t="s"><v>0</v></c></row></sheetData>' }),
    FORMAT.xlsy,
    ['the texts of the cells are lost'],
  ],
  [
    'a list of texts that is cut off',
    'xlsx',
    damage(texts, { 'xl/sharedStrings.xml': cutAt('<si><t>b') }),
    FORMAT.xlsy,
    ['a part of the text is lost', 'the texts of the cells end early'],
  ],
  [
    'cells whose tags or kinds have other names',
    'xlsx',
    makeXlsx({ sheet: '<sheetData><row><c u="s"><v>0</v></c></row><row><d><v>1</v></d></row></sheetData>' }),
    FORMAT.xlsy,
    ['the sheet "Data" is damaged'],
  ],
  [
    'a chart cut off',
    'docx',
    damage(chart, { 'word/c.xml': cutAt('</c:plotArea') }),
    FORMAT.docy,
    ['the part word/c.xml ends early'],
  ],
  [
    'an open document without the styles that it lists',
    'odt',
    makeOdf({
      'content.xml': odfPart('<office:body><office:text><text:p>one</text:p></office:text></office:body>'),
      'META-INF/manifest.xml': '<manifest:file-entry manifest:full-path="styles.xml"/>',
    }),
    FORMAT.docx,
    ['the styles are lost'],
  ],
  [
    'an open sheet with a number whose value is lost',
    'ods',
    odf(
      '<office:spreadsheet><table:table table:name="A"><table:table-row><table:table-cell office:value-type="float" office:valux="7"><text:p>7</text:p></table:table-cell></table:table-row></table:table></office:spreadsheet>',
    ),
    FORMAT.xlsx,
    ['the sheet "A" is damaged'],
  ],
  ['an old workbook with a damaged theme', 'xls', xls, FORMAT.xlsx, []],
  [
    'an old text that ends early',
    'doc',
    makeDoc({ text: ['one\r'], lengths: [1000] }),
    FORMAT.docx,
    ['the text ends early'],
  ],
  [
    'an old text with a hole',
    'doc',
    makeDoc({ text: [`one\r${'\0'.repeat(512)}`] }),
    FORMAT.docx,
    ['a part of the text is lost'],
  ],
  [
    'an old text whose formats are gone',
    'doc',
    makeDoc({ text: ['one\r'], letters: [] }),
    FORMAT.docx,
    ['a part of the formatting is lost'],
  ],
  [
    'an old workbook with a hole',
    'xls',
    makeXls(new Array(512).fill(0)),
    FORMAT.xlsx,
    ['a part of the workbook is damaged and left out'],
  ],
  ['an old presentation with a hole', 'ppt', hollowPresentation(), FORMAT.pptx, ['the presentation is damaged']],
  [
    'a text with a hole',
    'rtf',
    bytesOf(`${rtf.slice(0, -4)}${'\0'.repeat(99)}}`),
    FORMAT.docx,
    ['a part of the text is lost'],
  ],
  [
    'a picture cut off',
    'docx',
    makeDocx({
      body: picture,
      links: { p: ['image', 'a.jpg'] },
      files: { 'word/a.jpg': Uint8Array.of(0xff, 0xd8, 0xff, 0xe0, 0, 99, 1) },
    }),
    FORMAT.docy,
    ['a picture is damaged'],
  ],
  [
    'a picture that is gone',
    'docx',
    makeDocx({ body: picture, links: { p: ['image', 'a.jpg'] } }),
    FORMAT.docy,
    ['a picture is lost'],
  ],
  [
    'a table on a slide without end',
    'pptx',
    makePackage({
      'ppt/presentation.xml': {
        text: '<p:presentation><p:sldIdLst><p:sldId id="256" r:id="s"/></p:sldIdLst></p:presentation>',
        links: { s: ['slide', 'ppt/slides/slide1.xml'] },
      },
      'ppt/slides/slide1.xml': {
        text: `<p:sld><p:cSld><p:spTree><p:graphicFrame><a:graphic><a:graphicData><a:tbl>${`<a:tr h="1">${'<a:tc/>'.repeat(100)}</a:tr>`.repeat(101)}</a:tbl></a:graphicData></a:graphic></p:graphicFrame></p:spTree></p:cSld></p:sld>`,
      },
    }),
    FORMAT.ppty,
    ['a table has too many rows and cells'],
  ],
  [
    'a row that is repeated without end',
    'odt',
    odf(
      '<office:text><table:table><table:table-row table:number-rows-repeated="999999999"><table:table-cell table:number-columns-repeated="999999999"><text:p>a</text:p></table:table-cell></table:table-row></table:table></office:text>',
    ),
    FORMAT.docx,
    ['a table has too many rows and cells'],
  ],
  [
    'an old text whose styles are gone',
    'doc',
    makeDoc({ text: ['one\r'], tables: { 1: new Array(99).fill(0) } }),
    FORMAT.docx,
    ['the styles are damaged'],
  ],
  ['a text with zeros behind its end', 'rtf', bytesOf(rtf + '\0'.repeat(99)), FORMAT.docx, []],
  ['a picture in a text', 'rtf', rtfWith(pixel), FORMAT.docx, []],
  [
    'a picture with a hole',
    'rtf',
    rtfWith(pixel.replace('78da63fc', '00000000')),
    FORMAT.docx,
    ['a picture is damaged'],
  ],
  [
    'an old presentation without its records',
    'ppt',
    writeCompoundFile({ 'PowerPoint Document': Uint8Array.of(15, 0, 0xe8, 3, 99, 0, 0, 0) }),
    FORMAT.pptx,
    damaged,
  ],
])('%s', async (_what, extension, file, to, expected) => {
  const { exitCode, losses } = await convert(extension, file, to);
  if (expected === damaged) expect(exitCode).toBe(ExitCode.damagedInput);
  else expect([exitCode, [...losses].sort()]).toEqual([ExitCode.success, expected]);
});

const ods = (rows: string): Uint8Array =>
  odf(`<office:spreadsheet><table:table table:name="A">${rows}</table:table></office:spreadsheet>`);
const row = (rows: number, columns: number): string =>
  `<table:table-row table:number-rows-repeated="${rows}"><table:table-cell office:value-type="float" office:value="7" table:number-columns-repeated="${columns}"/></table:table-row>`;
const span = '<w:gridSpan w:val="900000000"/>';
const wideTable = `<w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:trPr><w:gridBefore w:val="9000000"/></w:trPr><w:tc><w:tcPr>${span}</w:tcPr><w:p/></w:tc></w:tr></w:tbl>`;
const sameSlide = makePackage({
  'ppt/presentation.xml': {
    text: `<p:presentation><p:sldIdLst>${'<p:sldId id="256" r:id="s"/>'.repeat(20_000)}</p:sldIdLst></p:presentation>`,
    links: { s: ['slide', 'ppt/slides/slide1.xml'] },
  },
  'ppt/slides/slide1.xml': slide,
});

test.each<[what: string, extension: string, file: Uint8Array, road: readonly number[], part: string, expected: RegExp]>(
  [
    [
      'a text with an end tag too many',
      'docx',
      withTagTwice,
      [FORMAT.docy, FORMAT.docx],
      'word/document.xml',
      />one<.*>two</,
    ],
    [
      'an open text with an end tag too many',
      'odt',
      odf('<office:text><text:p>one</text:p></text:p><text:p>two</text:p></office:text>'),
      [FORMAT.docx],
      'word/document.xml',
      />one<.*>two</,
    ],
    [
      'a sheet with a row whose start is damaged',
      'xlsx',
      damage(xlsx, { 'xl/worksheets/sheet1.xml': (text) => text.replace('<row', '<xow') }),
      [FORMAT.xlsy, FORMAT.xlsx],
      'xl/worksheets/sheet1.xml',
      /<v>1</,
    ],
    [
      'a sheet without its workbook',
      'xlsx',
      without(xlsx, 'xl/workbook.xml'),
      [FORMAT.xlsy, FORMAT.xlsx],
      'xl/worksheets/sheet1.xml',
      /<v>1</,
    ],
    [
      'slides without their presentation, and without what leads to them',
      'pptx',
      without(pptx, 'ppt/presentation.xml', 'ppt/_rels/presentation.xml.rels', '_rels/.rels'),
      [FORMAT.ppty, FORMAT.pptx],
      'ppt/presentation.xml',
      /<p:sldId [^>]*><p:sldId [^>]*><\/p:sldIdLst>/,
    ],
    [
      'a header whose relationship is lost',
      'docx',
      damage(withHeader, {
        'word/_rels/document.xml.rels': (text) => text.replace(/<Relationship [^>]*header[^>]*>/, ''),
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/header1.xml',
      />top</,
    ],
    [
      'a style with names that are none',
      'docx',
      makeDocx({
        body: paragraphs,
        parts: { styles: '<w:style w:styleId="A"><s:name s:val="A"/><w:8ame 9="A"/></w:style>' },
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/styles.xml',
      /<s:name (?=[^>]*xmlns:s=)[^>]*><w:_8ame _9="A"\/>/,
    ],
    [
      'a list of relationships with an entry that stands there twice',
      'docx',
      damage(withHeader, {
        'word/_rels/document.xml.rels': (text) => text.replace(/<Relationship [^>]*header[^>]*>/, '$&$&'),
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/_rels/document.xml.rels',
      /^(?:(?!header\d).)*header\d(?:(?!header\d).)*$/s,
    ],
    [
      'a part that is kept as it is, and lacks its end',
      'docx',
      makeDocx({
        body: paragraphs,
        links: { f: ['fontTable', 'fontTable.xml'] },
        files: { 'word/fontTable.xml': bytesOf('<w:fonts><w:font w:name="A">') },
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/fontTable.xml',
      /<w:font w:name="A"><\/w:font><\/w:fonts>$/,
    ],
    [
      'a part that is kept as it is, and does not say what its prefix means',
      'docx',
      makeDocx({
        body: paragraphs,
        links: { f: ['fontTable', 'fontTable.xml'] },
        files: { 'word/fontTable.xml': bytesOf('<w:fonts xmlns:w="" xmlns:b="urn:b"><b:x/><q:x/></w:fonts>') },
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/fontTable.xml',
      /^<w:fonts xmlns:w="http[^"]*main" xmlns:q="urn:undeclared:q" xmlns:b="urn:b"><b:x/,
    ],
    [
      'rich text whose fonts never end',
      'rtf',
      bytesOf(rtf.replace('}}', '}')),
      [FORMAT.docx],
      'word/document.xml',
      />one<.*>two</,
    ],
    [
      'a table within endless tables',
      'rtf',
      bytesOf(String.raw`{\rtf1\itap2147483647 deep\par}`),
      [FORMAT.docx],
      'word/document.xml',
      />deep</,
    ],
    [
      'a row of endless cells',
      'rtf',
      bytesOf(
        String.raw`{\rtf1\trowd${String.raw`\cellx99`.repeat(500)}\intbl ${String.raw`a\cell `.repeat(500)}\row end\par}`,
      ),
      [FORMAT.docx],
      'word/document.xml',
      /^(?:(?!<w:tc>).)*(?:<w:tc>(?:(?!<w:tc>).)*){63}$/s,
    ],
    [
      'a cell over endless columns',
      'docx',
      makeDocx({ body: wideTable }),
      [FORMAT.docy, FORMAT.docx],
      'word/document.xml',
      /gridBefore w:val="63".*gridSpan w:val="63"/,
    ],
    [
      'a chart of endless points',
      'docx',
      chart,
      [FORMAT.docy, FORMAT.docx],
      'word/charts/chart1.xml',
      /<c:ptCount val="1048576"\/><c:pt idx="1048576">/,
    ],
    [
      'a slide that is listed without end',
      'pptx',
      sameSlide,
      [FORMAT.ppty, FORMAT.pptx],
      'ppt/presentation.xml',
      /<p:sldIdLst><p:sldId [^>]*><\/p:sldIdLst>/,
    ],
    [
      'a sheet that is listed without end',
      'xlsx',
      damage(xlsx, { 'xl/workbook.xml': (text) => text.replace(/<sheet [^>]*>/, (one) => one.repeat(20_000)) }),
      [FORMAT.xlsy, FORMAT.xlsx],
      'xl/workbook.xml',
      /<sheets><sheet [^>]*><\/sheets>/,
    ],
    [
      'a part of which nobody knows thousands of elements',
      'docx',
      damage(docx, {
        'word/styles.xml': (text) => text.replace('</w:styles>', `${'<w:odd/>'.repeat(100_000)}</w:styles>`),
      }),
      [FORMAT.docy, FORMAT.docx],
      'word/styles.xml',
      /(<w:odd\/>){100}/,
    ],
    [
      'a line of endless pieces',
      'odt',
      odf(`<office:text><text:p>${'<text:span>a</text:span>'.repeat(150_000)}</text:p></office:text>`),
      [FORMAT.docx],
      'word/document.xml',
      />a</,
    ],
    [
      'a row that is repeated 130,000 times',
      'ods',
      ods(row(130_000, 1)),
      [FORMAT.xlsx],
      'xl/worksheets/sheet1.xml',
      /<row r="130000"><c r="A130000"><v>7/,
    ],
  ],
)('%s is read to its end', async (_what, extension, file, road, name, expected) => {
  let [kind, output] = [extension, file];
  for (const format of road) {
    output = (await convert(kind, output, format)).output!;
    kind = Object.entries(FORMAT).find(([, code]) => code === format)![0];
  }
  expect(new TextDecoder().decode(ZipArchive.open(output)!.getFile(name)!)).toMatch(expected);
});

test('a sheet with more cells than any memory holds ends early, and says so', async () => {
  const { losses } = await convert('ods', ods(row(10_000, 10_000)), FORMAT.xlsx);
  expect(losses).toEqual(['the sheet "A" has too many cells']);
});

test('a name that a kept part has leaves room for another, with an ending or without one', () => {
  const file = new TargetPackage(
    '/word',
    () => undefined,
    () => undefined,
  );
  for (const name of ['/word/a', '/word/b.xml']) file.offer(name, { contentType: '', relation: '' });
  expect(['/word/a', '/word/b.xml'].map((name) => file.reserve(name))).toEqual(['/word/a1', '/word/b1.xml']);
});

test('a part with more links than a call has arguments is saved', () => {
  const file = new TargetPackage(
    '/word',
    () => undefined,
    () => undefined,
  );
  const links = file.linksOf('/word/a.xml');
  for (let i = 0; i < 150_000; i++) links.link(`http://a.example/${i}`);
  expect(ZipArchive.open(file.save())!.has('word/_rels/a.xml.rels')).toBe(true);
});
