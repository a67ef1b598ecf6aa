import { appendObjects } from './appendObjects.ts';
import type { FileLock } from './FileLock.ts';
import { partsOfObject } from './objectTexts.ts';
import { readWritten, type Written } from './writtenFile.ts';

// What was signed holds byte by byte: whatever changes is written behind it, as new forms of the objects that are others now.
// The library writes whole files alone. It leaves objects their numbers and writes the same ones alike: which have changed,
// two of its files tell.

/** Texts of an object, which mean nothing here, and the numbers in its references. */
const references = /\((?:[^\\()]|\\[\s\S])*\)|\b(\d+)(?= \d+ R\b)/g;

/** Has the references of an object lead to others. */
function renumber(object: string, numbers: ReadonlyMap<number, number>): string {
  if (!numbers.size) return object;
  const [value, stream] = partsOfObject(object);
  const change = (part: string, number?: string): string =>
    number ? String(numbers.get(Number(number)) ?? number) : part;
  return value.replace(references, change) + stream;
}

/** The objects that something leads to: others are left over, and may say what is gone. */
function objectsInUse({ objects, trailer }: Written): Map<number, string> {
  const used = new Map<number, string>();
  const left = ['Root', 'Info'].map((key) => trailer.get(key) ?? '');
  for (let value = left.pop(); value !== undefined; value = left.pop())
    for (const [, number] of value.matchAll(references)) {
      const object = objects.get(Number(number));
      if (object === undefined || used.has(Number(number))) continue;
      used.set(Number(number), object);
      left.push(partsOfObject(object)[0]);
    }
  return used;
}

/** Writes what differs between two files of the library behind the bytes of the first one as they came, locked like those. */
export function appendUpdate(
  signed: Uint8Array,
  before: Uint8Array,
  after: Uint8Array,
  lock: FileLock | null,
): Uint8Array<ArrayBuffer> | null {
  const [old, now] = [readWritten(before), readWritten(after)];
  let next = Math.max(old.size, now.size) + 1;
  // Numbers that look free can belong to what the library reads and doesn't keep.
  const used = objectsInUse(now);
  const added = [...used.keys()].filter((number) => !old.objects.has(number) && number <= old.size);
  const numbers = new Map(added.map((number) => [number, next++]));
  const changed = new Map<number, string>();
  for (const [known, object] of used) {
    if (old.objects.get(known) === object) continue;
    const number = numbers.get(known) ?? known;
    const own = renumber(object, numbers);
    changed.set(number, lock ? lock.lockObject(number, own) : own);
  }
  const entries = ['Root', 'Info'].flatMap((key): [string, string][] => {
    const value = now.trailer.get(key);
    return value ? [[key, renumber(value, numbers)]] : [];
  });
  return appendObjects(signed, changed, new Map([...entries, ['Size', String(next)]]));
}
