/*
 * Loads the editor page in an iframe of a small embedding page and tests how the two and the
 * engine talk to each other. The engine is a scripted class that notes calls in `calls` and sends
 * events on demand, so a test can play the engine's part with `send` and the host's part with
 * `docEditor`. `embed` loads the page, `showDocument` then reports the content as ready, and
 * `embedOpen` does both and empties the list of calls. After that, `callsOf` shows what reached
 * the engine and `heardBy` what reached the embedder.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, inject, test } from 'vitest';
import { useBrowser } from './browser.ts';

const browser = useBrowser();

/** A page that embeds an editor and keeps what it hears from it. */
const embedder = (lang: string, config: object, type: string): string => `<!doctype html>
<style>html, body, iframe { margin: 0; width: 100%; height: 100%; border: 0 }</style>
<div id="placeholder"></div>
<script src="/ombrel/apps/api/documents/api.js"></script>
<script>
  window.heard = [];
  const keep = (name) => ({ data }) => heard.push([name, data]);
  const requests = ['onMetaChange', 'onRequestRename'${'sharingSettingsUrl' in config ? '' : ", 'onRequestSharingSettings'"}];
  const names = ['onAppReady', 'onDocumentReady', 'onDocumentServerMessage', 'onError', ...requests];
  window.docEditor = new VeriZIR.DocEditor('placeholder', {
    type: '${type}',
    documentType: 'word',
    document: { url: 'blob:document', title: 'Report.docx', fileType: 'docx', key: 'k1', info: { favorite: false } },
    editorConfig: { lang: '${lang}', mode: 'edit', user: { id: 'u1', name: 'Ann' }, ...${JSON.stringify(config)} },
    events: Object.fromEntries(names.map((name) => [name, keep(name)])),
  });
</script>`;

/** An engine that answers by the book, in place of the real one: it takes that one's place when the page publishes it. */
const engine = `
  class Engine {
    handlers = {};
    calls = [];
    kwe_registerCallback(name, handler) { (this.handlers[name] ??= []).push(handler); }
    send(name, ...values) { for (const handler of this.handlers[name] ?? []) handler(...values); }
    kwe_LoadDocument(info) { this.info = info; }
    kwe_onServerMessage(message) { this.calls.push(message); }
    kwe_enableKeyEvents(enabled) { this.calls.push('keys ' + enabled); }
    kwe_getLocalRestrictions() { return this.restriction ?? 1; }
    kwe_setLocalRestrictions(value) { this.restriction = value; }
    kwe_Save() { this.calls.push('save'); }
    kwe_Print() { this.calls.push('print'); }
    kwe_findText() { this.send('kwe_onSetSearchCurrent', 0, 5); }
    kwe_endFindText() {}
    isDocumentModified() { return false; }
    kwe_canHavePassword() { return false; }
    get_TextProps() { return null; }
    kwe_getFontNames() { return []; }
    kwe_getThemeColors() { return []; }
    kwe_getParagraphStyles() { return []; }
    kwe_setSpellCheck() {}
    kwe_setDarkPages(isDark) { this.isDark = isDark; }
    kwe_setLocale(...choice) { this.locale = choice; }
    kwe_setMaxChangesSize() {}
    kwe_setScreenReader() {}
    kwe_setNumeralType() {}
    kwe_SetMathInputType() {}
    kwe_SetMathAutoConversion() {}
    kwe_getDocumentProtection() { return {}; }
    kwe_canLeaveFilling() { return false; }
    kwe_setFillingMode() {}
    GetAllFormsData() { return []; }
    kwe_canFormatText() { return false; }
    kwe_canPickFormatting() { return false; }
    async kwe_rehearse() {}
    async kwe_showRulers() {}
    pluginMethod_GetMacros() { return ''; }
    Resize() {}
  }
  Object.defineProperty(window, 'Kwe', {
    configurable: true,
    set(value) {
      Object.assign(value, { kwe_docs_api: Engine });
      Object.defineProperty(window, 'Kwe', { value });
    },
  });`;

/**
 * Events in the order of their arrival. An event that carries nothing has `undefined` as its data.
 */
interface Heard {
  heard: [name: string, data: unknown][];
}

/**
 * `config` is spread last into the editor's configuration, so it can also replace a preset such as
 * `mode: 'edit'`. What it holds must survive `JSON.stringify`.
 */
