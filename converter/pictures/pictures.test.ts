/*
 * Feeds the picture readers tiny files made byte by byte and compares the pixels, points or
 * verdicts that come back with values worked out by hand. Small builders supply the fixed frame of
 * a format, such as a BMP header or a TIFF directory, and the cases add only the bytes under test.
 * Most results are flat lists of channel values, row by row from the top. The older command
 * pictures go through two formats: they are turned into a PNG or a drawing first, and that result
 * is read again. No state is shared between tests except constant tables.
 */
import { zlibSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { decodeBmp } from './dib.ts';
import { decodeGif } from './gif.ts';
import { findHeavyPictures } from './heavyPictures.ts';
import { isDamagedJpeg, readJpeg } from './jpeg.ts';
import type { Pixels } from './Pixels.ts';
import { isPict, shownPict } from './pict.ts';
import { cropPng, decodePng, type Png, readPng } from './png.ts';
import { standInPicture } from './standInPicture.ts';
import { readPathData } from './svg/pathData.ts';
import { textsOfDrawings } from './textsOfDrawing.ts';
import { decodeTiff } from './tiff.ts';

/**
 * A grey picture of 9 by 5 pixels with 8 bits each, unless the fields say otherwise. The packed
 * rows are empty by default, so a test that decodes has to give its own, and their length must fit
 * the width, height and depth in force.
 */
const png = (fields: Partial<Png>): Png => ({
  width: 9,
  height: 5,
  depth: 8,
  colorType: 0,
  isInterlaced: false,
  palette: new Uint8Array(),
  transparency: undefined,
  density: undefined,
  packed: new Uint8Array(),
  ...fields,
});

describe('PNG', () => {
  it('has nothing between the parts of it that are seen', () => {
    // Two rows of five 4-bit samples, each row after a filter byte of 0: 1 2 3 4 5 and 6 7 8 9 10.
    // The last half byte of a row is padding.
    const rows = Uint8Array.of(0, 0x12, 0x34, 0x50, 0, 0x67, 0x89, 0xa0);
    const whole = png({ width: 5, height: 2, depth: 4, packed: zlibSync(rows) });
    const boxes = [
      { left: 1, top: 0, right: 2, bottom: 1 },
      { left: 3, top: 0, right: 5, bottom: 2 },
    ];
    // The boxes together span columns 1 to 4 and both rows, so the result is 4 wide. Column 2 lies
    // in neither box and column 1 of the lower row is outside the first, so these come out as 0.
    const { width, colors } = decodePng(cropPng(whole, boxes));
    // Decoding stretches 4-bit greys by 255 / 15 = 17, and dividing brings the sample numbers
    // back. The width stands at index 0 and is left as it is.
    expect([width, ...colors].map((value, at) => (at ? value / 17 : value))).toEqual([4, 2, 0, 4, 5, 0, 0, 9, 10]);
  });

  it('puts the passes of interlaced pictures together', () => {
    // Gives each pixel a value of its own, so that a misplaced one shows. The largest is 20 * 4 +
    // 8 = 88, which fits a byte.
    const at = (x: number, y: number): number => 20 * y + x;
    const rows: number[] = [];
    // Each string holds the first column, the first row and the steps across and down of one pass.
    // They are written out here rather than taken from the decoder, so a wrong table there cannot
    // confirm itself.
    for (const [x0, y0, dx, dy] of ['0088', '4088', '0448', '2044', '0224', '1022', '0112'].map((pass) =>
      [...pass].map(Number),
    )) {
      for (let y = y0!; y < 5; y += dy!) {
        if (x0! >= 9) continue;
        rows.push(0);
        for (let x = x0!; x < 9; x += dx!) rows.push(at(x, y));
      }
    }
    const { colors } = decodePng(png({ isInterlaced: true, packed: zlibSync(Uint8Array.from(rows)) }));
    expect([...colors]).toEqual(Array.from({ length: 45 }, (_, i) => at(i % 9, Math.floor(i / 9))));
  });

  it('undoes each filter', () => {
    // One row for each filter from 0 to 4, each building on the row above. In the fourth row the
    // first value is 5 + (11 >> 1) = 10. In the last, the second value has 11 to its left, 11
    // above and 10 in the corner; left wins the tie, giving 2 + 11 = 13.
    const rows = [0, 10, 20, 30, 1, 10, 1, 1, 2, 1, 1, 1, 3, 5, 0, 0, 4, 1, 2, 3];
    const { colors } = decodePng(png({ width: 3, packed: zlibSync(Uint8Array.from(rows)) }));
    expect([...colors]).toEqual([10, 20, 30, 10, 11, 12, 11, 12, 13, 10, 11, 12, 11, 13, 16]);
  });

  it('shows what a cut file still has, and refuses sizes that its data cannot have', () => {
    // Five rows of one filter byte and nine samples make 50 bytes.
    const packed = zlibSync(new Uint8Array(50).fill(0));
    expect(decodePng(png({ packed: packed.subarray(0, packed.length - 5) })).colors).toHaveLength(45);
    // This size passes the limit on pixels but not the comparison with the few packed bytes. The
    // next one already fails at the limit, which is checked first.
    expect(() => decodePng(png({ width: 10_000, height: 10_000, packed }))).toThrow('damaged');
    expect(() => decodePng(png({ width: 1e9, height: 1e9, packed }))).toThrow('too large');
  });
});

const header = (width: number, height: number, depth: number, compression: number, colors: number[]): number[] => {
  // Four bytes, lowest first. Negative numbers work too: a height of -1 becomes 255 four times,
  // which marks rows that run from the top.
  const long = (value: number): number[] => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24];
  // The pixels follow the 14 bytes of the file header, the 40 of the picture header and the
  // colours, which take four bytes each.
  const offset = 54 + colors.length;
  return [
    ...[0x42, 0x4d, ...long(0), ...long(0), ...long(offset)],
    ...[...long(40), ...long(width), ...long(height), 1, 0, depth, 0, ...long(compression)],
    ...[...long(0), ...long(0), ...long(0), ...long(colors.length / 4), ...long(0), ...colors],
  ];
};

