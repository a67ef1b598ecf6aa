import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { embeddedFile } from '../compound/embeddedFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { rtfToPackage } from './index.ts';

const head = String.raw`{\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f0 Arial;}{\f1\fcharset204 Times New Roman;}}{\colortbl;\red255\green0\blue0;}`;
const pack = (text: string): ZipArchive =>
  ZipArchive.open(
    rtfToPackage(
      Uint8Array.from(`${head}${text}}`, (letter) => letter.charCodeAt(0)),
      () => {},
    ),
  )!;
const part = (archive: ZipArchive, name: string): string => new TextDecoder().decode(archive.getFile(name)!);
const body = (text: string): string => /<w:body>(.*)<w:sectPr>/s.exec(part(pack(text), 'word/document.xml'))![1]!;
const plain = (xml: string): string =>
  xml
    .replace(/<w:tab\/>|<w:ptab w:relativeTo="margin" w:alignment="right" w:leader="dot"\/>/g, '\t')
    .replace(/<\/w:p>/g, '\n')
    .replace(/<[^>]*>/g, '');

test.each([
  [String.raw`caf\'e9 {\f1 \'cf\'f0}\par`, 'café Пр\n'],
  [String.raw`\uc1\u8364?5 \u-10179?\u-8704?\par`, '€5 😀\n'],
  [String.raw`\u8220\ldblquote a\u8221\'94b\par`, '“a”b\n'],
  [
    String.raw`{\*\background{\shp{\*\shpinst{\sp{\sn shapeType}{\sv 1}}{\sp{\sn fillColor}{\sv 255}}}}}seen\par`,
    'seen\n',
  ],
  [String.raw`a\tab b\~c\emdash d\{\}\par`, 'a\tb\u00a0c—d{}\n'],
  [
    String.raw`{\*\unknown hidden}{\info{\title no}}{\*\bkmkstart place}{\*\bkmkend place}{\listtext 1.}seen\par`,
    '1.seen\n',
  ],
  [String.raw`Title{\ptabldot\pmartabqr }Page\par`, 'Title\tPage\n'],
  [String.raw`{\upr{old}{\*\ud{new\u9786?}}}\par`, 'new☺\n'],
])('%s reads as it was meant', (source, expected) => {
  expect(plain(body(source))).toBe(expected);
});

test('formatting ends with its group, and paragraphs keep theirs until they are told otherwise', () => {
  const text = body(String.raw`\qc\li720 {\b\cf1 red} plain\par more\par\pard left\par`);
  expect(text).toContain('<w:b/><w:color w:val="FF0000"/></w:rPr><w:t xml:space="preserve">red</w:t>');
  expect(text.match(/<w:ind w:left="720"\/><w:jc w:val="center"\/>/g)).toHaveLength(2);
});