interface EmbedOptions {
  lang?: string;
  isDark?: boolean;
  config?: object;
  type?: 'desktop' | 'embedded';
  /** Runs in every frame before its page. */
  before?: () => void;
}

/**
 * Everything that shapes the page is set up before the navigation: init scripts, colour scheme and
 * routes. Anything added after `goto` would come too late for the first load. The init scripts and
 * routes stay in force, so a reload meets the same setting.
 */
async function embed(options: EmbedOptions = {}): Promise<{ page: Page; frame: Frame }> {
  const { lang = 'en', isDark = false, config = {}, type = 'desktop', before } = options;
  const { page } = await browser.open('about:blank');
  if (before) await page.addInitScript(before);
  await page.emulateMedia({ colorScheme: isDark ? 'dark' : 'light' });
  // No server has this page; the route answers for it under the server's address, so that the
  // embedder and the editor share an origin.
  await page.route('**/embedder.html', (route) =>
    route.fulfill({ contentType: 'text/html', body: embedder(lang, config, type) }),
  );
  // The script puts a setter on `Kwe`. When the page assigns its object there, the setter swaps in
  // the scripted class and then turns `Kwe` into a plain value, so this happens once for each
  // window.
  await page.addInitScript(engine);
  // The engine's own bundles are answered with an empty module, so importing them succeeds while
  // none of their code runs.
  await page.route(/assets\/(common|word)-[^/]*\.js/, (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'export {}' }),
  );
  await page.goto(new URL('embedder.html', inject('address')).href);
  await page.waitForFunction(() => (window as unknown as Heard).heard.some(([name]) => name === 'onAppReady'));
  // Frame 0 is the embedder itself, and frame 1 is the iframe with the editor.
  return { page, frame: page.frames()[1]! };
}

type Hub = { Common: { NotificationCenter: { trigger(name: string): void } } };

/**
 * Leaves out `onAppReady`, which `embed` has already waited for, so that tests can compare the
 * whole rest.
 */
const heardBy = (page: Page): Promise<Heard['heard']> =>
  page.evaluate(() => (window as unknown as Heard).heard.filter(([name]) => name !== 'onAppReady'));

// The content is never reported as ready here, so the loading mask stays and can be looked at.
test('the page shows an editor on its way, in the colours of the system', async () => {
  const { frame } = await embed({ isDark: true });
  await frame.locator('#loadmask-text').filter({ hasText: 'Loading document' }).waitFor();
  const classes = await frame.evaluate(() => document.body.className.split(' '));
  expect(classes).toEqual(expect.arrayContaining(['theme-dark', 'theme-type-dark', 'pixel-ratio__1']));
  expect(await frame.locator('#sktoolbar').isVisible()).toBe(true);
  expect(await frame.title()).toBe('Quorvane Document Editor');
});

/**
 * `info` is missing until the page asks the engine to load the document, and waiting for it is how
 * the tests know that this has happened.
 */
interface Fake {
  editor: { info?: unknown; calls: unknown[]; send(name: string, value?: unknown): void };
}

/**
 * Waits for `info` before it sends the event: `send` reaches only handlers that are registered by
 * then, and an event sent earlier is not kept for later ones. When this returns, the loading mask
 * is gone from the page.
 */
async function showDocument(frame: Frame): Promise<void> {
  await frame.waitForFunction(() => (window as unknown as Partial<Fake>).editor?.info);
  await frame.evaluate(() => (window as unknown as Fake).editor.send('kwe_onDocumentContentReady'));
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
}

/** Opens the document of an editor whose engine is the one above. */
async function embedOpen(options?: EmbedOptions): Promise<{ page: Page; frame: Frame }> {
  const { page, frame } = await embed(options);
  await showDocument(frame);
  // Opening a document gives the keys to the engine and does nothing else that is noted. Reading
  // this also empties the list, so a test begins with no calls.
  expect(await callsOf(frame)).toEqual(['keys true']);
  return { page, frame };
}

/**
 * Returns the calls noted so far and removes them, so each is seen once. A poll on this function
 * throws away what it reads on a try that fails.
 */
const callsOf = (frame: Frame): Promise<unknown[]> =>
  frame.evaluate(() => (window as unknown as Fake).editor.calls.splice(0));

