/*
 * Opens small documents built from WordprocessingML strings, edits them through the commands of
 * the document, and checks where their paragraphs and lines end up. The builders at the top make
 * the strings, goTo and type make the edits, placesOf turns the result into text, and compare sets
 * that text against a full second layout. Further tests look instead at how many pages an edit
 * lays out, at the labels of lists, or at the places in the file after saving and opening it. An
 * edit may leave pages still to be laid out, so the layout has to be finished before places are
 * read. The history is shared through a global, and a test that edits must set one for its
 * document after opening it.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { randomFrom } from '../../../../tests/fuzz/damage.ts';
import { blocks, drawing, placeRules, textFile, write } from '../../../../tests/lossless/texts.ts';
import { openDocument, p, run, section, ten } from '../../../../tests/openedDocument.ts';
import { open, save } from '../../../../tests/savedDocument.ts';
import { WRAPPING_TYPE_TIGHT } from '../../../common/base/codes/binary/documentDrawings.ts';
import { nTWTNone, text_fit_Auto } from '../../../common/base/codes/binary/presentationBinary.ts';
import { c_oKweTableSelectionType } from '../../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { CShape } from '../../../common/shapes/objects/CShape.ts';
import { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CRunTab } from '../../run/elements/CRunTab.ts';
import { CDocument } from '../CDocument.ts';

// A text looks the same however it came to be: each case was laid out otherwise once, after an edit or at a second layout.

beforeAll(useFontPack);

/**
 * As the edit of a case it leaves the document as it was opened, so that the first layout itself
 * is compared with the second.
 */
const nothing = (): void => undefined;
/**
 * The selection goes first, since the next edit would otherwise act on what was selected and not
 * at the cursor. The cursor ends up at the start of the paragraph.
 */
const goInto = (document: CDocument, paragraph: Paragraph): void => {
  document.RemoveSelection();
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
};
/**
 * Takes the first paragraph that has the text anywhere in it, so a text that also stands further
 * up finds the wrong place. An empty text would match the first paragraph of the document, and one
 * that is missing makes goInto throw.
 */
const goTo = (document: CDocument, text: string): void =>
  goInto(document, document.GetAllParagraphs({ All: true }).find((one) => one.GetText().includes(text))!);
/**
 * Types before the first letter of the paragraph, not at the place where the text was found: 'x'
 * at 'some' gives 'xsome words'. The search text stays whole, so the same call works again in a
 * loop.
 */
const type = (document: CDocument, at: string, text: string): void => {
  goTo(document, at);
  document.EnterText(text);
};

/**
 * Takes what stands inside a cell, so a text may begin with w:tcPr but has to hold a whole
 * paragraph, and a table in a cell needs a paragraph behind it.
 */
const cells = (...texts: string[]): string => texts.map((text) => `<w:tc>${text}</w:tc>`).join('');
/**
 * A row is the inside of w:tr and may begin with w:trPr. The grid gives two columns of 500
 * twentieths of a point, 25 pt, which is too narrow for most texts here: unless the format asks
 * for a fixed layout, the columns have to grow with what they hold.
 */
const table = (rows: string[], format = ''): string =>
  `<w:tbl><w:tblPr>${format}</w:tblPr><w:tblGrid><w:gridCol w:w="500"/><w:gridCol w:w="500"/></w:tblGrid>${rows
    .map((row) => `<w:tr>${row}</w:tr>`)
    .join('')}</w:tbl>`;
/**
 * The space at the end keeps words apart when this is repeated. Tests find such a paragraph by its
 * first word, 'some'.
 */
const words = 'some words that fill a line or two of the text ';
/**
 * A paragraph that gets this as its format ends a section with two columns, 200 twentieths of a
 * point or 10 pt apart. The columns are put in before the closing tag, so the text from section
 * has to contain that tag.
 */
const columns = section('<w:type w:val="nextPage"/>').replace(
  '</w:sectPr>',
  '<w:cols w:num="2" w:space="200"/></w:sectPr>',
);
/**
 * Moves the text to the middle of the page, so that a line more shifts the lines above it too, not
 * just those below.
 */
const centred = section().replace('</w:sectPr>', '<w:vAlign w:val="center"/></w:sectPr>');
/**
 * Spreads the paragraphs over the height of the page, so that one more line changes the gaps
 * between them.
 */
const filled = centred.replace('center', 'both');
/**
 * With m:nor in its format, a run in an equation is ordinary text, and a plus sign in it gets none
 * of the spacing of an operator.
 */
const equation = (format: string, text: string): string => `<m:r><m:rPr>${format}</m:rPr><m:t>${text}</m:t></m:r>`;
/**
 * Tests alter this by replacing pieces such as '30pt' and '20pt', so its numbers cannot change
 * alone. Only the first match is replaced: with a margin of -20pt, '20pt' would hit the margin and
 * not the height.
 */
const square = (margin: string): string =>
  `<w:r><w:pict><v:rect style="position:absolute;margin-left:5pt;margin-top:${margin};width:30pt;height:20pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>`;
/**
 * The size is put into the style as it is, so it can also hold other settings, such as
 * mso-wrap-style. Without a w10:wrap the text around takes no notice of the box; a case that needs
 * one puts it in before the closing tag.
 */
