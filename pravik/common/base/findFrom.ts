/** What the first item has that has something, from one of them on or back from there; without a start from the first or last. */
export function findFrom<Item, Found>(
  items: readonly Item[],
  start: number | null | undefined,
  isBackward: boolean,
  find: (item: Item) => Found | null,
): Found | null {
  const last = items.length - 1;
  const first = isBackward ? Math.min(start ?? last, last) : Math.max(start ?? 0, 0);
  for (let index = first; index >= 0 && index <= last; index += isBackward ? -1 : 1) {
    const found = find(items[index]!);
    if (found !== null) return found;
  }
  return null;
}
