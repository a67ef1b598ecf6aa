/*
 * Builds small files in memory, one or more for each kind, as the raw material that gets damaged
 * and sent through the converters. Binary formats come from lists of records and properties, the
 * others from markup or plain text that is put in a package where the format needs one. Pieces are
 * shared: one chart serves a workbook and a document, that workbook is also embedded in the
 * document as the chart's data, and one table and one frame serve several ODF files. The kind
 * decides which converter and editor a sample meets, so it must be one that the journey knows.
 */
import { makeDoc, set, u16, u32 } from '#converter/doc/testing/makeDoc.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makeOdf, odfPart } from '#converter/odf/testing/makeOdf.ts';
import { makePpt } from '#converter/ppt/testing/makePpt.ts';
import { mail } from '#converter/rtf/testing/mail.ts';
import { double, long, makeXls, record, short } from '#converter/xls/testing/makeXls.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { namespaces } from '#converter/xml/namespaces.ts';
import { documentFile, presentationFile, workbookFile } from '../lossless/fixtures.ts';

/** A file to be damaged. */
export interface Sample {
  /** The ending of its name. */
  readonly kind: string;
  /**
   * For doc, xls and the workbook with formulas this is the same array on each call of samples(),
   * so a change made in place would reach later users too.
   */
  readonly bytes: Uint8Array;
}

const rtf = String.raw`{\rtf1\ansi\deff0{\fonttbl{\f0 Arial;}{\f1\fcharset2 Symbol;}}{\colortbl;\red255\green0\blue0;}
{\stylesheet{\s0 Normal;}{\s1\b Heading;}}
{\*\listtable{\list{\listlevel\levelnfc0\levelstartat1{\leveltext\'02\'00.;}{\levelnumbers\'01;}\li720}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}}
{\header\pard top\par}\sectd\cols2\pard\s1\qc Title\par\pard\ls1\li720 item {\b bold} \u8364?{\footnote\pard note}\par
\trowd\trgaph70\cellx2000\cellx4000\pard\intbl a\cell b\cell\row\pard{\field{\*\fldinst HYPERLINK "http://a.example/"}{\fldrslt here}}\par
{\pict\pngblip\picwgoal300\pichgoal300 89504e470d0a1a0a}\sect last\par}`;

/**
 * The first number in each entry of letters and paragraphs is a count of characters, and each list
 * has to cover the whole text of 25 + 3 = 28: the letters as 6 + 22, the paragraphs as 6 ("Title"
 * and its end), 4 (a, b and their cell marks), 1 (the mark that ends the row) and 17 (the rest).
 * Whoever changes the text must change these counts, and the 28 in tables. The row's 48 is one
 * more than the bytes after it: 1 for the number of cells, 6 for three edges, 40 for two cells. As
 * \x takes exactly two digits, \x142 is \x14 and then the digit 2.
 */
const doc = makeDoc({
  text: ['Title\ra\x07b\x07\x07x\x13 PAGE \x142\x15yz\r', 'жу\r'],
  letters: [
    [6, set(0x0835, 1)],
    [22, [...set(0x4a43, ...u16(28)), ...set(0x6870, 255, 0, 16, 0)]],
  ],
  paragraphs: [
    [6, set(0x2461, 1)],
    [4, set(0x2416, 1)],
    [
      1,
      [
        ...set(0x2416, 1),
        ...set(0x2417, 1),
        ...set(0xd608, ...u16(48)),
        2,
        ...u16(0, 1000, 2000),
        ...Array(40).fill(0),
      ],
    ],
    [17, set(0x845e, ...u16(720))],
  ],
  tables: { 6: [...u32(0, 28), ...u16(0), ...u32(0xffffffff), ...u16(0), ...u32(0)] },
});

/**
 * Kept apart from the record, because the record has to state its length before the bytes
 * themselves.
 */
const sum = [0x44, ...short(0, 0xc000), 0x44, ...short(0, 0xc001), 0x03];
/**
 * A number in the short RK form keeps two flags in its lowest bits, and 2 there marks a whole
 * number: (7 << 2) | 2 is 30 and reads as 7. The second record fills columns 1 to 2 of row 0 with
 * 7 and 8 and names the last column at its end. The result stored with the formula, 8.5, is 1.5 +
 * 7, the first two cells of that row.
 */
