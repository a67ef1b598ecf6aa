import { afterEach, expect, test, vi } from 'vitest';
import { lightenPhoto, repackPicture } from './repackPicture.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['a surface of any size', Infinity, [6000, 4000]],
  ['small surfaces alone', 2 ** 24, [5016, 3344]],
])('a photo is whole on a device with %s', async (_name, most, size) => {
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

test.each([
  ['of a camera', 'image/jpeg', 2 ** 22, [4000, 3000], [2581, 1936]],
  ['with few pixels', 'image/jpeg', 2 ** 22, [2000, 1500], null],
  ['that is light', 'image/jpeg', 2 ** 19, [4000, 3000], null],
  ['of another kind', 'image/png', 2 ** 22, [4000, 3000], null],
])('a picture %s gets no more pixels than documents need', async (_name, type, size, [width, height], light) => {
  class Surface {
    constructor(...pixels: [number, number]) {
      Object.assign(this, { pixels });
    }
    getContext = () => ({ canvas: this, drawImage() {} });
    convertToBlob = async () => ({ ...this, size: 1 });
  }
  vi.stubGlobal('OffscreenCanvas', Surface);
  vi.stubGlobal('createImageBitmap', async () => ({ width, height, close() {} }));
  const photo = { type, size } as Blob;
  const kept = await lightenPhoto(photo);
  expect(light ? kept : kept === photo).toEqual(light ? expect.objectContaining({ pixels: light }) : true);
});
