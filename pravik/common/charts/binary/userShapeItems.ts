/*
 * Reads and writes the drawings that lie on a chart, each with the anchor that places it. The kind
 * of the anchor, relative or absolute, chooses the item number on writing and the class to create
 * on reading. Both kinds keep their second pair of numbers in toX and toY, a point for the one and
 * a size for the other, so one table of fields serves both. Drawings are numbered before the first
 * one is written.
 */
import { c_oserct } from '../../base/codes/binary/chartBinary.ts';
import { c_oSer_DrawingType } from '../../base/codes/binary/spreadsheetDrawings.ts';
import { closeItem, items, properties } from '../../base/memory/itemFraming.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { recordEnd } from '../../shapes/binary/DrawingRecord.ts';
import { numberDrawings } from '../../shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CAbsSizeAnchor, CRelSizeAnchor } from '../../shapes/objects/userShapeAnchors.ts';
import type { CChartSpace, UserShape } from '../model/CChartSpace.ts';
import { bareLong, ChartList, field, type ItemField, type ItemForm, writeItem } from './ItemForm.ts';

// The drawings on a chart: each is tied to two of its points, or to one and has a size.

const { From, To, Ext, pptxDrawing } = c_oSer_DrawingType;
const { x: X, y: Y } = c_oserct.usershapepoint;

type Point = readonly [x: number | null, y: number | null];
const point: ItemForm<Point> = {
  // A coordinate that the item lacks stays null, and the two may come in either order.
  read({ reader: { stream } }, length) {
    let x: number | null = null;
    let y: number | null = null;
    properties.read(stream, length, (item) => {
      if (item === X) x = stream.GetDoubleLE();
      else if (item === Y) y = stream.GetDoubleLE();
    });
    return [x, y];
  },
  // Both numbers must be real here; the callers check them with isRealNumber first.
  write(writer, [x, y]) {
    properties.double(writer, X, x!);
    properties.double(writer, Y, y!);
  },
};

/** The second point of an anchor, or its size. */
const end = (isWritten: (anchor: UserShape) => boolean): ItemField<UserShape> => ({
  take(input, length, into) {
    const [x, y] = point.read(input, length)!;
    // setFromTo sets all four numbers at once, so the start that was read before is handed back
    // unchanged.
    into.setFromTo(into.fromX, into.fromY, x, y);
  },
  give(writer, item, anchor) {
    const { toX, toY } = anchor;
    // The table lists To and Ext for both kinds of anchor, and this test lets each kind write just
    // its own item.
    if (isWritten(anchor) && isRealNumber(toX) && isRealNumber(toY)) writeItem(writer, item, point, [toX, toY]);
  },
});

/** A drawing within two records that embed it. */
const drawing: ItemForm<CGraphicObjectBase> = {
  read({ reader }) {
    const { stream } = reader;
    stream.Skip2(1);
    const last = recordEnd(stream);
    stream.Skip2(5);
    // A record without content gives null, and the anchor then has no drawing.
    const object = stream.cur < last ? reader.ReadGraphicObject() : null;
    // Goes to the end of the record however much of it the drawing took, so that the next item
    // starts in the right place.
    stream.Seek2(last);
    return object;
  },
  write: (writer, object) =>
    writer.WriteRecord1(0, object, () => writer.WriteRecord1(1, object, () => writer.WriteSpTreeElem(object))),
};

const anchorOf = (create: () => UserShape): ChartList<UserShape> =>
  new ChartList<UserShape>(create, [
    [
      From,
      {
        take(input, length, into) {
          const [x, y] = point.read(input, length)!;
          into.setFromTo(x, y, into.toX, into.toY);
        },
        give(writer, item, { fromX, fromY }) {
          if (isRealNumber(fromX) && isRealNumber(fromY)) writeItem(writer, item, point, [fromX, fromY]);
        },
      },
    ],
    [To, end((anchor) => anchor instanceof CRelSizeAnchor)],
    [Ext, end((anchor) => anchor instanceof CAbsSizeAnchor)],
    [pptxDrawing, field<UserShape, 'object'>('object', drawing)],
  ]);
const relative = anchorOf(() => new CRelSizeAnchor());
const absolute = anchorOf(() => new CAbsSizeAnchor());

const { COUNT, SHAPE_REL, SHAPE_ABS } = c_oserct.usershapes;

/** The drawings of a chart, which are read into its space. */
export const userShapes: ItemField<CChartSpace> = {
  take(input, length, into) {
    items.read(input.reader.stream, length, (item, size) => {
      const form = item === SHAPE_REL ? relative : item === SHAPE_ABS ? absolute : null;
      // COUNT has no form here and isn't used: the list grows by one for each anchor that is
      // found.
      if (form) into.addUserShape(undefined, form.read(input, size));
    });
  },
  give(writer, item, { userShapes: anchors }) {
    if (!anchors.length) return;
    // An anchor without a drawing gives an empty list, which flatMap drops, so only real drawings
    // are numbered.
    numberDrawings(
      anchors.flatMap(({ object }) => object ?? []),
      0,
    );
    const mark = items.open(writer, item);
    writeItem(writer, COUNT, bareLong, anchors.length);
    for (const anchor of anchors) {
      const isRelative = anchor instanceof CRelSizeAnchor;
      writeItem(writer, isRelative ? SHAPE_REL : SHAPE_ABS, isRelative ? relative : absolute, anchor);
    }
    // The item can be closed only after the count and all anchors, since its length isn't known
    // earlier.
    closeItem(writer, mark);
  },
};
