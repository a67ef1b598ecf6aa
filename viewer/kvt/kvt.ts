import { type TextChoice, writeParameters } from '#converter/parameters.ts';
import { formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { SureWorker } from '#pravik/common/base/SureWorker.ts';
import type { SignOfLife } from '#pravik/common/base/signOfLife.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import type { FontFiles, PictureText } from '#pravik/common/graphics/print/UsedFonts.ts';
import { converterNotLoadedText } from '../errors.ts';
import type {
  ConvertMessage,
  ConvertResult,
  DecryptResult,
  ExpectedFonts,
  Files,
  FontsResult,
  KvtMessage,
  KvtReply,
  KvtResults,
  LocalFontsResult,
  Readable,
} from './protocol.ts';

export interface ConvertRequest {
  /** Name and bytes of the input file. */
  name: string;
  data: Readable;
  /** Name of the output file. */
  to: string;
  /** The output's format; without one the output's name tells it. */
  formatTo?: number;
  /** Extra files by their path in the working folder. */
  files?: ReadonlyMap<string, Readable>;
  /** Brings the rest of a print stream, as the worker's message tells. */
  more?: MessagePort | undefined;
  /** Buffers among the given bytes that the caller does not need any more: they travel instead of being copied. */
  transfer?: ArrayBuffer[];
  /** Ends the conversion, and the worker with it: nothing else stops one. */
  signal?: AbortSignal | undefined;
  /** How the input and the output are treated on their way, as the worker's message tells. */
  prepare?: ConvertMessage['prepare'];
  restore?: ConvertMessage['restore'];
  password?: string | undefined;
  /** How an input of plain text is read. */
  text?: TextChoice | undefined;
  /** Hears early of the fonts that an input will ask for first, where that is prepared. */
  onFonts?: ((fonts: readonly NamedFace[]) => void) | undefined;
}

export type KvtState = 'starting' | 'ready' | 'failed';

export interface KvtEvents {
  onState(state: KvtState): void;
  /** The worker is gone, and the fonts that it held with it. */
  onLost(error: Error): void;
}

/** The worker ended while it was at work. Another one may do better. */
export class ConverterLost extends Error {}

/** Seconds without a sign of life after which a worker that converts is taken for stuck. */
const longestSilence = 15;

interface Waiter {
  onFonts?: ConvertRequest['onFonts'];
  resolve(reply: KvtReply): void;
  reject(error: Error): void;
}

/** A worker with the requests that wait for it. */
interface Running {
  worker: SureWorker<KvtReply | SignOfLife | ExpectedFonts>;
  waiting: Map<number, Waiter>;
  ready: Promise<unknown>;
  hasStarted: boolean;
  /** Conversions that go on, and how many seconds ago the worker was last heard of. */
  conversions: number;
  silence: number;
  watch?: ReturnType<typeof setInterval>;
}

const extensionPattern = /\.([^.]*)$/;

/**
 * The converter worker as the viewer sees it. A worker that broke off is replaced at once, one that could not even start
 * at the next request.
 */
export class Kvt {
  private running: Running | null = null;
  private lastId = 0;
  private readsAhead = false;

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
    const running: Running = {
      worker: new SureWorker(
        this.startWorker,
        (data) => this.hear(running, data),
        (event) => {
          event.preventDefault();
          this.lose(running, new ConverterLost(event.message || converterNotLoadedText));
        },
      ),
      waiting: new Map(),
      ready: Promise.resolve(),
      hasStarted: false,
      conversions: 0,
      silence: 0,
    };
    this.events.onState('starting');
    const init = this.post(running, { type: 'init', base: this.base, threads: navigator.hardwareConcurrency }, []);
    running.ready = init.then(
      () => {
        running.hasStarted = true;
        this.events.onState('ready');
        if (this.readsAhead) this.haveReadAhead(running);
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

  private hear(running: Running, data: KvtReply | SignOfLife | ExpectedFonts): void {
    running.silence = 0;
    if ('isAlive' in data) return;
    const waiter = running.waiting.get(data.id);
    if ('fonts' in data) {
      waiter?.onFonts?.(data.fonts);
      return;
    }
    running.waiting.delete(data.id);
    if (data.ok) {
      waiter?.resolve(data);
      return;
    }
    const error = Object.assign(new (data.aborted ? ConverterLost : Error)(data.error), { log: data.log });
    waiter?.reject(error);
    if (data.aborted) this.lose(running, error);
  }

  /** Ends the worker, for which nobody waits: the next request starts another one. */
  stop(): void {
    this.running?.worker.terminate();
    this.running = null;
  }

  private lose(running: Running, error: Error): void {
    if (this.running !== running) return;
    this.running = null;
    clearInterval(running.watch);
    running.worker.terminate();
    this.events.onLost(error);
    for (const waiter of running.waiting.values()) waiter.reject(error);
    running.waiting.clear();
    if (running.hasStarted) this.running = this.start();
    else this.events.onState('failed');
  }

  /** Counts the seconds in which a worker that converts says nothing. Those in which the page itself sleeps do not count. */
  private watch(running: Running, change: 1 | -1): void {
    running.conversions += change;
    if (running.conversions === 0) {
      clearInterval(running.watch);
      delete running.watch;
      return;
    }
    if (running.watch !== undefined) return;
    running.silence = 0;
    running.watch = setInterval(() => {
      if (++running.silence > longestSilence) {
        this.lose(running, new ConverterLost('The file could not be read: the conversion got stuck.'));
      }
    }, 1000);
  }

  private post<M extends KvtMessage>(
    running: Running,
    message: M,
    transfer: Transferable[],
    onFonts?: ConvertRequest['onFonts'],
  ): Promise<KvtResults[M['type']]> {
    const id = ++this.lastId;
    return new Promise<KvtReply>((resolve, reject) => {
      running.worker.postMessage({ id, ...message }, transfer);
      running.waiting.set(id, { resolve, reject, onFonts });
    }) as unknown as Promise<KvtResults[M['type']]>;
  }

  private async worker(): Promise<Running> {
    await this.ready;
    // A worker can break off between its start and this moment.
    this.running ??= this.start();
    return this.running;
  }

  private async request<M extends KvtMessage>(message: M): Promise<KvtResults[M['type']]> {
    return this.post(await this.worker(), message, []);
  }

  /**
   * Has the worker get what no document has needed yet, so that it is there at once, and when the network is not. Whatever a
   * person waits for comes before that.
   */
  readAhead(): void {
    if (this.readsAhead) return;
    this.readsAhead = true;
    if (this.running?.hasStarted) this.haveReadAhead(this.running);
  }

  /** Has the worker get what makes a PDF, while the pages are still recorded for it. */
  async expectPdf(): Promise<void> {
    if (!this.running?.hasStarted) return;
    // Who makes a PDF hears of a failure.
    await this.post(this.running, { type: 'readAhead', formats: ['pdf'] }, []).catch(() => undefined);
  }

  private haveReadAhead(running: Running): void {
    // A worker that takes its place does it, too.
    this.post(running, { type: 'readAhead' }, []).catch(() => undefined);
  }

  loadFonts(base: string, files: readonly string[], held?: FontFiles): Promise<FontsResult> {
    return this.request({ type: 'fonts', base, files, held });
  }

  setLocalFonts(files: Files): Promise<LocalFontsResult> {
    return this.request({ type: 'localFonts', files });
  }

  async drawnTexts(pictures: readonly Readable[]): Promise<readonly PictureText[]> {
    return (await this.request({ type: 'drawnTexts', pictures })).texts;
  }

  decrypt(input: Uint8Array, password: string): Promise<DecryptResult> {
    return this.request({ type: 'decrypt', input, password });
  }

  async convert(request: ConvertRequest): Promise<ConvertResult> {
    const {
      name,
      data,
      to,
      formatTo,
      files,
      more,
      transfer = [],
      signal,
      prepare,
      restore,
      password,
      text,
      onFonts,
    } = request;
    const paramsXml = writeParameters({
      input: `/working/${name}`,
      output: `/working/${to}`,
      formatTo: formatTo ?? formatOfExtension(extensionPattern.exec(to)?.[1] ?? '') ?? 0,
      fonts: '/working/fonts',
      themes: '/working/themes',
      media: '/working/media',
      text,
    });
    const running = await this.worker();
    signal?.throwIfAborted();
    const end = (): void => this.lose(running, signal!.reason as Error);
    signal?.addEventListener('abort', end);
    this.watch(running, 1);
    try {
      return await this.post(
        running,
        {
          type: 'convert',
          inputName: name,
          input: data,
          paramsXml,
          outputName: to,
          ...(files && { files }),
          ...(more && { more }),
          ...(prepare && { prepare }),
          ...(restore && { restore }),
          ...(password !== undefined && { password }),
        },
        more ? [...transfer, more] : transfer,
        onFonts,
      );
    } finally {
      signal?.removeEventListener('abort', end);
      if (this.running === running) this.watch(running, -1);
    }
  }
}
