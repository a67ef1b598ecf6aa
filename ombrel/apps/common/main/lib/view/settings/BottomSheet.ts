import { isOfInputMethod } from '#pravik/common/view/input/keyboardElements.ts';
import { element, html } from '../../core/markup.ts';
import { whenKeyboardGoes } from '../../util/whenKeyboardGoes.ts';

/** A pull down that is so long closes the sheet; so long a press may wander and is still a tap. In pixels. */
const closingPull = 70;
const tapReach = 10;
/** Fields in which people write: a phone shows its keyboard for them. */
const isWritten = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.matches('input:not([type="checkbox"], [type="radio"], [readonly]), textarea');

const rowOf = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('.setting') : null;

export interface BottomSheetOptions {
  /** The document, where a tap closes the sheet. */
  outside: string;
  isOpen(): boolean;
  onClose(): void;
  /** The sheet is lower or higher now. */
  onResize(): void;
}

/**
 * Makes a panel a sheet that comes up from the lower edge of a phone. It is closed by a pull on its grip and by a tap on the
 * document. While the keyboard is up, only the row that is written in shows; while a slider is dragged, everything but its
 * row lets the document through.
 */
export class BottomSheet {
  readonly grip = element(html`<div class="sheet-grip" aria-hidden="true"></div>`);

  constructor(
    private readonly el: HTMLElement,
    private readonly options: BottomSheetOptions,
  ) {
    el.classList.add('bottom-sheet');
    el.prepend(this.grip);
    el.addEventListener('pointerdown', (event) => this.#onPress(event));
    el.addEventListener('focusin', ({ target }) => {
      if (!isWritten(target)) this.#showRow(null);
      // The press that gave the focus ends on the field first: it selects the text there, which typing replaces.
      else setTimeout(() => document.activeElement === target && this.#showRow(rowOf(target)));
    });
    el.addEventListener('focusout', ({ relatedTarget }) => {
      if (!isWritten(relatedTarget) || !el.contains(relatedTarget)) this.#showRow(null);
    });
    // The value counts, and the keyboard goes. Fields keep the key to themselves when they show another value than was typed.
    const onKeyDown = (event: KeyboardEvent): void => {
      const { key, target } = event;
      if (key === 'Enter' && !isOfInputMethod(event) && this.isSheet && isWritten(target))
        setTimeout(() => target.blur());
    };
    el.addEventListener('keydown', onKeyDown, { capture: true });
    document.addEventListener('pointerdown', (event) => this.#onPressOutside(event), { capture: true, passive: true });
    whenKeyboardGoes(() => this.#leaveField());
    new ResizeObserver(() => {
      if (this.isSheet && options.isOpen()) options.onResize();
    }).observe(el);
  }

  /** Whether the page is that of a phone. */
  get isSheet(): boolean {
    return this.el.closest('.phone') !== null;
  }

  #onPress(event: PointerEvent): void {
    if (!this.isSheet) return;
    const { target } = event;
    if (target instanceof Element && target.closest('.slider .thumb')) this.#showThrough(rowOf(target));
    else if (target instanceof Element && target.closest('.sheet-grip, .panel-header') && !target.closest('button'))
      this.#pull(event);
  }

  #pull(event: PointerEvent): void {
    const { el } = this;
    const distance = ({ clientY }: PointerEvent): number => Math.max(0, clientY - event.clientY);
    const pulling = new AbortController();
    const { signal } = pulling;
    document.addEventListener(
      'pointermove',
      (move) => {
        el.style.translate = `0 ${distance(move)}px`;
      },
      { signal },
    );
    const end = (last: PointerEvent): void => {
      pulling.abort();
      el.style.translate = '';
      if (last.type === 'pointerup' && distance(last) > closingPull) this.options.onClose();
    };
    document.addEventListener('pointerup', end, { signal });
    document.addEventListener('pointercancel', end, { signal });
  }

  /** A finger that scrolls the document leaves the sheet open. */
  #onPressOutside(event: PointerEvent): void {
    const { target, clientX, clientY } = event;
    const { outside, isOpen, onClose } = this.options;
    if (!this.isSheet || !isOpen() || !(target instanceof Element && target.closest(outside))) return;
    // That press is for the panel.
    if (target.closest('.eyedropper')) return;
    const pressing = new AbortController();
    const { signal } = pressing;
    document.addEventListener(
      'pointerup',
      (end) => {
        pressing.abort();
        if (Math.hypot(end.clientX - clientX, end.clientY - clientY) < tapReach) onClose();
      },
      { signal, capture: true },
    );
    document.addEventListener('pointercancel', () => pressing.abort(), { signal });
  }

  #mark(name: string, row: HTMLElement | null): void {
    for (const marked of this.el.querySelectorAll('.setting.in-use')) marked.classList.remove('in-use');
    row?.classList.add('in-use');
    this.el.classList.toggle(name, row !== null);
  }

  /** Beside one row there is nothing to scroll: how far the panel was comes back with the others. */
  #scrolled: { readonly box: HTMLElement; readonly top: number } | null = null;

  #showRow(row: HTMLElement | null): void {
    if (!this.isSheet || (row === null) === !this.el.classList.contains('one-row')) return;
    for (let box = row?.parentElement; box && box !== this.el; box = box.parentElement)
      if (box.scrollTop > 0) this.#scrolled = { box, top: box.scrollTop };
    this.#mark('one-row', row);
    if (row || !this.#scrolled) return;
    this.#scrolled.box.scrollTop = this.#scrolled.top;
    this.#scrolled = null;
  }

  #showThrough(row: HTMLElement | null): void {
    this.#mark('see-through', row);
    const ending = new AbortController();
    const { signal } = ending;
    const end = (): void => {
      ending.abort();
      this.#mark('see-through', null);
    };
    for (const name of ['pointerup', 'pointercancel'] as const) document.addEventListener(name, end, { signal });
  }

  #leaveField(): void {
    const { activeElement } = document;
    if (isWritten(activeElement) && this.el.contains(activeElement)) activeElement.blur();
  }
}
