import type { RasterDistances } from './CGlyphString.ts';

/** The rasteriser's scratch pixels, RGBA. It is blank between glyphs, and grows with the largest. */
export const raster_memory = {
  width: 0,
  height: 0,
  m_oBuffer: null as Uint8ClampedArray<ArrayBuffer> | null,

  CheckSize(width: number, height: number): Uint8ClampedArray<ArrayBuffer> {
    if (!this.m_oBuffer || width > this.width || height > this.height) {
      this.width = Math.max(this.width, width, 128);
      this.height = Math.max(this.height, height, 128);
      this.m_oBuffer = new Uint8ClampedArray(4 * this.width * this.height);
    }
    return this.m_oBuffer;
  },
};

/** Counts the fully transparent columns and rows around a raster, and leaves the scratch pixels blank. */
export function get_raster_bounds(
  data: ArrayLike<number>,
  width: number,
  height: number,
  stride: number,
): RasterDistances {
  let left = width;
  let right = width;
  let top = height;
  let bottom = height;
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      if (data[row * stride + column * 4 + 3] === 0) continue;
      left = Math.min(left, column);
      right = Math.min(right, width - 1 - column);
      top = Math.min(top, row);
      bottom = Math.min(bottom, height - 1 - row);
    }
  }
  const { m_oBuffer } = raster_memory;
  if (m_oBuffer) {
    for (let row = 0; row < Math.min(height, raster_memory.height); row++) {
      const start = 4 * row * raster_memory.width;
      for (let column = 0; column < Math.min(width, raster_memory.width); column++)
        m_oBuffer[start + 4 * column + 3] = 0;
    }
  }
  return { dist_l: left, dist_t: top, dist_r: right, dist_b: bottom };
}
