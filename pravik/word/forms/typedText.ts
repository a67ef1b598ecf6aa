/** Letters, or their codes. */
export type TypedText = string | number | readonly number[];

export const lettersOf = (value: TypedText): string =>
  typeof value === 'string' ? value : String.fromCodePoint(...[value].flat());

export const codesOf = (text: string): number[] => Array.from(text, (letter) => letter.codePointAt(0)!);

/** What stands in a form that takes only so many signs. */
export interface LimitedText {
  readonly text: string;
  readonly most: number;
  /** Whether the form could say that instead. */
  isTaken(text: string): boolean;
}
