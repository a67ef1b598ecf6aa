/*
 * Checks typing, deleting, selecting and moving the cursor in a document, mostly where several
 * paragraphs, a table or a drawing take part. A test builds a small document, often from a string
 * in which a slash parts paragraphs, a caret is the cursor and brackets hold the selection. It
 * then calls commands on the document and compares text, formatting or drawings with what is
 * expected. Many changes go through a helper that takes the action and a reader of the state, and
 * gives back what was read. Fonts are set up once and the history before each test; one test also
 * replaces the global image loader.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, edit, paragraphs, runsOf, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table as cellWith, p as line, openDocument, section } from '../../../tests/openedDocument.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { anchored, put, shape } from '../../../tests/wordDrawings.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { setImageLoader } from '../../common/base/globals.ts';
import { kwe_CImgProperty } from '../../common/format/interface/drawingProperties.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CGlobalImageLoader } from '../../common/images/CGlobalImageLoader.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import { applySettings } from '../../common/interaction/commands/applySettings.ts';
import type { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Shows the runs without cursor or selection, so it suits checks in which only the content counts.
 */
const texts = (document: CDocument): string => paragraphs(document).map(runsOf).join('/');

// Where the selection stops before a paragraph's mark, that paragraph stays: from [ab/cd]/ef the
// first line goes, the second is left empty, and ef keeps its own line. In a[b/cd/e]f the middle
// line is dropped and the ends become one, af. At the very start of the document there is no
// neighbour to join, so ^ab stays as it is.
test.each<[string, (document: CDocument) => void, string]>([
  ['ab^cd', (d) => d.AddNewParagraph(), 'ab/^cd'],
  ['ab^', (d) => d.AddNewParagraph(), 'ab/^'],
  ['ab/^cd', (d) => d.Remove(-1), 'ab^cd'],
  ['ab^/cd', (d) => d.Remove(1), 'ab^cd'],
  ['^ab', (d) => d.Remove(-1), '^ab'],
  ['a[b/cd/e]f', (d) => d.Remove(1), 'a^f'],
  ['a[b/cd/e]f', (d) => d.EnterText('xy'), 'axy^f'],
  ['a[b/cd/e]f', (d) => d.AddNewParagraph(), 'a/^f'],
  ['[ab/cd]/ef', (d) => d.Remove(-1), '^/ef'],
  ['ab/^/cd', (d) => d.Remove(1), 'ab/^cd'],
])('typing and deleting between paragraphs: %s', (source, action, expected) => {
  const document = documentOf(source);
  let after = '';
  edit(
    () => {
      action(document);
      // The cursor is read within the action, right behind the command, because the reader below
      // gives the text alone.
      after = shown(document);
    },
    () => texts(document),
  );
  expect(after).toBe(expected);
});

test.each([
  ['a cell', cellWith(line('1') + line('23')) + line('a')],
  ['a control', `<w:sdt><w:sdtPr/><w:sdtContent>${line('1') + line('23')}</w:sdtContent></w:sdt>`],
])('in place of a whole line in %s there is one new line, as elsewhere', (_, body) => {
  const document = openDocument(body);
  const lines = (): Paragraph[] => document.GetAllParagraphs({ All: true });
  const read = (): string[] => lines().map((one) => one.GetText({ ParaSeparator: '' }).trim());
  // The document's position is that of its cursor, so a paragraph has to be made current, with the
  // cursor at its start, before its position can be taken.
  const [first, second] = lines().map((one) => {
    one.MoveCursorToStartPos(false);
    one.Document_SetThisElementCurrent(false);
    return document.GetContentPosition();
  });
  // From the start of the first line to the start of the second, the selection holds 1 and its
  // paragraph mark, but nothing of 23.
  document.SetSelectionByContentPositions(first!, second!);
  edit(() => void document.AddNewParagraph(), read);
  // The emptied line serves as the new one. Ending a paragraph after the removal as well would
  // leave two empty lines before 23.
  expect(read().slice(0, 2)).toEqual(['', '23']);
  // Typing shows where the cursor went: to the start of the line below, not into the empty one.
  document.EnterText('x');
  expect(read().slice(0, 2)).toEqual(['', 'x23']);
});

