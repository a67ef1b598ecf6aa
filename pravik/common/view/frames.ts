/** Runs something with the next picture of the screen; where there is no screen, after the same time. */
export const nextFrame = (run: (time: number) => void): number =>
  typeof requestAnimationFrame === 'function'
    ? requestAnimationFrame(run)
    : Number(setTimeout(() => run(performance.now()), 16));

export const cancelFrame = (id: number): void =>
  typeof cancelAnimationFrame === 'function' ? cancelAnimationFrame(id) : clearTimeout(id);

/** Runs something once the next picture is on the screen; where nobody sees the page, soon. */
export function afterPaint(run: () => void): void {
  if (globalThis.document?.hidden) setTimeout(run);
  else nextFrame(() => setTimeout(run));
}

/** Runs something when the page has nothing else to do. Some browsers don't tell. */
export const whenIdle = (run: () => void): unknown =>
  typeof requestIdleCallback === 'function' ? requestIdleCallback(() => run()) : setTimeout(run, 200);
