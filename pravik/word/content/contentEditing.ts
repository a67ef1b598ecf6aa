import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { dropEmptied, dropLeftMarks, filledPairs } from '../annotations/emptiedMarks.ts';
import { keepTornMarks } from '../annotations/tornMarks.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { docpostype_Content, selectionflag_Common } from '../document/elementTypes.ts';
import { removeWithFields } from '../fields/fieldsAcross.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import { nextTo } from '../paragraph/joinedParagraphs.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';
import { createTextElement } from '../run/runContent.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import { withoutReachedEnd } from './reachedEnd.ts';

const asParagraph = (element: CDocumentContentElementBase | null | undefined): Paragraph | null =>
  element?.IsParagraph() ? (element as Paragraph) : null;

/** A table or a control that a selection goes beyond, and that lies in it as a whole. */
const isDroppedWhole = (
  element: CDocumentContentElementBase,
  selected: readonly CDocumentContentElementBase[],
): boolean => selected.length > 1 && !element.IsParagraph() && element.IsSelectedAll();

/** Whether the line has no text before a place, neither in its own paragraph nor in those above whose ends are marked as removed. */
function isLineStruckUpTo(paragraph: Paragraph, place: CParagraphContentPos): boolean {
  let isStruck = paragraph.isStruckUpTo(place);
  let upper = nextTo(paragraph, -1);
  while (isStruck && upper?.GetReviewType() === reviewtype_Remove) {
    isStruck = upper.isStruckUpTo(upper.Get_EndPos(false));
    upper = nextTo(upper, -1);
  }
  return isStruck;
}

/** The paragraph that a line begins with: those above whose marks are to go go on in it. */
function startOfLine(paragraph: Paragraph): Paragraph {
  let start = paragraph;
  for (let upper = nextTo(start, -1); upper?.GetReviewType() === reviewtype_Remove; upper = nextTo(start, -1))
    start = upper;
  return start;
}

/** The paragraph that a line ends with: where a mark is to go, it goes on in the next one. */
function endOfLine(paragraph: Paragraph): Paragraph {
  const lowerOf = (one: Paragraph): Paragraph | null =>
    one.GetReviewType() === reviewtype_Remove ? nextTo(one, 1) : null;
  let end = paragraph;
  for (let lower = lowerOf(end); lower; lower = lowerOf(lower)) end = lower;
  return end;
}

