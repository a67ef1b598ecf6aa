/*
 * Builds small docx bodies from pieces of markup and checks what their drawings look like once
 * opened. `open` converts the body to binary and reads it, then writes the document and reads it
 * again, and gives both results. All tests but the one on outlines loop over the two, so each
 * expectation holds for fresh and for saved documents alike. Lengths in the markup are in EMU,
 * 36000 to the millimetre, and are expected in millimetres. The two bare index imports are there
 * only for their side effects.
 */
import { beforeAll, expect, test } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import '../../common/index.ts';
import '../index.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
  drawing_Inline,
  WRAP_TEXT_SIDE_LEFT,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_TIGHT,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { CKeptFrame } from '../../common/shapes/binary/CKeptFrame.ts';
import type { CConnectionShape } from '../../common/shapes/objects/CConnectionShape.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { CDocument } from '../document/CDocument.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { BinaryFileReader } from './BinaryFileReader.ts';
import { BinaryFileWriter } from './BinaryFileWriter.ts';

beforeAll(useFontPack);

const graphic = (content: string): string => `<a:graphic><a:graphicData uri="x">${content}</a:graphicData></a:graphic>`;
/**
 * In millimetres this is 10 wide and 20 high, the numbers that the tests expect.
 */
const extent = '<wp:extent cx="360000" cy="720000"/>';
const frame = '<a:xfrm><a:off x="0" y="0"/><a:ext cx="360000" cy="720000"/></a:xfrm>';
const picture = `<pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="p"/></pic:blipFill><pic:spPr>${frame}<a:prstGeom prst="rect"/></pic:spPr></pic:pic>`;
const box = (content: string): string =>
  `<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr>${frame}<a:prstGeom prst="ellipse"/><a:solidFill><a:schemeClr val="accent1"/></a:solidFill></wps:spPr><wps:txbx><w:txbxContent><w:p><w:r><w:t>inside</w:t></w:r>${content}</w:p></w:txbxContent></wps:txbx><wps:bodyPr lIns="36000"/></wps:wsp>`;
const inText = (content: string): string =>
  `<w:r><w:drawing><wp:inline>${extent}<wp:docPr id="1" name="a"/>${graphic(content)}</wp:inline></w:drawing></w:r>`;
const inline = inText(picture);
/**
 * Gives two places at once: the simple one, 2 mm from the left, and the rules. The `simplePos`
 * attribute, which a test may pass in `attributes`, decides which of them counts.
 */
const placed = (attributes: string, horizontal: string, vertical: string, wrap: string, content: string): string =>
  `<w:r><w:drawing><wp:anchor distL="36000" ${attributes}><wp:simplePos x="72000" y="0"/><wp:positionH relativeFrom="page">${horizontal}</wp:positionH><wp:positionV relativeFrom="line">${vertical}</wp:positionV>${extent}${wrap}<wp:docPr id="7" name="b" descr="c"><a:hlinkClick r:id="l"/></wp:docPr>${graphic(content)}</wp:anchor></w:drawing></w:r>`;
const polygon =
  '<wp:wrapTight wrapText="left"><wp:wrapPolygon edited="1"><wp:start x="1" y="2"/><wp:lineTo x="3" y="-4"/><wp:lineTo x="5" y="6"/></wp:wrapPolygon></wp:wrapTight>';

interface Opened {
  document: CDocument;
  drawings: ParaDrawing[];
  pictures: string[];
}

/**
 * Each reading gets a new document, so nothing of the first opening can stand in for what the
 * saved bytes lack.
 */
function openBinary(bytes: Uint8Array): Opened {
  const document = new CDocument();
  const reader = new BinaryFileReader(document);
  reader.Read(bytes);
  return { document, drawings: document.GetAllDrawingObjects([]), pictures: Object.keys(reader.ImageMap) };
}

/** A document as it is opened, and as it is opened again after it was saved. */
function open(body: string, theme = ''): [Opened, Opened] {
  // Spreading an empty theme adds no property, so `parts` exists only when a test gives a theme.
  const file = makeDocx({
    body,
    ...(theme && { parts: { theme1: theme } }),
    files: { 'word/media/p.png': Uint8Array.of(0x89, 0x50, 0x4e, 0x47) },
    links: { p: ['image', 'media/p.png'], l: ['hyperlink', 'https://a.b/', true] },
  });
  const store = { has: () => false, write: () => undefined, drawMetafile: () => undefined };
  const first = openBinary(docxToBinary(file, store as never, () => {}));
  // The second opening reads what the writer makes of the first document, so a value lost in
  // saving fails in the second turn of a loop.
  return [first, openBinary(new BinaryFileWriter(first.document).GetResult())];
}

