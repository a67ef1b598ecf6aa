import { afterEach, expect, test, vi } from 'vitest';
import { repackPicture } from './repackPicture.ts';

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
