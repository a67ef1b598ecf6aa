/** Runs something with the next picture of the screen; where there is no screen, after the same time. */
export const nextFrame = (run: (time: number) => void): number =>
  typeof requestAnimationFrame === 'function'
    ? requestAnimationFrame(run)
    : Number(setTimeout(() => run(performance.now()), 16));

export const cancelFrame = (id: number): void =>
  typeof cancelAnimationFrame === 'function' ? cancelAnimationFrame(id) : clearTimeout(id);

/** Lets the page do what waits. Unlike a timer it is not slowed down where nobody sees the page. */
export const pause = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** Milliseconds after which a picture no longer comes: a frame out of sight, or a page that was left meanwhile, has none. */
const longestFrame = 1000;

/** Tells at once that the next picture is on the screen; where nobody sees the page, soon. */
export function onPainted(tell: () => void): void {
  if (globalThis.document?.hidden) {
    setTimeout(tell);
    return;
  }
  let isTold = false;
  const tellOnce = (): void => {
    if (isTold) return;
    isTold = true;
    clearTimeout(late);
    tell();
  };
  const late = setTimeout(tellOnce, longestFrame);
  nextFrame(() => void pause().then(tellOnce));
}

/** Runs something that can wait until the next picture is on the screen. */
export const afterPaint = (run: () => void): void => onPainted(() => setTimeout(run));

/**
 * Runs something when the page has nothing else to do, or after so many milliseconds all the same. Some browsers don't tell.
 */
export const whenIdle = (run: () => void, latest?: number): unknown =>
  typeof requestIdleCallback === 'function'
    ? requestIdleCallback(() => run(), latest === undefined ? {} : { timeout: latest })
    : setTimeout(run, 200);
