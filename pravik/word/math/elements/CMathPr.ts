import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { bool, long } from '../../../common/base/records/kinds.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';

/** Properties as readers, converters and the interface give them. */
export type PlainProperties = Readonly<Record<string, unknown>>;

/** The formatting of an element's own signs, as its properties carry it. */
export class CMathCtrlPr {
  rPr = new CTextPr();

  SetRPr(textPr?: unknown): void {
    if (textPr instanceof CTextPr) this.rPr = textPr;
  }

  GetRPr(): CTextPr {
    return this.rPr;
  }

  Write_ToBinary(writer: CMemory): void {
    this.rPr.Write_ToBinary(writer);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    this.rPr = new CTextPr();
    this.rPr.Read_FromBinary(reader);
  }
}

/** A property of an element: how it travels, and what it makes of a value that somebody gives. */
export interface MathField<T> {
  readonly kind: FieldKind<T>;
  readonly initial: T;
  /** Undefined leaves the property as it is. */
  take(value: unknown): T | undefined;
  /** Written only when it is set. */
  readonly isOptional?: boolean;
}

const isGiven = (value: unknown): boolean => value !== undefined && value !== null;
const isOn = (value: unknown): boolean => value === true || value === 1;

/** A number that may be missing. */
export const optional = (): MathField<number | undefined> => ({
  kind: long as FieldKind<number | undefined>,
  initial: undefined,
  take: (value) => (isGiven(value) ? (value as number) : undefined),
  isOptional: true,
});

/** A number, one of the given ones where there are any. */
export const numberOf = (initial: number, allowed?: readonly number[]): MathField<number> => ({
  kind: long,
  initial,
  take: (value) => (isGiven(value) && (!allowed || allowed.includes(value as number)) ? (value as number) : undefined),
});

/** A flag that only a word for it sets. */
export const flag = (initial = false): MathField<boolean> => ({ kind: bool, initial, take: isOn });

/** A flag that keeps its value unless another is given. */
export const keptFlag = (initial = false): MathField<boolean> => ({
  kind: bool,
  initial,
  take: (value) => (isGiven(value) ? isOn(value) : undefined),
});

type Table = Readonly<Record<string, MathField<never>>>;
type Values<T> = { -readonly [Name in keyof T]: T[Name] extends MathField<infer Value> ? Value : never };

/** The properties of an element's kind. */
export abstract class CMathPr {
  declare protected readonly table: Table;
  ctrPr = new CMathCtrlPr();

  private get values(): Record<string, unknown> {
    return this as unknown as Record<string, unknown>;
  }

  Set_FromObject(source: PlainProperties): void {
    for (const [name, field] of Object.entries(this.table)) {
      const value = field.take(source[name]);
      if (value !== undefined) this.values[name] = value;
    }
    this.ctrPr.SetRPr(source['ctrPrp']);
  }

  Copy(): this {
    const copy = new (this.constructor as new () => this)();
    for (const name of Object.keys(this.table)) copy.values[name] = this.values[name];
    copy.ctrPr = this.ctrPr;
    return copy;
  }

  /** What is set, by name, for whoever makes another element or writes this one into a file. */
  toObject(): Record<string, unknown> {
    return Object.fromEntries(Object.keys(this.table).map((name) => [name, this.values[name]]));
  }

  /** First the optional properties behind a word that says which there are, then the others. */
  Write_ToBinary(writer: CMemory): void {
    const fields = Object.entries(this.table);
    const optionals = fields.filter(([, { isOptional }]) => isOptional);
    if (optionals.length) {
      const isSet = ([name]: [string, unknown]): boolean => isGiven(this.values[name]);
      writer.WriteLong(optionals.reduce((flags, field, bit) => flags | (isSet(field) ? 1 << bit : 0), 0));
      for (const field of optionals) if (isSet(field)) field[1].kind.write(writer, this.values[field[0]] as never);
    }
    for (const [name, { kind, isOptional }] of fields) if (!isOptional) kind.write(writer, this.values[name] as never);
    writer.WriteBool(true);
    this.ctrPr.Write_ToBinary(writer);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    const fields = Object.entries(this.table);
    const optionals = fields.filter(([, { isOptional }]) => isOptional);
    if (optionals.length) {
      const flags = reader.GetLong();
      optionals.forEach(([name, { kind }], bit) => {
        this.values[name] = flags & (1 << bit) ? kind.read(reader, this) : undefined;
      });
    }
    for (const [name, { kind, isOptional }] of fields) if (!isOptional) this.values[name] = kind.read(reader, this);
    if (reader.GetBool()) this.ctrPr.Read_FromBinary(reader);
  }
}

/** Declares the properties of a kind of elements once, in the order in which they travel. */
export function mathProperties<T extends Readonly<Record<string, unknown>>>(table: T): new () => CMathPr & Values<T> {
  class Properties extends CMathPr {
    constructor() {
      super();
      for (const [name, field] of Object.entries(table))
        Object.assign(this, { [name]: (field as MathField<unknown>).initial });
    }
  }
  Object.defineProperty(Properties.prototype, 'table', { value: table });
  return Properties as unknown as new () => CMathPr & Values<T>;
}
