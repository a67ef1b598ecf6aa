/*
 * Runs the commands for notes on whole documents: adding, typing, copying, deleting, visiting,
 * removing and converting them, mostly with undo or a saved file as a further check. Most tests
 * build a document from plain paragraphs, add a note, which moves the cursor into it, and type
 * there; ending the editing of footnotes brings the cursor back to the text. Results are read from
 * the text of the notes and of the body, and from the runs, where the sign of a note and its look
 * can be told apart from typed text. The global history is reset after each test.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { open, save } from '../../../tests/savedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweEndnotePos } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { para_FootnoteRef } from '../../common/base/codes/paraItems.ts';
import { vertalign_SuperScript } from '../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content, docpostype_Footnotes } from '../document/elementTypes.ts';
import { CKweFootnotePr } from '../interface/CKweFootnotePr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CStyles } from '../styles/CStyles.ts';
import { addNewDocumentStyles } from '../styles/newDocument.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

/**
 * The default styles are needed because a reference gets its look from one of them, which several
 * tests compare with. The history comes last, so undo can't go back beyond the finished document.
 */
function start(...texts: string[]): CDocument {
  const document = doc([100, 100], ...texts.map((text) => p(text)));
  document.Styles = new CStyles();
  addNewDocumentStyles(document.Styles, false);
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return document;
}
const typed = (document: CDocument, text: string): void => void document.EnterText(text);
const notes = (document: CDocument): string[] => document.GetFootnotesList().map((note) => note.GetText().trim());

test('a note is written behind the selected text, and undone', () => {
  const document = start('one two', 'three');
  document.Content[0]!.SelectAll(1);
  // The selection is set by hand on two levels: the paragraph holds its range, and the document
  // has to know that one is in use.
  document.Selection.Use = true;
  expect(document.AddFootnote()).toBe(document.Footnotes.current);
  typed(document, 'first');
  expect(document.GetDocPosType()).toBe(docpostype_Footnotes);
  expect(notes(document)).toEqual(['first']);
  document.EndFootnotesEditing();
  // Goes to the end of the whole document, so the second reference stands behind "three" and not
  // behind "one two".
  document.MoveCursorToEndPos();
  document.AddFootnote('*');
  typed(document, 'second');
  expect(notes(document)).toEqual(['first', '* second']);
  // A note with a mark of its own is listed by that mark instead of a number.
  expect(document.getReferenceTargets('footnote').map(({ text }) => text)).toEqual(['1 first', '* second']);
  // The number of the first note is no text of the paragraph, while the mark "*" is.
  expect(document.Content.map((element) => element.GetText().trim())).toEqual(['one two', 'three*']);
  const run = document.GetFootnotesList()[0]!.GetRef()!.GetRun()!;
  expect(run.Pr.RStyle).toBe(document.Styles!.GetDefaultFootnoteReference());
  // Adding a note and typing in it are one step each, so two notes make four steps. The two redos
  // below bring back the first note and then its text.
  for (let step = 0; step < 4; step++) document.Document_Undo();
  expect(notes(document)).toEqual([]);
  expect(document.GetDocPosType()).toBe(docpostype_Content);
  document.Document_Redo();
  document.Document_Redo();
  expect(notes(document)).toEqual(['first']);
});

test('selected text is counted with its own notes, or without them', async () => {
  const document = start('two words', 'one');
  for (const [index, text] of ['three more words', 'other'].entries()) {
    document.Content[index]!.MoveCursorToEndPos();
    // Moving the cursor within a paragraph doesn't tell the document which paragraph is current,
    // so this is set as well; otherwise the note could land in another one.
    document.CurPos.ContentPos = index;
    document.AddFootnote();
    typed(document, text);
    document.EndFootnotesEditing();
  }
  document.Content[0]!.SelectAll(1);
  document.Selection.Use = true;
  const counts: number[] = [];
  for (const isWithNotes of [true, false]) {
    await document.Statistics.Start(isWithNotes);
    counts.push(document.Statistics.Words);
  }
  // Only the first paragraph is selected: its 2 words and the 3 of its note make 5. The note
  // "other" belongs to the second paragraph and must not be counted.
  expect(counts).toEqual([5, 2]);
});

