/** Where in a text document a search found something. */
export const search_Common = 0;
export const search_Header = 1;
export const search_Footer = 2;
export const search_Footnote = 3;
export const search_Endnote = 4;
