/*
 * Drives the spell checker of a document with a made-up dictionary and fake time. The editor set
 * before each test collects requests in one shared list, and check() lets the timers run, empties
 * that list and answers by a simple rule. The tests then compare the marked words, or look at the
 * requests themselves where it matters what was asked and in which order. Nothing is asked until a
 * test turns spelling on.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import '../index.ts';
import { CLang } from '../../common/formatting/text/CLang.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SpellRequest } from '../paragraph/spelling/CParagraphSpellChecker.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CDocument } from './CDocument.ts';

const english = 0x409;
let requests: SpellRequest[] = [];
/**
 * The editor reads this at each call, so a test can let the dictionary arrive halfway.
 */
let isDictionaryThere = true;

beforeAll(useFontPack);
beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  isDictionaryThere = true;
  const spellCheck = (request: SpellRequest): void => void requests.push(request);
  const api: Partial<EditorApi> = {
    SpellCheckApi: { spellCheck, checkDictionary: () => isDictionaryThere },
    sendEvent() {},
  };
  setEditor(api as EditorApi);
});
afterEach(() => {
  setEditor(null);
  vi.useRealTimers();
});

function opened(...texts: string[]): CDocument {
  const document = doc([200, 100], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  // A word at the cursor counts as still being written and gets no mark. Tests that want all wrong
  // words marked therefore open with an empty first paragraph, where the cursor stays.
  document.MoveCursorToStartOfDocument();
  return document;
}

/** Lets time pass, and answers that every word with an x is wrong. */
function check(document: CDocument): void {
  vi.runAllTimers();
  // Taking the requests out first leaves the list empty, so whatever the answers set off waits for
  // the next check.
  for (const { ParagraphId, RecalcId, usrWords } of requests.splice(0)) {
    const paragraph = document.Content.find(({ Id }) => Id === ParagraphId) as Paragraph;
    // True stands for a right word, in the order of usrWords.
    const answers = usrWords.map((word) => !word.includes('x'));
    paragraph.GetSpellChecker().SpellCheckResponse(RecalcId, answers);
  }
}

const marked = (document: CDocument): string[] =>
  document.Content.flatMap((element) => (element as Paragraph).GetSpellChecker().Elements)
    .filter(({ StartMark }) => StartMark.isMisspelled())
    .map(({ Word }) => Word);

test('words are marked while spelling is on, from the moment that their dictionary is there', () => {
  isDictionaryThere = false;
  const document = opened('', 'axa bxb', 'right axa');
  check(document);
  document.spellChecker.turn(true);
  check(document);
  expect(marked(document)).toEqual([]);
  isDictionaryThere = true;
  // Paragraphs without a dictionary were set aside under their language; this asks for the English
  // ones again, with no change to the text.
  document.spellChecker.onDictionary(english);
  check(document);
  expect(marked(document)).toEqual(['axa', 'bxb', 'axa']);
  // The marks of this word go at once in all checked paragraphs, so no check is needed before the
  // next expectation.
  document.spellChecker.accept('axa', false);
  expect(marked(document)).toEqual(['bxb']);
  document.spellChecker.turn(false);
  expect(marked(document)).toEqual([]);
  // Turning spelling off cleared the marks and flagged the paragraphs, so they are read again now.
  // The accepted word stays accepted: bxb comes back, axa does not.
  document.spellChecker.turn(true);
  check(document);
  expect(marked(document)).toEqual(['bxb']);
});

test('words are checked again in the language that somebody chooses, right-to-left ones if it is theirs', () => {
  const document = opened('', 'axa', 'שלום');
  ((document.Content[2] as Paragraph).Content[0] as ParaRun).Pr.RTL = true;
  document.spellChecker.turn(true);
  check(document);
  document.SelectAll();
  const [german, hebrew] = [0x407, 0x40d];
  const asked = [german, hebrew].map((language) => {
    const Lang = new CLang();
    Lang.choose(language);
    document.FormatText({ Lang });
    // The requests are wanted here and not their answers, so the timers run without check().
    vi.runAllTimers();
    return requests.splice(0).flatMap(({ usrLang }) => usrLang);
  });
  // German reaches the left-to-right word alone, which makes one word to check. Hebrew is given to
  // both words, which makes two.
  expect(asked).toEqual([[german], [hebrew, hebrew]]);
});

test('a word is left alone until the cursor has left it', () => {
  const document = opened('');
  document.spellChecker.turn(true);
  document.EnterText(Array.from('some wxrd', (letter) => letter.codePointAt(0)!));
  check(document);
  expect(marked(document)).toEqual([]);
  // The cursor now stands at "some", so "wxrd" counts as written and can be marked.
  document.MoveCursorToStartOfDocument();
  document.UpdateSelection();
  check(document);
  expect(marked(document)).toEqual(['wxrd']);
});

test('the word with the cursor is checked when somebody asks for it', () => {
  const document = opened('axa bxb');
  document.spellChecker.turn(true);
  check(document);
  expect(marked(document)).toEqual(['bxb']);
  // This works only on a paragraph that has been read and is remembered for its unfinished word,
  // hence the check before it.
  document.spellChecker.checkCurrentWord(document.Content[0] as Paragraph);
  document.UpdateSelection();
  check(document);
  expect(marked(document)).toEqual(['axa', 'bxb']);
});

test('an answer that comes after the text has changed marks nothing', () => {
  const document = opened('', 'axa right');
  document.spellChecker.turn(true);
  vi.runAllTimers();
  // The request is kept back unanswered while the paragraph gets another text.
  const [late] = requests.splice(0);
  const paragraph = document.Content[1] as Paragraph;
  paragraph.Remove_FromContent(0, 1);
  // The callback moves the first run of a newly built paragraph into this one, which now reads
  // "right again".
  p('right again', (other) => paragraph.AddToContent(0, other.Content[0]!))(document);
  paragraph.ContinueSpellCheck();
  // The answers belong to "axa right". Taken by position they would mark "right", now the first
  // word; the old RecalcId tells that they are out of date.
  paragraph.GetSpellChecker().SpellCheckResponse(late!.RecalcId, [false, true]);
  expect(marked(document)).toEqual([]);
});

test('words that are seen come first, whatever else waits', () => {
  // Ten paragraphs in a row share a word: 0 to 9 have "worda", 40 to 49 "worde", 50 to 59 "wordf".
  const document = opened(...Array.from({ length: 60 }, (_, index) => `word${'abcdefghij'[Math.floor(index / 10)]}`));
  const visible = [document.Pages.length - 1];
  const m_oWordControl = { map: { visible: () => visible }, scrollTop: 0, viewHeight: 0 };
  // Turning on only schedules the first slice, so the view set on the next line is there before
  // the order is chosen.
  document.spellChecker.turn(true);
  document.DrawingDocument = { m_oWordControl } as unknown as CDocument['DrawingDocument'];
  vi.runAllTimers();
  document.DrawingDocument = null;
  const asked = requests.map(({ usrWords }) => usrWords[0]);
  // The word at the cursor is still being written.
  expect([asked.length, asked[0]]).toEqual([59, 'worde']);
});
