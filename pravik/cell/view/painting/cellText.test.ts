/*
 * Lays out texts in cells of a known width and checks where their parts end up. Most tests hand
 * runs to layCellText and draw the result on a CGraphicsBase with one method replaced, so that
 * places are recorded in millimetres instead of painted. A run is just its text and a Font with
 * getSkip and getRepeat added, hence the casts. Breaks and places follow from the widths of
 * letters, so the font pack has to be there before the first text is shaped.
 */
import { beforeAll, expect, test } from 'vitest';
import '../../../common/index.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { EUnderline, HorizontalAlignmentCode } from '../../../common/base/codes/cellFormatting.ts';
import { align_Distributed, align_Justify, align_Left } from '../../../common/base/codes/textFormatting.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import type { ShownText } from '../../sheet/cells/cellValues.ts';
import { Align } from '../../styles/Align.ts';
import { Font } from '../../styles/Font.ts';
import { layCellText, padding } from './cellText.ts';
import { textsIn } from './ShapedText.ts';

beforeAll(useFontPack);

/** The words by their underlines: how far right each line of the text reaches. */
class Underlines extends CGraphicsBase {
  /**
   * By the height of the line. Pieces are drawn from left to right, so the last end set for a
   * height is the furthest, and the entries keep the order of the lines.
   */
  readonly ends = new Map<number, number>();

  constructor() {
    super(RendererType.Drawer, true);
  }
  override drawHorLine(_align: number, y: number, _x: number, right: number): void {
    this.ends.set(y, right);
  }
}

// A justified line is stretched only if its paragraph goes on below, a distributed one even if it
// is the last. The two squares of the last row have no blank between them: they can fill the cell
// only because each becomes a piece of its own.
test.each([
  ['left', align_Left, [false, false]],
  ['justified', align_Justify, [true, false]],
  ['distributed', align_Distributed, [true, true]],
  ['distributed', align_Justify, [true], '氏名', HorizontalAlignmentCode.Distributed],
])('lines of a %s text fill their cell as its alignment says', (_name, hor, expected, text = '', horCode?: number) => {
  const font = new Font();
  font.setUnderline(EUnderline.underlineSingle);
  const format = Object.assign(font, { getSkip: () => false, getRepeat: () => false });
  const runs = [{ text: text || 'Words of which some go on below', format }] as unknown as ShownText[];
  const width = 40;
  const graphics = new Underlines();
  layCellText(runs, new Align({ hor, horCode: horCode ?? null, wrap: true }), false, width).draw(graphics, {
    x: 0,
    y: 0,
    w: width,
    h: 20,
  });
  const blank = 1.5;
  // The words of a filled line end at 40 - 0.55 = 39.45, but the underline of its last word also
  // runs below the blank after it, so ends up to 41.5 count.
  const filled = [...graphics.ends.values()].map((end) => end >= width - padding - 0.01 && end < width + blank);
  expect(filled).toEqual(expected);
});

test('the symbol of an amount stands at the left edge, and its digits leave room for a bracket', () => {
  const places = new Map<string, number>();
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    tg: (_glyph: number, x: number, _y: number, codePoints: readonly number[] | { get(): number }) =>
      void places.set(String.fromCodePoint('get' in codePoints ? codePoints.get() : codePoints[0]!), x),
  });
  const shown = (text: string, use?: 'skip' | 'repeat') => {
    const format = Object.assign(new Font(), { getSkip: () => use === 'skip', getRepeat: () => use === 'repeat' });
    return { text, format };
  };
  const draw = (...end: ReturnType<typeof shown>[]) => {
    const runs = [shown('$'), shown(' ', 'repeat'), shown('5'), ...end] as unknown as ShownText[];
    layCellText(runs, new Align(), true, 30).draw(graphics, { x: 0, y: 0, w: 30, h: 5 });
    // Read at once, as the next drawing overwrites the place.
    return places.get('5')!;
  };
  // A skipped bracket is not drawn but takes its width, so the digit stands where it would before
  // a visible one.
  expect(draw(shown(')', 'skip'))).toBeCloseTo(draw(shown(')')));
  expect([places.get('$'), places.get('5')! > 25]).toEqual([padding, true]);
});

