import type { HeldPlace, PlacedEditor } from '#pravik/common/api/WaitingChanges.ts';
import { Window } from '../component/Window.ts';

/** A dialog for what is selected in a document. Somebody else may remove that while the dialog is open. */
export class PlacedWindow extends Window {
  /** An editor in which others change the document behind an open dialog. */
  static shared: Pick<PlacedEditor, 'holdPlace' | 'tellPlaceGone'> | null = null;
  #place: HeldPlace | null = null;

  /** The settings are those of the whole document, or of the editor, and not of what is selected. */
  protected get isOfWhole(): boolean {
    return false;
  }

  override show(x?: number, y?: number): this {
    if (!this.isOfWhole) this.#place ??= PlacedWindow.shared?.holdPlace() ?? null;
    return super.show(x, y);
  }

  /** Whether there is still what the dialog was opened for: else the person hears of it, and no neighbour gets the settings. */
  protected keepsPlace(): boolean {
    const place = this.#place;
    if (!place) return true;
    this.#place = null;
    const isThere = place.change(() => {});
    // The dialog may stay, until all its fields are right.
    if (isThere) this.#place = PlacedWindow.shared!.holdPlace();
    else {
      this.close();
      PlacedWindow.shared!.tellPlaceGone();
    }
    return isThere;
  }

  override onBtnClick(result: string, event?: Event): void {
    if (result !== 'ok' || this.keepsPlace()) super.onBtnClick(result, event);
  }

  override close(suppressevent?: unknown): void {
    this.#place?.drop();
    this.#place = null;
    super.close(suppressevent);
  }
}
