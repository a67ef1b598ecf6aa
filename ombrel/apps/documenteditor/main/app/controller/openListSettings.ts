import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { openBulletSettings } from '../../../../common/main/lib/view/lists/openBulletSettings.ts';
import type { TextEditorApi } from '../engine.ts';

async function openLevels(api: TextEditorApi, type: number): Promise<void> {
  const part = await loadDialog(() => import('../view/ListSettingsDialog.ts'));
  const settings = api.kwe_getListSettings(type);
  if (part && settings) new part.ListSettingsDialog(api, settings).show();
}

/**
 * Opens the settings of the list at the cursor. Paragraphs of drawings have a bullet each, those of documents share a list.
 * Where there is none yet it begins as one of a type: 0 for bullets, 1 for numbers, 2 for several levels.
 */
export async function openListSettings(api: TextEditorApi, type = 0): Promise<void> {
  const [paragraph] = api.logicDocument?.getSelectedParagraphs() ?? [];
  if (paragraph) await (paragraph.bFromDocument ? openLevels(api, type) : openBulletSettings(api, type));
}
