// Paints the picture textures that shapes can be filled with, as seamless tiles:
//   node scripts/build-textures.mjs
// The result is kept with the code, since the textures never change.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import { root } from './install.mjs';

/**
 * Width and height of a tile in pixels. The weaves below repeat every 2, 5 or 10 pixels, so
 * another size must be a multiple of 10 for the edges to meet.
 */
const size = 50;

/**
 * Gives the same numbers from 0 up to but not including 1 for the same seed, so each run paints
 * the same tiles. Large products are rounded as doubles, also the same way each time; exact
 * integer arithmetic would give other textures.
 */
function randomNumbers(seed) {
  let state = seed;
  return () => {
    state = (state * 1_103_515_245 + 12_345) & 0x7fff_ffff;
    return state / 0x8000_0000;
  };
}

/**
 * Unlike a bare remainder this is never negative: wrap(-1, 5) is 4.
 */
const wrap = (value, period) => ((value % period) + period) % period;
const mix = (first, second, share) => first + (second - first) * share;
/**
 * Keeps 0, 0.5 and 1 but flattens out at both ends, so that noise shows no creases where two of
 * its fields meet.
 */
const smooth = (share) => share * share * (3 - 2 * share);

/** Smooth noise from 0 to 1 that repeats with the tile: so many waves across and down. */
function noise(seed, across, down = across) {
  const random = randomNumbers(seed);
  const values = Array.from({ length: across * down }, random);
  // Wrapping makes the tile seamless. With 9 waves across, x = 49 lies at 8.82, between column 8
  // and column 9, which is column 0 again.
  const at = (column, row) => values[wrap(row, down) * across + wrap(column, across)];
  return (x, y) => {
    const u = (x / size) * across;
    const v = (y / size) * down;
    const column = Math.floor(u);
    const row = Math.floor(v);
    const share = smooth(u - column);
    return mix(
      mix(at(column, row), at(column + 1, row), share),
      mix(at(column, row + 1), at(column + 1, row + 1), share),
      smooth(v - row),
    );
  };
}

/** How far a point lies from the border between the two nearest of some scattered points: 0 on the border. */
function cells(seed, count) {
  const random = randomNumbers(seed);
  const points = Array.from({ length: count }, () => [random() * size, random() * size]);
  // The shorter way round the tile: 49 and 1 are 2 apart, not 48.
  const apart = (first, second) => Math.min(wrap(first - second, size), wrap(second - first, size));
  return (x, y) => {
    // Sorts the distances to all points and compares the nearest two, so there must be at least
    // two points.
    const distances = points.map(([px, py]) => Math.hypot(apart(x, px), apart(y, py))).sort((a, b) => a - b);
    return distances[1] - distances[0];
  };
}

/**
 * Runs from 0 to 1. The count has to be whole, or the wave breaks off at the edge of the tile.
 */
const wave = (value, count) => 0.5 + 0.5 * Math.sin((value / size) * count * 2 * Math.PI);

/**
 * The seeds differ so that the patterns don't resemble each other. Textures share these fields, so
 * changing one alters each texture that uses it.
 */
const fine = noise(11, 50);
const coarse = noise(12, 9);
const soft = noise(13, 5);
/**
 * Uneven counts draw the noise out into streaks: 8 waves across and 50 down give streaks about 6
 * pixels long and one pixel high.
 */
const acrossFibres = noise(14, 8, 50);
const downFibres = noise(15, 50, 8);
const longFibres = noise(16, 3, 50);
const leather = cells(17, 60);
const grains = cells(18, 160);

