/*
 * Gives a run the methods that add, remove, replace, copy and split its elements. An edit is
 * recorded in History if that takes changes, Content is altered, and caret, lines, held positions
 * and marks follow as far as the edit moves them. OnContentChange then reports it and forgets
 * plainLength, the cached finding that the run holds just letters and blanks; methods that know
 * the finding still holds set it again afterwards. While a document is read, text can stay a
 * string in unread, without elements. A split stands between a start and an end change, so
 * positions cross over instead of collapsing at the cut.
 */
import {
  break_Line,
  para_End,
  para_FieldChar,
  para_InstrText,
  para_Space,
  para_Text,
} from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { History, IsCheckSymbols } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { ParaInstrText } from '../fields/ParaFieldChar.ts';
import { createMathElement } from '../math/characters/CMathText.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { EmptyOptions } from '../paragraph/items/CParagraphContentBase.ts';
import { type CopyOptions, leavesRemoved } from './copyOptions.ts';
import { CRunBreak } from './elements/CRunBreak.ts';
import { CRunSpace } from './elements/CRunSpace.ts';
import { CRunTab } from './elements/CRunTab.ts';
import { CRunText, isNoBreakSpace } from './elements/CRunText.ts';
import type { ParaRun } from './ParaRun.ts';
import {
  CChangesRunAddItem,
  CChangesRunOnEndSplit,
  CChangesRunOnStartSplit,
  CChangesRunRemoveItem,
} from './runChanges.ts';
import type { SearchMark } from './runRecords.ts';

/**
 * The class \s also takes wider spaces such as U+3000, and the anchors hold the match to a single
 * character.
 */
const spaces = /^\s$/u;

/** Letters and usual spaces without surrogates: each unit of such a text becomes one element. */
const plainText =
  /^[ -~\xa0-\u167f\u1681-\u1fff\u200b-\u2027\u202a-\u202e\u2030-\u205e\u2060-\u2fff\u3001-\ud7ff\ue000-\ufefe]+$/;

/** The element that stands for a character of typed or pasted text; none for what text does not hold. */
export function createTextElement(codePoint: number): CRunElementBase | null {
  if (codePoint === 0x09) return new CRunTab();
  // Office programs part the lines of a paragraph by a sign of their own.
  if (codePoint >= 0x0a && codePoint <= 0x0c) return new CRunBreak(break_Line);
  // Other control characters have no element. Of a carriage return and a line feed the first gives
  // null and the second a break, so the pair makes one break and not two.
  if (codePoint < 0x20) return null;
  // Nearly every character is told by its number.
  const isSpace = codePoint === 0x20 || (codePoint > 0xa0 && spaces.test(String.fromCodePoint(codePoint)));
  // A space that must not break is kept as text, like a letter. U+00A0 does not even pass the test
  // above, which begins behind it.
  return isSpace && !isNoBreakSpace(codePoint) ? new CRunSpace(codePoint) : new CRunText(codePoint);
}

/**
 * Shared by all runs, so whoever receives it must not write into it.
 */
const none: readonly CRunElementBase[] = [];
const isPlain = ({ Type }: CRunElementBase): boolean => Type === para_Text || Type === para_Space;

