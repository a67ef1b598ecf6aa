// The numbers of drawing formatting in files and change logs. A number once used keeps its meaning for good: append,
// never renumber.

type ValueOf<T> = T[keyof T];

/** What kind of colour a colour record holds. */
export const c_oKweColor = {
  COLOR_TYPE_NONE: 0,
  COLOR_TYPE_SRGB: 1,
  COLOR_TYPE_PRST: 2,
  COLOR_TYPE_SCHEME: 3,
  COLOR_TYPE_SYS: 4,
  COLOR_TYPE_STYLE: 5,
} as const;

/** What kind of fill a fill record holds. */
export const c_oKweFill = {
  FILL_TYPE_NONE: 0,
  FILL_TYPE_BLIP: 1,
  FILL_TYPE_NOFILL: 2,
  FILL_TYPE_SOLID: 3,
  FILL_TYPE_GRAD: 4,
  FILL_TYPE_PATT: 5,
  FILL_TYPE_GRP: 6,
} as const;

export const c_oKweFillGradType = { GRAD_LINEAR: 1, GRAD_PATH: 2 } as const;

/** The shape along which the colours of a path gradient run. */
export const GradPathKind = { circle: 0, rect: 1, shape: 2 } as const;

/** How the tiles of a picture fill are mirrored: one bit for each direction. */
export const c_oKweTileFlip = { none: 0, x: 1, y: 2, xy: 3 } as const;

/** The preset patterns; a pattern's number is its place here. */
export const patternNames = [
  'cross',
  'dashDnDiag',
  'dashHorz',
  'dashUpDiag',
  'dashVert',
  'diagBrick',
  'diagCross',
  'divot',
  'dkDnDiag',
  'dkHorz',
  'dkUpDiag',
  'dkVert',
  'dnDiag',
  'dotDmnd',
  'dotGrid',
  'horz',
  'horzBrick',
  'lgCheck',
  'lgConfetti',
  'lgGrid',
  'ltDnDiag',
  'ltHorz',
  'ltUpDiag',
  'ltVert',
  'narHorz',
  'narVert',
  'openDmnd',
  'pct10',
  'pct20',
  'pct25',
  'pct30',
  'pct40',
  'pct5',
  'pct50',
  'pct60',
  'pct70',
  'pct75',
  'pct80',
  'pct90',
  'plaid',
  'shingle',
  'smCheck',
  'smConfetti',
  'smGrid',
  'solidDmnd',
  'sphere',
  'trellis',
  'upDiag',
  'vert',
  'wave',
  'wdDnDiag',
  'wdUpDiag',
  'weave',
  'zigZag',
] as const;
export type PatternName = (typeof patternNames)[number];

export const LineJoinType = { Empty: 0, Round: 1, Bevel: 2, Miter: 3 } as const;
export type LineJoinType = ValueOf<typeof LineJoinType>;

/** The last two stand at the ends of annotated lines: a bar across, and an arrow that points back. */
export const LineEndType = {
  None: 0,
  Arrow: 1,
  Diamond: 2,
  Oval: 3,
  Stealth: 4,
  Triangle: 5,
  Butt: 6,
  ROpenArrow: 7,
} as const;
export type LineEndType = ValueOf<typeof LineEndType>;

export const LineEndSize = { Large: 0, Mid: 1, Small: 2 } as const;
export type LineEndSize = ValueOf<typeof LineEndSize>;

export const c_oKweLineAlign = { ctr: 0, in: 1 } as const;
export const c_oKweLineCap = { flat: 0, rnd: 1, sq: 2 } as const;
export const c_oKweLineCompound = { dbl: 0, sng: 1, thickThin: 2, thinThick: 3, tri: 4 } as const;

