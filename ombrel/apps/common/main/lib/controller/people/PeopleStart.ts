import { loadPart } from '../../component/loadPart.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';

declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    PeopleStart: PeopleStart;
  }
}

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
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => {
      if (isCommentsOnly) application.getController('Main')!.letOnlyComment(true);
      if (session) void this.start(api, session);
    });
  }

  private async start(api: FrameApi, session: SessionConfig): Promise<void> {
    const part = await loadPart(() => import('./People.ts'));
    if (!part) return;
    const people = new part.People({ id: 'Common.Controllers.People', application: this.getApplication() });
    people.start(api, session);
  }
}
