import { loadUntilThere } from '#pravik/common/base/connection.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';

declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    PeopleStart: PeopleStart;
  }
}

const t = texts('Common.Controllers.PeopleStart', {
  textLate:
    'The part of the editor with which several people work together has not come yet. Until it has, you can only read this document.',
});

/** The session that others are in, too. */
export interface SessionConfig {
  readonly member: string;
  readonly chat: boolean;
  readonly versions: boolean;
}

interface PeopleConfig {
  readonly mode?: string;
  /** What the person may do when the document is opened. */
  readonly rights?: string;
  readonly session?: SessionConfig;
}

/** Loads what shows other people once the document is shared with them, and nothing for somebody alone. */
export class PeopleStart extends Controller {
  private config: PeopleConfig = {};
  /** What has not come yet of that with which people hear of each other. */
  private readonly late = new Set<string>();
  private endNotice: (() => void) | null = null;

  override onLaunch(): void {
    Gateway.on('init', ({ config }: { config?: PeopleConfig }) => {
      this.config = config ?? {};
    });
  }

  setApi(api: FrameApi): void {
    const { session, rights, mode } = this.config;
    const isCommentsOnly = rights === 'comment' && mode !== 'view';
    const application = this.getApplication();
    // Until the document is there, too, there is what the person may do.
    if (isCommentsOnly) application.getController('Toolbar')?.toolbar.setTab('review');
    api.kwe_registerCallback('kwe_onSharingLate', (isLate: boolean) => this.follow('sharing', isLate));
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => {
      if (isCommentsOnly) application.getController('Main')!.letOnlyComment(true);
      if (session) void this.start(api, session);
    });
  }

  private async start(api: FrameApi, session: SessionConfig): Promise<void> {
    const load = (): Promise<typeof import('./People.ts')> => import('./People.ts');
    const part = await loadUntilThere(load, () => this.follow('people', true));
    this.follow('people', false);
    if (!part) return;
    const people = new part.People({ id: 'Common.Controllers.People', application: this.getApplication() });
    people.start(api, session);
  }

  /** Nobody changes anything of which others would not hear, or where he would not hear of them. */
  private follow(part: string, isLate: boolean): void {
    if (isLate === this.late.has(part)) return;
    if (isLate) this.late.add(part);
    else this.late.delete(part);
    NotificationCenter.trigger('editing:disable', isLate, { header: { docmode: true } }, part);
    if (!this.late.size) this.endNotice?.();
    else if (isLate)
      this.endNotice = quietNotice(t.textLate, this.getApplication().getController('Viewport')!.boxSdk, null);
  }
}
