/** A name without its prefix: programs choose their own, and some put one where others have none. */
export const localName = (name: string): string => name.slice(name.indexOf(':') + 1);
