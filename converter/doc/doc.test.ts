/*
 * Checks the converter from end to end: a test describes a small document as text, runs of
 * properties and raw tables, has streams turn it into bytes, converts these and looks for pieces
 * of XML in the resulting archive. parts and bodyOf serve tests that need only the main stream and
 * the table stream, while openPicture builds a whole compound file for pictures and objects. A few
 * tests call readFormField or makePlainPackage directly. Positions and lengths in the sources
 * count letters, marks and paragraph ends included, so a changed text needs changed numbers.
 */
import { describe, expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DrawingRecord } from '../escher/codes.ts';
import { DamagedFileError, EncryptedFileError, OldFileError } from '../package/SourcePackage.ts';
import { elementToText } from '../xml/XmlElement.ts';
import { Bytes } from './Bytes.ts';
import { makePackage } from './DocumentPackage.ts';
import { Table } from './FileInformation.ts';
import { readFormField } from './formField.ts';
import { makePlainPackage } from './plainText.ts';
import { type Source, set, streams, textAt, u16, u32, wideText } from './testing/makeDoc.ts';

/**
 * Converts once and returns a reader for the XML parts, so a test can look at several of them.
 * Only the stream 0Table is answered, which is why tests with pictures or embedded objects go
 * through openPicture instead.
 */
function parts({ main, table }: ReturnType<typeof streams>): (name: string) => string {
  const file = makePackage({ read: (name) => (name === '0Table' ? table : undefined) }, main, () => undefined);
  const archive = ZipArchive.open(file)!;
  return (name) => new TextDecoder().decode(archive.getFile(`word/${name}.xml`)!);
}

/**
 * The dot matches no line break, so this relies on the body being written as one line. The
 * conversion runs within this call, and its errors pass straight to the test.
 */
const bodyOf = (source: Source): string => /<w:body>(.*)<\/w:body>/.exec(parts(streams(source))('document'))![1]!;

/** A record of a drawing. */
const record = (version: number, instance: number, type: number, ...data: readonly number[]): number[] => [
  ...u16(version | (instance << 4), type),
  ...u32(data.length),
  ...data,
];
/** The drawings beside the text, of which each has some options. */
const drawings = (...shapes: readonly (readonly number[])[]): number[] => {
  // Shapes are numbered from 1025 in the order given, and the anchors and boxes in the tests name
  // them by these numbers. 1024 goes to the group that comes before them.
  const all = shapes.flatMap((options, index) =>
    record(15, 0, 0xf004, ...record(2, 202, 0xf00a, ...u32(1025 + index, 0xa00)), ...options),
  );
  const group = record(15, 0, 0xf004, ...record(2, 0, 0xf00a, ...u32(1024, 5)));
  return [...record(15, 0, 0xf000), 0, ...record(15, 0, 0xf002, ...record(15, 0, 0xf003, ...group, ...all))];
};

