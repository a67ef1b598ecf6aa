/*
 * Drives content controls in a document the way a person would, by commands, typing, selection and
 * dragging, and checks the text and control settings that result. A test starts either from plain
 * paragraphs, with a control put in at the cursor, or from WordprocessingML handed to
 * `openDocument`. It then acts on the document and compares the text, the controls still present
 * and often the state after an undo. Many expectations put the call and the reading of its effect
 * into one array, which works because array elements are evaluated from left to right. The undo
 * history and the pointer state are globals shared between tests, so the first is set up before
 * each test and the second is put back by the test that changes it.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, run, section, table } from '../../../../tests/openedDocument.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { c_oKweCalendarType, c_oKweSdtLockType } from '../../../common/base/codes/binary/documentControls.ts';
import { historydescription_Document_FormatText } from '../../../common/base/codes/historyDescriptions.ts';
import { align_Center } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { CSearchSettings } from '../../../common/search/CSearchSettings.ts';
import { c_oKweChangeTextCaseType } from '../../../common/text/textCase.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { ControlKind } from '../../controls/makeControl.ts';
import { CSdtCheckBoxPr, CSdtDatePickerPr } from '../../controls/sdtRecords.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import '../../index.ts';

// Runs once for the whole file, while the history below is set up anew before each test, so that
// steps recorded by one test are not there for the next one to undo.
beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Paragraph ends come out as a slash, the last one included, so a single paragraph reads `before
 * after/` and an empty paragraph at the end adds one more slash.
 */
const shown = (document: CDocument): string => document.mainText('GetText', { ParaSeparator: '/' });

/** `before [control] after`, the control made as people make it. */
function withControl(kind: ControlKind): { document: CDocument; control: ContentControl } {
  // The two spaces matter: the control goes between them, so the text reads `before X after` once
  // it is filled with X.
  const document = doc([100, 100], p('before  after'));
  document.RecalculateAllAtOnce(true);
  document.Content[0]!.MoveCursorToStartPos(false);
  // Seven steps pass the six letters of `before` and the first space. With another count the
  // control would split a word or touch one, and the expected strings below would no longer fit.
  for (let step = 0; step < 7; step++) document.MoveCursorRight();
  const control = document.addControl(kind)!;
  // The entry is added to a copy, which then goes back through the setter of its kind. Kinds
  // without a list leave `choices` undefined, so neither setter is called for them.
  const choices = (control.GetComboBoxPr() ?? control.GetDropDownListPr())?.Copy();
  choices?.AddItem('Apples', 'a');
  if (control.IsComboBox()) control.SetComboBoxPr(choices);
  else if (choices) control.SetDropDownListPr(choices);
  return { document, control };
}

/**
 * Months count from 0 in `Date.UTC`, so 1 is February. The leap day is a date that exists in 2024
 * but not in the years next to it.
 */
const day = new Date(Date.UTC(2024, 1, 29));
// Each row holds a kind, the command that fills it and the text this leaves. The drop-down list is
// addressed by the value `a` and shows its text `Apples`, whereas the combo box takes `Pears`,
// which is not among its entries.
describe.each<[kind: ControlKind, fill: (document: CDocument, control: ContentControl) => boolean, text: string]>([
  ['checkBox', (document, control) => document.toggleControl(control), '☒'],
  ['dropDownList', (document, control) => document.chooseListItem(control, 'a'), 'Apples'],
  ['comboBox', (document, control) => document.setControlText(control, 'Pears'), 'Pears'],
  ['date', (document, control) => document.setControlDate(control, day), '2/29/2024'],
  ['text', (document, control) => document.setControlText(control, 'new'), 'new'],
])('a command fills a control: %s', (kind, fill, text) => {
  it('in one step to undo', () => {
    const { document, control } = withControl(kind);
    const empty = shown(document);
    // The command has to stand first in the array, since `shown` must read the text after it has
    // run.
    expect([fill(document, control), shown(document)]).toEqual([true, `before ${text} after/`]);
    // A single undo has to bring back the placeholder, so the change of text and the change of
    // settings must belong to one step.
    document.Document_Undo();
    expect(shown(document)).toBe(empty);
  });

  it('unless it is locked, or one around it is', () => {
    const { document, control } = withControl(kind);
    control.SetContentControlLock(c_oKweSdtLockType.ContentLocked);
    expect(fill(document, control)).toBe(false);
    // The control's own lock is lifted first, so that the second refusal can come only from the
    // control put around it.
    control.SetContentControlLock(undefined);
    const around = new CBlockLevelSdt(document);
    const [paragraph] = document.Content;
    // The new control goes in before the paragraph, which moves from index 0 to 1. That is why
    // index 1 is removed next, and only then is the paragraph handed to the new parent, so it
    // never stands in two places.
    document.AddToContent(0, around);
    document.RemoveFromContent(1, 1);
    around.Content.TakeContent([paragraph!]);
    around.SetContentControlLock(c_oKweSdtLockType.SdtContentLocked);
    expect(fill(document, control)).toBe(false);
  });

  it('and takes a temporary one away with that', () => {
    const { document, control } = withControl(kind);
    control.SetContentControlTemporary(true);
    fill(document, control);
    // Only the frame disappears: the text that was filled in stays in the paragraph as ordinary
    // text.
    expect([shown(document), document.GetAllContentControls()]).toEqual([`before ${text} after/`, []]);
    document.Document_Undo();
    expect(document.GetAllContentControls()).toEqual([control]);
  });
});

