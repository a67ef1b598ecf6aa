/*
 * Drives whole documents by mouse, keys and direct calls, and checks the texts, selections, tables
 * and messages that come out. A test builds a small document, lays it out with
 * RecalculateAllAtOnce, and then presses at points in millimetres, which mean something only once
 * that layout exists. The helpers at the top share one mouse event, a drag and a document with
 * nested tables. The global History and editor are shared between the tests too, so hooks around
 * each test see to them.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, run, section } from '../../../../tests/openedDocument.ts';
import { table, textsOf } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { anchored, put, shape } from '../../../../tests/wordDrawings.ts';
import { linerule_Exact, tbllayout_Fixed } from '../../../common/base/codes/textFormatting.ts';
import { History, setEditor } from '../../../common/base/globals.ts';
import { CLn } from '../../../common/format/lines/CLn.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import type { CHistory } from '../../../common/history/CHistory.ts';
import type { CMouseMoveData } from '../../../common/view/pointer/CMouseMoveData.ts';
import { g_mouse_button_right } from '../../../common/view/pointer/events.ts';
import { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import { CCommentData } from '../../annotations/CCommentData.ts';
import { ParagraphPermEnd, ParagraphPermStart } from '../../annotations/permissionMarks.ts';
import { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';
import { DrawingMode } from './DrawingMode.ts';
import '../../index.ts';

beforeAll(useFontPack);
beforeEach(useHistory);
// The hover code reads the global editor for its callbacks and for isViewMode, so one that a test
// has set must not outlive it.
afterEach(() => setEditor(null));

/**
 * A single press with the button held, shared by the strokes and by some direct presses. Tests
 * that need another click count, button or a finger make their own event.
 */
const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });

/**
 * One stroke on the first page: press at the first point, move to the second and release there.
 * The layout at the end is needed because callers read table bounds and page tables right after
 * it.
 */
function draw(document: CDocument, x0: number, y0: number, x1: number, y1: number): void {
  document.OnMouseDown(mouse, x0, y0, 0);
  document.OnMouseMove(mouse, x1, y1, 0);
  document.OnMouseUp(mouse, x1, y1, 0);
  document.RecalculateAllAtOnce(true);
}

/** Two rows of 10 millimetres and two columns of 30, below a paragraph; in the last cell is a table of one cell. */
function withTables(): CDocument {
  // Fixed columns and exact row heights make the places of the cells predictable for strokes given
  // in millimetres. The row count tells the two tables apart: the outer one has two rows and gets
  // 10, the inner one has a single row and gets 6.
  const fixed = (made: CTable): void => {
    made.Set_TableLayout(tbllayout_Fixed);
    for (const row of made.Content) row.Set_Height(made.Content.length > 1 ? 10 : 6, linerule_Exact);
  };
  const build = table(
    [30, 30],
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
    fixed,
  );
  const document = doc([100, 200], p('above'), build, p('below'));
  // Looking up a style by name finds nothing here, while everything else is still reached through
  // the prototype, which is the document's real styles object.
  document.Styles = Object.create(document.Styles, { GetStyleIdByName: { value: () => null } });
  // Element 1 of the document is the table, between the two paragraphs; row 1, cell 1 of it is the
  // cell with "d".
  const { Content: cell } = (document.Content[1] as CTable).Content[1]!.Content[1]!;
  // What table() returns is a builder that wants the document. The inner table goes in at 0,
  // before the cell's own paragraph, so that a paragraph still ends the cell.
  cell.Internal_Content_Add(0, table([20], [['in']], fixed)(document));
  document.RecalculateAllAtOnce(true);
  return document;
}
/**
 * One string for each table on the first page, cells joined by "|" and rows by " / ". The outer
 * table comes before the one inside it, which the tests rely on when they take the first or the
 * last.
 */
const tablesOf = (document: CDocument): string[] =>
  document.GetAllTablesOnPage(0).map(({ Table }) => textsOf(Table).join(' / '));

