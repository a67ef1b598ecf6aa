// What the properties of equation elements number.

/** The kinds of a fraction. */
export const BAR_FRACTION = 0;
export const SKEWED_FRACTION = 1;
export const LINEAR_FRACTION = 2;
export const NO_BAR_FRACTION = 3;

/** One script of a base. */
export const DEGREE_SUPERSCRIPT = 1;
export const DEGREE_SUBSCRIPT = -1;
/** Both scripts, behind or before their base. */
export const DEGREE_SubSup = 1;
export const DEGREE_PreSubSup = -1;

/** Whether a limit stands below or above its base. */
export const LIMIT_LOW = 0;
export const LIMIT_UP = 1;

/** Whether a character stands above or below its base, and which of the two the baseline runs through. */
export const LOCATION_TOP = 0;
export const LOCATION_BOT = 1;
export const VJUST_TOP = 0;
export const VJUST_BOT = 1;

/** Whether brackets grow about the axis or match their content. */
export const DELIMITER_SHAPE_MATCH = 0;
export const DELIMITER_SHAPE_CENTERED = 1;

/** The kinds of equation elements. */
export const MATH_FRACTION = 0;
export const MATH_DEGREE = 1;
export const MATH_DEGREESubSup = 2;
export const MATH_RADICAL = 3;
export const MATH_NARY = 4;
export const MATH_DELIMITER = 5;
export const MATH_GROUP_CHARACTER = 6;
export const MATH_FUNCTION = 7;
export const MATH_ACCENT = 8;
export const MATH_BORDER_BOX = 9;
export const MATH_LIMIT = 10;
export const MATH_PRIMARY_LIMIT = 11;
export const MATH_MATRIX = 12;
export const MATH_BOX = 13;
export const MATH_EQ_ARRAY = 14;
export const MATH_BAR = 15;
export const MATH_PHANTOM = 16;

/** How the letters of a math run look. */
export const STY_BOLD = 0;
export const STY_BI = 1;
export const STY_ITALIC = 2;
export const STY_PLAIN = 3;

/** How the cells of a matrix column are aligned. */
export const MCJC_CENTER = 0;
export const MCJC_LEFT = 1;
export const MCJC_RIGHT = 2;
export const MCJC_INSIDE = 3;
export const MCJC_OUTSIDE = 4;

/** The alphabets of a math run. */
export const TXT_ROMAN = 0;
export const TXT_SCRIPT = 1;
export const TXT_FRAKTUR = 2;
export const TXT_DOUBLE_STRUCK = 3;
export const TXT_SANS_SERIF = 4;
export const TXT_MONOSPACE = 5;

/** Where a matrix or an equation array stands against the baseline. */
export const BASEJC_CENTER = 0;
export const BASEJC_TOP = 1;
export const BASEJC_BOTTOM = 2;
export const BASEJC_INLINE = 3;
export const BASEJC_INSIDE = 4;
export const BASEJC_OUTSIDE = 5;

/** Whether a root shows its degree. */
export const SQUARE_RADICAL = 0;
export const DEGREE_RADICAL = 1;

/** Which spacing of a matrix changes. */
export const MATH_MATRIX_ROW = 0;
export const MATH_MATRIX_COLUMN = 1;

/** The forms in which equations are typed and written. */
export const c_oKweMathInputType = { Unicode: 0, LaTeX: 1, MathML: 2 } as const;
