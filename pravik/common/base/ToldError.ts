/** A failure whose text is a plain sentence for people. */
export class ToldError extends Error {}
