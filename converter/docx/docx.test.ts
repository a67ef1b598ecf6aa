import { describe, expect, it } from 'vitest';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { createConverter, ExitCode } from '../index.ts';
import { writeParameters } from '../parameters.ts';
import { declareNamespaces, namespaces } from '../xml/namespaces.ts';
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { collectComments, spreadComments } from './comments.ts';
import { binaryToDocx, docxToBinary } from './index.ts';
import { dumpBinary } from './testing/dumpBinary.ts';
import { type DocxParts, makeDocx } from './testing/makeDocx.ts';

interface Converted {
  binary: Uint8Array;
  media: Map<string, Uint8Array>;
}

function convert(parts: DocxParts): Converted {
  const media = new Map<string, Uint8Array>();
  const store = {
    has: (name: string) => media.has(name),
    write: (name: string, bytes: Uint8Array) => void media.set(name, bytes),
  };
  return { binary: docxToBinary(makeDocx(parts), store, () => undefined), media };
}

function partOf(file: Uint8Array, name: string): XmlElement {
  return readXml(new TextDecoder().decode(ZipArchive.open(file)!.getFile(name)!))!;
}

const back = ({ binary, media }: Converted): Uint8Array =>
  binaryToDocx(
    binary,
    (name) => media.get(name),
    () => undefined,
  );

/** What stands in the body after both ways. */
function thereAndBack(parts: DocxParts): string {
  const body = partOf(back(convert(parts)), 'word/document.xml').child('w:body')!;
  return body.children.map(elementToText).join('');
}

/** Runs the whole converter as its callers do. */
async function runConverter(input: Uint8Array, format: 'docy' | 'docx' = 'docy') {
  const lines: string[] = [];
  const converter = await createConverter({ print: (line) => lines.push(line) });
  const { FS } = converter;
  FS.makeFolder('/working');
  FS.write('/working/in.docx', input);
  const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
  const job = { input: '/working/in.docx', output: `/working/out.${format}`, formatTo: FORMAT[format], ...folders };
  FS.write('/working/params.xml', new TextEncoder().encode(writeParameters(job)));
  return { FS, lines, exitCode: await converter.main1('/working/params.xml') };
}

const run = (text: string, properties = ''): string =>
  `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
const paragraph = (content: string, properties = ''): string =>
  content || properties ? `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${content}</w:p>` : '<w:p/>';

const inline = (drawing: string, uri: string): string =>
  `<wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent cx="360000" cy="720000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/${uri}">${drawing}</a:graphicData></a:graphic></wp:inline>`;

const namespaceText = Object.entries(
  declareNamespaces('w', 'wp', 'a', 'wps', 'mc', 'r', 'c', 'c15', 'cdr', 'dgm', 'dsp'),
)
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');

const rootPart = (name: string, content: string): Uint8Array =>
  new TextEncoder().encode(`<${name} ${namespaceText}>${content}</${name}>`);
const relation = (id: string, kind: string, target: string): string =>
  `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${kind}" Target="${target}"/>`;
const partText = (file: Uint8Array, name: string): string => partOf(file, name).children.map(elementToText).join('');

const who = 'w:id="1" w:author="Ann" w:date="2024-05-06T07:08:09Z"';
const border = (side: string): string => `<w:${side} w:val="dashed" w:color="0000FF" w:sz="4" w:space="1"/>`;
const square = '<m:sSup><m:e><m:r><m:t>x</m:t></m:r></m:e><m:sup><m:r><m:t>2</m:t></m:r></m:sup></m:sSup>';

