/*
 * Builds the bytes of a small presentation for tests. Numbers become little-endian bytes, atom and
 * box wrap these in records, and the constants combine such records into a document and its pages.
 * makePpt then writes the parts one behind the other, remembers where each begins, and ends with a
 * directory, an edit record that points to it and a user record that points to the edit. Parts are
 * numbered from 1 by their order, and the records refer to each other by these numbers, so moving
 * a part breaks the references.
 */
import { zlibSync } from 'fflate';
import { makeProject } from '../../compound/testing/makeProject.ts';
import { writeCompoundFile } from '../../compound/writeCompoundFile.ts';

type Bytes = readonly number[];

/**
 * Lowest byte first: 0x1234 in two bytes gives 0x34, 0x12. Division keeps values from 0x8000_0000
 * upwards positive, which signed shifts would not; what exceeds the size is cut off.
 */
const numbers = (size: number, values: Bytes): number[] =>
  values.flatMap((value) => Array.from({ length: size }, (_, index) => Math.floor(value / 256 ** index) % 256));
export const u16 = (...values: Bytes): number[] => numbers(2, values);
export const u32 = (...values: Bytes): number[] => numbers(4, values);
export const letters = (text: string): number[] => [...text].map((letter) => letter.charCodeAt(0));
/**
 * Unlike the text records below, this ends with a zero letter.
 */
export const wide = (text: string): number[] => u16(...letters(text), 0);
/**
 * The head takes eight bytes: the version in the low four bits with the instance above it, the
 * type, and the length of the data without the head. Version 15 and instance 1 give 15 | 16, so 1f
 * 00.
 */
const record = (version: number, type: number, instance: number, data: Bytes): number[] => [
  ...u16(version | (instance << 4), type),
  ...u32(data.length),
  ...data,
];
export const atom = (type: number, instance: number, ...data: Bytes[]): number[] =>
  record(0, type, instance, data.flat());
/**
 * Version 15 marks a record that holds other records, where an atom with version 0 holds plain
 * data.
 */
export const box = (type: number, instance: number, ...records: Bytes[]): number[] =>
  record(15, type, instance, records.flat());

const text = (instance: number, words: string): number[] => atom(4026, instance, numbers(2, letters(words)));

export const plainToken = 0xe391c05f;
export const encryptedToken = 0xf3d1c4df;
/**
 * The fields follow the order that readHead expects: geometry, eight placeholders, master, notes,
 * flags. The master's number is the one that the document's list gives to part 2.
 */
const head = (flags: number, notes = 0): number[] =>
  atom(1007, 0, u32(1), [13, 14, 0, 0, 0, 0, 0, 0], u32(0x8000_0000, notes), u16(flags, 0));
/**
 * The kind of shape is stored as the instance of the inner atom, not in its data.
 */
const shape = (type: number, ...records: Bytes[]): number[] =>
  box(0xf004, 0, atom(0xf00a, type, u32(1025, 0xa00)), ...records);
const place = atom(0xf010, 0, u16(576, 0, 1152, 1728));
const drawing = (...shapes: Bytes[]): number[] =>
  box(1036, 0, box(0xf002, 0, box(0xf003, 0, box(0xf004, 0, atom(0xf00a, 0, u32(1024, 5))), ...shapes)));

/** With a click and applause, each paragraph flies in from the left. */
const flight = box(4116, 0, atom(4081, 0, u32(0, 0x410, 3, 0), u16(1, 1), [2, 12, 0, 0, 0, 0, 0, 0]));
/**
 * Only the signature and the beginning of the first chunk, so there is no image to decode.
 */
const png = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52];
const blip = record(0, 0xf01e, 0x6e0, [...new Array(17).fill(0), ...png]);
const storedPicture = record(2, 0xf007, 6, [...new Array(36).fill(0), ...blip]);
/** The paragraphs of the first slide's title have a picture before them. */
const bullets = [
  ...box(2040, 0, atom(2041, 3, [6, 0], blip)),
  ...box(4014, 0, atom(4015, 0, u32(256, 0)), atom(4012, 0, u32(1 << 23), u16(3), u32(0, 0))),
];
/** One cell whose text runs downwards, with a line from corner to corner. */
const inTable = atom(0xf00f, 0, u32(0, 0, 600, 600));
/**
 * The option with value 1 sets the bit that isTable looks for. The box and the line both fill the
 * same square of 600, so the edges are 0 and 600 and the table has one cell.
 */
const table = box(
  0xf003,
  0,
  box(
    0xf004,
    0,
    atom(0xf00a, 0, u32(1026, 0x201)),
    ...[atom(0xf009, 0, u32(0, 0, 600, 600)), atom(0xf010, 0, u16(0, 0, 600, 600)), atom(0xf00b, 1, u16(927), u32(1))],
  ),
  shape(1, inTable, atom(0xf00b, 1, u16(136), u32(3))),
  shape(20, inTable, atom(0xf00b, 1, u16(448), u32(0xff))),
);
/**
 * A name and its data side by side, the pair that laterRecords searches for.
 */
