/*
 * Checks the conversion mostly from end to end: makePpt builds a presentation in memory,
 * pptToPackage converts it, and the tests look for pieces of XML in the parts that come out. One
 * sample serves nearly all of these tests, so a change to it can touch many expectations at once.
 * Tables, text levels and trees of times are also tested directly, on records put together byte by
 * byte with atom and box.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DrawnShape, readRecords } from '../escher/index.ts';
import { DamagedFileError, EncryptedFileError, OldFileError } from '../package/SourcePackage.ts';
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import { readAnimations } from './animations.ts';
import { pptToPackage } from './index.ts';
import { TextWriter } from './TextWriter.ts';
import { tableOf } from './tables.ts';
import { atom, box, encryptedToken, makePpt, plainToken, u16, u32, wide } from './testing/makePpt.ts';
import { TextStyles } from './textStyles.ts';

const log = (): void => {};

/**
 * Converts the whole presentation anew on each call and returns one part as text. A part that is
 * not there decodes to an empty text, so a wrong name shows up as a failed match and not as an
 * exception.
 */
function part(bytes: Uint8Array, name: string): string {
  const file = ZipArchive.open(pptToPackage(bytes, log))?.getFile(name);
  return new TextDecoder().decode(file ?? undefined);
}

// Positions are in units of 914400 to the inch, so the shape lies one inch down and measures two
// by two. Font sizes are in hundredths of a point: 4400 is 44 points.
test('texts of the outline, shapes and master styles become a slide', () => {
  const slide = part(makePpt(), 'ppt/slides/slide1.xml');
  expect(slide).toContain('<p:ph type="title"/>');
  expect(slide).toMatch(/<a:rPr lang="fr-FR" b="1"\/><a:t>Bold<\/a:t>.*<a:rPr lang="de-DE"\/><a:t>plain<\/a:t>/);
  expect(slide).toContain('<a:off x="0" y="914400"/><a:ext cx="1828800" cy="1828800"/>');
  expect(slide).toMatch(/prst="rightArrow".*name="adj1" fmla="val 25000".*<a:schemeClr val="accent1"\/>/);
  const master = part(makePpt(), 'ppt/slideMasters/slideMaster1.xml');
  expect(master).toMatch(/<p:titleStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="4400"><a:latin typeface="Georgia"\/>/);
  expect(part(makePpt(), 'ppt/theme/theme1.xml')).toContain('<a:accent1><a:srgbClr val="FF0000"/>');
});

// The line from the top left to the bottom right corner is 9525 wide, which is 0.75 points at
// 12700 to the point.
test('cells of tables keep how their texts run and the lines across them, and hand-outs their master', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<a:tcPr vert="vert" anchor="t"><a:lnL>.*<a:lnTlToBr w="9525"[^>]*><a:solidFill><a:srgbClr val="FF0000"\/>/,
  );
  expect(part(makePpt(), 'ppt/presentation.xml')).toMatch(/<p:handoutMasterId r:id="rId\d+"\/>.*type="screen4x3"/);
  expect(part(makePpt(), 'ppt/handoutMasters/handoutMaster1.xml')).toContain('<p:ph type="hdr"/>');
});

// One heading has to reach three parts, so each is a case of its own and a failure names the part
// that lacks it.
test.each(['handoutMasters/handoutMaster', 'notesMasters/notesMaster', 'notesSlides/notesSlide'])(
  'the heading of all notes stands in %s',
  (name) => {
    expect(part(makePpt(), `ppt/${name}1.xml`)).toMatch(/<p:ph type="hdr"\/>.*<a:t>Board</);
  },
);

