/*
 * Adds a ribbon button whose menu changes the case of letters through the engine. The menu items
 * carry the engine's codes as their values, and a click looks the value up in the same table
 * before sending it. The engine comes through setApi; without it, or in view mode, a click sends
 * nothing but still completes the toolbar action.
 */
import { c_oKweChangeTextCaseType as Case } from '#pravik/common/text/textCase.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { textToolTexts as t } from '../view/text/texts.ts';

// By the keys of their texts: the translations come after this.
const cases = [
  [Case.SentenceCase, 'mniSentenceCase'],
  [Case.LowerCase, 'mniLowerCase'],
  [Case.UpperCase, 'mniUpperCase'],
  [Case.CapitalizeWords, 'mniEveryWord'],
  [Case.ToggleCase, 'mniToggleCase'],
] as const;

/** The case of letters, in texts and on slides. */
export class TextCase extends Controller {
  private api: TextEditorApi | null = null;

  override onLaunch(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const menu = new Menu({ items: cases.map(([value, key]) => ({ value, caption: t[key] })) });
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      // The lookup gives back a typed code, or undefined for a value outside the table, which is
      // then not sent.
      const chosen = cases.find(([value]) => value === item.value);
      if (chosen && this.api && !this.api.isViewMode) this.api.kwe_ChangeTextCase(chosen[0]);
      toolbar.complete();
    });
    toolbar.addButton('changecase', 'btn-change-case', t.tipChangeCase, { menu });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }
}