test.each(['AddFootnote', 'AddEndnote'] as const)('%s within a note shows its number once more', (add) => {
  const document = start('one');
  const note = document[add]()!;
  document[add]();
  // The second call is made with the cursor in the note. The number it shows there must not become
  // the note's reference, which still has to lead to a run of the body.
  expect(note.GetRef()?.GetRun()?.Paragraph?.Parent).toBe(document);
});

test('text that is copied from a note leaves its number there', () => {
  const document = start('one');
  document.AddFootnote();
  typed(document, 'first');
  document.SelectAll();
  const copied = document.GetSelectedContent();
  document.EndFootnotesEditing();
  const [paragraph] = document.GetAllParagraphs({ All: true });
  copied.Insert({ Paragraph: paragraph!, ContentPos: paragraph!.Get_EndPos(false) });
  const isNumber = ({ Type }: { Type: number }): boolean => Type === para_FootnoteRef;
  // The lookbehind makes sure that the space between the number and the text of the note stays
  // behind too.
  expect(document.GetText()).toMatch(/(?<! )first/);
  expect(document.Content.some((element) => element.CheckRunContent((run) => run.Content.some(isNumber)))).toBe(false);
});

test('a note that is written anew keeps its number, also where it comes from another note', () => {
  const document = start('one');
  const note = document.AddFootnote()!;
  const numbers = (): number => {
    let count = 0;
    note.CheckRunContent(({ Content }) => {
      count += Content.filter(({ Type }) => Type === para_FootnoteRef).length;
      // Giving false lets the walk go on to the next run, so the numbers of the whole note are
      // added up.
      return false;
    });
    return count;
  };
  typed(document, 'first');
  // With a second paragraph, the selection that is typed over spans more than the one that holds
  // the number.
  document.AddNewParagraph();
  document.SelectAll();
  const copied = document.GetSelectedContent();
  typed(document, 'new');
  const [paragraph] = note.GetAllParagraphs({ All: true });
  // Text typed over the number must not take on the character style that raises it.
  const isRaised = note.CheckRunContent((run) => run.GetText().includes('new') && run.Pr.RStyle !== undefined);
  expect([note.GetText().trim(), numbers(), isRaised]).toEqual(['new', 1, false]);
  // The content was copied while the number was selected with it, so pasting it could bring a
  // second number; the count has to stay 1.
  copied.Insert({ Paragraph: paragraph!, ContentPos: paragraph!.Get_EndPos(false) });
  expect([note.GetText(), numbers()]).toEqual([expect.stringContaining('first'), 1]);
});

test('what is typed where a note was taken away looks like the text before it', () => {
  const document = start('one');
  const [run] = (document.Content[0] as Paragraph).Content as ParaRun[];
  run!.SetBold(true);
  document.MoveCursorToEndPos();
  document.AddFootnote();
  document.EndFootnotesEditing();
  // The cursor stands right behind the reference, so one removal backwards takes the reference
  // away.
  document.onTarget('Remove', -1);
  typed(document, 'x');
  const looks: unknown[] = [];
  document.Content[0]!.CheckRunContent(({ Pr, Content }) => {
    if (Content.some((element) => element.IsText())) looks.push([Pr.Bold, Pr.RStyle]);
    return false;
  });
  // The new letter may share a run with "one" or have its own, so the expected list is as long as
  // the one found. The check of the text below makes sure that there was something to compare.
  expect(looks).toEqual(looks.map(() => [true, undefined]));
  expect(document.Content[0]!.GetText().trim()).toBe('onex');
});

test('a note on text from right to left runs as that does, and says of each word how it runs', () => {
  const document = start('א');
  // Has to come before the note is added, as the note takes its direction from the paragraph that
  // refers to it.
  document.Content[0]!.SetParagraphBidi(true);
  document.MoveCursorToEndPos();
  const note = document.AddFootnote()!;
  for (const letter of 'אב (ab)') document.EnterText(letter);
  const paragraph = note.GetFirstParagraph()!;
  expect(paragraph.isRtlDirection()).toBe(true);
  const words: [string, boolean | undefined][] = [];
  paragraph.CheckRunContent((run) => {
    const text = run.GetText().trim();
    // Runs without letters are passed over, such as one that holds just the closing bracket, so
    // the list has only the runs with words.
    if (/[א-תa-z]/.test(text)) words.push([text, run.Pr.RTL]);
    return false;
  });
  expect(words).toEqual([
    ['אב (', true],
    ['ab', undefined],
  ]);
});

