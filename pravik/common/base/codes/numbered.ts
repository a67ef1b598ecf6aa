/**
 * Numbers names by their place, from 0 on. What the numbers stand for travels in files: new names go to the end of a
 * list, and no place is ever given to another name.
 */
export const numbered = <const Name extends string>(...names: readonly Name[]): Readonly<Record<Name, number>> =>
  Object.fromEntries(names.map((name, number) => [name, number])) as Record<Name, number>;