// In each row the control and the command do not fit: a value missing from the list, a year of
// five digits, an invalid `Date`, and a toggle on a control that is no check box.
it.each([
  ['value', (document: CDocument, control: ContentControl) => document.chooseListItem(control, 'none'), 'dropDownList'],
  ['year', (document: CDocument, control: ContentControl) => document.setControlDate(control, '99999-01-01'), 'date'],
  ['day', (document: CDocument, control: ContentControl) => document.setControlDate(control, new Date(NaN)), 'date'],
  ['kind', (document: CDocument, control: ContentControl) => document.toggleControl(control), 'text'],
] as const)('a %s that cannot be changes nothing', (_name, fill, kind) => {
  const { document, control } = withControl(kind);
  // The position in the history is taken after the control has been made. If it is the same
  // afterwards, the refused command has left no step behind that a person would have to undo.
  const { Index } = History;
  const before = shown(document);
  expect([fill(document, control), shown(document), History.Index]).toEqual([false, before, Index]);
});

it('a day that is written takes the place of the chosen one', () => {
  const { document, control } = withControl('date');
  document.setControlDate(control, day);
  document.EnterText('x');
  // The letter lands behind the day, and `2/29/2024x` can no longer be read as a date. The stored
  // day is dropped, so that text and value do not contradict each other.
  expect([control.GetInnerText(), control.GetDatePickerPr()!.GetFullDate()]).toEqual(['2/29/2024x', null]);
  document.Document_Undo();
  // Undoing the letter has to restore the stored day along with the text.
  expect(control.getShownDay()).toEqual(day);
  // Text set by command is read as well: `3/1/24` becomes the first of March 2024, although the
  // year has only two digits. The full stop typed after it makes the text unreadable again and
  // clears the value.
  document.setControlText(control, '3/1/24');
  expect(control.GetDatePickerPr()!.FullDate).toBe('2024-03-01T00:00:00Z');
  document.EnterText('.');
  expect(control.GetDatePickerPr()!.FullDate).toBeUndefined();
  document.Document_Undo();
  expect(control.GetDatePickerPr()!.FullDate).toBe('2024-03-01T00:00:00Z');
});

it.each([
  ['rejected', (document: CDocument) => document.RejectAllRevisionChanges(true, false), '2024-02-29T10:30:00Z'],
  ['accepted', (document: CDocument) => document.AcceptAllRevisionChanges(true, false), undefined],
] as const)('a day whose text somebody has removed stays until that is accepted: %s', (_name, settle, expected) => {
  const { document, control } = withControl('date');
  // The chosen moment has a time of day, so a value rebuilt from a bare date would not pass for
  // the original.
  const chosen = '2024-02-29T10:30:00Z';
  document.setControlDate(control, chosen);
  // These words are no date, yet the stored one survives them here. What is tested afterwards
  // therefore depends on the tracked removal and not on reading the text again.
  control.SetInnerText('leap day');
  document.TrackRevisions = true;
  control.SelectContentControl();
  document.removeAtCursor(1, false);
  // The removed text no longer counts as the control's text, but the removal can still be
  // rejected. The date must be kept until then, because the text alone could not bring it back.
  expect([control.GetInnerText(), control.GetDatePickerPr()!.FullDate]).toEqual(['', chosen]);
  settle(document);
  expect(control.GetDatePickerPr()!.FullDate).toBe(expected);
  // Rejecting brings back the words together with the date; accepting leaves neither.
  expect(control.GetInnerText() === 'leap day').toBe(expected !== undefined);
});

// The rows cover a day that does not exist (30 February), German names in lower case, and an
// English month refused under the language whose names are German. A two-digit year of 68 is read
// as 1968. In the last row each `d` or `M` could take one or two digits, so sixty ones can be
// split in a vast number of ways, and a reader that tried them all would not finish.
it.each([
  ['M/d/yyyy', '2/29/2024', '2024-02-29', 1033],
  ['M/d/yyyy', '2/30/2024', null, 1033],
  ['d. MMMM yyyy', '1. March 2024', '2024-03-01', 1033],
  ['dddd, d. MMMM yyyy', 'Freitag, 1. märz 2024', '2024-03-01', 1031],
  ['yyyy年M月d日', '2024年3月1日', '2024-03-01', 2052],
  ['d. MMMM yyyy', '1. March 2024', null, 1031],
  ['d/M/yy', '1/3/68', '1968-03-01', 1033],
  ['dMdMdMdMdMdMdMdMdMdMdMdMdMdMdMdMyyyy', '1'.repeat(60), null, 1033],
])('a date in the format %s is read: %s', (DateFormat, text, found, LangId) => {
  const settings = Object.assign(new CSdtDatePickerPr(), { DateFormat, LangId });
  // The ISO form is cut to its first ten characters, which compares the day alone, and a date that
  // is not read becomes null like the expected value.
  expect(settings.readDay(text)?.toISOString().slice(0, 10) ?? null).toBe(found);
});

