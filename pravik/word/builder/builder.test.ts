/*
 * Runs scripts against small documents and checks what they answer, what they leave in the
 * document and, in places, what is saved or comes back on an undo. The documents are made as real
 * files in memory and opened, so reading is tested along the way. The run helper makes the
 * document the editor's own, interprets the script as one action and returns the value of its last
 * expression. The interpreter and the fonts are loaded once for all tests, while the editor is
 * replaced at each run.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import '../../common/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { filesOf, open, save, textOf } from '../../../tests/savedDocument.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { align_Center } from '../../common/base/codes/textFormatting.ts';
import { History, setEditor, setImageLoader } from '../../common/base/globals.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { textsOf } from '../../common/charts/testing/chartFiles.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import { makeApi } from './index.ts';

/**
 * Filled once before the tests and shared by them, so run can be called only inside a test and not
 * while the tests are being declared.
 */
let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  await useFontPack();
  module = await loadInterpreter();
});

/**
 * The letters go into the markup as they are, so they may hold no bare ampersand or opening angle
 * bracket. Blanks at either end are not marked as to be kept; tests that depend on them write
 * their runs themselves.
 */
const text = (letters: string): string => `<w:p><w:r><w:t>${letters}</w:t></w:r></w:p>`;
/**
 * Each argument becomes one paragraph, so doc('') has a single empty paragraph, which gives the
 * cursor a place to stand.
 */
const doc = (...paragraphs: string[]): CDocument => open(makeDocx({ body: paragraphs.map(text).join('') }));

/** Runs a script as the editor does: what waits for its end comes behind it, within the same step. */
const run = (document: CDocument, script: string, lines: string[] = []): unknown => {
  const ends: (() => void)[] = [];
  // Must come before the script is interpreted, since the script's objects find their document
  // through the global editor. The cast lets so small an object pass for one: a script that needs
  // a further member fails only when it runs, and the member then has to be added here.
  setEditor({
    logicDocument: document,
    WordControl: { m_oLogicDocument: document },
    addBuilderEndAction: (end: () => void) => ends.push(end),
    sendEvent() {},
    // They come when the script has ended.
    runWithFonts() {},
  } as never);
  let answer: unknown;
  // The script and its end actions share one action, so that a single undo takes all of it back;
  // the test of ranges below relies on that.
  document.runAction(0, () => {
    answer = interpret(module, script, makeApi() as Wrapper, {}, (line) => lines.push(line));
    // The loop also reaches actions that are added while it runs, since iterating an array sees
    // what is pushed to it meanwhile.
    for (const end of ends) end();
  });
  // The callback has to have run by now: if the action were put off, every test would get
  // undefined.
  return answer;
};
/**
 * Reaches paragraphs inside tables and controls too. Trimming takes off the sign of the
 * paragraph's end, but also blanks that the text itself ends with, so expectations can't tell
 * whether such blanks are there.
 */
const texts = (document: CDocument): string[] =>
  document.GetAllParagraphs({ All: true }).map((one) => one.GetText().trimEnd());

test('a script reads and writes the text of a document', () => {
  const document = doc('one', 'two');
  const script = `
    const document = Api.GetDocument();
    const added = Api.CreateParagraph();
    added.AddText('three');
    const isAdded = document.Push(added);
    [isAdded, document.Push(added), document.Push('text'),
      Array.from({ length: document.GetElementsCount() }, (_, i) => document.GetElement(i).GetText())]`;
  // The second Push is refused because the paragraph stands in the document already, and a string
  // is no element at all. Two paragraphs from the file and one added make three.
  expect(run(document, script)).toEqual([true, false, false, ['one', 'two', 'three']]);
});

test('words are counted for a script while the person waits for a count', async () => {
  const document = doc(...Array.from({ length: 30 }, () => 'two words'));
  // Despite its name this is a promise, and it is deliberately not awaited yet: the script has to
  // ask while the person's count is still under way.
  const isCounted = document.Statistics.Start(true);
  const ofScript = run(document, 'Api.GetDocument().GetStatistics().WordsCount');
  await isCounted;
  // 30 paragraphs of two words make 60. The script must not get a part of the count, and its own
  // counting must neither stop the person's nor add to it.
  expect([ofScript, document.Statistics.Words]).toEqual([60, 60]);
});

test('equations that a script writes stand one behind the other', () => {
  const script = `
    const document = Api.GetDocument();
    document.AddMathEquation('x');
    document.AddMathEquation('y', 'latex');
    document.GetText({ ParaSeparator: '' })`;
  // With an empty separator the paragraph's end adds nothing, so the order is plain to see: 'yx'
  // would mean that the second equation went in front of the first. The two are written in
  // different notations, which must make no difference to their place.
  expect(run(doc(''), script)).toBe('xy');
});

test('ranges are cut, formatted and found; they follow what is written, and the person keeps the selection', () => {
  const document = doc('some words', 'more words');
  // A selection has two levels. The paragraph selects its own content here, and the next line
  // tells the document that its element 1 is the selected one; either alone would be incomplete.
  document.Content[1]!.SelectAll(1);
  Object.assign(document.Selection, { Use: true, StartPos: 1, EndPos: 1 });
  const script = `
    const document = Api.GetDocument();
    const [first, second] = document.Search('words');
    first.SetBold(true).SetFontSize(20);
    second.SetHighlight('yellow');
    const selected = document.GetRangeBySelect().GetText({ ParaSeparator: '' });
    first.AddText(' here');
    [selected, first.GetText(), second.GetText(), first.SetVertAlign('middle'),
      first.ExpandTo(second).GetText({ ParaSeparator: '/' }), first.GetRange(1, 3).GetText()]`;
  // The first range has grown with the text added to it, while the second still covers its own
  // word. 'middle' is no vertical alignment, so that call gives null. The last answer shows how
  // places count within a range: 1 to 3 of 'words here' are its first two letters, not the second
  // and third.
  expect(run(document, script)).toEqual(['more words', 'words here', 'words', null, 'words here/more words', 'wo']);
  expect(texts(document)).toEqual(['some words here', 'more words']);
  // One undo is enough for the formatting and the added text, since the whole script was one step.
  document.Document_Undo();
  expect(texts(document)).toEqual(['some words', 'more words']);
});

test('a text that a script formats like another one keeps what its own file says besides', () => {
  const lineOf = (look: string): string => `<w:p><w:r><w:rPr>${look}</w:rPr><w:t>a</w:t></w:r></w:p>`;
  // The first text is bold and carries a setting about proofing; the second has only a shadow. The
  // script puts the look of the first on the second.
  const document = open(makeDocx({ body: lineOf('<w:b/><w:noProof/>') + lineOf('<w:shadow/>') }));
  const script = `
    const [one, other] = [0, 1].map((index) => Api.GetDocument().GetElement(index));
    other.GetRange().SetTextPr(one.GetElement(0).GetTextPr());`;
  run(document, script);
  // Bold has arrived beside the shadow that was there. In the file the proofing setting would
  // follow the shadow, so the properties closing right behind it prove that this setting did not
  // come along. The shadow also makes sure that the second paragraph is the one matched.
  expect(textOf(filesOf(document), 'word/document.xml')).toContain('<w:b/><w:bCs/><w:shadow/></w:rPr><w:t>a');
});

