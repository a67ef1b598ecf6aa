/** Milliseconds. Most documents are read or recorded in less, and at once. */
const sliceTime = 100;

/** Lets the page do what waits. Unlike a timer it is not slowed down where nobody sees the page. */
const pause = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** Takes steps in slices, between which the page goes on. Leaves the rest once `goesOn` says no, and answers false. */
export async function takeSteps(steps: Iterable<unknown>, goesOn: () => boolean = () => true): Promise<boolean> {
  let start = performance.now();
  for (const _ of steps) {
    if (performance.now() - start < sliceTime) continue;
    await pause();
    if (!goesOn()) return false;
    start = performance.now();
  }
  return true;
}
