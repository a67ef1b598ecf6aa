import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p as paragraph, section, table as tableOf, ten } from '../../../tests/openedDocument.ts';
import { type CellText, rowsOf, table, wide } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import {
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweXAlign,
  linerule_AtLeast,
  linerule_Exact,
  reviewtype_Remove,
  tbllayout_Fixed,
  textdirection_BTLR,
  vertalignjc_Bottom,
} from '../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CMatrix } from '../../common/graphics/CMatrix.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);

type Change = (made: CTable) => void;

function equationOf(text: string): ParaMath {
  const equation = new ParaMath();
  equation.ConvertFromUnicodeMath(text);
  return equation;
}

/** Lays out a table between two paragraphs, on pages of 60 millimetres with room for a number of lines. */
function layOut(lines: number, rows: readonly (readonly CellText[])[], change?: Change, before = 1): CTable {
  const build = table([30, 30], rows, (made) => {
    made.Set_TableLayout(tbllayout_Fixed);
    change?.(made);
  });
  const texts = Array.from({ length: before }, () => p('before'));
  const document = doc([60, lines * 4.06 + 0.5], ...texts, build, p('after'));
  document.RecalculateAllAtOnce(true);
  return document.Content[before] as CTable;
}

const one = ['a', 'b'];
const five = 'one\ntwo\nthree\nfour\nfive';
const linesOf = (count: number): string =>
  paragraph('a').replace('</w:t>', `</w:t>${'<w:br/><w:t>a</w:t>'.repeat(count - 1)}`);
const spaced = ten.replace('after="0"', 'after="300"');
const repeated: Change = (made) => made.Content[0]!.SetHeader(true);

test('rows fill the page, and one that does not fit goes on on the next', () => {
  expect(rowsOf(layOut(4, [one, one, one, one]))).toEqual(['0: 4.1 4.1 4.1', '3: 4.1']);
  expect(rowsOf(layOut(4, [one, [five, 'b'], one]))).toEqual(['0: 4.1 8.1+', '1: 12.2 4.1']);
  const whole: Change = (made) => (made.Content[1]!.Pr.CantSplit = true);
  expect(rowsOf(layOut(6, [one, [five, 'b'], one], whole))).toEqual(['0: 4.1', '1: 20.3 4.1']);
});

test('heights of rows: at least, and exactly', () => {
  const high: Change = (made) => {
    made.Content[0]!.Set_Height(9, linerule_AtLeast);
    made.Content[1]!.Set_Height(5, linerule_Exact);
  };
  expect(rowsOf(layOut(9, [one, [five, 'b'], one], high))).toEqual(['0: 9.0 5.0 4.1']);
  expect(rowsOf(layOut(3, [one, [five, 'b'], one], high))).toEqual(['-', '0: 9.0', '1: 5.0 4.1']);
  // In the reading view, no text is cut off.
  const read = layOut(9, [one, [five, 'b'], one], high);
  const document = read.LogicDocument as CDocument;
  document.SetDocumentReadMode(60, 150, 1);
  document.RecalculateAllAtOnce();
  expect(rowsOf(read)).toEqual(['0: 9.0 20.3 4.1']);
});

test('a table that does not fit below a text begins on the next page, and headings stay with what follows them', () => {
  expect(rowsOf(layOut(2, [one, one], undefined, 2))).toEqual(['-', '0: 4.1 4.1']);
  const lead =
    (name: 'KeepNext' | 'PageBreakBefore'): Change =>
    (made) => {
      const paragraph = made.Content[1]!.Content[0]!.Content.GetFirstParagraph()!;
      paragraph.Pr[name] = true;
      paragraph.Recalc_CompiledPr();
    };
  expect(rowsOf(layOut(3, [one, one, one], lead('KeepNext')))).toEqual(['0: 4.1', '1: 4.1 4.1']);
  expect(rowsOf(layOut(9, [one, one, one], lead('PageBreakBefore')))).toEqual(['0: 4.1', '1: 4.1 4.1']);
});

