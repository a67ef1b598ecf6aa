import { isVisible } from './dom.ts';
import { element, html } from './markup.ts';

export interface TipPlace {
  left: number;
  top: number;
}

export interface TooltipOptions {
  title: string;
  /** A side of the element, the pointer, or a function that places the finished balloon. */
  placement?: 'top' | 'bottom' | 'left' | 'right' | 'cursor' | ((tip: HTMLElement, owner: HTMLElement) => TipPlace);
  zIndex?: number;
  cls?: string;
  /** Milliseconds between the pointer's arrival and the tip. */
  delay?: number;
}

const gap = 6;
const tooltips = new WeakMap<HTMLElement, Tooltip>();

/** A short text beside an element while the pointer rests on it. Fingers don't rest: for them there is no tip. */
export class Tooltip {
  enabled = true;
  options: TooltipOptions;
  #tip: HTMLElement | null = null;
  #timer = 0;
  #watch: IntersectionObserver | null = null;
  #pointer: TipPlace = { left: 0, top: 0 };

  constructor(
    readonly owner: HTMLElement,
    options: TooltipOptions,
  ) {
    tooltips.get(owner)?.destroy();
    tooltips.set(owner, this);
    this.options = options;
    owner.addEventListener('pointerenter', this.#enter);
    owner.addEventListener('pointermove', this.#move);
    owner.addEventListener('pointerleave', this.hide);
    owner.addEventListener('pointerdown', this.hide);
  }

  /** The tooltip that an element has. */
  static of(owner: HTMLElement): Tooltip | undefined {
    return tooltips.get(owner);
  }

  readonly #enter = (event: PointerEvent): void => {
    this.#move(event);
    if (event.pointerType === 'touch') return;
    window.clearTimeout(this.#timer);
    this.#timer = window.setTimeout(() => this.show(), this.options.delay ?? 500);
  };

  readonly #move = ({ clientX, clientY }: PointerEvent): void => {
    this.#pointer = { left: clientX, top: clientY };
  };

  get tip(): HTMLElement | null {
    return this.#tip;
  }

  setTitle(title: string): void {
    this.options.title = title;
    if (this.#tip) this.show();
  }

  show(): void {
    this.hide();
    const { title, cls = '', zIndex } = this.options;
    if (!this.enabled || !title || !isVisible(this.owner)) return;
    this.#tip = element(
      html`<div class="tooltip ${cls}" role="tooltip"><div class="tooltip-inner">${title}</div></div>`,
    );
    if (zIndex !== undefined) this.#tip.style.zIndex = String(zIndex);
    document.body.append(this.#tip);
    const { left, top } = this.#place(this.#tip);
    this.#tip.style.left = `${left}px`;
    this.#tip.style.top = `${top}px`;
    this.#tip.classList.add('in');
    // No pointer leaves an owner that vanishes under it.
    this.#watch = new IntersectionObserver((changes) => {
      if (!changes.at(-1)!.isIntersecting) this.hide();
    });
    this.#watch.observe(this.owner);
  }

  /** For fingers, which can't rest on the owner: the tip stays until the next press. */
  showUntilPress(): void {
    this.show();
    document.addEventListener('pointerdown', this.hide, { capture: true, once: true });
  }

  #place(tip: HTMLElement): TipPlace {
    const { placement = 'bottom' } = this.options;
    if (typeof placement === 'function') return placement(tip, this.owner);
    const box = this.owner.getBoundingClientRect();
    const { offsetWidth: width, offsetHeight: height } = tip;
    const middle = { left: box.left + (box.width - width) / 2, top: box.top + (box.height - height) / 2 };
    const places: Record<typeof placement, TipPlace> = {
      top: { left: middle.left, top: box.top - height - gap },
      bottom: { left: middle.left, top: box.bottom + gap },
      left: { left: box.left - width - gap, top: middle.top },
      right: { left: box.right + gap, top: middle.top },
      cursor: { left: this.#pointer.left + 10, top: this.#pointer.top + 18 },
    };
    const { left, top } = places[placement];
    const { innerWidth, innerHeight } = window;
    // Where the window ends below, the tip stands above, so that it never covers what the pointer is on.
    const above = (placement === 'cursor' ? this.#pointer.top : box.top) - height - gap;
    return {
      left: Math.max(2, Math.min(left, innerWidth - width - 2)),
      top: Math.max(2, top + height > innerHeight ? Math.min(above, innerHeight - height - 2) : top),
    };
  }

  readonly hide = (): void => {
    window.clearTimeout(this.#timer);
    this.#watch?.disconnect();
    this.#tip?.remove();
    this.#tip = null;
  };

  destroy(): void {
    this.hide();
    this.owner.removeEventListener('pointerenter', this.#enter);
    this.owner.removeEventListener('pointermove', this.#move);
    this.owner.removeEventListener('pointerleave', this.hide);
    this.owner.removeEventListener('pointerdown', this.hide);
    if (tooltips.get(this.owner) === this) tooltips.delete(this.owner);
  }
}
