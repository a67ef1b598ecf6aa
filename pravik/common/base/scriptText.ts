// Superscript and subscript text, as shares of the font size: how large it is, and how far up its baseline lies.

export const vaKSize = 0.65;
export const vaKSuper = 0.35;
export const vaKSub = -0.141;

/** How large the capitals are that stand for small letters. */
export const smallcaps_Koef = 0.8;
