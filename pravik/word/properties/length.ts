import { double } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';

const tolerance = 0.001;

/** A length. Those that come from twips or points by different ways are equal all the same. */
export const length: FieldKind<number> = {
  ...double,
  isEqual: (first, second) => Math.abs(first - second) < tolerance,
};
