/** Runs something with the next picture of the screen; where there is no screen, after the same time. */
export const nextFrame = (run: (time: number) => void): number =>
  typeof requestAnimationFrame === 'function'
    ? requestAnimationFrame(run)
    : Number(setTimeout(() => run(performance.now()), 16));

export const cancelFrame = (id: number): void =>
  typeof cancelAnimationFrame === 'function' ? cancelAnimationFrame(id) : clearTimeout(id);
