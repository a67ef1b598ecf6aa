/** One pass: each value becomes the mean of those around it. Beyond the edges there is nothing. */
function pass(from: Float32Array, to: Float32Array, lines: number, length: number, reach: number): void {
  const size = 2 * reach + 1;
  for (let line = 0; line < lines; line++) {
    const start = line * length;
    let sum = 0;
    for (let at = 0; at < Math.min(reach, length); at++) sum += from[start + at]!;
    for (let at = 0; at < length; at++) {
      if (at + reach < length) sum += from[start + at + reach]!;
      if (at - reach - 1 >= 0) sum -= from[start + at - reach - 1]!;
      // Turned as it is written: the next pass goes across this one.
      to[at * lines + line] = sum / size;
    }
  }
}

/**
 * Blurs a channel, row by row, over a radius in pixels. Three passes of plain means come close to the bell curve that a
 * lens makes, and take the same time for every radius.
 */
export function blurChannel(values: Float32Array, width: number, height: number, radius: number): Float32Array {
  const reach = Math.round(radius / 3);
  if (reach < 1) return values;
  const [from, to] = [values.slice(), new Float32Array(values.length)];
  for (let round = 0; round < 3; round++) {
    pass(from, to, height, width, reach);
    pass(to, from, width, height, reach);
  }
  return from;
}
