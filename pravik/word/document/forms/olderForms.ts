import { TextInputType } from '../../../common/base/codes/binary/documentBinary.ts';
import { c_oKweCalendarType } from '../../../common/base/codes/binary/documentControls.ts';
import { fieldtype_FORMTEXT } from '../../../common/base/codes/fieldTypes.ts';
import { historydescription_Document_EditComplexFieldInstruction } from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_Paragraph_Content } from '../../../common/base/codes/lockChecks.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { gapOfWords } from '../../../common/text/letterCase.ts';
import { firstSigns } from '../../../common/text/signs.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import { readDate } from '../../controls/controlDates.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { CComplexFieldStatePos } from '../../fields/CComplexFieldStatePos.ts';
import { dateText, englishUS, universalTime } from '../../fields/dateText.ts';
import type { FFData, FFTextInput } from '../../fields/FFData.ts';
import { numberInPicture } from '../../fields/formulas/numberPicture.ts';
import { numberIn } from '../../fields/formulas/tableNumbers.ts';
import { lettersBySwitches } from '../../fields/instructions/generalSwitches.ts';
import { typedDateIn } from '../../fields/mergeText.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import type { FormData, GivenFormValue } from '../../forms/formsData.ts';
import { isShownRun } from '../../forms/trackedText.ts';
import { type LimitedText, lettersOf, type TypedText } from '../../forms/typedText.ts';
import type { RunPart } from '../../paragraph/paragraphEditing.ts';
import type { CDocument } from '../CDocument.ts';
import { changeLetters } from '../commands/documentTextCase.ts';
import type { ParagraphPoint } from '../elementCursor.ts';
import type { EnteredField } from './EnteredPlaces.ts';

/** What the list of an older form asks the interface for. */
export interface FieldChoiceRequest {
  readonly field: CComplexField;
  readonly items: readonly string[];
  readonly current: number;
  readonly isByKey: boolean;
}

/** How fields want their letters, by the words of the general switches of fields. */
const letterCases: Readonly<Record<string, string | undefined>> = {
  uppercase: 'upper',
  lowercase: 'lower',
  'first capital': 'firstcap',
  'title case': 'caps',
};

/** Writes what somebody has typed in the letters that its field wants; null where nothing is to change. */
function changeOfLetters(field: CComplexField): (() => void) | null {
  const { type = TextInputType.regular, format } = inputOf(field) ?? {};
  const word = type === TextInputType.regular && letterCases[format?.toLowerCase() ?? ''];
  if (!word) return null;
  const places: { part: RunPart; start: number }[] = [];
  const codes: number[] = [];
  for (const { parts } of field.valueParts()) {
    for (const part of parts.filter(({ run }) => isShownRun(run))) {
      places.push({ part, start: codes.length });
      for (const one of part.run.Content.slice(part.from, part.to))
        codes.push(one.IsText() ? one.GetCodePoint() : gapOfWords);
    }
    codes.push(gapOfWords);
  }
  const letters = lettersBySwitches([word], codes);
  if (letters.every((code, at) => code === codes[at])) return null;
  return () => {
    for (const { part, start } of places) changeLetters(part, letters.slice(start, start + part.to - part.from));
  };
}

/** A date or a number that somebody has typed, as the field wants it written; null for what it can't be sure to be one. */
function textInFormat(field: CComplexField, decimal: string): string | null {
  const { type, format } = inputOf(field) ?? {};
  const run = field.GetSeparateChar()?.GetRun();
  const text = field.GetFieldValueText().trim();
  if (!format || !run || !text) return null;
  const language = run.Get_CompiledPr(false).Lang.Val ?? englishUS;
  if (type === TextInputType.number) {
    const number = /\p{L}/u.test(text) ? null : numberIn(text, decimal);
    return number === null ? null : numberInPicture(number, format, decimal, language);
  }
  if (type !== TextInputType.date) return null;
  const asAsked = readDate(text, { format, language, calendar: c_oKweCalendarType.gregorian });
  return asAsked ? dateText(format, universalTime(asAsked), language) : typedDateIn(format, text, language);
}

/** What an empty field shows. */
const emptyValue = '\u2002'.repeat(5);

const inputOf = (field: CComplexField | null): FFTextInput | undefined =>
  field?.GetBeginChar()?.GetFFData()?.textInput ?? undefined;

/** What a field says that nobody has filled in. Where it is to be worked out, its settings have the formula in place of a text. */
function textOfUnfilled(field: CComplexField): string {
  const { type, default: text } = inputOf(field) ?? {};
  return (type !== TextInputType.calculated && text) || emptyValue;
}

