// The settings of editors that hold text.
import type { TypingCorrections } from '#pravik/common/api/typingCorrections.ts';
import { loadPart } from '../../../../../common/main/lib/component/loadPart.ts';
import { settingGroups } from '../../../../../common/main/lib/controller/frameParts.ts';
import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { FeaturesManager } from '../../../../../common/main/lib/util/FeaturesManager.ts';
import { InternalSettings } from '../../../../../common/main/lib/util/InternalSettings.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { correctionTexts } from '../../../../../common/main/lib/view/autocorrect/correctionTexts.ts';
import type { TextEditorApi } from '../../engine.ts';
import { addSwitch } from './fields.ts';

const t = texts('DE.Views.TextSettings', {
  strSpelling: 'Spelling',
  txtSpelling: 'Mark misspelled words',
  strCorrections: 'Corrections while typing',
  txtCorrections: 'Autocorrect options',
});

settingGroups.add(
  {
    id: 'spelling',
    caption: () => t.strSpelling,
    fill(place, _api, onApplied) {
      const isOn = InternalSettings.get<boolean>(`${localStorage.getPrefix()}settings-spellcheck`) !== false;
      const turn = (state: boolean): void => {
        NotificationCenter.trigger('spelling:turn', state ? 'on' : 'off');
        onApplied();
      };
      addSwitch(place, t.txtSpelling, isOn, turn, !FeaturesManager.canChange('spellcheck'));
    },
  },
  {
    id: 'corrections',
    caption: () => t.strCorrections,
    fill: function fill(place, api: TextEditorApi, onApplied) {
      const switches = Object.entries(api.kwe_getTypingCorrections()) as [keyof TypingCorrections, boolean][];
      for (const [name, value] of switches)
        addSwitch(place, correctionTexts[name], value, (isOn) => {
          api.kwe_setTypingCorrections({ [name]: isOn });
          onApplied();
        });
      const button = element(html`<button type="button" class="link">${t.txtCorrections}</button>`);
      button.addEventListener('click', async () => {
        const load = () => import('../../../../../common/main/lib/view/autocorrect/AutoCorrectDialog.ts');
        const module = await loadPart(load);
        if (!module) return;
        const dialog = new module.AutoCorrectDialog(api);
        dialog.on('close', () => {
          // The dialog has the same switches.
          const legend = place.querySelector('legend');
          place.replaceChildren(...(legend ? [legend] : []));
          fill(place, api, onApplied);
        });
        dialog.show();
      });
      place.append(button);
    },
  },
);
