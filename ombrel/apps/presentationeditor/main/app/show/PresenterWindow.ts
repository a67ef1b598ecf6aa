import { whenIdle } from '#pravik/common/view/frames.ts';
import { notesLinesOf } from '#pravik/slide/show/notesLines.ts';
import type { Scene, SlideShow } from '#pravik/slide/show/SlideShow.ts';
import { type NextPicture, ownOrigin, type PresenterState, type SlidePress } from './presenterMessages.ts';
import { keyOf, type ShowScreen } from './ShowScreen.ts';
import { isShowCommand, runShowCommand } from './showCommands.ts';

/** The width of the pictures that the presenter sees, in pixels. */
const pictureWidth = 1280;
/** Drawings that move may keep the page busy for so many milliseconds before the presenter sees what comes next. */
const longestWait = 1000;

const isPress = (data: unknown): data is SlidePress => {
  const { x, y } = (data ?? {}) as Partial<SlidePress>;
  return Number.isFinite(x) && Number.isFinite(y);
};

/** The editor's side of the presenter's window. The show goes on when somebody closes that. */
export class PresenterWindow {
  readonly #ending = new AbortController();
  /** Counts the states: one that took long must not come after a newer one. */
  #turn = 0;
  /** What comes next, which the presenter then sees without anything being painted anew. */
  #next: { readonly key: string; readonly canvas: HTMLCanvasElement } | null = null;

  constructor(
    private readonly page: Window,
    private readonly show: SlideShow,
    /** What the audience sees. A press on the slide is one there. */
    private readonly screen: ShowScreen,
    private readonly onEnd: () => void,
  ) {
    const { signal } = this.#ending;
    window.addEventListener('message', (event) => this.#onMessage(event), { signal });
    window.addEventListener('pagehide', () => page.close(), { signal });
    // The page may have been there before.
    this.update();
  }

  close(): void {
    this.#ending.abort();
  }

  /** Slides look different now. */
  invalidate(): void {
    this.#next = null;
    const turn = ++this.#turn;
    whenIdle(() => {
      if (turn === this.#turn) void this.update();
    }, longestWait);
  }

  /** Tells the presenter's window what is seen now, and later what comes next: first comes the audience. */
  async update(): Promise<void> {
    const { show } = this;
    const { index, isOver, scene, presentation, cover } = show;
    const turn = ++this.#turn;
    const known = this.#next?.key === keyOf(scene) ? this.#next.canvas : null;
    const current = isOver ? null : await createImageBitmap(known ?? this.#paint(scene));
    const slide = presentation.Slides[index];
    const notes = slide && !isOver ? notesLinesOf(slide) : [];
    const { length: count } = presentation.Slides;
    this.#send(turn, { current, isCovered: cover !== null, notes, number: index + 1, count }, current);
    whenIdle(() => void this.#showNext(turn), longestWait);
  }

  async #showNext(turn: number): Promise<void> {
    const { isOver, ahead } = this.show;
    if (turn !== this.#turn || this.#ending.signal.aborted) return;
    const isEnd = isOver || !ahead;
    if (!isEnd && this.#next?.key !== keyOf(ahead)) {
      const canvas = this.#emptyCanvas();
      canvas.getContext('2d')!.drawImage(this.screen.pictureOf(ahead), 0, 0, canvas.width, canvas.height);
      this.#next = { key: keyOf(ahead), canvas };
    }
    const next = isEnd ? null : await createImageBitmap(this.#next!.canvas);
    this.#send(turn, { next }, next);
  }

  #send(turn: number, state: PresenterState | NextPicture, picture: ImageBitmap | null): void {
    if (turn !== this.#turn || this.page.closed) return;
    this.page.postMessage(state, { targetOrigin: ownOrigin(), transfer: picture ? [picture] : [] });
  }

  #emptyCanvas(): HTMLCanvasElement {
    const { Width, Height } = this.show.presentation;
    const height = Math.round((pictureWidth * Height) / Width);
    return Object.assign(document.createElement('canvas'), { width: pictureWidth, height });
  }

  /** That of the audience may be on its way. */
  #paint(scene: Scene): HTMLCanvasElement {
    const canvas = this.#emptyCanvas();
    this.show.paint(scene, canvas);
    return canvas;
  }

  #onMessage({ source, data }: MessageEvent<unknown>): void {
    if (source !== this.page) return;
    const { Width, Height } = this.show.presentation;
    if (data === 'ready') void this.update();
    else if (isShowCommand(data)) runShowCommand(this.show, data, this.onEnd);
    else if (isPress(data)) this.screen.press(data.x * Width, data.y * Height);
  }
}