/** Pieces of documents that stay as they are, whichever way they go. */
const cases: [string, string][] = [
  [
    'formatted text',
    paragraph(
      run(
        'x',
        '<w:rFonts w:ascii="Arial" w:hAnsi="Arial" w:eastAsiaTheme="minorEastAsia"/><w:i w:val="0"/><w:strike/><w:color w:val="auto"/><w:spacing w:val="-10"/><w:highlight w:val="darkCyan"/><w:u w:val="wavyDouble" w:color="00FF00"/><w:shd w:val="pct10" w:color="auto" w:fill="D9D9D9" w:themeFill="background1" w:themeFillShade="D9"/><w:vertAlign w:val="superscript"/><w:lang w:val="de-DE"/>',
      ),
    ),
  ],
  [
    'formatted paragraphs',
    paragraph(
      '',
      `<w:keepNext/><w:framePr w:w="200" w:hSpace="10" w:wrap="around" w:hAnchor="page" w:y="-5"/><w:widowControl w:val="0"/><w:pBdr>${border('top')}${border('between')}</w:pBdr><w:tabs><w:tab w:val="clear" w:pos="720"/><w:tab w:val="right" w:leader="dot" w:pos="9000"/></w:tabs><w:spacing w:before="120" w:afterAutospacing="1" w:line="240" w:lineRule="exact"/><w:ind w:left="-20" w:firstLineChars="200"/><w:outlineLvl w:val="2"/><w:rPr><w:del ${who}/><w:b/></w:rPr>`,
    ),
  ],
  [
    'blanks, tabs, breaks and symbols',
    paragraph(
      '<w:r><w:t xml:space="preserve"> a &amp; b </w:t><w:tab/><w:br/><w:br w:type="column"/><w:noBreakHyphen/><w:sym w:font="Wingdings" w:char="F0FC"/><w:t>😀</w:t></w:r>',
    ),
  ],
  [
    'tracked changes',
    paragraph(
      `<w:ins ${who}>${run('new')}</w:ins><w:del ${who}><w:r><w:delText>old</w:delText></w:r></w:del>${run('x', `<w:b/><w:rPrChange ${who}><w:rPr><w:i/></w:rPr></w:rPrChange>`)}`,
    ),
  ],
  [
    'fields, bookmarks, links and notes',
    paragraph(
      `<w:bookmarkStart w:id="0" w:name="here"/><w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:name w:val="n"/><w:enabled/><w:ddList><w:result w:val="1"/><w:listEntry w:val="a"/><w:listEntry w:val="b"/></w:ddList></w:ffData></w:fldChar></w:r><w:r><w:instrText xml:space="preserve"> PAGE </w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r><w:fldSimple w:instr="DATE">${run('today')}</w:fldSimple><w:hyperlink w:anchor="here">${run('up')}</w:hyperlink><w:bookmarkEnd w:id="0"/><w:r><w:footnoteReference w:id="2"/></w:r>`,
    ),
  ],
  [
    'tables with merged cells',
    `<w:tbl><w:tblPr><w:tblStyle w:val="Grid"/><w:tblpPr w:leftFromText="141" w:vertAnchor="text" w:tblpY="20"/><w:tblW w:type="auto" w:w="0"/><w:tblBorders>${border('top')}${border('insideV')}</w:tblBorders></w:tblPr><w:tblGrid><w:gridCol w:w="100"/><w:gridCol w:w="200"/></w:tblGrid><w:tr><w:trPr><w:gridBefore w:val="1"/><w:trHeight w:val="400" w:hRule="atLeast"/></w:trPr><w:tc><w:tcPr><w:tcW w:type="dxa" w:w="200"/><w:gridSpan w:val="2"/><w:vMerge w:val="restart"/><w:vAlign w:val="center"/></w:tcPr>${paragraph('')}</w:tc></w:tr></w:tbl>`,
  ],
  [
    'content controls around blocks and text',
    `<w:sdt><w:sdtPr><w:alias w:val="Name"/><w:id w:val="-5"/><w:placeholder><w:docPart w:val="P"/></w:placeholder><w15:dataBinding w:xpath="/a" w:storeItemID="{1}"/><w:dropDownList><w:listItem w:displayText="One" w:value="1"/></w:dropDownList></w:sdtPr><w:sdtContent>${paragraph(`<w:sdt><w:sdtPr><w14:checkbox><w14:checked w14:val="1"/><w14:checkedState w14:val="2612" w14:font="MS Gothic"/></w14:checkbox></w:sdtPr><w:sdtContent>${run('☐')}</w:sdtContent></w:sdt>`)}</w:sdtContent></w:sdt>`,
  ],
  [
    'equations',
    paragraph(
      `<m:oMathPara><m:oMathParaPr><m:jc m:val="left"/></m:oMathParaPr><m:oMath><m:d><m:dPr><m:begChr m:val=""/><m:endChr m:val="|"/></m:dPr><m:e>${square}</m:e></m:d><m:f><m:fPr><m:type m:val="skw"/></m:fPr><m:num/><m:den/></m:f><m:nary><m:naryPr><m:chr m:val="∑"/><m:limLoc m:val="undOvr"/></m:naryPr><m:sub/><m:sup/><m:e/></m:nary></m:oMath></m:oMathPara>`,
    ),
  ],
  [
    'sections',
    `${paragraph('', '<w:sectPr><w:footnotePr><w:numFmt w:val="lowerRoman"/></w:footnotePr><w:type w:val="continuous"/><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="-720" w:right="1" w:bottom="2" w:left="3" w:header="4" w:footer="5" w:gutter="6"/><w:pgNumType w:fmt="upperRoman" w:start="0"/><w:cols w:equalWidth="0" w:num="2"><w:col w:w="10" w:space="20"/><w:col w:w="30"/></w:cols><w:textDirection w:val="tbRl"/><w:docGrid w:linePitch="360"/></w:sectPr>')}<w:sectPr><w:pgBorders w:offsetFrom="page">${border('top')}</w:pgBorders></w:sectPr>`,
  ],
  [
    'a drawing of a kind that nobody here shows',
    paragraph(`<w:r><w:drawing>${inline('<own:ref at="1" xmlns:own="urn:own"/>', 'drawingml/x')}</w:drawing></w:r>`),
  ],
  [
    'shapes with text',
    paragraph(
      `<w:r><w:drawing>${inline('<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr><a:xfrm rot="5400000" flipH="1"><a:off x="0" y="0"/><a:ext cx="1" cy="2"/></a:xfrm><a:custGeom><a:gdLst><a:gd name="g" fmla="*/ w 1 2"/></a:gdLst><a:ahLst/><a:cxnLst/><a:rect l="0" t="0" r="r" b="b"/><a:pathLst><a:path w="10" h="10"><a:moveTo><a:pt x="0" y="g"/></a:moveTo><a:arcTo wR="1" hR="2" stAng="3" swAng="4"/><a:close/></a:path></a:pathLst></a:custGeom><a:gradFill rotWithShape="1"><a:gsLst><a:gs pos="0"><a:schemeClr val="accent1"><a:lumMod val="40000"/><a:alpha val="50000"/></a:schemeClr></a:gs><a:gs pos="100000"><a:srgbClr val="00FF00"/></a:gs></a:gsLst><a:lin ang="5400000" scaled="0"/></a:gradFill><a:ln w="12700"><a:noFill/><a:prstDash val="dash"/><a:round/><a:tailEnd type="triangle"/></a:ln><a:effectLst><a:outerShdw algn="ctr" dist="3"><a:prstClr val="black"/></a:outerShdw></a:effectLst></wps:spPr><wps:style><a:lnRef idx="2"><a:schemeClr val="accent1"/></a:lnRef></wps:style><wps:txbx><w:txbxContent><w:p><w:r><w:t>in</w:t></w:r></w:p></w:txbxContent></wps:txbx><wps:bodyPr anchor="ctr" lIns="0"><a:spAutoFit/></wps:bodyPr></wps:wsp>', 'x').replace('http://schemas.openxmlformats.org/x', 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape')}</w:drawing></w:r>`,
    ),
  ],
];

