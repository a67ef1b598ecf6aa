// The numbers under which changes travel in the change log. The upper half names the changed class, the lower half the
// change. A number once used keeps its meaning for good: append, never renumber.

export const historyitem_TableId_Description = 0x0001_0001;
/**
 * The halves come apart with a shift and a mask: this number is 65538 in decimal, 65538 >> 16 is
 * 1, and 65538 & 0xffff is 2. The underscore is a separator for readers and doesn't change the
 * value. Two exports with the same number would still compile, so a new number has to be compared
 * with those already there.
 */
export const historyitem_TableId_Add = 0x0001_0002;

/**
 * The lower half starts again at 1 under each upper half. This change and DocumentContent_AddItem
 * below are both change 1, and the upper halves 0002 and 0003 alone keep them apart, so code must
 * compare the whole number.
 */
export const historyitem_Document_AddItem = 0x0002_0001;
export const historyitem_Document_DefaultTab = 0x0002_0002;
export const historyitem_Document_EvenAndOddHeaders = 0x0002_0003;
export const historyitem_Document_MathSettings = 0x0002_0004;
export const historyitem_Document_RemoveItem = 0x0002_0005;
/**
 * Names with Settings_ have no range of their own: EndnotePos (000d) and Background (000e) stand
 * between TrackRevisions (000c) and DisplayBackground (000f). A test for a range of numbers would
 * take in changes that aren't named as settings.
 */
export const historyitem_Document_Settings_AutoHyphenation = 0x0002_0006;
export const historyitem_Document_Settings_ConsecutiveHyphenLimit = 0x0002_0007;
export const historyitem_Document_Settings_DoNotHyphenateCaps = 0x0002_0008;
export const historyitem_Document_Settings_GutterAtTop = 0x0002_0009;
/**
 * The count is hexadecimal: after 0009 comes 000a, and 0010 further down is the sixteenth change,
 * not the tenth.
 */
export const historyitem_Document_Settings_HyphenationZone = 0x0002_000a;
export const historyitem_Document_Settings_MirrorMargins = 0x0002_000b;
export const historyitem_Document_Settings_TrackRevisions = 0x0002_000c;
export const historyitem_Document_EndnotePos = 0x0002_000d;
export const historyitem_Document_Background = 0x0002_000e;
export const historyitem_Document_Settings_DisplayBackground = 0x0002_000f;
export const historyitem_Document_Protection = 0x0002_0010;
export const historyitem_Document_SdtSettings = 0x0002_0011;
export const historyitem_Document_SpecialFormsSettings = 0x0002_0012;
export const historyitem_Document_Macros = 0x0002_0013;

export const historyitem_DocumentContent_AddItem = 0x0003_0001;
/**
 * Adding is change 1 here as in Document, Paragraph and ParaRun, but removing has no common
 * number: it is 2 here, 5 in Document, 000a in Paragraph and 000d in ParaRun. The number of a
 * removal can't be worked out from that of its counterpart.
 */
export const historyitem_DocumentContent_RemoveItem = 0x0003_0002;

export const historyitem_Paragraph_AddItem = 0x0004_0001;
/**
 * The sides of a border have no common order across the classes. Here they run Between, Bottom,
 * Left, Right, Top; in Section they run Top, Left, Right, Bottom. Code that walks over the sides
 * needs a table for each class instead of an offset from the first number.
 */
export const historyitem_Paragraph_Borders_Between = 0x0004_0002;
export const historyitem_Paragraph_Borders_Bottom = 0x0004_0003;
export const historyitem_Paragraph_Borders_Left = 0x0004_0004;
export const historyitem_Paragraph_Borders_Right = 0x0004_0005;
export const historyitem_Paragraph_Borders_Top = 0x0004_0006;
export const historyitem_Paragraph_Numbering = 0x0004_0007;
export const historyitem_Paragraph_PStyle = 0x0004_0008;
export const historyitem_Paragraph_Pr = 0x0004_0009;
export const historyitem_Paragraph_RemoveItem = 0x0004_000a;
/**
 * Colour, Unifill and value of the shading have a number each, and Shd (000f) is a fourth one.
 * Code that looks for changes of the shading has to know all four. They aren't one run, as
 * SectionPr (000e) stands between them.
 */
export const historyitem_Paragraph_Shd_Color = 0x0004_000b;
export const historyitem_Paragraph_Shd_Unifill = 0x0004_000c;
export const historyitem_Paragraph_Shd_Value = 0x0004_000d;
export const historyitem_Paragraph_SectionPr = 0x0004_000e;
export const historyitem_Paragraph_Shd = 0x0004_000f;
/**
 * PrChange and PrReviewInfo are 0010 and 0011 here, but 0031 and 0030 in ParaRun. The order of the
 * pair is turned round there, so an offset that is right for one class is wrong for the other.
 */
export const historyitem_Paragraph_PrChange = 0x0004_0010;
export const historyitem_Paragraph_PrReviewInfo = 0x0004_0011;
/**
 * Each of the three indents has its own number, while Spacing (001e) and Tabs (0016) have one
 * apiece. So the number alone tells which indent has changed, but not which part of the spacing.
 */
export const historyitem_Paragraph_Ind_First = 0x0004_0012;
export const historyitem_Paragraph_Ind_Left = 0x0004_0013;
export const historyitem_Paragraph_Ind_Right = 0x0004_0014;
export const historyitem_Paragraph_Align = 0x0004_0015;
export const historyitem_Paragraph_Tabs = 0x0004_0016;
export const historyitem_Paragraph_SuppressLineNumbers = 0x0004_0017;
export const historyitem_Paragraph_Bidi = 0x0004_0018;
export const historyitem_Paragraph_ContextualSpacing = 0x0004_0019;
export const historyitem_Paragraph_KeepLines = 0x0004_001a;
export const historyitem_Paragraph_KeepNext = 0x0004_001b;
export const historyitem_Paragraph_PageBreakBefore = 0x0004_001c;
export const historyitem_Paragraph_WidowControl = 0x0004_001d;
export const historyitem_Paragraph_Spacing = 0x0004_001e;
export const historyitem_Paragraph_FramePr = 0x0004_001f;
export const historyitem_Paragraph_Bullet = 0x0004_0020;
export const historyitem_Paragraph_PresentationPr_Level = 0x0004_0021;
export const historyitem_Paragraph_DefaultTabSize = 0x0004_0022;
export const historyitem_Paragraph_OutlineLvl = 0x0004_0023;
export const historyitem_Paragraph_DefaultRunPr = 0x0004_0024;

export const historyitem_ParaRun_AddItem = 0x0005_0001;
/**
 * Three languages of a run have their own numbers here, and Lang (002f) is a further one. The
 * fonts are numbered in the same way: 0008 to 000c for single entries, then RFonts (002a) and the
 * theme fonts up to 002e. Whoever handles one of these properties has to look in both places.
 */
