/*
 * Changes an equation as a whole: alignment, formatting, rows made by Enter, conversion between
 * linear text and built-up form, and the move between a line of text and a line of its own. The
 * work goes either to Root or to the argument that GetSelectContent finds at the cursor.
 * Conversions take items out, put the new ones in, let Correct_Content put the content in order
 * and place the cursor last. Whether the equation shares its line is asked of the paragraph, by
 * the run elements just before and after it.
 */
import { c_oKweMathInputType, MATH_EQ_ARRAY, MATH_MATRIX } from '../../common/base/codes/equations.ts';
import { historyitem_MathPara_Jc } from '../../common/base/codes/historyItems.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { long } from '../../common/base/records/kinds.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { CMathContent, MathItem } from './content/CMathContent.ts';
import type { CMathBase } from './elements/CMathBase.ts';
import { CEqArray } from './elements/matrices.ts';
import { MathML } from './input/mathml/MathML.ts';
import { MathTextAndStyles } from './input/text/MathTextAndStyles.ts';
import { mathFontName } from './layout/mathFont.ts';
import { CMathMenuBase } from './menu/CMathMenuBase.ts';
import type { ParaMath } from './ParaMath.ts';
import { buildTracked, buildUp } from './trackedBuilding.ts';

/**
 * A null alignment is stored as undefined, and a paragraph, if there is one, hears of the change.
 */
export const CChangesMathParaJc = propertyChange(historyitem_MathPara_Jc, long, (equation: ParaMath, align) => {
  equation.Jc = align ?? undefined;
  equation.Paragraph?.OnContentChange();
});

