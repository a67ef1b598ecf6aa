import type { Application } from './Application.ts';
import { eventBus, type ViewListeners } from './EventBus.ts';
import { Events, type Listeners } from './Events.ts';
import type { View } from './View.ts';

export type ViewClass = new (options: never) => View;

export interface ControllerOptions {
  /** The id under which the application lists the controller. */
  id: string;
  application: Application;
}

/**
 * Joins views, collections and the engine for one task of an editor. The application makes every controller first, then
 * initialises all, then launches all: in `onLaunch` a controller can rely on the others.
 */
export class Controller extends Events {
  readonly id: string;
  /** The names of the view classes it shows; the application turns them into the classes. */
  views: readonly (string | ViewClass)[] = [];
  models: readonly string[] = [];
  collections: readonly string[] = [];
  readonly #application: Application;
  readonly #madeViews = new Map<string, View>();

  constructor({ id, application }: ControllerOptions) {
    super();
    this.id = id;
    this.#application = application;
  }

  initialize(): void {}

  /** Makes the views and collections. */
  onLaunch(): void {}

  getApplication(): Application {
    return this.#application;
  }

  createView<V extends View>(name: string, options: object = {}): V {
    const [ViewClass] = this.#application.getClasseRefs('view', [name]);
    const view = new (ViewClass as new (options: object) => V)({ alias: name, ...options });
    this.#madeViews.set(name, view);
    return view;
  }

  /** The view of this name that the controller made last. */
  getView<V extends View>(name: string): V | undefined {
    return this.#madeViews.get(name) as V | undefined;
  }

  /** Listens to views by their alias. The handlers run with the controller as `this`. */
  addListeners(listeners: ViewListeners): void {
    eventBus.addListeners(listeners, this);
  }

  /** Listens to one view, so that a list it fires arrives as separate arguments. */
  bindViewEvents(view: View, listeners: Listeners): void {
    for (const [event, handler] of Object.entries(listeners)) {
      const call = handler as ((...args: unknown[]) => unknown) | undefined;
      if (call) this.listenTo(view, event, (args?: unknown) => call.apply(this, Array.isArray(args) ? args : [args]));
    }
  }
}
