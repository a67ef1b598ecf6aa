/*
 * Places thumbs on a track and lets them be dragged or moved with keys. A thumb's position in
 * percent is the leading figure, and its value is worked out from it in setThumbPosition. Pointer
 * and keyboard both go through moveThumb, which snaps, sorts the list and sends "change"; setValue
 * and setThumbPosition send no events. The list follows the order on the track after each such
 * move, so an index belongs to a place and not to a certain thumb. Removal is merely announced,
 * and the owner calls removeThumb.
 */
import { resolveElement } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { consume, Keys } from '../keys.ts';
import { Field, type FieldOptions } from './Field.ts';

export interface MultiSliderOptions extends FieldOptions {
  width?: number;
  minValue?: number;
  maxValue?: number;
  /** The thumbs' values at the start. */
  values?: readonly number[];
  /** Thumbs stop at whole steps. */
  includeSnap?: boolean;
  intervalSnap?: number;
  ariaLabel?: string;
}

export interface Thumb {
  readonly thumb: HTMLElement;
  /** Percent along the track. */
  position: number;
  value: number;
}

/** So far below the track a dragged thumb is meant to go. */
const removeDistance = 34;

const defaults = { width: 200, minValue: 0, maxValue: 100, values: [0, 100] } satisfies MultiSliderOptions;

/** Several thumbs on one track: "change" (slider, new value, old value) while one moves, "changecomplete" at the end. */
export class MultiSlider<T extends Thumb = Thumb> extends Field<MultiSliderOptions> {
  static override readonly options: object = defaults;
  declare options: MultiSliderOptions & Required<Pick<MultiSliderOptions, keyof typeof defaults>>;

  readonly width: number;
  readonly minValue: number;
  readonly maxValue: number;
  /** Percent of the track for one unit of value. */
  readonly delta: number;
  thumbs: T[] = [];
  trackEl!: HTMLElement;

  constructor(options: MultiSliderOptions = {}) {
    super(options);
    const { width, minValue, maxValue } = this.options;
    this.width = width;
    this.minValue = minValue;
    this.maxValue = maxValue;
    // A range of 0 to 255 gives about 0.392 percent for one unit. The limits must differ, or this
    // divides by zero.
    this.delta = 100 / (maxValue - minValue);
    if (options.el && new.target === MultiSlider) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    this.cmpEl = element(html`<div class="slider" style="width: ${this.width}px"><div class="track"></div></div>`);
    this.el.replaceChildren(this.cmpEl);
    this.trackEl = this.cmpEl.querySelector('.track')!;
    this.rendered = true;
    for (const value of this.options.values) {
      this.appendThumb();
      this.setValue(this.thumbs.length - 1, value);
    }
    this.setActiveThumb(0);
    return this;
  }

  /**
   * Lets a subclass put something inside its thumbs.
   */
  protected thumbContent(): Markup | null {
    return null;
  }

  protected appendThumb(): T {
    const { ariaLabel = '' } = this.options;
    const el = element(
      html`<div class="thumb" role="slider" tabindex="0" aria-label="${ariaLabel}" aria-valuemin="${this.minValue}" aria-valuemax="${this.maxValue}">${this.thumbContent()}</div>`,
    );
    // The cast covers fields that a subclass adds; its override of appendThumb has to fill them
    // in.
    const thumb = { thumb: el, position: 0, value: this.minValue } as T;
    this.thumbs.push(thumb);
    this.cmpEl.append(el);
    el.addEventListener('pointerdown', (event) => this.onPointerDown(event, thumb));
    el.addEventListener('keydown', (event) => this.onKeyDown(event, thumb));
    return thumb;
  }

  addThumb(): void {
    this.appendThumb();
  }

  /**
   * Without an index the last thumb goes. An index past the end removes nothing, while -1 counts
   * from the end, as in splice.
   */
  removeThumb(index = this.thumbs.length - 1): void {
    const [removed] = this.thumbs.splice(index, 1);
    removed?.thumb.remove();
  }

