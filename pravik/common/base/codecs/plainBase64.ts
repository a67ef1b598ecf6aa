// Bytes as text without a length before them.

const pieceLength = 0x8000;

export function toBase64(bytes: Uint8Array): string {
  let letters = '';
  for (let at = 0; at < bytes.length; at += pieceLength)
    letters += String.fromCharCode(...bytes.subarray(at, at + pieceLength));
  return btoa(letters);
}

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
