/*
 * Exercises the making of forms from end to end: forms are put into an opened document, filled in
 * or changed as a user would, and checked through their values, the text of the line, or a file
 * saved and opened again. Most checks depend on the mode of the document: while forms are made,
 * typing leaves their content alone, and after `setFilling(true)` it goes into them. The history
 * is a global that `start` replaces for the new document, and some tests replace it again before a
 * step they undo. Forms are added at the cursor, so the order of adding, moving and typing decides
 * what stands where.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { runsOf } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p } from '../../../tests/openedDocument.ts';
import { filesOf, open, save, textOf } from '../../../tests/savedDocument.ts';
import { History, setHistory } from '../../common/base/globals.ts';
import { g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { FormKind } from './makeForm.ts';

beforeAll(useFontPack);

/** A document with the cursor behind its first word. */
function start(content = p('Name:')): CDocument {
  const document = openDocument(content);
  document.RecalculateAllAtOnce(true);
  // A fresh history comes after opening and layout, so undo in a test cannot reach back into
  // either.
  setHistory(new CHistory(document));
  document.MoveCursorToStartPos(false);
  document.MoveCursorToEndOfLine(false);
  return document;
}
/**
 * Each form is made where the one before left the cursor, so the kinds stand in the line in the
 * order given. The answers keep that order, and tests pick forms by index.
 */
const add = (document: CDocument, ...kinds: FormKind[]): CInlineLevelSdt[] =>
  kinds.map((kind) => document.addForm(kind)!);
/**
 * Reads the first paragraph alone; text that went into a later one does not show here.
 */
const line = (document: CDocument): string => (document.Content[0] as Paragraph).GetText({ ParaSeparator: '' });

test('boxes with their labels stand side by side', () => {
  const document = start();
  for (const label of ['yes', 'no']) {
    add(document, 'checkBox');
    // The text has to be typed directly behind the box: there it becomes the label, with no call
    // of `SetCheckBoxLabel`.
    document.MoveCursorToEndOfLine(false);
    document.EnterText(label);
  }
  add(document, 'text');
  const { FormsManager: forms } = open(save(document));
  expect(forms.GetAllFormsData().map(({ key, label }) => [key, label])).toEqual([
    ['checkBox1', 'yes'],
    ['checkBox2', 'no'],
    ['text1', undefined],
  ]);
});

test('forms are made one after the other, and come back from the file as they are', () => {
  const document = start();
  const kinds: FormKind[] = [
    'text',
    'comb',
    'email',
    'dropDownList',
    'checkBox',
    'radioButton',
    'radioButton',
    'date',
    'signature',
  ];
  const made = add(document, ...kinds);
  document.EnterText('!');
  expect(line(document).endsWith('!')).toBe(true);
  // Index 4 is the check box. Labelling it turns the form into one around a copy of the box; the
  // copy takes over the old key, and the outer form gets a new one. `GetAllFormsData` passes over
  // the outer form, so the data still says `checkBox1`.
  made[4]!.SetCheckBoxLabel('yes');
  expect(made[4]!.GetInnerCheckBox()!.GetFormKey()).toBe('checkBox1');
  const describe = (one: CDocument): unknown[] =>
    one.FormsManager.GetAllFormsData().map(({ key, type, label, options }) => [key, type, label, options?.length]);
  // Nine forms give eight entries. Comb and e-mail are text forms too and count on to `text3`,
  // while the two radio buttons share `group1` and appear once, with two options. A new list has 0
  // options, and a check box has 2, true and false.
  const data = [
    ['text1', 'text', undefined, undefined],
    ['text2', 'text', undefined, undefined],
    ['text3', 'text', undefined, undefined],
    ['dropDownList1', 'dropDownList', undefined, 0],
    ['checkBox1', 'checkBox', 'yes', 2],
    ['group1', 'radio', undefined, 2],
    ['dateTime1', 'dateTime', undefined, undefined],
    ['signature1', 'signature', undefined, undefined],
  ];
  expect(describe(document)).toEqual(data);
  expect(describe(open(save(document)))).toEqual(data);
  setHistory(new CHistory(document));
  document.DocxfToDocx();
  expect(document.FormsManager.GetAllForms()).toEqual([]);
  document.Document_Undo();
  expect(describe(document)).toEqual(data);
});