const xls = makeXls([
  ...record(0x203, ...short(0, 0, 0), ...double(1.5)),
  ...record(0xbd, ...short(0, 1), ...short(0), ...long((7 << 2) | 2), ...short(0), ...long((8 << 2) | 2), ...short(2)),
  ...record(0xfd, ...short(1, 0, 0), ...long(0)),
  ...record(0x06, ...short(2, 0, 0), ...double(8.5), ...short(0), ...long(0), ...short(sum.length), ...sum),
  ...record(0xe5, ...short(1, 4, 5, 0, 1)),
]);

/**
 * The names T and L are what the bodies of the odt samples refer to; a name changed here alone
 * leaves the bold span and the numbered list without their looks.
 */
const styles = `<office:automatic-styles><style:style style:name="T" style:family="text"><style:text-properties fo:font-weight="bold" fo:font-size="20pt"/></style:style><text:list-style style:name="L"><text:list-level-style-number text:level="1" style:num-format="1"/></text:list-style></office:automatic-styles>`;
/**
 * Puts the styles before the body, the order in which ODF expects them in content.xml.
 */
const odf = (body: string): Uint8Array =>
  makeOdf({ 'content.xml': odfPart(`${styles}<office:body>${body}</office:body>`) });
const frame =
  '<draw:frame text:anchor-type="paragraph" svg:x="1cm" svg:y="1cm" svg:width="3cm" svg:height="2cm"><draw:text-box><text:p>box</text:p></draw:text-box></draw:frame>';
/**
 * Measured in inches where the frame uses centimetres, so that both units are read within one odp
 * file.
 */
const ellipse =
  '<draw:ellipse svg:x="1in" svg:y="1in" svg:width="2in" svg:height="1in"><text:p>hello</text:p></draw:ellipse>';
/**
 * Each row comes to three columns: in the first, the cell that spans two, the covered place
 * beneath it and the formula. Repetition makes the rest, 1 + 3 = 4 rows from two elements. The
 * cell with the formula brings no value along, so a result can only come from calculating it.
 */
const table =
  '<table:table table:name="A"><table:table-column table:number-columns-repeated="3"/><table:table-row><table:table-cell office:value-type="float" office:value="7" table:number-columns-spanned="2" table:number-rows-spanned="2"><text:p>7</text:p></table:table-cell><table:covered-table-cell/><table:table-cell table:formula="of:=SUM([.A1:.A2])"/></table:table-row><table:table-row table:number-rows-repeated="3"><table:table-cell table:number-columns-repeated="3"/></table:table-row></table:table>';

/**
 * Writes UTF-8, so the Cyrillic and Chinese letters of the txt sample take more than one byte each
 * and damage can cut through the middle of one.
 */
const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);
/**
 * The same range serves as categories and as values. The stored points have gaps: three values are
 * announced but only 0 and 2 are there, and two categories with only the first. The two axes name
 * each other by the ids 1 and 2, which the line chart repeats. The relation "data" is looked up
 * beside the chart; the docx sample supplies it in chart1.xml.rels, pointing to the embedded
 * workbook.
 */
const graph = (values: string): Uint8Array =>
  bytesOf(
    `<c:chartSpace xmlns:c="${namespaces['c']}" xmlns:a="${namespaces['a']}" xmlns:r="${namespaces['r']}"><c:chart><c:title><c:overlay val="0"/></c:title><c:plotArea><c:lineChart><c:grouping val="stacked"/><c:ser><c:idx val="0"/><c:order val="0"/><c:cat><c:strRef><c:f>${values}</c:f><c:strCache><c:ptCount val="2"/><c:pt idx="0"><c:v>a</c:v></c:pt></c:strCache></c:strRef></c:cat><c:val><c:numRef><c:f>${values}</c:f><c:numCache><c:formatCode>0.0</c:formatCode><c:ptCount val="3"/><c:pt idx="0"><c:v>1</c:v></c:pt><c:pt idx="2"><c:v>7</c:v></c:pt></c:numCache></c:numRef></c:val></c:ser><c:axId val="1"/><c:axId val="2"/></c:lineChart><c:catAx><c:axId val="1"/><c:scaling><c:orientation val="minMax"/></c:scaling><c:axPos val="b"/><c:crossAx val="2"/></c:catAx><c:valAx><c:axId val="2"/><c:scaling><c:logBase val="10"/><c:max val="100"/><c:min val="1"/></c:scaling><c:axPos val="l"/><c:numFmt formatCode="0%" sourceLinked="0"/><c:crossAx val="1"/><c:majorUnit val="10"/></c:valAx></c:plotArea><c:legend><c:legendPos val="r"/></c:legend></c:chart><c:externalData r:id="data"><c:autoUpdate val="0"/></c:externalData></c:chartSpace>`,
  );

