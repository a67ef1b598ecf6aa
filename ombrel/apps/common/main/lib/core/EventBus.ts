import type { Listener, Listeners } from './Events.ts';

/** Handlers of view events, by the view's alias and the event's name. */
export type ViewListeners = Readonly<Record<string, Listeners>>;

interface Subscription {
  readonly handler: Listener;
  readonly receiver: object;
}

/** The road from views to controllers: controllers subscribe by a view's alias, and need not know the view itself. */
export class EventBus {
  readonly #subscriptions = new Map<string, Subscription[]>();

  addListeners(listeners: ViewListeners, receiver: object): void {
    for (const [alias, events] of Object.entries(listeners)) {
      for (const [event, handler] of Object.entries(events)) {
        if (!handler) continue;
        const key = `${alias}\n${event}`;
        this.#subscriptions.set(key, [...(this.#subscriptions.get(key) ?? []), { handler, receiver }]);
      }
    }
  }

  /** A list reaches the handlers as separate arguments. */
  fireEvent(alias: string | null, event: string, args?: unknown): void {
    if (!alias) return;
    const values = Array.isArray(args) ? args : args === undefined ? [] : [args];
    for (const { handler, receiver } of this.#subscriptions.get(`${alias}\n${event}`) ?? []) {
      (handler as (...args: unknown[]) => unknown).apply(receiver, values);
    }
  }
}

/** An editor frame runs one application, and has one bus. */
export const eventBus = new EventBus();
