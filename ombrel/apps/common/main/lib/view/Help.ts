/*
 * Shows the help pages in a frame beside a list of their titles. The first show() builds the list
 * and the frame and starts loading the contents; a page asked for meanwhile waits in openUrl until
 * showAsked() can find it. Choosing an entry loads its page, and a page loaded by a link selects
 * its entry in turn. All page addresses are put together from urlPref, which has to match the
 * contents in the list.
 */
import { BaseView } from '../component/BaseView.ts';
import { DataViewControl, type DataViewItem } from '../component/lists/DataView.ts';
import { DataViewStore, type ItemRecord } from '../component/stores.ts';
import { Desktop } from '../controller/Desktop.ts';
import type { FilePanel } from '../controller/frameParts.ts';
import { Gateway } from '../core/Gateway.ts';
import { element, html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { englishHelp, readContents } from '../util/helpContents.ts';
import { Locale, texts } from '../util/Locale.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    Help: typeof Help;
  }
}

const t = texts('Common.Views.Help', {
  txtHelp: 'Help',
  txtNotLoaded: 'The help could not be loaded. Please check the connection.',
});

const noHelp = '../../common/main/resources/help/download.html';

/** The pages of the help, beside the list of them. */
export class Help extends BaseView implements FilePanel {
  /**
   * Set when the desktop application has no help of its own; nothing here clears it again.
   */
  noHelpContents = false;
  private rendered = false;
  /**
   * Made by render(), as is the frame, so the methods that use them must not run before it.
   */
  private viewHelpPicker!: DataViewControl;
  private iFrame!: HTMLIFrameElement;
  /**
   * Ends with a slash, because file names are appended to it directly.
   */
  private urlPref = englishHelp;
  /** A page that was asked for before the contents were there. */
  private openUrl: string | null = null;

  constructor() {
    super({ alias: 'Help' });
    this.setElement(
      element(
        html`<section class="help-page"><h2>${t.txtHelp}</h2><p class="help-trouble" role="alert" hidden>${t.txtNotLoaded}</p><div class="help-box"><div id="id-help-contents"></div><div id="id-help-frame"></div></div></section>`,
      ),
    );
  }

  render(): this {
    if (this.rendered) return this;
    this.rendered = true;
    this.viewHelpPicker = new DataViewControl({
      el: this.find('#id-help-contents'),
      ariaLabel: t.txtHelp,
      keyMoveDirection: 'vertical',
      store: new DataViewStore(),
      itemTemplate: ({ name }) => html`<span class="caption">${name}</span>`,
    });
    // Attached before any contents are loaded, so no item is missed. A record with a headername
    // starts a group and gets its heading in front of it.
    this.viewHelpPicker.on('item:add', (_view: unknown, { el }: DataViewItem, record: ItemRecord) => {
      const heading = record.get('headername');
      if (heading) el.before(element(html`<div class="header-name">${heading}</div>`));
    });
    this.viewHelpPicker.on('item:select', (_view: unknown, _item: unknown, record: ItemRecord) =>
      this.onSelectItem(String(record.get('src'))),
    );
    this.iFrame = document.createElement('iframe');
    this.iFrame.title = t.txtHelp;
    this.find('#id-help-frame')!.append(this.iFrame);
    this.iFrame.addEventListener('load', () => {
      try {
        // Runs for links followed inside a page as well, which the list would otherwise not
        // notice.
        this.findUrl(this.iFrame.contentWindow?.location.href ?? '');
      } catch {
        // A page of another site keeps its address to itself.
      }
    });
    Gateway.on('internalcommand', (command?: { type?: string; data?: unknown }) => {
      if (command?.type === 'help:hyperlink') this.findUrl(String(command.data));
    });
    return this;
  }

  override show(url?: unknown): this {
    // Has to be read before render(), which sets the flag.
    const isFirst = !this.rendered;
    this.render();
    super.show();
    // Only a string counts as a page; any other argument is ignored.
    if (typeof url === 'string') this.openUrl = url;
    // An empty list means that loading has not succeeded yet, so each further show() tries again.
    // The asked page is then opened when loading ends. With a filled list and no page asked for,
    // the present page stays.
    if (isFirst || this.viewHelpPicker.store.length === 0) void this.setLangConfig(Locale.getCurrentLanguage());
    else if (this.openUrl) this.showAsked();
    return this;
  }

  async setLangConfig(lang: string): Promise<void> {
    // Only the language part counts: "pt-BR" gives "pt".
    const [language] = lang.split(/[-_]/);
    if (!language) return;
    if (Desktop.isActive() && !Desktop.isHelpAvailable()) {
      this.noHelpContents = true;
      this.iFrame.src = noHelp;
      return;
    }
    this.urlPref = Desktop.isActive() ? `${Desktop.helpUrl()}/` : `resources/help/${language}/`;
    let contents = await readContents(`${this.urlPref}Contents.json`);
    // Falls back to English, unless that was just tried. The prefix has to change with the
    // contents, or the pages would be sought in the folder of the other language.
    if (!contents && this.urlPref !== englishHelp) {
      this.urlPref = englishHelp;
      contents = await readContents(`${englishHelp}Contents.json`);
    }
    this.find('.help-trouble')!.hidden = contents !== null;
    if (!contents) return;
    // The store gets copies of the entries, not the objects that were read.
    this.viewHelpPicker.store.reset(contents.map((page) => ({ ...page })));
    this.showAsked();
  }

  private showAsked(): void {
    const { openUrl, viewHelpPicker } = this;
    // Cleared at once so that a later show() without an address does not jump back to this page.
    this.openUrl = null;
    const { store } = viewHelpPicker;
    // The asked address may carry more than the file name: "Open.htm#top" still finds "Open.htm".
    // Without a match the first entry is selected, and an empty list ends here.
    const record = (openUrl && store.find((page) => openUrl.includes(String(page.get('src'))))) || store.at(0);
    if (!record) return;
    viewHelpPicker.selectRecord(record, true);
    // Loads the address as it was asked for, so a part named after "#" is kept.
    this.onSelectItem(openUrl ?? String(record.get('src')));
  }

  private onSelectItem(src: string): void {
    this.iFrame.src = this.urlPref + src;
  }

  /** The list follows links between the pages. */
  private findUrl(address: string): void {
    // Cuts off query and fragment and keeps the last part of the path: "help/en/Open.htm#top"
    // becomes "Open.htm". An address that ends with a slash leaves nothing to look for.
    const name = address.split(/[?#]/)[0]!.split('/').pop();
    // Compares only the end, since an entry's src may contain folders. The first match is taken.
    const record = name && this.viewHelpPicker.store.find((page) => String(page.get('src')).endsWith(name));
    if (record) this.viewHelpPicker.selectRecord(record, true);
  }
}

Common.Views.Help = Help;
