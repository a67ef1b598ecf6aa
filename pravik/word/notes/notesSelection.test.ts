/*
 * Drives the cursor and the selection through footnotes on a three-page document, whose middle
 * page has none. `make` builds it and lays it out, since points are turned into notes by their
 * places on the page. A selection starts at one point and ends at another, and its direction tells
 * whether it stays in one note (0) or runs forward (1) or backward (-1) over several. Edits and
 * key strokes then go through the document, which passes them on to the notes while they hold the
 * cursor.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { break_Page, para_EndnoteRef, para_FootnoteRef } from '../../common/base/codes/paraItems.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content, docpostype_Footnotes } from '../document/elementTypes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

beforeAll(useFontPack);

/** Three pages: notes `one` and `two` on the first, none on the second, `three` on the last. */
function make(): { document: CDocument; notes: readonly CFootEndnote[] } {
  const refer = (...texts: string[]) =>
    p('text', (paragraph) => {
      const { Footnotes } = paragraph.LogicDocument as CDocument;
      for (const text of texts) {
        const note = Footnotes.CreateFootnote();
        note.EnterText(text);
        // Each reference is alone in its run, so a test can take a note out of the text with
        // `RemoveFromContent(0, 1)`.
        const run = paragraph.createRun();
        run.AddToContent(0, new CRunFootnoteReference(note));
        paragraph.AddToContent(paragraph.Content.length - 1, run);
      }
      // Puts each of the three paragraphs on a page of its own.
      paragraph.Pr.PageBreakBefore = true;
    });
  const document = doc([60, 60], refer('one', 'two'), refer(), refer('three'));
  document.RecalculateAllAtOnce(true);
  return { document, notes: document.GetFootnotesList() };
}

/**
 * Joins the texts of several notes with single spaces, whatever stands between them.
 */
const selectedIn = (document: CDocument): string => document.GetSelectedText()!.trim().split(/\s+/).join(' ');
/**
 * One millimetre below the upper edge, so that the point lies inside the note and not on its
 * border.
 */
const topOf = (note: CFootEndnote): number => note.Get_PageBounds(0).Top + 1;

test('a selection runs from note to note in both directions', () => {
  const { document, notes } = make();
  const { Footnotes } = document;
  const [one, two, three] = notes as [CFootEndnote, CFootEndnote, CFootEndnote];
  Footnotes.StartSelection(0, topOf(one), 0);
  Footnotes.EndSelection(60, topOf(one), 0);
  expect([Footnotes.Selection.Direction, selectedIn(document)]).toEqual([0, 'one']);
  // The selection keeps the start set above; only its end moves, to page 2. The note where it ends
  // becomes the current one.
  Footnotes.EndSelection(60, topOf(three), 2);
  expect([Footnotes.Selection.Direction, selectedIn(document)]).toEqual([1, 'one two three']);
  expect([document.GetDocPosType(), Footnotes.GetCurFootnote() === three]).toEqual([docpostype_Footnotes, true]);
  Footnotes.StartSelection(60, topOf(three), 2);
  Footnotes.EndSelection(0, topOf(two), 0);
  // Selected backward, the text still comes in the order of the document.
  expect([Footnotes.Selection.Direction, selectedIn(document)]).toEqual([-1, 'two three']);
  // From there, a key goes to the upper end.
  document.MoveCursorLeft();
  expect([Footnotes.GetCurFootnote() === two, document.IsSelectionUse()]).toEqual([true, false]);
});

test('a page without notes leads to the last one before it', () => {
  const { document, notes } = make();
  document.Footnotes.StartSelection(5, 5, 1);
  // Page 1 is empty, so the click goes to `two`, the last note of page 0.
  expect(document.Footnotes.GetCurFootnote()).toBe(notes[1]);
});

