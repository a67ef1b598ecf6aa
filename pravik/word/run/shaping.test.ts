import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { NO_GRAPHEME } from '../../common/fonts/graphemes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRunText } from './elements/CRunText.ts';
import type { ParaRun } from './ParaRun.ts';

beforeAll(useFontPack);

/** What each character shows: a sign of its own (x), its share of one (-), or nothing beside others (.). */
function shown(text: string, font: string): string {
  const document = openDocument(
    `<w:p>${run(text, `<w:rFonts w:ascii="${font}" w:hAnsi="${font}" w:cs="${font}"/>`)}</w:p>`,
  );
  const { Content } = (document.Content[0] as Paragraph).Content[0] as ParaRun;
  return (Content as CRunText[])
    .map((one) => (one.GetGrapheme() !== NO_GRAPHEME ? 'x' : one.GetMeasuredWidth() > 0 ? '-' : '.'))
    .join('');
}

test.each([
  ['an emoji with the colour of a skin', '👍🏽👍', 'Calibri', 'x.x'],
  ['a family, and two flags', '👨‍👩‍👧🇩🇪🇫🇷', 'Calibri', 'x....x.x.'],
  ['signs that become emoji', '1️⃣✌🏽❤️‍🔥', 'Times New Roman', 'x..x.x...'],
  ['Hebrew and Thai marks', 'שָׁלที่', 'Arial', 'x..xx..'],
  // The ligature is drawn from the place of its last letter on, the leftmost.
  ['letters that join from right to left, with a mark', 'سلاَم', 'Verdana', 'x-x.x'],
])('%s: one sign, and the cursor stands between letters only', (_, text, font, expected) => {
  expect(shown(text, font)).toBe(expected);
});
