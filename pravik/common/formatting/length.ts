import { double } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';

/** Files round lengths to whole twips: what differs by half of one is the same, in millimetres. */
export const sameLength = 0.009;

/** A length. Those that come from twips or points by different ways are equal all the same. */
export const length: FieldKind<number> = {
  ...double,
  isEqual: (first, second) => Math.abs(first - second) < sameLength,
};
