import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  historyitem_recalctype_Drawing,
  historyitem_recalctype_FromStart,
  historyitem_recalctype_Inline,
  historyitem_recalctype_NotesEnd,
} from '../../base/codes/historyItems.ts';
import { g_oTableId, setHistory } from '../../base/globals.ts';
import type { CHistory } from '../CHistory.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { type Box, openDocument } from '../testing/boxes.ts';
import type { HistoryDocument } from '../types.ts';
import type { RecalcEntry } from './RecalcData.ts';

let history: CHistory;
let root: Box & { Refresh_RecalcData?(change: CChangesBase): void };
/**
 * Shared by all tests and by the hook, so it is emptied in place before each one.
 */
const asked: unknown[] = [];

beforeEach(() => {
  ({ history, root } = openDocument());
  asked.length = 0;
  root.Refresh_RecalcData = (change) => {
    asked.push((change as unknown as { New: unknown }).New);
    history.RecalcData_Add({ Type: historyitem_recalctype_Inline, Data: { Pos: asked.length, PageNum: 0 } });
  };
});
afterEach(() => setHistory(null));

/**
 * Opens one point and records one change in it for each text.
 */
function point(...texts: string[]): void {
  history.Create_NewPoint(0);
  for (const text of texts) root.setText(text);
}

test('a request holds what was recorded since the last layout, and what an undo took back', () => {
  const first = history.RecalculateData;
  expect(history.Get_RecalcData()).toBe(first);
  point('a');
  point('b', 'c');
  // The hook answered 1, 2 and 3 for "a", "b" and "c"; the smallest position wins.
  expect(history.Get_RecalcData().Inline).toEqual({ Pos: 1, PageNum: 0 });
  history.Reset_RecalcIndex();
  // "minor" is recorded while the flag is set and is not asked about, although "d" in the same
  // point is.
  history.MinorChanges = true;
  point('minor');
  history.MinorChanges = false;
  root.setText('d');
  history.Get_RecalcData();
  expect(asked.splice(0)).toEqual(['a', 'b', 'c', 'd']);
  const undone = [...history.Undo()!, ...history.Undo()!];
  // The undone changes come last first: "d", "minor", "c", "b". The bounds 1 and 2 are both
  // included, which leaves "minor" and "c"; here the minor change is asked about too.
  history.Get_RecalcData(null, undone, 1, 2);
  expect(asked).toEqual(['minor', 'c']);
});

// In the first case the pages are 9, 8, 7 and 6. Position 3 comes twice, with pages 8 and 7, and 7
// is kept; page 6 belongs to position 4 and does not count. Requests for end notes keep their
// lowest page and leave the main text alone.
test.each<[RecalcEntry[], object]>([
  [
    [5, 3, 3, 4].map((Pos, i) => ({ Type: historyitem_recalctype_Inline, Data: { Pos, PageNum: 9 - i } })),
    { Inline: { Pos: 3, PageNum: 7 }, ResetCache: false },
  ],
  [[{ Type: historyitem_recalctype_FromStart }], { Inline: { Pos: 0, PageNum: 0 }, ResetCache: true }],
  [
    [7, 4, 5].map((PageNum) => ({ Type: historyitem_recalctype_NotesEnd, PageNum })),
    { NotesEnd: true, NotesEndPage: 4, Inline: { Pos: -1, PageNum: 0 } },
  ],
  [[{ Type: historyitem_recalctype_Drawing, SlideMinIdx: 2 }], { Drawings: { SlideMinIdx: 2, All: false } }],
])('requests of changed objects are merged (%#)', (entries, expected) => {
  for (const entry of entries) history.RecalcData_Add(entry);
  expect(history.RecalculateData).toMatchObject(expected);
});

test('only drawings that still exist need layout', () => {
  root.Refresh_RecalcData = () => history.RecalcData_Add({ Type: historyitem_recalctype_Drawing, Object: root });
  expect(history.Is_LastPointNeedRecalc()).toBe(false);
  point('a');
  expect(history.Is_LastPointNeedRecalc()).toBe(true);
  // The change stays in the history, but its drawing can no longer be found by id, so nothing is
  // left to lay out.
  g_oTableId.Delete(root.Id);
  expect(history.Is_LastPointNeedRecalc()).toBe(false);
});

test('lists and tables that are touched from afar are laid out again', () => {
  // Asks for one more list in the middle of a refresh. Such a request has to be ignored, and the
  // empty `NumPr` further down shows that it was.
  const refresh = vi.fn(() => history.Add_RecalcNumPr({ NumId: 'endless' }));
  const levels: unknown[] = [];
  const paragraph = (PStyle: string, NumId: string, Lvl: number) => ({
    Pr: { PStyle },
    GetNumPr: () => ({ NumId, Lvl }),
    Refresh_RecalcData2: refresh,
  });
  const paragraphs = [paragraph('h1', 'list', 0), paragraph('h2', 'list', 1), paragraph('h1', 'other', 1)];
  history.Document = {
    IsDocumentEditor: () => true,
    GetAllParagraphs: () => paragraphs,
    GetAllParagraphsByNumbering(numPr: { Lvl: number }) {
      levels.push(numPr.Lvl);
      return paragraphs.slice(0, 1);
    },
  } as unknown as HistoryDocument;
  const table = { IsUseInDocument: () => true, IsChangedTableGrid: () => true, Refresh_RecalcData2: vi.fn() };
  g_oTableId.Add(table, 'table');
  history.Add_RecalcTableGrid('table');
  // No object has this id: the request must pass without an error.
  history.Add_RecalcTableGrid('deleted');
  history.Add_RecalcNumPr({ NumId: 'list' });
  history.OnEnd_GetRecalcData();
  // A list without a level is asked for level by level, from 0 to 8. The document gives one
  // paragraph each time, hence nine refreshes.
  expect(levels).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8]);
  expect(refresh).toHaveBeenCalledTimes(9);
  expect(table.Refresh_RecalcData2).toHaveBeenCalledWith(0, 0);
  expect(history.RecalculateData.NumPr).toEqual({});

  const num = {};
  // Only the first report of a list level counts as new.
  expect([1, 2].map(() => history.AddChangedNumberingToRecalculateData('list', 0, num))).toEqual([true, false]);
  const found = (selector?: object): number[] =>
    history.GetAllParagraphsForRecalcData(selector).map((found) => paragraphs.indexOf(found as never));
  // No selector means every paragraph, while an empty one at the end finds none. With level 1 of
  // "list", the third paragraph stays out: it has that level, but in another list.
  expect(found()).toEqual([0, 1, 2]);
  expect(found({ Style: true, StylesId: ['h1', 'x'] })).toEqual([0, 2]);
  expect(found({ Numbering: true, NumPr: { NumId: 'list' } })).toEqual([0, 1]);
  expect(found({ Numbering: true, NumPr: { NumId: 'list', Lvl: 1 } })).toEqual([1]);
  expect(found({})).toEqual([]);
});
