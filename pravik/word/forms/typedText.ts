/** Letters, or their codes. */
export type TypedText = string | number | readonly number[];

export const lettersOf = (value: TypedText): string =>
  typeof value === 'string' ? value : String.fromCodePoint(...[value].flat());
