/*
 * Runs the repacking of pictures with fakes for the browser's surfaces and bitmaps. The fake
 * surfaces of the size tests carry their measures into the object that takes the place of the
 * packed file, so a test can read there how large the picture was painted. After each test the
 * globals are put back, so that no fake reaches the next one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lightenPhoto, pixelsForPage, repackPicture } from './repackPicture.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['a surface of any size', Infinity, [6000, 4000]],
  ['small surfaces alone', 2 ** 24, [5016, 3344]],
])('a photo is whole on a device with %s', async (_name, most, size) => {
  // Past its limit this surface paints nothing and reports no error, so the probed pixel keeps
  // opacity 0. The photo's 24,000,000 pixels exceed 2 ** 24; its sides shrink by the root of
  // 16,777,216 / 24,000,000, about 0.836, and are rounded down to 5016 and 3344.
  class Surface {
    isPainted = false;
    constructor(
      readonly width: number,
      readonly height: number,
    ) {}
    getContext() {
      const paint = (): void => {
        this.isPainted = this.width * this.height <= most;
      };
      const getImageData = () => ({ data: [0, 0, 0, this.isPainted ? 255 : 0] });
      return { canvas: this, fillRect: paint, drawImage: paint, clearRect() {}, getImageData };
    }
    convertToBlob = async () => ({ size: this.isPainted ? [this.width, this.height] : null });
  }
  vi.stubGlobal('OffscreenCanvas', Surface);
  vi.stubGlobal('createImageBitmap', async () => ({ width: 6000, height: 4000, close() {} }));
  expect((await repackPicture(new Blob())).size).toEqual(size);
});

type Size = [width: number, height: number];
type Picture = [name: string, type: string, bytes: number, Size, light: Size | null, pixels?: number, colors?: number];
/**
 * About 9.36 million pixels instead of the usual 5 million: a photo of 4000 x 3000 shrinks by
 * 0.883 to 3532 x 2649, not by 0.645 to 2581 x 1936.
 */
const a3 = pixelsForPage(297, 420);
const whole = Number.POSITIVE_INFINITY;

test.each<Picture>([
  ['of a camera', 'image/jpeg', 2 ** 22, [4000, 3000], [2581, 1936]],
  ['with few pixels', 'image/jpeg', 2 ** 22, [2000, 1500], null],
  ['that is light', 'image/jpeg', 2 ** 19, [4000, 3000], null],
  ['of another kind', 'image/png', 2 ** 22, [4000, 3000], null],
  ['on a large page', 'image/jpeg', 2 ** 22, [4000, 3000], [3532, 2649], a3],
  ['where pictures stay as they are', 'image/jpeg', 2 ** 22, [4000, 3000], null, whole],
  ['for a printing press', 'image/jpeg', 2 ** 22, [4000, 3000], null, undefined, 4],
])(
  'a picture %s gets no more pixels than documents need',
  async (_name, type, size, [width, height], light, pixels, colors = 3) => {
    class Surface {
      constructor(...pixels: [number, number]) {
        Object.assign(this, { pixels });
      }
      getContext = () => ({ canvas: this, drawImage() {} });
      convertToBlob = async () => ({ ...this, size: 1 });
    }
    vi.stubGlobal('OffscreenCanvas', Surface);
    vi.stubGlobal('createImageBitmap', async () => ({ width, height, close() {} }));
    // The tenth byte of a frame tells the number of colors. Another part lies before it, so the
    // search has to step from byte 2 to byte 8 to get here.
    const frame = [0xff, 0xc0, 0, 17, 8, 0, 1, 0, 1, colors];
    const photo = new Blob([Uint8Array.of(0xff, 0xd8, 0xff, 0xdb, 0, 4, 0, 0, ...frame)], { type });
    Object.defineProperty(photo, 'size', { value: size });
    const kept = await lightenPhoto(photo, pixels);
    // A photo that is not made lighter has to come back as the very same object.
    expect(light ? kept : kept === photo).toEqual(light ? expect.objectContaining({ pixels: light }) : true);
  },
);

test('dozens of photos are unpacked one after another', async () => {
  let [open, most] = [0, 0];
  const createImageBitmap = async () => {
    most = Math.max(most, ++open);
    return { width: 1, height: 1, close: () => open-- };
  };
  class Surface {
    getContext = () => ({ canvas: this, drawImage() {} });
    convertToBlob = async () => new Blob();
  }
  vi.stubGlobal('OffscreenCanvas', Surface);
  vi.stubGlobal('createImageBitmap', createImageBitmap);
  const large = new Blob([new Uint8Array(2 ** 21)], { type: 'image/jpeg' });
  await Promise.all([repackPicture(new Blob()), repackPicture(new Blob()), lightenPhoto(large), lightenPhoto(large)]);
  expect([open, most]).toEqual([0, 1]);
});
