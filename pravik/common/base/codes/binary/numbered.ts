/**
 * Numbers names by their place, from 0 on. What the numbers stand for travels in files: new names go to the end of a
 * list, and no place is ever given to another name.
 */
export const numbered = <const Name extends string>(...names: readonly Name[]): Readonly<Record<Name, number>> =>
  Object.fromEntries(names.map((name, number) => [name, number])) as Record<Name, number>;

const fieldsOfPart = 0x100;

/**
 * Numbers the changes of parts that have up to 255 fields each, from a first number on: new names go to the end of a
 * part.
 */
export const changesOfParts =
  (first: number) =>
  <const Name extends string>(part: number, ...names: readonly Name[]): Readonly<Record<Name, number>> =>
    Object.fromEntries(names.map((name, place) => [name, first + part * fieldsOfPart + place + 1])) as Record<
      Name,
      number
    >;
