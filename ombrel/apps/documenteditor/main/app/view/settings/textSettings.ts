// The settings of editors that hold text.

import { addSwitch } from '../../../../../common/main/app/view/settings/fields.ts';
import { settingGroups } from '../../../../../common/main/lib/controller/frameParts.ts';
import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { FeaturesManager } from '../../../../../common/main/lib/util/FeaturesManager.ts';
import { InternalSettings } from '../../../../../common/main/lib/util/InternalSettings.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.TextSettings', {
  strSpelling: 'Spelling',
  txtSpelling: 'Mark misspelled words',
});

settingGroups.add({
  id: 'spelling',
  // A function, so the caption is read when it is needed.
  caption: () => t.strSpelling,
  fill(place, _api, onApplied) {
    // Only a stored false means off; with nothing stored, spelling counts as on.
    const isOn = InternalSettings.get<boolean>(`${localStorage.getPrefix()}settings-spellcheck`) !== false;
    // Nothing is stored here: the new state goes out as an event, as "on" or "off", and the caller
    // is told afterwards.
    const turn = (state: boolean): void => {
      NotificationCenter.trigger('spelling:turn', state ? 'on' : 'off');
      onApplied();
    };
    // The last argument is true if the spellcheck feature can't be changed.
    addSwitch(place, t.txtSpelling, isOn, turn, !FeaturesManager.canChange('spellcheck'));
  },
});