export const runContent = methodsOf<ParaRun>()({
  // Text in unread was let in by plainText, where each unit becomes one element. Its length is
  // therefore the count, and no elements need to be made for it.
  GetElementsCount(): number {
    return this.unread.length || this.Content.length;
  },

  /** Whoever looks for pictures, fields or marks has to look through these: none where all are letters and blanks. */
  elementsBesideText(): readonly CRunElementBase[] {
    // Unread text has passed plainText, so nothing but letters and blanks can be in it.
    if (this.unread) return none;
    const { Content } = this;
    // The elements are looked through once, and the finding holds while plainLength equals the
    // length. Otherwise the whole Content is given, letters included, and the caller has to pick.
    if (this.plainLength !== Content.length && Content.every(isPlain)) this.plainLength = Content.length;
    return this.plainLength === Content.length ? none : Content;
  },

  GetElement(index: number): CRunElementBase | null {
    return this.Content[index] ?? null;
  },

  // Adding and removing elements

  contentChange(isAdd: boolean): typeof CChangesRunAddItem | typeof CChangesRunRemoveItem {
    return isAdd ? CChangesRunAddItem : CChangesRunRemoveItem;
  },

  /** Inserts one element, or appends it when the position is -1. */
  Add_ToContent(position: number, element: CRunElementBase, isUpdatePositions = false): void {
    const { Content } = this;
    // A place beyond the end counts as the end: with four elements, both -1 and 9 give 4.
    const at = position < 0 || position > Content.length ? Content.length : position;
    // Has to be asked before the splice, which alters the length, and before OnContentChange,
    // which resets plainLength.
    const staysPlain = this.plainLength === Content.length && isPlain(element);
    element.SetParent?.(this);
    if (History.CanAddChanges()) History.Add(new CChangesRunAddItem(this, at, [element], true));
    Content.splice(at, 0, element);
    // Caret, selection and line ranges follow if the caller asks for it. The held positions and
    // the marks below follow in either case.
    if (isUpdatePositions) this.private_UpdatePositionsOnAdd(at);
    for (const { NearPos, Depth } of this.NearPosArray) {
      const { ContentPos } = NearPos;
      // A position right at the insertion moves too, so it stays before the same element: with an
      // insertion at 2, a 2 becomes 3 and a 1 stays.
      if (ContentPos.Data[Depth]! >= at) ContentPos.Data[Depth]!++;
    }
    this.private_UpdateMarksOnAdd(at, 1);
    this.private_UpdateDocumentOutline();
    this.private_UpdateTrackRevisionOnChangeContent(true);
    this.CollaborativeMarks.Update_OnAdd(at);
    this.RecalcInfo.OnAdd(at);
    this.OnContentChange();
    if (staysPlain) this.plainLength = Content.length;
  },

  AddToContent(position: number, element: CRunElementBase, isUpdatePositions = false): void {
    this.Add_ToContent(position, element, isUpdatePositions);
  },

  Remove_FromContent(position: number, count: number, isUpdatePositions = false): void {
    if (count <= 0) return;
    // Taking elements out of a plain run leaves it plain, so the finding is put back at the end
    // without another look.
    const staysPlain = this.plainLength === this.Content.length;
    const removed = this.Content.slice(position, position + count);
    // Elements on their way into another run live on, so they must not be told that they are being
    // deleted.
    for (const element of removed) if (!this.isMovingElements()) element.PreDelete();
    // The change gets the elements themselves, cut out before the splice, as undo has to bring
    // them back.
    if (History.CanAddChanges()) History.Add(new CChangesRunRemoveItem(this, position, removed));
    this.Content.splice(position, count);
    if (isUpdatePositions) this.private_UpdatePositionsOnRemove(position, count);
    for (const { NearPos, Depth } of this.NearPosArray) {
      const data = NearPos.ContentPos.Data;
      data[Depth] = movedByRemoval(data[Depth]!, position, count);
    }
    this.private_UpdateMarksOnRemove(position, count);
    this.private_UpdateDocumentOutline();
    this.private_UpdateTrackRevisionOnChangeContent(true);
    this.CollaborativeMarks.Update_OnRemove(position, count);
    this.RecalcInfo.OnRemove(position, count);
    this.OnContentChange();
    if (staysPlain) this.plainLength = this.Content.length;
  },

  RemoveFromContent(position: number, count: number, isUpdatePositions = false): void {
    this.Remove_FromContent(position, count, isUpdatePositions);
  },

  /** Puts elements in the place of as many others: whatever points into the run still points there. */
  replaceElements(position: number, elements: readonly CRunElementBase[]): void {
    // Expects that many elements from the position on. As the length stays the same, no position,
    // line range or mark has to be moved.
    const removed = this.Content.slice(position, position + elements.length);
    for (const element of elements) element.SetParent?.(this);
    if (History.CanAddChanges()) {
      // Who stands between the letters stays there.
      History.Positions?.OnStart_SplitRun(this, 0, true);
      History.Add(new CChangesRunRemoveItem(this, position, removed));
      History.Add(new CChangesRunAddItem(this, position, [...elements], true));
      History.Positions?.OnEnd_SplitRun(this);
    }
    // Written over in place, so that the array is at no time shorter for those who hold positions
    // in it.
    for (const [index, element] of elements.entries()) this.Content[position + index] = element;
    this.private_UpdateDocumentOutline();
    this.private_UpdateTrackRevisionOnChangeContent(true);
    this.RecalcInfo.Measure = true;
    this.OnContentChange();
  },

  /** Appends many elements in one step. */
  ConcatToContent(elements: readonly CRunElementBase[]): void {
    for (const element of elements) element.SetParent?.(this);
    const at = this.Content.length;
    // Pushed one at a time, since spreading a very long list into a single call can exceed the
    // limit on arguments.
    for (const element of elements) this.Content.push(element);
    // One record covers the whole list, and it gets a copy, so the caller may go on using the
    // array. Caret and marks are not moved: whatever stood at the old end now stands before the
    // new elements.
    if (History.CanAddChanges()) History.Add(new CChangesRunAddItem(this, at, [...elements], false));
    this.onAppended();
  },

  onAppended(): void {
    this.private_UpdateTrackRevisionOnChangeContent(true);
    this.RecalcInfo.Measure = true;
    this.OnContentChange();
  },

  ClearContent(): void {
    this.Remove_FromContent(0, this.Content.length, true);
  },

  /** Inserts a text at a position, or at the end; gives the position behind it. */
  AddText(text: string, position = -1): number {
    // Reading means an untouched run and a History that takes no changes. There is then nothing to
    // undo and no position to move, which permits the two short ways below.
    const isRead = this.isNew() && !History.CanAddChanges();
    if (isRead && !this.IsMathRun() && plainText.test(text)) {
      // Stores the string and makes no elements. The characters are noted for the choice of fonts
      // here, from the text as a whole. The length is the right place to return, as the run was
      // empty.
      this.unread = text;
      if (IsCheckSymbols) FontPickerByCharacter.noteText(text);
      this.State.ContentPos += text.length;
      this.onAppended();
      return text.length;
    }
    let at = position < 0 ? this.Content.length : position;
    const create = this.IsMathRun() ? createMathElement : createTextElement;
    const elements: CRunElementBase[] = [];
    // Goes by code points, so a surrogate pair becomes one element. Letters without an element are
    // dropped, and the position returned counts elements: "a", a carriage return and "b" move it
    // by 2.
    for (const letter of text) {
      const element = create(letter.codePointAt(0)!);
      if (element) elements.push(element);
    }
    if (isRead) {
      this.ConcatToContent(elements);
      this.State.ContentPos += elements.length;
      return elements.length;
    }
    // In an edited run the elements go in singly, each with its own record, and the caret moves
    // along with them.
    for (const element of elements) this.Add_ToContent(at++, element, true);
    return at;
  },

  /** Nothing has been in the run, and nothing points into it: so it is while a document is read. */
  isNew(): boolean {
    // Asks for the count and not for Content, so that text still kept as a string is taken into
    // account.
    return !this.GetElementsCount() && !this.Lines[0] && !this.Selection.Use && !this.NearPosArray.length;
  },

  /** Inserts a field instruction, a character at a time; gives its elements. */
  AddInstrText(text: string, position = -1): ParaInstrText[] {
    // Unlike AddText this leaves caret and selection where they are, as Add_ToContent is not asked
    // to move them.
    let at = position < 0 ? this.Content.length : position;
    return Array.from(text, (letter) => {
      const element = new ParaInstrText(letter.codePointAt(0)!);
      this.Add_ToContent(at++, element);
      return element;
    });
  },

  // What follows the elements

  private_UpdatePositionsOnAdd(position: number): void {
    // Runs after the element is in Content. The first slot of Lines tells how many slots to pass
    // over before the positions begin. A line position behind the insertion moves and an equal one
    // stays: for an insertion at 2, a 5 becomes 6 and a 2 stays. If a sixth element is appended at
    // 5, the last end, also 5, is raised to 6, or the element would lie in no range.
    const { State, Selection, Lines } = this;
    if (State.ContentPos >= position) State.ContentPos++;
    if (Selection.Use) {
      if (Selection.StartPos >= position) Selection.StartPos++;
      if (Selection.EndPos >= position) Selection.EndPos++;
    }
    // What went without a word of the lines, and comes back with an undo, is still in them.
    for (let slot = 1 + Lines[0]!; slot < Lines.length; slot++)
      if (Lines[slot]! > position) Lines[slot] = Math.min(Lines[slot]! + 1, this.Content.length);
    // What is appended belongs to the last range.
    if (position === this.Content.length - 1 && Lines[0]! > 0 && Lines.at(-1) === position) Lines[Lines.length - 1]!++;
  },

  // Positions within the removed stretch fall back to its start, for the caret as for selection
  // and lines, so a range that loses all its elements becomes empty.
  private_UpdatePositionsOnRemove(position: number, count: number): void {
    const { State, Selection, Lines } = this;
    State.ContentPos = movedByRemoval(State.ContentPos, position, count);
    if (Selection.Use) {
      Selection.StartPos = movedByRemoval(Selection.StartPos, position, count);
      Selection.EndPos = movedByRemoval(Selection.EndPos, position, count);
    }
    for (let slot = 1 + Lines[0]!; slot < Lines.length; slot++)
      Lines[slot] = movedByRemoval(Lines[slot]!, position, count);
  },

  private_UpdateMarksOnAdd(position: number, count: number): void {
    // The start of a match moves when something is put right at it, the end does not, so text
    // typed at either edge stays outside. A match from 2 to 5 becomes 3 to 6 for an insertion at 2
    // and stays as it is for one at 5.
    for (const { SearchResult, Start, Depth } of this.SearchMarks) {
      const { Data } = Start ? SearchResult.StartPos : SearchResult.EndPos;
      if (Data[Depth]! > position || (Start && Data[Depth] === position)) Data[Depth]! += count;
    }
    for (const mark of this.SpellingMarks) mark.onAdd(position, count);
    this.private_UpdateCustomMarksOnAdd(position, count);
  },

  private_UpdateMarksOnRemove(position: number, count: number): void {
    for (const { SearchResult, Start, Depth } of this.SearchMarks) {
      const { Data } = Start ? SearchResult.StartPos : SearchResult.EndPos;
      Data[Depth] = movedByRemoval(Data[Depth]!, position, count);
    }
    for (const mark of this.SpellingMarks) mark.onRemove(position, count);
    this.private_UpdateCustomMarksOnRemove(position, count);
  },

  // What plug-ins have marked stays with its letters.

  private_UpdateCustomMarksOnAdd(position: number, count: number): void {
    // A run that is in no paragraph, or whose document has no annotator, has no such marks to
    // move.
    this.Paragraph?.LogicDocument?.textAnnotator?.marks.onAdd(this.Id, position, count);
  },
  private_UpdateCustomMarksOnRemove(position: number, count: number): void {
    this.Paragraph?.LogicDocument?.textAnnotator?.marks.onRemove(this.Id, position, count);
  },
  private_UpdateCustomMarksOnSplit(position: number, next: ParaRun): void {
    this.Paragraph?.LogicDocument?.textAnnotator?.marks.onSplitRun(this.Id, position, next);
  },

  /** Marks behind a split go along into the run that follows. */
  private_UpdateMarksOnSplit(position: number, next: ParaRun | null): void {
    if (!next) return;
    // Must run before the elements are removed, since the removal would pull the marks behind the
    // cut back to it. Positions are then lowered by the cut: a mark at 6 stands at 2 after a split
    // at 4.
    const moved = this.SpellingMarks.filter((mark) => mark.getPos() >= position);
    this.SpellingMarks = this.SpellingMarks.filter((mark) => mark.getPos() < position);
    for (const mark of moved) {
      mark.movePos(-position);
      mark.setRun?.(next);
    }
    next.SpellingMarks.push(...moved);
    // On the cut itself a start goes along and an end stays. With a split at 4, a match that
    // begins at 4 belongs to the new run and one that ends at 4 remains whole in the old one.
    const isBehind = ({ SearchResult: { StartPos, EndPos }, Start, Depth }: SearchMark): boolean =>
      Start ? StartPos.Get(Depth) >= position : EndPos.Get(Depth) > position;
    next.SearchMarks = this.SearchMarks.filter(isBehind);
    this.SearchMarks = this.SearchMarks.filter((mark) => !isBehind(mark));
    for (const { SearchResult, Start, Depth } of next.SearchMarks) {
      (Start ? SearchResult.StartPos : SearchResult.EndPos).Data[Depth]! -= position;
      // The search result has to learn which run its start or end lies in now.
      SearchResult.RegisterClass(Start, next);
    }
    this.private_UpdateCustomMarksOnSplit(position, next);
  },

  /** The run's text has changed. */
  OnContentChange(): void {
    // Any edit may bring in something other than text, so the finding is dropped; -1 equals no
    // length.
    this.plainLength = -1;
    const { Paragraph: paragraph } = this;
    paragraph?.OnContentChange();
    // A run that lies directly in the paragraph is in no form, which spares the search through its
    // parents.
    const form = this.Parent === paragraph ? null : this.GetParentForm();
    if (form) paragraph?.LogicDocument?.OnChangeForm?.(form);
  },

  private_UpdateDocumentOutline(): void {
    this.Paragraph?.UpdateDocumentOutline();
  },

  /** Elements go from one run to another: nothing of them is deleted. */
  isMovingElements(): boolean {
    return movingFrom.has(this);
  },

  // Emptiness

  IsEmpty(options: EmptyOptions = {}): boolean {
    // Without options no element is skipped, so just a run with no elements is empty.
    return this.Content.every((element) => isSkipped(element, options));
  },

  /** No text stands behind the mark. */
  GetParaEnd(): CRunElementBase | null {
    for (let at = this.Content.length - 1; at >= 0; at--) {
      const element = this.Content[at]!;
      if (element.Type === para_End) return element;
      if (element.IsText() || element.IsSpace()) break;
    }
    return null;
  },

  IsParaEndRun(): boolean {
    return this.GetParaEnd() !== null;
  },

  // Copies and splits

  Copy(isSelected = false, options: CopyOptions = {}): ParaRun {
    // A selection made backwards has its start behind its end, so the two are put in order. If
    // nothing is selected, the whole run is copied even when the selection was asked for.
    const { Use, StartPos, EndPos } = this.Selection;
    return isSelected && Use
      ? this.copyPart(Math.min(StartPos, EndPos), Math.max(StartPos, EndPos), options)
      : this.copyPart(0, this.Content.length, options);
  },

  copyPart(start: number, end: number, options: CopyOptions = {}): ParaRun {
    const copy = this.createLike(null);
    copy.SetPr(this.Pr.Copy(options.CopyReviewPr === true));
    // A part from behind the start does not take the line break of an equation along, since that
    // belongs to the operator at the start.
    if (this.IsMathRun()) copy.Set_MathPr(start > 0 ? this.mathPrBehindStart() : this.MathPrp);
    if (options.CopyReviewPr) copy.SetReviewTypeWithInfo(this.GetReviewType(), this.ReviewInfo?.Copy(), false);
    // A run marked as removed still yields a run with its formatting, but without elements, so the
    // caller need not expect null.
    if (leavesRemoved(options) && this.GetReviewType() === reviewtype_Remove) return copy;
    // The paragraph mark is left out whatever the options say; Copy2 is the one that takes it
    // along.
    copy.ConcatToContent(
      this.Content.slice(start, end)
        .filter((element) => element.Type !== para_End && !isLeftOut(element, options))
        .map((element) => element.Copy(options)),
    );
    return copy;
  },

  /** A copy for the copy of a whole paragraph. */
  Copy2(options: CopyOptions = {}): ParaRun {
    const copy = this.createLike();
    copy.SetPr(this.Pr.Copy());
    if (this.IsMathRun()) copy.Set_MathPr(this.MathPrp);
    copy.ConcatToContent(this.Content.map((element) => element.Copy(options)));
    return copy;
  },

  /** Moves the elements behind a position into a new run; its container places it. */
  Split_Run(position: number): ParaRun {
    // Records the start before anything moves and the end after everything has. In between, the
    // new run gets review record and formatting, then the elements, and the old one loses them
    // last.
    const next = this.createLike();
    History.Add(new CChangesRunOnStartSplit(this, position, next));
    History.Positions?.OnStart_SplitRun(this, position);
    next.SetReviewTypeWithInfo(this.GetReviewType(), this.ReviewInfo?.Copy(), false);
    next.SetPr(this.Pr.Copy(true));
    if (this.IsMathRun()) next.Set_MathPr(position > 0 ? this.mathPrBehindStart() : this.MathPrp);
    const { State, Selection } = this;
    // Taken before the removal, which would pull all places behind the cut back to it and lose how
    // far into the new run they belong.
    const places = [State.ContentPos, Selection.StartPos, Selection.EndPos];
    const moved = this.Content.slice(position);
    next.ConcatToContent(moved);
    for (const element of moved) {
      if (element.Type !== para_FieldChar) continue;
      const fieldChar = element as ParaFieldChar;
      // The field keeps hold of its characters, so it is told about those that have just changed
      // runs.
      fieldChar.GetComplexField()?.ReplaceChar(fieldChar);
    }
    this.private_UpdateMarksOnSplit(position, next);
    // Tells Remove_FromContent that the elements live on, and is taken back right after it, so
    // that a later removal deletes again.
    movingFrom.add(this);
    if (moved.length) this.Remove_FromContent(position, moved.length, true);
    // Made again on top of what others have changed, the split may carry something.
    else if (History.CanAddChanges()) History.Add(new CChangesRunRemoveItem(this, position, []));
    movingFrom.delete(this);
    // Both runs get their share of caret and selection. For a cut at 3, a place at 5 becomes 3
    // here and 2 there, and a place at 1 stays 1 here and becomes 0 there.
    const here = places.map((place) => Math.min(place, position));
    const there = places.map((place) => Math.max(0, place - position));
    [State.ContentPos, Selection.StartPos, Selection.EndPos] = here as [number, number, number];
    [next.State.ContentPos, next.Selection.StartPos, next.Selection.EndPos] = there as [number, number, number];
    next.Selection.Use = Selection.Use;
    History.Add(new CChangesRunOnEndSplit(this, position, next));
    History.Positions?.OnEnd_SplitRun(next);
    // A line break goes with its operator.
    if (this.IsMathRun() && position === 0 && next.MathPrp.brk) this.Set_MathPr(this.mathPrBehindStart());
    return next;
  },

  /** Splits the run and, in a parent, places the right part behind it. */
  Split2(position: number, parent: ParaRun['Parent'] = null, index?: number): ParaRun {
    const next = this.Split_Run(position);
    // If the run is not found in the parent, the right part is given back unplaced, and the caller
    // has to place it.
    const at = index ?? (parent ? this.GetPosInParent(parent) : -1);
    if (!parent || at < 0) return next;
    parent.AddToContent(at + 1, next, true);
    // One level up these marks still name the place of the left part, and the new run stands one
    // further.
    for (const { SearchResult, Start, Depth } of next.SearchMarks)
      (Start ? SearchResult.StartPos : SearchResult.EndPos).Data[Depth - 1]!++;
    return next;
  },

  Split(position: CParagraphContentPos, depth: number): ParaRun {
    return this.Split_Run(position.Get(depth));
  },

  /** Places an empty run of the same formatting at the cursor. The placeholder of an equation makes room by itself. */
  private_SplitRunInCurPos(): ParaRun | null {
    if (this.IsPlaceholder()) return this;
    const parent = this.Parent;
    const index = this.GetPosInParent();
    if (!parent || index < 0) return null;
    const added = this.createLike();
    added.SetPr(this.Pr.Copy());
    if (this.IsMathRun()) added.Set_MathPr(this.mathPrBehindStart());
    // Read before the split. At 0 the new run goes before this one, at the end behind it. In the
    // middle, a run at index 4 keeps the left part, the new run comes to 5 and the right part to
    // 6.
    const { ContentPos } = this.State;
    if (ContentPos === 0) parent.AddToContent(index, added, true);
    else {
      if (ContentPos < this.Content.length) this.Split2(ContentPos, parent, index);
      parent.AddToContent(index + 1, added, true);
    }
    return added;
  },

  /** Marks a drawing as removed while changes are tracked, else removes it. */
  Remove_DrawingObject(id: string): void {
    const at = this.Content.findIndex((element) => element.IsDrawing() && 'Id' in element && element.Id === id);
    if (at < 0) return;
    const document = this.Paragraph?.bFromDocument ? this.Paragraph.LogicDocument : null;
    const type = this.GetReviewType();
    // What was itself added as a tracked change is really taken out, as is a drawing where nothing
    // is tracked. The whole element goes, so the caret moves along.
    if (!document?.IsTrackRevisions() || type === reviewtype_Add) {
      this.Remove_FromContent(at, 1, true);
      return;
    }
    const parent = this.Parent;
    // A run already marked as removed needs nothing more, and one without a place in a parent
    // cannot be split there.
    if (type !== reviewtype_Common || !parent || this.GetPosInParent() < 0) return;
    // The part behind is cut off first, so that the index still holds for the second cut. With
    // five elements and the drawing at 2, the cuts at 3 and 2 leave it alone in a run, and the
    // mark touches nothing else.
    if (at + 1 < this.Content.length) this.Split2(at + 1, parent);
    const run: ParaRun = at > 0 ? this.Split2(at, parent) : this;
    run.SetReviewType(reviewtype_Remove);
  },
});

