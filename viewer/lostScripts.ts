// The first script of the page. Where one of the others gets lost on its way, nothing would ever open here, and nobody say so:
// the page is loaded anew as soon as its server answers.
import { connectionBack } from './connection.ts';

/** Milliseconds before the first try; each further one waits twice as long. */
const firstPause = 500;
const longestPause = 60_000;

async function loadAnew(): Promise<void> {
  // That outlives the page.
  const state = history.state as { loads?: number } | null;
  const loads = (state?.loads ?? 0) + 1;
  await new Promise((resolve) => setTimeout(resolve, Math.min(firstPause * 2 ** loads, longestPause)));
  await connectionBack(() => undefined, new AbortController().signal);
  history.replaceState({ ...state, loads }, '');
  location.reload();
}

/** What the page begins with. */
const isNeeded = (element: EventTarget | null): boolean =>
  element instanceof HTMLScriptElement || (element instanceof HTMLLinkElement && element.rel === 'stylesheet');

/** Once the page runs, it deals with what it loads later by itself. */
const hasBegun = (): boolean => 'APP' in window;

let isLost = false;
window.addEventListener(
  'error',
  ({ target }) => {
    if (isLost || hasBegun() || !isNeeded(target)) return;
    isLost = true;
    // The others would begin without it, and a host would be told that it can open documents.
    window.stop();
    void loadAnew();
  },
  true,
);
