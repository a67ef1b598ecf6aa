/*
 * Edits the document's hyphenation settings by collecting changes instead of values. Each field
 * stores a function that applies its new value, and on OK these functions run on freshly read
 * settings, which then go back to the editor. The record read at the start only fills the fields.
 */
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { pageTexts as t } from './texts.ts';

/**
 * An inch has 1440 twips and 25.4 mm, so a zone of 360 twips is shown as 6.35 mm.
 */
const twipsPerMillimetre = 1440 / 25.4;
const mostHyphens = 32_767;

/** How words are divided at the ends of lines, in the whole document. */
export class HyphenationDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const record = api.kwe_getAutoHyphenationSettings();
    type Settings = NonNullable<typeof record>;
    // Keyed by field, so a later edit of the same field replaces the earlier one and only the last
    // value is applied.
    const changes = new Map<string, (settings: Settings) => void>();
    super({
      isOfWhole: true,
      title: t.textHyphenation,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-hyphenation',
          caption: t.textHyphenation,
          content: html`<div class="auto"></div><div class="caps"></div>${fieldRow(t.textZone, 'zone')}
            ${fieldRow(t.textHyphenLimit, 'limit')}`,
        },
      ],
      handler: (result) => {
        // Others may have changed the rest meanwhile.
        const now = result === 'ok' && changes.size ? api.kwe_getAutoHyphenationSettings() : null;
        // Stops on any result but OK, when no field was changed, and when the editor has no
        // settings to give.
        if (!now) return;
        for (const change of changes.values()) change(now);
        api.kwe_setAutoHyphenationSettings(now);
      },
    });
    this.checkField('auto', t.strAutoHyphenation, record?.isAutoHyphenation(), (isOn) =>
      changes.set('auto', (settings) => settings.setAutoHyphenation(isOn)),
    );
    this.checkField('caps', t.strHyphenateCaps, record?.isHyphenateCaps(), (isOn) =>
      changes.set('caps', (settings) => settings.setHyphenateCaps(isOn)),
    );
    // The settings hold whole twips, hence the rounding: 5 mm is 283.46 twips and is stored as
    // 283.
    this.lengthField('zone', t.textZone, (record?.getHyphenationZone() ?? 0) / twipsPerMillimetre, (length) =>
      changes.set('zone', (settings) => settings.setHyphenationZone(Math.round(length * twipsPerMillimetre))),
    );
    const setLimit = (lines: number) => changes.set('limit', (settings) => settings.setHyphenationLimit(lines));
    this.numberField('limit', record?.getHyphenationLimit(), setLimit, {
      defaultUnit: '',
      allowDecimal: false,
      minValue: 0,
      maxValue: mostHyphens,
      ariaLabel: t.textHyphenLimit,
    });
  }
}
