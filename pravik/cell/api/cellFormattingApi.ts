import { sampleOf } from '../../common/api/numberFormatApi.ts';
import { c_oKweBorderStyles, EUnderline, rightToLeftOrder } from '../../common/base/codes/cellFormatting.ts';
import { c_oKweColor, c_oKweFill } from '../../common/base/codes/drawing.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { align_Center } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CreateKweFill, type kwe_CShapeFill } from '../../common/format/interface/fills.ts';
import { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { CellFormat } from '../../common/numbers/CellFormat.ts';
import { gc_nMaxDigCount, c_oKweNumFormatType as types } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import type { c_oKweChangeTextCaseType } from '../../common/text/textCase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { seenText } from '../clipboard/cellsHtml.ts';
import { removeComments } from '../comments/CellComment.ts';
import { clearRules } from '../rules/editRules.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { clearSparklines } from '../sparklines/sheetSparklines.ts';
import { formatPieces } from '../strings/editedPieces.ts';
import { Border, BorderProp } from '../styles/Border.ts';
import type { CCellStyle } from '../styles/CCellStyles.ts';
import { brushOf, fillOfInterface } from '../styles/cellFills.ts';
import { CorrectKweColor } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Fill } from '../styles/Fill.ts';
import type { Font } from '../styles/Font.ts';
import { Num, usualNum } from '../styles/Num.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { isFilteredIn, partsShown } from '../tables/filterRows.ts';
import { setValidation } from '../validation/DataValidation.ts';
import { isAnyFilled, withinData } from '../view/dataEdges.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The palette has ten theme colours, each with itself and five shades. */
const paletteSize = 60;
/** The sides of borders by the letters with which the interface names them; "m" are the lines between the cells. */
const borderSides = { l: ['l'], t: ['t'], r: ['r'], b: ['b'], m: ['ih', 'iv'] } as const;
const amountsOfMoney: readonly number[] = [types.Currency, types.Accounting];
/** So many rows get joined cells at once: each of them is a thing of its own in the file. */
const mostJoined = 100_000;
const fontSteps = [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72, 96];

const lineKinds: Readonly<Record<number, string>> = {
  [c_oKweBorderStyles.Double]: 'double',
  [c_oKweBorderStyles.Dotted]: 'dotted',
  [c_oKweBorderStyles.Hair]: 'dotted',
  [c_oKweBorderStyles.Dashed]: 'dashed',
  [c_oKweBorderStyles.MediumDashed]: 'dashed',
};

/** How the cells of a style look. */
function cssOf(style: CCellStyle): string {
  const colorOf = (color: { rgb: number } | null | undefined): string =>
    color ? `#${color.rgb.toString(16).padStart(6, '0')}` : '';
  const [font, fill, border] = [style.getFont(), colorOf(style.getFill()?.bg()), style.getBorder()];
  const lines = [
    font && font.getUnderline() !== EUnderline.underlineNone && 'underline',
    font?.getStrikeout() && 'line-through',
  ].filter(Boolean);
  const sides = { top: border?.t, right: border?.r, bottom: border?.b, left: border?.l };
  return [
    `color:${colorOf(font?.getColor()) || '#000000'}`,
    fill && `background:${fill}`,
    font?.getBold() && 'font-weight:bold',
    font?.getItalic() && 'font-style:italic',
    lines.length > 0 && `text-decoration:${lines.join(' ')}`,
    ...Object.entries(sides).map(
      ([name, side]) =>
        side &&
        !side.isEmpty() &&
        `border-${name}:${side.w}px ${lineKinds[side.s] ?? 'solid'} ${colorOf(side.c) || '#000000'}`,
    ),
  ]
    .filter(Boolean)
    .join(';');
}

