// Long work tells whoever waits for it that it goes on. Only a worker has somebody who waits.

/** What a worker says as soon as its script runs, and while it is at work. */
export interface SignOfLife {
  readonly isAlive: true;
}
export const lifeSign: SignOfLife = { isAlive: true };

let tell: (() => void) | null = null;
let steps = 0;
let told = 0;

/** Milliseconds between two signs. */
const pause = 500;
/** Asking for the time costs more than a step does. */
const stepsPerLook = 0x3ff;

export function setSignOfLife(listener: (() => void) | null): void {
  tell = listener;
}

/** To be called at each small step of a conversion. */
export function signOfLife(): void {
  if (tell !== null && (++steps & stepsPerLook) === 0) signOfLongWork();
}

/** To be called between steps that take long themselves, as those of large pictures do. */
export function signOfLongWork(): void {
  if (tell === null) return;
  const now = performance.now();
  if (now - told < pause) return;
  told = now;
  tell();
}

/** Waits for something from the network, which may take longer than any computation may be silent. */
export async function waitAlive<T>(work: Promise<T>): Promise<T> {
  const signs = setInterval(() => tell?.(), pause);
  try {
    return await work;
  } finally {
    clearInterval(signs);
  }
}