test('a whole paragraph before a table leaves no line, but one between two tables does', () => {
  const document = doc([100, 100], p('a'), p('b'), table([20], [['1']]), p('c'), table([20], [['2']]), p('d'));
  const cut = (index: number): void => {
    document.SelectRange(index, index);
    document.Remove(1);
  };
  const blocks = (): string => document.Content.map((one) => one.GetText({ ParaSeparator: '' })?.trim()).join('/');
  // The blocks are a, b, table, c, table, d. The later one is cut first, so that index 1 still
  // means b afterwards. The line of c stays, empty, because the tables around it would otherwise
  // touch; b has a before it and goes with its mark.
  edit(() => cut(3), blocks);
  edit(() => cut(1), blocks);
  expect(blocks()).toBe('a/1//2/d');
});

test('what is typed behind a new link leaves the text, though the selection before it was empty', () => {
  const document = documentOf('a[b]c');
  // The step back shrinks the selection over b to nothing, between a and b. The link puts x there
  // and y comes behind it, while b must not be replaced: axybc.
  document.MoveCursorLeft(true);
  const link = new CHyperlinkProperty();
  link.put_Value('x');
  document.onTarget('AddHyperlink', link);
  document.EnterText('y');
  expect(paragraphs(document)[0]!.GetText({ ParaSeparator: '' })).toBe('axybc');
});

// The expected numbers count the drawings in each paragraph. With ab^/cd the drawing is behind b
// and stays in the first line. With ^ab/cd it is before a and moves down with that text, so the
// new empty line above has none.
test.each([
  ['follows', 'ab^/cd', 2, [1, 0, 0]],
  ['comes before', '^ab/cd', 0, [0, 1, 0]],
] as const)('a drawing beside the text stays with the line that a new one %s', (_, text, place, expected) => {
  const document = documentOf(text);
  const [first] = paragraphs(document);
  const drawing = anchored(shape('rect', 20, 10), 5, 5);
  put(first!, drawing, place);
  first!.MoveCursorToDrawing(drawing.GetId(), place === 2);
  const drawings = (): number[] => paragraphs(document).map((one) => one.GetAllDrawingObjects().length);
  edit(() => document.AddNewParagraph(), drawings);
  expect(drawings()).toEqual(expected);
});

test('a bookmark stays on its text when a line comes before that and a drawing beside it', () => {
  // Both marks carry the same id, which ties them together; only the start has the name.
  const [start, end] = ['Start w:name="sum"', 'End'].map((mark) => `<w:bookmark${mark} w:id="1"/>`);
  const document = openDocument(`<w:p>${start}<w:r><w:t>x</w:t></w:r>${end}</w:p>`);
  const [paragraph] = paragraphs(document);
  // Distance 0 is before the first letter, so the drawing comes ahead of x, and the paragraph is
  // then parted there.
  paragraph!.Set_ParaContentPos(paragraph!.placeAtDistance(0));
  paragraph!.Add(anchored(shape('rect', 20, 10), 5, 5));
  document.AddNewParagraph();
  document.updateBookmarks();
  const bookmarks = document.GetBookmarksManager();
  expect(bookmarks.GetBookmarkText(bookmarks.GetBookmarkByName('sum')!)).toBe('x');
});

/** The texts of the paragraphs, each behind a star for every drawing. */
const seenIn = (document: CDocument): string =>
  paragraphs(document)
    .map((one) => '*'.repeat(one.GetAllDrawingObjects().length) + one.GetText({ ParaSeparator: '' }))
    .join('/');

