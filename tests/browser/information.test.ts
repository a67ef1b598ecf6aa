/*
 * Checks the data a document carries about itself, first inside the editors and then in an
 * exported PDF. The first test changes title and properties through the editor's interface, steps
 * through undo and redo, and opens the saved binary again to see what was kept. The second writes
 * the PDF to a temporary folder and reads it with the programs `pdfinfo` and `qpdf`, which have to
 * be installed on the machine.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { c_oVariantTypes } from '#pravik/common/base/codes/binary/variantTypes.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { useBrowser } from './browser.ts';
import { letter, presentation, spreadsheet } from './packages.ts';
import { pickFile } from './pickedFile.ts';
import { openFile, useHost } from './viewer-host.ts';

// What a document says about itself, in all editors.

const browser = useBrowser();
const host = useHost();

test.each([
  ['Letter.docx', letter],
  ['Costs.xlsx', spreadsheet],
  ['Talk.pptx', presentation],
])('%s: title and properties change, with undo, and are saved with the time and the revision', async (name, parts) => {
  const { page, errors } = await browser.reopen('about:blank');
  const frame = await pickFile(page, name, makePackage(parts));
  // The type is handed over as an argument, because the function runs in the frame and cannot see
  // this module's imports.
  const steps = await frame.evaluate(async (type) => {
    const { editor } = window as unknown as { editor: kwe_docs_api & { openBinary(bytes: Uint8Array): Promise<void> } };
    const told: string[] = [];
    // Joins title, revision and own properties with blanks. A missing revision leaves its place
    // empty, hence the two blanks in `Plan  Client=Ben`.
    const tell = (): void => {
      const core = editor.kwe_getCoreProps()!;
      const own = editor.kwe_getAllCustomProperties().map((one) => `${one.kwe_getName()}=${one.kwe_getValue()}`);
      told.push([core.kwe_getTitle(), core.kwe_getRevision(), ...own].join(' '));
    };
    editor.kwe_setCoreProps({ title: 'Plan' });
    editor.kwe_addCustomProperty('Client', type, 'Ann');
    editor.kwe_modifyCustomProperty(0, 'Client', type, 'Ben');
    tell();
    // Two steps back undo the change to Ben and then the adding of the property, but not the
    // title. One step forward brings back Ann.
    editor.Undo();
    editor.Undo();
    tell();
    editor.Redo();
    tell();
    // What was final is not after a change.
    editor.kwe_addCustomProperty('_MarkAsFinal', type, 'true');
    // Only a file that somebody has kept makes the next one another revision.
    let binary = editor.kwe_getEditorBinary();
    // Each binary is taken before its round ends, so the third can reflect only the two rounds
    // before it. One of those was kept, and the revision is 2.
    for (const isKept of [false, true, true]) {
      const place = editor.kwe_startHandingOver();
      binary = editor.kwe_getEditorBinary();
      editor.kwe_endHandingOver(place, isKept);
    }
    await editor.openBinary(binary);
    tell();
    const core = editor.kwe_getCoreProps()!;
    // The time is compared with a minute's tolerance, since the exact moment is not known.
    told.push(`${core.kwe_getLastModifiedBy()} ${Date.now() - core.kwe_getModified()!.getTime() < 60_000}`);
    return told;
  }, c_oVariantTypes.vtLpwstr);
  expect(steps).toEqual(['Plan  Client=Ben', 'Plan ', 'Plan  Client=Ann', 'Plan 2 Client=Ann', 'Guest true']);
  expect(errors).toEqual([]);
});

/** What the outline of a PDF says, each level further in. */
interface PdfOutline {
  /**
   * The names of these fields are those of the JSON that `qpdf` prints.
   */
  readonly title: string;
  readonly destpageposfrom1: number;
  readonly kids: readonly PdfOutline[];
}
/**
 * Writes a line for each entry with its page, and its children with one more dash: "Deep" below
 * "One" becomes `-Deep 1`.
 */
const outlineOf = (entries: readonly PdfOutline[], indent = ''): string[] =>
  entries.flatMap(({ title, destpageposfrom1: page, kids }) => [
    `${indent}${title} ${page}`,
    ...outlineOf(kids, `${indent}-`),
  ]);

/**
 * Levels count from zero, so 0 is a heading of the first level.
 */
const heading = (text: string, level: number, more = ''): string =>
  `<w:p><w:pPr>${more}<w:outlineLvl w:val="${level}"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const bookmark = (name: string, id: number): string =>
  `<w:p><w:bookmarkStart w:id="${id}" w:name="${name}"/><w:r><w:t>text</w:t></w:r><w:bookmarkEnd w:id="${id}"/></w:p>`;
/**
 * "Deep" skips a level and still comes directly under "One". The empty heading is left out of the
 * outline, and "Two" starts page 2.
 */
const headings = [heading('One', 0), heading('Deep', 2), heading('', 0), heading('Two', 0, '<w:pageBreakBefore/>')];
/**
 * The name that begins with an underscore is expected to stay out of the outline.
 */
const bookmarks = [bookmark('Price', 1), bookmark('_Ref1', 2)];

test.each([
  ['headings with text', [...headings, ...bookmarks], ['One 1', '-Deep 1', 'Two 2']],
  ['bookmarks where there are no headings', bookmarks, ['Price 1']],
])('a PDF has the title of its document, and an outline of the %s', async (_, paragraphs, expected) => {
  const body = paragraphs.join('');
  const file = makePackage({ 'word/document.xml': { text: `<w:document><w:body>${body}</w:body></w:document>` } });
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const frame = await openFile(page, 'a.docx', file);
  await frame.evaluate(() =>
    (window as unknown as { editor: kwe_docs_api }).editor.kwe_setCoreProps({ title: 'Plan' }),
  );
  // The bytes are spread into a plain array for the way from the page to the test.
  const bytes = await page.evaluate(async () => [...((await call('exportPdf')).result!['bytes'] as Uint8Array)]);
  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const pdf = join(folder, 'out.pdf');
  // Throws when the program is missing or ends with an error, which fails the test.
  const run = (program: string, ...args: string[]): string => execFileSync(program, args, { encoding: 'utf8' });
  try {
    writeFileSync(pdf, Uint8Array.from(bytes));
    expect(run('pdfinfo', pdf)).toMatch(/Title:\s+Plan\n/);
    const { outlines } = JSON.parse(run('qpdf', '--json', '--json-key=outlines', pdf));
    expect(outlineOf(outlines)).toEqual(expected);
  } finally {
    // Runs after a failed check too, so no folder is left behind.
    rmSync(folder, { recursive: true });
  }
  expect(errors).toEqual([]);
});