const [red, green, blue] = [
  [255, 0, 0],
  [0, 255, 0],
  [0, 0, 255],
];
/**
 * Red, green and blue as numbers 0, 1 and 2; a BMP stores each as blue, green, red and a spare
 * byte.
 */
const palette = [0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0, 0];

/**
 * The decoders are functions so that an error fails its own case and not the setup of them all. In
 * the packed BMP, 2 1 is two greens in the bottom row, 0 0 steps to the next row and leaves the
 * rest at colour 0, red. Then 0 3 lists blue, green, red with a byte of padding, 1 2 adds a blue
 * and 0 1 ends the picture.
 */
const pictures: [string, () => Pixels, (number[] | undefined)[]][] = [
  [
    'BMP of 24 bits, rows from the bottom',
    () => decodeBmp(Uint8Array.from([...header(1, 2, 24, 0, []), 0, 255, 0, 0, 0, 0, 255, 0])),
    [red, green],
  ],
  [
    'BMP of 16 bits, rows from the top',
    () => decodeBmp(Uint8Array.from([...header(2, -1, 16, 0, []), 0, 0x7c, 0xe0, 3])),
    [red, green],
  ],
  [
    'BMP of 1 bit',
    () => decodeBmp(Uint8Array.from([...header(2, 1, 1, 0, palette.slice(0, 8)), 0x40, 0, 0, 0])),
    [red, green],
  ],
  [
    'BMP of packed runs, with a step and a list',
    () => decodeBmp(Uint8Array.from([...header(4, 2, 8, 1, palette), 2, 1, 0, 0, 0, 3, 2, 1, 0, 0, 1, 2, 0, 1])),
    [blue, green, red, blue, green, green, red, red],
  ],
  [
    'GIF whose runs repeat what is just being read',
    // Codes: clear, 0, the run 0 0 that this very code makes, 1, end.
    () =>
      decodeGif(
        Uint8Array.from([
          ...[0x47, 0x49, 0x46, 0x38, 0x39, 0x61, 4, 0, 1, 0, 0x81, 0, 0],
          ...[255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0],
          ...[0x2c, 0, 0, 0, 0, 4, 0, 1, 0, 0, 2, 2, 0b10000100, 0b01010011, 0, 0x3b],
        ]),
      ),
    [red, red, red, green],
  ],
];

