/*
 * Builds tiny photo headers byte by byte and checks that asStored resets only the orientation, in
 * both byte orders, and hands back the very same Blob when there is nothing to turn.
 */
import { expect, test } from 'vitest';
import { asStored, isTurnedPhoto } from './photoOrientation.ts';

/** The start of a photo: a segment of another kind, then what the camera says. */
function photo(orientation: number, isLittle: boolean): Uint8Array<ArrayBuffer> {
  const number = (value: number, length: number): number[] => {
    const bytes = Array.from({ length }, (_, i) => (value >> (8 * i)) & 255);
    return isLittle ? bytes : bytes.reverse();
  };
  // The value takes the first two bytes of a four-byte field, so 6 becomes 6, 0, 0, 0 or 0, 6, 0,
  // 0, and its low byte lies 8 or 9 bytes into the entry.
  const tag = [...number(0x112, 2), ...number(3, 2), ...number(1, 4), ...number(orientation, 2), 0, 0];
  const data = [...number(42, 2), ...number(8, 4), ...number(1, 2), ...tag, ...number(0, 4)];
  const exif = [...Buffer.from('Exif\0\0'), ...Buffer.from(isLittle ? 'II' : 'MM'), ...data];
  return Uint8Array.from([
    0xff,
    0xd8,
    0xff,
    0xe0,
    0,
    4,
    1,
    2,
    0xff,
    0xe1,
    0,
    exif.length + 2,
    ...exif,
    0xff,
    0xda,
    0,
    2,
  ]);
}

test.each([true, false])(
  'a photo that browsers turn is shown as it is stored (little end first: %s)',
  async (isLittle) => {
    const turned = photo(6, isLittle);
    expect(isTurnedPhoto(turned)).toBe(true);
    const shown = asStored(new Blob([turned], { type: 'image/jpeg' }), turned);
    expect(new Uint8Array(await shown.arrayBuffer())).toEqual(photo(1, isLittle));
    expect(shown.type).toBe('image/jpeg');
  },
);

// Cut to 30 bytes, the photo ends two bytes into its only entry, which begins at 28, so no
// orientation is found.
test.each([
  ['upright', photo(1, true)],
  ['cut', photo(6, true).slice(0, 30)],
  ['no photo', Uint8Array.of(0x89, 0x50, 0x4e, 0x47)],
  ['empty', new Uint8Array()],
])('a picture that is %s stays as it is', (_, bytes) => {
  const picture = new Blob([bytes]);
  expect(asStored(picture, bytes)).toBe(picture);
});
