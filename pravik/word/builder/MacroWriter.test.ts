/*
 * Tests the recording of macros from both ends: which lines a series of edits leaves in the
 * script, and whether the script does the same to another document. `record` runs edits under a
 * recorder and returns the script, `linesOf` strips it to the steps, and `run` executes it in the
 * interpreter. The longer tests play the script on a document that started out alike and compare
 * the results, while the table at the end compares lines only.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { useRecorder } from '../../../tests/recorder.ts';
import { open } from '../../../tests/savedDocument.ts';
import { c_oKweSectionBreakType, hdrftr_Footer } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import {
  historydescription_Document_AddPageNumber,
  historydescription_Document_SetSectionProps,
  historydescription_Presentation_AddDrawing,
  historydescription_Spreadsheet_SetGraphicObjectsProps,
} from '../../common/base/codes/historyDescriptions.ts';
import { align_Center, align_Left } from '../../common/base/codes/textFormatting.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import type { MacroRecorder } from '../../common/macros/MacroRecorder.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content } from '../document/elementTypes.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { makeApi } from './index.ts';
import { MacroWriter } from './MacroWriter.ts';

/**
 * Loaded once for all tests, because loading is asynchronous and `run` is not.
 */
let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  await useFontPack();
  module = await loadInterpreter();
});

/**
 * Each string becomes a paragraph with a single run. It goes into the XML as it stands, so it must
 * not contain characters such as < or &.
 */
const doc = (...paragraphs: string[]): CDocument => {
  const document = open(
    makeDocx({ body: paragraphs.map((one) => `<w:p><w:r><w:t>${one}</w:t></w:r></w:p>`).join('') }),
  );
  // A fixed starting place, on which the moves in the expected lines depend.
  document.MoveCursorToStartPos();
  return document;
};

const start = (document: CDocument) => useRecorder(document, () => new MacroWriter(document));

async function record(document: CDocument, work: (document: CDocument, recorder: MacroRecorder) => void) {
  const { recorder, getScript } = start(document);
  // The start has to be awaited before the edits, which then run without a pause until the
  // recorder stops.
  await recorder.start();
  work(document, recorder);
  recorder.stop();
  return getScript();
}
/**
 * Keeps the indented lines, drops the first of them and takes away the first `cursor.` of each. A
 * script without steps therefore gives an empty list.
 */
const linesOf = (script: string): string[] =>
  script
    .split('\n')
    .filter((line) => line.startsWith('    '))
    .slice(1)
    .map((line) => line.trim().replace('cursor.', ''));

const run = (document: CDocument, script: string): void => {
  const { ends } = start(document);
  // Script and `ends` share one action, so what is left to finish after the last line still
  // belongs to it.
  document.runAction(0, () => {
    interpret(module, script, makeApi() as Wrapper);
    for (const end of ends) end();
  });
};
/**
 * Text and alignment of each paragraph, in the body and in the footer of the first page. A missing
 * footer leaves an undefined entry, so a macro that fails to make one is noticed.
 */
const shown = (document: CDocument): unknown =>
  [document, document.getHdrFtrOfPage(hdrftr_Footer, 0)?.Content].flatMap((content) =>
    content?.GetAllParagraphs({ All: true }).map((one) => [one.GetText().trimEnd(), one.Pr.Jc]),
  );

test('what was recorded does the same again, at the cursor', async () => {
  const work = (document: CDocument): void => {
    document.EnterText('type ');
    document.SwitchText('Bold');
    document.EnterText('bold');
    // Gives no line of its own: the break joins the text before it, as "bold\n".
    document.AddNewParagraph();
    document.AlignParagraphs(align_Center);
    document.AddTable(2, 1);
    document.EnterText('cell');
    document.onTabKey(false);
    document.EnterText('next');
    document.enterHdrFtr(hdrftr_Footer, 0);
    document.EnterText('foot');
    // The way back from the footer shows in the script as `SelectDrawings([])`, followed by a move
    // that counts paragraphs from where the cursor is.
    document.EndHdrFtrEditing();
    document.EnterText('start');
  };
  const document = doc('one', 'two');
  const script = await record(document, work);
  expect(linesOf(script)).toEqual([
    'EnterText("type ");',
    'SetBold(true);',
    'EnterText("bold\\n");',
    'GetParaPr().SetJc("center");',
    'AddTable(2, 1);',
    'EnterText("cell");',
    'MoveToCell(true);',
    'EnterText("next");',
    '// Add hdr ftr',
    'MoveToHeader("footer");',
    'EnterText("foot");',
    'SelectDrawings([]);',
    'MoveToParagraph(-3, 0);',
    'EnterText("start");',
  ]);
  // The same paragraphs as at the start of the recording, since the script moves by distances and
  // not to fixed places.
  const other = doc('one', 'two');
  run(other, script);
  // Compared with the recorded document and not with written values, so both must have come to the
  // same state.
  expect(shown(other)).toEqual(shown(document));
});