/** Each texture: its darkest and lightest colour, and the lightness of a point from 0 to 1. */
const textures = {
  canvas: [
    [178, 160, 126],
    [238, 226, 200],
    (x, y) => ((x + y) % 2 ? wave(x, 25) : wave(y, 25)) * 0.2 + acrossFibres(x, y) * 0.3 + downFibres(x, y) * 0.3 + 0.2,
  ],
  cardboard: [[166, 124, 78], [214, 176, 128], (x, y) => wave(y, 10) * 0.35 + fine(x, y) * 0.25 + soft(x, y) * 0.4],
  darkFabric: [[26, 28, 38], [74, 80, 102], (x, y) => ((x + y) % 5 < 2 ? 0.55 : 0.15) + fine(x, y) * 0.3],
  grain: [[186, 172, 140], [250, 240, 216], (x, y) => fine(x, y) * 0.6 + coarse(x, y) * 0.4],
  granite: [
    [70, 66, 68],
    [216, 208, 206],
    (x, y) => (grains(x, y) < 0.6 ? 0.15 : 0.35 + coarse(x, y) * 0.4) + fine(x, y) * 0.25,
  ],
  greyPaper: [
    [196, 198, 202],
    [232, 234, 236],
    (x, y) => fine(x, y) * 0.4 + coarse(x, y) * 0.3 + longFibres(x, y) * 0.3,
  ],
  knit: [
    [88, 104, 130],
    [186, 200, 220],
    (x, y) => {
      const column = x % 10;
      // Climbs from 0 to 4 over five columns and falls back to 0 over the next five, which bends
      // the rows into a zigzag: column 7 gives 2.
      const slope = column < 5 ? column : 9 - column;
      // Rows repeat every 5 pixels, shifted by the slope. At x = 3, y = 5 the sine is that of 2/5
      // of a half turn, about 0.95, which gives 0.72 before the noise. Where the slope is 0, in
      // columns 9 and 0, the factor 0.4 darkens a seam between stitches.
      return 0.15 + 0.6 * Math.sin((wrap(y - slope, 5) / 5) * Math.PI) * (slope === 0 ? 0.4 : 1) + fine(x, y) * 0.2;
    },
  ],
  leather: [
    [70, 38, 22],
    [148, 90, 56],
    (x, y) => Math.min(1, leather(x, y) / 2.5) * 0.6 + soft(x, y) * 0.25 + fine(x, y) * 0.15,
  ],
  brownPaper: [
    [176, 138, 92],
    [212, 178, 132],
    (x, y) => longFibres(x, y) * 0.45 + coarse(x, y) * 0.3 + fine(x, y) * 0.25,
  ],
  papyrus: [
    [214, 190, 130],
    [248, 234, 190],
    (x, y) => acrossFibres(x, y) * 0.45 + downFibres(x, y) * 0.4 + soft(x, y) * 0.15,
  ],
  wood: [
    [122, 74, 34],
    [198, 138, 78],
    (x, y) => wave(x + soft(x, y) * 9, 6) * 0.45 + downFibres(x, y) * 0.35 + soft(x, y) * 0.2,
  ],
};

/** So few shades that a picture stays small, so many that nobody counts them. */
const shades = 20;

function paint([dark, light, lightness]) {
  const rows = [];
  for (let y = 0; y < size; y++) {
    // In a PNG each row begins with a byte for its filter; 0 means none. A row thus has 151 bytes.
    rows.push(0);
    for (let x = 0; x < size; x++) {
      // Rounds to twentieths: 0.33 becomes 0.35, which for the red of canvas is 178 + 60 × 0.35 =
      // 199.
      const share = Math.round(Math.min(1, Math.max(0, lightness(x, y))) * shades) / shades;
      for (let channel = 0; channel < 3; channel++) rows.push(Math.round(mix(dark[channel], light[channel], share)));
    }
  }
  return Buffer.from(rows);
}

/**
 * The CRC-32 of each single byte value, so that chunk can go byte by byte instead of bit by bit.
 */
const crcTable = Array.from({ length: 256 }, (_, index) => {
  let value = index;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb8_8320 ^ (value >>> 1) : value >>> 1;
  return value;
});

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  // The checksum covers the type and the data but not the length. It starts with all bits set and
  // is inverted at the end; that result is a signed number, hence writeInt32BE.
  frame.writeInt32BE(~body.reduce((crc, byte) => crcTable[(crc ^ byte) & 0xff] ^ (crc >>> 8), -1), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

function png(pixels) {
  // The bytes that aren't set stay 0: the standard compression and filtering, and no interlacing.
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  // 8 bits for each of red, green and blue.
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  // Expects the filter bytes that paint puts in front of the rows. deflateSync adds the zlib
  // header, which PNG requires.
  const data = deflateSync(pixels, { level: 9 });
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', data), chunk('IEND', Buffer.alloc(0))]);
}

/**
 * The written list has names only in comments, so a texture is known by its place there. A new one
 * put between others shifts those after it.
 */
const lines = Object.entries(textures).map(
  ([name, texture]) => `  // ${name}\n  'data:image/png;base64,${png(paint(texture)).toString('base64')}',`,
);
writeFileSync(
  join(root, 'pravik/common/format/presets/g_oUserTexturePresets.ts'),
  `// Made by scripts/build-textures.mjs.\n\n/** The picture textures that are offered as fills. */\nexport const g_oUserTexturePresets: readonly string[] = [\n${lines.join('\n')}\n];\n`,
);