export const historyitem_ParaRun_Lang_Bidi = 0x0005_0002;
export const historyitem_ParaRun_Lang_EastAsia = 0x0005_0003;
export const historyitem_ParaRun_Lang_Val = 0x0005_0004;
export const historyitem_ParaRun_MathAlnAt = 0x0005_0005;
export const historyitem_ParaRun_MathForcedBreak = 0x0005_0006;
export const historyitem_ParaRun_MathStyle = 0x0005_0007;
export const historyitem_ParaRun_RFonts_Ascii = 0x0005_0008;
export const historyitem_ParaRun_RFonts_CS = 0x0005_0009;
export const historyitem_ParaRun_RFonts_EastAsia = 0x0005_000a;
export const historyitem_ParaRun_RFonts_HAnsi = 0x0005_000b;
export const historyitem_ParaRun_RFonts_Hint = 0x0005_000c;
export const historyitem_ParaRun_RemoveItem = 0x0005_000d;
export const historyitem_ParaRun_ReviewType = 0x0005_000e;
export const historyitem_ParaRun_TextPr = 0x0005_000f;
/**
 * Don't turn a change of ParaRun into one of TextPr by swapping the upper half. Bold is
 * 0x0005_0010 here, but 0x0006_0010 is TextPr_Underline; bold is 0x0006_000b there.
 */
export const historyitem_ParaRun_Bold = 0x0005_0010;
/**
 * Bold, italic and font size have a second number with CS, for complex scripts. WordprocessingML
 * keeps these settings apart from the ordinary ones in the same way, so a change of one leaves the
 * other as it is.
 */
export const historyitem_ParaRun_BoldCS = 0x0005_0011;
export const historyitem_ParaRun_Italic = 0x0005_0012;
export const historyitem_ParaRun_ItalicCS = 0x0005_0013;
export const historyitem_ParaRun_Strikeout = 0x0005_0014;
export const historyitem_ParaRun_DStrikeout = 0x0005_0015;
export const historyitem_ParaRun_Underline = 0x0005_0016;
export const historyitem_ParaRun_FontSize = 0x0005_0017;
export const historyitem_ParaRun_FontSizeCS = 0x0005_0018;
export const historyitem_ParaRun_Color = 0x0005_0019;
export const historyitem_ParaRun_Unifill = 0x0005_001a;
export const historyitem_ParaRun_TextFill = 0x0005_001b;
export const historyitem_ParaRun_TextOutline = 0x0005_001c;
export const historyitem_ParaRun_VertAlign = 0x0005_001d;
export const historyitem_ParaRun_HighLight = 0x0005_001e;
export const historyitem_ParaRun_HighlightColor = 0x0005_001f;
export const historyitem_ParaRun_RStyle = 0x0005_0020;
export const historyitem_ParaRun_Spacing = 0x0005_0021;
export const historyitem_ParaRun_Caps = 0x0005_0022;
export const historyitem_ParaRun_SmallCaps = 0x0005_0023;
export const historyitem_ParaRun_Position = 0x0005_0024;
/**
 * The shading of a run has this one number, where a paragraph has four. The number doesn't tell
 * which part of the shading is different.
 */
export const historyitem_ParaRun_Shd = 0x0005_0025;
export const historyitem_ParaRun_CS = 0x0005_0026;
export const historyitem_ParaRun_RTL = 0x0005_0027;
export const historyitem_ParaRun_Vanish = 0x0005_0028;
export const historyitem_ParaRun_Ligatures = 0x0005_0029;
export const historyitem_ParaRun_RFonts = 0x0005_002a;
export const historyitem_ParaRun_RFonts_AsciiTheme = 0x0005_002b;
export const historyitem_ParaRun_RFonts_HAnsiTheme = 0x0005_002c;
export const historyitem_ParaRun_RFonts_CSTheme = 0x0005_002d;
export const historyitem_ParaRun_RFonts_EastAsiaTheme = 0x0005_002e;
export const historyitem_ParaRun_Lang = 0x0005_002f;
export const historyitem_ParaRun_PrReviewInfo = 0x0005_0030;
export const historyitem_ParaRun_PrChange = 0x0005_0031;
export const historyitem_ParaRun_OnStartSplit = 0x0005_0032;
export const historyitem_ParaRun_OnEndSplit = 0x0005_0033;
export const historyitem_ParaRun_MathPrp = 0x0005_0034;
export const historyitem_ParaRun_MathMetaData = 0x0005_0035;
export const historyitem_ParaRun_UnderlineKind = 0x0005_0036;
export const historyitem_ParaRun_Bdr = 0x0005_0037;

/**
 * TextPr has many of the properties of ParaRun again, under its own upper half and in another
 * order: Lang is the first change here and 002f there. Support for a property that both have needs
 * two numbers, one from each block.
 */
export const historyitem_TextPr_Lang = 0x0006_0001;
export const historyitem_TextPr_Lang_Bidi = 0x0006_0002;
export const historyitem_TextPr_Lang_EastAsia = 0x0006_0003;
export const historyitem_TextPr_Lang_Val = 0x0006_0004;
export const historyitem_TextPr_RFonts_Ascii = 0x0006_0005;
export const historyitem_TextPr_RFonts_CS = 0x0006_0006;
export const historyitem_TextPr_RFonts_EastAsia = 0x0006_0007;
export const historyitem_TextPr_RFonts_HAnsi = 0x0006_0008;
export const historyitem_TextPr_RFonts_Hint = 0x0006_0009;
export const historyitem_TextPr_Value = 0x0006_000a;
export const historyitem_TextPr_Bold = 0x0006_000b;
export const historyitem_TextPr_BoldCS = 0x0006_000c;
export const historyitem_TextPr_Italic = 0x0006_000d;
export const historyitem_TextPr_ItalicCS = 0x0006_000e;
export const historyitem_TextPr_Strikeout = 0x0006_000f;
export const historyitem_TextPr_Underline = 0x0006_0010;
export const historyitem_TextPr_FontSize = 0x0006_0011;
export const historyitem_TextPr_FontSizeCS = 0x0006_0012;
export const historyitem_TextPr_Color = 0x0006_0013;
export const historyitem_TextPr_Unifill = 0x0006_0014;
export const historyitem_TextPr_VertAlign = 0x0006_0015;
export const historyitem_TextPr_HighLight = 0x0006_0016;
export const historyitem_TextPr_HighlightColor = 0x0006_0017;
export const historyitem_TextPr_RStyle = 0x0006_0018;
export const historyitem_TextPr_Spacing = 0x0006_0019;
/**
 * Double strikeout stands apart from Strikeout (000f) here, whereas in ParaRun the two follow each
 * other as 0014 and 0015.
 */
export const historyitem_TextPr_DStrikeout = 0x0006_001a;
export const historyitem_TextPr_Caps = 0x0006_001b;
export const historyitem_TextPr_SmallCaps = 0x0006_001c;
export const historyitem_TextPr_Position = 0x0006_001d;
/**
 * From here to RFonts_EastAsiaTheme the order is that of ParaRun, twelve places lower: 001e to
 * 0022 here, 002a to 002e there. This holds for these five alone; RFonts_Ascii, for example, is
 * 0005 here and 0008 there.
 */
export const historyitem_TextPr_RFonts = 0x0006_001e;
export const historyitem_TextPr_RFonts_AsciiTheme = 0x0006_001f;
export const historyitem_TextPr_RFonts_HAnsiTheme = 0x0006_0020;
export const historyitem_TextPr_RFonts_CSTheme = 0x0006_0021;
export const historyitem_TextPr_RFonts_EastAsiaTheme = 0x0006_0022;
export const historyitem_TextPr_TextFill = 0x0006_0023;
export const historyitem_TextPr_TextOutline = 0x0006_0024;

export const historyitem_Hyperlink_AddItem = 0x0007_0001;
export const historyitem_Hyperlink_RemoveItem = 0x0007_0002;
export const historyitem_Hyperlink_Value = 0x0007_0003;

/**
 * Headers and footers have six numbers, one for each pairing of header or footer with first, even
 * or default pages. Those of the first page are 0001 and 0002, footer before header; the other
 * four are 000d to 0010, headers before footers.
 */
