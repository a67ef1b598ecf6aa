import { hdrftr_Header } from '#pravik/common/base/codes/binary/documentProperties.ts';
import type { HeaderFooterProps } from '#pravik/word/headers-footers/CHeaderFooterController.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../../common/main/lib/component/menus/MenuItem.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { headerTexts as t } from './texts.ts';

export type HeaderCommand =
  'first' | 'even' | 'linked' | 'number' | 'settings' | 'remove' | 'previous' | 'next' | 'close';

/** What can be switched, and how it is now. */
const switches = {
  first: ({ DifferentFirst }: HeaderFooterProps) => DifferentFirst,
  even: ({ DifferentEvenOdd }: HeaderFooterProps) => DifferentEvenOdd,
  linked: ({ LinkToPrevious }: HeaderFooterProps) => LinkToPrevious,
} as const;

/** The captions of a header and a footer, by the pages that they stand on. */
const titles = () => ({
  all: [t.textHeader, t.textFooter],
  first: [t.textFirstHeader, t.textFirstFooter],
  even: [t.textEvenHeader, t.textEvenFooter],
  odd: [t.textOddHeader, t.textOddFooter],
});

/** Stands over the pages while a header or footer is edited: what can be done with it, the way to the next one and out. */
export class HeaderBar {
  readonly el = element(html`<div class="table-draw-bar header-bar" role="toolbar" hidden></div>`);
  private readonly menu: Menu;
  private readonly title: Button;
  private props: HeaderFooterProps | null = null;
  private isHeld = false;

  constructor(
    parent: HTMLElement,
    onChoose: (command: HeaderCommand, isOn: boolean) => void,
    onMenuClosed: () => void,
  ) {
    parent.append(this.el);
    // The document keeps the focus.
    this.el.addEventListener('mousedown', (event) => event.preventDefault());
    const checkable = true;
    this.menu = new Menu({
      items: [
        { caption: t.mniFirstPage, value: 'first', checkable },
        { caption: t.mniEvenOdd, value: 'even', checkable },
        { caption: t.mniLinked, value: 'linked', checkable },
        { caption: '--' },
        { caption: t.mniPageNumber, value: 'number' },
        { caption: t.mniSettings, value: 'settings' },
        { caption: '--' },
        { caption: t.mniRemove, value: 'remove' },
      ],
    });
    this.menu.on('item:click', (_menu: Menu, { value, checked }: MenuItem) =>
      onChoose(value as HeaderCommand, checked),
    );
    this.menu.on('hide:after', onMenuClosed);
    this.title = new Button({ cls: 'btn-toolbar', caption: t.textHeader, menu: this.menu, parentEl: this.el });
    const button = (command: HeaderCommand, look: { iconCls?: string; caption?: string; hint?: string }): void => {
      const made = new Button({ cls: `btn-toolbar bar-${command}`, parentEl: this.el, ...look });
      made.on('click', () => {
        this.hold();
        onChoose(command, false);
      });
    };
    button('previous', { iconCls: 'toolbar__icon btn-arrow-up', hint: t.tipPrevious });
    button('next', { iconCls: 'toolbar__icon btn-arrow-down', hint: t.tipNext });
    button('close', { caption: t.textClose });
    for (const name of ['pointerdown', 'keydown'])
      document.addEventListener(name, ({ target }) => !this.el.contains(target as Node) && this.release(), {
        capture: true,
      });
  }

  /** Who presses a button again and again finds it in its place, whatever header or footer comes. */
  private hold(): void {
    const bar = this.el.getBoundingClientRect();
    const pages = this.el.parentElement!.getBoundingClientRect();
    const isRtl = getComputedStyle(this.el).direction === 'rtl';
    this.el.style.marginInlineEnd = `${isRtl ? bar.left - pages.left : pages.right - bar.right}px`;
    this.isHeld = true;
  }
  private release(): void {
    if (!this.isHeld) return;
    this.isHeld = false;
    this.el.style.marginInlineEnd = '';
    this.show(this.props);
  }

  /** Follows the header or footer with the cursor; without one, the bar goes. */
  show(props: HeaderFooterProps | null): void {
    this.props = props;
    this.el.hidden = props === null;
    if (!props) {
      this.release();
      return;
    }
    const isHeader = props.Type === hdrftr_Header;
    if (!this.isHeld) this.el.classList.toggle('below', isHeader);
    const title = titles()[props.Pages ?? 'all'][isHeader ? 0 : 1];
    this.title.setCaption(props.LinkToPrevious ? `${title} (${t.textAsBefore})` : title);
    for (const item of this.menu.items) {
      const isOn = switches[item.value as keyof typeof switches]?.(props);
      if (isOn !== undefined) item.setChecked(isOn === true, true);
      // The first section has none before it.
      if (item.value === 'linked') item.setDisabled(isOn === null);
    }
  }
}
