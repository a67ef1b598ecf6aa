import { LongPress } from '#pravik/common/base/LongPress.ts';
import { viewerPage } from '#pravik/common/base/viewerPage.ts';
import type { MarkedPerson } from '#pravik/common/view/carets/PersonMark.ts';
import { hurryMs } from '#pravik/common/view/whenFree.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { notesTexts } from '../notes/texts.ts';
import { showTexts } from '../show/texts.ts';
import { slideTexts as t } from './texts.ts';

/** Pictures follow their slides after a pause in the work on these. */
const paintDelayMs = 250;
/** A finger that rests so long takes hold of the slide. */
const holdMs = 450;
/** A pointer that moved less, in pixels, has not moved. */
const stillness = 6;
/** So many slides are added at once. Those behind them follow while the page goes on. */
const portion = 100;
/** Near the ends of the panel a drag scrolls it. */
const edge = 24;

interface SlideItem {
  readonly el: HTMLElement;
  readonly canvas: HTMLCanvasElement;
  isSeen: boolean;
  isStale: boolean;
}

interface Press {
  index: number;
  x: number;
  y: number;
  /** The slide goes with the pointer; a finger has to rest on it first. */
  isHeld: boolean;
  isDragged: boolean;
}

/**
 * Small pictures of the slides. It reports "slide:select" (index, how), "slide:move" (index, gap), "slide:menu" (index, x, y),
 * "slide:key" (event), "show:start", "notes:toggle", and "slide:paint" (index, canvas) when a picture has to be painted.
 */
export class SlidePanel extends BaseView {
  readonly #list: HTMLElement;
  #items: SlideItem[] = [];
  /** How many there are to be. */
  #count = 0;
  #growTimer = 0;
  #current = 0;
  /** Those that commands are for while the current one is among them. */
  chosen: readonly number[] = [];
  #press: Press | null = null;
  readonly #rest = new LongPress(holdMs);
  /** A finger that rested on a slide leaves no click, which would close the menu that it opened. */
  #isClickDue = true;
  #paintTimer = 0;
  readonly #observer: IntersectionObserver;