it.each(pictures)('%s', (_name, decode, expected) => {
  const { colors } = decode();
  const found = Array.from({ length: colors.length / 3 }, (_, i) => [...colors.subarray(3 * i, 3 * i + 3)]);
  expect(found).toEqual(expected);
});

/** The parts of a profile for these colours, as their numbers say, before the frame of a photo in three colours. */
const profiled = (colors: string, numbers: readonly number[]): Uint8Array => {
  // Two halves of 100 bytes. With the length itself (2), the name (12) and the two numbers (2),
  // each segment comes to the 116 that it states.
  const profile = Buffer.alloc(200);
  profile.write(colors, 16);
  profile.write('acsp', 36);
  const parts = numbers.flatMap((number) => {
    const part = profile.subarray(100 * (number - 1), 100 * number);
    return [0xff, 0xe2, 0, 116, ...Buffer.from('ICC_PROFILE\0'), number, 2, ...part];
  });
  // The frame gives three channels, which is what a profile for CMYK does not fit.
  return Uint8Array.of(0xff, 0xd8, ...parts, 0xff, 0xc0, 0, 17, 8, 0, 1, 0, 1, 3);
};

it.each([
  ['in two parts', 'RGB ', [1, 2], 200],
  ['whose parts changed places', 'RGB ', [2, 1], 200],
  ['that lost a part', 'RGB ', [1], undefined],
  ['for other colours', 'CMYK', [1, 2], undefined],
])('finds the colour profile of a photo %s', (_name, colors, numbers, length) => {
  expect(readJpeg(profiled(colors, numbers)).profile?.length).toBe(length);
});

describe('TIFF', () => {
  /** A file of one strip, with its entries by their tags. */
  const tiff = (data: string, entries: Record<number, number>): Uint8Array => {
    const strip = Buffer.from(data, 'hex');
    // Number-like keys are listed in ascending order whatever the order of writing, so the entries
    // are sorted by tag as TIFF wants them. Tag 273 says that the strip starts at byte 8, and 279
    // how long it is.
    const all = Object.entries({ ...entries, 273: 8, 279: strip.length });
    const directory = Buffer.alloc(2 + 12 * all.length);
    directory.writeUInt16LE(all.length);
    all.forEach(([tag, value], i) => {
      directory.writeUInt16LE(Number(tag), 2 + 12 * i);
      // Type 4, a 32-bit number, and a count of 1; the other bytes of the count stay zero.
      directory.set([4, 0, 1], 4 + 12 * i);
      directory.writeUInt32LE(value, 10 + 12 * i);
    });
    // The place of the directory is written as a single byte, so a strip must stay below 248
    // bytes.
    return Uint8Array.from([0x49, 0x49, 42, 0, 8 + strip.length, 0, 0, 0, ...strip, ...directory]);
  };
  const grey = [10, 10, 10, 10, 10, 10, 20, 30, 40, 50, 60, 70];
  const fax = ['....####', '...##..#', '........', '########', '#.#.#.#.', '....####'].join('');

  // In the runs, fb repeats 0a six times and 05 announces six plain bytes, 20 to 70. With 317 set
  // to 2, each value is stored as its difference from the one to its left, so the second row is 20
  // and then five tens.
  it.each([
    ['runs of bytes', 'fb0a05141e28323c46fb0a05141e28323c46', { 259: 32_773 }],
    ['strings', '8002a05030a07850321e11a0704834208d01', { 259: 5 }],
    ['strings of differences', '800280103818501507844120b0883c04', { 259: 5, 317: 2 }],
  ])('unpacks %s', (_, data, packing) => {
    const { colors } = decodeTiff(tiff(data, { 256: 6, 257: 4, 258: 8, 262: 1, ...packing }));
    expect([...colors]).toEqual([...grey, ...grey]);
  });

  it.each([
    ['each like the one above', '36d025164d4594394382094462c0040040', { 259: 4 }],
    ['as they say', '001db001204a003980089a8a0033543a1d0e8700108c58', { 259: 3, 292: 1 }],
  ])('unpacks the rows of a fax, %s', (_, data, packing) => {
    const { colors } = decodeTiff(tiff(data, { 256: 8, 257: 6, 262: 0, ...packing }));
    expect([...colors].map((value) => (value ? '.' : '#')).join('')).toBe(fax);
  });

  it('refuses sizes that its data cannot have', () => {
    expect(() => decodeTiff(tiff('80', { 256: 10_000, 257: 10_000, 258: 8, 259: 5 }))).toThrow('damaged');
  });
});

