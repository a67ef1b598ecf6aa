import { Base64 } from '../codecs/Base64.ts';
import { c_nVersionNoBase64 } from '../codes/binary/documentBinary.ts';
import { CMemory } from './CMemory.ts';
import { FT_Stream2 } from './FT_Stream2.ts';

// A binary in transit: its signature, "v" and its version, the decoded length and the body, with ";" between them. The
// body is text in base64, or the bytes as they are.

const semicolon = 0x3b;

/** Puts the header before the bytes that a memory holds. */
export function pack(signature: string, memory: CMemory): Uint8Array {
  const header = new CMemory();
  header.WriteXmlString(`${signature};v${c_nVersionNoBase64};${memory.pos};`);
  const result = new Uint8Array(header.pos + memory.pos);
  result.set(header.GetData());
  result.set(memory.GetData(), header.pos);
  return result;
}

const lengthDigits = 10;

/**
 * Begins a binary in the memory itself, for a body that names places in the whole. `endBinary` fills in its length: the
 * memory then holds the binary.
 */
export function beginBinary(signature: string, memory: CMemory): void {
  memory.WriteXmlString(`${signature};v${c_nVersionNoBase64};${'0'.repeat(lengthDigits)};`);
}

export function endBinary(signature: string, memory: CMemory): void {
  const end = memory.pos;
  const start = `${signature};v${c_nVersionNoBase64};`.length;
  memory.pos = start;
  memory.WriteXmlString(String(end - start - lengthDigits - 1).padStart(lengthDigits, '0'));
  memory.pos = end;
}

/**
 * The body behind the header, where the stream stands; nothing for bytes that have another signature, no whole header or
 * less of a body than that tells.
 */
export function unpack(signature: string, bytes: Uint8Array): FT_Stream2 | undefined {
  const ends: number[] = [];
  for (let at = 0; ends.length < 3 && at < Math.min(bytes.length, 64); at++) if (bytes[at] === semicolon) ends.push(at);
  const [first, second, third] = ends;
  if (first === undefined || second === undefined || third === undefined) return undefined;
  const text = (from: number, to: number): string => String.fromCharCode(...bytes.subarray(from, to));
  if (text(0, first) !== signature) return undefined;
  const version = Number.parseInt(text(first + 2, second), 10);
  const digits = text(second + 1, third);
  if (!/^\d+$/.test(digits)) return undefined;
  const length = Number(digits);
  if (version === c_nVersionNoBase64) {
    if (bytes.length - third - 1 < length) return undefined;
    const stream = new FT_Stream2(bytes);
    stream.Seek(third + 1);
    return stream;
  }
  const body = Base64.decode(bytes, false, undefined, third + 1);
  return body.length < length ? undefined : new FT_Stream2(body.subarray(0, length));
}
