import { BaseView } from '../../lib/component/BaseView.ts';
import { HBoxLayout, type LayoutItem, VBoxLayout } from '../../lib/component/BoxLayout.ts';
import { element, html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { readPixels } from '../../lib/util/page.ts';

/** Pages without room for panels beside the document: narrow ones, and those of phones, also when they lie on their side. */
export const phoneWidth = matchMedia(
  '(width < 600px), (pointer: coarse) and (max-device-width: 500px), (pointer: coarse) and (max-device-height: 500px)',
);

/** Beside a keyboard on a phone that lies on its side, there is room for the text and its tools alone. */
const lowPage = matchMedia('(height < 260px)');

const narrowestPanel = 260;
const widestPanel = 600;

/** What stands around the document. */
export interface ViewportParts {
  header: HTMLElement;
  toolbar: HTMLElement;
  statusbar: HTMLElement | null;
  leftMenu: HTMLElement;
  rightMenu: HTMLElement;
  /** Stands beside the document, and on a phone between it and the toolbar. */
  sidePanel: HTMLElement | null;
}

/**
 * The frame of the editor: rows for the title bar, the toolbar, the document and the status bar, and in the document's row
 * the panels beside it. On a phone the toolbar lies below the document, next to the thumb, and panels lie over it.
 */
export class Viewport extends BaseView {
  vlayout!: VBoxLayout;
  hlayout!: HBoxLayout;
  boxSdk!: HTMLElement;
  #parts!: ViewportParts;
  /** The title bar stands in the row of the tabs. A phone has no such row. */
  #isHeaderCompact = false;
  readonly #middle = element(
    html`<div class="editor-middle"><div id="editor_sdk"></div><div id="left-panel-history" hidden></div></div>`,
  );

  /** Takes the parts, which are in the frame already, into the layout. */
  arrange(frame: HTMLElement, parts: ViewportParts): void {
    this.setElement(frame);
    this.#parts = parts;
    this.boxSdk = this.#middle.querySelector<HTMLElement>('#editor_sdk')!;
    frame.append(this.#middle);
    this.#middle.prepend(parts.leftMenu);
    this.#middle.append(parts.rightMenu);
    this.vlayout = new VBoxLayout({ box: frame, items: this.#rows() });
    this.hlayout = new HBoxLayout({ box: this.#middle, items: this.#columns() });
    // The browser tells of this behind the new size: whoever measures has to do so again.
    for (const query of [phoneWidth, lowPage])
      query.addEventListener('change', () => {
        this.rearrange();
        NotificationCenter.trigger('layout:changed');
      });
  }

  get isHeaderCompact(): boolean {
    return this.#isHeaderCompact && !phoneWidth.matches;
  }
  set isHeaderCompact(isCompact: boolean) {
    if (isCompact === this.#isHeaderCompact) return;
    this.#isHeaderCompact = isCompact;
    this.rearrange();
  }

  #placeHeader(): void {
    const { header, toolbar } = this.#parts;
    const row = this.isHeaderCompact ? toolbar.querySelector('.tabs')! : this.el;
    if (header.parentElement === row) return;
    header.removeAttribute('style');
    if (row === this.el) row.prepend(header);
    else row.append(header);
  }

  rearrange(): void {
    this.vlayout.changeLayout(this.#rows());
    this.hlayout.changeLayout(this.#columns());
    this.vlayout.doLayout();
    this.hlayout.doLayout();
  }

  /** Puts the side panel into the row of the document, or on a phone into one of its own. */
  #placeSidePanel(isPhone: boolean): LayoutItem[] {
    const { sidePanel } = this.#parts;
    if (!sidePanel) return [];
    const parent = isPhone ? this.el : this.#middle;
    if (sidePanel.parentElement !== parent) {
      sidePanel.removeAttribute('style');
      parent.append(sidePanel);
    }
    return [{ el: sidePanel, alias: 'side', rely: true }];
  }

  #rows(): LayoutItem[] {
    const { header, toolbar, statusbar } = this.#parts;
    const isPhone = phoneWidth.matches;
    this.el.classList.toggle('phone', isPhone);
    const row = (el: HTMLElement, alias: string, height: string): LayoutItem => ({
      el,
      alias,
      height: readPixels(height),
    });
    const headerRow = row(header, 'header', '--document-title-height');
    const isLow = isPhone && lowPage.matches;
    header.hidden = isLow;
    this.#placeHeader();
    const middle: LayoutItem = { el: this.#middle, alias: 'document', stretch: true };
    // In a window that was wide before, it had the height of its rows.
    if (isPhone) toolbar.style.height = '';
    const toolbarRow: LayoutItem = { el: toolbar, alias: 'toolbar', rely: isPhone, height: 0 };
    const status = statusbar ? [row(statusbar, 'statusbar', '--statusbar-height')] : [];
    return isPhone
      ? [...(isLow ? [] : [headerRow]), middle, ...this.#placeSidePanel(true), toolbarRow]
      : [...(this.isHeaderCompact ? [] : [headerRow]), toolbarRow, middle, ...status];
  }

  #columns(): LayoutItem[] {
    const { leftMenu, rightMenu } = this.#parts;
    const editor: LayoutItem = { el: this.boxSdk, alias: 'editor', stretch: true };
    // Panels lie over the document there.
    if (phoneWidth.matches) return [editor];
    const splitter = { hidden: true, autohide: false, min: narrowestPanel, max: widestPanel };
    return [
      { el: leftMenu, alias: 'left', rely: true, resize: { ...splitter } },
      ...this.#placeSidePanel(false),
      editor,
      {
        el: this.#middle.querySelector<HTMLElement>('#left-panel-history')!,
        alias: 'history',
        rely: true,
        resize: { ...splitter, min: -widestPanel, max: -narrowestPanel },
      },
      { el: rightMenu, alias: 'right', rely: true },
    ];
  }
}