/** Nobody fills it in: its form says so, or works it out. */
const isFieldFixed = (field: CComplexField): boolean =>
  field.GetBeginChar()?.GetFFData()?.enabled === false || field.calculationOfForm() !== null;

/** Gives a field a value, as far as it takes that; answers whether it now holds all of it. */
function fillField(field: CComplexField, value: unknown): boolean {
  const data = field.GetBeginChar()!.GetFFData()!;
  if (isFieldFixed(field)) return false;
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : '';
  if (field.isCheckBox()) {
    const isChecked = value === true || text === 'true';
    if (data.isCheckBoxChecked() !== isChecked) field.ToggleFormCheckBox();
    return true;
  }
  if (field.isPressed()) {
    const item = data.ddList?.list.indexOf(text) ?? -1;
    if (item >= 0)
      field.changeFormData(({ ddList }) => {
        ddList!.result = item;
      });
    return item >= 0 || text === field.choiceOfForm();
  }
  if (!field.GetSeparateChar()) return false;
  const most = data.textInput?.maxLength ?? 0;
  const fitting = most > 0 ? firstSigns(text, most) : text;
  field.replaceValue([field.valueRun(fitting || emptyValue)]);
  return fitting === text;
}

/** What a field without a name is called. */
const usualNameOf = (field: CComplexField): string =>
  field.isCheckBox() ? 'Check' : field.isPressed() ? 'Dropdown' : 'Text';

/** About as high as a line of text, in millimetres. */
const lineHeight = 5;

/** What a field shows itself stands at its middle, or at its end where it has none. */
const shownBy = (field: CComplexField): ParaFieldChar => (field.GetSeparateChar() ?? field.GetEndChar())!;

/** How far a point is from a box or a list; if asked, one in another line is out of reach. */
function distanceFrom(
  field: CComplexField,
  { Paragraph: paragraph, x, y, page }: ParagraphPoint,
  isInLine: boolean,
): number {
  const char = shownBy(field);
  if (char.GetParagraph() !== paragraph || char.GetPage() !== paragraph.GetAbsolutePage(page)) return Infinity;
  const { X, Y } = char.GetXY();
  const across = Math.max(Y - y, 0, y - Y - lineHeight);
  return isInLine && across > 0 ? Infinity : Math.hypot(Math.max(X - x, 0, x - X - char.GetWidth()), across);
}