// Each row is checked both ways, from moment to text and back. The years differ by a fixed amount
// in several calendars: 2567 − 543, 113 + 1911, 4357 − 2333 and 1946 + 78 all give 2024 for the
// day shown. In the 12-hour rows, 12:05 AM is 00:05 and 2:05 PM is 14:05.
it.each([
  ['d.M.yyyy H:mm', '1.3.2024 14:05', '2024-03-01T14:05', 1031, 'gregorian'],
  ['M/d/yyyy h:mm am/pm', '3/1/2024 2:05 PM', '2024-03-01T14:05', 1033, 'gregorian'],
  ['M/d/yyyy h:mm am/pm', '3/1/2024 12:05 AM', '2024-03-01T00:05', 1033, 'gregorian'],
  ['d MMMM yyyy', '27 شوال 1445', '2024-05-06T00:00', 1025, 'hijri'],
  ['dd/MM/yy', '27/10/45', '2024-05-06T00:00', 1025, 'umalqura'],
  ['d MMMM yyyy', '28 ניסן 5784', '2024-05-06T00:00', 1037, 'hebrew'],
  ['d MMMM yyyy H:mm', '6 พฤษภาคม 2567 14:05', '2024-05-06T14:05', 1054, 'thai'],
  ["ggge'年'M'月'd'日'", '令和6年5月6日', '2024-05-06T00:00', 1041, 'japan'],
  ["yyyy'年'M'月'd'日'", '113年5月6日', '2024-05-06T00:00', 1028, 'taiwan'],
  ["yyyy'년' M'월' d'일'", '4357년 5월 6일', '2024-05-06T00:00', 1042, 'korea'],
  ['d MMMM yyyy', '16 Vaisakha 1946', '2024-05-06T00:00', 1033, 'saka'],
  ['dd/MM/yyyy', '16/02/1946', '2024-05-06T00:00', 1034, 'saka'],
] as const)('the format %s shows and reads %s', (DateFormat, text, moment, LangId, calendar) => {
  // `FullDate` has no zone here, and the result is compared in UTC. The written clock time must
  // therefore come back unchanged; a plain parse as local time would shift it wherever the local
  // zone is not UTC.
  const settings = Object.assign(new CSdtDatePickerPr(), {
    DateFormat,
    LangId,
    Calendar: c_oKweCalendarType[calendar],
    FullDate: `${moment}:00`,
  });
  expect([settings.toString(), settings.readDay(text)?.toISOString().slice(0, 16)]).toEqual([text, moment]);
});

// The hour 24 is out of range, a Hijri month has at most 30 days, and the Thai year 9999999 lies
// far beyond the last year that a `Date` can hold, which is 275760.
it.each([
  ['1.3.2024 24:05', 'gregorian'],
  ['31.2.1445 10:00', 'hijri'],
  ['1.1.9999999 10:00', 'thai'],
] as const)('%s is no date of the calendar %s', (text, calendar) => {
  const Calendar = c_oKweCalendarType[calendar];
  const settings = Object.assign(new CSdtDatePickerPr(), { DateFormat: 'd.M.yyyy H:mm', Calendar });
  expect(settings.readDay(text)).toBeNull();
});

it('whoever selects more than a control deletes it with its text, and only its text from within', () => {
  const { document, control } = withControl('text');
  document.setControlText(control, 'x');
  control.SelectContentControl();
  document.removeAtCursor(1, false);
  // The selection covered only the inside, so the control stays and its placeholder takes the
  // place of the removed text.
  expect(shown(document)).toBe('before Your text here after/');
  document.setControlText(control, 'x');
  control.MoveCursorToContentControl(true);
  // The selection starts inside the control and runs on past its end. It now covers more than the
  // control, so the deletion takes the frame too and leaves just `before ` in the paragraph.
  document.MoveCursorToEndOfLine(true);
  document.removeAtCursor(1, false);
  expect(shown(document)).toBe('before /');
});