// Nobody sees that the selection begins or ends behind it.
test.each<[string, string, number, (document: CDocument) => unknown, string]>([
  ['goes with all of it', 'ab/[cd/]ef', 1, (document) => document.Remove(1), 'ab/ef'],
  ['stays where something is typed over that', 'ab/[cd/]ef', 1, (document) => document.EnterText('x'), 'ab/*x/ef'],
  ['stays when the line before it goes', '[ab/]cd', 1, (document) => document.Remove(1), '*cd'],
  ['stays when a part of the text beside it goes', 'a[b/c]d', 1, (document) => document.Remove(1), '*ad'],
])('a drawing beside the text at the start of a paragraph %s', (_, text, place, command, expected) => {
  const document = documentOf(text);
  const paragraph = paragraphs(document)[place]!;
  put(paragraph, anchored(shape('rect', 20, 10), 5, 5), 0);
  const [start, end] = paragraph.getSelectedRange();
  // Where the selection runs over the paragraph mark, its start is the edge near the drawing;
  // otherwise it is its end.
  const edge = paragraph.Selection_CheckParaEnd() ? start : end;
  // The drawing takes a place in the run, but the selection keeps its old numbers. One more puts
  // the edge behind the drawing, or, in a[b/c]d, behind c again.
  edge.Update2(edge.Get(1) + 1, 1);
  paragraph.selectRange(start, end);
  edit(
    () => command(document),
    () => seenIn(document),
  );
  expect(seenIn(document)).toBe(expected);
});

test.each<[string, string, (document: CDocument) => unknown, string]>([
  ['typed over whole', '[ab/]cd', (document) => document.EnterText('x'), '*x'],
  // The drawing takes the place of the last letter in the selection.
  ['removed in part', '[ab]cd', (document) => document.Remove(1), '*bcd'],
])(
  'a drawing stays with the text beside it that is %s, though the selection begins before it',
  (_, text, command, expected) => {
    const document = documentOf(text);
    const paragraph = paragraphs(document)[0]!;
    put(paragraph, anchored(shape('rect', 20, 10), 5, 5), 0);
    // Starts the selection at the very beginning of the paragraph, so that the drawing lies inside
    // it.
    paragraph.selectRange(paragraph.Get_StartPos(), paragraph.getSelectedRange()[1]);
    command(document);
    // Looks at the first paragraph only; what becomes of cd in the next one is not compared here.
    expect('*'.repeat(paragraph.GetAllDrawingObjects().length) + paragraph.GetText({ ParaSeparator: '' })).toBe(
      expected,
    );
  },
);

// With the cursor at the end, the word cd goes and the drawing is left alone in its line. At the
// start there is no word before the cursor in this paragraph, so it joins the one above.
test.each([
  ['at the end of its paragraph', 'MoveCursorToEndPos', 'ab/*'],
  ['at the start', 'MoveCursorToStartPos', '*abcd'],
] as const)('a drawing beside the text stays when the word before the cursor goes %s', (_, move, expected) => {
  const document = documentOf('ab/cd^');
  const paragraph = paragraphs(document)[1]!;
  put(paragraph, anchored(shape('rect', 20, 10), 5, 5), 0);
  paragraph[move](false);
  // The last argument asks for a whole word instead of one letter.
  document.Remove(-1, false, false, false, true);
  expect(seenIn(document)).toBe(expected);
});

test('what is typed over several paragraphs looks like the first', () => {
  const document = documentOf('[ab/cd]');
  paragraphs(document)[0]!.Set_Align(align_Center);
  document.EnterText('xy');
  // One entry in the list also proves that a single paragraph is left.
  expect(paragraphs(document).map(({ Pr }) => Pr.Jc)).toEqual([align_Center]);
  expect(texts(document)).toBe('xy');
});

test('a heading stays one when it joins a page break', () => {
  const document = documentOf('^ab');
  document.addPageBreak();
  // Index 1 is the paragraph with ab, behind the break. The upper one holds nothing but the break
  // and counts as empty when they join, so the formatting of the lower one wins.
  paragraphs(document)[1]!.Set_Align(align_Center);
  document.Remove(-1);
  expect(paragraphs(document).map(({ Pr }) => Pr.Jc)).toEqual([align_Center]);
});

