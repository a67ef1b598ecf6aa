import { Record } from '../binary/Record.ts';
import { text } from '../xml/scalars.ts';

/** A font by its name; a name that begins with "+" is a font of the theme. */
export const typeface = new Record([
  [3, 'typeface', text],
  [1, 'panose', text],
  [2, 'pitchFamily', text],
  [0, 'charset', text],
]);
