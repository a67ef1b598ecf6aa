/** The kinds of block elements. */
export const type_Paragraph = 1;
export const type_Table = 2;
export const type_BlockLevelSdt = 3;

/** Where the cursor of a content is. */
export const docpostype_Content = 0;
export const docpostype_HdrFtr = 2;
export const docpostype_DrawingObjects = 3;
export const docpostype_Footnotes = 4;
export const docpostype_Endnotes = 5;

export const selectionflag_Common = 0;
export const selectionflag_Numbering = 1;
export const selectionflag_DrawingObject = 2;
