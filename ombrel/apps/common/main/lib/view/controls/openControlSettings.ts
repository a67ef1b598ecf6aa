/*
 * Picks the dialog by whether the settings carry a FormPr, loads its module only when needed and
 * shows it; without settings or a loaded module, nothing opens.
 */
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { loadDialog } from '../../component/loadPart.ts';

/** The settings of the control at the cursor, or with an id. */
export async function openControlSettings(api: kwe_docs_api, id?: string): Promise<void> {
  const settings = api.kwe_getFormSettings(id);
  if (!settings) return;
  if (settings.FormPr) {
    const forms = await loadDialog(() => import('./FormSettingsDialog.ts'));
    if (forms) new forms.FormSettingsDialog(api, settings).show();
    return;
  }
  const part = await loadDialog(() => import('./ControlSettingsDialog.ts'));
  if (part) new part.ControlSettingsDialog(api, settings).show();
}
