/*
 * Declares how the background of a document is read from and written to its binary items: a
 * colour, plain or from the theme, and after it a drawing.
 */
import { c_oSerBackgroundType as T } from '../../common/base/codes/binary/documentBinary.ts';
import { properties } from '../../common/base/memory/itemFraming.ts';
import type { DocumentBackground } from '../document/DocumentBackground.ts';
import { ownColor } from './colorItems.ts';
import { readDrawing, writeDrawingItem } from './drawingItems.ts';
import { ItemList } from './ItemList.ts';

export const backgroundItems = new ItemList<DocumentBackground>(properties, [
  ownColor<DocumentBackground>(T.Color, T.ColorTheme),
  {
    items: [T.pptxDrawing],
    read(input, into, _item, length) {
      into.Drawing = readDrawing(input, length, null);
    },
    write(out, framing, { Drawing }) {
      // A background without a drawing gets no item at all, not an empty one.
      if (Drawing) writeDrawingItem(out, framing, T.pptxDrawing, Drawing);
    },
  },
]);