export const historyitem_Section_Footer_First = 0x0008_0001;
export const historyitem_Section_Header_First = 0x0008_0002;
export const historyitem_Section_LnNumType = 0x0008_0003;
export const historyitem_Section_Type = 0x0008_0004;
export const historyitem_Section_PageSize = 0x0008_0005;
export const historyitem_Section_PageMargins = 0x0008_0006;
export const historyitem_Section_PageOrient = 0x0008_0007;
export const historyitem_Section_PageMarginHeader = 0x0008_0008;
export const historyitem_Section_PageMarginFooter = 0x0008_0009;
export const historyitem_Section_Gutter = 0x0008_000a;
export const historyitem_Section_GutterRTL = 0x0008_000b;
export const historyitem_Section_TitlePage = 0x0008_000c;
export const historyitem_Section_Header_Even = 0x0008_000d;
export const historyitem_Section_Header_Default = 0x0008_000e;
export const historyitem_Section_Footer_Even = 0x0008_000f;
export const historyitem_Section_Footer_Default = 0x0008_0010;
/**
 * Besides the four sides, a section's page borders have numbers for Display, OffsetFrom and
 * ZOrder. These say something about the whole frame, so code that handles page borders has to
 * cover 0011 to 0017 and not the sides alone.
 */
export const historyitem_Section_Borders_Top = 0x0008_0011;
export const historyitem_Section_Borders_Left = 0x0008_0012;
export const historyitem_Section_Borders_Right = 0x0008_0013;
export const historyitem_Section_Borders_Bottom = 0x0008_0014;
export const historyitem_Section_Borders_Display = 0x0008_0015;
export const historyitem_Section_Borders_OffsetFrom = 0x0008_0016;
export const historyitem_Section_Borders_ZOrder = 0x0008_0017;
export const historyitem_Section_PageNumStart = 0x0008_0018;
export const historyitem_Section_PageNumFormat = 0x0008_0019;
export const historyitem_Section_PageNumChapStyle = 0x0008_001a;
export const historyitem_Section_PageNumChapSep = 0x0008_001b;
export const historyitem_Section_Columns_EqualWidth = 0x0008_001c;
export const historyitem_Section_Columns_Num = 0x0008_001d;
export const historyitem_Section_Columns_Space = 0x0008_001e;
export const historyitem_Section_Columns_Sep = 0x0008_001f;
/**
 * EqualWidth, Num, Space and Sep above describe the columns together. Cols is the number for the
 * list of single columns, which WordprocessingML keeps beside those settings for columns of
 * different widths.
 */
export const historyitem_Section_Columns_Cols = 0x0008_0020;
/**
 * Footnotes and endnotes have the same four settings in the same order, four places apart:
 * FootnoteNumStart is 0023, and 0023 + 4 = 0027 is EndnoteNumStart. Document has an EndnotePos of
 * its own, 0x0002_000d, which is another change than the one here.
 */
export const historyitem_Section_FootnotePos = 0x0008_0021;
export const historyitem_Section_FootnoteNumFormat = 0x0008_0022;
export const historyitem_Section_FootnoteNumStart = 0x0008_0023;
export const historyitem_Section_FootnoteNumRestart = 0x0008_0024;
export const historyitem_Section_EndnotePos = 0x0008_0025;
export const historyitem_Section_EndnoteNumFormat = 0x0008_0026;
export const historyitem_Section_EndnoteNumStart = 0x0008_0027;
export const historyitem_Section_EndnoteNumRestart = 0x0008_0028;
export const historyitem_Section_DocGrid = 0x0008_0029;
export const historyitem_Section_PrChange = 0x0008_002a;
export const historyitem_Section_Kept = 0x0008_002b;
export const historyitem_Section_ReviewInfo = 0x0008_002c;

export const historyitem_Style_BasedOn = 0x0009_0001;
export const historyitem_Style_Hidden = 0x0009_0002;
export const historyitem_Style_Link = 0x0009_0003;
export const historyitem_Style_Name = 0x0009_0004;
export const historyitem_Style_Next = 0x0009_0005;
export const historyitem_Style_ParaPr = 0x0009_0006;
export const historyitem_Style_QFormat = 0x0009_0007;
export const historyitem_Style_SemiHidden = 0x0009_0008;
/**
 * A table style formats thirteen parts of a table: the whole, two kinds of bands in both
 * directions, the first and last rows and columns, and the four corners. This part and
 * TableWholeTable (000d) stand among the early numbers, the other eleven from 0012 to 001c. A loop
 * over the parts must take in both groups.
 */
export const historyitem_Style_TableBand1Horz = 0x0009_0009;
export const historyitem_Style_TableCellPr = 0x0009_000a;
export const historyitem_Style_TablePr = 0x0009_000b;
export const historyitem_Style_TableRowPr = 0x0009_000c;
export const historyitem_Style_TableWholeTable = 0x0009_000d;
export const historyitem_Style_TextPr = 0x0009_000e;
export const historyitem_Style_Type = 0x0009_000f;
export const historyitem_Style_UiPriority = 0x0009_0010;
export const historyitem_Style_UnhideWhenUsed = 0x0009_0011;
export const historyitem_Style_TableBand1Vert = 0x0009_0012;
export const historyitem_Style_TableBand2Horz = 0x0009_0013;
export const historyitem_Style_TableBand2Vert = 0x0009_0014;
export const historyitem_Style_TableFirstCol = 0x0009_0015;
export const historyitem_Style_TableFirstRow = 0x0009_0016;
export const historyitem_Style_TableLastCol = 0x0009_0017;
export const historyitem_Style_TableLastRow = 0x0009_0018;
export const historyitem_Style_TableTLCell = 0x0009_0019;
export const historyitem_Style_TableTRCell = 0x0009_001a;
export const historyitem_Style_TableBLCell = 0x0009_001b;
export const historyitem_Style_TableBRCell = 0x0009_001c;

/**
 * The upper half 000a is for the collection of styles, 0009 above for a single style. Adding a
 * style and changing its name are therefore changes of two classes. The defaults belong to the
 * collection: text properties (2), style (4) and paragraph properties (5).
 */
export const historyitem_Styles_Add = 0x000a_0001;
export const historyitem_Styles_ChangeDefaultTextPr = 0x000a_0002;
export const historyitem_Styles_Remove = 0x000a_0003;
export const historyitem_Styles_ChangeDefaultStyle = 0x000a_0004;
export const historyitem_Styles_ChangeDefaultParaPr = 0x000a_0005;

/**
 * Rows come and go as changes of their table, and cells as changes of their row (TableRow_AddCell
 * and TableRow_RemoveCell). The numbers of the removals differ: 6 here, 8 in a row.
 */
export const historyitem_Table_AddRow = 0x000b_0001;
export const historyitem_Table_Distance = 0x000b_0002;
export const historyitem_Table_PositionH = 0x000b_0003;
export const historyitem_Table_PositionV = 0x000b_0004;
export const historyitem_Table_PrChange = 0x000b_0005;
export const historyitem_Table_RemoveRow = 0x000b_0006;
export const historyitem_Table_TableAlign = 0x000b_0007;
/**
 * A table has six borders, as InsideH and InsideV are the lines between its cells. A cell has four
 * numbers, 1 to 4 under the upper half 000d, without inner lines.
 */
