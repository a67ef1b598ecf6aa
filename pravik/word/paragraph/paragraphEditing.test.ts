/*
 * Drives paragraphs as a user would, by typing, deleting, cursor keys, clicks and selections, and
 * compares what is left as short strings, distances or coordinates. `paragraphOf` turns a marked
 * string into runs with a cursor or a selection, and `shown` turns a paragraph back into such a
 * string, so a case reads as before and after. Places are given as distances from the start of the
 * paragraph, which do not depend on how the text is cut into runs. Tests with links, fields,
 * equations or bookmarks open WordprocessingML instead and mostly act through the document. In a
 * `TextFlow`, `layOut` has to run before lines or coordinates are read.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { TextFlow } from '../../../tests/textFlow.ts';
import { anchored, put, shape } from '../../../tests/wordDrawings.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { Paragraph } from './Paragraph.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** A paragraph from text with marks: `|` between runs, `^` for the cursor, `[` and `]` around the selection. */
function paragraphOf(source: string): Paragraph {
  const flow = new TextFlow();
  const paragraph = flow.add('');
  // A mark is stored as the letters in earlier runs plus those so far in its own. For `a[b|c|d]e`
  // the `[` comes after one letter and gets 1; the `]` comes after the three letters of two full
  // runs and the `d`, and gets 4.
  const marks: Record<string, number> = {};
  let count = 0;
  source.split('|').forEach((part, index) => {
    const run = paragraph.createRun();
    let text = '';
    for (const letter of part) {
      if ('^[]'.includes(letter)) marks[letter] = count + text.length;
      else text += letter;
    }
    run.AddText(text);
    count += text.length;
    paragraph.AddToContent(index, run);
  });
  flow.layOut();
  // Compared with undefined because 0 is a real place: a source that begins with `^` puts the
  // cursor at the very start. A source may also have no cursor at all.
  const cursor = marks['^'];
  if (cursor !== undefined) paragraph.Set_ParaContentPos(paragraph.placeAtDistance(cursor));
  // A source with `[` must also have `]`, since its place is used unchecked. The two may enclose
  // nothing.
  if (marks['['] !== undefined)
    paragraph.selectRange(paragraph.placeAtDistance(marks['[']), paragraph.placeAtDistance(marks[']']!));
  return paragraph;
}

/** The text with the cursor or the selection in it. */
function shown(paragraph: Paragraph): string {
  // The empty separator keeps the paragraph's end from adding to the text. Distances are used as
  // string indexes below, which fits as long as each letter takes one UTF-16 unit, as the ones in
  // these sources do.
  const text = paragraph.GetText({ ParaSeparator: '' });
  if (!paragraph.Selection.Use) {
    const at = paragraph.distanceOf(paragraph.Get_ParaContentPos());
    return `${text.slice(0, at)}^${text.slice(at)}`;
  }
  // The range comes in text order, whichever end moved last: extending backwards past the anchor
  // still shows as `a[b]cd`.
  const [start, end] = paragraph.getSelectedRange().map((place) => paragraph.distanceOf(place)) as [number, number];
  return `${text.slice(0, start)}[${text.slice(start, end)}]${text.slice(end)}`;
}

// The first argument of `Remove` is the direction, and a true fifth one takes a word. Backwards,
// one code point goes at a time, so an accent or a vowel sign leaves before its letter. Forwards,
// the letter goes with all that is joined to it: Delete before the conjunct at the start of
// `क्षमा` takes three code points at once. The sources with `|` show that a border between runs
// does not count as a step.
test.each<[string, (paragraph: Paragraph) => void, string]>([
  ['ab^c', (p) => p.AddText('xy'), 'abxy^c'],
  ['^', (p) => p.AddText('new'), 'new^'],
  ['ab^|cd', (p) => p.Remove(-1), 'a^cd'],
  ['ab|^cd', (p) => p.Remove(-1), 'a^cd'],
  ['ab^|cd', (p) => p.Remove(1), 'ab^d'],
  ['^ab', (p) => p.Remove(-1), '^ab'],
  ['ab^', (p) => p.Remove(1), 'ab^'],
  ['a[b|c|d]e', (p) => p.Remove(1), 'a^e'],
  ['[abc]', (p) => p.Remove(-1), '^'],
  ['one two^ three', (p) => p.Remove(-1, false, false, false, true), 'one ^ three'],
  ['one ^two three', (p) => p.Remove(1, false, false, false, true), 'one ^three'],
  ['xe\u0301^', (p) => p.Remove(-1), 'xe^'],
  ['x^e\u0301y', (p) => p.Remove(1), 'x^y'],
  ['का^', (p) => p.Remove(-1), 'क^'],
  ['^काम', (p) => p.Remove(1), '^म'],
  ['^क्षमा', (p) => p.Remove(1), '^मा'],
  ['दि^ल्ली', (p) => p.Remove(1), 'दि^'],
  ['स्त्री^', (p) => p.Remove(-1), 'स्त्र^'],
  ['स्त्र^', (p) => p.Remove(-1), 'स्त्^'],
])('typing and deleting: %s', (source, action, expected) => {
  const paragraph = paragraphOf(source);
  let cursor = '';
  // The cursor is noted inside the action, straight after the change, so it is the place that the
  // action itself left. The text is read by the second function.
  edit(
    () => {
      action(paragraph);
      cursor = shown(paragraph);
    },
    () => paragraph.GetText({ ParaSeparator: '' }),
  );
  expect(cursor).toBe(expected);
});

