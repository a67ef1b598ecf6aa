// Bytes as text without a length before them.

const pieceLength = 0x8000;

export function toBase64(bytes: Uint8Array): string {
  let letters = '';
  for (let at = 0; at < bytes.length; at += pieceLength)
    letters += String.fromCharCode(...bytes.subarray(at, at + pieceLength));
  return btoa(letters);
}

/** Null for a text that is no base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> | null {
  try {
    return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
  } catch {
    return null;
  }
}