test('nothing is typed into a form where it is made, but beside it', () => {
  const document = start();
  const [form] = add(document, 'text');
  form!.SelectContentControl();
  document.EnterText('x');
  expect(document.AddNewParagraph()).toBe(false);
  expect(line(document)).toBe('Name:Your\u00a0text\u00a0here');
  document.RemoveSelection();
  // With `false` the cursor goes to the end of the form, with `true` to its start. At the end,
  // typing lands behind the form and not in it.
  form!.MoveCursorToContentControl(false);
  document.EnterText('x');
  expect(line(document)).toBe('Name:Your\u00a0text\u00a0herex');
  form!.MoveCursorToContentControl(false);
  expect([document.AddNewParagraph(), document.Content.length]).toEqual([true, 2]);
  document.setFilling(true);
  form!.SelectContentControl();
  document.EnterText('y');
  // The `x` is gone from this line because the new paragraph was begun between the form and it.
  // What is left is the form, whose placeholder gives way to `y`.
  expect(line(document)).toBe('Name:y');
});

test('nothing is written beside a form in its frame', () => {
  const document = start();
  const [form] = add(document, 'text');
  document.ConvertFormFixedType(form!.Id, true);
  // Tries both ways in: first with the frame selected as a drawing, then with the cursor at the
  // end of the paragraph inside it. The text is therefore entered twice, yet in filling mode a
  // single `y` is expected.
  const type = (text: string): string => {
    form!.getFrameDrawing()!.SelectAsDrawing();
    document.EnterText(text);
    form!.Paragraph!.MoveCursorToEndPos(false);
    form!.Paragraph!.Document_SetThisElementCurrent(false);
    document.EnterText(text);
    return form!.Paragraph!.GetText({ ParaSeparator: '' });
  };
  expect(type('x')).toBe('Your\u00a0text\u00a0here');
  document.setFilling(true);
  expect([type('y'), form!.GetFormValue(), document.CurrentFormFixed]).toEqual(['y', 'y', true]);
});

test('while forms are made, whatever leads into a frame selects it, so that it can be removed', () => {
  const document = start();
  const [form] = add(document, 'text');
  document.ConvertFormFixedType(form!.Id, true);
  form!.MoveCursorToContentControl(true);
  document.UpdateSelection();
  document.drawingsController!.remove();
  // Both counts matter: the form must go together with its drawing, leaving neither an empty frame
  // nor a form without one.
  expect([document.FormsManager.GetAllForms().length, document.GetAllDrawingObjects().length]).toEqual([0, 0]);
});

test('a selection grows to the end of the frame of a form, and no further', () => {
  const document = start();
  const [form] = add(document, 'text');
  document.ConvertFormFixedType(form!.Id, true);
  document.setFilling(true);
  document.RemoveSelection();
  form!.MoveCursorToContentControl(true);
  expect([1, 2, 3].map(() => document.MoveCursorRight(true))).toEqual([true, true, false]);
});

test('behind the label of a box, Enter begins the next line', () => {
  const document = start();
  const [form] = add(document, 'checkBox');
  form!.MoveCursorToContentControl(false);
  document.EnterText('yes');
  expect(document.AddNewParagraph()).toBe(true);
  document.EnterText('next');
  expect(document.Content.map((paragraph) => paragraph.GetText({ ParaSeparator: '' }))).toEqual(['Name:☐yes', 'next']);
  // Two steps take back `next` and the new paragraph. The label was typed before them and has to
  // stay.
  document.Document_Undo();
  document.Document_Undo();
  expect(document.Content).toHaveLength(1);
  expect(form!.GetCheckBoxLabel()).toBe('yes');
});

test('a label without its box gets another one, which has a key', () => {
  const document = start();
  const [form] = add(document, 'checkBox');
  document.setCheckBoxLabel(form!.Id, 'yes');
  expect(document.setControlText(form!, 'no')).toBe(false);
  document.removeControl(form!.GetInnerCheckBox(), true);
  // The new box is unchecked and gets `checkBox1`, which is free again since the old box went.
  // Without a key it would be missing from the data altogether.
  expect(document.FormsManager.GetAllFormsData()).toMatchObject([{ key: 'checkBox1', label: 'yes', value: false }]);
});

test('a form begins at the edge of its frame, however far usual paragraphs are indented', () => {
  const document = start();
  document.Styles!.Get(document.Styles!.GetDefaultParagraph())!.ParaPr.Ind.FirstLine = 12.5;
  const [form] = add(document, 'text');
  document.ConvertFormFixedType(form!.Id, true);
  expect(form!.Paragraph!.Get_CompiledPr2(false).ParaPr.Ind.FirstLine).toBe(0);
});

test('fields of one line are filled in one after the other, whatever becomes of the one before', () => {
  const document = start();
  const forms = add(document, 'text', 'text', 'text');
  const strict = forms[1]!.GetTextFormPr()!.Copy();
  // One digit does not satisfy this mask, so the `2` typed below is not kept and the second form
  // ends with an empty value. The move to the third form must work all the same.
  strict.Format.SetMask('99');
  forms[1]!.SetTextFormPr(strict);
  document.setFilling(true);
  // Making the forms left the cursor behind them; the search for the next form to fill in has to
  // begin before the first.
  document.MoveCursorToStartPos(false);
  for (const text of ['one', '2', 'three']) {
    document.MoveToFillingForm();
    document.EnterText(text);
  }
  expect(forms.map((form) => form.GetFormValue())).toEqual(['one', '', 'three']);
});

