import type { SpecialPasteOption } from '../../common/base/codes/clipboard.ts';
import { CollaborativeEditing, History, setCheckSymbols, setSpecialPasteHelper } from '../../common/base/globals.ts';
import type { PasteOptions } from '../../common/base/services.ts';

/** The ways to paste again that the button offers. */
export class SpecialPasteShowOptions {
  options: readonly SpecialPasteOption[] | null = null;
  /** The lower end of what was pasted, in pixels of the view. */
  place: { X: number; Y: number } | null = null;
  /** The same where it doesn't move: on its page, or the cells. */
  origin: unknown = null;
  /** The interface knows of it as it is. */
  isShown = false;

  isClean(): boolean {
    return this.options === null;
  }
  kwe_getOptions(): readonly SpecialPasteOption[] | null {
    return this.options;
  }
  kwe_getPlace(): { X: number; Y: number } | null {
    return this.place;
  }
}

/** What the button asks of an editor. */
export interface SpecialPasteApi {
  kwe_ShowSpecialPasteButton(info: SpecialPasteShowOptions): void;
  /** Shows the button beside what was pasted; answers whether that has a place. */
  kwe_specialPasteShowButton?(): boolean;
  kwe_hideSpecialPasteButton(): void;
}

/** The last paste, made to be done again in another way. */
export type RepeatPaste = () => void;

/** The button beside what was pasted. It comes when the layout has reached that, and goes with the next change. */
export class CSpecialPasteHelper implements PasteOptions {
  Api: SpecialPasteApi | null = null;
  /** The way in which the paste that runs was asked for. */
  specialPasteProps: SpecialPasteOption | null = null;
  specialPasteStart = false;
  pasteStart = false;
  buttonInfo = new SpecialPasteShowOptions();
  showSpecialPasteButton = false;
  showButtonIdParagraph: string | null = null;
  endRecalcDocument = false;
  doNotShowButton = false;
  visiblePasteButton = true;
  bIsEndTransaction = false;
  isPasteOptions = false;
  specialPasteData: { repeat?: RepeatPaste } = {};
  /** What was recorded last before the paste. */
  private itemBefore: object | null = null;

  Paste_Process_Start(): void {
    this.pasteStart = true;
    this.itemBefore = History.GetLastItem?.() ?? null;
  }

  /** Whether the last paste can be done again in another way. It can't once something else is the last step. */
  get isOffered(): boolean {
    return !this.buttonInfo.isClean();
  }

  /** Pastes again what was pasted last, in the chosen way; the first paste is taken back. */
  Special_Paste_Start(option: SpecialPasteOption, undo: () => void): void {
    const { repeat } = this.specialPasteData;
    if (!repeat || !this.isOffered) return;
    this.specialPasteStart = true;
    this.specialPasteProps = option;
    undo();
    this.pasteStart = true;
    repeat();
  }

  Special_Paste_End(): void {
    this.specialPasteStart = false;
  }

  /** Somebody has stopped a paste before anything of it was there. */
  Paste_Process_Stop(): void {
    this.pasteStart = false;
    this.specialPasteProps = null;
    this.Special_Paste_End();
  }

  Paste_Process_End(isCheckingEnd = false): void {
    const { Api: api } = this;
    if (!api) return;
    setCheckSymbols(false);
    // Another way to paste begins with an undo: there is none after a paste that was refused or changed nothing.
    const item = History.GetLastItem?.() ?? null;
    if (item === this.itemBefore) {
      this.SpecialPasteButton_Hide();
      this.isPasteOptions = false;
    }
    this.itemBefore = null;
    this.pasteStart = false;
    this.specialPasteProps = null;
    // A later paste, or another way to paste, may take another place.
    this.buttonInfo.origin = null;
    if (this.specialPasteStart) {
      this.Special_Paste_End();
      if (this.isPasteOptions) this.SpecialPasteButton_Show();
      else if (!this.buttonInfo.isClean()) {
        this.buttonInfo.options = null;
        api.kwe_ShowSpecialPasteButton(this.buttonInfo);
      }
    } else this.SpecialPasteButton_Show();
    this.isPasteOptions = false;
    if (!isCheckingEnd || this.endRecalcDocument) this.doNotShowButton = false;
    if (this.bIsEndTransaction) {
      this.bIsEndTransaction = false;
      (History as { EndTransaction?(): void }).EndTransaction?.();
    }
  }

  SpecialPasteButtonById_Show(): void {
    if (!this.pasteStart) this.endRecalcDocument = true;
    if (!this.showButtonIdParagraph || this.pasteStart) return;
    const { Api: api } = this;
    if (!api?.kwe_specialPasteShowButton || this.doNotShowButton || !this.visiblePasteButton) {
      if (this.doNotShowButton) this.showButtonIdParagraph = null;
      this.doNotShowButton = false;
      return;
    }
    // Where it stands is known when this part of the layout is done.
    queueMicrotask(() => {
      this.buttonInfo.origin = null;
      if (api.kwe_specialPasteShowButton?.()) this.showSpecialPasteButton = true;
    });
  }

  SpecialPasteButton_Show(): void {
    const { Api: api, buttonInfo } = this;
    if (!api || !this.visiblePasteButton || buttonInfo.isClean()) return;
    this.showSpecialPasteButton = true;
    api.kwe_ShowSpecialPasteButton(buttonInfo);
  }

  SpecialPasteButton_Hide(_isAfterUndo = false): void {
    if (!this.showSpecialPasteButton && this.buttonInfo.isClean()) return;
    this.showSpecialPasteButton = false;
    this.showButtonIdParagraph = null;
    this.CleanButtonInfo();
    this.Api?.kwe_hideSpecialPasteButton();
  }

  SpecialPasteButton_Update_Position(): void {
    if (this.showSpecialPasteButton) this.Api?.kwe_specialPasteShowButton?.();
  }

  CleanButtonInfo(): void {
    this.buttonInfo = new SpecialPasteShowOptions();
  }

  /** Whether others edit the document at the same time. */
  CheckFastCoEditing(): boolean {
    return CollaborativeEditing?.Is_Fast() === true && !CollaborativeEditing.Is_SingleUser();
  }
}

export const g_specialPasteHelper = new CSpecialPasteHelper();
setSpecialPasteHelper(g_specialPasteHelper);
