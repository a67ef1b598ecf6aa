import { whenFree } from '#pravik/common/view/whenFree.ts';
import { enterControl } from '../component/FocusManager.ts';
import { ModalWindow } from '../component/modalMask.ts';
import { isVisible } from '../core/dom.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { browser } from '../util/browserCheck.ts';
import { getBoundingClientRect } from '../util/geometry.ts';
import { Locale } from '../util/Locale.ts';
import { loadConfig } from '../util/page.ts';
import {
  back,
  controlsOf,
  fileMenuPanel,
  type HintSection,
  isDocumentNext,
  isSectionOpen,
  mainControlOf,
  opensSection,
  sectionOf,
  takesText,
  waitForControls,
} from './hintControls.ts';
import { getLetters, type LetterLists, letterOnKey, lettersOf } from './hintLetters.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    HintManager: typeof HintManager;
  }
}

/** The engine takes the keys of the page, except while letters are typed here. */
export interface KeyEventsOwner {
  kwe_enableKeyEvents(enabled: boolean): void;
}

interface Hint {
  control: HTMLElement;
  letters: string;
  bubble: HTMLElement;
}

const lettersFolder = '../../common/main/resources/alphabetletters/';
const forgetLettersMs = 5000;
const lateParts = 300;
const longestWaitMs = 3000;
/** These lead from control to control. */
const walkKeys = /^(Tab|Arrow.+)$/;
/** How far the bubble stands off its control, in pixels. */
const offsets: Record<string, number> = { small: 4, medium: 8, big: 14 };

/** What is scrolled away has no place for its letters. */
function isInWindow(control: HTMLElement): boolean {
  const { top, bottom, left, right } = getBoundingClientRect(control);
  return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;
}

/** Letters over the controls: typing them reaches a control without a mouse. Alt shows them. */
export class HintManagerService {
  private _currentLevel = 0;
  private _currentSection: HintSection;
  private _currentHints: Hint[] = [];
  private _hintVisible = false;
  private _inputLetters = '';
  /** What was typed before the letters that it is meant for are shown; null while nothing is waited for. */
  private early: string[] | null = null;
  private alphabet: Promise<void> | null = null;
  private _arrAlphabet: readonly string[] = [];
  private _arrQwerty: readonly string[] = [];
  private _arrEnQwerty: readonly string[] = [];
  private _isEditDiagram = false;
  private isInternalEditorLoading = false;
  private isLocked = false;
  private isAltAlone = false;
  /** What was reached last and has shown further controls. */
  private opener: HTMLElement | null = null;
  private timer = 0;
  private api: KeyEventsOwner | null = null;

  constructor(private readonly page: Document) {
    this._currentSection = page;
  }

  init(api: KeyEventsOwner): void {
    this.api = api;
    whenFree(() => void this.readAlphabet());
    // Ahead of everybody else: while hints are shown, keys mean nothing but letters.
    this.page.addEventListener('keydown', (event) => this.onKeyDown(event), true);
    this.page.addEventListener('keyup', (event) => this.onKeyUp(event), true);
    this.page.addEventListener(
      'pointerdown',
      () => {
        // The key is held for what the pointer does.
        this.isAltAlone = false;
        this._clearHints(true);
      },
      true,
    );
    NotificationCenter.on('app:ready', (config?: { isEditDiagram?: boolean; isEditOle?: boolean }) => {
      this._isEditDiagram = Boolean(config?.isEditDiagram || config?.isEditOle);
    });
  }

  isHintVisible(): boolean {
    return this._hintVisible;
  }

  /** A nested editor that loads takes over the keyboard soon. */
  setInternalEditorLoading(isLoading: boolean): void {
    this.isInternalEditorLoading = isLoading;
  }

  /** Who asks for the letters before the page had time to read them has them read at once. */
  private readAlphabet(): Promise<void> {
    return (this.alphabet ??= this._getAlphabetLetters(Locale.getCurrentLanguage()));
  }

