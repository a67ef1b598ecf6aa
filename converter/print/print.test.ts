/*
 * Tests the way from recorded drawing commands to a PDF as a whole. A test draws with the
 * renderer, whose bytes go into the file system of a new converter together with fonts and media;
 * the PDF that comes out is judged by other programs (the poppler tools and qpdf, which must be
 * installed) and by the project's own PDF reader. Tests of a single page that must succeed in
 * silence go through one helper, while those that look at exit codes, messages or later parts call
 * the conversion beneath it. Pictures of several formats are built in memory, so that their pixels
 * are known exactly.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { zlibSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { MetaTextureMode, type PrintField } from '#pravik/common/base/codes/printCommands.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import { WriteHeadings } from '#pravik/common/graphics/print/headings.ts';
import { packPixels } from '#pravik/common/graphics/print/PackedPixels.ts';
import type { BrushGradient } from '#pravik/common/graphics/types.ts';
import { readPdf } from '#pravik/pdf/testing/openedPdf.ts';
import { type ConverterFileSystem, createConverter } from '../index.ts';
import { ExitCode, InputStopped } from '../module.ts';
import { writeParameters } from '../parameters.ts';
import { encodePng } from '../pictures/png.ts';

const pack = join(import.meta.dirname, '..', '..', 'generated', 'fontpack');
/**
 * Read once and written into every converter that a test creates. Cousine is left out on purpose:
 * a later test brings it along with the page that needs it, and would prove nothing if it were
 * there from the start.
 */
const fonts = readdirSync(pack)
  .filter((name) => /^(Arimo|Tinos|ComicRelief|NotoNaskhArabic|NotoSansDevanagari).*ttf$/.test(name))
  .map((name) => [name, new Uint8Array(readFileSync(join(pack, name)))] as const);

type Draw = (renderer: CDocumentRenderer) => void;
type Media = Record<string, Uint8Array | string>;
/** A place on the page and the colour there: none, half or all (2) of each channel. */
type Probe = [number, number, string];

/** @param more brings the rest of the stream; it can put fonts among the converter's files */
async function convert(
  stream: Uint8Array,
  media: Media = {},
  more?: (FS: ConverterFileSystem) => Promise<Uint8Array | null>,
) {
  const log: string[] = [];
  const { FS, main1 } = await createConverter({ print: (line) => log.push(line) });
  for (const folder of ['fonts', 'media', 'themes']) FS.makeFolder(`/working/${folder}`);
  for (const [name, bytes] of fonts) {
    // After an equals sign the file name carries a further font name, percent-encoded. The `$&`
    // puts back what was matched, so ComicRelief-Regular.ttf is stored as
    // ComicRelief-Regular=My%20Hand.ttf.
    FS.write(`/working/fonts/${name.replace(/^ComicRelief-Regular/, '$&=My%20Hand')}`, bytes);
  }
  const encode = (text: string) => new TextEncoder().encode(text);
  for (const [name, file] of Object.entries(media)) {
    FS.write(`/working/media/${name}`, typeof file === 'string' ? encode(file) : file);
  }
  // The document itself may be empty, since the conversion uses only its path, to find pdf.bin
  // beside it.
  FS.write('/working/output.bin', new Uint8Array());
  FS.write('/working/pdf.bin', stream);
  const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
  const files = { input: '/working/output.bin', output: '/working/output.pdf' };
  FS.write('/working/params.xml', encode(writeParameters({ ...files, ...folders, formatTo: FORMAT.pdf })));
  // Without a callback the converter gets undefined, and the first part is then the whole stream.
  const code = await main1('/working/params.xml', more && (() => more(FS)));
  // No output file gives undefined, which the tests of failures check for: a failed conversion
  // must not leave a PDF behind.
  return { code, log, pdf: FS.exists(files.output) ? FS.read(files.output) : undefined };
}

/** Records a page of 100 by 100 mm and makes a PDF of it. */
async function printed(draw: Draw, media?: Media) {
  const renderer = new CDocumentRenderer();
  renderer.BeginPage(100, 100);
  draw(renderer);
  const { code, log, pdf } = await convert(renderer.Memory.GetDataUint8(), media);
  // The log is compared too, because a picture that is left out makes a line there but still ends
  // in success.
  expect([code, log]).toEqual([ExitCode.success, []]);
  return pdf!;
}

/**
 * The first dash makes the program read the PDF from standard input. The second, for pdftotext,
 * sends its text to standard output.
 */
const ask = (program: string, pdf: Uint8Array, ...options: string[]): string =>
  execFileSync(program, [...options, '-', ...(program === 'pdftotext' ? ['-'] : [])], { input: pdf, encoding: 'utf8' });

