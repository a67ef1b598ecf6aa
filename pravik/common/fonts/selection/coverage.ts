// Which characters the families of the font pack have: exactly, where a font's own claims are rough.

/** The characters of one family, as rising pairs of first and last code point. */
export type CharacterRanges = Uint32Array;

export function hasCharacter(ranges: CharacterRanges, codePoint: number): boolean {
  let low = 0;
  let high = ranges.length / 2 - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    if (codePoint < ranges[2 * middle]!) high = middle - 1;
    else if (codePoint > ranges[2 * middle + 1]!) low = middle + 1;
    else return true;
  }
  return false;
}

/** Rising code points as ranges. */
function toRanges(characters: ArrayLike<number>): number[] {
  const ranges: number[] = [];
  for (let i = 0; i < characters.length; i++) {
    const code = characters[i]!;
    if (ranges.length > 0 && ranges.at(-1) === code - 1) ranges[ranges.length - 1] = code;
    else ranges.push(code, code);
  }
  return ranges;
}

/** Writes a number seven bits a byte, the lowest first. */
function pushNumber(bytes: number[], value: number): void {
  let rest = value;
  for (; rest > 0x7f; rest >>>= 7) bytes.push((rest & 0x7f) | 0x80);
  bytes.push(rest);
}

/** For each family its name and its ranges, each number as the distance from the one before it. */
export function encodeCoverage(characters: ReadonlyMap<string, ArrayLike<number>>): Uint8Array {
  const bytes: number[] = [];
  pushNumber(bytes, characters.size);
  for (const [name, codes] of characters) {
    const text = new TextEncoder().encode(name);
    pushNumber(bytes, text.length);
    bytes.push(...text);
    const ranges = toRanges(codes);
    pushNumber(bytes, ranges.length);
    let last = 0;
    for (const code of ranges) {
      pushNumber(bytes, code - last);
      last = code;
    }
  }
  return Uint8Array.from(bytes);
}

/** Reads what `encodeCoverage` wrote; nothing gives no family. */
export function decodeCoverage(bytes: Uint8Array): Map<string, CharacterRanges> {
  let at = 0;
  const readNumber = (): number => {
    let value = 0;
    for (let shift = 0; shift < 35 && at < bytes.length; shift += 7) {
      const byte = bytes[at++]!;
      value += (byte & 0x7f) * 2 ** shift;
      if (byte < 0x80) break;
    }
    return value;
  };
  const families = new Map<string, CharacterRanges>();
  for (let left = readNumber(); left > 0 && at < bytes.length; left--) {
    const nameLength = readNumber();
    const name = new TextDecoder().decode(bytes.subarray(at, at + nameLength));
    at += nameLength;
    const ranges = new Uint32Array(Math.min(readNumber(), bytes.length - at));
    let last = 0;
    for (let i = 0; i < ranges.length; i++) ranges[i] = last += readNumber();
    families.set(name, ranges);
  }
  return families;
}
