import { writeParameters } from '#converter/parameters.ts';
import { formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import type {
  ConvertResult,
  Files,
  FontsResult,
  KvtMessage,
  KvtReply,
  KvtResults,
  LocalFontsResult,
} from './protocol.ts';

export interface ConvertRequest {
  /** Name and bytes of the input file. */
  name: string;
  data: Uint8Array;
  /** Name of the output file. */
  to: string;
  /** The output's format; without one the output's name tells it. */
  formatTo?: number;
  /** Extra files by their path in the working folder. */
  files?: Files;
  /** Buffers among the given bytes that the caller does not need any more: they travel instead of being copied. */
  transfer?: ArrayBuffer[];
}

export type KvtState = 'starting' | 'ready' | 'failed';

export interface KvtEvents {
  onState(state: KvtState): void;
  /** The worker is gone, and the fonts that it held with it. */
  onLost(error: Error): void;
}

interface Waiter {
  resolve(reply: KvtReply): void;
  reject(error: Error): void;
}

/** A worker with the requests that wait for it. */
interface Running {
  worker: Worker;
  waiting: Map<number, Waiter>;
  ready: Promise<unknown>;
  hasStarted: boolean;
}

const extensionPattern = /\.([^.]*)$/;

/**
 * The converter worker as the viewer sees it. A worker that broke off is replaced at once, one that could not even start
 * at the next request.
 */
export class Kvt {
  private running: Running | null = null;
  private lastId = 0;

  constructor(
    private readonly startWorker: () => Worker,
    private readonly base: string,
    private readonly events: KvtEvents,
  ) {}

  /** Starts the worker where none runs; resolves once it can convert. */
  get ready(): Promise<unknown> {
    this.running ??= this.start();
    return this.running.ready;
  }

  private start(): Running {
    const worker = this.startWorker();
    const running: Running = { worker, waiting: new Map(), ready: Promise.resolve(), hasStarted: false };
    this.events.onState('starting');
    worker.addEventListener('message', ({ data }: MessageEvent<KvtReply>) => {
      const waiter = running.waiting.get(data.id);
      running.waiting.delete(data.id);
      if (data.ok) {
        waiter?.resolve(data);
        return;
      }
      const error = Object.assign(new Error(data.error), { log: data.log });
      waiter?.reject(error);
      if (data.aborted) this.lose(running, error);
    });
    worker.addEventListener('error', (event) => {
      event.preventDefault();
      this.lose(running, new Error(event.message || 'the converter could not be loaded'));
    });
    const init = this.post(running, { type: 'init', base: this.base, threads: navigator.hardwareConcurrency }, []);
    running.ready = init.then(
      () => {
        running.hasStarted = true;
        this.events.onState('ready');
      },
      (error: Error) => {
        this.lose(running, error);
        throw error;
      },
    );
    // Whoever asks for the converter next hears of the failure.
    running.ready.catch(() => undefined);
    return running;
  }

  private lose(running: Running, error: Error): void {
    if (this.running !== running) return;
    this.running = null;
    running.worker.terminate();
    this.events.onLost(error);
    for (const waiter of running.waiting.values()) waiter.reject(error);
    running.waiting.clear();
    if (running.hasStarted) this.running = this.start();
    else this.events.onState('failed');
  }

  private post<M extends KvtMessage>(
    running: Running,
    message: M,
    transfer: ArrayBuffer[],
  ): Promise<KvtResults[M['type']]> {
    const id = ++this.lastId;
    return new Promise<KvtReply>((resolve, reject) => {
      running.worker.postMessage({ id, ...message }, transfer);
      running.waiting.set(id, { resolve, reject });
    }) as unknown as Promise<KvtResults[M['type']]>;
  }

  private async request<M extends KvtMessage>(
    message: M,
    transfer: ArrayBuffer[] = [],
  ): Promise<KvtResults[M['type']]> {
    await this.ready;
    // A worker can break off between its start and this moment.
    this.running ??= this.start();
    return this.post(this.running, message, transfer);
  }

  loadFonts(base: string, files: readonly string[]): Promise<FontsResult> {
    return this.request({ type: 'fonts', base, files });
  }

  setLocalFonts(files: Files): Promise<LocalFontsResult> {
    return this.request({ type: 'localFonts', files });
  }

  convert({ name, data, to, formatTo, files, transfer }: ConvertRequest): Promise<ConvertResult> {
    const paramsXml = writeParameters({
      input: `/working/${name}`,
      output: `/working/${to}`,
      formatTo: formatTo ?? formatOfExtension(extensionPattern.exec(to)?.[1] ?? '') ?? 0,
      fonts: '/working/fonts',
      themes: '/working/themes',
      media: '/working/media',
    });
    return this.request(
      { type: 'convert', inputName: name, input: data, paramsXml, outputName: to, ...(files && { files }) },
      transfer,
    );
  }
}
