// The numbers of text formatting in files and change logs. A number once used keeps its meaning for good: append, never
// renumber.

type ValueOf<T> = T[keyof T];

export const align_Left = 1;
export const align_Right = 0;
export const align_Center = 2;
export const align_Justify = 3;
export const align_Distributed = 4;
/** Centred over the empty cells beside the text's own: of spreadsheets only. */
export const align_CenterContinuous = 5;

/** How the number of a line spacing or a row height is read: by the content, at least so much, or exactly. */
export const linerule_AtLeast = 0;
export const linerule_Auto = 1;
export const linerule_Exact = 2;

export const vertalign_Baseline = 0;
export const vertalign_SuperScript = 1;
export const vertalign_SubScript = 2;

/** The highlight of a text that is to have none, whatever its style says. */
export const highlight_None = -1;

/** Which slot takes the characters that several scripts share. */
export const fonthint_Default = 0;
export const fonthint_CS = 1;
export const fonthint_EastAsia = 2;

export const tab_Bar = 0;
export const tab_Center = 1;
/** Takes away an inherited tab stop. */
export const tab_Clear = 2;
export const tab_Decimal = 3;
export const tab_Left = 5;
export const tab_Right = 7;

export const c_oKweTabLeader = { None: 0, Dot: 1, Hyphen: 2, Underscore: 3, Heavy: 4, MiddleDot: 5 } as const;

/** The patterns of a shading. */
export const c_oKweShd = {
  Clear: 0,
  Nil: 1,
  Solid: 2,
  DiagCross: 3,
  DiagStripe: 4,
  HorzCross: 5,
  HorzStripe: 6,
  ReverseDiagStripe: 7,
  ThinDiagCross: 8,
  ThinDiagStripe: 9,
  ThinHorzCross: 10,
  ThinHorzStripe: 11,
  ThinReverseDiagStripe: 12,
  ThinVertStripe: 13,
  VertStripe: 14,
  Pct5: 15,
  Pct10: 16,
  Pct12: 17,
  Pct15: 18,
  Pct20: 19,
  Pct25: 20,
  Pct30: 21,
  Pct35: 22,
  Pct37: 23,
  Pct40: 24,
  Pct45: 25,
  Pct50: 26,
  Pct55: 27,
  Pct60: 28,
  Pct62: 29,
  Pct65: 30,
  Pct70: 31,
  Pct75: 32,
  Pct80: 33,
  Pct85: 34,
  Pct87: 35,
  Pct90: 36,
  Pct95: 37,
} as const;
export type ShadingKind = ValueOf<typeof c_oKweShd>;
export const c_oKweShdClear = c_oKweShd.Clear;
export const c_oKweShdNil = c_oKweShd.Nil;

// Frames, floating tables and anchored drawings: what a place is counted from, and the alignments that replace a place.

export const c_oKweHAnchor = { Text: 0, Margin: 1, Page: 2 } as const;
export const c_oKweVAnchor = { Text: 0, Margin: 1, Page: 2 } as const;
export const c_oKweXAlign = { Center: 0, Inside: 1, Left: 2, Outside: 3, Right: 4 } as const;
export const c_oKweYAlign = { Bottom: 0, Center: 1, Inline: 2, Inside: 3, Outside: 4, Top: 5 } as const;

export const c_oKweDropCap = { None: 0, Drop: 1, Margin: 2 } as const;

/** How text goes around a frame. */
export const wrap_Around = 0;
export const wrap_Auto = 1;
export const wrap_None = 2;
export const wrap_NotBeside = 3;
export const wrap_Through = 4;
export const wrap_Tight = 5;

export const tblwidth_Auto = 0;
export const tblwidth_Mm = 1;
export const tblwidth_Nil = 2;
export const tblwidth_Pct = 3;

export const tbllayout_Fixed = 0;
export const tbllayout_AutoFit = 1;

/** What a command selects in a table. */
export const c_oKweTableSelectionType = { Cell: 0, Row: 1, Column: 2, Table: 3 } as const;

/** What parts the cells in a text that becomes a table. */
export const c_oKweTextToTableSeparator = { Paragraph: 1, Tab: 2, Symbol: 3 } as const;

export const vertalignjc_Top = 0;
export const vertalignjc_Center = 1;
export const vertalignjc_Bottom = 2;
export const vertalignjc_Both = 3;

export const vmerge_Restart = 1;
export const vmerge_Continue = 2;

export const textdirection_LRTB = 0;
export const textdirection_TBRL = 1;
export const textdirection_BTLR = 2;
export const textdirection_LRTBV = 3;
export const textdirection_TBRLV = 4;
export const textdirection_TBLRV = 5;

/** The program version whose layout rules a document asks for. */
export const document_compatibility_mode_Word12 = 12;
export const document_compatibility_mode_Word14 = 14;
export const document_compatibility_mode_Word15 = 15;
export const document_compatibility_mode_Current = document_compatibility_mode_Word15;

/** Where a line of an equation breaks at an operator: before it, after it, or with the operator on both lines. */
export const BREAK_BEFORE = 0;
export const BREAK_AFTER = 1;
export const BREAK_REPEAT = 2;
/** The two signs of a repeated minus. */
export const BREAK_MIN_MIN = 0;
export const BREAK_PLUS_MIN = 1;
export const BREAK_MIN_PLUS = 2;

/** Where the limits of an n-ary operator stand. */
export const NARY_UndOvr = 0;
export const NARY_SubSup = 1;

export const reviewtype_Common = 0;
export const reviewtype_Remove = 1;
export const reviewtype_Add = 2;

/** Which end of a tracked move a text is. */
export const c_oKweRevisionsMove = { NoMove: 0, MoveTo: 1, MoveFrom: 2 } as const;

/** What a tracked change has changed. */
export const c_oKweRevisionsChangeType = {
  Unknown: 0,
  TextAdd: 1,
  TextRem: 2,
  ParaAdd: 3,
  ParaRem: 4,
  TextPr: 5,
  ParaPr: 6,
  TablePr: 7,
  RowsAdd: 8,
  RowsRem: 9,
  MoveMark: 10,
  MoveMarkRemove: 11,
  SectionPr: 12,
} as const;

/** How a document with tracked changes is seen: with them, or as it would be with or without them. */
export const c_oKweDisplayModeInReview = { Edit: 0, Final: 1, Simple: 2, Original: 3 } as const;

/** What an added or removed stretch holds besides text. */
export const c_oKweRevisionsObjectType = { Image: 0, Shape: 1, Chart: 2, MathEquation: 3 } as const;

/** The ready-made looks of a table of contents and of a table of figures; `Current` is none of them. */
export const c_oKweTOCStylesType = { Current: 0, Simple: 1, Standard: 2, Modern: 3, Classic: 4, Web: 5 } as const;
export const c_oKweTOFStylesType = {
  Current: 0,
  Classic: 1,
  Distinctive: 2,
  Centered: 3,
  Formal: 4,
  Simple: 5,
  Web: 6,
} as const;

/** The signs in which digits are shown, whatever they are in the text. */
export const c_oNumeralType = { arabic: 0, hindi: 1 } as const;