/** Typing and deleting where more than one element has a part in it. */
export const contentEditing = methodsOf<CDocumentContentBase>()({
  // Adding

  /** Adds something at the cursor; formatting goes to what is selected. */
  AddToParagraph(item: Addable, isRecalculate = false): void {
    const isFormatting = 'Value' in item && 'CalcValue' in item;
    const labels = isFormatting && !this.ApplyToAll ? this.getSelectedLabels() : null;
    if (labels) {
      this.formatLabels(labels, (item as ParaTextPr).Value);
      return;
    }
    if (isFormatting || this.ApplyToAll) {
      for (const element of isFormatting ? this.getFormattedElements() : this.getTargetElements())
        this.withAll(element, () => element.AddToParagraph(item, isRecalculate));
      return;
    }
    if (this.Selection.Use) {
      if ('IsText' in item && item.IsText()) this.GetCurrentParagraph()?.leaveSpacesBehindWords();
      this.Remove(1, true, false, true);
    }
    this.getCurrentElement()?.AddToParagraph(item, isRecalculate);
  },

  /** Types a text, or characters by their code points. */
  EnterText(value?: string | number | readonly number[] | null): boolean {
    if (value === undefined || value === null || (Array.isArray(value) && value.length === 0)) return false;
    const codePoints =
      typeof value === 'string' ? Array.from(value, (letter) => letter.codePointAt(0)!) : [value].flat();
    for (const codePoint of codePoints as number[]) {
      const element = createTextElement(codePoint);
      if (!element) continue;
      this.AddToParagraph(element);
      this.GetCurrentParagraph(true)?.runAsWritten(codePoint);
    }
    return true;
  },

  /** Ends the paragraph at the cursor and begins the next one. */
  AddNewParagraph(): boolean {
    const isReplacing = this.Selection.Use;
    // In place of whole lines, the one that is left of them is the new one. In a cell or a control, these are its own lines.
    const isWithin = this.getSelectedElements().length === 1;
    const text = isWithin ? (this.GetCurrentParagraph(true)?.Parent as CDocumentContentBase | undefined) : this;
    const below = text?.isOverWholeLines() ? text.getSelectedElements().at(-1) : null;
    if (isReplacing) {
      this.Remove(1, true, false, true);
      this.GetCurrentParagraph(true)?.leaveEmptied();
    }
    if (below) {
      (below.Parent as CDocumentContentBase).CurPos.ContentPos = below.Index;
      below.MoveCursorToStartPos(false);
      return true;
    }
    const element = this.getCurrentElement();
    const paragraph = asParagraph(element);
    if (!paragraph) return element?.AddNewParagraph() ?? false;
    if (paragraph.itemsAroundSelection().some((item) => item.handleNewLine())) return true;
    const end = endOfLine(paragraph);
    if (isLineStruckUpTo(end, end.Get_EndPos(false)) && end.leaveList()) return true;
    this.endParagraph(paragraph);
    return true;
  },

  /** Ends a paragraph for a break. One that is left without text takes no number from the next. */
  endTextBefore(paragraph: Paragraph): void {
    this.endParagraph(paragraph, paragraph.IsEmpty());
    if (paragraph.IsEmpty()) paragraph.leaveNumbering();
  },

  /** The cursor parts a paragraph, and goes on at the start of the next one, which may keep the style. */
  endParagraph(paragraph: Paragraph, isStyleKept = false): void {
    const next = this.createParagraph();
    // Drawings beside the text stay where they are, wherever in the line they are kept.
    const isContinued = paragraph.IsCursorAtEnd() || paragraph.isBeforeAnchorsOnly();
    if (isContinued) {
      paragraph.Continue(next);
      if (!isStyleKept) paragraph.applyNextStyle(next);
    } else paragraph.Split(next, paragraph.placeToPart());
    next.Correct_Content();
    next.MoveCursorToStartPos(false);
    this.Internal_Content_Add(paragraph.Index + 1, next);
    if (this.LogicDocument?.IsTrackRevisions()) {
      const mark = paragraph.GetParaEndRun();
      // The mark that stood here ends the new paragraph now, with what was done to it.
      if (isContinued)
        next.GetParaEndRun()?.SetReviewTypeWithInfo(paragraph.GetReviewType(), mark?.GetReviewInfo()?.Copy());
      mark?.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
    }
    this.CurPos.ContentPos = next.Index;
  },

  // Removing

  Remove(
    direction = 1,
    isRemoveWholeElement = false,
    isOnlySelection = false,
    isOnAddText = false,
    isWord = false,
  ): boolean {
    if (this.ApplyToAll) {
      this.SelectAll();
      this.removeSelected(1, false);
      Object.assign(this.CurPos, { X: 0, Y: 0, ContentPos: 0, RealX: 0, RealY: 0, Type: docpostype_Content });
      Object.assign(this.Selection, {
        Start: false,
        Use: false,
        StartPos: 0,
        EndPos: 0,
        Flag: selectionflag_Common,
        Data: null,
      });
      return false;
    }
    const labels = this.getSelectedLabels();
    if (labels) {
      this.RemoveSelection();
      // Text takes the place of one label only: that which was clicked.
      for (const paragraph of isOnAddText ? [labels.CurPara] : labels.Paragraphs) paragraph.removeLabel();
      return true;
    }
    if (this.Selection.Use) {
      this.removeSelected(direction, isOnAddText);
      return true;
    }
    if (isOnlySelection) return true;
    const element = this.getCurrentElement();
    if (element?.Remove(direction, isRemoveWholeElement, false, isOnAddText, isWord)) return true;
    const paragraph = asParagraph(element);
    if (!paragraph) return false;
    if (direction < 0 && paragraph.stepOutOfIndent()) return true;
    return this.joinWithNeighbour(paragraph, direction);
  },

  /** The mark between two paragraphs goes. One without text takes its formatting along. */
  joinWithNeighbour(paragraph: Paragraph, direction: number): boolean {
    const index = direction < 0 ? paragraph.Index - 1 : paragraph.Index;
    const first = this.Content[index];
    const second = this.Content[index + 1];
    if (!first || !second) return false;
    const other = direction < 0 ? first : second;
    if (!other.IsParagraph()) {
      // A table or a control is entered; an empty paragraph beside it goes, and so does the end of a section before it.
      const isEmpty = paragraph.IsEmpty();
      if (direction > 0 && !isEmpty && paragraph.Get_SectionPr() && !this.LogicDocument?.IsTrackRevisions()) {
        paragraph.Set_SectionPr(null);
        return true;
      }
      const isDropped = isEmpty || isLineStruckUpTo(paragraph, paragraph.Get_EndPos(false));
      const isLeft = !isDropped || paragraph === this.Content.at(-1) || this.markRemoved(paragraph);
      const next = asParagraph(paragraph.Next);
      this.removeButTornMarks([paragraph], () => {
        if (!isLeft && isEmpty) this.RemoveFromContent(paragraph.Index, 1);
        // The same person has added the mark: what is struck out before it goes on in the next line.
        else if (!isLeft && next && this.LogicDocument?.IsTrackRevisions()) this.joinParagraphs(paragraph, next, true);
        this.CurPos.ContentPos = other.Index;
        if (direction < 0) other.MoveCursorToEndPos(false);
        else other.MoveCursorToStartPos(false);
        if (!isLeft && isEmpty) this.joinTables(direction < 0 ? other.Index + 1 : other.Index);
      });
      return true;
    }
    const [upper, lower] = [first as Paragraph, second as Paragraph];
    if (this.markRemoved(upper)) {
      this.CurPos.ContentPos = other.Index;
      if (direction < 0) upper.MoveCursorToEndPos(false);
      else lower.MoveCursorToStartPos(false);
      return true;
    }
    if (upper.IsEmpty() !== lower.IsEmpty()) dropLeftMarks(upper.IsEmpty() ? upper : lower);
    // An empty line goes with its runs: what others write there, or bring back to it, has a line of its own then.
    if (lower.Content.every((item) => item.IsRun() && item.IsEmpty({ SkipEnd: true })))
      lower.RemoveFromContent(0, lower.Content.length - 1);
    this.joinParagraphs(upper, lower);
    return true;
  },

  /** Tables with nothing between them are one, as in the file. Takes the index of the lower one. */
  joinTables(index: number): void {
    const [upper, lower] = this.Content.slice(index - 1, index + 1);
    if (!upper?.IsTable() || !lower?.IsTable()) return;
    const isInLower = this.CurPos.ContentPos === index;
    const { CurCell } = (isInLower ? lower : upper) as CTable;
    if (!(upper as CTable).Join(lower as CTable)) return;
    this.RemoveFromContent(index, 1);
    // The cursor stays in its cell.
    (upper as CTable).CurCell = CurCell;
    if (isInLower) this.CurPos.ContentPos = upper.Index;
  },

  /** While changes are tracked, a paragraph mark is only marked as removed. */
  markRemoved(paragraph: Paragraph): boolean {
    const mark = paragraph.GetParaEndRun();
    if (!this.LogicDocument?.IsTrackRevisions() || !mark || mark.CanDeleteInReviewMode()) return false;
    mark.SetReviewType(reviewtype_Remove, true);
    return true;
  },

  joinParagraphs(upper: Paragraph, lower: Paragraph, isLikeLower = upper.IsEmpty({ SkipNewLine: true })): void {
    const distance = upper.distanceOf(upper.Get_EndPos(false));
    // A mark that was there before the tracked changes keeps how its paragraph looked, for who rejects them.
    const isOld = this.LogicDocument?.IsTrackRevisions() && lower.GetReviewType() !== reviewtype_Add;
    if (isOld && !isLikeLower && !upper.Pr.Is_Equal(lower.Pr)) lower.takePrOf(upper);
    this.ConcatParagraphs(upper.Index, isLikeLower || isOld);
    this.CurPos.ContentPos = upper.Index;
    upper.Set_ParaContentPos(upper.placeAtDistance(distance));
    upper.Correct_Content();
    lower.RemoveSelection();
  },

  ConcatParagraphs(index: number, isUseConcatedStyle = false): boolean {
    const first = asParagraph(this.Content[index]);
    const second = asParagraph(this.Content[index + 1]);
    if (!first || !second) return false;
    first.Concat(second, isUseConcatedStyle);
    this.RemoveFromContent(index + 1, 1);
    first.CorrectContent();
    return true;
  },

  /** Takes out an element that went with a tracked change. A control in which nothing is left goes with it, without a new text. */
  dropSettled(index: number): void {
    this.RemoveFromContent(index, 1, !(this.Content.length === 1 && this.IsBlockLevelSdtContent()));
  },

  /** A paragraph whose mark a tracked change had removed goes on in the next one. */
  RemoveParagraphForReview(index: number): void {
    const paragraph = asParagraph(this.Content[index]);
    if (!paragraph) return;
    const isLast = index === this.Content.length - 1;
    if (!isLast && this.Content[index + 1]!.IsParagraph()) this.ConcatParagraphs(index, true);
    // Nothing that follows can take the text that is left.
    else if (paragraph.IsEmpty()) {
      this.dropSettled(index);
      this.joinTables(index);
    }
  },

  /** From the start of a paragraph to that of another one, as the keys select lines. */
  isOverWholeLines(): boolean {
    const selected = this.getSelectedElements();
    const first = asParagraph(selected[0]);
    const last = selected.length > 1 ? asParagraph(selected.at(-1)) : null;
    if (!first || !last || selected.indexOf(startOfLine(last)) < 1) return false;
    // Letters that are struck out count for nothing there, and a line may begin above.
    const isReached = withoutReachedEnd(selected).length < selected.length;
    const start = first.IsSelectionFromStart(true) ? first.Get_StartPos() : first.getSelectedRange()[0];
    const end = isReached ? last.Get_StartPos() : last.getSelectedRange()[1];
    return isLineStruckUpTo(first, start) && isLineStruckUpTo(last, end);
  },

  /** What is selected goes, for something else than text that takes its place. */
  makeRoom(): void {
    if (!this.Selection.Use) return;
    const isOfLines = this.isOverWholeLines();
    this.Remove(1, true, false, isOfLines);
    if (isOfLines) this.GetCurrentParagraph(true)?.leaveEmptied();
  },

  removeSelected(direction: number, isOnAddText: boolean): void {
    this.selectAnchors(isOnAddText);
    // What is typed over whole lines leaves the next paragraph as it is.
    const isLineKept = isOnAddText && this.isOverWholeLines();
    const all = this.getSelectedElements();
    const below = isLineKept ? all.indexOf(startOfLine(all.at(-1) as Paragraph)) : all.length;
    const selected = all.slice(0, below);
    const isTracked = this.LogicDocument?.IsTrackRevisions();
    if (selected.length > 1)
      removeWithFields(selected, () => {
        if (isTracked) {
          this.markSelectionRemoved(selected, direction, isOnAddText);
          return;
        }
        const pairs = filledPairs(selected);
        this.removeButTornMarks(selected, () => this.removeAcross(selected, direction, isOnAddText));
        for (const pair of pairs) dropEmptied(pair);
      });
    else if (isTracked) this.markSelectionRemoved(selected, direction, isOnAddText);
    else if (selected.length) this.removeInElement(selected[0]!, direction, isOnAddText);
  },

  /** The text stays, marked as removed, and so do the marks of the paragraphs in it, and tables that lie in it. */
  markSelectionRemoved(
    selected: readonly CDocumentContentElementBase[],
    direction: number,
    isOnAddText: boolean,
  ): void {
    const [first, last] = [selected[0], selected.at(-1)];
    const isLastMark = !isOnAddText && last?.Selection_CheckParaEnd() === true;
    const isLeftWhole = (element: CDocumentContentElementBase): boolean =>
      element.IsTable() && selected.length > 1 && (element as CTable).isAllLeftSelected();
    const whole = selected.filter((element) => isDroppedWhole(element, selected) || isLeftWhole(element));
    // Text before a table ends where it did, unless all of it goes or more text follows the table.
    const upper = asParagraph(first);
    const isFromStart = upper !== null && isLineStruckUpTo(upper, upper.getSelectedRange()[0]);
    const isMarkLeft = !last?.IsParagraph() && (isOnAddText || !isFromStart);
    const isEnding = (element: CDocumentContentElementBase): boolean =>
      element.IsParagraph() && (element as Paragraph).GetReviewType() !== reviewtype_Remove;
    const ended = isMarkLeft && upper && selected.find(isEnding);
    const own: Paragraph[] = [];
    const isAcross = selected.length > 1;
    for (const element of selected) {
      const isReplacedAlone = !whole.includes(element) && !(isAcross && element.IsTable());
      element.Remove(direction, false, true, isOnAddText && isReplacedAlone);
      const next = this.Content[element.Index + 1];
      const isBetween = element !== first && element !== last;
      const isJoined = element === last ? isLastMark : isBetween || next?.IsParagraph() || whole.includes(next!);
      if (element === ended || !element.IsParagraph() || !isJoined) continue;
      if (!this.markRemoved(element as Paragraph)) own.push(element as Paragraph);
    }
    this.RemoveSelection();
    // What is typed goes to where it will be with the changes accepted: behind the text, if its ends will be joined.
    const isAtStart = !whole.includes(first!) && !(first!.IsParagraph() && last!.IsParagraph());
    let target = direction > 0 && !isAtStart ? last : first;
    if (target?.IsTable() && whole.includes(target)) {
      target = this.Content.slice(target.Index).find((element) => !element.IsTable() || !whole.includes(element));
      target?.MoveCursorToStartPos(false);
    }
    for (const element of whole)
      if (element.IsTable() && !(element as CTable).markRowsRemoved()) this.RemoveFromContent(element.Index, 1);
    // Marks that the same person has just set are gone at once.
    for (const upper of own.reverse()) {
      const next = this.Content[upper.Index + 1];
      const lower = asParagraph(next);
      // Before a table, what is struck out in the line has nothing to go on in.
      if (next && !lower) upper.GetParaEndRun()?.SetReviewType(reviewtype_Remove, true);
      if (!lower) continue;
      if (target === lower) target = upper;
      this.joinParagraphs(upper, lower);
    }
    this.CurPos.ContentPos = Math.max(0, target?.Index ?? 0);
  },

  removeInElement(element: CDocumentContentElementBase, direction: number, isOnAddText: boolean): void {
    const paragraph = asParagraph(element);
    const isMarkSelected = !isOnAddText && element.Selection_CheckParaEnd();
    const isWhole = isMarkSelected && paragraph?.IsSelectionFromStart() === true;
    element.Remove(direction, false, true, isOnAddText);
    this.RemoveSelection();
    this.CurPos.ContentPos = element.Index;
    if (paragraph && isMarkSelected) this.removeButTornMarks([paragraph], () => this.closeGap(paragraph, isWhole));
  },

  removeButTornMarks(elements: readonly CDocumentContentElementBase[], remove: () => void): void {
    keepTornMarks(elements, remove, () => this.GetCurrentParagraph(true));
  },

  /** What lies between the ends goes as a whole; the paragraphs at the ends become one. */
  removeAcross(selected: readonly CDocumentContentElementBase[], direction: number, isOnAddText: boolean): void {
    const first = selected[0]!;
    const last = selected.at(-1)!;
    const isMarkSelected = !isOnAddText && last.Selection_CheckParaEnd();
    const isFromStart = asParagraph(first)?.IsSelectionFromStart() === true;
    const dropped = selected.filter(
      (element) => (element !== first && element !== last) || isDroppedWhole(element, selected),
    );
    const isFirstDropped = dropped.includes(first);
    // What is typed over text and cells takes the place of all of them, not only of the first cell.
    for (const element of selected)
      if (!dropped.includes(element)) element.Remove(direction, false, true, isOnAddText && !element.IsTable());
    const at = first.Index;
    this.RemoveSelection();
    const lower = asParagraph(last);
    let upper = asParagraph(first);
    // A slide's text that is all gone begins again like its first line, not on the level of the last.
    const isLastLeft = this.Content.length - dropped.length === 2;
    const isBegunAnew = this.bPresentation && isLastLeft && upper?.IsEmpty() && lower?.IsEmpty();
    // A paragraph that goes with its mark is gone: the next one doesn't take its place.
    const isGone = upper && lower && isFromStart && !isOnAddText && upper.IsEmpty() && !isBegunAnew;
    // All at once: a section of which nothing is left doesn't say how the next one begins.
    const [from, count] = isGone ? [at, dropped.length + 1] : [dropped[0]?.Index ?? at, dropped.length];
    if (count) this.RemoveFromContent(from, count);
    if (isGone) {
      lower.MoveCursorToStartPos(false);
      upper = null;
      if (isMarkSelected) this.closeGap(lower, true);
    }
    this.CurPos.ContentPos = Math.min(at, this.Content.length - 1);
    // What is typed over several paragraphs looks like the first of them.
    if (upper && lower) this.joinParagraphs(upper, lower, !isOnAddText && upper.IsEmpty() && !isBegunAnew);
    else if (isFirstDropped) this.getCurrentElement()?.MoveCursorToStartPos(false);
    if (isFirstDropped && lower && isMarkSelected) this.closeGap(lower, true);
    if (upper && lower && isMarkSelected) this.closeGap(upper, isFromStart);
    // Text with the table at its end leaves no line.
    const isTableLast = !lower && dropped.includes(last);
    if (isTableLast && isFromStart && !isOnAddText && upper?.IsEmpty()) this.closeGap(upper, true);
  },

  /** The mark behind the selection went too: what follows moves up. */
  closeGap(paragraph: Paragraph, isWhole: boolean): void {
    const next = this.Content[paragraph.Index + 1];
    const lower = asParagraph(next);
    if (!isWhole || !paragraph.IsEmpty()) {
      // What is left of a field that goes on below stays with it, and changes nothing in how that looks.
      const isUnseen = isWhole && paragraph.IsEmpty({ SkipComplexFields: true });
      if (lower) this.joinParagraphs(paragraph, lower, isUnseen || undefined);
      return;
    }
    // Two tables without a line between them would become one.
    if (!next || (!lower && this.Content[paragraph.Index - 1]?.IsTable())) return;
    this.RemoveFromContent(paragraph.Index, 1);
    next.MoveCursorToStartPos(false);
    this.CurPos.ContentPos = next.Index;
  },
});