const laterTag = (name: string, ...records: Bytes[]): number[] =>
  box(5002, 0, text(0, name), atom(5003, 0, ...records));
const laterPart = (name: string, ...records: Bytes[]): number[] => box(5000, 0, laterTag(name, ...records));
/**
 * Object 7, whose file is part 4; the picture on the slide refers to it by the 7.
 */
const program = [...atom(4035, 0, u32(1, 0, 7, 0, 4, 0)), ...atom(4026, 2, numbers(2, letters('Excel.Sheet.8')))];
const sheet = writeCompoundFile({ Workbook: Uint8Array.of(1, 2, 3) });
/** A row of a sheet that lies elsewhere. */
const linkText = (text: string): number[] => [...u32(text.length + 1), ...letters(text), 0];
/**
 * Sixteen bytes of an identifier, of which only the first one differs between kinds.
 */
const idOf = (kind: number): number[] => [kind, 3, 0, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0x46];
const linkedSheet = writeCompoundFile({
  '\x01Ole': Uint8Array.from([
    ...[
      ...u32(0x2000001, 1, 1, 0, 0, 0, 0),
      ...idOf(3),
      ...u16(0),
      ...linkText('C:\\my books\\a.xls'),
      ...u16(0xffff, 0xdead),
    ],
    ...[...new Array(24).fill(0), ...idOf(4), ...linkText('!'), ...linkText('S!R1')],
  ]),
});
/**
 * Object 10, whose file is part 6, the sheet that holds a link.
 */
const linked = [...atom(4035, 0, u32(1, 1, 10, 0, 6, 0)), ...atom(4026, 2, numbers(2, letters('Excel.Sheet.8')))];
const macros = writeCompoundFile(makeProject('Sub Hello()'));
const applause = box(2022, 0, ...[text(0, 'Applause'), text(1, '.WAV'), text(2, '3'), atom(2023, 0, letters('RIFF'))]);
/**
 * Objects 8 and 9, which two of the slide's pictures name.
 */
const media = [
  ...box(4111, 0, atom(4100, 0, u32(8, 0)), atom(4115, 0, u32(3, 4))),
  ...box(4102, 0, box(4101, 0, atom(4100, 0, u32(9, 0)), text(0, 'C:\\My films\\a.avi'))),
];

/**
 * This is always part 1. It names the other parts by number: 2 for the master, 3 for the slide, 5
 * for the macros, 7 for the master of notes and hand-outs, and 8 for the notes. An empty password
 * leaves out its tag.
 */
const documentWith = (password: string): number[] =>
  box(
    1000,
    0,
    box(1033, 0, box(4044, 0, program), box(4046, 0, linked), media),
    box(2020, 0, applause),
    box(
      2000,
      0,
      box(1018, 0, atom(1022, 0, [0, 0, 1]), atom(1019, 7, u32(0, 2000)), atom(1019, 7, u32(1, 99))),
      box(1023, 0, atom(1024, 0, u32(5, 1, 2))),
      box(5000, 0, laterTag('___PPT9', bullets), password ? laterTag('___PPT10', text(3, password)) : []),
    ),
    box(1035, 0, box(0xf000, 0, box(0xf001, 1, storedPicture))),
    // Notes and hand-outs have one master here, and one heading.
    box(4057, 4, atom(4058, 0, u16(0, 0x10)), text(1, 'Board')),
    box(4080, 2, atom(1011, 0, u32(8, 0, 0, 300, 0))),
    atom(1001, 0, u32(5760, 4320, 4320, 5760, 5, 10, 7, 7), u16(1, 0), [0, 0, 0, 0]),
    box(
      1010,
      0,
      box(2005, 0, atom(4023, 0, numbers(2, letters('Georgia')), new Array(54).fill(0))),
      atom(4009, 0, u32(7), u16(0, 0x407, 0)),
    ),
    box(4080, 1, atom(1011, 0, u32(2, 0, 0, 0x8000_0000, 0))),
    // A show of the first slide, again and again.
    atom(1025, 0, u32(0, 0), u16(0, 0), wide('Short'), new Array(52).fill(0), [0x89, 0, 0, 0]),
    box(1040, 0, box(1041, 0, atom(4026, 0, wide('Short')), atom(1042, 0, u32(256)))),
    box(
      4080,
      0,
      atom(1011, 0, u32(3, 0, 1, 256, 0)),
      atom(3999, 0, u32(0)),
      atom(4008, 0, letters('Bold\rplain')),
      atom(4001, 0, u32(11), u16(0), u32(0), u32(5, 1), u16(1), u32(6, 0)),
      // The first word is checked already, and French.
      atom(4010, 0, u32(5, 3), u16(1, 0x40c), u32(6, 0)),
    ),
  );

