import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import { useBrowser } from './browser.ts';
import { useHost } from './viewer-host.ts';

const browser = useBrowser();
const host = useHost();

/** How far a character of the font goes at 24 points: all are of one width. */
const advance = (24 * 0.6 * 25.4) / 72;

/** Two pages as an engine records them, each with text and a picture. */
function recordPages(): number[] {
  const renderer = new CDocumentRenderer();
  renderer.DocInfo({
    kwe_getTitle: () => 'Report',
    kwe_getCreator: () => 'Ann',
    kwe_getSubject: () => null,
    kwe_getKeywords: () => null,
  });
  for (const [text, Bold] of [
    ['First page, größer', false],
    ['Second page', true],
  ] as const) {
    renderer.BeginPage(210, 297);
    renderer.b_color1(20, 40, 90, 255);
    renderer.SetFont({ FontFamily: { Name: 'Courier New', Index: -1 }, FontSize: 24, Bold, Italic: false });
    for (const [index, letter] of [...text].entries()) {
      renderer.FillTextCode(20 + advance * index, 40, letter.codePointAt(0)!);
    }
    renderer.drawImage('image1.png', 20, 60, 50, 50, 255);
  }
  return [...renderer.Memory.GetData()];
}

test('a host gets a real PDF for a print stream with its media', async () => {
  const { page, errors } = await browser.reopen('about:blank');
  await host.open(page);
  const reply = await page.evaluate(async (pages) => {
    await eventNamed('ready');
    const canvas = new OffscreenCanvas(8, 8);
    const context = canvas.getContext('2d')!;
    context.fillStyle = 'rgb(200 30 30 / 50%)';
    context.fillRect(0, 0, 8, 8);
    const picture = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
    const { error, result } = await call('buildPdf', {
      stream: new Uint8Array(pages),
      media: { 'image1.png': picture },
    });
    return { error, bytes: [...((result?.['bytes'] as Uint8Array | undefined) ?? [])], size: result?.['pdfBinBytes'] };
  }, recordPages());
  expect(reply.error).toBeUndefined();

  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const file = join(folder, 'out.pdf');
  const run = (program: string, ...args: string[]): string => execFileSync(program, args, { encoding: 'utf8' });
  try {
    writeFileSync(file, Uint8Array.from(reply.bytes));
    run('qpdf', '--check', file);
    expect(run('pdftotext', file, '-').replace(/\s+/g, ' ')).toContain('First page, größer');
    expect(run('pdfinfo', file)).toMatch(/Title:\s+Report\n[\s\S]*Pages:\s+2\n/);
    expect(run('pdfimages', '-list', file)).toContain('smask');
    // Name, type, encoding, embedded, subset, with a Unicode map.
    const fonts = run('pdffonts', file).split('\n').slice(2, -1);
    expect(fonts).toHaveLength(2);
    for (const font of fonts) expect(font).toMatch(/yes yes yes/);
  } finally {
    rmSync(folder, { recursive: true });
  }
  expect(errors).toEqual([]);
});
