/*
 * Checks tables on slides from their look to their editing: styles, borders, row heights, frame
 * sizes, margins, merged cells and undo. The tests open a presentation from a piece of slide
 * markup, work on the model that comes out of it and compare colours, widths or heights. Several
 * write the presentation and read it again, or convert it to a file, to see that the result lasts.
 * The helpers expect the table to be the first drawing on the first slide.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { binaryToPptx } from '#converter/pptx/index.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p, table } from '../../../tests/openedSlide.ts';
import { borderKinds } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweColor } from '../../common/base/codes/drawing.ts';
import { linerule_AtLeast, linerule_Auto } from '../../common/base/codes/textFormatting.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { ZipArchive } from '../../common/base/zip/ZipArchive.ts';
import '../../common/index.ts';
import type { CSolidFill } from '../../common/format/fills/fillKinds.ts';
import { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { type PrintHandlers, readCommands } from '../../common/graphics/print/commandStream.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { tableSettingsApi } from '../../word/api/tables/tableSettingsApi.ts';
import { CBorders, kwe_CTextBorder } from '../../word/interface/paragraphRecords.ts';
import { CBackground, CTableProp } from '../../word/interface/tableRecords.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTableCell } from '../../word/table/cell/CTableCell.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { CPresentation } from './CPresentation.ts';

beforeAll(useFontPack);
// The editor is shared by all tests here, so one that sets it mustn't leave its presentation to
// the next.
afterEach(() => setEditor(null));

/** The presentation becomes the open one once it is read. */
const showInEditor = (presentation: CPresentation): void =>
  setEditor({ WordControl: { m_oLogicDocument: presentation }, sendEvent: () => undefined } as unknown as EditorApi);

/**
 * The frame is looked up anew on each call, so after a change to the tree this is whatever drawing
 * then comes first.
 */
const frameOf = (presentation: CPresentation): CGraphicFrame => presentation.Slides[0]!.cSld.spTree[0] as CGraphicFrame;
const cellsOf = (presentation: CPresentation): CTableCell[] =>
  frameOf(presentation).graphicObject!.Content.flatMap((row) => row.Content);
const inCell = (text: string): string => `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${text}</a:txBody><a:tcPr/></a:tc>`;
/**
 * Works only for cells that begin with a paragraph whose first element is a run.
 */
const runOf = (cell: CTableCell): ParaRun => cell.Content.GetFirstParagraph()!.Content[0] as ParaRun;

/**
 * Describes a cell as its fill, its text colour and perhaps "bold", as in "cbcbcc 000000". A dash
 * stands for a fill that isn't visible or a colour that is missing. Colours of the theme have to
 * be checked against the cell's theme and colour map before their RGB values can be read.
 */
function lookOf(cell: CTableCell): string {
  const fill = cell.Get_Shd()?.Unifill;
  fill?.check(cell.Get_Theme(), cell.Get_ColorMap());
  const text = runOf(cell).Get_CompiledPr(false);
  text.Unifill?.check(cell.Get_Theme(), cell.Get_ColorMap());
  const hex = (color: { R: number; G: number; B: number } | undefined): string =>
    color ? [color.R, color.G, color.B].map((part) => part.toString(16).padStart(2, '0')).join('') : '-';
  return `${fill?.isVisible() ? hex(fill.getRGBAColor()) : '-'} ${hex(text.Unifill?.getRGBAColor())}${text.Bold ? ' bold' : ''}`;
}

// Each expectation lists the looks of three rows from top to bottom, the first of which is the
// heading. A style that isn't known leaves both fill and text colour open instead of failing.
test.each([
  ['medium', '21E4AEA4-8DFA-4A89-87EB-49C32662AFE0', '000020 ffffff bold, cbcbcc 000000, e7e7e7 000000'],
  ['light', '0E3FDE45-AF77-4B5C-9715-49D594BDF05E', '- 000000 bold, 000020 000000, - 000000'],
  ['dark', '37CE84F3-28C3-443E-9E96-99CF82512B78', '000000 ffffff bold, 000017 ffffff, 000020 ffffff'],
  ['themed', '284E427A-3D55-4303-BF80-6455036E1DE7', '000020 ffffff bold, 000020 000000, - 000000'],
  ['unknown', '00000000-0000-0000-0000-000000000000', '- -, - -, - -'],
])('a %s style that is only named', (_name, style, expected) => {
  const presentation = openSlide(table(style, [['a'], ['b'], ['c']]));
  expect(cellsOf(presentation).map(lookOf).join(', ')).toBe(expected);
});

