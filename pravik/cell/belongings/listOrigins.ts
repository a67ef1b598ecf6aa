/** Another list of the same drawing, which was there before. */
interface Origin {
  readonly list: Uint8Array;
  /** Formulas and the place have followed a change of cells since; all else is the same. */
  readonly isFollowing: boolean;
}

const origins = new WeakMap<Uint8Array, Origin>();

export const originOf = (list: Uint8Array): Origin | undefined => origins.get(list);

/** The list and those from which it came, the last one first. */
export function withOrigins(list: Uint8Array): Uint8Array[] {
  const all = [list];
  for (let origin = originOf(list); origin; origin = originOf(origin.list)) all.push(origin.list);
  return all;
}

/** Says how a list of a drawing came to be. An undo leads back to one that was there before. */
export function noteOrigin(list: Uint8Array, from: Uint8Array, isFollowing: boolean): void {
  if (!origins.has(list) && !withOrigins(from).includes(list)) origins.set(list, { list: from, isFollowing });
}
