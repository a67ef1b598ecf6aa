import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { table } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { CDrawingDocument } from '../../../word/view/CDrawingDocument.ts';
import { hdrftr_Header } from '../../base/codes/binary/documentProperties.ts';
import { linerule_AtLeast, tab_Decimal, tab_Left, tbllayout_Fixed } from '../../base/codes/textFormatting.ts';
import { History } from '../../base/globals.ts';
import { CorrectMMToTwips } from '../../base/units.ts';
import { CParaTab, CParaTabs } from '../../formatting/paragraph/CParaTabs.ts';
import { global_keyboardEvent } from '../pointer/keyboard.ts';
import type { Ruler, RulerOwner } from './Ruler.ts';
import { RulerPair } from './RulerPair.ts';
import { c_oKweDocumentUnits } from './rulerCodes.ts';
import { RulerCorrectPosition, ticksOf } from './rulerScale.ts';
import '../../../word/index.ts';

const { Millimeter, Inch, Point } = c_oKweDocumentUnits;

// Values are rounded to the nearest step counted from the margin. With a step of 2.5, 3.7 becomes
// trunc(4.95 / 2.5) = 1 step, and 3.8 becomes trunc(5.05 / 2.5) = 2. Left of a margin at 20 the
// half step is subtracted: 18.6 gives trunc(-2.65 / 2.5) = -1 step, so 17.5, while 18.8 gives 0
// steps and lands on the margin.
test.each([
  [Millimeter, 3.7, undefined, 2.5],
  [Millimeter, 3.8, undefined, 5],
  [Millimeter, 18.6, 20, 17.5],
  [Millimeter, 18.8, 20, 20],
  [Inch, 2, undefined, 25.4 / 16],
  [Point, 4, undefined, 25.4 / 6],
])('a mark in units %i at %f with a margin at %s snaps to %f', (Units, value, margin, expected) => {
  expect(RulerCorrectPosition({ Units }, value, margin)).toBeCloseTo(expected);
  global_keyboardEvent.AltKey = true;
  expect(RulerCorrectPosition({ Units }, value, margin)).toBe(value);
  // The key state is shared, and the drags further down would not snap if it stayed set.
  global_keyboardEvent.AltKey = false;
});

test('a scale leaves out short ticks where there is no room, and counts backwards, too', () => {
  // Ticks 7 pixels apart are not further apart than the limit of 7, so the short ones at 1 and 3
  // are dropped; tick 2 is the long one and tick 4 carries the number 1.
  expect([...ticksOf(Millimeter, 100, 7, 4)].map(([place, tick]) => `${place} ${tick}`)).toEqual(['114 long', '128 1']);
  expect([...ticksOf(Point, 100, -10, 12)].flatMap(([, tick]) => (typeof tick === 'number' ? tick : []))).toEqual([
    36, 72,
  ]);
});

// Dragging on the rulers of a document

beforeAll(useFontPack);
beforeEach(useHistory);

/** The rulers of a document, without anything to see. */
function rulersOf(document: CDocument): RulerPair {
  // Values that are read rather than called have to be listed here, because the proxy below
  // answers an unknown name with a function.
  const known: Partial<CDrawingDocument> = {
    m_oLogicDocument: document,
    hasRulers: true,
    m_lCountCalculatePages: 0,
    // These functions name a constant that is declared further down. That works because the
    // document gets the view after the pair has been made.
    startRulers: (page, width, height) => rulers.start(page, width, height),
    Set_RulerState_Paragraph: (frame, isCanMoveMargins = false) => rulers.showFrame(frame, isCanMoveMargins),
    Set_RulerState_HdrFtr: (isHeader, top, bottom) => rulers.showHeader(isHeader, top, bottom),
    Set_RulerState_Columns: (markup) => rulers.showColumns(markup),
    Set_RulerState_Table: (markup) => rulers.showTable(markup),
    setRulerMarks: (marks) => rulers.showMarks(marks),
  };
  const view = new Proxy(known, {
    get: (all, name) => (name in all ? Reflect.get(all, name) : () => undefined),
  }) as CDrawingDocument;
  const owner: RulerOwner = {
    m_nZoomValue: 100,
    m_nTabsType: tab_Left,
    m_oLogicDocument: document,
    m_oDrawingDocument: view,
    OnUpdateOverlay() {},
  };
  const rulers: RulerPair = new RulerPair(owner);
  // The view has to be in place before the layout and UpdateRulers, whose reports reach the rulers
  // through it.
  document.DrawingDocument = view;
  document.RecalculateAllAtOnce(true);
  document.UpdateRulers();
  return rulers;
}