describe('SVG path data', () => {
  // The expected text is the number of each step followed by its coordinates: 0 moves, 1 draws a
  // line, 2 a curve and 3 closes. Coordinates come out absolute, so 3 4 after m1 2 is a line to 4
  // 6. A line after a close first gets a move back to the start. Reading stops at an error and
  // keeps the steps before it.
  const cases: [string, string][] = [
    ['m1 2 3 4-1.5.5z l1 0', '0 1 2 1 4 6 1 2.5 6.5 3 0 1 2 1 2 2'],
    ['M0,0H5v5', '0 0 0 1 5 0 1 5 5'],
    ['M0 0C1 1 2 1 3 0S5-1 6 0', '0 0 0 2 1 1 2 1 3 0 2 4 -1 5 -1 6 0'],
    ['M0 0 L1 x 5', '0 0 0'],
  ];
  it.each(cases)('%s', (data, expected) => {
    const { steps, points } = readPathData(data);
    let at = 0;
    // The slice starts at the old position, because that argument is evaluated before the addition
    // moves it on.
    const parts = steps.flatMap((step) => [step, ...points.slice(at, (at += [2, 2, 6, 0][step]!))]);
    expect(parts.join(' ')).toBe(expected);
  });

  it('runs arcs through their radius, with flags that touch each other', () => {
    const { points } = readPathData('M0 0a5 5 0 01 10 0');
    expect(points.at(-2)).toBeCloseTo(10);
    expect(points.at(-1)).toBeCloseTo(0);
    // Odd places hold the y values, control points included. The half circle from 0 to 10 rises to
    // its radius of 5.
    expect(Math.min(...points.filter((_, i) => i % 2 === 1))).toBeCloseTo(-5);
  });
});

