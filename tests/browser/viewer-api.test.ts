/*
 * Checks the script with which a page embeds an editor, and the pages that serve a WOPI host. The
 * first tests load a small embedding page whose editor frame is replaced by a script that records
 * messages and sends what a test tells it to. The WOPI tests fetch the served page, put JSON or a
 * path in place of its {{name}} marks and play the host by answering its requests. Routes have to
 * be in place before the address they answer is loaded. What was heard is kept in the windows,
 * what was requested in the test itself.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useBrowser } from './browser.ts';
import { shownEditor } from './editors.ts';
import { letter } from './packages.ts';

const browser = useBrowser();

/** An editor that keeps what it is told and says what it is asked to. */
const editor = `<script>
  window.heard = [];
  addEventListener('message', ({ data }) => heard.push(JSON.parse(data)));
  window.say = (event, data, frameEditorId = 'placeholder') =>
    parent.postMessage(JSON.stringify({ event, data, frameEditorId }), '*');
</script>`;

/**
 * The globals that the script above defines. Messages travel as JSON strings, so heard holds the
 * parsed objects in the order in which they came.
 */
interface EditorScope extends Window {
  heard: { command: string; data: unknown }[];
  say(event: string, data?: unknown, frameEditorId?: string): void;
}

/**
 * The stage wraps the placeholder so that a test can see whether destroying the editor puts the
 * placeholder back. Without a margin the frame starts at the page's corner, and mouse positions
 * are the same in both.
 */
const embedder = `<!doctype html>
<style>body { margin: 0 }</style>
<div id="stage"><div id="placeholder"></div></div>
<script src="../ombrel/apps/api/documents/api.js"></script>`;

async function openPage(): Promise<Page> {
  const { page } = await browser.open('about:blank');
  // This address is answered by the route below, but it lies on the test server, so the relative
  // path to api.js leads to the served script.
  const address = new URL('viewer/embedder.html', inject('address')).href;
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body: embedder }));
  await page.goto(address);
  // This may come after the page has loaded, because the page makes no editor before a test asks
  // for one.
  await page.route(/editor\/main\/index\.html/, (route) => route.fulfill({ contentType: 'text/html', body: editor }));
  return page;
}

test('a page and its editor talk until the editor is destroyed', async () => {
  const page = await openPage();
  await page.evaluate(() => {
    const told: unknown[] = [];
    const made = new window.VeriZIR.DocEditor('placeholder', {
      documentType: 'word',
      document: { url: 'blob:x', key: 'k' },
      events: { onError: ({ target, data }) => told.push([target === made, data]) },
    });
    Object.assign(window, { told, made });
  });
  const frame = page.frameLocator('iframe[name=frameEditor]').locator('html');
  await frame.evaluate(() => {
    const { say } = window as unknown as EditorScope;
    say('onAppReady');
    // The page above handles only onError, so nobody can grant this, and the API itself has to
    // answer with a refusal.
    say('onRequestEditRights');
    say('onError', 'mine');
    // It carries another frame's id and must not reach the handler; told is compared as a whole at
    // the end.
    say('onError', 'of another frame', 'other');
  });
  await page.waitForFunction(() => (window as unknown as { told: unknown[] }).told.length > 0);
  await page.mouse.move(5, 5);
  await page.evaluate(() => window.dispatchEvent(new MouseEvent('mouseup', { clientX: 30, clientY: 20 })));
  const heard = (): Promise<unknown[]> => frame.evaluate(() => (window as unknown as EditorScope).heard);
  // The array has to match in length and order, so these five messages are all there are; the
  // objects in it may hold more than is named here.
  await expect.poll(heard).toMatchObject([
    { command: 'checkParams', data: { url: 'blob:x', key: 'k' } },
    { command: 'init', data: { config: { lang: 'en' } } },
    { command: 'openDocument', data: { doc: { url: 'blob:x' } } },
    { command: 'applyEditRights', data: { allowed: false, message: "handler isn't defined" } },
    { command: 'processMouse', data: { type: 'mouseup', x: 30, y: 20, event: { clientX: 30 } } },
  ]);
  const after = await page.evaluate(async () => {
    const { told, made } = window as unknown as { told: unknown[]; made: { _destroyEditor(): void } };
    const event = JSON.stringify({ event: 'onError', data: 'late', frameEditorId: 'placeholder' });
    made._destroyEditor();
    // This has the form and id of the editor's own messages, but comes after the editor is gone.
    // The pause gives it time to arrive; told must still hold just the one earlier entry.
    window.postMessage(event, '*');
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { told, stage: document.getElementById('stage')?.innerHTML };
  });
  expect(after).toEqual({ told: [[true, 'mine']], stage: '<div id="placeholder"></div>' });
});

