import { historyitem_Cell_ChangeValue } from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CellFormat } from '../../../common/numbers/CellFormat.ts';
import { CellValueType, c_oKweNumFormatType, gc_nMaxDigCount } from '../../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo, g_oLCID, getShortDateFormat } from '../../../common/numbers/culture.ts';
import { browserTag, type CultureInfo } from '../../../common/numbers/cultureTable.ts';
import { g_oFormatParser, type ParsedText } from '../../../common/numbers/FormatParser.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { oGeneralEditFormatCache } from '../../../common/numbers/generalFormat.ts';
import { type FormatRun, runsToText } from '../../../common/numbers/runs.ts';
import { type c_oKweChangeTextCaseType, changeTextCase } from '../../../common/text/textCase.ts';
import { currencyIn } from '../../../common/textImport/guessSeparators.ts';
import { kindOfFormat, type NumberKind, readEntry } from '../../../common/textImport/readEntry.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellValueData } from '../../history/UndoRedoData.ts';
import { CMultiTextElem, getStringFromMultiText } from '../../strings/CMultiTextElem.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import { Font } from '../../styles/Font.ts';
import { aStandartNumFormatsId } from '../../styles/standardNumFormats.ts';
import { c_oKweFindLookIn, type kwe_CFindOptions, textMatcher } from '../../workbook/findOptions.ts';
import { CCellValue } from './CCellValue.ts';
import type { Cell } from './Cell.ts';
import { cBoolLocal, cErrorLocal, cErrorOrigin, errorNameOf, isForeignError } from './errorTexts.ts';
import { formulaEngine } from './formulaServices.ts';

/** A piece of what a cell shows, with the font to draw it in. */
export interface ShownText {
  text: string;
  format: Font;
}

const integer = /^\s*([+-]?)(?:0x([0-9a-f]+)|(\d+))/i;

/** The whole number that a text begins with; 0 without one. */
function leadingInteger(text: string): number {
  const [, sign, hex, digits] = integer.exec(text) ?? [];
  const value = hex ? Number.parseInt(hex, 16) : Number(digits ?? 0);
  return sign === '-' && value !== 0 ? -value : value;
}

const fontsOfPieces = new WeakMap<Font, WeakMap<Font, Font>>();

/** The font of a piece of a number: the format says little of it, the cell the rest. Such fonts are used again and again. */
function withCellFont(own: Font, cellFont: Font, isRich: boolean): Font {
  let byCell = fontsOfPieces.get(own);
  if (!byCell) {
    byCell = new WeakMap();
    fontsOfPieces.set(own, byCell);
  }
  let font = byCell.get(cellFont);
  if (!font) {
    if (isRich) {
      // What a piece of rich text doesn't say is not the cell's: such a piece in a bold cell is not bold.
      font = own.clone();
      font.fn ||= cellFont.fn;
      font.fs ||= cellFont.fs;
    } else font = own.merge(cellFont);
    byCell.set(cellFont, font);
  }
  return font;
}

/** Many cells at once are emptied or filled: what is nothing needs no object for each. */
const noValue = new UndoRedoData_CellValueData(null, new CCellValue());

