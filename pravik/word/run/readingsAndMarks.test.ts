/*
 * Draws small documents and compares where letters, the readings above or beside them and their
 * emphasis marks come to stand; further tests look at the height of lines and at their ends.
 * Places are taken from the calls that reach a canvas, whose drawing methods are replaced by ones
 * that take notes. They count in whole points from the left end and the baseline of the first
 * line, upwards positive. Letters of 20 points in Courier New are 12 wide, which most of the
 * expected places build on.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, section, ten } from '../../../tests/openedDocument.ts';
import '../../common/index.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../common/graphics/constants.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

beforeAll(useFontPack);

const points = (mm: number): number => Math.round((mm * 72) / 25.4);

/** Letters and marks with their places from the left end of the first line, in points. */
function draw(document: CDocument): string[] {
  const { Pages, Lines } = document.Content[0] as Paragraph;
  const baseline = Pages[0]!.Y + Lines[0]!.Y;
  const canvas = new CGraphicsBase(RendererType.PDF, true);
  const drawn: string[] = [];
  const note = (sign: string, x: number, y: number): void =>
    void drawn.push(`${sign} ${points(x - Pages[0]!.X)},${points(baseline - y)}`);
  canvas.tg = (_glyph, x, y, codes) => note(String.fromCodePoint(...codes!), x, y);
  let start: [x: number, y: number] = [0, 0];
  // A mark is drawn as a path and not as a glyph, so it is noted when the path is filled, at the
  // point where the path began. That is why a dot over a letter from 0 to 12 is found at 7 and not
  // at 6.
  canvas._m = (x, y) => {
    start = [x, y];
  };
  canvas.df = () => note('•', ...start);
  document.DrawPage(0, canvas);
  return drawn;
}

const open = (content: string, spacing = '<w:spacing w:before="0" w:after="0"/>', last = section()): CDocument =>
  openDocument(`<w:p><w:pPr>${spacing}</w:pPr>${content}</w:p>`, '', last);
const heightOf = (document: CDocument): number => {
  const { Ascent, Descent } = (document.Content[0] as Paragraph).Lines[0]!.Metrics;
  return points(Ascent + Descent);
};

const font = '<w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/><w:sz w:val="40"/>';
/**
 * Sizes are in half points: readings of 10 points, raised by 18, over letters of 20. The last of
 * the three is the letter size these are meant for. With letters of 40 points both double, and the
 * reading stands at 36.
 */
const guided = (
  letters: string,
  reading: string,
  place: string,
  size = 40,
  [small, raise, usual] = [20, 36, 40],
): string =>
  `<w:r><w:rPr>${font.replace('40', String(size))}</w:rPr><w:ruby><w:rubyPr><w:rubyAlign w:val="${place}"/><w:hps w:val="${small}"/><w:hpsRaise w:val="${raise}"/><w:hpsBaseText w:val="${usual}"/></w:rubyPr><w:rt>${run(reading)}</w:rt><w:rubyBase>${run(letters)}</w:rubyBase></w:ruby></w:r>`;

// Two letters are 24 wide and a reading of one letter 6, so it starts at (24 - 6) / 2 = 9. At
// equal distances, 36 - 12 = 24 points are left for two letters: 12 between them and 6 at either
// end. In a column the reading takes 10 points beside the letter, and what follows starts at 22.
test.each([
  ['in the middle', guided('ab', 'x', 'center'), ['a 0,0', 'b 12,0', 'x 9,18', 'c 24,0']],
  [
    'at equal distances',
    guided('abc', 'xy', 'distributeSpace'),
    ['a 0,0', 'b 12,0', 'c 24,0', 'x 6,18', 'y 24,18', 'c 36,0'],
  ],
  [
    'wider than the letter',
    guided('a', 'wxyz', 'center'),
    ['a 6,0', 'w 0,18', 'x 6,18', 'y 12,18', 'z 18,18', 'c 24,0'],
  ],
  ['larger with larger letters', guided('a', 'x', 'left', 80), ['a 0,0', 'x 0,36', 'c 24,0']],
  ['in a column beside it', guided('a', 'xy', 'rightVertical'), ['a 0,0', 'x 12,10', 'y 12,0', 'c 22,0']],
])('the reading of letters stands %s', (_name, content, expected) => {
  expect(draw(open(content + run('c', font)))).toEqual(expected);
});

// The comma gets no mark. The same dot stands above letters in one language and below them in
// another.
test.each([
  ['dot', 'en-US', ['a 0,0', '• 7,20', ', 12,0', 'b 24,0', '• 31,20']],
  ['dot', 'zh-CN', ['a 0,0', '• 7,-6', ', 12,0', 'b 24,0', '• 31,-6']],
  ['underDot', 'ja-JP', ['a 0,0', '• 7,-6', ', 12,0', 'b 24,0', '• 31,-6']],
])('a %s in %s emphasizes each letter', (mark, language, expected) => {
  const look = `${font}<w:em w:val="${mark}"/><w:lang w:eastAsia="${language}"/>`;
  expect(draw(open(run('a,b', look)))).toEqual(expected);
});

test('lines have room for readings and marks, unless their height is fixed', () => {
  const plain = run('a', font);
  const marked = run('a', `${font}<w:em w:val="dot"/>`);
  const heights = [plain, marked, guided('a', 'x', 'center')].map((content) => heightOf(open(content)));
  expect(heights[1]).toBeGreaterThan(heights[0]!);
  expect(heights[2]).toBeGreaterThan(heights[1]!);
  // Here ten takes the place of the usual spacing, and the mark must not add to the height.
  expect(heightOf(open(marked, ten))).toBe(heightOf(open(plain, ten)));
});

test('in a row of a grid they take the room that the font leaves empty', () => {
  const look = '<w:sz w:val="21"/>';
  const reading = guided('漢', 'x', 'center', 21, [10, 18, 21]);
  const rows = [run('漢', look), run('漢', `${look}<w:em w:val="dot"/>`), reading];
  const grid = section().replace('</w:sectPr>', '<w:docGrid w:type="lines" w:linePitch="312"/></w:sectPr>');
  // The pitch of 312 twentieths of a point is 15.6, rounded to 16. A mark or a reading must not
  // push the line into a second row.
  for (const row of rows) expect(heightOf(open(row, undefined, grid))).toBe(16);
});

test('lines end between letters that have readings', () => {
  // No space stands among the forty letters, so the line can only end between two readings.
  const document = open(guided('漢', 'x', 'center').repeat(40));
  expect((document.Content[0] as Paragraph).Lines.length).toBeGreaterThan(1);
});
