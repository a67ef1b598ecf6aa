// The settings of editors that hold text.
import type { TypingCorrections } from '#pravik/common/api/typingCorrections.ts';
import { settingGroups } from '../../../../../common/main/lib/controller/frameParts.ts';
import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { FeaturesManager } from '../../../../../common/main/lib/util/FeaturesManager.ts';
import { InternalSettings } from '../../../../../common/main/lib/util/InternalSettings.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { TextEditorApi } from '../../engine.ts';
import { addSwitch } from './fields.ts';

const t = texts('DE.Views.TextSettings', {
  strSpelling: 'Spelling',
  txtSpelling: 'Mark misspelled words',
  strCorrections: 'Corrections while typing',
  quotes: 'Quotes of the language in place of straight ones',
  dashes: 'A dash in place of two hyphens',
  doubleSpaces: 'A period in place of two spaces',
  bulletedLists: 'Bulleted lists',
  numberedLists: 'Numbered lists',
  links: 'Links in place of addresses',
  sentences: 'Capitals at the start of sentences',
  cells: 'Capitals at the start of table cells',
  frenchSpaces: 'Narrow spaces in French text',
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
    fill(place, api: TextEditorApi, onApplied) {
      const switches = Object.entries(api.kwe_getTypingCorrections()) as [keyof TypingCorrections, boolean][];
      for (const [name, value] of switches)
        addSwitch(place, t[name], value, (isOn) => {
          api.kwe_setTypingCorrections({ [name]: isOn });
          onApplied();
        });
    },
  },
);
