import { resolveElement } from './dom.ts';

export interface ScrollerOptions {
  el: HTMLElement | string;
  /** Whether the keys scroll the panel when it has the focus. */
  useKeyboard?: boolean;
  /** The bar stands even when everything fits. */
  alwaysVisibleX?: boolean;
  alwaysVisibleY?: boolean;
  /** The shortest bar, in pixels. */
  minScrollbarLength?: number;
  onChange?: (scroller: Scroller) => void;
}

/**
 * A panel that scrolls. The browser does the scrolling, with its own feeling for fingers, pens and wheels; the style sheet
 * gives the bar the interface's look.
 */
export class Scroller {
  readonly el: HTMLElement;
  #options: ScrollerOptions;

  constructor(options: ScrollerOptions) {
    const el = resolveElement(options.el);
    if (!el) throw new Error('A scroller needs an element.');
    this.el = el;
    this.#options = options;
    el.classList.add('scroller');
    el.addEventListener('scroll', this.#onScroll, { passive: true });
    this.update();
  }

  readonly #onScroll = (): void => this.#options.onChange?.(this);

  /** Lays the bar out again after the content or the options changed. */
  update(options: Partial<ScrollerOptions> = {}): void {
    this.#options = { ...this.#options, ...options };
    const { alwaysVisibleX, alwaysVisibleY, minScrollbarLength, useKeyboard } = this.#options;
    this.el.classList.toggle('always-visible-x', Boolean(alwaysVisibleX));
    this.el.classList.toggle('always-visible-y', Boolean(alwaysVisibleY));
    if (minScrollbarLength) this.el.style.setProperty('--scroll-bar-length', `${minScrollbarLength}px`);
    if (useKeyboard === false && !this.el.hasAttribute('tabindex')) this.el.tabIndex = -1;
  }

  isVisible(): boolean {
    return this.el.scrollHeight > this.el.clientHeight;
  }

  getScrollTop(): number {
    return this.el.scrollTop;
  }

  /** Scrolls to a position, smoothly when a duration is given. */
  scrollTop(top: number, duration = 0): void {
    this.el.scrollTo({ top, behavior: duration > 0 ? 'smooth' : 'instant' });
  }

  scrollLeft(left: number, duration = 0): void {
    this.el.scrollTo({ left, behavior: duration > 0 ? 'smooth' : 'instant' });
  }

  destroy(): void {
    this.el.removeEventListener('scroll', this.#onScroll);
    this.el.classList.remove('scroller', 'always-visible-x', 'always-visible-y');
  }
}
