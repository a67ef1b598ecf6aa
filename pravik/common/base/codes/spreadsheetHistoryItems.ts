// The numbers of changes in the log of a spreadsheet: 256 for each class of changes. Append, never renumber: co-authors
// with another edition of the editor read them too.

// The workbook.

export const historyitem_Workbook_SheetAdd = 0x0101;
/**
 * The high byte is the class and the low byte the place in it, counted from 1: 0x0102 is 1·256 + 2
 * = 258, so `number >> 8` gives 1, the workbook, and `number & 0xff` gives 2.
 */
export const historyitem_Workbook_SheetRemove = 0x0102;
export const historyitem_Workbook_Calculate = 0x0103;
export const historyitem_Workbook_ChangeColorScheme = 0x0104;
export const historyitem_Workbook_Date1904 = 0x0105;
export const historyitem_Workbook_ShowVerticalScroll = 0x0106;
export const historyitem_Workbook_ShowHorizontalScroll = 0x0107;
export const historyitem_Workbook_TimelineCacheDelete = 0x0108;
export const historyitem_Workbook_ChangeExternalReference = 0x0109;
/**
 * Places are hexadecimal, so place 10 is 0x010a and comes right after 0x0109. Writing 0x0110 here
 * instead would give 272, which `historyitem_Workbook_Metadata` has: two constants with one number
 * compile without a complaint, and a reader could not tell the changes apart.
 */
export const historyitem_Workbook_UpdateLinks = 0x010a;
export const historyitem_Workbook_CalcPr_iterate = 0x010b;
export const historyitem_Workbook_CalcPr_iterateCount = 0x010c;
export const historyitem_Workbook_CalcPr_iterateDelta = 0x010d;
export const historyitem_Workbook_DefinedNamesChange = 0x010e;
export const historyitem_Workbook_DefinedNamesChangeUndo = 0x010f;
export const historyitem_Workbook_Metadata = 0x0110;
export const historyitem_Workbook_ChangeKept = 0x0111;
export const historyitem_Workbook_ChangeProtection = 0x0112;
/**
 * The list goes from 0x0112 straight to 0x0118; no constant here has 0x0113 to 0x0117. The numbers
 * need not be dense, so the gap must not be closed by moving the ones after it down.
 */
export const historyitem_Workbook_ChangeFontScheme = 0x0118;
export const historyitem_Workbook_CalcPr_calcMode = 0x0119;
export const historyitem_Workbook_CalcPr_refMode = 0x011a;
/**
 * The highest place of the workbook is 0x1b, 27, so the next change of this class gets 0x011c.
 */
export const historyitem_Workbook_FollowedFormulas = 0x011b;

// A sheet.

export const historyitem_Worksheet_Rename = 0x0201;
export const historyitem_Worksheet_SetTabColor = 0x0202;
export const historyitem_Worksheet_Hide = 0x0203;
export const historyitem_Worksheet_SetDisplayGridlines = 0x0204;
export const historyitem_Worksheet_SetDisplayHeadings = 0x0205;
export const historyitem_Worksheet_SetShowZeros = 0x0206;
export const historyitem_Worksheet_SetShowFormulas = 0x0207;
export const historyitem_Worksheet_SetRightToLeft = 0x0208;
export const historyitem_Worksheet_PivotAdd = 0x0209;
export const historyitem_Worksheet_PivotDelete = 0x020a;
export const historyitem_Worksheet_SlicerAdd = 0x020b;
export const historyitem_Worksheet_SlicerDelete = 0x020c;
/**
 * Grouping, collapsing and the properties of columns and rows are numbered as changes of the
 * sheet. A test for class 4, that of rows and columns, does not catch them: 0x020d >> 8 is 2.
 */
