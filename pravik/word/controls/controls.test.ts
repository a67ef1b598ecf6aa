/*
 * Tries out content controls inside whole documents: text is typed, removed, formatted and tracked
 * by the document's commands, then read back as one string in which `/` ends each paragraph.
 * `inline` and `block` build a document with one control, lay it out and leave the cursor in the
 * control. The tests under `describe.each` run for both kinds; those after it use one kind or
 * build what they need. Where a step goes through `edit`, its second function reads the state that
 * is compared.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweSdtLockType } from '../../common/base/codes/binary/documentControls.ts';
import { align_Center } from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { c_oKweChangeTextCaseType } from '../../common/text/textCase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { createTextElement } from '../run/runContent.ts';
import { CBlockLevelSdt } from './CBlockLevelSdt.ts';
import { CContentControlPr } from './CContentControlPr.ts';
import { CInlineLevelSdt } from './CInlineLevelSdt.ts';
import type { ContentControl } from './ContentControl.ts';
import { CChangesSdtPrDocPartObj } from './sdtChanges.ts';
import { CSdtCheckBoxPr, CSdtComboBoxPr, CSdtDatePickerPr } from './sdtRecords.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Applied once the control stands in the document but before the first layout, so a lock or the
 * placeholder flag is already set when the cursor arrives.
 */
type Change<T> = (control: T) => void;

/** `before [text] after` with a control around what stands in brackets. */
function inline(text = 'text', change?: Change<CInlineLevelSdt>): { document: CDocument; control: CInlineLevelSdt } {
  const control = new CInlineLevelSdt();
  const document = doc(
    [100, 100],
    p('before ', (paragraph) => {
      const run = paragraph.createRun();
      run.AddText(text);
      // The control becomes the second child of the paragraph, between the runs of `before ` and `
      // after`. Tests that count distances rely on this: `before ` takes 0 to 7, a control with
      // `text` 7 to 11, and ` after` begins at 11.
      control.AddToContent(0, run);
      paragraph.AddToContent(1, control);
      const after = paragraph.createRun();
      after.AddText(' after');
      paragraph.AddToContent(2, after);
    }),
  );
  change?.(control);
  // The order matters: settings first, then the layout that takes them in, and the cursor last,
  // because the commands of the tests start from where it stands.
  document.RecalculateAllAtOnce(true);
  control.MoveCursorToContentControl();
  return { document, control };
}

function block(text = 'text', change?: Change<CBlockLevelSdt>): { document: CDocument; control: CBlockLevelSdt } {
  const document = doc([100, 100], p('before'), p('after'));
  const control = new CBlockLevelSdt(document);
  // The new control already has a paragraph, which takes the text. Without a text, that paragraph
  // stays as the control made it.
  if (text) (control.Content.Content[0] as Paragraph).MakeSingleRunParagraph().AddText(text);
  document.AddToContent(1, control);
  change?.(control);
  document.RecalculateAllAtOnce(true);
  control.MoveCursorToContentControl();
  return { document, control };
}

const type = (document: CDocument, text: string): void => {
  // Every character is a command of its own, as with a keyboard: the first one meets the
  // placeholder, the next ones the text already begun. The loop goes by code points, so a sign
  // made of two UTF-16 units stays whole.
  for (const letter of text) document.mainText('AddToParagraph', createTextElement(letter.codePointAt(0)!)!);
};
const shown = (document: CDocument): string => document.mainText('GetText', { ParaSeparator: '/' });
/**
 * Returns a function, so that the state is read after the change and not when the arguments are
 * put together. The flag is needed beside the text, since a placeholder shows up in `GetText` like
 * typed text.
 */
const state = (document: CDocument, control: ContentControl) => () => [shown(document), control.IsPlaceHolder()];

