/*
 * Moves the cursor within one run and answers searches for places, words and neighbouring elements
 * in it. Places are gaps: place n lies before element n, and Content.length lies behind the last.
 * Callers pass a path and the depth at which this run's part of it stands. The searches begin
 * there if isFrom is set, otherwise at the edge of the run they enter by. What they have found or
 * begun stays in the shared search object, so a search can go on in another run.
 */
import { para_RevisionMove } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { RunCheck } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphSearchPos } from '../paragraph/search/CParagraphSearchPos.ts';
import type { ParaRun } from './ParaRun.ts';

/** A position between a letter and its mark is none. */
const isInCluster = (run: ParaRun, position: number): boolean => run.Content[position]?.IsCombiningMark() ?? false;

/** A floating drawing stands elsewhere: the text goes on as if it weren't there. */
const isFloating = (element: CRunElementBase): boolean => element.IsDrawing() && !element.IsInline();

/** What the cursor steps over without a stop. */
function isPassedOver(element: CRunElementBase, search: CParagraphSearchPos): boolean {
  // This returns for floating drawings in both cases, so they stop the cursor only in a search
  // that checks anchors.
  if (isFloating(element)) return !search.IsCheckAnchors();
  // Only some kinds of elements have this method, so it is looked for before it is called.
  return 'IsCustomMarkFollows' in element && (element as { IsCustomMarkFollows(): boolean }).IsCustomMarkFollows();
}

/** The kinds of characters between which words end. */
const WordPart = { None: 0, Space: 1, Punctuation: 2, Letter: 3, Other: 4, Blank: 5 } as const;

const marksInNumbers = new Set(Array.from('.,:/', (mark) => mark.codePointAt(0)!));
const apostrophes = new Set(Array.from("'\u2019", (mark) => mark.codePointAt(0)!));

/** "89.50", "31/12/2026" and "don't" are one word each, though marks stand in them. */
function isJoining({ Content }: ParaRun, position: number): boolean {
  // Neighbours are read from this run alone, so a mark at its first or last place joins nothing.
  const [before, mark, after] = [Content[position - 1], Content[position]!.GetCodePoint(), Content[position + 1]];
  if (!before?.IsText() || !after?.IsText()) return false;
  // The dot in "89.50" has 9 and 5 beside it and joins; the one in "end.Next" doesn't.
  if (marksInNumbers.has(mark)) return before.IsDigit() && after.IsDigit();
  return apostrophes.has(mark) && !before.IsPunctuation() && !after.IsPunctuation();
}

const marksOfBlanks = new Set(Array.from('_.…', (mark) => mark.codePointAt(0)!));

/** Who writes over a blank, as "____" or "....", leaves the comma behind it. */
function isInBlank({ Content }: ParaRun, position: number): boolean {
  const mark = Content[position]!.GetCodePoint();
  // The neighbour must be the same mark: "__" is a blank, while "_." is not, and a single dot
  // stays punctuation.
  return marksOfBlanks.has(mark) && [position - 1, position + 1].some((at) => Content[at]?.GetCodePoint() === mark);
}

/**
 * The order of the tests decides. Blanks are looked for before text, or their dots would count as
 * punctuation. What fits no test is None, and the word searches pass it by without ending the
 * word.
 */
function wordPart(run: ParaRun, position: number): number {
  const element = run.Content[position]!;
  // Joined signs, as of a family, are one.
  if (position > 0 && isInCluster(run, position)) return wordPart(run, position - 1);
  // A no-break space parts words here just as a common one does.
  if (element.IsSpace() || element.IsTab() || element.IsNBSP()) return WordPart.Space;
  if (isInBlank(run, position)) return WordPart.Blank;
  if (element.IsText())
    return element.IsPunctuation() && !isJoining(run, position) ? WordPart.Punctuation : WordPart.Letter;
  const isMark = element.IsBreak() || element.IsParaEnd() || element.IsReference();
  const isPart = isMark || (element.IsDrawing() && !isFloating(element));
  return isPart ? WordPart.Other : WordPart.None;
}

