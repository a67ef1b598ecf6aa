import { makePluginFrame } from '#pravik/common/plugins/pluginFrame.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';

const t = texts('Common.Views.PluginDlg', { textLoading: 'Loading' });

export interface PluginPage {
  readonly frameId: string;
  readonly baseUrl: string;
  readonly url: string;
  /** Behind the address of the page. */
  readonly suffix?: string;
  readonly guid: string;
}

export interface PluginDlgOptions {
  readonly page: PluginPage;
  readonly title: string;
  readonly size: readonly [width: number, height: number];
  readonly buttons: readonly { readonly text: string; readonly primary?: boolean }[];
  /** A button was pressed: its number, or -1 for the one that closes the window. */
  onButton(id: number): void;
}

/** Pixels that stay free between the window and the edges of the page. */
const bordersOffset = 40;

/** The page of a plug-in in a window. Only the plug-in, or the editor for it, closes the window. */
export class PluginDlg extends Window {
  readonly guid: string;
  readonly frameId: string;
  readonly frame: HTMLIFrameElement;
  private readonly size: PluginDlgOptions['size'];
  isLoaded = false;

  constructor({ page, title, size, buttons, onButton }: PluginDlgOptions) {
    super({
      title,
      width: Math.min(size[0], innerWidth - 2 * bordersOffset),
      cls: `advanced-settings-dlg invisible-borders plugin-dlg${buttons.length ? '' : ' no-footer'}`,
      modal: false,
      enableKeyEvents: false,
      toolclose: 'hide',
      toolcallback: () => onButton(-1),
      buttons: buttons.map(({ text, primary }, id) => ({
        value: String(id),
        caption: text,
        ...(primary !== undefined && { primary }),
      })),
      handler: (value) => {
        onButton(Number(value));
        return true;
      },
      tpl: html`<div class="plugin-page"><div class="plugin-loading">${t.textLoading}</div></div>`,
    });
    this.guid = page.guid;
    this.size = size;
    this.frameId = page.frameId;
    this.frame = makePluginFrame(page.frameId, page.baseUrl, page.url, page.suffix, page.guid);
    this.frame.title = title;
    this.frame.addEventListener('load', () => {
      this.isLoaded = true;
      this.getChild('.plugin-loading')?.remove();
    });
    this.render();
    this.getChild('.plugin-page')!.append(this.frame);
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    this.setInnerSize(...this.size);
    this.setPosition(x, y);
    return this;
  }

  /** Gives the page a size. The window stays within the editor. */
  setInnerSize(width: number, height: number): void {
    const { el } = this;
    const page = this.getChild('.plugin-page')!;
    const [footer, border] = [el.offsetHeight - page.offsetHeight, el.offsetWidth - el.clientWidth];
    const inner = Math.min(height, innerHeight - 2 * bordersOffset - footer);
    const full = Math.min(width, innerWidth - 2 * bordersOffset - border) + border;
    page.style.height = `${inner}px`;
    el.style.width = `${full}px`;
    const { left, top } = el.getBoundingClientRect();
    if (left + full > innerWidth) el.style.left = `${Math.max(0, innerWidth - full - bordersOffset)}px`;
    if (top + inner + footer > innerHeight)
      el.style.top = `${Math.max(0, innerHeight - inner - footer - bordersOffset)}px`;
  }

  enablePointerEvents(isOn: boolean): void {
    this.frame.style.pointerEvents = isOn ? '' : 'none';
  }
}
