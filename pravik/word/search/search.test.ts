/*
 * Checks searching and replacing in text documents, and how both keep fonts, fields, links,
 * tracked changes and undo steps intact. A case builds a small document, from plain strings or
 * from WordprocessingML, lets Search fill the document's search engine, then replaces through the
 * engine or the document and compares text, runs or saved XML. Replacing acts on the results of
 * the last search, so the order of calls matters wherever a case searches repeatedly. History and
 * editor are module-wide globals: a case that edits installs a history for its own document, and
 * one that listens to events takes its editor away again. The last cases ask findBesideText for
 * matches outside the running text.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { documentOf, runsOf, shown } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, section } from '../../../tests/openedDocument.ts';
import { filesOf, textOf as partOf } from '../../../tests/savedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { anchored, group, put, shape } from '../../../tests/wordDrawings.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { chartOf } from '../../common/charts/testing/chartFiles.ts';
import { chartText } from '../../common/charts/testing/chartTexts.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { CopyProcessor } from '../../exchange/clipboard/CopyProcessor.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { findBesideText } from './besideText.ts';
import '../index.ts';

// Fonts must be there before the first case, as open lays its document out at once.
beforeAll(useFontPack);

/**
 * The entries of more are laid over a fresh CSearchSettings, so a flag that a case does not name
 * keeps its default.
 */
const settings = (Text: string, more: Partial<CSearchSettings> = {}): CSearchSettings =>
  Object.assign(new CSearchSettings(), { Text, ...more });

/**
 * Makes one paragraph of each text. The history is created after the document is built and laid
 * out, so it holds none of the building, and an undo in a test can take back no more than the
 * test's own edits.
 */
function open(...texts: string[]): CDocument {
  const document = doc([100, 100], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return document;
}
/**
 * Joins the paragraphs with "|", so an expected value shows where one ends. The pattern has no
 * global flag: just the first line end of an element is cut, which is enough for paragraphs
 * without breaks inside.
 */
const textOf = (document: CDocument): string =>
  document.Content.map((element) => element.GetText().replace(/\r\n/, '')).join('|');

// Matches do not overlap: "abab" is found twice in "abababab", at 0 and 4, and once in "abaabab",
// at 3, where the search has to start anew after "aba" led nowhere. Whole words need more than
// spaces: the vowel sign in कमी makes it another word than कम, and Thai words are told apart
// although nothing stands between them. Greek matches across the final sigma and across accents.
// "^s" stands for a no-break space, so "z^sz" fits one of the three gaps.
it.each([
  ['abab', {}, 3],
  ['ABAB', { MatchCase: true }, 0],
  ['über', {}, 2],
  ['über', { WholeWords: true }, 1],
  ['a a', { WholeWords: true }, 1],
  ['कम', { WholeWords: true }, 2],
  ['กา', { WholeWords: true }, 0],
  ['บาท', { WholeWords: true }, 2],
  ['ΟΔΟΣ', {}, 1],
  ['ρολόι', {}, 1],
  ['a^tb', {}, 0],
  ['z^sz', {}, 1],
  ['nowhere', {}, 0],
] as const)('finds "%s" %j', (text, more, count) => {
  const document = open(
    'abababab x',
    'abaabab',
    'Über überall',
    'ba a a',
    'οδος ΡΟΛΟΪ',
    'z z z\u00a0z',
    'कमी कम ✔️कम',
    'อาหาร 900บาทต่อท่าน การเงินบาท',
  );
  expect(document.Search(settings(text, more)).Count).toBe(count);
});

// A number typed for replacing must not hit the tail or the beginning of a longer one. "50 000 €"
// fits the first and the last amount, whose spaces may be narrow ones, but not 250 000 or 1 050
// 000. A further part after a point is allowed: "clause 1" is found in "clause 1.2", yet not in
// "clause 12". Bare digits have no such guard, so "50" is found in both 250 and 500.
it.each([
  ['50 000 €', '50 000 €, 250 000 €, 1\u00a0050\u00a0000\u00a0€, 50\u202f000\u202f€', 2],
  ['250 000', '250 000, 1 250 000, en 2026 250 000,50', 2],
  ['5 %', '2,5 %, 25 %, à 5 %', 1],
  ['clause 1', 'clause 12, clause 1, sous-clause 1.2', 2],
  ['2.1', '2.10, 2.1.3, 3.2.1, 31.2.1999, 2.1', 2],
  ['123-45-67', '8 495 123-45-67', 1],
  ['$50', '$500, $50', 1],
  ['2 enfant', '12 enfants, 2 enfants', 1],
  ['FR-20', 'FR-2024', 1],
  ['50', '250 500', 2],
])('"%s" is replaced in no longer number: %s', (typed, text, count) => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  // The text goes in through takeTyped instead of being assigned to Text, as in the other cases,
  // and IsForReplace is set before that call.
  const sought = Object.assign(new CSearchSettings(), { IsForReplace: true });
  sought.takeTyped(typed);
  expect(open(text).Search(sought).Count).toBe(count);
  vi.unstubAllGlobals();
});

it('finds letters with their reading above them, and replaces them as a whole alone', () => {
  const guided = `<w:r><w:ruby><w:rt>${run('とうきょう')}</w:rt><w:rubyBase>${run('東京')}</w:rubyBase></w:ruby></w:r>`;
  const document = openDocument(`<w:p>${run('東京、')}${guided}${run('の')}</w:p>`, '', section());
  setHistory(new CHistory(document));
  // Searches anew for each text and tries to replace every result, giving one boolean per place. A
  // refused place leaves the document as it is, so the calls below build on one another.
  const replaced = (text: string): boolean[] => {
    const engine = document.Search(settings(text));
    return Object.keys(engine.Elements).map((id) => engine.Replace('大阪', id));
  };
  // Who can only say the word finds it, too; what takes its place is not for the reading alone.
  expect([replaced('きょうの'), replaced('かん')]).toEqual([[false], []]);
  // The first 京 is plain text and becomes 大阪; the second is half of the letters under the reading
  // and is refused. That leaves one 東京 for the last call, the complete base, which may be replaced
  // together with its reading.
  expect(replaced('京')).toEqual([true, false]);
  expect(replaced('京の')).toEqual([false]);
  expect(replaced('東京')).toEqual([true]);
  expect(textOf(document)).toBe('東大阪、大阪の');
});

