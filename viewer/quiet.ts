import { open } from './state.ts';

// All pages share one thread: what nobody has asked for would hold up what somebody waits for.

/** Milliseconds without any input after which nobody is at work. */
const shortPause = 1000;
/** Milliseconds after which is looked again. */
const lookMs = 150;

/** What people do in a page. */
export const inputs = ['keydown', 'pointerdown', 'pointermove', 'wheel'] as const;

let lastInput = Number.NEGATIVE_INFINITY;
let awaited = 0;
/** Since when somebody waits. */
let awaitedSince = 0;
/** Milliseconds after which work is long: what people see goes on beside it. */
const longMs = 2000;

/** Notes when the person does something in the editor of the open document: no other page hears of it. */
export function followInput(page: Window): void {
  const note = (): void => {
    lastInput = performance.now();
  };
  for (const type of inputs) page.addEventListener(type, note, { capture: true, passive: true });
}

/** Work for which a person or a host waits. */
export async function whileAwaited<T>(work: Promise<T>): Promise<T> {
  if (awaited++ === 0) awaitedSince = performance.now();
  try {
    return await work;
  } finally {
    awaited--;
  }
}

/** Whether somebody has begun to wait for work that is usually soon done. */
export const isInHurry = (): boolean => awaited > 0 && performance.now() - awaitedSince < longMs;

/** Whether nobody waits for anything, nor is at work. */
export const isQuiet = (servesOpening = false): boolean =>
  awaited === 0 && performance.now() - lastInput >= shortPause && (servesOpening || open.readyWaiter === null);

/** Resolves when nobody waits for anything. Only what a document needs that opens just now goes on meanwhile. */
export async function untilQuiet(servesOpening = false): Promise<void> {
  while (!isQuiet(servesOpening)) await new Promise((resolve) => setTimeout(resolve, lookMs));
}
