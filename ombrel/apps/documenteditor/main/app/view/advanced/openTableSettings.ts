import { loadDialog } from '../../../../../common/main/lib/component/loadPart.ts';
import type { TextEditorApi } from '../../engine.ts';

/** Opens the dialog with all settings of the table at the cursor. */
export async function openTableSettings(api: TextEditorApi): Promise<void> {
  const module = await loadDialog(() => import('./TableSettingsAdvanced.ts'));
  // The cursor may have left the table while the dialog was loaded.
  const tableProps = api.isViewMode ? null : api.kwe_getTableSettings(!api.kwe_hasSelectedCells());
  if (!module || !tableProps) return;
  new module.TableSettingsAdvanced({ api, tableProps, handler: (changed) => api.tblApply(changed) }).show();
}
