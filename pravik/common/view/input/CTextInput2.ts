import { KweBrowser } from '../../base/browser.ts';
import { g_inputContext, g_kwe_plugins } from '../../base/globals.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { dispatchKeyDown } from '../pointer/keyboard.ts';
import { _getElementKeyboardDown, isTextField } from './keyboardElements.ts';
import type { EditorKeyEvent, TextInputApi } from './types.ts';
import { typing } from './typing.ts';

export const InputTextElementType = { TextArea: 0, ContentEditableDiv: 1 } as const;
export type InputTextElementType = (typeof InputTextElementType)[keyof typeof InputTextElementType];

const moveDelay = 20;

const groups = [typing] as const;

/**
 * The hidden text element that holds the focus while the user works in the document, and what was typed there.
 *
 * The element keeps the text around the cursor as the document has it. Whatever a keyboard does (typing, swiping,
 * correcting a word that stands already, composing, dictating) changes that text; the difference is what the document
 * is told. No key codes are needed for it, which on-screen keyboards do not send.
 */
export interface CTextInput2 extends MethodsIn<typeof groups> {}
export class CTextInput2 {
  readonly Api: TextInputApi;
  TargetId: string | null = null;
  HtmlDiv: HTMLElement | null = null;
  HtmlArea: HTMLTextAreaElement | HTMLElement | null = null;
  readonly ElementType: InputTextElementType;
  FixedPosCheckElementX = 0;
  FixedPosCheckElementY = 0;
  TargetOffsetY = 0;
  HtmlAreaOffset = 50;
  HtmlAreaWidth = 200;
  /** The text before the cursor, as the document has it. */
  Text = '';
  /** The part of it that stands before the running composition. */
  TextBeforeComposition = '';
  IsComposition = false;
  IsDisableKeyPress = false;
  nativeFocusElement: Element | null = null;
  nativeFocusElementNoRemoveOnElementFocus = false;
  isNoClearOnFocus = false;
  isGlobalDisableFocus = false;
  ReadOnlyCounter = 0;
  /** Characters of keys that the element could not take, being read-only. */
  keyPressInput = '';
  /** Lists that help with the input, such as suggestions beside the cursor, by the ids of their elements. */
  isInputHelpers: Record<string, boolean> = {};
  isInputHelpersPresent = false;
  isHardCheckKeyboard = KweBrowser.isSailfish;
  virtualKeyboardClickTimeout: ReturnType<typeof setTimeout> | -1 = -1;
  virtualKeyboardReadOnly_ShowKeyboard = KweBrowser.isAndroid && KweBrowser.isMozilla;
  checkClearTextOnFocusTimerId: ReturnType<typeof setTimeout> | -1 = -1;
  isDisableKeyboard = false;
  moveAccurateInfo: { id: ReturnType<typeof setTimeout> | -1; x: number; y: number } = { id: -1, x: 0, y: 0 };

  /** The text behind the cursor: there is some once a keyboard moved the cursor back. */
  TextAfterCursor = '';
  /** The document can't take any text yet. */
  isHeld = false;
  /** The document shows the running composition. */
  isCompositionShown = false;
  /** The editor was given the key that is down: what the browser then does of its own is not wanted. */
  isKeyGiven = false;
  focusTime = 0;
  /** The document is taking a text right now. */
  isEntering = false;
  private hasKeys = true;

  constructor(api: TextInputApi) {
    this.Api = api;
    const isBlock = KweBrowser.isSafariMobile && api.editorId === c_oEditorId.Word;
    this.ElementType = isBlock ? InputTextElementType.ContentEditableDiv : InputTextElementType.TextArea;
  }

  get InterfaceEnableKeyEvents(): boolean {
    return this.hasKeys;
  }
  /** What was typed before a dialog or a menu took the keys was meant for the document, though it waits for its fonts. */
  set InterfaceEnableKeyEvents(value: boolean) {
    if (!value && this.hasWaiting()) this.flush();
    this.hasKeys = value;
  }

  get isEditableBlock(): boolean {
    return this.ElementType === InputTextElementType.ContentEditableDiv;
  }

  isCompositionProcess(): boolean {
    return this.IsComposition;
  }

  /** Enters text, once its fonts are there. Returns whether they must be loaded first. */
  checkTextInput(codes: readonly number[], codesRemove: readonly number[] = []): boolean {
    if (FontPickerByCharacter.checkTextLight(codes, true)) {
      FontPickerByCharacter.loadFonts(this, function () {
        this.onInput({
          type: this.IsComposition ? 'compositionupdate' : 'input',
          preventDefault() {},
          stopPropagation() {},
        });
      });
      return true;
    }
    this.enterCodes(codes, codesRemove);
    return false;
  }

