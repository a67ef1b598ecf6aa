import { numbered } from './numbered.ts';

// The binary of a text document: the place of drawings in the text. Lengths that end in `Emu` are 36,000ths of a
// millimetre, doubles millimetres.

export const c_oSerImageType2 = numbered(
  'Type',
  'PptxData',
  'AllowOverlap',
  'BehindDoc',
  'DistLEmu',
  'DistTEmu',
  'DistREmu',
  'DistBEmu',
  'Hidden',
  'LayoutInCell',
  'Locked',
  'RelativeHeight',
  'BSimplePos',
  'SimplePos',
  'PositionH',
  'PositionV',
  'Extent',
  'EffectExtent',
  'WrapNone',
  'WrapSquare',
  'WrapTight',
  'WrapThrough',
  'WrapTopAndBottom',
  'DocPr',
  'GraphicFramePr',
  'SizeRelH',
  'SizeRelV',
  // The element of a drawing that no record tells in full, as XML with the names of parts in place of relationships.
  'Source',
  // The element that the drawing stands for, of an older program or with what only others know, or what others show in its
  // place; written likewise. It holds while nobody changes the drawing.
  'Original',
  // The same of a picture that has only been moved or resized since: ink and models go with it.
  'Former',
  // The place in lengths of a drawing that stands at a share of the page, for programs that know no shares.
  'PlainH',
  'PlainV',
);
export const drawing_Inline = 1;
export const drawing_Anchor = 2;

export const c_oSerDocPr = numbered('Id', 'Name', 'Hidden', 'Title', 'Descr', 'Form', 'HlinkClick', 'HlinkHover');
export const c_oSerGraphicFramePr = numbered(
  'NoChangeAspect',
  'NoDrilldown',
  'NoGrp',
  'NoMove',
  'NoResize',
  'NoSelect',
);
export const c_oSerEffectExtent = numbered(
  'Left',
  'Top',
  'Right',
  'Bottom',
  'LeftEmu',
  'TopEmu',
  'RightEmu',
  'BottomEmu',
);
export const c_oSerExtent = numbered('Cx', 'Cy', 'CxEmu', 'CyEmu');
export const c_oSerPosHV = numbered('RelativeFrom', 'Align', 'PosOffset', 'PctOffset', 'PosOffsetEmu');
export const c_oSerSimplePos = numbered('X', 'Y', 'XEmu', 'YEmu');
export const c_oSerSizeRelHV = numbered('RelativeFrom', 'Pct');
export const c_oSerWrapSquare = numbered(
  'DistL',
  'DistT',
  'DistR',
  'DistB',
  'WrapText',
  'EffectExtent',
  'DistLEmu',
  'DistTEmu',
  'DistREmu',
  'DistBEmu',
);
export const c_oSerWrapThroughTight = numbered('DistL', 'DistR', 'WrapText', 'WrapPolygon', 'DistLEmu', 'DistREmu');
export const c_oSerWrapTopBottom = numbered('DistT', 'DistB', 'EffectExtent', 'DistTEmu', 'DistBEmu');
export const c_oSerWrapPolygon = numbered('Edited', 'Start', 'ALineTo', 'LineTo');
export const c_oSerPoint2D = numbered('X', 'Y', 'XEmu', 'YEmu');
export const c_oSerImageType = numbered('MediaId', 'Type', 'Width', 'Height', 'X', 'Y', 'Page', 'Padding');

/** What the place of a drawing is counted from. */
export const c_oKweRelativeFromH = numbered(
  'Character',
  'Column',
  'InsideMargin',
  'LeftMargin',
  'Margin',
  'OutsideMargin',
  'Page',
  'RightMargin',
);
export const c_oKweRelativeFromV = numbered(
  'BottomMargin',
  'InsideMargin',
  'Line',
  'Margin',
  'OutsideMargin',
  'Page',
  'Paragraph',
  'TopMargin',
);
/** The part of the page that a drawing's width or height is a share of; the numbers are those of places. */
export const c_oKweSizeRelFromH = {
  sizerelfromhMargin: c_oKweRelativeFromH.Margin,
  sizerelfromhPage: c_oKweRelativeFromH.Page,
  sizerelfromhLeftMargin: c_oKweRelativeFromH.LeftMargin,
  sizerelfromhRightMargin: c_oKweRelativeFromH.RightMargin,
  sizerelfromhInsideMargin: c_oKweRelativeFromH.InsideMargin,
  sizerelfromhOutsideMargin: c_oKweRelativeFromH.OutsideMargin,
} as const;
export const c_oKweSizeRelFromV = {
  sizerelfromvMargin: c_oKweRelativeFromV.Margin,
  sizerelfromvPage: c_oKweRelativeFromV.Page,
  sizerelfromvTopMargin: c_oKweRelativeFromV.TopMargin,
  sizerelfromvBottomMargin: c_oKweRelativeFromV.BottomMargin,
  sizerelfromvInsideMargin: c_oKweRelativeFromV.InsideMargin,
  sizerelfromvOutsideMargin: c_oKweRelativeFromV.OutsideMargin,
} as const;

/** The sides of a drawing that text flows on. */
export const WRAP_TEXT_SIDE_BOTH_SIDES = 0;
export const WRAP_TEXT_SIDE_LARGEST = 1;
export const WRAP_TEXT_SIDE_LEFT = 2;
export const WRAP_TEXT_SIDE_RIGHT = 3;

/** How text goes around a drawing, a floating table or a frame. */
export const WRAPPING_TYPE_NONE = 0;
export const WRAPPING_TYPE_SQUARE = 1;
export const WRAPPING_TYPE_THROUGH = 2;
export const WRAPPING_TYPE_TIGHT = 3;
export const WRAPPING_TYPE_TOP_AND_BOTTOM = 4;

/** The distance that text keeps on both sides of what says none. */
export const DISTANCE_TO_TEXT_LEFTRIGHT = 3.2;

/** The layers in which a page is painted, from below. */
export const DRAWING_ARRAY_TYPE_BEHIND = 0;
export const DRAWING_ARRAY_TYPE_INLINE = 1;
export const DRAWING_ARRAY_TYPE_BEFORE = 2;

/** How a drawing stands to the text, as people choose it. */
export const c_oKweWrapStyle2 = {
  Inline: 0,
  Square: 1,
  Tight: 2,
  Through: 3,
  TopAndBottom: 4,
  Behind: 5,
  InFront: 6,
} as const;
