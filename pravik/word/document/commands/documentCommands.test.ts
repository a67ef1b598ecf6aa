/*
 * Runs document commands on small documents and compares the text with its cursor, the layout, the
 * undo steps and the events that are sent. `open` makes a laid-out document with an empty history,
 * `goTo` places the cursor, and `laidOut` finishes a layout and checks it against a fresh one. The
 * history and the editor are globals: `open` replaces the first, and the second is cleared after
 * each test. In the expected texts "^" marks the cursor and "/" parts paragraphs.
 */
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { paragraphs, runsOf, shown } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, run } from '../../../../tests/openedDocument.ts';
import { table } from '../../../../tests/tables.ts';
import { doc, layoutOf, p } from '../../../../tests/wordDocument.ts';
import { c_oKweSectionBreakType, hdrftr_Footer } from '../../../common/base/codes/binary/documentProperties.ts';
import { tblwidth_Pct } from '../../../common/base/codes/textFormatting.ts';
import { History, setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import { CSearchSettings } from '../../../common/search/CSearchSettings.ts';
import type { EditorKeyEvent } from '../../../common/view/input/types.ts';
import { CCommentData } from '../../annotations/CCommentData.ts';
import '../../index.ts';
import { ParaTextPr } from '../../../common/formatting/text/ParaTextPr.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CRunFootnoteReference } from '../../run/elements/noteReferences.ts';
import { SectPr } from '../../sections/SectPr.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDrawingDocument } from '../../view/CDrawingDocument.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
// Some tests put a stub in the place of the editor; it must not hear the events of the test that
// follows.
afterEach(() => setEditor(null));

/**
 * The history is replaced after the document has been built and laid out, so an undo in a test
 * takes back only what the test itself has done.
 */
function open(...parts: Parameters<typeof doc>): CDocument {
  const document = doc(...parts);
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  document.MoveCursorToStartOfDocument();
  return document;
}

/** The element with the cursor is put there, and the cursor at its start or end. */
function goTo(document: CDocument, index: number, isEnd = false): void {
  // The index alone only says which element has the cursor, so the place inside that element is
  // set right after it.
  document.RemoveSelection();
  document.CurPos.ContentPos = index;
  if (isEnd) document.Content[index]!.MoveCursorToEndPos(false);
  else document.Content[index]!.MoveCursorToStartPos(false);
}

/** The layout, which a fresh one must equal. */
function laidOut(document: CDocument): string[] {
  // The layout may go on in slices, so it is driven to its end here. Each use of this helper
  // thereby also checks that a layout after a change, which may begin in the middle, comes out the
  // same as one from the start.
  while (document.FullRecalc.Continue) document.step();
  // Read before the full layout below, which would overwrite what is to be compared.
  const layout = layoutOf(document);
  document.RecalculateAllAtOnce(true);
  expect(layoutOf(document)).toEqual(layout);
  return layout;
}

/**
 * Makes a new object with each call. Without margins the whole 60 by 40 page is there for text.
 */
const section = (): SectPr => {
  const sectPr = new SectPr();
  sectPr.SetPageSize(60, 40);
  sectPr.SetPageMargins(0, 0, 0, 0);
  return sectPr;
};

describe('commands', () => {
  test('one that fails leaves the text as it was, and tells so; the next one works', () => {
    const document = open([100, 100], p('one'), p('two'));
    const sendEvent = vi.fn();
    setEditor({ sendEvent } as unknown as EditorApi);
    document.EnterText('a');
    // The inner edit with "b" has already ended when the drawing change throws. The outer edit
    // must take it back all the same, as an inner one does not stand on its own.
    const fail = (): boolean =>
      document.edit(0, () => {
        document.edit(0, () => void document.onTarget('EnterText', 'b'));
        document.changeDrawings(0, () => {
          throw new Error('lost');
        });
      });
    // The caller gets the error, too. It passes through several nested actions on its way out, and
    // still the editor is told only once.
    expect(fail).toThrow('lost');
    expect(sendEvent.mock.calls.filter(([name]) => name === 'kwe_onError')).toHaveLength(1);
    expect(shown(document)).toBe('a^one/two');
    document.EnterText('c');
    expect(shown(document)).toBe('ac^one/two');
    document.Document_Undo();
    // One undo takes back both "a" and "c": the command that failed left no step between them, nor
    // did it part the typing into two steps.
    expect([shown(document), (History as CHistory).Can_Redo()]).toEqual(['^one/two', true]);
  });

  test('an undo that fails does not keep others from working', () => {
    const document = open([100, 100], p('one'));
    document.EnterText('a');
    document.AddNewParagraph();
    // The newest point belongs to the new paragraph; its first change is made to throw when it is
    // undone.
    vi.spyOn((History as CHistory).Points.at(-1)!.Items[0]!.Data!, 'Undo').mockImplementation(() => {
      throw new Error('lost');
    });
    expect(() => document.Document_Undo()).toThrow('lost');
    document.Document_Undo();
    document.EnterText('b');
    // Only the letters are looked for, which leaves open what the broken undo did to the
    // paragraphs. What counts is that the second undo took the "a" away and that typing works
    // again.
    expect(document.GetText()).toContain('b');
    expect(document.GetText()).not.toContain('a');
  });

  test('a deleted table leaves the pages, and comes back with undo', () => {
    const document = open([60, 20], p('one'), table([60], [['a'], ['b'], ['c'], ['d']]), p('two'));
    const before = layoutOf(document);
    // Position 1 and count 1 take just the table. Then "two" moves from index 2 to 1 and stands on
    // the first page behind "one".
    document.edit(0, () => document.RemoveFromContent(1, 1));
    expect(laidOut(document)).toEqual(['0.0 0:0-0 1:0-0']);
    document.Document_Undo();
    expect(laidOut(document)).toEqual(before);
  });

  test('Enter at the end of a section stays in it, and the next one keeps its own headers', () => {
    const document = open(
      [60, 40],
      p('one', (paragraph) => paragraph.Set_SectionPr(section())),
      p('two'),
    );
    // Only the first section gets a header or footer of its own. The last section has none before
    // Enter and must have none after it, which the check of GetFinalSectPr shows.
    document.createHdrFtr(document.SectionsInfo.GetSectPrByIndex(0)!, 1, false, false);
    document.RecalculateAllAtOnce(true);
    goTo(document, 0, true);
    document.AddNewParagraph();
    // The new paragraph is element 1 and still on the first page, so the section ends behind it;
    // "two" has become element 2 and keeps its page.
    expect(laidOut(document)).toEqual(['0.0 0:0-0 1:0-0', '1.0 2:0-0']);
    expect(document.GetFinalSectPr().IsAllHdrFtrNull()).toBe(true);
    document.Document_Undo();
    expect(laidOut(document)).toEqual(['0.0 0:0-0', '1.0 1:0-0']);
  });

  test('the section with the cursor is that of its paragraph, also for notes', () => {
    const document = open(
      [60, 80],
      p('one', (paragraph) => paragraph.Set_SectionPr(section())),
      p('two'),
    );
    // Both sections get the same page size and a continuous break, so that they share one page.
    // Then the page cannot tell which section the cursor is in; the check for a single page makes
    // sure of this.
    document.SectPr.SetPageSize(60, 40);
    document.SectPr.Set_Type(c_oKweSectionBreakType.Continuous);
    const note = document.Footnotes.CreateFootnote();
    const run = paragraphs(document)[1]!.createRun();
    run.AddToContent(0, new CRunFootnoteReference(note));
    paragraphs(document)[1]!.AddToContent(0, run);
    document.RecalculateAllAtOnce(true);
    expect(document.Pages).toHaveLength(1);
    const first = document.SectionsInfo.GetSectPrByIndex(0);
    // The comparison is made before `expect`, so a failure shows a plain false instead of two
    // large objects.
    expect(document.GetCurrentSectPr() === first).toBe(true);
    goTo(document, 1);
    expect(document.GetCurrentSectPr() === document.SectPr).toBe(true);
    // The cursor of the main text goes back to the first section before the note is entered. The
    // last section can then only come from the place of the note's reference, which is in the
    // second paragraph.
    goTo(document, 0);
    document.Footnotes.Set_CurrentElement(false, 0, note);
    expect(document.GetCurrentSectPr() === document.SectPr).toBe(true);
  });
});

describe('the view', () => {
  // Replaces the drawing side by a proxy that notes the name of each method called on it and
  // returns nothing. Only `m_oLogicDocument` gives a real value, the document.
  const watch = (document: CDocument): string[] => {
    const calls: string[] = [];
    document.DrawingDocument = new Proxy(
      {},
      { get: (_, name) => (name === 'm_oLogicDocument' ? document : () => void calls.push(String(name))) },
    ) as CDrawingDocument;
    return calls;
  };

  test('follows the cursor, as soon as its page is laid out', async () => {
    const document = open([60, 8], ...Array.from({ length: 70 }, () => p('one')));
    const calls = watch(document);
    document.MoveCursorToEndPos();
    // `splice(0)` empties the list while reading it, so the next check sees only the calls made
    // after this one.
    expect(calls.splice(0)).toContain('scrollToTarget');
    document.EnterText('a');
    expect(calls.splice(0)).toContain('scrollToTarget');
    document.RecalculateFromStart();
    document.MoveCursorToEndPos();
    // The layout was just started anew and is still going on, so the page with the cursor does not
    // exist yet and nothing may scroll. The scrolling has to come later, without another command,
    // once the layout gets there.
    expect([document.FullRecalc.Continue, calls.includes('scrollToTarget')]).toEqual([true, false]);
    await vi.waitUntil(() => !document.FullRecalc.Continue, { timeout: 10_000 });
    expect(calls).toContain('scrollToTarget');
    // What it has still to tell is not for the next test.
    document.DrawingDocument = null;
  });

  test('keys lead through pages that are half empty, and past text that found no room on its page', () => {
    // The break before "two" leaves the first page with one line only. The long paragraph must
    // keep its lines together, so it moves on to the next page when the rest of its page is too
    // short.
    const isBroken = (paragraph: Paragraph): void => void (paragraph.Pr.PageBreakBefore = true);
    const isWhole = (paragraph: Paragraph): void => void (paragraph.Pr.KeepLines = true);
    const lines = Array.from({ length: 7 }, () => p('line'));
    const document = open([60, 40], p('one'), p('two', isBroken), ...lines, p('word '.repeat(30), isWhole), p('end'));
    // Makes sure that the difficult case is really there: a paragraph whose first page holds none
    // of its lines, shown by an end line below 0.
    expect(paragraphs(document).some(({ Pages }) => Pages.length > 1 && Pages[0]!.EndLine < 0)).toBe(true);
    // Each method of this stub returns the number 20, whatever it is asked.
    document.DrawingDocument = new Proxy({}, { get: () => () => 20 }) as CDrawingDocument;
    const last = document.Content.length - 1;
    const press = (name: 'MoveCursorPageDown' | 'MoveCursorPageUp' | 'MoveCursorDown' | 'MoveCursorUp'): number => {
      // The document has 11 elements, and 30 presses are meant to be more than enough. A cursor
      // that gets stuck on the way would stop at an index between 0 and `last`.
      for (let count = 0; count < 30; count++) document[name]();
      return document.CurPos.ContentPos;
    };
    expect([press('MoveCursorPageDown'), press('MoveCursorPageUp')]).toEqual([last, 0]);
    expect([press('MoveCursorDown'), press('MoveCursorUp')]).toEqual([last, 0]);
  });

  test('is told what holds at the cursor once, however fast the keys come', async () => {
    const document = open([100, 100], p('one'));
    watch(document);
    const sendEvent = vi.fn();
    setEditor({ sendEvent } as unknown as EditorApi);
    // The three letters come without a pause between them, so nothing that waits for its turn can
    // run before the last one. The state at the cursor is then sent once for all three.
    for (const letter of 'abc') document.EnterText(letter);
    const told = (): number => sendEvent.mock.calls.filter(([name]) => name === 'kwe_onTextPr').length;
    // The count serves as the condition: 0 means to go on waiting, and the first event ends the
    // wait.
    await vi.waitUntil(told);
    expect(told()).toBe(1);
  });
});

const keys = (keyCode: number, held: string): EditorKeyEvent => ({
  keyCode,
  ctrlKey: true,
  altKey: true,
  // AltGr is commonly reported as Ctrl and Alt together, so both flags are true in either case.
  // Only this question tells the key that types a third letter from a real Ctrl+Alt command.
  getModifierState: (key) => key === held,
  preventDefault: () => {},
});

test('a key that types the third letter of others is no command', () => {
  const document = open([100, 100], p('one two'));
  const letterE = 69;
  expect(document.OnKeyDown(keys(letterE, 'AltGraph'))).toBe(false);
  expect(document.OnKeyDown(keys(letterE, 'Control'))).toBe(true);
  const backspace = 8;
  document.OnKeyDown(keys(backspace, 'AltGraph'));
  expect(shown(document)).toBe('^one two');
});

test('text without formatting of its own has the style of its place', () => {
  const document = open([100, 100], p('one'));
  // The new object inherits from the real styles and overrides only three getters, so each place
  // has a default style name of its own to be recognised by.
  document.Styles = Object.assign(Object.create(document.Styles), {
    Get_Default_Footer: () => 'footer',
    GetDefaultEndnoteText: () => 'endnote',
    GetDefaultFootnoteText: () => 'footnote',
  });
  const footer = document.createHdrFtr(document.SectPr, hdrftr_Footer, false, false);
  const contents = [footer.Content, document.Footnotes.CreateFootnote(), document.Endnotes.CreateEndnote(), document];
  for (const content of contents) {
    // `table` returns a function that builds the table for the content it is given. Each content
    // then has a paragraph in the cell and one of its own, which is why two names are expected for
    // each.
    content.Internal_Content_Add(0, table([50], [['cell']])(content));
    for (const paragraph of content.GetAllParagraphs({ All: true })) paragraph.Clear_Formatting();
  }
  // The body has no such default, so its paragraphs end up without a style name.
  expect(contents.map((content) => content.GetAllParagraphs({ All: true }).map(({ Pr }) => Pr.PStyle))).toEqual([
    ['footer', 'footer'],
    ['footnote', 'footnote'],
    ['endnote', 'endnote'],
    [undefined, undefined],
  ]);
});

test('what was found and what was said about the text is not printed', () => {
  const document = open([100, 100], p('one two'));
  // Prints the first page into memory and gives back the raw bytes, so that even one additional
  // drawing command would show as a difference.
  const print = (): Uint8Array => {
    const renderer = new CDocumentRenderer();
    renderer.BeginPage(100, 100);
    document.DrawPage(0, renderer);
    return renderer.Memory.GetDataUint8();
  };
  const plain = print();
  // From here on a search hit, a selection and a comment are put on the same text. The text itself
  // stays the same, so the bytes must not change.
  document.Search(Object.assign(new CSearchSettings(), { Text: 'one' }));
  document.SearchEngine.Selection = true;
  document.SelectAll();
  document.Comments.Set_Use(true);
  document.AddComment(new CCommentData());
  document.RecalculateAllAtOnce(true);
  expect(print()).toEqual(plain);
});

test('a page that is painted before the layout follows an undo leaves out what is gone', () => {
  const document = open([100, 100], p('one'));
  document.EnterText('new ');
  document.AddNewParagraph();
  document.edit(0, () => document.SelectAll());
  document.edit(0, () => document.onTarget('AddToParagraph', new ParaTextPr({ Bold: true })));
  // The real method is kept, because the wrapper below has to call it after it has painted.
  const layOut = document.RecalculateByChanges;
  const paint = vi.fn(() => {
    const renderer = new CDocumentRenderer();
    renderer.BeginPage(100, 100);
    document.DrawPage(0, renderer);
  });
  // Painting comes first here, at the moment when the undo has already changed the text while the
  // lines still describe the old one. Without leaving out what is gone, the painting would reach
  // for content that no longer exists.
  document.RecalculateByChanges = (changes) => {
    paint();
    layOut.call(document, changes);
  };
  while (History.Can_Undo?.()) document.Document_Undo();
  // Guards the test itself: if undo no longer went through the replaced method, nothing would be
  // painted early and the test would prove nothing.
  expect(paint).toHaveBeenCalled();
  expect(shown(document)).toBe('^one');
});

test('a layout begins where the last change was', () => {
  const document = open([60, 8], ...Array.from({ length: 9 }, () => p('one')));
  document.EnterText('a');
  goTo(document, 8);
  document.AddNewParagraph();
  // The first change was on page 0 and is laid out already. Paragraph 8 stands several pages
  // further on, so a start beyond page 5 shows that the pages before it were not laid out again.
  expect(document.FullRecalc.StartPage).toBeGreaterThan(5);
  laidOut(document);
});

/** Each look at the clock ends a slice of the layout. */
function inSlices(work: () => void): void {
  // The clock goes on by a whole second whenever it is read, so work that measures its time finds
  // its share used up at the first look. This leaves a layout unfinished without any real waiting.
  let time = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => {
    time += 1000;
    return time;
  });
  work();
  clock.mockRestore();
}

