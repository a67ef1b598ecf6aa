import { methodsOf } from '../base/methods.ts';
import { readUrl } from '../base/readUrl.ts';
import { message } from './CPluginData.ts';
import type { CPluginsManager } from './CPluginsManager.ts';
import { refusalOf } from './offeredMethods.ts';

export const CommandTaskType = { Command: 0, Method: 1 } as const;

/** Something that a plug-in, or the editor itself, wants done. */
export class CCommandTask {
  value: unknown = '';
  name = '';
  /** Whoever asked has gone with it and wants no answer. */
  closed = false;
  interface = false;
  recalculate = true;
  resize = false;
  /** Why it has failed. */
  error: string | undefined;
  /** The frame that hears the answer: a window of the plug-in, or else its first page. */
  frameId: string | undefined;

  constructor(
    readonly type: number,
    readonly guid: string,
  ) {}
}

/** A script may keep the page busy for so long, in milliseconds; a method that answers later, for so long. */
const scriptTime = 5000;
const answerTime = 60_000;
const tasksAtOnce = 50;
const noScripts = 'Scripts do not work here';

/**
 * One thing at a time: commands, which are scripts, and methods of the editor. The task that runs is the first of the
 * queue; only whoever holds it can end it.
 */
export const commandQueue = methodsOf<CPluginsManager>()({
  callCommand(
    guid: string,
    text: string,
    isClose = false,
    isInterface = false,
    isRecalculate = true,
    isResize = false,
    frameId?: string,
  ): void {
    const task = new CCommandTask(CommandTaskType.Command, guid);
    Object.assign(task, {
      value: text,
      closed: isClose,
      interface: isInterface,
      recalculate: isRecalculate,
      resize: isResize,
      frameId,
    });
    this.queueTask(task);
  },
  callMethod(guid: string, name: string, args: readonly unknown[], frameId?: string): void {
    const task = new CCommandTask(CommandTaskType.Method, guid);
    task.frameId = frameId;
    task.name = name;
    task.value = args;
    this.queueTask(task);
  },
  /** A call of the editor's own, in its turn among those of plug-ins. */
  callInternal(task: CCommandTask, callback: (result: unknown) => void): void {
    this.internalCallbacks.push(callback);
    this.queueTask(task);
  },
  queueTask(task: CCommandTask): void {
    this.queueCommands.push(task);
    this.runNext();
  },
  /** Starts the head of the queue, and those behind it while each ends at once; between many of them the page gets its turn. */
  runNext(): void {
    if (this.isStarting) return;
    this.isStarting = true;
    let left = tasksAtOnce;
    for (let [head] = this.queueCommands; head && head !== this.currentTask; [head] = this.queueCommands) {
      if (left-- === 0) {
        setTimeout(() => this.runNext());
        break;
      }
      this.currentTask = head;
      this.runTask(head);
    }
    this.isStarting = false;
  },
  runTask(task: CCommandTask): void {
    if (task.type === CommandTaskType.Command) void this.callCommandInternal(String(task.value), task);
    else void this.callMethodInternal(task.guid, task.name, task.value as readonly unknown[], task);
  },

  async callCommandInternal(text: string, task: CCommandTask): Promise<void> {
    let result: unknown;
    try {
      if (task.interface) await this.runModule(task.guid, text);
      else {
        const answer = await this.api.runScript?.(text, { time: scriptTime });
        const { value, error, line, output = [] } = answer ?? { error: noScripts };
        for (const said of output) console.info(said);
        if (error !== undefined) throw new Error(line ? `${error} (line ${line})` : error);
        result = value;
      }
    } catch (error) {
      this.noteFailure(task, error);
    }
    this.shiftCommand(result, task);
  },

  /** Whoever asked hears why nothing came of it. */
  noteFailure(task: CCommandTask | undefined, error: unknown): void {
    const text = error instanceof Error ? error.message : String(error);
    console.error(`A ${task?.type === CommandTaskType.Method ? 'method' : 'command'} of a plug-in has failed: ${text}`);
    if (task) task.error = text;
  },

  /**
   * Runs a module in the page itself, where it gets every document and every server: only for plug-ins that the server
   * trusts with that, and only out of their own folders. What it answers stays in the page.
   */
  async runModule(guid: string, address: string): Promise<void> {
    const plugin = this.pluginsMap.get(guid);
    if (!plugin?.isInterface) return;
    const href = readUrl(address, plugin.baseUrl)?.href;
    if (!href?.startsWith(plugin.baseUrl)) return;
    const { default: run } = (await import(/* @vite-ignore */ href)) as { default?: (api: unknown) => unknown };
    await run?.(this.api);
  },

  async callMethodInternal(guid: string, name: string, args: readonly unknown[], given?: CCommandTask): Promise<void> {
    const task = given ?? this.queueCommands[0];
    const method = (this.api as unknown as Record<string, unknown>)[`pluginMethod_${name}`];
    let result: unknown;
    this.currentPluginEvent = guid;
    try {
      const refusal = refusalOf(name, args, this.api.isViewMode);
      if (refusal) throw new Error(refusal);
      if (typeof method !== 'function') throw new Error(`This editor has no method ${name}`);
      result = method.apply(this.api, [...args]);
    } catch (error) {
      this.noteFailure(task, error);
    }
    this.currentPluginEvent = undefined;
    const run = this.runnedPluginsMap.get(guid);
    const isLater = guid === this.internalGuid ? this.internalCommandAsync : run?.methodReturnAsync;
    if (isLater) {
      setTimeout(() => this.shiftCommand(undefined, task), answerTime);
      return;
    }
    if (!(result instanceof Promise)) {
      this.shiftCommand(result, task);
      return;
    }
    const late = setTimeout(() => this.shiftCommand(undefined, task), answerTime);
    try {
      result = await result;
    } catch (error) {
      this.noteFailure(task, error);
      result = undefined;
    }
    clearTimeout(late);
    this.shiftCommand(result, task);
  },

  /** Ends the running task. An answer that belongs to another one comes too late. */
  shiftCommand(result?: unknown, given?: CCommandTask): void {
    const task = given ?? this.queueCommands[0];
    if (!task || this.queueCommands[0] !== task) return;
    this.queueCommands.shift();
    const run = this.runnedPluginsMap.get(task.guid);
    if (task.guid === this.internalGuid) {
      const callback = this.internalCallbacks.shift();
      this.internalCommandAsync = false;
      callback?.(result);
    } else if (run) {
      const isCommand = task.type === CommandTaskType.Command;
      if (!isCommand) run.methodReturnAsync = false;
      const answer = isCommand
        ? message(task.guid, 'onCommandCallback', { commandReturnData: result })
        : message(task.guid, 'onMethodReturn', { methodReturnData: result });
      if (task.error !== undefined) answer.setAttribute('error', task.error);
      if (!task.closed) this.sendToPlugin(run, answer, task.frameId);
    }
    this.runNext();
  },
});
