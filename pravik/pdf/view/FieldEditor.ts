import { FORMS_TRIGGERS_TYPES } from '../../common/base/codes/pdf.ts';
import { align_Center, align_Right } from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { packNumber } from '../../common/text/signs.ts';
import { isOfInputMethod } from '../../common/view/input/keyboardElements.ts';
import { isCtrlOrCommand } from '../../common/view/pointer/events.ts';
import { viewId } from '../../word/view/CEditorPage.ts';
import { type CBaseField, fieldFlags } from '../fields/CBaseField.ts';
import { typedValue } from '../fields/formatFunctions.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** The size of letters where the field leaves it open, as a part of its height, and the largest one, in points. */
const letterPart = 0.65;
const largestLetters = 12;

/** The least size of letters that are typed on a phone, and the room beside them, in pixels. */
const typedLetters = 16;
const marginLeft = 12;

function lettersOf({ record }: CBaseField): number {
  const [, top, , bottom] = record!.rect;
  return record!.fontSize || Math.min(largestLetters, (bottom - top) * letterPart);
}

/** A text that is so many times wider than its field in the browser's letters is so in others, too. */
const surelyWider = 1.2;

/** Keys that choose another one of several radio buttons. */
const steps: Readonly<Record<string, number | undefined>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
};

/** What is ticked, rather than written. */
export const isBox = ({ kind }: CBaseField): boolean => kind === 'check' || kind === 'radio';

const entered = (control: Control): string =>
  control instanceof HTMLSelectElement
    ? Array.from(control.selectedOptions, (option) => option.value).join('\n')
    : control.value;

const has = (field: CBaseField, flag: number): boolean => ((field.record?.flags ?? 0) & flag) !== 0;

/** A control of the browser over the field that is being filled in. */
export class FieldEditor {
  private control: Control | null = null;
  private field: CBaseField | null = null;
  private page = 0;
  /** What the document has of it. */
  private given = '';

  constructor(private readonly document: CPDFDoc) {}

  /** Begins with a field. A box that is pressed is ticked at once; one that is reached otherwise waits for the space bar. */
  open(field: CBaseField, page: number, isPressed = false): void {
    this.close(true);
    this.document.lastField = field;
    if (isPressed && isBox(field)) {
      this.tick(field);
      return;
    }
    const parent = document.getElementById(viewId);
    if (!parent) return;
    if (!isBox(field)) this.zoomIn(field, page);
    this.field = field;
    this.page = page;
    const control = this.makeControl(field);
    this.control = control;
    this.given = entered(control);
    control.className = 'pdf-field';
    control.setAttribute('aria-label', field.record!.label);
    control.addEventListener('keydown', (event) => this.onKey(event as KeyboardEvent));
    control.addEventListener('blur', () => this.control === control && this.close(true));
    parent.append(control);
    this.takeKeys(false);
    this.follow();
    control.focus({ preventScroll: true });
    if (this.isWriting) (control as HTMLInputElement).select();
  }

  private tick(field: CBaseField): void {
    const { exportValue } = field.record!;
    const isTicked = field.value === exportValue;
    // One of several stays chosen.
    if (!isTicked || field.kind === 'check') this.document.fillField(field, isTicked ? '' : exportValue);
  }

  /** Gives the keys back to the document, or takes them from it. */
  private takeKeys(isBack: boolean, isFocused = false): void {
    this.document.DrawingDocument?.m_oWordControl.m_oApi.kwe_enableKeyEvents(isBack, isFocused);
  }

  private get isOnPhone(): boolean {
    return this.document.DrawingDocument?.m_oWordControl.m_oApi.isMobileVersion === true;
  }

  /** On a phone, what is typed is as large as the keyboard's own letters: browsers would zoom by themselves. */
  private zoomIn(field: CBaseField, page: number): void {
    const view = this.document.DrawingDocument?.m_oWordControl;
    if (!view || !this.isOnPhone) return;
    const letters = lettersOf(field) * view.map.scale * g_dKoef_pt_to_mm;
    if (letters >= typedLetters) return;
    const larger = typedLetters / letters;
    const [left, top, right] = field.record!.rect;
    const box = view.visibleBox();
    const place = { X: left * g_dKoef_pt_to_mm, Y: top * g_dKoef_pt_to_mm, Page: page };
    // Where there is room for all of the field, it doesn't move away from what stands before it.
    const width = (right - left) * g_dKoef_pt_to_mm * view.map.scale * larger;
    const before = Math.min(view.toWindow(place.X, place.Y, page).X, box.right - marginLeft - width);
    const point = { X: Math.max(box.left + marginLeft, before), Y: box.top + (box.bottom - box.top) / 4 };
    view.zoomAt(view.m_nZoomValue * larger, point, place);
  }

