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
/** Seconds until what did not come is asked for again. */
const pauses = [5, 20, 60, 300];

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

  async loadScripts(scripts = runningApplication()?.postLaunchScripts ?? [], round = 0): Promise<void> {
    const reader = Common.UI.ScreenReaderFocusManager;
    const loads = await Promise.allSettled(scripts.map(async (load) => load()));
    if (api && (round === 0 || Common.UI.ScreenReaderFocusManager !== reader))
      Common.UI.ScreenReaderFocusManager?.init(api);
    // What cannot be had is missing at its own place alone.
    NotificationCenter.trigger('app-pack:loaded');
    const missing = scripts.filter((_load, index) => loads[index]!.status === 'rejected');
    const pause = pauses[round];
    if (missing.length && pause) setTimeout(() => void this.loadScripts(missing, round + 1), pause * 1000);
  },

  isScriptLoaded: (): boolean => isLoaded,
};

Common.Controllers.LaunchController = LaunchController;
