import { InputField } from '../component/fields/InputField.ts';
import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';

const t = texts('Common.Views.UserNameDialog', {
  textTitle: 'Your name',
  textHint: 'Others see it on your changes and comments.',
});

const longestName = 128;

/** Asks somebody whom the host does not know for a name. */
export class UserNameDialog extends Window {
  readonly #field: InputField;

  constructor(current: string, onChosen: (name: string) => void) {
    super({
      title: t.textTitle,
      width: 320,
      buttons: ['ok', 'cancel'],
      primary: 'ok',
      tpl: html`<div class="dialog-fields stacked"><div class="user-name"></div><span>${t.textHint}</span></div>`,
      handler: (result) => {
        const name = this.#field._input.value.trim();
        if (result === 'ok' && name) onChosen(name);
      },
    });
    this.render();
    this.#field = new InputField({
      el: this.getChild('.user-name'),
      value: current,
      maxLength: longestName,
      ariaLabel: t.textTitle,
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [this.#field, ...this.getFooterButtons()];
  }
}
