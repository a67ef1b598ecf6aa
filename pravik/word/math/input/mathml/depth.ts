/** Elements in elements: what lies deeper is read as its text alone. */
export const deepestElement = 150;
