import { SureWorker } from '../../common/base/SureWorker.ts';
import { ToldError } from '../../common/base/ToldError.ts';
import type { PdfMethod, PdfMethods } from './pdfMethods.ts';
import type { PdfTrouble } from './types.ts';
import type { PdfReply, PdfRequest } from './worker.ts';

/** What went wrong with a file, in a plain sentence. */
export class PdfError extends ToldError {
  constructor(
    readonly trouble: PdfTrouble | undefined,
    detail: string,
  ) {
    super(trouble ? troubles[trouble] : detail);
  }
}

const troubles: Readonly<Record<PdfTrouble, string>> = {
  password: 'The file is protected by a password.',
  damaged: 'The file is damaged and cannot be opened.',
  large: 'The file is too large for this device.',
};

interface Waiter {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** What reads, paints and writes PDF files. */
export interface PdfLibrary {
  ask<Method extends PdfMethod>(
    method: Method,
    parameters: Parameters<PdfMethods[Method]>,
    transfer?: Transferable[],
  ): Promise<Awaited<ReturnType<PdfMethods[Method]>>>;
  end(): void;
}

/** Milliseconds after which the library is taken for stuck. It does one thing after the other. */
const longest: Readonly<Partial<Record<PdfMethod, number>>> = { open: 60_000, unlock: 60_000, change: 600_000 };
const usualLongest = 30_000;

interface Request extends Waiter {
  readonly id: number;
  readonly method: PdfMethod;
  readonly parameters: readonly unknown[];
  readonly transfer: Transferable[];
}

/** What changes a page for good: it is done again in a new worker. */
const lasting: readonly PdfMethod[] = ['setField', 'setNote'];

/**
 * The library in a worker, as a page sees it. A damaged page can keep it busy for ever, or break it: then a new worker
 * goes on with all that was asked but this.
 */
export class PdfWorker implements PdfLibrary {
  private worker = this.start();
  private readonly waiting: Request[] = [];
  private readonly changes = new Map<string, readonly [PdfMethod, readonly unknown[]]>();
  private readonly opened = new Set<number>();
  private isReplaced = false;
  private lastId = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private ended: PdfError | null = null;

  /** Files are opened again from what this gives, by their numbers. */
  constructor(private readonly readAgain?: (number: number) => Promise<Uint8Array>) {}

  private start(): SureWorker<PdfReply> {
    return new SureWorker(
      () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
      (reply) => this.onReply(reply),
      (event) => {
        event.preventDefault();
        this.end(new PdfError(undefined, 'What reads PDF files could not be loaded.'));
      },
    );
  }

  ask<Method extends PdfMethod>(
    method: Method,
    parameters: Parameters<PdfMethods[Method]>,
    transfer: Transferable[] = [],
  ): Promise<Awaited<ReturnType<PdfMethods[Method]>>> {
    if (this.ended) return Promise.reject(this.ended);
    if (lasting.includes(method)) this.changes.set(`${method} ${parameters.slice(0, 3).join()}`, [method, parameters]);
    return new Promise((resolve, reject) => {
      const id = ++this.lastId;
      const answer = resolve as (result: unknown) => void;
      this.waiting.push({ id, method, parameters, transfer, resolve: answer, reject });
      if (this.waiting.length === 1 && !this.isReplaced) this.sendNext();
    });
  }

  /** The library gets one request at a time, so that it is known which one it does not come back from. */
  private sendNext(): void {
    clearTimeout(this.timer);
    const [next] = this.waiting;
    if (!next) return;
    const { id, method, parameters, transfer } = next;
    this.worker.postMessage({ id, method, parameters } satisfies PdfRequest, transfer);
    this.timer = setTimeout(() => void this.replace(), longest[method] ?? usualLongest);
  }

  private onReply({ id, result, error, trouble, isBroken }: PdfReply): void {
    if (this.waiting[0]?.id !== id) return;
    if (isBroken) {
      void this.replace();
      return;
    }
    const { resolve, reject, method, parameters } = this.waiting.shift()!;
    if (method === 'open' && error === undefined) this.opened.add(Number(parameters[0]));
    if (error === undefined) resolve(result);
    else reject(new PdfError(trouble, error));
    this.sendNext();
  }

  /** Goes on with a new worker, without the request that the old one did not answer. */
  private async replace(): Promise<void> {
    clearTimeout(this.timer);
    this.worker.terminate();
    this.isReplaced = true;
    this.waiting.shift()?.reject(new PdfError('damaged', ''));
    const { readAgain } = this;
    const files = readAgain ? [...this.opened] : [];
    try {
      const opened = await Promise.all(files.map(async (number) => [number, await readAgain!(number)] as const));
      if (this.ended) return;
      this.worker = this.start();
      const again = [
        ...opened.map(([number, bytes]) => this.request('open', [number, bytes], [bytes.buffer as ArrayBuffer])),
        ...Array.from(this.changes.values(), ([method, parameters]) => this.request(method, parameters)),
      ];
      this.waiting.unshift(...again);
      this.isReplaced = false;
      this.sendNext();
    } catch (error) {
      this.end(new PdfError(undefined, String(error)));
    }
  }

  /** A request whose answer nobody waits for. */
  private request(method: PdfMethod, parameters: readonly unknown[], transfer: Transferable[] = []): Request {
    return { id: ++this.lastId, method, parameters, transfer, resolve() {}, reject() {} };
  }

  end(error = new PdfError(undefined, 'ended')): void {
    this.ended = error;
    clearTimeout(this.timer);
    this.worker.terminate();
    for (const { reject } of this.waiting.splice(0)) reject(error);
  }
}
