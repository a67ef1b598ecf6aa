/*
 * Keeps the title bar in step with the host's configuration and document, and passes renaming,
 * favourites and sharing on to the host. `onLaunch` ties the events of the page and of the host to
 * the methods here. `setConfig` should run before `setDocument` and `setApi`, since both judge by
 * the configuration. Guests' names are kept on this device, while the names of other people belong
 * to the host.
 */
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { loadPart } from '../../lib/component/loadPart.ts';
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { Gateway } from '../../lib/core/Gateway.ts';
import { localStorage } from '../../lib/core/localStorage.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { InternalSettings } from '../../lib/util/InternalSettings.ts';
import { texts } from '../../lib/util/Locale.ts';
import type { Header } from '../../lib/view/Header.ts';
import type { DocumentRecord, EditorConfiguration } from './Main.ts';
import { guestKey } from './main/notices.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Host: Host;
  }
}

const t = texts('DE.Controllers.Host', { textGuest: 'Guest' });

/** Who may do what with the document, as the host lists it. */
interface SharingSettings {
  sharingSettings?: unknown;
}

/** Shows on the title bar what the host knows of the document and of the person, and tells the host what people do there. */
export class Host extends Controller {
  private api: FrameApi | null = null;
  private config: EditorConfiguration = {};
  private document: DocumentRecord = {};
  /**
   * Set while the sharing dialog loads and while it is open, so that a second request opens no
   * other.
   */
  private isSharingOpen = false;
  /** The person has lost the right to change who may do what. */
  _readonlyRights = false;

  private get header(): Header {
    return this.getApplication().getController('Viewport')!.header;
  }

  override onLaunch(): void {
    this.addListeners({
      'Common.Views.Header': { rename: Gateway.requestRename, 'rename:user': () => void this.renameUser() },
    });
    NotificationCenter.on({
      'rename:user': () => void this.renameUser(),
      markfavorite: (favorite: boolean) => Gateway.metaChange({ favorite }),
      'collaboration:sharing': () => void this.changeAccessRights(),
      'collaboration:sharingdeny': () => {
        // Nothing in this class takes this back, so `changeAccessRights` does nothing from here
        // on.
        this._readonlyRights = true;
      },
      'uitheme:changed': () => this.header.changeLogo(),
      // Only the document tells whether names begin with groups.
      'app:face': () => this.showUserName(),
    });
    Gateway.on({
      setfavorite: ({ favorite }: { favorite?: boolean } = {}) => this.header.setFavorite(favorite),
      showsharingsettings: () => void this.changeAccessRights(),
      setsharingsettings: (data?: SharingSettings) => this.setSharingSettings(data),
    });
  }

  setApi(api: FrameApi): void {
    this.api = api;
    // While the configuration is still empty, everybody counts as a guest, and a stored guest name
    // would go to the engine.
    if (this.isGuest && this.guestName) api.kwe_setUserName(this.guestName);
  }

  // What the host knows

  setConfig(config: EditorConfiguration): void {
    this.config = config;
    const { header } = this;
    header.branding = config.customization ?? {};
    this.showUserName();
  }

  private showUserName(): void {
    const name = UserInfoParser.getParsedName(this.config.user?.name ?? '');
    // The host's name comes first, then the stored one. The word for a guest stands in only where
    // the person may choose a name; otherwise there is none to show.
    this.header.setUserName(name || this.guestName || (this.canRenameGuest ? t.textGuest : undefined));
  }

  setDocument(document: DocumentRecord): void {
    this.document = document;
    this.header.setFavorite(document.info?.favorite);
    // Needs an explicit `true` from the host: a missing `canRename` means no.
    this.header.setCanRename(this.config.canRename === true && this.config.mode !== 'view');
  }

  // The person

  private get isGuest(): boolean {
    // An empty name counts like a missing one.
    return !this.config.user?.name;
  }
  /** Guests choose a name themselves, unless the host forbids it. */
  private get canRenameGuest(): boolean {
    const { mode, customization } = this.config;
    // The host has to say `false` to forbid it; a missing setting allows it.
    return mode !== 'view' && customization?.anonymous?.request !== false;
  }
  private get guestName(): string {
    return localStorage.getItem(guestKey) ?? '';
  }

  /** Who has a name from the host changes it there; others choose one, which this device keeps. */
  private async renameUser(): Promise<void> {
    if (!this.isGuest) {
      // The host only gets a request here; the title bar keeps the present name.
      Gateway.requestRenameUser(this.config.user!.name!);
      return;
    }
    if (!this.canRenameGuest) return;
    // The dialog is loaded when it is first needed. If that fails, the name stays as it was.
    const module = await loadPart(() => import('../../lib/view/UserNameDialog.ts'));
    if (!module) return;
    new module.UserNameDialog(this.guestName, (name) => {
      // Stored first: should the engine not be there yet, `setApi` finds the name in the storage
      // later.
      localStorage.setItem(guestKey, name);
      InternalSettings.set(guestKey, name);
      UserInfoParser.setCurrentName(name);
      this.header.setUserName(name);
      this.api?.kwe_setUserName(name);
      Gateway.requestRenameUser(name);
    }).show();
  }

  // Who may do what

  async changeAccessRights(): Promise<void> {
    if (this.isSharingOpen || this._readonlyRights) return;
    const { canRequestSharingSettings, sharingSettingsUrl } = this.config;
    if (canRequestSharingSettings) {
      Gateway.requestSharingSettings();
      return;
    }
    if (!sharingSettingsUrl) return;
    this.isSharingOpen = true;
    const module = await loadPart(() => import('../../lib/view/DocumentAccessDialog.ts'));
    // Freed before the check below, so that a failed loading doesn't block the next attempt. The
    // flag is set again once there is a dialog to close.
    this.isSharingOpen = false;
    if (!module) return;
    const dialog = new module.DocumentAccessDialog({ settingsurl: sharingSettingsUrl });
    this.isSharingOpen = true;
    dialog.on({
      accessrights: (_dialog: unknown, sharingSettings: unknown) => this.setSharingSettings({ sharingSettings }),
      close: () => {
        this.isSharingOpen = false;
      },
    });
    dialog.show();
  }

  setSharingSettings(data?: SharingSettings): void {
    // A dialog or host that sends no data changes nothing.
    if (!data) return;
    // `info` is replaced by a copy with the new settings, so its other fields, such as the
    // favourite mark, stay.
    this.document.info = { ...this.document.info, sharingSettings: data.sharingSettings };
    NotificationCenter.trigger('collaboration:sharingupdate', data.sharingSettings);
    NotificationCenter.trigger('mentions:clearusers', 'mention');
    NotificationCenter.trigger('mentions:clearusers', 'protect');
  }
}
