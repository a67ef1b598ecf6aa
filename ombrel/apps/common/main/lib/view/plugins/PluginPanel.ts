/*
 * Shows a plug-in's page in a panel with a title, a close button and a footer of the plug-in's own
 * buttons. Every press goes to the one onButton callback as a number, and the panel doesn't close
 * itself: whoever owns it acts on that number.
 */
import { makePluginFrame } from '#pravik/common/plugins/pluginFrame.ts';
import { BaseView } from '../../component/BaseView.ts';
import { Button } from '../../component/Button.ts';
import { element, html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import type { PluginDlgOptions } from './PluginDlg.ts';
import { watchPage } from './watchPage.ts';

const t = texts('Common.Views.PluginPanel', { tipClose: 'Close' });

/**
 * The same options as for the window, but for the size, which a panel doesn't set itself.
 */
export type PluginPanelOptions = Omit<PluginDlgOptions, 'size'>;

/** The page of a plug-in beside the document. It must stay where it is: a frame that moves begins anew. */
export class PluginPanel extends BaseView {
  readonly iframePlugin: HTMLIFrameElement;

  constructor({ page, title, buttons, onButton }: PluginPanelOptions) {
    super();
    this.setElement(
      element(html`<section class="plugin-panel" aria-label="${title}">
        <div class="panel-header"><h2>${title}</h2><span class="plugin-close"></span></div>
        <footer></footer>
      </section>`),
    );
    const parentEl = this.find('.plugin-close');
    new Button({ parentEl, cls: 'btn-toolbar', iconCls: 'btn-close', hint: t.tipClose }).on('click', () =>
      onButton(-1),
    );
    this.iframePlugin = makePluginFrame(page.frameId, page.baseUrl, page.url, page.suffix, page.guid);
    this.iframePlugin.title = title;
    const footer = this.find('footer')!;
    // The frame stands between the header and the footer, and is put there once.
    footer.before(this.iframePlugin);
    watchPage(this.iframePlugin);
    // A button's number is its position: of two buttons, the first reports 0 and the second 1,
    // while -1 stays free for closing.
    for (const [id, { text, primary }] of buttons.entries())
      new Button({ parentEl: footer, cls: `dlg-btn${primary ? ' primary' : ''}`, caption: text }).on('click', () =>
        onButton(id),
      );
  }
}
