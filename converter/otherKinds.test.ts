/*
 * Feeds small inputs, built by hand, to the converters for old or foreign document formats and
 * checks one telling detail of what comes out. The helpers wrap a snippet in the least that makes
 * a document, a drawing or a record of it, run one converter or one inner function, and give the
 * result back as text. The table further down pairs such a call with a pattern, and a single test
 * body runs the call and matches. The rows share only constants and hand no results to each other,
 * so their order does not matter.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { docxToBinary } from './docx/index.ts';
import { usualShape } from './docx/strictShapes.ts';
import { makeDocx } from './docx/testing/makeDocx.ts';
import { vmlToDrawings } from './docx/vml.ts';
import { Option } from './escher/codes.ts';
import { fillOf } from './escher/fills.ts';
import { OfficeRecord } from './escher/OfficeRecord.ts';
import { PictureStore } from './escher/PictureStore.ts';
import { ShapeOptions } from './escher/ShapeOptions.ts';
import { adjustsOf } from './escher/shapeTypes.ts';
import { odpToPackage, odsToPackage, odtToPackage } from './odf/index.ts';
import { makeOdf, odfPart } from './odf/testing/makeOdf.ts';
import { drawBitmap } from './pictures/metafile/bitmaps.ts';
import type { GdiContext } from './pictures/metafile/GdiContext.ts';
import { symbolToUnicode } from './pictures/metafile/symbolFont.ts';
import { readWmfHeader } from './pictures/metafile/wmf.ts';
import type { Pixels } from './pictures/Pixels.ts';
import { TextWriter } from './ppt/TextWriter.ts';
import { TextStyles } from './ppt/textStyles.ts';
import { rtfToPackage } from './rtf/index.ts';
import { elementToText, xml } from './xml/XmlElement.ts';
import { readXml } from './xml/XmlTreeReader.ts';

// What files of other kinds and ages say, in small: each row was once lost or shown wrongly.

const nothing = (): undefined => undefined;
/**
 * Unpacks a finished package and reads one part as UTF-8 text. The exclamation marks only quiet
 * the type checker: if the package does not open, the call of getFile throws and the row that
 * asked for it fails.
 */
const partOf = (file: Uint8Array, name: string): string =>
  new TextDecoder().decode(ZipArchive.open(file)!.getFile(name)!);
/**
 * The text is glued straight to the control word \rtf1, so it has to begin with a backslash or a
 * brace; a leading digit would be read as more of the version number. Callers use String.raw to
 * keep their backslashes, and plain ASCII, since the encoder would turn other letters into several
 * UTF-8 bytes. One row gives 4294964056 as an adjustment and expects -3240, which is that number
 * less 2^32: a signed value that was written unsigned.
 */
const rtf = (text: string, part = 'document'): string =>
  partOf(rtfToPackage(new TextEncoder().encode(String.raw`{\rtf1${text}}`), nothing), `word/${part}.xml`);

const names = 'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"';
/**
 * Joins the drawings without a break, so a pattern can reach from one into the next. Lengths come
 * out in units of 12700 to the point. The polyline 1,2 to 3,2 to 2,6 shows it: its least x and y,
 * 1pt and 2pt, become the offsets 12700 and 25400, its size of 2pt by 4pt becomes 25400 by 50800,
 * and its last point, counted from that corner, is 12700, 50800.
 */
const vml = (shape: string): string =>
  vmlToDrawings(readXml(`<pict ${names}>${shape}</pict>`)!)
    .map(elementToText)
    .join('');

/**
 * The kind names the element around the body (text, presentation or spreadsheet) and has to suit
 * the converter that the caller picks. The picture is just the first four bytes of the PNG
 * signature: enough to tell its type, but with no image to decode.
 */
const odf = (kind: string, body: string, styles = ''): Uint8Array =>
  makeOdf({
    'content.xml': odfPart(
      `<office:automatic-styles>${styles}</office:automatic-styles><office:body><office:${kind}>${body}</office:${kind}></office:body>`,
    ),
    'a.png': Uint8Array.of(0x89, 0x50, 0x4e, 0x47),
  });