test('pictures and shapes stand in the text of a document, and are saved as they were read', () => {
  const center = '<wp:align>center</wp:align>';
  const anchored = placed('allowOverlap="0"', center, '<wp:posOffset>-36000</wp:posOffset>', polygon, box(inline));
  for (const { document, drawings, pictures } of open(`<w:p>${inline}${anchored}</w:p>`)) {
    const [first, second] = drawings as [ParaDrawing, ParaDrawing];
    // One picture is listed although the body shows it twice, in the text and inside the shape:
    // both go by the same id.
    expect([first.DrawingType, first.Extent, pictures]).toEqual([
      drawing_Inline,
      { W: 10, H: 20 },
      [(first.GraphicObj as CImageShape).blipFill!.RasterImageId],
    ]);
    // A distL of 36000 becomes 1 and a posOffset of -36000 becomes -1, while the points of the
    // outline keep their numbers. The link is resolved from `l` to its target.
    expect(second).toMatchObject({
      DrawingType: drawing_Anchor,
      wrappingType: WRAPPING_TYPE_TIGHT,
      AllowOverlap: false,
      Distance: { L: 1 },
      PositionH: { RelativeFrom: c_oKweRelativeFromH.Page, Align: true },
      PositionV: { RelativeFrom: c_oKweRelativeFromV.Line, Align: false, Value: -1 },
      docPr: { id: 7, name: 'b', descr: 'c', hlinkClick: { id: 'https://a.b/' } },
      wrappingPolygon: {
        edited: true,
        wrapSide: WRAP_TEXT_SIDE_LEFT,
        relativeArrPoints: [
          { x: 1, y: 2 },
          { x: 3, y: -4 },
          { x: 5, y: 6 },
        ],
      },
    });
    const shape = second.GraphicObj as CShape;
    const text = shape.textBoxContent!;
    expect([shape.bodyPr!.lIns, shape.GetLogicDocument(), text.GetFirstParagraph()!.GetText()]).toEqual([
      1,
      document,
      expect.stringContaining('inside'),
    ]);
    // A picture in the text of the shape.
    expect(text.GetAllDrawingObjects([])).toMatchObject([{ GraphicObj: { blipFill: { RasterImageId: pictures[0] } } }]);
  }
});

test('a simple position goes before the rules; a share of the page is one', () => {
  const share = '<wp14:pctPosVOffset>25000</wp14:pctPosVOffset>';
  const offset = '<wp:posOffset>0</wp:posOffset>';
  // The rules alone would give 25 percent down the page. With simplePos set the drawing stands at
  // 72000 / 36000 = 2 across and 0 down, and the percent is gone.
  const square = placed('simplePos="1"', offset, share, '<wp:wrapSquare wrapText="bothSides"/>', picture);
  const width = '<wp14:sizeRelH relativeFrom="page"><wp14:pctWidth>12500</wp14:pctWidth></wp14:sizeRelH></wp:anchor>';
  // The relative size goes in by replacing the end tag. Its 12500 thousandths of a percent are
  // kept as the share 0.125, whereas the position keeps 25 as a percentage.
  const behind = placed('behindDoc="1"', offset, share, '<wp:wrapNone/>', picture).replace('</wp:anchor>', width);
  for (const { drawings } of open(`<w:p>${square}${behind}</w:p>`))
    expect(drawings).toMatchObject([
      { wrappingType: WRAPPING_TYPE_SQUARE, PositionH: { Value: 2 }, PositionV: { Percent: false, Value: 0 } },
      {
        wrappingType: WRAPPING_TYPE_NONE,
        behindDoc: true,
        PositionV: { Percent: true, Value: 25 },
        SizeRelH: { Percent: 0.125 },
      },
    ]);
});

// A share comes in thousandths of a percent or with a percent sign; both rows have to give the
// same numbers, 0.257 and 12.5.
test.each([
  ['25700', '12500'],
  ['25.7%', '12.5%'],
])('a drawing keeps a width of %s, and stands %s down the page', (width, down) => {
  const share = `<wp14:pctPosVOffset>${down}</wp14:pctPosVOffset>`;
  const size = `<wp14:sizeRelH relativeFrom="page"><wp14:pctWidth>${width}</wp14:pctWidth></wp14:sizeRelH>`;
  const offset = '<wp:posOffset>0</wp:posOffset>';
  const sized = placed('', offset, share, '<wp:wrapNone/>', picture).replace('</wp:anchor>', `${size}</wp:anchor>`);
  for (const { drawings } of open(`<w:p>${sized}</w:p>`))
    expect(drawings).toMatchObject([{ PositionV: { Percent: true, Value: 12.5 }, SizeRelH: { Percent: 0.257 } }]);
});

