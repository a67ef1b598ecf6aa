/*
 * Lists recently opened files as buttons and hands a pressed one to `Desktop`. `show` fetches the
 * list anew and rebuilds the rows, each carrying its index into `files`; the click handler reads
 * that index back, so rows and `files` must change together.
 */
import { BaseView } from '../component/BaseView.ts';
import { Desktop } from '../controller/Desktop.ts';
import type { RecentFile } from '../controller/desktopFiles.ts';
import type { FilePanel } from '../controller/frameParts.ts';
import { element, html } from '../core/markup.ts';
import { texts } from '../util/Locale.ts';

const t = texts('Common.Views.RecentFiles', { textTitle: 'Recent files' });

/** The files that the application around the page has opened before: a press opens one again. */
export class RecentFiles extends BaseView implements FilePanel {
  private files: readonly RecentFile[] = [];

  constructor() {
    super({ alias: 'RecentFiles' });
    this.setElement(element(html`<section><h2>${t.textTitle}</h2><div class="recent-files"></div></section>`));
    this.delegateEvents({
      'click [data-file]': (_event: MouseEvent, target: HTMLElement) =>
        void Desktop.openRecent(this.files[Number(target.dataset['file'])]!),
    });
  }

  override show(): this {
    this.files = Desktop.recentFiles();
    const rows = this.files.map(
      ({ title, folder }, index) =>
        html`<button type="button" class="recent-file" data-file="${String(index)}"><b>${title}</b><small>${folder}</small></button>`,
    );
    // The click handler is delegated by selector, so new rows need no listener of their own; an
    // empty list just clears the box.
    this.find('.recent-files')!.replaceChildren(...rows.map((row) => element(row)));
    super.show();
    return this;
  }
}
