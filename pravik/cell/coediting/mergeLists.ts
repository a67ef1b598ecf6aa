import type { DefinedName } from '../sheet/cells/formulaServices.ts';

/**
 * What somebody has made of a list, done to the same list after others have changed it, too. The key says which entries are
 * the same.
 */
export function mergeLists<T>(
  from: readonly T[],
  to: readonly T[],
  now: readonly T[],
  keyOf: (one: T) => string,
): readonly T[] {
  const before = new Set(from.map(keyOf));
  const after = new Set(to.map(keyOf));
  const merged = now.filter((one) => after.has(keyOf(one)) || !before.has(keyOf(one)));
  const known = new Set(merged.map(keyOf));
  for (const [place, one] of to.entries()) {
    const key = keyOf(one);
    if (before.has(key) || known.has(key)) continue;
    // It comes behind the one that it stood behind.
    const last = place > 0 ? keyOf(to[place - 1]!) : null;
    const at = last === null ? 0 : merged.findIndex((other) => keyOf(other) === last) + 1;
    merged.splice(last !== null && at === 0 ? merged.length : at, 0, one);
    known.add(key);
  }
  return merged;
}

/** The same for records that change: of one that both have changed, the last change stays. */
export function mergeRecords<T>(
  from: readonly T[],
  to: readonly T[],
  now: readonly T[],
  nameOf: (one: T) => string,
  isSame: (first: T, second: T) => boolean,
): readonly T[] {
  const old = new Map(from.map((one) => [nameOf(one), one]));
  const next = new Map(to.map((one) => [nameOf(one), one]));
  const changed = now.map((one) => {
    const [before, after] = [old.get(nameOf(one)), next.get(nameOf(one))];
    return after !== undefined && (before === undefined || !isSame(before, after)) ? after : one;
  });
  return mergeLists(from, to, changed, nameOf);
}

export const mergeNames = (
  from: readonly DefinedName[],
  to: readonly DefinedName[],
  now: readonly DefinedName[],
): readonly DefinedName[] =>
  mergeRecords(
    from,
    to,
    now,
    ({ Name, LocalSheetId }) => `${LocalSheetId} ${Name.toLowerCase()}`,
    (first, second) => first.Ref === second.Ref && first.Name === second.Name && first.Comment === second.Comment,
  );
