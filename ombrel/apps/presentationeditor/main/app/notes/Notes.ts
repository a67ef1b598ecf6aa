/*
 * Keeps the notes pane in step with a toolbar button, a stored choice and the engine's callbacks.
 * The button, the slide panel, the start of the app and a cursor that lands in hidden notes all
 * lead to show(), which loads the pane on its first opening, hides or reveals it and refits the
 * slide. Other changes only ask the pane for a new picture. setApi() has to come before the first
 * opening, because show() builds no pane without an api.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { phoneWidth } from '../../../../common/main/app/view/Viewport.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { loadPart } from '../../../../common/main/lib/component/loadPart.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { NotesPane } from './NotesPane.ts';
import { notesTexts as t } from './texts.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Notes: Notes;
  }
}

/** Shows the notes of slides to those who want to see them. */
export class Notes extends Controller {
  api: kwe_slides_api | null = null;
  pane: NotesPane | null = null;
  #button!: Button;
  #isOpen = false;
  readonly #key = `${localStorage.getPrefix()}notes`;

  override onLaunch(): void {
    addIcons({ 'btn-slide-notes': { line: 'M3.5 3.5h13v7h-13z', accent: 'M3.5 13.5h13M3.5 16.5h8' } });
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const options = { cls: 'btn-toolbar x-huge icon-top', caption: t.capNotes, enableToggle: true };
    this.#button = toolbar.addButton('notes', 'btn-slide-notes', t.tipNotes, options);
    this.#button.on('toggle', (_button: Button, isOpen: boolean) => {
      // Stored here and not in show(), so that openings by the slide panel or the cursor don't
      // write the choice themselves.
      localStorage.setBool(this.#key, isOpen);
      void this.show(isOpen);
    });
    this.addListeners({ SlidePanel: { 'notes:toggle': () => void this.show(!this.#isOpen) } });
    // On a phone, the slide needs the room.
    NotificationCenter.on('app:ready', () => {
      if (localStorage.getBool(this.#key) && !phoneWidth.matches) void this.show(true);
    });
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onNotesChanged', () => {
      // A step that is taken back can lead the cursor into notes that nobody sees.
      if (!this.#isOpen && api.presentation?.isInNotes()) void this.show(true);
      else this.pane?.update();
    });
    api.kwe_registerCallback('kwe_onCurrentPage', () => this.pane?.update());
    api.kwe_registerCallback('kwe_onPagesChanged', () => this.pane?.updateSoon());
    return this;
  }

  private async show(isOpen: boolean): Promise<void> {
    this.#isOpen = isOpen;
    this.#button.toggle(isOpen, true);
    if (!this.pane && isOpen && this.api) {
      const module = await loadPart(() => import('./NotesPane.ts'));
      const { boxSdk } = this.getApplication().getController('Viewport')!;
      // Two openings can wait for the same load; the later one finds the pane of the earlier and
      // keeps it.
      if (module) this.pane ??= new module.NotesPane(this.api, boxSdk);
      else if (!this.pane) {
        // A failed load leaves the state closed and the button up, so the next press tries again.
        this.#isOpen = false;
        this.#button.toggle(false, true);
      }
    }
    const { pane, api } = this;
    if (!pane) return;
    // Reads the field and not the argument: if the notes were closed while the module was loading,
    // the new pane starts hidden.
    pane.el.hidden = !this.#isOpen;
    // A cursor left in hidden notes would make the next kwe_onNotesChanged open them again.
    if (!this.#isOpen && api?.presentation?.isInNotes()) api.presentation.stopText();
    pane.update();
    if (!this.#isOpen || !api?.presentation) return;
    // The slide whose notes these are stays the current one, in the room that is left.
    const { WordControl: view, presentation } = api;
    view.settle(() => view.OnResize());
    view.showPlace(0, 0, presentation.Height, presentation.CurPage);
  }
}
