/** Gives `diff` the fields of a record that are not identical to another's. */
export function fieldsThatDiffer<T extends object>(record: T, other: T, diff: T): T {
  for (const name of Object.keys(record) as (keyof T)[]) {
    if (record[name] !== other[name]) diff[name] = record[name];
  }
  return diff;
}