test('text that follows a drawing has an outline in files, also where nobody has given one', () => {
  const offset = '<wp:posOffset>0</wp:posOffset>';
  const tight = '<wp:wrapTight wrapText="bothSides"><wp:wrapPolygon/></wp:wrapTight>';
  // Only the saved document is looked at, because the empty polygon gets its points when it is
  // written: a closed way round a square of 21600.
  const [, saved] = open(`<w:p>${placed('', offset, offset, tight, picture)}</w:p>`);
  const points = saved!.drawings[0]!.wrappingPolygon.relativeArrPoints;
  expect(points.map(({ x, y }) => [x, y].join())).toEqual(['0,0', '0,21600', '21600,21600', '21600,0', '0,0']);
});

test('connectors know what they join: first of all the drawings of their own group', () => {
  const shape = (id: number, kind: string): string =>
    `<wps:wsp><wps:cNvPr id="${id}" name=""/>${kind}<wps:spPr>${frame}<a:prstGeom prst="rect"/></wps:spPr><wps:bodyPr/></wps:wsp>`;
  const plain = shape(5, '<wps:cNvSpPr/>');
  const connector = shape(6, '<wps:cNvCnPr><a:stCxn id="5" idx="1"/></wps:cNvCnPr>');
  // Both canvases and the text after them use the ids 5 and 6, so an id alone cannot tell which
  // shape is meant.
  const canvas = inText(`<wpc:wpc><wpc:bg/><wpc:whole/>${plain}${connector}</wpc:wpc>`);
  for (const { drawings } of open(`<w:p>${canvas}${canvas}${inText(plain)}${inText(connector)}</w:p>`)) {
    const [first, second, ...lone] = drawings.map(({ GraphicObj }) => GraphicObj!);
    // The connector must hold the internal id of the shape in its own group, neither the 5 of the
    // file nor the id of the twin in the other canvas.
    for (const [box, line] of [(first as CGroupShape).spTree, (second as CGroupShape).spTree])
      expect((line as CConnectionShape).getStCxnId()).toBe(box!.Id);
    expect((lone[1] as CConnectionShape).getStCxnId()).not.toBeNull();
  }
});

test('an embedded object shows its picture and keeps what its program needs', () => {
  const object =
    '<w:object><v:shape id="s" style="width:36pt;height:72pt"><v:imagedata r:id="p"/></v:shape><o:OLEObject Type="Embed" ProgID="A"/></w:object>';
  for (const { drawings } of open(`<w:p><w:r>${object}</w:r></w:p>`)) {
    expect(drawings[0]!.Source).toContain('ProgID="A"');
    expect((drawings[0]!.GraphicObj as CImageShape).blipFill).not.toBeNull();
  }
});

test('a drawing of an unknown kind keeps its place and its element', () => {
  for (const { drawings } of open(`<w:p>${inText('<wpc:unknown a="b"/>')}</w:p>`)) {
    const { GraphicObj, Source } = drawings[0]!;
    expect(GraphicObj).toBeInstanceOf(CKeptFrame);
    // The unknown element tells no size, so the height of 20 comes from the extent of the drawing
    // around it.
    expect([GraphicObj!.spPr!.xfrm!.extY, Source]).toEqual([20, expect.stringContaining('a="b"')]);
  }
});

test('a document brings its theme, which its styles ask for colours and fonts', () => {
  const colors = '<a:clrScheme name="own"><a:accent1><a:srgbClr val="010203"/></a:accent1></a:clrScheme>';
  const fonts =
    '<a:fontScheme name="own"><a:majorFont><a:latin typeface="Head"/></a:majorFont><a:minorFont/></a:fontScheme>';
  // An empty paragraph is enough, as only the theme is looked at. The colour 010203 has a blue
  // part of 3, and `+mj-lt` asks for the Latin heading font.
  for (const { document } of open('<w:p/>', `<a:themeElements>${colors}${fonts}</a:themeElements>`)) {
    const { clrScheme, fontScheme } = document.Get_Theme().themeElements;
    expect([clrScheme.name, clrScheme.colors[0]!.RGBA.B, fontScheme.checkFont('+mj-lt')]).toEqual(['own', 3, 'Head']);
  }
});
