/*
 * Brings three people into one session, quietly changes the copy that one of them has, and expects
 * that he gets what the others have without losing his place or his way of working. The same test
 * runs for a text, a workbook and slides; `kinds` says how each is read and spoiled, and those
 * functions run inside the page. The order matters: the copies agree first, then one is spoiled,
 * then people go on writing while a second copy loads unseen behind the first.
 */
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import { useBrowser } from './browser.ts';
import { placeOnPage, shownEditor } from './editors.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { beginSession, joinSession, type Person } from './people.ts';

/**
 * Called at the top level because it registers the hooks that launch the browser before the tests
 * and clear its pages after them.
 */
const browser = useBrowser();

/**
 * One type stands for three editors, so a member may be absent at run time. The calls for tracked
 * changes are optional for that reason.
 */
type Api = EditorApiBase & { readonly logicDocument: CPresentation } & Pick<kwe_spreadsheet_api, 'workbook' | 'view'> &
  Partial<Pick<kwe_docs_api, 'kwe_GetLocalTrackRevisions' | 'kwe_SetLocalTrackRevisions'>>;
/**
 * Declared for the types alone. Code that uses it has to run through `evaluate`, since the test's
 * own process has no such variable.
 */
declare const editor: Api;

interface Kind {
  readonly file: string;
  readonly parts: typeof letter;
  /** What the document says. */
  read(): string;
  /** A fault has one page have something else than all others, and nobody is told. What is laid out keeps its length. */
  spoil(): void;
}

const kinds: Readonly<Record<string, Kind>> = {
  'a text': {
    file: 'letter.docx',
    parts: letter,
    read: () => editor.logicDocument.GetText(),
    // Reverses the characters in their own array, so the length stays. `void` keeps the array from
    // being sent back as the result of `evaluate`.
    spoil: () =>
      void (editor.logicDocument.GetAllParagraphs({ All: true })[0]!.Content[0] as ParaRun).Content.reverse(),
  },
  'a workbook': {
    file: 'book.xlsx',
    parts: spreadsheet,
    read: () => {
      const cells: string[] = [];
      editor.workbook!.aWorksheets[0]!._forEachCell((cell) => void cells.push(cell.getValueForEdit()));
      return cells.join('|');
    },
    // This spoils something only if A1 held another value than 41 before.
    spoil: () => void editor.workbook!.aWorksheets[0]!._getCell(0, 0, (cell) => cell.setValueNumberInternal(41)),
  },
  slides: {
    file: 'talk.pptx',
    parts: presentation,
    read: () =>
      editor.logicDocument
        .getCountedElements(true)
        .map((paragraph) => paragraph.GetText())
        .join('|'),
    spoil: () =>
      void ((editor.logicDocument.getCountedElements(true)[0] as Paragraph).Content[0] as ParaRun).Content.reverse(),
  },
};

/** Types where the person is. */
async function write({ page }: Person, text: string): Promise<void> {
  // Enter ends the entry in a cell, but begins a new paragraph in a text. Checks therefore look
  // for the word within what is read.
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}
/**
 * Looks the frame up at each call, because another one may have taken its place since the person
 * joined.
 */
const shown = ({ page }: Person): Promise<Frame> =>
  shownEditor(page.frames().find((frame) => frame.url().includes('/viewer/index'))!);

test.each(Object.keys(kinds))('who has something else than all others gets what they have: %s', async (name) => {
  const { file, parts, read, spoil } = kinds[name]!;
  const room = await beginSession(file, parts);
  const people: Person[] = [];
  for (const person of ['Anna', 'Ben', 'Cleo']) people.push(await joinSession(browser, room, person));
  const [anna, ben] = people as [Person, Person];
  const readAll = (): Promise<string[]> =>
    Promise.all(people.map(async (person) => (await shown(person)).evaluate(read)));
  // Asks that every copy contains the word, not that the copies are equal. That way it also holds
  // while one of them is spoiled.
  const toAgree = (text: string): Promise<void> =>
    expect.poll(readAll).toEqual(people.map(() => expect.stringContaining(text)));
  for (const { editor: frame, page } of [anna, ben]) {
    // On a slide the click has to hit a place on the page; for the others a fixed point in the
    // window will do.
    const point = name === 'slides' ? await placeOnPage(frame, 60, 40) : ([500, 300] as const);
    await page.mouse.click(...point);
    await frame.evaluate(() => editor.kwe_enableKeyEvents(true));
  }
  await write(ben, 'One');
  await toAgree('One');

  await ben.editor.evaluate(spoil);
  // Two different readings among three people: Anna and Cleo agree, Ben differs. One would mean
  // that the spoiling had no effect.
  expect(new Set(await readAll()).size).toBe(2);
  await write(anna, 'Two');
  // What he types goes on into the document that he sees.
  // Another frame that nobody sees loads scripts ahead.
  const behind = ben.page.frameLocator('iframe').locator('#stage iframe[inert]:not([src$="preload.html"])');
  const unseen = (await (await behind.elementHandle())!.contentFrame())!;
  // The name is tested first, as the frame may not have run its scripts yet and reading `editor`
  // would throw then.
  const isThere = (): boolean => 'editor' in window && editor.isDocumentLoadComplete;
  // By the clock: nothing is painted there.
  await unseen.waitForFunction(isThere, undefined, { polling: 50 });
  await write(ben, 'Meanwhile');
  await toAgree('Meanwhile');
  // Taken from the old frame after the last typing, to be compared with the new one further down.
  const place = await ben.editor.evaluate(() => editor.kwe_getOwnPlace());
  await ben.editor.evaluate(() => editor.kwe_SetLocalTrackRevisions?.(true));
  await ben.page.frameLocator('iframe').getByText('It now shows what all have').waitFor({ timeout: 90_000 });
  const [before, ...others] = await readAll();
  // Ben and Cleo are compared with Anna, so it's the spoiled copy that has to give way.
  expect(others).toEqual([before, before]);
  expect(before).toContain('Two');

  // He goes on where he was, his changes tracked as before, and can take that back.
  const again = await shown(ben);
  // Kinds that don't track changes lack the method and count as passed.
  expect(await again.evaluate(() => editor.kwe_GetLocalTrackRevisions?.() ?? true)).toBe(true);
  expect(await again.evaluate(() => editor.kwe_getOwnPlace())).toBe(place);
  await write(ben, 'Three');
  await toAgree('Three');
  await ben.page.keyboard.press('Control+Z');
  await ben.page.keyboard.press('Control+Z');
  // The two undos may take back what was written since the exchange, but nothing older: they have
  // to end at `before` for all three.
  await expect.poll(readAll).toEqual([before, before, before]);
  expect(people.flatMap(({ errors }) => errors)).toEqual([]);
});
