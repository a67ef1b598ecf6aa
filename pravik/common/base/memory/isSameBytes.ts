/**
 * Compares content; a missing second array differs even from an empty one.
 */
export const isSameBytes = (first: Uint8Array, second: Uint8Array | undefined): boolean =>
  first.length === second?.length && first.every((byte, index) => byte === second[index]);
