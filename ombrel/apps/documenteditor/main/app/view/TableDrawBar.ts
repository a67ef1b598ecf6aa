import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const tableDrawTexts = texts('DE.Views.TableDrawBar', {
  textDrawTable: 'Draw table',
  textEraser: 'Eraser',
  textDone: 'Done',
});
const t = tableDrawTexts;

type Tool = 'pen' | 'eraser';

/** Stands over the pages while the table pen or the eraser is in hand: it changes between them, and puts them away. */
export class TableDrawBar {
  readonly el = element(
    html`<div class="table-draw-bar" role="toolbar" hidden><button type="button" data-tool="pen">${t.textDrawTable}</button><button type="button" data-tool="eraser">${t.textEraser}</button><button type="button" data-tool="">${t.textDone}</button></div>`,
  );

  constructor(parent: HTMLElement, onChoose: (tool: Tool | null) => void) {
    parent.append(this.el);
    // The document keeps the focus: Escape ends the drawing.
    this.el.addEventListener('mousedown', (event) => event.preventDefault());
    this.el.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLElement>('[data-tool]');
      if (button) onChoose((button.dataset['tool'] || null) as Tool | null);
    });
  }

  show(tool: Tool | null): void {
    this.el.hidden = tool === null;
    for (const button of this.el.querySelectorAll<HTMLElement>('[data-tool]'))
      button.setAttribute('aria-pressed', String(button.dataset['tool'] === tool));
  }
}
