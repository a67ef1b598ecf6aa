import { isVisible, resolveElement } from '../core/dom.ts';
import { element, html } from '../core/markup.ts';
import type { ViewOptions } from '../core/View.ts';
import { getBoundingClientRect, innerHeight, innerWidth } from '../util/geometry.ts';
import { texts } from '../util/Locale.ts';
import { tellAfterKey } from '../util/ScreenReaderSpeech.ts';
import { BaseView } from './BaseView.ts';
import { injectIcons } from './icons/sprite.ts';

const tipTexts = texts('Common.UI.SynchronizeTip', {
  textDontShow: "Don't show this message again",
  textSynchronize: 'The document has been changed by another user. Click to save your changes and reload the updates.',
  textClose: 'Close',
});

export type TipSide = 'top' | 'bottom' | 'left' | 'right';

export interface SynchronizeTipOptions extends ViewOptions {
  /** What the tip points at. */
  target?: HTMLElement | string | null;
  text?: string;
  /** A heading above the message. */
  header?: string;
  /** The side of the target on which the tip stands. */
  placement?: TipSide;
  /** A fixed place, in pixels from the page's edges, in place of the target's. */
  position?: { top?: number; right?: number; bottom?: number; left?: number };
  showLink?: boolean;
  textLink?: string;
  /** The caption of a button that confirms the message. */
  textButton?: string;
  closable?: boolean;
  /** Escape closes it, too. Not for notices that come while somebody uses the key for something else. */
  heedsEscape?: boolean;
  style?: string;
  /** "colored" gives a coloured balloon, "no-arrow" one without its pointer. */
  extCls?: string;
}

const gap = 9;
const margin = 6;

/** A balloon that stays until the person answers: "closeclick", "dontshowclick" for its link, "buttonclick". */
export class SynchronizeTip extends BaseView<SynchronizeTipOptions> {
  readonly #balloon: HTMLElement;
  readonly #follow = (): void => this.#place();
  /** Panels that open take space from the pages. */
  readonly #pagesSize = new ResizeObserver(this.#follow);
  readonly #onKey = (event: KeyboardEvent): void => {
    const { closable = true, heedsEscape = closable } = this.options;
    if (event.key === 'Escape' && heedsEscape && !this.#balloon.hidden) this.trigger('closeclick');
  };

  constructor(options: SynchronizeTipOptions = {}) {
    super(options);
    injectIcons();
    const { text = tipTexts.textSynchronize, header, showLink = true, closable = true, textButton } = options;
    const { placement = 'bottom', style = '', extCls = '' } = options;
    const link =
      showLink &&
      html`<button type="button" class="link show-link">${options.textLink ?? tipTexts.textDontShow}</button>`;
    const button =
      Boolean(textButton) && html`<button type="button" class="btn dlg-btn tip-button">${textButton}</button>`;
    const close = html`<button type="button" class="close" aria-label="${tipTexts.textClose}"><svg class="icon"><use href="#btn-close"/></svg></button>`;
    this.#balloon = element(html`<div class="synch-tip-root ${placement} ${extCls}" style="${style}" hidden>
      <div class="tip-arrow"></div>
      <div class="tip-content">${Boolean(header) && html`<b class="tip-header">${header}</b>`}<div class="tip-text">${text}</div>${link}${button}</div>${closable && close}
    </div>`);
    this.setElement(this.#balloon);
    const answer = (selector: string, notice: string): void =>
      this.find(selector)?.addEventListener('click', (event) => {
        event.stopPropagation();
        this.trigger(notice);
      });
    answer('.close', 'closeclick');
    answer('.show-link', 'dontshowclick');
    answer('.tip-button', 'buttonclick');
  }

  override show(): this {
    if (!this.#balloon.isConnected) this.#add();
    this.#balloon.hidden = false;
    this.hidden = false;
    this.#place();
    window.addEventListener('resize', this.#follow);
    const pages = document.getElementById('editor_sdk');
    if (pages) this.#pagesSize.observe(pages);
    document.addEventListener('keydown', this.#onKey, { capture: true });
    return this;
  }

  /** Screen readers tell what comes into a region that is there already. */
  #add(): void {
    this.#balloon.setAttribute('aria-hidden', 'true');
    (document.getElementById('notices') ?? document.body).append(this.#balloon);
    tellAfterKey(() => this.#balloon.removeAttribute('aria-hidden'));
  }

  /** Follows the target after the page's layout has changed. */
  alignPosition(): void {
    if (this.isVisible()) this.#place();
  }

  #place(): void {
    const { target, placement = 'bottom', position } = this.options;
    const { style } = this.#balloon;
    if (position) {
      for (const [edge, value] of Object.entries(position)) style.setProperty(edge, `${value}px`);
      if (position.left === undefined && position.right === undefined) style.left = '50%';
      style.translate = position.left === undefined && position.right === undefined ? '-50%' : '';
      return;
    }
    const named = resolveElement(target);
    // What is hidden has no place: the title bar always has one.
    const owner = named && !isVisible(named) ? (document.getElementById('header') ?? named) : named;
    if (!owner) return;
    const { left, top, width, height, right, bottom } = getBoundingClientRect(owner);
    const own = getBoundingClientRect(this.#balloon);
    const middle = { x: left + width / 2, y: top + height / 2 };
    const places: Record<TipSide, [number, number]> = {
      top: [middle.x - own.width / 2, top - own.height - gap],
      bottom: [middle.x - own.width / 2, bottom + gap],
      left: [left - own.width - gap, middle.y - own.height / 2],
      right: [right + gap, middle.y - own.height / 2],
    };
    // Phones have their bars below: a balloon that has no room there would lie on what it points at.
    const isAbove =
      placement === 'bottom' && places.bottom[1] > innerHeight() - own.height - margin && places.top[1] >= margin;
    const side = isAbove ? 'top' : placement;
    this.#balloon.classList.remove(placement, 'top');
    this.#balloon.classList.add(side);
    const [x, y] = places[side];
    const inside = (value: number, most: number): number => Math.max(margin, Math.min(value, most - margin));
    const tipY = inside(y, innerHeight() - own.height);
    // The menus beside the pages stay free.
    const pages = document.getElementById('editor_sdk');
    const { left: start, right: end } = pages ? getBoundingClientRect(pages) : { left: 0, right: innerWidth() };
    const hasRoom = tipY >= (pages ? getBoundingClientRect(pages).top : 0) && end - start >= own.width + 2 * margin;
    const tipX = hasRoom
      ? Math.max(start + margin, Math.min(x, end - own.width - margin))
      : inside(x, innerWidth() - own.width);
    style.left = `${tipX}px`;
    style.top = `${tipY}px`;
    // The pointer stays on the target where the balloon had to move aside.
    style.setProperty('--arrow-x', `${inside(middle.x - tipX, own.width - margin)}px`);
    style.setProperty('--arrow-y', `${inside(middle.y - tipY, own.height - margin)}px`);
  }

  #unfollow(): void {
    window.removeEventListener('resize', this.#follow);
    this.#pagesSize.disconnect();
    document.removeEventListener('keydown', this.#onKey, { capture: true });
  }

  override hide(): void {
    this.#unfollow();
    this.#balloon.hidden = true;
    this.hidden = true;
    this.trigger('hide');
  }

  close(): void {
    this.#unfollow();
    this.remove();
    this.trigger('close');
  }

  setText(text: string): void {
    this.options.text = text;
    this.find('.tip-text')!.textContent = text;
    this.alignPosition();
  }
}
