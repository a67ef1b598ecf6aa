/** Settings hold no more than this in each other: what goes deeper may lead back to itself. */
const deepest = 12;

/** Whether two settings say the same, all that they hold included. Numbers that differ by less than `near` are the same. */
export function hasSameContent(first: unknown, second: unknown, near = 0, depth = 0): boolean {
  if (first === second) return true;
  if (typeof first === 'number' && typeof second === 'number') return Math.abs(first - second) < near;
  if (typeof first !== 'object' || typeof second !== 'object' || !first || !second || depth === deepest) return false;
  const names = Object.keys(first);
  // Pictures, lists by keys and the like show nothing of what they hold.
  const isOpen = names.length > 0 || Array.isArray(first) || Object.getPrototypeOf(first) === Object.prototype;
  return (
    isOpen &&
    names.length === Object.keys(second).length &&
    names.every((name) => hasSameContent(Reflect.get(first, name), Reflect.get(second, name), near, depth + 1))
  );
}
