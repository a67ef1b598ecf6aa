/*
 * Finds what a document keeps of its password for changes and brings it into one form that a typed
 * password can be checked against. Compound files are told apart by their streams, and everything
 * else is read as a package with XML parts. The readers may return a record with nothing to check;
 * `readReservation` turns that into null at the end. Errors from damaged files are not caught
 * here, so callers have to expect them.
 */
import { sha512 } from '@noble/hashes/sha2.js';
import { CompoundFile } from '#converter/compound/CompoundFile.ts';
import { Bytes } from '#converter/doc/Bytes.ts';
import { FileInformation, isOlderEdition, Table } from '#converter/doc/FileInformation.ts';
import { passwordToChange as passwordToChangeText } from '#converter/doc/settings.ts';
import { hashPassword } from '#converter/encryption/passwordHash.ts';
import { PresentationFile } from '#converter/ppt/PresentationFile.ts';
import { passwordToChange as passwordToChangeSlides } from '#converter/ppt/passwordToChange.ts';
import { Kind } from '#converter/xls/kinds.ts';
import { passwordKey } from '#converter/xls/places.ts';
import { toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { HashAlgorithm, olderAlgorithms } from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import type { PasswordRecord } from '#pravik/common/protection/passwordHash.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { readContent, readEntries } from './package-entries.ts';

/** What a file keeps of the password with which it may be changed. Everybody may read it. */
export interface Reservation extends PasswordRecord {
  /** Text processors hash a short key in place of the password. */
  isOfKey: boolean;
}

/** Where each kind of document says it. */
const places: Readonly<Record<string, string>> = {
  'word/settings.xml': 'writeProtection',
  'xl/workbook.xml': 'fileSharing',
  'ppt/presentation.xml': 'modifyVerifier',
};

function reservationOfPackage(bytes: Uint8Array): Reservation | null {
  const entry = readEntries(bytes)?.find(({ name }) => Object.hasOwn(places, name));
  if (!entry) return null;
  const text = new TextDecoder().decode(readContent(bytes, entry));
  // Without the tag the text is empty, so no attribute is found and the record ends up without
  // hash or password.
  const tag = new RegExp(`<(?:\\w+:)?${places[entry.name]}\\s[^>]*>`).exec(text)?.[0] ?? '';
  // The pattern takes the name after any prefix: `w:hash="x"` is stored under `hash`.
  const attributes = new Map(
    Array.from(tag.matchAll(/(\w+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g), ([, name, one, other]) => [
      name!,
      decodeXml(one ?? other ?? ''),
    ]),
  );
  // The first name with a value wins, and an empty value counts as absent.
  const get = (...names: string[]): string | null =>
    names.map((name) => attributes.get(name)).find((value) => value) ?? null;
  // A name that is given but not known yields null; the numeric identifier is tried only when
  // there is no name.
  const algorithm = get('algorithmName');
  return {
    algorithmName: algorithm
      ? (HashAlgorithm[algorithm as keyof typeof HashAlgorithm] ?? null)
      : (olderAlgorithms[Number(get('cryptAlgorithmSid'))] ?? null),
    hashValue: get('hashValue', 'hash', 'hashData'),
    saltValue: get('saltValue', 'salt', 'saltData'),
    spinCount: Number(get('spinCount', 'cryptSpinCount', 'spinValue', 'spinData')),
    password: get('reservationPassword'),
    isOfKey: attributes.has('hash'),
  };
}

/** Older workbooks say it among their first records, long before their photos. */
const firstRecords = 2 ** 16;
function reservationOfWorkbook(file: CompoundFile): Reservation | null {
  const stream = (file.find('Workbook') ?? file.find('Book'))?.read(firstRecords);
  if (!stream) return null;
  const view = new DataView(stream.buffer, stream.byteOffset, stream.byteLength);
  const lengthAt = (at: number): number => view.getUint16(at + 2, true);
  // The check for 8 bytes keeps the reads at offsets 2 and 6 within the stream. Each step passes
  // the 4 bytes of the header and the body, so even an empty record moves on: one with a body of 6
  // bytes at 20 leads to 30.
  for (let at = 0; at + 8 <= stream.length; at += 4 + lengthAt(at)) {
    const kind = view.getUint16(at, true);
    if (kind === Kind.End) break;
    if (kind !== Kind.FileSharing) continue;
    const password = passwordKey(view.getUint16(at + 6, true)) ?? null;
    return { algorithmName: null, hashValue: null, saltValue: null, spinCount: null, password, isOfKey: false };
  }
  return null;
}

/** Older texts and presentations hold the password itself: only its hash goes on from here. */
function reservationWith(password: string): Reservation | null {
  if (!password) return null;
  // Hashed with an empty salt and 0 rounds, which the null salt and count below have to go on
  // saying.
  const hashValue = toBase64(hashPassword(sha512, password, new Uint8Array(), 0));
  return {
    algorithmName: HashAlgorithm['SHA-512'],
    hashValue,
    saltValue: null,
    spinCount: null,
    password: null,
    isOfKey: false,
  };
}

function reservationOfText(file: CompoundFile): Reservation | null {
  // The caller has already found this stream. The main stream tells where the table lies and which
  // other stream holds it; a missing stream or a length of 0 means no reservation.
  const main = new Bytes(file.read('WordDocument')!);
  if (isOlderEdition(main)) return null;
  const information = new FileInformation(main);
  const { at, length } = information.find(Table.Belongings);
  const tables = file.read(information.tableStream);
  return tables && length ? reservationWith(passwordToChangeText(new Bytes(tables).part(at, length))) : null;
}

function reservationOfOlderFile(bytes: Uint8Array): Reservation | null {
  const file = new CompoundFile(bytes);
  if (file.find('WordDocument')) return reservationOfText(file);
  if (file.find('PowerPoint Document'))
    return reservationWith(passwordToChangeSlides(new PresentationFile(bytes, () => undefined)));
  // Files with none of the known streams end here too and give null.
  return reservationOfWorkbook(file);
}

/** Null where everybody may change the file. */
export function readReservation(bytes: Uint8Array): Reservation | null {
  const found = CompoundFile.isCompound(bytes) ? reservationOfOlderFile(bytes) : reservationOfPackage(bytes);
  // A tag that only recommends reading has neither hash nor password, so it reserves nothing.
  return found && (found.hashValue || found.password) ? found : null;
}
