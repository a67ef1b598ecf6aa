/*
 * Holds what one place of a form has now: value, alignment, spelling, actions and pictures. Its
 * setters record a change in the history and then apply it; undo and redo apply values without
 * recording them again. Reading takes the file's record and keeps a snapshot, against which later
 * changes are told, and writing sends the present state as a command. Scripts are never run: calls
 * of standard functions are read out of their text, and calculations go through the document's
 * queue of actions.
 */
import {
  historyitem_PdfField_Align,
  historyitem_PdfField_DoNotSpellCheck,
  historyitem_PdfField_Value,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Pdf_Field } from '../../common/base/codes/objectTypes.ts';
import { ACTIONS_TYPES, FORMS_TRIGGERS_TYPES } from '../../common/base/codes/pdf.ts';
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { bool, long, text } from '../../common/base/records/kinds.ts';
import { CBaseFormatObject } from '../../common/format/base/CBaseObject.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { FieldScripts, FieldState, PdfField } from '../library/types.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { FieldAction, QueuedAction } from './ActionsQueue.ts';
import { type Calculation, readCalculation } from './calculations.ts';
import { CChangesPDFAnnotActions, CChangesPDFPushbuttonImage } from './fieldChanges.ts';
import { showValue, valueInFile } from './formatFunctions.ts';
import { readCalls, type ScriptCall } from './scriptCalls.ts';

const noLayout = { noLayout: true };
/**
 * Undo and redo go through `takeValue`, as `SetValue` would record yet another change. A missing
 * value counts as empty.
 */
const CChangesPDFFieldValue = propertyChange(
  historyitem_PdfField_Value,
  text,
  (field: CBaseField, value) => field.takeValue(value ?? ''),
  noLayout,
);
const CChangesPDFFieldAlign = propertyChange(
  historyitem_PdfField_Align,
  long,
  (field: CBaseField, value) => field.takeAlign(value ?? align_Left),
  noLayout,
);
const CChangesPDFFieldSpelling = propertyChange(
  historyitem_PdfField_DoNotSpellCheck,
  bool,
  (field: CBaseField, value) => {
    field.isNotSpellChecked = value ?? false;
  },
  noLayout,
);

/** Bits of a field's flags. */
export const fieldFlags = {
  readOnly: 1,
  required: 1 << 1,
  multiline: 1 << 12,
  password: 1 << 13,
  editable: 1 << 18,
  multiSelect: 1 << 21,
  doNotSpellCheck: 1 << 22,
} as const;

/** The keys under which files have the actions of fields. */
const scriptKeys: Readonly<Record<number, string>> = {
  [FORMS_TRIGGERS_TYPES.Keystroke]: 'K',
  [FORMS_TRIGGERS_TYPES.Format]: 'F',
  [FORMS_TRIGGERS_TYPES.Validate]: 'V',
  [FORMS_TRIGGERS_TYPES.Calculate]: 'C',
};

/** As files number them. */
const alignments: readonly number[] = [align_Left, align_Center, align_Right];

/**
 * The scripts of a record come by name, but are kept by the number of their trigger.
 */
const triggers: Readonly<Record<keyof FieldScripts, number>> = {
  keystroke: FORMS_TRIGGERS_TYPES.Keystroke,
  format: FORMS_TRIGGERS_TYPES.Format,
  validate: FORMS_TRIGGERS_TYPES.Validate,
  calculate: FORMS_TRIGGERS_TYPES.Calculate,
};

/** A place on a page that is filled in. Several places of one name show one value. */
export class CBaseField extends CBaseFormatObject {
  /** What the file says of it. */
  record: PdfField | null = null;
  source: PdfSource | null = null;
  document: CPDFDoc | null = null;
  /** Empty in boxes that are not ticked. All buttons of a group know which one is chosen. */
  value = '';
  /** What the file has for the words that people choose from, once a sum is made of it. */
  codes: readonly string[] = [];
  /** A `align_` number. */
  alignment: number = align_Left;
  isNotSpellChecked = false;
  /**
   * A trigger without actions has no entry at all; `takeActions` deletes it rather than keep an
   * empty list.
   */
  private readonly triggers = new Map<number, { Actions: readonly FieldAction[] }>();
  /** The names of pictures, by `APPEARANCE_TYPES`. */
  readonly images = new Map<number, string>();
  /** Triggers that the file does not have like this. */
  readonly changedTriggers = new Set<number>();

  override getObjectType(): number {
    return historyitem_type_Pdf_Field;
  }

