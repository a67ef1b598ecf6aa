import {
  historydescription_Document_AddLetter,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
  historydescription_Document_DeleteButton,
  historydescription_Document_EditTable,
  historydescription_Document_EnterButton,
  historydescription_Document_Paste,
  historydescription_Document_ReplaceCurrentWord,
  historydescription_Document_SetMathProps,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_Paragraph_AddText, changestype_Paragraph_Content } from '../../../common/base/codes/lockChecks.ts';
import { break_Column, break_Line, break_Page } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { CollaborativeEditing, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import {
  isKeptByLocks,
  isOfText,
  type TextStep,
  type TextStepCode,
  textStepOf,
} from '../../../common/history/textSteps.ts';
import { documentShortcuts } from '../../../common/shortcuts/documentShortcuts.ts';
import type { ShortcutTable } from '../../../common/shortcuts/ShortcutTable.ts';
import { isSyllable } from '../../../common/text/scripts.ts';
import { cursorKeyOf } from '../../../common/view/input/cursorKeys.ts';
import type { EditorKeyEvent } from '../../../common/view/input/types.ts';
import { getAltGr } from '../../../common/view/pointer/keyboard.ts';
import { hasNoLetters } from '../../content/drawingEditor.ts';
import { isTrackedWhole } from '../../forms/trackedText.ts';
import { lettersOf } from '../../forms/typedText.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { AUTOCORRECT_FLAGS_NO_LIST } from '../../run/elements/autocorrectFlags.ts';
import { CRunBreak } from '../../run/elements/CRunBreak.ts';
import { CRunTab } from '../../run/elements/CRunTab.ts';
import { isKeptWhole } from '../../sections/sectionCommands.ts';
import type { CDocument } from '../CDocument.ts';
import type { ActionOptions } from '../documentActions.ts';
import { isElementKept } from '../forms/findControl.ts';
import { Composition } from './Composition.ts';
import { documentShortcutActions } from './documentShortcutActions.ts';

const Key = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  Space: 32,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  Left: 37,
  Up: 38,
  Right: 39,
  Down: 40,
  Delete: 46,
  E: 69,
  Minus: [173, 189],
} as const;

/** The keys that move the cursor, and whether they lead on; how far, another key tells. */
interface CursorKey {
  readonly isOn: boolean;
  readonly run: (document: CDocument, isExtending: boolean, isFar: boolean) => void;
}
const cursorKeys: Readonly<Partial<Record<number, CursorKey>>> = {
  [Key.Left]: { isOn: false, run: (document, ...how) => document.MoveCursorLeft(...how) },
  [Key.Right]: { isOn: true, run: (document, ...how) => document.MoveCursorRight(...how) },
  [Key.Up]: {
    isOn: false,
    run: (document, isExtending, isFar) =>
      isFar ? document.MoveCursorByParagraph(true, isExtending) : document.MoveCursorUp(isExtending),
  },
  [Key.Down]: {
    isOn: true,
    run: (document, isExtending, isFar) =>
      isFar ? document.MoveCursorByParagraph(false, isExtending) : document.MoveCursorDown(isExtending),
  },
  [Key.Home]: {
    isOn: false,
    run: (document, isExtending, isFar) =>
      isFar ? document.MoveCursorToStartPos(isExtending) : document.MoveCursorToStartOfLine(isExtending),
  },
  [Key.End]: {
    isOn: true,
    run: (document, isExtending, isFar) =>
      isFar ? document.MoveCursorToEndPos(isExtending) : document.MoveCursorToEndOfLine(isExtending),
  },
};

const noBreakSpace = 160;
const euro = 8364;
const enDash = 8211;

/** What a command changes, for whoever may refuse it: by itself the text that is selected. */
export interface EditOptions extends ActionOptions {
  changeType?: number;
  elements?: readonly object[];
}

/** Behind a column break, the end of its paragraph is a line of the next column: it gets next to no height. */
function hideEndOfLine(paragraph: Paragraph): void {
  const textPr = paragraph.TextPr.Value.Copy();
  textPr.FontSize = 1;
  textPr.FontSizeCS = 1;
  paragraph.setMarkTextPr(textPr);
  paragraph.SetParagraphSpacing({ After: 0 });
}

/** What people do, besides typing, to correct a text. */
const corrections: readonly TextStepCode[] = [
  historydescription_Document_Paste,
  historydescription_Document_ReplaceCurrentWord,
];