test('header rows are repeated, but for those that a merged cell leaves', () => {
  const rows = [['head', 'b'], one, one, one];
  expect(rowsOf(layOut(3, rows, repeated))).toEqual(['0: 4.1 4.1', '1 repeated, 2: 4.1 4.1']);
  expect(rowsOf(layOut(3, [['head', 'b'], ['^', 'b'], one, one], repeated))).toEqual(['0: 4.1 4.1', '2: 4.1 4.1']);
  const struck = layOut(3, rows, (made) => {
    repeated(made);
    (made.Content[0]!.Content[0]!.Content.GetFirstParagraph()!.Content[0] as ParaRun).SetReviewType(reviewtype_Remove);
  });
  const [copied] = struck.HeaderInfo.Pages[1]!.Rows;
  const [run] = copied!.Content[0]!.Content.GetFirstParagraph()!.Content;
  expect((run as ParaRun).GetReviewType(), 'removed text is shown so on each page').toBe(reviewtype_Remove);
  // A header that leaves no room for a row is not repeated.
  const high = layOut(
    3,
    [
      ['one\ntwo\nthree', 'b'],
      [five, 'b'],
    ],
    repeated,
    0,
  );
  expect(rowsOf(high)).toEqual(['0: 12.2', '1: 12.2+', '1: 8.1']);
});

test('the text of a merged cell goes on with its rows, and makes the last one higher if it must', () => {
  expect(rowsOf(layOut(9, [[five, 'b'], ['^', 'b'], one]))).toEqual(['0: 4.1 16.2 4.1']);
  const over = layOut(4, [[five, 'b'], ['^', 'b'], one]);
  expect(rowsOf(over)).toEqual(['0: 4.1 8.1+', '1: 8.1 4.1']);
  const text = over.Content[0]!.Content[0]!.Content;
  expect(text.Pages.map(({ Pos, EndPos }) => [Pos, EndPos])).toEqual([
    [0, 3],
    [3, 4],
  ]);
  const [first] = text.Content;
  expect([first!.GetAbsolutePage(0), text.Content[4]!.GetAbsolutePage(0)]).toEqual([0, 1]);
});

test('the text of a merged cell goes on on the next page over rows of exact heights, and is cut off where they end', () => {
  const exact: Change = (made) => {
    for (const row of made.Content) row.Set_Height(5, linerule_Exact);
  };
  const made = layOut(4, [[`${five}\n${five}`, 'b'], ...Array.from({ length: 3 }, () => ['^', 'b']), one], exact);
  expect(rowsOf(made)).toEqual(['0: 5.0 7.2', '2: 5.0 5.0 5.0']);
  const text = made.Content[0]!.Content[0]!.Content;
  expect(text.Pages.map(({ Pos, EndPos }) => [Pos, EndPos])).toEqual([
    [0, 3],
    [3, 9],
  ]);
  const top = made.Pages[1]!.Y;
  expect(text.ClipInfo[1]).toMatchObject({ Y0: top, Y1: top + 10 });
});

test('a page that is laid out again gives the same rows', () => {
  const made = layOut(4, [one, [five, 'b'], one, [five, five], one]);
  const rows = rowsOf(made);
  const last = made.Pages.length - 1;
  for (const page of [1, last]) {
    for (let next = page; next <= last; next++) made.Recalculate_Page(next);
    expect(rowsOf(made)).toEqual(rows);
  }
});

test('a saved layout comes back as it was', () => {
  const made = layOut(4, [one, [five, 'b'], one]);
  const rows = rowsOf(made);
  const saved = made.SaveRecalculateObject();
  made.PrepareRecalculateObject();
  made.Reset(0, 0, 60, 1000, 0);
  made.Recalculate_Page(0);
  expect(rowsOf(made)).toEqual(['0: 4.1 20.3 4.1']);
  made.LoadRecalculateObject(saved);
  expect(rowsOf(made)).toEqual(rows);
});

