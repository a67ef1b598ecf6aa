import { unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { type Framing, items } from '#pravik/common/base/memory/itemFraming.ts';

// Prints binaries as an indented text: every item by its name, with its value or what it holds. The lists are told by
// themselves, not through the declarations that the converter works with.

export interface Shape {
  names: Readonly<Record<string, number>>;
  framing: Framing;
  /** What the items that are lists hold. */
  lists: Readonly<Record<string, Shape | (() => Shape)>>;
  /** Items whose value is text; others are numbers by their length. */
  texts: readonly string[];
}

export const shape = (
  names: Shape['names'],
  framing: Framing,
  lists: Shape['lists'] = {},
  texts: readonly string[] = [],
): Shape => ({ names, framing, lists, texts });

function readNumber(stream: FT_Stream2, length: number, isText: boolean): string {
  if (isText) return JSON.stringify(stream.GetString2LE(length));
  if (length === 1) return String(stream.GetUChar());
  if (length === 4) return String(stream.GetLong());
  return length === 0 ? '' : `(${length} bytes)`;
}

function print(stream: FT_Stream2, length: number, list: Shape, indent: string, lines: string[]): void {
  const names = Object.keys(list.names);
  list.framing.read(stream, length, (item, size) => {
    const name = names.find((known) => list.names[known] === item) ?? `item ${item}`;
    const inner = list.lists[name];
    if (!inner) {
      lines.push(`${indent}${name} ${readNumber(stream, size, list.texts.includes(name))}`.trimEnd());
      return;
    }
    lines.push(indent + name);
    print(stream, size, typeof inner === 'function' ? inner() : inner, `${indent}  `, lines);
  });
}

/** The tables of the given names, or all of them. */
export function dumpTables(signature: string, bytes: Uint8Array, main: Shape, tables: readonly string[]): string {
  const stream = unpack(signature, bytes);
  if (!stream) throw new Error(`no binary with the signature ${signature}`);
  const lines: string[] = [];
  items.read(stream, stream.GetLong(), (item, length) => {
    const name = Object.keys(main.names).find((known) => main.names[known] === item)!;
    if (tables.length > 0 && !tables.includes(name)) return;
    const inner = main.lists[name];
    lines.push(name);
    if (inner) print(stream, length, typeof inner === 'function' ? inner() : inner, '  ', lines);
  });
  return lines.join('\n');
}
