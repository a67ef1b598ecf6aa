/** What a certificate says, as far as signing and checking ask. */
export interface Certificate {
  /** For whom it was issued. */
  readonly subject: string;
  readonly from: Date;
  readonly to: Date;
  /** The public key, as browsers import it. */
  readonly publicKey: Uint8Array<ArrayBuffer>;
  /** Who issued it, and its number there: how signatures name it. */
  readonly issued: Uint8Array;
}

/** The name of a person or an organisation, among the names in a certificate. */
const commonName = [0x06, 0x03, 0x55, 0x04, 0x03];
const longestName = 64;
const [sequence, version, shortTime, wideText] = [0x30, 0xa0, 0x17, 0x1e];

/** A value as certificates and signatures have it. */
export interface Item {
  readonly tag: number;
  readonly at: number;
  readonly start: number;
  readonly end: number;
}

/** The items between two places. */
export function* itemsOf(bytes: Uint8Array, from: number, to: number): Generator<Item> {
  for (let at = from; at + 2 <= to; ) {
    const tag = bytes[at]!;
    let [length, start] = [bytes[at + 1]!, at + 2];
    if (length > 0x80) {
      const count = length & 0x7f;
      length = 0;
      for (const byte of bytes.subarray(start, start + count)) length = length * 256 + byte;
      start += count;
    }
    // Some don't say how long they are: they end with two zeros.
    const isOpen = bytes[at + 1] === 0x80;
    const last = isOpen
      ? [...itemsOf(bytes, start, to)].find((item) => item.tag === 0 && item.end === item.start)
      : null;
    const end = last ? last.at : start + length;
    if (end > to || (isOpen && !last)) return;
    yield { tag, at, start, end };
    at = last?.end ?? end;
  }
}

/** Times of the last century have two digits for their year. */
function readTime(bytes: Uint8Array, { tag, start, end }: Item): Date {
  const text = new TextDecoder().decode(bytes.subarray(start, end));
  const full = tag === shortTime ? `${Number(text.slice(0, 2)) < 50 ? 20 : 19}${text}` : text;
  const [, year, month, day, hour, minute, second = '00'] = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)?/.exec(full) ?? [];
  return new Date(`${year}-${month}-${day}T${hour}:${minute}:${second}Z`);
}

export function readCertificate(bytes: Uint8Array): Certificate {
  const inside = ({ start, end }: Item): Item[] => [...itemsOf(bytes, start, end)];
  const [whole] = itemsOf(bytes, 0, bytes.length);
  const [body] = whole ? inside(whole) : [];
  const parts = body ? inside(body).filter(({ tag }) => tag !== version) : [];
  const [, issuer, valid, subject, key] = parts.filter(({ tag }) => tag === sequence);
  const [number] = parts;
  const [from, to] = valid ? inside(valid) : [];
  if (!issuer || !number || !subject || !key || !from || !to) throw new Error('this is no certificate');
  const names = inside(subject)
    .flatMap(inside)
    .flatMap((pair) => {
      const [, value] = inside(pair);
      if (!value || !commonName.every((byte, place) => bytes[pair.start + place] === byte)) return [];
      const letters = bytes.subarray(value.start, value.end);
      return new TextDecoder(value.tag === wideText ? 'utf-16be' : 'utf-8').decode(letters);
    });
  return {
    // Longer ones are none, and could say anything in the place of a name.
    subject: names[0]?.slice(0, longestName) ?? '',
    from: readTime(bytes, from),
    to: readTime(bytes, to),
    publicKey: bytes.slice(key.at, key.end),
    issued: Uint8Array.from([...bytes.subarray(issuer.at, issuer.end), ...bytes.subarray(number.at, number.end)]),
  };
}

const curves: readonly (readonly [id: string, name: string])[] = [
  ['2a8648ce3d030107', 'P-256'],
  ['2b81040022', 'P-384'],
  ['2b81040023', 'P-521'],
];

/** How browsers know a key: by its own numbers, or by those of its curve. Nothing for one that they don't know. */
export function keyKindOf(
  key: Uint8Array,
): { name: 'RSASSA-PKCS1-v1_5' } | { name: 'ECDSA'; namedCurve: string } | null {
  const digits = Array.from(key.subarray(0, 64), (byte) => byte.toString(16).padStart(2, '0')).join('');
  if (digits.includes('06092a864886f70d010101')) return { name: 'RSASSA-PKCS1-v1_5' };
  const curve = curves.find(([id]) => digits.includes(id));
  return curve ? { name: 'ECDSA', namedCurve: curve[1] } : null;
}