test('columns are for the selected paragraphs when the macro runs, too', async () => {
  const select = (document: CDocument): CDocument => {
    // Paragraphs count from 0, so this selects the middle one of three.
    document.SelectRange(1, 1);
    return document;
  };
  const script = await record(select(doc('one', 'two', 'three')), (document) =>
    document.edit(historydescription_Document_SetSectionProps, () => document.partSelection()[0]!.Set_Columns_Num(2)),
  );
  // The selection is made before the run, as the script works on what is selected at that moment.
  const other = select(doc('one', 'two', 'three'));
  run(other, script);
  // The middle paragraph gets a section of its own with two columns, and its neighbours keep one.
  expect(other.SectionsInfo.Elements.map(({ SectPr }) => SectPr.Columns.Num)).toEqual([1, 2, 1]);
});

test('charts, pictures and outlines are made again', async () => {
  const document = doc('one');
  const edit = (add: () => void): void => void document.edit(historydescription_Presentation_AddDrawing, add);
  const script = await record(document, (d) => {
    edit(
      () =>
        void d.AddNewDrawing(
          () => newChart(c_oKweChartTypeSettings.lineNormal, { x: 0, y: 0, width: 100, height: 50 }),
          100,
          50,
        ),
    );
    // A second step on the selected drawing, so the chart must still be selected after it was
    // added.
    d.getGraphicController(0)!.changeDrawings(historydescription_Spreadsheet_SetGraphicObjectsProps, () => {
      const line = new CLn();
      line.setW(12_700);
      line.setFill(CreateSolidFillRGB(255, 0, 0));
      d.getGraphicController(0)!.selectedObjects[0]!.spPr!.setLn(line);
    });
  });
  // What has to survive the way through the script. The width is rounded, so that small losses in
  // conversion do not count.
  const look = ({ GraphicObj: chart }: ParaDrawing): unknown[] => [
    (chart as CChartSpace).getChartType(),
    (chart as CChartSpace).getAllSeries().map((one) => [one.getSeriesName(), one.getValLit()!.getValues()]),
    (chart as CChartSpace).getCatValues(),
    Math.round(chart!.extX),
    chart!.spPr!.ln!.w,
  ];
  const other = doc('one');
  run(other, script);
  const [made] = other.GetAllDrawingObjects();
  expect(look(made!)).toEqual(look(document.GetAllDrawingObjects()[0]!));
  // Equal looks do not show how the outline was made, so the line itself is checked too: width and
  // colour appear in it unchanged.
  expect(script).toContain('drawing.Stroke(Api.CreateStroke(12700, Api.CreateSolidFill(255, 0, 0)));');
});

