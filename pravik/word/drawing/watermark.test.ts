/*
 * Runs a text watermark through its whole life in a three-page document: set, read back, replaced,
 * removed and undone. After each step `shown` lays out the document and asks page by page for the
 * watermark.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CKweWatermarkProperties, c_oKweWatermarkType } from '../../common/format/interface/CKweWatermarkProperties.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

/** What lies behind the text of each page. */
function shown(document: CDocument): string[] {
  // Layout has to reach the last page before the pages are counted. `GetWatermark` answers for the
  // current page, so that is moved along.
  document.reachPage(Number.MAX_SAFE_INTEGER);
  return document.Pages.map((_, page) => {
    document.CurPage = page;
    return (document.GetWatermark() as ParaDrawing | null) ? document.getWatermarkProps().Text : '-';
  });
}

test('a watermark fills every page, gives back its settings, and one step takes it away', () => {
  const pages = ['one', 'two', 'three'].map((text) => p(text, (paragraph) => paragraph.Set_PageBreakBefore(true)));
  const document = doc([200, 250], ...pages);
  document.SectPr.SetPageMargins(20, 20, 20, 20);
  // The first page gets a header of its own, so a watermark has to go into two headers, as the
  // count of 2 below confirms.
  document.SectPr.Set_TitlePage(true);
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));

  const record = new CKweWatermarkProperties();
  record.put_Type(c_oKweWatermarkType.Text);
  record.put_Text('DRAFT');
  record.put_Opacity(127);
  record.put_IsDiagonal(true);
  document.setWatermark(record);
  expect(shown(document)).toEqual(['DRAFT', 'DRAFT', 'DRAFT']);
  const now = document.getWatermarkProps();
  expect(now).toMatchObject({ Type: c_oKweWatermarkType.Text, Opacity: 127, TextPr: { FontSize: -1 } });
  expect([now.get_IsDiagonal(), now.TextPr!.Color!.r]).toEqual([true, 192]);
  const { Extent } = document.GetWatermark() as ParaDrawing;
  // Turned by 45 degrees it is as wide as the text.
  expect((Extent.W + Extent.H) / Math.SQRT2).toBeGreaterThan(155);
  // The page leaves 200 - 20 - 20 = 160 for text. The turned letters come close to that, and the
  // step to a half point may carry them slightly past it.
  expect((Extent.W + Extent.H) / Math.SQRT2).toBeLessThan(161);

  record.put_Text('FINAL');
  document.setWatermark(record);
  expect(shown(document)).toEqual(['FINAL', 'FINAL', 'FINAL']);
  expect((document.GetWatermark(true) as ParaDrawing[]).length).toBe(2);
  document.setWatermark(new CKweWatermarkProperties());
  expect(shown(document)).toEqual(['-', '-', '-']);
  // Two steps back undo the removal and the change to FINAL, each as a whole.
  document.Document_Undo();
  document.Document_Undo();
  expect(shown(document)).toEqual(['DRAFT', 'DRAFT', 'DRAFT']);
  document.Document_Undo();
  expect(shown(document)).toEqual(['-', '-', '-']);
});