describe('a text document as the editor’s binary', () => {
  it('has every item where a reader looks for it', () => {
    const { binary } = convert({
      body: `${paragraph(
        run('Bold', '<w:b/><w:color w:val="FF0000" w:themeColor="accent2" w:themeTint="99"/><w:sz w:val="28"/>') +
          '<w:r><w:tab/><w:br w:type="page"/></w:r>',
        '<w:pStyle w:val="Title"/><w:numPr><w:ilvl w:val="1"/><w:numId w:val="3"/></w:numPr><w:spacing w:line="360" w:lineRule="auto"/><w:ind w:left="720" w:hanging="360"/><w:jc w:val="both"/>',
      )}<w:tbl><w:tblPr><w:tblW w:w="50%" w:type="pct"/><w:tblLook w:val="04A0"/></w:tblPr><w:tblGrid><w:gridCol w:w="1440"/></w:tblGrid><w:tr><w:tc><w:tcPr><w:vMerge/></w:tcPr>${paragraph(run('1'))}</w:tc></w:tr></w:tbl><w:sectPr><w:headerReference w:type="first" r:id="header1"/><w:pgSz w:w="11906" w:h="16838" w:orient="landscape"/><w:titlePg/></w:sectPr>`,
      parts: { header1: paragraph(run('Top')), settings: '<w:evenAndOddHeaders/>' },
    });
    expect(dumpBinary(binary, 'Document', 'HdrFtr')).toMatchInlineSnapshot(`
      "Document
        Par
          pPr
            PStyle "Title"
            NumPr
              NumPr_lvl 1
              NumPr_id 3
            Spacing
              Spacing_LineTwips 360
              Spacing_LineRule 1
            Ind
              Ind_LeftTwips 720
              Ind_FirstLineTwips -360
            Jc 3
          Content
            Run
              rPr
                Bold 1
                Color 16711680
                ColorTheme
                  Color 1
                  Tint 153
                FontSize 28
              Content
                Text "Bold"
            Run
              Content
                Tab
                Break
                  Type 2
        Table
          tblPr
            TableW
              Type 3
              WDocx 2500
            Look 1184
          tblGrid
            tblGrid_ItemTwips 1440
          Content
            Row
              Row_Content
                Cell
                  Cell_Pr
                    VMerge 2
                  Cell_Content
                    Par
                      Content
                        Run
                          Content
                            Text "1"
        sectPr
          headers
            hdrftrelem 0
          setting
            titlePg 1
            EvenAndOddHeaders 1
          pgSz
            WTwips 11906
            HTwips 16838
            Orientation 1
      HdrFtr
        Header
          HdrFtr_First
            HdrFtr_Content
              Par
                Content
                  Run
                    Content
                      Text "Top""
    `);
  });

  it.each(cases)('keeps %s', (_name, body) => {
    expect(thereAndBack({ body })).toBe(body);
  });

  it('saves a page number as the field that every program shows', () => {
    expect(thereAndBack({ body: paragraph('<w:r><w:pgNum/></w:r>') })).toBe(
      paragraph(
        '<w:r><w:fldChar w:fldCharType="begin"/><w:instrText>PAGE</w:instrText><w:fldChar w:fldCharType="separate"/><w:t>1</w:t><w:fldChar w:fldCharType="end"/></w:r>',
      ),
    );
  });

  it('writes totals of other programs as everybody understands them', () => {
    const code = (text: string): string =>
      paragraph(`<w:r><w:instrText xml:space="preserve"> ${text}</w:instrText></w:r>`);
    const codes = [
      '=sum A1:A3',
      '=AVERAGE A1|B2:C3 \\# 0',
      '=sum(A1|B2)*2',
      '=sum * 2',
      '=max A1+1',
      '= &quot;A1 | B2&quot;',
    ];
    expect(thereAndBack({ body: codes.map(code).join('') })).toBe(
      ['=sum(A1:A3)', '=AVERAGE(A1,B2:C3) \\# 0', '=sum(A1,B2)*2', ...codes.slice(3)].map(code).join(''),
    );
  });

  it('keeps the letters of an equation that a tracked change holds within their run', () => {
    const letters = (text: string): string => `<m:t>${text}</m:t>`;
    const equation = (runs: string): string => paragraph(`<m:oMath>${runs}</m:oMath>`);
    const body = equation(`<m:r>${letters('A')}<w:ins ${who}>${letters('2')}</w:ins>${letters('π')}</m:r>`);
    const [before, inserted, behind] = ['A', '2', 'π'].map((text) => `<m:r>${letters(text)}</m:r>`);
    expect(thereAndBack({ body })).toBe(equation(`${before}<w:ins ${who}>${inserted}</w:ins>${behind}`));
  });

  it('reads other prefixes, the strict edition and newer alternatives', () => {
    const usual = convert({ body: paragraph(run('x', '<w:b/>')) });
    const file = ZipArchive.open(makeDocx({ body: '' }))!;
    const strict = 'http://purl.oclc.org/ooxml/wordprocessingml/main';
    const other = `<document xmlns="${strict}" xmlns:k="${strict}" xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><body><k:p><mc:AlternateContent><mc:Choice Requires="unknown"><r><t>y</t></r></mc:Choice><mc:Fallback><r><rPr><b k:val="on"/></rPr><t>x</t></r></mc:Fallback></mc:AlternateContent></k:p></body></document>`;
    file.addFile('word/document.xml', new TextEncoder().encode(other));
    const binary = docxToBinary(file.save(), { has: () => false, write: () => undefined }, () => undefined);
    expect(dumpBinary(binary, 'Document')).toBe(dumpBinary(usual.binary, 'Document'));
  });

  it('leaves out what the editor has no room for, and tells', () => {
    const lines: string[] = [];
    const store = { has: () => false, write: () => undefined };
    const body = `<w:p><w:r><w:t xml:space="preserve">a${' '.repeat(100_000)}b</w:t></w:r></w:p>`;
    const binary = docxToBinary(makeDocx({ body }), store, (line) => lines.push(line));
    expect(binary.length).toBeLessThan(30_000);
    expect(dumpBinary(binary, 'Document')).toMatch(/a +b/);
    expect(lines).toEqual(['blanks that no page shows are left out']);
  });

  it('takes words with other capitals, and a share without its kind', () => {
    const table =
      '<w:tbl><w:tr><w:tc><w:tcPr><w:tcW w:w="30%"/></w:tcPr><w:p><w:pPr><w:jc w:val="Center"/></w:pPr></w:p></w:tc></w:tr></w:tbl>';
    const text = thereAndBack({ body: table });
    expect(text).toContain('<w:tcW w:type="pct" w:w="1500"/>');
    expect(text).toContain('<w:jc w:val="center"/>');
  });

  it('gives sections that share a header one part again', () => {
    const section = '<w:sectPr><w:headerReference w:type="default" r:id="header1"/></w:sectPr>';
    const file = back(convert({ body: paragraph('', section) + section, parts: { header1: paragraph(run('Top')) } }));
    const names = ZipArchive.open(file)!.files;
    expect(names.filter((name) => /header\d+\.xml$/.test(name))).toEqual(['word/header1.xml']);
    const references = elementToText(partOf(file, 'word/document.xml')).match(/<w:headerReference [^>]*>/g);
    expect(references).toHaveLength(2);
    expect(references![0]).toBe(references![1]);
  });

  it('keeps the answers to a comment and to its copy apart', () => {
    const answered = () => {
      const comment = xml('w:comment', { 'w:author': 'Ann' }, xml('w:p', { 'w14:paraId': '00000001' }));
      comment.add(xml('replies', {}, xml('w:comment', { 'w:author': 'Ben', text: 'Yes' })));
      return comment;
    };
    const { comments, ...parts } = spreadComments(xml('w:comments', {}, answered(), answered()));
    const read = collectComments(comments, parts).children;
    expect(read.map((comment) => comment.child('replies')?.children.length)).toEqual([1, 1]);
  });

  it('tells a new answer from comments that it has named before', () => {
    const old = xml('w:comment', { 'w:author': 'Ann' }, xml('w:p', { 'w14:paraId': '70000000' }));
    old.add(xml('replies', {}, xml('w:comment', { 'w:author': 'Ben', text: 'Yes' })));
    const { comments, ...parts } = spreadComments(xml('w:comments', {}, old));
    const [first, ...others] = collectComments(comments, parts).children;
    expect([first?.get('w:author'), first?.child('replies')?.children.map((one) => one.get('w:author'))]).toEqual([
      'Ann',
      ['Ben'],
    ]);
    expect(others).toEqual([]);
  });

  it('joins what several parts say of a comment, and parts it again', () => {
    const comment = (id: number, key: string, text: string): string =>
      `<w:comment w:id="${id}" w:author="Ann" w:initials="A"><w:p w14:paraId="${key}">${run(text)}</w:p></w:comment>`;
    const converted = convert({
      body: paragraph(`<w:commentRangeStart w:id="0"/>${run('x')}<w:commentRangeEnd w:id="0"/>`),
      parts: {
        comments: comment(0, '00000001', 'Why?') + comment(1, '00000002', 'Because.'),
        commentsExtended:
          '<w15:commentEx w15:paraId="00000001" w15:done="1"/><w15:commentEx w15:paraId="00000002" w15:paraIdParent="00000001" w15:done="0"/>',
        commentsIds: '<w16cid:commentId w16cid:paraId="00000001" w16cid:durableId="0000000A"/>',
        commentsExtensible:
          '<w16cex:commentExtensible w16cex:durableId="0000000A" w16cex:dateUtc="2024-01-01T22:00:00Z"/>',
      },
    });
    const file = back(converted);
    expect(partOf(file, 'word/comments.xml').children.map((child) => child.get('w:id'))).toEqual(['0', '1']);
    expect(partOf(file, 'word/commentsExtended.xml').children.map((child) => child.attributes)).toEqual([
      ['w15:paraId', '00000001', 'w15:done', '1'],
      ['w15:paraId', '00000002', 'w15:paraIdParent', '00000001', 'w15:done', '0'],
    ]);
    expect(partOf(file, 'word/commentsExtensible.xml').children.map((child) => child.attributes)).toEqual([
      ['w16cex:durableId', '0000000A', 'w16cex:dateUtc', '2024-01-01T22:00:00Z'],
    ]);
  });

  it('reads the whole text of a comment, with the links of its own part', () => {
    const link = `<w:hyperlink r:id="rId1">${run('here')}</w:hyperlink>`;
    const table = `<w:tbl><w:tr><w:tc>${paragraph(run('in a table'))}</w:tc></w:tr></w:tbl>`;
    const comments = `<w:comment w:id="0" w:author="Ann">${table}${paragraph(link)}</w:comment>`;
    const own = relation('rId1', 'hyperlink', 'https://own.example').replace('/>', ' TargetMode="External"/>');
    const converted = convert({
      body: paragraph(''),
      parts: { comments },
      links: { rId1: ['hyperlink', 'https://other.example', true] },
      files: { 'word/_rels/comments.xml.rels': new TextEncoder().encode(`<Relationships>${own}</Relationships>`) },
    });
    const [comment] = collectComments(readXml(`<w:comments>${comments}</w:comments>`)!, {}).children;
    expect(comment!.get('text')).toBe('in a table\nhere');
    expect(partText(back(converted), 'word/_rels/comments.xml.rels')).toContain('https://own.example');
  });

  it('leaves an empty list of building blocks empty', () => {
    const file = back(convert({ body: paragraph(''), parts: { glossaryDocument: '' } }));
    expect(partOf(file, 'word/glossary/document.xml').children).toEqual([]);
  });

  it('keeps the people whom comments and tracked changes name, in one part', () => {
    const person = (author: string): string =>
      `<w15:person w15:author="${author}"><w15:presenceInfo w15:providerId="None" w15:userId="${author}"/></w15:person>`;
    const people = ['Ben', 'Cyd', 'Ann'].map(person).join('');
    const inserted = `<w:ins w:id="1" w:author="Ben">${run('x')}</w:ins>`;
    const comments = `<w:comment w:id="0" w:author="Ann"><w:p w14:paraId="00000001">${run('Why?')}</w:p></w:comment>`;
    const namesLeft = (body: string, parts: Record<string, string>): (string | undefined)[] => {
      const file = back(convert({ body, parts: { ...parts, people } }));
      expect(ZipArchive.open(file)!.files.filter((name) => name.includes('people'))).toHaveLength(1);
      return partOf(file, 'word/people.xml').children.map((one) => one.get('w15:author'));
    };
    expect(namesLeft(paragraph(inserted), { comments })).toEqual(['Ben', 'Ann']);
    expect(namesLeft(paragraph(''), {})).toEqual([]);
  });

  it('names nobody where the file wants it so', () => {
    const body = paragraph(`<w:ins w:id="1" w:author="Ben" w:date="2024-01-01T00:00:00Z">${run('x')}</w:ins>`);
    const comments = `<w:comment w:id="0" w:author="Ben" w:initials="B"><w:p w14:paraId="00000001">${run('Why?')}</w:p></w:comment>`;
    const people =
      '<w15:person w15:author="Ben"><w15:presenceInfo w15:providerId="AD" w15:userId="ben@example.com"/></w15:person>';
    const settings = '<w:removePersonalInformation/><w:removeDateAndTime/>';
    const file = back(convert({ body, parts: { comments, people, settings } }));
    const words = ZipArchive.open(file)!.files.map((name) => elementToText(partOf(file, name)));
    expect(words.join('')).not.toMatch(/Ben|ben@|2024/);
    expect(elementToText(partOf(file, 'word/document.xml'))).toContain('w:author="Author"');
  });

  it('names an author for every tracked change, as files must', () => {
    const who = 'w:id="1" w:date="2024-01-01T00:00:00Z"';
    const body = paragraph(`<w:ins ${who}>${run('new')}</w:ins><w:moveToRangeStart ${who} w:name="m"/>`);
    for (const name of ['ins', 'moveToRangeStart'])
      expect(thereAndBack({ body })).toMatch(new RegExp(`<w:${name} [^>]*w:author=""`));
  });

  it('hands pictures over by name and takes them back', () => {
    const files = { 'word/media/a.png': Uint8Array.of(1, 2, 3) };
    const links = {
      p: ['image', 'media/a.png'],
      l: ['hyperlink', 'https://example.org/?a=1&amp;b=2', true],
      m: ['hyperlink', '//host/share/a.docx', true],
      n: ['hyperlink', '#here'],
    } as const;
    const picture = `<w:drawing>${inline('<pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="p"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr/></pic:pic>', 'drawingml/2006/picture')}</w:drawing>`;
    const body = paragraph(
      `<w:r>${picture}</w:r><w:hyperlink r:id="l">${run('x')}</w:hyperlink><w:hyperlink r:id="m">${run('y')}</w:hyperlink><w:hyperlink r:id="n">${run('z')}</w:hyperlink>`,
    );
    const converted = convert({ body, files, links });
    expect([...converted.media.keys()]).toEqual(['a.png']);
    const file = back(converted);
    expect([...ZipArchive.open(file)!.getFile('word/media/a.png')!]).toEqual([1, 2, 3]);
    const targets = partOf(file, 'word/_rels/document.xml.rels').children.map((child) => child.get('Target'));
    expect(targets).toEqual(
      expect.arrayContaining(['media/a.png', 'https://example.org/?a=1&b=2', '//host/share/a.docx', '#here']),
    );
  });

  it('keeps a chart with its data, its workbook and the drawings on it', () => {
    const value = (name: string, val: string | number): string => `<c:${name} val="${val}"/>`;
    const cache = `<c:numCache><c:formatCode>0.0</c:formatCode>${value('ptCount', 2)}<c:pt idx="1"><c:v>2.5</c:v></c:pt></c:numCache>`;
    const series = `<c:ser>${value('idx', 0)}${value('order', 0)}<c:tx><c:v>a &amp; b</c:v></c:tx><c:spPr><a:noFill/></c:spPr><c:dLbls><c:dLbl>${value('idx', 1)}${value('dLblPos', 'outEnd')}<c:separator>, </c:separator><c:extLst><c:ext uri="{CE6537A1-D6FC-4f65-9D91-7224C49458BB}"><c15:showDataLabelsRange val="1"/></c:ext></c:extLst></c:dLbl>${value('showVal', 0)}</c:dLbls><c:val><c:numRef><c:f>S!$A$1:$A$2</c:f>${cache}</c:numRef></c:val></c:ser>`;
    const lines = `<c:lineChart>${value('grouping', 'standard')}${series}${value('axId', 4000000000)}</c:lineChart>`;
    const bars = `<c:barChart>${value('barDir', 'col')}${value('overlap', -20)}${value('axId', 4000000000)}</c:barChart>`;
    const axis = `<c:valAx>${value('axId', 4000000000)}<c:scaling>${value('orientation', 'maxMin')}${value('min', 0.5)}</c:scaling><c:majorGridlines/><c:title><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:t>kg</a:t></a:r></a:p></c:rich></c:tx></c:title>${value('crosses', 'autoZero')}</c:valAx>`;
    const end = '<c:externalData r:id="rId1"><c:autoUpdate val="0"/></c:externalData><c:userShapes r:id="rId2"/>';
    const chart = `${value('lang', 'de')}<c:chart><c:plotArea>${lines}${bars}${axis}</c:plotArea></c:chart>${end}`;
    const drawn =
      '<cdr:relSizeAnchor><cdr:from><cdr:x>0.25</cdr:x><cdr:y>0</cdr:y></cdr:from><cdr:to><cdr:x>1</cdr:x><cdr:y>0.5</cdr:y></cdr:to><cdr:sp><cdr:nvSpPr><cdr:cNvPr id="2" name="x"/><cdr:cNvSpPr/></cdr:nvSpPr><cdr:spPr/></cdr:sp></cdr:relSizeAnchor>';
    const workbook = new ZipArchive();
    workbook.addFile('a', Uint8Array.of(7));
    const files = {
      'word/chart.xml': rootPart('c:chartSpace', chart),
      'word/_rels/chart.xml.rels': new TextEncoder().encode(
        `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${relation('rId1', 'package', 'book.xlsx')}${relation('rId2', 'chartUserShapes', 'shapes.xml')}</Relationships>`,
      ),
      'word/shapes.xml': rootPart('c:userShapes', drawn),
      'word/book.xlsx': workbook.save(),
    };
    const drawing = inline('<c:chart r:id="chart"/>', 'drawingml/2006/chart');
    const body = paragraph(`<w:r><w:drawing>${drawing}</w:drawing></w:r>`);
    const file = back(convert({ body, files, links: { chart: ['chart', 'chart.xml'] } }));
    expect(partText(file, 'word/document.xml')).toContain('<c:chart r:id="rId1"/>');
    expect(partText(file, 'word/charts/chart1.xml')).toBe(chart);
    expect(partText(file, 'drawings/drawing1.xml')).toBe(drawn);
    const data = ZipArchive.open(file)!.getFile('word/embeddings/Microsoft_Excel_Sheet1.xlsx')!;
    expect(ZipArchive.open(data)!.files).toEqual(['a']);
  });

  it('writes charts that other programs would refuse as they take them', () => {
    const value = (name: string, val: number): string => `<c:${name} val="${val}"/>`;
    const levels = (count: string): string =>
      `<c:cat><c:multiLvlStrRef><c:f>A1:B1</c:f><c:multiLvlStrCache>${value('ptCount', 1)}<c:lvl>${count}<c:pt idx="0"><c:v>a</c:v></c:pt></c:lvl></c:multiLvlStrCache></c:multiLvlStrRef></c:cat>`;
    const series = (count = ''): string =>
      [0, 1].map((at) => `<c:ser>${value('idx', at)}${value('order', at)}${levels(count)}</c:ser>`).join('');
    const rest = `<c:hiLowLines/>${value('axId', 1)}${value('axId', 2)}`;
    const unnumbered = series(value('ptCount', 1)).replace(value('idx', 1), '');
    const plot = `<c:stockChart>${unnumbered}${rest}</c:stockChart>`;
    const chart = `<c:chart><c:plotArea>${plot}</c:plotArea></c:chart>`;
    const drawing = inline('<c:chart r:id="chart"/>', 'drawingml/2006/chart');
    const files = { 'word/chart.xml': rootPart('c:chartSpace', chart) };
    const body = paragraph(`<w:r><w:drawing>${drawing}</w:drawing></w:r>`);
    const file = back(convert({ body, files, links: { chart: ['chart', 'chart.xml'] } }));
    expect(partText(file, 'word/charts/chart1.xml')).toContain(
      `<c:lineChart><c:grouping val="standard"/>${series()}${rest}</c:lineChart>`,
    );
  });

  it('declares the extensions that the alternatives in a chart ask for', () => {
    const choice = (prefix: string, style: string): string =>
      `<mc:AlternateContent xmlns:${prefix}="urn:${prefix}"><mc:Choice Requires="${prefix}">${style}</mc:Choice></mc:AlternateContent>`;
    const usual = choice('k', '<c:style val="2"/>').replace('urn:k', namespaces['c15']!);
    const chart = `<c:chart>${usual}${choice('own', '<own:style/>')}</c:chart>`;
    const body = paragraph(
      `<w:r><w:drawing>${inline('<c:chart r:id="chart"/>', 'drawingml/2006/chart')}</w:drawing></w:r>`,
    );
    const files = { 'word/chart.xml': rootPart('c:chartSpace', chart) };
    const file = back(convert({ body, files, links: { chart: ['chart', 'chart.xml'] } }));
    const written = new TextDecoder().decode(ZipArchive.open(file)!.getFile('word/charts/chart1.xml')!);
    expect(written).toMatch(/<c:chartSpace [^>]*xmlns:c15=.*<mc:Choice Requires="c15">/s);
    expect(written).toMatch(/<mc:Choice (?=[^>]*xmlns:own="urn:own")[^>]*Requires="own"/);
  });

  it('keeps charts of newer kinds, for programs that know them', () => {
    const labels =
      '<cx:dataLabels pos="outEnd"><cx:numFmt formatCode="0" sourceLinked="0"/><cx:visibility seriesName="0" value="1"/><cx:separator>; </cx:separator><cx:dataLabelHidden idx="2"/></cx:dataLabels>';
    const looks =
      '<cx:layoutPr><cx:visibility connectorLines="0"/><cx:binning intervalClosed="r" underflow="auto" overflow="7.5"><cx:binSize val="2.5"/></cx:binning><cx:subtotals><cx:idx val="3"/></cx:subtotals></cx:layoutPr>';
    const series = `<cx:series layoutId="waterfall" uniqueId="{1}"><cx:tx><cx:txData><cx:f>S!$B$1</cx:f><cx:v>Sum</cx:v></cx:txData></cx:tx><cx:dataPt idx="1"><cx:spPr><a:noFill/></cx:spPr></cx:dataPt>${labels}<cx:dataId val="0"/>${looks}</cx:series>`;
    const axes =
      '<cx:axis id="0"><cx:catScaling gapWidth="0.5"/><cx:tickLabels/></cx:axis><cx:axis id="1" hidden="1"><cx:valScaling max="auto" min="0"/><cx:majorGridlines/><cx:majorTickMarks type="out"/></cx:axis>';
    const data =
      '<cx:chartData><cx:data id="0"><cx:strDim type="cat"><cx:f dir="row">S!$A$2:$A$3</cx:f><cx:lvl ptCount="2"><cx:pt idx="0">a</cx:pt><cx:pt idx="1">b</cx:pt></cx:lvl></cx:strDim><cx:numDim type="val"><cx:lvl ptCount="2" formatCode="General"><cx:pt idx="0">-1.5</cx:pt></cx:lvl></cx:numDim></cx:data></cx:chartData>';
    const chart = `${data}<cx:chart><cx:title pos="t" align="ctr" overlay="0"/><cx:plotArea><cx:plotAreaRegion>${series}</cx:plotAreaRegion>${axes}</cx:plotArea></cx:chart>`;
    const drawing = inline('<cx:chart r:id="chart"/>', 'x').replace(
      'http://schemas.openxmlformats.org/x',
      'http://schemas.microsoft.com/office/drawing/2014/chartex',
    );
    const choice = `<mc:Choice Requires="cx1"><w:drawing>${drawing}</w:drawing></mc:Choice>`;
    const body = paragraph(`<w:r><mc:AlternateContent>${choice}</mc:AlternateContent></w:r>`);
    const files = { 'word/chart.xml': rootPart('cx:chartSpace', chart) };
    const file = back(convert({ body, files, links: { chart: ['chartEx', 'chart.xml'] } }));
    const written = new TextDecoder().decode(ZipArchive.open(file)!.getFile('word/document.xml')!);
    expect(written).toMatch(/<mc:Choice [^>]*Requires="cx1"><w:drawing>.*<cx:chart r:id="rId1"\/>/);
    expect(partText(file, 'word/charts/chartEx1.xml')).toBe(chart);
  });

  it('keeps a diagram with its definitions and its shapes', () => {
    const picture =
      '<a:ext uri="urn:pravik:diagrams"><pd:pictures><pd:picture item="1"><a:solidFill><a:schemeClr val="accent1"/></a:solidFill></pd:picture></pd:pictures></a:ext>';
    const known = `<dgm:extLst>${picture}<a:ext uri="http://schemas.microsoft.com/office/drawing/2008/diagram"><dsp:dataModelExt relId="rId1" minVer="http://schemas.openxmlformats.org/drawingml/2006/diagram"/></a:ext></dgm:extLst>`;
    const text = '<dgm:t><a:bodyPr/><a:p><a:r><a:t>Boss</a:t></a:r></a:p></dgm:t>';
    const data = `<dgm:ptLst><dgm:pt modelId="1"><dgm:prSet custScaleX="50000" phldr="1"/><dgm:spPr/>${text}</dgm:pt></dgm:ptLst><dgm:cxnLst><dgm:cxn modelId="2" srcId="0" srcOrd="0"/></dgm:cxnLst>${known}`;
    const branches =
      '<dgm:choose name="c"><dgm:if name="i" st="1 2" axis="ch followSib" ptType="node" op="gte" func="cnt" val="2"><dgm:layoutNode name="in"/><dgm:presOf/></dgm:if><dgm:else name="e"/></dgm:choose>';
    const layout = `<dgm:layoutNode name="top" chOrder="t"><dgm:alg type="lin"><dgm:param type="linDir" val="fromL"/></dgm:alg><dgm:ruleLst><dgm:rule type="h" val="INF"/></dgm:ruleLst>${branches}</dgm:layoutNode>`;
    const colors =
      '<dgm:styleLbl name="node0"><dgm:fillClrLst meth="repeat"><a:schemeClr val="accent1"/></dgm:fillClrLst></dgm:styleLbl>';
    const style =
      '<dgm:styleLbl name="node0"><dgm:scene3d><a:camera prst="isometricTopUp"/></dgm:scene3d></dgm:styleLbl>';
    const shapes =
      '<dsp:spTree><dsp:nvGrpSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvGrpSpPr/></dsp:nvGrpSpPr><dsp:grpSpPr/><dsp:sp modelId="1"><dsp:nvSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvSpPr/></dsp:nvSpPr><dsp:spPr/></dsp:sp></dsp:spTree>';
    const parts = [
      ['rId1', 'drawing', 'dsp:drawing', shapes],
      ['rId2', 'data', 'dgm:dataModel', data],
      ['rId3', 'layout', 'dgm:layoutDef', layout],
      ['rId4', 'Style', 'dgm:styleDef', style],
      ['rId5', 'colors', 'dgm:colorsDef', colors],
    ] as const;
    const body = paragraph(
      `<w:r><w:drawing>${inline('<dgm:relIds r:dm="rId2" r:lo="rId3" r:qs="rId4" r:cs="rId5"/>', 'drawingml/2006/diagram')}</w:drawing></w:r>`,
    );
    const files = Object.fromEntries(parts.map(([id, , root, content]) => [`word/${id}.xml`, rootPart(root, content)]));
    const links = Object.fromEntries(parts.map(([id, kind]) => [id, [kind, `${id}.xml`] as const]));
    const file = back(convert({ body, files, links }));
    for (const [, name, , content] of parts) expect(partText(file, `word/diagrams/${name}1.xml`)).toBe(content);

    // Without the data, which know them, the shapes are found by their number.
    const left = {
      files: {
        'word/layout7.xml': rootPart('dgm:layoutDef', layout),
        'word/drawing7.xml': rootPart('dsp:drawing', shapes),
      },
      links: { rId3: ['layout', 'layout7.xml'], rId9: ['diagramDrawing', 'drawing7.xml'] } as const,
    };
    const damaged = back(convert({ body, ...left }));
    expect(partText(damaged, 'word/diagrams/drawing1.xml')).toBe(shapes);

    // Those of another diagram can have the same number.
    const whole = rootPart('dgm:dataModel', '<dgm:ptLst/><dgm:bg/><dgm:whole/>');
    const other = back(
      convert({
        body,
        files: { ...left.files, 'word/data7.xml': whole },
        links: { ...left.links, rId2: ['diagramData', 'data7.xml'] },
      }),
    );
    expect(ZipArchive.open(other)!.has('word/diagrams/drawing1.xml')).toBe(false);
  });

  it('shows a metafile as a picture that browsers know, and saves the metafile', async () => {
    // A placeable metafile of one inch with a rectangle.
    const words = [0xcdd7, 0x9ac6, 0, 0, 0, 1440, 1440, 1440, 0, 0, 0x5711, 1, 9, 0x300, 24, 0, 0, 7, 0, 0];
    const records = [
      [5, 0, 0x20c, 1440, 1440],
      [7, 0, 0x41b, 900, 900, 100, 100],
      [3, 0, 0],
    ];
    const metafile = new Uint8Array(Uint16Array.from([...words, ...records.flat()]).buffer);
    const drawing = inline('<pic:pic><pic:blipFill><a:blip r:embed="p"/></pic:blipFill></pic:pic>', 'picture');
    const file = makeDocx({
      body: paragraph(`<w:r><w:drawing>${drawing}</w:drawing></w:r>`),
      files: { 'word/media/a.wmf': metafile },
      links: { p: ['image', 'media/a.wmf'] },
    });
    const { FS } = await runConverter(file);
    expect(new TextDecoder().decode(FS.read('/working/media/a.svg'))).toMatch(/^<svg .*<path d="M/);
    // The editor goes on with the name of the picture that it shows.
    const letters = (text: string): string => text.replace(/./g, '$&\0');
    const binary = Buffer.from(FS.read('/working/out.docy')).toString('latin1');
    const edited = Buffer.from(binary.replace(letters('a.wmf'), letters('a.svg')), 'latin1');
    const names = ['a.wmf', 'a.svg'].map((name) => [name, FS.read(`/working/media/${name}`)] as const);
    const saved = ZipArchive.open(back({ binary: edited, media: new Map(names) }))!;
    expect(saved.getFile('word/media/a.wmf')).toEqual(metafile);
    expect(saved.getFile('word/media/a.svg')).toBeNull();
    // Others cannot show a drawing that somebody put in: the file gets the picture of it, and the drawing for who can.
    const media = new Map(['a.svg', 'a.svg.png'].map((name, index) => [name, Uint8Array.of(index)]));
    const brought = ZipArchive.open(back({ binary: edited, media }))!;
    expect(brought.files.filter((name) => name.includes('/media/'))).toEqual([
      'word/media/a.svg.png',
      'word/media/a.svg',
    ]);
    const [text, links] = ['word/document.xml', 'word/_rels/document.xml.rels'].map((name) =>
      new TextDecoder().decode(brought.getFile(name)!),
    ) as [string, string];
    const [shown, sharp] = ['a:blip', 'asvg:svgBlip'].map(
      (name) => new RegExp(`<${name} [^>]*r:embed="(\\w+)"`).exec(text)?.[1],
    );
    expect(links).toMatch(new RegExp(`Id="${shown}"[^>]*a\\.svg\\.png"`));
    expect(links).toMatch(new RegExp(`Id="${sharp}"[^>]*a\\.svg"`));
  });

  it('gives programs that know no shares of a page a place in lengths', () => {
    const place = '<wp:positionV relativeFrom="page"><wp14:pctPosVOffset>2500</wp14:pctPosVOffset></wp:positionV>';
    const shape = inline('<wps:wsp><wps:spPr/><wps:bodyPr/></wps:wsp>', 'x').replaceAll('wp:inline', 'wp:anchor');
    const anchor = shape.replace(/(<wp:anchor[^>]*>)/, `$1${place}`);
    const file = back(convert({ body: paragraph(`<w:r><w:drawing>${anchor}</w:drawing></w:r>`) }));
    const saved = new TextDecoder().decode(ZipArchive.open(file)!.getFile('word/document.xml')!);
    expect(saved).toMatch(
      /<mc:Choice Requires="wp14"><wp:positionV .*<mc:Fallback><wp:positionV [^>]*><wp:posOffset>0</,
    );
  });

  it('draws the shapes of older programs like those of today', () => {
    const shape =
      '<v:oval style="position:absolute;margin-left:36pt;margin-top:1in;width:72pt;height:0.5in;rotation:30;flip:x;z-index:-3" fillcolor="#9cf" stroked="f"><v:textbox><w:txbxContent><w:p><w:r><w:t>in</w:t></w:r></w:p></w:txbxContent></v:textbox></v:oval>';
    // One alone would go back as it came.
    const place = readXml(
      thereAndBack({ body: paragraph(`<w:r><w:pict>${shape}${shape}</w:pict></w:r>`) }).replace(
        '<w:p>',
        `<w:p ${namespaceText}>`,
      ),
    )!.find('w:r', 'w:drawing', 'wp:anchor')!;
    expect(place.get('behindDoc')).toBe('1');
    expect(place.find('wp:positionV', 'wp:posOffset')?.text).toBe('914400');
    const drawn = place.find('a:graphic', 'a:graphicData', 'wps:wsp')!;
    expect(drawn.find('wps:spPr', 'a:prstGeom')?.get('prst')).toBe('ellipse');
    expect(Number(drawn.find('wps:spPr', 'a:xfrm')?.get('rot'))).toBe(-30 * 60_000);
    expect(drawn.find('wps:spPr', 'a:solidFill', 'a:srgbClr')?.get('val')).toBe('99CCFF');
    expect(drawn.find('wps:txbx', 'w:txbxContent', 'w:p', 'w:r', 'w:t')?.text).toBe('in');
  });

  it('shows what was pasted from slides as a group', () => {
    const text =
      '<a:txSp><a:txBody><a:bodyPr/><a:p><a:r><a:rPr sz="2000" b="1"/><a:t>in</a:t></a:r></a:p></a:txBody></a:txSp>';
    const canvas = `<lc:lockedCanvas><a:grpSpPr/><a:sp><a:nvSpPr><a:cNvPr id="2" name="S"/><a:cNvSpPr/></a:nvSpPr><a:spPr/>${text}</a:sp><a:cxnSp><a:spPr/></a:cxnSp></lc:lockedCanvas>`;
    const saved = thereAndBack({ body: paragraph(`<w:r><w:drawing>${inline(canvas, 'x')}</w:drawing></w:r>`) });
    expect(saved.match(/<(wpg:wgp|wps:wsp|w:sz w:val="40|w:b|w:t)\b/g)).toEqual([
      '<wpg:wgp',
      '<wps:wsp',
      '<w:b',
      '<w:sz w:val="40',
      '<w:t',
      '<wps:wsp',
    ]);
  });

  it('saves a canvas as a group that other programs open', () => {
    const line = '<a:ln w="9525"><a:solidFill><a:srgbClr val="010203"/></a:solidFill></a:ln>';
    const inner = '<wpg:wgp><wpg:grpSpPr/><wps:wsp><wps:cNvSpPr/><wps:spPr/><wps:bodyPr/></wps:wsp></wpg:wgp>';
    const canvas = `<wpc:wpc><wpc:bg/><wpc:whole>${line}</wpc:whole>${inner}</wpc:wpc>`;
    const saved = thereAndBack({ body: paragraph(`<w:r><w:drawing>${inline(canvas, 'x')}</w:drawing></w:r>`) });
    expect(saved.match(/<(wp[cg]:(?!grpSpPr|cNv)\w+|wps:wsp|a:ln)\b/g)).toEqual([
      '<wpg:wgp',
      '<wps:wsp',
      '<a:ln',
      '<wpg:grpSp',
      '<wps:wsp',
    ]);
  });

  it('says why a file does not open', async () => {
    const whole = makeDocx({ body: paragraph(run('x')) });
    const empty = ZipArchive.open(whole)!;
    empty.removeFile('word/document.xml');
    const other = ZipArchive.open(whole)!;
    other.addFile('word/document.xml', new TextEncoder().encode('<html>'));
    const inputs: [Uint8Array, number][] = [
      [whole, ExitCode.success],
      [new Uint8Array(), ExitCode.damagedInput],
      [whole.subarray(0, whole.length >> 1), ExitCode.damagedInput],
      [empty.save(), ExitCode.damagedInput],
      [other.save(), ExitCode.damagedInput],
      [Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1), ExitCode.encryptedInput],
    ];
    for (const [input, code] of inputs) {
      const { FS, exitCode, lines } = await runConverter(input);
      expect(exitCode).toBe(code);
      expect(FS.exists('/working/out.docy')).toBe(code === ExitCode.success);
      expect(lines.length > 0).toBe(code !== ExitCode.success);
    }
  });

  it.each([
    ['a template', 'openxmlformats-officedocument.wordprocessingml.template'],
    ['a template that could hold macros', 'ms-word.template.macroEnabledTemplate'],
    ['a document with macros', 'ms-word.document.macroEnabled'],
  ])('makes a plain document of %s, whose name would not fit it any more', async (_what, kind) => {
    const main = (type: string): string => `<Override ContentType="application/vnd.${type}.main+xml"/>`;
    const macros = '<Override PartName="/word/vbaProject.bin" ContentType="application/vnd.ms-office.vbaProject"/>';
    const input = makeDocx({
      body: '',
      files: {
        '[Content_Types].xml': new TextEncoder().encode(`<Types>${main(kind)}${macros}</Types>`),
        'word/vbaProject.bin': Uint8Array.of(1),
      },
      links: { m: ['vbaProject', 'vbaProject.bin'] },
    });
    const { FS } = await runConverter(input, 'docx');
    const file = ZipArchive.open(FS.read('/working/out.docx'))!;
    const text = (name: string): string => new TextDecoder().decode(file.getFile(name)!);
    expect(text('[Content_Types].xml')).toBe(
      `<Types>${main('openxmlformats-officedocument.wordprocessingml.document')}</Types>`,
    );
    expect(text('word/_rels/document.xml.rels')).not.toContain('vbaProject');
    expect(file.has('word/vbaProject.bin')).toBe(false);
  });

  it('ends with any damage to the binary', () => {
    const { binary, media } = convert({
      body: cases.map(([, body]) => body).join(''),
      parts: { header1: paragraph(run('Top')), styles: '<w:style w:styleId="a"/>' },
    });
    for (let at = 20; at < binary.length; at += 13) {
      const damaged = binary.slice();
      damaged[at]! ^= 0xff;
      expect(back({ binary: damaged, media }).length).toBeGreaterThan(0);
    }
  });
});
