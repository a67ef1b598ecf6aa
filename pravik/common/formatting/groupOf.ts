import { type NestedRecord, nested } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';

interface Group {
  Merge(other: unknown): void;
  Compare(other: unknown): unknown;
}

/** A record inside a record whose fields are inherited one by one, as if they stood in the outer one. */
export function groupOf<T extends NestedRecord & Group>(Class: () => new () => T): FieldKind<T> {
  return {
    ...nested(Class),
    overlay(own, other) {
      own.Merge(other);
      return own;
    },
    common(own, other) {
      own.Compare(other);
      return own;
    },
  };
}