  private onPointerDown(event: PointerEvent, thumb: T): void {
    if (event.button || this.disabled) return;
    event.preventDefault();
    const { thumb: el } = thumb;
    el.focus({ preventScroll: true });
    this.setActiveThumb(this.thumbs.indexOf(thumb));
    this.trigger('thumbclick', this, this.thumbs.indexOf(thumb));
    el.setPointerCapture(event.pointerId);
    const start = thumb.value;
    let isMoved = false;
    const track = this.trackEl.getBoundingClientRect();
    // How far from the thumb's place it was gripped, in pixels; without it the thumb would jump to
    // the pointer. With a track at 100 that is 200 wide, a thumb at 50% stands at 200. Gripped at
    // 203, the grip is 3, and a move to 223 asks for 60%.
    const grip = event.clientX - track.left - (thumb.position / 100) * track.width;
    // One abort takes off the three listeners of this drag.
    const dragging = new AbortController();
    const { signal } = dragging;
    const isFarBelow = (move: PointerEvent): boolean => move.clientY > track.bottom + removeDistance;
    el.addEventListener(
      'pointermove',
      (move) => {
        el.classList.toggle('to-remove', isFarBelow(move));
        // The call to moveThumb stands first, because "||" would skip it once the thumb has moved.
        isMoved = this.moveThumb(thumb, ((move.clientX - track.left - grip) / track.width) * 100) || isMoved;
      },
      { signal },
    );
    const stop = (end: PointerEvent): void => {
      dragging.abort();
      el.classList.remove('to-remove');
      // A cancelled pointer doesn't remove a thumb, even far below the track.
      if (end.type === 'pointerup' && isFarBelow(end)) this.trigger('removethumb', this, this.thumbs.indexOf(thumb));
      // Also back at its start: those who follow the drag learn that it is over.
      else if (isMoved) this.trigger('changecomplete', this, thumb.value, start);
    };
    el.addEventListener('pointerup', stop, { signal });
    el.addEventListener('pointercancel', stop, { signal });
  }

  private onKeyDown(event: KeyboardEvent, thumb: T): void {
    const { keyCode } = event;
    const isLess = keyCode === Keys.LEFT || keyCode === Keys.DOWN;
    if (this.disabled) return;
    if (keyCode === Keys.DELETE) {
      consume(event);
      this.trigger('removethumb', this, this.thumbs.indexOf(thumb));
    } else if (isLess || keyCode === Keys.RIGHT || keyCode === Keys.UP) {
      consume(event);
      const { value } = thumb;
      const step = this.options.includeSnap ? (this.options.intervalSnap ?? 1) : 1;
      // The step is at least as coarse as the rounding in moveThumb, so a key press isn't rounded
      // away.
      this.moveThumb(thumb, thumb.position + (isLess ? -step : step) * this.delta);
      if (thumb.value !== value) this.trigger('changecomplete', this, thumb.value, value);
    }
  }

  /** A thumb moves on the person's behalf. Thumbs that pass each other change their places in the list. */
  private moveThumb(thumb: T, wanted: number): boolean {
    const { includeSnap, intervalSnap = 1 } = this.options;
    const step = includeSnap ? intervalSnap * this.delta : this.delta;
    // Rounds to whole steps counted from the start of the track: with a step of 25 percent, 40
    // becomes 50. The limit comes last, so a step beyond the end stops at 100.
    const position = Math.max(0, Math.min(Math.round(wanted / step) * step, 100));
    const old = thumb.value;
    if (position === thumb.position) return false;
    // The index is looked up at each move, since the sorting of an earlier one may have changed
    // it.
    this.setThumbPosition(this.thumbs.indexOf(thumb), position);
    this.sortThumbs();
    this.trigger('change', this, thumb.value, old);
    return true;
  }

  setThumbPosition(index: number, position: number): void {
    const thumb = this.thumbs[index];
    if (!thumb) return;
    thumb.position = Math.max(0, Math.min(position, 100));
    // Four decimals hide the noise of the division; for a range of 0 to 255, 50 percent gives
    // 127.5.
    thumb.value = Number((thumb.position / this.delta + this.minValue).toFixed(4));
    thumb.thumb.style.left = `${thumb.position}%`;
    thumb.thumb.setAttribute('aria-valuenow', String(Math.round(thumb.value)));
  }

  /** Keeps the list in the order of the positions. The answer is the old order's indexes. */
  sortThumbs(): number[] {
    // For thumbs at 60 and 40 the answer is [1, 0]. Thumbs at the same place keep their order,
    // because the sort is stable.
    const before = [...this.thumbs];
    this.thumbs.sort((first, second) => first.position - second.position);
    return this.thumbs.map((thumb) => before.indexOf(thumb));
  }

  setActiveThumb(index: number): void {
    // The mark is a class on the element, so it stays with its thumb when the list is sorted.
    for (const [place, { thumb }] of this.thumbs.entries()) thumb.classList.toggle('active', place === index);
  }

  getActiveThumb(): number {
    // Gives -1 when no thumb is active, as after the active one was removed.
    return this.thumbs.findIndex(({ thumb }) => thumb.classList.contains('active'));
  }

  setValue(index: number, value: number): void {
    // The list isn't sorted here; a caller that lets thumbs pass each other calls sortThumbs.
    this.setThumbPosition(index, (value - this.minValue) * this.delta);
  }

  getValue(index: number): number {
    // The index must belong to a thumb, or this throws.
    return this.thumbs[index]!.value;
  }

  getValues(): number[] {
    return this.thumbs.map(({ value }) => value);
  }

  protected showDisabled(): void {
    for (const { thumb } of this.thumbs) thumb.tabIndex = this.disabled ? -1 : 0;
  }
}