it('a locked control keeps the look of its text, and stays where all around it is deleted', () => {
  const { document, control } = withControl('text');
  document.setControlText(control, 'locked');
  control.SetContentControlLock(c_oKweSdtLockType.SdtContentLocked);
  const [paragraph] = document.Content as [Paragraph];
  control.MoveCursorToContentControl(true);
  // The callback is empty on purpose: the refusal has to come from the lock at the cursor, before
  // any change is attempted.
  expect(document.edit(historydescription_Document_FormatText, () => {})).toBe(false);
  expect([document.ReplaceCurrentWord(0, 'free'), document.ReplaceCurrentSentence(0, 'free')]).toEqual([false, false]);
  // The three ways to add something report a refusal differently, the first with false and the
  // other two with null. The function is called again later, when the whole document is selected.
  const add = (): unknown[] => [document.AddSymbol('x'), document.addControl('checkBox'), document.addForm('date')];
  expect(add()).toEqual([false, null, null]);
  document.Search(Object.assign(new CSearchSettings(), { Text: 'locked' }));
  expect(document.ReplaceSearchElement('free', true)).toBe(false);
  // This match begins before the control and ends behind it. The replacement may change the text
  // on both sides, but the control itself has to remain in the document.
  document.Search(Object.assign(new CSearchSettings(), { Text: 'e locked a' }));
  document.ReplaceSearchElement('e a', true);
  expect(control.IsInDocument()).toBe(true);
  // Brings back the words around the control, which the rest of the test counts on.
  document.Document_Undo();
  document.SelectAll();
  // With a control in the selection that may not be deleted, nothing is removed at all: both words
  // are still there for the change of case below, which alters them and skips the locked text.
  document.removeAtCursor(1, false);
  expect(add()).toEqual([false, null, null]);
  document.ChangeTextCase(c_oKweChangeTextCaseType.UpperCase);
  expect(paragraph.GetText().trim()).toBe('BEFORE locked AFTER');
  // This lock protects the content from edits but not the control from deletion, so the same
  // removal now takes the whole paragraph text, control included.
  control.SetContentControlLock(c_oKweSdtLockType.ContentLocked);
  document.removeAtCursor(1, false);
  expect(paragraph.GetText().trim()).toBe('');
});

it('formatting leaves out locked controls among what is selected', () => {
  const locked = (content: string): string =>
    `<w:sdt><w:sdtPr><w:lock w:val="contentLocked"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const block = locked(`<w:p>${run('block')}</w:p>`);
  const inline = `<w:p>${run('before')}${locked(run('inline'))}${run('after')}</w:p>`;
  // The locked block stands once in the body and once in a table cell, next to an empty paragraph
  // that is not locked, so skipping has to work at both levels.
  const document = openDocument(`${inline}${block}${table(`${block}<w:p/>`)}<w:p>${run('end')}</w:p>`);
  document.SelectAll();
  document.SwitchText('Bold');
  document.StepFontSize(true);
  document.SwitchAlignment(align_Center);
  document.SwitchList('bullet');
  const found: string[] = [];
  for (const paragraph of document.GetAllParagraphs({ All: true })) {
    // An alignment or a list number marks a formatted paragraph, and bold or a font size marks a
    // formatted run. Anything from inside a locked control would show up in the list as an extra
    // entry.
    if (paragraph.Pr.Jc !== undefined || paragraph.GetNumPr()) found.push('paragraph');
    paragraph.CheckRunContent((one) => {
      if (one.Pr.Bold || one.Pr.FontSize) found.push(one.GetText().trim());
      return false;
    });
  }
  // Empty runs are filtered out. The three paragraphs are the first one, the empty one in the cell
  // and the last one; `block` and `inline` must not appear.
  expect(found.filter(Boolean)).toEqual(['paragraph', 'before', 'after', 'paragraph', 'paragraph', 'end']);
  expect(document.IsSelectionUse()).toBe(true);
});

it('a group keeps its own text, and lets that of its controls be written', () => {
  const text = (words: string): string => `<w:r><w:t>${words}</w:t></w:r>`;
  const field = `<w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent>${text('field')}</w:sdtContent></w:sdt>`;
  const group = (content: string): string =>
    `<w:sdt><w:sdtPr><w:lock w:val="contentLocked"/><w:group/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  // The same group is built twice, once around a paragraph and once within a line, since the two
  // are different kinds of control.
  const document = openDocument(
    `${group(`<w:p>${text('Name')}${field}</w:p>`)}<w:p>${group(`${text('Name')}${field}`)}</w:p>`,
  );
  const [block, inline] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  const typeAt = (paragraph: Paragraph, place: number): string => {
    // The paragraph's own cursor is set first, and then the paragraph is made current, so that the
    // document types at that spot.
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(place));
    paragraph.Document_SetThisElementCurrent(false);
    document.EnterText('X');
    return paragraph.GetText().trim();
  };
  for (const paragraph of [block, inline])
    expect([typeAt(paragraph, 2), typeAt(paragraph, 6)]).toEqual(['Namefield', 'NamefiXeld']);
});

it('a box that is checked leaves the pages as they are', () => {
  const { document, control } = withControl('checkBox');
  // The spy goes on after the control has been made, so page layouts from the setup are not
  // counted. It still calls the real method.
  const layout = vi.spyOn(document, 'Recalculate_Page');
  document.toggleControl(control);
  expect([control.IsCheckBoxChecked(), layout.mock.calls]).toEqual([true, []]);
});

it('an empty equation becomes one with its first letter', () => {
  const { document } = withControl('equation');
  document.EnterText('x');
  const { length } = document.GetAllParaMaths();
  // The control is gone and one formula holds the letter, so the control served only as a prompt.
  expect([shown(document), document.GetAllContentControls(), length]).toEqual(['before x after/', [], 1]);
  document.Document_Undo();
  expect(document.GetAllContentControls()).toHaveLength(1);
});

