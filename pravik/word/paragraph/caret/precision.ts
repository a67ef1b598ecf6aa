/** Lengths that differ by less are the same, in millimetres. */
export const EPSILON = 0.001;
