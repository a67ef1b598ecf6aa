/*
 * Checks captions, headings and check boxes on small documents built from strings, where a slash
 * starts a new paragraph.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { fldchartype_Begin, fldchartype_End, fldchartype_Separate, ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { Paragraph } from './Paragraph.ts';
import type { OutlineEntry, OutlineOptions } from './paragraphFields.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Puts the whole field into one run, from begin to end sign, with the rest behind it, and inserts
 * that run before the last item of the paragraph.
 */
function addField(paragraph: Paragraph, code: string, value: string, rest = ''): void {
  const run = paragraph.createRun();
  const add = (type: number): void => run.AddToContent(run.Content.length, new ParaFieldChar(type));
  add(fldchartype_Begin);
  run.AddInstrText(code);
  add(fldchartype_Separate);
  run.AddText(value);
  add(fldchartype_End);
  run.AddText(rest);
  paragraph.AddToContent(paragraph.Content.length - 1, run);
}

// Two spaces count as blank, so the second row fails; in the third no SEQ field of that kind is
// found.
test.each([
  ['Figure', ' a tree', true],
  ['Figure', '  ', false],
  ['Table', ' a tree', false],
])('a caption of the kind %s with the text "%s" can be referred to: %s', (kind, rest, expected) => {
  const document = documentOf('Figure ^');
  const [paragraph] = paragraphs(document);
  addField(paragraph!, ' SEQ Figure ', '1', rest);
  document.RecalculateAllAtOnce(true);
  expect(paragraph!.CanAddRefAfterSEQ(kind)).toBe(expected);
  // The field's three signs lead to the same field, which is listed once.
  expect(paragraph!.GetAllFields()).toHaveLength(1);
});

// Options count levels from 1 and entries from 0: a start of 2 drops "one" at level 0. The empty
// heading shows up as ":2" only when empty paragraphs are not skipped.
test.each<[OutlineOptions | undefined, string]>([
  [undefined, 'one:0 two:1'],
  [{ OutlineStart: 2, OutlineEnd: 9 }, 'two:1'],
  [{ OutlineStart: 1, OutlineEnd: 9, SkipEmptyParagraphs: false }, 'one:0 two:1 :2'],
])('the headings for %o', (options, expected) => {
  const document = documentOf('one^/two/text/');
  const [one, two, , empty] = paragraphs(document);
  // The third paragraph, "text", is passed over and gets no level here.
  for (const [level, paragraph] of [one, two, empty].entries()) paragraph!.SetOutlineLvl(level);
  const entries: OutlineEntry[] = [];
  document.GetOutlineParagraphs(entries, options);
  expect(entries.map(({ Paragraph, Lvl }) => `${Paragraph.GetText({ ParaSeparator: '' })}:${Lvl}`).join(' ')).toBe(
    expected,
  );
});

test('a check box before the text keeps apart from it', () => {
  const document = documentOf('milk^/');
  const [item, empty] = paragraphs(document);
  const box = item!.AddCheckBoxToStartPos();
  expect([box?.IsCheckBox(), item!.GetText({ ParaSeparator: '' })]).toEqual([true, '☐ milk']);
  // With no text to keep apart from, no space is added.
  empty!.CheckOrAddSpaceAtStartPos();
  expect(empty!.GetText({ ParaSeparator: '' })).toBe('');
  expect(document.GetAllContentControls()).toEqual([box]);
});
