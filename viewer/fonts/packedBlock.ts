import { AdaptiveHuffman, BitReader } from './adaptiveHuffman.ts';

// A block of a packed font is a row of bytes and of copies of what came before, in codes that learn. What a copy can reach
// begins with pairs and runs that fonts have much of.

const shortestCopy = 2;
/** A copy from farther away is one byte longer than it says. */
const farAway = 512;
/** The distance of a copy comes in parts of three bits: the code of a copy says how many. */
const partBits = 3;
const partSize = 1 << partBits;
/** More than any font has: a damaged block could ask for gigabytes. */
const largest = 1 << 26;

function usualBytes(): number[] {
  const bytes: number[] = [];
  for (let high = 0; high < 32; high++) for (let low = 0; low < 96; low++) bytes.push(high, low);
  for (let value = 0; value < 256; value++) bytes.push(value, value, value, value);
  return bytes;
}

/** Runs of a byte are written as a mark, their length and the byte; the mark comes first of all. Tells how long all is. */
function writeRuns(bytes: Uint8Array, out: Uint8Array | null): number {
  const mark = bytes[0]!;
  let end = 0;
  for (let at = 1; at < bytes.length; at++) {
    let byte = bytes[at]!;
    let count = 1;
    if (byte === mark && bytes[++at]) {
      count = bytes[at++]!;
      byte = bytes[at] ?? 0;
    }
    if (count === 1 && out) out[end] = byte;
    else out?.fill(byte, end, end + count);
    end += count;
  }
  return end;
}

function spreadRuns(bytes: Uint8Array): Uint8Array {
  const size = writeRuns(bytes, null);
  if (size > largest) throw new Error('the packed font is too large');
  const out = new Uint8Array(size);
  writeRuns(bytes, out);
  return out;
}

export function unpackBlock(packed: Uint8Array, canHaveRuns: boolean): Uint8Array {
  const bits = new BitReader(packed);
  const hasRuns = canHaveRuns && bits.bit() === 1;
  const distances = new AdaptiveHuffman(bits, partSize);
  const lengths = new AdaptiveHuffman(bits, partSize);
  for (const codes of [distances, lengths])
    for (let time = 0; time < 2; time++) for (let symbol = 0; symbol < partSize; symbol++) codes.expect(symbol);
  const size = bits.value(24);
  let parts = 1;
  while (partSize ** parts < size) parts++;
  /** Behind the bytes and the copies come single bytes that stood two, four or six places before. */
  const firstRepeat = 256 + partSize * parts;
  const symbols = new AdaptiveHuffman(bits, firstRepeat + 3);
  symbols.expect(256);
  symbols.expect(257);
  symbols.expect(firstRepeat, 12);
  symbols.expect(firstRepeat + 1, 6);

  const usual = usualBytes();
  const out = new Uint8Array(usual.length + size);
  out.set(usual);
  let end = usual.length;
  while (end < out.length) {
    const symbol = symbols.read();
    if (symbol < 256) {
      out[end++] = symbol;
      continue;
    }
    if (symbol >= firstRepeat) {
      out[end] = out[end - 2 * (symbol - firstRepeat + 1)]!;
      end++;
      continue;
    }
    let part = (symbol - 256) % partSize;
    let length = part & 3;
    while (part & 4) {
      part = lengths.read();
      length = (length << 2) | (part & 3);
    }
    length += shortestCopy;
    let distance = 0;
    for (let left = Math.floor((symbol - 256) / partSize); left >= 0; left--)
      distance = (distance << partBits) | distances.read();
    distance++;
    if (distance >= farAway) length++;
    const start = end - distance - length + 1;
    if (start < 0 || end + length > out.length) throw new Error('the packed font is damaged');
    for (let at = 0; at < length; at++) out[end++] = out[start + at]!;
  }
  const bytes = out.subarray(usual.length);
  return hasRuns ? spreadRuns(bytes) : bytes;
}