/** Where a press on the ruler means the marks above, those below, the box under them, or lines. */
const [above, below, under, middle] = [2.5, 5, 6, 3.5];

/**
 * Positions along the ruler are measured from the edge of the page, not from the margin. Equal
 * ends make a click without a move, and acrossAtEnd lets the pointer leave the ruler on the way.
 */
function drag(ruler: Ruler, from: number, to: number, across = middle, acrossAtEnd = across): void {
  const at = (along: number, place: number) => ({ along, across: place, X: along * 4, Y: place * 4 });
  ruler.OnMouseDown(at(from, across));
  if (to !== from) ruler.OnMouseMove(at(to, acrossAtEnd));
  ruler.OnMouseUpExternal();
}

/**
 * The text runs from 20 to 170 across and from 10 to 85 down, which is where the drags below take
 * hold of margins and unindented marks.
 */
const page = (change?: (paragraph: Paragraph) => void): CDocument => {
  const document = doc([200, 100], p('some text', change));
  document.SectPr.SetPageMargins(20, 10, 30, 15);
  return document;
};
/**
 * Unset values read as 0, so the string can't tell an indent of zero from none.
 */
const indentsOf = (document: CDocument, index = 0): string => {
  const { Left = 0, FirstLine = 0, Right = 0 } = (document.Content[index] as Paragraph).Pr.Ind;
  return [Left, FirstLine, Right].join();
};
const marginsOf = ({ SectPr: { PageMargins: all } }: CDocument): string =>
  [all.Left, all.Top, all.Right, all.Bottom].map(Math.round).join();
/**
 * Each stop reads as its kind and its position from the margin: a left one at 40 is "5:40" and a
 * decimal one at 60 is "3:60".
 */
const tabsOf = (document: CDocument, index = 0): string =>
  (document.Content[index] as Paragraph).Pr.Tabs?.Tabs.map(({ Value, Pos }) => `${Value}:${Pos}`).join(' ') ?? '';

/**
 * With the margin at 20, the left stop stands at 60 on the ruler. The decimal stop has no mark, as
 * markedTabs lacks its kind, but it has to survive the changes to the other.
 */
const withTabs = ({ Pr }: Paragraph): void => {
  Pr.Tabs = new CParaTabs();
  Pr.Tabs.Add(new CParaTab(tab_Left, 40));
  Pr.Tabs.Add(new CParaTab(tab_Decimal, 60));
};

type Case = [string, (rulers: RulerPair) => void, (document: CDocument) => string, string];
// Expected values are relative to the margins. Dragging the lines below the first by 10 gives a
// left indent of 10 and a first line of -10, so the first line stays put. The right indent is 170
// - 150 = 20, a click at 50 sets a stop at 50 - 20 = 30, and the lower margin at 80 on a page 100
// high is 20.
test.each<Case>([
  ['the first line', ({ m_oHorRuler }) => drag(m_oHorRuler, 20, 30, above), indentsOf, '0,10,0'],
  ['the lines below the first', ({ m_oHorRuler }) => drag(m_oHorRuler, 20, 30, below), indentsOf, '10,-10,0'],
  ['the whole paragraph', ({ m_oHorRuler }) => drag(m_oHorRuler, 20, 30, under), indentsOf, '10,0,0'],
  ['the right indent', ({ m_oHorRuler }) => drag(m_oHorRuler, 170, 150, below), indentsOf, '0,0,20'],
  ['a tab stop that a click sets', ({ m_oHorRuler }) => drag(m_oHorRuler, 50, 50), tabsOf, '5:30 5:40 3:60'],
  ['a tab stop', ({ m_oHorRuler }) => drag(m_oHorRuler, 60, 70), tabsOf, '5:50 3:60'],
  ['a tab stop off the ruler', ({ m_oHorRuler }) => drag(m_oHorRuler, 60, 60.5, middle, 30), tabsOf, '3:60'],
  ['the upper margin', ({ m_oVerRuler }) => drag(m_oVerRuler, 10, 20), marginsOf, '20,20,30,15'],
  ['the lower margin', ({ m_oVerRuler }) => drag(m_oVerRuler, 85, 80), marginsOf, '20,10,30,20'],
])('dragging %s is one step to undo', (_name, run, read, expected) => {
  const document = page(withTabs);
  const rulers = rulersOf(document);
  const before = read(document);
  run(rulers);
  expect(read(document)).toBe(expected);
  document.Document_Undo();
  // Nothing is left to undo after a single undo, so the whole drag went into one step and the
  // preparation added none.
  expect([read(document), History.Can_Undo!()]).toEqual([before, false]);
});

