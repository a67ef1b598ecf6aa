import { Turns } from '#pravik/cell/calculation/Turns.ts';

/** Milliseconds: longer than any work may keep the page, and shorter than any takes until it is given up. */
const leap = 110;

/** Each look at the clock is late there: all work leaves the page its turn as soon as it can, and goes on with the next one. */
export async function hurried<Result>(work: () => Promise<Result>): Promise<Result> {
  const { now } = performance;
  const { setTimeout: wait } = globalThis;
  Object.assign(globalThis, { setTimeout: (run: () => void) => wait(run) });
  let time = now.call(performance);
  performance.now = () => (time += leap);
  try {
    return await work();
  } finally {
    performance.now = now;
    globalThis.setTimeout = wait;
  }
}

export const nextTurn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

let turnsAreShort = false;
const { get: isDue } = Object.getOwnPropertyDescriptor(Turns.prototype, 'isDue')!;
Object.defineProperty(Turns.prototype, 'isDue', {
  get(this: Turns) {
    return turnsAreShort ? this['end'] !== Number.POSITIVE_INFINITY : isDue!.call(this);
  },
});

/** Lets work on cells leave the page its turn as soon as it can, or not. */
export function hurryTurns(areShort: boolean): void {
  turnsAreShort = areShort;
}
