/*
 * Walks the part of a run that lies in one range of a line and hands its elements to a draw state,
 * in separate passes for highlights, content and lines. Counts of search matches and misspellings
 * live in the state, so they can reach over several runs. Hidden runs hand over no elements. It
 * also picks the colour of text that has none of its own.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { BLACK_COLOR, CDocumentColor, WHITE_COLOR } from '../../common/formatting/CDocumentColor.ts';
import type { ParagraphContentDrawState } from '../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import type { ParagraphLineDrawState } from '../paragraph/drawing/ParagraphLineDrawState.ts';
import type { ParaRun } from './ParaRun.ts';

export const runDrawing = methodsOf<ParaRun>()({
  Draw_HighLights(state: ParagraphHighlightDrawState): void {
    const [start, end] = this.getRangePos(state.Line, state.Range);
    if (start >= end) return;
    const isHidden = this.isHidden();
    this.CollaborativeMarks.Init_Drawing();
    // Counts are kept for each place, as several matches may start or end at the same one.
    const starts = new Map<number, number>();
    const ends = new Map<number, number>();
    for (const { SearchResult, Start, Depth } of this.SearchMarks) {
      const at = (Start ? SearchResult.StartPos : SearchResult.EndPos).Get(Depth);
      const marks = Start ? starts : ends;
      // The end of the range is included, because a match that ends there is closed after the last
      // element.
      if (at >= start && at <= end) marks.set(at, (marks.get(at) ?? 0) + 1);
    }
    for (let position = start; position < end; position++) {
      // The counter goes up before an element and down after it. A match from 2 to 5 covers
      // elements 2, 3 and 4. Hidden runs count too, or a match that reaches beyond them would lose
      // its balance.
      for (let count = starts.get(position) ?? 0; count > 0; count--) state.increaseSearchCounter();
      const element = this.private_CheckInstrText(this.Content[position]!);
      if (!isHidden) state.handleRunElement(element, this, this.CollaborativeMarks.Check(position));
      for (let count = ends.get(position + 1) ?? 0; count > 0; count--) state.decreaseSearchCounter();
    }
  },

  Draw_Elements(state: ParagraphContentDrawState): void {
    // Math runs are drawn in their own way and don't reach the test for hidden text below.
    if (this.IsMathRun()) {
      this.drawMathCharacters(state);
      return;
    }
    const [start, end] = this.getRangePos(state.Line, state.Range);
    if (this.isHidden()) return;
    for (let position = start; position < end; position++)
      state.handleRunElement(this.private_CheckInstrText(this.Content[position]!), this);
  },

  Draw_Lines(state: ParagraphLineDrawState): void {
    const [start, end] = this.getRangePos(state.Line, state.Range);
    if (start >= end || this.isHidden()) return;
    state.CurPos.Update(start, state.CurDepth + 1);
    // Begins with the state's count, so a misspelled word from an earlier run stays marked here.
    let misspellings = state.GetSpellingErrorsCounter();
    const changes = new Map<number, number>();
    for (const mark of this.SpellingMarks) {
      if (!mark.isMisspelled() || mark.getPos() > end) continue;
      // A word that ends where the next begins adds -1 and 1, which leaves the count unchanged.
      changes.set(mark.getPos(), (changes.get(mark.getPos()) ?? 0) + (mark.isStart() ? 1 : -1));
    }
    state.initCustomMarks(this, start);
    for (let position = start; position < end; position++) {
      // Changed before the element is handed over: with a start at 2 and an end at 5, element 4 is
      // the last one marked.
      misspellings += changes.get(position) ?? 0;
      const element = this.private_CheckInstrText(this.Content[position]!);
      state.handleRunElement(element, this, position, misspellings > 0);
    }
  },

  /** Black or white, whichever can be read on what lies behind the text. */
  getAutoColor(): CDocumentColor {
    const paragraph = this.Paragraph;
    if (!paragraph) return BLACK_COLOR;
    const theme = paragraph.Get_Theme();
    const colorMap = paragraph.Get_ColorMap();
    const { FontRef, Shd } = this.Get_CompiledPr(false);
    // A colour from the font reference goes before any background. It is checked against the theme
    // and colour map before its RGBA is read.
    if (FontRef?.Color) {
      FontRef.Color.check(theme, colorMap);
      const { R, G, B } = FontRef.Color.RGBA;
      return new CDocumentColor(R, G, B, false);
    }
    // The run's own shading covers the ground of the paragraph, which is asked only if there is
    // none. With no background at all the text is black.
    const background = Shd?.GetSimpleColor(theme, colorMap) ?? paragraph.getGroundColor();
    return background && !background.isBlackAutoColor() ? WHITE_COLOR : BLACK_COLOR;
  },
});
