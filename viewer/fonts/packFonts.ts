import { fetchBytes } from '#pravik/common/base/fetchBytes.ts';
import { deviceMemory } from '../memory.ts';

/** Bytes of font files that stay for the next documents. An open document has them in memory all the same. */
const mostKept = (deviceMemory >= 4 ? 24 : 8) * 2 ** 20;

/** Milliseconds after which nobody else waits for a file that has not come: connections of phones die without a word. */
const longestWait = 10_000;

/** The files of the pack that documents have needed, by their addresses; the last ones stand last. */
const files = new Map<string, { bytes: Promise<ArrayBuffer>; size: number; askedAt: number }>();

function forgetOldest(): void {
  let kept = 0;
  for (const [address, { size }] of [...files].reverse()) {
    kept += size;
    if (kept > mostKept) files.delete(address);
  }
}

/** The bytes of a font file of the pack. Each document has an editor of its own: all of them share what one has needed. */
export function loadPackFont(address: string): Promise<ArrayBuffer> {
  const last = files.get(address);
  const known = last && (last.size > 0 || performance.now() - last.askedAt < longestWait) ? last : undefined;
  files.delete(address);
  const file = known ?? {
    bytes: fetchBytes(address).then(({ buffer }) => buffer),
    size: 0,
    askedAt: performance.now(),
  };
  files.set(address, file);
  if (!known)
    file.bytes.then(
      ({ byteLength }) => {
        file.size = byteLength;
        forgetOldest();
      },
      // Who needs it next asks again.
      () => files.get(address) === file && files.delete(address),
    );
  return file.bytes;
}
