/*
 * Checks how text becomes drawn signs and widths: marks, emoji and joined letters share one sign,
 * typed text is shaped like text that is opened, and measurements are reused until they are
 * dropped. Documents are mostly opened from small pieces of markup, and the tests then read
 * graphemes or widths from the elements of a run. Some tests spy on functions that all of them
 * share, so where a spy is set decides which calls it counts.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { documentOf, paragraphs, runsOf } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../tests/openedDocument.ts';
import { TextFlow } from '../../../tests/textFlow.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { NO_GRAPHEME } from '../../common/fonts/graphemes.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { forgetShapedWords } from '../../common/fonts/shapedWords.ts';
import { measureLabel } from '../../common/formatting/text/labelText.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRunText } from './elements/CRunText.ts';
import type { ParaRun } from './ParaRun.ts';

beforeAll(useFontPack);

/** What each character shows: a sign of its own (x), its share of one (-), or nothing beside others (.). */
function shown(text: string, font: string): string {
  // The same font is named for Latin and complex script text, so one table can hold Hebrew, Thai
  // or Hindi beside emoji.
  const document = openDocument(
    `<w:p>${run(text, `<w:rFonts w:ascii="${font}" w:hAnsi="${font}" w:cs="${font}"/>`)}</w:p>`,
  );
  const { Content } = (document.Content[0] as Paragraph).Content[0] as ParaRun;
  // The order of the tests matters: an element without a grapheme can still have a width, its
  // share of a ligature, and only one with neither counts as nothing.
  return (Content as CRunText[])
    .map((one) => (one.GetGrapheme() !== NO_GRAPHEME ? 'x' : one.GetMeasuredWidth() > 0 ? '-' : '.'))
    .join('');
}

// The last column has one character for each code point. The family is three people and two
// joiners, hence "x....", and each flag is two letters, hence "x.".
test.each([
  ['an emoji with the colour of a skin', '👍🏽👍', 'Calibri', 'x.x'],
  ['a family, and two flags', '👨‍👩‍👧🇩🇪🇫🇷', 'Calibri', 'x....x.x.'],
  ['signs that become emoji', '1️⃣✌🏽❤️‍🔥', 'Times New Roman', 'x..x.x...'],
  ['Hebrew and Thai marks', 'שָׁלที่', 'Arial', 'x..xx..'],
  ['Hindi vowel signs beside their letter', 'काकि', 'Mangal', 'x.x.'],
  // The ligature is drawn from the place of its last letter on, the leftmost.
  ['letters that join from right to left, with a mark', 'سلاَم', 'Verdana', 'x-x.x'],
])('%s: one sign, and the cursor stands between letters only', (_, text, font, expected) => {
  expect(shown(text, font)).toBe(expected);
});

test('Thai marks are drawn on their letter also while they are typed', () => {
  const flow = new TextFlow();
  const typed = flow.add('ท').Content[0] as ParaRun;
  for (const letter of 'ี่น้ำ') {
    // Laying out before each letter shapes what is there so far, so every new mark has to change a
    // result that already exists.
    flow.layOut();
    typed.AddText(letter, typed.Content.length);
  }
  const whole = flow.add('ที่น้ำ').Content[0] as ParaRun;
  flow.layOut();
  const signs = ({ Content }: ParaRun): number[] => (Content as CRunText[]).map((one) => one.GetGrapheme());
  expect(signs(typed)).toEqual(signs(whole));
});

// An emoji with its skin colour and a flag go as a whole, while a Hebrew letter loses just its
// last mark.
test.each([
  ['a👍🏽', 'a'],
  ['🇩🇪🇫🇷', '🇩🇪'],
  ['שָׁ', 'שָ'],
])('Backspace behind %s leaves %s', (text, expected) => {
  const paragraph = openDocument(p(text)).Content[0] as Paragraph;
  paragraph.MoveCursorToEndPos();
  paragraph.Remove(-1);
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe(expected);
});

test.each(['क्षक', 'لاس'])('letters that are joined stand apart from the next one only: %s', (text) => {
  const widthOf = (look: string): number =>
    ((openDocument(`<w:p>${run(text, look)}</w:p>`).Content[0] as Paragraph).Content[0] as ParaRun).Content.reduce(
      (sum, letter) => sum + letter.GetWidth(),
      0,
    );
  // Widths are in millimetres, so this is one point.
  const point = 25.4 / 72;
  const font = '<w:rFonts w:ascii="Verdana" w:hAnsi="Verdana" w:cs="Verdana"/>';
  // The spacing of 200 twentieths is 10 points. Each text shows two signs, which makes 20;
  // counting every letter would give 30 or 40.
  expect((widthOf(`${font}<w:spacing w:val="200"/>`) - widthOf(font)) / point).toBeCloseTo(20, 1);
});

test('spaces between words that run from right to left are as large as those are', () => {
  const widthOf = (look: string): number => {
    const [own] = (openDocument(`<w:p>${run('ש ל', look)}</w:p>`).Content[0] as Paragraph).Content as ParaRun[];
    return own!.Content[1]!.GetWidth();
  };
  const sizes = '<w:sz w:val="20"/><w:szCs w:val="60"/>';
  // The sizes are in half points, 10 and 30 points. The space takes the larger one only in a run
  // marked as right to left, hence the factor 3.
  expect(widthOf(`${sizes}<w:rtl/>`) / widthOf(sizes)).toBeCloseTo(3, 1);
});

test('unseen signs of breaks ask for no font beside that of the text', () => {
  const askFor = vi.spyOn(FontPickerByCharacter, 'GetFallback');
  openDocument(`<w:p>${run('One')}<w:r><w:br/><w:br w:type="page"/><w:tab/></w:r></w:p>`);
  expect(askFor.mock.calls).toEqual([]);
});

test('letters that somebody types into an empty paragraph join from the first one on', () => {
  const document = documentOf('^');
  for (const letter of 'عربي') document.EnterText(letter);
  expect(runsOf(paragraphs(document)[0]!)).toBe('عربي');
});

test('letters of equations are measured anew once other fonts have come', () => {
  const document = openDocument('<w:p><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></w:p>');
  // The spy comes after the opening, so the first measuring is not counted and the next layout has
  // to do without any.
  const measure = vi.spyOn(g_oTextMeasurer, 'GetGraphemeByUnicode');
  document.RecalculateAllAtOnce(true);
  expect(measure).not.toHaveBeenCalled();
  forgetShapedWords();
  document.RecalculateAllAtOnce(true);
  // The plain x of the markup is measured as the italic x of mathematics.
  expect(measure).toHaveBeenCalledWith(0x1d465, 'Cambria Math', 0);
  measure.mockRestore();
});

test('the letters of a list label join as those of a text do', () => {
  const text = 'المادة';
  const own = (openDocument(p(text)).Content[0] as Paragraph).Content[0] as ParaRun;
  const formatting = own.Get_CompiledPr(false);
  const parts = Array.from(text, (letter) => ({ text: letter, isNumber: false }));
  const letters = own.Content as CRunText[];
  // Measured widths are for a size of one, so each is multiplied by the size of its letter.
  const width = letters.reduce((sum, one) => sum + one.GetMeasuredWidth() * one.GetFontSize(), 0);
  expect(measureLabel(g_oTextMeasurer, parts, formatting).Width).toBeCloseTo(width, 3);
});