test('embedder, page and engine speak with each other', async () => {
  const { page, frame } = await embedOpen();
  expect(await frame.evaluate(() => (window as unknown as Fake).editor.info)).toMatchObject({
    url: 'blob:document',
    title: 'Report.docx',
    user: { id: 'u1', name: 'Ann' },
  });
  // From the inside out: the engine sends a message, the page passes it on, and the embedder hears
  // it with its data unchanged.
  await frame.evaluate(() =>
    (window as unknown as Fake).editor.send('kwe_onDocumentServerMessage', { type: 'isSaveLock' }),
  );
  await expect
    .poll(() => heardBy(page))
    .toEqual([
      ['onDocumentReady', undefined],
      ['onDocumentServerMessage', { type: 'isSaveLock' }],
    ]);
  // Now the other way: the embedder speaks through the API object, and the message must arrive at
  // the engine.
  await page.evaluate(() => {
    const { docEditor } = window as unknown as { docEditor: { sendMessageToQV(message: unknown): void } };
    docEditor.sendMessageToQV({ type: 'saveLock' });
  });
  // Looks at the length without emptying the list, so that the call is still there for the check.
  await frame.waitForFunction(() => (window as unknown as Fake).editor.calls.length > 0);
  expect(await callsOf(frame)).toEqual([{ type: 'saveLock' }]);
});

test('who may only read has the file menu, too, turns the pages dark, and finds them so in any reader', async () => {
  const darkness = (frame: Frame): Promise<unknown> =>
    frame.evaluate(() => (window as unknown as { editor: { isDark: boolean } }).editor.isDark);
  // The given mode replaces the preset `edit`.
  const { page, frame } = await embedOpen({ config: { mode: 'view' } });
  await frame.getByRole('button', { name: 'File' }).click();
  await frame.locator('.fm-btn', { hasText: 'Back to the document' }).click();
  await frame.getByLabel('Light text on dark pages').click();
  expect(await darkness(frame)).toBe(true);
  const embedded = embedder('en', {}, 'embedded');
  // Of two routes that match, Playwright asks the one added last, so the reload gets the embedded
  // reader in place of the desktop editor. Its storage is the same, as the origin has not changed.
  await page.route('**/embedder.html', (route) => route.fulfill({ contentType: 'text/html', body: embedded }));
  await page.reload();
  const reader = (await (await page.waitForSelector('iframe:visible')).contentFrame())!;
  await showDocument(reader);
  await reader.getByLabel('More').click();
  // Looking for the item as already checked is the proof that the choice was carried over; the
  // click then turns it off.
  await reader.getByRole('menuitemcheckbox', { name: 'Dark pages', checked: true }).click();
  expect(await darkness(reader)).toBe(false);
});

test('a reader prints and keeps what the host makes of the pages', async () => {
  const { page, frame } = await embed({ type: 'embedded' });
  await showDocument(frame);
  // `embed` and `showDocument` leave the calls of the opening in the list, and these would spoil
  // the first comparison in `choose`.
  await frame.evaluate(() => (window as unknown as Fake).editor.calls.splice(0));
  // Both items go the same way: the page asks the engine to print, the engine's message goes to
  // the host, the host's answer comes back to the engine, and the engine at last names the address
  // of the finished file. What the page does with that file is what differs.
  const choose = async (item: string): Promise<void> => {
    await frame.getByRole('button', { name: 'More' }).click();
    await frame.getByRole('menuitem', { name: item }).click();
    expect(await callsOf(frame)).toEqual(['print']);
    await frame.evaluate(() =>
      (window as unknown as Fake).editor.send('kwe_onDocumentServerMessage', { type: 'print', data: 'pages' }),
    );
    await expect.poll(async () => (await heardBy(page)).at(-1)).toEqual(['onDocumentServerMessage', expect.anything()]);
    await page.evaluate(() => {
      const { docEditor } = window as unknown as { docEditor: { sendMessageToQV(message: unknown): void } };
      docEditor.sendMessageToQV({ type: 'print' });
    });
    await expect.poll(() => callsOf(frame)).toEqual([{ type: 'print' }]);
    // The address is made within the frame, so that it belongs to the page that will load it.
    await frame.evaluate(() =>
      (window as unknown as Fake).editor.send('kwe_onPrintUrl', URL.createObjectURL(new Blob(['file']))),
    );
  };
  // Waited for before the item is chosen, so that a download that starts at once is not missed.
  const download = page.waitForEvent('download');
  await choose('Download');
  // The name comes from the title `Report.docx`, with the extension of the printed file.
  expect((await download).suggestedFilename()).toBe('Report.pdf');
  await choose('Print');
  // It is enough that the frame is in the page; it need not be visible.
  await frame.locator('#id-print-frame').waitFor({ state: 'attached' });
});

