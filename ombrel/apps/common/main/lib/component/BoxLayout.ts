import { isVisible, resolveElement } from '../core/dom.ts';
import { Events } from '../core/Events.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { getBoundingClientRect, getPosition, zoom } from '../util/geometry.ts';
import { isRTL } from './direction.ts';

export interface SplitterOptions {
  /** The bounds in pixels: from the container's start, or, zero and below, back from its end. */
  min?: number;
  max?: number;
  /** The bounds of the moment; both together replace `min` and `max`. */
  fmin?: () => number;
  fmax?: () => number;
  /** By how much a splitter between columns moves what follows it. */
  offset?: number;
  /** A grid that positions snap to. */
  multiply?: { koeff: number; offset?: number };
  hidden?: boolean;
  /** False: the splitter stays when its panel is hidden. */
  autohide?: boolean;
  el?: HTMLElement;
  height?: number;
  width?: number;
}

export interface LayoutItem {
  el: HTMLElement;
  alias?: string;
  /** The panel takes what the others leave. */
  stretch?: boolean;
  /** The panel's size is that of its content. */
  rely?: boolean;
  height?: number | null;
  width?: number | null;
  /** Moved by the program, the splitter gives its other neighbour the opposite change. */
  behaviour?: string;
  resize?: SplitterOptions | false | null;
}

export interface Splitter {
  readonly isresizer: true;
  readonly minpos: number;
  readonly maxpos: number;
  readonly fmin: (() => number) | undefined;
  readonly fmax: (() => number) | undefined;
  readonly behaviour: string | undefined;
  readonly index: number;
  readonly offset: number;
  readonly multiply: SplitterOptions['multiply'];
  readonly el: HTMLElement;
  readonly panel: LayoutItem;
  height: number;
  width: number;
  value?: number;
}

type Part = LayoutItem | Splitter;
const isSplitter = (part: Part): part is Splitter => 'isresizer' in part;

export interface BoxLayoutOptions {
  box: HTMLElement | string;
  items: readonly LayoutItem[];
  freeze?: boolean;
}

/** Where a drag to a position ends on a splitter's grid; halfway goes down. */
export function snap(position: number, { koeff, offset = 0 }: NonNullable<SplitterOptions['multiply']>): number {
  const below = Math.floor(position / koeff) * koeff + offset;
  const above = Math.ceil(position / koeff) * koeff + offset;
  return position > below + koeff / 2 ? above : below;
}

/** Panels in a row or a column; a splitter beside a panel changes its size. "layout:resizedrag" tells of a drag's end. */
export abstract class BoxLayoutBase extends Events {
  readonly $parent: HTMLElement;
  panels: Part[] = [];
  splitters: { resizer: Splitter }[] = [];
  freeze: boolean;

  protected abstract readonly type: 'vertical' | 'horizontal';

  constructor({ box, freeze = false }: BoxLayoutOptions) {
    super();
    this.$parent = resolveElement(box)!;
    this.freeze = freeze;
  }

  /** How far a splitter moves what follows it. */
  protected abstract stepOf(splitter: Splitter): number;

  /** Places the panels one after the other; the stretch panel takes what the others leave. */
  doLayout(): void {
    const { side, edge } = this;
    let used = 0;
    let stretch: LayoutItem | undefined;
    for (const part of this.panels) {
      if (isSplitter(part)) {
        const { el, resize } = part.panel;
        if (resize && resize.autohide !== false) part.el.style.display = isVisible(el) ? '' : 'none';
        if (isVisible(part.el)) used += this.stepOf(part);
      } else if (part.stretch) {
        stretch = part;
      } else if (isVisible(part.el)) {
        used += part.rely ? this.sizeOf(part.el) : (part[side] ?? 0);
      }
    }
    if (stretch) stretch[side] = this.sizeOf(this.$parent) - used;
    let start = 0;
    for (const part of this.panels) {
      if (!isVisible(part.el)) continue;
      if (isSplitter(part)) {
        const step = this.stepOf(part);
        // A splitter that takes no room of its own lies over the end of what is before it.
        part.el.style[edge] = `${start + Math.min(0, step - part[side])}px`;
        start += step;
        continue;
      }
      part.el.style[edge] = `${start}px`;
      if (!part.rely && part[side]) part.el.style[side] = `${part[side]}px`;
      start += this.sizeOf(part.el);
    }
  }