describe('Pictures that no browser should unpack', () => {
  // Only the signature and the size are filled in, also for the file named as a photo. The length
  // sets how many bytes stand against the claimed pixels.
  const header = (width: number, height: number, length = 100): Uint8Array => {
    const bytes = new Uint8Array(length);
    bytes.set([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
    new DataView(bytes.buffer).setUint32(16, width);
    new DataView(bytes.buffer).setUint32(20, height);
    return bytes;
  };
  const drawing = (content: string): Uint8Array =>
    new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`);
  // Each group uses the one before it ten times, so 2 levels draw g0 a hundred times and 12 levels
  // 10 to the power of 12 times. The caller has to supply g0.
  const tenfold = (levels: number): string =>
    Array.from(
      { length: levels },
      (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`,
    ).join('');

  // Four empty pictures of 100 million pixels each show that sizes add up over the files: the
  // first three pass and only the last is named. A drawing that uses itself must end the search
  // without being reported.
  it.each<[string, Record<string, Uint8Array>, string[]]>([
    ['a photograph', { 'a.jpg': header(8000, 6000, 3_000_000) }, []],
    ['a wall of pixels', { 'a.png': header(30_000, 30_000) }, ['a.png']],
    ['many large empty ones', Object.fromEntries('abcd'.split('').map((n) => [n, header(10_000, 10_000)])), ['d']],
    ['a drawing', { 'a.svg': drawing(`<rect id="g0"/>${tenfold(2)}`) }, []],
    ['a drawing that grows tenfold', { 'a.svg': drawing(`<rect id="g0"/>${tenfold(12)}`) }, ['a.svg']],
    ['a drawing that uses itself', { 'a.svg': drawing('<g id="a"><use href="#a"/></g>') }, []],
  ])('%s', (_what, media, expected) => {
    expect([...findHeavyPictures(new Map(Object.entries(media))).keys()]).toEqual(expected);
  });
});

describe('A photograph', () => {
  // The length counts its own two bytes, and its high byte is fixed at 0, so the content can have
  // at most 253 bytes.
  const segment = (marker: number, ...content: number[]): number[] => [0xff, marker, 0, content.length + 2, ...content];
  /** The codes of the higher frequencies, with what stands for the first of them: zeros. */
  const codes = (first: number): number[] => segment(0xc4, 0x10, 1, ...new Array(15).fill(0), first);
  const scan = (...data: number[]): number[] => [...segment(0xda, 1, 1, 0, 0, 63, 0), ...data];
  const zeros = new Array(200).fill(0);
  const end = [0xff, 0xd9];
  // A stuffed 0xff 0 and the restart marker 0xff 0xd0 belong to the scan and must not count as its
  // end. The same 200 zeros are a hole or a plain ground depending on the code table: where the
  // code of zeros stands for 0, the end of a block, such a run is natural.
  it.each<[string, boolean, number[]]>([
    ['that is whole', false, [...codes(1), ...scan(1, 0xff, 0, 2, 0xff, 0xd0, 3), ...end]],
    ['that is cut off', true, [...codes(1), ...scan(1, 2, 3)]],
    ['that has lost a byte between its segments', true, [...codes(1).slice(0, -1), ...scan(1), ...end]],
    ['with a hole', true, [...codes(1), ...scan(...zeros), ...end]],
    ['of a plain ground', false, [...codes(0), ...scan(...zeros), ...end]],
  ])('%s', (_what, expected, bytes) => {
    expect(isDamagedJpeg(Uint8Array.of(0xff, 0xd8, ...bytes))).toBe(expected);
  });
});

describe('pictures that are lists of commands of an older system', () => {
  const words = (...all: number[]): number[] => all.flatMap((word) => [(word >> 8) & 255, word & 255]);
  // Top, left, bottom and right: one row of 8 pixels.
  const box = words(0, 0, 1, 8);
  /** A line of 8 pixels; before it, something to pass over. */
  const picture = (command: number, ...more: number[]): Uint8Array =>
    Uint8Array.from([
      0,
      0,
      ...box,
      ...words(0x11, 0x2ff, 0xc00),
      ...Array(24).fill(0),
      ...words(0xa1, 7, 2, 9),
      ...words(command),
      ...more,
      0,
      255,
    ]);
  const pixmap = (rowSize: number, packing: number, depth: number, parts: number): number[] => [
    ...words(rowSize | 0x8000),
    ...box,
    ...words(0, packing, 0, 0, 72, 0, 72, 0, 16, depth, parts, 8, 0, 0, 0, 0, 0, 0),
  ];
  // The source, the target and the mode of copying, which stand between the description of the
  // pixels and the pixels themselves.
  const places = [...box, ...box, ...words(0)];
  const [red, black, white] = [
    [255, 0, 0],
    [0, 0, 0],
    [255, 255, 255],
  ];
  const direct = [0, 0, 0, 255];

  // Each row starts with its packed length, except in the first case, whose rows are too short to
  // be packed. With the palette, 0 0 is one plain byte and 250 1 repeats the 1 seven times (257 -
  // 250), which makes 8 pixels. At 32 bits the reds of a row come before its greens and blues, so
  // a single 255 makes the first pixel red.
  it.each([
    ['black and white', picture(0x90, ...words(2), ...box, ...places, 0b01111111, 0), white, black],
    [
      'a palette',
      picture(
        0x98,
        ...pixmap(8, 0, 8, 1),
        ...words(0, 0, 0, 1, 0, 0xffff, 0, 0, 1, 0, 0, 0),
        ...places,
        4,
        0,
        0,
        250,
        1,
      ),
      red,
      black,
    ],
    ['16 bits', picture(0x9a, ...direct, ...pixmap(16, 3, 16, 3), ...places, 6, 0, 0x7c, 0, 250, 0, 0), red, black],
    ['32 bits', picture(0x9a, ...direct, ...pixmap(32, 4, 32, 3), ...places, 7, 0, 255, 249, 0, 248, 0, 0), red, black],
  ])('show their pixels: %s', (_name, bytes, first, second) => {
    expect(isPict(bytes)).toBe(true);
    const { colors } = decodePng(readPng(shownPict(bytes)!));
    expect([[...colors.subarray(0, 3)], [...colors.subarray(3, 6)]]).toEqual([first, second]);
  });

  it('show what they draw with lines and texts', () => {
    const ellipse = [...words(0x50), ...box];
    // The byte 0x8e is é in the old Mac character set. The last 0 pads the command to an even
    // length.
    const text = [...words(0x28, 0, 0), 4, ...[67, 97, 102, 0x8e], 0];
    const drawing = shownPict(picture(0x20, ...words(0, 0, 1, 8), ...ellipse, ...text))!;
    expect(textsOfDrawings([drawing]).map(({ letters }) => letters)).toEqual(['Café']);
    const view = new DataView(drawing.slice().buffer);
    const records: number[] = [];
    // Each record starts with its type and its full size, so adding the size leads to the next
    // one.
    for (let at = 0; at < drawing.length; at += view.getUint32(at + 4, true)) records.push(view.getUint32(at, true));
    // A line, an ellipse and a text.
    expect(records.filter((type) => [4, 42, 84].includes(type))).toEqual([4, 42, 84]);
    // The header repeats the length of the file and the number of records, and both must agree
    // with what was really written.
    expect([view.getUint32(48, true), view.getUint32(52, true)]).toEqual([drawing.length, records.length]);
  });

  it('end where they are cut off', () => {
    // The command ends at byte 50, so only the two bytes of the row size are left of its data.
    expect(shownPict(picture(0x98, 0x80).subarray(0, 52))).toBeUndefined();
  });
});

it('tells in which fonts a drawing writes which letters, also in a drawing within it', () => {
  const inner = '<svg xmlns="http://www.w3.org/2000/svg"><text font-family="Georgia">deed</text></svg>';
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><text font-weight="bold">abba</text>
    <image width="9" height="9" href="data:image/svg+xml;base64,${btoa(inner)}"/><path d="M0 0h9"/></svg>`;
  const texts = textsOfDrawings([new TextEncoder().encode(svg), standInPicture([['sum']], 90, 40)]);
  // Each letter is listed once, and the text of the inner drawing keeps its own font and weight
  // instead of taking the bold from outside.
  expect(texts.map(({ fonts, bold, letters }) => [fonts[0], bold, letters])).toEqual([
    ['times new roman', true, 'ab'],
    ['georgia', false, 'de'],
    ['arial', false, 'sum'],
  ]);
});