const sign = (code: string): string => `<w:r><w:sym w:font="Symbol" w:char="${code}"/></w:r>`;
/**
 * Reads as "20°C to 5μg", where the degree sign and the mu are symbol characters instead of
 * letters in the runs beside them.
 */
const withSigns = (): CDocument => {
  const document = openDocument(`<w:p>${run('20')}${sign('F0B0')}${run('C to 5')}${sign('F06D')}${run('g')}</w:p>`);
  setHistory(new CHistory(document));
  return document;
};
/**
 * Collects what stands in runs set in Symbol, without the codes F000 to F0FF that belong there. An
 * empty result means that no ordinary letter has slipped into the symbol font, where it would be
 * drawn as a different sign.
 */
const lettersInSymbolFont = (document: CDocument): string =>
  ((document.Content[0] as Paragraph).Content as ParaRun[])
    .filter(({ Pr }) => Pr.RFonts.Ascii?.Name === 'Symbol')
    .map((one) => one.GetText().replace(/[\uf000-\uf0ff]/g, ''))
    .join('');

// The sought µ is the micro sign, while the symbol reads as the Greek letter mu; they have to
// match all the same. Replaced places must end up in the font of the text, and a sign outside the
// match stays.
it.each([
  ['20°C', '25°C', '25°C to 5μg'],
  ['5µg', '6mg', '20°C to 6mg'],
  ['µg', 'mg', '20°C to 5mg'],
])('finds "%s" with signs of a symbol font, and replaces it by letters', (text, other, expected) => {
  const document = withSigns();
  expect(textOf(document)).toBe('20°C to 5μg');
  const engine = document.Search(settings(text));
  expect(Object.keys(engine.Elements).map((id) => engine.Replace(other, id))).toEqual([true]);
  expect(textOf(document)).toBe(expected);
  expect(lettersInSymbolFont(document)).toBe('');
});

// Steps count from the start of "20°C to 5μg": 3 leads behind the degree sign, 9 before the mu,
// which is then selected, and 10 behind it, where Remove(-1) deletes it backwards. In all three
// cases the neighbour or predecessor is a symbol, and its font must not pass to the typed F.
it.each([
  ['behind a sign', 3, '20°FC to 5μg'],
  ['over a sign', 9, '20°C to 5Fg'],
  ['for a deleted sign', 10, '20°C to 5Fg'],
])('writes letters %s of a symbol font in the font of the text', (place, steps, expected) => {
  const document = withSigns();
  document.MoveCursorToStartPos();
  for (let step = 0; step < steps; step++) document.MoveCursorRight(false, false);
  if (place === 'over a sign') document.MoveCursorRight(true, false);
  if (place === 'for a deleted sign') document.Remove(-1, true);
  document.AddTextWithPr('F');
  expect([textOf(document), lettersInSymbolFont(document)]).toEqual([expected, '']);
});

it('keeps signs in their symbol font when all text gets another font, or loses its own', () => {
  // A sign can also be stored as a private-use character in an ordinary text run with a symbol
  // font. It needs the same protection as a w:sym element, though a space stands in its run.
  const called = run('\uf028 ', '<w:rFonts w:ascii="Symbol" w:hAnsi="Symbol"/>');
  const document = openDocument(`<w:p>${run('20')}${sign('F0B0')}${run('C')}${called}${run('g')}</w:p>`);
  setHistory(new CHistory(document));
  // Runs without text, such as the one for the paragraph end, are left out, so the list has five
  // entries for the five runs built above.
  const fonts = (): (string | undefined)[] =>
    ((document.Content[0] as Paragraph).Content as ParaRun[])
      .filter((one) => one.Content.some((element) => element.IsText()))
      .map(({ Pr }) => Pr.RFonts.Ascii?.Name);
  const fontOf = (name: string): ParaTextPr => {
    const textPr = new CTextPr();
    textPr.RFonts.SetAll(name, -1);
    return new ParaTextPr(textPr);
  };
  document.SelectAll();
  document.AddToParagraph(fontOf('Arial'));
  expect(fonts()).toEqual(['Arial', 'Symbol', 'Arial', 'Symbol', 'Arial']);
  document.ClearParagraphFormatting(false, true);
  expect(fonts()).toEqual([undefined, 'Symbol', undefined, 'Symbol', undefined]);
  // The selection still covers everything. Another symbol font is a deliberate choice of signs, so
  // here the signs change their font too, unlike with Arial.
  document.AddToParagraph(fontOf('Wingdings'));
  expect(new Set(fonts())).toEqual(new Set(['Wingdings']));
});

it('keeps icons in fonts that nobody here knows', () => {
  // The second code lies beyond F0FF, so a check for the usual symbol range alone would miss it.
  // The font name is no known symbol font either, which leaves the w:sym element as the mark of an
  // icon.
  const icons = ['F0C9', 'F1C9'].map((code) => `<w:sym w:font="Ikonen" w:char="${code}"/>`).join('');
  const document = openDocument(`<w:p>${run('a')}<w:r>${icons}</w:r></w:p>`);
  setHistory(new CHistory(document));
  document.SelectAll();
  document.ClearParagraphFormatting(false, true);
  // Comparing with the joined string demands that both icons are saved unchanged and side by side,
  // after formatting was cleared over the whole text.
  expect(partOf(filesOf(document), 'word/document.xml')).toContain(icons);
  document.RemoveSelection();
  document.MoveCursorToEndPos();
  // Typing behind an icon starts a run without its font. Otherwise the letter would be set in a
  // font that may hold nothing but icons.
  document.EnterText('b');
  const runs = (document.Content[0] as Paragraph).Content as ParaRun[];
  expect(runs.filter((one) => one.GetText()).map(({ Pr }) => Pr.RFonts.Ascii?.Name)).toEqual([
    undefined,
    'Ikonen',
    undefined,
  ]);
});