test('the sign of a note lends its look to no other text, and stays raised when formatting is cleared', () => {
  const document = start('one');
  document.MoveCursorToEndPos();
  document.AddFootnote();
  document.EndFootnotesEditing();
  expect(document.GetCurrentParagraph(false)!.GetDirectTextPr()!.RStyle).toBeUndefined();
  // Also when the cursor comes back to the sign itself.
  const sign = document.GetFootnotesList()[0]!.GetRef()!.GetRun()!;
  sign.MoveCursorToEndPos();
  // Placing the cursor within the run is not enough: the paragraph also has to take that run as
  // its current one, or the text would be typed elsewhere.
  sign.SetThisElementCurrentInParagraph();
  typed(document, 'more');
  const styled: string[] = [];
  document.CheckRunContent((run) => {
    if (run.Pr.RStyle) styled.push(run.GetText());
    return false;
  });
  // The sign is the one run with a character style, so "more" went into a run of its own although
  // the cursor was inside the sign.
  expect(styled).toEqual([sign.GetText()]);
  expect(document.GetText()).toContain('more');
  document.SelectAll();
  document.ClearFormatting();
  expect(sign.Pr.RStyle).toBe(document.Styles!.GetDefaultFootnoteReference());
});

test('text behind a number that its file raises without a style stands in line', () => {
  const document = start('one');
  document.AddFootnote();
  document.EndFootnotesEditing();
  const sign = document.GetFootnotesList()[0]!.GetRef()!.GetRun()!;
  // Without the style, the raising is the sign's own formatting, so looking for the style of a
  // reference can't tell this run from others.
  sign.SetRStyle(undefined);
  sign.SetVertAlign(vertalign_SuperScript);
  // Puts the cursor behind the sign on each level: in the run, in its paragraph, and in the
  // document. The last is needed because the cursor is in another paragraph the second time.
  const atSign = (): void => {
    sign.MoveCursorToEndPos();
    sign.SetThisElementCurrentInParagraph();
    sign.Paragraph!.Document_SetThisElementCurrent(false);
  };
  atSign();
  document.AddNewParagraph();
  typed(document, 'two');
  atSign();
  typed(document, ', more');
  const raised: string[] = [];
  document.CheckRunContent((run) => {
    // The compiled properties are asked, as they show a raised run whether a style or its own
    // formatting raises it.
    if (run.Get_CompiledPr(false).VertAlign === vertalign_SuperScript) raised.push(run.GetText());
    return false;
  });
  expect(raised).toEqual([sign.GetText()]);
  expect(document.GetText()).toMatch(/one, more\s+two/);
});

test('the cursor goes from note to note, and comes back when all are removed', () => {
  const document = start('one', 'two', 'three');
  for (const text of ['a', 'b']) {
    document.EndFootnotesEditing();
    // The document's end is the same place in both rounds, so both references stand behind
    // "three", "a" before "b".
    document.MoveCursorToEndPos();
    document.AddFootnote();
    typed(document, text);
    document.EndFootnotesEditing();
    document.MoveCursorToStartOfDocument();
  }
  expect(document.GotoFootnote(true)).toBe(true);
  expect(document.GotoEndnote(true)).toBe(false);
  document.GetFootnotesList()[0]!.SetThisElementCurrent();
  expect(document.GotoFootnote(true)).toBe(true);
  expect(document.Footnotes.current).toBe(document.GetFootnotesList()[1]);
  // The cursor is in a note that goes away here, so the document has to take it back into the
  // text. One undo then restores both notes.
  document.RemoveAllFootnotes(true, true);
  expect(notes(document)).toEqual([]);
  expect(document.GetDocPosType()).toBe(docpostype_Content);
  document.Document_Undo();
  expect(notes(document)).toEqual(['a', 'b']);
  // With changes tracked, removing only marks the notes: rejecting keeps both, and accepting takes
  // them away for good.
  document.SetLocalTrackRevisions(true);
  document.RemoveAllFootnotes(true, true);
  document.RejectAllRevisionChanges();
  expect(notes(document)).toEqual(['a', 'b']);
  document.RemoveAllFootnotes(true, true);
  document.AcceptAllRevisionChanges();
  expect(notes(document)).toEqual([]);
});