test.each([-1, 1])('a word goes without the drawing that floats from it (%i)', (direction) => {
  const paragraph = paragraphOf(direction < 0 ? 'one two^' : 'one ^two');
  put(paragraph, anchored(shape('rect', 10, 10), 0, 0), 5);
  // Brings the cursor behind everything again after the drawing was put in, so that word and
  // drawing both lie before it when deleting backwards.
  if (direction < 0) paragraph.MoveCursorToEndPos(false);
  const read = (): unknown => [paragraph.GetText({ ParaSeparator: '' }), paragraph.GetAllDrawingObjects().length];
  // Both directions lead to the same result: the letters of `two` are gone, `one ` keeps its
  // space, and the one drawing is still in the paragraph.
  expect(edit(() => paragraph.Remove(direction, false, false, false, true), read)).toEqual(['one ', 1]);
});

const bold = new ParaTextPr({ Bold: true });

// In the expected runs, `b:` marks a bold one. Runs are cut at the edges of the selection but not
// joined: `a[b|cd|e]f` ends up with three bold runs side by side, while `[abc]` needs no cut.
// Without a selection the whole word `abcdef` is taken, up to the space and the comma, and the
// cursor stays inside it.
test.each([
  ['ab[cd]ef', 'ab|b:cd|ef', 'ab[cd]ef'],
  ['a[b|cd|e]f', 'a|b:b|b:cd|b:e|f', 'a[bcde]f'],
  ['[abc]', 'b:abc', '[abc]'],
  ['no abcd^ef, no', 'no |b:abcdef|, no', 'no abcd^ef, no'],
])('formatting what is selected, or the word around the cursor: %s', (source, runs, selection) => {
  const paragraph = paragraphOf(source);
  let after = '';
  const result = edit(
    () => {
      paragraph.Add(bold);
      after = shown(paragraph);
    },
    () => runsOf(paragraph),
  );
  expect([result, after]).toEqual([runs, selection]);
});

// A stop stands before each word, and punctuation with its space counts as one: in `one two,
// three` the stops after 4 are 7, before the comma, and 9, behind its space. Several spaces are
// passed together, so `a  b` goes from 0 to 3. The run border at 3 in the first source makes no
// stop.
test.each([
  ['one| two, three', [0, 4, 7, 9, 14]],
  ['a  b', [0, 3, 4]],
])('the cursor goes word by word: %s', (source, stops) => {
  const paragraph = paragraphOf(`^${source}`);
  const places: number[] = [];
  // The place is noted before each move, so the list begins with the start. The move that fails at
  // the end adds nothing, which keeps the last stop from appearing twice.
  do places.push(paragraph.distanceOf(paragraph.Get_ParaContentPos()));
  while (paragraph.MoveCursorRight(false, true));
  expect(places).toEqual(stops);
  // Starts from where the way forward ended. Adding in front puts the places in rising order, so
  // both lists can be compared with the same stops.
  const back: number[] = [];
  do back.unshift(paragraph.distanceOf(paragraph.Get_ParaContentPos()));
  while (paragraph.MoveCursorLeft(false, true));
  expect(back).toEqual(stops);
});

// The long lines have 37 letters and the short one 5, and each line break counts as one. Column 22
// of the third line is therefore 44 + 22 = 66, and the middle line can only offer its end, 38 + 5
// = 43. The way back up must return to 22, not to column 5, so the column has to outlive the short
// line.
test('up and down keep their column, also through a short line', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 60, YLimit: 1000 });
  const paragraph = flow.add('The quick brown fox jumps over it all\nshort\nThe quick brown fox jumps over it all');
  flow.layOut();
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(22));
  paragraph.RecalculateCurPos(true, true);
  const columns: number[] = [];
  const read = (): void => void columns.push(paragraph.distanceOf(paragraph.Get_ParaContentPos()));
  read();
  while (paragraph.MoveCursorDown()) read();
  while (paragraph.MoveCursorUp()) read();
  expect([paragraph.Lines.length, columns]).toEqual([3, [22, 43, 66, 43, 22]]);
});

