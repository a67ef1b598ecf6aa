import { md5, sha1 } from '@noble/hashes/legacy.js';
import { Rc4 } from '../../../pravik/common/base/codecs/rc4.ts';
import { CompoundFile } from '../../compound/CompoundFile.ts';
import { writeCompoundFile } from '../../compound/writeCompoundFile.ts';
import { makeDoc } from '../../doc/testing/makeDoc.ts';
import { encryptedToken, makePpt } from '../../ppt/testing/makePpt.ts';
import { double, long, makeXls, record, short } from '../../xls/testing/makeXls.ts';
import { fourBytes, joined } from '../passwordHash.ts';

// Files of the older formats that open with a password. The salt and what is made of it are those that programs agree on.

export const password = 'MoneyForNothing';
const hex = (digits: string): Uint8Array => Uint8Array.from(digits.match(/../g)!, (pair) => Number.parseInt(pair, 16));
const salt = hex('17f6d16b09b15f7b4c9d03b481b5b44a');
/** What programs make of the password and the salt. */
const salted = hex('c2d956b26b');

type CipherOf = (piece: number) => Rc4;
const usual: CipherOf = (piece) => new Rc4(md5(joined(salted, fourBytes(piece))));
const letters = Uint8Array.from(password, (letter) => letter.charCodeAt(0));
const first = sha1(joined(salt, Uint8Array.from([...letters].flatMap((letter) => [letter, 0]))));
const stronger: CipherOf = (piece) => new Rc4(sha1(joined(first, fourBytes(piece))).slice(0, 16));

/** Some bytes with their hash, encrypted together. */
function proof(cipherOf: CipherOf, hash: (bytes: Uint8Array) => Uint8Array): Uint8Array {
  const value = new Uint8Array(16).fill(7);
  const both = joined(value, hash(value));
  cipherOf(0).apply(both);
  return both;
}
const usualParameters = [...short(1, 1), ...salt, ...proof(usual, md5)];
const proved = [...proof(stronger, sha1)];
const header = [0, 0, 0x6801, 0x8004, 128, 1, 0, 0].flatMap(long);
const strongerParameters = [
  ...[...short(2, 2), ...long(4), ...long(header.length), ...header],
  ...[...long(16), ...salt, ...proved.slice(0, 16), ...long(20), ...proved.slice(16)],
];

function encrypt(stream: Uint8Array, size: number, cipherOf: CipherOf): Uint8Array {
  const result = stream.slice();
  for (let at = 0; at < result.length; at += size) cipherOf(at / size).apply(result.subarray(at, at + size));
  return result;
}

/** A text document. */
export function protectedText(): Uint8Array {
  const file = new CompoundFile(makeDoc({ text: ['Secret text\r'], flags: 0x100 }));
  const [main, table] = [file.read('WordDocument')!, file.read('0Table')!];
  const size = usualParameters.length;
  // The parameters stand before the tables.
  const moved = joined(Uint8Array.from(usualParameters), table);
  const places = new DataView(main.buffer, main.byteOffset);
  for (let at = 154; at < 154 + 93 * 8; at += 8)
    if (places.getUint32(at + 4, true)) places.setUint32(at, places.getUint32(at, true) + size, true);
  places.setUint32(14, size, true);
  const locked = encrypt(main, 512, usual);
  locked.set(main.subarray(0, 68));
  const lockedTable = encrypt(moved, 512, usual);
  lockedTable.set(usualParameters);
  return writeCompoundFile({ WordDocument: locked, '0Table': lockedTable });
}

const cells = record(0x203, ...short(0, 0, 0), ...double(42.5));

/** A workbook whose records are encrypted, but for those that begin its parts and tell how that is done. */
export function protectedBook(): Uint8Array {
  const book = makeXls(cells, record(0x2f, ...short(1), ...usualParameters));
  const view = new DataView(book.buffer);
  const locked = encrypt(book, 1024, usual);
  for (let at = 0; at < book.length; at += 4 + view.getUint16(at + 2, true)) {
    const kind = view.getUint16(at, true);
    const isPlain = kind === 0x809 || kind === 0x2f;
    // Where a sheet begins stays readable.
    const readable = isPlain ? 4 + view.getUint16(at + 2, true) : kind === 0x85 ? 8 : 4;
    locked.set(book.subarray(at, at + readable), at);
  }
  return writeCompoundFile({ Workbook: locked });
}

/** The picture of a presentation: a head, what identifies it, a mark, and its bytes. */
const pictureParts = [[0, 0x6e, 0x1e, 0xf0, 21, 0, 0, 0], Array(16).fill(9), [255], [1, 2, 3, 4]];
export const picture = Uint8Array.from(pictureParts.flat());

/** A presentation, whose parts have keys of their own. */
export function protectedShow(): Uint8Array {
  const encrypt = (id: number, part: Uint8Array): void => stronger(id).apply(part);
  const file = new CompoundFile(makePpt(encryptedToken, 0, { parameters: strongerParameters, encrypt }));
  const parts = pictureParts.map((part) => Uint8Array.from(part));
  for (const part of parts) encrypt(0, part);
  const streams = Object.fromEntries(file.root.children.map((child) => [child.name, child.read()]));
  return writeCompoundFile({ ...streams, Pictures: joined(...parts) });
}
