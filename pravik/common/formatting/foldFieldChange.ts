import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import type { CChangesBaseProperty } from '../history/changes/CChangesBaseProperty.ts';

/**
 * Folds a later change into the change of a whole record: the change of one field goes into its new value, as `fields`
 * tells by the change's number. False when the later change replaces that record, or by `whole` all that it is part of.
 */
export function foldFieldChange<Value extends object>(
  change: CChangesBaseProperty<object, Value>,
  later: CChangesBase,
  whole: number,
  fields: Readonly<Record<number, keyof Value>>,
  create: () => Value,
): boolean {
  if ((later.Class as object) !== change.Class) return true;
  if (later.Type === change.Type || later.Type === whole) return false;
  change.New ??= create();
  const field = fields[later.Type];
  if (field) change.New[field] = (later as unknown as CChangesBaseProperty<object, Value[keyof Value]>).New!;
  return true;
}
