import { EUnderline } from '../../../common/base/codes/cellFormatting.ts';
import { align_Center, align_Left, align_Right } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { getFirstStrongDirection } from '../../../common/text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG } from '../../../common/text/KweBidi.ts';
import { CellBase } from '../../base/CellBase.ts';
import { cellsAtOnce, gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { UndoRedoData_CellValueData } from '../../history/UndoRedoData.ts';
import { type CMultiTextElem, getStringFromMultiText } from '../../strings/CMultiTextElem.ts';
import { Border } from '../../styles/Border.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_nColorHyperlink, g_oColorManager } from '../../styles/colors.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import { Font } from '../../styles/Font.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import type { CCellValue } from '../cells/CCellValue.ts';
import { Cell } from '../cells/Cell.ts';
import type { ShownText } from '../cells/cellValues.ts';
import type { Col } from '../lines/Col.ts';
import type { Row } from '../lines/Row.ts';
import type { Hyperlink } from '../links/Hyperlink.ts';
import type { RangeDataElement } from './RangeDataManager.ts';
import { c_oRangeType } from './rangeType.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

/** The cells of a range that have a link. */
export interface HyperlinkPlace {
  hyperlink: Hyperlink;
  row: number;
  col: number;
}

/** What is typed into a cell, or what it gets as it is: a value, or all that it had, with its formula. */
export type FilledItem =
  string | { readonly value?: CCellValue; readonly format?: string; readonly former?: UndoRedoData_CellValueData };

export const rangeValues = methodsOf<WorksheetRange>()({
  /** Asks the first cell or, where there is none, what a new one would say. */
  ofFirstCell<Answer>(ask: (cell: Cell) => Answer): Answer {
    const { worksheet, bbox } = this;
    const { r1: row, c1: col } = bbox;
    let answer: { value: Answer } | null = null;
    worksheet._getCellNoEmpty(row, col, (cell) => {
      if (cell) answer = { value: ask(cell) };
    });
    if (answer) return (answer as { value: Answer }).value;
    const cell = new Cell(worksheet);
    cell.setRowCol(row, col);
    cell.xfs = worksheet.getInheritedFormat(row, col);
    return ask(cell);
  },

  /** Whether anything stands in one of the cells. */
  hasContent(): boolean {
    return this._foreachNoEmpty((cell) => cell.hasContent() || undefined) === true;
  },

  getValue(): string {
    return this.ofFirstCell((cell) => cell.getValue());
  },

  getValue2(digits?: number): ShownText[] {
    return this.ofFirstCell((cell) => cell.getValue2(digits));
  },

  isNullTextString(): boolean {
    return this.ofFirstCell((cell) => cell.isNullTextString());
  },

  isDate(): boolean {
    return this.ofFirstCell((cell) => oNumFormatCache.get(cell.getNumFormatStr()).isDateTimeFormat());
  },

  getValueWithoutFormat(): string {
    return this.ofFirstCell((cell) => cell.getValueWithoutFormat());
  },

  getValueForEdit(checkFormulaArray = false): string {
    return this.ofFirstCell((cell) => cell.getValueForEdit(checkFormulaArray));
  },

  getValueForEdit2(): CMultiTextElem[] {
    return this.ofFirstCell((cell) => cell.getValueForEdit2());
  },

  /** The format of the first cell, with what its row or column gives it. */
  getXfs(): CellXfs | null {
    return this.worksheet.getCellFormat(this.bbox.r1, this.bbox.c1);
  },

  getNumFormatStr(): string {
    const { num } = this.worksheet.getCompiledStyle(this.bbox.r1, this.bbox.c1) ?? {};
    return (num ?? g_oDefaultFormat.Num).getFormat();
  },

  /** The first cell's font: as it shows, or what its own format says. */
  getFont(isOwn = false): Font {
    const { r1, c1 } = this.bbox;
    const xfs = isOwn ? this.getXfs() : this.worksheet.getCompiledStyle(r1, c1);
    return xfs?.font ?? g_oDefaultFormat.Font;
  },

  /** How the first cell's value stands where nobody said it: texts at their start, numbers at the end. */
  getAlignHorizontalByValue(align: number | null = null): number {
    if (align !== null) return align;
    return this.ofFirstCell((cell) => {
      if (cell.isNullText()) return align_Left;
      const type = cell.getType();
      if (type === CellValueType.Bool || type === CellValueType.Error) return align_Center;
      if (type === CellValueType.String) {
        const text = cell.text ?? getStringFromMultiText(cell.multiText);
        return getFirstStrongDirection(text) === DIRECTION_FLAG.RTL ? align_Right : align_Left;
      }
      return oNumFormatCache.get(this.getNumFormatStr()).isTextFormat() ? align_Left : align_Right;
    });
  },

  /** Sets what somebody typed into every cell. */
  setValue(text: string): void {
    this.changeAsOne(() => this._foreach((cell) => cell.setValue(text)));
  },

  /** Sets a text whose pieces may have fonts. With the flag, merged cells get it once. */
  setValue2(pieces: readonly CMultiTextElem[], ignoreMerged = false): void {
    const { mergeManager } = this.worksheet;
    this.changeAsOne(() =>
      this._foreach((cell, row, col) => {
        const merged = ignoreMerged ? mergeManager.getByCell(row, col)?.bbox : null;
        if (!merged || (merged.r1 === row && merged.c1 === col)) cell.setValue2(pieces);
      }),
    );
  },

  setValueData(value: UndoRedoData_CellValueData): void {
    this.changeAsOne(() => this._foreach((cell) => cell.setValueData(value)));
  },

  /** Fills a block of cells from the first one on: types texts, or puts in values and formats as they are. */
  fillData(rows: readonly (readonly FilledItem[])[]): void {
    const { worksheet, bbox } = this;
    this.changeAsOne(() => {
      for (const [row, cells] of rows.entries()) {
        for (const [col, item] of cells.entries())
          worksheet._getCell(bbox.r1 + row, bbox.c1 + col, (cell) => {
            const text = typeof item === 'string' ? item : item.value?.text;
            if (typeof item === 'string') cell.setValue(item);
            else {
              if (item.former) cell.setValueData(item.former);
              if (item.value) cell.setValueData(new UndoRedoData_CellValueData(null, item.value));
              if (item.format) cell.setUsualFormat(item.format);
            }
            if (text?.includes('\n')) cell.setWrap(true);
          });
      }
    });
  },

  /** Takes away values and formulas; formats stay. */
  cleanText(): void {
    const { worksheet, bbox } = this;
    const { nRowsCount, nColsCount } = worksheet;
    const used = new Range(bbox.c1, bbox.r1, Math.min(bbox.c2, nColsCount - 1), Math.min(bbox.r2, nRowsCount - 1));
    const areMany = used.c2 >= used.c1 && used.getWidth() * used.getHeight() > cellsAtOnce;
    this.changeAsOne(() => {
      // Protected sheets look at each cell that is changed.
      if (areMany && !worksheet.getSheetProtection()) worksheet.emptyBlock(used);
      else this._foreachNoEmpty((cell) => cell.setValue(''));
      this.removeEmptyHyperlinks();
    });
  },

  /** Takes the formats of whole rows and columns away, and of each cell what the action does. */
  dropFormats(dropFromCell: (cell: Cell) => void): void {
    const { oAllCol, oSheetFormatPr } = this.worksheet;
    const { formattedType: type } = this;
    // Where all columns have a format, a row or column that says nothing would look like them.
    const plain = type !== c_oRangeType.All && oAllCol?.xfs ? g_StyleCache.firstXf : null;
    const drop = (item: Row | Col): void => item.setLook(plain);
    if (type === c_oRangeType.All) {
      // What rows and columns look like that have no record.
      if (oAllCol) drop(oAllCol);
      if (oSheetFormatPr.oAllRow) drop(oSheetFormatPr.oAllRow);
    }
    if (plain && type !== c_oRangeType.Range) this._setProperty(drop, drop, dropFromCell);
    else this._setPropertyNoEmpty(drop, drop, dropFromCell, type);
  },

  /** Takes away formats and joins of cells, also the looks of single letters; values stay. */
  cleanFormat(): void {
    this.changeAsOne(() => {
      this.unmerge();
      this.prepareFormat(true);
      this.dropFormats((cell) => {
        if (cell.multiText) cell.setFont(null);
        cell.setStyle(null);
      });
    });
  },

  /** Removes all that the range holds. */
  cleanAll(): void {
    const { worksheet, bbox } = this;
    this.changeAsOne(() => {
      this.unmerge();
      this.removeHyperlink();
      // What a formula beside them has put into cells is none of theirs.
      worksheet.workbook.dependencyFormulas.foldSpills(worksheet, bbox);
      this.prepareFormat(true);
      this.dropFormats((cell) => worksheet._removeCell(cell.nRow, cell.nCol, cell));
      worksheet.workbook.dependencyFormulas.calcTree();
    });
  },

  /** Every cell of the range with a link; in merged cells, all of them. */
  _getHyperlinks(): HyperlinkPlace[] {
    if (this._getRangeType() !== c_oRangeType.Range) return [];
    const { worksheet, bbox } = this;
    const places = new Map<number, HyperlinkPlace>();
    const mark = (area: Range, hyperlink: Hyperlink): void => {
      const common = bbox.intersectionSimple(area);
      if (!common) return;
      for (let row = common.r1; row <= common.r2; row++) {
        for (let col = common.c1; col <= common.c2; col++) {
          const key = row * (gc_nMaxCol0 + 1) + col;
          if (!places.has(key)) places.set(key, { hyperlink, row, col });
        }
      }
    };
    for (const link of worksheet.hyperlinkManager.get(bbox).all) {
      mark(link.bbox, link.data);
      for (const merged of worksheet.mergeManager.get(link.bbox).all) mark(merged.bbox, link.data);
    }
    return [...places].toSorted(([first], [second]) => first - second).map(([, place]) => place);
  },

  /** Makes the range a link, which looks like one unless the flag says otherwise. */
  setHyperlink(link: Hyperlink | null, isWithoutStyle = false): void {
    const { worksheet, bbox } = this;
    const { hyperlinkManager, workbook } = worksheet;
    if (!link?.isValid()) return;
    const { all } = hyperlinkManager.get(bbox);
    if (all.some((known) => known.data.isEqual(link) && known.bbox.containsRange(bbox))) return;
    this.changeAsOne(() => {
      const isReplaying = worksheet.isReplaying();
      if (!isReplaying) {
        for (const element of hyperlinkManager.cut(bbox)) hyperlinkManager.removeElement(element);
      }
      if (!isWithoutStyle) {
        const font = new Font();
        font.setName(workbook.getDefaultFont());
        font.setSize(workbook.getDefaultSize());
        font.setUnderline(EUnderline.underlineSingle);
        font.setColor(g_oColorManager.getThemeColor(g_nColorHyperlink));
        this.setFont(font);
      }
      if (!isReplaying) hyperlinkManager.add(bbox.clone(), link);
    });
  },

  /** Takes a link away or, without one, those of the range's cells; with the flag, what made the cells look like links too. */
  removeHyperlink(element: RangeDataElement<Hyperlink> | null = null, removeStyle = false): void {
    const { worksheet, bbox } = this;
    const { hyperlinkManager } = worksheet;
    if (worksheet.isReplaying()) return;
    if (!element && !hyperlinkManager.getAny(bbox)) return;
    this.changeAsOne(() => {
      for (const link of element ? [element] : hyperlinkManager.cut(bbox)) {
        hyperlinkManager.removeElement(link);
        if (!removeStyle) continue;
        const { r1, c1, r2, c2 } = link.bbox;
        const cells = worksheet.getRange3(r1, c1, r2, c2);
        cells.setUnderline(EUnderline.underlineNone);
        cells.setFontcolor(null);
      }
    });
  },

  /** Nobody sees a link that no text stands for: a press on the empty cell would open a page. */
  removeEmptyHyperlinks(): void {
    for (const { bbox } of this.worksheet.hyperlinkManager.within(this.bbox)) {
      const cells = this.worksheet.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2);
      if (!cells.hasContent()) cells.removeHyperlink();
    }
  },

  /** Makes the range one cell, with the first value. What the other cells held goes. */
  merge(): void {
    const { worksheet, bbox } = this;
    if (bbox.isOneCell()) return;
    const { r1, c1, r2, c2 } = bbox;
    this.changeAsOne(() => {
      const border = new Border();
      border.l = this.getCommonLine(false, r1, r2, c1, 'l');
      border.t = this.getCommonLine(true, c1, c2, r1, 't');
      border.r = this.getCommonLine(false, r1, r2, c2, 'r');
      border.b = this.getCommonLine(true, c1, c2, r2, 'b');
      worksheet.workbook.dependencyFormulas.foldSpills(worksheet, bbox);
      this.unmerge();
      let isFirst = true;
      this._foreachNoEmpty((cell, row, col) => {
        if (!cell.hasContent()) return;
        if (isFirst && (row !== r1 || col !== c1)) {
          const value = cell.getValueData();
          const { xfs } = cell;
          worksheet._getCell(r1, c1, (target) => {
            target.setValueData(value);
            if (!xfs) return;
            // Without its look, a date would be a number. Lines stay where they are.
            const border = target.xfs?.border ?? null;
            target.setStyle(xfs);
            target.setBorder(border);
          });
        }
        isFirst = false;
        if (row !== r1 || col !== c1) cell.setValue('');
      });
      if (border.notEmpty()) this.setBorder(border);
      worksheet.mergeManager.add(bbox.clone());
    });
  },

  unmerge(): void {
    const { mergeManager, workbook } = this.worksheet;
    const { all } = mergeManager.get(this.bbox);
    if (all.length === 0) return;
    this.changeAsOne(() => {
      for (const { bbox } of all) workbook.dependencyFormulas.foldSpills(this.worksheet, bbox);
      mergeManager.remove(this.bbox, true);
    });
  },

  hasMerged(): Range | null {
    return this.worksheet.mergeManager.getAny(this.bbox)?.bbox ?? null;
  },

  /** Whether cells can be inserted here that push others to the right: nothing may fall off the sheet. */
  _canShiftLeftRight(isLeft = false): boolean {
    const { r1, c1, r2, c2 } = this.bbox;
    const type = this._getRangeType();
    if (type !== c_oRangeType.Range && type !== c_oRangeType.Col) return false;
    return isLeft || this.isEdgeFree(r1, gc_nMaxCol0 - (c2 - c1), r2, gc_nMaxCol0);
  },

  _canShiftUpDown(isUp = false): boolean {
    const { r1, c1, r2, c2 } = this.bbox;
    const type = this._getRangeType();
    if (type !== c_oRangeType.Range && type !== c_oRangeType.Row) return false;
    return isUp || this.isEdgeFree(gc_nMaxRow0 - (r2 - r1), c1, gc_nMaxRow0, c2);
  },

  isEdgeFree(r1: number, c1: number, r2: number, c2: number): boolean {
    const { worksheet } = this;
    if (worksheet.isReplaying()) return true;
    const edge = worksheet.getRange3(r1, c1, r2, c2);
    if (worksheet.mergeManager.getAny(edge.bbox) || worksheet.hyperlinkManager.getAny(edge.bbox)) return false;
    const isFilled = ({ xfs }: { xfs: CellXfs | null }): true | undefined => xfs?.fill?.notEmpty() || undefined;
    return !edge._setPropertyNoEmpty(isFilled, isFilled, (cell) => isFilled(cell) ?? (cell.hasContent() || undefined));
  },

  /** The place after a step, for code that counts from a cell. */
  getOffset(row: number, col: number): WorksheetRange {
    const moved = this.clone();
    moved.setOffset(new CellBase(row, col));
    return moved;
  },
});
