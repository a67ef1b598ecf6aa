/*
 * Exercises the corrections made while somebody types: quotes, dashes, sentence capitals, lists,
 * links and the signs around which French sets blanks. Most tests open a document from a short
 * source string, feed it text one letter at a time through the editor's own input methods, and
 * compare the outcome with an expected string in which `^` is the cursor and `/` a paragraph's
 * end. The settings, the clock, the editor and the history are shared state, so the hooks and
 * `open` set them up before any letter is entered. Other tests run the same typing in table cells,
 * on slides, under tracked changes, through search and replace, and after an undo.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { documentOf, paragraphs, runsOf, shown } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { table } from '../../../tests/tables.ts';
import { doc } from '../../../tests/wordDocument.ts';
import { AutoCorrectSettings } from '../../common/api/typingCorrections.ts';
import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { History, setCollaborativeEditing, setEditor, setHistory } from '../../common/base/globals.ts';
import { keepItem } from '../../common/base/records/keptItems.ts';
import type { CoEditing, EditorApi } from '../../common/base/services.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_DrawingObjects } from '../document/elementTypes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import '../index.ts';

beforeAll(useFontPack);
let settings: AutoCorrectSettings;
// The clock is faked because the pause between two letters counts: `type` and `compose` move it on
// themselves. Settings are made anew for each test, so what one test switches off does not reach
// the next one.
beforeEach(() => {
  vi.useFakeTimers();
  settings = new AutoCorrectSettings();
  settings.change({ doubleSpaces: true });
  setEditor({ sendEvent: () => undefined, autoCorrection: settings } as unknown as EditorApi);
});
afterEach(() => {
  vi.useRealTimers();
  setEditor(null);
});

/**
 * Windows language identifiers. The runs take them as the value of their language, and the
 * exceptions at the end of the tests are looked up by the same numbers, such as 1033 for English.
 */
const languages = {
  ar: 1025,
  cs: 1029,
  en: 1033,
  de: 1031,
  es: 3082,
  fr: 1036,
  hr: 1050,
  it: 1040,
  ja: 1041,
  ru: 1049,
  sv: 1053,
  tr: 1055,
} as const;

function setLanguage(document: CDocument, language: keyof typeof languages): void {
  document.CheckRunContent((run) => {
    run.Set_Lang({ Val: languages[language] });
    return false;
  });
}

/**
 * The default source is an empty paragraph with the cursor in it. The history is replaced after
 * the text and its language are in place, so undo reaches back to the typing and no further: a
 * test that undoes everything ends at its source text.
 */
function open(source = '^', language: keyof typeof languages = 'en'): CDocument {
  const document = documentOf(source);
  setLanguage(document, language);
  setHistory(new CHistory(document));
  return document;
}

/** Types as a person does, a letter after the other; a line break is the Enter key. */
function type(document: CDocument, text: string, pause = 150): void {
  for (const letter of text) {
    // The time passes before the letter is entered, so two letters in a row are 150 ms apart
    // unless a test asks for another pause. Iterating the string yields whole code points, so a
    // sign outside the basic plane would be entered once, not as two halves.
    vi.advanceTimersByTime(pause);
    if (letter === '\n') document.AddNewParagraph();
    else document.EnterText([letter.codePointAt(0)!]);
  }
}

/** As a phone's keyboard does: each word grows in place, and stands when a blank comes. */
function compose(document: CDocument, text: string): void {
  // Splits into words and single blanks: `she said` gives `she`, a blank, `said`. `match` returns
  // null for a text without any match, hence the empty list. Only the plain space is entered
  // directly; a line break would be composed like a word, so texts for this function must have
  // none.
  for (const word of text.match(/\S+|\s/g) ?? []) {
    vi.advanceTimersByTime(500);
    if (word === ' ') {
      document.EnterText([32]);
      continue;
    }
    document.Begin_CompositeInput();
    const codes = Array.from(word, (letter) => letter.codePointAt(0)!);
    // Each pass replaces the whole composition by a prefix one letter longer, so `say` arrives as
    // `s`, `sa`, `say`. Quotes and hyphens therefore come inside a word that is still changing,
    // and not as separate key presses.
    for (let length = 1; length <= codes.length; length++) document.Replace_CompositeText(codes.slice(0, length));
    document.End_CompositeInput();
  }
}

