import { KweBrowser } from '../base/browser.ts';

/** Frames that follow faster than this are left out: screens of 120 Hz and more need no repaint for each. */
const shortestFrame = 10;
const defaultInterval = 40;

type Run<Owner> = (this: Owner) => void;

/** Repaints a view again and again, and merges requests to do something soon. */
export class PaintMessageLoop {
  isUseInterval: boolean;
  interval: number;
  /** Of the running timer or frame request. */
  id: number | null = null;
  requestAnimationFrame: ((callback: FrameRequestCallback) => number) | null;
  cancelAnimationFrame: ((id: number) => void) | null;
  isUseRequestAnimationFrame: boolean;
  requestAnimationOldTime = -1;
  engine: object | null = null;
  step: Run<never> | null = null;

  /** What each owner waits for. */
  private readonly pending = new WeakMap<object, number>();

  constructor(interval?: number, api?: { readonly isMobileVersion?: boolean }) {
    this.isUseInterval = !api?.isMobileVersion;
    this.interval = interval || defaultInterval;
    const isFrames = typeof requestAnimationFrame === 'function';
    this.requestAnimationFrame = isFrames ? requestAnimationFrame.bind(globalThis) : null;
    this.cancelAnimationFrame = isFrames ? cancelAnimationFrame.bind(globalThis) : null;
    this.isUseRequestAnimationFrame = isFrames && (KweBrowser.isChrome || KweBrowser.isSafari);
  }

  /** Calls the step of the engine until `Stop`. */
  Start<Engine extends object>(engine: Engine, step: Run<Engine>): void {
    this.Stop();
    this.engine = engine;
    this.step = step as Run<never>;
    if (this.isUseRequestAnimationFrame) this.nextFrame();
    else if (this.isUseInterval) this.id = Number(setInterval(() => this.callStep(), this.interval));
    else this.nextTimeout();
  }

  Stop(): void {
    if (this.id === null) return;
    if (this.isUseRequestAnimationFrame) this.cancelAnimationFrame?.(this.id);
    else clearTimeout(this.id);
    this.id = null;
    this.requestAnimationOldTime = -1;
  }

  private callStep(): void {
    this.step?.call(this.engine as never);
  }

  private nextFrame(): void {
    this.id = this.requestAnimationFrame!((time) => {
      const isDue = this.requestAnimationOldTime < 0 || time - this.requestAnimationOldTime >= shortestFrame;
      // Asked for first: a step that throws must not end the repainting for good, and one may call `Stop`.
      this.nextFrame();
      if (!isDue) return;
      this.requestAnimationOldTime = time;
      this.callStep();
    });
  }

  /** On phones the next step is counted from the end of the last: slow ones never pile up. */
  private nextTimeout(): void {
    const id = Number(
      setTimeout(() => {
        try {
          this.callStep();
        } finally {
          if (this.id === id) this.nextTimeout();
        }
      }, this.interval),
    );
    this.id = id;
  }

  /** Runs the function once, soon. A newer request of the same owner takes the place of one that waits. */
  delayRun<Owner extends object>(owner: Owner, run: Run<Owner>): void {
    const waiting = this.pending.get(owner);
    const call = (): void => {
      this.pending.delete(owner);
      run.call(owner);
    };
    if (this.requestAnimationFrame) {
      if (waiting !== undefined) this.cancelAnimationFrame?.(waiting);
      this.pending.set(owner, this.requestAnimationFrame(call));
    } else {
      clearTimeout(waiting);
      this.pending.set(owner, Number(setTimeout(call, defaultInterval)));
    }
  }
}

/** Whether the browser keeps fractions of pixels in font sizes: 8 points are 10.67 pixels. */
export function isSupportDoublePx(): boolean {
  const text = document.createElement('span');
  text.style.fontSize = '8pt';
  document.body.append(text);
  const size = getComputedStyle(text).fontSize;
  text.remove();
  return !(size.endsWith('px') && Number.isInteger(Number.parseFloat(size)));
}