/** The letters of a cell from left to right, line by line. */
function drawn(text: string, name: string, wrap = false): string {
  const letters: [x: number, y: number, letter: string][] = [];
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    tg: (_glyph: number, x: number, y: number, codePoints: readonly number[] | { get(): number }) =>
      letters.push([x, y, String.fromCodePoint('get' in codePoints ? codePoints.get() : codePoints[0]!)]),
  });
  const font = new Font();
  font.setName(name);
  const format = Object.assign(font, { getSkip: () => false, getRepeat: () => false });
  const runs = [{ text, format }] as unknown as ShownText[];
  layCellText(runs, new Align({ wrap }), false, 25).draw(graphics, { x: 0, y: 0, w: 25, h: 20 });
  // Letters of one line share their height, so this sorts by lines first and then across.
  letters.sort((one, two) => one[1] - two[1] || one[0] - two[0]);
  return letters.map(([, , letter]) => letter).join('');
}

// Brackets are recorded as the text has them, not mirrored: the leftmost is its last letter. The
// digits of 12 keep their order among letters that run to the left.
test.each([
  ['דג גדול 12 (ים)', ')םי( 12 לודג גד'],
  ['Fish דג גדול 12', 'Fish 12 לודג גד'],
])('%j is read as its first letter is', (text, expected) => {
  for (const font of ['Calibri', 'Verdana']) expect([font, drawn(text, font)]).toEqual([font, expected]);
});

test('the words of a cell that wraps stand in their lines from the right on', () => {
  expect(drawn('דג גדול ים אחד שני', 'Calibri', true).replaceAll(' ', '')).toBe('םילודגגדינשדחא');
});

test.each([
  ['รักสามัคคีไทยนี้รักสงบ', ['รักสามัคคี', 'ไทยนี้รัก', 'สงบ']],
  ['日本国民は、正当に', ['日本国民', 'は、正当', 'に']],
  ['สวยยยยยยยยยยยยยยยยยยย🎉🎉🎉🎉🎉🎉', null],
])('%s breaks where its script allows', (text, expected) => {
  const format = Object.assign(new Font(), { getSkip: () => false, getRepeat: () => false });
  const runs = [{ text, format }] as unknown as ShownText[];
  const lines = layCellText(runs, new Align({ wrap: true }), false, 18).lines.map(({ pieces }) =>
    pieces.map((piece) => piece.text).join(''),
  );
  if (expected) expect(lines).toEqual(expected);
  // With the u flag, a whole pair of surrogates is one letter, so this finds only lines that begin
  // with a mark or the second half of a pair.
  expect(lines.filter((line) => /^[\p{M}\udc00-\udfff]/u.test(line))).toEqual([]);
  expect(lines.join('')).toBe(text);
});

test('a tab in a text is a blank, not the box that fonts have for it', () => {
  const [tab, blank] = ['a\tb', 'a b'].map((text) => textsIn('Arial', 0, 11).get(text).width);
  expect(tab).toBe(blank);
});

test.each([
  ['upwards', 90, 10],
  ['downwards', 180, 0],
])('text that runs %s and is too long for its cell shows its beginning', (_way, angle, start) => {
  const format = Object.assign(new Font(), { getSkip: () => false, getRepeat: () => false });
  const text = layCellText(
    [{ text: 'Information security', format }] as unknown as ShownText[],
    new Align({ angle }),
    false,
    10,
  );
  const middles: number[] = [];
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    transform3: ({ ty }: { ty: number }) => void middles.push(ty),
  });
  text.draw(graphics, { x: 0, y: 0, w: 10, h: 10 });
  expect(text.width).toBeGreaterThan(10);
  // The matrix puts the middle of the text at ty; half its length from there is its beginning: the
  // lower edge at 10 when it runs upwards, the upper one at 0 when downwards.
  expect(middles[0]! + (angle === 90 ? text.width : -text.width) / 2).toBeCloseTo(start);
});
