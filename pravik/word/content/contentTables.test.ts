/*
 * Runs table commands through a document and checks the texts that are left, the place of the
 * cursor, undo and paragraph spacing. Each test opens a fresh document with a table of two rows
 * and two columns between two paragraphs. The document is laid out before the commands run, and
 * the texts are compared as one flat list.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table, textsOf } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweTableSelectionType } from '../../common/base/codes/textFormatting.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const rows = [
  ['a', 'b'],
  ['c', 'd'],
];

/** A table between two paragraphs, with the cursor in its second row. */
function open(): { document: CDocument; made: CTable } {
  const document = doc([100, 200], p('before'), table([20, 20], rows), p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[1] as CTable;
  // Both are needed: the index leads the document to the table, and the current cell leads the
  // table to its row.
  made.CurCell = made.Content[1]!.Content[0]!;
  document.CurPos.ContentPos = 1;
  return { document, made };
}

/**
 * A table gives one string for each row with its cells parted by a bar, so a lone bar is a row of
 * two empty cells.
 */
const shown = (document: CDocument): string[] =>
  document.Content.flatMap((element) =>
    element.IsTable() ? textsOf(element as CTable) : element.GetText({ ParaSeparator: '' }),
  );

test('commands reach the table with the cursor, and each is one step to undo', () => {
  const { document, made } = open();
  expect(document.EditTable('AddTableRow', true, 1)).toBe(true);
  expect(shown(document)).toEqual(['before', 'a|b', '|', 'c|d', 'after']);
  expect([document.Selection.Use, document.Selection.StartPos, made.IsCellSelection()]).toEqual([true, 1, true]);
  // The new row was left selected, so this removes that one and not the row that had the cursor.
  expect(document.EditTable('RemoveTableRow')).toBe(true);
  expect(shown(document)).toEqual(['before', 'a|b', 'c|d', 'after']);
  document.Document_Undo();
  expect(shown(document)).toEqual(['before', 'a|b', '|', 'c|d', 'after']);
});

test('without its last row a table is gone, and the cursor is beside it', () => {
  const { document } = open();
  // A column reaches through both rows, so removing the selected rows leaves none.
  document.EditTable('SelectTable', c_oKweTableSelectionType.Column);
  document.EditTable('RemoveTableRow');
  expect([shown(document), document.CurPos.ContentPos]).toEqual([['before', 'after'], 0]);
  expect(document.EditTable('AddTableColumn')).toBe(false);
});

test('a table in a cell takes the commands while the cursor is in it', () => {
  const { document, made } = open();
  const { Content: inside } = made.CurCell!;
  const inner = table([5, 5], [['x', 'y']])(inside);
  // Added at 0, the inner table stands before the paragraph that the cell already had.
  inside.Internal_Content_Add(0, inner);
  document.RecalculateAllAtOnce(true);
  inside.CurPos.ContentPos = 0;
  inner.CurCell = inner.Content[0]!.Content[0]!;
  document.EditTable('AddTableColumn', false, 1);
  expect([textsOf(inner), made.Content.length, made.Content[0]!.Content.length]).toEqual([['x||y'], 2, 2]);
  // The first removal takes only the inner table and leaves the cursor in the outer cell, so the
  // second one takes the outer table.
  document.EditTable('RemoveTable');
  expect([made.allCells().length, inside.Content.map((element) => element.IsTable())]).toEqual([4, [false]]);
  document.EditTable('RemoveTable');
  expect(shown(document)).toEqual(['before', 'after']);
});

test('paragraphs share the space between them only while nothing stands there', () => {
  const { document } = open();
  const [before, after] = [document.Content[0] as Paragraph, document.Content[2] as Paragraph];
  before.Set_Spacing({ After: 5 }, false);
  after.Set_Spacing({ Before: 8 }, false);
  const space = (): number => {
    document.RecalculateAllAtOnce(true);
    return after.Get_CompiledPr2(false).ParaPr.Spacing.Before!;
  };
  expect(space()).toBe(8);
  document.EditTable('RemoveTable');
  // The larger distance, 8, holds between neighbours: 5 already come from the first paragraph,
  // which leaves 3 for the second.
  expect(space()).toBe(3);
  document.Document_Undo();
  expect(space()).toBe(8);
});
