import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';

/** A page of the host in a window. What the page says with `postMessage`, and nobody else, `onMessage` hears. */
export abstract class HostPageDialog extends Window {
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
    const listen = ({ source, origin: sender, data }: MessageEvent<unknown>): void => {
      if (source === frame.contentWindow && sender === origin && typeof data === 'object' && data) this.onMessage(data);
    };
    window.addEventListener('message', listen);
    this.on('close', () => window.removeEventListener('message', listen));
  }

  protected abstract onMessage(data: object): void;
}
