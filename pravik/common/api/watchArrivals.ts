import { stagePrefix } from './openingStages.ts';

/** No single file takes longer, however slow the network is. */
const longestFile = 10 * 60_000;
/** How often is looked after a page of which it is soon known that nothing will come of it. */
const lookMs = 2000;

declare global {
  interface Window {
    /** A script of the page is missing or has ended with an error. */
    hasBrokenScript?: boolean;
  }
}

/** Has a page tell those who watch it of scripts that will never do their work. */
export function noteBrokenScripts(): void {
  const note = (event: Event): void => {
    const { target } = event;
    // Browsers tell of some things that harm nothing, as of sizes that change twice, and add scripts of their own.
    if (event instanceof ErrorEvent && !(event.error && event.filename.startsWith(location.origin))) return;
    if (target === window || target instanceof HTMLScriptElement) window.hasBrokenScript = true;
  };
  // What an element fails to load is heard of on the way down only.
  window.addEventListener('error', note, true);
  window.addEventListener('unhandledrejection', note);
}

/** What a page has got so far, on its own clock. */
function arrivalsOf({ performance, location, document, hasBrokenScript = false }: Window): {
  quietTime: number;
  isIncomplete: boolean;
  isDead: boolean;
} {
  const [address] = location.href.split('#');
  const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // A page that watches itself asks for its own address: the answer is none of its files.
  const files = entries.filter(({ name }) => name.split('#')[0] !== address);
  const last = files.reduce((latest, { responseEnd }) => Math.max(latest, responseEnd), 0);
  const isMissing = files.some(
    ({ initiatorType, responseStatus = 0 }) =>
      responseStatus >= 400 && ['script', 'link', 'other'].includes(initiatorType),
  );
  const isIncomplete = isMissing || hasBrokenScript;
  // A page is complete once its scripts have run. An application that is alive has said so by then.
  const hasRun = address !== 'about:blank' && document.readyState === 'complete';
  const isMute = performance.getEntriesByName(`${stagePrefix}frame`).length === 0;
  return { quietTime: performance.now() - last, isIncomplete, isDead: hasRun && (isIncomplete || isMute) };
}

/** Whether the server of a page still answers, with whatever. */
async function isServerThere(address: string, patience: number): Promise<boolean> {
  try {
    await fetch(address, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(patience) });
    return true;
  } catch {
    return false;
  }
}

/**
 * Gives a page up that has got no file for so many milliseconds; for fewer of them where its scripts have run in vain.
 * Browsers tell of a file only once all of it is there, which takes minutes on a slow network: as long as the server
 * answers, it is on its way. The answer ends the watch.
 */
export function watchArrivals(
  page: () => Window | null,
  patience: number,
  giveUp: (isDead: boolean) => void,
  patienceWithDead = patience,
): () => void {
  let alarm: ReturnType<typeof setTimeout> | undefined;
  let hasEnded = false;
  const lookAgain = patienceWithDead < patience ? lookMs : patience;
  const stop = (): void => {
    hasEnded = true;
    clearTimeout(alarm);
  };
  const look = async (): Promise<void> => {
    const watched = page();
    const { quietTime, isIncomplete, isDead } = watched
      ? arrivalsOf(watched)
      : { quietTime: longestFile, isIncomplete: true, isDead: true };
    let left = (isDead ? patienceWithDead : patience) - quietTime;
    if (left <= 0 && !isIncomplete && !isDead && quietTime < longestFile) {
      if (await isServerThere(watched!.location.href, patience)) left = patience;
    }
    if (hasEnded) return;
    if (left > 0) alarm = setTimeout(() => void look(), Math.min(left, lookAgain));
    else {
      stop();
      giveUp(isDead);
    }
  };
  alarm = setTimeout(() => void look(), Math.min(patience, lookAgain));
  return stop;
}
