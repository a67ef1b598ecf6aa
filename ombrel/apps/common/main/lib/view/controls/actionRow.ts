import { element, html } from '../../core/markup.ts';

export type ChoiceAction = readonly [caption: string, answer: () => void];

/** Buttons below what can be chosen. Those that don't fit the moment are false. */
export function actionRow(actions: readonly (ChoiceAction | false)[]): HTMLElement {
  const row = element(html`<div class="choice-actions"></div>`);
  for (const action of actions) {
    if (!action) continue;
    const button = element(html`<button type="button" class="btn btn-text-default">${action[0]}</button>`);
    button.addEventListener('click', action[1]);
    row.append(button);
  }
  return row;
}
