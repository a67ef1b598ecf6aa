/*
 * Gives the form wrappers of frame.ts the methods that scripts call, one table for each class.
 * Each table passes through `unlocked`, so that its methods run inside `withoutFormLock`, and then
 * goes to `addWrapperMethods`. Settings of text, picture and date forms are changed on a copy that
 * is handed back to the control, so a refused change leaves the old ones as they were. Methods
 * that put in a text, a list choice, a date or a part end with `tellValue`. Comb cells need an
 * order of calls: SetCellWidth is refused until SetComb has turned them on.
 */
import { c_oKwePictureFormScaleFlag } from '../../common/base/codes/binary/documentControls.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweShd, type ShadingKind } from '../../common/base/codes/textFormatting.ts';
import { MMToTwips } from '../../common/base/units.ts';
import {
  anything,
  argument,
  called,
  flag,
  ifGiven,
  list,
  number,
  oneOf,
  text,
  written,
  writtenText,
} from '../../common/builder/arguments.ts';
import { colorOfFill, colorOfPlain, colorOrNone, givenColor, isInRange } from '../../common/builder/color.ts';
import { logError } from '../../common/builder/run.ts';
import { addWrapperMethods, type MethodTable, methodFor } from '../../common/builder/wrapper.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CSdtPictureFormPr, CSdtTextFormPr } from '../forms/formRecords.ts';
import { canBeEdited, changeList, clearPlaceholder, listPr, withoutFormLock } from './controls.ts';
import {
  ApiCheckBoxForm,
  ApiComboBoxForm,
  ApiComplexForm,
  ApiDateForm,
  ApiFormBase,
  ApiPictureForm,
  ApiTextForm,
  private_GetLogicDocument,
} from './frame.ts';
import { private_GetShd } from './values.ts';

const refused = { refused: false };
/**
 * In milliseconds: `getTimezoneOffset` counts minutes, `getTime` milliseconds.
 */
const minute = 60_000;
const usualGroup = 'Group 1';
const mostCharacters = 1_000_000;
const usualCells = 10;
/**
 * In millimetres, since SetCellWidth hands the result to MMToTwips.
 */
const [narrowestCell, widestCell] = [1, 558.8];

/**
 * GetFormType takes the first row whose test holds, so the order decides for a control that would
 * pass more than one.
 */
const kinds: readonly (readonly [name: string, is: (form: CInlineLevelSdt) => boolean])[] = [
  ['textForm', (form) => form.IsTextForm()],
  ['comboBoxForm', (form) => form.IsComboBox()],
  ['dropDownForm', (form) => form.IsDropDownList()],
  ['radioButtonForm', (form) => form.IsRadioButton()],
  ['checkBoxForm', (form) => form.IsCheckBox()],
  ['pictureForm', (form) => form.IsPictureForm()],
  ['dateForm', (form) => form.IsDatePicker()],
  ['complexForm', (form) => form.IsComplexForm()],
];

/** People who make a form may not fill it in, scripts may. */
const unlocked = <Table extends MethodTable>(table: Table): Table =>
  Object.fromEntries(
    Object.entries(table).map(([name, method]) => {
      // `method` is an entry of the table, so `method.call` is the function kept in it and not the
      // `call` that functions have: `own` goes in as its first argument, not as `this`.
      const call = (own: ApiFormBase, ...values: never[]): unknown =>
        withoutFormLock(own.Sdt, () => method.call(own as never, ...values));
      // Only the function is replaced; whatever else the entry holds, such as its arguments, stays
      // as declared.
      return [name, { ...method, call }];
    }),
  ) as MethodTable as Table;

/** Forms with one key say the same. */
const tellValue = ({ Sdt }: ApiFormBase): void => private_GetLogicDocument().OnChangeForm(Sdt);