// A private-use character alone does not make a symbol: E123 with an East Asian font and hint is a
// letter. It has to be saved as plain w:t text, and it loses its font when formatting is cleared,
// where an icon would keep it.
it('takes rare letters of Chinese names for text', () => {
  const font = ['ascii', 'hAnsi', 'eastAsia', 'cs'].map((script) => `w:${script}="SimSun"`).join(' ');
  const document = openDocument(`<w:p>${run('\ue123', `<w:rFonts w:hint="eastAsia" ${font}/>`)}</w:p>`);
  setHistory(new CHistory(document));
  const saved = (): string => partOf(filesOf(document), 'word/document.xml');
  expect(saved()).toMatch(/SimSun.*<w:t[^>]*>\ue123<\/w:t>/s);
  document.SelectAll();
  document.ClearParagraphFormatting(false, true);
  expect(saved()).not.toContain('SimSun');
});

// The counterpart to typing after a deleted sign: here an ordinary "a" was written in Symbol, so
// the font is the writer's choice, and the "b" that takes its place inherits it.
it('leaves letters that were written in a symbol font in it when they are corrected', () => {
  const document = openDocument(`<w:p>${run('x')}${run('a', '<w:rFonts w:ascii="Symbol" w:hAnsi="Symbol"/>')}</w:p>`);
  setHistory(new CHistory(document));
  document.MoveCursorToEndPos();
  document.Remove(-1, true);
  document.EnterText('b');
  expect([textOf(document), lettersInSymbolFont(document)]).toEqual(['xb', 'b']);
});

/**
 * A large initial is a framed paragraph of its own, so a word that begins with it is spread over
 * two paragraphs.
 */
const dropCap = (letter: string): string =>
  `<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/></w:pPr>${run(letter)}</w:p>`;

// A replacement is divided as the word was: "twice" puts "T" into the initial and "wice" into the
// next paragraph. With one letter, "I", the rest of the match just goes. An empty replacement
// would leave the initial without a letter, so that place stays while the second "once" is
// removed, although both were counted.
it.each([
  ['once', 'twice', 2, 'T|wice there, twice'],
  ['Once there', 'I', 1, 'I|, once'],
  ['once', '', 2, 'O|nce there, '],
  ['nce', 'x', 0, 'O|nce there, once'],
  ['o', 'u', 2, 'U|nce there, unce'],
])('finds "%s" also where its first letter stands large before the others: "%s"', (words, others, count, text) => {
  const document = openDocument(`${dropCap('O')}<w:p>${run('nce there, once')}</w:p>`);
  setHistory(new CHistory(document));
  // Searching "nce" as a whole word gives 0, which shows that the initial counts as the letter
  // before it.
  const engine = document.Search(settings(words, { WholeWords: words === 'nce' }));
  expect(engine.Count).toBe(count);
  if (words === 'Once there') {
    // The selection holds just the part in the second paragraph, while the text shown around a
    // result has the whole match. Its three parts are what stands before, the match and what
    // stands after.
    document.SelectSearchElement('0');
    expect(document.GetSelectedText()).toBe('nce there');
    expect(engine.Elements['0']!.GetTextAroundSearchResult('0')).toEqual(['', 'Once there', ', once']);
  }
  document.ReplaceSearchElement(others, true);
  expect(textOf(document)).toBe(text);
  // Both paragraphs were changed, and a single undo has to restore the two together.
  document.Document_Undo();
  expect(textOf(document)).toBe('O|nce there, once');
});

it('says so where a place cannot be replaced', () => {
  const document = openDocument(`${dropCap('O')}<w:p>${run('nce')}</w:p>`);
  setHistory(new CHistory(document));
  const sendEvent = vi.fn();
  // The editor is a global that outlives the test. It is removed in the finally block, so that a
  // failing assertion does not leave this mock to hear the events of later cases.
  setEditor({ sendEvent } as unknown as EditorApi);
  try {
    document.Search(settings('once'));
    document.ReplaceSearchElement('', false, '0');
    expect(sendEvent).toHaveBeenCalledWith('kwe_onReplaceRefused');
  } finally {
    setEditor(null);
  }
});

// Signs in the sought text are binding, missing ones are not: the bare محمد finds both spellings,
// while the one with vowel signs finds just its equal and leaves the bare word standing.
it.each([
  ['محمد', 'x يعرف x'],
  ['مُحَمَّدٌ', 'x يعرف محمد'],
  ['שלום', 'x x'],
])('finds and replaces "%s": without vowel signs, it is any word with these letters', (text, expected) => {
  // Hebrew letters are encoded below U+0600 and Arabic ones from there on, so comparing the
  // strings picks the document in the right script.
  const document = open(text < '\u0600' ? 'שָׁלוֹם שלום' : 'مُحَمَّدٌ يعرف محمد');
  const engine = document.Search(settings(text));
  for (const id of Object.keys(engine.Elements)) engine.Replace('x', id);
  expect(textOf(document)).toBe(expected);
});

// What a keyboard gives is taken broadly, what must be typed on purpose is taken exactly. An
// ordinary space also fits a no-break space, so "Jo Smith-Ray" counts 2, but a sought no-break
// space counts 1. A straight quote inside מע"מ also fits ״ and ”, giving 3; alone it finds just
// the two straight ones. Composed and decomposed letters are equal, and a soft hyphen does not
// part a word.
it.each([
  ["vendor's", 2],
  ['vendor’s', 2],
  ['vendorʼs', 2],
  ['Jo Smith-Ray', 2],
  ['Jo\u00a0Smith', 1],
  ['hợp đồng', 4],
  ['clause', 2],
  ['"', 2],
  ['מע"מ', 3],
  ['בית-ספר', 2],
])('finds %s however a text is set', (text, count) => {
  const document = open(
    'Vendor\'s "x “y”',
    'Vendor’s',
    'Jo Smith-Ray, Jo\u00a0Smith\u2011Ray',
    ['hợp đồng', 'hợp đồng'.normalize('NFD'), 'hơ\u0323p đô\u0300ng', 'HỢP ĐỒNG'.normalize('NFD')].join(', '),
    'clause, clau\u00adse',
    'מע"מ, מע״מ, מע”מ, בית-ספר, בית־ספר',
  );
  expect(document.Search(settings(text)).Count).toBe(count);
  document.ReplaceSearchElement('_', true);
  expect(textOf(document).split('_').length - 1).toBe(count);
  // In decomposed text the last letter of a match may be followed by combining marks. They have to
  // go with the letter, or they would settle on the replacement.
  expect(textOf(document)).not.toMatch(/_[\u0300-\u036f]/);
});

