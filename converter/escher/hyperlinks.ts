import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import type { DrawnShape } from './DrawnShape.ts';
import { LittleReader, wideText } from './LittleReader.ts';

/** An address elsewhere, a place in a document, or both. */
export interface Hyperlink {
  readonly address: string;
  readonly location: string;
}

/** Behind a number that all of them share, and one that tells how they are written. */
const headSize = 20;
const Has = { address: 1, location: 8, caption: 0x14, frame: 0x80, plainAddress: 0x100 } as const;
/** Addresses of the web and those of files are written apart. */
const webAddress = 0xe0;
const narrow = new TextDecoder('windows-1252');

/** Where a click on a shape leads, as an element of what is said of it. */
export function linkOf({ options }: DrawnShape, links: { link(address: string): string }): XmlElement | undefined {
  const bytes = options.own.content(Option.link);
  if (!bytes) return undefined;
  const { address, location } = readHyperlink(bytes, new LittleReader(bytes));
  const target = location ? `${address}#${location}` : address;
  return target ? xml('a:hlinkClick', { 'r:id': links.link(target) }) : undefined;
}

const taker =
  (bytes: Uint8Array, reader: LittleReader) =>
  (size: number): Uint8Array => {
    const at = reader.position;
    reader.skip(size);
    return bytes.subarray(at, at + size);
  };

/** Reads where a file lies. */
function readFileAddress(bytes: Uint8Array, reader: LittleReader): string {
  const take = taker(bytes, reader);
  const stepsUp = reader.u16();
  let address = narrow.decode(take(reader.u32())).replace(/\0.*$/s, '');
  // The same in letters of all scripts.
  if (reader.skip(24).u32() > 0) {
    const size = reader.u32();
    reader.skip(2);
    address = wideText(take(size));
  }
  return '../'.repeat(Math.min(stepsUp, 64)) + address.replaceAll('\\', '/');
}

const idSize = 16;
const [ofFile, ofPlace] = [3, 4].map((kind) =>
  String.fromCharCode(kind, 3, 0, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0x46),
);

/** Where the file lies that a linked object shows, and the place in it, from the stream in which the object says so. */
export function readObjectLink(bytes: Uint8Array): { address: string; isAutomatic: boolean } | undefined {
  const head = new LittleReader(bytes, 4);
  if (!(head.u32() & 1)) return undefined;
  const isAutomatic = head.u32() === 1;
  const letters = narrow.decode(bytes);
  const file = letters.lastIndexOf(ofFile!);
  if (file < 0) return undefined;
  const reader = new LittleReader(bytes, file + idSize);
  const path = readFileAddress(bytes, reader);
  const place = letters.indexOf(ofPlace!, reader.position);
  if (place < 0) return { address: path, isAutomatic };
  const take = taker(bytes, reader);
  reader.position = place + idSize;
  const [sign, name] = [0, 0].map(() => narrow.decode(take(reader.u32())).replace(/\0.*$/s, ''));
  return { address: `${path}${sign}${name}`, isAutomatic };
}

/** Files on a drive, or on another machine, are found by whole addresses alone. */
const asAddress = (path: string): string =>
  (/^[a-z]:\//i.test(path) ? `file:///${path}` : path.replace(/^\/\//, 'file://')).replaceAll(' ', '%20');

/** Reads a link as cells and drawings have it. */
export function readHyperlink(bytes: Uint8Array, reader: LittleReader): Hyperlink {
  const take = taker(bytes, reader);
  const text = (): string => wideText(take(reader.u32() * 2));
  const flags = reader.skip(headSize).u32();
  if (flags & Has.caption) text();
  if (flags & Has.frame) text();
  let address = '';
  if (flags & Has.plainAddress) address = text();
  else if (flags & Has.address) {
    if (take(16)[0] === webAddress) address = wideText(take(reader.u32()));
    else address = asAddress(readFileAddress(bytes, reader));
  }
  return { address, location: flags & Has.location ? text() : '' };
}
