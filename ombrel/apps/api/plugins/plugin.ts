// What the page of a plug-in loads to speak with the editor around it.

export interface StartData {
  /** "word", "cell" or "slide". */
  readonly editorType: string;
  readonly lang: string;
  readonly isViewMode: boolean;
  readonly data: unknown;
  readonly options?: Readonly<Record<string, unknown>>;
  /** `type` is "dark" or "light"; colours stand under "background-normal", "text-normal" and "border-divider". */
  readonly theme?: Readonly<Record<string, string>>;
  readonly [name: string]: unknown;
}

export interface CommandOptions {
  /** The plug-in closes with the command, and gets no answer. */
  readonly close?: boolean;
  /**
   * The script is the address of a module in the plug-in's folder, whose default function runs in the page of the editor
   * itself. Only plug-ins that the server trusts with that get an answer.
   */
  readonly interface?: boolean;
}

type Handler = (data: never) => void;
interface Waiting {
  resolve(value: unknown): void;
  reject(failure: Error): void;
}

const guid = window.name;
const handlers = new Map<string, Set<Handler>>();
/** Commands and methods are answered in the order in which they were asked. */
const waiting = {
  onCommandCallback: [] as Waiting[],
  onMethodReturn: [] as Waiting[],
};

const send = (type: string, values: Readonly<Record<string, unknown>> = {}): void => {
  // The editor alone shows this page; which address it has, the page can't always know.
  window.parent.postMessage(JSON.stringify({ guid, type, ...values }), '*');
};
const tell = (name: string, data: unknown): void => {
  for (const handler of handlers.get(name) ?? []) handler(data as never);
};

window.addEventListener('message', ({ source, data }: MessageEvent<unknown>) => {
  if (source !== window.parent || typeof data !== 'string') return;
  const message = JSON.parse(data) as { guid?: string; type?: string; [name: string]: unknown };
  if (message.guid !== guid) return;
  const { type = '' } = message;
  if (type === 'onEvent') tell(String(message['eventName']), message['eventData']);
  else if (type === 'onCommandCallback') settle(waiting[type].shift(), message['commandReturnData'], message['error']);
  else if (type === 'onMethodReturn') settle(waiting[type].shift(), message['methodReturnData'], message['error']);
  else if (type === 'button' && message['buttonWindowId'] !== undefined) onWindowButton(message);
  else if (type === 'onWindowEvent') onWindowEvent(message);
  else if (type === 'button') onButton(String(message['button']));
  else tell(type, message);
});

function settle(asked: Waiting | undefined, value: unknown, error: unknown): void {
  if (error === undefined) asked?.resolve(value);
  else asked?.reject(new Error(String(error)));
}
/** A page that nobody looks after closes at its cross, and so does a window. */
function onButton(button: string): void {
  if (handlers.has('button')) tell('button', button);
  else if (button === '-1') send('close');
}
function onWindowButton({ button, buttonWindowId: id }: { readonly [name: string]: unknown }): void {
  if (handlers.has('windowButton')) tell('windowButton', { id, button });
  else if (button === '-1') void Plugin.method('CloseWindow', id);
}
/** The window of the plug-in has come to another place, or something else has happened to it. */
function onWindowEvent(message: { readonly [name: string]: unknown }): void {
  tell(String(message['eventName']), message['eventData']);
  if (message['eventName'] === 'onDockedChanged') send('docked', { windowID: message['windowID'] });
}

/** The editor, as a plug-in reaches it. */
export const Plugin = {
  /**
   * Listens to the editor: "init" comes first, with `StartData`; "button" (id) when a button of the plug-in is pressed, "-1"
   * for the one that closes it; "windowButton" (`id`, `button`) when that happens in a window that it has opened; and the
   * events that the plug-in's configuration names.
   */
  on(event: string, handler: Handler): void {
    const list = handlers.get(event) ?? new Set();
    handlers.set(event, list.add(handler));
    if (event === 'init') send('ready');
  },

  /** Runs a function, or a script, over the document, where it finds `Api` and the data. Gives its value, or fails as it did. */
  command(
    script: string | ((data: never) => unknown),
    data?: unknown,
    { close = false, interface: isInterface = false }: CommandOptions = {},
  ): Promise<unknown> {
    const text = typeof script === 'string' ? script : `(${script})(${JSON.stringify(data) ?? ''})`;
    send('command', { data: text, close, interface: isInterface });
    return close
      ? Promise.resolve()
      : new Promise((resolve, reject) => waiting.onCommandCallback.push({ resolve, reject }));
  },

  /** Asks the editor for something: "GetSelectedText", "PasteText" and others. */
  method(name: string, ...args: unknown[]): Promise<unknown> {
    send('method', { name, args });
    return new Promise((resolve, reject) => waiting.onMethodReturn.push({ resolve, reject }));
  },

  close(): void {
    send('close');
  },
};
Object.assign(window, { Plugin });