  /** On a phone, what the page says beside the field may be out of view. */
  private hintFor({ record }: CBaseField): string {
    return this.isOnPhone && record!.label !== record!.name ? record!.label : '';
  }

  private makeControl(field: CBaseField): Control {
    const { record, value } = field;
    const isButton = field.kind === 'button';
    if (isBox(field) || isButton) {
      // The page shows the tick and the button; this is what keys and readers of the screen find there.
      const control = document.createElement('input');
      control.type = isButton ? 'button' : field.kind === 'check' ? 'checkbox' : 'radio';
      control.checked = value === record!.exportValue;
      const look = { appearance: 'none', margin: '0', border: '0', background: 'none', outline: '2px solid #2a6fdb' };
      Object.assign(control.style, look);
      if (isButton) control.addEventListener('click', () => void this.document.pressButton(field));
      else control.addEventListener('change', () => this.tick(field));
      return control;
    }
    if (field.kind === 'text') {
      const isLong = has(field, fieldFlags.multiline);
      const control = document.createElement(isLong ? 'textarea' : 'input');
      if (control instanceof HTMLInputElement) control.type = has(field, fieldFlags.password) ? 'password' : 'text';
      if (record!.maxLength > 0) {
        control.maxLength = record!.maxLength;
        control.addEventListener('beforeinput', (event) => this.fitInto(control, event as InputEvent));
      }
      control.spellcheck = !field.isNotSpellChecked;
      control.autocomplete = 'off';
      control.placeholder = this.hintFor(field);
      control.value = typedValue(field.getCalls(FORMS_TRIGGERS_TYPES.Keystroke), value);
      return control;
    }
    // What can be typed, too, comes with a list of hints.
    if (field.kind === 'combo' && has(field, fieldFlags.editable)) {
      const control = document.createElement('input');
      const hints = document.createElement('datalist');
      hints.id = 'pdf-field-hints';
      hints.append(...record!.options.map((option) => new Option(option)));
      control.append(hints);
      control.setAttribute('list', hints.id);
      control.value = value;
      return control;
    }
    const control = document.createElement('select');
    if (field.kind === 'list') {
      const chosen = value.split('\n');
      control.multiple = has(field, fieldFlags.multiSelect);
      // All of it is seen, as on the page.
      control.size = Math.max(2, record!.options.length);
      control.append(...record!.options.map((option) => new Option(option, option, false, chosen.includes(option))));
      // Keys go on to the next choice.
      if (!control.multiple) control.addEventListener('click', () => this.close(true));
      return control;
    }
    const isListed = record!.options.includes(value);
    for (const option of isListed ? record!.options : ['', ...record!.options])
      control.append(new Option(option || this.hintFor(field), option));
    control.value = isListed ? value : '';
    // Keys go through the choices one by one, a pointer takes one of them.
    let isByKeys = false;
    control.addEventListener('keydown', () => {
      isByKeys = true;
    });
    control.addEventListener('pointerdown', () => {
      isByKeys = false;
    });
    control.addEventListener('change', () => {
      if (isByKeys) this.give();
      else this.close(true);
    });
    return control;
  }

  /** Browsers would cut off what is too long: a number loses its blanks instead, and anything else stays out. */
  private fitInto(control: HTMLInputElement | HTMLTextAreaElement, event: InputEvent): void {
    const { data, inputType } = event;
    const { value, maxLength } = control;
    const [start, end] = [control.selectionStart ?? 0, control.selectionEnd ?? 0];
    const room = maxLength - value.length + end - start;
    if (!data || data.length <= room) return;
    // Letters may belong to words, whose blanks stay.
    if (inputType === 'insertText' && /^\d$/.test(data)) {
      const before = value.slice(0, start) + data;
      const whole = packNumber(before + value.slice(end));
      if (whole.length > maxLength) return;
      event.preventDefault();
      control.value = whole;
      control.setSelectionRange(packNumber(before).length, packNumber(before).length);
      return;
    }
    if (!/^insertFrom(?:Paste|Drop)$/.test(inputType)) return;
    event.preventDefault();
    const packed = packNumber(data.trim());
    if (packed.length <= room) control.setRangeText(packed, start, end, 'end');
    else editor?.sendEvent('kwe_onPdfFieldRefused', 'format', data);
  }

