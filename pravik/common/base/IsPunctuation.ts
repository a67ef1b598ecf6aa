const punctuation = /^[\p{P}\p{S}]$/u;

/** Whether a character is a punctuation mark or another sign that parts words. Half of a surrogate pair is none. */
export const IsPunctuation = (code: number): boolean => punctuation.test(String.fromCodePoint(code));
