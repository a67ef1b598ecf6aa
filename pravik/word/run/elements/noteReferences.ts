/*
 * Puts the numbers of footnotes and endnotes into the text, both where a note is referred to and
 * where its own text begins. During layout, register enters a reference in the notes of the line
 * and has its number worked out; private_Measure then turns the number into graphemes and widths,
 * which Draw paints later. The reference passes its number to the note, and the number inside the
 * note reads it from there. Measuring needs the run, so without one the width stays 0. The endnote
 * classes change little more than the type, the counting and the format.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { c_oKweNumberingFormat } from '../../../common/base/codes/numberingFormats.ts';
import {
  para_EndnoteRef,
  para_EndnoteReference,
  para_FootnoteRef,
  para_FootnoteReference,
} from '../../../common/base/codes/paraItems.ts';
import { g_oTableId, g_oTextMeasurer } from '../../../common/base/globals.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { DrawGrapheme, GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import { CRunElementBase, TEXTWIDTH_DIVIDER, toFixedWidth } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import type { NoteNumber } from '../../notes/countNotes.ts';
import { IntToNumberFormat } from '../../numbering/formats/IntToNumberFormat.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CParagraphRecalculateStateWrap } from '../../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CopyOptions } from '../copyOptions.ts';
import type { ParaRun } from '../ParaRun.ts';
import { widthOfUnknownNumber } from './numberWidth.ts';
import { registerRunElement } from './readElement.ts';

/** The notes of a line in front of a place. What finds no room before a drawing is laid out once more behind it. */
const notesBefore = <Note extends { Pos: CParagraphContentPos }>(
  notes: readonly Note[],
  position: CParagraphContentPos,
): Note[] => notes.filter(({ Pos }) => Pos.Compare(position) < 0);

/** The number in the text that refers to a footnote. */
export class CRunFootnoteReference extends CRunElementBase {
  Footnote: CFootEndnote | null;
  /**
   * Undefined means that the reference shows its number. An empty string still means a sign of its
   * own, whose length is not known, so tests have to compare with undefined.
   */
  CustomMark: string | undefined;
  /**
   * Kept in the fixed units of toFixedWidth; GetWidth and GetWidthVisible divide by
   * TEXTWIDTH_DIVIDER. The entries of Widths are plain lengths and must not be mixed with it.
   */
  Width = 0;
  WidthVisible = 0;
  Number = 1;
  NumFormat: number = c_oKweNumberingFormat.Decimal;
  TextAscent = 0;
  Run: ParaRun | null = null;
  Widths: number[] = [];
  private graphemes: number[] = [];
  private size = 0;

  constructor(note: CFootEndnote | null = null, customMark?: string) {
    super();
    this.Footnote = note;
    this.CustomMark = customMark;
    noteOf(this)?.SetRef(this);
  }

  get Type(): number {
    return para_FootnoteReference;
  }

  override IsReference(): boolean {
    return true;
  }
  override getBidiType(): number {
    return TYPE.NOTE;
  }
  override GetFontSlot(): number {
    return fontslot_ASCII;
  }
  GetFootnote(): CFootEndnote | null {
    return this.Footnote;
  }
  /** The reference has a sign of its own in the text behind it. */
  IsCustomMarkFollows(): boolean {
    return this.CustomMark !== undefined;
  }
  /** That sign: files say no more than that the text behind the reference is one. */
  getOwnMark(): readonly CRunElementBase[] {
    const { CustomMark, Run } = this;
    if (CustomMark === undefined || !Run) return [];
    const behind = Run.Content.slice(Run.Content.indexOf(this) + 1);
    // Spreading counts a sign outside the basic plane as one element, not two. For an empty mark
    // the sign reaches to the first element that is not text, or to the end of the run if there is
    // none.
    const end = CustomMark ? [...CustomMark].length : behind.findIndex((element) => !element.IsText());
    return end < 0 ? behind : behind.slice(0, end);
  }
  override SetParent(run: ParaRun | null): void {
    this.Run = run;
  }
  override GetRun(): ParaRun | null {
    return this.Run;
  }
  override GetWidth(): number {
    return this.Width / TEXTWIDTH_DIVIDER;
  }
  override GetWidthForColumns(textPr: CTextPr): number {
    // A sign of its own consists of text elements behind the reference, which bring their own
    // width.
    return this.IsCustomMarkFollows() ? 0 : widthOfUnknownNumber(textPr);
  }
  override GetWidthVisible(): number {
    return this.WidthVisible / TEXTWIDTH_DIVIDER;
  }
  override SetWidthVisible(width: number): void {
    this.WidthVisible = toFixedWidth(width);
  }

