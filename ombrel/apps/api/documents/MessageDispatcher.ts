/** Hands the messages of one frame to a function. */
export class MessageDispatcher {
  constructor(
    private readonly fn: (message: Record<string, unknown>) => void,
    private readonly scope: { readonly frameOrigin: string; readonly frame: HTMLIFrameElement | null },
  ) {
    window.addEventListener('message', this.onMessage);
  }

  private readonly onMessage = ({ source, origin, data }: MessageEvent<unknown>): void => {
    // What a frame said last can arrive when another has taken its place.
    if (origin !== this.scope.frameOrigin || source !== this.scope.frame?.contentWindow) return;
    const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;
    // This event carries the document's bytes, which text cannot.
    if (isRecord(data) && data['event'] === 'onSaveDocument') {
      this.fn.call(this.scope, data);
      return;
    }
    let message: unknown;
    try {
      message = JSON.parse(String(data));
    } catch {
      return;
    }
    if (isRecord(message)) this.fn.call(this.scope, message);
  };

  unbindEvents(): void {
    window.removeEventListener('message', this.onMessage);
  }
}
