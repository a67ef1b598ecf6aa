import {
  historydescription_Document_AddLetter,
  historydescription_Document_AddLetterUnion,
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_AutoCorrectFirstLetterOfSentence,
  historydescription_Document_AutoCorrectHyphensWithDash,
  historydescription_Document_AutoCorrectSmartQuotes,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
  historydescription_Document_CorrectEnterText,
  historydescription_Document_DeleteButton,
  historydescription_Document_SpaceButton,
  historydescription_Presentation_ParagraphAdd,
} from '../base/codes/historyDescriptions.ts';
import { historyitem_ParaRun_AddItem, historyitem_ParaRun_RemoveItem } from '../base/codes/historyItems.ts';
import { methodsOf } from '../base/methods.ts';
import type { CHistory } from './CHistory.ts';
import type { CHistoryPoint, FormLockMark } from './CHistoryPoint.ts';
import type { CChangesBase } from './changes/CChangesBase.ts';
import type { CChangesContentBase } from './changes/CChangesContentBase.ts';

// Every key press opens an undo point of its own, and nobody wants to undo letter by letter. So trailing points are
// joined: what is typed without a pause up to the next word, what one press after the other deletes in a row, and the
// steps of one composition of an input method.

/** A longer pause between two key presses starts a new undo step, in milliseconds. */
const pause = 2000;

/** What typing adds to a run. */
interface TypedItem {
  GetCodePoint?(): number;
  IsSpace?(): boolean;
}

type ContentChange = CChangesContentBase<object, TypedItem>;

const autoCorrections = new Set<number>([
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_AutoCorrectFirstLetterOfSentence,
  historydescription_Document_AutoCorrectHyphensWithDash,
  historydescription_Document_AutoCorrectSmartQuotes,
]);

/** What people write letter by letter. */
export const typing: ReadonlySet<number> = new Set([
  historydescription_Document_AddLetter,
  historydescription_Document_AddLetterUnion,
  historydescription_Document_SpaceButton,
  historydescription_Document_CorrectEnterText,
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
  historydescription_Presentation_ParagraphAdd,
]);

/**
 * What typing itself has changed, the last first: other forms may have followed the one that it was in. Languages without
 * spaces have long steps, and each letter asks for the end of its own.
 */
function* lastContentChanges({ Items, Additional }: CHistoryPoint): Generator<ContentChange, undefined> {
  const marks = Additional.FormFillingLockCheck ?? [];
  let left = marks.length;
  let depth = marks.reduce((sum, [, step]) => sum + step, 0);
  for (let index = Items.length - 1; index >= 0; index--) {
    while (left > 0 && marks[left - 1]![0] > index) depth -= marks[--left]![1];
    const { Data } = Items[index]!;
    if (depth >= 0 && Data?.IsContentChange()) yield Data as unknown as ContentChange;
  }
}

/** The last of such changes, or the last one of an object. */
function lastContentChange(point: CHistoryPoint, owner?: object): ContentChange | null {
  for (const change of lastContentChanges(point)) if (!owner || change.Class === owner) return change;
  return null;
}

/** Whether a change goes on in the same run where the one before it ended. */
function continues(before: ContentChange, change: ContentChange, type: number): boolean {
  if (before.Type !== type || change.Type !== type || before.Class !== change.Class) return false;
  if (type === historyitem_ParaRun_AddItem) return change.Pos === before.Pos + before.Items.length;
  // Backwards or forwards from the same place.
  return change.Pos + change.Items.length === before.Pos || change.Pos === before.Pos;
}

/** The last change of one point and the first of the next, where all of the next go on from it in the same run. */
function joint(before: CHistoryPoint, point: CHistoryPoint, type: number): [ContentChange, ContentChange] | null {
  const changes = [...lastContentChanges(point)].reverse();
  const [first] = changes;
  // The first letter of a note also makes all that the note needs.
  const end = first && lastContentChange(before, first.Class);
  if (!end) return null;
  let last = end;
  for (const change of changes) {
    if (!continues(last, change, type)) return null;
    last = change;
  }
  return [end, first];
}

