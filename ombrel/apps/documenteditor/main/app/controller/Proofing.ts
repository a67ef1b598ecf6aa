/*
 * Turns the spelling check on and off and shows the statistics of the text. A change of spelling
 * travels as the notification 'spelling:turn', whether from the button here or from elsewhere, and
 * `onTurnSpelling` shows it, stores it and hands it to the engine. `setApi` works out the starting
 * state from the host's features and the stored choice, and announces it as suspended so that it
 * is not stored. Statistics come from the engine as a promise, which the dialog asks for through a
 * function.
 */
import { whenFree } from '#pravik/common/view/whenFree.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { FeaturesManager } from '../../../../common/main/lib/util/FeaturesManager.ts';
import { InternalSettings } from '../../../../common/main/lib/util/InternalSettings.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { applyCorrections } from '../../../../common/main/lib/view/autocorrect/correctionLists.ts';
import type { TextEditorApi } from '../engine.ts';
import { StatisticsDialog } from '../view/statisticsViews.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Proofing: Proofing;
  }
}

const t = texts('DE.Controllers.Proofing', {
  textNoDictionary: 'The spelling is not checked: its dictionary could not be loaded.',
});

/** The spelling of the text, and how much text there is. */
export class Proofing extends Controller {
  api: TextEditorApi | null = null;
  toolbar!: Toolbar;

  override onLaunch(): void {
    const application = this.getApplication();
    this.toolbar = application.getController('Toolbar')!.toolbar;
    const { spelling, wordcount } = this.toolbar.buttons;
    spelling.on('click', () => {
      // The click does not call the engine itself. It takes the same way as a change made
      // elsewhere, so other listeners hear of it as well.
      NotificationCenter.trigger('spelling:turn', spelling.pressed ? 'on' : 'off');
      this.toolbar.complete();
    });
    wordcount.on('click', () => this.showStatistics());
    this.addListeners({
      Statusbar: { 'words:click': () => this.showStatistics() },
      DocumentHolder: { 'words:click': () => this.showStatistics() },
    });
    NotificationCenter.on('spelling:turn', (state: string, isSuspended?: boolean) =>
      this.onTurnSpelling(state, isSuspended),
    );
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onDictionaryFailed', () =>
      this.getApplication().getController('Statusbar')!.showDisconnectTip(t.textNoDictionary),
    );
    // The corrections wait for the document to be ready, and then for `whenFree`. The listener is
    // added here, so `setApi` has to run before 'app:ready' is triggered.
    NotificationCenter.on('app:ready', () => whenFree(() => applyCorrections(api)));
    const isOn = this.isSpellingWanted();
    InternalSettings.set(this.settingName, isOn);
    api.kwe_setSpellCheck(isOn);
    // The engine and the settings have the state already. The last argument suspends the rest: the
    // button follows, but the host's usual value is not stored as if the user had chosen it.
    NotificationCenter.trigger('spelling:turn', isOn ? 'on' : 'off', true);
    return this;
  }

  private get settingName(): string {
    return `${localStorage.getPrefix()}settings-spellcheck`;
  }

  /** The host decides where people may not, and for those who have not. */
  private isSpellingWanted(): boolean {
    // The check is usual unless the host gives exactly `false`. If the host gives `false` but
    // allows changes, a stored '1' still turns it on; if changes are not allowed, the stored value
    // is not read.
    const isUsual = FeaturesManager.getInitValue('spellcheck') !== false;
    return FeaturesManager.canChange('spellcheck') ? localStorage.getBool(this.settingName, isUsual) : isUsual;
  }

  /** Suspended, the choice is shown and goes no further. */
  onTurnSpelling(state: string, isSuspended = false): void {
    const isOn = state === 'on';
    const { spelling } = this.toolbar.buttons;
    spelling.toggle(isOn, true);
    spelling.setDisabled(!FeaturesManager.canChange('spellcheck'));
    // The button is set before this, so it shows the state even where the choice is not the
    // user's. Storage and engine stay as they are.
    if (isSuspended || !FeaturesManager.canChange('spellcheck')) return;
    localStorage.setItem(this.settingName, isOn ? '1' : '0');
    this.api?.kwe_setSpellCheck(isOn);
    InternalSettings.set(this.settingName, isOn);
  }

  private count(isWithNotes: boolean): ReturnType<TextEditorApi['kwe_getStatistics']> {
    // Without an engine the answer is a promise of `null`, so the dialog can wait for it in the
    // same way.
    return this.api?.kwe_getStatistics(isWithNotes) ?? Promise.resolve(null);
  }

  showStatistics(): void {
    // The dialog gets a function and not a result, so it can ask for the numbers with or without
    // notes.
    new StatisticsDialog((isWithNotes) => this.count(isWithNotes)).show();
  }
}