  override Measure(_measurer: unknown, _textPr: unknown, _theme: unknown, run: ParaRun): void {
    this.Run = run;
    this.private_Measure();
  }

  /** Tells the line in hand of the note, and takes its number. */
  register(state: CParagraphRecalculateStateWrap, position: CParagraphContentPos): void {
    // Laying out a place again must not list its notes twice. With notes at 2 and 5, registering
    // the one at 5 again keeps 2 and replaces the old 5. The list has to be ready before
    // UpdateNumber, which looks at its first footnote.
    state.Footnotes = [...notesBefore(state.Footnotes, position), { FootnoteReference: this, Pos: position }];
    this.UpdateNumber(state);
  }

  /** Tells the note where layout has put its reference. */
  setPlace(Line: number, Range: number, X: number): void {
    const { Run } = this;
    const place = { Paragraph: Run?.Paragraph ?? null, Run, Line, Range, X, W: this.GetWidthVisible() };
    if (this.Footnote) this.Footnote.PositionInfo = place;
  }

  protected firstNumber(state: CParagraphRecalculateStateWrap): number {
    const sectPr = state.GetSectPr();
    const controller = state.Paragraph.LogicDocument?.Footnotes;
    const first = state.Footnotes[0]?.FootnoteReference.GetFootnote() ?? null;
    return (
      (controller?.GetFootnoteNumberOnPage?.(state.PageAbs, state.ColumnAbs, sectPr, first) ?? 1) +
      state.GetFootnoteReferencesCount(this)
    );
  }

  protected formatOf(sectPr: SectPr | null): number {
    return sectPr?.GetFootnoteNumFormat() ?? c_oKweNumberingFormat.Decimal;
  }

  /**
   * Outside the main document, or without a note, the reference shows a decimal 1 and tells no
   * note. With isKeepingNumber the number and format stay, but the width is measured again and the
   * note is still told.
   */
  UpdateNumber(state: CParagraphRecalculateStateWrap, isKeepingNumber = false): void {
    const isNumbered = this.Footnote !== null && state.TopDocument === state.Paragraph.LogicDocument;
    // A paragraph that is laid out alone has the notes that it had.
    if (isNumbered && state.IsFastRecalculate()) {
      this.private_Measure();
      return;
    }
    if (!isNumbered) {
      this.Number = 1;
      this.NumFormat = c_oKweNumberingFormat.Decimal;
      this.private_Measure();
      return;
    }
    const sectPr = state.GetSectPr();
    if (!isKeepingNumber) {
      this.NumFormat = this.formatOf(sectPr);
      // A reference with a sign of its own is set one lower, so 4 becomes 3, and SetNumber below
      // also learns of the sign.
      this.Number = this.firstNumber(state) - (this.IsCustomMarkFollows() ? 1 : 0);
    }
    this.private_Measure();
    this.Footnote!.SetNumber(this.Number, sectPr, this.IsCustomMarkFollows());
  }

  private_GetString(): string {
    return this.writeNumber(this.Number, this.NumFormat);
  }

  /** A number as it would stand here. */
  textOfNumber({ number, sectPr }: NoteNumber): string {
    return this.writeNumber(number, this.formatOf(sectPr));
  }

  private writeNumber(number: number, format: number): string {
    const lang = this.Run?.Get_CompiledPr(false).Lang;
    // If the format yields no text, plain digits are used, so that the reference does not vanish
    // from the line.
    return IntToNumberFormat(number, format, { lang }) || String(number);
  }

