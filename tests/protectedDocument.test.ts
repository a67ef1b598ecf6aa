/*
 * Opens small documents with a protection written into their settings and checks what can still be
 * typed, removed, filled in, formatted, searched or commented. Most tests follow one path: string
 * builders make paragraphs, a helper turns them into a document, the cursor is placed or led to a
 * field, an edit is tried, and the text or the saved XML is compared. The editing history and the
 * mouse state are shared between tests, so a test that changes the mouse state puts it back.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ProtectionEdit } from '#pravik/common/base/codes/binary/documentBinary.ts';
import { historydescription_Document_AddComment } from '#pravik/common/base/codes/historyDescriptions.ts';
import { changestype_ContentControl_Properties } from '#pravik/common/base/codes/lockChecks.ts';
import { History } from '#pravik/common/base/globals.ts';
import { olderPasswordKey } from '#pravik/common/protection/olderPasswordKey.ts';
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import { global_mouseEvent } from '#pravik/common/view/pointer/mouse.ts';
import type { ContentControl } from '#pravik/word/controls/ContentControl.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { DocumentProtection } from '#pravik/word/document/DocumentProtection.ts';
import { spokenFormAt } from '#pravik/word/document/forms/spokenForm.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, textOf } from './savedDocument.ts';

beforeAll(useFontPack);

const run = (text: string): string => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
/**
 * Start and end mark are paired by their id, so several ranges in one document need different ids.
 */
const permitted = (text: string, who = 'w:edGrp="everyone"', id = 1): string =>
  `<w:permStart w:id="${id}" ${who}/>${text}<w:permEnd w:id="${id}"/>`;
const control = (text: string, more = ''): string =>
  `<w:sdt><w:sdtPr>${more}<w:text/></w:sdtPr><w:sdtContent>${run(text)}</w:sdtContent></w:sdt>`;
