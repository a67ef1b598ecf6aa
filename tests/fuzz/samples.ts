import { makeDoc, set, u16, u32 } from '#converter/doc/testing/makeDoc.ts';
import { makeOdf, odfPart } from '#converter/odf/testing/makeOdf.ts';
import { makePpt } from '#converter/ppt/testing/makePpt.ts';
import { double, long, makeXls, record, short } from '#converter/xls/testing/makeXls.ts';
import { documentFile, presentationFile, workbookFile } from '../lossless/fixtures.ts';

/** A file to be damaged. */
export interface Sample {
  /** The ending of its name. */
  readonly kind: string;
  readonly bytes: Uint8Array;
}

const rtf = String.raw`{\rtf1\ansi\deff0{\fonttbl{\f0 Arial;}{\f1\fcharset2 Symbol;}}{\colortbl;\red255\green0\blue0;}
{\stylesheet{\s0 Normal;}{\s1\b Heading;}}
{\*\listtable{\list{\listlevel\levelnfc0\levelstartat1{\leveltext\'02\'00.;}{\levelnumbers\'01;}\li720}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}}
{\header\pard top\par}\sectd\cols2\pard\s1\qc Title\par\pard\ls1\li720 item {\b bold} \u8364?{\footnote\pard note}\par
\trowd\trgaph70\cellx2000\cellx4000\pard\intbl a\cell b\cell\row\pard{\field{\*\fldinst HYPERLINK "http://a.example/"}{\fldrslt here}}\par
{\pict\pngblip\picwgoal300\pichgoal300 89504e470d0a1a0a}\sect last\par}`;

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

const sum = [0x44, ...short(0, 0xc000), 0x44, ...short(0, 0xc001), 0x03];
const xls = makeXls([
  ...record(0x203, ...short(0, 0, 0), ...double(1.5)),
  ...record(0xbd, ...short(0, 1), ...short(0), ...long((7 << 2) | 2), ...short(0), ...long((8 << 2) | 2), ...short(2)),
  ...record(0xfd, ...short(1, 0, 0), ...long(0)),
  ...record(0x06, ...short(2, 0, 0), ...double(8.5), ...short(0), ...long(0), ...short(sum.length), ...sum),
  ...record(0xe5, ...short(1, 4, 5, 0, 1)),
]);

const styles = `<office:automatic-styles><style:style style:name="T" style:family="text"><style:text-properties fo:font-weight="bold" fo:font-size="20pt"/></style:style><text:list-style style:name="L"><text:list-level-style-number text:level="1" style:num-format="1"/></text:list-style></office:automatic-styles>`;
const odf = (body: string): Uint8Array =>
  makeOdf({ 'content.xml': odfPart(`${styles}<office:body>${body}</office:body>`) });
const frame =
  '<draw:frame text:anchor-type="paragraph" svg:x="1cm" svg:y="1cm" svg:width="3cm" svg:height="2cm"><draw:text-box><text:p>box</text:p></draw:text-box></draw:frame>';
const ellipse =
  '<draw:ellipse svg:x="1in" svg:y="1in" svg:width="2in" svg:height="1in"><text:p>hello</text:p></draw:ellipse>';
const table =
  '<table:table table:name="A"><table:table-column table:number-columns-repeated="3"/><table:table-row><table:table-cell office:value-type="float" office:value="7" table:number-columns-spanned="2" table:number-rows-spanned="2"><text:p>7</text:p></table:table-cell><table:covered-table-cell/><table:table-cell table:formula="of:=SUM([.A1:.A2])"/></table:table-row><table:table-row table:number-rows-repeated="3"><table:table-cell table:number-columns-repeated="3"/></table:table-row></table:table>';

/** Small files of every format, which say a little of everything. */
export const samples = (): Sample[] => [
  { kind: 'docx', bytes: documentFile() },
  { kind: 'xlsx', bytes: workbookFile() },
  { kind: 'pptx', bytes: presentationFile() },
  { kind: 'rtf', bytes: new TextEncoder().encode(rtf) },
  { kind: 'doc', bytes: doc },
  { kind: 'xls', bytes: xls },
  { kind: 'ppt', bytes: makePpt() },
  {
    kind: 'odt',
    bytes: odf(
      `<office:text><text:h text:outline-level="1">Title</text:h><text:p>a <text:span text:style-name="T">bold</text:span>${frame}<text:note text:note-class="footnote"><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p><text:list text:style-name="L"><text:list-item><text:p>item</text:p></text:list-item></text:list>${table}</office:text>`,
    ),
  },
  { kind: 'ods', bytes: odf(`<office:spreadsheet>${table}</office:spreadsheet>`) },
  {
    kind: 'odp',
    bytes: odf(`<office:presentation><draw:page draw:name="P">${ellipse}${frame}</draw:page></office:presentation>`),
  },
];