  async _getAlphabetLetters(lang: string): Promise<void> {
    const read = (name: string): Promise<LetterLists> =>
      new Promise((resolve) => {
        void loadConfig(lettersFolder + name, (lists) => resolve(lists === 'error' ? {} : (lists as LetterLists)));
      });
    const [alphabets, keyboards] = await Promise.all([read('alphabetletters.json'), read('qwertyletters.json')]);
    const [code, alphabet] = lettersOf(alphabets, lang);
    this._arrAlphabet = alphabet;
    this._arrEnQwerty = keyboards['en'] ?? [];
    this._arrQwerty = keyboards[code] ?? this._arrEnQwerty;
    // Without a connection there was nothing to read: the next time there may be.
    if (alphabet.length === 0) this.alphabet = null;
  }

  private onKeyDown(event: KeyboardEvent): void {
    this.isAltAlone = event.key === 'Alt' && !event.repeat;
    if (event.key === 'Alt' || !(this._hintVisible || this.early) || !this.answer(event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  /** Whether the key belongs to the hints. */
  private answer(key: string): boolean {
    const isLetter = key.length === 1;
    const isStep = walkKeys.test(key) && isDocumentNext();
    // The file menu closes by this key.
    const closesMenu = key === 'Escape' && this._currentLevel === 1 && fileMenuPanel() !== null;
    if (this.early && (isLetter || (isStep && !this._hintVisible))) this.early.push(key);
    else if (key === 'Escape' && !closesMenu) this.goBack();
    else if (isLetter) this.type(key);
    else if (isStep) this.walk();
    else {
      this._clearHints(true);
      return false;
    }
    return true;
  }

  /** Keeps what is typed until the letters are there. The answer tells whether somebody still waits for them. */
  private keepEarly(): () => boolean {
    const early: string[] = [];
    this.early = early;
    return () => this.early === early;
  }

  private answerEarly(): void {
    const keys = this.early ?? [];
    this.early = null;
    for (const key of keys) if (this._hintVisible) this.answer(key);
  }

  private onKeyUp(event: KeyboardEvent): void {
    if (event.key !== 'Alt' || !this.isAltAlone || this.isInternalEditorLoading || ModalWindow.isVisible()) return;
    this.isAltAlone = false;
    event.preventDefault();
    if (this._hintVisible || this.early) this._clearHints(true);
    else void this.begin();
  }

  private async begin(): Promise<void> {
    this._currentLevel = fileMenuPanel() ? 1 : 0;
    this._setCurrentSection(null);
    const isWanted = this.keepEarly();
    // On a line that hangs, nobody types into nowhere for ever.
    await Promise.race([this.readAlphabet(), new Promise((resolve) => setTimeout(resolve, longestWaitMs))]);
    if (!isWanted()) return;
    if (ModalWindow.isVisible()) {
      this._clearHints(true);
      return;
    }
    this._showHints();
    this.answerEarly();
  }

  /** Who would rather go from control to control than type letters does so from here. */
  private walk(): void {
    const opener = this._currentLevel > 0 ? this.opener : null;
    // The document gets the keys back when the walk ends.
    this._clearHints(true, true);
    this.isLocked = false;
    Common.UI.ScreenReaderFocusManager?.begin(opener);
  }

  private goBack(): void {
    if (this._currentLevel === 0) {
      this._clearHints(true);
      return;
    }
    this.early = null;
    this.removeBubbles();
    this._currentLevel -= 1;
    this._setCurrentSection(back);
    this._showHints();
  }

  private type(key: string): void {
    // The keyboard may be set to another language than the interface.
    const typed = key.toUpperCase();
    const letter = this._arrAlphabet.includes(typed) ? typed : letterOnKey(typed, this._arrEnQwerty, this._arrQwerty);
    const letters = this._inputLetters + letter;
    const found = this._currentHints.filter((hint) => hint.letters.startsWith(letters));
    if (found.length === 0) return;
    this._inputLetters = letters;
    this.restartTimer();
    for (const hint of this._currentHints) hint.bubble.classList.toggle('hidden', !found.includes(hint));
    if (found[0]!.letters === letters) void this.reach(found[0]!.control);
  }

  private async reach(control: HTMLElement): Promise<void> {
    if (control.closest('.slot-btn-more')) {
      // What the ribbon has no room for gets letters, too.
      control.click();
      this.removeBubbles();
      this._showHints();
      return;
    }
    const goesOn = opensSection(control);
    if (!goesOn) this._clearHints(true);
    // The document has the keys again when a button of the ribbon has done its work.
    const isQuick = !goesOn && control.matches('.toolbar button');
    if (!isQuick) enterControl(control);
    if (!takesText(control) && !(goesOn && isSectionOpen(control))) control.click();
    if (!goesOn) return;
    this.removeBubbles();
    this._currentLevel += 1;
    this.opener = control;
    this._setCurrentSection(control);
    const isWanted = this.keepEarly();
    // Saving and the like close the file menu: what is typed next is text.
    await waitForControls(this._currentSection, this._currentLevel, () => isWanted() && isVisible(control));
    if (!isWanted()) return;
    if (!isVisible(control)) {
      this._clearHints(true);
      return;
    }
    if (control.matches('.btn-category')) this.enterPanel(control);
    this._showHints();
    if (!this._hintVisible) this._clearHints(true);
    // Parts of a panel that come late move the others.
    else setTimeout(() => this.settle(), lateParts);
    this.answerEarly();
  }

  private settle(): void {
    // Who has typed a first letter means one of those that are there.
    if (!this._hintVisible || this._inputLetters) return;
    const known = new Set(this._currentHints.map(({ control }) => control));
    const controls = controlsOf(this._currentSection, this._currentLevel).filter(isInWindow);
    if (controls.length === known.size && controls.every((control) => known.has(control))) {
      this.placeAll();
      return;
    }
    // Some were drawn anew, or have only come now.
    this.collect();
    this._showHints();
  }

  private enterPanel(button: HTMLElement): void {
    const controls = controlsOf(this._currentSection, this._currentLevel);
    const main = mainControlOf(controls, button.closest('#left-menu') !== null);
    if (main) enterControl(main);
  }

  _setCurrentSection(btn: Element | typeof back | null, section?: HintSection): void {
    this._currentSection = section ?? sectionOf(btn, this._currentLevel, this._currentSection, this._isEditDiagram);
  }

  _showHints(): void {
    this._inputLetters = '';
    if (this._currentLevel === 0) NotificationCenter.trigger('toolbar:collapse');
    const isChanging = this._currentLevel === 1 && (fileMenuPanel() || this._isEditDiagram);
    if (this._currentHints.length === 0 || isChanging) this.collect();
    this._hintVisible = this._currentHints.length > 0;
    if (this._hintVisible) {
      this.lockKeyEvents(true);
      this.placeAll();
      this.restartTimer();
    }
    NotificationCenter.trigger('hints:show', this._hintVisible, this._currentLevel);
  }

  /** From the latest letter on: who types the second one of two means no other control. */
  private restartTimer(): void {
    window.clearInterval(this.timer);
    this.timer = window.setInterval(() => this.forgetLetters(), forgetLettersMs);
  }

  private forgetLetters(): void {
    this._inputLetters = '';
    for (const { bubble } of this._currentHints) bubble.classList.remove('hidden');
  }

  /**
   * Gives letters to the controls of the level: their own where they have some, and free ones to the rest. Those that people
   * see already stay, for they may be about to type them.
   */
  private collect(): void {
    const seen = new Map(this._currentHints.map(({ control, letters }) => [control, letters]));
    this.removeBubbles();
    const controls = controlsOf(this._currentSection, this._currentLevel).filter(isInWindow);
    const used = new Map<string, HTMLElement>();
    for (const control of controls) {
      const own = control.getAttribute('data-hint-title')?.toUpperCase();
      const letters = own && letterOnKey(own, this._arrEnQwerty, this._arrQwerty);
      if (letters && !used.has(letters)) used.set(letters, control);
    }
    const titled = new Map([...used].map(([letters, control]) => [control, letters]));
    const taken = new Set(used.keys());
    const most = controls.length + taken.size + seen.size;
    const free = new Set(getLetters(this._arrAlphabet, taken, most)?.filter((letters) => !taken.has(letters)));
    for (const control of controls) {
      const letters = seen.get(control);
      if (letters && !titled.has(control) && free.delete(letters)) titled.set(control, letters);
    }
    const others = free.values();
    this._currentHints = controls.flatMap((control) => {
      const letters = titled.get(control) ?? others.next().value;
      if (!letters) return [];
      control.setAttribute('data-hint-title-lang', letters);
      return [{ control, letters, bubble: element(html`<div class="hint-div" aria-hidden="true">${letters}</div>`) }];
    });
  }

  /** Where small controls stand close together, a bubble that would cover another goes to the other side. */
  private placeAll(): void {
    const placed: DOMRect[] = [];
    for (const hint of this._currentHints) {
      const coversOther = (): boolean => {
        const { left, right, top, bottom } = hint.bubble.getBoundingClientRect();
        return placed.some((one) => left < one.right && right > one.left && top < one.bottom && bottom > one.top);
      };
      this.place(hint);
      if (coversOther()) this.place(hint, true);
      if (coversOther()) this.place(hint);
      placed.push(hint.bubble.getBoundingClientRect());
    }
  }

  private place({ control, bubble }: Hint, isOpposite = false): void {
    control.ownerDocument.body.append(bubble);
    const { left, top, width, height } = getBoundingClientRect(control);
    const direction = control.getAttribute('data-hint-direction') ?? 'bottom';
    const offset = control.getAttribute('data-hint-offset') ?? '';
    const away = offsets[offset] ?? 0;
    const [moveX = 0, moveY = 0] = offset.includes(',') ? offset.split(',').map(Number) : [];
    const side = (before: string, after: string): number =>
      direction.includes(before) ? -1 : direction.includes(after) ? 1 : 0;
    const [x, y] = [side('left', 'right'), side('top', 'bottom') * (isOpposite ? -1 : 1)];
    const { offsetWidth, offsetHeight } = bubble;
    const centre = [left + width / 2 + x * (width / 2 + away), top + height / 2 + y * (height / 2 + away)] as const;
    const inside = (value: number, size: number, most: number): number => Math.max(0, Math.min(value, most - size));
    bubble.style.left = `${inside(centre[0] - offsetWidth / 2 + moveX, offsetWidth, innerWidth)}px`;
    bubble.style.top = `${inside(centre[1] - offsetHeight / 2 + moveY, offsetHeight, innerHeight)}px`;
  }

  private lockKeyEvents(isLocked: boolean): void {
    if (this.isLocked === isLocked) return;
    this.isLocked = isLocked;
    if (isLocked || isDocumentNext()) this.api?.kwe_enableKeyEvents(!isLocked);
  }

  private removeBubbles(): void {
    for (const { bubble } of this._currentHints) bubble.remove();
    this._currentHints = [];
  }

  /** Ends the hints. With `isComplete` the way through the levels starts anew the next time. */
  _clearHints(isComplete = false, leaveLockedKeyEvents = false): void {
    if (browser.ieVersion > 0) return;
    window.clearInterval(this.timer);
    const wasVisible = this._hintVisible;
    this._hintVisible = false;
    this._inputLetters = '';
    this.early = null;
    this.removeBubbles();
    if (!leaveLockedKeyEvents) this.lockKeyEvents(false);
    if (isComplete) this._currentLevel = 0;
    if (!wasVisible) return;
    this.removeStrayBubbles(this.page);
    NotificationCenter.trigger('hints:show', false, this._currentLevel);
  }

  /** A nested editor can have left bubbles behind. */
  private removeStrayBubbles(page: Document): void {
    for (const bubble of page.querySelectorAll('.hint-div')) bubble.remove();
    for (const frame of page.querySelectorAll('iframe')) {
      // Null for a frame of another site.
      if (frame.contentDocument) this.removeStrayBubbles(frame.contentDocument);
    }
  }
}

export const HintManager = new HintManagerService(document);
Common.UI.HintManager = HintManager;