test('who points at a page, or goes on from line to line, meets the text as it is', () => {
  const words = 'some words that fill several lines of the page ';
  const document = open([100, 60], ...Array.from({ length: 60 }, () => p(words.repeat(8))));
  const last = document.Pages.length - 1;
  document.Search(Object.assign(new CSearchSettings(), { Text: words.repeat(4) }));
  // Each paragraph holds the phrase eight times and the search text is four of them, so text goes
  // away on all pages. The sliced layout does not get as far as the last page, which the next line
  // confirms.
  inSlices(() => document.ReplaceSearchElement('x', true));
  expect(document.isPageWaiting(last)).toBe(true);
  // Pointing at a page needs its real lines, so the layout has to be brought up to that page
  // first; afterwards the page no longer waits.
  document.MoveCursorToXY(90, 40, false, true, last);
  expect(document.isPageWaiting(last)).toBe(false);
  document.Document_Undo();
  // After the undo the cursor goes to the end and one line up, through pages whose lines have just
  // changed again. The letter typed there must arrive in the text.
  document.MoveCursorToEndPos();
  document.MoveCursorUp();
  document.EnterText('y');
  expect(document.GetText()).toContain('y');
});

test('cells are parted as wide as they are on a page that has just got another size', () => {
  const lines = Array.from({ length: 60 }, () => p('one'));
  const document = open(
    [100, 60],
    ...lines,
    table([0], [['one']], (made) => made.Set_TableW(tblwidth_Pct, 100)),
    p(''),
  );
  goTo(document, lines.length);
  // The cell is split in the same breath in which the page becomes narrower, while the table
  // behind 60 paragraphs has not yet been laid out at its new width.
  inSlices(() => {
    document.edit(0, () => document.SectPr.SetPageSize(60, 60));
    document.EditTable('SplitTableCells', 2, 1);
  });
  // The table takes the full width, which is now 60, so each half gets 30. The old width of 100
  // would have given 50 and 50.
  expect((document.Content[lines.length] as CTable).TableGrid).toEqual([30, 30]);
});