test('each sign of a text stands in a cell, and the last one has the empty ones behind it', () => {
  const document = start();
  const [form] = add(document, 'comb');
  const settings = form!.GetTextFormPr()!.Copy();
  settings.MaxCharacters = 5;
  settings.SetWidth(200);
  form!.SetTextFormPr(settings);
  const cell = 200 * g_dKoef_twips_to_mm;
  const widths = (): number[] => {
    document.RecalculateAllAtOnce(true);
    // Widths are counted in cells, rounded to hundredths, so that 1 is exactly one cell of 200
    // twips.
    return form!.getFirstRun()!.Content.map((element) => Math.round((element.GetWidthVisible() / cell) * 100) / 100);
  };
  expect(widths()).toEqual([5]);
  form!.SetInnerText('f i');
  // The `f` and the space take a cell each; the `i` takes its own and the two empty ones, 1 + 1 +
  // 3 = 5.
  expect(widths()).toEqual([1, 1, 3]);
  // A letter with its mark has one cell; what is too much has some of its own.
  form!.SetInnerText('fi\u0301abcd');
  // Seven elements make six signs, as the mark shares the cell of its `i`. That is one more than
  // the five allowed, and the sixth still gets a full cell.
  const [f, i, mark, ...rest] = widths();
  expect([f, i! + mark!, ...rest]).toEqual([1, 1, 1, 1, 1, 1]);
  settings.SetComb(false);
  form!.SetTextFormPr(settings);
  expect(widths()[0]).toBeLessThan(1);
});

test('a form of a fixed size keeps its frame, which is in step with its cells', () => {
  const document = start();
  const [form] = add(document, 'comb');
  document.RecalculateAllAtOnce(true);
  expect(document.ConvertFormFixedType(form!.Id, true)).toBe(true);
  expect(document.ConvertFormFixedType(form!.Id, true)).toBe(false);
  const drawing = form!.getFrameDrawing()!;
  drawing.GraphicObj!.spPr!.xfrm!.setExtX(60);
  // Carries the new size of the drawing over to the form. A frame of 60 mm comes out at 5 mm a
  // cell, which makes twelve cells; the setting holds that width in twips.
  drawing.CheckWH();
  expect(form!.GetTextFormPr()!.GetWidth()).toBe(Math.round(5 / g_dKoef_twips_to_mm));
  const [again] = open(save(document)).FormsManager.GetAllForms();
  expect([again!.IsFixedForm(), Math.round(again!.GetFixedFormBounds()!.W)]).toEqual([true, 60]);
  setHistory(new CHistory(document));
  document.ConvertFormFixedType(form!.Id, false);
  expect([form!.IsFixedForm(), form!.Paragraph]).toEqual([false, document.Content[0]]);
  document.Document_Undo();
  expect(form!.IsFixedForm()).toBe(true);
});

test('a picture of a fixed size shows its help under the pointer, and a tap asks for it', () => {
  const document = start();
  const [form] = add(document, 'picture');
  document.ConvertFormFixedType(form!.Id, true);
  document.RecalculateAllAtOnce(true);
  document.setFilling(true);
  const { X, Y, W, H, Transform } = form!.GetBoundingRect();
  const ask = vi.spyOn(document, 'askForChoice');
  // The middle of the form on the page: the shift of its frame, its offset within it, and half its
  // size.
  const place = [Transform!.tx + X + W / 2, Transform!.ty + Y + H / 2, 0] as const;
  const press = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  document.OnMouseDown(press, ...place);
  document.OnMouseUp(press, ...place);
  expect(ask.mock.calls[0]?.[0]).toBe(form);
  form!.changeForm((own) => own.SetHelpText('a photo'));
  document.OnMouseMove(new CMouseEventHandler(), ...place);
  expect(document.hovered).toEqual([form]);
});

test('text beside a form of a fixed size stands as it did', () => {
  const document = start();
  document.ConvertFormFixedType(add(document, 'text')[0]!.Id, true);
  document.Content[0]!.MoveCursorToEndPos(false);
  document.AddNewParagraph();
  document.EnterText('below');
  // Five steps pass the letters of `below`, and the sixth crosses into the paragraph above, behind
  // the frame.
  for (let step = 0; step < 6; step++) document.MoveCursorLeft();
  document.EnterText('behind');
  const positions = new Map<string, number | undefined>();
  for (const paragraph of document.Content)
    paragraph.CheckRunContent((run) => {
      const letters = run.Content.map((one) => (one.IsText() ? String.fromCodePoint(one.GetCodePoint()) : '')).join('');
      if (letters) positions.set(letters.toLowerCase(), run.Pr.Position);
      return false;
    });
  // The first entry is the text before the form and is left out. `undefined` means that a run has
  // no raised or lowered position of its own, so none was taken over from beside the frame.
  expect([...positions].slice(1)).toEqual([
    ['behind', undefined],
    ['below', undefined],
  ]);
});

