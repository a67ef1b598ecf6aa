import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { CChangesBase, registerChange } from './CChangesBase.ts';

const newUnset = 1;
const newEmpty = 2;
const oldUnset = 4;
const oldEmpty = 8;

export type Maybe<T> = T | null | undefined;

/** The change of one property from its old to its new value. */
export abstract class CChangesBaseProperty<Owner extends object, Value> extends CChangesBase<Owner> {
  Old: Maybe<Value>;
  New: Maybe<Value>;
  /** Whether the changed text is marked in the co-author's colour. */
  Color: boolean;

  constructor(Class: Owner, Old?: Maybe<Value>, New?: Maybe<Value>, Color = false) {
    super(Class);
    this.Old = Old;
    this.New = New;
    this.Color = Color;
  }

  /** Tells the property from others of the same object. */
  get Property(): number {
    return this.Type;
  }

  /** How a value travels. */
  protected abstract readonly kind: FieldKind<Value>;

  /** Gives the object the value. */
  protected abstract private_SetValue(value: Maybe<Value>): void;
  /** The value that the object has, as far as the change can tell. */
  get valueNow(): Maybe<Value> {
    return this.Old;
  }

  Undo(): void {
    this.private_SetValue(this.Old);
  }

  Redo(): void {
    this.private_SetValue(this.New);
  }

  WriteToBinary(writer: CMemory): void {
    const flags =
      (this.New === undefined ? newUnset : this.New === null ? newEmpty : 0) |
      (this.Old === undefined ? oldUnset : this.Old === null ? oldEmpty : 0);
    writer.WriteLong(flags);
    if (this.New !== undefined && this.New !== null) this.kind.write(writer, this.New);
    if (this.Old !== undefined && this.Old !== null) this.kind.write(writer, this.Old);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    const read = (unset: number, empty: number): Maybe<Value> =>
      flags & unset ? undefined : flags & empty ? null : this.kind.read(reader, this);
    this.New = read(newUnset, newEmpty);
    this.Old = read(oldUnset, oldEmpty);
  }

  /** Whether the property had this value before. */
  isFrom(value: Maybe<Value>): boolean {
    return this.areEqual(this.Old, value);
  }
  /** Whether the property has this value from now on. */
  isTo(value: Maybe<Value>): boolean {
    return this.areEqual(this.New, value);
  }
  private areEqual(one: Maybe<Value>, other: Maybe<Value>): boolean {
    const areSet = one !== undefined && one !== null && other !== undefined && other !== null;
    return areSet ? this.kind.isEqual(one, other) : one === other;
  }

  /** The value that has both changes where others have changed the property, too; undefined where both can't stand. */
  joinWith(_from: Maybe<Value>, _to: Maybe<Value>): Maybe<Value> {
    return undefined;
  }

  /** What it is where others have given the property this value meanwhile; null where nothing is left of it. */
  onTopOf(value: Maybe<Value>): CChangesBaseProperty<Owner, Value> | null {
    const both = this.joinWith(this.Old, value);
    if (both !== undefined) return this.like(value, both);
    // Who takes it back later comes to their value.
    this.Old = value;
    return this;
  }

  /** A record of the same change with other values. */
  protected like(Old: Maybe<Value>, New: Maybe<Value>): this {
    type Like = new (Class: Owner, Old: Maybe<Value>, New: Maybe<Value>, Color: boolean) => this;
    return new (this.constructor as Like)(this.Class, Old, New, this.Color);
  }

  CreateReverseChange(): CChangesBase<Owner> {
    return this.like(this.New, this.Old);
  }

  Copy(): this {
    return this.like(this.Old, this.New);
  }

  override Merge(later: CChangesBase): boolean {
    return (later.Class as object) !== this.Class || later.Type !== this.Type;
  }
}

/** What a property change may say about itself. */
export interface PropertyChangeOptions<Owner, Value> {
  /** The change needs no new layout. */
  noLayout?: boolean;
  getValue?(owner: Owner): Maybe<Value>;
  /** What `joinWith` answers of a change with these two values. */
  join?(
    own: readonly [from: Maybe<Value>, to: Maybe<Value>],
    others: readonly [from: Maybe<Value>, to: Maybe<Value>],
  ): Maybe<Value>;
}

/** A property change that `propertyChange` declared. A class that does more than the common protocol can extend it. */
export class CChangesDeclaredProperty<Owner extends object, Value> extends CChangesBaseProperty<Owner, Value> {
  // Both stand on the prototype.
  declare protected readonly kind: FieldKind<Value>;
  declare protected readonly setValue: (owner: Owner, value: Maybe<Value>) => void;
  declare protected readonly getValue: ((owner: Owner) => Maybe<Value>) | undefined;

  protected private_SetValue(value: Maybe<Value>): void {
    this.setValue(this.Class, value);
  }
  override get valueNow(): Maybe<Value> {
    return this.getValue ? this.getValue(this.Class) : this.Old;
  }
}

export type PropertyChangeClass<Owner extends object, Value> = new (
  Class: Owner,
  Old?: Maybe<Value>,
  New?: Maybe<Value>,
  Color?: boolean,
) => CChangesDeclaredProperty<Owner, Value>;

/**
 * Declares the change of a property in one line:
 * `export const CChangesStyleName = propertyChange(historyitem_Style_Name, text, (style: CStyle, name) => { … });`
 */
export function propertyChange<Owner extends object, Value>(
  type: number,
  kind: FieldKind<Value>,
  setValue: (owner: Owner, value: Maybe<Value>) => void,
  options: PropertyChangeOptions<Owner, Value> = {},
): PropertyChangeClass<Owner, Value> {
  class PropertyChange extends CChangesDeclaredProperty<Owner, Value> {
    override IsNeedRecalculate(): boolean {
      return !options.noLayout;
    }
    override joinWith(from: Maybe<Value>, to: Maybe<Value>): Maybe<Value> {
      return options.join?.([this.Old, this.New], [from, to]);
    }
  }
  Object.defineProperties(PropertyChange.prototype, {
    kind: { value: kind },
    setValue: { value: setValue },
    getValue: { value: options.getValue },
  });
  registerChange(type, PropertyChange);
  return PropertyChange;
}