const field = `<w:r><w:fldChar w:fldCharType="begin"><w:ffData/></w:fldChar></w:r><w:r><w:instrText>FORMTEXT</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run('old')}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;

/**
 * An empty edit leaves the settings empty, which gives a document without protection.
 */
const openWith = (edit: string, ...paragraphs: string[]): CDocument => {
  const document = open(
    makeDocx({
      body: paragraphs.map((text) => `<w:p>${text}</w:p>`).join(''),
      parts: { settings: edit && `<w:documentProtection w:edit="${edit}" w:enforcement="1"/>` },
    }),
  );
  // This has to follow open, which puts a new history in place; set earlier, the value would sit
  // on the history that was replaced.
  Object.assign(History, { Api: null });
  return document;
};

/**
 * Paragraphs are joined with a slash, so "a/b" in an expectation means two paragraphs. The cast
 * holds for bodies without tables.
 */
const textOfAll = (document: CDocument): string =>
  (document.Content as Paragraph[]).map((one) => one.GetText({ ParaSeparator: '' })).join('/');

/** Puts the cursor behind so many letters, or selects from there to another place. */
function go(document: CDocument, paragraph: number, from: number, to = from): void {
  const chosen = document.Content[paragraph] as Paragraph;
  document.RemoveSelection();
  document.CurPos.ContentPos = paragraph;
  chosen.Set_ParaContentPos(chosen.placeAtDistance(from));
  // The ends of a selection are found by setting the cursor at each of them in turn and reading
  // its position, so the cursor is moved twice before anything is selected.
  if (to !== from) {
    const start = document.GetContentPosition();
    chosen.Set_ParaContentPos(chosen.placeAtDistance(to));
    document.SetSelectionByContentPositions(start, document.GetContentPosition());
  }
  // This comes last, when the cursor or the selection has reached its final place.
  document.markCurrentPermissions();
}

test.each([
  ['outside of it', 1, 'X', 'ab[cd]ef'],
  ['at its start', 2, 'X', 'ab[Xcd]ef'],
  ['within it', 3, 'X', 'ab[cXd]ef'],
  ['behind it', 5, 'X', 'ab[cd]ef'],
])('in a closed document, a permitted range takes letters: %s', (_where, at, letter, text) => {
  const document = openWith('readOnly', run('ab[') + permitted(run('cd')) + run(']ef'));
  // The column holds one less than the distance. The range "cd" lies between distances 3 and 5, as
  // its marks take up no distance: 2 + 1 = 3 is right at its start, 3 + 1 = 4 is between c and d,
  // and 5 + 1 = 6 is already behind the bracket.
  go(document, 0, at + 1);
  document.EnterText(letter);
  expect(textOfAll(document)).toBe(text);
});

test('nothing reaches over the ends of a permitted range, and its marks stay', () => {
  const document = openWith('readOnly', run('ab') + permitted(run('cd')) + run('ef'));
  // Three ways over an edge are tried: backwards from the start, forwards from the end, and with a
  // selection from 1 to 3 that begins outside. Each must leave the text whole.
  go(document, 0, 2);
  document.removeAtCursor(-1, false);
  go(document, 0, 4);
  document.removeAtCursor(1, false);
  go(document, 0, 1, 3);
  document.removeAtCursor(1, false);
  expect(textOfAll(document)).toBe('abcdef');
  // A selection that covers exactly the range may be replaced, and the new text stands where the
  // old one did.
  go(document, 0, 2, 4);
  document.EnterText('new');
  expect(textOfAll(document)).toBe('abnewef');
  // Both marks must still be there after all letters between them were replaced, or the range
  // would be closed from then on.
  expect(textOf(filesOf(document), 'word/document.xml').match(/<w:perm(Start|End)/g)).toHaveLength(2);
});

test('a range for one person is closed to others', () => {
  const document = openWith('readOnly', permitted(run('own'), 'w:ed="Ann@example.org"'));
  const asUser = (name: string): boolean => {
    Object.assign(History, { Api: null });
    const [mark] = [document.findPermission('1')!];
    return mark.isFor({ get_UserName: () => name });
  };
  // The name is compared without regard to case, so "ann" matches the "Ann" of the file.
  expect([asUser('ann@example.org'), asUser('Bea')]).toEqual([true, false]);
  go(document, 0, 1);
  expect(document.EnterText('X')).toBe(false);
});

test('where only forms are open, fields and controls take text and nothing else does', () => {
  const document = openWith(
    'forms',
    run('text'),
    control('free'),
    control('shut', '<w:lock w:val="contentLocked"/>'),
    field,
  );
  for (const [paragraph] of document.Content.entries()) {
    // Distance counts the marks and the code of a field too: one for the begin mark, eight for
    // FORMTEXT and one for the separator make 10, so 12 lies behind "ol" of "old". In the other
    // paragraphs, 2 is simply behind the second letter.
    go(document, paragraph, paragraph === 3 ? 12 : 2);
    document.EnterText('X');
  }
  // The plain text and the control with locked content come out unchanged, while the open control
  // and the field have each taken the letter.
  expect(textOfAll(document)).toMatch(/^text\/frXee\/shut\/.*X/);
  expect(document.CanPerformAction(false, undefined, null, false, historydescription_Document_AddComment)).toBe(false);
});

test('a protection that leaves comments leaves them alone', () => {
  const document = openWith('comments', run('text'));
  go(document, 0, 2);
  expect(document.EnterText('X')).toBe(false);
  // The same document that refuses a letter lets an edit through when it is described as adding a
  // comment, so the description passed to edit decides here.
  expect(document.edit(historydescription_Document_AddComment, () => undefined)).toBe(true);
});

test('a protection keeps its password, and other text processors know it', async () => {
  expect(olderPasswordKey('Example')).toBe('7EEDCE64');
  const protection = await DocumentProtection.make(ProtectionEdit.forms, 'secret');
  // The second try differs in the case of one letter and has to fail.
  expect([await protection.isPassword('secret'), await protection.isPassword('Secret')]).toEqual([true, false]);
  const document = openWith('', run('text'));
  // The document was opened without any protection, so what the saved settings contain must come
  // from this object.
  document.Settings.DocumentProtection = protection;
  expect(textOf(filesOf(document), 'word/settings.xml')).toMatch(
    /<w:documentProtection w:edit="forms" w:enforcement="1"[^>]* w:cryptAlgorithmSid="14" w:cryptSpinCount="100000" w:hash=/,
  );
});

test('the way through a form leads over all that is open, in reading order and round again', () => {
  // Four ranges, but the last one belongs to Ann, which leaves three stops: the text b, the field
  // beside it, and the control in the second paragraph.
  const document = openWith(
    'readOnly',
    run('a') + permitted(run('b')) + run('c') + permitted(field, 'w:edGrp="everyone"', 2),
    permitted(control('d'), 'w:edGrp="everyone"', 3) + run('e'),
    permitted(run('f'), 'w:ed="Ann"', 4),
  );
  // Distance 1 is the start of b, which counts as being there already. The first move therefore
  // goes on to the field, then come the control, b, and the field again.
  go(document, 0, 1);
  const visited = [1, 2, 3, 4].map(() => {
    document.MoveToFillingForm();
    // Paragraph and place within it are packed into one number, so that two stops in the same
    // paragraph differ. Element 3 of paragraph 0 gives 0.03; this works as long as the index stays
    // below 100.
    return document.CurPos.ContentPos + document.getSelectedEnds()![0].position.Get(0) / 100;
  });
  expect(visited[3]).toBe(visited[0]);
  expect(new Set(visited).size).toBe(3);
  // Backwards from the field, the way leads to b in paragraph 0 and then round to the control in
  // paragraph 1. A move that fails would show up as false in the list.
  const back = [1, 2].map(() => document.MoveToFillingForm(false) && document.CurPos.ContentPos);
  expect(back).toEqual([0, 1]);
});

test('contents and citations are no fields of a form; a field with the end of a section is one', () => {
  const made = '<w:docPartObj><w:docPartGallery w:val="Table of Contents"/></w:docPartObj>';
  // The control stands around a whole paragraph here, and the last argument can put paragraph
  // properties, such as the end of a section, inside it.
  const around = (settings: string, text: string, inParagraph = ''): string =>
    `<w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent><w:p>${inParagraph}${run(text)}</w:p></w:sdtContent></w:sdt>`;
  const cited = control('(Smith, 2010)').replace('<w:text/>', '<w:citation/>');
  const document = open(
    makeDocx({
      body: `${around(made, 'Contents')}<w:p>${cited}</w:p>${around('<w:text/>', 'Ann', '<w:pPr><w:sectPr/></w:pPr>')}<w:p/>`,
      parts: { settings: '<w:documentProtection w:edit="forms" w:enforcement="1"/>' },
    }),
  );
  Object.assign(History, { Api: null });
  // The count of section ends is part of the state, since replacing the content of the control
  // could take away the paragraph that carries one.
  const state = (): string => `${textOfAll(document)} ${document.GetAllSectPrParagraphs().length}`;
  // The table of contents and the citation come first in the document, yet the first stop is the
  // control behind them. Typing there replaces "Ann" as a whole.
  document.MoveToFillingForm();
  document.EnterText('Bob');
  expect(state()).toBe('Contents/(Smith, 2010)/Bob/ 1');
  document.clearFilling();
  expect(state()).toBe('Contents/(Smith, 2010)/Your text here/ 1');
});

test('where changes are only suggested, all of them are tracked, and others settle them', () => {
  const document = openWith('trackedChanges', run('text'));
  go(document, 0, 0, 4);
  document.removeAtCursor(1, false);
  // Accepting is refused under this protection, so the removed text must still be in the saved
  // file as a tracked deletion.
  document.AcceptAllRevisionChanges();
  expect(textOf(filesOf(document), 'word/document.xml')).toMatch(/<w:del [^>]*>.*text/);
});

/**
 * Builds a field as a chain of runs: a begin mark that carries the form data, the code, a
 * separator, the shown result and an end mark. Without shown text, the result is an empty run.
 */
const older = (data: string, code: string, shown = ''): string =>
  `<w:r><w:fldChar w:fldCharType="begin"><w:ffData>${data}</w:ffData></w:fldChar></w:r><w:r><w:instrText>${code}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run(shown)}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;