const form = methodFor<ApiFormBase>();
addWrapperMethods(
  'ApiFormBase',
  ApiFormBase,
  'form',
  unlocked({
    GetFormType: form([], ({ Sdt }) => kinds.find(([, is]) => is(Sdt))?.[0] ?? null),
    GetFormKey: form([], ({ Sdt }) => Sdt.GetValueKey() ?? ''),
    SetFormKey: form(
      [text()],
      ({ Sdt }, key) => {
        // An empty key takes the key away, except from a radio button, which falls back to the
        // usual group instead of being left without one.
        if (key) Sdt.SetValueKey(key);
        else if (Sdt.IsRadioButton()) Sdt.SetValueKey(usualGroup);
        else Sdt.SetFormKey(undefined);
        return true;
      },
      refused,
    ),
    SetBorderColor: form(colorOrNone, ({ Sdt }, ...given) => {
      const { r, g, b, isAuto, flag: isNone } = givenColor(...given);
      // For "no colour" the border is undefined, and the assignment below writes that over the
      // earlier border. Leaving the property out would keep the old one.
      const Border = isNone
        ? undefined
        : Object.assign(new CDocumentBorder(), { Value: border_Single, Color: new CDocumentColor(r, g, b, isAuto) });
      Sdt.changeForm((own) => Object.assign(own, { Border }));
      return true;
    }),
    SetBackgroundColor: form(colorOrNone, ({ Sdt }, ...values) => {
      const given = givenColor(...values);
      // Checked before the form is touched, so a colour out of range changes nothing.
      if (!isInRange(given)) return false;
      const kind = (given.flag ? c_oKweShd.Nil : c_oKweShd.Clear) as ShadingKind;
      Sdt.changeForm((own) => Object.assign(own, { Shd: private_GetShd(kind, given) }));
      return true;
    }),
    GetBackgroundColor: form([], ({ Sdt }) => {
      // The empty object lets a form without shading run through the same line below, with all
      // four values undefined.
      const { ThemeFill, Unifill, Fill, Color } = Sdt.GetFormPr()?.Shd ?? {};
      // A fill of the theme comes before a plain colour; Fill and Color count only where the first
      // call yields nothing.
      return colorOfFill(ThemeFill ?? Unifill) ?? colorOfPlain(Fill ?? Color);
    }),
    /** A form in a frame of its own is copied with that. */
    Copy: form([], (own) => {
      // Taking the class from the wrapper itself gives the copy the same methods: a text form
      // yields a text form.
      const Class = own.constructor as new (control: CInlineLevelSdt) => ApiFormBase;
      const { Sdt } = own;
      // For a fixed form the drawing is copied and the new form is taken out of that copy. If it
      // has no drawing, `copy` is undefined and the script gets null.
      const copy = Sdt.IsFixedForm()
        ? Sdt.getFrameDrawing()?.Copy().GetInnerForm()
        : Sdt.Copy(false, { CopyReviewPr: true });
      return copy ? new Class(copy as CInlineLevelSdt) : null;
    }),
    /** What a form of several parts holds can stay as plain text. A box goes with its label. */
    Delete: form([ifGiven(flag(false))], ({ Sdt }, isContentKept) => {
      const document = private_GetLogicDocument();
      const main = Sdt.GetMainForm() as CInlineLevelSdt | null;
      const own = main?.IsLabeledCheckBox() ? main : Sdt;
      // The second argument is the opposite of what the script says: keeping the content passes
      // false. Forms without parts are done here; only a complex form whose content stays needs
      // the steps below.
      if (!isContentKept || !own.IsComplexForm()) return document.removeControl(own, !isContentKept);
      // Asked before the parts are taken apart, so that a refusal leaves the form whole.
      if (!own.CanBeDeleted()) return false;
      // `filter` makes a list of its own, so removing controls in the loop does not disturb the
      // walk.
      const parts = document.GetAllContentControls().filter((one) => one !== own && one.GetMainForm() === own);
      // The wrapper around Delete lifts the lock of the script's own form only, so each part needs
      // this for itself.
      for (const one of parts) withoutFormLock(one, () => document.removeControl(one));
      return document.removeControl(own);
    }),
  }),
);

const inText = methodFor<ApiTextForm>();
/**
 * Runs `change` on a copy of the settings and sets it only when that returns true. False therefore
 * means that nothing was changed, also for a form without text settings.
 */
function changeText({ Sdt }: ApiTextForm, change: (own: CSdtTextFormPr) => boolean): boolean {
  const next = Sdt.GetTextFormPr()?.Copy();
  if (!next || !change(next)) return false;
  Sdt.SetTextFormPr(next);
  return true;
}

