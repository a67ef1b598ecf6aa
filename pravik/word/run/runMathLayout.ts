/*
 * Measures runs of equations, divides them into lines, and places and draws their characters.
 * Math_PreRecalc comes first, for it ties the run to its argument and sets the argument size on
 * which the font size depends. Measuring then gives widths and heights, which the filling of
 * ranges and the placing both read. Positions are kept relative to the line, and drawing adds the
 * place of the line to them. Sizes that are still valid are reused, while the sums over the run
 * are made anew each time.
 */
import { linerule_Exact } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { shapingGeneration } from '../../common/fonts/shapedWords.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CMathAmp, CMathBaseText, CMathText, MathRunLook } from '../math/characters/CMathText.ts';
import { joinWordsFromRight } from '../math/characters/wordsFromRight.ts';
import type { CMathContent } from '../math/content/CMathContent.ts';
import type { LinePart } from '../math/content/mathContentLayout.ts';
import type { CMathPointInfo } from '../math/layout/alignmentPoints.ts';
import { type CMathArgSize, MatGetKoeffArgSize } from '../math/layout/CMathArgSize.ts';
import type { CMathGapsInfo } from '../math/layout/CMathGapsInfo.ts';
import type { CMathBoundsMeasures, CMathPosition, MathPositionInfo } from '../math/layout/records.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { ParagraphContentDrawState } from '../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CParagraphRecalculateStateWrap } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CParagraphSearchPos } from '../paragraph/search/CParagraphSearchPos.ts';
import { addWordPart, commitWord, noteWordStart } from './lineFilling.ts';
import type { ParaRun } from './ParaRun.ts';

/** How wide the words are that run from right to left and begin with a character. */
function widthFromRight(characters: readonly CMathBaseText[], start: number): number {
  // The loop also ends behind the last character, where there is nothing to ask. Widths of 3 and 4
  // before a character of the other direction give 7.
  let width = 0;
  for (let at = start; characters[at]?.isFromRight; at++) width += characters[at]!.GetWidth();
  return width;
}