describe('quotes and dashes', () => {
  const cases = [
    ['en', '"Well," she said -- 1', '“Well,” she said — 1^'],
    ['de', '"Well," she said -- 1', '„Well,“ she said — 1^'],
    ['fr', '"Well," she said -- 1', '«\u00a0Well,\u00a0» she said — 1^'],
    ['sv', '"A"', '”A”^'],
    ['ru', '"A"', '«A»^'],
    ['hr', `"don't"`, `„don't“^`],
    ['en', `('a') it's 5-"b"`, '(‘a’) it’s 5-“b”^'],
    ['de', `'A' geht's`, '‚A‘ geht’s^'],
    ['de', `"A 'B'" 'C "D"'`, '„A ‚B‘“ ‚C „D“‘^'],
    ['ar', `"'A' B"`, '”’A‘ B“^'],
    ['it', `"l'altro" dell'"uso"`, '«l’altro» dell’«uso»^'],
    ['es', '¿"Sí"? ¡"No"!', '¿“Sí”? ¡“No”!^'],
    ['ja', '彼は"はい"と："A。"', '彼は“はい”と：“A。”^'],
    ['en', '"Wait--"', '“Wait—”^'],
    ['en', '- -a', '- -a^'],
  ] as const;
  test.each(cases)('%s: %s', (language, text, expected) => {
    // Bullets and capitals are switched off because they would alter these texts too: `- -a`
    // begins like a list item, and `"don't"` begins a sentence with a small letter.
    settings.change({ bulletedLists: false, sentences: false });
    // Both ways of entering must end in the same text, each in a document of its own. The
    // function's name is passed as the message, so a failure tells which of the two differed.
    for (const enter of [type, compose]) {
      const document = open('^', language);
      enter(document, text);
      expect(shown(document), enter.name).toBe(expected);
    }
  });

  // Both rows carry the mark against checking and differ in the font alone. So the mark by itself
  // does not stop corrections: in Arial `"a"` and `--` are still replaced, while in Courier New
  // nothing changes.
  test.each([
    ['Courier New', 'run.  say("a") --force '],
    ['Arial', 'Run.  say(“a”) —force '],
  ])('of what is marked as not to be checked, only code stays as it is typed: %s', (name, expected) => {
    const document = open();
    paragraphs(document)[0]!.CheckRunContent((run) => {
      const look = run.Pr.Copy();
      look.RFonts.SetAll(name);
      keepItem(look, c_oSerProp_rPrType.NoProof, new Uint8Array([1]));
      run.Set_Pr(look);
      return false;
    });
    type(document, 'run.  say("a") --force ');
    expect(shown(document)).toBe(`${expected}^`);
  });

  // Traced: `A--` becomes `A—`, the first undo brings back both hyphens, and a third hyphen leaves
  // `A---` alone. Two more undos empty the paragraph. Hyphens typed after that are new signs, and
  // the refusal does not hold for them, so the dash is made again.
  test('undo takes back the correction first, and it is not made again there', () => {
    const document = open();
    type(document, 'A--');
    expect(shown(document)).toBe('A—^');
    document.Document_Undo();
    expect(shown(document)).toBe('A--^');
    type(document, '-');
    expect(shown(document)).toBe('A---^');
    document.Document_Undo();
    document.Document_Undo();
    expect(shown(document)).toBe('^');
    type(document, 'A--');
    expect(shown(document)).toBe('A—^');
  });
});