test('a text of a slide that is all deleted begins again like its first line', () => {
  const document = documentOf('[ab/cd/ef]');
  // This flag makes the difference: of three paragraphs the middle one is dropped, and the two
  // that are left are empty, so they join with the look of the first. Without it, the first would
  // go and the last would stay with its own alignment.
  document.bPresentation = true;
  paragraphs(document)[0]!.Set_Align(align_Center);
  document.Remove(1);
  expect(paragraphs(document).map(({ Pr }) => Pr.Jc)).toEqual([align_Center]);
  expect(texts(document)).toBe('');
});

// Digits and signs before the first letter don't decide, as in the row with 1. in front. Text that
// already begins with Latin letters sets no direction, which reads as undefined.
test.each([
  ['^', 'שלום a', true],
  ['[ab]', '1. שלום', true],
  ['ab^', 'שלום', undefined],
  ['^', 'a שלום', undefined],
])('the first letter says which way a text runs: %s', (source, text, isRtl) => {
  const document = documentOf(source);
  const direction = (): unknown => paragraphs(document).map(({ Pr }) => Pr.Bidi);
  edit(() => document.EnterText(text), direction);
  expect(direction()).toEqual([isRtl]);
});

test.each(['select', 'erase', 'track', 'keep'])('a text runs as it is written in place of one that did: %s', (way) => {
  const document = openDocument('<w:p><w:pPr><w:bidi/></w:pPr><w:r><w:t>שלום</w:t></w:r></w:p>'.repeat(3));
  document.SetLocalTrackRevisions(way === 'track');
  for (const paragraph of paragraphs(document)) {
    paragraph.Document_SetThisElementCurrent(false);
    // The old text stays behind the cursor here, so the paragraph must keep its direction, unlike
    // in the other ways.
    if (way === 'keep') paragraph.MoveCursorToStartPos(false);
    else if (way !== 'erase') {
      paragraph.SelectAll(1);
      document.Selection.Use = true;
      // A selection inside the paragraph is not enough: the document needs its own, from and to
      // this paragraph, for the typed text to replace it.
      document.Selection.StartPos = document.Selection.EndPos = paragraph.Index;
    } else {
      paragraph.MoveCursorToEndPos(false);
      // Four steps back, one for each letter of the word.
      for (let letter = 0; letter < 4; letter++) document.Remove(-1);
    }
    document.EnterText('abc');
  }
  const directions = (): boolean[] => paragraphs(document).map((one) => one.isRtlDirection());
  expect(directions()).toEqual(Array(3).fill(way === 'keep'));
  // Only the tracked way has something to reject, which brings the old direction back. In the
  // others the result stays as it was.
  document.RejectAllRevisionChanges(true);
  expect(directions()).toEqual(Array(3).fill(way === 'keep' || way === 'track'));
});

// A sign before a run marks it as running from right to left. The stop that ends a Hebrew
// paragraph runs that way even behind Excel, but in v2.5 and a.b more Latin text or digits follow,
// and the stop runs with them.
test.each([
  ['שלום Excel.', ['<שלום ', 'Excel', '<.']],
  ['שלום v2.5 a.b', ['<שלום ', 'v2', '.5 a', '.b']],
  ['שלום Excel. שלום', ['<שלום ', 'Excel', '<. שלום']],
  ['see שלום.', ['see ', '<שלום', '.']],
])('what ends a typed paragraph runs as that does, and not as its last word: %s', (text, expected) => {
  const document = documentOf('^');
  for (const letter of text) document.EnterText(letter);
  const runs: string[] = [];
  paragraphs(document)[0]!.CheckRunContent((run) => {
    // Runs of blanks alone are left out, and false lets the walk go on to the next run.
    if (run.GetText().trim()) runs.push((run.Pr.RTL ? '<' : '') + run.GetText());
    return false;
  });
  expect(runs).toEqual(expected);
});

