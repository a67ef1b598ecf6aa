/** Rows of eight pixels, a bit for each that takes the colour: the hatches that every metafile can name. */
const hatches: readonly (readonly number[])[] = [
  [0, 0, 0, 255, 0, 0, 0, 0],
  [8, 8, 8, 8, 8, 8, 8, 8],
  [128, 64, 32, 16, 8, 4, 2, 1],
  [1, 2, 4, 8, 16, 32, 64, 128],
  [8, 8, 8, 255, 8, 8, 8, 8],
  [129, 66, 36, 24, 24, 36, 66, 129],
];
const masks = hatches.map((rows) =>
  Uint8Array.from({ length: 64 }, (_, at) => (rows[at >> 3]! & (128 >> (at & 7)) ? 0 : 1)),
);

/** The mask of a hatch, 0 for its own colour. Numbers beyond the six stand for finer ones, which look alike from afar. */
export const hatchMask = (index: number): Uint8Array => masks[index] ?? masks[5]!;