it('formatted text of several paragraphs becomes one control, and is let go as it was', () => {
  const document = doc([100, 100], p('one'), p('two'), p('three'));
  document.RecalculateAllAtOnce(true);
  document.Content[0]!.MoveCursorToStartPos(false);
  document.SelectAll();
  const control = document.addControl('richText')!;
  // The three paragraphs now sit in one block control. A paragraph has to follow it at the end of
  // the document, which makes two elements in all.
  expect([control.GetInnerText(), document.Content.length, document.Content.at(-1)!.IsParagraph()]).toEqual([
    'one\ntwo\nthree',
    2,
    true,
  ]);
  expect([document.removeControl(control), document.GetAllContentControls()]).toEqual([true, []]);
  // The double slash comes from that closing paragraph: it stays behind, empty, when the control
  // is removed.
  expect(shown(document)).toBe('one/two/three//');
});

it('text that is selected with a table becomes one control with it', () => {
  const [one, cell, three] = ['one', 'two', 'three'].map((text) => `<w:p>${run(text)}</w:p>`);
  const document = openDocument(one + table(cell!) + three);
  // Selects the first paragraph and the table but not the last paragraph, so two paragraphs end up
  // in the control and `three` stays behind it.
  document.selectElements(0, 1);
  document.addControl('richText');
  const [control, last, ...others] = document.Content;
  expect([control!.GetAllParagraphs({ All: true }, []).length, last!.IsParagraph(), others]).toEqual([2, true, []]);
});

it('a control is moved with what it holds, but not into itself', () => {
  const { document, control } = withControl('text');
  document.setControlText(control, 'Ann');
  control.SetTag('name');
  const { X, Y } = control.GetBoundingRect();
  // The point lies just inside the control's own frame, so this drop must leave the text as it
  // was.
  document.OnContentControlTrackEnd(control.Id, document.Get_NearestPos(0, X + 2, Y + 1)!);
  expect(shown(document)).toBe('before Ann after/');
  // The nearest place to the page corner is the start of the text. Both spaces stay behind where
  // the control stood, and the tag shows that its settings went along.
  document.OnContentControlTrackEnd(control.Id, document.Get_NearestPos(0, 0, 0)!);
  const [moved, ...others] = document.GetAllContentControls();
  expect([shown(document), moved!.GetTag(), others]).toEqual(['Annbefore  after/', 'name', []]);
});

describe.each([
  ['accepted', 'AcceptAllRevisionChanges', '☐before  after/'],
  ['rejected', 'RejectAllRevisionChanges', 'before ☐ after/'],
] as const)('a control whose tracked move is %s stands in one place', (_name, settle, expected) => {
  const move = (drop: (document: CDocument, control: CInlineLevelSdt) => void): void => {
    const { document, control } = withControl('checkBox');
    control.Pr.Id = 7;
    document.TrackRevisions = true;
    // The move is passed in as a function, so dragging the frame and dragging selected text have
    // to give the same result once the revisions are settled.
    drop(document, control as CInlineLevelSdt);
    document[settle]();
    expect([shown(document), document.GetAllContentControls().length]).toEqual([expected, 1]);
  };

  it('by its frame', () =>
    move((document, { Id }) => document.OnContentControlTrackEnd(Id, document.Get_NearestPos(0, 0, 0)!)));

  it('as text', () =>
    move((document, control) => {
      const paragraph = document.Content[0] as Paragraph;
      // Both places are found by setting the cursor just outside the control, before and behind
      // it. They are read before the range is selected, and the selection thus holds the whole
      // control rather than its text alone.
      const [start, end] = [true, false].map((isBefore) => {
        control.MoveCursorOutsideElement(isBefore);
        return paragraph.Get_ParaContentPos();
      });
      paragraph.selectRange(start!, end!);
      paragraph.Document_SetThisElementCurrent(false);
      document.dropSelectedText(document.Get_NearestPos(0, 0, 0)!, false);
    }));
});

describe('a point leads to the innermost control', () => {
  const find = (document: CDocument, x: number, y: number): unknown => document.findControlAt(x, y, 0)?.control;

  it('and a finger to a box beside it, but not past the text of other lines', () => {
    const document = doc([100, 100], p('above'), p(' after'), p('below'));
    document.RecalculateAllAtOnce(true);
    document.Content[1]!.MoveCursorToStartPos(false);
    document.Set_CurrentElement(1);
    const box = document.addControl('checkBox')!;
    const { X, Y, W, H } = box.GetBoundingRect();
    document.DrawingDocument = {
      GetMMPerDot: (dots: number) => dots / 4,
      findFrame: () => null,
    } as unknown as CDocument['DrawingDocument'];
    // The places are the middle of the box, 1.5 mm and 3 mm to its right, the line above, and a
    // spot far along the same line. A mouse hits only the first; a finger also reaches 1.5 mm,
    // which is 6 dots, but not 3 mm, which is 12.
    const places = [
      [X + W / 2, Y + H / 2],
      [X + W + 1.5, Y + H / 2],
      [X + W + 3, Y + H / 2],
      [X + W / 2, Y - H / 2],
      [90, Y + H / 2],
    ] as const;
    const all = (): boolean[] => places.map(([x, y]) => find(document, x, y) === box);
    expect(all()).toEqual([true, false, false, false, false]);
    global_mouseEvent.isFinger = true;
    // The flag is global, so it is reset even if the expectation fails; otherwise later tests
    // would run as if a finger were pointing.
    try {
      expect(all()).toEqual([true, true, false, false, false]);
    } finally {
      global_mouseEvent.isFinger = false;
    }
  });
});

