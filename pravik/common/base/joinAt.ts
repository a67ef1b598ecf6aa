/** A list up to a place, and another one from there on. What they hold keeps its place, also where the first one is shorter. */
export function joinAt<Item>(place: number, first: readonly Item[], rest: readonly Item[]): Item[] {
  const joined = first.slice(0, place);
  if (rest.length > place) joined.length = place;
  return joined.concat(rest.slice(place));
}
