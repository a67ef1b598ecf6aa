import { hasSameContent } from '../../base/hasSameContent.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { CChangesBase } from './CChangesBase.ts';

/**
 * The change of a value with which several people may go on at once: where others have changed it since, it is merged with
 * what they have made of it. Everybody comes to the same, for all make the changes in one order.
 */
export abstract class CChangesMerged<Owner extends object, Value> extends CChangesBase<Owner> {
  /** How the value travels. */
  protected abstract readonly kind: Pick<FieldKind<Value>, 'read' | 'write'>;
  protected abstract getValue(): Value;
  protected abstract setValue(value: Value): void;
  /** Makes of a value what this change has made of the old one. */
  protected abstract merge(value: Value, old: Value, now: Value): Value;

  private Old: Value;
  private New: Value;

  constructor(
    Class: Owner,
    Old?: Value,
    New?: Value,
    /** The whole values, where the others are only what has changed of them: the owner has the last one until it changes again. */
    private made: readonly [before: Value, after: Value] | null = null,
  ) {
    super(Class);
    this.Old = Old as Value;
    this.New = New as Value;
  }

  Undo(): void {
    const { Old, New, made } = this;
    const value = this.getValue();
    this.setValue(made?.[1] === value ? made[0] : this.merge(value, New, Old));
  }
  Redo(): void {
    const before = this.getValue();
    this.setValue(this.merge(before, this.Old, this.New));
    this.made = [before, this.getValue()];
  }

  override isDone(): boolean {
    const value = this.getValue();
    return hasSameContent(this.merge(value, this.Old, this.New), value);
  }

  private like(Old: Value, New: Value): this {
    return new (this.constructor as new (Class: Owner, Old: Value, New: Value) => this)(this.Class, Old, New);
  }
  CreateReverseChange(): this {
    return this.like(this.New, this.Old);
  }
  Copy(): this {
    return this.like(this.Old, this.New);
  }

  WriteToBinary(writer: CMemory): void {
    // Changes of properties say here which value is missing.
    writer.WriteLong(0);
    this.kind.write(writer, this.New);
    this.kind.write(writer, this.Old);
  }
  ReadFromBinary(reader: FT_Stream2): void {
    reader.GetLong();
    this.New = this.kind.read(reader, this);
    this.Old = this.kind.read(reader, this);
  }

  override IsNeedRecalculate(): boolean {
    return false;
  }
}