test('a document that may not be edited is only read, unless the host allows something else', async () => {
  const page = await openPage();
  const frame = page.frameLocator('iframe[name=frameEditor]').locator('html');
  // Makes an editor with the given permissions and tells what its init message asks for, as "mode
  // task". The previous editor is destroyed first, since all of them use the same placeholder.
  const taskOf = async (
    documentType: 'word' | 'cell',
    permissions: Record<string, boolean>,
    purpose?: string,
  ): Promise<unknown> => {
    await page.evaluate(
      ([type, allowed, wanted]) => {
        const { made } = window as unknown as { made?: { destroyEditor(): void } };
        made?.destroyEditor();
        const editorConfig = { mode: 'edit', purpose: wanted };
        const config = { documentType: type, document: { url: 'blob:x', permissions: allowed }, editorConfig };
        Object.assign(window, { made: new window.VeriZIR.DocEditor('placeholder', config) });
      },
      [documentType, permissions, purpose] as const,
    );
    await frame.evaluate(() => (window as unknown as EditorScope).say('onAppReady'));
    const told = (): Promise<unknown> =>
      frame.evaluate(() => {
        // Until init has arrived, the empty objects make mode undefined, so the poll below goes on
        // instead of failing.
        const { data } = (window as unknown as EditorScope).heard.find(({ command }) => command === 'init') ?? {};
        const { mode, purpose: task, rights } = (data as { config: Record<string, string> } | undefined)?.config ?? {};
        // The purpose goes before the rights, and with neither the empty array vanishes in flat():
        // "edit" with "comment" gives "edit comment", "view" alone stays "view".
        return mode && [mode, task ?? rights ?? []].flat().join(' ');
      });
    await expect.poll(told).toBeDefined();
    return told();
  };
  expect(await taskOf('word', { edit: false })).toBe('view');
  // Reviewing counts as editing in a text document but not in a workbook, where the next line
  // expects "view". Commenting alone opens a workbook as "edit comment".
  expect(await taskOf('word', { edit: false, review: true, comment: true })).toBe('edit');
  expect(await taskOf('cell', { edit: false, review: true })).toBe('view');
  expect(await taskOf('cell', { edit: false, comment: true })).toBe('edit comment');
  expect(await taskOf('word', { edit: false }, 'fill')).toBe('edit fill');
  expect(await taskOf('word', { edit: false, fillForms: true })).toBe('edit fill');
  // Here the wish to fill is passed on, but the mode stays "view": a workbook isn't opened for
  // filling, unlike the text document above.
  expect(await taskOf('cell', { edit: false, fillForms: true }, 'fill')).toBe('view fill');
});

test('the editor type that a person chose lasts, and the last script of the API gives its key', async () => {
  const page = await openPage();
  // Loads the API once more with a key in its address, makes an editor that asks for the mobile
  // type, and gives the address of its frame. The editor is destroyed again, so that the
  // placeholder is free for the next call.
  const addressOf = (customization: { mobile?: { disableForceDesktop: boolean } }): Promise<string> =>
    page.evaluate(async (given) => {
      const script = document.createElement('script');
      script.src = '../ombrel/apps/api/documents/api.js?shardkey=seven';
      // The editor must be made by the script just added, so its load is awaited first.
      await new Promise((resolve) => {
        script.onload = resolve;
        document.body.append(script);
      });
      const made = new window.VeriZIR.DocEditor('placeholder', {
        type: 'mobile',
        editorConfig: { customization: given },
      });
      // Read before the editor is destroyed, which takes the frame away.
      const { src } = document.querySelector('iframe')!;
      made.destroyEditor();
      return src;
    }, customization);
  expect(await addressOf({})).toContain('type=mobile');
  await page.evaluate(() => new window.VeriZIR.DocEditor('placeholder', {}));
  const frame = page.frameLocator('iframe[name=frameEditor]').locator('html');
  // The switch reloads the page. The wait for the load has to begin before the message is sent, or
  // a quick reload could be missed.
  await Promise.all([
    page.waitForEvent('load'),
    frame.evaluate(() =>
      (window as unknown as EditorScope).say('onSwitchEditorType', { type: 'desktop', restart: true }),
    ),
  ]);
  // The page has loaded anew and the config still says mobile, yet the address is now the desktop
  // one: the choice outlasts the reload.
  const address = await addressOf({});
  expect(address).toContain(new URL('ombrel/apps/documenteditor/main/index.html', inject('address')).href);
  expect(address).toMatch(/type=desktop.*shardkey=seven/);
  // With this flag the type from the config wins over the remembered choice.
  expect(await addressOf({ mobile: { disableForceDesktop: true } })).toContain('type=mobile');
});

