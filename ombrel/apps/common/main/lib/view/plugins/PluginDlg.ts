import { makePluginFrame } from '#pravik/common/plugins/pluginFrame.ts';
import { Window } from '../../component/Window.ts';
import { element, html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
import { watchPage } from './watchPage.ts';

const t = texts('Common.Views.PluginDlg', {
  textLoading: 'Loading',
  textDock: 'Pin plugin',
  textUndock: 'Show in a window',
});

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
  readonly isModal?: boolean;
  readonly buttons: readonly { readonly text: string; readonly primary?: boolean }[];
  /** A button was pressed: its number, or -1 for the one that closes the window. */
  onButton(id: number): void;
}

type Size = readonly [width: number, height: number];

/** Pixels that stay free between the window and the edges of the page. */
const bordersOffset = 40;

/** The page of a plug-in in a window. Only the plug-in, or the editor for it, closes the window. */
export class PluginDlg extends Window {
  readonly guid: string;
  readonly frameId: string;
  readonly frame: HTMLIFrameElement;
  private readonly size: PluginDlgOptions['size'];
  isLoaded = false;
  /** The empty panel over which the window stands, while it is pinned. */
  private place: HTMLElement | null = null;
  private readonly placeSize = new ResizeObserver(() => this.follow());

  constructor({ page, title, size, isModal = false, buttons, onButton }: PluginDlgOptions) {
    super({
      title,
      width: Math.min(size[0], innerWidth - 2 * bordersOffset),
      cls: `advanced-settings-dlg invisible-borders plugin-dlg${buttons.length ? '' : ' no-footer'}`,
      modal: isModal,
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
    watchPage(this.frame);
    this.on('resizing', () => this.fillWindow());
  }
  private fillWindow(): void {
    const page = this.getChild('.plugin-page')!;
    const rest = [...page.parentElement!.children].filter((part) => part !== page);
    const used = rest.reduce((height, part) => height + (part as HTMLElement).offsetHeight, 0);
    page.style.height = `${page.parentElement!.clientHeight - used}px`;
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    this.setInnerSize(...this.size);
    this.setPosition(x, y);
    return this;
  }

  // Pinned beside the document

  get isDocked(): boolean {
    return this.place !== null;
  }

  /** The page goes on there: a frame that another element takes would begin anew. */
  dock(place: HTMLElement): void {
    this.place = place;
    this.el.classList.add('is-docked');
    this.placeSize.observe(place);
    NotificationCenter.on('layout:changed', this.follow, this);
    this.nameDockedButton(t.textUndock);
    this.follow();
  }
  undock(): void {
    this.stopFollowing();
    this.el.classList.remove('is-docked');
    this.el.style.visibility = '';
    this.el.style.height = '';
    this.nameDockedButton(t.textDock);
    this.setInnerSize(...this.size);
    this.setPosition();
  }
  private stopFollowing(): void {
    this.place = null;
    this.placeSize.disconnect();
    NotificationCenter.off('layout:changed', this.follow, this);
  }
  /** Behind another panel it isn't seen, and works on. */
  private follow(): void {
    if (!this.place || !this.$window) return;
    const { left, top, width, height } = this.place.getBoundingClientRect();
    const { style } = this.el;
    style.visibility = width && height ? '' : 'hidden';
    if (!width || !height) return;
    for (const [name, value] of Object.entries({ left, top, width, height })) style.setProperty(name, `${value}px`);
    this.fillWindow();
  }
  private nameDockedButton(label: string): void {
    const tool = this.getChild('#id-plugindlg-docked');
    if (tool) tool.title = label;
    tool?.setAttribute('aria-label', label);
  }
  override _onResizeWindow(): void {
    if (this.place) this.follow();
    else super._onResizeWindow();
  }
  override _dragstart(event: PointerEvent): void {
    if (!this.place) super._dragstart(event);
  }
  override close(suppressevent?: unknown): void {
    this.stopFollowing();
    super.close(suppressevent);
  }

  /** Gives the page a size. The window stays within the editor. */
  setInnerSize(width: number, height: number): void {
    const { el } = this;
    if (this.place) return;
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

  /** The plug-in says between which sizes people choose; a greatest size of 0 is none. */
  setLimits(min: Size | null, max: Size | null): void {
    if (!min || !max) return;
    const isFree = max.includes(0) || max[0] > min[0] || max[1] > min[1];
    this.setResizable(isFree, min, [max[0] || innerWidth, max[1] || innerHeight]);
  }

  // The header

  private showTool(id: string, icon: string, label: string, press: () => void, isRight = true): void {
    const known = this.getChild(`#${CSS.escape(id)}`);
    if (known) {
      known.hidden = false;
      return;
    }
    const look = document.getElementById(icon) ? html`<svg class="icon"><use href="#${icon}"/></svg>` : label;
    const tool = element(
      html`<button type="button" class="tool" id="${id}" title="${label}" aria-label="${label}">${look}</button>`,
    );
    // Elsewhere the header drags the window.
    tool.addEventListener('pointerdown', (event) => event.stopPropagation());
    tool.addEventListener('click', press);
    const header = this.getChild('.header')!;
    if (isRight) header.querySelector('.title')!.after(tool);
    else header.prepend(tool);
  }
  /** "docked" (frame) when somebody wants the page beside the document, or no longer there. */
  showDockedButton(): void {
    this.showTool('id-plugindlg-docked', 'btn-pin', t.textDock, () => this.fireEvent('docked', this.frameId));
  }
  /** "header:click" (id) when a button of the plug-in's own is pressed. */
  showButton(id: string, isRight = false): void {
    const icon = id === 'back' ? 'btn-promote' : `btn-${id}`;
    this.showTool(`id-plugindlg-${id}`, icon, id, () => this.fireEvent('header:click', id), isRight);
  }
  hideButton(id: string): void {
    const tool = this.getChild(`#${CSS.escape(`id-plugindlg-${id}`)}`);
    if (tool) tool.hidden = true;
  }

  enablePointerEvents(isOn: boolean): void {
    this.frame.style.pointerEvents = isOn ? '' : 'none';
  }
}
