/*
 * Checks ChangeTextCase on documents built from marked strings, where ^ is the cursor and brackets
 * hold the selection. The table of cases compares text and marks after the change and again after
 * one undo. Further tests cover tracked changes, where the old word stays beside the new one, and
 * Turkish, whose dotted and dotless i are separate letters.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { documentOf, paragraphs, runsOf, shown } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import { c_oKweChangeTextCaseType as Case } from '../../../common/text/textCase.ts';
import '../../index.ts';
import { ParaTextPr } from '../../../common/formatting/text/ParaTextPr.ts';
import type { CDocument } from '../CDocument.ts';

const turkish = 0x41f;

beforeAll(useFontPack);
// The history is global and belongs to the document of one test, so it must not reach the next.
afterEach(() => setHistory(null));

/** The text, with the cursor or what is selected. */
function look(document: CDocument): string {
  // The cursor sign makes way for brackets. Only the first match is replaced, so a selected text
  // must not occur earlier in its line.
  const selected = document.GetSelectedText(false);
  return selected ? shown(document).replace('^', '').replace(selected, `[${selected}]`) : shown(document);
}

test.each([
  ['the word with the cursor', Case.UpperCase, 'one tw^o three', 'one TW^O three'],
  ['letters, not signs', Case.ToggleCase, '[aBc, 1 straße 𐐨]', '[AbC, 1 STRAßE 𐐀]'],
  ['the end of a Greek word', Case.LowerCase, '[ΟΔΟΣ ΣΑΣ]', '[οδος σας]'],
  ['Greek words lose their accents', Case.UpperCase, '[Μαΐρη ή Νί]κος', '[ΜΑΪΡΗ Ή ΝΊ]κος'],
  ['every word', Case.CapitalizeWords, "[it's NOT o]ne", "[It's Not O]ne"],
  [
    'sentences',
    Case.SentenceCase,
    '[i saw London. did you? “yes”, he said]',
    '[I saw London. Did you? “Yes”, he said]',
  ],
  [
    'no sentence begins within an address, nor behind an ellipsis',
    Case.SentenceCase,
    '[see a.org?b=c, e.g. one… two]',
    '[See a.org?b=c, e.g. One… two]',
  ],
  ['a title', Case.SentenceCase, '[The Quick Brown Fox]', '[The quick brown fox]'],
  ['the middle of a sentence', Case.SentenceCase, 'he [SHOUTED AT] me', 'he [shouted at] me'],
])('%s get another case in one step', (_name, type, source, wanted) => {
  const document = documentOf(source);
  setHistory(new CHistory(document));
  document.ChangeTextCase(type);
  expect(look(document)).toBe(wanted);
  document.Document_Undo();
  // The source still has its marks, so the undo must bring back the cursor or the selection as
  // well as the letters.
  expect(look(document)).toBe(source);
});

test('while changes are tracked, the old word stays to be seen', () => {
  const document = documentOf('one tw^o three');
  setHistory(new CHistory(document));
  document.SetLocalTrackRevisions(true);
  document.ChangeTextCase(Case.CapitalizeWords);
  document.EnterText('x');
  // The x lands behind the second letter, where the cursor stood in the old word: the position was
  // carried over into the new run.
  expect(paragraphs(document).map(runsOf)).toEqual(['one |-two|+Twxo| three']);
  // A word of one's own is written anew, and the cursor stays before its first letter.
  document.EnterText(' ab');
  for (let letter = 0; letter < 2; letter++) document.MoveCursorLeft(false, false);
  document.ChangeTextCase(Case.ToggleCase);
  // Toggling turns abo into ABO, and the dash shows that the cursor is still in front of it.
  document.EnterText('-');
  expect(paragraphs(document).map(runsOf)).toEqual(['one |-two|+Twx -ABO| three']);
});

test.each([
  [Case.UpperCase, 'ılık iris', 'ILIK İRİS'],
  [Case.LowerCase, 'ILIK İRİS', 'ılık iris'],
])('Turkish letters keep their dots (%i)', (type, source, wanted) => {
  const document = documentOf(`[${source}]`);
  setHistory(new CHistory(document));
  // The language has to be on the runs first, since changeLetters reads it from there.
  document.AddToParagraph(new ParaTextPr({ Lang: { Val: turkish } }));
  document.ChangeTextCase(type);
  expect(document.GetSelectedText(false)).toBe(wanted);
});