  protected get side(): 'height' | 'width' {
    return this.type === 'vertical' ? 'height' : 'width';
  }

  /** Where the first panel stands. */
  protected get edge(): 'top' | 'left' | 'right' {
    return this.type === 'vertical' ? 'top' : isRTL() ? 'right' : 'left';
  }

  /** How far an element stands from that edge. */
  #startOf(el: HTMLElement): number {
    const { left, top } = getPosition(el);
    const { edge } = this;
    return edge === 'right' ? this.sizeOf(this.$parent) - left - this.sizeOf(el) : edge === 'left' ? left : top;
  }

  /** The pointer's place in the direction of the panels. */
  #along({ pageX, pageY }: PointerEvent): number {
    const { edge } = this;
    return (edge === 'top' ? pageY : edge === 'left' ? pageX : -pageX) * zoom();
  }

  getElementHeight(el: HTMLElement): number {
    return getBoundingClientRect(el).height;
  }

  getElementWidth(el: HTMLElement): number {
    return getBoundingClientRect(el).width;
  }

  protected sizeOf(el: HTMLElement): number {
    return this.type === 'vertical' ? this.getElementHeight(el) : this.getElementWidth(el);
  }

  getItem(alias: string): LayoutItem | undefined {
    return this.panels.find((panel): panel is LayoutItem => !isSplitter(panel) && panel.alias === alias);
  }

  changeLayout(items: readonly LayoutItem[]): void {
    for (const { resizer } of this.splitters) resizer.el.remove();
    this.splitters = [];
    this.panels = [];
    let isAfterStretch = false;
    for (const item of items) {
      const panel: LayoutItem = item.stretch ? { ...item, rely: false, resize: false } : { ...item };
      isAfterStretch ||= Boolean(item.stretch);
      const splitter = panel.resize ? this.#makeSplitter(panel, panel.resize, isAfterStretch) : null;
      this.panels.push(...(splitter ? (isAfterStretch ? [splitter, panel] : [panel, splitter]) : [panel]));
    }
    this.freezePanels(this.freeze);
  }

  #makeSplitter(panel: LayoutItem, options: SplitterOptions, isBefore: boolean): Splitter {
    const el = element(html`<div class="layout-resizer ${isBefore ? 'before' : 'after'} ${this.type}"></div>`);
    if (isBefore) panel.el.before(el);
    else panel.el.after(el);
    options.el = el;
    options.height = el.offsetHeight;
    options.width = el.offsetWidth;
    if (options.hidden) el.style.display = 'none';
    const splitter: Splitter = {
      isresizer: true,
      minpos: options.min ?? 0,
      maxpos: options.max ?? 0,
      fmin: options.fmin,
      fmax: options.fmax,
      behaviour: panel.behaviour,
      index: this.splitters.length,
      offset: options.offset ?? 0,
      multiply: options.multiply,
      el,
      panel,
      height: options.height,
      width: options.width,
    };
    el.addEventListener('pointerdown', (event) => this.resizeStart(event, splitter));
    this.splitters.push({ resizer: splitter });
    return splitter;
  }

  freezePanels(freeze: boolean): void {
    this.freeze = freeze;
    for (const { resizer } of this.splitters) resizer.el.classList.toggle('frozen', freeze);
  }

  /** The bounds of a drag: a count back from the container's end becomes a position. */
  #bounds({ minpos, maxpos, multiply, ...splitter }: Splitter): [number, number] {
    if (splitter.fmin && splitter.fmax) return [splitter.fmin(), splitter.fmax()];
    const extent = this.sizeOf(this.$parent);
    const least = minpos > 0 ? minpos : extent + minpos;
    const most = (maxpos > 0 ? maxpos : extent + maxpos) - splitter[this.side];
    const { koeff = 0, offset = 0 } = multiply ?? {};
    return [least, koeff ? Math.floor(most / koeff) * koeff + offset : most];
  }

  resizeStart(event: PointerEvent, splitter: Splitter): void {
    if (this.freeze || event.button) return;
    // Nothing in the page gets selected while the pointer passes over it.
    event.preventDefault();
    const { el } = splitter;
    const start = this.#startOf(el);
    const init = this.#along(event) - start;
    const bounds = this.#bounds(splitter);
    el.classList.add('move');
    // The splitter gets the pointer's events wherever it goes, also outside the frame.
    el.setPointerCapture(event.pointerId);
    const dragging = new AbortController();
    const { signal } = dragging;
    el.addEventListener('pointermove', (move) => this.resizeMove(this.#along(move) - init, splitter, bounds), {
      signal,
    });
    for (const name of ['pointerup', 'pointercancel']) {
      el.addEventListener(
        name,
        () => {
          dragging.abort();
          this.#resizeStop(splitter, this.#startOf(el) - start);
        },
        { signal },
      );
    }
    NotificationCenter.trigger('layout:resizestart');
  }

  /** A position outside the bounds leaves the splitter where it is. */
  resizeMove(position: number, splitter: Splitter, bounds = this.#bounds(splitter)): void {
    const target = splitter.multiply ? snap(position, splitter.multiply) : position;
    const [least, most] = splitter.fmin && splitter.fmax ? [splitter.fmin(), splitter.fmax()] : bounds;
    if (target >= least && target <= most) splitter.el.style[this.edge] = `${target}px`;
  }

  #resizeStop(splitter: Splitter, moved: number): void {
    const { el, panel } = splitter;
    el.classList.remove('move');
    if (moved !== 0) {
      const change = el.classList.contains('after') ? moved : -moved;
      const size = this.sizeOf(panel.el) + change;
      panel[this.side] = size;
      panel.el.style[this.side] = `${size}px`;
      this.doLayout();
    }
    this.trigger('layout:resizedrag', splitter);
    NotificationCenter.trigger('layout:resizestop');
  }
}