test.each([
  ['two spaces end a sentence', 'Yes  No', 'Yes. No^'],
  ['also behind a word that was corrected', 'yes  www.example.org  no', 'Yes. www.example.org. no^'],
  ['and behind an address, whatever ends it', 'https://a.org/  no/  and', 'https://a.org/. No/  and^'],
  ['but not behind a period, nor when typed slowly', 'Yes.  No', 'Yes.  No^'],
  ['nor do more of them, which part words', 'Name   no    yes', 'Name   no    yes^'],
  ['sentences begin with capitals', 'one two. (three) four! five?', 'One two. (Three) four! five?^'],
  [
    'but not behind what is quoted, nor an ellipsis',
    '"where?" he asked. "go!" she said… and left. he',
    '“Where?” he asked. “Go!” she said… and left. he^',
  ],
  ['nor one that takes a sentence up', '"...and then?"\n... and so\n', '“...and then?”/... and so/^'],
  [
    'but not behind a shortened word, an initial, or where somebody wrote capitals',
    'Ask e.g. me etc. or J. smith. iPad a',
    'Ask e.g. me etc. or J. smith. iPad a^',
  ],
  [
    'nor behind those of citations',
    'See id. at 4; Roe v. the City, cert. denied; 42 et seq. and no',
    'See id. at 4; Roe v. the City, cert. denied; 42 et seq. and no^',
  ],
  ['names and marks keep their letters', '/s/ Roe. @anna wrote. #todo ', '/s/ Roe. @anna wrote. #todo ^'],
  [
    'labels of clauses stay as they were typed',
    '(c) the tenant. (iv) the owner, or\nb) both. xi. none',
    '(c) the tenant. (iv) the owner, or/b) both. xi. none^',
  ],
  [
    'signs of quantities and units keep their small letters',
    'n = 5. t is the time. mm is short for it. a rod',
    'n = 5. t is the time. mm is short for it. A rod^',
  ],
  ['the last word of a paragraph counts', 'one\ntwo\n', 'One/Two/^'],
])('%s', (_name, text, expected) => {
  const document = open();
  type(document, text);
  expect(shown(document)).toBe(expected);
});

test.each([
  [
    'a letter goes on behind its salutation',
    'Sehr geehrte Frau Meyer,\n\nsie\nes\n',
    'Sehr geehrte Frau Meyer,//sie/Es/^',
  ],
  [
    'references keep their letters',
    'Nach Buchst. a LGebG d. h. ab 3. dieses. sie ',
    'Nach Buchst. a LGebG d. h. ab 3. dieses. Sie ^',
  ],
  ['days begin no list', '1. Mai: Ausflug\n2. Juni 2027 ', '1. Mai: Ausflug/2. Juni 2027 ^'],
  ['nor do they alone', '1. Mai\n3. Oktober\n', '1. Mai/3. Oktober/^'],
  ['findings keep their labels', 'Aus. bb) dem Grund. Aus ', 'Aus. bb) dem Grund. Aus ^'],
])('German: %s', (_name, text, expected) => {
  const document = open('^', 'de');
  type(document, text);
  expect(shown(document)).toBe(expected);
});

test.each([
  ['a text', (): CDocument => open('^', 'de')],
  [
    'a slide',
    (): CDocument => {
      // An empty box whose text is marked as German, since the day must be recognised by the
      // language of the text. `enterContent` then puts the cursor into the shape, so that `type`
      // works on a presentation as it does on a document.
      const presentation = openSlide(box(p('', '', 'lang="de-DE"')));
      const [shape] = presentation.Slides[0]!.cSld.spTree;
      presentation.enterContent((shape as CShape).getDocContent()!, docpostype_DrawingObjects);
      return presentation;
    },
  ],
])('a day leaves its paragraph where that stood in %s', (_where, start) => {
  const document = start();
  const paragraph = document.GetCurrentParagraph(true)!;
  const indents = { Left: 20, Right: 10, FirstLine: 5 };
  paragraph.Set_Ind(indents);
  type(document, '1. ');
  // The blank behind `1.` makes a list, which brings indents of its own. `Mai` then shows that a
  // date was meant, and the list is taken back; the paragraph must return to 20, 10 and 5, not to
  // the defaults. Without the check in the middle, the test would also pass if no list had ever
  // been made.
  expect(paragraph.Pr.Ind).not.toMatchObject(indents);
  type(document, 'Mai ');
  expect(paragraph.Pr.Ind).toMatchObject(indents);
});

test('in a cell, a letter is a quantity, unless it is a word', () => {
  // A lone `a` at the start of a cell may be a symbol, as in `a in mm`, and stays small. `i` in
  // English and `в` in Russian are words of one letter and get their capitals, as does the longer
  // `load`.
  for (const [language, text, expected] of [
    ['en', 'a in mm', 'a in mm'],
    ['en', 'load in kN', 'Load in kN'],
    ['en', 'i agree ', 'I agree'],
    ['ru', 'в работе ', 'В работе'],
  ] as const) {
    const document = doc([100, 100], table([60], [['']]));
    setLanguage(document, language);
    const paragraph = document.GetAllParagraphs({ All: true })[0] as Paragraph;
    paragraph.Document_SetThisElementCurrent(false);
    type(document, text);
    expect(paragraph.GetText().trim()).toBe(expected);
  }
});

