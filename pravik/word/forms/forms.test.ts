/*
 * Builds documents in memory, fills in their forms by typing, pasting, commands or data, and
 * compares what the forms then hold. Most tests start from formsOf, which makes one paragraph with
 * one form for each entry and then begins a fresh history, so that undo reaches back to the
 * finished forms and no further. The helper type plays the person at the keyboard, and its first
 * steps also make the document notice that the cursor has left another form. Tests that need
 * content of another make, such as fields of older forms, open WordprocessingML that they put
 * together as strings.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run } from '../../../tests/openedDocument.ts';
import { filesOf, open, save, textOf } from '../../../tests/savedDocument.ts';
import { inline, picture, put } from '../../../tests/wordDrawings.ts';
import { TextFormFormatType } from '../../common/base/codes/binary/documentControls.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { History, setEditor, setHistory } from '../../common/base/globals.ts';
import { KweWord } from '../../common/base/namespaces.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CContentControlPr } from '../controls/CContentControlPr.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { putPicture } from '../controls/pictureContent.ts';
import { CSdtCheckBoxPr, CSdtComboBoxPr, CSdtDatePickerPr } from '../controls/sdtRecords.ts';
import type { CDocument } from '../document/CDocument.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { CSelectedElement } from '../transfer/CSelectedElement.ts';
import { CTextFormFormat } from './CTextFormFormat.ts';
import { FormRole } from './FormDocument.ts';
import { keyboardFor } from './formKeyboard.ts';
import { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from './formRecords.ts';
import type { GivenFormValue } from './formsData.ts';
import { loadPatterns, matchesPattern } from './patterns.ts';
import { codesOf } from './typedText.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

type Change = (form: CInlineLevelSdt) => void;

interface Made {
  document: CDocument;
  forms: CInlineLevelSdt[];
}

/** A document with a paragraph for each form. */
function formsOf(...changes: readonly [key: string | undefined, change?: Change][]): Made {
  // One empty paragraph for each entry, so the form at an index stands in the paragraph of the
  // same index; later tests reach document.Content[index] on the strength of this.
  const document = openDocument(changes.map(() => p('')).join(''));
  const forms = changes.map(([key, change], index) => {
    const paragraph = document.Content[index] as Paragraph;
    const form = new CInlineLevelSdt();
    paragraph.AddToContent(0, form);
    form.AddToContent(0, paragraph.createRun());
    form.SetFormPr(Object.assign(new CSdtFormPr(), { Key: key }));
    change?.(form);
    // A change may have filled the form already, with a picture or with parts of its own. Only a
    // form that is still empty gets the placeholder, which makes it count as unfilled.
    if (form.IsEmpty()) form.ReplaceContentWithPlaceHolder(false);
    return form;
  });
  // Set on the document itself after the forms are built, so it hides the method of the class. The
  // tests of PDF fields replace it once more to get the other mode.
  Object.assign(document, { IsFillingFormMode: () => true });
  document.RecalculateAllAtOnce(true);
  // A history that starts here knows nothing of how the forms were made. With an earlier start, an
  // undo in a test could take away the forms themselves.
  setHistory(new CHistory(document));
  return { document, forms };
}

const texts = (forms: readonly CInlineLevelSdt[]): (string | boolean | undefined)[] =>
  forms.map((form) => form.GetFormValue());

/** Types as a person does, letter by letter. */
function type(document: CDocument, form: CInlineLevelSdt, text: string): void {
  document.RemoveSelection();
  // With false the cursor goes to the end of the form. Tests that type an empty text and then
  // delete backwards rely on this.
  form.MoveCursorToContentControl(false);
  // This is where the document learns of the new place and checks the form that was left, so a
  // wrong text elsewhere may be put back before the first letter is entered.
  document.UpdateSelection();
  // The loop goes by code points and not by visible signs: a family emoji of three people and two
  // joiners is entered in five calls.
  for (const letter of text) document.EnterText(letter);
}

const textForm = (settings: Partial<CSdtTextFormPr>, format?: readonly [kind: number, value?: string]): Change => {
  // The record is made once, when the change is described, and not for each form. A change that is
  // used for several forms hands the same record to all of them.
  const own = Object.assign(new CSdtTextFormPr(), settings);
  if (format) own.Format.SetType(...format);
  return (form) => form.SetTextFormPr(own);
};
const list = (values: readonly string[]): CSdtComboBoxPr => {
  const items = new CSdtComboBoxPr();
  // The shown text differs from the value, so a test can tell which one it gets: choosing 'b'
  // makes the form read 'the b'.
  for (const value of values) items.AddItem(`the ${value}`, value);
  return items;
};
const both =
  (first: Change, second: Change): Change =>
  (form) => {
    first(form);
    second(form);
  };
/**
 * A group key turns a check box into a radio button. The key of the form then names the single
 * button, and the group key names what is chosen among.
 */
const radio =
  (group: string): Change =>
  (form) =>
    form.ApplyCheckBoxPr(Object.assign(new CSdtCheckBoxPr(), { GroupKey: group }));

