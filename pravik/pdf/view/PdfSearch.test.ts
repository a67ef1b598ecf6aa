import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { madeDocument } from '../madePdf.ts';
import { openPdf } from '../openedPdf.ts';

beforeAll(useFontPack);

test('what people have put onto pages is found, too, and pages that are gone are not', async () => {
  const document = await openPdf(madeDocument([{ lines: ['First word'] }, { lines: ['second word'] }]));
  document.AddTable(1, 1);
  const frame = document.pdfPages[0]!.cSld.spTree[0] as unknown as CGraphicFrame;
  frame.graphicObject!.GetRow(0)!.Get_Cell(0)!.GetContent().GetAllParagraphs()[0]!.AddText('My word');
  const found = async (): Promise<number[]> => {
    document.search.find(Object.assign(new CSearchSettings(), { Text: 'WORD' }), true);
    const counts = (): number[] => document.pdfPages.map((page) => document.search.rectsOf(page).length);
    await expect.poll(counts).not.toContain(0);
    return counts();
  };
  expect(await found()).toEqual([2, 1]);
  document.deleteSlide(0);
  expect(await found()).toEqual([1]);
});

test('signs that patterns take for their own are found', async () => {
  const document = await openPdf(madeDocument([{ lines: ['Jo Smith-Ray a.b [x]'] }]));
  const find = (Text: string): void => {
    document.search.end();
    document.search.find(Object.assign(new CSearchSettings(), { Text }), true);
  };
  for (const text of ['smith-ray', 'a.b [x]', 'Jo  Smith']) {
    find(text);
    await expect.poll(() => document.search.rectsOf(document.pdfPages[0]!).length).toBe(1);
  }
});