/** Typing goes on up to the end of a word with the spaces behind it. */
function isSameWord(before: CHistoryPoint, point: CHistoryPoint): boolean {
  const changes = joint(before, point, historyitem_ParaRun_AddItem);
  if (!changes) return false;
  const [last, next] = changes;
  return !last.Items.at(-1)?.IsSpace?.() || next.Items[0]?.IsSpace?.() === true;
}

/** What letters go on from: the space behind a composed word belongs to it. */
const letters = new Set<number>([
  historydescription_Document_CompositeInput,
  historydescription_Document_AddLetter,
  historydescription_Document_AddLetterUnion,
  historydescription_Presentation_ParagraphAdd,
]);

/** What two points become when they are one undo step; null where they stay apart. */
function joinedDescription(before: CHistoryPoint, point: CHistoryPoint): number | null {
  const from = before.Description;
  switch (point.Description) {
    case historydescription_Document_CompositeInputReplace:
      // Behind a step that was sent, the same word has several.
      return from === historydescription_Document_CompositeInput || from === point.Description ? from : null;
    case historydescription_Document_AddLetter:
    case historydescription_Presentation_ParagraphAdd:
      if (!letters.has(from) || point.Time - before.Time > pause) break;
      return isSameWord(before, point) ? historydescription_Document_AddLetterUnion : null;
    case historydescription_Document_BackSpaceButton:
    case historydescription_Document_DeleteButton:
      if (from !== point.Description || point.Time - before.Time > pause) break;
      return joint(before, point, historyitem_ParaRun_RemoveItem) ? from : null;
  }
  return null;
}

/** The same for two syllables of Korean, each of which is a composition that is over. */
function joinedSyllables(before: CHistoryPoint, point: CHistoryPoint): number | null {
  const { Description, Time } = point;
  const isTyped = Description === historydescription_Document_CompositeInput && before.Description === Description;
  if (!isTyped || Time - before.Time > pause) return null;
  // The states of a composition replace each other where its first one stands.
  const first = [...lastContentChanges(point)].at(-1);
  const last = first && lastContentChange(before, first.Class);
  return last && continues(last, first, historyitem_ParaRun_AddItem) ? Description : null;
}

