/*
 * Checks where links on slides lead, both in printed output and after a presentation has been
 * written and read again. The first test gives three boxes one link each, draws their slide into a
 * print renderer and compares the page links with the addresses that were recorded. The second one
 * adds a slide and looks up the same link in the live presentation and in its copy.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { slideAction } from '../show/slideLinks.ts';
import { CPresentation } from './CPresentation.ts';

beforeAll(useFontPack);
afterEach(() => setEditor(null));

test('a printed drawing leads to a slide of the presentation, or to an address', () => {
  const presentation = openSlide(box(p('one'), { place: [20, 10, 100, 50] }) + box(p('two')) + box(p('three')));
  setEditor({ WordControl: { m_oLogicDocument: presentation } } as unknown as EditorApi);
  const [slide] = presentation.Slides;
  // The list ends with the slides in their order, so the last entry leads to the only slide here.
  const [last] = presentation.getLinkPlaces().toReversed();
  // The third target names a slide that this presentation doesn't have, so it must give neither a
  // page link nor an address.
  const targets = [last!.value!, 'https://example.com/', 'ppaction://hlinksldjumpslide7'];
  for (const [index, id] of targets.entries())
    slide!.cSld.spTree[index]!.getCNvProps()!.setHlinkClick(Object.assign(new CT_Hyperlink(), { id }));
  const renderer = new CDocumentRenderer();
  const toPage = vi.spyOn(renderer, 'AddPageLink');
  const toAddress = vi.spyOn(renderer, 'AddHyperlink');
  renderer.BeginPage(100, 100);
  slide!.draw(renderer, 100, 100);
  // The first box is 100 by 50, which is 35 by 18 millimetres: 100 * 25.4 / 72 and 50 * 25.4 / 72,
  // rounded.
  expect(toPage.mock.calls.map((link) => link.map(Math.round))).toEqual([[0, 0, 35, 18, 0, 0, 0]]);
  expect(toAddress.mock.calls.map(([, , , , url]) => url)).toEqual(['https://example.com/']);
});

test('a link leads to its slide, wherever a new one stands once all is opened again', () => {
  const presentation = openSlide('', { others: ['', ''] });
  presentation.duplicateSlides([presentation.Slides[0]!]);
  const opened = new CPresentation();
  new PresentationReader(opened).Read(new PresentationWriter(presentation).write());
  // The copy stands right after the first slide, so the slide with place 1 moves from index 1 to
  // index 2.
  const places = [presentation, opened].map((one) => one.findLinkTarget(`${slideAction}1`, 0)?.PageNum);
  expect(places).toEqual([2, 2]);
});