/** Runs whose elements are on their way into another run. */
const movingFrom = new Set<ParaRun>();

/** Where a position stands once elements before or around it are gone. */
function movedByRemoval(place: number, position: number, count: number): number {
  // With two elements removed at 3, a 7 becomes 5, a 4 inside the gap becomes 3, and a 2 stays. At
  // the far edge, 5, both ways of reckoning give 3.
  if (place > position + count) return place - count;
  return Math.min(place, position);
}

/** What a copy goes without. */
const isLeftOut = (element: CRunElementBase, options: CopyOptions): boolean =>
  (options.SkipPageBreak === true && element.IsPageBreak()) ||
  (options.SkipColumnBreak === true && element.IsColumnBreak()) ||
  (options.SkipAnchors === true && element.IsDrawing() && !element.IsInline()) ||
  (options.SkipFootnoteReference === true && element.IsReference()) ||
  (options.SkipComplexFields === true && (element.Type === para_FieldChar || element.Type === para_InstrText));

/**
 * An option has to be exactly true to count, and one that fits is enough to skip the element.
 */
function isSkipped(element: CRunElementBase, options: EmptyOptions): boolean {
  return (
    (options.SkipAnchor === true && element.IsDrawing() && !element.IsInline()) ||
    (options.SkipDrawing === true && element.IsDrawing()) ||
    (options.SkipEnd === true && element.IsParaEnd()) ||
    (options.SkipPlcHldr === true && element.IsPlaceholder()) ||
    (options.SkipNewLine === true && element.IsBreak()) ||
    (options.SkipComplexFields === true && (element.Type === para_FieldChar || element.Type === para_InstrText)) ||
    (options.SkipSpace === true && element.IsSpace()) ||
    (options.SkipTab === true && element.IsTab())
  );
}
