// What a host's page does for a viewer whose document several people have open: it carries messages between the viewer
// and the list that its server keeps. `/relay/` is the server's address; see plugin.ts beside this.

const toBytes = (text) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));

/** Opens the session's document in a viewer's frame. Answers how to call the viewer, and how to leave. */
export async function join(frame, room, { member, name, rights = 'edit', chat = true, versions = false, lang }) {
  const at = (action, query = {}) => `/relay/${room}/${action}?${new URLSearchParams({ member, ...query })}`;
  const waiting = new Map();
  const events = [];
  let count = 0;
  let isReady = () => {};
  const ready = new Promise((resolve) => {
    isReady = resolve;
  });

  const call = (method, params) =>
    new Promise((resolve, reject) => {
      const id = `${member}-${++count}`;
      waiting.set(id, ({ ok, result, error }) => (ok ? resolve(result) : reject(new Error(error))));
      frame.contentWindow.postMessage({ target: 'tembrel', method, params, id }, '*');
    });
  const deliver = (entries) =>
    call('deliver', { entries: entries.map((one) => (one.bytes ? { ...one, bytes: toBytes(one.bytes) } : one)) });
  // Messages reach the list in their order.
  let last = Promise.resolve();
  const post = (address, body) => {
    last = last.then(() => fetch(address, { method: 'POST', body })).catch(() => {});
  };

  const onEvent = {
    ready: () => isReady(),
    post: ({ number, bytes }) => post(at('post', { number }), bytes),
    signal: ({ bytes }) => post(at('signal'), bytes),
    missing: async ({ from }) => deliver(await (await fetch(at('entries', { from }))).json()),
  };
  const listen = ({ source, data }) => {
    if (source !== frame.contentWindow) return;
    if (data?.event) {
      events.push(data);
      onEvent[data.event]?.(data.data);
    } else if (waiting.has(data?.id)) {
      waiting.get(data.id)(data);
      waiting.delete(data.id);
    }
  };
  window.addEventListener('message', listen);
  frame.src = '/viewer/index.html';
  await ready;

  const list = new EventSource(at('events', { user: name, name, rights }));
  const file = await fetch(at('file'));
  const data = new Uint8Array(await file.arrayBuffer());
  const opened = call('open', {
    name: decodeURIComponent(file.headers.get('X-Name')),
    data,
    session: { member, user: { id: name, name }, rights, chat, versions },
    lang,
  });
  const state = await opened;
  list.addEventListener('entry', ({ data: text }) => deliver([JSON.parse(text)]));
  list.addEventListener('signal', ({ data: text }) => {
    const { member: from, bytes } = JSON.parse(text);
    if (from !== member) call('signal', { member: from, bytes: toBytes(bytes) });
  });
  // What came while the document opened.
  await onEvent.missing({ from: 1 });
  const leave = () => {
    list.close();
    window.removeEventListener('message', listen);
    frame.src = 'about:blank';
  };
  return { call, events, state, leave };
}

/** Begins a session with a file. */
export const begin = (room, name, data) =>
  fetch(`/relay/${room}/file?${new URLSearchParams({ name })}`, { method: 'POST', body: data });
