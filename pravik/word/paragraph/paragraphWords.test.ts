/*
 * Checks what counts as a word or a sentence at the cursor when text is replaced, selected or
 * passed by keys. A test builds a document of one paragraph and lays it out before the cursor goes
 * anywhere. The cursor then walks from the start or is set at a distance, and one command acts
 * there. Results are read back as plain text, so a wrong bound shows up as letters too many or too
 * few.
 */
import { beforeAll, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { anchored, shape } from '../../../tests/wordDrawings.ts';
import '../index.ts';
import type { Paragraph } from './Paragraph.ts';

beforeAll(useFontPack);

// In the last three rows six steps end behind "one wo", inside the word. With two runs that is
// also where they meet, so the word has to be gathered from both sides of the border.
test.each([
  ['all of its run', ['word'], 2, 'other'],
  ['among others', ['one word more'], 6, 'one other more'],
  ['two runs', ['one wo', 'rd more'], 6, 'one other more'],
  ['a run between others', ['one ', 'word', ' more'], 6, 'one other more'],
])('the word at the cursor is replaced where it is %s', (_where, runs, offset, expected) => {
  const build = p('', (paragraph) => {
    for (const [index, text] of runs.entries()) {
      const run = paragraph.createRun();
      run.AddText(text);
      // Only the second run is bold, so a word cut by the border has mixed formatting.
      run.SetBold(index % 2 === 1);
      paragraph.AddToContent(index, run);
    }
  });
  const document = doc([200, 100], build);
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < offset; step++) document.MoveCursorRight(false, false);
  const paragraph = document.Content[0] as Paragraph;
  // Direction 0 takes the whole word; -1 or 1 would take only the part before or behind the
  // cursor.
  expect(paragraph.ReplaceCurrentWord(0, 'other')).toBe(true);
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe(expected);
});

// The offset counts steps of the cursor: 7 in the first row stands behind "Oak, 1,", between a
// comma and a digit, where the mark has to count as part of the number. In "in 2026, not" the
// comma ends the word instead.
test.each([
  ['Oak, 1,089.50 € a piece', 7, '1,089.50'],
  ['Oak, 1,089.50 € a piece', 10, '1,089.50'],
  ['at 14:30 on 3/1/27.', 14, '3/1/27'],
  ["We don't know.", 6, "don't"],
  ['in 2026, not', 6, '2026'],
  ["the 'best' one", 6, 'best'],
  ['on ____, 2026', 5, '____'],
  ['Rent ($......)', 9, '......'],
  ['my 👨‍👩‍👧 here', 3, '👨‍👩‍👧'],
  ['ราคาทัวร์', 5, 'ทัวร์'],
  ['ราคา900บาท', 5, '900'],
  ['มา กลับ', 5, 'กลับ'],
  ['私は昨日東京で本を買いました。', 5, '東京'],
  ['中国经济发展很快，abc公司', 1, '中国'],
  ['中国经济发展很快，abc公司', 10, 'abc'],
])('a double press in %j, behind %i letters, selects %j', (text, offset, expected) => {
  const document = doc([200, 100], p(text));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < offset; step++) document.MoveCursorRight(false, false);
  const paragraph = document.Content[0] as Paragraph;
  paragraph.SelectCurrentWord();
  expect(document.GetSelectedText(false)!.trim()).toBe(expected);
});

test('a word ends at the mark of a note: typing over it leaves the note', () => {
  const document = doc([200, 100], p('lawrules'));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < 3; step++) document.MoveCursorRight(false, false);
  document.AddFootnote();
  const paragraph = document.Content[0] as Paragraph;
  // From behind the last letter the word is sought leftwards, and without a stop at the note it
  // would be "lawrules".
  paragraph.MoveCursorToEndPos();
  paragraph.SelectCurrentWord();
  expect(paragraph.GetSelectedText(false)).toBe('rules');
});

test.each(['Soup\t5.50', 'Soup \t5.50'])('a word that is chosen leaves the tab behind it: %j', (text) => {
  const document = doc([200, 100], p(text));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  document.MoveCursorRight(false, false);
  const paragraph = document.Content[0] as Paragraph;
  paragraph._SelectCurrentWord();
  document.Remove(1);
  // The space of the second row goes with the word, so both rows leave the same text.
  expect(paragraph.GetText({ ParaSeparator: '', TabSymbol: '|' })).toBe('|5.50');
});

test('keys go from word to word in a text of ideographs', () => {
  const document = doc([200, 100], p('私は昨日東京で。2026年'));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  // The selection grows with each step, so the lengths add up: 昨日 takes it from 2 to 4, and 2026
  // from 8 to 12 without 年.
  const chosen = [0, 1, 2, 3, 4, 5, 6].map(() => {
    document.MoveCursorRight(true, true);
    return document.GetSelectedText(false)!.length;
  });
  expect(chosen).toEqual([1, 2, 4, 6, 7, 8, 12]);
  document.MoveCursorToEndPos();
  document.Remove(-1, false, false, false, true);
  expect((document.Content[0] as Paragraph).GetText({ ParaSeparator: '' })).toBe('私は昨日東京で。2026');
});

test('keys that choose or remove word by word leave the tab behind a word, and then pass it', () => {
  const document = doc([200, 100], p('Class 9b\t\tPage'));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  const chosen = [0, 1, 2].map(() => {
    document.MoveCursorRight(true, true);
    return document.GetSelectedText(false, { TabSymbol: '|' });
  });
  // Two tabs in a row are passed in one step, and "Page" stays out of it.
  expect(chosen).toEqual(['Class ', 'Class 9b', 'Class 9b||']);
  document.MoveCursorToStartOfDocument();
  const left = [0, 1, 2].map(() => {
    document.Remove(1, false, false, false, true);
    return (document.Content[0] as Paragraph).GetText({ ParaSeparator: '', TabSymbol: '|' });
  });
  expect(left).toEqual(['9b||Page', '||Page', 'Page']);
});

test('another sentence leaves the drawings and the numbers of notes that stood in the old one', () => {
  useHistory();
  const document = doc([200, 100], p('First one. The second. Third.'));
  document.RecalculateAllAtOnce(true);
  const paragraph = document.Content[0] as Paragraph;
  const goTo = (distance: number): void => paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
  // The note goes in behind "second" before the drawing goes in at 16, further left: the other way
  // round, the drawing would shift the place of the note by one.
  goTo(21);
  document.AddFootnote();
  document.MoveCursorToStartOfDocument();
  goTo(16);
  const holder = paragraph.createRun();
  holder.AddToContent(0, anchored(shape('rect', 10, 10), 5, 5));
  paragraph.addItemAtCursor(holder);
  // The old sentence falls into three pieces around what is kept: "The s", "econd" and the full
  // stop. They are removed from the last to the first, so the earlier places stay valid.
  expect(document.ReplaceCurrentSentence(0, 'Another.')).toBe(true);
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe('First one. Another. Third.');
  // The text reads the same with or without the drawing and the note, so only counting them shows
  // that they are still there.
  expect([paragraph.GetAllDrawingObjects(), document.GetFootnotesList()].map(({ length }) => length)).toEqual([1, 1]);
});
