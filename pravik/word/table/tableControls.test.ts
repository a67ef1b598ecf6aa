/*
 * Checks what becomes of content controls when edits remove, cut, merge, type over or erase the
 * table cells that they hold or stand in. `open` builds a table of three rows and two columns
 * between two paragraphs, with a control somewhere in the middle row and the cursor in that row's
 * first cell. The tests then edit it and compare the text, the number of controls left and the
 * calls of `tellLocked`. The last test builds a table of one cell instead, with the control around
 * all of it.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../tests/openedDocument.ts';
import { textsOf } from '../../../tests/tables.ts';
import { historydescription_Document_Cut } from '../../common/base/codes/historyDescriptions.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);

const cell = (text: string): string => `<w:tc><w:tcPr/>${text}</w:tc>`;
const others = cell(p('x'));
/** A row with a control, in each place that it can have. */
const rows: Readonly<Record<string, (hold: (held: string) => string) => string>> = {
  'in a line': (hold) => `<w:tr>${cell(`<w:p>${hold(run('b'))}</w:p>`)}${others}</w:tr>`,
  'in a cell': (hold) => `<w:tr>${cell(hold(p('b')))}${others}</w:tr>`,
  'around a cell': (hold) => `<w:tr>${hold(cell(p('b')))}${others}</w:tr>`,
  'around a row': (hold) => hold(`<w:tr>${cell(p('b'))}${others}</w:tr>`),
};

/** The cursor stands in the cell with the control. */
function open(place: string, lock: string): CDocument {
  const hold = (held: string): string =>
    `<w:sdt><w:sdtPr>${lock}</w:sdtPr><w:sdtContent>${held}</w:sdtContent></w:sdt>`;
  const grid = '<w:gridCol w:w="900"/>'.repeat(2);
  const row = (text: string): string => `<w:tr>${cell(p(text))}${others}</w:tr>`;
  const made = `<w:tbl><w:tblPr/><w:tblGrid>${grid}</w:tblGrid>${row('a')}${rows[place]!(hold)}${row('c')}</w:tbl>`;
  const document = openDocument(`${p('before')}${made}${p('after')}`);
  // `setHistory` replaces a global, so the edits of this document are recorded in a history of its
  // own and not in that of the one opened before.
  setHistory(new CHistory(document));
  // A control around a row or a cell adds no level to the table: the held cell is row 1, cell 0 in
  // all four places.
  const { Content: text } = tableOf(document).Content[1]!.Content[0]!;
  text.MoveCursorToStartPos(false);
  text.SetThisElementCurrent(false);
  return document;
}
/**
 * The paragraph 'before' has index 0, so the table has index 1.
 */
const tableOf = ({ Content }: CDocument): CTable => Content[1] as CTable;

const isAroundRow = (place: string): boolean => place === 'around a row';
/**
 * `isFree` tells for which places a step may go on in spite of the lock. Around a row, the control
 * also holds the cell 'x', so when one cell or column goes it still has something to stand around.
 */
const steps: readonly [name: string, run: (document: CDocument) => unknown, isFree?: (place: string) => boolean][] = [
  ['its row goes', (one) => one.EditTable('RemoveTableRow')],
  ['its column goes', (one) => one.EditTable('RemoveTableColumn'), isAroundRow],
  ['its cell goes', (one) => one.EditTable('RemoveTableCells'), isAroundRow],
  ['its table goes', (one) => one.EditTable('RemoveTable')],
  [
    'all is deleted',
    (one) => {
      one.SelectAll();
      one.removeAtCursor(-1, false);
    },
  ],
];

test.each(Object.keys(rows))('a control %s that can not be deleted keeps its cells, and people hear why', (place) => {
  for (const [name, step, isFree] of steps)
    for (const isTracked of [false, true]) {
      const results = ['<w:lock w:val="sdtLocked"/>', ''].map((lock) => {
        const document = open(place, lock);
        document.TrackRevisions = isTracked;
        const refusal = vi.spyOn(document, 'tellLocked');
        const before = document.GetText();
        step(document);
        // A tracked removal can leave its text in place, merely marked. Accepting it makes the
        // tracked run comparable with the plain one.
        document.AcceptAllRevisionChanges();
        return [document.GetText() === before, document.GetAllContentControls().length, refusal.mock.calls.length];
      });
      // A step without `isFree` gives undefined here, so it is expected to be refused in all
      // places.
      const isKept = !isFree?.(place);
      // Refused means the same text, one control and one message. Free means a changed text, with
      // the control still there and no message.
      const kept = isKept ? [true, 1, 1] : [false, 1, 0];
      expect(results, `${name}, tracked: ${isTracked}`).toEqual([kept, [false, isKept ? 0 : 1, 0]]);
    }
});