// The typed replacement has a straight apostrophe and a plain space. Where the old text had ’ or a
// no-break space at the matching spot, those are carried over, so the two places end up different
// from one string.
it.each([false, true])('keeps the signs of a place where another word comes (match case: %s)', (MatchCase) => {
  const document = open("author’s 12\u00a0km, author's 12 km");
  document.Search(settings("author's 12 km", { MatchCase }));
  document.ReplaceSearchElement("writer's 9 km", true);
  expect(textOf(document)).toBe("writer’s 9\u00a0km, writer's 9 km");
});

// The results are 0 in the first paragraph and 1 and 2 in the third. Going on from 2 leads to 0,
// and going back from 0 leads to 2. GetSearchElementId names the neighbour, and selecting it gives
// the next step its starting point.
it('goes from result to result and around, in both directions', () => {
  const document = open('one two', 'none', 'two two');
  document.MoveCursorToStartOfDocument();
  const engine = document.Search(settings('two'));
  const go = (isNext: boolean): number => {
    document.SelectSearchElement(document.GetSearchElementId(isNext)!);
    return engine.CurId;
  };
  expect([go(true), go(true), go(true), go(true), go(false), go(false)]).toEqual([0, 1, 2, 0, 2, 1]);
  expect(document.GetSelectedText()).toBe('two');
});

// This imitates typing into a search box. "t" selects "tower"; "tw" no longer fits there and moves
// to the first "two"; "two" must stay on it with id 0. Stepping on from the selection as usual
// would lead to id 1.
it('finds a text that grows where its first letters were found', () => {
  const document = open('a tower', 'two two');
  document.MoveCursorToStartOfDocument();
  const places = ['t', 'tw', 'two'].map((text) => {
    const engine = document.Search(settings(text));
    document.SelectSearchElement(document.GetSearchElementId(true, true)!);
    return [engine.CurId, engine.Count];
  });
  expect(places).toEqual([
    [0, 3],
    [0, 2],
    [0, 2],
  ]);
});

// The place decides the capitals as long as case is ignored: "Users" gives "People", "USERS" gives
// "PEOPLE". Capitals in the replacement itself are not lowered, so "Ann Lee" stays even for
// "users", and "pH values" keeps its small p at "Users". With MatchCase the text is written as
// typed. "^s" and "^=" become a no-break space and a dash, while "^-" is no code and stays in
// "10^-3".
it.each([
  ['users', 'people', {}, 'people, People, PEOPLE'],
  ['users', 'people', { MatchCase: true }, 'people, Users, USERS'],
  ['Users', 'Ann Lee', {}, 'Ann Lee, Ann Lee, ANN LEE'],
  ['USERS', 'GmbH', {}, 'GmbH, GmbH, GmbH'],
  ['users', 'Users', {}, 'Users, Users, Users'],
  ['users', 'pH values', {}, 'pH values, pH values, PH VALUES'],
  ['users', 'a^tb', {}, 'a b, A b, A B'],
  ['users', 'a^sb^=c', {}, 'a\u00a0b–c, A\u00a0b–c, A\u00a0B–C'],
  ['users', '10^-3', {}, '10^-3, 10^-3, 10^-3'],
])('replaces "%s" by "%s" %j with the capitals of each place', (sought, text, more, expected) => {
  const document = open('users, Users, USERS');
  document.Search(settings(sought, more));
  document.ReplaceSearchElement(text, true);
  expect(textOf(document)).toBe(expected);
});

// In Turkish, i and İ are a pair, and so are ı and I. Both searching and writing have to use that
// pairing: "izmir" at İSTANBUL becomes İZMİR, and "ısı" at IŞIK becomes ISI.
it.each([
  ['istanbul', 'izmir', 'izmir İZMİR İzmir IŞIK ışık'],
  ['ışık', 'ısı', 'istanbul İSTANBUL İstanbul ISI ısı'],
  ['IŞIK', 'IR', 'istanbul İSTANBUL İstanbul IR IR'],
])('replaces "%s" by "%s" with the capitals of its language', (sought, text, expected) => {
  const words = 'istanbul İSTANBUL İstanbul IŞIK ışık';
  const turkish = '<w:rPr><w:lang w:val="tr-TR"/></w:rPr>';
  const document = openDocument(`<w:p><w:r>${turkish}<w:t>${words}</w:t></w:r></w:p>`, '', section());
  setHistory(new CHistory(document));
  document.Search(settings(sought));
  document.ReplaceSearchElement(text, true);
  expect(textOf(document)).toBe(expected);
});

it('a capital with a dot is followed by one, whatever language the text is marked as', () => {
  const document = open('İstanbul, Istanbul');
  document.Search(settings('istanbul'));
  document.ReplaceSearchElement('izmir', true);
  expect(textOf(document)).toBe('İzmir, Izmir');
});

// Capitals at the place alone are ambiguous. Small letters beside USA show that it is an
// abbreviation, so the replacement stays as typed; in "TO THE USA" the whole line is in capitals,
// and it follows. A lone "USA" has nothing around it to decide by and is treated as an
// abbreviation.
it('knows shortened names from lines in capitals', () => {
  const document = open('to the USA', 'TO THE USA', 'USA');
  document.Search(settings('usa'));
  document.ReplaceSearchElement('United States', true);
  expect(textOf(document)).toBe('to the United States|TO THE UNITED STATES|United States');
});

it('replaces what a closed document leaves open', () => {
  // The document is read-only apart from the range marked for everyone. Of five results, 0 stands
  // before the range, 1 and 2 inside it, and two behind it.
  const settingsPart = '<w:documentProtection w:edit="readOnly" w:enforcement="1"/>';
  const range = `<w:permStart w:id="7" w:edGrp="everyone"/>${run('cat, cat')}<w:permEnd w:id="7"/>`;
  const body = `<w:p>${run('cat.')}${range}${run('.cat')}</w:p><w:p>${run('cat')}</w:p>`;
  const document = openDocument(body, '', undefined, { settings: settingsPart });
  setHistory(new CHistory(document));
  document.Search(settings('cat'));
  expect(document.ReplaceSearchElement('dog', false, '0')).toBe(false);
  // Replacing all reports true as soon as something was replaced, although three of the five
  // places had to stay.
  expect(document.ReplaceSearchElement('dog', true)).toBe(true);
  expect(textOf(document)).toBe('cat.dog, dog.cat|cat');
});

