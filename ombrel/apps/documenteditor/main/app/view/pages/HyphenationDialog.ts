import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { pageTexts as t } from './texts.ts';

const twipsPerMillimetre = 1440 / 25.4;
const mostHyphens = 32_767;

/** How words are divided at the ends of lines, in the whole document. */
export class HyphenationDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const record = api.kwe_getAutoHyphenationSettings();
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
        if (result === 'ok' && record) api.kwe_setAutoHyphenationSettings(record);
      },
    });
    this.checkField('auto', t.strAutoHyphenation, record?.isAutoHyphenation(), (isOn) =>
      record?.setAutoHyphenation(isOn),
    );
    this.checkField('caps', t.strHyphenateCaps, record?.isHyphenateCaps(), (isOn) => record?.setHyphenateCaps(isOn));
    this.lengthField('zone', t.textZone, (record?.getHyphenationZone() ?? 0) / twipsPerMillimetre, (length) =>
      record?.setHyphenationZone(Math.round(length * twipsPerMillimetre)),
    );
    this.numberField('limit', record?.getHyphenationLimit(), (lines) => record?.setHyphenationLimit(lines), {
      defaultUnit: '',
      allowDecimal: false,
      minValue: 0,
      maxValue: mostHyphens,
      ariaLabel: t.textHyphenLimit,
    });
  }
}
