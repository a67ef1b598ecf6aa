/*
 * Lists the outside sources of a document and offers to update, change, open or remove them. The
 * engine holds the links; the dialog keeps a copy of the list, which refreshList reads again
 * whenever the engine reports a change or a status comes in. The buttons act on the selected place
 * in that list. Updating and opening are passed on through NotificationCenter and a change of
 * source through an event, while removing goes straight to the engine. Whoever runs an update has
 * to tell of its start and end with setIsUpdating.
 */
import type { kwe_CExternalReference } from '#pravik/common/base/ExternalReferenceBase.ts';
import { Button } from '../component/Button.ts';
import { CheckBox } from '../component/fields/CheckBox.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { AdvancedSettingsWindow } from './AdvancedSettingsWindow.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    ExternalLinksDlg: typeof ExternalLinksDlg;
  }
}

const t = texts('Common.Views.ExternalLinksDlg', {
  txtTitle: 'Links to other workbooks',
  textNone: 'No formula reads another workbook.',
  textUnknown: 'Not updated',
  textUpdate: 'Update',
  textUpdating: 'Updating…',
  textUpdateAll: 'Update all',
  textUpdateOne: 'Update the selected one',
  textChange: 'Change source…',
  textOpen: 'Open source',
  textDelete: 'Remove',
  textDeleteHint: 'Take the link out of the workbook. Cells keep their values.',
  textConnections: 'Connections to data elsewhere. They stay in the file and are never opened:',
  textDatabase: 'database',
  textWeb: 'web page',
  textText: 'text file',
  textOther: 'other data',
  textAuto: 'Offer an update whenever the workbook is opened',
});

/** The kinds of connections, by their numbers in files. */
const kinds: Readonly<Record<number, keyof typeof t | undefined>> = {
  1: 'textDatabase',
  2: 'textDatabase',
  4: 'textWeb',
  5: 'textDatabase',
  6: 'textText',
  7: 'textDatabase',
};

/** What the dialog asks of the engine. */
export interface LinksEngine {
  kwe_registerCallback(name: string, handler: (...args: never[]) => void): void;
  kwe_unregisterCallback(name: string, handler: (...args: never[]) => void): void;
  kwe_getExternalReferences(): kwe_CExternalReference[];
  kwe_removeExternalReferences(links: readonly kwe_CExternalReference[]): void;
  /**
   * A type of null, or one that isn't in the table of kinds, is shown as other data.
   */
  kwe_getConnections(): readonly { readonly name: string; readonly type: number | null }[];
  kwe_getUpdateLinks(): boolean;
  /** Missing where documents don't say whether they want an update. */
  kwe_setUpdateLinks?(isAlways: boolean): void;
}

export interface ExternalLinksOptions {
  readonly api: LinksEngine;
  /**
   * True if an update is already running when the dialog opens; the buttons then start disabled.
   */
  readonly isUpdating?: boolean;
  /** The host opens the sources of links. */
  readonly canRequestOpen?: boolean;
  /** What the links are of, where that isn't formulas. */
  readonly texts?: { readonly title: string; readonly none: string };
  /** What has become of links, by their ids. */
  readonly linkStatus?: ReadonlyMap<string, string>;
  /**
   * Called when the dialog closes, after it has stopped listening to the engine.
   */
  readonly handler?: () => void;
}

/** An update that is over so soon shows no other caption. */
const captionMs = 500;
/**
 * The value of the menu entry for all links; the entry for the selected one has 0.
 */
const updateAll = 1;

/** Lists the links of a document, to be updated, changed and removed. */
export class ExternalLinksDlg extends AdvancedSettingsWindow {
  readonly btnUpdate: Button;
  readonly btnChange: Button;
  /** Null where nobody opens sources. */
  readonly btnOpen: Button | null;
  readonly btnDelete: Button;
  readonly chAuto: CheckBox;
  isUpdating: boolean;
  private readonly api: LinksEngine;
  private readonly none: string;
  /**
   * A copy, so that setLinkStatus doesn't change the map of the caller.
   */
  private readonly linkStatus: Map<string, string>;
  private links: readonly kwe_CExternalReference[] = [];
  /**
   * A place in the list, not an id. When a link is removed, the one that moves up into its place
   * is selected next.
   */
  private selected = 0;
  /**
   * Set while a change of caption is waiting, and undefined otherwise.
   */
  private timerId: ReturnType<typeof setTimeout> | undefined;
  /**
   * Kept in a field because the engine has to get the same function for unregistering as for
   * registering.
   */
  private readonly onListChange = (): void => this.refreshList();

