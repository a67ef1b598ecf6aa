/** The longest length that a field takes, in millimetres. */
export const longestLength = 558.8;

/** How long the sides of drawings can be that stand in no text: posters and the charts of long rows are large. */
export const longestSide = 4300;