/**
 * Goes by code points and not by UTF-16 units, so an emoji of two units becomes one number.
 */
const codes = (text: string): number[] => Array.from(text, (letter) => letter.codePointAt(0)!);

test('a composition that comes to nothing leaves no step, unless it took the place of other text', () => {
  const document = open([100, 100], p('one'));
  // Plays one whole composition: begin, then each state in the place of the one before, then end.
  // An empty last state means that it came to nothing.
  const compose = (...states: readonly string[]): void => {
    document.Begin_CompositeInput();
    for (const state of states) document.Replace_CompositeText(codes(state));
    document.End_CompositeInput();
  };
  compose('k', 'ko', '', 'm', '');
  // No redo is left either, so the composition did not merely get undone; its step is gone.
  expect([shown(document), History.Can_Undo!(), History.Can_Redo!()]).toEqual(['^one', false, false]);
  compose('a');
  compose('b', '');
  expect(shown(document)).toBe('a^one');
  document.EnterText(codes('c'));
  document.EnterText(codes('d'));
  compose('e', '');
  // One undo removes "a", "c" and "d" together. The composition that came to nothing in between
  // neither added a step nor parted the ones before it.
  document.Document_Undo();
  expect(shown(document)).toBe('^one');
  compose('a');
  document.SelectAll();
  // Here the composition took the place of the selected text. Although nothing of it remains, that
  // text is gone, so the step must stay for the undo to bring "aone" back.
  compose('b', '');
  expect(shown(document)).toBe('^');
  document.Document_Undo();
  expect(paragraphs(document)[0]!.GetText({ ParaSeparator: '' })).toBe('aone');
});