  /**
   * Must come before `write` and `scriptValue`, which need the record. The order inside matters:
   * scripts first, then the value, then the snapshot.
   */
  read(record: PdfField, source: PdfSource, document: CPDFDoc): void {
    this.record = record;
    this.source = source;
    this.document = document;
    // A number outside the list means left.
    this.alignment = alignments[record.alignment] ?? align_Left;
    this.isNotSpellChecked = (record.flags & fieldFlags.doNotSpellCheck) !== 0;
    // Goes straight into the map, since `SetActions` would mark the triggers as changed and record
    // them in the history.
    for (const [name, script] of Object.entries(record.scripts))
      this.triggers.set(triggers[name as keyof FieldScripts], {
        Actions: [{ S: ACTIONS_TYPES.JavaScript, JS: script }],
      });
    // How the file's value is read depends on the keystroke calls, so the scripts have to be known
    // by now.
    this.value = valueInFile(this.getCalls(FORMS_TRIGGERS_TYPES.Keystroke), record.value);
    // Taken last, so that nothing set above counts as a change.
    this.first = JSON.stringify(this.state);
  }

  private first = '';
  /**
   * Both what is written and what `isChanged` compares. As it includes the shown text, a format
   * that alters the look counts as well.
   */
  get state(): FieldState {
    const { value, shown, alignment, isNotSpellChecked } = this;
    // The spelling bit is taken out and set again from the present choice: flags of 4194306, which
    // are 2 and 1 << 22, become 2 once spelling is checked.
    const flags = (this.record?.flags ?? 0) & ~fieldFlags.doNotSpellCheck;
    return {
      value,
      shown,
      alignment: Math.max(0, alignments.indexOf(alignment)),
      flags: flags | (isNotSpellChecked ? fieldFlags.doNotSpellCheck : 0),
    };
  }
  /** The file has another value, or other actions. */
  get isChanged(): boolean {
    // A value that is set back to the first one is no change, while a trigger stays changed once
    // it was touched.
    return this.changedTriggers.size > 0 || JSON.stringify(this.state) !== this.first;
  }
  /**
   * Whoever reads the command must take the parts in just this order and width. The scripts come
   * last, after their number, as pairs of key and text.
   */
  write(memory: CMemory): void {
    const { value, shown, alignment, flags } = this.state;
    memory.WriteByte(PdfCommandType.setField);
    memory.WriteLong(this.record!.index);
    memory.WriteString(value);
    memory.WriteString(shown);
    memory.WriteByte(alignment);
    memory.WriteLong(flags);
    // Object keys are strings, hence `Number`. A trigger without a key in `scriptKeys` is not
    // written.
    const changed = Object.entries(scriptKeys).filter(([type]) => this.changedTriggers.has(Number(type)));
    memory.WriteByte(changed.length);
    for (const [type, key] of changed) {
      // A trigger that was removed is written as an empty text under its key.
      const { Actions: actions = [] } = this.GetTrigger(Number(type)) ?? {};
      memory.WriteString(key);
      memory.WriteString(actions.map(({ JS }) => JS).join('\n'));
    }
  }

  GetDocument(): CPDFDoc | null {
    return this.document;
  }
  GetFullName(): string {
    return this.record?.name ?? '';
  }
  IsWidget(): boolean {
    return this.record !== null;
  }
  /** Fields that only hold others are not among those that are known. */
  IsAllKidsWidgets(): boolean {
    return this.IsWidget();
  }
  get kind(): PdfField['kind'] {
    return this.record?.kind ?? 'text';
  }
  get isReadOnly(): boolean {
    return ((this.record?.flags ?? 0) & fieldFlags.readOnly) !== 0;
  }

  // Values

  SetValue(value: string): void {
    // An equal value leaves neither a step to undo nor a reason to show the field again.
    if (value === this.value) return;
    // The change needs the old value, so it is made before the new one is taken.
    if (History.CanAddChanges()) History.Add(new CChangesPDFFieldValue(this, this.value, value));
    this.takeValue(value);
  }
  /**
   * Sets without recording; undo and redo come here as well.
   */
  takeValue(value: string): void {
    this.value = value;
    this.document?.showField(this);
  }

  /** The value as people see it. */
  get shown(): string {
    // Worked out of the plain value on each call and not stored, so a new format needs no change
    // of the value.
    return showValue(this.getCalls(FORMS_TRIGGERS_TYPES.Format), this.value);
  }

  /** Shows the value anew, with the format that the field has now. */
  Commit(): void {
    this.document?.showField(this);
    // `runAction` passes over actions of this trigger, so the new look comes from the line above.
    // Starting the queue also works off whatever else is waiting in it.
    this.AddActionsToQueue(FORMS_TRIGGERS_TYPES.Format);
  }