/** What is done to an equation as a whole. */
export const equationEditing = methodsOf<ParaMath>()({
  Set_Align(align: number): void {
    // An unchanged value leaves no entry in the history.
    if (align === this.Jc) return;
    // The old value has to be read here, since Redo overwrites Jc.
    const change = new CChangesMathParaJc(this, this.Jc, align);
    History.Add(change);
    change.Redo();
  },

  // Its place among others

  Get_PosByElement(
    item: CParagraphContentBase,
    ...rest: [CParagraphContentPos, number, boolean?, number?, number?]
  ): boolean {
    return item === this || this.Root.Get_PosByElement(item, ...rest);
  },

  GetNextRunElements(collector: CParagraphRunElements, isFrom: boolean, depth: number): void {
    // BreakMath wins over SkipMath: the count drops to 0 and the root is not entered. With
    // SkipMath alone the equation is passed over and the count stays as it was.
    if (collector.BreakMath) collector.Count = 0;
    else if (!collector.SkipMath) this.Root.GetNextRunElements(collector, isFrom, depth);
  },

  GetPrevRunElements(collector: CParagraphRunElements, isFrom: boolean, depth: number): void {
    if (collector.BreakMath) collector.Count = 0;
    else if (!collector.SkipMath) this.Root.GetPrevRunElements(collector, isFrom, depth);
  },

  /** Whether something else stands on the equation's line. */
  IsInlineMode(): boolean {
    const paragraph = this.Paragraph;
    const start = paragraph?.Get_PosByElement(this);
    if (!paragraph || !start) return false;
    // Get_StartPos writes into the position it is given, so the end needs a copy of its own.
    const end = start.Copy();
    // The path so far leads to the equation itself; what lies inside it is written one level
    // deeper.
    this.Get_StartPos(start, start.GetDepth() + 1);
    this.Get_EndPos(true, end, end.GetDepth() + 1);
    const before = paragraph.GetPrevRunElement(start);
    const after = paragraph.GetNextRunElement(end);
    // With nothing before the equation, the number of a numbered paragraph still counts as a
    // neighbour. A break before it does not, so an equation between two breaks is not inline.
    if (before ? !before.IsBreak() : paragraph.HaveNumbering()) return true;
    return after !== null && after !== undefined && !after.IsBreak() && !after.IsParaEnd();
  },

  SetThisElementCurrent(): void {
    this.Paragraph?.SetCurrentItem(this);
  },

  SetThisElementCurrentInParagraph(): void {
    this.SetThisElementCurrent();
  },

  SelectThisElement(): void {
    this.Paragraph?.Select_Math(this);
  },

  Push(run: ParaRun): void {
    this.Root.Add_ToContent(this.Root.Content.length, run);
  },

  Concat(other: ParaMath): void {
    // The array is a copy, so the loop over it does not depend on the other root's list; the items
    // in it are the same objects.
    this.Root.Concat_ToEnd([...other.Root.Content]);
  },

  GetSelectContent(): { Content: CMathContent; Start: number; End: number } {
    return this.Root.GetSelectContent();
  },

  /** The argument with the cursor. */
  GetSelectedLevelOfContent(): CMathContent {
    return this.GetSelectContent().Content;
  },

  // Formatting

  /** Size and underline are those of the whole equation; what else is given holds for the selection. */
  Apply_TextPr(textPr?: CTextPr, isIncreaseFontSize?: boolean, isAll = false): void {
    if (isAll) {
      this.Root.Apply_TextPr(textPr, isIncreaseFontSize, true);
      return;
    }
    const { Content } = this.GetSelectContent();
    const isOrdinary = Content.IsNormalTextInRuns();
    // False is a request too, to make the text smaller, so the test is against undefined. Ordinary
    // text changes its size alone, while anything else takes the whole equation along.
    if (isIncreaseFontSize !== undefined) {
      if (isOrdinary) Content.Apply_TextPr(undefined, isIncreaseFontSize);
      else this.Root.Apply_TextPr(undefined, isIncreaseFontSize, true);
      return;
    }
    if (!textPr) return;
    Content.Apply_TextPr(textPr);
    const whole = new CTextPr();
    whole.Underline = textPr.Underline;
    // For size 14 and bold on a selection in math runs, bold stays with the selection and 14 goes
    // to the whole equation. In ordinary text 14 stays with the selection as well, but an
    // underline still goes everywhere.
    if (!isOrdinary) whole.FontSize = textPr.FontSize;
    if (!whole.Is_Empty()) this.Root.Apply_TextPr(whole, undefined, true);
  },

  ApplyTextPr(textPr: CTextPr, isIncreaseFontSize?: boolean, isAll?: boolean): void {
    this.Apply_TextPr(textPr, isIncreaseFontSize, isAll);
  },

  Set_MenuProps(properties: CMathMenuBase): void {
    this.Root.Set_MenuProps(properties);
  },

  /** What can be changed at the cursor: of an element, or outside of all of them of the line. */
  Get_MenuProps(): CMathMenuBase {
    const element = this.Root.getElementAtCursor();
    if (element) return element.Get_MenuProps();
    const properties = new CMathMenuBase();
    // Forced breaks are a matter for equations that are not inline, so only for those is the root
    // asked.
    if (!this.Is_Inline()) this.Root.Can_ModifyForcedBreak(properties);
    return properties;
  },

  GetSelectedText(isAll = false, isClear = false, { Math: isMath = true }: { Math?: boolean } = {}): string | null {
    // The order of these tests matters: without a selection the result is an empty string even
    // when isClear is set, and null comes only where there is something to take.
    if (!isAll && !this.Root.Selection.Use) return '';
    if (isClear) return null;
    if (!isMath) return '';
    const content = isAll ? this.Root : this.GetSelectContent().Content;
    return content.GetTextContent(!isAll).str;
  },

  // Lines

  /** Enter in an argument makes rows of it, or adds one; false where the paragraph is to take the key. */
  Handle_AddNewLine(): boolean {
    const argument = this.GetSelectedLevelOfContent();
    const owner = argument.ownerElement();
    // An argument without an owner is the root itself, where Enter can only turn a "#" into a
    // number.
    if (!owner) return this.takeNumber();
    if (owner.kind === MATH_MATRIX) return false;
    // At the end of a row a new one goes below it: from row 0 of two, the new row is 1 and the old
    // row 1 becomes 2. Elsewhere in a row, that row's own content is split into a nested array.
    if (owner.kind === MATH_EQ_ARRAY && argument.Cursor_Is_End()) {
      const array = owner as CEqArray;
      const row = array.State.ContentPos + 1;
      array.Add_Row(row);
      array.State.ContentPos = row;
      array.getElement(row).MoveCursorToStartPos();
      return true;
    }
    this.splitIntoRows(argument, owner);
    return true;
  },

  /** An equation of its own with a number behind a "#" gets that at the end of the line. */
  takeNumber(): boolean {
    const { Root } = this;
    if (this.Is_Inline() || Root.Selection.Use || !Root.Cursor_Is_End() || !Root.numberMark()) return false;
    const array = new CEqArray({ row: 1, maxDist: 1, ctrPrp: Root.CtrPrp });
    // The content has to leave the root before the array enters it; the other way round, the array
    // would be moved into itself.
    Root.moveTo(array.getElement(0));
    Root.AddToContent(0, array);
    Root.Correct_Content(true);
    Root.MoveCursorToEndPos();
    return true;
  },

  splitIntoRows(argument: CMathContent, owner: CMathBase): void {
    const place = new CParagraphContentPos();
    // The place is noted before anything moves. With the cursor behind "a+" in "a+b", SplitContent
    // puts "b" in the second row, moveTo then takes "a+" to the first, and the emptied argument
    // receives the array.
    argument.Get_ParaContentPos(false, false, place);
    const array = new CEqArray({ row: 2, ctrPrp: owner.Get_CtrPrp() });
    argument.SplitContent(array.getElement(1), place, 0);
    argument.moveTo(array.getElement(0));
    argument.AddToContent(0, array);
    argument.Correct_Content(true);
    // Correct_Content can put runs around the array, so its index is looked up again instead of
    // taken as 0.
    argument.CurPos = argument.Content.indexOf(array);
    array.State.ContentPos = 1;
    array.getElement(1).MoveCursorToStartPos();
    argument.makeCurrentInOwner();
  },

  /** Whether the cursor stands where somebody has made the equation go on in a new line. */
  isAtForcedBreak(): boolean {
    const { Content, CurPos } = this.GetSelectedLevelOfContent();
    const [run, next] = [Content[CurPos], Content[CurPos + 1]];
    if (!run?.IsRun() || this.Root.Selection.Use) return false;
    // Position 0 is before the operator and 1 right behind it; both count as being at the break.
    if (run.Is_StartForcedBreakOperator() && run.State.ContentPos <= 1) return true;
    // The end of the run before counts too, but only where the operator begins the new line rather
    // than ending the old one.
    return (
      run.Cursor_Is_End() && this.Is_BrkBinBefore() && next?.IsRun() === true && next.Is_StartForcedBreakOperator()
    );
  },

  /** Moves that line below the next operator of the first one, or below the operator before. */
  alignForcedBreak(isForward: boolean): void {
    // The last argument counts the operator places that layout recorded for the first line, so it
    // depends on a layout already made: Recalculate_Reset empties that list.
    this.Root.Displace_BreakOperator(isForward, this.Is_BrkBinBefore(), this.DispositionOpers.length);
  },

  // Text and built-up form

  IsMathContentPlaceholder(): boolean {
    return this.Root.IsPlaceholder();
  },

  ConvertView(isToLinear: boolean, inputType?: number, text?: string): void {
    // A type given by the caller comes first, then the editor's setting, then Unicode.
    this._convertView(isToLinear, inputType ?? editor?.getMathInputType?.() ?? c_oKweMathInputType.Unicode, text);
  },

  _convertView(isToLinear: boolean, inputType: number, text?: string): void {
    const { Unicode, LaTeX, MathML: markup } = c_oKweMathInputType;
    // An empty equation has nothing to convert, unless text is given to build from. Markup is only
    // read, never written: asked for a linear form in it, the method does nothing.
    if (!text && this.Root.IsEmpty()) return;
    const isText = inputType === Unicode || inputType === LaTeX;
    if (isToLinear && isText) this.ConvertToText(inputType);
    else if (!isToLinear && isText) this.ConvertFromText(inputType, text);
    else if (!isToLinear && inputType === markup && text) this.ConvertFromMathML(text);
  },

  ConvertToUnicodeMath(): void {
    this.ConvertToText(c_oKweMathInputType.Unicode);
  },

  ConvertToLaTeX(): void {
    this.ConvertToText(c_oKweMathInputType.LaTeX);
  },

  ConvertFromUnicodeMath(text?: string): void {
    this.ConvertFromText(c_oKweMathInputType.Unicode, text);
  },

  ConvertFromLaTeX(text?: string): void {
    this.ConvertFromText(c_oKweMathInputType.LaTeX, text);
  },

  ConvertToText(inputType: number): void {
    const { Root } = this;
    const form = Root.getTextForm();
    if (form === inputType || (inputType === c_oKweMathInputType.LaTeX && this.holdsCommands())) return;
    // One text form reaches the other by way of the built-up equation: Unicode text is built up
    // first and then written out as LaTeX.
    if (form !== undefined) this.ConvertFromText(form);
    // The text is read before the next step empties the root.
    const { content } = Root.GetTextContent(false, inputType === c_oKweMathInputType.LaTeX);
    Root.Remove_FromContent(0, Root.Content.length);
    Root.CurPos = 0;
    Root.Add_MathStyleText({ pos: 0 }, content);
    Root.Correct_Content(true);
    Root.MoveCursorToEndPos();
  },

  /** Somebody has typed commands that nothing was built of yet. */
  holdsCommands(): boolean {
    const { Root } = this;
    // A run with "\alpha" matches, one with a backslash before a digit does not. A single element
    // that is not a run, such as a fraction, shows that something has been built already.
    return Root.Content.every((item) => item.IsRun()) && /\\[A-Za-z]/u.test(Root.GetTextContent().str);
  },

  ConvertFromText(inputType: number, text?: string): void {
    const { Root } = this;
    // Building from the equation's own content goes through buildTracked; text handed in is built
    // directly into the root.
    if (text === undefined) buildTracked(Root, (content) => buildUp(content, inputType));
    else buildUp(Root, inputType, text);
    Root.Correct_Content(true);
    Root.MoveCursorToEndPos();
  },

  /** Converts the selected items alone. */
  ConvertViewBySelection(isToLinear: boolean, inputType: number): void {
    const { Content } = this.GetSelectContent();
    if (!Content.Selection.Use) return;
    // Splitting first makes the selection begin and end at whole items, so the indices must be
    // read after it. With first 1 and last 3, the three items from 1 to 3 are taken out and
    // converted in a content of their own.
    Content.SplitSelectedContent();
    const [first, last] = Content.orderedSelection();
    const part = Content.createLike();
    const items = Content.Content.slice(first, last + 1);
    Content.Remove_FromContent(first, items.length);
    part.Concat_ToEnd(items);
    if (isToLinear) {
      const content = part.GetTextOfElement(new MathTextAndStyles(inputType === c_oKweMathInputType.LaTeX));
      part.Remove_FromContent(0, part.Content.length);
      part.CurPos = 0;
      part.Add_MathStyleText({ pos: 0 }, content);
    } else buildTracked(part, (items) => buildUp(items, inputType));
    const made: MathItem[] = [...part.Content];
    // The selection still refers to the items taken out, so it goes before the new ones come in.
    Content.RemoveSelection();
    Content.ConcatToContent(first, made);
    // Three items made at index 1 put the cursor in item 3, the last of them. The lower limit
    // covers a conversion at index 0 that made nothing.
    Content.CurPos = Math.max(0, first + made.length - 1);
    Content.Content[Content.CurPos]?.MoveCursorToEndPos();
    Content.Correct_Content(true);
    Content.Correct_ContentPos(1);
  },

  ConvertFromMathML(text: string): void {
    const argument = this.GetSelectedLevelOfContent();
    const made = MathML.toParaMath(text) as unknown as ParaMath;
    // When the cursor is in a run, what follows it is set aside, to be put back behind the new
    // items.
    const behind = argument.Content[argument.CurPos]?.IsRun() ? argument.SplitContentByPos(argument.CurPos, true) : [];
    argument.Concat_ToEnd([...made.Root.Content]);
    // The items came from another equation, so the paragraph is handed down again to reach them.
    this.SetParagraph(this.Paragraph);
    // Moving the cursor before the rest returns leaves it right behind what was inserted, not at
    // the end of the argument.
    argument.MoveCursorToEndPos();
    argument.Concat_ToEnd(behind);
    this.Root.Correct_Content(true);
    this.Root.Correct_ContentPos(1);
  },

  ConvertToInlineMode(): void {
    const place = this.GetPosInParent();
    const parent = this.Parent;
    if (!parent || place < 0 || this.IsInlineMode()) return;
    // A space beside it makes it a part of the line.
    const run = new ParaRun(this.Paragraph);
    run.AddText(' ');
    parent.AddToContent(place + 1, run, true);
  },

  /** Takes away spaces where nothing but them stands beside the equation on its line. */
  dropSpaces(direction: 1 | -1): void {
    const parent = this.Parent!;
    const spaces: [ParaRun, number][] = [];
    const start = this.GetPosInParent() + direction;
    for (let item = parent.Content[start], at = start; item; at += direction, item = parent.Content[at]) {
      // Another item than a run is a real neighbour, so the method leaves with every space still
      // in place.
      if (!item.IsRun()) return;
      const run = item as ParaRun;
      // Going backwards, elements are counted from the end of the run, the side nearest the
      // equation.
      const elements = direction > 0 ? run.Content : run.Content.toReversed();
      const count = elements.findIndex((element) => !element.IsSpace());
      // Forward over a run of two spaces and then one with a space and a break, this records 2 and
      // 1 and stops at the break. A letter instead of the break leaves the method before anything
      // is removed.
      spaces.push([run, count < 0 ? elements.length : count]);
      if (count < 0) continue;
      if (!elements[count]!.IsBreak() && !elements[count]!.IsParaEnd()) return;
      break;
    }
    for (const [run, count] of spaces)
      if (count) run.RemoveFromContent(direction > 0 ? 0 : run.Content.length - count, count, true);
  },

  /** Gives the equation a line for itself. */
  ConvertToDisplayMode(): void {
    if (!this.Parent) return;
    this.isLoneInLine = false;
    // Spaces go first, so that they do not count as neighbours when IsInlineMode is asked below.
    this.dropSpaces(1);
    this.dropSpaces(-1);
    const paragraph = this.Paragraph;
    const parent = this.Parent;
    const start = paragraph?.Get_PosByElement(this);
    if (!paragraph || !parent || !start || !this.IsInlineMode()) return;
    const end = start.Copy();
    this.Get_StartPos(start, start.GetDepth() + 1);
    this.Get_EndPos(true, end, end.GetDepth() + 1);
    const breakAt = (offset: number): void => {
      const run = new ParaRun(paragraph);
      run.AddText('\n');
      // The equation's index is read anew at each call; offset 1 puts the break behind it and 0
      // before it.
      parent.AddToContent(this.GetPosInParent() + offset, run, true);
    };
    // Both neighbours are found before any break goes in, because an added run would make the
    // stored positions stale.
    const before = paragraph.GetPrevRunElement(start);
    const after = paragraph.GetNextRunElement(end);
    if (after && !after.IsBreak() && !after.IsParaEnd()) breakAt(1);
    if (before && !before.IsBreak()) breakAt(0);
  },

  // What markup says of the equation as a whole

  getGlobalAttributes(attributes: Readonly<Record<string, string>>): void {
    this.globalAttributes = attributes;
  },

  /** Once it is in a paragraph, the equation gets the line that the markup asks for. */
  applyMathMLGlobalAttributes(): void {
    // Any other value, or none, leaves the equation where it stands. The attributes must have been
    // stored by getGlobalAttributes before.
    if (this.globalAttributes['display'] === 'block') this.ConvertToDisplayMode();
  },

  // Equations of old documents

  Correct_AfterConvertFromEquation(): void {
    this.Root.Correct_Content(true);
  },

  ProcessingOldEquationConvert(): void {
    this.Root.CheckRunContent((run) => {
      run.ProcessingOldEquationConvert();
      // False lets the walk go on to the next run; GetFirstRun returns true to stop it.
      return false;
    });
  },
});

/** Makes the fonts of a formatting those of equations. */
export function withMathFonts(textPr: CTextPr): CTextPr {
  // The formatting passed in is itself changed and returned, so a caller that needs the old fonts
  // has to copy it first.
  textPr.RFonts.SetAll(mathFontName);
  return textPr;
}