/** What is wrong with a PDF in the eyes of another program; empty for a sound one. */
function faultsOf(pdf: Uint8Array): string {
  const folder = mkdtempSync(join(tmpdir(), 'print-'));
  try {
    writeFileSync(join(folder, 'a.pdf'), pdf);
    const { status, stderr } = spawnSync('qpdf', ['--check', join(folder, 'a.pdf')], { encoding: 'utf8' });
    // A program that cannot be started has the status null, so a lacking qpdf shows up as a fault
    // and not as a sound PDF.
    return status === 0 ? stderr : `${status} ${stderr}`;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Gives the colour at a place of the page, in millimetres. */
function look(pdf: Uint8Array): (x: number, y: number) => string {
  // 50.8 dots per inch are exactly two pixels a millimetre, so a page of 100 mm is 200 pixels wide
  // and a probe can stand on half millimetres.
  const picture = execFileSync('pdftoppm', ['-r', '50.8'], { input: pdf, maxBuffer: 1 << 26 });
  // The header of a binary PPM ends with a single white space after 255, and the pixels start
  // right behind it. Its length is therefore the offset of the first pixel.
  const [head, width] = /^P6\s+(\d+)\s+\d+\s+255\s/.exec(picture.subarray(0, 30).toString('latin1'))!;
  return (x, y) => {
    // Three bytes a pixel, row after row from the top. With a width of 200, the place (11, 11) is
    // pixel 22 * 200 + 22 = 4422, which starts 13266 bytes behind the header.
    const at = head.length + 3 * (Math.floor(y * 2) * Number(width) + Math.floor(x * 2));
    // Each channel falls into one of three steps: up to 63 is 0, from 64 to 191 is 1, and from 192
    // it is 2. This leaves room for the rounding and smoothing of the program that paints the
    // page.
    return [...picture.subarray(at, at + 3)].map((value) => Math.round(value / 127.5)).join('');
  };
}

describe('text', () => {
  it('is found, copied and shown in its own fonts, with outline, links and properties', async () => {
    const renderer = new CDocumentRenderer();
    renderer.DocInfo({
      kwe_getTitle: () => 'Prüfung (1) & mehr',
      kwe_getCreator: () => 'Zoë',
      kwe_getSubject: () => null,
      kwe_getKeywords: () => 'a, b',
    });
    for (const page of ['one', 'two']) {
      renderer.BeginPage(100, 100);
      renderer.SetFontInternal('Tinos', 12, 3);
      renderer.t(`Page ${page} (flüssig) \\ Ωμέγα`, 10, 20);
      renderer.SetFontInternal('Comic Relief', 12, 2);
      renderer.t('leaning', 10, 30);
    }
    renderer.AddPageLink(10, 10, 20, 5, 0, 0, 0);
    renderer.AddHyperlink(10, 25, 20, 5, 'https://example.org/ä(1)');
    // A link that would run a script has to be dropped. The last line of this test looks for any
    // trace of it in the file.
    renderer.AddHyperlink(10, 25, 20, 5, 'javascript:alert(1)');
    WriteHeadings(renderer.Memory, [
      { lvl: 0, page: 0, x: 0, y: 0, desc: 'First' },
      { lvl: 1, page: 1, x: 10, y: 10, desc: 'Below\rit' },
      { lvl: 0, page: 7, x: 0, y: 0, desc: 'Nowhere' },
    ]);
    const { pdf } = await convert(renderer.Memory.GetDataUint8());
    expect(faultsOf(pdf!)).toBe('');
    const text = ask('pdftotext', pdf!).replace(/\s+/g, ' ').trim();
    expect(text).toBe('Page one (flüssig) \\ Ωμέγα leaning Page two (flüssig) \\ Ωμέγα leaning');
    const embedded = ask('pdffonts', pdf!).trim().split('\n').slice(2);
    // An embedded subset has a tag of six letters and a plus sign before its name, which makes the
    // seven characters cut off here. Style 3 has found the bold italic face of Tinos, while the
    // leaning Comic Relief has come from its regular face.
    expect(embedded.map((line) => line.split(/\s+/)[0]!.slice(7))).toEqual(['Tinos-BoldItalic', 'ComicRelief-Regular']);
    // The three columns say that the font is embedded, that it is a subset, and that it has a map
    // to Unicode, without which text could not be copied.
    for (const line of embedded) expect(line).toMatch(/yes yes yes/);
    expect(ask('pdfinfo', pdf!)).toMatch(/Title: +Prüfung \(1\) & mehr\n.*Keywords: +a, b\n.*Author: +Zoë\n/s);
    expect(ask('pdfinfo', pdf!, '-url')).toMatch(/https:\/\/example\.org\/%C3%A4\(1\)\s*$/);
    const file = Buffer.from(pdf!).toString('latin1');
    // One title is that of the document, the other two are the headings First and Below it. FEFF
    // opens a string in UTF-16.
    expect(file.match(/\/Title<FEFF/g)).toHaveLength(3);
    // The carriage return in the heading has become a space. The case of the hexadecimal digits is
    // left open by lowering the whole file.
    expect(file.toLowerCase()).toContain(Buffer.from('\0B\0e\0l\0o\0w\0 \0i\0t').toString('hex'));
    expect(file).not.toContain('javascript');
  });

  it('has links and headings that lead to their height on pages of any size', async () => {
    const renderer = new CDocumentRenderer();
    renderer.BeginPage(100, 100);
    renderer.AddPageLink(10, 10, 20, 5, 1, 30, 40);
    renderer.BeginPage(100, 200);
    WriteHeadings(renderer.Memory, [
      { lvl: 0, page: 0, x: 0, y: 0, desc: 'Top' },
      { lvl: 0, page: 1, x: 0, y: 150, desc: 'Low' },
    ]);
    const { pdf } = await convert(renderer.Memory.GetDataUint8());
    const places = Buffer.from(pdf!)
      .toString('latin1')
      .matchAll(/\/XYZ ([\d.]+) ([\d.]+)/g);
    // From the left and from below.
    const found = Array.from(places, ([, x, y]) => [x, y].map((points) => Math.round((Number(points) * 25.4) / 72)));
    // PDF counts from the lower edge, so each height is taken from that of the target page: 100 -
    // 0 for the heading Top, 200 - 150 for Low, and 200 - 40 for the link, which goes from the
    // smaller page to the larger one. The default sort compares rows as text, which puts "0,100"
    // before "0,50".
    expect(found.sort()).toEqual([
      [0, 100],
      [0, 50],
      [30, 160],
    ]);
  });

  it('that nobody sees is found all the same', async () => {
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal('Arimo', 200, 1);
      renderer.put_GlobalAlpha(true, 0);
      renderer.t('H', 10, 80);
      renderer.put_GlobalAlpha(true, 1);
      renderer.SetFontInternal('Arimo', 10, 0);
      renderer.t('seen', 60, 95);
    });
    expect(ask('pdftotext', pdf).split(/\s+/).join(' ').trim()).toBe('H seen');
    // The first place lies inside the left stem of the large H, whose capitals are some 50 mm tall
    // above the baseline at 80. It must be white although the text is found, while the second
    // place shows that opaque text is painted again.
    expect([look(pdf)(17, 50), look(pdf)(60.5, 94)]).toEqual(['222', expect.not.stringMatching('222')]);
  });

  it('takes the font that was brought for it under another name', async () => {
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal('My Hand', 10, 0);
      renderer.t('seen', 60, 95);
    });
    expect(ask('pdffonts', pdf)).toContain('+ComicRelief-Regular');
  });

  it('far behind other text on a line stands in its place', async () => {
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal('Tinos', 4, 0);
      renderer.t('a', 5, 50);
      renderer.t('z', 90, 50);
    });
    // From the edge of the page to the letter, in points.
    const [, x] = /xMin="([\d.]+)"[^>]*>z</.exec(ask('pdftotext', pdf, '-bbox'))!;
    // 90 mm are 255 points. The pattern takes the left edge of the word z from the box that
    // pdftotext gives for it.
    expect(Math.round(Number(x))).toBe(Math.round((90 * 72) / 25.4));
  });

  it('by glyph keeps its characters: ligatures, equal shapes, several glyphs for one text', async () => {
    const arimo = 'Arimo';
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal(arimo, 12, 0);
      // One glyph stands for the letters f and i, then the same one for the letter x alone.
      renderer.tg(50, 10, 10, [0x66, 0x69]);
      // The glyph number is the same as above but the text differs, so one fixed text for each
      // glyph would not do: it would read as fi again.
      renderer.tg(50, 20, 10, [0x78]);
      // A font that is not there: its glyph numbers mean nothing, its characters do.
      renderer.SetFontInternal('Unknown Sans', 12, 0);
      renderer.tg(9999, 30, 10, [0x41]);
      renderer.SetFontInternal('Noto Sans Devanagari', 12, 0);
      renderer.tg(30, 10, 20, [0x928, 0x93f]);
      renderer.tg(40, 12, 20, null);
      renderer.tg(41, 14, 20, [0x92f]);
    });
    expect(faultsOf(pdf)).toBe('');
    // Spaces are removed because the distances between the glyphs decide where the reader puts
    // them. The glyph that was given null adds no characters: its text is already told by the one
    // before it.
    expect(ask('pdftotext', pdf, '-layout').split(/\s+/).join('')).toBe('fixAनिय');
  });

  it('that the converter sets itself is shaped and runs in its direction', async () => {
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal('Arimo', 12, 0);
      renderer.t('سلام', 10, 10);
      renderer.t('नमस्ते', 10, 20);
    });
    // The reader puts invisible direction marks around text that runs from the right. They belong
    // to the category Cf and are no part of what was written.
    const text = ask('pdftotext', pdf).replace(/\p{Cf}/gu, '');
    expect(text.trim().split(/\s+/)).toEqual(['سلام', 'नमस्ते']);
  });

  it('of letters that stand far apart is copied in whole words', async () => {
    const pdf = await printed((renderer) => {
      renderer.SetTextPr({ RFonts: {}, Spacing: 2 });
      renderer.SetFontInternal('Arimo', 12, 0);
      // As wide as the letters of the font, and two millimetres.
      [...'on on'].forEach((letter, index) => {
        // At 12 points an o or n is 2.354 mm wide, so a step is 4.354; the space is 1.177 mm wide,
        // and 8.708 + 3.177 = 11.885 is where the second word starts. The added gaps are wider
        // than a space, so a reader that goes by distance alone would tear the words apart.
        renderer.FillText(10 + [0, 4.354, 8.708, 11.885, 16.239][index]!, 10, letter);
      });
    });
    expect(ask('pdftotext', pdf).trim()).toBe('on on');
    expect(faultsOf(pdf)).toBe('');
  });

  it.each(['بيت قديم', 'نقداً', 'כְּתָב יָד', 'כתב (יד)'])(
    'of letters with dots and marks stays whole for every reader: %s',
    async (text) => {
      const pdf = await printed((renderer) => {
        renderer.SetFontInternal('Arimo', 12, 0);
        renderer.t(text, 10, 10);
      });
      const read = ask('pdftotext', pdf).replace(/\p{Cf}/gu, '');
      // This reader does not turn brackets.
      expect(read.trim().replace(/[()]/g, (bracket) => (bracket === '(' ? ')' : '('))).toBe(text);
      // Letters with marks can be written composed or decomposed. Both sides are brought to the
      // same normal form, so that only the text itself counts.
      expect((await readPdf(pdf)).getText(0).replaceAll('\0', '').trim().normalize()).toBe(text.normalize());
    },
  );

  it.each([
    'הסכם שירות Service Agreement, גרסה 5 (Draft 2) לעיון ולחתימה',
    'דוח Annual Report 2024 שָׁלוֹם.',
    'هاتف 345-1010 أو Main Office بالقاهرة',
    'see the word שלום עולם (twice) here',
  ])('in two directions on one line is read in order: %s', async (text) => {
    const pdf = await printed((renderer) => {
      renderer.SetFontInternal('Arimo', 12, 0);
      renderer.t(text, 10, 10);
    });
    const file = await readPdf(pdf);
    const read = file.getText(0);
    expect(read.replaceAll('\0', '').trim().normalize()).toBe(text.normalize());
    // Picks two neighbouring words of one direction: Service Agreement, Annual Report and Main
    // Office, or the two Hebrew words in the last text, which has no capital letter.
    const [phrase = ''] = /[A-Z]\w+ \w+|שלום עולם/.exec(read)!;
    // A single rectangle shows that the words also stand side by side on the page. Letters in the
    // right order of reading but in scattered places would give several.
    expect(file.getTextRects(0, read.indexOf(phrase), phrase.length)).toHaveLength(1);
  });
});

