import { g_inputContext } from '../../base/globals.ts';

let waiting: (() => void)[] = [];

/** Runs a function once the input context exists. */
export function inputMethodAddInitEvent(run: () => void): void {
  if (g_inputContext) run();
  else waiting.push(run);
}

/** Runs what waited for the input context. */
export function callInitEvents(): void {
  const events = waiting;
  waiting = [];
  for (const run of events) run();
}
