/*
 * Times the two halves of printing apart: recording 200 pages of 50 lines with 100 glyphs each,
 * and turning such a recording into a PDF. The converter, its folders, the font and the recorded
 * stream are prepared once when the module loads, so that the second benchmark spends its time in
 * the conversion alone and meets the same input files in each pass.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { bench, describe } from 'vitest';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import { readFontFaces } from '../fonts/FontFace.ts';
import { createConverter } from '../index.ts';
import { writeParameters } from '../parameters.ts';

// 200 pages with a million glyphs: a print job that people wait for.

const font = new Uint8Array(readFileSync(join(import.meta.dirname, '../../generated/fontpack/Tinos-Regular.ttf')));
const [face] = readFontFaces(font);
const words = 'The quick brown fox jumps over the lazy dog while 1,024 angry bears sleep (soundly) in their caves. ';

function record(pages: number): Uint8Array {
  const renderer = new CDocumentRenderer();
  let seed = 1;
  for (let page = 0; page < pages; page++) {
    renderer.BeginPage(210, 297);
    renderer.b_color1(0, 0, 0, 255);
    renderer.SetFontInternal('Tinos', 7, 0);
    for (let line = 0; line < 50; line++) {
      let x = 20;
      for (let i = 0; i < 100; i++) {
        // Starting from 1, the seed gives every run the same text. It stays below 2^31, so its
        // product with 48271 stays below 2^47 and is exact in a double. Only every eleventh glyph
        // takes a random letter; the others walk through the sentence, shifted by one from line to
        // line.
        seed = (seed * 48271) % 0x7fffffff;
        const code = words.charCodeAt(i % 11 === 0 ? seed % words.length : (i + line) % words.length);
        const glyph = face!.glyphOf(code);
        renderer.tg(glyph, x, 20 + 5 * line, [code]);
        // The engine measures in parts of a point, and justified lines have wider spaces.
        x += ((Math.round(face!.widthOf(glyph) * 0.448) / 64) * 25.4) / 72 + (code === 32 ? 0.13 : 0);
      }
    }
  }
  return renderer.Memory.GetDataUint8();
}

const converter = await createConverter({ print: (line) => console.log(line) });
const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
for (const folder of Object.values(folders)) converter.FS.makeFolder(folder);
const parameters = { input: '/working/output.bin', output: '/working/output.pdf', ...folders, formatTo: FORMAT.pdf };
converter.FS.write('/working/fonts/font.ttf', font);
converter.FS.write('/working/output.bin', new Uint8Array());
converter.FS.write('/working/pdf.bin', record(200));
converter.FS.write('/working/params.xml', new TextEncoder().encode(writeParameters(parameters)));

describe('200 pages with a million glyphs', () => {
  bench('record', () => void record(200), { time: 2000 });
  bench(
    'print stream to PDF',
    async () => {
      await converter.main1('/working/params.xml');
    },
    { time: 2000 },
  );
});