describe('text documents of older editions', () => {
  it('joins pieces of narrow and wide letters, with the formats of letters and paragraphs', () => {
    // Each entry of letters and paragraphs is a length with its properties. The runs of 1, 4 and 3
    // letters cover both pieces, which have 5 and 3, so runs need not end where pieces do.
    const body = bodyOf({
      text: ['a\x93b\x94\r', 'жу\r'],
      letters: [
        [1, set(0x0835, 1)],
        [4, []],
        [3, [...set(0x4a43, ...u16(28)), ...set(0x6870, 255, 0, 16, 0)]],
      ],
      paragraphs: [
        [5, set(0x2461, 1)],
        [3, [...set(0x845e, ...u16(720)), ...set(0x8460, ...u16(-360))]],
      ],
    });
    // Only the first letter is bold; the quotes after it start a run of their own. They are the
    // bytes 0x93 and 0x94 in the source and must come out as curly quotes.
    expect(body).toContain('<w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:rPr><w:b/></w:rPr>');
    expect(body).toContain('“b”</w:t>');
    // A first line of -360 is written as a hanging indent of 360, without the sign.
    expect(body).toContain('<w:ind w:left="720" w:hanging="360"/>');
    // The bytes 255, 0, 16 are red, green and blue in this order and give FF0010.
    expect(body).toContain('<w:color w:val="FF0010"/><w:sz w:val="28"/></w:rPr><w:t xml:space="preserve">жу</w:t>');
  });

  it('ends a paragraph at a column break that ends its format, and at no other', () => {
    // The format of the first paragraph covers two letters and so ends right at the first break,
    // which ends the paragraph. The second break, at position 3, lies within the next format,
    // which runs to the end, and stays inside its paragraph.
    const body = bodyOf({
      text: ['a\x0eb\x0ec\r'],
      paragraphs: [
        [2, set(0x2461, 1)],
        [4, set(0x2461, 2)],
      ],
    });
    const columnBreak = '<w:br w:type="column"/>';
    const text = (letter: string): string => `<w:t xml:space="preserve">${letter}</w:t>`;
    // The break that ended the first paragraph isn't lost: it opens the second one, in a run of
    // its own.
    const second = `<w:r>${columnBreak}</w:r><w:r>${text('b')}${columnBreak}${text('c')}</w:r></w:p>`;
    expect(body).toContain(`<w:jc w:val="center"/></w:pPr><w:r>${text('a')}</w:r></w:p>`);
    expect(body).toContain(`<w:jc w:val="right"/></w:pPr>${second}`);
  });

  it('shows no signs that only say where a program may fill in text, and all letters between others', () => {
    // 0x0855 marks letters as signs. The lone bracket at the start is marked and vanishes, while
    // the marked run of three has a letter between its brackets and is kept whole.
    const body = bodyOf({
      text: ['<a><b>\r'],
      letters: [
        [1, set(0x0855, 1)],
        [2, []],
        [3, set(0x0855, 1)],
        [1, []],
      ],
    });
    expect(body.match(/(?<=<w:t [^>]*>)[^<]*/g)).toEqual(['a&gt;', '&lt;b&gt;']);
  });

  it('writes fields, links between places, deleted and inserted text', () => {
    // The field begins at 1, its result is parted off at 8 and it ends at 10, so y stands at 11
    // and z at 12. The runs, the bookmark and the table of fields below all rest on these
    // positions.
    const text = 'x\x13 PAGE \x142\x15yz\r';
    const body = bodyOf({
      text: [text],
      letters: [
        [11, []],
        [1, [...set(0x0801, 1), ...set(0x4804, ...u16(0))]],
        [1, set(0x0800, 1)],
        [1, []],
      ],
      tables: {
        [Table.BookmarkNames]: [...u16(0xffff, 1, 0), ...wideText('here')],
        [Table.BookmarkStarts]: [...u32(11, text.length), ...u16(0, 0)],
        [Table.BookmarkEnds]: u32(12, text.length),
        [Table.ReviewAuthors]: [...u16(0xffff, 1, 0), ...wideText('Ann')],
        [Table.Fields]: [...u32(1, 8, 10, text.length), 0x13, 0, 0x14, 0, 0x15, 0x10],
      },
    });
    // The 0x10 beside the end mark in the table of fields is what locks the field, yet it has to
    // show at the beginning, before that mark is reached.
    expect(body).toContain('<w:fldChar w:fldCharType="begin" w:fldLock="1"/>');
    expect(body.match(/fldCharType="\w+"|instrText [^/]*/g)).toEqual([
      'fldCharType="begin"',
      'instrText xml:space="preserve"> PAGE <',
      'fldCharType="separate"',
      'fldCharType="end"',
    ]);
    // The bookmark opens in front of the insertion and closes before the deletion, as it covers
    // just the y from 11 to 12.
    expect(body).toMatch(/w:name="here"\/><w:ins w:id="\d" w:author="Ann"><w:r><w:t [^>]*>y</);
    expect(body).toMatch(/<w:bookmarkEnd w:id="0"\/><w:del [^>]*><w:r><w:delText [^>]*>z</);
  });

  // Two bytes for each letter, so the length written in link counts bytes, not letters: 13 letters
  // give 26.
  const address = 'http://a.org/'.split('').flatMap((letter) => u16(letter.charCodeAt(0)));
  const link = [
    ...new Array(20).fill(0),
    ...u32(3),
    0xe0,
    ...new Array(15).fill(0),
    ...u32(address.length),
    ...address,
  ];

  /** A text with a picture of 50 by 25 points that is a link, and an object with the number 77. */
  function openPicture(
    text: string,
    letters: Source['letters'],
    {
      border = [0, 0, 0, 0],
      tables = {},
      flags = 0,
    }: { border?: number[]; tables?: Source['tables']; flags?: number } = {},
  ): ZipArchive {
    // Takes the place of the outer helper of the same name within this function: here the data
    // come as one array and the instance is last, 0 unless given.
    const record = (version: number, type: number, data: readonly number[], instance = 0): number[] => [
      ...u16((instance << 4) | version, type),
      ...u32(data.length),
      ...data,
    ];
    // The 3 at the end of the options record is the number of options in it. The last option holds
    // only the length of the link, whose bytes follow behind all three entries; an option added
    // here must raise the 3 and stay before the link.
    const shape = [
      ...record(2, DrawingRecord.shapeHead, u32(1025, 0xa00), 75),
      ...record(
        3,
        DrawingRecord.options,
        [...u16(0x4104), ...u32(1), ...u16(0x3bf), ...u32(flags), ...u16(0x8382), ...u32(link.length), ...link],
        3,
      ),
    ];
    // Only the signature of a PNG file and the start of its first chunk. That is enough to be
    // known as a PNG, but it holds no image to decode.
    const png = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52];
    const picture = [
      ...record(15, DrawingRecord.shape, shape),
      ...record(0, DrawingRecord.png, [...new Array(17).fill(0), ...png], 0x6e0),
    ];
    // 1000 by 500 twentieths of a point are 50 by 25 points; the two values of 1000 behind them
    // leave that size as it is.
    const size = u16(1000, 500, 1000, 1000);
    // With the four bytes of the total length in front and the 18 zeros behind, this makes 4 + 4 +
    // 20 + 8 + 10 + 4 + 18 = 68 bytes, the number at its start. border must therefore have four
    // bytes.
    const head = [...u16(68, 100), ...new Array(20).fill(0), ...size, ...new Array(10).fill(0), ...border];
    const { main, table } = streams({ text: [text], letters, tables });
    // The picture lies at the start of Data, so the letters that show it carry the location 0. The
    // object is stored under its number with an underscore in front, here _77.
    const compound = new CompoundFile(
      writeCompoundFile({
        '0Table': table,
        Data: Uint8Array.from([...u32(68 + picture.length), ...head, ...new Array(18).fill(0), ...picture]),
        ObjectPool: { _77: { Workbook: Uint8Array.of(1, 2, 3) } },
      }),
    );
    return ZipArchive.open(makePackage(compound, main, () => undefined))!;
  }

  it('keeps objects of other programs behind their pictures', () => {
    const text = 'x\x13 EMBED Excel.Sheet.8 \x14\x01\x15\r';
    // The same property 0x6a03 says two things: on the mark before the result, which is also
    // flagged as an object, it is the number 77 of that object; on the picture letter it is a
    // place in Data.
    const archive = openPicture(text, [
      [text.length - 4, []],
      [1, [...set(0x6a03, ...u32(77)), ...set(0x080a, 1)]],
      [1, set(0x6a03, ...u32(0))],
      [2, []],
    ]);
    const body = new TextDecoder().decode(archive.getFile('word/document.xml')!);
    expect(body).toMatch(/<w:object [^>]*><v:shape [^>]*width:50pt;height:25pt[^>]*><v:imagedata r:id="rId\d+"/);
    expect(body).toMatch(/<o:OLEObject Type="Embed" ProgID="Excel.Sheet.8" [^>]*r:id="rId\d+"/);
    // The object is opened again as a compound file of its own, which shows that its streams were
    // moved over and not only named.
    const object = new CompoundFile(archive.getFile('word/embeddings/oleObject1.bin')!);
    expect(object.read('Workbook')).toEqual(Uint8Array.of(1, 2, 3));
  });

  it('draws the borders that a picture in the text has like a paragraph, and keeps its link', () => {
    const letters: Source['letters'] = [
      [1, set(0x6a03, ...u32(0))],
      [1, []],
    ];
    // The border bytes stand for a width of 8 eighths of a point, a line of kind 1 and the colour
    // number 6, which is red.
    const archive = openPicture('\x01\r', letters, { border: [8, 1, 6, 0] });
    const textOf = (part: string): string => new TextDecoder().decode(archive.getFile(part)!);
    const body = textOf('word/document.xml');
    expect(body).toContain('<a:hlinkClick r:id="rId2"/></wp:docPr>');
    expect(textOf('word/_rels/document.xml.rels')).toContain(
      'Id="rId2" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink" Target="http://a.org/"',
    );
    // The size is given in units of 12700 to the point: 50 and 25 points make 635000 and 317500,
    // and the border of one point makes 12700.
    expect(body).toMatch(/<wp:extent cx="635000" cy="317500"\/>.*<a:ln w="12700"><a:solidFill><a:srgbClr val="FF0000"/);
    // The same picture with other flags becomes a rule, whose width is a share of the space around
    // it; 100000 is the whole of it.
    const rule = openPicture('\x01\r', letters, { flags: 0x0800_0800 }).getFile('word/document.xml')!;
    expect(new TextDecoder().decode(rule)).toContain('<wp14:pctWidth>100000</wp14:pctWidth>');
  });

  it('gives lists the pictures that stand unseen in the text', () => {
    // The look of the list's numbers names picture 0 and says that a picture is used at all. Both
    // are needed, since 0 is a proper number and not a sign that there is none.
    const look = [...set(0x6887, ...u32(0)), ...set(0x4888, ...u16(1))];
    const level = [...u32(1), 23, ...new Array<number>(19).fill(0), look.length, 0, 0, 0, ...look, ...wideText('x')];
    const list = [...u16(1), ...u32(9), ...new Array<number>(22).fill(0), 1, 0, ...level];
    const letters: Source['letters'] = [
      [1, []],
      [1, set(0x6a03, ...u32(0))],
      [1, []],
    ];
    // The bookmark with the special name covers position 1 to 2, just the picture. This is how the
    // list finds it, and why the body must end after the a.
    const archive = openPicture('a\x01\r', letters, {
      tables: {
        [Table.BookmarkNames]: [...u16(0xffff, 1, 0), ...wideText('_PictureBullets')],
        [Table.BookmarkStarts]: [...u32(1, 3), ...u16(0, 0)],
        [Table.BookmarkEnds]: u32(2, 3),
        [Table.Lists]: list,
      },
    });
    const textOf = (part: string): string => new TextDecoder().decode(archive.getFile(`word/${part}.xml`)!);
    expect(textOf('document')).toMatch(/<w:body><w:p><w:r><w:t [^>]*>a<\/w:t><\/w:r><\/w:p>/);
    expect(textOf('numbering')).toMatch(/<w:numPicBullet w:numPicBulletId="0"><w:drawing>.*<a:blip r:embed="rId1"/);
    expect(textOf('numbering')).toContain('<w:lvlPicBulletId w:val="0"/>');
  });

  it('keeps who answered a comment', () => {
    const mark = [...u16(0), ...new Array<number>(24).fill(0), ...u32(-1)];
    // The main text has 4 letters and the comments 6 and 5, hence the 11 in lengths. The two
    // comment marks stand at 1 and 2. In the dates, the 1 and -1 near the end make the second
    // comment an answer to the one before it.
    const part = parts(
      streams({
        text: ['a\x05\x05\r\x05Why?\r\x05So.\r'],
        lengths: [4, 0, 0, 0, 11],
        tables: {
          [Table.CommentMarks]: [...u32(1, 2, 4), ...mark, ...mark],
          [Table.CommentTexts]: u32(0, 6, 11, 12),
          [Table.CommentDates]: [...new Array<number>(22).fill(0), ...u16(0), ...u32(1, -1, 0)],
        },
      }),
    );
    // Each comment here has a single paragraph, so the first two keys belong to the question and
    // the answer. The keys are compared with each other, not with fixed values.
    const keys = part('comments').match(/(?<=w14:paraId=")\w+/g)!;
    expect(part('commentsExtended')).toContain(`w15:paraId="${keys[1]}" w15:paraIdParent="${keys[0]}"`);
  });

  it('makes tables of cells that end with marks, some of them joined', () => {
    const inTable = set(0x2416, 1);
    const cell = (flags: number): number[] => [...u16(flags), ...new Array<number>(18).fill(0)];
    // A row is described by its number of cells, one more edge than cells, and 20 bytes for each
    // cell. The length stored in front is one more than the bytes that follow it.
    const row = (edges: readonly number[], ...flags: readonly number[]): number[] => {
      const value = [flags.length, ...u16(...edges), ...flags.flatMap(cell)];
      return [...inTable, ...set(0x2417, 1), ...set(0xd608, ...u16(value.length + 1)), ...value];
    };
    const body = bodyOf({
      text: ['a\x07b\x07\x07c\x07d\x07\x07e\r'],
      // Somebody added the second row; the end of the first one looks like what follows it.
      letters: [
        [4, []],
        [6, set(0x0801, 1)],
        [2, []],
      ],
      paragraphs: [
        [4, inTable],
        [1, row([0, 1000, 3000], 0x60, 0)],
        [4, inTable],
        [1, row([0, 1000, 2000], 0x20, 0)],
        [2, []],
      ],
    });
    // The rows end at 3000 and 2000, so the grid takes the edges of both: 0, 1000, 2000 and 3000,
    // three columns of 1000.
    expect(body.match(/<w:gridCol [^>]*>/g)).toEqual([1000, 1000, 1000].map((width) => `<w:gridCol w:w="${width}"/>`));
    // In the order of the text: the first cell opens a merge downwards and its neighbour, from
    // 1000 to 3000, spans two columns. The second row leaves the last column empty, which its row
    // properties say before its first cell carries the merge on.
    expect(body.match(/<w:(gridSpan|vMerge|gridAfter) [^>]*>/g)).toEqual([
      '<w:vMerge w:val="restart"/>',
      '<w:gridSpan w:val="2"/>',
      '<w:gridAfter w:val="1"/>',
      '<w:vMerge w:val="continue"/>',
    ]);
    // Only the second row counts as inserted, though the marked run already begins at the end mark
    // of the first. The author is empty because the letters name none.
    expect(body.match(/<w:trPr>.*?<\/w:trPr>/g)).toEqual([
      expect.stringMatching(/^<w:trPr><w:gridAfter w:val="1"\/><w:ins w:id="\d" w:author=""\/><\/w:trPr>$/),
    ]);
    expect(body).toMatch(/<\/w:tbl><w:p><w:r><w:t [^>]*>e</);
  });

  it('keeps the shares that a table and its columns have of the width around them', () => {
    const inTable = set(0x2416, 1);
    // Both cells fill 20 bytes. The first asks for a share of 1667, about a third of 5000, while
    // the second has a kind of width but no number.
    const cells = [
      ...u16(2 << 9, 1667),
      ...new Array<number>(16).fill(0),
      ...u16(1 << 9),
      ...new Array<number>(18).fill(0),
    ];
    const value = [2, ...u16(0, 1000, 3000), ...cells];
    const row = [
      ...set(0x2417, 1),
      ...set(0xd608, ...u16(value.length + 1)),
      ...value,
      ...set(0xf614, 2, ...u16(5000)),
    ];
    const widthsOf = (isAutomatic: number): string[] =>
      bodyOf({
        text: ['a\x07b\x07\x07c\r'],
        paragraphs: [
          [4, inTable],
          [1, [...inTable, ...row, ...set(0x3615, isAutomatic)]],
          [2, []],
        ],
      }).match(/(?<=<w:t(bl|c)W )[^/]*/g)!;
    // With automatic widths the shares are kept, and the cell without one falls back to its edges,
    // 3000 - 1000 = 2000. With fixed widths, below, all three come from the edges and the shares
    // are ignored.
    expect(widthsOf(1)).toEqual(['w:w="5000" w:type="pct"', 'w:w="1667" w:type="pct"', 'w:w="2000" w:type="dxa"']);
    expect(widthsOf(0)).toEqual([3000, 1000, 2000].map((width) => `w:w="${width}" w:type="dxa"`));
  });

  it('keeps what a style says of the parts of a table', () => {
    // A list of odd length gets a zero behind it so that the next one starts at an even place; the
    // stored length doesn't count that zero.
    const upx = (list: readonly number[]): number[] => [...u16(list.length), ...list, ...(list.length % 2 ? [0] : [])];
    // Wraps properties so that they hold only for the part of the table given by the number 1, the
    // first row. The length counts the two bytes of that number too.
    const ofFirstRow = (code: number, ...list: readonly number[]): number[] =>
      set(code, list.length + 2, ...u16(1), ...list);
    const fill = set(0xd687, 10, ...new Array<number>(4).fill(0), 0xff, 0, 0, 0, ...u16(0));
    // The 3 after the kind announces the three lists below: one for the table, one for paragraphs,
    // which says nothing here, and one for letters. The first and last each hold something for the
    // first row, and the result must join them in one w:tblStylePr.
    const style = [
      ...u16(105, 3 | (0xfff << 4), 3, 0, 0),
      ...[...wideText('Grid'), 0, 0],
      ...upx([...set(0x3488, 1), ...ofFirstRow(0xd66a, ...fill)]),
      ...upx(u16(0)),
      ...upx(ofFirstRow(0xca85, ...set(0x0835, 1))),
    ];
    // 18 is the length of the head behind it, the two numbers and the 14 zeros. The 10 matches the
    // five numbers at the start of the style.
    const table = [...u16(18, 1, 10), ...new Array<number>(14).fill(0), ...u16(style.length), ...style];
    const styles = parts(streams({ text: ['a\r'], tables: { [Table.Styles]: table } }))('styles');
    expect(styles).toContain(
      '<w:tblPr><w:tblStyleRowBandSize w:val="1"/></w:tblPr><w:tblStylePr w:type="firstRow"><w:rPr><w:b/></w:rPr>' +
        '<w:tcPr><w:shd w:val="clear" w:color="000000" w:fill="FF0000"/></w:tcPr></w:tblStylePr>',
    );
  });

  // Each case gives one property to all three letters of the text, the line break included. In the
  // second, 0x102 holds the flag for two lines in one as well as bracket number 1; in the third, 3
  // picks the last of the clearings.
  it.each([
    ['letters in a width of their own', set(0xca76, 8, ...u32(900, 7)), '<w:fitText w:val="900" w:id="7"/>'],
    ['two lines in one', set(0xca78, 6, ...u16(0x102), ...u32(7)), 'w:combine="1" w:combineBrackets="round"'],
    ['a line that goes on below pictures', set(0x2879, 3), '<w:br w:type="textWrapping" w:clear="all"/>'],
  ])('keeps %s', (_name, look, expected) => {
    expect(bodyOf({ text: ['a\v\r'], letters: [[3, look]] })).toContain(expected);
  });

  it('finds the texts of notes and of boxes that float beside the main one', () => {
    // The texts follow each other in one stream and lengths parts them: 4 letters for the main
    // text, 6 for the note, 5 for what belongs to headers and 4 for the box. Tables such as
    // FootnoteTexts count from the start of their own part.
    const part = parts(
      streams({
        text: ['a\x08\x02\r\x02note\r* *\r\rbox\r'],
        lengths: [4, 6, 5, 0, 0, 0, 4],
        tables: {
          [Table.FootnoteMarks]: [...u32(2, 4), ...u16(1)],
          [Table.FootnoteTexts]: u32(0, 6, 7),
          [Table.HeaderTexts]: u32(0, 5, 5, 5, 5, 5, 5),
          [Table.Anchors]: [...u32(1, 4, 1025, 0, 0, 1440, 720), ...u16(0x60 | 4), ...u32(0)],
          [Table.BoxTexts]: [...u32(0, 4), ...u16(0, 0, 0, 0, 0, 0, 0, 1025, 0, 0, 0)],
          [Table.Drawings]: drawings([]),
        },
      }),
    );
    const body = part('document');
    expect(body).toContain('<wp:positionH relativeFrom="column"><wp:posOffset>0</wp:posOffset>');
    // The anchor gives edges in twentieths of a point, each worth 635 of the units here: 1440
    // becomes 914400 and 720 becomes 457200.
    expect(body).toContain('<wp:extent cx="914400" cy="457200"/><wp:wrapNone/>');
    expect(body).toMatch(/<w:txbxContent><w:p><w:r><w:t [^>]*>box</);
    expect(body).toContain('<w:footnoteReference w:id="1"/>');
    // The separator of the notes is kept among the texts of headers, as the first of them; the
    // others are empty, since their places are all 5.
    expect(part('footnotes')).toMatch(/w:type="separator" w:id="-1"><w:p><w:r><w:t [^>]*>\* \*</);
    expect(part('footnotes')).toMatch(/<w:footnote w:id="1"><w:p><w:r><w:footnoteRef\/><w:t [^>]*>note</);
  });

  it('keeps room in the text for a shape that stands there as a letter does', () => {
    // The anchor at 10 is the drawing mark right behind the separator of the field, followed by a
    // picture letter. Within such a field the shape must stand in the line, between a and b, and
    // not float.
    const body = bodyOf({
      text: ['a\x13 SHAPE \x14\x08\x01\x15b\r'],
      tables: {
        [Table.Anchors]: [...u32(10, 14, 1025, 0, 0, 1440, 720), ...u16(0x60 | 4), ...u32(0)],
        [Table.Drawings]: drawings([]),
      },
    });
    expect(body).toMatch(/>a<.*<wp:inline [^>]*><wp:extent cx="914400" cy="457200"\/>.*>b</);
  });

  it('links the boxes through which a text runs', () => {
    // Both boxes name text 1 in the upper half of their option and their own place in the chain, 0
    // or 1, in the lower half.
    const place = (id: number): number[] => [...u32(id, 0, 0, 1440, 720), ...u16(0x60 | 4), ...u32(0)];
    const ofText = (part: number): number[] => record(3, 1, 0xf00b, ...u16(128), ...u32(0x1_0000 | part));
    const body = bodyOf({
      text: ['\x08\x08\rone two\r'],
      lengths: [3, 0, 0, 0, 0, 0, 8],
      tables: {
        [Table.Anchors]: [...u32(0, 1, 3), ...place(1025), ...place(1026)],
        [Table.BoxTexts]: [...u32(0, 8), ...u16(0, 0, 0, 0, 0, 0, 0, 1025, 0, 0, 0)],
        [Table.BoxBreaks]: [...u32(0, 4, 8), ...u16(0, 0, 0, 0, 0, 0)],
        [Table.Drawings]: drawings(ofText(0), ofText(1)),
      },
    });
    // The whole text goes into the first box, though the breaks place its second half, from 4 on,
    // in the other. The second box only points to the first by its id and says that it comes next.
    expect(body.match(/<wps:(?:txbx|linkedTxbx)[^>]*>|(?<=<w:t [^>]*>)[^<]*/g)).toEqual([
      '<wps:txbx id="1">',
      'one two',
      '<wps:linkedTxbx id="1" seq="1"/>',
    ]);
  });

  it('finds notes though the text before them is lost', () => {
    // The first piece, three letters long, points far behind the data, so the main text can't be
    // read. The second points to where the note really lies; its place is doubled because the bit
    // 0x40000000 marks narrow letters.
    const pieces = [...u32(0, 3, 8), ...u16(0), ...u32(0x40000000 | 0xfffff0), ...u16(0, 0)];
    pieces.push(...u32(0x40000000 | ((textAt + 3) * 2)), ...u16(0));
    const part = parts(
      streams({
        text: ['a\x02\rnote\r'],
        lengths: [3, 5],
        tables: {
          [Table.Pieces]: [2, ...u32(pieces.length), ...pieces],
          [Table.FootnoteMarks]: [...u32(1, 3), ...u16(1)],
          [Table.FootnoteTexts]: u32(0, 5, 6),
        },
      }),
    );
    // The note keeps its number although the mark that refers to it was in the lost piece.
    expect(part('footnotes')).toMatch(/<w:footnote w:id="1"><w:p><w:r><w:t [^>]*>note</);
  });

  it('refuses what is protected, and reads what it can of damaged files', () => {
    expect(() => bodyOf({ text: ['a\r'], flags: 0x100 })).toThrow(EncryptedFileError);
    // Each round copies both streams afresh and changes one byte in each, so damage doesn't add
    // up. 37 shares no factor with 744, so the 299 rounds hit different places in the head.
    const whole = streams({ text: ['one\rtwo\r'] });
    for (let seed = 1; seed < 300; seed++) {
      const main = whole.main.slice();
      const table = whole.table.slice();
      main[154 + ((seed * 37) % 744)] = seed;
      table[(seed * 7) % table.length] = seed * 11;
      try {
        parts({ main, table });
      } catch (error) {
        // Reading damaged data without an error is fine; any error of another kind, such as a
        // TypeError from a missing value, fails the test.
        expect(error).toBeInstanceOf(DamagedFileError);
      }
    }
  });

  it('keeps what letters and paragraphs looked like before somebody changed them', () => {
    // The 7 is the length of what follows: one byte for whether there was a change, two for the
    // author and four for the time.
    const changed = (code: number): number[] => set(code, 7, 1, ...u16(0), ...u32(0));
    // In both lists a dividing property parts old from new. Bold stands before it and italic after
    // it, so the present look has both and the former only bold; the paragraph was centred and is
    // now at the right.
    const body = bodyOf({
      text: ['a\r'],
      letters: [[2, [...set(0x0835, 1), ...set(0x2a83, 1), ...changed(0xca89), ...set(0x0836, 1)]]],
      paragraphs: [[2, [...set(0x2403, 1), ...set(0x2664, 1), ...changed(0xc66f), ...set(0x2403, 2)]]],
      tables: { [Table.ReviewAuthors]: [...u16(0xffff, 1, 0), ...wideText('Ann')] },
    });
    expect(body).toMatch(/<w:jc w:val="right"\/>.*<w:pPrChange [^>]*w:author="Ann"><w:pPr><w:jc w:val="center"\/>/);
    expect(body).toMatch(/<w:r><w:rPr><w:b\/><w:i\/><w:rPrChange [^>]*w:author="Ann"><w:rPr><w:b\/><\/w:rPr>/);
  });

  it('keeps which numbers paragraphs had before somebody numbered them otherwise', () => {
    // Builds 128 bytes in three parts: 28 with the author, the places of the numbers in the text
    // and their formats, then nine numbers of four bytes, 36 in all, and the old text filled up to
    // 64.
    const about = (letters: string): number[] => {
      const start = [1, 0, ...u16(0), ...u32(0), ...[1, 3, 0, 0, 0, 0, 0, 0, 0], ...[0, 4, 0, 0, 0, 0, 0, 0, 0], 0, 0];
      const text = [...u16(letters.length), ...wideText(letters).slice(2)];
      return [...start, ...u32(2, 3, 0, 0, 0, 0, 0, 0, 0), ...text, ...Array(64 - text.length).fill(0)];
    };
    const numbered = [...set(0x260a, 0), ...set(0x460b, ...u16(1))];
    const body = bodyOf({
      text: ['a\rb\r'],
      paragraphs: [
        [2, [...numbered, ...set(0xc645, 128, ...about('\0.\x01)'))]],
        [4, [...numbered, ...set(0xc645, 128, ...about(''))]],
      ],
      tables: { [Table.ReviewAuthors]: [...u16(0xffff, 1, 0), ...wideText('Ann')] },
    });
    // The places 1 and 3 count from one and point to the two control letters in the text. Each is
    // replaced by its level, number and format, so level 1 with number 2 and format 0 becomes
    // %1:2:0: and the dot and bracket stay.
    expect(body).toMatch(/<w:numId [^>]*><w:numberingChange [^>]*w:author="Ann" w:original="%1:2:0:.%2:3:4:\)"/);
    // Without an old text there was no number before, so the second paragraph counts as newly
    // numbered and not as numbered otherwise.
    expect(body).toMatch(/<w:numId [^>]*><w:ins [^>]*w:author="Ann"\/><\/w:numPr>/);
  });

  it('keeps the colour of pages, how a section was before, and what may be changed though all else is protected', () => {
    // The lowest byte of a stored colour is red, so 0x0000ff must come out as FF0000. The 2 is the
    // number of options in the record.
    const options = record(3, 2, 0xf00b, ...u16(385), ...u32(0x0000ff), ...u16(447), ...u32(0x10_0010));
    const ground = record(15, 0, 0xf004, ...record(2, 1, 0xf00a, ...u32(1025, 0xc00)), ...options);
    // The names are empty; what counts is the number behind each. 0xffff stands for everyone, and
    // 1 for the first of PermittedPeople, so these are counted from one.
    const people = [...u16(0xffff, 2, 8), ...u16(0, 0xffff, 0, 0, 0), ...u16(0, 1, 0, 0, 0)];
    const landscape = set(0x301d, 2);
    const part = parts(
      streams({
        text: ['abcd\r'],
        sections: [
          [5, [...landscape, ...set(0x3239, 1), ...set(0xd243, 7, 1, ...u16(0), ...u32(0)), ...set(0x301d, 1)]],
        ],
        tables: {
          [Table.ReviewAuthors]: [...u16(0xffff, 1, 0), ...wideText('Ann')],
          [Table.Drawings]: [...record(15, 0, 0xf000), 0, ...record(15, 0, 0xf002, ...ground)],
          [Table.PermissionNames]: people,
          [Table.PermissionStarts]: [...u32(0, 2, 5), ...u16(0, 0, 0, 1, 0, 0)],
          [Table.PermissionEnds]: [...u32(1, 3, 5), ...u16(0, 0, 1, 0)],
          [Table.PermittedPeople]: [...u16(0xffff, 1, 0), ...wideText('Bo')],
        },
      }),
    );
    const body = part('document');
    expect(body).toContain('<w:background w:color="FF0000"/>');
    expect(body).toMatch(
      /w:orient="portrait"\/>.*<w:sectPrChange [^>]*w:author="Ann"><w:sectPr><w:pgSz [^>]*w:orient="landscape"/,
    );
    // The ranges go from 0 to 1 and from 2 to 3, which is just the a and the c; the letters
    // between and after them stay protected.
    expect(body).toMatch(/<w:permStart w:id="0" w:edGrp="everyone"\/><w:r><w:t [^>]*>a<.*<w:permEnd w:id="0"\/>/);
    expect(body).toMatch(/<w:permStart w:id="1" w:ed="Bo"\/><w:r><w:t [^>]*>c<.*<w:permEnd w:id="1"\/>/);
  });

  it('keeps what fields and macros remember, and which styles are offered', () => {
    // All names come first, each with four more bytes, and the values follow in the same order, so
    // a value is matched to its name only by its place.
    const variables = [...u16(0xffff, 2, 4), ...['Client', 'No'].flatMap((name) => [...wideText(name), ...u32(0)])];
    // The number of entries, 2, stands at byte 6 and the entries begin at byte 22. The second
    // belongs to "heading 1": 0x98 is 9 * 16 + 8, priority 9 with the flag for quick styles.
    const offers = [...u16(0, 10, 1, 2), ...u16(0, 0, 0, 0, 0, 0, 4), ...u32(8, 0x98)];
    const part = parts(
      streams({
        text: ['a\r'],
        tables: {
          [Table.Variables]: [...variables, ...wideText('Tea'), ...wideText('7')],
          [Table.Styles]: [...u16(offers.length), ...offers],
        },
      }),
    );
    expect(part('settings')).toContain(
      '<w:docVars><w:docVar w:name="Client" w:val="Tea"/><w:docVar w:name="No" w:val="7"/></w:docVars>',
    );
    expect(part('styles')).toMatch(
      /<w:latentStyles .*<w:lsdException w:name="heading 1" w:uiPriority="9" [^>]*w:qFormat="1"/,
    );
  });

  it('keeps how a table looked before somebody changed it', () => {
    const inTable = set(0x2416, 1);
    const cells = [1, ...u16(0, 1000), ...new Array<number>(20).fill(0)];
    const fill = (red: number): number[] => set(0xd612, 10, ...new Array<number>(4).fill(0), red, 0, 0, 0, ...u16(0));
    // Cells and the first fill stand before the dividing property; the height and the second fill
    // come after it.
    const row = [
      ...[...inTable, ...set(0x2417, 1), ...set(0xd608, ...u16(cells.length + 1)), ...cells, ...fill(1)],
      ...[...set(0x3668, 1), ...set(0xd667, 7, 1, ...u16(0), ...u32(0)), ...set(0x9407, ...u16(500)), ...fill(2)],
    ];
    const body = bodyOf({
      text: ['a\x07\x07'],
      paragraphs: [
        [2, inTable],
        [1, row],
      ],
      tables: { [Table.ReviewAuthors]: [...u16(0xffff, 1, 0), ...wideText('Ann')] },
    });
    // The old row properties are empty because the height was only added by the change, while the
    // cell has both its old and its new fill. Nothing about the table as a whole changed, so no
    // change of it may be written.
    expect(body).toMatch(/<w:trHeight [^>]*\/><w:trPrChange w:id="\d" w:author="Ann"><w:trPr\/><\/w:trPrChange>/);
    expect(body).toMatch(/w:fill="020000"\/><w:tcPrChange [^>]*><w:tcPr><w:shd [^>]*w:fill="010000"/);
    expect(body).not.toContain('tblPrChange');
  });

  it('takes what a saving in haste has put beside the text: other styles, and cells that came and went', () => {
    const inTable = set(0x2416, 1);
    const cells = [2, ...u16(0, 1000, 2000), ...new Array<number>(40).fill(0)];
    const row = [...inTable, ...set(0x2417, 1), ...set(0xd608, ...u16(cells.length + 1)), ...cells];
    // A cell of 500 comes in front, and the last one goes.
    const changes = [
      ...set(0x7621, 0, 1, ...u16(500)),
      ...set(0x5622, 2, 3),
      ...set(0x4600, ...u16(0)),
      ...inTable,
      ...set(0x2417, 1),
    ];
    // The text is cut at 4 so that the mark which ends the row is a piece of its own. The final 1
    // ties the list of changes to that piece alone; the first piece carries 0 and stays as it is.
    const pieces = [...u32(0, 4, 5), ...u16(0), ...u32(0x40000000 | (textAt * 2)), ...u16(0, 0)];
    pieces.push(...u32(0x40000000 | ((textAt + 4) * 2)), ...u16(1));
    const body = bodyOf({
      text: ['a\x07b\x07\x07'],
      paragraphs: [
        [4, inTable],
        [1, row],
      ],
      tables: { [Table.Pieces]: [1, ...u16(changes.length), ...changes, 2, ...u32(pieces.length), ...pieces] },
    });
    expect(body.match(/<w:gridCol [^>]*>/g)).toEqual(['<w:gridCol w:w="500"/>', '<w:gridCol w:w="1000"/>']);
  });

  it('shows the sign that a field asks for', () => {
    // The field has no separator and no result in the text, so both must be made from its code.
    // With a font given, numbers below 256 move up by 0xF000: 183 is 0xB7 and becomes F0B7.
    expect(bodyOf({ text: ['\x13 SYMBOL 183 \\f "Symbol" \\s 10 \x15\r'] })).toContain(
      'w:fldCharType="separate"/></w:r><w:r><w:sym w:font="Symbol" w:char="F0B7"/></w:r>',
    );
  });

  it('reads formulas that name cells as other programs do', () => {
    // The angle brackets around the cells are dropped from the code, while the rest of it, spaces
    // included, stays as written.
    expect(bodyOf({ text: ['\x13 =SUM(<A1:A3>) \x146\x15\r'] })).toContain('> =SUM(A1:A3) <');
  });

  it('reads what a field of a form says of itself', () => {
    // Each text has its length in front and two zero bytes behind, which that length doesn't
    // count.
    const texts = (...all: readonly string[]): number[] => all.flatMap((text) => [...wideText(text), 0, 0]);
    const fieldOf = (...field: readonly number[]): string => {
      // The first number is the length of all data and the second that of the head, which is just
      // these 4 + 2 = 6 bytes.
      const data = [...u32(6 + field.length), ...u16(6), ...field];
      return elementToText(readFormField(new Bytes(Uint8Array.from(data)), 0)!);
    };
    // The 12 is the greatest length of the input. The texts are told apart only by their order, so
    // empty ones must be kept: the help is the fourth.
    const text = fieldOf(...u32(-1), ...u16(0x280, 12, 0), ...texts('Name', 'Ann', '', 'Who?', '', '', ''));
    expect(text).toContain('<w:name w:val="Name"/><w:enabled w:val="0"/><w:calcOnExit w:val="0"/>');
    expect(text).toContain('<w:helpText w:type="text" w:val="Who?"/>');
    expect(text).toContain('<w:textInput><w:type w:val="regular"/><w:default w:val="Ann"/><w:maxLength w:val="12"/>');
    const list = [...u16(0xffff, 2, 0), ...wideText('tea'), ...wideText('milk')];
    // The lowest bits give kind 2, a list, and the chosen entry stands above them, so 1 << 2 picks
    // number 1, the second one. A list has a number where a text field has its default text, hence
    // the u16 between the texts.
    const choice = fieldOf(
      ...u32(-1),
      ...u16(2 | (1 << 2), 0, 0),
      ...texts('Drink'),
      ...u16(0),
      ...texts('', '', '', '', ''),
      ...list,
    );
    expect(choice).toMatch(/<w:ddList><w:result w:val="1"\/>.*<w:listEntry w:val="tea"\/><w:listEntry w:val="milk"\/>/);
  });

  it('knows what is protected, and how notes are numbered', () => {
    // Starts out as zeros, so only the bytes set below differ from a plain record. Their places
    // are fixed by the format and must not be shifted.
    const record = new Uint8Array(616);
    // Notes beneath the text, from the third on; at the end of each section, in capital letters.
    record.set([0x40, 0, 3 << 2], 0);
    record[7] = 2;
    record.set(u32(0x64ce_dc7e), 78);
    record.set([3], 494);
    // The rules of Western documents but one, and a letter of one's own that begins no line.
    record.set(u32(0x10_d000), 84);
    // The 1 and the 0 count the letters that may begin no line and those that may end none; the
    // one letter that follows, 0x3001, is therefore of the first sort.
    record.set(u16(0x91, 1, 0, 0x3001), 90);
    record[512] = 12;
    const settings = parts(streams({ text: ['a\r'], tables: { [Table.Settings]: [...record] } }))('settings');
    // Only the length of the hash is checked: 28 letters are what 20 bytes take in base64.
    expect(settings).toMatch(/<w:documentProtection w:edit="forms" w:enforcement="1"[^>]* w:hash="[^"]{28}"/);
    expect(settings).toContain('<w:pos w:val="beneathText"/><w:numFmt w:val="decimal"/><w:numStart w:val="3"/>');
    expect(settings).toContain('<w:pos w:val="sectEnd"/><w:numFmt w:val="upperLetter"/>');
    expect(settings).toContain('<w:noLineBreaksBefore w:lang="ja-JP" w:val="、"/>');
    expect(settings).toMatch(
      /<w:compat><w:doNotExpandShiftReturn\/><w:doNotUseHTML\w+\/><w:useNormal.*<w:splitPgBreakAndParaMark\/>/,
    );
  });

  it('takes the plain text of still older editions, in the letters of its fonts, and of pieces', () => {
    // The last two letters are the bytes 0xe4 and 0xe0, which mean different letters in different
    // code pages. The first four letters form the piece that make moves when it gets flags.
    const text = 'a\tb\r\x13 DATE \x14now\x15 \xe4\xe0\r';
    const bytes = [...text].map((letter) => letter.charCodeAt(0));
    const make = (flags: number, language: number, charset = 0): Uint8Array => {
      const main = new Uint8Array(600);
      main.set(u16(0xa5dc, 101, 0, language, 0, flags));
      main.set(u32(400), 24);
      main.set(u32(text.length), 52);
      // With flags set, the first four bytes are stored behind all the others. Only a reader that
      // follows the pieces below gets the text in its right order.
      main.set(flags ? [...bytes.slice(4), ...bytes.slice(0, 4)] : bytes, 400);
      const pieces = [
        ...u32(0, 4, text.length),
        ...u16(0),
        ...u32(400 + text.length - 4),
        ...u16(0, 0),
        ...u32(400, 0),
      ];
      main.set([2, ...u32(pieces.length), ...pieces], 500);
      main.set(u32(500, 5 + pieces.length), 352);
      // The charset is byte 6 of the font's entry, so a test can give the font letters other than
      // those of the language.
      main.set([9, 0, 7, 0, 0, 0, charset, 0, 65], 560);
      main.set(u32(560, 10), 208);
      return main;
    };
    const textsOf = (main: Uint8Array): string[] => {
      const losses: string[] = [];
      const file = ZipArchive.open(makePlainPackage(new Bytes(main), (loss) => losses.push(loss)))!;
      expect(losses).toEqual(['all but its main text is left out']);
      const body = new TextDecoder().decode(file.getFile('word/document.xml')!);
      return body.match(/(?<=preserve">)[^<]*/g)!;
    };
    // The code of the field is left out and only its result stays; the tab and the paragraph end
    // part the texts.
    expect(textsOf(make(0, 0x409))).toEqual(['a', 'b', 'now äà']);
    expect(textsOf(make(4, 0x419))).toEqual(['a', 'b', 'now да']);
    // The language alone would give the Western letters of the first case; charset 204 of the font
    // is Cyrillic and goes before it.
    expect(textsOf(make(0, 0x409, 204))).toEqual(['a', 'b', 'now да']);
    // Dropping the first byte shifts all others, so the number that marks the format no longer
    // stands at the start.
    expect(() => makePlainPackage(new Bytes(make(0, 0x409).subarray(1)), () => undefined)).toThrow(DamagedFileError);
    const asian = new Bytes(Uint8Array.of(...u16(0xa699), ...new Array(99).fill(0)));
    expect(() => makePlainPackage(asian, () => undefined)).toThrow(OldFileError);
  });
});