describe('files', () => {
  test('forms come back with all that they are', () => {
    // The sign for empty cells lies above 0xffff and takes two units in a string, yet it has to
    // come back from the file as one code.
    const comb = new CSdtTextFormPr(8, true, 240, 0x1f600, 'Arial', Object.assign(new CDocumentBorder(), { Value: 1 }));
    // The string holds one backslash, which makes the 9 after it stand for itself and not for any
    // digit. It must not get lost in the file.
    comb.Format.SetMask('99\\9a');
    comb.Format.SetSymbols('+-');
    // The pattern contains characters that XML reserves, so it comes back unharmed only if writing
    // escapes them. The same goes for the quotation mark in the help text below.
    const { document, forms } = formsOf(
      ['name', textForm({ MaxCharacters: 20, MultiLine: true, AutoFit: true }, [TextFormFormatType.RegExp, '<a&b>+'])],
      ['number', (form) => form.SetTextFormPr(comb)],
      ['choice', radio('group')],
      ['box', (form) => form.ApplyCheckBoxPr(new CSdtCheckBoxPr())],
      ['kind', (form) => form.SetDropDownListPr(list(['a', 'b']))],
      ['day', (form) => form.SetDatePickerPr(new CSdtDatePickerPr())],
      [
        'sign',
        (form) => form.SetPictureFormPr(Object.assign(new CSdtPictureFormPr(), { Signature: true, ShiftX: 0.25 })),
      ],
    );
    // One role has a colour and the other has none, since a missing colour must stay missing and
    // not come back as a default one.
    document.VelformDocument.setRoles([FormRole.of('Buyer', new CDocumentColor(1, 2, 3)), FormRole.of('Seller')]);
    // The settings are changed in a copy and then set as a whole, which keeps the record that the
    // form still holds out of it until SetFormPr is called.
    const first = forms[0]!.GetFormPr()!.Copy();
    Object.assign(first, { Label: 'l', HelpText: 'h"', Required: true, RoleName: 'Seller' });
    first.Border = Object.assign(new CDocumentBorder(), { Value: 1, Color: new CDocumentColor(9, 8, 7) });
    first.Shd = undefined;
    forms[0]!.SetFormPr(first);

    const files = filesOf(document);
    const main = textOf(files, 'word/document.xml');
    // Markup compatibility demands that a foreign prefix be listed as ignorable. A program that
    // doesn't know the namespace would otherwise have to refuse the document.
    expect(main).toMatch(/mc:Ignorable="[^"]*\bpf\b/);
    const opened = open(save(document));
    const again = opened.FormsManager.GetAllForms();
    for (const [index, form] of forms.entries()) {
      // Of FormPr just the plain fields are compared here; the border and the role are checked on
      // their own below. Date gets another name so that it doesn't hide the global one.
      const { FormPr, TextForm, PictureFormPr, CheckBox, DropDown, Date: date } = again[index]!.Pr;
      expect([FormPr?.Key, FormPr?.Label, FormPr?.HelpText, FormPr?.Required]).toEqual([
        form.Pr.FormPr?.Key,
        form.Pr.FormPr?.Label,
        form.Pr.FormPr?.HelpText,
        form.Pr.FormPr?.Required,
      ]);
      expect({ TextForm, PictureFormPr, CheckBox, DropDown, date }).toEqual({
        TextForm: form.Pr.TextForm,
        PictureFormPr: form.Pr.PictureFormPr,
        CheckBox: form.Pr.CheckBox,
        DropDown: form.Pr.DropDown,
        date: form.Pr.Date,
      });
    }
    expect(again[0]!.GetFormPr()!.Border!.IsEqual(first.Border)).toBe(true);
    // Just the first of the seven forms was given a role. The other six must come back without
    // any, and not with the first role of the document.
    expect(again.map((form) => form.GetFormRole())).toEqual(['Seller', ...Array(6).fill(undefined)]);
    expect(opened.VelformDocument.describeRoles().map(({ Name, Color }) => [Name, Color?.ToHexColor()])).toEqual([
      ['Buyer', '010203'],
      ['Seller', undefined],
    ]);
  });

  test('a document without forms is written without a word of them', () => {
    const files = filesOf(openDocument(p('text')));
    // The namespace of the forms has this word in its name, so its absence shows that not even the
    // declaration is written.
    expect(textOf(files, 'word/document.xml')).not.toContain('pravik');
  });

  test('forms without a key get one, and opening is no edit', () => {
    const { document } = formsOf([undefined], ['text1'], [undefined], [undefined, radio('')], [undefined, radio('')]);
    const opened = open(save(document));
    const forms = opened.FormsManager.GetAllForms();
    // 'text1' is taken by the second form, so the first gets 'text2' and the third 'text3'. Each
    // button with an empty group gets a group of its own, and both can be 'choice1' because a
    // button's key has to differ within its group alone.
    expect(forms.map((form) => [form.GetRadioButtonGroupKey(), form.GetFormKey()])).toEqual([
      [undefined, 'text2'],
      [undefined, 'text1'],
      [undefined, 'text3'],
      ['group1', 'choice1'],
      ['group2', 'choice1'],
    ]);
    expect(History.Can_Undo!()).toBe(false);
  });
});