test.each([false, true])('a gesture on the keyboard goes along the text; right to left: %s', (isRtl) => {
  const document = open([100, 100], p('one'));
  paragraphs(document)[0]!.SetParagraphBidi(isRtl);
  // Forward means later in the text, not to the right, so both directions of writing give the same
  // result.
  document.moveCursorBy(2);
  expect(shown(document)).toBe('on^e');
  document.moveCursorBy(-1);
  expect(shown(document)).toBe('o^ne');
});

test('a gesture on the keyboard passes letters as the keyboard counts them', () => {
  const document = open([100, 100], p('नमस्ते👍🏽'));
  document.MoveCursorToEndPos();
  // Keyboards count in UTF-16 units: the last syllables have 4 and the emoji with its skin tone
  // has 4. The cursor goes back by 8 and then forward by 4, and must stop exactly between them.
  document.moveCursorBy(-'स्ते👍🏽'.length);
  expect(shown(document)).toBe('नम^स्ते👍🏽');
  document.moveCursorBy('स्ते'.length);
  expect(shown(document)).toBe('नमस्ते^👍🏽');
});

test('a composition between a letter and its accent takes neither along', () => {
  const document = open([100, 100], p('e\u0301'));
  // One unit leads behind the "e" but before its accent, a place inside what is shown as one
  // letter.
  document.moveCursorBy(1);
  document.Begin_CompositeInput();
  for (const text of ['a', 'ab']) {
    document.Replace_CompositeText(codes(text));
    // The cursor is put before the composed text, so the next state has to find "a" behind it. It
    // must replace just that, and touch neither the "e" before it nor the accent after it.
    document.Set_CursorPosInCompositeText(0);
  }
  document.End_CompositeInput();
  expect(shown(document)).toBe('eab^\u0301');
});