  private onKey(event: KeyboardEvent): void {
    // Shortcuts save and print from here, too.
    if (!isCtrlOrCommand(event)) event.stopPropagation();
    if (isOfInputMethod(event)) return;
    const { field, control } = this;
    const { key, shiftKey } = event;
    const step = steps[key];
    if (field?.kind === 'radio' && step) {
      event.preventDefault();
      const group = this.document.radioButtonsWith(field);
      const next = group.at((group.indexOf(field) + step) % group.length)!;
      this.tick(next);
      this.document.goToField(next);
      return;
    }
    // Where a button has the keys, it is pressed.
    const isDone = key === 'Enter' && field?.kind !== 'button' && !(control instanceof HTMLTextAreaElement);
    if (!field || !(isDone || key === 'Tab' || key === 'Escape')) return;
    event.preventDefault();
    this.document.lastField = field;
    if (key === 'Tab') this.document.MoveToFillingForm(!shiftKey);
    else this.close(isDone);
  }

  get isOpen(): boolean {
    return this.control !== null;
  }
  /** Letters go into the field, rather than a choice. */
  get isWriting(): boolean {
    const isChoice = this.control instanceof HTMLSelectElement || this.field?.kind === 'button';
    return this.field !== null && !isBox(this.field) && !isChoice;
  }

  /** Ends the work on the field, and keeps what was entered if wanted. Answers whether the field takes it. */
  close(isKept: boolean): boolean {
    const { control, field } = this;
    if (!control || !field) return true;
    const isCut = isKept && this.isChanged && this.isCutOff(field, control);
    this.control = null;
    this.field = null;
    // On a phone that would keep the keyboard up.
    const hasFocus = document.activeElement === control && !this.isOnPhone;
    // Not every browser says that what is removed has lost the keyboard.
    control.blur();
    control.remove();
    this.takeKeys(true, hasFocus);
    const isTaken = !isKept || this.fill(field, control);
    if (isTaken && isCut) editor?.sendEvent('kwe_onPdfFieldCutOff');
    return isTaken;
  }

  /** Whether the page surely shows a part only of what is entered: letters differ a little from those of the browser. */
  private isCutOff(field: CBaseField, control: Control): boolean {
    const { fontSize, rect, maxLength } = field.record!;
    const view = this.document.DrawingDocument?.m_oWordControl;
    if (!view || !this.isWriting || !fontSize || maxLength > 0 || has(field, fieldFlags.password)) return false;
    const scale = view.map.scale * g_dKoef_pt_to_mm;
    const [width, height] = [(rect[2] - rect[0]) * scale, (rect[3] - rect[1]) * scale];
    // On turned pages, lines run downwards.
    if (!(control instanceof HTMLTextAreaElement)) return width > height && control.scrollWidth > surelyWider * width;
    return control.offsetWidth > width - 1 && control.scrollHeight > height + fontSize * scale;
  }

  /** Something is entered that the document does not have yet. */
  get isChanged(): boolean {
    return this.control !== null && entered(this.control) !== this.given;
  }

  /** Gives the document what is entered so far: the person goes on. */
  give(): void {
    if (this.control && this.field) this.fill(this.field, this.control);
  }

  private fill(field: CBaseField, control: Control): boolean {
    const value = entered(control);
    if (isBox(field) || value === this.given) return true;
    const refusal = this.document.fillField(field, value);
    if (refusal) editor?.sendEvent('kwe_onPdfFieldRefused', refusal, value);
    else this.given = value;
    return refusal === null;
  }

  /** Stays over the field while pages move. */
  follow(): void {
    const { control, field, page, document } = this;
    const view = document.DrawingDocument?.m_oWordControl;
    const corner = view?.cornerOf(page);
    if (!control || !field || !view || !corner) return;
    const scale = view.map.scale * g_dKoef_pt_to_mm;
    const [left, top, right, bottom] = field.record!.rect;
    const height = (bottom - top) * scale;
    const letters = lettersOf(field);
    const start = corner.left + left * scale;
    // If it reached out of the window, browsers would push the pages aside to show what is typed at its end.
    const room = Math.max(typedLetters, control.parentElement!.clientWidth - start);
    Object.assign(control.style, {
      position: 'absolute',
      // As the page, also in a dark interface.
      colorScheme: 'light',
      color: 'fieldtext',
      // Phones may have the text input over the pages.
      zIndex: '11',
      left: `${start}px`,
      top: `${corner.top + top * scale}px`,
      width: `${Math.min((right - left) * scale, room)}px`,
      height: `${height}px`,
      fontSize: `${letters * scale}px`,
      textAlign: field.alignment === align_Center ? 'center' : field.alignment === align_Right ? 'right' : 'left',
    });
  }
}