  protected private_Measure(): void {
    // The widths are cleared before the early return, so a reference that has lost its run or
    // gained its own sign takes no room.
    this.Width = 0;
    this.WidthVisible = 0;
    this.TextAscent = 0;
    if (!this.Run || this.IsCustomMarkFollows()) return;
    const textPr = this.Run.Get_CompiledPr(false);
    const { Name, Style, Size } = textPr.GetFontInfo(fontslot_ASCII);
    this.TextAscent = textPr.GetTextMetrics(fontslot_ASCII, this.Run.Paragraph?.Get_Theme()).Ascent;
    this.size = Size * textPr.getFontCoef();
    // Not every font has digits: another one lends them.
    this.graphemes = Array.from(this.private_GetString(), (sign) =>
      g_oTextMeasurer.GetGraphemeByUnicode(sign.codePointAt(0)!, Name, Style),
    );
    this.Widths = this.graphemes.map((grapheme) => GetGraphemeWidth(grapheme) * this.size);
    // Spacing is the start value of the sum and so counts once for the whole number, not for each
    // digit: widths of 2 and 2 with spacing 0.5 give 4.5. Strongly negative spacing stops at 0.
    const width = this.Widths.reduce((sum, one) => sum + one, textPr.Spacing ?? 0);
    this.Width = toFixedWidth(Math.max(0, width));
    this.WidthVisible = this.Width;
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase, state: ParagraphContentDrawState): void {
    if (this.IsCustomMarkFollows()) return;
    let left = x;
    for (const [index, grapheme] of this.graphemes.entries()) {
      DrawGrapheme(grapheme, graphics, left, y, this.size);
      left += this.Widths[index]!;
    }
    // The frame around the number appears only while marks are shown, and only on graphics that
    // have a method for it.
    if (!state.showsMarks() || !graphics.DrawFootnoteRect) return;
    graphics.p_color(0, 0, 0, 255);
    graphics.DrawFootnoteRect(x, state.BaseLine - this.TextAscent, this.GetWidth(), this.TextAscent);
  }

  /**
   * A note goes with its reference: in the document editor, deleting the reference also clears the
   * text of the note.
   */
  override PreDelete(): void {
    if (!this.Run?.Paragraph?.LogicDocument?.IsDocumentEditor()) return;
    this.Footnote?.PreDelete();
    this.Footnote?.ClearContent(true);
  }

  CreateDocumentFontMap(fonts: object): void {
    this.Footnote?.CreateDocumentFontMap?.(fonts);
  }
  GetAllFontNames(names: object): void {
    this.Footnote?.GetAllFontNames?.(names);
  }

  override Copy(_options?: CopyOptions): CRunFootnoteReference {
    return this.like(this.Footnote);
  }

  protected like(note: CFootEndnote | null): this {
    const Class = this.constructor as new (note: CFootEndnote | null, mark?: string) => this;
    // The constructor would make the copy the reference of the note at once. It therefore gets
    // null, and the note is assigned afterwards; takeNotes hands the note over once the copy is in
    // the document. Using this.constructor keeps the subclass.
    const copy = new Class(null, this.CustomMark);
    copy.Footnote = note;
    return copy;
  }

  /**
   * Read_FromBinary relies on this order: the id of the note, whether there is a sign, and the
   * sign itself only if there is one.
   */
  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteString2(this.Footnote?.Get_Id() ?? '');
    writer.WriteBool(this.IsCustomMarkFollows());
    if (this.CustomMark !== undefined) writer.WriteString2(this.CustomMark);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Footnote = g_oTableId.Get_ById<CFootEndnote>(reader.GetString2());
    this.CustomMark = reader.GetBool() ? reader.GetString2() : undefined;
    // Unlike a copy, an element that is read claims its note right away.
    noteOf(this)?.SetRef(this);
  }
}

/** The number in the text that refers to an endnote. */
export class CRunEndnoteReference extends CRunFootnoteReference {
  override get Type(): number {
    return para_EndnoteReference;
  }

