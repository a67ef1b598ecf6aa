/**
 * Shows the viewer page in an iframe and turns `postMessage` into calls that can be awaited. `ask`
 * numbers a request and leaves a resolver under that number in `answers`; the listener from the
 * constructor finds it by the id in the reply, while messages that name an event go to `hear`
 * instead. A promise settles only when the viewer replies.
 */
interface Answer {
  readonly ok: boolean;
  readonly result?: unknown;
  readonly error?: string;
}
interface ViewerMessage extends Answer {
  readonly source?: string;
  readonly id?: unknown;
  readonly event?: string;
  readonly data?: unknown;
}

/** The viewer in a frame. It opens office files, and gives back what people make of them. */
export class HostedViewer {
  private readonly frame = document.createElement('iframe');
  private readonly answers = new Map<unknown, (answer: Answer) => void>();
  private count = 0;

  constructor(place: HTMLElement, language: string, hear: (event: string, data: unknown) => void) {
    const { frame, answers } = this;
    window.addEventListener('message', ({ source, data }: MessageEvent<ViewerMessage | null>) => {
      // Other windows post here too, and `data` may be null or a plain string; the optional access
      // lets those fall out as well.
      if (source !== frame.contentWindow || data?.source !== 'tembrel') return;
      if (data.event) hear(data.event, data.data);
      else answers.get(data.id)?.(data);
    });
    frame.src = new URL(`../../../../viewer/index.html?lang=${encodeURIComponent(language)}`, location.href).href;
    frame.allow = 'clipboard-read; clipboard-write; fullscreen; screen-wake-lock';
    frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0';
    place.replaceChildren(frame);
  }

  async ask(method: string, params: object = {}, transfer: Transferable[] = []): Promise<unknown> {
    const id = ++this.count;
    // The resolver is in the map before the request leaves, as a promise runs its executor at
    // once.
    const answer = new Promise<Answer>((resolve) => this.answers.set(id, resolve));
    // Buffers in `transfer` move to the frame and are empty here afterwards, so the caller must be
    // done with them.
    this.frame.contentWindow?.postMessage({ target: 'tembrel', id, method, params }, location.origin, transfer);
    const { ok, result, error } = await answer;
    this.answers.delete(id);
    if (!ok) throw new Error(error);
    return result;
  }

  remove(): void {
    this.frame.remove();
  }
}
