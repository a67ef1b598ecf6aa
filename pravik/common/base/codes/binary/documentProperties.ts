import { artBorders } from './artBorders.ts';
import { numbered } from './numbered.ts';

// The binary of a text document: formatting of text, paragraphs, tables, sections and lists. Flags are bytes of 0 and 1;
// a name that ends in its unit tells it, and other lengths are twips.

/**
 * Formatting of text, a property list. Sizes are half points. A theme colour stands beside the plain one, and so do the
 * other records that files know and the model has no field for.
 */
export const c_oSerProp_rPrType = numbered(
  'RStyle',
  'FontAscii',
  'FontHAnsi',
  'FontAE',
  'FontCS',
  'FontHint',
  'FontAsciiTheme',
  'FontHAnsiTheme',
  'FontAETheme',
  'FontCSTheme',
  'Bold',
  'BoldCs',
  'Italic',
  'ItalicCs',
  'Caps',
  'SmallCaps',
  'Strikeout',
  'DoubleStrikeout',
  'Outline',
  'Shadow',
  'Emboss',
  'Imprint',
  'NoProof',
  'SnapToGrid',
  'Vanish',
  'WebHidden',
  'Color',
  'ColorTheme',
  'SpacingTwips',
  'WidthPercent',
  'KernHps',
  'PositionHps',
  'FontSize',
  'FontSizeCs',
  // A colour, and a flag for "none".
  'HighLight',
  'HighLightNone',
  // A byte of `UnderlineKind`: whatever is not none is underlined.
  'Underline',
  'UnderlineColor',
  'UnderlineColorTheme',
  'Effect',
  'Border',
  'Shd',
  'FitText',
  'FitTextId',
  'VertAlign',
  'RTL',
  'CS',
  'Emphasis',
  'Lang',
  'LangEA',
  'LangBidi',
  'EastAsianLayout',
  'SpecVanish',
  'OMath',
  // Drawing records: a line and a fill of the presentation binary.
  'TextOutline',
  'TextFill',
  'Ligatures',
  'NumForm',
  'NumSpacing',
  'StylisticSet',
  'CntxtAlts',
  'TextEffects',
  // Tracked changes: of the properties, and of the mark of a paragraph.
  'rPrChange',
  'Ins',
  'Del',
  'MoveFrom',
  'MoveTo',
  // What stood around the text in the file, as letters.
  'Around',
);

export const UnderlineKind = numbered(
  'none',
  'single',
  'words',
  'double',
  'thick',
  'dotted',
  'dottedHeavy',
  'dash',
  'dashedHeavy',
  'dashLong',
  'dashLongHeavy',
  'dotDash',
  'dashDotHeavy',
  'dotDotDash',
  'dashDotDotHeavy',
  'wave',
  'wavyHeavy',
  'wavyDouble',
);
export const TextAnimation = numbered(
  'none',
  'blinkBackground',
  'lights',
  'antsBlack',
  'antsRed',
  'shimmer',
  'sparkle',
);
export const EmphasisMark = numbered('none', 'dot', 'comma', 'circle', 'underDot');
export const c_oSerEastAsianLayout = numbered('Id', 'Combine', 'CombineBrackets', 'Vert', 'VertCompress');
export const CombineBrackets = numbered('none', 'round', 'square', 'angle', 'curly');
export const NumeralForm = numbered('default', 'lining', 'oldStyle');
export const NumeralSpacing = numbered('default', 'proportional', 'tabular');

/** Formatting of a paragraph, a property list. */
export const c_oSerProp_pPrType = numbered(
  'PStyle',
  'KeepNext',
  'KeepLines',
  'PageBreakBefore',
  'FramePr',
  'WidowControl',
  'NumPr',
  'NumPr_lvl',
  'NumPr_id',
  'SuppressLineNumbers',
  'pBdr',
  'Shd',
  'Tab',
  'Tab_Item',
  'Tab_Item_Val',
  'Tab_Item_PosTwips',
  'Tab_Item_Leader',
  'Tab_Item_Pos',
  'Tab_Item_Val_deprecated',
  'SuppressAutoHyphens',
  'Kinsoku',
  'WordWrap',
  'OverflowPunct',
  'TopLinePunct',
  'AutoSpaceDE',
  'AutoSpaceDN',
  'Bidi',
  'AdjustRightInd',
  'SnapToGrid',
  'Spacing',
  'Spacing_Line',
  'Spacing_LineTwips',
  'Spacing_LineRule',
  'Spacing_Before',
  'Spacing_BeforeTwips',
  'Spacing_After',
  'Spacing_AfterTwips',
  'Spacing_BeforeAuto',
  'Spacing_AfterAuto',
  'Spacing_BeforeLines',
  'Spacing_AfterLines',
  'Ind',
  'Ind_Left',
  'Ind_Right',
  'Ind_FirstLine',
  'Ind_LeftTwips',
  'Ind_RightTwips',
  'Ind_FirstLineTwips',
  // Indents in hundredths of a character.
  'Ind_LeftChars',
  'Ind_RightChars',
  'Ind_FirstLineChars',
  'ContextualSpacing',
  'MirrorIndents',
  'SuppressOverlap',
  'Jc',
  'TextDirection',
  'TextAlignment',
  'TextboxTightWrap',
  'OutlineLvl',
  'DivId',
  'CnfStyle',
  'pPr_rPr',
  'SectPr',
  'pPrChange',
  // How a changed list stood before, in plain letters.
  'NumberingChange',
  'Ins',
  'Around',
);

