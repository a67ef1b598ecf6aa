import { onPainted } from '#pravik/common/view/frames.ts';
import { SynchronizeTip } from './SynchronizeTip.ts';

/** Long enough to be read: the least, and what each letter takes. */
const usualMs = 6000;
const letterMs = 60;
/** The bars that stand at the lower edge stay free. */
const gap = 64;

/** Nobody has read a notice so soon: what comes by then is added to it. */
const togetherMs = 1000;

let shown: SynchronizeTip | null = null;
/** What it says, each text for itself, and until when others join it. */
let said: readonly { readonly text: string }[] = [];
let joinedUntil = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

function end(): void {
  clearTimeout(timer);
  shown?.close();
  shown = null;
  said = [];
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
  shownMs?: number | null,
  action?: NoticeAction,
): () => void {
  // A command may be refused at every key: one notice says so for as long as somebody goes on trying.
  const known = action || shown?.options.textButton ? undefined : said.find((one) => one.text === text);
  const own = known ?? { text };
  if (!known) {
    const isAlone = Boolean(action) || shownMs === null;
    const isJoined = !isAlone && performance.now() < joinedUntil;
    const all = isJoined ? [...said, own] : [own];
    if (!isJoined) joinedUntil = isAlone ? 0 : performance.now() + togetherMs;
    showAll(all, over, action);
  }
  endAfter(shownMs);
  return () => {
    if (!said.includes(own)) return;
    const others = said.filter((one) => one !== own);
    if (others.length === 0) {
      end();
      return;
    }
    showAll(others, over);
    endAfter();
  };
}

function showAll(texts: typeof said, over: HTMLElement, action?: NoticeAction): void {
  end();
  said = texts;
  shown = showTip(texts.map(({ text }) => text).join('\n\n'), over, action);
  // On a low screen, the first ones give way: what lies above the edge can't be read, nor closed.
  if (texts.length > 1 && shown.el.getBoundingClientRect().top < 0) showAll(texts.slice(1), over, action);
}

function endAfter(shownMs?: number | null): void {
  const tip = shown;
  clearTimeout(timer);
  if (!tip || shownMs === null) return;
  const letters = said.reduce((sum, { text }) => sum + text.length, 0);
  const ms = said.length === 1 && shownMs !== undefined ? shownMs : Math.max(usualMs, letters * letterMs);
  // A busy page shows it late.
  onPainted(() => {
    if (shown !== tip) return;
    clearTimeout(timer);
    timer = setTimeout(end, ms);
  });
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
