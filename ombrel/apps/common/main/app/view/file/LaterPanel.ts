import { BaseView } from '../../../lib/component/BaseView.ts';
import { loadPart } from '../../../lib/component/loadPart.ts';
import type { FileMode, FilePanel } from '../../../lib/controller/frameParts.ts';
import type { FrameApi } from '../../../lib/core/engine.ts';
import { element, html } from '../../../lib/core/markup.ts';

/** The place of a page of the file menu, which is loaded when it is opened first. */
export class LaterPanel extends BaseView implements FilePanel {
  private panel: FilePanel | null = null;
  private coming: Promise<FilePanel | null> | null = null;
  private api: FrameApi | null = null;
  private mode: FileMode | null = null;
  private doc: object | null = null;
  private isShown = false;

  constructor(
    alias: string,
    private readonly load: () => Promise<FilePanel>,
  ) {
    super({ alias: `${alias}Place` });
    this.setElement(element(html`<section></section>`));
  }

  get noHelpContents(): boolean {
    return this.panel?.noHelpContents ?? false;
  }
  setApi(api: FrameApi): void {
    this.api = api;
    this.panel?.setApi?.(api);
  }
  setMode(mode: FileMode): void {
    this.mode = mode;
    this.panel?.setMode?.(mode);
  }
  updateInfo(doc: object): void {
    this.doc = doc;
    this.panel?.updateInfo?.(doc);
  }

  override show(options?: unknown): this {
    super.show();
    this.isShown = true;
    void this.fill(options);
    return this;
  }
  override hide(): this {
    this.isShown = false;
    this.panel?.hide();
    super.hide();
    return this;
  }

  private async fill(options: unknown): Promise<void> {
    // Who leaves and comes back while it is on its way finds the same one: the choices made in another would count for nothing.
    const panel = this.panel ?? (await (this.coming ??= this.bring()));
    if (this.isShown) panel?.show(options);
  }

  private async bring(): Promise<FilePanel | null> {
    const panel = await loadPart(this.load);
    this.coming = null;
    if (!panel) return null;
    this.panel = panel;
    this.el.append(panel.el);
    if (this.mode) panel.setMode?.(this.mode);
    if (this.api) panel.setApi?.(this.api);
    if (this.doc) panel.updateInfo?.(this.doc);
    return panel;
  }
}
