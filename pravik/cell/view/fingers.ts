/** Whether people work with their fingers, and have their keyboard on the screen. */
export const isFinger = (): boolean => matchMedia('(pointer: coarse)').matches;
/** Telephones enlarge the page for a field with smaller letters. */
export const smallestForFingers = 16;
