import { type DomHandler, listen, resolveElement } from './dom.ts';
import { eventBus } from './EventBus.ts';
import { Events } from './Events.ts';
import type { Markup } from './markup.ts';
import { uniqueId } from './uniqueId.ts';

export interface ViewOptions {
  /** The element that the view fills, or a selector of it; without one the view makes its own. */
  el?: HTMLElement | string | null;
  /** The name under which controllers listen to the view. */
  alias?: string;
}

/** "click .button" or "keydown": handlers of the view's element and of what is inside it. */
export type DomListeners = Readonly<Record<string, DomHandler<never>>>;

/** A piece of the interface: an element of the page, its events, and the view's own events. */
export class View<O extends ViewOptions = ViewOptions> extends Events {
  readonly cid = uniqueId('view');
  options: O;
  alias: string | null = null;
  hidden = false;
  #el: HTMLElement;
  #listeners: DomListeners = {};
  #stops: (() => void)[] = [];

  constructor(options: O = {} as O) {
    super();
    this.options = options;
    this.#el = resolveElement(options.el) ?? document.createElement('div');
  }

  get el(): HTMLElement {
    return this.#el;
  }

  /** Moves the view to another element; its handlers move along. */
  setElement(el: HTMLElement): void {
    this.undelegateEvents();
    this.#el = el;
    this.delegateEvents(this.#listeners);
  }

  /** Listens to the page's events on the view's element, in place of what it listened to before. */
  delegateEvents(listeners: DomListeners): void {
    this.undelegateEvents();
    this.#listeners = listeners;
    this.#stops = Object.entries(listeners).map(([key, handler]) => {
      const [, type, selector] = /^(\S+)\s*(.*)$/.exec(key)!;
      return listen(this.#el, type!, selector || undefined, handler.bind(this) as DomHandler<never>);
    });
  }

  undelegateEvents(): void {
    for (const stop of this.#stops.splice(0)) stop();
  }

  find<T extends HTMLElement = HTMLElement>(selector: string): T | null {
    return this.#el.querySelector<T>(selector);
  }

  findAll<T extends HTMLElement = HTMLElement>(selector: string): T[] {
    return [...this.#el.querySelectorAll<T>(selector)];
  }

  setContent(markup: Markup): void {
    this.#el.innerHTML = markup.text;
  }

  /** Takes the view out of the page for good. */
  remove(): void {
    this.undelegateEvents();
    this.stopListening();
    this.#el.remove();
  }

  getAlias(): string | null {
    return this.options.alias ?? null;
  }

  /** Tells the view's own listeners, then the controllers that listen to its alias. */
  fireEvent(event: string, args?: unknown): void {
    if (args === undefined) this.trigger(event);
    else this.trigger(event, args);
    eventBus.fireEvent(this.getAlias(), event, args);
  }

  hide(): unknown {
    this.#el.style.display = 'none';
    this.hidden = true;
    return this;
  }

  show(): unknown {
    this.#el.style.removeProperty('display');
    this.hidden = false;
    return this;
  }
}
