/*
 * Checks on whole documents that switching turns a code at the end of the text into its character
 * and a character into its code.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { switchCharacterCode } from './characterCodes.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('the end of the paragraph may be selected, too', () => {
  const document = doc([100, 100], p('costs 20ac'), p('next'));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartPos();
  document.MoveCursorDown(true);
  switchCharacterCode(document);
  expect(document.Content.map((one) => one.GetText().trim())).toEqual(['costs €', 'next']);
});

// Each expected text after the count is the result of one more switch. In "x12" the value 0x12 is
// a control character, so the "2" itself becomes 0032.
test.each([
  ['costs 20ac', 0, 'costs €', 'costs 20AC'],
  ['U+1F600', 0, '😀', '1F600'],
  ['for ½', 0, 'for 00BD', 'for ½'],
  ['for 10€', 0, 'for 1020AC', 'for 10€'],
  // No character has such a code.
  ['x12', 0, 'x10032'],
  ['x20ac', 2, 'x20¬', 'x2000AC'],
  ['a ', 0, 'a0020', 'a '],
])(
  '"%s" with %i characters selected: its end becomes a character or a code, and goes back',
  (text, selected, ...expected) => {
    const document = doc([100, 100], p(text));
    document.MoveCursorToEndPos();
    for (let count = 0; count < selected; count++) document.MoveCursorLeft(true);
    const shown = expected.map(() => {
      switchCharacterCode(document);
      // Only the paragraph's end is cut off; a trim would also take the space that the last row
      // expects.
      return document.Content[0]!.GetText().replace(/\r\n$/, '');
    });
    expect(shown).toEqual(expected);
  },
);