it('a control lies where its text stands, from right to left as well', () => {
  const document = openDocument(
    `<w:p><w:pPr><w:bidi/></w:pPr>${['אבג', 'דה', 'וזחט'].map((text) => `<w:sdt><w:sdtContent><w:r><w:t>${text}</w:t></w:r></w:sdtContent></w:sdt>`).join('')}</w:p>`,
  );
  const places = document.GetAllContentControls().map((control) => control.GetBoundingRect());
  // Edges are rounded to tenths of a millimetre, so that tiny differences in the sums do not
  // matter.
  const [first, second, third] = places.map(({ X, W }) => [X, X + W].map((at) => Math.round(at * 10)));
  // The right edge of each later control meets the left edge of the one before it, which is how
  // neighbours lie in a line that runs from right to left.
  expect([second![1], third![1]]).toEqual([first![0], second![0]]);
  expect(first![1]! > first![0]!).toBe(true);
});

it('a control at the start of its paragraph goes with what it holds', () => {
  const document = openDocument(
    '<w:p><w:sdt><w:sdtContent><w:r><w:t>gone</w:t></w:r></w:sdtContent></w:sdt><w:r><w:t> stays</w:t></w:r></w:p>',
  );
  // The second argument makes the content go with the frame; without it, removing a control leaves
  // its text in place.
  expect(document.removeControl(document.GetAllContentControls()[0]!, true)).toBe(true);
  expect(shown(document)).toBe('stays/');
});

it('what is typed over a whole paragraph goes into the control that held all of its text', () => {
  const document = openDocument('<w:p><w:sdt><w:sdtContent><w:r><w:t>old</w:t></w:r></w:sdtContent></w:sdt></w:p>');
  document.SelectAll();
  document.EnterText('new');
  expect([document.GetAllContentControls()[0]?.GetInnerText(), shown(document)]).toEqual(['new', 'new/']);
});

it('text that was copied with a control before it stays outside of that', () => {
  const document = openDocument(
    '<w:p><w:r><w:t>a</w:t></w:r><w:sdt><w:sdtContent><w:r><w:t>b</w:t></w:r></w:sdtContent></w:sdt><w:r><w:t>c</w:t></w:r></w:p><w:p/>',
  );
  document.SelectAll();
  const copied = document.GetSelectedContent();
  const target = document.Content[1] as Paragraph;
  // The copy goes to the start of the empty second paragraph. Had the control swallowed what
  // follows it, its text would be `bc` and not `b`.
  document.runAction(0, () => copied.Insert({ Paragraph: target, ContentPos: target.Get_StartPos() }));
  expect(document.GetAllContentControls().map((control) => control.GetInnerText())).toEqual(['b', 'b']);
  expect(shown(document)).toContain('abc/abc');
});

// A plain text control has no room for a second paragraph, so the break becomes a space. With
// several lines allowed, or without the plain text setting, it becomes a line break.
it.each([
  ['<w:text/>', 'a b'],
  ['<w:text w:multiLine="1"/>', 'a\nb'],
  ['', 'a\nb'],
])('paragraphs that are pasted into a control (%s) stay within it', (settings, text) => {
  const hidden = '<w:r><w:rPr><w:vanish/></w:rPr><w:t>hidden</w:t></w:r>';
  const document = openDocument(
    `<w:p><w:r><w:t>a</w:t></w:r>${hidden}</w:p><w:p><w:r><w:t>b</w:t></w:r></w:p><w:p><w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent><w:r><w:t>x</w:t></w:r></w:sdtContent></w:sdt></w:p>`,
  );
  // Going from the start one line down and then to the line's end selects the first two paragraphs
  // but not the third, which holds the target control.
  document.Content[0]!.MoveCursorToStartPos(false);
  document.MoveCursorDown(true);
  document.MoveCursorToEndOfLine(true);
  const copied = document.GetSelectedContent();
  const [control] = document.GetAllContentControls();
  control!.MoveCursorToContentControl(false);
  // The place for the insertion is read only after the cursor has gone to the end of the control,
  // so the pasted text follows the `x`. The hidden run of the first paragraph must not turn up in
  // the result.
  const paragraph = document.GetCurrentParagraph(true)!;
  document.runAction(0, () => copied.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() }));
  expect([document.Content.length, document.GetAllContentControls().length]).toEqual([3, 1]);
  expect(control!.GetInnerText()).toBe(`x${text}`);
});