/**
 * The master becomes part 2 and the slide part 3, as the document comes before them.
 */
const pages = [
  box(
    1016,
    0,
    head(7),
    // One level, centred, in 44 points of the first font.
    atom(4003, 0, u16(1), u32(0x800), u16(1), u32(0x3_0000), u16(0, 44)),
    drawing(shape(1, atom(0xf010, 0, u16(100, 100, 5000, 900)), box(0xf011, 0, atom(3011, 0, u32(0), [1, 0, 0, 0])))),
    atom(2032, 1, u32(0xffffff, 0, 0x808080, 0, 0x0000ff, 0, 0, 0)),
  ),
  box(
    1006,
    0,
    head(7, 300),
    drawing(
      shape(1, box(0xf011, 0, atom(3011, 0, u32(0), [13, 0, 0, 0]), flight), box(0xf00d, 0, atom(3998, 0, u32(0)))),
      // An arrow with a thinner shaft, filled by the scheme.
      shape(13, place, atom(0xf00b, 2, u16(328), u32(8100), u16(385), u32(0x0800_0004))),
      table,
      // Pictures of a sheet, of a sound, of a film and of a sheet elsewhere.
      ...[7, 8, 9, 10].map((object) =>
        shape(75, place, atom(0xf00b, 1, u16(0x4104), u32(1)), box(0xf011, 0, atom(3009, 0, u32(object)))),
      ),
    ),
    // A wipe to the right, in medium speed and with applause, and the next slide after two seconds.
    atom(1017, 0, u32(2000, 3), [2, 10], u16(0x411), [1, 0, 0, 0]),
    laterPart(
      '___PPT10',
      box(
        12000,
        0,
        ...[text(0, 'Ann Lee'), text(1, 'Why\rso?'), text(2, 'AL')],
        atom(12001, 0, u32(1), u16(2004, 5, 4, 6, 7, 8, 9, 0), u32(10, 20)),
      ),
    ),
  ),
];

// Parts 4, 5 and 6, in this order. Instance 1 says that the data is packed and begins with its
// unpacked size, which storedFile relies on.
for (const file of [sheet, macros, linkedSheet]) pages.push(atom(4113, 1, u32(file.length), [...zlibSync(file)]));

const heading = [...atom(3999, 0, u32(4)), ...atom(4008, 0, letters('*')), ...atom(4089, 0, u32(0))];
// Parts 7 and 8: the master that notes and hand-outs share, and the notes of the slide.
pages.push(
  box(4041, 0, drawing(shape(1, box(0xf011, 0, atom(3011, 0, u32(0), [10, 0, 0, 0])), box(0xf00d, 0, heading)))),
  box(1008, 0, drawing()),
);

/** What encrypts the parts of a presentation, each by its number, and the parameters of it. */
export interface Protection {
  readonly parameters: Bytes;
  /**
   * Changes the bytes in place; the length stays, so the places remain right.
   */
  encrypt(id: number, part: Uint8Array): void;
}

/** A presentation of one slide. It may have a password for changes. */
export function makePpt(token = plainToken, earlierEdit = 0, protection?: Protection, password = ''): Uint8Array {
  const places: number[] = [];
  const stream: number[] = [];
  for (const [index, page] of [documentWith(password), ...pages].entries()) {
    places.push(stream.length);
    const bytes = Uint8Array.from(page);
    // The whole part is encrypted, with the heads of its records, before it joins the stream.
    protection?.encrypt(index + 1, bytes);
    stream.push(...bytes);
  }
  // The parameters stay readable and become the last part, number 9 behind the eight others.
  if (protection) {
    places.push(stream.length);
    stream.push(...atom(0x2f14, 0, protection.parameters));
  }
  const directory = stream.length;
  // One entry holds the count above bit 20 and the first number below it: eight parts give
  // 0x800001, followed by their places.
  stream.push(...atom(6002, 0, u32((places.length << 20) | 1, ...places)));
  const edit = stream.length;
  const session = protection ? u32(places.length) : [];
  // Any earlierEdit but zero makes the edit name its own place as the one before it, a chain
  // without end. Only a protected file has the further field with the number of the parameters.
  stream.push(...atom(4085, 0, u32(256, 0, earlierEdit && edit, directory, 1, 4), u16(0, 0), session));
  return writeCompoundFile({
    'PowerPoint Document': Uint8Array.from(stream),
    'Current User': Uint8Array.from(atom(4086, 0, u32(20, token, edit))),
  });
}
