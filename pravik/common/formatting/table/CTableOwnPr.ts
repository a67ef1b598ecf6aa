import { bool, double, given, long, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { CTableLook } from './CTableLook.ts';

const zero = given(double, () => 0 as number);

/** Where a floating table stands in one direction. */
export class CTablePosition extends wordRecord({
  RelativeFrom: given(long, () => 0 as number),
  Align: given(bool, () => false as boolean),
  Value: zero,
}) {}

/** How far the text around a floating table keeps from it. */
export class CTableDistance extends wordRecord({ L: zero, T: zero, R: zero, B: zero }) {}

/**
 * What a table itself holds, and not its formatting: files say both in one element, so that a tracked change of the
 * formatting keeps it too. A table without a position stands in the text.
 */
export class CTableOwnPr extends wordRecord({
  Style: text,
  Look: nested(() => CTableLook),
  PositionH: nested(() => CTablePosition),
  PositionV: nested(() => CTablePosition),
  Distance: nested(() => CTableDistance),
}) {}

export const tableOwnPr: FieldKind<CTableOwnPr> = nested(() => CTableOwnPr);