it('replaces all places as one step to undo', () => {
  const document = open('cat, Cat', 'concatenate');
  document.Search(settings('cat'));
  expect(document.ReplaceSearchElement('bird', true)).toBe(true);
  expect(textOf(document)).toBe('bird, Bird|conbirdenate');
  document.Document_Undo();
  expect(textOf(document)).toBe('cat, Cat|concatenate');
});

it('tells once of the results while all of them are replaced', () => {
  const document = open('a b a b a', 'a a');
  const sendEvent = vi.fn();
  setEditor({ sendEvent } as unknown as EditorApi);
  try {
    document.Search(settings('a'));
    document.ReplaceSearchElement('c', true);
  } finally {
    setEditor(null);
  }
  // Five places were replaced, but the event about the current result came once. Sending it per
  // place would make a listener do its work again for each replacement in a long document.
  expect(textOf(document)).toBe('c b c b c|c c');
  expect(sendEvent.mock.calls.filter(([name]) => name === 'kwe_onSetSearchCurrent')).toHaveLength(1);
  expect(sendEvent).toHaveBeenCalledWith('kwe_onReplaceAll', 5, 5);
});

// The bold run follows directly on "2". A replacement inserted at the border could fall into the
// run before it and lose the bold, so the check reads this very run instead of the paragraph.
it('writes a replacement as its first letter was, whatever stands before it', () => {
  const document = open('2');
  const paragraph = document.Content[0] as Paragraph;
  const run = paragraph.createRun();
  run.AddText('old x');
  run.SetBold(true);
  paragraph.AddToContent(1, run);
  document.Search(settings('old'));
  document.ReplaceSearchElement('new', true);
  expect(run.GetText()).toBe('new x');
});

// Direction follows the new text just where it makes up the whole paragraph. "yes or no" keeps
// running left to right though it then begins with Arabic, and the way back with "ja!" turns the
// first paragraph again.
it('lets a paragraph whose whole text is replaced run as the new one is written, there and back', () => {
  const document = open('yes', 'yes or no');
  const directions = (): boolean[] => document.Content.map((one) => (one as Paragraph).isRtlDirection());
  document.Search(settings('yes'));
  document.ReplaceSearchElement('نعم (أ)', true);
  expect(directions()).toEqual([true, false]);
  document.Search(settings('نعم (أ)'));
  document.ReplaceSearchElement('ja!', true);
  expect(directions()).toEqual([false, false]);
});

it('leaves a marked text marked where it is replaced', () => {
  const document = open('see ', 'end');
  const paragraph = document.Content[0] as Paragraph;
  const yellow = new CDocumentColor(255, 255, 0);
  // The index serves as the vertical alignment too, so the match "old2" crosses two runs of
  // different height that share one highlight.
  for (const [at, text] of ['old', '2'].entries()) {
    const run = paragraph.createRun();
    run.AddText(text);
    run.Set_HighLight(yellow);
    run.Set_VertAlign(at);
    paragraph.AddToContent(at + 1, run);
  }
  document.Search(settings('old2'));
  document.ReplaceSearchElement('new3', true);
  // Colours are compared by identity: the new runs have to carry the same colour object as the old
  // ones.
  const marked = paragraph.Content.filter((item) => item.IsRun() && item.Pr.HighLight === yellow);
  expect(marked.map((item) => (item as ParaRun).GetText()).join('')).toBe('new3');
});

// Expected values write raised text as ^{…} and lowered text as _{…}. A replacement takes over the
// height of the parts it corresponds to: "10-12 mol" for "10-3" raises "-12" and leaves " mol" on
// the line. Where nothing corresponds, as with "0.3" or "Hydrogen", all of it stands on the line.
it.each([
  ['10-3', '10-4', '10^{-4}, CO_{2}, H_{2}O, x^{2}'],
  ['10-3', '10-12 mol', '10^{-12} mol, CO_{2}, H_{2}O, x^{2}'],
  ['10-3', '0.3', '0.3, CO_{2}, H_{2}O, x^{2}'],
  ['-3, CO', '-4, SO', '10^{-4}, SO_{2}, H_{2}O, x^{2}'],
  ['co2', 'CO2 gas', '10^{-3}, CO_{2} gas, H_{2}O, x^{2}'],
  ['O, x2', 'O and x2', '10^{-3}, CO_{2}, H_{2}O and x^{2}'],
  ['CO2, H2O', 'H2O', '10^{-3}, H_{2}O, x^{2}'],
  ['H2O', 'Hydrogen', '10^{-3}, CO_{2}, Hydrogen, x^{2}'],
  ['x2', 'x squared', '10^{-3}, CO_{2}, H_{2}O, x squared'],
])('letters stay above and below the line: "%s" → "%s"', (sought, other, expected) => {
  const raised = (text: string): string => run(text, '<w:vertAlign w:val="superscript"/>');
  const lowered = (text: string): string => run(text, '<w:vertAlign w:val="subscript"/>');
  const body = [run('10'), raised('-3'), run(', CO'), lowered('2'), run(', H'), lowered('2'), run('O, x'), raised('2')];
  const document = openDocument(`<w:p>${body.join('')}</w:p>`);
  setHistory(new CHistory(document));
  const heights = (): string =>
    ((document.Content[0] as Paragraph).Content as ParaRun[])
      .filter((one) => !one.IsParaEndRun())
      .map((one) => [one.GetText(), one.Pr.VertAlign] as const)
      .map(([text, height]) => (text && height ? `${height === 1 ? '^' : '_'}{${text}}` : text))
      .join('');
  const before = heights();
  // Both rounds use one document, so the first must be undone completely before the second. With
  // tracking, accepting the changes is a step of its own, hence the second undo.
  for (const isTracked of [false, true]) {
    document.TrackRevisions = isTracked;
    document.Search(settings(sought));
    document.ReplaceSearchElement(other, true);
    if (isTracked) document.AcceptAllRevisionChanges();
    expect(heights()).toBe(expected);
    document.Document_Undo();
    if (isTracked) document.Document_Undo();
    expect(heights()).toBe(before);
  }
});