test('a reader counts no results once nothing is sought any more', async () => {
  const { frame } = await embed({ type: 'embedded' });
  await showDocument(frame);
  await frame.getByRole('button', { name: 'More' }).click();
  await frame.getByRole('menuitem', { name: 'Search' }).click();
  // The engine answers any search with the current index 0 and a total of 5. The index counts from
  // zero, so the bar shows `1/5`. An empty field must show `0/0`, even though the engine would
  // again answer 5 if it were asked.
  for (const [typed, count] of [
    ['a', '1/5'],
    ['', '0/0'],
  ] as const) {
    await frame.locator('#search-bar-text').fill(typed);
    expect(await frame.locator('#search-bar-results').textContent()).toBe(count);
  }
  expect(await frame.locator('#search-bar-next').isEnabled()).toBe(false);
});

test('keys and letters reach what the title bar offers', async () => {
  const { page, frame } = await embedOpen();
  // Puts the focus into the editing area, from where the shortcut has to work.
  await frame.locator('#editor_sdk').click();
  await page.keyboard.press('Control+S');
  expect(await callsOf(frame)).toEqual(['save']);
  await page.keyboard.press('Alt');
  await frame.locator('.hint-div', { hasText: 'P' }).waitFor();
  await page.keyboard.press('P');
  // The order matters: the hints take the keys from the engine, give them back when a letter is
  // chosen, and then the button does its work.
  expect(await callsOf(frame)).toEqual(['keys false', 'keys true', 'print']);
  expect(await frame.locator('.hint-div').count()).toBe(0);
});

test('a person changes the shortcut of an action, and finds it again the next time', async () => {
  const { page, frame } = await embedOpen();
  type Controls = { Common: { Views: Record<string, new (options: object) => { show(): void }> } };
  type App = { DE: { getController(id: string): { getActionsMap(): Record<number, { action: object }> } } };
  // The dialog's class is loaded late, so it has to be waited for before it can be built.
  await frame.waitForFunction(() => (window as unknown as Controls).Common.Views['ShortcutsEditDialog']);
  await frame.evaluate(() => {
    const { Common, DE } = window as unknown as Controls & App;
    // The action under number 2 is the one that saves, as the key presses further down show.
    const { action } = DE.getController('Common.Controllers.Shortcuts').getActionsMap()[2]!;
    new Common.Views['ShortcutsEditDialog']!({ action }).show();
  });
  const field = frame.locator('.key-input');
  // These keys belong to another action, so the dialog must warn and lock its button.
  await field.press('Control+Z');
  const ok = frame.locator('.kwe-window', { has: field }).locator('.dlg-btn.primary');
  // Undo keeps its keys.
  expect([await frame.locator('.key-warning').textContent(), await ok.isDisabled()]).toEqual([
    'The action “Undo” needs this shortcut.',
    true,
  ]);
  // Free keys replace the refused ones, and Enter can then confirm the dialog.
  await field.press('Control+Shift+S');
  // Letters are for writing, and Enter is the answer to the dialog.
  await field.press('k');
  await field.press('Enter');
  await field.waitFor({ state: 'detached' });
  // The keys went to the dialog alone: nothing was saved while they were pressed, and the engine
  // has its keys back after it closed.
  expect(await callsOf(frame)).toEqual(['keys true']);
  await frame.locator('#editor_sdk').click();
  await page.keyboard.press('Control+Shift+S');
  expect(await callsOf(frame)).toEqual(['save']);
  await page.reload();
  const again = page.frames()[1]!;
  // Waiting for the load request is enough; the content is not reported as ready this time. The
  // focus is put on a button of the header, so that the keys are pressed inside the frame.
  await again.waitForFunction(() => (window as unknown as Partial<Fake>).editor?.info);
  await again.locator('.btn-header').first().focus();
  await page.keyboard.press('Control+S');
  await page.keyboard.press('Control+Shift+S');
  // Two shortcuts were pressed and one save came of it: the old keys no longer save, and the new
  // ones were kept over the reload.
  expect(await callsOf(again)).toEqual(['save']);
});

