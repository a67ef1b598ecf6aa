/*
 * Runs the list and link commands on small documents and checks the labels, numbers and targets
 * that result. List settings are read as a detached record, altered, and handed back together with
 * the set of levels that changed; the labels are then worked out anew from the numbering. The
 * results are read right after setListLevels with nothing awaited, so its wait for fonts has to
 * end at once. Each command is one step of the history, and several tests walk back through these
 * steps.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { c_oKweNumberingFormat as formats } from '../../../common/base/codes/numberingFormats.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { CHyperlinkProperty } from '../../../common/interaction/CHyperlinkProperty.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Leaves the whole text selected, since a list that setListLevels makes goes to the selected
 * paragraphs.
 */
function open(...texts: string[]): CDocument {
  const document = doc([100, 200], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  document.SelectAll();
  return document;
}

test('a new list gets all levels of its settings, and one that is there only those that were changed', () => {
  const document = open('one', 'two');
  const labels = (): (string | undefined)[] =>
    (document.Content as Paragraph[]).map((one) => {
      const numPr = one.GetNumPr();
      const num = numPr?.NumId ? document.GetNumbering().GetNum(numPr.NumId) : null;
      return num?.GetText(0, document.getListValues(one) ?? []);
    });
  const settings = document.getListSettings(1);
  settings.levels[0]!.put_Format(formats.UpperRoman);
  // There is no list yet, so the set is not looked at: every level is filled from the settings.
  document.setListLevels(settings, new Set([0]));
  expect(labels()).toEqual(['I.', 'II.']);

  const again = document.getListSettings(0);
  again.levels[0]!.put_Start(5);
  // Level 1 is altered but left out of the set below, so its 7 is dropped and it still starts at
  // 1.
  again.levels[1]!.put_Start(7);
  document.setListLevels(again, new Set([0]));
  expect([labels(), document.getListSettings(0).levels[1]!.get_Start()]).toEqual([['V.', 'VI.'], 1]);
  document.Document_Undo();
  expect(labels()).toEqual(['I.', 'II.']);
  document.Document_Undo();
  expect(document.getListSettings(0).numId).toBeNull();
});

/**
 * Reads each label at the paragraph's own level, where the helper in the test above reads level 0;
 * a paragraph in no list gives an empty string.
 */
const labelsOf = (document: CDocument): string[] =>
  (document.Content as Paragraph[]).map((one) => {
    const numPr = one.GetNumPr();
    const num = numPr?.NumId ? document.GetNumbering().GetNum(numPr.NumId) : null;
    return num?.GetText(numPr?.Lvl ?? 0, document.getListValues(one) ?? []) ?? '';
  });

/**
 * The old selection has to go first: the commands start from the first selected paragraph, which
 * would still be the one at index 0.
 */
function moveTo(document: CDocument, index: number): void {
  document.RemoveSelection();
  const paragraph = document.Content[index] as Paragraph;
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
}

test('a list begins anew in its middle, at any number, and goes on again; its levels change', () => {
  const document = open('a', 'b', 'c', 'd');
  document.setListLevels(document.getListSettings(1), new Set());
  moveTo(document, 2);
  expect(document.getListPlace()).toMatchObject({ value: 3, canContinue: false, canSeparate: true });
  // Only two of the list's four paragraphs are meant, so they move to a restarted list and the
  // first two keep theirs.
  document.StartNumbering(7);
  expect(labelsOf(document)).toEqual(['1.', '2.', '7.', '8.']);
  expect(document.getListPlace()).toMatchObject({ value: 7, canContinue: true, canSeparate: false });
  const settings = document.getListSettings(1);
  expect(settings.levels[0]!.get_Start()).toBe(7);
  settings.levels[0]!.put_Start(4);
  document.setListLevels(settings, new Set([0]));
  expect(labelsOf(document)).toEqual(['1.', '2.', '4.', '5.']);
  document.Document_Undo();
  // A list that is all its own only gets another first number.
  document.StartNumbering(1);
  // The undo brought back 7 and 8. Both paragraphs of that list are meant now, so it stays and
  // just its first number is overridden.
  expect(labelsOf(document)).toEqual(['1.', '2.', '1.', '2.']);
  document.ContinueNumbering();
  expect(labelsOf(document)).toEqual(['1.', '2.', '3.', '4.']);
  // Only the paragraph with the cursor moves down; the last one stays on level 0 and becomes 3
  // instead of 4.
  document.SetListLevel(1);
  expect([labelsOf(document)[2], labelsOf(document)[3]]).toEqual([document.getListPlace()!.labels[1], '3.']);
  // The states run backwards: before the level change, before the lists were joined, before the
  // restart at 1, before the restart at 7. The change to 4 was undone earlier and has no entry.
  for (const labels of [
    ['1.', '2.', '3.', '4.'],
    ['1.', '2.', '1.', '2.'],
    ['1.', '2.', '7.', '8.'],
    ['1.', '2.', '3.', '4.'],
  ]) {
    document.Document_Undo();
    expect(labelsOf(document)).toEqual(labels);
  }
});

test('a list goes on with the last one of the text, past a chapter with the same numbers', () => {
  const document = open('a', 'chapter', 'b');
  (document.Content[1] as Paragraph).SetOutlineLvl(0);
  // Each pass makes a separate list of one paragraph, as none is in a list when its turn comes.
  for (const [index, start] of [1, 5, 1].entries()) {
    moveTo(document, index);
    const settings = document.getListSettings(1);
    settings.levels[0]!.put_Start(start);
    document.setListLevels(settings, new Set([0]));
  }
  expect(labelsOf(document)).toEqual(['1.', '5.', '1.']);
  document.ContinueNumbering();
  // The search backwards passes over the chapter and finds the first paragraph; joining the
  // chapter's list would have given 6.
  expect(labelsOf(document)).toEqual(['1.', '5.', '2.']);
});

test('a paragraph that is to be joined to the next counts in the text before the changes alone', () => {
  const document = open('a', 'b', 'c');
  document.setListLevels(document.getListSettings(1), new Set());
  const [, second, third] = document.Content as Paragraph[];
  second!.GetParaEndRun()!.SetReviewType(reviewtype_Remove);
  document.RecalculateAllAtOnce(true);
  const { final, source } = document.countedLists();
  // With its end mark removed, the second paragraph runs into the third: in the final text they
  // share number 2, held by the third, while the source still counts 2 and 3.
  expect([final.get(second!), source.get(second!), final.get(third!), source.get(third!)]).toEqual([
    undefined,
    [2],
    [2],
    [3],
  ]);
});

test('bullets that part look different, and join again', () => {
  const document = open('a', 'b');
  document.setListLevels(document.getListSettings(0), new Set());
  moveTo(document, 1);
  // Bullets part into a copy of the list, for which the number given here has no effect.
  document.StartNumbering(1);
  const settings = document.getListSettings(0);
  settings.levels[0]!.put_Text([]);
  document.setListLevels(settings, new Set([0]));
  const [first, second] = labelsOf(document);
  // The copy alone was altered; were the list still shared, both labels would be equal.
  expect(first).not.toBe(second);
  document.Document_Undo();
  document.ContinueNumbering();
  // The list before is its own again, so there is nothing to continue, but a paragraph above to
  // part from.
  expect(document.getListPlace()).toMatchObject({ value: null, canContinue: false, canSeparate: true });
});

test('links lead to headings, also to two that begin alike', () => {
  const document = open('Introduction to lists', 'Introduction to links', 'text');
  const [first, second] = document.Content as Paragraph[];
  for (const heading of [first!, second!]) heading.SetOutlineLvl(0);
  const places = document.getLinkPlaces();
  expect(places.map(({ kind, text }) => [kind, text])).toEqual([
    ['start', ''],
    ['heading', 'Introduction to lists'],
    ['heading', 'Introduction to links'],
  ]);
  const lead = (heading: object): string => {
    const settings = new CHyperlinkProperty();
    settings.put_Heading(heading);
    document.bookmarkTarget(settings);
    return settings.get_Bookmark()!;
  };
  const names = [first!, second!, first!].map(lead);
  // Both headings yield the same name from their first ten letters. The first takes it, the second
  // finds it taken and gets a reference bookmark, and the first is given its own again.
  expect(names).toEqual(['_Introducti', expect.stringMatching(/^_Ref\d+$/), '_Introducti']);
  expect(names.map((name) => document.BookmarksManager.GetBookmarkByName(name)?.[0].GetParagraph())).toEqual([
    first,
    second,
    first,
  ]);
});

test('the label of a list item does not come into the equation that its text becomes', () => {
  const document = open('ab');
  document.setListLevels(document.getListSettings(1), new Set());
  document.SelectAll();
  expect(document.selectForEquation()).toBe('ab');
});

test('links within a printed document lead to its pages, and those to places that are gone nowhere', () => {
  const document = open('Chapter');
  const [chapter] = document.Content as Paragraph[];
  chapter!.SetOutlineLvl(0);
  const renderer = new CDocumentRenderer();
  const toPage = vi.spyOn(renderer, 'AddPageLink');
  const toAddress = vi.spyOn(renderer, 'AddHyperlink');
  for (const [heading, place, address] of [
    [chapter, '', ''],
    [null, '_top', ''],
    [null, 'gone', ''],
    [null, '', 'https://example.com/'],
  ] as const) {
    const settings = new CHyperlinkProperty({ Value: address, Anchor: place });
    settings.put_Text('link');
    if (heading) settings.put_Heading(heading);
    document.MoveCursorToEndPos();
    // Has to come before the link is added, as it writes the heading's bookmark into the settings;
    // without a heading it changes nothing.
    document.bookmarkTarget(settings);
    document.onTarget('AddHyperlink', settings);
  }
  document.RecalculateAllAtOnce(true);
  renderer.BeginPage(100, 200);
  document.DrawPage(0, renderer);
  // The heading and the start of the document give the two page links; the missing bookmark adds
  // to neither list.
  expect(toPage.mock.calls.map(([, , , , page]) => page)).toEqual([0, 0]);
  expect(toAddress.mock.calls.map(([, , , , address]) => address)).toEqual(['https://example.com/']);
});
