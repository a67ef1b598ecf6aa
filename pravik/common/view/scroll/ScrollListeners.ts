/** Each event hands its listeners something else: a record of the position, an overshoot or a browser event. */
export type ScrollListener = (argument: never) => void;

interface Entry {
  readonly name: string;
  readonly handler: ScrollListener;
}

/** "mouseup.main" is the key "onmouseup" and the name "main"; touch events keep their names. */
function parse(types: string): { key: string; name: string }[] {
  return types
    .split(' ')
    .filter(Boolean)
    .map((type) => {
      const [event = '', ...name] = type.split('.');
      return { key: event.includes('touch') ? event : `on${event}`, name: name.join('.') };
    });
}

/** The handlers of a scroll bar by event. */
export class ScrollListeners {
  readonly eventListeners: Record<string, Entry[] | undefined> = Object.create(null);

  bind(types: string, handler: ScrollListener): void {
    for (const { key, name } of parse(types)) {
      const list = (this.eventListeners[key] ??= []);
      list.push({ name, handler });
    }
  }

  unbind(types: string): void {
    for (const { key, name } of parse(types)) {
      const list = this.eventListeners[key];
      const at = name ? (list?.findIndex((entry) => entry.name === name) ?? -1) : 0;
      if (at < 0) continue;
      if (name) list?.splice(at, 1);
      if (!name || !list?.length) delete this.eventListeners[key];
    }
  }

  handleEvents(key: string, argument: unknown): void {
    for (const { handler } of [...(this.eventListeners[key] ?? [])]) handler.call(this, argument as never);
  }
}