// The semicolons place "old" alone, at the start, at the end or in the middle of its run, so that
// a run has to be split differently each time.
it.each(['old', 'old;text', 'an;old', 'an;old;text'])(
  '"%s" stays hidden, or what somebody has added, where it is replaced',
  (text) => {
    const added = `<w:ins w:id="1" w:author="Eve">${run(text)}</w:ins>`;
    const document = openDocument(
      [added, run(text, '<w:vanish/>')].map((one) => `<w:p>${run('x;')}${one}${run(';y')}</w:p>`).join(''),
    );
    setHistory(new CHistory(document));
    document.Search(settings('old'));
    document.ReplaceSearchElement('new', true);
    // Joins just the runs that pass the test, so a replacement that lost Eve's insertion mark or
    // the hidden property would be missing from the result.
    const textIn = (at: number, isSought: (one: ParaRun) => boolean): string =>
      (document.Content[at] as Paragraph).Content.filter((item) => item.IsRun() && isSought(item as ParaRun))
        .map((item) => (item as ParaRun).GetText())
        .join('');
    const replaced = text.replace('old', 'new');
    expect(textIn(0, (one) => one.GetReviewInfo()?.UserName === 'Eve')).toBe(replaced);
    expect(textIn(1, ({ Pr }) => Pr.Vanish === true)).toBe(replaced);
  },
);

// The hidden word starts inside a link and ends outside it, right behind visible text. The new
// word must not join the visible run before it, which would uncover what was hidden.
it('what stands before a hidden text that is replaced stays visible', () => {
  const hidden = '<w:vanish/>';
  const link = `<w:hyperlink w:anchor="a">${run('o', hidden)}</w:hyperlink>`;
  const document = openDocument(`<w:p>${run('an;')}${link}${run('ld;', hidden)}</w:p>`);
  setHistory(new CHistory(document));
  document.Search(settings('old'));
  document.ReplaceSearchElement('new', true);
  const visible: string[] = [];
  document.CheckRunContent((one) => {
    if (!one.isHidden()) visible.push(one.GetText());
    return false;
  });
  expect([textOf(document), visible.join('').trim()]).toEqual(['an;new;', 'an;']);
});

it('replaces all places while changes are tracked, which parts the runs around them', () => {
  const document = open('cat, Cat and cat');
  document.TrackRevisions = true;
  document.Search(settings('cat'));
  expect(document.ReplaceSearchElement('bird', true)).toBe(true);
  // In this notation "-" marks a removed run, "+" an added one, and "|" parts the runs. The runs
  // are split at the first place while later results are still waiting, and these must keep
  // pointing at their own letters.
  const runs = '-cat|+bird|, |-Cat|+Bird| and |-cat|+bird';
  expect(runsOf(document.Content[0] as Paragraph)).toBe(runs);
  // What is removed already stays, for whoever rejects that.
  document.TrackRevisions = false;
  document.Search(settings('cat'));
  expect([document.ReplaceSearchElement('dog', true), runsOf(document.Content[0] as Paragraph)]).toEqual([false, runs]);
});

// The removed "old " may be read or skipped: "one old" includes it, while "one new text" passes
// over it. It is never replaced itself. The new text goes before it, and the remaining runs on
// either side are joined instead of leaving fragments.
it.each([
  ['one new text', 'a phrase', 'a phrase|-old | here'],
  ['one old', 'a', 'a|-old |new text here'],
  ['text here', '', 'one |-old |new '],
])('what is left around a removed text is one: "%s" → "%s"', (sought, others, runs) => {
  const removed = '<w:del w:id="1" w:author="B"><w:r><w:delText xml:space="preserve">old </w:delText></w:r></w:del>';
  const text = (words: string): string => `<w:r><w:t xml:space="preserve">${words}</w:t></w:r>`;
  const document = openDocument(`<w:p>${text('one ')}${removed}${text('new text here')}</w:p>`);
  setHistory(new CHistory(document));
  const paragraph = document.Content[0] as Paragraph;
  const before = runsOf(paragraph);
  expect(document.Search(settings(sought)).Count).toBe(1);
  document.ReplaceSearchElement(others, true);
  expect(runsOf(paragraph)).toBe(runs);
  document.Document_Undo();
  // Undo has to bring back the same division into runs, not just the same text.
  expect(runsOf(paragraph)).toBe(before);
});

// "/" parts the paragraphs and "^" is the cursor. Replacing all leaves it inside "two". After the
// undo, the next result from there is the "cat" behind it; once that is replaced, the search goes
// around to the first one.
it('comes back to the cursor after replacing, and goes on with the next place', () => {
  const document = documentOf('cat cat/one tw^o cat');
  setHistory(new CHistory(document));
  const engine = document.Search(settings('cat'));
  document.ReplaceSearchElement('bird', true);
  expect(shown(document)).toBe('bird bird/one tw^o bird');
  document.Document_Undo();
  document.Search(settings('cat'));
  document.SelectSearchElement(document.GetSearchElementId(true)!);
  document.ReplaceSearchElement('bird', false, String(engine.CurId));
  document.SelectSearchElement(document.GetSearchElementId(true)!);
  expect([document.GetSelectedText(), textOf(document)]).toEqual(['cat', 'cat cat|one two bird']);
});

it('shows the text around a place in a paragraph that holds an anchored drawing', () => {
  const document = open('one two three');
  const paragraph = document.Content[0] as Paragraph;
  put(paragraph, anchored(shape('rect', 10, 10), 50, 0), 3);
  document.Search(settings('two'));
  expect(paragraph.GetTextAroundSearchResult('0')).toEqual(['one ', 'two', ' three']);
});