test.each([
  ['Any Office/7', 20],
  ['Another 5', 24],
  ['Another Office_5', 24],
])('text of %s has the size that its style says or leaves to the usual one', (program, size) => {
  const styles = String.raw`{\stylesheet{\s0\fs20 Normal;}{\s2\sbasedon0\b\qc Title;}}{\*\generator ${program};}`;
  const file = pack(String.raw`${styles}\pard\plain\s2\b\qc one {\b0 two}\par`);
  const sizes = `${part(file, 'word/styles.xml').split('w:val="Title"')[1]}`.match(/(?<=<w:sz w:val=")\d+/g);
  expect(sizes?.[0] ?? '20').toBe(String(size));
  const text = part(file, 'word/document.xml');
  expect(text).not.toContain('<w:sz ');
  expect(text).toMatch(/<w:r><w:t [^>]*>one <.*<w:b w:val="0"\/><\/w:rPr><w:t [^>]*>two</);
});

test('lists, letters and sections are those that the program showed whose styles inherit', () => {
  const tables = String.raw`{\stylesheet{\s0\rtlch\ltrch Normal;}{\s1\sbasedon0\li720 Item;}}{\*\listtable{\list{\listlevel\levelnfc0{\leveltext\'02\'00.;}\fi-360\li720}\listid1}}{\*\listoverridetable{\listoverride\listid1\ls1}}{\*\generator Any Office/7;}`;
  const text = part(
    pack(
      String.raw`${tables}\pard\plain\s1\li720\ls1\ilvl0\li1440\fi-360{\dbch\afs28\dbch\u27700?}\par\sect\sectd\pard\plain\s0\rtlpar\ltrpar b\par`,
    ),
    'word/document.xml',
  );
  expect(text).not.toMatch(/w:left="1440"|w:bidi/);
  expect(text).toMatch(/<w:sz w:val="28"\/>.*水/);
  expect(text.match(/<w:p>/g)).toHaveLength(2);
  expect(text).toMatch(/<w:sectPr>.*<w:t [^>]*>水<.*>b<.*<w:sectPr>/);
});

const inheriting = String.raw`{\stylesheet{\s0 Normal;}{\s1\sbasedon0\li-900 Item;}}{\*\listtable{\list{\listlevel\levelnfc0{\leveltext\'02\'00.;}\fi-360\li360}\listid1}}{\*\listoverridetable{\listoverride\listid1\ls1}}{\*\generator Any Office/7;}`;

test.each([
  [
    'a section ends once, though others look like its last paragraph',
    String.raw`\pard\plain\s0\sb90 a\par\pard\plain\s0\sb90 b\par\sect\sectd c\par`,
    /<w:sectPr/g,
    2,
  ],
  [
    'an indent that a paragraph of a list has itself stays',
    String.raw`\pard\plain\s1\li-900\ilvl0\ls1\li-180\fi-360\li-540\fi-360 a\par`,
    /w:left="-540"/g,
    1,
  ],
  [
    'letters of Arabic are bold where styles do not tell them from those of East Asia',
    String.raw`\pard\plain\s0{\dbch\af1\ab\loch\b a}\par`,
    /<w:bCs\/>/g,
    1,
  ],
])('%s', (_name, text, sought, count) => {
  expect(part(pack(inheriting + text), 'word/document.xml').match(sought)).toHaveLength(count);
});

test('spelling is checked for the languages that the file names', () => {
  const archive = pack(String.raw`\deflang1031 Wort {\lang1036 mot}\par`);
  expect(part(archive, 'word/styles.xml')).toContain('<w:lang w:val="de-DE"/>');
  expect(part(archive, 'word/document.xml')).toMatch(/<w:lang w:val="fr-FR"\/><\/w:rPr><w:t[^>]*>mot/);
});

test('links keep their places and hints, marked text its colour, and properties their names', () => {
  const file = pack(
    String.raw`{\*\userprops{\propname Project}\proptype30{\staticval X}}{\field{\*\fldinst HYPERLINK "https://x.y/" \\l "z" \\o "Tip"}{\fldrslt {\highlight1 on}}}\par`,
  );
  const text = part(file, 'word/document.xml');
  expect(text).toMatch(/<w:hyperlink r:id="\w+" w:anchor="z" w:tooltip="Tip">.*<w:highlight w:val="red"\/>/);
  expect(part(file, 'docProps/custom.xml')).toContain('name="Project"><vt:lpwstr>X<');
});

test('pictures come as large as they are, with what is said of them, whatever stands beside their bytes', () => {
  const bytes = `89504e470d0a1a0a0000000d4948445200000060000000300806000000${'0'.repeat(60)}`;
  const about = String.raw`{\*\picprop\shplid1025{\sp{\sn shapeType}{\sv 75}}{\sp{\sn wzDescription}{\sv A dot}}}`;
  const source = String.raw`{\*\shppict{\pict${about}\pngblip\bliptag7{\*\blipuid fd5bd20bd23f9ae5}${bytes}}}{\nonshppict{\pict\wmetafile8 00}}\par`;
  const file = pack(source);
  expect(part(file, 'word/document.xml')).toMatch(
    /<wp:extent cx="914400" cy="457200"\/><wp:docPr id="1" name="Picture 1" descr="A dot"\/>/,
  );
  expect(file.getFile('word/media/image1.png')![0]).toBe(0x89);
});

test('a link over several paragraphs leads from each of them', () => {
  const text = body(String.raw`a{\field{\*\fldinst HYPERLINK "https://x.y/"}{\fldrslt b\par c\par}}d\par`);
  expect(text.replace(/<w:t [^>]*>/g, '').match(/<w:hyperlink [^>]*>|\w(?=<\/w:t>)/g)).toEqual([
    ...['a', '<w:hyperlink r:id="rId1">', 'b'],
    ...['<w:hyperlink r:id="rId1">', 'c', 'd'],
  ]);
});

test('long texts are whole, and declare what their first pages need', () => {
  const lines = Array.from({ length: 300 }, (_, line) => String.raw`\pard ${line}\par`).join('');
  const text = part(
    pack(String.raw`{\pict\pngblip\picwgoal9\pichgoal9 89504e470d0a1a0a}\par${lines}`),
    'word/document.xml',
  );
  expect(plain(text).match(/\d+\n/g)).toHaveLength(300);
  expect(text).toMatch(/^.*\n<w:document [^>]*xmlns:wp=/);
});

test('a table that the file does not end has its cells where they belong', () => {
  const table = body(String.raw`\trowd\cellx2000\cellx5000\pard\intbl a\cell b`);
  expect(table.match(/<w:gridCol [^>]*>/g)).toHaveLength(2);
  expect(table).toMatch(/>a<.*<w:tc>.*>b<.*<\/w:tbl>/);
});

test.each([
  ['\\mac', String.raw`caf\'8e`],
  ['\\pca', String.raw`caf\'82`],
  ['\\pc', String.raw`caf\'82`],
  ['\\ansi', String.raw`{\fonttbl{\f7\cpg850 Arial;}}{\f7 caf\'82}`],
])('letters of the set %s are read as they were written', (set, text) => {
  const file = Uint8Array.from(String.raw`{\rtf1${set}\deff0{\fonttbl{\f0 Arial;}}${text}\par}`, (letter) =>
    letter.charCodeAt(0),
  );
  expect(part(ZipArchive.open(rtfToPackage(file, () => {}))!, 'word/document.xml')).toContain('café');
});

test('fonts for one script alone tell its letters by their names', () => {
  expect(plain(body(String.raw`{\fonttbl{\f7 Arial Greek;}}{\f7\'e1}\par`))).toBe('α\n');
});

test('signs keep their places in their fonts', () => {
  expect(plain(body(String.raw`{\fonttbl{\f7\fcharset2 Wingdings;}}{\f7\'9f\'fc}\par`))).toBe('\uf09f\xfc\n');
});

test('a row is the same behind a table within it, and pages on the left have the footer of all', () => {
  const file = pack(
    String.raw`\facingp{\footer foot\par}\trowd\cellx2000\cellx4000\pard\intbl\itap2 a\nestcell{\*\nesttableprops\trowd\cellx500\nestrow}\pard\intbl\cell b\cell\row\pard c\par`,
  );
  const text = part(file, 'word/document.xml');
  expect(text.match(/<w:gridCol [^>]*>/g)).toEqual(
    ['2000', '2000', '500'].map((width) => `<w:gridCol w:w="${width}"/>`),
  );
  expect(text).toMatch(
    /<w:footerReference w:type="even" r:id="(\w+)"\/><w:footerReference w:type="default" r:id="\1"\/>/,
  );
});

test('rows become a table with joined cells, links and notes stay what they are', () => {
  const row = (cells: string, text: string): string => String.raw`\trowd\trgaph70${cells}\pard\intbl ${text}\row`;
  const table = body(
    row(String.raw`\cellx2000\cellx4000`, String.raw`a\cell b\cell`) +
      row(String.raw`\cellx4000`, String.raw`wide\cell`) +
      String.raw`\pard after\par`,
  );
  expect(table.match(/<w:gridCol [^>]*>/g)).toEqual(['<w:gridCol w:w="2000"/>', '<w:gridCol w:w="2000"/>']);
  expect(table).toContain('<w:gridSpan w:val="2"/>');
  const merged = String.raw`\clmgf\cellx2000\clmrg\cellx4000\clmrg\cellx7000\cellx8000`;
  expect(body(row(merged, String.raw`a\cell\cell\cell b\cell`)).match(/<w:tcW [^>]*>/g)).toEqual([
    '<w:tcW w:w="7000" w:type="dxa"/>',
    '<w:tcW w:w="1000" w:type="dxa"/>',
  ]);
  const padded = body(
    row(String.raw`\clpadfl3\clpadl10\clpadft3\clpadt20\clpadfr0\clpadr30\cellx2000`, String.raw`a\cell`),
  );
  expect(padded).toContain('<w:tcMar><w:top w:w="10" w:type="dxa"/><w:left w:w="20" w:type="dxa"/></w:tcMar>');
  expect(plain(table)).toBe('a\nb\nwide\nafter\n');

  const archive = pack(
    String.raw`{\field{\*\fldinst HYPERLINK "http://a.example/"}{\fldrslt here}}\chftn{\footnote\pard\chftn note}{\header top\par}\par`,
  );
  expect(part(archive, 'word/document.xml')).toMatch(
    /<w:hyperlink r:id="rId\d+"><w:r>.*here.*<w:footnoteReference w:id="1"\/>/,
  );
  expect(part(archive, 'word/footnotes.xml')).toContain('note');
  expect(plain(part(archive, 'word/header1.xml'))).toContain('top');
});

test('comments and edits come along with their authors and times', () => {
  // 2024-05-06, 07:08
  const time = (124 << 20) | (5 << 16) | (6 << 11) | (7 << 6) | 8;
  const archive = pack(
    String.raw`{\*\revtbl{Unknown;}{Bo;}}a{\*\atrfstart 7}b{\*\atrfend 7}{\*\atnid AL}{\*\atnauthor Ann Lee}\chatn{\*\annotation{\*\atnref 7}{\*\atndate ${time}}\pard\plain why?}{\revised\revauth1\revdttm${time} new}{\deleted\revauthdel1 old}\par`,
  );
  const text = part(archive, 'word/document.xml');
  expect(text).toMatch(
    /<w:commentRangeStart w:id="0"\/>.*>b<.*<w:commentRangeEnd w:id="0"\/><w:r><w:commentReference w:id="0"/,
  );
  expect(text).toMatch(/<w:ins w:id="\d" w:author="Bo" w:date="2024-05-06T07:08:00Z"><w:r><w:t [^>]*>new</);
  expect(text).toMatch(/<w:del w:id="\d" w:author="Bo"><w:r><w:delText [^>]*>old</);
  expect(part(archive, 'word/comments.xml')).toMatch(
    /w:author="Ann Lee" w:date="2024-05-06T07:08:00Z" w:initials="AL">.*why\?/,
  );
});

test('paragraphs that are numbered by themselves become lists', () => {
  const item = (label: string, text: string): string =>
    String.raw`\pard{\pntext\f0 ${label}.\tab}{\*\pn\pnlvlbody\pnf0\pnindent0\pnstart1\pndec{\pntxta.}}\fi-360\li720 ${text}\par`;
  const archive = pack(
    `${item('1', 'a') + String.raw`{\pntext\f0 2.\tab}b\par` + item('3', 'c')}\\pard between\\par${item('1', 'd')}`.replaceAll(
      '\\\\',
      '\\',
    ),
  );
  const text = part(archive, 'word/document.xml');
  expect(text.match(/<w:numId w:val="\d+"/g)?.map((id) => id.slice(-2, -1))).toEqual(['1', '1', '1', '2']);
  expect(plain(body(String.raw`{\pntext 1.\tab}a\par`))).toBe('a\n');
  expect(part(archive, 'word/numbering.xml')).toContain('<w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/>');
});

test('the file says about itself what it said before', () => {
  const archive = pack(
    String.raw`{\info{\title My caf\'e9}{\author Ann}{\creatim\yr2024\mo5\dy6\hr7\min8}{\*\company no}{\nofpages3}}a\par`,
  );
  const core = part(archive, 'docProps/core.xml');
  expect(core).toContain('<dc:title>My café</dc:title><dc:creator>Ann</dc:creator>');
  expect(core).toMatch(/<dcterms:created [^>]*>2024-05-06T07:08:00Z</);
  expect(plain(part(archive, 'word/document.xml'))).toContain('a\n');
});

test('embedded objects stay behind their pictures, and damaged ones show theirs', () => {
  const object = (data: string): string =>
    String.raw`a{\object\objemb{\*\objclass Package}{\*\objdata ${data}}{\result{\pict\pngblip\picwgoal200\pichgoal400 89504e470d0a1a0a}}}b\par`;
  expect(body(object('0105'))).toContain('<w:drawing>');
  const long = (value: number): string => value.toString(16).padStart(2, '0').padEnd(8, '0');
  // The file "x.txt", which holds "hi".
  const packed = `0200782e747874000000000300${long(0)}${long(2)}6869`;
  const archive = pack(
    object(`01050000${long(2)}${long(8)}5061636b61676500${long(0)}${long(0)}\n${long(packed.length / 2)}${packed}`),
  );
  const text = part(archive, 'word/document.xml');
  expect(text).toMatch(/<w:object [^>]*><v:shape [^>]*style="width:10pt;height:20pt"[^>]*><v:imagedata r:id="rId\d+"/);
  expect(text).toContain('ProgID="Package"');
  const found = embeddedFile(archive.getFile('word/embeddings/oleObject1.bin')!, null);
  expect([found.name, new TextDecoder().decode(found.bytes)]).toEqual(['x.txt', 'hi']);
});

test('drawings stand beside the text with their pictures, texts and members', () => {
  const shape = (place: string, settings: Record<string, string>, more = ''): string =>
    String.raw`{\shp{\*\shpinst${place}${Object.entries(settings)
      .map(([name, value]) => String.raw`{\sp{\sn ${name}}{\sv ${value}}}`)
      .join('')}${more}}{\shprslt old}}`;
  const box = String.raw`\shpleft200\shptop400\shpright2200\shpbottom1400`;
  const text = body(
    `a${shape(box + String.raw`\shpwr2\shpbxpage`, { shapeType: '75', pib: String.raw`{\pict\pngblip 89504e470d0a1a0a}` })}` +
      shape(box, { shapeType: '202', fillColor: '255', fLine: '0' }, String.raw`{\shptxt\pard in\par}`) +
      String.raw`{\shpgrp{\*\shpinst${box}{\sp{\sn groupRight}{\sv 100}}${shape('', { shapeType: '1', relRight: '50' })}}}b\par`,
  );
  expect(plain(text)).toBe('ain\nb\n');
  expect(text).toMatch(
    /margin-left:10pt;margin-top:20pt;width:100pt;height:50pt[^>]*relative:page.*?<v:imagedata r:id=/,
  );
  expect(text).toMatch(/<w10:wrap type="square"\/>.*fillcolor="#ff0000" stroked="f"/);
  expect(text).toMatch(/<v:group [^>]*coordsize="100,1000".*?<v:shape style="left:0;top:0;width:50;/);
});

test('drawings behind the text lie above each other as they did', () => {
  const box = (order: number): string =>
    String.raw`{\shp{\*\shpinst\shpfblwtxt1\shpz${order}{\sp{\sn shapeType}{\sv 1}}}}`;
  const [low, high] = Array.from(body(box(3) + box(4)).matchAll(/z-index:(-\d+)/g), ([, order]) => Number(order));
  expect(low).toBeLessThan(high!);
});

test('boxes name the next one of their text', () => {
  const box = (id: number, next: number): string =>
    String.raw`{\shp{\*\shpinst\shplid${id}{\sp{\sn shapeType}{\sv 202}}{\sp{\sn hspNext}{\sv ${next}}}{\shptxt\pard x\par}}}`;
  const found = body(`${box(1026, 1027)}${box(1027, 1028)}${box(1029, 1029)}`);
  expect(found.match(/ id="\d+"|mso-next[^"]*/g)).toEqual([
    ...[' id="1026"', 'mso-next-textbox:#1027', ' id="1027"', 'mso-next-textbox:#1028', ' id="1029"'],
  ]);
});

test('damaged files give what can be read, others are refused', () => {
  for (const source of [String.raw`\row\cell\cellx5 x`, '}}}} y', String.raw`x{\pict\pngblip 89504e47`])
    expect(() => pack(source)).not.toThrow();
  for (const source of ['{{{', '{'.repeat(5000)]) expect(() => pack(source)).toThrow(DamagedFileError);
  expect(() => rtfToPackage(new TextEncoder().encode('plain'), () => {})).toThrow(DamagedFileError);
});

test.each([
  [
    'a list that begins anew',
    String.raw`{\*\listtable{\list{\listlevel\levelnfc0\levelstartat1{\leveltext\'02\'00.;}}\listid7}}{\*\listoverridetable{\listoverride\listid7{\lfolevel\listoverridestartat\levelstartat5}\ls1}}\ls1 a\par`,
    'word/numbering.xml',
    /<w:start w:val="1"\/>.*<w:num w:numId="2">.*<w:lvlOverride w:ilvl="0"><w:startOverride w:val="5"\/>/,
  ],
  [
    'large first letters',
    String.raw`\dropcapli3\dropcapt1 D\par\pard rop\par`,
    'word/document.xml',
    /<w:framePr w:dropCap="drop" w:lines="3" .*>D<.*>rop</,
  ],
  [
    'the place of a paragraph that ends behind its group',
    String.raw`{\pard\pvpg\posy900{\b a}{\footnote n\par}}\par b\par`,
    'word/document.xml',
    /<w:framePr [^>]*w:vAnchor="page"[^>]*w:y="900"\/>((?!framePr).)*>a<((?!framePr).)*>b</,
  ],
  [
    'a formula',
    String.raw`{\mmath{\*\moMathPara{\moMathParaPr{\mjc left}}{\*\moMath\mzz{\mf{\mfPr{\mtype lin}}{\mnum{\mr 1}}{\mden{\mr\msty0 x}}}}}}\par`,
    'word/document.xml',
    /<m:oMathPara><m:oMath><m:f><m:fPr><m:type m:val="lin"\/><\/m:fPr><m:num><m:r><m:t [^>]*>1<.*<m:sty m:val="p"\/><\/m:rPr><m:t [^>]*>x</,
  ],
  [
    'a field to fill in',
    String.raw`{\field{\*\fldinst FORMDROPDOWN{\*\formfield{\fftype2\ffres1{\*\ffname D}{\*\ffl a}{\*\ffl b}}}}{\fldrslt b}}\par`,
    'word/document.xml',
    /<w:ffData><w:name w:val="D"\/>.*<w:ddList><w:result w:val="1"\/><w:listEntry w:val="a"\/><w:listEntry w:val="b"\/>/,
  ],
  [
    'a formula with cells as other programs name them',
    String.raw`{\field{\*\fldinst =SUM(<A1:A3>;<B2>)}{\fldrslt 6}}\par`,
    'word/document.xml',
    /> =SUM\(A1:A3;B2\) </,
  ],
  [
    'a field within the instruction of another one',
    String.raw`{\field{\*\fldinst IF {\field{\*\fldinst MERGEFIELD a}{\fldrslt 1}} = 1}{\fldrslt yes}}\par`,
    'word/document.xml',
    />IF <.* MERGEFIELD a .*"separate".*>1<.*"end".*> = 1<.*"separate"\/><\/w:r><w:r><w:t [^>]*>yes</,
  ],
  [
    'text that was moved',
    String.raw`{\*\revtbl{?;}{Bo;}}{\mvf\mvauth1 a}b{\mvt\mvauth1 a}\par`,
    'word/document.xml',
    /<w:del [^>]*w:author="Bo"><w:r><w:delText [^>]*>a<.*>b<.*<w:ins [^>]*w:author="Bo"><w:r><w:t [^>]*>a</,
  ],
  [
    'how text looked before somebody changed it',
    String.raw`{\*\revtbl{?;}{Bo;}}\qc{\*\oldpprops\qr}\prauth1{\b{\*\oldcprops\i}\crauth1 a}\par`,
    'word/document.xml',
    /<w:jc w:val="center"\/><w:pPrChange [^>]*w:author="Bo"><w:pPr><w:jc w:val="right"\/>.*<w:b\/><w:rPrChange [^>]*><w:rPr><w:i\/>/,
  ],
  [
    'the answer to a comment',
    String.raw`a{\*\annotation b}{\*\annotation{\*\atnparent -1}c}\par`,
    'word/commentsExtended.xml',
    /w15:paraId="(\w+)" .*w15:paraIdParent="\1"/,
  ],
  [
    'the look of a last paragraph that has no end',
    String.raw`a\par\qc b`,
    'word/document.xml',
    /<w:jc w:val="center"\/><\/w:pPr><w:r><w:t [^>]*>b</,
  ],
  [
    'the picture of a list',
    String.raw`{\*\listtable{\*\listpicture{\pict\pngblip\picwgoal9\pichgoal9 89504e47}}{\list{\listlevel\levelpicture0}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}}a\par`,
    'word/numbering.xml',
    /<w:numPicBullet w:numPicBulletId="0"><w:drawing>.*r:embed="rId1".*<w:lvlPicBulletId w:val="0"\/>/,
  ],
  [
    'a row that begins further in than others, and one that somebody added',
    String.raw`\trowd\trleft500\cellx1000\pard\intbl a\cell\row\trowd\cellx1000\pard\intbl b\cell{\revised\row}\pard c\par`,
    'word/document.xml',
    /<w:gridCol w:w="500"\/><w:gridCol w:w="500"\/>.*<w:gridBefore w:val="1"\/>.*<w:trPr><w:ins .*<w:gridSpan w:val="2"\/>.*>b</,
  ],
  [
    'what somebody wrote between the text and its notes',
    String.raw`{\*\ftnsep own\par}a{\footnote b}\par`,
    'word/footnotes.xml',
    /w:type="separator" [^>]*><w:p><w:r><w:t [^>]*>own</,
  ],
  [
    'the link of a footnote',
    String.raw`a{\footnote {\field{\*\fldinst HYPERLINK "https://a/"}{\fldrslt b}}}\par`,
    'word/_rels/footnotes.xml.rels',
    /Id="rId1" [^>]*Target="https:\/\/a\/"/,
  ],
  [
    'the link of an endnote',
    String.raw`a{\footnote\ftnalt {\field{\*\fldinst HYPERLINK "https://a/"}{\fldrslt b}}}\par`,
    'word/_rels/endnotes.xml.rels',
    /Id="rId1" [^>]*Target="https:\/\/a\/"/,
  ],
  [
    'a shape whose distance counts from the column, whatever the file says',
    String.raw`{\shp{\*\shpinst\shpleft200\shpright400\shpbxignore{\sp{\sn shapeType}{\sv 1}}{\sp{\sn posrelh}{\sv 3}}}}\par`,
    'word/document.xml',
    /margin-left:10pt;[^"]*mso-position-horizontal-relative:text/,
  ],
  [
    'a shape that stands in the text as a letter does',
    String.raw`{\shp{\*\shpinst\shpleft0\shpright400\shpbxignore{\sp{\sn shapeType}{\sv 1}}{\sp{\sn posrelh}{\sv 3}}}}\par`,
    'word/document.xml',
    /mso-position-horizontal-relative:char/,
  ],
  [
    'the text of a shape that is named like letters which are one',
    String.raw`{\shp{\*\shpinst{\sp{\sn shapeType}{\sv 1}}{\sp{\sn gtextUNICODE}{\sv a}}{\sp{\sn gtextSize}{\sv 786432}}}}\par`,
    'word/document.xml',
    /<v:textbox .*<w:sz w:val="24"\/><\/w:rPr><w:t [^>]*>a<(?!.*textpath)/,
  ],
  [
    'letters that are a shape',
    String.raw`{\shp{\*\shpinst{\sp{\sn shapeType}{\sv 136}}{\sp{\sn gtextUNICODE}{\sv a}}}}\par`,
    'word/document.xml',
    /<v:textpath string="a"/,
  ],
  [
    'the link of a drawing',
    String.raw`{\shp{\*\shpinst{\sp{\sn shapeType}{\sv 1}}{\sp{\sn pihlShape}{\sv {\*\hl{\hlfr a}{\hlsrc https://a/}}}}}}\par`,
    'word/document.xml',
    /<v:shape [^>]*href="https:\/\/a\/"/,
  ],
  [
    'the pixels of an old screen',
    String.raw`{\pict\wbitmap0\picw8\pich1\wbmbitspixel1\wbmplanes1\wbmwidthbytes2 0f00}\par`,
    'word/document.xml',
    /<wp:extent cx="76200" cy="9525"\/>/,
  ],
  [
    'a part of a picture',
    String.raw`{\pict\pngblip\picwgoal1000\pichgoal500\piccropl250 89504e470d0a1a0a}\par`,
    'word/document.xml',
    /<wp:extent cx="476250" cy="317500"\/>.*<a:srcRect l="25000"\/>/,
  ],
  [
    'the mark of a note in place of its number',
    String.raw`a{\super *}{\footnote{\super *} b}\par`,
    'word/document.xml',
    /<w:footnoteReference w:id="1" w:customMarkFollows="1"\/><w:t [^>]*>\*<\/w:t><\/w:r><\/w:p>/,
  ],
  [
    'a table of contents over several paragraphs',
    String.raw`{\field{\*\fldinst TOC \\o "1-3"}{\fldrslt one\par two}}\par`,
    'word/document.xml',
    /"begin".* TOC \\o (&quot;|")1-3(&quot;|") .*"separate".*>one<.*<\/w:p>.*>two<.*"end"/,
  ],
  [
    'text from another file',
    String.raw`{\object\objlink{\*\objdata 010500000100000005000000576f726400 04000000612e6300 00000000}{\result seen}}\par`,
    'word/document.xml',
    / LINK Word (&quot;|")a\.c(&quot;|") .*>seen</,
  ],
  [
    'columns of different widths, and numbers of lines',
    String.raw`\sectd\cols2\colno1\colw3000\colsr400\colno2\colw6000\linemod5 a\par`,
    'word/document.xml',
    /<w:lnNumType w:countBy="5" [^>]*\/><w:cols w:num="2" [^>]*w:equalWidth="0"><w:col w:w="3000" w:space="400"\/><w:col w:w="6000"\/>/,
  ],
])('%s', (_name, source, name, expected) => {
  expect(part(pack(source), name)).toMatch(expected);
});

test.each([
  [String.raw`\box\brdrtnthsg\brdrw30 a\par`, /<w:top w:val="thickThinSmallGap".*<w:left .*<w:bottom .*<w:right /],
  [
    String.raw`{\chbrdr\brdrs\brdrw10\chshdng2500\chcbpat1 a}\par`,
    /<w:bdr w:val="single".*<w:shd w:val="pct25" [^>]*FF0000/,
  ],
  [
    String.raw`\pard\cbpat1{\chcbpat1 a}\par`,
    /<w:pPr><w:shd [^>]*w:fill="FF0000"\/><\/w:pPr>.*<w:rPr><w:shd [^>]*w:fill="FF0000"\/><\/w:rPr><w:t [^>]*>a</,
  ],
  [String.raw`\trowd\rtlrow\cellx9\pard\intbl a\cell\row\pard\par`, /<w:bidiVisual\/>/],
  [String.raw`\expnd4\up a\par`, /<w:spacing w:val="20"\/><w:position w:val="6"\/>/],
  // Some files have a colour where no colour should stand.
  [String.raw`{\colortbl\red0\green0\blue0;}a\par`, /<w:p><w:r><w:t /],
  [String.raw`{{\NeXTGraphic a.png \width4}\'ac}b\par`, /<w:t [^>]*>b</],
])('%s has its look', (source, expected) => {
  expect(body(source)).toMatch(expected);
});

test('styles stand on each other, and text on them, with no more than the difference', () => {
  const heading = String.raw`\s1\qc\sa160\fs32\b`;
  const file = pack(
    String.raw`{\stylesheet{\sa160\fs22 Normal;}{${heading}\sbasedon0 Heading 1;}{\s2\sa160\fs32\sbasedon1 Low;}{\s3\sbasedon4 A;}{\s4\sbasedon3 B;}}\pard\plain${heading} head\par\pard\plain\s1\sa160\fs32 light\par`,
  );
  const styles = part(file, 'word/styles.xml');
  expect(styles).toMatch(
    /"heading 1"\/><w:basedOn w:val="s0"\/><w:qFormat\/><w:pPr><w:jc w:val="center"\/><w:outlineLvl w:val="0"\/><\/w:pPr>/,
  );
  expect(styles).toContain(
    '"Low"/><w:basedOn w:val="s1"/><w:qFormat/><w:pPr><w:jc w:val="left"/></w:pPr><w:rPr><w:b w:val="0"/></w:rPr>',
  );
  // No style stands on itself.
  expect(styles.match(/basedOn/g)).toHaveLength(2);
  const text = part(file, 'word/document.xml');
  expect(text).toMatch(/<w:pPr><w:pStyle w:val="s1"\/><\/w:pPr><w:r><w:t [^>]*>head</);
  expect(text).toMatch(/<w:jc w:val="left"\/>.*<w:r><w:rPr><w:b w:val="0"\/><\/w:rPr><w:t [^>]*>light</);
});

test('text without styles takes the look of a heading that it becomes', () => {
  const text = part(pack(String.raw`\f0\fs24 a {\b b}\b0  c\fs30 d\par`), 'word/document.xml');
  expect(text.match(/<w:r>.*?<\/w:r>/g)?.map((run) => run.replace(/<w:t .*?>|<\/?w:[rt]>/g, ''))).toEqual([
    'a ',
    '<w:rPr><w:b/></w:rPr>b',
    ' c',
    '<w:rPr><w:sz w:val="30"/><w:szCs w:val="30"/></w:rPr>d',
  ]);
});

test('columns are as wide as their text where the table wants it', () => {
  const table = body(
    String.raw`\trowd\trautofit1\trftsWidth2\trwWidth2500\clftsWidth1\cellx2000\clftsWidth3\clwWidth700\cellx4000\pard\intbl a\cell b\cell\row\pard\par`,
  );
  expect(table).toMatch(/<w:tblW w:w="2500" w:type="pct"\/>.*<w:tblLayout w:type="autofit"\/>/);
  expect(table.match(/<w:tcW [^>]*>/g)).toEqual(['<w:tcW w:w="0" w:type="auto"/>', '<w:tcW w:w="700" w:type="dxa"/>']);
});

test('a word without the ground of its style says so with all that such a ground needs', () => {
  const source = String.raw`{\colortbl;\red255\green0\blue0;}{\stylesheet{\chcbpat1 Normal;}}\pard\plain a\par`;
  expect(part(pack(source), 'word/document.xml')).toMatch(/<w:shd w:val="clear" w:color="auto" w:fill="auto"\/>/);
});

test('text is as usual where it says nothing, whatever its style says', () => {
  const source = String.raw`{\stylesheet{\qc\sa160\fs22\b Normal;}}\pard\plain\ql a\par`;
  const file = pack(source);
  expect(part(file, 'word/styles.xml')).toMatch(
    /w:styleId="s0"><w:name w:val="Normal"\/>.*<w:spacing w:after="160"\/><w:jc w:val="center"\/>.*<w:sz w:val="22"\/>/,
  );
  const text = part(file, 'word/document.xml');
  expect(text).toMatch(/<w:pPr><w:spacing w:after="0"\/><w:jc w:val="left"\/>/);
  expect(text).toMatch(/<w:r><w:rPr><w:b w:val="0"\/><w:sz w:val="24"\/>/);
});

test('a file says how its pages look, and what people may do', () => {
  const file = pack(
    String.raw`\revisions\readprot\enforceprot1\sectd\pgbrdropt32\pgbrdrt\brdrart8\brdrw400\pgbrdrb\brdrs\brdrw10 a\par`,
  );
  expect(part(file, 'word/document.xml')).toMatch(
    /<w:pgBorders [^>]*w:offsetFrom="page"><w:top w:val="christmasTree" w:sz="20".*<w:bottom w:val="single"/,
  );
  expect(part(file, 'word/settings.xml')).toMatch(
    /<w:trackRevisions\/><w:documentProtection w:edit="readOnly" w:enforcement="1"\/>/,
  );
});

test('space between paragraphs adds up, unless a file has that of web pages', () => {
  const settings = (word: string): string => part(pack(`${word} a\\par`), 'word/settings.xml');
  expect(settings('')).toContain('<w:compat><w:doNotUseHTMLParagraphAutoSpacing/></w:compat>');
  expect(settings('\\htmautsp')).not.toContain('<w:compat>');
  // What is left out among many rules holds, too.
  const rules = String.raw`\htmautsp\lytcalctblwd\dntblnsbdb\noultrlspc\nolnhtadjtbl`;
  expect(settings(rules)).toContain('<w:compat><w:doNotExpandShiftReturn/><w:splitPgBreakAndParaMark/></w:compat>');
});

test('an object that was shown by several paragraphs goes on to show them, and a damaged one leaves them', () => {
  const shown = (data: string): string =>
    body(String.raw`a{\object\objemb{\*\objdata ${data}}{\result one\par two}}b\par`);
  const data = `0105000002000000050000005061636b00${'00000000'.repeat(2)}03000000616263`;
  expect(shown(data)).toMatch(/^<w:p>.*>a<.*ProgID="Pack".*>b<.*<\/w:p>$/);
  expect(plain(shown('0105'))).toBe('a\none\ntwo\nb\n');
});

test('an object that was shown by its text goes on to show it', () => {
  const data = `0105000002000000050000005061636b00${'00000000'.repeat(2)}03000000616263`;
  const file = pack(String.raw`{\object\objemb{\*\objdata ${data}}{\result words}}\par`);
  expect(part(file, 'word/document.xml')).toMatch(/<w:object .*<o:OLEObject [^>]*ProgID="Pack"/);
  const picture = file.getFile(file.files.find((name) => /media\/.*\.emf$/.test(name))!)!;
  expect(new TextDecoder('utf-16le').decode(picture)).toContain('words');
});

test('tables keep their styles, and who changed their rows and cells', () => {
  const style = String.raw`{\stylesheet{\*\ts26\tsrowd\trbrdrt\brdrs\trbrdrh\brdrs\tsbrdrt\brdrdb Grid;}}{\*\revtbl{?;}{Bo;}}`;
  const former = String.raw`\trauth1{\*\oldtprops\trowd\trbrdrt\brdrs\clcbpat1\cellx900\cellx1800}`;
  const file = pack(
    String.raw`${style}\trowd\ts26\trbrdrt\brdrs${former}\clins\clinsauth1\cellx900\cellx1800\pard\intbl a\cell b\cell\row`,
  );
  expect(part(file, 'word/styles.xml')).toMatch(
    /w:type="table" w:styleId="t26"><w:name w:val="Grid"\/>.*<w:tblBorders><w:top w:val="single" [^>]*><w:insideH w:val="single"/,
  );
  const text = part(file, 'word/document.xml');
  // What the row doesn't say the style must not add.
  expect(text).toMatch(
    /<w:tblStyle w:val="t26"\/>.*<w:tblBorders><w:top w:val="single" [^>]*><w:insideH w:val="nil"\/><\/w:tblBorders>/,
  );
  expect(text).toMatch(
    /<w:cellIns [^>]*w:author="Bo"\/><w:tcPrChange [^>]*w:author="Bo"><w:tcPr>.*<w:shd [^>]*w:fill="FF0000"\/><\/w:tcPr><\/w:tcPrChange><\/w:tcPr>.*>a</,
  );
});

test('sections keep how they were before somebody changed them, and documents what their fields show', () => {
  const file = pack(
    String.raw`{\*\revtbl{?;}{Bo;}}{\*\docvar {Client}{Tea}}\sectd\cols2\srauth1{\*\oldsprops\sectd\cols3}a\par`,
  );
  expect(part(file, 'word/document.xml')).toMatch(
    /<w:cols w:num="2"[^>]*><w:sectPrChange [^>]*w:author="Bo"><w:sectPr>.*<w:cols w:num="3"/,
  );
  expect(part(file, 'word/settings.xml')).toContain('<w:docVar w:name="Client" w:val="Tea"/>');
});

test('the document tells the number of its first page, unless the section does', () => {
  const starts = (text: string): (string | undefined)[] =>
    part(pack(text), 'word/document.xml')
      .split('<w:sectPr>')
      .slice(1)
      .map((section) => /<w:pgNumType w:start="(\d+)"/.exec(section)?.[1]);
  expect(starts(String.raw`\pgnstart12 a\sect b\par`)).toEqual(['12', undefined]);
  expect(starts(String.raw`\pgnstart12\sectd\pgnrestart\pgnstarts3 a\par`)).toEqual(['3']);
});
