import type { SignOfLife } from './signOfLife.ts';

/**
 * Milliseconds after which another worker starts beside one that has not said anything; each further one waits twice as long.
 * On a slow network or a busy phone all of them may still come.
 */
const firstPause = 5000;

interface Sent {
  readonly message: unknown;
  readonly transfer: Transferable[];
}

/**
 * A worker that comes. On a busy machine browsers lose one now and then: its script never runs, and no error tells. Then
 * another one takes its place and is told the same. Every worker gives a sign of life as soon as its script runs.
 */
export class SureWorker<Answer> {
  private running: Worker | null = null;
  /** Those that may still come, and how many messages each has got. */
  private readonly coming = new Map<Worker, number>();
  private readonly sent: Sent[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;
  private hasFailed = false;

  constructor(
    private readonly create: () => Worker,
    private readonly onMessage: (answer: Answer) => void,
    private readonly onError: (event: ErrorEvent) => void,
  ) {
    this.start(firstPause);
  }

  private start(pause: number): void {
    const worker = this.create();
    this.coming.set(worker, 0);
    worker.addEventListener('message', ({ data }: MessageEvent<Answer | SignOfLife>) => this.hear(worker, data));
    worker.addEventListener('error', (event) => this.lose(worker, event));
    this.tell(worker);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.start(pause * 2), pause);
  }

  postMessage(message: unknown, transfer: Transferable[] = []): void {
    if (this.running) {
      this.running.postMessage(message, transfer);
      return;
    }
    this.sent.push({ message, transfer });
    for (const worker of this.coming.keys()) this.tell(worker);
  }
  /** What can be given away only once waits until it is known to whom. */
  private tell(worker: Worker): void {
    const told = this.coming.get(worker) ?? 0;
    const end = this.sent.findIndex(({ transfer }) => transfer.length > 0 && worker !== this.running);
    const next = this.sent.slice(told, end < 0 ? undefined : end);
    this.coming.set(worker, told + next.length);
    for (const { message, transfer } of next) worker.postMessage(message, transfer);
  }

  private hear(worker: Worker, data: Answer | SignOfLife): void {
    const isFirst = !this.running && this.coming.has(worker);
    if (isFirst) this.choose(worker);
    if (worker !== this.running) return;
    // Who started it early may have missed the sign: then an answer comes first.
    if (!isFirst || !(data as Partial<SignOfLife>).isAlive) this.onMessage(data as Answer);
  }
  private choose(worker: Worker): void {
    clearTimeout(this.timer);
    this.running = worker;
    this.tell(worker);
    this.sent.length = 0;
    for (const other of this.coming.keys()) if (other !== worker) other.terminate();
    this.coming.clear();
  }

  private lose(worker: Worker, event: ErrorEvent): void {
    // Another one may have been sooner.
    if (worker !== this.running && !this.coming.delete(worker)) return;
    if (this.running || (this.hasFailed && !this.coming.size)) {
      clearTimeout(this.timer);
      this.onError(event);
      return;
    }
    event.preventDefault();
    if (this.coming.size > 0) return;
    // What got lost on its way may come now.
    this.hasFailed = true;
    this.start(firstPause);
  }

  terminate(): void {
    clearTimeout(this.timer);
    this.running?.terminate();
    for (const worker of this.coming.keys()) worker.terminate();
    this.coming.clear();
  }
}
