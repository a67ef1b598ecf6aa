/*
 * Reduces a formatting record to what it adds to the inherited one, by resetting equal fields in a
 * copy. Nested objects are compared by content but kept or reset whole.
 */
import { isEqualFieldByField } from '../../common/formatting/isEqualFieldByField.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';

/** What of a record differs from what it would inherit. */
export function withoutInherited<T extends CParaPr | CTextPr>(record: T, inherited: T): T {
  const own = record.Copy() as T;
  // Supplies the value that each field has when nothing is set.
  const fresh = new (record.constructor as new () => T)();
  for (const name of Object.keys(own) as (keyof T)[]) {
    const value = own[name];
    const isInherited =
      value === inherited[name] ||
      (typeof value === 'object' && typeof inherited[name] === 'object' && isEqualFieldByField(value, inherited[name]));
    if (isInherited) own[name] = fresh[name];
  }
  return own;
}
