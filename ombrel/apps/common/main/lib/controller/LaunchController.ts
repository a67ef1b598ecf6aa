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
    await Promise.all(application?.postLaunchScripts.map((load) => load()) ?? []);
    if (api) Common.UI.ScreenReaderFocusManager?.init(api);
    NotificationCenter.trigger('app-pack:loaded');
  },

  isScriptLoaded: (): boolean => isLoaded,
};

Common.Controllers.LaunchController = LaunchController;