export const historyTyping = methodsOf<CHistory>()({
  /** Joins the last two points where the user sees them as one step. */
  CheckUnionLastPoints(): void {
    this.private_JoinLastPoints(joinedDescription);
  },

  /** Joins a composed syllable to the one before it. While it is composed, it has to be a step of its own. */
  JoinSyllables(): void {
    this.private_JoinLastPoints(joinedSyllables);
  },

  /** Joins the last two points if a rule has a description for both. */
  private_JoinLastPoints(rule: (before: CHistoryPoint, point: CHistoryPoint) => number | null): void {
    const { Points, Index } = this;
    if (Index < 1 || Index !== Points.length - 1) return;
    const before = Points[Index - 1]!;
    const point = Points[Index]!;
    // What is saved, or belongs to a group, keeps its border.
    const saved = [this.SavedIndex, this.UserSavedIndex, ...this.HandedPlaces.map((place) => place.Index)];
    const isBorder = saved.includes(Index - 1) || this.GroupStart === point;
    if (isBorder || before.Temporary || point.Temporary) return;
    if (before.Additional.FormFilling !== point.Additional.FormFilling) return;
    const description = rule(before, point);
    if (description === null) return;
    const shared = this.CollaborativeEditing?.steps;
    if (shared && shared.lastSentPoint >= Index - 1) {
      // What was sent stays as it is. Undo takes both.
      shared.goOn?.(point);
      return;
    }
    before.Description = description;
    before.Time = point.Time;
    this.private_JoinPoints(Index - 1);
  },

  /** Puts the changes of all points behind one into it, and makes it the current point. */
  private_JoinPoints(first: number): void {
    const last = this.Index;
    const point = this.Points[first]!;
    const { Items, Additional: joined } = point;
    for (const taken of this.Points.slice(first + 1)) {
      const { Items: more, Additional } = taken;
      taken.JoinedTo = point;
      const marks = Additional.FormFillingLockCheck?.map(([index, step]): FormLockMark => [Items.length + index, step]);
      if (marks) joined.FormFillingLockCheck = [...(joined.FormFillingLockCheck ?? []), ...marks];
      for (const item of more) Items.push(item);
    }
    this.Index = first;
    this.ClearRedo();
    // A point that is laid out or saved in part only counts as neither.
    const moved = (index: number): number => (index < first ? index : index < last ? first - 1 : first);
    this.RecIndex = moved(this.RecIndex);
    if (this.SavedIndex !== null) this.SavedIndex = moved(this.SavedIndex);
    if (this.UserSavedIndex !== null) this.UserSavedIndex = moved(this.UserSavedIndex);
    for (const place of this.HandedPlaces) place.Index = moved(place.Index);
  },

  private_IsPointDoAutoCorrect(index: number): boolean {
    const point = this.Points[index];
    return point !== undefined && autoCorrections.has(point.Description);
  },

  /** Whether the character before a position in a run, and which one, was typed just now. */
  checkAsYouTypeEnterText(run: object, position: number, codePoint?: number): boolean {
    this.CheckUnionLastPoints();
    const point = this.Points[this.Index];
    if (!point || this.Can_Redo() || !typing.has(point.Description)) return false;
    const change = lastContentChange(point);
    if (change?.Type !== historyitem_ParaRun_AddItem || change.Class !== run || change.Pos !== position - 1) {
      return false;
    }
    const [item] = change.Items;
    return item !== undefined && (codePoint === undefined || item.GetCodePoint?.() === codePoint);
  },

  /**
   * Whether an element was among the last `count` that were typed before the one whose typing is being corrected, and
   * not longer than `time` milliseconds ago.
   */
  CheckAsYouTypeAutoCorrect(element: object, count: number, time?: number): boolean {
    let index = this.Index;
    while (this.private_IsPointDoAutoCorrect(index)) index--;
    const now = this.Points[index]?.Time ?? 0;
    let isTyped = false;
    for (let left = count; index >= 0; index--) {
      const point = this.Points[index]!;
      // What was corrected between two letters was not typed.
      if (autoCorrections.has(point.Description)) continue;
      if (!typing.has(point.Description) || (time !== undefined && now - point.Time > time)) return false;
      for (const change of lastContentChanges(point)) {
        if (change.Type !== historyitem_ParaRun_AddItem) return false;
        for (const item of [...change.Items].reverse()) {
          // The first one met is the one that set off the correction.
          if (isTyped && item === element) return true;
          if (isTyped && --left === 0) return false;
          isTyped = true;
        }
      }
    }
    return false;
  },

  /** With which of the person's own steps something came into the text; -1 for what was there before or came from others. */
  stepOf(element: object): number {
    for (const [index, { Items }] of this.Points.entries())
      for (const { Data: change } of Items) {
        if (!change?.IsContentChange() || !(change as unknown as ContentChange).Items.includes(element)) continue;
        // What is taken out first was there, and has only changed its place since.
        return change.IsAdd() ? index : -1;
      }
    return -1;
  },

  /** Takes back the composition of an input method that is under way; null where the last points are none. */
  UndoCompositeInput(state?: unknown): CChangesBase[] | null {
    if (this.UndoRedoInProgress) return [];
    let first = this.Index;
    while (this.Points[first]?.Description === historydescription_Document_CompositeInputReplace) first--;
    if (this.Points[first]?.Description !== historydescription_Document_CompositeInput) return null;
    const changes: CChangesBase[] = [];
    this.private_WhileUndoing(() => {
      while (this.Index >= first) this.private_UndoCurrentPoint(changes);
    });
    this.private_RestoreState(state);
    return changes;
  },
});
