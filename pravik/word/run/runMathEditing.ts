/*
 * Gives runs in equations their editing operations: changes of math properties and alphabets,
 * typing, export as text, and forced line breaks. Changes of math properties, style, metadata and
 * breaks go the same way: a change object with the old and the new value enters History, and its
 * Redo then puts the new value in place. Bold and italic live in the math style and not in the
 * text properties, so formatting has to keep the two in step. Typed signs may be sent on to
 * another run before they are inserted and offered to autocorrection.
 */
import { STY_BI, STY_BOLD, STY_ITALIC, STY_PLAIN } from '../../common/base/codes/equations.ts';
import { para_Math_Ampersand } from '../../common/base/codes/paraItems.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { FontSize_IncreaseDecreaseValue } from '../../common/formatting/text/fontSizeSteps.ts';
import { type CMathText, createMathElement, placeholderCode } from '../math/characters/CMathText.ts';
import type { CMPrp } from '../math/characters/CMPrp.ts';
import type { CMathContent } from '../math/content/CMathContent.ts';
import { getSymbolsToLaTeX, MathLiterals } from '../math/input/literals/MathLiterals.ts';
import type { MathCharacter } from '../math/input/model.ts';
import type { MathMetaData } from '../math/input/text/MathMetaData.ts';
import { MathText } from '../math/input/text/MathText.ts';
import { MathTextAdditionalData } from '../math/input/text/MathTextAdditionalData.ts';
import { MathTextAndStyles } from '../math/input/text/MathTextAndStyles.ts';
import { mathFontName } from '../math/layout/mathFont.ts';
import type { CMathMenuBase } from '../math/menu/CMathMenuBase.ts';
import type { ParaRun } from './ParaRun.ts';
import {
  CChangesRunMathAlnAt,
  CChangesRunMathForcedBreak,
  CChangesRunMathMetaData,
  CChangesRunMathPrp,
  CChangesRunMathStyle,
} from './runMathChanges.ts';

/**
 * These codes matter to ProcessingOldEquationConvert alone. The two narrow spaces are removed
 * there, while the zero-width and the four-per-em space stay as elements and are given another
 * code.
 */
const zeroWidthSpace = 0x200b;
const fourPerEmSpace = 0x2005;
const threePerEmSpace = 0x2004;
const barOfOldEquations = 0x2942;
const narrowSpaces = [0x200a, 0x2009];

/**
 * A place outside the content, such as -1 or the length, gives undefined and so false.
 * Math_GetPosForcedBreak relies on this and looks before the first element without a check.
 */
const isBreakOperator = (element: CRunElementBase | undefined): boolean =>
  (element as CMathText | undefined)?.IsBreakOperator?.() ?? false;

/** Signs of ordinary text stay as they are, but for the braces that would end it. A plain space means nothing. */
function latexOf(symbol: string, isOrdinary: boolean): string {
  // In ordinary text "{" becomes "\{", and a letter passes unchanged.
  if (isOrdinary) return '{}'.includes(symbol) ? `\\${symbol}` : symbol;
  // The space must be caught before the lookup. A sign that has no LaTeX name is written as
  // itself.
  return symbol === ' ' ? '\\ ' : (getSymbolsToLaTeX()[symbol] ?? symbol);
}

