/*
 * Stores one typed value of a document property and converts between what callers see and what the
 * stream holds. The type number picks the one field that getValue reads and setValue fills, so the
 * type has to be set first. Dates travel as text and are converted on the way in and out. Variants
 * can also hold a further variant, a vector, an array or a versioned stream, and the tables at the
 * end tell the stream code how to read and write all of these.
 */
import { c_oVariantTypes, type VariantType } from '../base/codes/binary/variantTypes.ts';
import { bool, byte, double, list, long, nested, ownKind, text } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';
import { type FormatRecord, formatRecord } from '../format/base/formatRecord.ts';
import { dateOfText, dateText } from './dates.ts';
import { StreamFormatRecord } from './StreamFormatRecord.ts';
import {
  type StreamTable,
  streamBool,
  streamByte,
  streamDouble,
  streamInt,
  streamText,
  streamUInt,
} from './streamTable.ts';

/**
 * Takes everything from long except the reading: a number above 2,147,483,647, such as
 * 4,000,000,000, would come back negative from a signed 32-bit read.
 */
const unsigned: FieldKind<number> = { ...long, read: (reader) => reader.GetULong() };

type ValueField = 'iContent' | 'uContent' | 'dContent' | 'strContent' | 'bContent';

const { vtDate, vtFiletime } = c_oVariantTypes;
/**
 * These two types share strContent with plain strings, so both getValue and setValue must ask this
 * before they touch the field.
 */
const isDate = (type: number | undefined): boolean => type === vtDate || type === vtFiletime;

const typesOfFields: [ValueField, (keyof typeof c_oVariantTypes)[]][] = [
  ['iContent', ['vtI1', 'vtI2', 'vtI4', 'vtI8', 'vtInt']],
  ['uContent', ['vtUi1', 'vtUi2', 'vtUi4', 'vtUi8', 'vtUint']],
  ['dContent', ['vtR4', 'vtR8']],
  ['strContent', ['vtLpstr', 'vtLpwstr', 'vtDate', 'vtFiletime']],
  ['bContent', ['vtBool']],
];
/** In which field the value of a type stands; the other types have none that can be shown. */
const fieldOfType = new Map<number | undefined, ValueField>(
  typesOfFields.flatMap(([field, types]) => types.map((type) => [c_oVariantTypes[type], field] as const)),
);
/**
 * Tells a type that exists but has no showable value, such as vtBstr, from a number that is no
 * type at all.
 */
const knownTypes = new Set<number | undefined>(Object.values(c_oVariantTypes));

export type VariantValue = string | number | boolean | Date;

// Variants hold variants: each class names the others by functions whose result is declared.
type RecordClass = new () => FormatRecord;
/**
 * The class names stand inside function bodies because CVariantVector and the others are declared
 * further down: naming them directly while CVariant is being defined would throw.
 */
const vectorClass = (): RecordClass => CVariantVector;
const arrayClass = (): RecordClass => CVariantArray;
const vStreamClass = (): RecordClass => CVariantVStream;
const variantClass = (): RecordClass => CVariant;

/** The value of a document property, with its type. */
export class CVariant extends formatRecord(
  {
    type: byte,
    strContent: text,
    iContent: long,
    uContent: unsigned,
    dContent: double,
    bContent: bool,
    variant: ownKind<FormatRecord>(),
    vector: nested<FormatRecord>(vectorClass),
    array: nested<FormatRecord>(arrayClass),
    vStream: nested<FormatRecord>(vStreamClass),
  },
  StreamFormatRecord,
) {
  /**
   * With declare these lines only narrow the types. A real field would be initialised after the
   * base constructor has run and could hide what the record set up.
   */
  declare variant: CVariant | undefined;
  declare vector: CVariantVector | undefined;
  declare array: CVariantArray | undefined;
  declare vStream: CVariantVStream | undefined;

  /** Some types have no value that can be shown, or set. */
  static of(type: VariantType, value: VariantValue | null | undefined): CVariant {
    const variant = new CVariant();
    // Must come before setValue, which chooses the field by the type.
    variant.type = type;
    if (value !== null && value !== undefined) variant.setValue(value);
    return variant;
  }

  /** Null for a type whose value cannot be shown, nothing for one that is unknown. */
  getValue(): VariantValue | null | undefined {
    const field = fieldOfType.get(this.type);
    if (!field) return knownTypes.has(this.type) ? null : undefined;
    // A date text that cannot be parsed gives null, the same answer as for a type that cannot be
    // shown.
    return isDate(this.type) ? dateOfText(this.strContent ?? '') : this[field];
  }

  /**
   * A value for a type without a field is dropped silently. The casts check nothing at run time,
   * so the caller has to pass a value that fits the type.
   */
  setValue(value: VariantValue): void {
    switch (fieldOfType.get(this.type)) {
      case 'iContent':
        this.setIContent(value as number);
        break;
      case 'uContent':
        this.setUContent(value as number);
        break;
      case 'dContent':
        this.setDContent(value as number);
        break;
      case 'strContent':
        // Milliseconds are cut off, so 08:30:15.999 is stored as 08:30:15Z. An invalid date stores
        // null instead of throwing.
        this.setStrContent(isDate(this.type) ? (dateText(new Date(value as Date)) ?? null) : (value as string));
        break;
      case 'bContent':
        this.setBContent(value as boolean);
        break;
    }
  }

  protected get streamTable(): StreamTable {
    return variantTable;
  }
}

const variants = list(nested<FormatRecord>(variantClass));

/**
 * The size is a field of its own and does not follow the length of variants; whoever fills the
 * list sets both.
 */
export class CVariantVector extends formatRecord({ baseType: byte, size: long, variants }, StreamFormatRecord) {
  declare variants: CVariant[] | undefined;

  protected get streamTable(): StreamTable {
    return vectorTable;
  }
}

export class CVariantArray extends formatRecord(
  { baseType: byte, lBounds: text, uBounds: text, variants },
  StreamFormatRecord,
) {
  declare variants: CVariant[] | undefined;

  protected get streamTable(): StreamTable {
    return arrayTable;
  }
}

export class CVariantVStream extends formatRecord({ version: text, strContent: text }, StreamFormatRecord) {
  protected get streamTable(): StreamTable {
    return vStreamTable;
  }
}

/**
 * The numbers are codes of the stream, so changing one would make stored documents read into
 * another field. Items and records share one run of numbers, 0 to 8, while the attribute 0 is
 * counted apart.
 */
const variantTable: StreamTable = {
  attributes: { 0: ['type', streamByte] },
  items: {
    0: ['strContent', streamText],
    1: ['iContent', streamInt],
    2: ['uContent', streamUInt],
    3: ['dContent', streamDouble],
    4: ['bContent', streamBool],
  },
  records: {
    5: ['variant', () => CVariant],
    6: ['vector', () => CVariantVector],
    7: ['array', () => CVariantArray],
    8: ['vStream', () => CVariantVStream],
  },
};

/**
 * Vectors and arrays hold their elements under the same list number, so both tables share this
 * entry.
 */
const variantLists: StreamTable['lists'] = { 0: ['variants', () => CVariant] };

const vectorTable: StreamTable = {
  attributes: { 0: ['baseType', streamByte], 1: ['size', streamInt] },
  lists: variantLists,
};

const arrayTable: StreamTable = {
  attributes: { 0: ['baseType', streamByte], 1: ['lBounds', streamText], 2: ['uBounds', streamText] },
  lists: variantLists,
};

const vStreamTable: StreamTable = {
  attributes: { 0: ['version', streamText] },
  items: { 0: ['strContent', streamText] },
};
