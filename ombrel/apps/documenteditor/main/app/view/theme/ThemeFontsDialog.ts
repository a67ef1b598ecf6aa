/*
 * Shows a window with two font lists, one for headings and one for body text, and gives the chosen
 * pair to its caller on ok. The constructor renders the window first, then puts the lists into it
 * and keeps them in a fixed order that the handler relies on. When the window closes, a
 * notification says that editing is complete.
 */
import type { ThemeFonts } from '#pravik/common/api/themeApi.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { Window } from '../../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.ThemeFontsDialog', {
  textTitle: 'Fonts of the theme',
  textHeadings: 'Headings',
  textBody: 'Text',
});

/** Lets the person put together a pair of fonts of their own. */
export class ThemeFontsDialog extends Window {
  readonly #fields: ComboBox[];

  constructor(names: readonly string[], { major, minor }: ThemeFonts, onChosen: (fonts: ThemeFonts) => void) {
    super({
      title: t.textTitle,
      width: 340,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields">
        <label><span>${t.textHeadings}</span><span class="major"></span></label>
        <label><span>${t.textBody}</span><span class="minor"></span></label>
      </div>`,
      handler: (result) => {
        const [chosenMajor, chosenMinor] = this.#fields.map((field) => String(field.getValue()));
        if (result === 'ok') onChosen({ major: chosenMajor!, minor: chosenMinor! });
      },
    });
    // The slots that getChild looks up below come from the template, so the window has to be
    // rendered before the lists are made.
    this.render();
    // The fonts in use may be none of those that are here.
    const data = [...new Set([...names, major, minor])]
      .sort((first, second) => first.localeCompare(second))
      .map((value) => ({ value, displayValue: value }));
    // Headings must stay first: the handler reads the values by place, the first as major and the
    // second as minor.
    this.#fields = [['.major', t.textHeadings, major] as const, ['.minor', t.textBody, minor] as const].map(
      ([slot, ariaLabel, value]) => {
        const el = this.getChild(slot);
        const field = new ComboBox({
          el,
          ariaLabel,
          editable: false,
          takeFocusOnClose: true,
          data,
        });
        // The data includes both current fonts, so this value has an entry even if the names
        // passed in lack it.
        field.setValue(value);
        return field;
      },
    );
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * Puts the lists before the footer buttons, headings first.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [...this.#fields, ...this.getFooterButtons()];
  }
}
