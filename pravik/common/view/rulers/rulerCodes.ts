/** What a ruler shows besides the page. */
export const RULER_OBJECT_TYPE_PARAGRAPH = 1;
export const RULER_OBJECT_TYPE_HEADER = 2;
export const RULER_OBJECT_TYPE_FOOTER = 4;
export const RULER_OBJECT_TYPE_TABLE = 8;
export const RULER_OBJECT_TYPE_COLUMNS = 16;

/** The units of the scale. */
export const c_oKweDocumentUnits = { Millimeter: 0, Inch: 1, Point: 2 } as const;
export type DocumentUnits = (typeof c_oKweDocumentUnits)[keyof typeof c_oKweDocumentUnits];
