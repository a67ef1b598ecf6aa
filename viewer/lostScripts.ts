// The first script of the page. Where one of the others gets lost on its way, nothing would ever open here, and nobody say so:
// the page is loaded anew as soon as its server answers.
import { connectionBack } from '#pravik/common/base/connection.ts';
import { ownLanguage } from './ownWords.ts';

/** Milliseconds before the first try; each further one waits twice as long. */
const firstPause = 500;
const longestPause = 60_000;
/** After so many loads in vain, people hear what they wait for. */
const quietLoads = 2;

function tell(): void {
  const body = document.createElement('body');
  body.textContent = ownLanguage().startsWith('ru')
    ? 'Часть этой страницы не загрузилась. Она загрузится снова сама, как только это удастся.'
    : 'Parts of this page have not come. It loads again by itself as soon as they can be had.';
  // The page may have ended before its own began, and its styles may be what is missing.
  document.body = body;
}

/** That outlives the page. */
const stateOf = (): { loads?: number } | null => history.state as { loads?: number } | null;

async function loadAnew(): Promise<void> {
  const state = stateOf();
  const loads = (state?.loads ?? 0) + 1;
  if (loads > quietLoads) tell();
  await new Promise((resolve) => setTimeout(resolve, Math.min(firstPause * 2 ** loads, longestPause)));
  await connectionBack(tell, new AbortController().signal);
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

// The next loss has nothing to do with earlier ones.
window.addEventListener('load', () => {
  if (hasBegun() && stateOf()?.loads) history.replaceState({ ...stateOf(), loads: 0 }, '');
});
