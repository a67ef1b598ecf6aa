import { historydescription_Pdf_FillField } from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_PdfField_Value } from '../../common/base/codes/historyItems.ts';
import { FORMS_TRIGGERS_TYPES } from '../../common/base/codes/pdf.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import { fingerReach } from '../../word/document/forms/findControl.ts';
import { CPdfAnnot } from '../annotations/CPdfAnnot.ts';
import type { ActionsQueue } from '../fields/ActionsQueue.ts';
import { CBaseField, fieldFlags } from '../fields/CBaseField.ts';
import { checkRange, enterValue, typedValue } from '../fields/formatFunctions.ts';
import { renameInScript } from '../library/FieldNames.ts';
import type { PdfField, PdfRect } from '../library/types.ts';
import { isBox } from '../view/FieldEditor.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import { type CPDFPage, ownFile } from './CPDFPage.ts';

/** Why a field keeps the value that it had. */
export type FieldRefusal = { readonly least: number | null; readonly greatest: number | null } | 'format';

/** What is filled in. */
export const pdfFields = methodsOf<CPDFDoc>()({
  /** Reads the fields of a page, once. */
  loadFieldsOf(source: PdfSource): Promise<void> {
    const { file, index } = source;
    const key = `${file}:${index}`;
    const known = this.loadedFields.get(key);
    if (known || !this.library) return known ?? Promise.resolve();
    // A page that can't be read has none.
    const found = this.library.ask('notes', [file, index]).catch(() => ({ fields: [], notes: [] }));
    const loading = found.then(({ fields, notes }) => {
      const add = (): void => {
        for (const record of fields) {
          const field = new CBaseField();
          field.read(this.besideOthers(record, file), source, this);
          this.fields.push(field);
        }
        for (const record of notes) {
          const annot = new CPdfAnnot();
          annot.read(record, source, this);
          this.annots.push(annot);
        }
      };
      ExecuteNoHistory(add, this, [], true);
      if (fields.length) this.showSource(source);
    });
    this.loadedFields.set(key, loading);
    return loading;
  },

  /** A field by the name that it has beside those of other files. */
  besideOthers(record: PdfField, file: number): PdfField {
    const nameOf = (name: string): string => this.fieldNames.nameOf(file, name);
    const name = nameOf(record.name);
    if (file === ownFile) return { ...record, name };
    const scripts = Object.entries(record.scripts).map(([event, script]) => [event, renameInScript(script, nameOf)]);
    return { ...record, name, scripts: Object.fromEntries(scripts) };
  },

  /** Reads those of all pages of a file, in their order. */
  async loadFields(file = ownFile, pages?: number): Promise<void> {
    const count = pages ?? this.pageCountOfFile;
    for (let index = 0; index < count; index++) await this.loadFieldsOf({ file, index });
    await this.loadCodes(file);
  },

  /** Files may have a price or another code for what people choose: sums are made of that. */
  async loadCodes(file: number): Promise<void> {
    const names = this.fields.flatMap(({ calculations }) => calculations.flatMap((one) => one?.names ?? []));
    const chosen = [...new Set(names)]
      .flatMap((name) => this.fieldsNamed(name))
      .filter(({ kind, source, codes }) => /^(?:combo|list)$/.test(kind) && source?.file === file && !codes.length);
    if (!chosen.length || !this.library) return;
    const places = chosen.map(({ record }) => [record!.page, record!.index] as const);
    // Of a damaged file, the words are all that there is.
    const codes = await this.library.ask('optionCodes', [file, places]).catch((): string[][] => []);
    for (const [at, field] of chosen.entries()) field.codes = codes[at] ?? [];
  },

  /** The places that show the value of one name. */
  GetAllWidgets(fullName: string): CBaseField[] {
    return this.fields.filter((field) => field.GetFullName() === fullName);
  },

  /** What scripts mean by a name: the field, or all those within it. */
  fieldsNamed(name: string): CBaseField[] {
    const own = this.GetAllWidgets(name);
    if (own.length) return own.slice(0, 1);
    const inner = this.fields.filter((field) => field.GetFullName().startsWith(`${name}.`));
    return [...new Map(inner.map((field) => [field.GetFullName(), field])).values()];
  },
  /** What scripts get of them: fields go with their pages. */
  valuesOf(name: string): string[] {
    const isThere = ({ source: own }: CBaseField): boolean =>
      this.pdfPages.some(({ source }) => source?.file === own?.file && source?.index === own?.index);
    return this.fieldsNamed(name)
      .filter((field) => this.GetAllWidgets(field.GetFullName()).some(isThere))
      .map(({ scriptValue }) => scriptValue);
  },

  GetActionsQueue(): ActionsQueue {
    return this.actionsQueue;
  },

  fieldsOfPage(index: number): CBaseField[] {
    const page = this.pdfPages[index];
    return page ? this.fieldsOf(page) : [];
  },
  /** Without those that forms hide from the screen, to work with what they hold. */
  shownFieldsOfPage(index: number): CBaseField[] {
    return this.fieldsOfPage(index).filter(({ record }) => !record!.isHidden);
  },
  /** What people have changed of the fields and the figures of a page. */
  filledOn({ file, index }: PdfSource): (CBaseField | CPdfAnnot)[] {
    return [...this.fields, ...this.annots].filter(
      ({ isChanged, source }) => isChanged && source?.file === file && source.index === index,
    );
  },
  fieldsOf({ source }: CPDFPage): CBaseField[] {
    return this.fields.filter((field) => field.source?.file === source?.file && field.source?.index === source?.index);
  },

  /** The field under a point, in millimetres on a page; a finger means the nearest one that it can fill in. */
  findField(x: number, y: number, page: number): CBaseField | null {
    const [px, py] = [x / g_dKoef_pt_to_mm, y / g_dKoef_pt_to_mm];
    const distanceTo = ({ record }: CBaseField): number => {
      const [left, top, right, bottom] = record!.rect;
      return Math.max(left - px, px - right, top - py, py - bottom, 0);
    };
    const fields = this.shownFieldsOfPage(page);
    const under = fields.findLast((field) => distanceTo(field) === 0);
    if (under || !global_mouseEvent.isFinger) return under ?? null;
    let reach = (this.DrawingDocument?.GetMMPerDot(fingerReach) ?? 0) / g_dKoef_pt_to_mm;
    let nearest: CBaseField | null = null;
    for (const field of fields) {
      const distance = distanceTo(field);
      if (distance >= reach || !this.canFill(field)) continue;
      nearest = field;
      reach = distance;
    }
    return nearest;
  },

  canFill(field: CBaseField): boolean {
    return !this.isReadOnly && !field.isReadOnly && field.kind !== 'button' && field.kind !== 'signature';
  },

  /** Whoever only fills in has scripts do that, too, and nothing else. */
  areChangesOpen(changes: readonly CChangesBase[]): boolean {
    return changes.every(
      (change) => change.Type === historyitem_PdfField_Value && this.canFill(change.GetClass() as CBaseField),
    );
  },

  /** The value that a field takes from what was typed; null where it takes none. */
  readEntry(field: CBaseField, typed: string): string | null {
    return enterValue(field.getCalls(FORMS_TRIGGERS_TYPES.Keystroke), typed);
  },

  /** The same for what a script or a host gives: nothing that nobody could fill in. */
  readGiven(field: CBaseField, given: string): string | null {
    const { kind, record } = field;
    const isListed = kind === 'list' || (kind === 'combo' && !(record!.flags & fieldFlags.editable));
    const choices = isBox(field)
      ? ['', ...this.GetAllWidgets(field.GetFullName()).map((widget) => widget.record!.exportValue)]
      : isListed && ['', ...record!.options];
    if (choices && !given.split('\n').every((one) => choices.includes(one))) return null;
    // They give numbers as they get them.
    const value = this.readEntry(field, typedValue(field.getCalls(FORMS_TRIGGERS_TYPES.Keystroke), given));
    return value === null || checkRange(field.getCalls(FORMS_TRIGGERS_TYPES.Validate), value) ? null : value;
  },

  /** Gives a field what was typed or chosen, as one step to undo. Answers why it doesn't take that; null where it does. */
  fillField(field: CBaseField, typed: string): FieldRefusal | null {
    const value = this.readEntry(field, typed);
    if (value === null) return 'format';
    const refusal = checkRange(field.getCalls(FORMS_TRIGGERS_TYPES.Validate), value);
    if (refusal) return refusal;
    if (value === field.value) return null;
    // Whoever may change nothing else fills in.
    this.runAction(historydescription_Pdf_FillField, () => {
      this.putFieldValue(field, value);
      this.UpdateUndoRedo();
    });
    this.tellUnknownCalculations();
    return null;
  },

  /** Says once which fields may not follow from what is filled in. */
  tellUnknownCalculations(): void {
    if (this.areCalculationsTold) return;
    const unknown = this.fields.filter(({ calculations }) => calculations.includes(null));
    if (!unknown.length) return;
    this.areCalculationsTold = true;
    editor?.sendEvent('kwe_onPdfFieldsToCheck', [...new Set(unknown.map(({ record }) => record!.label))]);
  },

  putFieldValue(field: CBaseField, value: string): void {
    for (const widget of this.GetAllWidgets(field.GetFullName())) widget.SetValue(value);
    this.calculateFields();
  },

  /** What was filled in while fields of other pages were still read holds for these, too. */
  spreadFilled(): void {
    const filled = this.fields.filter(({ isChanged }) => isChanged);
    if (!filled.length) return;
    this.runAction(historydescription_Pdf_FillField, () => {
      for (const { value, record } of filled)
        for (const widget of this.GetAllWidgets(record!.name)) widget.SetValue(value);
      this.calculateFields();
      this.UpdateUndoRedo();
    });
  },

  /** Gives a field a value within the step of a script. Answers whether it takes that. */
  setFieldValue(field: CBaseField, typed: string): boolean {
    const value = this.readGiven(field, typed);
    if (value === null) return false;
    this.putFieldValue(field, value);
    return true;
  },

  /** Works out the fields that follow from others, each after those that it needs. */
  calculateFields(): void {
    const begun = new Set<CBaseField>();
    const workOut = (field: CBaseField): void => {
      if (begun.has(field)) return;
      begun.add(field);
      const names = field.calculations.flatMap((calculation) => calculation?.names ?? []);
      for (const other of names.flatMap((name) => this.fieldsNamed(name))) workOut(other);
      field.AddActionsToQueue(FORMS_TRIGGERS_TYPES.Calculate);
    };
    for (const field of this.fields) workOut(field);
  },

  /** Has the picture of the page show the value of a field. */
  showField(field: CBaseField): void {
    const { source, record } = field;
    if (!source || !record || !this.library) return;
    // A page that is damaged keeps its look.
    this.library.ask('setField', [source.file, source.index, record.index, field.state]).catch(() => undefined);
    this.showAnew(source);
  },

  /**
   * The same for a figure, once all of a step is done: halfway, it would seem to have another shape, and lose the look that it
   * came with.
   */
  showAnnot(annot: CPdfAnnot): void {
    const { source, record } = annot;
    if (!source || !record || !this.library || this.changedAnnots.has(annot)) return;
    this.changedAnnots.add(annot);
    queueMicrotask(() => {
      this.changedAnnots.delete(annot);
      const { _rect, _rectDiff, vertices } = annot;
      const state = { rect: _rect as PdfRect, difference: _rectDiff as PdfRect, vertices };
      this.library?.ask('setNote', [source.file, source.index, record.index, state]).catch(() => undefined);
      // What is said about it goes with it.
      void this.loadRemarks(source);
      this.showAnew(source);
    });
  },
});