test('who composes where only fields are to be filled in hears so, as who types there', () => {
  const document = open([100, 100], p('one'));
  const sendEvent = vi.fn();
  setEditor({ sendEvent } as unknown as EditorApi);
  document.isFilling = true;
  document.Begin_CompositeInput();
  for (const text of ['a', 'ab']) document.Replace_CompositeText(codes(text));
  document.End_CompositeInput();
  // Two states are sent, but the refusal is reported once and not for each of them.
  expect(sendEvent.mock.calls.filter(([name]) => name === 'kwe_onError')).toHaveLength(1);
  expect(shown(document)).toBe('^one');
});

test('a keyboard replaces the characters that it says, of emoji and amid a word, too', () => {
  const document = open([100, 100], p('one'));
  // Rebuilds the text with the cursor from what stands before it, and so also checks
  // getTextBeforeCursor; the rest is cut from the paragraph by the length of that part.
  const around = (): string => {
    const before = document.getTextBeforeCursor(50);
    return `${before}^${document.Content[0]!.GetText({ ParaSeparator: '' }).slice(before.length)}`;
  };
  document.EnterText(codes('ab👩‍🚀👍🏽'));
  // Only the skin tone is named, the second half of what is shown as one emoji. The thumb before
  // it has to stay.
  document.CorrectEnterText(codes('🏽'), codes('🏿'));
  expect(around()).toBe('ab👩‍🚀👍🏿^one');
  document.CorrectEnterText(codes('👩‍🚀👍🏿'), []);
  expect(around()).toBe('ab^one');
  document.Begin_CompositeInput();
  document.Replace_CompositeText(codes('cd👍🏽'));
  document.Set_CursorPosInCompositeText(1);
  expect(around()).toBe('abc^d👍🏽one');
  // The new state replaces all of "cd" and the emoji, although the cursor stood after the "c". At
  // the end the cursor goes behind the whole composition, wherever it was put within it.
  document.Replace_CompositeText(codes('xyz'));
  document.Set_CursorPosInCompositeText(2);
  document.End_CompositeInput();
  expect(around()).toBe('abxyz^one');
});

