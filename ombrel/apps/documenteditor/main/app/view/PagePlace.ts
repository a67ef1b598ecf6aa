import { element, html } from '../../../../common/main/lib/core/markup.ts';

/** How long it stays once the pages rest, in milliseconds. */
const restingMs = 1800;

/** On a phone, which has no bar for it: the page that people have scrolled to. A press on it asks for another one. */
export class PagePlace {
  readonly el = element(html`<button type="button" class="page-place" tabindex="-1" hidden></button>`);
  #timer = 0;

  constructor(parent: HTMLElement, onPress: () => void) {
    parent.append(this.el);
    this.el.addEventListener('click', onPress);
  }

  set text(text: string) {
    this.el.textContent = text;
  }

  show(): void {
    this.el.hidden = false;
    clearTimeout(this.#timer);
    this.#timer = window.setTimeout(() => {
      this.el.hidden = true;
    }, restingMs);
  }
}