test('where the frame does not grow, letters become smaller, and as large as before', () => {
  const document = start();
  const [form] = add(document, 'text');
  const settings = form!.GetContentControlPr();
  settings.TextFormPr!.AutoFit = true;
  settings.FormSize = 'frame';
  document.applyControlPr(form!, settings);
  document.setFilling(true);
  const sizeOf = (text: string): number => {
    document.setControlText(form!, text);
    return form!.getFirstRun()!.Get_CompiledPr(false).FontSize!;
  };
  const [short, long, again] = ['one', 'one and two '.repeat(8), 'two'].map(sizeOf);
  expect([long! < short!, again === short]).toEqual([true, true]);
  document.RecalculateAllAtOnce(true);
  sizeOf('one and two '.repeat(8));
  document.RecalculateAllAtOnce(true);
  expect(form!.IsFormExceedsBounds()).toBe(false);
});

test('a box has a text beside it until that is taken away', () => {
  const document = start();
  const [form] = add(document, 'checkBox');
  form!.SetCheckBoxChecked(true);
  const key = form!.GetFormKey();
  document.setCheckBoxLabel(form!.Id, 'yes');
  expect([form!.IsLabeledCheckBox(), form!.GetCheckBoxLabel(), form!.GetFormKey() !== key]).toEqual([
    true,
    'yes',
    true,
  ]);
  // A box that is gone comes back, and another form does not stay.
  form!.RemoveFromContent(0, 1);
  form!.CorrectContent();
  expect(form!.GetInnerCheckBox()).toBe(form!.Content[0]);
  // One undo takes back the removal, the repair and the label together, so the form is a plain box
  // again.
  History.Undo!();
  expect(form!.IsCheckBox()).toBe(true);
  document.setCheckBoxLabel(form!.Id, 'no');
  document.setCheckBoxLabel(form!.Id, '');
  // The tick and the key have gone into the inner box and back out again, and no run of the label
  // is left behind.
  expect([form!.IsCheckBoxChecked(), form!.GetFormKey(), runsOf(form!.Paragraph!)]).toEqual([true, key, 'Name:|☒']);
});

test('the colours that show what is to be filled in belong to the document', () => {
  const document = start();
  document.runAction(0, () => document.SetSpecialFormsHighlight());
  document.runAction(0, () => document.SetSpecialFormsHighlight());
  document.SetSdtGlobalColor(1, 2, 3);
  document.SetSdtGlobalShowHighlight(true);
  const again = open(save(document));
  expect([again.GetSpecialFormsHighlight(), again.GetSdtGlobalShowHighlight()]).toEqual([null, true]);
  expect(again.GetSdtGlobalColor().ToHexColor()).toBe('010203');
});

test('a form of several parts is put together like text, and keys lead from part to part', () => {
  const document = start();
  add(document, 'complex');
  // The cursor is inside the new form, so brackets and parts typed or added from here on become
  // its content.
  document.EnterText('(');
  const [first] = add(document, 'text');
  document.EnterText(') ');
  const [last] = add(document, 'text');
  last!.SetTextFormPr(Object.assign(last!.GetTextFormPr()!.Copy(), { MultiLine: true }));
  // Plain text has no other controls in it: files that say so are damaged for other programs.
  const kinds = textOf(filesOf(document), 'word/document.xml').match(/<w:text(?: [^>]*)?\/>/g);
  expect(kinds).toEqual(['<w:text/>', expect.stringContaining('w:multiLine')]);
  setHistory(new CHistory(document));
  document.setFilling(true);
  first!.SelectContentControl();
  document.EnterText('12');
  document.MoveCursorRight();
  document.EnterText('34');
  expect(line(document)).toBe('Name:(12) 34');
  // Two steps pass `4` and `3`; the third leaps over the bracket and the space to the end of the
  // first part, where `5` makes `125`.
  for (let count = 0; count < 3; count++) document.MoveCursorLeft();
  document.EnterText('5');
  expect(line(document)).toBe('Name:(125) 34');
  last!.MoveCursorToContentControl(true);
  // Deleting backwards from the start of the last part also skips the fixed text between, and
  // takes the `5` from the part before.
  document.removeAtCursor(-1, false);
  expect(line(document)).toBe('Name:(12) 34');
});
