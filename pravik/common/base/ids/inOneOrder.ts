interface Numbered {
  readonly Id: string;
}

const madeTogether = /^(.+)_(\d+)$/;

/**
 * Objects in an order that is the same for all who have the document open: those of the file as they came, then what each
 * person has made since.
 */
export function inOneOrder<T extends Numbered>(objects: readonly T[]): T[] {
  const made = objects.flatMap((object) => {
    const [, person, count] = madeTogether.exec(object.Id) ?? [];
    return person === undefined ? [] : [{ object, person, count: Number(count) }];
  });
  made.sort((one, other) =>
    one.person === other.person ? one.count - other.count : one.person < other.person ? -1 : 1,
  );
  const known = new Set<T>(made.map(({ object }) => object));
  return [...objects.filter((object) => !known.has(object)), ...made.map(({ object }) => object)];
}
