import { createQueue } from '#pravik/common/base/queue.ts';
import { errorText } from './errors.ts';
import { Kvt } from './kvt/kvt.ts';
import { log, ROOT, state } from './state.ts';

type Listener = () => void;
const lostListeners: Listener[] = [];

/** Calls back whenever the worker is gone, and all that it held. */
export const onConverterLost = (listener: Listener): number => lostListeners.push(listener);

export const kvt = new Kvt(
  () => new Worker(new URL('./kvt/kvt-worker.ts', import.meta.url), { type: 'module' }),
  ROOT,
  {
    onState(kvtState) {
      state.kvt = kvtState;
    },
    onLost(error) {
      log(`the converter broke off: ${errorText(error)}`);
      for (const listener of lostListeners) listener();
    },
  },
);

/**
 * Everything that converts takes its turn: the fonts that one document brought stay until its work is done, and a worker
 * that breaks off takes only one document's work with it.
 */
export const converterTurn = createQueue();
