import { clearMenus } from '../component/dropdownKeys.ts';
import { enterControl } from '../component/FocusManager.ts';
import { ModalWindow } from '../component/modalMask.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import type { KeyEventsOwner } from './HintManager.ts';
import {
  back,
  controlsOf,
  fileMenuPanel,
  type HintSection,
  isDocumentNext,
  isRibbonTab,
  isSectionOpen,
  mainControlOf,
  opensSection,
  sectionOf,
  waitForControls,
} from './hintControls.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    ScreenReaderFocusManager?: ScreenReaderFocusWalk;
  }
}

const sideMenus = ['left-menu', 'right-menu'];
/** Fields and lists have uses for the arrows and Enter. */
const ownKeys = 'input, textarea, [contenteditable="true"], [role="listbox"], [role="tree"], .dataview';
/** What answers its keys itself; the file menu and the panels beside the document don't. */
const openMenu = '[role="menu"]:not(.panel-menu), .open:not(.hint-section)';

/** Escape leads back to the document from wherever nothing else has an answer to it: also from the tabs of sheets. */
function leaveInterface({ key, target, defaultPrevented }: KeyboardEvent): void {
  const place = target instanceof Element && target.closest('#editor_sdk, .kwe-window, [data-hint]');
  const isInDocument = place && place.id === 'editor_sdk';
  if (key !== 'Escape' || defaultPrevented || isInDocument || ModalWindow.isVisible() || fileMenuPanel()) return;
  clearMenus();
  NotificationCenter.trigger('edit:complete');
}

/**
 * Leads the keyboard focus through the interface, for people who hear it rather than see it. F6 begins and ends the walk;
 * Tab and the arrows go on, Enter goes into a section, Escape comes back.
 */
export class ScreenReaderFocusWalk {
  private _currentLevel = 0;
  private _lastLevel = 0;
  private _currentSection: HintSection = document;
  private _lastSection: HintSection = document;
  private _currentControls: HTMLElement[] = [];
  private _currentItemIndex = 0;
  private _focusVisible = false;
  private _isEditDiagram = false;
  private isLocked = false;
  private api: KeyEventsOwner | null = null;

  init(api: KeyEventsOwner): void {
    this.api = api;
    document.addEventListener('keydown', (event) => this.onKeyDown(event), true);
    document.addEventListener('pointerdown', () => this.leave(), true);
    window.addEventListener('keydown', leaveInterface);
    NotificationCenter.on('app:ready', (config?: { isEditDiagram?: boolean; isEditOle?: boolean }) => {
      this._isEditDiagram = Boolean(config?.isEditDiagram || config?.isEditOle);
    });
  }

  /** Begins at the open tab, or among the controls that one has shown. */
  begin(opener: HTMLElement | null): void {
    this._showFocus();
    const index = opener ? this._currentControls.indexOf(opener) : -1;
    if (index < 0) return;
    this._currentItemIndex = index;
    void this.enter();
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (this._focusVisible && this.isOver(event.target as Element)) this.leave();
    if (event.key === 'F6') {
      // A dialog is answered first.
      if (ModalWindow.isVisible()) return;
      if (this._focusVisible) this.finish();
      else this._showFocus();
    } else if (!this._focusVisible || !this.answer(event)) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  }

  /** A control has done its work, and the document, or a dialog, has the keys. */
  private isOver(target: Element): boolean {
    const isOnWay = this._currentControls.some((control) => control.parentElement?.contains(target));
    return target !== document.body && !isOnWay && !target.closest(openMenu);
  }

  /** Whether the key belongs to the walk. */
  private answer({ key, shiftKey, target }: KeyboardEvent): boolean {
    const isField = target instanceof Element && target.closest(ownKeys) !== null;
    const isOpenMenu = target instanceof Element && target.closest(openMenu) !== null;
    if (isOpenMenu) return false;
    if (key === 'Tab') this.move(shiftKey ? -1 : 1);
    else if (key === 'Escape' && this._currentLevel <= 1 && fileMenuPanel()) {
      // The file menu closes by this key.
      this.leave();
      return false;
    } else if (key === 'Escape') this.goBack();
    else if (isField) return false;
    else if (key === 'ArrowRight' || key === 'ArrowDown') this.move(1);
    else if (key === 'ArrowLeft' || key === 'ArrowUp') this.move(-1);
    else if (key === 'Enter' || key === ' ') void this.enter();
    else return false;
    return true;
  }

  private move(step: number): void {
    // What was pressed may have shown others, or taken some away.
    const current = this._currentControls[this._currentItemIndex];
    this._getControls();
    const { length } = this._currentControls;
    if (length === 0) return;
    if (current) this._currentItemIndex = Math.max(this._currentControls.indexOf(current), 0);
    this._currentItemIndex = (this._currentItemIndex + step + length) % length;
    this.focusCurrent();
  }