test('all notes are selected, formatted together, and left for the text', () => {
  const { document, notes } = make();
  const { Footnotes } = document;
  Footnotes.SelectAll(-1);
  // Backward, the selection ends in the first note, which makes that the current one.
  expect([Footnotes.Selection.Direction, Footnotes.GetCurFootnote() === notes[0]]).toEqual([-1, true]);
  expect(Footnotes.GetSelectedText(true)).toBe('');
  // Kept until the cursor has left for the text, to show at the end that the whole selection over
  // three notes comes back.
  const state = document.GetSelectionState();
  Footnotes.AddToParagraph(new ParaTextPr({ Bold: true }));
  const isBold = notes.map((note) => note.GetCalculatedTextPr()?.Bold);
  expect(isBold).toEqual([true, true, true]);
  const copies = document.GetSelectedContent().Elements.map(({ Element }) => (Element as Paragraph).GetText().trim());
  expect(copies).toEqual(['one', 'two', 'three']);
  expect(document.getSelectedParagraphs()).toEqual(notes.map((note) => note.GetFirstParagraph()));
  document.MoveCursorToEndPos();
  expect([document.GetDocPosType(), document.IsSelectionUse()]).toEqual([docpostype_Content, false]);
  document.SetSelectionState(state);
  expect([selectedIn(document), document.GetDocPosType()]).toEqual(['one two three', docpostype_Footnotes]);
});

test('typing goes to the note with the cursor, which has no pages to break', () => {
  const { document, notes } = make();
  notes[0]!.MoveCursorToEndPos();
  document.Footnotes.Set_CurrentElement(false, 0, notes[0]!);
  document.onTarget('AddToParagraph', new CRunBreak(break_Page));
  document.onTarget('EnterText', '!');
  // The page break leaves nothing in the text, and the sign typed after it follows the word
  // directly.
  expect(notes.map((note) => note.GetText().trim())).toEqual(['one!', 'two', 'three']);
  // The cursor is at the end of the first note, so one step to the right leads to the start of the
  // second.
  document.MoveCursorRight();
  document.onTarget('EnterText', '2');
  expect(notes[1]!.GetText().trim()).toBe('2two');
});

test('what is typed takes the place of all selected notes; the next key is for one of them', () => {
  const { document, notes } = make();
  const texts = (): string[] => notes.map((note) => note.GetText().trim());
  document.Footnotes.SelectAll();
  document.onTarget('EnterText', 'new');
  // The first note takes the new text and the others are emptied, but their references stay, so
  // three notes remain.
  expect(texts()).toEqual(['new', '', '']);
  document.onTarget('Remove', -1);
  // Only one letter of one note goes: typing has ended the selection over several.
  expect(texts()).toEqual(['ne', '', '']);
  expect(document.GetFootnotesList()).toHaveLength(3);
});

test('the selection outlives the changes of others, as far as its notes do', () => {
  const { document, notes } = make();
  const { Footnotes } = document;
  // Saves the selection, moves the cursor to the text and restores it. The result is the selected
  // text, or `text` if the cursor did not return to the notes.
  const restored = (): string => {
    const state = {};
    Footnotes.SaveDocumentStateBeforeLoadChanges(state);
    document.enterContent(document, docpostype_Content);
    document.ClearListsCache();
    Footnotes.RestoreDocumentStateAfterLoadChanges(state);
    return document.GetDocPosType() === docpostype_Footnotes ? selectedIn(document) : 'text';
  };
  Footnotes.SelectAll();
  expect(restored()).toBe('one two three');
  const run = notes[2]!.Ref!.GetRun()!;
  // Removes the reference to `three`. Nothing is selected anew: the next call saves what the
  // previous one restored.
  run.RemoveFromContent(0, 1);
  expect(restored()).toBe('one two');
  Footnotes.StartSelection(0, topOf(notes[0]!), 0);
  Footnotes.EndSelection(60, topOf(notes[0]!), 0);
  expect(restored()).toBe('one');
  // With both remaining references gone there is no note to return to, so the cursor stays in the
  // text.
  for (const note of notes.slice(0, 2)) note.Ref!.GetRun()!.RemoveFromContent(0, 1);
  expect(restored()).toBe('text');
});

test('a footnote becomes an endnote, with its mark', () => {
  const { document } = make();
  const note = document.Footnotes.CreateFootnote();
  note.AddDefaultFootnoteContent();
  // Lists the type of the first element of each run; the first entry is the mark at the start of
  // the note.
  const types = (): number[] =>
    note.GetFirstParagraph()!.Content.flatMap((run) => (run.IsRun() ? run.Content[0]!.Type : []));
  expect(types()[0]).toBe(para_FootnoteRef);
  note.ConvertFootnoteType(false);
  expect(types()[0]).toBe(para_EndnoteRef);
});
