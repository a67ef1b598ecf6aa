import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { FrameApi } from '../../core/engine.ts';
import { texts } from '../../util/Locale.ts';

export const pictureTexts = texts('Common.Views.ImageSettings', {
  textReplace: 'Replace picture',
  textOriginalSize: 'Actual size',
});

/** Makes the selected picture as large as it was made, and puts it upright. */
export function restorePictureSize(api: FrameApi): void {
  const size = api.kwe_getCropOriginalImageSize();
  if (!size) return;
  const settings = new kwe_CImgProperty();
  settings.put_Width(size.get_ImageWidth());
  settings.put_Height(size.get_ImageHeight());
  settings.put_Rot(0);
  api.ImgApply(settings);
}