/** What changes in the runs of equations, and what their arguments ask of them. */
export const runMathEditing = methodsOf<ParaRun>()({
  // The change holds a copy, so what the caller does later with its own object does not reach the
  // run or the history. Nothing here assigns MathPrp directly; that is left to Redo.
  Set_MathPr(properties: CMPrp): void {
    const change = new CChangesRunMathPrp(this, this.MathPrp, properties.Copy());
    History.Add(change);
    change.Redo();
  },

  /** How the run stands in its equation, but for what its first operator has alone: a line break, or an alignment point. */
  mathPrBehindStart(): CMPrp {
    // Works on a copy, so the run keeps its own break and alignment point.
    return Object.assign(this.MathPrp.Copy(), { brk: undefined, aln: undefined });
  },

  Math_Apply_Style(style: number): void {
    // Without this test, setting the same style again would leave an empty step in the history.
    if (this.MathPrp.sty === style) return;
    const change = new CChangesRunMathStyle(this, this.MathPrp.sty, style);
    History.Add(change);
    change.Redo();
  },

  Set_RFont_ForMathRun(): void {
    const fonts = new CRFonts();
    fonts.SetAll(mathFontName);
    this.Set_RFonts2(fonts);
  },

  /** Bold and italic letters of an equation are alphabets of their own. */
  applyMathEmphasis(isBold: boolean | undefined, isItalic: boolean | undefined): void {
    // An undefined argument keeps that half of the present style. With STY_ITALIC now, isBold true
    // and isItalic undefined, both come out true and the style becomes STY_BI. Normal text inside
    // an equation has no such alphabets and is left alone.
    const { sty, nor } = this.GetCompiled_ScrStyles();
    if (nor) return;
    const bold = isBold ?? (sty === STY_BOLD || sty === STY_BI);
    const italic = isItalic ?? (sty === STY_ITALIC || sty === STY_BI);
    this.Math_Apply_Style(bold ? (italic ? STY_BI : STY_BOLD) : italic ? STY_ITALIC : STY_PLAIN);
  },

  /** A tracked change knows no alphabets: it says of upright and of bold letters what they are before that changes. */
  keepEmphasis(): void {
    // Has to run before the style or Pr changes, since it reads both as they are now. It does
    // nothing without a tracked change or in normal text.
    const { Bold, Italic, PrChange, ReviewInfo } = this.Pr;
    const { sty, nor } = this.GetCompiled_ScrStyles();
    if (!PrChange || nor) return;
    // The copy leaves PrChange as it was, so the comparison at the end can tell whether there is
    // anything to record.
    const before = PrChange.Copy();
    // Equal values mean that the tracked change says nothing about bold yet. An upright bold
    // letter with neither property set is recorded with Bold true and Italic false; a slanted one
    // needs no word on italic, as that is the usual state.
    if (Bold === PrChange.Bold && (sty === STY_BOLD || sty === STY_BI)) before.Bold = true;
    if (Italic === PrChange.Italic && (sty === STY_BOLD || sty === STY_PLAIN)) before.Italic = false;
    if (before.Bold !== PrChange.Bold || before.Italic !== PrChange.Italic) this.SetPrChange(before, ReviewInfo);
  },

  /** Letters of equations are slanted by themselves. */
  takeBackEmphasis({ Bold, Italic }: CTextPr): void {
    // Only a property that differs from the run's own Pr counts, so this has an effect only while
    // Pr does not yet equal the properties passed in. A missing Bold means not bold, but a missing
    // Italic means slanted: going from Italic false to undefined gives isItalic true.
    const isBold = Bold === this.Pr.Bold ? undefined : Bold === true;
    const isItalic = Italic === this.Pr.Italic ? undefined : Italic !== false;
    if (isBold !== undefined || isItalic !== undefined) this.applyMathEmphasis(isBold, isItalic);
  },

  /** Formats all of the run. Its letters become bold or slanted by their alphabet. */
  ApplyMathTextPr(textPr?: CTextPr, isIncrease?: boolean): void {
    // Three cases: true steps the size up, false steps it down, undefined leaves it. The step can
    // be asked for without any textPr.
    if (isIncrease !== undefined) {
      const { FontSize = 0, FontSizeOrig } = this.Get_CompiledPr(false);
      this.SetFontSize(FontSize_IncreaseDecreaseValue(isIncrease, FontSizeOrig ?? FontSize));
    }
    if (!textPr) return;
    const isEmphasis = textPr.Bold !== undefined || textPr.Italic !== undefined;
    // Comes before Apply_Pr, which changes the Pr that keepEmphasis compares with the tracked
    // change.
    if (isEmphasis) this.keepEmphasis();
    // Equations have a font of their own.
    this.Apply_Pr(Object.assign(textPr.Copy(), { RFonts: new CRFonts() }));
    // The letters follow the new properties only here, through their alphabet; a property that
    // textPr leaves out stays as the style has it.
    if (isEmphasis) this.applyMathEmphasis(textPr.Bold, textPr.Italic);
  },

  SetMathMetaData(data?: MathMetaData | null): void {
    // Missing data is ignored, so this method cannot clear what the run has.
    if (!data) return;
    // Both the old and the new data go in as copies, so the history does not share them with the
    // run or the caller.
    const change = new CChangesRunMathMetaData(this, this.math_autocorrection?.Copy() ?? null, data.Copy());
    History.Add(change);
    change.Redo();
  },

  private_AddItemToRun(index: number, character: MathCharacter): void {
    // A character with GetWidth is an element already and goes in as it is. Anything else is a
    // plain record, whose value must be set, and an element is made from it.
    const element = 'GetWidth' in character ? character : createMathElement(character.value!);
    this.AddToContent(index, element as unknown as CRunElementBase, true);
  },

  /** Text that is typed; the argument may build something of it. */
  typeInEquation(element: CRunElementBase): void {
    // An element that is already math text is used itself; any other serves only for its code
    // point. A sign with code 0 is dropped before the argument or the history is touched.
    const sign = 'GetWidth' in element && element.IsMathText() ? element : createMathElement(element.GetCodePoint());
    if (!sign.GetCodePoint()) return;
    const argument = this.Parent as unknown as CMathContent | null;
    const isClosing = MathLiterals.rBrackets.SearchU(String.fromCodePoint(sign.GetCodePoint()));
    // A closing bracket may belong outside the argument, so the argument is asked for a run there,
    // and typing starts again in that run. In normal text a bracket is just a letter and stays.
    const outside = isClosing && !this.IsNormalText() ? argument?.runOutsideArguments() : null;
    if (outside) {
      outside.typeInEquation(sign);
      return;
    }
    // The first run that the argument offers wins; this run is used when it offers none or when
    // there is no argument.
    const run = argument?.runBehindText(this) ?? argument?.runBeforeBreak(this) ?? this;
    // The placeholder goes first and ContentPos is read only afterwards, so the place is taken
    // from the content without it.
    run.RemoveMathPlaceholder();
    run.AddToContent(run.State.ContentPos, sign, true);
    // Autocorrection is called last, when the sign already stands in the run.
    argument?.Process_AutoCorrect(sign);
  },

  // What the run holds

  IsPlaceholder(): boolean {
    // A placeholder beside other elements does not count.
    return this.Content.length === 1 && this.Content[0]!.IsPlaceholder();
  },

  AddMathPlaceholder(): void {
    if (this.Content.length === 0) this.AddToContent(0, createMathElement(placeholderCode), true);
  },

  RemoveMathPlaceholder(): void {
    // Goes from the end, so a removal does not shift places still to be visited: with placeholders
    // at 1 and 3, removing 3 leaves 1 where it was.
    for (let at = this.Content.length - 1; at >= 0; at--)
      if (this.Content[at]!.IsPlaceholder()) this.Remove_FromContent(at, 1, true);
  },

  IsNormalText(): boolean {
    return this.MathPrp.nor === true;
  },

  IsContainMathOperators(): boolean {
    return this.Content.some(isBreakOperator);
  },

  IsContainSpaces(): boolean {
    return this.Content.some((element) => element.GetCodePoint() === 0x20);
  },

  IsContainNormalText(): boolean {
    // Goes by the signs and not by the nor property. A run of only break operators and plain
    // spaces gives false; one letter is enough for true.
    return this.Content.some((element) => !isBreakOperator(element) && element.GetCodePoint() !== 0x20);
  },

  IsShade(): boolean {
    const { Shd } = this.Get_CompiledPr(false);
    return Shd ? !Shd.IsNil() : false;
  },

  Is_CheckingNearestPos(): boolean {
    return this.NearPosArray.length > 0;
  },

  Set_SelectionAtStartPos(): void {
    // The selection is in use but empty. Math_GetPosForcedBreak treats that like a cursor at this
    // place.
    Object.assign(this.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  },

  Set_SelectionAtEndPos(): void {
    const end = this.Content.length;
    Object.assign(this.Selection, { Use: true, StartPos: end, EndPos: end });
  },

  /**
   * The text, without the placeholder. In LaTeX signs have names, and ordinary text stands in quotes or in a command for
   * text, unless the run itself holds what somebody has written in that form.
   */
  GetTextOfElement(target?: MathTextAndStyles | boolean, isSelectedText = false): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    // The whole run is taken when no selection is asked for, and also when one is asked for but
    // not in use.
    const [start, end] = isSelectedText && this.Selection.Use ? this.selectedRange() : [0, this.Content.length];
    const symbols = this.Content.slice(start, end)
      .filter((element) => !element.IsPlaceholder())
      .map((element) => String.fromCodePoint(element.GetCodePoint()));
    if (!symbols.length) return text;
    const isLaTeX = text.IsLaTeX();
    const data = new MathTextAdditionalData(this);
    const { written } = data.metaData;
    const all = symbols.join('');
    // Default text and text written by somebody go out in one piece, with no names, quotes or
    // command.
    if (text.IsDefaultText || written) {
      // When the content no longer equals what was written, the record is marked as not made of
      // letters. The spread makes a new object and leaves the old record unchanged.
      if (written && written.text !== all) data.metaData.written = { ...written, isLetters: false };
      text.AddText(new MathText(all, data));
      return text;
    }
    data.metaData.written = { isLetters: true };
    const sign = new MathTextAdditionalData(this);
    // The signs around ordinary text carry no math properties, unlike the text between them.
    sign.SetMathPrp(undefined);
    const isOrdinary = this.IsNormalText();
    if (isOrdinary) text.AddText(new MathText(isLaTeX ? '\\text{' : '"', sign), true);
    // Each sign is a piece of its own. Ordinary text "a{" in LaTeX gives the pieces "\text{", "a",
    // "\{" and "}"; otherwise it gives a quote, "a", "{" and a quote.
    for (const symbol of symbols) text.AddText(new MathText(isLaTeX ? latexOf(symbol, isOrdinary) : symbol, data));
    if (isOrdinary) text.AddText(new MathText(isLaTeX ? '}' : '"', sign), true);
    return text;
  },

  // Line breaks that somebody has put

  Is_StartForcedBreakOperator(): boolean {
    // The break belongs to the first element. A run that has the property but does not begin with
    // an operator has no forced break.
    return this.MathPrp.IsBreak() && isBreakOperator(this.Content[0]);
  },

  // Finds the operator that a break command would act on. The two edge flags go before cursor and
  // selection, and the start before the end.
  Math_GetPosForcedBreak(isAtStart = false, isAtEnd = false): number | null {
    const { Content } = this;
    const at = (position: number): number | null => (isBreakOperator(Content[position]) ? position : null);
    if (Content.length === 0) return null;
    if (isAtStart) return at(0);
    if (isAtEnd) return at(Content.length - 1);
    const [start, end] = this.selectedRange();
    if (!this.Selection.Use || start === end) {
      const position = this.Selection.Use ? start : this.State.ContentPos;
      // The operator behind the cursor is preferred to the one before it. In "a+b" with the cursor
      // at 2, "b" is none, so the answer is 1.
      return at(position) ?? at(position - 1);
    }
    // A selection counts only when it covers exactly one element, and that one is an operator.
    return end - start === 1 ? at(start) : null;
  },

  Check_ForcedBreak(): boolean {
    return this.Math_GetPosForcedBreak() !== null;
  },

  /** Tells the interface whether the operator at a place can get a break, or lose it. */
  Math_Can_ModidyForcedBreak(properties: CMathMenuBase, isAtStart = false, isAtEnd = false): void {
    const position = this.Math_GetPosForcedBreak(isAtEnd, isAtStart);
    if (position === null) return;
    // Only an operator at the beginning of its run can have a break, so one further inside can
    // only be given one.
    const hasBreak = position === 0 && this.MathPrp.IsBreak();
    properties.CanInsertForcedBreak = !hasBreak;
    properties.CanDeleteForcedBreak = hasBreak;
  },

  /** Gives the operator at the cursor, or at an edge, a run that it begins; null when it has one. */
  Math_SplitRunForcedBreak(isAtStart = false, isAtEnd = false): ParaRun | null {
    const position = this.Math_GetPosForcedBreak(isAtStart, isAtEnd);
    // Place 0 needs no split and gives null, just as a missing operator does. In "a+b" the split
    // is at 1, before the operator.
    return position ? this.Split_Run(position) : null;
  },

  Set_MathForcedBreak(isInsert: boolean, alnAt?: number): void {
    if (isInsert === this.MathPrp.IsBreak()) return;
    // On removal the change takes the alignment that is being lost, not the argument of the
    // caller.
    const change = new CChangesRunMathForcedBreak(this, isInsert, isInsert ? alnAt : this.MathPrp.Get_AlnAt());
    History.Add(change);
    change.Redo();
  },

  /** The alignment of the break with which the run begins a line of the paragraph. */
  Get_AlignBrk(line: number, isBreakBefore: boolean): number | null {
    // Looks at the run's line before this one, so there must be one. The number may equal the
    // count of lines: then this line has no range of the run yet, and none is read.
    const own = this.ownLine(line);
    if (own <= 0 || own > this.protected_GetLinesCount()) return null;
    const range = this.protected_GetRangesCount(own - 1) - 1;
    const start = this.protected_GetRangeStartPos(own - 1, range);
    const end = this.protected_GetRangeEndPos(own - 1, range);
    // These are the ranges that fillMathRange leaves at a forced break: 0 to 0 when the operator
    // moves to the next line, 0 to 1 when it stays behind as the last sign.
    const isBeginning = start === 0 && end === (isBreakBefore ? 0 : 1);
    return isBeginning && this.Is_StartForcedBreakOperator() ? this.MathPrp.Get_AlignBrk() : null;
  },

  Displace_BreakOperator(isForward: boolean, isBreakBefore: boolean, operators: number): boolean {
    const { ContentPos } = this.State;
    const isAtFirst = ContentPos <= 1;
    const isAtLast = ContentPos >= this.Content.length - 1;
    // Without a forced break at the cursor nothing is moved, and the result only tells about the
    // edge: false at the end of the run when lines break before operators, false at its start when
    // they break behind them.
    if (!this.Is_StartForcedBreakOperator() || !isAtFirst) return !(isBreakBefore ? isAtLast : isAtFirst);
    const old = this.MathPrp.Get_AlnAt();
    if (isForward && (old ?? 0) >= operators) return true;
    // No alignment counts as 0 and is stored as undefined, never as 0. Going back from 1 gives
    // undefined; going back from undefined changes nothing and leaves no history. Going forward
    // stops at the number of operators.
    const next = (old ?? 0) + (isForward ? 1 : -1);
    const value = next > 0 ? next : undefined;
    if (value === old) return true;
    const change = new CChangesRunMathAlnAt(this, old, value);
    History.Add(change);
    change.Redo();
    return true;
  },

  /** Equations of old documents have spaces that this one makes itself. */
  ProcessingOldEquationConvert(): void {
    for (let at = 0; at < this.Content.length; at++) {
      const element = this.Content[at]!;
      const code = element.GetCodePoint();
      if (element.Type === para_Math_Ampersand) continue;
      // The step back makes the loop look at the element that has moved into the freed place;
      // otherwise the second of two narrow spaces would remain.
      if (narrowSpaces.includes(code)) this.Remove_FromContent(at--, 1, true);
      else if (code === zeroWidthSpace) (element as CMathText).add(barOfOldEquations);
      else if (code === fourPerEmSpace) (element as CMathText).add(threePerEmSpace);
    }
  },
});
