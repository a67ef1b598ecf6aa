import { Base64, encodeBase64 } from '../../base/codecs/Base64.ts';

// Messages between the editor's frame and its page travel as JSON, which has no bytes.

const mark = 'base64';
type Plain = Record<string, unknown>;

const isRecord = (value: unknown): value is Plain => typeof value === 'object' && value !== null;

/** The same with texts in place of bytes. */
export function packBytes(value: unknown): unknown {
  if (value instanceof Uint8Array) return { [mark]: encodeBase64(value, 0, value.length, true) };
  if (Array.isArray(value)) return value.map(packBytes);
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, packBytes(one)]));
}

export function unpackBytes(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(unpackBytes);
  if (!isRecord(value)) return value;
  const { [mark]: text, ...rest } = value;
  if (typeof text === 'string' && !Object.keys(rest).length) return Base64.decode(text, true);
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, unpackBytes(one)]));
}
