const latin = new TextDecoder('latin1');

/** One letter for each byte. */
export function readBytes(bytes: Uint8Array): string {
  const part = 1 << 16;
  return Array.from({ length: Math.ceil(bytes.length / part) }, (_, index) =>
    latin.decode(bytes.subarray(index * part, (index + 1) * part)),
  ).join('');
}
