import {
  fldchartype_Begin,
  fldchartype_End,
  fldchartype_Separate,
} from '../../common/base/codes/binary/documentBinary.ts';
import { para_FieldChar, para_InstrText } from '../../common/base/codes/paraItems.ts';
import { g_oTextMeasurer, IsCheckSymbols } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { type KeptItems, keptOf, readKept, writeKept } from '../../common/base/records/keptItems.ts';
import type { CTextMeasurer } from '../../common/fonts/CTextMeasurer.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../common/text/KweBidi.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunPageNum } from '../run/elements/CRunPageNum.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CComplexField } from './CComplexField.ts';
import { type DrawnCode, drawCode, textOfDrawing } from './drawnCodes/drawCode.ts';
import { FFData } from './FFData.ts';
import { FieldCheckBox } from './FieldCheckBox.ts';
import type { FormulaOrigin } from './formulas/copiedFormulas.ts';

export { fldchartype_Begin, fldchartype_End, fldchartype_Separate };

/** Where a character was laid out, and the number that it showed there. */
export interface FieldCharRecalculateObject {
  PageAbs: number;
  X: number;
  Y: number;
  number: object | null;
}

/** The begin, the middle or the end of a field that is written into the text itself. */
export class ParaFieldChar extends CRunElementBase {
  CharType: number;
  /** Layout has found the character's field. */
  private isUsed = true;
  private complexField: CComplexField | null;
  private run: ParaRun | null = null;
  private showsCode = false;
  /** What it shows itself. */
  private number: CRunPageNum | null = null;
  private checkBox: FieldCheckBox | null = null;
  private drawn: DrawnCode | null = null;
  /** What it showed where it was copied, until it is laid out here. */
  private copiedText: string | null = null;
  /** Settings of a form field, at its begin. */
  ffData: FFData | null = null;
  /** Data of programs, carried along. */
  fldData: string | null = null;
  /** Whether the field is locked, or out of date. */
  kept: KeptItems | undefined = undefined;
  /** Where the formula stood that was copied, until the copy has its place. */
  origin: FormulaOrigin | null = null;
  /** Where it was laid out. */
  X = 0;
  Y = 0;
  PageAbs = 0;

  constructor(charType = fldchartype_Begin, complexField: CComplexField | null = null) {
    super();
    this.CharType = charType;
    this.complexField = complexField ?? (charType === fldchartype_Begin ? new CComplexField() : null);
    if (charType === fldchartype_Begin) this.complexField?.SetBeginChar(this);
  }

  get Type(): number {
    return para_FieldChar;
  }

  override IsFieldChar(): boolean {
    return true;
  }
  IsBegin(): boolean {
    return this.CharType === fldchartype_Begin;
  }
  IsSeparate(): boolean {
    return this.CharType === fldchartype_Separate;
  }
  IsEnd(): boolean {
    return this.CharType === fldchartype_End;
  }
  IsUse(): boolean {
    return this.isUsed;
  }
  SetUse(isUsed: boolean): void {
    this.isUsed = isUsed;
  }
  /** It draws a number itself: that of a field that needs no update. */
  IsVisual(): boolean {
    const field = this.complexField;
    const isPlace = this.IsSeparate() || (this.IsEnd() && field?.GetSeparateChar() === null);
    return isPlace && field !== null && !field.IsShowFieldCode() && field.isLive();
  }

  GetFFData(): FFData | null {
    return this.ffData;
  }

  /** A value looks like the result that the file has for it. */
  override getLookRun(run: ParaRun): ParaRun {
    const items = run.GetParent()?.Content ?? [];
    for (let at = items.indexOf(run); at >= 0 && at < items.length; at++) {
      const item = items[at]!;
      if (!item.IsRun()) return run;
      const { Content } = item;
      for (let from = item === run ? Content.indexOf(this) + 1 : 0; from < Content.length; from++) {
        if (Content[from]!.IsText()) return item;
        if (Content[from]!.IsFieldChar()) return run;
      }
    }
    return run;
  }