test('borders take no room from the rows, nor make them higher', () => {
  // Letters of 30 points make the rows grow with their text, so room taken by borders would show
  // in the heights.
  const large = inCell(p('a', '', 'sz="3000"'));
  const heightsWith = (style: string): number[] =>
    frameOf(openSlide(table(style, [[large], [large]]))).graphicObject!.RowsInfo.map(({ H }) => H[0]!);
  expect(heightsWith('21E4AEA4-8DFA-4A89-87EB-49C32662AFE0')).toEqual(heightsWith(''));
});

test('the levels of a text in a cell look as the cell says, and keep that', () => {
  const list = '<a:lvl1pPr algn="r"><a:defRPr sz="3000"/></a:lvl1pPr>';
  const cell = `<a:tc><a:txBody><a:bodyPr/><a:lstStyle>${list}</a:lstStyle>${p('a', '', '')}</a:txBody><a:tcPr/></a:tc>`;
  const presentation = openSlide(table('', [[cell, 'b']]));
  const sizes = (): (number | undefined)[] =>
    cellsOf(presentation).map((one) => runOf(one).Get_CompiledPr(false).FontSize);
  // The size 3000 is in hundredths of a point. Only the first cell has a list style of its own, so
  // the second keeps the usual 10.
  expect(sizes()).toEqual([30, 10]);
  const copy = frameOf(presentation).copy();
  // The copy goes to index 0, so the next call of sizes reads the copied table and no longer the
  // first one.
  presentation.Slides[0]!.addToSpTreeToPos(0, copy);
  expect(sizes()).toEqual([30, 10]);
});

test('edges of cells are dashed, and lines go across them; files keep the very pattern', () => {
  const line = (name: string, dash = ''): string =>
    `<a:${name} w="12700"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>${dash}</a:${name}>`;
  // The left edge is dashed and the diagonal is solid, so each of the two expectations below has
  // just one source.
  const look = line('lnL', '<a:prstDash val="lgDash"/>') + line('lnTlToBr');
  const cell = `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${p('a')}</a:txBody><a:tcPr>${look}</a:tcPr></a:tc>`;
  const presentation = openSlide(table('', [[cell, 'b']]));
  const renderer = new CDocumentRenderer();
  renderer.BeginPage(100, 100);
  presentation.Slides[0]!.draw(renderer, 100, 100);
  const dashes: unknown[] = [];
  const slants: number[] = [];
  let start = [0, 0];
  const handlers = {
    // Solid lines come with null and are skipped. For the others, the number of lengths in the
    // pattern is kept.
    ctPenDashStyle: (dash: readonly number[] | null) => dash && dashes.push(dash.length),
    ctPathCommandMoveTo: (...place: [number, number]) => void (start = place),
    ctPathCommandLineTo(x: number, y: number) {
      // A line is slanted if both coordinates differ from where it starts. The edges of cells
      // change only one of them.
      if (x !== start[0] && y !== start[1]) slants.push(x);
      start = [x, y];
    },
  };
  // The printed stream has many other commands. They get a function that does nothing, so that
  // reading can go on to the end.
  const all = new Proxy(handlers as unknown as PrintHandlers, {
    get: (known, name: keyof PrintHandlers) => known[name] ?? (() => {}),
  });
  readCommands(renderer.Memory.GetDataUint8(), all);
  // One dashed line with a pattern of two lengths, and one diagonal.
  expect([dashes, slants.length]).toEqual([[2], 1]);
  // Goes all the way from the model to the XML of the first slide, and does so anew on each call,
  // so later changes to the model are seen.
  const saved = (): string => {
    const file = binaryToPptx(
      new PresentationWriter(presentation).write(),
      () => undefined,
      () => undefined,
    );
    return new TextDecoder().decode(ZipArchive.open(file)!.getFile('ppt/slides/slide1.xml')!);
  };
  expect(saved()).toContain('<a:prstDash val="lgDash"/>');
  expect(saved()).toContain('<a:lnTlToBr w="12700">');
  const { Left } = cellsOf(presentation)[0]!.Pr.TableCellBorders;
  // The kind now differs from the one that was read, so the file has to follow it and can't repeat
  // the pattern that it had before.
  Left!.Kind = borderKinds.indexOf('dotted');
  expect(saved()).toContain('<a:prstDash val="sysDot"/>');
});

