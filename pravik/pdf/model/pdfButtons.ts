/*
 * Carries out what the buttons of a form ask for. A press has the library look up the button's
 * actions by file, page and index, and they then run in the order of the answer: as a link, a page
 * turn, a reset of fields or an event for the editor.
 */
import { historydescription_Document_FillForms } from '../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CBaseField } from '../fields/CBaseField.ts';
import type { ButtonAction } from '../library/types.ts';
import type { CPDFDoc } from './CPDFDoc.ts';

/** What the buttons of forms do. */
export const pdfButtons = methodsOf<CPDFDoc>()({
  isButton(field: CBaseField): boolean {
    return field.kind === 'button' && !field.isReadOnly;
  },

  async pressButton({ source, record }: CBaseField): Promise<void> {
    if (!source || !record || !this.library) return;
    const asked = this.library.ask('buttonActions', [source.file, source.index, record.index]);
    // Who can't be told what a damaged button is for hears that it does nothing.
    const actions = await asked.catch((): ButtonAction[] => [{ does: 'other' }]);
    for (const action of actions) this.runButton(action, source.file);
  },

  runButton(action: ButtonAction, file: number): void {
    const last = this.pdfPages.length - 1;
    switch (action.does) {
      case 'lead':
        this.followPdfLink({ target: action.target }, file);
        break;
      case 'turn': {
        // Pages count from 0, and the step may leave the document: on the last of 5 pages, next
        // gives 5, which the clamp below brings back to 4.
        const page = { next: this.CurPage + 1, previous: this.CurPage - 1, first: 0, last }[action.to];
        this.showSlide(Math.max(0, Math.min(page, last)));
        break;
      }
      case 'reset':
        // Actions carry names as their own file has them, so these are mapped to the names used in
        // this document first.
        this.resetFields(action.values.map(([name, value]) => [this.fieldNames.nameOf(file, name), value]));
        break;
      case 'print':
        editor?.sendEvent('kwe_onPdfPrint');
        break;
      case 'other':
        editor?.sendEvent('kwe_onPdfButtonRefused');
    }
  },

  /** Gives fields what they held at first, as one step to undo. */
  resetFields(values: readonly (readonly [name: string, value: string])[]): void {
    if (this.isReadOnly) return;
    this.runAction(historydescription_Document_FillForms, () => {
      for (const [name, value] of values) for (const field of this.GetAllWidgets(name)) field.SetValue(value);
      // Runs after the last value is in, so that calculated fields follow from the reset values
      // alone.
      this.calculateFields();
      this.UpdateUndoRedo();
    });
  },
});