test('a script gets the whole document as Markdown and HTML: what it found, forms and equations too', () => {
  const letter = (sign: string): string => `<m:r><m:t>${sign}</m:t></m:r>`;
  // A square inside a fraction needs brackets once it is written in one line, so the expected text
  // is (x^2)/2.
  const square = `<m:sSup><m:e>${letter('x')}</m:e><m:sup>${letter('2')}</m:sup></m:sSup>`;
  const half = `<m:oMath><m:f><m:num>${square}</m:num><m:den>${letter('2')}</m:den></m:f></m:oMath>`;
  const control = (content: string): string => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const words = '<w:r><w:t xml:space="preserve">Bold name: </w:t></w:r>';
  const body = `<w:p>${words}${control('<w:r><w:t>Ann</w:t></w:r>')}</w:p>${control(text('in a form'))}<w:p>${half}</w:p>`;
  const document = open(makeDocx({ body }));
  const script = `
    Api.GetDocument().Search('Bold')[0].SetItalic(true);
    [Api.ConvertDocument(), Api.GetDocument().ToHtml(), Api.GetDocument().GetElement(2).GetText()]`;
  // Only the found word 'Bold' is set in italics, so the stars and the em element end before
  // 'name'. The control inside the line and the one around a paragraph both give their text
  // without a trace of the control.
  expect(run(document, script)).toEqual([
    '*Bold* name: Ann\n\nin a form\n\n(x^2)/2\n\n',
    '<p><em>Bold</em> name: Ann</p>\n<p>in a form</p>\n<p>(x^2)/2</p>\n',
    '(x^2)/2',
  ]);
  // From here on something is selected, and ConvertDocument answers for the selection alone. The
  // element at 1 is the control around a paragraph, so the selection must work through it too.
  document.Content[1]!.SelectAll(1);
  Object.assign(document.Selection, { Use: true, StartPos: 1, EndPos: 1 });
  expect(run(document, 'Api.ConvertDocument()')).toBe('in a form\n\n');
});

test('a web page counts lists on, keeps columns apart and shows notes, and nothing that is hidden', () => {
  // The replacement touches the first paragraph tag only, which is enough because text makes just
  // one. All three items name the same list.
  const item = (letters: string): string =>
    text(letters).replace('<w:p>', '<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>');
  const cell = (letters: string, look = ''): string => `<w:tc><w:tcPr>${look}</w:tcPr>${text(letters)}</w:tc>`;
  const wide = cell('wide', '<w:gridSpan w:val="2"/>');
  // Starts a merge downwards; the third cell of the second row goes on with it. In HTML this has
  // to become one cell with a rowspan of 2, and the second row is left with two cells instead of
  // three.
  const high = cell('high', '<w:vMerge w:val="restart"/>');
  const grid = '<w:tblGrid><w:gridCol/><w:gridCol/><w:gridCol/></w:tblGrid>';
  const rows = [wide + high, cell('a') + cell('b') + cell('', '<w:vMerge/>')].map((cells) => `<w:tr>${cells}</w:tr>`);
  const note = '<w:r><w:footnoteReference w:id="1"/></w:r>';
  // Stands in front of 'see' in the same paragraph, so a leak of hidden text would show in both
  // expectations.
  const hidden = '<w:r><w:rPr><w:vanish/></w:rPr><w:t>secret</w:t></w:r>';
  const body = `${item('one')}<w:p>${hidden}<w:r><w:t>see</w:t></w:r>${note}</w:p>${item('two')}<w:tbl>${grid}${rows.join('')}</w:tbl>${item('three')}`;
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const footnotes = `<w:footnote w:id="1">${text('a note')}</w:footnote>`;
  const document = open(makeDocx({ body, parts: { numbering, footnotes } }));
  const [html, markdown] = run(document, "['html', 'markdown'].map((kind) => Api.ConvertDocument(kind))") as string[];
  // Breaks and indentation of the page are taken out first, as they are of no concern here. A
  // paragraph and a table interrupt the list, so each item stands in a list element of its own,
  // and the values 2 and 3 carry the count on. The note's id is what the link in the text points
  // to.
  expect(html!.replace(/\s*\n\s*/g, '')).toBe(
    `<ol><li>one</li></ol><p>see<a href="#note1">[1]</a></p><ol><li value="2">two</li></ol>` +
      '<table><tr><td colspan="2"><p>wide</p></td><td rowspan="2"><p>high</p></td></tr>' +
      `<tr><td><p>a</p></td><td><p>b</p></td></tr></table><ol><li value="3">three</li></ol>` +
      '<ol><li id="note1"><p>a note</p></li></ol>',
  );
  // The s flag lets the dot run across lines, so the table between the second and third items may
  // look as it likes. Without the m flag, the anchors hold for the whole text: the note must be
  // the very last thing.
  expect(markdown).toMatch(/^1\. one\n\nsee\[\^1\]\n\n2\. two\n.*\n3\. three\n\n\[\^1\]: a note\n$/s);
});

test('a script reads the side of a paragraph that it set, also where text runs from right to left', () => {
  const document = doc('text');
  // Set on the paragraph itself before the script runs, so that the script knows nothing of the
  // direction.
  (document.Content[0] as Paragraph).SetParagraphBidi(true);
  const script = `
    const look = Api.GetDocument().GetElement(0).GetParaPr();
    ['left', 'right', 'both'].map((side) => {
      look.SetJc(side);
      return look.GetJc();
    })`;
  // Setting and reading must treat the direction alike. If only one of them exchanged the sides
  // for such text, the first two answers would be swapped, while 'both' has no side and would hide
  // it.
  expect(run(document, script)).toEqual(['left', 'right', 'both']);
});

