import { numbered } from './numbered.ts';

// The styles table of a spreadsheet's binary, and what it shares with texts and rules: fonts, colours, number formats.
// Unless a comment says otherwise, a list is of items with 32-bit lengths; "properties" are those whose second byte tells
// the length. Numbers below are bytes for flags and enumerations, 32 bits for ids and counts, doubles for measures. An item
// that is missing means what it means in a file when the attribute is missing there.

/**
 * The table. Each list (`Borders` …) holds one item of its kind (`Border` …) for every entry; cells and rules name entries
 * by their place, number formats by their id.
 */
export const c_oSerStylesTypes = numbered(
  'Borders',
  'Border',
  'Fills',
  'Fill',
  'Fonts',
  'Font',
  'NumFmts',
  'NumFmt',
  'CellStyleXfs',
  'CellXfs',
  'Xfs',
  'CellStyles',
  'CellStyle',
  'Dxfs',
  'Dxf',
  'TableStyles',
  // Formats that the elements of slicer styles name by their place: `Dxf` items.
  'ExtDxfs',
  // A record of drawings of type 0: see `SlicerStylesChild`.
  'SlicerStyles',
  'TimelineStyles',
  // Elements of the file that no item tells: XML in UTF-16, one element in each. They are to be written back as they are.
  'Source',
  // Formats that the elements of timeline styles name by their place: `Dxf` items.
  'TimelineDxfs',
);

/**
 * Properties: a colour as `Rgb` (32 bits, AARRGGBB) or as `Theme` (a byte, the file's index) with an optional `Tint`
 * (double). `Type` is 1 for the automatic colour. Colours of an indexed palette come as `Rgb`.
 */
export const c_oSer_ColorObjectType = numbered('Rgb', 'Type', 'Theme', 'Tint');

/** A border. Its sides are lists of `c_oSerBorderPropTypes`. */
export const c_oSerBorderTypes = numbered(
  'Bottom',
  'Diagonal',
  'End',
  'Horizontal',
  'Start',
  'Top',
  'Vertical',
  'DiagonalDown',
  'DiagonalUp',
);
/** Properties: the colour, and the style as a byte (`c_oKweBorderStyles`). */
export const c_oSerBorderPropTypes = numbered('Color', 'Style');

/** A fill holds `Pattern` or `Gradient`; both are lists of the other numbers here. */
export const c_oSerFillTypes = numbered(
  'Pattern',
  // Colours, and the kind as a byte (`c_oKwePatternType`). Without a kind, the fill of a differential format is solid.
  'PatternBgColor_deprecated',
  'PatternType',
  'PatternFgColor',
  'PatternBgColor',
  'Gradient',
  // A byte: `c_oSerGradientType`.
  'GradientType',
  'GradientLeft',
  'GradientTop',
  'GradientRight',
  'GradientBottom',
  'GradientDegree',
  'GradientStop',
  'GradientStopPosition',
  'GradientStopColor',
);
export const c_oSerGradientType = numbered('linear', 'path');

/** Properties. `Scheme`, `Underline` and `VertAlign` are bytes: `EFontScheme`, `EUnderline`, `vertalign_…`. */
export const c_oSerFontTypes = numbered(
  'Bold',
  'Color',
  'Italic',
  'RFont',
  'Scheme',
  'Strike',
  'Sz',
  'Underline',
  'VertAlign',
);

/** Properties. */
export const c_oSerNumFmtTypes = numbered('FormatCode', 'NumFmtId');

