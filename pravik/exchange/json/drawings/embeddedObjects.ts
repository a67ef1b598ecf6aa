/*
 * Supplies the codecs for an embedded object's kind and draw aspect, and one that scales lengths
 * by twips per pixel.
 */
import {
  c_oKweOleObjectTypes,
  EOLEDrawAspect,
  twipsPerPixel,
} from '../../../common/base/codes/binary/presentationBinary.ts';
import { scaled, words } from '../base/node.ts';

// What an embedded object says beside its picture.

export const oleKinds = words(c_oKweOleObjectTypes);
export const oleAspects = words({
  content: EOLEDrawAspect.oledrawaspectContent,
  icon: EOLEDrawAspect.oledrawaspectIcon,
});
export const pixels = scaled(twipsPerPixel);
