// What the layout of an element, or of a line in it, asks of those that lay out. Codes are bits and can be joined.

export const recalcresult_NextElement = 0x01;
export const recalcresult_PrevPage = 0x02;
export const recalcresult_CurPage = 0x04;
export const recalcresult_NextPage = 0x08;
export const recalcresult_NextLine = 0x10;
export const recalcresult_CurLine = 0x20;
export const recalcresult_CurPagePara = 0x40;
export const recalcresult_ParaMath = 0x80;
export const recalcresult_NextSection = 0x100;
export const recalcresult_NextSection_Cur = 0x200;
/** Only the column is meant, where the page has several. */
export const recalcresultflags_Column = 0x10000;
export const recalcresultflags_Page = 0x20000;
export const recalcresultflags_LastFromNewPage = 0x40000;
/** From somewhere in the element on, everything stands where it stood before the layout began. */
export const recalcresultflags_AsBefore = 0x80000;

/** What a container answers to its owner. */
export const recalcresult2_End = 0;
export const recalcresult2_NextPage = 1;
export const recalcresult2_CurPage = 2;
export const recalcresult2_NextSection = 3;
export const recalcresult2_NextSection_Cur = 4;
export const recalcresult2_PrevPage = 5;