/** The cells that are joined row by row: of whole columns, those down to the last row with content, if there is any. */
function cellsToJoin(sheet: Worksheet, range: Range): Range {
  const { c1, r1, c2, r2 } = range;
  const isOpen = r2 === gc_nMaxRow0;
  if (isOpen && !isAnyFilled(sheet, r1, 0, r2, gc_nMaxCol0)) return range;
  const cells = sheet.getRange3(r1, c1, r2, c2).getMinimalCellsRange()?.bbox ?? range;
  return isOpen ? new Range(cells.c1, cells.r1, cells.c2, withinData(sheet, range).r2) : cells;
}

export const cellFormattingApi = methodsOf<kwe_spreadsheet_api>()({
  /**
   * Changes all selected cells as one step to undo. With the flag, rows follow the size of what they hold. While drawings
   * are selected, no cell is: nobody sees which one would change.
   */
  changeSelected(change: (range: WorksheetRange) => void, isFitting = false): void {
    const { sheet } = this.view;
    if (!this.mayChange() || !sheet || this.drawnTexts) return;
    const { ranges } = sheet.selectionRange;
    this.view.edit(() => {
      for (const { r1, c1, r2, c2 } of ranges) change(sheet.getRange3(r1, c1, r2, c2));
      if (isFitting) for (const range of ranges) this.view.fitCells(range);
    });
  },

  /** Changes the look of the selected cells, but for those that a filter hides: nobody means what isn't seen. */
  formatSelected(change: (range: WorksheetRange) => void, isFitting = false): void {
    this.changeSelected((range) => {
      const { worksheet, bbox } = range;
      worksheet.bExcludeHiddenRows = isFilteredIn(worksheet, bbox);
      try {
        change(range);
      } finally {
        worksheet.bExcludeHiddenRows = false;
      }
    }, isFitting);
  },

  /** Changes the font of the letters that are selected in the active cell, or that of all selected cells. */
  formatFonts(change: (font: Font) => void, changeCells: (range: WorksheetRange) => void, isFitting = false): void {
    const { editor } = this.view;
    const format = (range: WorksheetRange, letters: { start: number; end: number } | null): void => {
      const pieces = letters && range.ofFirstCell((cell) => cell.textPieces());
      if (!pieces) {
        changeCells(range);
        return;
      }
      const { start, end } = letters;
      range._foreach((cell) => cell.setTextPieces(formatPieces(pieces, start, end, cell.getCellFont(), change)));
    };
    const dress: typeof format = (range, letters) => {
      format(range, letters);
      if (isFitting) this.view.fitCells(range.bbox);
    };
    if (editor.letterLooks.typeOn(change, dress)) return;
    editor.leaveLetters();
    const { letters } = editor.letterLooks;
    this.formatSelected((range) => format(range, letters), isFitting);
    editor.letterLooks.goOnTyping();
  },

  /** Whether the selected cells can get other contents. People hear why not. */
  canChangeSelected(isTaken = false): boolean {
    const { sheet } = this.view;
    if (!sheet) return false;
    const { ranges } = sheet.selectionRange;
    // What a filter hides isn't taken away.
    const cells = isTaken ? ranges.flatMap((range) => partsShown(sheet, range)) : ranges;
    return this.view.allows(sheet.checkContents(cells, isTaken));
  },

  /** The colours of the workbook's theme in the order of the palette. */
  kwe_getThemeColors(): kwe_CColor[] {
    return Array.from({ length: paletteSize }, (_, value) => {
      const chosen = Object.assign(new kwe_CColor(), { type: c_oKweColor.COLOR_TYPE_SCHEME, value });
      const color = CorrectKweColor(chosen)!;
      return new kwe_CColor(color.getR(), color.getG(), color.getB());
    });
  },

  kwe_setFontName(name: string): void {
    this.withFonts([name], () => {
      if (this.setDrawnFont(name)) return;
      this.formatFonts(
        (font) => Object.assign(font, { fn: name, scheme: null }),
        (range) => range.setFontname(name),
        true,
      );
    });
  },
  /** The styles that cells can have, how each looks, as CSS, and how it writes numbers, where that is its own. */
  kwe_getCellStyles(): { name: string; look: string; sample: string }[] {
    return [...this.workbook!.CellStyles.getAll()].flatMap(([name, style]) => {
      if (style.Hidden) return [];
      const format = oNumFormatCache.get(style.getNumFormatStr());
      const sample = format.isGeneralFormat() ? '' : format._formatToText(sampleOf(format.getType()));
      return { name, look: cssOf(style), sample };
    });
  },
  kwe_setCellStyle(name: string): void {
    this.formatSelected((range) => range.setCellStyle(name), true);
  },
  kwe_setFontSize(points: number): void {
    if (this.formatDrawnText({ FontSize: points })) return;
    this.formatFonts(
      (font) => Object.assign(font, { fs: points }),
      (range) => range.setFontsize(points),
      true,
    );
  },
  /** Takes the next larger or smaller of the usual sizes. In the text of drawings, each part has its own next one. */
  kwe_changeFontSize(isLarger: boolean): void {
    if (this.drawnTexts) {
      this.drawnTexts.StepFontSize(isLarger);
      return;
    }
    const size = this.getCellLook()?.fontSize ?? 0;
    const next = isLarger ? fontSteps.find((step) => step > size) : fontSteps.findLast((step) => step < size);
    if (next) this.kwe_setFontSize(next);
  },
  kwe_setBold(isOn: boolean): void {
    if (this.formatDrawnText({ Bold: isOn })) return;
    this.formatFonts(
      (font) => Object.assign(font, { b: isOn }),
      (range) => range.setBold(isOn),
    );
  },
  kwe_setItalic(isOn: boolean): void {
    if (this.formatDrawnText({ Italic: isOn })) return;
    this.formatFonts(
      (font) => Object.assign(font, { i: isOn }),
      (range) => range.setItalic(isOn),
    );
  },
  kwe_setUnderline(isOn: boolean): void {
    if (this.formatDrawnText({ Underline: isOn })) return;
    const line = isOn ? EUnderline.underlineSingle : EUnderline.underlineNone;
    this.formatFonts(
      (font) => font.setUnderline(line),
      (range) => range.setUnderline(line),
    );
  },
  kwe_setStrikeout(isOn: boolean): void {
    if (this.formatDrawnText({ Strikeout: isOn, DStrikeout: false })) return;
    this.formatFonts(
      (font) => font.setStrikeout(isOn),
      (range) => range.setStrikeout(isOn),
    );
  },
  /** One of the `vertalign_`: above the line, below it or on it. */
  kwe_setBaseline(place: number): void {
    if (this.formatDrawnText({ VertAlign: place })) return;
    this.formatFonts(
      (font) => font.setVerticalAlign(place),
      (range) => range.setFontAlign(place),
      true,
    );
  },
  /** Null for the automatic colour. */
  kwe_setFontColor(color: kwe_CColor | null): void {
    if (this.colorDrawings(color, true)) return;
    const value = CorrectKweColor(color) ?? g_oDefaultFormat.Font.c;
    this.formatFonts(
      (font) => font.setColor(value),
      (range) => range.setFontcolor(value),
    );
  },
  /** Null for no colour. */
  kwe_setFillColor(color: kwe_CColor | null): void {
    if (this.colorDrawings(color, false)) return;
    const fill = new Fill();
    fill.fromColor(CorrectKweColor(color));
    this.formatSelected((range) => range.setFill(color ? fill : null));
  },
  /** What is behind the active cell, as panels show it. */
  kwe_getCellFill(): kwe_CShapeFill {
    const { sheet, activeCell } = this.view;
    const shown = CreateKweFill(brushOf(sheet?.getCellFormat(activeCell.r1, activeCell.c1)?.fill));
    shown.type ??= c_oKweFill.FILL_TYPE_NOFILL;
    return shown;
  },
  /** Fills the selected cells with a color, a pattern or a gradient. */
  kwe_setCellFill(chosen: kwe_CShapeFill): void {
    const { sheet, activeCell } = this.view;
    const fill = fillOfInterface(chosen, sheet?.getCellFormat(activeCell.r1, activeCell.c1)?.fill ?? null);
    this.preview.apply(() => this.formatSelected((range) => range.setFill(fill)));
  },

  /** Null leaves it to the kind of the value. */
  kwe_setAlign(align: number | null): void {
    if (this.alignDrawnText(align)) return;
    this.formatSelected((range) => range.setAlignHorizontal(align));
  },
  kwe_setVerticalAlign(align: number): void {
    if (this.drawnTexts) this.drawnTexts.layer.controller.setCellVertAlign(align);
    else this.formatSelected((range) => range.setAlignVertical(align));
  },
  kwe_setWrap(isOn: boolean): void {
    this.formatSelected((range) => range.setWrap(isOn), true);
  },
  /** Makes the letters so small that the text fits its cell. A wrapped text needs no smaller ones. */
  kwe_setShrink(isOn: boolean): void {
    this.formatSelected((range) => {
      range.setShrinkToFit(isOn);
      if (isOn) range.setWrap(false);
    }, true);
  },
  /** Turns the text by degrees against the clock; `stackedLetters` puts its letters below each other. */
  kwe_setTextAngle(angle: number): void {
    if (this.drawnTexts) this.drawnTexts.layer.controller.setCellAngle(angle);
    else this.formatSelected((range) => range.setAngle(angle < 0 ? 90 - angle : angle), true);
  },
  /** Reads the text from right to left, or as its own first letter says. */
  kwe_setFromRight(isOn: boolean): void {
    this.formatSelected((range) => range.setReadingOrder(isOn ? rightToLeftOrder : null));
  },
  /** Moves the text away from the side that it stands at, or back. */
  kwe_stepIndent(isMore: boolean): void {
    if (this.drawnTexts) this.drawnTexts.StepIndent(isMore);
    else this.formatSelected((range) => range.stepIndent(isMore), true);
  },

  /** Draws lines on the sides that the letters name, as people see them. Without any, all lines go. */
  kwe_setBorders(letters: string, style: number, color: kwe_CColor | null): void {
    const border = new Border();
    const swapped = (side: string): string => (side === 'l' ? 'r' : 'l');
    const stored = this.view.metrics?.isRightToLeft ? letters.replace(/[lr]/g, swapped) : letters;
    for (const [letter, sides] of Object.entries(borderSides)) {
      if (!stored.includes(letter)) continue;
      for (const side of sides) {
        border[side] = new BorderProp();
        border[side].setStyle(style);
        border[side].c = CorrectKweColor(color);
      }
    }
    this.formatSelected((range) => range.setBorder(letters ? border : null));
  },

  /** Why the selected cells can't become one, or one in each row: those of an array formula and of a table stay what they are. */
  whyNotMerged(sheet: Worksheet, isAcross: boolean): number {
    const { PartOfArray, MergedInTable, TooManyCells, No } = c_oKweError.ID;
    const { ranges } = sheet.selectionRange;
    if (sheet.getArrayFormulas().some(({ ref }) => ranges.some((range) => range.isIntersect(ref)))) return PartOfArray;
    if (ranges.some((range) => sheet.meetsTable(range))) return MergedInTable;
    const joined = isAcross ? ranges.map((range) => cellsToJoin(sheet, range).getHeight()) : [];
    return joined.reduce((sum, rows) => sum + rows, 0) > mostJoined ? TooManyCells : No;
  },
  /** Whether several of the cells to be joined, in all or in a row, have content: merged cells keep the first one's alone. */
  kwe_isMergeLossy(isAcross = false): boolean {
    const { sheet } = this.view;
    if (!sheet || this.whyNotMerged(sheet, isAcross) !== c_oKweError.ID.No) return false;
    return sheet.selectionRange.ranges.some(({ r1, c1, r2, c2 }) => {
      let filled: number | null = null;
      return sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row) => {
        if (cell.isNullTextString()) return;
        const isSecond = filled !== null && (!isAcross || filled === row);
        filled = row;
        return isSecond || undefined;
      });
    });
  },
  /** Joins the selected cells, or those of each row. */
  kwe_mergeCells({ isCentered = false, isAcross = false }: { isCentered?: boolean; isAcross?: boolean } = {}): void {
    if (!this.canChangeSelected() || !this.view.allows(this.whyNotMerged(this.view.sheet!, isAcross))) return;
    this.changeSelected((range) => {
      const { worksheet } = range;
      if (isAcross) {
        const { r1, c1, r2, c2 } = cellsToJoin(worksheet, range.bbox);
        for (let row = r1; row <= r2; row++) worksheet.getRange3(row, c1, row, c2).merge();
      } else range.merge();
      if (isCentered) range.setAlignHorizontal(align_Center);
    });
  },
  kwe_unmergeCells(): void {
    this.changeSelected((range) => range.unmerge());
  },

  /**
   * Sets a number format by its code, or by the number of one that looks as the user's culture has it. An amount keeps the
   * currency in which it was seen, whoever looks at it.
   */
  kwe_setNumFormat(format: string | number): void {
    const chosen = typeof format === 'number' ? new Num({ id: format }) : usualNum(format);
    const isMoney = amountsOfMoney.includes(oNumFormatCache.get(chosen.getFormat()).getType());
    const num = g_StyleCache.addNum(isMoney ? new Num({ f: chosen.getFormat() }) : chosen);
    this.whenFontsAreThere(() => this.formatSelected((range) => range.setNum(num), true));
  },
  /** People see their own number in a format that they choose. */
  getFormatSample(format: CellFormat): number {
    const { sheet } = this.view;
    const { row, col } = sheet?.selectionRange.activeCell ?? { row: 0, col: 0 };
    const own = sheet?.getRange3(row, col, row, col).ofFirstCell((cell) => cell.getNumberValue());
    return own ?? sampleOf(format.getType());
  },

  /** Shows more or fewer decimal places: as many as the active cell has then, or where this has no number, each its own. */
  kwe_shiftDecimals(step: 1 | -1): void {
    const { sheet, metrics } = this.view;
    if (!sheet || !metrics) return;
    const { row, col } = sheet.selectionRange.activeCell;
    // What is too long for its column loses the first place that is seen, not one of those behind it.
    const placesOf = (cell: Cell): number =>
      seenText(cell, '', metrics, cell.nRow, cell.nCol).replace('-', '').length || gc_nMaxDigCount;
    const shifted = (cell: Cell): string | null => cell.getShiftedNumFormat(step, placesOf(cell));
    const code = sheet.getRange3(row, col, row, col).ofFirstCell(shifted);
    this.formatSelected((range) => {
      if (code) range.setNumFormat(code);
      else
        range._foreachNoEmpty((cell) => {
          const own = shifted(cell);
          if (own) cell.setNumFormat(own);
        });
    }, true);
  },

  kwe_changeTextCase(type: c_oKweChangeTextCaseType): void {
    if (this.drawnTexts) this.drawnTexts.ChangeTextCase(type);
    else if (this.canChangeSelected())
      this.formatSelected((range) => void range._foreachNoEmpty((cell) => cell.changeTextCase(type)), true);
  },

  /** Takes away what the selected cells hold, how they look, or all that is said of them. */
  kwe_clearCells(what: 'all' | 'text' | 'format'): void {
    const methods = { all: 'cleanAll', text: 'cleanText', format: 'cleanFormat' } as const;
    if (what !== 'format' && !this.canChangeSelected(true)) return;
    this.changeSelected(({ worksheet, bbox }) => {
      const parts = partsShown(worksheet, bbox);
      worksheet.keepOpen(parts, () => {
        for (const { r1, c1, r2, c2 } of parts) worksheet.getRange3(r1, c1, r2, c2)[methods[what]]();
      });
      if (what !== 'text') clearRules(worksheet, parts);
      if (what !== 'all') return;
      clearSparklines(worksheet, parts);
      setValidation(worksheet, parts, null);
      for (const part of parts) removeComments(worksheet, part);
    }, true);
  },
});
