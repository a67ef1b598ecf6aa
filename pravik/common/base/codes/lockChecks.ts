// What a command is about to change: it asks first whether a co-author holds that. Only their difference matters.

export const changestype_None = 0;

// Held by a lock of the whole document.
export const changestype_Document_SectPr = 1;
export const changestype_Document_Settings = 2;
export const changestype_Document_Styles = 3;
export const changestype_ColorScheme = 4;
export const changestype_CorePr = 5;
export const changestype_CustomPr = 6;
export const changestype_DocumentProtection = 7;
export const changestype_ViewPr = 8;

// Held by what is selected.
export const changestype_Paragraph_Content = 20;
export const changestype_Paragraph_Properties = 21;
export const changestype_Paragraph_AddText = 22;
export const changestype_Paragraph_TextProperties = 23;
export const changestype_Document_Content = 24;
export const changestype_Document_Content_Add = 25;
export const changestype_Remove = 26;
export const changestype_Delete = 27;
export const changestype_Text_Props = 28;
export const changestype_Table_Properties = 29;
export const changestype_Table_RemoveCells = 30;
export const changestype_ContentControl_Add = 31;
export const changestype_ContentControl_Remove = 32;
export const changestype_ContentControl_Properties = 33;
export const changestype_Image_Properties = 34;
export const changestype_Drawing_Props = 35;
export const changestype_HdrFtr = 36;

// The forms of what may be checked beside the selection.
export const changestype_2_Element_and_Type = 100;
export const changestype_2_ElementsArray_and_Type = 101;
export const changestype_2_AdditionalTypes = 102;