  private lookOf(textPr: CTextPr): CTextPr {
    return this.run ? this.getLookRun(this.run).Get_CompiledPr(false) : textPr;
  }

  /** Finds out what to show; false for a character that shows nothing. */
  updateLiveValue(measurer: CTextMeasurer, given: CTextPr): boolean {
    const textPr = this.lookOf(given);
    this.copiedText = null;
    this.checkBox = this.IsVisual() && this.complexField!.isCheckBox() ? new FieldCheckBox() : null;
    if (this.checkBox) {
      this.checkBox.measure(measurer, textPr, this.formData());
      return true;
    }
    this.drawn = this.drawOwnCode(measurer);
    if (this.drawn) return true;
    const text = this.IsVisual() ? this.complexField!.liveValue() : this.codeBrace();
    if (text === null) this.number = null;
    else {
      this.number ??= new CRunPageNum();
      this.number.SetValue(text, measurer, textPr);
    }
    if (text !== null && this.IsVisual() && (this.complexField!.countsPages() || this.complexField!.autoNumber()))
      this.GetParagraph()?.LogicDocument?.notePageCountField?.(this);
    return text !== null;
  }

  private drawOwnCode(measurer: CTextMeasurer): DrawnCode | null {
    const { complexField: field } = this;
    return field?.isDrawnCode() && this.IsVisual() ? drawCode(field.lettersOfCode(), measurer) : null;
  }

  /** The letters of a code that is drawn, laid out or not. */
  getDrawnLetters(): DrawnCode['shown'] | null {
    return (this.drawn ?? this.drawOwnCode(g_oTextMeasurer))?.shown ?? null;
  }
  /** The same as plain text: there is no other in the field. */
  getDrawnText(): string {
    return textOfDrawing(this.getDrawnLetters() ?? []);
  }
  /** What people read in its place, where nobody sees the stored value; null for a character that shows no text. */
  getShownText(): string | null {
    const number = this.IsVisual() ? this.number?.GetText() : null;
    return this.getDrawnText() || (number ?? this.copiedText);
  }

  /** A code that is shown stands between braces. */
  private codeBrace(): string | null {
    if (this.IsSeparate() || !this.complexField?.IsShowFieldCode()) return null;
    return this.IsBegin() ? '{' : '}';
  }

  private formData(): FFData | null {
    return this.complexField?.GetBeginChar()?.ffData ?? null;
  }

  /** What it shows hangs on how many pages there are. */
  showsPageCount(): boolean {
    return this.IsVisual() && this.complexField!.countsPages();
  }

  /** The document has another number of pages. The place on the line stays as it was; true when another text shows. */
  UpdatePageCount(_count: number, measurer: CTextMeasurer, textPr: CTextPr): boolean {
    const old = this.number?.GetText();
    return this.updateLiveValue(measurer, textPr) && this.number?.GetText() !== old;
  }

  override GetWidth(): number {
    return this.checkBox?.width ?? this.drawn?.width ?? this.number?.GetWidth() ?? 0;
  }
  override GetWidthVisible(): number {
    return this.checkBox?.width ?? this.drawn?.width ?? this.number?.GetWidthVisible() ?? 0;
  }
  /** How high what it draws stands above the line of the text, and how far it reaches below. */
  get reach(): { readonly ascent: number; readonly descent: number } | null {
    return this.drawn ?? this.checkBox;
  }
  override SetWidthVisible(width: number): void {
    this.number?.SetWidthVisible(width);
  }
  override Measure(measurer: CTextMeasurer, textPr: CTextPr): void {
    this.checkBox?.measure(measurer, this.lookOf(textPr), this.formData());
    this.number?.Measure(measurer, this.lookOf(textPr));
  }

  /** Where layout has put it. */
  setPlace(page: number, x: number, y: number): void {
    this.PageAbs = page;
    this.X = x;
    this.Y = y;
  }