/** Typing. Each command is one step to undo. */
export const documentTyping = methodsOf<CDocument>()({
  canEnterText(): boolean {
    return this.CanPerformAction(false, changestype_Paragraph_AddText);
  },

  /** Changes the text at the cursor as one command. False, and nothing has changed, where that is refused. */
  edit(description: TextStepCode, change: () => void, data?: unknown, options: EditOptions = {}): boolean {
    const { changeType = changestype_Paragraph_Content, elements } = options;
    const checked = elements && { Elements: elements };
    if (!elements) this.enterFixedForm();
    if (this.IsSelectionLocked(changeType, checked, false, false, undefined, description)) return false;
    const step: TextStep = textStepOf(description);
    const { removes: direction, isTyping = false } = step;
    if (step.isMeasured) this.reachCursor();
    const isRemoving = direction !== undefined || step.isInsertion === true;
    // Copied cells may go over all that are selected.
    const isForOneCell = isTyping && description !== historydescription_Document_Paste;
    const isKept =
      this.isRemovalLocked(direction) ||
      (isRemoving && this.isControlKept(isForOneCell)) ||
      (elements
        ? isKeptByLocks(step) && elements.some(isElementKept)
        : (isOfText(step) && this.isSurroundingLocked()) || (isKeptByLocks(step) && this.isTextLocked()));
    if (isKept) {
      this.tellLocked();
      return false;
    }
    if (isTyping && direction === 0 && this.isOverClosedForm()) return false;
    if (hasNoLetters(this, step)) return false;
    if (!step.isForDrawings && step.changes !== 'comments') this.leaveDrawings();
    const around = isTyping || direction !== undefined ? this.getSurroundingControls() : [];
    if (!isTyping && around.some((control) => control.isPrompt())) return false;
    const papers = isRemoving && (!isTyping || this.IsSelectionUse()) ? this.getPapers() : null;
    const { Index: before } = History;
    const isOfSelected = !elements && isOfText(step) && !step.isOfCells;
    const locked = isOfSelected ? this.getReachedControls(isForOneCell).filter((one) => one.isLookKept()) : [];
    this.runAction(
      description,
      () => {
        if (!elements && !direction) this.leaveClosedForm();
        if (isTyping) this.leaveCheckBox();
        if (isRemoving && !elements) this.GetCurrentParagraph(true)?.leaveHiddenValue();
        for (const control of around) control.beforeEdit();
        const isCorrection = step.changes === 'letters' || corrections.includes(description);
        this.correctedLinks.follow(isCorrection ? this.GetCurrentParagraph(true) : null, change);
        for (const control of around) control.afterEdit(isTyping);
        this.Recalculate();
        this.UpdateSelection();
        this.UpdateInterface();
        this.UpdateUndoRedo();
      },
      data,
      options,
    );
    if (papers) this.tellOtherPaper(papers);
    // Each letter has asked for itself.
    const hasNoEffect = step.changes === 'letters' && History.Index === before;
    const isRefused = hasNoEffect && (this.isTextLocked() || this.isEdgeLocked(direction));
    // What else was selected has changed.
    const isLeft = locked.some((control) => control.IsInDocument() && !isTrackedWhole(control, reviewtype_Remove));
    if (isRefused || isLeft) this.tellLocked();
    return !isRefused;
  },

  /** Typing on a selected shape goes on with its text. Answers whether there is a text to type into. */
  startTyping(): boolean {
    if (this.drawingsController?.hasDrawings()) this.drawingsController.startEditTextCurrentShape();
    return true;
  },

  EnterText(given?: string | number | readonly number[] | null): boolean {
    if (given === undefined || given === null || (Array.isArray(given) && !given.length)) return false;
    if (this.typeForBlanks(given)) return true;
    const value = this.fitTyped(given);
    if (value === '') return false;
    if (!this.private_CheckForbiddenPlaceOnTextAdd(value)) return true;
    const isSpace = typeof value !== 'number' && value.length === 1 && lettersOf(value) === ' ';
    if (isSpace && this.CheckEnterSpaceAction()) return true;
    if (!this.startTyping()) return false;
    const isEntered = this.edit(
      historydescription_Document_AddLetter,
      () => {
        this.CheckLanguageOnTextAdd = true;
        if (!this.typeIntoCode(value)) this.onTarget('EnterText', value);
        this.CheckLanguageOnTextAdd = false;
      },
      value,
    );
    if (isEntered) this.correctTyped(typeof value === 'number' ? 1 : [...value].length);
    return isEntered;
  },

  isBeforeCursor(codePoints: readonly number[]): boolean {
    const before = Array.from(this.getTextBeforeCursor(2 * codePoints.length), (letter) => letter.codePointAt(0)!);
    return codePoints.every((codePoint, index) => before.at(index - codePoints.length) === codePoint);
  },

  /** Takes letters away that stand right before the cursor, where they are those, and types others. */
  CorrectEnterText(removed: readonly number[], codePoints: readonly number[]): boolean {
    if (!this.isBeforeCursor(removed)) return false;
    const isEntered = this.edit(historydescription_Document_AddLetter, () => {
      this.replaceTyped(removed.length, codePoints);
    });
    if (isEntered) this.correctTyped(codePoints.length);
    return isEntered;
  },

  /** Takes a space away that stands before the cursor where the same text has one behind it, and goes behind that. */
  joinSpaces(): void {
    if (this.IsSelectionUse() || !this.GetCurrentParagraph(true)?.goesOnWithSpace()) return;
    if (this.CorrectEnterText([0x20], [])) this.moveCursorBy(1);
  },

  /** Types others in place of so many characters before the cursor. */
  replaceTyped(length: number, codePoints: readonly number[]): void {
    for (let count = length; count > 0; count--) {
      this.GetCurrentParagraph(true)?.leaveRemovedText();
      this.onTarget('Remove', -1, false, false, true);
    }
    if (codePoints.length) this.onTarget('EnterText', codePoints);
  },

  /** Writes another text in place of the word with the cursor, of what it has before the cursor (-1) or behind it (1). */
  ReplaceCurrentWord(direction: number, text: string): boolean {
    return this.replaceAtCursor((paragraph) => paragraph.ReplaceCurrentWord(direction, text));
  },
  ReplaceCurrentSentence(direction: number, text: string): boolean {
    return this.replaceAtCursor((paragraph) => paragraph.ReplaceCurrentSentence(direction, text));
  },

  replaceAtCursor(replace: (paragraph: Paragraph) => boolean): boolean {
    const paragraph = this.GetCurrentParagraph(true);
    let isReplaced = false;
    const change = (): void => {
      isReplaced = replace(paragraph!);
    };
    return paragraph !== null && this.edit(historydescription_Document_ReplaceCurrentWord, change) && isReplaced;
  },

  getTextBeforeCursor(length: number): string {
    if (this.IsSelectionUse()) return '';
    return this.GetCurrentParagraph(true)?.getTextBeforeCursor?.(length) ?? '';
  },
  getTextAfterCursor(length: number): string {
    if (this.IsSelectionUse()) return '';
    return this.GetCurrentParagraph(true)?.getTextAfterCursor?.(length) ?? '';
  },

  addAtCursor(element: CRunElementBase, description: TextStepCode = historydescription_Document_AddLetter): boolean {
    return this.edit(description, () => this.onTarget('AddToParagraph', element));
  },

  /** The text behind the cursor begins on the new page as a paragraph of its own: its number and its look are there. */
  addPageBreak(type = break_Page): boolean {
    const pageBreak = new CRunBreak(type);
    const paragraph = this.IsSelectionUse() ? null : this.GetCurrentParagraph(true);
    const isParted = paragraph?.Parent === this && !paragraph.itemsAroundSelection().some(isKeptWhole);
    if (!isParted) return this.addAtCursor(pageBreak);
    return this.edit(historydescription_Document_AddLetter, () => {
      this.endTextBefore(paragraph);
      paragraph.MoveCursorToEndPos(false);
      paragraph.Add(pageBreak);
      if (type === break_Column) hideEndOfLine(paragraph);
    });
  },

  /** The next column goes on with the text, and begins with its number where that has one. */
  addColumnBreak(): boolean {
    const paragraph = this.IsSelectionUse() ? null : this.GetCurrentParagraph(true);
    const isNumbered = paragraph?.GetNumPr()?.IsValid() && paragraph.IsCursorAtBegin() && !paragraph.IsEmpty();
    return isNumbered ? this.addPageBreak(break_Column) : this.addAtCursor(new CRunBreak(break_Column));
  },

  AddNewParagraph(): boolean {
    const control = this.getCurrentControl();
    // A plain text has lines, and no paragraphs.
    if (control?.IsBlockLevel() && control.IsContentControlText())
      return !control.hasLines() || this.addAtCursor(new CRunBreak(break_Line));
    const paragraph = this.IsSelectionUse() ? null : this.GetCurrentParagraph(true);
    // The next paragraph would go on with the list that this one is none of.
    if (paragraph?.IsCursorAtEnd()) this.correctParagraphEnd(paragraph, AUTOCORRECT_FLAGS_NO_LIST);
    const isAdded = this.edit(historydescription_Document_EnterButton, () => {
      // The label of a box has one line: the next one begins behind it.
      if (!this.IsSelectionUse() && !this.IsFillingFormMode()) this.leaveBoxWithLabel();
      this.onTarget('AddNewParagraph');
    });
    if (isAdded) this.correctParagraphEnd(paragraph);
    return isAdded;
  },

  removeAtCursor(direction: number, isWord: boolean): boolean {
    this.CheckSubFormBeforeRemove(direction);
    if (this.isJoiningDropCap(direction)) return this.RemoveFrame();
    const description =
      direction < 0 ? historydescription_Document_BackSpaceButton : historydescription_Document_DeleteButton;
    return this.edit(description, () => {
      this.onTarget('Remove', direction, false, false, false, isWord);
      this.keepFieldVisible();
    });
  },

  // Text that an input method composes

  get isComposing(): boolean {
    return this.composition?.isOver === false;
  },
  /** Keyboards compose a word again to correct it: `taken` are its letters before the cursor that others will replace. */
  Begin_CompositeInput(taken: readonly number[] = []): void {
    if (this.composition || !this.startTyping()) return;
    if (this.IsSelectionLocked(changestype_Paragraph_AddText) || this.isOverClosedForm()) return;
    if (this.isRemovalLocked(0) || this.isControlKept(true)) {
      this.tellLocked();
      return;
    }
    // What was typed before may still become one step with its predecessor.
    History.CheckUnionLastPoints?.();
    const isTaking = taken.length > 0 && this.isBeforeCursor(taken);
    const isOverText = isTaking || this.IsSelectionUse();
    this.composition = new Composition(History.Index ?? -1, this.GetSelectionState(), isOverText);
    if (isTaking) this.composition.text = String.fromCodePoint(...taken);
  },

  Replace_CompositeText(codePoints: readonly number[]): void {
    const { composition } = this;
    if (!composition) return;
    this.moveInComposition(0);
    const isFirst = composition.isNew || composition.text === '';
    composition.isNew = false;
    const { length } = [...composition.text];
    composition.lastTime = Date.now();
    composition.text = String.fromCodePoint(...codePoints);
    const description = isFirst
      ? historydescription_Document_CompositeInput
      : historydescription_Document_CompositeInputReplace;
    this.edit(description, () => {
      this.replaceTyped(length, codePoints);
    });
  },

  Set_CursorPosInCompositeText(position: number): void {
    this.moveInComposition([...(this.composition?.text ?? '')].slice(position).join('').length);
  },

  /** Places the cursor so many UTF-16 units before the end of what is composed. */
  moveInComposition(fromEnd: number): void {
    const { composition } = this;
    if (!composition || composition.fromEnd === fromEnd) return;
    this.GetCurrentParagraph(true)?.moveCursorAlongText(composition.fromEnd - fromEnd);
    composition.fromEnd = fromEnd;
    this.UpdateSelection();
  },

  End_CompositeInput(): void {
    const { composition } = this;
    this.moveInComposition(0);
    if (composition) composition.isOver = true;
    const { text = '', isOverText = false } = composition ?? {};
    const { length } = [...text];
    if (length === 0 && !isOverText) this.dropComposition();
    const isFitting = length === 0 || this.fitComposed(text);
    this.composition = null;
    History.CheckUnionLastPoints?.();
    if (length === 1 && isSyllable(text.codePointAt(0)!)) History.JoinSyllables?.();
    // A word is corrected once it is written: until then the keyboard replaces it as a whole.
    if (length && isFitting) this.correctTyped(length);
  },

  /** Takes a composition back of which nothing has come: it leaves no step. */
  dropComposition(): void {
    const { step = 0, state } = this.composition ?? {};
    if (!state || (History.Index ?? -1) <= step) return;
    // What others have seen is taken back for them, too, by the step that has emptied it.
    if ((CollaborativeEditing?.steps?.lastSentPoint ?? -1) > step) return;
    this.changeBack(() => {
      const changes: CChangesBase[] = [];
      while ((History.Index ?? -1) > step) {
        const undone = History.UndoCompositeInput?.(state);
        if (!undone?.length) break;
        changes.push(...undone);
      }
      return changes;
    });
    History.ClearRedo?.();
    this.Document_UpdateUndoRedoState();
  },

  // Keys

  /** Letters that a combination of keys types. */
  GetAddedTextOnKeyDown(event: EditorKeyEvent): number[] {
    const { keyCode, ctrlKey, altKey, shiftKey } = event;
    if (!ctrlKey || getAltGr(event)) return [];
    if (keyCode === Key.E && altKey) return [euro];
    // Equations are spaced by themselves.
    if (keyCode === Key.Space && shiftKey) return this.GetCurrentMath() ? [] : [noBreakSpace];
    return shiftKey && (Key.Minus as readonly number[]).includes(keyCode) ? [enDash] : [];
  },

  isInList(paragraph: Paragraph): boolean {
    return paragraph.GetNumPr()?.IsValid() === true;
  },

  /** At the start of a list paragraph, the tab key changes its level; several selected paragraphs it moves together. */
  isTabForLevels(): boolean {
    if (this.IsSelectionUse()) return this.getSelectedParagraphs().length > 1;
    const paragraph = this.GetCurrentParagraph(true);
    return paragraph !== null && this.isInList(paragraph) && paragraph.IsCursorAtBegin();
  },

  /** Leads through the cells of a table, changes levels of lists, and types a tab everywhere else. */
  onTabKey(isShift: boolean): boolean {
    if (!this.CanEdit() && this.MoveToFillingForm(!isShift)) return true;
    const equation = this.getEquationAlone();
    if (equation?.isAtForcedBreak())
      return this.edit(historydescription_Document_SetMathProps, () => equation.alignForcedBreak(!isShift));
    const table = this.onTarget('getCurrentTable');
    const data = ['MoveCursorToCell', !isShift];
    if (table) return this.edit(historydescription_Document_EditTable, () => table.MoveCursorToCell(!isShift), data);
    return this.isTabForLevels() ? this.StepIndent(!isShift) : this.addAtCursor(new CRunTab());
  },

  getShortcuts(): ShortcutTable {
    return documentShortcuts;
  },

  /** Keys for what has the pointer: Escape ends it. */
  keyOnPointer(event: EditorKeyEvent): boolean {
    const { pointerMode } = this;
    if (!pointerMode || event.keyCode !== Key.Escape) return pointerMode?.onKeyDown?.(event) === true;
    pointerMode.cancel();
    return true;
  },

  /** Answers whether the key was used. */
  OnKeyDown(event: EditorKeyEvent): boolean {
    if (this.keyOnPointer(event)) return true;
    if (this.keyOnControl(event) || this.keyOnDrawings(event)) return true;
    const shortcut = this.getShortcuts().getAction(event);
    const action = shortcut && documentShortcutActions[shortcut];
    if (action) {
      action(this);
      return true;
    }
    const { shiftKey: isShift = false } = event;
    const { code, isFar } = cursorKeyOf(event);
    const isCommand = !getAltGr(event) && isFar;
    const added = this.GetAddedTextOnKeyDown(event);
    if (added.length) return this.EnterText(added);
    const move = cursorKeys[code];
    if (move) {
      const isForward =
        code === Key.Left || code === Key.Right ? (code === Key.Right) !== this.isRightToLeft() : move.isOn;
      this.moveWithinField(isForward, isShift, () => move.run(this, isShift, isCommand));
      return true;
    }
    switch (code) {
      case Key.PageUp:
        this.MoveCursorPageUp(isShift, isCommand);
        return true;
      case Key.PageDown:
        this.MoveCursorPageDown(isShift, isCommand);
        return true;
      case Key.Backspace:
        return this.removeAtCursor(-1, isCommand);
      case Key.Delete:
        return this.removeAtCursor(1, isCommand);
      case Key.Enter:
        return (!isShift && this.leaveLine()) || this.AddNewParagraph();
      case Key.Tab:
        return this.onTabKey(isShift);
      case Key.Escape:
        if (!this.IsSelectionUse()) this.leaveToText();
        this.RemoveSelection();
        this.UpdateSelection();
        return true;
      default:
        return false;
    }
  },
});
