/*
 * Runs whole paragraphs through word collecting, checking and answering, with the editor and the
 * spelling manager replaced by small stubs. Requests land in a shared list that is emptied before
 * each test, and nothing replies by itself: a test hands the answers back to the checker, usually
 * with the pass number and index taken from the last request. That lets it choose when an answer
 * arrives and whether it is already out of date.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { runsOf } from '../../../../tests/editing.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { anchored, shape } from '../../../../tests/wordDrawings.ts';
import { c_oSerProp_rPrType } from '../../../common/base/codes/binary/documentProperties.ts';
import { reviewtype_Add } from '../../../common/base/codes/textFormatting.ts';
import { setEditor } from '../../../common/base/globals.ts';
import { keepItem } from '../../../common/base/records/keptItems.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { SpellCheckManager, SpellRequest } from './CParagraphSpellChecker.ts';

let requests: SpellRequest[] = [];
beforeEach(() => {
  requests = [];
  const spellCheck = (request: SpellRequest): void => void requests.push(request);
  // There is no `checkDictionary` here, so `HaveDictionary` falls back to true for every language.
  // `sendEvent` has to exist because each accepted answer ends by calling it.
  setEditor({ SpellCheckApi: { spellCheck }, sendEvent() {} } as unknown as EditorApi);
});
afterEach(() => setEditor(null));

function checked(text: string, ignored: readonly string[] = [], change?: (paragraph: Paragraph) => void): Paragraph {
  const document: CDocument = doc([200, 100], p(text, change));
  const manager: SpellCheckManager = {
    GetSettings: () => ({ isIgnoreWordsInUppercase: () => true, isIgnoreWordsWithNumbers: () => true }),
    // Only a true result lets `Check` send its words; with false the request list would stay
    // empty.
    AddWaitingParagraph: () => true,
    RemoveWaitingParagraph() {},
    IsWaitingParagraph: () => false,
    IsIgnored: (word) => ignored.includes(word),
    AddCurrentParagraph() {},
    AddUnreadParagraph() {},
  };
  Object.assign(document, { GetSpellCheckManager: () => manager });
  document.CurPos.ContentPos = -1;
  const paragraph = document.Content[0] as Paragraph;
  // One call reads at most 2000 elements and returns false when it stops early, so it is repeated
  // until the words have been sent.
  while (!paragraph.ContinueSpellCheck());
  return paragraph;
}

/** Answers that every word with an x is wrong. */
const answer = (paragraph: Paragraph): void => {
  // The last request must be a spelling one. It has an answer for each form sent, not for each
  // word: "well-" takes a place of its own beside "well".
  const { RecalcId, usrWords } = requests.at(-1)!;
  const answers = usrWords.map((word) => !word.includes('x'));
  paragraph.GetSpellChecker().SpellCheckResponse(RecalcId, answers);
};

// The hyphen ends "well" and is also kept as the prefix of "known", so both go out with and
// without it. "NATO's" counts as uppercase since its small ending is cut off first, and "1st"
// holds a digit. An address spoils only the stretch between two blanks that it stands in, and a
// no-break space is such a blank.
test.each([
  ["a 'good' day, NATO's 1st don't", ['good', 'day', "don't"]],
  ['well-known etc. end', ['well', 'well-', 'known', '-known', 'etc', 'etc.', 'end']],
  ['the members\u2019 dogs don\u2019t', ['the', 'members', 'dogs', 'don\u2019t']],
  ['1234 I', []],
  ['two\u00a0words at www.example.org, ann@example.org or letter.docx', ['two', 'words', 'at', 'or']],
])('which words are sent: %s', (text, words) => {
  checked(text);
  expect(requests.flatMap(({ usrWords }) => usrWords)).toEqual(words);
});

test('a floating drawing does not part the word that it hangs from', () => {
  checked('good harvest', [], (paragraph) => {
    const run = paragraph.Content[0] as ParaRun;
    // Position 6 is between "h" and "a". The anchor counts only once another letter follows it,
    // and then the whole of "harvest" is dropped.
    run.AddToContent(6, anchored(shape('rect', 10, 10), 0, 0));
  });
  expect(requests.flatMap(({ usrWords }) => usrWords)).toEqual(['good']);
});