test('the fields of older forms are led to, and take what they are there for', () => {
  const choices = ['red', 'blue'].map((text) => `<w:listEntry w:val="${text}"/>`).join('');
  const document = openWith(
    'forms',
    run('First name: ') + older('<w:textInput><w:maxLength w:val="3"/></w:textInput>', 'FORMTEXT', '\u2002\u2002'),
    older('<w:statusText w:type="text" w:val="Paid?"/><w:checkBox><w:default w:val="0"/></w:checkBox>', 'FORMCHECKBOX'),
    older(`<w:name w:val="Colour"/><w:ddList>${choices}</w:ddList>`, 'FORMDROPDOWN'),
  );
  const next = (): number => Number(document.MoveToFillingForm()) && document.CurPos.ContentPos;
  // Starting in the last paragraph makes the first move go round to the beginning.
  go(document, 2, 0);
  expect(next()).toBe(0);
  // The text field has no name of its own, so the words ahead of it in the paragraph stand in. The
  // check box below is told by its status text and the list by its name.
  expect(spokenFormAt(document)).toBe('Text field, First name:');
  // The blanks give way, and no more is taken than there is room for.
  for (const letter of 'long') document.EnterText(letter);
  expect(next()).toBe(1);
  // Using a check box turns it over: it starts from a default of 0 and is checked afterwards.
  document.useFormField(document.getCurrentFormField()!);
  expect(spokenFormAt(document)).toBe('Check box, Paid?, checked');
  expect(next()).toBe(2);
  expect(spokenFormAt(document)).toBe('Drop-down list, Colour, red');
  const list = document.getCurrentFormField()!;
  // Items are counted from 0, so with two choices 2 is out of range and refused, while 1 picks
  // blue and is saved as the result 1.
  expect([document.chooseFieldItem(list, 2), document.chooseFieldItem(list, 1)]).toEqual([false, true]);
  const saved = textOf(filesOf(document), 'word/document.xml');
  for (const part of ['<w:t>lon</w:t>', '<w:checked/>', '<w:result w:val="1"/>']) expect(saved).toContain(part);
  // Clearing has to take away the typed text, the tick and the chosen item alike, which leaves
  // each field to its defaults.
  document.clearFilling();
  expect(textOf(filesOf(document), 'word/document.xml')).not.toMatch(/>lon<|<w:checked|<w:result/);
});

