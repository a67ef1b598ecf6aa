/*
 * Loads the dialog and the list of functions together and opens one dialog at a time.
 */
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import type { Api } from '../engine.ts';

let isOpen = false;

/** Looks for a function to put into a formula. */
export async function openFunctions(api: Api): Promise<void> {
  if (isOpen) return;
  // Set before the first await, so a second call during loading returns at once.
  isOpen = true;
  const part = await loadDialog(() => Promise.all([import('./FunctionDialog.ts'), api.kwe_getFunctions()]));
  const place = part && api.kwe_beginFunction();
  if (!place) {
    isOpen = false;
    return;
  }
  const [{ FunctionDialog }, functions] = part;
  const dialog = new FunctionDialog(api, place, functions).show();
  dialog.on('close', () => {
    isOpen = false;
  });
}