test('a conversion is asked for until it ends, and leads to web pages only', async () => {
  const { page } = await browser.open('about:blank');
  // The first answer says that the conversion is still running, the second that it has ended, with
  // an address that is a script. Once both are used up, each further request gets { error: 0 }.
  const answers = [{}, { endConvert: true, fileUrl: 'javascript:document.title="run"' }];
  await page.route('**/status', (route) => route.fulfill({ json: answers.shift() ?? { error: 0 } }));
  const open = async (status: string): Promise<void> => {
    const address = new URL('ombrel/apps/api/wopi/convert-and-edit-wopi.html', inject('address')).href;
    // A second call adds another route for the same address. The one added last is asked first, so
    // the newest status takes effect.
    await page.route(address, async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, body: (await response.text()).replace('{{statusHandler}}', status) });
    });
    await page.goto(address);
  };
  await open('/status');
  const button = page.locator('#btn_end');
  await button.waitFor();
  await button.click();
  await page.waitForTimeout(100);
  // Had the script address been followed, the title would now be "run".
  expect(await page.title()).toBe('Quorvane');
  // The answers are counted in the test and not in the page, so after the reload the page gets {
  // error: 0 } and reports a failure.
  await page.reload();
  await page.getByText('Conversion failed').waitFor();
  await open('');
  await page.getByText("Sorry, we weren't able to convert the file for editing.").waitFor();
});

test('a WOPI host gets messages at its own origin only', async () => {
  const { page } = await browser.open('viewer/index.html');
  await page.route(/editor\/main\/index\.html/, (route) => route.fulfill({ contentType: 'text/html', body: editor }));
  await page.route('**/a.docx', (route) => route.fulfill({ body: 'DOCY;' }));
  const address = new URL('ombrel/apps/api/wopi/editor-wopi.html', inject('address')).href;
  // A value for each mark that open fills in. A test overrides only what it is about, and no mark
  // stays in the page as literal text.
  const fill = {
    fileInfoJsonData: {},
    keyData: 'k',
    userAuthJsonData: {},
    queryParamsJsonData: {},
    veriZirConfigJsonData: {},
  };
  // Serves the WOPI page with these values in a new frame and gives the messages that the
  // surrounding page heard. Patience is how long, in milliseconds, to wait for the first one.
  const open = async (values: Partial<Record<keyof typeof fill, unknown>>, patience = 200): Promise<unknown[]> => {
    // The earlier route goes first, so that the page isn't served with the values of an earlier
    // call.
    await page.unroute(address);
    await page.route(address, async (route) => {
      const response = await route.fetch();
      let body = await response.text();
      for (const [name, value] of Object.entries({ ...fill, ...values })) {
        // Quotes are escaped because the JSON becomes part of an HTML page, whose parser turns
        // them back.
        body = body.replace(`{{${name}}}`, JSON.stringify(value).replaceAll('"', '&quot;'));
      }
      await route.fulfill({ response, body });
    });
    return page.evaluate(
      async ([source, patience]) => {
        const heard: unknown[] = [];
        const hear = ({ data }: MessageEvent): unknown => typeof data === 'string' && heard.push(JSON.parse(data));
        addEventListener('message', hear);
        const frame = document.body.appendChild(document.createElement('iframe'));
        frame.src = source;
        await new Promise((resolve) => (frame.onload = resolve));
        frame.contentWindow?.postMessage(JSON.stringify({ MessageId: 'Host_PostmessageReady' }), '*');
        // Ends with the first message or when patience runs out. Where a message is expected,
        // patience is infinite and the test's own time limit ends a failing run; where none is,
        // 200 ms have to do.
        for (const end = Date.now() + patience; !heard.length && Date.now() < end; )
          await new Promise((resolve) => setTimeout(resolve, 50));
        // Otherwise this listener would go on hearing the frames of later calls, which stay in the
        // same page.
        removeEventListener('message', hear);
        return heard;
      },
      [address, patience] as const,
    );
  };
  const file = { FileUrl: '/a.docx', BaseFileName: 'a.docx' };
  const userAuthJsonData = { userSessionId: 's' };
  const { origin } = new URL(address);
  expect(
    await open(
      { fileInfoJsonData: { ...file, PostMessageOrigin: origin }, userAuthJsonData },
      Number.POSITIVE_INFINITY,
    ),
  ).toMatchObject([
    { MessageId: 'App_LoadingStatus', Values: { Status: 'Frame_Ready', 'ui-language': 'en', wdUserSession: 's' } },
  ]);
  // The page around the frame has another origin than the one named here, so the browser doesn't
  // deliver the message.
  expect(await open({ fileInfoJsonData: { ...file, PostMessageOrigin: 'https://other.test' } })).toEqual([]);
  expect(await open({ userAuthJsonData: { errorStatus: '403' } })).toEqual([]);
  // The viewer may have frames of its own behind it.
  await page.frameLocator(`iframe[src="${address}"] >> nth=-1`).getByText('Access forbidden').waitFor();
});

