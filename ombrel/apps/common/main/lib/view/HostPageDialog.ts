import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';

/** A page of the host in a window. What the page says with `postMessage`, and nobody else, `onMessage` hears. */
export abstract class HostPageDialog extends Window {
  protected readonly frame: HTMLIFrameElement;
  readonly #origin: string;

  constructor(title: string, address: string) {
    const { href, origin, protocol } = new URL(address, document.baseURI);
    // An address of another kind would run as a script of the editor.
    if (!/^https?:$/.test(protocol)) throw new Error(`No page of the host: ${address}`);
    super({
      title,
      cls: 'access-dialog',
      width: Math.min(850, innerWidth - 16),
      height: Math.min(600, innerHeight - 16),
      buttons: null,
      tpl: html`<iframe class="access-frame" title="${title}" src="${href}"></iframe>`,
    });
    this.render();
    const frame = this.getChild<HTMLIFrameElement>('.access-frame')!;
    this.frame = frame;
    this.#origin = origin;
    const listen = ({ source, origin: sender, data }: MessageEvent<unknown>): void => {
      if (source === frame.contentWindow && sender === origin && typeof data === 'object' && data) this.onMessage(data);
    };
    window.addEventListener('message', listen);
    this.on('close', () => window.removeEventListener('message', listen));
  }

  /** Tells the page something, and no other that has taken its place. */
  protected post(data: object): void {
    this.frame.contentWindow?.postMessage(data, this.#origin);
  }

  protected abstract onMessage(data: object): void;
}