export const historyitem_Table_TableBorder_Bottom = 0x000b_0008;
export const historyitem_Table_TableBorder_InsideH = 0x000b_0009;
export const historyitem_Table_TableBorder_InsideV = 0x000b_000a;
export const historyitem_Table_TableBorder_Left = 0x000b_000b;
export const historyitem_Table_TableBorder_Right = 0x000b_000c;
export const historyitem_Table_TableBorder_Top = 0x000b_000d;
export const historyitem_Table_TableCellMar = 0x000b_000e;
export const historyitem_Table_TableGrid = 0x000b_000f;
export const historyitem_Table_TableGridChange = 0x000b_0010;
export const historyitem_Table_TableInd = 0x000b_0011;
export const historyitem_Table_TableShd = 0x000b_0012;
export const historyitem_Table_TableW = 0x000b_0013;
/**
 * Pr stands beside the numbers of single properties and has another place in each class of tables:
 * 0014 here, 0006 in TableRow, 0009 in TableCell. Code that reacts to a single property, such as
 * the width, should ask whether a change of Pr can bring a new value too.
 */
export const historyitem_Table_Pr = 0x000b_0014;
export const historyitem_Table_TableStyle = 0x000b_0015;
export const historyitem_Table_TableLook = 0x000b_0016;
/**
 * The sizes of the bands tell how many rows or columns make up one band of a table style. With a
 * size of 2, rows 1 and 2 have the first band's look, and rows 3 and 4 the second's.
 */
export const historyitem_Table_TableStyleRowBandSize = 0x000b_0017;
export const historyitem_Table_TableStyleColBandSize = 0x000b_0018;
export const historyitem_Table_Inline = 0x000b_0019;
export const historyitem_Table_TableLayout = 0x000b_001a;
export const historyitem_Table_TableCellSpacing = 0x000b_001b;
export const historyitem_Table_TableCaption = 0x000b_001c;
export const historyitem_Table_TableDescription = 0x000b_001d;

export const historyitem_TableRow_AddCell = 0x000c_0001;
export const historyitem_TableRow_After = 0x000c_0002;
export const historyitem_TableRow_Before = 0x000c_0003;
export const historyitem_TableRow_CellSpacing = 0x000c_0004;
export const historyitem_TableRow_Height = 0x000c_0005;
export const historyitem_TableRow_Pr = 0x000c_0006;
export const historyitem_TableRow_PrChange = 0x000c_0007;
export const historyitem_TableRow_RemoveCell = 0x000c_0008;
/**
 * For a row, the review mark is ReviewType, as it is in ParaRun (000e). Table and TableCell have
 * PrChange, but no number with this name.
 */
export const historyitem_TableRow_ReviewType = 0x000c_0009;
export const historyitem_TableRow_TableHeader = 0x000c_000a;

export const historyitem_TableCell_Border_Bottom = 0x000d_0001;
export const historyitem_TableCell_Border_Left = 0x000d_0002;
export const historyitem_TableCell_Border_Right = 0x000d_0003;
export const historyitem_TableCell_Border_Top = 0x000d_0004;
/**
 * In WordprocessingML, GridSpan is the number of grid columns that a cell covers, and VMerge joins
 * a cell with those above or below it. HMerge is a number of its own between the two, so a change
 * in the width of a cell can't be told from GridSpan alone.
 */
export const historyitem_TableCell_GridSpan = 0x000d_0005;
export const historyitem_TableCell_HMerge = 0x000d_0006;
export const historyitem_TableCell_Margins = 0x000d_0007;
export const historyitem_TableCell_NoWrap = 0x000d_0008;
export const historyitem_TableCell_Pr = 0x000d_0009;
export const historyitem_TableCell_PrChange = 0x000d_000a;
export const historyitem_TableCell_Shd = 0x000d_000b;
export const historyitem_TableCell_TextDirection = 0x000d_000c;
export const historyitem_TableCell_VAlign = 0x000d_000d;
export const historyitem_TableCell_VMerge = 0x000d_000e;
export const historyitem_TableCell_W = 0x000d_000f;

export const historyitem_Drawing_Distance = 0x000e_0001;
export const historyitem_Drawing_SetExtent = 0x000e_0002;
export const historyitem_Drawing_SetGraphicObject = 0x000e_0003;
/**
 * Sizes and positions that are relative to something have one number for each direction, H before
 * V: 4 and 5 here, 000b and 000c for the positions. Moving a drawing both across and down
 * therefore takes two changes.
 */
export const historyitem_Drawing_SetSizeRelH = 0x000e_0004;
export const historyitem_Drawing_SetSizeRelV = 0x000e_0005;
export const historyitem_Drawing_WrappingType = 0x000e_0006;
export const historyitem_Drawing_SetDrawingType = 0x000e_0007;
export const historyitem_Drawing_SetBehindDoc = 0x000e_0008;
export const historyitem_Drawing_SetAllowOverlap = 0x000e_0009;
export const historyitem_Drawing_SetRelativeHeight = 0x000e_000a;
export const historyitem_Drawing_SetPositionH = 0x000e_000b;
export const historyitem_Drawing_SetPositionV = 0x000e_000c;
export const historyitem_Drawing_SetEffectExtent = 0x000e_000d;
export const historyitem_Drawing_SetParaMath = 0x000e_000e;
export const historyitem_Drawing_SetForm = 0x000e_000f;
export const historyitem_Drawing_SetLayoutInCell = 0x000e_0010;
/**
 * The link to a parent is a logged change in several classes, with a different lower half in each:
 * 0011 here, 1 in CommonChartFormat, 5 in Shape, 6 in SpPr, 4 in TextBody and 7 in Geometry.
 */
export const historyitem_Drawing_SetParent = 0x000e_0011;

/**
 * An anchor of absolute size has a starting point and an extent. Its counterpart RelSizeAnchor
 * (0023) has two points, From and To, so it has no numbers for an extent. ExtX is 1 here, but
 * FromX is 1 there.
 */
export const historyitem_AbsSizeAnchorExtX = 0x000f_0001;
export const historyitem_AbsSizeAnchorExtY = 0x000f_0002;
export const historyitem_AbsSizeAnchorFromX = 0x000f_0003;
export const historyitem_AbsSizeAnchorFromY = 0x000f_0004;
export const historyitem_AbsSizeAnchorObject = 0x000f_0005;

export const historyitem_AreaChart_SetDLbls = 0x0010_0001;

export const historyitem_BarChart_SetDLbls = 0x0011_0001;

/**
 * Some names run class and change together without an underscore, as here and in the Geometry,
 * ImageShape and Shape groups. The class can't be cut out of a name by its underscores; the upper
 * half of the number is what tells it.
 */
export const historyitem_CCommonDataListAdd = 0x0012_0001;

export const historyitem_ChartSpace_SetChart = 0x0013_0001;
export const historyitem_ChartSpace_SetStyle = 0x0013_0002;
export const historyitem_ChartSpace_SetTxPr = 0x0013_0003;

export const historyitem_CommonChartFormat_SetParent = 0x0014_0001;

/**
 * Filtered series are a list beside the series of a chart, with a pair of numbers of its own: 1
 * and 3 for filtered ones, 2 and 4 for the others. If a series is to go from one list to the
 * other, two numbers are involved.
 */
export const historyitem_CommonChart_AddFilteredSeries = 0x0015_0001;
export const historyitem_CommonChart_AddSeries = 0x0015_0002;
export const historyitem_CommonChart_RemoveFilteredSeries = 0x0015_0003;
export const historyitem_CommonChart_RemoveSeries = 0x0015_0004;
export const historyitem_CommonChart_SetDlbls = 0x0015_0005;