// The rows are built by hand, each only one unit high in a group of three, to show that such low
// rows are neither merged nor dropped.
test('each row of a table keeps its words, however low it is', () => {
  const shape = (...places: number[]): DrawnShape =>
    new DrawnShape(
      readRecords(
        Uint8Array.from(box(0xf004, 0, atom(0xf00a, 1, u32(1), u32(2)), atom(0xf00f, 0, u32(...places)))),
      )[0]!,
    );
  // The tops 0, 1 and 2 give rows that touch without overlapping: 0 to 1, 1 to 2 and 2 to 3.
  const rows = [0, 1, 2].map((top) => shape(0, top, 100, top + 1));
  const group = Object.assign(shape(0, 0, 100, 3), { children: rows });
  const frame = { x: 0, y: 0, cx: 9000, cy: 300 };
  const host = {
    pictures: { get: () => undefined },
    schemeColor: () => xml('a:schemeClr'),
    addPicture: () => undefined,
  };
  // Each cell writes its index as its text. The search goes by identity, so a copied shape would
  // give -1, which the pattern below does not match.
  const text = (cell: DrawnShape): XmlElement => xml('a:txBody', {}, String(rows.indexOf(cell)));
  const table = elementToText(tableOf(group, frame, frame, { host, text })!);
  expect(table.match(/(?<=<a:txBody>)\d/g)).toEqual(['0', '1', '2']);
});

test('linked objects know their files, and guides stay', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<p:oleObj [^>]*progId="Excel.Sheet.8"><p:link updateAutomatic="1"\/>/,
  );
  // The expected address has the form that addressOf gives to a path with a drive letter: three
  // slashes in front, forward slashes throughout and %20 for a space.
  expect(part(makePpt(), 'ppt/slides/_rels/slide1.xml.rels')).toContain(
    'Target="file:///C:/my%20books/a.xls!S!R1" TargetMode="External"',
  );
  expect(part(makePpt(), 'ppt/viewProps.xml')).toMatch(
    /<p:cSldViewPr snapToGrid="0" snapToObjects="1">.*<p:guide orient="horz" pos="2000"\/><p:guide pos="99"\/>/,
  );
});

test('pictures stand before paragraphs, and before those of a level', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(/<a:buBlip><a:blip r:embed="rId\d+"\/><\/a:buBlip>.*Bold/);
  // Bit 23 is the only one set in the second field, and the 4 after it is the number of the
  // picture. The callback below turns that number into rId4, so the match shows that it arrives
  // unchanged.
  const ofLevel = atom(4013, 1, u16(1), u32(2 ** 23), u16(4), u32(0));
  const writer = new TextWriter(
    new TextStyles(readRecords(Uint8Array.from(ofLevel))),
    [],
    () => undefined,
    (place) => ['r:embed', `rId${place}`],
  );
  expect(elementToText(writer.fullLevels(1)[0]!)).toContain('<a:buBlip><a:blip r:embed="rId4"/></a:buBlip>');
});

// The pattern begins at the closing tag of the colour map because the schema wants the transition
// right after it. The time to advance is in milliseconds, so 2000 is two seconds.
test('slides come in and go as they did', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<\/p:clrMapOvr><p:transition spd="med" advTm="2000"><p:wipe dir="r"\/><p:sndAc><p:stSnd><p:snd r:embed="rId\d+" name="Applause"\/><\/p:stSnd><\/p:sndAc><\/p:transition>/,
  );
});

// The id 0 ties the two parts together: the settings name the show by it, and the presentation
// defines the show under the same id.
test('shows of some slides keep their names, and the whole one its settings', () => {
  expect(part(makePpt(), 'ppt/presProps.xml')).toContain(
    '<p:showPr loop="1" showNarration="1"><p:present/><p:custShow id="0"/></p:showPr>',
  );
  expect(part(makePpt(), 'ppt/presentation.xml')).toMatch(
    /<p:custShow name="Short" id="0"><p:sldLst><p:sld r:id="rId\d+"\/><\/p:sldLst><\/p:custShow>/,
  );
});

test('objects of other programs stay behind their pictures', () => {
  expect(part(makePpt(), 'ppt/slides/slide1.xml')).toMatch(
    /<p:graphicFrame>.*<p:oleObj name="Excel.Sheet.8" r:id="rId\d+"[^>]*progId="Excel.Sheet.8"><p:embed\/><p:pic>/,
  );
  // The embedded object is a compound file in its own right, so it is opened again and one of its
  // streams compared byte for byte.
  const file = ZipArchive.open(pptToPackage(makePpt(), log))!.getFile('ppt/embeddings/oleObject1.bin')!;
  expect(new CompoundFile(file).read('Workbook')).toEqual(Uint8Array.of(1, 2, 3));
});