describe.each([
  ['within a paragraph', inline, 'before [] after/'],
  ['around paragraphs', block, 'before/[]/after/'],
])('a control %s', (_name, make, frame) => {
  // With `new`, the two frames become `before new after/` and `before/new/after/`.
  const withText = (text: string): string => frame.replace('[]', text);

  it('shows its placeholder while it is empty', () => {
    // One letter, so that a single step back empties the control and brings up the placeholder.
    // The second edit then types into that same placeholder.
    const { document, control } = make('x');
    const after = edit(() => document.mainText('Remove', -1), state(document, control));
    expect(after).toEqual([withText('Your text here'), true]);
    expect(edit(() => type(document, 'new'), state(document, control))).toEqual([withText('new'), false]);
  });

  it('goes with its placeholder, or comes back, once somebody settles that it was deleted', () => {
    // Gives whether the hint is still shown and how many controls are left: `[true, 1]` after
    // rejecting the deletion, `[false, 0]` after accepting it.
    const settled = (isAccepted: boolean): unknown[] => {
      const { document, control } = make('hint');
      control.Pr.Id = 7;
      control.SetShowingPlcHdr(true);
      document.TrackRevisions = true;
      document.mainText('Remove', -1);
      // While changes are tracked, the deletion is only noted: the control must still be found
      // until somebody settles it.
      expect(document.GetAllContentControls()).toEqual([control]);
      if (isAccepted) document.AcceptAllRevisionChanges();
      else document.RejectAllRevisionChanges();
      return [shown(document).includes('hint'), document.GetAllContentControls().length];
    };
    expect([settled(false), settled(true)]).toEqual([
      [true, 1],
      [false, 0],
    ]);
  });

  it('keeps the style of its paragraph while it is emptied and written anew', () => {
    const { document, control } = make('x');
    control.getFirstRun()!.Paragraph!.Set_Align(align_Center);
    document.mainText('Remove', -1);
    // Read before anything is typed, so the alignment is checked once for the emptied control and
    // once for the refilled one. The paragraph is looked up anew each time, so the check does not
    // depend on it being the same object.
    const aligned = [control.getFirstRun()!.Paragraph!.Pr.Jc];
    type(document, 'new');
    expect([...aligned, control.getFirstRun()!.Paragraph!.Pr.Jc]).toEqual([align_Center, align_Center]);
  });

  it('gives what is typed into the placeholder its own formatting', () => {
    const { document, control } = make('hint', (one) => one.SetShowingPlcHdr(true));
    const bold = new CTextPr();
    bold.Bold = true;
    // Formatting given to a placeholder has to reach the control's default text properties, and
    // the text typed next must be bold as well.
    edit(
      () => document.mainText('AddToParagraph', new ParaTextPr(bold)),
      () => control.GetDefaultTextPr().Bold,
    );
    type(document, 'new');
    expect([shown(document), control.getFirstRun()!.Pr.Bold]).toEqual([withText('new'), true]);
  });

  it.each([
    ['the placeholder', (one: ContentControl) => one.SetShowingPlcHdr(true)],
    ['a chosen text', (one: ContentControl) => one.SetDropDownListPr(new CSdtComboBoxPr())],
  ])('takes a step of the font size for all of %s', (_what, change) => {
    const { document, control } = make('two words', change);
    const size = control.getFirstRun()!.Get_CompiledPr().FontSize!;
    document.mainText('IncreaseDecreaseFontSize', true);
    // A set shows whether all runs took the same step: a run left behind would add a second size
    // beside `size + 1`. Empty runs and the one that ends the paragraph are passed over, and
    // returning false lets the walk go on to the next run.
    const sizes = new Set<number | undefined>();
    control.CheckRunContent((run) => {
      if (run.Content.length && !run.IsParaEndRun()) sizes.add(run.Get_CompiledPr().FontSize);
      return false;
    });
    // The default size has to move along with a placeholder, or text typed later would come out in
    // the old size.
    if (control.IsPlaceHolder()) sizes.add(control.GetDefaultTextPr().FontSize);
    expect([...sizes]).toEqual([size + 1]);
  });

  it('keeps the look of its placeholder where formatting is cleared', () => {
    const { document, control } = make('hint', (one) => one.SetShowingPlcHdr(true));
    control.getFirstRun()!.SetRStyle('pale');
    // The whole document is selected, so the placeholder is within reach of the clearing and keeps
    // its run style all the same.
    document.SelectAll();
    document.ClearFormatting();
    expect(control.getFirstRun()!.Pr.RStyle).toBe('pale');
  });

  it('is no placeholder any more once it has been given a text', () => {
    const { document, control } = make('hint', (one) => one.SetShowingPlcHdr(true));
    expect(edit(() => control.SetInnerText('new'), state(document, control))).toEqual([withText('new'), false]);
  });

  it('lets nobody type where its lock forbids it', () => {
    // This lock covers the contents: neither typing nor removing may change them, and the refused
    // removal must not turn the text into a placeholder.
    const { document, control } = make('text', (one) => one.SetContentControlLock(c_oKweSdtLockType.ContentLocked));
    type(document, 'new');
    document.mainText('Remove', -1);
    expect(state(document, control)()).toEqual([withText('text'), false]);
  });

  it('goes when it was there only for the moment', () => {
    const { document, control } = make('hint', (one) => {
      one.SetShowingPlcHdr(true);
      one.SetContentControlTemporary(true);
    });
    edit(
      () => type(document, 'new'),
      () => shown(document),
    );
    // The typed text stays while the control around it goes. Where the control can tell its place
    // in its parent, -1 means that it is no longer there; for the kind without that method, both
    // sides are false.
    expect([
      shown(document),
      control.GetLogicDocument() && 'GetPosInParent' in control && control.GetPosInParent(),
    ]).toEqual([withText('new'), 'GetPosInParent' in control && -1]);
  });

  it('checks a box by its sign', () => {
    const { document, control } = make('☐', (one) => one.SetCheckBoxPr(new CSdtCheckBoxPr()));
    const after = edit(
      () => control.ToggleCheckBox(),
      () => shown(document),
    );
    expect([after, control.IsCheckBoxChecked()]).toEqual([withText('☒'), true]);
    // Given `true`, the call sets the state and does not flip it: the box is ticked already and
    // stays ticked.
    control.ToggleCheckBox(true);
    expect(control.IsCheckBoxChecked()).toBe(true);
  });

  it('takes the text of a chosen value', () => {
    const choices = new CSdtComboBoxPr();
    choices.AddItem('Apples', 'a');
    choices.AddItem('', 'pears');
    const { document, control } = make('x', (one) => one.SetDropDownListPr(choices));
    const select = (value: string): string =>
      edit(
        () => control.SelectListItem(value),
        () => shown(document),
      );
    // The values are chosen one after another in the same control, so each text has to replace the
    // one before. `none` belongs to no item and brings back the prompt.
    expect(['a', 'pears', 'none'].map(select)).toEqual(['Apples', 'pears', 'Choose an item'].map(withText));
  });

  it('is copied as another control', () => {
    const { control } = make('text', (one) => {
      one.SetTag('tag');
      one.SetContentControlId(5);
      one.SetDocPartObj('c', 'Gallery', true);
    });
    const copy = control.Copy() as typeof control;
    // Text, tag and gallery go along, but the id does not, so 5 still means one control only.
    expect([copy.GetInnerText(), copy.GetTag(), copy.GetContentControlId(), copy.Pr.DocPartObj]).toEqual([
      'text',
      'tag',
      undefined,
      { Category: 'c', Gallery: 'Gallery', Unique: true },
    ]);
  });
});