  constructor({ api, isUpdating = false, canRequestOpen = false, texts, linkStatus, handler }: ExternalLinksOptions) {
    // Read before super(), whose template needs them. They are listed once and don't change while
    // the dialog is open.
    const connections = api.kwe_getConnections();
    const title = texts?.title ?? t.txtTitle;
    super({
      title,
      buttons: ['close'],
      contentWidth: 520,
      contentTemplate: html`<div class="link-actions"><span class="update"></span><span class="change"></span><span class="open"></span><span class="delete"></span></div>
        <div class="link-list" role="listbox" aria-label="${title}"></div>
        <div class="auto"></div>
        ${
          connections.length > 0 &&
          html`<p class="connections">${t.textConnections}</p><ul>${connections.map(
            ({ name, type }) => html`<li>${name} (${t[kinds[type ?? 0] ?? 'textOther']})</li>`,
          )}</ul>`
        }`,
    });
    this.api = api;
    this.none = texts?.none ?? t.textNone;
    this.isUpdating = isUpdating;
    this.linkStatus = new Map(linkStatus);
    // The buttons and the list below look for their places in the window, so it has to be rendered
    // first.
    this.render();
    const button = (place: string, caption: string, hint = ''): Button =>
      new Button({ cls: 'btn-text-default', caption, hint, parentEl: this.getChild(`.${place}`) });
    const menu = new Menu({
      items: [
        { caption: t.textUpdateAll, value: updateAll },
        { caption: t.textUpdateOne, value: 0 },
      ],
    });
    this.btnUpdate = new Button({
      cls: 'btn-text-default',
      caption: t.textUpdate,
      parentEl: this.getChild('.update'),
      menu,
    });
    menu.on('item:click', (own: Menu, item: MenuItem) => this.onUpdateMenu(own, item));
    this.btnChange = button('change', t.textChange);
    // The link is looked up at the click, so this follows the selection; with an empty list
    // nothing happens.
    this.btnChange.on('click', () => this.link && this.trigger('change:source', this.link));
    this.btnOpen = canRequestOpen ? button('open', t.textOpen) : null;
    this.btnOpen?.on('click', () => this.onOpen());
    this.btnDelete = button('delete', t.textDelete, t.textDeleteHint);
    // The list isn't refreshed here: that is done by onListChange when the engine calls it.
    this.btnDelete.on('click', () => this.link && this.api.kwe_removeExternalReferences([this.link]));
    this.chAuto = new CheckBox({ el: this.getChild('.auto')!, labelText: t.textAuto, value: api.kwe_getUpdateLinks() });
    this.chAuto.on('change', () => this.api.kwe_setUpdateLinks?.(this.chAuto.isChecked()));
    // Where the engine can't store the choice, the box is hidden.
    this.getChild('.auto')!.hidden = !api.kwe_setUpdateLinks;
    const list = this.getChild('.link-list')!;
    // One listener on the list serves all rows, since refreshList replaces them and listeners on
    // the rows would be lost.
    list.addEventListener('click', ({ target }) => {
      const row = (target as Element).closest<HTMLElement>('[data-place]');
      if (row) this.select(Number(row.dataset['place']));
    });
    list.addEventListener('keydown', (event) => {
      const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
      // At either end there is no link at the next place, so the key is left alone and the
      // selection doesn't wrap around.
      if (!step || !this.links[this.selected + step]) return;
      event.preventDefault();
      this.select(this.selected + step);
      // The focus has to follow by hand, as select changes attributes and doesn't move it.
      list.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
    });
    api.kwe_registerCallback('kwe_onUpdateExternalReferenceList', this.onListChange);
    // A closed dialog must not be called again, so both the waiting caption and the callback of
    // the engine are taken back.
    this.on('close', () => {
      clearTimeout(this.timerId);
      api.kwe_unregisterCallback('kwe_onUpdateExternalReferenceList', this.onListChange);
      handler?.();
    });
    // This comes last because it reaches the buttons and the check box, which have to exist by
    // now.
    this.refreshList();
  }

