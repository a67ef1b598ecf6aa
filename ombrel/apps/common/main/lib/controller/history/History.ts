/*
 * Shows the versions of the document in the left panel and passes what is chosen there to the host
 * through Gateway. Opening the panel disables editing and asks the host for the list; the answer
 * fills a store that the view is built on, and a click on an entry asks the host for the data of
 * that version. What comes back only decides between a covered status bar, a warning, or a second
 * request without change sets. start has to run before open, since it makes the view and registers
 * the host's answers. Closing, from either side, enables editing again.
 */
import '../../../resources/styles/history.css';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { c_oEditorId } from '#pravik/common/xml/XmlWriterContext.ts';
import { HistoryVersions } from '../../collection/HistoryVersions.ts';
import type { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { warning } from '../../component/messageBoxes.ts';
import type { ItemRecord } from '../../component/stores.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import type { HistoryVersionAttributes } from '../../model/HistoryVersion.ts';
import { type ExternalUser, ExternalUsers } from '../../util/ExternalUsers.ts';
import { texts } from '../../util/Locale.ts';
import { dateToLocaleTimeString } from '../../util/readDate.ts';
import { History as HistoryView } from '../../view/history/History.ts';

const t = texts('Common.Controllers.History', {
  textRestoreTitle: 'Restore this version?',
  textRestoreHint: 'Everybody goes on from there. The document as it is now stays among the versions.',
  textRestore: 'Restore',
  textCancel: 'Cancel',
  textFailed: 'This version could not be shown.',
});

/** One entry of the host's list: a version, or a change set of it. */
export interface ToldVersion {
  /**
   * Becomes both the version and the revision of a record. The change sets of a version get the
   * same number, which is how they are found together later.
   */
  version: number;
  /** A date text, or milliseconds. */
  created?: string | number;
  user?: { id?: string; name?: string };
  /**
   * Counts only together with mayChange of the Main controller; left out, it means no.
   */
  canRestore?: boolean;
  changes?: readonly { id: string; created?: string | number; user?: { id?: string; name?: string } }[];
}

/** What has become of the version that somebody wanted to see. */
interface ShownVersion {
  version?: number;
  /**
   * Anything but undefined counts as a failure, so even an empty text brings the warning.
   */
  error?: string;
  /** The changes of the version belong to another file. */
  isHashError?: boolean;
}

/** The list of versions beside the document. The page around the editor shows the chosen one over the document. */
export class History extends Controller {
  panelHistory: HistoryView | null = null;
  /**
   * The revision chosen last, or 0 when none is chosen. The answer of the host is matched to its
   * entry through this number, not through the number in the answer.
   */
  currentRev = 0;
  private readonly store = new HistoryVersions();
  private isDeletedShown = false;

  start(api: FrameApi): void {
    const view = new HistoryView({ storeHistory: this.store, canShowDeleted: api.getEditorId() === c_oEditorId.Word });
    this.panelHistory = view;
    this.store.on('reset', () => this.onResetStore());
    this.addListeners({
      'Common.Views.History': {
        'render:after': (panel: HistoryView) => this.onAfterRender(panel),
        'history:restore': (record: ItemRecord) => this.askForRestore(record),
      },
    });
    Gateway.on({
      refreshhistory: ({ versions = [] }: { versions?: readonly ToldVersion[] } = {}) => this.fill(versions),
      sethistorydata: (shown: ShownVersion = {}) => this.onSetHistoryData(shown),
      closehistory: () => this.close(),
    });
    NotificationCenter.on('mentions:setusers', this.avatarsUpdate, this);
  }

  /**
   * Its hidden attribute is the only record of whether the panel is open: open() reads it, and
   * close() sets it again.
   */
  private get place(): HTMLElement {
    return document.getElementById('left-panel-history')!;
  }

  /** Asks the host for the list. The document can't be changed until somebody comes back to it. */
  open(): void {
    const { panelHistory: view, place } = this;
    // A second call while the panel is open ends here, so the list isn't asked for twice and
    // editing isn't disabled twice.
    if (!view || !place.hidden) return;
    // The view is put into the page and rendered at the first opening only; later openings find
    // its list there and just show the place again.
    if (!view.viewHistoryList) {
      place.append(view.el);
      view.render();
    }
    place.hidden = false;
    place.classList.remove('folded');
    // close() sends the same options under the same name 'history' with false. The two calls have
    // to stay a pair when one of them changes.
    NotificationCenter.trigger('editing:disable', true, { review: true, header: { docmode: true } }, 'history');
    NotificationCenter.trigger('layout:changed', 'history');
    this.waitForList();
  }

  /** Ends when the list has come, or nobody waits for it any longer. */
  private waiting: AbortController | null = null;
  /**
   * Ends an earlier wait first, so that no more than one listener for 'online' is left to repeat
   * the request.
   */
  private waitForList(): void {
    this.waiting?.abort();
    this.waiting = new AbortController();
    this.panelHistory?.showWaiting(true);
    Gateway.requestHistory();
    // Without a connection, the host may not have heard of it.
    window.addEventListener('online', () => Gateway.requestHistory(), { signal: this.waiting.signal });
  }
  /**
   * The abort takes the 'online' listener away with it. Without that, each return of the
   * connection would ask for the list again.
   */
  private endWaiting(): void {
    this.waiting?.abort();
    this.waiting = null;
    this.panelHistory?.showWaiting(false);
  }

  /**
   * Reached from the button and from the host's closehistory. It also ends a wait for a list that
   * has not come yet.
   */
  private close(): void {
    this.endWaiting();
    this.place.hidden = true;
    this.currentRev = 0;
    this.coverStatusbar(false);
    NotificationCenter.trigger('editing:disable', false, { review: true, header: { docmode: true } }, 'history');
    NotificationCenter.trigger('layout:changed', 'history');
    NotificationCenter.trigger('edit:complete', this);
  }

  /**
   * Turns the nested list of the host into a flat one. Version 3 with two change sets gives three
   * records, all with revision 3: the version at level 0, then two hidden ones at level 1.
   */
  private fill(versions: readonly ToldVersion[]): void {
    this.endWaiting();
    const { editorConfig, mayChange } = this.getApplication().getController('Main')!;
    const entry = (
      { created, user }: Pick<ToldVersion, 'created' | 'user'>,
      version: number,
    ): Partial<HistoryVersionAttributes> => {
      const { id = '', name = '' } = user ?? {};
      // A missing date stays null and an unreadable one gives NaN as its time; both end as an
      // empty text in the list instead of "Invalid Date".
      const date = created === undefined ? null : new Date(created);
      return {
        version,
        revision: version,
        userid: id,
        username: UserInfoParser.getParsedName(name),
        usercolor: ExternalUsers.getColor(id || name),
        created: date && !Number.isNaN(date.getTime()) ? dateToLocaleTimeString(date, editorConfig.lang) : '',
      };
    };
    const records = versions.flatMap((told) => {
      const { version, changes = [], canRestore = false } = told;
      const whole = { ...entry(told, version), level: 0, canRestore: canRestore && mayChange, markedAsVersion: true };
      const sets = changes.map((change) => ({
        ...entry(change, version),
        changeid: change.id,
        level: 1,
        hasParent: true,
        isVisible: false,
      }));
      // The version has to stand before its change sets, because the order of the records is the
      // order given to the store.
      return [{ ...whole, hasSubItems: sets.length > 0, isExpanded: false }, ...sets];
    });
    // The reset event leads to onResetStore, which puts the expand button in line with the new,
    // collapsed list.
    this.store.reset(records);
  }

  /**
   * The host can send a list before the view is rendered, so the button may not be there yet.
   */
  private onResetStore(): void {
    const { panelHistory: view, store } = this;
    view?.btnExpand?.setVisible(store.hasChanges());
    view?.btnExpand?.setCaption(view.textShowAll);
  }

  private onAfterRender(panel: HistoryView): void {
    panel.viewHistoryList.on('item:click', (_list: unknown, _item: unknown, record: ItemRecord) =>
      this.onSelectRevision(record),
    );
    panel.btnBackToDocument.on('click', () => this.onClickBackToDocument());
    panel.btnExpand.on('click', () => this.onClickExpand());
    panel.find('h2')!.addEventListener('click', () => this.place.classList.toggle('folded'));
    const menu = panel.buttonMenu.menu as Menu;
    // The mark is taken from isDeletedShown before each showing, so that the menu agrees with what
    // the next request for a version will say.
    menu.on('show:before', () => menu.items[0]!.setChecked(this.isDeletedShown, true));
    menu.on('item:toggle', (_menu: Menu, _item: MenuItem, isOn: boolean) => {
      this.isDeletedShown = isOn;
      Gateway.showDeletedText(isOn);
    });
  }

  /**
   * Also called by onHashError, to ask for the same version again without a change set.
   */
  private onSelectRevision(record: ItemRecord): void {
    this.currentRev = Number(record.get('revision'));
    // On a phone the version gets the room of the list.
    this.place.classList.add('folded');
    // A whole version has no changeid, and then the request has no change key at all, rather than
    // one that is undefined.
    const [version, change] = [record.get('version'), record.get('changeid')];
    Gateway.requestHistoryData({
      version,
      ...(change !== undefined && { change }),
      isDeletedShown: this.isDeletedShown,
    });
  }

  /**
   * A hash error is looked at first, so its second attempt takes the place of a warning even when
   * an error text came along.
   */
  private onSetHistoryData({ error, isHashError = false }: ShownVersion): void {
    if (isHashError) this.onHashError();
    else if (error !== undefined) warning({ msg: `${t.textFailed} ${error}`.trim() });
    else this.coverStatusbar(true);
  }

  /** A version has a status bar of its own: the other one would change the size of what nobody sees. */
  private coverStatusbar(isCovered: boolean): void {
    document.getElementById('statusbar')?.classList.toggle('covered', isCovered);
    NotificationCenter.trigger('layout:changed', 'status');
  }

  onClickExpand(): void {
    const { panelHistory: view, store } = this;
    if (!view) return;
    // Read before the list is changed, since expanding changes the answer. One collapsed version
    // is enough to expand all; only when none is left does the button collapse them.
    const isExpanding = store.hasCollapsed();
    if (isExpanding) view.viewHistoryList.expandAll();
    else view.viewHistoryList.collapseAll();
    view.btnExpand.setCaption(isExpanding ? view.textHideAll : view.textShowAll);
  }

  /** The changes that came for a version belong to another file: it is shown as a whole. */
  onHashError(): void {
    const { panelHistory: view, store, currentRev } = this;
    if (!view) return;
    // The change sets go first, so that the lookup below finds the entry of the version itself.
    store.remove(store.findRevisions(currentRev).filter((record) => record.get('level') === 1));
    const version = store.findRevision(currentRev);
    if (version && view.viewHistoryList) {
      // Without changeid, the request that onSelectRevision sends next asks for the whole version
      // and not for the same changes again.
      version.set({ hasSubItems: false, changeid: undefined, documentSha256: undefined, url: '' });
      view.select(version);
      this.onSelectRevision(version);
    }
    console.log('Received changes that are incompatible with the file version');
  }

  private askForRestore(record: ItemRecord): void {
    warning({
      title: t.textRestoreTitle,
      msg: t.textRestoreHint,
      buttons: [
        { value: 'restore', caption: t.textRestore, primary: true },
        { value: 'cancel', caption: t.textCancel },
      ],
      callback: (answer) => {
        // Any other answer leaves everything as it is. Even after a yes nothing changes here: the
        // host is only asked.
        if (answer === 'restore') Gateway.requestRestore({ version: record.get('version') });
      },
    });
  }

  private onClickBackToDocument(): void {
    Gateway.requestHistoryClose();
    this.close();
  }

  private avatarsUpdate(kind: string, users: readonly ExternalUser[]): void {
    if (kind !== 'info') return;
    // One person can stand at several entries, so all records with his id are renamed. Users told
    // without a name keep the one that the list has.
    for (const { id, name } of users)
      if (name) for (const record of this.store.where({ userid: id })) record.set('username', name);
  }
}
