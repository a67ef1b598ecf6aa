/*
 * Opens small documents from markup, runs editing commands on them and compares the saved body
 * before and after, to check that a locked control keeps its content while an open one takes the
 * same command. Tables of named steps feed the parametrized tests; the first group shares one
 * document layout and picks its place by paragraph index. Later tests build their own markup, for
 * text that straddles the edge of a control, for tracked deletion and for input over a selection.
 * Several also spy on `tellLocked`, as a refusal has to be told once and not for each part
 * refused. The history is global, so it is set anew for each opened document before a step edits
 * it.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, run } from '../../../../tests/openedDocument.ts';
import { filesOf, textOf } from '../../../../tests/savedDocument.ts';
import { c_oKweSdtLockType } from '../../../common/base/codes/binary/documentControls.ts';
import { historydescription_Document_SetPageColor } from '../../../common/base/codes/historyDescriptions.ts';
import { align_Center } from '../../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import { CSearchSettings } from '../../../common/search/CSearchSettings.ts';
import { c_oKweChangeTextCaseType } from '../../../common/text/textCase.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import { docpostype_Content } from '../elementTypes.ts';

beforeAll(useFontPack);

const math =
  '<m:oMath><m:f><m:num><m:r><m:t>1</m:t></m:r></m:num><m:den><m:r><m:t>2</m:t></m:r></m:den></m:f></m:oMath>';
const cell = (text: string): string => `<w:tc><w:tcPr/><w:p>${run(text)}</w:p></w:tc>`;
/**
 * One row of two cells, so the table adds two paragraphs to the count that the places below rely
 * on.
 */
