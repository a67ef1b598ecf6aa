import { LittleReader } from '../escher/LittleReader.ts';
import type { TargetPackage } from '../package/TargetPackage.ts';
import { decoderFor } from '../rtf/state.ts';
import { addNewInformation, type Information } from './newInformation.ts';

/** The stream in which older office files say what they are about. */
const summaryName = '\x05SummaryInformation';

const keys: readonly (readonly [id: number, key: keyof Information])[] = [
  [2, 'title'],
  [3, 'subject'],
  [4, 'creator'],
  [5, 'keywords'],
  [6, 'description'],
  [8, 'lastModifiedBy'],
  [12, 'created'],
  [13, 'modified'],
];
const Kind = { letters: 30, wideLetters: 31, time: 64 } as const;
const codePageId = 1;
const wide = 1200;
const mostValues = 1000;
/** Times count in tenths of a microsecond from the year 1601 on. */
const from1601 = Date.UTC(1601, 0, 1);
const latest = Date.UTC(10_000, 0, 1);

export function readSummary(bytes: Uint8Array): Information {
  const start = new LittleReader(bytes, 44).u32();
  const head = new LittleReader(bytes, start + 4);
  const places = new Map<number, number>();
  for (let left = Math.min(head.u32(), mostValues); left > 0; left--) places.set(head.u32(), start + head.u32());
  const codePage = new LittleReader(bytes, (places.get(codePageId) ?? bytes.length) + 4).u16() || 1252;
  const read = (place: number): string | undefined => {
    const reader = new LittleReader(bytes, place);
    const kind = reader.u32();
    if (kind === Kind.time) {
      const [low, high] = [reader.u32(), reader.u32()];
      const time = new Date(from1601 + (high * 2 ** 32 + low) / 10_000);
      // What never happened is written as zero.
      return time.getTime() > 0 && time.getTime() < latest ? `${time.toISOString().slice(0, 19)}Z` : undefined;
    }
    if (kind !== Kind.letters && kind !== Kind.wideLetters) return undefined;
    const isWide = kind === Kind.wideLetters || codePage === wide;
    const length = reader.u32() * (kind === Kind.wideLetters ? 2 : 1);
    const letters = bytes.subarray(reader.position, reader.position + length);
    return (isWide ? new TextDecoder('utf-16le') : decoderFor(codePage)).decode(letters).replace(/\0.*$/s, '');
  };
  return Object.fromEntries(
    keys.flatMap(([id, key]) => {
      const place = places.get(id);
      return place === undefined ? [] : [[key, read(place)]];
    }),
  );
}

export function takeSummary(from: { read(name: string): Uint8Array | undefined }, into: TargetPackage): void {
  const bytes = from.read(summaryName);
  if (bytes) addNewInformation(into, readSummary(bytes));
}