const box = (size: string, text: string): string =>
  `<w:r><w:pict><v:rect style="position:absolute;${size}"><v:textbox><w:txbxContent>${text}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
/**
 * The place has to give both margins. They count from the paragraph that holds the drawing, so a
 * negative one reaches into text above it or into the column before.
 */
const floating = (place: string): string =>
  `<w:r><w:pict><v:rect style="position:absolute;${place};width:100pt;height:60pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>`;
/** It stands in the column before the one of its text. */
const besideColumn = square('0').replace('margin-left:5pt', 'margin-left:-30pt');
/**
 * No position is given, so the frame stays at the height of its own paragraph and the text that
 * follows flows beside it.
 */
const frame = '<w:framePr w:w="2000" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/>';
/**
 * Stands 450 twentieths of a point, 22.5 pt, below the top edge of the page, and so beside text
 * that comes before it in the document.
 */
const over = '<w:framePr w:w="1500" w:wrap="around" w:vAnchor="page" w:hAnchor="margin" w:y="450"/>';

/**
 * The reference comes last in the paragraph. The number has to be 1 or 2, the notes that footnotes
 * defines.
 */
const noted = (text: string, note: number): string =>
  p(text).replace('</w:p>', `<w:r><w:footnoteReference w:id="${note}"/></w:r></w:p>`);
/**
 * A later test swaps p('note') for an item of a list, so the notes have to contain exactly that
 * string.
 */
const footnotes = [1, 2].map((note) => `<w:footnote w:id="${note}">${p('note')}</w:footnote>`).join('');

/**
 * Formats the label from the counts that the paragraph itself keeps, so a count that was not
 * brought up to date shows up as another label. Outside of a list it is empty.
 */
const labelOf = ({ Numbering }: CDocument, { Numbering: { Final } }: Paragraph): string =>
  Final.NumInfo ? Numbering.GetText(Final.NumId!, Final.NumLvl, Final.NumInfo) : '';
/**
 * Gives one string for a paragraph with its label and the pages it stands on, then one for each of
 * its lines, so that a failing test names the line that moved. Where a drawing splits a line, that
 * line has several ranges. Two decimals keep tiny differences in the sums from counting.
 */
const placesOf = (document: CDocument): string[] =>
  document
    .GetAllParagraphs({ All: true })
    .flatMap((paragraph) => [
      `${paragraph.GetText()} ${labelOf(document, paragraph)} ${paragraph.Pages.map(({ X, Y, StartLine, EndLine }, page) => `${paragraph.GetAbsolutePage(page)}: ${X.toFixed(2)},${Y.toFixed(2)} ${StartLine}-${EndLine}`).join(' ')}`,
      ...paragraph.Lines.map(
        ({ Y, Ranges }) =>
          `  ${Y.toFixed(2)} ${Ranges.map(({ XVisible, W }) => `${XVisible.toFixed(2)}+${W.toFixed(2)}`).join(' ')}`,
      ),
    ]);

/** Lays everything out again, which must change nothing. */
function compare(document: CDocument): void {
  // After an edit the pages further down may still wait for their turn; their old places would be
  // compared otherwise.
  while (document.FullRecalc.Continue) document.step();
  // A function, as the numbers are read once before and once after the second layout. The places
  // do not contain them.
  const numbers = (): string => `notes ${document.GetFootnotesList().map((note) => note.GetNumber())}`;
  // Turned into strings now, because the next layout changes the same paragraphs.
  const places = [...placesOf(document), numbers()];
  document.RecalculateAllAtOnce(true);
  expect(places).toEqual([...placesOf(document), numbers()]);
}

const fieldChar = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
/**
 * The field comes before the text and has no 'separate' part, so the file holds no result for it
 * and the number has to be worked out. The last tag of the replacement gives back the one that was
 * matched.
 */
const autoNumbered = (text: string): string =>
  p(text).replace(
    '<w:r>',
    `${fieldChar('begin')}<w:r><w:instrText>AUTONUM</w:instrText></w:r>${fieldChar('end')}<w:r>`,
  );

const numbered = (text: string): string => p(text, `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>${ten}`);
/**
 * Levels count from 0, but the marks in w:lvlText from 1: level 1 gets '%2.'. A label shows just
 * the number of its own level, so the first item one level down reads '1.' again.
 */
const levelOf = (level: number): string =>
  `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%${level + 1}."/></w:lvl>`;