test('the interface speaks the language that the embedder asks for', async () => {
  const { page, frame } = await embedOpen({ lang: 'ru-RU' });
  expect(await frame.locator('.btn-header-mode .caption').textContent()).toBe('Редактирование');
  expect(await frame.evaluate(() => document.documentElement.lang)).toBe('ru');
  // The letters are those of the language, and its keyboard's, whatever the keyboard is set to.
  await frame.locator('#editor_sdk').click();
  // Hints are shown in Cyrillic letters. The hint `Ы` lies on the key that types `s` on a Latin
  // keyboard, so pressing `s` must choose it.
  await page.keyboard.press('Alt');
  await frame.locator('.hint-div', { hasText: 'Ы' }).waitFor();
  // Empties the list, so that the save found afterwards can only come from the key.
  await callsOf(frame);
  await page.keyboard.press('s');
  expect(await callsOf(frame)).toContain('save');
});

test('a theme of the themes file is chosen, and colours the page from its first moment the next time', async () => {
  const { page, frame } = await embedOpen();
  type Interface = {
    Common: {
      UI: {
        Themes: { map(): Map<string, unknown>; setTheme(id: string): void; parse_themes_object(file: object): void };
      };
    };
  };
  await frame.evaluate(() => {
    const { Themes } = (window as unknown as Interface).Common.UI;
    // The second colour name could not stand in a style sheet, and the second theme has a space in
    // its id and nothing else. The good theme beside them must work all the same.
    const colors = { 'toolbar-header-document': '#123456', 'bad;}': 'red' };
    Themes.parse_themes_object({ themes: [{ id: 'theme-sea', name: 'Sea', type: 'dark', colors }, { id: 'x y' }] });
    Themes.setTheme('theme-sea');
  });
  // Reads the class and the computed value, so it sees what is in effect and not what was stored.
  const look = (target: Frame): Promise<unknown> =>
    target.evaluate(() => [
      document.body.classList.contains('theme-type-dark'),
      getComputedStyle(document.body).getPropertyValue('--toolbar-header-document'),
    ]);
  expect(await look(frame)).toEqual([true, '#123456']);
  // With the start module blocked, the reloaded page can take its colours only from what it does
  // by itself with the stored theme.
  await page.route(/assets\/start-[^/]*\.js/, (route) => route.abort());
  await page.reload();
  await page.frames()[1]!.locator('.skheader').waitFor();
  expect(await look(page.frames()[1]!)).toEqual([true, '#123456']);
});

test('a chosen theme stays, also one whose file another one names, and one that the system had asked for', async () => {
  const { page, frame } = await embedOpen();
  // Asks for the frame anew on each call, so that it also works after the reload, when the old
  // frame has been replaced.
  const stored = (): Promise<unknown> =>
    page.frames()[1]!.evaluate(() => {
      const { id, isChosen } = JSON.parse(localStorage.getItem('ui-theme')!);
      return [id, isChosen];
    });
  // Nobody has chosen yet: the light theme follows from the colour scheme that `embed` sets.
  await expect.poll(stored).toEqual(['theme-light', false]);
  await frame.evaluate(() => {
    const { Common } = window as unknown as { Common: { UI: { Themes: { setTheme(id: string): void } } } };
    Common.UI.Themes.setTheme('theme-light');
    // The entry is put aside under another key because the next line overwrites it. The check
    // below reads it there: choosing the theme that was already in use must still mark it as
    // chosen.
    localStorage.setItem('kept', localStorage.getItem('ui-theme')!);
    // Stores a theme that the page does not know at this point; it gets its colours from the files
    // served after the reload.
    localStorage.setItem('ui-theme', JSON.stringify({ id: 'theme-sea', type: 'dark', isChosen: true }));
  });
  expect(await frame.evaluate(() => JSON.parse(localStorage.getItem('kept')!).isChosen)).toBe(true);
  // The list names another file instead of holding the theme, so the page needs two requests
  // before it knows the theme.
  await page.route('**/themes.json', (route) => route.fulfill({ json: { themes: ['own/sea.json'] } }));
  const colors = { 'toolbar-header-document': '#123456' };
  await page.route('**/own/sea.json', (route) => route.fulfill({ json: { id: 'theme-sea', type: 'dark', colors } }));
  await page.reload();
  const again = page.frames()[1]!;
  await showDocument(again);
  const color = () =>
    again.evaluate(() => getComputedStyle(document.body).getPropertyValue('--toolbar-header-document'));
  // Polled, since the files may arrive after the document is shown.
  await expect.poll(color).toBe('#123456');
  // While the theme's file was still on its way, the page must not have put a default in its
  // place.
  expect(await stored()).toEqual(['theme-sea', true]);
});

