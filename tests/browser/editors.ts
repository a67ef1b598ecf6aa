import { isDeepStrictEqual } from 'node:util';
import type { Frame, Page } from 'playwright-core';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Point } from './phone.ts';

// Editors in the viewer, as tests find them and speak to them.

/** The editor that people see in the viewer, once its document is there. Others wait unseen for theirs. */
export async function shownEditor(viewer: Page | Frame, stage = '#stage'): Promise<Frame> {
  const element = await viewer.waitForSelector(`${stage} iframe:not([inert])`);
  const frame = (await element.contentFrame())!;
  const isThere = (): boolean => (window as { editor?: EditorApiBase }).editor?.isDocumentLoadComplete === true;
  // By the clock: the browser may paint nothing for a page behind another one.
  await frame.waitForFunction(isThere, undefined, { polling: 50 });
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  // The interface takes its place with the first pictures, and the pages fit what is left: presses would miss them before.
  await frame.evaluate(async () => {
    const late = new Promise((resolve) => setTimeout(resolve, 3000));
    const painted = new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    await Promise.race([painted, late]);
  });
  return frame;
}

/** Listens to what an editor says in passing, which is gone before long. The answer tells all of it until then. */
export async function hearNotices(frame: Frame): Promise<() => Promise<string[]>> {
  const told = await frame.evaluateHandle(() => {
    const texts: string[] = [];
    const hear = (nodes: Iterable<Node>): void => {
      for (const node of nodes)
        if (node instanceof Element && node.matches('.quiet-notice')) texts.push(node.textContent);
    };
    const observer = new MutationObserver((changes) => hear(changes.flatMap(({ addedNodes }) => [...addedNodes])));
    const region = document.getElementById('notices')!;
    observer.observe(region, { childList: true });
    hear(region.children);
    return texts;
  });
  return () => told.jsonValue();
}

/** Sends a command to an editor, as the page around it does. */
export const tellEditor = async (editor: Frame, command: string, data: unknown): Promise<void> =>
  (await editor.frameElement()).evaluate(
    (frame, message) => (frame as HTMLIFrameElement).contentWindow!.postMessage(message, '*'),
    JSON.stringify({ command, data }),
  );

/** What has been moving, where it comes to rest. */
export async function untilStill<T>(read: () => Promise<T>): Promise<T> {
  let last = await read();
  for (;;) {
    await new Promise((done) => setTimeout(done, 100));
    const now = await read();
    if (isDeepStrictEqual(now, last)) return now;
    last = now;
  }
}

/** Where the cursor stands in the window, once the layout of what was typed before it is done. */
export async function cursorBox(frame: Frame): Promise<{ x: number; y: number; width: number; height: number }> {
  await frame.waitForFunction(
    () => !(window as unknown as { editor: kwe_docs_api }).editor.logicDocument!.NeedUpdateTarget,
  );
  return (await untilStill(() => frame.locator('#id_target_cursor').boundingBox()))!;
}

export const selectedText = (frame: Frame): Promise<string> =>
  frame.evaluate(() => (window as unknown as { editor: kwe_docs_api }).editor.logicDocument?.GetSelectedText() ?? '');

/**
 * A place of a page, in millimetres from its corner, as a point of the window. Pages may still move when a notice above them
 * leaves or a panel opens beside them: a press would miss what is there.
 */
export const placeOnPage = (frame: Frame, x: number, y: number, page = 0): Promise<Point> =>
  untilStill(() =>
    frame.evaluate(
      ([left, top, index]) => {
        const { editor } = window as unknown as { editor: kwe_docs_api };
        const { X, Y } = editor.WordControl.toWindow(left, top, index);
        const corner = window.frameElement!.getBoundingClientRect();
        return [X + corner.left, Y + corner.top] as const;
      },
      [x, y, page] as const,
    ),
  );
