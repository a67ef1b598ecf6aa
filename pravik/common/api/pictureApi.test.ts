/*
 * Runs replacePicture on a stub editor whose ImgApply collects widths and heights in one flat
 * list, compared at the end.
 */
import { expect, test } from 'vitest';
import { setImageLoader } from '../base/globals.ts';
import type { CGlobalImageLoader } from '../images/CGlobalImageLoader.ts';
import type { EditorApiBase } from './EditorApiBase.ts';
import { pictureApi } from './pictureApi.ts';

// Expected sides keep the picture's proportions within 60 by 40: 300 by 600 is bound by the
// height, giving 20 by 40, and 600 by 300 by the width, giving 60 by 30.
test.each([
  ['upright', 300, 600, [20, 40]],
  ['broad', 600, 300, [60, 30]],
])('an %s picture stays where that was whose place it takes', (_look, naturalWidth, naturalHeight, expected) => {
  const ready = { naturalWidth, naturalHeight };
  const loader = { getFullImageSrc2: (url: string) => url, map_image_index: { 'a.png': { ready } } };
  setImageLoader(loader as unknown as CGlobalImageLoader);
  const given: (number | null | undefined)[] = [];
  const controller = { getDrawingProps: () => ({ Width: 60, Height: 40 }), getSelectedArray: () => [] };
  const api = {
    getGraphicController: () => controller,
    ImgApply: ({ Width, Height }: { Width?: number | null; Height?: number | null }) => given.push(Width, Height),
  };
  pictureApi.replacePicture.call(api as unknown as EditorApiBase, 'a.png');
  // A null or undefined length becomes 0, which matches no expected side.
  expect(given.map((length) => Math.round(length ?? 0))).toEqual(expected);
});
