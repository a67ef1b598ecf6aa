// What a field shows. The numbers travel in change logs: new ones are appended.

export const fieldtype_UNKNOWN = 0;
export const fieldtype_MERGEFIELD = 1;
/**
 * PAGENUM and PAGECOUNT have other numbers than PAGE (7) and NUMPAGES (8) below: a field logged as
 * 2 is not one logged as 7, so a test for one doesn't cover the other.
 */
export const fieldtype_PAGENUM = 2;
export const fieldtype_PAGECOUNT = 3;
export const fieldtype_FORMTEXT = 4;
export const fieldtype_TOC = 5;
export const fieldtype_PAGEREF = 6;
export const fieldtype_PAGE = 7;
export const fieldtype_NUMPAGES = 8;
export const fieldtype_ASK = 9;
export const fieldtype_REF = 10;
export const fieldtype_HYPERLINK = 11;
export const fieldtype_TIME = 12;
export const fieldtype_DATE = 13;
export const fieldtype_FORMULA = 14;
export const fieldtype_SEQ = 15;
export const fieldtype_STYLEREF = 16;
export const fieldtype_NOTEREF = 17;
export const fieldtype_ADDIN = 18;
export const fieldtype_FORMCHECKBOX = 19;
export const fieldtype_DOCPROPERTY = 20;
export const fieldtype_SECTIONPAGES = 21;
export const fieldtype_ADDRESSBLOCK = 22;
export const fieldtype_GREETINGLINE = 23;
/**
 * The next new type gets 25, wherever its name would fit by subject.
 */
export const fieldtype_SECTION = 24;
