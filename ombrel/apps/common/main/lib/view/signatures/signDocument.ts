import { loadDialog } from '../../component/loadPart.ts';
import type { FrameApi } from '../../core/engine.ts';
import { texts } from '../../util/Locale.ts';
import { drawingActions } from '../drawing/drawingMenu.ts';

const t = texts('Common.Views.SignatureLine', { textSign: 'Sign here…' });

/** Whether the line that is selected waits for somebody who can sign. */
export function canSignHere(api: FrameApi): boolean {
  const line = api.kwe_getSignatureLine();
  return !api.isViewMode && api.kwe_canSign() && line !== null && !api.isLineSigned(line.id);
}

/** Signs the document: on the line that is selected, else on the one with the person's name. */
export async function signDocument(api: FrameApi): Promise<void> {
  const part = await loadDialog(() => import('./SignDialog.ts'));
  if (!api.isViewMode && !canSignHere(api)) {
    const name = api.DocInfo?.get_UserName();
    const own = api.kwe_getRequestSignatures?.().find(({ id, signer }) => id && signer === name);
    if (own?.id) api.kwe_gotoSignature?.(own.id);
  }
  if (part) new part.SignDialog(api, canSignHere(api) ? 'visible' : 'invisible').show();
}

drawingActions.add({
  caption: () => t.textSign,
  icon: 'btn-signature',
  isOffered: canSignHere,
  run: (api) => void signDocument(api),
});