/**
 * Builds one chunk of a PNG file. The length in front counts the data alone, whereas the checksum
 * at the end covers the type and the data; both are written with the highest byte first.
 */
function chunk(type: string, data: Uint8Array): number[] {
  const body = [...type].map((letter) => letter.charCodeAt(0)).concat(...data);
  const long = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);
  return [...long(data.length), ...body, ...long(crc32(Uint8Array.from(body)))];
}

/** A PNG file of 2 by 2 pixels, each row given with its filter byte. */
function png(colorType: number, depth: number, rows: number[], extra: [string, number[]][] = []): Uint8Array {
  // Width and height come first, in four bytes each, then the depth and the colour type. The last
  // three zeros choose the standard compression and filters and no interlacing.
  const header = Uint8Array.of(0, 0, 0, 2, 0, 0, 0, 2, depth, colorType, 0, 0, 0);
  return Uint8Array.from([
    ...[0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10],
    ...chunk('IHDR', header),
    ...extra.flatMap(([type, data]) => chunk(type, Uint8Array.from(data))),
    ...chunk('IDAT', zlibSync(Uint8Array.from(rows))),
    ...chunk('IEND', new Uint8Array()),
  ]);
}

/** Red and green above blue and a half transparent black. */
const four = png(6, 8, [0, 255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 0, 255, 255, 0, 0, 0, 128]);

