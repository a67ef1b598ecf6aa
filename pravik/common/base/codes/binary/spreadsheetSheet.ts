import { numbered } from './numbered.ts';

// A sheet in a spreadsheet's binary. Items and properties are told apart as in `spreadsheetStyles.ts`; flags and words of a
// list are bytes, counts, places and ids 32 bits, measures doubles, texts UTF-16. References are texts in A1 form, several of
// them with blanks between.

/** The worksheets table, and the items of a sheet. Lists stand in a container: `Cols` holds `Col` items, and so on. */
export const c_oSerWorksheetsTypes = numbered(
  'Worksheet',
  'WorksheetProp',
  'Cols',
  'Col',
  'SheetFormatPr',
  'SheetViews',
  'SheetView',
  'SheetPr',
  'SheetData',
  // In the sheet data: the place of the record stream with the cells, 32 bits. The stream may lie behind them in the item.
  'XlsbPos',
  'Row',
  'SheetProtection',
  'ProtectedRanges',
  'ProtectedRange',
  'UserProtectedRanges',
  'AutoFilter',
  'SortState',
  // Each merged range is a text.
  'MergeCells',
  'MergeCell',
  'ConditionalFormatting',
  'DataValidations',
  'Hyperlinks',
  'Hyperlink',
  'PrintOptions',
  'PageMargins',
  'PageSetup',
  'HeaderFooter',
  'RowBreaks',
  'ColBreaks',
  'CellWatches',
  'CellWatch',
  'Drawings',
  'Drawing',
  // `Control` items of `c_oSerControlTypes`.
  'Controls',
  // Embedded objects: `Drawing` items, each with the picture of the object and with the object itself in `Source`.
  'OleObjects',
  'LegacyDrawingHF',
  'Comments',
  'Comment',
  // `Table` items of `c_oSer_TablePart`.
  'TableParts',
  // `SparklineGroup` items of `c_oSer_Sparkline`.
  'SparklineGroups',
  // Each pivot table is a list of `c_oSer_PivotTypes`.
  'PivotTables',
  'PivotTable',
  'Slicers',
  'Slicer',
  'TimelinesList',
  'Timelines',
  // The picture behind the cells: the name under which the editor finds it.
  'Picture',
  // Shapes of the older drawing language that embedded objects and controls need: XML in UTF-16.
  'LegacyDrawing',
  // Free: the named views were a text here.
  'NamedSheetViews',
  // Elements of the file that no item tells: XML in UTF-16, one element in each. They are to be written back as they are.
  'Source',
  // A `Views` item of `c_oSer_NamedSheetView`.
  'NamedViews',
);
/**
 * Views of a sheet that have filters of their own. Those of a view are `Filter` items, with a `Column` for each column, which
 * holds what it shows in `ColumnFilter` as `c_oSer_FilterColumn` does, and the look that a filter by color looks for.
 */
export const c_oSer_NamedSheetView = numbered(
  'Views',
  'View',
  'Name',
  'Id',
  'Filter',
  'FilterId',
  'Ref',
  'TableId',
  'Column',
  'ColId',
  'Dxf',
  'ColumnFilter',
);

/**
 * Properties. The state is a byte: `EVisibleType`. `IsChart` is there for sheets that are one chart and have no cells, and
 * `OlderKind`, a byte of `OlderSheetKind`, for those that only other programs still use as what they are.
 */
export const c_oSerWorksheetPropTypes = numbered('Name', 'SheetId', 'State', 'Ref', 'IsChart', 'OlderKind');
export const OlderSheetKind = numbered('dialog', 'macro', 'internationalMacro');
export const EVisibleType = numbered('visibleHidden', 'visibleVeryHidden', 'visibleVisible');

/** Properties. Widths are in characters of the default font. */
export const c_oSerWorksheetColTypes = numbered(
  'BestFit',
  'Hidden',
  'Max',
  'Min',
  'Style',
  'Width',
  'CustomWidth',
  'OutLevel',
  'Collapsed',
);
/** Properties. */
export const c_oSerSheetFormatPrTypes = numbered(
  'DefaultColWidth',
  'DefaultRowHeight',
  'BaseColWidth',
  'CustomHeight',
  'ZeroHeight',
  'OutlineLevelCol',
  'OutlineLevelRow',
);

