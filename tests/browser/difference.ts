import type { Page } from 'playwright-core';

/**
 * The share of pixels that differ visibly between two pictures of the same size; 1 for pictures of different sizes. With a
 * grain, the first one may be finer: squares of so many pixels of the second one are compared by their mean colour.
 */
export const difference = (page: Page, first: Buffer, second: Buffer, grain = 1): Promise<number> =>
  page.evaluate(
    async ({ sources, grain }) => {
      const images = await Promise.all(
        sources.map(async (source) => createImageBitmap(await (await fetch(`data:image/png;base64,${source}`)).blob())),
      );
      const { width, height } = images[1]!;
      if (grain === 1 && (images[0]!.width !== width || images[0]!.height !== height)) return 1;
      const [one, two] = images.map((image) => {
        const canvas = new OffscreenCanvas(Math.ceil(width / grain), Math.ceil(height / grain));
        const context = canvas.getContext('2d')!;
        context.imageSmoothingQuality = 'high';
        context.drawImage(image, 0, 0, canvas.width, canvas.height);
        return context.getImageData(0, 0, canvas.width, canvas.height).data;
      });
      let different = 0;
      for (let i = 0; i < one!.length; i += 4) {
        const distance = [0, 1, 2].reduce((sum, c) => sum + Math.abs(one![i + c]! - two![i + c]!), 0);
        if (distance > 90) different++;
      }
      return different / (one!.length / 4);
    },
    { sources: [first.toString('base64'), second.toString('base64')], grain },
  );