test('columns fit their texts, and share what the table is wide', () => {
  const widthsOf = (widths: number[], rows: CellText[][], change?: Change): number[] => {
    const document = doc([100, 100], table(widths, rows, change));
    document.RecalculateAllAtOnce(true);
    return (document.Content[0] as CTable).TableGridCalc.map((width) => Math.round(width));
  };
  const long = 'The quick brown fox jumps over the lazy dog, and then it sleeps. '.repeat(4);
  expect(widthsOf([20, 30], [one])).toEqual([20, 30]);
  expect(widthsOf([0, 0], [['word', 'longer words']])).toEqual([8, 19]);
  const shared = widthsOf([0, 0], [['word', long]]);
  expect(shared[0]).toBe(8);
  expect(shared[0]! + shared[1]!).toBe(100);
  expect(widthsOf([20, 20], [one], (made) => made.Set_TableW(3, 50))).toEqual([25, 25]);
  expect(widthsOf([20, 20], [['a'.repeat(40), 'b']])).toEqual([63, 20]);
  // A cell over both columns needs more than they have.
  expect(widthsOf([0, 0], [one, [wide('longer words', 2)]]).reduce((sum, width) => sum + width)).toBe(19);
  // Columns that only such cells cover stay as they are stored, however narrow.
  expect(widthsOf([4, 40, 4, 30], [[wide('word', 2), wide('words', 2)]])).toEqual([4, 40, 4, 30]);
  // A long equation goes on in its column; a short one stays in one line.
  const equation = (text: string): CellText => [
    '',
    (cell) => (cell.Content.Content[0] as Paragraph).AddToContent(0, equationOf(text)),
  ];
  expect(widthsOf([50, 50], [[equation(`f(${'a+'.repeat(60)}b)`), long]])).toEqual([50, 50]);
  expect(widthsOf([0, 0], [[equation('a+b+c+d'), long]])).toEqual([20, 80]);
});

test('a floating table stands where its anchor puts it, and the text goes around', () => {
  const document = doc([100, 100], p('before'), table([30], [['a']]), p('after'));
  const made = document.Content[1] as CTable;
  made.Set_Inline(false);
  made.Set_PositionH(c_oKweHAnchor.Page, true, c_oKweXAlign.Right);
  made.Set_PositionV(c_oKweVAnchor.Page, false, 50);
  document.RecalculateAllAtOnce(true);
  const { Left, Top, Right } = made.Get_PageBounds(0);
  expect([Left, Top, Right].map(Math.round)).toEqual([70, 50, 100]);
  expect(made.getRowBounds(0, 0)).toMatchObject({ Left: 70, Top: 50, Right: 100 });
  const text = made.Content[0]!.Content[0]!.Content;
  expect(Math.round(text.Pages[0]!.Y)).toBe(50);
});

