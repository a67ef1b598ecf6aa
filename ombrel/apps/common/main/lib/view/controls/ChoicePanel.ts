import type { ViewBox } from '#pravik/common/view/touch/types.ts';
import { Keys } from '../../component/keys.ts';
import { element, html } from '../../core/markup.ts';

export interface ChoicePanelOptions {
  /** What a screen reader calls it, and what a sheet is headed with. */
  title: string;
  /** The panel takes the keyboard. Otherwise typing goes on in the document, and closes it. */
  hasFocus: boolean;
  /** A letter is typed on the panel: it is meant for the document. */
  onLetter?(letter: string): void;
  onClose?(isByKey: boolean): void;
}

/** What is below a finger when the panel appears gets the click of the tap that asked for it. */
const ghostClickMs = 350;
const gap = 2;
const edge = 6;

/** Its hours and minutes are fields of their own. */
const isTimeField = (target: EventTarget | null): boolean =>
  target instanceof HTMLInputElement && target.type === 'time';

/** What a control offers: a panel beside it, or on a phone a sheet from below. */
export class ChoicePanel {
  static current: ChoicePanel | null = null;

  readonly el: HTMLElement;
  readonly isSheet = document.querySelector('.phone') !== null;
  private readonly listening = new AbortController();

  constructor(
    content: HTMLElement,
    private readonly options: ChoicePanelOptions,
  ) {
    ChoicePanel.current?.close();
    ChoicePanel.current = this;
    const { title } = options;
    this.el = element(
      html`<div class="choice-panel ${this.isSheet && 'choice-sheet covers-document'}" role="dialog" aria-label="${title}" tabindex="-1"></div>`,
    );
    if (this.isSheet) this.el.append(element(html`<div class="choice-title">${title}</div>`));
    this.el.append(content);
    const { signal } = this.listening;
    document.addEventListener('pointerdown', (event) => !this.holds(event) && this.close(), { capture: true, signal });
    document.addEventListener('wheel', (event) => !this.holds(event) && this.close(), { capture: true, signal });
    document.addEventListener('keydown', (event) => this.onKey(event), { capture: true, signal });
    window.addEventListener('blur', () => this.close(), { signal });
  }

  private holds({ target }: Event): boolean {
    return this.el.contains(target as Node);
  }

  /** Stands below a box of the window, or above it where there is more room. */
  show(box: ViewBox): void {
    const { el, isSheet } = this;
    document.body.append(el);
    el.style.pointerEvents = 'none';
    setTimeout(() => {
      el.style.pointerEvents = '';
    }, ghostClickMs);
    // The click that asked for it gives the focus to the document first.
    if (this.options.hasFocus) queueMicrotask(() => this.focus());
    if (isSheet) return;
    const [above, below] = [box.top - edge - gap, innerHeight - box.bottom - edge - gap];
    const isAbove = el.offsetHeight > below && above > below;
    el.style.maxHeight = `${isAbove ? above : below}px`;
    el.style.top = `${isAbove ? box.top - gap - el.offsetHeight : box.bottom + gap}px`;
    el.style.left = `${Math.max(edge, Math.min(box.left, innerWidth - el.offsetWidth - edge))}px`;
  }

  focus(): void {
    const wanted =
      this.el.querySelector<HTMLElement>('[data-focus]') ?? this.el.querySelector<HTMLElement>('[tabindex="0"]');
    (wanted ?? this.el).focus({ preventScroll: true });
  }

  private onKey(event: KeyboardEvent): void {
    const { keyCode, key } = event;
    const isInside = this.holds(event);
    if (keyCode === Keys.ESC || (isInside && keyCode === Keys.TAB && !isTimeField(event.target))) {
      event.preventDefault();
      event.stopPropagation();
      this.close(true);
    } else if (isInside) {
      const isLetter = [...key].length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey;
      if (!isLetter || !this.options.onLetter || event.target instanceof HTMLInputElement) return;
      event.preventDefault();
      this.close(true);
      this.options.onLetter(key);
    } else if (keyCode === Keys.DOWN) {
      event.preventDefault();
      event.stopPropagation();
      this.focus();
    } else if (!['Shift', 'Control', 'Alt', 'Meta'].includes(key)) this.close();
  }

  close(isByKey = false): void {
    if (ChoicePanel.current !== this) return;
    ChoicePanel.current = null;
    this.listening.abort();
    this.el.remove();
    this.options.onClose?.(isByKey);
  }
}
