// What is corrected while people type, as the file menu shows it.
import { loadPart } from '../../../lib/component/loadPart.ts';
import { settingGroups } from '../../../lib/controller/frameParts.ts';
import { element, html } from '../../../lib/core/markup.ts';
import { texts } from '../../../lib/util/Locale.ts';
import type { CorrectedApi } from '../../../lib/view/autocorrect/correctionLists.ts';
import { correctionTexts } from '../../../lib/view/autocorrect/correctionTexts.ts';
import { addSwitch } from './fields.ts';

const t = texts('DE.Views.CorrectionSettings', {
  strCorrections: 'Corrections while typing',
  txtCorrections: 'Autocorrect options',
});

settingGroups.add({
  id: 'corrections',
  caption: () => t.strCorrections,
  // The function has a name so that the close handler below can call it to fill the group again.
  fill: function fill(place, api: CorrectedApi, onApplied) {
    // Object.entries gives plain string keys. The cast ties them to correctionTexts, so every
    // correction that the engine reports needs a label there.
    const switches = Object.entries(api.kwe_getTypingCorrections()) as [keyof typeof correctionTexts, boolean][];
    for (const [name, value] of switches)
      addSwitch(place, correctionTexts[name], value, (isOn) => {
        // Sends just the correction that was switched, under its own name.
        api.kwe_setTypingCorrections({ [name]: isOn });
        onApplied();
      });
    const button = element(html`<button type="button" class="link">${t.txtCorrections}</button>`);
    button.addEventListener('click', async () => {
      const load = () => import('../../../lib/view/autocorrect/AutoCorrectDialog.ts');
      const module = await loadPart(load);
      if (!module) return;
      const dialog = new module.AutoCorrectDialog(api);
      dialog.on('close', () => {
        // The dialog has the same switches.
        const legend = place.querySelector('legend');
        // Removes the old switches and button but keeps the legend, which fill() does not make.
        // Without this step the refill would append a second set below the first.
        place.replaceChildren(...(legend ? [legend] : []));
        fill(place, api, onApplied);
        // The button that opened the dialog is gone by now, so the focus goes to the new one.
        place.querySelector<HTMLElement>('.link')?.focus();
      });
      dialog.show();
    });
    place.append(button);
  },
});
