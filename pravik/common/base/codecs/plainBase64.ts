import { encodeBase64 } from './Base64.ts';

// Bytes as text without a length before them.

/** Newer browsers do it at once. Photos have millions of bytes. */
const { toBase64: ownWay } = Uint8Array.prototype as { toBase64?(): string };

export const toBase64 = (bytes: Uint8Array): string =>
  ownWay ? ownWay.call(bytes) : encodeBase64(bytes, 0, bytes.length, false);

/** A byte for each letter. Photos have millions of them: no function is called for each. */
export function bytesOfLetters(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

/** Null for a text that is no base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> | null {
  try {
    return bytesOfLetters(atob(text));
  } catch {
    return null;
  }
}
