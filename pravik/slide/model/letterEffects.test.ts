/*
 * Checks that glow, shadow and underline colour get from file markup into the compiled properties
 * of runs, and that letters with effects are drawn just once. Markup is opened as a document or a
 * slide, and the runs are then read directly. The last test goes further: it draws the slide into
 * a command stream and reads the glyphs back from that.
 */
import { beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { box, openSlide } from '../../../tests/openedSlide.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { type PrintHandlers, readCommands } from '../../common/graphics/print/commandStream.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { underlineColorOf } from '../../word/run/underlineColor.ts';

beforeAll(useFontPack);

const black = '<a:srgbClr val="000000"/>';
/**
 * Lengths are in EMU, 12,700 to a point: the glow is 1 point wide and the shadow lies 2 points
 * off, hence the [1, 2] expected below.
 */
const effects = `<a:effectLst><a:glow rad="12700">${black}</a:glow><a:outerShdw dist="25400">${black}</a:outerShdw></a:effectLst>`;

/** How far letters glow, and how far their shadow lies, in points. */
function lightOf(paragraph: Paragraph, place = 0): (number | undefined)[] {
  const kept = (paragraph.Content[place] as ParaRun).Get_CompiledPr(false).kept;
  const { glow, outerShdw } = pptx_content_loader.ReadTextEffects(kept ?? []) ?? {};
  // A missing effect stays undefined; dividing it would give NaN.
  return [glow?.rad, outerShdw?.dist].map((length) => length && length / 12_700);
}

test('letters of documents and slides have their effects', () => {
  // Documents get the same effects in Word's markup: the list around them goes, and names and
  // attributes take the w14 prefix. So <a:glow rad="12700"> becomes <w14:glow w14:rad="12700">.
  const own = effects.replace(/<\/?a:effectLst>/g, '').replaceAll('a:', 'w14:');
  const look = own.replaceAll('outerShdw', 'shadow').replace(/ (rad|dist|val)=/g, ' w14:$1=');
  const document = openDocument(`<w:p>${run('lit', look)}</w:p><w:p>${run('plain')}</w:p>`);
  const texts = document.Content as unknown as Paragraph[];
  expect([lightOf(texts[0]!), lightOf(texts[1]!)]).toEqual([
    [1, 2],
    [undefined, undefined],
  ]);
});

test('the line under a text has its own colour', () => {
  const fill = '<a:solidFill><a:srgbClr val="00FF00"/></a:solidFill>';
  const underlined = (look: string): string => `<a:r><a:rPr sz="1000" u="sng">${look}</a:rPr><a:t>x</a:t></a:r>`;
  const text = `<a:p>${underlined(`<a:uFill>${fill}</a:uFill>`)}${underlined(`<a:uLn>${fill}</a:uLn>`)}${underlined('')}</a:p>`;
  const shape = openSlide(box(text)).Slides[0]!.cSld.spTree[0] as CShape;
  // Only the three runs written above count, not what the paragraph may hold after them.
  const runs = (shape.getDocContent()!.Content[0] as Paragraph).Content.slice(0, 3) as ParaRun[];
  // Green 00FF00 gives 255 whether it comes by uFill or by uLn; the run with neither has no colour
  // of its own.
  expect(runs.map((one) => underlineColorOf(one.Get_CompiledPr(false))?.g)).toEqual([255, 255, undefined]);
});

test('lit letters are drawn once each, in their order', () => {
  const lit = `<a:r><a:rPr sz="1000">${effects}</a:rPr><a:t>lit</a:t></a:r>`;
  const plain = '<a:r><a:rPr sz="1000"/><a:t>up</a:t></a:r>';
  const presentation = openSlide(box(`<a:p>${plain}${lit}${plain}</a:p>`));
  const shape = presentation.Slides[0]!.cSld.spTree[0] as CShape;
  expect(lightOf(shape.getDocContent()!.Content[0] as Paragraph, 1)).toEqual([1, 2]);
  const renderer = new CDocumentRenderer();
  renderer.BeginPage(100, 100);
  presentation.Slides[0]!.draw(renderer, 100, 100);
  const letters: { x: number; text: string }[] = [];
  const handlers = {
    ctDrawGlyph: (_glyph: number, codes: number[], x: number) =>
      letters.push({ x, text: String.fromCodePoint(...codes) }),
  };
  // The stream holds other commands than glyphs: those get a handler that does nothing.
  const all = new Proxy(handlers as unknown as PrintHandlers, {
    get: (known, name: keyof PrintHandlers) => known[name] ?? (() => {}),
  });
  readCommands(renderer.Memory.GetDataUint8(), all);
  // Sorting by x leaves the order of painting out of it. A letter drawn twice would still show up
  // twice in the joined text.
  expect(
    letters
      .toSorted((one, other) => one.x - other.x)
      .map(({ text }) => text)
      .join(''),
  ).toBe('uplitup');
});
