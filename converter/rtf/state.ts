/** Formatting by the names of control words; what a file does not say has no entry. */
export type Formatting = Readonly<Record<string, number>>;

/** What nothing was said of. */
export const nothing: Formatting = {};

/** Gives the same object for the same words, so that what follows from them is worked out once. */
export class KnownFormattings {
  private readonly next = new Map<Formatting, Map<string, Formatting>>();

  with(before: Formatting, name: string, value: number): Formatting {
    if (before[name] === value) return before;
    return this.change(before, name + value, () => ({ ...before, [name]: value }));
  }

  change(before: Formatting, key: string, make: () => Formatting): Formatting {
    let known = this.next.get(before);
    if (!known) this.next.set(before, (known = new Map()));
    let after = known.get(key);
    if (!after) known.set(key, (after = make()));
    return after;
  }
}

/** What a group inherits from the one around it, and loses at its end. */
export interface State {
  /** What the letters of the group are for. */
  destination: string;
  text: Formatting;
  paragraph: Formatting;
  tabs: readonly { place: number; kind: string; leader: string }[];
  borders: Readonly<Record<string, Formatting>>;
  /** How many letters stand for a Unicode one in older programs. */
  skipped: number;
}

/** A paragraph of which the file has said nothing yet. */
export const plainParagraph: Pick<State, 'paragraph' | 'tabs' | 'borders'> = {
  paragraph: nothing,
  tabs: [],
  borders: {},
};

export const startState = (): State => ({ destination: 'body', text: nothing, ...plainParagraph, skipped: 1 });

/** Fonts of signs have them where others have no letters of their own: code pages would put letters from elsewhere there. */
export const signsOf = (codes: Uint8Array): string =>
  Array.from(codes, (code) => String.fromCharCode(code >= 0x80 && code < 0xa0 ? 0xf000 + code : code)).join('');