test('right-to-left text: the caret stands at the right of a letter that it comes before', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 100, YLimit: 1000 });
  const mixed = flow.add('ab \u05d0\u05d1\u05d2 cd');
  const rtl = flow.add('\u05d0\u05d1\u05d2', ({ Pr }) => (Pr.Bidi = true));
  const blanks = flow.add('ab    ');
  flow.layOut();
  const caretAt = (paragraph: Paragraph, distance: number): number => {
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
    return paragraph.GetCalculatedCurPosXY().X;
  };
  // The Hebrew letters have the distances 3 to 5. The caret before a letter stands at the side
  // where reading begins, so it moves left from 3 to 5, though the distance grows. Before the `c`,
  // at 7, it is right of the whole Hebrew word again.
  const columns = [0, 1, 2, 3, 4, 5, 6, 7, 8].map((distance) => caretAt(mixed, distance));
  expect(columns[3]).toBeGreaterThan(columns[4]!);
  expect(columns[4]).toBeGreaterThan(columns[5]!);
  expect(columns[7]).toBeGreaterThan(columns[3]!);
  // A paragraph that runs from right to left begins at the right limit of the page, which is 100
  // here, and its end is the leftmost place.
  expect(caretAt(rtl, 0)).toBeCloseTo(100, 0);
  expect(caretAt(rtl, 3)).toBeLessThan(caretAt(rtl, 2));
  // A click on each of these places leads back to it.
  for (const paragraph of [mixed, rtl, blanks]) {
    // The filter drops distances that a short paragraph does not have: the three Hebrew letters
    // leave only 1. In `blanks`, 4 and 5 stand among the spaces at the end of the line, where a
    // click has to find its place too.
    for (const distance of [1, 4, 5].filter((one) => one < paragraph.distanceOf(paragraph.Get_EndPos()))) {
      paragraph.MoveCursorToXY(caretAt(paragraph, distance), paragraph.Pages[0]!.Y + 2);
      expect(paragraph.distanceOf(paragraph.Get_ParaContentPos())).toBe(distance);
    }
  }
});

test('wherever somebody clicks on a text, the cursor stands beside letters with all their marks', () => {
  const paragraph = paragraphOf('ภูมิ दिल्ली');
  const places = new Set<number>();
  // Steps this small meet each letter several times, and the range reaches beyond the end of the
  // text, as the last expected place is 11.
  for (let x = 0; x < 20; x += 0.1) {
    paragraph.MoveCursorToXY(x, paragraph.Pages[0]!.Y + 2);
    places.add(paragraph.distanceOf(paragraph.Get_ParaContentPos()));
  }
  // The missing distances would part a letter from its marks: 1 and 3 in the Thai word, 6 and 8 to
  // 10 in the Hindi one. A set keeps the order of insertion, so this also checks that places only
  // grow from left to right.
  expect([...places]).toEqual([0, 2, 4, 5, 7, 11]);
});

test('the end of a line is where the line runs to', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 60, YLimit: 1000 });
  const words = 'אבג דהו '.repeat(12);
  const ends = [flow.add(words), flow.add(words, ({ Pr }) => (Pr.Bidi = true))];
  flow.layOut();
  const caretAtEnd = (paragraph: Paragraph): number => {
    paragraph.Set_ParaContentPos(paragraph.Get_StartPos());
    paragraph.MoveCursorToEndOfLine();
    return paragraph.GetCalculatedCurPosXY().X;
  };
  // Dividing by the width of 60 and rounding gives 1 near the right edge and 0 near the left one.
  // The same Hebrew letters end at the right in a left-to-right paragraph and at the left in a
  // right-to-left one, so the paragraph decides and not the letters.
  expect(ends.map((paragraph) => Math.round(caretAtEnd(paragraph) / 60))).toEqual([1, 0]);
});

const fieldMark = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
/**
 * A whole complex field: begin, instruction, separator, result, end. Only the result `12` is text
 * to see; the other parts are places where a cursor could seem to stand still.
 */
const field = `${fieldMark('begin')}<w:r><w:instrText>REF x</w:instrText></w:r>${fieldMark('separate')}${run('12')}${fieldMark('end')}`;

