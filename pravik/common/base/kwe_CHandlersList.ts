// biome-ignore lint/suspicious/noExplicitAny: events of every kind pass here, each with arguments of its own
type Handler = (...args: any[]) => unknown;
type Entry = Handler | (Handler | undefined)[];

/** Event handlers by name: one handler, or a list that is called in the order of adding. */
export class kwe_CHandlersList {
  handlers: Record<string, Entry | undefined>;

  constructor(handlers: Record<string, Entry | undefined> = {}) {
    this.handlers = handlers;
  }

  private entry(name: string): Entry | undefined {
    return Object.hasOwn(this.handlers, name) ? this.handlers[name] : undefined;
  }

  hasTrigger(name: string): boolean {
    return this.entry(name) !== undefined;
  }

  /** The answer of a single handler; true for a list; false when nobody listens. */
  trigger(name: string, ...args: unknown[]): unknown {
    const entry = this.entry(name);
    if (typeof entry === 'function') return entry.apply(this, args);
    if (!Array.isArray(entry)) return false;
    for (const handler of entry) handler?.apply(this, args);
    return true;
  }

  add(name: string, handler: Handler, replace = false): void {
    const entry = this.entry(name);
    if (replace || !Object.hasOwn(this.handlers, name)) this.handlers[name] = handler;
    else if (Array.isArray(entry)) entry.push(handler);
    else this.handlers[name] = entry ? [entry, handler] : [handler];
  }

  /** Takes the newest entry of the handler out of a list; everything under the name when there is no list or no handler. */
  remove(name: string, handler?: Handler): boolean {
    if (!Object.hasOwn(this.handlers, name)) return false;
    const entry = this.handlers[name];
    if (!Array.isArray(entry) || typeof handler !== 'function') {
      delete this.handlers[name];
      return true;
    }
    const at = entry.lastIndexOf(handler);
    if (at < 0) return false;
    entry[at] = undefined;
    return true;
  }
}
