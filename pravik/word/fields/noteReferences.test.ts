/*
 * Checks that NOTEREF fields keep telling the right number while the notes they point to change.
 * Each test opens a small document whose paragraphs hold bookmarked notes and references to them,
 * edits it, and compares the joined texts of all fields with an expected string. The cases cover
 * adding, converting, cutting, pasting and copying notes, undo and redo, and numbering that
 * restarts by section or page.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, section } from '../../../tests/openedDocument.ts';
import { filesOf, textOf } from '../../../tests/savedDocument.ts';
import { historydescription_Document_Cut } from '../../common/base/codes/historyDescriptions.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

beforeAll(useFontPack);

const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
const reference = (name: string, shown: string, more = ''): string =>
  `<w:p>${run('See ')}${sign('begin')}<w:r><w:instrText>NOTEREF ${name} \\h${more}</w:instrText></w:r>${sign('separate')}${run(shown)}${sign('end')}</w:p>`;
/** A paragraph with a note, which a bookmark holds. */
const noted = (id: number, kind = 'footnote', format = ''): string =>
  `<w:p><w:pPr>${format}</w:pPr>${run('a')}<w:bookmarkStart w:id="${id}" w:name="n${id}"/><w:r><w:${kind}Reference w:id="${id}"/></w:r><w:bookmarkEnd w:id="${id}"/></w:p>`;

function open(body: string, last = section()): CDocument {
  // The same ids, 2 to 5, exist as footnotes and as endnotes, so a body can use either kind.
  const notesOf = (kind: string): string =>
    [2, 3, 4, 5].map((id) => `<w:${kind} w:id="${id}">${p(`note ${id}`)}</w:${kind}>`).join('');
  const parts = { footnotes: notesOf('footnote'), endnotes: notesOf('endnote') };
  const document = openDocument(body, '', last, parts);
  // Each document gets its own history, so undoing goes back only through steps made on it.
  setHistory(new CHistory(document));
  return document;
}
const shown = (document: CDocument): string =>
  document
    .getAllFields()
    .map((field) => field.GetFieldValueText())
    .join(' ');
function goTo(document: CDocument, block: number): Paragraph {
  const paragraph = document.Content[block] as Paragraph;
  // Selection and note editing are left first, because the cursor has to end up in the body's
  // block.
  document.RemoveSelection();
  document.EndFootnotesEditing();
  document.EndEndnotesEditing();
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
  return paragraph;
}

test('references follow notes that come, go, move and become endnotes, in the same step', () => {
  const document = open(p('one') + noted(2) + noted(3) + reference('n2', '1') + reference('n3', '2 above', ' \\p'));
  const states = [shown(document)];
  // Checks a state and keeps it, so that undo and redo can be compared with the same texts later.
  const step = (expected: string): void => {
    expect(shown(document)).toBe(expected);
    states.push(expected);
  };
  goTo(document, 0);
  // The new note in block 0 takes number 1, which pushes n2 from 1 to 2 and n3 from 2 to 3.
  document.AddFootnote();
  step('2 3 above');
  goTo(document, 3);
  // The note added before is converted too and counts as i, so the others become ii and iii.
  document.ConvertNotes(false, true);
  step('ii iii above');
  // Who cuts a note out may paste it elsewhere.
  document.SelectRange(1, 1);
  const moved = document.GetSelectedContent();
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // The first reference has lost its note and keeps its last text, while the other note moves up
  // from iii to ii.
  step('ii ii above');
  // Block 2 is the first reference now. The note pasted before it stands behind the one of n3, so
  // it comes back as iii.
  const Paragraph = goTo(document, 2);
  document.edit(0, () => moved.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, true));
  step('iii ii above');
  // The newest state is showing already, so undoing starts with the one before it.
  for (const state of states.toReversed().slice(1)) {
    document.Document_Undo();
    expect(shown(document)).toBe(state);
  }
  for (const state of states.slice(1)) {
    document.Document_Redo();
    expect(shown(document)).toBe(state);
  }
});

test('references stay with their note when the text is copied, and copies lead to it', () => {
  const document = open(noted(2) + noted(3) + reference('n3', '2') + p('end'));
  document.SelectRange(0, 2);
  const copied = document.GetSelectedContent();
  const Paragraph = goTo(document, 3);
  document.edit(0, () => copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }));
  // The copied notes come third and fourth, yet the copied reference still tells 2, the number of
  // the original.
  expect(shown(document)).toBe('2 2');
  expect(document.GetFootnotesList()).toHaveLength(4);
});

const perSection =
  '<w:footnotePr><w:numFmt w:val="upperRoman"/><w:numStart w:val="4"/><w:numRestart w:val="eachSect"/></w:footnotePr>';
const perPage = '<w:footnotePr><w:numRestart w:val="eachPage"/></w:footnotePr>';
const broken = '<w:p><w:r><w:br w:type="page"/></w:r></w:p>';

// In the first row, note 2 closes a section with plain numbering, and the last section starts at
// IV. A note added in front therefore changes 1 to 2 and leaves IV and V alone.
test.each([
  ['by section', p('one') + noted(2, 'footnote', section()) + noted(3) + noted(4), perSection, '1 IV V', '2 IV V'],
  ['by page', p('one') + noted(2) + noted(3) + broken + noted(4), perPage, '1 2 1', '2 3 1'],
])('references know notes that are counted %s', (_, body, last, before, after) => {
  const fields = before.split(' ').map((text, index) => reference(`n${index + 2}`, text));
  const document = open(body + fields.join(''), section(last));
  const seen = (): string =>
    document
      .getAllFields()
      .map((field) => field.shownText())
      .join(' ');
  expect(seen()).toBe(before);
  goTo(document, 0);
  document.AddFootnote();
  expect(seen()).toBe(after);
  // Other programs are to find out what only the layout here knows.
  expect(textOf(filesOf(document), 'word/document.xml').includes('w:dirty="1"')).toBe(last === perPage);
  document.UpdateFields();
  expect(shown(document)).toBe(after);
});