it.each<[kind: ControlKind, dropped: string, typed: string]>([
  ['richText', 'before new after/', 'before z after/'],
  ['dropDownList', 'before Choose an item afternew/', 'before Choose an item afterz/'],
  ['checkBox', 'before ☐ afternew/', 'before ☐ afterz/'],
])('text that is dropped on a control (%s) takes the place of its placeholder, or stays where it was', (...row) => {
  const [kind, dropped, typed] = row;
  const { document, control } = withControl(kind);
  const paragraph = document.Content[0] as Paragraph;
  paragraph.MoveCursorToEndPos(false);
  document.EnterText('new');
  // Three steps to the left select the word `new` that was just typed at the end.
  for (let step = 0; step < 3; step++) document.MoveCursorLeft(true);
  const place = paragraph.Get_PosByElement(control as never)!;
  // `place` first points to the control as a child of the paragraph. This call extends it to the
  // start of the control's inside, so that the drop aims into the control and not beside it.
  (control as CInlineLevelSdt).Get_StartPos(place, place.Depth);
  document.dropSelectedText({ Paragraph: paragraph, ContentPos: place }, false);
  expect(shown(document)).toBe(dropped);
  // The dropped text, or the text that was refused and stayed, is still selected, so the typed
  // letter replaces it. This shows where the selection stands afterwards.
  document.EnterText('z');
  expect(shown(document)).toBe(typed);
});

it('what is chosen in a list stays there when it is dragged, and is not there twice', () => {
  const document = openDocument(
    `<w:p><w:sdt><w:sdtPr><w:dropDownList/></w:sdtPr><w:sdtContent>${run('chosen')}</w:sdtContent></w:sdt>${run('end')}</w:p>`,
  );
  const [control] = document.GetAllContentControls();
  document.SelectContentControl(control!.Id);
  expect(document.GetSelectedText(false)).toBe('chosen');
  const paragraph = document.Content[0] as Paragraph;
  const place = { Paragraph: paragraph, ContentPos: paragraph.Get_EndPos(false) };
  // The drop returns false and the word appears once: the list keeps its choice, and no copy
  // arrives at the end of the paragraph.
  expect([document.dropSelectedText(place, false), shown(document)]).toEqual([false, 'chosenend/']);
});

it.each([
  ['in a line', (control: string) => `<w:p>${control}</w:p>`, run('Rate us')],
  ['of a paragraph', (control: string) => control, `<w:p>${run('Rate us')}</w:p>`],
])('a list %s takes no letters, and keeps its prompt', (_place, around, prompt) => {
  const settings = '<w:sdtPr><w:showingPlcHdr/><w:dropDownList/></w:sdtPr>';
  const document = openDocument(around(`<w:sdt>${settings}<w:sdtContent>${prompt}</w:sdtContent></w:sdt>`));
  document.SelectContentControl(document.GetAllContentControls()[0]!.Id);
  document.EnterText('M');
  expect(shown(document)).toContain('Rate us');
});

it('what is typed on a check box stands beside it; on that of a form it is its label', () => {
  const typed = (isForm: boolean, isAtStart: boolean): string => {
    const document = doc([100, 100], p('a'));
    document.RecalculateAllAtOnce(true);
    document.Content[0]!.MoveCursorToEndPos(false);
    const box = (isForm ? document.addForm('checkBox') : document.addControl('checkBox'))!;
    document.RemoveSelection();
    box.MoveCursorToContentControl(isAtStart);
    document.EnterText('xy');
    expect(box.IsLabeledCheckBox()).toBe(isForm);
    const text = shown(document);
    // Both letters were entered in one call, and one undo takes them both away.
    document.Document_Undo();
    expect(shown(document)).toBe('a☐/');
    return text;
  };
  // The box of a plain control pushes the letters out to the side where the cursor stood. With the
  // form's box the text looks the same, but the letters belong to the control as its label.
  expect([typed(false, false), typed(false, true), typed(true, false)]).toEqual(['a☐xy/', 'axy☐/', 'a☐xy/']);
});

it('a space that a keyboard on the screen types checks the box that is to be filled in', () => {
  const document = doc([100, 100], p('a'));
  document.RecalculateAllAtOnce(true);
  const box = document.addForm('checkBox')!;
  document.setFilling(true);
  document.MoveCursorToContentControl(box.Id);
  // The text arrives as an array of character codes, here a single space, and no key press is
  // involved. Typing itself therefore has to check the box.
  document.EnterText([0x20]);
  expect(box.IsCheckBoxChecked()).toBe(true);
});

it('while a document is filled in, all means the text of the field', () => {
  const { document, control } = withControl('text');
  document.setControlText(control, 'new');
  document.setFilling(true);
  document.SelectAll();
  // Filling in limits the selection to the field with the cursor; the same command covers the
  // whole paragraph again once filling in is off.
  expect(document.GetSelectedText(false)).toBe('new');
  document.setFilling(false);
  document.SelectAll();
  expect(document.GetSelectedText(false)?.trim()).toBe('before new after');
});

