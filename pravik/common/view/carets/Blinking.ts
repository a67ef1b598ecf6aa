/** Milliseconds for which a caret is seen, and then not. */
const blinkTime = 530;

/**
 * Lets a caret blink while somebody sees it and types. It is no animation, for which browsers would make sixty pictures a
 * second.
 */
export class Blinking {
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly element: HTMLElement) {}

  /** Shows it without a pause: what moves must be seen. */
  readonly restart = (): void => {
    clearTimeout(this.timer);
    this.element.style.opacity = '1';
    this.timer = setTimeout(() => this.blink(), blinkTime);
  };

  private blink(): void {
    const { element } = this;
    if (!element.isConnected || element.hidden) return;
    if (!document.hasFocus()) {
      element.style.opacity = '1';
      window.addEventListener('focus', this.restart, { once: true });
      return;
    }
    element.style.opacity = element.style.opacity === '1' ? '0' : '1';
    this.timer = setTimeout(() => this.blink(), blinkTime);
  }
}