test('what the embedder hides of the ribbon is gone from a phone, too', async () => {
  const layout = { toolbar: { insert: false } };
  const { page, frame } = await embedOpen({ config: { customization: { layout } } });
  // At this width the tabs are found in the list behind a button.
  await page.setViewportSize({ width: 390, height: 780 });
  await frame.locator('.btn-tabs > button').click();
  const tabs = frame.locator('.btn-tabs li:visible');
  // Waits for a tab that must be there, so that a count of 0 for the hidden one cannot come from a
  // list that is still closed.
  await tabs.filter({ hasText: 'Layout' }).waitFor();
  expect(await tabs.filter({ hasText: 'Insert' }).count()).toBe(0);
});

test('a desktop host is told what goes on, and a file that cannot be written is edited as a copy', async () => {
  const { page, frame } = await embedOpen({
    config: { isDesktopApp: true, canCreateNew: true, createUrl: 'desktop://create.new' },
    // Runs before the page's scripts, so the page finds the desktop object when it starts.
    // `commands` keeps every command with its text, in order.
    before: () => {
      const commands: [string, string][] = [];
      const execCommand = (name: string, text: string): void => void commands.push([name, text]);
      // One text document and one spreadsheet: the editor lists just the first. Its path is given
      // with `&amp;` and must be shown, and sent back, with a plain `&`.
      const recentFiles = [
        { id: 4, type: 0x101, path: '/home/ann/A &amp; B.docx' },
        { id: 5, type: 0x301, path: '/home/ann/Costs.xlsx' },
      ];
      Object.assign(window, { commands, KweDesktopEditor: { execCommand, features: { recentFiles } } });
    },
  });
  await frame.locator('.synch-tip-root', { hasText: 'Document is read only.' }).waitFor();
  // The note about reading stands in the field of the name, after the title.
  expect(await frame.locator('#rib-doc-name').inputValue()).toBe('Report.docx (Read only)');
  // After this event from the engine the host is told that the file is no longer read only, which
  // is the second `ombrel:features` entry below.
  await frame.evaluate(() => (window as unknown as Fake).editor.send('kwe_onDocumentName'));
  await frame.locator('#editor_sdk').click();
  await page.keyboard.press('Control+N');
  // The notice heeds the key, and leaves the menu free.
  await page.keyboard.press('Escape');
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Recent files' }).click();
  await expect.poll(() => frame.locator('.recent-file').allInnerTexts()).toEqual(['A & B.docx\n/home/ann']);
  await frame.locator('.recent-file').click();
  // The whole list is compared, so an extra or repeated command fails as well. The type 257 is the
  // 0x101 given above, written in decimal.
  expect(await frame.evaluate(() => (window as unknown as { commands: unknown }).commands)).toEqual([
    ['editor:onready', ''],
    ['ombrel:features', '{"readonly":true}'],
    ['ombrel:features', '{"readonly":false}'],
    ['create:new', 'word'],
    ['open:recent', '{"name":"A & B.docx","path":"/home/ann/A & B.docx","id":4,"type":257}'],
  ]);
});

test('a new name is taken without its extension, and refused when no system allows it', async () => {
  const { page, frame } = await embedOpen();
  const name = frame.locator('#rib-doc-name');
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Rename' }).click();
  await frame.waitForFunction(() => document.activeElement?.id === 'rib-doc-name');
  // While the name is being edited the field holds `Report`, without `.docx`.
  expect(await name.inputValue()).toBe('Report');
  // A colon is not allowed, so a dialog lists the refused characters. Once it is closed the focus
  // must be back in the field, or the next name would go nowhere.
  await name.fill('a:b');
  await name.press('Enter');
  await frame.locator('.kwe-window', { hasText: '*+:"<>?|/' }).locator('.dlg-btn').click();
  await frame.waitForFunction(() => document.activeElement?.id === 'rib-doc-name');
  await name.fill('Letter');
  await name.press('Enter');
  // The field gets its extension back, while the host is asked for the bare `Letter`, as the last
  // check shows.
  await expect.poll(() => name.inputValue()).toBe('Letter.docx');
  // It stays: nothing goes back into the field once the name is taken.
  await frame.waitForTimeout(100);
  expect(await name.inputValue()).toBe('Letter.docx');
  await expect.poll(() => heardBy(page)).toContainEqual(['onRequestRename', 'Letter']);
});