export const c_oSer_SheetView = numbered(
  'ColorId',
  'DefaultGridColor',
  'RightToLeft',
  'ShowFormulas',
  'ShowGridLines',
  'ShowOutlineSymbols',
  'ShowRowColHeaders',
  'ShowRuler',
  'ShowWhiteSpace',
  'ShowZeros',
  'TabSelected',
  'TopLeftCell',
  'View',
  'WindowProtection',
  'WorkbookViewId',
  'ZoomScale',
  'ZoomScaleNormal',
  'ZoomScalePageLayoutView',
  'ZoomScaleSheetLayoutView',
  'Pane',
  // One for each pane that has one.
  'Selection',
);
export const SheetViewKind = numbered('normal', 'pageBreakPreview', 'pageLayout');
/** The state is a text of `c_oKwePaneState`. The splits of a frozen pane count columns and rows. */
export const c_oSer_Pane = numbered('ActivePane', 'State', 'TopLeftCell', 'XSplit', 'YSplit');
export const EActivePane = numbered('bottomLeft', 'bottomRight', 'topLeft', 'topRight');
export const c_oKwePaneState = { Frozen: 'frozen', FrozenSplit: 'frozenSplit', Split: 'split' } as const;
export const c_oSer_Selection = numbered('ActiveCell', 'ActiveCellId', 'Sqref', 'Pane');

export const c_oSer_SheetPr = numbered(
  'CodeName',
  'EnableFormatConditionsCalculation',
  'FilterMode',
  'Published',
  'SyncHorizontal',
  'SyncRef',
  'SyncVertical',
  'TransitionEntry',
  'TransitionEvaluation',
  'TabColor',
  'PageSetUpPr',
  'AutoPageBreaks',
  'FitToPage',
  'OutlinePr',
  'ApplyStyles',
  'ShowOutlineSymbols',
  'SummaryBelow',
  'SummaryRight',
);

/** An address elsewhere and a place within it; a link into the workbook has the place alone. */
export const c_oSerHyperlinkTypes = numbered('Ref', 'Hyperlink', 'Location', 'Tooltip');
export const c_nMaxHyperlinkLength = 2083;

// Printing.

/** Properties: millimetres. */
export const c_oSer_PageMargins = numbered('Left', 'Top', 'Right', 'Bottom', 'Header', 'Footer');
/** Properties. */
export const c_oSer_PrintOptions = numbered(
  'GridLines',
  'Headings',
  'GridLinesSet',
  'HorizontalCentered',
  'VerticalCentered',
);
/**
 * Properties. The paper is `PaperSize`, a key of `paperSizes`, or has a width and a height in millimetres; both are those of
 * the upright sheet. The orientation is a byte of `st_pagesetuporientation`.
 */
export const c_oSer_PageSetup = numbered(
  'BlackAndWhite',
  'CellComments',
  'Copies',
  'Draft',
  'Errors',
  'FirstPageNumber',
  'FitToHeight',
  'FitToWidth',
  'HorizontalDpi',
  'Orientation',
  'PageOrder',
  'PaperHeight',
  'PaperSize',
  'PaperWidth',
  'PaperUnits',
  'Scale',
  'UseFirstPageNumber',
  'UsePrinterDefaults',
  'VerticalDpi',
);
export const PrintedComments = numbered('none', 'asDisplayed', 'atEnd');
export const PrintedErrors = numbered('displayed', 'blank', 'dash', 'NA');
export const PrintedPageOrder = numbered('downThenOver', 'overThenDown');

/**
 * Sheets of paper by the numbers that files have for them: width and height in millimetres. Those that lie in the printer the
 * other way round are the same sheets.
 */
