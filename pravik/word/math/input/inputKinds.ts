/** The kinds of equation text. */
export const unicodeInput = 0;
export const latexInput = 1;

/** The kind that this person types and reads. */
export let mathInputType = unicodeInput;
export function setMathInputType(type: number): void {
  mathInputType = type === latexInput ? latexInput : unicodeInput;
}
