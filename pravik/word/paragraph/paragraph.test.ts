/*
 * Sets text in a TextFlow of known width and height and compares what layout leaves in the
 * paragraph: its Lines, their Ranges and its Pages. The usual order is to make the flow, add
 * paragraphs with their formatting, set obstacles, then call layOut, since the records are read
 * only after that. The last tests need no flow to be laid out: they look at the metrics of one
 * line, the steps of the cursor and the binary form of a paragraph.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { TextFlow } from '../../../tests/textFlow.ts';
import {
  align_Center,
  align_Distributed,
  align_Justify,
  align_Right,
  linerule_Auto,
  linerule_Exact,
} from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParaLineMetrics } from './layout/lineRecords.ts';
import { Paragraph } from './Paragraph.ts';
import { CParagraphSearchPos } from './search/CParagraphSearchPos.ts';

// Line ends and widths below depend on measured letters, so the fonts must be there before the
// first test.
beforeAll(useFontPack);

/**
 * The space at the end keeps words apart when the text is repeated. The first 60 characters end in
 * the middle of "from", which is enough for two lines in the narrow flows below.
 */
const pangram =
  'The quick brown fox jumps over the lazy dog and runs away from a very-long-hyphenated-word that does not fit. ';

/** The lines of a paragraph: where each part begins, and its text. */
const lines = (paragraph: Paragraph): string[] =>
  paragraph.Lines.map(({ Ranges }, line) =>
    Ranges.map(({ XVisible }, range) => `${XVisible.toFixed(0)} ${paragraph.getTextInLineRange(line, range)}`).join(
      '|',
    ),
  );

test('words go to the next line, and compounds break behind a hyphen', () => {
  const flow = new TextFlow({ X: 20, Y: 10, XLimit: 80, YLimit: 1000 });
  const paragraph = flow.add(pangram);
  flow.layOut();
  // The column is 60 wide, from 20 to 80, so each line starts at 20. "very-long-" still fits in
  // the second line and keeps its hyphen, while "hyphenated-word" moves on.
  expect(lines(paragraph)).toEqual([
    '20 The quick brown fox jumps over the lazy ',
    '20 dog and runs away from a very-long-',
    '20 hyphenated-word that does not fit. ',
  ]);
});

// These are no-break spaces, so the amount counts as one word: it moves down whole, with its
// currency sign, instead of filling the first line.
test.each(['\u00a0', '\u2007', '\u202f'])('an amount whose thousands are parted by "%s" stays in one line', (gap) => {
  const flow = new TextFlow({ X: 20, Y: 10, XLimit: 80, YLimit: 1000 });
  const paragraph = flow.add(`The quick brown fox costs them 1${gap}250${gap}000${gap}€`);
  flow.layOut();
  expect(lines(paragraph)).toEqual(['20 The quick brown fox costs them ', `20 1${gap}250${gap}000${gap}€`]);
});

test('text stands left and right of an object, and a word that fits nowhere is broken', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 60, YLimit: 1000 });
  const around = flow.add('The quick brown fox jumps over the lazy dog');
  const long = flow.add('Donaudampfschifffahrtsgesellschaftskapitänsmützenabzeichenverleihungsurkunde');
  // The obstacle parts the first line into two ranges, one from 0 to 20 and one starting at 35. It
  // ends at 3, so the second line has the full width again.
  flow.obstacles = [{ X0: 20, X1: 35, Y0: 0, Y1: 3 }];
  flow.layOut();
  expect(lines(around)).toEqual(['0 The quick |35 brown fox jumps ', '0 over the lazy dog']);
  expect(lines(long)).toEqual(['0 Donaudampfschifffahrtsgesellschaftskapit', '0 änsmützenabzeichenverleihungsurkunde']);
});

test('a paragraph stands left, right, in the middle or at both edges', () => {
  const edges = [undefined, align_Right, align_Center, align_Justify, align_Distributed].map((alignment) => {
    const flow = new TextFlow({ X: 0, Y: 0, XLimit: 50, YLimit: 1000 });
    // Undefined leaves the alignment unset, which must give the same result as text at the left.
    const { Lines } = flow.add(pangram.slice(0, 60), ({ Pr }) => (Pr.Jc = alignment));
    flow.layOut();
    const { XVisible, XEndVisible, W } = Lines[0]!.Ranges[0]!;
    // The three answers are: moved off the left edge, equal margins, and ending at the right edge.
    // For centred text the start is (50 - W) / 2, so twice the start plus W gives 50.
    return [XVisible > 0.1, Math.abs(XVisible * 2 + W - 50) < 0.1, Math.abs(XEndVisible - 50) < 0.1];
  });
  // Justified and distributed lines end at 50 but fail the test for equal margins, so W is not the
  // stretched width.
  expect(edges).toEqual([
    [false, false, false],
    [true, false, true],
    [true, true, false],
    [false, false, true],
    [false, false, true],
  ]);
});

test.each(['均等割付', '山田 花子'])('the last letter of the evenly spread "%s" stands at the edge', (text) => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 50, YLimit: 1000 });
  const paragraph = flow.add(text, ({ Pr }) => (Pr.Jc = align_Distributed));
  flow.layOut();
  const letters = (paragraph.Content[0] as ParaRun).Content;
  const widths = letters.slice(0, text.length).map((letter) => letter.GetWidthVisible());
  // Added space goes behind a letter. The last one must have none, so its visible width is the
  // plain width, taken here from the first letter because these letters are equally wide.
  expect(widths.at(-1)).toBeCloseTo(letters[0]!.GetWidth(), 3);
  expect(widths.reduce((sum, width) => sum + width)).toBeCloseTo(50, 1);
});

