import type { FrameApi } from '../../core/engine.ts';
import { texts } from '../../util/Locale.ts';

export const pictureTexts = texts('Common.Views.ImageSettings', {
  textReplace: 'Replace picture',
  textOriginalSize: 'Actual size',
});

/** Makes the selected pictures as large as they were made, and puts them upright. */
export const restorePictureSize = (api: FrameApi): void => api.kwe_restorePictureSizes();