test('keyboards correct the word before text that is marked as removed', () => {
  const document = open([100, 100], p('old'));
  document.MoveCursorToEndPos();
  document.SetGlobalTrackRevisions(true);
  // With tracking on, "ld" is only marked as removed and stays in the paragraph, and "ne" is typed
  // before it. The cursor is then moved behind the removed letters, where they stand between it
  // and the word.
  document.CorrectEnterText(codes('ld'), []);
  document.EnterText(codes('ne'));
  document.MoveCursorToEndPos();
  expect(document.getTextBeforeCursor(50)).toBe('one');
  document.CorrectEnterText(codes('ne'), codes('ff'));
  // The tracked "ne" had only just been added, so it vanishes when it is replaced, while "ld" was
  // there before and remains as removed text. Without it the word reads "off".
  expect(document.Content[0]!.GetText({ ParaSeparator: '', WithRemoved: true })).toBe('offld');
  expect(document.getTextBeforeCursor(50)).toBe('off');
});

test('a keyboard replaces a word whose accent was changed while changes are tracked', () => {
  const document = open([100, 100], p('cafe\u0301'));
  document.MoveCursorToEndPos();
  document.SetLocalTrackRevisions(true);
  // The old accent becomes removed text and the new one added text, so the word that is seen is
  // now made of parts with a removed one near them.
  document.CorrectEnterText(codes('\u0301'), codes('\u0300'));
  document.MoveCursorToEndPos();
  document.CorrectEnterText(codes('e\u0300'), codes('a'));
  // In this notation "+" marks added and "-" removed runs. The grave accent, itself just added, is
  // gone without a trace; the "e" and the first accent were in the original text and stay as
  // removed.
  expect(runsOf(paragraphs(document)[0]!)).toBe('caf|+a|-e|-\u0301');
});