/** Alignments that only files tell from the usual ones (`align_…`), behind whose numbers theirs begin. */
export const FileAlignment = {
  start: 16,
  end: 17,
  numTab: 18,
  lowKashida: 19,
  mediumKashida: 20,
  highKashida: 21,
  thaiDistribute: 22,
} as const;

export const FontAlignment = numbered('auto', 'top', 'center', 'baseline', 'bottom');
export const TightWrapLines = numbered('none', 'allLines', 'firstAndLastLine', 'firstLineOnly', 'lastLineOnly');

export const c_oSerFramePrType = numbered(
  'DropCap',
  'Lines',
  'W',
  'H',
  'HRule',
  'HSpace',
  'VSpace',
  'HAnchor',
  'VAnchor',
  'X',
  'Y',
  'XAlign',
  'YAlign',
  'Wrap',
  'AnchorLock',
);

/** Around paragraphs, tables and cells: one item for each side. */
export const c_oSerBordersType = numbered(
  'left',
  'top',
  'right',
  'bottom',
  'insideV',
  'insideH',
  'between',
  // Across a cell, and beside the pages of a document with two sides.
  'tl2br',
  'tr2bl',
  'bar',
);

export const c_oSerBorderType = numbered(
  'Color',
  'ColorTheme',
  'Space',
  'SpacePoint',
  'Size',
  'Size8Point',
  'Value',
  'ValueType',
  'Shadow',
  'Frame',
);

/** The kinds of border lines by their long codes. */
export const borderKinds = [
  'none',
  'single',
  'thick',
  'double',
  'dotted',
  'dashed',
  'dotDash',
  'dotDotDash',
  'triple',
  'thinThickSmallGap',
  'thickThinSmallGap',
  'thinThickThinSmallGap',
  'thinThickMediumGap',
  'thickThinMediumGap',
  'thinThickThinMediumGap',
  'thinThickLargeGap',
  'thickThinLargeGap',
  'thinThickThinLargeGap',
  'wave',
  'doubleWave',
  'dashSmallGap',
  'dashDotStroked',
  'threeDEmboss',
  'threeDEngrave',
  'outset',
  'inset',
] as const;
/** All kinds of borders by their long codes: behind the lines, those that are made of pictures. */
export const allBorderKinds: readonly string[] = [...borderKinds, ...artBorders];
/** Takes away an inherited border. */
export const border_Nil = -1;

export const c_oSerShdType = numbered('Value', 'Color', 'ColorTheme', 'Fill', 'FillTheme');

/** A colour of the theme: the tint and the shade are bytes, 255 for none. */
export const c_oSer_ColorThemeType = numbered('Auto', 'Color', 'Tint', 'Shade');
export const EThemeColor = numbered(
  'themecolorAccent1',
  'themecolorAccent2',
  'themecolorAccent3',
  'themecolorAccent4',
  'themecolorAccent5',
  'themecolorAccent6',
  'themecolorBackground1',
  'themecolorBackground2',
  'themecolorDark1',
  'themecolorDark2',
  'themecolorFollowedHyperlink',
  'themecolorHyperlink',
  'themecolorLight1',
  'themecolorLight2',
  'themecolorNone',
  'themecolorText1',
  'themecolorText2',
);

// Styles.

export const c_oSer_st = numbered('DefpPr', 'DefrPr', 'Styles', 'LatentStyles');
export const c_oSer_sts = numbered(
  'Style',
  'Id',
  'Type',
  'Name',
  'Aliases',
  'BasedOn',
  'Next',
  'Link',
  'AutoRedefine',
  'Hidden',
  'UiPriority',
  'SemiHidden',
  'UnhideWhenUsed',
  'QFormat',
  'Locked',
  'Personal',
  'PersonalCompose',
  'PersonalReply',
  // Whether it is the style of what names none, and whether it is none of the format's own.
  'Default',
  'Custom',
  'ParaPr',
  'TextPr',
  'TablePr',
  'RowPr',
  'CellPr',
  'TblStylePr',
);
export const styletype_Paragraph = 1;
export const styletype_Numbering = 2;
export const styletype_Table = 3;
export const styletype_Character = 4;

