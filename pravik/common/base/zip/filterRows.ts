/** How far a byte is from 0, where 255 counts as -1. */
const distance = (value: number): number => Math.abs((value << 24) >> 24);

/**
 * Filters rows of pixels as PNG does, each by what leaves the smallest numbers: they pack better. PDF files hold such
 * rows, too.
 */
export function filterRows(data: Uint8Array, rowBytes: number, pixelBytes: number): Uint8Array {
  const rows = data.length / rowBytes;
  const filtered = new Uint8Array(data.length + rows);
  const nothing = new Uint8Array(rowBytes);
  let above: Uint8Array = nothing;
  for (let row = 0, to = 0; row < rows; row++) {
    const line = data.subarray(row * rowBytes, (row + 1) * rowBytes);
    let [plain, fromLeft, fromAbove] = [0, 0, 0];
    for (let i = 0; i < pixelBytes; i++) fromLeft += distance(line[i]!);
    for (let i = pixelBytes; i < rowBytes; i++) fromLeft += distance(line[i]! - line[i - pixelBytes]!);
    for (let i = 0; i < rowBytes; i++) {
      plain += distance(line[i]!);
      fromAbove += distance(line[i]! - above[i]!);
    }
    const filter = plain <= fromLeft && plain <= fromAbove ? 0 : fromLeft <= fromAbove ? 1 : 2;
    filtered[to++] = filter;
    if (filter === 2) for (let i = 0; i < rowBytes; i++) filtered[to + i] = line[i]! - above[i]!;
    else {
      filtered.set(line, to);
      if (filter === 1) for (let i = pixelBytes; i < rowBytes; i++) filtered[to + i] = line[i]! - line[i - pixelBytes]!;
    }
    to += rowBytes;
    above = line;
  }
  return filtered;
}