// The columns are type, typed text, format, language and the text expected after leaving. With
// en-US, 4/1/2027 is read month first, but 1.4.2027 with its dots day first, so both give
// 01.04.2027. Text that can't be read as its type, or a format that isn't known, leaves the typed
// text alone.
test.each([
  ['date', '1.4.2027', 'dd.MM.yyyy', 'en-US', '01.04.2027'],
  ['date', '1.4.2027', 'd. MMMM yyyy', 'de-DE', '1. April 2027'],
  ['date', '4/1/2027', 'dd.MM.yyyy', 'en-US', '01.04.2027'],
  ['date', 'in spring', 'dd.MM.yyyy', 'en-US', 'in spring'],
  ['number', '1234.5', '#,##0.00', 'en-US', '1,234.50'],
  ['number', 'about 3', '0.00', 'en-US', 'about 3'],
  ['regular', 'Ann of ny', 'UPPERCASE', 'en-US', 'ANN OF NY'],
  ['regular', 'Ann of ny', 'Something', 'en-US', 'Ann of ny'],
])('the %s %s takes the format %s of its field when the cursor leaves that', (type, typed, format, language, shown) => {
  // The language is put on each run of the field, as it decides how the date is read and which
  // month names are written.
  const date = older(
    `<w:textInput><w:type w:val="${type}"/><w:format w:val="${format}"/></w:textInput>`,
    'FORMTEXT',
    '\u2002\u2002',
  ).replaceAll('<w:r>', `<w:r><w:rPr><w:lang w:val="${language}"/></w:rPr>`);
  const document = openWith('forms', date, older('<w:textInput/>', 'FORMTEXT', '\u2002'));
  // The second field still holds its one blank, so cutting at the slash and that blank leaves the
  // text of the first field.
  const text = (): string => textOfAll(document).split('/\u2002')[0]!;
  go(document, 0, 0);
  // The loop has no body: it moves on until the cursor is in the first field, wherever the first
  // move happens to lead, and ends as well if a move fails.
  while (document.MoveToFillingForm() && document.CurPos.ContentPos !== 0);
  for (const letter of typed) document.EnterText(letter);
  expect(text()).toBe(typed);
  // Leaving the field is what applies the format; right after typing, the text was still as typed.
  document.MoveToFillingForm();
  expect([text(), document.CurPos.ContentPos]).toEqual([shown, 1]);
  // Where the format changed nothing, there is no step of its own to undo.
  if (shown === typed) return;
  // One undo takes back the format and keeps the typed letters.
  document.Document_Undo();
  expect(text()).toBe(typed);
});

