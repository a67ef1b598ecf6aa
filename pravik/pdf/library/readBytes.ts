/** One letter for each byte, with its number: the decoders of browsers take some bytes for other letters. */
export function readBytes(bytes: Uint8Array): string {
  const part = 1 << 14;
  return Array.from({ length: Math.ceil(bytes.length / part) }, (_, index) =>
    String.fromCharCode(...bytes.subarray(index * part, (index + 1) * part)),
  ).join('');
}
