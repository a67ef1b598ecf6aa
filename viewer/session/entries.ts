import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { type LockBlock, longestPicture } from '#pravik/common/history/coediting/sessionMessages.ts';

/** What people post to the list of a session. The host keeps and hands on the bytes of it, and may encrypt them. */
export type Entry =
  /** The first of a session: only editors that read the same records, of the same file, can share it. `version` is theirs. */
  | { kind: 'start'; form: number; file: string; version?: string }
  /** Made on top of the changes of the entry `base`. */
  | { kind: 'changes'; base: number; releaseLocks: string[]; blobs: Uint8Array[] }
  | { kind: 'locks'; base: number; blocks: LockBlock[] }
  | { kind: 'release'; locks: string[] }
  | { kind: 'picture'; name: string; blobs: Uint8Array[] }
  | { kind: 'message'; text: string }
  /** A piece of an entry that would be too long; the entry counts at the place of its last piece. */
  | { kind: 'part'; isLast: boolean; blobs: Uint8Array[] };

/** Bytes. Longer entries go in parts. */
const longestEntry = 512 * 1024;
/** The same with its head: what is longer comes from no editor. */
const longestPosted = longestEntry + 1024;
/** Nobody writes so much at once, not even by pasting. */
const longestWhole = longestPicture + 4 * 1024 * 1024;

const isText = (value: unknown): value is string => typeof value === 'string';
const isPlace = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;
const areTexts = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText);
const areBlocks = (value: unknown): value is LockBlock[] =>
  Array.isArray(value) && value.every((block: Partial<LockBlock> | null) => isText(block?.guid));

const checks: Record<Entry['kind'], (entry: Record<string, unknown>) => boolean> = {
  start: ({ form, file, version = '' }) => isPlace(form) && isText(file) && isText(version),
  changes: ({ base, releaseLocks }) => isPlace(base) && areTexts(releaseLocks),
  locks: ({ base, blocks }) => isPlace(base) && areBlocks(blocks),
  release: ({ locks }) => areTexts(locks),
  picture: ({ name, blobs }) => isText(name) && (blobs as unknown[]).length === 1,
  message: ({ text }) => isText(text),
  part: ({ isLast, blobs }) => typeof isLast === 'boolean' && (blobs as unknown[]).length === 1,
};

/** The length of a head of JSON, the head with the lengths of the blobs, and these one after the other. */
function write(entry: Entry): Uint8Array<ArrayBuffer> {
  const { blobs = [], ...rest } = entry as Entry & { blobs?: Uint8Array[] };
  const head = new TextEncoder().encode(JSON.stringify({ ...rest, sizes: blobs.map(({ length }) => length) }));
  const bytes = new Uint8Array(blobs.reduce((sum, { length }) => sum + length, 4 + head.length));
  new DataView(bytes.buffer).setUint32(0, head.length, true);
  bytes.set(head, 4);
  let at = 4 + head.length;
  for (const blob of blobs) {
    bytes.set(blob, at);
    at += blob.length;
  }
  return bytes;
}

/** One or more entries, as they are posted. */
export function writeEntry(entry: Entry): Uint8Array<ArrayBuffer>[] {
  const bytes = write(entry);
  if (bytes.length <= longestEntry) return [bytes];
  const count = Math.ceil(bytes.length / longestEntry);
  return Array.from({ length: count }, (_, i) =>
    write({
      kind: 'part',
      isLast: i === count - 1,
      blobs: [bytes.subarray(i * longestEntry, (i + 1) * longestEntry)],
    }),
  );
}

/** Null for what is no entry: everybody ignores that alike. */
export const readEntry = (bytes: Uint8Array): Entry | null => (bytes.length > longestPosted ? null : readWhole(bytes));

function readWhole(bytes: Uint8Array): Entry | null {
  if (bytes.length < 4) return null;
  const size = new DataView(bytes.buffer, bytes.byteOffset).getUint32(0, true);
  let head: Record<string, unknown> | null;
  try {
    head = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes.subarray(4, 4 + size)));
  } catch {
    return null;
  }
  const { sizes, kind } = head ?? {};
  if (!head || !Array.isArray(sizes) || !sizes.every(isPlace)) return null;
  let at = 4 + size;
  const blobs = sizes.map((length) => {
    at += length;
    return bytes.slice(at - length, at);
  });
  if (at !== bytes.length || !isText(kind) || !Object.hasOwn(checks, kind)) return null;
  const entry = { ...head, blobs };
  return checks[kind as Entry['kind']](entry) ? (entry as unknown as Entry) : null;
}

/** Puts the parts of long entries together, for each member. */
export class Parts {
  private readonly parts = new Map<string, { blobs: Uint8Array[]; size: number }>();

  /** The entry that is complete with this one; null while parts are missing. */
  add(member: string, entry: Entry): Entry | null {
    const known = this.parts.get(member) ?? { blobs: [], size: 0 };
    if (entry.kind !== 'part') {
      // Who begins anew has given the rest up.
      this.parts.delete(member);
      return entry;
    }
    const [blob] = entry.blobs;
    known.blobs.push(blob!);
    known.size += blob!.length;
    this.parts.set(member, known);
    if (known.size > longestWhole) this.parts.delete(member);
    if (!entry.isLast || !this.parts.delete(member)) return null;
    const joined = readWhole(joinBytes(known.blobs));
    return joined?.kind === 'part' ? null : joined;
  }
}