/** Cells with formulas that fill others and make functions, and with rules for their looks. */
const formulas = makeXlsx({
  sheet: `<sheetData><row r="1"><c r="A1"><v>3</v></c><c r="B1" cm="1"><f t="array" ref="B1:B3">_xlfn.SEQUENCE(A1)</f><v>1</v></c><c r="C1"><f>Twice(A1)</f></c><c r="D1"><f>SUM(_xlfn.ANCHORARRAY(B1))</f></c></row>
  <row r="2"><c r="A2"><v>5</v></c><c r="B2"><v>2</v></c><c r="C2"><f>_xlfn.REDUCE(0,B1:B3,_xlfn.LAMBDA(_xlpm.a,_xlpm.b,_xlpm.a+_xlpm.b))</f></c><c r="D2"><f>REPT("ab",A2)&amp;TEXT(A1,"0.00")</f></c></row>
  <row r="3"><c r="B3"><v>3</v></c><c r="C3"><f>VLOOKUP(2,B1:C3,1,FALSE)+WORKDAY(45000,A1)</f></c><c r="D3"><f>COMBIN(A2,A1)+OFFSET(A1,1,0)</f></c></row></sheetData>
  <conditionalFormatting sqref="A1:D3"><cfRule type="expression" dxfId="0" priority="1"><formula>MOD(A1,2)=1</formula></cfRule><cfRule type="colorScale" priority="2"><colorScale><cfvo type="min"/><cfvo type="percentile" val="50"/><color rgb="FFFF0000"/><color rgb="FF00FF00"/></colorScale></cfRule><cfRule type="dataBar" priority="3"><dataBar><cfvo type="num" val="1"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar></cfRule></conditionalFormatting>
  <drawing r:id="drawing"/><tableParts count="1"><tablePart r:id="table"/></tableParts>`,
  styles: '<dxfs><dxf/></dxfs>',
  workbook:
    '<definedNames><definedName name="Twice">_xlfn.LAMBDA(_xlpm.x,IF(_xlpm.x&gt;9,1,2*Twice(_xlpm.x+1)))</definedName></definedNames>',
  sheetLinks: [
    ['drawing', 'drawing', '../drawings/drawing1.xml'],
    ['table', 'table', '../tables/table1.xml'],
  ],
  parts: {
    'xl/tables/table1.xml':
      '<table id="1" name="T" displayName="T" ref="F1:G3"><autoFilter ref="F1:G3"><filterColumn colId="0"><top10 val="1"/></filterColumn></autoFilter><tableColumns count="2"><tableColumn id="1" name="a"/><tableColumn id="2" name="b"><calculatedColumnFormula>T[[#This Row],[a]]*2</calculatedColumnFormula></tableColumn></tableColumns></table>',
    'xl/drawings/drawing1.xml':
      '<xdr:wsDr><xdr:twoCellAnchor><xdr:from><xdr:col>1</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>4</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from><xdr:to><xdr:col>5</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>9</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:to><xdr:graphicFrame><xdr:nvGraphicFramePr><xdr:cNvPr id="2" name="c"/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="chart"/></a:graphicData></a:graphic></xdr:graphicFrame><xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>',
  },
  links: { 'xl/drawings/drawing1.xml': [['chart', 'chart', '../charts/chart1.xml']] },
  files: { 'xl/charts/chart1.xml': graph('Data!$B$1:$B$3') },
});