// Position 5 lies between "co" and "mes". The drawing occupies a place in the content but none in
// the text, so the match runs across it, and replacing may take the letters away but not the
// drawing.
it('finds a word from whose middle a drawing hangs, and replaces it around the drawing', () => {
  const document = open('it comes today');
  setHistory(new CHistory(document));
  const paragraph = document.Content[0] as Paragraph;
  const drawing = anchored(shape('rect', 10, 10), 50, 0);
  put(paragraph, drawing, 5);
  expect(document.Search(settings('comes today')).Count).toBe(1);
  document.ReplaceSearchElement('came', true);
  expect([textOf(document), paragraph.GetAllDrawingObjects().includes(drawing)]).toEqual(['it came', true]);
  document.Document_Undo();
  expect(textOf(document)).toBe('it comes today');
});

// Of six words on either side four remain, which is 28 of 42 characters before and 24 of 36 after.
// The cut falls between words, and an ellipsis marks it.
it('cuts the text around a place between words', () => {
  const document = open(`${'before '.repeat(6)}two${' after'.repeat(6)}`);
  document.Search(settings('two'));
  const around = (document.Content[0] as Paragraph).GetTextAroundSearchResult('0');
  expect(around).toEqual([`… ${'before '.repeat(4)}`, 'two', `${' after'.repeat(4)} …`]);
});

it('finds and replaces the title of a chart, as one step to undo', () => {
  const document = open('one sale', 'two');
  const series = [{ values: [1, 2] }];
  // The chart sits within a group, so the search has to go down through nested drawings to reach
  // its title.
  const space = chartOf(chartText({ kind: 'barChart', series, title: 'Sales' }));
  put(document.Content[1] as Paragraph, anchored(group([40, 30], 40, 30, space), 50, 0), 1);
  document.Search(settings('sale'));
  expect(document.SearchEngine.Count).toBe(2);
  document.ReplaceSearchElement('loss', true);
  const [title] = space.getTitleTexts();
  // "Sale" is replaced by "Loss" and the remaining "s" stays, hence "Losss".
  expect([textOf(document), title!.GetText().trim()]).toEqual(['one loss|two', 'Losss']);
  document.Document_Undo();
  expect(title!.GetText().trim()).toBe('Sales');
});

it('the text of a field belongs to that around it, and goes with it; its code is not found', () => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const text = (words: string): string => `<w:r><w:t xml:space="preserve">${words}</w:t></w:r>`;
  const code = `${char('begin')}<w:r><w:instrText>SEQ Figure</w:instrText></w:r>${char('separate')}`;
  const document = openDocument(`<w:p>${text('See Figure ')}${code}${text('12')}${char('end')}${text('3.')}</w:p>`);
  setHistory(new CHistory(document));
  const count = (words: string): number => document.Search(settings(words)).Count;
  expect(['Figure 12', 'Figure 123', 'e 1', 'SEQ'].map(count)).toEqual([1, 1, 1, 0]);
  // The last count searched for "SEQ" and found nothing, so the engine must be filled again before
  // replacing. The match covers the entire field value, and the field goes with it, while the "3"
  // behind it stays: "See Table 43."
  count('Figure 12');
  document.ReplaceSearchElement('Table 4', true);
  const [paragraph] = document.Content as Paragraph[];
  expect([paragraph!.GetText({ ParaSeparator: '' }), paragraph!.GetAllFields()]).toEqual(['See Table 43.', []]);
});

// The part that both texts share is left untouched. As "3.1" stands in both, just the words beside
// it are rewritten, and the field with its value survives, even where the match includes it.
it.each([
  ['clause 3.1', 'section 3.1', 'see section 3.1 below'],
  ['clause 3.1', 'clause 3.1 (a)', 'see clause 3.1 (a) below'],
  ['3.1 below', '3.1 hereof', 'see clause 3.1 hereof'],
])('a field whose text stays is no part of what "%s" → "%s" replaces', (words, others, text) => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = `${char('begin')}<w:r><w:instrText>REF target</w:instrText></w:r>${char('separate')}`;
  const before = '<w:r><w:t xml:space="preserve">see clause </w:t></w:r>';
  const after = '<w:r><w:t xml:space="preserve"> below</w:t></w:r>';
  const document = openDocument(`<w:p>${before}${code}${run('3.1')}${char('end')}${after}</w:p>`);
  setHistory(new CHistory(document));
  document.Search(settings(words));
  document.ReplaceSearchElement(others, true);
  const [paragraph] = document.Content as Paragraph[];
  const values = paragraph!.GetAllFields().map((field) => field.GetFieldValueText());
  expect([paragraph!.GetText({ ParaSeparator: '' }), values]).toEqual([text, ['3.1']]);
});

it('what a field draws of its code is found, and cannot be replaced', () => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = `${char('begin')}<w:r><w:instrText>EQ \\o\\ad(\\s\\up 9(かん),漢) \\f(1,2)</w:instrText></w:r>${char('end')}`;
  const document = openDocument(`<w:p>${run('古い')}${code}${run('字')}</w:p>`);
  setHistory(new CHistory(document));
  const count = (words: string): number => document.Search(settings(words)).Count;
  // "12" is not found, as 1 and 2 are the two parts of a fraction, but "2字" is, since the lower
  // part is followed directly by the next text. "up" belongs to the code and is not drawn.
  expect(['漢', 'かん', '12', 'up', '2字'].map(count)).toEqual([1, 1, 0, 0, 1]);
  // The array is evaluated from left to right: the refused replacement concerns "2字", the last
  // text searched, and the new count proves that it is still there.
  expect([document.ReplaceSearchElement('x', true), count('2字')]).toEqual([false, 1]);
  // It is copied and deleted as a whole, and has its letters as a text.
  count('漢');
  document.SelectSearchElement('0');
  for (const text of [document.GetSelectedText(false), new CopyProcessor(document).getHtml('')])
    expect(text).toContain('漢');
  document.Remove(1, true);
  expect((document.Content[0] as Paragraph).GetText({ ParaSeparator: '' })).toBe('古い字');
});