// Both paragraphs get the value that was dragged, not a shift of their own: left indents of 10 and
// 5 both become 20, while the first lines keep -10 and 0. A new stop joins the stops that each one
// has.
test.each<[string, (rulers: RulerPair) => void, string[]]>([
  ['the right indent', ({ m_oHorRuler }) => drag(m_oHorRuler, 170, 150, below), ['10,-10,20 5:40', '5,0,20 3:60']],
  ['the whole paragraphs', ({ m_oHorRuler }) => drag(m_oHorRuler, 20, 40, under), ['20,-10,0 5:40', '20,0,0 3:60']],
  ['a new tab stop', ({ m_oHorRuler }) => drag(m_oHorRuler, 50, 50), ['10,-10,0 5:30 5:40', '5,0,0 5:30 3:60']],
])('paragraphs that differ get %s, and keep what else they have', (_name, run, expected) => {
  const looks = (Left: number, FirstLine: number, tab: CParaTab) => (paragraph: Paragraph) => {
    Object.assign(paragraph.Pr.Ind, { Left, FirstLine });
    paragraph.Pr.Tabs = new CParaTabs();
    paragraph.Pr.Tabs.Add(tab);
  };
  const paragraphs = [
    p('an item', looks(10, -10, new CParaTab(tab_Left, 40))),
    p('a price', looks(5, 0, new CParaTab(tab_Decimal, 60))),
  ];
  const document = doc([200, 100], ...paragraphs);
  document.SectPr.SetPageMargins(20, 10, 30, 15);
  // The selection comes before rulersOf, whose call of UpdateRulers tells the rulers about the
  // selected paragraphs.
  document.SelectAll();
  run(rulersOf(document));
  const shown = paragraphs.map((_paragraph, index) => `${indentsOf(document, index)} ${tabsOf(document, index)}`);
  expect(shown).toEqual(expected);
});

// The text begins at 20 + 5 = 25, and the indent of 10 moves the marks away to 35, so a press at
// 25 meets the margin. Dropped at 30, it leaves 30 - 5 = 25 for the margin itself.
test('a margin is taken hold of beside the marks, and a gutter is not a part of it', () => {
  const document = page(({ Pr }) => Object.assign(Pr.Ind, { Left: 10 }));
  document.SectPr.SetGutter(5);
  const { m_oHorRuler: ruler } = rulersOf(document);
  drag(ruler, 25, 30, below);
  expect(marginsOf(document)).toBe('25,10,30,15');
});

// A negative margin keeps its sign: the edge moves from 10 to 20 and is stored as -20.
test('margins that keep the text where it is, whatever stands above and below it, go on to do so', () => {
  const document = page();
  document.SectPr.SetPageMargins(20, -10, 30, -15);
  drag(rulersOf(document).m_oVerRuler, 10, 20);
  expect(marginsOf(document)).toBe('20,-20,30,-15');
});

test('the steps of a drag that ends where it began leave nothing', () => {
  // The zeros are set outright because indentsOf would hide a change from unset to 0.
  const document = page(({ Pr }) => Object.assign(Pr.Ind, { Left: 0, FirstLine: 0 }));
  rulersOf(document);
  const shift = (FirstLine: number): void =>
    document.previewChange(0, () => document.SetParagraphIndent({ Left: 0, FirstLine }));
  for (const place of [10, 20, 0]) shift(place);
  expect([indentsOf(document), History.Can_Undo!()]).toEqual(['0,0,0', false]);
  // A preview followed by the final action has to be one step as well, so a single undo goes back
  // past both.
  shift(10);
  document.runAction(0, () => document.SetParagraphIndent({ Left: 0, FirstLine: 30 }));
  document.Document_Undo();
  expect([indentsOf(document), History.Can_Undo!()]).toEqual(['0,0,0', false]);
});