test('a floating table that does not fit goes on on the next page', () => {
  const build = table(
    [30],
    Array.from({ length: 6 }, (_, index) => [String(index)]),
    (made) => {
      made.Set_Inline(false);
      made.Set_PositionV(c_oKweVAnchor.Page, false, 10);
    },
  );
  const document = doc([60, 24], p('before'), build, p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[1] as CTable;
  expect(rowsOf(made)).toEqual(['0: 4.1 4.1 4.1', '3: 4.1 4.1 4.1']);
  expect(document.Content[2]!.Get_PageBounds(0).Top).toBeCloseTo(12.2, 0);
});

test('text in cells is aligned, and turned about a corner', () => {
  const made = layOut(
    9,
    [
      ['a', ['b', (cell) => cell.Set_VAlign(vertalignjc_Bottom)]],
      [five, 'c'],
    ],
    (one) => {
      one.Content[0]!.Set_Height(20, linerule_AtLeast);
    },
  );
  const [left, right] = made.Content[0]!.Content;
  expect(right!.Content.Pages[0]!.Y - left!.Content.Pages[0]!.Y).toBeCloseTo(20 - 4.06, 1);
  const cell = made.Content[1]!.Content[0]!;
  cell.Set_TextDirection(textdirection_BTLR);
  Object.assign(cell.Temp, { X_start: 10, Y_start: 20, X_end: 30, Y_end: 80 });
  const matrix = cell.private_GetTextDirectionTransform() ?? new CMatrix();
  expect([matrix.TransformPointX(5, 2), matrix.TransformPointY(5, 2)].map(Math.round)).toEqual([12, 75]);
});

test('a nested table repeats no rows, and goes on with the cell that it stands in', () => {
  const inner = table([20], [['h'], ['1'], ['2'], ['3'], ['4']], (made) => made.Content[0]!.SetHeader(true));
  const made = layOut(4, [
    [
      '',
      [
        'b',
        (cell) => {
          cell.Content.Internal_Content_Add(0, inner(cell.Content), false);
        },
      ],
    ],
  ]);
  expect(rowsOf(made.Content[0]!.Content[1]!.Content.Content[0] as CTable)).toEqual(['0: 4.1 4.1 4.1', '3: 4.1 4.1']);
  expect(rowsOf(made)).toEqual(['0: 12.2+', '0: 12.2']);
});

test('what hangs from a row that goes on in the next column of its page stays there', () => {
  const box = '<w:p><w:r><w:pict><v:rect style="position:absolute;width:30pt;height:9pt"/></w:pict></w:r></w:p>';
  const columns = section().replace('</w:sectPr>', '<w:cols w:num="2" w:space="200"/></w:sectPr>');
  const document = openDocument(paragraph('text').repeat(14) + tableOf(box + paragraph('line').repeat(3)), '', columns);
  expect(rowsOf(document.Content[14] as CTable)).toHaveLength(2);
  expect(document.DrawingObjects!.getDrawingsOnPage!(0)).toHaveLength(1);
});

test.each([
  ['fits with the space below its text', 12, [paragraph('a', spaced)], '0: 3.5 8.8'],
  ['does not fit with the space below its text', 13, [paragraph('a', spaced)], '0: 3.5'],
  ['has two lines and room for one', 13, [linesOf(2)], '0: 3.5'],
  ['has three lines and room for two', 12, [linesOf(3)], '0: 3.5'],
  ['has four lines and room for three', 11, [linesOf(4)], '0: 3.5 7.1+'],
  ['has room for one of its texts', 13, [paragraph('a'), linesOf(2)], '0: 3.5'],
])('a row %s', (_name, above, cells, expected) => {
  const row = (texts: readonly string[]): string =>
    `<w:tr>${texts.map((text) => `<w:tc>${text}</w:tc>`).join('')}</w:tr>`;
  const rows = row(cells.map(() => paragraph('a'))) + row(cells);
  const made = tableOf('').replace(/<w:tr>.*<\/w:tr>/, rows);
  const document = openDocument(paragraph('text').repeat(above) + made + paragraph(''));
  expect(rowsOf(document.Content[above] as CTable)[0]).toBe(expected);
});

test('a column is as wide as its text wants, with the tabs and the labels in it, and stays so', () => {
  const level = '<w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:lvlJc w:val="left"/>';
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0">${level}<w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const cell = (look: string, text: string): string =>
    `<w:tc><w:p><w:pPr>${look}<w:spacing w:after="0"/></w:pPr><w:r>${text}</w:r></w:p></w:tc>`;
  const tabbed = cell('', '<w:t>one</w:t><w:tab/><w:t>two</w:t>');
  const listed = cell('<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>', '<w:t>some words</w:t>');
  const auto = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid><w:tr>${tabbed}${listed}</w:tr></w:tbl>`;
  const document = openDocument(auto + paragraph(''), '', section(), { numbering });
  const opened = document.Content[0] as CTable;
  const widths = [...opened.TableGridCalc];
  const lines = opened.Content[0]!.Content.map(({ Content }) => Content.GetFirstParagraph()!.Lines.length);
  expect(lines).toEqual([1, 1]);
  document.RecalculateAllAtOnce(true);
  expect(opened.TableGridCalc).toEqual(widths);
});

test('what is typed in a row measures that row alone, and the columns fit all texts', () => {
  const document = doc(
    [100, 250],
    table(
      [30, 30],
      [...Array(20).keys()].map((row) => [`${row}`, 'text']),
    ),
  );
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  const made = document.Content[0] as CTable;
  const measured = vi.spyOn(made, 'measureRow');
  const type = (row: number, text: string): void => {
    made.Content[row]!.Content[0]!.Content.MoveCursorToEndPos();
    made.Content[row]!.Content[0]!.Content.SetThisElementCurrent();
    document.EnterText(text);
    while (document.FullRecalc.Continue) document.step();
  };
  type(3, ' and many words that need more than one line in such a narrow column of a table');
  type(5, ' alongwordthatneedsawidercolumnthanallothers');
  expect(new Set(measured.mock.calls.map(([row]) => row.Index))).toEqual(new Set([3, 5]));
  const widths = [...made.TableGridCalc];
  for (const row of made.Content) row.Recalc_CompiledPr();
  made.prepareColumns();
  expect(made.TableGridCalc).toEqual(widths);
});
