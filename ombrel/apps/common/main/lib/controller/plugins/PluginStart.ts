/*
 * Decides whether the code for plug-ins is loaded at all, and loads it at most once at a time. The
 * settings come with `init`, so that has to arrive before the document is ready. Then two ways
 * lead to `load`: the finished document, which also lists the plug-ins, and a connector of the
 * host, which needs only the controller.
 */
import { loadPart } from '../../component/loadPart.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import type { Plugins } from './Plugins.ts';
import type { PluginSettings } from './sources.ts';

declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    PluginStart: PluginStart;
  }
}

interface HostConfig {
  readonly plugins?: PluginSettings;
  readonly customization?: { readonly plugins?: boolean };
}

/** The build knows whether the server lists plug-ins. */
declare const hasServerPlugins: boolean | undefined;
/**
 * `typeof` comes first because reading a global that nobody has defined would throw.
 */
const isListed = typeof hasServerPlugins !== 'undefined' && hasServerPlugins;

/** Loads all that plug-ins need once a document stands on the screen, and nothing where there are none. */
export class PluginStart extends Controller {
  private settings: PluginSettings | null = null;
  private isStarted = false;
  private isForbidden = false;
  private loading: Promise<Plugins | null> | null = null;

  override onLaunch(): void {
    Gateway.on('init', ({ config }: { config?: HostConfig }) => {
      this.settings = config?.plugins ?? null;
      this.isForbidden = config?.customization?.plugins === false;
    });
  }

  setApi(api: FrameApi): void {
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => void this.start(api));
    // What a tool of the host adds to the editor needs its place there, too.
    api.kwe_registerCallback('kwe_onPluginConnector', (waitFor: (place: Promise<unknown>) => void) => {
      if (!this.isForbidden) waitFor(this.load(api));
    });
  }

  private load(api: FrameApi): Promise<Plugins | null> {
    // The promise is kept, not its result: a second caller during the import gets the same
    // controller instead of making another.
    this.loading ??= (async () => {
      const part = await loadPart(() => import('./Plugins.ts'));
      if (!part) {
        // A failed import is forgotten, so the next call of `load` tries again.
        this.loading = null;
        return null;
      }
      const plugins = new part.Plugins({ id: 'Common.Controllers.Plugins', application: this.getApplication() });
      plugins.onLaunch();
      plugins.setApi(api);
      return plugins;
    })();
    return this.loading;
  }

  private async start(api: FrameApi): Promise<void> {
    // A connector can still call `load` when this returns early for want of a list.
    if (this.isStarted || this.isForbidden || (!isListed && !this.settings)) return;
    this.isStarted = true;
    const plugins = await this.load(api);
    await plugins?.loadPlugins(this.settings, isListed);
  }
}
