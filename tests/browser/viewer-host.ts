import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, inject } from 'vitest';
import { shownEditor } from './editors.ts';

/** What a host's page does: it frames the viewer, keeps its events, and asks it by messages. */
const hostPage = (viewer: string): string => `<!doctype html>
<title>Host</title>
<meta name="viewport" content="width=device-width, initial-scale=1">
<style>body, iframe { margin: 0; width: 100vw; height: 100vh; border: 0 }</style>
<iframe id="viewer" src="${viewer}"></iframe>
<script>
  window.events = [];
  window.replies = [];
  const waiting = new Map();
  addEventListener('message', ({ origin, data }) => {
    if (origin !== new URL('${viewer}').origin) return;
    if (data.event) events.push(data);
    else {
      replies.push(data);
      waiting.get(data.id)?.(data);
    }
  });
  const post = (message) => document.getElementById('viewer').contentWindow.postMessage(message, '*');
  const call = (method, params) => new Promise((resolve) => {
    const id = waiting.size + 1;
    waiting.set(id, resolve);
    post({ target: 'tembrel', method, params, id });
  });
  const eventNamed = async (name) => {
    while (!events.some(({ event }) => event === name)) await new Promise((resolve) => setTimeout(resolve, 20));
    return events.find(({ event }) => event === name);
  };
</script>`;

declare global {
  // What the host's page above defines.
  var replies: { id: unknown }[];
  var events: { event: string }[];
  function post(message: unknown): void;
  function call(
    method: string,
    params?: Record<string, unknown>,
  ): Promise<{ ok: boolean; error?: string; result?: Record<string, unknown> }>;
  function eventNamed(name: string): Promise<{ data: Record<string, unknown> }>;
}

/** A host on a port of its own, so that viewer and host have different origins. */
export function useHost(): { open(page: Page): Promise<void> } {
  let server: Server;
  beforeAll(async () => {
    const viewer = new URL('viewer/index.html', inject('address')).href;
    server = createServer((_request, response) => {
      response.setHeader('Content-Type', 'text/html');
      response.end(hostPage(viewer));
    });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  });
  afterAll(() => server?.close());
  return {
    async open(page) {
      await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    },
  };
}

/** Has the host open a file; gives its editor. */
export async function openFile(
  page: Page,
  name: string,
  bytes: Uint8Array,
  offers: Record<string, unknown> = {},
): Promise<Frame> {
  const error = await page.evaluate(
    async ([title, data, more]) => {
      await eventNamed('ready');
      return (await call('open', { ...more, name: title, data: new Uint8Array(data) })).error;
    },
    [name, [...bytes], offers] as const,
  );
  if (error) throw new Error(error);
  const viewer = await page.waitForSelector('#viewer');
  return shownEditor((await viewer.contentFrame())!);
}

/** The open document as a file, as the host gets it when it asks. */
export async function convertedFile(page: Page, name: string): Promise<Uint8Array> {
  const bytes = await page.evaluate(async (to) => {
    const { result, error } = await call('convert', { to });
    return result ? [...(result['bytes'] as Uint8Array)] : error;
  }, name);
  if (!Array.isArray(bytes)) throw new Error(bytes);
  return Uint8Array.from(bytes);
}

/** Opens the document anew from the file that comes of it; gives its editor. */
export const openAgain = async (page: Page, name: string): Promise<Frame> =>
  openFile(page, name, await convertedFile(page, name));
