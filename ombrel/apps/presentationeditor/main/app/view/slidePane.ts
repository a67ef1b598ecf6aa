/*
 * Registers the settings pane of a slide as a side effect of being imported; the code of the pane
 * is fetched when `load` runs.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { objectPanes } from '../../../../common/main/lib/controller/frameParts.ts';
import { paneTexts } from '../../../../common/main/lib/view/settings/texts.ts';

objectPanes.add({
  id: 'slide',
  kind: c_oKweTypeSelectElement.Slide,
  icon: 'btn-slide',
  hint: () => paneTexts.textSlide,
  load: async () => new (await import('./SlideSettings.ts')).SlideSettings(),
});
