/** A value that is made when it is first asked for: what few documents need takes no time from the opening of all. */
export function lazy<T>(make: () => T): () => T {
  let made: { readonly value: T } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}
