import { unzlibSync } from 'fflate';

// How pictures pack their bytes.

/** Codes of 9 to 12 bits, each for a string that stands in the output already. */
export function unpackLzw(data: Uint8Array, size: number): Uint8Array {
  const [clear, end, longest] = [256, 257, 12];
  const output = new Uint8Array(size);
  const starts = new Uint32Array(1 << longest);
  const lengths = new Uint32Array(1 << longest);
  let next = end + 1;
  let width = 9;
  let [previous, previousLength] = [0, 0];
  let to = 0;
  for (let bit = 0; to < size && bit + width <= 8 * data.length; ) {
    const first = bit >> 3;
    const bits = (data[first]! << 16) | ((data[first + 1] ?? 0) << 8) | (data[first + 2] ?? 0);
    const code = (bits >> (24 - (bit & 7) - width)) & ((1 << width) - 1);
    bit += width;
    if (code === clear) {
      next = end + 1;
      width = 9;
      previousLength = 0;
      continue;
    }
    if (code === end || code > next || (code === next && previousLength === 0)) break;
    const start = to;
    if (code < clear) output[to++] = code;
    else {
      const from = code === next ? previous : starts[code]!;
      const length = code === next ? previousLength + 1 : lengths[code]!;
      for (let i = 0; i < length; i++) output[to++] = output[from + i]!;
    }
    if (previousLength > 0 && next < 1 << longest) {
      starts[next] = previous;
      lengths[next++] = previousLength + 1;
    }
    if (next >= (1 << width) - 1 && width < longest) width++;
    previous = start;
    previousLength = to - start;
  }
  return output;
}

/** Bytes as they are, or one that repeats, behind a byte that counts them. */
export function unpackBits(data: Uint8Array, size: number): Uint8Array {
  const output = new Uint8Array(size);
  for (let at = 0, to = 0; at < data.length && to < size; ) {
    const count = data[at++]!;
    if (count < 128) {
      output.set(data.subarray(at, at + Math.min(count + 1, size - to)), to);
      at += count + 1;
      to += count + 1;
    } else if (count > 128) {
      output.fill(data[at++]!, to, to + 257 - count);
      to += 257 - count;
    }
  }
  return output;
}

export function inflate(data: Uint8Array, size: number): Uint8Array {
  const output = new Uint8Array(size);
  try {
    unzlibSync(data, { out: output });
  } catch {
    // What a truncated file still gives is shown.
  }
  return output;
}