describe('values', () => {
  test('what is typed goes to the forms of the key in one step, and the cursor stays', () => {
    // The last form has the same key but is a combo box, so it doesn't take part in what the text
    // forms share and stays empty throughout.
    const { document, forms } = formsOf(['a'], ['a'], ['b'], ['a', (form) => form.SetComboBoxPr(list(['x']))]);
    type(document, forms[0]!, 'one');
    expect(texts(forms)).toEqual(['one', 'one', '', '']);
    document.MoveCursorLeft();
    document.EnterText('-');
    expect(texts(forms)).toEqual(['on-e', 'on-e', '', '']);
    document.EnterText('!');
    // The second sign lands right after the first, so passing the value on to the other form has
    // not moved the cursor.
    expect(texts(forms).slice(0, 2)).toEqual(['on-!e', 'on-!e']);
    // Letters typed in a row make one step: this takes back '-' and '!' together, in both forms.
    // Moving the cursor had ended the step before, so 'one' needs an undo of its own.
    document.Document_Undo();
    expect(texts(forms)).toEqual(['one', 'one', '', '']);
    document.Document_Undo();
    expect(texts(forms)).toEqual(['', '', '', '']);
    document.Document_Redo();
    expect(texts(forms)).toEqual(['one', 'one', '', '']);
    type(document, forms[0]!, '');
    // 'one' has three letters. When the last one goes, both forms must show their placeholder
    // again and not an empty text.
    for (let letters = 3; letters > 0; letters--) document.removeAtCursor(-1, false);
    expect(forms.slice(0, 2).map((form) => form.IsPlaceHolder())).toEqual([true, true]);
  });

  test('one button of a group is chosen; boxes of one key follow each other', () => {
    const box: Change = (form) => form.ApplyCheckBoxPr(new CSdtCheckBoxPr());
    const { document, forms } = formsOf(
      ['1', radio('g')],
      ['2', radio('g')],
      ['3', radio('h')],
      ['box', box],
      ['box', box],
    );
    // One digit for each form in order, so '10100' means that the first and the third are checked.
    const checked = (): string => forms.map((form) => Number(form.IsCheckBoxChecked())).join('');
    const toggle = (index: number): string => {
      document.edit(0, () => forms[index]!.ToggleCheckBox());
      return checked();
    };
    // The entries are worked out from left to right, each on top of the one before. Choosing the
    // button at 1 takes the choice from 0 but leaves group 'h' alone, and toggling it again
    // changes nothing. The two boxes share a key: toggling 3 checks both, and toggling 4 clears
    // both.
    expect([toggle(0), toggle(2), toggle(1), toggle(1), toggle(3), toggle(4)]).toEqual([
      '10000',
      '10100',
      '01100',
      '01100',
      '01111',
      '01100',
    ]);
    // The last toggle changed two boxes but is one step, so a single undo brings both back.
    document.Document_Undo();
    expect(checked()).toBe('01111');
  });

  test('forms of other roles keep their values', () => {
    const { document, forms } = formsOf(['a'], ['a'], ['a']);
    document.VelformDocument.setRoles([FormRole.of('me'), FormRole.of('you')]);
    // All three forms have one key, but the middle one belongs to somebody else. What is typed
    // into the first must pass it by and still reach the third.
    for (const [index, role] of ['me', 'you', 'me'].entries()) forms[index]!.SetFormRole(role);
    type(document, forms[0]!, 'x');
    expect(texts(forms)).toEqual(['x', '', 'x']);
    // A role that is called another name is still the same.
    const [me, you] = document.VelformDocument.describeRoles();
    // The described role is handed back with nothing but its name changed, and the forms that
    // belonged to it follow. A role made anew under that name isn't what is checked here.
    document.VelformDocument.setRoles([Object.assign(me!, { Name: 'I' }), you!]);
    expect(forms.map((form) => form.GetFormRole())).toEqual(['I', 'you', 'I']);
    // What belonged to a role that is gone can be filled in by everybody.
    document.VelformDocument.setRoles([me!]);
    document.VelformDocument.setCurrentRole('I');
    expect(forms.map((form) => form.GetFormRole())).toEqual(['I', undefined, 'I']);
    // The form in the middle no longer has a user of its own, and CheckVelformUserMaster answers
    // true where either side is missing.
    expect(forms.every((form) => form.CheckVelformUserMaster())).toBe(true);
  });

  test('values are read and set by their keys', () => {
    const { document, forms } = formsOf(
      ['name', textForm({ MaxCharacters: 4 })],
      ['name'],
      ['one', radio('group')],
      ['two', radio('group')],
      ['box', (form) => form.ApplyCheckBoxPr(new CSdtCheckBoxPr())],
      ['kind', (form) => form.SetDropDownListPr(list(['a', 'b']))],
      ['day', (form) => form.SetDatePickerPr(new CSdtDatePickerPr())],
      ['digits', textForm({}, [TextFormFormatType.Digit])],
    );
    const manager = document.FormsManager;
    let refused: string[] = [];
    const set = (...values: GivenFormValue[]): void =>
      document.runAction(0, () => {
        // Besides the given values, there is always an empty entry, one for a key that no form has
        // and a bare number. None of them may stop the others, and none is reported as refused.
        refused = manager.SetAllFormsData([...values, null, { key: 'nobody', value: 1 }, 5]);
      });
    // 'Joanna' is longer than the four letters allowed, 'true' comes as a text, a list item is
    // named by what it shows, and 'a1' can't become a number of digits.
    set(
      { key: 'name', value: 'Joanna' },
      { key: 'group', value: 'two', type: 'radio' },
      { key: 'box', value: 'true' },
      { key: 'kind', value: 'the b', type: 'dropDownList' },
      { key: 'day', value: 'soon' },
      { key: 'digits', value: 'a1' },
    );
    // A value counts as refused if the form doesn't hold all of it. 'name' is listed although
    // 'Joan' was written, and 'digits' because nothing was. The date takes 'soon' as it is,
    // without any day.
    expect(refused).toEqual(['name', 'digits']);
    const data = manager.GetAllFormsData();
    // Eight forms give six entries: the two forms called 'name' share one, and so do the two
    // buttons, whose entry bears the key of the group and has the key of the chosen button as its
    // value.
    expect(data.map(({ key, type, value }) => [key, type, value])).toEqual([
      ['name', 'text', 'Joan'],
      ['group', 'radio', 'two'],
      ['box', 'checkBox', true],
      ['kind', 'dropDownList', 'the b'],
      ['day', 'dateTime', 'soon'],
      ['digits', 'text', ''],
    ]);
    expect(data[1]!.options).toEqual([
      { value: 'one', label: '' },
      { value: 'two', label: '' },
    ]);
    expect([data[2]!.options, data[2]!.label, data[3]!.options?.[0]]).toEqual([
      [true, false],
      '',
      { value: 'a', label: 'the a' },
    ]);
    expect(texts(forms).slice(0, 2)).toEqual(['Joan', 'Joan']);
    // What the document tells of itself must be accepted in full when it is given back, so that
    // data can be stored and set again.
    set(...(data as GivenFormValue[]));
    expect(refused).toEqual([]);
    // The list has no item 'c' and keeps what it had, while an empty value for the group leaves no
    // button chosen.
    set({ key: 'kind', value: 'c' }, { key: 'box', value: false }, { key: 'group', value: '' });
    expect(manager.GetAllFormsData().map(({ value }) => value)).toEqual(['Joan', '', false, 'the b', 'soon', '']);
  });

  test('the day of a date is that of its text, also where the text comes from elsewhere or goes', () => {
    const date: Change = (form) => form.SetDatePickerPr(new CSdtDatePickerPr());
    const { document, forms } = formsOf(['day'], ['day', date], ['other', date]);
    // The plain text form at the front has no day and is left out. The first ten characters are
    // the date without its time.
    const days = (): unknown[] => forms.slice(1).map((form) => form.GetDatePickerPr()!.FullDate?.slice(0, 10));
    for (const form of forms.slice(1)) document.setControlDate(form, '2024-02-29T00:00:00Z');
    // The text is set in the plain form and reaches the date form of the same key, which reads it
    // with the day first, as the first of March. The form called 'other' keeps the end of
    // February.
    document.setControlText(forms[0]!, '01.03.2024');
    expect([days(), forms[1]!.GetInnerText()]).toEqual([['2024-03-01', '2024-02-29'], '01.03.2024']);
    // Clearing has to take the stored day away along with the text, or a date form would look
    // empty and still have a date.
    document.clearFilling();
    expect([texts(forms), days()]).toEqual([
      ['', '', ''],
      [undefined, undefined],
    ]);
  });

  test('all that must be filled in is, in the right format', () => {
    const must: Change = (form) => form.SetFormRequired(true);
    const { document, forms } = formsOf(
      ['a', must],
      ['b', both(must, textForm({ Comb: true, MaxCharacters: 2 }))],
      ['c'],
      ['1', both(must, radio('g'))],
      ['2', both(must, radio('g'))],
      ['d', textForm({}, [TextFormFormatType.Mask, '99'])],
    );
    const manager = document.FormsManager;
    // Gives places in the list instead of forms, which makes a failure readable.
    const open = (): number[] => manager.getUnfilledForms().map((form) => forms.indexOf(form));
    // The third and the last form are empty as well but not required, so they are not missed. Both
    // buttons are, as their group has no choice yet.
    expect(open()).toEqual([0, 1, 3, 4]);
    type(document, forms[0]!, 'x');
    // A sign of several letters fills one cell.
    type(document, forms[1]!, '👩‍👩‍👧');
    // One choice fills the whole group, so the other required button is no longer open either.
    document.edit(0, () => forms[4]!.ToggleCheckBox());
    type(document, forms[5]!, '1');
    // The comb has two cells and one sign in it, so it stays open. The last form isn't required,
    // but a mask of two digits with one digit in it counts as open too.
    expect(open()).toEqual([1, 5]);
    // Going back to the comb means leaving the masked form, whose '1' is wrong and gives way to
    // the empty text before it. That is why nothing is open afterwards.
    type(document, forms[1]!, 'b');
    expect([open(), manager.IsAllRequiredFormsFilled()]).toEqual([[], true]);
  });
});

