export const isRealNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

export const isRealBool = (value: unknown): value is boolean => typeof value === 'boolean';

export const isRealObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** The value, or another where it is unset. */
export const getValOrDefault = <T>(value: T | null | undefined, other: T): T => value ?? other;

/** Whether two numbers are equal within a tolerance. */
export const fApproxEqual = (first: number, second: number, tolerance = 1e-4): boolean =>
  first === second || Math.abs(first - second) < tolerance;

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

/** Whether `second` has everything that `first` has, numbers within a tolerance. What only `second` has plays no part. */
export function IsEqualObjects(first: unknown, second: unknown): boolean {
  if (isObject(first) !== isObject(second)) return false;
  if (!isObject(first) || !isObject(second)) return true;
  return Object.entries(first).every(([name, value]) => {
    const other = second[name];
    if (isObject(value)) return IsEqualObjects(value, other);
    if (isRealNumber(value)) return typeof other === 'number' && fApproxEqual(value, other);
    return Object.is(value, other);
  });
}

/**
 * A check for debugging: stops an attached debugger where two records of one class differ in structure, that is in
 * which fields they have, in the fields' types or in the lengths of lists.
 */
export function compareTypes(first: object, second: object): void {
  const own = first as Record<string, unknown>;
  for (const [name, other] of Object.entries(second)) {
    const value = own[name];
    const isMismatch =
      (value ?? null) === null
        ? (other ?? null) !== null
        : (other ?? null) === null ||
          typeof value !== typeof other ||
          (Array.isArray(value) &&
            (!Array.isArray(other) || value.length !== other.length || value.some((item) => !item)));
    // biome-ignore lint/suspicious/noDebugger: stopping a debugger is what this check is for
    if (isMismatch) debugger;
    else if (name !== 'parent' && name !== 'group' && isObject(value) && 'compareTypes' in value && isObject(other)) {
      compareTypes(value, other);
    }
  }
}
