import { loadPart } from '../../../../common/main/lib/component/loadPart.ts';
import type { Api } from '../engine.ts';

/** Text of drawings on sheets has the same settings as that on slides. */
export async function openParagraphSettings(api: Api): Promise<void> {
  const part = await loadPart(() => import('../../../../documenteditor/main/app/view/ParagraphSettingsAdvanced.ts'));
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