  override SaveRecalculateObject(): FieldCharRecalculateObject {
    const { PageAbs, X, Y, number } = this;
    return { PageAbs, X, Y, number: number?.SaveRecalculateObject() ?? null };
  }
  override LoadRecalculateObject({ number, ...place }: FieldCharRecalculateObject): void {
    Object.assign(this, place);
    if (!number) this.number = null;
    else {
      this.number ??= new CRunPageNum();
      this.number.LoadRecalculateObject(number);
    }
  }

  GetComplexField(): CComplexField | null {
    return this.complexField;
  }
  SetComplexField(field: CComplexField | null): void {
    this.complexField = field;
  }

  override SetParent(run: ParaRun | null): void {
    this.run = run;
  }
  GetParagraph(): Paragraph | null {
    return this.run?.Paragraph ?? null;
  }
  GetPage(): number {
    return this.PageAbs;
  }
  GetXY(): { X: number; Y: number } {
    return { X: this.X, Y: this.Y };
  }
  SetRun(run: ParaRun | null): void {
    this.run = run;
  }
  override GetRun(): ParaRun | null {
    return this.run;
  }

  IsShowFieldCode(): boolean {
    return this.showsCode;
  }
  SetShowFieldCode(isOn: boolean): void {
    this.showsCode = isOn;
  }

  override getBidiType(): number {
    if (this.checkBox || this.drawn) return TYPE.ON;
    return this.number ? TYPE.EN : TYPE.BN;
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase): void {
    this.checkBox?.draw(x, y, graphics, this.formData()?.isCheckBoxChecked() ?? false);
    this.drawn?.draw(graphics, x, y);
    this.number?.Draw(x, y, graphics);
  }

  override Copy(): ParaFieldChar {
    const copy = new ParaFieldChar(this.CharType);
    copy.isUsed = this.isUsed;
    copy.fldData = this.fldData;
    copy.kept = this.kept;
    copy.origin = this.origin;
    copy.copiedText = this.getShownText();
    copy.ffData = this.ffData?.Copy() ?? null;
    return copy;
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.CharType);
    writer.WriteBool(this.fldData !== null);
    if (this.fldData !== null) writer.WriteString2(this.fldData);
    writer.WriteBool(this.ffData !== null);
    this.ffData?.Write_ToBinary(writer);
    writeKept(writer, keptOf(this));
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.CharType = reader.GetLong();
    this.fldData = reader.GetBool() ? reader.GetString2() : null;
    this.ffData = reader.GetBool() ? new FFData() : null;
    this.ffData?.Read_FromBinary(reader);
    const kept = readKept(reader);
    if (kept.length) this.kept = kept;
    if (!this.IsBegin()) this.complexField = null;
  }
}

/** Letters up to here need no font of their own. */
const lastOfAnyFont = 0x7e;

/** A character of a field's instruction. It has a width only while the code is shown. */
export class ParaInstrText extends CRunElementBase {
  Value: number;
  private letter: CRunPageNum | null = null;

  constructor(codePoint = 0x20) {
    super();
    this.Value = codePoint;
    // Some codes are drawn.
    if (IsCheckSymbols && codePoint > lastOfAnyFont) FontPickerByCharacter.noteCharacter(codePoint);
  }

  get Type(): number {
    return para_InstrText;
  }

  override GetCodePoint(): number {
    return this.Value;
  }

  showCode(measurer: CTextMeasurer, textPr: CTextPr): void {
    this.letter ??= new CRunPageNum();
    this.letter.SetValue(String.fromCodePoint(this.Value), measurer, textPr);
  }

  hideCode(): void {
    this.letter = null;
  }

  override GetWidth(): number {
    return this.letter?.GetWidth() ?? 0;
  }
  override GetWidthVisible(): number {
    return this.letter?.GetWidthVisible() ?? 0;
  }
  override SetWidthVisible(width: number): void {
    this.letter?.SetWidthVisible(width);
  }

  override Draw(...place: Parameters<CRunPageNum['Draw']>): void {
    this.letter?.Draw(...place);
  }

  override Copy(): ParaInstrText {
    return new ParaInstrText(this.Value);
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.Value);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Value = reader.GetLong();
  }
}