test.each([
  ['given by somebody', (document: CDocument) => document],
  ['of a file', (document: CDocument) => open(save(document))],
])('the sign of a note goes with it: %s', (_name, pass) => {
  const written = start('one');
  written.MoveCursorToEndPos();
  written.AddFootnote('*');
  const document = pass(written);
  const text = (): string => document.Content[0]!.GetText().trim();
  expect(text()).toBe('one*');
  // The mark is text of the body, so removing the note has to find it there and delete it as well,
  // also when it was read from a file.
  document.RemoveAllFootnotes(true, true);
  expect([text(), notes(document)]).toEqual(['one', []]);
});

test('numbers change alone, and the place of endnotes can be undone', () => {
  const document = start('one');
  const props = new CKweFootnotePr();
  // Only the format is set; what the properties leave open must keep its value, as the comparison
  // with the earlier ones shows.
  props.put_NumFormat(c_oKweNumberingFormat.UpperRoman);
  const before = document.GetFootnotePr();
  document.SetFootnotePr(props, true);
  expect(document.GetFootnotePr()).toEqual({ ...before, NumFormat: c_oKweNumberingFormat.UpperRoman });
  props.put_Pos(c_oKweEndnotePos.SectEnd);
  document.SetEndnotePr(props);
  expect(document.GetEndnotePr().get_Pos()).toBe(c_oKweEndnotePos.SectEnd);
  document.Document_Undo();
  expect(document.GetEndnotePr().get_Pos()).toBe(c_oKweEndnotePos.DocEnd);
});

test('footnotes become endnotes and footnotes again, with all that they say', () => {
  const letter = (text: string, look = ''): string => `<w:r>${look}<w:t xml:space="preserve">${text}</w:t></w:r>`;
  // Without a mark of its own, both insertions are empty. With "*", the run says that a custom
  // mark follows and holds that mark as text.
  const reference = (id: number, own = ''): string =>
    `<w:r><w:footnoteReference${own && ' w:customMarkFollows="1"'} w:id="${id}"/>${own && `<w:t>${own}</w:t>`}</w:r>`;
  const note = (id: number, text: string): string =>
    `<w:footnote w:id="${id}"><w:p><w:r><w:footnoteRef/></w:r>${text}</w:p></w:footnote>`;
  // The note has a comment, bold text and a tracked insertion, so converting has more to carry
  // over than plain letters.
  const said = `<w:commentRangeStart w:id="3"/>${letter('first', '<w:rPr><w:b/></w:rPr>')}<w:commentRangeEnd w:id="3"/><w:ins w:id="1" w:author="A">${letter(' added')}</w:ins>`;
  const document = open(
    makeDocx({
      body: `<w:p>${letter('a')}${reference(2)}${letter('b')}${reference(3, '*')}</w:p>`,
      parts: {
        footnotes: note(2, said) + note(3, letter('second')),
        comments: `<w:comment w:id="3" w:author="A"><w:p>${letter('why')}</w:p></w:comment>`,
      },
    }),
  );
  const texts = () =>
    [document.GetFootnotesList(), document.GetEndnotesList()].map((all) => all.map((one) => one.GetText().trim()));
  const comments = () => Object.keys(document.Comments.GetAllComments()).length;
  const before = [texts(), comments()];
  expect(before).toEqual([[['first added', 'second'], []], 1]);
  // False turns footnotes into endnotes, and the second argument takes all of them; without it, as
  // further down, only the current note is converted.
  document.ConvertNotes(false, true);
  expect([texts(), comments()]).toEqual([[[], ['first added', 'second']], 1]);
  document.Document_Undo();
  expect([texts(), comments()]).toEqual(before);
  document.Document_Redo();
  // One of them goes back: the one that is written in, with the cursor.
  const [, second] = document.GetEndnotesList();
  document.Endnotes.Set_CurrentElement(false, 0, second!);
  document.ConvertNotes(true);
  expect(texts()).toEqual([['second'], ['first added']]);
  // The cursor must go along with the converted note: it stood at the start of "second", so the
  // typed text comes before it.
  document.EnterText('The ');
  expect(texts()).toEqual([['The second'], ['first added']]);
  const saved = open(save(document));
  const kinds = [saved.GetFootnotesList(), saved.GetEndnotesList()];
  expect(kinds.map((all) => all.map((one) => one.GetText().trim()))).toEqual([['The second'], ['first added']]);
  // The custom mark is still in the body after conversion, saving and opening, and the comment was
  // neither lost nor doubled.
  expect([saved.Content[0]!.GetText().trim(), Object.keys(saved.Comments.GetAllComments()).length]).toEqual(['ab*', 1]);
});
