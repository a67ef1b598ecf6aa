import type { Frame, Page } from 'playwright-core';
import { inject } from 'vitest';
import { type MadePart, makePackage } from '#converter/package/testing/makePackage.ts';
import type { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';

// People who have one document open, each in a browser of their own. The development server is their host.

export interface Person {
  readonly page: Page;
  readonly editor: Frame;
  readonly errors: string[];
}

/** Milliseconds by which people hear late of each other, at most: what holds on a quick machine alone fails then. */
const delay = Number(process.env['RELAY_DELAY'] ?? 0);

/** Begins a session with a small file. Answers its name. */
export async function beginSession(
  name: string,
  parts: Record<string, MadePart> | Uint8Array,
  room = `test-${crypto.randomUUID()}`,
): Promise<string> {
  const file = new URL(`relay/${room}/file?name=${name}`, inject('address'));
  const bytes = parts instanceof Uint8Array ? parts : makePackage(parts);
  await fetch(file, { method: 'POST', body: Uint8Array.from(bytes) });
  const trouble = new URL(`relay/${room}/trouble`, inject('address'));
  if (delay) await fetch(trouble, { method: 'POST', body: JSON.stringify({ delay }) });
  return room;
}

export async function joinSession(
  browser: ReturnType<typeof useBrowser>,
  room: string,
  name: string,
  isPhone = false,
  rights = 'edit',
): Promise<Person> {
  const { page, errors } = await browser.reopen('relay/page', {
    viewport: isPhone ? { width: 390, height: 780 } : { width: 1100, height: 700 },
    ...(isPhone && { hasTouch: true, isMobile: true }),
  });
  return { page, editor: await enterSession(page, room, name, { rights }), errors };
}

/** Opens the session in a page of the relay, each time as another member. It may have begun with another version. */
export async function enterSession(
  page: Page,
  room: string,
  name: string,
  { member = name, rights = 'edit', isOtherVersion = false } = {},
): Promise<Frame> {
  const person = JSON.stringify({ member, name, rights });
  // As a text: imports of functions that are sent to a page are those of the tests.
  await page.evaluate(`(async () => {
    document.body.innerHTML = '<iframe style="position:fixed;inset:0;width:100%;height:100%;border:0"></iframe>';
    const { join } = await import('/relay/host.js');
    globalThis.host = await join(document.querySelector('iframe'), '${room}', ${person});
  })()`);
  const viewer = (await (await page.waitForSelector('iframe')).contentFrame())!;
  const other = isOtherVersion && (await viewer.waitForSelector('#other-version'));
  return shownEditor(other ? (await other.contentFrame())! : viewer);
}
