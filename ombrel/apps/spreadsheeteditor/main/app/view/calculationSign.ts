import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.CalculationSign', {
  textCalculating: 'Calculating…',
  textStop: 'Stop',
  tipStop: 'Leave the formulas that are still to come until the next change',
});

/** Says, at the foot of the sheet, that formulas are being worked out. People can go on, or stop it. */
export function showCalculations(api: Api): void {
  const sign = document.createElement('div');
  sign.className = 'calculation-sign';
  sign.hidden = true;
  sign.setAttribute('role', 'status');
  document.getElementById('editor_sdk')?.after(sign);
  api.kwe_registerCallback('kwe_onCalculation', (isGoingOn: boolean) => {
    sign.hidden = !isGoingOn;
    sign.innerHTML = isGoingOn
      ? html`<i></i><span>${t.textCalculating}</span><button type="button" title="${t.tipStop}">${t.textStop}</button>`
          .text
      : '';
  });
  sign.addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('button')) return;
    api.kwe_stopCalculation();
    NotificationCenter.trigger('edit:complete');
  });
}