// In the first case the end of one run and the start of the next have the same distance but may
// lie on different lines, so the line is noted along with the X.
test.each([
  ['where another run begins the next line', `${run('several short words ')}${run('w'.repeat(30), '<w:b/>')}`],
  ['beside a field', `${run('a')}${field}${run('b')}`],
])('the cursor goes back over the places that it came over: %s', (_name, runs) => {
  const [paragraph] = openDocument(`<w:p>${runs}</w:p>`).Content as [Paragraph];
  const placesOn = (move: () => boolean): string[] => {
    const places: string[] = [];
    do {
      const { X, Internal } = paragraph.RecalculateCurPos()!;
      places.push(`${X.toFixed(1)} in line ${Internal.Line}`);
    } while (move());
    return places;
  };
  paragraph.MoveCursorToStartPos();
  const there = placesOn(() => paragraph.MoveCursorRight());
  expect(placesOn(() => paragraph.MoveCursorLeft()).reverse()).toEqual(there);
  // No place may occur twice, or a key press would have seemed to do nothing.
  expect(new Set(there).size).toBe(there.length);
});

test('a selection covers what it holds, also where directions mix', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 100, YLimit: 1000 });
  const paragraph = flow.add('ab \u05d0\u05d1\u05d2 cd');
  flow.layOut();
  const stretches = (from: number, to: number): number => {
    paragraph.selectRange(paragraph.placeAtDistance(from), paragraph.placeAtDistance(to));
    return paragraph.getSelectionRects(0).length;
  };
  // From 0 to 4 the selection holds `ab `, its space included, and the first Hebrew letter. That
  // letter stands at the far right of its word, so the two letters not selected lie between and
  // two rectangles are needed. From 4 to 6 the letters are neighbours, and an empty range has no
  // rectangle.
  expect([stretches(0, 9), stretches(0, 4), stretches(4, 6), stretches(3, 3)]).toEqual([1, 2, 1, 0]);
});

test('a selection of large right-to-left text ends where the text does, however wide its mark is', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 100, YLimit: 1000 });
  const paragraph = flow.add('\u05d0\u05d1\u05d2', ({ Pr }) => (Pr.Bidi = true));
  // Only the paragraph mark is made large. Its width must not push the selection beyond the right
  // limit of 100, where the text begins.
  paragraph.GetParaEndRun()!.Pr.FontSize = 72;
  flow.layOut();
  paragraph.SelectAll();
  const { X, W } = paragraph.getSelectionRects(0)[0]!;
  expect(X + W).toBeCloseTo(100, 3);
});

test('a selection begins where its first letter does and ends where its last one does, whichever way they run', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 100, YLimit: 1000 });
  const paragraph = flow.add('\u05d0\u05d1 12 \u05d2', ({ Pr }) => (Pr.Bidi = true));
  flow.layOut();
  // Gives the side where the first selected letter begins and the side where the last one ends, in
  // reading direction. For Hebrew the second number is thus the smaller one, for digits the
  // larger.
  const edges = (start: number, end: number): [begin: number, end: number] => {
    paragraph.selectRange(paragraph.placeAtDistance(start), paragraph.placeAtDistance(end));
    const { Start, End } = paragraph.GetSelectionBounds()!;
    return [Start.X, End.X + End.W];
  };
  const [start, endOfLetter] = edges(0, 1);
  expect(start).toBeCloseTo(100, 3);
  expect(endOfLetter).toBeLessThan(start);
  // The first digit stands left of the second one, and both left of the letters before them.
  const [digit, endOfDigit] = edges(3, 4);
  expect(digit).toBeLessThan(endOfDigit);
  // The range from 1 to 4 begins with a Hebrew letter and ends with a digit. Its start must be
  // where the first letter ended and its end where the first digit ended, so each edge follows the
  // direction of its own letter.
  expect(edges(1, 4)).toEqual([endOfLetter, endOfDigit]);
});

test('a selection that ends where a paragraph begins is shown to end there, wherever the cursor was', () => {
  const paragraph = paragraphOf('one two^');
  const start = paragraph.placeAtDistance(0);
  paragraph.selectRange(start, start);
  // The cursor is still at 7, behind `two`, while the empty selection is at 0. The bounds have to
  // come from the selection, and removing it must show the cursor where it was.
  expect(paragraph.GetSelectionBounds()!.End).toMatchObject({ X: paragraph.Lines[0]!.Ranges[0]!.XVisible, W: 0 });
  paragraph.RemoveSelection();
  expect(shown(paragraph)).toBe('one two^');
});

