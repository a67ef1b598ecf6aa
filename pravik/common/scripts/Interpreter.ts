import variant from '@jitl/quickjs-wasmfile-release-sync';
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  type QuickJSWASMModule,
  Scope,
} from 'quickjs-emscripten-core';
import { readAsset } from '../base/readAsset.ts';
import { setScriptLog } from '../builder/run.ts';
import { descriptionOf, isDeclared, Wrapper, wrapperClasses } from '../builder/wrapper.ts';
import { marks, prelude } from './prelude.ts';

// Scripts come with files, from hosts and from plug-ins. They run in an interpreter of their own: they see the language,
// the document by its wrappers and nothing else, and end when their time or their memory does.

export interface ScriptLimits {
  /** Milliseconds. */
  readonly time?: number;
  readonly memory?: number;
}

const usualTime = 30_000;
const usualMemory = 256 * 1024 * 1024;
/** The browser's own stack holds that of the interpreter, and is small on phones. */
const mostStack = 160 * 1024;

/** What went wrong in a script, and where. */
export class ScriptError extends Error {
  override readonly name = 'ScriptError';
  constructor(
    message: string,
    readonly line: number | null = null,
  ) {
    super(message);
  }
}

let loading: Promise<QuickJSWASMModule> | null = null;

/** The interpreter comes with the first script. */
export function loadInterpreter(): Promise<QuickJSWASMModule> {
  loading ??= (async () => {
    const file = new URL(
      '../../../node_modules/@jitl/quickjs-wasmfile-release-sync/dist/emscripten-module.wasm',
      import.meta.url,
    );
    const wasmModule = await WebAssembly.compile(await readAsset(file));
    return newQuickJSWASMModuleFromVariant(newVariant(variant, { wasmModule }));
  })().catch((error) => {
    // A later script tries again.
    loading = null;
    throw error;
  });
  return loading;
}

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value));

/** The arguments of a call that is given one wrapper. */
const singleHandle = /^\[\{"\\u0000w":(\d+)\}\]$/;

/** The object, its method and the arguments of a call, which cross as one text. */
const parted = /^(-?\d+) (\w+) (.*)$/s;

interface Thrown {
  readonly name?: string;
  readonly message?: string;
  readonly stack?: string;
}

/** One run of a script. What it has of the document is forgotten when it ends. */
class Run {
  private readonly handles: Wrapper[];
  private readonly ids = new Map<Wrapper, number>();
  private callBack: ((index: number, args: string) => string) | null = null;

  constructor(
    private readonly scope: Scope,
    private readonly context: QuickJSContext,
    private readonly source: string,
    api: Wrapper,
    private readonly onLine: (line: string) => void,
  ) {
    this.handles = [api];
    this.ids.set(api, 0);
  }

  private handleOf(wrapper: Wrapper): { readonly [marks.handle]: number; readonly name: string } {
    const name = descriptionOf(wrapper)?.name;
    if (!name) throw new Error('the answer is nothing that scripts can have');
    let id = this.ids.get(wrapper);
    if (id === undefined) {
      id = this.handles.push(wrapper) - 1;
      this.ids.set(wrapper, id);
    }
    return { [marks.handle]: id, name };
  }

  private encode(value: unknown): string {
    // Most answers are a wrapper or a plain value.
    if (value instanceof Wrapper) return JSON.stringify(this.handleOf(value));
    if (typeof value === 'string' || typeof value === 'boolean' || value === null) return JSON.stringify(value);
    return JSON.stringify(value, (_key, one: unknown) => {
      if (one === undefined) return { [marks.none]: 1 };
      if (typeof one === 'number' && !Number.isFinite(one)) return { [marks.number]: String(one) };
      if (typeof one !== 'object' || one === null || Array.isArray(one) || isPlain(one)) return one;
      if (!(one instanceof Wrapper)) throw new Error('the answer is nothing that scripts can have');
      return this.handleOf(one);
    });
  }

  private decode(source: string): unknown {
    const single = singleHandle.exec(source);
    if (single) return [this.handles[Number(single[1])]];
    if (!source.includes('\\u0000')) return JSON.parse(source);
    return JSON.parse(source, (_key, one: unknown) => {
      // What is undefined has left a hole, which most methods of lists would pass over.
      if (Array.isArray(one) && one.includes(undefined)) return Array.from(one);
      if (!isPlain(one)) return one;
      if (marks.handle in one) return this.handles[Number(one[marks.handle])];
      if (marks.number in one) return Number(one[marks.number]);
      if (marks.date in one) return new Date(Number(one[marks.date]));
      if (marks.callback in one) {
        const index = Number(one[marks.callback]);
        return (...args: unknown[]) => this.decode(this.callBack!(index, this.encode(args)));
      }
      return marks.none in one ? undefined : one;
    });
  }