test('the rows of a table keep the heights that they were given, the others those that they have', () => {
  const presentation = openSlide(table('', [['a'], ['b'], ['c']]));
  const frame = frameOf(presentation);
  const rows = frame.graphicObject!.Content;
  const heights = (): (number | undefined)[] => rows.map(({ Pr }) => Pr.Height?.Value);
  rows[0]!.Set_Height(1, linerule_AtLeast);
  rows[1]!.Set_Height(1, linerule_Auto);
  rows[2]!.Set_Height(undefined);
  // Only the first row has a height that was given as a minimum, so it keeps its 1. The row with
  // an automatic height and the one without any take the heights that are shown.
  presentation.Check_GraphicFrameRowHeight(frame);
  const shown = rows.map(({ Height }) => Height);
  expect(shown.every((height) => height > 1)).toBe(true);
  expect(heights()).toEqual([1, shown[1], shown[2]]);
  // With the second argument, even the row that was given a height takes the one that is shown.
  presentation.Check_GraphicFrameRowHeight(frame, true);
  expect(heights()).toEqual(shown);
});

test('a table takes the size that its frame is given', () => {
  const presentation = openSlide(
    table('', [
      ['a', 'b'],
      ['c', 'd'],
    ]),
  );
  const frame = frameOf(presentation);
  // Recalculates first, as the frame's size follows from its table, and then turns millimetres
  // into whole points.
  const size = (): number[] => {
    frame.recalculate();
    return [frame.x, frame.y, frame.extX, frame.extY].map((length) => Math.round((length * 72) / 25.4));
  };
  const before = size();
  const [x, width, height] = [7, 200, 80].map((length) => (length * 25.4) / 72);
  presentation.changeDrawings(0, () => {
    expect(frame.setFrameTransform({ FrameX: x!, FrameWidth: width!, FrameHeight: height! })).toBe(true);
    // The frame is already at this place, so the call reports that nothing has changed.
    expect(frame.setFrameTransform({ FrameX: x! })).toBe(false);
  });
  expect([before, size()]).toEqual([
    [0, 0, 100, 40],
    [7, 0, 200, 80],
  ]);
  // The rows stay as high as they are, however often the table gets wider.
  const rows = frame.graphicObject!.Content.map((row) => row.Get_Height().Value);
  // Only the width is given this time, so the heights that the rows got before must stay.
  presentation.changeDrawings(0, () => frame.setFrameTransform({ FrameWidth: width! / 2 }));
  expect(frame.graphicObject!.Content.map((row) => row.Get_Height().Value)).toEqual(rows);
  // There were two changes to the drawings, each a step of its own, so it takes two undos to get
  // back to the first size.
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect(size()).toEqual(before);
});

test('cells take the background that people choose, or none in spite of their style', () => {
  const presentation = openSlide(table('21E4AEA4-8DFA-4A89-87EB-49C32662AFE0', [['a'], ['b']]));
  const { graphicObject } = frameOf(presentation);
  const editor = { getTargetTable: () => graphicObject, logicDocument: presentation };
  const looks = [new kwe_CColor(0, 128, 255), null].map((color) => {
    const record = new CTableProp();
    // A value of 0 comes with a colour, and 1 means no background. That is a setting of its own,
    // different from leaving the style's fill in place.
    record.CellsBackground = Object.assign(new CBackground(), { Value: color ? 0 : 1, Color: color });
    tableSettingsApi.tblApply.call(editor as never, record);
    const read = new CPresentation();
    new PresentationReader(read).Read(new PresentationWriter(presentation).write());
    // Takes only the fill of the second row, from the live presentation and from the one read
    // back. The second round starts from the blue cells of the first, so a dash proves that
    // neither that colour nor the style's fill remains.
    return [presentation, read].map((one) => cellsOf(one).map(lookOf)[1]!.split(' ')[0]);
  });
  expect(looks).toEqual([
    ['0080ff', '0080ff'],
    ['-', '-'],
  ]);
});

test('a column gets wider together with the merged cell above it', () => {
  // The first cell spans two columns, and the second is the part that it covers. In the model only
  // one cell with a span of 2 is left in that row.
  const joined = ['gridSpan="2"', 'hMerge="1"'].map(
    (part) => `<a:tc ${part}><a:txBody><a:bodyPr/><a:lstStyle/>${p('')}</a:txBody><a:tcPr/></a:tc>`,
  );
  const made = frameOf(openSlide(table('', [joined, ['a', 'b']]))).graphicObject!;
  const [width] = made.TableGrid;
  made.CurCell = made.Content[1]!.Content[0]!;
  made.SetColumnWidth(40);
  // Only the first column changes. The second keeps its width, so the merged cell above grows by
  // the same amount.
  expect(made.TableGrid).toEqual([40, width]);
  made.CurCell = made.Content[0]!.Content[0]!;
  made.SetColumnWidth(20);
  // In the merged cell the width is meant for both of its columns together, so their sum becomes
  // 20.
  expect(made.TableGrid.reduce((sum, column) => sum + column)).toBeCloseTo(20);
  expect(made.Content.map((row) => row.Content.map((cell) => cell.GetGridSpan()))).toEqual([[2], [1, 1]]);
});

