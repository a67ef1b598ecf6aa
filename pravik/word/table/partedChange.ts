import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesBaseProperty, type Maybe } from '../../common/history/changes/CChangesBaseProperty.ts';

/** How a value travels that has a body of its own, without the word of flags that others begin with. */
export interface Body<Value> {
  write(writer: CMemory, value: Value): void;
  read(reader: FT_Stream2): Value;
}

/** Those that arrive from others are never the same objects. */
function kindOf<Value>(body: Body<Value>): FieldKind<Value> {
  const bytesOf = (value: Value): Uint8Array => {
    const writer = new CMemory();
    body.write(writer, value);
    return writer.GetData().subarray(0, writer.pos);
  };
  return { ...body, copy: (value) => value, isEqual: (one, other) => isSameBytes(bytesOf(one), bytesOf(other)) };
}

type ChangeOf<Owner extends object, Value> = new (
  Class: Owner,
  Old?: Maybe<Value>,
  New?: Maybe<Value>,
) => CChangesBaseProperty<Owner, Value>;

/** Declares a property change that writes the new value, then the old one. */
export function bodyChange<Owner extends object, Value>(
  type: number,
  body: Body<Value>,
  setValue: (owner: Owner, value: Value) => void,
): ChangeOf<Owner, Value> {
  const kind = kindOf(body);
  class BodyChange extends CChangesBaseProperty<Owner, Value> {
    protected readonly kind = kind;

    protected private_SetValue(value: Maybe<Value>): void {
      setValue(this.Class, value as Value);
    }
    override WriteToBinary(writer: CMemory): void {
      body.write(writer, this.New as Value);
      body.write(writer, this.Old as Value);
    }
    override ReadFromBinary(reader: FT_Stream2): void {
      this.New = body.read(reader);
      this.Old = body.read(reader);
    }
  }
  registerChange(type, BodyChange);
  return BodyChange;
}

/** The kinds of the parts of a value, each of which may be missing. */
type Parts<Value> = { readonly [Name in keyof Value]-?: FieldKind<NonNullable<Value[Name]>> };

/** Declares the change of a value in parts: a bit for each part that is missing, the new ones first, then the rest. */
export function partedChange<Owner extends object, Value extends object>(
  type: number,
  parts: Parts<Value>,
  setValue: (owner: Owner, value: Value) => void,
): ChangeOf<Owner, Value> {
  const names = Object.keys(parts) as (keyof Value)[];
  const missing = (value: Value, shift: number): number =>
    names.reduce((flags, name, bit) => flags | ((value[name] ?? undefined) === undefined ? 1 << (bit + shift) : 0), 0);
  const write = (writer: CMemory, value: Value): void => {
    for (const name of names) {
      const part = value[name];
      if (part !== undefined && part !== null) parts[name].write(writer, part);
    }
  };
  const read = (reader: FT_Stream2, flags: number): Value =>
    Object.fromEntries(
      names.map((name, bit) => [name, flags & (1 << bit) ? undefined : parts[name].read(reader, {})]),
    ) as Value;

  const kind = kindOf<Value>({
    write(writer, value) {
      writer.WriteLong(missing(value, 0));
      write(writer, value);
    },
    read: (reader) => read(reader, reader.GetLong()),
  });

  class PartedChange extends CChangesBaseProperty<Owner, Value> {
    protected readonly kind = kind;

    protected private_SetValue(value: Maybe<Value>): void {
      setValue(this.Class, value ?? ({} as Value));
    }
    override WriteToBinary(writer: CMemory): void {
      const { New, Old } = this as { New: Value; Old: Value };
      writer.WriteLong(missing(New, 0) | missing(Old, names.length));
      write(writer, New);
      write(writer, Old);
    }
    override ReadFromBinary(reader: FT_Stream2): void {
      const flags = reader.GetLong();
      this.New = read(reader, flags);
      this.Old = read(reader, flags >> names.length);
    }
  }
  registerChange(type, PartedChange);
  return PartedChange;
}