/**
 * A field is a row of runs in fixed order: begin, code, separate, the result last shown, end. Both
 * texts go into the XML as they are, so the caller has to escape them, as the contents field does
 * with &quot; around 1-3.
 */
const field = (code: string, result: string): string =>
  `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> ${code} </w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r><w:r><w:t>${result}</w:t></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;
/** Texts that refer to others: contents, bookmarks and notes, with an equation and a chart that has its data along. */
const references = (): Uint8Array =>
  makeDocx({
    body: `<w:p>${field('TOC \\o &quot;1-3&quot; \\h \\z', 'Contents')}</w:p><w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr><w:bookmarkStart w:id="1" w:name="here"/><w:r><w:t>Heading</w:t></w:r><w:bookmarkEnd w:id="1"/></w:p>
    <w:p>${field('REF here \\h', 'Heading')}${field('PAGEREF here', '1')}${field('SEQ Figure', '1')}${field('= 2*3 \\# &quot;0.0&quot;', '6.0')}<w:r><w:footnoteReference w:id="2"/></w:r><w:r><w:endnoteReference w:id="3"/></w:r></w:p>
    <w:p><m:oMathPara><m:oMath><m:f><m:num><m:r><m:t>a</m:t></m:r></m:num><m:den><m:rad><m:deg/><m:e><m:r><m:t>b</m:t></m:r></m:e></m:rad></m:den></m:f></m:oMath></m:oMathPara></w:p>
    <w:p><w:r><w:drawing><wp:inline><wp:extent cx="3000000" cy="2000000"/><wp:docPr id="1" name="c"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="c"/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`,
    parts: {
      footnotes: '<w:footnote w:id="2"><w:p><w:r><w:footnoteRef/></w:r><w:r><w:t>note</w:t></w:r></w:p></w:footnote>',
      endnotes: '<w:endnote w:id="3"><w:p><w:r><w:endnoteRef/></w:r><w:r><w:t>end</w:t></w:r></w:p></w:endnote>',
    },
    links: { c: ['chart', 'charts/chart1.xml'] },
    files: {
      'word/charts/chart1.xml': graph('Data!$A$1:$A$3'),
      'word/charts/_rels/chart1.xml.rels': bytesOf(
        '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="data" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/package" Target="../embeddings/data.xlsx"/></Relationships>',
      ),
      'word/embeddings/data.xlsx': formulas,
    },
  });

/**
 * A tracked insertion needs the outer element, while an annotation holds creator and date
 * directly. The second odt sample therefore strips the wrapper with a pattern whose .? takes the
 * slash of the closing tag.
 */
const author =
  '<office:change-info><dc:creator>Ann</dc:creator><dc:date>2026-01-02T00:00:00</dc:date></office:change-info>';
/**
 * The text is not escaped here, hence &amp; in "Tea &amp; milk".
 */
const data = (type: string, text: string): string => `<Data ss:Type="${type}">${text}</Data>`;
/**
 * References are in R1C1 form and count from the cell they stand in. The first row has index 2, so
 * the formula stands in row 3, column 3, where R[-1]C[-2] is A2, next to the fixed R1C1, which is
 * A1. The array formula in D3 fills RC:R[1]C, that is D3:D4, from E3:E4. Elements may go without
 * the prefix because the default namespace is the same as ss, but attributes need it, since a
 * default namespace does not reach them.
 */
const xmlBook = `<?xml version="1.0"?><Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet" xmlns:x="urn:schemas-microsoft-com:office:excel" xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">
  <Styles><Style ss:ID="Default"/><Style ss:ID="s"><Font ss:Bold="1"/><NumberFormat ss:Format="Short Date"/></Style></Styles><Names><NamedRange ss:Name="All" ss:RefersTo="=A!R1C1:R2C2"/></Names>
  <Worksheet ss:Name="A"><Table><Column ss:Index="2" ss:Width="105"/><Row ss:Index="2"><Cell ss:StyleID="s">${data('DateTime', '2026-01-02T00:00:00.000')}</Cell><Cell ss:MergeAcross="1" ss:HRef="#A!A1">${data('String', 'Tea &amp; milk')}<Comment ss:Author="A"><ss:Data>why</ss:Data></Comment></Cell></Row>
  <Row><Cell ss:Index="3" ss:Formula="=SUM(R1C1,R[-1]C[-2])">${data('Number', '3')}</Cell><Cell ss:ArrayRange="RC:R[1]C" ss:Formula="=RC[1]:R[1]C[1]">${data('Boolean', '1')}</Cell></Row></Table>
  <ConditionalFormatting xmlns="urn:schemas-microsoft-com:office:excel"><Range>R2C3:R5C3</Range><Condition><Qualifier>Less</Qualifier><Value1>RC[-1]</Value1><Format Style="color:red"/></Condition></ConditionalFormatting></Worksheet></Workbook>`;
/**
 * The same bytes are used as html and as htm, and so reach the text editor and the workbook. Many
 * li, tr, th and td elements are left open, which HTML allows, so the parser has to close them
 * itself. Each table row still fills three columns: 2 + 1 in the first, then three cells, then two
 * beside "Tea", which spans both rows. The cell that shows 3,25 also carries 3.25 in x:num, a
 * value that does not depend on how decimals are written.
 */
const page = `<html><head><title>Sales</title><style>td { color: red } .b { font-weight: bold }</style></head><body><h1>Sales</h1><p class="b">a <i>b</i><br>c &amp; d</p>
  <ul><li>one<ol><li>two</ol></ul><table border=1><tr><th colspan=2>Name<th>Sum<tr><td rowspan=2>Tea<td>1.234,50<td style="mso-number-format:'0.00'" x:num="3.25">3,25<tr><td><a href="https://a.example/">here</a><td>end</table></body></html>`;

/** Small files of every format, which say a little of everything. */
export const samples = (): Sample[] => [
  { kind: 'docx', bytes: documentFile() },
  { kind: 'xlsx', bytes: workbookFile() },
  { kind: 'pptx', bytes: presentationFile() },
  { kind: 'docx', bytes: references() },
  { kind: 'xlsx', bytes: formulas },
  { kind: 'csv', bytes: bytesOf('name;amount;day\n"a;b""c";1,5;2024-05-06\n"two\nlines";50%;12:30\n=1+1;-3;;;\n') },
  { kind: 'txt', bytes: bytesOf('One line\tand a tab\r\n\r\nжу 漢\f\n') },
  { kind: 'rtf', bytes: bytesOf(rtf) },
  { kind: 'rtf', bytes: bytesOf(mail) },
  { kind: 'doc', bytes: doc },
  { kind: 'xls', bytes: xls },
  { kind: 'ppt', bytes: makePpt() },
  {
    kind: 'odt',
    bytes: odf(
      `<office:text><text:h text:outline-level="1">Title</text:h><text:p>a <text:span text:style-name="T">bold</text:span>${frame}<text:note text:note-class="footnote"><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p><text:list text:style-name="L"><text:list-item><text:p>item</text:p></text:list-item></text:list>${table}</office:text>`,
    ),
  },
  {
    kind: 'odt',
    bytes: odf(
      `<office:text><text:tracked-changes><text:changed-region text:id="i"><text:insertion>${author}</text:insertion></text:changed-region></text:tracked-changes><text:p>a<office:annotation office:name="c">${author.replace(/<.?office:change-info>/g, '')}<text:list><text:list-item><text:p>why</text:p></text:list-item></text:list></office:annotation>b<office:annotation-end office:name="c"/><text:change-start text:change-id="i"/>new<text:change-end text:change-id="i"/></text:p></office:text>`,
    ),
  },
  { kind: 'xml', bytes: bytesOf(xmlBook) },
  { kind: 'html', bytes: bytesOf(page) },
  { kind: 'htm', bytes: bytesOf(page) },
  { kind: 'ods', bytes: odf(`<office:spreadsheet>${table}</office:spreadsheet>`) },
  {
    kind: 'odp',
    bytes: odf(`<office:presentation><draw:page draw:name="P">${ellipse}${frame}</draw:page></office:presentation>`),
  },
];
