/*
 * Registers a document pane for signatures, meant for documents with at least one requested or
 * existing signature; an engine without kwe_getRequestSignatures counts as having no requests.
 */
import { objectPanes } from '../../lib/controller/frameParts.ts';
import { paneTexts } from '../../lib/view/settings/texts.ts';

objectPanes.add({
  id: 'signature',
  kind: 'document',
  icon: 'btn-signature',
  hint: () => paneTexts.textSignatures,
  load: async () =>
    new (await import('../../../../documenteditor/main/app/view/SignatureSettings.ts')).SignatureSettings(),
  isFor: (api) => (api.kwe_getRequestSignatures?.() ?? []).length > 0 || api.kwe_getSignatures().length > 0,
});