it('keeps a prompt without letters while other settings change, and says what was chosen last', () => {
  const { document, control } = inline();
  // The control refers to its prompt by the name of a glossary part, to which no text is added
  // here. Writing the settings back with a new tag must keep that name.
  control.SetPlaceholder(document.GetGlossaryDocument().CreateDocPart('blank').GetDocPartName());
  const choices = Object.assign(new CSdtComboBoxPr(), { LastValue: 'a' });
  for (const value of ['a', 'b']) choices.AddItem(value, value);
  control.SetDropDownListPr(choices);
  const settings = control.GetContentControlPr();
  settings.Tag = 'tag';
  settings.SetToContentControl(control);
  control.SelectListItem('b');
  expect([control.GetPlaceholder(), control.GetDropDownListPr()!.LastValue]).toEqual(['blank', 'b']);
});

it('is selected as a whole, and deleted so, while it shows its placeholder', () => {
  const { document, control } = inline('hint', (one) => one.SetShowingPlcHdr(true));
  // One step back takes all four letters of the hint and the control with them, whereas a control
  // emptied of real text gets a placeholder. The spaces on both sides stay, hence two in a row.
  const after = edit(
    () => document.mainText('Remove', -1),
    () => shown(document),
  );
  expect([after, control.GetPosInParent()]).toEqual(['before  after/', -1]);
});