addWrapperMethods(
  'ApiTextForm',
  ApiTextForm,
  'textForm',
  unlocked({
    IsFixed: inText([], ({ Sdt }) => Sdt.IsFixedForm()),
    IsMultiline: inText([], ({ Sdt }) => Sdt.GetTextFormPr()?.IsMultiLine() ?? false),
    IsComb: inText([], ({ Sdt }) => Sdt.GetTextFormPr()?.IsComb() ?? false),
    SetText: inText(
      [written()],
      (own, value) => {
        // The form may take only a part of the text, or none. A shortened text is still set, with
        // a note in the log; null ends the call with false and the old text stays.
        const fitting = own.Sdt.fitText(value);
        if (fitting !== value) logError(`SetText: of "${value.slice(0, 40)}", the form takes "${fitting ?? ''}"`);
        if (fitting === null) return false;
        own.Sdt.SetInnerText(fitting);
        tellValue(own);
        return true;
      },
      refused,
    ),
    SetMultiline: inText(
      [flag()],
      (own, MultiLine) =>
        own.Sdt.IsFixedForm() && changeText(own, (next) => Object.assign(next, { MultiLine }) !== undefined),
      refused,
    ),
    SetCharactersLimit: inText(
      [number()],
      (own, count) =>
        changeText(own, (next) => {
          // Fractions are cut off, so 12.7 gives 12, and 0.5 gives 0, which counts as no limit.
          // Larger numbers end at a million.
          const limit = Math.min(Math.floor(count), mostCharacters);
          // A comb has as many cells as characters, so its limit can't be lifted while it is on.
          if (limit <= 0 && next.Comb) return false;
          // No limit is kept as -1, whatever zero or negative number came in.
          next.MaxCharacters = limit > 0 ? limit : -1;
          return true;
        }),
      refused,
    ),
    SetComb: inText(
      [flag()],
      (own, isComb) =>
        changeText(own, (next) => {
          // Asking for the present state succeeds without touching the width, which the steps
          // below would reset.
          if (next.Comb === isComb) return true;
          // A form without a limit, kept as -1, gets 10 here, since cells need a number.
          if (next.MaxCharacters <= 0) next.MaxCharacters = usualCells;
          next.SetComb(isComb);
          // Drops a width set earlier, so a script has to call SetCellWidth after this method.
          next.SetWidth(0);
          return true;
        }),
      refused,
    ),
    SetCellWidth: inText(
      [number()],
      (own, width) =>
        changeText(own, (next) => {
          if (!next.Comb) return false;
          // Cut to hundredths of a millimetre and then held between the two bounds: 5.678 becomes
          // 5.67, 0.4 becomes 1 and 600 becomes 558.8.
          const rounded = Math.floor(width * 100) / 100;
          next.SetWidth(MMToTwips(Math.min(Math.max(rounded, narrowestCell), widestCell)));
          return true;
        }),
      refused,
    ),
  }),
);

const picture = methodFor<ApiPictureForm>();
const { Always, Never, Bigger, Small } = c_oKwePictureFormScaleFlag;
/**
 * The words that scripts use. SetScaleFlag reads this table forwards and GetScaleFlag backwards,
 * so each value may stand here only once.
 */
const scaling: Readonly<Record<string, number>> = { always: Always, never: Never, tooBig: Bigger, tooSmall: Small };
/**
 * Changes a copy of the settings and puts it back. The layout is updated last, when the new
 * settings are already in place.
 */
function changePicture({ Sdt }: ApiPictureForm, change: (own: CSdtPictureFormPr) => void): boolean {
  const next = Sdt.GetPictureFormPr()?.Copy();
  if (!next) return false;
  change(next);
  Sdt.SetPictureFormPr(next);
  Sdt.UpdatePictureFormLayout();
  return true;
}
/**
 * Turns a percentage into a share from 0 to 1: 25 gives 0.25 and 120 gives 1. What is no finite
 * number, a missing argument included, counts as 50 and so gives 0.5.
 */
const percent = argument('number', (value) => {
  const share = typeof value === 'number' && Number.isFinite(value) ? value : 50;
  return Math.min(Math.max(share, 0), 100) / 100;
});

addWrapperMethods(
  'ApiPictureForm',
  ApiPictureForm,
  'pictureForm',
  unlocked({
    GetScaleFlag: picture([], ({ Sdt }) => {
      const flagOf = Sdt.GetPictureFormPr()?.ScaleFlag;
      // A form without settings, or with a flag that is not in the table, is reported as "always".
      return Object.keys(scaling).find((word) => scaling[word] === flagOf) ?? 'always';
    }),
    SetScaleFlag: picture(
      [oneOf<number>(scaling)],
      (own, ScaleFlag) => changePicture(own, (next) => Object.assign(next, { ScaleFlag })),
      refused,
    ),
    SetPicturePosition: picture([called('shiftX', percent), called('shiftY', percent)], (own, ShiftX, ShiftY) =>
      changePicture(own, (next) => Object.assign(next, { ShiftX, ShiftY })),
    ),
  }),
);

const combo = methodFor<ApiComboBoxForm>();
const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
addWrapperMethods(
  'ApiComboBoxForm',
  ApiComboBoxForm,
  'comboBoxForm',
  unlocked({
    SetListValues: combo(
      [list()],
      ({ Sdt }, values) =>
        changeList(Sdt, (items) => {
          // The new values replace the old list. If none of them can be used, the list ends up
          // empty and the method still returns true.
          items.Clear();
          for (const value of values) if (isText(value)) items.AddItem(value, value);
          if (!values.every(isText)) logError('SetListValues: what is no text, or an empty one, is left out');
          return true;
        }),
      refused,
    ),
    SelectListValue: combo(
      [text()],
      (own, value) => {
        // Only a value that the list knows can be chosen; null and undefined both count as not
        // found.
        if (!value || (listPr(own.Sdt)?.GetTextByValue(value) ?? null) === null) return false;
        own.Sdt.SelectListItem(value);
        tellValue(own);
        return true;
      },
      refused,
    ),
    SetText: combo(
      [written()],
      (own, value) => {
        // A drop-down list takes no free text, only its own values through SelectListValue.
        if (!value || own.Sdt.IsDropDownList()) return false;
        own.Sdt.SetInnerText(value);
        tellValue(own);
        return true;
      },
      refused,
    ),
  }),
);

