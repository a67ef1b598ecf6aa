import * as items from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { c_oKweUrlType, getUrlType, prepareUrl } from '../../../common/base/urlTypes.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { DecodeGeneralFormat } from '../../../common/numbers/generalFormat.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import { type CMultiTextElem, getStringFromMultiText } from '../../strings/CMultiTextElem.ts';
import type { CCellStyle } from '../../styles/CCellStyles.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_oColorManager } from '../../styles/colors.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import type { Font } from '../../styles/Font.ts';
import { Num, usualNum } from '../../styles/Num.ts';
import type { FormatChange, Formatted } from '../../styles/StyleManager.ts';
import { Hyperlink } from '../links/Hyperlink.ts';
import type { Cell } from './Cell.ts';
import {
  type FormatSetter,
  type FormatSetterMethods,
  formatSetterList,
  isSameFont,
  isSameLook,
  putCellStyle,
  type RunProperty,
} from './formatSetters.ts';
import { formulaEngine } from './formulaServices.ts';
import { showNewDecimals } from './hiddenDecimals.ts';

type AnySetter = (item: Formatted, value: unknown) => FormatChange;

const copyOf = (value: unknown): unknown => (value as { clone(): unknown } | null)?.clone() ?? null;

/** `setBold`, `setFill` and the others of `formatSetters`. */
const setters = Object.fromEntries(
  formatSetterList.map(([name, info]) => [
    name,
    function (this: Cell, value: unknown): void {
      const { cell: type, run, isCopied } = info;
      const { xfs, ws } = this;
      const { oldVal, newVal } = (ws.workbook.oStyleManager[name] as AnySetter)(this, value);
      const isSame = isSameLook(info, oldVal, newVal, () => this.isAlone());
      // What says nothing new makes no other format, of which nobody would hear.
      if (isSame) this.setStyleInternal(xfs);
      if (run) this._setFontProp(run, value);
      if (!sheetHistory().Is_On() || isSame) return;
      if (isCopied) this.addHistory(type, copyOf(oldVal), copyOf(newVal), false, xfs);
      else this.addHistory(type, oldVal, newVal, false, xfs);
    },
  ]),
) as FormatSetterMethods<FormatSetter>;

