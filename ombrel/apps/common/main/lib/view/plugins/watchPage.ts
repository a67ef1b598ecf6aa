import { element, html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';

const t = texts('Common.Views.PluginPage', { textSilent: 'This plug-in doesn’t answer.' });

/** Milliseconds that the page of a plug-in has for its first word. */
const patience = 10_000;

/** Says so above a page that gives no sign of life, until it does. */
export function watchPage(frame: HTMLIFrameElement): void {
  const notice = element(html`<p class="plugin-silent" role="status">${t.textSilent}</p>`);
  const hear = ({ source }: MessageEvent): void => {
    if (frame.isConnected && source !== frame.contentWindow) return;
    removeEventListener('message', hear);
    clearTimeout(timer);
    notice.remove();
  };
  const timer = setTimeout(() => frame.before(notice), patience);
  addEventListener('message', hear);
}
