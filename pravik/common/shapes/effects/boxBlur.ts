/**
 * One pass: each value becomes the mean of those around it. Beyond the edges there is nothing. What is written is turned, for
 * the next pass goes across this one: four lines at once write values that lie side by side, which takes half the time.
 */
function pass(from: Float32Array, to: Float32Array, lines: number, length: number, reach: number): void {
  const size = 2 * reach + 1;
  const last = lines - 1;
  for (let line = 0; line < lines; line += 4) {
    // The last lines may be fewer than four: then one is worked out again.
    const [second, third, fourth] = [Math.min(line + 1, last), Math.min(line + 2, last), Math.min(line + 3, last)];
    const [a, b, c, d] = [line * length, second * length, third * length, fourth * length];
    let [sumA, sumB, sumC, sumD] = [0, 0, 0, 0];
    for (let at = -reach; at < length; at++) {
      const next = at + reach;
      if (next < length) {
        sumA += from[a + next]!;
        sumB += from[b + next]!;
        sumC += from[c + next]!;
        sumD += from[d + next]!;
      }
      if (at < 0) continue;
      const past = next - size;
      if (past >= 0) {
        sumA -= from[a + past]!;
        sumB -= from[b + past]!;
        sumC -= from[c + past]!;
        sumD -= from[d + past]!;
      }
      const row = at * lines;
      to[row + line] = sumA / size;
      to[row + second] = sumB / size;
      to[row + third] = sumC / size;
      to[row + fourth] = sumD / size;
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
  const [blurred, turned] = [new Float32Array(values.length), new Float32Array(values.length)];
  for (let round = 0; round < 3; round++) {
    pass(round === 0 ? values : blurred, turned, height, width, reach);
    pass(turned, blurred, width, height, reach);
  }
  return blurred;
}
