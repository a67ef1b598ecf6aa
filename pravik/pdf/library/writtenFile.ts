import { readEntries, skipBlanks } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';

/** A file that the library has written. */
export interface Written {
  /** The objects by their numbers, each from its value on to its end. */
  readonly objects: ReadonlyMap<number, string>;
  readonly trailer: ReadonlyMap<string, string>;
  /** A number that no object has, nor any above it. */
  readonly size: number;
}

/** Reads a file as the library writes it: one object behind the other, and one table. */
export function readWritten(bytes: Uint8Array): Written {
  const text = readBytes(bytes);
  const table = Number(/^startxref\s+(\d+)/.exec(text.slice(text.lastIndexOf('startxref')))?.[1]);
  const rows = Array.from(text.slice(table).matchAll(/^(\d{10}) \d{5} n/gm), ([, place]) => Number(place));
  const places = [...rows.sort((one, other) => one - other), table];
  const objects = new Map<number, string>();
  for (const [at, place] of places.slice(0, -1).entries()) {
    const object = text.slice(place, places[at + 1]);
    const [head, number] = /^\s*(\d+)\s+\d+\s+obj\s*/.exec(object) ?? [];
    if (head) objects.set(Number(number), object.slice(head.length, object.lastIndexOf('endobj')).trimEnd());
  }
  const trailer = readEntries(text.slice(skipBlanks(text, text.indexOf('trailer', table) + 'trailer'.length)));
  return { objects, trailer, size: Math.max(Number(trailer.get('Size')), ...objects.keys()) };
}
