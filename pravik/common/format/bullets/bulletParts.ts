import { long, nested, text } from '../../base/records/kinds.ts';
import { type FieldKind, setFieldsFromObject } from '../../base/records/record.ts';
import { FormatRecord, formatRecord } from '../base/formatRecord.ts';
import { uniColor } from '../colors/CUniColor.ts';
import { uniFill } from '../fills/CUniFill.ts';

// The parts of a bullet's definition. Each has a kind, a `BULLET_TYPE_` number, and what the kind needs.

class BulletPart extends FormatRecord {
  /** Takes the values of a plain object of the same shape. */
  Set_FromObject(plain: object): void {
    setFieldsFromObject(this.code, this, plain);
  }
}

export class CBulletColor extends formatRecord({ type: long, UniColor: uniColor }, BulletPart) {
  constructor(type?: number) {
    super();
    this.type = type;
  }
}

/** The size: thousandths of a percent of the text's, or hundredths of a point. */
export class CBulletSize extends formatRecord({ type: long, val: long }, BulletPart) {}

export class CBulletTypeface extends formatRecord({ type: long, typeface: text }, BulletPart) {}

/** The picture of a bullet: a fill that holds it. */
export class CBuBlip extends formatRecord({ blip: uniFill }) {}

/** A part that another is laid over keeps what the other does not say. */
export const bulletPart = <T extends FormatRecord>(Class: () => new () => T): FieldKind<T> => ({
  ...nested<T>(Class),
  overlay(own, other) {
    own.merge(other);
    return own;
  },
});