test('a script builds a table, merges, splits and colours its cells, and comments it', () => {
  const document = doc('above');
  const script = `
    const document = Api.GetDocument();
    const table = Api.CreateTable(3, 2);
    document.Push(table);
    table.GetCell(0, 0).GetContent().GetElement(0).AddText('head');
    table.GetCell(1, 1).GetContent().GetElement(0).AddText('body');
    const merged = table.GetRow(0).MergeCells();
    const row = table.AddRow();
    const isSplit = table.Split(row.GetCell(2), 1, 2) !== null;
    const isColored = merged.SetBackgroundColor(255, 0, 0);
    const comment = table.AddComment('note', 'Ann');
    [merged.GetContent().GetText({ ParaSeparator: '|' }), table.GetRowsCount(), row.GetCellsCount(), isSplit, isColored,
      merged.SetBackgroundColor(256), merged.GetBackgroundColor().GetHex(), comment.GetAuthorName(),
      table.Search('BODY').length, document.GetCommentsReport().Ann[0].CommentMessage]`;
  // The row that is added makes 3 rows, and splitting its last cell into one row and two columns
  // makes 4 cells of 3 without a further row. A colour part of 256 is out of range, so that call
  // fails and the red set before stays. 'BODY' finds 'body', as the search ignores case, and the
  // comment on the table turns up in the report under its author.
  expect(run(document, script)).toEqual(['head\r\n', 3, 4, true, true, false, 'FF0000', 'Ann', 1, 'note']);
});

test('paragraphs take links, controls, sections, references and styles', () => {
  const document = doc('Chapter', 'see a@b.org', 'end');
  // The order counts: the style gets its outline level and is put on the chapter before the
  // reference is asked for, because that level is what makes the paragraph a heading. The section
  // is made after the chapter was wrapped in a control.
  const script = `
    const document = Api.GetDocument();
    const [chapter, see, end] = [0, 1, 2].map((index) => document.GetElement(index));
    const style = document.CreateStyle('Own', 'paragraph');
    style.GetParaPr().SetOutlineLvl(0);
    style.GetTextPr().SetBold(true).SetColor(Api.ThemeColor(4));
    chapter.GetParaPr().SetStyle(style);
    const isReferred = end.AddHeadingCrossRef('text', chapter);
    const link = see.Search('a@b.org')[0].AddHyperlink('a@b.org', 'write');
    const unsafe = [see.AddHyperlink('javascript:alert(1)'), see.AddHyperlink('http://a', '', 'mark')];
    const control = chapter.InsertInContentControl(1);
    const section = document.CreateSection(see);
    section.SetType('continuous');
    const header = section.GetHeader('default', true);
    header.GetElement(0).AddText('top');
    [isReferred, end.AddHeadingCrossRef('text', see), end.GetText(), unsafe[1], chapter.GetParaPr().GetStyle().GetName(),
      chapter.GetParentContentControl().GetClassType(), control.GetClassType(), document.GetSections().length,
      section.GetHeader('default').GetText({ ParaSeparator: '' }), section.GetNext() !== null, section.GetPrevious()]`;
  // A reference to the second paragraph fails, since it is no heading; the one to the chapter puts
  // its text behind 'end'. A link with both an address and a mark is refused with null. The new
  // section ends at the second paragraph, which leaves one section behind it and none before.
  expect(run(document, script)).toEqual([
    true,
    false,
    'endChapter',
    null,
    'Own',
    'blockLvlSdt',
    'blockLvlSdt',
    2,
    'top',
    true,
    null,
  ]);
});

test('paragraphs keep formatting of their own when a script makes their style anew', () => {
  const document = doc('Chapter');
  const script = `
    const document = Api.GetDocument();
    const chapter = document.GetElement(0);
    chapter.GetParaPr().SetStyle(document.CreateStyle('Own', 'paragraph'));
    chapter.GetParaPr().SetJc('center');
    const anew = document.CreateStyle('Own', 'paragraph');
    anew.GetTextPr().SetBold(true);
    [chapter.GetParaPr().GetStyle().GetTextPr().GetBold(), chapter.GetParaPr().GetJc()]`;
  // The second style of the same name takes the place of the first, and the paragraph follows it:
  // bold comes from the new style. Centring was set on the paragraph itself and must not be lost
  // in the exchange.
  expect(run(document, script)).toEqual([true, 'center']);
});

test('drawings, lists, bookmarks and marks of the document', () => {
  const document = doc('one', 'two', 'three');
  const script = `
    const document = Api.GetDocument();
    const [one, two, three] = [0, 1, 2].map((index) => document.GetElement(index));
    const shape = Api.CreateShape('ellipse', 914400, 914400);
    const chart = Api.CreateChart('bar', [[1, 2], [3, 4]], ['a', 'b'], ['x', 'y'], 1828800, 914400);
    one.AddDrawing(shape);
    two.AddDrawing(chart);
    const isTwice = one.AddDrawing(shape);
    shape.SetWrappingStyle('square');
    shape.SetName('first');
    const list = document.CreateNumbering('numbered');
    two.SetNumbering(list.GetLevel(0));
    three.GetRange(0, 3).AddBookmark('mark');
    const mark = document.GetBookmark('mark');
    mark.SetText('new');
    Api.GetDocument().InsertWatermark('DRAFT', true);
    [isTwice, document.GetAllDrawingObjects().map((drawing) => drawing.GetClassType()), shape.GetNextDrawing().GetClassType(),
      shape.GetPrevDrawing(), chart.SetLegendPos('none'), Api.CreateChart('none', [[1]], [], [], 1, 1),
      Api.CreateImage('http://other/a.png', 1, 1), two.GetNumbering() !== null, mark.GetText({ ParaSeparator: '' }),
      three.GetText(), document.ToMarkdown().includes('three') ]`;
  // A shape that is already placed can't be added again, an unknown kind of chart gives null, and
  // so does a picture at that address. The mark covered the first three letters of 'three', so its
  // new text leaves 'newee'. That is also why 'three' is no longer found in the Markdown at the
  // end.
  expect(run(document, script)).toEqual([
    null,
    ['shape', 'chart'],
    'chart',
    null,
    true,
    null,
    null,
    true,
    'new',
    'newee',
    false,
  ]);
  // The watermark is read through its own properties. It did not count among the drawings above,
  // where only the shape and the chart are listed.
  expect(document.getWatermarkProps().Text).toBe('DRAFT');
});