// The Turkish row also checks the letters themselves: `iplik` becomes `İplik` with its dot, and
// `ışık` becomes `Işık` without one. The Greek `Τηλ.` ends no sentence even in text marked as
// English, but `κράτησης.` does, so `νέα` gets its capital.
test.each([
  [
    'tr',
    'iplik San. ve Tic. Ltd. Şti. ile (bkz. 3. madde). ışık ',
    'İplik San. ve Tic. Ltd. Şti. ile (bkz. 3. madde). Işık ',
  ],
  ['en', 'pens (ink etc.) and Τηλ. κράτησης. νέα ', 'Pens (ink etc.) and Τηλ. κράτησης. Νέα '],
  [
    'en',
    '(see table 4.) until 5/12. buy tel./fax. rolls (ink, etc.). they ',
    '(See table 4.) Until 5/12. Buy tel./fax. rolls (ink, etc.). They ',
  ],
] as const)('shortened words end no sentence (%s)', (language, text, expected) => {
  const document = open('^', language);
  type(document, text);
  expect(shown(document)).toBe(`${expected}^`);
});

test('among several people, whoever has written a word gives it its capital', () => {
  setCollaborativeEditing({} as CoEditing);
  for (const enter of [type, compose]) {
    // `one` is in the document before any typing, so it counts as somebody else's and keeps its
    // small letter, though it begins the sentence. `three` is typed here and becomes `Three`.
    const document = open('one^');
    enter(document, ' two. three ');
    expect(shown(document)).toBe('one two. Three ^');
  }
  // `afterEach` does not reset this global, so it has to be done here for the tests that follow.
  setCollaborativeEditing(null);
});

test('French text has blanks that do not break before some signs', () => {
  const document = open('^', 'fr');
  type(document, '"oui" Non ? A 10:30 ou http://a.fr. Bien!? "Oui!" (Quoi?) Fin:\n');
  expect(shown(document)).toBe(
    '«\u00a0Oui\u00a0» Non\u00a0? A 10:30 ou http://a.fr. Bien\u00a0!? «\u00a0Oui\u00a0!\u00a0» (Quoi\u00a0?) Fin\u00a0:/^',
  );
});

/** The texts of the paragraphs, behind the labels of lists and a tab. */
const labelled = (document: CDocument): string[] =>
  paragraphs(document).map((paragraph) => paragraph.GetText({ ParaSeparator: '' }));

