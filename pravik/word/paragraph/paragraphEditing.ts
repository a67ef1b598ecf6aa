import {
  para_Comment,
  para_Hyperlink,
  para_Math,
  para_RevisionMove,
  para_TextPr,
} from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { becomesEmoji, isEmoji } from '../../common/fonts/emoji.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { CParagraphContentBase, ParagraphItemParent } from './items/CParagraphContentBase.ts';
import { holdsItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import type { TextRange } from './paragraphWords.ts';

/** The part of a run that a command is for. */
export interface RunPart {
  run: ParaRun;
  from: number;
  to: number;
}

type RunPlace = { Run: ParaRun; Pos: number };

/** Who selects the last word with its space means nothing but the word. */
export function withoutLastSpaces(parts: readonly RunPart[]): readonly RunPart[] {
  const last = parts.findLastIndex(
    ({ run, from, to }) => !run.IsParaEndRun() && !run.Content.slice(from, to).every((item) => item.IsSpace()),
  );
  return last < 0 ? parts : parts.slice(0, last + 1);
}

/** What a paragraph takes: something for a run, an item of its own, or formatting for what is selected. */
export type Addable = CRunElementBase | CParagraphContentBase;

const isItem = (item: Addable): item is CParagraphContentBase => 'GetPosInParent' in item;

const isContainer = (item: object | null): item is CParagraphContentBase & { Content: readonly object[] } =>
  item !== null && 'GetPosInParent' in item && 'Content' in item;
const isLink = (item: object | null | undefined): item is ParaHyperlink =>
  (item as Partial<ParaHyperlink> | null | undefined)?.Type === para_Hyperlink;

/** Takes comments that have no text any more out of a paragraph, or of one of its items. */
function removeCommentsWithoutText(holder: ParagraphItemParent): void {
  for (let index = holder.Content.length - 1; index >= 0; index--) {
    const end = holder.Content[index]!;
    if (holdsItems(end)) removeCommentsWithoutText(end);
    if (end.Type !== para_Comment) continue;
    let start = index - 1;
    while (holder.Content[start]?.IsRun() && holder.Content[start]!.IsEmpty()) start--;
    const mark = holder.Content[start];
    if (!mark || markKey(mark) !== markKey(end)) continue;
    holder.RemoveFromContent(index, 1);
    // The comment has gone with the one mark, and may have taken the other along.
    if (holder.Content[start] === mark) holder.RemoveFromContent(start, 1);
    index = start;
  }
}

/** What typing and deleting do to the text. */
export const paragraphEditing = methodsOf<Paragraph>()({
  /** The run that the cursor is in. */
  getCurrentRun(): ParaRun | null {
    const item = this.GetClassByPos(this.Get_ParaContentPos());
    return item?.IsRun() ? item : null;
  },

  /** Places something at the cursor. Formatting goes to the selection. */
  Add(item: Addable): void {
    if (item.Type === para_TextPr) {
      const { Value } = item as ParaTextPr;
      // It is laid over that of the text, which keeps what its file says besides.
      this.Apply_TextPr(Value.kept ? Object.assign(Value.Copy(), { kept: undefined }) : Value);
      return;
    }
    if (!this.prepareForTyping()) return;
    if (isItem(item)) {
      this.addItemAtCursor(item);
      return;
    }
    if (!item.IsText()) this.leaveLink();
    const current = this.getCurrentRun();
    if (!current) return;
    const run = current.CheckRunBeforeAdd(item) ?? current;
    run.addTyped(item);
    Object.assign(this.CurPos, { Line: -1, Range: -1 });
  },

  /** The link whose text the cursor is in, however it is written. */
  getCurrentLink(): ParaHyperlink | CComplexField | null {
    const holder = this.getCurrentRun()?.Parent;
    return isLink(holder) ? holder : this.getLinkField();
  },
  /** Whether something takes the place of what was selected in the link at the cursor, or letters of it were deleted. */
  noteRenaming(isRenamed: boolean): void {
    const link = this.getCurrentLink();
    if (link) link.isRenamed = isRenamed;
  },
  /** Behind the last word of a link, the text goes on beside it, unless its whole text is typed anew. */
  leaveLink(): void {
    const link = this.getCurrentLink();
    if (!link || link.isRenamed) return;
    const end = isLink(link) ? this.endOfItem(link) : placeOfChar(link.EndChar, false)?.path;
    // Letters may follow that are only marked as removed.
    if (!end || !this.isStruckUpTo(end, this.Get_ParaContentPos())) return;
    if (isLink(link)) this.enterRunBehind(link);
    else this.Set_ParaContentPos(placeOfChar(link.EndChar, true)!.path);
  },
  /** Leads the cursor to the text behind an item, which has a look of its own. */
  enterRunBehind(item: CParagraphContentBase): ParaRun {
    const index = item.GetPosInParent() + 1;
    const parent = item.Parent as NonNullable<ParaRun['Parent']>;
    const next = parent.Content.slice(index).find((one) => one.IsRun()) ?? this.createRun();
    const run = next === parent.Content[index] ? next : runLike(next, parent, index);
    run.MoveCursorToStartPos();
    run.SetThisElementCurrentInParagraph();
    return run;
  },

  /** Types a text at the cursor. */
  AddText(text: string): void {
    if (!this.prepareForTyping()) return;
    const current = this.getCurrentRun();
    const run = current?.CheckRunBeforeAdd() ?? current;
    if (run?.IsMathRun()) run.RemoveMathPlaceholder();
    run?.AddText(text, run.State.ContentPos);
  },

  /** Content controls around the cursor make room for what is typed, or refuse it. */
  prepareForTyping(): boolean {
    // A mark takes no text: what was selected may have begun with one.
    if (!this.getCurrentRun()) this.Correct_ContentPos2();
    return this.GetClassesByPos(this.Get_ParaContentPos()).every((item) => item.prepareForTyping());
  },

  /** The items that hold the cursor, or both ends of the selection; the innermost first. */
  itemsAroundSelection(): CParagraphContentBase[] {
    if (!this.Selection.Use || this.ApplyToAll) return this.GetClassesByPos(this.Get_ParaContentPos()).reverse();
    const [start, end] = this.getSelectedRange();
    const atEnd = this.GetClassesByPos(end);
    return this.GetClassesByPos(start)
      .filter((item) => atEnd.includes(item))
      .reverse();
  },

  addItemAtCursor(item: CParagraphContentBase, isRunKept = false): void {
    const position = this.Get_ParaContentPos();
    const classes = this.GetClassesByPos(position);
    if (classes.some((one) => one.takeItem(item))) return;
    // The nearest holder that takes more items: a form or the like is left as it is.
    const level = classes.findIndex((one) => one.IsRun() || one.IsSolid());
    const holder = level > 0 ? classes[level - 1]! : null;
    const parent = holder && 'AddToContent' in holder ? (holder as unknown as ParaRun['Parent']) : null;
    const target = parent ?? this;
    const index = position.Get(Math.max(0, level));
    const split = classes[level];
    const length = isRunKept && split?.IsRun() ? split.Content.length : 0;
    const place = length ? position.Get(level + 1) : -1;
    const isWhole = split?.IsSolid() || place === 0 || place === length;
    const isBefore = place === 0 || (isRunKept && split?.IsSolid() === true && this.isEmptyUpTo(split, position));
    const right = isWhole ? null : split?.Split(position, level + 1);
    if (right) target.AddToContent(index + 1, right);
    target.AddToContent(isBefore ? index : index + 1, item);
    this.moveCursorBehind(item);
  },

  endOfItem(item: CParagraphContentBase): CParagraphContentPos | null {
    const path = this.Get_PosByElement(item);
    if (path) item.Get_EndPos(false, path, path.Depth);
    return path;
  },
  moveCursorBehind(item: CParagraphContentBase): void {
    const end = this.endOfItem(item);
    if (end) this.Set_ParaContentPos(end);
  },

  /**
   * Places items one behind the other. They follow what was placed last without a look for the cursor, where its holder
   * takes them: there may be thousands, behind a control or a link it stands within that, and behind a mark nowhere.
   */
  addItemsAtCursor(items: readonly CParagraphContentBase[]): void {
    let last: CParagraphContentBase | null = null;
    /** The last one, where the cursor stands elsewhere. */
    let added: CParagraphContentBase | null = null;
    let index = -1;
    for (const item of items) {
      const parent = item.IsRun() || last?.Parent === this ? last?.Parent : null;
      if (parent && index >= 0) {
        parent.AddToContent(++index, item);
        added = item;
      } else {
        if (added) this.moveCursorBehind(added);
        added = null;
        this.addItemAtCursor(item);
        index = item.GetPosInParent();
      }
      last = item;
    }
    if (added) this.moveCursorBehind(added);
  },

  // Formatting

  /**
   * Formats what is selected, all of the paragraph, the word around the cursor, or else what will be typed there; without
   * formatting the font size moves one step.
   */
  Apply_TextPr(textPr?: CTextPr | null, isIncrease?: boolean): void {
    if (!this.ApplyToAll && this.itemsAroundSelection().some((item) => item.takeFormatting(textPr, isIncrease))) return;
    if (!this.ApplyToAll && !this.Selection.Use) {
      const word = this.wordAroundCursor();
      if (word) this.formatWord(word, textPr, isIncrease);
      else this.formatAtCursor(textPr, isIncrease);
      return;
    }
    if (textPr) for (const item of this.coveredItems(...this.getSelectedRange())) item.formatSigns(textPr);
    const isForward = !this.Selection.Use || this.GetSelectDirection() > 0;
    const runs = this.getSelectedParts()
      .reverse()
      .map(({ run, from, to }) => {
        const part = run.IsParaEndRun() ? run : run.cutOut(from, to);
        if (controlsOf(run).some((control, depth) => control.isLookKept(depth > 0))) return part;
        part.Apply_TextPr(textPr, isIncrease);
        if (part.IsParaEndRun()) this.TextPr.Set_Value(part.Pr.Copy());
        return part;
      })
      .reverse();
    if (this.Selection.Use && runs.length) this.selectRuns(runs[0]!, runs.at(-1)!, isForward);
  },

  /** The cursor stays where it is in the word. */
  formatWord(word: TextRange, textPr?: CTextPr | null, isIncrease?: boolean): void {
    const cursor = this.distanceOf(this.Get_ParaContentPos());
    this.selectRange(word.Start, word.End);
    this.Apply_TextPr(textPr, isIncrease);
    this.RemoveSelection();
    this.Set_ParaContentPos(this.placeAtDistance(cursor));
  },

  formatAtCursor(textPr?: CTextPr | null, isIncrease?: boolean): void {
    const current = this.getCurrentRun();
    if (!current) return;
    const isEmptyParagraph = this.IsEmpty();
    const run = current.Content.length === 0 ? current : current.private_SplitRunInCurPos();
    run?.Apply_TextPr(textPr, isIncrease);
    run?.SetThisElementCurrentInParagraph();
    if (!isEmptyParagraph) return;
    const end = this.GetParaEndRun();
    end?.Apply_TextPr(textPr, isIncrease);
    if (end) this.TextPr.Set_Value(end.Pr.Copy());
  },

  /** What is written next stands on the line, above it or below it. */
  writeAtHeight(height: number | undefined): void {
    const current = this.getCurrentRun();
    if (!current || current.Pr.VertAlign === height) return;
    const run = current.Content.length === 0 ? current : current.private_SplitRunInCurPos();
    run?.Set_VertAlign(height);
    run?.SetThisElementCurrentInParagraph();
  },

  /** Selects the same text anew, once it stands in runs of its own. */
  selectRuns(first: ParaRun, last: ParaRun, isForward: boolean): void {
    const { EndOfWords } = this.Selection;
    const start = this.Get_PosByElement(first);
    const end = this.Get_PosByElement(last);
    if (!start || !end) return;
    start.Add(0);
    end.Add(last.Content.length);
    if (isForward) this.selectRange(start, end);
    else this.selectRange(end, start);
    this.Selection.EndOfWords = EndOfWords;
  },

  Clear_TextFormatting(): void {
    const hyperlink = this.Get_Styles()?.GetDefaultHyperlink();
    this.CheckRunContent((run) => {
      run.Clear_TextFormatting(hyperlink);
      return false;
    });
    this.TextPr.Clear_Style();
  },

  /** The selected parts of runs in their order. */
  getSelectedParts(): RunPart[] {
    const parts: RunPart[] = [];
    const [start, end] = this.getSelectedRange();
    this.CheckRunContent(
      (run, from, to) => {
        if (to > from) parts.push({ run, from, to });
        return false;
      },
      start,
      end,
    );
    return parts;
  },

  // Removal

  /**
   * Removes what is selected, else the next letter or word in a direction. False when there is none: then the paragraph
   * itself meets its neighbour. The paragraph mark stays.
   */
  Remove(
    direction = 1,
    _isRemoveWholeElement = false,
    isOnlySelection = false,
    isOnAddText = false,
    isWord = false,
  ): boolean {
    const hadTextFromRight = this.hasTextFromRight();
    const isDone = this.removeAtCursor(direction, isOnlySelection, isOnAddText, isWord);
    if (hadTextFromRight && !this.firstLetters(1).length) this.hasLostTextFromRight = true;
    return isDone;
  },

  removeAtCursor(direction: number, isOnlySelection: boolean, isOnAddText: boolean, isWord: boolean): boolean {
    this.leaveHiddenValue();
    // Only what people have selected themselves: a word that is replaced everywhere can be all that a reference shows.
    if (isOnlySelection) this.selectWholeFields();
    const step = this.Selection.Use || isOnlySelection ? 0 : direction;
    if (this.itemsAroundSelection().some((item) => item.handleRemoval(isOnAddText, step))) return true;
    if (this.Selection.Use) {
      this.removeSelected(direction, isOnAddText, isOnAddText ? this.leftWhenWrittenOver(isOnlySelection) : []);
      this.noteRenaming(isOnAddText);
      if (!isOnAddText) this.dropEmptiedField();
      return true;
    }
    if (isOnlySelection) return true;
    const from = this.Get_ParaContentPos();
    const next = this.findNextPlace(from, direction, isWord, false, true);
    if (!next) return false;
    if (this.controlsEntered(from, next).some((control) => control.handleRemoval(isOnAddText, step))) return true;
    if ((isWord && !this.isSamePlace(from, next)) || this.isFieldBetween(from, next)) {
      this.selectRange(from, next);
      const parts = this.getSelectedParts();
      this.removeSelected(direction, false, [...unseenIn(parts), ...floatsIn(parts)]);
    } else this.removeStep(from, next, direction, isOnAddText);
    if (isOnAddText) return true;
    this.noteRenaming(false);
    this.dropEmptiedField();
    return true;
  },

  /**
   * Whoever writes over a sentence sees nothing of what is hidden in it. Words that are found and replaced may be hidden
   * themselves.
   */
  leftWhenWrittenOver(isByHand: boolean): CRunElementBase[] {
    const parts = this.getSelectedParts();
    if (!isByHand) return entriesIn(parts);
    const selected = (this.Parent as Partial<CDocumentContentBase> | null)?.getSelectedElements?.() ?? [];
    return selected.length === 1 ? unseenIn(parts) : [];
  },

  /** The controls whose text begins or ends on the way to a place: they are asked as those around the cursor are. */
  controlsEntered(from: CParagraphContentPos, to: CParagraphContentPos): CParagraphContentBase[] {
    const around = this.GetClassesByPos(from);
    const [start, end] = from.Compare(to) < 0 ? [from, to] : [to, from];
    const entered = this.partsBetween(start, end).flatMap(({ run }) => {
      const path = this.Get_PosByElement(run);
      return path ? this.GetClassesByPos(path).reverse() : [];
    });
    return [...new Set(entered)].filter((item) => 'GetContentControlPr' in item && !around.includes(item));
  },

  /**
   * Removes the letter between two neighbouring places. Backwards a mark over a letter goes before the letter does, but
   * an emoji goes as a whole. Keyboards tell each character that others take the place of.
   */
  removeStep(from: CParagraphContentPos, to: CParagraphContentPos, direction: number, isReplaced = false): void {
    if (this.isSamePlace(from, to)) {
      this.placeCursor(to);
      return;
    }
    const isWhole = direction > 0 || (!isReplaced && this.isEmojiAt(to));
    const mark = isWhole ? null : this.GetPrevRunElement(from);
    const place =
      mark && (isReplaced || mark.IsCombiningMark())
        ? this.previousPlace(from)
        : direction < 0
          ? to
          : this.clusterStart(to);
    const level = place.GetDepth();
    const item = this.GetClassByPos(place);
    const at = place.Get(level);
    const run = item?.IsRun() ? item : null;
    const element = run?.Content[at];
    if (!run || !element || element.IsParaEnd() || element.IsFieldChar()) {
      this.placeCursor(to);
      return;
    }
    const behind = isWhole && element.IsText() ? run.RemoveTextCluster(at) : run.removeElements(at, 1);
    const isKept = behind.Run !== run || behind.Pos !== at;
    const cursor = isKept && (direction > 0 || run.GetPosInParent() < 0) ? behind : { Run: run, Pos: at };
    // What takes the place of all letters of a run that are only marked as removed looks like them.
    const isLike = isReplaced && isKept && cursor.Run === run && at === 0;
    const left = isLike ? runLike(run, run.Parent!, run.GetPosInParent()) : cursor.Run;
    // The only letter of a link that phones replace by a word leaves the cursor there.
    this.finishRemoval(left, cursor.Pos, isReplaced && isLink(left.Parent));
  },

  isEmojiAt(place: CParagraphContentPos): boolean {
    const item = this.GetClassByPos(place);
    const at = place.Get(place.GetDepth());
    const codePoints = item?.IsRun() ? item.Content.slice(at, at + 2).map((one) => one.GetCodePoint()) : [];
    return codePoints.length > 0 && (isEmoji(codePoints[0]!) || becomesEmoji(codePoints, 0));
  },

  previousPlace(from: CParagraphContentPos): CParagraphContentPos {
    const parts = this.partsBetween(this.Get_StartPos(), from);
    const { run, to } = parts.at(-1)!;
    const path = this.Get_PosByElement(run)!;
    path.Add(to - 1);
    return path;
  },

  /** The start of the letter that ends at a place. */
  clusterStart(end: CParagraphContentPos): CParagraphContentPos {
    const start = end.Copy();
    const level = end.GetDepth();
    const item = this.GetClassByPos(end);
    let at = end.Get(level) - 1;
    while (at > 0 && item?.IsRun() && item.Content[at]!.IsCombiningMark()) at--;
    start.Update2(Math.max(0, at), level);
    return start;
  },

  partsBetween(start: CParagraphContentPos, end: CParagraphContentPos): RunPart[] {
    const parts: RunPart[] = [];
    this.CheckRunContent(
      (run, from, to) => {
        if (to > from) parts.push({ run, from, to });
        return false;
      },
      start,
      end,
    );
    return parts;
  },

  /** @param left what stays though it is selected */
  removeSelected(direction: number, isOnAddText: boolean, left: readonly CRunElementBase[] = []): void {
    this.leaveOwnNumber();
    const [start, end] = this.getSelectedRange();
    const selected = this.getSelectedParts();
    // A control whose text nobody writes goes as a whole, or not at all.
    const all = this.coveredItems(start, end);
    const locked = all.filter((item) => isControl(item) && !item.CanBeDeleted());
    const covered = all.filter((item) => !locked.includes(item));
    const parts = selected.filter(({ run }) =>
      controlsOf(run).every((control) => covered.includes(control) || (control.isOpen() && !locked.includes(control))),
    );
    const kept = fieldPartsToKeep(parts);
    for (const element of left) kept.add(element);
    for (const { run } of parts) for (const control of run.GetParentContentControls()) control.followWrittenDay();
    this.RemoveSelection();
    this.Set_ParaContentPos(start, false, -1, -1, false);
    const [firstPart] = parts;
    const words = withoutLastSpaces(parts);
    // What is typed in its place looks like its first letter, not like what stands before it.
    const isFromPart = isOnAddText || firstPart !== selected[0];
    const first = (isFromPart && firstPart?.run) || this.getCurrentRun() || firstPart?.run || null;
    const isBehind = direction > 0 || isOnAddText;
    const firstPos = firstPart && first === firstPart.run ? firstPart.from : (first?.State.ContentPos ?? 0);
    let cursor: RunPlace | null = first && { Run: first, Pos: firstPos };
    for (const { run, from, to } of parts.reverse()) {
      let stop = to;
      while (stop > from) {
        let begin = stop;
        while (begin > from && isRemovable(run.Content[begin - 1]!, kept)) begin--;
        if (begin < stop) {
          const behind = run.removeElements(begin, stop - begin);
          // Text that is only marked as removed stays before what is typed in its place.
          const isKept = behind.Run !== run || behind.Pos !== begin;
          const isNext = !isOnAddText || run.Parent === first?.Parent;
          if (isKept && isBehind && isNext && cursor?.Run === first && cursor?.Pos === firstPos) cursor = behind;
          if (cursor?.Run === run && run.GetPosInParent() < 0) cursor = behind;
        }
        stop = begin - 1;
      }
    }
    if (isOnAddText && first && cursor) cursor = placeLike(first, this.placeOutsideClosed(covered, cursor));
    cursor = this.removeEmptied(covered, parts, cursor, isOnAddText ? words : null);
    if (cursor) this.finishRemoval(cursor.Run, cursor.Pos, isOnAddText);
    if (!isOnAddText) this.removeEmptyComments();
  },

  /** A check box or the like that was only marked as removed takes no text: what is typed in its place stands behind it. */
  placeOutsideClosed(covered: readonly CParagraphContentBase[], place: RunPlace): RunPlace {
    const holders = holdersOf(place.Run);
    const closed = covered.find((item) => 'GetContentControlPr' in item && item.IsSolid() && holders.includes(item));
    if (!closed || closed.IsEmpty()) return place;
    const run = this.createRun();
    closed.GetParent()!.AddToContent(closed.GetPosInParent() + 1, run, true);
    return { Run: run, Pos: 0 };
  },

  /** The containers and marks that lie within a stretch as a whole. */
  coveredItems(start: CParagraphContentPos, end: CParagraphContentPos): CParagraphContentBase[] {
    const covered: CParagraphContentBase[] = [];
    // A stretch that leaves a control may begin or end at its edge, inside: that is all of it, too. Others go when they
    // are empty.
    const isCovered = (item: CParagraphContentBase, path: CParagraphContentPos): boolean => {
      const [hasStart, hasEnd] = [path.IsPartOf(start), path.IsPartOf(end)];
      if ((hasStart && hasEnd) || ((hasStart || hasEnd) && (!isContainer(item) || item.isDroppedWhenEmpty())))
        return false;
      const edge = path.Copy();
      if (hasStart) item.Get_StartPos(edge, edge.Depth);
      else if (hasEnd) item.Get_EndPos(false, edge, edge.Depth);
      return hasStart
        ? edge.Compare(start) >= 0
        : path.Compare(start) > 0 && (hasEnd ? edge.Compare(end) <= 0 : path.Compare(end) < 0);
    };
    const visit = (items: readonly CParagraphContentBase[]): void => {
      for (const item of items) {
        const path = item.IsRun() ? null : this.Get_PosByElement(item);
        if (!path) continue;
        const isWhole = isCovered(item, path);
        if (isWhole) covered.push(item);
        // A link is empty once all has gone that stands in it.
        const isLeftOpen = !isWhole || (item.Type !== para_Math && item.isDroppedWhenEmpty());
        if (isContainer(item) && isLeftOpen) visit(item.Content as readonly CParagraphContentBase[]);
      }
    };
    visit(this.Content.slice(start.Get(0), end.Get(0) + 1));
    return covered;
  },

  /**
   * Takes out what the removal has left empty. A mark stays while its other end does, and a link or field whose own text
   * alone gets another one keeps that. Gives the cursor's place, which may have gone with its run.
   * @param replaced where a text is to take the place of others
   */
  removeEmptied(
    covered: readonly CParagraphContentBase[],
    parts: readonly RunPart[],
    cursor: RunPlace | null,
    replaced: readonly RunPart[] | null,
  ): RunPlace | null {
    const isOnAddText = replaced !== null;
    const isPaired = (item: CParagraphContentBase): boolean =>
      covered.some((other) => other !== item && markKey(other) !== null && markKey(other) === markKey(item));
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    // Who may write in a few places alone goes on doing so, whatever was deleted there.
    const isRangeKept = isOnAddText || this.LogicDocument?.CanEdit?.() === false;
    const isGone = (item: CParagraphContentBase): boolean => {
      if (!isContainer(item)) return !isTracked && isPaired(item) && !('rangeId' in item && isRangeKept);
      return item.IsEmpty() || (item.isRemovedWhole() && !(isTracked && item.markRemoved()));
    };
    const all = parts.filter(({ run }) => !run.IsParaEndRun());
    const holdsAll = (item: CParagraphContentBase): boolean => {
      const texts = replaced && isLink(item) ? replaced : all;
      return texts.length > 0 && texts.every(({ run }) => holdersOf(run).includes(item));
    };
    // An equation that gets other text stays, but none of its elements does.
    const leaving = covered.flatMap((item) =>
      isOnAddText && item.Type === para_Math && isContainer(item) && holdsAll(item)
        ? (item.Content as readonly CParagraphContentBase[]).filter((inner) => !inner.IsRun())
        : item,
    );
    const emptied = new Set(leaving.filter(isGone));
    for (const { run } of parts)
      for (let holder = run.Parent; isContainer(holder) && holder.isDroppedWhenEmpty(); holder = holder.Parent)
        if (holder.IsEmpty()) emptied.add(holder);
    let place = cursor;
    const takeOut = (item: CParagraphContentBase): void => {
      const isIn = ({ run }: { run: ParaRun }): boolean => holdersOf(run).includes(item);
      const isClosed = isControl(item) && !item.isOpen();
      if (isOnAddText && !item.isRemovedWhole() && !isClosed && holdsAll(item)) return;
      const index = item.GetPosInParent();
      if (index < 0) return;
      const { Parent } = item;
      if (place && isIn({ run: place.Run })) {
        const [before, behind] = [Parent!.Content[index - 1], Parent!.Content[index + 1]];
        if (before?.IsRun()) place = { Run: before, Pos: before.Content.length };
        else if (behind?.IsRun()) place = { Run: behind, Pos: 0 };
        else {
          place = { Run: this.createRun(), Pos: 0 };
          Parent!.AddToContent(index + 1, place.Run);
        }
      }
      Parent!.RemoveFromContent(index, 1, true);
      // A link may have held nothing else.
      if (isContainer(Parent) && Parent.isDroppedWhenEmpty() && Parent.IsEmpty()) takeOut(Parent);
    };
    const equations = new Set(parts.flatMap(({ run }) => run.ParaMath ?? []).filter((equation) => !holdsAll(equation)));
    for (const item of emptied) takeOut(item);
    // An equation goes with the text beside it once its elements have gone.
    for (const equation of equations) if (equation.Root.IsEmpty()) takeOut(equation);
    return place;
  },

  /** What takes the place of a text goes into its link; what is no text leaves none that is empty. */
  leaveEmptied(): void {
    const run = this.getCurrentRun();
    if (!run) return;
    const place = this.removeEmptied([], [{ run, from: 0, to: 0 }], { Run: run, Pos: run.State.ContentPos }, null)!;
    if (place.Run !== run) this.finishRemoval(place.Run, place.Pos, true);
  },

  /** A comment whose text is gone goes too. */
  removeEmptyComments(): void {
    if (!this.LogicDocument?.IsTrackRevisions()) removeCommentsWithoutText(this);
  },

  /** The cursor goes where the text was; empty runs go, but the one that it is in. */
  finishRemoval(run: ParaRun, position: number, isOnAddText = false): void {
    const isHere = this.Get_PosByElement(run) !== null;
    if (isHere) {
      run.State.ContentPos = Math.min(position, run.Content.length);
      run.SetThisElementCurrentInParagraph();
    }
    Object.assign(this.CurPos, { Line: -1, Range: -1 });
    if (isHere && !isOnAddText) for (const item of this.itemsAroundSelection()) item.onTextRemoved();
    this.Correct_Content();
    if (!isHere || (run.Content.length > 0 && !isOnAddText)) this.Correct_ContentPos(false);
    // What takes the place of the start or end of a link belongs to it as well, also when it is typed later.
    const { Parent } = run;
    const isInLink = isLink(Parent) && !Parent.IsEmpty();
    if (isHere && (isInLink || (isOnAddText && isContainer(Parent)))) this.private_CorrectCurPosRangeLine();
    else this.Correct_ContentPos2();
  },

  Correct_Content(): void {
    if (this.isCorrectContentOff) return;
    this.CorrectContent();
  },

  /** Between these two, edits leave empty runs where they are. */
  TurnOffCorrectContent(): void {
    this.isCorrectContentOff = true;
  },
  TurnOnCorrectContent(): void {
    this.isCorrectContentOff = false;
  },
});

/** A place behind another run for text that is to look like the first one. */
function placeLike(first: ParaRun, place: RunPlace): RunPlace {
  const { Run, Pos } = place;
  const index = Run.GetPosInParent();
  if (index < 0 || Pos < Run.Content.length || Run.Pr.Is_Equal(first.Pr)) return place;
  return { Run: runLike(first, Run.Parent!, index + 1), Pos: 0 };
}

/** A new run for text that is to look like that of another one. */
function runLike(other: ParaRun, parent: NonNullable<ParaRun['Parent']>, index: number): ParaRun {
  const added = other.createLike();
  added.SetPr(other.Pr.Copy());
  parent.AddToContent(index, added, true);
  return added;
}

/** What a run stands in, the innermost first. */
function holdersOf(run: ParaRun): object[] {
  const holders: object[] = [];
  for (let holder = run.Parent; isContainer(holder); holder = holder.Parent) holders.push(holder);
  return holders;
}

const isControl = (item: object): item is CInlineLevelSdt => 'GetContentControlPr' in item;

/** The controls of the paragraph that a run stands in, the innermost first. */
const controlsOf = (run: ParaRun): CInlineLevelSdt[] => holdersOf(run).filter(isControl);

/** What ties the two ends of a comment or a bookmark together. */
export function markKey(item: CParagraphContentBase): string | null {
  if ('CommentId' in item) return `comment ${item.CommentId}`;
  if ('rangeId' in item) return `permission ${item.rangeId}`;
  return 'BookmarkId' in item ? `bookmark ${item.BookmarkId}` : null;
}

/** A field that is selected in part keeps its characters and its code: without them it would fall apart. */
function fieldPartsToKeep(parts: readonly RunPart[]): Set<CRunElementBase> {
  const elements = parts.flatMap(({ run, from, to }) => run.Content.slice(from, to));
  const inside = new Set(elements);
  const isWhole = (field: CComplexField | null): boolean => {
    const [begin, end] = [field?.GetBeginChar(), field?.GetEndChar()];
    return !begin || !end || field!.isLeaving || (inside.has(begin) && inside.has(end));
  };
  const kept = new Set<CRunElementBase>();
  /** The field whose code goes on here; it may hold fields of its own. */
  let coded: CComplexField | null = null;
  for (const element of elements) {
    const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
    const field = char?.GetComplexField() ?? null;
    if (coded || (char && !isWhole(field))) kept.add(element);
    if (coded ? field === coded : char?.IsBegin() && !isWhole(field)) coded = char!.IsBegin() ? field : null;
  }
  return kept;
}

/** What an index, a table of contents or one of authorities has of a place. */
const entryCode = /^\s*(?:XE|TC|TA)\b/i;

/** Nobody sees that a floating drawing hangs between the letters of a word: it can stay when those go. */
const floatsIn = (parts: readonly RunPart[]): CRunElementBase[] =>
  parts.flatMap(({ run, from, to }) =>
    run
      .elementsBesideText()
      .slice(from, to)
      .filter((element) => element.IsDrawing() && !element.IsInline()),
  );

/** The entries of the index and the like, with their codes. */
function entriesIn(parts: readonly RunPart[]): CRunElementBase[] {
  let isEntry = false;
  return parts.flatMap(({ run, from, to }) =>
    run.Content.slice(from, to).filter((element) => {
      const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
      const field = char?.GetComplexField();
      const isEdge = field?.IsShowFieldCode() === false && entryCode.test(field.InstructionLine);
      if (isEdge) isEntry = char!.IsBegin();
      return isEntry || isEdge;
    }),
  );
}

/** Hidden text. A field that is hidden in part goes as a whole: what is left of it would be torn. */
function hiddenIn(parts: readonly RunPart[]): CRunElementBase[] {
  const hidden = new Set(parts.flatMap(({ run, from, to }) => (run.isHidden() ? run.Content.slice(from, to) : [])));
  if (!hidden.size) return [];
  const pieces: CRunElementBase[][] = [];
  let depth = 0;
  for (const element of parts.flatMap(({ run, from, to }) => run.Content.slice(from, to))) {
    if (depth === 0) pieces.push([]);
    pieces.at(-1)!.push(element);
    const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
    if (char?.IsBegin()) depth++;
    else if (char?.IsEnd() && depth > 0) depth--;
  }
  return pieces.filter((piece) => piece.every((element) => hidden.has(element))).flat();
}

/** Hidden text and entries of the index, which nobody sees beside the letters that go. */
const unseenIn = (parts: readonly RunPart[]): CRunElementBase[] => [...entriesIn(parts), ...hiddenIn(parts)];

/** The mark of the paragraph goes when it joins the next one, and with it the mark of a move behind it. */
const isRemovable = (element: CRunElementBase, kept: ReadonlySet<CRunElementBase>): boolean =>
  !element.IsParaEnd() && element.Type !== para_RevisionMove && !kept.has(element);