export const cellValues = methodsOf<Cell>()({
  getType(): CellValueType {
    return this.type;
  },

  isNullText(): boolean {
    return this.number === null && this.text === null && this.multiText === null;
  },

  /** Neither a number nor any letter. */
  isNullTextString(): boolean {
    return this.number === null && !this.text && getStringFromMultiText(this.multiText) === '';
  },

  /** Whether something would be lost here. A formula counts whatever it shows, and before it is worked out, too. */
  hasContent(): boolean {
    return this.isFormula() || !this.isNullTextString();
  },

  isEmptyTextString(): boolean {
    return this.number === null && (this.text !== null || this.multiText !== null) && this.isNullTextString();
  },

  getNumberValue(): number | null {
    this._checkDirty();
    return this.number;
  },

  getBoolValue(): boolean {
    this._checkDirty();
    return this.type === CellValueType.Bool && this.number === 1;
  },

  _checkDirty(): void {
    if (this.isDirty) this.ws.workbook.dependencyFormulas.checkDirty(this);
  },

  setIsDirty(value: boolean): void {
    this.isDirty = value;
    this.setChanged(true);
  },

  /** The code of the number format: the cell's, or that of a given format. */
  getNumFormatStr(xfs?: CellXfs | null): string {
    const { num } = (xfs === undefined ? this.xfs : xfs) ?? {};
    return (num ?? g_oDefaultFormat.Num).getFormat();
  },

  /** What the cell shows, before fonts: the pieces that its number format makes. */
  getFormattedRuns(digits: number = gc_nMaxDigCount, xfs?: CellXfs | null): FormatRun[] {
    const { number, text, type } = this;
    if (number !== null) {
      if (type === CellValueType.Bool) return [{ text: number === 1 ? cBoolLocal.t : cBoolLocal.f }];
      return oNumFormatCache.get(this.getNumFormatStr(xfs)).format(number, type, digits);
    }
    if (text === null) return [];
    if (type === CellValueType.Error) return [{ text: this._getValueTypeError(text) }];
    const format = oNumFormatCache.get(this.getNumFormatStr(xfs));
    return format.getTextFormat() ? format.format(text, CellValueType.String, digits) : [{ text }];
  },

  /** The text that the cell shows, as far as it can be copied: without what only fills the cell. */
  getValue(): string {
    this._checkDirty();
    if (this.multiText) return getStringFromMultiText(this.multiText);
    return runsToText(this.getFormattedRuns());
  },

  /**
   * What the cell shows, piece by piece, each with its font. `digits` is how many of them "General" has room for; `xfs` is
   * the format with what tables and rules add to it, where the caller knows it.
   */
  getValue2(digits: number = gc_nMaxDigCount, xfs?: CellXfs | null): ShownText[] {
    this._checkDirty();
    const cellFont = (xfs === undefined ? this.xfs : xfs)?.font ?? g_oDefaultFormat.Font;
    if (this.multiText) {
      return this.multiText.map(({ text, format }) => ({
        text: text ?? '',
        format: format ? withCellFont(format, cellFont, true) : cellFont,
      }));
    }
    return this.getFormattedRuns(digits, xfs).map((run) => ({
      text: run.text,
      format: run.format instanceof Font ? withCellFont(run.format, cellFont, false) : cellFont,
    }));
  },

  /** The value as plain text, whatever its format. */
  getValueWithoutFormat(): string {
    this._checkDirty();
    const { number } = this;
    if (number !== null) {
      if (this.type !== CellValueType.Bool) return String(number);
      return number === 1 ? cBoolLocal.t : cBoolLocal.f;
    }
    return this.text ?? getStringFromMultiText(this.multiText);
  },

  _getValueTypeError(text: string): string {
    if (isForeignError(text)) return text;
    const name = errorNameOf(text) ?? 'nil';
    return name === 'name' ? cErrorLocal.name.replace('\\', '') : cErrorLocal[name];
  },

  /** What is edited: the formula, or the value as somebody would type it. */
  getValueForEdit2(): CMultiTextElem[] {
    this._checkDirty();
    if (this.formulaParsed) {
      const formula = this.getFormula();
      return [new CMultiTextElem(`=${formulaEngine.show?.(formula, this.ws.workbook) ?? formula}`)];
    }
    if (this.multiText) return this._cloneMultiText();
    const { number, text } = this;
    if (number !== null && this.type === CellValueType.Number) {
      return [new CMultiTextElem(editTextOf(number, this.getNumFormatStr()))];
    }
    if (text === null) return [new CMultiTextElem(number === null ? '' : this.getValueWithoutFormat())];
    if (this.type === CellValueType.Error) return [new CMultiTextElem(this._getValueTypeError(text))];
    // A cell for texts takes the mark as a part of them.
    const isMarked = this.xfs?.QuotePrefix && !this.isTextFormat();
    return [new CMultiTextElem(isMarked ? `'${text}` : text)];
  },

  /** Whether the protection of the sheet keeps what is behind the value from people. */
  isFormulaHidden(): boolean {
    return this.ws.getSheetProtection() && this.xfs?.getHidden() === true;
  },

  getValueForEdit(checkFormulaArray = false): string {
    if (this.isFormulaHidden() || !this.ws.isUserProtectedRangesCanView(this.nRow, this.nCol)) return '';
    const text = getStringFromMultiText(this.getValueForEdit2());
    const isArray = checkFormulaArray && this.formulaParsed?.getArrayFormulaRef() && !this.formulaParsed.getCm();
    return isArray ? `{${text}}` : text;
  },

  getValueData(): UndoRedoData_CellValueData {
    this._checkDirty();
    const formula = this.formulaParsed;
    if (!formula) {
      // What a formula has put there comes again by itself.
      const isEmpty = this.isNullText() && this.type === CellValueType.Number;
      if (isEmpty || this.ws.workbook.dependencyFormulas.spillAt(this)) return noValue;
      const { cm = null, vm = null } = this.ws.getCellMetadata(this.nRow, this.nCol) ?? {};
      return new UndoRedoData_CellValueData(null, new CCellValue(this), null, null, cm, vm);
    }
    return new UndoRedoData_CellValueData(
      this.getFormula(),
      new CCellValue(this),
      formula.getCm() === null ? formula.getArrayFormulaRef() : this.getRange(),
      formula.ca,
      formula.getCm(),
      formula.getVm(),
      formula.aca,
    );
  },

  /** Sets a formula or a value as `getValueData` gives them. */
  setValueData({ formula, value, formulaRef, ca, cm, vm, aca }: UndoRedoData_CellValueData): void {
    const { workbook } = this.ws;
    if (formula !== null) {
      this.setFormula(formula, false, formulaRef, { ca, cm, vm, aca, oldValue: value });
    } else if (value) {
      this.recordValueChange(() => {
        this.setFormulaInternal(null);
        this._setValueData(value);
        if (value.number !== null && value.type === CellValueType.Number && !workbook.isTold)
          this.number = this.asPrecise(value.number);
        if (cm || vm) this.ws.setCellMetadata(this.nRow, this.nCol, cm ?? 0, vm ?? 0);
      });
    } else this.setValue('');
    workbook.handlers?.trigger('changeDocument', 'cellValue', this, null, this.ws.getId());
  },

  /** Changes the value and records it. Formulas that name the cell follow. */
  recordValueChange(change: () => void): void {
    const { workbook } = this.ws;
    this.leaveSpill();
    const before = sheetHistory().Is_On() ? this.getValueData() : null;
    change();
    workbook.dependencyFormulas.addToChangedCell(this);
    workbook.sortDependency();
    const after = before && this.getValueData();
    if (after && !after.isEqual(before)) this.addHistory(historyitem_Cell_ChangeValue, before, after);
  },

  /** Sets a number, or a text as it is. */
  putValue(value: number | string): void {
    this.recordValueChange(() => {
      this.setFormulaInternal(null);
      if (typeof value === 'string') {
        this.setPlainText(value);
        return;
      }
      if (this.xfs?.QuotePrefix) this.setQuotePrefix(false);
      this.setTypeInternal(CellValueType.Number);
      this.setValueNumberInternal(this.asPrecise(value));
    });
  },

  /** A number as the cell takes it: some workbooks count with what people see. */
  asPrecise(value: number): number {
    const isAsShown = this.ws.workbook.calcPr.fullPrecision === false;
    return isAsShown ? oNumFormatCache.get(this.getNumFormatStr()).roundAsShown(value) : value;
  },

  /** Where people count with what they see, that is another number in another format. */
  followNumFormat(): void {
    const { workbook } = this.ws;
    if (this.isFormula()) {
      workbook.dependencyFormulas.addToChangedCell(this);
      return;
    }
    const { number } = this;
    // What a formula has put there is rounded when that is worked out.
    if (workbook.dependencyFormulas.spillAt(this)) return;
    if (workbook.isTold || this.type !== CellValueType.Number || number === null || this.asPrecise(number) === number)
      return;
    this.recordValueChange(() => this.setValueNumberInternal(this.asPrecise(number)));
  },

  /**
   * The formula that a typed text is, or the error that keeps it from being one; null for a text that begins otherwise. Cells for
   * texts have formulas only from who has asked for a function.
   */
  readFormula(text: string, isAsked = false): string | number | null {
    if (text.length < 2 || !text.startsWith('=') || (this.isTextFormat() && !isAsked)) return null;
    const typed = text.slice(1);
    const table = this.ws.getTableOfFormula(this.nRow, this.nCol);
    return formulaEngine.read?.(typed, table?.DisplayName ?? null) ?? typed;
  },

  /** Sets what somebody typed: a formula, a number, a date, a logical value, an error or a text. Addresses become links. */
  setValue(text: string, hasLinks = true): void {
    const formula = this.readFormula(text);
    if (typeof formula === 'string') {
      const before = this.formatOfSources();
      this.setTypedFormula(formula);
      this.ws.workbook.sortDependency();
      // Today is a date; the days until today are a number.
      const isOutdated = before !== null && before === this.getNumFormatStr();
      if (isOutdated && formulaEngine.countsTime?.(this.getFormula(), this.ws)) this.setNumFormat('General');
      this._adjustCellFormat();
      return;
    }
    this.recordValueChange(() => {
      this.setFormulaInternal(null);
      this._setValue(text);
    });
    if (hasLinks && this.type === CellValueType.String && !this.xfs?.QuotePrefix) this._autoformatHyperlink(text);
  },

  /** Sets the formula of a function that somebody has asked for. */
  setAskedFormula(text: string): void {
    this.showResults();
    this.setValue(text);
  },

  /** A cell for texts shows the result of such a function, too. */
  showResults(): void {
    if (this.isTextFormat()) this.setNumFormat('General');
  },

  isTextFormat(): boolean {
    return oNumFormatCache.get(this.getNumFormatStr()).isTextFormat();
  },

  /** The same without history. A number that was typed as a date or an amount gives a cell without format its own. */
  _setValue(text: string): void {
    const isText = this.isTextFormat();
    // Files of other programs have numbers in such cells: totals go on counting what is typed over them.
    const isCounted = isText && this.type === CellValueType.Number && this.number !== null;
    const counted = isCounted ? this.readAmount(text) : null;
    this.cleanText();
    if (text === '') {
      this.setTypeInternal(CellValueType.Number);
      return;
    }
    if (counted) {
      const format = formatAsTyped(text, counted);
      if (format !== 'General') this.setUsualFormat(format);
      this.setTypeInternal(CellValueType.Number);
      this.setValueNumberInternal(this.asPrecise(counted.value));
      return;
    }
    if (isText) {
      this.setPlainText(markedNumber.test(text) ? text.slice(1) : text);
      return;
    }
    if (text.startsWith("'")) {
      this.setQuotePrefix(true);
      this.setPlainText(text.slice(1));
      return;
    }
    if (this.xfs?.QuotePrefix) this.setQuotePrefix(false);
    const upper = text.toUpperCase();
    if (upper === cBoolLocal.t.toUpperCase() || upper === cBoolLocal.f.toUpperCase()) {
      this.setTypeInternal(CellValueType.Bool);
      this.setValueNumberInternal(upper === cBoolLocal.t.toUpperCase() ? 1 : 0);
      return;
    }
    const error = Object.entries(cErrorLocal).find(([, name]) => name === upper);
    if (error || isForeignError(upper)) {
      this.setTypeInternal(CellValueType.Error);
      this.setValueTextInternal(error ? cErrorOrigin[error[0] as keyof typeof cErrorOrigin] : upper);
      return;
    }
    const parsed = this.readTyped(text);
    if (!parsed) {
      this.setPlainText(text);
      return;
    }
    if (this.takesTypedFormat(parsed)) this.setUsualFormat(parsed.format);
    this.setTypeInternal(CellValueType.Number);
    this.setValueNumberInternal(this.asPrecise(parsed.value));
  },

  /** The number that a typed text is, and neither a code nor a day. */
  readAmount(text: string): ParsedText | null {
    const read = isCode.test(text) ? null : this.readTyped(text);
    return read?.bDateTime ? null : read;
  },

  /** The number or the date that a typed text is here; null for any other. */
  readTyped(text: string): ParsedText | null {
    return losesDigits(text) ? null : readEntry(this.asFormatted(text), this.shownKind());
  },

  /** What the cell shows numbers as; undefined where what is typed decides. */
  shownKind(): NumberKind | undefined {
    const code = this.getNumFormatStr();
    return oNumFormatCache.get(code).isGeneralFormat() ? undefined : kindOfFormat(code);
  },

  /** Whether the cell gets the format of what was typed: a date would be midnight in a cell of times, or a huge percentage. */
  takesTypedFormat({ format, bDate, bTime }: ParsedText): boolean {
    const code = this.getNumFormatStr();
    if (format === 'General' || aStandartNumFormatsId[code] === 0) return format !== 'General';
    const known = oNumFormatCache.get(code);
    const isSeen = (bDate && known.isDateFormat()) || (bTime && known.isTimeFormat());
    const hidesTime = known.isPercentFormat() || known.isFractionFormat() || known.isDateTimeFormat();
    if ((bDate || bTime) && !isSeen && hidesTime) return true;
    const type = known.getType();
    if (type === c_oKweNumFormatType.Custom || type === oNumFormatCache.get(format).getType()) return false;
    return !g_oFormatParser._shouldPreserveFormat(type, code);
  },

  /**
   * What the format of the cell says of a text: "0.75 l" is a number where numbers have this unit, and "1/2" a half in a cell of
   * fractions.
   */
  asFormatted(text: string): string {
    const isFraction = /^\s*[+-]?\d+\/\d+\s*$/.test(text);
    if (!isFraction && !hasUnit.test(text)) return text;
    const format = oNumFormatCache.get(this.getNumFormatStr());
    if (!isFraction) return withoutUnit(text, format);
    return format.isFractionFormat() ? text.replace(/\d/, '0 $&') : text;
  },

  setPlainText(text: string): void {
    this.setTypeInternal(CellValueType.String);
    this.setValueTextInternal(text);
  },

  /** Sets a text whose pieces may have fonts of their own. */
  setValue2(pieces: readonly CMultiTextElem[]): void {
    this.recordValueChange(() => {
      this.setFormulaInternal(null);
      this.cleanText();
      this._setValue2(pieces);
    });
    if (this.isNullTextString()) this.ws.getCell3(this.nRow, this.nCol).removeEmptyHyperlinks();
  },

  /** The pieces of a text; null for other values. */
  textPieces(): readonly CMultiTextElem[] | null {
    if (this.type !== CellValueType.String || this.isFormula()) return null;
    return this.multiText ?? [new CMultiTextElem(this.text ?? '')];
  },

  /** Gives the letters of a text other looks: it stays a text, whatever it says. */
  setTextPieces(pieces: readonly CMultiTextElem[]): void {
    const font = this.getCellFont();
    const isPlain = !pieces.some(({ format }) => format && !format.isEqual(font));
    this.recordValueChange(() => {
      if (isPlain) this.setPlainText(getStringFromMultiText(pieces));
      else this.setValueMultiTextInternal(pieces.map((piece) => piece.clone()));
    });
  },

  /** Pieces that all look like the cell are a plain text, which is read as if typed. */
  _setValue2(pieces: readonly CMultiTextElem[]): void {
    const font = this.getCellFont();
    if (!pieces.some(({ format }) => format && !format.isEqual(font))) {
      this._setValue(getStringFromMultiText(pieces));
      return;
    }
    this.setTypeInternal(CellValueType.String);
    this.setValueMultiTextInternal(pieces.map((piece) => piece.clone()));
  },

  _setValueData(value: CCellValue): void {
    this.cleanText();
    this.type = value.type;
    this.number = value.number;
    this.text = value.text;
    this.multiText = value.multiText;
  },

  cleanText(): void {
    this.number = null;
    this.text = null;
    this.multiText = null;
    this.textIndex = 0;
    this.setChanged(true);
    if (this.ws.cellMetadata) this.ws.dropCellMetadata(this.nRow, this.nCol);
  },

  setValueNumberInternal(value: number | null): void {
    this.cleanText();
    this.number = value;
  },

  setValueTextInternal(value: string | null): void {
    this.cleanText();
    this.text = value;
  },

  setValueMultiTextInternal(value: readonly CMultiTextElem[] | null): void {
    this.cleanText();
    this.multiText = value;
  },

  setTypeInternal(type: CellValueType): void {
    this.type = type;
    this.setChanged(true);
  },

  setType(type: CellValueType): CellValueType {
    if (this.type === type) return type;
    const before = this.getValueData();
    this.setTypeInternal(type);
    this.correctValueByType();
    this.addHistory(historyitem_Cell_ChangeValue, before, this.getValueData());
    return type;
  },

  /** Writes the letters of a text in another case; pieces keep their fonts. */
  changeTextCase(type: c_oKweChangeTextCaseType): void {
    const { multiText, text } = this;
    if (this.isFormula() || this.type !== CellValueType.String) return;
    if (multiText) {
      // Sentences and words go on from piece to piece.
      const whole = getStringFromMultiText(multiText);
      const changed = changeTextCase(whole, type, g_oLCID);
      let at = 0;
      const pieces = multiText.map((piece) => {
        const copy = piece.clone();
        const own = copy.text ?? '';
        // "ß" becomes two letters: where they belong, each piece knows alone.
        copy.text =
          changed.length === whole.length ? changed.slice(at, at + own.length) : changeTextCase(own, type, g_oLCID);
        at += own.length;
        return copy;
      });
      this.recordValueChange(() => this.setValueMultiTextInternal(pieces));
    } else if (text !== null) {
      const changed = changeTextCase(text, type, g_oLCID);
      if (changed !== text) this.recordValueChange(() => this.setValueTextInternal(changed));
    }
  },

  /** Turns the value into one of the cell's type. */
  correctValueByType(): void {
    const { number, text, multiText, type } = this;
    const hasText = text !== null || multiText !== null;
    if (type === CellValueType.Number && hasText) this.setValueNumberInternal(text === null ? 0 : leadingInteger(text));
    else if (type === CellValueType.Bool && hasText) this.setValueNumberInternal(0);
    else if (type === CellValueType.String && number !== null) this.setValueTextInternal(String(number));
    else if (type === CellValueType.Error && number !== null) this.setValueTextInternal(cErrorOrigin.nil);
  },

  _cloneMultiText(): CMultiTextElem[] {
    return (this.multiText ?? []).map((piece) => piece.clone());
  },

  /** Whether the cell is one that a search looks for. */
  isEqual(options: kwe_CFindOptions): boolean {
    const isFormula = options.lookIn === c_oKweFindLookIn.Formulas;
    return textMatcher(options)(isFormula ? this.getValueForEdit() : this.getValue());
  },
});