/** How runs in equations are laid out: their argument places them, for an equation has two dimensions. */
export const runMathLayout = methodsOf<ParaRun>()({
  /** Only an equation's runs hold these characters, and nothing else. */
  mathCharacters(): readonly CMathBaseText[] {
    // This is the content itself and not a copy, so what is set on a character here stays in the
    // run.
    return this.Content as readonly unknown[] as readonly CMathBaseText[];
  },

  Math_PreRecalc(parent: CMathContent, equation: ParaMath, argSize: CMathArgSize, gaps: CMathGapsInfo): void {
    this.Parent = parent;
    this.ParaMath = equation;
    this.Paragraph = equation.Paragraph;
    // Must be set before Math_GetFontSize is called just below, which reads both ArgSize and
    // Parent.
    this.ArgSize = argSize.value;
    const fontSize = this.Math_GetFontSize();
    const { nor } = this.GetCompiled_ScrStyles();
    const isInArray = parent.IsEqArray();
    for (const character of this.mathCharacters()) {
      character.isText = nor;
      character.isInArray = isInArray;
      // Where lines ended before says nothing of where they will.
      character.Update_StateGapLeft(false);
      character.Update_StateGapRight(false);
      // An alignment point gets no gaps.
      if (!character.IsAlignPoint()) gaps.setGaps(character, fontSize);
    }
  },

  /** The size at which the run stands in its equation. */
  Math_GetFontSize(): number {
    const { FontSize = 0 } = this.Get_CompiledPr(false);
    // Primes are small already: they stand beside their letter as in a line of text.
    const isOfPrimes = this.ArgSize < 0 && (this.Parent as unknown as CMathContent | null)?.isOfPrimes?.();
    // Primes are taken one step larger than their argument says: at ArgSize -1 they are reckoned
    // with 0. The step applies only below 0, so primes are not enlarged in an argument of normal
    // size.
    return FontSize * MatGetKoeffArgSize(FontSize, isOfPrimes ? this.ArgSize + 1 : this.ArgSize);
  },

  Math_GetRealFontSize(fontSize: number): number {
    // Starts from a given size rather than the compiled one, and makes no exception for primes.
    return fontSize * MatGetKoeffArgSize(fontSize, this.ArgSize);
  },

  GetCompiled_ScrStyles(): { scr: number; sty: number; nor: boolean } {
    return this.MathPrp.GetCompiled_ScrStyles();
  },

  mathLook(): MathRunLook {
    return {
      ...this.GetCompiled_ScrStyles(),
      textPr: this.Get_CompiledPr(false),
      fontSize: this.Math_GetFontSize(),
    };
  },

  Math_RecalculateContent(): void {
    // Only an argument that gives width points counts as part of an equation array; without them
    // row is null and its calls below are passed over.
    const row = (this.Parent as unknown as CMathContent | null)?.Get_WidthPoints() ?? null;
    const isEqArray = row !== null;
    const fontSize = this.Math_GetFontSize();
    // Measuring is repeated only when the run is marked for it or when the size, the number of
    // elements, the shaping generation or the place in an array differs from the last time.
    const { RecalcInfo, measuredSize } = this;
    if (
      RecalcInfo.Measure ||
      RecalcInfo.MeasurePositions.length ||
      measuredSize !== fontSize ||
      this.measuredLength !== this.Content.length ||
      this.measuredGeneration !== shapingGeneration ||
      this.bEqArray !== isEqArray
    ) {
      this.bEqArray = isEqArray;
      const look = this.mathLook();
      const characters = this.mathCharacters();
      // All characters are measured before words from the right are joined and before leaning is
      // corrected, since both work on measured characters.
      for (const character of characters) character.measureIn(look);
      joinWordsFromRight(characters, look);
      // Letters that lean stand close together.
      characters.forEach((character, index) => {
        // A character loses its lean when a slanted letter follows it. Of two slanted letters the
        // first loses it, and the last keeps it, as nothing follows.
        const next = characters[index + 1] as CMathText | undefined;
        if (next?.Is_InclineLetter?.(look)) character.lean = 0;
      });
      RecalcInfo.ResetMeasure();
      // These three values are what the test above compares next time. They have to be stored with
      // each measuring, or it would be repeated at every call.
      this.measuredSize = fontSize;
      this.measuredLength = this.Content.length;
      this.measuredGeneration = shapingGeneration;
    }
    // The sums are made even when nothing was measured, because row has to be told of every width
    // in each pass.
    let width = 0;
    let ascent = 0;
    let descent = 0;
    for (const character of this.mathCharacters()) {
      character.spread = null;
      const own = character.GetWidth();
      width += own;
      ascent = Math.max(ascent, character.ascent);
      descent = Math.max(descent, character.descent);
      // An alignment point opens a new range of the row; the widths of the characters behind it go
      // to that range.
      if (character.IsAlignPoint()) row?.AddNewAlignRange();
      else row?.UpdatePoint(own);
    }
    // Highest and lowest may come from different characters: ascents 5 and 7 with descents 2 and 1
    // give a height of 9.
    Object.assign(this.size, { width, ascent, height: ascent + descent });
  },

  /** The whole run in one range, in an argument that is not broken. */
  Recalculate_Range_OneLine(): void {
    // The range has to be added before it can be filled.
    this.protected_AddRange(0, 0);
    this.protected_FillRange(0, 0, 0, this.Content.length);
    this.Math_RecalculateContent();
  },

  ApplyPoints(points: CMathPointInfo): void {
    // Relies on bEqArray, which Math_RecalculateContent sets, so the run must have been measured
    // before.
    if (!this.bEqArray) return;
    this.size.width = 0;
    for (const character of this.mathCharacters()) {
      if (character.IsAlignPoint()) {
        // Moves on before GetAlign is asked, so each alignment point gets the value of its own
        // range. The characters must therefore be visited in order.
        points.NextAlignRange();
        (character as CMathAmp).setAlignWidth(points.GetAlign());
      }
      // Added after setAlignWidth, so the new width of an alignment point is in the sum.
      this.size.width += character.GetWidth();
    }
  },

  // Lines

  /** Fills a range of a line, which may end at operators. */
  fillMathRange(state: CParagraphRecalculateStateWrap): void {
    const line = this.ownLine(state.Line);
    const range = this.ownRange(state.Line, state.Range);
    const start = this.protected_AddRange(line, range);
    // Measured once, at the first range of the run; later ranges use the same widths.
    if (line === 0 && range === 0) this.Math_RecalculateContent();
    if (state.bForcedBreak) {
      // What stands before the run ends the line.
      state.bForcedBreak = false;
      state.NewRange = true;
      // An empty range: the run takes nothing from this line and goes on from the same start in
      // the next one.
      this.protected_FillRange(line, range, start, start);
      return;
    }
    const isBefore = this.ParaMath!.Is_BrkBinBefore();
    const characters = this.mathCharacters();
    let position = start;
    // A run with nothing left to place still notes a word start, unless a word is already open.
    if (position === characters.length && !state.Word) noteWordStart(state, position);
    for (; position < characters.length && !state.NewRange; position++) {
      const character = characters[position]!;
      const isBreak = (character as CMathText).IsBreakOperator?.() ?? false;
      // A forced break needs all of this: the operator begins the run, the run has the property,
      // and the equation is not inline.
      const isForced = position === 0 && isBreak && this.MathPrp.IsBreak() && !this.ParaMath!.Is_Inline();
      // When lines break before operators, the word ends here and the operator begins the next.
      // The first item is exempt, or a forced operator would be pushed from line to line without
      // end.
      if (isBreak && isBefore && !state.MathFirstItem) {
        commitWord(state);
        // The loop ends with position still at the operator, so this range is empty and the next
        // line begins with the operator.
        if (isForced) {
          state.Set_LineBreakPos(position);
          state.NewRange = true;
          state.MoveToLBP = true;
          break;
        }
      }
      if (!state.Word) noteWordStart(state, position);
      // When the character finds no room, position is not advanced, and the character stays
      // outside this range.
      if (!addWordPart(state, character.GetWidth())) break;
      state.LastItem = character;
      state.LastItemRun = this;
      state.MathFirstItem = false;
      // When lines break behind operators, the operator closes its word, and the possible break
      // lies one place further on.
      if (!isBreak || isBefore) continue;
      commitWord(state);
      state.Set_LineBreakPos(position + 1);
      if (!isForced) continue;
      state.NewRange = true;
      // Leaving the loop skips its own increment, so the operator is counted here; otherwise it
      // would be missing from the range that it ends.
      position++;
      break;
    }
    this.protected_FillRange(line, range, start, position);
  },

  lineParts(): LinePart[] {
    return this.mathCharacters().map((character) => ({
      width: character.GetWidth(),
      isOperator: (character as CMathText).IsBreakOperator?.() ?? false,
    }));
  },

  measureMathRange(line: number, range: number, metrics: CMathBoundsMeasures): number {
    const [start, end] = this.getRangePos(line, range);
    let width = 0;
    for (const character of this.mathCharacters().slice(start, end)) {
      width += character.GetWidth();
      // The height comes from the characters of this range alone, so a tall sign on another line
      // does not count.
      metrics.UpdateMetrics(character);
    }
    return width;
  },

  getMathWidth(line: number, range: number): number {
    const [start, end] = this.getRangePos(line, range);
    return this.mathCharacters()
      .slice(start, end)
      .reduce((width, character) => width + character.GetWidth(), 0);
  },

  /** An operator at the edge of a line has no room on that side. */
  UpdateOperators(line: number, range: number, isEmptyLeft: boolean, isEmptyRight: boolean): void {
    // With a range from 3 to 6 the left side concerns place 3 and the right side place 5; a single
    // character can have both. Characters in between are set back to false, and those outside the
    // range are not touched.
    const [start, end] = this.getRangePos(line, range);
    this.mathCharacters().forEach((character, position) => {
      if (position < start || position >= end) return;
      character.Update_StateGapLeft(isEmptyLeft && position === start);
      character.Update_StateGapRight(isEmptyRight && position === end - 1);
    });
  },

  // Moves the x of the caller's position along, so that it stands behind the range afterwards.
  Math_SetPosition(position: CMathPosition, { CurLine, CurRange, DispositionOpers }: MathPositionInfo): void {
    const [start, end] = this.getRangePos(CurLine, CurRange);
    this.pos.Set(position);
    const characters = this.mathCharacters().slice(start, end);
    let wordStart = 0;
    characters.forEach((character, index) => {
      // The place noted for an operator is where its sign begins, behind the left gap.
      if ((character as CMathText).IsBreakOperator?.()) DispositionOpers?.push(position.x + character.GapLeft);
      character.pos.Set(position);
      if (character.isFromRight) {
        // Words from the right are placed backwards. At x 10 with widths 3 and 4 the word ends at
        // 17, so the first character stands at 14 and the second at 10, while position.x still
        // goes on to 17. Only the part of a word within this range is counted.
        if (!characters[index - 1]?.isFromRight) wordStart = position.x + widthFromRight(characters, index);
        wordStart -= character.GetWidth();
        character.pos.x = wordStart;
      }
      position.x += character.GetWidth();
    });
  },

  /** The line is at least as high as the text of the run would make it. */
  Math_UpdateLineMetrics(state: CParagraphRecalculateStateWrap, { Spacing }: CParaPr): void {
    // The metrics are forced, so a run without elements also gives the line a height.
    const { Ascent, Descent, LineGap } = this.getTextMetrics(true);
    const ascent = Ascent + LineGap;
    // With an exact line height, raised text does not change the line.
    const raised = Spacing.LineRule === linerule_Exact ? 0 : this.getYOffset();
    state.LineTextAscent = Math.max(state.LineTextAscent, ascent);
    state.LineTextAscent2 = Math.max(state.LineTextAscent2, Ascent);
    state.LineTextDescent = Math.max(state.LineTextDescent, Descent);
    // With ascent 8, gap 1, descent 3 and text raised by 2, the line needs at least 11 above and 1
    // below. The text values leave the raising out and stay at 9 and 3.
    state.LineAscent = Math.max(state.LineAscent, ascent + raised);
    state.LineDescent = Math.max(state.LineDescent, Descent - raised);
  },

  Math_Is_End(line: number, range: number): boolean {
    // Holds at once for an empty run.
    return this.getRangePos(line, range)[1] >= this.Content.length;
  },

  Math_Get_StartRangePos(
    line: number,
    range: number,
    search: CParagraphSearchPos,
    depth: number,
    isStartOfLine: boolean,
  ): boolean {
    const [start] = this.getRangePos(line, range);
    // Unless the start of the line itself is wanted, the start must lie before the cursor.
    // Otherwise the search position is left as it was and false is returned.
    if (!isStartOfLine && start >= this.State.ContentPos) return false;
    search.Pos.Update(start, depth);
    return true;
  },

  Math_Get_EndRangePos(
    line: number,
    range: number,
    search: CParagraphSearchPos,
    depth: number,
    isEndOfLine: boolean,
  ): boolean {
    const [, end] = this.getRangePos(line, range);
    // The mirror case: the end must lie behind the cursor, unless the end of the line is wanted.
    if (!isEndOfLine && this.State.ContentPos >= end) return false;
    search.Pos.Update(end, depth);
    return true;
  },

  // Drawing

  drawMathCharacters(state: ParagraphContentDrawState): void {
    const [start, end] = this.getRangePos(state.Line, state.Range);
    // Returns before the graphics state is touched when the run has nothing on this line or is
    // hidden.
    if (start >= end || this.isHidden()) return;
    // The characters know their place only relative to the line, so x and y of the line are added
    // to each.
    const { x, y } = this.ParaMath!.GetLinePosition(state.Line, state.Range);
    state.updateGraphicsState(this.Get_CompiledPr(false), this);
    for (const character of this.mathCharacters().slice(start, end))
      character.Draw(x + character.pos.x, y + character.pos.y, state.Graphics);
  },
});
