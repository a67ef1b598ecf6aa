/*
 * Covers an element with a mask and a titled box, but only if the action outlasts a short delay.
 * `show` makes the elements and starts the timer that attaches them; `hide` stops the timer and
 * drops them, so the next `show` starts afresh.
 */
import { element, html } from '../../main/lib/core/markup.ts';

/** A quick action ends before the mask would show. */
const delayMs = 500;
/** What the box holds beside its title. */
const roomForSpinner = 108;

/** Covers the viewer while it can't be used. */
export class LoadMask {
  private title = '';
  private mask: HTMLElement | null = null;
  private box: HTMLElement | null = null;
  private timer = 0;
  /**
   * True from `show` on, even while the timer still runs, so that a repeated `show` starts no
   * second one.
   */
  private rendered = false;

  constructor(private readonly owner: HTMLElement = document.body) {}

  show(): void {
    this.mask ??= element(html`<div class="kwe-loadmask"></div>`);
    this.box ??= element(
      html`<div class="kwe-loadmask-body" role="presentation" tabindex="-1"><i id="loadmask-spinner" class="kwe-loadmask-image"></i><div class="kwe-loadmask-title"></div></div>`,
    );
    this.setTitle(this.title);
    if (this.rendered) return;
    this.rendered = true;
    this.timer = window.setTimeout(() => {
      this.owner.append(this.mask!, this.box!);
      this.fitBox();
    }, delayMs);
  }

  hide(): void {
    clearTimeout(this.timer);
    this.mask?.remove();
    this.box?.remove();
    this.mask = null;
    this.box = null;
    this.rendered = false;
  }

  setTitle(title: string): void {
    this.title = title;
    const place = this.box?.querySelector('.kwe-loadmask-title');
    if (!place) return;
    place.textContent = title;
    this.fitBox();
  }

  /**
   * A detached title measures 0, hence the second call after attaching. A title 120 wide gives
   * 228px.
   */
  private fitBox(): void {
    const width = this.box?.querySelector<HTMLElement>('.kwe-loadmask-title')?.offsetWidth ?? 0;
    if (this.box) this.box.style.minWidth = `${width + roomForSpinner}px`;
  }
}
