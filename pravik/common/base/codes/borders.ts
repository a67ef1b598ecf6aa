// The kinds of border lines of paragraphs and tables.

export const border_None = 0;
export const border_Single = 1;