it('lies where its text does', () => {
  const { control } = inline();
  const { X, W, H, Page, Invalid } = control.GetBoundingRect();
  // The limits are loose because the exact figures depend on the font.
  expect([X > 5, W > 3, H > 3, Page, Invalid]).toEqual([true, true, true, 0, undefined]);
  // The right edge still belongs to the control; one unit further is outside.
  expect(control.CheckHitInContentControlByXY(X + W, 1, 0)).toBe(true);
  expect(control.CheckHitInContentControlByXY(X + W + 1, 1, 0)).toBe(false);
  expect(control.GetBoundingPolygon()[0]!.Points).toHaveLength(4);
});

it('leaves paragraphs around it and in it as close as they would be without it', () => {
  const spaced = (paragraph: Paragraph): void => {
    Object.assign(paragraph.Pr.Spacing, { Before: 5, After: 8 });
  };
  const heightOf = (isInControl: boolean): number => {
    const document = doc([100, 100], p('one', spaced), p('two', spaced), p('three', spaced));
    if (isInControl) {
      const control = new CBlockLevelSdt(document);
      const inner = document.Content[1]!;
      // The paragraph leaves the document before the control takes it, so that it does not stand
      // in two places.
      document.RemoveFromContent(1, 1);
      control.Content.TakeContent([inner]);
      document.AddToContent(1, control);
    }
    document.RecalculateAllAtOnce(true);
    // The bottom of the third paragraph adds up all the spacing above it, so a gap reckoned
    // otherwise at either edge of the control would move it.
    return document.Content[2]!.Get_PageBounds(0).Bottom;
  };
  expect(heightOf(true)).toBeCloseTo(heightOf(false));
});

it('goes on over pages', () => {
  const { document, control } = block('line '.repeat(400));
  expect([document.Pages.length > 1, control.GetPagesCount() === document.Pages.length]).toEqual([true, true]);
  // Pages of a control count from 0 at the page where it begins. This one begins on page 0 of the
  // document, below `before`, so both counts agree.
  expect(control.GetAbsolutePage(1)).toBe(1);
});

it('keeps a day as somebody wrote it while other settings change', () => {
  const day = new CSdtDatePickerPr();
  day.SetFullDate('2024-05-06T00:00:00Z');
  const { document, control } = inline('6th of May', (one) => one.SetDatePickerPr(day));
  const settings = control.GetContentControlPr();
  settings.Alias = 'day';
  // Only the alias differs, so the text must not be written anew from the stored day, which would
  // lose `6th of May`.
  document.applyControlPr(control, settings);
  expect(shown(document)).toBe('before 6th of May after/');
  // Another format does write the day anew: 2024-05-06 as `yyyy` gives `2024`.
  settings.DateTimePr!.DateFormat = 'yyyy';
  document.applyControlPr(control, settings);
  expect(shown(document)).toBe('before 2024 after/');
});

it('says in events what is set, and takes over only what it is given', () => {
  const settings = new CContentControlPr();
  settings.FillFromObject({ Tag: 'a' });
  // `Appearance` is reported although nobody set it.
  expect(settings.GetEventObject()).toEqual({ Tag: 'a', Appearance: 1 });
  // The second object does not mention the tag, which must therefore stay `a` and not be cleared.
  settings.FillFromObject({ Color: { R: 1, G: 2, B: 3 } });
  expect([settings.Tag, settings.GetEventObject().Color]).toEqual(['a', { R: 1, G: 2, B: 3 }]);
});

it.each([
  [{}, {}, 4],
  [{ Category: 'a' }, { Unique: true }, undefined],
])('records the gallery of a control: %j to %j', (old, next, length) => {
  const { control } = inline();
  const memory = new CMemory();
  new CChangesSdtPrDocPartObj(control, old, next).WriteToBinary(memory);
  // Two empty records take four bytes together. The other case gives no length, and only its way
  // there and back is checked.
  if (length) expect(memory.GetCurPosition()).toBe(length);
  // Made without old and new values, so whatever it holds afterwards comes from the bytes. Fields
  // that were not set must come back undefined, not as false or an empty text.
  const read = new CChangesSdtPrDocPartObj(control);
  read.ReadFromBinary(new FT_Stream2(memory.GetData().slice(0, memory.GetCurPosition())));
  expect([read.Old, read.New]).toEqual([
    { Category: undefined, Gallery: undefined, Unique: undefined, ...old },
    { Category: undefined, Gallery: undefined, Unique: undefined, ...next },
  ]);
});

