import { c_oSerBackgroundType as T } from '../../common/base/codes/documentBinary.ts';
import { properties } from '../../common/base/memory/itemFraming.ts';
import type { DocumentBackground } from '../document/DocumentBackground.ts';
import { color } from './colorItems.ts';
import { ItemList } from './ItemList.ts';

export const backgroundItems = new ItemList<DocumentBackground>(properties, [
  color(
    T.Color,
    T.ColorTheme,
    ({ Color, Unifill }) => ({ color: Color, fill: Unifill }),
    (into, plain, fill) => {
      if (plain) into.Color = plain;
      if (fill) into.Unifill = fill;
    },
  ),
]);