/** A metafile of the given records, each a type and 32-bit numbers; its frame is 20 by 20 mm, its device 10 units a mm. */
function emf(...records: [number, ...number[]][]): Uint8Array {
  // The frame counts hundredths of a millimetre, so 2000 are 20 mm, and the device has 1000 units
  // on 100 mm. A drawing of 200 by 200 units therefore fills the picture. Below, each record gets
  // its size in bytes behind its type, 8 for these two and 4 for each number: [37, 1] becomes 37,
  // 12, 1.
  const header = [0, 0, 199, 199, 0, 0, 2000, 2000, 0x464d4520, 0x10000, 0, 0, 0, 0, 0, 0, 1000, 1000, 100, 100];
  return new Uint8Array(
    Int32Array.from(
      [[1, ...header], ...records, [14, 0, 0, 20]].flatMap(([type, ...data]) => [type!, 8 + 4 * data.length, ...data]),
    ).buffer,
  );
}

/** The content of a comment with newer records: each a type with its flags, and 32-bit numbers. */
function plus(...records: [number, number, ...number[]][]): number[] {
  // Type and flags share one 32-bit number, the flags in its upper half. Two sizes follow, with
  // and without the head of 12 bytes: a record with four numbers has 28 and 16.
  const body = records.flatMap(([type, flags, ...data]) => [
    type | (flags << 16),
    12 + 4 * data.length,
    4 * data.length,
    ...data,
  ]);
  // The leading number is the length in bytes of all that follows: 4 for the signature and 4 for
  // each number of the records.
  return [4 + 4 * body.length, 0x2b464d45, ...body];
}

/** Fills one box each with a colour of its own; the box is given in 16-bit numbers. */
const plusBoxes = [0xffff0000, 0xff00ff00, 0xff0000ff].map((color, i): [number, number, ...number[]] => {
  // Boxes 0, 1 and 2 go to the top left, the top right and the bottom left. The two older formats
  // below use the same places, so that one set of probes fits them all.
  const [x, y] = [(i % 2) * 100, (i >> 1) * 100];
  return [0x400a, 0xc000, color, 1, x | (y << 16), 100 | (100 << 16)];
});

/** An older metafile of the given records, each a function and 16-bit words; it shows 200 by 200 units. */
function wmf(...records: [number, ...number[]][]): Uint8Array {
  // Two records set the origin and the extent of the window before the given ones, and a record
  // without data closes the file.
  const all: [number, ...number[]][] = [[0x20b, 0, 0], [0x20c, 200, 200], ...records, [0]];
  // Sizes are counted in 16-bit words and take two of them, the lower first. Together with the
  // function that makes three words of head: [0x20c, 200, 200] becomes 5, 0, 0x20c, 200, 200.
  const words = all.flatMap(([type, ...data]) => [3 + data.length, 0, type, ...data]);
  return new Uint8Array(Uint16Array.from([1, 9, 0x300, 0, 0, 4, 0, 0, 0, ...words]).buffer);
}

