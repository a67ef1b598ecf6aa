import { kwe_CParagraphProperty } from '#pravik/word/interface/paragraphRecords.ts';
import { loadPart } from '../../../../common/main/lib/component/loadPart.ts';
import type { TextEditorApi } from '../engine.ts';

async function openBullet(api: TextEditorApi, type: number): Promise<void> {
  const part = await loadPart(() => import('../../../../common/main/lib/view/ListSettingsDialog.ts'));
  if (!part) return;
  new part.ListSettingsDialog({
    api,
    type,
    props: api.get_TextProps()?.get_ParaPr().get_Bullet() ?? null,
    handler: (state, bullet) => {
      if (state !== 'ok') return;
      const changed = new kwe_CParagraphProperty();
      changed.put_Bullet(bullet);
      api.paraApply(changed);
    },
  }).show();
}

async function openLevels(api: TextEditorApi, type: number): Promise<void> {
  const part = await loadPart(() => import('../view/ListSettingsDialog.ts'));
  const settings = api.kwe_getListSettings(type);
  if (part && settings) new part.ListSettingsDialog(api, settings).show();
}

/**
 * Opens the settings of the list at the cursor. Paragraphs of drawings have a bullet each, those of documents share a list.
 * Where there is none yet it begins as one of a type: 0 for bullets, 1 for numbers, 2 for several levels.
 */
export async function openListSettings(api: TextEditorApi, type = 0): Promise<void> {
  const [paragraph] = api.logicDocument?.getSelectedParagraphs() ?? [];
  if (paragraph) await (paragraph.bFromDocument ? openLevels(api, type) : openBullet(api, type));
}
