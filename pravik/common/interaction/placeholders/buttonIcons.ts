/*
 * Gives each type of placeholder button its picture as SVG path data, which `Placeholders` looks
 * up by the button's code and hands to the painter.
 */
import { PlaceholderButtonType as Type } from '../../base/codes/placeholderButtons.ts';

/**
 * Shared by both image buttons. The last stroke is only 0.01 long, so its line caps make the dot.
 */
const picture = 'M2.5 4.5h15v11h-15zM2.5 13l4.5-4 4 3.5 2.5-2 4 3.5M13.5 7.5h.01';

/** The pictures of the buttons, as lines in a square of 20 by 20. */
export const buttonIcons: Readonly<Record<number, string>> = {
  [Type.Image]: picture,
  [Type.ImageUrl]: picture,
  [Type.Table]: 'M2.5 4.5h15v11h-15zM2.5 8.5h15M2.5 12h15M7.5 4.5v11M12.5 4.5v11',
  [Type.Chart]: 'M3.5 3v13.5H17M6.5 16v-4M10 16V8M13.5 16V5',
  [Type.Audio]: 'M3 8h3l4-3.500v11L6 12H3zM13 7.500a4 4 0 0 1 0 5',
  [Type.Video]: 'M2.5 5h15v10h-15zM8.500 8l4 2-4 2z',
  [Type.SmartArt]: 'M7.5 2.5h5v4h-5zM2.5 13.5h5v4h-5zM12.5 13.5h5v4h-5zM10 6.5v3.500M5 13.500V10h10v3.500',
};
