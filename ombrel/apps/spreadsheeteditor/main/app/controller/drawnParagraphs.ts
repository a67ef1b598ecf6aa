/*
 * Both functions fetch a dialog's code on demand, fill it from the formatting of the current text,
 * and hand the confirmed result to paraApply. If the code does not load or there is no text
 * formatting, nothing opens.
 */
import { kwe_CParagraphProperty } from '#pravik/word/interface/paragraphRecords.ts';
import { loadPart } from '../../../../common/main/lib/component/loadPart.ts';
import type { Api } from '../engine.ts';

// The dialogs for text in drawings, which is that of slides.

export async function openParagraphSettings(api: Api): Promise<void> {
  const part = await loadPart(() => import('../../../../documenteditor/main/app/view/ParagraphSettingsAdvanced.ts'));
  // Read after the wait, so the dialog starts from the formatting as it is once its code has
  // arrived.
  const formatting = api.get_TextProps();
  if (!part || !formatting) return;
  const dialog = new part.ParagraphSettingsAdvanced({
    api,
    paragraphProps: formatting.get_ParaPr(),
    isOnSlide: true,
    handler: (result) => {
      if (result === 'ok') api.paraApply(dialog.getSettings());
    },
  });
  dialog.show();
}

export async function openListSettings(api: Api): Promise<void> {
  const part = await loadPart(() => import('../../../../common/main/lib/view/ListSettingsDialog.ts'));
  const formatting = api.get_TextProps();
  if (!part || !formatting) return;
  new part.ListSettingsDialog({
    api,
    props: formatting.get_ParaPr().get_Bullet() ?? null,
    handler: (state, bullet) => {
      if (state !== 'ok') return;
      // The new record carries the bullet alone, not the other paragraph settings that were read.
      const changed = new kwe_CParagraphProperty();
      changed.put_Bullet(bullet);
      api.paraApply(changed);
    },
  }).show();
}