test('a line around cells has a shade of the theme as drawings know it', () => {
  const presentation = openSlide(table('', [['a']]));
  const { graphicObject } = frameOf(presentation);
  const lightAccent = 25;
  const Color = Object.assign(new kwe_CColor(), { type: c_oKweColor.COLOR_TYPE_SCHEME, value: lightAccent });
  const record = new CTableProp();
  record.CellBorders = Object.assign(new CBorders(), { Top: new kwe_CTextBorder({ Value: 1, Color }) });
  tableSettingsApi.tblApply.call({ getTargetTable: () => graphicObject, logicDocument: presentation } as never, record);
  const { Top } = cellsOf(presentation)[0]!.Pr.TableCellBorders;
  // The shade is kept as a theme colour with two changes to its brightness, not as a fixed RGB
  // value, so it can still follow the theme.
  expect((Top!.Unifill!.fill as CSolidFill).color!.Mods!.Mods.map(({ name }) => name)).toEqual(['lumMod', 'lumOff']);
});

test('text that comes into another cell looks as the style says there', () => {
  const presentation = openSlide(table('21E4AEA4-8DFA-4A89-87EB-49C32662AFE0', [['a'], ['b']]));
  const [head, below] = cellsOf(presentation);
  const run = runOf(below!);
  expect(run.Get_CompiledPr(false).Bold).toBe(false);
  // The heading cell takes over the content of the cell below, so the very same run now stands
  // under the heading's style. Its compiled properties must be worked out again, both here and
  // after the undo.
  presentation.changeDrawings(0, () => frameOf(presentation).graphicObject!.takeContent(head!, below!));
  expect(run.Get_CompiledPr(false).Bold).toBe(true);
  presentation.Document_Undo();
  expect(run.Get_CompiledPr(false).Bold).toBe(false);
});

test('cells that make room for a new column look as those in their new places', () => {
  // There is no heading row here, but a first column with its own look and bands for the rows. As
  // the only column is also the first, the bands can't be seen at the start.
  const source = table('21E4AEA4-8DFA-4A89-87EB-49C32662AFE0', [['a'], ['b']], 'firstCol="1" bandRow="1"');
  const presentation = openSlide(source);
  const frame = frameOf(presentation);
  const looks = (): string => cellsOf(presentation).map(lookOf).join(', ');
  expect(looks()).toBe('000020 ffffff bold, 000020 ffffff bold');
  presentation.enterTextOfDrawing(frame.getDocContent()!, 0);
  presentation.EditTable('AddTableColumn', true);
  // Cells are listed row by row, so the first and third looks belong to the first column. The
  // second and fourth now show the bands that the first column's look had covered.
  expect(looks()).toBe('000020 ffffff bold, cbcbcc 000000, 000020 ffffff bold, e7e7e7 000000');
  presentation.Document_Undo();
  expect(looks()).toBe('000020 ffffff bold, 000020 ffffff bold');
});

test('a new column makes a table wider as long as that stays on the slide', () => {
  const presentation = openSlide(table('', [['a', 'b']]));
  const frame = frameOf(presentation);
  const made = frame.graphicObject!;
  const width = (): number => Math.round(made.TableGrid.reduce((sum, column) => sum + column, 0));
  showInEditor(presentation);
  Object.assign(made, { CurCell: made.Content[0]!.Content[0] });
  const before = width();
  // The slide leaves room for 1.6 times the table's width. A third column brings it to 1.5 times,
  // which fits. A fourth would bring it to 2 times, so the columns have to share the width that is
  // there.
  presentation.Width = frame.transform.tx + before * 1.6;
  made.AddTableColumn();
  expect(width()).toBe(Math.round(before * 1.5));
  made.AddTableColumn();
  expect([width(), made.TableGrid.length]).toEqual([Math.round(before * 1.5), 4]);
});

test('commands for a table whose frame is selected are for all of its cells', () => {
  const presentation = openSlide(table('', [['a', 'b']]));
  // The frame is selected as a drawing and there is no cursor in a cell, so the command can't rely
  // on a current cell.
  presentation.getGraphicController(0)!.selectObject(frameOf(presentation), 0);
  presentation.EditTable('MergeTableCells');
  expect(cellsOf(presentation).map((cell) => cell.GetGridSpan())).toEqual([2]);
});