export const c_oSerProp_tblStylePrType = numbered('Type', 'RunPr', 'ParPr', 'TblPr', 'TrPr', 'TcPr');
/** The parts of a table that a style formats apart. */
export const TableStyleRegion = numbered(
  'wholeTable',
  'firstRow',
  'lastRow',
  'firstCol',
  'lastCol',
  'band1Vert',
  'band2Vert',
  'band1Horz',
  'band2Horz',
  'neCell',
  'nwCell',
  'seCell',
  'swCell',
);

/** How the built-in styles that a document does not hold are shown: the defaults, then the exceptions by name. */
export const c_oSerLatentStyles = numbered(
  'DefLockedState',
  'DefUIPriority',
  'DefSemiHidden',
  'DefUnhideWhenUsed',
  'DefQFormat',
  'Count',
  'Exception',
  'Name',
  'Locked',
  'UiPriority',
  'SemiHidden',
  'UnhideWhenUsed',
  'QFormat',
);

// Tables.

export const c_oSerDocTableType = numbered(
  'tblPr',
  'tblGrid',
  'tblGrid_Item',
  'tblGrid_ItemTwips',
  'tblGridChange',
  'Content',
  'Row',
  'Row_Pr',
  'Row_Content',
  'Cell',
  'Cell_Pr',
  'Cell_Content',
  'Sdt',
  // Table properties that hold for one row alone.
  'Row_TablePr',
  // Marks that stand between rows or cells: items of `c_oSerParType`.
  'Marks',
);

export const c_oSerProp_tblPrType = numbered(
  'Style',
  'tblpPr',
  'tblpPr2',
  'Overlap',
  'BidiVisual',
  'RowBandSize',
  'ColBandSize',
  'TableW',
  'Jc',
  'TableCellSpacing',
  'TableInd',
  'TableBorders',
  'Shd',
  'Layout',
  'CellMar',
  'Look',
  'tblCaption',
  'tblDescription',
  'tblPrChange',
  'Around',
);
export const c_oSer_tblpPrType = numbered('Page', 'X', 'Y', 'Paddings');
export const c_oSer_tblpPrType2 = numbered(
  'HorzAnchor',
  'TblpX',
  'TblpXTwips',
  'TblpXSpec',
  'VertAnchor',
  'TblpY',
  'TblpYTwips',
  'TblpYSpec',
  'Paddings',
);
export const c_oSerPaddingType = numbered(
  'left',
  'top',
  'right',
  'bottom',
  'leftTwips',
  'topTwips',
  'rightTwips',
  'bottomTwips',
);
export const c_oSerMarginsType = numbered('left', 'top', 'right', 'bottom');
/** `WDocx` counts in the unit of its kind: twips, or fiftieths of a percent. */
export const c_oSerWidthType = numbered('Type', 'W', 'WDocx');

export const c_oSerProp_rowPrType = numbered(
  'CnfStyle',
  'DivId',
  'Before',
  'GridBefore',
  'WBefore',
  'After',
  'GridAfter',
  'WAfter',
  'CantSplit',
  'Height',
  'Height_Rule',
  'Height_Value',
  'Height_ValueTwips',
  'TableHeader',
  'TableCellSpacing',
  'Jc',
  'Hidden',
  'Ins',
  'Del',
  'trPrChange',
  'Around',
);
export const c_oSerProp_cellPrType = numbered(
  'CnfStyle',
  'TableCellW',
  'GridSpan',
  'HMerge',
  'VMerge',
  'CellBorders',
  'Shd',
  'NoWrap',
  'CellMar',
  'TextDirection',
  'FitText',
  'VAlign',
  'HideMark',
  'CellIns',
  'CellDel',
  'CellMerge',
  'tcPrChange',
  'Around',
);

// Sections.

