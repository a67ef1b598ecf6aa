/** Milliseconds: longer than any work may keep the page, and shorter than any takes until it is given up. */
const leap = 110;

/** Each look at the clock is late there: all work leaves the page its turn as soon as it can. */
export async function hurried<Result>(work: () => Promise<Result>): Promise<Result> {
  const { now } = performance;
  let time = now.call(performance);
  performance.now = () => (time += leap);
  try {
    return await work();
  } finally {
    performance.now = now;
  }
}

export const nextTurn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