/** Properties. `Aligment` is a list of `c_oSerAligmentTypes`, `Protection` one of `c_oSerProtectionTypes`. */
export const c_oSerXfsTypes = numbered(
  'ApplyAlignment',
  'ApplyBorder',
  'ApplyFill',
  'ApplyFont',
  'ApplyNumberFormat',
  'ApplyProtection',
  'BorderId',
  'FillId',
  'FontId',
  'NumFmtId',
  'PivotButton',
  'QuotePrefix',
  'XfId',
  'Aligment',
  'Protection',
);
/** Properties: the horizontal alignment is a `HorizontalAlignmentCode`, the vertical one a `c_oKweVAlign`. */
export const c_oSerAligmentTypes = numbered(
  'Horizontal',
  'Indent',
  'JustifyLastLine',
  'ReadingOrder',
  'RelativeIndent',
  'ShrinkToFit',
  'TextRotation',
  'Vertical',
  'WrapText',
);
/** Properties. */
export const c_oSerProtectionTypes = numbered('Hidden', 'Locked');

export const c_oSer_CellStyle = numbered('BuiltinId', 'CustomBuiltin', 'Hidden', 'ILevel', 'Name', 'XfId');

/** A differential format: each item is a list as in the table itself; `Alignment` and `Font` are properties. */
export const c_oSer_Dxf = numbered('Alignment', 'Border', 'Fill', 'Font', 'NumFmt', 'Protection');

export const c_oSer_TableStyles = numbered('DefaultTableStyle', 'DefaultPivotStyle', 'TableStyles', 'TableStyle');
export const c_oSer_TableStyle = numbered('Name', 'Pivot', 'Table', 'Elements', 'Element', 'DisplayName');
/** Properties: the kind of element is a byte, a place in `tableStyleElements`. */
export const c_oSer_TableStyleElement = numbered('Type', 'Size', 'DxfId');

/** The parts of a table or pivot table that a style formats, by the names that files have for them. */
export const tableStyleElements = numbered(
  'blankRow',
  'firstColumn',
  'firstColumnStripe',
  'firstColumnSubheading',
  'firstHeaderCell',
  'firstRowStripe',
  'firstRowSubheading',
  'firstSubtotalColumn',
  'firstSubtotalRow',
  'firstTotalCell',
  'headerRow',
  'lastColumn',
  'lastHeaderCell',
  'lastTotalCell',
  'pageFieldLabels',
  'pageFieldValues',
  'secondColumnStripe',
  'secondColumnSubheading',
  'secondRowStripe',
  'secondRowSubheading',
  'secondSubtotalColumn',
  'secondSubtotalRow',
  'thirdColumnSubheading',
  'thirdRowSubheading',
  'thirdSubtotalColumn',
  'thirdSubtotalRow',
  'totalRow',
  'wholeTable',
);

/**
 * The slicer styles: a block of attributes (0: the name of the default style), then a child record `Style` for each. A
 * style has the attribute 0, its name, and a child `Element` for each element, with the attributes `SlicerElement`.
 */
export const SlicerStylesChild = numbered('Style');
export const SlicerStyleChild = numbered('Element');
/** The kind is a byte (`ST_slicerStyleType`), the format a place in `ExtDxfs`. */
export const SlicerElementAttribute = numbered('Type', 'DxfId');
export const ST_slicerStyleType = numbered(
  'unselectedItemWithData',
  'selectedItemWithData',
  'unselectedItemWithNoData',
  'selectedItemWithNoData',
  'hoveredUnselectedItemWithData',
  'hoveredSelectedItemWithData',
  'hoveredUnselectedItemWithNoData',
  'hoveredSelectedItemWithNoData',
);

/** A style is an item `TimelineStyle`, and so is each of its elements within it: those are properties. */
export const c_oSer_TimelineStyles = numbered(
  'DefaultTimelineStyle',
  'TimelineStyle',
  'TimelineStyleName',
  // A byte: `timelineStyleElements`.
  'TimelineStyleElementType',
  // A place in `TimelineDxfs`.
  'TimelineStyleElementDxfId',
);
export const timelineStyleElements = numbered(
  'selectionLabel',
  'timeLevel',
  'periodLabel1',
  'periodLabel2',
  'selectedTimeBlock',
  'unselectedTimeBlock',
  'selectedTimeBlockSpace',
);
