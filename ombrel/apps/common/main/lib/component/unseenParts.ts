// Controls in a part of the page that nobody has seen yet are built when it is shown, or once the editor has time.

/** What is to be built in each of these parts. */
const unseen = new WeakMap<Element, (() => void)[]>();

export const markUnseen = (part: Element): void => void unseen.set(part, []);

/** Builds what stands in such a part now that it is to be seen. */
export function buildUnseen(part: Element): void {
  const builds = unseen.get(part);
  unseen.delete(part);
  for (const build of builds ?? []) build();
}

/** Builds at once, unless the place is in a part that nobody has seen. */
export function buildWhenSeen(place: Element, build: () => void): void {
  for (let part: Element | null = place; part; part = part.parentElement) {
    const builds = unseen.get(part);
    if (!builds) continue;
    builds.push(build);
    return;
  }
  build();
}
