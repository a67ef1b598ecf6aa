/** A request for a font. What is not set matches everything. */
export class CFontSelectFormat {
  wsName?: string | undefined;
  wsAltName?: string | undefined;
  /** "any", "unknown", "swiss", "roman", "modern", "decorative" or "script". */
  wsFamilyClass?: string | undefined;
  sFamilyClass?: number | undefined;
  bBold?: boolean | undefined;
  bItalic?: boolean | undefined;
  bFixedWidth?: boolean | undefined;
  pPanose?: ArrayLike<number> | undefined;
  ulRange1?: number | undefined;
  ulRange2?: number | undefined;
  ulRange3?: number | undefined;
  ulRange4?: number | undefined;
  ulCodeRange1?: number | undefined;
  ulCodeRange2?: number | undefined;
  usWeight?: number | undefined;
  usWidth?: number | undefined;
  nFontFormat?: number | undefined;
  /** A Windows charset number. */
  unCharset?: number | undefined;
  shAvgCharWidth?: number | undefined;
  shAscent?: number | undefined;
  shDescent?: number | undefined;
  shLineGap?: number | undefined;
  shXHeight?: number | undefined;
  shCapHeight?: number | undefined;

  constructor(fields: CFontSelectFormat = {}) {
    Object.assign(this, fields);
  }
}