export const paperSizes: Readonly<Record<number, readonly [width: number, height: number]>> = {
  1: [215.9, 279.4],
  2: [215.9, 279.4],
  3: [279.4, 431.8],
  4: [431.8, 279.4],
  5: [215.9, 355.6],
  6: [139.7, 215.9],
  7: [184.15, 266.7],
  8: [297, 420],
  9: [210, 297],
  10: [210, 297],
  11: [148, 210],
  12: [250, 353],
  13: [176, 250],
  14: [215.9, 330.2],
  15: [215, 275],
  16: [254, 355.6],
  17: [279.4, 431.8],
  18: [215.9, 279.4],
  19: [98.4, 225.4],
  20: [104.8, 241.3],
  21: [114.3, 263.5],
  22: [120.7, 279.4],
  23: [127, 292.1],
  24: [431.8, 558.8],
  25: [558.8, 863.6],
  26: [863.6, 1117.6],
  27: [110, 220],
  28: [162, 229],
  29: [324, 458],
  30: [229, 324],
  31: [114, 162],
  32: [114, 229],
  33: [250, 353],
  34: [176, 250],
  35: [176, 125],
  36: [110, 230],
  37: [98.4, 190.5],
  38: [92.1, 165.1],
  39: [377.8, 279.4],
  40: [215.9, 304.8],
  41: [215.9, 330.2],
  42: [250, 353],
  43: [100, 148],
  50: [235.6, 304.8],
  51: [235.6, 381],
  52: [296.9, 457.2],
  53: [235.6, 322.3],
  54: [210.1, 279.4],
  55: [210, 297],
  56: [235.6, 304.8],
  57: [227, 356],
  58: [305, 487],
  59: [215.9, 322.3],
  60: [210, 330],
  61: [148, 210],
  62: [182, 257],
  63: [322, 445],
  64: [174, 235],
  65: [201, 276],
  66: [420, 594],
  67: [297, 420],
  68: [322, 445],
  69: [200, 148],
  70: [105, 148],
  71: [240, 332],
  72: [216, 277],
  73: [120, 235],
  74: [90, 205],
  75: [215.9, 279.4],
  76: [297, 420],
  77: [210, 297],
  78: [148, 210],
  79: [257, 364],
  80: [182, 257],
  81: [100, 148],
  82: [200, 148],
  83: [105, 148],
  84: [240, 332],
  85: [216, 277],
  86: [120, 235],
  87: [90, 205],
  88: [128, 182],
  89: [128, 182],
  90: [304.8, 279.4],
  91: [105, 235],
  92: [105, 235],
  93: [146, 215],
  94: [97, 151],
  95: [97, 151],
  96: [102, 165],
  97: [102, 176],
  98: [125, 176],
  99: [110, 208],
  100: [110, 220],
  101: [120, 230],
  102: [160, 230],
  103: [120, 309],
  104: [229, 324],
  105: [324, 458],
  106: [146, 215],
  107: [97, 151],
  108: [97, 151],
  109: [102, 165],
  110: [102, 176],
  111: [125, 176],
  112: [110, 208],
  113: [110, 220],
  114: [120, 230],
  115: [160, 230],
  116: [120, 309],
  117: [229, 324],
  118: [324, 458],
};

export const c_oSer_HeaderFooter = numbered(
  'AlignWithMargins',
  'DifferentFirst',
  'DifferentOddEven',
  'ScaleWithDoc',
  'EvenFooter',
  'EvenHeader',
  'FirstFooter',
  'FirstHeader',
  'OddFooter',
  'OddHeader',
);
export const c_oSer_RowColBreaks = numbered('Count', 'ManualBreakCount', 'Break', 'Id', 'Man', 'Max', 'Min', 'Pt');
/** `DrawingShape` holds records as `pptxDrawing` does. The id is that of the section: "LH", "CF", "RHFIRST", "LFEVEN" … */
export const c_oSer_LegacyDrawingHF = numbered('Drawings', 'Drawing', 'DrawingId', 'DrawingShape');

// Protection.

