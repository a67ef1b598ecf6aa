import { KweBrowser } from '../../base/browser.ts';
import { methodsOf } from '../../base/methods.ts';
import { isCtrlOrCommand } from '../pointer/events.ts';
import type { CTextInput2 } from './CTextInput2.ts';
import { inputMethodKey } from './keyboardElements.ts';
import { codePointsOf, commonLength } from './textChange.ts';
import type { EditorKeyEvent } from './types.ts';

/** How much text before the cursor keyboards are shown, and when a field that grew is cut to it. */
const contextLength = 64;
const longestText = 1024;
/** Browsers place the cursor of a field that gains the focus: that is no wish of the user. */
const focusDuration = 200;

const Key = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  PageUp: 33,
  Down: 40,
  Delete: 46,
  B: 66,
  I: 73,
  U: 85,
  Y: 89,
  Z: 90,
} as const;
const newLine = 10;
const tab = 9;

/**
 * On-screen keyboards of this platform do not report a Backspace that finds nothing to delete: there is always a line
 * break before the text. It makes the first letter of a paragraph a capital, too.
 */
const guard = (): string => (KweBrowser.isAndroid ? '\n' : '');

const restOfWord = /^[\p{L}\p{M}\p{N}'\u2019]*/u;
const endsInWord = /[\p{L}\p{M}\p{N}]$/u;
const endsBehindWord = /[\p{L}\p{M}\p{N}] $/u;

const isMobile = (): boolean => KweBrowser.isAndroid || KweBrowser.isSafariMobile;

/** What a browser would do to the field of its own, and the keys that do it to the document. */
const commands: Readonly<Record<string, { keyCode: number; ctrlKey?: boolean } | undefined>> = {
  insertLineBreak: { keyCode: Key.Enter },
  insertParagraph: { keyCode: Key.Enter },
  historyUndo: { keyCode: Key.Z, ctrlKey: true },
  historyRedo: { keyCode: Key.Y, ctrlKey: true },
  formatBold: { keyCode: Key.B, ctrlKey: true },
  formatItalic: { keyCode: Key.I, ctrlKey: true },
  formatUnderline: { keyCode: Key.U, ctrlKey: true },
};
const unwanted = /^(insertFromDrop|deleteByDrag|deleteByCut)$/;

interface InputStep {
  readonly type: string;
  preventDefault(): void;
  stopPropagation(): void;
}

/** What the keyboard does to the hidden element, and what the document is told of it. */
export const typing = methodsOf<CTextInput2>()({
  /** The text of the element on both sides of the cursor. */
  readField(): { before: string; after: string; isGuardGone: boolean } {
    const { HtmlArea: area } = this;
    let text = '';
    let cursor = 0;
    if (area && 'value' in area) {
      text = area.value;
      cursor = area.selectionEnd ?? text.length;
    } else if (area) {
      text = area.textContent ?? '';
      cursor = text.length;
      const selection = getSelection();
      if (selection?.focusNode && area.contains(selection.focusNode)) {
        const range = document.createRange();
        range.setStart(area, 0);
        range.setEnd(selection.focusNode, selection.focusOffset);
        cursor = range.toString().length;
      }
    }
    const prefix = guard();
    const isGuardGone = !text.startsWith(prefix);
    const start = isGuardGone ? 0 : prefix.length;
    cursor = Math.max(cursor, start);
    return { before: text.slice(start, cursor), after: text.slice(cursor), isGuardGone };
  },

  /** Gives the element the text before the cursor, and what the word there has behind it. */
  writeField(text: string, rest = ''): void {
    this.Text = text;
    this.TextAfterCursor = rest;
    const { HtmlArea: area } = this;
    const before = guard() + text;
    const value = before + rest;
    if (area && 'value' in area) {
      // A new value moves the cursor to the end; to place it by a call would raise the keyboard on some phones.
      if (area.value === value) area.value = '';
      area.value = value;
      if (rest) area.setSelectionRange(before.length, before.length);
    } else if (area) {
      area.textContent = value;
      if (document.activeElement !== area) return;
      getSelection()?.selectAllChildren(area);
      if (rest) getSelection()?.collapse(area.firstChild, before.length);
      else getSelection()?.collapseToEnd();
    }
  },

  /**
   * What the word before the cursor has behind it. Keyboards correct the word that was tapped on as a whole: without its
   * rest, they would write that twice.
   */
  readRestOfWord(before: string): string {
    if (!isMobile() || !endsInWord.test(before)) return '';
    const [rest] = restOfWord.exec(this.Api.getTextAfterCursor(contextLength))!;
    return rest && document.activeElement === this.HtmlArea ? rest : '';
  },

  /** People see a document that nobody can change yet: what they type stays in the element until `endHold`. */
  hold(): void {
    this.isHeld = true;
    this.writeField('');
  },

  /** Whether the element does with a key meanwhile what the document will. */
  takesHeld(event: Omit<EditorKeyEvent, 'preventDefault'> & { readonly isComposing?: boolean }): boolean {
    const { keyCode } = event;
    if (event.isComposing) return true;
    if (isCtrlOrCommand(event) && !event.altKey) return false;
    if (keyCode === Key.Enter) return !event.shiftKey;
    if (keyCode === Key.Backspace) return this.readField().before !== '';
    return keyCode !== Key.Tab && keyCode !== Key.Delete && (keyCode < Key.PageUp || keyCode > Key.Down);
  },

  /** What they have typed since, which is not in the element any more. */
  takeHeld(): string {
    const { before, after } = this.readField();
    this.writeField('');
    return before + after;
  },

  endHold(): void {
    this.isHeld = false;
    this.takeInput((codes, codesRemove) => this.checkTextInput(codes, codesRemove));
    this.checkText();
  },

  /** The document may have changed the text, or moved the cursor: the element follows. */
  checkText(): void {
    if (this.IsComposition || this.isHeld || !this.HtmlArea) return;
    const { before, after, isGuardGone } = this.readField();
    // What is not entered yet waits for its fonts.
    if (!isGuardGone && before + after !== this.Text + this.TextAfterCursor) return;
    const { Text: text } = this;
    const context = this.Api.getTextBeforeCursor(Math.max(contextLength, text.length));
    const rest = this.readRestOfWord(context);
    // Keyboards begin anew with each text that they are given: what is left while one deletes will do for a while.
    const isSame =
      context.endsWith(text) &&
      (text.length === context.length || text.length > contextLength / 2) &&
      (!endsInWord.test(context) || restOfWord.exec(this.TextAfterCursor)![0] === rest);
    if (isGuardGone || !isSame || text.length > longestText)
      this.writeField(this.Api.getTextBeforeCursor(contextLength), rest);
  },

  /** Whether something that was typed is not in the document yet. */
  hasWaiting(): boolean {
    if (this.isHeld || !this.HtmlArea) return false;
    const { before, after, isGuardGone } = this.readField();
    return this.keyPressInput !== '' || (!isGuardGone && before + after !== this.Text + this.TextAfterCursor);
  },

  /** Enters what waits for its fonts: they come later, the order of the text is kept. */
  flush(): void {
    // The document may answer what it takes with a dialog, which ends the typing: nothing of it waits any more.
    if (this.isEntering) return;
    // An element that nobody has written in yet lacks its guard, too: nothing was deleted there.
    if (!this.keyPressInput && this.readField().isGuardGone) return;
    this.takeInput((codes, codesRemove) => {
      this.enterCodes(codes, codesRemove);
      return false;
    });
  },

  /** Presses a key for a keyboard that sends none. */
  pressKey(keyCode: number, ctrlKey = false): void {
    this.Api.onKeyDown({ keyCode, which: keyCode, ctrlKey, target: this.HtmlArea, preventDefault() {} });
  },

  onKeyDown(event: EditorKeyEvent & { readonly isComposing?: boolean }): void {
    this.isKeyGiven = false;
    if (this.IsComposition || event.isComposing || event.keyCode === inputMethodKey) return;
    if (!this.InterfaceEnableKeyEvents) return;
    this.flush();
    if (this.isKeyOfHelper(event) || (this.nativeFocusElement && this.emulateNativeKeyDown(event))) {
      event.preventDefault();
      return;
    }
    this.isKeyGiven = true;
    this.Api.onKeyDown(event);
    if (event.defaultPrevented) this.checkText();
  },

  onKeyUp(event: EditorKeyEvent): void {
    this.isKeyGiven = false;
    if (this.InterfaceEnableKeyEvents) this.Api.onKeyUp(event);
  },

  /** Only a read-only element needs the characters of keys; any other reports the text itself. */
  onKeyPress(event: EditorKeyEvent): void {
    if (this.IsDisableKeyPress) {
      event.preventDefault();
      return;
    }
    const code = event.charCode || event.which || 0;
    if (!this.isReadOnly || this.isDisableKeyboard || isCtrlOrCommand(event) || code < 32) return;
    event.preventDefault();
    this.keyPressInput += String.fromCodePoint(code);
    this.takeInput((codes, codesRemove) => this.checkTextInput(codes, codesRemove));
  },

  onBeforeInput(event: Pick<InputEvent, 'inputType' | 'cancelable' | 'isComposing' | 'preventDefault'>): void {
    if (this.isHeld) return;
    const { inputType } = event;
    if (!this.InterfaceEnableKeyEvents) {
      event.preventDefault();
      return;
    }
    if (event.isComposing || this.IsComposition || !event.cancelable) return;
    const command = commands[inputType];
    const isDeclined = this.isKeyGiven && inputType.startsWith('delete');
    if (!command && !isDeclined && !unwanted.test(inputType)) return;
    event.preventDefault();
    if (!command || this.isKeyGiven) return;
    this.flush();
    this.pressKey(command.keyCode, command.ctrlKey);
    this.checkText();
  },

  onInput(_event: InputStep): void {
    if (this.isHeld) return;
    if (!this.InterfaceEnableKeyEvents) {
      this.dropInput();
      return;
    }
    this.takeInput((codes, codesRemove) => this.checkTextInput(codes, codesRemove));
  },

  /** What is typed while a menu or a dialog has the keyboard is not meant for the document. */
  dropInput(): void {
    if (this.IsComposition) return;
    this.endShownComposition();
    this.writeField(this.Text);
  },

  onCompositionStart(): void {
    this.flush();
    this.IsComposition = true;
    this.TextBeforeComposition = this.Text;
    this.isCompositionShown = false;
  },

  onCompositionEnd(): void {
    if (!this.IsComposition) return;
    if (this.isEntering) {
      queueMicrotask(() => this.onCompositionEnd());
      return;
    }
    let isWaiting = false;
    const enter = (codes: readonly number[], codesRemove: readonly number[]): boolean =>
      (isWaiting = this.checkTextInput(codes, codesRemove));
    if (this.InterfaceEnableKeyEvents) this.takeInput(enter);
    this.IsComposition = false;
    const composed = this.isCompositionShown ? this.Text.slice(this.TextBeforeComposition.length) : '';
    // What still waits for its fonts is the text that was composed: it belongs to the same step.
    if (!isWaiting) {
      this.endShownComposition();
      this.joinSpaces(composed);
    }
    if (!this.InterfaceEnableKeyEvents) this.dropInput();
    else if (this.TextAfterCursor) this.onSelectionChange();
  },

  endShownComposition(): void {
    if (this.isCompositionShown) this.Api.End_CompositeInput();
    this.isCompositionShown = false;
    this.TextBeforeComposition = '';
  },

  /** Ends a composition with the text that has waited for its fonts. */
  enterLateComposition(codes: readonly number[], codesRemove: readonly number[]): void {
    const composed = codePointsOf(this.Text.slice(this.TextBeforeComposition.length));
    const kept = composed.length - codesRemove.length;
    const isWithin = kept >= 0 && !codes.some((code) => code < 32);
    if (isWithin) this.Api.Replace_CompositeText([...composed.slice(0, kept), ...codes]);
    this.endShownComposition();
    if (!isWithin) this.addTextCodes(codes, codesRemove);
  },

  /**
   * A press or a command is about to take the cursor elsewhere, or to change what was composed. That stays as it is, and
   * the keyboard begins anew: phones compose every word. Letters that wait for their fonts belong where they were typed,
   * too.
   */
  endComposition(): void {
    const { HtmlArea: area } = this;
    if (!area) return;
    if (!this.IsComposition) {
      this.flush();
      return;
    }
    const isFocused = document.activeElement === area;
    if (isFocused) area.blur();
    this.onCompositionEnd();
    this.flush();
    if (isFocused) area.focus({ preventScroll: true });
  },

  /**
   * Works out what the keyboard changed, and hands it to `enter`, which answers whether the text must wait. Until it is
   * entered, `Text` stays as the document has it, and the next call finds the difference again.
   */
  takeInput(enterText: (codes: readonly number[], codesRemove: readonly number[]) => boolean): void {
    if (this.isHeld) return;
    const enter: typeof enterText = (codes, codesRemove) => {
      try {
        return enterText(codes, codesRemove);
      } catch (error) {
        this.forgetInput();
        throw error;
      }
    };
    if (this.keyPressInput) {
      if (enter(codePointsOf(this.keyPressInput), [])) return;
      this.keyPressInput = '';
      this.checkText();
      return;
    }
    const field = this.readField();
    if (this.IsComposition) {
      this.takeComposition(field.before + field.after, field.after, enter);
      return;
    }
    if (field.isGuardGone) {
      // The user deleted all that the element knows. Only where that was nothing, more of the document goes.
      if (this.Text) this.Api.CorrectEnterText(codePointsOf(this.Text), []);
      else this.pressKey(Key.Backspace);
      this.writeField('');
      this.checkText();
      if (field.before) this.Api.EnterText(codePointsOf(field.before));
      return;
    }
    this.followCursor(field.after);
    const { Text: text } = this;
    const before = field.before + field.after.slice(0, field.after.length - this.TextAfterCursor.length);
    const same = commonLength(text, before);
    if (same === text.length && same === before.length) return;
    const entered = before.slice(same);
    if (enter(codePointsOf(entered), codePointsOf(text.slice(same)))) return;
    this.Text = before;
    this.joinSpaces(entered);
  },

  /**
   * Keyboards put a space behind a word that they have proposed. Where one stands there already, as behind a word that was
   * typed over, the cursor goes behind that instead.
   */
  joinSpaces(entered: string): void {
    if (isMobile() && endsBehindWord.test(entered)) this.Api.joinSpaces();
  },

  /** What the document could not take is gone: else each further key would bring it again, and fail with it. */
  forgetInput(): void {
    const { isCompositionShown } = this;
    this.keyPressInput = '';
    this.IsComposition = false;
    this.isCompositionShown = false;
    this.TextBeforeComposition = '';
    this.writeField(this.Text);
    if (isCompositionShown) this.Api.End_CompositeInput();
  },

  /** The composition may take in text that stands already: keyboards compose a word again to correct it. */
  takeComposition(
    whole: string,
    after: string,
    enter: (codes: readonly number[], codesRemove: readonly number[]) => boolean,
  ): void {
    if (!whole.endsWith(this.TextAfterCursor)) {
      // The rest of the word behind the cursor is composed, too.
      if (this.isCompositionShown) this.Api.End_CompositeInput();
      this.isCompositionShown = false;
      this.followCursor(after);
      this.TextBeforeComposition = this.Text;
    }
    const { TextBeforeComposition: committed, TextAfterCursor: behind } = this;
    const text = whole.endsWith(behind) ? whole.slice(0, whole.length - behind.length) : whole;
    if (text !== this.Text) {
      const start = Math.min(committed.length, commonLength(committed, text));
      const composed = text.slice(start);
      if (enter(codePointsOf(composed), codePointsOf(committed.slice(start)))) return;
      this.TextBeforeComposition = committed.slice(0, start);
      this.Text = text;
    }
    const start = this.TextBeforeComposition.length;
    const cursor = whole.length - after.length;
    if (this.isCompositionShown && cursor >= start && cursor < text.length) {
      this.Api.Set_CursorPosInCompositeText(codePointsOf(text.slice(start, cursor)).length);
    }
  },

  compositeReplace(codes: readonly number[], codesRemove: readonly number[] = []): void {
    const { Api: api } = this;
    if (codesRemove.length > 0) {
      if (this.isCompositionShown) {
        api.Replace_CompositeText([]);
        api.End_CompositeInput();
        this.isCompositionShown = false;
      }
      if (codes.length === 0) api.CorrectEnterText(codesRemove, []);
    }
    if (!this.isCompositionShown) {
      if (codes.length === 0) return;
      api.Begin_CompositeInput(codesRemove);
      this.isCompositionShown = true;
    }
    api.Replace_CompositeText(codes);
  },

  addTextCodes(codes: readonly number[], codesRemove: readonly number[] = []): void {
    const { Api: api } = this;
    if (codesRemove.length === 1 && codes.length === 0) {
      // A single Backspace does more than delete: it clears a selection or takes a paragraph out of a list.
      this.pressKey(Key.Backspace);
      return;
    }
    let removed = codesRemove;
    let line: number[] = [];
    const enterLine = (): void => {
      if (removed.length > 0) api.CorrectEnterText(removed, line);
      else if (line.length > 0) api.EnterText(line);
      removed = [];
      line = [];
    };
    for (const code of codes) {
      if (code !== newLine && code !== tab) {
        line.push(code);
        continue;
      }
      enterLine();
      this.pressKey(code === tab ? Key.Tab : Key.Enter);
    }
    enterLine();
  },

  /** Keyboards move the cursor by gestures, of which only the element knows. */
  followCursor(after: string): void {
    if (after === this.TextAfterCursor) return;
    const whole = this.Text + this.TextAfterCursor;
    // Text behind the cursor was changed: the cursor goes to the end, where everything can be typed anew.
    const rest = whole.endsWith(after) ? after : '';
    const before = whole.slice(0, whole.length - rest.length);
    const passed = before.length - this.Text.length;
    if (passed) this.Api.moveCursorBy(passed);
    this.Text = before;
    this.TextAfterCursor = rest;
  },

  onSelectionChange(): void {
    if (!isMobile() || this.IsComposition || this.isHeld || document.activeElement !== this.HtmlArea) return;
    if (performance.now() - this.focusTime < focusDuration) return;
    const { before, after, isGuardGone } = this.readField();
    if (!isGuardGone && before + after === this.Text + this.TextAfterCursor) this.followCursor(after);
  },

  /** A search, say, takes the cursor elsewhere next: what waits for its fonts would go there. */
  onBlur(): void {
    this.onCompositionEnd();
    if (this.hasWaiting()) this.flush();
  },

  onFocus(): void {
    this.focusTime = performance.now();
    if (this.isNoClearOnFocus) return;
    if (this.checkClearTextOnFocusTimerId !== -1) clearTimeout(this.checkClearTextOnFocusTimerId);
    // Later, because who gives the focus may still be moving the cursor of the document.
    this.checkClearTextOnFocusTimerId = setTimeout(() => {
      this.checkClearTextOnFocusTimerId = -1;
      this.checkText();
    }, 0);
  },
});