/** Boxes and lists in the forms of older documents, which are fields: they answer as controls do. */
export const olderForms = methodsOf<CDocument>()({
  formFieldUnder(x: number, y: number, page: number): CComplexField | null {
    const place = this.paragraphUnder(x, y, page);
    const found = place?.Paragraph.getSearchPosByXY(place.x, place.y, place.page);
    const position = found?.isInText() ? found.getInTextPos() : null;
    const element = position && place!.Paragraph.GetNextRunElement(position);
    const field = element?.IsFieldChar() ? (element as ParaFieldChar).GetComplexField() : null;
    return field?.isPressed() ? field : null;
  },

  /** The box or the list under a point, or so near that a finger means it. */
  findFormFieldAt(x: number, y: number, page: number): CComplexField | null {
    const found = this.formFieldUnder(x, y, page);
    if (found || !global_mouseEvent.isFinger) return found;
    return this.findNearest(x, y, page, this.paragraphUnder(x, y, page), function* (place, isInLine) {
      for (const field of place.Paragraph.GetAllFields())
        if (field.isPressed()) yield [field, distanceFrom(field, place, isInLine)];
    });
  },

  /** The fields that hold the cursor, or both ends of the selection: the outermost comes first. */
  getFieldsAtCursor(): CComplexFieldStatePos[] {
    if (!this.IsSelectionUse()) return this.GetCurrentParagraph(true)?.GetCurrentComplexFields() ?? [];
    const [first = [], second = []] = (this.getSelectedEnds() ?? []).map(({ paragraph, position }) =>
      paragraph.GetComplexFieldsByPos(position),
    );
    return first.filter((one) => second.some(({ ComplexField }) => ComplexField === one.ComplexField));
  },

  /** The box or the list that has the cursor. */
  getCurrentFormField(): CComplexField | null {
    const found = this.getFieldsAtCursor().find(({ ComplexField: field }) => field?.isPressed());
    return found?.ComplexField ?? null;
  },

  /** Checks a box, or asks for an item of a list. */
  useFormField(field: CComplexField, isByKey = false): boolean {
    if (field.isCheckBox()) return this.changeFormField(field, () => field.ToggleFormCheckBox());
    const { ddList } = field.GetBeginChar()?.GetFFData() ?? {};
    if (!ddList || !this.canChangeFormField(field)) return false;
    field.MoveCursorToChar(field.GetBeginChar(), false);
    this.UpdateSelection();
    const char = shownBy(field);
    const { X, Y } = char.GetXY();
    const box = this.boxInWindow({
      X,
      Y,
      W: char.GetWidth(),
      H: lineHeight,
      Page: char.GetPage(),
      Transform: char.GetParagraph()?.Get_ParentTextTransform() ?? null,
    });
    const request: FieldChoiceRequest = {
      field,
      items: ddList.list,
      current: ddList.result ?? ddList.default ?? 0,
      isByKey,
    };
    if (box) editor?.sendEvent('kwe_onShowFormFieldItems', request, box);
    return true;
  },

  chooseFieldItem(field: CComplexField, index: number): boolean {
    const choices = field.GetBeginChar()?.GetFFData()?.ddList;
    if (!field.IsValid() || choices?.list[index] === undefined) return false;
    const choose = (data: FFData): void => {
      data.ddList!.result = index;
    };
    return this.changeFormField(field, () => field.changeFormData(choose));
  },

  changeFormField(field: CComplexField, change: () => void): boolean {
    return this.edit(historydescription_Document_EditComplexFieldInstruction, change, undefined, {
      elements: this.elementsOfField(field),
    });
  },
  canChangeFormField(field: CComplexField): boolean {
    return this.CanPerformAction(false, changestype_Paragraph_Content, { Elements: this.elementsOfField(field) }, true);
  },
  elementsOfField(field: CComplexField): readonly object[] {
    return [field.GetBeginChar()?.GetRun() ?? field];
  },

  // For those who read and fill them from elsewhere

  /**
   * All of them in reading order, each with a name that no other has: copies of a field are called like it, and only the first
   * of them keeps that name as it is.
   */
  getNamedFormFields(): [name: string, field: CComplexField][] {
    const paragraphs = this.getParagraphsOfAllTexts({ All: true });
    const isOfForm = (field: CComplexField): boolean =>
      field.isPressed() || field.CheckType(fieldtype_FORMTEXT) || field.calculationOfForm() !== null;
    const fields = [...new Set(paragraphs.flatMap((paragraph) => paragraph.GetAllFields()))].filter(
      (field) => field.GetBeginChar()?.GetFFData() && isOfForm(field),
    );
    const names = fields.map((field) => field.GetBeginChar()!.GetFFData()!.name || usualNameOf(field));
    const free = new Set(names);
    const taken = new Set([...names, ...this.FormsManager.GetAllForms().map((form) => form.GetValueKey())]);
    for (const form of this.FormsManager.GetAllForms()) free.delete(form.GetValueKey() ?? '');
    return fields.map((field, index) => {
      const own = names[index]!;
      if (free.delete(own)) return [own, field];
      let count = 2;
      while (taken.has(`${own} ${count}`)) count++;
      taken.add(`${own} ${count}`);
      return [`${own} ${count}`, field];
    });
  },

  describeFormFields(): FormData[] {
    return this.getNamedFormFields().map(([key, field]) => {
      const data = field.GetBeginChar()!.GetFFData()!;
      const lock = isFieldFixed(field) && { isLocked: true as const };
      const own = { key, tag: '', role: undefined, roleColor: undefined, ...lock };
      if (field.isCheckBox())
        return { ...own, type: 'checkBox', value: data.isCheckBoxChecked(), options: [true, false], label: '' };
      const choice = field.choiceOfForm();
      if (choice === null) return { ...own, type: 'text', value: field.GetFieldValueText().trim() };
      const options = data.ddList!.list.map((value) => ({ value, label: value }));
      return { ...own, type: 'dropDownList', value: choice, options };
    });
  },

  elementsOfFormFields(): readonly object[] {
    return this.getNamedFormFields().flatMap(([, field]) => this.elementsOfField(field));
  },

  /** Gives the fields of these names a value, as far as they take it; answers the names of those that do not take all of it. */
  fillFormFields(entries: readonly (GivenFormValue | null)[]): string[] {
    const refused: string[] = [];
    const fields = new Map(this.getNamedFormFields());
    for (const { key, value } of entries.filter((entry) => entry !== null)) {
      const field = typeof key === 'string' ? fields.get(key) : undefined;
      const isMeant = field && this.FormsManager.GetAllFormsByKey(key as string).length === 0;
      if (isMeant && !fillField(field, value)) refused.push(key as string);
    }
    return refused;
  },

  /** The field says again what it did before anybody filled it in. */
  clearFormField(field: CComplexField): void {
    if (field.isPressed())
      field.changeFormData(({ checkBox, ddList }) => {
        if (checkBox) checkBox.checked = undefined;
        if (ddList) ddList.result = undefined;
      });
    else if (field.GetSeparateChar()) {
      const text = textOfUnfilled(field);
      if (field.GetFieldValueText() !== text) field.replaceValue([field.valueRun(text)]);
    }
  },

  // Text fields

  /** The text field that has the cursor. */
  getCurrentTextField(): CComplexField | null {
    const isText = (one: CComplexFieldStatePos): boolean =>
      !one.IsFieldCode() && one.ComplexField?.CheckType(fieldtype_FORMTEXT) === true;
    return this.getFieldsAtCursor().findLast(isText)?.ComplexField ?? null;
  },
  /** The cursor may have left a text field: a date or a number that was typed there takes the format of the field. */
  followTextField(): void {
    const { field: left } = this.entered;
    const field = this.CanEdit() ? null : this.getCurrentTextField();
    if (field === (left?.field ?? null)) return;
    this.entered.field = field && { field, text: field.GetFieldValueText() };
    if (left) this.formatTextField(left);
  },
  formatTextField({ field, text }: EnteredField): void {
    if (!field.IsValid() || field.GetFieldValueText() === text) return;
    const shown = textInFormat(field, this.GetDecimalSymbol());
    const isOther = shown !== null && shown !== field.GetFieldValueText();
    const change = isOther ? () => field.replaceValue([field.valueRun(shown)]) : changeOfLetters(field);
    if (change) this.keepingDocumentState(() => this.changeFormField(field, change));
  },
  isInNumberField(): boolean {
    return inputOf(this.getCurrentTextField())?.type === TextInputType.number;
  },

  /** What is written into a field takes the place of what stands there; an empty one holds blanks, to be seen. */
  enterTextField(field: CComplexField): void {
    if (field.GetFieldValueText()) field.SelectFieldValue();
    else field.MoveCursorToChar(field.GetSeparateChar() ?? field.GetBeginChar(), true);
  },
  /** A press behind the end of a line means the field that stands there last. */
  getFieldBeforeCursor(): CComplexField | null {
    const paragraph = this.GetCurrentParagraph(true);
    const cursor = paragraph?.Get_ParaContentPos();
    if (!paragraph || !cursor) return null;
    const isRightBefore = (field: CComplexField): boolean => {
      const isFilledIn = field.CheckType(fieldtype_FORMTEXT) || field.choiceOfForm() !== null;
      const run = isFilledIn ? field.GetEndChar()?.GetRun() : null;
      const end = run && paragraph.Get_PosByElement(run);
      return Boolean(end && end.Compare(cursor) <= 0 && !paragraph.textOfRange(end, cursor).trim());
    };
    return paragraph.GetAllFields().findLast(isRightBefore) ?? null;
  },
  /** Somebody has pressed on a field that waits to be filled in, or beside it. */
  enterEmptyField(): void {
    if (this.CanEdit() || !this.IsSelectionEmpty()) return;
    const field = this.getCurrentTextField() ?? this.getFieldBeforeCursor();
    if (field?.isPressed()) this.press.isAnswered = this.useFormField(field);
    if (!field || field.isPressed() || field.GetFieldValueText().trim()) return;
    this.enterTextField(field);
    this.UpdateSelection();
  },
  /** An empty field is selected, to be filled in. */
  isAtEmptyField(): boolean {
    const field = this.CanEdit() ? null : this.getCurrentTextField();
    return field !== null && !field.GetFieldValueText().trim();
  },
  /** All has been taken out of a field: it says again what it did at first, and people find it by that. */
  keepFieldVisible(): void {
    const field = this.CanEdit() ? null : this.getCurrentTextField();
    if (!field || field.GetFieldValueText()) return;
    this.onTarget('EnterText', textOfUnfilled(field));
    field.SelectFieldValue();
  },

  /** As much of a typed text as the field at the cursor has room for. */
  fitTextField(value: TypedText): TypedText {
    const field = this.getCurrentTextField();
    const most = inputOf(field)?.maxLength ?? 0;
    if (!field || most <= 0) return value;
    const selected = this.IsSelectionUse() ? [...(this.GetSelectedText(false) ?? '')].length : 0;
    const room = most - [...field.GetFieldValueText()].length + selected;
    return [...lettersOf(value)].slice(0, Math.max(0, room)).join('');
  },
  getLimitedField(): LimitedText | null {
    const field = this.getCurrentTextField();
    const most = inputOf(field)?.maxLength ?? 0;
    return field && most > 0 ? { text: field.GetFieldValueText(), most, isTaken: () => true } : null;
  },
  isTextFieldTooLong(): boolean {
    const field = this.getCurrentTextField();
    const most = inputOf(field)?.maxLength ?? 0;
    return most > 0 && [...field!.GetFieldValueText()].length > most;
  },
});
