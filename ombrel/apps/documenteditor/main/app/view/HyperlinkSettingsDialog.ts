import { CHyperlinkProperty } from '#pravik/word/interface/CHyperlinkProperty.ts';
import { InputField } from '../../../../common/main/lib/component/InputField.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.HyperlinkSettingsDialog', {
  textTitle: 'Link',
  textUrl: 'Address',
  textDisplay: 'Text',
  textTooltip: 'Tip',
  txtNotUrl: 'Type an address such as www.example.com or name@example.com',
});

const longestAddress = 2083;

/** The address as links keep it: people leave out how it begins. Empty when it is none. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  if (!address || /\s/.test(address)) return '';
  if (/^(https?|ftps?|mailto|tel|file):./i.test(address)) return address;
  if (/^[^@/:]+@[^@/:]+\.[^@/:]+$/.test(address)) return `mailto:${address}`;
  return /^[^/:.]+(\.[^/:.]+)+(:\d+)?([/?#].*)?$/.test(address) ? `http://${address}` : '';
}

/** Asks for a link's address, text and tip. */
export class HyperlinkSettingsDialog extends Window {
  readonly #fields: Record<'url' | 'text' | 'tip', InputField>;

  constructor(settings: CHyperlinkProperty, onChosen: (changed: CHyperlinkProperty) => void) {
    super({
      title: t.textTitle,
      width: 340,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">
        <label><span>${t.textUrl}</span><span class="link-url"></span></label>
        <label><span>${t.textDisplay}</span><span class="link-text"></span></label>
        <label><span>${t.textTooltip}</span><span class="link-tip"></span></label>
      </div>`,
      handler: (result) => {
        if (result !== 'ok') return false;
        const { url, text, tip } = this.#fields;
        // The dialog stays until the address is right.
        if (url.checkValidate() !== true) return true;
        const changed = new CHyperlinkProperty();
        // A link to a place in this document keeps it unless an address is given.
        const address = completeAddress(url._input.value);
        if (address) changed.put_Value(address);
        else changed.put_Bookmark(bookmark);
        changed.put_ToolTip(tip._input.value);
        changed.put_Text(settings.get_Text() === null ? null : text._input.value || url._input.value.trim());
        onChosen(changed);
        return false;
      },
    });
    const bookmark = settings.get_Bookmark();
    this.render();
    const field = (
      slot: string,
      ariaLabel: string,
      value: string | null,
      options: ConstructorParameters<typeof InputField>[0] = {},
    ): InputField => {
      const made = new InputField({ el: this.getChild(slot), ariaLabel, ...options });
      made.setValue(value ?? '');
      made._input.autocomplete = 'off';
      return made;
    };
    this.#fields = {
      url: field('.link-url', t.textUrl, settings.get_Value(), {
        maxLength: longestAddress,
        allowBlank: Boolean(bookmark),
        blankError: t.txtNotUrl,
        validation: (value: string) => (!value && bookmark) || completeAddress(value) !== '' || t.txtNotUrl,
      }),
      text: field('.link-text', t.textDisplay, settings.get_Text(), { disabled: settings.get_Text() === null }),
      tip: field('.link-tip', t.textTooltip, settings.get_ToolTip()),
    };
    this.#fields.url._input.inputMode = 'url';
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [...Object.values(this.#fields), ...this.getFooterButtons()];
  }
}