export const historyitem_Worksheet_GroupCol = 0x020d;
export const historyitem_Worksheet_GroupRow = 0x020e;
export const historyitem_Worksheet_CollapsedCol = 0x020f;
export const historyitem_Worksheet_CollapsedRow = 0x0210;
export const historyitem_Worksheet_ColProp = 0x0211;
export const historyitem_Worksheet_RowProp = 0x0212;
export const historyitem_Worksheet_SetFitToPage = 0x0213;
export const historyitem_Worksheet_RemoveCell = 0x0214;
export const historyitem_Worksheet_SetTopLeftCell = 0x0215;
export const historyitem_Worksheet_SetSheetViewType = 0x0216;
export const historyitem_Worksheet_TimelineDelete = 0x0217;
export const historyitem_Worksheet_SheetViewDelete = 0x0218;
export const historyitem_Worksheet_CFRuleAdd = 0x0219;
export const historyitem_Worksheet_CFRuleDelete = 0x021a;
export const historyitem_Worksheet_DelProtectedRange = 0x021b;
export const historyitem_Worksheet_ChangeUserProtectedRange = 0x021c;
export const historyitem_Worksheet_ChangeRowColBreaks = 0x021d;
export const historyitem_Worksheet_AddCellWatch = 0x021e;
export const historyitem_Worksheet_DelCellWatch = 0x021f;
export const historyitem_Worksheet_ChangeLegacyDrawingHFDrawing = 0x0220;
export const historyitem_Worksheet_ChangeMerge = 0x0221;
export const historyitem_Worksheet_ChangeHyperlink = 0x0222;
export const historyitem_Worksheet_ShiftCells = 0x0223;
export const historyitem_Worksheet_SortCells = 0x0224;
export const historyitem_Worksheet_ChangeFilter = 0x0225;
export const historyitem_Worksheet_RenameTableColumns = 0x0226;
export const historyitem_Worksheet_ChangeBelongings = 0x0227;
export const historyitem_Worksheet_MoveCells = 0x0228;
export const historyitem_Worksheet_FreezePanes = 0x0229;
/**
 * The workbook has a change of the same name at 0x0112. Only the whole number tells them apart,
 * and neighbours are no guide to the subject: protected ranges stand at 0x021b and 0x021c, far
 * above this one.
 */
export const historyitem_Worksheet_ChangeProtection = 0x022a;
export const historyitem_Worksheet_MakeCell = 0x022b;
export const historyitem_Worksheet_MakeRowCol = 0x022c;
export const historyitem_Worksheet_GrowRows = 0x022d;

// A cell.

export const historyitem_Cell_ChangeValue = 0x0301;
/**
 * This is a number of its own, as with `historyitem_Workbook_DefinedNamesChangeUndo`: code that
 * compares with 0x0301 alone does not match it.
 */
export const historyitem_Cell_ChangeValueUndo = 0x0302;
export const historyitem_Cell_ChangeArrayValueFormat = 0x0303;
/**
 * It counts as a change of a cell, class 3, although shared formulas have class 8 for themselves.
 * Whoever picks changes by the high byte gets the two apart.
 */
export const historyitem_Cell_RemoveSharedFormula = 0x0304;
export const historyitem_Cell_Style = 0x0305;
export const historyitem_Cell_SetStyle = 0x0306;
export const historyitem_Cell_Num = 0x0307;
export const historyitem_Cell_SetFont = 0x0308;
export const historyitem_Cell_Fontname = 0x0309;
export const historyitem_Cell_Fontsize = 0x030a;
export const historyitem_Cell_Fontcolor = 0x030b;
export const historyitem_Cell_Bold = 0x030c;
export const historyitem_Cell_Italic = 0x030d;
export const historyitem_Cell_Underline = 0x030e;
export const historyitem_Cell_Strikeout = 0x030f;
export const historyitem_Cell_FontAlign = 0x0310;
export const historyitem_Cell_AlignVertical = 0x0311;
export const historyitem_Cell_AlignHorizontal = 0x0312;
export const historyitem_Cell_ReadingOrder = 0x0313;
export const historyitem_Cell_Fill = 0x0314;
export const historyitem_Cell_Border = 0x0315;
export const historyitem_Cell_ShrinkToFit = 0x0316;
export const historyitem_Cell_Wrap = 0x0317;
export const historyitem_Cell_Angle = 0x0318;
export const historyitem_Cell_Indent = 0x0319;
export const historyitem_Cell_SetQuotePrefix = 0x031a;
export const historyitem_Cell_SetApplyProtection = 0x031b;
export const historyitem_Cell_SetLocked = 0x031c;
export const historyitem_Cell_SetHidden = 0x031d;
export const historyitem_Cell_SetPivotButton = 0x031e;