describe('lists', () => {
  // A list begins with the first label of its kind: `1. A` makes one, `2. A` alone does not. Below
  // an earlier list, though, `2. C` goes on with it. The empty line in `1. A\n\nB` shows that
  // Enter in an empty item ends the list, so `B` has no label.
  test.each([
    ['* A', ['\u2022\tA']],
    ['- A', ['\u2013\tA']],
    ['> A', ['\u2b9a\tA']],
    ['1. A\nB', ['1.\tA', '2.\tB']],
    ['(1) A\nB', ['(1)\tA', '(2)\tB']],
    ['a) A\nB', ['a)\tA', 'b)\tB']],
    ['I. A\nB', ['I.\tA', 'II.\tB']],
    ['A 1. B', ['A 1. B']],
    ['2. A', ['2. A']],
    ['A. B', ['A. B']],
    ['* * *\n- -\nB', ['* * *', '- -', 'B']],
    ['I. M. Smith ', ['I. M. Smith ']],
    ['1. A\n\nB\n2. C', ['1.\tA', 'B', '2.\tC']],
  ])('%j', (text, expected) => {
    const document = open();
    type(document, text);
    expect(labelled(document)).toEqual(expected);
  });

  test('items that go on with the sentence of the one above keep their small letters', () => {
    const document = open();
    type(document, '1. a device with:\n');
    const { NumId } = paragraphs(document)[1]!.GetNumPr()!;
    // The second item is moved one level down, and the items after it inherit that. At index 3 the
    // level goes back to 0. The lower items follow a colon or a comma and stay small, while `both
    // of them` stands on the upper level again and gets its capital.
    paragraphs(document)[1]!.SetNumPr(NumId, 1);
    type(document, 'a housing,\na carrier. it is small\n');
    paragraphs(document)[3]!.SetNumPr(NumId, 0);
    type(document, 'both of them\nnothing else\n');
    expect(paragraphs(document).map((one) => one.GetText({ Numbering: false }).trim())).toEqual([
      'A device with:',
      'a housing,',
      'a carrier. It is small',
      'Both of them',
      'Nothing else',
      '',
    ]);
  });

  test('whoever signs a German letter begins none', () => {
    const document = open('^', 'de');
    type(document, 'i. A. Meyer\nI. A');
    expect(labelled(document)).toEqual(['i. A. Meyer', 'I.\tA']);
  });

  test('a marker that stood there before is text', () => {
    // The label comes from the source, and only the blank and the letter are typed. Compare `1. A`
    // typed in full, which makes a list.
    const document = open('1.^');
    type(document, ' A');
    expect(labelled(document)).toEqual(['1. A']);
  });

  test('a sign that is text above is text here, too', () => {
    const document = open('* 3.4.1832/† 1901/^');
    // The source has a line that begins with `*` as plain text, so a typed `*` is taken as text as
    // well. `slice(2)` skips the two paragraphs of the source. The last line is an item of the
    // dash list begun above it, with the `*` kept in its text.
    type(document, '* 5.6.1840\n- A\n* B');
    expect(labelled(document).slice(2)).toEqual(['* 5.6.1840', '\u2013\tA', '\u2013\t* B']);
  });

  test('words that are like a shortened month are items', () => {
    const document = open('^', 'cs');
    type(document, '1. pro koho ');
    expect(labelled(document)).toEqual(['1.\tPro koho ']);
  });

  test('one step takes the list back, and typing leaves nothing else to undo', () => {
    const document = open();
    type(document, '1. ');
    expect([labelled(document), shown(document)]).toEqual([['1.\t'], '^1.\t']);
    document.Document_Undo();
    expect([labelled(document), shown(document)]).toEqual([['1. '], '1. ^']);
    // Removes the blank and types it again. The `1.` in front is still the one from which the list
    // was taken back, so a new blank must not bring the list back, nor does `x` become a capital.
    document.removeAtCursor(-1, false);
    type(document, ' x ');
    expect(labelled(document)).toEqual(['1. x ']);
    // Typing after an undo drops the step that was undone, so the list can't come back by a redo
    // either.
    expect((History as CHistory).Can_Redo()).toBe(false);
  });

  test.each([
    ['* B', ['\u2022|B']],
    ['1) "C"\nD', ['11|“C”', '11|D']],
    ['1. Mai\n3. Juni', ['100|1. Mai', '100|3. Juni'], 'de-DE'],
  ])('on slides: %j', (typed, expected, language = 'en-US') => {
    const presentation = openSlide(box(p('A', '', `lang="${language}"`)));
    const text = (presentation.Slides[0]!.cSld.spTree[0] as CShape).getDocContent()!;
    presentation.enterContent(text, docpostype_DrawingObjects);
    presentation.MoveCursorToEndPos();
    type(presentation, `\n${typed}`);
    // Shows the bullet's sign if it has one, or else the number of its type. The first paragraph,
    // `A`, had nothing typed into it and shows 100, so the 100 in front of `1. Mai` means that no
    // list was made there.
    const bullets = text.GetAllParagraphs({ All: true }).map((paragraph) => {
      const bullet = paragraph.Get_PresentationNumbering();
      return `${bullet?.m_sChar ?? bullet?.m_nType}|${paragraph.GetText({ ParaSeparator: '' })}`;
    });
    expect(bullets).toEqual(['100|A', ...expected]);
  });
});

test('addresses become links, and undo takes just that back', () => {
  const document = open();
  type(document, 'See (www.example.org), me@example.org ');
  // Picks the items of the paragraph that have a `Value`, which here are the links; plain runs
  // have none. The visible text is checked separately, because making a link must not change it.
  const links = (): string[] =>
    paragraphs(document)[0]!.Content.flatMap((item) => ('Value' in item ? [`${item.Value}`] : []));
  expect(links()).toEqual(['http://www.example.org', 'mailto:me@example.org']);
  expect(shown(document)).toBe('See (www.example.org), me@example.org ^');
  // One undo removes the link of the mail address and leaves both its text and the earlier link.
  // The `x` typed next must not bring it back.
  document.Document_Undo();
  expect(links()).toEqual(['http://www.example.org']);
  type(document, 'x');
  expect(shown(document)).toBe('See (www.example.org), me@example.org x^');
  // The bracket that closes `(b` belongs to the address. The next one, which closes the bracket
  // opened before `https`, and the period do not, so the link ends at `a_(b)`.
  type(document, ' (https://example.org/a_(b)). ');
  expect(links().at(-1)).toBe('https://example.org/a_(b)');
});

