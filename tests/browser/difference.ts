import type { Page } from 'playwright-core';

export interface Difference {
  readonly all: number;
  /** In the square where most of them do: a lost line is little on a whole page. */
  readonly inOnePlace: number;
}

/**
 * The share of pixels that differ visibly between two pictures of the same size; 1 for pictures of different sizes. With a
 * grain, the first one may be finer: squares of so many pixels of the second one are compared by their mean colour.
 */
export const difference = (page: Page, first: Buffer, second: Buffer, grain = 1): Promise<Difference> =>
  page.evaluate(
    async ({ sources, grain }) => {
      const images = await Promise.all(
        sources.map(async (source) => createImageBitmap(await (await fetch(`data:image/png;base64,${source}`)).blob())),
      );
      const { width, height } = images[1]!;
      if (grain === 1 && (images[0]!.width !== width || images[0]!.height !== height)) return { all: 1, inOnePlace: 1 };
      const [columns, rows] = [Math.ceil(width / grain), Math.ceil(height / grain)];
      const [one, two] = images.map((image) => {
        const context = new OffscreenCanvas(columns, rows).getContext('2d')!;
        context.imageSmoothingQuality = 'high';
        context.drawImage(image, 0, 0, columns, rows);
        return context.getImageData(0, 0, columns, rows).data;
      });
      const side = 24;
      const squares = new Map<string, number>();
      let different = 0;
      for (let pixel = 0; pixel < columns * rows; pixel++) {
        const distance = [0, 1, 2].reduce((sum, c) => sum + Math.abs(one![4 * pixel + c]! - two![4 * pixel + c]!), 0);
        if (distance <= 90) continue;
        different++;
        const square = `${Math.floor((pixel % columns) / side)} ${Math.floor(pixel / columns / side)}`;
        squares.set(square, (squares.get(square) ?? 0) + 1);
      }
      return { all: different / (columns * rows), inOnePlace: Math.max(0, ...squares.values()) / side ** 2 };
    },
    { sources: [first.toString('base64'), second.toString('base64')], grain },
  );