  /** Only methods that a table declares can be called. */
  private call(asked: string): string {
    const [, id, name = '', args = ''] = parted.exec(asked)!;
    const target = this.handles[Number(id)];
    if (!target || !isDeclared(target, name)) throw new Error(`there is no method "${name}" here`);
    const method = (target as unknown as Record<string, (...values: unknown[]) => unknown>)[name]!;
    return this.encode(method.apply(target, this.decode(args) as unknown[]));
  }

  private take(result: ReturnType<QuickJSContext['evalCode']>): QuickJSHandle {
    return result.error ? this.fail(result.error) : this.scope.manage(result.value);
  }

  private fail(thrown: QuickJSHandle): never {
    const error = this.context.dump(this.scope.manage(thrown)) as Thrown | string | null;
    if (typeof error !== 'object' || error === null) throw new ScriptError(String(error));
    const { name, message = '', stack = '' } = error;
    if (name === 'InternalError' && message === 'interrupted') throw new ScriptError('The script took too long.');
    const place = /script:(\d+):(\d+)/.exec(stack);
    if (!place) throw new ScriptError(message);
    const [line, column] = [Number(place[1]), Number(place[2])];
    // It does not say which.
    const before = message === 'not a function' ? this.source.split('\n')[line - 1]?.slice(0, column - 1) : '';
    const called = /[\w$][\w$.]*$/.exec(before ?? '')?.[0];
    throw new ScriptError(called ? `${called} is ${message}` : message, line);
  }

  /** Does what the script has put off; gives what a promise has come to. One that still waits waits for nothing here. */
  private settle(value: QuickJSHandle): QuickJSHandle {
    const { context, scope } = this;
    const jobs = context.runtime.executePendingJobs();
    if (jobs.error) this.fail(jobs.error);
    const state = context.getPromiseState(value);
    if (state.type === 'pending') return context.undefined;
    if (state.type === 'rejected') return this.fail(state.error);
    return state.notAPromise ? value : scope.manage(state.value);
  }

  /** A function of this side that takes a text and answers one. */
  private own(name: string, work: (value: string) => string): QuickJSHandle {
    const { context, scope } = this;
    return scope.manage(context.newFunction(name, (value) => context.newString(work(context.getString(value)))));
  }

  private text(value: string): QuickJSHandle {
    return this.scope.manage(this.context.newString(value));
  }

  start(): unknown {
    const { context, scope, source } = this;
    const ask = this.own('call', (asked) => {
      try {
        return this.call(asked);
      } catch (error) {
        return `!${error instanceof Error ? error.message : String(error)}`;
      }
    });
    const log = this.own('log', (line) => {
      this.onLine(line);
      return '';
    });
    const classes = wrapperClasses().map(({ methods, ...one }) => ({ ...one, methods: Object.keys(methods) }));
    const api = descriptionOf(this.handles[0]!)!.name;
    const setUp = this.take(context.evalCode(prelude, 'prelude'));
    const given = [ask, log, this.text(JSON.stringify(classes)), this.text(api)];
    const side = this.take(context.callFunction(setUp, context.undefined, ...given));
    const run = scope.manage(context.getProp(side, 'run'));
    this.callBack = (index, args) => {
      const number = scope.manage(context.newNumber(index));
      return context.getString(this.take(context.callFunction(run, context.undefined, number, this.text(args))));
    };
    const value = this.settle(this.take(context.evalCode(source, 'script')));
    const finish = scope.manage(context.getProp(side, 'finish'));
    return plainOf(this.decode(context.getString(this.take(context.callFunction(finish, context.undefined, value)))));
  }
}

/** What can leave the document: its objects stay. */
function plainOf(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(plainOf);
  if (isPlain(value)) return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, plainOf(one)]));
  return value instanceof Wrapper || typeof value === 'function' ? undefined : value;
}

/** Runs a script over a document; gives the value of its last expression. */
export function interpret(
  module: QuickJSWASMModule,
  source: string,
  api: Wrapper,
  { time = usualTime, memory = usualMemory }: ScriptLimits = {},
  onLine: (line: string, isRefusal: boolean) => void = () => {},
): unknown {
  const run = (scope: Scope): unknown => {
    const runtime = scope.manage(module.newRuntime());
    const end = performance.now() + time;
    runtime.setMemoryLimit(memory);
    runtime.setMaxStackSize(mostStack);
    runtime.setInterruptHandler(() => performance.now() > end);
    setScriptLog((line) => onLine(line, true));
    return new Run(scope, scope.manage(runtime.newContext()), source, api, (line) => onLine(line, false)).start();
  };
  try {
    return Scope.withScope(run);
  } catch (error) {
    if (error instanceof ScriptError) throw error;
    // The interpreter itself broke off: the next script gets a new one.
    loading = null;
    const [message] = (error instanceof Error ? error.message : String(error)).split('\n');
    throw new ScriptError(message!);
  } finally {
    setScriptLog(() => {});
  }
}