test('brackets open towards what they hold, whichever way that and the text around it run', () => {
  // Records glyphs instead of painting them. They are sorted by X afterwards, because the order of
  // drawing need not be the order on the line.
  class Glyphs extends CGraphicsBase {
    readonly drawn: [x: number, glyph: number][] = [];
    override tg(glyph: number, x: number): void {
      this.drawn.push([x, glyph]);
    }
  }
  const glyphsOf = (text: string, Bidi: boolean): number[] => {
    const flow = new TextFlow();
    const paragraph = flow.add(text, ({ Pr }) => Object.assign(Pr, { Bidi }));
    flow.layOut();
    const glyphs = new Glyphs();
    paragraph.Draw(0, glyphs);
    return glyphs.drawn.sort(([x], [otherX]) => x - otherX).map(([, glyph]) => glyph);
  };
  // Plain left-to-right text gives the glyphs to compare with. Around a Hebrew letter the leftmost
  // glyph must be the opening bracket and the rightmost the closing one in both paragraph
  // directions. In the right-to-left paragraph this means that each bracket is drawn with the
  // glyph of its counterpart.
  const [opening, closing, more] = glyphsOf('()>', false);
  for (const isBackward of [false, true]) {
    const glyphs = glyphsOf('(\u05d0)', isBackward);
    expect([glyphs[0], glyphs.at(-1)]).toEqual([opening, closing]);
  }
  // Between a digit and a Hebrew letter in a left-to-right paragraph the sign follows the
  // paragraph. It stays second from the left and is not mirrored.
  expect(glyphsOf('5>\u05d0', false)[1]).toBe(more);
});

test('Thai lines end with words, also with those that were parts of words while they were typed', () => {
  const flow = new TextFlow({ X: 0, Y: 0, XLimit: 12, YLimit: 1000 });
  const paragraph = flow.add('รัก');
  const run = paragraph.Content[0] as ParaRun;
  for (const letter of 'สามัคคีไทยนี้รักสงบ') {
    // Laying out before each letter makes the paragraph meet every half-typed word. Line ends
    // found for such a part must not survive once the next letters change where the word ends.
    flow.layOut();
    run.AddText(letter, run.Content.length);
  }
  flow.layOut();
  const lines: string[] = paragraph.Lines.map(() => '');
  // All the text is in one run, so the index in it is also the distance in the paragraph. Each
  // letter is added to the line where it was laid out.
  for (const [at, letter] of run.Content.entries())
    lines[paragraph.Get_ParaPosByContentPos(paragraph.placeAtDistance(at)).Line] += String.fromCodePoint(
      letter.GetCodePoint(),
    );
  expect(lines).toEqual(['รัก', 'สามัคคี', 'ไทยนี้รัก', 'สงบ']);
});

test('keys extend the selection, and without it the cursor goes to its end', () => {
  const paragraph = paragraphOf('ab^cd');
  const steps: string[] = [];
  for (const [direction, isExtending] of [
    [1, true],
    [1, true],
    [-1, true],
    [-1, true],
    [-1, true],
    [1, false],
  ] as const) {
    paragraph.moveCursor(direction, isExtending, false);
    steps.push(shown(paragraph));
  }
  // The anchor stays at 2. On the way back the selection shrinks to `ab[]cd`, which is empty but
  // still in use, and then grows to the other side. The last step does not extend and ends the
  // selection at its right edge, 2.
  expect(steps).toEqual(['ab[c]d', 'ab[cd]', 'ab[c]d', 'ab[]cd', 'a[b]cd', 'ab^cd']);
});

// Letters are taken from the start of the paragraph up to the end of the selection, so `w[or]d`
// gives `wor`. A space before that end, as in `[word mo]re`, leaves only the first letter, just as
// without a selection. Borders between runs are kept in the new paragraph: `w|or`.
test.each([
  ['w^ord more', 'w', 'ord more'],
  ['[wor]d more', 'wor', 'd more'],
  ['w[or]d more', 'wor', 'd more'],
  ['[word mo]re', 'w', 'ord more'],
  ['[w|or]d', 'w|or', 'd'],
])('the letters of %s that become a drop cap', (source, letters, rest) => {
  const paragraph = paragraphOf(source);
  const dropCap = paragraph.createLike();
  const textPr = paragraph.Split_DropCap(dropCap);
  expect([runsOf(dropCap), paragraph.GetText({ ParaSeparator: '' })]).toEqual([letters, rest]);
  expect(textPr?.FontSize).toBeGreaterThan(0);
});

test('the first letter is selected', () => {
  const paragraph = paragraphOf('  wor^d');
  // The elements are evaluated in order, so the second and third see the selection made by the
  // first. The check fails although only `w` is selected, because the two spaces before it count
  // as well.
  expect([paragraph.SelectFirstLetter(), shown(paragraph), paragraph.CheckSelectionForDropCap()]).toEqual([
    true,
    '  [w]ord',
    false,
  ]);
});

