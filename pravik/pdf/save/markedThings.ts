/**
 * Something that goes as a whole, and leaves no black: a remark, a link or a drawing, which lie over what the page says. Its
 * mark tells by its name which one it is, and what was found in it.
 */
export interface MarkedThing {
  readonly kind: 'note' | 'remark' | 'drawing';
  readonly key: string;
  readonly words: string;
}

export const nameOfThing = ({ kind, key, words }: MarkedThing): string => `${kind} ${key} ${words}`;

/** Null for what is black itself. */
export function thingOfName(name: string): MarkedThing | null {
  const [, kind, key = '', words = ''] = /^(note|remark|drawing) (\S+) ([\s\S]*)$/.exec(name) ?? [];
  return kind ? { kind: kind as MarkedThing['kind'], key, words } : null;
}
