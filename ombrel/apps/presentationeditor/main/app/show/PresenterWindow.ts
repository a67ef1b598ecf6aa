import { notesLinesOf } from '#pravik/slide/show/notesLines.ts';
import type { Scene, SlideShow } from '#pravik/slide/show/SlideShow.ts';
import { ownOrigin, type PresenterState, type SlidePress } from './presenterMessages.ts';
import { isShowCommand, runShowCommand } from './showCommands.ts';

/** The width of the pictures that the presenter sees, in pixels. */
const currentWidth = 1280;
const nextWidth = 640;

const isPress = (data: unknown): data is SlidePress => {
  const { x, y } = (data ?? {}) as Partial<SlidePress>;
  return Number.isFinite(x) && Number.isFinite(y);
};

/** The editor's side of the presenter's window. The show goes on when somebody closes that. */
export class PresenterWindow {
  readonly #ending = new AbortController();
  /** Counts the states: one that took long must not come after a newer one. */
  #turn = 0;

  constructor(
    private readonly page: Window,
    private readonly show: SlideShow,
    private readonly onEnd: () => void,
    /** A press on the slide is one on that of the audience, in millimetres. */
    private readonly onPress: (x: number, y: number) => void,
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

  async update(): Promise<void> {
    const { show, page } = this;
    const { index, isOver, scene, ahead, presentation, cover } = show;
    const turn = ++this.#turn;
    const pictures = await Promise.all([
      isOver ? null : this.#pictureOf(scene, currentWidth),
      isOver || !ahead ? null : this.#pictureOf(ahead, nextWidth),
    ]);
    if (turn !== this.#turn || page.closed) return;
    const [current, next] = pictures;
    const slide = presentation.Slides[index];
    const notes = slide && !isOver ? notesLinesOf(slide) : [];
    const { length: count } = presentation.Slides;
    const state: PresenterState = { current, next, isCovered: cover !== null, notes, number: index + 1, count };
    page.postMessage(state, { targetOrigin: ownOrigin(), transfer: pictures.filter((picture) => picture !== null) });
  }

  #pictureOf(scene: Scene, width: number): Promise<ImageBitmap> {
    const { Width, Height } = this.show.presentation;
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = Math.round((width * Height) / Width);
    this.show.paint(scene, canvas);
    return createImageBitmap(canvas);
  }

  #onMessage({ source, data }: MessageEvent<unknown>): void {
    if (source !== this.page) return;
    const { Width, Height } = this.show.presentation;
    if (data === 'ready') void this.update();
    else if (isShowCommand(data)) runShowCommand(this.show, data, this.onEnd);
    else if (isPress(data)) this.onPress(data.x * Width, data.y * Height);
  }
}