test('a row in a control that can not be deleted is emptied when it is cut', () => {
  const document = open('around a row', '<w:lock w:val="sdtLocked"/>');
  tableOf(document).SelectRows(1, 1);
  tableOf(document).Document_SetThisElementCurrent(false);
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // The held row stays as two emptied cells, '|', while the rows above and below keep their texts.
  expect([textsOf(tableOf(document)), document.GetAllContentControls().length]).toEqual([['a|x', '|', 'c|x'], 1]);
});

test('a cell in a control that can not be deleted is not merged with the one before it', () => {
  const document = open('around a cell', '<w:lock w:val="sdtLocked"/>');
  // Both ranges lie in the first column. Over rows 0 and 1 the held cell would become the lower
  // part of 'a', which is refused; over rows 1 and 2 it is the upper one and its control can stay.
  const merge = (first: number, last: number): boolean => {
    tableOf(document).SelectRange(0, first, 0, last);
    tableOf(document).Document_SetThisElementCurrent(false);
    return document.EditTable('MergeTableCells');
  };
  expect([merge(0, 1), merge(1, 2)]).toEqual([false, true]);
  expect(document.GetAllContentControls()).toHaveLength(1);
});

test('a locked text in selected cells is no reason to say that nothing has happened when they get a row', () => {
  const document = open('in a cell', '<w:lock w:val="contentLocked"/>');
  const refusal = vi.spyOn(document, 'tellLocked');
  tableOf(document).SelectRows(1, 1);
  tableOf(document).Document_SetThisElementCurrent(false);
  expect([document.EditTable('AddTableRow'), refusal.mock.calls.length]).toEqual([true, 0]);
});

test.each<[name: string, type: (document: CDocument) => void]>([
  ['a letter', (one) => void one.EnterText('y')],
  [
    'what a keyboard composes',
    (one) => {
      one.Begin_CompositeInput();
      // 0x79 is the character code of 'y', so both ways of typing lead to the same expected text.
      one.Replace_CompositeText([0x79]);
      one.End_CompositeInput();
    },
  ],
])('%s takes the place of the first of selected cells, whatever control the others hold', (_what, type) => {
  for (const lock of ['sdtLocked', 'contentLocked']) {
    const document = open('in a line', `<w:lock w:val="${lock}"/>`);
    const refusal = vi.spyOn(document, 'tellLocked');
    const select = (first: number): void => {
      tableOf(document).SelectRange(0, first, 0, 2);
      tableOf(document).Document_SetThisElementCurrent(false);
    };
    select(0);
    type(document);
    expect([textsOf(tableOf(document)), refusal.mock.calls.length]).toEqual([['y|x', 'b|x', 'c|x'], 0]);
    // Now the held cell is itself the first of the selected ones, so the typed text would replace
    // what is in the control.
    select(1);
    type(document);
    const isKept = lock === 'sdtLocked';
    // The spy has counted since before the first round, which added nothing; the 1 is from this
    // round alone.
    expect([document.GetAllContentControls().length, refusal.mock.calls.length]).toEqual(isKept ? [1, 1] : [0, 0]);
  }
});

test.each([
  ['its row', 1, 2],
  ['all of the table', -50, 100],
])('an eraser across %s leaves a control that can not be deleted', (_what, from, to) => {
  const left = ['<w:lock w:val="sdtLocked"/>', ''].map((lock) => {
    const document = open('in a cell', lock);
    const made = tableOf(document);
    // The vertical range counts from the top of the middle row: 1 to 2 stays close below it, -50
    // to 100 is meant to cross the whole table.
    const y = made.RowsInfo[1]!.Y[0]!;
    made.DrawTableCells(-50, y + from, 200, y + to, 0, 0, false);
    return document.GetAllContentControls().length;
  });
  expect(left).toEqual([1, 0]);
});

test.each([
  ['can be deleted goes with', '', 0],
  ['can not be deleted stays without', '<w:lock w:val="sdtLocked"/>', 1],
])('a control that %s all that it held, once that is accepted', (_what, lock, expected) => {
  const made = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr>${cell(p('a'))}</w:tr></w:tbl>`;
  const held = `<w:sdt><w:sdtPr>${lock}</w:sdtPr><w:sdtContent>${made}</w:sdtContent></w:sdt>`;
  const document = openDocument(p('before') + held + p('after'));
  setHistory(new CHistory(document));
  document.TrackRevisions = true;
  // Paragraph 0 is 'before', so paragraph 1 is the one in the cell. `EditTable` needs the cursor
  // there to know which table to remove.
  document.GetAllParagraphs({ All: true })[1]!.Document_SetThisElementCurrent(false);
  document.EditTable('RemoveTable');
  document.AcceptAllRevisionChanges();
  expect(document.GetAllContentControls()).toHaveLength(expected);
});
