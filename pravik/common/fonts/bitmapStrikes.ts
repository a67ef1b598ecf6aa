/** Scripts whose small sizes read better from the bitmaps that their fonts hold. */
const ranges: readonly (readonly [from: number, to: number])[] = [
  [0x1100, 0x11ff],
  [0x2e80, 0x9fff],
  [0xac00, 0xd7af],
  [0xf900, 0xfaff],
  [0xff00, 0xffef],
  [0x20000, 0x2a6df],
  [0x2f800, 0x2fa1f],
];

export const isUseBitmapStrikes = (codePoint: number): boolean =>
  codePoint >= 0x1100 && ranges.some(([from, to]) => codePoint >= from && codePoint <= to);