  override register(state: CParagraphRecalculateStateWrap, position: CParagraphContentPos): void {
    state.Endnotes = [...notesBefore(state.Endnotes, position), { EndnoteReference: this, Pos: position }];
    this.UpdateNumber(state);
  }

  protected override firstNumber(state: CParagraphRecalculateStateWrap): number {
    // A number that the state already has for this reference comes first; a negative one means
    // that it has none. Then the endnotes of the document are asked, and 1 is the last resort.
    // Unlike with footnotes, nothing is added for others on the line.
    const onLine = state.GetEndnoteReferenceNumber(this);
    if (onLine >= 0) return onLine;
    const controller = state.Paragraph.LogicDocument?.Endnotes;
    const { PageAbs, ColumnAbs } = state;
    return controller?.GetEndnoteNumberOnPage?.(PageAbs, ColumnAbs, state.GetSectPr(), this.Footnote) ?? 1;
  }

  protected override formatOf(sectPr: SectPr | null): number {
    return sectPr?.GetEndnoteNumFormat() ?? c_oKweNumberingFormat.LowerRoman;
  }
}

/** The number of a footnote at the start of its own text. */
export class CRunFootnoteRef extends CRunFootnoteReference {
  override get Type(): number {
    return para_FootnoteRef;
  }

  /** The text that it stands in is that of its note. */
  override register(state: CParagraphRecalculateStateWrap): void {
    const top = state.TopDocument;
    // A note is recognized by its SetRef method, since its class is imported only as a type here.
    // In any other text the note from before stays.
    this.UpdateNoteNumber(top && 'SetRef' in top ? (top as unknown as CFootEndnote) : this.Footnote);
  }

  /** Takes the number of the note that it stands in. */
  UpdateNoteNumber(note: CFootEndnote | null): void {
    this.Footnote = note;
    // The number is the one that the note holds, so the reference must have passed it on through
    // SetNumber before this is up to date.
    this.Number = note?.GetNumber() ?? 1;
    this.NumFormat = note ? this.formatOf(note.GetReferenceSectPr()) : c_oKweNumberingFormat.Decimal;
    this.private_Measure();
  }

  /**
   * The inherited method would clear the note in which this number stands, though only the number
   * is being deleted.
   */
  override PreDelete(): void {}

  override Copy(options?: CopyOptions): CRunFootnoteRef {
    // A copy that goes into another note belongs to that one and will show its number; elsewhere
    // it keeps the note of the original.
    const content = options?.Paragraph?.Parent?.GetTopDocumentContent();
    return this.like(content && 'SetRef' in content ? (content as unknown as CFootEndnote) : this.Footnote);
  }
}

/** The number of an endnote at the start of its own text. */
export class CRunEndnoteRef extends CRunFootnoteRef {
  override get Type(): number {
    return para_EndnoteRef;
  }

  /**
   * Repeated from CRunEndnoteReference, because this class descends from the footnote classes and
   * would otherwise take their format.
   */
  protected override formatOf(sectPr: SectPr | null): number {
    return sectPr?.GetEndnoteNumFormat() ?? c_oKweNumberingFormat.LowerRoman;
  }
}

/** The number that a note itself begins with. */
export const isOwnNumber = ({ Type }: CRunElementBase): boolean =>
  Type === para_FootnoteRef || Type === para_EndnoteRef;

/** The note that an element refers to. The number that the note itself begins with refers to none. */
export const noteOf = (element: CRunElementBase): CFootEndnote | null =>
  element.Type === para_FootnoteReference || element.Type === para_EndnoteReference
    ? (element as CRunFootnoteReference).Footnote
    : null;

// Has to stay below noteOf: registering makes one element of each class, and the constructor calls
// noteOf, a constant that cannot be used before its own line has run.
for (const Class of [CRunFootnoteReference, CRunEndnoteReference, CRunFootnoteRef, CRunEndnoteRef])
  registerRunElement(() => new Class());

/** Notes belong to the references that come into the document, not to those of which these are copies. For `CheckRunContent`. */
export function takeNotes({ Content }: ParaRun): false {
  for (const element of Content) noteOf(element)?.SetRef(element as CRunFootnoteReference);
  return false;
}
