import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import '../index.ts';
import type { Paragraph } from './Paragraph.ts';

beforeAll(useFontPack);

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
      run.SetBold(index % 2 === 1);
      paragraph.AddToContent(index, run);
    }
  });
  const document = doc([200, 100], build);
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < offset; step++) document.MoveCursorRight(false, false);
  const paragraph = document.Content[0] as Paragraph;
  expect(paragraph.ReplaceCurrentWord(0, 'other')).toBe(true);
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe(expected);
});