  enterCodes(codes: readonly number[], codesRemove: readonly number[]): void {
    this.isEntering = true;
    try {
      if (this.IsComposition) this.compositeReplace(codes, codesRemove);
      else if (this.isCompositionShown) this.enterLateComposition(codes, codesRemove);
      else this.addTextCodes(codes, codesRemove);
    } finally {
      this.isEntering = false;
    }
  }

  /** Replays a key press at another element. Returns whether it was taken there. */
  emulateNativeKeyDown(event: EditorKeyEvent, target?: EventTarget): boolean {
    const element = target ?? _getElementKeyboardDown(this.nativeFocusElement, 3);
    return element ? dispatchKeyDown(element, event.keyCode, event) : false;
  }

  /** Tells that a list that helps with the input opened or closed. */
  setInputHelper(id: string, isActive: boolean): void {
    if (isActive) this.isInputHelpers[id] = true;
    else delete this.isInputHelpers[id];
    this.isInputHelpersPresent = Object.keys(this.isInputHelpers).length > 0;
  }

  /** Offers a key to the open lists: they take the arrows, say, though the editor holds the focus. */
  isKeyOfHelper(event: EditorKeyEvent): boolean {
    if (!this.isInputHelpersPresent) return false;
    return Object.keys(this.isInputHelpers).some((id) => {
      const element = document.getElementById(id);
      return element !== null && this.emulateNativeKeyDown(event, element);
    });
  }

  private set isReadOnly(value: boolean) {
    if (this.HtmlArea && 'readOnly' in this.HtmlArea) this.HtmlArea.readOnly = value;
  }

  get isReadOnly(): boolean {
    return Boolean(this.HtmlArea && 'readOnly' in this.HtmlArea && this.HtmlArea.readOnly);
  }

  setReadOnlyWrapper(value: boolean): void {
    const isDisabled = this.isDisableKeyboard || value;
    if (!this.isEditableBlock) {
      this.isReadOnly = isDisabled;
      return;
    }
    if (!this.HtmlArea) return;
    this.HtmlArea.contentEditable = isDisabled ? 'false' : 'true';
    const main = document.getElementById('area_id_main');
    if (main) main.style.pointerEvents = isDisabled ? 'none' : 'auto';
    if (isDisabled && document.activeElement === this.HtmlArea) this.HtmlArea.blur();
  }

  /** Counts those who want the input read-only: it takes text again when the last is done. */
  setReadOnly(isLock: boolean): void {
    this.ReadOnlyCounter = Math.max(0, this.ReadOnlyCounter + (isLock ? 1 : -1));
    this.setReadOnlyWrapper(this.ReadOnlyCounter > 0);
  }

  /** Gives the keyboard to the editor, or lets the interface have it. */
  setInterfaceEnableKeyEvents(value: boolean): void {
    if (!value && this.isEditableBlock && document.activeElement === this.HtmlArea) return;
    this.InterfaceEnableKeyEvents = value;
    if (!value) return;
    const focusedId = document.activeElement?.id;
    if (focusedId && (focusedId === 'area_id' || g_kwe_plugins?.checkRunnedFrameId(focusedId))) return;
    if (!this.isGlobalDisableFocus) this.getFocusElement()?.focus({ preventScroll: true });
  }

  getFocusElement(): HTMLElement | null {
    return this.HtmlArea;
  }

  /** Whether a text field of the interface has the focus. It gives the focus up: the next touch belongs to the editor. */
  externalChangeFocus(): boolean {
    const focused = document.activeElement;
    if (!focused || focused === this.HtmlArea || !isTextField(focused)) return false;
    // A field over the pages is a part of the document: the same touch goes on to the next one.
    const isInDocument = focused.parentElement?.contains(this.HtmlArea) === true;
    (focused as HTMLElement).blur();
    return !isInDocument;
  }

  /** A finger has chosen something in the document: keys are no longer for the list or the button that had the focus. */
  leaveInterface(): void {
    const { activeElement: focused } = document;
    if (focused instanceof HTMLElement && focused !== this.HtmlArea && !isTextField(focused)) focused.blur();
  }