  constructor() {
    super({ alias: 'SlidePanel' });
    this.setElement(
      element(html`<nav id="slide-panel" class="slide-panel">
        <div class="slide-list" role="listbox" aria-multiselectable="true" tabindex="0" aria-label="${t.textSlides}" data-hint="0" data-hint-direction="right-top"></div>
        <div class="slide-tools"></div>
      </nav>`),
    );
    this.#list = this.find('.slide-list')!;
    this.#observer = new IntersectionObserver((entries) => this.#onSeen(entries), {
      root: this.#list,
      rootMargin: '200px',
    });
    const addTool = (iconCls: string, ariaLabel: string, event: string): void => {
      const button = new Button({ cls: 'btn-toolbar', iconCls, ariaLabel }).render(this.find('.slide-tools')!);
      button.on('click', () => this.fireEvent(event));
    };
    addTool('btn-slide-notes', notesTexts.tipNotes, 'notes:toggle');
    addTool('btn-start-over', showTexts.tipFromCurrent, 'show:start');
    this.#listen();
  }

  /** Shows so many slides, of a width for each unit of their height. */
  setSlides(count: number, ratio: number): void {
    this.#list.style.setProperty('--slide-ratio', String(ratio));
    for (const { el } of this.#items.splice(count)) {
      this.#observer.unobserve(el);
      el.remove();
    }
    this.#count = count;
    this.reorder([]);
    this.#grow();
    this.select(this.#current);
  }

  /** Slides stand elsewhere, and with them those that are chosen. */
  reorder(chosen: readonly number[]): void {
    this.chosen = chosen;
    // Somebody else may have put a slide before the one that is dragged.
    this.#release();
  }

  #grow(): void {
    clearTimeout(this.#growTimer);
    const end = Math.min(this.#count, this.#items.length + portion);
    while (this.#items.length < end) {
      const number = this.#items.length + 1;
      const el = element(
        html`<div id="slide-${number}" class="slide-thumb" role="option" aria-label="${strings.format(t.textSlide, number)}"><span class="slide-number">${number}</span><canvas></canvas></div>`,
      );
      this.#list.append(el);
      this.#items.push({ el, canvas: el.querySelector('canvas')!, isSeen: false, isStale: true });
      this.#observer.observe(el);
    }
    if (end === this.#count) return;
    this.#growTimer = window.setTimeout(() => {
      const isWaiting = !this.#items[this.#current];
      this.#grow();
      if (isWaiting) this.select(this.#current);
    }, 0);
  }

  /** Shows who else is on which slide, by the colours of these people. */
  showPeople(people: ReadonlyMap<number, readonly MarkedPerson[]>): void {
    for (const [index, { el }] of this.#items.entries()) {
      el.querySelector('.slide-people')?.remove();
      const here = people.get(index);
      if (!here) continue;
      const dots = here.map(({ name, color }) => html`<i style="background:${color}" title="${name}"></i>`);
      el.append(element(html`<span class="slide-people">${dots}</span>`));
    }
  }

  /** The show leaves the slide out. */
  markHidden(index: number, isHidden: boolean): void {
    const { el } = this.#items[index] ?? {};
    el?.classList.toggle('hidden-slide', isHidden);
    el?.setAttribute('aria-label', strings.format(isHidden ? t.textHiddenSlide : t.textSlide, index + 1));
  }

  select(index: number): void {
    this.#current = Math.min(index, Math.max(0, this.#count - 1));
    const chosen = this.chosen.includes(this.#current) ? this.chosen : [this.#current];
    for (const [place, { el }] of this.#items.entries())
      el.setAttribute('aria-selected', String(chosen.includes(place)));
    const item = this.#items[this.#current];
    if (!item) return;
    this.#list.setAttribute('aria-activedescendant', item.el.id);
    item.el.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  /** Slides look different now. */
  invalidate(first: number, last = Number.POSITIVE_INFINITY): void {
    for (const [index, item] of this.#items.entries()) item.isStale ||= index >= first && index <= last;
    // Who types is not disturbed. Other slides that change one after the other don't wait for the last of them.
    const isOther = first === last && first !== this.#current;
    if (!isOther || !this.#paintTimer) this.#schedule(paintDelayMs);
  }

  get hasKeys(): boolean {
    return this.#list.contains(document.activeElement);
  }
  focus(): void {
    this.#list.focus({ preventScroll: true });
  }

  // Painting: only what is seen, one picture at a time

  #onSeen(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const item = this.#items.find(({ el }) => el === target);
      if (item) item.isSeen = isIntersecting;
    }
    this.#schedule(0);
  }

  #schedule(delay: number): void {
    clearTimeout(this.#paintTimer);
    this.#paintTimer = window.setTimeout(() => {
      this.#paintTimer = 0;
      if (viewerPage()?.isInHurry?.()) this.#schedule(hurryMs);
      else this.#paintNext();
    }, delay);
  }

  #paintNext(): void {
    const index = this.#items.findIndex(({ isSeen, isStale }) => isSeen && isStale);
    const item = this.#items[index];
    if (!item) return;
    const { canvas } = item;
    const { width, height } = canvas.getBoundingClientRect();
    if (!width) return;
    item.isStale = false;
    canvas.width = Math.round(width * devicePixelRatio);
    canvas.height = Math.round(height * devicePixelRatio);
    this.fireEvent('slide:paint', [index, canvas]);
    this.#schedule(0);
  }

  // The pointer: a press chooses a slide, a drag moves it

  #listen(): void {
    const list = this.#list;
    list.addEventListener('pointerdown', (event) => this.#onDown(event));
    list.addEventListener('pointermove', (event) => this.#onMove(event));
    list.addEventListener('pointerup', (event) => this.#onUp(event));
    list.addEventListener('pointercancel', () => this.#release());
    // A slide that is held does not scroll the panel.
    list.addEventListener('touchmove', (event) => this.#press?.isHeld && event.preventDefault(), { passive: false });
    list.addEventListener('touchend', (event) => !this.#isClickDue && event.preventDefault());
    list.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      const index = this.#indexOf(event.target);
      if (index >= 0 && (event as PointerEvent).pointerType !== 'touch')
        this.fireEvent('slide:menu', [index, event.clientX, event.clientY]);
      else if (event.target === list && event.button !== 2) {
        // The key for menus is pressed on the whole list.
        const { right = 0, top = 0 } = this.#items[this.#current]?.el.getBoundingClientRect() ?? {};
        if (right) this.fireEvent('slide:menu', [this.#current, right, top]);
      }
    });
    list.addEventListener('keydown', (event) => this.fireEvent('slide:key', [event]));
  }

  #indexOf(target: EventTarget | null): number {
    return this.#items.findIndex(({ el }) => target instanceof Node && el.contains(target));
  }

  #onDown(event: PointerEvent): void {
    const index = this.#indexOf(event.target);
    if (index < 0 || event.button !== 0) return;
    const isTouch = event.pointerType === 'touch';
    if (!isTouch) this.#list.setPointerCapture(event.pointerId);
    const press: Press = {
      index,
      x: event.clientX,
      y: event.clientY,
      isHeld: !isTouch,
      isDragged: false,
    };
    if (isTouch)
      this.#rest.begin(event, () => {
        press.isHeld = true;
        this.#items[index]?.el.classList.add('held');
      });
    this.#press = press;
  }

  #onMove(event: PointerEvent): void {
    const { clientX, clientY } = event;
    const press = this.#press;
    if (!press) return;
    if (!press.isDragged && Math.hypot(clientX - press.x, clientY - press.y) < stillness) return;
    this.#rest.catchUp(event);
    if (!press.isHeld) {
      this.#release();
      return;
    }
    press.isDragged = true;
    this.#items[press.index]?.el.classList.add('held');
    this.#scrollAt(clientX, clientY);
    this.#showDrop(this.#dropAt(clientX, clientY));
  }

  #onUp(event: PointerEvent): void {
    const { clientX, clientY, pointerType, shiftKey, ctrlKey, metaKey } = event;
    const press = this.#press;
    this.#rest.catchUp(event);
    this.#release();
    this.#isClickDue = !(press?.isHeld && pointerType === 'touch');
    if (!press) return;
    if (press.isDragged) {
      this.fireEvent('slide:move', [press.index, this.#dropAt(clientX, clientY)]);
    } else if (press.isHeld && pointerType === 'touch') this.fireEvent('slide:menu', [press.index, clientX, clientY]);
    else this.fireEvent('slide:select', [press.index, shiftKey ? 'range' : ctrlKey || metaKey ? 'one more' : 'only']);
  }

  #release(): void {
    this.#rest.end();
    this.#press = null;
    for (const { el } of this.#items) el.classList.remove('held');
    this.#showDrop(-1);
  }

  get #isRow(): boolean {
    return getComputedStyle(this.#list).flexDirection === 'row';
  }

  /** The gap between slides that is nearest to a point, from 0 for that before the first one. */
  #dropAt(x: number, y: number): number {
    const isRow = this.#isRow;
    const gap = this.#items.findIndex(({ el }) => {
      const { left, top, width, height } = el.getBoundingClientRect();
      return isRow ? x < left + width / 2 : y < top + height / 2;
    });
    return gap < 0 ? this.#items.length : gap;
  }

  #showDrop(gap: number): void {
    for (const [index, { el }] of this.#items.entries()) {
      el.classList.toggle('drop-before', index === gap);
      el.classList.toggle('drop-after', index === gap - 1 && gap === this.#items.length);
    }
  }

  #scrollAt(x: number, y: number): void {
    const { left, right, top, bottom } = this.#list.getBoundingClientRect();
    const [place, start, end] = this.#isRow ? [x, left, right] : [y, top, bottom];
    const step = place < start + edge ? -edge / 2 : place > end - edge ? edge / 2 : 0;
    if (step) this.#list.scrollBy(this.#isRow ? { left: step } : { top: step });
  }
}
