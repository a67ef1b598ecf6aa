/*
 * Builds the report of the current selection from the sheet in view. The look of the active cell
 * is put together from its font, alignment and number format, then passes through
 * `lookOfDrawnText`, whose answer is what callers get. The full report starts with that look and
 * splits on whether a graphic is selected: if so, it ends early with the kind and the link,
 * otherwise the active cell and the selected range fill the rest. Without a sheet both answers are
 * null.
 */
import { EUnderline, rightToLeftOrder } from '../../common/base/codes/cellFormatting.ts';
import { vertalign_Baseline } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { Range } from '../base/Range.ts';
import { isRangeOpen } from '../protection/checkEdit.ts';
import { turnOf } from '../styles/Align.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { isInUse } from '../tables/filterRows.ts';
import type { TablePart } from '../tables/TablePart.ts';
import { settingsOf } from '../tables/tableCommands.ts';
import { editsOf } from '../tables/tableTracks.ts';
import { validationAt } from '../validation/DataValidation.ts';
import { type CellLook, c_oKweMergeOptions, kwe_CCellInfo, kwe_CFormatTableInfo } from './cellInfo.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/**
 * `isOpen` reaches only `editsOf`, so the settings read the same on a protected sheet. They are
 * assigned last and win over equal names from `editsOf`.
 */
function tableInfo(table: TablePart, selected: Range, isOpen: boolean): kwe_CFormatTableInfo {
  const settings = settingsOf(table);
  return Object.assign(new kwe_CFormatTableInfo(), editsOf(table, selected, isOpen), {
    tableStyleName: settings.style,
    tableName: settings.name,
    tableRange: table.Ref?.getName() ?? null,
    firstRow: settings.hasHeader,
    lastRow: settings.hasTotals,
    firstCol: settings.isFirstColumnMarked,
    lastCol: settings.isLastColumnMarked,
    bandHor: settings.hasRowStripes,
    bandVer: settings.hasColumnStripes,
    filterButton: settings.hasFilter,
    altText: table.altText,
    altTextSummary: table.altTextSummary,
  });
}

/** The one report of what is selected: toolbar, menus and panels show it. */
export const cellInfoApi = methodsOf<kwe_spreadsheet_api>()({
  /** How the active cell looks, or the text of the selected drawings. */
  getCellLook(): CellLook | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const { row, col } = sheet.selectionRange.activeCell;
    const range = sheet.getRange3(row, col, row, col);
    const font = this.view.editor.letterLooks.fontAtCaret(range.getFont());
    const align = sheet.getCompiledStyle(row, col)?.align ?? g_oDefaultFormat.Align;
    // A null horizontal alignment is passed on, since it says that the kind of the value decides.
    // A missing vertical one becomes 0, because null there would mean drawings that differ.
    return this.lookOfDrawnText({
      hasLetters: !sheet.isChart,
      hasParagraphs: !sheet.isChart,
      fontName: font.getName() ?? g_oDefaultFormat.Font.getName() ?? '',
      fontSize: font.getSize() ?? g_oDefaultFormat.Font.getSize() ?? 0,
      isBold: font.getBold(),
      isItalic: font.getItalic(),
      isUnderlined: font.getUnderline() !== EUnderline.underlineNone,
      isStruck: font.getStrikeout(),
      baseline: font.getVerticalAlign() ?? vertalign_Baseline,
      align: align.hor,
      verticalAlign: align.ver ?? 0,
      isWrapped: align.wrap === true,
      isShrunk: align.shrink === true,
      isFromRight: align.readingOrder === rightToLeftOrder,
      angle: turnOf(align),
      format: range.getNumFormatStr(),
    });
  },

  kwe_getCellInfo(): kwe_CCellInfo | null {
    const { sheet, objectRender, selectedRange } = this.view;
    if (!sheet) return null;
    const info = new kwe_CCellInfo();
    info.xfs = this.getCellLook();
    const kind = objectRender.getGraphicSelectionType();
    info.selectionType = kind ?? selectedRange.getType();
    // With a graphic selected, the fields about cells keep their defaults, such as an empty text
    // and a null table.
    if (kind !== null) {
      info.hyperlink = this.kwe_hasHyperlink() ? this.linkOfDrawing() : null;
      return info;
    }
    const { row, col } = sheet.selectionRange.activeCell;
    const cell = sheet.getRange3(row, col, row, col);
    // `Range` takes the column first, `getRange3` the row: for B5, row 4 and column 1, this is
    // `new Range(1, 4, 1, 4)`.
    const isOpen = !sheet.getSheetProtection() || isRangeOpen(sheet, new Range(col, row, col, row));
    const table = this.activeTable();
    // Inside a table only its own filter counts; the sheet's is not looked at, even if the table
    // has none.
    const filter = (table ?? sheet).AutoFilter;
    const style = sheet.getCompiledStyle(row, col);
    const xfId = cell.getXfs()?.XfId ?? g_oDefaultFormat.XfId;
    info.text = sheet.isUserProtectedRangesCanView(row, col) ? cell.getValue() : '';
    info.innertext = cell.getValueForEdit();
    info.merge = sheet.mergeManager.getByCell(row, col) ? c_oKweMergeOptions.Merge : c_oKweMergeOptions.None;
    info.multiselect = sheet.selectionRange.ranges.length > 1;
    info.lockText = !isOpen;
    info.hyperlink = this.kwe_hasHyperlink() ? this.kwe_getHyperlink() : null;
    info.comment = this.commentOfCell();
    info.styleName = this.workbook!.CellStyles.getStyleNameByXfId(xfId);
    info.autoFilterInfo = filter && {
      isOn: true,
      isFiltering: isInUse(filter),
    };
    // Here the protection of the whole sheet counts, not `isOpen`: an open cell of a protected
    // sheet has `lockText` false, yet `tableInfo` gets false.
    info.formatTableInfo = table && tableInfo(table, selectedRange, !sheet.getSheetProtection());
    info.sparklineInfo = this.kwe_getSparklineGroup();
    info.pivotTableInfo = this.kwe_getPivotTable();
    info.dataValidation = validationAt(sheet, row, col) ? this.kwe_getValidation() : null;
    info.selectedColsCount = selectedRange.getWidth();
    // Asks about the whole selected range, not just the active cell.
    info.isUserProtected = sheet.isIntersectionOtherUserProtectedRanges(selectedRange);
    info.border = style?.border ?? null;
    return info;
  },
});