const svg = (content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20" width="200">${content}</svg>`;

/**
 * Positions are given in percent and stored in thousandths of that, so 50 becomes 50000. A colour
 * without a fifth number is opaque.
 */
const gradient = (...colors: number[][]): BrushGradient => ({
  colors: colors.map(([pos, R, G, B, A = 255]) => ({ pos: pos! * 1000, color: { RGBA: { R: R!, G: G!, B: B!, A } } })),
});

/**
 * Left to its defaults, the box covers the square from 10 to 30 mm, the same one in which the
 * picture cases are drawn and probed.
 */
const box = (renderer: CDocumentRenderer, x = 10, y = 10, w = 20, h = 20): void => {
  renderer.rect(x, y, w, h);
  renderer.df();
  renderer._e();
};

/**
 * Makes a case of each file, named after it. All are drawn into the same square, so files of quite
 * different formats have to pass the same probes.
 */
const pictureCases = (media: Media, probes: Probe[]) =>
  Object.entries(media).map(
    ([name, file]) =>
      [
        name,
        (renderer: CDocumentRenderer) => renderer.drawImage(name, 10, 10, 20, 20),
        probes,
        { [name]: file },
      ] as const,
  );

/**
 * Red, green and blue just inside three corners of the square from 10 to 30 mm, and white paper
 * beside it. The fourth quarter is not probed, because the files differ there: some have black,
 * some nothing.
 */
const quarters: Probe[] = [
  [11, 11, '200'],
  [29, 11, '020'],
  [11, 29, '002'],
  [5, 5, '222'],
];

describe('what is drawn looks as it was drawn', () => {
  const cases: (readonly [string, Draw, Probe[], Media?])[] = [
    [
      'a translucent colour over another',
      (renderer) => {
        renderer.b_color1(255, 0, 0, 255);
        box(renderer);
        // 102 of 255 is an alpha of 0.4. Over red this leaves 153 of red and 102 of blue, which
        // reads as 101; over white paper it gives 153, 153, 255, which reads as 112.
        renderer.b_color1(0, 0, 255, 102);
        box(renderer, 20);
      },
      [
        [15, 15, '200'],
        [25, 15, '101'],
        [35, 15, '112'],
      ],
    ],
    [
      'lines beside their coordinate, and thick ones on it',
      (renderer) => {
        renderer.p_color(0, 0, 0, 255);
        // The first argument says on which side of its coordinate a line lies. Here 0 makes it
        // reach from 20 down to 24, 2 makes the upright one reach from 56 to 60, and 1 sets the
        // last one astride of 60, from 58 to 62.
        renderer.drawHorLine(0, 20, 10, 40, 4);
        renderer.drawVerLine(2, 60, 10, 40, 4);
        renderer.drawHorLine(1, 60, 10, 40, 4);
      },
      [
        [20, 22, '000'],
        [20, 18, '222'],
        [58, 20, '000'],
        [62, 20, '222'],
        [20, 59, '000'],
        [20, 61, '000'],
      ],
    ],
    [
      'gradients, with their alphas',
      (renderer) => {
        // The change from red to blue ends halfway, at 30 mm. At 18 mm it is 40 percent done, with
        // about 153 of red and 102 of blue; from 30 on all is blue.
        renderer.put_BrushGradient(gradient([0, 255, 0, 0], [50, 0, 0, 255], [100, 0, 0, 255]), {
          x0: 10,
          y0: 0,
          x1: 50,
          y1: 0,
        });
        box(renderer, 10, 10, 40);
        // A radial one, black in its centre at (70, 30) and clear at a radius of 20. The probe 8
        // mm from the centre is grey, and the one near the corner lies outside the circle and
        // stays white.
        renderer.put_BrushGradient(gradient([0, 0, 0, 0], [100, 0, 0, 0, 0]), {
          x0: 70,
          y0: 30,
          x1: 70,
          y1: 30,
          r0: 0,
          r1: 20,
        });
        box(renderer, 50, 10, 40, 40);
      },
      [
        [11, 15, '200'],
        [18, 15, '101'],
        [45, 15, '002'],
        [70, 30, '000'],
        [78, 30, '111'],
        [89, 49, '222'],
      ],
    ],
    [
      'textures stretched, tiled and mirrored',
      (renderer) => {
        renderer.put_TextureBounds(10, 10, 20, 20);
        renderer.put_brushTexture('four', MetaTextureMode.Stretch);
        box(renderer);
        renderer.put_TextureBoundsEnabled(false);
        renderer.put_brushTexture('four', MetaTextureMode.TileFlipX);
        // The first tile reaches from 40 to 60 and its mirror image from 60 to 80, so green meets
        // green at 60 and red returns at the right end.
        renderer.put_TextureTile(40, 10, 20, 20);
        box(renderer, 40, 10, 40, 20);
      },
      [...quarters, [41, 11, '200'], [59, 11, '020'], [61, 11, '020'], [79, 11, '200']],
      { four },
    ],
    [
      'a hatch in both brush colours',
      (renderer) => {
        renderer.b_color1(255, 0, 0, 255);
        renderer.b_color2(0, 0, 255, 255);
        // A zero in the mask shows the first brush colour, a one the second. Uniform masks make
        // the probes independent of where the pattern starts.
        renderer.put_BrushHatch(new Uint8Array(64).fill(0));
        box(renderer);
        renderer.put_BrushHatch(new Uint8Array(64).fill(1));
        box(renderer, 40);
      },
      [
        [20, 20, '200'],
        [50, 20, '002'],
      ],
    ],
    [
      'clips that end with their state, under a turned transform',
      (renderer) => {
        renderer.b_color1(255, 0, 0, 255);
        renderer.SaveGrState();
        const turned = renderer.m_oTransform.CreateDublicate();
        // Takes a point (x, y) to (50 - y, x). The clip, set after it, thus lies from 20 to 40
        // across and from 10 to 20 down on the page, and only the first probe is inside; without
        // it the two white places would be red.
        turned.SetValues(0, 1, -1, 0, 50, 0);
        renderer.transform3(turned);
        renderer.AddClipRect(10, 10, 10, 20);
        box(renderer, 0, 0, 40, 40);
        // Ends both the clip and the transform. The brush was set before the state was saved, so
        // the next box is still red, and it shows at its plain coordinates.
        renderer.RestoreGrState();
        box(renderer, 60, 60);
      },
      [
        [25, 15, '200'],
        [25, 25, '222'],
        [45, 15, '222'],
        [70, 70, '200'],
      ],
    ],
    [
      'pictures painted for the page: one of a colour whose alphas differ, shown twice, and one of several colours',
      (renderer) => {
        // A row of 20 pixels takes 80 bytes, and the first 40 of them are its left half.
        const halves = (left: number[], right: number[]) =>
          Uint8ClampedArray.from({ length: 4 * 20 * 20 }, (_, i) => (i % 80 < 40 ? left : right)[i % 4]!);
        // Large ones are packed before they travel.
        const painted = (data: Uint8ClampedArray<ArrayBuffer>, color: number | null, pixels = 400) => ({
          pixels,
          pack: (isPlain: boolean) => packPixels({ width: 20, height: 20, data }, color, isPlain),
        });
        // The given colour replaces that of the pixels: only their alphas count, and the near
        // black of the data shows up as blue. With null, as further below, the pixels keep their
        // own colours.
        const shadow = painted(halves([9, 9, 9, 255], [9, 9, 9, 128]), 0x0000ff);
        renderer.drawPixels(shadow, 10, 10, 20, 20);
        renderer.drawPixels(shadow, 40, 10, 20, 20);
        renderer.drawPixels(painted(halves([255, 0, 0, 255], [0, 255, 0, 128]), null), 10, 40, 20, 20);
        // Claims far more pixels than the 400 it has. That sends it the way of large pictures
        // without the cost of making one.
        renderer.drawPixels(painted(halves([255, 0, 0, 255], [0, 0, 255, 128]), null, 2 ** 25), 40, 40, 20, 20);
      },
      [
        [12, 20, '002'],
        [28, 20, '112'],
        [42, 20, '002'],
        [12, 50, '200'],
        [28, 50, '121'],
        [42, 50, '200'],
        [58, 50, '112'],
        [35, 20, '222'],
      ],
    ],
    [
      'a cropped picture, and a translucent one',
      (renderer) => {
        // The numbers of a crop are the edges of what remains, in percent. Here that is the upper
        // right quarter, one green pixel, which is stretched over the whole 20 mm.
        renderer.drawImage('four', 10, 10, 20, 20, undefined, { l: 50, t: 0, r: 100, b: 50 });
        // The alpha of the picture is multiplied with that of its pixels. The half transparent
        // black pixel keeps a quarter of its strength, which leaves about 191 of 255 on white and
        // reads as 111.
        renderer.drawImage('four', 40, 10, 20, 20, 128);
      },
      [
        [11, 11, '020'],
        [26, 14, '020'],
        [35, 15, '222'],
        [41, 11, '211'],
        [59, 29, '111'],
      ],
      { four },
    ],
    ...pictureCases(
      {
        'rgb.png': png(2, 8, [0, 255, 0, 0, 0, 255, 0, 0, 0, 0, 255, 0, 0, 0]),
        'palette.png': png(
          3,
          2,
          [0, 0b00010000, 0, 0b10110000],
          [['PLTE', [255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0]]],
        ),
        'alpha16.png': png(
          6,
          16,
          [255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 0, 0, 0, 0].flatMap((value, at) => [
            ...(at % 8 === 0 ? [0] : []),
            value,
            value,
          ]),
        ),
        'four.emf': emf(
          ...[0x0000ff, 0x00ff00, 0xff0000].flatMap((color, i): [number, ...number[]][] => {
            // The lowest byte of these colours is red, so 0x0000ff goes to the top left, where the
            // probes expect red. The newer records above have red in a higher byte.
            const [x, y] = [(i % 2) * 100, (i >> 1) * 100];
            return [
              [39, 1, 0, color, 0],
              [37, 1],
              [37, 0x80000008],
              [43, x, y, x + 100, y + 100],
              [40, 1],
            ];
          }),
        ),
        // Newer records, which alone draw: what the older ones say would cover everything.
        'plus.emf': emf([70, ...plus([0x4001, 0, 0, 0, 96, 96], ...plusBoxes)], [37, 0x80000004], [43, 0, 0, 200, 200]),
        'four.wmf': wmf(
          ...[
            [255, 0],
            [0xff00, 0],
            [0, 255],
          ].flatMap((color, i): [number, ...number[]][] => {
            // The box is given with its far corner first and with y before x, the reverse of the
            // order in the other metafile. Colours come as two words, green and red in the first,
            // blue in the second.
            const [x, y] = [(i % 2) * 100, (i >> 1) * 100];
            return [
              [0x2fc, 0, ...color, 0],
              [0x2fa, 5, 0, 0, 0, 0],
              [0x12d, 0],
              [0x12d, 1],
              [0x41b, y + 100, x + 100, y, x],
              [0x1f0, 0],
              [0x1f0, 1],
            ];
          }),
        ),
        'four.svg': svg(
          '<style>.b{fill:blue}</style><rect width="10" height="10" fill="red"/>' +
            '<path d="M10 0h10v10H10z" style="fill:#0f0"/><use href="#q" y="10"/><defs><rect id="q" class="b" width="10" height="10"/></defs>',
        ),
      },
      quarters,
    ),
  ];
  const all = cases.map(([name, draw, probes, media = {}]): [string, Draw, Probe[], Media] => [
    name,
    draw,
    probes,
    media,
  ]);
  it.each(all)('%s', async (_name, draw, probes, media) => {
    const pdf = await printed(draw, media);
    expect(faultsOf(pdf)).toBe('');
    const colorAt = look(pdf);
    // The coordinates are kept in what is compared, so that a failure names the place and not just
    // a colour.
    expect(probes.map(([x, y]) => [x, y, colorAt(x, y)])).toEqual(probes);
  });

  it('draws metafiles in place of the SVG that was made from them', async () => {
    const black = emf([37, 0x80000004], [43, 0, 0, 200, 200]);
    const pdf = await printed((renderer) => renderer.drawImage('a.svg', 10, 10, 20, 20), {
      'a.svg': svg(''),
      'a.emf': black,
    });
    // The SVG is empty and would leave the place white, so black can only come from the metafile
    // of the same name.
    expect(look(pdf)(20, 20)).toBe('000');
  });
});

/** What is drawn in a file, and whatever else it has packed. */
function streamsOf(pdf: Uint8Array): string {
  // Latin-1 gives each byte one character and back, so the packed data pass through the pattern
  // unharmed.
  const streams = Buffer.from(pdf)
    .toString('latin1')
    .matchAll(/FlateDecode[^\n]*\nstream\n([\s\S]*?)\nendstream/g);
  return Array.from(streams, ([, data]) => inflateSync(Buffer.from(data!, 'latin1')).toString('latin1')).join('\n');
}

it('the other sign of a box fills it, whichever font has that', async () => {
  // Any object can stand for a letter, as only its identity matters. AddField is told which
  // letters belong to the field, and the drawing of each is then handed over under the same key.
  const letter = {};
  const pdf = await printed((renderer) => {
    renderer.SetFontInternal('Tinos', 12, 0);
    const box = { kind: 'box', name: 'a', value: 'On', isOn: false, otherSign: 0x633 } as const;
    renderer.AddField({ ...box, fontSize: 12, color: [0, 0, 0] }, { x: 10, y: 10, w: 5, h: 5 }, [letter]);
    renderer.stagedLetters!.get(letter)!(() => renderer.t('X', 10, 14), { x: 0, y: 0, w: 0, h: 0 });
  });
  // The operator Tf sets a font and its size. The box is 5 mm or some 14 points high, so a sign
  // that fills it needs a size well above 8; a smaller one would mean that it was fitted by the
  // wrong font.
  const sizes = Array.from(streamsOf(pdf).matchAll(/([\d.]+) Tf/g), ([, size]) => Number(size));
  expect(sizes).toHaveLength(2);
  expect(Math.min(...sizes)).toBeGreaterThan(8);
});

it('fields can be filled in, those of one name together', async () => {
  // Hides the helper of the same name within this test, which judges fields and not colours.
  const look = { fontSize: 12, color: [0, 0, 255] } as const;
  const letter = {};
  const pdf = await printed((renderer) => {
    renderer.SetFontInternal('Tinos', 12, 0);
    // Adds a field and at once draws its value as the staged letter, 4 mm below its upper edge,
    // which is inside its height of 5 mm.
    const add = (y: number, field: Omit<PrintField, 'fontSize' | 'color'>): void => {
      renderer.AddField({ ...look, ...field }, { x: 10, y, w: 20, h: 5 }, [letter]);
      renderer.stagedLetters!.get(letter)!(() => renderer.t(field.value, 10, y + 4), { x: 0, y: 0, w: 0, h: 0 });
    };
    for (const y of [10, 20]) add(y, { kind: 'text', name: 'a.b', value: 'Zoë', tip: 'Who', maxLength: 9 });
    add(30, { kind: 'choice', name: 'drink', value: 'Tea', options: ['Tea', 'Milk'] });
    // Has the name of the choice above but is of another kind, so the two cannot share one value.
    add(40, { kind: 'box', name: 'drink', value: 'On', isOn: false, otherSign: 0x58 });
    // Here `y` is the index and `value` the height on the page: S stands at 50 and is off, L at 60
    // and is on.
    for (const [y, value] of [50, 60].entries())
      add(value, { kind: 'radio', name: 'size', value: 'SL'[y]!, isOn: y === 1, otherSign: 0x58 });
  });
  expect(faultsOf(pdf)).toBe('');
  const { fields } = (await readPdf(pdf)).getNotes(0);
  // A dot would part the name of a PDF field into parent and child, so a.b becomes a_b. The box
  // that clashes with the choice is numbered instead of joined. The label is the tip, or else the
  // name, and both radio buttons report the value of their group, L.
  expect(fields.map(({ kind, name, label, value }) => [kind, name, label, value])).toEqual([
    ['text', 'a_b', 'Who', 'Zoë'],
    ['text', 'a_b', 'Who', 'Zoë'],
    ['combo', 'drink', 'drink', 'Tea'],
    ['check', 'drink 2', 'drink 2', ''],
    ['radio', 'size', 'size', 'L'],
    ['radio', 'size', 'size', 'L'],
  ]);
  expect(fields[2]!.options).toEqual(['Tea', 'Milk']);
});

it('what people cannot see is read to them, within whatever clips it', async () => {
  const pdf = await printed((renderer) => {
    renderer.SetClip({ x: 0, y: 0, w: 80, h: 80 });
    renderer.StartDescription('A bridge');
    renderer.SaveGrState();
    renderer.AddClipRect(10, 10, 50, 50);
    renderer.b_color1(255, 0, 0, 255);
    renderer.rect(20, 20, 20, 20);
    renderer.df();
    renderer.RestoreGrState();
    renderer.EndDescription();
  });
  expect(faultsOf(pdf)).toBe('');
  // The text for the reader opens a marked part of the page, which ends with EMC. The group in the
  // pattern holds what is drawn in between.
  const described = /\/Alt[^\n]*BDC\n([\s\S]*)EMC/.exec(streamsOf(pdf))![1]!;
  const count = (sign: string): number => described.split(/\s+/).filter((word) => word === sign).length;
  // Saves and restores of the graphics state must balance inside the marked part, whatever clips
  // begin before or within it. The one fill shows that the red box is really in there.
  expect([count('q'), count('f')]).toEqual([count('Q'), 1]);
});

describe('pages that come while others are written', () => {
  // Each call has a renderer of its own, so each result is a stream that sets its page and its
  // font itself and can follow any other.
  const pageOf = (text: string, font: string): Uint8Array => {
    const renderer = new CDocumentRenderer();
    renderer.BeginPage(100, 100);
    renderer.SetFontInternal(font, 12, 0);
    renderer.t(text, 10, 20);
    return renderer.Memory.GetDataUint8();
  };

  it('are in one file, with fonts that come with them', async () => {
    const name = 'Cousine-Regular.ttf';
    // The Arabic word comes only with the second part. If the shaper then misses the font engine,
    // the drawing begins anew with the parts that have already come, so no page may be lost or
    // doubled.
    const rest = [pageOf('شارع', 'Tinos'), pageOf('third', 'Cousine')];
    const { code, pdf } = await convert(pageOf('first', 'Tinos'), {}, async (FS) => {
      // One part is left at the second call, the page in Cousine. Its font is stored just before
      // the page is handed over, which is soon enough because the library looks for new files
      // ahead of each part. The call after that gives null and ends the stream.
      if (rest.length === 1) FS.write(`/working/fonts/${name}`, new Uint8Array(readFileSync(join(pack, name))));
      return rest.shift() ?? null;
    });
    expect([code, faultsOf(pdf!)]).toEqual([ExitCode.success, '']);
    expect(ask('pdftotext', pdf!).match(/first|شارع|third/g)).toEqual(['first', 'شارع', 'third']);
    expect(ask('pdffonts', pdf!)).toContain('Cousine');
  });

  it('make no file where some do not come', async () => {
    const { code, pdf } = await convert(pageOf('first', 'Tinos'), {}, async () => {
      throw new InputStopped('changed');
    });
    // The output is written only after the last part has been drawn, so pages that were already
    // painted leave no file behind.
    expect([code, pdf]).toEqual([ExitCode.failed, undefined]);
  });
});

describe('what cannot be printed', () => {
  const page = (): CDocumentRenderer => {
    const renderer = new CDocumentRenderer();
    renderer.BeginPage(100, 100);
    return renderer;
  };

  it('is told by the exit code and a line', async () => {
    const whole = page().Memory.GetDataUint8();
    // One stream is empty and so has no pages, one lacks its last three bytes, and one goes on
    // after a whole page with a byte that begins no command.
    const streams = [new Uint8Array(), whole.subarray(0, whole.length - 3), Uint8Array.of(...whole, 255)];
    for (const stream of streams) {
      const { code, log, pdf } = await convert(stream);
      expect([code, pdf]).toEqual([ExitCode.damagedInput, undefined]);
      expect(log).toEqual([expect.stringContaining('the print stream is damaged')]);
    }
  });

  describe('of cropped pictures', () => {
    // Black on its left half, white on the other.
    const photo = Buffer.from(
      '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABALDA4MChAODQ4SERATGCgaGBYWGDEjJR0oOjM9PDkzODdASFxOQERXRTc4UG1RV19iZ2hnPk1xeXBkeFxlZ2P/wAALCAAQACABAREA/8QAFgABAQEAAAAAAAAAAAAAAAAAAAgH/8QAFBABAAAAAAAAAAAAAAAAAAAAAP/aAAgBAQAAPwDPxQAn8UAP/9k=',
      'base64',
    );
    // Gives the width and height of each stored picture. The list has a line for every time a
    // picture is shown, so type and object number serve as the key to count it once; the first two
    // lines are headings and the last is empty.
    const sizesOf = (pdf: Uint8Array): string[] => {
      const lines = ask('pdfimages', pdf, '-list').split('\n').slice(2, -1);
      const fields = lines.map((line) => line.trim().split(/\s+/));
      const sizes = new Map(
        fields.map(([, , kind, width, height, , , , , , object]) => [kind! + object, `${width},${height}`]),
      );
      return [...sizes.values()];
    };

    it('is not in the PDF, be it a photo or not', async () => {
      // The second picture has a mask beside its colours.
      const grey = encodePng({
        width: 8,
        height: 8,
        channels: 1,
        colors: new Uint8Array(64),
        alphas: new Uint8Array(64).fill(99),
      });
      const pdf = await printed(
        (renderer) => {
          renderer.drawImage('a.jpg', 10, 10, 20, 20, undefined, { l: 50, t: 0, r: 100, b: 100 });
          renderer.drawImage('grey.png', 50, 10, 20, 20, undefined, { l: 0, t: 50, r: 50, b: 100 });
        },
        { 'a.jpg': photo, 'grey.png': grey },
      );
      // Half of the photo's 32 columns are 16, and 8 more are kept beside the cut. Of the grey
      // picture 4 by 4 pixels are shown, with one more row and column towards the hidden side; its
      // mask is cut alike, which gives the same size twice.
      expect(sizesOf(pdf)).toEqual(['24,16', '5,5', '5,5']);
      expect([look(pdf)(12, 20), look(pdf)(28, 20)]).toEqual(['222', '222']);
    });

    it.each([
      ['that leave nothing out together', [0, 60], [40, 100], ['32,16']],
      ['with something hidden between them', [0, 30], [70, 100], ['32,16']],
      ['beside all of it', [0, 30], [0, 100], ['32,16']],
    ] as const)('is in the PDF once for several parts %s', async (_what, one, other, sizes) => {
      const pdf = await printed(
        (renderer) => {
          // One percent of the photo is drawn one millimetre wide, so the scale is the same for
          // both parts. They stand 30 mm apart, at 10 and at 40.
          for (const [at, [l, r]] of [one, other].entries())
            renderer.drawImage('a.jpg', 10, 10 + 30 * at, r - l, 20, undefined, { l, t: 0, r, b: 100 });
        },
        { 'a.jpg': photo },
      );
      expect(sizesOf(pdf)).toEqual(sizes);
      // The first part begins at the black left edge of the photo. The other place is 2 mm before
      // the right end of the second part, which reaches the white edge in each of these cases.
      expect([look(pdf)(12, 20), look(pdf)(8 + other[1] - other[0], 50)]).toEqual(['000', '222']);
    });

    it('looks as it does in the whole photo, up to its edges, and stays whole where data are lost', async () => {
      // Four pixels share a colour.
      const colors = Buffer.from(
        '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABcQERQRDhcUEhQaGBcbIjklIh8fIkYyNSk5UkhXVVFIUE5bZoNvW2F8Yk5QcptzfIeLkpSSWG2grJ+OqoOPko3/2wBDARgaGiIeIkMlJUONXlBejY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY2NjY3/wAARCAAgADADASIAAhEBAxEB/8QAGQABAAMBAQAAAAAAAAAAAAAAAwECBAAF/8QAIxAAAgICAgEEAwAAAAAAAAAAAQIAESExA0ESEyJhcTJRgf/EABgBAAMBAQAAAAAAAAAAAAAAAAACBQMB/8QAHREAAgIDAQEBAAAAAAAAAAAAAAECAxETMSEiQf/aAAwDAQACEQMRAD8A8289SylSx0IDMMnZkcbe4mdhX5iRXsn78mooMkNRkeN7H9h+rQAOoqPa4ND9QdOGCukulXShjcMn7iHkrqvqUPIp0MxXS+o13RAKeWVlKI/I0Yi8gqyoNyOVQwvNyvoefSLKb6mGWIlkY/IhiwYig+PVzfWl1CO146aONg22nOtTNYGzR+JHqt2TFlQpcGjfL9P/2Q==',
        'base64',
      );
      // The extra picture has an alpha of 0: it changes what is stored but not what is seen. The
      // two PDFs can therefore be compared pixel by pixel.
      const draw = (file: Uint8Array, isWhole: boolean) =>
        printed(
          (renderer) => {
            // What a page names without a crop is in the PDF whole.
            if (isWhole) renderer.drawImage('a.jpg', 0, 0, 1, 1, 0);
            renderer.drawImage('a.jpg', 10, 10, 8, 8, undefined, { l: 0, t: 0, r: 100 / 3, b: 100 });
          },
          { 'a.jpg': file },
        );
      const pixels = (pdf: Uint8Array): Buffer => execFileSync('pdftoppm', ['-r', '50.8'], { input: pdf });
      const [part, whole] = [await draw(colors, false), await draw(colors, true)];
      // A third of 48 columns are 16. Since four pixels share a colour, the photo is coded in
      // blocks of 16, and one such block is kept beside the cut: 16 + 16 = 32.
      expect([sizesOf(part), sizesOf(whole)]).toEqual([['32,32'], ['48,32']]);
      expect(pixels(part).equals(pixels(whole))).toBe(true);
      // Without its last 60 bytes the photo cannot be taken apart up to its end, so it goes into
      // the PDF at its full size instead of being cut.
      expect(sizesOf(await draw(colors.subarray(0, -60), false))).toEqual(['48,32']);
    });
  });

  it('leaves out pictures that are missing or damaged, and says so once', async () => {
    const renderer = page();
    for (const name of ['none.png', 'cut.png', 'odd.bin', 'none.png']) renderer.drawImage(name, 0, 0, 10, 10);
    const { code, log } = await convert(renderer.Memory.GetDataUint8(), {
      'cut.png': four.subarray(0, 30),
      'odd.bin': 'odd',
    });
    expect(code).toBe(ExitCode.success);
    // The third word of each line is the name of the picture. The one that is asked for twice is
    // told once, in the order of first use, and none of them keeps the PDF from being made.
    expect(log.map((line) => line.split(' ')[2])).toEqual(['none.png', 'cut.png', 'odd.bin']);
  });
});