test('the pen draws into the innermost table, makes one where there is none, and Escape puts it away', () => {
  const document = withTables();
  const [outer, inner] = document.GetAllTablesOnPage(0).map(({ Table }) => Table.Get_PageBounds(0));
  document.DrawTableMode.take('pen');
  edit(
    () => draw(document, inner!.Left + 10, inner!.Top + 0.5, inner!.Left + 10.5, inner!.Bottom - 0.5),
    () => tablesOf(document).at(-1),
  );
  // The text stays in the left half and the new right cell is empty.
  expect(tablesOf(document).at(-1)).toBe('in|');
  // A line that begins above the table still goes through it.
  draw(document, outer!.Left + 15, outer!.Top - 3, outer!.Left + 15, outer!.Top + 9.5);
  // The line ends 9.5 below the top of the table, within the first row of 10. Only that row is
  // cut: "a" lies left of the line, an empty cell right of it, and "b" is untouched.
  expect(tablesOf(document)[0]).toMatch(/^a\|\|b \//);
  // No table lies under this stroke, so its two points become the corners of a new one, 50 wide
  // and 20 high.
  draw(document, 20, 60, 70, 80);
  const made = document.GetAllTablesOnPage(0).at(-1)!.Table;
  // The new table stands behind "below" and is followed by a paragraph. Its single stroke of 20
  // millimetres shows in the height of the first row.
  expect([document.Content.map((one) => one.IsTable()), made.Content[0]!.Height > 19]).toEqual([
    [false, true, false, true, false],
    true,
  ]);
  // 27 is the key code of Escape. Both the tool and the pointer mode have to be gone, or the next
  // press would still be taken for a stroke.
  document.OnKeyDown({ keyCode: 27 } as Parameters<CDocument['OnKeyDown']>[0]);
  expect([document.DrawTableMode.tool, document.pointerMode]).toEqual([null, null]);
});

test('a table that the pen draws at the end of a section stands where it was drawn, however short the text before it is', () => {
  // A paragraph that carries section properties ends its section, so the first section holds just
  // "short" and this empty paragraph. The stroke at 25 to 40 millimetres falls below both.
  const end = `<w:p><w:pPr>${section()}</w:pPr></w:p>`;
  const document = openDocument(`<w:p>${run('short')}</w:p>${end}<w:p>${run('after')}</w:p>`, '', section());
  document.RecalculateAllAtOnce(true);
  document.DrawTableMode.take('pen');
  draw(document, 30, 25, 70, 40);
  const { Left, Right } = document.GetAllTablesOnPage(0)[0]!.Table.Get_PageBounds(0);
  // The edges are rounded because they need not match the stroke to the fraction; 30 and 70 are
  // the x values it was drawn between.
  expect([Left, Right].map(Math.round)).toEqual([30, 70]);
});

test('what the pen draws leaves it in the hand; who types puts it away', () => {
  const document = withTables();
  const { DrawTableMode: pen } = document;
  const api = {
    get isToolUsed(): boolean {
      return document.isToolUsed;
    },
    // This empties the hand, as a button of the interface would. The pen still being there after
    // the stroke therefore means that drawing did not end in this call.
    sync_TableDrawModeCallback: () => pen.take(null),
    sync_TableEraseModeCallback() {},
    isEyedropperStarted: () => false,
    isInkDrawerOn: () => false,
  };
  Object.assign(History, { Api: api });
  pen.take('pen');
  draw(document, 20, 60, 70, 80);
  // Two tables were there before, and the stroke made the third.
  expect([document.GetAllTablesOnPage(0).length, pen.tool]).toEqual([3, 'pen']);
  // 97 is the code of "a". Typing is what has to put the pen away, with no Escape and no button
  // pressed.
  document.EnterText([97]);
  expect(pen.tool).toBe(null);
});

test('who has a pen in the hand goes on with others between his strokes, and keeps it when he takes one back', () => {
  const document = withTables();
  const mode = new DrawingMode(
    document,
    (controller) => controller.startInk(new CLn()),
    () => {},
  );
  document.pointerMode = mode;
  document.MoveCursorToStartOfDocument();
  document.EnterText([...'a word'].map((letter) => letter.charCodeAt(0)));
  // The cursor now stands between "r" and "d". The strokes must leave it there, which the text
  // before it shows later.
  document.MoveCursorLeft();
  const inks = (): number => document.getGraphicController(0)!.drawingObjects.getDrawingObjects().length;
  // Between press and release the stroke is unfinished, so changes of others have to wait; the
  // release lets them in again.
  document.OnMouseDown(mouse, 20, 60, 0);
  expect(document.canTakeChanges()).toBe(false);
  document.OnMouseUp(mouse, 20, 60, 0);
  draw(document, 20, 60, 70, 80);
  // A press and release on one spot counts as a stroke too, so with the drawn line there are two.
  expect([inks(), document.canTakeChanges()]).toEqual([2, true]);
  expect([document.getTextBeforeCursor(9), document.IsSelectionUse()]).toEqual(['a wor', false]);
  // Undo takes back the last stroke and leaves one; the next makes two again. The mode must be the
  // same object as before, not a new one of its kind.
  document.Document_Undo();
  draw(document, 20, 90, 70, 90);
  expect([inks(), document.pointerMode]).toEqual([2, mode]);
});

test('a table is cut in two above the cursor, and a merged cell goes on as two', () => {
  // "^" continues the cell above it, so "a" spans the first two rows.
  const rows = [
    ['a', 'b'],
    ['^', 'c'],
    ['d', 'e'],
  ];
  const document = doc([100, 200], table([30, 30], rows), p('below'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  // With the cursor not yet moved to a lower row there is nothing to cut off above it, and the
  // call says so by returning false.
  expect(document.EditTable('SplitTable')).toBe(false);
  // The cell with "c", in the second row: the cut goes between the first row and this one.
  made.CurCell = made.Content[1]!.Content[1]!;
  edit(
    () => void document.EditTable('SplitTable'),
    () => document.Content.map((one) => (one.IsTable() ? textsOf(one as CTable) : '¶')),
  );
  // The part of the merged cell below the cut becomes an empty cell of its own beside "c", and a
  // paragraph keeps the two tables apart.
  expect(document.Content.map((one) => (one.IsTable() ? textsOf(one as CTable) : '¶'))).toEqual([
    ['a|b'],
    '¶',
    ['|c', 'd|e'],
    '¶',
  ]);
});

test('the interface hears of a link, and of nothing, once each', () => {
  const document = doc(
    [100, 200],
    p('', (paragraph) => {
      const link = new ParaHyperlink();
      // With a Value set, the hover code reports the url of the link; without one it would report
      // the anchor.
      link.Value = 'https://example.org/';
      const run = paragraph.createRun();
      run.AddText('a link');
      link.AddToContent(0, run);
      paragraph.AddToContent(0, link);
    }),
    p('text'),
  );
  document.RecalculateAllAtOnce(true);
  const heard: string[] = [];
  setEditor({
    sendEvent: () => {},
    // The callback reads the link's address without asking, since a link is the only thing in this
    // document that can be reported.
    sync_MouseMoveStartCallback: () => heard.push('start'),
    sync_MouseMoveCallback: ({ Hyperlink }: CMouseMoveData) => heard.push(Hyperlink!.address),
    sync_MouseMoveEndCallback: () => heard.push('end'),
  } as unknown as Parameters<typeof setEditor>[0]);
  // No button is held here, so the moves are mere hovering and not a selection being drawn.
  const free = new CMouseEventHandler();
  for (const [x, y] of [
    [2, 2],
    [3, 2],
    [60, 2],
    [70, 2],
  ] as const)
    document.OnMouseMove(free, x, y, 0);
  document.UpdateCursorType();
  // The point at 2 reports the link. At 3 the same link object is found and nothing is said. At 60
  // the list becomes empty, which gives a start and an end with nothing between. The point at 70
  // and the call without coordinates find it empty still and stay silent.
  expect(heard).toEqual(['start', 'https://example.org/', 'end', 'start', 'end']);
});

test('limits of comments and permitted ranges show on the screen, never in print', () => {
  const document = doc(
    [100, 200],
    p('some text', (paragraph) => {
      // The start mark pushes the text to index 1, so the end mark at 2 comes right behind it and
      // the range covers the whole text.
      paragraph.AddToContent(0, new ParagraphPermStart('7'));
      paragraph.AddToContent(2, new ParagraphPermEnd('7'));
    }),
  );
  document.RecalculateAllAtOnce(true);
  document.Comments.Set_Use(true);
  document.SelectAll();
  document.AddComment(new CCommentData());
  document.RecalculateAllAtOnce(true);
  const drawn = (type: RendererType): string[] => {
    const marks: string[] = [];
    // Overrides just the two calls under test and notes the place of each mark, rounded to whole
    // millimetres so that it can be compared with the rounded line width.
    class Marks extends CGraphicsBase {
      override drawCommentMark(x: number): void {
        marks.push(`comment ${x.toFixed(0)}`);
      }
      override drawPermissionMark(x: number, _y: number, _h: number, isStart: boolean): void {
        marks.push(`${isStart ? '[' : ']'} ${x.toFixed(0)}`);
      }
    }
    document.DrawPage(0, new Marks(type, true));
    return marks;
  };
  const width = document.GetAllParagraphs()[0]!.Lines[0]!.Ranges[0]!.W.toFixed(0);
  // Both lists are sorted because the order in which the marks are drawn does not matter. The
  // comment and the range cover the whole line, so their limits fall at 0 and at its width.
  expect(drawn(RendererType.Drawer).sort()).toEqual(['[ 0', `] ${width}`, 'comment 0', `comment ${width}`].sort());
  expect(drawn(RendererType.PDF)).toEqual([]);
});

// Items are 0 "a", 1 start mark, 2 "b", 3 end mark, 4 "c". Behind "a" (0, 1) only the mark
// separates the place from "b", so it becomes (2, 0); before "c" (4, 0) becomes (2, 1). At (0, 0)
// and (4, 1) a letter lies between, and the place stays.
test.each([
  [0, 0, [0, 0]],
  [0, 1, [2, 0]],
  [2, 1, [2, 1]],
  [4, 0, [2, 1]],
  [4, 1, [4, 1]],
])('a place beside a permitted range goes into it, unless text lies between: %d, %d', (item, offset, expected) => {
  const document = doc([100, 200], p(''));
  const paragraph = document.GetAllParagraphs()[0]!;
  const runOf = (letter: string): ParaRun => {
    const run = new ParaRun(paragraph);
    run.AddText(letter);
    return run;
  };
  const items = [runOf('a'), new ParagraphPermStart('7'), runOf('b'), new ParagraphPermEnd('7'), runOf('c')];
  for (const [index, one] of items.entries()) paragraph.AddToContent(index, one);
  document.RecalculateAllAtOnce(true);
  const place = new CParagraphContentPos();
  place.Add(item);
  place.Add(offset);
  const corrected = (): number[] => {
    const { Data, Depth } = paragraph.CorrectPosToPermRanges(place);
    // Only the first Depth entries of Data belong to the position, so the rest is cut off before
    // comparing.
    return Data.slice(0, Depth);
  };
  expect(corrected()).toEqual(expected);
  // The range may lie in a link.
  const link = new ParaHyperlink();
  // Takes out the three items from index 1, both marks and "b". That leaves "a" and "c" next to
  // each other, with the link to go between them.
  paragraph.RemoveFromContent(1, 3);
  for (const [index, one] of items.slice(1, 4).entries()) link.AddToContent(index, one);
  paragraph.AddToContent(1, link);
  // Translates a path of the flat paragraph into the one with the link. Items 1 to 3 now lie in
  // the link at index 1, so (2, 0) becomes (1, 1, 0); "c" moves from 4 to 2, and "a" keeps its
  // place.
  const nested = (path: readonly number[]): readonly number[] =>
    path[0]! > 0 && path[0]! < 4 ? [1, path[0]! - 1, path[1]!] : path[0] === 4 ? [2, path[1]!] : path;
  // Add appends a step, so the path of the first half has to be emptied before the new one is
  // built.
  place.Reset();
  for (const step of nested([item, offset])) place.Add(step);
  expect(corrected()).toEqual(nested(expected));
});

test('a double click behind a text makes room to write there, which goes where nobody writes', () => {
  const document = doc([100, 100], p('one'));
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // A double or triple click arrives as a series of presses with rising counts, each with its
  // release, so the single click is also handled before the double one.
  const click = (count: number, x: number): void => {
    for (let clicks = 1; clicks <= count; clicks++) {
      const event = Object.assign(new CMouseEventHandler(), { ClickCount: clicks, IsLocked: true });
      document.OnMouseDown(event, x, 3, 0);
      document.OnMouseUp(event, x, 3, 0);
    }
  };
  const text = (): string => document.GetText({ ParaSeparator: '' });
  click(2, 60);
  // The double click far behind "one" adds a blank to reach that place. A click elsewhere with
  // nothing typed takes it away again.
  expect(text()).toBe('one ');
  click(1, 2);
  expect(text()).toBe('one');
  // The second click of the three makes room and the third has to remove it, leaving only the
  // paragraph selected.
  click(3, 60);
  expect([text(), document.GetSelectedText(false)]).toEqual(['one', expect.stringMatching(/^one/)]);
  click(2, 60);
  document.EnterText('two');
  click(1, 2);
  // Now that something stands behind it, the blank belongs to the text and a click elsewhere
  // leaves it.
  expect(text()).toBe('one two');
  // What was taken back can come again, wherever somebody clicks meanwhile.
  document.Document_Undo();
  // This click must not count as a change of its own, or there would be nothing left to redo.
  click(1, 2);
  document.Document_Redo();
  expect(text()).toBe('one two');
  // Nobody holds the button any more: what others do can come.
  click(2, 90);
  // The last double click made room once more. Undo takes back that room and not the typed word,
  // and afterwards changes of others are accepted.
  document.Document_Undo();
  expect([text(), document.canTakeChanges()]).toEqual(['one two', true]);
});

test('a double click behind the text of a cell selects its last word', () => {
  const document = withTables();
  const { Left, Top } = document.GetAllTablesOnPage(0)[0]!.Table.Get_PageBounds(0);
  const twice = Object.assign(new CMouseEventHandler(), { ClickCount: 2, IsLocked: true });
  // 20 millimetres into a cell of 30 is well behind its single letter. Unlike in a plain
  // paragraph, no room is made there: the word is selected, and typing replaces it.
  document.OnMouseDown(twice, Left + 20, Top + 2, 0);
  document.OnMouseUp(twice, Left + 20, Top + 2, 0);
  document.EnterText('new');
  expect(tablesOf(document)[0]).toMatch(/^new\|b /);
});

test.each([
  [9, false],
  [8, false],
  [9, true],
  [8, true],
])('a word that is typed over another one leaves the space behind it (%f mm, made bold before: %s)', (x, isBold) => {
  const document = doc([100, 50], p('the old word'));
  document.RecalculateAllAtOnce(true);
  const twice = Object.assign(new CMouseEventHandler(), { ClickCount: 2, IsLocked: true });
  document.OnMouseDown(twice, x, 2, 0);
  document.OnMouseUp(twice, x, 2, 0);
  // The double click takes the space behind the word into the selection. The typed word must
  // nevertheless not swallow it, or the result would read "the newword".
  expect(document.GetSelectedText(false)).toBe('old ');
  if (isBold) document.FormatText({ Bold: true });
  document.EnterText('new');
  expect(document.GetText().trim()).toBe('the new word');
});

test('so it does when the old one was copied before, beside a drawing', () => {
  const document = doc(
    [100, 50],
    p('the old word', (paragraph) => put(paragraph, anchored(shape('rect', 20, 10), 50, 5))),
  );
  document.RecalculateAllAtOnce(true);
  const twice = Object.assign(new CMouseEventHandler(), { ClickCount: 2, IsLocked: true });
  document.OnMouseDown(twice, 9, 2, 0);
  document.OnMouseUp(twice, 9, 2, 0);
  // The result is dropped on purpose: only the effect of copying matters, which must not change
  // how the next typing treats the space.
  document.GetSelectedContent();
  document.EnterText('new');
  expect(document.GetText().trim()).toBe('the new word');
});

// At 8 millimetres the selection starts behind "one t"; y of 2 is the first line and 7 the second.
// A finger that goes past the end of the first line takes "wo" but not the paragraph's end, so
// "next" stays apart. A mouse takes the end along, and removing it gives "one tnext".
test.each([
  [true, 8, 2, ['one t', 'next', 'below']],
  [true, 8, 7, ['one t', 'below']],
  [true, 0, 7, ['below']],
  [false, 8, 2, ['one tnext', 'below']],
])(
  'a selection by a finger (%s) from %f mm, beyond the end of the line at %f mm, joins no paragraphs as that of a mouse does',
  (isFinger, x, y, left) => {
    const document = doc([100, 50], p('one two'), p('next'), p('below'));
    document.RecalculateAllAtOnce(true);
    const event = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true, isFinger });
    document.OnMouseDown(event, x, 2, 0);
    document.OnMouseMove(event, 60, y, 0);
    document.OnMouseUp(event, 60, y, 0);
    document.Remove(-1);
    // Ends are trimmed so that only the letters left in each paragraph are compared.
    expect(document.Content.map((one) => one.GetText().trimEnd())).toEqual(left);
  },
);

test('a double tap behind the last word selects it without the end of its paragraph', () => {
  const document = doc([100, 50], p('old word'), p('next'));
  document.RecalculateAllAtOnce(true);
  const twice = Object.assign(new CMouseEventHandler(), { ClickCount: 2, IsLocked: true, isFinger: true });
  // Steps of half a millimetre from within the last word to well behind it; the answer has to be
  // the same at each, and a failure names its x.
  for (let x = 7; x < 20; x += 0.5) {
    document.OnMouseDown(twice, x, 2, 0);
    document.OnMouseUp(twice, x, 2, 0);
    expect(document.GetSelectedText(false), `${x} mm`).toBe('word');
  }
  document.Remove(-1);
  expect(document.GetText()).toMatch(/^old \r?\n*next/);
});

test('after a double click on a word, what is typed over a part of it leaves the rest', () => {
  const document = doc([100, 50], p('word'));
  document.RecalculateAllAtOnce(true);
  for (const clicks of [1, 2]) {
    const event = Object.assign(new CMouseEventHandler(), { ClickCount: clicks, IsLocked: true });
    document.OnMouseDown(event, 0, 2, 0);
    document.OnMouseUp(event, 0, 2, 0);
  }
  // Drops the selection of the double click. From here the selection must go by letters again, or
  // going back from the middle would take the whole word.
  document.MoveCursorToStartPos(false);
  document.MoveCursorRight();
  document.MoveCursorRight();
  document.MoveCursorToXY(0, 2, true, true, 0);
  // Two steps right put the cursor behind "wo", and the selection then runs back to the start of
  // the line. Replacing those two letters with "bi" leaves "rd".
  expect(document.GetSelectedText(false)).toBe('wo');
  document.EnterText('bi');
  expect(document.GetText().trim()).toBe('bird');
});

test('a paragraph that three clicks select stays selected when the selection goes on', () => {
  const document = doc([100, 50], p('one'), p('two'), p('three'));
  document.RecalculateAllAtOnce(true);
  const { Top } = document.Content[1]!.Get_PageBounds(0);
  const select = (): void => {
    const event = Object.assign(new CMouseEventHandler(), { ClickCount: 3, IsLocked: true });
    document.OnMouseDown(event, 3, Top + 2, 0);
    document.OnMouseUp(event, 3, Top + 2, 0);
  };
  select();
  document.MoveCursorRight(true);
  // The chosen paragraph stays whole and the selection grows by one letter into "three".
  expect(document.GetSelectedText(false)).toMatch(/^two\s+t$/);
  select();
  document.MoveCursorToXY(90, document.Content[2]!.Get_PageBounds(0).Top + 2, true, true, 0);
  expect(document.GetSelectedText(false)).toMatch(/^two\s+three\s*$/);
});

// In the row for two clicks, "four " is chosen first. Shift and a click in "one" select from there
// to the end of "four ", then a click in "six" selects from the start of "four" on. The chosen
// part stays in at both turns, and the moving end takes whole words, or whole paragraphs after
// three clicks.
test.each([
  [2, ['four ', 'one two\r\nthree four ', 'four five\r\nsix']],
  [3, ['three four five\r\n', 'one two\r\nthree four five\r\n', 'three four five\r\nsix\r\n']],
])('what %i clicks choose stays selected, whichever way Shift takes the selection', (clicks, expected) => {
  const document = doc([100, 50], p('one two'), p('three four five'), p('six'));
  document.RecalculateAllAtOnce(true);
  const click = (ClickCount: number, paragraph: number, x: number): string | null => {
    const y = document.Content[paragraph]!.Get_PageBounds(0).Top + 2;
    // Shift is held for the single clicks only, so the first call chooses and later ones extend
    // it. The calls depend on each other and must run in this order.
    const event = Object.assign(new CMouseEventHandler(), { ClickCount, IsLocked: true, ShiftKey: ClickCount === 1 });
    document.OnMouseDown(event, x, y, 0);
    document.OnMouseUp(event, x, y, 0);
    return document.GetSelectedText(false);
  };
  expect([click(clicks, 1, 12), click(1, 0, 1), click(1, 2, 4)]).toEqual(expected);
  // Another selection goes on by letters.
  document.MoveCursorToStartPos(false);
  // The cursor was moved in between, so the earlier choice is forgotten and the end falls between
  // letters.
  expect(click(1, 0, 4)).toBe('on');
});

test('a click between two columns, or below a short one, stays out of the text that follows them', () => {
  const document = doc([100, 100], p('head'), p('a'), p('b'), p('c'), p('below'));
  document.RecalculateAllAtOnce(true);
  // Selects "a", "b" and "c", so that the columns are set for these three alone and "head" and
  // "below" keep the full width.
  document.selectElements(1, 3);
  const [columns] = document.partSelection();
  columns!.Set_Columns_EqualWidth(true);
  columns!.Set_Columns_Num(2);
  columns!.Set_Columns_Space(10);
  document.RecalculateAllAtOnce(true);
  const { Top, Bottom } = document.Content[2]!.Get_PageBounds(0);
  const textAt = (x: number, y: number): string => {
    document.placeCursor(x, y, 0);
    return document.GetCurrentParagraph()!.GetText().trim();
  };
  // Two columns with 10 between them on a page of 100 leave a gap around 50. Of the points in it,
  // 47 and 49 go to "b" on the left and 52 to "c" on the right; 3 millimetres under "b" the text
  // below has already begun.
  const places = [47, 49, 52, 60].map((x) => textAt(x, (Top + Bottom) / 2));
  expect([places, textAt(50, Bottom + 3)]).toEqual([['b', 'b', 'c', 'c'], 'below']);
});

test('the right button in a margin asks for the header or footer there, and moves nothing', () => {
  const document = doc([100, 100], p('one two'));
  document.SectPr.SetPageMargins(10, 20, 10, 20);
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToEndPos();
  const right = Object.assign(new CMouseEventHandler(), { ClickCount: 1, Button: g_mouse_button_right });
  const pressed = [5, 50, 95].map((y) => {
    const before = document.CurPos.ContentPos;
    document.OnMouseDown(right, 50, y, 0);
    document.OnMouseUp(right, 50, y, 0);
    expect(document.CurPos.ContentPos).toBe(before);
    // Absent when the press was in the text, so the three heights give true for the header,
    // undefined for the middle and false for the footer.
    return document.press.margin?.isHeader;
  });
  expect(pressed).toEqual([true, undefined, false]);
});

test('the right button on selected cells keeps them, also at their edge, where the left one selects a cell', () => {
  const document = withTables();
  const { Table: made } = document.GetAllTablesOnPage(0)[0]!;
  // The side margins give the cells an edge to press on: 31.2 lies 1.2 right of the border between
  // the columns, within the margin of 2 of the second cell.
  made.Set_TableCellMar(2, 0, 2, 0);
  document.RecalculateAllAtOnce(true);
  const { Left, Top } = made.Get_PageBounds(0);
  const press = (button: CMouseEventHandler, x: number): void => {
    document.OnMouseDown(button, Left + x, Top + 5, 0);
    document.OnMouseUp(button, Left + x, Top + 5, 0);
  };
  // A drag from the first cell into the second selects both of them.
  draw(document, Left + 10, Top + 5, Left + 40, Top + 5);
  const right = Object.assign(new CMouseEventHandler(), { ClickCount: 1, Button: g_mouse_button_right });
  for (const x of [10, 31.2, 40]) {
    press(right, x);
    expect(made.GetSelectionArray()).toHaveLength(2);
  }
  press(mouse, 31.2);
  // At the same point where the right button kept two cells, the left one selects just the second.
  expect([made.IsCellSelection(), made.GetSelectionArray()]).toEqual([true, [{ Row: 0, Cell: 1 }]]);
});

test('the right button on selected words keeps them, also in a box on a later page', () => {
  const box = shape('rect', 60, 40, {}, 'first');
  const document = doc(
    [100, 100],
    p('one'),
    p('two', (paragraph) => {
      // Moves this paragraph, and the box anchored in it, to page 1, so that the press has to be
      // looked up on a page other than the first.
      paragraph.Pr.PageBreakBefore = true;
      put(paragraph, anchored(box, 20, 30));
    }),
  );
  const text = box.getDocContent()!;
  const second = p('second words')(document);
  text.Internal_Content_Add(1, second);
  document.RecalculateAllAtOnce(true);
  document.enterTextOfDrawing(text, 1);
  text.MoveCursorToEndPos();
  // Goes back one word from the end and selects on the way, which leaves "words" selected.
  document.MoveCursorLeft(true, true);
  // The rectangle is in the coordinates of the box's text, while a press is given in those of the
  // page. The matrix carries its middle over, so the press lands on the selected word.
  const { X, Y, W, H } = second.getSelectionRects(0)[0]!;
  const matrix = document.getTargetTransform()!;
  const [x, y] = [X + W / 2, Y + H / 2];
  const right = Object.assign(new CMouseEventHandler(), { ClickCount: 1, Button: g_mouse_button_right });
  document.OnMouseDown(right, matrix.TransformPointX(x, y), matrix.TransformPointY(x, y), 1);
  expect(document.GetSelectedText()).toBe('words');
});