test('a script writes the titles of a chart, and says how its axes, its legend and its labels look', () => {
  const document = doc('one');
  // This loader never reports back, so the picture of the fill is asked for but never arrives. The
  // fill has to be written to the file all the same.
  setImageLoader({ LoadImagesWithCallback() {} } as never);
  const script = `
    const chart = Api.CreateChart('bar', [[1, 2], [3, 4]], ['a', 'b'], ['x', 'y'], 1828800, 914400);
    Api.GetDocument().GetElement(0).AddDrawing(chart);
    [chart.SetChartTitle('Sales', 14, true), chart.SetAxisTitle('horizontal', 'Month'), chart.SetAxisTitle('vertical', 'Amount', 9),
      chart.SetAxisOrientation('vertical', false), chart.SetAxisLabelsPos('horizontal', 'low'),
      chart.SetAxisTickMarks('vertical', 'in', 'cross'), chart.SetAxisFontSize('horizontal', 7), chart.SetLegendFontSize(8),
      chart.SetShowDataLabels(false, false, true), chart.SetShowPointDataLabel(1, 0, true), chart.SetShowPointDataLabel(1, 9, true),
      chart.SetAxisLabelsPos('horizontal', 'there'), Api.CreateBlipFill('http://other/a.png'),
      chart.SetSeriesFill(Api.CreateBlipFill('data:image/png;base64,iVBORw0KGgo=', 'tile'), 0)]`;
  const answers = run(document, script) as unknown[];
  // The first ten calls succeed. Then come three that must not: the series has no point 9, 'there'
  // is no position for labels, and the picture's address is refused. The last answer is left out
  // here; what that call does is looked for in the file below.
  expect(answers.slice(0, 13)).toEqual([...Array.from({ length: 10 }, () => true), false, false, null]);
  const [drawing] = document.GetAllDrawingObjects();
  const text = textsOf(drawing!.GraphicObj as CChartSpace)[0]!;
  // Sizes are written in hundredths of a point, so 14 becomes 1400, 7 becomes 700 and 8 becomes
  // 800. An axis whose orientation was set to false runs from the largest value to the smallest.
  // Within each pattern the parts follow the order of the elements in the file, so they can't be
  // rearranged freely.
  for (const part of [
    /<c:title>.*?b="1" sz="1400".*?Sales/,
    /<c:catAx>.*?Month.*?tickLblPos val="low".*?sz="700"/,
    /<c:valAx>.*?orientation val="maxMin".*?Amount.*?majorTickMark val="in"\/><c:minorTickMark val="cross"/,
    /<c:legend>.*?sz="800"/,
    /<a:blipFill>.*?<a:tile\/>/,
    /<c:dLbl><c:idx val="0"\/>.*?showSerName val="1"/,
  ])
    expect(text).toMatch(part);
  // Hiding the legend and showing it again makes a new one, which no longer has the font size set
  // earlier.
  run(
    document,
    "const [chart] = Api.GetDocument().GetAllDrawingObjects(); chart.SetLegendPos('none'); chart.SetLegendPos('top')",
  );
  expect((drawing!.GraphicObj as CChartSpace).chart!.legend!.txPr, 'a new legend looks as the chart').not.toBeNull();
});

test('what a script lets float lies above the drawings before it, or where the one was that it replaces', () => {
  const document = doc('one');
  // Two shapes of the same kind are put in front of the text one after the other, and a third goes
  // straight onto a page. The first of them is then replaced by a star.
  const script = `
    const document = Api.GetDocument();
    const [low, paged, free] = ['rect', 'ellipse', 'rect'].map((kind) => Api.CreateShape(kind, 914400, 914400));
    for (const shape of [low, free]) {
      shape.SetWrappingStyle('inFront');
      document.GetElement(0).AddDrawing(shape);
    }
    [document.AddDrawingToPage(paged, 0, 0, 0), document.AddDrawingToPage(paged, 0, 0, 0),
      document.AddDrawingToPage(Api.CreateShape('rect', 1, 1), 1, 0, 0),
      document.ReplaceDrawing(low, Api.CreateShape('star5', 914400, 914400), true)]`;
  // The second attempt fails because the ellipse has its place already. The third fails because
  // pages count from 0 and this document has only that one.
  expect(run(document, script)).toEqual([true, false, false, true]);
  const heights = document
    .GetAllDrawingObjects()
    .map(({ GraphicObj, RelativeHeight }) => [GraphicObj!.spPr!.geometry!.preset, RelativeHeight]);
  // The star has taken over height 1 from the shape it replaces instead of going to the top. The
  // others keep the order in which they were added. The list is sorted by height first, so that
  // the order in which the document lists its drawings does not matter.
  expect(heights.sort(([, first], [, second]) => Number(first) - Number(second))).toEqual([
    ['star5', 1],
    ['rect', 2],
    ['ellipse', 3],
  ]);
});

test('a script writes the names and values of a chart, and paints its parts', () => {
  const document = doc('one');
  const script = `
    const chart = Api.CreateChart('bar', [[1, 2], [3, 4]], ['a', 'b'], ['x', 'y'], 1828800, 914400);
    Api.GetDocument().GetElement(0).AddDrawing(chart);
    [chart.SetValuesToDataPoints([7], 1), chart.SetSeriaName('North', 1), chart.SetCatName(2024, 0),
      chart.SetSeriesFill(Api.CreateSolidFill(255, 0, 0), 1), chart.SetSeriesFill('red', 1), chart.SetCatName('z', 9)]`;
  // The number 2024 is accepted as the name of a category. A plain 'red' is not a fill, and there
  // is no category 9, so the last two calls are refused.
  expect(run(document, script)).toEqual([true, true, true, true, false, false]);
  const [chart] = document.GetAllDrawingObjects().map(({ GraphicObj }) => GraphicObj);
  // Name, colour, category and value stand in this order within a series. As 'North' belongs to
  // the second and last series, whatever is matched behind it belongs to that series too, and not
  // to the first.
  expect(textsOf(chart as CChartSpace)[0]).toMatch(/>North<.*"FF0000".*>2024<.*<c:v>7</s);
});

test('nothing gets into itself, a comment leaves its run whole, and what has gone is selected nowhere else', () => {
  const document = doc('one', 'two', 'three');
  // Selects the second paragraph for the person. The script deletes that very paragraph, so the
  // selection loses what it was made of.
  document.Content[1]!.SelectAll(1);
  Object.assign(document.Selection, { Use: true, StartPos: 1, EndPos: 1 });
  const script = `
    const document = Api.GetDocument();
    const table = Api.CreateTable(2, 2);
    const run = document.GetElement(0).AddText(' more');
    run.AddComment('note');
    document.Search('three')[0].SetBold(true);
    document.GetElement(1).Delete();
    [table.GetCell(0, 0).AddElement(0, table), run.GetText(), Api.CreateTable(60, 30000)]`;
  // A table can't go into its own cell, and the commented run still has its whole text. 60 columns
  // and 30 000 rows are each allowed, but together they make 1 800 000 cells, which is more than a
  // table may have.
  expect(run(document, script)).toEqual([false, ' more', null]);
  // The selection must be gone, not slip to the paragraph that has moved up to the same index.
  expect(document.IsSelectionUse()).toBe(false);
});