const others = methodsOf<Cell>()({
  /** Whether no table gives the cell a look. */
  isAlone(): boolean {
    return !this.ws.sheetMergedStyles.hasTableAt(this.nRow, this.nCol);
  },

  getStyle(): CellXfs | null {
    return this.xfs;
  },

  /** The cell's font, or the one that cells have without their own. */
  getCellFont(): Font {
    return this.xfs?.font ?? g_oDefaultFormat.Font;
  },

  setNumFormat(code: string): void {
    this.setNum(new Num({ f: code }));
  },

  /** Sets the whole font. Pieces of text lose theirs, unless `bModifyValue` is false. */
  setFont(font: Font | null, bModifyValue = true): void {
    const { workbook } = this.ws;
    const history = sheetHistory();
    if (bModifyValue && this.multiText && !workbook.bUndoChanges && !workbook.bRedoChanges) {
      const before = history.Is_On() ? this.getValueData() : null;
      this.setValueTextInternal(getStringFromMultiText(this.multiText));
      if (before) this.addHistory(items.historyitem_Cell_ChangeValue, before, this.getValueData());
    }
    const { xfs } = this;
    const { oldVal, newVal } = workbook.oStyleManager.setFont(this, font);
    if (isSameFont(oldVal, newVal, () => this.isAlone())) this.setStyleInternal(xfs);
    else if (history.Is_On())
      this.addHistory(items.historyitem_Cell_SetFont, copyOf(oldVal), copyOf(newVal), false, xfs);
  },

  setStyle(xfs: CellXfs | null): void {
    const old = this.xfs;
    this.setStyleInternal(xfs);
    if (sheetHistory().Is_On() && old !== this.xfs) this.addHistory(items.historyitem_Cell_SetStyle, old, this.xfs);
  },

  /** Gives the cell another look. On a protected sheet, it stays for people to fill in, or not. */
  setLook(xfs: CellXfs | null): void {
    const { ws } = this;
    this.setStyle(ws.getSheetProtection() ? ws.workbook.oStyleManager.openLike(xfs, this.xfs) : xfs);
  },

  setCellStyle(name: string | null): CCellStyle | null {
    const { xfs } = this;
    return putCellStyle(this, xfs, name, (before) =>
      this.addHistory(items.historyitem_Cell_Style, before, name, false, xfs),
    );
  },

  /** The number format with more or fewer decimal places; null where it has none. */
  getShiftedNumFormat(shift: number, digits: number): string | null {
    const output: { format?: string } = {};
    const format = oNumFormatCache.get(this.getNumFormatStr());
    if (!format.isGeneralFormat()) return format.shiftFormat(output, shift) ? (output.format ?? null) : null;
    if (this.type !== CellValueType.Number) return null;
    const shown = oNumFormatCache.get(DecodeGeneralFormat(this.number ?? 0, this.type, digits) ?? 'General');
    return !shown.isGeneralFormat() && shown.shiftFormat(output, shift) ? (output.format ?? null) : null;
  },

  /** Gives the pieces of the text that have a font of their own a property. Answers whether the text has pieces. */
  _setFontProp(name: RunProperty, value: unknown): boolean {
    if (!this.multiText) return false;
    const isSame = (font: Font): boolean =>
      name === 'c' ? g_oColorManager.isEqual(font.c, value as Font['c']) : font[name] === value;
    if (!this.multiText.some(({ format }) => format && !isSame(format))) return true;
    const before = this.getValueData();
    const pieces = this._cloneMultiText();
    for (const { format } of pieces) if (format) Object.assign(format, { [name]: value });
    this.setValueMultiTextInternal(pieces);
    if (this._minimizeMultiText(false)) {
      this.addHistory(items.historyitem_Cell_ChangeValue, before, this.getValueData());
    } else {
      const after = pieces.map((piece) => piece.clone());
      this.addHistory(items.historyitem_Cell_ChangeArrayValueFormat, before.value?.multiText ?? null, after);
    }
    return true;
  },

  /** Makes the text a plain one where all its pieces look like the cell. With the flag, the cell gets what they have in common. */
  _minimizeMultiText(bSetCellFont: boolean): boolean {
    const pieces = this.multiText;
    if (!pieces || pieces.length === 0) return false;
    const cellFont = this.getCellFont();
    let common: Font | null = null;
    for (const { format } of pieces) {
      if (!format) {
        common = cellFont;
        break;
      }
      if (common) common.intersect(format, cellFont);
      else common = format.clone();
    }
    if (bSetCellFont) this.setFont(common!.isEqual(g_oDefaultFormat.Font) ? null : common!.clone(), false);
    const font = this.getCellFont();
    if (pieces.some(({ format }) => format && !format.isEqual(font))) return false;
    this.setValueTextInternal(getStringFromMultiText(pieces));
    return true;
  },

  /** The format of what a result was made from; null without one. */
  formatOfSources(): string | null {
    return (this.isFormula() && formulaEngine.formatHint?.(this.getFormula(), this.ws)) || null;
  },
  /** Gives a result without a format that of what it was made from. */
  _adjustCellFormat(): void {
    const code = this.getNumFormatStr() === 'General' && this.formatOfSources();
    if (!code) return;
    this.setUsualFormat(code);
    showNewDecimals(this);
  },
  /** Sets a format that nobody has chosen. A usual date shows as usual, whatever the culture of who looks at it. */
  setUsualFormat(code: string): void {
    this.setNum(usualNum(code));
  },

  /** Makes a typed address a link. */
  _autoformatHyperlink(text: string): void {
    const type = getUrlType(text);
    if (type === c_oKweUrlType.Invalid || this.ws.isReplaying()) return;
    const range = this.ws.getCell3(this.nRow, this.nCol);
    const link = new Hyperlink();
    link.Ref = range;
    link.Hyperlink = prepareUrl(text, type);
    range.setHyperlink(link);
  },

  /** Installs pieces that the history kept. Where somebody gives a text its fonts, others may have written another one. */
  setMultiText(pieces: readonly CMultiTextElem[]): void {
    const isOn = sheetHistory().Is_On();
    const before = this.getValueData();
    const { formula, value } = before;
    const text = value?.multiText ? getStringFromMultiText(value.multiText) : value?.text;
    if (isOn && (formula !== null || text !== getStringFromMultiText(pieces))) return;
    this.setTypeInternal(CellValueType.String);
    this.setValueMultiTextInternal(pieces.map((piece) => piece.clone()));
    if (isOn) this.addHistory(items.historyitem_Cell_ChangeValue, before, this.getValueData());
  },
});

export const cellFormatting = { ...setters, ...others };