export const historyitem_CommonSeries_AddTrendline = 0x0016_0001;
export const historyitem_CommonSeries_RemoveTrendline = 0x0016_0002;

export const historyitem_DLbls_SetDLbl = 0x0017_0001;

export const historyitem_DoughnutChart_SetDLbls = 0x0018_0001;

/**
 * The two kinds of handles have the upper half 0019, while the other changes of a geometry have
 * 0101 further down. Code that picks out geometry changes by their upper half has to know both.
 */
export const historyitem_GeometryAddHandlePolar = 0x0019_0001;
export const historyitem_GeometryAddHandleXY = 0x0019_0002;

export const historyitem_GroupShapeAddToSpTree = 0x001a_0001;
export const historyitem_GroupShapeRemoveFromSpTree = 0x001a_0002;
export const historyitem_GroupShapeSetNvGrpSpPr = 0x001a_0003;

export const historyitem_ImageShapeSetApplicationId = 0x001b_0001;
export const historyitem_ImageShapeSetBlipFill = 0x001b_0002;
/**
 * The image id has three numbers, for a start, a part and an end, in the order in which pieces
 * would follow each other. The content of CustomXml further down has the same threefold set.
 * Handle the three as a set: one of them doesn't stand for the whole value.
 */
export const historyitem_ImageShapeImageIdStart = 0x001b_0003;
export const historyitem_ImageShapeImageIdPart = 0x001b_0004;
export const historyitem_ImageShapeImageIdEnd = 0x001b_0005;
export const historyitem_ImageShapeSetNvPicPr = 0x001b_0006;
export const historyitem_ImageShapeSetStyle = 0x001b_0007;
export const historyitem_ImageShapeSetData = 0x001b_0008;
export const historyitem_ImageShapeSetPixSizes = 0x001b_0009;
export const historyitem_ImageShapeSetObjectFile = 0x001b_000a;
export const historyitem_ImageShapeSetOleType = 0x001b_000b;
export const historyitem_ImageShapeSetBinaryData = 0x001b_000c;
export const historyitem_ImageShapeSetDrawAspect = 0x001b_000d;

export const historyitem_LineChart_SetDLbls = 0x001c_0001;

/**
 * Numeric and string dimensions each have an upper half with this single change: 001d here and
 * 0029 for strings. Their lower halves are both 1.
 */
export const historyitem_NumericDimension_RemoveLevelData = 0x001d_0001;

export const historyitem_OleSizeSelectionSetRange = 0x001e_0001;

export const historyitem_PieChart_SetDLbls = 0x001f_0001;

/**
 * Axes and charts have a pair each for coming and going: 1 and 3 for axes, 2 and 4 for charts. The
 * numbers for the kinds of axes (category 5, date 7, series 000a, value 000c) are changes of their
 * own, spread among the other settings.
 */
export const historyitem_PlotArea_AddAxis = 0x0020_0001;
export const historyitem_PlotArea_AddChart = 0x0020_0002;
export const historyitem_PlotArea_RemoveAxis = 0x0020_0003;
export const historyitem_PlotArea_RemoveChart = 0x0020_0004;
export const historyitem_PlotArea_SetCatAx = 0x0020_0005;
export const historyitem_PlotArea_SetDTable = 0x0020_0006;
export const historyitem_PlotArea_SetDateAx = 0x0020_0007;
export const historyitem_PlotArea_SetLayout = 0x0020_0008;
export const historyitem_PlotArea_SetPlotAreaRegion = 0x0020_0009;
export const historyitem_PlotArea_SetSerAx = 0x0020_000a;
export const historyitem_PlotArea_SetSpPr = 0x0020_000b;
export const historyitem_PlotArea_SetValAx = 0x0020_000c;

export const historyitem_Presentation_AddSlide = 0x0021_0001;
export const historyitem_Presentation_RemoveSlide = 0x0021_0002;
export const historyitem_Presentation_AddSlideMaster = 0x0021_0003;
export const historyitem_Presentation_RemoveSlideMaster = 0x0021_0004;
export const historyitem_Presentation_AddNotesMaster = 0x0021_0005;
/**
 * The count jumps from 5 to 0010 here. Lower halves may have gaps, so neither the number of names
 * in a group nor a loop from 1 upwards tells which changes there are. After Loop, the next number
 * in this run is 0013.
 */
export const historyitem_Presentation_Guides = 0x0021_0010;
export const historyitem_Presentation_SlideSize = 0x0021_0011;
export const historyitem_Presentation_Loop = 0x0021_0012;

export const historyitem_RadarChart_SetDLbls = 0x0022_0001;

/**
 * In DrawingML, the points of a relative anchor are fractions of the chart's width and height, so
 * the drawing grows with the chart. An X of 0.25 in a chart 200 wide is at 50.
 */
export const historyitem_RelSizeAnchorFromX = 0x0023_0001;
export const historyitem_RelSizeAnchorFromY = 0x0023_0002;
export const historyitem_RelSizeAnchorToX = 0x0023_0003;
export const historyitem_RelSizeAnchorToY = 0x0023_0004;
export const historyitem_RelSizeAnchorObject = 0x0023_0005;

export const historyitem_ShapeSetBDeleted = 0x0024_0001;
export const historyitem_ShapeSetBodyPr = 0x0024_0002;
export const historyitem_ShapeSetGroup = 0x0024_0003;
export const historyitem_ShapeSetNvSpPr = 0x0024_0004;
export const historyitem_ShapeSetParent = 0x0024_0005;
export const historyitem_ShapeSetSpPr = 0x0024_0006;
export const historyitem_ShapeSetStyle = 0x0024_0007;
/**
 * The text of a shape can be set in two ways, each with its own number. In office documents, a
 * shape of a text document holds a text box with document content, and a shape on a slide holds a
 * text body. Code that waits for new text in a shape has to look for both 0008 and 0009.
 */
export const historyitem_ShapeSetTextBoxContent = 0x0024_0008;
export const historyitem_ShapeSetTxBody = 0x0024_0009;
export const historyitem_ShapeSetWordShape = 0x0024_000a;
export const historyitem_ShapeSetLocks = 0x0024_000b;
export const historyitem_ShapeSetMacro = 0x0024_000c;
export const historyitem_ShapeSetTextLink = 0x0024_000d;
export const historyitem_ShapeSetClientData = 0x0024_000e;
export const historyitem_ShapeSetFLocksText = 0x0024_000f;
export const historyitem_ShapeSetModelId = 0x0024_0010;
export const historyitem_ShapeSetTxXfrm = 0x0024_0011;
export const historyitem_ShapeSetSignature = 0x0024_0012;
export const historyitem_ShapeSetUseBgFill = 0x0024_0013;
export const historyitem_ShapeSetDrawnSize = 0x0024_0014;
export const historyitem_ShapeSetBoxLink = 0x0024_0015;

/**
 * Slides have changes under two upper halves: the tree of shapes and the locks under 0025, and the
 * rest under 0140 further down, beginning with Slide_Show. Selecting by one of them leaves out
 * part of what happens to a slide.
 */
export const historyitem_SlideAddToSpTree = 0x0025_0001;
export const historyitem_SlideRemoveFromSpTree = 0x0025_0002;
export const historyitem_SlideSetLocks = 0x0025_0003;

export const historyitem_SmartArtDrawing = 0x0026_0001;

