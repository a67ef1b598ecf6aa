import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';

// The smallest server with which people work in one document: it keeps a list of messages for each document, gives each
// the next number, and hands it to everybody, the sender too. It is what a host has to do, and serves trying out and the
// tests. Nothing is kept beyond its run.
//
//   GET  /relay/page                         a page with two viewers side by side
//   POST /relay/NAME/file                    begins the session NAME anew with a file
//   GET  /relay/NAME/file
//   GET  /relay/NAME/events?member=&user=&name=&rights=&from=   what comes, from an entry on
//   GET  /relay/NAME/entries?from=
//   POST /relay/NAME/post?member=            messages for the list: [{ number, bytes }], with bytes in base64
//   POST /relay/NAME/leave?member=           the same from somebody whose page goes
//   POST /relay/NAME/signal?member=          a message that is not kept
//   POST /relay/NAME/rights?member=&rights=  what somebody may do from now on
//   POST /relay/NAME/trouble                 { delay: ms, slow: ms, lost: share, twice: share, cut: [member] }, for tests

interface Entry {
  readonly index: number;
  readonly time: number;
  readonly member?: string;
  readonly number?: number;
  /** Base64. */
  readonly bytes?: string;
  readonly joined?: string;
  readonly left?: string;
  readonly user?: { id: string; name: string };
  readonly rights?: string;
}

interface Listener {
  readonly response: ServerResponse;
  gone?: ReturnType<typeof setTimeout>;
}

/** Letters of a message in base64: viewers send no longer ones than a megabyte. */
const longestMessage = (4 / 3) * 1024 * 1024;
/** Milliseconds after which somebody who can't be reached counts as gone. */
const graceMs = 30_000;

class Room {
  file: Buffer = Buffer.alloc(0);
  name = '';
  readonly entries: Entry[] = [];
  readonly members = new Map<string, Listener>();
  trouble = { delay: 0, slow: 0, lost: 0, twice: 0, cut: [] as string[] };

  append(entry: Omit<Entry, 'index' | 'time'>): void {
    const whole = { index: this.entries.length + 1, time: Date.now(), ...entry };
    this.entries.push(whole);
    this.send('entry', whole);
  }

  send(event: string, data: object): void {
    for (const [member, { response }] of this.members) {
      const { delay, lost, twice, cut } = this.trouble;
      if (cut.includes(member) || Math.random() < lost) continue;
      const write = (): void => void response.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
      for (let times = Math.random() < twice ? 2 : 1; times > 0; times--)
        if (delay) setTimeout(write, delay * Math.random() * times);
        else write();
    }
  }

  join(member: string, query: URLSearchParams, response: ServerResponse): void {
    const known = this.members.get(member);
    clearTimeout(known?.gone);
    this.members.set(member, { response });
    response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
    response.write(': here\n\n');
    const user = { id: query.get('user') ?? member, name: query.get('name') ?? member };
    if (!known) this.append({ joined: member, user, rights: query.get('rights') ?? 'edit' });
    response.on('close', () => {
      const listener = this.members.get(member);
      if (listener?.response !== response) return;
      listener.gone = setTimeout(() => this.leave(member), graceMs);
      listener.gone.unref();
    });
  }

  leave(member: string): void {
    const listener = this.members.get(member);
    clearTimeout(listener?.gone);
    if (this.members.delete(member)) this.append({ left: member });
  }
}

const rooms = new Map<string, Room>();

async function bodyOf(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces);
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<boolean> {
  const { pathname, searchParams: query } = new URL(request.url ?? '', 'http://relay');
  const [, root, name = '', action = ''] = pathname.split('/');
  if (root !== 'relay') return false;
  const reply = (type: string, body: string | Buffer = ''): boolean => {
    response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' });
    response.end(body);
    return true;
  };
  if (name === 'page' || name === 'host.js')
    return reply(
      name === 'page' ? 'text/html' : 'text/javascript',
      readFileSync(resolve(import.meta.dirname, name === 'page' ? 'page.html' : 'host.js')),
    );
  const member = query.get('member') ?? '';
  if (action === 'file' && request.method === 'POST') {
    const room = new Room();
    room.file = await bodyOf(request);
    room.name = query.get('name') ?? '';
    const former = rooms.get(name);
    rooms.set(name, room);
    former?.send('begin', {});
    return reply('text/plain');
  }
  const room = rooms.get(name);
  if (!room) {
    response.writeHead(404);
    response.end();
    return true;
  }
  switch (action) {
    case 'file':
      response.setHeader('X-Name', encodeURIComponent(room.name));
      return reply('application/octet-stream', room.file);
    case 'events':
      room.join(member, query, response);
      return true;
    case 'entries':
      if (room.trouble.cut.includes(member)) {
        response.destroy();
        return true;
      }
      return reply('application/json', JSON.stringify(room.entries.slice(Number(query.get('from') ?? 1) - 1)));
    case 'post':
    case 'leave': {
      const messages = JSON.parse((await bodyOf(request)).toString()) as { number: number; bytes: string }[];
      const { slow, lost, cut } = room.trouble;
      if (slow) await new Promise((resolve) => setTimeout(resolve, slow));
      for (const { number, bytes } of messages) {
        const isTaken = room.members.has(member) && bytes.length <= longestMessage;
        if (isTaken && !cut.includes(member) && Math.random() >= lost) room.append({ member, number, bytes });
      }
      if (action === 'leave' && !cut.includes(member)) room.leave(member);
      return reply('text/plain');
    }
    case 'signal':
      room.send('signal', { member, bytes: (await bodyOf(request)).toString('base64') });
      return reply('text/plain');
    case 'rights': {
      const { user } = room.entries.findLast(({ joined }) => joined === member) ?? {};
      if (user) room.append({ joined: member, user, rights: query.get('rights') ?? 'edit' });
      return reply('text/plain');
    }
    case 'trouble':
      Object.assign(room.trouble, JSON.parse((await bodyOf(request)).toString()));
      return reply('text/plain');
    default:
      return false;
  }
}

type Use = (request: IncomingMessage, response: ServerResponse, next: (error?: unknown) => void) => void;
const serve: Use = (request, response, next) => {
  answer(request, response).then((isDone) => isDone || next(), next);
};

/** Lets people who use this server work in one document. */
export const relay = (): Plugin => ({
  name: 'relay',
  configureServer: ({ middlewares }) => void middlewares.use(serve),
  configurePreviewServer: ({ middlewares }) => void middlewares.use(serve),
});
