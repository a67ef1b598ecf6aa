import { CompoundFile } from '../compound/CompoundFile.ts';
import { packer } from '../compound/embeddedFile.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import type { EmbeddedObject } from '../package/embeddedPart.ts';

const linked = 1;
const embedded = 2;
const letters = new TextDecoder('windows-1252');

/** Where an object comes from that lies in another file. */
export interface LinkedObject {
  readonly program: string;
  readonly file: string;
  readonly place: string;
}

/** The three names at the head of a linked object. Null for one that is no link. */
export function readLink(bytes: Uint8Array): LinkedObject | null {
  if (bytes.length < 12) return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint32(4, true) !== linked) return null;
  const names: string[] = [];
  for (let at = 8; names.length < 3 && at + 4 <= bytes.length; ) {
    const length = view.getUint32(at, true);
    names.push(letters.decode(bytes.subarray(at + 4, at + 4 + length)).replace(/\0.*$/s, ''));
    at += 4 + length;
  }
  const [program = '', file = '', place = ''] = names;
  return program && file ? { program, file, place } : null;
}

/** An object as files of text have it: a head with names, and the data of its program. Null where that is not there. */
export function readObject(bytes: Uint8Array): EmbeddedObject | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let at = 4;
  const number = (): number => {
    at += 4;
    return view.getUint32(at - 4, true);
  };
  const block = (): Uint8Array => {
    const length = number();
    at += length;
    if (at > bytes.length) throw new RangeError('the object is too short');
    return bytes.subarray(at - length, at);
  };
  try {
    if (number() !== embedded) return null;
    const program = letters.decode(block()).replace(/\0.*$/s, '');
    block();
    block();
    const data = block();
    if (data.length === 0) return null;
    if (CompoundFile.isCompound(data)) return { program, bytes: data.slice() };
    // Older programs have no file of streams: in one of today, their data is a stream behind its length.
    const stream = new Uint8Array(4 + data.length);
    new DataView(stream.buffer).setUint32(0, data.length, true);
    stream.set(data, 4);
    // Other programs are found by their names.
    const id = program === packer.name ? packer.id : undefined;
    return { program, bytes: writeCompoundFile({ '\x01Ole10Native': stream }, id) };
  } catch (error) {
    if (error instanceof RangeError) return null;
    throw error;
  }
}
