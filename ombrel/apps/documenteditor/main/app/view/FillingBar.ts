import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.FillingBar', {
  textPrevious: 'Previous field',
  textNext: 'Next field',
  textDone: 'Hide the keyboard',
  textClear: 'Clear all',
  textEdit: 'Edit',
  textSend: 'Send',
});

export type FillingAction = 'previous' | 'next' | 'done' | 'clear' | 'edit' | 'send';

/** The texts have a language only once the interface begins. */
const getActions = (): readonly [FillingAction, caption: string | null, label: string][] => [
  ['previous', '‹', t.textPrevious],
  ['next', '›', t.textNext],
  ['done', '✓', t.textDone],
  ['clear', null, t.textClear],
  ['edit', null, t.textEdit],
  ['send', null, t.textSend],
];

/** Stands below the pages, and above the keyboard, while somebody fills a document in. The keyboard stays up. */
export class FillingBar {
  readonly el = element(
    html`<div class="filling-place covers-document" hidden><div class="table-draw-bar filling-bar" role="toolbar">${getActions().map(
      ([name, caption, label]) =>
        html`<button type="button" data-action="${name}" aria-label="${label}" title="${label}">${caption ?? label}</button>`,
    )}</div></div>`,
  );

  constructor(parent: HTMLElement, onChoose: (action: FillingAction) => void) {
    parent.append(this.el);
    // The field keeps the focus.
    for (const name of ['mousedown', 'pointerdown'])
      this.el.addEventListener(name, (event) => {
        event.stopPropagation();
        if (name === 'mousedown') event.preventDefault();
      });
    this.el.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLElement>('[data-action]');
      if (button) onChoose(button.dataset['action'] as FillingAction);
    });
  }

  /** Nothing is missing any more: the document can be sent. */
  setReady(isReady: boolean): void {
    this.el.querySelector('[data-action="send"]')?.classList.toggle('ready', isReady);
  }

  /** Shows the actions that there are; none hides the bar. They stay where they are when the keyboard comes and goes. */
  show(shown: readonly FillingAction[], isKeyboardUp: boolean): void {
    this.el.hidden = shown.length === 0;
    this.el.querySelector<HTMLButtonElement>('[data-action="done"]')!.disabled = !isKeyboardUp;
    for (const button of this.el.querySelectorAll<HTMLElement>('[data-action]'))
      button.hidden = !shown.includes(button.dataset['action'] as FillingAction);
  }
}
