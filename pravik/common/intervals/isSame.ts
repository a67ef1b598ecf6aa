/** Answers whether two values are the same, or nothing where it has no opinion. */
export type Comparison = (a: unknown, b: unknown, key?: string) => unknown;

/** Shallow equality of two records. */
export function isSame(a: unknown, b: unknown, comparison?: Comparison, context?: unknown): boolean {
  const decided = comparison?.call(context, a, b);
  if (decided !== undefined) return Boolean(decided);
  if (Object.is(a, b)) return true;
  if (!isRecord(a) || !isRecord(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => {
      if (!Object.hasOwn(b, key)) return false;
      const same = comparison?.call(context, a[key], b[key], key);
      return same === undefined ? Object.is(a[key], b[key]) : Boolean(same);
    })
  );
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
