/** A table to be read with words from files: it has no entries but its own, whatever a file says. */
export const named = <T>(entries: Readonly<Record<string, T>>): Readonly<Record<string, T>> =>
  Object.assign(Object.create(null), entries);