test('lines that were typed into a field take its letters and stay lines; numbers give up their blanks for room', () => {
  const field = older('<w:textInput><w:format w:val="TITLE CASE"/></w:textInput>', 'FORMTEXT', '\u2002\u2002');
  const short = older('<w:textInput><w:maxLength w:val="8"/></w:textInput>', 'FORMTEXT', '\u2002');
  const document = openWith('forms', field, short);
  go(document, 0, 0);
  while (document.MoveToFillingForm() && document.CurPos.ContentPos !== 0);
  for (const letter of 'ann') document.EnterText(letter);
  // The field now spans two paragraphs. The format has to reach the letters of both without
  // joining them, which gives "Ann" and "New York".
  document.AddNewParagraph();
  for (const letter of 'new york') document.EnterText(letter);
  document.MoveToFillingForm();
  // There is room for 8. "DE12 345" fills it, then the blank is given up so that the 6 still fits,
  // and the 7 finds no room: DE123456.
  for (const letter of 'DE12 34567') document.EnterText(letter);
  expect(textOfAll(document)).toBe('Ann/New York/DE123456');
});

test('a control around whole paragraphs is led to as long as it asks to be filled in', () => {
  const around = (settings: string): string =>
    `<w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent><w:p>${run('Why?')}</w:p></w:sdtContent></w:sdt>`;
  // Two controls stand around whole paragraphs and differ in one setting. The one that shows its
  // placeholder is a place to fill in; the one with ordinary content is left out.
  const body = `<w:p>${control('name')}</w:p>${around('<w:showingPlcHdr/>')}${around('')}`;
  const document = open(
    makeDocx({ body, parts: { settings: '<w:documentProtection w:edit="forms" w:enforcement="1"/>' } }),
  );
  expect(document.getFillingPlaces().map(({ thing }) => (thing as ContentControl).IsBlockLevel())).toEqual([
    false,
    true,
  ]);
});

test('fields without a name are told by the words beside them: those behind a box, or in the next cell', () => {
  const box = `<w:sdt><w:sdtPr><w14:checkbox><w14:checked w14:val="0"/></w14:checkbox></w:sdtPr><w:sdtContent>${run('☐')}</w:sdtContent></w:sdt>`;
  const cell = (content: string): string => `<w:tc><w:tcPr/><w:p>${content}</w:p></w:tc>`;
  // Text1 doesn't count as a telling name here: the field is announced by the word Town from the
  // cell before it.
  const named = older('<w:name w:val="Text1"/><w:textInput/>', 'FORMTEXT', 'x');
  // The rows are laid out in opposite ways: in the first the words come before the field, in the
  // second they follow the box.
  const rows = [cell(run('Town')) + cell(named), cell(box) + cell(run('Paid'))].map((cells) => `<w:tr>${cells}</w:tr>`);
  const body = `<w:p>${run('Child ')}${box}${run(' Yes ')}${box}${run(' No')}</w:p><w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${rows.join('')}</w:tbl><w:p/>`;
  const document = open(
    makeDocx({ body, parts: { settings: '<w:documentProtection w:edit="forms" w:enforcement="1"/>' } }),
  );
  Object.assign(History, { Api: null });
  // Four moves must reach four different fields. The answers are sorted before they are compared,
  // so the test doesn't depend on where the way begins. The first box is called Yes, after the
  // words behind it, and not Child.
  const heard = [1, 2, 3, 4].map(() => document.MoveToFillingForm() && spokenFormAt(document));
  expect(heard.sort()).toEqual([
    'Check box, No, not checked',
    'Check box, Paid, not checked',
    'Check box, Yes, not checked',
    'Text field, Town',
  ]);
});

