/*
 * Checks that a drawn board looks the same on paper as in its stored reference picture. The page
 * opened with ?print leaves its print stream as base64 in an attribute of the body, toPdf has the
 * converter make a PDF of that stream, and pdftoppm turns the PDF into a picture to be measured.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createConverter } from '#converter/index.ts';
import { writeParameters } from '#converter/parameters.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { difference } from './difference.ts';
import { useGallery } from './gallery.ts';

const show = useGallery('?print');

async function toPdf(stream: Uint8Array): Promise<Uint8Array> {
  const { FS, main1 } = await createConverter({ print: (line) => expect.fail(line) });
  const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
  for (const folder of Object.values(folders)) FS.makeFolder(folder);
  const files = { input: '/working/output.bin', output: '/working/output.pdf' };
  const parameters = writeParameters({ ...files, ...folders, formatTo: FORMAT.pdf });
  FS.write('/working/params.xml', new TextEncoder().encode(parameters));
  // The input named in the parameters stays empty: the drawing comes from pdf.bin, which has to be
  // there before main1 runs.
  FS.write(files.input, new Uint8Array());
  FS.write('/working/pdf.bin', stream);
  expect(await main1('/working/params.xml')).toBe(0);
  return FS.read(files.output);
}

// The canvas is drawn on whole pixels and the PDF between them: what counts is how it looks from a little further away.
test.each(['shapes', 'fills', 'lines'])('the board of %s looks on paper as on the screen', async (board) => {
  const page = await show(board);
  const printed = await page.locator('body').getAttribute('data-printed');
  const pdf = await toPdf(Buffer.from(printed!, 'base64'));
  // The picture comes through stdout. Beyond maxBuffer, 128 MiB here and 1 MiB by default, the
  // call would throw. 384 dots per inch are four for each CSS pixel of 1/96 inch.
  const picture = execFileSync('pdftoppm', ['-r', '384', '-png'], { input: pdf, maxBuffer: 1 << 27 });
  const reference = readFileSync(join(import.meta.dirname, 'references', `${board}.png`));
  expect((await difference(page, picture, reference, 4)).all).toBeLessThan(0.025);
});
