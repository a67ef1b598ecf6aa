import { runningApplication } from '../core/Application.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import type { KeyEventsOwner } from './HintManager.ts';

declare module '../core/namespaces.ts' {
  interface CommonControllers {
    LaunchController: typeof LaunchController;
  }
}

let api: KeyEventsOwner | null = null;
let isLoaded = false;

function setLoaded(): void {
  isLoaded = true;
  NotificationCenter.trigger('script:loaded');
}

/** Loads what is needed only after an editor is ready for work. */
export const LaunchController = {
  init(editorApi: KeyEventsOwner): void {
    api = editorApi;
    NotificationCenter.on('app:ready', () => void this.loadScripts());
    NotificationCenter.on('app-pack:loaded', setLoaded);
  },

  async loadScripts(): Promise<void> {
    const application = runningApplication();
    // What cannot be had is missing at its own place alone.
    const loads = await Promise.allSettled(application?.postLaunchScripts.map(async (load) => load()) ?? []);
    for (const load of loads) if (load.status === 'rejected') console.error(load.reason);
    if (api) Common.UI.ScreenReaderFocusManager?.init(api);
    NotificationCenter.trigger('app-pack:loaded');
  },

  isScriptLoaded: (): boolean => isLoaded,
};

Common.Controllers.LaunchController = LaunchController;