test('a finger finds the narrow list of an older form, not the box below it, and an empty field waits for keys', () => {
  const document = openWith(
    'forms',
    older('<w:ddList><w:listEntry w:val="I"/></w:ddList>', 'FORMDROPDOWN'),
    older('<w:checkBox><w:default w:val="0"/></w:checkBox>', 'FORMCHECKBOX'),
    older('<w:textInput/>', 'FORMTEXT', '\u2002\u2002'),
  );
  const [list, box] = (document.Content as Paragraph[]).map((paragraph) => paragraph.GetAllFields()[0]!);
  const { X, Y } = list!.GetEndChar()!.GetXY();
  document.DrawingDocument = { GetMMPerDot: (dots: number) => dots / 2 } as unknown as CDocument['DrawingDocument'];
  global_mouseEvent.isFinger = true;
  try {
    // Both touches are a little to the right of the end of the list, the first 2 and the second 7
    // millimetres below its top. The nearer one must go to the list and the other to the box.
    const found = [2, 7].map((below) => document.findFormFieldAt(X + 1.5, Y + below, 0));
    expect(found).toEqual([list, box]);
  } finally {
    // The mouse state is global, so it is reset even when an expectation fails; later tests would
    // otherwise run with a finger.
    global_mouseEvent.isFinger = false;
  }
  // Entering a field that holds nothing but blanks selects them, so the next key replaces them.
  document.enterTextField((document.Content[2] as Paragraph).GetAllFields()[0]!);
  expect([document.IsSelectionUse(), document.isAtPrompt()]).toEqual([true, true]);
});

test('a host reads and fills the fields of older forms by their names', () => {
  const name = (text: string): string => `<w:name w:val="${text}"/><w:enabled/>`;
  const choices = ['red', 'blue'].map((text) => `<w:listEntry w:val="${text}"/>`).join('');
  const document = openWith(
    'forms',
    older(`${name('Who')}<w:textInput><w:maxLength w:val="4"/></w:textInput>`, 'FORMTEXT', '\u2002\u2002'),
    older(`${name('Paid')}<w:checkBox><w:default w:val="1"/></w:checkBox>`, 'FORMCHECKBOX'),
    older(`${name('Colour')}<w:ddList>${choices}</w:ddList>`, 'FORMDROPDOWN'),
    older('<w:textInput/>', 'FORMTEXT', 'without a name'),
  );
  // Blanks count as an empty value, and the field without a name is listed under the key Text.
  const values = (): unknown[] => document.describeFormFields().map(({ key, type, value }) => [key, type, value]);
  expect(values()).toEqual([
    ['Who', 'text', ''],
    ['Paid', 'checkBox', true],
    ['Colour', 'dropDownList', 'red'],
    ['Text', 'text', 'without a name'],
  ]);
  // The null entry is passed over. "Andrea" is longer than the 4 letters allowed, so it is cut to
  // "Andr" and its key is reported as refused.
  const entries = [
    null,
    { key: 'Who', value: 'Andrea' },
    { key: 'Paid', value: false },
    { key: 'Colour', value: 'blue' },
  ];
  let refused: string[] = [];
  const fill = (): void => {
    // The result is kept in an outer variable because the filling runs inside the callback of
    // edit. The key Nobody matches no field and isn't reported.
    refused = document.fillFormFields([...entries, { key: 'Nobody', value: 'x' }]);
  };
  document.edit(0, fill, undefined, {
    changeType: changestype_ContentControl_Properties,
    elements: document.elementsOfFormFields(),
  });
  expect(refused).toEqual(['Who']);
  expect(values().map((entry) => (entry as unknown[])[2])).toEqual(['Andr', false, 'blue', 'without a name']);
  // All fields were filled within one edit, so a single undo brings back each of them.
  document.Document_Undo();
  // The layout after an undo may be done in steps, so they are run to the end before the values
  // are read.
  while (document.FullRecalc.Continue) document.step();
  expect(values().map((entry) => (entry as unknown[])[2])).toEqual(['', true, 'red', 'without a name']);
});

