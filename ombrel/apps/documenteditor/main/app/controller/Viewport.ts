import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import type { Header } from '../../../../common/main/lib/view/Header.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Viewport: Viewport;
  }
}

/** The layout of the page: the title bar, and under it the element in which the engine draws. */
export class Viewport extends Controller {
  override views = ['Common.Views.Header'];
  header!: Header;

  override onLaunch(): void {
    const viewport = document.getElementById('viewport')!;
    this.header = this.createView<Header>('Common.Views.Header').render(viewport);
    viewport.append(element(html`<div id="editor_sdk"></div>`));
  }
}
