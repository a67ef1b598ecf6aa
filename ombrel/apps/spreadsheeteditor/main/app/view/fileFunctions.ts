/*
 * Shows a tip that offers to let the workbook's own functions run. Closing it allows nothing,
 * while its button closes it and tells the engine to allow them.
 */
import { SynchronizeTip } from '../../../../common/main/lib/component/SynchronizeTip.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.FileFunctions', {
  textTitle: 'This workbook has functions of its own',
  textAsk: 'Until you allow them, their cells keep the values that they came with. They can’t reach the network.',
  textAllow: 'Allow',
});

/** Asks whether functions that came with the workbook may run. */
export function askForFunctions(api: Api): void {
  // Someone who can't edit isn't asked, nor is anybody when the workbook has no such functions.
  if (!api.canEdit() || api.kwe_getFileFunctions().length === 0) return;
  const tip = new SynchronizeTip({
    target: document.body,
    header: t.textTitle,
    text: t.textAsk,
    textButton: t.textAllow,
    showLink: false,
    extCls: 'no-arrow',
    placement: 'top',
    position: { bottom: 92 },
    style: 'max-width: min(420px, 92vw);',
  });
  tip.on('closeclick', () => tip.close());
  tip.on('buttonclick', () => {
    tip.close();
    void api.kwe_allowFileFunctions();
  });
  tip.show();
}
