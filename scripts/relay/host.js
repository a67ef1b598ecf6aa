// What a host's page does for a viewer whose document several people have open: it carries messages between the viewer
// and the list that its server keeps. `/relay/` is the server's address; see plugin.ts beside this.

const toBytes = (text) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
const toText = (bytes) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));

/** What one person after the other has posted, as stretches of the list. */
function stretchesOf(entries) {
  const names = new Map(entries.filter(({ joined }) => joined).map(({ joined, user }) => [joined, user]));
  const stretches = [];
  for (const { index, member, time } of entries) {
    if (member === undefined) continue;
    const last = stretches.at(-1);
    if (last?.member === member) Object.assign(last, { to: index, created: time });
    else stretches.push({ id: String(index), member, from: index, to: index, created: time, user: names.get(member) });
  }
  return stretches;
}

/** Opens the session's document in a viewer's frame. Answers how to call the viewer, and how to leave. */
export async function join(frame, room, { member, name, rights = 'edit', chat = true, versions = true }) {
  // Each opening of the document is a member of its own.
  let openings = 0;
  const ownName = () => (openings > 1 ? `${member}-${openings}` : member);
  const at = (action, query = {}) => `/relay/${room}/${action}?${new URLSearchParams({ member: ownName(), ...query })}`;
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
  const withBytes = (entries) => entries.map((one) => (one.bytes ? { ...one, bytes: toBytes(one.bytes) } : one));
  const deliver = (entries) => call('deliver', { entries: withBytes(entries) });
  const entriesFrom = async (from) => (await fetch(at('entries', { from }))).json();
  const send = (address, body) => {
    // It outlives the page, which somebody may close in the middle of a word. Browsers do that for short ones.
    const keepalive = body.length < 60_000;
    return fetch(address, { method: 'POST', body, keepalive }).catch(() => {});
  };
  // Messages reach the list in their order: the next ones wait for an answer, and then go together.
  let posted = [];
  let isPosting = false;
  const sendPosted = async (action = 'post') => {
    const sent = posted;
    await send(at(action), JSON.stringify(sent));
    // What has got lost, the viewer posts again.
    posted = posted.filter((message) => !sent.includes(message));
  };
  // Who leaves the page waits for nothing: all goes at once, with what is still under way. It may come twice.
  let leftAt = 0;
  const isLeaving = () => document.hidden || Date.now() - leftAt < 1000;
  const post = async (message) => {
    posted = [...posted, message];
    if (isPosting && !isLeaving()) return;
    isPosting = true;
    while (posted.length) await sendPosted();
    isPosting = false;
  };
  const leave = ({ type, persisted }) => {
    if (type !== 'visibilitychange') leftAt = Date.now();
    if (type === 'pagehide' && !persisted) sendPosted('leave');
    else if (isLeaving() && posted.length) sendPosted();
  };
  const leaving = ['beforeunload', 'pagehide', 'visibilitychange'];
  for (const type of leaving) window.addEventListener(type, leave);

  const readFile = async () => {
    const file = await fetch(at('file'));
    return { name: decodeURIComponent(file.headers.get('X-Name')), data: new Uint8Array(await file.arrayBuffer()) };
  };

  const onEvent = {
    ready: () => isReady(),
    post: ({ number, bytes }) => post({ number, bytes: toText(bytes) }),
    signal: ({ bytes }) => send(at('signal'), bytes),
    missing: async ({ from }) => {
      const entries = await entriesFrom(from).catch(() => null);
      // Without a connection the viewer asks again.
      if (entries) await deliver(entries);
    },
    // This server keeps two versions: the file with which the session began, and what people have made of it.
    requestVersions: async () => {
      const entries = await entriesFrom(1).catch(() => null);
      if (!entries) return;
      const changes = stretchesOf(entries);
      const { created, user } = changes.at(-1) ?? {};
      call('setVersions', {
        versions: [
          { version: 2, created, user, changes },
          { version: 1, canRestore: true },
        ],
      });
    },
    requestVersion: async ({ version, change }) => {
      const entries = version === 1 ? [] : await entriesFrom(1);
      const changes = stretchesOf(entries);
      const { user, created } = changes.at(-1) ?? {};
      const whole = { from: 1, to: entries.length, user, created };
      const { to, ...shown } = changes.find(({ id }) => id === change) ?? whole;
      Object.assign(shown, { entries: withBytes(entries.slice(0, to)) });
      await call('setVersion', { version, change, ...(await readFile()), ...shown });
    },
    restoreVersion: async () => {
      const { name: fileName, data } = await readFile();
      await begin(room, fileName, data);
    },
  };
  const listen = ({ source, data }) => {
    if (source !== frame.contentWindow) return;
    if (data?.event) {
      events.push(data);
      // What comes late from the last opening belongs to a list that is over.
      const { member: from = ownName() } = data.data;
      if (from === ownName()) onEvent[data.event]?.(data.data);
    } else if (waiting.has(data?.id)) {
      waiting.get(data.id)(data);
      waiting.delete(data.id);
    }
  };
  window.addEventListener('message', listen);
  frame.src = '/viewer/index.html';
  await ready;

  let list;
  const enter = async () => {
    openings++;
    posted = [];
    list = new EventSource(at('events', { user: name, name, rights }));
    // Somebody wants all to go on from another file.
    list.addEventListener('begin', () => {
      list.close();
      enter();
    });
    const opened = call('open', {
      ...(await readFile()),
      session: { member: ownName(), user: { id: name, name }, rights, chat, versions },
    });
    const state = await opened;
    list.addEventListener('entry', ({ data: text }) => deliver([JSON.parse(text)]));
    list.addEventListener('signal', ({ data: text }) => {
      const { member: from, bytes } = JSON.parse(text);
      if (from !== ownName()) call('signal', { member: from, bytes: toBytes(bytes) });
    });
    // What came while the document opened.
    await onEvent.missing({ from: 1 });
    return state;
  };
  const state = await enter();
  const end = () => {
    list.close();
    window.removeEventListener('message', listen);
    for (const type of leaving) window.removeEventListener(type, leave);
    frame.src = 'about:blank';
  };
  return { call, events, state, leave: end };
}

/** Begins a session with a file. */
export const begin = (room, name, data) =>
  fetch(`/relay/${room}/file?${new URLSearchParams({ name })}`, { method: 'POST', body: data });