// Each entry has a name, the edits and the lines they should leave. The edits start at the
// beginning of a new document with the paragraphs "one two" and "three".
test.each<[string, (document: CDocument, recorder: MacroRecorder) => void, string[]]>([
  [
    'letters that were taken back',
    (d) => {
      d.EnterText('abc');
      // Taking back the "c" shortens the text that is still being gathered, so "ab" and "d" end up
      // in one line.
      d.removeAtCursor(-1, false);
      d.EnterText('d');
    },
    ['EnterText("abd");'],
  ],
  [
    'a step that was undone',
    (d) => {
      d.EnterText('a');
      d.SwitchText('Italic');
      // The undone step leaves no line, while the text before it stays.
      d.Document_Undo();
      d.SwitchText('Underline');
    },
    ['EnterText("a");', 'SetUnderline(true);'],
  ],
  [
    'a selection between the steps',
    (d) => {
      d.EnterText('word ');
      // Five steps left from the end of "word " lead to its start, and four to the right select
      // "word". Steps of one kind are added up into a single move.
      for (let i = 0; i < 5; i++) d.MoveCursorLeft();
      for (let i = 0; i < 4; i++) d.MoveCursorRight(true);
      d.FormatText({ FontSize: 20 });
      d.removeAtCursor(-1, false);
    },
    ['EnterText("word ");', 'Move(-5);', 'Move(4, true);', 'SetFontSize(20);', 'Remove();'],
  ],
  [
    'a pause',
    (d, recorder) => {
      d.EnterText('a');
      // What is typed during the pause is missing, and the texts on both sides of it stay two
      // lines.
      recorder.pause();
      d.EnterText('b');
      recorder.resume();
      d.EnterText('c');
    },
    ['EnterText("a");', 'EnterText("c");'],
  ],
  [
    'a word that the keyboard composes, over another one',
    (d) => {
      // Selecting before the first step leaves no line: the script begins with whatever is
      // selected when it runs.
      d.MoveCursorRight(true, true);
      d.Begin_CompositeInput();
      // Each text replaces the one before, and only the last, "hot ", is recorded.
      for (const word of ['h', 'ho', 'hot ']) d.Replace_CompositeText(Array.from(word, (one) => one.codePointAt(0)!));
      d.End_CompositeInput();
      // Stands before the text in the script. The order makes no difference to the result, as the
      // letter is removed behind the cursor and the text goes in before it.
      d.removeAtCursor(1, false);
    },
    ['Remove();', 'Remove(1);', 'EnterText("hot ");'],
  ],
  [
    'what keys and commands do to lists and sections',
    (d) => {
      d.MoveCursorToEndPos(false);
      d.AddNewParagraph();
      d.SetList({ Type: 'number' });
      d.SetListLevel(1);
      d.EnterText('a');
      d.AddNewParagraph();
      // The first break joins "a", but this one, in an item that is still empty, stays a line of
      // its own.
      d.AddNewParagraph();
      d.AddSectionBreak(c_oKweSectionBreakType.EvenPage);
    },
    [
      'EnterText("\\n");',
      'SetList({"Type":"number"});',
      'SetListLevel(1);',
      'EnterText("a\\n");',
      'EnterText("\\n");',
      'AddSectionBreak("evenPage");',
    ],
  ],
  [
    'pages and paragraphs',
    (d) => {
      const section = d.GetCurrentSectPr();
      // The model measures in millimetres and the script in twips: 20 becomes 1134, and the 5
      // below becomes 283.
      d.edit(historydescription_Document_SetSectionProps, () => section.SetPageMargins(20, 20, 20, 20));
      d.FormatParagraphs(() => void d.onTarget('SetParagraphSpacing', { Before: 5 }));
      // It was so before, but may not be where the macro runs.
      d.AlignParagraphs(align_Left);
    },
    [
      'GetSection().SetPageMargins(1134, 1134, 1134, 1134);',
      'GetParaPr().SetSpacingBefore(283);',
      'GetParaPr().SetJc("left");',
    ],
  ],
  [
    'a note, and the text around it again',
    (d) => {
      d.AddFootnote();
      d.EnterText('note');
      // Going back to the body is recorded as `SelectDrawings([])`, just as it is after a footer.
      d.enterContent(d, docpostype_Content);
      d.EnterText('text');
    },
    ['AddNote("footnote");', 'EnterText("note");', 'SelectDrawings([]);', 'EnterText("text");'],
  ],
  [
    'what no line says',
    (d) => void d.edit(historydescription_Document_AddPageNumber, () => d.EnterText('1')),
    ['// Add page number'],
  ],
  ['nothing', () => {}, []],
])('%s', async (_name, work, expected) => {
  // A new document for each entry, so no entry depends on the one before.
  expect(linesOf(await record(doc('one two', 'three'), work))).toEqual(expected);
});