test('text that is not to be proofed is left alone, and each script is read in its own language', () => {
  const [hebrew, chinese] = [0x40d, 0x804];
  checked('good 你好', [], (paragraph) => {
    const add = (text: string, change: (run: ParaRun) => void): void => {
      const run = paragraph.createRun();
      run.AddText(text);
      change(run);
      // Inserts before the last item of the paragraph, so that one stays last.
      paragraph.AddToContent(paragraph.Content.length - 1, run);
    };
    for (const run of paragraph.Content) if (run.IsRun()) (run as ParaRun).Pr.Lang.EastAsia = chinese;
    add(' code', ({ Pr }) => keepItem(Pr, c_oSerProp_rPrType.NoProof, new Uint8Array([1])));
    add(' שלום', ({ Pr }) => Object.assign(Pr, { RTL: true }).Lang.Set_FromObject({ Bidi: hebrew }));
  });
  expect(requests.flatMap(({ usrWords, usrLang }) => usrWords.map((word, at) => [word, usrLang[at]]))).toEqual([
    ['good', 0x409],
    ['你好', chinese],
    ['שלום', hebrew],
  ]);
});

test('a wrong word stays marked at its letters while text comes before it, until another takes its place', () => {
  const paragraph = checked('some wxrd here');
  answer(paragraph);
  const [wrong] = paragraph.GetSpellChecker().Elements;
  const run = wrong!.GetStartRun();
  run.AddText('more ', 0);
  // The mark moves from 5 to 10 with the five letters put in before it. Two marks are left, the
  // start and end of "wxrd", as those of correct words were cleared.
  expect([wrong!.Word, wrong!.GetStartInRunPos(), run.SpellingMarks.length]).toEqual(['wxrd', 10, 2]);
  paragraph.ReplaceMisspelledWord('word', wrong!);
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe('more some word here');
  expect(paragraph.ContinueSpellCheck()).toBe(true);
  // "some" and "here" are answered from the earlier pass; only words without a stored answer are
  // sent.
  expect(requests.at(-1)!.usrWords).toEqual(['more', 'word']);
});

test('with changes tracked, the new word is one', () => {
  const paragraph = checked('some wxrd here');
  answer(paragraph);
  (paragraph.LogicDocument as CDocument).SetLocalTrackRevisions(true);
  paragraph.ReplaceMisspelledWord('word', paragraph.GetSpellChecker().Elements[0]!);
  expect(runsOf(paragraph)).toBe('some |+word|-wxrd| here');
});

test('what somebody has added stays that with a corrected word', () => {
  const paragraph = checked('some wxrd here', [], ({ Content: [run] }) =>
    (run as ParaRun).SetReviewType(reviewtype_Add),
  );
  answer(paragraph);
  paragraph.ReplaceMisspelledWord('word', paragraph.GetSpellChecker().Elements[0]!);
  expect(runsOf(paragraph)).toBe('+some word here');
});

test('words on the list of the user are right, and old answers are dropped', () => {
  const paragraph = checked('axa bxb', ['axa']);
  // Pass numbers that have been sent are never negative, so -5 matches none and both words stay
  // undecided.
  paragraph.GetSpellChecker().SpellCheckResponse(-5, [false, false]);
  expect(paragraph.GetSpellChecker().Elements.every((element) => element.IsUndefined())).toBe(true);
  answer(paragraph);
  expect(paragraph.GetSpellChecker().Elements.map(({ Word }) => Word)).toEqual(['bxb']);
});

test('suggestions for a word that is accepted meanwhile reach no other one', () => {
  const paragraph = checked('axa bxb right');
  answer(paragraph);
  const checker = paragraph.GetSpellChecker();
  const [first, second] = checker.Elements;
  checker.CheckVariants(first!);
  // "bxb" moves up to index 0, the very index the pending request for "axa" carries. `Accept` also
  // raises the pass number, which is why the late answer is dropped instead of landing on "bxb".
  checker.Accept('axa');
  checker.SuggestResponse(requests.at(-1)!.RecalcId, requests.at(-1)!.ElementId, ['aha']);
  expect([checker.Elements, second!.GetVariants()]).toEqual([[second], null]);
  checker.CheckVariants(second!);
  checker.SuggestResponse(requests.at(-1)!.RecalcId, requests.at(-1)!.ElementId, ['bob']);
  expect(second!.GetVariants()).toEqual(['bob']);
});
