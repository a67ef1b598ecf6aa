import type { ViewBox } from '#pravik/common/view/touch/types.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';

/** The grips of a selection stand between it and the bar, and want to be taken hold of. */
const gap = 44;
const edge = 6;

export interface BarAction {
  name: string;
  caption: string;
  /** What a screen reader says where the caption is a sign. */
  label?: string;
}

/** The commands beside what a finger has selected, in one row. The text keeps the focus, and the keyboard stays up. */
export class SelectionBar {
  readonly el = element(html`<div class="selection-bar" role="toolbar" hidden></div>`);

  constructor(parent: HTMLElement, onChoose: (name: string) => void) {
    parent.append(this.el);
    for (const name of ['pointerdown', 'mousedown'])
      this.el.addEventListener(name, (event) => {
        event.stopPropagation();
        if (name === 'mousedown') event.preventDefault();
      });
    this.el.addEventListener('click', (event) => {
      event.stopPropagation();
      const button = (event.target as Element).closest<HTMLElement>('[data-name]');
      if (!button) return;
      this.hide();
      onChoose(button.dataset['name']!);
    });
  }

  get isShown(): boolean {
    return !this.el.hidden;
  }

  hide(): void {
    this.el.hidden = true;
  }

  /** Shows the commands above a box of the window, or else below it, within what is seen. */
  show(actions: readonly BarAction[], box: ViewBox, seen: ViewBox): void {
    const { el } = this;
    el.replaceChildren(
      ...actions.map(({ name, caption, label }) =>
        element(
          html`<button type="button" tabindex="-1" data-name="${name}" aria-label="${label ?? caption}">${caption}</button>`,
        ),
      ),
    );
    el.hidden = false;
    el.scrollLeft = 0;
    const { offsetWidth: width, offsetHeight: height } = el;
    const left = (box.left + box.right - width) / 2;
    const above = box.top - gap - height;
    const below = box.bottom + gap;
    const isBelow = above < seen.top + edge && below + height <= seen.bottom - edge;
    const top = isBelow ? below : above;
    const within = (value: number, from: number, to: number): number => Math.max(from, Math.min(value, to));
    el.style.left = `${within(left, seen.left + edge, seen.right - width - edge)}px`;
    el.style.top = `${within(top, seen.top + edge, seen.bottom - height - edge)}px`;
  }
}
