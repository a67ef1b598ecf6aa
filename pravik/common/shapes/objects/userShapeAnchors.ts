import {
  historyitem_AbsSizeAnchorExtX,
  historyitem_AbsSizeAnchorExtY,
  historyitem_AbsSizeAnchorFromX,
  historyitem_AbsSizeAnchorFromY,
  historyitem_RelSizeAnchorFromX,
  historyitem_RelSizeAnchorFromY,
  historyitem_RelSizeAnchorToX,
  historyitem_RelSizeAnchorToY,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_AbsSizeAnchor } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { CBaseObject } from '../../format/base/CBaseObject.ts';
import { CChangesDrawingsDouble, drawingProperty } from '../../history/changes/drawings/propertyChanges.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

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

  setObject(object: CGraphicObjectBase | null): void {
    this.object = object;
    object?.setParent(this.parent);
  }

  protected setPlaces(values: Four<number | null>): void {
    places.forEach((name, index) => {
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
      anchor[places[index]!] = value ?? null;
    });
  });
};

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

  setFromTo(fromX: number | null, fromY: number | null, toX: number | null, toY: number | null): void {
    this.setPlaces([fromX, fromY, toX, toY]);
  }
}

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

  override getObjectType(): number {
    return historyitem_type_AbsSizeAnchor;
  }

  setFromTo(fromX: number | null, fromY: number | null, extX: number | null, extY: number | null): void {
    this.setPlaces([fromX, fromY, extX, extY]);
  }
}
