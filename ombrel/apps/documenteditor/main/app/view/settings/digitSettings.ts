// The signs in which people read digits.
import { c_oNumeralType } from '#pravik/common/base/codes/textFormatting.ts';
import { addOptions } from '../../../../../common/main/app/view/settings/fields.ts';
import { settingGroups } from '../../../../../common/main/lib/controller/frameParts.ts';
import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { TextEditorApi } from '../../engine.ts';

const t = texts('DE.Views.DigitSettings', { strDigits: 'Digits in texts' });

const { arabic, hindi } = c_oNumeralType;
/**
 * The prefix is asked for at each call, not once when the module loads.
 */
const settingName = (): string => `${localStorage.getPrefix()}settings-digits`;
/**
 * Storage holds text, so the number is compared as text. A missing or unknown value gives arabic.
 */
const chosenDigits = (): number => (localStorage.getItem(settingName()) === String(hindi) ? hindi : arabic);

export const applyDigits = (api: Pick<TextEditorApi, 'kwe_setNumeralType'>): void =>
  api.kwe_setNumeralType(chosenDigits());

settingGroups.add({
  id: 'digits',
  order: 45,
  // A function, so the caption is read when it is needed, not at registration.
  caption: () => t.strDigits,
  fill(place, api, onApplied) {
    const signs = [[arabic, '0123456789'] as const, [hindi, '٠١٢٣٤٥٦٧٨٩'] as const];
    addOptions(place, 'digits', signs, chosenDigits(), (type) => {
      // Must come before applyDigits, which takes no type but reads the choice back from storage.
      localStorage.setItem(settingName(), String(type));
      applyDigits(api as TextEditorApi);
      onApplied();
    });
  },
});
