/** Milliseconds between two questions to the server of the pages, and for its answer. */
const pauseMs = 3000;
const answerMs = 10_000;
/** The longest time between two tries where there is a connection. */
const longestPauseMs = 60_000;

async function hasConnection(): Promise<boolean> {
  // Pages that a host has on the device come from no server.
  if (!location.protocol.startsWith('http')) return true;
  if (!navigator.onLine) return false;
  const patience = new AbortController();
  const timer = setTimeout(() => patience.abort(), answerMs);
  try {
    // Whatever the server says, it is there.
    await fetch(location.href, { method: 'HEAD', cache: 'no-store', signal: patience.signal });
    return true;
  } catch {
    return false;
  } finally {
    clearTimeout(timer);
  }
}

/** Waits until the server of the pages can be reached. Answers whether there was anything to wait for. */
export async function connectionBack(onLost: () => void, signal: AbortSignal): Promise<boolean> {
  let isLost = false;
  while (!signal.aborted && !(await hasConnection())) {
    if (signal.aborted) break;
    if (!isLost) onLost();
    isLost = true;
    await new Promise((resolve) => {
      setTimeout(resolve, pauseMs);
      window.addEventListener('online', resolve, { once: true });
    });
  }
  return isLost;
}

/** How often something is loaded that does not come though there is a connection. */
const mostTries = 2;

/** Loads something. What got lost with the connection comes when that is back, and what a bad one breaks off at the next try. */
export async function loadPatiently(
  load: () => Promise<unknown>,
  isLost: (error: unknown) => boolean,
  onLost: () => void,
  signal: AbortSignal,
): Promise<void> {
  for (let left = mostTries; ; ) {
    try {
      await load();
      return;
    } catch (error) {
      if (!isLost(error)) throw error;
      left = (await connectionBack(onLost, signal)) ? mostTries : left - 1;
      if (left === 0) throw error;
    }
  }
}

/** Runs something again until it works: whenever the connection is back, and where there is one, ever more rarely. */
export async function persist(run: () => Promise<boolean>, signal: AbortSignal): Promise<void> {
  for (let wait = pauseMs; !signal.aborted; wait = Math.min(wait * 2, longestPauseMs)) {
    if (!(await connectionBack(() => undefined, signal))) await new Promise((resolve) => setTimeout(resolve, wait));
    if (signal.aborted || (await run())) return;
  }
}

/**
 * Loads a part without which something would go wrong in silence, however often that takes. `onLate` hears that it does not
 * come at once. Null once nobody waits for it any more.
 */
export async function loadUntilThere<Part>(
  load: () => Promise<Part | null>,
  onLate: () => void,
  signal = new AbortController().signal,
): Promise<Part | null> {
  let part: Part | null = null;
  const run = async (): Promise<boolean> => {
    try {
      part = await load();
    } catch (error) {
      console.warn('A part of the page has not come:', error);
    }
    return part !== null;
  };
  if ((await run()) || signal.aborted) return part;
  onLate();
  await persist(run, signal);
  return part;
}