test('a word that a keyboard corrects keeps its look while changes are tracked', () => {
  const document = openDocument(`<w:p>${run('a')}${run('teh', '<w:b/>')}</w:p>`);
  setHistory(new CHistory(document));
  document.SetLocalTrackRevisions(true);
  document.MoveCursorToEndPos();
  document.CorrectEnterText(codes('teh'), codes('The'));
  // "b:" marks bold: the new word takes it from the letters that it replaces, not from the plain
  // "a" before them.
  expect(runsOf(document.Content[0] as Paragraph)).toBe('a|+b:The|-b:t|-b:e|-b:h');
});

test('a word that a keyboard corrects is one step, and comes back as it was', () => {
  const document = open([100, 100], p('with the'));
  document.MoveCursorToEndPos();
  // The composition takes in the "e" that already stands there, so its first state replaces this
  // letter: "the" becomes "thy" and then "thyme".
  document.Begin_CompositeInput(codes('e'));
  for (const text of ['y', 'yme']) document.Replace_CompositeText(codes(text));
  document.End_CompositeInput();
  expect(shown(document)).toBe('with thyme^');
  document.Document_Undo();
  expect(shown(document)).toBe('with the^');
  // Nothing is left of what was taken in: that is a change, too.
  document.Begin_CompositeInput(codes('e'));
  for (const text of ['y', '']) document.Replace_CompositeText(codes(text));
  document.End_CompositeInput();
  expect(shown(document)).toBe('with th^');
});