test('spaces between words in alphabets stay as they are where those of East Asian text get another width', () => {
  const widthOf = (text: string, isBalanced: boolean): number => {
    const flow = new TextFlow({ X: 0, Y: 0, XLimit: 100, YLimit: 1000 });
    // The setting is replaced on the paragraph itself, so the same text can be measured with and
    // without it.
    const paragraph = flow.add(text, (one) => (one.IsBalanceSingleByteDoubleByteWidth = () => isBalanced));
    flow.layOut();
    return paragraph.Lines[0]!.Ranges[0]!.W;
  };
  // Curly quotes and Vietnamese letters with marks are the hard cases, as they must not count as
  // East Asian text. Only the last text may change its width.
  const differ = ['“Yes” and', 'Tiếng Việt nề nếp', '中 国'].map(
    (text) => widthOf(text, true) !== widthOf(text, false),
  );
  expect(differ).toEqual([false, false, true]);
});

test('a field between words in alphabets leaves the spaces beside it as they are', () => {
  const field = `<w:fldSimple w:instr="REF a">${run('3')}</w:fldSimple>`;
  const widths = ['', '<w:balanceSingleByteDoubleByteWidth/>'].map((setting) => {
    const document = openDocument(`<w:p>${run('clause ')}${field}${run(' applies')}</w:p>`, setting);
    return (document.Content[0] as Paragraph).Lines[0]!.Ranges[0]!.W;
  });
  // The widths must be exactly equal: the field's result between the two runs must not make the
  // spaces next to it count as East Asian.
  expect(widths[1]).toBe(widths[0]);
});

test('spacing around a paragraph and between its lines', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 60, YLimit: 1000 });
  const plain = flow.add(pangram.slice(0, 60));
  const spaced = flow.add(pangram.slice(0, 60), ({ Pr }) => {
    Object.assign(Pr.Spacing, { Before: 5, After: 2, Line: 2, LineRule: linerule_Auto });
  });
  const last = flow.add('end');
  flow.layOut();
  // The plain paragraph starts at 0 and has two lines, so half of its bottom is the height of one
  // line.
  const height = plain.Pages[0]!.Bounds.Bottom / 2;
  // Two lines at double spacing take four heights, and the space before and after lies within the
  // bounds: 5 + 4 * height + 2.
  expect(spaced.Pages[0]!.Bounds.Bottom - spaced.Pages[0]!.Bounds.Top).toBeCloseTo(5 + 4 * height + 2, 1);
  expect(last.Pages[0]!.Y).toBeCloseTo(spaced.Pages[0]!.Bounds.Bottom, 5);
});

test('exact spacing takes from the space around the text before it takes from the text', () => {
  const metrics = Object.assign(new CParaLineMetrics(), { Ascent: 4, Descent: 1, TextAscent: 3.5, TextDescent: 0.9 });
  const paraPr = new CParaPr();
  Object.assign(paraPr.Spacing, { Line: 3.528, LineRule: linerule_Exact });
  expect(metrics.Recalculate_LineGap(paraPr, 3.5, 0.9)).toBe(0);
  // The line has 5 in all, of which the text needs 3.5 + 0.9 = 4.4. Dropping the space around the
  // text is not enough for 3.528, so both parts shrink by 3.528 / 4.4: 3.5 becomes 2.806 and 0.9
  // becomes 0.722.
  expect([metrics.Ascent, metrics.Descent].map((value) => value.toFixed(3))).toEqual(['2.806', '0.722']);
});

test('lines that have no room go to the next page', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 60, YLimit: 10 });
  const paragraph = flow.add(pangram.repeat(2));
  expect(flow.layOut()).toBe(3);
  // Both line numbers are inclusive: a height of 10 holds two lines, so six lines take three
  // pages.
  expect(paragraph.Pages.map(({ StartLine, EndLine }) => [StartLine, EndLine])).toEqual([
    [0, 1],
    [2, 3],
    [4, 5],
  ]);
});

test('the cursor goes through a paragraph letter by letter, and from run to run', () => {
  const paragraph = new TextFlow().add('ab');
  const run = paragraph.createRun();
  run.AddText('cd');
  paragraph.AddToContent(1, run);
  paragraph.Set_ParaContentPos(paragraph.Get_StartPos());
  const places: string[] = [];
  // The walk ends when no place is found to the right, so the result of that last search is not
  // recorded.
  for (let place = paragraph.Get_StartPos(), isFound = true; isFound; ) {
    places.push(place.Data.slice(0, place.Depth).join());
    const search = new CParagraphSearchPos();
    isFound = paragraph.Get_RightPos(search, place, false);
    place = search.Pos;
  }
  // There is no "1,0": the end of the first run and the start of the second are the same place for
  // the cursor, and a step must move past a letter.
  expect(places).toEqual(['0,0', '0,1', '0,2', '1,1', '1,2']);
});

test('a paragraph travels whole', () => {
  const paragraph = new TextFlow().add('some text');
  paragraph.TextId = 7;
  paragraph.Pr.Jc = align_Center;
  const writer = new CMemory();
  paragraph.Write_ToBinary2(writer);
  const reader = new FT_Stream2(writer.GetData(), writer.GetCurPosition());
  // The writer puts a number in front that Read_FromBinary2 does not read itself. Without this
  // step, all later values would be read from the wrong position.
  reader.GetLong();
  const copy = new Paragraph();
  copy.Read_FromBinary2(reader);
  // The copy takes over the Id as well, and a ParaId that was not set must come back as null, not
  // as a number.
  expect([copy.Id, copy.Pr.Jc, copy.ParaId, copy.TextId]).toEqual([paragraph.Id, align_Center, null, 7]);
  expect((copy.Content[0] as ParaRun).GetText()).toBe('some text');
});
