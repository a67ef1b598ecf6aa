/*
 * Has a screen reader speak by changing the text of one live region on the page. `setEnabled`
 * makes and removes the region; `speech` turns a command into text and passes it on to `write`,
 * which puts it there. Since a region is read when its text changes, the `_setValue` methods
 * differ in how they get the same text read twice and in when they write. Delayed writes share a
 * single timer.
 */
import { KweBrowser } from '../../base/browser.ts';
import { g_inputContext } from '../../base/globals.ts';
import { inputMethodAddInitEvent } from '../input/initEvents.ts';
import { type SpeechCommand, type SpeechObject, speechText } from './descriptions.ts';

/**
 * Milliseconds for which the region stays empty before the same text returns.
 */
const rewriteDelay = 50;
const timeoutDelay = 5000;

/** Owns the live region: an invisible element that assistive technology reads aloud whenever its text changes. */
export class CWorkerSpeech {
  isEnabled = false;
  speechElement: HTMLElement | null = null;
  isLogEnabled = false;
  /**
   * -1 stands for no write waiting.
   */
  timerSetValue: ReturnType<typeof setTimeout> | -1 = -1;
  value = '';
  /**
   * Whether the last text written by `_setValuePermanentlyDiffEqual` carried the addition.
   */
  valueEqualAddon = false;
  /** Where the region stands in editors without a hidden text input. */
  parent: HTMLElement | null = null;
  /** Makes a repeated text differ from the last, so that it is read again. */
  equalAddon = KweBrowser.isMacOs ? '\n' : '\u00a0';

  setEnabled(isEnabled: boolean): void {
    if (this.isEnabled === isEnabled) return;
    const parent = g_inputContext?.HtmlDiv ?? this.parent;
    if (!parent) {
      // Without a place for the region the call is put off until the input exists. `isEnabled` is
      // still unchanged then, so the later call does not stop at the comparison above.
      inputMethodAddInitEvent(() => this.setEnabled(isEnabled));
      return;
    }
    this.isEnabled = isEnabled;
    if (isEnabled) {
      this.speechElement = this.makeRegion();
      parent.append(this.speechElement);
    } else {
      // A delayed write must not outlive the region.
      this.cancelTimer();
      g_inputContext?.HtmlArea?.removeAttribute('aria-describedby');
      this.speechElement?.remove();
      this.speechElement = null;
    }
  }

  private makeRegion(): HTMLElement {
    const region = document.createElement('div');
    region.id = 'area_id_screen_reader';
    // Transparent and not hidden: hidden elements are not read.
    region.style.cssText = 'position: absolute; left: 0; top: 0; z-index: -2; opacity: 0; white-space: pre-wrap';
    region.setAttribute('role', 'region');
    region.setAttribute('aria-label', '');
    region.setAttribute('aria-live', 'assertive');
    // Atomic has the whole text read and not only the part that changed. Firefox on Windows goes
    // without the attribute.
    if (!(KweBrowser.isMozilla && KweBrowser.isWindows)) region.setAttribute('aria-atomic', 'true');
    region.setAttribute('aria-hidden', 'false');
    return region;
  }

  /**
   * Silent while an input method is composing. Without an input context only the switch counts.
   */
  isSpeechEnabled(): boolean {
    return this.isEnabled && !g_inputContext?.isCompositionProcess();
  }

  speech(type: SpeechCommand, object: SpeechObject): void {
    // While speech is off the text is dropped, not kept for later.
    if (this.isSpeechEnabled()) this._setValue(speechText(type, object));
  }

  private write(text: string): void {
    if (this.speechElement) this.speechElement.textContent = text;
    this._log(text);
  }

  private cancelTimer(): void {
    if (this.timerSetValue !== -1) clearTimeout(this.timerSetValue);
    this.timerSetValue = -1;
  }

  /**
   * Does not clear an earlier timer, so callers run `cancelTimer` first.
   */
  private writeLater(write: () => void, delay: number): void {
    this.timerSetValue = setTimeout(() => {
      this.timerSetValue = -1;
      write();
    }, delay);
  }

  _setValue(value: string): void {
    this._setValuePermanentlyDiffEqual(value);
  }

  _setValuePermanently(value: string): void {
    this.write(value);
  }

  _setValuePermanentlyDiffEqual(value: string): void {
    // Repeats alternate: "A" three times is written as "A", "A" with the addition, and "A" again,
    // so each differs from the one before. Another text starts over without the addition.
    this.valueEqualAddon = value === this.value && !this.valueEqualAddon;
    this.value = value;
    this.write(this.valueEqualAddon ? value + this.equalAddon : value);
  }

  /** Empties the region before it writes the same text again. */
  _setValueWithCheckEqual(value: string): void {
    this.cancelTimer();
    // Compares with what the region holds now, including any addition, and not with `value`.
    if (value !== this.speechElement?.textContent) {
      this.write(value);
      return;
    }
    this.write('');
    // An empty text is already in place after the line above and needs no second write.
    if (value) this.writeLater(() => this.write(value), rewriteDelay);
  }

  _setValueWithTimeout(value: string): void {
    // A new call replaces the one still waiting, so of several within five seconds only the last
    // is read.
    this.cancelTimer();
    this.writeLater(() => this._setValuePermanentlyDiffEqual(value), timeoutDelay);
  }

  _log(message: string): void {
    if (this.isLogEnabled) console.log(`[speech]: ${message}`);
  }
}

/**
 * The shared instance. It stays silent until `setEnabled(true)` has found a place for the region.
 */
export const SpeechWorker = new CWorkerSpeech();