it('arrows go through the buttons of a group from the top of the page down', () => {
  const button = '<w:p><w:sdt><w:sdtContent><w:r><w:t>o</w:t></w:r></w:sdtContent></w:sdt></w:p>';
  // The inserted tags close the first cell and open a second. The first cell starts with an empty
  // paragraph, so its button lies lower than that of the second cell, although it comes earlier in
  // the document.
  const cells = table(`<w:p/>${button}</w:tc><w:tc><w:tcPr/>${button}`);
  const document = openDocument(cells + button);
  const [lower, upper, last] = document.GetAllContentControls();
  // A shared group key makes the three boxes one group, which the arrow then goes through.
  for (const one of [lower, upper, last])
    one!.ApplyCheckBoxPr(Object.assign(new CSdtCheckBoxPr(), { GroupKey: 'group' }));
  document.RecalculateAllAtOnce(true);
  document.SelectContentControl(upper!.Id);
  // Starting from the upper button, the order is lower, last, and then round to the upper one
  // again. Document order would go from the upper button straight to the last.
  for (const next of [lower, last, upper])
    expect([document.MoveToNextRadioButton(), document.getCurrentControl()]).toEqual([true, next]);
});

it('a control around the end of a section leaves that in the document', () => {
  const document = openDocument(`<w:p><w:pPr>${section()}</w:pPr>${run('one')}</w:p><w:p>${run('two')}</w:p>`);
  useHistory();
  document.SelectAll();
  const control = document.addControl('richText')!;
  // The first paragraph carries the section's end within its properties. It now lies inside the
  // control and must still count, so there are two sections before and after the undo.
  expect(document.SectionsInfo.Elements.length).toBe(2);
  expect(document.getControlsAtCursor()).toEqual([control]);
  document.Document_Undo();
  expect([document.SectionsInfo.Elements.length, document.GetAllContentControls()]).toEqual([2, []]);
});

it('a control that somebody leaves empty shows again what belongs into it', () => {
  const document = openDocument(
    `<w:sdt><w:sdtContent><w:p>${run('a')}</w:p></w:sdtContent></w:sdt><w:p>${run('b')}</w:p>`,
  );
  useHistory();
  const control = document.Content[0] as CBlockLevelSdt;
  document.MoveCursorToStartPos();
  // The letter gives way to the placeholder, and that to nothing.
  for (let count = 0; count < 2; count++)
    document.edit(historydescription_Document_FormatText, () => control.Remove(1));
  expect([control.IsEmpty(), control.IsPlaceHolder()]).toEqual([true, false]);
  // Leaving the control is what brings the placeholder back; as long as the cursor stays inside,
  // the control may be empty.
  document.MoveCursorToEndPos();
  expect(control.IsPlaceHolder()).toBe(true);
  // Whoever only passes through changes nothing.
  document.Document_Undo();
  document.MoveCursorToStartPos();
  document.MoveCursorToEndPos();
  expect(control.IsPlaceHolder()).toBe(false);
});

// The text goes behind the first colon and one space after it, if there is one. So `:  ` keeps its
// second space behind the `80`, `::` keeps its second colon there, and a range without a colon is
// filled from its start.
it.each([
  [':  ', 'PLZ: 80 Ort'],
  ['::', 'PLZ:80:Ort'],
  [' ', 'PLZ80 Ort'],
])('what is filled in comes behind the colon that an open range begins with (%j)', (open, expected) => {
  const text = `<w:r><w:t xml:space="preserve">${open}</w:t></w:r>`;
  const range = `<w:permStart w:id="7" w:edGrp="everyone"/>${text}<w:permEnd w:id="7"/>`;
  const settings = '<w:documentProtection w:edit="readOnly" w:enforcement="1"/>';
  // The document is read-only apart from the range marked as open to everyone, so the jump to the
  // next place to fill in has to land there.
  const document = openDocument(`<w:p>${run('PLZ')}${range}${run('Ort')}</w:p>`, '', undefined, { settings });
  document.MoveToFillingForm();
  document.EnterText('80');
  expect(shown(document)).toBe(`${expected}/`);
});

// A date is recognised in the form in which it was written, and the control goes on showing it
// that way. A word missing from a list's entries is added with itself as the value.
it.each<[kind: ControlKind, text: string, value: (control: ContentControl) => unknown, expected: unknown]>([
  ['date', '2/29/2024', (control) => control.GetDatePickerPr()!.FullDate, '2024-02-29T00:00:00Z'],
  ['date', 'February 29, 2024', (control) => control.GetDatePickerPr()!.toString(), 'February 29, 2024'],
  ['comboBox', 'Pears', (control) => control.GetComboBoxPr()!.GetValueByText('Pears'), 'Pears'],
  ['dropDownList', 'Pears', (control) => control.GetDropDownListPr()!.GetValueByText('Pears'), 'Pears'],
])('selected text stays chosen in a control that is made of it: %s, %s', (kind, text, value, expected) => {
  const document = doc([100, 100], p(text));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartPos();
  document.MoveCursorToEndOfLine(true);
  const control = document.addControl(kind)!;
  expect([shown(document), control.IsPlaceHolder(), value(control)]).toEqual([`${text}/`, false, expected]);
});
