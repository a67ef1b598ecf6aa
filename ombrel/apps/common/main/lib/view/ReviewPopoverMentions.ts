/*
 * Watches a text box for a mark, @ or +, with the start of a name, asks `ExternalUsers` for
 * matching people and offers them in a menu below the box. Typing leads through a pause to
 * `search`, which keeps the fragment's range in `emailSearch`; the answer arrives later as the
 * notification "mentions:setusers", and `choose` writes the address over that range. While
 * `emailSearch` is null, answers are dropped and nothing can be chosen.
 */
import { isOfInputMethod } from '#pravik/common/view/input/keyboardElements.ts';
import { consume } from '../component/keys.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { type ExternalUser, ExternalUsers } from '../util/ExternalUsers.ts';
import type { ReviewPopover } from './ReviewPopover.ts';

/** So long nothing is typed before people are looked for, in milliseconds. */
const pause = 500;
const pageSize = 100;
const offset = -5;

/** A mark, and what of a name stands between it and the cursor. */
const fragment = /(?:^|[^\w@+])([@+][^\s@]*)$/;

/** Names as people type them in a hurry, or on a keyboard without their letters. */
const plain = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replaceAll('ß', 'ss');

/**
 * `left` is the offset of the mark and `right` that of the cursor when the fragment was read: the
 * stretch of the box's value that `choose` replaces.
 */
interface EmailSearch {
  str: string;
  left: number;
  right: number;
  from: number;
  count: number;
  isPaginated?: boolean;
  requestNext?: boolean;
}

/** The people whom a text can mention, below the box in which their names are typed. */
export class MentionList {
  emailSearch: EmailSearch | null = null;
  timerEmailList: ReturnType<typeof setTimeout> | undefined;
  readonly menu = new Menu({ maxHeight: 190, cls: 'mentions', items: [] });

  constructor(private readonly popover: ReviewPopover) {
    this.menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.choose(String(value)));
    if (popover.canRequestUsers)
      NotificationCenter.on('mentions:setusers', (kind: string, users: readonly ExternalUser[]) =>
        this.onEmailListMenuCallback(kind, users),
      );
  }

  /** Looks for people as soon as the text before the cursor begins to name one. */
  watch(box: HTMLTextAreaElement): void {
    box.addEventListener('input', () => {
      // Each keystroke cancels the search that still waits, so only the last fragment before a
      // pause is asked for.
      clearTimeout(this.timerEmailList);
      const before = box.value.slice(0, box.selectionStart);
      const found = fragment.exec(before)?.[1];
      if (found === undefined) {
        this.search(false);
        return;
      }
      const left = before.length - found.length;
      this.timerEmailList = setTimeout(() => this.search(found.slice(1), left, before.length), pause);
    });
    box.addEventListener('keydown', (event) => {
      const { key, ctrlKey, metaKey } = event;
      // Keys that belong to an input method are left to it, or Enter would pick a person while a
      // word is still being composed.
      if (!this.menu.isVisible() || isOfInputMethod(event)) return;
      // Who goes on typing has the first one picked, and Escape gives up the list alone.
      const isPick = (key === 'Enter' && !ctrlKey && !metaKey) || key === 'Tab';
      if (key === 'ArrowDown') this.menu.menuRoot.querySelector('a')?.focus();
      else if (key === 'Escape') this.search(false);
      else if (isPick) this.choose(String(this.menu.items[0]?.value));
      else return;
      // Reached only by the keys handled above; the others return first and go on typing in the
      // box.
      consume(event);
    });
  }

  search(text: unknown, left = 0, right = 0): void {
    clearTimeout(this.timerEmailList);
    if (typeof text !== 'string') {
      this.emailSearch = null;
      this.hide();
      return;
    }
    // Stored before the request goes out, because the callback takes no answer without it.
    this.emailSearch = { str: text, left, right, from: 0, count: pageSize };
    ExternalUsers.get('mention', undefined, 0, pageSize, text);
  }

  hide(): void {
    if (this.menu.rendered) this.menu.hide();
  }

  onEmailListMenuCallback(kind: string, users: readonly ExternalUser[]): void {
    const { emailSearch, menu } = this;
    if (kind !== 'mention' || !emailSearch) return;
    const sought = plain(emailSearch.str);
    // People without an address are left out, as there would be nothing to insert. A bare mark
    // gives an empty text, which everyone else matches. The line break keeps a typed fragment,
    // which has no whitespace, from matching across the end of the name and the start of the
    // address.
    const found = users.filter(({ email, name = '' }) => email && plain(`${name}\n${email}`).includes(sought));
    menu.removeAll();
    for (const { email, name } of found)
      menu.addItem({
        value: email,
        caption: email!,
        template: () => html`<a tabindex="-1" class="mention"><b>${name ?? email}</b><span>${email}</span></a>`,
      });
    const box = this.popover.commentsView.getTextBox();
    if (found.length === 0 || !box) {
      this.hide();
      return;
    }
    // Rendered only with the first matches, since the container goes into the popover's window,
    // which must exist by then.
    if (!menu.rendered) {
      const container = element(html`<div id="menu-container-${menu.id}" class="menu-container"></div>`);
      this.popover.$window!.append(container);
      menu.render(container);
    }
    this.place(box);
  }

  private place(box: HTMLTextAreaElement): void {
    const { menu } = this;
    const frame = this.popover.$window!.getBoundingClientRect();
    const { left, top } = box.getBoundingClientRect();
    Object.assign(menu.el.style, {
      position: 'absolute',
      left: `${left - frame.left}px`,
      top: `${top - frame.top + box.clientHeight + 3}px`,
    });
    menu.menuAlignEl = box;
    menu.show();
    menu.cmpEl.style.display = '';
    menu.alignPosition('tl-bl', [0, offset]);
  }

  /** The window has moved: the list goes along. */
  move(): void {
    const box = this.popover.commentsView.getTextBox();
    if (this.menu.isVisible() && box) this.place(box);
  }

  private choose(address: string): void {
    const { emailSearch } = this;
    const box = this.popover.commentsView.getTextBox();
    if (!emailSearch || !box) return;
    const mark = box.value[emailSearch.left] === '+' ? '+' : '@';
    // The range replaced includes the mark, so it is written again, as + or @ just as it was
    // typed. "end" puts the cursor after the trailing space.
    box.setRangeText(`${mark}${address} `, emailSearch.left, emailSearch.right, 'end');
    this.emailSearch = null;
    box.focus();
    // A change by script fires no input event of its own. This one lets the box's listeners run;
    // the space before the cursor ends the fragment, so `watch` closes the list.
    box.dispatchEvent(new Event('input'));
  }
}
