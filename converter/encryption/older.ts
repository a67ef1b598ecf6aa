/*
 * Removes the protection from older text, workbook and presentation files. decryptOlder recognises
 * the kind by its streams and flags, a function for that kind returns the changed streams, and
 * these replace the old ones in a copy of the container. Each kind checks the password first and
 * gives undefined for a wrong one. Bytes keep their places throughout, because the formats refer
 * to them by position, and the marks of protection are changed so that readers take the result for
 * a plain file.
 */
import { olderPasswordKey } from '#pravik/common/protection/olderPasswordKey.ts';
import type { CompoundEntry, CompoundFile } from '../compound/CompoundFile.ts';
import { type CompoundFolder, writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { type Decrypted, UnknownEncryptionError } from './results.ts';
import { cipherFor, decryptPieces, type PieceCipher } from './streamCipher.ts';

// Files of the editions 97 to 2003 stay what they are when they are encrypted: their streams change place by place. They are
// decrypted in the same way, and no longer say that they are protected.

const view = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
type Streams = Record<string, Uint8Array>;

/** Letters that fill up a short password. */
const padding = [0xbb, 0xff, 0xff, 0xba, 0xff, 0xff, 0xb9, 0x80, 0, 0xbe, 0x0f, 0, 0xbf, 0x0f, 0];
/**
 * Turns within eight bits: 0x81 by one gives 0xc0, as the lowest bit returns at the top.
 */
const turnRight = (byte: number, bits: number): number => ((byte >> bits) | (byte << (8 - bits))) & 255;

/** The weakest way has sixteen bytes that return again and again; nothing for a wrong password. */
function returningBytes(password: string, isRight: (upper: number, lower: number) => boolean): number[] | undefined {
  // Two hexadecimal digits make a byte. The lower half comes first, and each half has its low byte
  // first, as the shifts below show.
  const key = Array.from(olderPasswordKey(password).match(/../g) ?? [], (digits) => Number.parseInt(digits, 16));
  const [l0 = 0, l1 = 0, u0 = 0, u1 = 0] = key;
  if (!isRight(u0 | (u1 << 8), l0 | (l1 << 8))) return undefined;
  const letters = Array.from(password.slice(0, 15), (letter) => letter.charCodeAt(0) & 255);
  // Short passwords are filled up to sixteen: five letters take the first eleven bytes of the
  // padding. The bytes are then mixed with the two bytes of the upper half in turn, u0 at even
  // places and u1 at odd ones.
  return [...letters, ...padding].slice(0, 16).map((letter, index) => turnRight(letter ^ (index % 2 ? u1 : u0), 1));
}

const Text = {
  flags: 10,
  key: 14,
  encrypted: 0x100,
  secondTable: 0x200,
  weakly: 0x8000,
  plainHead: 68,
  piece: 512,
} as const;

function decryptText(streams: Streams, main: Uint8Array, password: string): Streams | undefined {
  const head = view(main);
  const flags = head.getUint16(Text.flags, true);
  const tableName = flags & Text.secondTable ? '1Table' : '0Table';
  let decrypt: (stream: Uint8Array) => Uint8Array;
  if (flags & Text.weakly) {
    const known = [head.getUint16(Text.key, true), head.getUint16(Text.key + 2, true)];
    // The two halves may stand in the file in either order.
    const bytes = returningBytes(password, (...found) => found.every((one) => known.includes(one)));
    if (!bytes) return undefined;
    // No letter becomes a zero, and none comes of one.
    decrypt = (stream) => stream.map((byte, at) => (byte && byte ^ bytes[at % 16]!) || byte);
  } else {
    const table = streams[tableName];
    if (!table) throw new DamagedFileError('the document has lost the tables of its text');
    // The same field that holds the key in the weak way holds the length of the parameters here;
    // they stand at the beginning of the table stream.
    const cipher = cipherFor(table.subarray(0, head.getUint32(Text.key, true)), password);
    if (!cipher) return undefined;
    decrypt = (stream) => decryptPieces(stream, Text.piece, cipher);
  }
  const text = decrypt(main);
  // The head was never encrypted, but decrypt has run over it to keep the count of bytes right.
  // Its original bytes are put back, and only then can the flags be cleared, as this copy brings
  // the old ones with it.
  text.set(main.subarray(0, Text.plainHead));
  view(text).setUint16(Text.flags, flags & ~(Text.encrypted | Text.weakly), true);
  // A stream that is not there is left out, and nothing is created in its place.
  const others = [tableName, 'Data'].flatMap((name) => (streams[name] ? [[name, decrypt(streams[name])]] : []));
  return { WordDocument: text, ...Object.fromEntries(others) };
}

const Sheet = { begin: 0x809, password: 0x2f, entry: 0x85, none: 0xffff, newest: 0x600, piece: 1024 } as const;
/** Records that are needed before the password is known. */
const plainRecords: readonly number[] = [Sheet.begin, Sheet.password, 0xe1, 0x138, 0x194, 0x195, 0x196];

/**
 * Walks the records, each with a kind and a length of two bytes before its content. The callback
 * gets the place of the content and ends the walk by returning true. A length that runs beyond the
 * stream is cut to what is there.
 */
function eachRecord(stream: Uint8Array, take: (kind: number, at: number, length: number) => boolean | undefined): void {
  const data = view(stream);
  for (let at = 0; at + 4 <= stream.length; ) {
    const [kind, length] = [data.getUint16(at, true), data.getUint16(at + 2, true)];
    if (take(kind, at + 4, Math.min(length, stream.length - at - 4))) return;
    at += 4 + length;
  }
}

/** The place and the length of what tells how a workbook is encrypted. */
function passwordRecord(stream: Uint8Array): readonly [at: number, length: number] | undefined {
  let found: readonly [number, number] | undefined;
  let count = 0;
  // At most nine records are looked at, so a long stream without a password is given up soon.
  eachRecord(stream, (kind, at, length) => {
    if (kind === Sheet.password) found = [at, length];
    // It stands near the beginning.
    return found !== undefined || ++count > 8;
  });
  return found;
}

function decryptBook(stream: Uint8Array, password: string): Uint8Array | undefined {
  // The caller has chosen the stream because it has such a record, so the result is there.
  const [start, length] = passwordRecord(stream)!;
  const plain = stream.slice();
  const data = view(plain);
  const parameters = stream.subarray(start, start + length);
  // The stream begins with a record whose content starts at byte 4, with the version.
  const isNew = data.getUint16(4, true) >= Sheet.newest;
  /** Changes a record from some byte of it on. */
  let change: (at: number, length: number, from: number) => void;
  if (isNew && data.getUint16(start, true) === 1) {
    const cipher = cipherFor(parameters.subarray(2), password);
    if (!cipher) return undefined;
    // The whole stream is decrypted, heads included, because the cipher counts every byte. From
    // this, change takes over only the contents that were encrypted; the heads in plain stay as
    // they were.
    const whole = decryptPieces(stream, Sheet.piece, cipher);
    change = (at, count, from) => plain.set(whole.subarray(at + from, at + count), at + from);
  } else {
    const known = view(parameters);
    // Newer workbooks have the number of the way in front, so the two halves of the key lie two
    // bytes further on.
    const key = [known.getUint16(isNew ? 2 : 0, true), known.getUint16(isNew ? 4 : 2, true)];
    const bytes = returningBytes(password, (upper, lower) => upper === key[0] && lower === key[1]);
    if (!bytes) return undefined;
    change = (at, count, from) => {
      // Which of the sixteen bytes applies depends on the place and on the length of the record:
      // content at 20 with 10 bytes starts with byte 30 % 16 = 14.
      for (let i = from; i < count; i++) plain[at + i] = turnRight(plain[at + i]! ^ bytes[(at + count + i) % 16]!, 5);
    };
  }
  // The walk reads the original stream while the changes go to the copy. Heads are not encrypted,
  // so kinds and lengths can be relied on from the start.
  eachRecord(stream, (kind, at, count) => {
    // Where a sheet begins stays readable.
    if (!plainRecords.includes(kind)) change(at, count, kind === Sheet.entry ? 4 : 0);
    return undefined;
  });
  // Overwrites the kind of the password record, which stands four bytes before its content. Its
  // length stays, so the walk over the records still works and nothing moves.
  data.setUint16(start - 4, Sheet.none, true);
  return plain;
}

const Show = { edit: 4085, directory: 6002, session: 0x2f14, token: 0xf3d1c4df, plainToken: 0xe391c05f } as const;
const metafiles: readonly number[] = [0xf01a, 0xf01b, 0xf01c];
const storedPicture = 0xf007;
/**
 * Lengths of the fields behind the head of a stored picture, 36 bytes in all.
 */
const partsOfStored = [1, 1, 16, 2, 4, 4, 4, 1, 1, 1, 1];
/** Pictures that carry two identities. */
const twice: readonly number[] = [0x217, 0x3d5, 0x46b, 0x543, 0x6e1, 0x6e3, 0x6e5, 0x7a9];

/** Heads are encrypted as a whole, or each of their numbers for itself. */
const headParts: readonly (readonly number[])[] = [[8], [2, 2, 4]];
const isPicture = (kind: number): boolean => kind === storedPicture || (kind >= 0xf018 && kind <= 0xf117);

/** Each part of a picture is encrypted for itself. */
function decryptPictures(stream: Uint8Array, cipherOf: PieceCipher): Uint8Array {
  const plain = stream.slice();
  const data = view(plain);
  let at = 0;
  const decrypt = (...lengths: readonly number[]): void => {
    for (const length of lengths) {
      // A new cipher for each part: its bytes start afresh each time, so joining two parts into
      // one call would give wrong results. The view lets the change happen in the copy itself.
      cipherOf(0).apply(plain.subarray(at, at + length));
      at += length;
    }
  };
  const decryptHead = (): void => {
    const start = at;
    const head = plain.slice(start, start + 8);
    // Which way was used shows only in the result: if the kind is that of a picture, the division
    // was right. Otherwise the encrypted head is put back and the next division is tried.
    for (const parts of headParts) {
      plain.set(head, start);
      at = start;
      decrypt(...parts);
      if (isPicture(data.getUint16(start + 2, true))) return;
    }
  };
  while (at + 8 <= plain.length) {
    const start = at;
    decryptHead();
    const end = at + data.getUint32(start + 4, true);
    let [instance, kind] = [data.getUint16(start, true) >> 4, data.getUint16(start + 2, true)];
    if (kind === storedPicture) {
      decrypt(...partsOfStored);
      // The third byte from the end of those fields, already decrypted, gives the length of a name
      // that follows.
      decrypt(plain[at - 3] ?? 0);
      // A stored entry may have no picture within it; the next head then follows here.
      if (at + 8 > end) continue;
      const inner = at;
      decryptHead();
      [instance, kind] = [data.getUint16(inner, true) >> 4, data.getUint16(inner + 2, true)];
    }
    // One or two identities of 16 bytes, then 34 bytes for a metafile or one byte for other
    // pictures. Instance 0x217 with kind 0xf01b thus has parts of 16, 16 and 34 before its data.
    decrypt(...(twice.includes(instance) ? [16, 16] : [16]), metafiles.includes(kind) ? 34 : 1);
    decrypt(Math.max(Math.min(end, plain.length) - at, 0));
    // The step is at least a head long, so a damaged length cannot stop the loop from moving on.
    at = Math.max(end, start + 8);
  }
  return plain;
}

function decryptShow(streams: Streams, password: string): Streams | undefined {
  const plain = streams['PowerPoint Document']!.slice();
  const user = streams['Current User']!.slice();
  const data = view(plain);
  const kindAt = (at: number): number => data.getUint16(at + 2, true);
  /** Where the numbered parts lie: those of the last saving count. */
  const places = new Map<number, number>();
  let session: number | undefined;
  const seen = new Set<number>();
  // Starts at the last saving and follows each one to the saving before, until zero. The set ends
  // the loop if damaged places lead in a circle.
  for (let edit = view(user).getUint32(16, true); edit > 0 && !seen.has(edit); ) {
    seen.add(edit);
    if (kindAt(edit) !== Show.edit) throw new DamagedFileError('the presentation has lost its list of parts');
    const directory = data.getUint32(edit + 20, true);
    const end = directory + 8 + data.getUint32(directory + 4, true);
    for (let at = directory + 8; at + 4 <= end; ) {
      const head = data.getUint32(at, true);
      at += 4;
      for (let i = 0; i < head >>> 20; i++, at += 4) {
        // The lower 20 bits are the first number and the upper 12 the count: 0x00300005 stands for
        // the parts 5, 6 and 7, whose places follow.
        const id = (head & 0xfffff) + i;
        // Later savings are read first, so a place already known is newer and must not be
        // replaced.
        if (!places.has(id)) places.set(id, data.getUint32(at, true));
      }
    }
    // Only a record long enough has the field for the encryption session. Its number is noted,
    // then set to zero so that the file no longer points to it.
    if (data.getUint32(edit + 4, true) >= 32) {
      session ??= data.getUint32(edit + 36, true);
      data.setUint32(edit + 36, 0, true);
    }
    edit = data.getUint32(edit + 16, true);
  }
  const place = places.get(session ?? 0);
  if (place === undefined || kindAt(place) !== Show.session) throw new UnknownEncryptionError();
  const cipherOf = cipherFor(plain.subarray(place + 8, place + 8 + data.getUint32(place + 4, true)), password);
  if (!cipherOf) return undefined;
  for (const [id, at] of places) {
    // The session holds the parameters of the cipher and is itself not encrypted.
    if (id === session) continue;
    const cipher = cipherOf(id);
    // The head must be decrypted first, as the next line reads the length from it. One cipher
    // serves both, for its bytes run on from the head into the content.
    cipher.apply(plain.subarray(at, at + 8));
    cipher.apply(plain.subarray(at + 8, at + 8 + data.getUint32(at + 4, true)));
  }
  view(user).setUint32(12, Show.plainToken, true);
  const pictures = streams['Pictures'];
  return {
    'PowerPoint Document': plain,
    'Current User': user,
    ...(pictures && { Pictures: decryptPictures(pictures, cipherOf) }),
  };
}

const copyOf = ({ children }: CompoundEntry): CompoundFolder =>
  Object.fromEntries(children.map((child) => [child.name, child.isFolder ? copyOf(child) : child.read()]));

/** An older office file as it would be without its password. Nothing for a file that is not encrypted in an older way. */
export function decryptOlder(compound: CompoundFile, password: string): Decrypted | undefined {
  const { root } = compound;
  const streams = Object.fromEntries(
    root.children.flatMap((child) => (child.isFolder ? [] : [[child.name, child.read()]])),
  );
  const { WordDocument: text, 'Current User': user, 'PowerPoint Document': show } = streams;
  // A workbook counts only if it has a password record; one without protection falls through to
  // undefined.
  const bookName = ['Workbook', 'Book'].find((name) => streams[name] && passwordRecord(streams[name]));
  let plain: Streams | undefined;
  if (text && text.length > Text.plainHead && view(text).getUint16(Text.flags, true) & Text.encrypted) {
    // The editions before had other heads.
    if (view(text).getUint16(2, true) < 0xc0) throw new UnknownEncryptionError();
    plain = decryptText(streams, text, password);
  } else if (bookName) {
    const book = decryptBook(streams[bookName]!, password);
    plain = book && { [bookName]: book };
  } else if (show && user && user.length >= 20 && view(user).getUint32(12, true) === Show.token) {
    plain = decryptShow(streams, password);
  } else return undefined;
  if (!plain) return { result: 'wrongPassword' };
  // Decrypted streams replace those of the same name, and everything else is copied from the
  // container as it was, with the class of its root.
  const bytes = writeCompoundFile({ ...copyOf(root), ...plain }, root.classId);
  return { result: 'open', bytes, isIntact: true };
}