export const runCursor = methodsOf<ParaRun>()({
  Cursor_Is_Start(): boolean {
    return this.State.ContentPos <= 0;
  },

  // An empty run is at its start and at its end at once.
  Cursor_Is_End(): boolean {
    return this.State.ContentPos >= this.Content.length;
  },

  // True for an empty run and for place 0, except where a range ends or a later one starts at 0.
  // With ranges 0–0 and 0–8, the first line holds nothing of the run and the answer at 0 is false.
  Cursor_Is_NeededCorrectPos(): boolean {
    if (this.Content.length === 0) return true;
    const { ContentPos } = this.State;
    for (let line = 0; line < this.protected_GetLinesCount(); line++) {
      for (let range = 0; range < this.protected_GetRangesCount(line); range++) {
        const isFirst = line === 0 && range === 0;
        // The start of the very first range is the start of the run. Without this exception, place
        // 0 would give false every time.
        if (!isFirst && this.protected_GetRangeStartPos(line, range) === ContentPos) return false;
        if (this.protected_GetRangeEndPos(line, range) === ContentPos) return false;
      }
    }
    return this.Cursor_Is_Start();
  },

  MoveCursorToStartPos(): void {
    this.State.ContentPos = 0;
  },

  // In a run of two letters and the paragraph mark, a selection from the end is set to 3, behind
  // the mark, and the cursor place stays untouched. Without a selection the cursor goes to 2,
  // before the mark.
  MoveCursorToEndPos(isSelectingFromEnd = false): void {
    const { Selection, Content } = this;
    if (isSelectingFromEnd) {
      Selection.Use = true;
      Selection.StartPos = Content.length;
      Selection.EndPos = Content.length;
      return;
    }
    this.State.ContentPos = this.getTextEnd();
  },

  SetThisElementCurrentInParagraph(): void {
    this.Paragraph?.SetCurrentItem(this);
  },

  /** Where the cursor is put back to the text that can be written to. */
  CorrectContentPos(): void {
    // A place of 7 in a run that has shrunk to 4 elements becomes 4.
    this.State.ContentPos = Math.max(0, Math.min(this.State.ContentPos, this.Content.length));
  },

  IsStartFromNewLine(): boolean {
    const lines = this.protected_GetLinesCount();
    // A word that found no room at the end of a line has an empty part there.
    const isFirstEmpty = lines > 1 && this.protected_GetRangeEndPos(0, this.protected_GetRangesCount(0) - 1) === 0;
    if (isFirstEmpty) return true;
    // The first line of the paragraph doesn't count as a new one, hence StartLine must be above 0.
    return lines > 0 && this.StartRange === 0 && this.StartLine > 0 && this.isFirstOnLine();
  },

  isFirstOnLine(): boolean {
    const range = this.Paragraph?.Lines[this.StartLine]?.Ranges[this.StartRange];
    // StartPos counts the direct children of the paragraph, so a run nested in another element
    // gives false.
    return !!range && this.Paragraph!.Content[range.StartPos] === this;
  },

  isPlaceInRange(position: CParagraphContentPos, depth: number, line: number, range: number): boolean {
    const [start, end] = this.getRangePos(line, range);
    const at = position.Get(depth) ?? 0;
    // Both bounds count: where ranges 0–6 and 6–10 meet, place 6 lies in either of them.
    return at >= start && at <= end;
  },

  // Places

  Get_ParaContentPos(isSelection: boolean, isStart: boolean, position: CParagraphContentPos): void {
    const { Selection, State } = this;
    // The place is added to the end of the path, which must already lead to this run. Selection
    // ends are given as stored, without sorting.
    position.Add(isSelection ? (isStart ? Selection.StartPos : Selection.EndPos) : State.ContentPos);
  },

  Set_ParaContentPos(position: CParagraphContentPos, depth: number): void {
    // The place is first brought into the run, then moved before a paragraph mark that it would
    // stand behind.
    this.State.ContentPos = this.getTextEnd(Math.max(0, Math.min(position.Get(depth) ?? 0, this.Content.length)));
  },

  /** Nothing is written behind the mark of the paragraph, although the mark of a move may stand there. */
  getTextEnd(place?: number): number {
    // The end moves only when a paragraph mark is met. A letter and a move mark give 2, but a
    // letter, the paragraph mark and a move mark give 1.
    let end = place ?? this.Content.length;
    for (let at = end - 1; at >= 0; at--) {
      const element = this.Content[at]!;
      if (element.IsParaEnd()) end = at;
      else if (element.Type !== para_RevisionMove) break;
    }
    return end;
  },

  Get_StartPos(position: CParagraphContentPos, depth: number): void {
    position.Update(0, depth);
  },

  Get_EndPos(isBehindEnd: boolean, position: CParagraphContentPos, depth: number): void {
    position.Update(isBehindEnd ? this.Content.length : this.getTextEnd(), depth);
  },

  // Gives the bare bound of the range, whatever stands there, unlike Get_StartRangePos, which
  // looks for an element in the text.
  Get_StartRangePos2(line: number, range: number, position: CParagraphContentPos, depth: number): void {
    position.Update(this.getRangePos(line, range)[0], depth);
  },

  Get_EndRangePos2(line: number, range: number, position: CParagraphContentPos, depth: number): void {
    position.Update(this.getRangePos(line, range)[1], depth);
  },

  // Two floating drawings before a letter give place 2. If the range is empty or holds nothing
  // else than such drawings, the result is false and search.Pos stays as it was.
  Get_StartRangePos(line: number, range: number, search: CParagraphSearchPos, depth: number): boolean {
    const [start, end] = this.getRangePos(line, range);
    for (let position = start; position < end; position++) {
      const element = this.Content[position]!;
      if (isFloating(element)) continue;
      search.Pos.Update(position, depth);
      return true;
    }
    return false;
  },

  Get_EndRangePos(line: number, range: number, search: CParagraphSearchPos, depth: number): boolean {
    const [start, end] = this.getRangePos(line, range);
    for (let position = end - 1; position >= start; position--) {
      const element = this.Content[position]!;
      // The place must lie before a break or paragraph mark: for two letters and a line break it
      // is 2, not 3.
      if (isFloating(element) || element.IsParaEnd() || element.IsLineBreak()) continue;
      search.Pos.Update(position + 1, depth);
      return true;
    }
    return false;
  },

  Get_LeftPos(search: CParagraphSearchPos, from: CParagraphContentPos, depth: number, isFrom: boolean): boolean {
    let position = isFrom ? from.Get(depth) : this.Content.length;
    const isUnseen = this.isHidden();
    // A field may have begun in another run, so the first answer comes from the search; after that
    // it changes only at field characters.
    let isHidden = search.isHiddenComplexFieldPart() || search.isHiddenComplexField();
    // Going left from gap 5, the first element looked at is 4.
    for (position--; position >= 0; position--) {
      const element = this.Content[position]!;
      if (element.IsFieldChar()) {
        search.ProcessComplexFieldChar(-1, element as ParaFieldChar);
        isHidden = search.isComplexFieldCode() || search.isHiddenComplexField();
      }
      // A hidden run is still walked to its end, because its field characters must reach the
      // search. With a letter at 3 and its mark at 4, going left from 5 stops at 3.
      if (isUnseen || isHidden || isPassedOver(element, search) || isInCluster(this, position)) continue;
      search.Found = true;
      search.Pos.Update(position, depth);
      return true;
    }
    return false;
  },

  Get_RightPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    depth: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): boolean {
    const { Content } = this;
    let position = isFrom ? from.Get(depth) : 0;
    const isUnseen = this.isHidden();
    let isHidden = search.isHiddenComplexFieldPart() || search.isHiddenComplexField();
    for (; position < Content.length; position++) {
      const element = Content[position]!;
      // The paragraph mark ends the walk with nothing found, unless the caller wants to step
      // behind it.
      if (element.IsParaEnd() && !isStepEnd) return false;
      if (element.IsFieldChar()) {
        const isEdge = search.ProcessComplexFieldChar(1, element as ParaFieldChar);
        isHidden = search.isComplexFieldCode() || search.isHiddenComplexField();
        // A field character gives a stop only where the search reports an edge.
        if (!isEdge) continue;
      }
      // The gap behind the element is what counts here: with a letter at 3 and its mark at 4,
      // going right from 3 stops at 5.
      if (isUnseen || isHidden || isPassedOver(element, search) || isInCluster(this, position + 1)) continue;
      search.Found = true;
      search.Pos.Update(position + 1, depth);
      return true;
    }
    return false;
  },

  /** Goes left to where a word begins: over spaces first, then over characters of one kind. */
  Get_WordStartPos(search: CParagraphSearchPos, from: CParagraphContentPos, depth: number, isFrom: boolean): void {
    if (this.isHidden()) return;
    for (let position = (isFrom ? from.Get(depth) : this.Content.length) - 1; position >= 0; position--) {
      const part = wordPart(this, position);
      if (part === WordPart.None) continue;
      const isOther = part === WordPart.Letter && search.isOtherWord(this.Content[position]!, -1);
      // The element that ends the word is not taken in. In "one two", going left from 7, Pos has
      // reached 4 when the space at 3 ends the search.
      if (isOther || search.isWordDone(part, WordPart.Space)) {
        search.Found = true;
        return;
      }
      // Each step is noted at once, without Found. If the run ends first, Pos holds the furthest
      // place so far and the word can go on in the run before.
      search.Pos.Update(position, depth);
      search.UpdatePos = true;
    }
  },

  /** Goes right to the start of the next word, or to the end of this one when the spaces behind it are left out. */
  Get_WordEndPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    depth: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): void {
    if (this.isHidden()) return;
    for (let position = isFrom ? from.Get(depth) : 0; position < this.Content.length; position++) {
      const element = this.Content[position]!;
      const part = wordPart(this, position);
      if (part === WordPart.None) continue;
      const isOther = part === WordPart.Letter && search.isOtherWord(element, 1);
      // Three things end the word whatever its kind: a letter of another word, the paragraph mark
      // unless it may be stepped over, and a tab behind a word.
      const isEnd = isOther || (element.IsParaEnd() && !isStepEnd) || (element.IsTab() && search.isTabBehindWord());
      if (isEnd || search.isNextWord(part, WordPart.Space)) {
        search.Found = true;
        return;
      }
      search.Pos.Update(position + 1, depth);
      search.UpdatePos = true;
    }
  },

  // No position, or one beyond the run, gives the end of the run.
  ConvertParaContentPosToRangePos(position: CParagraphContentPos | null, depth = 0): number {
    return position ? Math.min(position.Get(depth), this.Content.length) : this.Content.length;
  },

  // Walks

  CheckRunContent(
    check: RunCheck,
    start: CParagraphContentPos | null = null,
    end: CParagraphContentPos | null = null,
    depth = 0,
    current: CParagraphContentPos | null = null,
  ): boolean {
    // A path that ends above this depth sets no bound within the run, so the check then starts at
    // 0 or goes on to the last element.
    const from = start && depth <= start.GetDepth() ? start.Get(depth) : 0;
    const to = end && depth <= end.GetDepth() ? end.Get(depth) : this.GetElementsCount();
    return check(this, from, to, current);
  },

  GetNextRunElements(collector: CParagraphRunElements, isFrom: boolean, depth: number): void {
    // Only the run where the walk begins names the start class; the runs entered later leave it
    // alone.
    if (isFrom) collector.SetStartClass(this.Parent);
    for (let at = isFrom ? collector.ContentPos.Get(depth) : 0; at < this.Content.length; at++) {
      if (collector.IsEnoughElements()) return;
      // The place is set before the element is added, so the collector knows where the element
      // stands when it takes it.
      collector.UpdatePos(at, depth);
      collector.Add(this.Content[at]!, this);
    }
  },

  GetPrevRunElements(collector: CParagraphRunElements, isFrom: boolean, depth: number): void {
    if (isFrom) collector.SetStartClass(this.Parent);
    // Elements are collected nearest first, so the first one is the direct neighbour on the left.
    for (let at = (isFrom ? collector.ContentPos.Get(depth) : this.Content.length) - 1; at >= 0; at--) {
      if (collector.IsEnoughElements()) return;
      collector.UpdatePos(at, depth);
      collector.Add(this.Content[at]!, this);
    }
  },
});