/**
 * The name G ties this style to the frames that ask for it with draw:style-name="G". Change it in
 * one place only and the frames lose their properties.
 */
const graphicStyle = (properties: string): string =>
  `<style:style style:name="G" style:family="graphic"><style:graphic-properties ${properties}/></style:style>`;
/**
 * Size is fixed at 20pt by 10pt, and one row counts on the height. There svg:y is -2pt from the
 * baseline, so the top edge lies 2pt above it and the bottom edge 10 - 2 = 8pt below. Word's
 * w:position counts half points, hence the expected -16.
 */
const picture = (attributes: string): string =>
  `<draw:frame draw:style-name="G" ${attributes} svg:width="20pt" svg:height="10pt"><draw:image xlink:href="a.png"/></draw:frame>`;

/**
 * Builds one row of the chart's own table, with the name in column A and the values from column B
 * on. The ranges in chartFile rely on this: with a heading row first, B1 holds the series name, A2
 * to A3 the categories and B2 to B3 the values.
 */
const row = (name: string, ...values: readonly (string | number)[]): string => {
  // Each value stands both as an attribute and as text. For the heading East, which is no number,
  // chartFile cuts the attribute out again by its exact spelling, leading space included; if this
  // markup is changed, that replacement silently finds nothing.
  const cells = values.map(
    (one) => `<table:table-cell office:value="${one}"><text:p>${one}</text:p></table:table-cell>`,
  );
  return `<table:table-row><table:table-cell><text:p>${name}</text:p></table:table-cell>${cells.join('')}</table:table-row>`;
};
/** @param points what the series says of its values, and how these look */
const chartFile = (points = '', styles = ''): Uint8Array =>
  makeOdf({
    'content.xml': odfPart(
      '<office:body><office:presentation><draw:page><draw:frame svg:width="9cm" svg:height="5cm"><draw:object xlink:href="./Object 1"/></draw:frame></draw:page></office:presentation></office:body>',
    ),
    'Object 1/content.xml': odfPart(
      `<office:automatic-styles><style:style style:name="p" style:family="chart"><style:chart-properties chart:vertical="true" chart:stacked="true"/></style:style>${styles}</office:automatic-styles><office:body><office:chart><chart:chart chart:class="chart:bar"><chart:plot-area chart:style-name="p"><chart:axis chart:dimension="x"><chart:categories table:cell-range-address="local-table.$A$2:.$A$3"/></chart:axis><chart:series chart:values-cell-range-address="local-table.$B$2:.$B$3" chart:label-cell-address="local-table.$B$1">${points}</chart:series></chart:plot-area><table:table table:name="local-table">${row('', 'East').replace(' office:value="East"', '')}${row('Jan', 3)}${row('Feb', 4)}</table:table></chart:chart></office:chart></office:body>`,
    ),
  });

/**
 * Lays the numbers out as 16-bit words in the byte order of the machine, which must be
 * little-endian for the metafiles and bitmaps below to be read rightly. Values above 65535 would
 * wrap round, so longer fields are given as two words, the low one first. Metafile records store
 * their parameters backwards, height before width: 200, 300 in the first file is a box 300 wide
 * and 200 high, and 100, 200 in the second is 200 wide and 100 high.
 */
const words = (...values: readonly number[]): Uint8Array => new Uint8Array(Uint16Array.from(values).buffer);
/** A metafile that holds a bitmap of 300 × 200 and says nothing of its size. */
const bitmapAlone = words(1, 9, 0x300, 20, 0, 0, 11, 0, 0, 13, 0, 0x0b41, 0, 0, 1, 1, 0, 0, 200, 300, 0, 0, 3, 0, 0);
/** Its first window is a single unit; it draws in the second one. */
const twoWindows = words(
  ...[1, 9, 0x300, 0, 0, 0, 7, 0, 0],
  ...[5, 0, 0x20c, 1, 1, 5, 0, 0x20c, 100, 200, 7, 0, 0x41b, 9, 9, 0, 0, 5, 0, 0x20c, 7, 7, 3, 0, 0],
);
/**
 * Opens with the key of a placeable metafile, low word first. Its box runs from 0 to 1440 both
 * ways at 1440 units to the inch, so one inch square. A row stores it as a.png to show that the
 * bytes decide the type and not the name.
 */
