import { rootOfPages } from '../../common/base/rootOfPages.ts';
import type { SignOfLife } from '../../common/base/signOfLife.ts';
import type { SandboxAnswer, SandboxQuestion } from './sandboxMessages.ts';

/** How long a function may take. */
const mostMs = 5000;
/** Browsers lose a worker now and then, without a word. So many times another one gets the same questions. */
const mostLost = 2;

interface Waiting {
  readonly question: SandboxQuestion;
  readonly resolve: (answer: SandboxAnswer) => void;
  timer?: ReturnType<typeof setTimeout>;
}
type Asked<Question> = Question extends unknown ? Omit<Question, 'id'> : never;

/**
 * Runs scripts that came with a workbook, in a worker of a frame that reaches neither the page nor the network. One that
 * takes too long is ended, and the others begin anew without it.
 */
export class FunctionSandbox {
  private frame: HTMLIFrameElement | null = null;
  private port: MessagePort | null = null;
  private readonly waiting = new Map<number, Waiting>();
  /** Scripts that have run: a new frame needs them again. */
  private readonly scripts: SandboxQuestion[] = [];
  private lastId = 0;
  /** Whether the worker has said that it runs. */
  private isThere = false;
  /** How many did not. */
  private lost = 0;

  async run(script: string): Promise<SandboxAnswer> {
    const answer = await this.ask({ script });
    if (!answer.hasFailed) this.scripts.push({ id: answer.id, script });
    return answer;
  }

  call(name: string, args: readonly unknown[]): Promise<SandboxAnswer> {
    return this.ask({ name, args });
  }

  private ask(asked: Asked<SandboxQuestion>): Promise<SandboxAnswer> {
    const question = { ...asked, id: ++this.lastId } as SandboxQuestion;
    return new Promise((resolve) => {
      const waiting: Waiting = { question, resolve };
      this.waiting.set(question.id, waiting);
      if (!this.frame) this.start();
      else if (this.port) this.send(waiting);
    });
  }

  private start(): void {
    const frame = document.createElement('iframe');
    frame.setAttribute('sandbox', 'allow-scripts');
    frame.hidden = true;
    frame.src = new URL('ombrel/apps/common/function-sandbox.html', rootOfPages()).href;
    frame.addEventListener('load', () => this.connect(frame), { once: true });
    document.body.append(frame);
    this.frame = frame;
  }

  private connect(frame: HTMLIFrameElement): void {
    if (frame !== this.frame) return;
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }: MessageEvent<SandboxAnswer | SignOfLife>) => {
      this.isThere = true;
      if ('id' in data) this.take(data);
    };
    // A frame without an origin can be named by no address.
    frame.contentWindow?.postMessage(null, '*', [port2]);
    this.port = port1;
    for (const question of this.scripts) port1.postMessage(question);
    for (const waiting of this.waiting.values()) this.send(waiting);
  }

  private send(waiting: Waiting): void {
    this.port?.postMessage(waiting.question);
    waiting.timer = setTimeout(() => this.giveUp(waiting), mostMs);
  }

  private take(answer: SandboxAnswer): void {
    const waiting = this.waiting.get(answer.id);
    if (!waiting) return;
    clearTimeout(waiting.timer);
    this.waiting.delete(answer.id);
    waiting.resolve(answer);
  }

  /** One that was asked before may have kept this one waiting: the first gets no answer, the others are asked again. */
  private giveUp({ question }: Waiting): void {
    const [first] = this.waiting.keys();
    if (this.isThere || ++this.lost > mostLost) this.take({ id: first ?? question.id, hasFailed: true });
    for (const { timer } of this.waiting.values()) clearTimeout(timer);
    this.leave();
    if (this.waiting.size > 0) this.start();
  }

  private leave(): void {
    this.port?.close();
    this.port = null;
    this.frame?.remove();
    this.frame = null;
    this.isThere = false;
  }

  end(): void {
    for (const { timer } of this.waiting.values()) clearTimeout(timer);
    this.waiting.clear();
    this.leave();
  }
}