  private async enter(): Promise<void> {
    const control = this._currentControls[this._currentItemIndex];
    if (!control) return;
    if (!opensSection(control)) {
      control.click();
      return;
    }
    if (!isSectionOpen(control)) control.click();
    this._lastLevel = this._currentLevel;
    this._currentLevel += 1;
    this._setCurrentSection(control);
    this._currentControls = [];
    this._currentItemIndex = 0;
    await waitForControls(this._currentSection, this._currentLevel);
    this._showFocus();
    if (this._currentControls.length === 0) this.goBack();
  }

  private goBack(): void {
    if (this._currentLevel === 0) {
      this.finish();
      return;
    }
    this._lastLevel = this._currentLevel;
    this._currentLevel -= 1;
    this._setCurrentSection(back);
    this._currentControls = [];
    this._showFocus();
  }

  /** Ends the walk where it stands. */
  private leave(): void {
    this._focusVisible = false;
    this._currentLevel = 0;
    this._lastLevel = 0;
    this._currentSection = document;
    this._currentControls = [];
    this._currentItemIndex = 0;
    this.lockKeyEvents(false);
  }

  /** Ends the walk and gives the focus back to the document. */
  private finish(): void {
    this.leave();
    NotificationCenter.trigger('edit:complete');
  }

  _setCurrentSection(btn: Element | typeof back | null, section?: HintSection): void {
    this._lastSection = this._currentSection;
    const isWhole = this._currentLevel === 0 && !this._isEditDiagram && !fileMenuPanel();
    this._currentSection =
      section ?? (isWhole ? document : sectionOf(btn, this._currentLevel, this._currentSection, this._isEditDiagram));
  }

  _getControls(): void {
    this._currentControls = controlsOf(this._currentSection, this._currentLevel);
    for (const control of this._currentControls) if (!control.hasAttribute('tabindex')) control.tabIndex = 0;
  }

  _showFocus(): void {
    const isChanging = this._currentLevel === 1 && (fileMenuPanel() || this._isEditDiagram);
    if (this._currentControls.length === 0 || isChanging) this._getControls();
    this.chooseFirst();
    this.focusCurrent();
    this._focusVisible = this._currentControls.length > 0;
    if (this._focusVisible) this.lockKeyEvents(true);
  }

  /** Where the walk begins on a new level: at what is open there. */
  private chooseFirst(): void {
    if (!this._focusVisible) {
      this.setFocusInActive(fileMenuPanel() ? '.fm-btn.active' : '.ribtab.active');
      return;
    }
    if (this._lastLevel === this._currentLevel) return;
    if (this._currentLevel === 1 && this._currentSection instanceof Element)
      this._setFocusInSideMenu(this._currentSection);
    const id = this._lastSection instanceof Element ? this._lastSection.id : '';
    if (this._currentLevel === 0 || (this._currentLevel === 1 && fileMenuPanel())) {
      if (id === 'toolbar') this.setFocusInActive('.ribtab.active');
      else if (sideMenus.includes(id)) this._setFocusInActiveCategory(id);
      else if (id === 'file-menu-panel') this.setFocusInActive('.fm-btn.active');
    }
    this._lastLevel = this._currentLevel;
  }

  private setFocusInActive(selector: string): void {
    const index = this._currentControls.findIndex((control) => control.closest(selector));
    if (index >= 0) this._currentItemIndex = index;
  }

  _setFocusInSideMenu(menu: Element): void {
    if (!sideMenus.includes(menu.id)) return;
    const main = mainControlOf(this._currentControls, menu.id === sideMenus[0]);
    if (main) this._currentItemIndex = this._currentControls.indexOf(main);
  }

  _setFocusInActiveCategory(id: string): void {
    const index = this._currentControls.findIndex(
      (control) => control.closest('.hint-section')?.id === id && control.matches('.btn-category.active'),
    );
    if (index >= 0) this._currentItemIndex = index;
  }

  private focusCurrent(): void {
    const control = this._currentControls[this._currentItemIndex];
    if (!control) return;
    const tab = isRibbonTab(control) ? control.parentElement! : null;
    // A tab shows its controls as soon as the focus is on it; the file menu would cover the page.
    if (tab && !tab.classList.contains('active') && control.dataset['tab'] !== 'file') control.click();
    enterControl(control);
    control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  private lockKeyEvents(isLocked: boolean): void {
    if (this.isLocked === isLocked) return;
    this.isLocked = isLocked;
    if (isLocked || isDocumentNext()) this.api?.kwe_enableKeyEvents(!isLocked);
  }
}

Common.UI.ScreenReaderFocusManager = new ScreenReaderFocusWalk();
