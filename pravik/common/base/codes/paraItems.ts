// What stands in a paragraph. Items are what a paragraph holds itself; elements are what runs hold. The numbers travel in
// change logs: new ones are appended.

export const para_Run = 1;
export const para_Hyperlink = 2;
export const para_Field = 3;
export const para_InlineLevelSdt = 4;
export const para_Math = 5;
export const para_Math_Run = 6;
export const para_Math_Content = 7;
export const para_Math_Composition = 8;
export const para_Comment = 9;
export const para_Bookmark = 10;
export const para_PermStart = 11;
export const para_PermEnd = 12;
export const para_RevisionMove = 13;
export const para_TextPr = 14;

export const para_Text = 32;
export const para_Space = 33;
export const para_Tab = 34;
export const para_NewLine = 35;
export const para_End = 36;
export const para_Drawing = 37;
export const para_Numbering = 38;
export const para_PresentationNumbering = 39;
export const para_PageNum = 40;
export const para_PageCount = 41;
export const para_FootnoteReference = 42;
export const para_FootnoteRef = 43;
export const para_EndnoteReference = 44;
export const para_EndnoteRef = 45;
export const para_Separator = 46;
export const para_ContinuationSeparator = 47;
export const para_FieldChar = 48;
export const para_InstrText = 49;
export const para_Sym = 50;
export const para_Kept = 51;
export const para_Math_Text = 64;
export const para_Math_Placeholder = 65;
export const para_Math_BreakOperator = 66;
export const para_Math_Ampersand = 67;

/** What a break ends. */
export const break_Line = 1;
export const break_Page = 2;
export const break_Column = 3;

/** From which floating objects a line break takes the text away. */
export const break_Clear_None = 0;
export const break_Clear_All = 1;
export const break_Clear_Left = 2;
export const break_Clear_Right = 3;