describe('formats', () => {
  // The pattern kind gets another name here, as it would otherwise hide the global RegExp.
  const { None, Digit, Letter, Mask, RegExp: Pattern } = TextFormFormatType;
  beforeAll(loadPatterns);

  // In a mask, 9 takes a digit, a takes a letter, * takes another sign and a backslash makes the
  // next sign literal. For '(999) 9', '1234' can still become right and is corrected to '(123) 4',
  // while '12345' has a digit too many and stays as it is.
  test.each([
    // A kind, a value, other signs, a text; whether it can still become right, whether it is, and what becomes of it.
    [None, '', '', 'a 1', true, true, 'a 1'],
    [None, '', 'ab', 'abc', false, false, 'abc'],
    [Digit, '', '', '12', true, true, '12'],
    [Digit, '', '-', '1-2', true, true, '1-2'],
    [Digit, '', '', '1a', false, false, '1a'],
    [Letter, '', '', 'Żółć', true, true, 'Żółć'],
    [Letter, '', '', 'a1', false, false, 'a1'],
    [Mask, '(999) 9', '', '(12', true, false, '(12'],
    [Mask, '(999) 9', '', '1234', true, false, '(123) 4'],
    [Mask, '(999) 9', '', '(123) 4', true, true, '(123) 4'],
    [Mask, '(999) 9', '', '12345', false, false, '12345'],
    [Mask, '\\9a*', '', 'x1', true, false, '9x1'],
    [Mask, '', '', 'x', true, true, 'x'],
    [Pattern, '\\w+@\\w+', '', 'a@', true, false, 'a@'],
    [Pattern, '\\w+@\\w+', '', ' a@b ', true, false, 'a@b'],
    // What the engine refuses checks nothing.
    [Pattern, '(a)\\1', '', 'b', true, true, 'b'],
  ])('%i "%s" and "%s": "%s"', (kind, value, symbols, text, canBecome, isRight, corrected) => {
    const format = new CTextFormFormat();
    format.SetType(kind, value);
    format.SetSymbols(symbols);
    // The three answers are independent: a text can be wrong as written and yet be correctable, as
    // '1234' is, so Check says no while CheckOnFly says yes.
    expect([format.CheckOnFly(text), format.Check(text), format.Correct(text)]).toEqual([
      canBecome,
      isRight,
      corrected,
    ]);
  });

  test('no pattern takes long', () => {
    const start = performance.now();
    // Each pattern gives a backtracking engine a huge number of ways to try, or asks for very many
    // copies of a letter. The question mark at the end makes the text fail late, after all those
    // ways would have been walked.
    for (const pattern of ['(a+)+$', '(.*a){500}!', '(a|aa)*b', '((a{1000}){1000}){1000}'])
      for (const length of [100, 100_000]) matchesPattern(pattern, `${'a'.repeat(length)}?`);
    expect(matchesPattern('(a+)+$', `${'a'.repeat(50)}?`)).toBe(false);
    // One limit holds for all the calls together, wide enough for a slow machine but far below
    // what exponential work would need.
    expect(performance.now() - start).toBeLessThan(5000);
  });

  test('letters that never fit are not taken; the others must fit when the cursor leaves', () => {
    const { document, forms } = formsOf(
      ['a', textForm({ MaxCharacters: 3 }, [Digit])],
      ['b', textForm({}, [Mask, '99-99'])],
      ['b', textForm({}, [Mask, '99-99'])],
      ['c', textForm({}, [Pattern, 'ab+'])],
    );
    // The 'x' is refused by itself, and the digits round it stay.
    type(document, forms[0]!, '1x2');
    expect(texts(forms)[0]).toBe('12');
    // Several letters come in one call and just the first fits: '12' and '3' make up the limit of
    // three. The two digits after that find no room at all.
    document.EnterText('345');
    document.EnterText('6');
    document.EnterText('7');
    expect(texts(forms)[0]).toBe('123');
    type(document, forms[1]!, '1234');
    // As long as the cursor is in the form, the text stays as it was typed, and the other form of
    // the key gets it in the same raw state.
    expect(texts(forms)).toEqual(['123', '1234', '1234', '']);
    type(document, forms[3]!, 'ab');
    // Typing into the last form meant leaving the masked one. Only then are the hyphens of the
    // mask put in, in both forms of the key.
    expect(texts(forms)).toEqual(['123', '12-34', '12-34', 'ab']);
    // Leaves 'a', which the pattern can't accept without a 'b'. That may stand until the cursor
    // goes elsewhere.
    document.removeAtCursor(-1, false);
    // The one who left the form goes on where the cursor is now.
    type(document, forms[0]!, '');
    document.removeAtCursor(-1, false);
    // The last form is empty and not 'ab', since it goes back to what it held before the cursor
    // came into it. The deletion has hit the first form, where the cursor is now.
    expect(texts(forms)).toEqual(['12', '12-34', '12-34', '']);
    document.Document_Undo();
    expect(texts(forms)[0]).toBe('123');
  });
});

test('a wrong text gives way to the one before, whatever came between', () => {
  const address = textForm({}, [TextFormFormatType.RegExp, '[^@]+@[^@]+']);
  const { document, forms } = formsOf(['mail', address], ['box', (form) => form.ApplyCheckBoxPr(new CSdtCheckBoxPr())]);
  type(document, forms[0]!, 'a@b');
  // Leaves the form while its text is right, which makes 'a@b' the text to go back to later.
  forms[1]!.MoveCursorToContentControl(true);
  document.UpdateSelection();
  type(document, forms[0]!, '@');
  // Changes another form by a command in the middle of the typing, with the cursor still in the
  // address.
  document.runAction(0, () => forms[1]!.ToggleCheckBox());
  type(document, forms[0]!, 'c');
  forms[1]!.MoveCursorToContentControl(true);
  document.UpdateSelection();
  // The address had become 'a@b@c', which the pattern doesn't match. It goes back alone: the box
  // that was checked in between stays checked, so this can't be done by undoing all steps since
  // then.
  expect(texts(forms)).toEqual(['a@b', true]);
});

// The signs that a format lets through decide the keyboard. Digits alone need the numeric one,
// with the signs of phone numbers the one for calls, and with a comma the decimal one. The hyphen
// in a mask is put in by the form and asks for nothing, but a place for a letter does.
test.each([
  [TextFormFormatType.Digit, '', '', 'numeric'],
  [TextFormFormatType.Digit, '', ' +-()/.', 'tel'],
  [TextFormFormatType.Digit, '', ',', 'decimal'],
  [TextFormFormatType.Mask, '99-99', '', 'numeric'],
  [TextFormFormatType.Mask, '99a', '', 'text'],
  [TextFormFormatType.RegExp, '[^@\\s]+@[^@\\s]+', '', 'email'],
  [TextFormFormatType.RegExp, '\\d{5}', '', 'numeric'],
  [TextFormFormatType.RegExp, '[A-Z]\\d+', '', 'text'],
  [TextFormFormatType.Letter, '', '', 'text'],
] as const)('the format %s %s %s is written on the keyboard %s', (type, value, symbols, keyboard) => {
  const format = new CTextFormFormat();
  format.SetType(type, value);
  format.SetSymbols(symbols);
  expect(keyboardFor(format)).toBe(keyboard);
});

test('with tracked changes, what a form held stays as removed', () => {
  const { document, forms } = formsOf(['kind', (form) => form.SetDropDownListPr(list(['a', 'b']))], ['t'], ['t']);
  // In the text that runsOf gives, a bar parts the runs, a minus marks a removed one and a plus an
  // added one.
  const runs = (index: number): string => runsOf(document.Content[index] as Paragraph);
  document.edit(0, () => forms[0]!.SelectListItem('a'));
  type(document, forms[1]!, 'old');
  // Tracking starts after the first values are in, so these are plain text and must stay visible
  // as removed when they are replaced.
  document.SetLocalTrackRevisions(true);
  document.edit(0, () => forms[0]!.SelectListItem('b'));
  // The removed run is still in the form but doesn't belong to its value. If it did, 'the athe b'
  // would match no item and the list would count as unfilled.
  expect([runs(0), forms[0]!.GetFormValue(), forms[0]!.IsFormFilled()]).toEqual(['-the a|+the b', 'the b', true]);
  // No item has this value, so the form is emptied. 'the b' was itself just a suggestion and
  // disappears without a trace, while 'the a' stays as removed.
  document.edit(0, () => forms[0]!.SelectListItem('nobody'));
  expect([runs(0), forms[0]!.GetFormValue()]).toEqual(['-the a', '']);
  type(document, forms[1]!, 'er');
  // Where it was typed, the change is just the added 'er'. The other form of the key has its whole
  // text exchanged, and yet both have the same value.
  expect([runs(1), runs(2), ...texts(forms).slice(1)]).toEqual(['old|+er', '-old|+older', 'older', 'older']);
});