test.each([
  ['w:hyperlink', 'w:anchor="x"', ''],
  ['w:sdt', '', 'w:sdtContent'],
])('the cursor goes into an equation in a %s, and a fraction there is removed', (name, attributes, inner) => {
  const letter = (text: string): string => `<m:r><m:t>${text}</m:t></m:r>`;
  const fraction = `<m:f><m:num>${letter('b')}</m:num><m:den>${letter('c')}</m:den></m:f>`;
  const equation = `<m:oMath>${letter('a')}${fraction}</m:oMath>`;
  const content = inner ? `<${inner}>${equation}</${inner}>` : equation;
  const document = openDocument(`<w:p><${name} ${attributes}>${content}</${name}><w:r><w:t>y</w:t></w:r></w:p>`);
  const [paragraph] = paragraphs(document);
  paragraph!.MoveCursorToEndPos(false);
  // The keys below go through the document, so it has to know that its cursor is in this
  // paragraph.
  paragraph!.SetThisElementCurrent(false);
  document.MoveCursorLeft();
  document.MoveCursorLeft();
  // The first Backspace only selects the fraction, so the text is unchanged and a selection is in
  // use. The second one removes it and leaves `ay`.
  const texts = [1, 2].map(() => {
    document.removeAtCursor(-1, false);
    return [paragraph!.GetText({ ParaSeparator: '' }), document.IsSelectionUse()];
  });
  expect(texts).toEqual([
    ['a b/cy', true],
    ['ay', false],
  ]);
});

test('an equation at the start of a paragraph goes with the text behind it, and comes back', () => {
  const letter = (text: string): string => `<m:r><m:t>${text}</m:t></m:r>`;
  const fraction = `<m:f><m:num>${letter('a')}</m:num><m:den>${letter('b')}</m:den></m:f>`;
  const document = openDocument(`<w:p><m:oMath>${fraction}</m:oMath><w:r><w:t>xy</w:t></w:r></w:p>`);
  const [paragraph] = paragraphs(document);
  const equations = (): number => paragraph!.Content.filter(({ Type }) => Type === para_Math).length;
  document.MoveCursorToStartOfDocument();
  const start = paragraph!.Get_StartPos();
  paragraph!.selectRange(start, paragraph!.placeAtDistance(3));
  // `selectRange` was called on the paragraph, so the document's own selection is switched on by
  // hand before it replaces the text.
  document.Selection.Use = true;
  document.EnterText('z');
  // The selection covers the equation and the `x`. The count shows that no emptied equation is
  // left behind, which the text alone could not tell.
  expect([paragraph!.GetText({ ParaSeparator: '' }), equations()]).toEqual(['zy', 0]);
  document.Document_Undo();
  expect([paragraph!.GetText({ ParaSeparator: '' }), equations()]).toEqual(['a/bxy', 1]);
});

test('entries of the index and hidden text stay when a word beside them goes, or a line is written over', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const entry = `${sign('begin')}<w:r><w:instrText>XE "valve"</w:instrText></w:r>${sign('end')}`;
  const document = openDocument(`<w:p>${run('Beta', '<w:vanish/>')}${run('one valve')}${entry}</w:p>`);
  document.MoveCursorToEndPos(false);
  // The cursor is behind the index entry, which shows nothing, so the word to its left is `valve`.
  // The entry between them has to stay.
  document.removeAtCursor(-1, true);
  document.MoveCursorToStartOfDocument();
  document.removeAtCursor(1, true);
  expect(document.GetText({ ParaSeparator: '' })).toBe('Beta');
  document.EnterText('two');
  document.SelectAll();
  document.EnterText('three');
  // Only `two` is replaced. The hidden `Beta` may end up on either side of the new text, so both
  // orders are accepted.
  expect(document.GetText({ ParaSeparator: '' })).toMatch(/^(?:Betathree|threeBeta)$/);
  expect(document.getAllFields().map((field) => field.InstructionLine)).toEqual(['XE "valve"']);
  // Here the entry cuts the word `valve` in two. Replacing the word must take both halves and
  // still keep the field between them.
  const parted = openDocument(`<w:p>${run('val')}${entry}${run('ve')}</w:p>`);
  parted.MoveCursorToStartOfDocument();
  parted.ReplaceCurrentWord(0, 'tap');
  expect([parted.GetText({ ParaSeparator: '' }), parted.getAllFields().length]).toEqual(['tap', 1]);
});

