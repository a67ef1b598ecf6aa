import type { PdfSignature } from '#pravik/pdf/library/types.ts';
import { type Certificate, type Item, itemsOf, keyKindOf, readCertificate } from './certificate.ts';
import type { SignatureState } from './checkSignature.ts';

// A PDF file is signed as it lies there, but for the place that the signature takes itself.

export interface CheckedPdfSignature {
  /** Whose certificate it is; empty where that can't be read. */
  readonly signer: string;
  readonly state: SignatureState;
  /** More stands behind what was signed. */
  readonly isAddedTo: boolean;
}

/** The names of what is asked here, as they stand in signatures. */
const names = {
  digest: '2a864886f70d010904',
  newerRsa: '2a864886f70d01010a',
  hashes: new Map([
    ['608648016503040201', 'SHA-256'],
    ['608648016503040202', 'SHA-384'],
    ['608648016503040203', 'SHA-512'],
  ]),
} as const;
const [integer, octets, name, set, signedOnes, keyId] = [0x02, 0x04, 0x06, 0x31, 0xa0, 0x80];

const isSame = (one: Uint8Array, other: Uint8Array): boolean =>
  one.length === other.length && one.every((byte, at) => byte === other[at]);

/** What was signed of a file, and the signature, which alone may stand between its two parts; null where more does. */
function splitFile(
  file: Uint8Array,
  [first, length, start, rest]: readonly number[],
): { signed: Uint8Array<ArrayBuffer>; content: Uint8Array<ArrayBuffer> } | null {
  if (first !== 0 || !length || !start || !rest || start < length || start + rest > file.length) return null;
  const [, digits] = /^<([\da-f\s]*)>$/i.exec(new TextDecoder('latin1').decode(file.subarray(length, start))) ?? [];
  if (digits === undefined) return null;
  const signed = new Uint8Array(length + rest);
  signed.set(file.subarray(0, length));
  signed.set(file.subarray(start, start + rest), length);
  return { signed, content: Uint8Array.from(digits.match(/[\da-f]{2}/gi) ?? [], (pair) => Number.parseInt(pair, 16)) };
}

/** Browsers take the two numbers of such a signature side by side, each as long as the curve has it. */
function plainNumbers(value: Uint8Array, curve: string): Uint8Array<ArrayBuffer> {
  const size = Math.ceil(Number(curve.slice(2)) / 8);
  const plain = new Uint8Array(2 * size);
  const [pair] = itemsOf(value, 0, value.length);
  const numbers = pair ? [...itemsOf(value, pair.start, pair.end)] : [];
  for (const [at, { start, end }] of numbers.slice(0, 2).entries()) {
    const number = value.subarray(Math.max(start, end - size), end);
    plain.set(number, (at + 1) * size - number.length);
  }
  return plain;
}

/** A signature with the certificates that came with it. */
class SignedMessage {
  private readonly parts: Item[];
  private readonly signer: Item[];
  readonly certificate: Certificate;

  constructor(private readonly bytes: Uint8Array<ArrayBuffer>) {
    const [whole] = itemsOf(bytes, 0, bytes.length);
    const [, held] = whole ? this.inside(whole) : [];
    const [message] = held ? this.inside(held) : [];
    const parts = message ? this.inside(message) : [];
    const signers = parts.findLast(({ tag }) => tag === set);
    const [signer] = signers ? this.inside(signers) : [];
    this.signer = signer ? this.inside(signer) : [];
    this.parts = parts;
    this.certificate = this.findCertificate();
  }

  private inside({ start, end }: Item): Item[] {
    return [...itemsOf(this.bytes, start, end)];
  }
  private of({ start, end }: Item): Uint8Array<ArrayBuffer> {
    return this.bytes.slice(start, end);
  }
  private nameIn(item: Item | undefined): string {
    const found = item && this.inside(item).find(({ tag }) => tag === name);
    return found ? Array.from(this.of(found), (byte) => byte.toString(16).padStart(2, '0')).join('') : '';
  }

  private findCertificate(): Certificate {
    const held = this.parts.find(({ tag }) => tag === signedOnes);
    const all = (held ? this.inside(held) : []).map(({ at, end }) => readCertificate(this.bytes.subarray(at, end)));
    const [, who] = this.signer;
    const told = who?.tag === keyId ? null : who && this.of(who);
    const own = told ? all.find(({ issued }) => isSame(issued, told)) : all.length === 1 ? all[0] : undefined;
    if (!own) throw new Error('the certificate of a signature is missing');
    return own;
  }

  /** Whether it was made for these bytes, with the key of its certificate; unknown where nobody here can check that. */
  async check(signed: Uint8Array<ArrayBuffer>): Promise<SignatureState> {
    const { publicKey } = this.certificate;
    const [version, , hashName, ...rest] = this.signer;
    const hash = names.hashes.get(this.nameIn(hashName));
    const kind = keyKindOf(publicKey);
    const told = rest.find(({ tag }) => tag === signedOnes);
    const method = rest.find(({ tag }) => tag !== signedOnes);
    const value = rest.find(({ tag }) => tag === octets);
    if (version?.tag !== integer || !hash || !kind || !value || this.nameIn(method) === names.newerRsa)
      return 'unknown';
    let message = signed;
    if (told) {
      const digest = this.inside(told).find((one) => this.nameIn(one) === names.digest);
      const [, values] = digest ? this.inside(digest) : [];
      const [wanted] = values ? this.inside(values) : [];
      if (!wanted || !isSame(new Uint8Array(await crypto.subtle.digest(hash, signed)), this.of(wanted)))
        return 'invalid';
      message = this.bytes.slice(told.at, told.end);
      // It is signed under the sign of what it is.
      message[0] = set;
    }
    const key = await crypto.subtle.importKey('spki', publicKey, { ...kind, hash }, false, ['verify']);
    const own = this.of(value);
    const plain = 'namedCurve' in kind ? plainNumbers(own, kind.namedCurve) : own;
    return (await crypto.subtle.verify({ name: kind.name, hash }, key, plain, message)) ? 'valid' : 'invalid';
  }
}

/** The forms whose signature holds for the bytes themselves. */
const plainForms = ['adbe.pkcs7.detached', 'ETSI.CAdES.detached'];

/** Checks a signature against the file that it is in. Whether its certificate can be trusted, nobody here knows. */
export async function checkPdfSignature(file: Uint8Array, signature: PdfSignature): Promise<CheckedPdfSignature> {
  const { range, content, kind, allowed } = signature;
  const end = (range[2] ?? 0) + (range[3] ?? 0);
  const isAddedTo = file.subarray(end).some((byte) => byte > 32);
  const parts = splitFile(file, range);
  let message: SignedMessage;
  try {
    message = new SignedMessage(parts?.content ?? content);
  } catch {
    return { signer: '', state: parts ? 'unknown' : 'invalid', isAddedTo };
  }
  const { subject: signer } = message.certificate;
  // Who lets nobody change anything has not signed what was added.
  if (!parts || (isAddedTo && allowed === 1)) return { signer, state: 'invalid', isAddedTo };
  // Browsers check nothing on pages that came without encryption.
  const canCheck = plainForms.includes(kind) && globalThis.crypto?.subtle;
  return { signer, state: canCheck ? await message.check(parts.signed) : 'unknown', isAddedTo };
}