test('what is pasted into a form is text, as much of it as fits', () => {
  const { document, forms } = formsOf(
    ['a', textForm({ MaxCharacters: 5 }, [TextFormFormatType.Digit])],
    ['b'],
    ['c', textForm({ MaxCharacters: 6 })],
    ['d', textForm({}, [TextFormFormatType.Digit])],
  );
  const paste = (form: CInlineLevelSdt, text: string): void => {
    type(document, form, '');
    const selected = new CSelectedContent();
    // Each part between slashes becomes a paragraph of its own with bold text, so what is pasted
    // has breaks and formatting that a form can't take over.
    for (const part of text.split('/')) {
      const paragraph = new KweWord.Paragraph(document);
      const run = paragraph.createRun();
      run.AddText(part);
      run.SetBold(true);
      paragraph.AddToContent(0, run);
      selected.Add(new CSelectedElement(paragraph, true));
    }
    const paragraph = form.Paragraph!;
    document.edit(0, () => selected.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() }));
  };
  const told: unknown[] = [];
  // Keeps the numbers of the errors that are told and passes over all other events.
  const sendEvent = (name: string, id: unknown): unknown => name === 'kwe_onError' && told.push(id);
  setEditor({ sendEvent } as unknown as EditorApi);
  // The brackets and the break between the paragraphs are dropped, and 1234 is left. No digit is
  // lost, so nothing is told.
  paste(forms[0]!, '(12/34)');
  expect(told).toEqual([]);
  // With four digits in the form and room for five, just the 5 goes in, and the loss of the rest
  // is told.
  paste(forms[0]!, '56789');
  // Becomes 1250. This form has no limit, but dropping the point makes another number of it, and
  // that is told as well.
  paste(forms[3]!, '12.50');
  expect(told).toEqual([c_oKweError.ID.FormTextCut, c_oKweError.ID.FormTextCut]);
  setEditor(null);
  paste(forms[1]!, 'one/two');
  // The end of a number matters more than its blanks.
  paste(forms[2]!, 'AB 12 34');
  expect(texts(forms)).toEqual(['12345', 'one two', 'AB1234', '1250']);
  // The document still has its four paragraphs, and the form has one run: neither the breaks nor
  // the runs that were pasted have come along.
  expect([document.Content.length, forms[1]!.Content.length, runsOf(forms[1]!.Paragraph!)]).toEqual([4, 1, 'one two']);
});

test('the last digits of a number that is typed with its blanks take their room', () => {
  const { document, forms } = formsOf(
    ['a', textForm({ MaxCharacters: 8 })],
    ['b', textForm({ MaxCharacters: 8, Comb: true })],
    ['c', textForm({ MaxCharacters: 8 })],
    ['d', textForm({ MaxCharacters: 8 })],
    ['e', textForm({ MaxCharacters: 8 })],
    ['f', textForm({ MaxCharacters: 18 })],
  );
  // 'DE12 345' fills all eight places. The 6 makes the blank give way, which leaves 'DE123456',
  // and the 7 finds no more room.
  type(document, forms[0]!, 'DE12 34567');
  document.Document_Undo();
  // Closing up the blank is a step of its own, so one undo goes back to the full text with its
  // blank and not to an empty form.
  expect(texts(forms)[0]).toBe('DE12 345');
  document.Document_Redo();
  type(document, forms[1]!, ' 12 34 56 78');
  type(document, forms[2]!, 'Room 1 23');
  type(document, forms[4]!, 'OAK ST 12');
  type(document, forms[5]!, 'NL91 ABNA 0417 1643 00');
  // Words keep their blanks: 'Room 1 23' and 'OAK ST 12' are simply cut after eight signs. The
  // last number has 22 signs with its blanks and exactly 18 without them. The fourth form hasn't
  // been written in yet.
  expect(texts(forms)).toEqual(['DE123456', '12345678', 'Room 1 2', '', 'OAK ST 1', 'NL91ABNA0417164300']);
  // Phones write several digits at once.
  type(document, forms[3]!, 'DE12 ');
  document.Begin_CompositeInput();
  // Each text replaces the one before it and is not added to it. With the last one the form would
  // hold nine signs, so the blank has to go.
  for (const text of ['3', '34', '345', '3456']) document.Replace_CompositeText(codesOf(text));
  document.End_CompositeInput();
  expect(texts(forms)[3]).toBe('DE123456');
});

test('the blanks of a number come back where its last digits were a suggestion', () => {
  const { document, forms } = formsOf(['a', textForm({ MaxCharacters: 8 })]);
  type(document, forms[0]!, 'DE12 34');
  document.SetLocalTrackRevisions(true);
  type(document, forms[0]!, '567');
  // The blank was typed before tracking began, so its removal is a suggestion like the new digits.
  expect(texts(forms)).toEqual(['DE123456']);
  // Rejecting must undo both, the added 56 and the removed blank. If just the digits went,
  // 'DE1234' would be left.
  document.RejectAllRevisionChanges(true);
  expect(texts(forms)).toEqual(['DE12 34']);
});

test('a copied form is one, with the value of its key; the text in it is no form', () => {
  const { document, forms } = formsOf(['a'], ['b']);
  document.VelformDocument.setRoles([FormRole.of('me')]);
  forms[0]!.SetFormRole('me');
  type(document, forms[0]!, 'text');
  const [paragraph] = document.Content as Paragraph[];
  // Put in as the second paragraph, so the copy comes second among the forms, ahead of the one
  // called 'b'.
  document.edit(0, () => document.AddToContent(1, paragraph!.Copy(document)));
  const copy = document.FormsManager.GetAllForms()[1]!;
  expect(copy.GetFormRole()).toBe('me');
  // Typing into the copy must also change the form that it was taken from, since both have the
  // same key.
  type(document, copy, 's');
  expect(texts([...forms, copy])).toEqual(['texts', '', 'texts']);
  document.RemoveSelection();
  forms[0]!.SelectContentControl();
  const taken = document.GetSelectedContent().Elements[0]!.Element as Paragraph;
  // What is taken is the text from within the form, without the control around it. Pasting it
  // elsewhere therefore makes no second form.
  expect([taken.GetText().trim(), taken.GetAllContentControls()]).toEqual(['texts', []]);
});