test('a composed word is one step with the space behind it', () => {
  const document = open([100, 100], p('.'));
  for (const word of ['one', 'two']) {
    document.Begin_CompositeInput();
    // Sends the word as it grows, "o", "on", "one", each state replacing the last.
    for (let length = 1; length <= 3; length++) document.Replace_CompositeText(codes(word.slice(0, length)));
    document.End_CompositeInput();
    document.EnterText(codes(' '));
  }
  // One undo takes away "two" and the space after it, but leaves "one" with its own space: the
  // space closes the step of its word.
  document.Document_Undo();
  expect(shown(document)).toBe('one ^.');
  document.Document_Redo();
  expect(shown(document)).toBe('one two ^.');
});

test('the syllables of a Korean word are one step, and one that is taken back leaves the others', () => {
  const document = open([100, 100], p('.'));
  const compose = (...states: readonly string[]): void => {
    document.Begin_CompositeInput();
    for (const state of states) document.Replace_CompositeText(codes(state));
    document.End_CompositeInput();
  };
  // The last state comes twice, as an input method may send it once more on ending; this must not
  // add a letter or a step.
  compose('ㅂ', '부', '부');
  compose('ㅈ', '자', '장');
  document.EnterText(codes(' '));
  compose('ㄱ', '귀');
  compose('ㅎ', '하');
  // This syllable is begun and taken back. It must not break the step of the word that the two
  // syllables before it belong to.
  compose('ㄱ', '');
  expect(shown(document)).toBe('부장 귀하^.');
  // The first undo removes the whole second word and the next one the first word with its space,
  // so there are two steps for four syllables.
  document.Document_Undo();
  expect(shown(document)).toBe('부장 ^.');
  document.Document_Undo();
  expect(shown(document)).toBe('^.');
  document.Document_Redo();
  document.Document_Redo();
  expect(shown(document)).toBe('부장 귀하^.');
});

// The text already has a space after the word, and the proposal brings another. With the same look
// and outside a field one of them goes, as in "new Z."; the tracked row keeps the old, unmarked
// space. Behind a field or in another look both stay, and "Z" comes between them.
test.each([
  ['in the same text', run('ab'), 'abnew| Z.'],
  ['in another language', run('ab', '<w:lang w:val="de-DE"/>'), 'abnew| Z.'],
  ['behind a field to fill in', `<w:sdt><w:sdtPr/><w:sdtContent>${run('ab')}</w:sdtContent></w:sdt>`, 'abnew Z| .'],
  ['in another look', run('ab', '<w:b/>'), 'b:abnew Z| .'],
  ['behind a tracked word', run('ab'), 'ab|+new| |+Z|.', true],
])('a word that a keyboard proposes before a space %s', (_where, word, expected, isTracked = false) => {
  const document = openDocument(`<w:p>${word}<w:r><w:t xml:space="preserve"> .</w:t></w:r></w:p>`);
  setHistory(new CHistory(document));
  document.SetLocalTrackRevisions(isTracked);
  goTo(document, 0);
  // Puts the cursor directly after "ab", inside the first run and before the space of the next
  // one.
  document.moveCursorBy(2);
  document.EnterText(codes('new '));
  document.joinSpaces();
  document.EnterText(codes('Z'));
  expect(runsOf(document.Content[0] as Paragraph)).toBe(expected);
});