// A row or column.

export const historyitem_RowCol_SetCellStyle = 0x0401;
/**
 * From here to `historyitem_RowCol_Indent` the places run like those of cells, five lower: bold is
 * 0x0c for a cell and 0x07 here.
 */
export const historyitem_RowCol_Num = 0x0402;
export const historyitem_RowCol_SetFont = 0x0403;
export const historyitem_RowCol_Fontname = 0x0404;
export const historyitem_RowCol_Fontsize = 0x0405;
export const historyitem_RowCol_Fontcolor = 0x0406;
export const historyitem_RowCol_Bold = 0x0407;
export const historyitem_RowCol_Italic = 0x0408;
export const historyitem_RowCol_Underline = 0x0409;
export const historyitem_RowCol_Strikeout = 0x040a;
export const historyitem_RowCol_FontAlign = 0x040b;
export const historyitem_RowCol_AlignVertical = 0x040c;
export const historyitem_RowCol_AlignHorizontal = 0x040d;
export const historyitem_RowCol_ReadingOrder = 0x040e;
export const historyitem_RowCol_Fill = 0x040f;
export const historyitem_RowCol_Border = 0x0410;
export const historyitem_RowCol_ShrinkToFit = 0x0411;
export const historyitem_RowCol_Wrap = 0x0412;
export const historyitem_RowCol_Angle = 0x0413;
export const historyitem_RowCol_Indent = 0x0414;
/**
 * The distance to the cells grows from five to six here, since `historyitem_Cell_SetQuotePrefix`
 * has no counterpart in this class: 0x031b faces 0x0415. One number therefore cannot be computed
 * from the other by a fixed step; name both.
 */
export const historyitem_RowCol_ApplyProtection = 0x0415;
export const historyitem_RowCol_Locked = 0x0416;
export const historyitem_RowCol_HiddenFormulas = 0x0417;
export const historyitem_RowCol_SetStyle = 0x0418;

// The pages that a sheet is printed on.

export const historyitem_Layout_Left = 0x0501;
export const historyitem_Layout_Right = 0x0502;
export const historyitem_Layout_Top = 0x0503;
export const historyitem_Layout_Bottom = 0x0504;
export const historyitem_Layout_Orientation = 0x0505;
export const historyitem_Layout_Width = 0x0506;
export const historyitem_Layout_Height = 0x0507;
export const historyitem_Layout_FirstPageNumber = 0x0508;
/**
 * Fitting has numbers in two classes: width and height are here, while
 * `historyitem_Worksheet_SetFitToPage` is 0x0213, among the changes of the sheet.
 */
export const historyitem_Layout_FitToWidth = 0x0509;
export const historyitem_Layout_FitToHeight = 0x050a;
export const historyitem_Layout_Scale = 0x050b;

// Headers and footers.

export const historyitem_Header_Odd = 0x0601;
export const historyitem_Header_Even = 0x0602;
export const historyitem_Header_First = 0x0603;
/**
 * Footers repeat the order of headers, odd, even, first, three places higher: 0x0601 + 3 is
 * 0x0604.
 */
export const historyitem_Footer_Odd = 0x0604;
export const historyitem_Footer_Even = 0x0605;
export const historyitem_Footer_First = 0x0606;
/**
 * This and the next two share class 6 with headers and footers though their names lack either
 * word, so a search by name prefix misses them.
 */
export const historyitem_Align_With_Margins = 0x0607;
export const historyitem_Different_First = 0x0608;
export const historyitem_Different_Odd_Even = 0x0609;

// The order of a table or filter.

export const historyitem_SortState_Add = 0x0701;

// A formula of several cells.

export const historyitem_SharedFormula_ChangeFormula = 0x0801;
export const historyitem_SharedFormula_ChangeShared = 0x0802;

// A formula whose result fills several cells.

export const historyitem_ArrayFromula_DeleteFormula = 0x0901;
/**
 * Deleting comes before adding here, the other way round than for pivots, slicers and cell watches
 * of a sheet, so the order within a pair cannot be assumed. The classes in use end with 9; another
 * one would begin at 0x0a01.
 */
export const historyitem_ArrayFromula_AddFormula = 0x0902;
