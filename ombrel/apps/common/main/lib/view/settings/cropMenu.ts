import type { MenuItem, MenuItemOptions } from '../../component/menus/MenuItem.ts';
import { texts } from '../../util/Locale.ts';
import { type DrawingCommand, divider, drawingItem } from '../drawing/arrangeMenu.ts';

export const cropTexts = texts('Common.Views.Crop', {
  textCrop: 'Crop',
  textFit: 'Fit',
  textFill: 'Fill',
  tipCrop: 'Choose the part of the picture that is seen',
});

/** The usual shapes of pictures, width before height. */
const aspects = [
  [1, 1],
  [4, 3],
  [3, 2],
  [16, 9],
  [3, 4],
  [2, 3],
  [9, 16],
] as const;

/** What brings a picture and its frame together: all of the one, all of the other, or a frame of some shape. */
export const cropItems = (): (MenuItem | MenuItemOptions)[] => [
  drawingItem(cropTexts.textFit, (api) => api.kwe_cropFit()),
  drawingItem(cropTexts.textFill, (api) => api.kwe_cropFill()),
  divider,
  ...aspects.map(([width, height]) =>
    drawingItem(`${width} : ${height}`, (api) => api.kwe_setCropAspect(height / width)),
  ),
];

/** Begins to crop the selected picture, or ends that. */
export const toggleCrop: DrawingCommand = (api) => {
  if (api.getGraphicController()?.getCrop()) api.kwe_endCrop();
  else api.kwe_startCrop();
};