test.each([
  ['as that does', '', [true, false, true]],
  ['like its style, which runs from right to left', '<w:bidi/>', [true, true, true]],
])('a text that goes on in another script runs %s', (_, look, expected) => {
  // The direction is set in the default paragraph style, so in the second row the line that begins
  // with a Latin letter still runs from right to left.
  const styles = `<w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/><w:pPr>${look}</w:pPr></w:style>`;
  const document = openDocument('<w:p/>', '', section(), { styles });
  document.EnterText('שלום');
  document.AddNewParagraph();
  document.EnterText('a שלום');
  document.AddNewParagraph();
  document.EnterText('שלום');
  expect(paragraphs(document).map((one) => one.isRtlDirection())).toEqual(expected);
});

test('the look of a text goes on behind empty lines', () => {
  const document = documentOf('[ab]');
  document.AddToParagraph(new ParaTextPr({ Bold: true }));
  document.MoveCursorToEndOfLine();
  for (let count = 2; count > 0; count--) document.AddNewParagraph();
  document.EnterText('x');
  // Nothing stands between the two slashes, as the middle line has no text, yet x is bold like ab.
  expect(texts(document)).toBe('b:ab//b:x');
});

test('formatting goes to every selected paragraph', () => {
  const document = documentOf('a[b/cd/e]f');
  const result = edit(
    () => {
      document.AddToParagraph(new ParaTextPr({ Bold: true }));
      document.SetParagraphAlign(align_Center);
    },
    () => [texts(document), ...paragraphs(document).map(({ Pr }) => Pr.Jc)],
  );
  // Bold covers the selected letters alone and parts the runs at a and f, while the alignment goes
  // to the whole of each paragraph that the selection touches.
  expect(result).toEqual(['a|b:b/b:cd/b:e|f', align_Center, align_Center, align_Center]);
});

test('the cursor goes through the document by letters and by lines, with its column', () => {
  const document = documentOf('abc^def/x/abcdef');
  document.RecalculateCurPos(true, true);
  const steps = [shown(document)];
  while (document.MoveCursorDown()) steps.push(shown(document));
  while (document.MoveCursorUp()) steps.push(shown(document));
  // The line with x is too short for the column of the cursor, which stops at its end there. The
  // column is still remembered, so the next step lands behind abc again, both down and up.
  expect(steps).toEqual([
    'abc^def/x/abcdef',
    'abcdef/x^/abcdef',
    'abcdef/x/abc^def',
    'abcdef/x^/abcdef',
    'abc^def/x/abcdef',
  ]);
  let count = 0;
  document.MoveCursorToStartPos();
  while (document.MoveCursorRight()) count++;
  // There are 6 + 1 + 6 letters, and two more steps lead from one paragraph to the next.
  expect(count).toBe(15);
});

test('the selection grows over paragraphs and shrinks back, and a click is found again', () => {
  const document = documentOf('ab^/cd/ef');
  const selected: (string | null)[] = [];
  for (const direction of [1, 1, -1, -1, -1]) {
    if (direction > 0) document.MoveCursorRight(true);
    else document.MoveCursorLeft(true);
    selected.push(document.GetSelectedText(false, { ParaSeparator: '/' }));
  }
  // The selection is anchored behind b. The first step takes in the paragraph mark, the second c;
  // the third and fourth give them back, and the fifth turns the selection round to cover b.
  expect(selected).toEqual(['/', '/c', '/', '', 'b']);
  document.MoveCursorToXY(50, paragraphs(document)[2]!.Pages[0]!.Y + 1);
  expect(document.CurPos.ContentPos).toBe(2);
});