/** Numbers have fifteen digits: cards, accounts and members with more of them would be others. */
const losesDigits = (text: string): boolean => /^\s*0*[1-9]\d{14,}[1-9]0*\s*$/.test(text);

/**
 * People type an apostrophe before 00129 or 2:1 to have it as it is, also where a cell for texts needs none. Those of years such
 * as '68 and '98-99 are their own.
 */
const markedNumber = /^'(?!\d\d(?:[-/]\d\d)?$)[\d.,:/-]*\d$/;

/** Digits that are no amount: 007, +49, 12E4. */
const isCode = /^[^\d.,]*0\d|^\s*\+|\de[+-]?\d/i;

/** The format in which a number looks as it was typed, with zeros at its end, too. */
function formatAsTyped(text: string, { format }: ParsedText): string {
  const decimals = format === 'General' ? /[.,](\d*0)\s*$/.exec(text)?.[1] : undefined;
  return decimals ? `0.${'0'.repeat(decimals.length)}` : format;
}

/** A number with words or a currency before or behind it. */
const hasUnit = /^\s*(?:[\p{L}\p{Sc}].*\d|[+-]?\d.*[\p{L}\p{Sc}])/su;
const numberBesideWords = /^(.*?)([+-]?\d+(?:[\s.,’']\d+)*)(.*)$/su;

/** The number alone, where the format shows it with the same words: what looks like its neighbours must count like them. */
export function withoutUnit(text: string, format: CellFormat): string {
  if (format.isGeneralFormat() || format.isDateTimeFormat()) return text;
  // The currency tells how an amount is written; "€/m²" is a unit.
  if (currencyIn(text) && readEntry(text, 'number')) return text;
  const [, before, figures, after] = numberBesideWords.exec(text) ?? [];
  const number = figures ? readEntry(figures, 'number') : null;
  if (!number || number.bDateTime) return text;
  // Formats round fractions. Thousands, for one, are shown as something else than what they are.
  const whole = Math.sign(number.value) * Math.ceil(Math.abs(number.value));
  const [, wordsBefore, shown = '', wordsAfter] = numberBesideWords.exec(format._formatToText(whole)) ?? [];
  const isSame = wordsBefore?.trim() === before!.trim() && wordsAfter?.trim() === after!.trim();
  return isSame && g_oFormatParser.parse(shown)?.value === whole ? figures! : text;
}

const halfDays = new Map<string, boolean>();
/** Whether people count their hours up to 12. */
function hasHalfDays({ Name }: CultureInfo): boolean {
  const known = halfDays.get(Name);
  if (known !== undefined) return known;
  const isHalved = new Intl.DateTimeFormat(browserTag(Name), { hour: 'numeric' }).resolvedOptions().hour12 === true;
  halfDays.set(Name, isHalved);
  return isHalved;
}

/** With the parts of its last second, which the next change would lose otherwise. */
function timeText(number: number, code: string): string {
  const thousandths = Math.round(number * 86_400_000) % 1000;
  const parts = String(thousandths).padStart(3, '0').replace(/0+$/, '');
  const exact = parts ? code.replace('ss', `ss.${parts.replace(/\d/g, '0')}`) : code;
  return runsToText(oNumFormatCache.get(exact).format(number, CellValueType.Number));
}

const mostHours = 10_000;
/** A number as somebody would type it: dates and percentages as such, all else with every digit. */
export function editTextOf(number: number, code: string): string {
  const format = oNumFormatCache.get(code);
  // Owed hours are typed with a sign.
  if (number < 0 && number > -mostHours / 24 && format.getType() === c_oKweNumFormatType.Time)
    return `-${timeText(-number, '[h]:mm:ss')}`;
  if (format.isDateTimeFormat() && number >= 0) {
    const hasTime = format.isTimeFormat() || number % 1 !== 0;
    const date = getShortDateFormat();
    const isHalved = hasHalfDays(g_oDefaultCultureInfo) && !format.isWithoutHours();
    const clock = isHalved ? 'h:mm:ss AM/PM' : 'h:mm:ss';
    // Hours beyond a day would be lost with the next change. Nobody can type as many as a day of the calendar has behind it.
    const time = number < 1 ? clock : '[h]:mm:ss';
    const isDay = format.isDateFormat() || number >= mostHours / 24;
    const editCode = isDay ? (hasTime ? `${date} h:mm:ss` : date) : time;
    return timeText(number, editCode);
  }
  if (format.isPercentFormat())
    return `${oGeneralEditFormatCache.format(Number((number * 100).toPrecision(gc_nMaxDigCount)))}%`;
  return oGeneralEditFormatCache.format(number);
}