/** Properties. A flag that is set forbids. */
export const c_oSerSheetProtection = numbered(
  'AlgorithmName',
  'SpinCount',
  'HashValue',
  'SaltValue',
  'Password',
  'AutoFilter',
  'Content',
  'DeleteColumns',
  'DeleteRows',
  'FormatCells',
  'FormatColumns',
  'FormatRows',
  'InsertColumns',
  'InsertHyperlinks',
  'InsertRows',
  'Objects',
  'PivotTables',
  'Scenarios',
  'SelectLockedCells',
  'SelectUnlockedCells',
  'Sheet',
  'Sort',
);
/** Properties. */
export const c_oSerProtectedRangeTypes = numbered(
  'AlgorithmName',
  'SpinCount',
  'HashValue',
  'SaltValue',
  'Name',
  'SqRef',
  'SecurityDescriptor',
  'Password',
);
export const c_oSerUserProtectedRange = numbered(
  'UserProtectedRange',
  'Sqref',
  'Name',
  'Text',
  'User',
  'UsersGroup',
  'Type',
);
/** Properties. */
export const c_oSerUserProtectedRangeDesc = numbered('Name', 'Id', 'Type');
/** What somebody may do with the cells. Each includes those before it. */
export const c_oSerUserProtectedRangeType = numbered('notView', 'view', 'edit');
/** Properties. */
export const c_oSerCellWatch = numbered('R');

// Comments.

/**
 * A comment: properties. `Comments` holds one `CommentData` item of its own list. `ThreadedComment`, where it is there, says
 * the same of the same comment, and more of who wrote it and of the answers: it fills the one comment data of the record.
 * The cell counts from 0 on.
 */
export const c_oSer_Comments = numbered('Row', 'Col', 'CommentDatas', 'CommentData', 'ThreadedComment');
export const c_oSer_CommentData = numbered(
  'Text',
  'Time',
  'QVTime',
  'UserId',
  'UserName',
  'UserData',
  'QuoteText',
  'Replies',
  'Reply',
  'Solved',
  'Document',
  'Guid',
);
/** Mentions are `mention` items with the four numbers behind it. */
export const c_oSer_ThreadedComment = numbered(
  'dT',
  'personId',
  'id',
  'done',
  'text',
  'reply',
  'mention',
  'mentionpersonId',
  'mentionId',
  'startIndex',
  'length',
);

// Form controls.

/**
 * A control. `ControlAnchor` is a list of `c_oSer_DrawingType`, and `Shape` another that holds the drawing alone. The numbers
 * behind `Shape` are items of the control itself; list items are texts in `ItemLst`. `ObjectType` is a byte of `ControlKind`.
 */
export const c_oSerControlTypes = numbered(
  'Control',
  'ControlAnchor',
  'Name',
  'Shape',
  'AltText',
  'AutoFill',
  'AutoLine',
  'AutoPict',
  'Cf',
  'Dde',
  'DefaultSize',
  'Disabled',
  'LinkedCell',
  'ListFillRange',
  'Locked',
  'Macro',
  'Print',
  'RecalcAlways',
  'UiObject',
  'ObjectType',
  'Checked',
  'Colored',
  'DropLines',
  'DropStyle',
  'Dx',
  'EditVal',
  'FirstButton',
  'FmlaGroup',
  'FmlaLink',
  'FmlaRange',
  'FmlaTxbx',
  'Horiz',
  'Inc',
  'JustLastX',
  'LockText',
  'Max',
  'Min',
  'MultiLine',
  'MultiSel',
  'NoThreeD',
  'NoThreeD2',
  'Page',
  'PasswordEdit',
  'Sel',
  'SelType',
  'TextHAlign',
  'TextVAlign',
  'Val',
  'VerticalBar',
  'WidthMin',
  'ItemLst',
  'Item',
  // How many drawings and controls lie beneath it; it lies above all where that isn't told. Embedded objects don't count.
  'Place',
);
export const ControlKind = numbered(
  'Button',
  'CheckBox',
  'Drop',
  'Dialog',
  'EditBox',
  'GBox',
  'Label',
  'List',
  'Radio',
  'Scroll',
  'Spin',
);
export const ControlChecked = numbered('Unchecked', 'Checked', 'Mixed');
export const ControlDropStyle = numbered('combo', 'comboedit', 'simple');
export const ControlSelection = numbered('single', 'multi', 'extended');
export const ControlTextHAlign = numbered('left', 'center', 'right', 'justify', 'distributed');
export const ControlTextVAlign = numbered('top', 'center', 'bottom', 'justify', 'distributed');
export const ControlEditValidation = numbered('text', 'integer', 'number', 'reference', 'formula');
