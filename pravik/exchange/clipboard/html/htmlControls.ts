/*
 * Turns elements with the attributes of check boxes and dates into inline content controls while
 * pasted HTML is read. The attributes become a record of properties first; then the control is put
 * into the current paragraph, and the children are read with it as the current control. That state
 * lies on the processor, shared with the methods that read text, so it is set before the children
 * and cleared after them.
 */
import { c_oKweCalendarType as calendars } from '../../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_oLcidNameToIdMap } from '../../../common/numbers/cultureTable.ts';
import { CInlineLevelSdt } from '../../../word/controls/CInlineLevelSdt.ts';
import { CSdtCheckBoxPr, CSdtDatePickerPr } from '../../../word/controls/sdtRecords.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import type { NodePlace } from './htmlText.ts';

/**
 * The keys must be in small letters, as the lookup lowers the name it is given: "Hijri" finds
 * "hijri".
 */
const calendarNames: Readonly<Record<string, number | undefined>> = {
  gregorian: calendars.gregorian,
  gregorianme: calendars.gregorianMeFrench,
  gregorianarabic: calendars.gregorianArabic,
  hijri: calendars.hijri,
  hebrew: calendars.hebrew,
  taiwan: calendars.taiwan,
  japan: calendars.japan,
  thai: calendars.thai,
  korea: calendars.korea,
  saka: calendars.saka,
  gregorianusfr: calendars.gregorianXlitEnglish,
  gregorianusfrench: calendars.gregorianXlitFrench,
};

/**
 * An unknown name gives the Gregorian calendar and no error.
 */
export const _getCalendarType = (name: string): number => calendarNames[name.toLowerCase()] ?? calendars.gregorian;

/** The signs of forms, where a box names none of its own. */
const formSigns = {
  font: 'Segoe UI Symbol',
  box: { checked: 0x2611, unchecked: 0x2610 },
  radio: { checked: 0x25c9, unchecked: 0x25cb },
} as const;

/**
 * What the attributes leave out keeps the value that the new record came with, unless the box is
 * one of a form: then the usual signs and font are filled in. Only "t" counts as checked.
 */
export function _createCheckBoxPr(node: Element, codeOf: (symbol: string) => number, isForm = false): CSdtCheckBoxPr {
  const properties = new CSdtCheckBoxPr();
  const attribute = (name: string): string => node.getAttribute(name) ?? '';
  properties.Checked = attribute('checkboxischecked') === 't';
  if (attribute('groupkey')) properties.GroupKey = attribute('groupkey');
  // Must come after the group key is read, as a box with a key is one of a radio group and gets
  // round signs.
  const signs = properties.GroupKey ? formSigns.radio : formSigns.box;
  const checkedFont = attribute('checkboxfontchecked') || (isForm && formSigns.font);
  const uncheckedFont = attribute('checkboxfontunchecked') || (isForm && formSigns.font);
  if (checkedFont) properties.CheckedFont = checkedFont;
  if (uncheckedFont) properties.UncheckedFont = uncheckedFont;
  const [checked, unchecked] = [attribute('checkboxvaluechecked'), attribute('checkboxvalueunchecked')];
  // A sign that is named goes before the usual one. A form box without a key and without signs
  // gets 0x2611 and 0x2610.
  if (checked) properties.CheckedSymbol = codeOf(checked);
  else if (isForm) properties.CheckedSymbol = signs.checked;
  if (unchecked) properties.UncheckedSymbol = codeOf(unchecked);
  else if (isForm) properties.UncheckedSymbol = signs.unchecked;
  return properties;
}

/** Languages are written in letters of any size: "EN-GB". */
const languageOf = (written: string | null): number | undefined =>
  written
    ? Object.entries(g_oLcidNameToIdMap).find(([name]) => name.toLowerCase() === written.toLowerCase())?.[1]
    : undefined;

/**
 * A bare day gets a time, so "2024-05-01" is set as "2024-05-01T00:00:00Z"; a date written
 * otherwise is passed on as it is, and an empty one as null. A language that the table lacks
 * leaves LangId alone.
 */
export function _createDatePickerPr(node: Element): { pr: CSdtDatePickerPr; hasDate: boolean } {
  const pr = new CSdtDatePickerPr();
  const date = node.getAttribute('date');
  const format = node.getAttribute('dateformat');
  const language = languageOf(node.getAttribute('lang'));
  const calendar = node.getAttribute('calendartype');
  // Files have days with a time.
  pr.SetFullDate(date?.replace(/^\d{4}-\d\d-\d\d$/, '$&T00:00:00Z') || null);
  if (format) pr.DateFormat = format;
  if (language !== undefined) pr.LangId = language;
  if (calendar) pr.Calendar = _getCalendarType(calendar);
  return { pr, hasDate: Boolean(date) };
}

/** Symbols are written as the numbers of letters, or as the letters. */
const codeOfSymbol = (symbol: string): number =>
  /^[\da-f]{4,5}$/i.test(symbol) ? Number.parseInt(symbol, 16) : (symbol.codePointAt(0) ?? 0);

/** Content controls within a line: boxes to check and dates. The text of others stands free. */
export const htmlControls = methodsOf<PasteProcessor>()({
  // Answers true when the element and its children have been read here, and false when nothing was
  // done with it.
  readControl(node: HTMLElement, place: NodePlace): boolean {
    const isCheckBox = node.getAttribute('checkbox') === 't';
    const isDate = node.hasAttribute('calendartype') || node.hasAttribute('dateformat');
    // Controls are not put into one another: while one is being read, those within it are refused,
    // and their text goes into the outer one.
    if (this.isPresentation || this.curControl || !(isCheckBox || isDate)) return false;
    const control = new CInlineLevelSdt();
    // The sign may be written as "2612", read as the hexadecimal 0x2612, or as the letter itself,
    // whose code point is the same number.
    if (isCheckBox) control.Pr.CheckBox = _createCheckBoxPr(node, codeOfSymbol);
    else control.Pr.Date = _createDatePickerPr(node).pr;
    // One around a paragraph stands in it here; one around several has no place.
    const [block, ...others] = Array.from(node.children).filter((child) => this._IsBlockElem(child)) as HTMLElement[];
    // This has to come before the first change to the paragraph, so that a refused element leaves
    // no trace.
    if (others.length) return false;
    if (block) this.endParagraph();
    this._Decide_AddParagraph(block ?? node.parentElement ?? node, place);
    const paragraph = this.oCurPar!;
    this._CommitElemToParagraph(control);
    // Without a run or link to continue, the text of the control begins anew and doesn't join what
    // stood before it. The run is dropped again afterwards, so that later text stays outside.
    this.oCurRun = null;
    this.curLink = null;
    this.curControl = control;
    this.readChildren(block ?? node, place);
    this.curControl = null;
    this.oCurRun = null;
    // A control that got nothing from its children still receives a run, so it is not left without
    // content.
    if (control.Content.length === 0) control.AddToContent(0, paragraph.createRun());
    if (block) this.endParagraph();
    return true;
  },
});
