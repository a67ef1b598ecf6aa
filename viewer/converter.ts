import { createQueue } from '#pravik/common/base/queue.ts';
import { errorText } from './errors.ts';
import { Kvt } from './kvt/kvt.ts';
import { log, ROOT, state } from './state.ts';

type Listener = () => void;
const lostListeners: Listener[] = [];

/** Calls back whenever the worker is gone, and all that it held. */
export const onConverterLost = (listener: Listener): number => lostListeners.push(listener);

declare global {
  interface Window {
    /** The first one runs before the page's modules have come. */
    earlyWorker?: Worker | null;
  }
}

function startWorker(): Worker {
  const { earlyWorker } = window;
  window.earlyWorker = null;
  return earlyWorker ?? new Worker(new URL('./kvt/kvt-worker.ts', import.meta.url), { type: 'module' });
}
const logLost = (error: Error): void => log(`the converter broke off: ${errorText(error)}`);

export const kvt = new Kvt(startWorker, ROOT, {
  onState(kvtState) {
    state.kvt = kvtState;
  },
  onLost(error) {
    logLost(error);
    for (const listener of lostListeners) listener();
  },
});

/**
 * Everything that converts takes its turn: the fonts that one document brought stay until its work is done, and a worker
 * that breaks off takes only one document's work with it.
 */
export const converterTurn = createQueue();

/** The PDFs that are written, or wait for it. */
let pdfs = 0;
/** Makes files while a PDF is written, which takes minutes for a long document. */
const helper = new Kvt(startWorker, ROOT, { onState: () => undefined, onLost: logLost });
const fileTurns = createQueue();

/** Without a connection, there may be no second converter, or nobody says so: the PDF may be over before. */
const hasHelper = (): Promise<boolean> =>
  Promise.race([
    helper.ready.then(
      () => true,
      () => false,
    ),
    converterTurn(async () => false),
  ]);

/** The making of a file, which waits for no PDF. Files are made in the order in which they were asked for. */
export const fileTurn = <T>(task: (converter: Kvt) => Promise<T>): Promise<T> =>
  fileTurns(async () => (pdfs > 0 && (await hasHelper()) ? task(helper) : converterTurn(() => task(kvt))));

/** Milliseconds after which a PDF is a long one. Beside others, a second converter would only take the processor. */
const longMs = 2000;

/** The writing of a PDF. Who saves meanwhile finds another converter ready, if it takes long: the page may be about to end. */
export async function pdfTurn<T>(task: () => Promise<T>): Promise<T> {
  pdfs++;
  const timer = setTimeout(() => void helper.ready, longMs);
  try {
    return await converterTurn(task);
  } finally {
    clearTimeout(timer);
    pdfs--;
    void fileTurns(async () => pdfs === 0 && helper.stop());
  }
}