const cells = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/><w:gridCol w:w="900"/></w:tblGrid><w:tr>${cell('1')}${cell('2')}</w:tr></w:tbl>`;

/**
 * The stored result is 9 while the formula gives 2, so an update shows in the saved file. With 2
 * here, an update would look like a refusal.
 */
const field = `<w:fldSimple w:instr="=1+1">${run('9')}</w:fldSimple>`;

/** A paragraph, one with an equation, a table, and a paragraph with a field; all in one control. */
function open(lock: string): CDocument {
  // The paragraphs count from 0: the text, 1 the equation, 2 and 3 the cells, 4 the field, 5 the
  // empty one that ends the control, 6 the one behind it. The places given to `change` are these
  // numbers, so a block added here shifts them.
  const held = `<w:p>${run('recieve money')}</w:p><w:p>${math}</w:p>${cells}<w:p>${field}</w:p><w:p/>`;
  const document = openDocument(`<w:sdt><w:sdtPr>${lock}</w:sdtPr><w:sdtContent>${held}</w:sdtContent></w:sdt><w:p/>`);
  setHistory(new CHistory(document));
  return document;
}

/**
 * What a step returns is ignored; only the saved file and the calls of `tellLocked` tell what it
 * did.
 */
type Step = (document: CDocument) => unknown;
/**
 * These run without a selection and find their word, sentence or paragraph around the cursor. The
 * new word differs from the misspelt one in the text, or else nothing would change even in an open
 * control.
 */
const atCursor: readonly [name: string, run: Step][] = [
  ['another word', (one) => one.ReplaceCurrentWord(0, 'receive')],
  ['another sentence', (one) => one.ReplaceCurrentSentence(0, 'receive')],
  ['another alignment', (one) => one.AlignParagraphs(align_Center)],
];
/** From the start of a paragraph, the next place is in its equation. */
const within =
  (step: Step): Step =>
  (one) => {
    one.MoveCursorRight(false);
    step(one);
  };
const inEquation: readonly [name: string, run: Step][] = [
  ['an equation in one line', within((one) => one.ConvertMathView(true))],
  ['an equation beside text', within((one) => one.ConvertMathDisplayMode(true))],
];
const inCell: readonly [name: string, run: Step][] = [
  ['a row', (one) => one.EditTable('AddTableRow', true)],
  ['a column', (one) => one.EditTable('AddTableColumn', true)],
  ['no cells', (one) => one.EditTable('RemoveTable')],
  ['a formula', (one) => one.AddTableCellFormula('=1+1')],
];
/**
 * Without a controller the optional call would do nothing, and the case with the open control
 * would fail because of it.
 */
const inField: readonly [name: string, run: Step][] = [
  ['the value of a field', (one) => one.UpdateFields()],
  ['a new shape', (one) => one.getGraphicController(0)?.addUsualShape('rect')],
];
/**
 * Each of these runs with the first word selected, so it acts on or replaces seven letters.
 */
const inWord: readonly [name: string, run: Step][] = [
  ['a letter', (one) => one.EnterText('x')],
  ['a new paragraph', (one) => one.AddNewParagraph()],
  ['nothing', (one) => one.removeAtCursor(-1, false)],
  ['capitals', (one) => one.ChangeTextCase(c_oKweChangeTextCaseType.UpperCase)],
  ['a sign', (one) => one.AddSymbol('§')],
  ['bold letters', (one) => one.SwitchText('Bold')],
  ['a list', (one) => one.SwitchList('bullet')],
  ['a footnote', (one) => one.AddFootnote()],
  ['an endnote', (one) => one.AddEndnote()],
  ['a field', (one) => one.AddComplexField('DATE')],
  ['an equation', (one) => one.AddMathML('<math><mi>x</mi></math>')],
  ['a table', (one) => one.AddTable(2, 2)],
  ['a control', (one) => one.addControl('text')],
];

/**
 * Only the main part of the file is compared. A new note counts through its reference in the body,
 * not through its own text, which is kept in another part.
 */
const saved = (document: CDocument): string => textOf(filesOf(document), 'word/document.xml');

/** What the file says before and after a step at the place that it is for. */
function change(lock: string, place: number, isSelecting: boolean, step: Step): boolean {
  const document = open(lock);
  const before = saved(document);
  const paragraph = document.GetAllParagraphs({ All: true })[place] as Paragraph;
  paragraph.MoveCursorToStartPos(false);
  // Commands go to the document, not to this paragraph, so it has to become the current one first.
  paragraph.Document_SetThisElementCurrent(false);
  // Seven steps select just "recieve" at place 0 and leave " money" alone.
  if (isSelecting) for (let letter = 0; letter < 7; letter++) document.MoveCursorRight(true);
  step(document);
  return saved(document) !== before;
}

// The last value is the result expected of every step in the group. The open control proves that a
// step does change something at its place; without it, a step that never works would pass as
// refused by the lock.
describe.each([
  ['an open control', '', true],
  ['a locked control', '<w:lock w:val="contentLocked"/>', false],
])('%s', (_kind, lock, isChanged) => {
  it.each(inWord)('takes in place of a word %s', (_name, step) => expect(change(lock, 0, true, step)).toBe(isChanged));
  it.each(atCursor)('takes at a word %s', (_name, step) => expect(change(lock, 0, false, step)).toBe(isChanged));
  it.each(inEquation)('takes %s', (_name, step) => expect(change(lock, 1, false, step)).toBe(isChanged));
  it.each(inCell)('takes at a cell %s', (_name, step) => expect(change(lock, 2, false, step)).toBe(isChanged));
  it.each(inField)('takes %s', (_name, step) => expect(change(lock, 4, false, step)).toBe(isChanged));
});

/** What concerns other places than that of the cursor. */
const elsewhere: readonly [name: string, step: Step][] = [
  ['the code of a field', (one) => one.EditComplexFieldInstruction(one.getAllFields()[0]!, 'DATE')],
  ['text in place of a field', (one) => one.RemoveComplexFieldWrapper(one.getAllFields()[0])],
  ['no notes', (one) => one.RemoveAllFootnotes(true, true)],
  ['endnotes', (one) => one.ConvertNotes(false, true)],
  ['another level of a heading', (one) => one.DocumentOutline.Demote(one.DocumentOutline.GetElementsCount() - 1)],
  ['new entries of a table of contents', (one) => one.UpdateTablesOfContents()],
  ['no table of contents', (one) => one.RemoveTableOfContents()],
];
// Around blocks, `hold` wraps the content in a paragraph inside the control. In a line, `start`
// opens the paragraph before the control, and the closing tag is added below only if `start` is
// not empty.
describe.each([
  ['around blocks', '', (held: string) => `<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr>${held}</w:p>`],
  ['in a line', '<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr>', (held: string) => held],
])('with the cursor elsewhere, a control %s', (_where, start, hold) => {
  it.each(elsewhere)('takes %s unless it is locked', (name, step) => {
    // The switch for outline levels lets the table collect the paragraph "Title", which has level
    // 0 and no heading style. "old" is a result that an update must replace.
    const contents = `<w:fldSimple w:instr="TOC \\o &quot;1-3&quot; \\u">${run('old')}</w:fldSimple>`;
    const held = `<w:sdt><w:sdtPr/><w:sdtContent>${hold(`${run('Title')}${field}${contents}`)}</w:sdtContent></w:sdt>`;
    // The same step runs on a fresh document without a lock and then with one; each run yields
    // whether the file changed and whether a refusal was told.
    const changed = [undefined, c_oKweSdtLockType.ContentLocked].map((lock) => {
      const document = openDocument(`${start}${held}${start && '</w:p>'}<w:p>${run('end')}</w:p>`);
      setHistory(new CHistory(document));
      const [title] = document.GetAllParagraphs({ All: true }) as Paragraph[];
      // Two letters into "Title", so that the reference of the note comes to stand inside the
      // control.
      title!.Set_ParaContentPos(title!.placeAtDistance(2));
      title!.Document_SetThisElementCurrent(false);
      document.AddFootnote();
      // Back from the note to the body and on to its end: the cursor is then in the last
      // paragraph, outside the control.
      document.enterContent(document, docpostype_Content);
      document.MoveCursorToEndPos(false);
      document.DocumentOutline.SetUse(true);
      // The lock comes after the note is in, since a locked control would refuse the note as well.
      document.GetAllContentControls()[0]!.SetContentControlLock(lock);
      const refusal = vi.spyOn(document, 'tellLocked');
      const before = saved(document);
      step(document);
      return [saved(document) !== before, refusal.mock.calls.length > 0];
    });
    // The heading around a control in its line is free.
    const isFree = start !== '' && name.includes('heading');
    // Without a lock the file changes and nobody is told; with it, the other way round. The
    // exception is found by the word "heading" in the name of the step, so renaming that step
    // changes what is expected.
    expect(changed).toEqual([
      [true, false],
      [isFree, !isFree],
    ]);
  });
});

// The number is the distance from the start of "ab cdef", whose first five characters are locked.
// At 7 the cursor is behind "ef", and the word "cdef" reaches back into the control; at 5 it is
// right behind the control, so deleting backwards would take the "d".
it.each<[name: string, from: number, step: Step]>([
  ['another word', 7, (one) => one.ReplaceCurrentWord(0, 'x')],
  ['another sentence', 7, (one) => one.ReplaceCurrentSentence(0, 'x')],
  [
    'other text that was found',
    7,
    (one) => one.ReplaceSearchElement('x', false, Object.keys(one.SearchEngine.Elements)[0]),
  ],
  ['no letter before the cursor', 5, (one) => one.removeAtCursor(-1, false)],
  ['no word before the cursor', 5, (one) => one.removeAtCursor(-1, true)],
])('text that a locked control ends in does not take %s, and people hear why', (_name, place, step) => {
  const lock = '<w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr>';
  const document = openDocument(
    `<w:p><w:sdt>${lock}<w:sdtContent>${run('ab cd')}</w:sdtContent></w:sdt>${run('ef')}</w:p>`,
  );
  setHistory(new CHistory(document));
  // The search has to run before the step, which takes the first entry of the results. The match
  // is half inside the control.
  document.Search(Object.assign(new CSearchSettings(), { Text: 'cdef' }));
  const [paragraph] = document.Content as [Paragraph];
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(place));
  const refusal = vi.spyOn(document, 'tellLocked');
  const before = saved(document);
  step(document);
  expect([saved(document) === before, refusal.mock.calls.length]).toEqual([true, 1]);
});

it.each([
  ['around blocks', (control: string) => control, (text: string) => `<w:p>${text}</w:p>`],
  ['in a line', (control: string) => `<w:p>${run('c')}${control}</w:p>`, (text: string) => text],
])('a locked control %s goes with all that is selected, also while changes are tracked', (_where, place, hold) => {
  const lock = '<w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr>';
  const control = place(`<w:sdt>${lock}<w:sdtContent>${hold(run('ab'))}</w:sdtContent></w:sdt>`);
  const document = openDocument(`<w:p>${run('b')}</w:p>${control}<w:p>${run('d')}</w:p>`);
  setHistory(new CHistory(document));
  document.TrackRevisions = true;
  document.SelectAll();
  document.removeAtCursor(1, false);
  // Tracked deletion keeps the text but writes it with another tag, so no plain text element is
  // left while the control still exists.
  expect(saved(document)).not.toContain('<w:t>');
  expect(document.GetAllContentControls()).toHaveLength(1);
  document.AcceptAllRevisionChanges();
  expect([document.GetAllContentControls().length, document.GetText().trim()]).toEqual([0, '']);
  // Undo takes back the acceptance, which brings the tracked deletion back; rejecting it then has
  // to restore the control with its text.
  document.Document_Undo();
  document.RejectAllRevisionChanges();
  expect(document.GetAllContentControls()[0]?.GetInnerText().trim()).toBe('ab');
});

it.each<[name: string, step: Step]>([
  ['removed', (one) => one.removeAtCursor(1, false)],
  ['typed over', (one) => one.EnterText('x')],
  ['made bold', (one) => one.SwitchText('Bold')],
])('people hear that a locked control stays as it is when text that reaches into it is %s', (_name, step) => {
  const lock = '<w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr>';
  const document = openDocument(
    `<w:p>${run('ab')}</w:p><w:p><w:sdt>${lock}<w:sdtContent>${run('cd')}</w:sdtContent></w:sdt></w:p>`,
  );
  setHistory(new CHistory(document));
  const refusal = vi.spyOn(document, 'tellLocked');
  const before = saved(document);
  document.MoveCursorToStartOfDocument();
  // Two steps cover "ab"; the others go over the end of the paragraph and into the control.
  for (let letter = 0; letter < 4; letter++) document.MoveCursorRight(true);
  step(document);
  // The file does change, because the free text takes the step; only the locked part is left out,
  // and that is told once.
  expect([saved(document) === before, refusal.mock.calls.length]).toEqual([false, 1]);
  expect(document.GetAllContentControls()[0]!.GetInnerText()).toBe('cd');
});

it.each<[name: string, step: Step]>([
  ['typed', (one) => one.EnterText('x')],
  [
    'composed',
    (one) => {
      one.Begin_CompositeInput();
      // The composed text grows from "x" to "xy", and each call replaces the one before. The whole
      // composition may tell of the refusal only once.
      for (const text of ['x', 'xy']) one.Replace_CompositeText(Array.from(text, (letter) => letter.codePointAt(0)!));
      one.End_CompositeInput();
    },
  ],
])('a control that can not be deleted stays when something is %s over it, and people hear why', (_name, step) => {
  const lock = '<w:sdtPr><w:lock w:val="sdtLocked"/></w:sdtPr>';
  const control = `<w:sdt>${lock}<w:sdtContent>${run('b')}</w:sdtContent></w:sdt>`;
  const document = openDocument(`<w:p>${run('a')}${control}${run('c')}</w:p>`);
  setHistory(new CHistory(document));
  document.SelectAll();
  const refusal = vi.spyOn(document, 'tellLocked');
  step(document);
  // Not only the control stays: "a" and "c" around it do too, and nothing typed gets in.
  expect([document.GetText().trim(), refusal.mock.calls.length]).toEqual(['abc', 1]);
});

it('pages change also with the cursor in a locked cell', () => {
  const control = `<w:sdt><w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr><w:sdtContent>${cell('1')}</w:sdtContent></w:sdt>`;
  const document = openDocument(
    `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr>${control}</w:tr></w:tbl><w:p/>`,
  );
  setHistory(new CHistory(document));
  // The refused letter proves that the cursor is in the locked cell, so that the next line tests
  // what it means to.
  expect(document.EnterText('x')).toBe(false);
  expect(document.edit(historydescription_Document_SetPageColor, () => undefined)).toBe(true);
});

it('a protected form answers with a drawing selected', () => {
  const document = open('');
  document.getGraphicController(0)!.addUsualShape('rect');
  document.isFilling = true;
  // The first value makes sure that a drawing is there when the second is asked for.
  expect([document.getGraphicController(0)!.hasDrawings(), document.CanPerformAction()]).toEqual([true, false]);
});