// A negative key code means that Control is held: -35 is Control and End, -65 is Control and A.
// The last column is what the field holds after the keys and an X.
test.each([
  ['Home', [36], 'Xold'],
  ['End', [35], 'oldX'],
  ['Control and End', [-35], 'oldX'],
  ['arrows to the left', [37, 37, 37], 'Xold'],
  ['arrows to the right', [39, 39, 39], 'oldX'],
  ['an arrow up', [38], 'Xold'],
  ['an arrow down', [40], 'oldX'],
  ['Control and A, which means its text', [-65], 'X'],
])('who fills in a field stays in it with %s', (_, keys, text) => {
  const document = openWith(
    'forms',
    run('above'),
    run('a ') + older('<w:textInput/>', 'FORMTEXT', 'old') + run(' b'),
    run('a ') + control('old') + run(' b'),
    run('below'),
  );
  // Both places are behind the o of "old". In the older field that is 2 for "a ", 10 for its marks
  // and code, and 1 for the letter; in the control it is 2 + 1.
  for (const [paragraph, at] of [
    [1, 13],
    [2, 3],
  ] as const) {
    go(document, paragraph, at);
    for (const key of keys)
      document.OnKeyDown({
        keyCode: Math.abs(key),
        ctrlKey: key < 0,
        metaKey: false,
        altKey: false,
        shiftKey: false,
        preventDefault() {},
      });
    document.EnterText('X');
  }
  // The words around each field must be untouched, which shows that neither the cursor nor Control
  // and A went beyond it.
  expect(textOfAll(document)).toBe(`above/a ${text} b/a ${text} b/below`);
});

test('Enter leads from a field of one line to the next, but not from the last one to what was typed first', () => {
  const document = openWith('forms', control('Dr '), control('remarks'));
  go(document, 0, 3);
  // "Ann" goes behind "Dr ", and Enter leads to the second control, where "more" replaces
  // "remarks". The next Enter stays there, so " tea" is added; going round would have put it into
  // the first control.
  for (const text of ['Ann', 'more', ' tea']) {
    document.EnterText(text);
    document.OnKeyDown({
      keyCode: 13,
      ctrlKey: false,
      metaKey: false,
      altKey: false,
      shiftKey: false,
      preventDefault() {},
    });
  }
  expect(textOfAll(document)).toBe('Dr Ann/more tea');
});

test('a field that was emptied says again what it did at first', () => {
  const document = openWith(
    'forms',
    older('<w:textInput><w:default w:val="your name"/></w:textInput>', 'FORMTEXT', 'Ann'),
  );
  // The move selects the content of the field, so one removal empties it and the default text
  // comes back. That text is a prompt again, and the next letter replaces it.
  document.MoveToFillingForm();
  document.removeAtCursor(1, false);
  expect(textOfAll(document)).toBe('your name');
  document.EnterText('B');
  expect(textOfAll(document)).toBe('B');
});

test('in a form, other text is not replaced from within a field', () => {
  const document = openWith('forms', run('word'), control('word'));
  go(document, 1, 2);
  const settings = new CSearchSettings();
  settings.SetText('word');
  // The search finds the word both in the closed text and in the control, so the replacement has a
  // match it must leave alone.
  expect(document.Search(settings).Count).toBe(2);
  document.ReplaceSearchElement('X', true, null, false);
  expect(textOfAll(document).split('/')[0]).toBe('word');
});

test('a section that a protection leaves out is open, but not what follows it', () => {
  const end = '<w:pPr><w:sectPr><w:formProt w:val="0"/></w:sectPr></w:pPr>';
  // The section ends with the second paragraph, so "open" and "end" belong to the part without
  // protection, and the two paragraphs behind it don't.
  const document = openWith('forms', run('open'), end + run('end'), run('closed'), control('field') + run('last'));
  go(document, 0, 2);
  expect(document.EnterText('X')).toBe(true);
  // The selection starts in the open section and is drawn down into the closed one. A removal must
  // be refused as a whole, not carried out for the open part.
  for (let line = 0; line < 3; line++) document.MoveCursorDown(true);
  expect(document.removeAtCursor(1, false)).toBe(false);
  expect(textOfAll(document)).toBe('opXen/end/closed/fieldlast');
});
