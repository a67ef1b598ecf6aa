/*
 * Ties a drawing to its chart by four nullable numbers and records every change made through the
 * setters in `History`. A setter files each change under a numeric code, and the function
 * registered for that code with `drawingProperty` writes a value of such a change back into the
 * anchor's field. The two concrete kinds share fields and setters and differ in their codes and in
 * what the last two numbers mean. Loading the module registers the codes and the factories of both
 * kinds.
 */
import {
  historyitem_AbsSizeAnchorExtX,
  historyitem_AbsSizeAnchorExtY,
  historyitem_AbsSizeAnchorFromX,
  historyitem_AbsSizeAnchorFromY,
  historyitem_AbsSizeAnchorObject,
  historyitem_RelSizeAnchorFromX,
  historyitem_RelSizeAnchorFromY,
  historyitem_RelSizeAnchorObject,
  historyitem_RelSizeAnchorToX,
  historyitem_RelSizeAnchorToY,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_AbsSizeAnchor, historyitem_type_RelSizeAnchor } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { CBaseObject } from '../../format/base/CBaseObject.ts';
import {
  CChangesDrawingsDouble,
  CChangesDrawingsObject,
  drawingProperty,
} from '../../history/changes/drawings/propertyChanges.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/**
 * The order is binding: the tuples of codes and the values given to `setPlaces` are matched to
 * these names by index, so index 2 is `toX` everywhere.
 */
const places = ['fromX', 'fromY', 'toX', 'toY'] as const;
type Four<T> = readonly [T, T, T, T];

/** Ties a drawing to the chart that it lies in. */
abstract class CUserShapeAnchor extends CBaseObject {
  object: CGraphicObjectBase | null = null;
  fromX: number | null = null;
  fromY: number | null = null;
  toX: number | null = null;
  toY: number | null = null;
  protected abstract readonly changes: Four<number>;
  protected abstract readonly objectChange: number;

  /**
   * The change is built before the field is overwritten, as it needs the former object. The new
   * drawing gets the parent that the anchor has at this moment; the former one isn't touched.
   */
  setObject(object: CGraphicObjectBase | null): void {
    History.Add(new CChangesDrawingsObject(this, this.objectChange, this.object, object));
    this.object = object;
    object?.setParent(this.parent);
  }

  protected setPlaces(values: Four<number | null>): void {
    places.forEach((name, index) => {
      // Changes carry undefined where a field holds null; a 0 stays 0.
      const [Old, New] = [this[name] ?? undefined, values[index] ?? undefined];
      History.Add(new CChangesDrawingsDouble(this, this.changes[index]!, Old, New));
    });
    places.forEach((name, index) => {
      this[name] = values[index] ?? null;
    });
  }
}

const register = (types: Four<number>): void => {
  types.forEach((type, index) => {
    drawingProperty(type, CChangesDrawingsDouble, (anchor: CUserShapeAnchor, value) => {
      // Turns the undefined of a change back into null, the empty value of the fields.
      anchor[places[index]!] = value ?? null;
    });
  });
};

// Both kinds keep their drawing in the same field, so one function serves both codes.
for (const type of [historyitem_AbsSizeAnchorObject, historyitem_RelSizeAnchorObject])
  drawingProperty(type, CChangesDrawingsObject, (anchor: CUserShapeAnchor, object) => {
    anchor.object = (object as CGraphicObjectBase | null | undefined) ?? null;
  });

const relative = [
  historyitem_RelSizeAnchorFromX,
  historyitem_RelSizeAnchorFromY,
  historyitem_RelSizeAnchorToX,
  historyitem_RelSizeAnchorToY,
] as const;
register(relative);

/** Between two points, as shares of the chart. */
export class CRelSizeAnchor extends CUserShapeAnchor {
  protected readonly changes = relative;
  protected readonly objectChange = historyitem_RelSizeAnchorObject;

  override getObjectType(): number {
    return historyitem_type_RelSizeAnchor;
  }

  setFromTo(fromX: number | null, fromY: number | null, toX: number | null, toY: number | null): void {
    this.setPlaces([fromX, fromY, toX, toY]);
  }
}

/**
 * The codes of the size stand third and fourth and so write to `toX` and `toY`.
 */
const absolute = [
  historyitem_AbsSizeAnchorFromX,
  historyitem_AbsSizeAnchorFromY,
  historyitem_AbsSizeAnchorExtX,
  historyitem_AbsSizeAnchorExtY,
] as const;
register(absolute);

/** From a point on, with a size of its own, which stands in the fields of the second point. */
export class CAbsSizeAnchor extends CUserShapeAnchor {
  protected readonly changes = absolute;
  protected readonly objectChange = historyitem_AbsSizeAnchorObject;

  override getObjectType(): number {
    return historyitem_type_AbsSizeAnchor;
  }

  /**
   * With `fromX` 10 and `extX` 30, `toX` holds 30, not 40.
   */
  setFromTo(fromX: number | null, fromY: number | null, extX: number | null, extY: number | null): void {
    this.setPlaces([fromX, fromY, extX, extY]);
  }
}
// The factories give anchors whose fields are all still null.
registerObjectClass(historyitem_type_RelSizeAnchor, () => new CRelSizeAnchor());
registerObjectClass(historyitem_type_AbsSizeAnchor, () => new CAbsSizeAnchor());
