/*
 * Checks which combinations of signature, declared length and base64 body unpack.
 */
import { expect, test } from 'vitest';
import { unpack } from './binaryEnvelope.ts';

test.each([
  ['AB;v1;3;AQID', [1, 2, 3]],
  ['AB;v1;3;AQ\nID', [1, 2, 3]],
  ['AB;v1;2;AQID', [1, 2]],
  ['AB;v1;4;AQID', undefined],
  ['BA;v1;3;AQID', undefined],
])('the body of %j', (text, expected) => {
  const stream = unpack('AB', new TextEncoder().encode(text));
  // Only `size` bytes count; a refused envelope stays undefined through the `&&`.
  expect(stream && [...stream.data.subarray(0, stream.size)]).toEqual(expected);
});
