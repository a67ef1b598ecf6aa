/*
 * Runs one search from two views, a bar and a dialog, which share a single settings object, so
 * text and options set through one hold for the other too. The listeners turn events of the views
 * into calls of find and replace, which store the text and hand the settings to the engine. setApi
 * has to come first: until then a search only stores its text, and a replacement does nothing.
 * Each view is made when first needed and then kept.
 */
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import type { ViewListeners } from '../../../../common/main/lib/core/EventBus.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { SearchBar } from '../../../../common/main/lib/view/SearchBar.ts';
import { SearchDialog } from '../../../../common/main/lib/view/SearchDialog.ts';
import { searchTexts as t } from '../../../../common/main/lib/view/searchTexts.ts';
import type { Api } from '../engine.ts';

/** Finds and replaces in cells: with the bar below the toolbar, and with the dialog. */
export class Search {
  private api: Api | null = null;
  private bar: SearchBar | null = null;
  private dialog: SearchDialog | null = null;
  private readonly settings = new CSearchSettings();
  button: Button | null = null;

  /** What the bar and the dialog ask for. */
  get listeners(): ViewListeners {
    const common = {
      'search:input': (text: string) => this.find(text, true, true),
      'search:next': (text: string) => this.find(text, true),
      'search:back': (text: string) => this.find(text, false),
      'search:panel': (_mode: string, text: string) => this.openDialog(text),
    };
    const full = {
      ...common,
      'search:replace': (text: string, replacement: string) => this.replace(text, replacement, false),
      'search:replaceall': (text: string, replacement: string) => this.replace(text, replacement, true),
      'search:options': (name: string, isOn: boolean) => {
        // Any option name but 'match-word' lands on the case flag, so a third option needs a
        // branch of its own.
        if (name === 'match-word') this.settings.WholeWords = isOn;
        else this.settings.MatchCase = isOn;
      },
    };
    return { SearchBar: common, SearchDialog: full };
  }

  setApi(api: Api): void {
    this.api = api;
    // The position and total go to the bar alone, and are dropped while no bar has been made.
    api.kwe_registerCallback('kwe_onSetSearchCurrent', (current: number, total: number) =>
      this.bar?.updateResultsNumber(current, total),
    );
  }

  toggleBar(isShown: boolean): void {
    if (!isShown) {
      this.bar?.hide();
      return;
    }
    if (!this.bar) {
      this.bar = new SearchBar();
      this.bar.on('hide', () => {
        this.button?.toggle(false, true);
        NotificationCenter.trigger('edit:complete');
      });
    }
    this.button?.toggle(true, true);
    this.bar.show(this.settings.Text);
  }

  openDialog(text = this.settings.Text): void {
    this.bar?.hide();
    if (!this.dialog) {
      this.dialog = new SearchDialog({ matchcase: false, matchword: false });
      this.dialog.on('hide', () => NotificationCenter.trigger('edit:complete'));
    }
    // The mode is chosen at each opening, so a changed right to edit counts from the next one.
    // Without an engine it is 'no-replace'.
    this.dialog.openWith(this.api?.canEdit() ? 'replace' : 'no-replace', text);
  }

  private find(text: string, isForward: boolean, isFromHere = false): void {
    this.settings.Text = text;
    this.api?.kwe_findText(this.settings, isForward, isFromHere);
  }

  private replace(text: string, replacement: string, isAll: boolean): void {
    // Empty text ends here, before the settings are touched, so the last searched text stays.
    if (!text || !this.api) return;
    this.settings.Text = text;
    const count = this.api.kwe_replaceText(this.settings, replacement, isAll);
    // Replacing all reports the count, where 0 gives the message for no matches. A single
    // replacement moves on to the next match instead.
    if (isAll) info({ msg: count ? strings.format(t.textItemsSuccessfullyReplaced, count) : t.textNoMatches });
    else this.find(text, true);
  }
}
