/*
 * Drives the drawing records through a full trip: a value is written to bytes, read back by its
 * form and compared with the original. The helper `again` does this for a single form, `written`
 * exposes raw bytes where the layout itself matters, and `embedded` goes through the shared writer
 * and loader for whole drawings. Other tests call conversions directly, such as those for link
 * targets, rotations, picture names and opacities. The loader is shared by the tests and cleared
 * after each one. A record here is one type byte, a four-byte length with the lowest byte first,
 * and then its content.
 */
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import '../../../word/index.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { group, picture, shape } from '../../../../tests/wordDrawings.ts';
import { packPayload, unpackPayload } from '../../../exchange/clipboard/packedPayload.ts';
import { embedPictures } from '../../../exchange/clipboard/pictures/embedPictures.ts';
import { text_fit_NormAuto } from '../../base/codes/binary/presentationBinary.ts';
import { c_oDashType, LineEndType, LineJoinType } from '../../base/codes/drawing.ts';
import {
  historyitem_type_Cnx,
  historyitem_type_ImageShape,
  historyitem_type_Shape,
} from '../../base/codes/objectTypes.ts';
import { g_clr_accent1 } from '../../base/codes/schemeColors.ts';
import { setImageLoader } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FileStream, FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { getEmbeddedFontPrefix } from '../../fonts/loading/embeddedFonts.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorRGB, type CUniColor } from '../../format/colors/CUniColor.ts';
import { CEffectLst } from '../../format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../format/effects/CEffectProperties.ts';
import { CDuotone, CEffectContainer, CGlow, COuterShdw, CReflection } from '../../format/effects/effects.ts';
import { CBlipFill, CBlipFillStretch } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGBA } from '../../format/fills/createFill.ts';
import { CGradFill, CGs, CPattFill, CSolidFill, colorsOf, GradLin } from '../../format/fills/fillKinds.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow, LineJoin } from '../../format/lines/lineParts.ts';
import { CNvUniSpPr } from '../../format/shape/CNvUniSpPr.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { LOCKS_MASKS } from '../../format/shape/locks.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import { GenerateDefaultTheme } from '../../format/theme/defaultTheme.ts';
import { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import type { CGroupShape } from '../objects/CGroupShape.ts';
import type { CImageShape } from '../objects/CImageShape.ts';
import type { CShape } from '../objects/CShape.ts';
import { CTextBody } from '../objects/text/CTextBody.ts';
import { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import { bodyPr } from './bodyRecords.ts';
import { CBinaryFileWriter, nameBeside, PicturesBeside } from './CBinaryFileWriter.ts';
import { CKeptFrame } from './CKeptFrame.ts';
import { CorrectUniColorAlpha, uniColor } from './colorRecords.ts';
import type { RecordForm } from './DrawingRecord.ts';
import { keptChild } from './DrawingRecord.ts';
import { effectProperties } from './effectRecords.ts';
import { rectangle, uniFill } from './fillRecords.ts';
import { readGeometry, writeGeometry } from './geometryRecords.ts';
import { ln } from './lineRecords.ts';
import { modelTarget, storedTarget, uniNvPr } from './nonVisualRecords.ts';
import { GetPdfFontInfoFromRun, pdfRunFontInfo } from './pdfRunFonts.ts';
import { pptx_content_loader as loader } from './pptx_content_loader.ts';
import { pptx_content_writer as content } from './pptx_content_writer.ts';
import { normalRotation, spPr } from './shapeRecords.ts';
import { textBody } from './textRecords.ts';

beforeAll(useFontPack);
// `loader` is one object for the whole module, so whatever a read leaves in it would otherwise
// reach the next test.
afterEach(() => loader.Clear());

/**
 * The new reader stands at the first byte, which is the type of the outermost record. Callers skip
 * that byte themselves, because a form starts reading at the length.
 */
const readerOf = (writer: CMemory): BinaryPPTYLoader => {
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(writer.GetDataUint8());
  return reader;
};

/** Writes a record of type 0 and reads it back; the reader must come out at its end. */
function again<T>(form: RecordForm<T>, value: T): T | null {
  const writer = new CBinaryFileWriter();
  writer.WriteRecord1(0, value, () => form.write(writer, value));
  const reader = readerOf(writer);
  // Steps over the type byte, which a parent record would already have consumed to choose the
  // form.
  reader.stream.Skip2(1);
  const result = form.read(reader);
  // Comparing positions catches what comparing values cannot: a reader that stops early or runs
  // into the next record would still return a plausible value, yet spoil everything that follows
  // it in a larger stream.
  expect(reader.stream.cur).toBe(writer.pos);
  return result;
}

/**
 * Spreads the bytes into a plain array, so that they can be compared with a literal list of
 * numbers.
 */
const written = (write: (writer: CBinaryFileWriter) => void): number[] => {
  const writer = new CBinaryFileWriter();
  write(writer);
  return [...writer.GetData()];
};

describe('framing', () => {
  test('records nest and know their lengths; an absent value writes none, or an empty one', () => {
    // `WriteRecord2` drops the record altogether for null, while `WriteRecord1` writes it anyway
    // and still runs its callback. In the next check the outer record 3 therefore has length 5:
    // one type byte and four length bytes of the empty record 4.
    expect(written((writer) => writer.WriteRecord2(3, null, () => {}))).toEqual([]);
    expect(written((writer) => writer.WriteRecord1(3, null, () => writer.WriteRecord1(4, 0, () => {})))).toEqual([
      3, 5, 0, 0, 0, 4, 0, 0, 0, 0,
    ]);
    // An empty array still costs a record: type 1, length 4, and then the count 0 in four bytes.
    expect(written((writer) => writer.WriteRecordArray(1, 0, [], () => {}))).toEqual([1, 4, 0, 0, 0, 0, 0, 0, 0]);
  });

  test('texts as UTF-8 count their bytes', () => {
    // This character is two units in a JavaScript string but four bytes in UTF-8. The length in
    // front must be 4, or a reader would stop in the middle of it.
    expect(written((writer) => writer.WriteString2Utf8('\u{1f600}'))).toEqual([4, 0, 0, 0, 0xf0, 0x9f, 0x98, 0x80]);
    // A number is accepted too and written as its decimal digits, here the two bytes of "12".
    expect(written((writer) => writer.WriteString2Utf8(12))).toEqual([2, 0, 0, 0, 0x31, 0x32]);
  });

  test('a record ends where its length says, whatever it holds', () => {
    const writer = new CBinaryFileWriter();
    writer.WriteRecord1(0, null, () => {
      // Neither the type 99 nor the large number nested in record 3 may move the end of the outer
      // record. Whatever the form makes of them, the reader has to land where the outer length
      // points.
      writer.WriteRecord1(99, null, () => writer.WriteULong(1));
      writer.WriteRecord1(3, null, () => writer.WriteRecord1(0, null, () => writer.WriteULong(0xffffff)));
    });
    writer.WriteUChar(7);
    const reader = readerOf(writer);
    reader.stream.Skip2(1);
    // The result is ignored, since only the position afterwards counts. The byte 7 was written
    // directly behind the record, so reading it proves that the reader stands exactly at the end.
    ln.read(reader);
    expect(reader.stream.GetUChar()).toBe(7);
  });

  test('a document has a header in front', () => {
    // With a callback that writes nothing, the whole output is the header, so the pattern can be
    // anchored at both ends. The version may be any whole number.
    const bytes = new CBinaryFileWriter().WriteDocument3(null, false, null, () => {}) as Uint8Array;
    expect(String.fromCharCode(...bytes)).toMatch(/^PPTY;v\d+;0;$/);
  });
});

/**
 * The order of the steps is kept, and it matters: modifiers are a sequence, and the tests below
 * compare their positions.
 */
const mods = (...steps: [string, number][]): CColorModifiers => {
  const result = new CColorModifiers();
  for (const step of steps) result.addMod(...step);
  return result;
};
/**
 * Builds a new colour on each call, so that no two fills or effects share one object and a change
 * to one cannot show in another. The modifiers are in thousandths of a percent: 40,000 is 40%.
 */
const accent = (): CUniColor =>
  CreateSchemeUnicolorWithMods(g_clr_accent1, mods(['lumMod', 40_000], ['lumOff', 60_000]));

/**
 * `transparent` runs from 0 to 255. Left out, it stays undefined, which means that the fill states
 * no opacity, not that it is fully transparent.
 */
function fillOf(fill: NonNullable<CUniFill['fill']>, transparent?: number): CUniFill {
  const result = new CUniFill();
  result.fill = fill;
  result.transparent = transparent;
  return result;
}

/**
 * Changes the given object and returns that same object. It thus remains an instance of its class,
 * with methods such as `IsIdentical`, which a spread into a new literal would lose. The fields are
 * not checked against the type, so a misspelt name goes unnoticed by the compiler.
 */
const with_ = <T extends object>(value: T, fields: object): T => Object.assign(value, fields);

describe('what is written is read again', () => {
  // Positions run from 0 to 100,000 along the gradient.
  const stop = (pos: number, color: CUniColor): CGs => with_(new CGs(), { pos, color });
  // Angles are in 60,000ths of a degree, so 5,400,000 is 90 degrees.
  const gradient = with_(new CGradFill(), {
    colors: [stop(0, accent()), stop(100_000, CreateUniColorRGB(1, 2, 3))],
    lin: with_(new GradLin(), { angle: 5_400_000, scale: false }),
    rotateWithShape: true,
  });
  const pattern = with_(new CPattFill(), { ftype: 7, fgClr: accent(), bgClr: CreateUniColorRGB(9, 8, 7) });
  // The source rectangle holds edges in percent, not insets: 10 and 90 cut a tenth off the left
  // and a tenth off the right. The conversion to insets and back is tested on its own further
  // down.
  const blipFill = with_(new CBlipFill(), {
    RasterImageId: 'image1.png',
    srcRect: new CSrcRect(10, 0, 90, 100),
    stretch: new CBlipFillStretch(),
    Effects: [with_(new CDuotone(), { colors: [accent(), CreateUniColorRGB(0, 0, 0)] })],
  });
  // The width is in file units of 12,700 to the point, so this line is one point wide.
  const line = with_(new CLn(), {
    Fill: CreateSolidFillRGBA(1, 2, 3, 255),
    prstDash: c_oDashType.dash,
    Join: new LineJoin(LineJoinType.Round),
    headEnd: with_(new EndArrow(), { type: LineEndType.Triangle, w: 1, len: 2 }),
    cap: 1,
    w: 12_700,
  });
  const glow = with_(new CGlow(), { rad: 5, color: accent() });
  // The negative `sy` needs a signed number on both sides of the trip; read as unsigned it would
  // come back as a huge scale.
  const list = with_(new CEffectLst(), {
    glow,
    outerShdw: with_(new COuterShdw(), { algn: 3, dist: 38_100, rotWithShape: false, color: accent() }),
    reflection: with_(new CReflection(), { stA: 50_000, sy: -100_000 }),
  });
  const container = with_(new CEffectContainer(), { name: 'a', type: 1, effectList: [glow] });
  // `lIns` is in millimetres. At 36,000 file units to the millimetre, 2.54 becomes exactly 91,440,
  // so the value survives the trip without a rounding error.
  const body = with_(new CBodyPr(), {
    anchor: 1,
    lIns: 2.54,
    numCol: 2,
    upright: true,
    textFit: with_(new CTextFit(text_fit_NormAuto), { fontScale: 90_000 }),
  });

  // Forms are typed by the value they carry, so forms of different types fit into one table only
  // through `as never`. The price is that the compiler does not check whether a row pairs a form
  // with the right kind of value. In the row for opacity, 51 of 255 is exactly a fifth.
  test.each<[string, RecordForm<never>, { IsIdentical(other: unknown): boolean }]>([
    ['a colour', uniColor as never, accent()],
    ['a gradient', uniFill as never, fillOf(gradient)],
    ['a pattern', uniFill as never, fillOf(pattern)],
    ['a picture', uniFill as never, fillOf(blipFill)],
    ['an opacity', uniFill as never, fillOf(with_(new CSolidFill(), { color: accent() }), 51)],
    ['a line', ln as never, line],
    ['effects', effectProperties as never, with_(new CEffectProperties(), { EffectLst: list })],
    ['a container of effects', effectProperties as never, with_(new CEffectProperties(), { EffectDag: container })],
    ['how a text stands', bodyPr as never, body],
  ])('%s', (_, form, value) => {
    expect(value.IsIdentical(again(form, value as never))).toBe(true);
  });

  test('a theme', () => {
    const theme = GenerateDefaultTheme();
    for (const one of theme.themeElements.fmtScheme.lnStyleLst) one.Join = new LineJoin(LineJoinType.Miter);
    // Fonts by script are compared separately below, in addition to `IsIdentical` of the whole
    // font scheme.
    theme.themeElements.fontScheme.majorFont.scripts = { Hans: 'SimSun' };
    const memory = new CMemory();
    content.WriteTheme(memory, theme);
    // The assertion covers a null result: if no theme is read, taking its elements throws and the
    // test fails here.
    const { clrScheme, fontScheme, fmtScheme } = loader.ReadTheme(
      null,
      new FT_Stream2(memory.GetDataUint8()),
    )!.themeElements;
    expect(clrScheme.isIdentical(theme.themeElements.clrScheme)).toBe(true);
    expect(fontScheme.IsIdentical(theme.themeElements.fontScheme)).toBe(true);
    expect(fontScheme.majorFont.scripts).toEqual({ Hans: 'SimSun' });
    expect(fmtScheme.IsIdentical(theme.themeElements.fmtScheme)).toBe(true);
  });

  test('an outline of its own, with handles of both kinds', () => {
    const own = CreateGeometry('');
    own.AddAdj('adj', 15, '16667');
    own.AddGuide('g', 0, 'w', '1', '2');
    // The undefined arguments matter as much as the given ones. This handle has only its first
    // group of three and the polar one below only its second, so together they check that an
    // absent reference comes back absent and does not slip into the other group.
    own.AddHandleXY('adj', '0', '5', undefined, undefined, undefined, 'l', 't');
    own.AddHandlePolar(undefined, undefined, undefined, 'adj', '0', '7', 'r', 'b');
    own.AddCnx('0', 'hc', 't');
    own.AddRect('l', 't', 'r', 'b');
    // This path states its own size, 10 by 20, and the reader below gets null for the frame. The
    // next test is the counterpart: no size in the path, but a frame.
    own.AddPathCommand(0, undefined, 'none', false, 10, 20);
    own.AddPathCommand(1, 'l', 'g');
    own.AddPathCommand(3, '1', '2', '3', '4');
    own.AddPathCommand(6);
    // `readGeometry` takes a frame besides the reader, so it does not fit a form as it stands and
    // is wrapped here.
    const form = { read: (reader: BinaryPPTYLoader) => readGeometry(reader, null), write: writeGeometry };
    const result = again(form, own)!;
    // The lists are compared one by one as well, so that a difference in guides, handles,
    // connection points or the text rectangle is reported by itself.
    expect(result.isEqualForMorph(own)).toBe(true);
    const { avLst, gdLst, gdLstInfo, ahXYLstInfo, ahPolarLstInfo, cnxLstInfo, rectS } = result;
    // The adjustment was given as the text "16667" and is expected as a number, because reading it
    // fills `gdLst` with the value itself.
    expect([avLst, gdLst['adj'], gdLstInfo, cnxLstInfo, rectS]).toEqual([
      own.avLst,
      16_667,
      own.gdLstInfo,
      own.cnxLstInfo,
      own.rectS,
    ]);
    expect([ahXYLstInfo, ahPolarLstInfo]).toEqual([own.ahXYLstInfo, own.ahPolarLstInfo]);
  });

  test('coordinates without a size of their own are those of the shape in units of files', () => {
    const own = CreateGeometry('');
    own.AddPathCommand(0);
    // At 36,000 units to the millimetre, 360,000 is 10 mm, which is the whole width of the frame
    // below. Once the outline is recalculated for a width of 10, the point must therefore lie at X
    // = 10.
    own.AddPathCommand(1, '360000', '0');
    const frame = with_(new CXfrm(), { extX: 10, extY: 5 });
    const result = again({ read: (reader) => readGeometry(reader, frame), write: writeGeometry }, own)!;
    result.Recalculate(10, 5);
    expect(result.pathLst[0]!.ArrPathCommand[0]).toMatchObject({ X: 10, Y: 0 });
  });
});

test('the opacity of a fill is the last modifier of its colour', () => {
  const color = CreateSchemeUnicolorWithMods(g_clr_accent1, mods(['alpha', 5], ['lumMod', 7]));
  // The old alpha of 5 stood first and is removed, and the new one goes behind lumMod. 255 of 255
  // gives 100,000, which is fully opaque.
  CorrectUniColorAlpha(color, 255);
  expect(color.Mods!.Mods.map(({ name, val }) => [name, val])).toEqual([
    ['lumMod', 7],
    ['alpha', 100_000],
  ]);
});

test('what shows through a fill is the same when the file is opened again', () => {
  const colors = [CreateUniColorRGB(255, 0, 0), CreateUniColorRGB(0, 0, 255)] as const;
  // The three fills carry one, two and two colours, so an opacity has to be spread over several
  // colours and gathered again. The two stops of the gradient lie at 0 and 100,000.
  const fills = [
    with_(new CSolidFill(), { color: colors[0] }),
    with_(new CGradFill(), { colors: colors.map((color, index) => with_(new CGs(), { color, pos: 100_000 * index })) }),
    with_(new CPattFill(), { ftype: 1, fgClr: colors[0], bgClr: colors[1] }),
  ];
  for (const fill of fills) {
    // 102 of 255 is 40%, or 40,000 in thousandths of a percent, and has to return as 102. It is
    // compared approximately because the way back is a division.
    const opened = again(uniFill, fillOf(fill, 102))!;
    opened.calculate();
    expect(opened.transparent).toBeCloseTo(102);
    // The opacity must come back in the fill alone. If the colours kept it as well, it would be
    // applied twice when drawn. The expected list has one 255 for each colour of the original, so
    // a lost colour fails too.
    expect(colorsOf(opened.fill).map((color) => color?.RGBA.A)).toEqual(colorsOf(fill).map(() => 255));
  }
});

test.each([
  ['a:alpha', 'alpha'],
  ['alpha:', 'alpha:'],
])('a modifier named %s is %s', (name, expected) => {
  // The name is written as given and shortened only on reading. In "a:alpha" the part behind the
  // colon remains; in "alpha:" nothing follows the colon, so the whole text is kept.
  const color = CreateSchemeUnicolorWithMods(g_clr_accent1, mods([name, 1]));
  expect(again(uniColor, color)!.Mods!.Mods[0]!.name).toBe(expected);
});

/** Writes the four insets as a file has them, in thousandths of a percent. */
const readRect = (isMain: boolean, ...insets: (number | undefined)[]): (number | undefined)[] | null => {
  const writer = new CBinaryFileWriter();
  writer.StartRecord(0);
  // The attributes of a record stand between the bytes 0xfa and 0xfb. Inside them the insets are
  // numbered 0 to 3 for left, top, right and bottom, and each is stored as text.
  writer.WriteUChar(0xfa);
  for (const [index, inset] of insets.entries()) writer._WriteString2(index, inset?.toString());
  writer.WriteUChar(0xfb);
  writer.EndRecord();
  const reader = readerOf(writer);
  reader.stream.Skip2(1);
  const rect = rectangle(isMain).read(reader);
  // Rounds to two decimals so that a table can state the edges. Adding 0 turns a negative zero
  // into a plain one, which `toEqual` would otherwise report as different. A null rectangle passes
  // through as null.
  return rect && [rect.l, rect.t, rect.r, rect.b].map((edge) => Math.round(edge! * 100) / 100 + 0);
};
// For the picture itself, insets of 10% leave the edges 10 and 90; where the insets cross, as with
// 100% and 10%, the edges 100 and 90 are put in order. For the shape, the edges are measured in
// the picture: with insets of -10% the picture is 120% as wide as the shape, so the shape runs
// from 10/120 = 8.33% to 110/120 = 91.67%. With 10% it is only 80% as wide, which gives -10/80 =
// -12.5% and 90/80 = 112.5%.
test.each([
  [true, [10_000, undefined, 10_000], [10, 0, 90, 100]],
  [true, [100_000, undefined, 10_000], [90, 0, 100, 100]],
  [true, [], null],
  [false, [-10_000, undefined, -10_000], [8.33, 0, 91.67, 100]],
  // A picture that leaves a tenth of the shape free on both sides.
  [false, [10_000, undefined, 10_000], [-12.5, 0, 112.5, 100]],
])('the insets of a rectangle (of the picture: %s) %j are the edges %j', (isMain, insets, edges) => {
  expect(readRect(isMain, ...insets)).toEqual(edges);
});

// Only the extension decides about the change to svg, as the file emf1.png shows. Pictures of a
// theme get its media folder in front, which keeps them apart from pictures of the same name in
// the document.
test.each([
  ['image3.wmf', false, 'image3.svg'],
  ['emf1.wmf', false, 'emf1.svg'],
  ['emf1.png', false, 'emf1.png'],
  ['image1.png', true, 'theme1/media/image1.png'],
])('the picture %s (of a theme: %s) is known as %s', (stored, isTheme, id) => {
  const reader = new BinaryPPTYLoader();
  reader.IsThemeLoader = isTheme;
  reader.ImageMapChecker = {};
  // Starts the collecting of picture fills, and `End_UseFullUrl` hands the collected list back.
  // Both have to enclose the call that is tested.
  reader.Start_UseFullUrl();
  const fill = new CBlipFill();
  // One call has three effects, all checked below with the same name: the fill gets its picture
  // id, the id becomes a key of the map, and the fill is listed with its address.
  reader.initAfterBlipFill(stored, fill);
  expect([fill.RasterImageId, Object.keys(reader.ImageMapChecker), reader.End_UseFullUrl()]).toEqual([
    id,
    [id],
    [expect.objectContaining({ BlipFill: fill, Url: id })],
  ]);
});

const quarter = Math.PI / 2;
// Angles in the model are radians and may be negative or exceed a full turn. Mirroring one way
// reverses the direction, so -90 degrees is written as 90; mirroring both ways cancels out and
// gives 270. A full turn is still written as 360, whereas the correction brings it to 0.
test.each([
  [-quarter, false, false, 270, 3 * quarter],
  [-quarter, true, false, 90, quarter],
  [-quarter, true, true, 270, quarter],
  [5 * Math.PI, false, false, 180, Math.PI],
  [2 * Math.PI, false, false, 360, 0],
])(
  'a rotation of %f, mirrored %s and %s, is written as %d degrees and corrected to %f',
  (rot, flipH, flipV, degrees, corrected) => {
    const frame = with_(new CXfrm(), { rot, flipH, flipV });
    // This has to come before `CorrectXfrm`, which changes the rotation of the same frame in
    // place.
    expect(normalRotation(frame) / 60_000).toBeCloseTo(degrees, 3);
    loader.CorrectXfrm(frame);
    expect(frame.rot).toBeCloseTo(corrected);
  },
);

test('what is filled without an outline is a rectangle to others', () => {
  const properties = new CSpPr();
  expect(again(spPr, properties)!.geometry).toBeNull();
  // The same object is written twice and never gets a geometry of its own. The rectangle in the
  // second result thus appears in the trip alone, and only because there is now a fill to show.
  properties.setFill(CreateSolidFillRGBA(1, 2, 3, 255));
  expect(again(spPr, properties)!.geometry!.preset).toBe('rect');
});

// Slides are counted from 0 in the model and from 1 in file names, so slide 2 becomes slide3.xml.
// A jump within the show needs no file and has an empty id. A link to a file moves its name into
// the id and keeps the bare action. An ordinary address has no action.
test.each([
  ['ppaction://hlinksldjumpslide2', 'slide3.xml', 'ppaction://hlinksldjump'],
  ['ppaction://hlinkshowjump?jump=nextslide', '', 'ppaction://hlinkshowjump?jump=nextslide'],
  ['ppaction://hlinkfile?file=a.pptx', 'a.pptx', 'ppaction://hlinkfile'],
  ['https://a.b/', 'https://a.b/', undefined],
])('the target %s is stored as "%s" and an action, and comes back', (target, id, action) => {
  expect(storedTarget(target)).toEqual(action ? { id, action } : { id });
  expect(modelTarget(id, action)).toBe(target);
});
test('a link that does something unknown is none', () => {
  // The action decides, not the id: an unknown one gives no link, even though an id is present.
  expect(modelTarget('a', 'ppaction://customshow')).toBeUndefined();
  // A slide name without a number falls back to index 0, the first slide.
  expect(modelTarget('slideA.xml', 'ppaction://hlinksldjump')).toBe('ppaction://hlinksldjumpslide0');
});

describe('locks', () => {
  // Three times the mask is the mask together with its double, and both parts have to come back.
  const noMove = LOCKS_MASKS.noMove * 3;
  test.each([
    ['a shape', historyitem_type_Shape, noMove, noMove],
    ['a picture', historyitem_type_ImageShape, noMove, noMove],
    ['a shape without any', historyitem_type_Shape, 0, null],
    ['a connector that joins nothing', historyitem_type_Cnx, noMove, null],
  ])('of %s', (_, type, locks, expected) => {
    // Locks of 0 come back as null, so "no locks" has a single form after reading. A connector
    // that joins nothing loses even the locks it had.
    const properties = new UniNvPr();
    properties.locks = locks;
    expect(again(uniNvPr(type), properties)!.locks).toBe(expected);
  });

  test('a connector knows the numbers of its shapes', () => {
    const properties = new UniNvPr();
    properties.locks = 0;
    // `stCnxIdFormat` is the number of the joined shape as files know it; the index tells which of
    // its connection points is used. Only the start is set here.
    properties.setUniSpPr(with_(new CNvUniSpPr(), { stCnxIdFormat: 5, stCnxIdx: 2 }));
    expect(again(uniNvPr(historyitem_type_Cnx), properties)!.nvUniSpPr).toMatchObject({
      stCnxIdFormat: 5,
      stCnxIdx: 2,
    });
  });

  test('a connector to what has no number in files ends freely there', () => {
    const properties = new UniNvPr();
    properties.locks = 0;
    // This end has an id of the model but no number for files. The index 2 would be meaningless
    // without a shape, so it is dropped with it.
    properties.setUniSpPr(with_(new CNvUniSpPr(), { endCnxId: 'a part of a diagram', endCnxIdx: 2 }));
    expect(again(uniNvPr(historyitem_type_Cnx), properties)!.nvUniSpPr?.endCnxIdx).toBeUndefined();
  });
});

test('the text of a shape comes back with its formatting and its links', () => {
  const body = new CTextBody();
  const paragraph = body.content.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddText('one\ntwo');
  run.Pr.Bold = true;
  run.Pr.FontSize = 18;
  // Puts the run at the front, which is why the result is looked for at `Content[0]`.
  paragraph.AddToContent(0, run);
  paragraph.Pr.Ind.Left = 12.7;
  // 3.5278 mm is 10 points, rounded to four decimals. The trip does not return these exact digits,
  // so the comparison below uses two decimals, while the indent of 12.7 mm has to match exactly.
  paragraph.Pr.Spacing.Before = 3.5278;
  const { bodyPr: box, content: read } = again(textBody, body)!;
  // Files are damaged without it.
  expect(box).not.toBeNull();
  const result = read.GetFirstParagraph()!;
  // Compared with the text of the original paragraph and not with the literal, because the line
  // break within the run is the paragraph's to express.
  expect(result.GetText()).toBe(paragraph.GetText());
  expect([result.Pr.Ind.Left, result.Pr.Spacing.Before?.toFixed(2)]).toEqual([12.7, '3.53']);
  expect(result.Content[0]).toMatchObject({ Pr: { Bold: true, FontSize: 18 } });
});

test('text of a PDF tells its glyphs, and where each begins', () => {
  // Stand-alone objects with just the members that the function under test calls.
  const glyph = (gid: number) => ({ IsPdfText: () => true, GetGid: () => gid, originWidth: 1 });
  const run = (family: string) =>
    ({ Content: [glyph(5), glyph(9)], Pr: { GetFontFamily: () => family, GetSpacing: () => 0.5 } }) as never;
  // Each glyph is 1 mm wide with 0.5 mm of spacing, so the next begins 1.5 mm further: 1.5 ×
  // 36,000 = 54,000. There is one more position than there are glyphs, and the last, 108,000, is
  // where the text ends.
  const glyphs = { gids: '5;9;', lefts: '0;54000;108000;' };
  expect(GetPdfFontInfoFromRun(run('Arial'))).toEqual({ ...glyphs, name: 'Arial', isActual: true });
  // The prefix marks a font embedded in the PDF. It is taken off the name, and `isActual` becomes
  // false to keep the difference.
  const embedded = GetPdfFontInfoFromRun(run(`${getEmbeddedFontPrefix()}Own`))!;
  expect(embedded).toEqual({ ...glyphs, name: 'Own', isActual: false });
  expect(again(pdfRunFontInfo, embedded)).toEqual(embedded);
});

describe('drawings in other binaries', () => {
  const embedded = <T>(drawing: Parameters<typeof content.WriteDrawing>[1]): T => {
    const memory = new CMemory();
    content.WriteDrawing(memory, drawing);
    const stream = new FT_Stream2(memory.GetDataUint8());
    const result = loader.ReadGraphicObject(stream);
    // The first number proves that the drawing was consumed to its last byte. The second proves
    // that the shared writer is empty again; bytes left in it would end up in front of the next
    // drawing.
    expect([stream.cur, content.BinaryFileWriter.pos]).toEqual([memory.pos, 0]);
    return result as T;
  };

  test('a group comes back with its members', () => {
    const [first, second] = [shape('ellipse', 10, 20, { x: 1, y: 2 }), picture('a.png', 5, 5)];
    const result = embedded<CGroupShape>(group([0, 0], 30, 40, first, second));
    const [one, two] = result.spTree as [CShape, CImageShape];
    // Besides shape and size, the links of the tree are checked: a member has to point to the very
    // group that was read, and must not count as deleted.
    expect([one.spPr!.geometry!.preset, one.spPr!.xfrm!.extY, one.group, one.bDeleted]).toEqual([
      'ellipse',
      20,
      result,
      false,
    ]);
    expect(two.blipFill!.RasterImageId).toBe('a.png');
  });

  test('what nobody here can show keeps its bytes and its size', () => {
    const frame = new CKeptFrame();
    // The frame needs a position and size before it is written, as its kept bytes say nothing that
    // this code could turn into either.
    frame.checkEmptySpPrAndXfrm(with_(new CXfrm(), { offX: 0, offY: 0, extX: 30, extY: 20 }));
    // The bytes are filed under the key for child 5 and are never interpreted, so any three will
    // do.
    keepItem(frame, keptChild(5), Uint8Array.of(1, 2, 3));
    const result = embedded<CKeptFrame>(frame);
    expect([keptOf(result), result.spPr!.xfrm!.extX]).toEqual([keptOf(frame), 30]);
  });

  test('an unknown kind is passed over', () => {
    const memory = new CMemory();
    // The three nested records wrap a drawing of kind 77, which no reader knows. The answer is
    // null, but the stream must still move to the end, so that the caller can go on with what
    // follows.
    content.WritePPTXObject(memory, (writer) =>
      writer.WriteRecord1(0, 0, () =>
        writer.WriteRecord1(1, 0, () => writer.WriteRecord1(77, 0, () => writer.WriteULong(5))),
      ),
    );
    const stream = new FT_Stream2(memory.GetDataUint8());
    expect([loader.ReadGraphicObject(stream), stream.cur]).toEqual([null, memory.pos]);
  });
});

test('a photo goes to other documents as the file that it is', () => {
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { getFullImageSrc2: (id: string) => `blob:${id}` }));
  vi.stubGlobal(
    'XMLHttpRequest',
    class {
      responseText = '\uf7ff\uf7d8';
      open(): void {}
      overrideMimeType(): void {}
      send(): void {}
      getResponseHeader(): string {
        return 'image/jpeg';
      }
    },
  );
  const ids: string[] = [];
  // Within this callback a picture id is turned into a data address that contains the file itself,
  // so the receiving document does not depend on this one.
  embedPictures(() => ids.push(new CBinaryFileWriter().prepareRasterImageIdForWrite('a.jpg')));
  expect(ids).toEqual(['data:image/jpeg;base64,/9g=']);

  // Much text with many photos is packed, the photos as they are, and once each.
  const writer = new CBinaryFileWriter();
  // With `beside` set, the writer puts only a short name into the record and collects the photo in
  // that object.
  writer.beside = new PicturesBeside();
  const names: string[] = [];
  embedPictures(() => names.push(...['a.jpg', 'a.jpg'].map((id) => writer.prepareRasterImageIdForWrite(id))));
  vi.unstubAllGlobals();
  // Both uses get number 0: the second finds the photo already collected and adds nothing.
  expect(names).toEqual([nameBeside(0), nameBeside(0)]);
  const bytes = Uint8Array.of(1, 2);
  // The one collected photo must equal the data address from the first half of the test, and the
  // bytes of the document must come back unchanged next to it.
  expect(unpackPayload(packPayload(bytes, writer.beside.addresses)!)).toEqual({ bytes, pictures: ids });
});