/** Panels one below the other. */
export class VBoxLayout extends BoxLayoutBase {
  protected readonly type = 'vertical';

  constructor(options: BoxLayoutOptions) {
    super(options);
    this.changeLayout(options.items);
    this.doLayout();
  }

  protected stepOf(splitter: Splitter): number {
    return splitter.height;
  }

  /** Puts a splitter at a position; true when that changed its panel's height. */
  setResizeValue(index: number, value: number): boolean {
    const splitter = this.splitters[index]?.resizer;
    if (!splitter) {
      this.doLayout();
      return false;
    }
    const { el, fmin, fmax, panel } = splitter;
    const isAfter = el.classList.contains('after');
    let target = Math.min(Math.max(value, fmin?.() ?? value), fmax?.() ?? value);
    if (!isAfter) target = this.getElementHeight(this.$parent) - (target + splitter.height);
    const old = this.getElementHeight(panel.el);
    const height = isAfter ? target - getPosition(panel.el).top : target;
    panel.height = height;
    panel.el.style.height = `${height}px`;
    const neighbour = (isAfter ? el.nextElementSibling : el.previousElementSibling) as HTMLElement | null;
    if (splitter.behaviour && neighbour) {
      neighbour.style.height = `${this.getElementHeight(neighbour) - (height - old)}px`;
    }
    if (splitter.value !== height) {
      splitter.value = height;
      this.doLayout();
    }
    return Math.abs(old - height) > 0.99;
  }
}

/** Panels side by side. A splitter lies over the border between two of them. */
export class HBoxLayout extends BoxLayoutBase {
  protected readonly type = 'horizontal';

  constructor(options: BoxLayoutOptions) {
    super(options);
    this.changeLayout(options.items);
    this.doLayout();
  }

  protected stepOf(splitter: Splitter): number {
    return splitter.offset;
  }
}