export const c_oSerProp_secPrType = numbered(
  'headers',
  'footers',
  'hdrftrelem',
  'footnotePr',
  'endnotePr',
  'setting',
  'pgSz',
  'pgMar',
  'paperSrc',
  'pgBorders',
  'lnNumType',
  'pageNumType',
  'cols',
  'formProt',
  'vAlign',
  'noEndnote',
  'textDirection',
  'bidi',
  'rtlGutter',
  'docGrid',
  'sectPrChange',
);
export const c_oSerProp_secPrSettingsType = numbered('titlePg', 'EvenAndOddHeaders', 'SectionType');
export const ESectionMark = numbered(
  'sectionmarkContinuous',
  'sectionmarkEvenPage',
  'sectionmarkNextColumn',
  'sectionmarkNextPage',
  'sectionmarkOddPage',
);
/** Where a section begins. Files have other numbers for it (`ESectionMark`). */
export const c_oKweSectionBreakType = numbered('Continuous', 'NextPage', 'EvenPage', 'OddPage', 'Column');
export const c_oSer_pgSzType = numbered('W', 'H', 'WTwips', 'HTwips', 'Orientation', 'Code');
export const c_oKwePageOrientation = numbered('PagePortrait', 'PageLandscape');
export const c_oSer_pgMarType = numbered(
  'Left',
  'Top',
  'Right',
  'Bottom',
  'Header',
  'Footer',
  'LeftTwips',
  'TopTwips',
  'RightTwips',
  'BottomTwips',
  'HeaderTwips',
  'FooterTwips',
  'GutterTwips',
);
export const c_oSerPaperSource = numbered('First', 'Other');
export const c_oSerPageBorders = numbered(
  'Display',
  'OffsetFrom',
  'ZOrder',
  'Bottom',
  'Left',
  'Right',
  'Top',
  'Color',
  'Space',
  'Sz',
  'ColorTheme',
  'Val',
  // The kind of line by its long code, where `Val` tells only whether there is one.
  'ValueType',
  'Shadow',
  'Frame',
);
export const section_borders_DisplayAllPages = 0;
export const section_borders_DisplayFirstPage = 1;
export const section_borders_DisplayNotFirstPage = 2;
export const section_borders_OffsetFromPage = 0;
export const section_borders_OffsetFromText = 1;
export const section_borders_ZOrderBack = 0;
export const section_borders_ZOrderFront = 1;

/** `Distance` is in twips. */
export const c_oSerProp_secPrLineNumType = numbered('CountBy', 'Distance', 'Restart', 'Start');
export const c_oKweLineNumberRestartType = numbered('Continuous', 'NewPage', 'NewSection');
/** Which sections a command is meant for: that with the cursor, those from there on, or all. */
export const c_oKweSectionApplyType = numbered('Current', 'ToEnd', 'All');
export const c_oSerProp_secPrPageNumType = numbered('start', 'fmt', 'chapStyle', 'chapSep');
export const ChapterSeparator = numbered('colon', 'emDash', 'enDash', 'hyphen', 'period');
export const c_oSerProp_Columns = numbered('EqualWidth', 'Num', 'Sep', 'Space', 'Column', 'ColumnSpace', 'ColumnW');
/** The grid of lines and characters of East Asian pages: the pitch of lines in twips, that of characters in 4096ths of a point. */
export const c_oSerDocGrid = numbered('Type', 'LinePitch', 'CharSpace');
export const DocGridKind = numbered('default', 'lines', 'linesAndChars', 'snapToChars');

export const hdrftr_Header = 1;
export const hdrftr_Footer = 2;

export const section_footnote_RestartContinuous = 0;
export const section_footnote_RestartEachSect = 1;
export const section_footnote_RestartEachPage = 2;
export const c_oKweFootnotePos = numbered('BeneathText', 'DocEnd', 'PageBottom', 'SectEnd');
export const c_oKweEndnotePos = numbered('DocEnd', 'SectEnd');

// Lists.

export const c_oSerNumTypes = numbered(
  'AbstractNums',
  'AbstractNum',
  'AbstractNum_Id',
  'AbstractNum_Type',
  'AbstractNum_Lvls',
  'Lvl',
  'lvl_Format',
  'lvl_Jc',
  'lvl_LvlText',
  'lvl_LvlTextItemText',
  'lvl_LvlTextItemNum',
  'lvl_Restart',
  'lvl_Start',
  'lvl_Suff',
  'lvl_PStyle',
  'lvl_ParaPr',
  'lvl_TextPr',
  'lvl_Legacy',
  'lvl_IsLgl',
  'lvl_Ilvl',
  'lvl_PicBulletId',
  'lvl_Tentative',
  'lvl_Tplc',
  'NumFmtVal',
  'NumFmtFormat',
  'Legacy',
  'LegacyIndent',
  'LegacySpace',
  'NumStyleLink',
  'StyleLink',
  'Nsid',
  'Tmpl',
  'AbstractNum_Name',
  'Nums',
  'Num',
  'Num_ANumId',
  'Num_NumId',
  'Num_LvlOverride',
  'ILvl',
  'StartOverride',
  'PicBullets',
  'PicBullet',
  'PicBullet_Id',
  'PicBullet_Drawing',
);
export const MultiLevelKind = numbered('singleLevel', 'multilevel', 'hybridMultilevel');