// Each row gives the source, what is sought, its replacement, the language and the result. The
// replacement follows the place it goes to: next to `Smith's` the apostrophe stays straight, next
// to `Smith’s` it is curled. Where a curled quote itself is replaced by a straight one, the
// straight one stays, or the replacement would have no effect.
test.each([
  ['“I’m Smith”', 'Smith', "O'Neill's", 'en', '“I’m O’Neill’s”'],
  ["Smith's, Smith’s", "Smith's", "O'Neill's", 'en', "O'Neill's, O’Neill’s"],
  ['au café', 'café', '"Lion"', 'fr', 'au «\u00a0Lion\u00a0»'],
  ['Smith', 'Smith', "O'Neill", 'hr', "O'Neill"],
  ['a “Rose”', '“', '"', 'en', 'a "Rose”'],
  ['a Rose', 'Rose', '^s"Lion"', 'en', 'a \u00a0“Lion”'],
] as const)('in %s, quotes that come for %s are as if typed: %s (%s)', (source, sought, text, language, expected) => {
  const document = open(source, language);
  document.Search(Object.assign(new CSearchSettings(), { Text: sought }));
  document.ReplaceSearchElement(text, true);
  expect(paragraphs(document)[0]!.GetText({ ParaSeparator: '' })).toBe(expected);
});

test('behind a link no sentence begins, and a quote closes', () => {
  const document = open();
  type(document, 'See www.example.org ');
  // Takes away the blank that ended the address, so the quote is typed right behind the link. It
  // must close there, and `then` must stay small although the address contains periods.
  document.removeAtCursor(-1, false);
  type(document, '" then ');
  expect(shown(document)).toBe('See www.example.org” then ^');
});

test('tracked changes: what somebody else wrote is struck out', () => {
  const document = open('A-^');
  paragraphs(document)[0]!.CheckRunContent((run) => {
    run.SetBold(true);
    return false;
  });
  // Tracking is turned on after the text has been made bold, so the starting text is not a tracked
  // change itself. The dash is made of one hyphen that was there and one just typed: the old one
  // remains as struck out, the new one simply goes, and the dash is added in the bold of its
  // surroundings.
  document.TrackRevisions = true;
  type(document, '- "B');
  expect(runsOf(paragraphs(document)[0]!)).toBe('b:A|-b:-|+b:— “B');
});

test('tracked changes: what is to go is no part of what is typed beside it', () => {
  // The brackets select `t`. Typing over it under tracking strikes it out but leaves it in the
  // paragraph, directly before `one`. The capital in `One` shows that the struck letter is not
  // read as the beginning of the word.
  const document = open('[t]able');
  document.TrackRevisions = true;
  type(document, 'one ');
  expect(runsOf(paragraphs(document)[0]!)).toBe('-t|+One |able');
});

test('choices are kept, and others stay as they are', () => {
  settings.change({ quotes: false });
  const document = open();
  type(document, '"A--');
  expect(shown(document)).toBe('"A—^');
});

test('exceptions by language', () => {
  const { exceptions } = settings;
  const words = exceptions.ToExceptionArray(['abcd', '', 'aefg']);
  // Words are grouped under the code of their first letter, 97 for `a`. The empty entry is
  // dropped, and the longest length is 4.
  expect([[...words], exceptions.MaxLen]).toEqual([[[97, ['abcd', 'aefg']]], 4]);
  exceptions.add_Exception('Foo.', 1033);
  exceptions.remove_Exception('etc', 1033);
  // Neither capitals nor a period at the end matter: `Foo.` is found as `foo`, and removing `etc`
  // also removes `etc.`. `vs` was there from the start and is not touched by either change.
  expect(['foo', 'etc.', 'vs'].map((word) => exceptions.isException(word, 1033))).toEqual([true, false, true]);
  expect(exceptions.isException('foo', 1031)).toBe(false);
  // German, Swedish and English chronicles cite "Ek et al." alike; in Dutch, the word ends sentences.
  const isException = [1031, 1053, 1033, 1043].map((language) => exceptions.isException('al.', language));
  expect(isException).toEqual([true, true, true, false]);
});