test('a table that is removed takes along its frame', () => {
  const presentation = openSlide(table('', [['a']]));
  const { spTree } = presentation.Slides[0]!.cSld;
  const frame = frameOf(presentation);
  presentation.enterTextOfDrawing(frame.getDocContent()!, 0);
  presentation.EditTable('RemoveTableColumn');
  // Removing the only column removes the table. The cursor was in its text, so the target content
  // has to go as well.
  expect([spTree, presentation.targetContent]).toEqual([[], null]);
  presentation.Document_Undo();
  // Undo brings back the very same frame object, with its table.
  expect([spTree, frame.isTable()]).toEqual([[frame], true]);
});

test('a new table has the margins that it will have when the file is opened again', () => {
  const presentation = openSlide(table('', [['a']]));
  expect(presentation.AddTable(1, 1)).toBe(true);
  // The new table comes after the one from the file, so the first margins are those that were read
  // and the second those that were made.
  const [opened, made] = presentation.Slides[0]!.cSld.spTree.map((frame) =>
    (frame as CGraphicFrame).graphicObject!.Content[0]!.Content[0]!.GetMargins(),
  );
  expect(made).toEqual(opened);
  // The left margin is a tenth of an inch.
  expect(made!.Left!.W).toBeCloseTo(2.54);
  // The cursor is seen in it at once.
  expect(presentation.RecalculateCurPos(false, false, false)?.Transform).toBeTruthy();
});

test.each([true, false])('a table on an empty slide runs as the texts before it do; right to left: %s', (isRtl) => {
  const presentation = openSlide(box(p('א', `rtl="${isRtl ? 1 : 0}">`)));
  presentation.addSlide();
  presentation.AddTable(1, 1);
  // Other drawings on the new slide may not have this method, hence the optional call.
  const frame = presentation.Slides[1]!.cSld.spTree.find((drawing) => (drawing as CGraphicFrame).isTable?.());
  expect((frame as CGraphicFrame).graphicObject!.Pr.BidiVisual === true).toBe(isRtl);
});

test('a table is as high as its file says, emptied or copied to a slide that nobody has seen', () => {
  const presentation = openSlide(table('', [['a']]));
  const frame = frameOf(presentation);
  const height = frame.extY;
  presentation.enterTextOfDrawing(frame.getDocContent()!, 0);
  presentation.SelectAll();
  presentation.removeAtCursor(1, false);
  frame.recalculate();
  // The empty cell is still as high as before, so the height comes from the file and not from the
  // text.
  expect([cellsOf(presentation)[0]!.Content.GetText().trim(), frame.extY]).toEqual(['', height]);
  presentation.AddTable(1, 1);
  const added = presentation.Slides[0]!.cSld.spTree[1] as CGraphicFrame;
  presentation.changeDrawings(0, () => added.spPr!.xfrm!.setExtY(added.extY));
  // The duplicate is written without having been drawn or recalculated here, so its row heights
  // must already be in the model.
  presentation.duplicateSlide(0);
  const copy = new CPresentation();
  new PresentationReader(copy).Read(new PresentationWriter(presentation).write());
  const heights = copy.Slides.map(({ cSld }) =>
    (cSld.spTree[1] as CGraphicFrame).graphicObject!.Content[0]!.Get_Height(),
  );
  // This rules out that both heights are equal just because they are missing or close to zero.
  expect(heights[0]!.Value).toBeGreaterThan(5);
  expect(heights[1]).toEqual(heights[0]);
});

test('a line that is dragged in a table of a file is a step to undo', () => {
  const presentation = openSlide(table('', [['a', 'b']]));
  showInEditor(presentation);
  const made = frameOf(presentation).graphicObject!;
  const widths = (): number[] => made.TableGrid.map(Math.round);
  const before = widths();
  // The border between the two columns lies one column's width to the right of the table's start.
  const line = made.Pages[0]!.X + before[0]!;
  const middle = made.RowsInfo[0]!.Y[0]! + made.RowsInfo[0]!.H[0]! / 2;
  made.grabBorder(line, middle, 0);
  made.dropBorder(line + 10, middle, 0);
  // What the first column gains the second one loses, so the table stays as wide as it was.
  const after = [before[0]! + 10, before[1]! - 10];
  expect(widths()).toEqual(after);
  presentation.Document_Undo();
  expect(widths()).toEqual(before);
});