const placeable = words(0xcdd7, 0x9ac6, 0, 0, 0, 1440, 1440, 1440, 0, 0, 0x5711, 1, 9, 0x300, 12, 0, 0, 0, 0, 3, 0, 0);

/**
 * Converts a document that holds one picture and gives back the paths that were written, in the
 * order of writing and with a space between them. The converted document itself is thrown away.
 */
function mediaOf(name: string, bytes: Uint8Array): string {
  const written: string[] = [];
  // Stands in for the media store. Saying that no file is there yet makes the converter write, and
  // a fixed answer for a drawn metafile keeps real drawing out of the test.
  const media = { has: () => false, write: (path: string) => void written.push(path), drawMetafile: () => '<svg/>' };
  // The id p in r:embed has to match the key in links below, or the picture is never found.
  const body = `<w:p><w:r><w:drawing><wp:inline><a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed="p"/></pic:blipFill></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`;
  docxToBinary(makeDocx({ body, files: { [`word/${name}`]: bytes }, links: { p: ['image', name] } }), media, nothing);
  return written.join(' ');
}

/** How much is seen of a black point and of a white one, drawn by a raster operation. */
function seenOf(operation: number): string {
  // A bitmap header of 40 bytes for 2 × 1 points at 24 bits, then the points. In bytes the last
  // four words are 00 00, 00 ff, ff ff, 00 00: three zeros for black, three times 255 for white,
  // and two bytes that pad the row from 6 to 8, a multiple of four.
  const points = words(40, 0, 2, 0, 1, 0, 1, 24, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff00, 0xffff, 0);
  // Stays empty if no pixels reach the surface or they carry no alphas, and then neither expected
  // pattern matches.
  let seen = '';
  // Catches the alphas instead of painting. Painting with OR (0xee0086) leaves the ground as it is
  // under black, so 0 255 is expected; painting with AND (0x8800c6) leaves it under white, so 255
  // 0.
  const surface = { pictureOfPixels: ({ alphas }: Pixels) => (seen = [...(alphas ?? [])].join(' ')), drawPicture() {} };
  // As large as the bitmap, so that each point keeps its own alpha and no scaling blends the two.
  const box = { x: 0, y: 0, w: 2, h: 1 };
  // The cast lets a context pass that has nothing but a surface; whatever else drawBitmap came to
  // read from it would be undefined here.
  drawBitmap({ surface } as unknown as GdiContext, box, operation, { bytes: points, headerAt: 0 });
  return seen;
}

/**
 * Packs a fill kind and an angle into a binary options record and returns the fill made from it as
 * XML.
 */
function gradient(degrees: number): string {
  // The angle is a fixed-point number with 16 bits after the point: 45 degrees are stored as
  // 2949120. The output counts in 60000ths of a degree, so the row expects 2700000.
  const entries = [
    [Option.fillKind, 7],
    [Option.fillAngle, degrees * 65_536],
  ] as const;
  // Six bytes for an entry: two for the id and four for the value, both little-endian whatever the
  // machine.
  const data = new DataView(new ArrayBuffer(entries.length * 6));
  entries.forEach(([id, value], index) => {
    data.setUint16(index * 6, id, true);
    data.setUint32(index * 6 + 2, value, true);
  });
  // The record header carries the number of entries, so it is taken from the list and not written
  // as a number that could fall behind.
  const options = new ShapeOptions([new OfficeRecord(0xf00b, 3, entries.length, new Uint8Array(data.buffer))]);
  // The least that a fill may ask of its surroundings: no stored pictures, one fixed answer for
  // scheme colours, and no way to add a picture.
  const host = { pictures: new PictureStore(undefined), schemeColor: () => xml('a:schemeClr'), addPicture: nothing };
  return elementToText(fillOf(options, host)!);
}

