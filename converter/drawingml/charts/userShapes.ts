/*
 * Describes the drawings that lie on a chart as a list of anchors, each with its start, an end or
 * a size, and the drawn object itself.
 */
import { c_oserct } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { c_oSer_DrawingType } from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, placesOf } from '../../binary/List.ts';
import { drawingIn, shapeTree } from '../shapeTree.ts';
import { millimetres } from '../units.ts';
import { numeral } from './members.ts';

// Drawings on a chart: they stand at shares of its size, and end there or have a size of their own.

const D = c_oSer_DrawingType;
/**
 * The same two item numbers serve a point and a size: which of them is meant follows from the
 * record around them, From, To or Ext.
 */
const { x, y } = c_oserct.usershapepoint;

const point = new List(properties, [numeral('cdr:x', x), numeral('cdr:y', y)]);

const size = new List(properties, [attribute('cx', x, millimetres), attribute('cy', y, millimetres)]);

const { objects } = shapeTree('cdr');
const anchor = new List(items, [
  ...placesOf('cdr:from', 'cdr:to', 'cdr:ext'),
  group('cdr:from', D.From, point),
  group('cdr:to', D.To, point),
  group('cdr:ext', D.Ext, size),
  drawingIn(D.pptxDrawing, objects),
]);

/**
 * The count is worked out from the children when writing, so three anchors give 3. Reading drops
 * it, as the anchors speak for themselves.
 */
const number: Field = {
  items: [c_oserct.usershapes.COUNT],
  encode: ({ memory }, framing, from) => framing.long(memory, c_oserct.usershapes.COUNT, from.children.length),
  decode: () => undefined,
};

export const userShapes = new List(
  items,
  [
    number,
    group('cdr:relSizeAnchor', c_oserct.usershapes.SHAPE_REL, anchor),
    group('cdr:absSizeAnchor', c_oserct.usershapes.SHAPE_ABS, anchor),
  ],
  true,
);
