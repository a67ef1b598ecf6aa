import type { TextEditorApi } from '../../../../../documenteditor/main/app/engine.ts';
import { loadDialog } from '../../../lib/component/loadPart.ts';

type ParagraphApi = Pick<TextEditorApi, 'get_TextProps' | 'paraApply' | 'SetDrawImagePlaceParagraph'>;

/** Opens all settings of the selected paragraphs. Those of drawings have no pages to break into, and no borders. */
export async function openParagraphSettings(api: ParagraphApi, isOnSlide: boolean): Promise<void> {
  const part = await loadDialog(
    () => import('../../../../../documenteditor/main/app/view/ParagraphSettingsAdvanced.ts'),
  );
  const formatting = api.get_TextProps();
  if (!part || !formatting) return;
  const dialog = new part.ParagraphSettingsAdvanced({
    api,
    paragraphProps: formatting.get_ParaPr(),
    isOnSlide,
    handler: (result) => {
      if (result === 'ok') api.paraApply(dialog.getSettings());
    },
  });
  dialog.show();
}
