import { kwe_CParagraphProperty, type kwe_CTextProp } from '#pravik/word/interface/paragraphRecords.ts';
import { loadDialog } from '../../component/loadPart.ts';
import type { ListApi } from '../ListSettingsDialog.ts';

interface ParagraphApi extends ListApi {
  get_TextProps(): kwe_CTextProp | null;
  paraApply(changed: kwe_CParagraphProperty): void;
}

/** Opens the settings of the selected bullets or numbers in drawings. New ones are bullets (0) or numbers (1) at first. */
export async function openBulletSettings(api: ParagraphApi, type = 0): Promise<void> {
  const part = await loadDialog(() => import('../ListSettingsDialog.ts'));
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