  private get link(): kwe_CExternalReference | undefined {
    // Undefined when the list is empty, which the buttons and handlers check for.
    return this.links[this.selected];
  }

  private select(place: number): void {
    this.selected = place;
    // Just the selected row can be reached with Tab; the arrow keys lead to the others.
    for (const [at, row] of this.getChild('.link-list')!.querySelectorAll('[data-place]').entries()) {
      row.setAttribute('aria-selected', String(at === place));
      row.setAttribute('tabindex', at === place ? '0' : '-1');
    }
    this.updateButtons();
  }

  /** Reads the links again. */
  refreshList(): void {
    this.links = this.api.kwe_getExternalReferences();
    const rows = this.links.map((link, place) => {
      // This is for display alone: the link itself keeps its "%20".
      const source = link.kwe_getSource().replaceAll('%20', ' ');
      const status = this.linkStatus.get(link.kwe_getId()) ?? t.textUnknown;
      return html`<div role="option" data-place="${place}"><span title="${source}">${source}</span><small title="${status}">${status}</small></div>`;
    });
    this.getChild('.link-list')!.innerHTML = html`${rows.length ? rows : html`<p>${this.none}</p>`}`.text;
    // The place is kept within the new list. With the last of three links selected, place 2, and
    // one removed, min(2, 1) gives 1. For an empty list the -1 is raised to 0, where no link is
    // found, and the buttons are disabled.
    this.select(Math.max(0, Math.min(this.selected, this.links.length - 1)));
    this.chAuto.setValue(this.api.kwe_getUpdateLinks(), true);
  }

  updateButtons(): void {
    const isDisabled = this.isUpdating || !this.link;
    const isBook = this.link?.kwe_canUpdate() === true;
    // Updating all doesn't depend on the selection, so one link anywhere that can be updated is
    // enough here. Changing and opening look at the selected link, and removing works for each
    // kind.
    this.btnUpdate.setDisabled(isDisabled || !this.links.some((link) => link.kwe_canUpdate()));
    this.btnChange.setDisabled(isDisabled || !isBook);
    this.btnOpen?.setDisabled(isDisabled || !isBook);
    this.btnDelete.setDisabled(isDisabled);
  }

  onOpen(): void {
    if (this.link) NotificationCenter.trigger('data:openlink', this.link);
  }

  onUpdateMenu(_menu: Menu, { value }: MenuItem): void {
    // The menu may still be open when an update begins, so the state is checked again here.
    if (this.isUpdating) return;
    const links = value === updateAll ? this.links : this.link ? [this.link] : [];
    // Links that can't be updated are left out: of three with one such, two are sent. If none is
    // left, nothing is triggered.
    const wanted = links.filter((link) => link.kwe_canUpdate());
    if (wanted.length > 0) NotificationCenter.trigger('data:updatereferences', wanted, true);
  }

  /** An update begins, or has ended. */
  setIsUpdating(isUpdating: boolean, isImmediate = false): void {
    // Set at once, even if the buttons follow later, so that a second update from the menu is
    // refused in the meantime.
    this.isUpdating = isUpdating;
    const apply = (): void => {
      this.timerId = undefined;
      this.updateButtons();
      this.btnUpdate.setCaption(isUpdating ? t.textUpdating : t.textUpdate);
    };
    if (!isUpdating) {
      // An update that ends after 300 ms finds its timer still waiting and cancels it, so the
      // caption doesn't flicker. After a longer one, the caption and buttons are set back by
      // apply.
      clearTimeout(this.timerId);
      apply();
      this.refreshList();
    } else if (isImmediate) apply();
    else this.timerId ??= setTimeout(apply, captionMs);
  }

  setLinkStatus(id: string, status: string): void {
    // Kept by id, so a status survives a new reading of the list, and one for a link that isn't
    // listed yet is shown when it appears.
    this.linkStatus.set(id, status);
    this.refreshList();
  }
}

Common.Views.ExternalLinksDlg = ExternalLinksDlg;
