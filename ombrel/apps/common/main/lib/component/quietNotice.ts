import { SynchronizeTip } from './SynchronizeTip.ts';

/** Long enough to be read. */
const usualMs = 6000;
/** The bars that stand at the lower edge stay free. */
const gap = 64;

let shown: SynchronizeTip | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

function end(): void {
  clearTimeout(timer);
  shown?.close();
  shown = null;
}

/** Says something at the lower edge of a part of the page, and goes by itself. Whoever works there goes on. */
export function quietNotice(text: string, over: HTMLElement, shownMs = usualMs): void {
  end();
  const tip = new SynchronizeTip({
    text,
    showLink: false,
    extCls: 'no-arrow quiet-notice',
    position: { bottom: Math.max(0, innerHeight - over.getBoundingClientRect().bottom) + gap },
  });
  tip.on('closeclick', end);
  shown = tip.show();
  timer = setTimeout(end, shownMs);
}