  SetAlign(justification: number): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFFieldAlign(this, this.alignment, justification));
    this.takeAlign(justification);
  }
  takeAlign(justification: number): void {
    this.alignment = justification;
    this.document?.showField(this);
  }
  SetDoNotSpellCheck(isOn: boolean): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFFieldSpelling(this, this.isNotSpellChecked, isOn));
    this.isNotSpellChecked = isOn;
  }

  // Actions

  GetTrigger(type: number): { readonly Actions: readonly FieldAction[] } | undefined {
    return this.triggers.get(type);
  }
  SetActions(type: number, actions: readonly FieldAction[]): void {
    // Only `S` and `JS` are kept, in this order. Known actions have the same form, so equal lists
    // give equal texts. An empty list counts as no actions.
    const now = actions.length ? JSON.stringify(actions.map(({ S, JS }) => ({ S, JS }))) : undefined;
    const known = this.GetTrigger(type)?.Actions;
    const old = known?.length ? JSON.stringify(known) : undefined;
    if (now === old) return;
    if (History.CanAddChanges()) History.Add(new CChangesPDFAnnotActions(this, old, now, type));
    this.takeActions(type, now);
  }
  takeActions(type: number, actions: string | undefined): void {
    // Undo comes through here too and leaves the mark, so the trigger is then written with its old
    // script.
    this.changedTriggers.add(type);
    // Parsing makes new objects, so the list of the caller isn't shared.
    if (actions === undefined) this.triggers.delete(type);
    else this.triggers.set(type, { Actions: JSON.parse(actions) as FieldAction[] });
  }
  /** The standard functions that a trigger calls. Whatever else a script would do is left out. */
  getCalls(type: number): readonly ScriptCall[] {
    // An action that can't be read adds no calls, but those of the others remain.
    return (this.GetTrigger(type)?.Actions ?? []).flatMap(({ JS }) => readCalls(JS) ?? []);
  }

  /** What scripts get of it. */
  get scriptValue(): string {
    // With options 'Small' and 'Large' and codes '1' and '2', the value 'Large' gives '2'. A value
    // that is no option has index -1, finds no code and is given as it is.
    return this.codes[this.record!.options.indexOf(this.value)] ?? this.value;
  }
  /** How its value follows from others; null in place of what can't be worked out here. */
  get calculations(): (Calculation | null)[] {
    return (this.GetTrigger(FORMS_TRIGGERS_TYPES.Calculate)?.Actions ?? []).map(({ JS }) => readCalculation(JS));
  }

  /**
   * Uses `SetActions`, so both removals can be undone.
   */
  ClearFormat(): void {
    this.SetActions(FORMS_TRIGGERS_TYPES.Format, []);
    this.SetActions(FORMS_TRIGGERS_TYPES.Keystroke, []);
  }
  IsNumberFormat(): boolean {
    // The name is the one that `setFormat` writes for numbers; `SetValidateRange` refuses fields
    // without it.
    return this.getCalls(FORMS_TRIGGERS_TYPES.Format).some(({ name }) => name === 'AFNumber_Format');
  }

  AddActionsToQueue(...types: readonly number[]): void {
    const queue = this.GetDocument()?.GetActionsQueue();
    if (!queue) return;
    for (const trigger of types) {
      const { Actions: actions = [] } = this.GetTrigger(trigger) ?? {};
      // Nothing is queued during undo and redo, since the history itself brings back the values
      // that followed.
      if (!actions.length || History.UndoRedoInProgress) continue;
      queue.AddActions(actions.map((action) => ({ ...action, field: this, trigger })));
    }
    // Started after the loop, so that the actions of all given types are queued first. If the
    // queue is already running, the call returns at once and the running loop takes the new ones.
    if (queue.actions.length) queue.Start();
  }

  runAction({ trigger, JS }: QueuedAction): void {
    // Only calculations do something here; formats are applied whenever `shown` is asked.
    if (trigger !== FORMS_TRIGGERS_TYPES.Calculate) return;
    const value = readCalculation(JS)?.work((name) => this.document?.valuesOf(name) ?? []);
    // Undefined is a calculation that gives no value; the field then keeps what it has.
    if (value === undefined || value === this.value) return;
    // Places of one name share their value, so it is set in each. `SetValue` skips those that have
    // it already.
    for (const field of this.document?.GetAllWidgets(this.GetFullName()) ?? []) field.SetValue(value);
  }

  // Pictures of buttons

  SetImageRasterId(image: string | undefined, type: number): void {
    // Undefined stands for no picture, both as the old and as the new one, and `takeImage` then
    // deletes the entry.
    const old = this.images.get(type);
    if (image === old) return;
    if (History.CanAddChanges()) History.Add(new CChangesPDFPushbuttonImage(this, old, image, type));
    this.takeImage(type, image);
  }
  takeImage(type: number, image: string | undefined): void {
    if (image === undefined) this.images.delete(type);
    else this.images.set(type, image);
    this.document?.showField(this);
  }
}
// An object made by type number is empty until `read` fills it, so the getters above allow for a
// missing record.
registerObjectClass(historyitem_type_Pdf_Field, () => new CBaseField());