test('a field whose code alone is hidden goes as a whole when its line is written over', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const code = '<w:r><w:rPr><w:vanish/></w:rPr><w:instrText>REF a</w:instrText></w:r>';
  const document = openDocument(`<w:p>${sign('begin')}${code}${sign('separate')}${run('one')}${sign('end')}</w:p>`);
  document.SelectAll();
  document.EnterText('two');
  document.SelectAll();
  // Counts the elements that are left instead of reading the text, since field characters would
  // not show there. Three are expected, the letters of `two`; a remaining piece of the field would
  // raise the number.
  const left = paragraphs(document)[0]!
    .getSelectedParts()
    .flatMap(({ run: { Content }, from, to }) => Content.slice(from, to));
  expect(left.filter((element) => !element.IsParaEnd())).toHaveLength(3);
});

test('a link goes with all that it held, be it a text and an equation', () => {
  const letter = '<m:r><m:t>a</m:t></m:r>';
  const equation = `<m:oMath><m:f><m:num>${letter}</m:num><m:den>${letter}</m:den></m:f></m:oMath>`;
  const link = `<w:hyperlink w:anchor="x"><w:r><w:t>link</w:t></w:r>${equation}</w:hyperlink>`;
  const document = openDocument(`<w:p>${link}<w:r><w:t>xy</w:t></w:r></w:p>`);
  document.SelectAll();
  document.EnterText('z');
  expect(paragraphs(document)[0]!.Content.every((item) => item.IsRun())).toBe(true);
});

test('what is typed after Shift and an arrow stands beside a bookmark without a text', () => {
  const document = openDocument('<w:p><w:bookmarkStart w:id="1" w:name="here"/><w:bookmarkEnd w:id="1"/></w:p>');
  document.MoveCursorUp(true);
  document.EnterText('a');
  expect(document.GetText({ ParaSeparator: '' })).toBe('a');
});

test('what is written before a link that begins its paragraph looks like the link’s text, and is none of it', () => {
  const link = `<w:hyperlink w:anchor="x"><w:r><w:rPr><w:b/><w:u w:val="single"/></w:rPr><w:t>link</w:t></w:r></w:hyperlink>`;
  const document = openDocument(`<w:p>${link}${run('xy')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  document.EnterText('A');
  document.EnterText(' ');
  const [paragraph] = paragraphs(document);
  // The new run is bold like the link but lacks its underline, and both typed pieces share that
  // one run. It stands outside the link, whose own text is still `link`.
  expect(runsOf(paragraph!)).toBe('b:A |bu:link|xy');
  expect(paragraph!.Content.filter((item) => !item.IsRun()).map((item) => paragraph!.textOfItem(item))).toEqual([
    'link',
  ]);
});

// One Backspace takes one letter, and what is typed next goes back into the link. With `N or`
// behind the last letter only `N` does: the rest, ` or`, joins the run of `xy`. The first four
// letters of the expected text are thus the link's text in all three rows.
test.each([
  ['first', 1, 'N', 'Nink|xy'],
  ['last', 4, 'N', 'linN|xy'],
  ['last', 4, 'N or', 'linN| orxy'],
])('a link keeps its %s letter that is typed anew, and no more', (_which, steps, typed, expected) => {
  const document = openDocument(`<w:p><w:hyperlink w:anchor="x">${run('link')}</w:hyperlink>${run('xy')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < steps; step++) document.MoveCursorRight(false, false);
  document.removeAtCursor(-1, false);
  document.EnterText(typed);
  const [paragraph] = paragraphs(document);
  const link = paragraph!.Content.find((item) => !item.IsRun())!;
  expect([runsOf(paragraph!), paragraph!.textOfItem(link)]).toEqual([expected, expected.slice(0, 4)]);
});

// Four steps select just the link, five also the space behind it, and in both cases the whole new
// text becomes the link's. Six steps also take the `n` of `next`, so the selection holds other
// text than the link and its space, and the link is gone.
test.each([
  [4, 'new text', 'new text| next', 'new text'],
  [5, 'new text ', 'new text |next', 'new text '],
  [6, 'new text ', 'new text |ext', undefined],
])('a text in place of a link stays in it, though the space behind it was selected, too: %i', (...row) => {
  const [selected, typed, expected, linked] = row;
  const next = '<w:r><w:t xml:space="preserve"> next</w:t></w:r>';
  const document = openDocument(`<w:p><w:hyperlink w:anchor="x">${run('link')}</w:hyperlink>${next}</w:p>`);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < selected; step++) document.MoveCursorRight(true, false);
  document.EnterText(typed);
  const [paragraph] = paragraphs(document);
  const link = paragraph!.Content.find((item) => !item.IsRun());
  expect([runsOf(paragraph!), link && paragraph!.textOfItem(link)]).toEqual([expected, linked]);
});