const box = methodFor<ApiCheckBoxForm>();
addWrapperMethods(
  'ApiCheckBoxForm',
  ApiCheckBoxForm,
  'checkBoxForm',
  unlocked({
    IsChecked: box([], ({ Sdt }) => Sdt.IsCheckBoxChecked()),
    SetChecked: box(
      [flag()],
      (own, isChecked) => {
        // Toggled only when the state differs, so setting the same state twice does nothing the
        // second time.
        if (own.Sdt.IsCheckBoxChecked() !== isChecked) own.Sdt.ToggleCheckBox(isChecked);
        return true;
      },
      refused,
    ),
    SetLabel: box([text('')], (own, label) => {
      const main = own.Sdt.GetMainForm() as CInlineLevelSdt | null;
      // The label belongs to the control around the box where there is one, otherwise to the box
      // itself.
      const target = main?.IsLabeledCheckBox() ? main : own.Sdt;
      target.SetCheckBoxLabel(label);
      // Points the wrapper at the box that the target holds now, so that later calls reach the box
      // and not the labelled control around it.
      own.Sdt = target.GetInnerCheckBox() ?? target;
      return true;
    }),
  }),
);

/** What clocks here show, as forms keep it. A day as in "2024-05-01" is the same everywhere. */
function dayOf(given: string | Date): Date {
  const read = new Date(given);
  const date = Number.isNaN(read.getTime()) ? new Date() : read;
  // JavaScript reads a bare day as midnight UTC, and a Z also means UTC, so neither is shifted.
  // "2024-05-01T10:00" is local time and is. Comparing `date` with `read` leaves out the
  // replacement for an unreadable text.
  const isSameEverywhere = typeof given === 'string' && date === read && /^\d{4}-\d\d-\d\d(?:$|.*Z$)/.test(given);
  // Moves the local clock time into the UTC fields. Two hours ahead of UTC the offset is -120, so
  // half past midnight on 1 May, which is 22:30 UTC on 30 April, becomes 00:30 UTC on 1 May and
  // keeps its day.
  return isSameEverywhere ? date : new Date(date.getTime() - date.getTimezoneOffset() * minute);
}

const day = methodFor<ApiDateForm>();
addWrapperMethods(
  'ApiDateForm',
  ApiDateForm,
  'dateForm',
  unlocked({
    /** A text that can't be read means today. */
    SetDate: day(
      [
        argument('string | Date', (value) =>
          typeof value === 'string' || (value instanceof Date && !Number.isNaN(value.getTime())) ? value : undefined,
        ),
      ],
      (own, written) => {
        const next = own.Sdt.GetDatePickerPr()?.Copy();
        if (!next) return false;
        next.SetFullDate(dayOf(written));
        own.Sdt.ApplyDatePickerPr(next);
        tellValue(own);
        return true;
      },
      refused,
    ),
  }),
);

const complex = methodFor<ApiComplexForm>();
addWrapperMethods(
  'ApiComplexForm',
  ApiComplexForm,
  'complexForm',
  unlocked({
    Add: complex([anything()], (own, given) => {
      const { Sdt } = own;
      if (given === undefined || given === null || !canBeEdited(Sdt)) return false;
      // A complex form does not count as a part, so one can't be put into another.
      const isForm = given instanceof ApiFormBase && !(given instanceof ApiComplexForm);
      const shown = writtenText(given);
      // A form that already stands somewhere is refused, not moved; a script can add its Copy
      // instead.
      if (isForm && given.Sdt.GetParent()) return false;
      if (isForm || shown !== undefined) clearPlaceholder(Sdt);
      else logError('Add: only forms and texts become parts of a form; nothing is added');
      // Read only after the placeholder is cleared, so that new text can't be joined to it. Text
      // goes to the end of a last run, and gets a run of its own after anything else.
      const last = Sdt.Content.at(-1);
      if (isForm) Sdt.AddToContent(Sdt.Content.length, given.Sdt);
      else if (shown !== undefined && last?.IsRun()) last.AddText(shown, last.Content.length);
      else if (shown !== undefined) {
        // The paragraph serves only to make the run and is not put into the document.
        const run = private_GetLogicDocument().createParagraph().createRun();
        run.AddText(shown);
        Sdt.AddToContent(Sdt.Content.length, run);
      }
      tellValue(own);
      return true;
    }),
  }),
);