// The sound is copied into the package and needs a second reference in the extension list. The
// film stays outside as an external link, so its element is followed at once by the end of its
// parent.
test('sounds and films are played by their pictures, and macros stay with the file', () => {
  const slide = part(makePpt(), 'ppt/slides/slide1.xml');
  expect(slide).toMatch(/<a:audioFile r:link="(rId\d+)"\/><p:extLst>.*<p14:media r:embed="rId\d+"\/>/);
  expect(slide).toMatch(/<p:nvPr><a:videoFile r:link="rId\d+"\/><\/p:nvPr>/);
  const links = part(makePpt(), 'ppt/slides/_rels/slide1.xml.rels');
  expect(links).toMatch(/relationships\/video" Target="file:\/\/\/C:\/My%20films\/a.avi" TargetMode="External"/);
  expect(links).toMatch(/relationships\/audio" Target="\.\.\/media\/media\d.wav"/);
  // Only the last argument differs between the two conversions: with true the macro project can be
  // opened as a compound file, with false its part is missing from the list of files.
  const file = (keepsMacros: boolean): ZipArchive => ZipArchive.open(pptToPackage(makePpt(), log, keepsMacros))!;
  expect(new CompoundFile(file(true).getFile('ppt/vbaProject.bin')!).read('PROJECT')).toHaveLength(2);
  expect(file(false).files).not.toContain('ppt/vbaProject.bin');
});

// The line break within the comment comes out as a character reference, and month, day and clock
// are padded to two digits.
test('comments come along with their authors', () => {
  expect(part(makePpt(), 'ppt/comments/comment1.xml')).toContain(
    '<p:cm authorId="1" idx="1" dt="2004-05-06T07:08:09"><p:pos x="10" y="20"/><p:text>Why&#10;so?</p:text></p:cm>',
  );
  expect(part(makePpt(), 'ppt/commentAuthors.xml')).toContain('name="Ann Lee" initials="AL" lastIdx="1"');
});

// Three kinds of failure must stay apart, since each has its own error class: encrypted files,
// containers without the expected streams, and files of older programs.
test('an encrypted presentation is told from a damaged one, and edits that lead in circles end', () => {
  expect(() => pptToPackage(makePpt(encryptedToken), log)).toThrow(EncryptedFileError);
  expect(() => pptToPackage(writeCompoundFile({ Other: new Uint8Array(9) }), log)).toThrow(DamagedFileError);
  const older = { 'Current User': Uint8Array.of(4, 0, 0, 0, 1, 2, 3, 4), 'PowerPoint Document': new Uint8Array(99) };
  // Either sign is enough for an older file: a stream called PP40, or a short user stream beside
  // the document stream.
  for (const streams of [{ PP40: new Uint8Array(9) }, older])
    expect(() => pptToPackage(writeCompoundFile(streams), log)).toThrow(OldFileError);
  // Getting a result at all is half of this check, as edits that refer to each other in a circle
  // could keep the reader going forever. The size is 10 by 7.5 inches.
  expect(part(makePpt(plainToken, 1), 'ppt/presentation.xml')).toContain('<p:sldSz cx="9144000" cy="6858000" ');
});

// Effect 2 with subtype 8 is a flight from the left. The two paragraphs must give two effects in
// order, each with a range that starts and ends at its own paragraph.
test('what older programs let come in does so paragraph by paragraph', () => {
  const timing = /<p:timing>.*<\/p:timing>/.exec(part(makePpt(), 'ppt/slides/slide1.xml'))?.[0] ?? '';
  const effects = timing.matchAll(
    /presetID="2" presetClass="entr" presetSubtype="8"[^>]*clickEffect.*?spid="2">(.*?)<\/p:spTgt>/g,
  );
  expect(Array.from(effects, ([, range]) => range)).toEqual([
    '<p:txEl><p:pRg st="0" end="0"/></p:txEl>',
    '<p:txEl><p:pRg st="1" end="1"/></p:txEl>',
  ]);
  // The sound belongs to each effect and not to the shape, so two paragraphs play it twice.
  expect(timing.match(/<p:sndTgt r:embed="rId\d+" name="Applause"\/>/g)).toHaveLength(2);
});

// Builds a small tree of time records by hand and compares the complete XML, so ids, order and
// attributes are all fixed by this test.
test('a tree of times keeps its effects, but for those of shapes that are gone', () => {
  // 28 zero bytes and one number make 32 bytes, the same length as the eight numbers that moved
  // writes into its own atom of this type.
  const flags = (value: number): number[] => [...new Array(28).fill(0), ...u32(value)];
  // Values carry a byte for their type in front: 1 before a number here, 3 before a text in the
  // next helper.
  const said = (property: number, value: number): number[] => atom(0xf142, property, [1], u32(value));
  const text = (instance: number, words: string): number[] => atom(0xf142, instance, [3], wide(words));
  const start = (delay: number): number[] => box(0xf125, 1, atom(0xf128, 0, u32(0, 0, 0, delay)));
  // One movement of a given shape. The 500 returns as the duration, and the key times 0 and 1000
  // return as 0 and 100000, a hundred times as much. The last two numbers, 3 and 6, are a range of
  // characters in the shape's text.
  const moved = (shape: number): number[] =>
    box(
      0xf144,
      1,
      atom(0xf127, 0, u32(0, 0, 3, 3, 0, 0, 500, 0x19)),
      box(
        0xf12b,
        0,
        atom(0xf134, 0, u32(1, 0x38, 1)),
        box(0xf13f, 0, atom(0xf143, 0, u32(0)), text(0, '0'), atom(0xf143, 0, u32(1000)), text(0, '#ppt_x')),
        box(
          0xf12a,
          0,
          atom(0xf133, 0, u32(5, 0, 0, 0)),
          box(0xf13e, 1, text(0, 'ppt_x')),
          box(0xf13c, 0, atom(0x2afb, 0, u32(2, 1, shape, 3, 6))),
        ),
      ),
    );
  // The delay with all bits set comes out as indefinite, which is a wait for a click. Two
  // movements follow that differ only in their shape.
  const tree = box(
    0xf144,
    1,
    atom(0xf127, 0, flags(0)),
    box(0xf13d, 0, said(20, 1), said(9, 2), said(11, 1)),
    start(0xffff_ffff),
    ...[moved(7), moved(8)],
  );
  const shapes = {
    // Shape 7 is drawn as number 3, while shape 8 has no drawing, so its movement must vanish
    // without using up an id.
    numberOf: (shape: number): number | undefined => (shape === 7 ? 3 : undefined),
    // Characters 3 to 6 are the second paragraph, since the first takes up 0 to 2 with its mark;
    // hence the range from 1 to 1 below.
    textOf: (): string => 'ab\rcd\r',
    soundOf: () => undefined,
  };
  expect(elementToText(readAnimations(readRecords(Uint8Array.from(tree)), shapes)!)).toBe(
    '<p:timing><p:tnLst><p:par><p:cTn id="1" presetID="2" presetClass="entr" grpId="0" nodeType="clickEffect">' +
      '<p:stCondLst><p:cond delay="indefinite"/></p:stCondLst><p:childTnLst><p:anim calcmode="lin" valueType="num">' +
      '<p:cBhvr additive="base"><p:cTn id="2" dur="500" fill="hold"/><p:tgtEl><p:spTgt spid="3"><p:txEl>' +
      '<p:pRg st="1" end="1"/></p:txEl></p:spTgt></p:tgtEl><p:attrNameLst><p:attrName>ppt_x</p:attrName>' +
      '</p:attrNameLst></p:cBhvr><p:tavLst><p:tav tm="0"><p:val><p:strVal val="0"/></p:val></p:tav>' +
      '<p:tav tm="100000"><p:val><p:strVal val="#ppt_x"/></p:val></p:tav></p:tavLst></p:anim></p:childTnLst></p:cTn>' +
      '</p:par></p:tnLst></p:timing>',
  );
});