test('lists come along with text, those of styles too, and stay one wherever they go on', () => {
  const level = '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1)"/></w:lvl>';
  const item = (letters: string): string =>
    `<w:p><w:pPr><w:pStyle w:val="Item"/></w:pPr><w:r><w:t>${letters}</w:t></w:r></w:p>`;
  // The items have no numbering of their own. It comes from their style, which names list 3, so
  // both the style and the list have to travel with the text.
  const source = open(
    makeDocx({
      body: `${item('a')}${text('between')}${item('b')}`,
      parts: {
        numbering: `<w:abstractNum w:abstractNumId="1">${level}</w:abstractNum><w:num w:numId="3"><w:abstractNumId w:val="1"/></w:num>`,
        styles: `<w:style w:type="paragraph" w:styleId="Item" w:customStyle="1"><w:name w:val="Item"/><w:pPr><w:numPr><w:numId w:val="3"/></w:numPr></w:pPr></w:style>`,
      },
    }),
  );
  const json = run(source, 'Api.GetDocument().ToJSON(true, true, true, true, true, true)');
  // What the first run answered is a string. Turning it into JSON once more makes a quoted literal
  // of it that can stand in the source of the second script.
  const script = `const document = Api.GetDocument();
    document.Push(Api.FromJSON(${JSON.stringify(json)}));
    document.GetText({ ParaSeparator: '|' })`;
  // The second item still counts as 2 although a plain paragraph lies between, so both belong to
  // one list in the new document as well. Only a part is compared, because the new document also
  // has an empty paragraph of its own.
  expect(run(doc(''), script)).toContain('1)\ta|between|2)\tb');
});

