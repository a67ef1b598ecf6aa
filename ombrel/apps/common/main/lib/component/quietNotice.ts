import { onPainted } from '#pravik/common/view/frames.ts';
import { SynchronizeTip } from './SynchronizeTip.ts';

/** Long enough to be read: the least, and what each letter takes. */
const usualMs = 6000;
const letterMs = 60;
/** The bars that stand at the lower edge stay free. */
const gap = 64;

let shown: SynchronizeTip | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

function end(): void {
  clearTimeout(timer);
  shown?.close();
  shown = null;
}

/** What people can do about what they are told. */
export interface NoticeAction {
  readonly caption: string;
  run(): void;
}

/**
 * Says something at the lower edge of a part of the page, and goes by itself, unless it is to stay for no given time: then
 * the answer ends it. Whoever works there goes on.
 */
export function quietNotice(
  text: string,
  over: HTMLElement,
  shownMs: number | null = Math.max(usualMs, text.length * letterMs),
  action?: NoticeAction,
): () => void {
  // A command may be refused at every key: one notice says so for as long as somebody goes on trying.
  const isSame = !action && shown?.options.text === text && !shown.options.textButton;
  if (!isSame) {
    end();
    shown = showTip(text, over, action);
  }
  const tip = shown;
  clearTimeout(timer);
  // A busy page shows it late.
  if (shownMs !== null)
    onPainted(() => {
      if (shown !== tip) return;
      clearTimeout(timer);
      timer = setTimeout(end, shownMs);
    });
  return () => {
    if (shown === tip) end();
  };
}

function showTip(text: string, over: HTMLElement, action?: NoticeAction): SynchronizeTip {
  const tip = new SynchronizeTip({
    text,
    showLink: false,
    heedsEscape: false,
    ...(action && { textButton: action.caption }),
    extCls: 'no-arrow quiet-notice',
    position: { bottom: Math.max(0, innerHeight - over.getBoundingClientRect().bottom) + gap },
  });
  tip.on('closeclick', end);
  tip.on('buttonclick', () => {
    end();
    action?.run();
  });
  return tip.show();
}

/** Milliseconds after which a person begins to wonder. */
const patience = 1000;

/** Says what is still on its way, once that takes long. Whoever waits goes on with other things. */
export class LateNotice {
  private count = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private hide: (() => void) | undefined;

  constructor(private readonly text: () => string) {}

  begin(): void {
    if (this.count++ > 0) return;
    this.timer = setTimeout(() => {
      this.hide = quietNotice(this.text(), document.body, null);
    }, patience);
  }
  end(): void {
    if (--this.count > 0) return;
    clearTimeout(this.timer);
    this.hide?.();
  }
}
