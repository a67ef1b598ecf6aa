import { phoneWidth } from '../../../../common/main/app/view/Viewport.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { TextEditorApi } from '../engine.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Reading: Reading;
  }
}

const t = texts('DE.Controllers.Reading', {
  capReading: 'Reading View',
  tipReading: 'Reading view: the text fits the window',
});

/** The reading view: the text flows in the window, and nobody changes it meanwhile. Comments can be written and answered. */
export class Reading extends Controller {
  private api: TextEditorApi | null = null;
  private buttons: readonly Button[] = [];
  /** The file menu shows and prints the pages: the view comes back behind it. */
  private isPaused = false;
  private hasHiddenTools = false;

  override onLaunch(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capReading, lock: [], enableToggle: true };
    this.buttons = [toolbar.addButton('reading', 'btn-reading', t.tipReading, look)];
    this.addListeners({
      FileMenu: { 'menu:show': () => this.pause(true), 'menu:hide': () => this.pause(false) },
    });
    NotificationCenter.on('doc:mode-apply', (mode: string, isChosen: boolean) => {
      if (!isChosen) return;
      // Who wants to write needs the pages, and who only reads has no tools to come back to.
      if (mode === 'view') this.hasHiddenTools = false;
      else this.turn(false);
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    const { header } = this.getApplication().getController('Viewport')!;
    const slot = header.find('.header-tools');
    if (slot && this.buttons.length === 1) this.addHeaderButton(slot);
    for (const button of this.buttons) button.on('click', ({ pressed }: Button) => this.turn(pressed));
    api.kwe_registerCallback('kwe_onReadingView', (isOn: boolean) => this.show(isOn));
    return this;
  }

  /** Phones, and those who only read, have it in the title bar. */
  private addHeaderButton(slot: HTMLElement): void {
    const { header } = this.getApplication().getController('Viewport')!;
    const button = header.createTitleButton('btn-reading', slot, { hint: t.tipReading, enableToggle: true });
    const follow = (): void => button.setVisible(phoneWidth.matches || !header.appConfig?.isEdit);
    phoneWidth.addEventListener('change', follow);
    follow();
    // Beside the button of the modes.
    const mode = header.btnDocMode?.el;
    if (mode) slot.insertBefore(button.el, mode);
    this.buttons = [...this.buttons, button];
  }

  /** A phone has more room for the text without tools that nobody can use now. */
  private hideTools(isHidden: boolean): void {
    const { el } = this.getApplication().getController('Toolbar')!.toolbar;
    if (isHidden ? el.hidden : !this.hasHiddenTools) return;
    this.hasHiddenTools = isHidden;
    el.hidden = isHidden;
    NotificationCenter.trigger('layout:changed', 'toolbar');
  }

  private turn(isOn: boolean): void {
    this.isPaused = false;
    this.api?.kwe_SetReadingView(isOn);
    NotificationCenter.trigger('edit:complete');
  }

  private pause(isPaused: boolean): void {
    if (isPaused ? !this.api?.kwe_IsReadingView() : !this.isPaused) return;
    this.isPaused = isPaused;
    this.api?.kwe_SetReadingView(!isPaused);
  }

  private show(isOn: boolean): void {
    this.hideTools(isOn && phoneWidth.matches);
    for (const button of this.buttons) button.toggle(isOn, true);
    NotificationCenter.trigger('editing:disable', isOn, { leavesComments: true }, 'reading');
  }
}
