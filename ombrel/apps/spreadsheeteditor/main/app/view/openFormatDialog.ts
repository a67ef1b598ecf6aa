/*
 * Loads the dialog for number formats on demand, opens it with the format of the current cells and
 * applies the one chosen.
 */
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import type { Api } from '../engine.ts';

/** Asks for the number format of the selected cells. */
export async function openFormatDialog(api: Api): Promise<void> {
  const module = await loadDialog(() => import('../../../../common/main/lib/view/FormatSettingsDialog.ts'));
  const format = api.kwe_getCellInfo()?.xfs?.format;
  // Checked after the wait, as the module may be missing and the right to edit may have changed
  // meanwhile.
  if (!module || format === undefined || !api.canEdit()) return;
  new module.FormatSettingsDialog({
    api,
    props: { format },
    handler: (_result, chosen) => {
      if (chosen?.isChosen) api.kwe_setNumFormat(chosen.format);
    },
  }).show();
}