/**
 * These changes name a part of the shape properties: fill, line, geometry, effects or transform.
 * Values inside a transform have numbers of their own under Xfrm (002b), so moving a shape need
 * not show up as SpPr_SetXfrm.
 */
export const historyitem_SpPr_SetBwMode = 0x0027_0001;
export const historyitem_SpPr_SetEffectPr = 0x0027_0002;
export const historyitem_SpPr_SetFill = 0x0027_0003;
export const historyitem_SpPr_SetGeometry = 0x0027_0004;
export const historyitem_SpPr_SetLn = 0x0027_0005;
export const historyitem_SpPr_SetParent = 0x0027_0006;
export const historyitem_SpPr_SetXfrm = 0x0027_0007;

export const historyitem_Sparkline_ColorAxis = 0x0028_0001;
export const historyitem_Sparkline_ColorFirst = 0x0028_0002;
export const historyitem_Sparkline_ColorHigh = 0x0028_0003;
export const historyitem_Sparkline_ColorLow = 0x0028_0004;
export const historyitem_Sparkline_ColorMarkers = 0x0028_0005;
export const historyitem_Sparkline_ColorNegative = 0x0028_0006;
export const historyitem_Sparkline_ColorSeries = 0x0028_0007;
export const historyitem_Sparkline_Worksheet = 0x0028_0008;
/**
 * This name has a small c after the underscore, unlike the other colours of the group, and exports
 * are case-sensitive. Logs carry the number and not the name, but each import has to use this
 * spelling.
 */
export const historyitem_Sparkline_colorLast = 0x0028_0009;
export const historyitem_Sparkline_ChangeData = 0x0028_000a;

export const historyitem_StringDimension_RemoveLevelData = 0x0029_0001;

/**
 * A text body has three parts that can be set: its own properties, the list styles and the
 * content. ShapeSetBodyPr (0x0024_0002) is a similar change on the shape itself, so there are two
 * places where body properties are logged.
 */
export const historyitem_TextBodySetBodyPr = 0x002a_0001;
export const historyitem_TextBodySetLstStyle = 0x002a_0002;
export const historyitem_TextBodySetContent = 0x002a_0003;
export const historyitem_TextBodySetParent = 0x002a_0004;
export const historyitem_TextBodySetRoom = 0x002a_0005;

/**
 * In DrawingML, the values with Ch belong to groups: they give the offset and size of the space in
 * which the children are measured. With an extent of 200 and a child extent of 100, children are
 * drawn at twice their size. Each value has its own number for X and Y, so a plain move both ways
 * is OffX and OffY.
 */
export const historyitem_Xfrm_SetChExtX = 0x002b_0001;
export const historyitem_Xfrm_SetChExtY = 0x002b_0002;
export const historyitem_Xfrm_SetChOffX = 0x002b_0003;
export const historyitem_Xfrm_SetChOffY = 0x002b_0004;
export const historyitem_Xfrm_SetExtX = 0x002b_0005;
export const historyitem_Xfrm_SetExtY = 0x002b_0006;
export const historyitem_Xfrm_SetFlipH = 0x002b_0007;
export const historyitem_Xfrm_SetFlipV = 0x002b_0008;
export const historyitem_Xfrm_SetOffX = 0x002b_0009;
export const historyitem_Xfrm_SetOffY = 0x002b_000a;
export const historyitem_Xfrm_SetRot = 0x002b_000b;

/**
 * The upper halves go from 002b straight to 0030. They need not follow each other without gaps, so
 * a lookup indexed by the upper half has to cope with places that nothing fills.
 */
export const historyitem_Theme_SetName = 0x0030_0001;
export const historyitem_Theme_SetColorScheme = 0x0030_0002;
export const historyitem_Theme_SetFontScheme = 0x0030_0003;
export const historyitem_Theme_SetFmtScheme = 0x0030_0004;
export const historyitem_Theme_SetThemeExt = 0x0030_0005;
/**
 * The theme's defaults for shapes, lines and text boxes are three changes here. In DrawingML all
 * three have the same structure, and DefaultShapeDefinition (0033) numbers what is inside one:
 * properties, body properties, list style and style. The number of an inner change doesn't tell
 * which of the three defaults it belongs to.
 */
export const historyitem_Theme_SetSpDef = 0x0030_0006;
export const historyitem_Theme_SetLnDef = 0x0030_0007;
export const historyitem_Theme_SetTxDef = 0x0030_0008;
export const historyitem_Theme_SetIsThemeOverride = 0x0030_0009;
export const historyitem_Theme_AddExtraClrScheme = 0x0030_000a;
export const historyitem_Theme_RemoveExtraClrScheme = 0x0030_000b;

export const historyitem_ExtraClrScheme_SetClrScheme = 0x0031_0001;
export const historyitem_ExtraClrScheme_SetClrMap = 0x0031_0002;

/**
 * One number serves for all the colours of a map, so it doesn't tell which of them was set.
 */
export const historyitem_ClrMap_SetClr = 0x0032_0001;

export const historyitem_DefaultShapeDefinition_SetSpPr = 0x0033_0001;
export const historyitem_DefaultShapeDefinition_SetBodyPr = 0x0033_0002;
export const historyitem_DefaultShapeDefinition_SetLstStyle = 0x0033_0003;
export const historyitem_DefaultShapeDefinition_SetStyle = 0x0033_0004;

export const historyitem_Core_Props = 0x0034_0001;

export const historyitem_CustomProperties_Content = 0x0035_0001;

export const historyitem_WrapPolygon_Edited = 0x0036_0001;
export const historyitem_WrapPolygon_WrapSide = 0x0036_0002;
export const historyitem_WrapPolygon_RelPoints = 0x0036_0003;

export const historyitem_AutoShapes_SetDrawingBaseCoors = 0x0037_0001;
export const historyitem_AutoShapes_SetDrawingBasePos = 0x0037_0002;
export const historyitem_AutoShapes_SetDrawingBaseExt = 0x0037_0003;
export const historyitem_AutoShapes_SetWorksheet = 0x0037_0004;
export const historyitem_AutoShapes_AddToDrawingObjects = 0x0037_0005;
export const historyitem_AutoShapes_RemoveFromDrawingObjects = 0x0037_0006;

/**
 * In WordprocessingML, an abstract numbering defines the levels, and a numbering refers to it and
 * may override single levels. A level can therefore change in two places: here with LvlChange, or
 * for one numbering with LvlOverrideChange (0x0039_0001). Num_AbstractNum is the number for the
 * reference itself.
 */
export const historyitem_AbstractNum_LvlChange = 0x0038_0001;
export const historyitem_AbstractNum_NumStyleLink = 0x0038_0002;
export const historyitem_AbstractNum_StyleLink = 0x0038_0003;
export const historyitem_AbstractNum_Nsid = 0x0038_0004;

export const historyitem_Num_LvlOverrideChange = 0x0039_0001;
export const historyitem_Num_AbstractNum = 0x0039_0002;

/**
 * The upper halves jump again, from 0039 to 0100. A path has its own upper half, and
 * GeometryAddPath (0x0101_0005) is the change that puts one into a geometry. What a path contains
 * and where it belongs are thus changes of different classes.
 */
export const historyitem_PathSetStroke = 0x0100_0001;
export const historyitem_PathSetExtrusionOk = 0x0100_0002;
export const historyitem_PathSetFill = 0x0100_0003;
export const historyitem_PathSetPathH = 0x0100_0004;
export const historyitem_PathSetPathW = 0x0100_0005;
export const historyitem_PathAddPathCommand = 0x0100_0006;

