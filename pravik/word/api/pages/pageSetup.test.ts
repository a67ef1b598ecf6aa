/*
 * Runs the page setup methods on opened or built documents and checks the paper sizes and drawing
 * places that come out. Each test spreads the methods into a plain object, so that they find one
 * another through `this`. The empty `WordControl` has no `isFitToWidth`, so no fitting of the view
 * follows a change.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p } from '../../../../tests/openedDocument.ts';
import { doc, p as laid } from '../../../../tests/wordDocument.ts';
import { anchored, put, shape } from '../../../../tests/wordDrawings.ts';
import { c_oKweSectionApplyType } from '../../../common/base/codes/binary/documentProperties.ts';
import '../../index.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { pageSetupApi } from './pageSetupApi.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('a page lies on its side by its size, whatever the file says', () => {
  const section = '<w:sectPr><w:pgSz w:w="6000" w:h="4000"/></w:sectPr>';
  const logicDocument = openDocument(p('one'), '', section);
  const api = { ...pageSetupApi, logicDocument, WordControl: {} } as unknown as kwe_docs_api;
  // Taken once and read after each change: the section has to change this record in place, or
  // `size` would show old numbers.
  const { PageSize } = logicDocument.SectPr;
  const size = (): number[] => [Math.round(PageSize.W), Math.round(PageSize.H)];
  // 6000 by 4000 twips is wider than high, so 100 by 200 is swapped before it is set.
  api.change_DocSize(100, 200);
  expect(size()).toEqual([200, 100]);
  api.change_PageOrient(false);
  expect(size()).toEqual([200, 100]);
  api.change_PageOrient(true);
  expect(size()).toEqual([100, 200]);
});

test('a drawing that smaller paper would leave beside it comes along, and goes back with the paper', () => {
  const logicDocument = doc(
    [200, 200],
    laid('text', (paragraph) => {
      for (const [x, y] of [
        [10, 10],
        [150, 150],
      ] as const)
        put(paragraph, anchored(shape('rect', 20, 20), x, y));
    }),
  );
  logicDocument.RecalculateAllAtOnce(true);
  const api = { ...pageSetupApi, logicDocument, WordControl: {} } as unknown as kwe_docs_api;
  const places = (): number[][] => {
    logicDocument.RecalculateAllAtOnce(true);
    return logicDocument.GetAllDrawingObjects().map(({ X, Y }) => [Math.round(X), Math.round(Y)]);
  };
  const before = places();
  api.change_DocSize(100, 120);
  // A shape 20 wide and high at 150, 150 moves to 100 - 20 = 80 across and 120 - 20 = 100 down;
  // the one at 10, 10 fits and stays.
  expect(places()).toEqual([
    [80, 100],
    [10, 10],
  ]);
  // A single undo has to bring back paper and drawing, as both change within one edit.
  logicDocument.Document_Undo();
  expect(places()).toEqual(before);
});

test('pages change in all sections that are selected', () => {
  const section = (width: number): string => `<w:sectPr><w:pgSz w:w="${width}" w:h="9000"/></w:sectPr>`;
  const body = [2000, 3000].map((width) => p('text', section(width))).join('') + p('text');
  const logicDocument = openDocument(body, '', section(4000));
  const api = { ...pageSetupApi, logicDocument, WordControl: {} } as unknown as kwe_docs_api;
  const lying = (): boolean[] =>
    logicDocument.GetSectionsByApplyType(c_oKweSectionApplyType.All).map(({ PageSize }) => PageSize.W > PageSize.H);
  logicDocument.MoveCursorToStartOfDocument();
  api.change_PageOrient(false);
  expect(lying()).toEqual([true, false, false]);
  logicDocument.SelectAll();
  // The first page lies on its side already, and asking again must not turn it upright.
  api.change_PageOrient(false);
  expect(lying()).toEqual([true, true, true]);
});
