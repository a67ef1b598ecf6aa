import { decodeXml } from '#pravik/common/xml/entities.ts';
import { readContent, readEntries } from './package-entries.ts';

/** A digital signature of a file. Nobody here checks whether it holds. */
export interface FileSignature {
  /** Whose certificate it is. */
  signer: string;
  /** When it was made, as the file says. */
  time: string;
  /** The line in the document on which it stands, if it was asked for. */
  line: string;
}

/** The name of a person or an organisation, among the names in a certificate. */
const commonName = [0x06, 0x03, 0x55, 0x04, 0x03];
const [sequence, version] = [0x30, 0xa0];

interface Item {
  tag: number;
  start: number;
  end: number;
}

/** The items between two places of a certificate. */
function* itemsOf(bytes: Uint8Array, from: number, to: number): Generator<Item> {
  for (let at = from; at + 2 <= to; ) {
    const tag = bytes[at]!;
    let [length, start] = [bytes[at + 1]!, at + 2];
    if (length > 0x80) {
      const count = length & 0x7f;
      length = 0;
      for (const byte of bytes.subarray(start, start + count)) length = length * 256 + byte;
      start += count;
    }
    const end = start + length;
    if (end > to) return;
    yield { tag, start, end };
    at = end;
  }
}

/** For whom a certificate was issued: the sixth thing that it says, behind its version. */
function subjectOf(certificate: Uint8Array): string {
  const inside = ({ start, end }: Item): Item[] => [...itemsOf(certificate, start, end)];
  const [whole] = itemsOf(certificate, 0, certificate.length);
  const [body] = whole ? inside(whole) : [];
  const parts = body ? inside(body).filter(({ tag }) => tag !== version) : [];
  const subject = parts.filter(({ tag }) => tag === sequence)[3];
  for (const set of subject ? inside(subject) : [])
    for (const pair of inside(set)) {
      const [, value] = inside(pair);
      if (!value || !commonName.every((byte, place) => certificate[pair.start + place] === byte)) continue;
      const isWide = value.tag === 0x1e;
      return new TextDecoder(isWide ? 'utf-16be' : 'utf-8').decode(certificate.subarray(value.start, value.end));
    }
  return '';
}

const textIn = (xml: string, name: string): string =>
  decodeXml(new RegExp(`<(?:\\w+:)?${name}\\b[^>]*>([^<]*)<`).exec(xml)?.[1]?.trim() ?? '');

function signerOf(xml: string): string {
  try {
    const letters = atob(textIn(xml, 'X509Certificate').replace(/\s/g, ''));
    return subjectOf(Uint8Array.from(letters, (letter) => letter.charCodeAt(0)));
  } catch {
    // The signature is there, whoever made it.
    return '';
  }
}

export function readSignatures(file: Uint8Array): FileSignature[] {
  const signatures = (readEntries(file) ?? []).filter(({ name }) => /^_xmlsignatures\/[^/]*\.xml$/i.test(name));
  return signatures.map((entry) => {
    const xml = new TextDecoder().decode(readContent(file, entry));
    const time = /<(?:\w+:)?SignatureTime\b.*?<(?:\w+:)?Value>([^<]*)</s.exec(xml)?.[1] ?? '';
    return { signer: signerOf(xml), time: decodeXml(time), line: textIn(xml, 'SetupID') };
  });
}