describe('settings', () => {
  const apply = (document: CDocument, form: CInlineLevelSdt, change: (settings: CContentControlPr) => void): void => {
    // Takes the settings out, changes them and sets them again in one step, which is the way that
    // leads through SetFormPrToContentControl and the joining of keys.
    const settings = form.GetContentControlPr();
    change(settings);
    document.edit(0, () => settings.SetToContentControl(form));
  };

  test('a form that joins a key takes its value and its role; a new role goes to all forms of the key', () => {
    const { document, forms } = formsOf(['a'], ['b'], ['c']);
    document.VelformDocument.setRoles([FormRole.of('me'), FormRole.of('you')]);
    for (const form of forms) form.SetFormRole('me');
    forms[0]!.SetFormRole('you');
    forms[0]!.SetFormRequired(true);
    type(document, forms[0]!, 'value');
    type(document, forms[1]!, 'other');
    const state = (): unknown[] =>
      forms.map((form) => [form.GetFormKey(), form.GetFormValue(), form.GetFormRole(), form.IsFormRequired()]);
    const before = state();
    // The second form gives up 'other' and takes over the value, the role and the requirement of
    // the form that had the key first, and not the other way round.
    apply(document, forms[1]!, ({ FormPr }) => FormPr!.SetKey('a'));
    expect(state()).toEqual([
      ['a', 'value', 'you', true],
      ['a', 'value', 'you', true],
      ['c', '', 'me', false],
    ]);
    apply(document, forms[1]!, ({ FormPr }) => FormPr!.SetRole('me'));
    // The role was set on the second form and has gone to the first as well, because they now
    // share a key. The third had it before.
    expect(forms.map((form) => form.GetFormRole())).toEqual(['me', 'me', 'me']);
    document.Document_Undo();
    document.Document_Undo();
    // Each change of settings was one step with all that followed from it, so two undos bring back
    // the key, the value, the role and the requirement together.
    expect(state()).toEqual(before);
  });

  test('events tell the key, the group and the value of a form', () => {
    const { forms } = formsOf(['one', radio('g')], ['t']);
    forms[1]!.SetFormValue('x');
    // The value of a button is whether it is chosen, not its key. The events may tell more than is
    // listed here.
    expect(forms.map((form) => form.GetContentControlPr().GetEventObject())).toMatchObject([
      { FormKey: 'one', RadioGroup: 'g', FormValue: false },
      { FormKey: 't', FormValue: 'x' },
    ]);
  });
});

test('a complex form is filled through its parts, and followed as a whole', () => {
  const whole: Change = (form) => {
    form.SetComplexFormPr(new CSdtComplexFormPr());
    // formsOf has put a run into the form, and the two parts are to be its whole content.
    form.RemoveFromContent(0, form.Content.length);
    for (const key of ['x', 'y']) {
      const part = new CInlineLevelSdt();
      form.AddToContent(form.Content.length, part);
      part.AddToContent(0, form.Paragraph!.createRun());
      // Just the part 'x' is required, so the whole counts as filled as soon as 'x' is, whatever
      // 'y' holds.
      part.SetFormPr(Object.assign(new CSdtFormPr(), { Key: key, Required: key === 'x' }));
      part.ReplaceContentWithPlaceHolder(false);
    }
    // The parts show placeholders, but the whole must not count as one itself. Otherwise it would
    // read as empty and unfilled whatever its parts held.
    form.SetShowingPlcHdr(false);
  };
  const { document, forms } = formsOf(['all', whole], ['all', whole]);
  const [first, second] = forms as [CInlineLevelSdt, CInlineLevelSdt];
  const [x, y] = first.GetAllSubForms() as [CInlineLevelSdt, CInlineLevelSdt];
  // The step to the next part ends at the last one, which answers with itself and not with
  // nothing.
  expect([first.IsFormFilled(), x.GetNextSubForm() === y, y.GetNextSubForm() === y, y.GetPrevSubForm() === x]).toEqual([
    false,
    true,
    true,
    true,
  ]);
  type(document, x, '1');
  type(document, y, '2');
  // The value of the whole is the text of its parts one after the other. The second form has the
  // same key, so its parts follow.
  expect([first.IsFormFilled(), first.GetFormValue(), ...texts(second.GetAllSubForms())]).toEqual([
    true,
    '12',
    '1',
    '2',
  ]);
  const opened = open(save(document)).FormsManager;
  // Two complex forms with two parts each give three entries, as each key is told once. The whole
  // comes before its parts.
  expect(opened.GetAllFormsData().map(({ key, type: kind, value }) => [key, kind, value])).toEqual([
    ['all', 'complex', '12'],
    ['x', 'text', '1'],
    ['y', 'text', '2'],
  ]);
  type(document, x, ' more words');
  first.Paragraph!._SelectCurrentWord();
  // Choosing a word takes the whole text of the part, blanks included, and stops short of the '2'
  // in the next one.
  expect(document.GetSelectedText()).toBe('1 more words');
  document.edit(0, () => first.ClearContentControlExt());
  // Clearing empties the parts but leaves them in place, so the whole can be filled in again.
  expect(texts(first.GetAllSubForms())).toEqual(['', '']);
});

test('what an input method has written is checked at its end', () => {
  const { document, forms } = formsOf(['a', textForm({ MaxCharacters: 3 }, [TextFormFormatType.Digit])], ['a']);
  const compose = (...states: string[]): (string | boolean | undefined)[] => {
    document.Begin_CompositeInput();
    // Each state replaces the previous one, as input methods do. The text in between may be wrong,
    // since it is judged when the composing ends.
    for (const state of states) document.Replace_CompositeText([...state].map((letter) => letter.codePointAt(0)!));
    document.End_CompositeInput();
    return texts(forms);
  };
  type(document, forms[0]!, '');
  // The 'x' is taken out at the end and the digits stay; the plain form of the same key gets the
  // cleaned text.
  expect(compose('x', 'x1', 'x12')).toEqual(['12', '12']);
  // '34' comes after '12' where three signs are allowed, so just the 3 is kept.
  expect(compose('3', '34')).toEqual(['123', '123']);
  // With the whole text selected, composing replaces it: the digits of '98b' take the place of
  // '123'.
  forms[0]!.SelectContentControl();
  expect(compose('9', '98', '98b')).toEqual(['98', '98']);
  expect(compose('b')).toEqual(['98', '98']);
  // A letter that does not fit is no step.
  document.EnterText('c');
  document.Document_Undo();
  document.Document_Undo();
  document.Document_Undo();
  // Whichever state the three undos arrive at, none may show a letter that was there just while
  // composing.
  expect(texts(forms)[0]).not.toMatch(/\D/);
});

test('steps from word to word stay in the form', () => {
  const { document, forms } = formsOf(['a']);
  // Text ahead of the form gives a step to the left somewhere to go, so staying inside is no
  // accident.
  forms[0]!.Paragraph!.AddToContent(0, forms[0]!.Paragraph!.createRun());
  (forms[0]!.Paragraph!.Content[0] as ParaRun).AddText('before');
  type(document, forms[0]!, 'one two');
  // Each round steps a word to the left, marks the place with a bar and goes back before the bar.
  // The first stops before 'two' and the second at the start of the form. The third has nowhere to
  // go and marks the same place again, which gives two bars in a row.
  const steps = [1, 2, 3].map(() => {
    document.MoveCursorLeft(false, true);
    document.EnterText('|');
    document.MoveCursorLeft();
    return forms[0]!.GetFormValue();
  });
  expect(steps).toEqual(['one |two', '|one |two', '||one |two']);
  // The text before the form has no bar in it, so no step has left the form.
  expect(forms[0]!.Paragraph!.GetText().trim()).toBe('before||one |two');
});

