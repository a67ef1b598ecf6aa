import { Gateway } from '../../../../common/main/lib/core/Gateway.ts';
import { cancelFullscreen } from '../../../../common/main/lib/util/page.ts';

/** Whether the page fills the screen, or has asked the page around it to hide what stands beside it. */
let state: 'none' | 'filled' | 'asked' = 'none';

/** Phones may have no such thing, and frames no leave. */
async function tryToFill(): Promise<boolean> {
  if (!document.fullscreenEnabled) return false;
  try {
    await document.documentElement.requestFullscreen({ navigationUI: 'hide' });
    return true;
  } catch {
    return false;
  }
}

/** Fills the screen, which only the press of a person may do; else the page around the editor makes room. */
export async function fillScreen(): Promise<void> {
  const before = state;
  state = (await tryToFill()) ? 'filled' : 'asked';
  if ((before === 'asked') !== (state === 'asked')) Gateway.setFullScreen(state === 'asked');
}

export function leaveScreen(): void {
  if (state === 'asked') Gateway.setFullScreen(false);
  state = 'none';
  cancelFullscreen();
}

/** The person has left the full screen. */
export const hasLeftScreen = (): boolean => state === 'filled' && !document.fullscreenElement;