const numbering = `<w:abstractNum w:abstractNumId="0">${levelOf(0)}${levelOf(1)}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;

/**
 * The test that runs these puts a paragraph 'end' behind the body and compares once after the
 * edit. An edit calls compare itself only for the steps on its way, and a last undo can be left to
 * the test.
 */
const cases: readonly [name: string, body: string, edit: (document: CDocument) => void][] = [
  [
    'what goes on in the next column, after many edits',
    p(words.repeat(13)) + p('last', columns),
    (document) => {
      // A round puts an empty paragraph before 'last' and takes it away again, so the text is the
      // same after it. Eight rounds let a small shift add up until it shows.
      for (let time = 0; time < 8; time++) {
        goTo(document, 'last');
        document.AddNewParagraph();
        compare(document);
        document.removeAtCursor(-1, false);
        compare(document);
      }
    },
  ],
  [
    'several paragraphs that come back',
    [...'abcdef'].map((text) => p(text)).join(''),
    (document) => {
      // Three steps down from the start of 'b' select up to the start of 'e'. The deletion takes
      // 'b', 'c' and 'd' at once, and the undo brings them back together.
      goTo(document, 'b');
      for (let time = 0; time < 3; time++) document.MoveCursorDown(true);
      document.removeAtCursor(1, false);
      compare(document);
      document.Document_Undo();
    },
  ],
  [
    'paragraphs that reach down to the foot of their pages',
    p(words.repeat(3)).repeat(12) + p('', filled),
    (document) => {
      // The text grows by a little, then by many lines; the empty one adds only the new paragraph.
      for (const text of [words, words.repeat(9), '']) {
        type(document, 'some', text);
        compare(document);
        document.AddNewParagraph();
        compare(document);
      }
      // Going back makes the text shorter, so that paragraphs have to return from later pages as
      // well.
      for (let time = 0; time < 3; time++) {
        document.Document_Undo();
        compare(document);
      }
    },
  ],
  [
    'a drawing that goes to the next page with its heading, and back',
    p('first') +
      p('line').repeat(7) +
      p('heading', `<w:keepNext/>${ten}`) +
      p('anchor').replace(
        '<w:r>',
        '<w:r><w:pict><v:rect style="position:absolute;margin-left:0;margin-top:0;width:150pt;height:60pt"><w10:wrap type="square"/></v:rect></w:pict></w:r><w:r>',
      ) +
      p('last'),
    (document) => {
      // A round adds a line above the heading, which moves nearer to the foot of the page until it
      // no longer fits there together with its anchor. Typing in the anchor then lays out the
      // paragraph of the drawing itself.
      for (let time = 0; time < 7; time++) {
        goTo(document, 'first');
        document.AddNewParagraph();
        compare(document);
        type(document, 'anchor', 'a');
        compare(document);
      }
      // Seven rounds of two edits make fourteen steps to take back, compared one by one.
      for (let time = 0; time < 14; time++) {
        document.Document_Undo();
        compare(document);
      }
    },
  ],
  [
    'text in the middle of its pages',
    p('title') + p(words) + p('', centred),
    (document) => {
      // The cursor stays behind what was typed, so the new paragraph begins with 'title' and the
      // next round goes on there. The last text is long, so that centring is also met on pages
      // that are full.
      for (const text of ['one', words.repeat(9), words.repeat(20)]) {
        type(document, 'title', text);
        compare(document);
        document.AddNewParagraph();
        compare(document);
      }
      for (let time = 0; time < 3; time++) {
        document.Document_Undo();
        compare(document);
      }
    },
  ],
  [
    'text behind a heading whose mark is hidden',
    p('one') + p('head', `${ten}<w:rPr><w:vanish/></w:rPr>`) + p(words.repeat(3)),
    (document) => {
      // A hidden mark lets the next paragraph go on in the line of the heading, so typing in one
      // of the two moves the other. The last text is longer than the heading itself.
      for (const [at, text] of [
        ['head', 'more '],
        ['some', 'new '],
        ['head', words],
      ] as const) {
        type(document, at, text);
        compare(document);
      }
      document.Document_Undo();
    },
  ],
  [
    'an equation with operators of ordinary text',
    `<w:p><m:oMath>${equation('', 'x')}${equation('<m:nor/>', '+2+')}</m:oMath>${run('y')}</w:p>`,
    nothing,
  ],
  ['the end of a section behind a text', p('one') + p('', columns), (document) => type(document, 'one', 'x')],
  [
    'the end of a section that gets text',
    p('one', '') + p('', columns) + p('two'),
    (document) => {
      goTo(document, 'two');
      // The empty paragraph that ends the section has no text to search for. One step left from
      // the start of 'two' leads to it.
      document.MoveCursorLeft(false, false);
      document.EnterText('three ');
    },
  ],
  [
    'columns that fit their text, when it goes',
    table([...Array.from({ length: 30 }, () => cells(p('a'), p(words))), cells(p('incomprehensibly'), p(words))]),
    (document) => {
      goTo(document, 'incom');
      // Takes 'incompreh' away and leaves 'ensibly'. The longest word of the first column stands
      // in the last of 31 rows, so the narrower column has to reach the rows on earlier pages too.
      for (let letter = 0; letter < 9; letter++) document.removeAtCursor(1, false);
    },
  ],
  [
    'columns that fit their text, when a style of the table makes that bold',
    table([cells(p('a1'), p('b1')), cells(p('a2'), p('b2'))]),
    (document) => {
      // Has to come first, since the style is looked up by its name below.
      document.Styles!.AddMissingStyles();
      goTo(document, 'a1');
      const made = document.onTarget('getCurrentTable')!;
      document.edit(0, () => made.Set_TableStyle(document.Styles!.GetStyleIdByName('Plain Table 1')));
    },
  ],
  [
    'columns that fit the number of a page',
    p('x', '<w:pageBreakBefore/>').repeat(10) + table([cells(`<w:p><w:r><w:pgNum/></w:r></w:p>`, p(words))]),
    nothing,
  ],
  [
    'a table of shares of its width in a cell',
    table([
      cells(
        table(
          [`<w:tc><w:tcPr><w:tcW w:w="4000" w:type="pct"/></w:tcPr>${p('a')}</w:tc>`],
          '<w:tblLayout w:type="fixed"/>',
        ) + p(''),
        p(words),
      ),
    ]),
    nothing,
  ],
  [
    'a frame with a drawing that reaches above it',
    `${p(words)}<w:p><w:pPr>${frame}</w:pPr>${run(words)}${square('-20pt')}</w:p>${p(words.repeat(3))}`,
    nothing,
  ],
  [
    'text above a frame that hangs from later text',
    p('one') + p('two') + p('three') + p(words, over) + p('four'),
    (document) => type(document, 'two', 'x'),
  ],
  [
    'text above a drawing that went to the next page with its line',
    p('top') +
      p(words.repeat(18)).replace(
        '</w:p>',
        `${square('0').replace('30pt', '70pt').replace('20pt', '45pt')}${run(words)}</w:p>`,
      ),
    (document) => type(document, 'top', 'x'),
  ],
  [
    'text that has given way to a drawing of later text, letter by letter',
    p(words.repeat(3)) +
      p(`anchor ${words.repeat(2)}`).replace('</w:p>', `${floating('margin-left:0;margin-top:-30pt')}</w:p>`) +
      p(words.repeat(2)),
    (document) => {
      // The drawing hangs 30 pt above its own paragraph and so pushes aside lines of this one,
      // which is laid out before it. Comparing after each letter shows whether the lines keep the
      // room they had made.
      for (let letter = 0; letter < 3; letter++) {
        type(document, 'some', 'x');
        compare(document);
      }
    },
  ],
  [
    'the label of a list that a paragraph has left, when that is accepted',
    p('one'),
    (document) => {
      // Only the second switch, which takes the paragraph out of the list, is tracked. It is
      // therefore the one change that is accepted at the end, and the label has to go with it.
      document.SwitchList('bullet');
      document.SetLocalTrackRevisions(true);
      document.SwitchList('bullet');
      document.SetLocalTrackRevisions(false);
      document.AcceptAllRevisionChanges();
    },
  ],
  [
    'the numbers below a line of a list that goes a level down, out of the list, and back',
    numbered('one') + numbered('two') + p('x') + numbered('three') + table([cells(numbered('four')), cells(p('y'))]),
    (document) => {
      // The labels are 1 to 4 at first. With 'two' a level down it reads '1.', while 'three'
      // becomes '2.' and 'four', in its cell, '3.'. The same two move up when 'two' leaves the
      // list altogether.
      goTo(document, 'two');
      document.SetListLevel(1);
      compare(document);
      document.SwitchList('number');
      compare(document);
      document.Document_Undo();
    },
  ],
  [
    'text that follows a triangle, when that is flipped',
    p(words.repeat(3)).replace('</w:p>', `${square('0')}</w:p>`),
    (document) => {
      const [triangle] = document.GetAllDrawingObjects();
      // Gives the corners (0, 0), (0, 21600) and (21600, 21600): a right-angled triangle whose
      // upright side is on the left until the flip puts it on the right.
      const outline = [0, 0, 21600].map((x, index) => ({ x, y: index ? 21600 : 0 }));
      document.edit(0, () => {
        triangle!.Set_WrappingType(WRAPPING_TYPE_TIGHT);
        triangle!.wrappingPolygon.setArrRelPoints(outline);
      });
      // An edit of its own, so that the flip starts from text already laid out around the
      // triangle.
      document.edit(0, () => triangle!.GraphicObj!.spPr!.xfrm!.setFlipH(true));
    },
  ],
  [
    'text below a box that becomes as high as its own text',
    `<w:p>${box('width:100pt;height:90pt', p('in the box')).replace('</v:rect>', '<w10:wrap type="topAndBottom"/></v:rect>')}${run(words)}</w:p>`,
    (document) => {
      // The box is 90 pt high but holds a single line, so it shrinks and the text below it has to
      // move up.
      const shape = document.GetAllDrawingObjects()[0]!.GraphicObj as CShape;
      document.edit(0, () => shape.setTextFitType(text_fit_Auto));
    },
  ],
  [
    'paragraphs that fields number, when one of them goes',
    p('x').repeat(3) + Array.from({ length: 10 }, (_, index) => autoNumbered(`numbered ${index}`)).join(''),
    (document) => {
      // The selection runs to the start of the next line, so 'numbered 0' goes with its field. The
      // other nine count one less, and the last of them changes from 10 to 9, which is also
      // narrower.
      goTo(document, 'numbered 0');
      document.MoveCursorDown(true);
      document.removeAtCursor(1, false);
    },
  ],
  [
    'indents inside and outside of a book, when their paragraph gets to another page',
    p('top') + p('x').repeat(13) + p(words.repeat(3), `<w:ind w:left="400" w:right="1500"/><w:mirrorIndents/>${ten}`),
    (document) => {
      // Mirrored indents change sides between odd and even pages. The longer text above sends the
      // paragraph over a page break, and the undo brings it back, so its lines have to be broken
      // anew both times.
      type(document, 'top', words.repeat(2));
      compare(document);
      type(document, 'top', words.repeat(6));
      compare(document);
      document.Document_Undo();
    },
  ],
  [
    'the number of a note, when the one before goes out of sight in a low row',
    table([
      `<w:trPr><w:trHeight w:val="300" w:hRule="exact"/></w:trPr><w:tc>${p('one')}${p('x').repeat(11)}${noted('low', 1)}</w:tc>`,
    ]) +
      p('x').repeat(40) +
      noted('two', 2),
    (document) => type(document, 'one', words.repeat(2)),
  ],
  [
    'a row that went on two pages with one that has become low enough for the first',
    table(
      [
        ...Array.from({ length: 20 }, () => cells(p('a'))),
        cells(p('kept', `<w:keepNext/>${ten}`) + p('b').repeat(7)),
        `<w:trPr><w:cantSplit/></w:trPr>${cells(p('long') + p('c').repeat(9))}`,
      ],
      '<w:tblLayout w:type="fixed"/>',
    ),
    (document) => {
      // Nine steps down lead from 'long' to the last 'c', so the deletion leaves one line of ten.
      // The row may not be split, and now it fits where it did not before.
      goTo(document, 'long');
      for (let line = 0; line < 9; line++) document.MoveCursorDown(true);
      document.removeAtCursor(1, false);
    },
  ],
  [
    'a floating table behind a page break',
    '<w:p><w:r><w:br w:type="page"/></w:r></w:p>' +
      table([cells(p('cell'), p('x'))], '<w:tblpPr w:vertAnchor="text" w:tblpX="1" w:tblpY="1"/>') +
      p('below'),
    (document) => {
      goTo(document, 'below');
      document.AddNewParagraph();
    },
  ],
  [
    'text that a frame comes to touch',
    p('framed', frame + ten) + p(words) + p('below'),
    (document) => {
      // A second line makes the frame higher, so that it reaches text which did not have to give
      // way to it before.
      goTo(document, 'framed');
      document.AddNewParagraph();
    },
  ],
];

// The history is global, so a test would otherwise start with that of the test before. This one
// belongs to no document and serves while a file is opened; after that, tests that edit put one
// for their document in its place.
beforeEach(() => setHistory(new CHistory(null)));

/**
 * The drawing is 30 pt wide and starts 30 pt left of the second column. With 10 pt between the
 * columns, 20 pt of it lie over the first, whose text is laid out earlier.
 */
const toOtherColumn = `${p(words.repeat(3))}<w:p><w:r><w:br w:type="column"/></w:r></w:p>${p('anchor').replace('</w:p>', `${besideColumn}</w:p>`)}`;
const inColumns = columns.replace('nextPage', 'continuous');
test.each([
  ['at the end', toOtherColumn, inColumns],
  ['before another section', toOtherColumn + p('', inColumns) + p('end'), section('<w:type w:val="continuous"/>')],
])('text of an earlier column flows around a drawing that reaches into it, %s', (_name, body, last) => {
  const document = openDocument(body, '', last);
  setHistory(new CHistory(document));
  const { Lines, Pages } = document.Content[0] as Paragraph;
  // Makes sure that the text had given way before the edit, as compare would also accept two
  // layouts that both ignore the drawing. The 20 pt that it covers are about 7 mm, so a line has
  // to end more than 5 before the edge.
  expect(Math.min(...Lines.map(({ Ranges }) => Ranges[0]!.XEnd))).toBeLessThan(Pages[0]!.XLimit - 5);
  type(document, 'some', 'x');
  compare(document);
});

/** Whether a line of the text runs into a drawing. */
const isCovered = (document: CDocument, { X, Y, PageNum, Extent: { W, H } }: ParaDrawing): boolean =>
  document
    .GetAllParagraphs({ All: true, Shapes: false })
    .some((paragraph) =>
      paragraph.Pages.some(
        ({ Y: top, StartLine, EndLine }, page) =>
          paragraph.GetAbsolutePage(page) === PageNum &&
          paragraph.Lines.slice(StartLine, EndLine + 1).some(
            ({ Top, Bottom, Ranges }) =>
              top + Bottom > Y + 0.1 &&
              top + Top < Y + H - 0.1 &&
              Ranges.some((range) => range.W > 0 && range.XVisible < X + W && range.XVisible + range.W > X),
          ),
      ),
    );

/**
 * The text is 9100 twentieths of a point wide. With gaps of 400, two columns are 217.5 pt wide and
 * three about 138.3 pt.
 */
const large = (columns: number): string =>
  `<w:sectPr><w:type w:val="continuous"/><w:pgSz w:w="11900" w:h="16800"/><w:pgMar w:top="1400" w:bottom="1400" w:left="1400" w:right="1400" w:header="0" w:footer="0"/><w:cols w:num="${columns}" w:space="400"/></w:sectPr>`;
/** A page with columns of equal height, and a drawing of one of its paragraphs. */
const beside = (columns: number, at: number, place: string): string =>
  Array.from({ length: 24 }, (_, index) =>
    p(words.repeat(4 + ((index * 7) % 5))).replace('</w:p>', index === at ? `${floating(place)}</w:p>` : '</w:p>'),
  ).join('') + p('end of the columns', large(columns));

// The drawing is 100 pt wide. Starting 60 pt left of its column, it crosses the gap of 20 pt and
// covers 40 pt of the one before. Starting 60 pt inside one of three columns, it ends at 160 pt,
// just past the next one's start at about 158.3 pt.
test.each([
  ['before', beside(2, 15, 'margin-left:-60pt;margin-top:0')],
  ['before, one of three', beside(3, 13, 'margin-left:-60pt;margin-top:0')],
  ['behind, in which its paragraph goes on', beside(3, 7, 'margin-left:60pt;margin-top:-100pt')],
])('text flows around a drawing that reaches into the column %s', (_name, body) => {
  const document = openDocument(body + p('end'), '', large(1));
  setHistory(new CHistory(document));
  const [drawing] = document.GetAllDrawingObjects();
  // Asked before and after the edit, since compare only tells that two layouts agree, not that the
  // text keeps clear of the drawing.
  expect(isCovered(document, drawing!)).toBe(false);
  type(document, 'some', 'x');
  compare(document);
  expect(isCovered(document, drawing!)).toBe(false);
});

test('a drawing stays where text has made room for it, when that sends its own paragraph to the next page', () => {
  // As wide as 240 pt, and 80 pt above its anchor, it pushes down the lines there, and with them
  // the paragraph it belongs to.
  const wide = square('-80pt').replace('margin-left:5pt', 'margin-left:0').replace('width:30pt', 'width:240pt');
  const document = openDocument(p('line').repeat(15) + p('anchor').replace('</w:p>', `${wide}</w:p>`));
  setHistory(new CHistory(document));
  const [drawing] = document.GetAllDrawingObjects();
  // The anchor is at index 15, behind fifteen paragraphs 'line'. The edits between the two calls
  // add no paragraph, so the index holds.
  const seen = (): unknown[] => [
    drawing!.PageNum,
    document.Content[15]!.GetAbsolutePage(0),
    isCovered(document, drawing!),
  ];
  // The drawing stays on page 0 although its paragraph has gone to page 1. If it followed, the
  // lines would move up, the anchor would fit again, and the layout would have no end to settle
  // on.
  expect(seen()).toEqual([0, 1, false]);
  type(document, 'line', 'x');
  compare(document);
  expect(seen()).toEqual([0, 1, false]);
  // Its page has room again when it goes elsewhere.
  document.edit(0, () => drawing!.Set_XY(drawing!.X, 60, drawing!.GetParagraph(), 0, true));
  compare(document);
});

test.each(cases)('%s', (_name, body, edit) => {
  const document = openDocument(body + p('end'), '', undefined, { footnotes, numbering });
  setHistory(new CHistory(document));
  edit(document);
  compare(document);
});

/**
 * Points to list 2, which the test below defines with a dash. Such a label is the same whatever
 * its count.
 */
const bullet = numbered('bullet').replace('w:numId w:val="1"', 'w:numId w:val="2"');
/**
 * Both cells of the first column hold an empty item, but the one that continues the merge is not
 * shown, so its number needs no place on a page.
 */
const merged = ['restart', 'continue'].map((kind) =>
  cells(numbered('').replace('<w:p>', `<w:tcPr><w:vMerge w:val="${kind}"/></w:tcPr><w:p>`), p('x')),
);
test.each([
  ['cells that are merged into others', p('one'), table(merged)],
  ['bullets', bullet, bullet],
])('a new line lays out no pages down to %s', (_name, first, last) => {
  // Nine pages that begin with a break of their own, so a line more on the first page moves
  // nothing on them.
  const pages = (p('page', `<w:pageBreakBefore/>${ten}`) + p('x')).repeat(9);
  const dash = '<w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/><w:lvlText w:val="-"/></w:lvl>';
  const lists = `<w:abstractNum w:abstractNumId="1">${dash}</w:abstractNum>${numbering}<w:num w:numId="2"><w:abstractNumId w:val="1"/></w:num>`;
  const document = openDocument(first + pages + last + p('end'), '', undefined, { numbering: lists });
  setHistory(new CHistory(document));
  document.CurPos.ContentPos = 0;
  document.Content[0]!.MoveCursorToEndPos(false);
  // Set after opening, so that the first layout of the document is not counted.
  const lay = vi.spyOn(document, 'Recalculate_Page');
  document.AddNewParagraph();
  while (document.FullRecalc.Continue) document.step();
  // There are about ten pages. Going down to the last list to renew its labels would lay out far
  // more than three.
  expect(lay.mock.calls.length).toBeLessThan(4);
});

test('labels of cells that were merged into others are no longer waited for', () => {
  const rows = [numbered('cell'), numbered('')].map((text) => cells(text, p('x')));
  const document = openDocument(numbered('one') + table(rows), '', undefined, { numbering });
  setHistory(new CHistory(document));
  goTo(document, 'cell');
  // Merging works on the selected cells, so the column is selected first. Its second cell holds an
  // empty item, which goes out of sight.
  document.EditTable('SelectTable', c_oKweTableSelectionType.Column);
  document.EditTable('MergeTableCells');
  goTo(document, 'one');
  document.AddNewParagraph();
  while (document.FullRecalc.Continue) document.step();
  expect(document.followNumbers()).toBeNull();
});

// The new line becomes item 1, and 'one' and 'two' have to turn from 1 and 2 into 2 and 3. The
// comparison sees this because labels are part of the places.
test('labels in the text box of a cell follow a new line', () => {
  const boxed = `<w:p>${box('width:100pt;height:60pt', numbered('one') + numbered('two'))}</w:p>`;
  const document = openDocument(table([cells(boxed, p('x'))]), '', undefined, { numbering });
  setHistory(new CHistory(document));
  goTo(document, 'one');
  document.AddNewParagraph();
  compare(document);
});

test('a new line lays out few pages, also after one that came before the layout had ended', () => {
  const document = openDocument(p('one') + (p('page', `<w:pageBreakBefore/>${ten}`) + p('x')).repeat(9));
  setHistory(new CHistory(document));
  document.CurPos.ContentPos = 0;
  document.Content[0]!.MoveCursorToEndPos(false);
  // Answers yes a single time when the layout asks whether to go on later, so that it stops with
  // pages left over. The check below makes sure that it did.
  vi.spyOn(document, 'IsContinueRecalculateOnTimer').mockReturnValueOnce(true);
  document.RecalculateFromStart();
  expect(document.FullRecalc.Continue).toBe(true);
  const lay = vi.spyOn(document, 'Recalculate_Page');
  // The first new line also has to finish the pages that were left over, so only the second count
  // is held to the limit.
  const counts = [1, 2].map(() => {
    lay.mockClear();
    document.AddNewParagraph();
    while (document.FullRecalc.Continue) document.step();
    return lay.mock.calls.length;
  });
  expect(counts[1]).toBeLessThan(4);
  // Some commands need all pages before they go on.
  vi.spyOn(document, 'IsContinueRecalculateOnTimer').mockReturnValueOnce(true);
  document.RecalculateFromStart();
  document.edit(0, () => {
    document.RecalculateAllAtOnce();
    // Cleared after the full layout within the same edit, so that only the pages for the new line
    // are counted.
    lay.mockClear();
    document.AddNewParagraph();
  });
  while (document.FullRecalc.Continue) document.step();
  expect(lay.mock.calls.length).toBeLessThan(4);
});

test.each([
  ['notes', noted('a', 1), noted('b', 2)],
  ['boxes', ...Array<string>(2).fill(`<w:p>${box('width:100pt;height:30pt', numbered('item'))}</w:p>`)],
])('lists in %s count anew when an item pages before is none any more', (_name, first, last) => {
  const document = openDocument(first + p('x').repeat(40) + last, '', undefined, {
    numbering,
    footnotes: footnotes.replaceAll(p('note'), numbered('item')),
  });
  setHistory(new CHistory(document));
  // The items stand in notes or boxes, so the paragraphs are gathered from all texts of the
  // document.
  const lines = document.getAllTexts().flatMap((text) => text.GetAllParagraphs({ All: true }, []));
  const items = lines.filter((line) => line.GetText().includes('item'));
  goInto(document, items[0]!);
  // Deleting backwards at the very start of an item takes it out of its list first. The item that
  // is left, forty lines further down, then has to read '1.' instead of '2.'.
  document.removeAtCursor(-1, false);
  while (document.FullRecalc.Continue) document.step();
  expect(items.map((item) => labelOf(document, item)).at(-1)).toBe('1.');
});

test('a table behind a page break that ended the text', () => {
  // No paragraph follows the page break, so the cursor at the end of the document stands right
  // behind it, where the table goes.
  const document = openDocument(`${p('one')}<w:p><w:r><w:br w:type="page"/></w:r></w:p>`);
  setHistory(new CHistory(document));
  document.MoveCursorToEndPos();
  document.AddTable(2, 2);
  compare(document);
  document.Document_Undo();
  compare(document);
});

test('a box that reaches down to the notes keeps its text', () => {
  const body = `<w:p>${box('width:100pt;height:190pt', p('line').repeat(18))}</w:p>${noted('one', 1)}`;
  const document = openDocument(body, '', undefined, { footnotes });
  setHistory(new CHistory(document));
  type(document, 'line', 'first ');
  document.RecalculateAllAtOnce();
  // A paragraph on more than one page would mean that the box was broken where the notes begin,
  // and its text divided.
  expect(document.GetAllParagraphs({ All: true }).filter((one) => one.GetPagesCount() > 1)).toEqual([]);
});

// The seed fixes both the text and the edits, so a failure comes back with the same number.
test.each([1, 2, 3, 4, 5, 6, 7, 8])('whatever a text holds and whatever is typed in it: %s', (seed) => {
  const { text, links } = write(
    seed,
    (author) => `${[1, 2, 3, 4].map(() => blocks(author)).join('')}<w:p>${drawing(author)}</w:p>`,
    placeRules,
  );
  const document = new CDocument();
  setHistory(new CHistory(document));
  const file = textFile({ body: text, links });
  new BinaryFileReader(document).Read(docxToBinary(file, { has: () => false, write: nothing }, nothing));
  document.RecalculateAllAtOnce(true);
  compare(document);
  const random = randomFrom(seed);
  // Takes any element with equal chance; the list must not be empty.
  const some = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const edits = [
    () => document.EnterText('some new text '),
    () => void document.AddNewParagraph(),
    () => void document.removeAtCursor(-1, false),
    () => void document.removeAtCursor(1, false),
    () => void document.Document_Undo(),
  ];
  for (let count = 8; count > 0; count--) {
    // The paragraphs are gathered anew in every round, because the edit before may have added or
    // removed some.
    goInto(document, some(document.GetAllParagraphs({ All: true })));
    some(edits)();
    compare(document);
  }
});

const spaced = (text: string, space: string): string => p(text, `<w:spacing ${space}/>`);
// These compare with the saved and reopened file, not with a second layout, which would use the
// same leftover values in the document and so agree with the first.
test.each<[name: string, body: string, edit: (document: CDocument) => void]>([
  [
    'an indent counted in letters, which are larger now',
    p('counted', '<w:ind w:firstLineChars="200"/>'),
    (document) => {
      // The indent counts hundredths of a letter, so 200 are two letters, and it has to grow with
      // the font size. The whole line is selected, as the format goes to the selection.
      goTo(document, 'counted');
      document.MoveCursorToEndOfLine(true);
      document.FormatText({ FontSize: 30 });
    },
  ],
  [
    'a paragraph that stood in a frame',
    p('over', over) + p('framed', frame),
    (document) => {
      goTo(document, 'framed');
      document.SetParagraphFramePr(null, true);
      document.RecalculateAllAtOnce(true);
    },
  ],
  [
    'the space below a control that has its first text',
    `<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>${spaced('fill me', 'w:after="600"')}</w:sdtContent></w:sdt>${spaced('below', 'w:before="500"')}`,
    (document) => type(document, 'fill me', 'x'),
  ],
  [
    'text behind a vertical cell where the code of a field was cut in two',
    table([
      `<w:tc><w:tcPr><w:textDirection w:val="tbRl"/></w:tcPr><w:p>${fieldChar('begin')}${run('code', '<w:b/>')}${fieldChar('separate')}${fieldChar('end')}</w:p></w:tc><w:tc>${p('beside')}</w:tc>`,
    ]),
    (document) => {
      goInto(document, document.GetAllParagraphs({ All: true })[0]!);
      // The cursor steps over codes.
      document.GetCurrentParagraph()!.CurPos.ContentPos = 1;
      // Parts the beginning of the field from its code. The undo has to join them again, so that
      // the cell and the text beside it stand as in the file.
      document.AddNewParagraph();
      document.Document_Undo();
    },
  ],
  [
    'a tab behind an indent that came by steps',
    p('stepped'),
    (document) => {
      document.SetDefaultTab(12.5);
      goTo(document, 'stepped');
      for (let step = 0; step < 3; step++) document.StepIndent(true);
      const tab = new CRunTab();
      document.addAtCursor(tab);
      // The tab starts at the indent and is one full stop wide, so the indent itself lies on a
      // stop, as at 37.5 with the next at 50.
      expect(tab.GetWidth()).toBeCloseTo(12.5, 1);
    },
  ],
])('%s, as in the file that is saved then', (_name, body, edit) => {
  const document = openDocument(body + p('end'));
  setHistory(new CHistory(document));
  edit(document);
  while (document.FullRecalc.Continue) document.step();
  expect(placesOf(document)).toEqual(placesOf(open(save(document))));
});

test('an empty box whose lines are not broken has its own width again when its first letter is taken back', () => {
  const document = openDocument(`<w:p>${box('width:100pt;height:60pt', '<w:p/>')}</w:p>`);
  setHistory(new CHistory(document));
  const shape = document.GetAllDrawingObjects()[0]!.GraphicObj as CShape;
  // Changes a copy, so that the properties being replaced keep their old values.
  shape.setBodyPr(Object.assign(shape.bodyPr!.createDuplicate(), { wrap: nTWTNone }));
  goInto(document, shape.textBoxContent!.GetFirstParagraph()!);
  const width = (): number => Math.round(shape.extX);
  const seen = [width()];
  document.EnterText('a');
  seen.push(width());
  document.Document_Undo();
  // The 100 pt are 35.28 mm, rounded to 35. With one letter the box is just as wide as that and
  // its margins, about 7, and the undo has to give back the width it had while empty.
  expect([...seen, width()]).toEqual([35, 7, 35]);
});

const indented = (look = ''): string =>
  `<w:p><w:pPr>${look}<w:ind w:firstLine="700"/></w:pPr>${run('one two three')}</w:p>`;
// Box and frame take their width from the text. If the indent of 700 twentieths of a point, 35 pt,
// were left out of it, the last word would no longer fit and a second line would appear.
test.each([
  ['a box', `<w:p>${box('mso-wrap-style:none', indented())}</w:p>`],
  [
    'a control there',
    `<w:p>${box('mso-wrap-style:none', `<w:sdt><w:sdtContent>${indented()}</w:sdtContent></w:sdt>`)}</w:p>`,
  ],
  ['a frame', indented('<w:framePr w:wrap="around" w:vAnchor="text" w:hAnchor="page" w:x="1000" w:y="100"/>')],
])('an indented first line stays whole in %s that is as wide as its text, in older documents too', (_place, body) => {
  // Settings without a compatibility mode make this count as an older document.
  const document = openDocument(`${body}<w:p/>`, '', undefined, { settings: '<w:compat/>' });
  const paragraphs = document.GetAllParagraphs({ All: true }) as Paragraph[];
  expect(paragraphs.find((one) => one.GetText().includes('two'))!.Lines).toHaveLength(1);
});

test('an indented first line in a cell of an older document makes its column no wider, in a control either', () => {
  const text = `<w:p><w:pPr><w:ind w:firstLine="700"/></w:pPr>${run('one')}</w:p>`;
  // The same paragraph once directly in a cell and once inside a control; the control must not
  // hide from the paragraph that it stands in a cell.
  const widths = [text, `<w:sdt><w:sdtContent>${text}</w:sdtContent></w:sdt><w:p/>`].map((cell) => {
    const table = `<w:tbl><w:tr><w:tc>${cell}</w:tc></w:tr></w:tbl><w:p/>`;
    const document = openDocument(table, '', undefined, { settings: '<w:compat/>' });
    return document.GetAllParagraphs({ All: true })[0]!.RecalculateMinMaxContentWidth().Max;
  });
  expect(widths[1]).toBe(widths[0]);
});
