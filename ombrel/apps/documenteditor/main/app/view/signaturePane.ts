/*
 * Registers the pane for signatures, whose view is imported only when it is loaded.
 */
import { objectPanes } from '../../../../common/main/lib/controller/frameParts.ts';
import { paneTexts } from '../../../../common/main/lib/view/settings/texts.ts';

objectPanes.add({
  id: 'signature',
  kind: 'document',
  icon: 'btn-signature',
  hint: () => paneTexts.textSignatures,
  load: async () => new (await import('./SignatureSettings.ts')).SignatureSettings(),
  // An api without requested signatures counts as having none; one signature of either kind is
  // enough.
  isFor: (api) => (api.kwe_getRequestSignatures?.() ?? []).length > 0 || api.kwe_getSignatures().length > 0,
});
