import { para_InstrText, para_Math } from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import type { CParagraphContentPos } from './CParagraphContentPos.ts';
import type { EquationItem } from './equationItems.ts';
import { ParagraphSearchPositionXY } from './ParagraphSearchPositionXY.ts';

/** A point in the text that the selection grows from or to, with the line it is meant on where two lines meet. */
interface LinePlace {
  position: CParagraphContentPos;
  line: number;
  range: number;
}

const isFloating = (element: CRunElementBase): boolean => element.IsDrawing() && !element.IsInline();

/** Moves of the cursor. They go on with the selection when asked to, and tell whether there was room to move. */
export const paragraphCursor = methodsOf<Paragraph>()({
  MoveCursorToXY(x: number, y: number, isYLine = false, isKeepingRealPos = false, page = 0): void {
    if (!this.IsRecalculated() || this.Lines.length === 0) return;
    const search = this.getSearchPosByXY(x, y, page, isYLine);
    const position = search.getPos();
    if (!position) return;
    this.Set_ParaContentPos(position, false, search.getLine(), search.getRange());
    this.Internal_Recalculate_CurPos(false, false);
    const { CurPos } = this;
    if (!isKeepingRealPos) Object.assign(CurPos, { RealX: CurPos.X, RealY: CurPos.Y });
    if (!isYLine) Object.assign(CurPos, { RealX: x, RealY: y });
  },

  MoveCursorToStartPos(isExtending = false): void {
    if (isExtending) {
      this.extendSelection(this.Get_StartPos());
      return;
    }
    this.RemoveSelection();
    Object.assign(this.CurPos, { ContentPos: 0, Line: -1, Range: -1 });
    this.Content[0]?.MoveCursorToStartPos();
    this.Correct_ContentPos(false);
    this.Correct_ContentPos2();
    const behind = this.placeBehindAnchors();
    if (behind) this.Set_ParaContentPos(behind, false, -1, -1);
  },

  /** Where the text begins behind drawings that it flows around, for the cursor: before them, it would stand alone. */
  placeBehindAnchors(): CParagraphContentPos | null {
    let behind: { run: ParaRun; at: number } | undefined;
    this.CheckRunContent((run, from, to) => {
      for (let at = from; at < to; at++) {
        const element = run.Content[at]!;
        if (!isFloating(element)) {
          if (behind && !element.IsParaEnd()) behind = { run, at };
          return true;
        }
        behind = { run, at: at + 1 };
      }
      return false;
    });
    const position = behind ? this.Get_PosByElement(behind.run) : null;
    if (behind) position?.Add(behind.at);
    return position;
  },

  /** Goes past the breaks with which the paragraph begins: its text stands behind them. */
  SkipPageColumnBreaks(): void {
    for (const { run } of this.partsBetween(this.Get_StartPos(), this.Get_EndPos(false))) {
      const at = run.Content.findIndex((element) => !element.IsPageBreak() && !element.IsColumnBreak());
      if (at < 0) continue;
      const position = this.Get_PosByElement(run)!;
      position.Add(at);
      this.Set_ParaContentPos(position, false, -1, -1);
      return;
    }
  },

  MoveCursorToEndPos(isExtending = false, isSelectingFromEnd = false): void {
    if (isExtending) {
      if (isSelectingFromEnd && !this.Selection.Use) this.startSelectionAt(this.Get_EndPos(true));
      this.extendSelection(this.Get_EndPos(true));
      return;
    }
    const last = this.Content.length - 1;
    if (isSelectingFromEnd) {
      Object.assign(this.Selection, { Use: true, Start: false, StartPos: last, EndPos: last });
      this.CurPos.ContentPos = last;
      this.Content[last]?.MoveCursorToEndPos(true);
      return;
    }
    this.RemoveSelection();
    Object.assign(this.CurPos, { ContentPos: last, Line: -1, Range: -1 });
    this.Content[last]?.MoveCursorToEndPos(false);
    this.Correct_ContentPos(false);
    this.Correct_ContentPos2();
    // Behind a break that ends the text, it stands on the line below.
    Object.assign(this.CurPos, { Line: -1, Range: -1 });
  },

  // Letter by letter and word by word

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    return this.moveCursor(-1, isExtending, isWord);
  },

  MoveCursorRight(isExtending = false, isWord = false): boolean {
    return this.moveCursor(1, isExtending, isWord);
  },

  moveCursor(direction: number, isExtending: boolean, isWord: boolean): boolean {
    if (this.Selection.Use && !isExtending) {
      const [start, end] = this.getSelectedRange();
      this.RemoveSelection();
      this.placeCursor(direction < 0 ? start : end);
      return true;
    }
    const from = this.Get_ParaContentPos(this.Selection.Use, false);
    let next = this.findNextPlace(from, direction, isWord, isExtending);
    if (!next) return false;
    if (!isExtending) {
      if (direction < 0) this.placeCursor(this.outOfFields(next), false);
      else this.placeCursor(next);
      return true;
    }
    // A part of an equation that is taken whole is passed in one step.
    const edge = this.Selection.Use ? this.Get_ParaContentPos(true, false, true) : from;
    while (next) {
      this.extendSelection(next);
      if (!this.isSamePlace(this.Get_ParaContentPos(true, false, true), edge)) break;
      next = this.findNextPlace(next, direction, isWord, true);
    }
    return next !== null;
  },

  /** The next place of the cursor in a direction; null at the paragraph's edge. What lies between may be chosen or removed. */
  findNextPlace(
    from: CParagraphContentPos,
    direction: number,
    isWord: boolean,
    isStepEnd = false,
    isTaken = isStepEnd,
  ): CParagraphContentPos | null {
    const search = new CParagraphSearchPos();
    if (!isWord) {
      const isFound = direction < 0 ? this.Get_LeftPos(search, from) : this.Get_RightPos(search, from, isStepEnd);
      // Behind the end of a field the cursor stands where it stands before it.
      const isSame = isFound && direction < 0 && this.isFieldEdge(search.Pos, from);
      return isSame ? this.findNextPlace(search.Pos, direction, false) : isFound ? search.Pos : null;
    }
    search.SetStopAtTabs(isTaken);
    if (direction < 0) this.Get_WordStartPos(search, from);
    else this.Get_WordEndPos(search, from, isStepEnd);
    if (search.UpdatePos && search.Found) return search.Pos;
    const edge = direction < 0 ? this.Get_StartPos() : this.Get_EndPos(isStepEnd);
    const reached = search.UpdatePos ? search.Pos : from;
    // What the text flows around is no part of its first or last word.
    if (direction < 0 ? this.hasAnchorsOnly(edge, reached) : this.hasAnchorsOnly(reached, edge))
      return search.UpdatePos ? reached : null;
    const [start, end] = direction < 0 ? [edge, from] : [from, edge];
    return this.isSamePlace(edge, from) || this.isUnseen(start, end) ? null : edge;
  },

  /** Where a field begins, the cursor stands before it, as it does when it comes from the left. */
  outOfFields(place: CParagraphContentPos): CParagraphContentPos {
    const search = new CParagraphSearchPos();
    const isAtStart = this.Get_LeftPos(search, place) && this.isUnseen(search.Pos, place);
    return isAtStart ? this.outOfFields(search.Pos) : place;
  },

  /** Places at the two sides of a run's edge are one. */
  isSamePlace(one: CParagraphContentPos, other: CParagraphContentPos): boolean {
    if (one.IsEqual(other)) return true;
    const [start, end] = one.Compare(other) < 0 ? [one, other] : [other, one];
    return !this.CheckRunContent((_run, from, to) => to > from, start, end);
  },

  /** Who comes from the line below stays at the end of this one. */
  placeCursor(position: CParagraphContentPos, isToNewLine = true): void {
    this.Set_ParaContentPos(position, isToNewLine);
    this.rememberColumn();
  },

  /** The column that the next moves up and down aim at. */
  rememberColumn(): void {
    if (this.IsRecalculated()) this.RecalculateCurPos(true, true, false);
  },

  /** Whether nothing but the end of a field lies between two places. */
  isFieldEdge(from: CParagraphContentPos, to: CParagraphContentPos): boolean {
    const elements = this.partsBetween(from, to).flatMap((part) => part.run.Content.slice(part.from, part.to));
    return elements.length > 0 && elements.every((one) => one.IsFieldChar() && (one as ParaFieldChar).IsEnd());
  },

  /** Whether there is nothing between two places but fields' marks and codes that nobody sees. */
  isUnseen(from: CParagraphContentPos, to: CParagraphContentPos): boolean {
    const elements = this.partsBetween(from, to).flatMap((part) => part.run.Content.slice(part.from, part.to));
    const marks = elements.filter((one): one is ParaFieldChar => one.IsFieldChar());
    return (
      marks.length > 0 &&
      marks.every((mark) => !mark.GetComplexField()?.IsShowFieldCode()) &&
      elements.every((one) => one.IsFieldChar() || one.Type === para_InstrText)
    );
  },

  // Line by line

  MoveCursorUp(isExtending = false): boolean {
    return this.moveCursorByLine(-1, isExtending);
  },

  MoveCursorDown(isExtending = false): boolean {
    return this.moveCursorByLine(1, isExtending);
  },

  moveCursorByLine(direction: number, isExtending: boolean): boolean {
    if (this.Selection.Use && !isExtending) this.moveCursor(direction, false, false);
    const { position, line: from, range } = this.getMovingPlace();
    const { RealX } = this.CurPos;
    const part = isExtending
      ? null
      : this.findEquation(position)?.equation.findPartBeside(direction, RealX, from, range);
    const line = part ? from : from + direction;
    const record = this.Lines[line];
    if (line < 0 || !record) return false;
    // Of an equation, the parts that are nearer to where the cursor comes from are entered.
    const edge = direction > 0 ? record.Top : record.Bottom;
    const top = this.Pages[this.getPageByLine(line)]?.Y ?? 0;
    this.enterLine(part?.x ?? RealX, line, isExtending, part?.y ?? top + edge);
    return true;
  },

  /** The equation in which a place lies, and the level of the path at which its own part begins. */
  findEquation(position: CParagraphContentPos): { equation: EquationItem; level: number } | null {
    const classes = this.GetClassesByPos(position);
    const index = classes.findIndex(({ Type }) => Type === para_Math);
    return index < 0 ? null : { equation: classes[index] as EquationItem, level: index + 1 };
  },

  /** Puts the cursor, or the moving end of the selection, on a line. The remembered column stays. */
  enterLine(x: number, line: number, isExtending: boolean, y: number | null = null): void {
    const { RealX, RealY } = this.CurPos;
    const search = new ParagraphSearchPositionXY();
    search.init(this, false, true);
    search.searchByLine(x, line, this.getPageByLine(line), y);
    const position = search.getPos();
    if (!position) return;
    if (isExtending) this.extendSelection(position, search.getLine(), search.getRange());
    else {
      this.Set_ParaContentPos(position, false, search.getLine(), search.getRange());
      this.RecalculateCurPos(false, true, false);
    }
    this.CurPos.RealX = RealX;
    if (isExtending) this.CurPos.RealY = RealY;
  },

  /** Where the cursor is, or the end of the selection that moves. */
  getMovingPlace(): LinePlace {
    const { Selection, CurPos } = this;
    const position = this.Get_ParaContentPos(Selection.Use, false);
    const known = Selection.Use ? [Selection.EndLine, Selection.EndRange] : [CurPos.Line, CurPos.Range];
    const [line = -1, range = -1] = known;
    if (this.Lines[line]?.Ranges[range]) return { position, line, range };
    const place = this.Get_ParaPosByContentPos(position);
    return { position, line: place.Line, range: place.Range };
  },

  /** The cursor comes from the element below. */
  MoveCursorUpToLastRow(x: number, y: number, isExtending = false): void {
    if (isExtending && !this.Selection.Use) this.startSelectionAt(this.Get_EndPos(true));
    Object.assign(this.CurPos, { RealX: x, RealY: y });
    this.enterLine(x, this.Lines.length - 1, isExtending);
  },

  /** The cursor comes from the element above. */
  MoveCursorDownToFirstRow(x: number, y: number, isExtending = false): void {
    if (isExtending && !this.Selection.Use) this.startSelectionAt(this.Get_StartPos());
    Object.assign(this.CurPos, { RealX: x, RealY: y });
    this.enterLine(x, 0, isExtending);
  },

  MoveCursorToStartOfLine(isExtending = false): void {
    this.moveToLineEdge(true, isExtending);
  },

  MoveCursorToEndOfLine(isExtending = false): void {
    this.moveToLineEdge(false, isExtending);
  },

  moveToLineEdge(isStart: boolean, isExtending: boolean): void {
    if (this.Selection.Use && !isExtending) {
      const [start, end] = this.getSelectedRange();
      this.RemoveSelection();
      this.Set_ParaContentPos(isStart ? start : end);
    }
    const { position, line, range } = this.getMovingPlace();
    const edge =
      this.findEdgeInEquation(position, line, range, !isStart) ??
      (isStart ? this.Get_StartRangePos(position, line, range) : this.Get_EndRangePos(position, line, range));
    if (isExtending) this.extendSelection(edge.Pos, edge.Line, edge.Range);
    else {
      this.Set_ParaContentPos(edge.Pos, false, edge.Line, edge.Range);
      this.rememberColumn();
    }
  },

  findEdgeInEquation(
    position: CParagraphContentPos,
    line: number,
    range: number,
    isEnd: boolean,
  ): CParagraphSearchPos | null {
    const found = this.findEquation(position);
    if (!found) return null;
    const search = new CParagraphSearchPos();
    Object.assign(search, { Line: line, Range: range });
    if (!found.equation.Root.findLineEdge(line, range, search, found.level, isEnd)) return null;
    for (let level = 0; level < found.level; level++) search.Pos.Update2(position.Get(level), level);
    return search;
  },

  // To something

  MoveCursorToDrawing(id: string, isBefore = true): void {
    const position = this.GetPosByDrawing(id);
    if (!position || position.Depth === 0) return;
    const last = position.GetDepth();
    if (!isBefore) position.Update2(position.Get(last) + 1, last);
    this.RemoveSelection();
    this.Set_ParaContentPos(position);
    this.RecalculateCurPos(true, true, false);
  },

  Cursor_MoveToNearPos({ ContentPos }: { ContentPos: CParagraphContentPos }): void {
    this.Set_ParaContentPos(ContentPos, true);
    this.Selection.Use = true;
    this.Set_SelectionContentPos(ContentPos, ContentPos);
    if (this.getSelectionStartPos().IsEqual(this.getSelectionEndPos())) this.RemoveSelection();
  },

  IsCursorAtBegin(): boolean {
    const place = this.Get_ParaContentPos();
    return !this.Selection.Use && (this.isSamePlace(place, this.Get_StartPos()) || this.isBehindAnchorsOnly(place));
  },

  IsCursorAtEnd(): boolean {
    return !this.Selection.Use && this.isSamePlace(this.Get_ParaContentPos(), this.Get_EndPos(false));
  },

  /** Whether nothing stands behind the cursor but drawings that the text flows around. */
  isBeforeAnchorsOnly(): boolean {
    return this.hasAnchorsOnly(this.Get_ParaContentPos(), this.Get_EndPos(false));
  },
  /** Whether nothing but such drawings stands before a place, which is seen at the start of the text. */
  isBehindAnchorsOnly(place: CParagraphContentPos): boolean {
    return this.hasAnchorsOnly(this.Get_StartPos(), place);
  },
  /** Where the cursor parts the paragraph: drawings beside the text stay with that, wherever in the line they are kept. */
  placeToPart(): CParagraphContentPos {
    const place = this.Get_ParaContentPos();
    if (this.isBeforeAnchorsOnly()) return this.Get_EndPos(false);
    return !this.IsCursorAtEnd() && this.isBehindAnchorsOnly(place) ? this.placeAtDistance(0) : place;
  },
  hasAnchorsOnly(start: CParagraphContentPos, end: CParagraphContentPos): boolean {
    let hasAnchors = false;
    const isOther = (run: ParaRun, from: number, to: number): boolean => {
      for (let at = from; at < to; at++) {
        if (!isFloating(run.Content[at]!)) return true;
        hasAnchors = true;
      }
      return false;
    };
    return !this.CheckRunContent(isOther, start, end) && hasAnchors;
  },

  /** Whether the cursor is in this paragraph, and nowhere else. */
  IsThisElementCurrent(): boolean {
    const parent = this.Parent;
    if (!parent?.IsCurrentIndex || this.Index < 0) return false;
    return parent.IsCurrentIndex(this.Index);
  },

  Document_SetThisElementCurrent(isUpdateStates = false): void {
    if (this.Index >= 0) this.Parent?.Set_CurrentElement?.(this.Index, isUpdateStates);
  },

  SetThisElementCurrent(isUpdateStates = false): void {
    this.Document_SetThisElementCurrent(isUpdateStates);
  },
});
