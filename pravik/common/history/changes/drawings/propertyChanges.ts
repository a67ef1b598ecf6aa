import { historyitem_SlideSetLocks } from '../../../base/codes/historyItems.ts';
import { bool, double, long, type NestedRecord, nested, text } from '../../../base/records/kinds.ts';
import type { FieldKind } from '../../../base/records/record.ts';
import type { ObjectWithId } from '../../../base/services.ts';
import { registerChangeMaker } from '../CChangesBase.ts';
import { CChangesBaseProperty, type Maybe, propertyChange } from '../CChangesBaseProperty.ts';
import { objectById } from '../objectKinds.ts';

// The setters of drawings, charts and their parts record their changes with a few classes, one for each kind of value,
// and the number of the change says what is set. What a number sets is registered beside the setter:
// `drawingProperty(historyitem_RelSizeAnchorToX, CChangesDrawingsDouble, (anchor: CRelSizeAnchor, x) => { … })`.

interface Property {
  setValue(owner: object, value: unknown): void;
  /** The class of a record that travels by value. */
  Value?: () => new () => NestedRecord;
}

const properties = new Map<number, Property>();

function property(type: number): Property {
  const known = properties.get(type);
  if (!known) throw new Error(`the drawing property ${type.toString(16)} is not registered`);
  return known;
}

/** The change of one property of a drawing; the number of the change says which. */
export abstract class CChangesDrawingsProperty<Value> extends CChangesBaseProperty<object, Value> {
  declare Type: number;

  constructor(Class: object, Type: number, Old?: Maybe<Value>, New?: Maybe<Value>, Color = false) {
    super(Class, Old, New, Color);
    this.Type = Type;
  }

  protected private_SetValue(value: Maybe<Value>): void {
    property(this.Type).setValue(this.Class, value);
  }

  protected override like(Old: Maybe<Value>, New: Maybe<Value>): this {
    type Like = new (Class: object, Type: number, Old: Maybe<Value>, New: Maybe<Value>, Color: boolean) => this;
    return new (this.constructor as Like)(this.Class, this.Type, Old, New, this.Color);
  }
}

export class CChangesDrawingsBool extends CChangesDrawingsProperty<boolean> {
  protected get kind(): FieldKind<boolean> {
    return bool;
  }
}

export class CChangesDrawingsLong extends CChangesDrawingsProperty<number> {
  protected get kind(): FieldKind<number> {
    return long;
  }
}

export class CChangesDrawingsDouble extends CChangesDrawingsProperty<number> {
  protected get kind(): FieldKind<number> {
    return double;
  }
}

export class CChangesDrawingsString extends CChangesDrawingsProperty<string> {
  protected get kind(): FieldKind<string> {
    return text;
  }
}

const byId = objectById<ObjectWithId>();

/** An object with an id, which travels by that id. */
export class CChangesDrawingsObject extends CChangesDrawingsProperty<ObjectWithId | null> {
  protected get kind(): FieldKind<ObjectWithId | null> {
    return byId;
  }
}

/** A record without an id, which travels by value. */
export class CChangesDrawingsObjectNoId extends CChangesDrawingsProperty<NestedRecord> {
  protected get kind(): FieldKind<NestedRecord> {
    const { Value } = property(this.Type);
    if (!Value) throw new Error(`the drawing property ${this.Type.toString(16)} has no class of values`);
    return nested(Value);
  }
}

type PropertyClass<Value> = new (Class: object, Type: number) => CChangesDrawingsProperty<Value>;

/** Says what a number sets. A record that travels by value also needs its class, named by a function. */
export function drawingProperty<Owner extends object, Value>(
  type: number,
  Class: PropertyClass<Value>,
  setValue: (owner: Owner, value: Maybe<Value>) => void,
  Value?: () => new () => Value & NestedRecord,
): void {
  registerChangeMaker(type, (owner) => new Class(owner, type));
  properties.set(type, { setValue: setValue as Property['setValue'], Value });
}

const slideLockNames = [
  'deleteLock',
  'backgroundLock',
  'timingLock',
  'transitionLock',
  'layoutLock',
  'showLock',
] as const;

/** The locks of a slide that co-authors take one by one. */
export type SlideLocks = Record<(typeof slideLockNames)[number], ObjectWithId | null>;

const slideLocks: FieldKind<SlideLocks> = {
  copy: (locks) => ({ ...locks }),
  isEqual: (first, second) => slideLockNames.every((name) => first[name] === second[name]),
  write(writer, locks) {
    for (const name of slideLockNames) byId.write(writer, locks[name]);
  },
  read: (reader, owner) =>
    Object.fromEntries(slideLockNames.map((name) => [name, byId.read(reader, owner)])) as SlideLocks,
};

export const CChangesDrawingSlideLocks = propertyChange(
  historyitem_SlideSetLocks,
  slideLocks,
  (slide: SlideLocks, locks) => {
    for (const name of slideLockNames) slide[name] = locks?.[name] ?? null;
  },
  { noLayout: true },
);
