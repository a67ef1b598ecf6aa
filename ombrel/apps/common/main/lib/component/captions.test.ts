/*
 * Checks where captions break into two lines and how texts that are too wide are shortened, with a
 * measure that makes each expected width easy to count.
 */
import { expect, test } from 'vitest';
import { breakCaption, getShortText } from './captions.ts';

/** Ten pixels for each character. */
const measure = (text: string): number => text.length * 10;

test.each<[string, boolean, string]>([
  ['Table', false, 'Table'],
  ['Table', true, 'Table<br>'],
  ['Add Comment', false, 'Add<br>Comment'],
  ['Page & Size', false, 'Page &<br>Size'],
  ['Date & Time Now', false, 'Date &<br>Time Now'],
  ['Mark as Final Version', false, 'Mark as<br>Final Version'],
  ['Page Borders Everywhere', false, 'Page Borders<br>Everywhere'],
  ['Extraordinarily long names', false, 'Extraordinarily<br>long names'],
])('the caption "%s" (menu: %s) breaks as %s', (caption, hasMenu, expected) => {
  expect(breakCaption(caption, hasMenu, false, measure)).toBe(expected);
});

test('a text that is too wide ends in dots, one that fits stays', () => {
  // Fourteen characters and the dots make 150 pixels; one more would make 160, over the limit of
  // 156.
  expect(getShortText('Conditional formatting', 156, measure)).toBe('Conditional fo…');
  expect(getShortText('Formatting', 156, measure)).toBe('Formatting');
});