/** Opens a file of a WOPI host, which answers requests by what they ask for; tells them, and what the host's page hears. */
async function openHosted(
  page: Page,
  answers: Record<string, { status?: number; headers?: Record<string, string>; body?: string }>,
  BaseFileName = 'a.docx',
): Promise<{
  /**
   * One entry for each request to the file, in order: its X-WOPI-Override or "GET", followed by
   * the requested name if there is one.
   */
  requests: string[];
  heard(): Promise<string[]>;
  /**
   * The body of the latest PUT, or null before the first. It is a function because the value
   * changes after openHosted has returned.
   */
  written(): Buffer | null;
  frame: Frame;
  /**
   * The different lock ids that were sent. One entry means that the same lock was used throughout.
   */
  locks: Set<string>;
}> {
  const address = new URL('ombrel/apps/api/wopi/editor-wopi.html', inject('address')).href;
  const requests: string[] = [];
  const locks = new Set<string>();
  let written: Buffer | null = null;
  await page.route('**/files/1**', (route) => {
    const request = route.request();
    const { 'x-wopi-override': what, 'x-wopi-requestedname': name, 'x-wopi-lock': lock } = request.headers();
    if (lock) locks.add(lock);
    requests.push([what ?? 'GET', name].filter(Boolean).join(' '));
    if (what === 'PUT') written = request.postDataBuffer();
    // The answers are looked up for each request, so a test can change them while the file is
    // open. A given answer is laid over the default: headers alone leave the letter as the body of
    // a GET.
    return route.fulfill(
      what ? { body: '', ...answers[what] } : { body: Buffer.from(makePackage(letter)), ...answers['GET'] },
    );
  });
  const records = {
    fileInfoJsonData: {
      ...{
        BaseFileName,
        UserCanWrite: true,
        UserFriendlyName: 'Ann',
        PostMessageOrigin: new URL(address).origin,
      },
      ...{ SupportsRename: true, UserCanRename: true, ClosePostMessage: true, FileVersionPostMessage: true },
    },
    userAuthJsonData: { wopiSrc: '/files/1', access_token: 't' },
  };
  await page.route(address, async (route) => {
    const response = await route.fetch();
    let body = await response.text();
    for (const [name, value] of Object.entries(records))
      body = body.replace(`{{${name}}}`, JSON.stringify(value).replaceAll('"', '&quot;'));
    await route.fulfill({ response, body });
  });
  await page.evaluate((source) => {
    const heard: string[] = [];
    Object.assign(window, { heard });
    // Only the ids are kept. The listener is there before the frame is, so that the first messages
    // aren't lost.
    addEventListener('message', ({ data }) => typeof data === 'string' && heard.push(JSON.parse(data).MessageId));
    const frame = document.createElement('iframe');
    frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0';
    frame.src = source;
    document.body.replaceChildren(frame);
  }, address);
  // The editor lies three frames deep: the host's page holds the WOPI page, that holds the viewer,
  // and the viewer holds the editor.
  const hosted = await (await page.waitForSelector('iframe')).contentFrame();
  const viewer = await (await hosted!.waitForSelector('iframe')).contentFrame();
  return {
    requests,
    locks,
    heard: () => page.evaluate(() => (window as unknown as { heard: string[] }).heard),
    written: () => written,
    frame: await shownEditor(viewer!),
  };
}