export const historyitem_GeometrySetPreset = 0x0101_0001;
export const historyitem_GeometryAddAdj = 0x0101_0002;
export const historyitem_GeometryAddGuide = 0x0101_0003;
export const historyitem_GeometryAddCnx = 0x0101_0004;
export const historyitem_GeometryAddPath = 0x0101_0005;
export const historyitem_GeometryAddRect = 0x0101_0006;
export const historyitem_GeometrySetParent = 0x0101_0007;

/**
 * A shape style has four references, in the order that DrawingML gives them: line, fill, effect,
 * font. Setting the style of a shape is another change, 0x0024_0007.
 */
export const historyitem_ShapeStyle_SetLnRef = 0x0110_0001;
export const historyitem_ShapeStyle_SetFillRef = 0x0110_0002;
export const historyitem_ShapeStyle_SetEffectRef = 0x0110_0003;
export const historyitem_ShapeStyle_SetFontRef = 0x0110_0004;

/**
 * The upper halves 0111 to 0114 cover the properties of a drawing that aren't seen in its look.
 * CNvPr has id, name, description and links, NvPr the photo flag, the placeholder and media, and
 * Ph the details of the placeholder. A placeholder's type is therefore two steps away from the
 * drawing.
 */
export const historyitem_CNvPr_SetId = 0x0111_0001;
export const historyitem_CNvPr_SetName = 0x0111_0002;
export const historyitem_CNvPr_SetIsHidden = 0x0111_0003;
export const historyitem_CNvPr_SetDescr = 0x0111_0004;
export const historyitem_CNvPr_SetTitle = 0x0111_0005;
export const historyitem_CNvPr_SetHlinkClick = 0x0111_0006;
export const historyitem_CNvPr_SetHlinkHover = 0x0111_0007;

export const historyitem_NvPr_SetIsPhoto = 0x0112_0001;
export const historyitem_NvPr_SetUserDrawn = 0x0112_0002;
export const historyitem_NvPr_SetPh = 0x0112_0003;
export const historyitem_NvPr_SetUniMedia = 0x0112_0004;

export const historyitem_Ph_SetHasCustomPrompt = 0x0113_0001;
export const historyitem_Ph_SetIdx = 0x0113_0002;
export const historyitem_Ph_SetOrient = 0x0113_0003;
export const historyitem_Ph_SetSz = 0x0113_0004;
export const historyitem_Ph_SetType = 0x0113_0005;

/**
 * These three changes set the blocks as wholes. A new name inside the first block is CNvPr_SetName
 * (0x0111_0002) and not a change of UniNvPr.
 */
export const historyitem_UniNvPr_SetCNvPr = 0x0114_0001;
export const historyitem_UniNvPr_SetNvPr = 0x0114_0002;
export const historyitem_UniNvPr_SetUniSpPr = 0x0114_0003;

export const historyitem_HF_SetDt = 0x0115_0001;
export const historyitem_HF_SetFtr = 0x0115_0002;
export const historyitem_HF_SetHdr = 0x0115_0003;
export const historyitem_HF_SetSldNum = 0x0115_0004;

/**
 * MathContent is a list of items, like a paragraph, and MathBase below has its own pair for adding
 * and removing. CtrPrp exists in both: 4 under 0120 and 8 under 0121.
 */
export const historyitem_MathContent_AddItem = 0x0120_0001;
export const historyitem_MathContent_RemoveItem = 0x0120_0002;
export const historyitem_MathContent_ArgSize = 0x0120_0003;
export const historyitem_MathContent_CtrPrp = 0x0120_0004;

export const historyitem_MathBase_AddItems = 0x0121_0001;
export const historyitem_MathBase_RemoveItems = 0x0121_0002;
export const historyitem_MathBase_Unifill = 0x0121_0003;
export const historyitem_MathBase_TextFill = 0x0121_0004;
export const historyitem_MathBase_TextOutline = 0x0121_0005;
export const historyitem_MathBase_HighLight = 0x0121_0006;
export const historyitem_MathBase_ReviewType = 0x0121_0007;
export const historyitem_MathBase_CtrPrp = 0x0121_0008;
export const historyitem_MathBase_Pr = 0x0121_0009;
/**
 * From here to MathBox_ForcedBreak the names are those of single kinds of equation elements, but
 * the upper half stays 0121 and the count goes on from MathBase. A new change of any of these
 * kinds takes the next number of the common count, 0014, and doesn't begin again at 1.
 */
export const historyitem_MathFraction_Type = 0x0121_000a;
export const historyitem_MathDegree_SubSupType = 0x0121_000b;
/**
 * One number serves for the spacing of a matrix. Rows and columns are told apart by
 * MATH_MATRIX_ROW and MATH_MATRIX_COLUMN in equations.ts, while the removals below have a number
 * for each.
 */
export const historyitem_MathMatrix_Interval = 0x0121_000c;
export const historyitem_MathMatrix_RemoveRow = 0x0121_000d;
export const historyitem_MathMatrix_RemoveColumn = 0x0121_000e;
export const historyitem_MathNary_LimLoc = 0x0121_000f;
export const historyitem_MathNary_UpperLimit = 0x0121_0010;
export const historyitem_MathNary_LowerLimit = 0x0121_0011;
export const historyitem_MathBox_AlnAt = 0x0121_0012;
export const historyitem_MathBox_ForcedBreak = 0x0121_0013;

export const historyitem_MathPara_Jc = 0x0122_0001;

/**
 * The items inside an inline content control come and go under 0130. Its properties have the upper
 * half 0131, so filling in a control and setting it up are told apart by the upper half.
 */
export const historyitem_InlineLevelSdt_AddItem = 0x0130_0001;
export const historyitem_InlineLevelSdt_RemoveItem = 0x0130_0002;

export const historyitem_SdtPr_Alias = 0x0131_0001;
export const historyitem_SdtPr_Id = 0x0131_0002;
export const historyitem_SdtPr_Tag = 0x0131_0003;
export const historyitem_SdtPr_Label = 0x0131_0004;
export const historyitem_SdtPr_Lock = 0x0131_0005;
export const historyitem_SdtPr_DocPartObj = 0x0131_0006;
export const historyitem_SdtPr_Appearance = 0x0131_0007;
export const historyitem_SdtPr_Color = 0x0131_0008;
export const historyitem_SdtPr_CheckBox = 0x0131_0009;
/**
 * The tick of a check box has a number apart from the settings of the box (0009). Ticking it can
 * so be logged without the settings.
 */
export const historyitem_SdtPr_CheckBoxChecked = 0x0131_000a;
export const historyitem_SdtPr_Picture = 0x0131_000b;
export const historyitem_SdtPr_ComboBox = 0x0131_000c;
export const historyitem_SdtPr_DropDownList = 0x0131_000d;
export const historyitem_SdtPr_DatePicker = 0x0131_000e;
export const historyitem_SdtPr_TextPr = 0x0131_000f;
export const historyitem_SdtPr_Placeholder = 0x0131_0010;
export const historyitem_SdtPr_ShowingPlcHdr = 0x0131_0011;
export const historyitem_SdtPr_Equation = 0x0131_0012;
export const historyitem_SdtPr_Text = 0x0131_0013;
export const historyitem_SdtPr_Temporary = 0x0131_0014;
export const historyitem_SdtPr_DataBinding = 0x0131_0015;
export const historyitem_SdtPr_BorderColor = 0x0131_0016;
export const historyitem_SdtPr_ShdColor = 0x0131_0017;
export const historyitem_SdtPr_FormPr = 0x0131_0018;
export const historyitem_SdtPr_TextForm = 0x0131_0019;
export const historyitem_SdtPr_PictureFormPr = 0x0131_001a;
export const historyitem_SdtPr_ComplexFormPr = 0x0131_001b;
export const historyitem_SdtPr_RemovedFromCells = 0x0131_001c;
export const historyitem_SdtPr_Around = 0x0131_001d;