test('what goes on behind a corrected link stands behind the letters that are marked as removed, too', () => {
  const mark = '<w:bookmarkStart w:id="0" w:name="m"/><w:bookmarkEnd w:id="0"/>';
  const document = openDocument(`<w:p><w:hyperlink w:anchor="x">${run('link')}</w:hyperlink>${mark}${run('xy')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < 4; step++) document.MoveCursorRight(false, false);
  // From here on the `k` is not taken out but marked as removed, and so still lies between `lin`
  // and what is typed. Accepting the changes at the end drops it, and the link must then hold
  // `linN` without the ` or`.
  document.SetGlobalTrackRevisions(true);
  document.removeAtCursor(-1, false);
  document.EnterText('N or');
  document.SetGlobalTrackRevisions(false);
  const [paragraph] = paragraphs(document);
  document.AcceptAllRevisionChanges();
  expect(paragraph!.textOfItem(paragraph!.Content.find((item) => !item.IsRun())!)).toBe('linN');
});

test.each<[what: string, steps: number, selected: number, typed: string, link: string | undefined]>([
  ['its last letter typed anew', 6, 0, 'N or', 'linN'],
  ['another text', 2, 4, 'new text', 'new text'],
  ['nothing left', 2, 4, '', undefined],
  ['a text in place of all around it', 1, 5, 'new', undefined],
])('a link that is written as a field is like any other: %s', (_what, steps, selected, typed, expected) => {
  const char = (type: string): string => `<w:r><w:rPr><w:b/></w:rPr><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = '<w:r><w:instrText>HYPERLINK "http://a.example"</w:instrText></w:r>';
  const field = char('begin') + code + char('separate') + run('link') + char('end');
  const document = openDocument(`<w:p>${run('a-')}${field}${run('xy')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < steps; step++) document.MoveCursorRight(false, false);
  for (let step = 0; step < selected; step++) document.MoveCursorRight(true, false);
  // A row without a selection removes the letter before the cursor, and one with nothing to type
  // removes the selection. In the other rows the typed text itself replaces what is selected.
  if (!selected || !typed) document.removeAtCursor(-1, false);
  document.EnterText(typed);
  const [paragraph] = paragraphs(document);
  expect(paragraph!.GetAllFields()[0]?.GetFieldValueText()).toBe(expected);
  document.EnterText(' z');
  // The field's own characters are bold while its text and the text around it are not. What is
  // typed afterwards must not take its look from those characters.
  expect(document.GetCalculatedTextPr()?.Bold).toBe(false);
});

// Sizes in the file are half-points, so the link's 40 is 20 points and the mark's 30 is 15. A mark
// that only names a language has no font of its own, and the link's size carries on. Colour and
// superscript are not carried over in any row.
test.each([
  ['', 20],
  ['<w:lang w:val="de-DE"/>', 20],
  ['<w:sz w:val="30"/>', 15],
])('text behind a link that ends a paragraph goes on in its font, unless the mark %s has one', (mark, size) => {
  const look = '<w:color w:val="0000FF"/><w:sz w:val="40"/><w:vertAlign w:val="superscript"/>';
  const own = `<w:pPr><w:rPr>${mark}</w:rPr></w:pPr>`;
  const document = openDocument(`<w:p>${own}<w:hyperlink w:anchor="x">${run('link', look)}</w:hyperlink></w:p>`);
  document.MoveCursorToEndPos();
  document.EnterText(' z');
  const { FontSize, Color, VertAlign } = document.GetCurrentParagraph(true)!.getCurrentRun()!.Pr;
  expect([FontSize, Color, VertAlign]).toEqual([size, undefined, undefined]);
});

test('a word that a phone composes in place of a whole link is its text', () => {
  const document = openDocument(`<w:p><w:hyperlink w:anchor="x">${run('link')}</w:hyperlink>${run('xy')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < 4; step++) document.MoveCursorRight(true, false);
  document.Begin_CompositeInput();
  // Each call replaces the text composed so far with a longer one, as an array of code points.
  // Only the last, `new`, may remain, and it has to be inside the link that was selected at the
  // start.
  for (const text of ['n', 'ne', 'new']) document.Replace_CompositeText(Array.from(text, (one) => one.codePointAt(0)!));
  document.End_CompositeInput();
  const [paragraph] = paragraphs(document);
  const link = paragraph!.Content.find((item) => !item.IsRun())!;
  expect([runsOf(paragraph!), paragraph!.textOfItem(link)]).toEqual(['new|xy', 'new']);
});