test('a form of strange values opens, is filled in and keeps what nobody touched', () => {
  // The role that is named here is not one of the document, and it must still be written back as
  // it was read.
  const form = (key: string, settings: string): string =>
    `<w:p><w:sdt><w:sdtPr><w:showingPlcHdr/>${settings}<pf:form xmlns:pf="urn:pravik:forms" pf:key="${key}" pf:role="nobody"/></w:sdtPr><w:sdtContent>${run('?')}</w:sdtContent></w:sdt></w:p>`;
  // So many items show whether reading, finding and writing stay roughly in proportion to their
  // number.
  const items = Array.from({ length: 20_000 }, (_, i) => `<w:listItem w:displayText="Item ${i}" w:value="${i}"/>`);
  // Each setting is odd in its own way: a limit that is no number, an empty sign, a negative
  // width, an unknown kind and a pattern with an unclosed bracket.
  const text =
    '<pf:text xmlns:pf="urn:pravik:forms" pf:maxLength="lots"><pf:comb pf:sign="" pf:width="-9"/><pf:format pf:type="odd" pf:value="("/></pf:text>';
  const start = performance.now();
  const document = openDocument(
    form('day', '<w:date w:fullDate="99999-12-31T00:00:00Z"><w:dateFormat w:val="yyyy"/></w:date>') +
      form('many', `<w:comboBox>${items.join('')}</w:comboBox>`) +
      form('text', text),
  );
  const manager = document.FormsManager;
  document.runAction(0, () =>
    manager.SetAllFormsData([
      { key: 'many', value: 'Item 19999' },
      { key: 'text', value: 'x' },
    ]),
  );
  const saved = textOf(filesOf(document), 'word/document.xml');
  expect(performance.now() - start).toBeLessThan(15_000);
  // The odd limit, kind and pattern hold nothing back, so 'x' is taken. The date shows its
  // placeholder and has no value.
  expect(manager.GetAllFormsData().map(({ key, value }) => [key, value])).toEqual([
    ['day', ''],
    ['many', 'Item 19999'],
    ['text', 'x'],
  ]);
  // The date occurs once and the role in each of the three forms, which makes four matches.
  expect(saved.match(/fullDate="99999-12-31T00:00:00Z"|pf:role="nobody"/g)).toHaveLength(4);
});

test('a picture that is pasted into a form fits its frame, and goes to the others of the key', () => {
  const frame: Change = (form) => {
    form.SetPicturePr(true);
    form.SetPictureFormPr(new CSdtPictureFormPr());
    form.private_UpdatePictureContent(40, 20);
  };
  const { document, forms } = formsOf(['face', frame], ['face', frame]);
  const source = openDocument(p(''));
  // The picture is 30 by 60 and comes from another document, while the frame is 40 by 20. The two
  // shapes differ, so a picture that kept its own size would be noticed.
  put(source.Content[0] as Paragraph, inline(picture('face.png', 30, 60)));
  const content = new CSelectedContent();
  content.Add(new CSelectedElement(source.Content[0] as Paragraph, false));
  content.EndCollect(document);
  const { Paragraph: paragraph } = forms[0]!;
  const place = paragraph!.Get_PosByElement(forms[0]!.getFirstRun()!)!;
  // The position so far leads to the run in the form; the added zero is the place within it,
  // before its first item.
  place.Add(0);
  document.runAction(0, () => content.Insert({ Paragraph: paragraph!, ContentPos: place }));
  const shown = forms.map((form) => {
    const [drawing] = form.GetAllDrawingObjects();
    return [drawing!.GraphicObj!.getBlipFill()!.RasterImageId, drawing!.Extent, form.IsPlaceHolder()];
  });
  // Both forms have the new picture at the size of the frame, and neither counts as a placeholder
  // any longer.
  expect(shown).toEqual([
    ['face.png', { W: 40, H: 20 }, false],
    ['face.png', { W: 40, H: 20 }, false],
  ]);
});

test('a picture form that is dragged elsewhere stays one', () => {
  const { document } = formsOf([
    'face',
    (form) => {
      form.SetPicturePr(true);
      form.private_UpdatePictureContent(40, 20);
    },
  ]);
  const there = new Paragraph(document);
  document.AddToContent(1, there);
  const [drawing] = document.GetAllDrawingObjects();
  document.runAction(0, () => drawing!.OnEnd_MoveInline({ Paragraph: there, ContentPos: there.Get_StartPos() }));
  const forms = document.GetFormsManager().GetAllForms();
  // There is exactly one form and it stands in the new paragraph, so the move has neither lost the
  // form around the picture nor left a second one behind.
  expect(forms.map((form) => [form.GetFormKey(), form.Paragraph === there])).toEqual([['face', true]]);
});

test('each field of an older form has a value of its own, whatever others are called', () => {
  const field = (name: string): string =>
    `<w:p><w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:name w:val="${name}"/><w:enabled/><w:textInput/></w:ffData></w:fldChar></w:r><w:r><w:instrText> FORMTEXT </w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r><w:r><w:t>?</w:t></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r></w:p>`;
  const document = openDocument(['a', 'a', '', 'a 2', 'a'].map(field).join(''));
  setHistory(new CHistory(document));
  const keys = document.describeFormFields().map(({ key }) => key);
  // The second 'a' can't become 'a 2', as a later field is really called that, so it gets 'a 3'
  // and the last one 'a 4'. The field without a name becomes 'Text'.
  expect(keys).toEqual(['a', 'a 3', 'Text', 'a 2', 'a 4']);
  // The value of each field is its place in the list, so a value that went to the wrong field
  // would show.
  document.runAction(0, () => document.fillFormFields(keys.map((key, value) => ({ key, value }))));
  expect(document.describeFormFields().map(({ value }) => value)).toEqual(['0', '1', '2', '3', '4']);
});

test('fields of an older form that ask for it are followed by what repeats them, and by what is worked out from them', () => {
  const sign = (kind: string, data = ''): string => `<w:r><w:fldChar w:fldCharType="${kind}">${data}</w:fldChar></w:r>`;
  // A complete field: its begin with the form data, its code, the mark that parts code and result,
  // the result 0 and its end.
  const field = (code: string, data = ''): string =>
    `${sign('begin', data)}<w:r><w:instrText>${code}</w:instrText></w:r>${sign('separate')}<w:r><w:t>0</w:t></w:r>${sign('end')}`;
  // The bookmark has the name of the field, and by that name the formulas and REF find the value.
  // The mark for calculating on exit makes the field one that others follow.
  const asked = (name: string, id: number): string =>
    `<w:p><w:bookmarkStart w:id="${id}" w:name="${name}"/>${field('FORMTEXT', `<w:ffData><w:name w:val="${name}"/><w:enabled/><w:calcOnExit/><w:textInput/></w:ffData>`)}<w:bookmarkEnd w:id="${id}"/></w:p>`;
  const workedOut = `<w:ffData><w:name w:val="Pay"/><w:enabled/><w:textInput><w:type w:val="calculated"/><w:default w:val="=Hours*Rate"/><w:format w:val="0.00"/></w:textInput></w:ffData>`;
  const document = openDocument(
    `${asked('Hours', 1)}${asked('Rate', 2)}<w:p>${field('=Hours*Rate')}</w:p><w:p>${field('REF Rate')}</w:p><w:p>${field('FORMTEXT', workedOut)}</w:p>`,
  );
  setHistory(new CHistory(document));
  document.setFilling(true);
  const values = (): string[] => document.getAllFields().map((one) => one.GetFieldValueText());
  const fillIn = (key: string, value: string): void =>
    document.runAction(0, () => document.fillFormFields([{ key, value }]));
  fillIn('Hours', '12');
  fillIn('Rate', '35');
  // The fields stand in the order of the document: the two that are filled in, their product, the
  // repeated rate, and the product again with the two decimals that its format asks for.
  expect(values()).toEqual(['12', '35', '420', '35', '420.00']);
  // Nobody writes where the form does, and what it has worked out can be read.
  expect(document.getFillingPlaces()).toHaveLength(2);
  expect(document.describeFormFields().at(-1)).toMatchObject({ key: 'Pay', value: '420.00', isLocked: true });
  document.Document_Undo();
  // Undoing the rate takes back all that followed from it, too, so both products are zero again
  // while the hours stay.
  expect(values()).toEqual(['12', '0', '0', '0', '0.00']);
  // What nobody can work out here is filled in.
  const unknown = openDocument(`<w:p>${field('FORMTEXT', workedOut.replace('=Hours*Rate', '=Hours**'))}</w:p>`);
  unknown.setFilling(true);
  expect(unknown.getFillingPlaces()).toHaveLength(1);
  unknown.clearFilling();
  expect(unknown.Content[0]!.GetText().trim()).toBe('');
});

