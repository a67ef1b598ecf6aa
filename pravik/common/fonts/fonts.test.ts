import { readFileSync } from 'node:fs';
import { beforeAll, expect, test } from 'vitest';
import { loadFontEngine } from '../../../fontengine/index.ts';
import { setFontApplication, setTextMeasurer } from '../base/globals.ts';
import { CFontManager } from './CFontManager.ts';
import { CTextMeasurer } from './CTextMeasurer.ts';
import { addFontStream } from './fontStreams.ts';
import { GetGraphemeFont, GetGraphemeWidth } from './graphemes.ts';
import { StringShaper } from './StringShaper.ts';

const folder = '/usr/share/fonts/truetype/liberation';
let measurer: CTextMeasurer;

beforeAll(async () => {
  await loadFontEngine();
  const file = {
    Id: 'sans',
    stream_index: addFontStream(new Uint8Array(readFileSync(`${folder}/LiberationSans-Regular.ttf`))),
  };
  setFontApplication({
    LoadFont(_name, _loader, manager, size, style, dpiX, dpiY, _transform, origin) {
      origin.Name = 'Liberation Sans';
      manager.LoadFont(file, 0, size, false, false, (style & 1) > 0, (style & 2) > 0)?.SetSizeAndDpi(size, dpiX, dpiY);
    },
    GetReplaceGlyph: (code) => code,
  });
  measurer = new CTextMeasurer(new CFontManager());
  setTextMeasurer(measurer);
});

test('x', () => {
  measurer.SetFontInternal('Arial', 12, 0);
  console.log(
    measurer.MeasureCode(0x41),
    measurer.Measure2Code(0x67),
    measurer.GetHeight(),
    measurer.GetAscender(),
    measurer.GetDescender(),
  );
  const s = new StringShaper();
  s.Shape([...'office Åe\u0301 AV שלום'].map((l) => l.codePointAt(0)!));
  console.log(
    s.GetGraphemes(),
    s.GetWidths().map((w) => w * 12),
    s.GetGraphemes().map(GetGraphemeFont)[0],
    GetGraphemeWidth(s.GetGraphemes()[0]!),
  );
  const t = performance.now();
  for (let i = 0; i < 1e6; i++) measurer.MeasureCode(65 + (i & 15));
  console.log('ns per measure', performance.now() - t);
  const u = performance.now();
  const text = [...'The quick brown fox jumps over the lazy dog '.repeat(1000)].map((l) => l.codePointAt(0)!);
  for (let i = 0; i < text.length; i += 5) s.Shape(text.slice(i, i + 5));
  console.log('us per char shaped', ((performance.now() - u) * 1000) / text.length);
  expect(1).toBe(1);
});