test('controls are found by their tags and filled in, those around cells of a table too', () => {
  const control = (tag: string, content: string, settings = ''): string =>
    `<w:sdt><w:sdtPr><w:tag w:val="${tag}"/>${settings}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  // This control wraps a whole cell, and its text is marked as a mere prompt. Text added to it
  // must replace the prompt, while text added to the other control goes behind what is there.
  const cell = control('cell', `<w:tc>${text('Click here')}</w:tc>`, '<w:showingPlcHdr/>');
  const line = control('line', '<w:r><w:t>Dear</w:t></w:r>');
  const document = open(
    makeDocx({ body: `<w:p>${line}</w:p><w:tbl><w:tr><w:tc>${text('Name')}</w:tc>${cell}</w:tr></w:tbl><w:p/>` }),
  );
  const script = `
    const document = Api.GetDocument();
    const [line, cell] = ['line', 'cell'].map((tag) => document.GetContentControlsByTag(tag)[0]);
    [line.AddText(' Ada'), cell.AddText('Ada'), cell.GetText(), document.Push(cell), cell.ReplaceByElement(Api.CreateParagraph())]`;
  // The last two calls are refused: the control around a cell can't be pushed to the document as
  // an element, and a row can't hold a paragraph in place of a cell.
  expect(run(document, script)).toEqual([true, true, 'Ada', false, false]);
  expect(texts(document)).toEqual(['Dear Ada', 'Name', 'Ada', '']);
});

test('a control around the end of a section is found, read and added to', () => {
  // The paragraph carries the end of a section in its properties and lies inside the control, so
  // the control reaches up to a border between sections and has to stay one piece across it.
  const end = '<w:p><w:pPr><w:sectPr/></w:pPr><w:r><w:t>b</w:t></w:r></w:p>';
  const control = `<w:sdt><w:sdtPr><w:tag w:val="cover"/></w:sdtPr><w:sdtContent>${text('a')}${end}</w:sdtContent></w:sdt>`;
  const document = open(makeDocx({ body: `${control}${text('c')}` }));
  const script = `
    const [cover] = Api.GetDocument().GetContentControlsByTag('cover');
    const paragraph = Api.CreateParagraph();
    paragraph.AddText('new');
    [cover.AddText('last'), cover.AddElement(paragraph, 0), cover.Push(paragraph), cover.GetText(), cover.Search('last').length]`;
  // Text goes into a new paragraph at the end and the element to place 0, both inside the control.
  // Pushing the same paragraph again fails, as it has a place already.
  expect(run(document, script)).toEqual([true, true, false, 'new\na\nb\nlast', 1]);
  // 'c' stands outside the control and stays behind everything that was added.
  expect(texts(document)).toEqual(['new', 'a', 'b', 'last', 'c']);
});

test('what scripts write into a closed form is told from what they write beside it', () => {
  const control = `<w:sdt><w:sdtPr><w:tag w:val="name"/><w:text/></w:sdtPr><w:sdtContent><w:r><w:t>Ann</w:t></w:r></w:sdtContent></w:sdt>`;
  // Only forms may be filled in while this protection is enforced.
  const settings = '<w:documentProtection w:edit="forms" w:enforcement="1"/>';
  const document = open(makeDocx({ body: `${text('Name')}<w:p>${control}</w:p>`, parts: { settings } }));
  // Runs the script first and judges its changes afterwards, looking only at the last step in the
  // history. That is why the three checks can share one document, though each leaves its changes
  // behind.
  const isOpen = (script: string): boolean => {
    run(document, script);
    return document.areChangesOpen(History.GetLastChanges?.(1) ?? []);
  };
  expect(isOpen(`Api.GetDocument().GetContentControlsByTag('name')[0].AddText('a')`)).toBe(true);
  expect(isOpen(`Api.GetDocument().GetElement(0).AddText(':')`)).toBe(false);
  // A new paragraph lies beside the form even though no existing text is touched.
  expect(isOpen(`Api.GetDocument().Push(Api.CreateParagraph())`)).toBe(false);
});

test('nothing gets behind the mark of a paragraph, and what stands nowhere is wrapped by nothing', () => {
  const document = doc('one');
  // The range of a whole paragraph reaches its end, where the mark stands. Text is added there
  // twice: once beside the text, and once when the paragraph has been emptied. The run made in
  // between is taken out again, so it has no parent that a field could be put into.
  const script = `
    const paragraph = Api.GetDocument().GetElement(0);
    const isAdded = paragraph.GetRange().AddText('!');
    const run = paragraph.AddText('gone');
    paragraph.RemoveAllElements();
    [isAdded, run.WrapInMailMergeField(), paragraph.GetRange().AddText('two'), paragraph.GetText({ ParaSeparator: '' })]`;
  expect(run(document, script)).toEqual([true, false, true, 'two']);
  const [paragraph] = document.GetAllParagraphs({ All: true });
  // The run with the mark has to remain the last one, also after everything else was removed and
  // new text was written.
  expect(paragraph!.Content.at(-1)).toBe(paragraph!.GetParaEndRun());
});

test('values keep their kinds, colours may be automatic, and an author reads what is wrong', () => {
  const document = doc('one', 'two');
  const lines: string[] = [];
  // Among the values are a whole number too large for 32 bits (5e9 against 2 147 483 647), a date
  // without a valid time and a plain object. The two calls of CreateSection are wrong on purpose:
  // one gets a string, the other a paragraph that is in no document.
  const script = `
    const document = Api.GetDocument();
    const properties = document.GetCustomProperties();
    const values = ['text', true, 3, 5e9, new Date(Date.UTC(2024, 4, 17)), new Date(NaN), {}];
    const areAdded = values.map((value, index) => properties.Add(String(index), value));
    const [one, two] = [0, 1].map((index) => document.GetElement(index));
    one.GetRange().SetColor(1, 2, 3, true);
    two.SetColor(1, 2, 3, true);
    one.GetParaPr().SetShd('clear', 1, 2, 3, true);
    document.CreateSection('two');
    document.CreateSection(Api.CreateParagraph());
    const colors = [one, two].map((paragraph) => paragraph.GetElement(0).GetTextPr().GetColor().IsAutoColor());
    [areAdded, colors, one.GetParaPr().GetShd().IsAutoColor()]`;
  // Only the last two values are refused. The automatic colour shows when it was set on the range,
  // whereas the run in the other paragraph answers false after the same arguments.
  expect(run(document, script, lines)).toEqual([[true, true, true, true, true, false, false], [true, false], true]);
  expect(document.information.CustomProperties.properties.map(({ content }) => content!.getValue())).toEqual([
    'text',
    true,
    3,
    5e9,
    new Date(Date.UTC(2024, 4, 17)),
  ]);
  // Each wrong call leaves one message in the order of the calls, and neither ends the script,
  // which still gives its answer.
  expect(lines).toEqual(['Parameter is invalid.', 'Paragraph must be in a document.']);
});

test('a script reads the colour of a shading that is seen, as files give it', () => {
  // With a clear pattern only the fill is seen, and the automatic colour belongs to the pattern. A
  // reader that took the latter would miss the yellow on the page.
  const shading = '<w:shd w:val="clear" w:color="auto" w:fill="FFEE00"/>';
  const body = `<w:p><w:pPr>${shading}</w:pPr><w:r><w:rPr>${shading}</w:rPr><w:t>a</w:t></w:r></w:p>`;
  const script = `
    const paragraph = Api.GetDocument().GetElement(0);
    [paragraph.GetParaPr(), paragraph.GetElement(0).GetTextPr()].map((look) => look.GetShd().GetHex())`;
  expect(run(open(makeDocx({ body })), script)).toEqual(['FFEE00', 'FFEE00']);
});

test('a form is copied with its frame, and one of several parts can leave its text', () => {
  const document = doc('Name', 'Parts');
  document.RecalculateAllAtOnce(true);
  // A new form goes where the cursor is, so the cursor is put into the first paragraph before the
  // text form is made.
  document.MoveCursorToStartPos(false);
  const form = document.addForm('text')!;
  form.SetInnerText('Ann');
  document.ConvertFormFixedType(form.Id, true);
  document.Content[1]!.MoveCursorToStartPos(false);
  // Moving the cursor inside a paragraph does not bring the document there. Both steps are needed
  // for the check box to land in the second paragraph.
  (document.Content[1] as Paragraph).Document_SetThisElementCurrent(false);
  const box = document.addForm('checkBox')!;
  box.SetCheckBoxLabel('agreed');
  const script = `
    const document = Api.GetDocument();
    const [name, box] = [${JSON.stringify(form.GetFormKey())}, 'checkBox1'].map((key) => document.GetFormsByKey(key)[0]);
    const copy = name.Copy();
    const last = Api.CreateParagraph();
    document.Push(last);
    [last.AddElement(copy), last.AddElement(copy), box.Delete(true), document.GetFormsByKey('checkBox1').length]`;
  // The copy can be placed once and is then refused. Deleting the check box with true removes the
  // control but leaves its label as plain text, so its key finds no form any more.
  expect(run(document, script)).toEqual([true, false, true, 0]);
  expect((document.Content[1] as Paragraph).GetText()).toContain('agreed');
  // Saving and opening again shows that the frame of the copy is really in the file. Two forms are
  // left, the original and its copy, both fixed and with the same text.
  const again = open(save(document)).FormsManager.GetAllForms();
  expect(again.map((one) => [one.IsFixedForm(), one.GetInnerText()])).toEqual([
    [true, 'Ann'],
    [true, 'Ann'],
  ]);
});

test('what an assistant writes anew or clears can be accepted or rejected as a whole', () => {
  const table = `<w:tbl><w:tr><w:tc>${text('cell')}</w:tc></w:tr></w:tbl>`;
  const document = open(makeDocx({ body: text('hello world') + table + text('end') }));
  // The paragraph is selected first because the replacement works on what is selected. Tracking is
  // switched off at the end, so that nothing later counts as the assistant's.
  const script = `
    const document = Api.GetDocument();
    document.GetElement(0).Select();
    document.SetAssistantTrackRevisions(true, 'Helper');
    Api.ReplaceTextSmart(['Good day']);
    document.GetElement(1).GetRow(0).Clear();
    document.SetAssistantTrackRevisions(false);`;
  const changed = ['RejectAllRevisionChanges', 'AcceptAllRevisionChanges'] as const;
  // Both rounds use the same document, and the order matters: rejecting restores the text, so the
  // second run starts from the same state as the first. After accepting, there would be nothing
  // left to start from.
  const left = changed.map((decide) => {
    run(document, script);
    document[decide]();
    return texts(document);
  });
  // The cleared row stays in the table either way; accepting leaves its cell empty.
  expect(left).toEqual([
    ['hello world', 'cell', 'end'],
    ['Good day', '', 'end'],
  ]);
});

test('formatting by an assistant can be rejected, and what it was before stays known', () => {
  const body = `${text('some words')}<w:tbl><w:tr><w:tc>${text('cell')}</w:tc></w:tr></w:tbl>${text('end')}`;
  const document = open(makeDocx({ body }));
  // Touches a run, the mark of the paragraph, the paragraph itself and the table, through several
  // routes each. The underline comes after tracking was switched off, on a run whose earlier
  // change still waits for a decision.
  const script = `
    const document = Api.GetDocument();
    const [paragraph, table] = [0, 1].map((index) => document.GetElement(index));
    document.SetAssistantTrackRevisions(true, 'Helper');
    paragraph.GetElement(0).GetTextPr().SetBold(true).SetItalic(true);
    paragraph.GetElement(0).SetFontSize(30);
    paragraph.GetTextPr().SetBold(true);
    paragraph.GetParaPr().SetJc('center');
    Api.GetCursor().GetParaPr().SetKeepNext(true);
    table.SetTableLook(false, false, true);
    table.GetTablePr().SetTableBorderAll('single', 8, 0, 255, 0, 0);
    document.SetAssistantTrackRevisions(false);
    paragraph.GetElement(0).GetTextPr().SetUnderline(true);`;
  const [paragraph, table] = document.Content as [Paragraph, CTable, Paragraph];
  // Reads the model directly and not through a script, so that the getters of the wrappers can't
  // hide a mistake. The order of the values has to match the list expected below.
  const look = (): unknown[] => {
    const { Bold, Italic, FontSize, Underline } = (paragraph.Content[0] as ParaRun).Pr;
    const mark = paragraph.GetParaEndRun()!.Pr.Bold;
    return [
      Bold,
      Italic,
      FontSize,
      Underline,
      mark,
      paragraph.Pr.Jc,
      paragraph.Pr.KeepNext,
      table.Pr.TableBorders.Top?.Value,
      table.Get_TableLook().IsLastCol(),
    ];
  };
  // Taken before the script, as the measure of what rejecting has to bring back.
  const before = look();
  run(document, script);
  expect(look()).toEqual([true, true, 30, true, true, align_Center, true, border_Single, true]);
  document.RejectAllRevisionChanges();
  // The underline goes as well, though it was not tracked: the run returns to the look that was
  // noted before its first tracked change.
  expect(look()).toEqual(before);
});

test('a corrected text keeps the look of its words, and a property its one value', () => {
  const piece = (letters: string, look = ''): string =>
    `<w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${letters}</w:t></w:r>`;
  // The bold parts cover a piece of a misspelt word and one Chinese letter in the middle of a
  // phrase. A replacement that treats the text as a whole would spread their look or lose it.
  const body = `<w:p>${piece('Teh ')}${piece('bol', '<w:b/>')}${piece(' wrod, 我爱')}${piece('你', '<w:b/>')}${piece('们')}<w:r><w:br/></w:r>${piece('x')}</w:p>`;
  const document = open(makeDocx({ body }));
  const script = `
    const document = Api.GetDocument();
    document.GetElement(0).Select();
    Api.ReplaceTextSmart(['The bold word, 我愛你們\\r\\ny']);
    const properties = document.GetCustomProperties();
    [properties.Add('Version', 1), properties.Add('Version', 2.5), document.Search('word')[0].AddBookmark('')]`;
  // Both calls to Add succeed, the second by replacing the value of the first. A bookmark without
  // a name is refused.
  expect(run(document, script)).toEqual([true, true, false]);
  const { CustomProperties } = document.information;
  // One entry is left under the name, with the later value.
  expect(CustomProperties.properties.map((one) => [one.name, one.kwe_getValue()])).toEqual([['Version', 2.5]]);
  const bold: string[] = [];
  document.CheckAllRunContent((one) => {
    if (one.Pr.Bold) bold.push(one.GetText());
    // False lets the walk go on to the next run.
    return false;
  });
  // The letter added to 'bol' takes the look of its word, and the Chinese letter alone stays bold
  // among its corrected neighbours. Carriage return and line feed together have become one break,
  // which reads as a single '\r'.
  expect([texts(document), bold.join('|')]).toEqual([['The bold word, 我愛你們\ry'], 'bold|你']);
});

test('a corrected text leaves its equations and guided words as they are', () => {
  const letter = (name: string, sign: string): string => `<m:${name}><m:r><m:t>${sign}</m:t></m:r></m:${name}>`;
  const fraction = `<m:oMath><m:f>${letter('num', 'a')}${letter('den', 'b')}</m:f></m:oMath>`;
  const guide = '<w:rt><w:r><w:t>kanji</w:t></w:r></w:rt><w:rubyBase><w:r><w:t>漢字</w:t></w:r></w:rubyBase>';
  const words = ['teh ', ' end'].map((letters) => `<w:r><w:t xml:space="preserve">${letters}</w:t></w:r>`);
  // This equation reads '(a)', with brackets of its own, and the script adds '(now)' behind it.
  // Brackets in the words must not be mistaken for those of the equation.
  const brackets = '<m:oMath><m:r><m:t>(a)</m:t></m:r></m:oMath>';
  const body = `<w:p>${fraction}${words[0]}<w:r><w:ruby>${guide}</w:ruby></w:r>${words[1]}${brackets}</w:p>`;
  const document = open(makeDocx({ body }));
  // The new text is made from what GetText answers, so the equations and the guided word occur in
  // it just as the paragraph reads them. Only the words around them differ.
  const script = `
    const paragraph = Api.GetDocument().GetElement(0);
    paragraph.Select();
    Api.ReplaceTextSmart(['So ' + paragraph.GetText().replace('teh', 'the').replace(' end', ', the end') + ' (now)']);`;
  run(document, script);
  expect(texts(document)).toEqual(['So a/bthe 漢字, the end(a) (now)']);
  // Still two equations with their old content: they were not turned into letters that merely look
  // the same.
  expect(document.GetAllParaMaths().map((one) => one.GetSelectedText(true))).toEqual(['a/b', '(a)']);
});

// Each row gives the words before the equation, its letter, the words behind, the wanted text and
// the expected pieces. The equation always stays, even where the wanted text leaves it out. The
// 'a' in 'was' is a trap: it belongs to the word and must not be taken for the equation. In the
// fourth row the brackets around the equation go, but it does not go with them.
test.each([
  ['So ', 'a', ' end', 'So end', 'So |a| end'],
  ['It is', 'a', 'teh end', 'It was a, the end', 'It was |a|, the end'],
  ['It is ', 'a', ' teh end', 'It was the end', 'It was |a| the end'],
  ['It is (', 'a', ') then', 'It then', 'It |a| then'],
  ['It is ', 'a', ' now', 'It was now', 'It was |a| now'],
])(
  'in a corrected text, the equation in "%s%s%s" stands apart from the words beside it',
  (before, letter, behind, wanted, expected) => {
    const words = (letters: string): string => `<w:r><w:t xml:space="preserve">${letters}</w:t></w:r>`;
    const equation = `<m:oMath><m:r><m:t>${letter}</m:t></m:r></m:oMath>`;
    const document = open(makeDocx({ body: `<w:p>${words(before)}${equation}${words(behind)}</w:p>` }));
    // The wanted text is put between single quotes in the script, so a new row may not contain
    // any.
    run(document, `Api.GetDocument().GetElement(0).Select(); Api.ReplaceTextSmart(['${wanted}'])`);
    const saved = textOf(filesOf(document), 'word/document.xml');
    // Collects the texts of words and equations alike, in the order of the file. The word boundary
    // keeps tags such as those of tables and tabs out. The strokes show where one piece ends, so
    // blanks and commas have to be on the side of the words, and each side has to be one piece.
    expect([...saved.matchAll(/<([wm]):t\b[^>]*>([^<]*)/g)].map(([, , text]) => text).join('|')).toBe(expected);
  },
);

test('a form shows the day that clocks here show, and takes no more text than fits', () => {
  const document = doc('');
  document.RecalculateAllAtOnce(true);
  const ids = (['date', 'text'] as const).map((kind) => {
    // The cursor goes back to the start before each form, so that the second is not made inside
    // the first.
    document.MoveCursorToStartPos(false);
    return document.addForm(kind)!.Id;
  });
  // Months count from 0, so the last of the three days is 30 April, 22:00 in universal time. Two
  // hours further east that is midnight on 1 May, the same day as the two strings.
  const script = `
    const [date, text] = ${JSON.stringify(ids)}.map((id) => Api.GetByInternalId(id));
    const midnight = new Date(Date.UTC(2024, 3, 30, 22));
    const days = ['2024-05-01', '2024-05-01T00:00:00Z', midnight].map((day) => {
      date.SetDate(day);
      return date.GetText();
    });
    text.SetCharactersLimit(3);
    [days, text.SetText('Anna'), text.GetText()]`;
  const lines: string[] = [];
  // The offset is what has to be added to local time to get universal time, so -120 means clocks
  // that are two hours ahead. Only this one method is replaced, and it is put back after the run,
  // so that later tests see the real zone.
  const east = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
  expect(run(document, script, lines)).toEqual([Array(3).fill('5/1/2024'), true, 'Ann']);
  east.mockRestore();
  // The limit of three letters cuts the text, yet SetText still succeeds. The message is how the
  // author learns that a letter was left out.
  expect(lines).toEqual(['SetText: of "Anna", the form takes "Ann"']);
});

test('text in an empty control looks as the control says, and a field has no number of a list in its name', () => {
  // The look is given to the control itself and not to the prompt in it, so text that replaces the
  // prompt can have it only from there.
  const settings = '<w:sdtPr><w:rPr><w:b/></w:rPr><w:showingPlcHdr/></w:sdtPr>';
  const control = `<w:sdt>${settings}<w:sdtContent>${text('Tap here')}</w:sdtContent></w:sdt>`;
  const document = open(makeDocx({ body: control + text('Name') }));
  const script = `
    const document = Api.GetDocument();
    const [control, name] = [0, 1].map((index) => document.GetElement(index));
    control.AddText('Ann');
    name.SetNumbering(document.CreateNumbering('numbered').GetLevel(0));
    name.WrapInMailMergeField();
    control.GetContent().GetElement(0).GetLastRunWithText().GetTextPr().GetBold()`;
  expect(run(document, script)).toBe(true);
  // The paragraph is numbered by the time it is wrapped. Its number is not part of its text and
  // must not get into the field's name.
  expect((document.Content[1] as Paragraph).GetAllFields().map((field) => field.GetInstructionLine())).toEqual([
    'MERGEFIELD "Name"',
  ]);
});

test('a number without sense does not keep the page busy, and a reference to a mark comes where the cursor is', () => {
  const document = doc('some words', 'end');
  // Decides where the reference goes: the script calls the method on the first paragraph, but the
  // text comes in at the cursor.
  document.MoveCursorToStartPos(false);
  const script = `
    const document = Api.GetDocument();
    document.GetElement(1).GetRange().AddBookmark('mark');
    document.GetElement(0).AddBookmarkCrossRef('text', 'mark');
    const text = document.GetElement(0).GetText();
    Api.GetCursor().Remove(1e12);
    text`;
  // The text was read before the removal, so it shows the reference at the start. That the test
  // ends at all shows that removing stops when nothing is left, instead of trying a million
  // million times.
  expect(run(document, script)).toBe('endsome words');
});

// Each case has a name that completes the title, a script and its answer. For the word and the
// sentence: the text entered has 22 letters, so moving back by 9 leaves the cursor at 13, between
// 'thre' and 'e', and the sides -1, 0 and 1 give what is before it, the whole word and what is
// behind. For the merged cell: it covers rows 0 and 1, so the row behind it is 2; with the one put
// in front there are five, and the next gets index 5.
test.each<[string, string, unknown]>([
  [
    'matches behind a mark and in a link',
    `const text = document.GetElement(0);
    text.GetRange(0, 4).AddBookmark('mark');
    text.GetRange(5, 10).AddHyperlink('example.org/a');
    ['some', 'ord'].map((sought) => text.Search(sought)[0].GetText())`,
    ['some', 'ord'],
  ],
  [
    'a list whose fonts are still to come',
    `const cursor = Api.GetCursor();
    cursor.SetList({ Type: 'number' });
    cursor.EnterText('a\\n');
    document.GetElement(1).GetText()`,
    '2.\tsome words',
  ],
  [
    'a table that would grow without end',
    `const table = Api.CreateTable(2, 2);
    document.Push(table);
    [table.Split(table.GetCell(0, 0), 1e9, 2), table.Split(table.GetCell(0, 0), 1, 1e9), table.GetRowsCount()]`,
    [null, null, 2],
  ],
  [
    'the word and the sentence with the cursor',
    `const cursor = Api.GetCursor();
    const paragraph = document.GetElement(0);
    cursor.EnterText('One. Two three, four. ');
    cursor.Move(-9);
    const words = [-1, 0, 1].map((side) => cursor.GetCurrentWord(side));
    cursor.ReplaceCurrentWord(0, 'two');
    const sentence = cursor.GetCurrentSentence();
    cursor.ReplaceCurrentSentence(0, 'Five.');
    [words, sentence, paragraph.GetText()]`,
    [['thre', 'three', 'e'], 'Two two, four.', 'One. Five. some words'],
  ],
  [
    'the row that it adds behind a merged cell',
    `const table = Api.CreateTable(2, 3);
    table.MergeCells([table.GetCell(0, 0), table.GetCell(1, 0)]);
    [table.AddRow(table.GetCell(0, 0)).GetIndex(), table.AddRow(table.GetCell(0, 0), true).GetIndex(), table.AddRow().GetIndex()]`,
    [2, 0, 5],
  ],
  [
    'a built-in style that it makes anew',
    `const names = ['Heading 1', 'heading 1', 'title', 'Title'];
    for (const name of ['Heading 1', 'title']) document.CreateStyle(name).GetTextPr().SetStrikeout(true);
    names.map((name) => document.GetStyle(name).GetTextPr().GetStrikeout())`,
    [true, true, true, true],
  ],
  [
    'a paragraph that would get into itself',
    `const shape = Api.CreateShape();
    document.GetElement(0).AddDrawing(shape);
    [shape.GetDocContent().GetElement(0).InsertParagraph(document.GetElement(0)), document.GetElementsCount()]`,
    [null, 2],
  ],
  ['text that nothing is of', `document.GetElement(0).GetRange(2, 2).ToJSON()`, ''],
])('a script gets %s right', (_name, script, answer) => {
  // A fresh document for each case, with the cursor at the very start. The list case depends on
  // that: what was the first paragraph becomes the second item once a line has been entered before
  // it. It also runs where fonts never arrive, since the editor made above does nothing in
  // runWithFonts.
  const document = doc('some words', 'end');
  document.MoveCursorToStartPos(false);
  // Every script may use the name document, as it is declared in front of it here; a case that
  // declared it again would not run.
  expect(run(document, `const document = Api.GetDocument(); ${script}`)).toEqual(answer);
});