export const historyitem_FormDocument_Roles = 0x0133_0001;

/**
 * The content has three numbers for its start, a part and its end, as the image id of ImageShape
 * does. The manager below has an upper half of its own, 0135, for removing.
 */
export const historyitem_CustomXml_ContentStart = 0x0134_0001;
export const historyitem_CustomXml_ContentPart = 0x0134_0002;
export const historyitem_CustomXml_ContentEnd = 0x0134_0003;
export const historyitem_CustomXmlManager_Remove = 0x0135_0001;

export const historyitem_DocPart_Name = 0x0136_0001;
export const historyitem_DocPart_Style = 0x0136_0002;
export const historyitem_DocPart_Types = 0x0136_0003;
export const historyitem_DocPart_Category = 0x0136_0004;
export const historyitem_DocPart_Behavior = 0x0136_0005;
export const historyitem_DocPart_Description = 0x0136_0006;

/**
 * The order of the groups here isn't that of their numbers: 0132 stands behind 0136. Search the
 * whole list before taking a new upper half, as the last group needn't have the highest one.
 */
export const historyitem_Comments_Add = 0x0132_0001;
export const historyitem_Comments_Remove = 0x0132_0002;
export const historyitem_Comment_Data = 0x0132_0003;
export const historyitem_Comment_TypeInfo = 0x0132_0004;
/**
 * Comments, Comment and CommentMark share the upper half 0132 and one count. This mark has 5,
 * between the changes of a comment at 4 and 6, so the upper half alone doesn't tell which of the
 * three classes has changed.
 */
export const historyitem_CommentMark_CommentId = 0x0132_0005;
export const historyitem_Comment_RangeStart = 0x0132_0006;
export const historyitem_Comment_RangeEnd = 0x0132_0007;

/**
 * Slides, layouts, masters, notes and graphic frames share the upper half 0140. The lower half has
 * to be unique across all of them, and a reader that needs the class must look at the whole
 * number.
 */
export const historyitem_Slide_Show = 0x0140_0001;
export const historyitem_Slide_ShowMasterSp = 0x0140_0002;
export const historyitem_Slide_ShowMasterPhAnim = 0x0140_0003;
export const historyitem_Slide_ClrMap = 0x0140_0004;
export const historyitem_Slide_Name = 0x0140_0005;
export const historyitem_Slide_Background = 0x0140_0006;
export const historyitem_SlideLayout_MatchingName = 0x0140_0007;
export const historyitem_SlideLayout_Type = 0x0140_0008;
export const historyitem_SlideLayout_UserDrawn = 0x0140_0009;
export const historyitem_SlideMaster_Preserve = 0x0140_000a;
export const historyitem_SlideMaster_TxStyles = 0x0140_000b;
export const historyitem_SlideMaster_HF = 0x0140_000c;
/**
 * The number is 0017, though its neighbours are 000c and 000d: the line stands by subject and the
 * number by the count. The order of the lines is no guide to the next number.
 */
export const historyitem_Slide_Transition = 0x0140_0017;
export const historyitem_NotesMaster_NotesStyle = 0x0140_000d;
export const historyitem_GraphicFrame_GraphicObject = 0x0140_000e;
export const historyitem_GraphicFrame_NvProps = 0x0140_000f;
/**
 * Slides, layouts and notes each have a pair for showing the master's shapes and its placeholder
 * animations: 2 and 3 for slides, 0010 and 0011 for layouts, 0014 and 0015 for notes. The HF
 * settings are split likewise: 000c for masters, 0013 for layouts, 0016 for the notes master.
 */
export const historyitem_SlideLayout_ShowMasterSp = 0x0140_0010;
export const historyitem_SlideLayout_ShowMasterPhAnim = 0x0140_0011;
export const historyitem_SlideLayout_Preserve = 0x0140_0012;
export const historyitem_SlideLayout_HF = 0x0140_0013;
export const historyitem_Notes_ShowMasterSp = 0x0140_0014;
export const historyitem_Notes_ShowMasterPhAnim = 0x0140_0015;
export const historyitem_NotesMaster_HF = 0x0140_0016;
export const historyitem_Slide_Notes = 0x0140_0018;
export const historyitem_Slide_Comments = 0x0140_0019;
export const historyitem_Slide_Layout = 0x0140_001a;
export const historyitem_Slide_Timing = 0x0140_001b;
export const historyitem_SlideMaster_AddLayout = 0x0140_001c;
export const historyitem_SlideMaster_RemoveLayout = 0x0140_001d;
export const historyitem_Notes_Master = 0x0140_001e;
export const historyitem_SlideMaster_Theme = 0x0140_001f;
export const historyitem_Slide_LinkPlace = 0x0140_0020;
/**
 * This is the highest number under 0140, so the next change of a slide, a layout, a master or
 * notes gets 0x0140_0022.
 */
export const historyitem_Slide_FileId = 0x0140_0021;

/**
 * Fields, annotations, the document and shapes of a PDF share the upper half 0150, with one count
 * for the four prefixes: 1 to 5 for fields, 6 to 9 for annotations, 000a to 000d for the document,
 * then the shape. A new change of a field goes behind the last number and not behind 5.
 */
export const historyitem_PdfField_Value = 0x0150_0001;
export const historyitem_PdfField_Actions = 0x0150_0002;
export const historyitem_PdfField_Align = 0x0150_0003;
export const historyitem_PdfField_DoNotSpellCheck = 0x0150_0004;
export const historyitem_PdfField_PushbuttonImage = 0x0150_0005;
export const historyitem_PdfAnnot_RC = 0x0150_0006;
export const historyitem_PdfAnnot_Rect = 0x0150_0007;
export const historyitem_PdfAnnot_RectangleDiff = 0x0150_0008;
export const historyitem_PdfAnnot_Vertices = 0x0150_0009;
export const historyitem_PdfDocument_Marks = 0x0150_000a;
export const historyitem_PdfDocument_Redacts = 0x0150_000b;
export const historyitem_PdfDocument_Remarks = 0x0150_000c;
export const historyitem_PdfDocument_ChangedRemarks = 0x0150_000d;
/**
 * This is the highest change number of all, 22020110 in decimal. All of them are below 2^31, so
 * the signed 32-bit shifts of JavaScript leave them positive. An upper half of 0x8000 or more
 * would come out of >> 16 as a negative number.
 */
export const historyitem_PdfShape_FormField = 0x0150_000e;

// What a changed object asks the layout for. These stay on this side.

export const historyitem_recalctype_Inline = 1;
/**
 * These values are plain numbers to compare, not bits to join: 1 | 2 is 3, which is NotesEnd and
 * not Inline together with FromStart. They are so small that their upper half is 0, which no
 * change above has, so the two kinds can't be equal.
 */
export const historyitem_recalctype_FromStart = 2;
export const historyitem_recalctype_NotesEnd = 3;
export const historyitem_recalctype_Flow = 4;
export const historyitem_recalctype_HdrFtr = 5;
export const historyitem_recalctype_Drawing = 6;