it('what a field shows in place of its stored value is what people find, read and copy', () => {
  const char = (type: string, data = ''): string => `<w:r><w:fldChar w:fldCharType="${type}">${data}</w:fldChar></w:r>`;
  const code = (text: string): string => `<w:r><w:instrText>${text}</w:instrText></w:r>`;
  // The result counts from zero, so 1 selects "Oslo".
  const list =
    '<w:ffData><w:ddList><w:result w:val="1"/><w:listEntry w:val="Rome"/><w:listEntry w:val="Oslo"/></w:ddList></w:ffData>';
  // The stored 99 is out of date on purpose: the document has one page, so 1 is shown, and a
  // search for 99 must find nothing.
  const count = `${char('begin')}${code('NUMPAGES')}${char('separate')}${run('99')}${char('end')}`;
  const choice = `${char('begin', list)}${code('FORMDROPDOWN')}${char('end')}`;
  // A field nested in the code of another. Its current value 1 enters the sum, which gives 2
  // instead of the stored 88.
  const sum = `${char('begin')}${code('=1+')}${count}${char('separate')}${run('88')}${char('end')}`;
  const entry = `${char('begin')}<w:r><w:rPr><w:vanish/></w:rPr><w:instrText>XE "a"</w:instrText><w:fldChar w:fldCharType="end"/></w:r>`;
  // A field that is begun but never ended must not swallow its text: the words still have to be
  // copied.
  const half = `<w:p>${char('begin')}${code('IF')}${run('nothing ends this')}</w:p>`;
  const document = openDocument(
    `<w:p>${entry}${run('pages:')}${count}${run(',city:')}${choice}${run(',next:')}${sum}</w:p>${half}`,
  );
  setHistory(new CHistory(document));
  const text = 'pages:1,city:Oslo,next:2';
  expect(document.Content[0]!.GetText({ ParaSeparator: '' })).toBe(text);
  expect(['99', 'pages:1,', 'Oslo'].map((words) => document.Search(settings(words)).Count)).toEqual([0, 1, 1]);
  // The last search was for "Oslo", which comes from the list of the field and not from letters in
  // a run, so there is nothing to write over.
  expect(document.ReplaceSearchElement('Bergen', true)).toBe(false);
  document.SelectAll();
  for (const copied of [document.GetSelectedText(false), new CopyProcessor(document).getHtml('')])
    for (const words of [text, 'nothing ends this']) expect(copied).toContain(words);
});

// The first link loses all its letters for a moment, and with tracking its old and new text stand
// side by side until accepted. It must neither vanish nor let "there" land outside, so two links
// are expected in both rounds.
it('a link whose whole text is replaced keeps the new one, also where changes are tracked', () => {
  const link = (text: string): string => `<w:hyperlink w:anchor="x">${run(text)}</w:hyperlink>`;
  for (const isTracked of [false, true]) {
    const document = openDocument(`<w:p>${link('here')}${run('after here')}${link('here and here')}</w:p>`);
    setHistory(new CHistory(document));
    document.TrackRevisions = isTracked;
    document.Search(settings('here'));
    document.ReplaceSearchElement('there', true);
    document.TrackRevisions = false;
    document.AcceptRevisionChanges(undefined, true);
    const [paragraph] = document.Content as Paragraph[];
    const links = paragraph!.Content.filter((item) => item instanceof ParaHyperlink);
    expect(paragraph!.GetText({ ParaSeparator: '' })).toBe('thereafter therethere and there');
    expect(links).toHaveLength(2);
  }
});

it('what a control asks for is not replaced', () => {
  // The showingPlcHdr mark makes "name" a prompt and not content, so it stays, while the same word
  // in the next paragraph is replaced.
  const prompt = `<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent><w:p>${run('name')}</w:p></w:sdtContent></w:sdt>`;
  const document = openDocument(`${prompt}<w:p>${run('name')}</w:p>`);
  setHistory(new CHistory(document));
  document.Search(settings('name'));
  document.ReplaceSearchElement('x', true);
  expect(document.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' }))).toEqual([
    'name',
    'x',
  ]);
});

// "Bob" is the visible text of the link and thus not beside the text. "Ann" as a whole word drops
// the properties, whose title says "Annual". "Cook" stands in the code of an index entry, but its
// keyword "XE" is not reported. "E=450" spans two equation runs, and the fraction does not count
// as containing "/", which is found in the link address alone.
it.each([
  ['Ann', {}, ['links', 'authors', 'properties']],
  ['Ann', { WholeWords: true }, ['links', 'authors']],
  ['Bob', {}, []],
  ['Cook', {}, ['codes']],
  ['XE', {}, []],
  ['chart of sales', {}, ['descriptions']],
  ['E=450', {}, ['equations']],
  ['/', {}, ['links']],
] as const)('tells where "%s" stands beside the text %j', (text, more, places) => {
  const link =
    '<w:fldSimple w:instr="HYPERLINK &quot;https://example.com/ann&quot;"><w:r><w:t>Bob</w:t></w:r></w:fldSimple>';
  const drawing = `<w:r><w:pict><v:rect alt="A chart of sales" style="width:9pt;height:9pt"/></w:pict></w:r>`;
  const entry = '<w:fldSimple w:instr="XE &quot;Cook, Bea&quot;"/>';
  const [one, two] = [1, 2].map((digit) => `<m:r><m:t>${digit}</m:t></m:r>`);
  const half = `<m:f><m:num>${one}</m:num><m:den>${two}</m:den></m:f>`;
  const document = openDocument(
    `<w:p><w:ins w:id="1" w:author="Ann">${run('new')}</w:ins>${link}${drawing}${entry}<m:oMath><m:r><m:t>E=</m:t></m:r><m:r><m:t>450</m:t></m:r>${half}</m:oMath></w:p>`,
  );
  document.information.Core.title = 'Annual report';
  expect(findBesideText(document, settings(text, more))).toEqual(places);
});

it('tells of words in charts, and in a header that no page shows now', () => {
  // A header of the type "first" is used just where a section asks for a different first page. Its
  // words are still reported, as they would come to light once that setting is turned on.
  const last = section('<w:headerReference w:type="first" r:id="header1"/>');
  const document = openDocument(`<w:p>${run('text')}</w:p>`, '', last, { header1: `<w:p>${run('For Ann')}</w:p>` });
  expect(findBesideText(document, settings('Ann'))).toEqual(['headers']);
});