/**
 * Writes a paragraph for which neither the styles nor the text say that it is numbered. Only the
 * numbering entry is there, and it must be enough to give an automatic number.
 */
function numbered(): string {
  // Empty lists rather than missing ones, so that the writer can walk through them and find
  // nothing.
  const nothingSaid = { paragraphs: [], characters: [], languages: [], ruler: [], links: [] };
  const block = { kind: 1, text: 'a', fields: new Map(), ...nothingSaid };
  const writer = new TextWriter(new TextStyles([]), [], nothing, nothing);
  return writer
    .paragraphs({ ...block, numberings: [{ scheme: 3, start: 1 }] })
    .map(elementToText)
    .join('');
}

// Each row holds a function and not its result, so an input that makes a converter throw fails its
// own row and not the whole table. Many expected numbers can be worked out: a shadow 3pt right and
// 4pt down lies 5pt away, 63500, at 53.13 degrees, 3187806 in 60000ths; z-index -7 and -5 become
// 503316480 less 7 and less 5, which keeps their order; a gain of 19661f is 19661 / 65536 = 0.3,
// so the contrast is 70% lower.
test.each<[what: string, shown: () => string, expected: RegExp]>([
  [
    'rich text: a header leaves the columns alone',
    () => rtf(String.raw`\sectd\cols2{\header\sectd top\par}a\par`),
    /<w:cols w:num="2"/,
  ],
  [
    'rich text: list 0 is a list',
    () => rtf(String.raw`{\*\listoverridetable{\listoverride\listid7\ls0}}\ls0 a\par`),
    /<w:numId w:val="1"\/>/,
  ],
  [
    'rich text: a heading without a number has no room for one',
    () =>
      rtf(
        String.raw`{\*\listtable{\list{\listlevel\levelnfc255\levelfollow2{\leveltext\'00;}}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}}\ls1 a\par`,
        'numbering',
      ),
    /<w:numFmt w:val="none"\/><w:suff w:val="nothing"\/>/,
  ],
  [
    'old drawings: a faint watermark',
    () => vml('<v:shape fillcolor="black"><v:fill opacity=".5"/><v:textpath string="A"/></v:shape>'),
    /<w:color w:val="808080"\/>/,
  ],
  [
    'old drawings: letters in an arch and in two lines, as large as their shape',
    () => vml('<v:shape type="#_x0000_t144"><v:textpath style="font-weight:bold" string="A&#xA;B"/></v:shape>'),
    /<w:b\/>.*>A<.*<w:p>.*>B<.*<wps:bodyPr wrap="none".*<a:prstTxWarp prst="textArchUp"/,
  ],
  [
    'old drawings: the tip of a speech bubble',
    () => vml('<v:shape type="#_x0000_t63" style="width:9pt;height:9pt" adj=",21600"/>'),
    /prst="wedgeEllipseCallout"><a:avLst><a:gd name="adj1" fmla="val -43750"\/><a:gd name="adj2" fmla="val 50000"/,
  ],
  [
    'old drawings: a curve drawn by hand',
    () => vml('<v:shape coordorigin="10,0" coordsize="100,50" path="m10,l60,50r,-10c60,,70,5,110,9xe"/>'),
    /w="100" h="50"><a:moveTo><a:pt x="0" y="0".*<a:pt x="50" y="50".*<a:pt x="50" y="40".*<a:cubicBezTo><a:pt x="50" y="0".*<a:pt x="100" y="9".*<a:close/,
  ],
  [
    'old drawings: a line from point to point',
    () => vml('<v:polyline style="position:absolute" points="1pt,2pt,3pt,2pt 2pt,6pt"/>'),
    /<wp:posOffset>12700<.*<wp:posOffset>25400<.*<wp:extent cx="25400" cy="50800".*<a:moveTo><a:pt x="0" y="0".*<a:pt x="12700" y="50800"/,
  ],
  [
    'old drawings: a line through very many points',
    () => vml(`<v:polyline points="${'1pt,2pt 3pt,4pt '.repeat(20_000)}"/>`),
    /<wp:extent cx="25400" cy="25400"/,
  ],
  [
    'old drawings: numbers that no program can read back',
    () => vml(`<v:shape coordsize="-5,9" path="m0,0l${'9'.repeat(400)},2xe"/>`),
    /w="0" h="9">.*<a:pt x="2147483647" y="2"/,
  ],
  [
    'old drawings: round corners',
    () => vml('<v:roundrect arcsize="32768f"/>'),
    /prst="roundRect"><a:avLst><a:gd name="adj" fmla="val 50000"/,
  ],
  [
    'old drawings: a dashed double line to cut along',
    () => vml('<v:rect><v:stroke dashstyle="longDash" linestyle="thinThin"/></v:rect>'),
    /<a:ln [^>]*cmpd="dbl".*<a:prstDash val="lgDash"/,
  ],
  [
    'old drawings: a place counted from a letter',
    () => vml('<v:rect style="position:absolute;margin-left:1pt;mso-position-horizontal-relative:char"/>'),
    /<wp:positionH relativeFrom="character"><wp:posOffset>12700</,
  ],
  [
    'old drawings: a place in the line, like that of a letter',
    () =>
      vml(
        '<v:rect style="position:absolute;mso-position-horizontal-relative:char;mso-position-vertical-relative:line"/>',
      ),
    /<wp:inline /,
  ],
  [
    'rich text: the tip, the dashes and the arrow of a shape',
    () =>
      rtf(
        String.raw`{\shp{\*\shpinst\shpright200\shpbottom200{\sp{\sn shapeType}{\sv 61}}{\sp{\sn adjustValue}{\sv 4294964056}}{\sp{\sn adjust2Value}{\sv 21600}}{\sp{\sn lineDashing}{\sv 6}}{\sp{\sn lineEndArrowhead}{\sv 1}}}}a\par`,
      ),
    /adj="-3240,21600,.*dashstyle="dash" endarrow="block"/,
  ],
  [
    'old drawings: a rule as wide as the text',
    () => vml('<v:rect style="width:0;height:1.5pt" o:hr="t"/>'),
    /<wp14:sizeRelH relativeFrom="margin"><wp14:pctWidth>100000</,
  ],
  [
    'old drawings: a shadow',
    () => vml('<v:rect style="width:9pt;height:9pt"><v:shadow on="t" color="red" offset="3pt,4pt"/></v:rect>'),
    /<a:outerShdw dist="63500" dir="3187806" [^>]*><a:srgbClr val="FF0000"/,
  ],
  ['old drawings: a link', () => vml('<v:rect href="https://a/"/>'), /<a:hlinkClick id="https:\/\/a\/"/],
  [
    'old drawings: a gradient',
    () => vml('<v:rect fillcolor="red"><v:fill type="gradient" color2="blue" angle="90" focus="100%"/></v:rect>'),
    /pos="0"><a:srgbClr val="FF0000".*pos="100000"><a:srgbClr val="0000FF".*ang="0"/,
  ],
  [
    'old drawings: a gradient from its last colour at the left to the first',
    () => vml('<v:rect fillcolor="red"><v:fill type="gradient" color2="blue" angle="-90"/></v:rect>'),
    /pos="0"><a:srgbClr val="FF0000".*pos="100000"><a:srgbClr val="0000FF".*ang="10800000"/,
  ],
  ...['angle="135" focus="50%"', 'angle="-45" focus="-50%"'].map((run): [string, () => string, RegExp] => [
    `old drawings: a gradient that turns back, ${run}`,
    () => vml(`<v:rect fillcolor="red"><v:fill type="gradient" color2="fill darken(51)" ${run}/></v:rect>`),
    /pos="0"><a:srgbClr val="FF0000".*pos="50000"><a:srgbClr val="330000".*ang="(18900|8100)000"/,
  ]),
  [
    'old drawings: a gradient out of nothing',
    () => vml('<v:rect fillcolor="red"><v:fill type="gradient" opacity="0" color2="blue"/></v:rect>'),
    /<a:srgbClr val="0000FF"\/>.*<a:srgbClr val="FF0000"><a:alpha val="0"/,
  ],
  [
    'old drawings: the order behind the text',
    () => ['-7', '-5'].map((order) => vml(`<v:rect style="position:absolute;z-index:${order}"/>`)).join(''),
    /relativeHeight="503316473" behindDoc="1".*relativeHeight="503316475" behindDoc="1"/,
  ],
  [
    'old drawings: a canvas is not seen',
    () => vml('<v:group><v:shape type="#_x0000_t75"/></v:group>'),
    /<\/a:prstGeom><a:noFill\/><a:ln><a:noFill\/>/,
  ],
  ['old drawings: no fill by name', () => vml('<v:rect fillcolor="none"/>'), /<\/a:prstGeom><a:noFill\/>/],
  [
    'old drawings: letters with colours that run into each other, and a line around them',
    () =>
      vml('<v:shape type="#_x0000_t136" strokecolor="red"><v:fill type="gradient"/><v:textpath string="a"/></v:shape>'),
    /<w14:textOutline w14:w="9525"><w14:solidFill><w14:srgbClr w14:val="FF0000".*<w14:textFill><w14:gradFill /,
  ],
  [
    'old drawings: a picture as paint',
    () => vml('<v:rect><v:fill type="tile" r:id="rId7"/></v:rect>'),
    /<a:blipFill [^>]*><a:blip r:embed="rId7"\/><a:tile /,
  ],
  [
    'old drawings: a picture that is pale behind the text',
    () => vml('<v:shape><v:imagedata r:id="rId7" gain="19661f" blacklevel="22938f"/></v:shape>'),
    /<a:blip r:embed="rId7"><a:lum bright="70001" contrast="-70000"\/>/,
  ],
  [
    'the strict edition: shapes and groups',
    () => elementToText(usualShape(xml('wp:wgp', {}, xml('wp:grpSpPr'), xml('wp:wsp', {}, xml('wp:cNvPr'))))),
    /<wpg:wgp><wpg:grpSpPr\/><wps:wsp><wps:cNvPr\/>/,
  ],
  ['pictures: a metafile by another name', () => mediaOf('a.png', placeable), /^a\.wmf a\.svg$/],
  [
    'pictures: a bitmap by the name of a metafile',
    () => mediaOf('a.wmf', Uint8Array.of(0x89, 0x50, 0x4e, 0x47)),
    /^a\.png$/,
  ],
  ['pictures: a metafile of one bitmap', () => JSON.stringify(readWmfHeader(bitmapAlone).box), /"w":300,"h":200/],
  [
    'pictures: a metafile that draws in its second window',
    () => JSON.stringify(readWmfHeader(twoWindows).box),
    /"w":200,"h":100/,
  ],
  ['pictures: a mask leaves what it does not cover', () => seenOf(0xee0086), /^0 255$/],
  ['pictures: nor does what is put through the mask', () => seenOf(0x8800c6), /^255 0$/],
  ['pictures: signs of old formulas', () => symbolToUnicode('MT Extra', '\uf04c'), /^⋯$/],
  ['old slides: gradients that run down to the right', () => gradient(45), /<a:lin ang="2700000"/],
  ['old slides: the first numbering is meant without a word', numbered, /<a:buAutoNum /],
  [
    'old drawings: the usual sides of a wide trapezoid',
    () => JSON.stringify(adjustsOf(8, [], 200, 100)),
    /^\[\["adj",50000\]\]$/,
  ],
  [
    'old slides: arrows with a box',
    () => JSON.stringify(adjustsOf(78, [10_800], 200, 100)),
    /^\[\["adj1",25000\],\["adj2",25000\],\["adj3",33333\],\["adj4",50000\]\]$/,
  ],
  [
    'open documents: text frames wrap their lines',
    () =>
      partOf(
        odpToPackage(
          odf(
            'presentation',
            '<draw:page><draw:frame draw:style-name="G" svg:width="9pt" svg:height="9pt"><draw:text-box><text:p>a</text:p></draw:text-box></draw:frame></draw:page>',
            graphicStyle('fo:wrap-option="no-wrap"'),
          ),
          nothing,
        ),
        'ppt/slides/slide1.xml',
      ),
    /<a:bodyPr [^>]*wrap="square"/,
  ],
  [
    'open documents: a picture that hangs from its line',
    () =>
      partOf(
        odtToPackage(
          odf(
            'text',
            `<text:p>a${picture('text:anchor-type="as-char" svg:y="-2pt"')}</text:p>`,
            graphicStyle('style:vertical-pos="from-top" style:vertical-rel="baseline"'),
          ),
          nothing,
        ),
        'word/document.xml',
      ),
    /<w:position w:val="-16"\/><\/w:rPr><w:drawing>/,
  ],
  [
    'open documents: a chart',
    () => partOf(odpToPackage(chartFile(), nothing), 'ppt/charts/chart1.xml'),
    /<c:barDir val="bar"\/><c:grouping val="stacked"\/>.*<c:tx><c:strRef><c:f>Sheet1!\$B\$1<\/c:f>.*<c:v>East<.*<c:cat>.*<c:v>Jan<.*<c:val><c:numRef><c:f>Sheet1!\$B\$2:\$B\$3<.*<c:pt idx="1"><c:v>4<.*<c:catAx>.*<c:valAx>/,
  ],
  [
    'open documents: the label of one value in a chart',
    () => {
      // Named d to sit beside the style p that chartFile already has for the plot area; only the
      // second data point refers to it.
      const look =
        '<style:style style:name="d" style:family="chart"><style:chart-properties chart:data-label-number="value"/></style:style>';
      const label = '<chart:data-label><text:p>Best</text:p></chart:data-label>';
      // Data points count from 0 in the order they stand, so the empty first one is needed to move
      // the label to index 1, the value 4 of Feb. The pattern wants showVal 1 within that label
      // and 0 after it, for the rest of the series.
      const points = `<chart:data-point/><chart:data-point chart:style-name="d">${label}</chart:data-point>`;
      return partOf(odpToPackage(chartFile(points, look), nothing), 'ppt/charts/chart1.xml');
    },
    /<c:dLbls><c:dLbl><c:idx val="1"\/>.*<a:t>Best<.*<c:showVal val="1"\/>.*<\/c:dLbl>.*<c:showVal val="0"\/>/,
  ],
  [
    'open documents: a mirrored picture',
    () =>
      partOf(
        odtToPackage(
          odf('text', `<text:p>${picture('')}</text:p>`, graphicStyle('style:mirror="horizontal"')),
          nothing,
        ),
        'word/document.xml',
      ),
    /<a:xfrm flipH="1">/,
  ],
  [
    'open documents: cells without the reading aids of their words',
    () =>
      partOf(
        odsToPackage(
          odf(
            'spreadsheet',
            '<table:table><table:table-row><table:table-cell office:value-type="string"><text:p><text:ruby><text:ruby-base>漢</text:ruby-base><text:ruby-text>kan</text:ruby-text></text:ruby></text:p></table:table-cell></table:table-row></table:table>',
          ),
          nothing,
        ),
        'xl/worksheets/sheet1.xml',
      ),
    />漢<\/t>/,
  ],
])('%s', (_what, shown, expected) => {
  // The pattern may match anywhere in the text unless it is anchored. A dot does not match a line
  // break, so the patterns with .* also count on output that is not broken into lines between the
  // parts they name.
  expect(shown()).toMatch(expected);
});