// The first two rows move the header from its distance of 5 to 10 and leave the margin alone,
// whatever its sign. The last one drags the edge at 10 to 20, which changes the margin but keeps
// it negative.
test.each([
  ['needs more room', 10, 5, 10, 10],
  ['may reach into the text', -10, 5, 10, -10],
  ['may reach into the text, which is moved', -10, 10, 20, -20],
])('a header that is moved leaves the text its margin where it %s', (_name, margin, from, to, expected) => {
  const document = page();
  document.SectPr.SetPageMargins(20, margin, 30, 15);
  document.SectPr.SetPageMarginHeader(5);
  document.RecalculateAllAtOnce(true);
  document.enterHdrFtr(hdrftr_Header, 0);
  for (const line of ['one', 'two', 'three']) {
    document.EnterText(line);
    document.AddNewParagraph();
  }
  const { m_oVerRuler: ruler } = rulersOf(document);
  drag(ruler, from, to);
  expect(Math.round(document.SectPr.GetPageMarginTop())).toBe(expected);
});

// Three equal columns with gaps of 15 are (150 - 30) / 3 = 40 wide. Moving the first edge from 60
// to 65 makes each 45 wide, which leaves (150 - 135) / 2 = 7.5 for each gap. With unequal columns,
// moving 75 to 70 widens the second column and narrows the gap before it, and the third stays.
test('the edge of a column between equal ones moves all gaps; unequal ones change alone', () => {
  const document = page();
  document.SectPr.Set_Columns_Num(3);
  document.SectPr.Set_Columns_Space(15);
  const { m_oHorRuler: ruler } = rulersOf(document);
  // Gaps are held in whole twips, so positions miss the round figures by a little.
  const tenths = (place: number): number => Math.round(place * 10) / 10;
  const columns = (): string => {
    document.UpdateRulers();
    return ruler
      .m_oColumnMarkup!.getColumns()
      .map(({ from, to }) => `${tenths(from)}-${tenths(to)}`)
      .join(' ');
  };
  expect(columns()).toBe('20-60 75-115 130-170');
  drag(ruler, 60, 65);
  expect(columns()).toBe('20-65 72.5-117.5 125-170');
  // Files hold whole twips.
  expect(document.SectPr.GetColumnSpace(0)).toBe(CorrectMMToTwips(document.SectPr.GetColumnSpace(0)));
  document.SectPr.Set_Columns_EqualWidth(false);
  for (const index of [0, 1, 2]) document.SectPr.Set_Columns_Col(index, 40, 15);
  // Called for its UpdateRulers: the ruler has to learn the new columns before the drag.
  columns();
  drag(ruler, 75, 70);
  expect(columns()).toBe('20-60 70-115 130-170');
});

test('lines of a table on the rulers change it as those on the page do', () => {
  const build = table(
    [20, 20, 20],
    [
      ['a', 'b', 'c'],
      ['d', 'e', 'f'],
    ],
    (made) => {
      // A fixed layout keeps the widths from being fitted to the text of the cells.
      made.Set_TableLayout(tbllayout_Fixed);
      for (const row of made.Content) row.Set_Height(10, linerule_AtLeast);
    },
  );
  const document = doc([200, 100], build, p('after'));
  document.SectPr.SetPageMargins(20, 10, 30, 15);
  const { m_oHorRuler: across, m_oVerRuler: down } = rulersOf(document);
  const made = document.Content[0] as CTable;
  made.DrawingDocument = document.DrawingDocument;
  // The cursor has to stand in the table for the rulers to show its lines.
  document.placeCursor(25, 15, 0);
  const shape = (): string => {
    // Widths and heights come from the layout, so it is made anew before they are read, and the
    // rulers are told of it for the next drag.
    document.RecalculateAllAtOnce(true);
    document.UpdateRulers();
    const widths = made.Content[0]!.Content.map(({ Metrics }) => Math.round(Metrics.X_grid_end - Metrics.X_grid_start));
    return `${widths.join()} ${made.Content.map(({ Height }) => Math.round(Height)).join()}`;
  };
  expect(shape()).toBe('20,20,20 10,10');
  // The markup is there because the call of shape above has updated the rulers with the cursor in
  // the table.
  const { X } = across.m_oTableMarkup!;
  // The line between the second and third columns moves, so what one gains the other loses and the
  // sum stays 60.
  drag(across, X + 40, X + 47, above);
  expect(shape()).toBe('20,28,12 10,10');
  // The first row ends at 10 + 10 = 20; dragging that line to 30 makes the row 20 high, and the
  // second keeps its height.
  drag(down, 20, 30);
  expect(shape()).toBe('20,28,12 20,10');
});
