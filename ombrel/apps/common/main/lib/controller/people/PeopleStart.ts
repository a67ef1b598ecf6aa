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
  /** What the person may do when the document is opened. */
  readonly rights?: string;
}

/** Loads what shows other people once the document is shared with them, and nothing for somebody alone. */
export class PeopleStart extends Controller {
  private session: SessionConfig | null = null;

  override onLaunch(): void {
    Gateway.on('init', ({ config }: { config?: { session?: SessionConfig } }) => {
      this.session = config?.session ?? null;
    });
  }

  setApi(api: FrameApi): void {
    const { session } = this;
    // Until others are there, too, there is what the person may do.
    if (session?.rights === 'comment') this.getApplication().getController('Toolbar')?.toolbar.setTab('review');
    if (!session) return;
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => {
      // What is typed before the session has begun would be taken back.
      if (session.rights === 'comment') api.kwe_setCommentingMode(true);
      void this.start(api, session);
    });
  }

  private async start(api: FrameApi, session: SessionConfig): Promise<void> {
    const part = await loadPart(() => import('./People.ts'));
    if (!part) return;
    const people = new part.People({ id: 'Common.Controllers.People', application: this.getApplication() });
    people.start(api, session);
  }
}