/** The dash patterns of lines; a pattern's code is its place here. The first eleven are those of office documents. */
export const dashNames = [
  'dash',
  'dashDot',
  'dot',
  'lgDash',
  'lgDashDot',
  'lgDashDotDot',
  'solid',
  'sysDash',
  'sysDashDot',
  'sysDashDotDot',
  'sysDot',
  'vsdxTransparent',
  'vsdxSolid',
  'vsdxDash',
  'vsdxDot',
  'vsdxDashDot',
  'vsdxDashDotDot',
  'vsdxDashDashDot',
  'vsdxLongDashShortDash',
  'vsdxLongDashShortDashShortDash',
  'vsdxHalfDash',
  'vsdxHalfDot',
  'vsdxHalfDashDot',
  'vsdxHalfDashDotDot',
  'vsdxHalfDashDashDot',
  'vsdxHalfLongDashShortDash',
  'vsdxHalfLongDashShortDashShortDash',
  'vsdxDoubleDash',
  'vsdxDoubleDot',
  'vsdxDoubleDashDot',
  'vsdxDoubleDashDotDot',
  'vsdxDoubleDashDashDot',
  'vsdxDoubleLongDashShortDash',
  'vsdxDoubleLongDashShortDashShortDash',
  'vsdxHalfHalfDash',
] as const;
export type DashName = (typeof dashNames)[number];

export const c_oDashType = Object.fromEntries(dashNames.map((name, code) => [name, code])) as Record<DashName, number>;

/** The corner, side or middle of a rectangle from which something is placed. */
export const c_oKweRectAlignType = { b: 0, bl: 1, br: 2, ctr: 3, l: 4, r: 5, t: 6, tl: 7, tr: 8 } as const;
export const RECT_ALIGN_B = c_oKweRectAlignType.b;
export const RECT_ALIGN_BL = c_oKweRectAlignType.bl;
export const RECT_ALIGN_BR = c_oKweRectAlignType.br;
export const RECT_ALIGN_CTR = c_oKweRectAlignType.ctr;
export const RECT_ALIGN_L = c_oKweRectAlignType.l;
export const RECT_ALIGN_R = c_oKweRectAlignType.r;
export const RECT_ALIGN_T = c_oKweRectAlignType.t;
export const RECT_ALIGN_TL = c_oKweRectAlignType.tl;
export const RECT_ALIGN_TR = c_oKweRectAlignType.tr;

export const c_oKweBlendModeType = { Darken: 0, Lighten: 1, Mult: 2, Over: 3, Screen: 4 } as const;

export const EffectContainerKind = { sib: 0, tree: 1 } as const;

// The kinds of effects. Number 1 is that of an effect list, where the two stand side by side in a file.
export const EFFECT_TYPE_NONE = 0;
export const EFFECT_TYPE_CONTAINER = 2;
export const EFFECT_TYPE_REFERENCE = 3;
export const EFFECT_TYPE_ALPHABILEVEL = 4;
export const EFFECT_TYPE_ALPHACEILING = 5;
export const EFFECT_TYPE_ALPHAFLOOR = 6;
export const EFFECT_TYPE_ALPHAINV = 7;
export const EFFECT_TYPE_ALPHAMOD = 8;
export const EFFECT_TYPE_ALPHAMODFIX = 9;
export const EFFECT_TYPE_ALPHAOUTSET = 10;
export const EFFECT_TYPE_ALPHAREPL = 11;
export const EFFECT_TYPE_BILEVEL = 12;
export const EFFECT_TYPE_BLEND = 13;
export const EFFECT_TYPE_BLUR = 14;
export const EFFECT_TYPE_CLRCHANGE = 15;
export const EFFECT_TYPE_CLRREPL = 16;
export const EFFECT_TYPE_DUOTONE = 17;
export const EFFECT_TYPE_FILL = 18;
export const EFFECT_TYPE_FILLOVERLAY = 19;
export const EFFECT_TYPE_GLOW = 20;
export const EFFECT_TYPE_GRAYSCL = 21;
export const EFFECT_TYPE_HSL = 22;
export const EFFECT_TYPE_INNERSHDW = 23;
export const EFFECT_TYPE_LUM = 24;
export const EFFECT_TYPE_OUTERSHDW = 25;
export const EFFECT_TYPE_PRSTSHDW = 26;
export const EFFECT_TYPE_REFLECTION = 27;
export const EFFECT_TYPE_RELOFF = 28;
export const EFFECT_TYPE_SOFTEDGE = 29;
export const EFFECT_TYPE_TINT = 30;
export const EFFECT_TYPE_XFRM = 31;
