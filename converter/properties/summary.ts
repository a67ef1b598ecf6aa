/*
 * Reads the two property streams of older office files and hands what they say to the target
 * package. A Section first notes where each numbered value stands and which code page its letters
 * have; value then decodes one value by the kind written in front of it. Known numbers become the
 * usual information by way of the key lists, while named pairs the names of the second section
 * with their values. Numbers without a readable value are left out of the information.
 */
import { LittleReader } from '../escher/LittleReader.ts';
import { decoderFor } from '../package/codePages.ts';
import type { TargetPackage } from '../package/TargetPackage.ts';
import { addNewInformation, addOwnProperties, type Information, type OwnProperty } from './newInformation.ts';

type Keys = readonly (readonly [id: number, key: keyof Information])[];

// Older office files say in two streams what they are about, each value under a number.

const summaryKeys: Keys = [
  [2, 'title'],
  [3, 'subject'],
  [4, 'creator'],
  [5, 'keywords'],
  [6, 'description'],
  [8, 'lastModifiedBy'],
  [12, 'created'],
  [13, 'modified'],
];
const furtherKeys: Keys = [
  [2, 'category'],
  [14, 'manager'],
  [15, 'company'],
];
const Kind = { short: 2, long: 3, double: 5, flag: 11, letters: 30, wideLetters: 31, time: 64 } as const;
/** Where the places of the sections stand; what people say under names of their own is in the second one. */
const [usualSection, ownSection] = [44, 64];
const namesId = 0;
const codePageId = 1;
const wide = 1200;
/**
 * Caps the counts that a stream gives, so that a damaged one cannot ask for billions of rounds.
 */
const mostValues = 1000;
/** Times count in tenths of a microsecond from the year 1601 on. */
const from1601 = Date.UTC(1601, 0, 1);
/**
 * From the year 10000 on toISOString writes a sign and six digits for the year, and cutting at 19
 * letters would no longer give a whole time.
 */
const latest = Date.UTC(10_000, 0, 1);

type Value = Pick<OwnProperty, 'type' | 'value'>;

class Section {
  private readonly places = new Map<number, number>();
  private readonly codePage: number;

  constructor(
    private readonly bytes: Uint8Array,
    placeAt: number,
  ) {
    // The place of the section counts from the start of the stream, but the places in its list
    // count from the section, so start is added to each. The 4 bytes skipped are its size.
    const start = new LittleReader(bytes, placeAt).u32();
    const head = new LittleReader(bytes, start + 4);
    for (let left = Math.min(head.u32(), mostValues); left > 0; left--) this.places.set(head.u32(), start + head.u32());
    // Needs the places, so it comes after the loop. Behind the 4 bytes of the kind the page is
    // read unsigned, because 65001 would be negative in 16 signed bits. Zero falls back to 1252.
    this.codePage = this.readerOf(codePageId).skip(4).u16() || 1252;
  }

  private readerOf(id: number): LittleReader {
    return new LittleReader(this.bytes, this.places.get(id) ?? this.bytes.length);
  }

  private text(reader: LittleReader, size: number, isWide = this.codePage === wide): string {
    const letters = this.bytes.subarray(reader.position, reader.position + size);
    reader.skip(size);
    // Everything from the first zero letter on goes, line breaks included thanks to the s flag: 63
    // 61 66 e9 00 in page 1252 gives "café".
    return (isWide ? new TextDecoder('utf-16le') : decoderFor(this.codePage)).decode(letters).replace(/\0.*$/s, '');
  }

  value(id: number): Value | undefined {
    const reader = this.readerOf(id);
    const kind = reader.u32();
    switch (kind) {
      case Kind.short:
        return { type: 'i4', value: String(reader.i16()) };
      case Kind.long:
        return { type: 'i4', value: String(reader.i32()) };
      case Kind.double: {
        // The lower half is read first, as arguments are evaluated from left to right.
        const data = new DataView(Uint32Array.of(reader.u32(), reader.u32()).buffer);
        return { type: 'r8', value: String(data.getFloat64(0, true)) };
      }
      case Kind.flag:
        return { type: 'bool', value: reader.i16() ? 'true' : 'false' };
      case Kind.time: {
        const [low, high] = [reader.u32(), reader.u32()];
        // Dividing by 10,000 turns tenths of a microsecond into milliseconds. A zero lands in
        // 1601, which is negative here and so fails the check below.
        const time = new Date(from1601 + (high * 2 ** 32 + low) / 10_000);
        // What never happened is written as zero.
        const isReal = time.getTime() > 0 && time.getTime() < latest;
        return isReal ? { type: 'filetime', value: `${time.toISOString().slice(0, 19)}Z` } : undefined;
      }
      case Kind.letters:
        // This length counts bytes, even in page 1200, whereas that of wide letters counts units
        // of two bytes. It is read before text looks at the position, which is then that of the
        // first letter.
        return { type: 'lpwstr', value: this.text(reader, reader.u32()) };
      case Kind.wideLetters:
        return { type: 'lpwstr', value: this.text(reader, reader.u32() * 2, true) };
      default:
        return undefined;
    }
  }

  /** The values that have names, in the order of these. */
  named(): OwnProperty[] {
    const reader = this.readerOf(namesId);
    const isWide = this.codePage === wide;
    return Array.from({ length: Math.min(reader.u32(), mostValues) }, () => {
      const id = reader.u32();
      const length = reader.u32();
      const name = this.text(reader, isWide ? length * 2 : length);
      // Wide names are filled up to a multiple of 4 bytes: 5 letters take 10 bytes and 2 more
      // follow. Without the skip the next number would be read from the filling.
      if (isWide) reader.skip(length % 2 ? 2 : 0);
      // Here value uses a reader of its own, so the one that walks through the names stays in its
      // place.
      return { name, ...(this.value(id) ?? { type: 'lpwstr', value: '' }) };
    });
  }
}

function readInformation(bytes: Uint8Array, keys: Keys): Information {
  const section = new Section(bytes, usualSection);
  return Object.fromEntries(
    keys.flatMap(([id, key]) => {
      const found = section.value(id);
      return found ? [[key, found.value]] : [];
    }),
  );
}

export const readSummary = (bytes: Uint8Array): Information => readInformation(bytes, summaryKeys);

/** What people say under names of their own. Those of programs begin with a low line. */
export const readOwnProperties = (bytes: Uint8Array): OwnProperty[] =>
  new LittleReader(bytes, 24).u32() < 2
    ? []
    : new Section(bytes, ownSection).named().filter(({ name }) => !name.startsWith('_'));

export function takeSummary(from: { read(name: string): Uint8Array | undefined }, into: TargetPackage): void {
  const summary = from.read('\x05SummaryInformation');
  const further = from.read('\x05DocumentSummaryInformation');
  // The two key lists share no key, so neither stream overwrites what the other says.
  addNewInformation(into, {
    ...(summary && readSummary(summary)),
    ...(further && readInformation(further, furtherKeys)),
  });
  if (further) addOwnProperties(into, readOwnProperties(further));
}