test('the total of a form follows its amounts, and fields that still wait for one neither end nor join the sum', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const formula = (code: string): string =>
    `${sign('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${sign('separate')}<w:r><w:t>0</w:t></w:r>${sign('end')}`;
  const total = `<w:bookmarkStart w:id="1" w:name="Net"/>${formula('=SUM(ABOVE)')}<w:bookmarkEnd w:id="1"/>`;
  const control = (text: string, settings = ''): string =>
    `<w:sdt><w:sdtPr>${settings}<w:text/></w:sdtPr><w:sdtContent><w:r><w:t>${text}</w:t></w:r></w:sdtContent></w:sdt>`;
  // The third amount is still a placeholder whose text contains a number. The sum must pass over
  // its 500 and still reach the rows above it.
  const rows = [control('10'), control('5'), control('Up to 500', '<w:showingPlcHdr/>'), total];
  const document = openDocument(
    `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${rows.map((row) => `<w:tr><w:tc><w:p>${row}</w:p></w:tc></w:tr>`).join('')}</w:tbl><w:p>${formula('=Net*2')}${formula('=Gone')}</w:p>`,
  );
  setHistory(new CHistory(document));
  document.setFilling(true);
  // The control in the middle is skipped, as its amount of 5 stays the same throughout.
  const [first, , last] = document.GetAllContentControls();
  const fillIn = (control: typeof first, text: string): string[] => {
    control!.SelectContentControl();
    document.EnterText(text);
    return document.getAllFields().map((field) => field.GetFieldValueText());
  };
  // First 20 and 5 make 25, and twice that is 50. Then the placeholder gives way to 7, which makes
  // 32 and 64. The last formula names something that doesn't exist and keeps its result.
  expect([fillIn(first, '20'), fillIn(last, '7')]).toEqual([
    ['25', '50', '0'],
    ['32', '64', '0'],
  ]);
  document.Document_Undo();
  // One undo takes back the amount together with both formulas that follow from it.
  expect(document.getAllFields().map((field) => field.GetFieldValueText())).toEqual(['25', '50', '0']);
});

test.each([
  ['the tab key', (document: CDocument) => document.MoveToFillingForm()],
  ['a click', (document: CDocument) => document.MoveCursorToStartOfDocument()],
])('after %s, Delete takes the picture out of a form, and leaves its place', (_, reach) => {
  const frame: Change = (form) => {
    form.SetPicturePr(true);
    form.SetPictureFormPr(new CSdtPictureFormPr());
    form.private_UpdatePictureContent(40, 20);
  };
  const { document, forms } = formsOf(['face', frame]);
  // The document as such can't be edited, but the action on the form is allowed, which is how it
  // stands while forms are filled in.
  Object.assign(document, { CanEdit: () => false, CanPerformAction: () => true });
  const [form] = forms;
  putPicture(form!, { name: 'face.png', size: null });
  document.RecalculateAllAtOnce(true);
  expect(form!.IsPlaceHolder()).toBe(false);
  reach(document);
  // Not each way has to lead into the form by itself. Where it doesn't, the cursor is put there,
  // so the key goes to the form in any case.
  if (document.getCurrentControl() !== form) form!.MoveCursorToContentControl(true);
  document.OnKeyDown({
    keyCode: 46,
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    shiftKey: false,
    preventDefault() {},
  });
  // One drawing is left although the picture is gone: the placeholder of a picture form is itself
  // a drawing, and it keeps the place open.
  expect([form!.IsPlaceHolder(), form!.GetAllDrawingObjects().length, form!.IsInDocument()]).toEqual([true, 1, true]);
});

test('clearing all fields gives those of older forms back what they said at first', () => {
  const document = openDocument('<w:p/>');
  setHistory(new CHistory(document));
  document.AddFormTextField('name', 'first');
  document.runAction(0, () => document.fillFormFields([{ key: 'name', value: 'Ann' }]));
  const value = (): unknown => document.describeFormFields()[0]!.value;
  // Read before the fields are cleared, since describing them later would give just the value
  // after that.
  const filled = value();
  document.clearForms();
  expect([filled, value()]).toEqual(['Ann', 'first']);
});

test('a form goes into PDFs as a field where it is made, and as text where it is filled in', () => {
  const { document, forms } = formsOf(['name'], ['box', (form) => form.SetCheckBoxPr(new CSdtCheckBoxPr())]);
  forms[0]!.SetInnerText('Ann');
  document.RecalculateAllAtOnce(true);
  // Draws the page with a new renderer each time, so the calls that are counted belong to this
  // drawing alone.
  const fields = (): unknown[] => {
    const renderer = new CDocumentRenderer();
    const add = vi.spyOn(renderer, 'AddField');
    renderer.BeginPage(210, 297);
    document.DrawPage(0, renderer);
    return add.mock.calls.map(([{ kind, name, value }]) => [kind, name, value]);
  };
  // formsOf has left the document in filling mode, where the forms are drawn without adding a
  // field.
  expect(fields()).toEqual([]);
  Object.assign(document, { IsFillingFormMode: () => false });
  expect(fields()).toEqual([
    ['text', 'name', 'Ann'],
    ['box', 'box', 'On'],
  ]);
});

test('a field in a PDF has the room that its line leaves, or that of the cells of its letters', () => {
  const { document } = formsOf(['free', textForm({})], ['cells', textForm({ MaxCharacters: 4, Comb: true })]);
  Object.assign(document, { IsFillingFormMode: () => false });
  const renderer = new CDocumentRenderer();
  const add = vi.spyOn(renderer, 'AddField');
  renderer.BeginPage(210, 297);
  document.DrawPage(0, renderer);
  // The second argument of AddField tells where the field stands. The free form may use the rest
  // of its line and is wider than 60, while four cells take much less.
  expect(add.mock.calls.map(([, { w }]) => w > 60)).toEqual([true, false]);
});
