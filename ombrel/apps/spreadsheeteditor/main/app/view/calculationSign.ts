/*
 * Puts a status line after the sheet that shows a running calculation, copying or pasting, with a
 * button to stop it. Callbacks of the engine write isCalculating and parts, then call show, which
 * derives text and progress from them. Stopping goes the other way: the button and the Escape key
 * call the engine, and the line changes when the engine reports back.
 */
import { quietNotice } from '../../../../common/main/lib/component/quietNotice.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.CalculationSign', {
  textCalculating: 'Calculating…',
  textCopying: 'Copying…',
  textPasting: 'Filling cells…',
  textStop: 'Stop',
  tipStop: 'Leave the formulas that are still to come until the next change',
  textCopyReady: 'The cells are ready. Copy them once more to take them to other programs.',
});

/**
 * Says, at the foot of the sheet, what takes a while: formulas that are worked out, or many cells that are copied or pasted.
 * People can go on, or stop it.
 */
export function showCalculations(api: Api): void {
  const sign = document.createElement('div');
  sign.className = 'calculation-sign';
  sign.hidden = true;
  sign.setAttribute('role', 'status');
  const sheet = document.getElementById('editor_sdk')!;
  sheet.after(sign);
  let isCalculating = false;
  /** Which part is done; null where nothing is. */
  const parts = { copying: null as number | null, pasting: null as number | null };
  let shown = '';
  const show = (): void => {
    // Pasting wins over copying, and both win over calculation. The ?? keeps a part of 0, which is
    // work that has begun: with copying at 0.4 and pasting null, part is 0.4 and the text is the
    // one for copying.
    const part = parts.pasting ?? parts.copying;
    const text = parts.pasting !== null ? t.textPasting : part !== null ? t.textCopying : t.textCalculating;
    const next = part === null && !isCalculating ? '' : text;
    // The markup is rebuilt when the text changes, not at each step of progress, so the button
    // stays the same element while people aim at it.
    if (next !== shown) {
      shown = next;
      sign.hidden = !next;
      const tip = part === null ? t.tipStop : '';
      const bar = part === null ? html`<i></i>` : html`<progress max="1" aria-label="${next}"></progress>`;
      sign.innerHTML = next
        ? html`${bar}<span>${next}</span><button type="button" title="${tip}">${t.textStop}</button>`.text
        : '';
    }
    const progress = sign.querySelector('progress');
    if (progress && part !== null) progress.value = part;
  };
  api.kwe_registerCallback('kwe_onCalculation', (isGoingOn: boolean) => {
    isCalculating = isGoingOn;
    show();
  });
  for (const [name, event] of [
    ['copying', 'kwe_onCopying'],
    ['pasting', 'kwe_onPasting'],
  ] as const)
    api.kwe_registerCallback(event, (part: number | null) => {
      parts[name] = part;
      show();
    });
  // It comes while people type: a message that takes the keys would swallow that.
  api.kwe_registerCallback('kwe_onCopyReady', () => quietNotice(t.textCopyReady, sheet));
  const stop = (): void => {
    // Calculation is stopped where there was no copying to stop.
    if (!api.kwe_stopCopying()) api.kwe_stopCalculation();
    NotificationCenter.trigger('edit:complete');
  };
  sign.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('button')) stop();
  });
  document.addEventListener(
    'keydown',
    (event) => {
      // Escape is swallowed only if it stopped something; otherwise it goes on to other listeners.
      // Listening in the capture phase lets this run before those on the elements below.
      if (event.key !== 'Escape' || !api.kwe_stopCopying()) return;
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
}