test('an office file of a WOPI host is held while somebody writes, and goes back there, under another name, too', async () => {
  const { page, errors } = await browser.open('plugins.json');
  const rename = { body: JSON.stringify({ Name: 'Größe' }) };
  // A page that broke off has left this one.
  const name = 'wopi-lock-/files/1';
  await page.evaluate((key) => localStorage.setItem(key, 'left'), name);
  const { requests, locks, heard, written, frame } = await openHosted(page, { RENAME_FILE: rename });
  await frame.locator('#id_viewer_overlay').click({ position: { x: 300, y: 200 } });
  await page.keyboard.type('Seen ');
  await page.keyboard.press('Control+S');
  // The lock comes before the file is read, so the content that is edited can't be older than the
  // lock.
  await expect.poll(() => requests).toEqual(['LOCK', 'GET', 'PUT']);
  // An office file is a zip archive, and those begin with the letters PK.
  expect(written()!.subarray(0, 2).toString()).toBe('PK');
  const choose = async (action: string): Promise<void> => {
    await frame.locator('#file').click();
    await frame.locator('#file-menu-panel').getByText(action, { exact: true }).click();
  };
  await choose('Rename');
  await page.keyboard.type('Größe');
  await page.keyboard.press('Enter');
  // The name travels in a header as UTF-7. In "Größe" the ö and ß are the units 00F6 and 00DF,
  // which in base64 give APYA3w, set between + and -.
  await expect.poll(() => requests.at(-1)).toBe('RENAME_FILE Gr+APYA3w-e');
  await choose('Version history');
  await choose('Close');
  await expect.poll(heard).toContain('UI_Close');
  // Other messages, such as App_LoadingStatus, are left out; only the person's three actions
  // count, in their order.
  expect((await heard()).filter((id) => /^(File|UI)_/.test(id))).toEqual([
    'File_Rename',
    'UI_FileVersions',
    'UI_Close',
  ]);
  await expect.poll(() => requests.at(-1)).toBe('UNLOCK');
  // The lock that was left in the storage was taken up again and no new one made. Closing gives it
  // back and clears the entry.
  expect([...locks]).toEqual(['left']);
  expect(await page.evaluate((key) => localStorage.getItem(key), name)).toBeNull();
  expect(errors).toEqual([]);
});

test('a WOPI host that has forgotten the lock gets the file, unless somebody else has changed that', async () => {
  const { page } = await browser.open('plugins.json');
  const answers: Parameters<typeof openHosted>[1] = { PUT: { status: 409 } };
  const { requests, frame } = await openHosted(page, answers);
  // This route is newer than the one in openHosted and so is asked first. It only changes the
  // answers; fallback hands the request on to be recorded and answered there.
  await page.route('**/files/1**', async (route) => {
    // Whoever locks the file anew may write it.
    if (route.request().headers()['x-wopi-override'] === 'LOCK') answers['PUT'] = {};
    await route.fallback();
  });
  await frame.locator('#id_viewer_overlay').click({ position: { x: 300, y: 200 } });
  await page.keyboard.type('Seen ');
  await page.keyboard.press('Control+S');
  // The first two open the file. The PUT is refused with 409, so the page locks anew and reads the
  // file again; it is still the one it opened, so the second PUT may follow.
  await expect.poll(() => requests).toEqual(['LOCK', 'GET', 'PUT', 'LOCK', 'GET', 'PUT']);
  // It makes another file of what it gets, and says which version that is.
  const headers = { 'X-WOPI-ItemVersion': '2' };
  answers['PUT'] = { headers };
  answers['GET'] = { headers };
  await page.keyboard.type('twice ');
  await page.keyboard.press('Control+S');
  await expect.poll(() => requests.slice(6)).toEqual(['PUT']);
  answers['PUT'] = { status: 409 };
  await page.keyboard.type('thrice ');
  await page.keyboard.press('Control+S');
  // Again a refusal, a new lock and a look at the file. The body is still the first letter, but
  // its version 2 is the one that the last successful PUT reported, and that is enough to write.
  await expect.poll(() => requests.slice(7)).toEqual(['PUT', 'LOCK', 'GET', 'PUT']);
  answers['PUT'] = { status: 409 };
  // Now no version is told, and the letter in the answer isn't what the page saved last. That
  // counts as somebody else's change.
  answers['GET'] = {};
  await page.keyboard.type('again ');
  await page.keyboard.press('Control+S');
  // The host still has the file with which all began.
  await frame.getByText('Somebody else has changed this file meanwhile.').waitFor();
  // Six, one and four requests came before, which makes 11. After the GET no PUT may follow, or
  // the other person's work would be overwritten.
  expect(requests.slice(11)).toEqual(['PUT', 'LOCK', 'GET']);
});

test.each([
  ['a.docx', 'Somebody else is changing this file now. It can only be read. (Ben has it open)'],
  ['a.doc', 'This file can only be read here: it cannot be saved as .doc.'],
])('who can only read a file of a WOPI host learns why: %s', async (name, reason) => {
  const { page } = await browser.open('plugins.json');
  const headers = { 'X-WOPI-LockFailureReason': 'Ben has it open' };
  const { frame } = await openHosted(page, { LOCK: { status: 409, headers } }, name);
  // The reason is shown by the viewer, the frame around the editor. Both cases get the refused
  // lock, but for .doc the format is the reason given.
  await frame.parentFrame()!.getByText(reason).waitFor();
});
