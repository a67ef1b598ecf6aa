import { c_oSerBackgroundType as T } from '../../common/base/codes/documentBinary.ts';
import { properties } from '../../common/base/memory/itemFraming.ts';
import type { DocumentBackground } from '../document/DocumentBackground.ts';
import { ownColor } from './colorItems.ts';
import { ItemList } from './ItemList.ts';

export const backgroundItems = new ItemList<DocumentBackground>(properties, [
  ownColor<DocumentBackground>(T.Color, T.ColorTheme),
]);