test('the host hears who wants a favorite or to share, and says what is one', async () => {
  // The region is separate from the language and reaches the engine as the first part of its
  // locale.
  const { page, frame } = await embedOpen({ config: { region: 'de-DE' } });
  expect(await frame.evaluate(() => (window as unknown as { editor: { locale: unknown } }).editor.locale)).toEqual([
    'de-DE',
    '',
    '',
  ]);
  const star = frame.getByRole('button', { name: 'Mark as favorite' });
  // The document starts with `favorite: false`, so the click asks the host for `true`.
  await star.click();
  await frame.getByRole('button', { name: 'Share' }).click();
  await expect
    .poll(() => heardBy(page))
    .toEqual([
      ['onDocumentReady', undefined],
      ['onMetaChange', { favorite: true }],
      ['onRequestSharingSettings', undefined],
    ]);
  // The star changes once the host has kept it.
  expect(await star.isVisible()).toBe(true);
  type Host = { docEditor: { setFavorite(isFavorite: boolean): void } };
  // The answer of the host, and not the click, turns the button into its opposite.
  await page.evaluate(() => (window as unknown as Host).docEditor.setFavorite(true));
  await frame.getByRole('button', { name: 'Remove from favorites' }).waitFor();
});

test("the host's page of sharing settings opens within the editor, which takes the new rights from it alone", async () => {
  const sharingSettings = [{ user: 'Ben', permissions: 'Full access' }];
  // The settings page reports the rights to its parent, which is the editor and not the embedder.
  const told = `parent.postMessage(${JSON.stringify({ sharingSettings })}, '*')`;
  const { page, frame } = await embed({ config: { sharingSettingsUrl: '/sharing.html' } });
  await frame.waitForFunction(() => (window as unknown as Partial<Fake>).editor?.info);
  type Modules = { Common: { NotificationCenter: { on(name: string, heard: (rights: unknown) => void): void } } };
  await frame.evaluate(() => {
    (window as unknown as Fake).editor.send('kwe_onDocumentContentReady');
    // Listens for the page's own event and puts the rights on the window, where the test can wait
    // for them. It has to listen before the dialog is opened.
    (window as unknown as Modules).Common.NotificationCenter.on('collaboration:sharingupdate', (rights) =>
      Object.assign(window, { rights }),
    );
  });
  await frame.locator('#loading-mask').waitFor({ state: 'detached' });
  await page.route('**/sharing.html', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<script>${told}</script>` }),
  );
  await frame.getByRole('button', { name: 'Share' }).click();
  await frame.waitForFunction(() => 'rights' in window);
  expect(await frame.evaluate(() => (window as unknown as { rights: unknown }).rights)).toEqual(sharingSettings);
  // Nobody closes the dialog in this test; the message with the rights has to do it.
  await frame.locator('.access-dialog').waitFor({ state: 'detached' });
});

test('the person is told what goes wrong in an open document, and the document gets no keys meanwhile', async () => {
  const { page, frame } = await embed();
  // One late module that cannot be had keeps nobody from the rest.
  await page.route(/assets\/LanguageInfo-[^/]*\.js/, (route) => route.abort());
  await showDocument(frame);
  await frame.locator('#file').click();
  const menu = frame.locator('#file-menu-panel');
  await menu.waitFor();
  // Drops the calls made by opening the menu, so that the next check sees what Escape does.
  await callsOf(frame);
  expect(await menu.evaluate((panel) => panel.contains(document.activeElement))).toBe(true);
  await page.keyboard.press('Escape');
  expect(await callsOf(frame)).toEqual(['keys true']);

  await frame.evaluate(() => {
    (window as unknown as Fake).editor.send('kwe_onError', 1);
    // Elsewhere the end of an edit gives the keys back to the engine. Sent while the error box is
    // open, it must not do so, and the list stays empty.
    (window as unknown as Hub).Common.NotificationCenter.trigger('edit:complete');
  });
  const box = frame.locator('.kwe-window', { hasText: 'That did not work.' });
  await box.waitFor();
  expect(await callsOf(frame)).toEqual([]);
  await box.locator('.dlg-btn').click();
  // Compared as sets, because it does not matter how often the keys are given back, but nothing
  // else may be called.
  expect(new Set(await callsOf(frame))).toEqual(new Set(['keys true']));
});

test('a new name keeps the mark of unsaved changes, and lost rights stay lost', async () => {
  const { page, frame } = await embedOpen();
  await frame.evaluate(() => {
    // The scripted engine gets a few more answers that this test needs, and says from now on that
    // the document has changes.
    const { editor } = window as unknown as { editor: Fake['editor'] & { isDocumentModified(): boolean } };
    editor.isDocumentModified = () => true;
    const answers = { kwe_IsReadingView: () => false, kwe_getPrintedPages: async () => [] };
    Object.assign(editor, { kwe_coAuthoringDisconnect() {}, kwe_setDocumentMode() {}, ...answers });
    // The new title must appear with the star in front, which stands for unsaved changes.
    editor.send('kwe_onMeta', { title: 'Other.docx' });
  });
  expect(await frame.title()).toBe('* Other.docx - Quorvane Document Editor');
  const say = { command: 'processRightsChange', data: { enabled: false } };
  // Sent twice, as text in the form in which the frame takes its commands. The second message must
  // not undo what the first has set.
  for (let time = 0; time < 2; time++)
    await page.evaluate(
      (message) => document.querySelector('iframe')!.contentWindow!.postMessage(JSON.stringify(message), '*'),
      say,
    );
  type Rights = { DE: { getController(id: string): { _state: { lostEditingRights: boolean } } } };
  await frame.locator('.synch-tip-root').first().waitFor();
  // The tip may already be there after the first message; this leaves time for the second to be
  // handled, too.
  await page.waitForTimeout(50);
  const isLost = (): boolean => (window as unknown as Rights).DE.getController('Main')._state.lostEditingRights;
  expect(await frame.evaluate(isLost)).toBe(true);
  // Opens the file menu by way of printing, which must still be offered, while saving must not.
  await frame.evaluate(() => (window as unknown as Hub).Common.NotificationCenter.trigger('file:print'));
  await frame.locator('.fm-btn', { hasText: 'Print' }).waitFor();
  const offered = (await frame.locator('.fm-btn:visible').allInnerTexts()).map((text) => text.trim());
  expect(offered).toContain('Print');
  expect(offered).not.toContain('Save');
});

// Each row holds the end of the title, extra configuration and the name that the folder page
// should receive. With a limit of 4 characters the typed `Mine too` is cut to `Mine`, and both
// rows get the extension of the copy, `.odt`.
test.each([
  ['with the name of the document', {}, 'Report.odt'],
  ['with a name that an online file store takes', { wopi: { FileNameMaxLength: 4 } }, 'Mine.odt'],
])('a copy goes to the page on which the host has people choose a folder, %s', async (_title, config, name) => {
  const { page, frame } = await embedOpen({
    config: { saveAsUrl: '/folders.html', ...config },
    before: () => {
      const url = URL.createObjectURL(new Blob(['the copy']));
      // This runs in every frame, but the copy is offered on the top window alone, which is where
      // the embedder lives.
      if (window === window.top) Object.assign(window, { APP: { makeCopy: async () => ({ url, fileType: 'odt' }) } });
    },
  });
  // The page writes down the title and the content it receives and answers with an error. Its
  // button reports success instead, so one page plays both outcomes.
  const folders = `<button onclick="parent.postMessage({ saved: true }, '*')">Here</button><script>
    onmessage = async ({ data }) => {
      document.body.append(data.title + ': ' + (await data.file.text()));
      parent.postMessage({ error: 'This folder is full.' }, '*');
    };</script>`;
  await page.route('**/folders.html', (route) => route.fulfill({ contentType: 'text/html', body: folders }));
  await frame.locator('#file').click();
  await frame.locator('.fm-btn', { hasText: 'Save a copy' }).click();
  // A name is asked for only in this case. The triple click selects the suggested one, so that the
  // typing replaces it.
  if ('wopi' in config) {
    await frame.locator('.text-input-dlg input').click({ clickCount: 3 });
    await page.keyboard.type('Mine too');
    await page.keyboard.press('Enter');
  }
  // The refusal is shown over the dialog and closing it must leave the folder page open, since the
  // same page is used for the next try.
  const refusal = frame.locator('.kwe-window', { hasText: 'This folder is full.' });
  await refusal.locator('.dlg-btn').click();
  const choice = frame.frameLocator('.access-frame');
  await choice.getByText(`${name}: the copy`).waitFor();
  await choice.getByText('Here').click();
  // The report of success closes the dialog.
  await frame.locator('.access-dialog').waitFor({ state: 'detached' });
});