it.each([
  ['Delete', 7, 1, false],
  ['Ctrl and Delete', 7, 1, true],
  ['Ctrl and Backspace', 12, -1, true],
])('keeps its text from %s beside it, if it is locked', (_keys, distance, direction, isWord) => {
  const { document } = inline('text', (one) => one.SetContentControlLock(c_oKweSdtLockType.SdtContentLocked));
  const paragraph = document.Content[0] as Paragraph;
  // 7 is right before `text`, where Delete would take its first letter or, with Ctrl, the word. 12
  // is behind the space that follows it (7 + 4 + 1), where Ctrl and Backspace would reach back
  // into it.
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
  document.mainText('Remove', direction, false, false, false, isWord);
  expect(shown(document)).toBe('before text after/');
});

const chosen: Change<CInlineLevelSdt> = (one) => one.SetDropDownListPr(new CSdtComboBoxPr());
const closed: Change<CInlineLevelSdt> = (one) => one.SetContentControlLock(c_oKweSdtLockType.ContentLocked);
/**
 * This lock keeps the control itself from being removed, while `closed` guards what is in it.
 */
const kept: Change<CInlineLevelSdt> = (one) => one.SetContentControlLock(c_oKweSdtLockType.SdtLocked);

// The numbers are distances in `before text after`. From 5 to 9 the selection holds `e ` and `te`:
// the list gives up nothing, so `befor`, `x` and `text after` remain. From 5 to 13 it holds the
// whole control, which then goes even with locked contents.
it.each([
  ['a list keeps a part of its text', chosen, 5, 9, 'beforxtext after/'],
  ['a locked text keeps its end', closed, 9, 13, 'before textxfter/'],
  ['a locked text goes as a whole', closed, 5, 13, 'beforxfter/'],
  ['a list goes when all of it is replaced', chosen, 7, 11, 'before x after/'],
  ['a control that stays lets the text beside it go', kept, 11, 13, 'before textxfter/'],
])('%s with the text beside it', (_name, change, from, to, expected) => {
  const { document } = inline('text', change);
  const paragraph = document.Content[0] as Paragraph;
  paragraph.selectRange(paragraph.placeAtDistance(from), paragraph.placeAtDistance(to));
  // The range was set within the paragraph only. The document has to know as well that there is a
  // selection and that it begins and ends in its first element.
  document.Selection = { ...document.Selection, Use: true, StartPos: 0, EndPos: 0 };
  document.EnterText('x');
  expect(shown(document)).toBe(expected);
});

it.each<[string, Change<CInlineLevelSdt>]>([
  ['a chosen value', chosen],
  ['a placeholder', (one) => one.SetShowingPlcHdr(true)],
])('%s is written as it was when the text around it gets another case', (_name, change) => {
  const { document } = inline('text', change);
  // The selection includes the control, so its small letters show that the change of case passed
  // it over.
  document.SelectAll();
  document.ChangeTextCase(c_oKweChangeTextCaseType.UpperCase);
  expect(shown(document)).toBe('BEFORE text AFTER/');
});

it('a box that is ticked while changes are tracked is a change, which its state follows', () => {
  const { document, control } = inline('☐', (one) => one.SetCheckBoxPr(new CSdtCheckBoxPr()));
  const reviews = (): string => {
    let text = '';
    control.CheckRunContent((run) => {
      // The review type picks the sign: 0 none, 1 `-` for removed, 2 `+` for added. A tracked tick
      // thus reads `-☐+☒ true`.
      if (run.Content.length) text += `${['', '-', '+'][run.GetReviewType()]}${run.GetText()}`;
      return false;
    });
    return `${text} ${control.IsCheckBoxChecked()}`;
  };
  document.SetLocalTrackRevisions(true);
  const tick = (): void => void document.edit(0, () => control.ToggleCheckBox());
  tick();
  expect(reviews()).toBe('-☐+☒ true');
  tick();
  // Ticking again takes the tracked change back instead of adding another: the old sign stands
  // there unmarked.
  expect(reviews()).toBe('☐ false');
  tick();
  // Rejecting must bring back the state together with the sign, or the box would count as ticked
  // while showing `☐`.
  document.RejectAllRevisionChanges(true);
  expect(reviews()).toBe('☐ false');
  tick();
  document.AcceptAllRevisionChanges(true);
  expect(reviews()).toBe('☒ true');
});