  moveAccurate(x: number, y: number): void {
    const info = this.moveAccurateInfo;
    if (info.id !== -1) clearTimeout(info.id);
    info.x = x;
    info.y = y;
    info.id = setTimeout(() => {
      info.id = -1;
      g_inputContext?.move(info.x, info.y);
    }, moveDelay);
  }

  /** Follows the cursor: input methods show their windows where the element is. */
  move(x?: number, y?: number): void {
    if (this.Api.isUseOldMobileVersion()) return;
    const target = this.TargetId ? document.getElementById(this.TargetId) : null;
    if (!target) return;
    this.checkText();
    // The styles are read first: a cursor that blinks has no box while it is hidden.
    const { style } = target;
    const length = (value: string, otherwise: number): number => {
      const pixels = Number.parseFloat(value);
      return Number.isNaN(pixels) ? otherwise : pixels;
    };
    let left = x || length(style.left, target.offsetLeft);
    let top = (y || length(style.top, target.offsetTop)) + length(style.height, target.offsetHeight);
    if (KweBrowser.isSafariMobile) {
      if (this.isEditableBlock) return;
      left = -100;
    }
    if (this.Api.editorId === c_oEditorId.Presentation) {
      const offset = this.Api.getTextInputOffset();
      left += offset.X;
      top += offset.Y;
    }
    if (this.HtmlDiv) {
      this.HtmlDiv.style.left = `${left + this.FixedPosCheckElementX}px`;
      this.HtmlDiv.style.top = `${top + this.FixedPosCheckElementY + this.TargetOffsetY + this.HtmlAreaOffset}px`;
    }
    if (this.HtmlArea) this.HtmlArea.scrollTop = this.HtmlArea.scrollHeight;
    g_kwe_plugins?.onPluginEvent('onTargetPositionChanged');
  }

  /** Keeps the on-screen keyboard down for the tap that follows. */
  preventVirtualKeyboard(_event?: unknown): void {
    if (this.isHardCheckKeyboard || !KweBrowser.isAndroid) return;
    this.setReadOnlyWrapper(true);
    if (this.virtualKeyboardReadOnly_ShowKeyboard) return;
    if (this.virtualKeyboardClickTimeout !== -1) clearTimeout(this.virtualKeyboardClickTimeout);
    this.virtualKeyboardClickTimeout = setTimeout(() => {
      this.virtualKeyboardClickTimeout = -1;
      this.setReadOnlyWrapper(this.ReadOnlyCounter > 0);
    }, 1);
  }

  showKeyboard(): void {
    if (this.virtualKeyboardReadOnly_ShowKeyboard && this.isReadOnly) this.setReadOnlyWrapper(false);
    if (this.isEditableBlock) {
      this.setReadOnlyWrapper(false);
      // The touch that asks for the keyboard is kept from the block, which therefore gets no focus by itself.
      if (!this.isDisableKeyboard) this.HtmlArea?.focus({ preventScroll: true });
      return;
    }
    if (this.Api.kwe_IsFocus()) this.getFocusElement()?.focus({ preventScroll: true });
    else this.Api.kwe_enableKeyEvents(true);
  }

  /** Phones show the keyboard that fits what is to be written, and say on it what Enter does. */
  setKeyboard(mode: string, isNextByEnter: boolean): void {
    const { HtmlArea: area } = this;
    const wanted = {
      inputmode: mode === 'text' ? null : mode,
      enterkeyhint: isNextByEnter ? 'next' : null,
      autocapitalize: mode === 'email' || mode === 'url' ? 'none' : 'sentences',
    };
    for (const [name, value] of Object.entries(wanted)) {
      if (!area || area.getAttribute(name) === value) continue;
      if (value === null) area.removeAttribute(name);
      else area.setAttribute(name, value);
    }
  }

  /** Switches the keyboard on where focus alone does not raise it. */
  enableVirtualKeyboard_Hard(): void {
    if (!this.isHardCheckKeyboard) return;
    this.setReadOnlyWrapper(false);
    const { virtualKeyboard } = navigator as { virtualKeyboard?: { show(): void } };
    virtualKeyboard?.show();
  }

  checkViewMode(): void {
    const { Api: api } = this;
    const isDisabled =
      Boolean(api.isViewMode) ||
      (api.editorId !== c_oEditorId.Word && api.isRestrictionView() && !api.isRestrictionForms());
    if (isDisabled === this.isDisableKeyboard) return;
    this.isDisableKeyboard = isDisabled;
    this.setReadOnlyWrapper(false);
  }
}

addMethods(CTextInput2, groups);