test('pictures come in as large as they are, and no larger than their column', () => {
  const document = documentOf('ab^cd');
  const images = [
    { Image: { width: 96, height: 48 }, src: 'small.png' },
    { Image: null, src: 'missing.png' },
    { Image: { width: 960, height: 480 }, src: 'wide.png' },
    { Image: { width: 960, height: 9600 }, src: 'tall.png' },
  ];
  const sizes = edit(
    () => document.AddImages(images),
    () =>
      document.GetAllDrawingObjects().map(({ Extent }) => [Extent.W, Extent.H].map((side) => Math.round(side * 10))),
  );
  // In tenths of a millimetre. 96 pixels are 25.4 mm, which fits. 960 by 480 would be 254 mm wide
  // and is cut to the room of 100, with half that height. 960 by 9600 is bound by the height of
  // 100, which leaves a width of 100 * 254 / 2540 = 10. The entry without an image adds nothing.
  expect(sizes).toEqual([
    [254, 127],
    [1000, 500],
    [100, 1000],
  ]);

  const inCell = doc([100, 100], table([30, 70], [['a', 'b']]), p('below'));
  inCell.RecalculateAllAtOnce(true);
  inCell.MoveCursorToStartOfDocument();
  // Only the wide picture goes in, which would be 254 mm broad without a limit.
  inCell.AddImages(images.slice(2, 3));
  expect(inCell.GetAllDrawingObjects()[0]!.Extent.W).toBeLessThan(30);
});

// The values are percentages of the new picture. The frame is 200 by 100 and the picture square,
// so at full height it fills half the width, and the frame spans 200 percent of it: 0 to 200 at
// the left, -50 to 150 centered, -100 to 100 at the right.
test.each([
  ['left', align_Left, 0, 200],
  ['centered', align_Center, -50, 150],
  ['right', align_Right, -100, 100],
])('a picture in the place of a broader one stands where its %s line does', (_how, alignment, left, right) => {
  const document = documentOf('^');
  paragraphs(document)[0]!.Set_Align(alignment);
  document.AddImages([{ Image: { width: 200, height: 100 }, src: 'old.png' }]);
  // Stands for a picture that has already come, under the same name as the new address, so that
  // its size of 90 by 90 is known at once.
  const map_image_index = { 'new.png': { ready: { naturalWidth: 90, naturalHeight: 90 } } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as unknown as CGlobalImageLoader);
  const picture = document.GetAllDrawingObjects()[0]!.GraphicObj as CImageShape;
  picture.recalculate();
  applySettings([picture], Object.assign(new kwe_CImgProperty(), { ImageUrl: 'new.png' }));
  expect(picture.getBlipFill()!.srcRect).toMatchObject({ l: left, t: 0, r: right, b: 100 });
});

// The room is 100. At the start the picture shares the first line with its indent, 100 - 10 = 90.
// Behind words it moves to a further line, which the indent of the first doesn't narrow.
test.each([
  ['at the start of a paragraph', '^ab', 90],
  ['behind its words', 'ab^', 100],
])('a picture %s has room beside the indent of its line', (_where, text, width) => {
  const document = documentOf(text);
  paragraphs(document)[0]!.Set_Ind({ FirstLine: 10 });
  document.AddImages([{ Image: { width: 960, height: 480 }, src: 'wide.png' }]);
  expect(document.GetAllDrawingObjects()[0]!.Extent.W).toBeCloseTo(width);
});

test.each([
  ['removed', (document: CDocument) => document.Remove(1), 'rest'],
  ['written over', (document: CDocument) => document.EnterText('new'), 'new/rest'],
])('a chapter that ends with a table is %s as a whole', (_how, act, expected) => {
  const document = doc([100, 100], p('head'), p('text'), table([40, 40], [['a', 'b']]), p('rest'));
  edit(
    () => {
      // Selects head, text and the table, but not rest. The table at the end has no text to join
      // with, so removing must also take the emptied line of head, while typing keeps that line
      // for the new text.
      document.SelectRange(0, 2);
      act(document);
    },
    () => texts(document),
  );
  expect(texts(document)).toBe(expected);
});
