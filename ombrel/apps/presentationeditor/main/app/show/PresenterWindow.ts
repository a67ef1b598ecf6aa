import type { Scene, SlideShow } from '#pravik/slide/show/SlideShow.ts';
import { ownOrigin, type PresenterCommand, type PresenterState, presenterCommands } from './presenterMessages.ts';

/** The width of the pictures that the presenter sees, in pixels. */
const currentWidth = 1280;
const nextWidth = 640;

const isCommand = (data: unknown): data is PresenterCommand => presenterCommands.some((command) => command === data);

/** The editor's side of the presenter's window. The show goes on when somebody closes that. */
export class PresenterWindow {
  readonly #ending = new AbortController();
  /** Counts the states: one that took long must not come after a newer one. */
  #turn = 0;

  constructor(
    private readonly page: Window,
    private readonly show: SlideShow,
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

  async update(): Promise<void> {
    const { show, page } = this;
    const { index, isOver, scene, ahead, presentation } = show;
    const turn = ++this.#turn;
    const pictures = await Promise.all([
      isOver ? null : this.#pictureOf(scene, currentWidth),
      isOver || !ahead ? null : this.#pictureOf(ahead, nextWidth),
    ]);
    if (turn !== this.#turn || page.closed) return;
    const [current, next] = pictures;
    const slide = presentation.Slides[index];
    const notes = slide && !isOver ? presentation.getNotesText(slide) : '';
    const state: PresenterState = { current, next, notes, number: index + 1, count: presentation.Slides.length };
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
    if (source !== this.page || !isCommand(data)) return;
    const { show } = this;
    const runs: Readonly<Record<PresenterCommand, () => void>> = {
      ready: () => void this.update(),
      next: () => show.next(),
      previous: () => show.previous(),
      first: () => show.first(),
      last: () => show.last(),
      end: this.onEnd,
    };
    runs[data]();
  }
}
